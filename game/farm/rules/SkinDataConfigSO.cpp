/*
 * Looks up special skins and wings, hands them to the player when their purchase or building is
 * there, and words their descriptions. GiveSkin is the one place that writes an unlock, choosing
 * between the wing and the slime list in GameData. Levels are kept apart from the catalogue in
 * SkinGameData, which reads the catalogue for the highest level allowed.
 */
#include "game/farm/rules/SkinDataConfigSO.h"

#include <algorithm>

#include "engine/core/World.h"
#include "game/core/ResMgr.h"
#include "game/core/util/Numbers.h"
#include "game/data/GameData.h"
#include "game/run/rules/ItemDataSO.h"

REGISTER_DATA_ASSET(SkinDataConfigSO)

SkinDataConfigSO* SkinDataConfigSO::Instance() {
	auto* catalogue = &OneAsset<SkinDataConfigSO>("Config/SkinDataConfigSO");
	// The first call subscribes to purchases. The flag is set before IapManager is touched, so
	// later or nested calls don't subscribe again.
	if (!std::exchange(catalogue->listens_, true))
		IapManager::Instance()->OnIapStatusChanged.Add([catalogue] { catalogue->OnIapStatusChanged(); });
	return catalogue;
}

void SkinDataConfigSO::OnLoad() {
	auto expect = [&](bool right, const SkinData& skin, const char* what) {
		if (!right) Fault(ToText(skin.skinType) + " " + std::to_string(skin.skinId) + ": " + what);
	};
	for (const SkinData& skin : skinDatas) {
		expect(size_t(skin.maxLevel) <= vipSkinDamageBonus.size(), skin, "each level needs a damage bonus");
		// Entry 0 of the prices is unused, so 5 levels need entries 1 to 4, which is a list of 5.
		expect(size_t(skin.maxLevel) <= skinLevelUpDatas.size(), skin, "each step needs a price");
		bool isBuilt = skin.unlockType == SkinUnlockType::Builder;
		// Holds both ways: a built skin must name its building, and a skin won otherwise must name
		// none.
		expect(isBuilt == (skin.unlockBuilderType != BuilderItemType::None), skin, "names what builds it when something does");
	}
}

// Returns a copy. For an unknown skin that is the default entry, with highest level 1 and unlock
// type None.
SkinDataConfigSO::SkinData SkinDataConfigSO::GetSkinData(SkinType skinType, int skinId) const {
	for (const SkinData& skin : skinDatas)
		if (skin.skinType == skinType && skin.skinId == skinId) return skin;
	return {};
}

static void GiveSkin(const SkinDataConfigSO::SkinData& skin) {
	if (skin.skinType == SkinType::Wing)
		GameData::Instance()->UnlockWingSkin(skin.skinId);
	else
		GameData::Instance()->UnlockSlimeSkin(skin.skinId);
}
// Gives without asking whether the skin is owned, as UnlockSkinByIap does too, so call either once
// for each unlock.
void SkinDataConfigSO::UnlockSkinByBuilderKey(BuilderItemType builderItemType) const {
	for (const SkinData& skin : skinDatas)
		if (skin.unlockType == SkinUnlockType::Builder && skin.unlockBuilderType == builderItemType) GiveSkin(skin);
}
void SkinDataConfigSO::UnlockSkinByIap(VipType vipType) const {
	for (const SkinData& skin : skinDatas)
		if (skin.unlockType == SkinUnlockType::IAP && skin.unlockVipType == vipType) GiveSkin(skin);
}
// Can run again and again, because skins that are owned already are passed over.
void SkinDataConfigSO::OnIapStatusChanged() const {
	for (const SkinData& skin : skinDatas)
		if (skin.unlockType == SkinUnlockType::IAP && IapManager::Instance()->IsUnlockVip(skin.unlockVipType))
			GiveUnlessOwned(skin);
}
void SkinDataConfigSO::GiveUnlessOwned(const SkinData& skin) {
	const GameData& owned = *GameData::Instance();
	bool isWing = skin.skinType == SkinType::Wing;
	if (!(isWing ? owned.IsWingSkinUnlock(skin.skinId) : owned.IsSlimeSkinUnlock(skin.skinId))) GiveSkin(skin);
}

float SkinDataConfigSO::GetVipSkinDamageBonus(int level) const {
	// Levels count from 1 and entries from 0, so level 3 reads entry 2; a level outside the list
	// brings no bonus.
	return level >= 1 && level <= int(vipSkinDamageBonus.size()) ? vipSkinDamageBonus[size_t(level - 1)] : 0;
}
std::string SkinDataConfigSO::GetVipSkinDamageBonusStr(int level) const { return PercentText(GetVipSkinDamageBonus(level), 2); }

std::string SkinDataConfigSO::IconOf(SkinType skinType, int skinId) {
	return skinType == SkinType::Wing ? WingIconPath(skinId) : GameData::SkinIconPath(skinId);
}
// A wing's text comes from its item at this level and stays empty if that can't be loaded. Slime
// skin 12 uses "slimeDesc", 101 uses "slimeDesc101", each filled with the damage bonus. A line
// about its hits follows if there is a text for its tag.
std::string SkinDataConfigSO::DescriptionOf(SkinType skinType, int skinId, int level) const {
	std::string desc;
	if (skinType == SkinType::Wing) {
		auto* wing = ResMgr::Load<WingItemDataSO>(WingItemDataSO::PathOf(skinId, level));
		if (wing) desc = Replaced(wing->GetItemDesc(), "#00D1FF", "#0A7FB0"); // a card's light blue is lost on cream
	} else {
		std::string which = skinId <= LastBredSkin ? "" : std::to_string(skinId); // the bred ones share a text
		desc = FillText(StringTemplate::TextOf("slimeDesc" + which), {GetVipSkinDamageBonusStr(level)});
	}
	auto shots = StringTemplate::Tem("SkinShots:" + ToText(GetSkinData(skinType, skinId).damageTag));
	return shots ? desc + "\n" + shots->text : desc;
}

// ---- Levels

int SkinGameData::GetSkinLevel(SkinType skinType, int skinId) const {
	// At least 1, as clamp needs a lower bound that is not above the upper one. A saved level of
	// 12 reads as 10 if the catalogue now ends at 10.
	int highest = std::max(1, SkinDataConfigSO::Instance()->GetSkinData(skinType, skinId).maxLevel);
	for (const SkinData& skin : skinDataList)
		if (skin.skinType == skinType && skin.skinId == skinId) return std::clamp(skin.skinLevel, 1, highest);
	return 1;
}
void SkinGameData::SetSkinLevel(SkinType skinType, int skinId, int level) {
	auto isIt = [&](const SkinData& s) { return s.skinType == skinType && s.skinId == skinId; };
	auto skin = std::find_if(skinDataList.begin(), skinDataList.end(), isIt);
	// Inserting may move the list, so the iterator is taken anew from insert. The level is stored
	// as given; limits apply when it is read.
	if (skin == skinDataList.end()) skin = skinDataList.insert(skin, {skinType, skinId});
	skin->skinLevel = level;
	SaveData();
}
