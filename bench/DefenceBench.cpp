#include "bench/Frames.h"
#include "engine/app/App.h"
#include "engine/core/UsedMemory.h"
#include "game/core/save/GamePlayerPrefs.h"
#include "game/flow/loot/LootControl.h"
#include "game/homebase/defence/Attackers.h"
#include "game/homebase/defence/DefenceRules.h"
#include "game/homebase/defence/MainEnemyContainer.h"
#include "game/homebase/defence/Towers.h"
#include "tests/play/FullScenes.h"

/// Fifty attackers under the fire of all towers, among a thousand pieces of loot.
static void FullAttack(benchmark::State& state) {
	World world({.assets = {AssetsFolder()}, .headless = true, .picture = false});
	OpenFront(world, 100, 70);
	auto& defence = *MainEnemyContainer::Instance();
	Ref robot = defence.Robot().object;
	robot->SetActive(false); // while the crowd gathers
	for (int i = 0; i < 150; i++) world.Frame(0.2f);
	robot->SetActive(true);
	for (auto* attacker : world.FindAll<MainSceneEnemy>())
		if (world.random.Chance(0.9f)) attacker->SetHp(10'000'000, 1); // a few fall, and others follow them
	MeasureFrames(state, world, 1 / 60.0f, [&] {
		for (auto& tower : defence.Towers())
			if (tower->AmmoCount() < 10) tower->SetAmmo(100);
		while (LootControl::Instance()->LootCount() < 1000)
			defence.ThrowRes(GameConstant::LootObject::Diamond, defence.LootSpot() + Forward * 2.0f, 1);
	});
	state.counters["attackers"] = double(world.FindAll<MainSceneEnemy>().size());
	state.counters["target"] = 0.5;
}
BENCHMARK(FullAttack)->Unit(benchmark::kMillisecond)->Iterations(600);

/// What a base that is left running holds after its first hour, and after so many.
static void HoursAtTheFront(benchmark::State& state) {
	constexpr float Step = 0.1f, Hour = 3600; // s
	World world({.assets = {AssetsFolder()}, .headless = true, .picture = false});
	OpenFront(world, 1, 100);
	auto play = [&](int64_t hours, const std::string& name) {
		for (double end = world.time.now + double(hours) * Hour; world.time.now < end;) world.Frame(Step);
		state.counters["objects " + name] = double(world.ObjectCount());
		state.counters["KB " + name] = double(UsedMemory()) / 1024;
		state.counters["batch " + name] = GamePlayerPrefs::GetInt(Defence::BatchKey);
	};
	for (auto _ : state) {
		play(1, "first");
		play(state.range() - 1, "last");
	}
}
BENCHMARK(HoursAtTheFront)->Arg(8)->Unit(benchmark::kSecond)->Iterations(1);
