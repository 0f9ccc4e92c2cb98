#include "engine/core/World.h"
#include "game/data/GameData.h"
#include "game/flow/rules/EndlessStageControl.h"

/// Makes a sample count as the first room of the tower, for what takes its offers and rewards from there.
class InTheTower : public Component {
	COMPONENT(InTheTower, Component)

	void OnPrepare() override {
		GameData::SetCurrentGameType(GameConstant::GameType::EndlessStage);
		EndlessStageControl::Instance()->LoadConfig(1);
		EndlessStageControl::Instance()->CalculatePart(EndlessPartType::Empty);
	}
};
REGISTER_COMPONENT(InTheTower)
