/*
 * A state machine is driven by hand, and its callbacks write a log that shows their exact order.
 * States and transitions are added first; then Update, TriggerEvent and SwitchToState move the
 * machine. The later tests change the machine from within its own callbacks.
 */
#include "game/core/util/LightFsm.h"

#include <gtest/gtest.h>

TEST(LightFsm, WalksThroughItsStates) {
	enum { Idle = 1, Chase, Attack, Lose, See };
	std::string log;
	auto note = [&](std::string what) { return [&log, what](int other) { log += what + std::to_string(other) + " "; }; };
	LightFsm fsm(0, [&](float) { log += "("; }, [&](float) { log += ")"; });
	fsm.Update(1); // state 0 isn't there
	float elapsed = 0;
	fsm.AddState(Idle, note("idle from "), note("idle to "), [&](float, float e) { elapsed = e; });
	fsm.AddState(Chase, note("chase from "), note("chase to "));
	fsm.AddState(Attack);
	EXPECT_FALSE(fsm.AddState(Attack));
	EXPECT_TRUE(fsm.AddTransition(Idle, Chase, See));
	EXPECT_TRUE(fsm.AddTransition(Idle, Attack, See)); // never taken: the first one is
	EXPECT_FALSE(fsm.AddTransition(Idle, 9, See));
	// This works from every state, including Idle itself, where the event is accepted but neither
	// callback runs.
	EXPECT_TRUE(fsm.AddAnyToTransition(Idle, Lose));

	EXPECT_TRUE(fsm.SwitchToState(Idle));
	EXPECT_FALSE(fsm.SwitchToState(Idle));
	for (int i = 0; i < 3; i++) fsm.Update(0.5f);
	EXPECT_EQ(elapsed, 1.5f);
	EXPECT_TRUE(fsm.TriggerEvent(See));
	EXPECT_FALSE(fsm.TriggerEvent(See));
	EXPECT_TRUE(fsm.TriggerEvent(Lose));
	EXPECT_TRUE(fsm.TriggerEvent(Lose)); // it fits, though it leads nowhere new
	EXPECT_TRUE(fsm.SwitchToState(Idle, true));
	EXPECT_EQ(log, "idle from 0 ()()()idle to 2 chase from 1 chase to 1 idle from 2 idle to 1 idle from 1 ");
	fsm.Update(0.5f);
	// Entering Idle again by force restarted its elapsed time, which had reached 1.5.
	EXPECT_EQ(elapsed, 0.5f);
}

TEST(LightFsm, AStepEndsInTheStateInWhichItBegan) {
	int updates[3] = {};
	// This hook runs before the state's own update and switches in the middle of the step.
	LightFsm fsm(1, [&](float) { fsm.SwitchToState(2); });
	for (int state : {1, 2}) fsm.AddState(state, {}, {}, [&updates, state](float, float) { updates[state]++; });
	fsm.Update(0.1f);
	EXPECT_EQ(updates[1], 1);
	EXPECT_EQ(updates[2], 0);
}

TEST(LightFsm, AStateMayRemoveItself) {
	LightFsm fsm;
	auto held = std::make_shared<int>();
	std::weak_ptr<int> watched = held;
	// The callback is the only owner of held, so watched expires as soon as the callback is
	// destroyed.
	fsm.AddState(0, {}, {}, [&, held = std::move(held)](float, float) {
		// A local copy is needed because the captured references live in the callback, which
		// RemoveState might free.
		std::weak_ptr<int> alive = watched;
		EXPECT_TRUE(fsm.RemoveState(0));
		EXPECT_FALSE(alive.expired()) << "the call that is running was freed";
	});
	fsm.Update(1);
	EXPECT_FALSE(fsm.SwitchToState(0, true));
}
