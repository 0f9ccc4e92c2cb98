/*
 * Leads the player out of a won room: a stand appears, its reward is taken, the doors open, and a
 * door or the rocket takes him on. EndlessFinishLogic shows the stand whose kind equals the
 * room's, or opens the doors at once if there is none. When a reward closes, the stand opens the
 * doors and has EndlessManager finish and save the room; the chosen door then passes its kind to
 * LoadNextPart. In a boss's room the stand waits for ShowBossReward, and the rocket leads to
 * NextZone. SetUp has to run first, because it sets the room's kind and the kinds of the doors.
 */
#include "game/flow/endless/EndlessFinishLogic.h"

#include <algorithm>
#include <array>

#include "engine/anim/Animator.h"
#include "engine/nav/Navigation.h"
#include "engine/physics/Collider.h"
#include "engine/ui/Graphic.h"
#include "game/actors/PlayerContainer.h"
#include "game/actors/QuibPlayer.h"
#include "game/actors/rules/RoleTypeSO.h"
#include "game/core/EventManager.h"
#include "game/core/GameManager.h"
#include "game/core/PoolManager.h"
#include "game/core/sound/Sound2D.h"
#include "game/core/util/Numbers.h"
#include "game/core/util/TavroUtils.h"
#include "game/data/GameData.h"
#include "game/effects/PlaceEffect.h"
#include "game/enemies/EnemyContainer.h"
#include "game/enemies/EnemyRewards.h"
#include "game/flow/endless/EndlessManager.h"
#include "game/flow/endless/EndlessProgressData.h"
#include "game/flow/loot/LootControl.h"
#include "game/flow/loot/Pickups.h"
#include "game/flow/rooms/LevelPart.h"
#include "game/flow/rooms/RoomFixtures.h"
#include "game/flow/stage/ChapterFinish.h"
#include "game/input/JoystickControl.h"
#include "game/run/panels/ItemShops.h"
#include "game/run/panels/PartnerShops.h"
#include "game/run/panels/RewardShops.h"
#include "game/ui/widgets/UiHelpers.h"

using namespace GameConstant;

REGISTER_COMPONENT(LevelPartReward)
REGISTER_COMPONENT(LevelPartFinishLogic)
REGISTER_COMPONENT(EndlessFinishDoor)
REGISTER_COMPONENT(EndlessFinishLogic)
REGISTER_COMPONENT(EndlessRocket)

static constexpr float StandRise = 0.35f, RocketRise = 0.9f; // s until it can be used

static constexpr float AskingDistance = 5; // m from the middle of the doors
static constexpr float WonTime = 1.2f; // s in which the player reads that the room is won

static constexpr float PlayerGap = 2.8f, StandRadius = 1.2f; // m

// The search starts at the enclosing LevelPart, so a stand needn't be a child of the finish;
// without a LevelPart only the part's own children are searched.
static std::vector<LevelPartReward*> StandsOfRoom(const SceneObject& part) {
	auto* room = part.GetInParents<LevelPart>();
	return (room ? *room->object : part).GetAllInChildren<LevelPartReward>(true);
}

// ---- Stands

void LevelPartReward::Init() {
	// SetUp and Show both call this, and the flag keeps the model from being made twice.
	if (std::exchange(isInit_, true) || mPartRewardType == PartRewardType::BuilderCage) return; // a cage is its own model
	world->Instantiate(
	    "Entities/Prefabs/EndlessLevel/EndlessLevelLogic/Model/" + ToText(mEndlessPartType) + "RewardModel", {rootGo});
}

void LevelPartReward::OpenDoors() const {
	if (auto* finish = RoomFinish::Around(*object)) finish->OpenDoor();
}

void LevelPartReward::Show() {
	Init();
	// Without work or a hammer the smithy isn't shown, and the doors open at once so that the
	// player can go on.
	bool hasWork = ModeReach::SmithyHasWork() && GameData::Instance()->GetTempResByType(ResType::Hammer) > 0;
	if (mPartRewardType == PartRewardType::Smithy && !hasWork) return OpenDoors();
	MakeWayForPlayer();
	object->SetActive(true);
	LogTrace("Reward Show " + ToText(mPartRewardType));
	if (auto* animator = GetComponent<Animator>()) animator->Play("Show");
	// The trigger follows after StandRise, so a player who is already close can't set it off while
	// it is still rising.
	world->After(this, StandRise, [this] { TavroUtils::SetActive(triggerGo, true); });
}

/// It comes up beside him, not in his place.
void LevelPartReward::MakeWayForPlayer() {
	SceneObject* player = PlayerContainer::Steered();
	if (!player || FlatDistance(player->Position(), object->Position()) >= PlayerGap) return;
	Vec3 from = Flat(player->Position()), way = Normalized(Flat(object->Position()) - from);
	// With both on the same spot there is no direction to keep, so Right stands in.
	if (way == Vec3(0)) way = Right;
	// The turns begin with the stand's own direction and end with the opposite one. The ray
	// reaches 4 m, the gap of 2.8 and the stand's radius of 1.2, so that its far edge is clear
	// too. The position is set before the test: if all six are blocked, the stand stays at the
	// last one, behind the player.
	for (float turn : {0, 60, -60, 120, -120, 180}) {
		Vec3 side = Euler({0, turn, 0}) * way;
		object->SetPosition(from + side * PlayerGap);
		if (!world->Get<Navigation>().Raycast(from, from + side * (PlayerGap + StandRadius))) return; // no wall is there
	}
}

void LevelPartReward::OnTriggered() {
	// Only the first step on the stand starts a reward; further triggers while its panel is open
	// do nothing.
	if (!std::exchange(isTriggered_, true)) Run(Reward());
}

Task LevelPartReward::Reward() {
	co_await NextFrame();
	co_await NextFrame();
	LootControl::Instance()->GrantRoomsLoot(); // what still flies buys something here
	// A panel can hold this callback longer than the stand exists, so it keeps a Ref and tests it
	// before the call.
	auto close = [self = Ref(this)] {
		if (self) self->OnRewardClose();
	};
	switch (mPartRewardType) {
		case PartRewardType::Shop: ItemShop::GetItemShop()->Open(close); break;
		case PartRewardType::ConsumeShop: ConsumeItemShop::GetItemShop()->Open(close); break;
		case PartRewardType::Smithy: Smithy::GetSmithy()->Open(close); break;
		case PartRewardType::Relic: RelicShop::GetRelicShop()->Open(close); break;
		// No panel opens here, so the clear is reported directly; close isn't called and the doors
		// stay as they are.
		case PartRewardType::Rocket: EventManager::TriggerEvent(EVENT_LEVELPART_CLEAR); break;
		case PartRewardType::Turntable: LogError("Turntable is not ready"); break;
		case PartRewardType::Res:
			PlaceEffect("Effect/Prefabs/Effect_get", object->Position());
			// The result of CalculateRes is unpacked into the arguments of GainRes. It pays at
			// once, so close follows here and not from a panel.
			std::apply(GainRes, EndlessStageControl::Instance()->CalculateRes(mEndlessPartType));
			close();
			break;
		case PartRewardType::BuilderCage:
			if (auto* cage = GetComponent<CageTrigger>()) cage->TriggeredWithAction(close);
			break;
		case PartRewardType::None: break; // a slime's cage opens by itself
	}
}

// Shared end of all rewards that close. FinishRoom comes last and saves the run with the room
// marked as finished; a save without that mark would build the room again as not yet won.
void LevelPartReward::OnRewardClose() {
	if (auto* animator = GetComponent<Animator>()) animator->Play("Hide");
	OpenDoors();
	EventManager::TriggerEvent(EVENT_LEVELPART_CLEAR);
	EndlessManager::Instance()->FinishRoom();
}

void LevelPartFinishLogic::OnStart() {
	if (IsAutoOpen) world->After(this, 0.5f, [this] { Show(); });
}

SceneObject* LevelPartFinishLogic::WayOn() const { return wayOn ? wayOn.Get() : portalGo ? portalGo.Get() : object; }

void LevelPartFinishLogic::Show() {
	// The timer of IsAutoOpen and an outside call may both arrive here; the second finds the flag
	// set and does nothing.
	if (std::exchange(isShow_, true)) return;
	for (LevelPartReward* stand : StandsOfRoom(*object)) stand->Show();
	TavroUtils::SetActive(portalGo, true);
	if (animator) animator->Play("Open");
}

// ---- Doors

void EndlessFinishDoor::InitDoor(EndlessPartType kind) {
	// A locked door shows just its lock, without sign or label. An Empty door keeps its label but
	// has no sign, and the picture is hidden for a kind that has no asset.
	kind_ = kind;
	lockGo->SetActive(kind == EndlessPartType::Lock);
	doorTypeGo->SetActive(kind != EndlessPartType::Lock && kind != EndlessPartType::Empty);
	label->object->SetActive(kind != EndlessPartType::Lock);
	if (kind != EndlessPartType::Lock) WriteLabel();
	std::string picture = "UI/Texture/UITexture/endlessdoor/" + ToText(kind);
	partTypeSprite->object->SetActive(CurrentAssets().Exists(picture));
	if (partTypeSprite->object->IsActiveSelf()) partTypeSprite->SetPicture(picture);
}

void EndlessFinishDoor::WriteLabel() {
	// The function holds its own copies of kind and reward, so a change of askedFor_ reaches the
	// label only through another WriteLabel.
	Ui::SetText(label, [kind = kind_, reward = askedFor_] {
		auto nameOf = [](EndlessPartType part) { return TavroUtils::GetString("EndlessDoor:" + ToText(part)); };
		return reward == EndlessPartType::Empty ? nameOf(kind)
		                                        : FillText(TavroUtils::GetString("Door:RewardFirst"), {nameOf(reward)});
	});
}

void EndlessFinishDoor::AskFor(EndlessPartType reward) {
	// OnUpdate calls this every frame; comparing with the old value keeps the label from being
	// written again without a change.
	if (kind_ != EndlessPartType::Lock && std::exchange(askedFor_, reward) != reward) WriteLabel();
}

/// What the room's stand gives once it is won; the other kinds tell what waits there.
static bool IsReward(EndlessPartType kind) {
	using enum EndlessPartType;
	// This lists the exceptions, so a newly added kind counts as a reward until it is entered
	// here.
	return !std::ranges::count(std::array{Lock, Empty, Rest, Boss, Elite, GoldPig}, kind);
}

void EndlessFinishDoor::OpenDoor() {
	// A locked door stays shut even when the whole list is opened, and an open one doesn't replay
	// its clip.
	if (kind_ == EndlessPartType::Lock || std::exchange(isOpen_, true)) return;
	rewardGo->SetActive(IsReward(kind_));
	animator->Play("Open");
	// The doors of a room open in one loop and share this key, so the sound is gated for all of
	// them together.
	if (TavroUtils::CanClick("door", 0.5f)) Sound2D::PlayEffect("Audio/world/door");
}

// Stay, not enter: a player who already stands in the doorway goes through as soon as the
// conditions in Triggered hold.
void EndlessFinishDoor::OnTriggerStay(Collider& other) {
	if (other.object->Layer() == LayerMask_Player) Triggered();
}

void EndlessFinishDoor::Triggered() {
	if (!isOpen_ || GameManager::IsStageLoading() || !GameManager::IsRunning() || EnemyRewards::IsChoiceDue()) return;
	// Closed before the load, because the trigger keeps firing while he stands here and would ask
	// for a second room.
	isOpen_ = false;
	EndlessManager::Instance()->LoadNextPart(kind_);
	GameData::Instance()->FinishGameProcess(Process_FinishFirstLevelPart);
}

// ---- The room's end

LevelPartReward* EndlessFinishLogic::OwnStand() const {
	for (LevelPartReward* stand : StandsOfRoom(*object))
		if (stand->mEndlessPartType == currentPartType_) return stand;
	return nullptr;
}

/// What a boss leaves brings a rocket, and no door opens in his room.
SceneObject* EndlessFinishLogic::WayOn() const {
	// Only a boss's room sets rocket_. There the way leads to the prize while one lies in the
	// world, then to the rocket.
	if (!rocket_) return object;
	auto* prize = world->Find<LootBossItem>();
	return prize ? prize->object : rocket_->object;
}

void EndlessFinishLogic::SetUp(EndlessPartType kind, const std::vector<EndlessPartType>& doors, bool isFinish) {
	currentPartType_ = kind;
	// Doors without an entry are locked: with three doors and two kinds, the third gets Lock.
	for (size_t i = 0; i < doorList.size(); i++) doorList[i]->InitDoor(i < doors.size() ? doors[i] : EndlessPartType::Lock);
	// OwnStand compares with currentPartType_, so that has to be set before this.
	if (kind == EndlessPartType::Boss) rocket_ = OwnStand();
	LevelPart& room = *object->GetInParents<LevelPart>();
	// A room that was already won is put straight into its final state: no enemies, no end wall,
	// and its exit ready. Setting isShow_ makes a later Show do nothing, so the reward isn't
	// offered again.
	if (isFinish) {
		isShow_ = room.WasWon = true;
		if (room.enemyContainer) room.enemyContainer->Disable();
		if (room.logicWallControl->EndWall) room.logicWallControl->EndWall->Hide();
		EventManager::TriggerEvent(EVENT_LEVELPART_CLEAR);
		return kind == EndlessPartType::Boss ? ShowBossReward() : OpenDoor();
	}
	if (kind == EndlessPartType::GoldPig && room.enemyContainer)
		if (SceneObject* pig = PoolManager::CreatePool(RoleTypeSO::EnemyPath("Piggy"), room.enemyContainer->object))
			pig->SetLocalPosition({0, 0, 30});
	// A rest room's doors don't wait for Show.
	if (kind == EndlessPartType::Rest) OpenDoor();
	if (LevelPartReward* stand = OwnStand()) stand->Init();
}

void EndlessFinishLogic::InitCurrentPart(EndlessPartType kind) {
	EndlessStageControl& tower = *EndlessStageControl::Instance();
	PlayerBase& player = *PlayerContainer::Instance()->ControlledPlayerBase.Get();
	// The share of health left, such as 0.25 for 30 of 120; the lower bound of 1 prevents a
	// division by zero.
	float health = float(player.CurrentHp) / float(std::max(1, player.MaxHp));
	std::vector doors = kind == EndlessPartType::Boss ? std::vector(doorList.size(), EndlessPartType::Lock)
	                                                  : tower.GetRandomType(int(doorList.size()), health);
	// The object's name is the prefab path here, because Travel renames the room before this call;
	// a resumed run loads the room by it. The record has to be in the list before SaveDatas below.
	tower.chooseLevelPartData.push_back({tower.CurrentZone, tower.TheZonePartNo, tower.TotalShowPartCount,
	    object->GetInParents<LevelPart>()->object->Name(), doors, kind});
	SetUp(kind, doors, false);
	EndlessProgressData::SaveDatas();
}

void EndlessFinishLogic::InitSavedPart(const EndlessStageControl::LevelPartData& record) {
	// The heart was used before the save, so it goes before the player can take it twice. The
	// room's record is already in the tower's list, so none is added.
	if (record.isHeartTaken)
		for (LootHeart* heart : object->GetInParents<LevelPart>()->object->GetAllInChildren<LootHeart>()) heart->Remove();
	SetUp(record.currentPartType, record.showDoorType, record.isFinish);
}

void EndlessFinishLogic::Show() {
	if (std::exchange(isShow_, true)) return;
	asksAt_ = world->time.now + WonTime;
	// The boss's stand is his rocket, which waits for ShowBossReward. OpenDoor then only sets
	// isOpen_, as the doors InitCurrentPart gives such a room are all locked.
	LevelPartReward* stand = currentPartType_ == EndlessPartType::Boss ? nullptr : OwnStand();
	stand ? stand->Show() : OpenDoor();
}

void EndlessFinishLogic::OnUpdate(float) {
	SceneObject* player = PlayerContainer::Steered();
	// The doors name the reward only between the win and their opening, after WonTime and within
	// AskingDistance. Otherwise Empty brings back their own names.
	bool isAsked = isShow_ && !isOpen_ && world->time.now >= asksAt_ && player &&
	    FlatDistance(player->Position(), object->Position()) < AskingDistance;
	for (EndlessFinishDoor* door : doorList) door->AskFor(isAsked ? currentPartType_ : EndlessPartType::Empty);
}

void EndlessFinishLogic::OpenDoor() {
	isOpen_ = true;
	for (EndlessFinishDoor* door : doorList) door->OpenDoor();
}

// It doesn't look at isShow_, so it also works from SetUp, which has already set that flag for a
// resumed room.
void EndlessFinishLogic::ShowBossReward() {
	if (LevelPartReward* stand = OwnStand()) stand->Show();
}

// ---- The rocket

void EndlessRocket::OnEnable() { readyAt_ = world->time.now + RocketRise; }
void EndlessRocket::OnTriggerStay(Collider& other) {
	// It is tested for as long as he stays inside, so coming before RocketRise is over delays the
	// launch but doesn't lose it.
	if (other.object->Layer() == LayerMask_Player && world->time.now >= readyAt_) GoToNextZone();
}

void EndlessRocket::GoToNextZone() {
	// The state is tested first, so a failed run doesn't use up canTrigger_; after one launch the
	// flag stays off.
	if (GameManager::State() == GameState::Fail || !std::exchange(canTrigger_, false)) return;
	rocketAnimator->Play("rocketlaunch");
	fireGo->SetActive(true);
	RocketFall::Rumble();
	if (auto* stick = JoystickControl::Instance()) stick->CancelTouch(), stick->DisableDrag();
	PlayerContainer& party = *PlayerContainer::Instance();
	party.ControlledPlayerBase->HideScale(true);
	party.ScaleHideFollower();
	Sound2D::PlayEffect("Audio/slime/swallow");
	world->tweens.Move(party.ControlledPlayerTrans(), object->Position() + Up * 2.0f, 0.3f);
}

// GoToNextZone only starts the clip; the zone changes here, after it.
void EndlessRocket::ChangeScene() { EndlessManager::Instance()->NextZone(); }
