/*
 * Plays a real fight with the stick on the screen and checks what steering does: where knob and
 * base stand, how the slime moves, and whom it swallows when the thumb lifts. The fixture holds
 * one Fight, its Input and its JoystickControl, and writes the stick's events to heard. A drag
 * takes two steps, a touch and a move, which Steer does; the finger stays down until the test
 * lifts it. Many tests leave fingers or keys held on purpose, to see which of them owns the stick
 * after a cancel, a pause, a curtain or a new scene.
 */
#include "engine/input/Input.h"
#include "engine/render/Screen.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/Graphic.h"
#include "game/input/JoystickControl.h"
#include "game/ui/panels/PausePanel.h"
#include "game/ui/widgets/DialogPanel.h"
#include "tests/Fight.h"

namespace {
constexpr Vec2 Thumb{600, 400};

/// The game's own stick and slime, on a screen with a pixel for each unit.
struct Joystick : testing::Test {
	Joystick() {
		fight.world.Get<Screen>().Resize({1920, 1080});
		stick.OnTouchUp.Add([this] { heard += "up "; });
		stick.OnAttack.Add([this](bool on) { heard += on ? "attack " : "stop "; });
		Step();
	}
	void Step() { fight.Play(0.05f); }
	// Touch and move need a step each: the first sets the point that the drag is measured from,
	// the second moves away from it by the given way. The finger is still down afterwards.
	void Steer(Vec2 by, int finger = 1) {
		input.TouchDown(finger, Thumb);
		Step();
		input.TouchMove(finger, Thumb + by);
		Step();
	}
	static bool Near(Vec2 a, Vec2 b) { return glm::distance(a, b) < 0.01f; }

	std::string heard;
	// Has to stand above input and stick, as members are built in this order and those two are
	// taken from the fight. heard comes before it, so the stick's events have a string to write to
	// for as long as the fight lives.
	Fight fight;
	Input& input = fight.world.Get<Input>();
	JoystickControl& stick = *JoystickControl::Instance();
};
} // namespace

TEST_F(Joystick, AppearsUnderTheThumbAndFollowsIt) {
	struct Case {
		bool baseMoves;
		Vec2 drag, base, knob, direction;
		float dash, yaw;
	};
	// A drag of 100 is full strength, so 50 to the left gives a direction of -0.5 and a dash of
	// 0.5. A base that stays lets the knob go out to 140, which makes a dash of 1.4 while the
	// direction keeps length 1. A base that moves follows until it is 100 behind: a drag of 300
	// puts it at 200, and the dash is 1.
	for (Case c : {Case{false, {0, 200}, {0, 0}, {0, 140}, {0, 1}, 1.4f, 90}, {true, {300, 0}, {200, 0}, {300, 0}, {1, 0}, 1, 0},
	         {true, {-50, 0}, {0, 0}, {-50, 0}, {-0.5f, 0}, 0.5f, 180}, {false, {0, -100}, {0, 0}, {0, -100}, {0, -1}, 1, -90}}) {
		stick.IsStickBgMove = c.baseMoves;
		Steer(c.drag);
		EXPECT_TRUE(Near(stick.joystickBgImage->object->Position(), Thumb + c.base));
		EXPECT_TRUE(Near(stick.joystickImage->object->Position(), Thumb + c.knob));
		EXPECT_TRUE(Near(stick.mDirection, c.direction));
		EXPECT_NEAR(stick.mDashValue, c.dash, 1e-3);
		EXPECT_NEAR(stick.mDirectionIn3D.y, c.yaw, 0.01);
		EXPECT_EQ(stick.joystickImage->color.a, 1);
		input.TouchUp(1);
		Step();
		EXPECT_EQ(stick.mValue, 0);
		EXPECT_FLOAT_EQ(stick.joystickImage->color.a, 0.4f);
	}
}

TEST_F(Joystick, EveryDeviceSteersTheSlimeAndLosingTheFocusStopsIt) {
	std::pair<const char*, std::function<void()>> devices[] = {{"finger", [&] { Steer({100, 0}); }},
	    {"mouse",
	        [&] {
		        // The mouse goes to its place before it is pressed, since the drag is measured
		        // from there.
		        input.MoveMouse(Thumb), input.PressMouse(), Step();
		        input.MoveMouse(Thumb + Vec2(100, 0));
	        }},
	    {"keys", [&] { input.PressKey("d"); }}, {"pad", [&] { input.PadStick(0, "Left", {1, 0}); }}};
	auto x = [&] { return fight.Slime().object->Position().x; };
	for (auto& [name, steer] : devices) {
		float before = x();
		steer();
		fight.Play(0.5f);
		EXPECT_GT(x(), before + 1) << name;
		input.ChangeFocus(false);
		double left = fight.world.time.now;
		// Without the focus the world stands still, although 0.3 s are played.
		fight.Play(0.3f);
		EXPECT_EQ(fight.world.time.now, left);
		input.ChangeFocus(true);
		PausePanel::ClosePausePanel(); // the fight has waited for the player
		fight.Play(0.05f); // the step that it had begun
		// The finger, button, key or stick is still held here. What was held when the focus went
		// must not go on steering once the player is back.
		before = x();
		fight.Play(0.5f);
		EXPECT_NEAR(x(), before, 0.01) << name;
		input.TouchUp(1), input.ReleaseMouse(), input.ReleaseKey("d"), Step();
	}
}

TEST_F(Joystick, LettingGoSwallowsAndTheKeyOrButtonLeapsOut) {
	std::function<void(bool)> ways[] = {[&](bool down) { down ? input.PressKey("r") : input.ReleaseKey("r"); },
	    [&](bool down) { input.PadButton(0, "West", down); }};
	for (auto& press : ways) {
		fight.Add("SoldierGun", fight.Slime().object->Position() + Vec3(0, 0, 2));
		// Steers towards the soldier 2 units ahead. Releasing the key is what swallows him, and
		// then the player is no longer the slime.
		input.PressKey("w"), fight.Play(0.4f), input.ReleaseKey("w");
		ASSERT_TRUE(fight.PlayUntil([&] { return &fight.Player() != &fight.Slime(); }, 3));
		fight.Play(1.5f);
		// A press of a single step is enough to leave him again.
		press(true), Step(), press(false);
		EXPECT_TRUE(fight.PlayUntil([&] { return &fight.Player() == &fight.Slime(); }, 1));
		fight.Play(3);
	}
}

TEST_F(Joystick, WhoCameFirstIsSwallowedHoweverNearAnotherComes) {
	// A drag of 2 is too short to walk, one of 12 is just enough, as the standing test below shows
	// with 9 and 11.
	constexpr Vec2 Resting{0, 2}, TowardsTheOther{12, 0};
	for (auto [role, way] : {std::pair("Zombie", Resting), {"SoldierGun", Resting}, {"Zombie", TowardsTheOther}}) {
		Vec3 here = fight.Slime().object->Position();
		// The second one starts 20 units away, so that only the first is in reach at the
		// beginning.
		Ref<EnemyBase> first = &fight.Add("SoldierGun", here + Vec3(0, 0, 2.5f)),
		               second = &fight.Add(role, here + Vec3(0, 0, 20));
		Steer(way);
		fight.Play(0.3f);
		// Now the second stands 0.8 beside the slime and may well be the nearer one. The choice
		// must stay with the first, even if the thumb points to the other.
		second->object->SetPosition(fight.Slime().object->Position() + Right * 0.8f);
		fight.Play(0.5f);
		input.TouchUp(1), Step();
		EXPECT_TRUE(first->IsControlled) << role << ' ' << way.x;
		EXPECT_FALSE(second->IsControlled) << role << ' ' << way.x;
		fight.Play(2);
		fight.Player().EndControl(false, false);
		// Either of them may be gone by now, so each reference is asked before its enemy is
		// destroyed.
		for (auto& enemy : {first, second})
			if (enemy) fight.world.Destroy(enemy->Root());
		fight.Play(2);
	}
}

TEST_F(Joystick, WhoRanOutOfReachAMomentBeforeTheThumbLiftsIsNotSwallowed) {
	EnemyBase& enemy = fight.Add("SoldierGun", fight.Slime().object->Position() + Right * 1.5f);
	Steer({2, 0});
	fight.Play(0.5f);
	// He was in reach for half a second and is put 0.6 beyond it just 0.1 s before the release.
	// Having been a target a moment ago is not enough.
	enemy.object->SetPosition(fight.Slime().object->Position() + Right * (fight.Slime().AttachRange + 0.6f));
	fight.Play(0.1f);
	input.TouchUp(1), Step();
	EXPECT_FALSE(enemy.IsControlled);
	EXPECT_TRUE(fight.Slime().IsControl);
}

TEST_F(Joystick, LettingGoInTheLeapSwallowsNobodyWhereTheSlimeLands) {
	fight.Slime().ChangeToSlaveDirect("SoldierGun");
	fight.Play(1);
	fight.AddDummy(fight.Player().object->Position() + Vec3(0, 0, 1.5f));
	Steer({0, 60});
	// The slime is put where its host stands, so that the leap starts beside the dummy.
	fight.Slime().object->SetPosition(fight.Player().object->Position());
	fight.Player().EndControl(false, true);
	// Short enough to be still in the leap when the thumb lifts. The check before the release
	// makes sure that the slime is the player again by then.
	fight.Play(0.15f);
	ASSERT_EQ(&fight.Player(), &fight.Slime());
	input.TouchUp(1), Step();
	EXPECT_FALSE(fight.PlayUntil([&] { return !fight.Slime().IsControl; }, 2));
}

TEST_F(Joystick, WhoIsCalledAwayOrGoesThroughADoorSwallowsNobody) {
	fight.AddDummy(fight.Slime().object->Position() + Vec3(0, 0, 2));
	// Waits up to half a second for the slime to give up control, which is how swallowing shows.
	auto isSwallowing = [&] { return fight.PlayUntil([&] { return !fight.Slime().IsControl; }, 0.5f); };
	auto loseFocus = [&] {
		input.ChangeFocus(false), fight.Play(0.3f);
		input.ChangeFocus(true);
	};
	// Four ways to lose the touch without letting go: the focus goes while a finger or a key
	// steers, the world is paused, or the stick is told to cancel.
	std::function<void()> ways[] = {[&] { Steer({20, 0}), loseFocus(); }, [&] { input.PressKey("d"), Step(), loseFocus(); },
	    [&] { Steer({20, 0}), fight.world.SetPaused(true), fight.world.SetPaused(false); },
	    [&] { Steer({20, 0}), stick.CancelTouch(); }};
	for (auto& leave : ways) {
		leave();
		PausePanel::ClosePausePanel();
		EXPECT_FALSE(isSwallowing()) << &leave - ways;
		input.TouchUp(1), input.ReleaseKey("d"), Step();
	}
	// The same dummy and the same drag, but with a real release. This one swallows, so the
	// distance wasn't what kept the others from it.
	Steer({20, 0});
	input.TouchUp(1);
	EXPECT_TRUE(isSwallowing()) << "he was in reach";
}

TEST_F(Joystick, ACancelledTouchSaysNothingMore) {
	Steer({100, 0});
	// Drops the touch but not the finger. Its next move, to 90, sets a new starting point, so 40
	// downwards steers straight down with nothing left of the first drag.
	stick.CancelTouchOnly();
	input.TouchMove(1, Thumb + Vec2(90, 0)), Step();
	input.TouchMove(1, Thumb + Vec2(90, -40)), Step();
	EXPECT_LT(stick.mDirection.y, 0) << "that one goes on";
	EXPECT_NEAR(stick.mDirection.x, 0, 0.01f) << "from where the finger is";
	heard.clear();
	// This one drops the finger as well: neither moving nor lifting it says anything more, and the
	// one "stop up " is all that is heard up to the end.
	stick.CancelTouch();
	input.TouchMove(1, Thumb + Vec2(0, 100)), Step();
	EXPECT_EQ(stick.mValue, 0);
	input.TouchUp(1), Step();
	stick.DisableDrag();
	Steer({100, 0});
	EXPECT_EQ(heard, "stop up ");
}

TEST_F(Joystick, NoOtherFingerTakesItFromTheOneThatSteers) {
	input.PressKey("w");
	Steer({100, 0}, 1);
	heard.clear();
	// The second finger comes twice while the first steers, and neither its touch nor its release
	// may be heard.
	Steer({-100, 0}, 2);
	input.TouchUp(2), Step();
	Steer({-100, 0}, 2);
	EXPECT_EQ(heard, "");
	EXPECT_TRUE(Near(stick.mDirection, {1, 0}));
	input.TouchUp(1), Step();
	EXPECT_TRUE(Near(stick.mDirection, {0, 1})) << "the key is still held";
	// A finger goes before a held key, so the stick turns from up to down.
	Steer({0, -100}, 3);
	EXPECT_TRUE(Near(stick.mDirection, {0, -1}));
	stick.CancelTouch();
	Steer({-100, 0}, 4);
	EXPECT_TRUE(Near(stick.mDirection, {-1, 0})) << "the third is still down, but counts no more";
}

TEST_F(Joystick, TheLeftOfTwoThumbsTakesItFromOneThatMissedAButton) {
	auto miss = [&] {
		// This finger lands in the right part of the screen. A move of 15 is enough for the stick
		// to take it.
		input.TouchDown(2, {1300, 600}), Step();
		input.TouchMove(2, {1315, 600}), Step();
		ASSERT_TRUE(stick.IsDrag());
	};
	// What the right thumb does before the left one moves: it stays down, lifts, or lifts and
	// takes the stick once more. Only after a plain lift does the left thumb begin a new touch,
	// with an "attack " of its own.
	enum class Other { Stays, Lifts, TriesAgain };
	for (Other other : {Other::Stays, Other::Lifts, Other::TriesAgain}) {
		SCOPED_TRACE(int(other));
		miss();
		input.TouchDown(1, Thumb), Step();
		if (other != Other::Stays) input.TouchUp(2), Step();
		if (other == Other::TriesAgain) miss();
		heard.clear();
		input.TouchMove(1, Thumb + Vec2(0, 100)), Step();
		EXPECT_TRUE(Near(stick.mDirection, {0, 1}));
		// In the second case this finger is already up. In the others it lifts now and must not
		// stop the left one.
		input.TouchUp(2), Step();
		EXPECT_TRUE(Near(stick.mDirection, {0, 1}));
		EXPECT_EQ(heard, other == Other::Lifts ? "attack " : "") << "else the touch goes on";
		input.TouchUp(1), Step();
		EXPECT_FALSE(stick.IsDrag());
	}
}

TEST_F(Joystick, AThumbThatIsHeldIntoTheNextRoomSteersThere) {
	for (bool isLifted : {false, true}) {
		Steer({100, 0});
		// Leaving a room cancels the touch and switches the stick off, while the finger may stay
		// down.
		stick.CancelTouch(), stick.DisableDrag(), Step();
		if (isLifted) input.TouchUp(1), Step();
		EXPECT_FALSE(stick.IsDrag());
		stick.EnableDrag(), Step();
		// A held thumb steers at once when the stick is back, without a new touch; a lifted one
		// leaves it at rest.
		EXPECT_TRUE(Near(stick.mDirection, {isLifted ? 0 : 1, 0}));
		input.TouchUp(1), Step();
		EXPECT_FALSE(stick.IsDrag());
	}
	SceneObject* curtain = fight.world.Instantiate("UI/Prefabs/CutSceneCanvas", {stick.object->Parent()});
	curtain->GetComponent<Group>()->alpha = 1;
	Step();
	Steer({0, 100});
	EXPECT_FALSE(stick.IsDrag());
	// The thumb came down while the curtain was closed and was ignored. It counts as soon as the
	// curtain is gone, though it hasn't moved since.
	fight.world.Destroy(curtain), Step();
	EXPECT_TRUE(Near(stick.mDirection, {0, 1}));
	input.TouchUp(1), Step();
	EXPECT_FALSE(stick.IsDrag());
}

TEST_F(Joystick, AThumbThatRestsWhereItTouchedStands) {
	Steer({100, 0});
	// Less than about 10 from the starting point counts as standing, while IsMoving stays true as
	// long as the finger is down. So one can't be used for the other.
	for (auto [way, stands] : {std::pair(11, false), {9, true}, {0, true}}) {
		input.TouchMove(1, Thumb + Vec2(way, 0)), Step();
		EXPECT_EQ(fight.Slime().IsStanding(), stands) << way;
		EXPECT_TRUE(fight.Slime().IsMoving);
	}
}

TEST_F(Joystick, KeysWaitForAPanelToClose) {
	DialogPanel::ShowDialogOK("", "", {}, false);
	fight.Play(0.2f);
	input.PressKey("a"), Step();
	EXPECT_FALSE(stick.IsDrag());
	// The key is still held from before, and closing the dialog is enough for it to steer.
	fight.world.Find<DialogPanel>()->OnOKClick();
	Step();
	EXPECT_TRUE(Near(stick.mDirection, {-1, 0}));
}

TEST_F(Joystick, AFingerSteersInTheNextSceneOnceItMoves) {
	Steer({100, 0});
	fight.world.LoadScene("Yard");
	fight.Play(0.2f);
	// Asks Instance anew, since the fixture's stick was taken from the scene before. The finger is
	// still down but has no say until it moves.
	EXPECT_TRUE(Near(JoystickControl::Instance()->mDirection, {0, 0}));
	input.TouchMove(1, Thumb + Vec2(200, 0)), Step();
	EXPECT_TRUE(Near(JoystickControl::Instance()->mDirection, {1, 0}));
	input.TouchUp(1);
	Steer({0, 100}, 2);
	EXPECT_TRUE(Near(JoystickControl::Instance()->mDirection, {0, 1}));
}
