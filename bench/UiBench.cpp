#include <benchmark/benchmark.h>

#include "engine/ui/Layout.h"
#include "engine/ui/UiSystem.h"
#include "engine/ui/Widgets.h"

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
