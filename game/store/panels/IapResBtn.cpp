/*
 * Drives one entry of the resource shop, from showing its price to handing over the pack. The
 * pack's row in IapResTemplate decides by its buyType which buttons show, and each way of getting
 * the pack ends in GrantPack. The free claim and the advert share a claim counter for the day in
 * the save: while it is zero the pack is free, after that the time of the last advert decides
 * between the advert button and the wait. Purchases and adverts are answered by callbacks, which
 * carry the pack type with them.
 */
#include "game/store/panels/IapResBtn.h"

#include "engine/ui/Widgets.h"
#include "game/core/EventManager.h"
#include "game/core/GameApplication.h"
#include "game/core/GameManager.h"
#include "game/core/bridge/WaittingDialog.h"
#include "game/core/save/GamePlayerPrefs.h"
#include "game/core/util/ClockText.h"
#include "game/core/util/DateUtils.h"
#include "game/core/util/Numbers.h"
#include "game/core/util/TavroUtils.h"
#include "game/data/CanPay.h"
#include "game/data/GameData.h"
#include "game/data/tables/EconomyTables.h"
#include "game/store/panels/PackageShops.h"
#include "game/store/rules/AdManager.h"
#include "game/ui/widgets/FlyTipPanel.h"
#include "game/ui/widgets/PriceTint.h"
#include "game/ui/widgets/ResFlyTip.h"

REGISTER_COMPONENT(IapResBtn)

using GameConstant::ResType;

constexpr float PackClickPause = 0.5f; // real s
constexpr const char* LastAdvertKey = "LastFreeResTime";

// The day is part of the key, so every day counts on its own and nothing has to be reset at
// midnight.
static std::string ClaimsKey() { return "FreeResKey" + std::to_string(GameManager::Instance()->GetGamePlayDay()); }
static int ClaimsToday() { return GamePlayerPrefs::GetInt(ClaimsKey()); }
static void CountClaim(const std::string& key) { GamePlayerPrefs::SetInt(key, SaturatedSum(GamePlayerPrefs::GetInt(key), 1)); }

/// It needs no button: what is paid for arrives also when the shop is gone by then.
static void GrantPack(ResIapType which) {
	auto pack = IapResTemplate::Tem(which);
	const std::string& name = pack->resType;
	// A name other than the three tested here is paid out as coins, so a new resource needs a
	// branch of its own.
	ResType type = name == "card" ? ResType::Card
	    : name == "diamond"       ? ResType::Diamond
	    : name == "screw"         ? ResType::Screw
	                              : ResType::Coin;
	GameData::Instance()->AddResourceByType(type, pack->resNumber);
	ResFlyTipBig::AddResTip(type, pack->resNumber);
}

void IapResBtn::OnCreate() {
	GameApplication::Instance()->onIapProductUpdated.Add(this, &IapResBtn::UpdateText);
	EventManager::StartListening(GameConstant::EVENT_RESOURCE_UPDATE, this, &IapResBtn::UpdateExchangePrice);
}
void IapResBtn::OnEnable() {
	auto pack = IapResTemplate::Tem(resIapType);
	// Without a row there is nothing to show or to sell, so the button hides before the waiting
	// loop is started.
	if (!pack) {
		LogError("IapResTemplate has no pack " + ToText(resIapType));
		return object->SetActive(false);
	}
	resNumberText->SetText(std::to_string(pack->resNumber));
	resIcon->SetPicture(ShopPictures + ("icon_" + pack->key));
	// A pack of type "ad" gets neither of these two buttons; InitRewardBtn chooses among its own
	// three objects.
	iapBtnGo->SetActive(pack->buyType == "iap");
	exchangeBtnGo->SetActive(pack->buyType == "exchange");
	UpdateText();
	UpdateExchangePrice();
	if (pack->buyType == "ad") Run(UpdateWaitTime());
}

void IapResBtn::UpdateExchangePrice() {
	if (auto pack = IapResTemplate::Tem(resIapType)) ShowPrice(*exchangePriceText, GameConstant::ResType::Card, pack->buyNumber);
}
void IapResBtn::UpdateText() {
	auto pack = IapResTemplate::Tem(resIapType);
	if (pack && pack->buyType == "iap") iapPriceText->SetText(PriceTextOf(pack->buyIapKey));
}

// ---- Free, and for an advert

double IapResBtn::LeftWaitTime() const {
	// Zero or less means that the next advert is due. With 300 s to wait and the last advert 100 s
	// ago, 200 s are left.
	return needWaitTime - (DateUtils::GetDateTimeNowCheckCheat() - DateUtils::GetTimeByKey(LastAdvertKey));
}
Task IapResBtn::UpdateWaitTime() {
	for (;;) {
		InitRewardBtn();
		co_await RealSeconds(1);
	}
}
void IapResBtn::InitRewardBtn() {
	// A free claim sets the wait to 0, so exactly one of the three objects is active in each case.
	// During the last second the wait still shows, though its whole seconds are already 0.
	bool isFree = ClaimsToday() == 0;
	double left = isFree ? 0 : LeftWaitTime();
	freeBtnGo->SetActive(isFree);
	rewardBtnGo->SetActive(!isFree && left <= 0);
	waitGo->SetActive(left > 0);
	if (left > 0) waitTimeText->SetText(MinutesText(int64_t(left), 2));
}

void IapResBtn::OnFreeClick() {
	// The counter is read again here because the buttons are redrawn only once a second and may
	// lag behind it.
	if (ClaimsToday() != 0 || !TavroUtils::CanClick("pack", PackClickPause)) return;
	GrantPack(resIapType);
	// Counted before the redraw, which reads the counter to replace the free button. The advert
	// timer isn't touched, so an advert may be on offer right away.
	CountClaim(ClaimsKey());
	InitRewardBtn();
	GameData::EngineAnalyticsCustom("DayFreeDiamond");
}
void IapResBtn::OnRewardClick() {
	if (LeftWaitTime() > 0 || !TavroUtils::CanClick("pack", PackClickPause)) return;
	auto reward = [self = Ref<IapResBtn>(this), which = resIapType, key = ClaimsKey()](bool) { // midnight may come meanwhile
		GrantPack(which);
		// The wait runs from the moment the advert is answered, not from the click.
		DateUtils::SaveTimeNow(LastAdvertKey);
		CountClaim(key);
		if (self) self->InitRewardBtn();
	};
	AdManager::Instance()->ShowIncentivizedAd("FreeRes", reward);
}

// ---- For cards, and for money

void IapResBtn::OnExchangeClick() {
	if (!TavroUtils::CanClick("Exchange", PackClickPause)) return;
	auto pack = IapResTemplate::Tem(resIapType);
	GameData& data = *GameData::Instance();
	// The balance is tested before anything is taken, so a player who is short gets a tip and
	// keeps his cards.
	if (!CanPay(ResType::Card, pack->buyNumber)) return FlyTipPanel::ShowFlyTip(ShortageOf(ResType::Card, "Tip:crystals"));
	data.UseResourceByType(ResType::Card, pack->buyNumber);
	GrantPack(resIapType);
	GameData::EngineAnalyticsCustom("Exchange", {{"productId", pack->key}});
}

void IapResBtn::OnIapBuyClick() {
	if (!TavroUtils::CanClick("iap", PackClickPause)) return;
	// Shown before the purchase is asked for, so that even an immediate answer finds the dialog
	// there to hide.
	WaittingDialog::Show();
	// Holds the pack type and not the button, which may be destroyed before the store answers. The
	// dialog goes away on success and on failure alike.
	auto onAnswer = [which = resIapType](bool success, const std::string& product, const std::string&) {
		WaittingDialog::Hide();
		if (!success) return FlyTipPanel::ShowFlyTip(StringTemplate::TextOf("Tip:PurchaseFailed"));
		GrantPack(which);
		GameData::EngineAnalyticsCustom("IAPConsume", {{"productId", product}});
	};
	GameApplication::Instance()->IapBuy(IapResTemplate::Tem(resIapType)->buyIapKey, onAnswer);
}
