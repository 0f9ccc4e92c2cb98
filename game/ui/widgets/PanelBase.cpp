/*
 * Each panel below a PanelManager is subscribed to the game manager's state changes when the
 * manager is created, switched-off ones included, and taken off again when it is destroyed. A
 * modal panel goes through Open and then Close or Drop, and isOpen_ and holdsPause_ keep each step
 * from taking effect twice. InTurn chains panels by hanging the next one on the close actions of
 * whichever panel holds the pause.
 */
#include "game/ui/widgets/PanelBase.h"

#include <algorithm>

#include "engine/ui/UiSystem.h"
#include "game/core/GameManager.h"
#include "game/core/sound/Sound2D.h"
#include "game/data/GameData.h"
#include "game/input/UIManager.h"

REGISTER_COMPONENT(PanelBase)
REGISTER_COMPONENT(PanelManager)
REGISTER_COMPONENT(HomePanel)
REGISTER_COMPONENT(ModalPanel)
REGISTER_COMPONENT(ResultPanel)

static bool IsInRound() {
	GameState state = GameManager::State();
	return state == GameState::Playing || state == GameState::Success || state == GameState::Fail;
}

void PanelBase::InitPanel() { GameManager::Instance()->OnGameStateChange.Add(this, &PanelBase::OnGameStateChange); }
void PanelBase::DestoryPanel() {
	// At the end of a scene the game manager may already be gone, so a null instance is skipped
	// here.
	if (auto* game = GameManager::Instance()) game->OnGameStateChange.Remove(this);
}

bool PanelBase::IsDecided() {
	auto hasBooked = [](PanelBase* panel) { return panel->HasBooked(); };
	return GameManager::IsOver() || std::ranges::any_of(World::Current()->FindAll<PanelBase>(true), hasBooked);
}

void PanelBase::Appear() {
	auto& ui = world->Get<UiSystem>();
	if (IsInRound() && !ui.IsAnswering()) ui.Rest();
	object->SetActive(true);
}

void PanelManager::OnCreate() {
	GameManager::Instance();
	for (PanelBase* panel : object->GetAllInChildren<PanelBase>(true)) panel->InitPanel();
}
void PanelManager::OnDestroy() {
	for (PanelBase* panel : object->GetAllInChildren<PanelBase>(true)) panel->DestoryPanel();
}

void HomePanel::OnGameStateChange(GameState state) {
	if (state == GameState::Playing) object->SetActive(false);
}

// ---- ModalPanel

void ModalPanel::Open(std::function<void()> closeAction) {
	// Stored before the open check, so a second Open still adds its action: two Opens with actions
	// and one Close run both, in that order.
	if (closeAction) closeActions_.push_back(std::move(closeAction));
	if (std::exchange(isOpen_, true)) return;
	if (pauseGame) HoldPause();
	if (SceneObject* canvas = object->Parent()) object->SetSiblingIndex(int(canvas->Children().size()) - 1);
	Appear();
	Sound2D::PlayEffect("Audio/UI/open");
	OnOpen();
}

// The actions are taken out first because Drop clears the list. They run after the pause is
// released, so an InTurn among them no longer finds this panel in its way.
void ModalPanel::Close() {
	auto actions = std::exchange(closeActions_, {}); // one of them may open it again
	Drop();
	for (auto& action : actions) action();
}

void ModalPanel::Drop() {
	closeActions_.clear();
	if (!std::exchange(isOpen_, false)) return;
	ReleasePause();
	object->SetActive(false);
	Sound2D::PlayEffect("Audio/UI/close");
	OnClose();
}

void ModalPanel::InTurn(std::function<void()> open) {
	// With A open and holding the pause, B and C both wait on A. When A closes, B opens; if B
	// pauses too, C finds it and waits on B. If the holder is dropped instead, those waiting on it
	// are dropped too.
	for (ModalPanel* panel : World::Current()->FindAll<ModalPanel>())
		if (panel->holdsPause_) return panel->closeActions_.push_back([open = std::move(open)] { InTurn(open); });
	open();
	if (GameManager::IsGamePause()) World::Current()->Get<UiSystem>().Rest(); // also after a tap on the one before
}

void ModalPanel::HoldPause() {
	// The flag pairs the calls: a panel pauses once however often it asks, and resumes only if it
	// paused.
	if (!std::exchange(holdsPause_, true)) GameManager::Instance()->GamePause();
}
void ModalPanel::ReleasePause() {
	if (!std::exchange(holdsPause_, false)) return;
	if (auto* game = GameManager::Instance()) game->GameResume();
}

// ---- ResultPanel

bool ResultPanel::IsLeft() {
	GameState state = GameManager::State();
	// Playing gives true and Fail false; Success gives true only in Potato.
	return state != GameState::Fail &&
	    (state != GameState::Success || GameData::CurrentGameType() == GameConstant::GameType::Potato);
}
// Other panels at or below this one's sort order are dropped, not closed, so their close actions
// don't run. Those above it stay open.
void ResultPanel::EndRun() {
	// It may end over a choice: from the pause, or after the last cheer.
	for (ModalPanel* panel : world->FindAll<ModalPanel>())
		if (panel != this && UISortOrder::Of(panel->object) <= UISortOrder::Of(object)) panel->Drop();
	// This has to come before the mode is cleared, since IsLeft reads it: afterwards a success in
	// Potato would no longer count as left.
	if (IsLeft()) HoldPause();
	GameData::SetCurrentGameType(GameConstant::GameType::None);
}
