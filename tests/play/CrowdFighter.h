#pragma once
#include "tests/play/Villager.h"

/// Plays the crazy stage and the waves with a player's input alone, from standing at home to standing at home again. Each errand
/// returns what kept it from its end: nothing, when all went well. For adverts the device's clock must run with the frames.
class CrowdFighter {
public:
	CrowdFighter(World& world, Autopilot& pilot) : world_(world), pilot_(pilot) {}

	/// Both modes are open from now on, as if their gates had been built.
	static void OpenGates();
	/// From no scene at all: one visit to "waves", "easy" (waves), "drill", "outskirts" or "city".
	std::string Play(std::string_view mode, int lastWave);

	/// One simulation, for an advert where it isn't free.
	std::string Drill(bool doubles = false);
	/// The window of the day that is open. After a loss it retreats.
	std::string HoldOutskirts();
	std::string DefendCity();
	/// For an advert.
	std::string Rebuild();
	/// Until it falls, or by the pause panel once `lastWave` is survived.
	std::string SurviveWaves(bool isEasy, int lastWave);

	// --- Their parts, for those who look in between
	std::string EnterOutskirts();
	std::string EnterCity();
	std::string EnterWaves(bool isEasy);
	std::string FinishWaves(int lastWave);
	/// Until the battle is won or lost, or `enough` says so.
	std::string Fight(const std::function<bool()>& enough = [] { return false; });
	/// Presses the first of these buttons that comes up.
	std::string Press(std::initializer_list<const char*> buttons);
	/// Until that scene stands.
	std::string Reach(std::string_view scene);

	bool hasWon = false; // the last fight
	std::function<void()> afterFrame; // in fights

private:
	std::string DefendAndGoHome();
	void TakeLastReward();

	World& world_;
	Autopilot& pilot_;
};
