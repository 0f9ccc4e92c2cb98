/*
 * Lets the monkey play from each kind of save and expects an empty fault, then plants faults
 * through its `tell` hook and expects `Play` to return them. A planted fault need only be the
 * start of what is returned.
 */
#include "tests/play/Monkey.h"

#include <gtest/gtest.h>

#include "game/core/GameManager.h"
#include "game/core/scenes/LoadingScene.h"

// tools/monkey plays far longer; these are here for the address checks.

TEST(Monkeys, FindNoFault) {
	using enum Monkey::Save;
	for (Monkey::Save save : {New, Advanced, Spoiled, Samples}) {
		Monkey monkey(uint64_t(save) + 1, save);
		EXPECT_EQ(monkey.Play(50), "") << int(save);
		EXPECT_GT(monkey.reached.size(), 5u) << int(save);
	}
}

TEST(Monkeys, ARunGoesOnFromASpoiledSave) { EXPECT_EQ(Monkey(9, Monkey::Save::Advanced).PlaySpoiledRun(2), ""); }

static Task BuildForEver() {
	for (;; co_await NextFrame()) GameManager::SetStageLoading(true);
}

TEST(Monkeys, TellWhatIsWrong) {
	const std::pair<const char*, void (*)()> cases[] = {
	    {"a message", [] { LogError("a message"); }},
	    {"the loading screen stays",
	        [] {
		        World::Current()->Run(BuildForEver());
		        LoadingScene::GotoScene("Title", "LoadingScene");
	        }},
	    {"time stands still without a panel",
	        [] {
		        for (int i = 0; i < 5; i++) GameManager::Instance()->GamePause(); // each change of scene ends one
	        }},
	};
	for (auto& each : cases) {
		Monkey monkey(1, Monkey::Save::New);
		// Called before each deed, so the fault is planted again and again while the title is the
		// active scene; a missing world is passed over.
		monkey.tell = [&](const std::string&) { // again after each restart
			if (World* game = World::Current(); game && game->ActiveScene() == "Title") each.second();
		};
		std::string fault = monkey.Play(200);
		EXPECT_TRUE(fault.starts_with(each.first)) << each.first << " / " << fault;
	}
}
