#include <benchmark/benchmark.h>

#include <algorithm>
#include <chrono>
#include <map>

#include "engine/core/World.h"

/// One step of the scene samples/arena without drawing: 200 hunters on their ways, 300 shots, 100 triggers.
static void ArenaStep(benchmark::State& state) {
	using Clock = std::chrono::steady_clock;
	World w({.assets = {"assets"}, .headless = true, .picture = false});
	w.LoadScene("samples/arena");
	for (int i = 0; i < 500; i++) w.Frame(0.02f);
	if (w.errorCount) return state.SkipWithError("the scene has errors");

	std::vector<double> steps; // ms
	for (auto _ : state) {
		auto before = Clock::now();
		w.Frame(0.02f);
		steps.push_back(std::chrono::duration<double, std::milli>(Clock::now() - before).count());
	}
	std::sort(steps.begin(), steps.end());
	state.counters["median"] = steps[steps.size() / 2];
	state.counters["99%"] = steps[steps.size() * 99 / 100];
	auto& shots = w.FindObject("Shots")->Children();
	state.counters["shots"] = double(std::count_if(shots.begin(), shots.end(), [](auto* s) { return s->IsActive(); }));

	std::map<std::string, double> shares; // measured apart, since looking at the clock takes time too
	auto last = Clock::now();
	w.meter = [&](const char* work) {
		auto now = Clock::now();
		shares[work] += std::chrono::duration<double, std::milli>(now - last).count();
		last = now;
	};
	constexpr int Frames = 1000;
	for (int i = 0; i < Frames; i++) {
		last = Clock::now();
		w.Frame(0.02f);
	}
	for (auto& [work, time] : shares) state.counters[work] = time / Frames;
}
BENCHMARK(ArenaStep)->Unit(benchmark::kMillisecond)->Iterations(3000);
