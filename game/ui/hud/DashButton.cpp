/*
 * Hands presses from fingers and keys alike to the joystick's control, and redraws the button each
 * frame from the steered body's wait and skill.
 */
#include "game/ui/hud/DashButton.h"

#include "engine/ui/Graphic.h"
#include "game/actors/PlayerBase.h"
#include "game/actors/PlayerContainer.h"
#include "game/core/GameManager.h"
#include "game/input/JoystickControl.h"
#include "game/input/UIManager.h"

REGISTER_COMPONENT(DashButton)

void DashButton::OnCreate() {
	ownColor_ = face->color;
	action.performed.Add(this, [this](const InputContext&) { Press(true); });
	action.canceled.Add(this, [this](const InputContext&) { Press(false); });
}

/// Below a panel the same keys press its buttons.
static bool HasInput() { return !GameManager::IsGamePause() && UIManager::TopOrder() == 0; }

void DashButton::Press(bool down) {
	auto* stick = JoystickControl::Instance();
	// A release goes through even during a pause or below a panel; otherwise IsRunPress would stay
	// true after a press that began before.
	if (!stick || (down && !HasInput())) return;
	stick->IsRunPress = down;
	stick->OnRun(down);
}

void DashButton::OnUpdate(float) {
	HasInput() ? action.Enable() : action.Disable();
	auto* party = PlayerContainer::Instance();
	PlayerBase* body = party ? party->ControlledPlayerBase.Get() : nullptr;
	float wait = body ? body->DashWaitLeft() : 0;
	if (coolDownImage) coolDownImage->SetFill(wait);
	face->color = body && body->HaveDashSkill() ? ownColor_ : unusableColor;
	// Pops just once, in the frame in which the wait falls to 0.
	if (wasWaiting_ && wait == 0) world->tweens.PunchScale(object, Vec3(0.12f), 0.2f, 1);
	wasWaiting_ = wait > 0;
}
