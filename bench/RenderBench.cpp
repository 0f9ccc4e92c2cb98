#include <SDL.h>
#include <benchmark/benchmark.h>

#include <algorithm>
#include <ctime>

#include "bench/Frames.h"
#include "engine/app/App.h"
#include "engine/render/Gpu.h"
#include "engine/render/Light.h"
#include "engine/render/MeshShape.h"
#include "engine/render/Renderer.h"
#include "engine/render/Screen.h"
#include "game/homebase/rules/BuilderDataControl.h"

/// "all cores" is the least processor time of a picture: on a busy machine it tells most.
static void MeasurePictures(benchmark::State& state, World& w) {
	w.Get<Screen>().Pixels();
	std::vector<double> frames, allCores;
	for (auto _ : state) {
		w.time.now += 0.001; // else the last picture would be shown again
		std::clock_t before = std::clock();
		frames.push_back(Milliseconds([&] {
			w.Get<Renderer>().DrawNow();
			glFinish();
		}));
		allCores.push_back(double(std::clock() - before) * 1000 / CLOCKS_PER_SEC);
	}
	Report(state, frames);
	state.counters["all cores"] = *std::ranges::min_element(allCores);
}

/// 300 things of about a hundred triangles, all in sight, with shadows and outlines. Arguments: quality,
/// outline, shadows. A window without a graphics card has quality 0.
static void DrawMeshes(benchmark::State& state) {
	World::Options o;
	o.headless = true;
	World w(o);
	w.Create("Sun")->AddComponent<Sun>()->object->SetRotation(Euler({50, 40, 0}));
	auto* floor = w.Create("Floor")->AddComponent<MeshShape>();
	floor->size = {40, 0.1f, 30};
	constexpr Shape Kinds[] = {Shape::RoundBox, Shape::Sphere, Shape::Capsule, Shape::Cylinder, Shape::Drop, Shape::Ring};
	size_t triangles = 0;
	for (int i = 0; i < 300; i++) {
		auto* m = w.Create("o")->AddComponent<MeshShape>();
		m->shape = Kinds[i % 6];
		m->round = m->shape == Shape::RoundBox ? 0.3f : 0;
		m->color = {w.random.Value(), w.random.Value(), w.random.Value(), 1};
		m->size = Vec3(0.7f);
		m->object->SetPosition({float(i % 25) * 0.7f - 8.4f, 0.4f, float(i / 25) * 0.8f - 4});
		triangles += m->Shown().triangles.size() / 3;
	}
	auto& passes = w.Get<Renderer>().passes;
	passes.quality = int(state.range(0));
	passes.outline = state.range(1);
	passes.shadows = state.range(2);
	MeasurePictures(state, w);
	state.counters["triangles"] = double(triangles) / 300;
}
BENCHMARK(DrawMeshes)
    ->Unit(benchmark::kMillisecond)
    ->Args({2, 1, 1})
    ->Args({0, 1, 1})
    ->Args({0, 0, 1})
    ->Args({0, 0, 0})
    ->Iterations(60);

/// A scene with its interface, as a window without a graphics card draws it: a run's first room, and the full village.
static void DrawScene(benchmark::State& state, const char* scene) {
	SDL_SetHint(SDL_HINT_VIDEODRIVER, "offscreen");
	World w({.assets = {AssetsFolder()}});
	MakeEngineParts(w);
	for (auto& item : BuilderDataControl::Instance()->builderList) BuilderGameData::Instance().Unlock(item.builderItemType);
	w.LoadScene(scene);
	for (int i = 0; i < 120; i++) w.Frame(1 / 60.0f);
	MeasurePictures(state, w);
}
BENCHMARK_CAPTURE(DrawScene, room, "Endless")->Unit(benchmark::kMillisecond)->Iterations(60);
BENCHMARK_CAPTURE(DrawScene, village, "Mainbase")->Unit(benchmark::kMillisecond)->Iterations(60);
