/*
 * Feeds simulated keys, pads, mice and fingers into the game and checks what its input layer makes
 * of them: action maps, buttons bound to keys, the focus border and the mouse that a pad steers.
 * Each test builds a Stage, empty or from a piece of layout text, and sends input through
 * stage.input or the shortcuts Key, Pad and Tap. Frames have to pass between an input and a check,
 * since much of this code reacts only in a later frame. Clicks and events are mostly gathered as
 * text, so that one comparison covers their order and their number.
 */
#include "engine/ui/Canvas.h"
#include "engine/ui/UiSystem.h"
#include "game/core/GameManager.h"
#include "game/input/FocusWidgets.h"
#include "game/input/GamePlayerInput.h"
#include "game/input/InputDevices.h"
#include "game/input/UIBtnBind.h"
#include "game/input/UIManager.h"
#include "game/input/VirtualMouse.h"
#include "game/ui/widgets/DialogPanel.h"
#include "tests/Stage.h"

namespace {
/// A panel whose button is bound to Escape and East.
std::string BoundPanel(const std::string& name, int order, bool active) {
	return '"' + name + R"(": {"Rect": {}, "UINavBind": {}, "UISortOrder": {"sortOrder": )" + std::to_string(order) +
	    "}, \"active\": " + (active ? "true" : "false") + R"(, "children": {
		"Go": {"from": "UI/Widgets/PrimaryButton", "children": {"Prompt": {"from": "UI/Widgets/Prompt"}}}}})";
}
// Adds sign to heard whenever the event fires. Both are kept by reference or pointer, so they must
// live as long as the event can fire.
void Note(Event<>& event, std::string& heard, const char* sign) {
	event.Add([&heard, sign] { heard += sign; });
}
} // namespace

TEST(ActionMaps, ChordsNeedBothModifiersAndADeveloper) {
	for (bool developer : {false, true}) {
		Stage stage("", developer);
		GamePlayerInput actions;
		int granted = 0;
		actions.Debug.AddRes.performed.Add([&](auto&) { granted++; });
		actions.Enable();
		stage.input.PressKey("leftCtrl"), stage.Key("f1");
		EXPECT_EQ(granted, 0);
		// leftCtrl is still down from the step before, so F1 completes the chord now. Both
		// shoulders with Start make the second one: 1 + 1 = 2 for a developer, 0 for anyone else.
		stage.input.PressKey("leftAlt"), stage.Key("f1");
		stage.input.PadButton(0, "LeftShoulder", true), stage.input.PadButton(0, "RightShoulder", true), stage.Pad("Start");
		EXPECT_EQ(granted, developer ? 2 : 0);
	}
}

TEST(ActionMaps, EachUserSwitchesItsOwn) {
	Stage stage;
	GamePlayerInput one, other;
	one.Merge.Enable(), other.Merge.Enable(), other.PlayerInput.Enable();
	one.Merge.Disable();
	// W and A are held together, yet TowerMove reads straight left and no diagonal.
	stage.input.PadButton(0, "South", true), stage.input.PressKey("w"), stage.input.PressKey("a"), stage.Frames(1);
	EXPECT_FALSE(one.Merge.Drag.IsPressed());
	EXPECT_TRUE(other.Merge.Drag.IsPressed());
	EXPECT_EQ(other.PlayerInput.TowerMove.Read(), Vec2(-1, 0));
	// Contains goes by the action itself and not by its name: the other user's Drag is a stranger
	// here.
	EXPECT_TRUE(one.Contains(*one.FindAction("Merge/Drag")) && !one.Contains(other.Merge.Drag));
	EXPECT_EQ(one.FindBinding("<Keyboard>/space"), std::pair(&one.PlayerInput.Run, 1));
}

TEST(ActionMaps, AReceiverHearsEachPhaseOnceUntilItIsTakenOff) {
	struct Hand : GamePlayerInput::IMergeActions {
		void OnDrag(const InputContext& drag) override { heard += ToText(drag.phase) + " "; }
		std::string heard;
	} first, second;
	Stage stage;
	GamePlayerInput actions;
	actions.Enable();
	// Adding a receiver twice, or a null one, must change nothing. Otherwise first would hear each
	// phase twice.
	actions.Merge.AddCallbacks(&first), actions.Merge.AddCallbacks(&first), actions.Merge.AddCallbacks(nullptr);
	stage.Pad("South");
	// SetCallbacks puts second in the place of first, and after RemoveCallbacks the third press
	// reaches neither. So each of them has heard exactly one press.
	actions.Merge.SetCallbacks(&second), stage.Pad("South");
	actions.Merge.RemoveCallbacks(&second), stage.Pad("South");
	EXPECT_EQ(first.heard, "Started Performed Canceled ");
	EXPECT_EQ(second.heard, first.heard);
	EXPECT_TRUE(
	    actions.AnyScheme() && actions.GamepadScheme() && actions.KeyboardandMouseScheme() && actions.TouchscreenScheme());
}

TEST(BoundButtons, OnlyTheTopmostPanelsAnswer) {
	Stage stage(BoundPanel("Low", 0, true) + "," + BoundPanel("High", 10, false) + "," + BoundPanel("Twin", 10, false));
	std::string heard;
	for (const char* name : {"Low", "High", "Twin"}) Note(stage.Get<Button>(name + std::string("/Go")).onClick, heard, name);
	stage.At("High").SetActive(true), stage.At("Twin").SetActive(true);
	// A panel that was just switched on doesn't count yet; the top order is still that of Low.
	EXPECT_EQ(UIManager::TopOrder(), 0);
	stage.Frames(6);
	stage.Key("escape");
	// High and Twin share the order 10, so both answer the one key, while Low beneath them stays
	// silent and is faded out.
	EXPECT_EQ(heard, "HighTwin");
	EXPECT_EQ(stage.Get<Group>("Low").alpha, 0);
	stage.At("High").SetActive(false), stage.At("Twin").SetActive(false);
	// One frame is enough for Low to answer again, as it was never switched off itself.
	stage.Frames(1);
	stage.Pad("East");
	EXPECT_EQ(heard, "HighTwinLow");
	EXPECT_TRUE(stage.Get<Button>("Low/Go").CanInteract());
}

TEST(BoundButtons, AreDeafAtFirstAndWhileTheyMayNotBePressed) {
	Stage stage(BoundPanel("Panel", 0, false));
	std::string heard;
	Note(stage.Get<Button>("Panel/Go").onClick, heard, "x");
	for (int waited : {3, 4}) { // the press comes in the frame after
		// Switching the panel off and on starts its deaf time anew, so both rounds begin alike:
		// after 3 frames the press is lost, after 4 it counts.
		stage.At("Panel").SetActive(false), stage.At("Panel").SetActive(true);
		stage.Frames(waited);
		stage.Key("escape");
		EXPECT_EQ(std::exchange(heard, ""), waited == 4 ? "x" : "");
	}
	// The press falls into the loading and is dropped, not kept for later: heard is still empty at
	// the end.
	GameManager::SetStageLoading(true), stage.Key("escape"), GameManager::SetStageLoading(false);
	EXPECT_TRUE(stage.Reads("Esc"));
	// A button that can't be clicked takes its prompt away as well.
	stage.Get<UIBtnBind>("Panel/Go/Prompt").SetCanClick(false), stage.Key("escape");
	EXPECT_FALSE(stage.Reads("Esc"));
	EXPECT_EQ(heard, "");
	stage.Play(0.1f);
	EXPECT_EQ(stage.Get<Rect>("Panel/Go").Position(), Vec2(0)) << "however fast it was pressed, it comes up again";
}

TEST(FocusButtons, TheBorderFollowsTheDeviceAndOnlyWhatItMarksIsPressed) {
	// Both Sell buttons listen to the same action and can't take the focus themselves. Which one
	// answers depends on the card that is marked.
	auto card = [](const char* name, const char* x) {
		return '"' + std::string(name) + R"(": {"Rect": {"size": [300, 300], "position": [)" + x + R"(, 0]}, "Image": {},
			"SelectBtn": {"selectedGo": "./Border"}, "children": {"Border": {"active": false},
			"Sell": {"Rect": {}, "Button": {"focusable": false}, "UIBtnBind": {"actionRef": "Input/Menus/Panel/Cancel"}}}})";
	};
	Stage stage(card("A", "0") + "," + card("B", "400"));
	std::string heard;
	Note(stage.Get<Button>("A/Sell").onClick, heard, "A"), Note(stage.Get<Button>("B/Sell").onClick, heard, "B");
	// Card A lies in the middle of the screen. Touching it shows no border, as borders are for
	// devices without a pointer.
	stage.Tap({960, 540});
	EXPECT_FALSE(stage.At("A/Border").IsActive());
	// The first press on the pad only brings up the border. If it sold something too, the player
	// would sell a card that he hadn't seen marked.
	stage.Pad("East");
	EXPECT_TRUE(stage.At("A/Border").IsActive());
	EXPECT_EQ(heard, "");
	// Now A is marked and sold, DpadRight moves on to B, and the same button sells that one.
	stage.Pad("East"), stage.Pad("DpadRight"), stage.Pad("East");
	EXPECT_EQ(heard, "AB");
	EXPECT_FALSE(stage.At("A/Border").IsActive());
	// Card B stands 400 to the right of the middle: 960 + 400 = 1360.
	stage.Tap({1360, 540});
	EXPECT_FALSE(stage.At("B/Border").IsActive());
}

TEST(FocusButtons, SelectorsStepWhereTheirRowEnds) {
	Stage stage(R"("Row": {"from": "UI/Widgets/Selector", "SelectArrow": {"options": ["A", "B", "C"]}},
		"Beside": {"from": "UI/Widgets/IconButton", "active": false, "Rect": {"position": [-700, 0]}})");
	auto& row = stage.Get<SelectArrow>("Row");
	stage.Tap(stage.At("Row/More").Position());
	EXPECT_TRUE(row.IsSelected());
	// The second DpadRight stays at C: the options don't start over at their end.
	for (auto [button, shown] : {std::pair("South", "B"), {"DpadRight", "C"}, {"DpadRight", "C"}, {"DpadLeft", "B"}}) {
		stage.Pad(button);
		EXPECT_TRUE(stage.Reads(shown)) << button;
	}
	// With a neighbour on its left the row no longer steps that way. The key moves the focus
	// there, and the row stays at B, which is index 1.
	stage.At("Beside").SetActive(true), stage.Frames(1);
	stage.input.PressKey("leftArrow"), stage.input.ReleaseKey("leftArrow"), stage.Frames(1); // a tap within one slow frame
	EXPECT_EQ(row.Value(), 1);
	EXPECT_TRUE(stage.Get<Button>("Beside").IsSelected());
}

TEST(Devices, APadThatComesLateIsNoticedAndTheCursorRests) {
	Stage stage;
	std::string heard;
	Note(InputDeviceDetector::Instance()->onSwitchToGamepad, heard, "pad ");
	Note(InputDeviceDetector::Instance()->onSwitchToMouse, heard, "mouse ");
	stage.input.ConnectPad("XInputController"), stage.Pad("South");
	EXPECT_FALSE(stage.input.IsCursorShown());
	stage.input.MoveMouse({5, 5}), stage.input.MoveMouse({50, 50});
	stage.Play(4.9f);
	EXPECT_EQ(heard, "pad mouse ");
	// Paused time doesn't count towards the cursor's rest. With it, 5.9 s would have passed and
	// the cursor would be gone by now; without it, that happens in the next step, at 5.1 s.
	GameManager::Instance()->GamePause(), stage.Play(1), GameManager::Instance()->GameResume();
	EXPECT_TRUE(stage.input.IsCursorShown());
	stage.Play(0.2f);
	EXPECT_FALSE(stage.input.IsCursorShown());
}

TEST(Devices, APadsMouseClicksButtonsAndDragsThings) {
	Stage stage;
	stage.world.LoadScene("samples/interface"), stage.Frames(8);
	auto& mouse = *stage.world.Find<MyVirtualMouseInput>();
	// Pushes the stick towards goal, frame by frame, until the mouse is within 8 pixels, and gives
	// up after 600 frames. The distance check also keeps normalize away from a vector of length
	// zero. The stick is let go at the end, or the mouse would drift on.
	auto glideTo = [&](Vec2 goal) {
		for (int frame = 0; frame < 600 && glm::distance(mouse.Position(), goal) > 8; frame++)
			stage.input.PadStick(0, "Right", glm::normalize(goal - mouse.Position())), stage.Frames(1);
		stage.input.PadStick(0, "Right", {0, 0}), stage.Frames(2);
	};
	auto trigger = [&](float pressed) { stage.input.PadStick(0, "RightTrigger", {pressed, 0}), stage.Frames(3); };
	Vec2 start = mouse.Position();
	stage.input.PadStick(0, "Right", {1, 0}), stage.Frames(31);
	EXPECT_NEAR(mouse.Position().x - start.x, 200, 0.5);
	// The stick is still held, so the mouse runs on to the right edge and is stopped there.
	stage.Play(1);
	EXPECT_EQ(mouse.Position().x, 1920);

	glideTo(stage.At("Menu/SmallToast").Position()), trigger(1), trigger(0), stage.Play(0.2f);
	EXPECT_EQ(stage.Count("Common/CanvasTop", "InformTextUI"), 1);

	SceneObject& crate = *stage.world.FindObject("Crate");
	Vec3 before = crate.Position();
	Vec2 onCrate = *stage.world.Get<UiSystem>().ScreenPointOf(&crate) + Vec2(0, 30);
	glideTo(onCrate - Vec2(0, 200)), trigger(1), glideTo(onCrate), trigger(0);
	EXPECT_EQ(crate.Position(), before) << "a press beside it doesn't take it along";
	// This press begins on the crate. 150 pixels move it by about one unit, and the way after the
	// release no longer takes it along.
	trigger(1), glideTo(onCrate + Vec2(150, 0)), trigger(0), glideTo(onCrate + Vec2(400, 0));
	EXPECT_NEAR(crate.Position().x - before.x, 1, 0.15);
	EXPECT_EQ(crate.Position().y, 0);

	glideTo(stage.At("Menu/Toast").Position());
	// From here on another action clicks: the trigger brings no text, West does.
	mouse.SetAction(mouse.leftButtonAction, GamePlayerInput().PlayerInput.QuitControl);
	trigger(1), trigger(0), stage.Play(0.2f);
	EXPECT_EQ(stage.Count("Common/CanvasTop", "FlyTextUI"), 0);
	stage.Pad("West"), stage.Play(0.2f);
	EXPECT_EQ(stage.Count("Common/CanvasTop", "FlyTextUI"), 1);

	glideTo(stage.At("Menu").Position());
	bool agreed = false;
	DialogPanel::ShowDialogNew("Sure?", "Really?", [&] { agreed = true; }, false);
	stage.Play(1);
	EXPECT_TRUE(stage.world.Get<UiSystem>().ShowsFocus()) << "the pad's mouse is no mouse of the player's";
	stage.Pad("South"), stage.Play(0.5f);
	EXPECT_TRUE(agreed);

	// With its component goes the device that it had added; only native ones may be left.
	stage.world.Destroy(&mouse), stage.Frames(1);
	for (InputDevice* device : stage.input.Devices()) EXPECT_TRUE(device->native);
}

TEST(Devices, AFingerDragsThingsToo) {
	Stage stage;
	stage.world.LoadScene("samples/interface"), stage.Frames(8);
	SceneObject& crate = *stage.world.FindObject("Crate");
	float before = crate.Position().x;
	Vec2 onCrate = *stage.world.Get<UiSystem>().ScreenPointOf(&crate) + Vec2(0, 30);
	stage.input.MoveMouse({1900, 1000}), stage.Frames(1); // a mouse that lies elsewhere has no say
	stage.input.TouchDown(1, onCrate), stage.Frames(2);
	// The same 150 pixels as with the pad's mouse, and the same unit of way.
	stage.input.TouchMove(1, onCrate + Vec2(150, 0)), stage.Frames(2);
	stage.input.TouchUp(1), stage.Frames(2);
	EXPECT_NEAR(crate.Position().x - before, 1, 0.15);
}
