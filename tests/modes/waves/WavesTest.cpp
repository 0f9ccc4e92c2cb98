/*
 * Checks the endless waves: their numbers by wave, their rewards, what a restart brings back, and
 * how a run is booked when it ends. The first test needs only a bare PotatoStageControl; the
 * others start a whole game on a temporary folder and either let the fighter play or load a JSON
 * record written by StartSavedWaves. A restart is played by letting one AtTheGates go out of scope
 * and building the next on the same folder with SCENE_POTATO. WaveBelongings turns what must
 * outlast that into one text, so that a single comparison covers it.
 */
#include "game/actors/PlayerBase.h"
#include "game/actors/PlayerContainer.h"
#include "game/actors/QuibPlayer.h"
#include "game/core/EventManager.h"
#include "game/core/util/Numbers.h"
#include "game/data/WeaponData.h"
#include "game/enemies/EnemyBase.h"
#include "game/flow/loot/LootControl.h"
#include "game/missions/rules/TaskManager.h"
#include "game/modes/rules/PotatoStageControl.h"
#include "game/modes/waves/PotatoManager.h"
#include "game/modes/waves/PotatoProgressData.h"
#include "game/run/panels/ItemShops.h"
#include "game/weapons/Weapon.h"
#include "tests/Device.h"
#include "tests/modes/AtTheGates.h"

using namespace GameConstant;

namespace {
PotatoStageControl& LiveWaves() { return *PotatoStageControl::Instance(); }
// A condition for Fight to poll. It asks for the battle as well as the number, so the time in the
// shop before a wave doesn't count as its beginning.
auto WaveBegins(int wave) {
	return [=] { return LiveWaves().Wave == wave && PotatoManager::Instance()->IsInBattle; };
}
/// What a player would miss after a restart.
std::string WaveBelongings(int gold = GameData::Instance()->GetTempResByType(ResType::Gold)) {
	// The order and wording matter to the tests: one compares just the first 39 characters, which
	// end right before "next".
	std::string text = FillText("wave {0}, {1} gold, {2} partners, {3} rewards, next {4} {5}:",
	    {LiveWaves().Wave, gold, TheRun().GetHostageSlimeCount(), LiveWaves().GotResList.size(), LiveWaves().PrepareRes.resCount,
	        ToText(LiveWaves().PrepareRes.resType)});
	for (auto [item, count] : TheRun().ItemDicts)
		if (!item->isWing) text += FillText(" {0} {1}", {count, item->key()});
	return text;
}
/// For tests of what comes after a number of waves, whatever the luck.
void HealWhenLow() {
	PlayerBase* body = PlayerContainer::Instance()->ControlledPlayerBase;
	// Below a third it is filled up: of 100, 33 is healed and 34 is not.
	if (body->CurrentHp * 3 < body->MaxHp) body->CurrentHp = body->MaxHp;
}
// The record has to be stored before the scene is loaded, for the scene takes up the run from it.
void StartSavedWaves(AtTheGates& game, const char* record) {
	GamePlayerPrefs::SetString("PotatoProgressData", record);
	LoadingScene::GotoScene(SCENE_POTATO, SCENE_LOADINGSCENE);
	ASSERT_TRUE(game.Reaches(SCENE_POTATO));
}
} // namespace

TEST(Waves, TimesPricesAndCurvesGoByTheWave) {
	struct Case {
		int wave, seconds, gold;
		char kind;
		float surcharge, curve;
	};
	PotatoStageControl waves;
	// The expected values fit blocks of five waves: (1 + 0.5 × block + extra) × (1 + 0.1 × step),
	// where the extra is 0 in the first block and 0.2 from then on. Wave 13 is block 2, step 2: (1
	// + 1 + 0.2) × 1.2 = 2.64. Wave 191 is block 38, step 0: 1 + 19 + 0.2 = 20.2.
	PotatoStageConfig::LevelPartDifficulty curve{1, 0.1f, 1, 0.5f, {0, 0.2f}};
	// Seconds and gold fit the same blocks: 15 + 5 × block and 50 × block. Wave 191 would get 15 +
	// 190 = 205 s, so its 200 shows the upper limit. Elite and boss waves have -1, no time limit.
	// The surcharge grows by 0.1 at waves 10, 13 and so on.
	for (Case c : {Case{1, 15, 0, 'n', 0, 1}, {3, 15, 0, 'n', 0, 1.2f}, {5, -1, 0, 'e', 0, 1.4f}, {6, 20, 50, 'n', 0, 1.7f},
	         {10, -1, 50, 'b', 0.1f, 2.38f}, {12, 25, 100, 'n', 0.1f, 2.42f}, {13, 25, 100, 'n', 0.2f, 2.64f},
	         {15, -1, 100, 'e', 0.2f, 3.08f}, {191, 200, 1900, 'n', 6.1f, 20.2f}}) {
		// The assignment inside the macro is what sets the wave for the checks below; the macro
		// also names it in a failure.
		SCOPED_TRACE(waves.Wave = c.wave);
		EXPECT_EQ(waves.GetWaveTime(), c.seconds);
		EXPECT_EQ(waves.GetPerEnemyGold(), c.gold);
		// The boss is asked about first, so a 'b' doesn't tell what IsEliteWave says of that wave.
		EXPECT_EQ(waves.IsBossWave() ? 'b' : waves.IsEliteWave() ? 'e' : 'n', c.kind);
		EXPECT_NEAR(waves.GetShopPriceRate(), c.surcharge, 1e-4);
		EXPECT_NEAR(curve.GetBonusValue(c.wave, 5), c.curve, 1e-4);
	}
}

TEST(Waves, ZonesPayMoreTheFirstTimeAndAPotionNowAndThen) {
	TempFolder saves;
	AtTheGates game(saves);
	PotatoStageControl& waves = LiveWaves();
	waves.LoadConfig(1, false);
	// These tables replace what LoadConfig has read, so they must come after it. With one entry in
	// each, the draw leaves nothing to luck: at wave 11 the first gives 10 + 2 × 2.5 = 15.
	waves.FirstResConfigs = {{ResType::Diamond, 10, 2.5f}};
	waves.ResConfigs = {{ResType::Card, 0, 0}};
	waves.drugMustDropCount = 3;
	waves.Wave = 11;
	auto draw = [&] {
		auto [type, count] = waves.CalculateRes();
		return ToText(type) + std::to_string(count);
	};
	EXPECT_EQ(draw(), "Diamond15");
	// Wave 11 is no longer beyond the record, so the draws turn from the first table to the
	// ordinary one. Its entry of 0 still pays 1.
	GameData::Instance()->SetPotatoMaxWave(11);
	EXPECT_EQ(draw(), "Card1");
	EXPECT_EQ(draw(), "Card1");
	// Against fifty cards a potion would hardly come by luck. It comes because the draws before
	// brought none and drugMustDropCount is 3, so the number of draws above matters.
	waves.ResConfigs.assign(50, {ResType::Card, 1, 0});
	waves.ResConfigs.push_back({ResType::Drug, 2, 0});
	EXPECT_EQ(draw(), "Drug2");
}

TEST(Waves, ARunGoesOnAfterARestartAndPaysOnceWhenItEnds) {
	TempFolder saves;
	std::string belongings;
	std::vector<int> told;
	{
		AtTheGates game(saves);
		ASSERT_EQ(game.fighter.EnterWaves(false), "");
		// Runs after each frame. The captured `saved` keeps the last record seen, so the
		// belongings are noted only in the frame in which the record changes; `belongings` itself
		// lives outside the block and outlasts this game.
		game.fighter.afterFrame = [&, saved = std::string()]() mutable {
			HealWhenLow();
			std::string record = GamePlayerPrefs::GetString("PotatoProgressData");
			// What items pay for a new wave comes after it, and again after a restart.
			if (std::exchange(saved, record) != record) belongings = WaveBelongings(PotatoProgressData::LoadData().tempGold);
		};
		EventManager::StartListening(
		    EVENT_POTATO_WAVE_TIME_UPDATE, game.world.Find<PotatoGenerator>(), [&](int s) { told.push_back(s); });
		TheRun().OnLoadPartner(2, &WeaponDataControl::Instance()->weaponDataList[0], 3);
		ASSERT_EQ(game.fighter.Fight(WaveBegins(5)), "");
		// Wave 5 is an elite wave, whose time is -1: that number must not reach the screen.
		EXPECT_FALSE(game.Shows("-1"));
		// Only the first wave is compared: its 15 s are told as 16 numbers, 15 down to 0. Those of
		// later waves are cut off.
		told.resize(16);
		EXPECT_EQ(told, (std::vector{15, 14, 13, 12, 11, 10, 9, 8, 7, 6, 5, 4, 3, 2, 1, 0}));
		ASSERT_EQ(game.fighter.Fight(WaveBegins(7)), "");
		// The game is left in the middle of a battle, so the restart has to go back to the record
		// made for this wave.
		ASSERT_EQ(game.fighter.Fight([] { return PotatoManager::Instance()->waveLeftTime < 12; }), "");
		ASSERT_TRUE(GameManager::IsPlaying()) << belongings;
		EXPECT_GT(TheRun().ItemDicts.size(), 2u);
	}
	AtTheGates game(saves, SCENE_POTATO);
	EXPECT_EQ(WaveBelongings(), belongings);
	ASSERT_EQ(LiveWaves().GotResList.size(), 1u);
	auto [type, count] = LiveWaves().GotResList[0];
	// Has to be read before the run fails, or the reward could already be in it.
	int before = AtTheGates::Owned(type);
	GameManager::Instance()->ChangeGameState(GameState::Fail);
	game.Play(0.5f);
	// He falls in wave 7, so 6 are survived.
	EXPECT_TRUE(game.Shows("Waves: 6") && game.Shows("New record"));
	EXPECT_FALSE(game.world.FindObject("Common/CanvasTop/Result/Window/Bar/Rank")->IsActive());
	ASSERT_EQ(game.fighter.Press({"Result/Window/Bar/Home"}), "");
	// The exact sum shows that the reward is paid, and paid once.
	EXPECT_EQ(AtTheGates::Owned(type), before + count);
	ASSERT_EQ(game.fighter.Reach(SCENE_MAINBASE), "");
	EXPECT_EQ(GameData::Instance()->GetPotatoMaxWave(), 6);
	// The task has 7, the wave he was in, while the record above has the 6 he survived.
	EXPECT_EQ(TaskManager::GetTaskData(TaskName::PotatoWave), 7);
	for (TaskName counter : {TaskName::PotatoStart, TaskName::KillEnemy, TaskName::ControlEnemy})
		EXPECT_GT(TaskManager::GetTaskData(counter), 0) << ToText(counter);
	// With the record gone, another start can't take up the finished run and pay for it again.
	EXPECT_FALSE(PotatoProgressData::LoadData().haveData);
}

TEST(Waves, WhoQuitsInTheShopHasSurvivedTheWaveAndKeepsThePromisedReward) {
	TempFolder saves;
	{
		AtTheGates game(saves);
		StartSavedWaves(game, R"({"haveData": true, "Wave": 5, "currentHp": 500})");
		ASSERT_EQ(game.fighter.Fight(WaveBegins(5)), "");
		// The gold lies 5 m away when the wave ends. After the restart it must be in the purse
		// though nobody fetched it.
		LootControl::ThrowRes(LootObject::Gold, PlayerContainer::Steered()->Position() + Forward * 5.0f, 5000);
		// An elite wave has no time limit to wait for, so the test ends it by hand.
		PotatoManager::Instance()->WaveEnd();
		game.Play(2);
		ASSERT_TRUE(game.world.Find<ItemShop>());
	}
	std::string promise;
	{
		AtTheGates game(saves, SCENE_POTATO);
		EXPECT_EQ(LiveWaves().Wave, 5);
		// In battle the current wave doesn't count as survived; here it does, as the wave was over
		// when he quit.
		EXPECT_EQ(PotatoManager::Instance()->WavesSurvived(), 5);
		EXPECT_GE(GameData::Instance()->GetTempResByType(ResType::Gold), 5000);
		ASSERT_EQ(game.fighter.Fight([&] { return game.world.Find<ItemShop>(); }), "");
		ASSERT_EQ(game.fighter.Fight(WaveBegins(6)), "");
		EXPECT_EQ(LiveWaves().GotResList.size(), 1u);
		// The text includes the next reward, which is drawn by chance: equal texts after the
		// restart show that it was kept and not drawn again.
		promise = WaveBelongings();
	}
	AtTheGates game(saves, SCENE_POTATO);
	ASSERT_EQ(game.fighter.Fight(WaveBegins(6)), "");
	EXPECT_EQ(WaveBelongings(), promise);
}

TEST(Waves, ABossCountsOnceHisBoxesAreOpenedAndHisGoldIsGathered) {
	TempFolder saves;
	auto beatBoss = [](AtTheGates& game) {
		// Looks anew at each call, since Fight polls it frame by frame until a boss is there;
		// nullptr means not yet.
		auto find = [&] {
			auto all = game.world.FindAll<EnemyBase>();
			auto boss = std::ranges::find_if(all, [](EnemyBase* enemy) { return enemy->IsBoss(); });
			return boss == all.end() ? nullptr : *boss;
		};
		ASSERT_EQ(game.fighter.Fight([&] { return PotatoManager::Instance()->IsInBattle && find(); }), "");
		// Box, gold and diamonds have to lie there before the boss dies, for his death is what
		// gathers them or waits for them. The diamonds are checked with no frame in between, so
		// their 12 m can't have been walked.
		LootControl::ThrowBossShopBox(PlayerContainer::Steered()->Position() + Forward * 9.0f);
		LootControl::ThrowRes(LootObject::Gold, PlayerContainer::Steered()->Position(), 5000);
		LootControl::ThrowRes(LootObject::Diamond, PlayerContainer::Steered()->Position() + Forward * 12.0f, 50);
		int diamonds = GameData::Instance()->GetResourceByType(ResType::Diamond);
		find()->Dead({});
		EXPECT_EQ(GameData::Instance()->GetResourceByType(ResType::Diamond), diamonds + 50) << "what lasts is his at once";
	};
	{
		AtTheGates game(saves);
		StartSavedWaves(game, R"({"haveData": true, "Wave": 5, "currentHp": 500})");
		beatBoss(game);
		// Too short for the boxes to be opened: the restart finds wave 5 still to be fought, and
		// without the gold.
		game.Play(0.5f);
	}
	{
		AtTheGates game(saves, SCENE_POTATO);
		// 39 characters are exactly this text. What follows is the next reward, which is left to
		// chance.
		EXPECT_EQ(WaveBelongings().substr(0, 39), "wave 5, 0 gold, 0 partners, 0 rewards, ");
		beatBoss(game);
		game.Play(2);
		// The relic choices come one after the other, and the item shop must stay shut until both
		// are made.
		for (size_t relics = 0; relics < 2; relics++) {
			auto* shop = game.world.Find<RelicShop>();
			ASSERT_TRUE(shop && !game.world.Find<ItemShop>()) << relics;
			shop->Cards()[0]->button->Click();
			game.Play(0.5f);
		}
		ASSERT_TRUE(game.world.Find<ItemShop>());
	}
	AtTheGates game(saves, SCENE_POTATO);
	EXPECT_EQ(PotatoManager::Instance()->WavesSurvived(), 5);
	EXPECT_EQ(TheRun().ItemDicts.size(), 2u) << WaveBelongings();
	EXPECT_GE(GameData::Instance()->GetTempResByType(ResType::Gold), 5000);
}

TEST(Waves, ThePausePanelGivesARunUpAndTheEasyOneIsEasier) {
	TempFolder saves;
	AtTheGates game(saves);
	std::map<bool, float> attack, speed; // of the strongest wave, and of the quickest ordinary enemy
	bool isEasy = false;
	// Serves both runs: it reads isEasy by reference, so the flag must be set before SurviveWaves
	// for the figures to land under the right key.
	game.fighter.afterFrame = [&] {
		HealWhenLow();
		attack[isEasy] =
		    std::max(attack[isEasy], LiveWaves().Factor(false, &PotatoStageConfig::BossAtk, &PotatoStageConfig::Atk));
		for (EnemyBase* enemy : game.world.FindAll<EnemyBase>())
			if (auto* weapon = enemy->IsBoss() ? nullptr : enemy->object->GetInChildren<Weapon>())
				speed[isEasy] = std::max(speed[isEasy], weapon->AttackSpeed);
	};
	// The easy run goes first, as only then can a normal record of 0 show that it left that one
	// alone.
	for (bool now : {true, false}) {
		isEasy = now;
		ASSERT_EQ(game.fighter.SurviveWaves(isEasy, 8), "");
		EXPECT_FALSE(PotatoProgressData::LoadData().haveData);
		EXPECT_EQ(GameData::Instance()->GetPotatoMaxWaveEasy(), 8);
		EXPECT_EQ(GameData::Instance()->GetPotatoMaxWave(), isEasy ? 0 : 8);
	}
	EXPECT_LT(attack[true], attack[false]);
	// The quickest enemy met varies with luck, hence the wide margin: 0.6 to 0.8 passes.
	EXPECT_NEAR(speed[true] / speed[false], 0.7f, 0.1f);
}

TEST(Waves, WhoFallsAfterTheBellSeesNoShopAndEqualsNoRecord) {
	TempFolder saves;
	AtTheGates game(saves);
	GameData::Instance()->SetPotatoMaxWave(7);
	// Falling in wave 8 makes 7, the same as the record set above: equal is not new.
	StartSavedWaves(game, R"({"haveData": true, "Wave": 8, "currentHp": 50})");
	ASSERT_EQ(game.fighter.Fight(WaveBegins(8)), "");
	PotatoManager::Instance()->WaveEnd();
	GameManager::Instance()->ChangeGameState(GameState::Fail);
	// Longer than the 2 s after which another test finds the shop open, so a shop that was still
	// to come would be seen.
	game.Play(3);
	EXPECT_FALSE(game.world.Find<ItemShop>());
	EXPECT_TRUE(game.Shows("Waves: 7"));
	EXPECT_FALSE(game.Shows("New record"));
}

TEST(Waves, OnlyANormalRunInOneGoThatTookItsTimeReachesTheLeaderboard) {
	struct Case {
		const char* record;
		bool isEasy;
		float seconds; // ten of twelve waves are timed, at 15 s or more
		std::string submitted;
	};
	TempFolder saves;
	AtTheGates game(saves);
	// Texts are appended, so a score sent twice would show as "potato12potato12".
	std::string submitted;
	AnswerTheGame([&](const std::string& method, const std::vector<NativePort::Value>& arguments) {
		if (method == "SubmitScore")
			submitted += std::get<std::string>(arguments[0]) + std::to_string(std::get<int>(arguments[1]));
		return NativePort::Value();
	});
	// Each of the first three cases breaks one condition: a run taken up from a record, an easy
	// one, and one half a second short of 10 × 15 = 150 s. The last just meets them.
	for (Case c : {Case{R"({"haveData": true, "Wave": 12, "currentHp": 50})", false, 900, ""}, {"", true, 900, ""},
	         {"", false, 149.5f, ""}, {"", false, 150, "potato12"}}) {
		PotatoManager::Instance()->IsEasy = c.isEasy;
		StartSavedWaves(game, c.record);
		// Set by hand after loading: a record with wave 12 in it would make this a resumed run.
		LiveWaves().Wave = 12;
		PotatoManager::Instance()->stageTime = c.seconds;
		GameManager::Instance()->ChangeGameState(GameState::Fail);
		game.Play(0.5f);
		EXPECT_EQ(std::exchange(submitted, ""), c.submitted) << c.record << c.isEasy << " " << c.seconds;
	}
}

TEST(Waves, BoxesComeTenSecondsApartAndFiveAtMost) {
	TempFolder saves;
	AtTheGates game(saves);
	// Wave 96 is an ordinary one in block 19 and so lasts 15 + 5 × 19 = 110 s, longer than the 100
	// s tried below.
	StartSavedWaves(game, R"({"haveData": true, "Wave": 96, "currentHp": 50})");
	ASSERT_EQ(game.fighter.Fight(WaveBegins(96)), "");
	PotatoManager& run = *PotatoManager::Instance();
	std::vector<int> drops;
	for (int second = 0; second < 100; second++) {
		// No frame runs here; the clock is moved by hand. A thousand kills in each second make a
		// drop as good as certain wherever one is allowed, so the list shows the rule and not the
		// luck.
		run.waveLeftTime = run.waveTotalTime - float(second);
		for (int kill = 0; kill < 1000; kill++)
			if (run.CheckDropShopBox()) drops.push_back(second);
	}
	EXPECT_EQ(drops, (std::vector{0, 10, 20, 30, 40}));
}

TEST(Waves, WhatADamagedSaveGetsWrongIsLeftOut) {
	TempFolder saves;
	AtTheGates game(saves);
	StartSavedWaves(
	    game, R"({"haveData": true, "Wave": -3, "tempGold": 70, "currentHp": 40, "consumeItemList": ["Gone", "HotDog"],
	    "itemDataList": [{"itemName": "Gone", "itemCount": 1}, {"itemName": "Airbag", "itemCount": 0}, {"itemName": "Bandage", "itemCount": 2}],
	    "triggerEffectDataList": [{"EffectValue": 9, "EffectCount": 0}], "gotRes": [{"resCount": -5}],
	    "hostageSlimeLevelList": [1, 1], "weaponNameList": [0], "weaponLevelList": [1, 1, 1]})");
	// Wave -3 becomes 1. "Gone" is no known item and the airbag's count is 0, so only the bandages
	// stay. Two slimes but one weapon name make one partner, the negative reward is dropped, and a
	// record without a next reward gives "0 Coin".
	EXPECT_EQ(WaveBelongings(), "wave 1, 70 gold, 1 partners, 0 rewards, next 0 Coin: 2 Bandage");
	EXPECT_EQ(TheRun().ConsumeItemList.size(), 1u);
	EXPECT_EQ(PlayerContainer::Instance()->MasterPlayer->CurrentHp, 400) << "it is from when a slime had 100";
}
