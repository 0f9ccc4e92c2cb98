#pragma once
#include "game/actors/ActorBase.h"

class Animator;
class Body;
class EnemyBase;
class Feedback;
class HurtEffect;
class JoystickControl;
class ParticleEffect;
class AudioSource;
class PlayerContainer;
class PropHolder;

/// Every body that the player steers: the slime itself and all that it takes over. It sits on a child of the
/// template's root, which also holds the bar above it.
class PlayerBase : public ActorBase {
	COMPONENT(PlayerBase, ActorBase)

public:
	// --- Set in templates
	Ref<Animator> mAnimator;
	float RotateSpeed = 180; // degrees/s towards a target
	Optional<Body> mMoveRb; // its own when not set
	bool IsImmuneTrap = false;
	float rebornImmuneTime = 2; // s
	float warningTime = 5; // s left when the leave warning starts
	float levelClearSpeedRatio = 1.5f;
	float lowHpRatio = 0.3f;
	int maxFortCount = 2;
	float fortCreateIntervalTime = 4; // s
	Optional<SceneObject> mAimTargetGo; // follows the target
	bool bulletPassWall = false;
	float hitbackTime = 0.1f; // s
	float dashTime = 0.2f; // s
	float dashSpeedMultiplier = 26; // m/s
	float dashCoolDown = 1; // s
	FIELDS(mAnimator, RotateSpeed, mMoveRb, IsImmuneTrap, rebornImmuneTime, warningTime, levelClearSpeedRatio, lowHpRatio,
	    maxFortCount, fortCreateIntervalTime, mAimTargetGo, bulletPassWall, hitbackTime, dashTime, dashSpeedMultiplier,
	    dashCoolDown)

	// --- State that others read
	bool CanRotate = true;
	Vec3 targetDirection{0, 0, 1}; // x, y: the stick's last direction
	float SpeedValue = 1; // the stick's last deflection
	Ref<PropHolder> propHolder;
	bool IsScaleHide = false;
	bool IsMoving = false; // the stick is held
	bool IsControl = false; // the player steers it
	bool IsLosingControl = false;
	bool IsLearning = false; // follows the tutorial's rules
	bool IsFightingScene = true;
	bool IsReborning = false;
	bool NeedUpdateAttachDuration = false;
	bool isInRest = false; // the possession timer stands still
	bool IsRotateWithJoyStick = true;
	float MoveSpeed = 0, AttackRange = 0; // m/s, m
	float AttachDuration = 0, LeftAttachDuration = 0; // s
	float Dodge = 0, Defense = 0; // 0 to 1
	bool canPossessAnytime = false;
	Ref<EnemyBase> mTargetEnemy, mCurrentSwallowTarget;
	Quat LastRotate = NoRotation, TargetRotate = NoRotation;
	bool IsDashing = false, IsDashCoolDown = false;
	int MaxDashCount = 1, currentDashCount = 0;

	bool IsPlayer() const override { return true; }
	SearchStyle TheSearchStyle() const override { return SearchStyle::RangeSearch; }
	/// The party's slime, not a possessed body.
	virtual bool IsMaster() const { return false; }
	bool IsDead() const { return CurrentHp <= 0; }
	/// The stick is at rest, or under a thumb that rests too.
	virtual bool IsStanding() const;
	/// Its time is about to run out.
	bool IsLeavingWarning() const { return isLeavingWarning_; }

	// --- Attributes
	void InitProperty() override;
	void UpdateProperty() override;
	virtual void StatUpdate();
	void OnBuffUpdate(GameConstant::LootObject buff);

	// --- Moving and fighting
	virtual void StartMoving();
	virtual void EndMoving();
	virtual void ReleaseAttack() {}
	virtual void ReleaseAttackEnd() {}
	bool CanFire() override;
	void SearchTarget() override;
	/// False while the body moves in games that fire only when it stands.
	virtual bool CanFireByReleaseConfig();
	virtual void HitBack(Vec3 hitForce);
	virtual void ClearHitBack();
	virtual bool HaveDashSkill() const { return true; }
	bool CanDash() const;
	/// The share of the wait for the next dash that is left: 1 during a dash, 0 when one is ready.
	float DashWaitLeft() const;
	virtual void Dash();
	void OnAttack(bool isAttack);
	void OnRun(bool isRun);

	// --- Possession
	/// The template of a role's body.
	static std::string BodyPath(const std::string& role) { return "Prefabs/AllItem/Player/Player_" + role; }
	/// Completes a take-over: `enemy` is the one whose body this is, or null.
	virtual void StartControl(EnemyBase* enemy);
	/// Leaves the body; the slime comes back where it stood.
	virtual void EndControl(bool isDeadEnd, bool needJump);
	/// Jumps from this body straight into another enemy's. When that can't be had, the player stays in this one.
	void ChangeControlSlave(EnemyBase* newEnemy);
	/// Shows the time left, and ends control when there is none. Whoever adds time calls it.
	void UpdateDuration();
	/// Adds possession time as pickups do.
	void AddAttachDuration(float seconds);
	void UpdateAttachDurationForLearning(float attachDuration);
	/// Knocks the enemies around it back; after a revival twice as far around.
	void ControlShakeAttack(bool isReborn);

	// --- Damage and healing
	void TakeDamage(DamageInfo hit) override;
	virtual void Hurt(const DamageInfo& hit);
	virtual void Dead();
	virtual void Reborn(const std::string& enemyRoleType) { (void)enemyRoleType; }
	/// Sets them as a save has them, once the run's items have raised the most that it can have.
	void ResumeWithHp(int hp);
	/// The most hit points of the slime, which all its bodies share: what it has for good, and with the run's buffs and items.
	static int LastingHp();
	static int BuffedHp();
	void RestoreFullHp();
	void RestoreHp(float restoreRatio, bool forceRestore = false);
	void RestoreHpValue(int restoreHp);
	/// It is being eaten: it shrinks, and neither moves nor loses time.
	void Eating();
	/// Spat out in a high arc; the hit comes with the landing.
	void ThrowOut(DamageInfo hit);

	virtual void HideScale(bool withAni);
	virtual void ShowScale(bool withAni);
	virtual void OnLevelPartClear() {}
	void OnLevelPartActive();

protected:
	void OnCreate() override;
	void OnEnable() override;
	void OnStart() override;
	void OnUpdate(float dt) override;
	void OnPhysicsStep(float dt) override;
	void OnDisable() override;
	virtual void UpdateAttachDuration(float dt);
	virtual void UpdateRotate(float dt);
	virtual void UpdateMove();
	virtual void UpdateHitBack(float dt);
	/// One physics step of a dash.
	virtual void MoveInDash(Vec3 velocity);
	/// Items lengthen its dash, shield it and hear of it.
	virtual bool DashesWithItems() const { return true; }
	/// The stick's last direction on the ground, with length 1 or 0.
	Vec3 StickDirection() const;
	/// The stick is held in a game that fires only when it is released.
	bool IsReleaseDragBlocked() const;
	/// Takes the enemy, if any, out of play, and makes this the party's body.
	void TakeOver(EnemyBase* enemy);
	void StartControlEnd();
	void LeaveSlave();
	/// Looks anew for whom it could take over within that range.
	void FindSwallowTargets(float range);
	/// Takes up the stick as it is held now: a body hears nothing of it while it is away.
	void TakeUpStick();
	void ShowHealth(bool withAni);
	/// The object that holds the body and its bar.
	SceneObject* BodyRoot() const { return object->Parent() ? object->Parent() : object; }

	Ref<PlayerContainer> playerContainer_;
	Ref<JoystickControl> joystick_;
	Ref<HurtEffect> hurtEffect_;
	Ref<Feedback> hitFeedback_;
	Ref<SceneObject> weaponAim_; // the first weapon's muzzle, else the body
	std::vector<Ref<EnemyBase>> currentSwallowTargets_; // the first is the one it takes
	float currentRebornImmuneTime_ = 0;

private:
	static Task DashRun(Ref<PlayerBase> self);
	void ReadStick();
	void InitDash();
	float DashCoolDownTime() const;
	void InitDoorIndicator();
	void ShowHeal();
	void ChangeMaxHp(int maxHp);
	float FullAttachDuration() const;
	static int FullHp();
	void StopLeaveWarning();
	void CheckItemConditions(float dt);
	void CheckCreateSlimeFort(float dt);
	bool Dodges(const DamageInfo& hit);
	void CounterHit(const DamageInfo& hit);
	bool IsShielded(DamageInfo& hit);
	void LoseHp(const DamageInfo& hit);

	bool isLeavingWarning_ = false;
	float fullAttachDuration_ = 0; // s, without the time that was gained in this body
	TweenRef scaleTween_;
	double dashEnd_ = 0; // game time
	float fortCreateTime_ = 0, leftHitBackTime_ = 0;
	Vec3 thisHitbackForce_{0, 0, 0}, aimTargetSavePos_{0, 0, 0};
	Ref<ParticleEffect> dashParticle_, dashShieldParticle_;
	Ref<AudioSource> dashSound_;
};
