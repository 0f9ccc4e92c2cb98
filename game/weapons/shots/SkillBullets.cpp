/*
 * Runs the shots of skills: flying ones that pierce, charges that blow up, trigger volumes and
 * areas, beams, and repeated strikes on one target. They hook into BulletBase, where InitSub
 * clears what an earlier flight left on a pooled object, UpdateBulletMove moves the shot or counts
 * its time, and CheckHit or the trigger events find whom it strikes. Beam shots share one list of
 * beams, which UpdateBeams ages and which calls Arrive once for each beam that has grown to its
 * end. Damage and callbacks may end the flight, so the beam code compares Flight() before it goes
 * on.
 */
#include "game/weapons/shots/SkillBullets.h"

#include <cmath>

#include "engine/core/ScratchList.h"
#include "engine/physics/Physics.h"
#include "engine/render/MeshShape.h"
#include "engine/render/Particles.h"
#include "game/core/GameManager.h"
#include "game/core/PoolManager.h"
#include "game/core/util/Numbers.h"
#include "game/core/util/TavroUtils.h"
#include "game/enemies/EnemyBase.h"
#include "game/enemies/EnemyContainer.h"

REGISTER_COMPONENT(BulletSkillBase)
REGISTER_COMPONENT(BulletSkillNormal)
REGISTER_COMPONENT(BulletSkillExplosion)
REGISTER_COMPONENT(BulletSkillCollider)
REGISTER_COMPONENT(BulletSkillDot)
REGISTER_COMPONENT(BeamShot)
REGISTER_COMPONENT(BulletLightning)
REGISTER_COMPONENT(BulletLightStrike)
REGISTER_COMPONENT(BulletSkillHolylight)

namespace {
constexpr float ChargeFuse = 0.01f; // s
constexpr float SmallShotBends = 60; // times a second that a companion's shot is bent on from its heading
constexpr float SkillFadeTime = 1; // s from the end of an area's or a light's work to the pool
constexpr float SkillBeamWidth = 2; // times the template's

/// Each hit before this one took a share of the damage.
int DamageAfter(size_t hits, float reduce, int damage) { return CeilMul(std::pow(1 - reduce, hits), damage); }
} // namespace

// ---- Flying

void BulletSkillNormal::UpdateBulletMove(float dt) {
	BulletBase::UpdateBulletMove(dt);
	if (mBulletData.IsFollow) homing_.Step(*this, dt);
	// A small weapon's shot is bent from its present heading rather than from the launch velocity.
	// The factor makes up for the short step: at 60 updates a second, dt * 60 is 1 and the whole
	// of gravity goes into each bend.
	if (UseGravity && mBulletData.isSmallWeapon)
		BendHeading(object->Forward() * glm::length(startVelocity_), gravity * dt * SmallShotBends, dt);
	else if (UseGravity)
		BendHeading(startVelocity_, gravity, dt);
	Step(object->Forward() * (realSpeed_ * dt));
}
void BulletSkillNormal::CheckHit(float moveDistance) {
	PierceSweep(bulletRadius, moveDistance, delayDestroy ? delayDestroyTime : SpentTime);
}
void BulletSkillNormal::OnPierced(ActorBase& actor) {
	homing_.Struck(actor);
	// The callback runs through a copy, so it may replace or clear the member while it is at work.
	bool fliesOn = mBulletData.multiHit || mBulletData.PierceTime > 1; // else it tells as it is spent
	if (auto told = OnHitCallBack; told && fliesOn) told(object->Position());
}

// ---- Blowing up

void BulletSkillExplosion::InitSub() {
	BulletSkillNormal::InitSub();
	mBulletData.explosionRadius = explosionRadius;
	mBulletData.explosionDamage = mBulletData.damage;
	fuseEnd_ = -1;
}
void BulletSkillExplosion::SelfExplosion() {
	// A fuse that is already lit keeps its end, so calling this again doesn't put off the blast.
	if (IsFlying() && fuseEnd_ < 0) fuseEnd_ = TimeElapsed() + ChargeFuse;
}
void BulletSkillExplosion::UpdateBulletMove(float dt) {
	// The fuse counts from explosionTime, not from the present moment, so a late frame adds no
	// delay. With a time of 2 s, an update at 2.02 s sets the end to 2.01 s and blows up at once.
	if (autoExplosion && fuseEnd_ < 0 && TimeElapsed() >= explosionTime) fuseEnd_ = explosionTime + ChargeFuse;
	if (fuseEnd_ < 0) return BulletSkillNormal::UpdateBulletMove(dt);
	if (TimeElapsed() >= fuseEnd_) BlowUp(mExplosionEffect, mExplosionSound);
}
void BulletSkillExplosion::CheckHit(float moveDistance) {
	if (autoExplosion) return;
	ScratchList<RayHit> hits(*world);
	if (StopAtContact(bulletRadius, moveDistance, hits.items)) BlowUp(mExplosionEffect, mExplosionSound);
}

// ---- Volumes and areas

void BulletSkillCollider::OnTriggerEnter(Collider& other) {
	// Enter and stay share Touch but split on multiHit, so a single-hit shot doesn't strike again
	// while the actor stays inside.
	if (!mBulletData.multiHit) Touch(other);
}
void BulletSkillCollider::OnTriggerStay(Collider& other) {
	if (mBulletData.multiHit) Touch(other);
}
void BulletSkillCollider::Touch(Collider& other) {
	if (!IsFlying() || !TavroUtils::IsInLayerMask(*other.object, ActiveLayerMask)) return;
	Vec3 there = other.object->Position();
	if (!IsActorLayer(other.object->Layer())) {
		ShowEffect(mEffectHitWall, {there, object->Rotation()});
		return HideBreakable(other);
	}
	ActorBase* actor = FindReceiver(other);
	// Only a multi-hit shot asks the gate, and it does so on the clock of its own flight.
	if (!actor || (mBulletData.multiHit && !struck_.Pass(*actor, TimeElapsed(), mBulletData.multiHitInterval))) return;
	DamageInfo hit = CreateDamageInfoBase();
	hit.dmg = damage;
	hit.hitPoint = there;
	hit.direction = Normalized(there - object->Position());
	hit.screenShake = mBulletData.screenShake;
	actor->TakeDamage(std::move(hit));
	ShowEffect(mEffectHitBody, {there});
	// The place was read before the damage was dealt, so the effect and the callback don't depend
	// on what the hit did to the actor.
	if (auto told = OnHitCallBack) told(there);
}

void BulletSkillDot::InitSub() {
	maxLifeTime = 0;
	leftDotTime_ = dotTime;
	// DotDisable switched the collider off at the end of the last use, so a pooled area has to get
	// it back here.
	if (auto* area = GetComponent<Collider>()) area->SetEnabled(true);
	if (ps) ps->Play();
}
void BulletSkillDot::UpdateBulletMove(float dt) {
	if ((leftDotTime_ -= dt) <= 0) DotDisable();
}
void BulletSkillDot::DotDisable() {
	if (auto* area = GetComponent<Collider>()) area->SetEnabled(false);
	if (ps) ps->Stop();
	OnHitDestroy(SkillFadeTime);
}
void BulletSkillDot::OnTriggerStay(Collider& other) {
	ActorBase* actor = IsFlying() && TavroUtils::IsInLayerMask(*other.object, ActiveLayerMask) ? FindVictim(other) : nullptr;
	// The gate runs on real time, while leftDotTime_ runs down by dt.
	if (!actor || !struck_.Pass(*actor, world->time.realNow, effectIntervalTime)) return;
	actor->TakeDamage({.dmg = damage,
	    .hitPoint = other.ClosestPoint(object->Position()),
	    .direction = Up,
	    .damageType = DamageType::Dot,
	    .isReleaseWeapon = mBulletData.isReleaseWeapon,
	    .damageTags = mBulletData.damageTags});
}

// ---- Beams

static bool IsInScene(const SceneObject* beamEnd) { return beamEnd && beamEnd->IsActive(); }

static void DrawSkillBeam(SceneObject* shown, Vec3 start, Vec3 end, float grown) {
	if (!shown) return;
	// Both the start and the line are lifted by Up, so the beam runs parallel to the line between
	// the two places. Its length is the scale along forward: 6 m apart and half grown gives 3.
	shown->SetPose({start + Up, LookRotation(end - start)});
	shown->SetLocalScale({SkillBeamWidth, SkillBeamWidth, Distance(start, end) * grown});
}

// An empty path gives a beam that isn't drawn but still arrives and strikes. The returned
// reference points into beams_ and holds only until the list changes.
BeamShot::Beam& BeamShot::AddBeam(
    const std::string& path, SceneObject& from, SceneObject& target, int dmg, float growTime, float stayTime) {
	SceneObject* shown = path.empty() ? nullptr : PoolManager::CreatePool(path);
	DrawSkillBeam(shown, from.Position(), target.Position(), 0);
	return beams_.emplace_back(Beam{shown, &from, &target, dmg, growTime, stayTime, 0, from.Position(), target.Position()});
}

bool BeamShot::UpdateBeams(float dt) {
	for (int flight = Flight(); Beam & beam : beams_) {
		if (!IsInScene(beam.target)) beam.target = nullptr; // he may come out of the pool as somebody else
		// An end whose object is gone stays where it was last seen, so the beam can finish growing
		// and fading.
		if (IsInScene(beam.from)) beam.start = beam.from->Position();
		if (beam.target) beam.end = beam.target->Position();
		beam.age += dt;
		// A growTime of 0 takes the second branch, which avoids the division and draws the beam at
		// full length at once.
		DrawSkillBeam(beam.shown, beam.start, beam.end, beam.age < beam.growTime ? beam.age / beam.growTime : 1);
		if (beam.age < beam.growTime || std::exchange(beam.arrived, true)) continue;
		Arrive(Beam(beam), beam.target ? beam.target->GetComponent<ActorBase>() : nullptr); // the list may not outlast the hit
		// The strike may have ended this flight and emptied beams_, so the loop must not touch the
		// list again.
		if (flight != Flight()) return false;
	}
	std::erase_if(beams_, [](const Beam& beam) {
		bool faded = beam.age >= beam.growTime + beam.stayTime;
		if (faded && beam.shown) PoolManager::RecycleObj(beam.shown);
		return faded;
	});
	return true;
}

DamageInfo BeamShot::BeamHit(const Beam& beam) const {
	DamageInfo hit = CreateDamageInfoBase();
	hit.dmg = beam.dmg;
	hit.hitBackDistance = 0;
	hit.damageType = DamageType::None;
	return hit;
}

void BeamShot::DropBeams() {
	// The list is emptied before anything is recycled, and a beam that is no longer active isn't
	// given back a second time.
	for (const Beam& beam : std::exchange(beams_, {}))
		if (beam.shown && beam.shown->IsActive()) PoolManager::RecycleObj(beam.shown);
}
void BeamShot::OnDisable() {
	BulletSkillBase::OnDisable();
	DropBeams();
}

// ---- Chain lightning

void BulletLightning::InitSub() {
	BeamShot::InitSub();
	// The size of this list is both the count of jumps and the power of the damage, so it must be
	// empty before the first scan.
	chained_.clear();
	chainEnd_.reset();
	struckLast_ = nullptr;
	AutoScanFollowTarget(mBulletData.attacker ? *mBulletData.attacker->object : *object);
}

void BulletLightning::AutoScanFollowTarget(SceneObject& from) {
	auto* room = EnemyContainer::Instance();
	if (!room || !IsPlayerWeapon || int(chained_.size()) >= maxChainCount) return;
	EnemyBase* next = room->GetNearestTarget(from.Position(), mBulletData.followRange, {chained_.begin(), chained_.end()}, true);
	if (!next) {
		// A chain that never found an enemy has no end to tell of.
		if (!chained_.empty()) chainEnd_ = from.Position();
		return;
	}
	// The new enemy isn't in the list yet, so the first jump has full damage; with dmgReduce at
	// 0.2 the factors run 1, 0.8, 0.64.
	int dmg = DamageAfter(chained_.size(), dmgReduce, damage);
	Beam& beam = AddBeam(lightningTemplate, from, *next->object, dmg, lightningScaleTime, lightningDurationTime);
	if (beam.shown && !chainColor.empty()) Tint(*beam.shown);
	chained_.push_back(next);
	if (int(chained_.size()) == maxChainCount) chainEnd_ = beam.end;
}

/// Without the change of colours all jumps take the first, whatever an earlier chain has left on the pooled beam.
void BulletLightning::Tint(SceneObject& beam) const {
	// Called before the enemy joins chained_, so the size is the index of this jump: with three
	// colours, the fourth jump takes the first again. The caller makes sure that there is a
	// colour, or the remainder would divide by zero.
	Color color = chainColor[chainColorChangeEnable ? chained_.size() % chainColor.size() : 0];
	for (MeshShape* shape : beam.GetAllInChildren<MeshShape>()) shape->color = color;
}

void BulletLightning::Arrive(const Beam& beam, ActorBase* target) {
	if (!target) return;
	// The jump itself waits for UpdateBulletMove, because adding a beam here would change beams_
	// while UpdateBeams is walking through it.
	struckLast_ = beam.target;
	ShowEffect(mEffectHitBody, {beam.end + Up});
	DamageInfo hit = BeamHit(beam);
	hit.attacker = nullptr;
	target->TakeDamage(std::move(hit));
}

void BulletLightning::UpdateBulletMove(float dt) {
	int flight = Flight();
	if (!UpdateBeams(dt)) return;
	if (SceneObject* from = std::exchange(struckLast_, nullptr)) AutoScanFollowTarget(*from);
	// The callback is taken off the shot before it runs, so it hears of one end only. It may end
	// the flight too, hence the comparison below.
	if (chainEnd_ && OnHitCallBack) std::exchange(OnHitCallBack, nullptr)(*chainEnd_);
	if (flight == Flight() && (beams_.empty() || !GameManager::IsPlaying())) EndFlight();
}

// ---- Light

void BulletLightStrike::InitSub() {
	BeamShot::InitSub();
	mBulletData.criticalRate = CriticalRate;
	mBulletData.criticalDamage = CriticalDamage;
	mBulletData.isSuperCritical = isSuperCritical;
	// Without a room or an enemy no beam is added, and the first update ends the flight.
	if (auto* room = EnemyContainer::Instance())
		for (EnemyBase* enemy : room->GetFarthestTarget(object->Position(), lightStrikeCount))
			AddBeam(lightStrikeTemplate, *object, *enemy->object, damage, scaleTime, durationTime);
}
void BulletLightStrike::UpdateBulletMove(float dt) {
	if (UpdateBeams(dt) && beams_.empty()) EndFlight();
}
void BulletLightStrike::Arrive(const Beam& beam, ActorBase* target) {
	if (beam.growTime <= 0) return; // only for show
	ShowEffect(mEffectHitBody, {beam.end + Up});
	DamageInfo hit = BeamHit(beam);
	hit.isSuperCritical = mBulletData.isSuperCritical;
	// A target that is gone still gets the effect at the beam's last end, but no damage.
	if (target) target->TakeDamage(std::move(hit));
}

Task BulletSkillHolylight::CastHolylight(Ref<SceneObject> target) {
	// The target is checked anew after each wait, as he may have gone meanwhile. Three strikes 0.5
	// s apart have the factors 1, 0.9 and 0.81; the wait also follows the last one, so the shot
	// ends after about 1.5 s.
	for (int i = 0; i < holylightCount && IsInScene(target); i++) {
		ShowEffect(holylightPerfab, {target->Position() + TavroUtils::RandomOnSphere(2, true)});
		DamageInfo hit = CreateDamageInfoBase();
		hit.dmg = DamageAfter(size_t(i), dmgReduce, damage);
		hit.hitPoint = target->Position() + Up;
		hit.direction = Forward;
		hit.damageType = DamageType::Bullet;
		hit.screenShake = mBulletData.screenShake;
		// The hit is passed without a move because its hitPoint is still needed for the effect.
		if (auto* actor = target->GetComponent<ActorBase>()) actor->TakeDamage(hit);
		ShowEffect(mEffectHitBody, {hit.hitPoint});
		co_await Seconds(delayTime);
	}
	OnHitDestroy(SkillFadeTime);
}
