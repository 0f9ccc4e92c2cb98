#pragma once
#include "game/farm/FarmParts.h"

class Animator;
class Group;
class NavAgent;
class PatrolPath;
class Text;

/// A slime on the farm. It wanders, leaves droppings, and merges with a twin on which it is dropped or which it has chased.
class MergeSlime : public FarmPiece {
	COMPONENT(MergeSlime, FarmPiece)

public:
	/// The template of a level or of a special skin.
	static std::string PathOf(int level, bool gift = false);

	int Level() const { return mergeLevel; }
	/// Not on its way in, not being asked about, not merged away.
	bool CanMerge() const { return canMerge_; }
	bool CanAutoMerge() const;
	bool IsAutoMerge() const { return bool(partner_); }

	void GotoNextPlace();
	/// Walks in. Who picks it up on its way ends that.
	void GotoMergePlace(const PatrolPath& path);
	/// Grows out of nothing, after a moment.
	void Born();
	/// Pops up from a merge, and shoves the others aside.
	void BigScale();
	/// Chases a twin until they merge, or one is picked up.
	void AutoMerge(MergeSlime& toSlime);
	/// It has left the farm's record: it shrinks into a point, and is gone.
	void VanishInto(Vec3 point);

	void ShowLevel(bool shown);
	/// Happy faces above it say that it has a twin.
	void ShowEmoji(bool shown);
	/// Its twin is being held.
	void ShowMergeTip(bool shown);

private:
	int mergeLevel = 1;
	float moveSpeed = 0.5f; // m/s
	float PathReachingRadius = 0.5f; // m
	Needed<NavAgent> navMeshAgent;
	Needed<Animator> animator;
	Needed<SceneObject> bigFace, smallFace, charmFace;
	Needed<Text> levelTmp;
	Needed<Group> levelRootCanvasGroup;
	Needed<Animator> emojiAnimator;
	Needed<SceneObject> happyEmojiRootGo; // its children take turns
	FIELDS(mergeLevel, moveSpeed, PathReachingRadius, navMeshAgent, animator, bigFace, smallFace, charmFace, levelTmp,
	    levelRootCanvasGroup, emojiAnimator, happyEmojiRootGo)
	void OnEmojiHidden();
	OPERATIONS(OnEmojiHidden)

	void OnCreate() override;
	void OnUpdate(float dt) override;
	bool OnPress() override;
	void OnCarry(Vec3 moved, float dt) override;
	void OnRelease() override;

	void StandOnly();
	void Chase();
	void Unpair();
	void CheckCreateShit(float dt);
	MergeSlime* TwinBelow() const;
	bool IsOverDustbin() const;
	void Aim(MergeSlime* twin);
	void QuickTip(bool on);
	void OfferRecycling();
	void FinishDragSlime();
	void ShowFace(const SceneObject* face);
	/// They would cover the face of who is held.
	void ShowSigns(bool shown);
	void NextEmoji();

	Vec3 nextTarget_{0, 0, 0};
	Vec3 swing_{0, 0, 0}; // degrees by which it trails behind the pointer
	Ref<MergeSlime> partner_; // of an automatic merge
	Ref<MergeSlime> hitMergeSlime_; // over which it is held
	TweenRef entry_, emojiTurns_;
	float strollLeft_ = 0, nextWaitTime_ = 0, tempTime_ = 0; // s
	bool canMerge_ = true, isChaser_ = false, isLevelShow_ = true;
};
