#include "game/flow/endless/EndlessProgressData.h"

#include "game/actors/PlayerContainer.h"
#include "game/actors/QuibPlayer.h"
#include "game/actors/companions/HostageSlime.h"
#include "game/core/EventManager.h"
#include "game/core/save/GamePlayerPrefs.h"
#include "game/data/GameData.h"
#include "game/data/TokenConfig.h"
#include "game/data/WeaponData.h"
#include "game/flow/endless/EndlessManager.h"
#include "game/run/rules/SideCatalogues.h"
#include "game/skills/WingControl.h"

using namespace GameConstant;

/// Calls `copy(in the record, in the game)` for all that is kept just as it is.
template <class Record, class Copy>
static void ForEachKept(Record& r, Copy copy) {
	EndlessStageControl& tower = *EndlessStageControl::Instance();
	copy(r.CurrentZone, tower.CurrentZone);
	copy(r.TotalShowPartCount, tower.TotalShowPartCount);
	copy(r.TotalShowPartCountNoSpecial, tower.TotalShowPartCountNoSpecial);
	copy(r.TheZoneNormalPartNo, tower.TheZoneNormalPartNo);
	copy(r.TheZonePartNo, tower.TheZonePartNo);
	copy(r.chooseLevelPartData, tower.chooseLevelPartData);
	copy(r.zoneList, tower.ZoneList);
	copy(r.TotalPartCount, EndlessManager::Instance()->TotalPartCount);
	copy(r.stageTime, EndlessManager::Instance()->stageTime);
	copy(r.m_savedHostageSlime, PlayerContainer::Instance()->m_savedHostageSlime);
	PlayerGameState& run = TheRun();
	copy(r.rebornCount, run.rebornCount);
	copy(r.tempRebornAddCount, run.tempAddRebornCount);
	copy(r.freeRefreshItemCount, run.freeRefreshItemCount);
	copy(r.freeRefreshRelicCount, run.freeRefreshRelicCount);
	copy(r.noShoppingCount, run.NoShoppingCount);
	copy(r.capitalismUseGold, run.capitalismUseGold);
	copy(r.staminaUsePartNo, run.staminaUsePartNo);
	copy(r.insureUseCount, run.insureUseCount);
	copy(r.tokenDropTimes, run.tokenDropTimes);
	copy(r.tokenDropNum, run.tokenDropNum);
	copy(r.bossKillNumber, run.bossKillNumber);
	copy(r.enemyKillNumber, run.enemyKillNumber);
	copy(r.controlEnemyNumber, run.controlEnemyNumber);
	copy(r.goldGainNumber, run.goldGainNumber);
}

static EndlessProgressData EmptyRunRecord() {
	EndlessProgressData record;
	record.DataKey = "EndlessProgressData";
	return record;
}

void EndlessProgressData::ClearData() {
	EmptyRunRecord().SaveData();
	GamePlayerPrefs::SaveImmediate();
}

void EndlessProgressData::SaveDatas() {
	if (GameData::CurrentGameType() != GameType::EndlessStage) return;
	EndlessProgressData r = EmptyRunRecord();
	r.haveData = true;
	r.StageNo = EndlessStageControl::Instance()->CurrentStageNo;
	ForEachKept(r, [](auto& kept, auto& live) { kept = live; });
	PlayerGameState& run = TheRun();
	for (auto [item, count] : run.ItemDicts)
		if (!item->isWing) r.itemDataList.push_back({item->key(), item->isRelic, count});
	for (auto& fired : run.GetTriggeredEffects()) r.triggerEffectDataList.push_back({{}, fired.entry, fired.value, fired.count});
	for (auto* card : run.ConsumeItemList) r.consumeItemList.push_back(card->key);
	for (auto& partner : run.SlimeWeaponDataList) {
		r.weaponNameList.push_back(partner.weapon->weaponType);
		r.weaponLevelList.push_back(
		    partner.slime && partner.slime->Weapon() ? partner.slime->weaponLevelNoBuff : partner.weaponLevel);
		r.hostageSlimeLevelList.push_back(partner.slimeLevel);
	}
	r.tempGold = GameData::Instance()->GetTempResByType(ResType::Gold);
	r.tempHammer = GameData::Instance()->GetTempResByType(ResType::Hammer);
	r.currentHp = PlayerContainer::Instance()->ControlledPlayerBase->CurrentHp;
	TokenGameData::ApplyTokenAdd();
	r.SaveData();
	GamePlayerPrefs::SaveImmediate();
}

bool EndlessProgressData::IsPlayable() const {
	if (!haveData || chooseLevelPartData.empty() || CurrentZone < 1 || CurrentZone > EndlessManager::Zones) return false;
	auto* tower = StageNo == 1 ? EndlessStageControl::Instance()->GetStageConfigByStageNo(StageNo) : nullptr;
	if (!tower || (!zoneList.empty() && zoneList.size() != EndlessManager::Zones)) return false;
	if (std::ranges::any_of(zoneList, [&](int part) { return part < 1 || part > int(tower->Parts.size()); })) return false;
	for (int count : {TotalShowPartCount, TotalShowPartCountNoSpecial, TheZoneNormalPartNo, TheZonePartNo})
		if (count < 1 || count > 10 * EndlessManager::RoomsOfAWholeRun) return false;
	const EndlessStageControl::LevelPartData& room = chooseLevelPartData.back();
	int zone = zoneList.empty() ? CurrentZone : zoneList[size_t(CurrentZone - 1)];
	bool hasNextRoom = TheZoneNormalPartNo < tower->Parts[size_t(zone - 1)].maxPartCount;
	bool leadsOn = std::ranges::any_of(
	    room.showDoorType, [&](auto door) { return IsSpecialPart(door) || (door != EndlessPartType::Lock && hasNextRoom); });
	std::string name = room.partName.substr(room.partName.rfind('/') + 1);
	bool isBossRoom = name.find("Boss") != name.npos;
	return room.partName.starts_with(tower->StagePath + "/") && CurrentAssets().Exists(room.partName) &&
	    EndlessStageConfig::IsRoomName(name) &&
	    (room.currentPartType == EndlessPartType::Boss ? isBossRoom : leadsOn && !isBossRoom);
}

void EndlessProgressData::UseSaveData() const {
	PlayerGameState& run = TheRun();
	for (auto& fired : triggerEffectDataList) run.TriggerEffect(fired.EffectData, fired.EffectCount);
	for (auto& key : consumeItemList)
		if (auto* card = ConsumeItemDataControl::Instance()->GetItemData(key)) run.AddConsumeItem(card);
	run.LoadItems(itemDataList);
	if (auto* wing = World::Current()->Find<Wing>()) wing->BringItem();
	run.LoadWeapons(hostageSlimeLevelList, weaponNameList, weaponLevelList);
	GameData::Instance()->InitTempStageRes();
	GameData::Instance()->AddTempRes(ResType::Gold, std::max(0, tempGold));
	GameData::Instance()->AddTempRes(ResType::Hammer, std::max(0, tempHammer));
	ForEachKept(*this, [](auto& kept, auto& live) { live = kept; });
	run.PartNo = TotalShowPartCount - 1; // the room is yet to wake
	run.IsLoadingGame = run.IsStatDirty = true;
	PlayerContainer::Instance()->MasterPlayer->ResumeWithHp(currentHp);
}
