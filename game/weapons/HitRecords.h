#pragma once
#include <vector>

#include "engine/core/Reflect.h"
#include "game/run/rules/ItemTag.h"

class ActorBase;
class Collider;

ENUM(DamageType, None, Melee, Bullet, Explosion, Fire, Poison, Dot, Ice, Trap, ChainConduct, ChainMelt, ChainPlague, BlindBox,
    ThunderSpear, Smile)

/// An item tag that a hit carries; the struck enemy may turn it into a status effect.
struct DamageTag {
	ItemTag itemTag = ItemTag::None;
	float triggerRatio = 1; // factor on the chance of the tag's status effect
	FIELDS(itemTag, triggerRatio)
};

/// One hit. Every receiver works on a copy of its own.
struct DamageInfo {
	Ref<ActorBase> attacker;
	int dmg = 0;
	Vec3 hitPoint{0, 0, 0};
	Vec3 direction{0, 0, 0}; // where the hit pushes to
	float hitBackDistance = 0; // m
	DamageType damageType = DamageType::None;
	float screenShake = 0;
	bool isSmallWeapon = false; // a companion's weapon: triggers no item effects
	bool isReleaseWeapon = false;
	bool killSlowMotion = false;
	float criticalRate = 0; // 0 to 1
	float criticalDamage = 0; // extra share: 1 doubles the damage
	bool isHostageSlime = false;
	bool isSuperCritical = false;
	std::vector<DamageTag> damageTags;
	bool isWingWeapon = false;
};

/// What a weapon or skill tells a shot.
struct BulletData {
	Ref<ActorBase> attacker;
	uint32_t ActiveLayerMask = 0; // worked out by the shot
	int damage = 0;
	float explosionRadius = 0; // m
	int explosionDamage = 0;
	float startSpeed = 0; // m/s; 0: the shot's own
	float groundEffectRange = 0; // m
	bool isForceToTarget = false; // flies to targetPoint
	Vec3 targetPoint{0, 0, 0};
	float attackRange = 0; // m
	float continueTime = 0; // s
	DamageType damageType = DamageType::None;
	float knockBack = 0; // m
	float screenShake = 0;
	int PierceTime = 0; // actors that it strikes before it is spent; it always strikes one
	bool IsFollow = false; // homes in
	Curve followCurve;
	float followRange = 0; // m
	bool isSmallWeapon = false;
	bool isHostageSlime = false;
	bool isReleaseWeapon = false;
	float criticalRate = 0;
	float criticalDamage = 0;
	bool isSuperCritical = false;
	bool multiHit = false; // may strike the same actor again
	float multiHitInterval = 0; // s
	std::vector<DamageTag> damageTags;
	bool isWingWeapon = false;
	bool isMasterDamage = false; // its damage is worked out from the slime's attack already: the shot keeps it
};

/// The actor that a hit on this collider reaches: on its object, else the nearest one above. May be null.
ActorBase* FindReceiver(const Collider& collider);
