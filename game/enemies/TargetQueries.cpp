// Who is near, in sight, wet or worth swallowing: the questions that everybody in a fight asks the room's registry.
#include <algorithm>
#include <cmath>

#include "engine/physics/Physics.h"
#include "game/actors/PlayerContainer.h"
#include "game/actors/rules/RoleTypeSO.h"
#include "game/core/util/Numbers.h"
#include "game/data/GameData.h"
#include "game/enemies/EnemyBase.h"
#include "game/enemies/EnemyContainer.h"
#include "game/run/rules/PlayerGameState.h"

using namespace GameConstant;

namespace {
constexpr float Farthest = 9999;
constexpr float ChainConductDmgRatio = 0.75f;

// GetPlayerTargetInRange, GetAllEnemyInRange and IsEnemyInRange don't use this test; their
// conditions are looser.
bool IsAttackable(const EnemyBase& e) { return e.IsActive && !e.IsControlled && !e.IsInvincible && !e.IsAdEnemy; }
// Measured to the rim of the enemy: a centre 5 m away with a radius of 1 gives 4, and a negative
// result means that `from` lies inside it.
float GroundEdge(Vec3 from, const EnemyBase& e) { return FlatDistance(from, e.object->Position()) - e.radius; }
float Edge(Vec3 from, const EnemyBase& e) { return Distance(from, e.object->Position()) - e.radius; }
} // namespace

bool EnemyContainer::SeesPast(Vec3 from, Vec3 to, float distance) const {
	// The ray runs level at 0.5 m, whatever the heights of both ends, and asks for walls alone, so
	// other enemies don't block the view.
	Vec3 eye{from.x, 0.5f, from.z};
	// Callers pass the distance to the rim, so the ray ends there. From inside the rim nothing can
	// stand between, and no ray is cast.
	return distance <= 0 || !world->Get<Physics>().Raycast(eye, Normalized(Flat(to - from)), distance, 1u << LayerMask_Wall);
}

EnemyBase* EnemyContainer::GetNearestTarget(
    Vec3 from, float range, const std::vector<EnemyBase*>& exclude, bool passWall, bool isHostageSlime) {
	// The tests go from cheap to dear: flags, distance, the exclude list, and last the ray, which
	// is cast just for an enemy that would beat the best so far.
	auto search = [&](const std::vector<Ref<EnemyBase>>& list, bool hypnotizedToo, bool inSight) {
		EnemyBase* best = nullptr;
		float bestDistance = Farthest;
		for (auto& ref : list) {
			EnemyBase* e = ref;
			if (!e || !IsAttackable(*e) || e->IsFriend || (e->IsHypnotized && !hypnotizedToo) || !e->object->IsActive()) continue;
			if (isHostageSlime && e->roleType == RoleType::BombBarrel) continue;
			float d = GroundEdge(from, *e);
			if (d >= bestDistance || d > range) continue;
			if (std::find(exclude.begin(), exclude.end(), e) != exclude.end()) continue;
			if (inSight && !SeesPast(from, e->object->Position(), d)) continue;
			best = e;
			bestDistance = d;
		}
		return best;
	};
	// The nearest is in sight as a rule, and then one ray does.
	auto nearestOf = [&](const std::vector<Ref<EnemyBase>>& list, bool hypnotizedToo) {
		EnemyBase* nearest = search(list, hypnotizedToo, false);
		// If the nearest at 3 m stands behind a wall and another at 5 m doesn't, this check fails
		// and the second search, which tests sight for each candidate, finds the one at 5 m.
		if (!nearest || passWall || SeesPast(from, nearest->object->Position(), GroundEdge(from, *nearest))) return nearest;
		return search(list, hypnotizedToo, true);
	};
	EnemyBase* best = nearestOf(targetEnemyList, false);
	// Hypnotized enemies are a fallback: one at 2 m still loses to an ordinary target at 8 m.
	return best ? best : nearestOf(hypnotizedEnemyList, true);
}

EnemyBase* EnemyContainer::GetNearestTargetWithRace(const SceneObject* from, float range) {
	EnemyBase* best = nullptr;
	float bestAside = Farthest;
	Vec3 here = from->Position();
	for (auto& e : targetEnemyList) {
		if (!e || !IsAttackable(*e)) continue;
		Vec3 there = e->object->Position();
		float aside = std::abs(there.x - here.x);
		// The least sideways offset wins, not the least distance: 30 m ahead and 1 m aside beats
		// 12 m ahead and 3 m aside. Ahead means more than 10 m further along z, whichever way
		// `from` faces.
		if (aside >= bestAside || Edge(here, *e) > range || there.z <= here.z + 10) continue;
		best = e;
		bestAside = aside;
	}
	return best;
}

EnemyBase* EnemyContainer::GetNearestTargetWithAngle(const SceneObject* from, float range, float maxAngle) {
	EnemyBase *best = nullptr, *ahead = nullptr;
	float bestDistance = Farthest, aheadDistance = Farthest;
	Vec3 here = from->Position(), forward = from->Forward();
	for (auto& e : targetEnemyList) {
		if (!e || !IsAttackable(*e)) continue;
		Vec3 way = e->object->Position() - here;
		float d = glm::length(way) - e->radius;
		if (d >= bestDistance || d > range) continue;
		// The angle itself has no sign; the cross product below tells left from right.
		float side = Angle(forward, way); // to the right above 0
		if (glm::cross(forward, way).y < 0) side = -side;
		float center = glm::length(way);
		// A second choice near the middle line, on either side: with maxAngle 60 an enemy 10 to
		// the left doesn't fit, but lies within 18 and is remembered. Here the centre has to be in
		// range, not just the rim.
		if (std::abs(side) <= 0.3f * std::abs(maxAngle) && center <= range && center < aheadDistance) {
			ahead = e;
			aheadDistance = center;
		}
		// The sign of maxAngle picks the side and 0 allows all directions. Straight ahead counts
		// as left, so that with a positive maxAngle such an enemy can be found through `ahead`
		// alone.
		bool fits = maxAngle == 0 || (maxAngle > 0 ? side > 0 && side <= maxAngle : side <= 0 && side >= maxAngle);
		if (!fits) continue;
		best = e;
		bestDistance = d;
	}
	return best ? best : ahead;
}

std::vector<EnemyBase*> EnemyContainer::GetFarthestTarget(Vec3 from, int enemyCount) {
	std::vector<std::pair<float, EnemyBase*>> found;
	for (auto& e : targetEnemyList)
		if (e && IsAttackable(*e) && !e->IsFriend && !e->IsStaticProp() && e->roleType != RoleType::BombBarrel)
			found.emplace_back(GroundEdge(from, *e), e);
	std::stable_sort(found.begin(), found.end(), [](auto& a, auto& b) { return a.first > b.first; });
	// Fewer are returned if fewer were found, and none for a negative count. Rims at 4, 9 and 6 m
	// with a count of 2 give those at 9 and 6.
	found.resize(std::min(found.size(), size_t(std::max(0, enemyCount))));
	std::vector<EnemyBase*> all;
	for (auto& f : found) all.push_back(f.second);
	return all;
}

EnemyBase* EnemyContainer::GetRandomTargetInRange(Vec3 from, float range) {
	std::vector<EnemyBase*> near;
	for (auto& e : targetEnemyList)
		if (e && IsAttackable(*e) && e->object->IsActive() && GroundEdge(from, *e) <= range) near.push_back(e);
	// Null if nobody is in range, so that there is no pick from an empty list.
	return near.empty() ? nullptr : world->random.Pick(near);
}

std::vector<EnemyBase*> EnemyContainer::GetAllCanControlEnemy(const SceneObject* from, float range) {
	Vec3 here = from->Position();
	// Distances stay squared throughout, so the range is squared as well.
	float reach = range * range;
	auto distance = [&](const EnemyBase& e) { return SqrDistance(here, e.object->Position()); };
	// Who was a candidate stays one as long as it is valid, even if another of its role comes nearer.
	std::erase_if(swallowTargets_, [&](auto& t) {
		EnemyBase* e = t.second;
		return !e || !e->IsActive || e->IsControlled || e->IsInvincible || distance(*e) > reach;
	});
	// The list lives on between calls and holds one enemy for each role. Entries before this index
	// were there before the call and are not replaced; those after it may still give way to a
	// nearer one.
	size_t kept = swallowTargets_.size();
	for (auto& ref : aliveEnemyList) {
		EnemyBase* e = ref;
		// An inactive ad enemy may come in here although the clean-up above drops it. So it is
		// chosen anew in each call and never counts as kept.
		if (!e || !(e->IsActive || e->IsAdEnemy) || e->IsControlled || e->IsInvincible || e->IsBoss() || e->IsBossClass())
			continue;
		float d = distance(*e);
		if (d > reach || d >= Farthest) continue;
		// In a race the role doesn't matter; elsewhere it must be one that can be possessed.
		if (GameData::CurrentGameType() != GameType::Race && !RoleTypeSO::Instance()->CanPossess(e->roleType)) continue;
		auto same = std::find_if(swallowTargets_.begin(), swallowTargets_.end(), [e](auto& t) { return t.first == e->roleType; });
		if (same == swallowTargets_.end())
			swallowTargets_.emplace_back(e->roleType, e);
		else if (size_t(same - swallowTargets_.begin()) >= kept && d < distance(*same->second))
			same->second = e;
	}
	std::vector<EnemyBase*> all;
	for (auto& t : swallowTargets_) all.push_back(t.second);
	return all;
}

SceneObject* EnemyContainer::GetPlayerTargetInRange(const SceneObject* from, float range) {
	Vec3 here = from->Position();
	auto nearest = [&](const std::vector<Ref<EnemyBase>>& list) {
		SceneObject* best = nullptr;
		float bestDistance = Farthest;
		for (auto& e : list) {
			// The asker may be in one of these lists itself and must not find itself.
			if (!e || e->object == from) continue;
			float d = Distance(here, Flat(e->object->Position())) - e->radius;
			if (d >= bestDistance || d > range) continue;
			best = e->object;
			bestDistance = d;
		}
		return best;
	};
	// The order is a ranking: a hypnotized enemy in range is taken before a friend, and a friend
	// before the player's body, even if the body is nearer.
	if (SceneObject* hypnotized = nearest(hypnotizedEnemyList)) return hypnotized;
	if (SceneObject* ally = nearest(friendEnemyList)) return ally;
	SceneObject* body = PlayerContainer::Steered();
	return body && Distance(here, Flat(body->Position())) <= range ? body : nullptr;
}

void EnemyContainer::GetAllEnemyInRange(const SceneObject* from, float range) {
	// The answer stays in this member until the next call replaces it.
	enemyTargetsInRange.clear();
	for (auto& e : aliveEnemyList)
		if (e && e->IsActive && SqrDistance(from->Position(), e->object->Position()) - e->radius * e->radius <= range * range)
			enemyTargetsInRange.push_back(e);
}

bool EnemyContainer::IsEnemyInRange(const EnemyBase* enemy, Vec3 from, float range) const {
	if (!enemy || !enemy->object->IsActive() || Distance(from, enemy->object->Position()) > range) return false;
	// Being near isn't enough: an enemy that is in none of the target entries, whatever other list
	// holds it, gives false. The distance above is to its centre, without the radius.
	return std::any_of(targetEnemyList.begin(), targetEnemyList.end(), [enemy](auto& e) { return e.Get() == enemy; });
}
bool EnemyContainer::AttackRangeCheck(Vec3 a, Vec3 b, Vec2 rangeMinMax) {
	float d = Distance(a, b);
	return rangeMinMax.x <= d && d <= rangeMinMax.y;
}

// ---- Elements

void EnemyContainer::ChainConduct(int dmg) {
	// The first call in a frame wins; another one in the same frame is dropped, even with a higher
	// dmg.
	if (lastChainFrame_ == world->time.frame) return;
	lastChainFrame_ = world->time.frame;
	// Collected before anyone is hit, so that the loop below doesn't depend on targetEnemyList
	// staying as it is while damage is dealt. The references are checked again there, since an
	// earlier hit may have removed a later victim.
	std::vector<Ref<EnemyBase>> wet;
	for (auto& e : targetEnemyList)
		if (e && IsAttackable(*e) && e->object->IsActive() && e->IsWet) wet.push_back(e);
	DamageInfo hit;
	// A dmg of 10 gives 7.5 before CeilMul makes the final number of it.
	hit.dmg = CeilMul(ChainConductDmgRatio, dmg);
	hit.damageType = DamageType::ChainConduct;
	hit.damageTags = {{ItemTag::Thunder, 0}};
	for (auto& e : wet)
		if (e) e->TakeDamage(hit);
}

/// The bonus that the run holds for hits of one element.
static std::optional<ItemEffectType> BonusOf(ItemTag tag) {
	// A tag without a bonus of its own adds nothing, but its hit still gets the bonus for all
	// types.
	switch (tag) {
		case ItemTag::Thunder: return ItemEffectType::StateThunderDamageBonus;
		case ItemTag::Fire: return ItemEffectType::StateFireDamageBonus;
		case ItemTag::Ice: return ItemEffectType::StateIceDamageBonus;
		case ItemTag::Water: return ItemEffectType::StateWaterDamageBonus;
		case ItemTag::Toxin: return ItemEffectType::StateToxinDamageBonus;
		case ItemTag::Dot: return ItemEffectType::StateDotDamageBonus;
		case ItemTag::Mech: return ItemEffectType::StateMechDamageBonus;
		default: return std::nullopt;
	}
}
void EnemyContainer::CalculateTagDamage(DamageInfo& hit) const {
	// A hit without tags gets no bonus at all, not even the one for all types.
	if (hit.damageTags.empty()) return;
	PlayerGameState& run = *PlayerGameState::Instance();
	// Bonuses are added up, not multiplied: 0.1 for all types, 0.2 for fire and 0.3 for ice make a
	// factor of 1.6, which turns 50 into 80. A tag that is listed twice counts twice.
	float factor = 1 + run.GetEffectValue(ItemEffectType::StateAllTypeDamageBonus);
	for (auto& tag : hit.damageTags)
		if (auto bonus = BonusOf(tag.itemTag)) factor += run.GetEffectValue(*bonus);
	hit.dmg = CeilMul(factor, hit.dmg);
}
