/*
 * Runs the pause, the page on what a run holds, and the ways out to the main base, the title and
 * out of the game. A way out picks a text that tells what leaving costs and hands the leaving
 * itself to a dialog as its action; where nothing is at stake any more, it may act at once. Tokens
 * are applied before the scene changes or the game is left. Whether a play is won, decided or
 * still open is asked afresh from the managers and the room, not kept in the panels.
 */
#include "game/ui/panels/PausePanel.h"

#include "engine/ui/Rect.h"
#include "engine/ui/UiSystem.h"
#include "engine/ui/Widgets.h"
#include "game/actors/PlayerContainer.h"
#include "game/core/GameManager.h"
#include "game/core/scenes/LoadingScene.h"
#include "game/core/scenes/SceneParts.h"
#include "game/core/util/Numbers.h"
#include "game/core/util/TavroUtils.h"
#include "game/data/GameData.h"
#include "game/data/TokenConfig.h"
#include "game/enemies/EnemyContainer.h"
#include "game/flow/endless/EndlessManager.h"
#include "game/flow/endless/EndlessProgressData.h"
#include "game/flow/panels/RunEndPanels.h"
#include "game/flow/rooms/RoomFixtures.h"
#include "game/flow/rules/StageControl.h"
#include "game/input/UIManager.h"
#include "game/modes/city/CrazyStageManager.h"
#include "game/run/rules/PlayerGameState.h"
#include "game/run/widgets/OfferCard.h"
#include "game/ui/panels/HomeBtn.h"
#include "game/ui/panels/SettingPanel.h"
#include "game/ui/panels/UIModelControl.h"
#include "game/ui/widgets/DialogPanel.h"
#include "game/ui/widgets/UiHelpers.h"

using namespace GameConstant;

REGISTER_COMPONENT(DetailItem)
REGISTER_COMPONENT(DetailPanel)
REGISTER_COMPONENT(DetailPanelBtn)
REGISTER_COMPONENT(PausePanel)
REGISTER_COMPONENT(PauseWhenAway)
REGISTER_COMPONENT(OptionPanel)

/// Nothing is left but the way home, by the rocket or the last portal: whoever takes another wins as well, unasked.
static bool IsWon() {
	// Endless runs have their own answer. Of the other types only MainStageNew can be won here,
	// and only in its last room: while more rooms follow or a stage is loading, a won room doesn't
	// count.
	GameType type = GameData::CurrentGameType();
	if (type == GameType::EndlessStage) return EndlessManager::IsWon();
	if (type != GameType::MainStageNew || StageControl::HasMoreRooms() || GameManager::IsStageLoading()) return false;
	auto* room = EnemyContainer::Instance();
	return room && room->IsWon();
}

/// A battle for the city that nobody tries again stays lost.
static bool IsBattleLost() {
	// Simulate is left out, so a lost battle of that kind gets the usual texts.
	return GameData::CurrentGameType() == GameType::CrazyStage && GameManager::State() == GameState::Fail &&
	    CrazyStageManager::Instance()->CrazyBattleMode != CrazyStageManager::Kind::Simulate;
}

/// The key of the text on what the player finds when he comes back to what he leaves now; `usually` is that of most places.
static const char* KeyOfWhatWaits(const char* usually) {
	// With the play decided or won there is nothing left to lose, so the special warnings below
	// are skipped.
	if (PanelBase::IsDecided() || IsWon()) return usually;
	switch (GameData::CurrentGameType()) {
		case GameType::EndlessStage:
			// In an endless run the warning depends on the level part: once it is finished, the
			// caller's usual text will do.
			return EndlessStageControl::Instance()->IsCurrentLevelPartFinish() ? usually : "DialogDesc:End";
		case GameType::MainStageNew: return StageControl::HasMoreRooms() ? "DialogDesc:HomeStage" : "DialogDesc:HomeLastRoom";
		case GameType::MainStage: return "DialogDesc:HomeChapter";
		default: return usually;
	}
}

/// A run that waits for the player keeps all but the body that he is in.
static bool LosesBody() {
	// Four things must hold together: a type of run that waits, a play not yet decided, a party,
	// and a body that is controlled now.
	GameType type = GameData::CurrentGameType();
	bool waits = type == GameType::EndlessStage || type == GameType::MainStageNew || type == GameType::Potato;
	auto* party = PlayerContainer::Instance();
	return waits && !PanelBase::IsDecided() && party && party->IsControlled();
}

static std::string WhatWaits(const char* usually) {
	// A lost city battle takes its text from CostOfGivingUp. Otherwise the chosen text is shown as
	// it is or, if a body is lost too, filled into the NoBody text.
	if (IsBattleLost()) return CostOfGivingUp();
	std::string text = TavroUtils::GetString(KeyOfWhatWaits(usually));
	return LosesBody() ? FillText(TavroUtils::GetString("DialogDesc:NoBody"), {text}) : text;
}

static void AskFirst(const char* title, const std::string& question, DialogPanel::Action action) {
	DialogPanel::ShowDialog(TavroUtils::GetString(title), question, std::move(action), true);
}

// ---- What the run holds

void DetailItem::OnUpdate(float) {
	// OnEnable only sets the flag, and the exchange clears it, so the lists are built once for
	// each time the page is enabled, in the next update.
	if (std::exchange(isStale_, false)) InitDetailItems(); // not while its parts are still being switched on
}

// Marks the chosen slot by comparing addresses, so exactly that one is lit even if two slots show
// the same item. Card and attributes exclude each other: an empty `what` hides the card.
void DetailItem::Describe(const LevelSlot& chosen, const OfferTeller& what) {
	for (LevelSlot* slot : object->GetAllInChildren<LevelSlot>()) slot->SetChosen(slot == &chosen);
	card->object->SetActive(bool(what));
	propsGo->SetActive(!what);
	if (what) card->Show(what);
}

// Fills the page anew from the run. Each slot gets a callback that describes it, and the hero's
// slot, which has no offer, is the one chosen at the start.
void DetailItem::InitDetailItems() {
	if (preview) preview->ShowModel(RoleType::Goobin, false);
	auto offer = [this](
	                 LevelSlot* slot, OfferTeller what) { slot->OnChoose(this, [this, slot, what] { Describe(*slot, what); }); };
	heroSlot->Show("", 0);
	offer(heroSlot, {});
	std::vector<HeldItem> items = TheRun().ItemDicts;
	// Wings are dropped from this copy, not from the run. The empty sign below looks at the copy
	// too, so a run that holds wings only still shows it.
	std::erase_if(items, [](auto& held) { return held.item->isWing; });
	Ui::FillList(*itemList.Get(), items, [&](SceneObject& row, const HeldItem& held) {
		row.GetComponent<LevelSlot>()->InitByItem(*held.item, held.count);
		// The offer is made only when the card asks for it; the lambda keeps the item, not the row
		// or the loop's reference.
		offer(row.GetComponent<LevelSlot>(), [item = held.item] { return Offer::Of(*item); });
	});
	Ui::FillList(*partnerList.Get(), TheRun().SlimeWeaponDataList, [&](SceneObject& row, auto& partner) {
		// The row's place among its siblings serves as the index of the partner, so the rows must
		// stand in the order of SlimeWeaponDataList.
		row.GetComponent<LevelSlot>()->InitByWeapon(size_t(row.SiblingIndex()));
		offer(row.GetComponent<LevelSlot>(),
		    [weapon = partner.weapon, level = TheRun().GetShownLevel(partner.weaponLevel)] { return Offer::Of(*weapon, level); });
	});
	emptyGo->SetActive(items.empty());
	Describe(*heroSlot, {});
}

// Does nothing if the panel is open already. The pause flag and the home button are set before
// Show, so that it opens with the values of this call.
void DetailPanel::Open(bool pause, bool withHome) {
	auto* panel = Ui::Panel<DetailPanel>("UI/Prefabs/DetailPanel");
	if (!panel || panel->IsOpen()) return;
	panel->pauseGame = pause;
	panel->homeBtn->SetActive(withHome);
	panel->Show();
}

/// What closes may have lain over a choice, which comes back: a second press isn't meant for that.
static void RestOverChoice() {
	if (UIManager::Instance()->HighestOrder() > 0) World::Current()->Get<UiSystem>().Rest();
}
void DetailPanel::OnClose() { RestOverChoice(); }

void DetailPanel::OnHomeClick() {
	// A won run needs no question: the panel closes and the state goes to Success, just as the
	// pause does it.
	if (IsWon()) return Close(), GameManager::Instance()->ChangeGameState(GameState::Success);
	bool isStage = GameData::CurrentGameType() == GameType::MainStageNew;
	std::string question = TavroUtils::GetString(isStage ? "DialogDesc:FinishStage" : "DialogDesc:Finish");
	// The panel may be closed or gone by the time the player answers, so the action holds a Ref
	// and checks it before it ends the run.
	AskFirst("DialogTitle:Finish", question, [self = Ref(this)] {
		if (!self || !self->IsOpen()) return;
		self->Close();
		GameManager::Instance()->ChangeGameState(GameState::Prepare);
		ShowResultPanel();
	});
}

// ---- The pause

void PausePanel::ClosePausePanel() {
	if (auto* panel = SceneInstance<PausePanel>()) panel->Close();
}

void PausePanel::OnCreate() {
	// Each tab switches its own page, so OnOpen needs only to turn a tab on.
	optionTab->onChange.Add(this, [this](bool on) { optionPanel->SetActive(on); });
	detailTab->onChange.Add(this, [this](bool on) { detailPanel->SetActive(on); });
}

void PausePanel::OnOpen() {
	const std::string& scene = world->ActiveScene();
	// These three scenes have a second page and open on it. Elsewhere the parent of the detail tab
	// is hidden, and the window shrinks to narrowWidth.
	bool isRun = scene == SCENE_MAINSTAGE_NEWSCENE || scene == SCENE_ENDLESS || scene == SCENE_POTATO;
	(isRun ? detailTab : optionTab)->SetOn(true);
	detailTab->object->Parent()->SetActive(isRun);
	if (!isRun) window->SetWidth(narrowWidth);
}

void PausePanel::OnClose() { RestOverChoice(); }

void PauseWhenAway::OnPause(bool paused) {
	// Coming back does nothing, for only `paused` leads on. It presses the button itself, so the
	// pause opens by the same path as for the player, and not in a room that is inactive or won.
	auto* room = EnemyContainer::Instance();
	if (paused && GameManager::IsRunning() && room && room->IsActive && !room->IsWon()) object->GetComponent<Button>()->Click();
}

// ---- The ways out

/// Below the pause: it has its own way home.
static bool IsResultShown() {
	// Panels inside the pause have a sort order as well, and are left out, or the pause would take
	// itself for the result.
	auto isOther = [](UISortOrder* panel) { return panel->sortOrder > 0 && !panel->object->GetInParents<PausePanel>(); };
	return PanelBase::IsDecided() && std::ranges::any_of(World::Current()->FindAll<UISortOrder>(), isOther);
}

void OptionPanel::OnEnable() {
	const std::string& scene = world->ActiveScene();
	Ui::Show(backTitleBtnGo, scene != SCENE_Title);
	// The way home is also hidden while a result lies below, since that one has its own.
	Ui::Show(backMainBaseBtnGo, MayGoHomeFrom(scene) && !IsResultShown());
}

bool OptionPanel::MayGoHomeFrom(std::string_view scene) {
	return scene != SCENE_Title && scene != SCENE_MAINBASE && scene != SCENE_LEARNING;
}

void OptionPanel::OpenSetting() {
	if (auto* settings = Ui::Panel<SettingPanel>("UI/Prefabs/SettingPanel")) settings->Show();
}

static void ClosePause() {
	// The settings may lie over the pause, so they are closed first if they are there.
	if (auto* settings = SceneInstance<SettingPanel>()) settings->Close();
	PausePanel::ClosePausePanel();
}

// The order of the cases matters. A decided play first closes the pause, then side modes go to
// AskToGiveUp, which shows the result; other decided types stop there. Next a won run finishes
// unasked, Potato asks and finishes, and the rest ask and leave.
void OptionPanel::AskForMainBase() {
	bool isDecided = PanelBase::IsDecided();
	if (isDecided) ClosePause(); // the way home leads through the result
	GameType type = GameData::CurrentGameType();
	for (GameType side :
	    {GameType::MainStage, GameType::SurviveStage, GameType::Race, GameType::Clean, GameType::Sweeping, GameType::CrazyStage})
		if (type == side) return AskToGiveUp();
	if (isDecided) return;
	auto finish = [] {
		ClosePause();
		GameManager::Instance()->ChangeGameState(GameState::Success);
	};
	if (IsWon()) return finish();
	if (type == GameType::Potato) return AskFirst("DialogTitle:Finish", TavroUtils::GetString("DialogDesc:Finish"), finish);
	// Tokens are applied before an endless run's data is cleared. That run doesn't wait for the
	// player, so its question below is the plain one and not that of WhatWaits.
	auto leave = [] {
		TokenGameData::ApplyTokenAdd();
		if (GameData::CurrentGameType() == GameType::EndlessStage) EndlessProgressData::ClearData();
		GoToMainBase();
	};
	if (type == GameType::MainStageNew) return AskFirst("DialogTitle:Home", WhatWaits("DialogDesc:Home"), leave);
	AskFirst("DialogTitle:Home", TavroUtils::GetString("DialogDesc:Home"), leave);
}

void OptionPanel::AskForTitle() {
	auto leave = [] {
		TokenGameData::ApplyTokenAdd();
		LoadingScene::GotoScene(SCENE_Title, SCENE_LOADINGSCENE);
	};
	// At the main base no run is open, so it leaves without a question.
	if (World::Current()->ActiveScene() == SCENE_MAINBASE) return leave();
	AskFirst("DialogTitle:Title", WhatWaits("DialogDesc:Title"), leave);
}

void OptionPanel::QuitGame() {
	// The same as for the title, with the tokens applied first, but the game itself is left.
	auto leave = [] {
		TokenGameData::ApplyTokenAdd();
		LeaveGame();
	};
	AskFirst("DialogTitle:End", WhatWaits("DialogDesc:End02"), leave);
}
