#pragma once
#include <functional>
#include <map>
#include <vector>

/// A small state machine: states and triggers are numbers of its owner, who also drives it.
class LightFsm {
public:
	using Tick = std::function<void(float dt)>;
	explicit LightFsm(int defaultState = 0, Tick before = {}, Tick after = {})
	    : CurrentState(defaultState), beforeUpdateCallback(std::move(before)), afterUpdateCallback(std::move(after)) {}

	LightFsm(LightFsm&&) = default;
	LightFsm& operator=(LightFsm&&) = default;

	struct StateInfo {
		std::function<void(int previous)> OnEnter;
		std::function<void(int next)> OnExit;
		std::function<void(float dt, float elapsed)> OnUpdate; // elapsed: s since it was entered
		Tick OnFixedUpdate;
		float TimeElapsed = 0;
	};

	int CurrentState;
	Tick beforeUpdateCallback, afterUpdateCallback;

	/// False, with a message, when the state is there already.
	bool AddState(int state, std::function<void(int)> onEnter = {}, std::function<void(int)> onExit = {},
	    std::function<void(float, float)> onUpdate = {}, Tick onFixedUpdate = {});
	bool RemoveState(int state);
	bool AddTransition(int from, int to, int triggerCode);
	/// From all states that are there by now.
	bool AddAnyToTransition(int to, int triggerCode);

	/// Takes the first transition that fits. True when there is one, even if it leads to where we are.
	bool TriggerEvent(int eventCode);
	bool SwitchToState(int state, bool forceSwitch = false);
	void Update(float dt);
	void FixedUpdate(float dt);

private:
	struct Transition {
		int from, to, code;
	};
	StateInfo* Find(int state);
	std::pair<const int, StateInfo>* lastFound_ = nullptr; // the same state is asked for frame after frame
	std::map<int, StateInfo> states_;
	std::vector<std::map<int, StateInfo>::node_type> removed_; // one of their calls may be running
	std::vector<Transition> transitions_;
};
