/*
 * Moves a pickup through its phases: it lies, is tossed, or flies to the player, a chest or a
 * fixed place. The setting-out methods fill in start, goal and duration, and Move advances the
 * clock, which LootControl drives, and places the object by the share of time gone. Arrival puts
 * it back to lying, and a flight then ends in LootItem or EatByEnemy.
 */
#include "game/flow/loot/LootBase.h"

#include "engine/physics/Collider.h"
#include "game/actors/PlayerContainer.h"
#include "game/core/PoolManager.h"
#include "game/core/util/TavroUtils.h"
#include "game/data/GameConfig.h"
#include "game/enemies/kinds/Runners.h"
#include "game/flow/loot/LootControl.h"
#include "game/flow/rooms/LevelPart.h"

REGISTER_COMPONENT(LootBase)

static constexpr float CatchHeight = 1.5f; // m above a collector
static constexpr float NearFlight = 10; // m up to which a flight takes its own time
static constexpr float TentHeight = 10; // m of a flight to a fixed place

void LootBase::OnEnable() {
	// Pooled objects come through here on every reuse, so the state of the last flight is cleared
	// before the manager gets to know it.
	phase_ = Phase::Lying;
	isMergeRes = false;
	BelongLevelPart = object->GetInParents<LevelPart>();
	control_ = LootControl::Instance();
	control_->AddLoot(*this);
}
void LootBase::OnDisable() {
	// The pointer is cleared as it is read, so a second call does not remove the loot twice.
	if (LootControl* control = std::exchange(control_, nullptr)) control->RemoveLoot(*this);
}
void LootBase::Remove() { PoolManager::RecycleObj(object); }

void LootBase::OnTriggerStay(Collider& other) {
	// Touch takes both collect types, but nothing that is still in the air.
	if (control_ && phase_ == Phase::Lying && other.object->Layer() == GameConstant::LayerMask_Player) LootItem();
}

// ---- Setting out

void LootBase::ThrowOut(Vec3 from, Toss toss) {
	phase_ = Phase::Tossed;
	from_ = from;
	to_ = from + Flat(world->random.InSphere()) * toss.radius;
	time_ = 0;
	duration_ = toss.time;
	height_ = toss.height;
	spin_ = {360, world->random.Range(-50, 50), 0};
	object->SetPosition(from);
}

void LootBase::Fly(Phase phase, Vec3 target, float farTime) {
	phase_ = phase;
	from_ = object->Position();
	to_ = target + Up * CatchHeight;
	time_ = 0;
	// A collectTime of 0.5 makes a flight of 8 m last 0.5 to 0.7 s. Beyond 10 m the caller's time
	// counts; the random part keeps pieces from arriving all at once.
	duration_ = (Distance(from_, target) > NearFlight ? farTime : collectTime) + world->random.Range(0, 0.2f);
}

void LootBase::CollectByRadius(SceneObject& playerTrans) {
	object->SetParent(nullptr); // it is the player's now, whatever becomes of the room
	Fly(Phase::ToPlayer, playerTrans.Position(), 0.1f);
}
void LootBase::CollectByEnemyChest(EnemyChest& enemyChest) {
	chest_ = &enemyChest;
	Vec3 mouth = enemyChest.object->Position();
	Fly(Phase::ToChest, mouth, 0.1f + 0.4f * Distance(object->Position(), mouth) / 50);
}
void LootBase::CollectByRadiusMerge(SceneObject& point) {
	Fly(Phase::ToPlace, point.Position(), 0.5f + 0.5f * Distance(object->Position(), point.Position()) / 50);
}
void LootBase::CollectWithSpeed(SceneObject& blackHole, float speed) {
	Fly(Phase::ToPlace, blackHole.Position() + TavroUtils::RandomOnSphere(1, true), 0);
	// Replaces the time Fly has chosen, because only now is the raised goal known: 20 m at speed
	// 10 take 2 s.
	duration_ = Distance(from_, to_) / speed;
}

// ---- In the air

/// Up for half of the time, down for three tenths, and a bounce.
Vec3 LootBase::PlaceInToss() const {
	float t = time_ / duration_;
	// The peak lies 66% of the way along; a toss of 2 s with height 3 rises 6 m.
	Vec3 apex = Lerp(from_, to_, 0.66f) + Up * (duration_ * height_);
	if (t < 0.5f) return Lerp(from_, apex, Eased(Ease::OutQuad, t / 0.5f));
	if (t < 0.8f) return Lerp(apex, to_, Eased(Ease::InQuad, (t - 0.5f) / 0.3f));
	float bounce = (t - 0.8f) / 0.2f;
	// The product peaks at a quarter halfway through, so the bounce reaches a fifth of height_: 1
	// m for 5.
	return to_ + Up * (height_ / 5 * 4 * bounce * (1 - bounce));
}

Vec3 LootBase::PlaceInFlight() const {
	float t = time_ / duration_;
	const GameConfig& tuning = *GameConfig::Instance();
	float way = isMergeRes ? t : (phase_ == Phase::ToPlace ? tuning.blackHoleCollectCurve : tuning.collectCurve).At(t);
	Vec3 place = from_ + (to_ - from_) * way;
	// The height follows a tent instead of the straight line: 0 m at the start, 5 m after a
	// quarter of the time, 10 m at half and 0 again at the end. On the other flights a curve below
	// 0 first moves the piece away from its goal, and the height is held at 0 meanwhile.
	if (phase_ == Phase::ToPlace)
		place.y = TentHeight * (1 - std::abs(1 - 2 * t));
	else if (way < 0)
		place.y = 0;
	return place;
}

void LootBase::Move(float dt) {
	bool arrived = (time_ += dt) >= duration_;
	if (phase_ == Phase::Tossed) {
		object->SetPosition(arrived ? to_ : PlaceInToss());
		// The tumbling is over at 0.8 of the time, just as the bounce starts.
		if (rotateTrans) rotateTrans->SetLocalRotation(Euler(spin_ * Clamp01(time_ / (0.8f * duration_))));
		if (arrived) phase_ = Phase::Lying;
		return;
	}
	// A chest that is gone or inactive drops its loot where it is. This stands before the arrival,
	// which needs the chest to exist.
	if (phase_ == Phase::ToChest && !(chest_ && chest_->IsActive)) return ThrowOut(Flat(object->Position()), {0.3f, 2, 1});
	// The phase is reset before the loot is granted, so a kind that stays afterwards lies still
	// and is not granted again on the next step.
	if (arrived) return std::exchange(phase_, Phase::Lying) == Phase::ToChest ? EatByEnemy(*chest_.Get()) : LootItem();
	if (phase_ == Phase::ToChest) to_ = chest_->object->Position() + Up * CatchHeight;
	// Without a steered body the last goal is kept, and the piece still arrives.
	if (SceneObject* body = phase_ == Phase::ToPlayer ? PlayerContainer::Steered() : nullptr)
		to_ = body->Position() + Up * CatchHeight;
	object->SetPosition(PlaceInFlight());
}
