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
	// The members have hooked their callbacks by now. Only the bindings go, so the references to
	// these actions hold.
	for (InputAction& chord : Debug.map.actions) chord.bindings.clear();
}

// Compares addresses: an action of the same name in another copy does not count.
bool GamePlayerInput::Contains(const InputAction& action) const {
	for (const InputMap& map : asset.maps)
		for (const InputAction& own : map.actions)
			if (&own == &action) return true;
	return false;
}
std::pair<InputAction*, int> GamePlayerInput::FindBinding(std::string_view path) {
	for (InputMap& map : asset.maps)
		for (InputAction& action : map.actions)
			for (size_t i = 0; i < action.bindings.size(); i++)
				if (action.bindings[i].path == path) return {&action, int(i)};
	return {nullptr, -1};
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
