#pragma once
#include "game/core/GameConstant.h"
#include "game/data/tables/StringTemplate.h"

// Stages and modes. Columns stand in the order of the table's text; what nothing reads is marked so.

/// Where a stage's level template lies, and how much stronger than usual its enemies are.
struct StageRow {
	std::string path, templateName; // joined as they are
	int difficult = 0; // levels added to every enemy
	int resourceLV = 0; // levels added to what they drop
	int difficultBossAtt = 0, difficultBossHP = 0; // levels added to elites and bosses
	int difficultAtt = 0, difficultHP = 0; // levels added to all others

	std::string LevelPath() const { return path + templateName; }
};

/// The stages of the main mode, by number.
struct StageTemplate : TextTable<StageTemplate>, StageRow {
	int chapter = 0;
	std::string reward; // "builder", "chest1", "chest2" or "boss"
	TextList chapterNameList;
	StringTemplate::Row chapterName; // the first of the list; its key also names the chapter's map picture
	std::string stageName, rebornCharacter, adCharacter; // not read
	int coin = 0, diamond = 0; // not read
	TABLE(StageTemplate, path, templateName, chapter, reward, chapterNameList, stageName, difficult, resourceLV, difficultBossAtt,
	    difficultBossHP, difficultAtt, difficultHP, coin, diamond, rebornCharacter, adCharacter)
	void OnRead() { chapterName = FirstOf(chapterNameList); }
};

/// The stages of the survive challenge, by number.
struct SurviveTemplate : TextTable<SurviveTemplate>, StageRow {
	std::string coin; // not read
	std::string diamond; // for each chest of the result, separated by commas
	int time = 0; // not read
	TABLE(SurviveTemplate, path, templateName, difficult, resourceLV, difficultBossAtt, difficultBossHP, difficultAtt,
	    difficultHP, coin, diamond, time)
};

/// What the three battle kinds of the crazy stage have in common; `coin`, `diamond` and `card` are the reward.
struct CrazyStageRow : StageRow {
	int coin = 0, diamond = 0, card = 0;
};
#define CRAZY_STAGE_TABLE(Name) \
	TABLE(Name, path, templateName, difficult, resourceLV, difficultBossAtt, difficultBossHP, difficultAtt, difficultHP, coin, \
	    diamond, card)
/// The defence of the city, by level.
struct CrazyStageTemplate : TextTable<CrazyStageTemplate>, CrazyStageRow {
	CRAZY_STAGE_TABLE(CrazyStageTemplate)
};
/// The defence outside of it.
struct CrazyStageOutTemplate : TextTable<CrazyStageOutTemplate>, CrazyStageRow {
	CRAZY_STAGE_TABLE(CrazyStageOutTemplate)
};
/// The simulated battle.
struct CrazyStageSimulateTemplate : TextTable<CrazyStageSimulateTemplate>, CrazyStageRow {
	CRAZY_STAGE_TABLE(CrazyStageSimulateTemplate)
};

/// The stages of the two clean-up modes, by kind and number without a colon: "Clean3", "Sweeping12".
struct CleanStageTemplate : TextTable<CleanStageTemplate> {
	std::string path, templateName;
	std::string coin; // not read
	std::string diamond; // for each chest of the result, separated by commas
	TABLE(CleanStageTemplate, path, templateName, coin, diamond)
};

/// The races, by number.
struct RaceStageTemplate : TextTable<RaceStageTemplate> {
	std::string path, templateName;
	std::string coin, diamond; // not read
	std::string card; // sugar for each chest of the result, separated by commas
	int maxScore = 0; // the score to reach
	std::string adCharacter; // enemies that may be offered as a body for an ad, separated by commas
	TABLE(RaceStageTemplate, path, templateName, coin, diamond, card, maxScore, adCharacter)
};

/// Not read: a mode that was just played can be played again at once. By GameType.
struct GameUnlockTemplate : TextTable<GameUnlockTemplate> {
	int level = 0, diamond = 0;
	int cooldown = 0; // s
	std::string buildingname;
	TABLE(GameUnlockTemplate, level, diamond, cooldown, buildingname)
};

/// What the first kill of a zone's boss brings, by difficulty point and zone from 1 on: "3:2".
struct PressureRewardsTemplate : TextTable<PressureRewardsTemplate> {
	GameConstant::ResType resType = GameConstant::ResType::None;
	int ResNumber = 0;
	TABLE(PressureRewardsTemplate, resType, ResNumber)
};

/// The upgrade levels of the home base's defence, from 1 on. A number is the price of the next level, negative at
/// the last one; `Max` is the ammunition that fits in.
struct MainEnemyUpgradeTemplate : TextTable<MainEnemyUpgradeTemplate> {
	using ResType = GameConstant::ResType;
	int TowerA = 0, TowerB = 0, TowerC = 0, TowerD = 0, Bullet = 0;
	ResType TowerAResType{}, TowerBResType{}, TowerCResType{}, TowerDResType{}, BulletResType{};
	int TowerAMax = 0, TowerBMax = 0, TowerCMax = 0, TowerDMax = 0;
	int BulletMax = 0; // loads that the base holds
	int BulletUnload = 0; // ammunition in a load
	int Collect = 0, CollectRange = 0; // not read
	ResType CollectResType{}; // not read
	TABLE(MainEnemyUpgradeTemplate, TowerA, TowerAResType, TowerAMax, TowerB, TowerBResType, TowerBMax, TowerC, TowerCResType,
	    TowerCMax, TowerD, TowerDResType, TowerDMax, Bullet, BulletResType, BulletMax, BulletUnload, Collect, CollectResType,
	    CollectRange)
};

/// Not read.
struct EnemyExpTemplate : TextTable<EnemyExpTemplate> {
	int exp = 0;
	TABLE(EnemyExpTemplate, exp)
};
