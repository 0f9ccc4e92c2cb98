#pragma once
// The factory skill and the drones that it sends out.
#include "game/skills/items/SkillParts.h"
#include "game/skills/upgrades/UpgradeSkillBase.h"

class SmallWeaponBase;

struct FactoryData : UpgradeSkillDataBase {
	RECORD(FactoryData, UpgradeSkillDataBase)

public:
	float intervalTime = 0, lifeTime = 0; // s between two waves, and that a drone works
	int uavCount = 0; // in a wave
	float damageRatio = 0; // share that it adds to each drone's own
	FIELDS(intervalTime, lifeTime, uavCount, damageRatio)
};

/// Sends out wave after wave of drones: plain ones or, with a branch, special ones.
class UpgradeSkillFactory : public TimedSkill<FactoryData> {
	COMPONENT(UpgradeSkillFactory, TimedSkill<FactoryData>)

public:
	std::vector<std::string> CheckConfig() const override;

private:
	AssetPath normalUAVPrefab; // path
	float normalUAVDmgRatio = 1; // of the slime's attack
	std::vector<AssetPath> superUAVPrefab; // paths; a wave has each of them before any comes again
	std::vector<float> superUAVDmgRatio; // one for each of them
	FIELDS(normalUAVPrefab, normalUAVDmgRatio, superUAVPrefab, superUAVDmgRatio)

	void Fire() override;
	void CreateUAV(const std::string& path, float ratio, int index) const;
};

/// A drone: it trails the player and shoots at the nearest enemy in sight until its time is up.
class FactoryUAVControl : public Component {
	COMPONENT(FactoryUAVControl, Component)

public:
	/// Sends it out; `uavIndex` is its place in the wave.
	void UseSkill(float damageRatio, float lifeTime, int uavIndex, const std::vector<DamageTag>& damageTags);

private:
	Needed<SmallWeaponBase> rangeWeapon;
	Needed<SceneObject> weaponGo; // what is seen of it
	AssetPath hideEffectPrefab; // path of what it leaves behind
	float rotationSpeed = 360; // degrees/s
	FIELDS(rangeWeapon, weaponGo, hideEffectPrefab, rotationSpeed)

	void OnUpdate(float dt) override;
	void OnPhysicsStep(float dt) override;

	bool isWorking_ = false;
	float leftWorkingTime_ = 0; // s
	TrailingGun gun_;
};
