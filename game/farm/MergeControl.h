#pragma once
#include "game/core/Singleton.h"
#include "game/farm/FarmParts.h"
#include "game/farm/rules/MergeGameData.h"

class Animator;
class EggChangePanel;
class Image;
class MergeBuildingLevel;
class MergeGuide;
class MergeSlime;
class NavFloor;
class NewSkinPanel;
class ParticleEffect;
class PatrolPath;
class SkinPanel;
class SlimeNest;
class SlimeRecyclePanel;
class SlimeShit;
class Text;

/// Runs the farm; slimes, eggs, droppings and devices lie below its object. It keeps the farm's record, which every change
/// reaches before anything of it is seen: whenever the program ends, nothing is lost or doubled.
class MergeControl : public Component {
	COMPONENT(MergeControl, Component)

public:
	static constexpr const char* MergeGameDataKey = "MergeGameData";
	static constexpr const char* KEY_LAST_MAKE_SHIT_TIME = "LastMakeShitTime";

	bool CanMerge = true; // the player may pick things up
	AutoDemand IsAutoMergeEnable;

	MergeGameData& Record() { return record_; }
	MergeGuide& Guide() const;
	SlimeRecyclePanel& RecyclePanel() const;
	EggChangePanel& ChangePanel() const;

	// --- The floor
	Vec3 GetRandomPoint() const;
	/// A walkable point up to `radius` from the floor's middle.
	Vec3 AroundCentre(float radius, float reach = 15) const;
	/// The nearest walkable point; the origin when there is none within `reach`.
	Vec3 OnFloor(Vec3 point, float reach) const;

	// --- Slimes
	const std::vector<Ref<MergeSlime>>& Slimes() const { return slimes_; }
	/// One more, which walks in along the next entry path.
	void AddNewSlime(int slimeLevel);
	/// It shows itself after `delay` seconds.
	void AddHatchedSlime(int eggLevel, PatrolPath& path, float delay = 0);
	/// Twins become one of the next level, where the first stands.
	void Merge(MergeSlime& first, MergeSlime& second);
	void Recycle(MergeSlime& slime);
	/// The first two of the lowest level that are free to merge; nulls when there are none.
	std::pair<MergeSlime*, MergeSlime*> FindTwins() const;
	/// Starts one automatic pair, unless three that it started are still under way.
	void AutoMergeSlimes();
	/// A slime was picked up: levels show, and its twins light up.
	void Touched(const MergeSlime* slime);
	void Released();

	// --- Droppings
	const std::vector<Ref<SlimeShit>>& Droppings() const { return droppings_; }
	bool HasRoomForShit() const;
	/// One more. `isLoading`: it is silent.
	void CreateShit(int level, Vec3 position, bool isLoading);
	void RemoveShitData(SlimeShit& shit);

	// --- Eggs
	SceneObject* EggRoot() const { return eggRootGo; }
	/// Null when the farm has none with that number.
	SlimeNest* Nest(int nestNo) const;
	void ShowNestTip(bool shown) const;

	// --- Buttons
	void BuyNewSlime();
	void BuyLevelUp();
	void BuyLevelDown();
	void OpenSkin();
	void DebugAddEgg();

private:
	Needed<NavFloor> surface;
	Needed<SceneObject> slimeRootGo, shitRootGo, eggRootGo;
	std::vector<Ref<PatrolPath>> bornPath; // taken in turn
	Needed<SceneObject> showSlimeStandPoint,
	    skillPoint; // of the skin and the wing that are worn; not below the farm, so they only stand
	Needed<Text> slimeNameTMP;
	Needed<MergeBuildingLevel> building;
	Needed<ParticleEffect> BuyNewSlimeEffect;
	Needed<Animator> buySlimeBtnAnimator;
	Needed<Image> buySlimeIcon;
	Needed<Text> buySlimeDiamondText, buyLevelText;
	Needed<SceneObject> buyLevelUpBtn, buyLevelDownBtn, skinNewGo, HomeBtnRedDot;
	Needed<NewSkinPanel> newSkinPanel;
	Needed<SkinPanel> skinPanel;
	Needed<EggChangePanel> eggChangePanel;
	Needed<SlimeRecyclePanel> slimeRecyclePanel;
	Needed<MergeGuide> mergeGuide;
	float freeAddTimeInterval = 1; // s from one rescued slime to the next
	bool isBatchAddSlimes = false; // they come all at once
	float hideLevelTime = 3; // s without a touch until the levels fade
	FIELDS(surface, slimeRootGo, shitRootGo, eggRootGo, bornPath, showSlimeStandPoint, skillPoint, slimeNameTMP, building,
	    BuyNewSlimeEffect, buySlimeBtnAnimator, buySlimeIcon, buySlimeDiamondText, buyLevelText, buyLevelUpBtn, buyLevelDownBtn,
	    skinNewGo, HomeBtnRedDot, newSkinPanel, skinPanel, eggChangePanel, slimeRecyclePanel, mergeGuide, freeAddTimeInterval,
	    isBatchAddSlimes, hideLevelTime)
	OPERATIONS(BuyNewSlime, BuyLevelUp, BuyLevelDown, OpenSkin, DebugAddEgg)

	void OnCreate() override;
	void OnStart() override;
	void OnUpdate(float dt) override;
	/// What is still on its way to the player is his at once.
	void OnDestroy() override;

	/// Brings in the slimes that wait in the pocket, then begins the first lesson.
	Task TakeInRescued();
	void BatchAddNewSlime();
	void Enlist(int level);
	void Dismiss(MergeSlime& slime, Vec3 into);
	MergeSlime* MakeSlime(const std::string& path, const Pose& pose);
	MergeSlime* Scatter(int level, float radius, bool gift);
	void WalkIn(int level, const PatrolPath& path);
	/// Returns the chaser; null when no pair was started.
	MergeSlime* AutoMergeSlime();

	void LoadShit();
	void PlaceShit(int level, Vec3 position, bool isLoading);
	void SaveDroppings();
	void CreateEgg();

	void SetBuyLevel(int level);
	void InitShowSlime();
	void InitShowWing();
	void OnTopLevelChange();
	void CheckHomeBtnRedDot();
	void ShowLevels();
	void ShowHint();

	MergeGameData record_;
	std::vector<Ref<MergeSlime>> slimes_;
	std::vector<Ref<SlimeShit>> droppings_;
	std::vector<Ref<MergeSlime>> fromSlimeList_; // the chasers that AutoMergeSlimes has sent out
	Ref<SceneObject> showSlime_;
	Ref<MergeSlime> showEmojiSlime_;
	Bounds floor_;
	size_t pathIndex_ = 0;
	int topBuySlimeLevel_ = 1, currentBuySlimeLevel_ = 1;
	int mergeCount_ = 0, collectCount_ = 0; // in this visit
	double enteredAt_ = 0; // s of game time
	int topLevel_ = 1; // up to which rewards are paid or owed
	float tipTimeCount_ = 0; // s
	bool isTouch_ = false, isShowLevel_ = true;
};

/// The farm's record as it was saved when this was first asked for, to be read from anywhere.
class MergeResManage : public Singleton<MergeResManage> {
	COMPONENT(MergeResManage, Singleton<MergeResManage>)

public:
	const MergeGameData& Record() const { return record_; }

private:
	void OnCreate() override { record_ = MergeGameData::LoadData(MergeControl::MergeGameDataKey); }

	MergeGameData record_;
};
