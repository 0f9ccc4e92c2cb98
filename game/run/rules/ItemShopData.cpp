/*
 * Rolls a shop's offers slot by slot, weighing them against what the run already holds. Each slot
 * tries the pool of skill cards, then a rolled tier, then the extra items, and is left out if all
 * three give nothing. Earlier offers of the same roll act on later slots through currentShopItems:
 * they are barred, make their tier less likely and count towards the card limits. The pick
 * counters start afresh with each roll, while shopOpenCount and effectCardChance carry over from
 * one roll to the next.
 */
#include "game/run/rules/ItemShopData.h"

#include <algorithm>

#include "game/core/util/TavroUtils.h"
#include "game/data/WeaponData.h"
#include "game/run/rules/ItemDataControl.h"
#include "game/run/rules/ModeReach.h"
#include "game/run/rules/PlayerGameState.h"
#include "game/skills/rules/GeneDataControl.h"
#include "game/skills/rules/TalentManager.h"

namespace ranges = std::ranges;

static bool BeginsFamily(const ItemDataSO* item) { return ranges::count(item->tags, ItemTag::Initial); }
static int FamiliesIn(const ItemShopData::Items& items) { return int(ranges::count_if(items, BeginsFamily)); }

const ItemDataSO* ItemShopData::GetItemData(std::string_view key) const { return catalogue_->GetItemData(key); }
void ItemShopData::AddEffectCardChance() { effectCardChance += catalogue_->effectCardChanceAdd; }

const ItemShopData::Items& ItemShopData::GetShopItemsList() {
	// Both the counters and the list must be cleared before the first slot, since the slots read
	// them as the state of this roll.
	effectCardPicks_ = tagPicks_ = 0;
	currentShopItems.clear();
	if (!catalogue_) return currentShopItems; // no run has begun
	for (int i = 0; i < PlayerGameState::SHOP_ITEM_NUMBER; i++) {
		const ItemDataSO* offer = GetShopItemInEffectCardPool();
		// The tier is rolled anew for each slot that the card pool leaves open.
		if (!offer) offer = GetShopItemByTier(GetItemTier());
		if (!offer) offer = PickFavoured(Candidates(Pool::Extra));
		// The list may end up shorter than SHOP_ITEM_NUMBER but never holds null, which the tier
		// and family counts rely on.
		if (offer) currentShopItems.push_back(offer);
	}
	return currentShopItems;
}

Tier ItemShopData::GetItemTier() const {
	auto& tiers = catalogue_->TierDataList;
	// Goes from the rarest down, with a separate roll for each tier. If Legendary has 0.1 and Rare
	// 0.5, Rare comes up in 0.9 * 0.5 = 45% of cases.
	for (auto data = tiers.rbegin(); data != tiers.rend(); ++data) {
		float chance = data->Chance(TheRun().PartNo, TalentManager::GetValue(TalentType::Lucky));
		// One offer of the tier is enough to cut 0.3 to 0.1; a second one doesn't cut it again.
		if (data->tier != Tier::Common && ranges::count(currentShopItems, data->tier, &ItemDataSO::tier)) chance /= 3;
		if (World::Current()->random.Chance(chance)) return data->tier;
	}
	// When every roll fails, the second entry of the list is the answer, not the first.
	return tiers.size() > 1 ? tiers[1].tier : Tier::Common;
}

// ---- Who may be offered

static bool HoldsCardsBefore(const ItemDataSO& item, bool countCopies) {
	// Two copies of one listed item and none of the other make kinds 1 and copies 2.
	int kinds = 0, copies = 0;
	for (auto& before : item.PreItemCardList) {
		int held = TheRun().GetItemCount(before.Get());
		kinds += held > 0;
		copies += held;
	}
	switch (item.preCardCondition) {
		case ItemDataSO::PreCardCondition::Any: return kinds > 0;
		case ItemDataSO::PreCardCondition::All: return kinds == int(item.PreItemCardList.size());
		// With PreItemCardCount 2, two copies of the same item are enough in the Tier and Extra
		// pools, but the EffectCard pool wants two different ones.
		default: return (countCopies ? copies : kinds) >= item.PreItemCardCount;
	}
}

bool ItemShopData::MeetsPrerequisites(const ItemDataSO& item, Pool pool) {
	int asked = 0, passed = 0;
	auto test = [&](bool passes) { asked++, passed += passes; };
	if (item.preCardCondition != ItemDataSO::PreCardCondition::None) test(HoldsCardsBefore(item, pool != Pool::EffectCard));
	if (item.NeedPreWeaponCard)
		test(ranges::any_of(TheRun().SlimeWeaponDataList,
		    [&](auto& partner) { return ranges::count(item.PreWeaponCardList, partner.weapon->weaponType); }));
	if (item.NeedPreGene) test(ranges::any_of(item.PreGeneList, GeneDataControl::HaveGene));
	// Outside the Tier pool one passed test is enough, and tags aren't asked for. An item that
	// needs a weapon and a gene, with only the gene held, passes here but fails in the Tier pool.
	if (pool != Pool::Tier) return !asked || passed;
	if (item.NeedPreTag) test(ranges::all_of(item.PreTags, [](auto& pre) { return TheRun().GetTagCount(pre.tag) >= pre.count; }));
	return passed == asked;
}

ItemShopData::Items ItemShopData::Candidates(Pool pool) const {
	PlayerGameState& run = TheRun();
	// Families already on offer count as if they were bought. With 11 cards in hand, one family on
	// offer and a limit of 12, no further skill card is added.
	int offered = pool == Pool::Tier ? FamiliesIn(currentShopItems) : 0;
	bool handIsFull = int(run.effectCardList.size()) + offered >= catalogue_->maxEffectCardInHand;
	bool familiesAreFull = FamiliesIn(run.effectCardList) + offered >= catalogue_->maxUpgradeEffectCardInHand;
	Items barred = currentShopItems;
	barred.insert(barred.end(), lockShopItems.begin(), lockShopItems.end());
	// The extra items are the last resort, so held items don't exclude them.
	if (pool != Pool::Extra)
		for (const HeldItem& held : run.ItemDicts)
			for (auto& other : held.item->MutexItemCardList) barred.push_back(other.Get());

	Items candidates;
	for (const ItemDataSO* item : pool == Pool::Extra ? catalogue_->extraItemDataList : catalogue_->itemDataList) {
		if (pool == Pool::EffectCard && !item->IsEffectCard) continue;
		// A full hand shuts out all skill cards; a full set of families shuts out only the cards
		// that begin another one.
		if (handIsFull ? item->IsEffectCard : familiesAreFull && BeginsFamily(item)) continue;
		if (ranges::count(barred, item) || (item->limit && run.GetItemCount(item) >= item->limit)) continue;
		if (item->IsUsed() && ModeReach::Acts(*item) && MeetsPrerequisites(*item, pool)) candidates.push_back(item);
	}
	return candidates;
}

// ---- The pools

const ItemDataSO* ItemShopData::GetShopItemInEffectCardPool() {
	Random& random = World::Current()->random;
	if (shopOpenCount < catalogue_->effectCardPoolStartShop || !random.Chance(effectCardChance)) return nullptr;
	if (effectCardPicks_ >= PlayerGameState::SHOP_EFFECT_CARD_POOL_NUMBER) return nullptr;
	int cards = int(TheRun().effectCardList.size()) + FamiliesIn(currentShopItems);
	// The smaller limit closes this pool. With the defaults of 2 and 12 that happens at two cards,
	// and further ones can only come through the tiers.
	if (cards >= std::min(catalogue_->maxEffectCardFromSpecialPool, catalogue_->maxEffectCardInHand)) return nullptr;
	Items candidates = Candidates(Pool::EffectCard);
	auto pick = random.PickByWeight(candidates, [](auto* item) { return item->EffectCardWeight; });
	if (pick == candidates.end()) return nullptr;
	effectCardPicks_++;
	// A card from this pool also uses up one of the roll's favoured picks, leaving fewer for
	// PickFavoured.
	tagPicks_++;
	return *pick;
}

const ItemDataSO* ItemShopData::GetShopItemByTier(Tier tier) {
	Items all = Candidates(Pool::Tier);
	// If the rolled tier has no candidates, the search steps down and never up: Rare, then
	// Uncommon, then Common. It relies on the tiers being numbered by rarity from 0.
	for (int step = int(tier); step >= 0; step--) {
		Items candidates = all;
		std::erase_if(candidates, [&](auto* item) { return item->tier != Tier(step); });
		if (!candidates.empty()) return PickFavoured(candidates);
	}
	return nullptr;
}

const ItemDataSO* ItemShopData::PickFavoured(const Items& candidates) {
	// The highest count among the tags of held items. Tags that tie for it are all favoured.
	int most = 0;
	for (const HeldItem& held : TheRun().ItemDicts)
		for (ItemTag tag : held.item->tags) most = std::max(most, TheRun().GetTagCount(tag));
	Items favoured = candidates;
	std::erase_if(favoured, [&](auto* item) {
		// With no tagged items held, `most` is 0 and nothing is favoured.
		return !most || ranges::none_of(item->tags, [&](ItemTag tag) { return TheRun().GetTagCount(tag) == most; });
	});
	// The chance is rolled only while picks are left and a favoured candidate exists.
	bool favours = tagPicks_ < PlayerGameState::SHOP_TAG_CARD_POOL_NUMBER && !favoured.empty() &&
	    World::Current()->random.Chance(catalogue_->GetTagCardChance(most));
	tagPicks_ += favours;
	return TavroUtils::RandomList(favours ? favoured : candidates);
}
