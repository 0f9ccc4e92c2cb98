#pragma once
#include <cstdio>
#include <cstdlib>

#include "engine/app/App.h"
#include "tests/play/Autopilot.h"

/// Seeds above it play with lasting upgrades.
constexpr uint64_t FirstVeteran = 1000;

/// For a program that lets the autopilot play from a seed on its command line, and prints line by line what came of it.
inline World::Options TrialOptions(const char* seed, bool picture = false) {
	std::setvbuf(stdout, nullptr, _IOLBF, 0); // whole lines, for many of them print into one pipe
	World::Options options;
	options.assets = {AssetsFolder()};
	options.headless = true;
	options.seed = std::strtoull(seed, nullptr, 10);
	options.picture = picture;
	return WithClocksOfFrames(options);
}
