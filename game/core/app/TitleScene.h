#pragma once
#include "engine/core/World.h"

class TextLanguageAdapter;

/// The buttons of the title.
class TitleScene : public Component {
	COMPONENT(TitleScene, Component)

public:
	/// A new player learns to play first; others go on with a run that waits for them, or home.
	void OnStartGameClick();
	void OnSettingClick() {} // the button opens the panel by itself
	void OnQuitGameClick();
	OPERATIONS(OnStartGameClick, OnSettingClick, OnQuitGameClick)

private:
	Needed<TextLanguageAdapter> startLabel;
	FIELDS(startLabel)

	void OnStart() override;
	void CheckSavedEndlessData();
};

/// Shows the program's version.
class AppVersionText : public Component {
	COMPONENT(AppVersionText, Component)
	void OnStart() override;
};
