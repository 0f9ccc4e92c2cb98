#pragma once
#include "engine/core/World.h"

/// The one T of the loaded scenes, also when it is switched off; null when there is none. For what belongs to a
/// scene, in contrast to a Singleton.
template <class T>
T* SceneInstance() {
	struct Kept {
		Ref<T> instance;
	};
	World* world = World::Current();
	if (!world) return nullptr;
	Kept& kept = world->Get<Kept>();
	if (!kept.instance) kept.instance = world->Find<T>(true);
	return kept.instance;
}
