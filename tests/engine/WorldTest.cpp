/*
 * Checks how a component lives, is copied and goes, and how the world's clock behaves without the
 * focus. TestTop records its lifecycle calls, and the tests read that list, the references and the
 * clock between frames run by hand.
 */
#include <gtest/gtest.h>

#include "engine/core/World.h"

namespace {
struct Spin {
	int count = 3;
	float pause = 1.5f;
	FIELDS(count, pause)
};

class TestTop : public Component {
	COMPONENT(TestTop, Component)

public:
	std::vector<std::string> calls;
	void Faster(float by) { speed += by; }
	float speed = 90;
	Ref<TestTop> friendly;
	std::vector<Spin> spins;

private:
	void OnCreate() override { calls.push_back("create"); }
	void OnEnable() override { calls.push_back("enable"); }
	void OnStart() override { calls.push_back("start"); }
	void OnUpdate(float) override { calls.push_back("update"); }
	FIELDS(speed, friendly, spins)
	OPERATIONS(Faster)
};
REGISTER_COMPONENT(TestTop)
} // namespace

TEST(World, Smoke) {
	World w({});
	auto* o = w.Create("a");
	auto* s = o->AddComponent<TestTop>();
	Ref<TestTop> ref = s;
	s->spins.resize(2);
	s->friendly = s;
	auto* copy = w.Instantiate(*o)->GetComponent<TestTop>();
	// The original refers to itself, so the copy has to refer to the copy and not back.
	EXPECT_EQ(copy->friendly, copy);
	EXPECT_EQ(copy->spins.size(), 2u);
	w.Frame(0.016f);
	EXPECT_EQ(s->calls, (std::vector<std::string>{"create", "enable", "start", "update"}));
	s->Type().FindOperation("Faster")->call(*s, 10.0);
	EXPECT_EQ(s->speed, 100);
	w.Destroy(o);
	// Destroy takes effect in the next frame; until then the reference holds.
	EXPECT_TRUE(ref);
	w.Frame(0.016f);
	EXPECT_FALSE(ref);
	EXPECT_EQ(w.FindAll<TestTop>().size(), 1u);
}

TEST(World, StandsStillWithoutTheFocusAsSoonAsItsPauseIsSeen) {
	struct {
		float scale, passes; // of game time; s of real time
	} cases[] = {{1, 0}, {0, 0.5f}};
	// 40 frames are 2 s. At scale 1 no real time passes; at scale 0 about 0.5 s does before the
	// world stands still.
	for (auto& [scale, passes] : cases) {
		World w({});
		w.time.scale = scale;
		for (int time = 0; time < 2; time++) {
			double left = w.time.realNow;
			w.SetFocus(false);
			for (int i = 0; i < 40; i++) w.Frame(0.05f);
			EXPECT_NEAR(w.time.realNow - left, passes, 0.06);
			w.SetFocus(true);
		}
	}
}
