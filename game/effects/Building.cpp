#include "game/effects/Building.h"

#include "game/core/PoolManager.h"

REGISTER_COMPONENT(Building)

void Building::ChangeToPartBuilding() {
	if (!object->IsActive()) return;
	PoolManager::CreatePoolAsync(
	    breakEffect, nullptr, [at = object->Position()](SceneObject* debris) { debris->SetPosition(at); });
	object->SetActive(false);
	world->Destroy(object);
}
