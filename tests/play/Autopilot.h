#pragma once
#include "engine/core/World.h"

class EnemyBase;
class PlayerBase;

/// Plays like a careful beginner: walks up to somebody and swallows him, fights from a distance, steps aside while
/// he shoots, and goes on through the door when the room is won. It has nothing but the stick.
class Autopilot {
public:
	explicit Autopilot(World& world) : world_(world) {}

	/// Call it before each frame.
	void Steer();

	int swallowed = 0, deaths = 0, roomsWon = 0;
	float stuck = 0; // s without getting anywhere in a running room

private:
	void Push(Vec3 way);
	void LetGo();
	Vec3 WayTo(Vec3 goal);
	Vec3 Fight(PlayerBase& body);
	void Count(PlayerBase& body);

	World& world_;
	bool pushing_ = false, inBody_ = false, dead_ = false, inRoom_ = false;
	float side_ = 1, sideFor_ = 0, restFor_ = 0;
	Vec3 lastPlace_{0, 0, 0};
};
