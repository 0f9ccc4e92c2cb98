#include <gtest/gtest.h>

#include "engine/core/World.h"

namespace {
struct Wave {
	int count = 3;
	float pause = 1.5f;
	FIELDS(count, pause)
};

class Spinner : public Component {
	COMPONENT(Spinner, Component)

public:
	std::vector<std::string> calls;
	void Faster(float by) { speed += by; }
	float speed = 90;
	Ref<Spinner> friendly;
	std::vector<Wave> waves;

private:
	void OnCreate() override { calls.push_back("create"); }
	void OnEnable() override { calls.push_back("enable"); }
	void OnStart() override { calls.push_back("start"); }
	void OnUpdate(float) override { calls.push_back("update"); }
	FIELDS(speed, friendly, waves)
	OPERATIONS(Faster)
};
REGISTER_COMPONENT(Spinner)
} // namespace

TEST(World, Smoke) {
	World w({});
	auto* o = w.Create("a");
	auto* s = o->AddComponent<Spinner>();
	Ref<Spinner> ref = s;
	s->waves.resize(2);
	s->friendly = s;
	auto* copy = w.Instantiate(*o)->GetComponent<Spinner>();
	EXPECT_EQ(copy->friendly, copy);
	EXPECT_EQ(copy->waves.size(), 2u);
	w.Frame(0.016f);
	EXPECT_EQ(s->calls, (std::vector<std::string>{"create", "enable", "start", "update"}));
	s->Type().FindOperation("Faster")->call(*s, 10.0);
	EXPECT_EQ(s->speed, 100);
	w.Destroy(o);
	EXPECT_TRUE(ref);
	w.Frame(0.016f);
	EXPECT_FALSE(ref);
	EXPECT_EQ(w.FindAll<Spinner>().size(), 1u);
}
