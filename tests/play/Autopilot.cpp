#include "tests/play/Autopilot.h"

#include <ctime>

#include "engine/app/Pointing.h"
#include "engine/input/Input.h"
#include "engine/nav/Navigation.h"
#include "engine/physics/Physics.h"
#include "engine/ui/Graphic.h"
#include "engine/ui/UiSystem.h"
#include "engine/ui/Widgets.h"
#include "game/actors/PlayerContainer.h"
#include "game/actors/QuibPlayer.h"
#include "game/actors/bodies/Vehicles.h"
#include "game/actors/companions/HostageSlime.h"
#include "game/actors/rules/RoleTypeSO.h"
#include "game/core/GameManager.h"
#include "game/core/save/GamePlayerPrefs.h"
#include "game/core/scenes/LoadingScene.h"
#include "game/core/util/Numbers.h"
#include "game/data/GameData.h"
#include "game/data/tables/StringTemplate.h"
#include "game/effects/AttackMark.h"
#include "game/enemies/EnemyBase.h"
#include "game/enemies/EnemyContainer.h"
#include "game/enemies/kinds/GroundHazard.h"
#include "game/flow/endless/EndlessFinishLogic.h"
#include "game/flow/loot/Pickups.h"
#include "game/flow/rooms/LevelPart.h"
#include "game/flow/rooms/RoomFixtures.h"
#include "game/flow/rules/DifficultDataControl.h"
#include "game/flow/stage/ChapterFinish.h"
#include "game/flow/stage/MainStageNewManager.h"
#include "game/homebase/rules/BuilderDataControl.h"
#include "game/input/JoystickControl.h"
#include "game/run/panels/ItemShops.h"
#include "game/run/panels/RewardShops.h"
#include "game/run/rules/PlayerGameState.h"
#include "game/skills/rules/GeneDataControl.h"
#include "game/ui/hud/ControlPanel.h"
#include "game/weapons/arms/MeleeWeapons.h"
#include "game/weapons/shots/BulletBase.h"
#include "game/weapons/shots/GroundAreas.h"
#include "tests/play/Cleaner.h"

namespace {
constexpr float ReactionTime = 0.25f; // s
constexpr float Patience = 120; // s without a kill, a hit on a boss or a door: then something is wrong with the room
constexpr float GateDepth = 1; // m: who is pressed no further into a gate comes back
constexpr float ChargeTime = 5; // s
constexpr float Novelty = 8; // s in one body, after which another kind tempts it
constexpr int VeteranLevel = 5, VeteranStrength = 8; // of each gene; of health and damage, bought in stages
constexpr float Wary = 4; // m: shots that are further away don't trouble it
constexpr float MeleeReach = 4; // m that a boss's blow may reach
constexpr float HazardReach = 2.6f; // m from its middle
constexpr float RunUp = 0.3f; // s that a vehicle backs away when it has stalled
constexpr int MostStalls = 4; // decisions in a row on one spot
constexpr int Forefinger = 1;
constexpr float TapTime = 0.1f; // s from one tap to the next
constexpr float Arrived = 0.8f; // m

bool IsTower(PlayerBase& body) { return SceneObject::As<PlayerTower>(&body); }
bool IsVehicle(PlayerBase& body) { return SceneObject::As<SteeredBody>(&body); }
/// The ways that it finds are for walkers.
bool IsWide(PlayerBase& body) { return IsVehicle(body) || SceneObject::As<TankPlayer>(&body); }
bool IsGlued() {
	using enum GameConstant::GameType;
	return GameData::CurrentGameType() == SurviveStage || GameData::CurrentGameType() == CrazyStage ||
	    TheRun().HaveEffect(ItemEffectType::EffectCantCancelPossess);
}

double ThreadMilliseconds() {
	timespec now;
	clock_gettime(CLOCK_THREAD_CPUTIME_ID, &now);
	return double(now.tv_sec) * 1e3 + double(now.tv_nsec) / 1e6;
}

float Apart(Vec3 a, Vec3 b) { return Distance(Flat(a), Flat(b)); }
Vec3 Towards(Vec3 from, Vec3 to) { return Normalized(Flat(to - from)); }
Vec3 RightOf(Vec3 way) { return {way.z, 0, -way.x}; }

template <class Fits>
EnemyBase* Nearest(EnemyContainer& room, Vec3 from, Fits fits) {
	EnemyBase* best = nullptr;
	for (EnemyBase* e : room.aliveEnemyList)
		if (e && e->object->IsActive() && e->IsActive && fits(*e))
			if (!best || Apart(e->object->Position(), from) < Apart(best->object->Position(), from)) best = e;
	return best;
}
} // namespace

// ---- Tapping

bool Autopilot::Tap(SceneObject* button) {
	auto& interface = world_.Get<UiSystem>();
	std::optional<Vec2> at = interface.ScreenPointOf(button);
	if (!at || interface.IsResting() || world_.time.realNow < tapEndsAt_) return false;
	tapEndsAt_ = world_.time.realNow + TapTime;
	world_.Run(Pointing::Tap(world_, Forefinger, *at));
	return true;
}
bool Autopilot::Tap(std::string_view button) { return Tap(world_.Get<UiSystem>().FindWidget(button)); }

Vec3 Autopilot::LeaveBody() {
	Tap(ControlPanel::Instance()->object->Find("Body/Leave"));
	return Vec3(0);
}

// ---- Walking

void Autopilot::Push(Vec3 way) {
	Input& input = world_.Get<Input>();
	bool wasPushing = std::exchange(pushing_, way != Vec3(0));
	JoystickControl* stick = JoystickControl::Instance();
	bool isIgnored = stick && stick->mValue == 0; // the game has ended the push: only a new one counts
	if (wasPushing && (!pushing_ || isIgnored)) input.PadStick(0, "Left", Vec2(0));
	way = Normalized(Flat(way));
	if (pushing_) input.PadStick(0, "Left", {way.x, way.z});
}

void Autopilot::HoldCharge(bool held) {
	if (std::exchange(charging_, held) != held) world_.Get<Input>().PadStick(0, "RightTrigger", {held, 0});
}

bool Autopilot::Sees(Vec3 from, Vec3 to) {
	return !world_.Get<Physics>().SphereCast(
	    Flat(from) + Up * 0.6f, 0.2f, Towards(from, to), Apart(from, to), world_.LayerMask("Wall"), nullptr, Triggers::Ignored);
}

/// The first step of the way around what stands between.
Vec3 Autopilot::WayTo(Vec3 from, Vec3 goal) {
	std::vector<Vec3> corners;
	world_.Get<Navigation>().FindPath(from, goal, corners);
	for (Vec3 corner : corners)
		if (Apart(corner, from) > 0.7f) return Towards(from, corner);
	return Towards(from, goal);
}

/// What a room that is won has for it: the boss's card, a heart, a stand, a slime to rescue, and last one of the doors.
SceneObject* Autopilot::Errand() {
	if (auto* card = world_.Find<LootBossItem>()) return card->object;
	if (auto* rocket = world_.Find<EndlessRocket>()) return rocket->object;
	if (auto* heart = world_.Find<LootHeart>(); heart && heart->lootObject == GameConstant::LootObject::HeartBox)
		return heart->object;
	for (HostageSlime* slime : world_.FindAll<HostageSlime>())
		if (!slime->IsFollow && slime->object->GetInParents<LevelPart>() == room_->levelPart.Get()) return slime->object;
	for (LevelPartReward* stand : world_.FindAll<LevelPartReward>())
		if (stand->IsWaiting() && stand->mPartRewardType != LevelPartReward::PartRewardType::None) return stand->object;
	if (auto* key = world_.Find<LootKey>(); key && !PlayerContainer::Instance()->HaveKey) return key->object;
	if (auto* chest = world_.Find<ChestTrigger>(); chest && chest->IsWaiting()) return chest->object;
	if (auto* cage = world_.Find<CageTrigger>(); cage && cage->IsWaiting()) return cage->object;
	if (auto* exit = world_.Find<DoorTrigger>()) return exit->object;
	if (auto* portal = world_.Find<LevelPartPortal>()) return portal->object;
	auto doors = world_.FindAll<EndlessFinishDoor>();
	std::erase_if(doors, [](auto* door) { return !door->IsOpen(); });
	for (auto liked : {EndlessPartType::Rest, EndlessPartType::ItemShop})
		for (EndlessFinishDoor* door : doors)
			if (door->Kind() == liked) return door->object;
	return doors.empty() ? nullptr : doors[visits.size() % doors.size()]->object;
}

/// To where it was sent, to its errand, or to the next gate and through it.
Vec3 Autopilot::WayOn(Vec3 from) {
	if (goal_) return Unstuck(from, Sees(from, *goal_) ? Towards(from, *goal_) : WayTo(from, *goal_));
	LogicWall* gate = room_ ? room_->levelPart->logicWallControl->EndWall.Get() : nullptr;
	if (SceneObject* errand = room_ && !IsFighting() ? Errand() : nullptr) {
		Vec3 goal = errand->Position(), threshold = gate ? gate->object->Position() - Forward : goal;
		bool isOnThePorch = goal.z > threshold.z && from.z < threshold.z - 1; // no path leads there
		Vec3 way = isOnThePorch ? WayTo(from, threshold) : Sees(from, goal) ? Towards(from, goal) : WayTo(from, goal);
		return body_ && IsVehicle(*body_) ? way : Unstuck(from, way); // sheds and ruins bar no path
	}
	for (LogicWallTrigger* next : world_.FindAll<LogicWallTrigger>()) {
		Vec3 beyond = next->object->Position() + Forward * 1.5f;
		return Unstuck(from, Sees(from, beyond) ? Towards(from, beyond) : WayTo(from, beyond - Forward * 3.5f));
	}
	return gate ? WayTo(from, gate->object->Position() + Forward * 4.0f) : Forward;
}

/// Sideways for a moment, where something that it looks over holds it up.
Vec3 Autopilot::Unstuck(Vec3 from, Vec3 way) {
	stalls_ = Apart(from, std::exchange(lastPlace_, from)) < 0.2f ? stalls_ + 1 : 0;
	if (stalls_ > MostStalls) backUntil_ = world_.time.now + random_.Range(0.2f, 1), stalls_ = 0;
	return world_.time.now < backUntil_ ? RightOf(way) * side_ - way * 0.3f : way;
}

/// The free direction that is nearest to the wanted one.
Vec3 Autopilot::AroundWalls(Vec3 from, Vec3 way) {
	for (float turn : {0.f, 40.f, -40.f, 80.f, -80.f, 130.f, -130.f}) {
		Vec3 turned = Euler({0, turn * side_, 0}) * Normalized(way);
		if (Sees(from, from + turned * 1.8f)) return turned;
	}
	return -way;
}

// ---- Fighting

/// Where shots that come its way, burning ground and hazards drive it.
Vec3 Autopilot::Danger(Vec3 from) {
	Vec3 away(0);
	for (BulletBase* shot : world_.FindAll<BulletBase>()) {
		Vec3 to = Flat(from - shot->object->Position()), flight = Normalized(Flat(shot->object->Forward()));
		float ahead = glm::dot(to, flight), beside = glm::dot(to, RightOf(flight));
		if (!shot->IsPlayerWeapon && shot->maxLifeTime > 0 && ahead > 0 && ahead < Wary && std::abs(beside) < 1)
			away += RightOf(flight) * (beside < 0 ? -1.0f : 1.0f);
	}
	for (GroundEffectBase* patch : world_.FindAll<GroundEffectBase>())
		if (patch->ActiveLayerMask.Has(GameConstant::LayerMask_Player) && Apart(patch->object->Position(), from) < 2.5f)
			away += Towards(patch->object->Position(), from);
	for (GroundSustainedInjury* hazard : world_.FindAll<GroundSustainedInjury>())
		if (hazard->IsHurting() && Apart(hazard->object->Position(), from) < HazardReach) {
			Vec3 off = Towards(hazard->object->Position(), from);
			away += off * 0.6f + RightOf(off) * side_; // around it, or it would never get past
		}
	return away;
}

static bool IsMarked(const std::vector<MarkShape*>& marks, Vec3 place) {
	constexpr float Margin = 0.5f; // m
	return std::ranges::any_of(marks, [&](MarkShape* mark) {
		Vec3 size = mark->object->WorldScale(), within = Flat(mark->object->ToLocal(place) * size);
		if (mark->kind == MarkShape::Kind::Disc) return glm::length(within) < size.x / 2 + Margin;
		return std::abs(within.x) < size.x / 2 + Margin && within.z > 0 && within.z < size.z;
	});
}
/// The shortest way off the marks that announce attacks; none when it stands on none, and isn't about to.
std::optional<Vec3> Autopilot::OffMarks(Vec3 from, Vec3 wanted) {
	auto marks = world_.FindAll<MarkShape>();
	std::erase_if(marks, [](MarkShape* mark) { return mark->object->WorldScale().x == 0; }); // an unlit keg's
	if (!IsMarked(marks, from)) return IsMarked(marks, from + Normalized(wanted) * 1.4f) ? std::optional(Vec3(0)) : std::nullopt;
	for (float far = 1.3f; far < 6; far += 0.8f)
		for (int turn = 0; turn < 360; turn += 20)
			if (Vec3 way = Euler({0, turn, 0}) * Forward; !IsMarked(marks, from + way * far) && Sees(from, from + way * far))
				return way;
	return std::nullopt;
}

/// Only a new crash hurts: pressed against somebody, it takes another run-up.
Vec3 Autopilot::Ram(Vec3 from, Vec3 way) {
	bool stalled = Apart(from, std::exchange(lastPlace_, from)) < 0.3f && world_.time.now > backUntil_ + 2 * ReactionTime;
	if (stalled) backUntil_ = world_.time.now + RunUp;
	return world_.time.now < backUntil_ ? -body_->object->Forward() : way;
}

/// It has had this body for a while, and one of another kind stands within the slime's reach.
bool Autopilot::IsTempted(PlayerBase& body, EnemyContainer& room) {
	if (body.IsMaster() || world_.time.now < swallowedAt_ + Novelty || IsGlued()) return false;
	auto near = room.GetAllCanControlEnemy(body.object, PlayerContainer::Instance()->MasterPlayer->AttachRange);
	return std::ranges::any_of(near, [&](EnemyBase* e) { return e->roleType != body.roleType; });
}

/// In the modes of crowds the boxes that enemies leave are what makes it stronger; in the city it needs the hearts too.
SceneObject* Autopilot::BoxInFight() {
	bool isHurt = GameData::CurrentGameType() == GameConstant::GameType::CrazyStage && body_->CurrentHp * 2 < body_->MaxHp;
	if (auto* heart = isHurt ? world_.Find<LootHeart>() : nullptr) return heart->object;
	if (auto* box = world_.Find<LootCardBox>()) return box->object;
	if (auto* box = world_.Find<LootShopBox>()) return box->object;
	auto* box = world_.Find<LootBossShopBox>();
	return box ? box->object : nullptr;
}

Vec3 Autopilot::Fight(PlayerBase& body, EnemyContainer& room) {
	if (IsTempted(body, room)) return LeaveBody();
	Vec3 from = body.object->Position();
	if (body.IsMaster()) {
		auto& slime = static_cast<QuibPlayer&>(body);
		if (!room.GetAllCanControlEnemy(body.object, slime.AttachRange).empty())
			return pushing_ ? Vec3(0) : Forward; // lifting the thumb swallows
		auto isPrey = [](EnemyBase& e) { return !e.IsBoss() && RoleTypeSO::Instance()->CanPossess(e.roleType); };
		bool fightsAsSlime = TheRun().HaveSlimeSkill(); // such items shrink its reach to next to nothing
		if (EnemyBase* prey = fightsAsSlime ? nullptr : Nearest(room, from, isPrey)) return WayTo(from, prey->object->Position());
	}
	if (SceneObject* box = IsTower(body) ? nullptr : BoxInFight()) return WayTo(from, box->Position());
	EnemyBase* foe = Nearest(room, from, [](EnemyBase& e) { return e.CanBeTarget() && !e.IsFriend && !e.IsStaticProp(); });
	if (!foe) return IsTower(body) ? LeaveBody() : WayOn(from); // more may wait further on
	Vec3 at = foe->object->Position(), away = Towards(at, from);
	if (IsVehicle(body)) return Ram(from, WayTo(from, at));
	if (IsTower(body)) return Apart(from, at) < body.AttackRange && Sees(from, at) ? -away : LeaveBody();
	if (Vec3 danger = Danger(from); glm::length(danger) > 0.1f) return AroundWalls(from, danger);
	if (foe->IsBoss() && foe->IsAttacking && Apart(from, at) < MeleeReach + 1) return AroundWalls(from, away);
	if (Apart(from, at) > body.AttackRange * 0.85f || !Sees(from, at)) return WayTo(from, at);
	if (body.object->GetInChildren<MeleeBase>())
		return foe->IsAttacking ? AroundWalls(from, away) : -away; // it swings while it steers
	return AroundWalls(from, RightOf(away) * side_ + away * (Apart(from, at) < body.AttackRange * 0.6f ? 1.5f : 0));
}

/// In stages and chapters nobody ever wins the room of the rest.
bool Autopilot::IsFighting() const {
	return room_ && !room_->IsClear &&
	    !(room_->levelPart->IsRestPart && GameData::CurrentGameType() != GameConstant::GameType::EndlessStage);
}

Vec3 Autopilot::Decide(PlayerBase& body) {
	if (random_.Chance(0.15f)) side_ = -side_;
	if (IsFighting()) {
		Vec3 way = Fight(body, *room_);
		return way == Vec3(0) || IsVehicle(body) ? way : OffMarks(body.object->Position(), way).value_or(way);
	}
	Vec3 from = body.object->Position();
	if (!IsTower(body) && !IsWide(body)) return WayOn(from);
	return IsGlued() && IsWide(body) ? Ram(from, WayOn(from)) : LeaveBody();
}

/// With that relic each hit on the slime is a death, and the run's figures would tell nothing else.
static bool IsGlassSlime(OfferCard* card) {
	std::string name = StringTemplate::TextOf("ItemName:GlassSlime");
	return std::ranges::any_of(card->object->GetAllInChildren<Text>(), [&](Text* text) { return text->text == name; });
}

/// Who has such an item fights as a slime from then on. A beginner leaves it to the veterans.
static bool GivesUpSwallowing(const ItemDataSO& item) { return std::ranges::count(item.tags, ItemTag::NoPossess); }

void Autopilot::AnswerPanel() {
	auto panels = world_.FindAll<ModalPanel>();
	if (panels.empty()) return;
	ModalPanel* panel = panels[looks_++ % panels.size()]; // of two, only the upper one answers
	auto button = [&](const char* name) {
		SceneObject* found = panel->object->FindDeep(name);
		return found && found->IsActive() ? found : nullptr;
	};
	SceneObject* choice = button("Leave");
	if (auto* shop = SceneObject::As<ItemShop>(panel)) {
		for (size_t i = shop->Cards().size(); i-- > 0;)
			if (shop->CanBuy(i) && (isVeteran_ || !GivesUpSwallowing(*shop->Items()[i])))
				choice = shop->Cards()[i]->button->object;
	} else if (auto* offers = SceneObject::As<ShopPanel>(panel)) {
		auto cards = offers->Cards();
		if (cards.size() > 1) std::erase_if(cards, IsGlassSlime);
		if (!SceneObject::As<ConsumeItemShop>(panel) || !choice) choice = random_.Pick(cards)->button->object;
	} else if (button("Get")) {
		choice = button("Get");
	} else if (!hasUpgraded_ && Tap(button("Upgrade"))) {
		hasUpgraded_ = true;
		return;
	}
	Tap(choice);
}

void Autopilot::BecomeVeteran() {
	isVeteran_ = knowsTricks = true;
	for (GeneType gene : AllOf<GeneType>())
		for (int level = 0; level < std::min(VeteranLevel, GeneDataControl::GetGeneData(gene)->maxLevel); level++)
			GeneGameData::Instance().UpgradeGene(gene);
	for (const char* strength : {"PropLevel_Hp", "PropLevel_DamageBonus"}) GamePlayerPrefs::SetInt(strength, VeteranStrength);
	for (auto& item : BuilderDataControl::Instance()->builderList) BuilderGameData::Instance().Unlock(item.builderItemType);
	DifficultDataControl::SetDifficult(DifficultType::RandomLevel, 2);
}

/// Dashes off the marks of attacks, and lets a charge go every few seconds.
void Autopilot::UseTricks(PlayerBase& body) {
	if (pushing_ && body.CanDash() && IsMarked(world_.FindAll<MarkShape>(), body.object->Position()))
		for (bool down : {true, false}) world_.Get<Input>().PadButton(0, "East", down);
	if (world_.time.now < releaseAt_) return;
	releaseAt_ = world_.time.now + ChargeTime;
	HoldCharge(false);
	HoldCharge(true);
}

void Autopilot::Steer() {
	PlayerContainer* party = PlayerContainer::Instance();
	body_ = party ? party->ControlledPlayerBase : nullptr;
	// A stick that stays held would move a panel's focus, and walk off in the next scene.
	bool isAway = !body_ || LoadingScene::Loading() || GameManager::State() == GameState::Success;
	if (isAway || GameManager::IsGamePause() || GameManager::State() == GameState::Fail) LetGo();
	if (!body_) return;
	Count(*body_);
	CountPurchases();
	hasUpgraded_ &= GameManager::IsGamePause();
	bool hasNewLife = revives && GameData::CurrentGameType() != GameConstant::GameType::MainStage; // a chapter stage has none
	if (hasNewLife && !TheRun().CanReborn()) TheRun().tempAddRebornCount = TheRun().rebornCount + 1;
	if (GameManager::State() == GameState::Fail) return;
	if (GameManager::IsGamePause()) {
		if (answersPanels && world_.time.frame % 30 == 0) AnswerPanel();
	} else if (isAway) {
		return;
	} else if (!party->object->IsActive()) { // a clean-up room
		Push(Cleaner::WayOn(world_));
		progressAt_ = world_.time.realNow;
	} else if (body_->IsScaleHide) {
		Push(Vec3(0));
	} else if (world_.time.now >= decideAt_) {
		decideAt_ = world_.time.now + ReactionTime;
		Push(Decide(*body_));
		if (knowsTricks && room_ && !room_->IsClear) UseTricks(*body_);
	}
}

// ---- Keeping book

void Autopilot::Count(PlayerBase& body) {
	if (room_ && !visits.back().won && room_->IsClear) visits.back().won = true;
	if (EnemyContainer* room = EnemyContainer::Instance(); room && room != room_.Get()) {
		room_ = room;
		visits.push_back({room->levelPart->object->Name().substr(room->levelPart->object->Name().rfind('/') + 1)});
		kills_ = -1;
	}
	if (room_ && !room_->IsClear) {
		Visit& visit = visits.back();
		visit.seconds += world_.time.delta;
		visit.bodies = int(room_->controlledList.size());
		visit.damage += std::max(0, hp_ - body.CurrentHp);
		if (std::exchange(kills_, room_->KillEnemyCount) != room_->KillEnemyCount) progressAt_ = world_.time.realNow;
		EnemyBase* boss = Nearest(*room_, Vec3(0), [](EnemyBase& e) { return e.IsBoss(); });
		if (boss && std::exchange(bossHp_, boss->CurrentHp) > boss->CurrentHp) progressAt_ = world_.time.realNow;
	}
	if (std::exchange(revivals_, TheRun().rebornCount) < TheRun().rebornCount && !visits.empty()) visits.back().deaths++;
	inBody_ = !body.IsMaster();
	if (!inBody_) swallowedAt_ = world_.time.now;
	hp_ = body.CurrentHp;
}

void Autopilot::CountPurchases() {
	if (!itemsHeld_ && !GameManager::IsGamePause()) return;
	auto* shop = world_.Find<ItemShop>();
	if (!shop || visits.empty()) return itemsHeld_.reset();
	Visit& visit = visits.back();
	int held = 0;
	for (const HeldItem& item : TheRun().ItemDicts) held += item.count;
	if (!itemsHeld_) {
		int priceOfAll = 0;
		for (const ItemDataSO* item : shop->Items()) priceOfAll += ItemShop::PriceOf(*item);
		visit.shops++;
		visit.richShops += GameData::Instance()->GetTempResByType(GameConstant::ResType::Gold) >= priceOfAll;
	}
	visit.bought += held - itemsHeld_.value_or(held);
	itemsHeld_ = held;
}

/// Who stands where in the room.
std::string Autopilot::Situation() {
	if (Vec3 at = body_ ? body_->object->Position() : Vec3(0); goal_)
		return FillText("at {0:0.0}, {1:0.0} on its way to {2:0.0}, {3:0.0}", {at.x, at.z, goal_->x, goal_->z});
	if (auto* panel = world_.Find<ModalPanel>()) return panel->object->Path() + " is open";
	if (!room_) return "no room has begun";
	auto tell = [&](ActorBase& who) {
		Vec3 at = room_->levelPart->object->ToLocal(who.object->Position());
		return FillText("{0} at {1:0.0}, {2:0.0}; ", {ToText(who.roleType), at.x, at.z});
	};
	std::string text = visits.back().room + ": ";
	if (body_) text += "the player's " + tell(*body_);
	for (EnemyBase* e : room_->aliveEnemyList)
		if (e) text += tell(*e);
	return text;
}

/// Off the floor, or on the wrong side of a gate that is shut for the fight.
bool Autopilot::IsAstray() {
	if (!body_ || !body_->object->IsActive() || body_->IsScaleHide || GameManager::IsStageLoading()) return false;
	constexpr float Leap = 1; // m; up there he passes over corners
	if (body_->object->Position().y > Leap) return false;
	Vec3 at = Flat(body_->object->Position());
	// A ray could pass between two floors.
	if (!world_.Get<Physics>().SphereCast(at + Up, 0.05f, -Up, 2, world_.LayerMask("Ground"))) return true;
	if (!IsFighting()) return false;
	LogicWallControl& walls = *room_->levelPart->logicWallControl;
	return at.z < walls.StartWall->object->Position().z - GateDepth ||
	    (walls.EndWall && at.z > walls.EndWall->object->Position().z + GateDepth);
}

std::string Autopilot::Fault() {
	if (world_.errorCount) return world_.errors.front();
	if (IsAstray()) return "it is out of the room: " + Situation();
	if (world_.time.realNow - progressAt_ > Patience) return "it gets nowhere: " + Situation();
	if (!room_ || room_->IsClear || world_.time.frame % 60) return "";
	SceneObject* stand = room_->levelPart->logicWallControl->standPointTrans;
	Vec3 entrance = (stand ? stand : room_->levelPart->object)->Position();
	if (LogicWall* gate = room_->levelPart->logicWallControl->StartWall) // a chapter's stand lies before its gate
		entrance.z = std::max(entrance.z, gate->object->Position().z + 2 * GateDepth);
	std::vector<Vec3> way;
	auto isCutOff = [&](EnemyBase& e) {
		world_.Get<Navigation>().FindPath(entrance, e.object->Position(), way);
		return way.empty() || Apart(way.back(), e.object->Position()) > 1 || e.object->Position().y > 1;
	};
	EnemyBase* cutOff = Nearest(*room_, entrance, isCutOff);
	return cutOff ? "no way leads to " + cutOff->object->Path() : "";
}

std::string Autopilot::PlayRun(const std::function<void()>& afterFrame) {
	return PlayUntil([] { return GameManager::State() == GameState::Success; }, afterFrame);
}
std::string Autopilot::PlayRoom(const std::function<void()>& afterFrame) {
	return PlayUntil([this] { return !visits.empty() && visits.back().won; }, afterFrame);
}
std::string Autopilot::WalkTo(Vec3 place, const std::function<void()>& afterFrame) {
	goal_ = place;
	std::string fault = PlayUntil([&] { return body_ && Apart(body_->object->Position(), place) < Arrived; }, afterFrame);
	goal_.reset();
	Push(Vec3(0));
	return fault;
}
std::string Autopilot::PlayUntil(const std::function<bool()>& done, const std::function<void()>& afterFrame) {
	progressAt_ = world_.time.realNow;
	while (!done()) {
		auto inControl = [this] {
			return body_ && !body_->IsScaleHide && GameManager::IsRunning() && !GameManager::IsStageLoading();
		};
		bool wasInControl = inControl();
		double before = ThreadMilliseconds();
		world_.Frame(1 / 60.0f);
		if (wasInControl && inControl()) frameWork.push_back(float(ThreadMilliseconds() - before));
		Steer();
		if (afterFrame) afterFrame();
		if (std::string fault = Fault(); !fault.empty()) return fault;
	}
	return "";
}
