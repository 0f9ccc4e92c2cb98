#pragma once
// What item weapons, upgrade skills and release skills have in common.
#include "engine/core/World.h"
#include "game/skills/Glider.h"
#include "game/weapons/HitRecords.h"

class SmallWeaponBase;

/// How far from its builder a thing goes up at most, m.
inline constexpr float SiteDistance = 4;
/// Where a fort, a tower or a box goes: somewhere on the floor, a few steps from its builder.
Vec3 BuildingSiteNear(const SceneObject& builder);

/// Shots that fall on a rectangle north of a place.
struct ArrowRain {
	AssetPath arrowBulletGo; // path of the shot's template
	int arrowNumber = 100;
	Vec3 startOffset{0, 30, -30}; // m from the place
	float startOffsetScaleX = 0.5f; // the rain's width where it starts, as a share of the rectangle's
	Vec2 arrowDropRect{10, 10}; // m
	float aimHeight = 20; // m above its point at which each one aims; below 0 they fall short
	FIELDS(arrowBulletGo, arrowNumber, startOffset, startOffsetScaleX, arrowDropRect, aimHeight)

	void Drop(Vec3 place, BulletData data) const;
};

/// Flies a gun along the party's trail and turns it to the nearest enemy.
class TrailingGun {
public:
	/// Puts it at the head of the trail, from where it drops back to that place in the line.
	void Begin(SceneObject& gun, int place = 1);
	/// Looks for a target and turns by at most so many degrees.
	void Aim(SceneObject& gun, const SmallWeaponBase& weapon, float degrees);
	/// One physics step after the party.
	void Follow(SceneObject& gun, float dt) { glider_.Follow(gun, dt); }
	bool HasTarget() const { return bool(target_); }
	SceneObject* Target() const { return target_; }

private:
	Glider glider_;
	Ref<SceneObject> target_;
};
