#pragma once
#include "game/core/util/Numbers.h"
#include "game/weapons/Hits.h"
#include "game/weapons/Weapon.h"

class Collider;
class MeleeAttackAnimationEvent;
class Trail;

/// A weapon that strikes what its hit box touches while the box is open. The two kinds below differ in who opens it.
class MeleeBase : public Weapon {
	COMPONENT(MeleeBase, Weapon)

public:
	Ref<Collider> mHitBox;
	Optional<Trail> weaponTrail;
	// Paths of pooled effects: as an attack begins, as the box opens, at each hit.
	AssetPath windUpEffect, swingEffect, mEffectHitBody;
	bool KillSlowMotion = false;
	FIELDS(mHitBox, weaponTrail, windUpEffect, swingEffect, mEffectHitBody, KillSlowMotion)

	bool IsAttacking = false;

	bool CheckCanAttack() override;
	/// Opens the hit box.
	virtual void AttackStartEvent();
	/// Closes it.
	virtual void AttackEndEvent();
	/// The swing is over.
	virtual void AttackFinishEvent();
	bool IsOpen() const;
	std::string Flaw() const override { return mHitBox ? "" : "without its mHitBox it strikes nobody"; }

protected:
	void OnCreate() override;
	void OnStart() override;
	void OnUpdate(float dt) override;
	void OnDisable() override;
	void OnTriggerEnter(Collider& other) override;

	/// Marks the holder as attacking and starts his clip.
	void BeginAttack();
	/// Something is in the open box.
	virtual void Touch(Collider& other) = 0;
	/// The actor that this weapon may hurt through that collider, or null.
	ActorBase* VictimOf(const Collider& other) const;
	/// A hit as the weapon stands now; point, direction and type are still to be filled in.
	DamageInfo CreateDamageInfo(int damage) const;
	void Strike(Collider& other, ActorBase& actor, int damage);
	/// After each hit; `forward` is the holder's.
	virtual void Hit(Vec3 hitPoint, Vec3 forward) { (void)hitPoint, (void)forward; }

	HitGate struck_; // since the box opened
	float tempColdTime_ = 9999; // s since an attack began or the box changed
	float late_ = 0; // s that frames have cost the running attack: its cooldown is shorter by them

private:
	void TouchAllInBox();
	void EndWindUp();

	Ref<SceneObject> windUp_;
	double openedAt_ = -1; // s of game time
};

/// The clip of the swing opens and closes the hit box.
class MeleeWeaponBase : public MeleeBase {
	COMPONENT(MeleeWeaponBase, MeleeBase)

public:
	void Attack() override;
	void CancelAttack() override;
	void AttackStartEvent() override;

protected:
	void OnCreate() override;
	void OnEnable() override;
	void OnUpdate(float dt) override;
	void OnDisable() override;
	bool TakesRangeBuff() const override { return false; }
	void Touch(Collider& other) override;
	/// Binds the box to the moments of the clip.
	virtual void InitEvent(MeleeAttackAnimationEvent& relay);

private:
	Ref<MeleeAttackAnimationEvent> relay_;
};

/// Strikes with the second half of another weapon's swing.
class MeleeWeaponSecond : public MeleeWeaponBase {
	COMPONENT(MeleeWeaponSecond, MeleeWeaponBase)

	void OnUpdate(float) override {}
	void InitEvent(MeleeAttackAnimationEvent& relay) override;
};

/// Sprays keys while its box is open.
class MeleeWeaponKeyboard : public MeleeWeaponBase {
	COMPONENT(MeleeWeaponKeyboard, MeleeWeaponBase)

public:
	AssetPath mBulletGo; // path of a key's template
	Int2 keyBoardDamage{1, 4}; // from, up to but not including
	float keysPerSecond = 180;
	Vec2 keySpeed{20, 40}; // m/s, between the two
	float keyHeight = 0.7f; // m above the weapon's object
	FIELDS(mBulletGo, keyBoardDamage, keysPerSecond, keySpeed, keyHeight)

private:
	void OnUpdate(float dt) override;
	void ThrowKey();

	float owed_ = 0; // keys
	FairRounding rounding_; // or a small bonus would add half to keys of 2
};

/// Times its own hit box, may sit on a part of the holder's model, and may hurt on and on.
class MeleeWeaponNew : public MeleeBase {
	COMPONENT(MeleeWeaponNew, MeleeBase)

public:
	float hitBoxOpenDelay = 0, hitBoxLastTime = 1; // s
	bool isContinueHurt = false;
	float continueHurtInterval = 0.1f; // s
	float dmgRatio = 1;
	std::string BindBoneName;
	FIELDS(hitBoxOpenDelay, hitBoxLastTime, isContinueHurt, continueHurtInterval, dmgRatio, BindBoneName)

	void Attack() override;

protected:
	void OnStart() override;
	void OnUpdate(float dt) override;
	void OnTriggerStay(Collider& other) override;
	void Touch(Collider& other) override;

private:
	Task AttackRun();

	Ref<SceneObject> bone_;
	TaskHandle attack_;
};

class MeleeWeaponBoomerang : public MeleeWeaponNew {
	COMPONENT(MeleeWeaponBoomerang, MeleeWeaponNew)
};
