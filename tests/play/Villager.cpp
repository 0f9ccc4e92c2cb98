/*
 * Plays the village through taps, drags and walking, and lets game time pass between them. The
 * errands build on one another: Build goes through Enter, Enter through Visit, and Visit first
 * puts away a notice that might be in the way. Each step hands back a text that is empty on
 * success, and a fault on the way to a place ends the errand there.
 */
#include "tests/play/Villager.h"

#include "engine/input/Input.h"
#include "engine/ui/Widgets.h"
#include "game/core/SceneInstance.h"
#include "game/core/scenes/LoadingScene.h"
#include "game/flow/panels/PressurePanels.h"
#include "game/homebase/BuilderPanel.h"
#include "game/homebase/Guides.h"
#include "game/homebase/TriggerUI.h"
#include "tests/play/Frames.h"

static constexpr float VillagerLooks = 0.6f; // s that he takes to see what has come up
static constexpr int VillagerDrags = 12; // after which he gives up on a list

/// The pop-up that is up, or null.
static SceneObject* ShownPlaceCard(World& world) {
	for (PlaceCard* popup : world.FindAll<PlaceCard>())
		if (SceneObject* card = popup->object->Find("Card"); card->IsActive()) return card;
	return nullptr;
}

void Villager::Wait(float seconds) { PassTime(world_, seconds); }

// The finger goes from 30% to 60% of the screen's height in 15 steps of 2%, which takes a quarter
// of a second.
void Villager::DragListUp() {
	Input& input = world_.Get<Input>();
	Vec2 screen = world_.options.screen, at = screen * Vec2(0.4f, 0.3f);
	input.TouchDown(0, at);
	for (int step = 0; step < 15; step++) {
		Wait(1 / 60.0f);
		input.TouchMove(0, at += Vec2(0, screen.y * 0.02f));
	}
	Wait(VillagerLooks); // at rest, so that the list doesn't fly on
	input.TouchUp(0);
	Wait(VillagerLooks);
}

// Makes up to 13 tries, with 12 drags between them. Outside a list there is nothing to drag, so he
// waits 12 times 0.6 s instead for the widget to become pressable. Null is answered with a fault,
// so the result of a failed Find can be passed straight in.
std::string Villager::Press(SceneObject* widget) {
	if (!widget) return "no such button";
	std::string name = widget->Path();
	auto* list = widget->GetInParents<ScrollView>();
	for (int drags = 0; !pilot_.Tap(widget); drags++) {
		if (drags == VillagerDrags) return name + " can't be pressed";
		list ? DragListUp() : Wait(VillagerLooks);
	}
	Wait(VillagerLooks);
	return "";
}

std::string Villager::ReadNews() {
	auto* news = SceneInstance<NewSkillPanel>();
	if (!news || !news->IsOpen()) return "";
	Wait(VillagerLooks);
	return Press(news->object->Find("Window/OK"));
}

std::string Villager::Visit(const std::string& place) {
	Wait(VillagerLooks);
	if (std::string fault = ReadNews(); !fault.empty()) return fault;
	SceneObject* circle = world_.FindObject("MainBase/Buildings/" + place + "/Built/Circle");
	if (!circle || !circle->IsActive()) return place + " doesn't stand";
	if (std::string fault = pilot_.WalkTo(circle->Position()); !fault.empty()) return fault;
	Wait(VillagerLooks);
	// The rocket passes without a pop-up, as Launch looks for a panel of its own.
	return place == "Rocket" || ShownPlaceCard(world_) ? "" : place + " shows no pop-up";
}

std::string Villager::Enter(const std::string& place, const std::string& button) {
	if (std::string fault = Visit(place); !fault.empty()) return fault;
	SceneObject* row = ShownPlaceCard(world_)->Find("Buttons");
	if (!button.empty()) return Press(row->Find(button));
	for (const char* main : {"Open", "Fight", "Train", "Shop"})
		if (SceneObject* found = row->Find(main); found && found->IsActive()) return Press(found);
	return place + " offers nothing";
}

// The panel is closed even after a fault, so two texts may be joined. Without a fault, the item's
// being unlocked decides in the end: an entry that wasn't found in the list thus ends as not for
// sale.
std::string Villager::Build(BuilderItemType item) {
	if (std::string fault = Enter("Builder"); !fault.empty()) return fault;
	BuilderPanel& panel = *SceneInstance<BuilderPanel>();
	std::string tab = ToText(BuilderDataControl::GetItemByKey(item).bigType);
	std::string fault = Press(panel.object->Find("Window/Tabs/" + tab));
	for (BuilderItem* slot : world_.FindAll<BuilderItem>()) {
		if (slot->ItemType() != item || !fault.empty()) continue;
		fault = Press(slot->object);
		break;
	}
	while (panel.IsAside()) Wait(VillagerLooks);
	fault += Press(panel.object->Find("Window/Close"));
	return fault.empty() && !BuilderDataControl::IsUnlock(item) ? ToText(item) + " is not for sale" : fault;
}

std::string Villager::Launch() {
	if (std::string fault = Visit("Rocket"); !fault.empty()) return fault;
	// 30 looks of 0.6 s give him about 18 s for the panel to open, the tap to work and the scene
	// to load.
	for (int looks = 0; looks < 30; looks++) {
		if (world_.ActiveScene() == GameConstant::SCENE_ENDLESS && !LoadingScene::Loading()) return "";
		if (auto* summary = SceneInstance<PressurePanelSimple>(); summary && summary->IsOpen()) pilot_.Tap("Launch");
		Wait(VillagerLooks);
	}
	return "the rocket doesn't leave";
}
