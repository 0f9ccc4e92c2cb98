/*
 * Plays the numbered stages and the chapters in the started game, through its scenes, saves and
 * buttons, and checks what is paid, booked, saved and offered. StageGame brings the player home
 * first. From there a test either writes a save and enters the scene, which puts it straight into
 * a chosen room, or goes by the gates and cards with StageHand, while Autopilot walks, fights and
 * taps. Resources are often compared with a count taken just before, because they carry over from
 * one scene to the next.
 */
#include "engine/input/Input.h"
#include "engine/render/Camera.h"
#include "engine/render/MeshShape.h"
#include "engine/render/Screen.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/UiSystem.h"
#include "game/actors/PlayerContainer.h"
#include "game/actors/QuibPlayer.h"
#include "game/actors/companions/HostageSlime.h"
#include "game/actors/companions/SonSlimeContainer.h"
#include "game/actors/rules/RoleTypeSO.h"
#include "game/core/GameManager.h"
#include "game/core/save/GamePlayerPrefs.h"
#include "game/data/GameData.h"
#include "game/data/WeaponData.h"
#include "game/data/tables/TextTable.h"
#include "game/enemies/EnemyContainer.h"
#include "game/enemies/spawning/EnemyNewSpawner.h"
#include "game/flow/endless/EndlessProgressData.h"
#include "game/flow/loot/LootControl.h"
#include "game/flow/panels/ChapterPanels.h"
#include "game/flow/rooms/LevelPart.h"
#include "game/flow/rooms/RoomFixtures.h"
#include "game/flow/stage/ChapterBoards.h"
#include "game/flow/stage/ChapterFinish.h"
#include "game/flow/stage/MainStageData.h"
#include "game/flow/stage/MainStageManager.h"
#include "game/flow/stage/MainStageNewManager.h"
#include "game/flow/stage/MainStagePanels.h"
#include "game/homebase/rules/BuilderDataControl.h"
#include "game/run/panels/PartnerShops.h"
#include "game/run/panels/RewardShops.h"
#include "game/run/rules/ItemDataControl.h"
#include "game/run/rules/PlayerGameState.h"
#include "game/ui/hud/Indicators.h"
#include "game/ui/panels/PausePanel.h"
#include "tests/RunGold.h"
#include "tests/Started.h"
#include "tests/play/StageHand.h"

using namespace GameConstant;

namespace {
using StageChest = MainStageNewData::ChestStatus;

/// The game from its real start, with the tutorial behind it and the player at home.
struct StageGame : Started {
	explicit StageGame(const TempFolder& saves) : Started(saves) {
		EXPECT_TRUE(Reaches("Title"));
		GameData::Instance()->FinishGameProcess(Process_FinishLearning);
		EXPECT_EQ(hand.TapInto("Start", SCENE_MAINBASE), "");
	}
	// Checked as the fixture goes, so an error logged at any time fails the test even if its own
	// expectations held.
	~StageGame() { EXPECT_EQ(world.errors, std::vector<std::string>()); }

	static MainStageNewData::StageData Entry(int stageNo, bool isHard = false) {
		return MainStageNewData::Instance().GetStageData(stageNo, isHard);
	}
	static int Owned(ResType type) { return GameData::Instance()->GetResourceByType(type); }
	static void OpenUpTo(int stageNo, bool isLastWon = false) {
		// The highest open stage is kept both as a preference and in the stage records, so both
		// are written to agree. OpenUpTo(7) marks 1 to 6 as won, and 7 itself only with isLastWon.
		GamePlayerPrefs::SetInt(StageControl::LEVEL_STR, stageNo);
		for (int no = 1; no <= stageNo; no++)
			MainStageNewData::Instance().SaveStageData({.stageNo = no, .isUnlock = true, .isClear = no < stageNo || isLastWon});
	}
	void Enter(const char* scene) {
		LoadingScene::GotoScene(scene, SCENE_LOADINGSCENE);
		// A failed ASSERT returns from this helper only. The test itself runs on, so later
		// failures may just follow from this one.
		ASSERT_TRUE(Reaches(scene));
		Play(3);
	}
	/// As if so many rooms had been left by their portals.
	void Resume(int stageNo, int partNo, bool isHard = false) {
		// Starts from the stored data, so fields not set here keep their values. partNo counts the
		// finished rooms, so 3 leads into the fourth.
		auto saved = MainStageProgressData::LoadData();
		saved.haveData = true, saved.StageNo = stageNo, saved.PartNo = partNo, saved.isHard = isHard, saved.currentHp = 50;
		saved.SaveData();
		Enter(SCENE_MAINSTAGE_NEWSCENE);
	}
	void End(GameState state) {
		// Forces the outcome without a fight, then gives the panels time to come up.
		GameManager::Instance()->ChangeGameState(state);
		Play(2);
	}
	void TapThrough(std::initializer_list<const char*> buttons) {
		for (const char* button : buttons) {
			// Waits before each tap, so that a panel opened by the tap before has time to appear.
			Play(0.7f);
			ASSERT_TRUE(pilot.Tap(button)) << button;
		}
		Play(0.7f);
	}
	void Claim() {
		Play(10); // the button rests after each use
		TapThrough({"Result/Window/Ways/Get"});
		ASSERT_TRUE(Reaches(SCENE_MAINBASE));
	}

	// Must stay above hand, which is built with it: members are initialised in the order of their
	// declaration.
	Autopilot pilot{world};
	StageHand hand{world, pilot};
};
} // namespace

TEST(MainStage, TheRestRoomOffersABodyThatWasBought) {
	TempFolder saves;
	StageGame game(saves);
	RoleTypeSO::Instance()->UnlockRoleType(RoleType::Rascal);
	game.Resume(1, 3);
	Vec3 circle = game.world.Find<ShopEnemyHolder>()->object->Position();
	auto role = [] { return PlayerContainer::Instance()->ControlledPlayerBase->roleType; };
	ASSERT_TRUE(GrantBody(RoleType::SoldierGun));
	game.Play(1);
	// He starts 2 to the left and is pushed right through the whole circle without stopping.
	PlayerContainer::Steered()->SetPosition(circle - Right * 2.0f);
	game.pilot.Push(Right);
	game.Play(1);
	game.pilot.Push(Vec3(0));
	// Makes sure that he really came out on the far side; otherwise the next check would say
	// nothing about crossing.
	ASSERT_GT(PlayerContainer::Steered()->Position().x, circle.x + 1.5f);
	EXPECT_EQ(role(), RoleType::SoldierGun) << "he only crossed it";
	ASSERT_EQ(game.pilot.WalkTo(circle), "");
	game.Play(2);
	EXPECT_EQ(role(), RoleType::Rascal);
}

TEST(MainStage, WhoWaitsInItsLastRoomIsToldToMove) {
	TempFolder saves;
	StageGame game(saves);
	game.Resume(1, 5);
	// Looks for the hint every 0.2 s, so 30 looks cover 6 s. It is true only if the hint showed
	// before the looks ran out.
	auto isTold = [&](int looks) {
		for (; looks > 0 && !game.Shows("Move to begin"); looks--) game.Play(0.2f);
		return looks > 0;
	};
	EXPECT_TRUE(isTold(30));
	// Two units past the trigger is far enough to bring the boss. From then on the hint must stay
	// away for all 30 looks.
	PlayerContainer::Instance()->MasterPlayer->object->SetPosition(
	    EnemyContainer::Instance()->spawnerTriggers.front()->object->Position() + Forward * 2.0f);
	game.Play(3);
	EXPECT_FALSE(isTold(30)) << "the boss has come";
}

TEST(MainStage, TheRestRoomSellsLastingStrengthHoweverThePlayerComesThere) {
	for (bool isResumed : {false, true}) {
		TempFolder saves;
		StageGame game(saves);
		GameData::Instance()->FinishGameProcess(Process_FinishFirstLevelPart);
		GameData::Instance()->SetResourceByType(ResType::Coin, 1000);
		game.Resume(1, isResumed ? 3 : 2);
		// The comma keeps both calls under the if. Here the player comes on from the third room,
		// while the other pass loads the rest room directly from the save.
		if (!isResumed) MainStageNewManager::Instance()->LoadNextPart(), game.Play(3);
		EXPECT_TRUE(game.pilot.Tap("LevelUp/Body/Health")) << isResumed;
		game.Play(0.2f);
		EXPECT_LT(game.Owned(ResType::Coin), 1000) << isResumed;
	}
}

/// And the player below it, where no button and no strip lies over him.
TEST(MainStage, ThePictureHoldsTheWayOnInAWonRoomAndInTheRestRoom) {
	TempFolder saves;
	StageGame game(saves);
	GameData::Instance()->FinishGameProcess(Process_FinishFirstLevelPart); // the rest room sells lasting strength
	// The first entry is a room with a fight, the other two are places in the rest room nearer to
	// and farther from its start.
	struct {
		int partNo;
		Vec3 from;
	} rooms[] = {{0, {0, 0, 9}}, {3, {0, 0, 8}}, {3, {0, 0, 16}}};
	for (auto [partNo, from] : rooms) {
		game.Resume(1, partNo);
		game.Play(2);
		PlayerContainer::Instance()->ControlledPlayerTrans()->SetPosition(from);
		// The way on opens only when the room is won, so the enemies go before the picture is
		// judged.
		EnemyContainer::Instance()->DebugKillAll();
		game.Play(4);
		// Gives shares of the screen instead of pixels, so the limits below do not depend on the
		// resolution.
		auto seen = [&](Vec3 place) {
			const View& view = game.world.Get<Cameras>().Now();
			return Vec2(view.ToScreen(place)) / Vec2(view.screen);
		};
		Vec2 portal = seen(game.world.Find<LevelPartPortal>()->object->Position()), hero = seen(from + Up * 0.5f);
		EXPECT_TRUE(portal.y < 0.95f && hero.y > 0.2f && hero.y < 0.7f)
		    << partNo << ": the portal at " << portal.y << ", the player at " << hero.y;
	}
}

TEST(MainStage, TheWorkshopsGiftComesOnceForEachRoomHoweverOftenItIsPlayed) {
	TempFolder saves;
	StageGame game(saves);
	BuilderGameData::Instance().Unlock(BuilderItemType::BattleSmithyUp);
	// Opens and closes the smithy and returns the screws gained by it, 0 if the gift was already
	// taken.
	auto gift = [&] {
		int before = game.Owned(ResType::Screw);
		Smithy::GetSmithy()->Show();
		game.Play(0.1f);
		Smithy::GetSmithy()->Close();
		return game.Owned(ResType::Screw) - before;
	};
	game.Resume(1, 3);
	EXPECT_GT(gift(), 0);
	GoToMainBase();
	ASSERT_TRUE(game.Reaches(SCENE_MAINBASE));
	// The save still points to the same room, so coming back to it must not pay again.
	game.Enter(SCENE_MAINSTAGE_NEWSCENE);
	EXPECT_EQ(gift(), 0);
	MainStageProgressData::LoadData().SaveProgressData(); // as its portal does
	// The scene has not changed, only the saved progress. The gift hangs on that and not on the
	// visit.
	EXPECT_GT(gift(), 0);
}

TEST(MainStage, WhoLeavesBeforeTheCheerEndsArrivesAtHomeAsUsual) {
	TempFolder saves;
	StageGame game(saves);
	game.Resume(1, 5);
	ASSERT_EQ(game.pilot.PlayRoom(), "");
	game.pilot.LetGo();
	// He leaves 0.1 s before the success is due, and the pending timer must not fire once he is on
	// his way home.
	game.Play(2.9f); // the success comes by itself after 3 s
	GoToMainBase();
	ASSERT_TRUE(game.Reaches(SCENE_MAINBASE));
	EXPECT_NE(GameManager::State(), GameState::Success);
}

TEST(MainStage, WhoRunsOnAfterACaptainStillChoosesHisRewardAndBothAreSaved) {
	TempFolder saves;
	StageGame game(saves);
	game.Resume(1, 0);
	ASSERT_EQ(game.pilot.PlayRoom(), "");
	game.pilot.LetGo();
	PlayerContainer::Instance()->ControlledPlayerTrans()->SetPosition(game.world.Find<LevelPartPortal>()->object->Position());
	// Just long enough for the portal to notice him before he is moved off it again.
	game.Play(0.1f);
	PlayerContainer::Instance()->ControlledPlayerTrans()->SetPosition(Vec3(0)); // as a dash would carry him through
	game.Play(1.5f);
	// The portal has taken note of him, but the room may not change while the choice of reward is
	// still open.
	EXPECT_EQ(StageControl::CurrentPartNo(), 1);
	ASSERT_TRUE(EliteShop::GetEliteShop()->IsOpen());
	int gold = RunGold();
	LootControl::ThrowRes(LootObject::Gold, Vec3(0), 50); // still in the air as he leaves
	// Closing the shop releases the change of room that was held back.
	EliteShop::GetEliteShop()->Close();
	game.Play(0.1f);
	EXPECT_EQ(StageControl::CurrentPartNo(), 2) << "he need not step in again";
	// The 50 thrown a moment ago had not landed, so they have to be booked before the progress is
	// saved.
	EXPECT_GE(MainStageProgressData::LoadData().tempGold, gold + 50);
}

TEST(MainStage, IsNotWonYetOnTheWayToItsLastRoom) {
	TempFolder saves;
	StageGame game(saves);
	game.Resume(1, 4);
	EnemyContainer::Instance()->KillAll();
	game.Play(1);
	// This was the fifth of six rooms. In the moment between the two rooms the run must not pass
	// for won, which would bring the success instead of the question.
	game.world.Find<LevelPartPortal>()->Triggered();
	OptionPanel::AskForMainBase();
	game.Play(0.5f);
	EXPECT_NE(GameManager::State(), GameState::Success);
	EXPECT_TRUE(game.Shows("Go home?"));
}

TEST(MainStage, IsWonFromTheGateGoesOnAfterARestartAndItsChestsPayOnce) {
	TempFolder saves;
	std::map<std::string, int> items;
	std::vector<LootObject> weapons;
	int gold = 0, hp = 0;
	// Items are compared by key and weapons by type, because both must be matched with those of a
	// second game, where pointers into the first mean nothing.
	auto heldItems = [] {
		std::map<std::string, int> held;
		for (auto [item, count] : TheRun().ItemDicts) held[item->key()] = count;
		return held;
	};
	auto heldWeapons = [] {
		std::vector<LootObject> held;
		for (auto& partner : TheRun().SlimeWeaponDataList) held.push_back(partner.weapon->weaponType);
		return held;
	};
	{
		// This game ends with the block and only the folder of saves outlives it, so the next
		// StageGame is a true restart.
		StageGame game(saves);
		ASSERT_EQ(game.hand.WalkToGate(), "");
		ASSERT_EQ(game.hand.TapInto("Choice/Window/Play", SCENE_MAINSTAGE_NEWSCENE), "");
		ASSERT_EQ(game.pilot.PlayUntil([] { return StageControl::CurrentPartNo() == 3; }), "");
		items = heldItems(), weapons = heldWeapons();
		gold = GameData::Instance()->GetTempResByType(ResType::Gold),
		hp = PlayerContainer::Instance()->ControlledPlayerBase->CurrentHp;
		ASSERT_FALSE(items.empty() || weapons.empty());
	}
	StageGame game(saves);
	ASSERT_EQ(game.hand.WalkToGate(), "");
	ASSERT_EQ(game.hand.TapInto("Saved/Window/Continue", SCENE_MAINSTAGE_NEWSCENE), "");
	EXPECT_EQ(MainStageNewManager::GetCurrentProgress(), "3/6");
	EXPECT_EQ(heldItems(), items);
	EXPECT_EQ(heldWeapons(), weapons);
	EXPECT_EQ(GameData::Instance()->GetTempResByType(ResType::Gold), gold);
	EXPECT_NEAR(PlayerContainer::Instance()->MasterPlayer->CurrentHp, hp, 2);

	int cards = 0;
	// The count is renewed as long as the room is not won, so it ends at the value just before the
	// last blow.
	ASSERT_EQ(game.pilot.PlayRun([&] {
		auto* room = EnemyContainer::Instance();
		if (room && !room->IsWon()) cards = game.Owned(ResType::Card); // the last blow pays
	}),
	    "");
	ASSERT_EQ(game.hand.TapInto("Result/Window/Ways/Get", SCENE_MAINBASE), "");
	EXPECT_EQ(game.Owned(ResType::Card), cards + 5);
	EXPECT_EQ(MainStageNewManager::GetMaxUnlockStageLevel(), 2);
	EXPECT_EQ(ItemDataControl::GetUnlockNewItemStage(), std::pair(1, false));
	EXPECT_FALSE(MainStageProgressData::LoadData().haveData);

	ASSERT_EQ(game.hand.WalkToGate(), "");
	EXPECT_TRUE(game.Shows("2. Black Market"));
	ASSERT_EQ(game.hand.ShowCard(1, false), "");
	SceneObject& news = *game.world.Find<MainStageGates>()->object->Find("Stages/News");
	EXPECT_TRUE(news.IsActive());
	ASSERT_EQ(game.hand.CollectChests(), "");
	EXPECT_FALSE(news.IsActive());
	// A second click on every chest must pay nothing. Of the 25 cards, 5 came with the win and 20
	// from the chests.
	for (auto* chest : game.world.FindAll<MainStagePanelChest>()) chest->OnGetClick();
	EXPECT_EQ(game.Owned(ResType::Card), cards + 25);
	game.Resume(1, 5);
	game.End(GameState::Success);
	game.Claim();
	// Winning the stage again must not turn chests that were emptied back into waiting ones.
	EXPECT_EQ(game.Entry(1).rewardChestStatus, std::vector(3, StageChest::Got));
}

TEST(MainStage, ALossPaysByTheRoomsFinishedAndKeepsTheBest) {
	// finished is the number of rooms done in this run, best the record after it. The two differ
	// when a later run is worse.
	struct Case {
		int finished, best, sugar;
		const char* share;
		std::vector<StageChest> chests;
	};
	using enum MainStageNewData::ChestStatus;
	// The order matters, since all cases share one save. The last run finishes 1 room after a best
	// of 5: it is paid for 1, but record and chests stay. Shares of six rooms are cut, not
	// rounded: 5 / 6 shows 83% and 1 / 6 shows 16%.
	const Case cases[] = {{0, 0, 0, "0%", {NotGet, NotGet, NotGet}}, {2, 2, 4, "33%", {Get, NotGet, NotGet}},
	    {5, 5, 9, "83%", {Get, Get, NotGet}}, {1, 5, 2, "16%", {Get, Get, NotGet}}};
	TempFolder saves;
	StageGame game(saves);
	for (const Case& c : cases) {
		SCOPED_TRACE(c.finished);
		game.Resume(1, c.finished);
		int sugar = game.Owned(ResType::Sugar);
		game.End(GameState::Fail);
		EXPECT_TRUE(game.Shows(c.share));
		game.Claim();
		EXPECT_EQ(game.Owned(ResType::Sugar) - sugar, c.sugar);
		EXPECT_EQ(game.Entry(1).finishPart, c.best);
		EXPECT_EQ(game.Entry(1).rewardChestStatus, c.chests);
		// A loss neither wins the stage nor opens the next, and it uses up the save.
		EXPECT_FALSE(game.Entry(1).isClear || game.Entry(2).isUnlock || MainStageProgressData::LoadData().haveData);
	}
}

TEST(MainStage, GivenUpAtItsGateItPaysAsALossDoes) {
	TempFolder saves;
	StageGame game(saves);
	game.Resume(1, 2);
	auto saved = MainStageProgressData::LoadData();
	// One rescued slime of level 3, who has to reach the player's party although the run is never
	// resumed.
	saved.m_savedHostageSlime = {3};
	saved.SaveData();
	game.Enter(SCENE_MAINBASE);
	int sugar = game.Owned(ResType::Sugar);
	ASSERT_EQ(game.hand.WalkToGate(), "");
	// Saying no must leave the save as it was.
	game.TapThrough({"Saved/Window/GiveUp", "No"});
	EXPECT_TRUE(MainStageProgressData::LoadData().haveData);
	game.TapThrough({"Saved/Window/GiveUp", "OK"});
	EXPECT_FALSE(MainStageProgressData::LoadData().haveData);
	EXPECT_TRUE(game.world.Find<MainStagePanel>());
	// The same 4 that a loss after two rooms pays.
	EXPECT_EQ(game.Owned(ResType::Sugar) - sugar, 4);
	EXPECT_EQ(game.Entry(1).finishPart, 2);
	EXPECT_EQ(game.Entry(1).rewardChestStatus[0], StageChest::Get);
	for (const char* when : {"at once", "at the next visit"}) {
		auto& party = PlayerContainer::Instance()->m_followItems;
		// Exactly one each time: 0 would mean that he was lost, 2 that he was handed out again on
		// the next visit.
		EXPECT_EQ(std::ranges::count_if(party, [](auto& slime) { return slime->SlimeLevel == 3; }), 1) << when;
		game.Enter(SCENE_MAINBASE);
	}
}

TEST(MainStage, NothingIsOfferedForRoomsThatLieBehind) {
	TempFolder saves;
	StageGame game(saves);
	for (auto [finished, isSmithyAhead, isShopAhead] : {std::tuple(2, true, true), {4, false, true}, {5, false, false}}) {
		game.Resume(1, finished);
		std::set<std::string> seen;
		// One opening need not show all three names, so what twenty of them offer is gathered.
		for (int elite = 0; elite < 20; elite++) {
			EliteShop::GetEliteShop()->Show();
			game.Play(0.1f);
			for (const char* name : {"Toolbox", "A Second Look", "Personal Shopper"})
				if (game.Shows(name)) seen.insert(name);
			EliteShop::GetEliteShop()->Close();
		}
		// Two of the names need the smithy ahead and one the shop, which makes 3, 1 and 0 for the
		// three cases.
		EXPECT_EQ(seen.size(), size_t(2 * isSmithyAhead + isShopAhead)) << finished;
	}
}

TEST(MainStage, TheSeventhOpensTheHardOnesAndTheChapters) {
	TempFolder saves;
	StageGame game(saves);
	game.OpenUpTo(7);
	// Reaching the seventh stage is not enough; the gate appears only when it has been won.
	EXPECT_EQ(game.hand.PlayChapter(), "there is no gate Chapters");
	ASSERT_EQ(game.hand.WalkToGate(), "");
	ASSERT_EQ(game.hand.ShowCard(1, true), "");
	game.Play(0.5f);
	// The card of the first hard stage can be looked at, but it cannot be played yet.
	EXPECT_FALSE(game.pilot.Tap("Choice/Window/Play"));
	game.world.Find<MainStagePanel>()->Close();

	for (auto [stageNo, isHard] : {std::pair(7, false), {1, true}}) {
		game.Resume(stageNo, 5, isHard);
		game.End(GameState::Success);
		game.Claim();
		ASSERT_EQ(game.hand.WalkToGate(), "");
		// The panel comes after the win that opens the hard stages and must not return after the
		// next one.
		EXPECT_EQ(bool(game.world.Find<HardCorePanel>()), !isHard) << "it tells once";
		EXPECT_TRUE(game.Shows(isHard ? "2. Black Market" : "Hard stages"));
		EXPECT_EQ(MainStageNewData::Instance().GetMaxUnlockStage(true), isHard ? 2 : 1);
		// Winning a hard stage moves only the hard ladder; the preference for the normal ones
		// stays at 7.
		EXPECT_EQ(GamePlayerPrefs::GetInt(StageControl::LEVEL_STR), 7);
		EXPECT_TRUE(game.world.Find<MainStageGates>()->object->Find("Chapters")->IsActive());
	}
}

TEST(MainStage, TheMarksLeadToEveryChestThatWaits) {
	TempFolder saves;
	StageGame game(saves);
	game.OpenUpTo(7, true);
	auto& record = MainStageNewData::Instance();
	record.SaveStageData({.stageNo = 1, .isHard = true, .isUnlock = true});
	// The only chest left waiting in either ladder, so each mark must point from the card shown
	// towards normal stage 5.
	record.SaveStageData({.stageNo = 5, .isUnlock = true, .isClear = true, .rewardChestStatus = {StageChest::Get}});
	ASSERT_EQ(game.hand.WalkToGate(), "");
	using Marks = std::vector<std::string>;
	for (auto& [stageNo, isHard, expected] : std::vector<std::tuple<int, bool, Marks>>{
	         {1, true, {"Normal"}}, {2, false, {"Next"}}, {7, false, {"Back"}}, {5, false, {}}}) {
		SCOPED_TRACE(stageNo);
		ASSERT_EQ(game.hand.ShowCard(stageNo, isHard), "");
		SceneObject& panel = *game.world.Find<MainStagePanel>()->object;
		Marks marked;
		for (const char* button : {"Back", "Next", "Normal", "Hard"})
			if (panel.Find("Window/" + std::string(button) + "/Tip")->IsActive()) marked.push_back(button);
		EXPECT_EQ(marked, expected);
	}
}

TEST(MainStage, ASaveOutOfRangeIsDropped) {
	TempFolder saves;
	StageGame game(saves);
	// One case lies past each end of both ranges: stages run from 1 to 7, finished rooms from 0 to
	// 5. Each has to start a fresh first stage and drop the save.
	for (auto [stageNo, partNo] : {std::pair(8, 1), {0, 1}, {1, 6}, {1, -1}}) {
		game.Resume(stageNo, partNo);
		EXPECT_EQ(MainStageNewManager::Instance()->GetCurrentStagePart(), "1_1_normal");
		EXPECT_FALSE(MainStageProgressData::LoadData().haveData);
	}
}

TEST(MainStage, LeftForHomeItWaitsAtItsGateAlsoWhileARunIsGivenUp) {
	TempFolder saves;
	StageGame game(saves);
	game.Resume(2, 3, true);
	for (const char* left : {SCENE_MAINSTAGE_NEWSCENE, SCENE_ENDLESS}) {
		// The stage is already running in the first pass, and entering it again would not test
		// leaving the resumed one.
		if (game.world.ActiveScene() != left) game.Enter(left);
		game.TapThrough({"Pause", "Options", "Home", "OK"});
		ASSERT_TRUE(game.Reaches(SCENE_MAINBASE));
		// Going home from the endless run gives that one up, while the save of the main stage must
		// survive it.
		EXPECT_FALSE(EndlessProgressData::LoadData().haveData);
	}
	ASSERT_EQ(game.hand.WalkToGate(), "");
	ASSERT_EQ(game.hand.TapInto("Saved/Window/Continue", SCENE_MAINSTAGE_NEWSCENE), "");
	// Three rooms were finished, so he goes on in the fourth.
	EXPECT_EQ(MainStageNewManager::Instance()->GetCurrentStagePart(), "2_4_hard");
}

TEST(ChapterStage, IsWonFromItsGateAndBooksNoMainStage) {
	TempFolder saves;
	StageGame game(saves);
	game.OpenUpTo(7, true);
	// Serves as bait: if the chapter's win were booked on the wrong mode, it would show in this
	// save or in the records of hard stages 2 and 3.
	game.Resume(2, 3, true); // left without being booked
	game.Enter(SCENE_MAINBASE);
	game.pilot.BecomeVeteran();
	int diamonds = game.Owned(ResType::Diamond);
	bool sawArrow = false;
	// Watches beside the play, since the arrow is there only for a while. World and flag are
	// passed as parameters because the lambda is a temporary: captures would be gone when the
	// coroutine resumes, while its parameters live in its own frame.
	game.world.Run([](World& world, bool& saw) -> Task {
		co_await Until([&world] {
			LevelPart* room = StageControl::CurrentLevelPart();
			// A room may have no walls or no end gate, and an arrow seen there would not lead to
			// the gate in question.
			bool hasGate = room && room->logicWallControl && room->logicWallControl->EndWall;
			return hasGate && std::ranges::any_of(world.FindAll<FinishDoorIndicator>(), [](auto* indicator) {
				return indicator->object->template GetInChildren<MeshShape>();
			});
		});
		saw = true;
	}(game.world, sawArrow));
	ASSERT_EQ(game.hand.PlayChapter(), "");
	EXPECT_TRUE(sawArrow) << "to the open gate";
	EXPECT_GE(game.Owned(ResType::Diamond), diamonds + 1000);
	EXPECT_EQ(game.Entry(2, true).finishPart, 0);
	EXPECT_FALSE(game.Entry(3, true).isUnlock);
	EXPECT_TRUE(MainStageProgressData::LoadData().haveData);
}

TEST(ChapterStage, TheBarTicksOffTheRoomsBehindThePlayer) {
	TempFolder saves;
	StageGame game(saves);
	game.pilot.BecomeVeteran();
	game.Enter(SCENE_MAINSTAGE);
	ASSERT_EQ(game.pilot.PlayUntil([] { return MainStageManager::CurrentBattlePartIndex() == 1; }), "");
	std::string marks;
	for (auto* mark : game.world.FindAll<PartProgress>())
		marks += mark->object->Find("Now")->IsActive() ? '!' : mark->object->Find("Won")->IsActive() ? 'v' : '-';
	EXPECT_EQ(marks, "v!-");
}

TEST(ChapterStage, BeforeTheBossAFullPartyMakesRoomForAnotherWeapon) {
	TempFolder saves;
	StageGame game(saves);
	game.pilot.BecomeVeteran();
	game.Enter(SCENE_MAINSTAGE);
	SonSlimeContainer& slots = *SonSlimeContainer::Instance();
	auto isShown = [&] { return game.world.FindObject("Common/UIRoot/CanvasUI/Slots")->GetComponent<Group>()->alpha > 0; };
	ASSERT_EQ(game.pilot.PlayUntil([] { return MainStageManager::CurrentBattlePartIndex() == 1; }), "");
	EXPECT_FALSE(isShown());
	// The slots come into view before the boss, although the battle index has not moved on yet.
	ASSERT_EQ(game.pilot.PlayUntil(isShown), "");
	game.pilot.LetGo(); // a quick body would be past the camp in a moment
	// Fills every slot, so that there is no room for another weapon.
	for (int slot = 0; slot < slots.MaxSlotNumber(); slot++) slots.AddWeaponToSlot(slot, LootObject::Pistol, 5);
	EXPECT_FALSE(slots.CanLootSmallWeapon(LootObject::Leaf));
	constexpr const char* Note = "Take a weapon away to make room for another";
	EXPECT_TRUE(game.Shows(Note));
	auto& ui = game.world.Get<UiSystem>();
	auto& input = game.world.Get<Input>();
	Vec2 cross = ui.ScreenPointOf(ui.FindWidget("Slots/Slot/Remove")).value_or(Vec2(0));
	// A little over 2% of the screen height: enough to count as a sweep, although the finger never
	// leaves the button.
	float roll = 0.022f * game.world.Get<Screen>().Size().y; // still on the cross
	input.TouchDown(1, cross), game.Play(0.05f), input.TouchMove(1, cross + Vec2(roll, 0)), game.Play(0.05f);
	input.TouchUp(1), game.Play(0.6f);
	EXPECT_FALSE(slots.CanLootSmallWeapon(LootObject::Leaf)) << "a thumb that sweeps over it takes nothing away";
	game.TapThrough({"Slots/Slot/Remove"});
	EXPECT_TRUE(slots.CanLootSmallWeapon(LootObject::Leaf));
	EXPECT_FALSE(game.Shows(Note)) << "there is room now";
	ASSERT_EQ(game.pilot.PlayUntil([] { return MainStageManager::CurrentBattlePartIndex() == 2; }), "");
	EXPECT_FALSE(isShown());
}

TEST(ChapterStage, TheKeyBringsAChestACageOrAtOnceTheExit) {
	TempFolder saves;
	StageGame game(saves);
	// Picks the chapter by its row, enters it and ends it at once, so only what the finish logic
	// brings out is tested.
	auto takeKey = [&](int row) -> SceneObject& {
		GamePlayerPrefs::SetInt("StageLevel", row);
		game.Enter(SCENE_MAINSTAGE);
		auto* finish = game.world.Find<MainStageFinishLogic>();
		finish->GameFinish();
		game.Play(1);
		return *finish->object;
	};
	auto hasExit = [](SceneObject& finish) { return finish.Find("Door")->IsActive(); };

	SceneObject& withChest = takeKey(6); // the second chapter: half as many coins again
	auto* chest = game.world.Find<ChestTrigger>();
	// The chest must still find its data after the loaded configs have been dropped.
	ConfigManager::Reset(); // the language has changed
	chest->Triggered();
	EXPECT_TRUE(chest->IsWaiting()) << "without the key";
	int coins = game.Owned(ResType::Coin);
	PlayerContainer::Instance()->HaveKey = true;
	chest->Triggered();
	game.Play(5);
	// Books loot that still lies about, so that the sum does not depend on what has been picked up
	// by now.
	LootControl::Instance()->GrantRoomsLoot();
	// 100 coins and half as many again.
	EXPECT_EQ(game.Owned(ResType::Coin) - coins, 150);
	EXPECT_TRUE(hasExit(withChest));

	SceneObject& withCage = takeKey(2);
	coins = game.Owned(ResType::Coin);
	game.world.Find<CageTrigger>()->Triggered();
	// Triggered twice on purpose: the thanks below must be 100, not 200.
	game.world.Find<CageTrigger>()->Triggered();
	game.Play(1);
	// The exit waits until the notice about the rescued worker has been confirmed.
	EXPECT_FALSE(hasExit(withCage));
	game.TapThrough({"Window/OK"});
	EXPECT_TRUE(hasExit(withCage));
	game.Play(2);
	LootControl::Instance()->GrantRoomsLoot();
	EXPECT_EQ(game.Owned(ResType::Coin) - coins, 100) << "the worker's thanks";

	EXPECT_TRUE(BuilderDataControl::IsUnlock(BuilderItemType::BuildingSurvive)) << "what the notice says is true";
	// The same chapter again, but its worker is already free, so there is no cage and the exit
	// opens at once.
	EXPECT_TRUE(hasExit(takeKey(2)));
	EXPECT_FALSE(game.world.Find<CageTrigger>());
}

TEST(ChapterStage, ALossSumsUpWhatWasPickedUp) {
	TempFolder saves;
	StageGame game(saves);
	game.Enter(SCENE_MAINSTAGE);
	LootControl::ThrowRes(LootObject::Coin, PlayerContainer::Instance()->ControlledPlayerTrans()->Position(), 37);
	game.Play(2);
	LootControl::Instance()->GrantRoomsLoot();
	game.End(GameState::Fail);
	// The summary counts up slowly, so it gets time before its numbers are read.
	game.Play(9);
	EXPECT_TRUE(game.Shows("+37"));
	EXPECT_EQ(game.hand.TapInto("Lost/Window/Summary/Home", SCENE_MAINBASE), "");
}

TEST(ChapterStage, WhoeverWasRescuedComesHomeAlsoFromTheOneBeforeAndFromALostOne) {
	TempFolder saves;
	StageGame game(saves);
	// Rescues a slime of the given level and picks a card, since the rescue opens a choice that
	// has to be answered.
	auto rescue = [&](int level) {
		auto* slime = game.world.Instantiate("Prefabs/AllItem/Hostage/HostageSlime")->GetComponent<HostageSlime>();
		slime->SetSlimeLevel(level);
		slime->Rescue();
		game.Play(0.7f);
		game.Click("Cards/Card");
		game.Play(0.7f);
	};
	game.Enter(SCENE_MAINSTAGE);
	rescue(3);
	game.End(GameState::Success);
	// Goes on to the next chapter without a visit home, so the first slime has to be carried
	// through it.
	game.TapThrough({"Ways/Next"});
	game.Play(10);
	rescue(5);
	game.End(GameState::Fail);
	ASSERT_EQ(game.hand.TapInto("Lost/Window/Summary/Home", SCENE_MAINBASE), "");
	game.Play(1);
	std::vector<int> levels;
	for (HostageSlime* follower : PlayerContainer::Instance()->m_followItems) levels.push_back(follower->SlimeLevel);
	// Both arrive, in the order of their rescue, although the second chapter was lost.
	EXPECT_EQ(levels, (std::vector{3, 5}));
}

TEST(ChapterStage, LeadsToTheNextAndTheLastToItselfAndIsLeftByTheHomeButton) {
	TempFolder saves;
	StageGame game(saves);
	// The last chapter, 20, repeats itself, while 4 leads to 5. This order leaves the game in
	// chapter 5 for the steps below.
	for (auto [won, next] : {std::pair(20, 20), {4, 5}}) {
		GamePlayerPrefs::SetInt("StageLevel", won);
		game.Enter(SCENE_MAINSTAGE);
		game.End(GameState::Success);
		game.TapThrough({"Ways/Next"});
		game.Play(10);
		EXPECT_FALSE(game.world.Find<SuccessPanel>());
		EXPECT_EQ(MainStageManager::CurrentStageNo(), next);
	}
	game.pilot.BecomeVeteran();
	ASSERT_EQ(game.pilot.PlayUntil([&] { return MainStageManager::CurrentBattlePartIndex() == 1; }), "");
	game.TapThrough({"CanvasUI/Home", "OK"});
	EXPECT_TRUE(game.Reaches(SCENE_MAINBASE));
}

TEST(ChapterStage, InTheTutorialItsExitStandsOpenAndItsChestHoldsAFixedSum) {
	TempFolder saves;
	StageGame game(saves);
	game.Enter(SCENE_LEARNING);
	SceneObject& finish = *game.world.Instantiate("Prefabs/MainStage/MainStageFinishLogic");
	// Open from the start: nothing has called GameFinish here.
	EXPECT_TRUE(finish.Find("Door")->IsActive());
	int coins = game.Owned(ResType::Coin);
	// Shown by hand, since the finish logic that would bring it out has not run.
	finish.Find("Chest")->SetActive(true);
	PlayerContainer::Instance()->HaveKey = true;
	finish.GetInChildren<ChestTrigger>()->Triggered();
	game.Play(5);
	LootControl::Instance()->GrantRoomsLoot();
	EXPECT_EQ(game.Owned(ResType::Coin) - coins, 200);
}
