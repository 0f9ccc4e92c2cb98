#pragma once
#include "game/farm/FarmParts.h"
#include "game/farm/rules/MergeGameData.h"

class Animator;
class ParticleEffect;
class PatrolPath;
class SlimeNest;
class Text;

/// An egg: carried from the ground into a nest, it hatches there by the clock, also while the game is closed.
class SlimeEgg : public FarmPiece {
	COMPONENT(SlimeEgg, FarmPiece)

public:
	CLASS_ENUM(State, Ground, Hatching, Hatched)

	static SlimeEgg* CreateEggInGround(MergeControl& farm, int eggLevel);
	static void CreateEggInNest(MergeControl& farm, const MergeGameData::HatchingEggData& data);

	bool offersOtherSpeedUps = false; // its pop-up also has those that cost no diamonds

	int Level() const { return eggLevel; }
	State CurrentState() const { return state_; }

	// Each takes one step off the time. The first costs diamonds.
	void OnCardSpeedUpClick();
	void OnSpeedUpClick(); // for an advert
	void OnFreeSpeedUpClick();
	void OnVipFreeSpeedUpClick();

private:
	int eggLevel = 1;
	int vipFreeSpeedUpTime = 600; // s from one free speed-up of a VIP to the next
	Needed<Animator> animator;
	Needed<Text> levelTmp, hatchingTimeTmp;
	Needed<SceneObject> hatchingTimeGo;
	Needed<ParticleEffect> hatchingSlow, hatchingFast, hatched;
	Needed<FarmPopup> speedUpPop; // stands on the side that faces the farm's middle
	Needed<Text> cardPriceText, speedUpTimeText;
	Needed<SceneObject> speedUpBtn, freeSpeedUpBtn, vipFreeSpeedUpBtn;
	FIELDS(offersOtherSpeedUps, eggLevel, vipFreeSpeedUpTime, animator, levelTmp, hatchingTimeTmp, hatchingTimeGo, hatchingSlow,
	    hatchingFast, hatched, speedUpPop, cardPriceText, speedUpTimeText, speedUpBtn, freeSpeedUpBtn, vipFreeSpeedUpBtn)
	OPERATIONS(OnCardSpeedUpClick, OnSpeedUpClick, OnFreeSpeedUpClick, OnVipFreeSpeedUpClick)

	void OnCreate() override;
	void OnUpdate(float dt) override;
	bool OnPress() override;
	void OnCarry(Vec3 moved, float dt) override;
	void OnRelease() override;

	SlimeNest* NestBelow(int layer) const;
	void Aim(SlimeNest* nest);
	void PutDown();
	void GoBack();
	void SlideTo(Vec3 place, float seconds);
	/// An egg that lay there is lost.
	void LayInto(SlimeNest& nest);
	void EnterNest(SlimeNest& nest, const MergeGameData::HatchingEggData& data);
	double TimeLeft() const;
	void RefreshTime();
	void ShowTime(int seconds);
	void Hatch();
	void Collect();
	void ShowPopUp();
	void ShowSpeedUps();
	bool CanFreeSpeedUp() const;
	bool CanVipFreeSpeedUp() const;
	bool IsPressedElsewhere() const;
	void SpeedUp();
	void ShowHaste(bool fast);

	State state_ = State::Ground;
	MergeGameData::HatchingEggData data_; // while it lies in a nest
	Ref<SlimeNest> nest_, hitSlimeNest_;
	Vec3 savePos_{0, 0, 0}; // where it was picked up
	TweenRef slide_, countDown_;
	float tempTime_ = 0; // s
	int64_t showFrame_ = 0; // of its pop-up
};

/// A place for one egg. It is hidden until it is built or bought.
class SlimeNest : public Component {
	COMPONENT(SlimeNest, Component)

public:
	int nestNo = 1;
	Needed<SceneObject> HatchPlaceGo;
	Needed<PatrolPath> OutPath; // of who has hatched
	Ref<SlimeEgg> hatchingEgg;

	bool IsUnlock() const;
	bool IsNestEmpty() const { return IsUnlock() && !hatchingEgg; }
	/// The egg in it is lost.
	void ClearNest();
	/// An egg is being carried.
	void ShowMergeTip(bool shown);
	/// It is held over this nest.
	void QuickTip(bool on);
	/// Shows a locked nest with its lock and price. The farm doesn't, as buying opens nothing.
	void ShowBuyPop();
	/// Raises the stored number of nests, for cards.
	void OnBuyClick();

private:
	int cardPrice = 25;
	Needed<SceneObject> mergeTipGo, lockRootGo;
	Needed<FarmPopup> buyPop;
	Needed<Text> priceText;
	Needed<MeshShape> tipRenderer;
	Color normalTipColor{1, 1, 1, 1}, mergeTipColor{1, 0.85f, 0.3f, 1};
	FIELDS(nestNo, HatchPlaceGo, OutPath, cardPrice, mergeTipGo, lockRootGo, buyPop, priceText, tipRenderer, normalTipColor,
	    mergeTipColor)
	OPERATIONS(OnBuyClick)

	void OnCreate() override;
	void RefreshState();
};
