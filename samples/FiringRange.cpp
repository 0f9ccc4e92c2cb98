#include "game/actors/PlayerContainer.h"
#include "game/actors/QuibPlayer.h"
#include "game/core/GameManager.h"
#include "game/enemies/EnemyBase.h"
#include "game/enemies/EnemyContainer.h"
#include "game/flow/rooms/LevelPart.h"

/// Runs the scene samples/range, where every weapon can be tried from both ends: its pads hand out bodies and call
/// opponents. Nothing runs out there, neither time nor health.
class FiringRange : public Component {
	COMPONENT(FiringRange, Component)

	Ref<SceneObject> entrance; // where opponents appear
	FIELDS(entrance)

	void OnStart() override {
		PlayerContainer::Instance()->IsPlayerDebug = true;
		GameManager::Instance()->ChangeGameState(GameState::Playing);
		GetComponent<LevelPart>()->ActiveLevelPart();
	}

	void OnUpdate(float) override {
		if (PlayerContainer::Instance()->SlavePlayer) lastInBody_ = world->time.now;
	}

	/// The player goes on in that role's body.
	void Become(const std::string& role) {
		PlayerContainer& party = *PlayerContainer::Instance();
		if (!party.SlavePlayer && world->time.now < lastInBody_ + TimeToStepOff && role == lastRole_) return;
		lastRole_ = role;
		if (party.SlavePlayer) {
			if (ToText(party.SlavePlayer->roleType) == role) return;
			party.SlavePlayer->EndControl(false, false);
		}
		party.MasterPlayer->ChangeToSlaveDirect(role);
	}

	/// One of that role comes in, in place of the last one. Roles whose fall would win the room have stand-ins.
	void Meet(const std::string& role) {
		if (opponent_ && opponent_->IsActive && !opponent_->IsControlled) opponent_->ClearByLevelEnd();
		auto* room = EnemyContainer::Instance();
		if (!room || !entrance) return;
		std::string path = "Prefabs/Samples/Enemy_" + role;
		if (!world->assets.Exists(path)) path = "Prefabs/AllItem/Enemy/Enemy_" + role;
		room->AddRebornEnemy(path, entrance->Position(), [self = Ref(this)](EnemyBase* made) {
			if (self) self->opponent_ = made;
		});
	}
	OPERATIONS(Become, Meet)

	static constexpr float TimeToStepOff = 1; // s: who leaves a tower stands on its pad

	Ref<EnemyBase> opponent_;
	std::string lastRole_;
	double lastInBody_ = 0; // s
};
REGISTER_COMPONENT(FiringRange)
