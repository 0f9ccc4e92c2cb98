/*
 * Checks when the panels for levels and ranks sell, what they show and what they charge. Each test
 * builds a small stage from JSON, sets the resources in the shared game data, presses the panel's
 * key or button and reads the data back.
 */
#include "game/run/panels/LevelUpPanels.h"

#include <gtest/gtest.h>

#include "game/actors/rules/PlayerPropManager.h"
#include "game/core/GameManager.h"
#include "game/data/GameData.h"
#include "game/flow/rooms/LevelPart.h"
#include "tests/Stage.h"

using namespace GameConstant;

TEST(PropLevelUpPanel, SellsInRestRoomsOnly) {
	Stage stage(R"("Panel": {"from": "UI/Prefabs/HUD/PropLevelUpPanel"},
		"Rest": {"LevelPart": {"partType": "RestPart"}, "LogicWallControl": {}}, "Fight": {"LevelPart": {}, "LogicWallControl": {}})");
	GameData& data = *GameData::Instance();
	// Enters the room anew, presses the key and tells whether the health level rose. IsActive is
	// cleared first because the same room is entered several times.
	auto buysIn = [&](const char* room) {
		int level = PlayerPropManager::Instance()->GetCurrentPropLevel(PropType::Hp);
		stage.Get<LevelPart>(room).IsActive = false;
		stage.Get<LevelPart>(room).ActiveLevelPart();
		stage.Play(0.5f);
		stage.Key("E");
		return PlayerPropManager::Instance()->GetCurrentPropLevel(PropType::Hp) > level;
	};
	// The first level costs 40 and leaves 100 of the 140 coins. The next costs 110, so the same
	// key press then buys nothing.
	data.SetResourceByType(ResType::Coin, 140);
	EXPECT_FALSE(buysIn("Rest")) << "before the first room was finished";
	data.FinishGameProcess(Process_FinishFirstLevelPart);
	float before = PlayerPropManager::Instance()->GetCurrentProp(PropType::Hp);
	EXPECT_TRUE(buysIn("Rest"));
	float gained = PlayerPropManager::Instance()->GetCurrentProp(PropType::Hp) - before;
	EXPECT_EQ(data.GetResourceByType(ResType::Coin), 100);
	stage.Play(0.3f);
	EXPECT_TRUE(stage.Reads("Lv.1") && stage.Reads("110") && stage.Reads(std::to_string(int(gained))));
	EXPECT_FALSE(buysIn("Rest")) << "too dear";
	EXPECT_EQ(data.GetResourceByType(ResType::Coin), 100);
	data.SetResourceByType(ResType::Coin, 1000);
	EXPECT_FALSE(buysIn("Fight"));
	EXPECT_TRUE(buysIn("Rest"));
	// The flag is static and outlives the stage, so it is set back at the end for the tests that
	// follow.
	GameManager::SetStageLoading(true);
	stage.Play(0.3f);
	EXPECT_FALSE(stage.Reads("Lv.2")) << "it is left behind with its room";
	GameManager::SetStageLoading(false);
}

TEST(PromotePanel, ShowsTheNextRankAndTakesSugarOnce) {
	Stage stage(R"("Panel": {"from": "UI/Prefabs/LevelUp/PromotePanel", "active": false})");
	GameData& data = *GameData::Instance();
	auto& panel = stage.Get<PromotePanel>("Panel");
	data.SetResourceByType(ResType::Sugar, 7);
	panel.ShowAt(10);
	EXPECT_EQ(stage.Get<Text>("Panel/Window/Then").text, "20");
	panel.OnEvolveClick();
	EXPECT_TRUE(panel.IsOpen());
	data.SetResourceByType(ResType::Sugar, 20);
	// The rank costs 8, so 20 sugar would pay for both presses. That 12 are left shows that the
	// second was refused for another reason than its price.
	for (int i = 0; i < 2; i++) panel.OnEvolveClick();
	EXPECT_EQ(data.GetResourceByType(ResType::Sugar), 12);
}
