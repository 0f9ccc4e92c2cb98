/*
 * Keeps the hand of the current run and draws offers from the deck. Offer filters CardInfos by
 * type and by what the hand has room for, then takes up to three by weight without putting any
 * back. The limits on kinds and copies are checked while drawing, not in AddCardToHand.
 */
#include "game/run/rules/CrazyStageSO.h"

#include <algorithm>

REGISTER_DATA_ASSET(CrazyStageSO)

using CardInfo = CrazyStageSO::CardInfo;

bool CardInfo::IsLike(const CardInfo& other) const {
	if (cardType != other.cardType) return false;
	// Only the field that belongs to the type is compared. The weight is left out, so entries that
	// differ in nothing else count as copies.
	switch (cardType) {
		case CardType::Weapon: return lootObject == other.lootObject;
		case CardType::Actor: return roleType == other.roleType;
		case CardType::Buff: return buff == other.buff;
		default: return res == other.res;
	}
}

// ---- The hand

int CrazyStageSO::CountInHand(const CardInfo& card) const {
	return int(std::ranges::count_if(myCardInfo_, [&](auto& held) { return held.IsLike(card); }));
}

int CrazyStageSO::GetCurrentCardTypeCountByType(CardType kind) const {
	if (kind != CardType::Weapon && kind != CardType::Buff) return 0;
	int kinds = 0;
	// Counts a card only if none like it lies before it: a hand of A, A, B gives 2.
	for (auto card = myCardInfo_.begin(); card != myCardInfo_.end(); ++card)
		kinds +=
		    card->cardType == kind && std::none_of(myCardInfo_.begin(), card, [&](auto& older) { return older.IsLike(*card); });
	return kinds;
}

void CrazyStageSO::AddCardToHand(const CardInfo& card) {
	if (card.cardType == CardType::Actor) std::erase_if(myCardInfo_, [](auto& held) { return held.cardType == CardType::Actor; });
	myCardInfo_.push_back(card);
}

void CrazyStageSO::RemoveCardByType(LootObject weapon) {
	CardInfo card{.cardType = CardType::Weapon, .lootObject = weapon};
	auto first = std::ranges::find_if(myCardInfo_, [&](auto& held) { return held.IsLike(card); });
	if (first != myCardInfo_.end()) myCardInfo_.erase(first);
}

// ---- Offers

bool CrazyStageSO::CanDrawCard(const CardInfo& card, bool canAddNewWeapon, bool canAddNewBuff) const {
	int copies = CountInHand(card);
	switch (card.cardType) {
		// Once held, only the copies matter: with 4 it may come again, with 5 no more.
		case CardType::Weapon: return copies ? copies < MaxCopies : canAddNewWeapon;
		case CardType::Buff: return copies ? copies < MaxCopies : canAddNewBuff;
		case CardType::Actor: return !copies;
		// Fills the offer only when there is no room for a new kind of either sort.
		case CardType::Res: return !canAddNewWeapon && !canAddNewBuff;
		default: return false;
	}
}

std::vector<CardInfo> CrazyStageSO::GetRandomCard() const { return Offer(myCardInfo_.empty() ? CardType::Actor : CardType::All); }

std::vector<CardInfo> CrazyStageSO::Offer(CardType only) const {
	int newWeapons = MaxKinds - GetCurrentCardTypeCountByType(CardType::Weapon);
	int newBuffs = MaxKinds - GetCurrentCardTypeCountByType(CardType::Buff);
	std::vector<CardInfo> candidates, offer;
	for (const CardInfo& card : CardInfos)
		if ((only == CardType::All || card.cardType == only) && CanDrawCard(card, newWeapons > 0, newBuffs > 0))
			candidates.push_back(card);
	// The count of new kinds that this card would use up, or null if it uses none. With 4 kinds of
	// weapons held newWeapons is 1: the first new weapon drawn makes it 0 and bars other new ones,
	// while held ones can still come.
	auto allowance = [&](const CardInfo& card) -> int* {
		if (CountInHand(card)) return nullptr;
		return card.cardType == CardType::Weapon ? &newWeapons : card.cardType == CardType::Buff ? &newBuffs : nullptr;
	};
	auto isOpen = [&](const CardInfo& card) { return !allowance(card) || *allowance(card) > 0; };
	Random& random = World::Current()->random;
	// Leaves it to chance, not to the order of the deck, which card inherits from a barred one.
	random.Shuffle(candidates);
	while (offer.size() < OfferSize) {
		// A barred card passes its chance on to the next that is not; those behind the last such have none.
		while (!candidates.empty() && !isOpen(candidates.back())) candidates.pop_back();
		auto hit = random.PickByWeight(candidates, [](auto& card) { return card.weight; });
		auto taken = std::find_if(hit, candidates.end(), isOpen);
		if (taken == candidates.end()) break;
		if (int* left = allowance(*taken)) --*left;
		offer.push_back(*taken);
		candidates.erase(taken);
	}
	return offer;
}
