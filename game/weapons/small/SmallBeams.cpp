/*
 * Runs two beam weapons that deal damage directly, without shots. The straight beam is lit by
 * RealAttack and then casts a ray in each Step until its time is up. The chain has no RealAttack
 * of its own: Step alternates between pause and beam time, strikes the linked enemies, drops
 * broken links and adds new ones. Its beams and markers come from the pool, and whoever removes a
 * link must give both back.
 */
#include "game/weapons/small/SmallBeams.h"

#include "engine/anim/Animator.h"
#include "engine/anim/Feedback.h"
#include "engine/physics/Physics.h"
#include "engine/render/Trail.h"
#include "game/core/PoolManager.h"
#include "game/enemies/EnemyBase.h"
#include "game/enemies/EnemyContainer.h"

REGISTER_COMPONENT(SmallLightSaberWeapon)
REGISTER_COMPONENT(SmallLaserWeapon)

static constexpr float LinkHeight = 1; // m

// ---- The straight beam

void SmallLightSaberWeapon::SetLight(float seconds) {
	leftLaserTime_ = seconds;
	lightSaber->SetEnabled(seconds > 0);
	// Shrinks the line to the muzzle, so it doesn't show its old course before the next Step draws
	// it.
	lightSaber->SetPoints(Muzzle().Position(), Muzzle().Position());
	if (muzzleEffectGo) muzzleEffectGo->SetActive(seconds > 0);
	// Forgets the struck enemies only when going dark; an attack during the beam merely sets the
	// time back to full.
	if (seconds <= 0) struck_.Clear();
}

void SmallLightSaberWeapon::Step(float dt) {
	// Turns the gun first, so the ray below leaves along the new aim.
	SmallGunBase::Step(dt);
	if (leftLaserTime_ <= 0) return;
	if ((leftLaserTime_ -= dt) <= 0) return SetLight(0);
	Vec3 from = Muzzle().Position(), way = Muzzle().Forward();
	RayHit hit;
	bool ends = world->Get<Physics>().Raycast(from, way, maxDistance, ActiveLayerMask, &hit);
	lightSaber->SetPoints(from, ends ? hit.point : from + way * maxDistance);
	if (!ends) return;
	if (ActorBase* receiver =
	        hit.collider->object->Layer() == GameConstant::LayerMask_Enemy ? FindReceiver(*hit.collider) : nullptr) {
		// Between two strikes on the same enemy neither damage nor effect appears. On anything
		// that has no receiver the effect shows in every frame.
		if (!struck_.Pass(*receiver, world->time.now, hitInterval)) return;
		receiver->TakeDamage({.dmg = CalculateDmg(), .isSmallWeapon = true, .damageTags = damageTags});
	}
	ShowEffect(hitGo, {hit.point, LookRotation(-way)});
}

// ---- The chain

static bool IsLinkable(const EnemyBase* enemy) {
	// An enemy can be gone in several ways: destroyed, dead, under control, or with its object
	// inactive.
	return enemy && enemy->IsActive && !enemy->IsControlled && enemy->object->IsActive();
}

void SmallLaserWeapon::Step(float dt) {
	SmallGunBase::Step(dt);
	if (timeLeft_ <= 0) {
		// The first link follows in the next frame, since this one returns either way.
		if ((pauseLeft_ -= dt) <= 0) timeLeft_ = onceLaserTime;
		return;
	}
	if ((hitLeft_ -= dt) <= 0) {
		hitLeft_ = laserHitInterval;
		for (const LaserChainData& link : std::vector(links_)) // a kill may switch the weapon off
			if (IsLinkable(link.target)) link.target->TakeDamage({.dmg = link.dmg, .isSmallWeapon = true});
	}
	// If a strike has just switched the weapon off, timeLeft_ is already 0 and this shuts it down
	// again, with no links left to recycle.
	if ((timeLeft_ -= dt) <= 0) return LaserShutDown();
	std::erase_if(links_, [this](const LaserChainData& link) {
		// The test also redraws: links that stay get their new end points here.
		if (UpdateChain(link)) return false;
		PoolManager::RecycleObj(link.beam);
		PoolManager::RecycleObj(link.marker);
		return true;
	});
	// Adds at most one link in a frame, so a chain of three needs three frames to grow.
	if (int(links_.size()) < laserTotalReflectNumber) ShootLaser();
}

void SmallLaserWeapon::ShootLaser() {
	auto* room = EnemyContainer::Instance();
	if (!room) return;
	// Must come before back() is used below, which would otherwise lead to an enemy that is gone.
	std::erase_if(lastHitList_, [](auto& enemy) { return !IsLinkable(enemy); });
	SceneObject* follow = lastHitList_.empty() ? &Muzzle() : lastHitList_.back()->object;
	// Leaves out everybody in lastHitList_. An enemy whose link broke because its other end
	// vanished stays listed, and isn't linked again in this period.
	EnemyBase* target =
	    room->GetNearestTarget(follow->Position(), searchRange, {lastHitList_.begin(), lastHitList_.end()}, false, true);
	if (!target) return;
	enemyTrans = target->object;
	lastHitList_.push_back(target);
	// The damage is worked out once here and holds for as long as the link does.
	links_.push_back({CalculateDmg(), PoolManager::CreatePool(laserGo), PoolManager::CreatePool(laserHitGo), follow, target});
	// Places the new beam at once, not a frame later.
	UpdateChain(links_.back());
}

bool SmallLaserWeapon::UpdateChain(const LaserChainData& link) const {
	if (!link.follow || !link.follow->IsActive() || !IsLinkable(link.target)) return false;
	Vec3 from = Flat(link.follow->Position()) + Up * LinkHeight, to = Flat(link.target->object->Position()) + Up * LinkHeight;
	if (auto* line = link.beam ? link.beam->GetComponent<Line>() : nullptr) line->SetPoints(from, to);
	if (link.marker) link.marker->SetPosition(to);
	return true;
}

void SmallLaserWeapon::LaserShutDown() {
	timeLeft_ = 0;
	pauseLeft_ = cooldown;
	lastHitList_.clear();
	// Empties links_ before anything is recycled, so a second call finds nothing to give back
	// twice.
	for (const LaserChainData& link : std::exchange(links_, {})) {
		PoolManager::RecycleObj(link.beam);
		PoolManager::RecycleObj(link.marker);
	}
}
