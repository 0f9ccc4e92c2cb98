#include <benchmark/benchmark.h>

#include "engine/core/World.h"
#include "game/run/ItemDataControl.h"
#include "game/run/PlayerGameState.h"

/// What combat code asks for every hit and attribute, late in a run: 60 different items, those that follow gold,
/// machines and partners among them. The time is for one question.
static void EffectQuery(benchmark::State& state) {
	World world({.assets = {"assets"}, .headless = true});
	PlayerGameState& run = *PlayerGameState::Instance();
	run.ClearItem();
	auto& items = ItemDataControl::Instance()->itemDataList;
	for (const char* key : {"PiggyBank", "SilkWallet", "GearBox", "Uniforms"})
		run.AddItem(ItemDataControl::Instance()->GetItemData(key));
	for (size_t i = 0; run.ItemDicts.size() < 60; i += 3) run.AddItem(items[i % items.size()]);
	for (int i = 0; i < 5; i++) run.AddWeapon({}, nullptr, 1);
	auto types = AllOf<ItemEffectType>();
	size_t i = 0;
	for (auto _ : state) {
		benchmark::DoNotOptimize(PlayerGameState::Instance()->GetEffectValue(types[i]));
		if (++i == types.size()) i = 0;
	}
}
BENCHMARK(EffectQuery);

/// The dearest question: it depends on the gold that the player carries.
static void EffectQueryByGold(benchmark::State& state) {
	World world({.assets = {"assets"}, .headless = true});
	PlayerGameState& run = *PlayerGameState::Instance();
	run.ClearItem();
	run.AddItem(ItemDataControl::Instance()->GetItemData("PiggyBank"));
	for (auto _ : state) benchmark::DoNotOptimize(run.GetEffectValue(ItemEffectType::EffectCoinDamageBonus));
}
BENCHMARK(EffectQueryByGold);

/// All items and relics from their files: paid once, as the first run begins.
static void LoadCatalogues(benchmark::State& state) {
	for (auto _ : state) {
		World world({.assets = {"assets"}, .headless = true});
		benchmark::DoNotOptimize(
		    ItemDataControl::Instance()->itemDataList.size() + RelicDataControl::Instance()->itemDataList.size());
	}
}
BENCHMARK(LoadCatalogues)->Unit(benchmark::kMillisecond);
