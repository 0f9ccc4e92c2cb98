/*
 * Plays the farm as a player would, by mouse, finger, pad or keys, and lets the world run frame by
 * frame meanwhile. Errands are built from single moves, and each move sets the input, lets frames
 * pass and looks at the world anew. The hand's place and whether it is down are kept from move to
 * move, so a grip has to be let go before the next one. Things may vanish during such frames, so
 * those needed later are kept as Ref and tested again.
 */
#include "tests/play/FarmHand.h"

#include <algorithm>

#include "engine/input/Input.h"
#include "engine/render/Camera.h"
#include "engine/ui/UiSystem.h"
#include "engine/ui/Widgets.h"
#include "game/core/scenes/LoadingScene.h"
#include "game/data/GameData.h"
#include "game/farm/MergeControl.h"
#include "game/farm/MergeSlime.h"
#include "game/farm/SlimeEgg.h"
#include "game/farm/SlimeShit.h"
#include "game/farm/panels/FarmPanels.h"
#include "game/input/UIManager.h"
#include "game/input/VirtualMouse.h"
#include "tests/play/Frames.h"

static constexpr float FarmFrame = 1 / 60.0f; // s
static constexpr float HandStep = 40, HandAim = 8; // pixels a frame; pixels
static constexpr float GripHeight = 0.4f; // m
// The limit makes a chore that never gets done end in false instead of an endless loop.
static constexpr int FarmFinger = 1, MostChores = 200;

MergeControl& FarmHand::Farm() const { return *world_.Find<MergeControl>(); }

// ---- Errands

std::string FarmHand::DoChoresAndGoHome(int purchases) {
	if (!world_.Find<MergeControl>()) return "this is no farm";
	// If the first try fails, it waits for the arrivals and tries just once more.
	if (!TendEggs() && !(WaitForArrivals() && TendEggs())) return "the eggs can't be tended";
	for (; purchases > 0; purchases--)
		if (!Press("Buy")) return "no slime can be bought";
	if (!WaitForArrivals()) return "the slimes don't arrive";
	if (!MergeAll()) return "twins don't merge";
	if (!TendEggs()) return "the eggs can't be tended"; // one may have hatched, and begun its lesson
	// The result is ignored: droppings that are left don't keep him from going home.
	CollectDroppings();
	return GoHome() ? "" : "there is no way home";
}

bool FarmHand::WaitForArrivals() {
	// This is a reference, so the condition sees the list shrink. The time limit is set once from
	// the length at the start: 3 waiting give 16 s.
	auto& waiting = GameData::Instance()->GetMergeInPocketData().slimeLevelList;
	auto isThere = [](auto& slime) { return slime->CanMerge(); };
	return WaitUntil([&] { return waiting.empty() && Farm().CanMerge && std::ranges::all_of(Farm().Slimes(), isThere); },
	    10 + 2 * float(waiting.size()));
}

bool FarmHand::MergeAll() {
	for (int chore = 0; chore < MostChores; chore++) {
		TakeRewards();
		auto [first, second] = Farm().FindTwins();
		if (!first) return true;
		// Carrying lets frames pass in which a slime may vanish, so both are held by Ref.
		Ref<SceneObject> one = first->object, other = second->object;
		// Carry tells only whether the first was gripped, not whether they merged. If it wasn't,
		// the other is tried; the next FindTwins shows what came of it.
		if (!Carry(one, other) && one && other) Carry(other, one);
		Wait(0.6f);
	}
	return false;
}

bool FarmHand::CollectDroppings() {
	for (int chore = 0; chore < MostChores && !Farm().Droppings().empty(); chore++) {
		TakeRewards();
		// Taking rewards lets frames pass, so the list may have become empty since the loop's
		// test.
		Ref<SlimeShit> next = Farm().Droppings().empty() ? nullptr : Farm().Droppings().front().Get();
		if (next) Tap(next->object);
		if (next) Wait(2); // a slime sits on it
	}
	return Farm().Droppings().empty();
}

bool FarmHand::TendEggs() {
	for (int chore = 0; chore < MostChores / 10; chore++) {
		TakeRewards();
		auto eggs = world_.FindAll<SlimeEgg>();
		// The eggs of the highest level get the free nests first.
		std::ranges::stable_sort(eggs, std::greater(), &SlimeEgg::Level);
		auto nests = world_.FindAll<SlimeNest>();
		auto hatched = std::ranges::find(eggs, SlimeEgg::State::Hatched, &SlimeEgg::CurrentState);
		auto loose = std::ranges::find(eggs, SlimeEgg::State::Ground, &SlimeEgg::CurrentState);
		auto empty = std::ranges::find_if(nests, &SlimeNest::IsNestEmpty);
		// One move a round, since each may change eggs and nests; then all are looked up again.
		// With nothing hatched, and no loose egg or no empty nest, the work is done.
		if (hatched != eggs.end())
			Tap((*hatched)->object);
		else if (loose != eggs.end() && empty != nests.end())
			Carry((*loose)->object, (*empty)->object);
		else
			return true;
		Wait(0.6f);
	}
	return false;
}

bool FarmHand::Dress(const std::vector<std::string>& presses) {
	if (!Press("Wardrobe")) return false;
	for (const std::string& widget : presses)
		if (!Press(widget)) return false;
	if (HasOwnPointer())
		Press("Close");
	else
		Push("East", "Escape");
	return WaitUntil([] { return UIManager::TopOrder() == 0; }, 2);
}

bool FarmHand::GoHome() {
	TakeRewards();
	return Press("Home") &&
	    WaitUntil([&] { return world_.ActiveScene() == GameConstant::SCENE_MAINBASE && !LoadingScene::Loading(); }, 10);
}

void FarmHand::TakeRewards() {
	for (int notice = 0; notice < 10 && world_.Find<NewSkinPanel>(); notice++) Press("Take");
}

// ---- Single moves

bool FarmHand::Hold(SceneObject* thing, SceneObject* over) {
	// On false the hand is still down, so the caller has to let go, as Carry does.
	Ref<FarmPiece> piece = thing->GetComponent<FarmPiece>();
	Ref<SceneObject> goal = over;
	// The aim is asked for in each frame, so the hand follows a slime that walks. If it vanishes,
	// the hand's own place ends the move.
	MoveTo([&] { return piece ? OnScreen(*piece->object, GripHeight) : at_; });
	Down();
	if (!piece || !piece->IsHeld()) return false; // another stood in front of it
	MoveTo([&] { return goal ? OnScreen(*goal, 0) : at_; });
	return true;
}
bool FarmHand::Carry(SceneObject* thing, SceneObject* onto) {
	bool held = Hold(thing, onto);
	LetGo();
	return held;
}
void FarmHand::Tap(SceneObject* thing) {
	// The point is worked out once, so the hand doesn't follow and the thing may vanish on the
	// way.
	MoveTo([point = OnScreen(*thing, GripHeight / 2)] { return point; });
	Down();
	LetGo();
}

bool FarmHand::Press(std::string_view widget) {
	UiSystem& ui = world_.Get<UiSystem>();
	Ref<SceneObject> found;
	if (!WaitUntil([&] { return (found = ui.FindWidget(widget)) && ui.ScreenPointOf(found); }, 2)) return false;
	Wait(0.3f); // it may still be popping up
	// The widget may have gone or moved during the wait, so it is looked up once more.
	if (!found || !ui.ScreenPointOf(found)) return false;
	// Without a pointer of its own the hand goes through an open panel by focus. With no panel
	// open it steers the game's pointer to the widget.
	if (!HasOwnPointer() && UIManager::TopOrder() > 0) {
		if (!Focus(*found)) return false;
		Push("South", "Enter");
	} else {
		MoveTo([point = *ui.ScreenPointOf(found)] { return point; });
		Down();
		LetGo();
	}
	Wait(0.5f);
	return true;
}

bool FarmHand::Focus(SceneObject& widget) {
	UiSystem& ui = world_.Get<UiSystem>();
	for (int step = 0; step < 20 && ui.Selected() && ui.Selected() != &widget; step++) {
		Vec3 way = widget.Position() - ui.Selected()->Position();
		// It steps along the longer axis: 3 right and 1 down goes right.
		std::string side = std::abs(way.x) > std::abs(way.y) ? (way.x > 0 ? "Right" : "Left") : way.y > 0 ? "Up" : "Down";
		Push(("Dpad" + side).c_str(), (side + "Arrow").c_str());
	}
	return ui.Selected() == &widget;
}

// ---- The hand

Vec2 FarmHand::OnScreen(const SceneObject& thing, float height) const {
	return world_.Get<Cameras>().Now().ToScreen(thing.Position() + Up * height);
}

void FarmHand::MoveTo(const std::function<Vec2()>& point) {
	Input& input = world_.Get<Input>();
	// 600 frames are 10 s, after which the move ends wherever the hand is.
	for (int frame = 0; frame < 600 && glm::distance(at_, point()) > HandAim; frame++) {
		Vec2 way = point() - at_;
		float length = glm::length(way);
		// A raised hand jumps there in one frame, but a drag goes 40 pixels a frame: 100 pixels
		// take 3 frames.
		if (HasOwnPointer()) at_ += way * (isDown_ ? std::min(1.0f, HandStep / length) : 1);
		Steer(way);
		if (means_ == Means::Mouse) input.MoveMouse(at_);
		if (means_ == Means::Finger && isDown_) input.TouchMove(FarmFinger, at_);
		world_.Frame(FarmFrame);
		// Pad and keys only push the game's pointer, so its true place is read back after the
		// frame.
		if (auto* pointer = world_.Find<MyVirtualMouseInput>(); pointer && !HasOwnPointer()) at_ = pointer->Position();
	}
	Steer({0, 0});
}
void FarmHand::Steer(Vec2 way) {
	if (means_ == Means::Pad) {
		float length = glm::length(way);
		// The stick slows down near the goal, but not below 0.4. A way of zero is passed as it is,
		// lest it divide by zero.
		world_.Get<Input>().PadStick(0, "Left", length > 0 ? way / length * std::clamp(length / HandStep, 0.4f, 1.0f) : way);
	} else if (means_ == Means::Keys) {
		// Outside the aim of 8 pixels one axis is at least 5.66 off, just over the limit of 5.6,
		// so some key is always down until the goal is reached.
		for (auto [key, far] : {std::pair("D", way.x), {"A", -way.x}, {"W", way.y}, {"S", -way.y}})
			SetButton(nullptr, key, far > HandAim * 0.7f);
	}
}
void FarmHand::Down() {
	Input& input = world_.Get<Input>();
	isDown_ = true;
	if (means_ == Means::Finger) input.TouchDown(FarmFinger, at_);
	if (means_ == Means::Mouse) input.PressMouse();
	SetButton("South", "Space", true);
	// The game needs frames to notice the press before anything else happens.
	Wait(3 * FarmFrame);
}
void FarmHand::LetGo() {
	Input& input = world_.Get<Input>();
	isDown_ = false;
	if (means_ == Means::Finger) input.TouchUp(FarmFinger);
	if (means_ == Means::Mouse) input.ReleaseMouse();
	SetButton("South", "Space", false);
	Wait(3 * FarmFrame);
}
void FarmHand::SetButton(const char* ofPad, const char* key, bool down) {
	Input& input = world_.Get<Input>();
	// Steer passes no pad button, which is fine only because it calls this just for keys.
	if (means_ == Means::Pad) input.PadButton(0, ofPad, down);
	if (means_ == Means::Keys) down ? input.PressKey(key) : input.ReleaseKey(key);
}
void FarmHand::Push(const char* ofPad, const char* key) {
	for (bool down : {true, false}) {
		SetButton(ofPad, key, down);
		Wait(3 * FarmFrame);
	}
}

void FarmHand::Wait(float seconds) { PassTime(world_, seconds); }
bool FarmHand::WaitUntil(const std::function<bool()>& done, float seconds) { return PassTimeUntil(world_, done, seconds); }
