#pragma once
#include "engine/input/InputAction.h"

/// The game's actions, for code that listens to them: `input.Merge.Drag.started.Add(this, ...)`. Each user has a copy of
/// its own, and switches its maps on and off without touching anybody else's.
class GamePlayerInput {
public:
	GamePlayerInput();
	GamePlayerInput(const GamePlayerInput&) = delete;

	/// What all maps can do.
	struct Map {
		InputMap& map;
		void Enable() { map.Enable(); }
		void Disable() { map.Disable(); }
		bool IsEnabled() const { return map.IsEnabled(); }

	protected:
		friend class GamePlayerInput;
		Map(InputActions& all, std::string_view name);
		InputAction& Action(std::string_view name);
	};
	struct PlayerInputActions : Map {
		using Map::Map;
		InputAction &Move = Action("Move"), &Swallow = Action("Swallow"), &QuitControl = Action("QuitControl"),
		            &Attack = Action("Attack"), &Run = Action("Run"), &TowerMove = Action("TowerMove");
	};
	struct UIActions : Map {
		using Map::Map;
		InputAction &NavRight = Action("NavRight"), &NavLeft = Action("NavLeft"), &Submit = Action("Submit");
	};
	struct MergeActions : Map {
		using Map::Map;
		InputAction& Drag = Action("Drag");
	};
	/// Chords that grant things. They have no keys unless the game was started for a developer.
	struct DebugActions : Map {
		using Map::Map;
		InputAction &AddRes = Action("AddRes"), &UnlockAll = Action("UnlockAll"), &DebugShow = Action("DebugShow");
	};

	InputActions asset;
	PlayerInputActions PlayerInput{asset, "PlayerInput"};
	UIActions UI{asset, "UI"};
	MergeActions Merge{asset, "Merge"};
	DebugActions Debug{asset, "Debug"};

	void Enable() { asset.Enable(); }
	void Disable() { asset.Disable(); }
};
