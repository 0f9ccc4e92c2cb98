#pragma once
#include "engine/input/Input.h"

/// Plays a clean-up with one device. From home: `Villager::Enter("Push")` for the hole or `"BlackHole"` for the robot,
/// then `Play` and `ClaimChests`.
class Cleaner {
public:
	Cleaner(World& world, DeviceKind device) : world_(world), device_(device) {}

	/// Plays until the game is over. Returns what kept it from that: nothing, when all went well.
	std::string Play();
	/// Holds the stick that way; with none it lets go.
	void Hold(Vec3 way);
	/// Where to steer now: the hole to the best piece that fits, the robot into the next piece, towards the edge. None
	/// makes the robot shove.
	static Vec3 WayOn(World& world);

	float reactionTime = 0.1f; // s between two looks at the field

private:
	World& world_;
	DeviceKind device_;
	bool isTouching_ = false;
	std::vector<std::string> keys_; // that are down
};
