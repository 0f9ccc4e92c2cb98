#pragma once
// The pylon skill and the towers that it plants.
#include "game/skills/upgrades/UpgradeSkillBase.h"

class ParticleEffect;

struct PylonData : UpgradeSkillDataBase {
	RECORD(PylonData, UpgradeSkillDataBase)

public:
	float intervalTime = 0, lifeTime = 0; // s between two towers, and that one works
	float radius = 0; // m
	bool healSwitch = false;
	float healIntervalTime = 0, healRatio = 0; // s; share of the maximum hit points
	bool shockSwitch = false;
	float shockIntervalTime = 0, shockDmgRatio = 0, shockHitback = 0; // s; of the slime's attack; m
	bool shieldSwitch = false;
	float shieldIntervalTime = 0, shieldRatio = 0; // s; share of one hit that the shield takes
	bool intensifySwitch = false; // only shows
	FIELDS(intervalTime, lifeTime, radius, healSwitch, healIntervalTime, healRatio, shockSwitch, shockIntervalTime, shockDmgRatio,
	    shockHitback, shieldSwitch, shieldIntervalTime, shieldRatio, intensifySwitch)
};

/// Plants towers near the player while the room fights, and carries the one shield that they charge.
class UpgradeSkillPylon : public TimedSkill<PylonData> {
	COMPONENT(UpgradeSkillPylon, TimedSkill<PylonData>)

public:
	/// Null when the run has none.
	static UpgradeSkillPylon* Held() { return HeldSkill<UpgradeSkillPylon>(ItemEffectType::Pylon); }

	bool IsShieldEnable() const { return shieldGo->IsActiveSelf(); }
	void ShowShield() { shieldGo->SetActive(true); }
	void HideShield() { shieldGo->SetActive(false); }
	/// What is left of a hit. It spends the shield.
	int UseShield(int dmg);
	/// The player stands near a tower.
	void GrantEffects() const;

private:
	AssetPath pylonTowerGo; // path
	std::vector<EffectData> baseEffectData, upgradeEffectData; // near a tower: always, and with the fourth branch
	Needed<SceneObject> shieldGo; // on while the shield is charged
	FIELDS(pylonTowerGo, baseEffectData, upgradeEffectData, shieldGo)

	bool IsReady() override;
	void Fire() override;
};

/// A tower that strengthens the player within its radius, and in pulses heals, shields and sends out shock waves. Its clips
/// tell it when it has risen and when it has sunk.
class PylonControl : public Component {
	COMPONENT(PylonControl, Component)

public:
	void SetupPylonTower(const PylonData& pylonData, const std::vector<DamageTag>& damageTags);
	void SetHolder(UpgradeSkillPylon* holder) { holder_ = holder; }

private:
	Needed<SceneObject> repairGo, waveGo, shieldGo, intensifyGo; // each is seen with its switch
	Needed<SceneObject> effectRootTrans; // 1 m wide; shows the radius
	Needed<ParticleEffect> buffParticle, waveParticle, healParticle, shieldParticle;
	AssetPath shockwaveBullet; // path of a BulletSkillExplosion
	float insideCoolDown = 0.5f; // s between two grants of the skill's effects
	FIELDS(repairGo, waveGo, shieldGo, intensifyGo, effectRootTrans, buffParticle, waveParticle, healParticle, shieldParticle,
	    shockwaveBullet, insideCoolDown)

	void OnShowEnd();
	void OnHideEnd();
	OPERATIONS(OnShowEnd, OnHideEnd)

	void OnUpdate(float dt) override;
	void WorkEnd();
	void Heal(bool isPlayerInRange);
	void Shock();
	void Shield(bool isPlayerInRange);

	PylonData pylonData_; // as it was when the tower was planted
	std::vector<DamageTag> damageTags_;
	Ref<UpgradeSkillPylon> holder_;
	bool isWorking_ = false;
	float leftWorkingTime_ = 0, leftHealTime_ = 0, leftShockTime_ = 0, leftShieldTime_ = 0, leftInsideCoolDown_ = 0; // s
};
