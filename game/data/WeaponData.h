#pragma once
#include <map>
#include <string>
#include <vector>

#include "engine/core/World.h"
#include "game/core/GameConstant.h"
#include "game/run/rules/ItemTypes.h"

/// One kind of weapon that a run can hold: how rare it is, what it is called, and how far the player has come with
/// it. Its texts have the keys "Weapon:Pistol" (name), "WeaponCardDesc:Pistol" and "WeaponDescSteam:Pistol01" to 05
/// (what each level brings).
class WeaponDataSO {
public:
	using LootObject = GameConstant::LootObject;
	static constexpr int MaxLevel = 5;

	LootObject weaponType = LootObject::None;
	Tier tier = Tier::Common;
	std::vector<ItemTag> tags; // not read: only items count for a run's tags
	int unlockStage = 0; // offered once a later main stage than this is unlocked
	FIELDS(weaponType, tier, tags, unlockStage)

	/// Stands for an empty place.
	static const WeaponDataSO* None();

	std::string GetItemName() const;
	std::string GetItemDesc() const;
	std::string GetItemLevelDesc(int level) const;
	/// What this level adds to those below.
	std::string LevelText(int level) const;
	/// What all levels up to this one bring, a line each.
	std::string GetCurrentLevelDesc(int level) const;
	/// Always five lines; those above the level stay secret.
	std::string GetDetailLevelDesc(int level) const;
	/// The same as for the current level, with the next one in green.
	std::string GetDescWithNextLevel(int level) const;
	std::string GetIconPath() const;
	Color GetColorByTier() const;

	/// The highest level at which the player ever held it.
	int GetMaxUseLevel() const;
	bool IsUsed() const { return GetMaxUseLevel() > 0; }
	void Use(int weaponLevel) const;
	/// The showcase has not shown that level yet.
	bool IsNewItem() const;
	void SetItemOld() const;

private:
	std::string TypeName() const { return ToText(weaponType); }
};

/// The weapons of a run: "Config/WeaponDataControl".
class WeaponDataControl : public DataAsset {
	DATA_ASSET(WeaponDataControl, DataAsset)

public:
	static const WeaponDataControl* Instance() { return &OneAsset<WeaponDataControl>("Config/WeaponDataControl"); }

	std::vector<WeaponDataSO> weaponDataList;
	std::vector<TierData> TierDataList; // from common to legendary
	FIELDS(weaponDataList, TierDataList)

	/// Null when the catalogue doesn't hold it.
	const WeaponDataSO* GetWeaponDataByType(GameConstant::LootObject type) const;
};

/// The weapons of companions and how likely each is: "Config/SmallWeaponSO".
class SmallWeaponSO : public DataAsset {
	DATA_ASSET(SmallWeaponSO, DataAsset)

public:
	using LootObject = GameConstant::LootObject;
	static SmallWeaponSO* Instance() { return &OneAsset<SmallWeaponSO>("Config/SmallWeaponSO"); }

	struct DropLootInfo {
		LootObject lootObject = LootObject::None; // None: nothing drops
		int weight = 0;
		int inHandWeight = 0; // once a companion carries it and no place is free
		FIELDS(lootObject, weight, inHandWeight)
	};
	/// Each pool holds those before it too.
	struct SlotLootPool {
		std::vector<DropLootInfo> lootWeapons;
		FIELDS(lootWeapons)
	};
	struct LevelLootPool {
		int stageLevel = 1;
		std::vector<DropLootInfo> lootWeapons;
		FIELDS(stageLevel, lootWeapons)
	};

	std::vector<LootObject> lootWeapons; // what companions start with
	std::vector<SlotLootPool> slotLootPools; // for slots of level 1, 2...
	std::vector<LevelLootPool> levelLootPools; // by ascending main stage, the first for stage 1
	float levelDropWeaponRatio = 0; // chance for each kill
	FIELDS(lootWeapons, slotLootPools, levelLootPools, levelDropWeaponRatio)

	LootObject GetRandomLoot() const;
	/// For a companion's slot of this level, from 1.
	LootObject GetRandomLootBySlotLevel(int slotLevel) const;
	/// What a killed enemy of the main stage drops; None for nothing. With `noEmpty` and a free place there is
	/// always something. `held` are the kinds that companions carry below their highest level.
	LootObject GetRandomLootByStageLevel(int stageLevel, bool noEmpty, bool emptySlot, const std::vector<LootObject>& held) const;

	/// For designers: ten drops of each level go to the log.
	void TestLevelDrop() const;
	void TestSlotDrop() const;

	void OnLoad() override;

private:
	std::vector<std::vector<DropLootInfo>> slotLoot_, levelLoot_; // with those before
};
