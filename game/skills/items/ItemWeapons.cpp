/*
 * Fires the weapons that items bring and adjusts the slime's guns to the run's effects. Single
 * shots act once per use, from the skill's place or the player's body. Passing weapons are shown
 * by UseSkill, steered in SkillUpdate while they work, and hidden when their time is up. The
 * switches further down are not used by fights: they read the held effects when the player's stats
 * change and set up weapons that already exist.
 */
#include "game/skills/items/ItemWeapons.h"

#include "game/actors/PlayerContainer.h"
#include "game/core/EventManager.h"
#include "game/core/PoolManager.h"
#include "game/core/util/Numbers.h"
#include "game/enemies/EnemyBase.h"
#include "game/enemies/EnemyContainer.h"
#include "game/run/rules/PlayerGameState.h"
#include "game/weapons/arms/Guns.h"
#include "game/weapons/shots/BulletBase.h"
#include "game/weapons/small/SmallWeapons.h"

using namespace GameConstant;

REGISTER_COMPONENT(ItemSkillWeaponShotgun)
REGISTER_COMPONENT(PassingItemWeapon)
REGISTER_COMPONENT(ItemSkillWeaponSMG)
REGISTER_COMPONENT(ItemSkillWeaponDoubleGun)
REGISTER_COMPONENT(ItemSkillWeaponStaff)
REGISTER_COMPONENT(ItemSkillWeaponMotor)
REGISTER_COMPONENT(ItemSkillWeaponTank)
REGISTER_COMPONENT(ItemSkillWeaponDarts)
REGISTER_COMPONENT(ItemSkillWeaponLeaf)
REGISTER_COMPONENT(ItemSkillWeaponDilei)
REGISTER_COMPONENT(ItemSkillWeaponGatling)
REGISTER_COMPONENT(ItemSkillWeaponDaodan)
REGISTER_COMPONENT(ItemSkillWeaponLaser)
REGISTER_COMPONENT(EffectSwitch)
REGISTER_COMPONENT(SlimeWeaponControl)
REGISTER_COMPONENT(SlimeBlastControl)
REGISTER_COMPONENT(SlimeWildFireControl)
REGISTER_COMPONENT(MechItem)

namespace {
constexpr float StaffRange = 20; // m
constexpr int SlimePierceNumber = 10, SlimeMultiNumber = 3;
constexpr Vec2 SlimeMultiCone{20, 0}; // degrees
constexpr std::string_view UnarmedScenes[] = {SCENE_MAINBASE, SCENE_LEARNING, SCENE_RACE, SCENE_GAMESCENE, SCENE_MAINSTAGE,
    SCENE_SURVIVESTAGE, SCENE_MERGESCENE, SCENE_PUSHRUBBISH, SCENE_CLEARRUBBISH, SCENE_CRAZY_STAGE, SCENE_CRAZY_STAGE_OUT,
    SCENE_CRAZY_STAGE_SIMULATE};
} // namespace

// ---- Single shots

void ItemSkillWeaponShotgun::UseSkill(int damage) {
	ItemSkillBase::UseSkill(damage);
	// The same share goes into the shot and its explosion: a ratio of 0.5 and a damage of 40 give
	// 20 for each.
	int share = CeilMul(explosionDmgRatio, damage);
	BulletBase::Launch(bulletPrefab, {object->Position() + Up, Euler({-90, 0, 0})}, true,
	    {.damage = share, .explosionDamage = share, .isSmallWeapon = true});
}

void ItemSkillWeaponStaff::UseSkill(int value) {
	ItemSkillBase::UseSkill(value);
	auto* room = EnemyContainer::Instance();
	EnemyBase* target = room ? room->GetNearestTarget(object->Position(), StaffRange) : nullptr;
	Vec3 way = target ? Flat(target->object->Position() - object->Position()) : Vec3(0);
	// The flat way is zero without a target, and also when the target is straight above or below.
	// A look rotation needs a direction, so the player's forward steps in, or the world's when no
	// body is steered.
	if (way == Vec3(0)) way = PlayerContainer::Steered() ? PlayerContainer::Steered()->Forward() : Forward;
	smallRangeWeapon->object->SetRotation(LookRotation(way));
	smallRangeWeapon->Attack();
}

void ItemSkillWeaponMotor::UseSkill(int value) {
	ItemSkillBase::UseSkill(value);
	if (SceneObject* body = PlayerContainer::Steered())
		rain.Drop({0, body->Position().y, body->Position().z}, {.isSmallWeapon = true});
}

void ItemSkillWeaponDarts::UseSkill(int value) {
	ItemSkillBase::UseSkill(value);
	smallRangeWeapon->object->SetRotation(NoRotation);
	smallRangeWeapon->Attack();
}

void ItemSkillWeaponDilei::UseSkill(int value) {
	ItemSkillBase::UseSkill(value);
	// The skill has not followed yet when the body is new in this frame.
	if (SceneObject* body = PlayerContainer::Steered())
		BulletBase::Launch(explosionBulletGo, {body->Position()}, true, {.damageType = DamageType::Explosion});
}

void ItemSkillWeaponLaser::UseSkill(int value) {
	ItemSkillBase::UseSkill(value);
	BulletBase* beam = BulletBase::Launch(laserBulletGo, {object->Position() + Forward * offsetZ}, true,
	    {.damageType = DamageType::Melee, .multiHit = true, .multiHitInterval = continueHurtInterval});
	// The launch can yield no beam, and the settings below need one.
	if (!beam) return;
	// The radius sets the thickness and the length goes along z, the direction in which offsetZ
	// has pushed the beam forward.
	beam->object->SetLocalScale({radius, radius, length});
	beam->maxLifeTime = laserTime;
}

// ---- Guns that stay for a while

void PassingItemWeapon::UseSkill(int value) {
	ItemSkillBase::UseSkill(value);
	// A use during the working time starts it anew and does not add to it: with a lifeTime of 8
	// and 3 s left it becomes 8, not 11.
	leftWorkingTime_ = lifeTime;
	weaponGo->SetActive(true);
}
void PassingItemWeapon::SkillUpdate(float dt) {
	// The time runs only while the gun works, so the hiding and its effect happen once per use.
	if (!IsWorking() || (leftWorkingTime_ -= dt) > 0) return;
	weaponGo->SetActive(false);
	ShowEffect(hideEffectPrefab, {weaponGo->Position()});
}

void ItemSkillWeaponSMG::InitSkill() {
	PassingItemWeapon::InitSkill();
	// The gun moves itself through gun_.Follow; the base would otherwise set it onto the player at
	// each update.
	isFollowPlayer = false;
}
void ItemSkillWeaponSMG::UseSkill(int value) {
	gun_.Begin(*object);
	PassingItemWeapon::UseSkill(value);
}
void ItemSkillWeaponSMG::SkillUpdate(float dt) {
	// Aims before the base call, which may hide the gun in this very update.
	if (IsWorking()) gun_.Aim(*object, *rangeWeapon, rotationSpeed * dt);
	PassingItemWeapon::SkillUpdate(dt);
}
void ItemSkillWeaponSMG::OnPhysicsStep(float dt) {
	if (!IsWorking()) return;
	// Follows first, so that the shot leaves from the new position.
	gun_.Follow(*object, dt);
	if (gun_.HasTarget()) rangeWeapon->Attack();
}

void ItemSkillWeaponDoubleGun::UseSkill(int value) {
	// Each use starts its turn from the same direction.
	weaponGo->SetRotation(NoRotation);
	PassingItemWeapon::UseSkill(value);
}
void ItemSkillWeaponDoubleGun::SkillUpdate(float dt) {
	// Scaled by dt, so the turn does not depend on the frame rate: a speed of 180 and a dt of 0.02
	// give 3.6 degrees.
	if (IsWorking()) weaponGo->SetRotation(Euler({0, rotateSpeed * dt, 0}) * weaponGo->Rotation());
	PassingItemWeapon::SkillUpdate(dt);
}

// UseSkill reads the container's object without asking, so this check has to come before it.
bool ItemSkillWeaponGatling::CanUseSkill() { return ItemSkillBase::CanUseSkill() && EnemyContainer::Instance(); }
void ItemSkillWeaponGatling::UseSkill(int value) {
	ItemSkillBase::UseSkill(value);
	if (SceneObject* fort = PoolManager::CreatePool(slimeFortGo, EnemyContainer::Instance()->object))
		fort->SetPosition(BuildingSiteNear(*object));
}

// ---- Switches

void EffectSwitch::OnCreate() {
	EventManager::StartListening(EVENT_PLAYER_STAT_UPDATE, this, [this] {
		// An inactive switch leaves its weapon alone, as in the scenes where the slime is unarmed.
		if (IsActive()) Update();
	});
}

void SlimeWeaponControl::OnCreate() {
	EffectSwitch::OnCreate();
	// Must be saved before the first Update, which may replace the gun's bullet with the piercing
	// one.
	originBullet_ = rangeWeapon->mBulletGo;
	if (std::ranges::count(UnarmedScenes, world->ActiveScene())) object->SetActive(false);
}
void SlimeWeaponControl::Update() {
	RangeWeapon& gun = *rangeWeapon;
	// Both settings are worked out anew from the held effects, so losing one brings back the
	// original bullet or the single shot. With EffectSlimeMulti the gun fires 3 bullets over a
	// cone of 20 degrees.
	gun.IsPierce = TheRun().HaveEffect(ItemEffectType::EffectSlimePierce);
	gun.mBulletGo = gun.IsPierce ? std::string(newBullet) : originBullet_;
	if (gun.IsPierce) gun.PierceNumber = SlimePierceNumber;
	gun.multiBullet = gun.ConeShape = gun.EvenDistribution = TheRun().HaveEffect(ItemEffectType::EffectSlimeMulti);
	if (!gun.multiBullet) return;
	gun.bulletNumber = SlimeMultiNumber;
	gun.ConeAngle = SlimeMultiCone;
}

void SlimeBlastControl::Update() { weaponGo->SetActive(TheRun().HaveEffect(Effect())); }

// Each enabling adds one and each disabling takes it back, so the run counts the mech items that
// are active now.
void MechItem::OnEnable() { TheRun().ChangeMechCount(1); }
void MechItem::OnDisable() {
	// The run may already be gone when the scene is taken down.
	if (auto* run = PlayerGameState::Instance()) run->ChangeMechCount(-1);
}
