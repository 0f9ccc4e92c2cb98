#pragma once
// Rules that all kinds of weapons share, whether they shoot, swing or burn.
#include <functional>
#include <string>

#include "game/weapons/HitRecords.h"

class Random;
class SceneObject;

/// The layers on which a hit reaches an actor: the player's side, enemies, hypnotized enemies.
bool IsActorLayer(int layer);
/// The actor whose body this collider is; null for scenery, and for shields and the like that an actor only carries.
ActorBase* FindVictim(const Collider& collider);
/// A blow from `origin` on what may be a building: a whole one breaks where a ball of `radius` flies for `reach` metres,
/// a piece of a broken one is knocked loose.
void BreakScenery(const Collider& collider, Vec3 origin, float radius, Vec3 direction, float reach = 20);
/// The blow of a swing or a ram.
void SwingAtScenery(const Collider& struck, Vec3 from);
/// A shot on what may be a building: only those that break easily fall.
void HideBreakable(const Collider& collider);
/// Takes an effect from the pool, places it and plays its feedback there. It returns by itself. Null for an empty path,
/// and for a `SharedBurst`, of which no showing has an object of its own.
SceneObject* ShowEffect(const std::string& path, const Pose& pose, SceneObject* parent = nullptr);

/// A heavy blow shakes the picture: now and then, and never in wave survival.
void ShakeCamera();

/// Whom a shot, a swing or an area has struck, and when: it keeps them from striking at every step.
class HitGate {
public:
	/// True, and remembered, when the receiver was never struck or more than `interval` seconds before `now`.
	bool Pass(const ActorBase& target, double now, float interval);
	/// The same without a second time.
	bool PassOnce(const ActorBase& target);
	bool Knows(const ActorBase& target) const;
	/// Nobody was let through after this one.
	bool IsLast(const ActorBase& target) const;
	void Clear() { struck_.clear(); }

private:
	struct Struck {
		uint64_t target;
		double at; // s
	};
	std::vector<Struck> struck_; // the latest last
};

/// How the shots of a volley fan out.
struct Spread {
	int count = 1;
	Vec2 cone{0, 0}; // degrees. Even: x is the whole width, 360 a ring. Else: the most to each side, and up and down
	bool even = false;
	float error = 0; // degrees to each side, on top of that

	/// How far one of the shots turns away from the muzzle's forward.
	Quat Turn(int index, Random& random) const;
};

/// A blast at a place: everybody in its sphere takes the full damage once, and buildings fall.
struct Explosion {
	Vec3 center{0, 0, 0};
	float radius = 1; // m
	DamageInfo hit; // point, direction and type are filled in for each receiver
	float shareOfMaxHp = 0; // of each receiver, in place of the hit's damage
	uint32_t layers = 0;
	std::function<bool(const ActorBase&)> spares;
	bool pushesInwards = false;
	bool scattersRubble = false; // pieces of buildings fly away from it, not towards it
	std::string effect; // path of a pooled template, shown on the ground
	float effectScale = 1;
	std::string sound; // path; many at once are heard as one
	bool shakes = false; // the camera, now and then; never for companions, nor in wave survival

	void GoOff() const;
};
