#include <numeric>

#include "bench/Frames.h"
#include "engine/app/App.h"
#include "game/effects/Building.h"

/// The ten houses of the street are struck in one frame. The figures are of the steps from then until the last piece has
/// stopped tumbling.
static void TenHousesBreak(benchmark::State& state) {
	constexpr int Steps = 70;
	World w({.assets = {AssetsFolder()}, .headless = true, .picture = false});
	MakeEngineParts(w);
	std::vector<double> steps, blows;
	for (auto _ : state) {
		w.LoadScene("samples/street");
		for (int i = 0; i < 50; i++) w.Frame(0.02f);
		if (w.errorCount) return state.SkipWithError("the scene has errors");
		blows.push_back(Milliseconds([&] {
			for (Building* house : w.FindObject("Room/Houses")->GetAllInChildren<Building>())
				house->ChangeToPartBuildingWithRayCast(house->object->ToWorld({0, 1, -3}), 3, house->object->Forward(), 10);
		}));
		for (int i = 0; i < Steps; i++) steps.push_back(Milliseconds([&] { w.Frame(0.02f); }));
	}
	Report(state, steps);
	state.counters["mean"] = std::reduce(steps.begin(), steps.end()) / double(steps.size());
	state.counters["the blows"] = std::ranges::min(blows);
	state.counters["target"] = 1;
}
BENCHMARK(TenHousesBreak)->Unit(benchmark::kMillisecond)->Iterations(10);
