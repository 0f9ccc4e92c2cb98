/*
 * Answers questions about roles from the RoleInfos table, together with which special roles were
 * bought. OnLoad builds the sorted list of special roles and reads the purchases from the save, so
 * it must run before the queries about them. UnlockRoleType then keeps the save and the list in
 * memory in step.
 */
#include "game/actors/rules/RoleTypeSO.h"

#include <algorithm>

#include "game/core/save/GamePlayerPrefs.h"
#include "game/data/GameData.h"
#include "game/data/tables/StringTemplate.h"

REGISTER_DATA_ASSET(RoleTypeSO)

static std::string UnlockKey(GameConstant::RoleType role) { return "Unlock_" + ToText(role); }

void RoleTypeSO::OnLoad() {
	for (const RoleInfo& info : RoleInfos) {
		if (!info.specialRole) continue;
		special_.push_back(info);
		if (GamePlayerPrefs::GetInt(UnlockKey(info.roleType), 0) == 1) unlockedSpecial_.push_back(info.roleType);
	}
	std::stable_sort(special_.begin(), special_.end(), [](auto& a, auto& b) { return a.needCard < b.needCard; });
}

const RoleTypeSO::RoleInfo& RoleTypeSO::GetRoleInfo(RoleType role) const {
	// A static, because the caller gets a reference.
	static const RoleInfo unknown;
	for (const RoleInfo& info : RoleInfos)
		if (info.roleType == role) return info;
	return unknown;
}

bool RoleTypeSO::IsRoleUnlock(RoleType role) const {
	const RoleInfo& info = GetRoleInfo(role);
	// A role outside the catalogue counts as locked.
	if (info.roleType == RoleType::None) return false;
	return !info.specialRole || std::find(unlockedSpecial_.begin(), unlockedSpecial_.end(), role) != unlockedSpecial_.end();
}
void RoleTypeSO::UnlockRoleType(RoleType role) {
	// Also keeps a role from entering the list twice, which would double its chance in the random
	// pick.
	if (IsRoleUnlock(role)) return;
	// The key holds the role's name as text, so renaming a role would lock it again for those who
	// bought it.
	GamePlayerPrefs::SetInt(UnlockKey(role), 1, true);
	unlockedSpecial_.push_back(role);
	GameData::EngineAnalyticsCustom("UnlockRole", {{"role", ToText(role)}});
}

std::string RoleTypeSO::GetBlood(RoleType role) const {
	switch (GetBrokenType(role)) {
		case BrokenType::Breakdown: return "Prefabs/Weapon/Dot/Breakdown";
		case BrokenType::OilLeak: return "Prefabs/Weapon/Dot/oil_leak";
		// Zombies bleed here, though their hit feedback is their own.
		default: return "Prefabs/Weapon/Dot/bleed";
	}
}
std::string RoleTypeSO::GetEnemyHitFeedback(RoleType role) const {
	const std::string folder = "Prefabs/AllItem/Feedback/EnemyHitFeedback_";
	switch (GetBrokenType(role)) {
		case BrokenType::Breakdown:
		case BrokenType::OilLeak: return folder + "machine";
		case BrokenType::Zombie: return folder + "zombie";
		default: return folder + "bleed";
	}
}
std::string RoleTypeSO::GetRoleName(RoleType role) const { return StringTemplate::TextOf("RoleName:" + ToText(role)); }

std::vector<RoleTypeSO::RoleInfo> RoleTypeSO::GetAllShopRoleInfos() const {
	std::vector<RoleInfo> all;
	for (const RoleInfo& info : RoleInfos)
		if (info.isShowInShop) all.push_back(info);
	return all;
}
GameConstant::RoleType RoleTypeSO::GetRandomUnlockSpecialRoleType() const {
	return unlockedSpecial_.empty() ? RoleType::None : World::Current()->random.Pick(unlockedSpecial_);
}
GameConstant::RoleType RoleTypeSO::GetRandomUnlockPossessRoleType() const {
	std::vector<RoleType> all;
	for (const RoleInfo& info : RoleInfos) {
		bool races = info.roleType == RoleType::RaceTaxi || info.roleType == RoleType::RaceArmoredCar ||
		    info.roleType == RoleType::RaceCoffin;
		// The racing roles are left out even when they can be possessed.
		if (info.canPossess && !races) all.push_back(info.roleType);
	}
	return all.empty() ? RoleType::Goobin : World::Current()->random.Pick(all);
}
