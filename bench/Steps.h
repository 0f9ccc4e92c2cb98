#pragma once
#include <benchmark/benchmark.h>

#include <algorithm>
#include <ctime>
#include <map>

#include "engine/core/World.h"

/// Times a world's steps of 0.02 s, each with what `before` does for it, and reports in ms the median, the slowest but one in
/// a hundred, and what the time goes to.
inline void MeasureSteps(benchmark::State& state, World& world, const std::function<void()>& before = [] {}) {
	auto now = [] { // ms that this thread has worked: other programs don't count
		timespec t;
		clock_gettime(CLOCK_THREAD_CPUTIME_ID, &t);
		return double(t.tv_sec) * 1e3 + double(t.tv_nsec) / 1e6;
	};
	std::vector<double> steps;
	for (auto _ : state) {
		double began = now();
		before();
		world.Frame(0.02f);
		steps.push_back(now() - began);
	}
	std::sort(steps.begin(), steps.end());
	state.counters["median"] = steps[steps.size() / 2];
	state.counters["99%"] = steps[steps.size() * 99 / 100];

	std::map<std::string, double> shares; // measured apart, since looking at the clock takes time too
	double last = 0;
	world.meter = [&](const char* work) {
		double then = std::exchange(last, now());
		shares[work] += last - then;
	};
	constexpr int Frames = 1000;
	for (int i = 0; i < Frames; i++) {
		before();
		last = now();
		world.Frame(0.02f);
	}
	world.meter = nullptr;
	for (auto& [work, time] : shares) state.counters[work] = time / Frames;
}
