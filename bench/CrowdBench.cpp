/*
 * Measures a crowd of 200 animated walkers in two ways: the world's step without drawing, and the
 * drawing of the picture alone. Both build the same crowd through MakeCrowd and let it run for 100
 * frames before measuring, so that sparks and numbers are already about.
 */
#include "bench/Frames.h"
#include "engine/anim/Animator.h"
#include "engine/anim/FloatingText.h"
#include "engine/app/App.h"
#include "engine/render/Camera.h"
#include "engine/render/Gpu.h"
#include "engine/render/Particles.h"
#include "engine/render/Renderer.h"
#include "engine/render/Screen.h"

namespace {
/// Walks in a circle and is hit about once a second.
class CrowdWalker : public Component {
	COMPONENT(CrowdWalker, Component)

	void OnUpdate(float dt) override {
		// A quarter turn a second at 2 units a second closes a circle of radius 2 / (pi / 2),
		// about 1.3 units, every four seconds.
		Quat way = object->Rotation() * Euler({0, 90 * dt, 0});
		object->SetPose({object->Position() + way * Forward * (2 * dt), way});
		// The chance is dt itself, so the rate doesn't depend on the step: at 1/60 s about 200 /
		// 60, or 3.3 walkers, are hit in a frame.
		if (world->random.Value() > dt) return;
		object->GetInChildren<ParticleEffect>()->Play();
		FloatingText::Show(1, object->Position(), std::to_string(world->random.Int(5, 99)));
	}
};
REGISTER_COMPONENT(CrowdWalker)

/// What a large fight shows, without its rules: 200 figures with clips, bars, sparks and numbers, all in sight.
void MakeCrowd(World& w) {
	MakeEngineParts(w);
	SceneObject* camera = w.Create("Camera");
	camera->SetPose({{0, 22, -16}, Euler({52, 0, 0})});
	camera->AddComponent<Camera>();
	auto figures = w.assets.List("Prefabs/Figures/");
	for (int i = 0; i < 200; i++) {
		SceneObject* o = w.Create("Walker");
		o->SetPosition({float(i % 20) * 1.3f - 13, 0, float(i / 20) * 1.3f - 6});
		o->AddComponent<CrowdWalker>();
		SceneObject* figure = w.Instantiate(figures[size_t(i) % figures.size()], {o});
		// A second animator is not added to a prefab that brings its own.
		auto* animator = figure->GetComponent<Animator>() ? figure->GetComponent<Animator>() : figure->AddComponent<Animator>();
		animator->SetController("Animations/Body");
		animator->SetBool("Moving", true);
		w.Instantiate("Prefabs/Samples/Bar", {o});
		w.Create("Sparks", o)->AddComponent<ParticleEffect>()->bursts = {{0, 10}};
	}
	for (int i = 0; i < 100; i++) w.Frame(1 / 60.0f);
}
} // namespace

static void CrowdStep(benchmark::State& state) {
	World w({.assets = {AssetsFolder()}, .headless = true, .picture = false});
	MakeCrowd(w);
	MeasureFrames(state, w, 1 / 60.0f);
}
BENCHMARK(CrowdStep)->Unit(benchmark::kMillisecond)->Iterations(1000);

static void CrowdPicture(benchmark::State& state) {
	World w({.assets = {AssetsFolder()}, .headless = true});
	MakeCrowd(w);
	w.Get<Renderer>().passes.quality = 0;
	w.Get<Screen>().Pixels();
	std::vector<double> frames;
	for (auto _ : state) {
		// Stays outside Milliseconds, so the reported figures hold only the drawing.
		w.Frame(1 / 60.0f);
		frames.push_back(Milliseconds([&] {
			w.Get<Renderer>().DrawNow();
			// Waits until the drawing is complete, else only the handing over of commands would be
			// timed.
			glFinish();
		}));
	}
	Report(state, frames);
}
BENCHMARK(CrowdPicture)->Unit(benchmark::kMillisecond)->Iterations(40);
