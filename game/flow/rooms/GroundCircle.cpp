#include "game/flow/rooms/GroundCircle.h"

#include "engine/physics/Collider.h"
#include "game/actors/PlayerBase.h"
#include "game/core/GameApplication.h"

REGISTER_COMPONENT(BaseTriggerNew)

void BaseTriggerNew::OnTriggerEnter(Collider& other) {
	if (!other.GetComponent<PlayerBase>()) return;
	triggered_ = true;
	if (b_Haptic) GameApplication::Instance()->TapticImpact(VTApplication::TapticImpactType::Light);
	Triggered();
}
void BaseTriggerNew::OnTriggerExit(Collider& other) {
	if (other.GetComponent<PlayerBase>() && std::exchange(triggered_, false)) TriggerOff();
}
