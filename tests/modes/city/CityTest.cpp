/*
 * Defends the city and its outskirts at set times of day and checks hearts, levels, rewards and
 * the marks of the day's four windows. AtTheGates holds the game; its SkipTo moves the time, and
 * its fighter enters, fights and presses buttons, returning an empty text when that worked. Purses
 * are compared as differences, so the starting sums do not matter. Levels and hearts are often
 * written directly to reach a rare situation at once. A defence that is left or lost is settled in
 * the window it belongs to, which is why the order of time skips matters.
 */
#include "engine/ui/Graphic.h"
#include "game/actors/PlayerContainer.h"
#include "game/actors/QuibPlayer.h"
#include "game/actors/rules/PlayerPropManager.h"
#include "game/flow/loot/LootControl.h"
#include "game/modes/city/CityPanels.h"
#include "game/modes/city/CrazyStageManager.h"
#include "game/run/panels/RewardShops.h"
#include "game/skills/rules/GeneDataControl.h"
#include "tests/modes/AtTheGates.h"

using namespace GameConstant;

namespace {
using Purse = std::array<int, 4>;
// The order is coins, diamonds, cards, screws; expected purses and the places used in
// CollectDefence() depend on it.
Purse CityPurse() {
	return {AtTheGates::Owned(ResType::Coin), AtTheGates::Owned(ResType::Diamond), AtTheGates::Owned(ResType::Card),
	    AtTheGates::Owned(ResType::Screw)};
}
// Takes its argument by value and overwrites that copy with the differences, so the caller's purse
// stays as it was. From 1000 coins to 1600 gives 600.
Purse GainSince(Purse before) {
	std::ranges::transform(CityPurse(), before, before.begin(), std::minus());
	return before;
}
/// All marks that the table shows, row by row.
std::string CityMarks(AtTheGates& game) {
	SceneObject* table = game.world.FindObject("Common/CanvasTop/City/Table");
	table->GetComponent<ModalPanel>()->Show();
	std::string marks;
	for (SceneObject* row : table->Find("Window/Rows")->Children())
		for (SceneObject* mark : row->Children())
			if (mark->Name() != "time" && mark->IsActive()) marks += (marks.empty() ? "" : " ") + mark->Name();
	table->GetComponent<ModalPanel>()->Close();
	return marks;
}
bool CornerShows(AtTheGates& game, const std::string& path) {
	return game.world.FindObject("Common/CanvasTop/City/Corner/" + path)->IsActive();
}
/// A beginner wins most defences of the first level, and may try again.
bool WinsSoon(AtTheGates& game) {
	// Kept from before the fight, because a retry has to lead back to the same scene.
	std::string scene = game.world.ActiveScene();
	for (int attempt = 0; attempt < 5; attempt++) {
		EXPECT_EQ(game.fighter.Fight(), "");
		if (game.fighter.hasWon) return true;
		EXPECT_EQ(game.fighter.Press({"Retry"}), "");
		EXPECT_EQ(game.fighter.Reach(scene), "");
	}
	// After five defeats the scene has been entered once more, but no fight is running.
	return false;
}
/// Takes the reward of a won defence, twice if it can, and tells by how much the player then owns more than the panel showed.
Purse CollectDefence(AtTheGates& game) {
	game.Play(6);
	// The panel's numbers replace the first three entries, as the reward may already be booked
	// when the panel is up; measured against the real purse it would then look like no gain.
	// Screws keep the real count.
	Purse before = CityPurse();
	for (auto [place, kind] : {std::pair(0, "Coin"), {1, "Diamond"}, {2, "Card"}})
		before[size_t(place)] = std::stoi(
		    game.world.FindObject(std::string("Common/CanvasTop/Result/Owned/") + kind + "/Number")->GetComponent<Text>()->text);
	auto* collect = game.world.FindObject("Common/CanvasTop/Result/Window/Bar/Home")->GetComponent<Button>();
	EXPECT_TRUE(collect->object->IsActive());
	// The second click must not pay again, and neither may the seconds that follow.
	for (int click = 0; click < 2; click++) collect->Click();
	Purse gain = GainSince(before);
	game.Play(2.4f);
	EXPECT_EQ(GainSince(before), gain);
	EXPECT_EQ(game.fighter.Reach(SCENE_MAINBASE), "");
	return gain;
}
} // namespace

TEST(City, TheOutskirtsAreHeldAndThenLost) {
	TempFolder saves;
	AtTheGates game(saves);
	GameData& progress = *GameData::Instance();
	// One heart left, so the win can be seen to give one back and the later loss to take it.
	progress.SetCityHp(1);
	game.SkipTo("12:00");
	ASSERT_EQ(game.fighter.EnterOutskirts(), "");
	// The clock of the outskirts runs down from 90 and stands at 0 when the defence is won.
	EXPECT_EQ(CrazyStageManager::Instance()->StageTime, 90);
	ASSERT_TRUE(WinsSoon(game));
	EXPECT_EQ(CrazyStageManager::Instance()->StageTime, 0);
	EXPECT_FALSE(game.Shows("Boss in"));
	EXPECT_EQ(CollectDefence(game), (Purse{600, 90, 10, 0}));
	EXPECT_EQ(CrazyStageManager::GetCurrentStageLevel(), 2);
	EXPECT_EQ(GamePlayerPrefs::GetInt("MainEnemy_Batch"), 2);
	EXPECT_EQ(progress.GetCityHp(), 2);
	EXPECT_EQ(progress.GetFinishTimeRangeState(1), 1);

	// A stored level beyond the last is played as level 100, which is also too hard without
	// upgrades and brings the wanted defeat.
	GamePlayerPrefs::SetInt("CrazyStage", 137);
	game.SkipTo("17:30");
	ASSERT_EQ(game.fighter.HoldOutskirts(), "");
	EXPECT_FALSE(game.fighter.hasWon);
	EXPECT_EQ(CrazyStageManager::Instance()->CurrentStageNo, 100);
	EXPECT_EQ(progress.GetCityHp(), 1);
	// A window is 1 when won and -1 when lost. The city still stands, because a heart is left.
	EXPECT_EQ(progress.GetFinishTimeRangeState(2), -1);
	EXPECT_FALSE(progress.CheckCityBroken(true));
}

TEST(City, TheCityIsHeldThenLostTwiceAndRebuilt) {
	TempFolder saves;
	AtTheGates game(saves);
	GameData& progress = *GameData::Instance();
	// Without hearts the fight moves to the city itself. Winning it restores three at once, where
	// the outskirts give back one.
	progress.SetCityHp(0);
	game.SkipTo("08:00");
	ASSERT_EQ(game.fighter.EnterCity(), "");
	ASSERT_TRUE(WinsSoon(game));
	EXPECT_EQ(CollectDefence(game), (Purse{400, 60, 6, 0}));
	EXPECT_EQ(CrazyStageManager::GetCurrentCityDefenseLevel(), 2);
	// City and outskirts count their levels apart: the win here moves the city to 2 and leaves the
	// other at 1.
	EXPECT_EQ(CrazyStageManager::GetCurrentStageLevel(), 1);
	EXPECT_EQ(progress.GetCityHp(), 3);
	EXPECT_EQ(progress.GetFinishTimeRangeState(0), 1);

	GamePlayerPrefs::SetInt("CityCrazyStage", 100);
	game.SkipTo("12:00");
	ASSERT_EQ(game.fighter.EnterCity(), "");
	ASSERT_EQ(game.fighter.Fight(), "");
	// A retry is not yet a defeat: hearts stay at three and the window stays open at 0. It is
	// quitting after the second fight that settles both.
	ASSERT_EQ(game.fighter.Press({"Retry"}), "");
	ASSERT_EQ(game.fighter.Reach(SCENE_CRAZY_STAGE), "") << "the same kind again";
	EXPECT_EQ(progress.GetCityHp(), 3);
	EXPECT_EQ(progress.GetFinishTimeRangeState(1), 0);
	ASSERT_EQ(game.fighter.Fight(), "");
	ASSERT_EQ(game.fighter.Press({"Fail/Window/Bar/Quit"}), "");
	ASSERT_EQ(game.fighter.Reach(SCENE_MAINBASE), "");
	EXPECT_TRUE(progress.CheckCityBroken(true));
	EXPECT_EQ(progress.GetFinishTimeRangeState(1), -1);

	ASSERT_EQ(game.fighter.Rebuild(), "");
	EXPECT_EQ(progress.GetCityHp(), 3);
	EXPECT_TRUE(CornerShows(game, "DefenceBtn/Heart3"));
}

TEST(City, TheLastLevelIsNotBeyondAllUpgrades) {
	TempFolder saves;
	AtTheGates game(saves);
	PlayerPropManager& upgrades = *PlayerPropManager::Instance();
	// Buys levels until there is no next one, so the loop needs no fixed number of them.
	for (PropType type : {PropType::Hp, PropType::DamageBonus})
		while (upgrades.GetNextLevelPropTem(type)) upgrades.PropLevelUp(type);
	GamePlayerPrefs::SetInt("CrazyStage", 100);
	game.SkipTo("12:00");
	ASSERT_EQ(game.fighter.EnterOutskirts(), "");
	EXPECT_TRUE(WinsSoon(game));
}

TEST(City, ADrillPaysByTheSecondAndIsFreeOnceInAWindow) {
	struct Case {
		// Below, this is held as the drill's time, and the pay is for exactly that many seconds,
		// with fractions dropped: 200.9 is recorded as 200.
		float seconds;
		bool doubles;
		Purse pay;
	};
	TempFolder saves;
	AtTheGates game(saves);
	GamePlayerPrefs::SetInt("CrazyStage", 100);
	game.SkipTo("20:10");
	EXPECT_TRUE(GameData::Instance()->CheckFreeSimulate());
	bool sawFirst = false, sawBeaten = false;
	// Waits in the background and raises its flag once the text has appeared, however briefly. It
	// captures nothing and gets its references as parameters, since it runs on after the call that
	// started it.
	auto watch = [](AtTheGates& game, const char* text, bool& seen) -> Task {
		co_await Until([&game, text] { return game.Shows(text); });
		seen = true;
	};
	game.world.Run(watch(game, "First drill", sawFirst));
	game.world.Run(watch(game, "Beat last time", sawBeaten));
	// Forty seconds bring 40 coins, one a second. The doubled row is 250 twice, and 250 is also
	// what the board later shows as the best.
	for (Case c : {Case{200.9f, false, {300, 150, 30, 150}}, {200, true, {500, 250, 50, 250}}, {40, false, {40, 20, 4, 20}}}) {
		Purse before;
		game.fighter.afterFrame = [&] {
			auto* loot = LootControl::Instance();
			if (loot) loot->SetEnabled(GameManager::IsPlaying()); // later coins would count for the drill's
			if (!GameManager::IsPlaying()) return;
			// Written again after each frame of play, so the real length of the fight does not
			// matter when the drill ends.
			CrazyStageManager::Instance()->StageTime = c.seconds;
			// Loot that is lying about is booked first and the purse noted after it, so the last
			// such frame leaves a starting sum that the drill's own pay alone can change.
			loot->GrantRoomsLoot();
			before = CityPurse();
		};
		ASSERT_EQ(game.fighter.Drill(c.doubles), "");
		EXPECT_EQ(GainSince(before), c.pay) << c.seconds;
		EXPECT_EQ(GameData::Instance()->GetSimulateLastRecord(), int(c.seconds));
		EXPECT_FALSE(GameData::Instance()->CheckFreeSimulate());
	}
	// Equal is not better: the second drill lasts 200 seconds like the recorded first one, and the
	// third is shorter.
	EXPECT_TRUE(sawFirst && !sawBeaten);
	ASSERT_EQ(game.fighter.Press({"SimulateBtn"}), "");
	SceneObject* board = game.world.FindObject("Common/CanvasTop/City/Main/Window/Simulation/Records");
	EXPECT_EQ(board->Find("Best/Coin")->GetComponent<Text>()->text, "250");
	EXPECT_EQ(board->Find("Last/Coin")->GetComponent<Text>()->text, "40") << "too short for a bonus";

	SceneObject* ways = game.world.FindObject("Common/CanvasTop/City/Main/Window/Bar");
	// The free drill of this evening is used up. It comes back inside the window at 11:35 and is
	// gone by 14:05; whenever it is missing, the advert button takes its place.
	for (auto [time, isFree] : {std::pair("20:30", false), {"10:30", false}, {"11:35", true}, {"14:05", false}}) {
		game.SkipTo(time); // while it is open
		EXPECT_TRUE(ways->Find("Play")->IsActive() == isFree && ways->Find("Advert")->IsActive() != isFree) << time;
	}
}

TEST(City, ABattleThatWasWalkedAwayFromDoesNotCostTheNextItsCards) {
	TempFolder saves;
	AtTheGates game(saves);
	// The first battle is left with its card choice still open, and the second must nevertheless
	// offer one.
	for (int battle = 0; battle < 2; battle++) {
		CrazyStageManager::Instance()->Play(GameData::CrazyBattleMode::CityDefense);
		ASSERT_EQ(game.fighter.Reach(SCENE_CRAZY_STAGE), "");
		GameManager::Instance()->ChangeGameState(GameState::Playing);
		ASSERT_TRUE(game.world.Find<CardChoosePanel>());
	}
}

TEST(City, ASecondLifeGoesOnInTheBodyOfTheCard) {
	// The same fall is played twice, once with the battle won before he gets up again.
	for (bool isWonMeanwhile : {false, true}) {
		TempFolder saves;
		AtTheGates game(saves);
		// This gene is what gives the second life.
		GeneDataControl::UpgradeGene(GeneType::Reborn);
		CrazyStageManager::Instance()->Play(GameData::CrazyBattleMode::CityDefense);
		ASSERT_EQ(game.fighter.Reach(SCENE_CRAZY_STAGE), "");
		GameManager::Instance()->ChangeGameState(GameState::Playing);
		game.Play(1);
		game.world.Find<CardChoosePanel>()->Cards()[0]->button->Click();
		game.Play(2);
		PlayerContainer& party = *PlayerContainer::Instance();
		// Remembered after the card has changed the body, so the check can tell the card's body
		// from the one he began with.
		RoleType chosen = party.ControlledPlayerBase->roleType;
		ASSERT_TRUE(party.IsControlled());
		party.ControlledPlayerBase->TakeDamage({.dmg = 99999});
		game.Play(0.5f);
		// Falls between the deadly blow and the revival. The win then stands, and he is back in
		// the first body instead of the chosen one.
		if (isWonMeanwhile) GameManager::Instance()->ChangeGameState(GameState::Success);
		game.Play(2);
		EXPECT_EQ(GameManager::IsOver(), isWonMeanwhile);
		EXPECT_EQ(party.ControlledPlayerBase->roleType, isWonMeanwhile ? RoleType::Goobin : chosen);
		int hp = party.ControlledPlayerBase->CurrentHp;
		// A blow that would kill him many times over has to leave his health untouched right after
		// the revival.
		party.ControlledPlayerBase->TakeDamage({.dmg = 99999});
		EXPECT_EQ(party.ControlledPlayerBase->CurrentHp, hp) << "he has just got up";
	}
}

TEST(City, BothWaysHomeGiveItUp) {
	TempFolder saves;
	AtTheGates game(saves);
	for (auto way : {std::vector{"CanvasUI/Home", "OK"}, {"CanvasUI/Pause", "Options/Home", "OK"}}) {
		// The previous round left the city broken, so it is mended before the next battle.
		GameData::Instance()->CityFix();
		CrazyStageManager::Instance()->Play(GameData::CrazyBattleMode::CityDefense);
		ASSERT_EQ(game.fighter.Reach(SCENE_CRAZY_STAGE), "");
		for (const char* button : way) ASSERT_EQ(game.fighter.Press({button}), "");
		// Checked before home is reached: the city is lost with the confirmation, not with the
		// arrival.
		EXPECT_TRUE(GameData::Instance()->CheckCityBroken(true));
		ASSERT_EQ(game.fighter.Reach(SCENE_MAINBASE), "");
	}
}

TEST(City, WindowsOpenAndCloseAndTheCityMendsOverNight) {
	TempFolder saves;
	AtTheGates game(saves);
	GameData& progress = *GameData::Instance();
	// The gate opens at 10:30, when the first window is still to be settled; it is counted as won.
	game.SkipTo("10:30");
	progress.UnlockGame(GameType::CrazyStage);
	EXPECT_EQ(CityMarks(game), "Win Wait Wait Wait") << "nobody misses what came before the gate";
	game.SkipTo("11:30");
	EXPECT_EQ(CityMarks(game), "Win Playing Wait Wait");
	game.SkipTo("14:01");
	EXPECT_EQ(CityMarks(game), "Win Miss Wait Wait");

	game.SkipTo("23:00");
	progress.SetCityHp(2);
	// Giving up settles the window of that hour as Fail, while the third, in which nobody fought,
	// is a Miss. Both hearts are gone and the ruin takes the place of the defence button.
	for (const char* button : {"DefenceBtn", "GiveUp", "OK"}) ASSERT_EQ(game.fighter.Press({button}), "");
	EXPECT_EQ(CityMarks(game), "Win Miss Miss Fail");
	EXPECT_FALSE(CornerShows(game, "DefenceBtn"));
	EXPECT_TRUE(CornerShows(game, "Ruin/RebuildBtn"));

	game.SkipTo("00:05");
	EXPECT_EQ(CityMarks(game), "Wait Wait Wait Wait");
	// From 00:05 to 11:00 there are 10 hours and 55 minutes, the time until the city mends by
	// itself.
	EXPECT_TRUE(game.Shows("10:55:"));
	// One minute before eleven the city is still in ruins, though the first window of the new day
	// has passed; one minute after it has three hearts.
	game.SkipTo("10:59");
	EXPECT_EQ(CityMarks(game), "Miss Wait Wait Wait");
	EXPECT_EQ(progress.GetCityHp(), 0);
	game.SkipTo("11:01");
	EXPECT_EQ(progress.GetCityHp(), 3);
	EXPECT_TRUE(CornerShows(game, "DefenceBtn"));
	EXPECT_FALSE(CornerShows(game, "Ruin/RebuildBtn"));
}

TEST(City, ADefenceThatEndsAfterMidnightLeavesTheNewDayItsWindows) {
	TempFolder saves;
	AtTheGates game(saves);
	game.SkipTo("23:25");
	ASSERT_EQ(game.fighter.EnterOutskirts(), "");
	// Midnight passes during the battle, and the win comes on the new day.
	game.SkipTo("00:05");
	GameManager::Instance()->ChangeGameState(GameState::Success);
	EXPECT_EQ(CollectDefence(game), (Purse{600, 90, 10, 0}));
	game.SkipTo("20:00");
	// The late win belongs to the evening before, so the new day's last window is open to play and
	// not marked as won.
	EXPECT_EQ(CityMarks(game), "Miss Miss Miss Playing");
}

TEST(City, TheGainGrowsWithTheLevel) {
	// The first level adds nothing, and each further one about 7.69 points: 99 steps up to level
	// 100 make 761.5.
	for (auto [level, text] : {std::pair(1, "0.0%"), {2, "7.7%"}, {100, "761.5%"}})
		EXPECT_EQ(CrazyStageGainRatio::RatioText(level), text);
}
