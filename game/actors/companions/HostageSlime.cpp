#include "game/actors/companions/HostageSlime.h"

#include "engine/anim/Animator.h"
#include "game/actors/PlayerContainer.h"
#include "game/actors/companions/PlayerFollowGroup.h"
#include "game/core/ResMgr.h"
#include "game/effects/PlaceEffect.h"
#include "game/enemies/PatrolPath.h"

REGISTER_COMPONENT(HostageBase)
REGISTER_COMPONENT(PlayerFollowGroup)
REGISTER_COMPONENT(HostageSlime)

Vec3 PlayerFollowGroup::GetPos(int index) const {
	auto& places = object->Children();
	return index >= 0 && index < int(places.size()) ? places[size_t(index)]->Position() : object->Position();
}

void HostageBase::LoadFollowHostage(HostageType type, Vec3 at, int level, GameConstant::LootObject) {
	auto* party = PlayerContainer::Instance();
	if (!party) return;
	ResMgr::InstantiatePrefab("Prefabs/AllItem/Hostage/HostageSlime", party->object, [=, party = Ref(party)](SceneObject* made) {
		auto* slime = made ? made->GetInChildren<HostageSlime>(true) : nullptr;
		if (!slime || !party) return;
		slime->hostageType = type;
		slime->SlimeLevel = level;
		slime->IsFollow = true;
		slime->PlaceTo(at);
		party->AddFollower(slime);
	});
}

void HostageBase::ShowHelpFace() {
	if (helpFace) helpFace->SetActive(true);
}
void HostageBase::HideFace() {
	if (helpFace) helpFace->SetActive(false);
}

void HostageBase::MoveTo(Vec3 point) {
	Vec3 way = Flat(point - object->Position());
	if (glm::length(way) < 0.05f) return;
	object->SetRotation(RotateTowards(object->Rotation(), LookRotation(way), 12));
	object->SetPosition(MoveTowards(object->Position(), point, moveSpeed * world->time.physicsStep));
}

void HostageBase::MoveWithPatrol(PatrolPath* path, float delay) {
	if (!path) return world->Destroy(object);
	std::vector<Vec3> way = path->GetPathList();
	float seconds =
	    (Distance(object->Position(), way.empty() ? object->Position() : way.front()) + path->GetTotalDistance()) / moveSpeed;
	world->tweens.Path(object, way, seconds).Delay(delay).Ease(Ease::Linear).OnComplete([this] { world->Destroy(object); });
}

void HostageSlime::PartnerShield() {
	PlaceEffect("Effect/Prefabs/SlimeDeadBlood", object->Position());
	world->Destroy(object);
}
