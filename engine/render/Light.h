#pragma once
#include "engine/core/World.h"

/// The one light that throws shadows. It shines along its object's forward.
class Sun : public Component {
	COMPONENT(Sun, Component)

public:
	Color color{1, 0.95f, 0.85f, 1};
	float strength = 0.95f;
	float shadow = 0.85f; // how dark, 0 to 1
	float shadowRange = 30; // m around what the camera looks at

private:
	FIELDS(color, strength, shadow, shadowRange)
};

/// The light from everywhere else, the background, and the haze.
class Sky : public Component {
	COMPONENT(Sky, Component)

public:
	Color top{0.36f, 0.62f, 0.78f, 1}; // of the background
	Color bottom{0.98f, 0.86f, 0.68f, 1};
	Color lightAbove{0.5f, 0.5f, 0.62f, 1}; // reaches what faces up
	Color lightBelow{0.46f, 0.33f, 0.36f, 1};
	float hazeFrom = 40, hazeTo = 120; // m; beyond that everything has the background's colour

private:
	FIELDS(top, bottom, lightAbove, lightBelow, hazeFrom, hazeTo)
};

/// Lets a day pass: turns the sun and colours all light by the hour.
class DayLight : public Component {
	COMPONENT(DayLight, Component)

public:
	float time = 0.4f; // 0 to 1: midnight to midnight
	float dayLength = 0; // s of game time; 0 stands still
	Gradient sun, above, below, top, bottom; // over the day
	Ref<Sun> sunLight;
	Ref<Sky> sky;

private:
	void OnUpdate(float dt) override;
	FIELDS(time, dayLength, sun, above, below, top, bottom, sunLight, sky)
};
