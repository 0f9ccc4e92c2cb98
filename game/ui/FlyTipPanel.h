#pragma once
#include "engine/core/World.h"

class Text;

/// A short message that pops up and goes by itself.
class FlyTipPanel : public Component {
	COMPONENT(FlyTipPanel, Component)

public:
	/// Shows a text that is in the player's language already.
	static void ShowFlyTip(const std::string& text);
	static void ShowFlyTipSmall(const std::string& text);
	void SetText(std::string text);
	/// Its animation calls this at the end.
	void DestroySelf() { world->Destroy(object); }

private:
	Ref<Text> flyText;
	FIELDS(flyText)
	OPERATIONS(SetText, DestroySelf)
};
