#pragma once
#include "engine/core/World.h"

/// What all singletons are, so that one which was placed in a scene can be found out.
struct AnySingleton {};

/// A manager of which there is one, reached from anywhere through `Instance()`:
///
///	class GameManager : public Singleton<GameManager> {
///		COMPONENT(GameManager, Singleton<GameManager>)
///
/// It is made at the first request and outlives scene changes. Don't place one in a scene: it would end with
/// the scene, and a type that ended once is gone until the program starts anew.
template <class T>
class Singleton : public Component, public AnySingleton {
public:
	/// Null once it has been destroyed, so at the end of the program too.
	static T* Instance() {
		World* world = World::Current();
		if (!world) return nullptr;
		State& state = world->Get<State>();
		if (state.quitting || (state.instance.Id() && !state.instance)) return nullptr;
		if (!state.instance) state.instance = world->Find<T>();
		if (!state.instance) {
			SceneObject* home = world->Create(std::string("(singleton) ") + T::StaticType().name);
			world->KeepAcrossScenes(home);
			state.instance = home->AddComponent<T>(); // its creation may ask for Instance() already
		}
		return state.instance;
	}

protected:
	void OnDestroy() override { world->Get<State>().quitting = true; }

private:
	struct State {
		Ref<T> instance;
		bool quitting = false;
	};
};
