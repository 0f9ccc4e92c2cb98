#pragma once
#include <deque>

#include "game/data/GameConfig.h"
#include "game/input/JoystickControl.h"
#include "game/run/rules/PlayerGameState.h"
#include "tests/Fight.h"

/// A fight with round numbers that no balancing changes: 100 hit points, 10 s in a body, a reach of 4 m, and soldiers
/// who neither move nor shoot. The slime walks 5 m/s, a soldier's body 4; neither finds a target by itself.
struct PlayerTest : testing::Test, Fight {
	explicit PlayerTest(Files files = {})
	    : Fight({{"tables/PlayerPropTemplate.txt",
	                 "Hp:1%^%100%^%40%^%\n%-%AttachDuration:1%^%10%^%80%^%\n%-%DamageBonus:1%^%0%^%50%^%"},
	                {"Config/RoleProp/RoleProp_Goobin_Player.json", R"({"type": "RoleProp", "Props": [
				{"propType": "MoveSpeed", "baseValue": 5}, {"propType": "AttackDamage", "baseValue": 10},
				{"propType": "AttachRange", "baseValue": 4}]})"},
	                {"Config/RoleProp/RoleProp_SoldierGun_Player.json",
	                    R"({"type": "RoleProp", "Props": [{"propType": "MoveSpeed", "baseValue": 4}]})"},
	                {"Config/RoleProp/RoleProp_SoldierGun_Enemy.json", R"({"type": "RoleProp", "Props": [
				{"propType": "Hp", "baseValue": 1000}, {"propType": "MoveSpeed"}, {"propType": "ChaseSpeed"},
				{"propType": "SearchRange"}, {"propType": "AttackRange"}]})"}},
	          files) {}

	GameConfig& Tuning() { return const_cast<GameConfig&>(*GameConfig::Instance()); }
	JoystickControl& Stick() { return *JoystickControl::Instance(); }
	void Push(Vec2 way) {
		if (!Stick().IsDrag()) Stick().MoveStart();
		Stick().Moving(way);
	}
	void LetGo() { Stick().MoveEnd(); }
	/// Touches the stick and lets it go, which swallows whoever is marked.
	void Tap() { Push({0, 0}), LetGo(); }
	Vec3 Place() { return Player().object->Position(); }

	EnemyBase& Soldier(Vec3 at) {
		EnemyBase& enemy = Add("SoldierGun", at);
		Play(0.1f);
		return enemy;
	}
	/// Swallows a new soldier; the frame in which the player becomes it is the last one played.
	PlayerBase& Possess() {
		Soldier(Place() + Forward * 2.0f);
		Tap();
		EXPECT_TRUE(PlayUntil([&] { return Party().IsControlled(); }, 2));
		return Player();
	}
	void Hit(int damage, ActorBase* by = nullptr) { Player().TakeDamage({.attacker = by, .dmg = damage}); }
	/// The run holds an effect from now on, and everybody has heard of it.
	EffectData Give(ItemEffectType type, float value = 1) {
		EffectData effect;
		effect.effectType = type;
		effect.effectValue = value;
		TheRun().AddTempEffectData(effect);
		world.Frame(0);
		return effect;
	}
	void Take(const EffectData& effect) {
		TheRun().RemoveTempEffectData(effect);
		world.Frame(0);
	}
	/// The run holds an item from now on that pays coins whenever that happens.
	void PayOn(ConditionType condition, int coins = 1) {
		ItemDataSO& item = items_.emplace_back();
		item.conditions = {condition};
		item.effects.resize(1);
		item.effects[0].effectType = ItemEffectType::EffectExtraCoin;
		item.effects[0].effectValue = float(coins);
		TheRun().AddItem(&item);
	}
	int Coins() { return GameData::Instance()->GetTempResByType(GameConstant::ResType::Gold); }
	/// Errors were to be expected, and each contains this.
	void ExpectError(const std::string& part) {
		EXPECT_FALSE(world.errors.empty());
		for (auto& error : world.errors) EXPECT_NE(error.find(part), std::string::npos) << error;
		world.errors.clear();
	}
	~PlayerTest() override { TheRun().ClearItem(); }

private:
	std::deque<ItemDataSO> items_;
};
