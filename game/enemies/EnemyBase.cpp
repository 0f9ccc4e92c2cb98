/*
 * Carries an enemy through its lives between room and pool. OnCreate finds the parts, builds the
 * state machine and reads the attributes; OnEnable resets what belongs to one life and joins the
 * room's container, whose signal calls OnActive, while a spawned enemy gets there through
 * SpawnEnemyActive. DestroyOnly takes it out of play, and ReturnToPool clears the rest a second
 * later and recycles the root. The states get most of their behaviour from virtual hooks, so this
 * code sets the frame in which subclasses act.
 */
#include "game/enemies/EnemyBase.h"

#include <algorithm>

#include "engine/anim/Feedback.h"
#include "engine/nav/Navigation.h"
#include "engine/physics/Collider.h"
#include "game/actors/PlayerBase.h"
#include "game/actors/PlayerContainer.h"
#include "game/actors/PropHolder.h"
#include "game/actors/QuibPlayer.h"
#include "game/actors/rules/RoleTypeSO.h"
#include "game/core/EventManager.h"
#include "game/core/GameManager.h"
#include "game/core/PoolManager.h"
#include "game/core/ResMgr.h"
#include "game/core/util/Numbers.h"
#include "game/data/GameData.h"
#include "game/effects/HurtEffect.h"
#include "game/enemies/EnemyContainer.h"
#include "game/enemies/EnemyRoot.h"
#include "game/enemies/PatrolPath.h"
#include "game/enemies/ScanLine.h"
#include "game/flow/rooms/RunCurves.h"
#include "game/flow/rules/DifficultDataControl.h"
#include "game/skills/debuffs/DebuffHolder.h"
#include "game/ui/hud/HpBarControl.h"
#include "game/ui/hud/HudUI.h"
#include "game/weapons/Weapon.h"

using namespace GameConstant;

REGISTER_COMPONENT(EnemyBase)
REGISTER_COMPONENT(EnemyRoot)

namespace {
constexpr float ReturnTime = 1; // s from its removal to the pool
constexpr float WholeRoom = 999; // m: sees everything
} // namespace

SceneObject* EnemyBase::Root() const { return enemyRoot_ ? enemyRoot_->object : object; }
EnemyContainer* EnemyBase::Room() const { return enemyContainer_; }

// ---- Creation

void EnemyBase::OnCreate() {
	playerContainer_ = PlayerContainer::Instance();
	hurtEffect_ = GetComponent<HurtEffect>();
	enemyRoot_ = object->GetInParents<EnemyRoot>();
	if (!enemyRoot_) LogError(object->Path() + ": EnemyRoot is null," + ToText(roleType));
	FindHud();
	if (radius == 0)
		if (auto* capsule = GetComponent<CapsuleCollider>()) radius = capsule->Radius();
	if (!scaleModelTrans) scaleModelTrans = object;
	saveScale_ = scaleModelTrans->LocalScale();
	// Kept before SetLevel overwrites level, so that ReturnToPool can restore the template's own
	// value for the next life.
	templateLevel_ = level;
	InitFsm();
	SetLevel();
	InitProperty();
	// Has to come before the scan line is looked at: RangeSearch, once forced here, makes the
	// block below hide and drop it.
	if (IsStaticProp() || GameData::CurrentGameType() == GameType::Potato) {
		searchStyle = SearchStyle::RangeSearch;
		patrolStyle = PatrolStyle::Stay;
	} else if (patrolStyle == PatrolStyle::PatrolWithPath && !patrolPath) {
		patrolStyle = PatrolStyle::Stay;
		LogWarning(ToText(roleType) + " PatrolPath is empty");
	}
	mScan = object->GetInChildren<ScanLine>(true);
	if (mScan && searchStyle != SearchStyle::ScanArea) {
		mScan->HideScan();
		mScan = nullptr;
	}
	// Needs the SearchRange that InitProperty has read above.
	if (mScan) mScan->InitScanLine(SearchRange, searchAngle);
	bool isBody = !IsStaticProp() || RoleTypeSO::Instance()->CanPossess(roleType); // a keg is none
	if (GameData::CurrentGameType() != GameType::CrazyStage && isBody)
		ResMgr::InstantiatePrefab("UI/Prefabs/HUD/indicatorArrowTip", object);
	debuffHolder = object->AddComponent<DebuffHolder>();
}

void EnemyBase::FindHud() {
	SceneObject* home = Root();
	if (GameData::CurrentGameType() != GameType::CrazyStage) {
		hudUI = home->GetInChildren<HudUI>(true);
	} else if (IsBoss()) {
		// IsCrazyStageBoss is read when the delay ends, so a call of CrazyStageBoss within these
		// 0.2 s still counts. The root may be gone by then, hence the Ref and the test.
		world
		    ->After(this, 0.2f,
		        [this, home = Ref(home)] {
			        if (home) hudUI = home->GetInChildren<HudUI>(!IsCrazyStageBoss);
		        })
		    .Real();
	}
}

void EnemyBase::OnStart() {
	StartPos = object->Position();
	// If OnActive came first, the brain has left Start already, and starting it again would make
	// it forget its target.
	if (IsIn(EnemyState::Start)) StartFsm();
}

void EnemyBase::OnEnable() {
	// The body moves apart from its root, so an offset left from its last life would put it beside
	// the place given to the root. Must precede ResetLife, which takes the position as StartPos.
	if (Root() != object) {
		object->SetLocalPosition(Vec3(0));
		object->SetLocalRotation(NoRotation);
	}
	ResetLife();
	playerContainer_ = PlayerContainer::Instance(); // the pool may have kept it from the scene before
	enemyContainer_ = object->GetInParents<EnemyContainer>();
	if (enemyContainer_) {
		enemyContainer_->AddEnemy(this);
		enemyContainer_->OnContainerActive.Add(this, [this] { OnActive(); });
	} else {
		LogError("没有找到父节点EnemyContainer.请检查关卡设置" + ToText(roleType));
	}
	CurrentHp = MaxHp;
	if (hudUI) hudUI->Hide();
	EventManager::StartListening(EVENT_ENEMY_STAT_UPDATE, this, [this] { StatUpdate(); });
}

void EnemyBase::ResetLife() {
	// A ReturnToPool that still waits from the last life now finds another number and gives up,
	// instead of recycling this life.
	life_++;
	dying_ = removed_ = twinLoading_ = twinHandedOver_ = false;
	punch_.Kill();
	// A hit cut short may have left the model squashed, so the scale saved in OnCreate is put back
	// once the tween is dead.
	scaleModelTrans->SetLocalScale(saveScale_);
	StartPos = object->Position();
	lastHit = {};
	IsCancelControl = IsStun = IsFreeze = IsWet = IsHypnotized = false;
	WetSpeedReduceRatio = WetAttackSpeedReduce = 0;
	TargetTrans = nullptr;
	HaveTarget = IsAiming = IsAttacking = false;
	thunderSpearCount_ = difficultShield_ = 0;
	lastThunderSpearTime_ = 0;
	thawedUntil_ = 0;
	friendCountTime_ = 0;
}

void EnemyBase::OnDisable() {
	// Undoes the subscriptions of OnEnable, so that the room and stat events don't reach an enemy
	// that waits in the pool. The pointer itself stays, for Room.
	if (enemyContainer_) enemyContainer_->OnContainerActive.Remove(this);
	if (hudUI) hudUI->Hide();
	EventManager::StopListening(EVENT_ENEMY_STAT_UPDATE, this);
}

void EnemyBase::OnUpdate(float dt) {
	// Prepare counts as running time; in a pause both the brain and the countdown of a friend
	// stand still.
	if (GameManager::IsGamePause() || (GameManager::State() != GameState::Prepare && !GameManager::IsPlaying())) return;
	StateMachine.Update(dt);
	UpdateFriend(dt);
}

// ---- Entering play

void EnemyBase::OnActive() {
	// The room's signal must neither wake an ad enemy nor revive one that is on its way to the
	// pool.
	if (IsAdEnemy || removed_) return;
	StartFsm();
	IsControlled = IsInvincible = IsStun = IsFreeze = IsFriend = false;
	IsActive = true;
	object->SetLayer(LayerMask_Enemy);
	if (DifficultDataControl::HaveDifficult(DifficultType::EnemyShield))
		difficultShield_ = int(DifficultDataControl::GetDifficultValue(DifficultType::EnemyShield));
	// While the feedback lives, later activations load nothing. The load may end after the enemy
	// is gone, hence the Ref.
	if (!hitFeedback_)
		ResMgr::InstantiatePrefab(
		    RoleTypeSO::Instance()->GetEnemyHitFeedback(roleType), object, [self = Ref(this)](SceneObject* made) {
			    if (!self || !made) return;
			    made->SetLocalPosition(Up);
			    self->hitFeedback_ = made->GetInChildren<Feedback>();
		    });
	// Only the turn about the y axis and the place in the plane survive, so a prop stands upright
	// at its parent's height.
	if (IsStaticProp() && !IsBoss()) {
		object->SetLocalRotation(Euler({0, EulerOf(object->LocalRotation()).y, 0}));
		Vec3 p = object->LocalPosition();
		object->SetLocalPosition({p.x, 0, p.z});
	}
	// In CrazyStage a boss gets the screen's bar only if CrazyStageBoss has marked it; the others
	// keep their own, like normal enemies.
	if (IsBoss() && (GameData::CurrentGameType() != GameType::CrazyStage || IsCrazyStageBoss)) {
		EventManager::TriggerEvent(EVENT_BOSS_ACTIVE);
		if (auto* bars = HpBarControl::Instance()) bars->UpdateBossHealth(this, false);
		if (hudUI) hudUI->object->SetActive(false); // the bar of the screen is enough
	} else if (hudUI) {
		hudUI->object->SetActive(true); // and shows itself at the first hit
		hudUI->UpdateHealth(false);
	}
}

void EnemyBase::InitSpawnEnemy(int spawnLevel, bool isDefauleSearchRange) {
	level = spawnLevel;
	IsSpawning = true;
	SetLevel();
	IsSpawnEnemy = true;
	IsInvincible = false;
	IsDefauleSearchRange = isDefauleSearchRange;
	// Reads by the levels that SetLevel has just set, and by IsSpawnEnemy and
	// IsDefauleSearchRange, which decide whether SearchRange covers the whole room. All of them
	// must be set before this call.
	UpdateProperty();
	if (hudUI) hudUI->Hide();
	if (IsAdEnemy)
		ResMgr::InstantiatePrefab("Prefabs/AllItem/AdEnemyBall", object, [self = Ref(this)](SceneObject* ball) {
			if (self) self->adEnemyBall_ = ball;
		});
}
void EnemyBase::SpawnEnemyActive() {
	StartPos = object->Position(); // it was placed after it came from the pool
	OnActive();
	IsSpawning = false;
}
void EnemyBase::CrazyStageBoss() { IsCrazyStageBoss = true; }

// ---- Leaving play

void EnemyBase::DestroyOnly() {
	IsActive = IsSpawning = false;
	if (std::exchange(removed_, true)) return; // it goes back to the pool once
	if (IsFriend) StopBeingFriend();
	if (debuffHolder) debuffHolder->ClearDebuff();
	if (enemyContainer_) enemyContainer_->Forget(this);
	// Walks over a copy, because recycling a child may change the list of children.
	for (SceneObject* child : std::vector(object->Children()))
		if (child->GetComponent<PoolAutoRecycle>()) PoolManager::RecycleObj(child); // effects must not wait for its next life
	if (hudUI) hudUI->HideControlTip();
	Root()->SetActive(false);
	world->Run(ReturnToPool(this, life_));
}
Task EnemyBase::ReturnToPool(Ref<EnemyBase> self, int life) {
	co_await Seconds(ReturnTime);
	// During the wait the enemy may have been destroyed or enabled for a new life; either way this
	// return is void.
	if (!self || self->life_ != life) co_return;
	EnemyBase& e = *self;
	// No transition of InitFsm leads out of Dead, so the brain is switched to Start directly
	// instead of by a trigger.
	e.SwitchTo(EnemyState::Start, true);
	// The loaded body is the enemy's to destroy until twinHandedOver_ is set; after that it has to
	// outlive this enemy.
	if (e.instancePlayerGo && !e.twinHandedOver_) e.world->Destroy(e.instancePlayerGo);
	e.instancePlayerGo = nullptr;
	e.onTwinLoaded_ = nullptr;
	e.IsControlled = e.IsInvincible = e.IsAdEnemy = e.IsSupportEnemy = e.IsSpawnEnemy = e.IsCrazyStageBoss = false;
	e.level = e.templateLevel_;
	if (e.adEnemyBall_) e.world->Destroy(e.adEnemyBall_);
	// The root has been off since DestroyOnly, so this only readies the body for the moment when
	// the root is switched on again.
	if (e.Root() != e.object) e.object->SetActive(true); // a spawner may have left it waiting
	PoolManager::RecycleObj(e.Root());
}

void EnemyBase::ClearByLevelEnd() {
	if (enemyContainer_) enemyContainer_->RemoveEnemy(this);
	ShowPuff();
	DestroyOnly();
}
void EnemyBase::ShowPuff() const {
	// The place is copied now, since the puff may arrive when the enemy has already gone back to
	// the pool.
	PoolManager::CreatePoolAsync(
	    "Effect/Prefabs/Enemy_Spawn_Hit_once", nullptr, [at = object->Position()](SceneObject* puff) { puff->SetPosition(at); });
}

// ---- Levels and attributes

void EnemyBase::SetLevel() {
	RunCurves::Levels l = RunCurves::EnemyLevels(level, IsBoss());
	SetAtkLevel(l.attack);
	SetHpLevel(l.hp);
	SetResLevel(l.resource);
	// Attributes are looked up by level, so a level of 0 is lifted to 1.
	level = l.level == 0 ? 1 : l.level;
}

// Shared by InitProperty, which leaves the item factor out, and UpdateProperty, which counts it.
// The factors of health build on each other: a base of 100 with a factor of 1.5 gives 150, and a
// difficulty bonus of 0.5 then makes it 225.
void EnemyBase::ReadProps(bool withItems) {
	auto prop = [this](PropType type, float otherwise) { return propHolder->GetPropValueF(type, level, otherwise); };
	float factor = RunCurves::HpFactor(IsBoss()) * (withItems ? RunCurves::HpItemFactor() : 1);
	MaxHp = CeilMul(factor, propHolder->GetPropValueInt(PropType::Hp, HpLevel(), 1));
	auto harder = IsBoss() ? DifficultType::BossHpBonus : DifficultType::EnemyHpBonus;
	if (DifficultDataControl::HaveDifficult(harder)) MaxHp = CeilMul(1 + DifficultDataControl::GetDifficultValue(harder), MaxHp);
	// Each reading fills the health up, also one that a stat event sets off.
	CurrentHp = MaxHp;
	float faster = RunCurves::SpeedFactor(IsBoss());
	if (DifficultDataControl::HaveDifficult(DifficultType::EnemySpeedBonus))
		faster *= 1 + DifficultDataControl::GetDifficultValue(DifficultType::EnemySpeedBonus);
	MoveSpeed = prop(PropType::MoveSpeed, 1) * faster;
	ChaseSpeed = prop(PropType::ChaseSpeed, 0) * faster;
	// An enemy without a chase speed of its own chases at its walking pace, which already holds
	// the speed factors.
	if (ChaseSpeed == 0) ChaseSpeed = MoveSpeed;
	SearchRange = prop(PropType::SearchRange, 0);
	AttackRange = prop(PropType::AttackRange, 0);
}

void EnemyBase::InitProperty() {
	propHolder = GetComponent<PropHolder>();
	if (!propHolder) propHolder = object->AddComponent<PropHolder>();
	ReadProps(false);
	ChasingDistance = SearchRange + 2;
}

void EnemyBase::UpdateProperty() {
	ReadProps(true);
	// Must precede the two lines below, which follow from SearchRange: 999 m here makes a
	// ChasingDistance of 1001 m.
	if ((IsSpawnEnemy && !IsDefauleSearchRange) || GameData::CurrentGameType() == GameType::Potato) SearchRange = WholeRoom;
	ChasingDistance = SearchRange + 2;
	if (mScan) mScan->InitScanLine(SearchRange, searchAngle);
	EventManager::TriggerEvent(EVENT_LEVELUP_CHECK, propHolder.Get());
}

bool EnemyBase::CanFire() {
	if (!TargetTrans || IsControlled) return false;
	// The distance is taken to the last known place, but the aim is checked against the target
	// itself.
	return Distance(object->Position(), targetPos) <= AttackRange && CheckAimAngle(object, TargetTrans, 5);
}

Vec3 EnemyBase::GetRandomNewWayPoint() {
	// The point in the disc shortens the drawn 2 to 15 m further, so the pick may lie close to
	// StartPos. Vec3(0) stands for no walkable point within 50 m of it.
	Vec2 way = world->random.InDisc() * world->random.Range(2, 15);
	Vec3 point;
	return world->Get<Navigation>().NearestPoint(StartPos + Vec3(way.x, 0, way.y), 50, &point) ? point : Vec3(0);
}

// ---- The brain

void EnemyBase::InitFsm() {
	using S = EnemyState;
	using T = EnemyActionTrigger;
	// The lambdas call virtual hooks, so a subclass changes a state by overriding its hook. Start
	// has none: the enemy idles in it until StartFsm.
	LightFsm& m = StateMachine = LightFsm(int(S::Start));
	m.AddState(int(S::Start));
	m.AddState(
	    int(S::Patrol), [this](int s) { OnEnterPatrol(s); }, [this](int s) { OnExitPatrol(s); },
	    [this](float d, float t) { OnUpdatePatrol(d, t); });
	m.AddState(
	    int(S::HavingTarget), [this](int s) { OnEnterHavingTarget(s); }, [this](int s) { OnExitHavingTarget(s); },
	    [this](float d, float t) { OnUpdateHavingTarget(d, t); });
	m.AddState(
	    int(S::LoseTarget), [this](int s) { OnEnterLoseTarget(s); }, [this](int s) { OnExitLoseTarget(s); },
	    [this](float d, float t) { OnUpdateLoseTarget(d, t); });
	m.AddState(int(S::Controlled), [this](int s) { OnEnterControlled(s); });
	m.AddState(int(S::CancelControl), [this](int s) { OnEnterCancelControl(s); });
	m.AddState(int(S::Dead), [this](int s) { OnEnterDead(s); });
	m.AddState(
	    int(S::LeavingTarget), [this](int s) { OnEnterLeavingTarget(s); }, [this](int s) { OnExitLeavingTarget(s); },
	    [this](float d, float t) { OnUpdateLeavingTarget(d, t); });
	m.AddState(int(S::Stun), [this](int s) { OnEnterStun(s); }, [this](int s) { OnExitStun(s); });
	m.AddState(int(S::Freeze), [this](int s) { OnEnterFreeze(s); }, [this](int s) { OnExitFreeze(s); });

	auto on = [&](S from, S to, T trigger) { m.AddTransition(int(from), int(to), int(trigger)); };
	on(S::Patrol, S::HavingTarget, T::FindTarget);
	on(S::HavingTarget, S::LoseTarget, T::LoseTarget);
	// Start is among them, so an enemy can be taken over before it is active. Stun and Freeze are
	// not: in this table no trigger enters them, and only Dead leaves them.
	for (S from : {S::Patrol, S::HavingTarget, S::LoseTarget, S::LeavingTarget, S::Start}) on(from, S::Controlled, T::Control);
	on(S::Controlled, S::CancelControl, T::CancelControl);
	m.AddAnyToTransition(int(S::Dead), int(T::Dead));
	on(S::HavingTarget, S::LeavingTarget, T::LeavingTarget);
	on(S::LeavingTarget, S::HavingTarget, T::FindTarget);
	on(S::LeavingTarget, S::LoseTarget, T::LoseTarget);
}

void EnemyBase::ForgetTarget() {
	TargetTrans = nullptr;
	HaveTarget = IsAiming = false;
}
SceneObject* EnemyBase::FindTarget() {
	auto* room = EnemyContainer::Instance();
	if (!room) return nullptr;
	if (!IsTurned()) return room->GetPlayerTargetInRange(object, SearchRange);
	// The enemy itself is left out, or it would be its own nearest target at distance 0.
	EnemyBase* other = room->GetNearestTarget(object->Position(), SearchRange, {this});
	return other ? other->object : nullptr;
}
// A player's body is exchanged for the one now under control. An enemy stays a target only while
// it is hypnotized or a friend; otherwise, or when the target is gone, the pointer becomes null.
void EnemyBase::DropStaleTarget() {
	auto* held = TargetTrans ? TargetTrans->GetComponent<ActorBase>() : nullptr;
	if (held && held->IsPlayer() && playerContainer_)
		TargetTrans = playerContainer_->ControlledPlayerTrans();
	else if (!held || !(held->IsHypnotized || held->IsFriend))
		TargetTrans = nullptr;
}
bool EnemyBase::IsSlimeAlive() const {
	QuibPlayer* slime = playerContainer_ ? playerContainer_->MasterPlayer.Get() : nullptr;
	return slime && !slime->isDead && slime->CurrentHp > 0;
}
void EnemyBase::StartFsm() {
	if (IsAdEnemy) return;
	ForgetTarget();
	SwitchTo(EnemyState::Patrol, true);
}

// ---- Wet, hypnotized

void EnemyBase::OnEnterWet(float speedReduceRatio, float attackSpeedReduce) {
	WetSpeedReduceRatio = speedReduceRatio;
	WetAttackSpeedReduce = attackSpeedReduce;
	IsWet = true;
}
// Clears just the flag; both ratios keep their values until the next wetting or ResetLife.
void EnemyBase::OnLeaveWet() { IsWet = false; }

void EnemyBase::OnEnterHypnotized() {
	// A second call would save the range already replaced below, and the original would be lost.
	if (IsHypnotized) return;
	saveSearchRange_ = SearchRange;
	// A spawned enemy may see 999 m; while hypnotized it sees only as far as its attributes say.
	SearchRange = propHolder->GetPropValueF(PropType::SearchRange, level, 0);
	IsHypnotized = true;
	ForgetTarget();
	object->SetLayer(LayerMask_HypnotizedEnemy);
	if (hudUI) hudUI->ChangeHypnotizedColor();
	if (enemyContainer_) enemyContainer_->AddHypnotizedEnemy(this);
}
void EnemyBase::OnLeaveHypnotized() {
	if (!IsHypnotized) return;
	// Its target was chosen while it was turned, and may be on its own side again from now on.
	ForgetTarget();
	IsHypnotized = false;
	SearchRange = saveSearchRange_;
	// A friend remains turned when the hypnosis ends, so it must not go back to the layer of the
	// foes.
	if (!IsFriend) object->SetLayer(LayerMask_Enemy);
	if (hudUI) hudUI->ChangeNormalColor();
	if (enemyContainer_) enemyContainer_->RemoveHypnotizedEnemy(this);
}
