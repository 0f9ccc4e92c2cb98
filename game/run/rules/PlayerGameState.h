#pragma once
#include "engine/core/Event.h"
#include "game/core/Singleton.h"
#include "game/run/rules/EffectEngine.h"
#include "game/run/rules/ItemShopData.h"

class HostageSlime;
class WeaponDataSO;
struct ConsumeItemDataSO;

/// How many copies of an item a saved run holds.
struct ItemData {
	std::string itemName;
	bool isRelic = false;
	int itemCount = 0;
	FIELDS(itemName, isRelic, itemCount)
};

/// What one run counts. A saved run keeps all of it.
struct RunCounters {
	int rebornCount = 0, tempAddRebornCount = 0; // used, and won in this run
	int freeRefreshItemCount = 0, freeRefreshRelicCount = 0; // free rerolls left
	int NoShoppingCount = 0; // visits to the item shop in a row without buying
	int capitalismUseGold = 0; // of the skill Capitalism
	int cannonStoreGold = 0; // of it, what its cannon is loaded with
	int insuranceLoseHp = 0; // of the skill Insurance: lost hit points that are not paid for yet
	int staminaUsePartNo = -1; // room in which the skill Stamina acted last
	int insureUseCount = 0; // of the skill Insure
	int tokenDropTimes = 0, tokenDropNum = 0;
	int bossKillNumber = 0, enemyKillNumber = 0;
	int controlEnemyNumber = 0; // bodies taken over
	int goldGainNumber = 0;
};

/// All that one run holds: items, partners with their weapons, revives, counters. It lives as long as the
/// program; `ClearItem` begins the next run. Changes of a frame are announced once, at its end
/// (EVENT_PLAYER_STAT_UPDATE, EVENT_ENEMY_STAT_UPDATE, EVENT_PLAYER_ITEM_CHANGE).
class PlayerGameState : public Singleton<PlayerGameState>, public EffectEngine, public RunCounters {
	COMPONENT(PlayerGameState, Singleton<PlayerGameState>)

public:
	static constexpr int SHOP_ITEM_NUMBER = 3, SHOP_WEAPON_NUMBER = 3; // offers of one visit
	static constexpr int SHOP_EFFECT_CARD_POOL_NUMBER = 2, SHOP_TAG_CARD_POOL_NUMBER = 1; // of them from these pools, at most

	/// A partner slime; one without a weapon has `weaponType` None.
	struct SlimeWeaponData {
		Ref<HostageSlime> slime;
		const WeaponDataSO* weapon; // never null
		int weaponLevel; // without what items add
		int slimeLevel;
	};

	/// Forgets the old run. A mode calls it before it starts or restores one.
	void ClearItem();
	/// The old run is forgotten: who keeps something of it clears that too.
	Event<> OnClear;

	// --- Items and relics
	void AddItem(const ItemDataSO* item);
	void RemoveItem(const ItemDataSO* item);
	void AddConsumeItem(const ConsumeItemDataSO* item);
	int GetItemCount(const ItemDataSO* item) const;
	int GetTagCount(ItemTag tag) const;
	bool HaveTag(ItemTag tag) const { return GetTagCount(tag) > 0; }
	/// What items and talents add to an attribute of the slime and its bodies; 0 for those that neither changes.
	float GetPropBonus(PropType type) const;
	/// The slime fights by itself, and its swallow reaches less far.
	bool HaveSlimeSkill() const { return HaveTag(ItemTag::NoPossess); }
	/// Gives back what a saved run held; a name that no catalogue knows is reported and left out.
	void LoadItems(const std::vector<ItemData>& items);
	void LoadItemsPotato(const std::vector<ItemData>& items);

	std::vector<HeldItem> ItemDicts; // in the order of their gain
	std::vector<const ItemDataSO*> effectCardList; // skill cards, one entry for each copy
	std::vector<const ConsumeItemDataSO*> ConsumeItemList;

	// --- Partner slimes
	void AddWeapon(Ref<HostageSlime> slime, const WeaponDataSO* weapon, int level, int slimeLevel = 1);
	/// The partner stays, without a weapon.
	void RemoveWeapon(const HostageSlime* slime);
	void RemoveHostageSlime(const HostageSlime* slime);
	void UpdateWeapon(const HostageSlime* slime, int level);
	/// 0 for a slime that is no partner, or no longer.
	int GetWeaponLevel(const HostageSlime* slime);
	/// What that level is with what items add.
	int GetShownLevel(int weaponLevel) const;
	bool IsHostageSlimeSlotFull() const;
	int GetHostageSlimeCount() const { return int(SlimeWeaponDataList.size()); }
	/// Different weapons among the partners.
	int GetWeaponTypeCount() const;
	/// Partners that share the most common weapon.
	int GetMaxCountWeapon() const;
	/// Asks for the partners of a saved run, by three lists side by side; each joins by AddWeapon once it is there.
	void LoadWeapons(const std::vector<int>& slimeLevels, const std::vector<GameConstant::LootObject>& weaponTypes,
	    const std::vector<int>& weaponLevels);
	/// A slime of this level shall come back with this weapon at this level.
	Event<int, const WeaponDataSO*, int> OnLoadPartner;
	std::vector<SlimeWeaponData> SlimeWeaponDataList; // in the order of their gain

	// --- Weapon offers
	Tier GetWeaponTier();
	/// A weapon of that tier or the next lower one that has any; null when none is left.
	const WeaponDataSO* GetWeaponItemByTire(Tier tier);
	const WeaponDataSO* GetWeaponItem() { return GetWeaponItemByTire(GetWeaponTier()); }
	/// Up to three different weapons.
	const std::vector<const WeaponDataSO*>& GetShopWeaponList();

	// --- Revives
	int GetTotalRebornCount() const;
	int GetLeftRebornCount() const { return GetTotalRebornCount() - rebornCount; }
	bool CanReborn() const { return GetLeftRebornCount() > 0; }
	/// Uses one; ask CanReborn first.
	void Reborn();
	/// A run can win back revives up to the number that the genes give.
	bool CanAddRebornCount() const;
	void AddTempRebornCount();

	/// An elite or boss died: it may drop tokens of the event.
	void ChanceToGetToken();

	// --- Rooms and shops
	/// A new room begins.
	void PartActive();
	/// 1 s into a new room: the insurance skill pays.
	Event<> OnPartInsurance;
	ItemShopData itemShopData{nullptr}, RelicShopData{nullptr}; // what the two shops offer
	void LockItem(const ItemDataSO* item);
	void UnlockItem(const ItemDataSO* item);
	void AddNoShoppingCount() { NoShoppingCount++; }
	void ResetNoShoppingCount() { NoShoppingCount = 0; }
	/// The six cards of one visit to the card-flip shop: one legendary, five common.
	std::vector<const ConsumeItemDataSO*> GetConsumeItemList() const;

	int GetMechCount() const { return mechCount_; }
	void ChangeMechCount(int change);

	// --- What effects do to others
	Event<float> OnPossessionTime; // the possessed body gains or loses so many seconds
	Event<int> OnExtraCoin; // run gold was paid, perhaps 0

	int PartNo = 0; // rooms begun
	bool IsEndless = false;
	bool IsLoadingGame = false; // the run was resumed
	float SkinDamageBonus = 0; // of the worn skin, whatever the run

private:
	void OnUpdate(float dt) override { TickTimers(dt); }
	void OnLateUpdate(float dt) override;
	int CalcFactor(ConditionType condition) const override;
	bool ActAtOnce(const EffectData& entry, int count, float value) override;
	void LoadItemsFrom(const std::vector<ItemData>& items, const ItemDataControl& itemCatalogue, const ItemDataControl& relics);
	SlimeWeaponData* FindSlime(const HostageSlime* slime);
	Task CheckNewPartInsurance();

	PerMember<ItemTag, int> tagCounts_;
	std::vector<const WeaponDataSO*> currentShopWeapons_;
	int mechCount_ = 0;
};
inline PlayerGameState& TheRun() { return *PlayerGameState::Instance(); }
