/*
 * Invokes the calls for colliders on the chosen layers; others don't use up `once`, which counts
 * entry and exit apart.
 */
#include "engine/physics/TriggerVolume.h"

#include "engine/physics/Collider.h"

REGISTER_COMPONENT(TriggerVolume)

void TriggerVolume::OnTriggerEnter(Collider& other) {
	if (!layers.Has(other.object->Layer()) || (once && used_)) return;
	used_ = true;
	onEnter.Invoke(Ref<SceneObject>(other.object));
}
void TriggerVolume::OnTriggerExit(Collider& other) {
	if (!layers.Has(other.object->Layer()) || (once && left_)) return;
	left_ = true;
	onExit.Invoke(Ref<SceneObject>(other.object));
}
