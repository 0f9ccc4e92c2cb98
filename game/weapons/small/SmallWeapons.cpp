/*
 * Gives weapons without an actor their cooldown, aim and damage. A holder or the weapon's own
 * timer calls Attack, which checks cooldown, room and player and then hands over to RealAttack.
 * For guns that starts a coroutine, which builds the data and launches a shot for each index;
 * melee weapons strike from their trigger instead. TargetLock keeps an enemy and tells the weapon,
 * whose Step turns the gun towards it. AutoWeaponControl joins these into a turret.
 */
#include "game/weapons/small/SmallWeapons.h"

#include <algorithm>

#include "engine/anim/Animator.h"
#include "engine/anim/Feedback.h"
#include "engine/core/Spelling.h"
#include "engine/physics/Collider.h"
#include "game/actors/PlayerContainer.h"
#include "game/actors/QuibPlayer.h"
#include "game/core/GameManager.h"
#include "game/core/util/Numbers.h"
#include "game/data/GameConfig.h"
#include "game/enemies/EnemyBase.h"
#include "game/enemies/EnemyContainer.h"
#include "game/input/JoystickControl.h"
#include "game/run/rules/PlayerGameState.h"
#include "game/skills/rules/TalentManager.h"
#include "game/weapons/InTurn.h"
#include "game/weapons/shots/BulletBase.h"

using namespace GameConstant;

REGISTER_COMPONENT(SmallWeaponBase)
REGISTER_COMPONENT(SmallGunBase)
REGISTER_COMPONENT(SmallRangeWeapon)
REGISTER_COMPONENT(SmallDoubleGunWeapon)
REGISTER_COMPONENT(SmallBulletChangeRangeWeapon)
REGISTER_COMPONENT(SmallMeleeWeapon)
REGISTER_COMPONENT(RangeWeaponCallback)
REGISTER_COMPONENT(AutoWeaponControl)

static QuibPlayer* Master() {
	// Null without a party or a master, so callers must test it.
	auto* party = PlayerContainer::Instance();
	return party ? party->MasterPlayer.Get() : nullptr;
}

bool MayCompanionsAttack() {
	auto* stick = JoystickControl::Instance();
	// With the setting on, a missing joystick counts as not pressed.
	return !GameConfig::Instance()->HostageAttackWithPlayer || (stick && stick->IsAttackPress);
}

// ---- All of them

std::string SmallWeaponBase::PathOf(const std::string& kind, int level) {
	// Kind "Bow" at level 2 gives "Prefabs/Weapon/SmallWeapon/Smallweapon_bow_lv2".
	return "Prefabs/Weapon/SmallWeapon/Smallweapon_" + LowerCase(kind) + "_lv" + std::to_string(level);
}

void SmallWeaponBase::OnUpdate(float dt) {
	if (!GameManager::IsRunning()) return;
	// Counts up before the attack, so this frame's time already helps to end the cooldown.
	tempColdTime_ += dt;
	if (fireByTime) Attack();
	Step(dt);
}

void SmallWeaponBase::Attack() {
	if (tempColdTime_ < cooldown || !GameManager::IsRunning()) return;
	auto* room = EnemyContainer::Instance();
	// All refusals come before the cooldown is spent, so a weapon that was ready stays ready.
	if (!room || room->IsClear || !Master() || Master()->IsScaleHide) return;
	// Capped at one frame, or the long wait before a first attack would pay for a burst. With a
	// cooldown of 2 s, 2.01 s leaves 0.01 s, while the initial 9999 leaves just the frame's time.
	tempColdTime_ = std::min(tempColdTime_ - cooldown, world->time.delta); // a long frame's surplus counts for the next one
	if (attackFeedback) attackFeedback->Play();
	if (weaponAnimator) weaponAnimator->SetTrigger("Attack");
	RealAttack();
}

float SmallWeaponBase::WingBonus() const {
	return IsWingWeapon ? TheRun().GetEffectValue(ItemEffectType::StateWingDamageBonus) : 0;
}
float SmallWeaponBase::PartnerFactor() {
	// The bonuses add up and don't multiply: 0.2 from the slime and 0.1 from the talent make 1.3.
	return 1 + (Master() ? Master()->DamageBonus : 0) + TalentManager::GetValue(TalentType::PartnerDmg);
}
int SmallWeaponBase::CalculateDmg() const {
	auto* party = PlayerContainer::Instance();
	return party ? party->CalculateMasterDmg(MasterDmgRatio, WingBonus()) : 0;
}

void SmallGunBase::TurnToTarget(SceneObject* root) const {
	if (!root) return;
	// Without a target the part goes back to its rest pose on its parent.
	if (!enemyTrans) return root->SetLocalRotation(NoRotation);
	// Turns on the ground plane only. Straight above or below the target there is no direction,
	// and the part keeps its rotation.
	if (Vec3 way = Flat(enemyTrans->Position() - root->Position()); way != Vec3(0)) root->SetRotation(LookRotation(way));
}

// ---- Guns

void SmallRangeWeapon::Step(float dt) {
	SmallGunBase::Step(dt);
	TurnToTarget(mSecondRootGo);
}

Task SmallRangeWeapon::CoCreateBullet() {
	// OnUpdate attacks before it turns the gun; a frame later the muzzle has followed the target.
	co_await NextFrame();
	Task volley = InTurn(*world, multiBullet ? bulletNumber : 1, bulletDelay, [this](int index) {
		CreateOneBullet(index);
		// Each shot after the first takes its delay off the elapsed time. Three shots 0.2 s apart
		// push the next attack back by 0.4 s.
		if (index) tempColdTime_ = std::max(0.0f, tempColdTime_ - bulletDelay); // it cools down from its last shot on
	});
	co_await volley;
}

BulletData SmallRangeWeapon::CreateBulletData() const {
	BulletData d;
	// The wing's share is added to the factor, not multiplied with it. Damage is rounded up: 5
	// times 1.3 makes 7.
	float factor = PartnerFactor() + WingBonus();
	d.damage = CeilMul(dmg, factor);
	if (IsExplosion) {
		d.explosionDamage = CeilMul(ExplosionDamage, factor);
		d.explosionRadius = ExplosionRadius;
	}
	if (auto* party = UseMasterDmg ? PlayerContainer::Instance() : nullptr) {
		// Overwrites both figures from above, so dmg, ExplosionDamage and the partners' factor
		// don't count here.
		d.damage = d.explosionDamage = party->CalculateMasterDmg(MasterDmgRatio * (1 + WingBonus()));
		d.isMasterDamage = true;
	}
	if (IsPierce) d.PierceTime = PierceNumber;
	if (IsFollow) {
		d.IsFollow = true;
		d.followCurve = followCurve;
		d.followRange = searchRange;
	}
	d.multiHit = multiHit;
	if (multiHit) d.multiHitInterval = multiHitInterval;
	// Otherwise the data keeps its default knock-back.
	if (overrideKnockBack) d.knockBack = customKnockBack;
	d.damageType = damageType_;
	d.damageTags = damageTags;
	d.isSmallWeapon = true;
	d.isHostageSlime = IsHostageSlimeWeapon;
	d.isReleaseWeapon = IsReleaseWeapon;
	d.isWingWeapon = IsWingWeapon;
	return d;
}

void SmallRangeWeapon::Fire(const std::string& bullet, int index, const BulletData& data) {
	// The flag flips with each shot, not with each attack, and only when there is a second muzzle.
	// It starts true, so the first gun opens.
	bool second = haveSecondGun && mSecondMuzzleGo && !std::exchange(isFirstGunFire_, !isFirstGunFire_);
	SceneObject& muzzle = second ? *mSecondMuzzleGo.Get() : Muzzle();
	// Without a cone the fan is 0 wide, but offsetAngle still goes into the spread.
	Spread spread{bulletNumber, multiBullet && ConeShape ? ConeAngle : Vec2(0), EvenDistribution, offsetAngle};
	Pose from{muzzle.Position(), LookRotation(muzzle.Forward()) * spread.Turn(index, world->random)};
	// Comes after the spread, so a fan keeps its sideways angles while height and pitch are
	// dropped.
	if (IsFireInGround) from = {Flat(from.position), Euler({0, EulerOf(from.rotation).y, 0})};
	BulletBase* shot = BulletBase::Launch(bullet, from, true, data);
	if (!shot) return;
	shot->SetMuzzleTrans(&muzzle);
	// Assigned even when empty, so a shot that is used again doesn't report to an earlier weapon.
	shot->OnHitCallBack = OnHitCallback;
}

void SmallBulletChangeRangeWeapon::Attack(
    std::vector<std::string> bulletList, std::vector<std::vector<DamageTag>> damageTagsList) {
	// Kept in members because RealAttack only starts the volley; the shots read them in later
	// frames.
	bullets_ = std::move(bulletList);
	tags_ = std::move(damageTagsList);
	// One tag list for each bullet: missing ones become empty, surplus ones are dropped.
	tags_.resize(bullets_.size());
	bulletNumber = int(bullets_.size());
	tempColdTime_ = 0;
	RealAttack();
}
void SmallBulletChangeRangeWeapon::CreateOneBullet(int index) {
	// A new call may shorten the list while an older volley still runs: index 3 of five shots has
	// no place in a list of two.
	if (size_t(index) >= bullets_.size()) return;
	BulletData data = CreateBulletData();
	data.damageTags = tags_[size_t(index)];
	// Cleared after CreateBulletData, so the wing's bonus is already in the damage.
	data.isWingWeapon = false;
	Fire(bullets_[size_t(index)], index, data);
}

void RangeWeaponCallback::OnCreate() {
	auto* weapon = GetComponent<SmallRangeWeapon>();
	if (!weapon) return LogError(object->Path() + ": a RangeWeaponCallback needs a SmallRangeWeapon beside it");
	weapon->OnHitCallback = [second = Ref<SmallRangeWeapon>(hitCallbackWeapon)](Vec3 at) {
		if (!second) return;
		// Moves the second weapon to where the shot ended and asks it to attack there. Its own
		// cooldown still holds, so impacts in quick succession may fire nothing.
		second->object->SetPosition(at);
		second->Attack();
	};
}

// ---- Blows

void SmallMeleeWeapon::OnTriggerEnter(Collider& other) {
	int layer = other.object->Layer();
	// Checks no cooldown: each entry into the trigger is a blow, and `cooldown` only limits
	// Attack.
	if ((layer != LayerMask_Enemy && layer != LayerMask_HypnotizedEnemy) || !GameManager::IsPlaying()) return;
	ActorBase* receiver = FindReceiver(other);
	if (!receiver) return;
	Vec3 point = other.ClosestPoint(object->Position()), way = Normalized(other.object->Position() - object->Position());
	// The slime's attack already carries the wing's share; the weapon's own damage takes the
	// partners' factor alone.
	receiver->TakeDamage({.dmg = UseMasterDmg ? CalculateDmg() : CeilMul(dmg, PartnerFactor()),
	    .hitPoint = point,
	    .direction = way,
	    .damageType = DamageType::Melee,
	    .isSmallWeapon = true,
	    .isReleaseWeapon = IsReleaseWeapon,
	    .isHostageSlime = IsHostageSlimeWeapon,
	    .damageTags = damageTags});
	if (OnHitCallback) OnHitCallback(point);
	ShowEffect(mEffectHitBody, {point, LookRotation(way)});
}

// ---- Aiming

EnemyBase* TargetLock::Get() const {
	EnemyBase* enemy = enemy_;
	// Tested at every call, since an enemy can change sides or go inactive while the reference
	// still holds.
	return enemy && enemy->IsActive && !enemy->IsControlled && !enemy->IsFriend && enemy->object->IsActive() ? enemy : nullptr;
}
EnemyBase* TargetLock::Update(SmallWeaponBase& weapon, const std::function<EnemyBase*(EnemyContainer&)>& search) {
	enemy_ = Get();
	// A target that still counts is kept even if another has come nearer; the search runs only
	// when there is none.
	if (auto* room = enemy_ ? nullptr : EnemyContainer::Instance(); room && !room->IsClear) enemy_ = search(*room);
	// Passes null on as well, which lets a gun swing back to its rest pose.
	weapon.SetTarget(enemy_ ? enemy_->object : nullptr);
	return enemy_;
}
void TargetLock::Turn(SceneObject& what, float degrees) const {
	Vec3 way = enemy_ ? Flat(enemy_->object->Position() - what.Position()) : Vec3(0);
	if (way != Vec3(0)) what.SetRotation(RotateTowards(what.Rotation(), LookRotation(way), degrees));
}
bool TargetLock::IsWithin(const SceneObject& from, float range) const {
	// Measures in a straight line, height included, and is false without a target.
	return enemy_ && Distance(from.Position(), enemy_->object->Position()) <= range;
}

void AutoWeaponControl::OnCreate() {
	// The turret's settings replace those stored in the weapon, so changes to the weapon's own
	// ranges have no effect here.
	smallWeaponBase->fireByTime = FireByTime;
	smallWeaponBase->UseMasterDmg = true;
	smallWeaponBase->searchRange = searchRange;
	smallWeaponBase->attackRange = attackRange;
}
void AutoWeaponControl::OnUpdate(float dt) {
	// With FireByTime the weapon attacks from its own update, so there is nothing to aim or ask
	// for.
	if (FireByTime || !GameManager::IsRunning()) return;
	target_.Update(*smallWeaponBase, [this](EnemyContainer& room) {
		if (!SearchFarEnemy) return room.GetNearestTarget(object->Position(), searchRange);
		// The farthest enemy is taken from the whole room; searchRange limits only the search for
		// the nearest.
		std::vector<EnemyBase*> farthest = room.GetFarthestTarget(object->Position(), 1);
		return farthest.empty() ? nullptr : farthest.front();
	});
	// At 180 degrees/s a frame of 0.02 s turns the root by at most 3.6 degrees.
	if (rotateRoot) target_.Turn(*rotateRoot, aimRotateSpeed * dt);
	// Distance alone decides, so it may fire before the root has finished turning. Asking in every
	// frame is fine, as Attack refuses until the cooldown is over.
	if (target_.IsWithin(*object, attackRange)) smallWeaponBase->Attack();
}
