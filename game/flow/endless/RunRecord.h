#pragma once
#include "game/data/GameConfig.h"
#include "game/run/rules/PlayerGameState.h"

class ConsumeItemDataControl;

/// The fields of a RunRecord, for the FIELDS of each save.
#define RUN_FIELDS \
	itemDataList, relicDataList, consumeItemList, triggerEffectDataList, weaponNameList, weaponLevelList, hostageSlimeLevelList, \
	    m_savedHostageSlime, tempGold, tempHammer, currentHp, isTenfoldHp, stageTime, rebornCount, tempRebornAddCount, \
	    freeRefreshItemCount, freeRefreshRelicCount, noShoppingCount, capitalismUseGold, cannonStoreGold, insuranceLoseHp, \
	    staminaUsePartNo, insureUseCount, tokenDropTimes, tokenDropNum, bossKillNumber, enemyKillNumber, controlEnemyNumber, \
	    goldGainNumber, shopOpenCount, effectCardChance, gains

/// What the saves of all runs keep alike: items, partners, hit points, gold and counters.
struct RunRecord {
	struct TriggerEffectData {
		ItemEffectType EffectType = ItemEffectType::StatMaxHp; // not read
		::EffectData EffectData;
		float EffectValue = 0; // of all its triggers together
		int EffectCount = 0;
		FIELDS(EffectType, EffectData, EffectValue, EffectCount)
	};

	bool haveData = false; // there is a run to go on with
	std::vector<ItemData> itemDataList, relicDataList; // relics are in the first too; the second stays empty
	std::vector<std::string> consumeItemList;
	std::vector<TriggerEffectData> triggerEffectDataList;
	std::vector<GameConstant::LootObject> weaponNameList; // these three by partner
	std::vector<int> weaponLevelList, hostageSlimeLevelList;
	std::vector<int> m_savedHostageSlime;
	int tempGold = 0, tempHammer = 0, currentHp = 0;
	bool isTenfoldHp = false; // older saves count a tenth of the hit points
	float stageTime = 0;
	int rebornCount = 0, tempRebornAddCount = 0, freeRefreshItemCount = 0, freeRefreshRelicCount = 0, noShoppingCount = 0;
	int capitalismUseGold = 0, cannonStoreGold = 0, insuranceLoseHp = 0, staminaUsePartNo = -1, insureUseCount = 0,
	    tokenDropTimes = 0, tokenDropNum = 0;
	int bossKillNumber = 0, enemyKillNumber = 0, controlEnemyNumber = 0, goldGainNumber = 0;
	int shopOpenCount = 0; // this and the next are the item shop's
	float effectCardChance = 0;
	std::vector<GameConfig::DefaultRes> gains; // GameData::runGains

protected:
	/// Fills an empty record from the run that is being played, and banks the run's tokens.
	void KeepRun();
	/// Gives all of it to a run that is empty until then; the mode's own catalogues name the things.
	void RestoreRun(
	    const ConsumeItemDataControl& consumables, void (PlayerGameState::*loadItems)(const std::vector<ItemData>&)) const;
};
