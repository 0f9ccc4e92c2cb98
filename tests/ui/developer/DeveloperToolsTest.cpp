/*
 * Tries the developers' tools on a small Stage, whose second argument says whether the player
 * counts as a developer. Calls, keys or invented answers of the device go in, Play lets the timers
 * run, and the outcome is read from settings, held items or a text.
 */
#include "game/ui/developer/DeveloperTools.h"

#include <gtest/gtest.h>

#include "game/core/GameApplication.h"
#include "game/core/GameManager.h"
#include "game/core/save/GamePlayerPrefs.h"
#include "game/flow/rules/DifficultDataControl.h"
#include "game/run/rules/PlayerGameState.h"
#include "tests/Device.h"
#include "tests/Stage.h"

TEST(DebugBtn, CountsQuickTapsForDevelopersOnly) {
	for (bool developer : {false, true}) {
		Stage stage("", developer);
		DebugBtn& button = *stage.world.Find<DebugBtn>(true);
		EXPECT_EQ(button.object->IsActive(), developer);
		// Eleven taps, 0.6 s of waiting and eleven more are not enough, since the wait starts the
		// count anew; the single tap after them is the twelfth in a row.
		for (int i = 0; i < 11; i++) button.OnDebugButtonClick();
		stage.Play(0.6f);
		for (int i = 0; i < 11; i++) button.OnDebugButtonClick();
		EXPECT_FALSE(DifficultDataControl::IsEnable());
		button.OnDebugButtonClick();
		EXPECT_EQ(DifficultDataControl::IsEnable(), developer);
		for (int i = 0; i < 11; i++) button.AddMainStageLevel();
		EXPECT_EQ(GamePlayerPrefs::GetInt("StageLevel", 1), developer ? 11 : 1);
	}
}

TEST(DeveloperConsole, AddsAndRemovesItemsByKeys) {
	Stage stage("", true);
	auto chord = [&] {
		for (auto* key : {"LeftCtrl", "LeftAlt"}) stage.input.PressKey(key);
		stage.Key("F3");
		for (auto* key : {"LeftCtrl", "LeftAlt"}) stage.input.ReleaseKey(key);
		stage.Play(0.3f);
	};
	TheRun().ClearItem();
	size_t held = TheRun().ItemDicts.size();
	chord();
	// F5 adds an item, F6 takes one away and F7 adds one again; Escape must also end the pause.
	for (auto [panel, count] : {std::pair("F5", held + 1), {"F6", held}, {"F7", held + 1}}) {
		for (auto* key : {panel, "Enter", "Escape"}) {
			stage.Key(key);
			stage.Play(0.4f);
		}
		EXPECT_EQ(TheRun().ItemDicts.size(), count) << panel;
		EXPECT_FALSE(GameManager::IsGamePause());
	}
	chord();
	EXPECT_FALSE(stage.world.Find<DeveloperConsole>());
}

TEST(Power, ReadsEitherUnitAndSurvivesAMuteBattery) {
	struct Case {
		int percent, current;
		const char* text;
	};
	// 3000000 µAh at 50 % make 6000 mAh when full, which 250 mA drain in 24 h; 4 V times 250 mA is
	// 1000 mW. The current may come in µA (-250000) or in mA (250). At zero there is nothing to
	// divide by, hence the dash.
	for (Case battery : {
	         Case{50, -250000, "Battery: 6000 mAh, 4 V\nNow -250 mA, -1000 mW; a full one lasts 24.00 h"},
	         Case{50, 250, "Battery: 6000 mAh, 4 V\nNow 250 mA, 1000 mW; a full one lasts 24.00 h"},
	         Case{0, 0, "Battery: 0 mAh, 4 V\nNow 0 mA, 0 mW; a full one lasts - h"},
	     }) {
		Stage stage(R"("Readout": {"active": false, "Rect": {}, "Text": {}, "VolteShow": {"label": "."}})");
		AnswerTheGame([battery](const std::string& method, const std::vector<NativePort::Value>& with) -> NativePort::Value {
			if (method == "GetBatteryVoltage") return 4000;
			if (method != "GetBatteryProperty") return {};
			int property = std::get<int>(with[0]);
			return property == 1 ? 3000000 : property == 2 ? battery.current : battery.percent;
		});
		stage.At("Readout").SetActive(true);
		stage.Play(2.1f);
		EXPECT_EQ(stage.Get<Text>("Readout").text, battery.text);
	}
}
