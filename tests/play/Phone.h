#pragma once
#include <deque>

#include "engine/core/ScratchFolder.h"
#include "tests/TimeServer.h"
#include "tests/play/Autopilot.h"
#include "tests/play/Progress.h"

/// A device that lasts through many starts of the game: its clock, its saves and its network. It watches every frame, whoever
/// plays it, and throws out of `World::Frame` when the power goes or something is wrong.
class Phone {
public:
	struct PowerCut {};
	/// An error message, a resource below zero, progress that is gone, or a deadline that has passed.
	struct Fault {
		std::string what;
	};

	/// `now`: s since 1970.
	Phone(uint64_t seed, double now, bool draws) : seed_(seed), draws_(draws), switchedOnAt_(now), clock_(now) {}

	/// Starts the game, up to its title, and sees that nothing is lost.
	void Start();
	/// Ends the game without a word to it: the disk stays as it is at this moment.
	void Kill();
	bool IsRunning() const { return world_.has_value(); }
	World& Game() { return *world_; }
	Autopilot& Pilot() { return *pilot_; }

	double Now() const { return clock_; }
	double Played() const { return played_; } // s
	/// While the game isn't running.
	void SleepUntil(double time) { clock_ = std::max(clock_, time); }
	const std::string& SaveFolder() const { return saves_.path; }

	static constexpr double Never = std::numeric_limits<double>::infinity();
	double cutAt = Never, stuckAt = Never; // s played
	int starts = 0;

private:
	class Watch;
	void OnFrame();
	void CheckProgress();

	const uint64_t seed_;
	const bool draws_;
	const double switchedOnAt_;
	double clock_, played_ = 0;
	std::deque<Progress> seen_; // in the last seconds, the oldest first
	std::optional<Progress> kept_; // what the next start must find
	ScratchFolder saves_;
	std::optional<TimeServer> network_;
	std::optional<World> world_;
	std::optional<Autopilot> pilot_;
};
