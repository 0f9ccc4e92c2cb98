#pragma once
#include "engine/core/World.h"

class Text;

/// The counter of rescued slimes on the screen of a fight.
class CollectSlimeUI : public Component {
	COMPONENT(CollectSlimeUI, Component)

public:
	/// The scene's counter, or null.
	static CollectSlimeUI* GetSlimeUI();
	void SetCurrentSlimeNumber(int number);
	void SetTotalSlimeNumber(int number);

private:
	Ref<Text> currentNumberText, totalNumberText;
	FIELDS(currentNumberText, totalNumberText)
	void OnCreate() override;
};
