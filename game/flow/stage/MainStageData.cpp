#include "game/flow/stage/MainStageData.h"

#include <algorithm>

#include "game/actors/PlayerContainer.h"
#include "game/actors/QuibPlayer.h"
#include "game/actors/companions/HostageSlime.h"
#include "game/core/save/GamePlayerPrefs.h"
#include "game/data/GameData.h"
#include "game/data/WeaponData.h"
#include "game/flow/rules/StageControl.h"
#include "game/flow/stage/MainStageNewManager.h"
#include "game/run/rules/PlayerGameState.h"
#include "game/skills/WingControl.h"

using namespace GameConstant;

// ---- What lasts

static auto IsEntryOf(int stageNo, bool isHard) {
	return [=](const MainStageNewData::StageData& entry) { return entry.stageNo == stageNo && entry.isHard == isHard; };
}

bool MainStageNewData::StageData::HaveGetChest() const { return std::ranges::count(rewardChestStatus, ChestStatus::Get) > 0; }

MainStageNewData::StageData MainStageNewData::GetStageData(int stageNo, bool isHard) const {
	auto stored = std::ranges::find_if(stageDataList, IsEntryOf(stageNo, isHard));
	StageData entry =
	    stored != stageDataList.end() ? *stored : StageData{.stageNo = stageNo, .isHard = isHard, .isUnlock = stageNo == 1 && !isHard};
	entry.rewardChestStatus.resize(Chests, ChestStatus::NotGet);
	return entry;
}

void MainStageNewData::SaveStageData(const StageData& stageData) {
	auto stored = std::ranges::find_if(stageDataList, IsEntryOf(stageData.stageNo, stageData.isHard));
	if (stored != stageDataList.end())
		*stored = stageData;
	else
		stageDataList.push_back(stageData);
	SaveData();
}

int MainStageNewData::GetMaxUnlockStage(bool isHard) const {
	for (int stage = StageControl::Instance()->MaxStageCount; stage >= 1; stage--)
		if (GetStageData(stage, isHard).isUnlock) return stage;
	return isHard ? -1 : 1;
}

bool MainStageNewData::IsNormalClear() const { return GetStageData(StageControl::Instance()->MaxStageCount, false).isClear; }

// ---- A stage that was left halfway

void MainStageProgressData::SaveProgressData() {
	const MainStageNewManager& stage = *MainStageNewManager::Instance();
	haveData = true;
	StageNo = stage.CurrentStageNo;
	PartNo = StageControl::CurrentPartNo();
	isHard = stage.IsHard;
	stageTime = stage.stageTime;
	itemDataDict.clear();
	for (auto [item, count] : TheRun().ItemDicts)
		if (!item->isWing) itemDataDict[item->key()] = count;
	weaponNameList.clear();
	weaponLevelList.clear();
	hostageSlimeLevelList.clear();
	for (auto& partner : TheRun().SlimeWeaponDataList) {
		weaponNameList.push_back(partner.weapon->weaponType);
		weaponLevelList.push_back(partner.slime && partner.slime->Weapon() ? partner.slime->weaponLevelNoBuff : partner.weaponLevel);
		hostageSlimeLevelList.push_back(partner.slimeLevel);
	}
	tempGold = GameData::Instance()->GetTempResByType(ResType::Gold);
	tempHammer = GameData::Instance()->GetTempResByType(ResType::Hammer);
	currentHp = PlayerContainer::Instance()->ControlledPlayerBase->CurrentHp;
	SaveData();
	GamePlayerPrefs::SaveImmediate();
}

void MainStageProgressData::Clear() {
	*this = {};
	DataKey = MainStageProgressDataKey;
	SaveData();
	GamePlayerPrefs::SaveImmediate();
}

bool MainStageProgressData::IsPlayable() const {
	const StageControl& mode = *StageControl::Instance();
	if (!haveData || StageNo < 1 || StageNo > mode.MaxStageCount) return false;
	const StageConfig* stage = mode.GetStageConfigByStageNo(StageNo, isHard);
	return stage && PartNo >= 0 && PartNo < stage->GetPartCount();
}

void MainStageProgressData::RestoreRun() const {
	PlayerGameState& run = TheRun();
	PlayerContainer& party = *PlayerContainer::Instance();
	std::vector<ItemData> items;
	for (auto& [name, count] : itemDataDict) items.push_back({.itemName = name, .itemCount = count});
	run.LoadItems(items);
	if (auto* wing = World::Current()->Find<Wing>()) wing->BringItem();
	run.LoadWeapons(hostageSlimeLevelList, weaponNameList, weaponLevelList);
	party.m_savedHostageSlime = hostageSlimeLevelList; // they still come home with the player
	GameData::Instance()->InitTempStageRes(); // what items pay when they are gained was paid the first time
	GameData::Instance()->AddTempRes(ResType::Gold, std::max(0, tempGold));
	GameData::Instance()->AddTempRes(ResType::Hammer, std::max(0, tempHammer));
	run.PartNo = PartNo;
	run.IsLoadingGame = run.IsStatDirty = true;
	party.MasterPlayer->ResumeWithHp(currentHp);
}
