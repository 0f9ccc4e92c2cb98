#include "engine/core/World.h"
#include "game/data/GameData.h"
#include "game/enemies/bosses/BossBase.h"
#include "game/enemies/spawning/EnemySpawn.h"
#include "game/skills/FarmSkills.h"

/// Drives the pieces that do nothing by themselves, and hands the party what they ask for.
class Spares : public Component {
	COMPONENT(Spares, Component)

	Needed<EnemySpawn> waves;
	float bossPause = 4; // s between two orders to attack
	FIELDS(waves, bossPause)

	void OnStart() override {
		for (SkillType type : {SkillType::Shield, SkillType::Wing}) SkillBase::CreateSkill(type, 3);
		GameData::Instance()->AddTempRes(GameConstant::ResType::FreeTicket, 1);
		Run(OrderAttacks());
	}
	void OnUpdate(float) override {
		waves->CheckAndSpawn();
		waves->NewWaveCheck();
	}
	Task OrderAttacks() {
		for (;;) {
			co_await Seconds(bossPause);
			if (auto* boss = world->Find<CustomBoss>()) boss->Attack();
		}
	}
};
REGISTER_COMPONENT(Spares)
