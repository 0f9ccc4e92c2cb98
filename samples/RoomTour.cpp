/*
 * Sets up the endless run's first room once, then swaps rooms inside it. Enter picks a file by a
 * piece of its path and replaces the current room; each update checks whether the player has
 * passed the end gate and, if so, enters the next file in the listing.
 */
#include "samples/RoomTour.h"

#include <algorithm>

#include "game/actors/PlayerContainer.h"
#include "game/core/GameManager.h"
#include "game/data/GameData.h"
#include "game/flow/rooms/LevelPart.h"
#include "game/flow/rules/EndlessStageControl.h"

REGISTER_COMPONENT(RoomTour)

std::vector<std::string> RoomTour::Rooms(std::string_view piece) {
	std::vector<std::string> paths = CurrentAssets().List("Entities/Prefabs/EndlessLevel/");
	// An empty piece is found in every path, so Rooms() keeps all but the logic folder.
	std::erase_if(paths, [piece](auto& path) { return path.find(piece) == path.npos; });
	std::erase_if(paths, [](auto& path) { return path.find("/EndlessLevelLogic/") != path.npos; });
	return paths;
}

void RoomTour::OnStart() {
	EndlessStageControl::Instance()->LoadConfig(1);
	EndlessStageControl::Instance()->CalculatePart(EndlessPartType::Empty);
	GameData::SetCurrentGameType(GameConstant::GameType::EndlessStage);
	GameManager::Instance()->ChangeGameState(GameState::Playing);
	Enter(first);
}

void RoomTour::Enter(std::string piece) {
	std::vector<std::string> fitting = Rooms(piece);
	// Leaves before anything is changed, so a wrong name keeps the present room.
	if (fitting.empty()) return LogError("there is no room like '" + piece + "'");
	path_ = fitting.front();
	if (room) room->object->SetActive(false), world->Destroy(room->object);
	room = world->Instantiate(path_, {object})->GetComponent<LevelPart>();
	for (const char* ofTheRun : {"Rewards", "Exit"}) world->Destroy(room->object->Find(ofTheRun));
	// The player is moved to the new room's stand point before the room is activated.
	PlayerContainer::Instance()->ControlledPlayerTrans()->SetPosition(room->logicWallControl->standPointTrans->Position());
	room->ActiveLevelPart();
}

void RoomTour::OnUpdate(float) {
	constexpr float PorchDepth = 3; // m beyond the end gate
	SceneObject* body = PlayerContainer::Instance()->ControlledPlayerTrans();
	// With the end wall at z 40, the next room comes at z 43.
	if (!room || !body || body->Position().z < room->logicWallControl->EndWall->object->Position().z + PorchDepth) return;
	std::vector<std::string> all = Rooms();
	// One past the last file is the end of the list, which wraps round to the first.
	auto next = std::ranges::find(all, path_) + 1;
	Enter(next == all.end() ? all.front() : *next);
}
