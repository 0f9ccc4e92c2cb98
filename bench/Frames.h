#pragma once
#include <benchmark/benchmark.h>

#include <algorithm>
#include <chrono>
#include <map>

#include "engine/core/World.h"

// For benchmarks of whole frames. All figures are milliseconds.

template <class Work>
double Milliseconds(Work&& work) {
	auto before = std::chrono::steady_clock::now();
	work();
	return std::chrono::duration<double, std::milli>(std::chrono::steady_clock::now() - before).count();
}

/// The best one tells most on a busy machine.
inline void Report(benchmark::State& state, std::vector<double> times) {
	std::sort(times.begin(), times.end());
	state.counters["best"] = times.front();
	state.counters["median"] = times[times.size() / 2];
	state.counters["99%"] = times[times.size() * 99 / 100];
}

/// Plays on and reports the frames' times, and what they are spent on. `before` belongs to each frame.
inline void MeasureFrames(benchmark::State& state, World& world, float dt, const std::function<void()>& before = [] {}) {
	std::vector<double> frames;
	for (auto _ : state) frames.push_back(Milliseconds([&] { before(), world.Frame(dt); }));
	Report(state, frames);

	using Clock = std::chrono::steady_clock;
	constexpr int Frames = 500;
	std::map<std::string, double> shares; // measured apart, since looking at the clock takes time too
	Clock::time_point last;
	world.meter = [&](const char* work) {
		std::chrono::duration<double, std::milli> spent = Clock::now() - last;
		shares[work] += spent.count();
		last = Clock::now();
	};
	for (int i = 0; i < Frames; i++) {
		before();
		last = Clock::now();
		world.Frame(dt);
	}
	world.meter = nullptr;
	for (auto& [work, time] : shares) state.counters[work] = time / Frames;
}
