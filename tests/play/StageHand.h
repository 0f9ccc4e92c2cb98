#pragma once
#include <cstdlib>
#include <cstring>
#include <limits>

#include "tests/play/Autopilot.h"

/// "3" is a stage, "3h" its hard form, "3c" the chapter stage of that row.
struct NamedStage {
	NamedStage(const char* name) : name(name), no(std::atoi(name)), isHard(strchr(name, 'h')), isChapter(strchr(name, 'c')) {}
	const char* name;
	int no;
	bool isHard, isChapter;
};

/// Plays the main stages and the chapters with a player's input, from standing at home to standing there again. Each step returns
/// what kept it from its goal: nothing, when all went well.
class StageHand {
public:
	StageHand(World& world, Autopilot& pilot) : world_(world), pilot_(pilot) {}

	/// What a play returns that has come home after a death.
	static constexpr const char* Lost = "the stage was lost";

	int coinsToKeep = std::numeric_limits<int>::max(); // the others go into lasting strength, in the stage's rest room

	/// Gives a saved stage up, collects the chests that wait on the card of the wanted one, and wins it. A pilot that `revives`
	/// gets up after a death, which no player can do here.
	std::string PlayStage(int stageNo, bool isHard = false);
	/// The one that was left halfway.
	std::string ContinueStage();
	/// The gate must be there. It takes the advert's reward; after a death it goes home too.
	std::string PlayChapter();

	/// Prepares the save so that the stage can be entered from home.
	static void Open(NamedStage stage);
	/// PlayStage or PlayChapter.
	std::string Play(NamedStage stage);

	// --- The steps of PlayStage
	/// Until the gate has opened one of its panels.
	std::string WalkToGate();
	std::string ShowCard(int stageNo, bool isHard);
	std::string CollectChests();
	/// Taps that button, and waits until the scene stands.
	std::string TapInto(std::string_view button, std::string_view scene);

private:
	std::string WalkInto(const char* gate, const std::function<bool()>& hasAnswered);
	std::string PlayFrom(std::string_view button);
	void BuyStrength();
	std::string ClaimResult(std::string_view button, bool isLost);
	/// Leaves all panels to `step`, which runs after each frame.
	std::string TapUntil(const std::function<bool()>& done, const std::function<void()>& step);

	World& world_;
	Autopilot& pilot_;
};
