#pragma once
#include "game/input/JoystickControl.h"
#include "game/weapons/Weapon.h"
#include "tests/Fight.h"

/// A fight in which a test hands out the bodies and puts up the targets.
class Armed : public Fight {
public:
	using Fight::Fight;

	/// The player fights as this role, looking along +z, with the attack button held.
	PlayerBase& Become(const std::string& role) {
		EnemyBase& enemy = Add(role, Player().object->Position());
		Slime().mCurrentSwallowTarget = &enemy;
		Slime().Swallow();
		EXPECT_TRUE(PlayUntil([&] { return Party().SlavePlayer && Party().SlavePlayer->IsControl; })) << role;
		Play(1);
		JoystickControl::Instance()->IsAttackPress = true;
		return Player();
	}
	/// The slime neither shoots nor dies.
	void Defenceless() {
		for (Weapon* weapon : Slime().object->GetAllInChildren<Weapon>(true)) weapon->IsAutoAttackByWeapon = false;
		Slime().MaxHp = Slime().CurrentHp = Plenty;
	}
	/// An enemy that stands, doesn't fight back and doesn't die.
	EnemyBase& Target(Vec3 at) {
		EnemyBase& enemy = Add("TowerGatling", at);
		for (Weapon* weapon : enemy.object->GetAllInChildren<Weapon>()) weapon->IsAutoAttackByWeapon = false;
		enemy.MaxHp = enemy.CurrentHp = Plenty;
		return enemy;
	}
	static int Lost(const ActorBase& actor) { return Plenty - actor.CurrentHp; }
	static constexpr int Plenty = 100000; // hit points
};
