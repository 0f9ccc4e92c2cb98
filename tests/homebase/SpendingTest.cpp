/*
 * Plays the ways of earning and spending tokens, cards, sugar and keys, at home and in runs. The
 * fixture starts a whole program on a temporary save folder, lets a test change the save, and goes
 * through the title into the village. From there the tests act by touch, key or pad and compare
 * balances and visible panels. Calling Start again within a test restarts the program on the same
 * save, so amounts carry over. Tests about token days start online, with a time server.
 */
#include "engine/input/Input.h"
#include "game/core/GameManager.h"
#include "game/core/save/GamePlayerPrefs.h"
#include "game/core/scenes/SceneParts.h"
#include "game/core/util/DateUtils.h"
#include "game/data/GameData.h"
#include "game/data/Gotcha.h"
#include "game/data/TokenConfig.h"
#include "game/flow/endless/EndlessManager.h"
#include "game/flow/endless/EndlessProgressData.h"
#include "game/flow/rules/EndlessGameData.h"
#include "game/flow/rules/StageControl.h"
#include "game/run/rules/PlayerGameState.h"
#include "game/skills/rules/GeneDataControl.h"
#include "game/skills/rules/TalentManager.h"
#include "game/store/rules/IapManager.h"
#include "game/ui/panels/PausePanel.h"
#include "game/ui/widgets/DialogPanel.h"
#include "tests/Started.h"
#include "tests/TimeServer.h"
#include "tests/play/Collector.h"
#include "tests/play/CrowdFighter.h"
#include "tests/play/Frames.h"
#include "tests/play/Gunner.h"
#include "tests/play/Shopper.h"

namespace {
using GameConstant::ResType;

/// Somebody who has built the gene lab and the prize machine, at home after a real start.
class Spending : public testing::Test {
protected:
	// The old world ends before a new one opens the same folder, and the pilot is made before
	// `prepare`, which may use it. `prepare` runs after the defaults and can override them, as one
	// test does with stage 4 instead of 5, but before the Application scene loads, so the game
	// starts with its values.
	void Start(const std::function<void()>& prepare = {}, bool online = false) {
		world.reset();
		World::Options options = WithClocksOfFrames({.assets = {AssetsFolder()}, .dataDir = saves.path, .headless = true});
		options.picture = false;
		if (online) options.timeServer = timeServer;
		world.emplace(options);
		pilot.emplace(*world);
		pilot->answersPanels = false;
		GameData::Instance()->FinishGameProcess(GameConstant::Process_FinishLearning);
		for (auto item : {BuilderItemType::TabOther, BuilderItemType::BuildingGene, BuilderItemType::BuildingGotcha})
			BuilderGameData::Instance().Unlock(item);
		GamePlayerPrefs::SetInt(StageControl::LEVEL_STR, 5);
		if (prepare) prepare();
		world->LoadScene("Application");
		// Gives up after 100 looks of 0.2 s, about 20 s of game time. The active scene alone isn't
		// enough: the loading must be over too.
		for (int looks = 0; looks < 100 && (world->ActiveScene() != "Mainbase" || LoadingScene::Loading()); looks++) {
			pilot->Tap("Start");
			Play(0.2f);
		}
		ASSERT_EQ(world->ActiveScene(), "Mainbase");
		Play(1);
	}
	void TearDown() override { EXPECT_EQ(world->errors, std::vector<std::string>()); }

	// Rounds to whole frames of 1/60 s: 0.05 s gives 3 frames, 0.6 s gives 36.
	void Play(float seconds) {
		for (long frame = std::lround(seconds * 60); frame > 0; frame--) world->Frame(1 / 60.0f);
	}
	/// A key, or with "pad " before it a button of the pad.
	void Press(const std::string& control, float pause = 0.6f) {
		// Down for 3 frames, then up, so the game can see both changes; the pause gives a panel
		// time to open or close. The first four characters mark the pad: "pad East" becomes East.
		Input& input = world->Get<Input>();
		for (bool down : {true, false}) {
			if (control.starts_with("pad "))
				input.PadButton(0, control.substr(4), down);
			else
				down ? input.PressKey(control) : input.ReleaseKey(control);
			Play(down ? 0.05f : pause);
		}
	}
	SceneObject* Ui(const std::string& path) { return world->FindObject("MainBase/MainBaseUI/CanvasUI/" + path); }
	// The path must exist, even if its object is hidden, because the result is used directly.
	bool Shows(const std::string& path) { return Ui(path)->IsActive(); }
	bool Reads(const std::string& words) {
		auto texts = world->Get<UiSystem>().VisibleTexts();
		return std::ranges::any_of(texts, [&](auto& text) { return text.find(words) != text.npos; });
	}
	bool HasDot(const std::string& place) { return world->FindObject("MainBase/Buildings/" + place + "/Built/News")->IsActive(); }
	static int Owned(ResType type) { return GameData::Instance()->GetResourceByType(type); }
	static void Own(ResType type, int amount) { GameData::Instance()->SetResourceByType(type, amount); }
	static size_t Prizes() { return GotchaGameData::Instance().unlockedGotchaList.size(); }
	Villager Walker() { return {*world, *pilot}; }
	Collector Buyer() { return {*world, *pilot}; }

	// Members are built in this order and destroyed in reverse: the server stands before the name
	// taken from it, and the pilot goes before the world it works on.
	TempFolder saves;
	TimeServer server{TimeServer::At(1.7e9)};
	std::string timeServer = server.Name();
	std::optional<World> world;
	std::optional<Autopilot> pilot;
};

TEST_F(Spending, TheTokenPanelWaitsForTheNetworkAndFollowsThePackage) {
	Start();
	EXPECT_TRUE(Shows("TokenPanel/Offline"));
	for (const char* key : {"Q", "W"}) {
		Press(key);
		EXPECT_TRUE(Shows("TokenPanel/Offline")) << key;
	}

	Start({}, true);
	ASSERT_EQ(Walker().ReadNews(), "");
	ASSERT_EQ(Walker().Press(Ui("TokenPanel/Collapsed")), "");
	auto limit = [&] { return Ui("TokenPanel/Expanded/Head/Limit")->GetComponent<Text>()->text; };
	EXPECT_EQ(limit(), "200");
	IapManager::Instance()->SetPurchased(IapManager::Instance()->GetAvailableProductId(VipMasterType::vipToken));
	IapManager::Instance()->SetStatus();
	EXPECT_EQ(limit(), "400");
	Press("Q");
	EXPECT_TRUE(Shows("TokenPanel/Collapsed"));
	Press("pad LeftShoulder");
	EXPECT_TRUE(Shows("TokenPanel/Collapsed")) << "that one is the daily gift's";
	Press("pad East");
	Press("pad LeftTrigger");
	EXPECT_TRUE(Shows("TokenPanel/Expanded"));
	EXPECT_TRUE(world->Get<UiSystem>().ScreenPointOf(world->FindObject("Common/UIRoot/CanvasUI/Dash"))) << "covered";
	Press("W");
	EXPECT_TRUE(Shows("TokenPanel/Expanded")) << "until the player closes it";
}

TEST_F(Spending, ReconnectingBeginsTheDay) {
	// Holds its answer back until Answer is called, so the village opens offline. The name must be
	// set before Start, which copies it into the options.
	TimeServer slow(TimeServer::At(1.7e9), true);
	timeServer = slow.Name();
	Start({}, true);
	EXPECT_TRUE(Shows("TokenPanel/Offline"));
	slow.Answer();
	for (int tries = 0; tries < 200 && !Shows("TokenPanel/Collapsed"); tries++) {
		usleep(10'000); // the answer takes real time
		// Q asks again only while the notice says offline. After that just time passes, because Q
		// also folds the token panel and another press could disturb the state the loop waits for.
		Shows("TokenPanel/Offline") ? Press("Q") : Play(0.1f);
	}
	EXPECT_TRUE(TokenGameData::CanGetToken());
}

TEST_F(Spending, AVillageOpenOverMidnightBeginsTheDayAndARunKeepsIts) {
	Start({}, true);
	ASSERT_EQ(Walker().ReadNews(), "");
	Shopper shopper(*world, *pilot);
	auto passMidnight = [this] {
		// Moves the clock to the start of the next day: at 80,000 s into the day it adds 6,400.
		// The 2.5 s afterwards let the game notice.
		world->time.realNow += 86400 - DateUtils::GetDateTimeNowCheckCheat().TimeOfDay();
		Play(2.5f);
	};
	auto widget = [this](const char* name) { return world->Get<UiSystem>().FindWidget(name); };
	// Each evening names what to press to open a panel, a widget that must be absent before
	// midnight and present after it, and the button that closes the panel. The last one leaves the
	// token panel open for the check after the loop.
	struct {
		std::vector<const char*> open;
		const char *offers, *close;
	} evenings[] = {{{}, "DailyBtn/Dot", ""}, {{"ShopBtn", "ResourcesTab"}, "Card0/Free", "FullShop/Window/Close"},
	    {{"DailyBtn"}, "CanGet", "DailyPanel/Window/Close"}, {{"TokenPanel/Collapsed"}, "DailyBtn/Dot", ""}};
	for (auto& [open, offers, close] : evenings) {
		// Both free gifts are taken, so that only a new day can offer them again. The 150 tokens
		// make the return to 0 earned and 200 left visible.
		ASSERT_EQ(shopper.TakeDailyGift() + shopper.Take(ResIapType::card0), "");
		TokenGameData::AddToken(150);
		for (const char* button : open) ASSERT_EQ(Walker().Press(widget(button)), "");
		EXPECT_FALSE(widget(offers));
		passMidnight();
		EXPECT_TRUE(widget(offers)) << offers;
		EXPECT_EQ(Ui("TokenPanel/Expanded/Head/Earned")->GetComponent<Text>()->text, "0");
		EXPECT_EQ(TokenGameData::Instance().leftDrops, 200);
		if (*close) ASSERT_EQ(Walker().Press(widget(close)), "");
	}
	EXPECT_TRUE(Shows("TokenPanel/Expanded")) << "who reads it reads on";
	TokenGameData::AddToken(150);
	ASSERT_EQ(Walker().Launch(), "");
	// The same midnight during a run changes nothing: 200 less 150 stays 50.
	passMidnight();
	EXPECT_EQ(TokenGameData::Instance().leftDrops, 50);
}

TEST_F(Spending, PrizesAndOffersByTouch) {
	// A draw costs 120, as the roulette test shows when 420 becomes 300. The 40 left are too few
	// for the mark, and the two exchanges below use them up.
	Start([] { Own(ResType::Token, 160); });
	EXPECT_TRUE(HasDot("Gotcha"));
	ASSERT_EQ(Buyer().DrawPrize(), "");
	ASSERT_EQ(Prizes(), 1u);
	GotchaPrize prize = *GotchaPrize::Of(GotchaGameData::Instance().unlockedGotchaList[0]);
	EXPECT_EQ(prize.isWing ? GameData::Instance()->GetWingSkinNo() : GameData::Instance()->GetSlimeSkinNo(), prize.number);
	EXPECT_FALSE(HasDot("Gotcha"));

	int diamonds = Owned(ResType::Diamond);
	for (int tries = 0; tries < 2; tries++) ASSERT_EQ(Buyer().Exchange(3), "");
	EXPECT_EQ(Owned(ResType::Token), 0);
	EXPECT_EQ(Owned(ResType::Diamond), diamonds + 250);
}

TEST_F(Spending, TheRarePrizesComeAfterTheFirstMachineByPad) {
	Start([] {
		Own(ResType::Token, 920);
		// Leaves just the first entry to be won, so one draw empties this machine.
		auto& pool = GotchaDataSo::Instance()->itemDataList;
		for (size_t i = 1; i < pool.size(); i++) GotchaGameData::Instance().UnlockGotcha(pool[i].itemKey);
	});
	ASSERT_EQ(Walker().Visit("Gotcha"), "");
	for (const char* button : {"pad South", "pad RightShoulder"}) Press(button);
	EXPECT_TRUE(Shows("GotchaExtraPanel") && !Shows("GotchaExtraPanel/Window/Draw"));
	for (const char* button : {"pad RightShoulder", "pad South"}) Press(button);
	EXPECT_TRUE(Shows("GotchaGetPanel")) << "the last prize needs no roulette";
	Press("pad East");
	EXPECT_TRUE(Shows("GotchaPanel") && !Shows("GotchaPanel/Window/Draw"));
	Press("pad LeftShoulder");
	EXPECT_TRUE(Shows("GotchaPanel2"));
	for (const char* button : {"pad RightShoulder", "pad South"}) Press(button);
	// The two draws cost 520 together, 920 less 400. The count includes the prizes unlocked before
	// the start.
	EXPECT_EQ(Owned(ResType::Token), 400);
	EXPECT_EQ(Prizes(), 9u);
}

// A draw is booked when it begins, not when the roulette stops. The next Start ends the program in
// the middle of the roulette, and the save must already hold the prize and the lower balance.
// Talents follow the same rule.
TEST_F(Spending, ARouletteHoldsThePanelAndItsPrizeOutlivesTheProgram) {
	Start([] { Own(ResType::Token, 420), Own(ResType::Card, 500); });
	ASSERT_EQ(Walker().Visit("Gotcha"), "");
	// One press opens the panel and one draws; the other three come while the roulette turns and
	// must have no effect. A second draw would leave 180 tokens instead of 300.
	for (const char* key : {"Enter", "Enter", "Enter", "Escape", "Q"}) Press(key);
	EXPECT_TRUE(Shows("GotchaPanel") && !Shows("GotchaGetPanel"));

	Start();
	EXPECT_EQ(Owned(ResType::Token), 300);
	EXPECT_EQ(Prizes(), 1u);
	int cards = Owned(ResType::Card);
	ASSERT_EQ(Walker().Visit("Talent"), "");
	for (const char* key : {"Enter", "Enter", "Escape"}) Press(key);
	EXPECT_TRUE(Shows("TalentPanel") && !Shows("TalentPanel/Choose"));

	Start();
	EXPECT_EQ(TalentManager::Instance()->GetTalentCount(), 1);
	EXPECT_EQ(Owned(ResType::Card), cards - TalentManager::GetPrice(0));
}

TEST_F(Spending, ATalentPanelClosedInMidRouletteOpensWhole) {
	Start([] { Own(ResType::Card, 500); });
	ASSERT_EQ(Walker().Visit("Talent"), "");
	for (const char* key : {"Enter", "Enter"}) Press(key);
	// Closed from code, because Escape has no effect during the roulette. The next opening must
	// show the buttons again and no lit cell.
	Ui("TalentPanel")->GetComponent<ModalPanel>()->Close();
	ASSERT_EQ(Walker().Enter("Talent"), "");
	EXPECT_TRUE(Shows("TalentPanel/Window/LevelUp") && Shows("TalentPanel/Window/Close"));
	EXPECT_EQ(Ui("TalentPanel/Window/Count")->GetComponent<Text>()->text, "Lessons: 1");
	for (SceneObject* cell : Ui("TalentPanel/Window/Cells")->Children()) EXPECT_FALSE(cell->Find("Light")->IsActive());
}

TEST_F(Spending, LeavingARunBooksItsTokens) {
	Start({}, true);
	ASSERT_EQ(Walker().Launch(), "");
	Play(4);
	TokenGameData::AddTokenDelay(9);
	EXPECT_EQ(Owned(ResType::Token), 0);
	world->Find<OptionPanel>(true)->AskForTitle();
	Play(0.6f);
	world->Find<DialogPanel>()->object->FindDeep("OK")->GetComponent<Button>()->Click();
	Play(1);
	EXPECT_EQ(Owned(ResType::Token), 9);
}

TEST_F(Spending, ElitesDropTokensWhichTheirRoomsEndBooks) {
	Start([this] { pilot->BecomeVeteran(); }, true);
	ASSERT_EQ(Walker().Launch(), "");
	pilot->answersPanels = true;
	Play(4);
	// A drop is a matter of chance, so up to five elites are tried. `elites` is the number of
	// rooms done before, and the wait ends once bossKillNumber exceeds it.
	for (int elites = 0; elites < 5 && TheRun().tokenDropNum == 0; elites++) {
		EndlessManager::Instance()->LoadNextPart(EndlessPartType::Elite);
		Play(2);
		ASSERT_EQ(pilot->PlayUntil([&] { return TheRun().bossKillNumber > elites; }), "");
	}
	int dropped = TheRun().tokenDropNum;
	ASSERT_GT(dropped, 0);
	EXPECT_EQ(TokenGameData::GetTempToken(), dropped);
	Play(0.3f);
	EXPECT_TRUE(Reads("Tokens found: " + std::to_string(dropped)));
	ASSERT_EQ(pilot->PlayUntil([] { return TokenGameData::GetTempToken() == 0; }), "");
	EXPECT_EQ(Owned(ResType::Token), dropped);

	// The run is cleared before the bonus of 50 is granted. The first restart announces it, the
	// second must not, and neither may add it again.
	EndlessProgressData::ClearData();
	TokenGameData::CheckMainStageReward();
	for (bool isFirstHomecoming : {true, false}) {
		GamePlayerPrefs::SaveImmediate();
		Start({}, true);
		EXPECT_EQ(Reads("token bonus: 50"), isFirstHomecoming);
		EXPECT_EQ(Owned(ResType::Token), dropped + 50);
		EXPECT_EQ(TokenGameData::GetTotalDrops(), dropped + 50);
	}
}

TEST_F(Spending, AWaveRunsEliteDropsTokensToo) {
	Start([this] { pilot->BecomeVeteran(); }, true);
	// Makes the drop certain. The config is changed in memory, so this has to come after Start and
	// before the fight.
	CurrentAssets().Load<TokenConfig>("Config/TokenConfig")->PotatoTokenData.baseDropProbability = 1;
	GamePlayerPrefs::SetString("PotatoProgressData", R"({"haveData": true, "Wave": 5, "currentHp": 100})");
	LeaveForScene(GameConstant::SCENE_POTATO, GameConstant::SCENE_LOADINGSCENE, GameConstant::GameType::Potato);
	CrowdFighter fighter(*world, *pilot);
	ASSERT_EQ(fighter.Reach(GameConstant::SCENE_POTATO), "");
	ASSERT_EQ(fighter.Fight([] { return TheRun().bossKillNumber > 0; }), "");
	EXPECT_GT(TokenGameData::GetTotalDrops(), 0);
	GameManager::Instance()->ChangeGameState(GameState::Fail);
	Play(1);
	EXPECT_EQ(Owned(ResType::Token), TheRun().tokenDropNum);
}

struct MenuControls {
	const char *use, *down, *back;
};
class SpendingWith : public Spending, public testing::WithParamInterface<MenuControls> {};
INSTANTIATE_TEST_SUITE_P(KeysAndPad, SpendingWith,
    testing::Values(MenuControls{"Enter", "DownArrow", "Escape"}, MenuControls{"pad South", "pad DpadDown", "pad East"}),
    [](auto& info) { return info.index ? "Pad" : "Keys"; });

TEST_P(SpendingWith, TalentsFromTheFifthStageOn) {
	Start([] { GamePlayerPrefs::SetInt(StageControl::LEVEL_STR, 4); });
	EXPECT_NE(Walker().Visit("Talent"), "");

	// Pays for exactly three lessons. The first is learned by touch, two more in the loop, and the
	// fourth attempt must fail with no cards left.
	Start([] { Own(ResType::Card, TalentManager::GetPrice(0) + TalentManager::GetPrice(1) + TalentManager::GetPrice(2)); });
	EXPECT_TRUE(HasDot("Talent"));
	ASSERT_EQ(Buyer().LearnTalent(), "");
	Press(GetParam().use);
	for (int level = 0; level < 3; level++) { // the last one is too dear
		Press(GetParam().use);
		Play(3);
		EXPECT_EQ(Shows("TalentPanel/Choose"), level < 2);
		if (level < 2) Press(GetParam().use);
	}
	EXPECT_EQ(TalentManager::Instance()->GetTalentCount(), 3);
	EXPECT_EQ(Owned(ResType::Card), 0);
	EXPECT_FALSE(HasDot("Talent"));
}

TEST_P(SpendingWith, GenesLayersAndPromotions) {
	// 45 sugar pays for the first level of two genes, 40 together, and leaves 5. The presses for a
	// second level must change nothing.
	Start([] { Own(ResType::Sugar, 45), Own(ResType::Key, 140), Own(ResType::Drug, 2); });
	EXPECT_TRUE(HasDot("Gene"));
	ASSERT_EQ(Buyer().BuyGene("DamageBonus"), "");
	for (const char* key : {GetParam().use, GetParam().down, GetParam().use, GetParam().use})
		Press(key); // the second level is too dear
	EXPECT_EQ(GeneDataControl::GetGeneLevel(GeneType::DamageBonus), 1);
	EXPECT_EQ(GeneDataControl::GetGeneLevel(GeneType::HpAdd), 1);
	EXPECT_EQ(Owned(ResType::Sugar), 5);
	EXPECT_FALSE(HasDot("Gene"));

	std::string list = "GenePanel/Window/List/View/Content/";
	EXPECT_FALSE(Shows(list + "Genes/DashCoolDown"));
	// Unlocking the layer brings its genes into the list and moves the selection to DashCoolDown,
	// from where the walk down goes on.
	for (const char* key : {GetParam().down, GetParam().down, GetParam().use}) Press(key);
	EXPECT_EQ(world->Get<UiSystem>().Selected(), Ui(list + "Genes/DashCoolDown"));
	for (int layer = 2; layer < 5; layer++) Press(GetParam().down), Press(GetParam().use);
	EXPECT_EQ(Owned(ResType::Key), 40);
	EXPECT_FALSE(Shows(list + "Layer") || Shows(list + "Promote"));
	Press(GetParam().back);

	// A won run brings the promotion, hidden until now. It takes the 40 keys that the layers left
	// over and both drugs.
	EndlessGameData::Instance().AddRun(true, 5, 50);
	ASSERT_EQ(Buyer().BuyGene("Promote"), "");
	EXPECT_EQ(GeneDataControl::GetCurrentPromoteLayer(), 1);
	EXPECT_EQ(Owned(ResType::Key) + Owned(ResType::Drug), 0);
}

TEST_P(SpendingWith, ADoublePressBeforeABuildingOrOnAPrizeBuysNothing) {
	constexpr ResType Money[] = {
	    ResType::Coin, ResType::Diamond, ResType::Card, ResType::Sugar, ResType::Key, ResType::Token, ResType::Screw};
	Start([&] {
		for (ResType type : Money) Own(type, 5000);
		EndlessGameData::Instance().AddRun(true, 5, 50);
		GameData::Instance()->FinishGameProcess(GameConstant::Process_FinishFirstStage);
	});
	// Compares the total of all these currencies before and after. `presses` is already lowered
	// inside the loop, so two presses have 0.15 s between them and 0.6 s after the last.
	auto spends = [&](int presses) {
		int spent = 0;
		for (ResType type : Money) spent += Owned(type);
		while (presses-- > 0) Press(GetParam().use, presses ? 0.15f : 0.6f);
		for (ResType type : Money) spent -= Owned(type);
		return spent > 0;
	};
	ASSERT_EQ(Walker().Visit("Gene"), "");
	ASSERT_TRUE(pilot->Tap("Gene/Card/Buttons/Open"));
	Play(0.1f);
	EXPECT_TRUE(Shows("GenePanel") && !world->Get<UiSystem>().IsResting()) << "fingers aren't held up";
	Play(0.6f);
	Press(GetParam().back);

	for (auto [place, prize] : {std::pair("Builder", ""), {"Gene", ""}, {"Shop", ""}, {"Talent", "TalentPanel/Choose"},
	         {"Gotcha", "GotchaGetPanel"}, {"Armoury", ""}}) {
		SCOPED_TRACE(place);
		// Compares the text, since `place` is a plain pointer. The armoury isn't among the
		// village's buildings, and ammo has to be fetched for it first.
		if (place == std::string_view("Armoury")) {
			ASSERT_EQ(Gunner(*world, *pilot).FetchAmmo(), "");
			ASSERT_EQ(pilot->WalkTo(world->FindObject("Defence/Armoury/Circle")->Position()), "");
			Play(0.6f);
		} else {
			ASSERT_EQ(Walker().Visit(place), "");
		}
		// The first of the two presses opens the panel, and the second, 0.15 s later, must be
		// ignored.
		EXPECT_FALSE(spends(2));
		EXPECT_TRUE(spends(1)) << "the panel is open";
		Play(4); // a roulette, or the show of what was built
		if (*prize) {
			ASSERT_TRUE(Shows(prize));
			// The first press closes the prize, and the second must not pay for another one.
			EXPECT_FALSE(spends(2));
			EXPECT_FALSE(Shows(prize));
		}
		Press(GetParam().back);
	}
}

TEST_F(Spending, ADoubleTapOnThePromotionBuysOne) {
	Start([] {
		Own(ResType::Key, 1000), Own(ResType::Drug, 100);
		for (int layer = 1; layer < GeneDataControl::Instance()->maxGeneLayer; layer++) GeneDataControl::UnlockLayer(layer);
		EndlessGameData::Instance().AddRun(true, 5, 50);
	});
	ASSERT_EQ(Walker().Enter("Gene"), "");
	SceneObject* promote = Ui("GenePanel/Window/List/View/Content/Promote");
	promote->GetComponent<Button>()->HandleScrollView();
	Play(0.5f);
	// The point is taken once. The button must stay there after a purchase, so that the second
	// double tap meets it again and raises the layer from 1 to 2, no further.
	for (Vec2 at = *world->Get<UiSystem>().ScreenPointOf(promote); int bought : {1, 2}) {
		TapTwice(*world, at);
		EXPECT_EQ(GeneDataControl::GetCurrentPromoteLayer(), bought);
		Play(0.5f);
	}
}

} // namespace
