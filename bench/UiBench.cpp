#include <benchmark/benchmark.h>

#include "engine/ui/Canvas.h"
#include "engine/ui/Layout.h"
#include "engine/ui/UiSystem.h"
#include "engine/ui/Widgets.h"
#include "game/ui/widgets/FlyTipPanel.h"
#include "game/ui/widgets/ResCounters.h"
#include "game/ui/widgets/UiHelpers.h"

/// A screen of 200 widgets, as the game's panels have them: a button with a picture and three texts each.
static void InterfaceOf200Widgets(benchmark::State& state) {
	World::Options options;
	options.headless = true;
	options.assets = {"assets"};
	World w(options);
	auto* canvas = w.Create("Canvas");
	canvas->AddComponent<Canvas>();
	auto* content = w.Create("Panel", canvas);
	Rect::Of(*content).SetAnchor(Anchor::Stretch);
	auto* grid = content->AddComponent<Grid>(); // all of them fit on the screen
	grid->cell = {180, 48};
	grid->spacing = {4, 4};
	std::vector<Text*> names;
	for (int i = 0; i < 200; i++)
		names.push_back(w.Instantiate("UI/Widgets/RowItem", {.parent = content})->Find("Name")->GetComponent<Text>());
	auto& ui = w.Get<UiSystem>();
	w.Frame(1 / 60.f);
	ui.Paint();
	int changes = 0;
	for (auto _ : state) {
		if (state.range(0)) names[0]->text = std::to_string(changes++);
		ui.BeginFrame();
		ui.EndFrame();
		ui.Paint();
	}
}
BENCHMARK(InterfaceOf200Widgets)->ArgName("changing")->Arg(0)->Arg(1)->Unit(benchmark::kMillisecond);

/// Whole frames, painting included, in which 50 icons fly to a counter and 20 toasts float. They are made in the first.
static void FlyingIconsAndToasts(benchmark::State& state) {
	World::Options options;
	options.headless = true;
	options.assets = {"assets"};
	World w(options);
	w.Instantiate("Prefabs/Scene/CommonTop")->SetName("Common");
	auto* wallet = w.Instantiate("UI/Prefabs/HUD/Wallet", {.parent = Ui::CanvasTop()})->GetComponent<ResPanel>();
	constexpr int Frames = 30; // the shortest flight
	for (auto _ : state) {
		wallet->ResFly(GameConstant::ResType::Coin, {900, 200, 0}, 50);
		for (int i = 0; i < 20; i++) FlyTipPanel::ShowFlyTip("Not enough in your pocket yet. " + std::to_string(i));
		for (int frame = 0; frame < Frames; frame++) {
			w.Frame(1 / 60.f);
			w.Get<UiSystem>().Paint();
		}
		state.PauseTiming();
		while (w.Find<FlyTipPanel>()) w.Frame(0.1f);
		state.ResumeTiming();
	}
	state.counters["frame"] = {Frames, benchmark::Counter::kIsIterationInvariantRate | benchmark::Counter::kInvert};
}
BENCHMARK(FlyingIconsAndToasts)->Unit(benchmark::kMillisecond);
