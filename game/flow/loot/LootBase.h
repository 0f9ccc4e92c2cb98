#pragma once
#include "engine/core/World.h"
#include "game/core/GameConstant.h"

class EnemyChest;
class LevelPart;
class LootControl;

/// A pickup. It is tossed out, lies, and is taken by touch or flies to a collector. The loot manager moves it, so one that lies
/// costs nothing.
class LootBase : public Component {
	COMPONENT(LootBase, Component)

public:
	CLASS_ENUM(CollectType, ByTrigger, ByRadius)
	struct Toss {
		float time, height, radius; // s; it rises time × height m; m within which it lands
	};

	CollectType collectType = CollectType::ByTrigger;
	GameConstant::LootObject lootObject = GameConstant::LootObject::None;
	Ref<SceneObject> rotateTrans; // tumbles in a toss
	float collectTime = 0.5f; // s of a flight from nearby, before chance adds to it
	FIELDS(collectType, lootObject, rotateTrans, collectTime)

	Ref<LevelPart> BelongLevelPart; // none for what was put down without a room
	bool isMergeRes = false; // of the farm: it flies at an even pace

	void ThrowOut(Vec3 from, Toss toss);
	bool CanBePulled() const { return phase_ == Phase::Lying && collectType == CollectType::ByRadius; }
	bool IsLying() const { return phase_ == Phase::Lying; }
	bool IsFlyingToPlayer() const { return phase_ == Phase::ToPlayer; }
	void CollectByRadius(SceneObject& playerTrans);
	void CollectByEnemyChest(EnemyChest& enemyChest);
	void CollectByRadiusMerge(SceneObject& point);
	void CollectWithSpeed(SceneObject& blackHole, float speed);

	/// Gives what it holds. Most kinds are gone afterwards.
	virtual void LootItem() { Remove(); }
	void Remove();
	/// The round is over while it flies: what lasts is the player's now, and its arrival only shows it.
	virtual void PayAhead() {}

protected:
	virtual void EatByEnemy(EnemyChest&) { Remove(); }
	void OnEnable() override;
	void OnDisable() override;
	void OnTriggerStay(Collider& other) override;

private:
	friend class LootControl;
	enum class Phase { Lying, Tossed, ToPlayer, ToChest, ToPlace };

	void Step(float dt) {
		if (phase_ != Phase::Lying) Move(dt);
	}
	void Move(float dt);
	void Fly(Phase phase, Vec3 target, float farTime);
	Vec3 PlaceInToss() const;
	Vec3 PlaceInFlight() const;

	Ref<LootControl> control_;
	size_t place_ = 0; // in its list
	Phase phase_ = Phase::Lying;
	Vec3 from_{0, 0, 0}, to_{0, 0, 0}, spin_{0, 0, 0};
	float time_ = 0, duration_ = 0, height_ = 0;
	Ref<EnemyChest> chest_;
};
