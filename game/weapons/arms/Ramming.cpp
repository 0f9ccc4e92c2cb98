/*
 * Hurts by the body's own movement, in three ways. A landing in the holder's clip sets off an
 * explosion around the weapon. A ramming weapon has no swings: it keeps its hit box open each
 * frame while the holder is able to move, and passes contacts through struck_ to Strike. A
 * vehicle's crashes come from physics collisions and are sorted by layer into scenery, buildings
 * and enemies; an IRacer on the same object hears of buildings and enemies before they take the
 * damage.
 */
#include "game/weapons/arms/Ramming.h"

#include "engine/anim/Feedback.h"
#include "engine/physics/Collider.h"
#include "engine/render/Trail.h"
#include "game/actors/PlayerContainer.h"
#include "game/actors/PropHolder.h"
#include "game/core/sound/Sound2D.h"
#include "game/core/util/Numbers.h"
#include "game/core/util/TavroUtils.h"
#include "game/effects/Building.h"
#include "game/enemies/EnemyBase.h"
#include "game/weapons/arms/AttackEvents.h"

using namespace GameConstant;

REGISTER_COMPONENT(JumpWeaponBase)
REGISTER_COMPONENT(JumpAttackAnimationEvent)
REGISTER_COMPONENT(RammingWeapon)
REGISTER_COMPONENT(SmashAble)

namespace {
constexpr float SmashGap = 0.2f, SmashSoundGap = 0.05f; // real s
constexpr float SmashKnockBack = 1.5f; // m
} // namespace

// ---- Landing

void JumpWeaponBase::InitEvent(MeleeAttackAnimationEvent& relay) {
	MeleeWeaponBase::InitEvent(relay);
	relay.mJumpAttackEventCalled.Add(this, &JumpWeaponBase::JumpAttack);
}

void JumpWeaponBase::JumpAttack() {
	if (!holder_ || holder_->IsCantMove()) return;
	PlayAttackFeedback();
	Vec3 ground = Flat(object->Position());
	// The template has a radius of 1 m, so its scale is the radius itself: 3 gives an effect 3 m
	// wide to each side.
	if (SceneObject* shown = ShowEffect(mJumpExplosionEffect, {ExplosionParent ? ExplosionParent->Position() : ground}))
		shown->SetLocalScale(Vec3(ExplosionRadius));
	Explosion blow;
	blow.center = object->Position();
	blow.radius = ExplosionRadius;
	blow.hit = CreateDamageInfo(ExplosionDamage);
	blow.layers = IsPlayerWeapon || holder_->IsFriend ? mFromPlayerLayerMask : mFromEnemyLayerMask;
	// Adds his fellows to those he could reach already. The layer is a number and has to be
	// shifted into a mask.
	if (holder_->IsHypnotized) blow.layers |= 1u << LayerMask_Enemy;
	// The holder may be on a layer that the blow reaches, above all when hypnotized.
	blow.spares = [holder = holder_](const ActorBase& actor) { return &actor == holder; };
	blow.shakes = shakesCamera;
	blow.scattersRubble = true;
	blow.GoOff();
}

// ---- Rams

void RammingWeapon::OnEnable() {
	MeleeWeaponBase::OnEnable();
	// Disabling has closed the box and emptied struck_, so each later enabling repeats the start.
	// The first is left to OnStart itself.
	if (hasStarted_) OnStart();
}
void RammingWeapon::OnStart() {
	hasStarted_ = true;
	struck_.Clear();
	DelayUpdateProperty(0); // it strikes at once
	KeepOpen();
}
// Leaves out the base's update, and so its cooldown, automatic attacks and check for lost clips.
void RammingWeapon::OnUpdate(float) { KeepOpen(); }

void RammingWeapon::KeepOpen() {
	if (!mHitBox || !holder_) return;
	// Null for a holder who is no enemy; then being able to move is enough.
	auto* enemy = SceneObject::As<EnemyBase>(holder_.Get());
	mHitBox->SetEnabled(!holder_->IsCantMove() && (!enemy || (enemy->IsActive && !enemy->IsControlled)));
}

void RammingWeapon::UpdateAttributes() {
	MeleeWeaponBase::UpdateAttributes();
	if (!holder_) return;
	KnockBack = Prop(PropType::KnockBack, knockBack);
	// Zero counts as not set: a release attack then pushes as far as a normal one.
	if (SuperKnockBack == 0) SuperKnockBack = KnockBack;
}

void RammingWeapon::OnTriggerStay(Collider& other) {
	if (isContinueHurt && holder_ && IsOpen()) Touch(other);
}
void RammingWeapon::Touch(Collider& other) {
	ActorBase* actor = VictimOf(other);
	if (!actor && isContinueHurt) SwingAtScenery(other, object->Position());
	// Entries of one moment are those of one actor's several colliders.
	float gap = isContinueHurt ? continueHurtInterval / Haste() : 0;
	// clock_ moves only with physics steps, so several colliders entering in one step carry the
	// same time.
	if (actor && struck_.Pass(*actor, clock_, gap)) Strike(other, *actor, CeilMul(dmgRatio, Damage));
}

// ---- Crashes

void SmashAble::OnCollisionEnter(const Collision& hit) {
	int layer = hit.other->object->Layer();
	if (layer == LayerMask_Shatter) return SwingAtScenery(*hit.other, object->Position()); // or the ruin would stop it
	if (layer == LayerMask_Breakable)
		SmashBuilding(hit);
	else if (layer != LayerMask_Enemy || !SmashEnemy(hit))
		return;
	ShakeCamera();
	if (TavroUtils::CanClick("carAttack", SmashSoundGap)) Sound2D::PlayEffect("Audio/carAttack");
}
void SmashAble::OnTriggerEnter(Collider& other) {
	if (auto* racer = GetComponent<IRacer>(); racer && other.object->Layer() == LayerMask_Shatter) racer->Entered(*other.object);
}

void SmashAble::SmashBuilding(const Collision& hit) {
	ShowEffect(mHitItemEffect, {hit.point, LookRotation(hit.normal)});
	auto* building = hit.other->object->GetInParents<Building>();
	if (!building) return;
	if (auto* racer = GetComponent<IRacer>()) racer->SmashedBuilding(*building);
	constexpr float Width = 3, Reach = 10; // m
	// The ray goes against the contact's normal, into the building from the point of impact.
	building->ChangeToPartBuildingWithRayCast(hit.point, Width, -hit.normal, Reach);
}

bool SmashAble::SmashEnemy(const Collision& hit) {
	ActorBase* actor = FindReceiver(*hit.other);
	// The gap is kept per actor, by his id, so hitting one does not spare the next. A collider
	// without an actor has no gap, and still gets its effect and its report to the racer.
	if (actor && !TavroUtils::CanClick(std::to_string(actor->Id()), SmashGap)) return false;
	ShowEffect(actor ? mHitEnemyEffect : mHitItemEffect, {hit.point, LookRotation(hit.normal)});
	DamageInfo crash{.dmg = RammingDamage(),
	    .hitPoint = hit.point,
	    .direction = -hit.normal,
	    .hitBackDistance = SmashKnockBack,
	    .damageType = DamageType::Melee,
	    .damageTags = damageTags};
	if (auto* racer = GetComponent<IRacer>()) racer->SmashedEnemy(*hit.other->object, crash);
	// Comes after the racer, who may change the hit: whatever direction he leaves, its length
	// becomes i_ForceB.
	crash.direction = Normalized(crash.direction) * i_ForceB;
	if (actor) actor->TakeDamage(std::move(crash));
	return true;
}

int SmashAble::RammingDamage() const {
	auto* body = GetComponent<ActorBase>();
	auto* table = GetComponent<PropHolder>();
	if (!body || !table) return 0;
	int damage = table->GetPropValueInt(PropType::RammingDamage, body->CurrentLevel(), 0);
	auto* party = PlayerContainer::Instance();
	// The party's bonus may give a fraction, which is rounded up: 10.2 becomes 11.
	return party ? CeilMul(1, party->ImpactDamage(damage)) : damage;
}
