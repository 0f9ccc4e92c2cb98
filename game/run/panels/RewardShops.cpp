/*
 * Lets the player choose rewards without a price in resources: after an elite, by turning cards
 * over, or from the deck. Each panel fills a list, lays out one card per entry and later uses the
 * card's index on that list, so the two must stay in step. EliteShop and CardChoosePanel close
 * after one pick; ConsumeItemShop goes on while flips are left. Adverts extend this by granting
 * everything, new cards or more flips, and their effects stand in the callbacks given to
 * WatchAdvert.
 */
#include "game/run/panels/RewardShops.h"

#include "engine/ui/Graphic.h"
#include "engine/ui/Widgets.h"
#include "game/actors/PlayerContainer.h"
#include "game/actors/companions/HostageSlime.h"
#include "game/actors/companions/SonSlimeContainer.h"
#include "game/actors/rules/RoleTypeSO.h"
#include "game/core/EventManager.h"
#include "game/core/sound/Sound2D.h"
#include "game/core/util/Numbers.h"
#include "game/core/util/TavroUtils.h"
#include "game/data/GameData.h"
#include "game/data/WeaponData.h"
#include "game/enemies/EnemyBase.h"
#include "game/enemies/EnemyContainer.h"
#include "game/flow/loot/LootControl.h"
#include "game/flow/loot/Pickups.h"
#include "game/flow/rooms/RoomFixtures.h"
#include "game/flow/rules/EndlessStageConfig.h"
#include "game/homebase/rules/BuilderDataControl.h"
#include "game/run/hud/BuffControl.h"
#include "game/run/rules/ModeReach.h"
#include "game/run/rules/PlayerGameState.h"
#include "game/skills/rules/GeneDataControl.h"
#include "game/ui/widgets/ResCounters.h"

using namespace GameConstant;
using CardType = CrazyStageSO::CardType;

REGISTER_COMPONENT(EliteShop)
REGISTER_COMPONENT(ConsumeItemShop)
REGISTER_COMPONENT(CardChoosePanel)

// ---- After an elite

static bool HasUse(EliteShopItemSO::EliteShopItemType reward) {
	using enum EliteShopItemSO::EliteShopItemType;
	// Drops rewards that the current mode gives no use for, such as hammers where no smithy opens.
	// Hearts fall to the default and are always allowed.
	switch (reward) {
		case Gold: return ModeReach::GoldHasUse();
		case Hammer: return ModeReach::Opens(EndlessPartType::Smithy);
		case RelicRefresh: return ModeReach::Opens(EndlessPartType::RelicShop);
		case ItemRefresh: return ModeReach::Opens(EndlessPartType::ItemShop);
		case Reborn: return ModeReach::Revives() && TheRun().CanAddRebornCount();
		default: return true;
	}
}

void EliteShop::OnOpen() {
	using Kind = EliteShopItemSO::EliteShopItemType;
	bool isPotato = GameData::CurrentGameType() == GameType::Potato;
	const EliteShopItemControl* catalogue = isPotato ? PotatoEliteShopItemControl::Instance() : EliteShopItemControl::Instance();
	entries_.clear();
	// At most one entry of each kind gets in, picked at random among its variants, so no two cards
	// offer the same kind. A kind without entries is passed over.
	for (Kind kind : {Kind::Gold, Kind::Hammer, Kind::Heart, Kind::Reborn, Kind::RelicRefresh, Kind::ItemRefresh}) {
		if (!HasUse(kind)) continue;
		std::vector<const EliteShopItemSO*> ofKind;
		for (const EliteShopItemSO& entry : catalogue->itemDataList)
			if (entry.itemType == kind) ofKind.push_back(&entry);
		if (!ofKind.empty()) entries_.push_back(world->random.Pick(ofKind));
	}
	// Shuffled before the cut: otherwise, with six kinds and three slots, the last three would
	// never appear.
	TavroUtils::Reshuffle(entries_);
	// The minimum keeps resize from growing the list, which would add null entries.
	entries_.resize(std::min(entries_.size(), size_t(slotCount)));
	// Stored back, because Choose looks up `entries_` by the card's index.
	entries_ = Reduced(entries_);
	std::vector<OfferTeller> offers;
	for (auto* entry : entries_)
		offers.push_back(
		    [entry] { return Offer{entry->itemIcon.Path(), entry->GetItemName(), entry->GetItemDesc(), entry->tier}; });
	Lay(offers);
}

void EliteShop::Choose(size_t index) {
	using Kind = EliteShopItemSO::EliteShopItemType;
	const EliteShopItemSO& entry = *entries_[index];
	// Whole units for what is counted; healing passes on the value with its fraction.
	int amount = int(entry.itemValue);
	switch (entry.itemType) {
		case Kind::Heart: return EventManager::TriggerEvent(EVENT_RESTORE_HP, entry.itemValue);
		case Kind::Gold:
			GameData::Instance()->AddTempRes(ResType::Gold, amount);
			// Only the flight depends on the panel; the gold has been added already.
			if (auto* purse = world->Find<ResPanel>()) purse->ResFly(ResType::Gold, Cards()[index]->object->Position(), amount);
			return;
		case Kind::Hammer: return GainRes(ResType::Hammer, amount);
		// Adds a single revival, whatever the entry's value.
		case Kind::Reborn: return TheRun().AddTempRebornCount();
		case Kind::RelicRefresh: TheRun().freeRefreshRelicCount += amount; return;
		case Kind::ItemRefresh: TheRun().freeRefreshItemCount += amount; return;
	}
}

void EliteShop::Pick(size_t index) {
	// The reward itself is in Choose, so that OnVideoGetAll can grant every entry and close just
	// once.
	Choose(index);
	Sound2D::PlayEffect("Audio/buyOk");
	Close();
}

void EliteShop::OnVideoGetAll() {
	WatchAdvert("EliteGetAll", [this] {
		for (size_t i = 0; i < entries_.size(); i++) Choose(i);
		Close();
	});
}

// ---- Turning cards over

static constexpr float ReadingTime = 0.5f; // real s between the last card and the way out

void ConsumeItemShop::OnOpen() {
	// `chanceCount_` holds the flips left, `totalChance_` all that were given; both start anew on
	// each opening.
	chanceCount_ = totalChance_ = defaultChanceCount;
	isMoreChanceGetted_ = false;
	closed_ = Reduced(TheRun().GetConsumeItemList(), 2);
	std::vector<char> isClear(closed_.size());
	// The gene sets how many cards are marked clear, never more than there are. Marking the first
	// ones and then shuffling the marks spreads them at random: a value of 2 among six cards marks
	// two.
	std::fill_n(
	    isClear.begin(), std::min(int(isClear.size()), CeilMul(1, GeneDataControl::GetGeneValue(GeneType::FortuneTime))), true);
	TavroUtils::Reshuffle(isClear);
	std::vector<OfferTeller> offers;
	for (auto* item : closed_)
		offers.push_back(
		    [item] { return Offer{item->GetIconPath(), item->GetItemName(), item->GetItemDesc(), Tier(int(item->tier))}; });
	if (!Lay(offers)) return;
	// Needs the cards that Lay has just set out, hence the return above when it fails.
	for (size_t i = 0; i < closed_.size(); i++) Cards()[i]->Cover(isClear[i]);
	ShowChances();
	ShowWayOut();
}

void ConsumeItemShop::OnClose() { GiveGiftOf(BuilderItemType::BattleLuckyFree, EndlessPartType::Key); }

bool ConsumeItemShop::HasClosedCard() const {
	// A turned card leaves a null in `closed_`, so whatever is not null is still face down.
	return std::ranges::any_of(closed_, [](auto* item) { return item; });
}

void ConsumeItemShop::ShowChances() {
	// Shows flips used out of all: 1/3 after the first of three. If an advert adds 2 once all
	// three are used, it reads 3/5.
	Ui::SetText(chanceText,
	    [this] { return FillText(TavroUtils::GetString("Shop:Flips"), {totalChance_ - chanceCount_, totalChance_}); });
	// Closed cards go dead when the flips run out, while turned ones stay active; Pick ignores
	// those.
	for (size_t i = 0; i < closed_.size(); i++) Cards()[i]->button->SetInteractable(!closed_[i] || chanceCount_ > 0);
}

void ConsumeItemShop::ShowWayOut() {
	chooseTipGo->SetActive(!IsDone());
	closeBtn->SetActive(IsDone());
	moreBtn->SetActive(IsDone() && HasClosedCard() && !isMoreChanceGetted_);
	if (IsDone()) closeBtn->GetComponent<Button>()->Select();
}

void ConsumeItemShop::Pick(size_t index) {
	if (chanceCount_ <= 0 || !closed_[index]) return;
	chanceCount_--;
	// The item joins the run at once, before the card has turned, and the null left behind marks
	// the card as open.
	TheRun().AddConsumeItem(std::exchange(closed_[index], nullptr));
	Cards()[index]->Flip();
	Sound2D::PlayEffect("Audio/UI/powerup");
	ShowChances();
	// The way out appears only after a pause, so that the last card can be read. By then the panel
	// may have closed.
	auto afterReading = [this] {
		if (IsOpen()) ShowWayOut();
	};
	world->After(this, ReadingTime, afterReading).Real();
}

void ConsumeItemShop::OnCloseClick() {
	if (IsDone()) Close();
}

void ConsumeItemShop::OnMoreChanceClick() {
	if (isMoreChanceGetted_ || !IsDone() || !HasClosedCard()) return;
	WatchAdvert("ConsumeItemShopMore", [this] {
		// Set only here, in the callback, so that asking for the advert does not use up the offer
		// by itself.
		isMoreChanceGetted_ = true;
		chanceCount_ = rewardAddChanceCount;
		totalChance_ += rewardAddChanceCount;
		ShowChances();
		ShowWayOut();
	});
}

// ---- Cards of the deck

static Offer OfferOfCard(const CrazyStageSO::CardInfo& card) {
	// Title and description share the same name after different prefixes, so a new card needs a
	// text under both keys.
	auto named = [](const std::string& icon, const char* title, const char* desc, const std::string& what) {
		return Offer{icon, TavroUtils::GetString(title + what), TavroUtils::GetString(desc + what)};
	};
	// Actor and resource cards return early, so they carry neither stars nor a badge.
	if (card.cardType == CardType::Actor) {
		std::string role = ToText(card.roleType);
		Offer offer = named(RoleTypeSO::CardIconPath(card.roleType), "RoleName:", "RoleCardDesc:", role);
		offer.tier = Tier::Rare;
		return offer;
	}
	if (card.cardType == CardType::Res) return named("UI/Icons/" + ToText(card.res), "Res:", "ResCardDesc:", ToText(card.res));
	Offer offer = card.cardType == CardType::Buff
	    ? named(BuffControl::IconPath(card.buff), "Buff:", "BuffCardDesc:", ToText(card.buff))
	    : named(WeaponDataSO{.weaponType = card.lootObject}.GetIconPath(), "Weapon:", "WeaponCardDesc:", ToText(card.lootObject));
	// Counts this card along with those in hand: none gives one star and a "new" badge, two give
	// three stars and the upgrade badge.
	offer.stars = CrazyStageSO::Instance()->CountInHand(card) + 1;
	const char* news = card.cardType == CardType::Weapon ? "Shop:NewPartner" : "Shop:New"; // a weapon brings who carries it
	offer.badge = TavroUtils::GetString(offer.stars > 1 ? "Shop:Upgrade" : news);
	auto* slots = card.cardType == CardType::Weapon ? SonSlimeContainer::Instance() : nullptr;
	// Without a container the level counts as 1, and the card keeps its general description.
	if (int level = slots ? slots->LevelByCard(card.lootObject) : 1; level > 1)
		offer.desc = WeaponDataSO{.weaponType = card.lootObject}.LevelText(level);
	if (card.cardType == CardType::Buff) {
		offer.tier = Tier::Uncommon;
		// The buff's value is the one it would have with this card added, as the star count
		// includes it.
		offer.desc = FillText(offer.desc, {BuffControl::SetBuffValue(card.buff, offer.stars)});
	}
	return offer;
}

void CardChoosePanel::Show(CardType kind) {
	if (IsOpen()) return;
	currentHostageSlime_ = nullptr;
	isWeaponOnly_ = kind == CardType::Weapon;
	ModalPanel::Show();
}

void CardChoosePanel::ShowWeaponOnly(HostageSlime& slime) {
	// Show clears the slime, so it can only be set afterwards.
	Show(CardType::Weapon);
	currentHostageSlime_ = &slime;
}

void CardChoosePanel::GetNewCards() {
	cards_ = isWeaponOnly_ ? CrazyStageSO::Instance()->GetRandomWeaponCard() : CrazyStageSO::Instance()->GetRandomCard();
	std::vector<OfferTeller> offers;
	// Each teller owns a copy of its card, because a new roll replaces `cards_`.
	for (auto& card : cards_) offers.push_back([card] { return OfferOfCard(card); });
	if (!Lay(offers)) return;
	for (size_t i = 0; i < offers.size(); i++) Cards()[i]->PlayStarAni(offers[i]().stars);
}

void CardChoosePanel::GetCard(const CrazyStageSO::CardInfo& card) {
	if (card.cardType == CardType::Res) {
		// Resource cards are thrown out at the steered body and never join the hand, since this
		// returns first. Any other resource would come with an amount of 0.
		int amount = card.res == LootObject::Coin ? 1000
		    : card.res == LootObject::Diamond     ? 500
		    : card.res == LootObject::Card        ? 50
		                                          : 0;
		return LootControl::ThrowRes(card.res, PlayerContainer::Steered()->Position(), amount);
	}
	// When the body isn't granted, the card does not count as taken.
	if (card.cardType == CardType::Actor && !GrantBody(card.roleType)) return;
	if (card.cardType == CardType::Buff) BuffControl::AddBuff(card.buff);
	// A weapon goes to the waiting slime if there is one, otherwise to the container, if that
	// exists.
	if (card.cardType == CardType::Weapon && currentHostageSlime_)
		currentHostageSlime_->GetSmallWeapon(card.lootObject, -1);
	else if (auto* slots = card.cardType == CardType::Weapon ? SonSlimeContainer::Instance() : nullptr)
		slots->AddWeaponOrLevelUp(card.lootObject);
	// Comes last; from here on the card counts towards the stars of later offers.
	CrazyStageSO::Instance()->AddCardToHand(card);
}

void CardChoosePanel::Pick(size_t index) {
	GetCard(cards_[index]);
	Close();
}

void CardChoosePanel::OnReRollClick() {
	WatchAdvert("reRoll", [this] {
		reRollBtn->SetActive(false);
		GetNewCards();
	});
}

void CardChoosePanel::OnGetAllClick() {
	WatchAdvert("GetAllCard", [this] {
		bool hasBody = false; // one is all that he can be in
		// The exchange is reached only for Actor cards: the first finds false and is taken, later
		// ones find true and are skipped.
		for (auto& card : cards_)
			if (card.cardType != CardType::Actor || !std::exchange(hasBody, true)) GetCard(card);
		Close();
	});
}
