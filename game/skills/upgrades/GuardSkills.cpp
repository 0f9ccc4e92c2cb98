/*
 * Runs two guards around the player. The shield takes hits through UseSkill until its points fall
 * below 0; ShieldBreak then sets off the burst, the balls and the branch effect, and SkillUpdate
 * counts down to a new shield. The bubble skill's Ring task launches the balls, waits and recycles
 * them, while SkillUpdate turns and moves them through the shared list balls_. haveShield_ and
 * haveBall_ tell which phase a skill is in.
 */
#include "game/skills/upgrades/GuardSkills.h"

#include <cmath>

#include "engine/anim/Animator.h"
#include "engine/render/MeshShape.h"
#include "game/actors/PlayerContainer.h"
#include "game/actors/QuibPlayer.h"
#include "game/core/PoolManager.h"
#include "game/core/util/Numbers.h"
#include "game/core/util/TavroUtils.h"
#include "game/run/rules/PlayerGameState.h"
#include "game/weapons/shots/SkillBullets.h"

REGISTER_COMPONENT(UpgradeSkillEnergyShield)
REGISTER_COMPONENT(UpgradeSkillBubble)

static constexpr float EnergyBallReach = 10.5f; // m
static constexpr float EnergyBallGap = 0.25f; // s
static constexpr float BubbleHitInterval = 0.2f; // s

// ---- Energy shield

void UpgradeSkillEnergyShield::InitSkill() {
	UpgradeSkillBase::InitSkill();
	CreateShield();
}

void UpgradeSkillEnergyShield::RefreshSkillView() {
	shieldRenderer->material = HasBranch(ItemEffectType::EnergyShield_Branch01) ? superMaterial : normalMaterial;
	shieldRenderer->color = HasBranch(ItemEffectType::EnergyShield_Branch02) ? superColor : normalColor;
}

void UpgradeSkillEnergyShield::CreateShield() {
	auto* party = PlayerContainer::Instance();
	// haveShield_ stays false here, so SkillUpdate tries again on its next call.
	if (!party || !party->MasterPlayer) return;
	haveShield_ = true;
	realShieldHp_ = CeilMul(SkillData.shieldHpRatio, party->MasterPlayer->MaxHp);
	shieldGo->SetActive(true);
}

void UpgradeSkillEnergyShield::UseSkill(int damage) {
	realShieldHp_ -= damage;
	// A shield of 10 that takes 10 stands at 0 and holds; 11 breaks it.
	if (realShieldHp_ < 0) return ShieldBreak();
	if (auto* animator = shieldGo->GetComponent<Animator>()) animator->SetTrigger("Hit");
	PlayUseFeedback();
}

void UpgradeSkillEnergyShield::ShieldBreak() {
	haveShield_ = false;
	nextCreateTime_ = SkillData.shieldCreateTime;
	shieldGo->SetActive(false);
	Launch<BulletSkillExplosion>(shieldExplosionBulletGo.Path(), {object->Position()}, ShotData(DamageType::Explosion),
	    [this](BulletBase& burst) { burst.damageRatio = SkillData.damageRatio; });
	TheRun().TriggerCondition(ConditionType::OnShieldBreak, 0);
	for (int i = 0; i < SkillData.energyBallCount; i++) CreateEnergyBall();
	if (int copies = GetEffectCount(ItemEffectType::EnergyShield_Branch02); copies > 0)
		TheRun().TriggerEffect(branch2EffectData, copies);
}

void UpgradeSkillEnergyShield::SkillUpdate(float dt) {
	if (!haveShield_ && (nextCreateTime_ -= dt) <= 0) CreateShield();
	// The timer comes last in the test, so time without the switch or with the player away doesn't
	// count towards a wave.
	if (!SkillData.autoEnergyBallSwitch || IsPlayerAway() || (sinceEnergyBalls_ += dt) < SkillData.autoEnergyBallInterval) return;
	sinceEnergyBalls_ = 0;
	Run(CreateMultiEnergyBall());
}

void UpgradeSkillEnergyShield::CreateEnergyBall() const {
	PlaceInRoom(energyBall.Path(), {object->Position() + TavroUtils::RandomOnSphere(EnergyBallReach, true)});
}
Task UpgradeSkillEnergyShield::CreateMultiEnergyBall() {
	for (int i = 0; i < SkillData.energyBallCount; i++) {
		CreateEnergyBall();
		co_await Seconds(EnergyBallGap);
	}
}

// ---- Bubbles

Task UpgradeSkillBubble::Ring() {
	haveBall_ = true;
	currentLifeTime_ = 0;
	// Copied once, so that the balls' life and the wait below agree even if the skill data changes
	// meanwhile.
	float duration = SkillData.duration;
	BulletData data = ShotData(DamageType::Melee);
	data.multiHit = true;
	data.multiHitInterval = BubbleHitInterval;
	for (int i = 0; i < SkillData.ballCount; i++)
		Launch<BulletSkillCollider>(ballPrefab.Path(), {object->Position()}, data, [&](BulletBase& ball) {
			ball.object->SetParent(rotateRootTrans);
			ball.UseMasterDmg = true;
			// The extra second keeps the balls from expiring before the task itself ends the ring.
			ball.maxLifeTime = duration + 1;
			ball.damageRatio = SkillData.damageRatio;
			balls_.push_back(ball.object);
		});
	PlaceBalls(0);
	PlayUseFeedback();

	co_await Seconds(duration);
	// Emptying balls_ first keeps PlaceBalls from moving objects that are already back in the
	// pool.
	for (const auto& ball : std::exchange(balls_, {})) {
		if (!ball) continue;
		if (SkillData.switchExplode)
			Explode(ExplosionPrefab.Path(), ball->Position(), SkillData.damageRatio, SkillData.ExplosionRadius);
		PoolManager::RecycleObj(ball);
	}
	haveBall_ = false;
}

void UpgradeSkillBubble::SkillUpdate(float dt) {
	if (haveBall_) {
		currentLifeTime_ += dt;
		rotateRootTrans->SetLocalRotation(Euler({0, float(SkillData.rotateSpeed) * currentLifeTime_, 0}));
		float half = oneTripTime / 2;
		// The value rises and falls by 1 per second. A oneTripTime of 4 is fully out after 1 s,
		// stays so until 3 s and is back at 4 s; a oneTripTime of 1 turns round at 0.5, halfway.
		// Zero is shut out because fmod would give NaN.
		if (SkillData.switchTrip && half > 0)
			PlaceBalls(Clamp01(half - std::abs(std::fmod(currentLifeTime_, oneTripTime) - half)));
	}
	TimedSkill::SkillUpdate(dt);
}

void UpgradeSkillBubble::PlaceBalls(float out) {
	float radius = std::lerp(rotateRadiusMinMax.x, rotateRadiusMinMax.y, out);
	Vec3 scale(std::lerp(ballSizeMinMax.x, ballSizeMinMax.y, out));
	for (size_t i = 0; i < balls_.size(); i++) {
		// Four balls stand at 0, 90, 180 and 270 degrees. One that is gone keeps its slot, so the
		// others don't shift.
		Vec2 place = TavroUtils::AngleToVector2(float(360 / balls_.size() * i)) * radius;
		if (balls_[i]) balls_[i]->SetLocalPlace({place.x, 0, place.y}, NoRotation, scale);
	}
}
