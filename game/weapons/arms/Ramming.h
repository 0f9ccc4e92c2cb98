#pragma once
// Fighting with the whole body: landing on others, running into them, driving over them.
#include "game/weapons/arms/MeleeWeapons.h"

class Building;

/// Besides its hit box, a blow to all around when its holder's clip lands.
class JumpWeaponBase : public MeleeWeaponBase {
	COMPONENT(JumpWeaponBase, MeleeWeaponBase)

public:
	AssetPath mJumpExplosionEffect; // path of a template with a radius of 1 m
	bool shakesCamera = true;
	LayerSet mFromPlayerLayerMask, mFromEnemyLayerMask; // whom the blow reaches
	Optional<SceneObject> ExplosionParent; // the effect shows there, else on the ground below the weapon
	FIELDS(mJumpExplosionEffect, shakesCamera, mFromPlayerLayerMask, mFromEnemyLayerMask, ExplosionParent)

	void JumpAttack();
	OPERATIONS(JumpAttack)
	std::string Flaw() const override { return {}; } // its blow may be all that it has

private:
	void InitEvent(MeleeAttackAnimationEvent& relay) override;
};

/// Passes a clip's landing on to whatever the template binds.
class JumpAttackAnimationEvent : public Component {
	COMPONENT(JumpAttackAnimationEvent, Component)

	BoundEvent<> mJumpAttackEventCalled;
	FIELDS(mJumpAttackEventCalled)

	void JumpAttackEvent() { mJumpAttackEventCalled(); }
	OPERATIONS(JumpAttackEvent)
};

/// A hit box that is open for as long as the weapon is on and its holder can move. It strikes at each entry, or on and
/// on.
class RammingWeapon : public MeleeWeaponBase {
	COMPONENT(RammingWeapon, MeleeWeaponBase)

public:
	float knockBack = 2; // m, where the holder's table says none
	bool isContinueHurt = false;
	float continueHurtInterval = 0.1f; // s
	float dmgRatio = 1;
	FIELDS(knockBack, isContinueHurt, continueHurtInterval, dmgRatio)

	void Attack() override {} // it has no swings

private:
	void OnCreate() override { MeleeBase::OnCreate(); } // and needs no clip
	void OnEnable() override;
	void OnStart() override;
	void OnUpdate(float dt) override;
	void OnPhysicsStep(float dt) override { clock_ += dt; }
	void OnTriggerStay(Collider& other) override;
	void Touch(Collider& other) override;
	void UpdateAttributes() override;
	void KeepOpen();

	bool hasStarted_ = false;
	double clock_ = 0; // s, by physics steps: its pace owes nothing to the frames
};

/// What a racing body hears from its shots, and from the `SmashAble` on its object.
class IRacer {
public:
	virtual ~IRacer() = default;
	virtual void SmashedBuilding(const Building& building) = 0;
	/// Scores, and makes the hit a race's.
	virtual void SmashedEnemy(SceneObject& struck, DamageInfo& hit) = 0;
	/// It has driven into a trigger: maybe a speed pad or a ramp.
	virtual void Entered(SceneObject& trigger) = 0;
	virtual void Shot(SceneObject& struck) = 0;
};

/// On a vehicle's body: whatever it crashes into is hurt or falls to pieces.
class SmashAble : public Component {
	COMPONENT(SmashAble, Component)

	AssetPath mHitItemEffect, mHitEnemyEffect; // paths
	float i_ForceB = 2; // length of a hit's direction
	std::vector<DamageTag> damageTags;
	FIELDS(mHitItemEffect, mHitEnemyEffect, i_ForceB, damageTags)

	void OnCollisionEnter(const Collision& hit) override;
	void OnTriggerEnter(Collider& other) override;
	void SmashBuilding(const Collision& hit);
	/// False when he was struck just before.
	bool SmashEnemy(const Collision& hit);
	int RammingDamage() const;
};
