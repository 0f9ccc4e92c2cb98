/*
 * Finds a spot for something to be built, rains shots on a rectangle, and keeps a gun on the
 * party's trail turned to an enemy. Begin clears a TrailingGun's target and sets its place in
 * line, and each Aim then picks the target anew.
 */
#include "game/skills/items/SkillParts.h"

#include "engine/nav/Navigation.h"
#include "game/actors/PlayerContainer.h"
#include "game/core/util/TavroUtils.h"
#include "game/enemies/EnemyBase.h"
#include "game/enemies/EnemyContainer.h"
#include "game/weapons/shots/BulletBase.h"
#include "game/weapons/small/SmallWeapons.h"

static constexpr float SiteSearchRadius = 50; // m within which a site moves onto the floor
static constexpr float RainAhead = 10; // m from the place to the rectangle's middle

Vec3 BuildingSiteNear(const SceneObject& builder) {
	Vec3 site = Flat(builder.Position() + TavroUtils::RandomOnSphere(SiteDistance, true));
	builder.world->Get<Navigation>().NearestPoint(site, SiteSearchRadius, &site);
	return site;
}

void ArrowRain::Drop(Vec3 place, BulletData data) const {
	for (int i = 0; i < arrowNumber; i++) {
		Vec3 spot = TavroUtils::RandomOnRectangle(arrowDropRect.x, arrowDropRect.y);
		// With the default scale of 0.5, a shot meant for 4 m east of the middle starts 2 m east,
		// so the rain widens as it falls.
		Vec3 start = place + startOffset + Vec3(spot.x * startOffsetScaleX, 0, 0);
		// The data is this method's own copy, so a new target for each shot doesn't reach the
		// caller.
		data.targetPoint = place + spot + Forward * RainAhead;
		BulletBase::Launch(arrowBulletGo, {start, LookRotation(data.targetPoint + Up * aimHeight - start)}, true, data);
	}
}

void TrailingGun::Begin(SceneObject& gun, int place) {
	target_ = nullptr;
	glider_.place = place;
	if (auto* party = PlayerContainer::Instance()) gun.SetPosition(party->GetSkillFollowPos());
}

void TrailingGun::Aim(SceneObject& gun, const SmallWeaponBase& weapon, float degrees) {
	auto* room = EnemyContainer::Instance();
	EnemyBase* target = room ? room->GetNearestTarget(gun.Position(), weapon.searchRange) : nullptr;
	// With no room or no enemy found this drops the earlier target, and HasTarget turns false.
	target_ = target ? target->object : nullptr;
	glider_.Turn(gun, target_, degrees);
}
