#pragma once
#include "engine/core/World.h"

class GamePlayerInput;
class Text;

/// Shortcuts for developers, by series of quick taps and by chords. Without --developer it switches itself off.
class DebugBtn : public Component {
	COMPONENT(DebugBtn, Component)

public:
	DebugBtn();
	~DebugBtn() override;

	/// Builds everything, grants plenty, and counts the endless run as won.
	static void UnlockAll();
	/// Brings the console up, or takes it away.
	void ShowDebug();

	// One tap each.
	void OnDebugButtonClick();
	void ShowDebugConsole();
	void AddDebugRes();
	void AddMainStageLevel();
	OPERATIONS(OnDebugButtonClick, ShowDebugConsole, AddDebugRes, AddMainStageLevel)

private:
	AssetPath debugConsole; // path of its template
	FIELDS(debugConsole)

	void OnCreate() override;
	/// Counts a tap; true for the last of so many that came at most `gap` real seconds apart.
	bool EndsSeries(int taps, float gap);

	std::unique_ptr<GamePlayerInput> input_;
	std::optional<double> lastClickTime_;
	int clickTime_ = 0; // taps of the series so far
};

/// Lies over all scenes: how the game runs, its last messages, and buttons for the item panels.
class DeveloperConsole : public Component {
	COMPONENT(DeveloperConsole, Component)

	Needed<Text> statusText;
	FIELDS(statusText)
	OPERATIONS(OpenPanel)

	void OnUpdate(float dt) override;
	/// By the path of a ModalPanel's template.
	void OpenPanel(std::string path);

	double since_ = 0; // real time of the last writing
	int frames_ = 0;
};

/// The device's battery. Capacity and voltage are read once; what the device can't tell is 0.
struct Power {
	Power();
	static const Power& Instance() { return World::Current()->Get<Power>(); }
	/// Devices answer in milli- or in micro-units, and only the size tells which.
	static float ToMA(float maOrUa);
	static float Electricity(); // mA

	float voltage = 0; // V
	int capacity = 0; // mAh
};

/// Writes what the game draws from the battery, and how long a full one would last.
class VolteShow : public Component {
	COMPONENT(VolteShow, Component)

	Needed<Text> label;
	FIELDS(label)

	void OnEnable() override { Write(0); }
	void OnUpdate(float dt) override;
	void Write(float current);

	double sampledAt_ = 0;
};
