/*
 * Remembers one application per world: OnCreate registers it, Instance returns or creates it, and
 * OnStart launches the startup task.
 */
#include "game/core/GameApplication.h"

#include "engine/render/Screen.h"

REGISTER_COMPONENT(GameApplication)

namespace {
struct Registered {
	Ref<GameApplication> application;
};
Ref<GameApplication>& TheApplication() { return World::Current()->Get<Registered>().application; }
} // namespace

GameApplication* GameApplication::Instance() {
	if (GameApplication* there = TheApplication()) return there;
	return World::Current()->Create("GameApplication")->AddComponent<GameApplication>();
}

void GameApplication::OnCreate() {
	// Comes first so that an Instance call in the steps below finds this object.
	TheApplication() = this;
	VTApplication::OnCreate();
	world->Get<Screen>().frameRate = 60;
	Login();
}

void GameApplication::OnStart() { Run(DelayStartGame()); }
