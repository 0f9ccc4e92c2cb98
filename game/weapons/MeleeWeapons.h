#pragma once
#include "game/weapons/GroundAreas.h"
#include "game/weapons/Weapon.h"

class MeleeAttackAnimationEvent;
class Collider;
class Trail;

/// A weapon that strikes what its hit box touches while the box is open. The two kinds below differ in who opens it.
class MeleeBase : public Weapon {
	COMPONENT(MeleeBase, Weapon)

public:
	Ref<Collider> mHitBox;
	Ref<Trail> weaponTrail;
	std::string mEffectHitBody, windUpEffect, swingEffect; // paths of pooled effects
	bool KillSlowMotion = false;
	float dmgRatio = 1;
	FIELDS(mHitBox, weaponTrail, mEffectHitBody, windUpEffect, swingEffect, KillSlowMotion, dmgRatio)

	bool IsAttacking = false;
	bool CheckCanAttack() override;
	void CancelAttack() override;

protected:
	void OnCreate() override;
	void OnStart() override;
	void OnUpdate(float dt) override;
	void OnDisable() override;
	void OnTriggerEnter(Collider& other) override;
	bool IsMelee() const override { return true; }

	void OpenHitBox();
	void CloseHitBox();
	void FinishAttack();
	/// Sets the holder's swing off; false when he can't.
	bool BeginAttack();
	bool IsVictim(const Collider& other) const;
	void Strike(Collider& other, ActorBase& actor);
	void Break(Collider& other);
	/// After each hit.
	virtual void Hit(Vec3 hitPoint, Vec3 forward) { (void)hitPoint, (void)forward; }

	std::vector<uint64_t> struck_; // since the box opened
	float tempColdTime_ = 9999; // s since an attack began or the box changed
};

/// The clip of the swing opens and closes the hit box.
class MeleeWeaponBase : public MeleeBase {
	COMPONENT(MeleeWeaponBase, MeleeBase)

public:
	void Attack() override;

protected:
	void OnEnable() override;
	void OnDisable() override;
	void OnCreate() override;
	/// Binds the box to the moments of the clip.
	virtual void InitEvent(MeleeAttackAnimationEvent& events);

private:
	Ref<MeleeAttackAnimationEvent> events_;
};

/// Strikes with the second half of another weapon's swing.
class MeleeWeaponSecond : public MeleeWeaponBase {
	COMPONENT(MeleeWeaponSecond, MeleeWeaponBase)
	void OnUpdate(float) override {}
	void InitEvent(MeleeAttackAnimationEvent& events) override;
};

/// Sprays keys while it swings.
class MeleeWeaponKeyboard : public MeleeWeaponBase {
	COMPONENT(MeleeWeaponKeyboard, MeleeWeaponBase)

public:
	std::string mBulletGo;
	Int2 keyBoardDamage{1, 4}; // from, up to but not including
	float keysPerSecond = 60;
	Vec2 keySpeed{20, 40}; // m/s
	FIELDS(mBulletGo, keyBoardDamage, keysPerSecond, keySpeed)

private:
	void OnUpdate(float dt) override;
	void ThrowKey();
	float owed_ = 0;
};

/// Times its own hit box, may sit on a part of the holder's model, and may hurt on and on.
class MeleeWeaponNew : public MeleeBase {
	COMPONENT(MeleeWeaponNew, MeleeBase)

public:
	float hitBoxOpenDelay = 0, hitBoxLastTime = 1; // s
	bool isContinueHurt = false;
	float continueHurtInterval = 0.1f; // s
	std::string BindBoneName;
	FIELDS(hitBoxOpenDelay, hitBoxLastTime, isContinueHurt, continueHurtInterval, BindBoneName)

	void Attack() override;
	float OnceAttackTime() const override { return hitBoxOpenDelay + hitBoxLastTime; }

protected:
	void OnStart() override;
	void OnUpdate(float dt) override;
	void OnTriggerEnter(Collider& other) override;
	void OnTriggerStay(Collider& other) override;

private:
	Task AttackRun();
	Ref<SceneObject> bone_;
	Ref<Animator> weaponAnimator_;
	HitGate gate_;
};
class MeleeWeaponBoomerang : public MeleeWeaponNew {
	COMPONENT(MeleeWeaponBoomerang, MeleeWeaponNew)
};
