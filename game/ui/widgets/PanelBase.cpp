#include "game/ui/widgets/PanelBase.h"

#include "game/core/GameManager.h"
#include "game/core/sound/Sound2D.h"

REGISTER_COMPONENT(PanelBase)
REGISTER_COMPONENT(PanelManager)
REGISTER_COMPONENT(HomePanel)
REGISTER_COMPONENT(ModalPanel)

void PanelBase::InitPanel() { GameManager::Instance()->OnGameStateChange.Add(this, &PanelBase::OnGameStateChange); }
void PanelBase::DestoryPanel() {
	if (auto* game = GameManager::Instance()) game->OnGameStateChange.Remove(this);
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
	if (closeAction) closeActions_.push_back(std::move(closeAction));
	if (std::exchange(isOpen_, true)) return;
	holdsPause_ = pauseGame;
	if (holdsPause_) GameManager::Instance()->GamePause();
	if (SceneObject* canvas = object->Parent()) object->SetSiblingIndex(int(canvas->Children().size()) - 1);
	object->SetActive(true);
	Sound2D::PlayEffect("Audio/UI/open");
	OnOpen();
}

void ModalPanel::Close() {
	if (!std::exchange(isOpen_, false)) return;
	ReleasePause();
	object->SetActive(false);
	Sound2D::PlayEffect("Audio/UI/close");
	auto actions = std::exchange(closeActions_, {}); // one of them may open it again
	OnClose();
	for (auto& action : actions) action();
}

void ModalPanel::ReleasePause() {
	if (!std::exchange(holdsPause_, false)) return;
	if (auto* game = GameManager::Instance()) game->GameResume();
}
