/*
 * Times one changed key and a full save, with the store filled beforehand.
 */
#include <benchmark/benchmark.h>

#include "engine/core/World.h"
#include "game/core/save/GamePlayerPrefs.h"
#include "tests/TempFolder.h"

/// A long-played game: 2,000 keys and 200 KB of records, written whole to the disk.
static void WriteTheSaveFile(benchmark::State& state) {
	// Must outlive the world that saves into it, hence declared first.
	TempFolder folder;
	World w({.dataDir = folder.path});
	for (int i = 0; i < 2000; i++) GamePlayerPrefs::SetInt("some key of the game " + std::to_string(i), i);
	// The 31 characters are repeated 646 times, which gives 20,026 for each of the ten records.
	std::string record;
	while (record.size() < 20'000) record += R"({"slimeLevel":12,"name":"goo"},)";
	for (int i = 0; i < 10; i++) GamePlayerPrefs::SetString("record" + std::to_string(i), record);
	for (auto _ : state) {
		GamePlayerPrefs::SetInt("played", int(state.iterations()));
		GamePlayerPrefs::SaveImmediate();
	}
}
BENCHMARK(WriteTheSaveFile)->Unit(benchmark::kMillisecond);
