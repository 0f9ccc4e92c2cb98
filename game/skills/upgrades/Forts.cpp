/*
 * Plants and runs two kinds of pooled forts. The standing fort gets its numbers from the turret
 * skill, counts its time down, aims and shoots, then plays a breaking clip whose end recycles it.
 * The walking fort gets its numbers and a callback from its own skill, follows enemies and leaves
 * the shooting to its turrets. Its OnDisable runs that callback, which frees the skill's slot and
 * starts the wait for the next fort.
 */
#include "game/skills/upgrades/Forts.h"

#include "engine/anim/Animator.h"
#include "engine/nav/Navigation.h"
#include "engine/render/MeshShape.h"
#include "game/actors/PlayerContainer.h"
#include "game/core/GameManager.h"
#include "game/core/PoolManager.h"
#include "game/core/util/TavroUtils.h"
#include "game/data/GameData.h"
#include "game/enemies/EnemyBase.h"
#include "game/enemies/EnemyContainer.h"
#include "game/skills/items/SkillParts.h"
#include "game/weapons/Hits.h"

REGISTER_COMPONENT(UpgradeSkillTurret)
REGISTER_COMPONENT(SlimeFortControl)
REGISTER_COMPONENT(SuperWeapon3000Control)
REGISTER_COMPONENT(UpgradeSkillSuperWeapon)

static constexpr float WalkerFloorRadius = 1; // m that a walking fort may land beside the floor
static constexpr float WalkerStepSpeed = 0.3f; // m/s above which its legs move
static constexpr float FreeFortInterval = 1; // s until a fort that doesn't expire follows into the next room

// ---- Forts that stand

void UpgradeSkillTurret::Fire() {
	auto* fort = Take<SlimeFortControl>(turretGo, EnemyContainer::Instance()->object);
	if (!fort) return;
	fort->damageRatio = damageRatio;
	fort->workingTime = SkillData.lifeTime;
	fort->smallWeaponBase->bulletNumber = SkillData.bulletCount;
	// A cooldown of 0.5 s with a cooldownReduce of 0.2 gives 0.4 s; a cooldownReduce of 1 would
	// leave no pause.
	fort->smallWeaponBase->cooldown = cooldown * (1 - SkillData.cooldownReduce);
	fort->smallWeaponBase->damageTags = damageTags;
	fort->SetSuperTurret(HasBranch(ItemEffectType::Turret_Branch01));
	fort->SetSuperBullet(HasBranch(ItemEffectType::Turret_Branch02));
	fort->object->SetPosition(BuildingSiteNear(*object));
	fort->OnShowEnd(); // it began with the numbers of its template, or of its last life
}

void SlimeFortControl::OnCreate() {
	smallWeaponBase->searchRange = searchRange;
	smallWeaponBase->attackRange = attackRange;
	if (!rotateRoot) rotateRoot = object;
}
void SlimeFortControl::OnEnable() {
	target_.Drop();
	ShowEffect(createParticle, {object->Position()}, object);
	OnShowEnd();
}
void SlimeFortControl::OnShowEnd() {
	isWorking_ = true;
	leftWorkingTime_ = workingTime;
	smallWeaponBase->MasterDmgRatio = damageRatio;
}
void SlimeFortControl::SetSuperTurret(bool isSuper) { turrentMR->material = isSuper ? superMat : normalMat; }

void SlimeFortControl::OnUpdate(float dt) {
	if (!isWorking_ || !GameManager::IsRunning()) return;
	if ((leftWorkingTime_ -= dt) < 0) return AutoBroken();
	if (!haveWeapon) return;
	target_.Update(
	    *smallWeaponBase, [this](EnemyContainer& room) { return room.GetNearestTarget(object->Position(), searchRange); });
	target_.Turn(*rotateRoot, aimRotateSpeed * dt);
	if (target_.IsWithin(*object, attackRange)) smallWeaponBase->Attack();
}

void SlimeFortControl::AutoBroken() {
	// Stops aiming and firing while the clip plays; the object isn't recycled until BrokenEnd.
	isWorking_ = false;
	if (auto* animator = GetComponent<Animator>()) animator->Play("Broken");
	ShowEffect(brokenParticle, {object->Position()}, object->Parent());
}
void SlimeFortControl::BrokenEnd() {
	// The pool may hand the same object out again, so the room's list must not keep an entry for
	// it.
	if (auto* room = object->GetInParents<EnemyContainer>())
		std::erase_if(room->SlimeFortControls, [this](const Ref<SceneObject>& fort) { return fort.Get() == object; });
	PoolManager::RecycleObj(object);
}

// ---- The fort that walks

void SuperWeapon3000Control::OnCreate() {
	agent_ = TavroUtils::AddMissingComponent<NavAgent>(*object);
	animator_ = GetComponent<Animator>();
}

void SuperWeapon3000Control::SetNavPos(Vec3 position) {
	object->SetPosition(position);
	agent_->Warp(position);
}

void SuperWeapon3000Control::SetSkillData(const SuperWeaponData& weaponData, std::function<void()> onHideCallback) {
	onHideCallback_ = std::move(onHideCallback);
	auto arm = [&](AutoWeaponControl& normal, AutoWeaponControl& super, bool hasNormal, bool hasSuper) {
		for (AutoWeaponControl* turret : {&normal, &super}) turret->InitData(weaponData.damageRatio);
		// The super turret replaces the normal one and doesn't need its switch: laserSwitch and
		// superLaserSwitch together show just LaserFortSuper, and so does superLaserSwitch alone.
		normal.object->SetActive(hasNormal && !hasSuper);
		super.object->SetActive(hasSuper);
	};
	arm(*GatlingFort, *GatlingFortSuper, true, weaponData.superGatlingSwitch);
	arm(*LaserFort, *LaserFortSuper, weaponData.laserSwitch, weaponData.superLaserSwitch);
	arm(*MissileFort, *MissileFortSuper, weaponData.missileSwitch, weaponData.superMissileSwitch);
	arm(*SniperFort, *SniperFortSuper, weaponData.sniperSwitch, weaponData.superSniperSwitch);
	// An empty optional makes OnUpdate skip the countdown. A renewed fort gets its full lifeTime
	// again.
	leftWorkingTime_ = weaponData.freeSwitch ? std::nullopt : std::optional(weaponData.lifeTime);
	// Without a particle, isWorking_ is left as it is: a new fort waits for OnShowEnd, a renewed
	// one that already works goes on.
	if (createParticle.empty()) return;
	ShowEffect(createParticle, {object->Position()}, object);
	isWorking_ = true;
}

void SuperWeapon3000Control::OnUpdate(float dt) {
	if (!isWorking_ || !GameManager::IsRunning()) return;
	if (leftWorkingTime_ && (*leftWorkingTime_ -= dt) <= 0) return AutoBroken();
	if (animator_) animator_->SetBool("Moving", glm::length(agent_->Velocity()) > WalkerStepSpeed);
	auto* room = EnemyContainer::Instance();
	if (!room || room->IsClear) return;
	// An enemy that has become a friend is given up like an inactive one.
	if (!target_ || !target_->IsActive || target_->IsFriend)
		target_ = room->GetNearestTarget(object->Position(), AttackRange, {}, true, true);
	if (target_) Steer(dt);
}

void SuperWeapon3000Control::Steer(float dt) {
	Vec3 goal = target_->object->Position(), way = Flat(goal - object->Position());
	// Beyond the stopping distance this method adds no turn of its own. A zero way would give
	// LookRotation no direction.
	if (!agent_->SetDestination(goal) || agent_->RemainingDistance() > agent_->stoppingDistance || way == Vec3(0)) return;
	object->SetRotation(RotateTowards(object->Rotation(), LookRotation(way), 2 * agent_->angularSpeed * dt));
}

void SuperWeapon3000Control::AutoBroken() {
	ShowEffect(brokenParticle, {object->Position()});
	PoolManager::RecycleObj(object);
}
void SuperWeapon3000Control::OnDisable() {
	isWorking_ = false;
	target_ = nullptr;
	// Emptied before the call, so a later disable of the pooled object can't report to the old
	// skill again.
	if (auto told = std::exchange(onHideCallback_, nullptr)) told();
}

void UpgradeSkillSuperWeapon::Fire() {
	SceneObject* body = PlayerContainer::Steered();
	if (!body) return;
	// A fort hung under the player container isn't tied to the room's object, so a free one can
	// live on when the room goes.
	bool outlastsRoom = SkillData.freeSwitch && GameData::CurrentGameType() == GameConstant::GameType::Potato;
	currentSuperWeapon_ = Take<SuperWeapon3000Control>(
	    superWeaponGo, outlastsRoom ? PlayerContainer::Instance()->object : EnemyContainer::Instance()->object);
	if (!currentSuperWeapon_) return;
	Vec3 site = body->Position() + TavroUtils::RandomOnSphere(SiteDistance, true), floor;
	// With no floor within 1 m of the random site, the fort starts at the player's own position.
	currentSuperWeapon_->SetNavPos(
	    world->Get<Navigation>().NearestPoint(site, WalkerFloorRadius, &floor) ? site : body->Position());
	RenewFort();
}

void UpgradeSkillSuperWeapon::RefreshSkillData() {
	TimedSkill::RefreshSkillData();
	if (currentSuperWeapon_) RenewFort();
}
// Serves a new fort as well as one already walking. SetSkillData overwrites the old callback
// without running it, so a renewal doesn't count as the fort's end.
void UpgradeSkillSuperWeapon::RenewFort() {
	currentSuperWeapon_->SetSkillData(SkillData, [self = Ref(this)] {
		if (self) self->OnSuperWeaponDestroy();
	});
}
void UpgradeSkillSuperWeapon::OnSuperWeaponDestroy() {
	currentSuperWeapon_ = nullptr;
	// Overwrites whatever the timer held, so the wait counts from the fort's end, not from its
	// launch.
	leftInterval_ = SkillData.freeSwitch ? FreeFortInterval : SkillData.intervalTime;
}
void UpgradeSkillSuperWeapon::DestroySkill() {
	if (currentSuperWeapon_) currentSuperWeapon_->AutoBroken();
	TimedSkill::DestroySkill();
}
