/*
 * Copies a run between the live game objects and a flat record that can be saved. KeepRun reads
 * items, effects, cards, partners, resources and hit points out of the game; RestoreRun replays
 * them through the game's own calls and then sets the plain counters. Both directions share one
 * list of counter pairs, so a counter added there is both saved and loaded.
 */
#include "game/flow/endless/RunRecord.h"

#include <algorithm>

#include "game/actors/PlayerContainer.h"
#include "game/actors/QuibPlayer.h"
#include "game/core/util/Numbers.h"
#include "game/data/GameData.h"
#include "game/data/TokenConfig.h"
#include "game/data/WeaponData.h"
#include "game/run/rules/SideCatalogues.h"
#include "game/skills/WingControl.h"

using GameConstant::ResType;

/// Calls `copy(in the record, in the game)` for all that is kept just as it is.
template <class Record, class Copy>
static void ForEachCounter(Record& r, Copy copy) {
	copy(r.m_savedHostageSlime, PlayerContainer::Instance()->m_savedHostageSlime);
	PlayerGameState& run = TheRun();
	copy(r.rebornCount, run.rebornCount);
	copy(r.tempRebornAddCount, run.tempAddRebornCount);
	copy(r.freeRefreshItemCount, run.freeRefreshItemCount);
	copy(r.freeRefreshRelicCount, run.freeRefreshRelicCount);
	copy(r.noShoppingCount, run.NoShoppingCount);
	copy(r.capitalismUseGold, run.capitalismUseGold);
	copy(r.cannonStoreGold, run.cannonStoreGold);
	copy(r.insuranceLoseHp, run.insuranceLoseHp);
	copy(r.staminaUsePartNo, run.staminaUsePartNo);
	copy(r.insureUseCount, run.insureUseCount);
	copy(r.tokenDropTimes, run.tokenDropTimes);
	copy(r.tokenDropNum, run.tokenDropNum);
	copy(r.bossKillNumber, run.bossKillNumber);
	copy(r.enemyKillNumber, run.enemyKillNumber);
	copy(r.controlEnemyNumber, run.controlEnemyNumber);
	copy(r.goldGainNumber, run.goldGainNumber);
	copy(r.shopOpenCount, run.itemShopData.shopOpenCount);
	copy(r.effectCardChance, run.itemShopData.effectCardChance);
}

// The lists are appended to, not replaced, so a record that already holds a run would end up with
// its entries twice.
void RunRecord::KeepRun() {
	haveData = true;
	ForEachCounter(*this, [](auto& kept, auto& live) { kept = live; });
	PlayerGameState& run = TheRun();
	// Wings are left out here; on loading, the Wing found in the scene brings its own item.
	for (auto [item, count] : run.ItemDicts)
		if (!item->isWing) itemDataList.push_back({item->key(), item->isRelic, count});
	for (auto& fired : run.GetTriggeredEffects()) triggerEffectDataList.push_back({{}, fired.entry, fired.value, fired.count});
	for (auto* card : run.ConsumeItemList) consumeItemList.push_back(card->key);
	// The three lists grow together, so index i means the same partner in each of them;
	// LoadWeapons gets them back side by side.
	for (auto& partner : run.SlimeWeaponDataList) {
		weaponNameList.push_back(partner.weapon->weaponType);
		weaponLevelList.push_back(partner.weaponLevel);
		hostageSlimeLevelList.push_back(partner.slimeLevel);
	}
	tempGold = GameData::Instance()->GetTempResByType(ResType::Gold);
	tempHammer = GameData::Instance()->GetTempResByType(ResType::Hammer);
	currentHp = PlayerContainer::Instance()->ControlledPlayerBase->CurrentHp;
	isTenfoldHp = true;
	TokenGameData::ApplyTokenAdd();
	for (auto [type, amount] : GameData::Instance()->runGains) gains.push_back({type, amount});
}

/// Whatever a save says, the run can count on from there.
static int WithinReach(int count) { return std::clamp(count, -1, 100'000'000); }
// Takes what is not a plain int, such as the float chance or the list of slimes, and passes it
// through unchanged. An int prefers the overload above: 2,000,000,000 becomes 100,000,000 and -50
// becomes -1, the value staminaUsePartNo starts with.
static const auto& WithinReach(const auto& other) { return other; }

void RunRecord::RestoreRun(
    const ConsumeItemDataControl& consumables, void (PlayerGameState::*loadItems)(const std::vector<ItemData>&)) const {
	PlayerGameState& run = TheRun();
	for (auto& fired : triggerEffectDataList)
		if (fired.EffectCount > 0) run.TriggerEffect(fired.EffectData, fired.EffectCount);
	// A key the catalogue does not know is skipped, so the other cards still load.
	for (auto& key : consumeItemList)
		if (auto* card = consumables.GetItemData(key)) run.AddConsumeItem(card);
	(run.*loadItems)(itemDataList);
	if (auto* wing = World::Current()->Find<Wing>()) wing->BringItem();
	run.LoadWeapons(hostageSlimeLevelList, weaponNameList, weaponLevelList);
	GameData::Instance()->InitTempStageRes();
	GameData::Instance()->AddTempRes(ResType::Gold, std::max(0, tempGold));
	GameData::Instance()->AddTempRes(ResType::Hammer, std::max(0, tempHammer));
	// Assigned, not added, so the saved amount stands whatever the entry held before.
	for (auto& gain : gains) GameData::Instance()->runGains[gain.resType] = gain.resCount;
	// Comes after the items, effects and gold, so the saved counters overwrite whatever those
	// calls counted on the way.
	ForEachCounter(*this, [](auto& kept, auto& live) { live = WithinReach(kept); });
	run.IsLoadingGame = run.IsStatDirty = true;
	// An older record with currentHp 37 resumes with 370; a newer one uses the number as it is.
	PlayerContainer::Instance()->MasterPlayer->ResumeWithHp(CeilMul(isTenfoldHp ? 1 : 10, currentHp));
}
