#pragma once
#include "game/core/save/GameDataBase.h"
#include "game/flow/rules/EndlessStageControl.h"
#include "game/run/rules/PlayerGameState.h"

/// An endless run that was left halfway. It is written when a room begins and when its reward is taken.
struct EndlessProgressData : GameDataBase<EndlessProgressData> {
	struct TriggerEffectData {
		ItemEffectType EffectType = ItemEffectType::StatMaxHp; // not read
		::EffectData EffectData;
		float EffectValue = 0; // not read
		int EffectCount = 0;
		FIELDS(EffectType, EffectData, EffectValue, EffectCount)
	};

	static EndlessProgressData LoadData() { return GameDataBase::LoadData("EndlessProgressData"); }
	/// Writes the run that is being played.
	static void SaveDatas();
	static void ClearData();
	/// Its tower, its zones and its last room exist, and a way leads on from there.
	bool IsPlayable() const;
	/// Makes it the run that is being played, which must be an empty one until then.
	void UseSaveData() const;

	bool haveData = false; // there is a run to go on with
	int StageNo = 0, CurrentZone = 0;
	int TotalShowPartCount = 0, TotalShowPartCountNoSpecial = 0, TheZoneNormalPartNo = 0, TheZonePartNo = 0;
	std::vector<EndlessStageControl::LevelPartData> chooseLevelPartData; // the last is the room to build again
	std::vector<int> zoneList;
	int TotalPartCount = 0;
	std::vector<ItemData> itemDataList, relicDataList; // relics are in the first too; the second stays empty
	std::vector<std::string> consumeItemList;
	std::vector<TriggerEffectData> triggerEffectDataList;
	std::vector<GameConstant::LootObject> weaponNameList; // these three by partner
	std::vector<int> weaponLevelList, hostageSlimeLevelList;
	std::vector<int> m_savedHostageSlime;
	int tempGold = 0, tempHammer = 0, currentHp = 0;
	float stageTime = 0;
	int rebornCount = 0, tempRebornAddCount = 0, freeRefreshItemCount = 0, freeRefreshRelicCount = 0, noShoppingCount = 0;
	int capitalismUseGold = 0, staminaUsePartNo = -1, insureUseCount = 0, tokenDropTimes = 0, tokenDropNum = 0;
	int bossKillNumber = 0, enemyKillNumber = 0, controlEnemyNumber = 0, goldGainNumber = 0;
	FIELDS(haveData, StageNo, CurrentZone, TotalShowPartCount, TotalShowPartCountNoSpecial, TheZoneNormalPartNo, TheZonePartNo,
	    chooseLevelPartData, zoneList, TotalPartCount, itemDataList, relicDataList, consumeItemList, triggerEffectDataList,
	    weaponNameList, weaponLevelList, hostageSlimeLevelList, m_savedHostageSlime, tempGold, tempHammer, currentHp, stageTime,
	    rebornCount, tempRebornAddCount, freeRefreshItemCount, freeRefreshRelicCount, noShoppingCount, capitalismUseGold,
	    staminaUsePartNo, insureUseCount, tokenDropTimes, tokenDropNum, bossKillNumber, enemyKillNumber, controlEnemyNumber,
	    goldGainNumber)
};
