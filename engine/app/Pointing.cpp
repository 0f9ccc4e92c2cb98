/*
 * Turns each press and release into calls of Input with a frame after it, so that down and up of a
 * tap fall into different frames.
 */
#include "engine/app/Pointing.h"

#include "engine/input/Input.h"

namespace Pointing {
Task Down(World& world, int finger, Vec2 at) {
	Input& input = world.Get<Input>();
	if (finger == TheMouse) {
		input.MoveMouse(at);
		// The mouse arrives a frame before its button goes down.
		co_await NextFrame();
		input.PressMouse();
	} else {
		input.TouchDown(finger, at);
	}
	co_await NextFrame();
}

Task Up(World& world, int finger) {
	Input& input = world.Get<Input>();
	finger == TheMouse ? input.ReleaseMouse() : input.TouchUp(finger);
	co_await NextFrame();
}

Task Tap(World& world, int finger, Vec2 at) {
	co_await Down(world, finger, at);
	co_await Up(world, finger);
}
} // namespace Pointing
