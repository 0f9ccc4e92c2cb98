/*
 * Shows the week's cards of the login bonus and pays out today's. Opening the panel, a change of
 * purchases and a claim all lead to ShowCards, which reads the record afresh and gives each card
 * its content and then its state. A click on a card goes up to the panel, which checks the day
 * again, pays, marks the bonus as taken and redraws. The redraw also updates the dot on the button
 * that opens the panel.
 */
#include "game/missions/panels/DailyPanel.h"

#include "engine/ui/Widgets.h"
#include "game/core/sound/Sound2D.h"
#include "game/core/util/Numbers.h"
#include "game/data/GameData.h"
#include "game/data/tables/StringTemplate.h"
#include "game/flow/stage/MainStageNewManager.h"
#include "game/store/panels/PackageShops.h"
#include "game/ui/widgets/ResCounters.h"
#include "game/ui/widgets/ResLook.h"
#include "game/ui/widgets/UiHelpers.h"

REGISTER_COMPONENT(DailyItem)
REGISTER_COMPONENT(DailyPanel)
REGISTER_COMPONENT(DailyBtn)

using GameConstant::ResType;

constexpr float CardPulse = 0.07f, CardPulseTime = 1; // part of its size; s

static int SkinOf(const DailyBonusData::DayBonusData& card) { return std::atoi(card.itemKey.c_str()); }
// A card of 50 pays 100 to an owner of the master package. The card's text and the payment both
// use this, so they agree.
static int AmountOf(const DailyBonusData::DayBonusData& card) {
	return IapManager::Instance()->IsMasterUnlock() ? 2 * card.count : card.count;
}

// ---- A card

void DailyItem::InitDailyItem(const DailyBonusData::DayBonusData& card, int dayInWeek) {
	dayInWeek_ = dayInWeek;
	dayText->SetText(FillText(StringTemplate::TextOf("@normalDay:dayText"), {dayInWeek}));
	if (card.lootItem == ResType::Skin) {
		itemIcon->SetPicture(GameData::SkinIconPath(SkinOf(card)));
		itemText->SetText(StringTemplate::TextOf("slimeName" + card.itemKey));
	} else {
		itemIcon->SetPicture(card.resIcon.empty() ? ResLook::Of(card.lootItem).Icon() : card.resIcon);
		itemText->SetText(std::to_string(AmountOf(card)));
	}
}

void DailyItem::InitDailyStatus(bool isToday, bool isGot) {
	bool canGet = isToday && !isGot;
	vipGetGo->SetActive(canGet && IapManager::Instance()->IsMasterUnlock());
	gotGo->SetActive(isGot);
	canGetGo->SetActive(canGet);
	cantGetGo->SetActive(!canGet);
	// The pulse loops without end and this runs again at each redraw. The old tween has to go and
	// the size be reset, or a card stopped in mid-pulse would keep its odd size.
	world->tweens.Kill(object);
	object->SetLocalScale(Vec3(1));
	// Only today's untaken card gets past here, so no other one pulses or takes the focus.
	if (!canGet) return;
	world->tweens.PunchScale(object, Vec3(CardPulse), CardPulseTime, 1, 1).Ease(Ease::Linear).Loops(-1).Real();
	if (auto* get = canGetGo->GetInChildren<Button>()) get->Select();
}

void DailyItem::OnGetClick() {
	if (auto* panel = object->GetInParents<DailyPanel>()) panel->GetDailyBonus(dayInWeek_, object->Position());
}

// ---- The week

void DailyPanel::OpenDailyPanel() {
	if (auto* panel = Ui::Panel<DailyPanel>("UI/Prefabs/Missions/DailyPanel")) panel->Show();
}

void DailyPanel::OnCreate() { IapManager::Instance()->OnIapStatusChanged.Add(this, &DailyPanel::Refresh); }

void DailyPanel::ShowCards() {
	DailyBonusData record = DailyBonusData::Today();
	auto cards = record.GetWeekDailyBonus();
	// Hidden first, as a week without a skin card would otherwise keep an earlier picture. With
	// several skins the last one shows.
	specialIcon->object->SetActive(false);
	for (size_t i = 0; i < std::min(cards.size(), dailyItemList.size()); i++) {
		int day = int(i) + 1;
		bool isToday = day == record.dayInWeek;
		dailyItemList[i]->InitDailyItem(cards[i], day);
		// Only today's card asks the record. On day 4, cards 1 to 3 count as got whatever happened
		// on them, and 5 to 7 as not got.
		dailyItemList[i]->InitDailyStatus(isToday, isToday ? record.IsGetDailyBonus() : day < record.dayInWeek);
		if (cards[i].lootItem != ResType::Skin) continue;
		specialIcon->SetPicture(GameData::SkinIconPath(SkinOf(cards[i])));
		specialIcon->object->SetActive(true);
	}
	if (auto* button = SceneInstance<DailyBtn>()) button->RefreshRedDot();
}

void DailyPanel::GetDailyBonus(int dayInWeek, Vec3 cardPlace) {
	DailyBonusData record = DailyBonusData::Today();
	// The record is read anew, so a card left on screen past its day and a second click on a paid
	// one both end here.
	if (dayInWeek != record.dayInWeek || record.IsGetDailyBonus()) return;
	// Days count from 1 and the list from 0: day 3 is entry 2.
	DailyBonusData::DayBonusData card = record.GetWeekDailyBonus().at(size_t(dayInWeek - 1));
	GameData& data = *GameData::Instance();
	auto pay = [&](ResType type, int amount) {
		data.AddResourceByType(type, amount);
		resPanel->ResFly(type, cardPlace, amount);
	};
	if (card.lootItem == ResType::Skin) {
		data.UnlockSlimeSkin(SkinOf(card));
		data.SetSlimeSkinNo(SkinOf(card));
		// A skin can't be doubled, so owners of the master package get the card's replacement
		// resource on top, in the plain count.
		if (IapManager::Instance()->IsMasterUnlock()) pay(card.replaceItem, card.count);
	} else {
		pay(card.lootItem, AmountOf(card));
	}
	// Must come before ShowCards, which reads the record again to decide whether the card can
	// still be collected.
	record.GotTodayBonus();
	Sound2D::PlayEffect("Audio/getprop");
	ShowCards();
	GameData::EngineAnalyticsCustom("DailyBonus", {{"bonusDay", std::to_string(dayInWeek)}});
}

void DailyPanel::OnVipClick() {
	if (!IapManager::Instance()->IsMasterUnlock()) IapSmallShop::OpenSmallShop(VipMasterType::master);
}

// ---- Its button

void DailyBtn::OnStart() {
	// Before the second stage the button hides itself and no click listener is attached.
	if (MainStageNewManager::GetMaxUnlockStageLevel() <= 1) return object->SetActive(false);
	Ui::OnClick(GetComponent<Button>(), this, &DailyPanel::OpenDailyPanel);
	RefreshRedDot();
}
void DailyBtn::RefreshRedDot() { redDotGo->SetActive(!DailyBonusData::Today().IsGetDailyBonus()); }
