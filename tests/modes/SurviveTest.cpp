/*
 * Plays the one-minute survive mode in a simulated world and checks that its score, chests and
 * keys match the effort. ArenaOfDay opens the scene, swaps its level for that of a chosen day and
 * upgrade level, and reports engine errors when it goes. On top of it the tests idle, fight
 * through helpers, or call the mode's manager directly. The clock starts with the first step, so a
 * test has to move, or call StartSurvive(), before points can be earned. One test does without the
 * arena, because it needs several days on the same save.
 */
#include <set>

#include "engine/input/Input.h"
#include "game/actors/PlayerContainer.h"
#include "game/core/GameManager.h"
#include "game/core/save/GamePlayerPrefs.h"
#include "game/core/util/DateUtils.h"
#include "game/data/GameData.h"
#include "game/enemies/EnemyBase.h"
#include "game/modes/ChestBarPanel.h"
#include "game/modes/survive/SurviveStageManager.h"
#include "tests/Started.h"
#include "tests/play/ChestClaim.h"
#include "tests/play/Cleaner.h"
#include "tests/play/Survivor.h"

namespace {
// The level written for both health and damage, as the strongest slime the tests use.
constexpr int AllUpgrades = 29;

/// The survive scene as on some day of play, for a slime with so many upgrades of health and of damage.
struct ArenaOfDay {
	// The members below are built before this body runs, so the game is already open and the
	// upgrades can be stored. They are set before the day's stage is created.
	explicit ArenaOfDay(int day = 1, int upgrades = 0) {
		for (const char* key : {"PropLevel_Hp", "PropLevel_DamageBonus"}) GamePlayerPrefs::SetInt(key, upgrades);
		game.Play(0.5f);
		SceneObject* level = game.world.FindObject("Level");
		// The scene brings a level of its own. It is removed, and a short step lets that take
		// effect before the chosen day's level goes into the same parent.
		game.world.Destroy(level->Children().front());
		game.Play(0.1f);
		Mode().CreateStage(day, level);
		game.Play(0.5f);
	}
	~ArenaOfDay() { EXPECT_EQ(game.world.errors, std::vector<std::string>()); }

	static SurviveStageManager& Mode() { return *SurviveStageManager::Instance(); }
	static int Chests() {
		// A chest counts from the exact score on: with a MaxScore of 1000, a ratio of 0.3 is
		// reached at 300 points, not at 299.
		auto isReached = [](float ratio) { return ratio * float(Mode().StageConfig->MaxScore) <= float(Mode().TotalScore); };
		return int(std::ranges::count_if(Mode().StageConfig->chestRatioList, isReached));
	}
	// A short push forward, released after 0.16 s, then 1.2 s to let its effects play out. The
	// same movement is given through whichever device the test asks for.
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

	// Declared before the game, which opens it, and therefore destroyed after it.
	TempFolder saves;
	Started game{saves, "SurviveStage"};
};
} // namespace

// Three days with three starting places make nine runs, and a different device goes with each
// place.
TEST(Survive, WhoTakesAnyBodyAndIdlesEarnsNoChestHoweverStrong) {
	std::set<std::string> bodies;
	for (int day : {1, 2, 3})
		for (auto [x, device] :
		    {std::pair(-3.6f, DeviceKind::Touchscreen), {0.0f, DeviceKind::Keyboard}, {3.6f, DeviceKind::Gamepad}}) {
			ArenaOfDay arena(day, AllUpgrades);
			PlayerContainer::Steered()->SetPosition({x, 0, 2.2f});
			arena.game.Play(0.1f);
			EXPECT_FALSE(arena.Mode().IsInSurvive) << "the clock waits for the first step";
			arena.Step(device);
			arena.Step(device);
			// Read after both steps, when the body has been taken; it names the run in messages
			// and is collected for the count at the end.
			std::string body = PlayerContainer::Steered()->Path();
			bodies.insert(body);
			// Stops early if he falls; otherwise a minute of idling is played out.
			for (int second = 0; second < 60 && GameManager::IsPlaying(); second++) arena.game.Play(1);
			arena.game.Play(2); // he may have fallen, and sees that first
			EXPECT_TRUE(arena.game.Shows("of the goal")) << body;
			EXPECT_EQ(arena.Chests(), 0) << body;
		}
	// Nine different paths prove that no run quietly took the same body as another, which would
	// leave one unchecked.
	EXPECT_EQ(bodies.size(), 9u);
}

TEST(Survive, InEachArenaABeginnerEarnsChests) {
	for (int day : {1, 2, 3}) {
		// No upgrades are given, so this is the weakest slime.
		ArenaOfDay arena(day);
		Autopilot pilot(arena.game.world);
		ASSERT_EQ(FightForPoints(arena.game.world, pilot), "");
		EXPECT_GT(arena.Chests(), 0) << "day " << day << ": " << arena.Mode().TotalScore;
	}
}

TEST(Survive, AFingerOrAPadFightsThroughTheMinuteAndTakesKeysHome) {
	for (DeviceKind device : {DeviceKind::Touchscreen, DeviceKind::Gamepad}) {
		ArenaOfDay arena(2, AllUpgrades);
		World& world = arena.game.world;
		arena.Step(device);
		arena.Step(device);
		ASSERT_TRUE(PlayerContainer::Instance()->IsControlled());
		Cleaner hand(world, device);
		// Asks for the manager at each call, as the count is wanted again after a change of scene.
		auto keys = [] { return GameData::Instance()->GetResourceByType(GameConstant::ResType::Key); };
		int before = keys();
		// At most 1000 looks of 0.1 s, so 100 seconds, which leaves room beyond the minute.
		for (int look = 0; look < 1000 && GameManager::IsPlaying(); look++) {
			Vec3 from = PlayerContainer::Steered()->Position();
			auto enemies = world.FindAll<EnemyBase>();
			// Picks the enemy with the smallest distance on the ground. Without enemies it yields
			// the end iterator, which must not be followed.
			auto nearest =
			    std::ranges::min_element(enemies, {}, [from](auto* e) { return FlatDistance(e->object->Position(), from); });
			if (nearest != enemies.end()) hand.Hold((*nearest)->object->Position() - from);
			arena.game.Play(0.1f);
		}
		// A zero direction lets go of the stick or finger before the result is handled.
		hand.Hold(Vec3(0));
		ASSERT_EQ(GameManager::State(), GameState::Success);
		arena.game.Play(6);
		// Noted while the panel exists, for the comparison once the scene has changed.
		int reward = world.Find<ChestBarPanel>()->Reward();
		EXPECT_GT(reward, 0);
		Autopilot pilot(world);
		if (device == DeviceKind::Gamepad) world.Get<Input>().PadButton(0, "South", true);
		if (device == DeviceKind::Touchscreen) EXPECT_EQ(ClaimChests(world, pilot), "");
		EXPECT_TRUE(arena.game.Reaches("Mainbase"));
		EXPECT_EQ(keys(), before + reward);
	}
}

TEST(Survive, TheLastStageWhichStaysForGoodIsNotBeyondAllUpgrades) {
	ArenaOfDay arena(50, AllUpgrades);
	Autopilot pilot(arena.game.world);
	ASSERT_EQ(FightForPoints(arena.game.world, pilot), "");
	// Two chests are asked for here, where a beginner on the early days needs just one.
	EXPECT_GE(arena.Chests(), 2) << arena.Mode().TotalScore;
}

TEST(Survive, TheLastStageBeginsEachLaterDayAnewAndKeepsTheDaysBest) {
	// Shared by the three days, so each day begins with what the former one left.
	TempFolder saves;
	for (int day : {50, 51, 52}) {
		{
			Started eve(saves);
			// Stores the day before and clears today's entry, so the next start counts a new day:
			// 49 becomes 50.
			GamePlayerPrefs::SetInt("PLAY_DAY", day - 1);
			GamePlayerPrefs::SetInt(DateUtils::GetDateToday(), 0);
		}
		Started game(saves);
		ASSERT_TRUE(game.Reaches("Title"));
		ASSERT_EQ(GameManager::Instance()->GetGamePlayDay(), day);
		SurviveStageManager& mode = *SurviveStageManager::Instance();
		// The first visit must find 0 although the day before ended with 900; the second must find
		// the 900 of the first.
		for (int best : {0, 900}) {
			LoadingScene::GotoScene("SurviveStage", "LoadingScene");
			ASSERT_TRUE(game.Reaches("SurviveStage"));
			EXPECT_EQ(mode.GetTodayBestScore(), best) << "day " << day;
			mode.TotalScore = 900;
			mode.StageFinish();
			LoadingScene::GotoScene("Mainbase", "LoadingScene");
			ASSERT_TRUE(game.Reaches("Mainbase"));
		}
	}
}

TEST(Survive, KillsInARowScoreMoreWhileTheClockRuns) {
	ArenaOfDay arena;
	SurviveStageManager& mode = arena.Mode();
	// Before the start a kill is worth nothing.
	mode.KillOne();
	EXPECT_EQ(mode.TotalScore, 0);
	mode.StartSurvive();
	// One kill brings 10 points, as the step from 72 to 82 further down shows. Seven would make
	// 70, so the row has earned 2 on top.
	for (int kill = 0; kill < 7; kill++) mode.KillOne();
	arena.game.Play(1);
	EXPECT_TRUE(arena.game.Shows("72"));
	EXPECT_TRUE(arena.game.Shows("110%"));
	EXPECT_TRUE(arena.game.Shows("0:5"));
	// By now the pause since the last kill is longer than three seconds, which ends the row; the
	// next kill is worth the plain 10 again.
	arena.game.Play(2.2f);
	EXPECT_FALSE(arena.game.Shows("110%"));
	mode.KillOne();
	EXPECT_EQ(mode.TotalScore, 82);

	// Another 0.2 s carries the clock past 60, and kills after that leave the score alone.
	mode.StageTime = 59.9f;
	arena.game.Play(0.2f);
	EXPECT_EQ(GameManager::State(), GameState::Success);
	mode.KillOne();
	EXPECT_EQ(mode.TotalScore, 82);
}
