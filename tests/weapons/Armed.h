#pragma once
#include "game/actors/PropHolder.h"
#include "game/input/JoystickControl.h"
#include "game/weapons/Weapon.h"
#include "tests/Fight.h"

/// A fight in which a test hands out the bodies and puts up the targets.
class Armed : public Fight {
public:
	using Fight::Fight;

	/// The player fights as this role for as long as he likes, looking along +z, with the attack button held.
	PlayerBase& Become(const std::string& role) {
		EnemyBase& enemy = Add(role, Player().object->Position());
		Slime().mCurrentSwallowTarget = &enemy;
		Slime().Swallow();
		EXPECT_TRUE(PlayUntil([&] { return Party().SlavePlayer && Party().SlavePlayer->IsControl; })) << role;
		Player().NeedUpdateAttachDuration = false;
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
	/// A distance well within the reach that his table gives him, m.
	static float InReach(ActorBase& actor) {
		auto prop = [&](PropType type) { return actor.GetComponent<PropHolder>()->GetPropValueF(type, actor.CurrentLevel(), 0); };
		return std::lerp(prop(PropType::AttackMinRange), prop(PropType::AttackRange), 0.7f);
	}
	/// False when he loses nothing more in half a minute.
	bool PlayUntilHurt(const ActorBase& actor) {
		return PlayUntil([&, before = actor.CurrentHp] { return actor.CurrentHp < before; }, 30);
	}
	static int Lost(const ActorBase& actor) { return Plenty - actor.CurrentHp; }
	static constexpr int Plenty = 100000; // hit points
};
