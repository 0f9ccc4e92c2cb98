#pragma once
#include "game/actors/PlayerBase.h"

class SwallowTip;

/// The player's own slime. It swallows an enemy, hides while the player fights in that body, and comes back
/// where the body stood.
class QuibPlayer : public PlayerBase {
	COMPONENT(QuibPlayer, PlayerBase)

public:
	float weakTime = 4; // s
	float weakSpeedRatio = 1.5f;
	float attachRangeScale = 0.1f; // on the attach range while an item strengthens the slime itself
	Ref<AudioSource> swallowAudioSource, moveAudioSource;
	Ref<SwallowTip> swallowTip;
	Ref<SceneObject> rebornShieldGo; // shown while nothing hurts it after a revival
	FIELDS(weakTime, weakSpeedRatio, attachRangeScale, swallowAudioSource, moveAudioSource, swallowTip, rebornShieldGo)

	bool isDead = false;
	bool canPosseseByDifficult = true;
	bool IsReturning = false, IsWeak = false;
	float AttachRatio = 0;
	float AttachRange = 5; // m
	float AttachTime = 1; // s
	float DamageBonus = 0; // share

	bool IsMaster() const override { return true; }
	/// Swallows `mCurrentSwallowTarget`, which the caller sets first.
	void Swallow();
	/// Back out of a body, which has put the slime to its place with its hit points.
	void ReturnControl(bool isDeadReturn, bool needJump);
	/// Puts the player into a role's body without a swallow.
	void ChangeToSlaveDirect(const std::string& roleType);
	/// For a while it swallows nobody, and wins back half of its hit points.
	void Weak();

	void InitProperty() override;
	void UpdateProperty() override;
	void StatUpdate() override;
	bool CanFire() override;
	void StartMoving() override;
	void EndMoving() override;
	void Dead() override;
	void Reborn(const std::string& enemyRoleType) override;
	void HideScale(bool withAni) override;
	void ShowScale(bool withAni) override;
	void OnLevelPartClear() override;

protected:
	void OnCreate() override;
	void OnEnable() override;
	void OnUpdate(float dt) override;

private:
	static Task SwallowRun(Ref<QuibPlayer> self, Ref<EnemyBase> target);
	static Task RebornLater(Ref<QuibPlayer> self);
	void ReadAttachProps();
	void ShowReach();
	void SwallowFinish(EnemyBase* target);
	void ReturnControlEnd();
	void RebornAndSwallow(const std::string& enemyRoleType);
	void BeFree();
	void LetGo();
	/// What the mode and its difficulty allow.
	bool MaySwallow() const;
	void Leap(std::function<void()> landed);
	void SwallowCheckNew();
	void ForgetSwallowTargets();
	void CheckSwallowTip();
	void AdviseWhoWaits(float dt);
	void OnTouchUp();
	void UpdateWeak(float dt);
	void ShowMoving();

	float leftWeakTime_ = 0, tempRecoverHp_ = 0;
	Ref<EnemyBase> marked_; // who wears the take-over hint
	float waitsFor_ = 0; // s beside him without a touch
	TweenRef leap_;
	Vec3 leapPlace_{0, 0, 0}; // on the ground below it, a frame ago
};
