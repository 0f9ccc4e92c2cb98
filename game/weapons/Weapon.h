#pragma once
#include "game/actors/ActorBase.h"

class Animator;
class BulletBase;
class Feedback;
class PropHolder;

/// A clip that has not reported its end by then was cut off, s.
inline constexpr float LostClipTime = 3;

/// What an actor fights with. It sits below its holder, takes its numbers from the holder's attributes, and renews
/// them when levels, buffs or run items change.
class Weapon : public Component {
	COMPONENT(Weapon, Component)

public:
	// --- Set in templates
	Ref<Feedback> attackFeedback, hitFeedback;
	bool IsAutoAttackByWeapon = true; // false: only others fire it
	bool CanCritical = true;
	std::vector<DamageTag> damageTags;
	FIELDS(attackFeedback, hitFeedback, IsAutoAttackByWeapon, CanCritical, damageTags)

	bool IsPlayerWeapon = false;
	bool IsReleaseWeapon = false; // belongs to a charged attack
	// --- Attributes as they stand now
	int Damage = 0;
	float AttackCooldown = 0.5f; // s
	float ExplosionRadius = 0; // m
	int ExplosionDamage = 0;
	int ShotNumber = 1;
	float SpreadAngle = 60; // degrees
	float AimTime = 0; // s
	float AttackRange = 1, AttackMinRange = 0; // m
	float DurationTime = 0; // s
	float GroundEffectRange = 0; // m
	float KnockBack = 0, SuperKnockBack = 0; // m
	float ScreenShake = 0, SuperScreenShake = 0;
	float CriticalRate = 0, CriticalDamage = 1;
	float AttackSpeed = 1; // a bonus: 1 halves the cooldown
	bool IsNeedAim = false; // aims at a point on the ground first

	virtual bool CheckCanAttack() { return true; }
	virtual void Attack() {}
	virtual void CancelAttack() {}
	/// How long one attack lasts, s.
	virtual float OnceAttackTime() const { return 0; }
	void SetHolderAnimator(Animator* animator);
	/// Renews the attributes after a while.
	void DelayUpdateProperty(float delay = 0.1f);
	void BuffUpdate(GameConstant::LootObject buff);
	virtual void StatUpdate();
	ActorBase* Holder() const { return holder_; }
	/// How many times as fast as by its table alone it attacks now. What data times in seconds, within an attack, goes by it.
	float Haste() const { return haste_; }

protected:
	void OnCreate() override;
	void OnEnable() override;
	void OnDisable() override;
	/// Takes all numbers anew from the holder's table and the run's bonuses.
	virtual void UpdateAttributes();
	virtual bool TakesRangeBuff() const { return true; }

	Ref<ActorBase> holder_;
	Ref<Animator> holderAnimator_;
	Ref<PropHolder> propHolder_;
	bool isInit_ = false; // attributes are known
	int tempLevel_ = -1;

	/// Starts a clip of the holder anew.
	void Trigger(const char* name);
	void PlayAttackFeedback();
	/// The factor on its pace: 2 halves the cooldown.
	float Pace() const;
	/// What a long frame went past the end of a wait, s: the next one is shorter by it, or many small waits add up to fewer
	/// attacks than promised.
	float Surplus(float waited, float cooldown) const;
	/// From the holder's table.
	float Prop(PropType type, float otherwise) const;

private:
	void UpdateEnemyAttributes();
	void UpdateCooldown();
	Task UpdateRun(float delay);
	bool updateLater_ = false;
	float haste_ = 1;
};

/// A weapon that fires pooled shots from a muzzle, by itself whenever its holder allows it: one for each attack, unless
/// a kind has a pattern of its own. With an aiming time it first marks the place on the ground.
class WeaponBase : public Weapon {
	COMPONENT(WeaponBase, Weapon)

public:
	Ref<SceneObject> mMuzzleGo; // shots start here, along its forward
	AssetPath mBulletGo; // path of the shot's template
	Ref<SceneObject> targetIndicatorGo, targetIndicatorGo2; // ground marker and its growing fill
	AssetPath muzzleEffectGo; // path of the flash's template
	float aimSpeed = 2; // m/s
	float aimHeight = 0.5f; // m
	bool isLockAiming = true; // the aim point jumps instead of moving
	float MaxRotateSpeed = 360; // degrees/s of the marker
	FIELDS(mMuzzleGo, mBulletGo, targetIndicatorGo, targetIndicatorGo2, muzzleEffectGo, aimSpeed, aimHeight, isLockAiming,
	    MaxRotateSpeed)

	Vec3 AimTargetPos{0, 0, 0};

	bool CheckCanAttack() override;
	/// Refused while the holder is attacking.
	void Attack() override;
	/// What has not been fired yet is not; shots in flight fly on.
	void CancelAttack() override;
	/// The record of one shot as the weapon stands now.
	virtual BulletData CreateBulletData() const;

protected:
	void OnCreate() override;
	void OnUpdate(float dt) override;
	void OnLateUpdate(float dt) override;
	void OnDisable() override;
	void OnDestroy() override;

	/// One attack, from the frame after it began; the holder counts as attacking until it is over.
	virtual Task Pattern();
	/// After its first shot at a target it fires on without waiting for the holder to face it.
	virtual bool ClearsAngleCheck() const { return true; }
	/// The game runs, the attributes are known and an enemy holder is in play.
	bool IsReady() const;
	/// Marks the holder as attacking, and starts the cooldown; false when he is already.
	bool BeginAttack();
	void StartCooldown() { tempColdTime_ = Surplus(tempColdTime_, Cooldown()); }
	/// s from one attack to the next.
	virtual float Cooldown() const { return AttackCooldown; }
	void EndAttack();
	/// For attacks that a clip carries on: they end by themselves should the clip be cut off.
	void PlayClip(const char* trigger);
	/// The clip has come to its end.
	void EndClip();
	bool IsInClip() const { return clipTimeLeft_ > 0; }
	/// For throwers: the attack lasts as the clip does, which says when to let go.
	void ListenToThrow(std::function<Task()> letGo);
	/// Runs the rest of an attack, which ends with it.
	void RunAttack(Task rest);

	SceneObject& Muzzle() const { return mMuzzleGo ? *mMuzzleGo.Get() : *object; }
	/// Sends a shot off from a muzzle, turned from its forward; null without a room or a template.
	BulletBase* Fire(SceneObject& muzzle, const BulletData& data, Quat turn = NoRotation);
	/// How many times as far as its table says buffs let it shoot.
	float Reach() const;
	/// The sound and the flash of a shot.
	void ShowShot(SceneObject& muzzle);

	virtual void AimUpdate(float dt);
	/// The aiming time is over; false when the shot has to wait.
	virtual bool FireAimed();
	/// Straight ahead of the holder, on its way to the target's distance, within the weapon's reach.
	Vec3 ComputedAimPoint() const;
	/// Ends the aim.
	void HideTarget();

	float tempColdTime_ = 9999; // s since the last attack
	bool isAiming_ = false, isAimingFired_ = false;

private:
	Task PatternRun();
	bool FiresOn();
	Task AttackRun(Task rest);
	void CheckAim();
	void ShowUpLayer();

	TaskHandle attack_;
	bool ownsAttack_ = false; // the holder's IsAttacking is this weapon's doing
	float clipTimeLeft_ = 0, tempAimTime_ = 0; // s
	int aim_ = 0, aimedShots_ = 0; // counts the aims; shots of the running one
};
