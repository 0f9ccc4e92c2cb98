#pragma once
#include <array>
#include <vector>

#include "engine/core/World.h"

class NavAgent;
class NavFloor;

/// Where one can walk, and the way there: all floors and agents of the world.
class Navigation : public WorldPart {
public:
	Navigation();
	~Navigation() override;

	/// The walkable point nearest to `point`, no further away than `radius`; false when there is none.
	bool NearestPoint(Vec3 point, float radius, Vec3* nearest);
	/// True when something blocks the straight way over the floor; `end` is how far one gets.
	bool Raycast(Vec3 from, Vec3 to, Vec3* end = nullptr);
	/// The corners of the way with both ends; false when the goal can't be reached. Then they lead as near as
	/// one gets.
	bool FindPath(Vec3 from, Vec3 to, std::vector<Vec3>& corners);

	const char* Work() const override { return "paths"; }
	/// Moves the agents.
	void Animate(float scaledDt, float realDt) override;

private:
	friend class NavAgent;
	friend class NavFloor;
	struct Walk;
	struct Inside;
	struct Throng {
		struct Limit {
			Vec3 way; // to somebody
			float speed; // m/s that one may go that way
		};
		std::array<Limit, 8> near;
		size_t count = 0;
		Vec3 push{0, 0, 0}; // out of those whom one overlaps
		Vec3 Avoid(Vec3 wish) const;
		Vec3 Brake(Vec3 velocity) const;
	};
	void Add(NavFloor& f);
	void Remove(NavFloor& f);
	void Changed(const NavFloor& f);
	void Add(NavAgent& a);
	void Remove(NavAgent& a);
	void Locate(Walk& w);
	bool Aim(Walk& w, Vec3 destination);
	void Plan(Walk& w);
	void PlanWays();
	void FindNeighbours();
	Throng Around(const Walk& w, bool rests);
	void Step(Walk& w, float dt);
	void Shift(Walk& w, Vec3 offset);

	std::unique_ptr<Inside> in_;
};

/// Makes the solid scenery on and below its object walkable: whatever lies flat enough is floor, the rest
/// stands in the way. Bodies, agents and triggers don't count. The mesh is there before the first callback
/// of the scene or template that holds it, and gone with it.
class NavFloor : public Component {
	COMPONENT(NavFloor, Component)

public:
	NavFloor();
	~NavFloor() override;
	/// Builds the mesh anew after the scenery changed; or ahead, for a floor that is still switched off.
	void Rebuild();
	/// What the walkable mesh covers.
	Bounds Area() const;

protected:
	void OnPrepare() override;
	void OnEnable() override;
	void OnDisable() override;

private:
	float agentRadius = 0.4f; // m kept to walls
	float agentHeight = 1.6f; // m of room above the floor
	float maxStep = 0.4f; // m that one climbs without a ramp
	float maxSlope = 45; // degrees
	float cell = 0.2f; // m, how fine the mesh follows the scenery
	LayerSet layers{~0u}; // which scenery counts
	FIELDS(agentRadius, agentHeight, maxStep, maxSlope, cell, layers)
	OPERATIONS(Rebuild)

	friend class Navigation;
	struct Mesh;
	std::unique_ptr<Mesh> mesh_;
};

/// Walks its object over the floor to a destination, around what stands in the way, and keeps a little
/// distance to other agents.
class NavAgent : public Component {
	COMPONENT(NavAgent, Component)

public:
	// They may change at any time.
	float speed = 3.5f; // m/s
	float acceleration = 8; // m/s²
	float angularSpeed = 120; // degrees/s
	float stoppingDistance = 0; // m before the destination
	float radius = 0.5f; // m kept to other agents
	bool updateRotation = true; // turns the object into its direction of walking
	float swerve = 0; // degrees by which it sets off beside its last straight way, to come in on an arc; to the right
	int avoidancePriority = 50; // the higher number makes way for the lower; 0 to 99
	bool avoidsOthers = true;

	/// False when the agent stands on no floor, or there is none near `destination`.
	bool SetDestination(Vec3 destination);
	Vec3 Destination() const { return destination_; }
	/// Forgets the way and halts.
	void ResetPath();
	/// Halts on the way, and goes on.
	void SetStopped(bool stopped) { isStopped_ = stopped; }
	void Stop() { isStopped_ = true; }
	void Resume() { isStopped_ = false; }
	bool IsStopped() const { return isStopped_; }
	/// Forgets the way and holds its place until the next destination, whoever pushes; others make way.
	void StandFast();

	Vec3 Velocity() const { return velocity_; }
	void SetVelocity(Vec3 v) { velocity_ = v; }
	/// Along the way; 0 without one.
	float RemainingDistance() const;
	/// The way to a new destination isn't found yet; it takes a frame, or a few when a whole crowd asks.
	bool PathPending() const;
	bool HasPath() const;
	bool IsOnNavMesh() const;

	/// Puts it elsewhere at once and forgets the way; false when there is no floor near `point`.
	bool Warp(Vec3 point);
	/// Shifts it by `offset` as far as the floor goes, into others too: a push, or a leap.
	void Move(Vec3 offset);
	/// Steps of its own in the next frame, beside the way; not into others.
	void Sidestep(Vec3 velocity) { sidestep_ = velocity; }

protected:
	void OnEnable() override;
	void OnDisable() override;

private:
	friend class Navigation;
	FIELDS(speed, acceleration, angularSpeed, stoppingDistance, radius, updateRotation, avoidancePriority, avoidsOthers)

	Navigation::Walk* Walk() const;

	Vec3 destination_{0, 0, 0}, velocity_{0, 0, 0}, sidestep_{0, 0, 0};
	bool isStopped_ = false, standsFast_ = false;
	int slot_ = -1; // among the agents that are on their feet
};
