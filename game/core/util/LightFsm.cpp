/*
 * Keeps the states in a map and the transitions in a list that is searched in the order of adding.
 * A trigger looks for a transition out of the current state and hands its target to SwitchToState,
 * which runs the exit and enter calls. These calls may change the machine themselves, so the code
 * relies on map nodes that stay where they are.
 */
#include "game/core/util/LightFsm.h"

#include "engine/core/Log.h"

LightFsm::StateInfo* LightFsm::Find(int state) {
	// Adding states doesn't move a map's nodes, so the pointer lasts until RemoveState clears it.
	// A miss is stored as null and searched again, so a state added later is found.
	if (!lastFound_ || lastFound_->first != state) {
		auto it = states_.find(state);
		lastFound_ = it == states_.end() ? nullptr : &*it;
	}
	return lastFound_ ? &lastFound_->second : nullptr;
}

bool LightFsm::AddState(int state, std::function<void(int)> onEnter, std::function<void(int)> onExit,
    std::function<void(float, float)> onUpdate, Tick onFixedUpdate) {
	bool added =
	    states_
	        .try_emplace(state, StateInfo{std::move(onEnter), std::move(onExit), std::move(onUpdate), std::move(onFixedUpdate)})
	        .second;
	if (!added) LogError("不能重复添加状态" + std::to_string(state) + "行为");
	return added;
}
bool LightFsm::RemoveState(int state) {
	lastFound_ = nullptr;
	if (!states_.contains(state)) return false;
	removed_.push_back(states_.extract(state));
	return true;
}

bool LightFsm::AddTransition(int from, int to, int triggerCode) {
	if (!Find(from) || !Find(to)) return false;
	transitions_.push_back({from, to, triggerCode});
	return true;
}
bool LightFsm::AddAnyToTransition(int to, int triggerCode) {
	if (!Find(to)) return false;
	for (auto& state : states_) transitions_.push_back({state.first, to, triggerCode});
	return true;
}

bool LightFsm::TriggerEvent(int eventCode) {
	for (const Transition& t : transitions_)
		if (t.code == eventCode && t.from == CurrentState) {
			// The search must end here: the calls made by the switch may add transitions and so
			// move the list under t.
			SwitchToState(t.to);
			return true;
		}
	return false;
}

bool LightFsm::SwitchToState(int state, bool forceSwitch) {
	StateInfo* next = Find(state);
	if (!next || (state == CurrentState && !forceSwitch)) return false;
	// OnExit still sees the old CurrentState. A current number without a state is simply left
	// without a call.
	if (StateInfo* now = Find(CurrentState); now && now->OnExit) now->OnExit(state);
	int previous = CurrentState;
	CurrentState = state;
	next->TimeElapsed = 0;
	if (next->OnEnter) next->OnEnter(previous);
	return true;
}

void LightFsm::Update(float dt) {
	StateInfo* now = Find(CurrentState); // also when the first callback changes the state
	if (!now) return;
	if (beforeUpdateCallback) beforeUpdateCallback(dt);
	now->TimeElapsed += dt;
	if (now->OnUpdate) now->OnUpdate(dt, now->TimeElapsed);
	if (afterUpdateCallback) afterUpdateCallback(dt);
}
void LightFsm::FixedUpdate(float dt) {
	StateInfo* now = Find(CurrentState);
	if (now && now->OnFixedUpdate) now->OnFixedUpdate(dt);
}
