/*
 * Pins down the order of work within one frame and what ends or holds back tasks, delayed calls
 * and tweens. The fixture owns a World with one object and one component; a test starts work
 * there, drives frames by hand and compares the text its callbacks left. Log() hands that text
 * over and empties it, so an expectation covers what came since the last one. Frame counts matter:
 * a tween's first step only starts it, and its time runs from the second.
 */
#include <gtest/gtest.h>

#include "tests/Content.h"

// What the engine promises about one frame, and about everything that waits in it.

namespace {
class TestOwner : public Component {
	COMPONENT(TestOwner, Component)
};
REGISTER_COMPONENT(TestOwner)

std::string* frameLog = nullptr;
// World parts and components reach the log through this global. frameLog must point at a live
// string before a frame runs with an Observer or a FrameTeller.
void Note(const std::string& what) { *frameLog += what + " "; }

struct Observer : WorldPart {
	void BeginFrame() override { Note("input"); }
	void PhysicsStep(float) override { Note("contacts"); }
	void Animate(float, float) override { Note("clips"); }
	void EndFrame() override { Note("endframe"); }
	void Draw() override { Note("picture"); }
};
// Destroys itself in its first late update, so a single frame shows its whole life. The removal is
// put off until after the end-of-frame waits.
class FrameTeller : public Component {
	COMPONENT(FrameTeller, Component)
	void OnStart() override { Note("start"); }
	void OnPhysicsStep(float) override { Note("step"); }
	void OnUpdate(float) override { Note("update"); }
	void OnLateUpdate(float) override {
		Note("late");
		world->Destroy(this);
	}
	void OnDestroy() override { Note("removal"); }
};
REGISTER_COMPONENT(FrameTeller)

class TestTicker : public Component {
	COMPONENT(TestTicker, Component)

public:
	int updates = 0;
	float passed = 0;

private:
	void OnUpdate(float dt) override {
		updates++;
		passed += dt;
	}
};
REGISTER_COMPONENT(TestTicker)

class Waiting : public testing::Test {
protected:
	std::string log; // outlives the world, whose farewells write into it
	// Members are built in this order, and the world makes object and owner, so it stands before
	// them.
	World w{{}};
	SceneObject* object = w.Create("object");
	TestOwner* owner = object->AddComponent<TestOwner>();
	/// Frames of a hundredth of a second.
	void Step(int frames = 1) {
		for (int i = 0; i < frames; i++) w.Frame(0.01f);
	}
	std::string Log() { return std::exchange(log, ""); }
};
} // namespace

TEST_F(Waiting, OneFrameHasItsOrder) {
	frameLog = &log;
	w.Get<Observer>();
	object->AddComponent<FrameTeller>();
	// Captures nothing: a coroutine copies its parameters into its own frame, while captures stay
	// in the lambda object and die with it.
	auto routine = [](const char* name, Wait wait) -> Task {
		co_await wait;
		Note(name);
	};
	w.Run(routine("physicsWait", NextPhysicsStep()));
	w.Run(routine("wait", NextFrame()));
	w.Run(routine("endWait", EndOfFrame()));
	w.After(object, 0, [] { Note("tween"); });
	// Two physics steps of 0.02 s fit in. The physics wait ends between them, after the contacts
	// of the first.
	w.Frame(0.04f);
	EXPECT_EQ(log,
	    "input start step contacts physicsWait step contacts update wait tween clips late endframe endWait removal picture ");
	log.clear();

	auto* off = object->AddComponent<FrameTeller>();
	// Runs among the tweens, after the update and before the late update. A frame of 0.001 s
	// brings no further physics step.
	w.After(object, 0, [off] { off->SetEnabled(false); });
	w.Frame(0.001f);
	EXPECT_EQ(log, "input start update clips endframe picture ") << "switched off in mid-frame, it has no late update";
}

TEST_F(Waiting, PhysicsStepsAreAFiftiethOfASecondTimesTheTimeScale) {
	struct Counter : WorldPart {
		std::vector<float> steps;
		void PhysicsStep(float dt) override { steps.push_back(dt); }
	};
	auto& counter = w.Get<Counter>();
	// A hundred frames are one real second. At scale 0.2 it still has 50 steps, each of 0.02 * 0.2
	// = 0.004 s of game time.
	for (float scale : {1.0f, 0.2f, 0.0f}) {
		counter.steps.clear();
		w.time.scale = scale;
		Step(100);
		EXPECT_NEAR(double(counter.steps.size()), scale > 0 ? 50 : 0, 1) << "as many in a slow second as in any other";
		for (float dt : counter.steps) EXPECT_FLOAT_EQ(dt, 0.02f * scale);
	}

	w.time.scale = 1;
	// Leaves a remainder for the slow frame. Were 0.015 s of game time cut into steps of 0.02 *
	// 0.01 = 0.0002 s, 75 would follow at once.
	w.Frame(0.015f);
	counter.steps.clear();
	w.time.scale = 0.01f;
	w.Frame(0.015f);
	EXPECT_LE(counter.steps.size(), 1u) << "what was left over at full speed is not caught up in tiny steps";

	counter.steps.clear();
	w.time.scale = 1;
	auto pause = [this]() -> Task {
		co_await NextPhysicsStep();
		w.time.scale = 0;
	};
	w.Run(pause());
	w.Frame(0.1f);
	EXPECT_EQ(counter.steps.size(), 1u) << "a pause that a step begins holds the frame's other steps";
}

TEST_F(Waiting, InAPauseUpdatesAndRealTimeGoOn) {
	auto* ticker = object->AddComponent<TestTicker>();
	auto routine = [](std::string& out, const char* name, Wait wait) -> Task {
		co_await wait;
		out += name;
	};
	w.time.scale = 0;
	w.Run(routine(log, "game wait ", Seconds(0.05)));
	w.Run(routine(log, "real wait ", RealSeconds(0.05)));
	w.After(object, 0.05f, [&] { log += "game call "; });
	w.After(object, 0.05f, [&] { log += "real call "; }).Real();
	// 0.1 s of real time but no game time, so the two game waits keep their full 0.05 s for later.
	Step(10);
	EXPECT_EQ(Log(), "real wait real call ");
	EXPECT_EQ(ticker->updates, 10);
	EXPECT_EQ(ticker->passed, 0);
	w.time.scale = 1;
	Step(10);
	EXPECT_EQ(Log(), "game wait game call ");
}

TEST_F(Waiting, ATweenWithoutEndStillGoesOnAfterDays) {
	int calls = 0;
	float swing = 0;
	w.tweens.Every(object, 4, [&] { calls++; });
	w.tweens.To(object, 0, 1, 2, [&](float at) { swing = at; }).Ease(Ease::Linear).Loops(-1, LoopKind::Yoyo);
	// Uses up the first step, which counts no time; otherwise the first hour would be lost.
	w.tweens.Step(0, 0);
	for (int hour = 0; hour < 240; hour++) w.tweens.Step(3600, 3600);
	EXPECT_EQ(std::exchange(calls, 0), 240 * 900);
	// Eleven seconds after 864000, which is a whole number of 4 s swings there and back. Calls
	// fall due at 4 and 8 s, and at 11 s the swing is halfway back, at 0.5. A float that had
	// summed up 864000 s could not take in 1/60 s: its neighbours lie 0.0625 apart.
	for (int frame = 0; frame < 11 * 60; frame++) w.tweens.Step(1 / 60.0f, 1 / 60.0f);
	EXPECT_EQ(calls, 2);
	EXPECT_NEAR(swing, 0.5, 0.01);
}

TEST_F(Waiting, ATaskWaitsForWhatItAsks) {
	// In which frame each wait ends that begins before the first one, or in the middle of it.
	bool ready = false;
	auto count = [this](int& frames, Wait wait) -> Task {
		co_await wait;
		frames = int(w.time.frame);
	};
	// The waits begin in the middle of frame 1. Its end is still to come, so that wait ends in 1.
	// Real time of 0.025 s needs three more frames of 0.01 s, 2 to 4. The condition is set just
	// before frame 6.
	struct Case {
		const char* name;
		std::function<Wait()> wait;
		int ended;
	} cases[] = {
	    {"next frame", [] { return NextFrame(); }, 2},
	    {"end of frame", [] { return EndOfFrame(); }, 1},
	    {"physics step", [] { return NextPhysicsStep(); }, 2},
	    {"game time", [] { return Seconds(0.025); }, 7}, // at half speed, from the end of frame 1
	    {"real time", [] { return RealSeconds(0.025); }, 4},
	    {"condition", [&ready] { return Until([&ready] { return ready; }); }, 6},
	};
	int ended[std::size(cases)] = {};
	w.time.scale = 0.5f;
	auto all = [&]() -> Task {
		for (size_t i = 0; i < std::size(cases); i++) w.Run(count(ended[i], cases[i].wait()));
		co_return;
	};
	w.After(object, 0, [&] { w.Run(all()); }); // within frame 1
	for (int frame = 1; frame <= 10; frame++) {
		if (frame == 6) ready = true;
		Step();
	}
	for (size_t i = 0; i < std::size(cases); i++) EXPECT_EQ(ended[i], cases[i].ended) << cases[i].name;
}

TEST(WaitingForAssets, EndsWhenTheyAreLoaded) {
	Content content{{"Thing.json", "{}"}};
	World w(content.Options());
	std::string log;
	auto routine = [](World& world, std::string& out, const char* path) -> Task {
		// Has to end for a missing asset as well, or the second task would hang.
		co_await AssetReady<Template>(path);
		out += world.assets.IsLoaded<Template>(path) ? "loaded " : "missing ";
	};
	w.Run(routine(w, log, "thing"));
	w.Run(routine(w, log, "nothing"));
	EXPECT_EQ(log, "");
	w.Frame(0.01f);
	EXPECT_EQ(log, "loaded missing ");

	// A path that is already loaded calls back before the call returns.
	Template* now = nullptr;
	w.assets.LoadLater<Template>("THING", [&](Template* t) { now = t; });
	EXPECT_NE(now, nullptr);
}

TEST_F(Waiting, ATaskEndsWithItsComponentOrBelongsToTheWorld) {
	auto forever = [this](std::string name) -> Task {
		for (;;) {
			log += name;
			co_await NextFrame();
		}
	};
	auto inner = [&](std::string name) -> Task { co_await forever(name); }; // tasks may wait for others
	owner->Run(inner("o"));
	w.Run(forever("w"));
	TaskHandle stopped = w.Run(forever("s"));
	Step();
	EXPECT_EQ(Log(), "owsows");
	w.tasks.Stop(stopped);
	owner->SetEnabled(false);
	owner->SetEnabled(true);
	Step(2);
	EXPECT_EQ(Log(), "ww") << "switching on again doesn't bring it back";

	owner->Run(forever("o"));
	object->SetActive(false);
	Step();
	EXPECT_EQ(Log(), "ow");
	object->SetActive(true);
	owner->Run(forever("o"));
	// The removal waits for the end of the frame: Run writes o, the first frame w and o, the other
	// two w alone.
	w.Destroy(object);
	Step(3);
	EXPECT_EQ(Log(), "owoww") << "once more in the frame that ends it";
	EXPECT_EQ(w.tasks.Count(), 1u);
}

TEST_F(Waiting, CallsAndTweensRunWhileTheirOwnerIsOffAndEndWithIt) {
	SceneObject* other = w.Create("other");
	for (SceneObject* o : {object, other}) {
		w.After(o, 0.025f, [this, o] { log += o->Name() + " "; });
		w.tweens.LocalMove(o, {1, 0, 0}, 0.05f);
		o->SetActive(false);
	}
	w.Destroy(other);
	Step(10);
	EXPECT_EQ(Log(), "object ");
	EXPECT_EQ(object->LocalPosition(), Vec3(1, 0, 0));
	EXPECT_EQ(w.tweens.Count(), 0u);

	// By owner and by name, to the end or not.
	auto started = [&](const char* id) -> Tween& {
		return w.tweens.To(object, 0, 1, 1, [this](float v) { log += v == 1 ? "end " : ""; }).Id(id).OnComplete([this] {
			log += "done ";
		});
	};
	started("a");
	started("b");
	Step();
	EXPECT_TRUE(w.tweens.IsRunning(object) && w.tweens.IsRunning("a"));
	// With true the tween jumps to its end value and reports completion; without, it just stops.
	w.tweens.Kill("a", true);
	EXPECT_EQ(Log(), "end done ");
	w.tweens.Kill(object);
	Step(2);
	EXPECT_EQ(Log(), "");
	EXPECT_FALSE(w.tweens.IsRunning(object));
}

TEST_F(Waiting, EveryTweenEndsWhereItShould) {
	constexpr float Length = 0.3f; // s
	Vec3 there(1, 2, 3), none(0);
	struct Case {
		const char* name;
		std::function<Tween&()> start;
		std::function<Vec3()> value;
		Vec3 end;
	} cases[] = {
	    {"move", [&]() -> Tween& { return w.tweens.Move(object, there, Length); }, [&] { return object->Position(); }, there},
	    {"scale", [&]() -> Tween& { return w.tweens.Scale(object, 3, Length); }, [&] { return object->LocalScale(); }, Vec3(3)},
	    {"turn", [&]() -> Tween& { return w.tweens.LocalRotate(object, {0, 450, 0}, Length); }, [&] { return object->Forward(); },
	        Right},
	    {"turn to", [&]() -> Tween& { return w.tweens.Rotate(object, Euler({0, 180, 0}), Length); },
	        [&] { return object->Forward(); }, -Forward},
	    {"punch", [&]() -> Tween& { return w.tweens.PunchScale(object, there, Length); }, [&] { return object->LocalScale(); },
	        Vec3(1)},
	    {"shake", [&]() -> Tween& { return w.tweens.ShakePosition(object, Length, there); }, [&] { return object->Position(); },
	        none},
	    {"jump", [&]() -> Tween& { return w.tweens.Jump(object, there, 5, 2, Length); }, [&] { return object->Position(); },
	        there},
	    {"path", [&]() -> Tween& { return w.tweens.Path(object, {{5, 0, 0}, there}, Length); },
	        [&] { return object->Position(); }, there},
	    {"fade", [&]() -> Tween& { return w.tweens.To(object, 1, 0, Length, [&](float v) { object->SetPosition(Vec3(v)); }); },
	        [&] { return object->Position(); }, none},
	};
	for (auto& c : cases) {
		// Several rows end at the same place, and without this the next would begin at its goal.
		object->SetPose({});
		object->SetLocalScale(Vec3(1));
		bool done = false, moved = false;
		c.start().OnComplete([&] { done = true; });
		for (int i = 0; i < 40 && !done; i++) {
			// 0.3 s are 30 frames and the first one only starts the tween, so 31 are needed and
			// one is to spare.
			EXPECT_LT(i, 32) << c.name << " takes too long";
			// Punch and shake end where they began, so the end value alone would also hold for a
			// tween that does nothing.
			moved |= Distance(c.value(), c.end) > 0.1f;
			Step();
		}
		EXPECT_TRUE(moved) << c.name;
		EXPECT_LT(Distance(c.value(), c.end), 1e-3f) << c.name;
	}
}

TEST_F(Waiting, EasesBeginAndEndAtTheEnds) {
	for (Ease ease : AllOf<Ease>()) {
		EXPECT_NEAR(Eased(ease, 0), 0, 1e-3) << ToText(ease);
		EXPECT_NEAR(Eased(ease, 1), 1, 1e-3) << ToText(ease);
	}
	EXPECT_LT(Eased(Ease::InBack, 0.3f), 0);
	EXPECT_GT(Eased(Ease::OutBack, 0.7f), 1);
	EXPECT_FLOAT_EQ(Eased(Ease::OutQuad, 0.5f), 0.75f);
	EXPECT_FLOAT_EQ(Eased(Ease::InOutSine, 0.5f), 0.5f);
}

TEST_F(Waiting, SequencesLoopsAndRepeats) {
	auto say = [this](const char* what) { return [this, what] { log += what; }; };
	// One pass takes 0.06 s: 0.02 s of waiting, then a move of 0.04 s with the joined scaling
	// beside its first half. The completion call comes once, after the second pass.
	w.tweens.Sequence(object)
	    .AppendInterval(0.02f)
	    .AppendCall(say("a"))
	    .Append(w.tweens.LocalMove(object, {2, 0, 0}, 0.04f).Ease(Ease::Linear))
	    .Join(w.tweens.Scale(object, 2, 0.02f))
	    .AppendCall(say("b"))
	    .Loops(2)
	    .OnComplete(say("!"));
	Step(2);
	EXPECT_EQ(Log(), "");
	// Five frames count as 0.04 s: the move is halfway at x = 1, the scaling done.
	Step(3);
	EXPECT_EQ(Log(), "a");
	EXPECT_NEAR(object->LocalPosition().x, 1, 0.01);
	EXPECT_NEAR(object->LocalScale().x, 2, 0.01);
	Step(3);
	EXPECT_EQ(Log(), "b");
	Step(10);
	EXPECT_EQ(Log(), "ab!");

	auto* swing = &w.tweens.To(object, 0, 1, 0.05f, [&](float v) { object->SetPosition(Vec3(v)); }).Ease(Ease::Linear);
	swing->Loops(-1, LoopKind::Yoyo);
	float low = 1, high = 0;
	for (int i = 0; i < 40; i++) {
		Step();
		low = std::min(low, object->Position().x);
		high = std::max(high, object->Position().x);
		// The first frames are left out, as the object stands at x = 2 from the sequence until the
		// tween writes.
		if (i > 1) EXPECT_LE(std::abs(object->Position().x - 0.5f), 0.501f);
	}
	EXPECT_LT(low, 0.15f);
	EXPECT_GT(high, 0.85f);
	w.tweens.Kill(object);

	w.tweens.Every(object, 0.02f, say("x"), 3);
	Step(20);
	EXPECT_EQ(Log(), "xxx");
	// One long frame catches up.
	w.tweens.Every(object, 0.02f, say("y"));
	Step();
	w.Frame(0.1f);
	EXPECT_EQ(Log(), "yyyyy");
}

TEST_F(Waiting, ATweenThatItsOwnCallEndsStaysEnded) {
	// Called with 0 at the start, then with a value above 0, where it kills its own tween in the
	// middle of a step.
	TweenRef tween = w.tweens.To(object, 0, 1, 0.1f, [&](float v) {
		log += "v";
		if (v > 0) w.tweens.Kill(object);
	});
	Step(5);
	EXPECT_EQ(Log(), "vv");
	EXPECT_FALSE(tween);
	tween.Kill(true); // harmless
	EXPECT_EQ(Log(), "");
	w.After(object, 0.01f, [&] {
		log += "call ";
		w.After(object, 0, [&] { log += "next "; });
	});
	Step(5);
	EXPECT_EQ(Log(), "call next ");
}

TEST_F(Waiting, WhatItsOwnCallKillsMakesNoFurtherCallInALongFrame) {
	auto kill = [this] {
		log += "kill ";
		w.tweens.Kill(object);
	};
	// Both calls fall due at 0.01 s, so the long frame reaches them together and has to notice the
	// kill between them.
	w.tweens.Sequence(object).AppendInterval(0.01f).AppendCall(kill).AppendCall([this] { log += "later "; });
	Step();
	w.Frame(0.1f);
	EXPECT_EQ(Log(), "kill ");
	w.tweens.Every(object, 0.02f, kill, 3);
	Step();
	w.Frame(0.1f);
	EXPECT_EQ(Log(), "kill ");

	// Completing is no such end: all that is left happens.
	w.tweens.Sequence(object).AppendInterval(1).AppendCall([this] { log += "a"; }).AppendCall([this] { log += "b"; }).Loops(2);
	w.tweens.Kill(object, true);
	EXPECT_EQ(Log(), "abab");
}

TEST_F(Waiting, NoTweenTouchesAnOwnerThatIsGone) {
	auto set = [this](float) { log += "set "; };
	SceneObject* coin = w.Create("coin");
	w.tweens.Sequence(object).Append(w.tweens.To(coin, 0, 1, 0.05f, set)).AppendCall([this] { log += "on"; });
	TweenRef byRef = w.tweens.To(coin, 0, 1, 1, set);
	w.tweens.To(coin, 0, 1, 1, set).Id("named");
	w.Destroy(coin);
	Step();
	Log();
	EXPECT_FALSE(byRef.IsRunning() || w.tweens.IsRunning("named"));
	// Even completion, which otherwise sets the end value, must not reach the owner any more.
	byRef.Kill(true);
	w.tweens.Kill("named", true);
	EXPECT_EQ(Log(), "");
	Step(10);
	EXPECT_EQ(Log(), "on") << "the sequence goes on without that part";
}

TEST_F(Waiting, ATaskOfAComponentThatIsOffDoesNotGoOn) {
	auto later = [this](const char* what) -> Task {
		co_await NextFrame();
		log += what;
	};
	object->SetActive(false); // as what waits in a pool, after its creation has run
	// Falls due while its owner is off and is dropped; switching on later doesn't revive it.
	owner->Run(later("off"));
	Step(2);
	owner->Run(later("just in time"));
	object->SetActive(true);
	Step(2);
	EXPECT_EQ(Log(), "just in time");
}

TEST_F(Waiting, AWaitThatBeginsInAFrameDoesNotEndAtOnce) {
	auto note = [this](Wait wait) -> Task {
		co_await wait;
		log += std::to_string(w.time.frame) + " ";
	};
	auto inStep = [&]() -> Task {
		co_await NextPhysicsStep();
		// The phase for next-frame waits comes later in this same frame, and yet this wait has to
		// last until frame 2.
		w.Run(note(NextFrame()));
		w.Run(note(NextPhysicsStep()));
	};
	w.Run(inStep());
	w.Frame(0.02f);
	EXPECT_EQ(Log(), "");
	w.Frame(0.02f);
	EXPECT_EQ(Log(), "2 2 ");
}

TEST_F(Waiting, TweensAreDelayedHeldPlayedAgainAndKilledWithTheirFamily) {
	float value = -1;
	TweenRef tween = w.tweens.To(owner, 0, 10, 0.1f, [&](float v) { value = v; }).Ease(Ease::Linear).Delay(0.045f).Keep();
	Step(5);
	EXPECT_EQ(value, -1);
	// Eight frames count as 0.07 s; less the delay that is 0.025 s of 0.1 s, a quarter of the way
	// to 10.
	Step(3);
	EXPECT_NEAR(value, 2.5, 0.01);
	tween->Pause();
	Step(3);
	EXPECT_NEAR(value, 2.5, 0.01);
	tween->Play();
	Step(20);
	EXPECT_EQ(value, 10);
	ASSERT_TRUE(tween);
	tween->Restart();
	// The delay applies again, but a restarted tween counts from its first frame: 0.07 - 0.045 =
	// 0.025 s.
	Step(7);
	EXPECT_NEAR(value, 2.5, 0.01);

	TweenRef below = w.tweens.Scale(w.Create("child", object), 2, 1), beside = w.tweens.Scale(w.Create("other"), 2, 1);
	w.tweens.KillWithin(*object);
	EXPECT_FALSE(tween || below);
	EXPECT_TRUE(beside);
}

TEST_F(Waiting, JumpsAndPathsTakeTheirWay) {
	SceneObject* walker = w.Create("walker");
	w.tweens.Jump(object, {4, 0, 0}, 3, 1, 0.2f);
	w.tweens.Path(walker, {{2, 0, 2}, {4, 0, 0}}, 0.2f).Ease(Ease::Linear);
	// Eleven frames count as 0.1 s, half of each way: the top of the jump, and the middle point of
	// two equally long legs.
	Step(11);
	EXPECT_LT(Distance(object->Position(), {2, 3, 0}), 0.01f);
	EXPECT_LT(Distance(walker->Position(), {2, 0, 2}), 0.01f);
}
