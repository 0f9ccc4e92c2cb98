/*
 * Loads the home button into two side modes and one unknown scene, presses it, and follows the way
 * to the home base.
 */
#include <gtest/gtest.h>

#include "engine/ui/Widgets.h"
#include "game/core/GameManager.h"
#include "game/ui/widgets/DialogPanel.h"
#include "tests/Fight.h"

TEST(HomeBtn, AsksInASideModeLeavesTheFarmAtOnceAndHidesElsewhere) {
	const char* scene = R"({"Common": {"from": "Prefabs/Scene/CommonTop"},
		"Canvas": {"Canvas": {}, "UISortOrder": {}, "children": {"Home": {"from": "UI/Prefabs/HUD/HomeBtn"}}}})";
	for (std::string name : {"Race", "MergeScene", "Elsewhere"}) {
		Fight game({{("scenes/" + name + ".json").c_str(), scene}});
		game.world.LoadScene(name);
		game.Play(0.2f);
		SceneObject& home = *game.world.FindObject("Canvas/Home");
		EXPECT_EQ(home.IsActive(), name != "Elsewhere");
		if (!home.IsActive()) continue;
		// Pressed twice, as by a hasty player: the race must still ask just once, and the farm
		// must bear a second press while it is already leaving.
		for (int i = 0; i < 2; i++) home.GetComponent<Button>()->Click();
		game.Play(0.1f);
		auto dialogs = game.world.FindAll<DialogPanel>();
		EXPECT_EQ(dialogs.size(), name == "Race" ? 1u : 0u);
		for (DialogPanel* dialog : dialogs) dialog->OnOKClick();
		// Without a dialog the loop above did nothing, so the farm gets here by the presses alone.
		EXPECT_TRUE(game.PlayUntil([&] { return game.world.ActiveScene() == "Mainbase"; })) << name;
		EXPECT_EQ(GameData::CurrentGameType(), GameConstant::GameType::None);
		EXPECT_FALSE(GameManager::IsGamePause());
	}
}
