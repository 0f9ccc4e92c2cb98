#pragma once
#include "game/actors/ActorBase.h"
#include "game/core/util/LightFsm.h"

class DebuffHolder;
class EnemyContainer;
class EnemyRoot;
class Feedback;
class HurtEffect;
class PatrolPath;
class PlayerBase;
class PlayerContainer;
class PropHolder;
class ScanLine;
class Weapon;

/// Every opponent: its brain, its attributes by mode, how it takes damage, dies and pays, and how the slime takes
/// its body over.
class EnemyBase : public ActorBase {
	COMPONENT(EnemyBase, ActorBase)

public:
	CLASS_ENUM(EnemyType, Normal, Elite, Boss)
	CLASS_ENUM(EnemyState, Start, Patrol, HavingTarget, LoseTarget, LeavingTarget, Controlled, CancelControl, Dead, Stun, Freeze)
	CLASS_ENUM(EnemyActionTrigger, FindTarget, LoseTarget, LeavingTarget, Control, CancelControl, Dead)
	CLASS_ENUM(PatrolStyle, RotateOnly, PatrolWithPath, Stay, RandomWalk)

	// --- Set in templates
	float radius = 0; // m; 0: its capsule's
	Ref<Weapon> deadWeapon; // fired once when it dies
	Optional<SceneObject> dropResGo; // loot is thrown from here
	bool CanHitBack = true;
	Ref<SceneObject> scaleModelTrans; // the model that a hit squashes
	EnemyType enemyType = EnemyType::Normal;
	int searchAngle = 60; // degrees of the vision cone
	SearchStyle searchStyle = SearchStyle::ScanArea;
	PatrolStyle patrolStyle = PatrolStyle::RotateOnly;
	Ref<PatrolPath> patrolPath;
	float PathReachingRadius = 0.5f; // m
	float friendHpRatio = 0.4f;
	float friendHPAutoDown = 0.14f; // share a second
	float unfreezeTime = 3; // s
	float unfreezeDefenseReduce = -0.5f;
	float thunderSpearInterval = 0.4f; // s
	float thunderSpearDamageBonus = 0.1f;
	FIELDS(level, radius, deadWeapon, dropResGo, CanHitBack, scaleModelTrans, enemyType, searchAngle, searchStyle, patrolStyle,
	    patrolPath, PathReachingRadius, friendHpRatio, friendHPAutoDown, unfreezeTime, unfreezeDefenseReduce,
	    thunderSpearInterval, thunderSpearDamageBonus)

	// --- State that others read
	DamageInfo lastHit;
	Vec3 targetPos{0, 0, 0}; // last known
	bool IsInvincible = false;
	bool IsControlled = false; // being or having been taken over
	bool IsCancelControl = false;
	Ref<DebuffHolder> debuffHolder;
	Vec3 StartPos{0, 0, 0}; // centre of random walks
	bool IsActive = false; // in play
	float ChasingDistance = 10; // m
	LightFsm StateMachine;
	Ref<SceneObject> instancePlayerGo; // the body that the player gets, loaded ahead
	Ref<PropHolder> propHolder;
	float MoveSpeed = 0, ChaseSpeed = 0, SearchRange = 0, AttackRange = 0;
	bool IsSpawnEnemy = false, IsDefauleSearchRange = false, IsSupportEnemy = false, IsAdEnemy = false, IsSpawning = false;
	bool IsCrazyStageBoss = false;

	bool IsBoss() const { return enemyType != EnemyType::Normal; }
	bool IsPlayer() const override { return false; }
	SearchStyle TheSearchStyle() const override { return searchStyle; }
	/// A static prop is none, but for the barrel.
	virtual bool CanBeTarget() const { return true; }
	virtual bool IsStaticProp() const { return false; }
	/// One of the boss classes.
	virtual bool IsBossClass() const { return false; }

	// --- Life
	virtual void OnActive();
	void InitSpawnEnemy(int spawnLevel, bool isDefauleSearchRange);
	void SpawnEnemyActive();
	void CrazyStageBoss();
	/// Out of play without rewards, and back to the pool a second later.
	void DestroyOnly();
	void ClearByLevelEnd();
	/// The cloud in which enemies come and go.
	void ShowPuff() const;
	void InitProperty() override;
	void UpdateProperty() override;
	virtual void StatUpdate() { UpdateProperty(); }
	bool CanFire() override;
	Vec3 GetRandomNewWayPoint();
	virtual void StartFsm();
	bool IsIn(EnemyState state) const { return StateMachine.CurrentState == int(state); }
	SceneObject* Root() const;
	/// The registry that it joined last; null outside of a room.
	EnemyContainer* Room() const;

	// --- Damage and death
	void TakeDamage(DamageInfo hit) override;
	virtual void Hit(const DamageInfo& hit);
	virtual void Impulse(Vec3 hitForce);
	virtual void Dead(const DamageInfo& hit);
	void AddUnFreezeState();
	/// A floating number, if the player wants them: the smaller, the less of its health a hit took.
	void ShowDamage(int damage, int channel);
	void ShowDamage(const std::string& text, int channel, float weight = 1);
	static constexpr int PlagueChannel = 32;

	// --- Take-over, friends and fans
	/// False when it is dead or taken, or its role has no body for the player: then the swallow is called off.
	bool PrepareControl(PlayerBase* player);
	void Control();
	void CancelControl();
	/// Calls `onload` once the body for the player is there. False, and no call, as for PrepareControl.
	bool ChangeToPlayer(std::function<void()> onload);
	void ChangeToFriend();
	void ChangeToFans();

	// --- What status effects and skills do to it
	virtual void EnterFrighten() {}
	virtual void StepOnShit() {}
	virtual float GetSpeedModifier() const { return 1; }
	virtual void OnEnterWet(float speedReduceRatio, float attackSpeedReduce);
	virtual void OnLeaveWet();
	virtual void OnEnterHypnotized();
	virtual void OnLeaveHypnotized();
	virtual void OnEnterFriend();
	virtual void OnLeaveFriend();

protected:
	void OnCreate() override;
	void OnEnable() override;
	void OnStart() override;
	void OnUpdate(float dt) override;
	void OnDisable() override;
	/// A pooled enemy begins a fresh life: counters, flags and home are as on the first day.
	virtual void ResetLife();
	virtual void Attack() {}
	virtual void UpdateFriend(float dt);

	virtual void InitFsm();
	virtual void OnEnterPatrol(int) {}
	virtual void OnExitPatrol(int) {}
	virtual void OnUpdatePatrol(float, float) {}
	virtual void OnEnterHavingTarget(int) {}
	virtual void OnExitHavingTarget(int) {}
	virtual void OnUpdateHavingTarget(float, float) {}
	virtual void OnEnterLoseTarget(int) {}
	virtual void OnExitLoseTarget(int) {}
	virtual void OnUpdateLoseTarget(float, float) {}
	virtual void OnEnterLeavingTarget(int) {}
	virtual void OnExitLeavingTarget(int) {}
	virtual void OnUpdateLeavingTarget(float, float) {}
	virtual void OnEnterControlled(int from);
	virtual void OnEnterCancelControl(int from);
	virtual void OnEnterDead(int from);
	virtual void OnEnterStun(int) { IsStun = true; }
	virtual void OnExitStun(int) { IsStun = false; }
	virtual void OnEnterFreeze(int) { IsFreeze = true; }
	virtual void OnExitFreeze(int) { IsFreeze = false; }

	Ref<EnemyContainer> enemyContainer_;
	Ref<PlayerContainer> playerContainer_;
	Ref<EnemyRoot> enemyRoot_;
	Ref<HurtEffect> hurtEffect_;
	Ref<Feedback> hitFeedback_;
	Ref<ScanLine> mScan;
	Vec3 saveScale_{1, 1, 1};
	float WetSpeedReduceRatio = 0, saveSearchRange_ = 0;

	void ForgetTarget();
	/// Fights for the player, or for nobody.
	bool IsTurned() const { return IsHypnotized || IsFriend; }
	/// Who of the other side is within its search range.
	SceneObject* FindTarget();
	/// Keeps only a target on the player's side, and follows the player from body to body.
	void DropStaleTarget();
	bool IsSlimeAlive() const;
	void SwitchTo(EnemyState state, bool force) { StateMachine.SwitchToState(int(state), force); }
	void Trigger(EnemyActionTrigger trigger) { StateMachine.TriggerEvent(int(trigger)); }
	/// Counts its lives: a late callback compares it.
	int Life() const { return life_; }

private:
	void FindHud();
	void SetLevel();
	void ReadProps(bool withItems);
	void FriendHit(DamageInfo hit);
	bool ApplyBonuses(DamageInfo& hit);
	bool ApplyTags(DamageInfo& hit);
	void SetOffSkills(const DamageInfo& hit, bool critical);
	void CheckThunderSpear(DamageInfo& hit);
	void TakeTrueDamage();
	void LeaveRagdoll();
	void EndBossRoom();
	bool HasTwin() const;
	void LoadTwin();
	void ShowDeathBlow(const DamageInfo& hit);
	void StopBeingFriend();
	/// Still the opponent that it was in that life: not dead, not turned.
	bool IsStillFoe(int life) const { return life == life_ && IsActive && !IsFriend; }
	static Task ControlRun(Ref<EnemyBase> self);
	static Task ReturnToPool(Ref<EnemyBase> self, int life);

	int life_ = 0;
	int templateLevel_ = 1;
	int difficultShield_ = 0, thunderSpearCount_ = 0;
	double lastThunderSpearTime_ = 0;
	double thawedUntil_ = 0; // s
	float currentFriendHpAutoDown_ = 0, currentFriendHpRatio_ = 0, friendCountTime_ = 0;
	bool dying_ = false, removed_ = false;
	bool twinLoading_ = false, twinHandedOver_ = false;
	std::function<void()> onTwinLoaded_;
	TweenRef punch_;
	Ref<SceneObject> adEnemyBall_;
};
