#include <benchmark/benchmark.h>

#include "bench/Frames.h"
#include "engine/app/App.h"
#include "engine/core/UsedMemory.h"
#include "game/farm/MergeControl.h"
#include "tests/play/FullScenes.h"

/// Buys as fast as the censer merges.
static void KeepFarmFull(World& w, MergeControl& farm) {
	if (farm.Slimes().size() < FarmCrowd) farm.AddNewSlime(w.random.Inclusive(1, 8));
}

static void FullFarm(benchmark::State& state) {
	World w({.assets = {AssetsFolder()}, .headless = true, .picture = false});
	MergeControl& farm = OpenFullFarm(w);
	MeasureFrames(state, w, 1 / 60.0f, [&] { KeepFarmFull(w, farm); });
	state.counters["target"] = 0.5;
}
BENCHMARK(FullFarm)->Unit(benchmark::kMillisecond)->Iterations(1200);

/// Memory after the first hour and after the eighth, in steps of a tenth of a second.
static void FarmForEightHours(benchmark::State& state) {
	World w({.assets = {AssetsFolder()}, .headless = true, .picture = false});
	MergeControl& farm = OpenFullFarm(w);
	auto playHours = [&](int hours) {
		for (int step = 0; step < hours * 36000; step++) {
			KeepFarmFull(w, farm);
			w.Frame(0.1f);
		}
		return double(UsedMemory()) / 1024;
	};
	for (auto _ : state) {
		state.counters["KB at 1 h"] = playHours(1);
		state.counters["KB at 8 h"] = playHours(7);
	}
}
BENCHMARK(FarmForEightHours)->Unit(benchmark::kSecond)->Iterations(1);
