/*
 * Picks the object to outline: what the FollowCamera beside it follows, while the Camera beside it
 * is the active one.
 */
#include "engine/render/Silhouette.h"

#include "engine/render/Camera.h"

REGISTER_COMPONENT(Silhouette)

const SceneObject* Silhouette::Target() const {
	auto* follow = object->GetComponent<FollowCamera>();
	bool isShown = IsActive() && object->GetComponent<Camera>() == world->Get<Cameras>().Active();
	return follow && isShown ? follow->target.Get() : nullptr;
}
