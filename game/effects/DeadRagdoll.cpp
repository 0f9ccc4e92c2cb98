/*
 * Shows the remains of dead enemies, which come from a pool and go back to it. OnCreate collects
 * or builds the limbs once and notes their resting poses. Each death then either releases them to
 * physics through Fall or, with a toppleTime, tips the whole body over by a tween while it stays
 * kinematic. HideLater sinks the remains after a while, unless MakeRoom makes them Vanish sooner.
 * Both ways end with Reset before RecycleObj, so that the next death starts from an assembled
 * figure.
 */
#include "game/effects/DeadRagdoll.h"

#include <algorithm>

#include "engine/physics/Body.h"
#include "engine/physics/Collider.h"
#include "engine/render/MeshShape.h"
#include "game/core/PoolManager.h"
#include "game/core/util/TavroUtils.h"
#include "game/effects/Figure.h"
#include "game/effects/HurtEffect.h"
#include "game/enemies/EnemyContainer.h"
#include "game/flow/loot/DeadShit.h"

using namespace GameConstant;

REGISTER_COMPONENT(DeadRagdoll)

namespace {
constexpr float SinkTime = 1.1f; // s from sinking to the pool
constexpr float SinkDrag = 4, WholeSinkDrag = 1; // slow the fall through the floor
constexpr float ToppleAngle = 86, FlatAngle = 24; // degrees by which it falls over; a flying saucer only drops
constexpr float FlatShape = 0.7f; // height to width
constexpr float LimbDrag = 0.6f, TumbleSpeed = 7; // rad/s
constexpr float FastestRise = 8; // m/s: it comes down well below the camera
constexpr Color Ashen{0.27f, 0.26f, 0.28f}; // lifts the dark parts, so that the dead sink into the ground's brightness
constexpr size_t MostLying = 16; // more at once cost more than the whole fight
constexpr float VanishTime = 0.35f, VanishDepth = 1.6f; // s, m
const std::string Folder = "Prefabs/AllItem/DeadEnemy/Dead_";
} // namespace

void DeadRagdoll::Prepare(RoleType role) {
	std::string path = Folder + ToText(role);
	if (CurrentAssets().Exists(path)) PoolManager::CreatePoolAsync(path, nullptr, PoolManager::RecycleObj);
}

void DeadRagdoll::CreateDeadEnemy(RoleType role, const SceneObject* target, Vec3 force, Vec3 scale) {
	std::string path = Folder + ToText(role);
	if (!CurrentAssets().Exists(path)) return; // some leave nothing behind
	Pose pose{target->Position(), target->Rotation()};
	// Pose and scale are set before the blow, because Topple works out its edge from them. They
	// are captured by value, since the target may be gone when the pool delivers.
	PoolManager::CreatePoolAsync(path, nullptr, [=](SceneObject* made) {
		made->SetPose(pose);
		made->SetLocalScale(scale);
		if (auto* ragdoll = made->GetComponent<DeadRagdoll>()) ragdoll->DeadWithForce(force, true);
	});
}

void DeadRagdoll::CreateDeadShit(const SceneObject* target, Vec3 scale) {
	DeadShit::Place(0, {target->Position() + Up, target->Rotation()}, scale);
}
void DeadRagdoll::CreateDeadShit2(const SceneObject* target, Vec3 scale) {
	DeadShit::Place(1, {target->Position() + Up, target->Rotation()}, scale);
}

void DeadRagdoll::OnCreate() {
	if (bodyRbs.empty()) TakeFigureApart();
	std::erase(bodyRbs, nullptr);
	parts_.assign(bodyRbs.begin(), bodyRbs.end());
	if (mWeaponRb) parts_.push_back(mWeaponRb);
	// rest_ runs parallel to parts_, and Reset pairs them by index, so neither may be reordered or
	// shortened alone.
	for (auto& part : parts_) rest_.push_back({part->object->LocalPosition(), part->object->LocalRotation()});
	Reset();
}

void DeadRagdoll::TakeFigureApart() {
	SceneObject* figure = Figure::Of(*object);
	if (!figure) return;
	if (toppleTime > 0) {
		bodyRbs = {MakeLimb(MakeTrunk(*figure))};
		return;
	}
	for (MeshShape* mesh : figure->GetAllInChildren<MeshShape>(true)) {
		mesh->material = pallor;
		mesh->emission = Ashen;
	}
	SceneObject *weapon = figure->FindDeep("Weapon"), *head = figure->FindDeep("Head");
	// MakeTrunk gathers everything under the trunk, weapon and head included, so these two are
	// moved back out. Only then are the limbs measured, or the trunk's box would enclose the head
	// as well.
	SceneObject* trunk = MakeTrunk(*figure);
	for (SceneObject* loose : {weapon, head})
		if (loose) loose->SetParent(figure);
	mWeaponRb = MakeLimb(weapon);
	bodyRbs = {MakeLimb(trunk), MakeLimb(head)};
}

/// The trunk goes on as a limb of its own, so that all parts still belong to the figure and flash with it.
SceneObject* DeadRagdoll::MakeTrunk(SceneObject& figure) {
	SceneObject* trunk = world->Create("Trunk", &figure);
	// The loop needs a copy, because SetParent changes the list of children.
	for (SceneObject* part : std::vector(figure.Children()))
		if (part != trunk) part->SetParent(trunk);
	return trunk;
}

Body* DeadRagdoll::MakeLimb(SceneObject* part) {
	if (!part) return nullptr;
	Bounds extent = Figure::Extent(*part);
	if (extent.Size() == Vec3(0)) return nullptr;
	auto* limb = part->AddComponent<Body>();
	limb->mass = limbMass;
	limb->angularDrag = 1.5f;
	limb->bounciness = 0.3f;
	auto* box = part->AddComponent<BoxCollider>();
	box->SetCenter(extent.Center());
	box->SetSize(extent.Size() * 0.8f); // round shapes don't fill their box
	return limb;
}

void DeadRagdoll::DeadWithForce(Vec3 force, bool remove) {
	if (toppleTime > 0) return Topple(force);
	Fall(remove);
	// This axis lies flat and across the force, so the limbs tip over in the direction in which
	// they fly.
	Vec3 topple = glm::cross(Up, Normalized(Flat(force))) * TumbleSpeed;
	for (auto& limb : bodyRbs) {
		Vec3 blow = force + Up * world->random.Range(0, 2 * glm::length(force));
		// An impulse divided by the mass is a speed: a limb of 2 kg gets at most 16 N·s upwards,
		// however hard the blow.
		blow.y = std::min(blow.y, FastestRise * limb->mass);
		limb->AddImpulse(blow);
		limb->SetAngularVelocity(topple + world->random.OnSphere() * (TumbleSpeed / 2));
	}
	if (mWeaponRb) mWeaponRb->AddVelocity((Up + world->random.OnSphere()) * world->random.Range(2, 5));
}

/// Over the edge on which it stands, to the side: that is seen best. Slow motion doesn't hold it up.
void DeadRagdoll::Topple(Vec3 force) {
	if (auto* flash = GetComponent<HurtEffect>()) flash->Hurt();
	// Topple takes no `remove`: a toppled body goes in any case. toppleTime must end before
	// destroyTime does, or the tween would go on setting the pose of a body that HideLater has
	// released.
	hiding_ = Run(HideLater());
	if (bodyRbs.empty()) return;
	SceneObject* body = bodyRbs[0]->object;
	Bounds shape = Figure::Extent(*body);
	Vec3 size = shape.Size() * object->LocalScale(), from = body->Position();
	float width = std::min(size.x, size.z), side = force.x < 0 ? -1 : 1;
	// At a width of 2 m, anything lower than 1.4 m counts as flat. hover is the world height of
	// the underside.
	float most = size.y < FlatShape * width ? FlatAngle : ToppleAngle, hover = body->ToWorld({0, shape.min.y, 0}).y;
	Quat upright = body->Rotation();
	Vec3 edge = Flat(from) + Right * (side * width / 2) + Up * hover;
	world->tweens
	    .To(body, 0.0f, 1.0f, toppleTime,
	        [=](float done) {
		        Quat tilt = Euler({0, 0, -side * most * done});
		        // Turns the body about the edge and lowers it by hover on the way, so that the
		        // edge ends at height 0. With a force to the right, side is 1 and the negative
		        // angle tips the top to the right.
		        body->SetPose({edge + tilt * (from - edge) - Up * (hover * done), tilt * upright});
	        })
	    .Ease(Ease::OutBounce)
	    .Real();
}

void DeadRagdoll::DeadOnly(bool remove) {
	Fall(remove);
	for (auto& limb : bodyRbs) limb->AddImpulse((TavroUtils::GetRandomOffset(1, false) + Up) * world->random.Value());
}

void DeadRagdoll::Fall(bool remove) {
	for (auto& part : parts_) part->SetKinematic(false);
	if (auto* flash = GetComponent<HurtEffect>()) flash->Hurt();
	if (!remove) return;
	hiding_ = Run(HideLater());
	MakeRoom();
}

/// In a massacre the oldest go before their time.
void DeadRagdoll::MakeRoom() {
	struct Lying {
		std::vector<Ref<DeadRagdoll>> oldestFirst;
	};
	auto& all = world->Get<Lying>().oldestFirst;
	// Remains from the pool may still be listed from an earlier death; their old entry goes, so
	// that they count as the newest.
	std::erase_if(all, [this](auto& other) { return !other || other == this || !other->IsActive(); });
	all.push_back(this);
	if (all.size() <= MostLying) return;
	// Each call adds one entry, so sending one away is enough: the 17th makes the first go.
	all.front()->Vanish();
	all.erase(all.begin());
}

void DeadRagdoll::Vanish() {
	// Without this, HideLater would go on and recycle the same object a second time.
	world->tasks.Stop(hiding_);
	for (auto& part : parts_) {
		part->SetKinematic(true);
		part->object->SetLayer(LayerMask_Hidden);
	}
	world->tweens.Move(object, object->Position() - Up * VanishDepth, VanishTime).Ease(Ease::InQuad).OnComplete([this] {
		Reset();
		PoolManager::RecycleObj(object);
	});
}

Task DeadRagdoll::HideLater() {
	co_await Seconds(destroyTime);
	for (auto& part : parts_) {
		part->object->SetLayer(LayerMask_Hidden);
		part->drag = toppleTime > 0 ? WholeSinkDrag : SinkDrag;
		// A toppled body was kinematic until now, and limbs at rest may be asleep; neither would
		// sink by itself.
		part->SetKinematic(false);
		part->WakeUp();
	}
	co_await Seconds(SinkTime);
	Reset();
	PoolManager::RecycleObj(object);
}

void DeadRagdoll::Reset() {
	for (size_t i = 0; i < parts_.size(); i++) {
		// A topple that is still running would overwrite the resting pose set below.
		world->tweens.Kill(parts_[i]->object);
		parts_[i]->SetKinematic(true);
		parts_[i]->drag = LimbDrag;
		parts_[i]->object->SetLocalPosition(rest_[i].position);
		parts_[i]->object->SetLocalRotation(rest_[i].rotation);
		parts_[i]->object->SetLayer(LayerMask_Ragdoll);
	}
}
