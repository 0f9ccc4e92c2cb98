/*
 * Runs one pooled dropping from its pop out to its return to the pool. Place fetches and positions
 * it, and Begin resets what its last use left and rolls for gold. After that its age decides: for
 * a moment it cannot be touched, then it can be trodden flat or eaten, with the right item it
 * flies to the player, and at the end it shrinks away.
 */
#include "game/flow/loot/DeadShit.h"

#include "engine/physics/Body.h"
#include "engine/physics/Collider.h"
#include "engine/render/MeshShape.h"
#include "game/actors/PlayerContainer.h"
#include "game/core/PoolManager.h"
#include "game/core/util/TavroUtils.h"
#include "game/effects/DeadRagdoll.h"
#include "game/enemies/EnemyBase.h"
#include "game/enemies/EnemyContainer.h"
#include "game/flow/loot/Pickups.h"
#include "game/run/rules/PlayerGameState.h"

using namespace GameConstant;

REGISTER_COMPONENT(DeadShit)

static constexpr float DroppingTime = 5; // s of possession
static constexpr float DroppingSpeed = 30; // m/s when it comes by itself
static constexpr float DroppingFade = 1.1f; // s

void DeadShit::Place(int shitType, const Pose& at, Vec3 scale) {
	auto* room = EnemyContainer::Instance();
	if (!room) return;
	SceneObject* made =
	    PoolManager::CreatePool(std::string("Prefabs/AllItem/DeadEnemy/Dead_Shit") + (shitType ? "2" : ""), room->object);
	auto* dropping = made ? made->GetComponent<DeadShit>() : nullptr;
	if (!dropping) return;
	// Pose and scale come before Begin, which pushes the body off from there and, for a golden
	// one, replaces the scale.
	made->SetPose(at);
	made->SetLocalScale(scale);
	dropping->Begin();
}

void DeadShit::Begin() {
	Random& random = world->random;
	age_ = 0;
	isHiding_ = false;
	isAutoShitEat_ = TheRun().HaveEffect(ItemEffectType::AutoShitEat);
	SetFlat(false);
	// The chance is rolled only when the run has the effect; goldNum_ stays 0 otherwise, and Eat
	// takes that as no gold.
	bool isGold = TheRun().HaveEffect(ItemEffectType::GoldShit) && random.Chance(goldShitRatio);
	goldNum_ = isGold ? random.Inclusive(goldShitRange.x, goldShitRange.y) : 0;
	// The size shows the worth: with 20 to 60 gold and scales 1 to 1.25, 40 gold gives 1.125.
	if (isGold)
		object->SetLocalScale(Vec3(TavroUtils::Remap(
		    float(goldNum_), float(goldShitRange.x), float(goldShitRange.y), goldShitScale.x, goldShitScale.y)));
	for (MeshShape* mesh : shitMeshList)
		if (mesh) mesh->material = isGold ? goldShitMat : normalShitMat;
	if (TheRun().HaveEffect(ItemEffectType::Fresh)) fresh_ = world->Instantiate(FreshGo, {object});
	// The height is made positive, so the push does not drive it into the ground.
	Vec3 way = random.OnSphere();
	// Hiding made the body kinematic; without this a reused one would not move.
	rb->SetKinematic(false);
	rb->SetVelocity(Vec3(0));
	rb->AddImpulse(Vec3(way.x, std::abs(way.y), way.z) * 60.0f + Up * random.Range(0, 180));
}

void DeadShit::SetFlat(bool flat) {
	fullShit->SetActive(!flat);
	flatShit->SetActive(flat);
}

void DeadShit::OnUpdate(float dt) {
	if (isHiding_) return;
	// With the defaults it lies for 0.5 + 7 = 7.5 s before it starts to shrink.
	if ((age_ += dt) >= enableDelayTime + autoHideTime) {
		// Stops this update and makes IsEdible false, so it cannot be eaten during the fade, when
		// its return to the pool is already on the way.
		isHiding_ = true;
		rb->SetKinematic(true);
		world->tweens.Scale(object, 0.01f, DroppingFade).Ease(Ease::InBack).OnComplete([this] {
			PoolManager::RecycleObj(object);
		});
	} else if (SceneObject* body = IsComing() ? PlayerContainer::Steered() : nullptr) {
		rb->SetVelocity(Normalized(body->Position() - object->Position()) * DroppingSpeed);
	}
}

void DeadShit::OnTriggerEnter(Collider& other) {
	if (!IsEdible()) return;
	if (other.object->Layer() == LayerMask_Player) return Eat();
	// A flat one is ignored, so one dropping trips one enemy at most.
	if (other.object->Layer() != LayerMask_Enemy || flatShit->IsActiveSelf()) return;
	SetFlat(true);
	if (auto* enemy = other.object->GetComponent<EnemyBase>()) enemy->StepOnShit();
}

void DeadShit::OnTriggerStay(Collider& other) {
	// Entering counts once and may have come before it was edible. A player who has stood in it
	// since then gets it here, once it comes by itself.
	if (IsEdible() && IsComing() && other.object->Layer() == LayerMask_Player) Eat();
}

void DeadShit::Eat() {
	TheRun().TriggerCondition(ConditionType::OnEatShit, 0);
	// The test for type 0 keeps a dropping of another type from leaving one in its turn.
	if (ShitType == 0 && TheRun().HaveEffect(ItemEffectType::Continence)) DeadRagdoll::CreateDeadShit2(object, Vec3(1));
	if (goldNum_) GainRes(ResType::Gold, goldNum_);
	GainPossessionTime(DroppingTime);
	PoolManager::RecycleObj(object);
}
