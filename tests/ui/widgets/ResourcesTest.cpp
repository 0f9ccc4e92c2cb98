/*
 * Checks how resources are shown: counters in the HUD, icons that fly to them, reward lines, and
 * the badges and popups for a gain. The tests change the amounts through GameData or GameManager,
 * or call a tip directly, and then read texts, positions and numbers of objects from the scene.
 * Many of them sample an animation shortly before and after its end, so their times belong
 * together and can't be changed singly. Some run during a pause to tell real time from game time.
 */
#include "game/core/GameManager.h"
#include "game/data/GameData.h"
#include "game/store/rules/IapManager.h"
#include "game/ui/hud/ControlPanel.h"
#include "game/ui/hud/ResFlyTipTime.h"
#include "game/ui/widgets/GainPopups.h"
#include "game/ui/widgets/ResCounters.h"
#include "game/ui/widgets/ResFlyTip.h"
#include "tests/Fight.h"
#include "tests/Stage.h"

using GameConstant::ResType;

static const char* const Top = "Common/CanvasTop";
static const char* const Wallet = R"("Wallet": {"from": "UI/Prefabs/HUD/Wallet"})";
static int Held(ResType type) { return GameData::Instance()->GetResourceByType(type); }

TEST(Counters, ShowTheirOwnResourceInTheSameFrame) {
	// Gold is read from the temporary resources and the wallet from the lasting ones. A "." as a
	// path means the text on the same object.
	Stage stage(Wallet + std::string(R"(,
		"Gold": {"Rect": {}, "Text": {}, "TempResUI": {"resType": "Gold", "mNumberText": "."}},
		"Serum": {"ResUI": {"resType": "Drug"}})"));
	GameData& data = *GameData::Instance();
	data.SetResourceByType(ResType::Coin, 12345), data.SetResourceByType(ResType::Diamond, 7), data.AddTempRes(ResType::Gold, 3);
	stage.Frames(1);
	EXPECT_EQ(stage.Get<Text>("Wallet/Coins/Number").text, "12345");
	EXPECT_EQ(stage.Get<Text>("Wallet/Diamonds/Number").text, "7");
	EXPECT_EQ(stage.Get<Text>("Gold").text, "3");
	EXPECT_FALSE(stage.At("Serum").IsActive()) << "until a run was completed";
}

TEST(Counters, CoinsCountUpFromWhatIsShownAndALossEndsThat) {
	Stage stage(R"("Coins": {"active": false, "Rect": {}, "Text": {}, "GoldUI": {"mCoinNumText": "."}})");
	GameManager& game = *GameManager::Instance();
	std::string& shown = stage.Get<Text>("Coins").text;
	game.AddCoin(500, false);
	// The 500 came while the counter was inactive, so on waking it has to start from them and not
	// count up from 0.
	stage.At("Coins").SetActive(true);
	game.AddCoin(100, true), stage.Play(0.2f);
	// Comparing as strings works because both limits and each value between them have three
	// digits.
	EXPECT_TRUE(shown > "500" && shown < "600") << shown;
	// 600 - 550 leaves 50, which must stand even though the counting towards 600 was still going
	// on.
	game.UseCoin(550), stage.Play(1);
	EXPECT_EQ(shown, "50");
	game.AddCoin(2000, true), stage.Play(1.1f);
	EXPECT_EQ(shown, "2,050");
}

TEST(Counters, AtMostFiftyIconsFlyToThemEvenInAPause) {
	Stage stage(Wallet);
	GameManager::Instance()->GamePause();
	// 1000 is cut to 50 icons, 3 gives one icon each, and 0 gives none.
	for (auto [number, icons] : {std::pair(1000, 50), {3, 3}, {0, 0}}) {
		stage.Get<ResPanel>("Wallet").ResFly(ResType::Diamond, {1500, 200, 0}, number);
		stage.Get<ResPanel>("Wallet").ResFly(ResType::Card, {1500, 200, 0}, 5); // there is no such counter
		stage.Frames(2);
		EXPECT_EQ(stage.Count("Canvas", "diamondFly") + stage.Count("Canvas", "cardFly"), icons);
		// Starts at the goal so that the round without icons passes, too. Otherwise it ends as the
		// last place where an icon was seen, which must be close to the number.
		Vec3 last = stage.At("Wallet/Diamonds/Number").Position(), goal = last;
		for (int frame = 0; frame < 62; frame++, stage.Frames(1))
			if (SceneObject* icon = stage.world.FindObject("Canvas/diamondFly")) last = icon->Position();
		EXPECT_LT(glm::distance(last, goal), 10);
		EXPECT_EQ(stage.Count("Canvas", "diamondFly"), 0);
	}
}

TEST(RewardLines, MultiplyAmountsButNotSkins) {
	Stage stage(R"("Line": {"from": "UI/Prefabs/ResItem"})");
	auto& line = stage.Get<ResItem>("Line");
	int before = Held(ResType::Sugar);
	// For a skin the 7 says which one, not how many. Doubling it would give 14, and a text "+7"
	// would make no sense.
	line.InitByRes(ResType::Skin, 7), line.AddTheRes(2), stage.Frames(2);
	EXPECT_FALSE(stage.Reads("+7"));
	EXPECT_TRUE(GameData::Instance()->IsGiftSlimeSkin(7));
	line.InitByRes(ResType::Wing, 3), line.AddTheRes(2);
	EXPECT_TRUE(GameData::Instance()->IsGiftWingSkin(3));
	// The line goes on reading +7 while 7 * 2 = 14 are added.
	line.InitByRes(ResType::Sugar, 7), line.AddTheResAndFly(2), stage.Frames(2);
	EXPECT_TRUE(stage.Reads("+7"));
	EXPECT_EQ(Held(ResType::Sugar), before + 14);
	line.InitByRes(ResType::FreeTicket, 1), stage.Frames(2);
	EXPECT_EQ(stage.Get<Image>("Line/Icon").picture.Path(), "UI/Icons/Star") << "without an icon of its own: the template's";
}

TEST(Badges, SumUpWhileGainsKeepComing) {
	Stage stage;
	GameManager::Instance()->GamePause(); // their time is the real one
	ResFlyTip::AddResTip(ResType::Coin, 1), ResFlyTip::AddResTip(ResType::Coin, 1); // before the template is there
	ResFlyTip::AddResTip(ResType::Diamond, 9);
	stage.Play(1);
	EXPECT_TRUE(stage.Reads("+2") && stage.Reads("+9"));
	// The new coin lengthens the life of its own badge: 2.4 seconds after the start it still
	// shows, now with 3, while the diamonds have gone.
	ResFlyTip::AddResTip(ResType::Coin, 1), stage.Play(1.4f);
	EXPECT_TRUE(stage.Reads("+3"));
	EXPECT_FALSE(stage.Reads("+9"));
	stage.Play(0.2f);
	// Two gains that get no badge: a reward while purchases are enabled, and a coin in this type
	// of game.
	IapManager::Instance()->IsEnableIap = true, ResFlyTip::AddResTip(ResType::Reward, 1);
	GameData::SetCurrentGameType(GameConstant::GameType::SurviveStage), ResFlyTip::AddResTip(ResType::Coin, 1);
	stage.Frames(2);
	EXPECT_FALSE(stage.world.Find<ResFlyTip>());
}

TEST(Badges, NoneCoversAnother) {
	Stage stage;
	for (ResType type : {ResType::Gold, ResType::Hammer, ResType::Coin, ResType::Screw, ResType::Sugar})
		ResFlyTip::AddResTip(type, 1);
	stage.Play(1);
	std::set<int> heights;
	// Sorts the badges into bands 40 high. Two in the same band would leave fewer than five
	// entries in the set.
	for (ResFlyTip* badge : stage.world.FindAll<ResFlyTip>()) heights.insert(int(badge->object->Position().y) / 40);
	EXPECT_EQ(heights.size(), 5u);
}

TEST(Badges, SlimesFlyToTheirCounterWhileTheNextAreCounted) {
	Stage stage(R"("Rescued": {"Rect": {"position": [-800, 400]}, "CollectSlimeUI": {}})");
	ResFlyTip::AddCollectSlime(), ResFlyTip::AddCollectSlime();
	stage.Play(1.95f);
	// The first badge has almost arrived, so this slime starts one of its own with +1 instead of
	// turning +2 into +3.
	ResFlyTip::AddCollectSlime(), stage.Frames(1);
	EXPECT_TRUE(stage.Reads("+2") && stage.Reads("+1"));
	EXPECT_LT(glm::distance(stage.world.Find<ResFlyTip>()->object->Position(), stage.At("Rescued").Position()), 40);
	stage.Play(0.2f);
	EXPECT_FALSE(stage.Reads("+2"));
}

TEST(Showers, GrowWithTheGain) {
	Stage stage;
	// The numbers lie on both sides of each limit, 49 and 50, 1000 and 1001. The icons of both
	// resources are counted together.
	for (auto [number, icons] : {std::pair(49, 2), {50, 10}, {1000, 10}, {1001, 20}}) {
		ResFlyTipBig::AddResTip(ResType::Coin, number), ResFlyTipBig::AddResTip(ResType::Sugar, number), stage.Frames(2);
		EXPECT_EQ(stage.Count(Top, "moneyFly") + stage.Count(Top, "sugarFly"), icons) << number;
		// Lets the icons finish, or the next round would count them as well.
		stage.Play(2.1f);
	}
}

TEST(Popups, AFirstKillPaysAtOnceAlsoWhenTheSceneEnds) {
	Stage stage;
	int before = Held(ResType::Diamond);
	// Two kills in a row pay 99 + 1 = 100 before either panel has had any time to run.
	FirstKillResTipPanel::ShowFirstKillPanel(99, 1);
	FirstKillResTipPanel::ShowFirstKillPanel(1, 1);
	EXPECT_EQ(Held(ResType::Diamond), before + 100);
	// The scene changes with the popups still due, and that mustn't pay a second time.
	stage.world.LoadScene("Stage"), stage.Play(1);
	EXPECT_EQ(Held(ResType::Diamond), before + 100);
}

TEST(Popups, GainedSecondsFlyToTheWayOutInGameTime) {
	Fight fight;
	ResFlyTipTime::Show(5);
	fight.Play(0.3f);
	// The two paused seconds mustn't count: the tip has lived 0.3 + 0.65 = 0.95 seconds of game
	// time when it is looked up, and 0.2 more end it.
	GameManager::Instance()->GamePause(), fight.Play(2), GameManager::Instance()->GameResume();
	fight.Play(0.65f);
	auto* tip = fight.world.Find<ResFlyTipTime>();
	ASSERT_TRUE(tip);
	EXPECT_EQ(tip->object->GetInChildren<Text>()->text, "5s");
	Vec3 wayOut = ControlPanel::Instance()->mQuitButton->object->Position();
	EXPECT_LT(glm::distance(tip->object->Find("center")->Position(), wayOut), 60);
	fight.Play(0.2f);
	EXPECT_FALSE(fight.world.Find<ResFlyTipTime>());
}
