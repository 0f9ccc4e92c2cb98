/*
 * Sends out waves of drones and runs each until its time is up. Fire picks a prefab and ratio for
 * every drone, CreateUAV takes it from the pool, and UseSkill arms it. From then on OnUpdate aims
 * and counts down, while OnPhysicsStep moves it and shoots; both do nothing unless isWorking_ is
 * set. As drones are reused, UseSkill has to set again whatever the end of the last flight
 * switched off.
 */
#include "game/skills/upgrades/Drones.h"

#include "engine/anim/Animator.h"
#include "game/actors/PlayerContainer.h"
#include "game/core/GameManager.h"
#include "game/core/PoolManager.h"
#include "game/core/util/TavroUtils.h"
#include "game/weapons/Hits.h"
#include "game/weapons/small/SmallWeapons.h"

REGISTER_COMPONENT(UpgradeSkillFactory)
REGISTER_COMPONENT(FactoryUAVControl)

static constexpr int FirstDronePlace = 2; // in the line of followers
static constexpr float DronePaceStep = 0.3f; // each drone of a wave hovers so much faster than the last: they drift apart

// ---- The factory

std::vector<std::string> UpgradeSkillFactory::CheckConfig() const {
	std::vector<std::string> faults = TimedSkill::CheckConfig();
	if (superUAVPrefab.size() != superUAVDmgRatio.size())
		faults.push_back("superUAVPrefab and superUAVDmgRatio differ in length");
	return faults;
}

void UpgradeSkillFactory::Fire() {
	// 0 means plain drones, either without the branch or with no special ones configured. The
	// shorter list sets the limit, so both can be indexed with the same kind.
	int kinds = HasBranch(ItemEffectType::Factory_Branch04) ? int(std::min(superUAVPrefab.size(), superUAVDmgRatio.size())) : 0;
	// Lives for one wave, so the next wave draws from all kinds again.
	std::set<int> drawn;
	for (int index = 0; index < SkillData.uavCount; index++) {
		if (kinds == 0) {
			CreateUAV(normalUAVPrefab, normalUAVDmgRatio, index);
			continue;
		}
		auto kind = size_t(TavroUtils::RandomIntNotRepeat(0, kinds - 1, drawn));
		CreateUAV(superUAVPrefab[kind], superUAVDmgRatio[kind], index);
	}
}

void UpgradeSkillFactory::CreateUAV(const std::string& path, float ratio, int index) const {
	auto* party = PlayerContainer::Instance();
	if (auto* drone = party ? Take<FactoryUAVControl>(path, party->object) : nullptr)
		drone->UseSkill(ratio * (1 + SkillData.damageRatio), SkillData.lifeTime, index, damageTags);
}

// ---- A drone

void FactoryUAVControl::UseSkill(float damageRatio, float lifeTime, int uavIndex, const std::vector<DamageTag>& damageTags) {
	isWorking_ = true;
	leftWorkingTime_ = lifeTime;
	// Drones of a wave queue up behind one another, at places 2, 3, 4 and so on.
	gun_.Begin(*object, FirstDronePlace + uavIndex);
	// The first drone hovers at speed 1, the second at 1.3, the third at 1.6.
	if (auto* animator = GetComponent<Animator>()) animator->SetSpeed(1 + DronePaceStep * float(uavIndex));
	weaponGo->SetActive(true);
	rangeWeapon->SetEnabled(true);
	rangeWeapon->damageTags = damageTags;
	rangeWeapon->UseMasterDmg = true;
	rangeWeapon->MasterDmgRatio = damageRatio;
}

void FactoryUAVControl::OnUpdate(float dt) {
	// A pause also stops the countdown, so it costs a drone none of its working time.
	if (!isWorking_ || GameManager::IsGamePause()) return;
	gun_.Aim(*object, *rangeWeapon, rotationSpeed * dt);
	rangeWeapon->SetTarget(gun_.Target());
	if ((leftWorkingTime_ -= dt) > 0) return;
	// Cleared before the drone goes back, so that no physics step moves it or fires while it lies
	// in the pool.
	isWorking_ = false;
	rangeWeapon->SetEnabled(false);
	// Shown before recycling, while the drone still stands where it vanishes.
	ShowEffect(hideEffectPrefab, {weaponGo->Position()});
	PoolManager::RecycleObj(object);
}

void FactoryUAVControl::OnPhysicsStep(float dt) {
	if (!isWorking_) return;
	gun_.Follow(*object, dt);
	if (gun_.HasTarget()) rangeWeapon->Attack();
}
