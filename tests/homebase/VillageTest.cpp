/*
 * Checks the village as a player meets it: the arrow, the buildings, the workshop, the popups, the
 * shop, the codex and the ways into the modes. The fixture first runs the program briefly to
 * change the save, ends it, and starts it again from the title, so a test sees what a real start
 * makes of that save. Another Start in the same test goes on with the same folder. The villager
 * walks and opens panels, the pilot taps, and direct calls serve where a test needs an exact
 * moment or state.
 */
#include "engine/input/Input.h"
#include "engine/nav/Navigation.h"
#include "engine/render/Camera.h"
#include "engine/render/MeshShape.h"
#include "engine/ui/Canvas.h"
#include "game/actors/PlayerContainer.h"
#include "game/actors/rules/RoleTypeSO.h"
#include "game/core/save/GamePlayerPrefs.h"
#include "game/data/GameConfig.h"
#include "game/data/SettingData.h"
#include "game/data/WeaponData.h"
#include "game/farm/SlimeEgg.h"
#include "game/farm/rules/MergeResCreateSO.h"
#include "game/flow/loot/LootControl.h"
#include "game/flow/panels/EndlessStagePanel.h"
#include "game/flow/panels/PressurePanels.h"
#include "game/flow/rules/EndlessGameData.h"
#include "game/flow/rules/StageControl.h"
#include "game/homebase/BuilderPanel.h"
#include "game/homebase/Buildings.h"
#include "game/homebase/Guides.h"
#include "game/homebase/Showcase.h"
#include "game/homebase/TriggerUI.h"
#include "game/homebase/defence/AmmoSupply.h"
#include "game/run/rules/ItemDataControl.h"
#include "tests/Started.h"
#include "tests/play/Frames.h"
#include "tests/play/Villager.h"

using namespace GameConstant;

namespace {
/// The game from its real start, at home.
class Village : public testing::Test {
protected:
	/// `prepare` changes the save, and the program starts again with it.
	void Start(const std::function<void()>& prepare) {
		// Both work on the game's world, and the villager on the pilot as well, so they go before
		// the game is replaced.
		villager.reset(), pilot.reset();
		game.emplace(saves, "Title");
		game->Play(0.1f);
		GameData::Instance()->FinishGameProcess(Process_FinishLearning);
		prepare();
		// Grants what the changed save has earned, before this first program ends.
		BuilderDataControl::CheckAutoUnlock();
		// emplace destroys the running game before it builds the next one, so the two never use
		// the folder at once. No scene is named here, and the game has to reach the title by
		// itself.
		game.emplace(saves);
		ASSERT_TRUE(game->Reaches("Title"));
		game->Play(1);
		pilot.emplace(game->world);
		pilot->answersPanels = false;
		villager.emplace(game->world, *pilot);
		ASSERT_TRUE(pilot->Tap("Start"));
		ASSERT_TRUE(game->Reaches("Mainbase"));
		game->Play(0.7f);
	}
	void TearDown() override { EXPECT_EQ(game->world.errors, std::vector<std::string>()); }

	// By default these are lost runs through 3 rooms of zone 1. The first stage counts as finished
	// afterwards, however the runs ended.
	static void EndRuns(int runs, bool won = false, int zone = 1, int rooms = 3) {
		for (int i = 0; i < runs; i++) EndlessGameData::Instance().AddRun(won, zone, rooms);
		GameData::Instance()->FinishGameProcess(Process_FinishFirstStage);
	}
	// Sets the stage that the talent building asks for, then unlocks what is left. Entries
	// unlocked already are skipped, so that none is unlocked twice.
	static void BuildEverything() {
		EndRuns(1);
		GamePlayerPrefs::SetInt(StageControl::LEVEL_STR, GameConfig::Instance()->i_TalentButtonShowLevel);
		for (auto& item : BuilderDataControl::Instance()->builderList)
			if (!BuilderDataControl::IsUnlock(item.builderItemType)) BuilderGameData::Instance().Unlock(item.builderItemType);
	}
	static int Owned(ResType type) { return GameData::Instance()->GetResourceByType(type); }
	SceneObject* Place(const std::string& path) { return game->world.FindObject("MainBase/Buildings/" + path); }
	SceneObject* ArrowTarget() { return game->world.Find<MainBaseArrowTip>()->Target(); }
	// Finds closed panels too, so a test can ask whether one is open. The scene must contain a T,
	// because the result is dereferenced directly.
	template <class T>
	T& The() {
		return *game->world.Find<T>(true);
	}
	void Tap(const char* widget) {
		EXPECT_TRUE(pilot->Tap(widget)) << widget;
		game->Play(0.6f);
	}

	TempFolder saves;
	std::optional<Started> game;
	std::optional<Autopilot> pilot;
	std::optional<Villager> villager;
};
} // namespace

TEST_F(Village, TheArrowLeadsToTheRocketTheFarmAndWhatWasBuilt) {
	Start([] {});
	EXPECT_EQ(ArrowTarget(), Place("Rocket/Mark"));
	// At the beginning the rocket alone is built; the loop runs over its siblings, the other
	// buildings.
	for (SceneObject* place : Place("Rocket")->Parent()->Children())
		EXPECT_EQ(place->Find("Built")->IsActive(), place->Name() == "Rocket") << place->Name();

	Start([] { EndRuns(1); });
	EXPECT_EQ(ArrowTarget(), Place("Merge/Mark"));
	EXPECT_FALSE(Place("Merge/Wild")->IsActive());
	EXPECT_EQ(villager->Visit("Merge"), "");

	// The run added before the last start is still in the save; only the farm lesson is new.
	Start([] { GameData::Instance()->FinishGameProcess(Process_FinishLearnMerge); });
	EXPECT_EQ(ArrowTarget(), Place("Rocket/Mark"));

	Start([] {
		EndRuns(1);
		GameData::Instance()->FinishGameProcess(Process_FinishSecondStage);
	});
	EXPECT_FALSE(ArrowTarget());
	EXPECT_TRUE(Place("Builder/Built/News")->IsActive());
	// What was just built draws the arrow until it is visited.
	EXPECT_EQ(villager->Build(BuilderItemType::BuildingGene), "");
	EXPECT_EQ(ArrowTarget(), Place("Gene/Mark"));
	EXPECT_EQ(villager->Visit("Gene"), "");
	EXPECT_FALSE(ArrowTarget());
	EXPECT_EQ(villager->Launch(), "");
}

TEST_F(Village, EveryPlaceIsAFewSecondsAwayAndTellsWhatItIs) {
	Start(BuildEverything);
	for (SceneObject* place : Place("Rocket")->Parent()->Children()) {
		if (place->Name() == "Rocket") continue;
		// Game time, not real time, so a slow machine doesn't fail the limit of 10 s.
		double start = game->world.time.now;
		ASSERT_EQ(villager->Visit(place->Name()), "");
		EXPECT_LT(game->world.time.now - start, 10) << place->Name();
		for (PlaceCard* popup : game->world.FindAll<PlaceCard>()) {
			SceneObject* name = popup->object->Find("Card/Words/Name");
			if (name->IsActive())
				EXPECT_EQ(name->GetComponent<Text>()->text, place->Find("Built/Name")->GetComponent<Text>()->text);
		}
		EXPECT_FALSE(game->Shows("Village:") || game->Shows("BuilderItem")) << place->Name();
	}
}

TEST_F(Village, OnlyTheEmptyPlotBeforeThePlayerTellsWhereToBuild) {
	Start([] {});
	std::vector<std::string> plots = {"TowerA/Plot", "TowerC/Plot", "TowerD/Plot", "Dock/Unbuilt"};
	auto find = [&](const std::string& name) { return game->world.FindObject("Defence/" + name); };
	for (const std::string& before : plots) {
		// Puts the player two units before one plot and then checks all four notes, so a note
		// still lit from the plot before fails too.
		PlayerContainer::Steered()->SetPosition(find(before)->Position() - Forward * 2.0f);
		game->Play(0.1f);
		for (const std::string& plot : plots) EXPECT_EQ(find(plot + "/Note")->IsActive(), plot == before) << plot;
	}
}

TEST_F(Village, EverythingFollowsTheLanguageAtOnce) {
	Start(BuildEverything);
	auto texts = [&] {
		std::map<std::string, std::string> shown;
		for (Text* text : game->world.FindAll<Text>()) shown[text->object->Path()] = text->text;
		return shown;
	};
	// A byte above 127 belongs to a character outside ASCII in UTF-8. The cast is needed because
	// char may be signed, and then no char would exceed 127.
	auto isChinese = [](const std::string& text) { return std::ranges::any_of(text, [](char c) { return uint8_t(c) > 127; }); };
	auto english = texts();
	SettingData::Instance()->Language = 40;
	SettingData::Instance()->SetLanguage();
	// Read with no frame played since the switch. The texts after the reload below are the
	// measure: what is Chinese there must have been Chinese here already.
	auto now = texts();
	LoadingScene::GotoScene(SCENE_MAINBASE, SCENE_LOADINGSCENE);
	ASSERT_TRUE(game->Reaches(SCENE_MAINBASE));
	game->Play(0.7f);
	// Places without an English text are left out. For a place that didn't exist then,
	// `english[place]` makes an empty entry, which skips it as well.
	for (auto& [place, text] : texts())
		if (!english[place].empty() && isChinese(text)) EXPECT_TRUE(isChinese(now[place])) << place << ": " << now[place];
}

TEST_F(Village, AllThatTheWorkshopShowsCanBeBoughtAtItsPrice) {
	// Plenty of runs and a high farm level, so that the price alone stands between the player and
	// the listed entries.
	Start([] {
		EndRuns(12, true, 5, 50);
		GameData::Instance()->SetMergeTopLevel(15);
	});
	ASSERT_EQ(villager->Enter("Builder"), "");
	auto& panel = The<BuilderPanel>();
	for (auto tab : {BuilderItemType::TabOther, BuilderItemType::TabMerge, BuilderItemType::TabBattle,
	         BuilderItemType::TabBlackHole, BuilderItemType::TabCrazyStage}) {
		panel.SelectTab(tab);
		game->Play(0.2f);
		// What can be bought comes first.
		for (BuilderItem* first = game->world.Find<BuilderItem>(); !BuilderDataControl::IsUnlock(first->ItemType());) {
			// Kept aside because the same slot shows another entry after the purchase. The loop
			// asks the slot anew on each pass and ends when it holds something already bought.
			BuilderItemType item = first->ItemType();
			auto [res, price] = BuilderDataControl::GetItemByKey(item).unlockRes;
			// One short of the price must buy nothing, and one above must leave 1: at a price of
			// 50, 49 fails and 51 buys.
			GameData::Instance()->SetResourceByType(res, price - 1);
			first->GetComponent<Button>()->Click();
			ASSERT_FALSE(BuilderDataControl::IsUnlock(item)) << ToText(item);
			GameData::Instance()->SetResourceByType(res, price + 1);
			first->GetComponent<Button>()->Click();
			ASSERT_TRUE(BuilderDataControl::IsUnlock(item)) << ToText(item);
			EXPECT_EQ(Owned(res), 1);
			EXPECT_TRUE(GamePlayerPrefs::IsSaved()) << "the program may end during the show";
			while (panel.IsAside()) game->Play(0.2f);
			// For these entries the value is the farm's level limit, which must apply as soon as
			// they are bought.
			if (!ToText(item).starts_with("MergeUpgrade")) continue;
			EXPECT_EQ(
			    MergeResCreateSO::Instance()->GetCurrentBuildingLevelData().maxSlimeLevel, BuilderDataControl::GetValue(item));
		}
	}
	// Catches entries that no tab has listed, which the loops above can't notice.
	for (auto& item : BuilderDataControl::Instance()->builderList)
		EXPECT_TRUE(item.hideItem || BuilderDataControl::IsUnlock(item.builderItemType)) << ToText(item.builderItemType);
	EXPECT_TRUE(GameData::Instance()->IsGameTypeUnlock(GameType::CrazyStage));
}

TEST_F(Village, ADoubleTapInTheWorkshopBuysOneThing) {
	Start([] {
		EndRuns(12, true, 5, 50);
		for (ResType money : {ResType::Coin, ResType::Diamond}) GameData::Instance()->SetResourceByType(money, 100'000);
	});
	ASSERT_EQ(villager->Enter("Builder"), "");
	Tap("Tabs/Battle");
	size_t built = BuilderGameData::Instance().unlockedList.size();
	// Taken once: after a purchase the next entry stands at the same spot, so the second double
	// tap has something to buy. It too must add just one.
	Vec2 first = *game->world.Get<UiSystem>().ScreenPointOf(game->world.Find<BuilderItem>()->object);
	for (size_t bought : {1, 2}) {
		TapTwice(game->world, first);
		EXPECT_EQ(BuilderGameData::Instance().unlockedList.size(), built + bought);
		game->Play(0.5f);
	}
}

TEST_F(Village, WhatTheWorkshopListsIsNewsUntilItIsSelected) {
	Start([] {
		EndRuns(2);
		GameData::Instance()->SetMergeTopLevel(3);
	});
	auto closesMarked = [&] {
		The<BuilderPanel>().Close();
		return Place("Builder/Built/News")->IsActive();
	};
	const char* tabs[] = {"Tabs/Merge", "Tabs/Other", "Tabs/Battle"};
	ASSERT_EQ(villager->Enter("Builder"), "");
	for (const char* tab : tabs) Tap(tab);
	EXPECT_TRUE(closesMarked()) << "it was only listed";
	ASSERT_EQ(villager->Enter("Builder"), "");
	// Selecting is enough to make an entry old; nothing is bought here. The slots are collected
	// anew after each tap, as each tab has its own entries.
	for (const char* tab : tabs) {
		Tap(tab);
		for (BuilderItem* slot : game->world.FindAll<BuilderItem>())
			if (BuilderDataControl::IsNew(slot->ItemType())) slot->GetComponent<Button>()->Select();
	}
	EXPECT_FALSE(closesMarked());
	GameData::Instance()->SetMergeTopLevel(4); // which brings more for the farm
	ASSERT_EQ(villager->Enter("Builder"), "");
	EXPECT_TRUE(closesMarked());
}

TEST_F(Village, TheFarmsMarkGoesWithTheDiamondsThatItWouldTake) {
	Start([] {
		EndRuns(1);
		GameData::Instance()->SetResourceByType(ResType::Diamond, 1000);
	});
	EXPECT_TRUE(Place("Merge/Built/News")->IsActive());
	// Spends everything, so the mark has to follow the balance without a restart.
	GameData::Instance()->UseResourceByType(ResType::Diamond, Owned(ResType::Diamond));
	game->Play(0.1f);
	EXPECT_FALSE(Place("Merge/Built/News")->IsActive());
}

TEST_F(Village, UpgradesForTheFrontAndTheFarmDoWhatTheirTextsSay) {
	using enum BuilderItemType;
	auto build = [](BuilderItemType item) { BuilderGameData::Instance().Unlock(item); };
	Start([] { EndRuns(1); });
	int diamonds = Owned(ResType::Diamond);
	// Without the depot the six diamonds stay where they fell, and 5 s change nothing. Once it is
	// built they are gathered within 6 s.
	LootControl::ThrowRes(LootObject::Diamond, {0, 0, 20}, 6);
	game->Play(5);
	EXPECT_EQ(Owned(ResType::Diamond), diamonds);
	build(BuildingBlackHole);
	game->Play(6);
	EXPECT_EQ(Owned(ResType::Diamond), diamonds + 6) << "the depot gathers the loot";

	MainSceneReload& robot = The<MainSceneReload>();
	// A reference to the live value, so it shows each upgrade. `speedBefore` and `loadBefore` are
	// copies; with another reference the comparison would be of the value with itself.
	const float& speed = robot.object->GetInChildren<NavAgent>(true)->speed;
	// Each row tells what an upgrade must raise and, just as strictly, what it must not.
	for (auto [item, isFaster, carriesMore] :
	    {std::tuple(CrazyStageAutoReload, true, true), {CrazyStageAutoReloadUp1, true, false},
	        {CrazyStageAutoReloadUp2, false, true}, {CrazyStageAutoReloadUp3, true, true}}) {
		auto [speedBefore, loadBefore] = std::pair(speed, robot.Capacity());
		build(item);
		EXPECT_EQ(speed > speedBefore, isFaster) << ToText(item);
		EXPECT_EQ(robot.Capacity() > loadBefore, carriesMore) << ToText(item);
	}

	// `nests` starts at 2 and rises with each pass, so 2, 3 and 4 nests are expected. The farm is
	// loaded anew each time, which also ends the village: the robot must not be used from here on.
	for (size_t nests = 2; auto item : {MergeNest1, MergeNest2, MergeNest3}) {
		build(item);
		game->world.LoadScene(SCENE_MERGESCENE);
		game->Play(0.3f);
		EXPECT_EQ(game->world.FindAll<SlimeNest>().size(), nests++);
	}
}

TEST_F(Village, TheWorkshopSaysWhatLockedEntriesNeedAndSkipsLockedTabs) {
	Start([] { EndRuns(1); });
	ASSERT_EQ(villager->Enter("Builder"), "");
	// The tap lands, but a locked tab doesn't open, so the one before stays.
	Tap("Tabs/CrazyStage");
	EXPECT_TRUE(game->Shows("Slime level")) << "still the farm's tab";
	Tap("Tabs/Other");
	EXPECT_TRUE(game->Shows("Runs played\n1 / 2"));
	GameData::Instance()->SetResourceByType(ResType::Coin, 9999);
	// With this many coins, the unmet requirements are what has to keep the clicks from buying.
	for (BuilderItem* slot : game->world.FindAll<BuilderItem>()) slot->GetComponent<Button>()->Click();
	EXPECT_EQ(Owned(ResType::Coin), 9999);
	// Steps to the right pass over the locked tabs, so three of them end on an open one.
	for (int i = 0; i < 3; i++) The<BuilderPanel>().OnRightClick();
	EXPECT_TRUE(game->Shows("Second Strap"));
}

TEST_F(Village, ShowsGiveBackCameraAndPanelAlsoWhenTheyOverlapOrBreakOff) {
	Start([] { EndRuns(1); });
	auto& cameras = game->world.Get<Cameras>();
	const float blend = cameras.blend;
	const Camera* usual = cameras.Active();
	ASSERT_EQ(villager->Enter("Builder"), "");
	Group& panel = *The<BuilderPanel>().GetComponent<Group>();
	// The camera travels first, and the building appears when it has arrived: still hidden after
	// 0.2 s, there after 1.2 s.
	BuilderGameData::Instance().Unlock(BuilderItemType::BuildingCrazyStage);
	game->Play(0.2f);
	EXPECT_FALSE(Place("CrazyStage/Built")->IsActive()) << "not before the camera is there";
	game->Play(1);
	EXPECT_TRUE(Place("CrazyStage/Built")->IsActive());
	EXPECT_EQ(cameras.Active()->object, Place("CrazyStage/Camera"));
	// Starts a second show on top of the first. The end of the first must not bring the panel
	// back, hence alpha 0 after 2 s.
	BuilderGameData::Instance().Unlock(BuilderItemType::BuildingRacing);
	game->Play(2);
	EXPECT_EQ(panel.alpha, 0) << "the second show still runs";
	// Switching the building off breaks its show in the middle. Camera, blend and panel must be
	// given back by the break itself, since the show won't reach its end.
	Place("Racing")->SetActive(false);
	Place("Racing")->SetActive(true);
	game->Play(0.2f);
	EXPECT_EQ(panel.alpha, 1);
	EXPECT_EQ(cameras.blend, blend);
	EXPECT_EQ(cameras.Active(), usual);
}

TEST_F(Village, ThePopupOffersWhatTheModeAllows) {
	using enum GameData::GameStatus;
	Start([] {});
	auto& popup = The<TriggerUI>();
	auto offered = [&](GameType mode, GameData::GameStatus status, int cards = 0) {
		popup.Show(mode, status, cards);
		game->Play(0.6f);
		std::string names;
		for (SceneObject* button : popup.object->Find("Card/Buttons")->Children())
			if (button->IsActive() && button->Name() != "Rank") names += button->Name() + " ";
		return names;
	};
	EXPECT_EQ(offered(GameType::Potato, Unlocked), "Easy Fight ");
	EXPECT_EQ(offered(GameType::Merge, Unlocked), "Train ");
	EXPECT_EQ(offered(GameType::Shop, Unlocked), "Shop ");
	EXPECT_EQ(offered(GameType::Gene, Unlocked), "");
	EXPECT_EQ(offered(GameType::Race, Wait), "Wait Reward ");
	EXPECT_EQ(offered(GameType::Race, Locked, 8), "Buy ");

	// The price shown is 8 cards: 7 buy nothing, and 9 leave 1.
	GameData::Instance()->SetResourceByType(ResType::Card, 7);
	Tap("TriggerUI/Card/Buttons/Buy");
	EXPECT_FALSE(GameData::Instance()->IsGameTypeUnlock(GameType::Race));
	GameData::Instance()->SetResourceByType(ResType::Card, 9);
	Tap("TriggerUI/Card/Buttons/Buy");
	EXPECT_EQ(Owned(ResType::Card), 1);
	EXPECT_TRUE(GameData::Instance()->IsGameTypeUnlock(GameType::Race));

	// No frame passes between hiding and the click, so the popup is still closing and must ignore
	// it.
	popup.Hide();
	popup.object->Find("Card/Buttons/Fight")->GetComponent<Button>()->Click();
	EXPECT_FALSE(LoadingScene::Loading()) << "it is closing";
}

TEST_F(Village, TheRocketsCircleFillsDrainsAndServesAgainAfterAChangeOfMind) {
	Start([] { EndRuns(1, true, 5, 50); });
	ASSERT_EQ(villager->ReadNews(), "");
	SceneObject& circle = *Place("Rocket/Built/Circle");
	// A live reference. The circle fills and drains at about 1.25 a second: 0.6 s inside give
	// 0.75, and 0.2 s outside bring it down to 0.5.
	const float& fill = circle.Find("Fill")->GetComponent<MeshShape>()->fill;
	auto stand = [&](float metresSouth, float seconds) {
		PlayerContainer::Steered()->SetPosition(circle.Position() - Forward * metresSouth);
		game->Play(seconds);
	};
	stand(0, 0.6f);
	EXPECT_NEAR(fill, 0.75f, 0.1f);
	stand(3, 0.2f);
	EXPECT_NEAR(fill, 0.5f, 0.1f);
	// Going on from 0.5, these 0.6 s would add 0.75 and open the panel. From nothing they reach
	// only 0.75, and the next 0.4 s complete the circle.
	stand(0, 0.6f);
	EXPECT_FALSE(The<PressurePanelSimple>().IsOpen()) << "it begins from nothing";
	game->Play(0.4f);
	ASSERT_TRUE(The<PressurePanelSimple>().IsOpen());
	The<PressurePanelSimple>().Close();
	// Longer than a full circle takes, so the panel would open again if stepping out weren't
	// required.
	game->Play(1.5f);
	EXPECT_FALSE(The<PressurePanelSimple>().IsOpen()) << "not before he has stepped out";
	stand(3, 0.2f);
	EXPECT_EQ(villager->Launch(), "");
}

TEST_F(Village, NewItemsAreAnnouncedOnceAndThenStandInTheCodex) {
	// What counts as news. The announcement has to end it: after the start no item may pass this
	// test any more.
	const auto isNews = [](const ItemDataSO* item) { return item->IsUnlock() && !item->IsUsed() && !item->hideInShowcase; };
	std::string key;
	Start([&] {
		EndRuns(3, false, 2, 12);
		auto& items = ItemDataControl::Instance()->itemDataList;
		auto news = std::ranges::find_if(items, isNews);
		ASSERT_NE(news, items.end());
		key = (*news)->key();
	});
	ASSERT_TRUE(The<NewSkillPanel>().IsOpen());
	EXPECT_TRUE(std::ranges::none_of(ItemDataControl::Instance()->itemDataList, isNews));
	// Makes one weapon known as well, for the 1 that the weapons tab counts at the end.
	Start([] { WeaponDataControl::Instance()->weaponDataList[0].Use(2); });
	EXPECT_FALSE(The<NewSkillPanel>().IsOpen());

	ASSERT_EQ(villager->Enter("Showcase"), "");
	const ItemDataSO& item = *ItemDataControl::Instance()->GetItemData(key);
	auto icons = game->world.FindAll<ShowcaseIcon>();
	auto icon = std::ranges::find(
	    icons, item.GetItemName(), [](auto* each) { return each->object->Find("Name")->template GetComponent<Text>()->text; });
	ASSERT_NE(icon, icons.end());
	EXPECT_TRUE((*icon)->object->Find("New")->IsActive());
	(*icon)->GetComponent<Button>()->Click();
	// Opening the details is what takes the mark of a new item away.
	EXPECT_FALSE(item.IsNewItem());
	EXPECT_EQ(The<ShowcaseSkillDetail>().object->Find("Desc/Text")->GetComponent<Text>()->text, item.GetItemDesc());
	EXPECT_TRUE(game->Shows("Copies per run"));
	Tap("Tabs/Relics");
	EXPECT_FALSE(game->Shows("Copies per run"));
	Tap("Tabs/Weapons");
	EXPECT_TRUE(game->Shows("1/" + std::to_string(WeaponDataControl::Instance()->weaponDataList.size())));
}

TEST_F(Village, ARoleIsPaidOnceAndTheShopOpensOnTheNext) {
	Start([] {
		EndRuns(1);
		GameData::Instance()->SetResourceByType(ResType::Card, 25);
	});
	EXPECT_TRUE(Place("Shop/Built/News")->IsActive());
	ASSERT_EQ(villager->Enter("Shop"), "");
	// Takes 20 of the 25 cards. The 5 left are too few for SuitGun, which is refused after the
	// restart.
	Tap("Rascal/Buy");
	EXPECT_TRUE(GamePlayerPrefs::IsSaved());
	// The button can't be tapped once the body is owned, so nobody pays twice.
	EXPECT_FALSE(pilot->Tap("Rascal/Buy"));
	EXPECT_FALSE(Place("Shop/Built/News")->IsActive());

	Start([] {});
	EXPECT_TRUE(RoleTypeSO::Instance()->IsRoleUnlock(RoleType::Rascal));
	EXPECT_FALSE(Place("Shop/Built/News")->IsActive());
	ASSERT_EQ(villager->Enter("Shop"), "");
	Tap("SuitGun/Buy");
	EXPECT_TRUE(game->Shows("Not enough trading cards"));
	EXPECT_EQ(Owned(ResType::Card), 5);
	Tap("RoleShop/Window/Close");
	EXPECT_FALSE(game->Shows("Coming soon"));
}

TEST_F(Village, ADoubleTapOnABodyChoosesItAndBuysNothing) {
	Start([] {
		EndRuns(1);
		GameData::Instance()->SetResourceByType(ResType::Card, 100);
	});
	ASSERT_EQ(villager->Enter("Shop"), "");
	auto& ui = game->world.Get<UiSystem>();
	auto isBought = [](RoleType body) { return RoleTypeSO::Instance()->IsRoleUnlock(body); };
	// SuitGun comes twice, to see that going back to a body chosen before doesn't buy it either.
	for (RoleType body : {RoleType::SuitGun, RoleType::Sniper, RoleType::SuitGun}) {
		SceneObject* row = ui.FindWidget(ToText(body));
		const Rect& buy = Rect::Of(*row->Find("Buy"));
		// Aims at the middle of Buy: the first tap there may only choose the row, and the second,
		// which could already pay, must not.
		TapTwice(game->world, buy.LocalToScreen(buy.LowerLeft() + buy.Size() * 0.5f));
		EXPECT_TRUE(row->Find("Chosen")->IsActive()) << "also soon after another";
		EXPECT_FALSE(isBought(body));
	}
	game->Play(0.3f);
	Tap("SuitGun/Buy");
	EXPECT_TRUE(isBought(RoleType::SuitGun));

	Input& input = game->world.Get<Input>();
	for (const char* key : {"Down", "Enter"}) input.PressKey(key), game->Play(0.1f), input.ReleaseKey(key), game->Play(0.1f);
	EXPECT_TRUE(isBought(RoleType::Sniper)) << "a key buys at once";
}

TEST_F(Village, KeysAloneAndAPadAloneWorkAllItsPanels) {
	struct Hands {
		bool pad;
		const char *use, *back, *nextPage, *down, *right, *second;
	};
	// The pad's round goes on with the save of the keys' round, hence the differences below:
	// SuitGun is already owned and the field is already built.
	for (Hands hands : {Hands{false, "Enter", "Escape", "E", "Down", "Right", "F"},
	         Hands{true, "South", "East", "RightShoulder", "DpadDown", "DpadRight", "North"}}) {
		SCOPED_TRACE(hands.use);
		Start([] {
			EndRuns(3);
			GameData::Instance()->SetResourceByType(ResType::Coin, 800);
			GameData::Instance()->SetResourceByType(ResType::Card, 40);
		});
		Input& input = game->world.Get<Input>();
		auto press = [&](std::initializer_list<const char*> keys) {
			for (const char* key : keys) {
				hands.pad ? input.PadButton(0, key, true) : input.PressKey(key);
				game->Play(0.06f);
				hands.pad ? input.PadButton(0, key, false) : input.ReleaseKey(key);
				game->Play(0.6f);
			}
		};
		if (The<NewSkillPanel>().IsOpen()) press({hands.use});
		EXPECT_FALSE(The<NewSkillPanel>().IsOpen());

		size_t built = BuilderGameData::Instance().unlockedList.size();
		ASSERT_EQ(villager->Visit("Builder"), "");
		// Opens the workshop, turns to the next tab, buys, and presses once more during the show.
		press({hands.use, hands.nextPage, hands.use, hands.use});
		EXPECT_EQ(BuilderGameData::Instance().unlockedList.size(), built + 1) << "nothing is bought during the show";
		game->Play(2);
		press({hands.back});
		EXPECT_FALSE(The<BuilderPanel>().IsOpen());

		ASSERT_EQ(villager->Visit("Shop"), "");
		press({hands.use, hands.down});
		if (hands.pad) press({hands.down}); // past the one that the keys have bought
		press({hands.use, hands.back});
		EXPECT_TRUE(RoleTypeSO::Instance()->IsRoleUnlock(hands.pad ? RoleType::Sniper : RoleType::SuitGun));

		ASSERT_EQ(villager->Visit("Showcase"), "");
		press({hands.use});
		Text& name = *The<ShowcaseSkillDetail>().object->Find("Name")->GetComponent<Text>();
		std::string first = name.text;
		EXPECT_EQ(bool(The<ShowcaseSkillDetail>().object->GetInChildren<Toggle>()), hands.pad)
		    << "the keys build the field only now";
		BuilderGameData::Instance().Unlock(BuilderItemType::BuildingPotato);
		// Moves to the next entry and works its switch. The entry may have nothing to switch on,
		// and then a text has to say so.
		press({hands.right, hands.second});
		EXPECT_NE(name.text, first);
		EXPECT_TRUE(The<ShowcaseSkillDetail>().object->GetInChildren<Toggle>()->IsOn() || game->Shows("Not found in"));
		press({hands.nextPage, hands.nextPage});
		EXPECT_TRUE(The<ShowcasePanelWeapon>().object->IsActive());
		press({hands.back});
		// Without `true`, closed panels aren't found, so a result here would be a panel left open.
		EXPECT_FALSE(game->world.Find<ModalPanel>());
	}
}

TEST_F(Village, EachModesBuildingLeadsIntoItsScene) {
	const std::pair<const char*, const char*> ways[] = {{"Merge", SCENE_MERGESCENE}, {"Racing", SCENE_RACE},
	    {"Survive", SCENE_SURVIVESTAGE}, {"Potato", SCENE_POTATO}, {"BlackHole", SCENE_PUSHRUBBISH},
	    {"Push", SCENE_CLEARRUBBISH}};
	for (auto [place, scene] : ways) {
		// A new start for each way, since the click leaves the village.
		Start(BuildEverything);
		ASSERT_EQ(villager->Visit(place), "");
		// The farm's popup offers Train where the others offer Fight.
		The<TriggerUI>()
		    .object->Find(place == std::string("Merge") ? "Card/Buttons/Train" : "Card/Buttons/Fight")
		    ->GetComponent<Button>()
		    ->Click();
		EXPECT_EQ(LoadingScene::NextScene(), scene);
	}
	Start([] {});
	// The tower opens a panel instead of leaving for a scene.
	ASSERT_EQ(villager->Enter("Tower"), "");
	EXPECT_TRUE(The<EndlessStagePanel>().IsOpen());
}
