#pragma once
#include <deque>
#include <set>

#include "tests/play/Device.h"
#include "tests/play/Progress.h"

/// It watches every frame, whoever plays it, and throws out of `World::Frame` when the power goes or something is wrong.
class Phone : public Device {
public:
	struct PowerCut {};
	/// An error message, a resource below zero, progress that is gone, or a deadline that has passed.
	struct Fault {
		std::string what;
	};

	/// `now`: s since 1970.
	Phone(uint64_t seed, double now, bool draws, bool isRough = false)
	    : Device(seed, now), isRough(isRough), draws_(draws), random_(seed) {}

	/// Starts the game, up to its title, and sees that nothing is lost.
	void Start();
	/// Ends the game without a word to it: the disk stays as it is at this moment.
	void Kill() { End(true); }
	/// A rough life's ends: killed, or its window closed; with the device or without.
	void Break();

	double Now() const { return clock; }
	double Played() const { return played_; } // s
	/// While the game isn't running.
	void SleepUntil(double time) { clock = std::max(clock, time); }

	static constexpr double Never = std::numeric_limits<double>::infinity();
	double cutAt = Never, stuckAt = Never; // s played

	std::string album; // a folder for a picture of each screen, taken when he first sees it

	/// The device restarts, its clock errs, the network answers late or never, and many a result is cut short.
	const bool isRough;

private:
	void OnFrame() override;
	void CheckProgress();
	void End(bool isCutOff);
	void DrawTroubles();
	void CutResultsShort();
	void KeepPicture();

	const bool draws_;
	Random random_;
	double answersAt_ = Never; // s played
	bool wasOver_ = false; // the round
	double played_ = 0;
	std::set<std::string> pictured_; // texts without their numbers
	int pictures_ = 0;
	std::deque<Progress> seen_; // in the last seconds, the oldest first
	std::optional<Progress> kept_; // what the next start must find
	bool isKeptWhole_ = false; // and nothing more
};
