/*
 * Handles companions from the first touch to walking behind the player. A touch goes through
 * Rescue to Follow, which marks it as following, and then to TriggerFollow for what a rescue
 * brings. An unarmed one is moved along the trail by MoveTo or along a fixed route by a tween;
 * WalkTo steers an armed one, with its agent on a floor and straight through space elsewhere.
 * Weapon, scale tween and `mayWalk_` depend on each other, so Equip and Disarm have to be used as
 * a pair.
 */
#include "game/actors/companions/HostageBase.h"

#include "engine/anim/Animator.h"
#include "engine/nav/Navigation.h"
#include "engine/physics/Collider.h"
#include "game/actors/companions/HostageSlime.h"
#include "game/core/GameApplication.h"
#include "game/core/ResMgr.h"
#include "game/core/sound/Sound2D.h"
#include "game/core/util/TavroUtils.h"
#include "game/enemies/PatrolPath.h"

using namespace GameConstant;

REGISTER_COMPONENT(HostageBase)
REGISTER_COMPONENT(HostageBuildingWorker)
REGISTER_COMPONENT(ArmedHostage)

namespace {
constexpr float TrailSlack = 0.2f; // m
constexpr float RouteSpeed = 5; // m/s
constexpr float ArmedScale = 1.3f;
constexpr float ThrowHeight = 2.5f, ThrowHalfTime = 0.25f; // m, s: of a weapon on its way to the hand
constexpr float FloorReach = 3; // m from a point within which a floor leads to it
constexpr float LeftBehind = 10; // m
constexpr float HurrySpeed = 16; // m/s
} // namespace

HostageBase* HostageBase::LoadFollowHostage(HostageType type, Vec3 position, int level) {
	// In the order of HostageType: buildingWorker, normal, son. A new member needs its name at the
	// same place.
	static constexpr PerMember<HostageType, const char*> names({"HostageBuildingWorker", "HostageSlime", "SonSlime"});
	SceneObject* made =
	    World::Current()->Instantiate(std::string("Prefabs/AllItem/Hostage/") + names[type], {.pose = Pose{position}});
	auto* companion = made ? made->GetComponent<HostageBase>() : nullptr;
	if (!companion) return nullptr;
	// Only Follow, not Rescue: TriggerFollow would treat it as newly saved.
	companion->Follow();
	if (auto* slime = SceneObject::As<HostageSlime>(companion)) slime->SetSlimeLevel(level);
	return companion;
}

void HostageBase::OnTriggerStay(Collider& other) {
	// CanClick comes last, so it is asked only about a touch that would rescue. All companions
	// share its key.
	if (IsFollow || isLocked_ || other.object->Layer() != LayerMask_Player || !TavroUtils::CanClick("hostageSlime", 0.1f)) return;
	Rescue();
}

void HostageBase::Rescue() {
	GameApplication::Instance()->TapticImpact(VTApplication::TapticImpactType::Medium);
	Sound2D::PlayEffect("Audio/hostage");
	// Has to come before TriggerFollow, which may take a slime out of the party again that Follow
	// has just put in.
	Follow();
	TriggerFollow();
}

void HostageBase::ShowMoving(bool moving) {
	if (animator) animator->SetBool(AniHashMoving, moving);
}

void HostageBase::MoveTo(Vec3 targetPos) {
	Vec3 here = object->Position();
	float distance = Distance(here, targetPos);
	ShowMoving(distance >= TrailSlack);
	if (distance < TrailSlack) return;
	// A point straight above or below leaves no direction to look in, so the old heading stays.
	if (Vec3 way = Flat(targetPos - here); way != Vec3(0)) object->SetRotation(LookRotation(way));
	// The share of the way grows up to 1 m and is constant beyond. At a step of 0.02 s, 3 m away
	// it moves 0.04 of that, 0.12 m; 0.5 m away only 0.02, or 0.01 m. So it catches up fast and
	// settles softly.
	object->SetPosition(Lerp(here, targetPos, Clamp01(std::min(distance, 1.0f) * world->time.physicsStep * 2)));
}

void HostageBase::MoveWithPatrol(PatrolPath* patrolPath, float delayTime) {
	if (!patrolPath || !patrolPath->NodeCount()) return world->Destroy(object);
	std::vector<Vec3> way = patrolPath->GetPathList();
	// The way to the first node counts too: 3 m to it and a route of 12 m take 3 s at RouteSpeed.
	float length = Distance(object->Position(), way.front()) + patrolPath->GetTotalDistance();
	ResMgr::InstantiatePrefab("Effect/Prefabs/swallow_point_loop", object, [](SceneObject* glow) {
		if (glow) glow->SetLocalScale(Vec3(0.5f));
	});
	// Faces the step that was really made, from the position it remembers between calls, so it
	// needs to know nothing of the path.
	auto faceAlong = [this, last = object->Position()]() mutable {
		Vec3 step = Flat(object->Position() - std::exchange(last, object->Position()));
		if (step != Vec3(0)) object->SetRotation(LookRotation(step));
		ShowMoving(true);
	};
	world->tweens.Path(object, way, length / RouteSpeed)
	    .Delay(delayTime)
	    .Ease(Ease::Linear)
	    .OnUpdate(faceAlong)
	    .OnComplete([this] { world->Destroy(object); });
}

void HostageBuildingWorker::MoveToExitDoor(PatrolPath* path) {
	// Only the first call starts the walk. The flag also keeps a touch on the way out from
	// rescuing it.
	if (!std::exchange(IsFollow, true)) MoveWithPatrol(path, 0);
}

// ---- With a weapon

void ArmedHostage::OnCreate() {
	navMeshAgent->SetEnabled(false);
	navMeshAgent->speed = normalSpeed;
	navMeshAgent->acceleration = acceleration;
}

float ArmedHostage::OwnScale() const { return weapon_ ? ArmedScale : 1; }
void ArmedHostage::ScaleTo(float scale) {
	// Two tweens on one scale would work against each other, so the older one ends first.
	scaling_.Kill();
	scaling_ = world->tweens.Scale(object, scale, 0.5f);
}

SmallWeaponBase* ArmedHostage::Equip(LootObject kind, int level, Vec3 from, SceneObject& hand, Quat turn) {
	// The old weapon goes before the new one is loaded: when there is no template, the companion
	// ends up with empty hands, not with its old weapon.
	world->Destroy(Disarm());
	SceneObject* made = world->Instantiate(SmallWeaponBase::PathOf(ToText(kind), level), {&hand, Pose{from}});
	weapon_ = made ? made->GetComponent<SmallWeaponBase>() : nullptr;
	if (!weapon_) return nullptr;
	lootObject = kind;
	WeaponLevel = weapon_->WeaponLevel = level;
	NormalFollow = false;
	made->SetLocalRotation(turn);
	// The middle of the way, raised, and then put into the hand's space, where the tweens below
	// run. From height 0 to a hand at 1 m, the top lies at 3 m.
	Vec3 top = hand.ToLocal(Lerp(from, hand.Position(), 0.5f) + Up * ThrowHeight);
	Tweens& tweens = world->tweens;
	// A hand scaled to zero has no usable local space; the weapon then goes straight to the hand's
	// origin.
	tweens.Sequence(made)
	    .Append(tweens.LocalMove(made, hand.WorldScale().x > 0 ? top : Vec3(0), ThrowHalfTime).Ease(Ease::Linear))
	    .Append(tweens.LocalMove(made, Vec3(0), ThrowHalfTime).Ease(Ease::Linear))
	    .OnComplete([this] {
		    if (!mayWalk_) return; // it is out of sight, and grows when it comes back
		    scaling_.Kill();
		    // Set outright, since the killed tween may have stopped anywhere and the punch should
		    // swing around the armed size.
		    object->SetLocalScale(Vec3(ArmedScale));
		    scaling_ = world->tweens.PunchScale(object, Vec3(0.5f), 1);
	    });
	Sound2D::PlayEffect("Audio/equip");
	return weapon_;
}

SceneObject* ArmedHostage::Disarm() {
	lootObject = LootObject::None;
	WeaponLevel = 0;
	target_.Drop();
	SmallWeaponBase* weapon = std::exchange(weapon_, nullptr);
	if (!weapon) return nullptr;
	weapon->SetEnabled(false);
	// Ends a flight that is still under way, whose last act would give the armed size to a
	// companion without a weapon.
	world->tweens.Kill(weapon->object);
	return weapon->object;
}

void ArmedHostage::PlacePos(Vec3 pos) {
	navMeshAgent->SetEnabled(false); // the next step finds the floor there
	object->SetPosition(pos);
}
void ArmedHostage::SetNavmeshEnable(bool enable) {
	// Enabling is only a permission: the agent stays off until WalkTo has found a floor under it.
	mayWalk_ = enable;
	navMeshAgent->SetEnabled(false);
}

void ArmedHostage::WalkTo(Vec3 point, float stoppingDistance, float dt) {
	if (!mayWalk_) return;
	Navigation& floors = world->Get<Navigation>();
	Vec3 here = object->Position(), goal = point, foothold;
	// The agent takes over only with a floor within 3 m of the point, less than 10 m to go, and a
	// floor within 0.4 m of where it stands. `foothold` itself isn't used, just whether there is
	// one. At 12 m it hurries, 0.32 m per step of 0.02 s, until the distance falls below 10 m.
	bool hasWay = floors.NearestPoint(point, FloorReach, &goal) && FlatDistance(here, goal) < LeftBehind &&
	    floors.NearestPoint(here, TrailSlack * 2, &foothold);
	navMeshAgent->SetEnabled(hasWay);
	if (!hasWay) {
		Vec3 way = Flat(goal - here);
		if (glm::length(way) > TrailSlack && !target_.Get()) object->SetRotation(LookRotation(way));
		object->SetPosition(MoveTowards(here, goal, HurrySpeed * dt));
		return ShowMoving(glm::length(way) > TrailSlack);
	}
	// With a target, its heading belongs to the aiming and the agent mustn't turn it.
	navMeshAgent->updateRotation = !target_.Get();
	navMeshAgent->stoppingDistance = stoppingDistance;
	// This runs again and again with a goal that drifts; a new route is asked for only when it has
	// moved by more than 0.2 m.
	if (!navMeshAgent->HasPath() || Distance(navMeshAgent->Destination(), goal) > TrailSlack) navMeshAgent->SetDestination(goal);
	ShowMoving(glm::length(navMeshAgent->Velocity()) > 0.5f);
}
