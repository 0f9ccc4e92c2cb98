#pragma once
#include <algorithm>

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
		/// Null, with a message, when the file lacks it.
		InputAction* Find(std::string_view name);
	};
	/// A map that tells receivers of every phase of its actions. A receiver is taken off before it ends.
	template <class Receiver>
	struct MapFor : Map {
		using Map::Map;
		/// Once, however often it is added.
		void AddCallbacks(Receiver* receiver) {
			if (receiver && std::find(receivers_.begin(), receivers_.end(), receiver) == receivers_.end())
				receivers_.push_back(receiver);
		}
		void RemoveCallbacks(Receiver* receiver) { std::erase(receivers_, receiver); }
		/// In place of all others.
		void SetCallbacks(Receiver* receiver) {
			receivers_.clear();
			AddCallbacks(receiver);
		}

	protected:
		InputAction& Action(std::string_view name, void (Receiver::*method)(const InputContext&)) {
			auto tell = [this, method](const InputContext& context) {
				for (Receiver* receiver : std::vector(receivers_)) // one may take off the next
					if (std::count(receivers_.begin(), receivers_.end(), receiver)) (receiver->*method)(context);
			};
			InputAction* action = Find(name);
			if (!action) return none_;
			for (InputEvent* phase : {&action->started, &action->performed, &action->canceled}) phase->Add(tell);
			return *action;
		}

	private:
		std::vector<Receiver*> receivers_;
		InputAction none_; // stands in for what the file lacks
	};

	struct IPlayerInputActions {
		virtual ~IPlayerInputActions() = default;
		virtual void OnMove(const InputContext&) = 0;
		virtual void OnSwallow(const InputContext&) = 0;
		virtual void OnQuitControl(const InputContext&) = 0;
		virtual void OnAttack(const InputContext&) = 0;
		virtual void OnRun(const InputContext&) = 0;
		virtual void OnTowerMove(const InputContext&) = 0;
	};
	struct IUIActions {
		virtual ~IUIActions() = default;
		virtual void OnNavRight(const InputContext&) = 0;
		virtual void OnNavLeft(const InputContext&) = 0;
		virtual void OnSubmit(const InputContext&) = 0;
	};
	struct IMergeActions {
		virtual ~IMergeActions() = default;
		virtual void OnDrag(const InputContext&) = 0;
	};
	struct IDebugActions {
		virtual ~IDebugActions() = default;
		virtual void OnAddRes(const InputContext&) = 0;
		virtual void OnUnlockAll(const InputContext&) = 0;
		virtual void OnDebugShow(const InputContext&) = 0;
	};

	struct PlayerInputActions : MapFor<IPlayerInputActions> {
		using MapFor::MapFor;
		InputAction& Move = Action("Move", &IPlayerInputActions::OnMove);
		InputAction& Swallow = Action("Swallow", &IPlayerInputActions::OnSwallow);
		InputAction& QuitControl = Action("QuitControl", &IPlayerInputActions::OnQuitControl);
		InputAction& Attack = Action("Attack", &IPlayerInputActions::OnAttack);
		InputAction& Run = Action("Run", &IPlayerInputActions::OnRun);
		InputAction& TowerMove = Action("TowerMove", &IPlayerInputActions::OnTowerMove);
	};
	struct UIActions : MapFor<IUIActions> {
		using MapFor::MapFor;
		InputAction& NavRight = Action("NavRight", &IUIActions::OnNavRight);
		InputAction& NavLeft = Action("NavLeft", &IUIActions::OnNavLeft);
		InputAction& Submit = Action("Submit", &IUIActions::OnSubmit);
	};
	struct MergeActions : MapFor<IMergeActions> {
		using MapFor::MapFor;
		InputAction& Drag = Action("Drag", &IMergeActions::OnDrag);
	};
	/// Chords that grant things. They have no keys unless the game was started for a developer.
	struct DebugActions : MapFor<IDebugActions> {
		using MapFor::MapFor;
		InputAction& AddRes = Action("AddRes", &IDebugActions::OnAddRes);
		InputAction& UnlockAll = Action("UnlockAll", &IDebugActions::OnUnlockAll);
		InputAction& DebugShow = Action("DebugShow", &IDebugActions::OnDebugShow);
	};

	InputActions asset;
	PlayerInputActions PlayerInput{asset, "PlayerInput"};
	UIActions UI{asset, "UI"};
	MergeActions Merge{asset, "Merge"};
	DebugActions Debug{asset, "Debug"};

	void Enable() { asset.Enable(); }
	void Disable() { asset.Disable(); }
	InputAction* FindAction(std::string_view nameOrId) { return asset.Find(nameOrId); }
	/// It is one of this copy's own.
	bool Contains(const InputAction& action) const;
	/// The first action that a control drives, and the number of that binding in it; null and -1 when there is none.
	std::pair<InputAction*, int> FindBinding(std::string_view path);

	// Which devices belong together; null when the file lacks the scheme.
	const ControlScheme* AnyScheme() const { return Scheme("Any"); }
	const ControlScheme* GamepadScheme() const { return Scheme("Gamepad"); }
	const ControlScheme* KeyboardandMouseScheme() const { return Scheme("Keyboard and Mouse"); }
	const ControlScheme* TouchscreenScheme() const { return Scheme("Touchscreen"); }

private:
	const ControlScheme* Scheme(std::string_view name) const;
};
