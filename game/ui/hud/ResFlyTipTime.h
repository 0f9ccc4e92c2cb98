#pragma once
#include "engine/core/World.h"

class Text;

/// Seconds that a body has gained: they rise beside the player and fly into the battle panel's way out.
class ResFlyTipTime : public Component {
	COMPONENT(ResFlyTipTime, Component)

public:
	static void Show(int seconds);

private:
	Ref<Text> timeText;
	FIELDS(timeText)
	void Play(int seconds);
	void StandBesidePlayer();
	Vec2 fromPlayer_{0, 0}; // units
};
