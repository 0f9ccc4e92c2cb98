#pragma once
#include "engine/core/World.h"
#include "game/core/GameConstant.h"

/// A coin or a diamond that tumbles out by physics and flies to the player once he is near.
class CollectBase : public Component {
	COMPONENT(CollectBase, Component)

public:
	int Price = 1;
	void ThrowOut() { Run(PopOut()); }
	/// With `isCollectAll` it pays at once, and only flies for the look of it.
	void CollectByPlayer(bool isCollectAll);
	bool CheckCanCollect(Vec3 from, float distance) const;

protected:
	void OnUpdate(float dt) override;

private:
	Curve curve = Curve::Linear({{0, 0}, {1, 1}});
	float collectTime = 1, collectDelayTime = 1; // s: of the flight, and before it may begin
	FIELDS(curve, collectTime, collectDelayTime)

	virtual GameConstant::ResType Holds() const = 0;
	Task PopOut();
	void Collect();

	std::optional<Vec3> startPos_; // of its flight
	float tempTime_ = 0;
};

class Money : public CollectBase {
	COMPONENT(Money, CollectBase)
	GameConstant::ResType Holds() const override { return GameConstant::ResType::Coin; }
};

class Diamond : public CollectBase {
	COMPONENT(Diamond, CollectBase)
	GameConstant::ResType Holds() const override { return GameConstant::ResType::Diamond; }
};

/// Throws the collectables of a scene, and sends them to the player within the reach of his swallow.
class CollectControl : public Component {
	COMPONENT(CollectControl, Component)

public:
	/// Coins, or for any other type diamonds.
	void Throw(GameConstant::ResType resType, Vec3 pos, int number);
	/// All of them, in half a second; for two more seconds nothing is thrown.
	void CollectAll() { Run(CollectAllSoon()); }
	void DebugThrow();
	OPERATIONS(CollectAll, DebugThrow)

private:
	void OnUpdate(float dt) override;
	Task CollectAllSoon();

	std::vector<Ref<CollectBase>> lying_;
	bool canThrow_ = true;
};
