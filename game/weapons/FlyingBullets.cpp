/*
 * Moves shots step by step and strikes what each step passed through. Both kinds first move the
 * object and then sweep over the same stretch, so the object's forward must match the step before
 * CheckHit runs. A straight shot without multi-hit is spent when its pierce budget is gone or it
 * meets scenery; a thrown one is spent at its first contact and then explodes or sticks. Spent
 * shots stand still, apart from riding on what they stick in, until the delayed OnHitDestroy
 * returns them to the pool.
 */
#include "game/weapons/FlyingBullets.h"

#include <algorithm>

#include "engine/physics/Physics.h"
#include "game/actors/PlayerContainer.h"
#include "game/actors/RoleTypeSO.h"
#include "game/core/ResMgr.h"
#include "game/enemies/EnemyBase.h"
#include "game/enemies/EnemyContainer.h"
#include "game/weapons/Explosion.h"
#include "game/weapons/GroundAreas.h"

using namespace GameConstant;

REGISTER_COMPONENT(BulletM1911)
REGISTER_COMPONENT(BulletThrowBase)
REGISTER_COMPONENT(BulletThrowDagger)

namespace {
/// Everything that a shot meets on the way it has just flown.
const std::vector<RayHit>& Sweep(SceneObject& shot, float radius, float distance, uint32_t layers) {
	struct Buffer {
		std::vector<RayHit> hits;
	};
	// One list is reused for the sweeps of this world. Callers loop over a copy, as a blow struck
	// in the loop could lead to another sweep.
	auto& hits = shot.world->Get<Buffer>().hits;
	Vec3 forward = shot.Forward();
	shot.world->Get<Physics>().SphereCastAll(shot.Position() - forward * distance, radius, forward, distance, layers, hits);
	return hits;
}
bool IsScenery(int layer) {
	return layer == LayerMask_Wall || layer == LayerMask_Ground || layer == LayerMask_Breakable || layer == LayerMask_Shield;
}
} // namespace

// ---- Straight and homing shots

void BulletM1911::InitBullet(bool isPlayerWeapon, Vec3 lookAt, const BulletData& data) {
	isSpent_ = false;
	// Clears the target too, so SetTarget has an effect only after this call.
	followTarget_ = nullptr;
	lastHit_ = nullptr;
	nextSearchFrame_ = world->time.frame + world->random.Inclusive(1, 5);
	BulletBase::InitBullet(isPlayerWeapon, lookAt, data);
}

void BulletM1911::UpdateBulletMove(float dt) {
	if (isSpent_) return;
	BulletBase::UpdateBulletMove(dt);
	if (mBulletData.IsFollow) HomingStep();
	Vec3 step = object->Forward() * realSpeed_ * dt;
	object->SetPosition(object->Position() + step);
	if (EnableCheckHit) CheckHit(glm::length(step));
}

void BulletM1911::HomingStep() {
	if (!followTarget_ || !followTarget_->IsActive()) return SearchFollowTarget();
	// Without a curve the age in seconds is the pull, so the shot turns harder the longer it
	// flies. A pull of 1 with the target at a right angle turns it by 45 degrees in one update.
	float pull = mBulletData.followCurve.Empty() ? timeElapse_ : mBulletData.followCurve.At(timeElapse_);
	if (pull <= 0) return;
	Vec3 way = Normalized(Flat(followTarget_->Position() - object->Position()));
	Vec3 forward = Normalized(object->Forward() + way * pull);
	// Exactly opposite directions with a pull of 1 cancel out; a zero vector gives no direction,
	// so the old rotation stays.
	if (forward != Vec3(0)) object->SetRotation(LookRotation(forward));
}

void BulletM1911::SearchFollowTarget() {
	if (world->time.frame < nextSearchFrame_) return;
	nextSearchFrame_ = world->time.frame + world->random.Inclusive(4, 8);
	Vec3 here = object->Position();
	if (IsPlayerWeapon) {
		auto* room = EnemyContainer::Instance();
		if (!room) return;
		EnemyBase* near = room->GetNearestTarget(
		    here, mBulletData.followRange, {SceneObject::As<EnemyBase>(lastHit_.Get())}, false, mBulletData.isSmallWeapon);
		if (near) followTarget_ = near->object;
	} else if (auto* party = PlayerContainer::Instance()) {
		SceneObject* body = party->ControlledPlayerTrans();
		if (body && Distance(here, body->Position()) <= mBulletData.followRange) followTarget_ = body;
	}
}

void BulletM1911::Spend(Vec3 at) {
	isSpent_ = true;
	// Moved before OnHitDestroy, which reports the position at once. A zero point means that the
	// sweep began inside the collider, so the shot stays where it is.
	if (at != Vec3(0)) object->SetPosition(at);
	OnHitDestroy(0.02f);
}

void BulletM1911::CheckHit(float moveDistance) {
	auto hits = Sweep(*object, bulletRadius, moveDistance, ActiveLayerMask);
	int flight = Flight();
	for (RayHit& hit : hits) {
		int layer = hit.collider->object->Layer();
		ActorBase* actor = FindReceiver(*hit.collider);
		if (actor) {
			if (IsStopHit(*actor) || WasHit(*actor)) continue;
			if (!mBulletData.multiHit) ForgetHits(); // only the last one struck is passed over
			RememberHit(*actor);
			DamageInfo d = CreateDamageInfoBase();
			bool inside = hit.point == Vec3(0);
			d.hitPoint = inside ? object->Position() : hit.point;
			d.direction = inside ? object->Forward() : -hit.normal;
			if (d.damageType == DamageType::None) d.damageType = DamageType::Bullet;
			HitBodyEffect(hit);
			lastHit_ = actor;
			followTarget_ = nullptr;
			actor->TakeDamage(d);
			if (flight != Flight() || !object->IsActive()) return; // the hit ended the room, and the shot with it
			if (mBulletData.multiHit) continue;
			// A PierceTime of 3 strikes three actors and stops at the third; 0 and 1 both stop at
			// the first. Multi-hit shots use up none of it.
			if (--mBulletData.PierceTime <= 0) return Spend(d.hitPoint);
		} else if (IsScenery(layer)) {
			HitWallEffect(hit);
			HideBreakable(hit);
			if (!mBulletData.multiHit) return Spend(hit.point);
		}
	}
}

// ---- Thrown things

void BulletThrowBase::InitBullet(bool isPlayerWeapon, Vec3 lookAt, const BulletData& data) {
	isSpent_ = false;
	flightTime_ = 0;
	stuckIn_ = nullptr;
	BulletBase::InitBullet(isPlayerWeapon, lookAt, data);
}

void BulletThrowBase::InitSub() {
	fall_ = gravity;
	if (!mBulletData.isForceToTarget) return;
	Vec3 here = object->Position(), way = Flat(mBulletData.targetPoint - here);
	float distance = std::max(glm::length(way), 0.1f), time = distance / std::max(startSpeed, 0.1f);
	startVelocity_ = way / distance * startSpeed;
	// Falling h in time t from level flight takes 2h/t². With a speed of 10 m/s and an aim 20 m
	// away and 2 m lower, t is 2 s and fall_ is -1 m/s²; an aim above the start makes it positive,
	// and the throw rises.
	fall_ = -2 * (here.y - mBulletData.targetPoint.y) / (time * time);
}

void BulletThrowBase::UpdateBulletMove(float dt) {
	// Runs before the check for a spent shot, so that a stuck one rides along with a moving body.
	if (stuckIn_) object->SetPosition(stuckIn_->ToWorld(stuckAt_));
	if (isSpent_) return;
	flightTime_ += dt;
	Vec3 step = (startVelocity_ + Up * (fall_ * flightTime_)) * dt;
	if (step != Vec3(0)) object->SetRotation(LookRotation(step));
	object->SetPosition(object->Position() + step);
	if (EnableCheckHit) CheckHit(glm::length(step));
}

void BulletThrowBase::CheckHit(float moveDistance) {
	auto hits = Sweep(*object, bulletRadius, moveDistance, ActiveLayerMask);
	// Only the shooter is taken out, so anyone else in the mask stops the throw, one of its own
	// side too.
	std::erase_if(hits, [this](RayHit& h) {
		ActorBase* actor = FindReceiver(*h.collider);
		return actor && actor == mBulletData.attacker.Get();
	});
	if (hits.empty()) return;
	isSpent_ = true;
	if (IsExplosion) {
		Explode();
		return OnHitDestroy(0.02f);
	}
	StickTo(hits.front().collider->object);
	Hit(hits);
	OnHitDestroy(2);
}

void BulletThrowBase::StickTo(SceneObject* what) {
	stuckIn_ = what;
	stuckAt_ = what->ToLocal(object->Position());
}
void BulletThrowBase::OnDisable() {
	BulletBase::OnDisable();
	stuckIn_ = nullptr;
}

void BulletThrowBase::Explode() {
	Explosion blast;
	blast.center = object->Position();
	blast.radius = mBulletData.explosionRadius;
	blast.hit = CreateDamageInfoBase();
	blast.hit.dmg = mBulletData.explosionDamage;
	blast.layers = ActiveLayerMask;
	blast.spares = [this](const ActorBase& a) { return IsStopHit(a); };
	blast.pushesInwards = true;
	blast.effect = mExplosionEffect;
	blast.effectRadius = 4;
	blast.shakes = false;
	blast.GoOff();
	if (mGroundEffect.empty()) return;
	// The template may arrive after the shot is back in the pool, so the callback holds copies of
	// place and data and doesn't touch the shot.
	ResMgr::InstantiatePrefab(mGroundEffect, object->Parent(), [at = Flat(blast.center), data = mBulletData](SceneObject* area) {
		if (!area) return;
		area->SetPosition(at);
		if (auto* ground = area->GetComponent<GroundEffectBase>()) ground->InitByBulletData(data);
	});
}

void BulletThrowBase::Strike(const RayHit& hit, ActorBase& actor) {
	RememberHit(actor);
	DamageInfo d = CreateDamageInfoBase();
	bool inside = hit.point == Vec3(0);
	d.hitPoint = inside ? object->Position() : hit.point;
	d.direction = inside ? object->Forward() : -hit.normal;
	d.damageType = DamageType::Bullet;
	HitBodyEffect(hit);
	actor.TakeDamage(d);
}

void BulletThrowBase::Hit(const std::vector<RayHit>& hits) {
	for (const RayHit& hit : hits) {
		if (ActorBase* actor = FindReceiver(*hit.collider)) {
			if (!WasHit(*actor)) Strike(hit, *actor);
		} else if (IsScenery(hit.collider->object->Layer())) {
			HitWallEffect(hit);
		}
	}
}

void BulletThrowDagger::CheckHit(float moveDistance) {
	// A dagger sticks even if its template asks for an explosion.
	IsExplosion = false;
	BulletThrowBase::CheckHit(moveDistance);
}
void BulletThrowDagger::Hit(const std::vector<RayHit>& hits) {
	for (const RayHit& hit : hits) {
		ActorBase* actor = FindReceiver(*hit.collider);
		if (!actor) {
			if (IsScenery(hit.collider->object->Layer())) HitWallEffect(hit);
			continue;
		}
		if (IsStopHit(*actor) || WasHit(*actor)) continue;
		Strike(hit, *actor);
		Vec3 at = hit.point == Vec3(0) ? object->Position() : hit.point;
		// The victim is held as a Ref, since he may be gone by the time the wound has loaded;
		// StartEffect is then left out.
		ResMgr::InstantiatePrefab(RoleTypeSO::Instance()->GetBlood(actor->roleType), hit.collider->object,
		    [victim = Ref(actor), at](SceneObject* wound) {
			    if (!wound) return;
			    wound->SetPosition(at);
			    if (auto* dot = wound->GetComponent<DotBase>(); dot && victim) dot->StartEffect(victim);
		    });
	}
}
