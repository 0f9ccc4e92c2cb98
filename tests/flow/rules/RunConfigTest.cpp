/*
 * Checks the rules behind a run without playing one: difficulty and insurance, the record of
 * endless runs, the choice of room files, gold by room and the curves of growing bonuses. All
 * tests but the one for the curves build a World of their own, then reach the rules through static
 * calls and Instance(), so what one step sets is still there for the next. Room lookup is tested
 * on small configs written to a TempFolder, which has to be filled before the World opens it.
 */
#include <gtest/gtest.h>

#include "game/data/GameData.h"
#include "game/flow/rules/DifficultDataControl.h"
#include "game/flow/rules/EndlessGameData.h"
#include "game/flow/rules/EndlessStageControl.h"
#include "game/flow/rules/StageControl.h"
#include "game/homebase/rules/BuilderDataControl.h"
#include "tests/TempFolder.h"

using GameConstant::GameType;

TEST(Difficulty, ActsInTheEndlessRunOnly) {
	World world({.assets = {"assets"}});
	DifficultDataControl::SetDifficult(DifficultType::EnemyHpBonus, 2);
	// The chosen level is stored at once, but it has no effect until the game type is
	// EndlessStage: level 2 reads back as 2 while its value is still 0.
	EXPECT_FALSE(DifficultDataControl::HaveDifficult(DifficultType::EnemyHpBonus));
	EXPECT_EQ(DifficultDataControl::GetDifficultValue(DifficultType::EnemyHpBonus), 0);
	EXPECT_EQ(DifficultDataControl::GetDifficultLevel(DifficultType::EnemyHpBonus), 2);
	GameData::SetCurrentGameType(GameType::EndlessStage);
	EXPECT_FLOAT_EQ(DifficultDataControl::GetDifficultValue(DifficultType::EnemyHpBonus), 0.4f);
	DifficultDataControl::SetDifficult(DifficultType::EnemyHpBonus, 0);
	EXPECT_FALSE(DifficultDataControl::HaveDifficult(DifficultType::EnemyHpBonus));
	// The text is asked for by level, so it gives the 40% of level 2 although the chosen level is
	// 0 by now.
	EXPECT_EQ(DifficultDataControl::GetDifficultData(DifficultType::EnemyHpBonus)->GetDescValue(2), "40%");
}

TEST(Difficulty, PointsBuyInsuranceAndClimbTheLadder) {
	World world({.assets = {"assets"}});
	DifficultGameData& chosen = DifficultGameData::Instance();
	EXPECT_FALSE(chosen.BossKill(1)); // without any difficulty nothing counts
	DifficultDataControl::SetDifficult(DifficultType::EnemyDmgBonus, 5);
	DifficultDataControl::SetDifficult(DifficultType::EnemyHpBonus, 5);
	DifficultDataControl::SetDifficult(DifficultType::BossHpBonus, 4);
	// Each level counts one point here: 5 + 5 + 4 = 14.
	EXPECT_EQ(chosen.totalDifficultPoint, 14);
	EXPECT_EQ(chosen.GetTotalInsurePoint(), 2);
	DifficultDataControl::SetInsure(InsuranceType::TrueDamage, 2);
	DifficultDataControl::SetDifficult(DifficultType::EnemyHpBonus, 0);
	// Dropping EnemyHpBonus leaves 5 + 4 = 9 points, which earn less insurance, but the insurance
	// already taken is not handed back. The points left may therefore go below zero, and callers
	// must expect that.
	EXPECT_EQ(chosen.GetLeftInsurePoint(), -1);
	EXPECT_EQ(DifficultDataControl::GetResAddDesc(), "36%");

	EXPECT_TRUE(chosen.BossKill(2));
	EXPECT_FALSE(chosen.BossKill(2));
	chosen.CheckUpgradeMaxPoint();
	// One zone is not enough. The maximum rises by one only after the bosses of all five zones
	// have fallen.
	EXPECT_EQ(chosen.maxDifficultPoint, 1);
	for (int zone : {1, 3, 4, 5}) EXPECT_TRUE(chosen.BossKill(zone));
	chosen.CheckUpgradeMaxPoint();
	EXPECT_EQ(chosen.maxDifficultPoint, 2);
	chosen.ResetDifficultAndInsurance();
	// The second kill in zone 2 returned false because it was not new, yet it is counted, and the
	// reset of the choices leaves these counts alone.
	EXPECT_EQ(chosen.GetBossKillData(1), (std::vector<int>{1, 2, 1, 1, 1}));
	chosen.maxDifficultPoint = 15;
	chosen.totalDifficultPoint = 20;
	for (int zone = 1; zone <= 5; zone++) chosen.BossKill(zone);
	chosen.CheckUpgradeMaxPoint();
	// 15 is the top of the ladder: five more kills at 20 points do not raise it.
	EXPECT_EQ(chosen.maxDifficultPoint, 15);
}

TEST(EndlessRecord, CountsWhatWasFinished) {
	World world({});
	EndlessGameData& ever = EndlessGameData::Instance();
	ever.AddRun(false, 1, 7);
	// The room in which a run ended does not count as finished, so dying in room 7 makes 6. A run
	// that was won counts in full, and the sum below is 6 + 60 + 24 = 90.
	EXPECT_EQ(ever.GetFinishPartCount(), 6);
	EXPECT_EQ(ever.GetFinishZoneCount() + ever.GetFinishMaxZone(), 0);
	ever.AddRun(true, 5, 60);
	ever.AddRun(false, 3, 25);
	EXPECT_EQ(ever.GetFinishStageNo(), 3);
	EXPECT_EQ(ever.GetFinishAllCount(), 1);
	EXPECT_EQ(ever.GetFinishPartCount(), 90);
	EXPECT_EQ(ever.GetFinishMaxZone(), 5);
	// Zones 1 and 2 were finished by the won run and by the one that ended in zone 3; zones 3 to 5
	// only by the won one. Zone numbers outside 1 to 5 give 0 and must not read past the record.
	int counts[] = {0, 2, 2, 1, 1, 1, 0};
	for (int zone = 0; zone < 7; zone++) EXPECT_EQ(ever.GetFinishTheZoneCount(zone), counts[zone]) << zone;
	EXPECT_EQ(ever.GetFinishTheZoneCount(99), 0);
}

TEST(EndlessTower, FindsItsRoomsByName) {
	TempFolder assets;
	assets.Write("Config/EndlessStage/EndlessStageControl.json", R"({"type": "EndlessStageControl"})");
	assets.Write("Config/EndlessStage/EndlessStage1.json",
	    R"({"type": "EndlessStageConfig", "StagePath": "Rooms", "Parts": [{"partFolder": "Wood"}, {"partFolder": "Sea"}]})");
	// The names are chosen to trip a careless match: P1 is also the start of P10, Pier begins with
	// the same letter, and the number may stand in the middle or at the end.
	for (const char* room : {"Wood/Wood_Pier_P1_Path", "Wood/Wood_P10_Hill", "Wood/Wood_P10_Lake", "Wood/Wood_Elite_01",
	         "Wood/Wood_Boss", "Sea/Sea_P1", "Sea/Sea_P3_Reef", "Sea/Sea_Rest"})
		assets.Write("Rooms/" + std::string(room) + ".json", "{}");
	World world({.assets = {assets.path}});
	EndlessStageControl& run = *EndlessStageControl::Instance();
	run.LoadConfig(1);
	const EndlessStageConfig& tower = *run.CurrentStageConfig;
	// The count is the highest room number found, not the number of files: Wood has only P1 and
	// P10, but counts 10.
	EXPECT_EQ(tower.GetZonePartCount(1), 10);
	EXPECT_EQ(tower.GetNormalLevelPartPath(1, 1), "Rooms/Wood/Wood_Pier_P1_Path");
	std::set<std::string> tenth;
	// Where several files share a number, one is drawn at random. With even odds, fifty draws miss
	// one of two with a chance of about 1 in 2 to the power of 49.
	for (int i = 0; i < 50; i++) tenth.insert(tower.GetNormalLevelPartPath(1, 10));
	EXPECT_EQ(tenth, (std::set<std::string>{"Rooms/Wood/Wood_P10_Hill", "Rooms/Wood/Wood_P10_Lake"}));
	EXPECT_EQ(tower.GetNormalLevelPartPath(1, 2), "");
	EXPECT_EQ(tower.GetSpecialLevelPartPath(1, EndlessPartType::Boss), "Rooms/Wood/Wood_Boss");
	EXPECT_EQ(tower.GetSpecialLevelPartPath(1, EndlessPartType::Rest), "");
	// ZoneList maps the zone being played to an entry of Parts, both counted from 1, so zone 1 now
	// takes its rooms from Sea.
	run.ZoneList = {2, 1};
	EXPECT_EQ(tower.GetZonePartCount(1), 3);
	EXPECT_EQ(tower.GetNormalLevelPartPath(1, 1), "Rooms/Sea/Sea_P1");
	EXPECT_EQ(world.errorCount, 0);
	// A missing room number was no error above, but a zone beyond the list is logged as one.
	EXPECT_EQ(tower.GetNormalLevelPartPath(5, 1), "");
	EXPECT_EQ(world.errorCount, 1);
}

TEST(EndlessTower, CountsRoomsByKind) {
	World world({.assets = {"assets"}});
	EndlessStageControl& run = *EndlessStageControl::Instance();
	run.BaseGold = 100, run.PartGoldAdd = run.ZoneGoldAdd = 50;
	run.LoadConfig(1);
	run.CalculatePart(EndlessPartType::Elite); // the first room is a normal one, whatever it is
	run.CalculatePart(EndlessPartType::ItemShop);
	run.CalculatePart(EndlessPartType::Rest);
	EXPECT_EQ(run.TotalShowPartCount, 3);
	EXPECT_EQ(run.TotalShowPartCountNoSpecial, 2);
	EXPECT_EQ(run.TheZoneNormalPartNo, 2);
	EXPECT_EQ(run.TheZonePartNo, 3);
	// 100 plus two steps of 50 makes 200. The new zone adds 50 more, and although its own room
	// count starts again at 0, the gold does not fall back.
	EXPECT_EQ(run.GetGoldByPartNo(), 200);
	run.AddZone();
	EXPECT_EQ(run.TheZonePartNo, 0);
	EXPECT_EQ(run.GetGoldByPartNo(), 250);
}

TEST(EndlessTower, ATenthMoreOfThreeKeysIsAFourthNowAndThen) {
	World world({.assets = {"assets"}});
	EndlessStageControl& tower = *EndlessStageControl::Instance();
	tower.CurrentZone = 1;
	int keys = 0;
	BuilderGameData::Instance().Unlock(BuilderItemType::BlackHoleBattleReward1);
	for (int i = 0; i < 2000; i++) keys += tower.CalculateRes(EndlessPartType::Key).second;
	// A tenth more than 3 keys is 3.3, paid as 3 or, in three of ten cases, 4. That averages 6600
	// over 2000 draws with a standard deviation of about 20, so a margin of 100 hardly ever fails
	// by chance.
	EXPECT_NEAR(keys, 6600, 100);
	// 120 and a tenth is a whole number, so nothing is left to chance here.
	EXPECT_EQ(tower.CalculateRes(EndlessPartType::Diamond).second, 132);
}

TEST(Curves, GrowWithRoomsAndZones) {
	EndlessStageConfig::LevelPartDifficulty tower{2, 0.5f, 1, 0.25f, {0.5f, 1}};
	// One factor grows with the room and one with the zone. For zone 2, room 3 they are 2 + 0.5 *
	// 2 = 3 and 1 + 0.25 + 1 = 2.25, where the last 1 is the correction for zone 2. For zone 1,
	// room 1 they are 2 and 1 + 0.5.
	EXPECT_FLOAT_EQ(tower.GetBonusValue(1, 1), 3);
	EXPECT_FLOAT_EQ(tower.GetBonusValue(2, 3), 3 * 2.25f);
	EXPECT_FLOAT_EQ(tower.GetBonusValue(3, 1), 2 * 1.5f); // no correction for zone 3
	StageConfig::LevelPartDifficulty stage{0.1f, 4, 0.5f}, flat{0.3f, 0, 0}, gap{0.3f, -4, 2};
	EXPECT_FLOAT_EQ(stage.GetBonusValue(0), 0.1f);
	// The bonus is the first value plus n / (second + third * n), here 2 / (4 + 0.5 * 2).
	EXPECT_FLOAT_EQ(stage.GetBonusValue(2), 0.1f + 2 / 5.0f);
	EXPECT_FLOAT_EQ(flat.GetBonusValue(7), 0.3f);
	// The divisor is -4 + 2 * 2 = 0, and then only the first value counts. At 4 it is -4 + 8 = 4,
	// which adds 1.
	EXPECT_FLOAT_EQ(gap.GetBonusValue(2), 0.3f);
	EXPECT_FLOAT_EQ(gap.GetBonusValue(4), 1.3f);
}

TEST(MainStage, HandsOutItsRoomsInOrder) {
	TempFolder assets;
	assets.Write("Config/Stage/Stage1.json", R"({"type": "StageConfig", "StagePath": "Rooms", "stageName": "Yard",
		"Parts": [{"levelPartNames": ["A"]}, {"levelPartNames": ["B"]}], "MainEnemy": ["Tank", "Car", "Soldier"],
		"mainHostageSlimeLevel": [1, 1, 1], "LevelPartRewards": [{}, {}, {}], "AdEnemy": ["Tank", "Car", "Soldier"],
		"RebornEnemy": ["Tank", "Car", "Soldier", "Truck"]})");
	assets.Write("Config/Stage/StageControl.json", R"({"type": "StageControl"})");
	assets.Write("Rooms/A.json", "{}");
	World world({.assets = {assets.path}});
	StageControl& mode = *StageControl::Instance();
	mode.LoadConfig(1, false);
	EXPECT_EQ(world.errorCount, 1); // room B is missing
	EXPECT_EQ(mode.CurrentLevelTotalPartCount, 2);
	EXPECT_EQ(mode.CurrentStageConfig->GetPartLevelPrefabPath(mode.LevelParts.front()), "Rooms/A");
	mode.LevelParts.erase(mode.LevelParts.begin());
	// The gold follows from how many rooms are still in LevelParts: 100 with one of two left, 150
	// with none. Taking rooms off its front is what moves the run on.
	EXPECT_EQ(StageControl::CurrentRoomGold(), 100);
	mode.LevelParts.clear();
	EXPECT_FALSE(StageControl::HasMoreRooms());
	EXPECT_EQ(StageControl::CurrentRoomGold(), 150);
	// Loading again refills the list that the run has used up.
	mode.LoadConfig(1, false);
	EXPECT_EQ(mode.LevelParts.size(), 2u);
}
