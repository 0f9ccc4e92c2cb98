/*
 * Plays the game at random and reports the first thing that breaks. Play repeats Act or Restart
 * until its time is up or fault_ is set; a deed from the table feeds touches, keys or pad input
 * into the current world and lets frames pass. Frame is where those frames are counted and errors
 * noticed, and now and then it calls Look, which notes the scenes and panels reached and asks Hang
 * whether the game is stuck. Choices are drawn from one generator seeded in the constructor, so
 * the order of draws is part of what a seed means. Start renews the pointers to world, input and
 * pilot, so nothing may use them between End and the next Start.
 */
#include "tests/play/Monkey.h"

#include "engine/input/Input.h"
#include "engine/physics/Collider.h"
#include "engine/physics/TriggerVolume.h"
#include "engine/render/Screen.h"
#include "engine/ui/UiSystem.h"
#include "engine/ui/Widgets.h"
#include "game/actors/PlayerBase.h"
#include "game/actors/PlayerContainer.h"
#include "game/actors/companions/HostageSlime.h"
#include "game/core/GameManager.h"
#include "game/core/save/GamePlayerPrefs.h"
#include "game/core/scenes/LoadingScene.h"
#include "game/core/util/Numbers.h"
#include "game/data/GameData.h"
#include "game/enemies/EnemyBase.h"
#include "game/enemies/EnemyContainer.h"
#include "game/farm/MergeControl.h"
#include "game/flow/rules/EndlessGameData.h"
#include "game/flow/rules/EndlessStageControl.h"
#include "game/flow/rules/StageControl.h"
#include "game/flow/stage/MainStageData.h"
#include "game/homebase/TriggerUI.h"
#include "game/homebase/rules/BuilderDataControl.h"
#include "game/input/JoystickControl.h"
#include "game/ui/developer/DeveloperTools.h"
#include "game/ui/panels/PausePanel.h"
#include "game/ui/widgets/PanelBase.h"
#include "tests/play/SpoiledSave.h"

namespace {
constexpr float MonkeyFrame = 1 / 30.0f; // s
// At 30 frames a second this is a look every third of a second; a change of scene brings one at
// once.
constexpr int FramesPerLook = 10;
constexpr double MonkeyDate = 1.7e9; // s since 1970 of the first start
constexpr float ShortHang = 20, LongHang = 180; // s
// Compared between deeds, so a start can outlast this by the length of one deed.
constexpr float SampleLife = 45, SpoiledLife = 100; // s until the next start
constexpr int Deadly = 1'000'000; // damage
// A finger of its own: a drag that is left down is not lifted by the taps, which use fingers 0 and
// 1.
constexpr int HeldFinger = 3;

// A name that stands more than once is likelier to be picked: enter fills 3 of the 29 places.
constexpr std::array MonkeyKeys{"escape", "escape", "enter", "enter", "enter", "space", "tab", "backspace", "w", "a", "s", "d",
    "upArrow", "downArrow", "leftArrow", "rightArrow", "q", "e", "r", "f", "g", "h", "k", "b", "m", "p", "f5", "f6", "f7"};
constexpr std::array MonkeyButtons{"South", "South", "South", "East", "West", "North", "Start", "Select", "LeftShoulder",
    "RightShoulder", "DpadUp", "DpadDown", "DpadLeft", "DpadRight"};
constexpr std::array MonkeySticks{"Left", "Right", "LeftTrigger", "RightTrigger"};
// Besides plain words: a trailing blank, letters outside ASCII, format and markup signs, bare
// backspaces, and a quote with a backslash.
constexpr std::array MonkeyTexts{"SLIME", "slime ", "史莱姆", "{0}<b>%s", "\b\b\b", "\"\\"};
constexpr std::array MonkeyScreens{Int2(1280, 720), Int2(1024, 768), Int2(2520, 1080), Int2(1136, 640)};
constexpr std::array MonkeyAbsences{0.0, 2.0, 90.0, 3600.0, 30000.0, 90000.0, 4e6, -90000.0}; // s; the last sets the clock back

/// A class that is some panel itself, not only the base of others.
bool IsPanelClass(const TypeInfo& type) {
	std::string_view name = type.name;
	// The endings of the name catch panels that do not derive from PanelBase.
	return type.make && type.family.size() <= 1 &&
	    (type.Is(PanelBase::StaticType()) || name.ends_with("Panel") || name.ends_with("Dialog"));
}

// Names keep their folder but lose "scenes/" and the extension: scenes/samples/A.x becomes
// samples/A. The tests for "Loading" and "samples/" elsewhere rely on that form.
std::vector<std::string> ScenesBelow(World& world, const std::string& folder) {
	std::vector<std::string> names;
	for (std::filesystem::path file : world.assets.List("scenes/" + folder))
		names.push_back(file.replace_extension().lexically_relative("scenes"));
	return names;
}
} // namespace

// ---- The program

Monkey::Monkey(uint64_t seed, Save save) : seed_(seed), save_(save), random_(seed), device_(seed, MonkeyDate) {
	// The preparation has a start and an end of its own, so the start below already finds the
	// advanced save.
	if (save != Save::New) PrepareAdvancedSave();
	Start("Application");
}

void Monkey::Start(const std::string& scene) {
	Tell("starts in " + scene);
	const char* language = random_.Chance(0.3f) ? "zh_CN" : "en";
	// The pointers taken from here on belong to this one start.
	world_ = &device_.Start({.developer = save_ == Save::Samples, .picture = false, .language = language}, random_.Chance(0.7f));
	input_ = &world_->Get<Input>();
	pilot_ = &device_.Pilot();
	// Panels and revivals are left to the random deeds. PlaySpoiledRun wants both from the pilot
	// and must set them again after each Start.
	pilot_->revives = pilot_->answersPanels = false;
	world_->LoadScene(scene);
	// The times in it were read from the former world's clock and mean nothing on the new one.
	since_.clear();
}

void Monkey::End(bool isCutOff) {
	Tell(isCutOff ? "cuts the program off" : "ends the program");
	device_.End(isCutOff);
}

/// Past its lessons, with eggs and a dustbin, and one merge from a new look.
static void StockFarm() {
	using namespace GameConstant;
	GameData& data = *GameData::Instance();
	for (const char* lesson : {Process_FinishLearnMerge, Process_FinishCollectPoop, Process_FinishGetEgg})
		data.FinishGameProcess(lesson);
	GamePlayerPrefs::SetInt("MergeTopLevel", 6);
	data.SetMergeBuildingLevel(3);
	auto farm = MergeGameData::LoadData(MergeControl::MergeGameDataKey);
	// Four slimes stand at level 6, the top level noted above, so two of them make the pair for
	// that merge.
	farm.slimeLevelList = {1, 2, 2, 4, 6, 6, 6, 6};
	farm.SaveData();
}

// Leaves a stage in progress in the save, stage 2 at part 3 with 50 health, so that the next start
// finds something to resume.
static void LeaveStageHalfway() {
	auto stage = MainStageProgressData::LoadData();
	stage.haveData = true;
	stage.StageNo = 2;
	stage.PartNo = 3;
	stage.currentHp = 50;
	stage.SaveData();
}

/// The one whom a chapter's cage holds.
static void LeaveBuilderCaged() {
	constexpr auto Mode = GameConstant::GameType::SurviveStage;
	BuilderGameData& built = BuilderGameData::Instance();
	// Runs after UnlockAll, as it takes back an unlocked building. If the list lacks it, erasing
	// changes nothing.
	std::erase(built.unlockedList, BuilderGameData::BuildingOf(Mode));
	built.SaveData();
	GameData::Instance()->SetGameStatus(Mode, GameData::GameStatus::Hide);
}

// Lets the game write the save through its own data classes, in a short start at the title. The
// order matters: first everything is unlocked, then the three optional states are laid over it, so
// that one seed may have a farm and another a caged builder.
void Monkey::PrepareAdvancedSave() {
	using namespace GameConstant;
	Start(SCENE_Title);
	// Three frames at 1/30 s pass before the game's data is touched.
	Wait(0.1f);
	for (const char* step : {Process_FinishLearning, Process_FinishFirstStage}) GameData::Instance()->FinishGameProcess(step);
	EndlessGameData::Instance().AddRun(false, 1, 3);
	DebugBtn::UnlockAll();
	int lastStage = StageControl::Instance()->MaxStageCount;
	for (int no = 1; no <= lastStage; no++) {
		auto stage = MainStageNewData::Instance().GetStageData(no, false);
		stage.isUnlock = stage.isClear = true;
		MainStageNewData::Instance().SaveStageData(stage);
	}
	GamePlayerPrefs::SetInt(StageControl::LEVEL_STR, lastStage);
	if (random_.Chance(0.7f)) StockFarm();
	if (random_.Chance(0.3f)) LeaveStageHalfway();
	if (random_.Chance(0.5f)) LeaveBuilderCaged();
	End(false);
}

// Belongs between an End and a Start, while no program runs on the save folder.
void Monkey::Spoil() {
	constexpr std::array Shares{0.02f, 0.05f, 0.2f};
	for (auto& change : SpoilSave(device_.SaveFolder(), random_, random_.Pick(Shares))) Tell("spoils " + change);
}

void Monkey::Tell(const std::string& deed) {
	// scene_ is the scene last looked at, so "starts in" is still told under the name of the one
	// before.
	if (tell) tell(FillText("{0:0.0} {1}: {2}", {played_, scene_, deed}));
}

void Monkey::Frame() {
	// After a fault or a wish to quit, frames do nothing and played_ stands still. A deed under
	// way thus runs out without effect, and Play then stops or restarts.
	if (!fault_.empty() || world_->WantsToQuit()) return;
	world_->Frame(MonkeyFrame);
	played_ += MonkeyFrame;
	if (world_->time.frame % FramesPerLook == 0 || scene_ != world_->ActiveScene()) Look();
	// An error outranks a hang found in the same frame. The first is kept, as later ones may only
	// follow from it.
	if (world_->errorCount) fault_ = world_->errors.front();
}
void Monkey::Wait(float seconds) {
	// At least one frame passes even for 0 s, which the key and pad deeds need to hold a button
	// for a moment. 0.5 s makes 15 frames.
	for (long frames = std::max(1L, std::lround(seconds / MonkeyFrame)); frames > 0; frames--) Frame();
}

std::string Monkey::Play(float seconds) {
	// Returns an empty text when nothing broke. A deed begun just before the end is still
	// finished, so slightly more than the wanted time may be played.
	for (double end = played_ + seconds; played_ < end && fault_.empty();) {
		bool isDue = (save_ == Save::Samples && world_->time.realNow > SampleLife) ||
		    (save_ == Save::Spoiled && world_->time.realNow > SpoiledLife);
		// A world that wants to quit passes no more frames, so only a restart lets played_ grow
		// again.
		world_->WantsToQuit() || isDue ? Restart() : Act();
	}
	return fault_;
}

/// By the title's button where a run is saved; else as the rocket does it.
void Monkey::EnterRun() {
	auto isAt = [this](const char* scene) { return world_->ActiveScene() == scene && !LoadingScene::Loading(); };
	// The wait is the loop's step, so it also follows each "continue": the scene is checked every
	// half second of play, for at most about 180 s.
	for (double end = played_ + LongHang; fault_.empty() && !isAt(GameConstant::SCENE_ENDLESS); Wait(0.5f)) {
		if (played_ > end) fault_ = "no run begins";
		if (isAt(GameConstant::SCENE_Title)) pilot_->Tap(world_->FindDeep("Start"));
		if (LoadingScene::Loading() || isAt("Application") || isAt(GameConstant::SCENE_Title)) continue;
		GameData::SetCurrentGameType(GameConstant::GameType::EndlessStage);
		LoadingScene::GotoScene(GameConstant::SCENE_ENDLESS, GameConstant::SCENE_LOADINGROCKET);
	}
}

// Plays a run for a few rooms, cuts it off, spoils the save and carries on from it until the given
// zone or a success. Returns the fault, or an empty text.
std::string Monkey::PlaySpoiledRun(int untilZone) {
	auto playUntil = [this](auto isFarEnough) {
		Wait(0.5f);
		EnterRun();
		if (!fault_.empty()) return;
		// Set only now because Start switched both off for the new pilot.
		pilot_->revives = pilot_->answersPanels = true;
		auto isOver = [&] { return isFarEnough() || GameManager::State() == GameState::Success; };
		fault_ = pilot_->PlayUntil(isOver, [this] {
			if (world_->time.frame % 90 == 0 && IsInControl()) StrikeEnemies(); // a spoiled slime may hurt nobody
		});
	};
	// The constructor has already started a world; it ends here so that the run begins from a
	// fresh start.
	End(false);
	Start("Application");
	size_t rooms = size_t(random_.Inclusive(2, 8));
	// With rooms at 2, the third visit ends this part.
	playUntil([&] { return pilot_->visits.size() > rooms; });
	if (!fault_.empty()) return fault_;
	// Cut off midway, so that the save to be spoiled is that of a run still going on.
	End(true);
	Spoil();
	Start("Application");
	playUntil([&] { return EndlessStageControl::Instance()->CurrentZone >= untilZone; });
	return fault_;
}

// ---- What it sees

std::set<std::string> Monkey::Everything() {
	// Uses the same "scene " and "panel " prefixes as Look, so this set can be compared with
	// reached. Loading scenes and Application are left out, though Look may still note them.
	std::set<std::string> all;
	for (auto& scene : ScenesBelow(*world_, ""))
		if (!scene.starts_with("Loading") && scene != "Application") all.insert("scene " + scene);
	for (const TypeInfo* type : AllTypes())
		if (IsPanelClass(*type)) all.insert(std::string("panel ") + type->name);
	return all;
}

void Monkey::Look() {
	// exchange returns the old name, while the right side is a reference that is read after the
	// swap, so this holds just when the scene has changed. The mood is then drawn anew: keen in
	// 70% of cases, steadfast in half of those, 35% in all.
	if (std::exchange(scene_, world_->ActiveScene()) != scene_) {
		isKeen_ = random_.Chance(0.7f);
		isSteadfast_ = isKeen_ && random_.Chance(0.5f);
	}
	reached.insert("scene " + scene_);
	for (Rect* rect : world_->FindAll<Rect>())
		for (Component* c : rect->object->Components())
			if (c->Type().Is(PanelBase::StaticType()) || IsPanelClass(c->Type()))
				reached.insert(std::string("panel ") + c->Type().name);
	fault_ = Hang();
}

// Describes the first sign that has lasted longer than its patience, or returns an empty text.
std::string Monkey::Hang() {
	auto panels = world_->FindAll<ModalPanel>();
	auto holders = std::ranges::count_if(panels, [](ModalPanel* panel) { return panel->IsOpen() && panel->pauseGame; });
	// Each open panel that pauses accounts for one pause. Two pauses with one such panel mean that
	// something else holds the time. A time scale of 0 outside the game's own pause counts as one.
	int pauses = GameManager::IsGamePause() ? GameManager::Instance()->PauseCount() : world_->time.scale == 0;
	bool isOver = GameManager::State() == GameState::Success || GameManager::State() == GameState::Fail;
	const struct {
		const char* what;
		bool isSo;
		float patience; // s
	} signs[] = {
	    {"the loading screen stays", LoadingScene::Loading(), ShortHang},
	    {"time stands still without a panel", pauses > holders, ShortHang},
	    {"there is nothing to press", (!panels.empty() || (isOver && !IsInSample())) && Widgets().empty(), 2 * ShortHang},
	    {"the pause doesn't end", GameManager::IsGamePause(), LongHang},
	};
	double now = world_->time.realNow;
	// A sign's clock starts when it is first seen, and try_emplace keeps that time; one look
	// without the sign erases it. Seen at 10 s and still there at 30.3 s, a patience of 20 s is
	// exceeded.
	for (auto& [what, isSo, patience] : signs) {
		if (!isSo)
			since_.erase(what);
		else if (now - since_.try_emplace(what, now).first->second > patience)
			return std::string(what) + " in " + scene_ + (panels.empty() ? "" : ", at " + panels.back()->object->Path());
	}
	return "";
}

/// Those that a finger can press now.
std::vector<SceneObject*> Monkey::Widgets() {
	std::vector<SceneObject*> showing;
	// Whatever is returned has a point on the screen at this moment, which is why callers may
	// dereference ScreenPointOf as long as no frame has passed since.
	for (Selectable* widget : world_->FindAll<Selectable>())
		if (widget->CanInteract() && world_->Get<UiSystem>().ScreenPointOf(widget->object)) showing.push_back(widget->object);
	return showing;
}

/// Most often; now and then any. Null when there is none.
SceneObject* Monkey::LeastTried(std::vector<SceneObject*> objects) {
	if (objects.empty()) return nullptr;
	// min takes the first of equals, so shuffling makes the choice among equally tried ones
	// random.
	random_.Shuffle(objects);
	// Counted by path, not by object, so the counts outlive a restart and objects with the same
	// path share one.
	auto tries = [this](SceneObject* o) -> int& { return tries_[o->Path()]; };
	SceneObject* chosen = random_.Chance(0.3f) ? objects[0] : std::ranges::min(objects, {}, tries);
	tries(chosen)++;
	return chosen;
}

// The braces fix the order of the two draws, x before y, so a seed gives the same place
// everywhere.
Vec2 Monkey::AnyPlace() { return Vec2(world_->Get<Screen>().Size()) * Vec2{random_.Value(), random_.Value()}; }

bool Monkey::IsInControl() {
	// Also the guard for the deeds that use Steered() without a test of their own.
	return PlayerContainer::Steered() && JoystickControl::Instance() && world_->time.scale > 0 && !LoadingScene::Loading() &&
	    !world_->Find<ModalPanel>() && GameManager::State() != GameState::Fail && GameManager::State() != GameState::Success;
}

/// The hole and the robot are no bodies.
bool Monkey::IsCleaning() {
	return (scene_ == GameConstant::SCENE_PUSHRUBBISH || scene_ == GameConstant::SCENE_CLEARRUBBISH) && GameManager::IsRunning();
}

// ---- Deeds

void Monkey::Act() {
	// The first number is the weight in general, the second while keen and able to act. GetOn thus
	// has 80 of 952 at first, but 300 of 412 when keen; a weight of 0 rules a deed out. Each deed
	// must let a frame pass even if it finds nothing to do, or the loop in Play would not move on.
	static constexpr Deed Deeds[] = {
	    {&Monkey::TapWidget, 300, 20},
	    {&Monkey::TapTwoWidgets, 40, 2},
	    {&Monkey::TapAnywhere, 60, 10},
	    {&Monkey::Drag, 60, 10},
	    {&Monkey::DragThing, 60, 5},
	    {&Monkey::PressKey, 110, 20},
	    {&Monkey::PressPad, 110, 20},
	    {&Monkey::PushStick, 30, 10},
	    {&Monkey::TypeAndScroll, 15, 0},
	    {&Monkey::ChangeDevice, 10, 2},
	    {&Monkey::LoseFocus, 20, 5},
	    {&Monkey::Restart, 2, 4},
	    {&Monkey::Idle, 40, 0},
	    {&Monkey::GetOn, 80, 300},
	    {&Monkey::Die, 15, 4},
	};
	if (isKeen_ && scene_ == GameConstant::SCENE_MERGESCENE && !world_->Find<ModalPanel>() && random_.Chance(0.9f))
		return DragThing();
	bool isKeen = isKeen_ && (IsInControl() || IsCleaning());
	// The remaining tenth falls through to the table, so that even a steadfast player does
	// something odd at times.
	if (isKeen && isSteadfast_ && random_.Chance(0.9f)) return GetOn();
	if (isKeen_ && world_->Find<PausePanel>() && random_.Chance(0.7f)) {
		Tell("plays on");
		input_->PressKey("escape"), Frame();
		input_->ReleaseKey("escape"), Wait(0.2f);
		return;
	}
	(this->*random_.PickByWeight(Deeds, [=](const Deed& deed) { return isKeen ? deed.keen : deed.idle; })->act)();
	if (random_.Chance(0.6f)) Wait(random_.Range(0, 0.5f));
}

void Monkey::TapAt(Vec2 place) {
	if (random_.Chance(0.7f)) {
		// Down and up come in separate frames, so the game sees a press before its release. The
		// mouse also needs a frame to arrive first.
		input_->TouchDown(0, place), Frame();
		input_->TouchUp(0), Frame();
		return;
	}
	MouseButton button = random_.Chance(0.9f) ? MouseButton::Left : MouseButton::Right;
	input_->MoveMouse(place), Frame();
	input_->PressMouse(button), Frame();
	input_->ReleaseMouse(button), Frame();
}

/// Sometimes thrice in a row.
void Monkey::Press(SceneObject& widget) {
	Vec2 place = *world_->Get<UiSystem>().ScreenPointOf(&widget);
	int taps = random_.Chance(0.2f) ? 3 : 1;
	Tell(FillText("taps {0} x{1}", {widget.Path(), taps}));
	// Asked before the taps, which may close a panel and take the widget with it. The place is
	// kept for the same reason.
	bool isBox = widget.GetComponent<InputField>();
	while (taps-- > 0) TapAt(place);
	if (isBox) input_->Type(random_.Pick(MonkeyTexts)), Frame();
}

void Monkey::TapWidget() {
	SceneObject* widget = LeastTried(Widgets());
	widget ? Press(*widget) : Wait(0.2f);
}

/// Both are let go in the same frame.
void Monkey::TapTwoWidgets() {
	auto widgets = Widgets();
	if (widgets.empty()) return Frame();
	for (int finger : {0, 1}) {
		// Both fingers may land on the same widget.
		SceneObject* widget = random_.Pick(widgets);
		Tell("puts a finger on " + widget->Path());
		input_->TouchDown(finger, *world_->Get<UiSystem>().ScreenPointOf(widget));
	}
	Wait(0.1f);
	input_->TouchUp(0), input_->TouchUp(1), Frame();
}

void Monkey::TapAnywhere() {
	Tell("taps anywhere");
	TapAt(AnyPlace());
}

/// Sometimes the finger stays down over the next deeds.
void Monkey::DragBetween(Vec2 from, Vec2 to) {
	// An earlier drag may have left this finger down, so it is lifted first and the game gets a
	// frame to notice.
	input_->TouchUp(HeldFinger), Frame();
	input_->TouchDown(HeldFinger, from), Frame();
	// With 4 steps the finger passes a quarter, a half and three quarters of the way; the last
	// step lands exactly on the goal.
	for (int steps = random_.Inclusive(1, 20), step = 1; step <= steps; step++)
		input_->TouchMove(HeldFinger, glm::mix(from, to, float(step) / float(steps))), Frame();
	if (random_.Chance(0.8f)) input_->TouchUp(HeldFinger);
}

void Monkey::Drag() {
	Tell("drags");
	// Drawn in a statement of its own: the order in which arguments are evaluated is not fixed,
	// and the start and goal of a seed could swap.
	Vec2 from = AnyPlace();
	DragBetween(from, AnyPlace());
}

/// From one thing of the scene to another: that is how the farm is played.
void Monkey::DragThing() {
	UiSystem& ui = world_->Get<UiSystem>();
	std::vector<SceneObject*> things;
	for (Collider* collider : world_->FindAll<Collider>())
		if (ui.ScreenPointOf(collider->object)) things.push_back(collider->object);
	if (things.empty()) return Frame();
	// Both may be the same thing; the finger then goes down and stays in place.
	SceneObject *thing = random_.Pick(things), *onto = random_.Pick(things);
	Tell("drags " + thing->Path() + " onto " + onto->Path());
	DragBetween(*ui.ScreenPointOf(thing), *ui.ScreenPointOf(onto));
}

void Monkey::PressKey() {
	std::vector<const char*> keys{random_.Pick(MonkeyKeys)};
	if (random_.Chance(0.2f)) keys.push_back(random_.Pick(MonkeyKeys));
	// Replaces the keys drawn above, and only where Start has switched the developer option on.
	if (save_ == Save::Samples && random_.Chance(0.1f)) keys = {"leftCtrl", "leftAlt", "f3"};
	for (const char* key : keys) Tell(std::string("presses ") + key), input_->PressKey(key);
	// Mostly 0 s, which still holds the keys for one frame.
	Wait(random_.Chance(0.8f) ? 0 : random_.Range(0, 1.5f));
	for (const char* key : keys) input_->ReleaseKey(key);
	Frame();
}

void Monkey::PressPad() {
	const char* button = random_.Pick(MonkeyButtons);
	Tell(std::string("presses the pad's ") + button);
	input_->PadButton(0, button, true), Wait(random_.Chance(0.8f) ? 0 : random_.Range(0, 1.5f));
	input_->PadButton(0, button, false), Frame();
}

void Monkey::PushStick() {
	const char* stick = random_.Pick(MonkeySticks);
	Tell(std::string("pushes the stick ") + stick);
	input_->PadStick(0, stick, random_.InDisc()), Wait(random_.Range(0, 1));
	// Otherwise the stick stays pushed over the next deeds, until LetGo or another push.
	if (random_.Chance(0.8f)) input_->PadStick(0, stick, {0, 0});
}

void Monkey::TypeAndScroll() {
	Tell("types and scrolls");
	input_->Type(random_.Pick(MonkeyTexts));
	input_->MoveMouse(AnyPlace());
	input_->TurnWheel({0, random_.Range(-9, 9)}), Frame();
}

void Monkey::ChangeDevice() {
	if (random_.Chance(0.3f)) {
		Tell("resizes the window");
		world_->Get<Screen>().Resize(random_.Pick(MonkeyScreens));
	} else if (input_->Find(DeviceKind::Gamepad)) {
		Tell("unplugs the pad");
		input_->DisconnectPad(0);
	} else {
		Tell("plugs a pad in");
		input_->ConnectPad(random_.Chance(0.5f) ? "DualShockGamepad" : "XInputController");
	}
	Frame();
}

void Monkey::LoseFocus() {
	bool isPaused = random_.Chance(0.5f);
	double away = random_.Pick(MonkeyAbsences);
	Tell(FillText("takes the focus for {0} s", {away}));
	input_->ChangeFocus(false);
	if (isPaused) world_->SetPaused(true);
	if (random_.Chance(0.5f)) TapAt(AnyPlace());
	// Only the device's clock jumps; no frames run for the absence and played_ does not grow. A
	// negative absence sets the clock back.
	device_.clock += away;
	// Undone in reverse: the pause is lifted before the focus returns.
	if (isPaused) world_->SetPaused(false);
	input_->ChangeFocus(true), Frame();
}

void Monkey::Restart() {
	// Must come before End, as it lists the scenes through the running world.
	std::string scene = NextScene();
	// A program that wants to quit is ended properly; another is cut off in 60% of cases.
	End(!world_->WantsToQuit() && random_.Chance(0.6f));
	device_.clock += random_.Pick(MonkeyAbsences);
	if (save_ == Save::Spoiled) Spoil();
	Start(scene);
	Frame();
}

std::string Monkey::NextScene() {
	if (save_ != Save::Samples && save_ != Save::Spoiled) return "Application";
	auto scenes = ScenesBelow(*world_, save_ == Save::Samples ? "samples/" : "");
	if (save_ == Save::Spoiled)
		std::erase_if(scenes, [](auto& name) { return name.starts_with("Loading") || name.starts_with("samples/"); });
	// Goes through the scenes in turn, and the seed shifts where it begins: seed 5 at 9 starts,
	// with 12 scenes, gives index 14 % 12 = 2. The list must not be empty, since its size divides.
	return scenes[(seed_ + size_t(device_.starts)) % scenes.size()];
}

void Monkey::Idle() {
	Tell("waits");
	LetGo();
	Wait(random_.Range(0, 3));
}

// Releases what earlier deeds may have left held, so that it does not mix with the autopilot's
// steering or an idle wait.
void Monkey::LetGo() {
	input_->TouchUp(HeldFinger);
	if (input_->Find(DeviceKind::Gamepad))
		for (const char* stick : MonkeySticks) input_->PadStick(0, stick, {0, 0});
}

void Monkey::GetOn() {
	// While cleaning there is nobody to steer, so two seconds simply pass; elsewhere just one
	// frame.
	if (!IsInControl()) return Wait(IsCleaning() ? 2 : 0);
	LetGo();
	if (scene_ == GameConstant::SCENE_MAINBASE || (IsInSample() && random_.Chance(0.3f))) return JumpIntoCircle();
	Tell("lets the autopilot steer");
	// Half a second to three seconds, cut short once a panel, a loading screen or the end of the
	// game takes control away.
	for (int frames = random_.Inclusive(15, 90); frames > 0 && IsInControl(); frames--) pilot_->Steer(), Frame();
	if (!IsInControl()) return;
	// Stops the autopilot's last push, which would otherwise carry over into what follows.
	pilot_->Push(Vec3(0));
	if (random_.Chance(0.7f)) StrikeEnemies();
	if (random_.Chance(0.1f)) FreePartner();
}

/// A run has few, so its party would never be full.
void Monkey::FreePartner() {
	// Asked again, because the strike just before may have ended the fight.
	if (scene_ != GameConstant::SCENE_ENDLESS || !IsInControl()) return;
	Tell("frees a partner");
	Pose here{PlayerContainer::Steered()->Position()};
	if (SceneObject* slime = world_->Instantiate("Prefabs/AllItem/Hostage/HostageSlime", {.pose = here}))
		slime->GetComponent<HostageSlime>()->Rescue();
	Wait(2);
}

/// And presses a button of what comes up there.
void Monkey::JumpIntoCircle() {
	auto isCircle = [this](SceneObject& place) {
		return place.Name() == "Circle" || (IsInSample() && place.GetComponent<TriggerVolume>());
	};
	std::vector<SceneObject*> circles;
	for (Collider* collider : world_->FindAll<Collider>())
		if (collider->isTrigger && isCircle(*collider->object)) circles.push_back(collider->object);
	SceneObject* circle = LeastTried(circles);
	if (!circle) return Frame();
	Tell("jumps into " + circle->Path());
	PlayerContainer::Steered()->SetPosition(Flat(circle->Position()));
	// Noted before the wait, so that afterwards only widgets with new paths are pressed. Those on
	// a PlaceCard stay in the choice even if they were showing already.
	std::set<std::string> before;
	for (SceneObject* widget : Widgets()) before.insert(widget->Path());
	Wait(1.5f);
	auto popUp = Widgets();
	std::erase_if(
	    popUp, [&](SceneObject* widget) { return before.contains(widget->Path()) && !widget->GetInParents<PlaceCard>(); });
	if (SceneObject* button = LeastTried(popUp)) Press(*button);
	Wait(0.5f);
}

void Monkey::StrikeEnemies() {
	EnemyContainer* room = EnemyContainer::Instance();
	if (!room) return;
	Tell("strikes the enemies down");
	// Goes through a copy, since a death may change the room's own list during the loop.
	for (auto& enemy : std::vector(room->aliveEnemyList))
		if (enemy && enemy->IsActive && enemy->CanBeTarget() && !enemy->IsFriend && !enemy->IsStaticProp())
			enemy->TakeDamage({.attacker = PlayerContainer::Instance()->ControlledPlayerBase, .dmg = Deadly});
}

void Monkey::Die() {
	EnemyContainer* room = EnemyContainer::Instance();
	// Asks the world for the scene, as scene_ is only as fresh as the last look. Where no fight is
	// on, the deed is just a frame.
	if (IsInControl() && room && !room->IsClear && world_->ActiveScene() != GameConstant::SCENE_MAINBASE) {
		Tell("takes a deadly hit");
		PlayerContainer::Instance()->ControlledPlayerBase->TakeDamage({.dmg = Deadly});
	}
	Frame();
}
