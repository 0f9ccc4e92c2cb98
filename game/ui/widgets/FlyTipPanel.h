#pragma once
#include "engine/core/World.h"

class Text;

/// Something that pops up, asks nothing of the player and goes by itself.
class PassingTip : public Component {
	COMPONENT(PassingTip, Component)

public:
	/// Its animation calls this at the end.
	void DestroySelf() { world->Destroy(object); }
	OPERATIONS(DestroySelf)
};

/// A toast: one line of text.
class FlyTipPanel : public PassingTip {
	COMPONENT(FlyTipPanel, PassingTip)

public:
	/// Shows a text that is in the player's language already.
	static void ShowFlyTip(const std::string& text);
	static void ShowFlyTipSmall(const std::string& text);
	/// What is shown goes at once: greater news takes its place.
	static void Clear();
	void SetText(std::string text);

private:
	Ref<Text> flyText;
	FIELDS(flyText)
	OPERATIONS(SetText)
};
