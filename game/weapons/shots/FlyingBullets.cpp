/*
 * Moves straight shots, thrown things and hurled enemies, and settles what their hits do. Shots
 * and thrown things use the base's flight: they turn, step and strike what the sweep finds, and a
 * thrown thing either explodes or sticks. Hurled enemies go another way: the component sits on the
 * enemy's own object, a physics Body carries him, and OnPhysicsStep or a collision ends the throw
 * through ActiveEnemy. There body_ tells whether the throw still runs, and floor_ holds the last
 * point of the floor beneath him.
 */
#include "game/weapons/shots/FlyingBullets.h"

#include <algorithm>

#include "engine/core/ScratchList.h"
#include "engine/nav/Navigation.h"
#include "engine/physics/Body.h"
#include "engine/physics/Physics.h"
#include "game/actors/rules/RoleTypeSO.h"
#include "game/data/GameData.h"
#include "game/enemies/EnemyBase.h"
#include "game/weapons/arms/Ramming.h"
#include "game/weapons/shots/GroundAreas.h"

using namespace GameConstant;

REGISTER_COMPONENT(BulletM1911)
REGISTER_COMPONENT(BulletThrowBase)
REGISTER_COMPONENT(BulletThrowDagger)
REGISTER_COMPONENT(BulletThrowEnemy)
REGISTER_COMPONENT(BulletThrowUpEnemy)

namespace {
constexpr float ShortestThrow = 0.05f; // s
constexpr float StuckTime = 2; // s
constexpr float BlastEffectWidth = 4; // m

// Hurled enemies
constexpr float HurlSpeed = 30, HurlLift = 5, TossSpeed = 20, HarmlessSpeed = 2; // m/s
constexpr float HurlDrag = 0.8f, HurlAngularDrag = 0.1f;
constexpr float EarliestRest = 1, LatestTurn = 1.5f, LongestToss = 5; // s
constexpr float RestingSpeed = 0.3f, RestingHeight = 0.8f, FloorSearch = 3; // m/s, m, m
constexpr float FallingSpeed = -1; // m/s
constexpr float Dive = 40; // m/s²
} // namespace

void BulletM1911::UpdateBulletMove(float dt) {
	// The base works out realSpeed_ first, and homing turns the shot before the step, because the
	// sweep looks back along the new heading.
	BulletBase::UpdateBulletMove(dt);
	if (mBulletData.IsFollow) homing_.Step(*this, dt);
	Step(object->Forward() * (realSpeed_ * dt));
}

void BulletM1911::OnPierced(ActorBase& actor) {
	homing_.Struck(actor);
	// In a race the attacker is told whom his shot struck, if he is a racer.
	if (GameData::CurrentGameType() != GameType::Race || !mBulletData.attacker) return;
	if (auto* racer = mBulletData.attacker->GetComponent<IRacer>()) racer->Shot(*actor.object);
}

// ---- Thrown things

void BulletThrowBase::InitSub() {
	isStuck_ = false;
	fall_ = gravity;
	if (!mBulletData.isForceToTarget) return;
	Vec3 way = mBulletData.targetPoint - object->Position();
	// The shortest time keeps the division sound when the target is straight below or the speed is
	// 0.
	float time = startSpeed > 0 ? std::max(glm::length(Flat(way)) / startSpeed, ShortestThrow) : ShortestThrow;
	startVelocity_ = Flat(way) / time;
	// The throw starts level and the fall is chosen to meet the target. At 10 m/s, a target 10 m
	// away and 1.5 m lower takes 1 s and a fall of -3 m/s², which sinks 1.5 m in that time.
	fall_ = 2 * way.y / (time * time);
}

void BulletThrowBase::UpdateBulletMove(float dt) { StepOnArc(fall_, dt); }

void BulletThrowBase::CheckHit(float moveDistance) {
	ScratchList<RayHit> hits(*world);
	if (!StopAtContact(bulletRadius, moveDistance, hits.items)) return;
	int flight = Flight();
	Explodes() ? Explode() : Stick(hits.items);
	// When the hit has ended this flight, the shot is already in the pool or on its next one, and
	// must not be spent again.
	if (flight == Flight()) OnHitDestroy(isStuck_ ? StuckTime : SpentTime);
}

void BulletThrowBase::Explode() {
	Explosion blast = CreateExplosion();
	blast.pushesInwards = true;
	blast.effect = mExplosionEffect;
	// A range of 8 m doubles the effect.
	blast.effectScale = mBulletData.groundEffectRange / BlastEffectWidth;
	// The area first: the blast may end the room, and take this shot out of it.
	if (SceneObject* area =
	        mGroundEffect.empty() ? nullptr : world->Instantiate(mGroundEffect, {object->Parent(), Pose{Flat(blast.center)}}))
		if (auto* ground = area->GetComponent<GroundEffectBase>()) ground->InitByBulletData(mBulletData);
	blast.GoOff();
}

void BulletThrowBase::Stick(const std::vector<RayHit>& hits) {
	isStuck_ = true;
	stuckIn_ = hits.front().collider->object;
	// Kept in the space of what it sticks in; OnUpdate turns it back into a world pose, so the
	// shot moves and turns along.
	stuckAt_ = {stuckIn_->ToLocal(object->Position()), glm::conjugate(stuckIn_->Rotation()) * object->Rotation()};
	for (int flight = Flight(); const RayHit& hit : hits) {
		if (flight != Flight()) return; // a hit ended the room, and the shot with it
		// The hits come nearest first, so an actor behind the scenery isn't struck.
		if (!IsActorLayer(hit.collider->object->Layer())) return HitWallEffect(hit);
		ActorBase* actor = hit.collider->IsActive() ? FindReceiver(*hit.collider) : nullptr;
		// An actor with several colliders on the way is struck once.
		if (actor && struck_.PassOnce(*actor)) Hit(*actor, hit);
	}
}
void BulletThrowBase::Hit(ActorBase& actor, const RayHit& hit) { Strike(actor, hit, DamageType::Bullet); }

/// It follows what it sticks in without becoming its child: both go back to their pools at their own time.
void BulletThrowBase::OnUpdate(float dt) {
	if (!isStuck_) return BulletBase::OnUpdate(dt);
	// What it stuck in may vanish before StuckTime is over, and the shot then goes at once.
	if (!stuckIn_ || !stuckIn_->IsActive()) return EndFlight();
	object->SetPose({stuckIn_->ToWorld(stuckAt_.position), stuckIn_->Rotation() * stuckAt_.rotation});
	BulletBase::OnUpdate(dt);
}

void BulletThrowDagger::Hit(ActorBase& actor, const RayHit& hit) {
	if (IsStopHit(actor)) return;
	BulletThrowBase::Hit(actor, hit);
	// The blow may have taken him out of play, and then no wound is left on him.
	if (!actor.IsActive()) return;
	std::string blood = RoleTypeSO::Instance()->GetBlood(actor.roleType);
	SceneObject* wound = world->Instantiate(blood, {hit.collider->object, Pose{hit.point}});
	if (auto* dot = wound ? wound->GetComponent<DotBase>() : nullptr) dot->StartEffect(&actor, IsPlayerWeapon);
}

// ---- Hurled enemies

Vec3 BulletThrowEnemy::LaunchVelocity(Vec3 lookAt) const { return lookAt * HurlSpeed + Up * HurlLift; }

void BulletThrowEnemy::InitBullet(bool isPlayerWeapon, Vec3 lookAt, const BulletData& data) {
	// The base's InitBullet isn't called, so isInit_ stays unset: the base neither moves him nor
	// gives him back to the pool.
	IsPlayerWeapon = isPlayerWeapon;
	ActiveLayerMask = isPlayerWeapon ? mFromPlayerLayerMask : mFromEnemyLayerMask;
	mBulletData = data;
	damage = data.damage;
	startVelocity_ = LaunchVelocity(lookAt);
	body_ = object->AddComponent<Body>();
	body_->drag = HurlDrag;
	body_->angularDrag = HurlAngularDrag;
	body_->AddVelocity(startVelocity_);
	// From where the thrower stands, for his hand may reach over a wall.
	Vec3 below = Flat((data.attacker ? data.attacker->object : object)->Position());
	if (world->Get<Navigation>().NearestPoint(below, FloorSearch, &below)) floor_ = below;
	KeepAboveFloor();
}

/// Where the floor ends he drops, however high he flies.
void BulletThrowEnemy::KeepAboveFloor() {
	if (!floor_) return;
	Vec3 here = object->Position();
	// The ray runs over the floor from the last point to the one beneath him. Where it is stopped
	// he keeps his height and his speed up or down, but loses what carried him sideways.
	if (!world->Get<Navigation>().Raycast(*floor_, {here.x, floor_->y, here.z}, &*floor_)) return;
	object->SetPosition({floor_->x, here.y, floor_->z});
	body_->SetVelocity(Up * body_->Velocity().y);
}

/// Taken out of play in mid-air, he goes back to the pool as he came from it.
void BulletThrowEnemy::OnDisable() {
	if (body_) world->Destroy(std::exchange(body_, nullptr));
	world->Destroy(this);
}

void BulletThrowEnemy::OnPhysicsStep(float dt) {
	if (!body_) return;
	if (auto* agent = object->GetInChildren<NavAgent>()) agent->SetEnabled(false); // his brain would walk him off in mid-air
	time_ += dt;
	// Kept for OnCollisionEnter, where the impact may already have slowed the body.
	speed_ = glm::length(body_->Velocity());
	KeepAboveFloor();
	bool lies = body_->IsSleeping() || (speed_ < RestingSpeed && floor_ && object->Position().y < floor_->y + RestingHeight);
	// Slowness counts only after 1 s, so a slow moment early in the throw doesn't end it. After 5
	// s it ends in any case, lest he stay helpless where he can't come to rest.
	if ((time_ > EarliestRest && lies) || time_ > LongestToss) ActiveEnemy();
}

void BulletThrowEnemy::OnCollisionEnter(const Collision& hit) {
	if (!body_ || hit.other->object->Layer() != LayerMask_Player) return;
	// Slower than 2 m/s he does no harm, but the touch still ends the throw.
	if (ActorBase* actor = FindReceiver(*hit.other); actor && speed_ > HarmlessSpeed) {
		DamageInfo d = CreateDamageInfoBase();
		d.dmg = damage;
		d.hitPoint = hit.point;
		d.direction = hit.normal;
		d.damageType = DamageType::Bullet;
		actor->TakeDamage(std::move(d));
	}
	ActiveEnemy();
}

void BulletThrowEnemy::ActiveEnemy() {
	// Taken out first, so that a second call, or OnDisable after it, finds nothing left to end.
	Body* body = std::exchange(body_, nullptr);
	if (!body) return;
	body->SetKinematic(true);
	if (floor_) object->SetPosition(*floor_);
	object->SetRotation(Euler({0, EulerOf(object->Rotation()).y, 0})); // on his feet, however he tumbled
	if (auto* enemy = object->GetInChildren<EnemyBase>(true)) enemy->SpawnEnemyActive();
	world->Destroy(body);
	world->Destroy(this);
}

Vec3 BulletThrowUpEnemy::LaunchVelocity(Vec3 lookAt) const { return lookAt * TossSpeed; }

void BulletThrowUpEnemy::OnPhysicsStep(float dt) {
	BulletThrowEnemy::OnPhysicsStep(dt);
	// The base's step may just have put him on his feet, and the body is gone then.
	if (!body_) return;
	object->SetLocalScale(Vec3(1));
	// Multiplied by the mass, the force gives 40 m/s² to light and heavy enemies alike. It sets in
	// once he falls faster than 1 m/s, or after 1.5 s.
	if (body_->Velocity().y < FallingSpeed || time_ > LatestTurn) body_->AddForce(-Up * Dive * body_->mass);
}
