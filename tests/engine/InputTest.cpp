/*
 * Feeds keys, pads, mice and fingers into Input, runs a frame, and checks what actions, pointers
 * and device events report. Input given between frames takes effect in the next Frame call, so
 * each step is a feed, a Frame and a look. The fixture reads its actions from JSON text and leaves
 * them off; a test enables what it needs. The last test sends the same kinds of input through
 * SDL's queue and a virtual pad instead.
 */
#include "engine/input/Input.h"

#include <SDL.h>
#include <gtest/gtest.h>

#include <cstdlib>

#include "engine/render/Screen.h"

namespace {
// The key r drives both Jump and Quit, but only Jump has initialStateCheck, and only the stick's
// binding is in the group "Pads". Tests below rest on these differences.
constexpr const char* ActionsText = R"({"name": "Test", "maps": [{"name": "Play", "actions": [
	{"name": "Move", "type": "Value", "expectedControlType": "Vector2"},
	{"name": "Jump", "initialStateCheck": true}, {"name": "Quit"}, {"name": "Cheat"}, {"name": "Point", "type": "Value"}],
	"bindings": [{"path": "<Gamepad>/leftStick", "action": "Move", "groups": "Pads"},
	{"path": "2DVector", "action": "Move", "isComposite": true},
	{"name": "up", "path": "<Keyboard>/w", "action": "Move", "isPartOfComposite": true},
	{"name": "down", "path": "<Keyboard>/s", "action": "Move", "isPartOfComposite": true},
	{"name": "left", "path": "<Keyboard>/a", "action": "Move", "isPartOfComposite": true},
	{"name": "right", "path": "<Keyboard>/d", "action": "Move", "isPartOfComposite": true},
	{"path": "<Keyboard>/r", "action": "Jump"}, {"path": "<Gamepad>/rightTrigger", "action": "Jump"},
	{"path": "<Keyboard>/r", "action": "Quit"},
	{"path": "TwoModifiers", "action": "Cheat", "isComposite": true},
	{"name": "modifier1", "path": "<Keyboard>/leftCtrl", "action": "Cheat", "isPartOfComposite": true},
	{"name": "modifier2", "path": "<Keyboard>/leftAlt", "action": "Cheat", "isPartOfComposite": true},
	{"name": "binding", "path": "<Keyboard>/f1", "action": "Cheat", "isPartOfComposite": true},
	{"path": "<Pointer>/position", "action": "Point"}]}]})";

class InputTest : public testing::Test {
protected:
	World w{{}};
	// A reference into the world, so w has to be declared before it.
	Input& input = w.Get<Input>();
	InputActions actions;
	std::string heard;

	void SetUp() override {
		ASSERT_TRUE(FromJsonText(actions, ActionsText, "test"));
		// The actions come straight from text, not through the assets, so this step is done by
		// hand, before a test looks them up.
		actions.OnLoad();
	}
	void TearDown() override { EXPECT_EQ(w.errorCount, 0); }
	void Frame() { w.Frame(1 / 60.0f); }
	/// Writes down what an action tells: "s" started, "p" performed, "c" canceled.
	void Listen(InputAction& a) {
		// The phase is the index into "spc", so started, performed and canceled have to be
		// numbered 0, 1 and 2.
		auto note = [this](const InputContext& c) { heard += "spc"[int(c.phase)]; };
		for (InputEvent* e : {&a.started, &a.performed, &a.canceled}) e->Add(note);
	}
	// Empties the record as it is read, so each check sees just what came since the last one.
	std::string Heard() { return std::exchange(heard, ""); }
};

class Steered : public Component {
	COMPONENT(Steered, Component)

public:
	Vec2 way{0, 0};
	void Steer(Vec2 to) { way = to; }
	OPERATIONS(Steer)
};
REGISTER_COMPONENT(Steered)
} // namespace

TEST_F(InputTest, ButtonsAndValuesTellTheirPhases) {
	InputAction &jump = *actions.Find("Play/Jump"), &move = *actions.Find("Move");
	Listen(jump);
	Listen(move);
	actions.Enable();
	input.PressKey("R");
	input.ReleaseKey("R"); // within one frame: nothing gets lost
	Frame();
	EXPECT_EQ(Heard(), "spc");

	// 0.4 is too little for a press and 0.6 is enough. Back at 0.45 it still counts as held, so
	// the release lies lower than the press.
	input.PadStick(0, "RightTrigger", {0.4f, 0});
	Frame();
	EXPECT_EQ(Heard(), "");
	input.PadStick(0, "RightTrigger", {0.6f, 0});
	Frame();
	EXPECT_TRUE(jump.IsPressed());
	input.PadStick(0, "RightTrigger", {0.45f, 0}); // no flutter around the point of the press
	Frame();
	EXPECT_EQ(Heard(), "sp");
	input.PadStick(0, "RightTrigger", {0, 0});
	Frame();
	EXPECT_EQ(Heard(), "c");

	input.PressKey("d");
	Frame();
	EXPECT_EQ(move.Read(), Vec2(1, 0));
	input.PressKey("w");
	Frame();
	// Two keys together give a direction of length 1: 1 / √2 = 0.7071 on each axis, not 1.
	EXPECT_NEAR(move.Read().y, 0.7071f, 1e-4f);
	input.PadStick(1, "Left", {0, -0.5f}); // the strongest control counts, on whichever pad
	Frame();
	// Started and performed come from d, the second performed from w. The stick at 0.5 is weaker
	// than the keys' 1 and adds nothing until they are released.
	EXPECT_EQ(Heard(), "spp");
	for (const char* key : {"d", "w"}) input.ReleaseKey(key);
	Frame();
	EXPECT_EQ(move.Read(), Vec2(0, -0.5f));
	EXPECT_EQ(move.Device(), input.Devices().back());
	Heard();
	// The cancel comes at once, without a frame in between.
	actions.Disable();
	EXPECT_EQ(Heard(), "c");
}

TEST_F(InputTest, ModifiersHaveToBeHeldBoth) {
	InputAction& cheat = *actions.Find("Cheat");
	cheat.Enable();
	for (const char* key : {"leftCtrl", "F1"}) input.PressKey(key);
	Frame();
	EXPECT_FALSE(cheat.IsPressed());
	// The order doesn't matter: the second modifier may come after the key itself.
	input.PressKey("leftAlt");
	Frame();
	EXPECT_TRUE(cheat.IsPressed());
}

TEST_F(InputTest, CopiesAreSwitchedByThemselves) {
	InputActions copy = actions;
	Listen(*copy.Find("Quit"));
	actions.Enable();
	copy.Enable();
	// The copy keeps its own state, so switching off the original must neither silence it nor
	// leave the original pressed.
	actions.Disable();
	input.PressKey("r");
	Frame();
	EXPECT_EQ(Heard(), "sp");
	EXPECT_FALSE(actions.Find("Quit")->IsPressed());
}

TEST_F(InputTest, WhatIsHeldAlreadyCountsOnlyWhereAsked) {
	// The key is down before the actions are enabled. Jump takes that as a press; Quit needs a
	// release and a fresh press first.
	input.PressKey("r");
	Frame();
	actions.Enable();
	Frame();
	EXPECT_TRUE(actions.Find("Jump")->IsPressed());
	EXPECT_FALSE(actions.Find("Quit")->IsPressed());
	input.ReleaseKey("r");
	Frame();
	input.PressKey("r");
	Frame();
	EXPECT_TRUE(actions.Find("Quit")->IsPressed());
}

TEST_F(InputTest, MasksLimitWhatDrivesAnAction) {
	actions.SetBindingMask("Pads");
	actions.Enable();
	input.PressKey("d");
	// The keys' bindings have no group, so the mask shuts them out.
	Frame();
	EXPECT_EQ(actions.Find("Move")->Read(), Vec2(0));
	// Pads are numbered in the order they come, so the next one connected is taken to have this
	// number.
	int second = input.ConnectPad() + 1;
	input.ConnectPad();
	// Limits the actions to the pad that came last. The stick of the first is then ignored, even
	// at full tilt.
	actions.SetDevices({input.Devices().back()->id});
	input.PadStick(0, "Left", {1, 0});
	Frame();
	EXPECT_EQ(actions.Find("Move")->Read(), Vec2(0));
	input.PadStick(second, "Left", {0.5f, 0});
	Frame();
	EXPECT_EQ(actions.Find("Move")->Read(), Vec2(0.5f, 0));
}

TEST_F(InputTest, PadsComeAndGo) {
	std::string changes;
	input.onDeviceChange.Add([&](InputDevice& d) { changes += d.layout + " "; });
	input.onDeviceListChange.Add([&](InputDevice& d, bool came) { changes += (came ? "+" : "-") + d.layout + " "; });
	InputAction& jump = *actions.Find("Jump");
	Listen(jump);
	jump.Enable();
	int pad = input.ConnectPad("DualShockGamepad");
	input.PadStick(pad, "RightTrigger", {1, 0});
	Frame();
	input.MoveMouse({10, 10});
	Frame();
	input.MoveMouse({30, 10});
	Frame();
	// The cancel has to arrive with the disconnection itself; no frame follows before the check.
	input.DisconnectPad(pad);
	EXPECT_EQ(Heard(), "spc"); // nobody is left pressing
	EXPECT_EQ(jump.Device(), nullptr);
	// The mouse was used last, so the pad's leaving changes nothing more. In the second round
	// below the pad itself was last, and the keyboard takes its place.
	EXPECT_EQ(changes, "+DualShockGamepad DualShockGamepad Mouse -DualShockGamepad ");
	pad = input.ConnectPad();
	input.PadButton(pad, "South", true);
	Frame();
	changes.clear();
	input.DisconnectPad(pad);
	EXPECT_EQ(changes, "-Gamepad Keyboard "); // hints must not go on naming its buttons
}

TEST_F(InputTest, PointersForTheInterface) {
	InputAction& point = *actions.Find("Point");
	point.Enable();
	input.MoveMouse({100, 50});
	input.PressMouse();
	input.ReleaseMouse();
	input.TouchDown(7, {5, 5});
	Frame();
	ASSERT_EQ(input.Pointers().size(), 1u); // the release waits a frame, and all that came after it
	// Buttons are bits: 1 is the left one, and the right one is 2 in the test of the made mouse.
	EXPECT_EQ(input.Pointers()[0].pressed, 1u);
	EXPECT_TRUE(input.AnyPress());
	Frame();
	ASSERT_EQ(input.Pointers().size(), 2u);
	EXPECT_EQ(input.Pointers()[0].released, 1u);
	// Pointers from fingers are numbered from 1 in the order they touch, whatever the machine
	// calls them: finger 7 is 1, and finger 2 becomes 2.
	EXPECT_EQ(input.Pointers()[1].id, 1);
	EXPECT_EQ(point.Read(), Vec2(5, 5)); // where something moved, not where the farther pointer is

	input.TouchMove(7, {8, 9});
	input.TouchDown(2, {50, 60});
	Frame();
	EXPECT_EQ(input.Pointers()[1].delta, Vec2(3, 4));
	EXPECT_EQ(input.Pointers()[2].id, 2);
	input.TouchUp(7);
	Frame();
	EXPECT_EQ(input.Pointers()[1].released, 1u);
	// A lifted finger is listed for one frame with its release and then goes, so the other finger
	// moves up to index 1.
	Frame();
	ASSERT_EQ(input.Pointers().size(), 2u);
	EXPECT_EQ(input.Pointers()[1].position, Vec2(50, 60));
}

TEST_F(InputTest, InASlowFrameAPressAndAReleaseKeepTheirPlaces) {
	input.MoveMouse({10, 0});
	input.PressMouse();
	input.MoveMouse({20, 0});
	input.ReleaseMouse();
	input.MoveMouse({900, 0});
	// Five events take three frames: the press at 10, then the release at 20, then the move to
	// 900. In one frame a click would seem to have happened at 900.
	Frame();
	EXPECT_EQ(input.Pointers()[0].pressed, 1u);
	EXPECT_EQ(input.MousePosition().x, 10);
	Frame();
	EXPECT_EQ(input.Pointers()[0].released, 1u);
	EXPECT_EQ(input.MousePosition().x, 20);
	Frame();
	EXPECT_EQ(input.MousePosition().x, 900);
}

TEST_F(InputTest, AMouseMadeByTheGame) {
	InputDevice& made = input.AddDevice("VirtualMouse");
	input.MoveMouse({3, 4}, made.id);
	input.PressMouse(MouseButton::Right, made.id);
	Frame();
	ASSERT_EQ(input.Pointers().size(), 1u);
	// A made mouse gets a negative number, which keeps it apart from fingers and the machine's own
	// mouse.
	EXPECT_LT(input.Pointers()[0].id, 0);
	EXPECT_EQ(input.Pointers()[0].held, 2u);
	EXPECT_TRUE(input.Held("<Mouse>/rightButton"));
	EXPECT_EQ(input.LastUsed()->layout, "Keyboard"); // its driver counts, not the mouse
	// What it held is let go at once, without a frame.
	input.RemoveDevice(made);
	EXPECT_FALSE(input.Held("<Mouse>/rightButton"));
	EXPECT_TRUE(input.Pointers().empty());
}

TEST_F(InputTest, ScenesBindActionsToOperations) {
	auto* o = w.Create("stick");
	auto* steered = o->AddComponent<Steered>();
	auto* calls = o->AddComponent<ActionCalls>();
	// The component holds a copy, so it is this one that has to be enabled, not the action in the
	// set.
	calls->action = *actions.Find("Move");
	calls->performed.calls = {{steered, "", "Steer", {}, false}};
	calls->action.Enable();
	input.PadStick(0, "Left", {0.6f, 0.8f});
	Frame();
	EXPECT_EQ(steered->way, Vec2(0.6f, 0.8f));
	w.Destroy(o);
	Frame();
	input.PadStick(0, "Left", {0, 0});
	Frame(); // it has left, though it was never switched off
}

TEST(Input, NamesKeysBeforeThereIsAWindow) {
	GTEST_FLAG_SET(death_test_style, "threadsafe"); // in a process of its own: once a window was open, the keyboard is known
	// The child process returns the comparison as its exit code, 0 for equal. _Exit leaves without
	// running destructors or exit handlers.
	EXPECT_EXIT(
	    std::_Exit(Input::KeyLabel("b") + Input::WithKeyLabels("<keys=wA1>") == "BWA1" ? 0 : 1), testing::ExitedWithCode(0), "");
}

TEST(Input, UnknownControlsGiveOneMessage) {
	World w({});
	auto& input = w.Get<Input>();
	for (int i = 0; i < 3; i++) input.PressKey("Wurst");
	EXPECT_EQ(w.errorCount, 1);
}

/// What a real window and a real pad tell, by way of SDL's own queue.
TEST(Input, HearsTheMachine) {
	// SDL reads hints when its parts start, so both have to be set before the window opens. The
	// second lets pad input through without focus.
	SDL_SetHint(SDL_HINT_VIDEODRIVER, "offscreen");
	SDL_SetHint(SDL_HINT_JOYSTICK_ALLOW_BACKGROUND_EVENTS, "1");
	World w({.screen = {800, 600}});
	if (!w.Get<Screen>().Open()) GTEST_SKIP() << "there is no way to draw here";
	auto& input = w.Get<Input>();
	w.Frame(0.01f);
	// Starts from an event of zeros, fills in what matters and puts it into SDL's queue, where the
	// next Frame finds it.
	auto send = [](unsigned type, auto set) {
		SDL_Event e{};
		e.type = type;
		set(e);
		SDL_PushEvent(&e);
	};
	send(SDL_KEYDOWN, [](SDL_Event& e) { e.key.keysym.scancode = SDL_SCANCODE_SPACE; });
	send(SDL_TEXTINPUT, [](SDL_Event& e) { SDL_strlcpy(e.text.text, "ü", sizeof e.text.text); });
	send(SDL_MOUSEMOTION, [](SDL_Event& e) { e.motion.x = 10, e.motion.y = 20; });
	send(SDL_MOUSEWHEEL, [](SDL_Event& e) { e.wheel.preciseY = -1; });
	w.Frame(0.01f);
	EXPECT_TRUE(input.Pressed("space"));
	ASSERT_EQ(input.Strokes().size(), 1u);
	EXPECT_EQ(input.Strokes()[0].text, "ü");
	// SDL counts y from the top, the engine from the bottom: 600 - 20 = 580. With the window 500
	// high, the same event gives 480 further down.
	EXPECT_EQ(input.MousePosition(), Vec2(10, 580));
	EXPECT_EQ(input.Pointers()[0].wheel, Vec2(0, -1));
	// Makes the keyboard the device used last, so that the check after the resize can tell whether
	// the mouse has wrongly taken over.
	send(SDL_KEYDOWN, [](SDL_Event& e) { e.key.keysym.scancode = SDL_SCANCODE_A; });
	w.Frame(0.01f);
	SDL_SetWindowSize(w.Get<Screen>().Window(), 800, 500);
	w.Frame(0.01f);
	send(SDL_MOUSEMOTION, [](SDL_Event& e) { e.motion.x = 10, e.motion.y = 20; });
	w.Frame(0.01f);
	EXPECT_EQ(input.MousePosition(), Vec2(10, 480));
	EXPECT_EQ(input.LastUsed()->kind, DeviceKind::Keyboard) << "only the window has changed, not the mouse moved";
	SDL_SetWindowSize(w.Get<Screen>().Window(), 800, 600);
	w.Frame(0.01f);
	send(SDL_WINDOWEVENT, [](SDL_Event& e) { e.window.event = SDL_WINDOWEVENT_FOCUS_LOST; });
	// The finger's number doesn't fit into 32 bits. Its place is a share of the window: 0.5 * 800
	// = 400, and (1 - 0.25) * 600 = 450 from the bottom.
	send(SDL_FINGERDOWN, [](SDL_Event& e) { e.tfinger.fingerId = 1LL << 40, e.tfinger.x = 0.5f, e.tfinger.y = 0.25f; });
	w.Frame(0.01f);
	EXPECT_FALSE(input.Held("space")); // its release would go to another window
	ASSERT_EQ(input.Pointers().size(), 2u);
	EXPECT_EQ(input.Pointers()[1].position, Vec2(400, 450));

	int pad = SDL_JoystickAttachVirtual(SDL_JOYSTICK_TYPE_GAMECONTROLLER, SDL_CONTROLLER_AXIS_MAX, SDL_CONTROLLER_BUTTON_MAX, 0);
	ASSERT_GE(pad, 0) << SDL_GetError();
	w.Frame(0.01f);
	ASSERT_NE(input.Find(DeviceKind::Gamepad), nullptr);
	// Attaching returns an index in the list of devices, which is not the instance's lasting
	// number, so the handle is found in two steps.
	SDL_Joystick* stick = SDL_JoystickFromInstanceID(SDL_JoystickGetDeviceInstanceID(pad));
	SDL_JoystickSetVirtualButton(stick, SDL_CONTROLLER_BUTTON_DPAD_LEFT, 1);
	// SDL's lowest value on a y axis is fully up.
	SDL_JoystickSetVirtualAxis(stick, SDL_CONTROLLER_AXIS_LEFTY, -32768);
	SDL_JoystickSetVirtualAxis(stick, SDL_CONTROLLER_AXIS_RIGHTX, 2000); // within what a worn stick says at rest
	w.Frame(0.01f);
	w.Frame(0.01f);
	EXPECT_TRUE(input.Held("<Gamepad>/dpad/left"));
	EXPECT_TRUE(input.Held("<Gamepad>/leftStick/up"));
	// 2000 of 32767 is about 0.06. It must read as exactly 0, or a resting stick would steer.
	EXPECT_EQ(input.Find(DeviceKind::Gamepad)->At(18), 0);
	SDL_JoystickDetachVirtual(pad);
	w.Frame(0.01f);
	EXPECT_EQ(input.Find(DeviceKind::Gamepad), nullptr);
	// Closing just leaves a wish in the world, which whoever runs the frames can ask for.
	send(SDL_QUIT, [](SDL_Event&) {});
	w.Frame(0.01f);
	EXPECT_TRUE(w.WantsToQuit());
}
