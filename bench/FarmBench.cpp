#include <benchmark/benchmark.h>

#include "bench/Frames.h"
#include "engine/app/App.h"
#include "engine/core/UsedMemory.h"
#include "game/core/save/GamePlayerPrefs.h"
#include "game/data/GameData.h"
#include "game/farm/AutoWorking.h"
#include "game/farm/MergeControl.h"
#include "game/homebase/rules/BuilderDataControl.h"

static constexpr size_t FarmCrowd = 40; // slimes

/// Every level twice, all droppings, four eggs, and both devices at work.
static MergeControl& OpenFullFarm(World& w) {
	MakeEngineParts(w);
	GamePlayerPrefs::SetInt("MergeTopLevel", 20);
	GamePlayerPrefs::SetInt("MergeBuildingLevel", 5);
	for (const char* lesson :
	    {GameConstant::Process_FinishLearnMerge, GameConstant::Process_FinishGetEgg, GameConstant::Process_FinishCollectEgg})
		GameData::Instance()->FinishGameProcess(lesson);
	using enum BuilderItemType;
	BuilderGameData::Instance().unlockedList = {MergeAutoSweep, MergeAutoMerge, MergeNest1, MergeNest2, MergeNest3, MergeWing};
	auto record = MergeGameData::LoadData(MergeControl::MergeGameDataKey);
	for (size_t i = 0; i < FarmCrowd; i++) record.slimeLevelList.push_back(int(i % 20) + 1);
	record.shitLevelList.assign(32, 7);
	for (int nest = 1; nest <= 4; nest++) record.AddNestData({nest, 15, DateUtils::GetDateTimeNowCheckCheat() + 36000});
	w.LoadScene(GameConstant::SCENE_MERGESCENE);
	for (int i = 0; i < 10; i++) w.Frame(1 / 60.0f);
	for (AutoWorking* device : w.FindAll<AutoWorking>()) {
		device->IsVip = true;
		device->StartWorking();
	}
	return *w.Find<MergeControl>();
}
/// Buys as fast as the censer merges.
static void KeepFarmFull(World& w, MergeControl& farm) {
	if (farm.Slimes().size() < FarmCrowd) farm.AddNewSlime(w.random.Inclusive(1, 8));
}

static void FullFarm(benchmark::State& state) {
	World w({.assets = {AssetsFolder()}, .headless = true, .picture = false});
	MergeControl& farm = OpenFullFarm(w);
	MeasureFrames(state, w, 1 / 60.0f, [&] { KeepFarmFull(w, farm); });
	state.counters["target"] = 0.5;
}
BENCHMARK(FullFarm)->Unit(benchmark::kMillisecond)->Iterations(1200);

/// Memory after the first hour and after the eighth, in steps of a tenth of a second.
static void FarmForEightHours(benchmark::State& state) {
	World w({.assets = {AssetsFolder()}, .headless = true, .picture = false});
	MergeControl& farm = OpenFullFarm(w);
	auto playHours = [&](int hours) {
		for (int step = 0; step < hours * 36000; step++) {
			KeepFarmFull(w, farm);
			w.Frame(0.1f);
		}
		return double(UsedMemory()) / 1024;
	};
	for (auto _ : state) {
		state.counters["KB at 1 h"] = playHours(1);
		state.counters["KB at 8 h"] = playHours(7);
	}
}
BENCHMARK(FarmForEightHours)->Unit(benchmark::kSecond)->Iterations(1);
