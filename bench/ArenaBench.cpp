#include "bench/Frames.h"
#include "engine/app/App.h"

/// One step of the scene samples/arena without drawing: 200 hunters on their ways, 300 shots, 100 triggers.
static void ArenaStep(benchmark::State& state) {
	World w({.assets = {"assets"}, .headless = true, .picture = false});
	MakeEngineParts(w);
	w.LoadScene("samples/arena");
	for (int i = 0; i < 500; i++) w.Frame(0.02f);
	if (w.errorCount) return state.SkipWithError("the scene has errors");

	MeasureFrames(state, w, 0.02f);
	auto& shots = w.FindObject("Shots")->Children();
	state.counters["shots"] = double(std::count_if(shots.begin(), shots.end(), [](auto* s) { return s->IsActive(); }));
}
BENCHMARK(ArenaStep)->Unit(benchmark::kMillisecond)->Iterations(3000);
