#pragma once
// What the charged attacks do. Each kind is named after the first role that had it; templates give it to others too.
#include "game/skills/items/SkillParts.h"
#include "game/skills/release/ReleaseSkillBase.h"

class Animator;
class BulletBase;
class SmallMeleeWeapon;
class SmallRangeWeapon;

/// Guns that whirl around the player.
class ReleaseSkillDoubleGunMan : public ReleaseSkillBase {
	COMPONENT(ReleaseSkillDoubleGunMan, ReleaseSkillBase)

	std::vector<Ref<SmallRangeWeapon>> rangeWeaponList;
	Needed<SceneObject> weaponRootGo; // holds them
	AssetPath hideEffectPrefab; // path of a pooled effect
	float rotateSpeed = 360; // degrees/s
	FIELDS(rangeWeaponList, weaponRootGo, hideEffectPrefab, rotateSpeed)

	void InitReleaseSkill(HudUI* hudUI) override;
	void ReleaseAttack() override;
	void UpdateReleaseSkill(float dt) override;
	void ReleaseAttackEnd() override;
};

/// A melee weapon that goes with the player, and moves while its animator's "Work" is true.
class ReleaseSkillRascal : public ReleaseSkillBase {
	COMPONENT(ReleaseSkillRascal, ReleaseSkillBase)

	Needed<SmallMeleeWeapon> meleeWeapon;
	Needed<Animator> animator;
	FIELDS(meleeWeapon, animator)

	void InitReleaseSkill(HudUI* hudUI) override;
	void ReleaseAttack() override;
	void UpdateReleaseSkill(float) override { FollowBody(); }
	void ReleaseAttackEnd() override;
};

/// A rain of shots north of the player.
class ReleaseSkillRPGMan : public ReleaseSkillBase {
	COMPONENT(ReleaseSkillRPGMan, ReleaseSkillBase)

	ArrowRain rain;
	FIELDS(rain)

	void ReleaseAttack() override;
};

/// One volley the way that the player looks, with the weapon's own damage.
class ReleaseSkillShotgunMan : public ReleaseSkillBase {
	COMPONENT(ReleaseSkillShotgunMan, ReleaseSkillBase)

	Needed<SmallRangeWeapon> rangeWeapon;
	float fireDelay = 0; // s
	bool WithPlayerAni = false; // its body plays "ReleaseAttack"
	FIELDS(rangeWeapon, fireDelay, WithPlayerAni)

	void InitReleaseSkill(HudUI* hudUI) override;
	void ReleaseAttack() override;
};

/// Lays a trap that waits for enemies; one too many takes the oldest away.
class ReleaseSkillSniper : public ReleaseSkillBase {
	COMPONENT(ReleaseSkillSniper, ReleaseSkillBase)

	AssetPath mBulletGo; // path of the trap's template
	Needed<SceneObject> weaponGo; // where it is laid
	int maxTrapCount = 3;
	float explosionRadius = 4; // m
	FIELDS(mBulletGo, weaponGo, maxTrapCount, explosionRadius)

	void ReleaseAttack() override;

	struct Trap {
		Ref<BulletBase> shot;
		int flight; // the pool may have sent it off again since
	};
	std::vector<Trap> traps_; // the oldest first
};

/// A gun that flies after the player and aims by itself.
class ReleaseSkillSoldierGun : public ReleaseSkillBase {
	COMPONENT(ReleaseSkillSoldierGun, ReleaseSkillBase)

	Needed<SmallRangeWeapon> rangeWeapon;
	Needed<SceneObject> weaponGo; // holds it
	AssetPath hideEffectPrefab; // path of a pooled effect
	float rotationSpeed = 360; // degrees/s
	FIELDS(rangeWeapon, weaponGo, hideEffectPrefab, rotationSpeed)

	void InitReleaseSkill(HudUI* hudUI) override;
	void ReleaseAttack() override;
	void UpdateReleaseSkill(float dt) override;
	void OnPhysicsStep(float dt) override;
	void ReleaseAttackEnd() override;

	TrailingGun gun_;
};

/// Fires on and on the way that the player looks.
class ReleaseSkillSuitGun : public ReleaseSkillBase {
	COMPONENT(ReleaseSkillSuitGun, ReleaseSkillBase)

	Needed<SmallRangeWeapon> rangeWeapon;
	Needed<SceneObject> weaponGo; // holds it
	FIELDS(rangeWeapon, weaponGo)

	void InitReleaseSkill(HudUI* hudUI) override;
	void ReleaseAttack() override;
	void UpdateReleaseSkill(float dt) override;
	void ReleaseAttackEnd() override { weaponGo->SetActive(false); }
};

/// Does nothing but set off the items that wait for a release.
class ReleaseSkillSuitMelee : public ReleaseSkillBase {
	COMPONENT(ReleaseSkillSuitMelee, ReleaseSkillBase)
};

/// One volley from the tank's turret, with the weapon's own damage; other bodies fire it the way that they look.
class ReleaseSkillTank : public ReleaseSkillBase {
	COMPONENT(ReleaseSkillTank, ReleaseSkillBase)

	Needed<SmallRangeWeapon> rangeWeapon;
	FIELDS(rangeWeapon)

	void InitReleaseSkill(HudUI* hudUI) override;
	void ReleaseAttack() override;
	void UpdateReleaseSkill(float) override { FollowBody(); }
};

/// Starts the body's own special attack.
class ReleaseSkillWithPlayer : public ReleaseSkillBase {
	COMPONENT(ReleaseSkillWithPlayer, ReleaseSkillBase)

	bool CanBeKept() const override { return false; }
	void ReleaseAttack() override;
};

/// A blow with a weapon of its own, to which the body plays "ReleaseAttack".
class ReleaseSkillWithPlayerMelee : public ReleaseSkillBase {
	COMPONENT(ReleaseSkillWithPlayerMelee, ReleaseSkillBase)

	Needed<SmallMeleeWeapon> meleeWeapon;
	Optional<Animator> weaponAnimator;
	std::string BindBoneName; // a part of the body with which the weapon moves
	bool OnlyFollowRotateY = false; // it stays level
	bool CanRotateWhenRelease = false; // the body
	FIELDS(meleeWeapon, weaponAnimator, BindBoneName, OnlyFollowRotateY, CanRotateWhenRelease)

	void InitReleaseSkill(HudUI* hudUI) override;
	void ReleaseAttack() override;
	void UpdateReleaseSkill(float dt) override;
	void ReleaseAttackEnd() override;
	void OnDisable() override { LetBodyTurn(); }
	void LetBodyTurn();

	Ref<SceneObject> bindBone_;
};
