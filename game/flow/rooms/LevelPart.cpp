/*
 * Runs a room from the player's coming in to his walking on. A LogicWallTrigger he has passed
 * shows its wall: the start wall wakes the room through its LogicWallControl, the end wall
 * disables it. In between, LevelClear hides the end wall and tells the rest of the game.
 * LevelPart's IsActive guards these steps, so clearing or disabling a room that isn't awake does
 * nothing. Lockers and status checks follow along by events, and parents are looked up on creation
 * or start.
 */
#include "game/flow/rooms/LevelPart.h"

#include <algorithm>

#include "engine/anim/Animator.h"
#include "engine/nav/Navigation.h"
#include "engine/physics/Collider.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/Graphic.h"
#include "game/actors/PlayerBase.h"
#include "game/actors/PlayerContainer.h"
#include "game/core/EventManager.h"
#include "game/core/GameManager.h"
#include "game/core/ResMgr.h"
#include "game/core/sound/Sound2D.h"
#include "game/core/util/Numbers.h"
#include "game/core/util/ShowFormat.h"
#include "game/core/util/TavroUtils.h"
#include "game/data/GameData.h"
#include "game/enemies/EnemyBase.h"
#include "game/enemies/EnemyContainer.h"
#include "game/flow/rooms/ModeCalls.h"
#include "game/flow/rooms/RoomFinish.h"
#include "game/flow/rules/StageControl.h"
#include "game/input/JoystickControl.h"
#include "game/run/rules/PlayerGameState.h"
#include "game/skills/items/ItemSkillControl.h"
#include "game/skills/rules/GeneDataControl.h"
#include "game/ui/widgets/FlyTipPanel.h"
#include "game/ui/widgets/UiHelpers.h"

using namespace GameConstant;

static constexpr float BossFallTime = 1.4f; // real s

REGISTER_COMPONENT(LevelStatusCheck)
REGISTER_COMPONENT(RoomFinish)
REGISTER_COMPONENT(SafeZoneLine)
REGISTER_COMPONENT(LevelPart)
REGISTER_COMPONENT(PotatoLevelPart)
REGISTER_COMPONENT(LevelGenerator)
REGISTER_COMPONENT(LogicWall)
REGISTER_COMPONENT(LogicWallControl)
REGISTER_COMPONENT(LogicWallTrigger)
REGISTER_COMPONENT(WallLocker)
REGISTER_COMPONENT(LevelEndHide)
REGISTER_COMPONENT(LevelStatusResCheck)

static constexpr float RoomLength = 26; // m, or a little less: this far on lies the next
static constexpr float WakeTime = 0.2f; // s from crossing the wall to the enemies' waking

void SafeZoneLine::Active() {
	if (auto* a = GetComponent<Animator>()) a->SetBool("Active", true);
}
void SafeZoneLine::Disable() {
	if (auto* a = GetComponent<Animator>()) a->SetBool("Active", false);
}

// ---- The room

RoomFinish* RoomFinish::Around(const SceneObject& thing) {
	// Goes up to the room and then down through it, hidden things too, so the asker may sit
	// anywhere inside. Outside a room the answer is null.
	auto* room = thing.GetInParents<LevelPart>();
	return room ? room->object->GetInChildren<RoomFinish>(true) : nullptr;
}

void LevelPart::OnCreate() {
	logicWallControl = object->GetInChildren<LogicWallControl>(true);
	enemyContainer = object->GetInChildren<EnemyContainer>(true);
	// Either the part's type or its wall control can make it a rest room, so the control has to be
	// found first. The safe line below depends on the result.
	IsRestPart = partType == PartType::RestPart || (logicWallControl && logicWallControl->IsRestPart);
	IsBossPart = partType == PartType::BossPart;
	if (IsRestPart) safeZoneLine_ = object->GetInChildren<SafeZoneLine>(true);
	if (!logicWallControl) LogError(object->Path() + ": a room needs a LogicWallControl");
	for (NavFloor* floor : object->GetAllInChildren<NavFloor>(true))
		if (!floor->object->IsActive()) floor->Rebuild(); // it opens when the room is won, in a frame that is full enough
}

void LevelPart::ActiveLevelPart() {
	if (IsActive) return;
	// A room without an enemy container counts as new too.
	bool isNew = !enemyContainer || !enemyContainer->IsClear; // else a resumed run stands in a room that it has won
	if (isNew) {
		PlayerGameState::Instance()->TriggerCondition(ConditionType::OnPartStart, 0);
		PlayerGameState::Instance()->PartActive();
	}
	if (auto* stick = JoystickControl::Instance()) stick->EnableDrag();
	StageControl::SetCurrentLevelPart(this);
	IsActive = true;
	// With no end wall there is no locker to open the door, so the arrow gets its target here, 26
	// m ahead of the room's own position.
	if (logicWallControl && !logicWallControl->EndWall) { // the way on was never shut
		IsFinshDoorOpen = true;
		FinishDoorTargetPos = object->Position() + Forward * RoomLength;
	}
	// The mode hears of it at once, 0.2 s before the enemies wake.
	ModeCalls::RoomWoke(*this);
	world
	    ->After(this, WakeTime,
	        [this, isNew] {
		        // Runs for a room already won as well; the healing below is for new rooms alone.
		        if (enemyContainer) enemyContainer->Active();
		        if (isNew && GeneDataControl::HaveGene(GeneType::HpRecover))
			        EventManager::TriggerEvent(EVENT_RESTORE_HP, GeneDataControl::GetGeneValue(GeneType::HpRecover));
	        })
	    .Real();
	if (safeZoneLine_) safeZoneLine_->Active();
	EventManager::TriggerEvent(EVENT_LEVELPART_ACTIVE);
	// Listeners hear a won room begin and then end at once, so what shows between rooms comes
	// back. It stays active, and the skill below is not used.
	if (!isNew) return EventManager::TriggerEvent(EVENT_LEVELPART_CLEAR);
	ItemSkillControl::UseSkill(ItemEffectType::SoulSinger, 0);
}

/// The words would lie over him.
static bool IsBossFalling(const SceneObject& room) {
	// Counts a boss whose object is still in the room with no life left. Once it has been removed,
	// the words needn't wait.
	return std::ranges::any_of(room.GetAllInChildren<EnemyBase>(true), [](auto* e) { return e->IsBoss() && e->CurrentHp <= 0; });
}

/// Waves and the lesson say it in their own words, and who has just fallen has won nothing.
bool LevelPart::TellsThatItIsWon() const {
	GameType mode = GameData::CurrentGameType();
	return !IsRestPart && mode != GameType::Race && mode != GameType::Potato && world->ActiveScene() != SCENE_LEARNING &&
	    GameManager::State() != GameState::Fail;
}

void LevelPart::LevelClear() {
	// One waking allows one clear: a second call finds the flag down and brings no second firework
	// or sound.
	if (!IsActive) return;
	IsActive = false;
	LogicWall* end = logicWallControl ? logicWallControl->EndWall.Get() : nullptr;
	if (end) {
		end->Hide();
		if (GameData::CurrentGameType() != GameType::Race) end->ShowFirework();
	}
	if (enemyContainer) enemyContainer->Disable();
	ModeCalls::RoomCleared(*this);
	if (auto* finish = object->GetInChildren<RoomFinish>(true)) finish->Show();
	// Raised and then emptied, so that a later clear doesn't call the same listeners again.
	ED_GroundInjuryStop();
	ED_GroundInjuryStop.Clear();
	EventManager::TriggerEvent(EVENT_LEVELPART_CLEAR);
	Sound2D::PlayEffect("Audio/passpart");
	// Asks whether to speak when it runs, not when it is made. A player who falls during the 1.4 s
	// of the boss's fall thus gets no words of victory.
	auto sayWon = [this] {
		SceneObject* top = Ui::CanvasTop();
		if (!top || !TellsThatItIsWon()) return;
		FlyTipPanel::Clear();
		ResMgr::InstantiatePrefab("UI/Prefabs/RoomWon", top);
	};
	IsBossFalling(*object) ? void(world->After(this, BossFallTime, sayWon).Real()) : sayWon();
}

// A room that was cleared is no longer active, so this returns early and leaves the wall that has
// just closed behind the player standing.
void LevelPart::DisablePart() {
	if (!IsActive) return;
	IsActive = false;
	if (logicWallControl && logicWallControl->EndWall) logicWallControl->EndWall->Hide();
	if (safeZoneLine_) safeZoneLine_->Disable();
	LogTrace("DisablePart" + ToText(partType));
}

void LevelPart::HideAllWall() {
	if (!logicWallControl) return;
	if (logicWallControl->StartWall) logicWallControl->StartWall->Hide();
	if (logicWallControl->EndWall) logicWallControl->EndWall->Hide();
}

SceneObject* LevelPart::StandPoint() const { return logicWallControl ? logicWallControl->standPointTrans.Get() : nullptr; }

// ---- Walls

void LogicWall::OnCreate() {
	control_ = object->GetInParents<LogicWallControl>();
	levelPart_ = object->GetInParents<LevelPart>();
	// Thick, and set back, so that it closes behind the player and not on him.
	if (auto* block = wallGo ? TavroUtils::FindComponent<BoxCollider>(*wallGo, "Wall") : nullptr) {
		block->SetCenter(block->Center() - Forward);
		block->SetSize({block->Size().x, block->Size().y, 1});
	}
}

// isByTrigger means that the player has walked through; without it the wall is merely set up.
// Walking through a start wall wakes the room, and through an end wall it leaves the room. isPass
// matters only while setting up an end wall: it hides the count when he is already past.
void LogicWall::Show(bool isByTrigger, bool isPass) {
	if (wallGo) wallGo->SetActive(true);
	if (!control_) return;
	if (control_->StartWall == this) {
		if (isByTrigger) control_->ActiveLevelPart();
		return;
	}
	auto* lock = object->GetInChildren<WallLocker>(true); // beside the bars, so that it is seen to open when they are gone
	if (!isByTrigger) {
		if (lock) isPass ? lock->HideEnemyCount() : lock->ShowEnemyCount();
		return;
	}
	if (lock) {
		lock->HideEnemyCount();
		EventManager::TriggerEvent(EVENT_DOOR_PASS);
		if (levelPart_) levelPart_->IsFinshDoorOpen = false;
	}
	if (levelPart_) levelPart_->DisablePart();
}
void LogicWall::Hide() {
	if (wallGo) wallGo->SetActive(false);
	HideEvent.Invoke();
}
void LogicWall::ShowFirework() const {
	ResMgr::InstantiatePrefab("Effect/Prefabs/system_end_firework_loop", Pose{object->Position()}, nullptr);
}

void LogicWallControl::OnCreate() {
	levelPart_ = object->GetInParents<LevelPart>();
	playerContainer_ = PlayerContainer::Instance();
}
void LogicWallControl::OnStart() {
	// Where the body stands 0.2 s after the start decides, not where it stood at first. A room
	// that lacks one of its two walls is not set up here.
	if (StartWall && EndWall) world->After(this, WakeTime, [this] { SetUpWalls(); });
}
// Sets both walls by the body's z. With walls at z 0 and 24, a body at 3 gets the start wall shut
// behind it and the count shown on the lock; at 30 the count is hidden; at -2 the start wall is
// open.
void LogicWallControl::SetUpWalls() {
	SceneObject* body = playerContainer_ ? playerContainer_->ControlledPlayerTrans() : nullptr;
	if (!body || !StartWall || !EndWall) return;
	bool beyond = body->Position().z > StartWall->object->Position().z;
	if (beyond)
		StartWall->Show(IsRestPart, false); // a rest room wakes at once
	else
		StartWall->Hide();
	// A rest room never bars the way on. Elsewhere an end wall that is switched off, or whose room
	// is already clear, is left as it is.
	if (IsRestPart)
		EndWall->Hide();
	else if (EndWall->object->IsActive() && !(levelPart_ && levelPart_->enemyContainer && levelPart_->enemyContainer->IsClear))
		EndWall->Show(false, EndWall->object->Position().z < body->Position().z);
}
void LogicWallControl::ActiveLevelPart() {
	if (levelPart_) levelPart_->ActiveLevelPart();
}

void LogicWallTrigger::OnCreate() { wall_ = object->GetInParents<LogicWall>(); }
// Asked for as long as he stays inside, since he touches the trigger before he is past its middle.
// On entry alone the z test would fail and the wall would not close. CrazyStage skips that test.
void LogicWallTrigger::OnTriggerStay(Collider& other) {
	auto* body = other.object->Layer() == LayerMask_Player ? other.object->GetInParents<PlayerBase>() : nullptr;
	if (!body || !wall_) return;
	if (GameData::CurrentGameType() != GameType::CrazyStage && body->object->Position().z < object->Position().z) return;
	wall_->Show(true, false);
	// Switches itself off, so that one passage shows the wall once.
	object->SetActive(false);
}
// Does by call what walking through does, but in CrazyStage only; in other modes it has no effect.
void LogicWallTrigger::StartWallTrigger() {
	if (GameData::CurrentGameType() != GameType::CrazyStage || !wall_) return;
	wall_->Show(true, false);
	object->SetActive(false);
}

// ---- The lock with its counter

void WallLocker::OnCreate() {
	// A kill that leaves this room's count unchanged writes nothing. Before OnStart has found the
	// room kills are skipped, but none is lost, as the container's running count is read and not
	// added up here.
	EventManager::StartListening(EVENT_KILL_ENEMY, this, [this](EnemyBase*) {
		auto* room = levelPart_ ? levelPart_->enemyContainer.Get() : nullptr;
		if (!room || room->KillEnemyCount == killEnemy_) return;
		killEnemy_ = room->KillEnemyCount;
		WriteCount();
	});
}
void WallLocker::OnStart() {
	levelPart_ = object->GetInParents<LevelPart>();
	if (auto* room = levelPart_ ? levelPart_->enemyContainer.Get() : nullptr) // a pig joins as it wakes
		room->OnContainerActive.Add(this, &WallLocker::WriteCount);
	WriteCount();
}
// Shows the killed out of the total, such as 3/8, and not how many are left. The total is read
// afresh each time because it can grow when the container wakes.
void WallLocker::WriteCount() {
	if (levelPart_ && levelPart_->enemyContainer) totalEnemy_ = levelPart_->enemyContainer->GetTotalEnemyCount();
	if (b_UpdateText && mEnemyNumberText) mEnemyNumberText->SetText(FillText("{0}/{1}", {killEnemy_, totalEnemy_}));
}
void WallLocker::Show() { object->SetActive(true); }
void WallLocker::ShowEnemyCount() {
	if (mEnemyNumberText) mEnemyNumberText->object->SetActive(true);
}
void WallLocker::HideEnemyCount() {
	if (mEnemyNumberText) mEnemyNumberText->object->SetActive(false);
	if (redTipBannerGo) redTipBannerGo->SetActive(false);
}
// Starts the unlocking and opens the way at once, with the arrow's target 10 m beyond the lock.
// The object itself stays until OnHideEnd.
void WallLocker::Hide() {
	if (animator) animator->SetTrigger("Unlock");
	HideEnemyCount();
	if (!levelPart_) return;
	levelPart_->IsFinshDoorOpen = true;
	levelPart_->FinishDoorTargetPos = object->Position() + Forward * 10.0f;
}
void WallLocker::OnHideEnd() { object->SetActive(false); }

// ---- Who hears rooms begin and end

void LevelStatusCheck::OnCreate() {
	// A subclass with an OnCreate of its own must call this one, or it hears neither event. The
	// events name no room.
	EventManager::StartListening(EVENT_LEVELPART_ACTIVE, this, [this] { OnLevelStart(); });
	EventManager::StartListening(EVENT_LEVELPART_CLEAR, this, [this] { OnLevelClear(); });
}
void LevelEndHide::OnLevelClear() {
	Vec3 p = object->Position();
	// The -5 is a height, not a distance: from 3 it sinks by 8.
	world->tweens.Move(object, {p.x, -5, p.z}, 2);
}
// Starts from the present alpha, so a fade that is turned round halfway doesn't jump. The old fade
// is killed first, or its end could switch off a panel that is coming back.
void LevelStatusResCheck::Fade(float alpha) {
	auto* group = GetComponent<Group>();
	if (!group) return;
	world->tweens.Kill(group);
	world->tweens.To(group, group->alpha, alpha, 0.5f, [group](float a) { group->alpha = a; }).Real().OnComplete([this, alpha] {
		if (alpha == 0) object->SetActive(false);
	});
}
void LevelStatusResCheck::OnLevelStart() { Fade(0); }
void LevelStatusResCheck::OnLevelClear() {
	// A finished fade-out has switched the object off, so it must be on again before it can fade
	// in.
	object->SetActive(true);
	Fade(1);
}
