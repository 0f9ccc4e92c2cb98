#include "engine/input/Input.h"
#include "game/actors/PlayerContainer.h"
#include "game/core/GameManager.h"
#include "game/modes/survive/SurviveStageManager.h"
#include "tests/Started.h"
#include "tests/play/Survivor.h"

namespace {
/// The survive scene as on some day of play.
struct ArenaOfDay {
	explicit ArenaOfDay(int day = 1) {
		game.Play(0.5f);
		SceneObject* level = game.world.FindObject("Level");
		game.world.Destroy(level->Children().front());
		game.Play(0.1f);
		Mode().CreateStage(day, level);
		game.Play(0.5f);
	}
	~ArenaOfDay() { EXPECT_EQ(game.world.errors, std::vector<std::string>()); }

	static SurviveStageManager& Mode() { return *SurviveStageManager::Instance(); }
	static int Chests() {
		auto isReached = [](float ratio) { return ratio * float(Mode().StageConfig->MaxScore) <= float(Mode().TotalScore); };
		return int(std::ranges::count_if(Mode().StageConfig->chestRatioList, isReached));
	}
	void Step(DeviceKind device) {
		Input& input = game.world.Get<Input>();
		if (device == DeviceKind::Keyboard) input.PressKey("W");
		if (device == DeviceKind::Gamepad) input.PadStick(0, "Left", {0, 1});
		if (device == DeviceKind::Touchscreen) input.TouchDown(0, {400, 200}), input.TouchMove(0, {400, 350});
		game.Play(0.16f);
		if (device == DeviceKind::Keyboard) input.ReleaseKey("W");
		if (device == DeviceKind::Gamepad) input.PadStick(0, "Left", {0, 0});
		if (device == DeviceKind::Touchscreen) input.TouchUp(0);
		game.Play(1.2f);
	}

	TempFolder saves;
	Started game{saves, "SurviveStage"};
};
} // namespace

TEST(Survive, WhoTakesABodyAndIdlesEarnsNoChest) {
	int day = 1;
	for (DeviceKind device : {DeviceKind::Touchscreen, DeviceKind::Keyboard, DeviceKind::Gamepad}) {
		SCOPED_TRACE(day);
		ArenaOfDay arena(day++);
		EXPECT_FALSE(arena.Mode().IsInSurvive) << "the clock waits for the first step";
		arena.Step(device);
		arena.Step(device);
		EXPECT_TRUE(PlayerContainer::Instance()->IsControlled());
		for (int second = 0; second < 60 && GameManager::IsPlaying(); second++) arena.game.Play(1);
		EXPECT_TRUE(arena.game.Shows("of the goal"));
		EXPECT_EQ(arena.Chests(), 0);
	}
}

TEST(Survive, InEachArenaABeginnerEarnsChests) {
	for (int day : {1, 2, 3}) {
		ArenaOfDay arena(day);
		Autopilot pilot(arena.game.world);
		ASSERT_EQ(FightForPoints(arena.game.world, pilot), "");
		EXPECT_GT(arena.Chests(), 0) << "day " << day << ": " << arena.Mode().TotalScore;
	}
}

TEST(Survive, KillsInARowScoreMoreWhileTheClockRuns) {
	ArenaOfDay arena;
	SurviveStageManager& mode = arena.Mode();
	mode.KillOne();
	EXPECT_EQ(mode.TotalScore, 0);
	mode.StartSurvive();
	for (int kill = 0; kill < 7; kill++) mode.KillOne();
	arena.game.Play(1);
	EXPECT_TRUE(arena.game.Shows("72"));
	EXPECT_TRUE(arena.game.Shows("110%"));
	EXPECT_TRUE(arena.game.Shows("0:5"));
	arena.game.Play(2.2f);
	EXPECT_FALSE(arena.game.Shows("110%"));
	mode.KillOne();
	EXPECT_EQ(mode.TotalScore, 82);

	mode.StageTime = 59.9f;
	arena.game.Play(0.2f);
	EXPECT_EQ(GameManager::State(), GameState::Success);
	mode.KillOne();
	EXPECT_EQ(mode.TotalScore, 82);
}
