#include "engine/render/Light.h"

REGISTER_COMPONENT(Sun)
REGISTER_COMPONENT(Sky)
REGISTER_COMPONENT(DayLight)

void DayLight::OnUpdate(float dt) {
	if (dayLength > 0) time += dt / dayLength;
	time -= std::floor(time);
	if (sunLight) {
		// By day the sun, by night the moon: both rise on one side and set on the other, never too low for shadows.
		float half = time > 0.25f && time < 0.75f ? (time - 0.25f) * 2 : (time < 0.25f ? time + 0.25f : time - 0.75f) * 2;
		sunLight->object->SetRotation(Euler({Lerp(38, 62, std::sin(half * Pi)), Lerp(-70, 70, half), 0}));
		if (!sun.Keys().empty()) sunLight->color = sun.At(time);
	}
	if (!sky) return;
	auto take = [this](const Gradient& from, Color& to) {
		if (!from.Keys().empty()) to = from.At(time);
	};
	take(above, sky->lightAbove);
	take(below, sky->lightBelow);
	take(top, sky->top);
	take(bottom, sky->bottom);
}
