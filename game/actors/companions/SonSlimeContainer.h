#pragma once
#include "game/actors/companions/HostageBase.h"

/// The companion of one weapon slot. It chases targets as far as its weapon's leash allows.
class SonSlime : public ArmedHostage {
	COMPONENT(SonSlime, ArmedHostage)

public:
	int slot = 0; // also its place in the formation
	void GetSmallWeapon(GameConstant::LootObject kind, Vec3 startWorldPos, int weaponLevel);
	/// Without `quickHide` the weapon is seen to fly away.
	void DropSmallWeapon(bool quickHide);

private:
	void OnUpdate(float dt) override;
	Vec3 GetRealTargetPos(Vec3 followPos) const;
};

/// The numbered slots for the weapons that enemies drop and cards give, in the modes that have them. Each filled slot has a
/// companion that carries its weapon.
class SonSlimeContainer : public Component {
	COMPONENT(SonSlimeContainer, Component)

public:
	using LootObject = GameConstant::LootObject;
	/// The scene's; null in other modes.
	static SonSlimeContainer* Instance();

	int CurrentKillNumberBeforeDrop = 0;
	/// A slot was filled, emptied or raised.
	Event<int> OnSlotChange;

	int MaxSlotNumber() const { return int(slimes_.size()); }
	bool HaveSlot() const { return !slimes_.empty(); }
	/// None and 0 for an empty slot.
	LootObject WeaponIn(int slot) const;
	int LevelIn(int slot) const;
	bool CheckEmptySlot() const { return FirstEmpty() >= 0; }
	bool CanLootSmallWeapon(LootObject kind) const { return CheckEmptySlot() || Weakest(kind) >= 0; }
	/// The level to which a card would raise one of this kind; 1 when it brings a new one.
	int LevelByCard(LootObject kind) const { return LevelIn(Weakest(kind)) + 1; }
	/// The kinds that are carried below their highest level, each once.
	std::vector<LootObject> GetSmallWeaponTypes() const;

	/// A pickup: fills a slot, or else raises the weakest of its kind.
	void AddWeaponFollower(LootObject kind);
	/// A card: raises the weakest of its kind, or else fills a slot.
	void AddWeaponOrLevelUp(LootObject kind);
	void AddWeaponToSlot(int slot, LootObject kind, int weaponLevel);
	void RemoveWeaponFollower(int slot, bool quickHide);
	/// Makes one weapon of the first two of a kind that can still grow.
	void CheckAutoMergeWeapon();
	/// Arms each slot that the player has raised for good.
	void LoadDefaultSlimeWeapons();
	void HideWeaponSlime();

private:
	void OnCreate() override;
	int FirstEmpty() const;
	/// The slot with the lowest level of that kind below the highest; -1 when there is none.
	int Weakest(LootObject kind) const;
	void Arm(int slot, LootObject kind, int level, std::optional<Vec3> from = {});

	std::vector<Ref<SonSlime>> slimes_; // by slot; each comes with its first weapon
};
