/*
 * Keeps what a run has gained and turns it into counters, effects and events. Gaining or losing an
 * item changes the inventory, the tag counts and the effect engine together and marks the change,
 * which OnLateUpdate announces later in the frame. ClearItem has to come before a load, because
 * loading adds to what is there: it sends the saved copies through AddItem, so tags and effects
 * are rebuilt from the catalogues. Effects that depend on the run get their factor from
 * CalcFactor, and those that act immediately go out through ActAtOnce.
 */
#include "game/run/rules/PlayerGameState.h"

#include <algorithm>
#include <cmath>

#include "game/core/EventManager.h"
#include "game/core/util/Numbers.h"
#include "game/data/GameData.h"
#include "game/data/TokenConfig.h"
#include "game/flow/rules/DifficultDataControl.h"
#include "game/run/rules/CrazyStageSO.h"
#include "game/run/rules/ItemDataControl.h"
#include "game/run/rules/ModeReach.h"
#include "game/run/rules/SideCatalogues.h"
#include "game/skills/rules/GeneDataControl.h"
#include "game/skills/rules/TalentManager.h"

REGISTER_COMPONENT(PlayerGameState)

using namespace GameConstant;

/// A gene's value as a whole number, a begun one counting in full.
static int GeneCount(GeneType type) { return CeilMul(1, GeneDataControl::GetGeneValue(type)); }
static bool IsPotatoRun() { return GameData::CurrentGameType() == GameType::Potato; }

void PlayerGameState::ClearItem() {
	ClearEffects();
	ItemDicts.clear();
	effectCardList.clear();
	ConsumeItemList.clear();
	SlimeWeaponDataList.clear();
	currentShopWeapons_.clear();
	tagCounts_ = {};
	mechCount_ = 0;

	// The shops' catalogues follow the active scene, while the tokens and the card-flip shop
	// follow the game type. Both must be set for the new run before this is called.
	bool isPotato = world->ActiveScene() == SCENE_POTATO;
	IsEndless = world->ActiveScene() == SCENE_ENDLESS;
	if (isPotato) {
		itemShopData = ItemShopData(PotatoItemDataControl::Instance());
		RelicShopData = ItemShopData(PotatoRelicDataControl::Instance());
	} else {
		itemShopData = ItemShopData(ItemDataControl::Instance());
		RelicShopData = ItemShopData(RelicDataControl::Instance());
	}

	// Assigning through the base resets the counters to their defaults, such as -1 for
	// staminaUsePartNo, and leaves the rest of the object alone. The free rerolls are among them,
	// so they must be set after this line.
	static_cast<RunCounters&>(*this) = {};
	PartNo = 0;
	IsLoadingGame = false;
	freeRefreshItemCount = GeneCount(GeneType::RefreshSkillCount);
	freeRefreshRelicCount = GeneCount(GeneType::RefreshRelicCount);

	TokenConfig::InitByGameType(GameData::CurrentGameType());
	GameData::Instance()->InitTempStageRes();
	GameData::Instance()->AddTempRes(ResType::Gold, GeneCount(GeneType::GoldAdd));
	CrazyStageSO::Instance()->ClearHandCard();
	// Comes last, so that listeners find the new run's shops, counters and gold in place.
	OnClear();
}

void PlayerGameState::OnLateUpdate(float) {
	// Each flag is lowered before its event goes out. A listener that changes stats again raises
	// it anew, and that change is announced in the next frame instead of being lost.
	if (std::exchange(IsStatDirty, false)) EventManager::TriggerEvent(EVENT_PLAYER_STAT_UPDATE);
	if (std::exchange(IsEnemyStatDirty, false)) EventManager::TriggerEvent(EVENT_ENEMY_STAT_UPDATE);
	if (std::exchange(IsItemDirty, false)) EventManager::TriggerEvent(EVENT_PLAYER_ITEM_CHANGE);
}

// ---- Items and relics

int PlayerGameState::GetItemCount(const ItemDataSO* item) const {
	for (const HeldItem& held : ItemDicts)
		if (held.item == item) return held.count;
	return 0;
}
int PlayerGameState::GetTagCount(ItemTag tag) const { return tag == ItemTag::None ? 0 : tagCounts_[tag]; }

void PlayerGameState::AddItem(const ItemDataSO* item) {
	item->Use();
	auto held = std::find_if(ItemDicts.begin(), ItemDicts.end(), [&](const HeldItem& h) { return h.item == item; });
	// insert may move the whole list, so `held` has to take the iterator it returns. The new entry
	// starts at 0 because the next line counts for new and known items alike.
	if (held == ItemDicts.end()) held = ItemDicts.insert(held, {item, 0});
	held->count++;
	for (ItemTag tag : item->tags) tagCounts_[tag]++;
	if (item->IsEffectCard) effectCardList.push_back(item);
	ChangeItem(*item, 1);
	// Starting gold is paid here, once for each copy gained, and just by items without conditions.
	// A value of 2.5 pays 3. RemoveItem doesn't take it back.
	if (item->conditions.empty())
		for (const EffectData& e : item->effects)
			if (e.effectType == ItemEffectType::EffectInitCoin)
				GameData::Instance()->AddTempRes(ResType::Gold, CeilMul(1, e.effectValue));
	IsItemDirty = true;
}

void PlayerGameState::RemoveItem(const ItemDataSO* item) {
	auto held = std::find_if(ItemDicts.begin(), ItemDicts.end(), [&](const HeldItem& h) { return h.item == item; });
	// Leaving early for an item that isn't held keeps the tag counts and the effects from being
	// taken down without a matching AddItem.
	if (held == ItemDicts.end()) return;
	if (--held->count == 0) ItemDicts.erase(held);
	for (ItemTag tag : item->tags) tagCounts_[tag]--;
	// Takes out one entry, since the list has one for each copy; further copies stay in it.
	auto card = std::find(effectCardList.begin(), effectCardList.end(), item);
	if (card != effectCardList.end()) effectCardList.erase(card);
	ChangeItem(*item, -1);
	IsItemDirty = true;
}

void PlayerGameState::AddConsumeItem(const ConsumeItemDataSO* item) {
	ConsumeItemList.push_back(item);
	// The card acts as a single copy of its effect. It enters neither ItemDicts nor the tag
	// counts, so RemoveItem can't undo it.
	AddEffect(item->effectType, item->effectValue, 1);
	IsStatDirty = true;
}

void PlayerGameState::LoadItems(const std::vector<ItemData>& items) {
	LoadItemsFrom(items, *ItemDataControl::Instance(), *RelicDataControl::Instance());
}
void PlayerGameState::LoadItemsPotato(const std::vector<ItemData>& items) {
	LoadItemsFrom(items, *PotatoItemDataControl::Instance(), *PotatoRelicDataControl::Instance());
}
void PlayerGameState::LoadItemsFrom(
    const std::vector<ItemData>& items, const ItemDataControl& itemCatalogue, const ItemDataControl& relics) {
	for (const ItemData& saved : items) {
		const ItemDataSO* item = saved.isRelic ? nullptr : itemCatalogue.GetItemData(saved.itemName);
		// A name that is missing among the items is looked up among the relics too, even if it
		// wasn't saved as a relic. The reverse doesn't happen: a saved relic is sought among the
		// relics alone.
		if (!item) item = relics.GetItemData(saved.itemName);
		if (!item) LogWarning("道具配置错误:" + saved.itemName);
		// Adds copy by copy, so that tags, cards and effects grow as they did in play. A count of
		// 1200 gives 999 copies, and 0 or a negative one gives none.
		for (int i = 0; item && i < std::min(saved.itemCount, 999); i++) AddItem(item); // whatever a save says
	}
}

std::vector<const ConsumeItemDataSO*> PlayerGameState::GetConsumeItemList() const {
	const ConsumeItemDataControl* catalogue = ConsumeItemDataControl::Instance();
	if (IsPotatoRun()) catalogue = PotatoConsumeItemDataControl::Instance();
	std::vector<const ConsumeItemDataSO*> legendary, common;
	for (const ConsumeItemDataSO& item : catalogue->itemDataList)
		if (ModeReach::Acts(item.effectType))
			(item.tier == ConsumeItemDataSO::ConsumeTier::Legendary ? legendary : common).push_back(&item);
	Random& random = world->random;
	random.Shuffle(common);
	// Cutting a shuffled list leaves five different cards at random. The min matters when fewer
	// can act: resizing three cards to five would append null pointers.
	common.resize(std::min<size_t>(common.size(), 5));
	if (!legendary.empty()) common.push_back(random.Pick(legendary));
	// Shuffled again, because the legendary card was appended and would otherwise be known by its
	// last place.
	random.Shuffle(common);
	return common;
}

// ---- Effects that depend on the run, or act at once

int PlayerGameState::CalcFactor(ConditionType condition) const {
	// These numbers are read afresh at each call, so an effect that scales with gold, for example,
	// follows what the player owns at that moment.
	switch (condition) {
		case ConditionType::CalcMaxWeaponChange: return GetMaxCountWeapon();
		case ConditionType::CalcCoinChange: return GameData::Instance()->GetTempResByType(ResType::Gold);
		case ConditionType::CalcMechCountChange: return mechCount_;
		default: return 0;
	}
}

bool PlayerGameState::ActAtOnce(const EffectData& entry, int count, float value) {
	// Copies add up: a value of 0.1 held three times gives 0.3. The return value tells the caller
	// whether the effect was dealt with here.
	float amount = entry.effectValue * float(count);
	switch (entry.effectType) {
		case ItemEffectType::EffectAddHpByRatio:
		case ItemEffectType::Eat: EventManager::TriggerEvent(EVENT_RESTORE_HP, amount); return true;
		case ItemEffectType::EffectLifeSteal:
			// `value` comes from what set the effect off. An amount of 0.05 on a value of 30 is
			// 1.5, which restores 2 hit points.
			EventManager::TriggerEvent(EVENT_RESTORE_HP_VALUE, CeilMul(amount, value));
			return true;
		case ItemEffectType::EffectChargeTimeReduceOnce:
			// The cap keeps a charge from being shortened by its whole length: 0.2 * 6 would be
			// 1.2 and becomes 0.95.
			EventManager::TriggerEvent(EVENT_RELEASE_FAST_CHARGE, std::min(amount * value, 0.95f));
			return true;
		case ItemEffectType::EffectAttachDurationAdd: OnPossessionTime(amount); return true;
		case ItemEffectType::EffectExtraCoin: {
			// Fractions are dropped here, so 2.9 pays 2. With EffectZeroDollar nothing is paid,
			// yet OnExtraCoin still goes out with 0.
			int gold = HaveEffect(ItemEffectType::EffectZeroDollar) ? 0 : int(amount);
			GameData::Instance()->AddTempRes(ResType::Gold, gold);
			OnExtraCoin(gold);
			return true;
		}
		case ItemEffectType::Intestine: return true;
		default: return false;
	}
}

float PlayerGameState::GetPropBonus(PropType type) const {
	using enum ItemEffectType;
	auto sum = [this](
	               ItemEffectType effect, TalentType talent) { return GetEffectValue(effect) + TalentManager::GetValue(talent); };
	switch (type) {
		case PropType::MoveSpeed: return GetEffectValue(StatMoveSpeed);
		case PropType::AttackDamage: return GetEffectValue(StatDamageBonus) + SkinDamageBonus;
		case PropType::AttackSpeed:
			// The weapon bonus counts different weapons, not partners: 0.05 with three kinds among
			// five partners adds 0.15.
			return sum(StatAttackSpeed, TalentType::AttackSpeed) +
			    GetEffectValue(EffectWeaponTypeAttackSpeedUp) * float(GetWeaponTypeCount());
		case PropType::CriticalRate:
			// This part holds while no revive is left, so it comes with the last Reborn and goes
			// again when AddTempRebornCount wins one back.
			return sum(StatCriticRate, TalentType::CritRate) +
			    (CanReborn() ? 0 : DifficultDataControl::GetInsureValue(InsuranceType::NoRebornBonus));
		case PropType::CriticalDamage: return sum(StatCriticDmg, TalentType::CritDmg);
		case PropType::Defense: return sum(StatDefense, TalentType::Defense);
		case PropType::Dodge: return sum(StatDodge, TalentType::Dodge);
		default: return 0;
	}
}

void PlayerGameState::ChangeMechCount(int change) {
	// Stops at 0: a change of -5 on a count of 2 leaves 0, and a later +1 gives 1.
	mechCount_ = std::max(0, mechCount_ + change);
	IsStatDirty = true;
}

// ---- Rooms and shops

void PlayerGameState::PartActive() {
	PartNo++;
	// The offers of the last room go, but lockShopItems is left as it is, so locks outlast the
	// room.
	itemShopData.currentShopItems.clear();
	currentShopWeapons_.clear();
	Run(CheckNewPartInsurance());
}
Task PlayerGameState::CheckNewPartInsurance() {
	co_await Seconds(1);
	OnPartInsurance();
}

void PlayerGameState::LockItem(const ItemDataSO* item) { itemShopData.lockShopItems.push_back(item); }
void PlayerGameState::UnlockItem(const ItemDataSO* item) {
	auto& locked = itemShopData.lockShopItems;
	auto found = std::find(locked.begin(), locked.end(), item);
	if (found != locked.end()) locked.erase(found);
}

// ---- Revives and tokens

int PlayerGameState::GetTotalRebornCount() const {
	int genes = IsPotatoRun() ? 0 : int(GeneDataControl::GetGeneValue(GeneType::Reborn));
	// The difficulty can eat up the genes' revives but not those won in the run, which are added
	// after the floor at 0. With genes for 2, a reduction of 3 and 1 won, the total is 1.
	return tempAddRebornCount + std::max(genes - int(DifficultDataControl::GetDifficultValue(DifficultType::RebornReduce)), 0);
}
void PlayerGameState::Reborn() {
	// Counted before the condition and the event, so effects and listeners that ask for the
	// revives left get the number without this one.
	rebornCount++;
	TriggerCondition(ConditionType::OnReborn, 0);
	EventManager::TriggerEvent(EVENT_PLAYER_REBORN);
}
bool PlayerGameState::CanAddRebornCount() const {
	// The limit is the genes' number before the difficulty takes off its share. With genes for 2
	// and no reduction, one revive can be won back after the first is used.
	return GetLeftRebornCount() < int(GeneDataControl::GetGeneValue(GeneType::Reborn));
}
void PlayerGameState::AddTempRebornCount() {
	if (!CanAddRebornCount()) return;
	tempAddRebornCount++;
	EventManager::TriggerEvent(EVENT_PLAYER_REBORN);
}
void PlayerGameState::ChanceToGetToken() {
	// The kill counts even when no token can be had, and CalculateDrop gets the number with this
	// kill in it. tokenDropTimes rises only when something drops, so it counts drops and not
	// attempts.
	bossKillNumber++;
	int tokens = TokenGameData::CanGetToken() ? TokenConfig::CalculateDrop(bossKillNumber, tokenDropTimes) : 0;
	if (tokens <= 0) return;
	tokenDropTimes++;
	tokenDropNum += tokens;
	TokenGameData::AddTokenDelay(tokens);
}
