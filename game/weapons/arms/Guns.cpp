/*
 * Gives guns their own ways of firing on top of WeaponBase. Those that replace only Pattern leave
 * the cooldown, the holder's mark and the end of the attack to the base class.
 * WeaponRaceArmoredCar and the two double guns replace Attack and do not call BeginAttack, so the
 * holder's IsAttacking is neither checked nor set there. Delays within a burst are divided by
 * Haste, so that it shortens along with the cooldown.
 */
#include "game/weapons/arms/Guns.h"

#include "engine/anim/Feedback.h"
#include "game/core/util/Numbers.h"
#include "game/weapons/InTurn.h"
#include "game/weapons/arms/AttackEvents.h"
#include "game/weapons/shots/BulletBase.h"

REGISTER_COMPONENT(WeaponCannon)
REGISTER_COMPONENT(RangeWeapon)
REGISTER_COMPONENT(WeaponM1911)
REGISTER_COMPONENT(WeaponRaceArmoredCar)
REGISTER_COMPONENT(WeaponShotgun)
REGISTER_COMPONENT(WeaponShoumaiji)
REGISTER_COMPONENT(WeaponDoubleGun)
REGISTER_COMPONENT(WeaponDoubleGunEnemy)
REGISTER_COMPONENT(WeaponBindBone)

static constexpr Vec2 PelletCone{15, 5}; // degrees to each side, up and down
static constexpr float CanGap = 1 / 60.0f; // s

// ---- The volley gun

bool RangeWeapon::CheckCanAttack() {
	if (!overrideAttackCooldown) return WeaponBase::CheckCanAttack();
	// cancelAttackRange counts only under overrideAttackCooldown; it drops the holder's CanFire,
	// while the cooldown and IsReady still hold.
	return tempColdTime_ >= Cooldown() && IsReady() && (cancelAttackRange || holder_->CanFire());
}

Task RangeWeapon::Pattern() {
	ShowShot(Muzzle());
	co_await NextFrame();
	// With multiMuzzle each index fires from every muzzle in the list: 3 bullets and 2 muzzles
	// make 6 shots. The flash shows once for the whole volley, a frame ahead of it.
	Task volley = InTurn(*world, multiBullet ? bulletNumber : 1, multiBullet ? bulletDelay / Haste() : 0, [this](int index) {
		if (!multiMuzzle) return CreateOneBullet(index, Muzzle());
		for (auto& muzzle : muzzleList)
			if (muzzle) CreateOneBullet(index, *muzzle.Get());
	});
	co_await volley;
}

void RangeWeapon::CreateOneBullet(int index, SceneObject& muzzle) {
	Spread spread{bulletNumber, multiBullet && ConeShape ? ConeAngle : Vec2(0), EvenDistribution, offsetAngle};
	if (BulletBase* shot = Fire(muzzle, CreateBulletData(), spread.Turn(index, world->random)))
		shot->OnHitCallBack = OnHitCallback;
}

BulletData RangeWeapon::CreateBulletData() const {
	BulletData d = WeaponBase::CreateBulletData();
	d.damage = CeilMul(dmgRatio, Damage);
	if (IsExplosion) {
		d.explosionDamage = CeilMul(ExplosionDamageRatio, ExplosionDamage);
		d.explosionRadius = ExplosionRadius2;
	}
	if (IsPierce) d.PierceTime = PierceNumber;
	if (IsFollow) {
		d.IsFollow = true;
		d.followCurve = followCurve;
		d.followRange = followRange;
	}
	if (overrideKnockBack) d.knockBack = customKnockBack;
	d.multiHit = multiHit;
	if (multiHit) d.multiHitInterval = multiHitInterval;
	return d;
}

// ---- Fixed patterns

Task WeaponM1911::Pattern() {
	return InTurn(*world, ShotNumber, bulletDelay / Haste(), [this](int index) {
		Fire(Muzzle(), CreateBulletData(), Spread{.error = Error()}.Turn(index, world->random));
		ShowShot(Muzzle());
	});
}

void WeaponRaceArmoredCar::Attack() {
	StartCooldown();
	Trigger("Shoot");
	Run(BurstRun());
}
Task WeaponRaceArmoredCar::BurstRun() {
	co_await NextFrame();
	co_await Pattern();
	// The holder was not marked by this attack, so all that is left to do here is to close an aim
	// that sent no shot.
	EndAttack();
}

Task WeaponShotgun::Pattern() {
	co_await NextFrame();
	BulletData data = CreateBulletData();
	for (int i = 0; i < ShotNumber; i++) Fire(Muzzle(), data, Spread{.cone = PelletCone}.Turn(i, world->random));
	ShowShot(Muzzle());
}

Task WeaponShoumaiji::Pattern() {
	if (IsPlayerWeapon) PlayAttackFeedback();
	// Taken once, so that the whole spray leaves from the spot and heading of its start even while
	// the holder moves.
	Pose from{Muzzle().Position(), LookRotation(Muzzle().Forward())};
	return InTurn(*world, ShotNumber, CanGap / Haste(), [this, from](int) {
		// A SpreadAngle of 60 gives turns from -30 to 30 degrees. The shots bypass Fire, so they
		// get neither Reach nor the callback that ends an aim.
		Quat turn = Euler({0, world->random.Range(-SpreadAngle / 2, SpreadAngle / 2), 0});
		BulletBase::Launch(mBulletGo, {from.position, turn * from.rotation}, IsPlayerWeapon, CreateBulletData());
	});
}

// ---- Two guns

bool WeaponDoubleGun::CheckCanAttack() {
	return tempColdTime_ >= AttackCooldown && IsReady() && holder_->CanFireToTarget(TargetType);
}
void WeaponDoubleGun::Attack() {
	if (!holder_) return;
	StartCooldown();
	holder_->AttackEvent(TargetType); // at once, or the other hand would fire in the same frame
	// Stops a burst of this gun that is still under way.
	RunAttack(ShotRun());
}
Task WeaponDoubleGun::ShotRun() {
	co_await NextFrame();
	Trigger(TargetType == ActorBase::TargetType::LeftTarget ? "ShootLeft" : "ShootRight");
	co_await Pattern();
}

void WeaponDoubleGunEnemy::OnStart() {
	auto* relay = FindRelay<MeleeAttackAnimationEvent>(*object);
	if (!relay) return;
	relay->mShootLeftEventCalled.Add(this, [this] { FireFrom(LeftMuzzleGo, leftAim); });
	relay->mShootRightEventCalled.Add(this, [this] { FireFrom(RightMuzzleGo, rightAim); });
	relay->mAttackEndEventCalled.Add(this, [this] {
		EndClip();
		ResumeAims();
	});
}
void WeaponDoubleGunEnemy::Attack() {
	StartCooldown();
	ResumeAims(); // should the last clip have been cut off
	PlayClip("Shoot");
}
void WeaponDoubleGunEnemy::FireFrom(SceneObject* muzzle, Component* aim) {
	// The relay sits above the weapon and may call while the weapon itself is off.
	if (!muzzle || !IsActive()) return;
	Fire(*muzzle, CreateBulletData());
	ShowShot(*muzzle);
	// Stays off until the clip reports its end or the next attack starts; ResumeAims then switches
	// both sides back on.
	if (aim) aim->SetEnabled(false);
}
void WeaponDoubleGunEnemy::ResumeAims() {
	if (leftAim) leftAim->SetEnabled(true);
	if (rightAim) rightAim->SetEnabled(true);
}

// ---- On a bone

void WeaponBindBone::OnCreate() {
	auto* holder = object->GetInParents<ActorBase>();
	// Without a holder or a bone name bone_ stays null, and OnLateUpdate leaves the weapon's pose
	// alone.
	if (holder && !BindBoneName.empty()) bone_ = holder->object->FindDeep(BindBoneName);
}
void WeaponBindBone::OnLateUpdate(float) {
	if (!bone_) return;
	// With OnlyFollowRotateY just the heading is taken over, so a bone that tilts does not tip the
	// weapon.
	Quat turn = OnlyFollowRotateY ? Euler({0, EulerOf(bone_->Rotation()).y, 0}) : bone_->Rotation();
	object->SetPose({bone_->Position(), turn});
}
