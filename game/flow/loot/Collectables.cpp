/*
 * Throws a sum as a few physical pieces and later glides them to the player, where they pay their
 * price. CollectControl keeps the pieces that lie about and decides when one sets out; from then
 * on the piece is off its list and runs its own flight, payment and destruction. Setting startPos_
 * is what switches a piece from lying to flying.
 */
#include "game/flow/loot/Collectables.h"

#include "engine/physics/Body.h"
#include "game/actors/PlayerContainer.h"
#include "game/actors/QuibPlayer.h"
#include "game/core/util/TavroUtils.h"
#include "game/flow/loot/Pickups.h"

using GameConstant::ResType;

REGISTER_COMPONENT(CollectBase)
REGISTER_COMPONENT(Money)
REGISTER_COMPONENT(Diamond)
REGISTER_COMPONENT(CollectControl)

static constexpr float LeastCollectReach = 5; // m

// Empty while no body is steered; callers then skip the pull or let a flight stand still.
static std::optional<Vec3> PlayersPlace() {
	SceneObject* body = PlayerContainer::Steered();
	return body ? std::optional(body->Position()) : std::nullopt;
}

Task CollectBase::PopOut() {
	co_await NextPhysicsStep();
	co_await NextPhysicsStep();
	if (auto* body = GetComponent<Body>()) {
		body->AddVelocity(Up * 5.0f + world->random.InSphere() * 3.0f);
		body->AddTorque(world->random.InSphere() * 50.0f);
	}
}

bool CollectBase::CheckCanCollect(Vec3 from, float distance) const {
	// The delay runs down in OnUpdate, so a fresh piece gets time to tumble before it can be
	// pulled.
	return collectDelayTime <= 0 && Distance(from, object->Position()) <= distance;
}

void CollectBase::CollectByPlayer(bool isCollectAll) {
	startPos_ = object->Position();
	// Physics has to let go of the piece, since OnUpdate now sets its position.
	if (auto* body = GetComponent<Body>()) body->SetKinematic(true);
	// A flight of 50 m takes 0.5 + 2.5 = 3 s. Just above 10 m the formula gives about 1 s, which
	// meets the default collectTime used for shorter ways.
	if (float far = Distance(*startPos_, PlayersPlace().value_or(*startPos_)); far > 10) collectTime = 0.5f + 2.5f * far / 50;
	if (isCollectAll) Collect();
}

void CollectBase::Collect() {
	// The price is emptied as it is paid, so a piece that paid at the start of its flight gives
	// nothing more on arrival.
	if (int amount = std::exchange(Price, 0)) GainRes(Holds(), amount);
}

void CollectBase::OnUpdate(float dt) {
	collectDelayTime -= dt;
	if (!startPos_) return;
	if ((tempTime_ += dt) >= collectTime) {
		Collect();
		world->Destroy(object);
	} else if (auto goal = PlayersPlace()) {
		// The goal is read anew, so the piece follows a moving player and ends 1.5 m above his
		// position.
		object->SetPosition(Lerp(*startPos_, *goal + Up * 1.5f, Clamp01(curve.At(tempTime_ / collectTime))));
	}
}

void CollectControl::Throw(ResType resType, Vec3 pos, int number) {
	if (number <= 0 || !canThrow_) return;
	for (int price : TavroUtils::EvenSplit(number, TavroUtils::RandomInt(1, 4))) {
		SceneObject* made =
		    world->Instantiate(resType == ResType::Coin ? "Prefabs/CollectRes/money" : "Prefabs/CollectRes/diamond",
		        {.pose = Pose{pos + world->random.InSphere() * 0.3f + Up, world->random.Rotation()}});
		auto* piece = made ? made->GetComponent<CollectBase>() : nullptr;
		if (!piece) return;
		piece->Price = price;
		piece->ThrowOut();
		lying_.push_back(piece);
	}
}

void CollectControl::DebugThrow() {
	if (auto at = PlayersPlace())
		for (ResType type : {ResType::Coin, ResType::Diamond}) Throw(type, *at, TavroUtils::RandomInt(1, 9));
}

void CollectControl::OnUpdate(float) {
	auto at = PlayersPlace();
	if (!at) return;
	QuibPlayer* slime = PlayerContainer::Instance()->MasterPlayer;
	bool atHome = world->ActiveScene() == GameConstant::SCENE_MAINBASE;
	// An AttachRange of 8 gives a reach of 8 and one of 3 still gives 5; in the main base it is 5
	// regardless.
	float reach = std::max(LeastCollectReach, slime && !atHome ? slime->AttachRange : 0);
	// The test also starts the flight. A piece leaves the list as it sets out, so its start point
	// is not set a second time; destroyed pieces drop out too.
	std::erase_if(lying_, [&](CollectBase* piece) {
		bool flies = piece && piece->CheckCanCollect(*at, reach);
		if (flies) piece->CollectByPlayer(false);
		return flies || !piece;
	});
}

Task CollectControl::CollectAllSoon() {
	co_await Seconds(0.5);
	// Throws asked for from here on are dropped, not put off.
	canThrow_ = false;
	// The list is emptied first, so OnUpdate cannot pull these again. The collect delay is not
	// asked for here.
	for (CollectBase* piece : std::exchange(lying_, {}))
		if (piece) piece->CollectByPlayer(true);
	co_await Seconds(2);
	canThrow_ = true;
}
