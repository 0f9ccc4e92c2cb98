#include "game/flow/endless/EndlessStageGenerator.h"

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

	EventManager::StartListening(EVENT_LEVELPART_CLEAR, this, [this] { OnRoomClear(); });
	EventManager::StartListening(EVENT_DOOR_PASS, this, [this] { EventManager::TriggerEvent(EVENT_RESTORE_HP, healAtDoor); });
	LayRoom(EndlessPartType::Empty, object->Position());
}

void EndlessStageGenerator::LayRoom(EndlessPartType kind, Vec3 at) {
	EndlessStageControl* run = EndlessStageControl::Instance();
	run->CalculatePart(kind);
	std::string path = run->GetPartLevelPrefabPath(kind);
	if (path.empty()) return LogError("currentPartPath is null");
	SceneObject* room = world->Instantiate(path, {object, Pose{at}});
	room_ = room ? room->GetComponent<LevelPart>() : nullptr;
	isLastRoom_ = kind == EndlessPartType::Elite;
}

void EndlessStageGenerator::OnRoomClear() {
	if (isLastRoom_) return GameManager::Instance()->ChangeGameState(GameState::Success);
	SceneObject* next = room_->object->Find("Next");
	if (!next) return LogError(room_->object->Path() + ": a room needs a child Next");
	EndlessStageControl* run = EndlessStageControl::Instance();
	bool more = run->TheZoneNormalPartNo < run->CurrentStageConfig->GetZonePartCount(run->CurrentZone);
	LayRoom(more ? EndlessPartType::Empty : EndlessPartType::Elite, next->Position());
}
