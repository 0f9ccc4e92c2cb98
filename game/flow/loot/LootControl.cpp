/*
 * Makes loot from pooled or plain prefabs, tosses it, and decides when it flies to whom. Each
 * LootBase registers itself when enabled and is stepped from OnUpdate here, which then closes gaps
 * in the list and starts new pulls: to the farm's target, to the player from the whole room once
 * it is clear, or else from within his reach. When a round ends, loot that would still have
 * reached him is paid ahead and the save is written at once.
 */
#include "game/flow/loot/LootControl.h"

#include "engine/sound/Sound.h"
#include "game/actors/PlayerContainer.h"
#include "game/actors/rules/PlayerPropManager.h"
#include "game/core/EventManager.h"
#include "game/core/GameManager.h"
#include "game/core/PoolManager.h"
#include "game/core/ResMgr.h"
#include "game/core/SceneInstance.h"
#include "game/core/save/GamePlayerPrefs.h"
#include "game/core/util/TavroUtils.h"
#include "game/data/GameData.h"
#include "game/enemies/EnemyContainer.h"
#include "game/enemies/kinds/Runners.h"
#include "game/farm/rules/FarmDues.h"
#include "game/flow/loot/Pickups.h"
#include "game/flow/rooms/LevelPart.h"
#include "game/flow/rules/EndlessStageControl.h"
#include "game/homebase/rules/BuilderDataControl.h"
#include "game/run/rules/PlayerGameState.h"
#include "game/skills/rules/SkillControl.h"

using namespace GameConstant;

REGISTER_COMPONENT(LootControl)
REGISTER_COMPONENT(MainSceneAutoLoot)

namespace {
const std::string LootFolder = "Prefabs/AllItem/LootItem/";
constexpr float Everywhere = 999, HomeReach = 10; // m
constexpr float ClinkGap = 0.1f, ClinkSeries = 0.5f; // real s: between two at least, and at most for the pitch to rise
constexpr float ClinkRise = 1.06f, HighestClink = 2;

/// From what to what each value of a toss is drawn.
struct TossRange {
	Vec2 time, height, radius;
	LootBase::Toss Draw() const {
		Random& random = World::Current()->random;
		return {random.Range(time.x, time.y), random.Range(height.x, height.y), random.Range(radius.x, radius.y)};
	}
};
// A toss rises time times height, so loot from an enemy peaks between 0.9 and 2.5 m and that from
// an attacker between 3 and 10 m.
const TossRange FromEnemy{{0.3f, 0.5f}, {3, 5}, {3, 4}}, FromAttacker{{1.5f, 2}, {2, 5}, {5, 8}},
    FromCage{{0.5f, 1.5f}, {2, 8}, {0, 1}}, OfItem{{1.5f, 2}, {3, 6}, {0, 1}}, OnFarm{{0.5f, 1}, {2, 4}, {0, 1}};

SceneObject* LootRoom() {
	auto* room = EnemyContainer::Instance();
	return room && room->levelPart ? room->levelPart->object : nullptr;
}

/// Hands each piece of the amount, with its price, to `place`.
void MakePieces(LootObject resType, int number, int pieces, SceneObject* parent, const std::function<void(LootRes&)>& place) {
	if (number <= 0) return;
	std::string path = LootControl::GetResPathOnly(resType);
	if (path.empty()) return LogError(ToText(resType) + " loot prefab not exist");
	// At least one piece is asked for, so a count of 0 still throws the whole amount.
	for (int price : TavroUtils::EvenSplit(number, std::max(1, pieces))) {
		SceneObject* made = PoolManager::CreatePool(path, parent);
		auto* piece = made ? made->GetComponent<LootRes>() : nullptr;
		if (!piece) return;
		piece->Price = price;
		// A pooled piece may come back at the half size ThrowResMerge gave it.
		made->SetLocalScale(Vec3(1));
		place(*piece);
	}
}

LootBase* PlaceLoot(const std::string& name, Vec3 pos) {
	SceneObject* made = World::Current()->Instantiate(LootFolder + name, {.pose = Pose{pos}});
	return made ? made->GetComponent<LootBase>() : nullptr;
}

LootBase* PlaceKind(LootObject kind, const std::string& name, Vec3 pos) {
	// Asked first, so a kind without a prefab ends in a log entry and a null that the callers
	// check.
	if (CurrentAssets().Exists(LootFolder + name)) return PlaceLoot(name, Flat(pos));
	LogError("LootObject Error:" + ToText(kind));
	return nullptr;
}
} // namespace

LootControl* LootControl::Instance() {
	// Loot asks for the manager as it is enabled, so the first piece in a scene without one
	// creates it.
	if (auto* there = SceneInstance<LootControl>()) return there;
	return World::Current()->Create("LootControl")->AddComponent<LootControl>();
}

void LootControl::OnCreate() {
	StatUpdate();
	EventManager::StartListening(EVENT_PLAYER_STAT_UPDATE, this, &LootControl::StatUpdate);
	GameManager::Instance()->OnGameStateChange.Add(this, &LootControl::OnGameStateChange);
	EventManager::StartListening(EVENT_LEVELPART_ACTIVE, this, [this] { isLevelClearCollect_ = false; });
	EventManager::StartListening(EVENT_LEVELPART_CLEAR, this, [this] { isLevelClearCollect_ = true; });
	auto* room = EnemyContainer::Instance();
	isLevelClearCollect_ = room && room->IsClear; // the scene's first loot may come with the last kill
	if (SceneObject* sound = world->Instantiate(LootFolder + "Clink", {object})) clink_ = sound->GetComponent<AudioSource>();
}

// placeholder
void LootControl::StatUpdate() {
	magnetTime_ = TheRun().GetEffectValue(ItemEffectType::EffectMagnetTimeUp);
	const std::string& scene = world->ActiveScene();
	if (scene == SCENE_MERGESCENE || scene == SCENE_SURVIVESTAGE)
		collectRange_ = Everywhere;
	else if (scene == SCENE_MAINBASE)
		collectRange_ = HomeReach;
	else
		collectRange_ = (1 + TheRun().GetEffectValue(ItemEffectType::StatCollectRange)) *
		    PlayerPropManager::Instance()->GetPropByLevel(
		        PropType::CollectRange, SkillControl::GetSkillLevel(SkillType::CollectRange) + 1);
}

// ---- Throwing

std::string LootControl::GetResPathOnly(LootObject resType) {
	using enum GameConstant::LootObject;
	for (LootObject kind : {Coin, Diamond, Card, Gold, Hammer, Sugar})
		if (resType == kind) return LootFolder + "Loot" + ToText(kind);
	// A kind outside the list yields an empty path, which MakePieces logs before it gives up.
	return resType == Key ? LootFolder + "LootResKey" : "";
}

void LootControl::ThrowRes(LootObject resType, Vec3 pos, int number, int maxThrowNumber) {
	// -1 stands for one or two pieces by chance. The two modes below overrule even a count the
	// caller has given.
	int pieces = maxThrowNumber == -1 ? TavroUtils::RandomInt(1, 2) : maxThrowNumber;
	if (GameType mode = GameData::CurrentGameType(); mode == GameType::CrazyStage || mode == GameType::SurviveStage) pieces = 1;
	MakePieces(resType, number, pieces, LootRoom(),
	    [&](LootRes& piece) { piece.ThrowOut(Flat(pos) + TavroUtils::RandomOnSphere(0.5f, true), FromEnemy.Draw()); });
}

void LootControl::ThrowRes(LootObject resType, Vec3 pos, int number, std::function<void(LootRes&)> callback) {
	MakePieces(resType, number, 1, nullptr, [&](LootRes& piece) {
		// Set before the toss, so the piece carries its callback from the moment it moves.
		piece.ED_OnLootRemove = callback;
		piece.ThrowOut(Flat(pos) + TavroUtils::RandomOnSphere(0.5f, true), FromAttacker.Draw());
	});
}

void LootControl::ThrowResBuilder(LootObject resType, Vec3 pos, int number) {
	MakePieces(resType, number, TavroUtils::RandomInt(1, 4), LootRoom(),
	    [&](LootRes& piece) { piece.ThrowOut(pos + TavroUtils::RandomOnSphere(0.5f, false), FromCage.Draw()); });
}

void LootControl::ThrowResMerge(LootObject resType, Vec3 pos, int number, bool scaleDown) {
	SceneObject* target = Instance()->mergeTarget_;
	MakePieces(resType, number, 10, target ? target->Parent() : nullptr, [&](LootRes& piece) {
		if (scaleDown) piece.object->SetLocalScale(Vec3(0.5f));
		piece.isMergeRes = true;
		// The debt is entered as the piece is thrown and settled by its removal. Both sides use
		// the piece's own type and price, so they cancel out only if these stay unchanged in
		// between.
		FarmDues::Instance().Owe(piece.resType, piece.Price);
		piece.ED_OnLootRemove = [](LootRes& paid) { FarmDues::Instance().Settle(paid.resType, paid.Price); };
		piece.ThrowOut(pos + TavroUtils::RandomOnSphere(0.2f, false), OnFarm.Draw());
	});
}

void LootControl::ThrowItem(LootObject item, Vec3 pos, bool isThrow) {
	LootBase* made = PlaceKind(item, "Loot" + ToText(item), pos);
	if (made && isThrow) made->ThrowOut(Flat(pos), OfItem.Draw());
}
void LootControl::ThrowWeapon(LootObject weapon, Vec3 pos) { PlaceKind(weapon, "LootSmallItem/Loot" + ToText(weapon), pos); }
void LootControl::ThrowWeaponBox(Vec3 pos) { PlaceLoot("LootCardBox", pos + TavroUtils::RandomOnSphere(0.3f, false)); }
void LootControl::ThrowHeartBox(Vec3 pos) { PlaceLoot("LootHeartBox", pos + TavroUtils::RandomOnSphere(0.3f, false)); }
void LootControl::ThrowShopBox(Vec3 pos) { PlaceLoot("LootShopBox", pos); }
void LootControl::ThrowBossShopBox(Vec3 pos) { PlaceLoot("LootBossShopBox", pos); }

void LootControl::ThrowBossItem(Vec3 pos) {
	LootBase* made = PlaceLoot("LootBossItem/LootBossCard", pos + TavroUtils::RandomOnSphere(0.3f, false));
	auto* card = made ? made->GetComponent<LootBossItem>() : nullptr;
	if (card) std::tie(card->resType, card->Price) = EndlessStageControl::Instance()->CalculateRes(EndlessPartType::Boss);
}

// ---- Who is there

void LootControl::AddLoot(LootBase& loot) {
	// The loot remembers its index, so it can be taken out without a search.
	loot.place_ = loots_.size();
	loots_.push_back(&loot);
}
void LootControl::RemoveLoot(LootBase& loot) {
	// Only a gap is left, because erasing would shift the indices of the others and disturb a loop
	// that is running. OnUpdate closes the gaps later.
	loots_[loot.place_] = nullptr;
	hasGaps_ = true;
}

void LootControl::GrantRoomsLoot() {
	// Goes by index and asks for the size anew, since granting one may add loot and move the list.
	// What is added on the way gets its turn too.
	for (size_t i = 0; i < loots_.size(); i++)
		if (loots_[i] && loots_[i]->collectType == LootBase::CollectType::ByRadius) loots_[i]->LootItem();
}

void LootControl::OnGameStateChange(GameState state) {
	if (loots_.empty() || (state != GameState::Success && state != GameState::Fail)) return;
	// After a success all pullable loot counts as his if the room is clear or the reach covers
	// everything; after a fail, just what is already flying to him.
	PayAhead(state == GameState::Success && (isLevelClearCollect_ || collectRange_ == Everywhere));
	GamePlayerPrefs::SaveImmediate();
}

void LootControl::PayAhead(bool allComes) {
	// Iterates directly, so a PayAhead must not throw new loot: a growing list would invalidate
	// the loop.
	for (LootBase* loot : loots_)
		if (loot && (loot->IsFlyingToPlayer() || (allComes && loot->collectType == LootBase::CollectType::ByRadius)))
			loot->PayAhead();
}

void LootControl::ClearLoots() {
	for (size_t i = 0; i < loots_.size(); i++) {
		if (loots_[i] && loots_[i]->IsFlyingToPlayer()) loots_[i]->LootItem();
		// Looked up again, because granting may already have removed it and left a gap.
		if (loots_[i]) loots_[i]->Remove();
	}
}

LootBase* LootControl::FirstLoose() const {
	auto first = std::ranges::find_if(loots_, [](LootBase* loot) { return loot && loot->CanBePulled(); });
	return first == loots_.end() ? nullptr : *first;
}

// ---- Collecting

template <class Start>
void LootControl::ForEachInReach(Vec3 center, float distance, Start start) {
	// Starting a flight ends CanBePulled, so a piece is not sent off twice. The callback must not
	// add loot, for the list is being iterated.
	for (LootBase* loot : loots_)
		if (loot && loot->CanBePulled() && SqrDistance(loot->object->Position(), center) <= distance * distance) start(*loot);
}

void LootControl::OnUpdate(float dt) {
	// Nothing moves or is pulled while the game's time stands still.
	if (dt <= 0) return;
	for (size_t i = 0; i < loots_.size(); i++) // what one grants may throw more
		if (loots_[i]) loots_[i]->Step(dt);
	// Gaps close after the steps are done and before the early returns below. The indices are then
	// dealt out anew, as RemoveLoot relies on them.
	if (std::exchange(hasGaps_, false)) {
		std::erase(loots_, nullptr);
		for (size_t i = 0; i < loots_.size(); i++) loots_[i]->place_ = i;
	}
	if (mergeTarget_ || world->ActiveScene() == SCENE_MERGESCENE) {
		// On the farm the player does not pull, so without a target the loot just lies.
		if (!mergeTarget_) return;
		ForEachInReach(mergeTarget_->Position(), std::max(1.0f, collectRange_),
		    [this](LootBase& loot) { loot.CollectByRadiusMerge(*mergeTarget_.Get()); });
	} else if (isLevelClearCollect_ && world->ActiveScene() != SCENE_LEARNING) {
		CollectAllRes();
	} else {
		// Counted before frames are skipped, so the magnet's time stays right although the pull
		// runs on every third frame.
		leftMagnetTime_ -= dt;
		if (world->time.frame % 3) return;
		CollectByRadius();
		if (leftMagnetTime_ > 0) CollectAllRes();
	}
}

void LootControl::CollectByRadius() {
	if (SceneObject* body = PlayerContainer::Steered())
		ForEachInReach(body->Position(), std::max(1.0f, collectRange_), [body](LootBase& loot) { loot.CollectByRadius(*body); });
}

void LootControl::CollectAllRes() {
	SceneObject* body = PlayerContainer::Steered();
	auto* room = EnemyContainer::Instance();
	// While chest enemies are left, the room's loot is not swept to the player; his normal reach
	// still works.
	if (!body || !room || room->ChestEnemyCount > 0) return;
	ForEachInReach(body->Position(), Everywhere, [&](LootBase& loot) {
		if (loot.BelongLevelPart == room->levelPart) loot.CollectByRadius(*body);
	});
}

void LootControl::CollectAll() {
	// With a magnet time of 3, loot thrown in the next 3 s is swept up as well. At 0 the call is a
	// single sweep.
	if (magnetTime_ != 0) leftMagnetTime_ = magnetTime_;
	CollectAllRes();
}

void LootControl::CollectByEnemyChest(EnemyChest& enemyChest) {
	auto* room = EnemyContainer::Instance();
	if (!room || !PlayerContainer::Steered()) return;
	Instance()->ForEachInReach(enemyChest.object->Position(), Everywhere, [&](LootBase& loot) {
		if (loot.BelongLevelPart == room->levelPart) loot.CollectByEnemyChest(enemyChest);
	});
}

void LootControl::Clink() {
	double since = world->time.realNow - lastClink_;
	// A clink that comes too soon is dropped without moving lastClink_, so a dense stream still
	// sounds about every 0.1 s.
	if (!clink_ || since < ClinkGap) return;
	lastClink_ = world->time.realNow;
	// Quick successive clinks climb from 1 to 1.06 to about 1.12 and stop at 2; a pause of 0.5 s
	// starts again at 1.
	clink_->pitch = since < ClinkSeries ? std::min(clink_->pitch * ClinkRise, HighestClink) : 1;
	clink_->Play();
}

void MainSceneAutoLoot::OnUpdate(float dt) {
	if ((interval_ += dt) <= collectInterval) return;
	interval_ = 0;
	if (!BuilderDataControl::IsUnlock(BuilderItemType::BuildingBlackHole)) return;
	// One piece sets out per interval. FirstLoose passes over those in flight, so the next call
	// finds another.
	if (LootBase* loot = LootControl::Instance()->FirstLoose()) loot->CollectWithSpeed(*blackHoleTrans.Get(), flySpeed);
}
