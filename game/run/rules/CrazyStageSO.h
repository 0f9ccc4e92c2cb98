#pragma once
#include "engine/core/World.h"
#include "game/core/GameConstant.h"

/// The deck of the runs that draw cards, and the hand of the current one: "Config/CrazyStageSO".
class CrazyStageSO : public DataAsset {
	DATA_ASSET(CrazyStageSO, DataAsset)

public:
	using LootObject = GameConstant::LootObject;
	static constexpr int OfferSize = 3, MaxKinds = 5, MaxCopies = 5; // kinds of weapons, and of buffs
	CLASS_ENUM(CardType, None, Weapon, Actor, Buff, Res, All = 999)

	struct CardInfo {
		CardType cardType = CardType::None;
		GameConstant::RoleType roleType = GameConstant::RoleType::None;
		LootObject lootObject = LootObject::None, buff = LootObject::None, res = LootObject::None; // by its type
		int weight = 0;
		FIELDS(cardType, roleType, lootObject, buff, res, weight)
		/// It gives the same.
		bool IsLike(const CardInfo& other) const;
	};

	static CrazyStageSO* Instance() { return &OneAsset<CrazyStageSO>("Config/CrazyStageSO"); }

	std::vector<CardInfo> CardInfos;
	FIELDS(CardInfos)

	/// Up to three cards. The first offer of a run is one of bodies.
	std::vector<CardInfo> GetRandomCard() const;
	std::vector<CardInfo> GetRandomWeaponCard() const { return Offer(CardType::Weapon); }

	const std::vector<CardInfo>& GetHandCard() const { return myCardInfo_; }
	/// A body takes the place of the last one.
	void AddCardToHand(const CardInfo& card);
	void RemoveCardByType(LootObject weapon);
	void ClearHandCard() { myCardInfo_.clear(); }
	int CountInHand(const CardInfo& card) const;
	/// Different weapons, or different buffs.
	int GetCurrentCardTypeCountByType(CardType kind) const;

private:
	bool CanDrawCard(const CardInfo& card, bool canAddNewWeapon, bool canAddNewBuff) const;
	std::vector<CardInfo> Offer(CardType only) const;

	std::vector<CardInfo> myCardInfo_; // in the order taken
};
