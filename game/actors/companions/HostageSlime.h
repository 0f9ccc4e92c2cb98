#pragma once
#include "game/actors/companions/HostageBase.h"

/// A slime that waits to be rescued. It becomes a partner of the run, may get a weapon, and goes to the farm in the end.
class HostageSlime : public ArmedHostage {
	COMPONENT(HostageSlime, ArmedHostage)

public:
	/// The weapon's turn below the model's "Bone003".
	static Quat Grip() { return Euler({83.4f, -90, 0}); }
	static std::string ModelPath(int level) { return "Prefabs/AllItem/show/Slime/slime" + std::to_string(std::max(1, level)); }
	/// A partner's colour in place of its level's: only the player is lime.
	static void Colour(SceneObject& model);

	bool isSelfAttack = true; // looks for its own target; else it takes the player's
	FIELDS(isSelfAttack)

	int SlimeLevel = 1;

	/// Joins its room and gets its level; only the first call counts.
	void Init();
	void SetSlimeLevel(int level);
	void Follow() override;
	/// `realLevel` -1 keeps the level that it has.
	void GetSmallWeapon(GameConstant::LootObject kind, int realLevel);
	/// The same for a weapon that it had when the run was saved: items don't hear of it again.
	bool TakeUpWeapon(GameConstant::LootObject kind, int realLevel);
	void LevelUpSmallWeapon(int addLevel);
	void DropWeapon();
	/// Gives itself up for the player.
	void PartnerShield();
	/// Its place in the formation; told at every physics step.
	void SetTargetPos(Vec3 pos) { WalkTo(pos, 0.1f, world->time.physicsStep); }

private:
	void OnStart() override { Init(); }
	void OnUpdate(float dt) override;
	void TriggerFollow() override;
	void StatUpdate();

	Ref<EnemyContainer> room_;
	Ref<SceneObject> model_;
	bool isInit_ = false;
};

/// Holds slimes until something in the room opens it.
class HostageInCage : public Component {
	COMPONENT(HostageInCage, Component)

public:
	void Triggered();

private:
	Needed<SceneObject> cageUpGo, explosionGo, slimeRootGo;
	int slimeLevel = 0; // of who is in it; 0 leaves that to chance and the farm
	FIELDS(cageUpGo, explosionGo, slimeRootGo, slimeLevel)
	OPERATIONS(Triggered)

	void OnStart() override;
	Task Open();
	bool isTriggered_ = false;
};
