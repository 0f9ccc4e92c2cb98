/*
 * Composes a weapon's texts and icon path from its type name, keeps the player's progress with it
 * in the preferences, and rolls the weapons that companions get. The loot pools are added up once,
 * at loading; the rolls by slot level and by main stage read those sums and end in PickLoot, so
 * both yield None before OnLoad has run. Each roll draws on the current world's random source.
 */
#include "game/data/WeaponData.h"

#include <algorithm>

#include "game/core/save/GamePlayerPrefs.h"
#include "game/data/tables/StringTemplate.h"

REGISTER_DATA_ASSET(WeaponDataControl)
REGISTER_DATA_ASSET(SmallWeaponSO)

using LootObject = GameConstant::LootObject;

// ---- One weapon

const WeaponDataSO* WeaponDataSO::None() {
	static const WeaponDataSO none;
	return &none;
}

std::string WeaponDataSO::GetItemName() const {
	return weaponType == LootObject::None ? "" : StringTemplate::TextOf("Weapon:" + TypeName());
}
std::string WeaponDataSO::GetItemDesc() const { return StringTemplate::TextOf("WeaponCardDesc:" + TypeName()); }
std::string WeaponDataSO::GetItemLevelDesc(int level) const {
	return StringTemplate::TextOf("WeaponCardDesc" + std::to_string(level) + ":" + TypeName());
}

std::string WeaponDataSO::LevelText(int level) const {
	// Levels below 10 get a leading zero: level 3 of Pistol asks for "WeaponDescSteam:Pistol03".
	return StringTemplate::TextOf("WeaponDescSteam:" + TypeName() + (level < 10 ? "0" : "") + std::to_string(level));
}
std::string WeaponDataSO::GetCurrentLevelDesc(int level) const {
	if (weaponType == LootObject::None) return "";
	std::string lines;
	for (int i = 1; i <= level; i++) lines += (i > 1 ? "\n*" : "*") + LevelText(i);
	return lines;
}
std::string WeaponDataSO::GetDetailLevelDesc(int level) const {
	std::string lines;
	for (int i = 1; i <= MaxLevel; i++) lines += (i > 1 ? "\n*" : "*") + (i <= level ? LevelText(i) : "???");
	return lines;
}
std::string WeaponDataSO::GetDescWithNextLevel(int level) const {
	std::string lines = GetCurrentLevelDesc(level);
	if (level >= MaxLevel || weaponType == LootObject::None) return lines;
	return lines + (lines.empty() ? "" : "\n") + "<color=#0D8518>+" + LevelText(level + 1) + "</color>";
}

std::string WeaponDataSO::GetIconPath() const { return "UI/Texture/UITexture/hud/Weaponicon/icon_Loot" + TypeName(); }
Color WeaponDataSO::GetColorByTier() const {
	constexpr Color Grey{0.8039216f, 0.8039216f, 0.8039216f};
	return tier == Tier::Common ? Grey : ColorOfTier(tier);
}

int WeaponDataSO::GetMaxUseLevel() const { return GamePlayerPrefs::GetInt("USE_WEAPON_" + TypeName()); }
void WeaponDataSO::Use(int weaponLevel) const {
	// The stored level only rises: using level 2 after level 4 leaves 4, so an old level can't
	// make the weapon count as new again.
	if (weaponLevel > GetMaxUseLevel()) GamePlayerPrefs::SetInt("USE_WEAPON_" + TypeName(), weaponLevel);
}
bool WeaponDataSO::IsNewItem() const { return GamePlayerPrefs::GetInt("NEW_WEAPON_" + TypeName()) < GetMaxUseLevel(); }
void WeaponDataSO::SetItemOld() const { GamePlayerPrefs::SetInt("NEW_WEAPON_" + TypeName(), GetMaxUseLevel()); }

const WeaponDataSO* WeaponDataControl::GetWeaponDataByType(LootObject type) const {
	for (const WeaponDataSO& weapon : weaponDataList)
		if (weapon.weaponType == type) return &weapon;
	return nullptr;
}

// ---- Companions

using Loot = std::vector<SmallWeaponSO::DropLootInfo>;

/// Each pool with the entries of those before it.
template <class Pool>
static std::vector<Loot> AddUp(const std::vector<Pool>& pools) {
	std::vector<Loot> sums;
	for (const Pool& pool : pools) {
		// Pools A, B and C become A, AB and ABC. A kind listed in two pools keeps both entries, so
		// its weights add up in a roll.
		Loot sum = sums.empty() ? Loot() : sums.back();
		sum.insert(sum.end(), pool.lootWeapons.begin(), pool.lootWeapons.end());
		sums.push_back(std::move(sum));
	}
	return sums;
}
void SmallWeaponSO::OnLoad() {
	slotLoot_ = AddUp(slotLootPools);
	levelLoot_ = AddUp(levelLootPools);
}

/// The first entry whose running sum reaches the roll.
static LootObject PickLoot(const Loot& loot) {
	int total = 0, sum = 0;
	for (auto& entry : loot) total += entry.weight;
	// Weights 2 and 3 give the running sums 2 and 5: a roll of 2 takes the first entry, a roll of
	// 3 the second. An empty list ends in None.
	int roll = World::Current()->random.Int(0, total);
	for (auto& entry : loot)
		if ((sum += entry.weight) >= roll) return entry.lootObject;
	return LootObject::None;
}

LootObject SmallWeaponSO::GetRandomLoot() const {
	return lootWeapons.empty() ? LootObject::None : World::Current()->random.Pick(lootWeapons);
}

LootObject SmallWeaponSO::GetRandomLootBySlotLevel(int slotLevel) const {
	if (slotLoot_.empty() || slotLevel < 1) return LootObject::None;
	// Level 1 is index 0, and levels beyond the last pool share it: with three pools, level 5
	// gives index 2.
	return PickLoot(slotLoot_[std::min(size_t(slotLevel), slotLoot_.size()) - 1]);
}

LootObject SmallWeaponSO::GetRandomLootByStageLevel(
    int stageLevel, bool noEmpty, bool emptySlot, const std::vector<LootObject>& held) const {
	// Needs both flags; it then skips the chance roll and drops the None entries.
	bool guaranteed = emptySlot && noEmpty;
	if (levelLoot_.empty() || (!guaranteed && !World::Current()->random.Chance(levelDropWeaponRatio))) return LootObject::None;
	// Relies on ascending stages: with pools for stages 1, 5 and 10, stage 7 stops at index 1.
	size_t pool = 0;
	while (pool + 1 < levelLootPools.size() && levelLootPools[pool + 1].stageLevel <= stageLevel) pool++;

	// A copy, since the changes below must not reach the sums kept for later kills.
	Loot loot = levelLoot_[pool];
	if (guaranteed) std::erase_if(loot, [](auto& entry) { return entry.lootObject == LootObject::None; });
	// With a free place a held kind keeps half its weight, rounded down (5 becomes 2); without
	// one, inHandWeight replaces it.
	for (auto& entry : loot)
		if (std::find(held.begin(), held.end(), entry.lootObject) != held.end())
			entry.weight = emptySlot ? entry.weight / 2 : entry.inHandWeight;
	// A roll of 0 stops at the first entry whatever its weight, so the order is mixed to keep that
	// from favouring the same kind each time.
	World::Current()->random.Shuffle(loot);
	return PickLoot(loot);
}

static void TraceDrops(int levels, const std::function<LootObject(int level)>& drop) {
	for (int level = 1; level <= levels; level++) {
		std::string line = "level:" + std::to_string(level);
		for (int i = 0; i < 10; i++) line += " " + ToText(drop(level));
		LogTrace(line);
	}
}
void SmallWeaponSO::TestLevelDrop() const {
	TraceDrops(100, [this](int level) { return GetRandomLootByStageLevel(level, false, true, {}); });
}
void SmallWeaponSO::TestSlotDrop() const {
	TraceDrops(WeaponDataSO::MaxLevel, [this](int level) { return GetRandomLootBySlotLevel(level); });
}
