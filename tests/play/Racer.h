#pragma once
#include "engine/input/Input.h"

class RacePlayer;

/// Drives a race with one device: swallows the car that stands ready, and steers for whatever scores next. From home:
/// `Villager::Enter("Racing")`, `Drive`, `ClaimChests`.
class Racer {
public:
	Racer(World& world, DeviceKind device) : world_(world), device_(device) {}

	/// Plays until the race is over. Returns what kept it from that: nothing, when all went well.
	std::string Drive();
	/// Only the first part of that.
	std::string GetIn();

	bool steers = true; // else it lets the car run
	float reactionTime = 0.1f; // s between two looks at the road

private:
	std::string PlayUntil(const std::function<bool()>& done, const std::function<void()>& eachFrame = {});
	void Hold(Vec2 way);
	void LetGo();
	float BestLane(const RacePlayer& car) const;
	void SteerTo(const RacePlayer& car, float x);

	World& world_;
	DeviceKind device_;
	std::optional<Vec2> finger_; // pixels
	std::string key_;
};
