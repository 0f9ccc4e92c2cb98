/*
 * Strikes enemies in sequences that outlast a single update. Meteorite and Thunderbolt run as
 * tasks that wait between their blows and read SkillData anew for each. Frost works through
 * callbacks instead: the bolt's first hit makes one weapon scatter shards, and each shard's hit
 * makes a second weapon scatter splinters. The two weapons belong to the skill and are moved to
 * the place of the hit before they attack.
 */
#include "game/skills/upgrades/StrikeSkills.h"

#include "game/core/util/SmallComponents.h"
#include "game/core/util/TavroUtils.h"
#include "game/enemies/EnemyBase.h"
#include "game/enemies/EnemyContainer.h"
#include "game/weapons/small/SmallWeapons.h"

REGISTER_COMPONENT(UpgradeSkillMeteorite)
REGISTER_COMPONENT(UpgradeSkillThunderbolt)
REGISTER_COMPONENT(UpgradeSkillFrost)
REGISTER_COMPONENT(BulletSkillWave)

static constexpr float ShortestRockGap = 0.3f, LongestRockGap = 0.6f; // s
static constexpr float SmallFlameSize = 0.5f; // of the big rock's
static constexpr float ThunderboltGap = 0.4f; // s
static constexpr float LowestShard = 1; // m

// ---- Meteorite

Task UpgradeSkillMeteorite::Strike() {
	EnemyBase* target = NearestEnemy(SkillData.attackRadius, true);
	if (!target) co_return;
	// The place is copied, so the small rocks fall around where the enemy stood, even if it has
	// since moved or died.
	Vec3 middle = target->object->Position();
	DropRock(middle, false);
	PlayUseFeedback();
	co_await Seconds(smallRockDelayTime);
	for (int i = 0; i < SkillData.smallRockNumber; i++) {
		DropRock(
		    middle + TavroUtils::RandomOnSphere(world->random.Range(SmallRockRandomSize.x, SmallRockRandomSize.y), true), true);
		co_await Seconds(world->random.Range(ShortestRockGap, LongestRockGap));
	}
}

void UpgradeSkillMeteorite::DropRock(Vec3 at, bool isSmall) {
	// One factor scales radius, particles and fire alike: with an explosionRadiusAdd of 0.5, a
	// radius of 2 m becomes 3 m and the particles grow by 1.5.
	float size = 1 + SkillData.explosionRadiusAdd;
	SceneObject* rock = isSmall
	    ? Explode(smallRockPrefab.Path(), at, SkillData.damageRatio * smallRockDamageRatio, SkillData.smallRockRadius * size)
	    : Explode(rockPrefab.Path(), at, SkillData.damageRatio, SkillData.explosionRadius * size);
	// There may be no rock, or one without this component; the fire below is lit all the same.
	if (auto* particles = rock ? rock->GetComponent<ParticleStartSizeChange>() : nullptr) particles->SetMultiplier(size);
	// At a size of 1.5 a small rock's fire gets 1.5 * 0.5 = 0.75.
	if (HasBranch(ItemEffectType::Meteorite_Branch03)) Ignite(at, isSmall ? size * SmallFlameSize : size);
}

/// The rock is on its way: its fire comes even when the skill goes meanwhile, but not when the room does.
void UpgradeSkillMeteorite::Ignite(Vec3 at, float size) {
	auto* room = EnemyContainer::Instance();
	if (!room) return;
	// Everything is captured by value and the skill itself not at all, since it may be gone when
	// the delay ends.
	auto ignite = [at, size, path = flameAreaPrefab.Path(), data = ShotData(DamageType::Dot), numbers = SkillData] {
		Launch<BulletSkillDot>(path, {at}, data, [&](BulletSkillDot& fire) {
			fire.damageRatio = numbers.fireDamageRatio + numbers.fireDamageRatioAdd;
			fire.dotTime = numbers.fireDuration;
			fire.object->SetLocalScale(Vec3(size));
		});
	};
	world->After(room, flameAreaDelayTime, ignite);
}

// ---- Thunderbolt

Task UpgradeSkillThunderbolt::Volley() {
	std::vector<Ref<EnemyBase>> struck;
	for (int i = 0; i < SkillData.boltNumber; i++) {
		// Enemies may die or come under control between two bolts. They are dropped here so that
		// the random choice below can't pick them.
		std::erase_if(struck, [](auto& enemy) { return !enemy || !enemy->IsActive || enemy->IsControlled; });
		Ref<EnemyBase> target = NearestEnemy(SkillData.attackRadius, true, {struck.begin(), struck.end()});
		// When nobody new is in range, the bolt falls on someone already struck. With two enemies
		// and five bolts, the first two hit one each and the other three fall at random. With
		// nobody left at all, the volley ends early.
		if (!target) target = TavroUtils::RandomList(struck);
		if (!target) co_return;
		struck.push_back(target);
		const auto& bolt = HasBranch(ItemEffectType::Thunderbolt_Branch01) ? superSkillBullet : skillBullet;
		Explode(bolt.Path(), target->object->Position(), SkillData.damageRatio,
		    SkillData.explosionRadius * (1 + SkillData.explosionRadiusAdd));
		co_await Seconds(ThunderboltGap);
	}
}

// ---- Frost

void UpgradeSkillFrost::InitSkill() {
	TimedSkill::InitSkill();
	iceWeapon->searchRange = iceBulletFollowRange;
	iceWeapon->damageTags = damageTags;
	// Runs for each hit of a shard, perhaps after the skill has gone, hence the Ref.
	iceWeapon->OnHitCallback = [self = Ref(this)](Vec3 at) {
		if (self)
			Scatter(*self->smallIceWeapon, at, self->SkillData.smallIceBulletCount, self->SkillData.smallIceBulletDamageRatio);
	};
	// Several shards may hit in quick succession, and a cooldown could hold back the splinters of
	// the later ones.
	smallIceWeapon->cooldown = 0;
	smallIceWeapon->searchRange = smallIceBulletFollowRange;
	smallIceWeapon->damageTags = smallIceBulletDamageTags;
}

void UpgradeSkillFrost::Fire() {
	EnemyBase* target = NearestEnemy(SkillData.attackRadius, false);
	if (!target) return;
	Pose from{object->Position(), LookRotation(target->object->Position() - object->Position())};
	auto* bolt = Launch<BulletSkillCollider>(frostGo.Path(), from, ShotData(DamageType::Melee),
	    [this](BulletBase& shot) { shot.damageRatio = SkillData.damageRatio; });
	PlayUseFeedback();
	// With a count of 0 no callback is set, and the bolt's hits scatter nothing.
	if (!bolt || SkillData.iceBulletCount <= 0) return;
	bolt->OnHitCallBack = [self = Ref(this), bolt = Ref(bolt)](Vec3 at) {
		if (self) Scatter(*self->iceWeapon, at, self->SkillData.iceBulletCount, self->SkillData.iceBulletDamageRatio);
		// Clearing the callback may destroy its captures, self and bolt, so nothing that uses them
		// may follow.
		if (bolt) bolt->OnHitCallBack = nullptr; // only its first hit
	};
}

void UpgradeSkillFrost::Scatter(SmallRangeWeapon& weapon, Vec3 from, int count, float damageRatio) {
	// A count of 0 means that there is nothing to scatter, so the weapon isn't even moved.
	if (count <= 0 || !weapon.IsActive()) return;
	// Hits near the floor are raised to 1 m, so that the shards don't start in the ground: a y of
	// 0.2 becomes 1, a y of 1.5 stays.
	weapon.object->SetPosition({from.x, std::max(from.y, LowestShard), from.z});
	weapon.bulletNumber = count;
	AttackWith(weapon, damageRatio);
}

void BulletSkillWave::UpdateBulletMove(float dt) {
	BulletSkillCollider::UpdateBulletMove(dt);
	// Adds a step along the object's own heading after the base class has done its part: at a
	// speed of 10, a dt of 0.02 s gives 0.2 m.
	Step(object->Forward() * (realSpeed_ * dt));
}
