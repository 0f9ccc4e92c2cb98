// The partner slimes of a run, and the weapons that its shops offer them.
#include <algorithm>

#include "game/data/WeaponData.h"
#include "game/farm/rules/SkinDataConfigSO.h"
#include "game/flow/rules/StageControl.h"
#include "game/flow/widgets/CollectSlimeUI.h"
#include "game/run/rules/PlayerGameState.h"
#include "game/skills/rules/SkillControl.h"
#include "game/skills/rules/TalentManager.h"

using GameConstant::LootObject;

static void ShowPartnerCount(int count) {
	if (auto* counter = CollectSlimeUI::GetSlimeUI()) counter->SetCurrentSlimeNumber(count);
}

// The pointer leads into SlimeWeaponDataList itself, so it holds only until the next push_back or
// erase there. Use it at once and don't keep it.
PlayerGameState::SlimeWeaponData* PlayerGameState::FindSlime(const HostageSlime* slime) {
	for (SlimeWeaponData& data : SlimeWeaponDataList)
		if (data.slime == slime) return &data;
	return nullptr;
}

// A null weapon becomes WeaponDataSO::None() here. The counts below and UpdateWeapon dereference
// `weapon` without a check, so an entry must not get in with a null one.
void PlayerGameState::AddWeapon(Ref<HostageSlime> slime, const WeaponDataSO* weapon, int level, int slimeLevel) {
	SlimeWeaponDataList.push_back({slime, weapon ? weapon : WeaponDataSO::None(), level, slimeLevel});
	IsStatDirty = true;
	ShowPartnerCount(GetHostageSlimeCount());
}
void PlayerGameState::RemoveWeapon(const HostageSlime* slime) {
	if (SlimeWeaponData* data = FindSlime(slime)) data->weapon = WeaponDataSO::None();
}
void PlayerGameState::RemoveHostageSlime(const HostageSlime* slime) {
	// Subtracting the start of the vector from the found pointer gives the index, and so the
	// iterator that erase needs. A slime that is no partner changes nothing but still refreshes
	// the shown count.
	if (SlimeWeaponData* data = FindSlime(slime))
		SlimeWeaponDataList.erase(SlimeWeaponDataList.begin() + (data - SlimeWeaponDataList.data()));
	ShowPartnerCount(GetHostageSlimeCount());
}
void PlayerGameState::UpdateWeapon(const HostageSlime* slime, int level) {
	SlimeWeaponData* data = FindSlime(slime);
	if (!data) return;
	// The entry keeps the bare level, while the weapon is used at the shown one. Storing the
	// raised level would add the items' bonus again at the next look.
	data->weaponLevel = level;
	data->weapon->Use(GetShownLevel(level));
}
int PlayerGameState::GetWeaponLevel(const HostageSlime* slime) {
	SlimeWeaponData* data = FindSlime(slime);
	return data ? data->weaponLevel : 0;
}
int PlayerGameState::GetShownLevel(int weaponLevel) const {
	// With a stored level of 2 and an effect count of 1 this gives 3, cut off at MaxLevel.
	return std::min(weaponLevel + GetEffectCount(ItemEffectType::EffectPartnerLevelUp), WeaponDataSO::MaxLevel);
}

bool PlayerGameState::IsHostageSlimeSlotFull() const {
	return GetHostageSlimeCount() >= SkillControl::GetMaxHostageSlimeSlotNumber();
}

/// Which partner of those with the same weapon this is, from 1; 0 without a weapon.
static int PlaceAmongEqual(const std::vector<PlayerGameState::SlimeWeaponData>& partners, size_t i) {
	LootObject type = partners[i].weapon->weaponType;
	if (type == LootObject::None) return 0;
	// The range ends after i itself, so a partner counts too: weapons A, B, none, A get the places
	// 1, 1, 0, 2.
	return int(
	    std::count_if(partners.begin(), partners.begin() + long(i) + 1, [&](auto& p) { return p.weapon->weaponType == type; }));
}
int PlayerGameState::GetWeaponTypeCount() const {
	int types = 0;
	// Place 1 falls to the first bearer of a weapon, so counting these counts the kinds: places 1,
	// 1, 0, 2 make two.
	for (size_t i = 0; i < SlimeWeaponDataList.size(); i++) types += PlaceAmongEqual(SlimeWeaponDataList, i) == 1;
	return types;
}
int PlayerGameState::GetMaxCountWeapon() const {
	int most = 0;
	// The last bearer in the largest group has that group's size as its place: places 1, 1, 0, 2
	// give 2. Without weapons it stays 0.
	for (size_t i = 0; i < SlimeWeaponDataList.size(); i++) most = std::max(most, PlaceAmongEqual(SlimeWeaponDataList, i));
	return most;
}

void PlayerGameState::LoadWeapons(
    const std::vector<int>& slimeLevels, const std::vector<LootObject>& weaponTypes, const std::vector<int>& weaponLevels) {
	if (slimeLevels.size() != weaponTypes.size() || slimeLevels.size() != weaponLevels.size())
		LogWarning("the saved partners and their weapons don't match");
	// Lists of unequal length are used as far as the shortest one goes, so no index runs past an
	// end; partners beyond it are dropped.
	size_t count = std::min({slimeLevels.size(), weaponTypes.size(), weaponLevels.size()});
	for (size_t i = 0; i < count; i++) {
		const WeaponDataSO* weapon = WeaponDataControl::Instance()->GetWeaponDataByType(weaponTypes[i]);
		if (!weapon && weaponTypes[i] != LootObject::None) LogWarning("a saved partner carries " + ToText(weaponTypes[i]));
		// The effect is asked for while loading, so the run's items have to be restored before its
		// partners if it is to count. The partner still comes back, just without a weapon.
		if (HaveEffect(ItemEffectType::EffectNoWeapon)) weapon = nullptr;
		// A saved level of 0 becomes 1, and one above MaxLevel becomes MaxLevel. Without a weapon
		// the level is 1, whatever was saved.
		int level = weapon ? std::clamp(weaponLevels[i], 1, WeaponDataSO::MaxLevel) : 1;
		OnLoadPartner(
		    std::clamp(slimeLevels[i], 1, SkinDataConfigSO::LastBredSkin), weapon ? weapon : WeaponDataSO::None(), level);
	}
}

// ---- Offers

Tier PlayerGameState::GetWeaponTier() {
	auto& tiers = WeaponDataControl::Instance()->TierDataList;
	float luck = TalentManager::GetValue(TalentType::Lucky);
	// Each tier gets its own draw, so a commoner one has a turn only after the rarer ones missed.
	// With even draws from 0 to 1 and chances of 0.1 and then 0.3, the second tier comes up in 0.9
	// * 0.3 = 0.27 of the cases.
	for (auto data = tiers.rbegin(); data != tiers.rend(); ++data) // the rarest is tried first
		if (world->random.Value() <= data->Chance(PartNo, luck)) return data->tier;
	return Tier::Common;
}

const WeaponDataSO* PlayerGameState::GetWeaponItemByTire(Tier tier) {
	auto& weapons = WeaponDataControl::Instance()->weaponDataList;
	int stage = StageControl::GetMaxUnlockStageLevel();
	auto isOffered = [&](const WeaponDataSO& w) {
		return std::find(currentShopWeapons_.begin(), currentShopWeapons_.end(), &w) != currentShopWeapons_.end();
	};
	// Steps down a tier as long as nothing fits. The comparison with the stage is strict: a weapon
	// with unlockStage 2 needs a highest unlocked stage of 3.
	for (int t = int(tier); t >= 0; t--) {
		std::vector<const WeaponDataSO*> candidates;
		for (const WeaponDataSO& w : weapons)
			if (w.tier == Tier(t) && w.unlockStage < stage && !isOffered(w)) candidates.push_back(&w);
		if (!candidates.empty()) return world->random.Pick(candidates);
	}
	LogError("weaponDataList common count = 0,weaponDataList count =" + std::to_string(weapons.size()));
	return nullptr;
}

const std::vector<const WeaponDataSO*>& PlayerGameState::GetShopWeaponList() {
	// The list has to be empty before the draws and grow with them, because GetWeaponItemByTire
	// leaves out what is already in it. That keeps the offers different from each other. A failed
	// draw is logged and makes the list shorter, and the returned reference shows the next visit's
	// offers once this runs again.
	currentShopWeapons_.clear();
	for (int i = 0; i < SHOP_WEAPON_NUMBER; i++)
		if (const WeaponDataSO* weapon = GetWeaponItem(); weapon && weapon->weaponType != LootObject::None)
			currentShopWeapons_.push_back(weapon);
		else
			LogError("Weapon Item null," + std::to_string(i));
	return currentShopWeapons_;
}
