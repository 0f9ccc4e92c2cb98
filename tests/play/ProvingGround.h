#pragma once
#include <map>

#include "game/enemies/kinds/ChasingEnemies.h"
#include "game/run/rules/PlayerGameState.h"
#include "tests/Content.h"

class EnemyContainer;
class PlayerBase;
class PlayerContainer;
class QuibPlayer;

/// The fights that a player can go to from home, by what he would call them; the front at home itself, where he has towers that
/// fight for him; and his farm, where nobody fights.
ENUM(FightMode, Run, Stage, Waves, Chapter, City, Outskirts, Drill, Front, Farm)

/// An enemy that stands still and never strikes, and counts what hurts it.
class Anvil : public EnemyMeleeSoldier {
	COMPONENT(Anvil, EnemyMeleeSoldier)

public:
	double byWeapon = 0, byOthers = 0; // hit points lost to the weapon of the player's own body, and to all else
	double byElements = 0; // of the latter: to status effects, and to enemies who have changed sides
	std::map<float, int> foreignHits; // how many weren't the weapon's, by size: a share of the player's damage, in steps of 0.001
	float farFromBlast = 0; // m from the middle of one to its skin, at most
	double stickiness = 0; // sum of the chances of foreign hits' elements
	int elements = 0; // in them
	float push = 0; // m that the last hit would have pushed it
	void TakeDamage(DamageInfo hit) override;

private:
	void OnUpdate(float) override {}
	void OnPhysicsStep(float) override {}
};

/// A real fight of a mode, from its real start. Its shops sell a Placebo, too. Its own enemies are sent away, and the player
/// stands on an empty yard of 60 x 60 m beside the room, where only those meet him whom the caller puts there.
class ProvingGround {
	Content content_;

public:
	explicit ProvingGround(uint64_t seed = 1);

	/// What was bought before counts from the start, as for who comes from home. False when the fight doesn't begin.
	bool Enter(FightMode mode);

	/// Seconds of game time.
	void Play(float seconds);
	bool PlayUntil(const std::function<bool()>& done, float seconds = 10);

	/// An enemy joins the fight: "SoldierGun". It has 20000 hit points, and nothing pushes it.
	EnemyBase& Add(const std::string& role, Vec3 at);
	Anvil& AddAnvil(Vec3 at);
	/// The player fights as this role for as long as he likes, looking along +z, with the attack held. No role: as the slime.
	bool Become(const std::string& role);
	/// He doesn't attack.
	void Disarm();
	/// Holds the stick that way; with none it lets go.
	void Push(Vec3 way);

	PlayerContainer& Party();
	QuibPlayer& Slime();
	/// Whichever body the player steers.
	PlayerBase& Hero();
	EnemyContainer& Room();

	static constexpr Vec3 Middle{0, 0, 700}; // of the yard; some skills rain on the middle of the world's x
	static constexpr int Sturdy = 20'000, Plenty = 100'000'000; // hit points

	World world;

private:
	void SendAllAway();
	void AnswerPanels();
};
