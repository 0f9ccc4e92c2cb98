#include "game/input/GamePlayerInput.h"

#include "engine/core/World.h"

static constexpr const char* ActionsPath = "Input/GamePlayerInput";

static void ReportMissing(std::string_view name) {
	LogError(std::string(ActionsPath) + ": there is no '" + std::string(name) + "'");
}
/// An empty one stands in for a map that the file lacks.
static InputMap& MapOf(InputActions& all, std::string_view name) {
	if (InputMap* map = all.FindMap(name)) return *map;
	ReportMissing(name);
	return World::Current()->Get<InputMap>();
}

GamePlayerInput::GamePlayerInput() : asset(OneAsset<InputActions>(ActionsPath)) {
	if (World::Current()->options.developer) return;
	for (InputAction& chord : Debug.map.actions) chord.bindings.clear();
}

const ControlScheme* GamePlayerInput::Scheme(std::string_view name) const {
	for (const ControlScheme& scheme : asset.controlSchemes)
		if (scheme.name == name) return &scheme;
	return nullptr;
}

GamePlayerInput::Map::Map(InputActions& all, std::string_view name) : map(MapOf(all, name)) {}

InputAction* GamePlayerInput::Map::Find(std::string_view name) {
	InputAction* action = map.Find(name);
	if (!action) ReportMissing(name);
	return action;
}
