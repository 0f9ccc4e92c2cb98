/*
 * Brings the party from room to room, hands out ready-made bodies, and answers the triggers of
 * rest areas, traps and doors. A change of rooms runs through Leave, PlaceParty and Arrive in that
 * order: the first marks the stage as loading and draws the curtain, the second moves the hidden
 * party, the third lifts the curtain and clears the mark. TurnBack takes the place of Arrive when
 * the new room is of no use, and clears the mark as well. Bodies come from MakeOfferedBody,
 * whether granted at once or set out in a rest area, and reach the player through TakeBody.
 */
#include "game/flow/rooms/RoomFixtures.h"

#include "engine/anim/Animator.h"
#include "engine/anim/Feedback.h"
#include "engine/physics/Collider.h"
#include "engine/render/Camera.h"
#include "game/actors/PlayerContainer.h"
#include "game/actors/QuibPlayer.h"
#include "game/actors/rules/RoleTypeSO.h"
#include "game/core/EventManager.h"
#include "game/core/GameApplication.h"
#include "game/core/GameManager.h"
#include "game/core/SceneInstance.h"
#include "game/core/scenes/LoadingScene.h"
#include "game/core/scenes/SceneParts.h"
#include "game/core/sound/Sound2D.h"
#include "game/core/util/TavroUtils.h"
#include "game/data/GameData.h"
#include "game/enemies/EnemyBase.h"
#include "game/enemies/EnemyContainer.h"
#include "game/flow/rooms/LevelPart.h"
#include "game/flow/rooms/ModeCalls.h"
#include "game/input/JoystickControl.h"
#include "game/run/rules/ModeReach.h"
#include "game/store/rules/AdManager.h"
#include "game/ui/widgets/PanelBase.h"
#include "game/weapons/Hits.h"

using namespace GameConstant;

REGISTER_COMPONENT(RocketFall)
REGISTER_COMPONENT(CutSceneCanvas)
REGISTER_COMPONENT(RestTrigger)
REGISTER_COMPONENT(ShopEnemyHolder)
REGISTER_COMPONENT(HpRecovery)
REGISTER_COMPONENT(TrapTrigger)
REGISTER_COMPONENT(ForceJumpOutTrigger)
REGISTER_COMPONENT(ExitDoorTrigger)
REGISTER_COMPONENT(DoorTrigger)

static constexpr float CurtainFall = 0.25f; // real s
static constexpr float CurtainTime = 0.5f; // real s that a new room stays hidden, and as long again until it wakes
static constexpr float StepOutTime = 0.5f; // real s from the rocket's rest to the player
// Handed to InitSpawnEnemy for each offered body, whatever stage is being played.
static constexpr int OfferedBodyLevel = 20;

void GoToMainBase() { LeaveForScene(SCENE_MAINBASE, SCENE_LOADINGSCENE, GameType::None); }

bool GrantBody(RoleType role) {
	auto* party = PlayerContainer::Instance();
	auto* room = EnemyContainer::Instance();
	// The body is made at the player's own place and rotation, but as a child of the room. Without
	// a party, a room or a usable template nothing is taken over, and the caller gets false.
	EnemyBase* enemy = party && room ? MakeOfferedBody(role, *room->object, *party->ControlledPlayerTrans()) : nullptr;
	if (!enemy) return false;
	enemy->IsActive = true;
	party->TakeBody(*enemy);
	return true;
}

EnemyBase* MakeOfferedBody(RoleType role, SceneObject& parent, const SceneObject& at) {
	SceneObject* made =
	    parent.world->Instantiate(RoleTypeSO::EnemyPath(ToText(role)), {&parent, Pose{at.Position(), at.Rotation()}});
	auto* enemy = made ? made->GetInChildren<EnemyBase>() : nullptr;
	if (!enemy) return nullptr;
	// Set before InitSpawnEnemy, so that the mark already stands while the enemy is being set up.
	enemy->IsAdEnemy = true;
	enemy->InitSpawnEnemy(OfferedBodyLevel, false);
	return enemy;
}

// ---- Between rooms

Task RoomChange::Leave(Ref<LevelPart> old) {
	PlayerContainer& party = *PlayerContainer::Instance();
	GameManager::SetStageLoading(true);
	if (auto* stick = JoystickControl::Instance()) stick->CancelTouch(), stick->DisableDrag();
	party.ControlledPlayerBase->isInRest = true;
	// With no old room there is nothing to hide, so the curtain stays up and the change goes
	// straight on. The loading mark and the disabled stick remain in force all the same.
	if (!old) co_return;
	// The old room may only go once the curtain covers it, so this waits for the 0.25 s of its
	// fall.
	if (auto* curtain = SceneInstance<CutSceneCanvas>()) co_await curtain->Show();
	// A leap would end in the old room's place, and who has left the scene sees no other room of it.
	co_await Until([&party] { return !party.MasterPlayer->IsReturning && !LoadingScene::Loading(); });
	party.world->Destroy(old->object);
}

void RoomChange::PlaceParty(Vec3 at) {
	PlayerContainer& party = *PlayerContainer::Instance();
	party.ControlledPlayerTrans()->SetPosition(at);
	party.ControlledPlayerBase->HideScale(false);
	party.ScaleHideFollower();
	party.ResetFollowerPos(at);
	// Comes last, when the player stands at his new place; the camera then jumps there instead of
	// travelling across from the old room.
	if (party.virtualCamera) party.virtualCamera->Snap();
}

// Without a rocket this lasts two CurtainTimes, 0.5 + 0.5 = 1 real second: one with the room still
// hidden, one with the party in sight before the room may wake. With a rocket the curtain lifts at
// once, and the player stays hidden until AnimationFinish shows him.
Task RoomChange::Arrive(bool byRocket) {
	PlayerContainer& party = *PlayerContainer::Instance();
	if (!byRocket) co_await RealSeconds(CurtainTime);
	if (auto* curtain = SceneInstance<CutSceneCanvas>()) curtain->Hide();
	GameManager::SetStageLoading(false);
	if (byRocket) co_return co_await RocketFall::Drop(party.ControlledPlayerTrans()->Position());
	party.ControlledPlayerBase->ShowScale(false);
	party.ScaleShowFollower();
	co_await RealSeconds(CurtainTime);
}

Task RoomChange::TurnBack() {
	GameManager::SetStageLoading(false);
	co_await Until([] { return !LoadingScene::Loading(); });
	GoToMainBase();
}

// The wait asks again and again whether the rocket is done. It holds a Ref, not a bare pointer, so
// a rocket that is destroyed early reads as null and ends the wait. A missing template ends it at
// once in the same way.
Wait RocketFall::Drop(Vec3 at) {
	SceneObject* made =
	    World::Current()->Instantiate("Prefabs/AllItem/Rocketfall", {PlayerContainer::Instance()->object, Pose{at}});
	return Until([rocket = Ref(made ? made->GetComponent<RocketFall>() : nullptr)] { return !rocket || rocket->isDone_; });
}

void RocketFall::Rumble() {
	ShakeCamera();
	GameApplication::Instance()->TapticImpact(VTApplication::TapticImpactType::Heavy);
}

void RocketFall::OnStart() { PlayerContainer::Instance()->ControlledPlayerBase->HideScale(false); }

// The clip's end is not yet the end of the wait in Drop: isDone_ is set only after another 0.5 s,
// in the same step that shows the player and his followers. The timer runs in real time, so slow
// motion does not stretch it. The home panel returns only if the game is still in Prepare.
void RocketFall::AnimationFinish() {
	auto stepOut = [this] {
		isDone_ = true;
		auto* home = SceneInstance<HomePanel>();
		if (home && GameManager::State() == GameState::Prepare) home->object->SetActive(true);
		PlayerContainer::Instance()->ControlledPlayerBase->ShowScale(true);
		PlayerContainer::Instance()->ScaleShowFollower();
	};
	world->After(this, StepOutTime, stepOut).Real();
}

// The object is switched on first, since the curtain waits switched off. The wait is a fixed time
// and does not follow the clip, so a clip of another length needs another CurtainFall.
Wait CutSceneCanvas::Show() {
	object->SetActive(true);
	if (auto* animator = GetComponent<Animator>()) animator->Play("Show");
	return RealSeconds(CurtainFall);
}

void CutSceneCanvas::Hide() {
	// A curtain that was never drawn, as when Leave had no old room, is still switched off and is
	// left alone.
	if (auto* animator = object->IsActive() ? GetComponent<Animator>() : nullptr) animator->Play("Hide");
}

// ---- Rest areas

void RestTrigger::OnTriggerEnter(Collider& other) {
	if (other.object->Layer() == LayerMask_Player) GoToMainBase();
}

void ShopEnemyHolder::OnStart() {
	if (!ModeReach::Possesses() || !RoleTypeSO::Instance()->HaveUnlockAnySpecialRoleType()) return object->SetActive(false);
	// A body that could not be made is kept as null, so that enemies_ stays in step with
	// standPoints and GetShopEnemy finds the right one.
	for (SceneObject* point : standPoints)
		enemies_.push_back(MakeOfferedBody(RoleTypeSO::Instance()->GetRandomUnlockSpecialRoleType(), *point, *point));
}

void ShopEnemyHolder::GetShopEnemy(int no) {
	// Number 1 becomes index 0. Number 0 wraps round to the largest size_t and fails the bounds
	// check, like a number past the last. The exchange empties the slot, so a second call for the
	// same point does nothing.
	size_t index = size_t(no - 1);
	EnemyBase* enemy = index < enemies_.size() ? std::exchange(enemies_[index], nullptr).Get() : nullptr;
	if (!enemy) return;
	enemy->IsActive = true;
	if (index < triggers.size()) TavroUtils::SetActive(triggers[index], false);
	GameData::EngineAnalyticsCustom("GetShopEnemy",
	    {{"stage", std::to_string(GameManager::Instance()->GetCurrentStageLevel())}, {"enemy", ToText(enemy->roleType)}});
	PlayerContainer::Instance()->TakeBody(*enemy);
	// Asked for after TakeBody, so that the mark goes to whoever is controlled by then.
	PlayerContainer::Instance()->ControlledPlayerBase->isInRest = true;
}

void HpRecovery::OnUpdate(float) {
	PlayerContainer* party = PlayerContainer::Instance();
	const PlayerBase* player = party ? party->ControlledPlayerBase.Get() : nullptr;
	offer->SetActive(player && player->CurrentHp < player->MaxHp);
}
void HpRecovery::TriggerHpRecovery() {
	AdManager::Instance()->ShowIncentivizedAd("HpRecovery", [self = Ref(this)](bool) {
		// The answer comes after the advert, when this object may be gone with its room.
		if (!self) return;
		Sound2D::PlayEffect("Audio/Revive heal 1");
		EventManager::TriggerEvent(EVENT_RESTORE_HP_FULL);
		GameData::EngineAnalyticsCustom("HpRecovery");
		ModeCalls::RoomGave(false);
		self->world->Destroy(self->object);
	});
}

// ---- Traps and switches

void TrapTrigger::OnTriggerEnter(Collider& other) {
	if (isTriggered_) return;
	// An enemy's touch can only use the trap up: it sets the mark, then leaves at the next line
	// without feedback or onSpring.
	isTriggered_ = TriggerByEnemy && other.object->Layer() == LayerMask_Enemy;
	if (!TriggerByPlayer || other.object->Layer() != LayerMask_Player) return;
	// A player who is immune leaves the trap armed for the next touch.
	if (auto* body = other.object->GetComponent<PlayerBase>(); body && body->IsImmuneTrap) return;
	isTriggered_ = true;
	if (feedback) feedback->Play();
	onSpring.Invoke();
}

void ForceJumpOutTrigger::ForceJumpOut() {
	// The exchange returns the old mark: false on the first call, which passes, and true from then
	// on, which passes only with IsMulitTrigger. The first call counts even if no body is being
	// controlled.
	if (std::exchange(isTrigger_, true) && !IsMulitTrigger) return;
	if (auto* party = PlayerContainer::Instance(); party && party->IsControlled()) party->SlavePlayer->EndControl(false, false);
}

void ExitDoorTrigger::TriggerOn() {
	TavroUtils::SetActive(mTriggerOnGo, true);
	TavroUtils::SetActive(mTriggerOffGo, false);
}

void DoorTrigger::Triggered() {
	if (auto* stick = JoystickControl::Instance()) stick->CancelTouch();
	GameManager::Instance()->ChangeGameState(GameState::Success);
	PlayerContainer::Instance()->ControlledPlayerBase->HideScale(true);
}
