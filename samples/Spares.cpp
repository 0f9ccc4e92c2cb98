#include "engine/anim/Animator.h"
#include "game/data/GameData.h"
#include "game/enemies/bosses/BossBase.h"
#include "game/enemies/spawning/EnemySpawn.h"
#include "game/skills/FarmSkills.h"
#include "game/weapons/shots/FlyingBullets.h"

/// Drives the pieces that do nothing by themselves, and hands the party what they ask for.
class Spares : public Component {
	COMPONENT(Spares, Component)

	Needed<EnemySpawn> waves;
	float bossPause = 4; // s between two orders to attack
	Needed<Animator> jumper; // lands on one end of the seesaw
	Needed<SceneObject> seat; // the other end
	AssetPath tossed; // path of an enemy, who flies from there
	FIELDS(waves, bossPause, jumper, seat, tossed)
	OPERATIONS(Toss)

	void OnStart() override {
		for (SkillType type : {SkillType::Shield, SkillType::Wing}) SkillBase::CreateSkill(type, 3);
		GameData::Instance()->AddTempRes(GameConstant::ResType::FreeTicket, 1);
		jumper->SetTrigger("MeleeAttack");
		Run(OrderAttacks());
	}
	void Toss() {
		constexpr Vec3 Way{0, 1, 0.2f};
		SceneObject* enemy = world->Instantiate(tossed, {waves->object->Parent(), Pose{seat->Position()}});
		if (enemy) enemy->AddComponent<BulletThrowUpEnemy>()->InitBullet(false, Way, {});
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
