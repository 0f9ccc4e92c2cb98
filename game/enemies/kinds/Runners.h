#pragma once
#include "game/enemies/MovableEnemyBase.h"

/// Once it has noticed the player it runs hither and thither, for as long as he is near.
class EnemyBunnyGirl : public MovableEnemyBase {
	COMPONENT(EnemyBunnyGirl, MovableEnemyBase)

public:
	float SearchRangeEscape = 10; // m
	float minCheckTargetTime = 1; // s between two choices of where to
	FIELDS(SearchRangeEscape, minCheckTargetTime)

private:
	void OnEnterHavingTarget(int from) override;
	void OnUpdateHavingTarget(float dt, float time) override;
	void OnEnterLoseTarget(int from) override;
	/// From the player to it.
	Vec3 Lead() const;
	void RunAnywhere();

	float loseTargetTime_ = 0, sinceChoice_ = 0; // s
};

/// Runs with gold, which its death spills in place of all other rewards. After a while it gets away with it.
class GoldRunner : public EnemyBunnyGirl {
	COMPONENT(GoldRunner, EnemyBunnyGirl)

public:
	float maxLifeTime = 20; // s
	FIELDS(maxLifeTime)

	int Gold() const { return gold_; }

protected:
	void ResetLife() override;
	void OnUpdate(float dt) override;
	void OnEnterDead(int from) override;

	int gold_ = 0;

private:
	float leftLifeTime_ = 0;
};

/// Swallows all loot that lies in its room.
class EnemyChest : public GoldRunner {
	COMPONENT(EnemyChest, GoldRunner)

public:
	/// A heap has reached it.
	void CollectGold(int gold) { gold_ += gold; }

private:
	void OnEnable() override;
	void OnDisable() override;
	void OnUpdate(float dt) override;
};

/// Carries a room's reward, and sheds some of it with every hit.
class EnemyPiggy : public GoldRunner {
	COMPONENT(EnemyPiggy, GoldRunner)

public:
	float totalRatio = 0.5f; // of its gold falls out over all its hit points
	FIELDS(totalRatio)

	void OnActive() override;
	void Hit(const DamageInfo& hit) override;

private:
	void OnEnable() override;

	int shedGold_ = 0; // over all its hit points
};
