/*
 * Sets the run up once, then works as a loop: the z of the controlled body is compared with that
 * of the room's "Exit", and getting there heals, replaces the room and moves the body to the new
 * stand point. The elite's room breaks that loop, and its clear event ends the run in success.
 */
#include "game/flow/endless/EndlessStageGenerator.h"

#include "game/actors/PlayerContainer.h"
#include "game/core/EventManager.h"
#include "game/core/GameManager.h"
#include "game/data/GameData.h"
#include "game/flow/rooms/LevelPart.h"
#include "game/flow/rules/EndlessStageControl.h"
#include "game/run/rules/PlayerGameState.h"

using namespace GameConstant;

REGISTER_COMPONENT(EndlessStageGenerator)

void EndlessStageGenerator::OnStart() {
	EndlessStageControl* run = EndlessStageControl::Instance();
	run->LoadConfig(1);
	GameData::SetCurrentGameType(GameType::EndlessStage);
	GameManager::Instance()->ChangeGameState(GameState::Prepare);
	TheRun().ClearItem();
	GameData::Instance()->AddTempRes(ResType::Gold, run->DefaultGold);

	// The event comes from ordinary rooms too, so the flag decides whether a clear ends the run.
	EventManager::StartListening(EVENT_LEVELPART_CLEAR, this, [this] {
		if (isLastRoom_) GameManager::Instance()->ChangeGameState(GameState::Success);
	});
	LayRoom(EndlessPartType::Empty);
}

void EndlessStageGenerator::LayRoom(EndlessPartType kind) {
	EndlessStageControl* run = EndlessStageControl::Instance();
	run->CalculatePart(kind);
	std::string path = run->GetPartLevelPrefabPath(kind);
	if (path.empty()) return LogError("currentPartPath is null");
	if (room_) room_->object->SetActive(false), world->Destroy(room_->object);
	room_ = world->Instantiate(path, {object})->GetComponent<LevelPart>();
	isLastRoom_ = kind == EndlessPartType::Elite;
	if (SceneObject* body = PlayerContainer::Instance()->ControlledPlayerTrans())
		body->SetPosition(room_->logicWallControl->standPointTrans->Position());
	room_->ActiveLevelPart();
}

void EndlessStageGenerator::OnUpdate(float) {
	SceneObject* body = PlayerContainer::Instance()->ControlledPlayerTrans();
	// The door counts from 1 m before the exit: with the exit at z 40, the body leaves the room
	// from z 39 on.
	if (!room_ || isLastRoom_ || !body || body->Position().z < room_->object->Find("Exit")->Position().z - 1) return;
	EventManager::TriggerEvent(EVENT_RESTORE_HP, healAtDoor);
	// With roomCount 4, the elite's room is laid once TheZoneNormalPartNo has reached 4.
	LayRoom(EndlessStageControl::Instance()->TheZoneNormalPartNo < roomCount ? EndlessPartType::Empty : EndlessPartType::Elite);
}
