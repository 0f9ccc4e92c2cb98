#include <benchmark/benchmark.h>

#include "engine/core/World.h"

namespace {
class Ticker : public Component {
	COMPONENT(Ticker, Component)

public:
	float speed = 1, at = 0;

private:
	void OnUpdate(float dt) override { at += speed * dt; }
	FIELDS(speed)
};
REGISTER_COMPONENT(Ticker)
class Plain : public Component {
	COMPONENT(Plain, Component)
	float size = 1;
	Ref<SceneObject> other;
	FIELDS(size, other)
};
REGISTER_COMPONENT(Plain)
Task Sleep() { co_await Seconds(1e9); }
} // namespace

static void UpdateComponents(benchmark::State& state) {
	World w({});
	for (int i = 0; i < 10000; i++) w.Create("o")->AddComponent<Ticker>();
	for (auto _ : state) w.Frame(0.001f);
}
BENCHMARK(UpdateComponents)->Unit(benchmark::kMillisecond);

static void CreateAndDestroy(benchmark::State& state) {
	World w({});
	auto* o = w.Create("root");
	o->AddComponent<Plain>();
	for (int i = 0; i < 2; i++) w.Create("child", o)->AddComponent<Plain>();
	for (auto _ : state) {
		for (int i = 0; i < 10000; i++) w.Destroy(w.Instantiate(*o));
		w.Frame(0.001f);
	}
}
BENCHMARK(CreateAndDestroy)->Unit(benchmark::kMillisecond);

static void WaitingTasks(benchmark::State& state) {
	World w({});
	for (int i = 0; i < 1000; i++) w.Run(Sleep());
	for (auto _ : state) w.Frame(0.001f);
}
BENCHMARK(WaitingTasks)->Unit(benchmark::kMillisecond);

static void RunningTweens(benchmark::State& state) {
	World w({});
	for (int i = 0; i < 1000; i++) w.tweens.Move(w.Create("o"), Vec3(9), 1e6f);
	for (auto _ : state) w.Frame(0.001f);
}
BENCHMARK(RunningTweens)->Unit(benchmark::kMillisecond);
