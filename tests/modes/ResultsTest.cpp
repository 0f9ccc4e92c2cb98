/*
 * Brings game modes to a win, a loss or an exit, then reopens the save in a blank scene and
 * compares what was gained and which counters moved with a table. The link between playing and
 * checking is the save folder: one session prepares it, a second plays on it, and further ones
 * read it, each closed before the next opens. Results runs every row of AllResults through Play,
 * which forces the end, and a way of leaving, which differs by test. Tables of their own serve the
 * fights decided before their panel is up, and those given up. Savings are set after the scene has
 * started, so gains are differences from a known sum.
 */
#include "game/actors/PlayerContainer.h"
#include "game/core/EventManager.h"
#include "game/core/GameManager.h"
#include "game/core/save/GamePlayerPrefs.h"
#include "game/core/save/SaveFile.h"
#include "game/core/util/Numbers.h"
#include "game/data/GameData.h"
#include "game/enemies/EnemyContainer.h"
#include "game/flow/endless/EndlessProgressData.h"
#include "game/flow/loot/LootControl.h"
#include "game/flow/panels/RunEndPanels.h"
#include "game/flow/rooms/LevelPart.h"
#include "game/flow/rules/EndlessGameData.h"
#include "game/flow/stage/MainStageData.h"
#include "game/modes/ChestBarPanel.h"
#include "game/modes/city/CrazyStageManager.h"
#include "game/modes/cleanup/CleanStage.h"
#include "game/modes/race/RaceStage.h"
#include "game/modes/rules/PotatoStageControl.h"
#include "game/modes/survive/SurviveStageManager.h"
#include "game/ui/panels/HomeBtn.h"
#include "game/ui/panels/PausePanel.h"
#include "tests/Started.h"
#include "tests/play/Autopilot.h"
#include "tests/store/SlowAdvert.h"

using namespace GameConstant;

namespace {
// GainedSince() subtracts this again. Being above zero, it lets a loss show as a negative gain.
constexpr int Savings = 1000; // of each resource, before the result
constexpr const char* Nowhere = "LoadingBlankScene"; // that changes no save

using Gains = std::map<ResType, int>;

// One row gives one mode and one end. The pay is that of a single collection; ExpectPaid()
// multiplies it where an advert doubles it.
struct Result {
	const char* scene;
	GameState end;
	Gains pay;
	// Must equal the text of Counters() to the letter, in the order in which that function adds
	// its names.
	const char* counters; // afterwards
	// Paths of widgets. Without an advert path the tests about doubling stop early for this row.
	const char *plain, *advert = nullptr; // buttons
	// Runs after SetSavings(), so what it hands out counts as gain.
	std::function<void()> prepare = [] {}; // just before the end
};

// Writes name and value without a gap, and leaves out what still has its usual value. A row thus
// names just what changed, and a change it does not name fails too. The key SurviveStageScore1
// with 11000 points reads "SurviveStageScore111000".
std::string Counters() {
	const GameData& progress = *GameData::Instance();
	std::string text;
	auto add = [&text](const std::string& name, int value, int usual) {
		if (value != usual) text += (text.empty() ? "" : " ") + name + std::to_string(value);
	};
	// Levels begin at 1, so a key that was not saved yet reads as 1 and leaves no text.
	for (const char* key : {"RaceStageLevel", "CleanStageLevelClean", "CleanStageLevelSweeping", "CrazyStage", "CityCrazyStage",
	         "StageLevel", "MainEnemy_Batch"})
		add(key, GamePlayerPrefs::GetInt(key, 1), 1);
	for (const char* key : {"Finish_Race", "Finish_Clean", "Finish_Sweeping", "Finish_SurviveStage", "SurviveStage1",
	         "SurviveStageScore1", "SIMULATE_LAST_RECORD", "CITY_BROKEN_STATUS"})
		add(key, GamePlayerPrefs::GetInt(key), 0);
	add("CityHp", progress.GetCityHp(), 3);
	auto stage = MainStageNewData::Instance().GetStageData(1, false);
	add("Rooms", stage.finishPart, 0);
	// Counts just the chests whose status is Get; the other states add nothing.
	add("Chests", int(std::ranges::count(stage.rewardChestStatus, MainStageNewData::ChestStatus::Get)), 0);
	add("NextStage", MainStageNewData::Instance().GetStageData(2, false).isUnlock, 0);
	add("Runs", EndlessGameData::Instance().GetFinishStageNo(), 0);
	add("WonRuns", EndlessGameData::Instance().GetFinishAllCount(), 0);
	add("Waves", progress.GetPotatoMaxWave(), 0);
	// Either kind of interrupted run gives the same "Waits1", so the text tells that a run can be
	// continued, not which.
	bool waits = MainStageProgressData::LoadData().haveData || EndlessProgressData::LoadData().haveData;
	add("Waits", waits, 0);
	return text;
}

// Makes sense only on a save that went through SetSavings(). The map sorts by type, so the order
// in which a table lists its pay does not matter.
Gains GainedSince() {
	Gains gains;
	// A difference of zero makes no entry; that is why a row without pay can be written as {}.
	for (ResType type : {ResType::Coin, ResType::Diamond, ResType::Card, ResType::Screw, ResType::Sugar, ResType::Key})
		if (int gain = GameData::Instance()->GetResourceByType(type) - Savings) gains[type] = gain;
	return gains;
}

/// The result of race and clean-up: that share of the target.
void Score(float share) {
	// Both managers are set, whichever mode is running, so the same call serves the rows of the
	// race and of both clean-ups.
	RaceStageManager& race = *RaceStageManager::Instance();
	race.StageScore = int(share * float(race.StageMaxScore));
	CleanStageManager& field = *CleanStageManager::Instance();
	// Here the count is what still lies around, so it runs the other way: with a StageMaxCount of
	// 80, a share of 0.5 leaves 40 and a share of 1 leaves 0.
	field.StageCount = field.StageMaxCount - int(share * float(field.StageMaxCount));
}

// Comparing text makes a failure readable. Both sides end in the same trailing space, and no gains
// at all give an empty text, on which the test of given-up rounds relies.
std::string TextOf(const Gains& gains) {
	std::string text;
	for (auto [type, amount] : gains) text += ToText(type) + std::to_string(amount) + " ";
	return text;
}

/// So many of the first main stage's six rooms are done.
void LeaveAStage(int rooms) {
	// Loads first, so fields not set here keep their values. It has to be called in the preparing
	// session, as the scene reads the progress when the game is opened on it.
	auto saved = MainStageProgressData::LoadData();
	saved.haveData = true, saved.StageNo = 1, saved.PartNo = rooms, saved.currentHp = 50;
	saved.SaveData();
}

// Covers more types than GainedSince() looks at; those further ones are not compared.
void SetSavings() {
	for (ResType type : AllOf<ResType>()) GameData::Instance()->SetResourceByType(type, Savings);
}

// The 37 coins lie five units ahead, out of the purse for now. They can be told apart in the
// expected sums: 637 is 600 for the outskirts and 37 picked up by the result itself.
void ThrowCoins() { LootControl::ThrowRes(LootObject::Coin, PlayerContainer::Steered()->Position() + Forward * 5.0f, 37); }

void SurviveSevenWaves() {
	// The eighth wave is still being fought, so seven are done and "Waves7" is expected.
	PotatoStageControl::Instance()->Wave = 8;
	// Diamonds stand here twice on purpose of the sum: 40 and 10 have to arrive as 50, not as the
	// last entry alone.
	PotatoStageControl::Instance()->GotResList = {{ResType::Diamond, 40}, {ResType::Card, 3}, {ResType::Diamond, 10}};
}

// Reads everything from a newly opened game, so a value that was right in memory but not written
// to disk fails. The caller's own game must have gone out of scope before.
void ExpectSaved(const TempFolder& saves, const Gains& pay, const char* counters) {
	Started afterwards(saves, Nowhere);
	EXPECT_EQ(TextOf(GainedSince()), TextOf(pay));
	EXPECT_EQ(Counters(), counters);
}

// The lambdas reach for managers only when a test calls them; building the table itself needs no
// running game.
auto AllResults() {
	using enum GameState;
	auto all = [] { Score(1); };
	auto half = [] { Score(0.5f); };
	auto points = [] { SurviveStageManager::Instance()->TotalScore = SurviveStageManager::Instance()->StageConfig->MaxScore; };
	auto seconds = [] { CrazyStageManager::Instance()->StageTime = 200; };
	// The room is reported clear first, then the coins fall, and the end follows without a frame
	// between, so nobody has had time to pick them up.
	auto coinsInTheAir = [] {
		EventManager::TriggerEvent(EVENT_LEVELPART_CLEAR);
		ThrowCoins();
	};
	const char *home = "Window/Buttons/Home", *doubles = "Window/Buttons/Advert", *collect = "Result/Window/Bar/Home",
	           *get = "Result/Window/Ways/Get", *twice = "Result/Window/Ways/Advert";
	// A lost race or clean-up still moves on to the next level and pays by its score: half the
	// target brings 9 sugar in the race where the full one brings 30. A new row needs a pair of
	// scene and end that is not here yet, since the pair becomes the test's name.
	return std::vector<Result>{
	    {"Race", Success, {{ResType::Sugar, 30}}, "RaceStageLevel2 Finish_Race1", home, doubles, all},
	    {"Race", Fail, {{ResType::Sugar, 9}}, "RaceStageLevel2 Finish_Race1", home, doubles, half},
	    {"ClearRubbish", Success, {{ResType::Diamond, 170}}, "CleanStageLevelClean2 Finish_Clean1", home, doubles, all},
	    {"PushRubbish", Fail, {{ResType::Diamond, 30}}, "CleanStageLevelSweeping2 Finish_Sweeping1", home, doubles, half},
	    {"SurviveStage", Success, {{ResType::Key, 6}}, "Finish_SurviveStage1 SurviveStage11 SurviveStageScore111000", home,
	        doubles, points},
	    {"SurviveStage", Fail, {}, "Finish_SurviveStage1 SurviveStage11", home},
	    {"CrazyStageSimulate", Fail, {{ResType::Coin, 300}, {ResType::Diamond, 150}, {ResType::Card, 30}, {ResType::Screw, 150}},
	        "SIMULATE_LAST_RECORD200", collect, "Bar/Double", seconds},
	    {"CrazyStageOut", Success, {{ResType::Coin, 637}, {ResType::Diamond, 90}, {ResType::Card, 10}},
	        "CrazyStage2 MainEnemy_Batch2", collect, nullptr, coinsInTheAir},
	    {"CrazyStageOut", Fail, {}, "CityHp2", "Fail/Window/Bar/Quit"},
	    {"CrazyStage", Success, {{ResType::Coin, 400}, {ResType::Diamond, 60}, {ResType::Card, 6}}, "CityCrazyStage2", collect},
	    {"CrazyStage", Fail, {}, "CITY_BROKEN_STATUS1 CityHp0", "Fail/Window/Bar/Quit"},
	    {"MainStage", Success, {{ResType::Coin, 500}, {ResType::Diamond, 1000}}, "StageLevel2", "Ways/Next"},
	    {"MainStageNewScene", Success, {{ResType::Coin, 300}, {ResType::Card, 5}, {ResType::Sugar, 10}},
	        "Rooms4 Chests2 NextStage1", get, twice},
	    {"MainStageNewScene", Fail, {{ResType::Coin, 150}, {ResType::Card, 3}, {ResType::Sugar, 5}}, "Rooms3 Chests1", get,
	        twice},
	    {"Endless", Success, {}, "Runs1 WonRuns1", "Bar/Home"},
	    {"Endless", Fail, {}, "Runs1", "Bar/Home"},
	    {"Potato", Fail, {{ResType::Diamond, 50}, {ResType::Card, 3}}, "Waves7", collect, nullptr, SurviveSevenWaves},
	};
}

class Results : public testing::TestWithParam<Result> {
protected:
	/// A new player comes to the result, and leaves it as soon as it is decided.
	void Play(const std::function<void(Started&)>& leave) {
		// Forces the end by a change of state instead of a fight, so the outcome does not hang on
		// how well somebody plays. The callback works on the open game; that game closes when this
		// method returns, after which ExpectPaid() may read the folder.
		const Result& result = GetParam();
		// Replaces the folder of an earlier call, so a second Play() in the same test starts from
		// nothing and ExpectPaid() speaks of the latest one.
		const TempFolder& saves = saves_.emplace();
		{
			Started before(saves, Nowhere);
			GameData::Instance()->FinishGameProcess(Process_FinishLearning);
			// With three rooms done, a win makes it "Rooms4", while a loss stays at "Rooms3".
			if (result.scene == std::string(SCENE_MAINSTAGE_NEWSCENE)) LeaveAStage(3);
		}
		Started game(saves, result.scene);
		game.Play(3);
		SetSavings();
		result.prepare();
		GameManager::Instance()->ChangeGameState(result.end);
		leave(game);
		EXPECT_EQ(game.world.errors, std::vector<std::string>());
	}
	// Taps until the state is Prepare, for at most 300 turns of 0.1 s, which is 30 seconds of
	// play. Asking for doubles needs a row with an advert path.
	void Press(Started& game, bool doubles) {
		Autopilot pilot(game.world);
		for (int tries = 0; tries < 300 && GameManager::State() != GameState::Prepare; tries++) {
			// After the advert the flag normally drops and the plain button takes over. With a
			// ChestBarPanel it stays up: the advert is tried first in each turn, and the plain
			// button is tapped whenever that fails.
			if (doubles && pilot.Tap(GetParam().advert))
				doubles = game.world.Find<ChestBarPanel>(); // it still asks for the way home
			else if (!doubles || game.world.Find<ChestBarPanel>())
				pilot.Tap(GetParam().plain);
			game.Play(0.1f);
		}
		EXPECT_EQ(GameManager::State(), GameState::Prepare) << "it leads nowhere";
	}
	// Multiplies the pay but not the counters: two helpings of 30 sugar make 60, yet the race is
	// still expected at level 2. Needs a Play() before it, as the folder does not exist earlier.
	void ExpectPaid(int times) {
		Gains pay = GetParam().pay;
		for (auto& [type, amount] : pay) amount *= times;
		ExpectSaved(*saves_, pay, GetParam().counters);
	}
	// A member, so the folder outlives the game that Play() opens on it.
	std::optional<TempFolder> saves_;
};
} // namespace

TEST_P(Results, PayOnceByTheirButtonAndTwiceForAnAdvert) {
	Play([this](Started& game) { Press(game, false); });
	ExpectPaid(1);
	if (!GetParam().advert) return;
	Play([this](Started& game) { Press(game, true); });
	ExpectPaid(2);
}

TEST_P(Results, PayTwiceForAnAdvertThatLoadsSlowlyWhateverIsPressedMeanwhile) {
	if (!GetParam().advert) return;
	Play([this](Started& game) {
		SlowAdvert phone(game);
		Autopilot pilot(game.world);
		UiSystem& ui = game.world.Get<UiSystem>();
		std::optional<Vec2> wayHome;
		for (int frame = 0; frame < 1000 && !phone.IsAskedFor(); frame++) {
			// The point of the plain button is taken at the moment the advert is tapped, while the
			// window is there; afterwards the presses go to that spot on the screen, whatever lies
			// there.
			if (pilot.Tap(GetParam().advert)) wayHome = ui.ScreenPointOf(ui.FindWidget(GetParam().plain));
			game.Play(0.02f);
		}
		// Leaves this lambda alone when it fails; the comparison of the save after Play() still
		// runs.
		ASSERT_TRUE(phone.IsAskedFor() && wayHome);
		double before = game.world.time.now;
		phone.Hammer(*wayHome, 14);
		phone.Play();
		phone.Hammer(*wayHome, 1);
		EXPECT_LT(game.world.time.now - before, 0.1) << "it stands still meanwhile";
		phone.Reward();
		// The way home after the reward must add nothing to the doubled pay.
		Press(game, false);
	});
	ExpectPaid(2);
}

TEST_P(Results, PayOnceInWhicheverSecondTheWindowIsClosedOrTheGameKilled) {
	// What is noted together: when the game was cut off, and the save it would have left behind.
	std::vector<std::pair<std::string, std::string>> cuts;
	Play([&](Started& game) {
		for (int second = 0; second < 8; second++) {
			// Killed means what is on disk at that moment; closed, in the next entry, means the
			// values in memory packed as a save. The first pair is taken before a single frame has
			// passed, so the pay must be booked with the change of state itself. Nothing is
			// pressed meanwhile.
			cuts.emplace_back("killed after " + std::to_string(second), saves_->Read("PlayerData.dat"));
			cuts.emplace_back("closed after " + std::to_string(second), SaveFile::Pack(GamePlayerPrefs::ToJson()));
			game.Play(1);
		}
	});
	ExpectPaid(1);
	for (auto& [when, save] : cuts) {
		SCOPED_TRACE(when);
		// Written anew for every cut, since opening the game for the comparison may itself change
		// the file.
		saves_->Write("PlayerData.dat", save);
		ExpectPaid(1);
	}
}

TEST_P(Results, PayOnceAlsoBeforeTheTitleAndAfterANightPutAside) {
	Play([](Started& game) {
		OptionPanel::AskForTitle();
		game.Play(0.5f);
		game.Click("Buttons/OK");
		EXPECT_TRUE(game.Reaches("Title"));
	});
	ExpectPaid(1);
	Play([this](Started& game) {
		game.Play(0.5f);
		game.world.SetFocus(false);
		game.Play(0.1f);
		// Moves the real clock by 86400 seconds, one day, without playing them. The short steps
		// before and after let the game notice the loss of focus and then the new date.
		game.world.time.realNow += 86400;
		game.Play(0.1f);
		game.world.SetFocus(true);
		game.Play(2);
		Press(game, false);
	});
	ExpectPaid(1);
}

// Once the last enemy has fallen or the end is reached, the reward has to stand, even if the
// player asks to leave or the game is killed before a panel appears.
TEST(Decided, HoldsBeforeItsResultIsShown) {
	struct Case {
		const char* scene;
		std::function<void(Started&)> decide;
		Gains pay;
		const char* counters;
	};
	// Coins come before the kill, so they are already lying there when the fight is decided and
	// belong to the reward.
	auto lastBlow = [](Started&) {
		ThrowCoins();
		World::Current()->Find<EnemyContainer>()->KillAll();
	};
	auto goesHome = [=](Started& game) { // there is nothing left to lose
		lastBlow(game);
		game.Play(0.2f);
		OptionPanel::AskForMainBase();
		game.Play(0.5f);
		EXPECT_FALSE(game.world.Get<UiSystem>().FindWidget("Buttons/OK"));
	};
	// Switches on the boss part directly instead of driving there. Giving up after that has to
	// count as a win.
	auto rollsOut = [](Started& game) {
		for (LevelPart* room : game.world.FindAll<LevelPart>())
			if (room->partType == LevelPart::PartType::BossPart) room->ActiveLevelPart();
		game.Play(0.2f);
		AskToGiveUp();
		EXPECT_EQ(GameManager::State(), GameState::Success) << "nobody has to wait for the car";
	};
	// The sums contain the 37 thrown coins, as in 437 for 400 in the city. In the last row the
	// player leaves through the question, and the seven finished waves are paid all the same.
	const Case cases[] = {
	    {"Race", rollsOut, {}, "RaceStageLevel2 Finish_Race1"},
	    {"CrazyStageOut", lastBlow, {{ResType::Coin, 637}, {ResType::Diamond, 90}, {ResType::Card, 10}},
	        "CrazyStage2 MainEnemy_Batch2"},
	    {"CrazyStage", lastBlow, {{ResType::Coin, 437}, {ResType::Diamond, 60}, {ResType::Card, 6}}, "CityCrazyStage2"},
	    {"CrazyStageOut", goesHome, {{ResType::Coin, 637}, {ResType::Diamond, 90}, {ResType::Card, 10}},
	        "CrazyStage2 MainEnemy_Batch2"},
	    {"CrazyStage", goesHome, {{ResType::Coin, 437}, {ResType::Diamond, 60}, {ResType::Card, 6}}, "CityCrazyStage2"},
	    {"MainStageNewScene", lastBlow, {{ResType::Coin, 337}, {ResType::Card, 5}, {ResType::Sugar, 10}},
	        "Rooms6 Chests3 NextStage1"},
	    {"MainStageNewScene", goesHome, {{ResType::Coin, 337}, {ResType::Card, 5}, {ResType::Sugar, 10}},
	        "Rooms6 Chests3 NextStage1"},
	    {"Potato",
	        [](Started& game) {
		        SurviveSevenWaves();
		        OptionPanel::AskForMainBase();
		        game.Play(0.5f);
		        game.Click("Buttons/OK");
	        },
	        {{ResType::Diamond, 50}, {ResType::Card, 3}}, "Waves7"},
	};
	for (const Case& c : cases) {
		SCOPED_TRACE(c.scene);
		TempFolder saves;
		{
			Started before(saves, Nowhere);
			GameData::Instance()->FinishGameProcess(Process_FinishLearning);
			// Five of six rooms are done, so the fight that follows is the last one and yields
			// "Rooms6".
			if (c.scene == std::string(SCENE_MAINSTAGE_NEWSCENE)) LeaveAStage(5);
		}
		std::vector<std::string> cuts;
		{
			Started game(saves, c.scene);
			game.Play(3);
			SetSavings();
			c.decide(game);
			// Ten copies at half a second each cover five seconds, the first one right after the
			// decision.
			for (int cut = 0; cut < 10; cut++) {
				cuts.push_back(saves.Read("PlayerData.dat"));
				game.Play(0.5f);
			}
			EXPECT_EQ(GameManager::State(), GameState::Success);
			EXPECT_EQ(game.world.errors, std::vector<std::string>());
		}
		ExpectSaved(saves, c.pay, c.counters);
		for (const std::string& cut : cuts) {
			// Gets the index from the element's address, which works because the loop variable is
			// a reference into the vector; a copy would give nonsense.
			SCOPED_TRACE(FillText("killed after {0} half seconds", {int(&cut - cuts.data())}));
			saves.Write("PlayerData.dat", cut);
			ExpectSaved(saves, c.pay, c.counters);
		}
	}
}

TEST(GivenUp, CostsWhatItsButtonSays) {
	// Counters left empty mean that giving up costs nothing that is saved.
	struct Case {
		const char *scene, *askedAtHome, *askedAtTitle;
		const char *afterHome = "", *afterTitle = ""; // counters
	};
	const char *round = "This round and its reward will be lost", *saved = "Everything is saved, except",
	           *stage = "This stage won't count", *room = "You can go on from the start of this room. To keep it won,";
	// Home and title can differ in price: leaving the outskirts for home costs a heart, "CityHp2",
	// but going to the title does not. An endless run is kept for the title alone, while the main
	// stage waits in both cases.
	for (Case c :
	    {Case{"Race", round, saved}, {"ClearRubbish", round, saved}, {"SurviveStage", round, saved}, {"MainStage", stage, stage},
	        {"CrazyStageSimulate", round, saved}, {"CrazyStageOut", "The city will lose a heart", saved, "CityHp2"},
	        {"CrazyStage", "The city will break", saved, "CITY_BROKEN_STATUS1 CityHp0"},
	        {"MainStageNewScene", room, room, "Waits1", "Waits1"},
	        {"Endless", "This run won't count", "The run waits for you at the start of this room", "", "Waits1"}})
		for (bool goesHome : {true, false}) {
			SCOPED_TRACE(c.scene + std::string(goesHome ? " home" : " title"));
			TempFolder saves;
			{
				Started before(saves, Nowhere);
				GameData::Instance()->FinishGameProcess(Process_FinishLearning);
				if (c.scene == std::string(SCENE_MAINSTAGE_NEWSCENE)) LeaveAStage(3);
			}
			{
				Started game(saves, c.scene);
				game.Play(3);
				SetSavings();
				goesHome ? OptionPanel::AskForMainBase() : OptionPanel::AskForTitle();
				game.Play(0.5f);
				// The question is compared before OK is clicked, and the price it names is then
				// looked up in the save.
				EXPECT_TRUE(game.Shows(goesHome ? c.askedAtHome : c.askedAtTitle));
				game.Click("Buttons/OK");
				EXPECT_TRUE(game.Reaches(goesHome ? SCENE_MAINBASE : SCENE_Title));
			}
			Started afterwards(saves, Nowhere);
			EXPECT_EQ(TextOf(GainedSince()), "");
			EXPECT_EQ(Counters(), goesHome ? c.afterHome : c.afterTitle);
		}
}

// Joins scene and end into names such as the one for a won race. The framework wants them unique
// and made of letters, digits or underscores.
INSTANTIATE_TEST_SUITE_P(
    Modes, Results, testing::ValuesIn(AllResults()), [](auto& info) { return info.param.scene + ToText(info.param.end); });

TEST(RunResults, NobodyStrikesWhoLeavesAFightBehindHisResult) {
	using enum GameState;
	// The flag says that the player walked out, which is Prepare for the runs but Success for the
	// waves. Then the game stands still behind the panel; after a real win or loss it keeps
	// moving.
	for (auto [scene, end, isLeft] : {std::tuple{"Endless", Prepare, true}, {"Endless", Success, false}, {"Endless", Fail, false},
	         {"MainStageNewScene", Prepare, true}, {"MainStageNewScene", Success, false}, {"Potato", Success, true},
	         {"Potato", Fail, false}}) {
		SCOPED_TRACE(scene + ToText(end));
		TempFolder saves;
		Started game(saves, scene);
		game.Play(3);
		GameManager::Instance()->ChangeGameState(Playing);
		GameManager::Instance()->ChangeGameState(end);
		// Prepare is no result and brings up no panel by itself here, so it is opened by hand.
		if (end == Prepare) ShowResultPanel(); // by the backpack; waves are left by the pause
		game.Play(4);
		EXPECT_TRUE(game.world.Find<ResultPanel>());
		EXPECT_EQ(GameManager::IsGamePause(), isLeft);
	}
}
