#pragma once
#include "engine/core/World.h"
#include "game/core/GameConstant.h"
#include "game/weapons/HitRecords.h"

class HudUI;

/// Whoever fights: every body the player steers and every enemy. It receives damage, holds a target for its
/// weapons, and tells them its levels.
class ActorBase : public Component {
	COMPONENT(ActorBase, Component)

public:
	/// ScanArea: it takes a target only once its vision cone has seen the player. RangeSearch: any in range.
	CLASS_ENUM(SearchStyle, ScanArea, RangeSearch)
	/// Which gun of a two-gun actor is meant.
	CLASS_ENUM(TargetType, OnlyTarget, LeftTarget, RightTarget)

	GameConstant::RoleType roleType = GameConstant::RoleType::Goobin;
	Ref<HudUI> hudUI; // the bar above it; may be absent
	int MaxHp = 0, CurrentHp = 0;
	bool CanMoveAttack = true; // keeps moving while it attacks
	bool NeedAngleCheck = true; // may fire only when it faces the target
	bool IsStun = false, IsFreeze = false, IsWet = false;
	float WetAttackSpeedReduce = 0; // share of attack speed lost while wet
	bool IsHypnotized = false; // fights other enemies for a while
	bool IsFriend = false; // an enemy that changed to the player's side
	int level = 1;

	Ref<SceneObject> TargetTrans;
	bool HaveTarget = false;
	bool IsAiming = false, IsAttacking = false, IsReleaseAttacking = false; // set by its weapons

	bool IsCantMove() const { return IsStun || IsFreeze; }
	int CurrentLevel() const { return level; }
	// Levels stay within 1 to 999999.
	int HpLevel() const { return hpLevel_; }
	int AtkLevel() const { return atkLevel_; }
	int ResLevel() const { return resLevel_; }
	void SetHpLevel(int v);
	void SetAtkLevel(int v);
	void SetResLevel(int v);

	/// A body that the player steers.
	virtual bool IsPlayer() const = 0;
	virtual void TakeDamage(DamageInfo hit) = 0;
	virtual void InitProperty() = 0;
	virtual void UpdateProperty() = 0;
	/// Where its weapons aim from.
	virtual SceneObject* MyTrans() const { return object; }
	virtual SearchStyle TheSearchStyle() const = 0;
	virtual bool CanFire() = 0;
	virtual void SearchTarget() {}
	/// Renews the held target; true while there is one.
	virtual bool UpdateTarget() { return false; }
	/// Like CanFire, for one gun of a two-gun actor.
	virtual bool CanFireToTarget(TargetType type);
	/// A weapon tells that a shot was fired.
	virtual void AttackEvent(TargetType type) { (void)type; }

	/// The target lies within an angle (in the ground plane, exclusive) of where `from` looks, in a running game.
	static bool CheckAimAngle(const SceneObject* from, const SceneObject* target, float checkAngle);
	/// The target's distance lies between range.x and range.y, both excluded, in a running game.
	static bool IsTargetInRange(const SceneObject* from, const SceneObject* target, Vec2 range);

private:
	int hpLevel_ = 1, atkLevel_ = 1, resLevel_ = 1;
	FIELDS(roleType, CanMoveAttack)
};
