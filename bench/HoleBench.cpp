/*
 * Measures frames of the cleanup mode while a simulated pad stick steers the hole round in a
 * circle. The town is topped up with cans and given four seconds to run on before the measuring
 * begins.
 */
#include <benchmark/benchmark.h>

#include "bench/Frames.h"
#include "engine/app/App.h"
#include "engine/input/Input.h"
#include "game/core/GameConstant.h"
#include "game/modes/cleanup/CleanField.h"

static constexpr size_t HolePieces = 200;
static constexpr float HoleTurnRate = 1.1f; // rad/s

/// The first town, filled up to 200 pieces, while the hole circles through its litter.
static void HoleAmongRubbish(benchmark::State& state) {
	World w({.assets = {AssetsFolder()}, .headless = true, .picture = false});
	MakeEngineParts(w);
	w.LoadScene(GameConstant::SCENE_CLEARRUBBISH);
	for (int i = 0; i < 30; i++) w.Frame(1 / 60.0f);
	// The count is taken anew after each can, so a town that already has 200 pieces gets none.
	for (float x = -20; w.FindAll<Rubbish>().size() < HolePieces; x += 0.9f)
		w.Instantiate("Prefabs/CleanStage/Things/Can", {nullptr, Pose{{x, 0, 16}}});
	for (int i = 0; i < 240; i++) w.Frame(1 / 60.0f);
	float angle = 0;
	MeasureFrames(state, w, 1 / 60.0f, [&] {
		// A full circle takes 2 pi / 1.1, about 5.7 s or 343 frames.
		angle += HoleTurnRate / 60;
		w.Get<Input>().PadStick(0, "Left", {std::cos(angle), std::sin(angle)});
	});
	state.counters["pieces left"] = double(w.FindAll<Rubbish>().size());
	state.counters["target"] = 0.5;
}
BENCHMARK(HoleAmongRubbish)->Unit(benchmark::kMillisecond)->Iterations(600);
