#include "game/skills/items/SkillParts.h"

#include "engine/nav/Navigation.h"
#include "game/actors/PlayerContainer.h"
#include "game/core/util/Numbers.h"
#include "game/core/util/TavroUtils.h"
#include "game/enemies/EnemyBase.h"
#include "game/enemies/EnemyContainer.h"
#include "game/weapons/shots/BulletBase.h"
#include "game/weapons/small/SmallWeapons.h"

static constexpr float SiteSearchRadius = 50; // m within which a site moves onto the floor
static constexpr float RainAhead = 10; // m from the place to the rectangle's middle
static constexpr float TrailSlack = 0.1f; // m within which a trailing gun rests
static constexpr float TrailPull = 2; // share of its lag that it makes up in a second, for each metre of it

Vec3 BuildingSiteNear(const SceneObject& builder) {
	Vec3 site = Flat(builder.Position() + TavroUtils::RandomOnSphere(SiteDistance, true));
	builder.world->Get<Navigation>().NearestPoint(site, SiteSearchRadius, &site);
	return site;
}

void ArrowRain::Drop(Vec3 place, BulletData data) const {
	for (int i = 0; i < arrowNumber; i++) {
		Vec3 spot = TavroUtils::RandomOnRectangle(arrowDropRect.x, arrowDropRect.y);
		Vec3 start = place + startOffset + Vec3(spot.x * startOffsetScaleX, 0, 0);
		data.targetPoint = place + spot + Forward * RainAhead;
		BulletBase::Launch(arrowBulletGo, {start, LookRotation(data.targetPoint + Up * aimHeight - start)}, true, data);
	}
}

void TrailingGun::Begin(SceneObject& gun, int place) {
	target_ = nullptr;
	place_ = place;
	if (auto* party = PlayerContainer::Instance()) gun.SetPosition(party->GetSkillFollowPos());
}

void TrailingGun::Aim(SceneObject& gun, const SmallWeaponBase& weapon, float degrees) {
	auto* room = EnemyContainer::Instance();
	EnemyBase* target = room ? room->GetNearestTarget(gun.Position(), weapon.searchRange) : nullptr;
	target_ = target ? target->object : nullptr;
	if (Vec3 way = target ? Flat(target->object->Position() - gun.Position()) : Vec3(0); way != Vec3(0))
		targetRotation_ = LookRotation(way);
	gun.SetRotation(RotateTowards(gun.Rotation(), targetRotation_, degrees));
}

void TrailingGun::Follow(SceneObject& gun, float dt) {
	auto* party = PlayerContainer::Instance();
	if (!party) return;
	Vec3 way = party->GetSkillFollowPos(place_) - gun.Position();
	float lag = glm::length(way);
	if (lag < TrailSlack) return;
	if (!target_ && Flat(way) != Vec3(0)) targetRotation_ = LookRotation(Flat(way));
	gun.SetPosition(gun.Position() + way * Clamp01(lag * dt * TrailPull));
}
