#include "game/input/GamePlayerInput.h"

#include "engine/core/World.h"

namespace {
constexpr const char* ActionsPath = "Input/GamePlayerInput";

/// Stands in for what the file lacks; it has no keys.
template <class T>
T& Missing(std::string_view name) {
	LogError(std::string(ActionsPath) + ": there is no '" + std::string(name) + "'");
	return World::Current()->Get<T>();
}
} // namespace

GamePlayerInput::GamePlayerInput() : asset(OneAsset<InputActions>(ActionsPath)) {
	if (World::Current()->options.developer) return;
	for (InputAction& chord : Debug.map.actions) chord.bindings.clear();
}

GamePlayerInput::Map::Map(InputActions& all, std::string_view name)
    : map(all.FindMap(name) ? *all.FindMap(name) : Missing<InputMap>(name)) {}

InputAction& GamePlayerInput::Map::Action(std::string_view name) {
	InputAction* action = map.Find(name);
	return action ? *action : Missing<InputAction>(name);
}
