/*
 * Puts the game into play and opens the room, then answers two kinds of pads: one moves the player
 * from body to body, the other swaps the opponent. Updates note when the player was last in a
 * body, which Become needs to ignore the pad being stepped off.
 */
#include "samples/FiringRange.h"

#include "game/actors/PlayerContainer.h"
#include "game/actors/QuibPlayer.h"
#include "game/actors/rules/RoleTypeSO.h"
#include "game/core/GameManager.h"
#include "game/enemies/EnemyBase.h"
#include "game/enemies/EnemyContainer.h"
#include "game/flow/rooms/LevelPart.h"

REGISTER_COMPONENT(FiringRange)

static constexpr float TimeToStepOff = 1; // s: who leaves a tower stands on its pad

void FiringRange::OnStart() {
	PlayerContainer::Instance()->IsPlayerDebug = true;
	GameManager::Instance()->ChangeGameState(GameState::Playing);
	GetComponent<LevelPart>()->ActiveLevelPart();
}

void FiringRange::OnUpdate(float) {
	if (PlayerContainer::Instance()->SlavePlayer) lastInBody_ = world->time.now;
}

void FiringRange::Become(GameConstant::RoleType role) {
	PlayerContainer& party = *PlayerContainer::Instance();
	// Left at 10 s, the same role is refused until 11 s, or the player would be back in at once.
	// Another role is accepted immediately.
	if (!party.SlavePlayer && world->time.now < lastInBody_ + TimeToStepOff && role == lastRole_) return;
	lastRole_ = role;
	if (party.SlavePlayer) {
		if (party.SlavePlayer->roleType == role) return;
		party.SlavePlayer->EndControl(false, false);
	}
	party.MasterPlayer->ChangeToSlaveDirect(ToText(role));
}

void FiringRange::Meet(GameConstant::RoleType role) {
	if (opponent_ && opponent_->IsActive && !opponent_->IsControlled) opponent_->ClearByLevelEnd();
	auto* room = EnemyContainer::Instance();
	if (!room || !entrance) return;
	std::string path = "Prefabs/Samples/Enemy_" + ToText(role);
	// A sample's own enemy goes first; the regular one serves where none exists.
	if (!world->assets.Exists(path)) path = RoleTypeSO::EnemyPath(ToText(role));
	// The enemy may be made after this component is gone, so the callback holds a Ref and checks
	// it.
	room->AddRebornEnemy(path, entrance->Position(), [self = Ref(this)](EnemyBase* made) {
		if (self) self->opponent_ = made;
	});
}
