/*
 * Runs the item shop and the relic shop and shows the slime's attributes. RerollShop holds the
 * common course: opening sets the price of a roll, updates the buttons and calls the shop's own
 * Fill, which chooses items_ and lays them out as cards. A paid or free roll repeats the last two
 * steps, and Pick hands over the chosen item. Since RerollShop::OnOpen calls back into the derived
 * shop, that shop must set its own state first. ItemShopProp stands apart and rereads its
 * attribute when the player's stats change.
 */
#include "game/run/panels/ItemShops.h"

#include "engine/ui/Graphic.h"
#include "engine/ui/Widgets.h"
#include "game/actors/PlayerContainer.h"
#include "game/actors/PropHolder.h"
#include "game/actors/QuibPlayer.h"
#include "game/actors/rules/PropConfig.h"
#include "game/core/EventManager.h"
#include "game/core/sound/Sound2D.h"
#include "game/core/util/Numbers.h"
#include "game/core/util/TavroUtils.h"
#include "game/data/CanPay.h"
#include "game/data/GameData.h"
#include "game/flow/loot/Pickups.h"
#include "game/flow/rules/DifficultDataControl.h"
#include "game/homebase/rules/BuilderDataControl.h"
#include "game/modes/rules/PotatoStageControl.h"
#include "game/run/rules/PlayerGameState.h"
#include "game/skills/rules/GeneDataControl.h"
#include "game/skills/upgrades/GoldSkills.h"
#include "game/ui/panels/UIModelControl.h"
#include "game/ui/widgets/FlyTipPanel.h"
#include "game/ui/widgets/GainPopups.h"
#include "game/ui/widgets/PriceTint.h"
#include "game/ui/widgets/UiHelpers.h"

using namespace GameConstant;

REGISTER_COMPONENT(RerollShop)
REGISTER_COMPONENT(ItemShop)
REGISTER_COMPONENT(RelicShop)
REGISTER_COMPONENT(ItemShopProp)

static int InPurse(ResType type) { return GameData::Instance()->GetTempResByType(type); }
static float RunEffect(ItemEffectType type) { return TheRun().GetEffectValue(type); }
// The ordinary roll and the extra one ask under the same name, so they share one half-second
// limit.
static bool MayRollAgain() { return TavroUtils::CanClick("click", 0.5f); }

// ---- Rolling again

void RerollShop::OnOpen() {
	// ShoppingGold adds up the gold spent during this visit, on rolls and items alike, and OnClose
	// hands it to the insurance for its rebate.
	ShoppingGold = goldRefreshCount_ = 0;
	// The effect is a share of the base price: with a price of 20, an effect of -0.5 gives 10.
	currentRefreshPrice_ = goldRefreshPrice + CeilMul(RunEffect(ItemEffectType::EffectRefreshPrice), goldRefreshPrice);
	RefreshShopButton();
	Fill();
}

void RerollShop::OnClose() {
	TheRun().TriggerCondition(ConditionType::OnLeaveSkillShop, 0);
	if (auto* insurance = UpgradeSkillInsurance::Held()) insurance->Rebate(ShoppingGold);
}

bool RerollShop::LayItems() {
	std::vector<OfferTeller> offers;
	// A card gets a function that tells its offer. It captures the item's pointer and not a place
	// in items_, which the next roll replaces.
	for (const ItemDataSO* item : items_) offers.push_back([item] { return Offer::Of(*item); });
	return Lay(offers);
}

// Only the price is taken; needed is what the purse must hold at least. An item passes its price
// for both, a roll asks for one coin more than it costs. On a shortage nothing is spent, a tip
// appears and the caller must stop.
bool RerollShop::Pay(int price, int needed) {
	if (InPurse(ResType::Gold) < needed) return FlyTipPanel::ShowFlyTip(ShortageOf(ResType::Gold, "Tip:NotEnoughCoins")), false;
	ShoppingGold += price;
	GameData::Instance()->UseTempRes(ResType::Gold, price);
	return true;
}

void RerollShop::RefreshShopButton() {
	freeReRollBtn->SetActive(FreeRolls() > 0);
	// The comparison is strict, in step with OnReRollClick: a roll for 10 needs 11 gold. Free
	// rolls come first, so the two buttons never show together.
	goldReRollBtn->SetActive(FreeRolls() <= 0 && currentRefreshPrice_ < InPurse(ResType::Gold));
	freeCountText->SetText(std::to_string(FreeRolls()));
	goldPriceText->SetText(std::to_string(currentRefreshPrice_));
	TintRollPrice();
}
void RerollShop::TintRollPrice() { TintPrice(*goldPriceText, currentRefreshPrice_ < InPurse(ResType::Gold)); }

void RerollShop::OnReRollClick() {
	if (!IsOpen() || !MayRollAgain()) return;
	// Free rolls leave the price alone. Each paid one raises it by a growing step: from 10 with
	// goldAddRefresh at 5, the rolls cost 10, 15, 25 and 40.
	if (FreeRolls() > 0)
		FreeRolls()--;
	else if (Pay(currentRefreshPrice_, currentRefreshPrice_ + 1))
		currentRefreshPrice_ += ++goldRefreshCount_ * goldAddRefresh;
	else
		return;
	RefreshShopButton();
	Fill();
}

// ---- Items

int ItemShop::PriceOf(const ItemDataSO& item) {
	// The factors apply one after another, each to the result of the last. For a price of 160, a
	// PriceUp of 0.5 gives 240; a discount of 0.125 after five visits without a purchase counts
	// three times and gives 150; a wave rate of 0.5 then gives 225.
	int price = CeilMul(1 + DifficultDataControl::GetDifficultValue(DifficultType::PriceUp), item.GetPrice());
	float discount = DifficultDataControl::GetInsureValue(InsuranceType::ItemShopDiscount);
	price = CeilMul(1 - discount * float(std::min(TheRun().NoShoppingCount, 3)), price);
	return GameData::CurrentGameType() == GameType::Potato
	    ? CeilMul(1 + PotatoStageControl::Instance()->GetShopPriceRate(), price)
	    : price;
}

void ItemShop::OnCreate() {
	// Both the purse and the run's stats decide what a card costs and whether it can be bought, so
	// either event prices the cards again.
	EventManager::StartListening(EVENT_TEMP_RESOURCE_UPDATE, this, &ItemShop::CheckPrice);
	EventManager::StartListening(EVENT_PLAYER_STAT_UPDATE, this, &ItemShop::CheckPrice);
}

int& ItemShop::FreeRolls() { return TheRun().freeRefreshItemCount; }

void ItemShop::OnOpen() {
	isShoppingInTheShop_ = false;
	// The effect is read once for the visit, and true becomes a count of 1: one item for nothing.
	// Gaining or losing the effect while the shop is open changes nothing until the next opening.
	zeroDollarLeft_ = isZeroDollar_ = TheRun().HaveEffect(ItemEffectType::EffectZeroDollar);
	extraFreeRefreshCount_ = int(RunEffect(ItemEffectType::EffectExtraFreeRefreshCount));
	TheRun().itemShopData.OpenShopCalculate();
	preview->ShowModel(RoleType::Goobin, false);
	if (float rest = BuilderDataControl::GetValue(BuilderItemType::BattleSleepBag); rest > 0) {
		EventManager::TriggerEvent(EVENT_RESTORE_HP, rest);
		GiftResTipPanel::ShowGift(BuilderItemType::BattleSleepBag, NumberText(rest, "P0"));
	}
	RerollShop::OnOpen();
}

void ItemShop::OnClose() {
	world->tweens.Kill(this);
	// A visit without a purchase raises the count that PriceOf turns into a discount; buying
	// anything, even with a ticket, resets it.
	if (isShoppingInTheShop_)
		TheRun().ResetNoShoppingCount();
	else
		TheRun().AddNoShoppingCount();
	RerollShop::OnClose();
}

void ItemShop::Fill() {
	ItemShopData& roller = TheRun().itemShopData;
	roller.AddEffectCardChance();
	// Locked items keep their places through a roll: with B locked, the old A, B, C and the new D,
	// E, F give D, B, F. If the new roll is shorter, they go to its end. As items_ outlasts
	// closing, this also carries them over to the shop's next opening.
	ItemShopData::Items last = std::exchange(items_, Reduced(roller.GetShopItemsList()));
	for (size_t i = 0; i < last.size(); i++) {
		if (!IsLocked(last[i])) continue;
		if (i < items_.size())
			items_[i] = last[i];
		else
			items_.push_back(last[i]);
	}
	// Must match items_ before the prices are checked, because CheckPrice and CanBuy use one index
	// for both.
	sold_.assign(items_.size(), false);
	if (LayItems()) CheckPrice();
}

// The lock belongs to the item and not to its card, so two cards with the same item are locked
// together.
bool ItemShop::IsLocked(const ItemDataSO* item) { return std::ranges::count(TheRun().itemShopData.lockShopItems, item); }
void ItemShop::LockItem(int index) {
	// The cast turns a negative index into a huge one, so a single comparison covers both ends.
	if (size_t(index) >= items_.size() || sold_[size_t(index)] || IsLocked(items_[size_t(index)])) return;
	TheRun().LockItem(items_[size_t(index)]);
	CheckPrice();
}
void ItemShop::UnlockItem(int index) {
	if (size_t(index) >= items_.size()) return;
	TheRun().UnlockItem(items_[size_t(index)]);
	CheckPrice();
}

void ItemShop::RefreshShopButton() {
	RerollShop::RefreshShopButton();
	extraFreeReRollBtn->SetActive(extraFreeRefreshCount_ > 0);
	extraFreeCountText->SetText(std::to_string(extraFreeRefreshCount_));
	zeroDollarTipGo->SetActive(isZeroDollar_);
}

// Uses up a roll granted for this visit only. It neither costs gold nor raises the price of the
// next paid roll.
void ItemShop::OnExtraReRollClick() {
	if (!IsOpen() || extraFreeRefreshCount_ <= 0 || !MayRollAgain()) return;
	extraFreeRefreshCount_--;
	TheRun().TriggerCondition(ConditionType::OnExtraRefreshUse, 0);
	RefreshShopButton();
	Fill();
}

// Follows the order in which Pick takes payment: a ticket, then the free item, then gold. Here
// gold equal to the price is enough.
bool ItemShop::CanBuy(size_t index) const {
	if (index >= sold_.size() || sold_[index]) return false;
	if (InPurse(ResType::FreeTicket) > 0) return true;
	return isZeroDollar_ ? zeroDollarLeft_ > 0 : InPurse(ResType::Gold) >= PriceOf(*items_[index]);
}

void ItemShop::CheckPrice() {
	TintRollPrice();
	auto cards = Cards();
	// The events also arrive while the shop is closed, and the number of cards may differ from the
	// number of items, hence both limits.
	for (size_t i = 0; IsOpen() && i < std::min(cards.size(), sold_.size()); i++) {
		std::string price = std::to_string(isZeroDollar_ ? 0 : PriceOf(*items_[i]));
		if (InPurse(ResType::FreeTicket) > 0) price = TavroUtils::GetString("@Itemshop:freeText");
		// A sold card keeps the look that SetSold gave it; only its badge is still updated.
		if (!sold_[i]) {
			// In an ordinary visit a card that is too dear stays clickable, so that pressing it
			// reaches Pay and shows the shortage tip.
			cards[i]->SetPrice(price, isZeroDollar_ || CanBuy(i));
			cards[i]->button->SetInteractable(!isZeroDollar_ || CanBuy(i)); // one only is free, and the shop closes then
		}
		cards[i]->SetBadge(IsLocked(items_[i]) ? TavroUtils::GetString("Shop:Locked") : "");
	}
}

void ItemShop::Pick(size_t index) {
	const ItemDataSO* item = items_[index];
	if (sold_[index]) return;
	// A ticket goes first even when an item is free, which leaves the free item for another pick.
	if (InPurse(ResType::FreeTicket) > 0) {
		GameData::Instance()->UseTempRes(ResType::FreeTicket, 1);
	} else if (isZeroDollar_) {
		if (zeroDollarLeft_ <= 0) return;
		zeroDollarLeft_--;
		// The delay leaves the sold card visible for a moment before the shop closes.
		world->After(this, 0.3f, [this] { Close(); }).Real();
	} else if (int price = PriceOf(*item); !Pay(price, price)) {
		return;
	}
	// Marked before UnlockItem, which checks the prices again and must already pass this card
	// over. Unlocking also keeps a bought item from being carried into the next roll.
	sold_[index] = isShoppingInTheShop_ = true;
	UnlockItem(int(index));
	Cards()[index]->SetSold();
	Sound2D::PlayEffect("Audio/buyOk");
	preview->ShowUpdateParticle();
	TheRun().AddItem(item);
	// Each Fill raises the chance of an effect card; buying one starts it over.
	if (item->IsEffectCard) TheRun().itemShopData.ResetEffectCardChance();
}

// ---- Relics

int& RelicShop::FreeRolls() { return TheRun().freeRefreshRelicCount; }

void RelicShop::OnOpen() {
	int gold = int(GeneDataControl::GetGeneValue(GeneType::RelicGiveUpGold));
	// With the zero-dollar effect the layer for giving up still appears if the gene grants gold,
	// but it offers +0.
	giveUpGold_ = TheRun().HaveEffect(ItemEffectType::EffectZeroDollar) ? 0 : gold;
	giveUpLayerGo->SetActive(gold > 0);
	giveUpPrice->SetText(FillText("+{0}", {giveUpGold_}));
	RerollShop::OnOpen();
}

void RelicShop::Fill() {
	items_ = TheRun().RelicShopData.GetShopItemsList();
	// Reduced gets the relics in random order, so the rolled order does not decide what it works
	// on first.
	TavroUtils::Reshuffle(items_);
	items_ = Reduced(items_);
	LayItems();
}

// A relic costs nothing, and taking one ends the visit. It calls Close directly, so the gold for
// giving up is not paid.
void RelicShop::Pick(size_t index) {
	TheRun().AddItem(items_[index]);
	if (items_[index]->IsEffectCard) TheRun().RelicShopData.ResetEffectCardChance();
	Sound2D::PlayEffect("Audio/buyOk");
	Close();
}

void RelicShop::OnCloseClick() {
	if (IsOpen() && giveUpGold_ > 0) GainRes(ResType::Gold, giveUpGold_); // first, since closing saves the run
	Close();
}

// ---- The slime's attributes

ItemShopProp::Reading ItemShopProp::Read(PropType type) {
	// The caller must have made sure that there is a party with a slime and that the slime has its
	// propHolder.
	QuibPlayer& slime = *PlayerContainer::Instance()->MasterPlayer.Get();
	auto own = [&](PropType prop) { return slime.propHolder->GetPropValueF(prop, 1, 0); };
	// The value already contains the bonus; the bonus is returned again so that it can be shown
	// beside it.
	auto plus = [&](float base, float bonus) { return Reading{base + bonus, bonus}; };
	float bonus = TheRun().GetPropBonus(type);
	switch (type) {
		case PropType::Hp: {
			int base = PlayerBase::LastingHp(), hp = PlayerBase::BuffedHp();
			// The bonus is the gain as a share of the lasting health: 100 raised to 120 gives 0.2.
			// The lower limit of 1 prevents a division by zero.
			return {float(hp), float(hp - base) / float(std::max(1, base))};
		}
		case PropType::MoveSpeed: return {own(type) * (1 + bonus), bonus};
		case PropType::AttackDamage: {
			// Lasting bonuses go into the value but not into the bonus shown. With 20 damage, a
			// DamageBonus of 0.25, a gene of 0.25 and a run bonus of 0.5, the value is 45 and the
			// bonus 0.5.
			float lasting = 1 + slime.DamageBonus + GeneDataControl::GetGeneValue(GeneType::DamageBonus);
			return {float(CeilMul(lasting * std::nearbyint(own(type)), 1 + bonus)), bonus};
		}
		// The attribute is stored as an addition to 1: 0.5 with a bonus of 0.25 shows 1.75.
		case PropType::AttackSpeed: return plus(own(type) + 1, bonus);
		case PropType::CriticalDamage:
			if (!TheRun().HaveEffect(ItemEffectType::Quantum)) return plus(own(type), bonus);
			// Quantum replaces the usual bonus with twice the whole critical rate: 0.125 from the
			// run and 0.125 of the slime's own give 0.5.
			return plus(own(type), 2 * (TheRun().GetPropBonus(PropType::CriticalRate) + own(PropType::CriticalRate)));
		case PropType::Defense: {
			float base = std::nearbyint(own(type));
			// The bonus may lift the total to 0.8 at most and never counts below zero: on a base
			// of 0, a bonus of 1 becomes 0.8.
			return plus(base, std::max(0.0f, std::min(bonus, 0.8f - base)));
		}
		case PropType::CriticalRate:
		case PropType::Dodge: return plus(own(type), bonus);
		default: LogError("a shop can't show the attribute " + ToText(type)); return {};
	}
}

void ItemShopProp::OnCreate() {
	EventManager::StartListening(EVENT_PLAYER_STAT_UPDATE, this, [this] {
		if (object->IsActive()) UpdatePropValueWithAni(true);
	});
}

void ItemShopProp::UpdatePropValueWithAni(bool refreshAni) {
	auto* party = PlayerContainer::Instance();
	if (!party) return object->SetActive(false);
	// Without a slime the old text stays, and the next stat update tries again.
	if (!party->MasterPlayer || !party->MasterPlayer->propHolder) return;
	PropConfig::PropData look = PropConfig::Instance()->GetPropData(propType);
	propIcon->SetPicture(look.icon.Path());
	Ui::SetText(propName, [key = look.ShowNameKey] { return TavroUtils::GetString(key); });
	auto [value, bonus] = Read(propType);
	// The plus sign comes from the format. Without a bonus the format has no second place, so the
	// percentage is left out.
	const char* format = bonus > 0 ? "{0}<size=25><color=#00ff00>+{1}</color></size>"
	    : bonus < 0                ? "{0}<size=25><color=#ff8a78>{1}</color></size>"
	                               : "{0}";
	std::string text = FillText(format, {FormatValue(look.showFormat, value), PercentText(bonus, 1)});
	// Ends a shake that is still running, so that two do not work on the same scale.
	world->tweens.Kill(propValue->object, true);
	// Compared before the new text is set, so an update that changes nothing visible causes no
	// shake.
	if (refreshAni && text != propValue->text) world->tweens.ShakeScale(propValue->object, 0.5f, Vec3(0.2f)).Real();
	propValue->SetText(text);
}
