#pragma once
#include "engine/core/Assets.h"
#include "game/core/GameConstant.h"
#include "game/core/save/GameDataBase.h"
#include "game/core/util/ShowFormat.h"

/// What the player builds between runs. Names are keys of texts and icons, numbers are saved.
// clang-format off
ENUM(BuilderItemType,
	None,
	TabMerge, TabBlackHole, TabCrazyStage, TabBattle, TabOther,
	BuildingMerge = 10, BuildingBlackHole, BuildingPush, BuildingRacing, BuildingCrazyStage, BuildingSurvive,
	BuildingShowcase, BuildingGene, BuildingRocket, BuildingBuilder, BuildingPotato, BuildingGotcha,
	MergeAutoSweep = 101, MergeAutoMerge, MergeHatchTime1, MergeUpgrade2, MergeUpgrade3, MergeUpgrade4,
	MergeNest1, MergeNest2, MergeNest3, MergeUpgrade5,
	MergeSkin1, MergeSkin2, MergeSkin3, MergeSkin4, MergeSkin5, MergeSkin6, MergeSkin7,
	SlimeSlot1 = 130, SlimeSlot2, SlimeSlot3, SlimeSlot4, SlimeSlot5,
	MergeWing = 140, MergeWing1, MergeWing2, MergeWing3,
	BlackHoleAutoCollect = 201, BlackHoleCollectReward1, BlackHoleCollectReward2, BlackHoleCollectReward3,
	BlackHoleBattleReward1, BlackHoleBattleReward2, BlackHoleBattleReward3, BlackHoleBattleReward4,
	CrazyStageAutoReload = 301, CrazyStageTower2, CrazyStageTower3, CrazyStageTower4,
	CrazyStageAutoReloadUp1, CrazyStageAutoReloadUp2, CrazyStageAutoReloadUp3,
	BattleSleepBag = 401, BattleSmithyUp, BattleGoldenBox1, BattleGoldenBox2, BattleGoldenBox3, BattleLuckyFree,
	BattleDropHeart, BattleDropGold)
// clang-format on

/// The construction catalogue: which buildings and upgrades there are, and what the unlocked ones give.
class BuilderDataControl : public DataAsset {
	DATA_ASSET(BuilderDataControl, DataAsset)

public:
	using BuilderItemType = ::BuilderItemType;
	CLASS_ENUM(BigType, Tab, Merge, BlackHole, CrazyStage, Battle, Other)

	/// Everything that must be reached; 0 and None ask for nothing.
	struct UnlockCondition {
		int finishStageCount = 0, finishPartCount = 0, finishZoneCount = 0; // endless runs, rooms, zones
		int finishAllCount = 0; // endless runs completed
		int slimeLevel = 0; // best slime of the farm
		BuilderItemType preUnlockType = BuilderItemType::None;
		FIELDS(finishStageCount, finishPartCount, finishZoneCount, finishAllCount, slimeLevel, preUnlockType)

		bool CanUnlock() const;
		bool DefaultUnlock() const;
	};
	struct UnlockRes {
		GameConstant::ResType resType = GameConstant::ResType::Coin;
		int unlockPrice = 0; // 0: it unlocks by itself
		FIELDS(resType, unlockPrice)
	};
	struct BuilderData {
		BuilderItemType builderItemType = BuilderItemType::None;
		BigType bigType = BigType::Tab;
		UnlockCondition unlockCondition;
		UnlockRes unlockRes;
		int sortOrder = 0;
		bool hideItem = false;
		bool haveValue = false; // the texts say it
		float showValue = 0;
		ShowFormat showFormat = ShowFormat::f_int;
		FIELDS(builderItemType, bigType, unlockCondition, unlockRes, sortOrder, hideItem, haveValue, showValue, showFormat)

		std::string GetItemName() const;
		std::string GetItemDesc() const;
		std::string GetUseTip(const std::string& value) const;
		std::string GetIconPath() const;
		std::string GetFormatNormalValue() const { return FormatValue(showFormat, showValue); }
	};

	static BuilderDataControl* Instance();

	std::vector<BuilderData> builderList;
	FIELDS(builderList)

	// --- Questions and changes, which need no instance
	/// Unlocks what costs nothing and has its conditions met; runs at the start and after each run.
	static void CheckAutoUnlock();
	static bool IsUnlock(BuilderItemType type);
	/// Its conditions are met.
	static bool CanUnlock(BuilderItemType type);
	/// Never looked at since it could be unlocked.
	static bool IsNew(BuilderItemType type);
	static bool IsNewByBigType(BigType type);
	static void SetOld(BuilderItemType type);
	/// What can be bought, then what is unlocked, then the rest.
	static std::vector<BuilderItemType> GetItemsByBigType(BigType type);
	static int GetStatePriority(bool isUnlocked, bool canBeUnlocked);
	/// An empty entry when there is none.
	static const BuilderData& GetItemByKey(BuilderItemType type);
	/// What an unlocked item gives; 0 until then.
	static float GetValue(BuilderItemType type);

	void OnLoad() override;

private:
	const BuilderData* Find(BuilderItemType type) const;
	bool isChecked_ = false; // CheckAutoUnlock has run
};

/// What the player has built, and what he has seen in the catalogue.
struct BuilderGameData : GameDataBase<BuilderGameData> {
	static constexpr const char* Key = "BuilderData";

	std::vector<BuilderItemType> unlockedList, preUnlockOldList;
	FIELDS(unlockedList, preUnlockOldList)

	bool IsUnlocked(BuilderItemType type) const;
	bool IsNew(BuilderItemType type) const;
	/// False when it was seen before.
	bool SetItemOld(BuilderItemType type);
	/// The caller has paid.
	void Unlock(BuilderItemType type);
	/// Opens the game mode of a building.
	void UnlockBuilding(BuilderItemType type);
	/// None for a mode that is played without one.
	static BuilderItemType BuildingOf(GameConstant::GameType mode);
};
