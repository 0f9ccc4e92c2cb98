#pragma once
#include "game/flow/loot/LootBase.h"
#include "game/run/rules/CrazyStageSO.h"

class Animator;
class Text;

/// Pays an amount into the run's purse or the lasting one, whichever it belongs in, and shows the gain.
void GainRes(GameConstant::ResType type, int amount);
/// More time in the body that the player has, with its sound and tip; nothing without one.
void GainPossessionTime(float seconds);

/// A piece of a resource.
class LootRes : public LootBase {
	COMPONENT(LootRes, LootBase)

public:
	GameConstant::ResType resType = GameConstant::ResType::None;
	FIELDS(resType)
	int Price = 0;
	std::function<void(LootRes&)> ED_OnLootRemove; // when it was collected or eaten

	void LootItem() override;
	void PayAhead() override;

private:
	void EatByEnemy(EnemyChest& enemyChest) override;
	void OnDisable() override;
	void SumUp() const;
	void End();
	bool isPaid_ = false;
};

class LootHeart : public LootBase {
	COMPONENT(LootHeart, LootBase)

public:
	float restoreRatio = 0.2f; // of the most hit points
	Optional<Text> healText;
	FIELDS(restoreRatio, healText)
	void LootItem() override;

private:
	void OnEnable() override;
};

class LootMagnet : public LootBase {
	COMPONENT(LootMagnet, LootBase)
	void LootItem() override;
};

class LootClock : public LootBase {
	COMPONENT(LootClock, LootBase)

	float addTime = 10; // s
	FIELDS(addTime)
	void LootItem() override;
};

/// The key of a stage. Once taken it floats above the player until he uses it.
class LootKey : public LootBase {
	COMPONENT(LootKey, LootBase)

	Ref<SceneObject> lootEffectGo;
	FIELDS(lootEffectGo)
	void LootItem() override;
	void OnUpdate(float dt) override;
	bool isLoot_ = false;
};

/// What a boss of the endless run leaves: it pays, ends the room and brings the rocket.
class LootBossItem : public LootBase {
	COMPONENT(LootBossItem, LootBase)

public:
	GameConstant::ResType resType = GameConstant::ResType::Card;
	int Price = 0;
	void LootItem() override;
};

/// A box that opens a panel. Those that lie close together are taken at once, and open one after another in a single pause.
class LootBox : public LootBase {
	COMPONENT(LootBox, LootBase)

	void LootItem() final;
	/// What it does once it is its turn. The box itself is gone by then.
	virtual std::function<void()> Content() const {
		return [] {};
	}
};

/// Opens a choice of cards.
class LootCardBox : public LootBox {
	COMPONENT(LootCardBox, LootBox)

	CrazyStageSO::CardType cardType = CrazyStageSO::CardType::All;
	FIELDS(cardType)
	std::function<void()> Content() const override;
};

/// Opens one of the run's shops, or frees a slime.
class LootShopBox : public LootBox {
	COMPONENT(LootShopBox, LootBox)

public:
	CLASS_ENUM(ShopBoxType, RelicShop, RescueSlime, Fortune, Smithy, Elite, None)
	/// Each entry is as likely as the next.
	static std::vector<ShopBoxType> Chances(ShopBoxType lastRewardType);

private:
	std::function<void()> Content() const override;
};

/// Opens the relic shop.
class LootBossShopBox : public LootBox {
	COMPONENT(LootBossShopBox, LootBox)
	std::function<void()> Content() const override;
};

/// A weapon for the companions' slots. It shakes when there is no place for it.
class LootSmallItem : public LootBase {
	COMPONENT(LootSmallItem, LootBase)

	Ref<Animator> lootAnimator;
	FIELDS(lootAnimator)
	void LootItem() override;
};
