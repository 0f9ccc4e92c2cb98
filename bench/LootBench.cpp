#include "bench/Frames.h"
#include "engine/app/App.h"
#include "game/flow/loot/LootControl.h"
#include "game/flow/loot/Pickups.h"

/// A thousand pickups, of which about half lie and the others are tossed or fly. The figures are of whole frames.
static void ThousandPickups(benchmark::State& state) {
	using GameConstant::LootObject;
	World w({.assets = {AssetsFolder()}, .headless = true, .picture = false});
	MakeEngineParts(w);
	w.LoadScene("samples/shops");
	for (int i = 0; i < 60; i++) w.Frame(1 / 60.0f);
	LootControl::ThrowRes(LootObject::Gold, {0, 0, -20}, 550, 550);
	std::vector<double> frames;
	for (auto _ : state) {
		LootControl::ThrowRes(LootObject::Gold, Vec3(0), 10, 10);
		frames.push_back(Milliseconds([&] { w.Frame(1 / 60.0f); }));
	}
	Report(state, frames);
	state.counters["pickups"] = double(w.FindAll<LootRes>().size());
	state.counters["target"] = 0.3;
}
BENCHMARK(ThousandPickups)->Unit(benchmark::kMillisecond)->Iterations(600);
