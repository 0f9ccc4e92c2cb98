/*
 * Measures the engine's basic costs one by one: updates, creation and destruction, waiting tasks,
 * tweens, the start of the game and scene changes. The small cases fill a bare world with many
 * things of one kind and time whole frames of it, while the last two run the engine's parts with
 * real scenes.
 */
#include <benchmark/benchmark.h>

#include "engine/app/App.h"
#include "tests/Content.h"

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
	Content content{{"Thing.json", R"({"Plain": {"other": "Left"}, "children": {
		"Left": {"Plain": {"size": 2}}, "Right": {"Plain": {"other": "/"}}}})"}};
	World w(content.Options());
	// Loaded once before the loop, so reading the file is not in the figures.
	const Template* o = w.assets.Load<Template>("Thing");
	for (auto _ : state) {
		// A copy is a root with two children, so a round makes and destroys 30,000 objects.
		for (int i = 0; i < 10000; i++) w.Destroy(w.Instantiate(*o));
		w.Frame(0.001f);
	}
}
BENCHMARK(CreateAndDestroy)->Unit(benchmark::kMillisecond);

static void WaitingTasks(benchmark::State& state) {
	World w({});
	// A sleep of 1e9 s outlasts the run, so all thousand tasks are still waiting in every measured
	// frame.
	for (int i = 0; i < 1000; i++) w.Run(Sleep());
	for (auto _ : state) w.Frame(0.001f);
}
BENCHMARK(WaitingTasks)->Unit(benchmark::kMillisecond);

static void RunningTweens(benchmark::State& state) {
	World w({});
	// At 0.001 s a frame, a tween of 1e6 s would need a billion frames to end, so the load stays
	// constant.
	for (int i = 0; i < 1000; i++) w.tweens.Move(w.Create("o"), Vec3(9), 1e6f);
	for (auto _ : state) w.Frame(0.001f);
}
BENCHMARK(RunningTweens)->Unit(benchmark::kMillisecond);

/// From nothing to the first frame of the title, with fresh saves and without the window.
static void StartToTitle(benchmark::State& state) {
	for (auto _ : state) {
		// Declared before the world, so the folder is removed only after the world that uses it is
		// gone.
		TempFolder saves;
		World w({.assets = {AssetsFolder()}, .dataDir = saves.path, .headless = true, .picture = false});
		MakeEngineParts(w);
		w.LoadScene("Application");
		// Gives up after 600 frames, ten seconds of game time, so a start that hangs ends in an
		// error instead of an endless loop.
		for (int i = 0; i < 600 && w.ActiveScene() != "Title"; i++) w.Frame(1 / 60.0f);
		if (w.ActiveScene() != "Title") state.SkipWithError("the title never came");
	}
}
BENCHMARK(StartToTitle)->Unit(benchmark::kMillisecond);

/// Leaving a scene and entering it again, up to its first frame.
static void SceneChange(benchmark::State& state, const char* scene) {
	// One world serves all rounds: the first enters the scene from an empty world, and later ones
	// also have to leave it.
	World w({.assets = {AssetsFolder()}, .headless = true, .picture = false});
	MakeEngineParts(w);
	for (auto _ : state) {
		w.LoadScene(scene);
		w.Frame(1 / 60.0f);
	}
}
BENCHMARK_CAPTURE(SceneChange, arena, "samples/arena")->Unit(benchmark::kMillisecond);
BENCHMARK_CAPTURE(SceneChange, Endless, "Endless")->Unit(benchmark::kMillisecond);
