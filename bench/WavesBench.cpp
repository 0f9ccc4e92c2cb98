/*
 * Sets up a headless world at its most crowded and measures single frames of it. The scene is
 * loaded and the game started, then the wave and the companions are put in place and 40 s of
 * frames let the field fill up. The same walk step serves the warm-up and the measurement.
 */
#include "bench/Frames.h"
#include "engine/app/App.h"
#include "game/actors/PlayerContainer.h"
#include "game/actors/QuibPlayer.h"
#include "game/core/GameManager.h"
#include "game/data/WeaponData.h"
#include "game/enemies/EnemyContainer.h"
#include "game/modes/rules/PotatoStageControl.h"
#include "game/modes/waves/PotatoManager.h"
#include "game/run/panels/ItemShops.h"
#include "game/run/rules/PlayerGameState.h"

/// One step of wave 94 without drawing, once all its spawners are at their limits: the crowd chases a player who walks in a
/// circle with five armed companions and never falls.
static void FullestWave(benchmark::State& state) {
	World w({.assets = {"assets"}, .headless = true, .picture = false});
	MakeEngineParts(w);
	w.LoadScene("Potato");
	auto walk = [&] {
		QuibPlayer& slime = *PlayerContainer::Instance()->MasterPlayer;
		slime.MaxHp = slime.CurrentHp = 1'000'000;
		slime.object->SetPosition(Euler({0, float(w.time.now) * 35, 0}) * Forward * 7.0f);
		if (auto* panel = GameManager::IsGamePause() ? w.Find<ModalPanel>() : nullptr) panel->Close();
	};
	auto play = [&](int seconds) {
		for (int i = 0; i < seconds * 50; i++) walk(), w.Frame(0.02f);
	};
	for (int i = 0; i < 50; i++) w.Frame(0.02f);
	GameManager::Instance()->ChangeGameState(GameState::Playing);
	play(1);
	// The check at the end expects Wave to read 94 for this 93.
	w.Find<PotatoGenerator>()->testWave = 93;
	w.Find<PotatoGenerator>()->TestWave();
	for (size_t i = 0; i < 5; i++) TheRun().OnLoadPartner(1, &WeaponDataControl::Instance()->weaponDataList[i], 5);
	play(40);
	MeasureFrames(state, w, 0.02f, walk);
	state.counters["enemies"] = double(EnemyContainer::Instance()->aliveEnemyList.size());
	// Checked after measuring, so that a run whose battle ended on the way is reported as an
	// error, not as a fast frame.
	if (w.errorCount || !PotatoManager::Instance()->IsInBattle || PotatoStageControl::Instance()->Wave != 94)
		state.SkipWithError("the wave went wrong");
}
BENCHMARK(FullestWave)->Unit(benchmark::kMillisecond)->Iterations(2000);
