/*
 * Takes breakable scenery from its first blow to the last shrinking piece. SwapModels exchanges
 * the intact model for the pieces once, and KnockLoose hands a blow to the pieces in its path. A
 * piece that comes loose moves to LayerMask_ShatterActive, which is also how looseness is
 * remembered. Its ShatterMain counts the loss, drops pieces without support and scatters the rest
 * once too few are left. A Building also lists its standing groups, so that EasyBreak can bring
 * them all down a frame later and drop loot.
 */
#include "game/effects/Building.h"

#include "engine/anim/Feedback.h"
#include "engine/core/ScratchList.h"
#include "engine/physics/Body.h"
#include "engine/physics/Physics.h"
#include "game/core/util/Numbers.h"
#include "game/data/GameConfig.h"
#include "game/data/GameData.h"
#include "game/flow/loot/LootControl.h"
#include "game/flow/rooms/LevelPart.h"
#include "game/flow/rooms/ModeCalls.h"
#include "game/flow/rules/EndlessStageControl.h"
#include "game/homebase/rules/BuilderDataControl.h"
#include "game/run/rules/PlayerGameState.h"
#include "game/weapons/arms/MeleeWeapons.h"
#include "game/weapons/shots/BulletBase.h"

using namespace GameConstant;

REGISTER_COMPONENT(Breakable)
REGISTER_COMPONENT(Building)
REGISTER_COMPONENT(EaseBreakBuilding)
REGISTER_COMPONENT(FullBuilding)
REGISTER_COMPONENT(ShatterPart)
REGISTER_COMPONENT(ShatterMain)

namespace {
constexpr float PiecesMadeWithin = 0.5f; // s, so that a street's are not all made in one frame
constexpr int BlowOnPiece = 110;
constexpr float BlowScatter = 2 / 3.0f; // a random direction, as a part of the blow's own
constexpr Int2 BlowImpulse{5, 29}; // N·s
constexpr float CollapseImpulse = 20; // N·s
constexpr int CollapsePercent = 40; // of a group's pieces are left when it collapses
constexpr float SupportDelay = 0.1f; // s
constexpr float ProbeHeight = 0.05f, ProbeDepth = 0.01f; // m; its middle lies that far below the piece
constexpr float LongestTumble = 1; // s of real time
constexpr Vec2 PieceRest{0.1f, 0.3f}, PieceShrink{0.5f, 0.9f}; // s, between the two
} // namespace

// ---- Two models

void Breakable::OnCreate() {
	full_ = object->FindDeep("full");
	part_ = object->FindDeep("part");
	if (part_) part_->SetActive(false);
	if (full_) full_->SetActive(true);
}
void Breakable::OnStart() {
	if (partPrefabGo) world->After(this, world->random.Range(0, PiecesMadeWithin), [this] { MakePieces(); });
}
// The exchange empties partPrefabGo, so the pieces are made once: by the delayed call from
// OnStart, or by SwapModels if the first blow comes sooner. The later of the two finds nothing to
// do.
void Breakable::MakePieces() {
	if (!partPrefabGo) return;
	part_ = world->Instantiate(*std::exchange(partPrefabGo, {}), {.parent = object, .inactive = true});
	part_->SetName("part");
}

bool Breakable::SwapModels() {
	if (std::exchange(broken_, true)) return false;
	MakePieces();
	if (part_ && full_) part_->SetPose({full_->Position(), full_->Rotation()});
	if (part_) part_->SetActive(true);
	if (full_) full_->SetActive(false);
	return true;
}

void Breakable::KnockLoose(Vec3 origin, float radius, Vec3 direction, float maxDistance, Vec3 push) {
	ScratchList<RayHit> hits(*world);
	world->Get<Physics>().SphereCastAll(origin, radius, direction, maxDistance, 1u << LayerMask_Shatter, hits.items);
	for (const RayHit& hit : hits.items) {
		auto* piece = hit.collider->GetComponent<ShatterPart>();
		if (!piece || piece->object->GetInParents<Breakable>() != this) continue;
		// At distance 0 the ball overlapped the piece from the start, so the blow lands on the
		// spot nearest to the origin instead.
		piece->HitByRaycast(hit.distance > 0 ? hit.point : hit.collider->ClosestPoint(origin), push);
	}
}

void EaseBreakBuilding::ChangeToPartBuildingWithRayCast(Vec3 origin, float radius, Vec3 direction, float maxDistance) {
	SwapModels();
	KnockLoose(origin, radius, direction, maxDistance, object->Forward());
}

// ---- The building

bool Building::Break() {
	if (!SwapModels()) return false;
	for (ShatterMain* group : object->GetAllInChildren<ShatterMain>()) standing_.push_back(group);
	if (brokenFeedback) brokenFeedback->Play();
	return true;
}

void Building::ChangeToPartBuilding() {
	if (Break() && EasyBreak) Run(FallApart());
}
void Building::ChangeToPartBuildingWithRayCast(Vec3 origin, float radius, Vec3 direction, float maxDistance) {
	// The swap comes first, since the ball can only meet pieces that are switched on. A building
	// broken earlier still loses pieces here, but FallApart and its loot belong to the first blow
	// alone.
	bool wasWhole = Break();
	KnockLoose(origin, radius, direction, maxDistance, direction);
	if (wasWhole && EasyBreak) Run(FallApart());
}
void Building::OnShatterMainDestroy(ShatterMain& group) { std::erase(standing_, Ref(&group)); }

Task Building::FallApart() {
	co_await NextFrame(); // after the blow has landed
	// Broken calls back into OnShatterMainDestroy, which erases from standing_, so the loop walks
	// over a list taken out of it.
	for (auto& group : std::exchange(standing_, {}))
		if (group) group->Broken();
	DropLoot();
}

static void DropStageItem(Vec3 at) {
	// The first draw that isn't None ends the loop: with two effects there are up to three draws,
	// but at most one item.
	for (int draws = 1 + TheRun().GetEffectCount(ItemEffectType::EffectDropRateUp); draws > 0; draws--)
		if (LootObject item = GameConfig::Instance()->GetDropItem().lootObject; item != LootObject::None)
			return LootControl::ThrowItem(item, at, true);
}
static void DropTowerLoot(const SceneObject& crate, Random& random) {
	auto* room = crate.GetInParents<LevelPart>();
	if (room && room->WasWon) return;
	Vec3 at = crate.Position();
	const auto* tower = EndlessStageControl::Instance();
	auto drops = [&](BuilderItemType item) { return BuilderDataControl::IsUnlock(item) && random.Chance(tower->itemDropRate); };
	// A heart ends the function, so a crate gives a heart or gold, never both.
	if (drops(BuilderItemType::BattleDropHeart)) return LootControl::ThrowItem(LootObject::Heart, at, true);
	if (!drops(BuilderItemType::BattleDropGold)) return;
	int gold = CeilMul(BuilderDataControl::GetValue(BuilderItemType::BattleDropGold), tower->GetGoldByPartNo());
	if (gold <= 0) return;
	LootControl::ThrowRes(LootObject::Gold, at, gold);
	ModeCalls::RoomGave(false); // a resumed run finds the crates of a won room empty
}
void Building::DropLoot() const {
	if (GameData::CurrentGameType() == GameType::MainStageNew) DropStageItem(object->Position());
	if (GameData::CurrentGameType() == GameType::EndlessStage) DropTowerLoot(*object, world->random);
}

static bool IsPlayerOrHisWeapon(const SceneObject& thing) {
	if (thing.Layer() != LayerMask_Weapon) return thing.Layer() == LayerMask_Player;
	if (auto* shot = thing.GetComponent<BulletBase>()) return shot->IsPlayerWeapon;
	auto* melee = thing.GetComponent<MeleeBase>();
	return melee && melee->IsPlayerWeapon;
}
void FullBuilding::OnTriggerEnter(Collider& other) {
	if (!EasyBreak || !IsPlayerOrHisWeapon(*other.object)) return;
	// This component's EasyBreak decides whether a touch counts; the building's own decides
	// whether the pieces then fall or stay standing.
	if (auto* building = object->GetInParents<Building>()) building->ChangeToPartBuilding();
}
void FullBuilding::OnCollisionEnter(const Collision& hit) { OnTriggerEnter(*hit.other); }

// ---- Groups

void ShatterMain::OnCreate() {
	for (ShatterPart* piece : object->GetAllInChildren<ShatterPart>(true)) pieces_.push_back(piece);
	life_ = totalLife_ = int(pieces_.size());
}
void ShatterMain::RemovePart(ShatterPart& piece) { std::erase(pieces_, Ref(&piece)); }

bool ShatterMain::Break() {
	if (std::exchange(broken_, true)) return false;
	if (auto* building = object->GetInParents<Building>()) building->OnShatterMainDestroy(*this);
	return true;
}
void ShatterMain::Broken() {
	// The group is marked broken before its pieces fall, so the LifeDownOnly that each ShatterDown
	// calls can't start a collapse that flings the others.
	if (!Break()) return;
	for (auto& piece : pieces_) piece->ShatterDown();
}
void ShatterMain::LifeDownOnly() {
	// Of 10 pieces, the fifth loss leaves 5, and 500 > 400 returns. The sixth leaves 4, 400 > 400
	// fails, and the rest fly.
	if (--life_ * 100 > totalLife_ * CollapsePercent || !Break()) return;
	for (auto& piece : pieces_) piece->ShatterFly();
}
void ShatterMain::LifeDown() {
	LifeDownOnly();
	if (broken_ || std::exchange(lastLoss_, world->time.frame) == world->time.frame) return; // one check for one blow
	world->After(this, SupportDelay, [this] { CheckIndependent(); });
}
void ShatterMain::CheckIndependent() {
	// A falling piece changes its layer at once and no longer counts as support for those after it
	// in the list. One pass from the bottom up therefore brings down a whole stack.
	for (auto& piece : pieces_) piece->CheckIndependent();
}

// ---- Pieces

void ShatterPart::OnCreate() {
	body_ = GetComponent<Body>();
	collider_ = GetComponent<Collider>();
	group_ = object->GetInParents<ShatterMain>();
	if (body_ && collider_ && group_) return;
	LogError(object->Path() + ": a piece needs a Body, a Collider and a ShatterMain above it");
	SetEnabled(false);
}
bool ShatterPart::IsLoose() const { return object->Layer() == LayerMask_ShatterActive; }

void ShatterPart::HitByRaycast(Vec3 hitPoint, Vec3 direction, float delayTime) {
	if (IsActive() && !IsLoose()) Run(TakeBlow(hitPoint, direction, delayTime));
}
Task ShatterPart::TakeBlow(Vec3 hitPoint, Vec3 direction, float delay) {
	co_await Seconds(delay);
	// Asked again after the delay: a piece that another blow is moving, or that has come loose
	// meanwhile, loses no life.
	if (!body_->IsKinematic() || IsLoose()) co_return;
	// A life of 100 ends with one blow; 250 would take three, by way of 140 and 30.
	life -= BlowOnPiece;
	body_->SetKinematic(false);
	Vec3 way = Normalized(direction + world->random.OnSphere() * BlowScatter);
	body_->AddImpulseAt(way * float(world->random.Inclusive(BlowImpulse.x, BlowImpulse.y)), hitPoint);
	// Two steps let the impulse shift even a piece that survives, which then freezes where it got
	// to. If the group collapses meanwhile, the piece is already loose: it isn't frozen, and
	// ComeLoose returns false, so it isn't counted twice.
	co_await NextPhysicsStep();
	co_await NextPhysicsStep();
	if (life > 0 && !IsLoose())
		body_->SetKinematic(true);
	else if (ComeLoose())
		group_->LifeDown();
}

bool ShatterPart::ComeLoose() {
	if (!IsActive() || IsLoose()) return false;
	body_->SetKinematic(false);
	object->SetLayer(LayerMask_ShatterActive);
	Run(ShatterDestroy());
	return true;
}
void ShatterPart::ShatterFly() {
	if (ComeLoose()) body_->AddImpulse(world->random.OnSphere() * CollapseImpulse);
}
void ShatterPart::ShatterDown() {
	if (ComeLoose()) group_->LifeDownOnly();
}
void ShatterPart::CheckIndependent() {
	if (!IsActive() || IsLoose()) return;
	Bounds own = collider_->WorldBounds();
	// With an underside at 2 m the probe spans 1.965 to 2.015 m. It reaches into the piece itself,
	// which is why its own collider is taken out of the result.
	Vec3 below{own.Center().x, own.min.y - ProbeDepth, own.Center().z}, size{own.Size().x, ProbeHeight, own.Size().z};
	ScratchList<Collider*> held(*world);
	world->Get<Physics>().OverlapBox(below, size, NoRotation, 1u << LayerMask_Shatter, held.items);
	std::erase(held.items, collider_.Get());
	if (held.items.empty()) ShatterDown();
}

Task ShatterPart::ShatterDestroy() {
	// ShatterFly adds its impulse only after ComeLoose has returned, so sleep isn't asked about
	// before that has taken effect.
	co_await NextPhysicsStep();
	double latest = world->time.realNow + LongestTumble;
	co_await Until([&] { return body_->IsSleeping() || world->time.realNow >= latest; });
	co_await Seconds(world->random.Range(PieceRest.x, PieceRest.y));
	body_->SetKinematic(true);
	collider_->SetEnabled(false); // or physics would measure it anew in each frame
	// The group's loops use their pieces without a null check, so this one must leave the list
	// before it is destroyed.
	group_->RemovePart(*this);
	world->tweens.Scale(object, 0, world->random.Range(PieceShrink.x, PieceShrink.y)).OnComplete([this] {
		world->Destroy(object);
	});
}
