#include <benchmark/benchmark.h>

#include "engine/core/World.h"
#include "game/data/WeaponData.h"
#include "game/run/rules/ItemDataControl.h"
#include "game/run/rules/PlayerGameState.h"

/// Late in a run: five armed partners and 60 different items, those that follow gold, machines and partners among them.
static void HoldSixtyItems() {
	PlayerGameState& run = TheRun();
	run.ClearItem();
	auto& items = ItemDataControl::Instance()->itemDataList;
	for (const char* key : {"PiggyBank", "SilkWallet", "GearBox", "Uniforms"})
		run.AddItem(ItemDataControl::Instance()->GetItemData(key));
	for (size_t i = 0; run.ItemDicts.size() < 60; i += 3) run.AddItem(items[i % items.size()]);
	for (size_t i = 0; i < 5; i++) run.AddWeapon({}, &WeaponDataControl::Instance()->weaponDataList[i % 3], 1);
}

/// What combat code asks for every hit and attribute. The time is for one question, over all kinds.
static void EffectQuery(benchmark::State& state) {
	World world({.assets = {"assets"}, .headless = true});
	HoldSixtyItems();
	auto types = AllOf<ItemEffectType>();
	size_t i = 0;
	for (auto _ : state) {
		benchmark::DoNotOptimize(TheRun().GetEffectValue(types[i]));
		if (++i == types.size()) i = 0;
	}
}
BENCHMARK(EffectQuery);

/// The dearest question, and the most common: damage depends on gold, machines and partners at once.
static void EffectQueryDamage(benchmark::State& state) {
	World world({.assets = {"assets"}, .headless = true});
	HoldSixtyItems();
	for (auto _ : state) benchmark::DoNotOptimize(TheRun().GetEffectValue(ItemEffectType::StatDamageBonus));
}
BENCHMARK(EffectQueryDamage);

/// All items and relics from their files: paid once, as the first run begins.
static void LoadCatalogues(benchmark::State& state) {
	for (auto _ : state) {
		World world({.assets = {"assets"}, .headless = true});
		benchmark::DoNotOptimize(
		    ItemDataControl::Instance()->itemDataList.size() + RelicDataControl::Instance()->itemDataList.size());
	}
}
BENCHMARK(LoadCatalogues)->Unit(benchmark::kMillisecond);
