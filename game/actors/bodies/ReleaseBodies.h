#pragma once
#include "game/actors/bodies/GroundBodies.h"

/// A melee body with a special attack, which its charged release skill starts. It has a second weapon for that, and
/// doesn't walk meanwhile.
class ReleaseBody : public GroundBody {
	COMPONENT(ReleaseBody, GroundBody)

public:
	Ref<SceneObject> releaseAttackEffectGo;
	Ref<SceneObject> hitWeaponGo; // on only during the special attack
	FIELDS(releaseAttackEffectGo, hitWeaponGo)

	/// Ignored while one is running.
	void ReleaseAttack() override;
	bool CanFire() override;
	void SearchTarget() override;

protected:
	Rules TheRules() const override { return {Facing::Standing, Strafing::Never, Alert::WhilePressed}; }
	void OnCreate() override;
	void OnPhysicsStep(float dt) override;
	/// Clears `IsReleaseAttacking` when the body may walk again.
	virtual Task SpecialAttack() = 0;
	void ShowReleaseEffect();
};

/// Stands rooted for one great punch.
class PlayerBoxerMan : public ReleaseBody {
	COMPONENT(PlayerBoxerMan, ReleaseBody)

	Task SpecialAttack() override;
};

/// Dashes through its enemies, the way that the stick points.
class PlayerMeleeSword : public ReleaseBody {
	COMPONENT(PlayerMeleeSword, ReleaseBody)

public:
	Ref<SceneObject> normalWeaponGo; // off while the hit weapon is on
	float sprintDelayTime = 0, sprintTime = 0.25f; // s
	float sprintSpeedRatio = 8; // times its speed
	float rammingAttackTime = 0.25f; // s that the hit weapon is on
	FIELDS(normalWeaponGo, sprintDelayTime, sprintTime, sprintSpeedRatio, rammingAttackTime)

	bool CanFire() override { return !IsReleaseDragBlocked() && ReleaseBody::CanFire(); }

private:
	Task SpecialAttack() override;
	Task Ram();
};
