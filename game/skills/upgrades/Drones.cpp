#include "game/skills/upgrades/Drones.h"

#include "engine/anim/Animator.h"
#include "game/actors/PlayerContainer.h"
#include "game/core/GameManager.h"
#include "game/core/PoolManager.h"
#include "game/core/util/TavroUtils.h"
#include "game/enemies/EnemyBase.h"
#include "game/enemies/EnemyContainer.h"
#include "game/weapons/Hits.h"
#include "game/weapons/small/SmallWeapons.h"

REGISTER_COMPONENT(UpgradeSkillFactory)
REGISTER_COMPONENT(FactoryUAVControl)

static constexpr int FirstDronePlace = 2; // in the line of followers
static constexpr float DroneRestDistance = 0.1f; // m from its place
static constexpr float DronePull = 2; // share of the way a second, for each metre of it
static constexpr float DronePaceStep = 0.3f; // each drone of a wave hovers so much faster than the last: they drift apart

// ---- The factory

std::vector<std::string> UpgradeSkillFactory::CheckConfig() const {
	std::vector<std::string> faults = TimedSkill::CheckConfig();
	if (superUAVPrefab.size() != superUAVDmgRatio.size())
		faults.push_back("superUAVPrefab and superUAVDmgRatio differ in length");
	return faults;
}

void UpgradeSkillFactory::Fire() {
	int kinds = HasBranch(ItemEffectType::Factory_Branch04) ? int(std::min(superUAVPrefab.size(), superUAVDmgRatio.size())) : 0;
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
	uavIndex_ = uavIndex;
	leftWorkingTime_ = lifeTime;
	enemyTarget_ = nullptr;
	if (auto* party = PlayerContainer::Instance()) object->SetPosition(currentPos_ = party->GetSkillFollowPos());
	if (auto* animator = GetComponent<Animator>()) animator->SetSpeed(1 + DronePaceStep * float(uavIndex));
	weaponGo->SetActive(true);
	rangeWeapon->SetEnabled(true);
	rangeWeapon->damageTags = damageTags;
	rangeWeapon->UseMasterDmg = true;
	rangeWeapon->MasterDmgRatio = damageRatio;
}

void FactoryUAVControl::OnUpdate(float dt) {
	if (!isWorking_ || GameManager::IsGamePause()) return;
	SearchEnemy();
	if (enemyTarget_) targetRotation_ = LookRotation(enemyTarget_->object->Position() - object->Position());
	object->SetRotation(RotateTowards(object->Rotation(), targetRotation_, rotationSpeed * dt));
	if ((leftWorkingTime_ -= dt) > 0) return;
	isWorking_ = false;
	rangeWeapon->SetEnabled(false);
	ShowEffect(hideEffectPrefab, {weaponGo->Position()});
	PoolManager::RecycleObj(object);
}

void FactoryUAVControl::SearchEnemy() {
	if (auto* room = EnemyContainer::Instance())
		enemyTarget_ = room->GetNearestTarget(object->Position(), rangeWeapon->searchRange);
	rangeWeapon->SetTarget(enemyTarget_ ? enemyTarget_->object : nullptr);
}

void FactoryUAVControl::OnPhysicsStep(float dt) {
	auto* party = PlayerContainer::Instance();
	if (!isWorking_ || !party) return;
	Follow(party->GetSkillFollowPos(FirstDronePlace + uavIndex_), dt);
	if (enemyTarget_) rangeWeapon->Attack();
}

void FactoryUAVControl::Follow(Vec3 point, float dt) {
	float distance = Distance(currentPos_, point);
	if (distance < DroneRestDistance) return;
	if (Vec3 way = Flat(point - currentPos_); way != Vec3(0) && !enemyTarget_) targetRotation_ = LookRotation(way);
	object->SetPosition(currentPos_ = Lerp(currentPos_, point, Clamp01(distance * dt * DronePull)));
}
