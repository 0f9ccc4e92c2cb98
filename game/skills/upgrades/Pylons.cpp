/*
 * Plants towers and runs their pulses. SetupPylonTower readies a tower, but it works only from
 * OnShowEnd on; then OnUpdate counts down its life and one timer for each kind of pulse. WorkEnd
 * starts the sinking clip, and OnHideEnd gives the tower back to the pool. A tower reaches the
 * skill through its holder, to grant effects and to charge the shield, which belongs to the skill
 * and is shared by its towers.
 */
#include "game/skills/upgrades/Pylons.h"

#include "engine/anim/Animator.h"
#include "engine/render/Particles.h"
#include "game/actors/PlayerContainer.h"
#include "game/core/EventManager.h"
#include "game/core/GameManager.h"
#include "game/core/PoolManager.h"
#include "game/core/util/Numbers.h"
#include "game/enemies/EnemyContainer.h"
#include "game/run/rules/PlayerGameState.h"
#include "game/skills/items/SkillParts.h"
#include "game/weapons/shots/BulletBase.h"

REGISTER_COMPONENT(UpgradeSkillPylon)
REGISTER_COMPONENT(PylonControl)

static constexpr float FirstPulseTime = 1; // s after a tower has risen

// ---- The skill

bool UpgradeSkillPylon::IsReady() { return !EnemyContainer::Instance()->IsClear; }

void UpgradeSkillPylon::Fire() {
	auto* tower = Take<PylonControl>(pylonTowerGo, EnemyContainer::Instance()->object);
	if (!tower) return;
	tower->SetupPylonTower(SkillData, damageTags);
	tower->SetHolder(this);
	tower->object->SetPosition(BuildingSiteNear(*object));
}

int UpgradeSkillPylon::UseShield(int dmg) {
	// Without a charge the hit passes unchanged. Otherwise any hit, however small, spends the
	// whole shield: with a shieldRatio of 0.5 a hit of 10 leaves 5.
	if (!IsShieldEnable()) return dmg;
	HideShield();
	return CeilMul(1 - SkillData.shieldRatio, dmg);
}

void UpgradeSkillPylon::GrantEffects() const {
	for (const EffectData& effect : baseEffectData) TheRun().TriggerEffect(effect, 1);
	// The base effects are granted once, these with the number of copies held: two copies pass 2.
	if (int copies = GetEffectCount(ItemEffectType::Pylon_Branch04); copies > 0)
		for (const EffectData& effect : upgradeEffectData) TheRun().TriggerEffect(effect, copies);
}

// ---- A tower

void PylonControl::SetupPylonTower(const PylonData& pylonData, const std::vector<DamageTag>& damageTags) {
	// A reused tower must stay idle until its rising clip calls OnShowEnd.
	isWorking_ = false;
	pylonData_ = pylonData;
	damageTags_ = damageTags;
	// These timers stand still until the tower works, so the first pulses come one second after it
	// has risen, whatever their intervals.
	leftHealTime_ = leftShockTime_ = leftShieldTime_ = FirstPulseTime;
	repairGo->SetActive(pylonData.healSwitch);
	waveGo->SetActive(pylonData.shockSwitch);
	shieldGo->SetActive(pylonData.shieldSwitch);
	intensifyGo->SetActive(pylonData.intensifySwitch);
	// The root is 1 m wide, so it needs the diameter: a radius of 3 m gives a scale of 6.
	effectRootTrans->SetLocalScale(Vec3(2 * pylonData.radius));
}

void PylonControl::OnShowEnd() {
	isWorking_ = true;
	// The lifetime starts here, so the rising clip doesn't use any of it up.
	leftWorkingTime_ = pylonData_.lifeTime;
}
void PylonControl::WorkEnd() {
	// Stops OnUpdate at once, so the sinking tower neither pulses nor calls WorkEnd again.
	isWorking_ = false;
	if (auto* animator = GetComponent<Animator>()) animator->Play("Hide");
}
void PylonControl::OnHideEnd() { PoolManager::RecycleObj(object); }

void PylonControl::OnUpdate(float dt) {
	if (!isWorking_ || !GameManager::IsRunning()) return;
	if ((leftWorkingTime_ -= dt) < 0) return WorkEnd();
	SceneObject* body = PlayerContainer::Steered();
	if (!body) return;
	bool inRange = Distance(object->Position(), body->Position()) <= pylonData_.radius;
	// The switch is tested first, so the timer of a pulse that is off never moves.
	if (pylonData_.healSwitch && (leftHealTime_ -= dt) <= 0) Heal(inRange);
	if (pylonData_.shockSwitch && (leftShockTime_ -= dt) <= 0) Shock();
	if (pylonData_.shieldSwitch && (leftShieldTime_ -= dt) <= 0) Shield(inRange);
	// The cooldown is counted before the range is tested, so it also runs while the player is
	// away, and a player who returns later gets the effects at once.
	if ((leftInsideCoolDown_ -= dt) > 0 || !inRange || !holder_) return;
	leftInsideCoolDown_ = insideCoolDown;
	buffParticle->Play();
	holder_->GrantEffects();
}

void PylonControl::Heal(bool isPlayerInRange) {
	// The timer restarts even when the player is out of range: that pulse is lost, not saved up.
	leftHealTime_ = pylonData_.healIntervalTime;
	healParticle->Play();
	if (isPlayerInRange) EventManager::TriggerEvent(GameConstant::EVENT_RESTORE_HP, pylonData_.healRatio);
}

void PylonControl::Shock() {
	leftShockTime_ = pylonData_.shockIntervalTime;
	waveParticle->Play();
	BulletData data;
	data.damage = data.explosionDamage = PlayerContainer::Instance()->CalculateMasterDmg(pylonData_.shockDmgRatio);
	data.damageType = DamageType::Explosion;
	data.knockBack = pylonData_.shockHitback;
	data.damageTags = damageTags_;
	// The launch may yield no bullet, so the radius is set only on one that exists.
	if (BulletBase* wave = BulletBase::Launch(shockwaveBullet, {object->Position()}, true, data))
		wave->mBulletData.explosionRadius = pylonData_.radius; // in place of its template's
}

void PylonControl::Shield(bool isPlayerInRange) {
	leftShieldTime_ = pylonData_.shieldIntervalTime;
	shieldParticle->Play();
	// Charging only switches the shield on, so a pulse on a charged shield adds nothing.
	if (isPlayerInRange && holder_) holder_->ShowShield();
}
