/*
 * Builds the table of home base and farm screens that the shared Screens tests go through. Each
 * row carries a name, the scene to start, a function that brings the screen up, and the ways to
 * leave it. The small functions before the table make those rows: some find a panel and show it,
 * some call a static method, and some first bring the game into the state that a screen needs.
 * Nothing runs while the table is built; the stored functions are called later with a started
 * game, which is why they keep copies of what they were given.
 */
#include "game/data/GameData.h"
#include "game/data/panels/GotchaPanels.h"
#include "game/farm/MergeControl.h"
#include "game/farm/MergeSlime.h"
#include "game/farm/panels/FarmPanels.h"
#include "game/flow/rules/EndlessGameData.h"
#include "game/homebase/Guides.h"
#include "game/homebase/RoleShop.h"
#include "game/missions/panels/DailyPanel.h"
#include "game/missions/panels/MissionPanel.h"
#include "game/run/rules/ItemDataControl.h"
#include "game/skills/rules/GeneDataControl.h"
#include "game/store/panels/GiftCode.h"
#include "game/store/panels/PackageShops.h"
#include "game/store/panels/RankPanel.h"
#include "game/store/rules/AdManager.h"
#include "game/ui/panels/SettingPanel.h"
#include "game/ui/widgets/DialogPanel.h"
#include "tests/play/Autopilot.h"
#include "tests/ui/screens/Screens.h"

using namespace GameConstant;

namespace {
using HomeOpening = std::function<void(Started&)>;

/// A panel that is opened, and in which these widgets are tapped; then `wayOut` leaves it.
ScreenCase PanelIn(const char* scene, const char* name, HomeOpening open, ScreenCase::Steps taps, const char* wayOut) {
	// Captured by value, for this function has long returned when a test calls it. The texts are
	// kept as pointers, so they must be literals or live as long as the table.
	auto openAndTap = [=](Started& game) {
		// Enough of each for buttons that cost something; added before opening, so that the panel
		// already shows it.
		for (ResType type : {ResType::Card, ResType::Token, ResType::Sugar}) GameData::Instance()->AddResourceByType(type, 900);
		open(game);
		game.Play(0.6f);
		Autopilot pilot(game.world);
		for (const char* widget : taps) {
			// Taps are made in order with a wait after each, as one may open the panel that holds
			// the next. A widget that cannot be tapped is reported by name.
			EXPECT_TRUE(pilot.Tap(widget)) << widget;
			game.Play(0.6f);
		}
	};
	// Whatever is built here can be left by its own button, by Escape and by East.
	return {name, scene, openAndTap, wayOut, {wayOut}, {"Escape"}, {"East"}, true};
}
// The taps stand last here so that a row can leave them out; PanelIn takes them before the way
// out.
ScreenCase AtHome(const char* name, HomeOpening open, const char* wayOut, ScreenCase::Steps taps = {}) {
	return PanelIn("Mainbase", name, open, taps, wayOut);
}
ScreenCase OnTheFarm(const char* name, HomeOpening open, const char* wayOut, ScreenCase::Steps taps = {}) {
	return PanelIn("MergeScene", name, open, taps, wayOut);
}

HomeOpening PanelNamed(const char* name) {
	// The search includes panels that are switched off, as a closed one is, and it waits until the
	// scene exists.
	return [=](Started& game) {
		for (ModalPanel* panel : game.world.FindAll<ModalPanel>(true))
			if (panel->object->Name() == name) panel->Show();
	};
}
// Arguments is worked out from the function alone, because decay_t keeps the values out of the
// deduction. A literal or a braced list can thus turn into the type that the function takes.
// Default arguments are lost through a pointer, so a row has to give every value.
template <class... Arguments>
HomeOpening Calling(void (*show)(Arguments...), std::decay_t<Arguments>... arguments) {
	return [=](Started&) { show(arguments...); };
}

void ShowNewFinds(Started& game) {
	auto& items = ItemDataControl::Instance()->itemDataList;
	// Takes the first seven items, so the list must hold at least that many.
	game.world.Find<NewSkillPanel>(true)->ShowNewSkill({items.begin(), items.begin() + 7});
}
void LearnATalent(Started& game) {
	PanelNamed("TalentPanel")(game);
	game.Play(0.6f);
	game.Click("LevelUp");
	// The choice between talents comes up some time after the click, and it is that panel which
	// the row closes.
	game.Play(5);
}
void OpenTheLastGenes(Started& game) {
	EndlessGameData::Instance().AddRun(true, 5, 50);
	// The work is done in the condition: layer after layer is opened until one is refused.
	while (GeneDataControl::UnlockLayer(GeneDataControl::GetCurrentLayer() + 1)) {
	}
	PanelNamed("GenePanel")(game);
	game.Play(0.6f);
	// The scroll view is found from the button inside it, and moved far down to bring the last
	// genes into the picture.
	game.world.FindDeep("Promote")->GetInParents<ScrollView>()->SetOffset({0, 1e4f});
}
void OpenSettings(Started& game) { game.world.Find<SettingPanel>(true)->OnSettingClick(); }
void OpenWardrobe(Started& game) { game.Click("Wardrobe"); }
void AskToSwapEggs(Started& game) {
	// The answer leads nowhere, since the test is about the question and not about what follows
	// it.
	game.world.Find<EggChangePanel>(true)->ShowChangePanel(3, 8, [](bool) {});
}
void AskToRecycle(Started& game) {
	// The money has to come first, or nothing could be bought. After a second the new slime is in
	// the list, where at(0) would throw if it were empty.
	GameData::Instance()->AddResourceByType(ResType::Diamond, 900);
	game.world.Find<MergeControl>()->BuyNewSlime();
	game.Play(1);
	game.world.Find<SlimeRecyclePanel>(true)->ShowRecyclePanel(*game.world.Find<MergeControl>()->Slimes().at(0), [](bool) {});
}

} // namespace

// The way out names the panel that is on top after the taps, which need not be the one first
// opened: PinkMachine opens GotchaPanel, taps Switches/Pool and closes GotchaPanel2.
// UploadQuestion goes three taps deep before it answers No. The farm itself is a row without a
// panel, so it is written out in full, with a Home button, H and Select as its ways out.
const std::vector<ScreenCase> HomeScreens{
    AtHome("Workshop", PanelNamed("BuilderPanel"), "BuilderPanel/Window/Close"),
    AtHome("Museum", PanelNamed("Codex"), "Codex/Window/Close", {"Tabs/Relics"}),
    AtHome("MuseumItems", PanelNamed("Codex"), "Codex/Window/Close"),
    AtHome("NewFinds", ShowNewFinds, "NewItems/Window/OK"),
    AtHome(
        "BodyShop", [](Started& game) { game.world.Find<ShopUI>(true)->ShowUI(); }, "RoleShop/Window/Close"),
    AtHome("Armoury", PanelNamed("Armoury"), "Armoury/Window/Close"),
    AtHome("Genes", PanelNamed("GenePanel"), "GenePanel/Window/Close"),
    AtHome("Promotion", OpenTheLastGenes, "GenePanel/Window/Close"),
    AtHome("Talents", PanelNamed("TalentPanel"), "TalentPanel/Window/Close"),
    AtHome("NewTalent", LearnATalent, "Choose/Window/Close"),
    AtHome("BlueMachine", PanelNamed("GotchaPanel"), "GotchaPanel/Window/Close"),
    AtHome("PinkMachine", PanelNamed("GotchaPanel"), "GotchaPanel2/Window/Close", {"Switches/Pool"}),
    AtHome("RarePrizes", PanelNamed("GotchaPanel"), "GotchaExtraPanel/Window/Close", {"Switches/Extra"}),
    AtHome("Exchange", PanelNamed("GotchaPanel"), "GotchaRewardsPanel/Window/Close", {"Switches/Exchange"}),
    AtHome("Prize", Calling(GotchaGetPanel::ShowGotchaGetPanel, "wing8"), "GotchaGetPanel/Window/Close"),

    AtHome("Packages", Calling(IapFullShop::OpenFullShop), "FullShop/Window/Close"),
    AtHome("Packs", Calling(IapFullShop::OpenFullShop), "FullShop/Window/Close", {"ResourcesTab"}),
    AtHome("PackageDetails", Calling(IapFullShop::OpenFullShop), "DetailShop/Window/Close", {"Master/Details"}),
    AtHome("OnePackage", Calling(IapSmallShop::OpenSmallShop, VipMasterType::master), "SmallShop/Window/Close"),
    AtHome("Purchase", Calling(IapFullShop::OpenFullShop), "Purchase/Window/Cancel", {"Master/Buy"}),
    AtHome("PackageBought", Calling(PackageGetPanel::OpenGetPanel, VipMasterType::skin01), "Content/OK"),
    AtHome(
        "Advert", [](Started&) { AdManager::Instance()->ShowIncentivizedAd("test", [](bool) {}); }, "Advert/Leave"),
    AtHome("Ranks", Calling(RankPanel::ShowRankPanel), "RankPanel/Window/Close"),
    AtHome("Missions", Calling(MissionPanel::ShowMissionPanel), "MissionPanel/Window/Close"),
    AtHome("Achievements", Calling(MissionPanel::ShowMissionPanel), "MissionPanel/Window/Close", {"AchievementsTab"}),
    AtHome("DailyGift", Calling(DailyPanel::OpenDailyPanel), "DailyPanel/Window/Close"),

    AtHome("HomeSettings", OpenSettings, "SettingPanel/Window/Close"),
    AtHome("Account", OpenSettings, "AccountPanel/Window/Close", {"Account"}),
    AtHome("Cloud", OpenSettings, "CloudPanel/Window/Close", {"Account", "Services/Cloud"}),
    AtHome("UploadQuestion", OpenSettings, "Buttons/No", {"Account", "Services/Cloud", "Upload"}),
    AtHome("Privacy", OpenSettings, "Page/Window/OK", {"Account", "Services/Privacy"}),
    AtHome("Terms", OpenSettings, "Page/Window/OK", {"Account", "Services/Terms"}),
    AtHome("HealthyPlay", OpenSettings, "Page/Window/OK", {"Account", "Services/HealthyPlay"}),
    AtHome("Gift", Calling(GiftCodePanel::ShowGiftCode, {{ResType::Diamond, 50}, {ResType::Skin, 101}}), "Content/Get"),
    AtHome("Notice", Calling(DialogPanel::ShowDialogOK, "News", "All is well.", nullptr, true), "Buttons/OK"),

    {"Farm", "MergeScene", [](Started&) {}, nullptr, {"Home"}, {"H"}, {"Select"}},
    OnTheFarm("Wardrobe", OpenWardrobe, "SkinPanel/Window/Close"),
    OnTheFarm("SpecialSkins", OpenWardrobe, "SkinPanel/Window/Close", {"Tabs/Special"}),
    OnTheFarm("Wings", OpenWardrobe, "SkinPanel/Window/Close", {"Tabs/Wings"}),
    OnTheFarm("SwapEggs", AskToSwapEggs, "Content/No"),
    OnTheFarm("Recycle", AskToRecycle, "Content/No"),
    OnTheFarm(
        "NewSlime", [](Started& game) { game.world.Find<NewSkinPanel>(true)->ShowByLevel(6, 2); }, "Take"),
};

// Each row becomes a test of its own, named through NameOfScreen. GoogleTest wants these names to
// be unique and made of letters, digits and underscores, so keep to that when adding rows.
INSTANTIATE_TEST_SUITE_P(Home, Screens, testing::ValuesIn(HomeScreens), NameOfScreen);
