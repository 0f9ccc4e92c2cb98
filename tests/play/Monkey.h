#pragma once
#include <climits>
#include <map>
#include <set>

#include "tests/play/Device.h"

class Input;

/// Starts the game like a program and does whatever comes to its mind: it taps widgets and random places, drags, presses keys
/// and pad buttons, takes the focus away, ends the program or cuts it off. So that it gets everywhere it prefers what it has
/// tried least, jumps into the circles on the ground, lets the autopilot steer for a while, and strikes enemies or itself down.
/// The same seed does the same again.
class Monkey {
public:
	/// What it begins with. `Spoiled` is an advanced save that gets extreme and wrongly typed values at each restart, which is in
	/// any scene; `Samples` starts in the sample scenes, with the developer's keys.
	enum class Save { New, Advanced, Spoiled, Samples };

	Monkey(uint64_t seed, Save save);

	// Both return the first error message or hang: nothing, when there was none.
	std::string Play(float seconds);
	/// The autopilot plays some rooms, the save is spoiled, and it plays on until the run is won or has come to that zone.
	std::string PlaySpoiledRun(int untilZone = INT_MAX);

	/// Each scene and panel that there is to reach, named as in `reached`.
	std::set<std::string> Everything();

	std::set<std::string> reached; // "scene Title", "panel PausePanel"
	std::function<void(const std::string&)> tell; // hears of each deed before it is done

private:
	struct Deed {
		void (Monkey::*act)();
		int idle, keen; // weights
	};

	// The program
	void Start(const std::string& scene);
	void End(bool isCutOff);
	void PrepareAdvancedSave();
	void Spoil();
	void EnterRun();
	std::string NextScene();
	void Wait(float seconds);
	void Frame();
	void Tell(const std::string& deed);

	// What it sees
	void Look();
	std::string Hang();
	std::vector<SceneObject*> Widgets();
	SceneObject* LeastTried(std::vector<SceneObject*> objects);
	Vec2 AnyPlace();
	bool IsInControl();
	bool IsCleaning();
	/// Those lead nowhere.
	bool IsInSample() { return scene_.starts_with("samples/"); }

	// Deeds
	void Act();
	void TapAt(Vec2 place);
	void Press(SceneObject& widget);
	void TapWidget();
	void TapTwoWidgets();
	void TapAnywhere();
	void DragBetween(Vec2 from, Vec2 to);
	void Drag();
	void DragThing();
	void PressKey();
	void PressPad();
	void PushStick();
	void TypeAndScroll();
	void ChangeDevice();
	void LoseFocus();
	void Restart();
	void Idle();
	void GetOn();
	void Die();
	void JumpIntoCircle();
	void StrikeEnemies();
	void FreePartner();
	void LetGo();

	const uint64_t seed_;
	const Save save_;
	Random random_;
	Device device_;
	World* world_ = nullptr; // these three are the device's
	Autopilot* pilot_ = nullptr;
	Input* input_ = nullptr;
	double played_ = 0; // s
	std::string fault_, scene_;
	bool isKeen_ = false; // it wants to see the end of this scene
	bool isSteadfast_ = false; // and does next to nothing else
	std::map<std::string, int> tries_; // by path
	std::map<std::string, double> since_; // real s at which each sign of a hang began
};
