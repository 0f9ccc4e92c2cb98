/*
 * Sells buildings and upgrades, one tab at a time. SelectTab picks a tab, ReloadCurrentTab fills
 * the entries from the builder data, and a click on an entry checks, pays, unlocks, saves and
 * reloads. An entry keeps little more than its item type and finds the panel among its parents, so
 * it must sit below a BuilderPanel. While the panel stands aside, neither tabs nor entries take
 * orders.
 */
#include "game/homebase/BuilderPanel.h"

#include "engine/ui/Canvas.h"
#include "engine/ui/UiSystem.h"
#include "game/core/EventManager.h"
#include "game/core/save/GamePlayerPrefs.h"
#include "game/core/sound/Sound2D.h"
#include "game/core/util/Numbers.h"
#include "game/data/CanPay.h"
#include "game/data/tables/StringTemplate.h"
#include "game/flow/rules/EndlessGameData.h"
#include "game/homebase/Buildings.h"
#include "game/input/FocusWidgets.h"
#include "game/ui/widgets/FlyTipPanel.h"
#include "game/ui/widgets/PriceTint.h"
#include "game/ui/widgets/ResLook.h"
#include "game/ui/widgets/UiHelpers.h"

using namespace GameConstant;

REGISTER_COMPONENT(BuilderItem)
REGISTER_COMPONENT(BuilderTab)
REGISTER_COMPONENT(BuilderPanel)

static constexpr int BuilderDeafFrames = 5; // the press that opened the panel buys nothing
static constexpr float BuilderFadeTime = 0.1f; // s
static constexpr Color TooDearToBuild{224 / 255.0f, 54 / 255.0f, 54 / 255.0f, 1};

/// The first thing that a locked entry waits for.
static std::string WhatItNeeds(const BuilderDataControl::UnlockCondition& needs) {
	// The order of the list decides which need is named. With 2 of 2 runs and 4 of 10 rooms, the
	// runs pass and the text names the rooms with 4 and 10.
	const EndlessGameData& runs = EndlessGameData::Instance();
	const std::tuple<const char*, int, int> counts[] = {{"Builder:NeedRuns", runs.GetFinishStageNo(), needs.finishStageCount},
	    {"Builder:NeedRooms", runs.GetFinishPartCount(), needs.finishPartCount},
	    {"Builder:NeedZones", runs.GetFinishZoneCount(), needs.finishZoneCount},
	    {"Builder:NeedWins", runs.GetFinishAllCount(), needs.finishAllCount},
	    {"Builder:NeedSlime", GameData::Instance()->GetMergeTopLevel(), needs.slimeLevel}};
	for (auto [key, reached, needed] : counts)
		if (reached < needed) return FillText(StringTemplate::TextOf(key), {reached, needed});
	// All counts are reached, so what is missing is the item to be built before. Call this only
	// for a locked entry, or it names a need that is already met.
	return FillText(
	    StringTemplate::TextOf("Builder:NeedItem"), {BuilderDataControl::GetItemByKey(needs.preUnlockType).GetItemName()});
}

static void Refuse(const std::string& why) {
	FlyTipPanel::ShowFlyTip(why);
	Sound2D::PlayEffect("Audio/warning");
}
// The texts write a line break as "/n". The one-line tip turns it into a space, the entry into a
// real break.
static void RefuseLocked(BuilderItemType locked) {
	Refuse(Replaced(WhatItNeeds(BuilderDataControl::GetItemByKey(locked).unlockCondition), "/n", " "));
}

// ---- BuilderItem

void BuilderItem::OnCreate() {
	selectBtn->onClick.Add(this, &BuilderItem::OnBuyClick);
	buyBtn->onClick.Add(this, &BuilderItem::OnBuyClick);
	selectBtn->OnSelectEvent.Add(this, &BuilderItem::MarkSeen);
}
void BuilderItem::OnEnable() {
	// The colour follows the purse only while the entry is enabled; OnDisable ends the listening.
	EventManager::StartListening(EVENT_RESOURCE_UPDATE, this, &BuilderItem::RefreshPriceColor);
	RefreshPriceColor();
	showFrame_ = world->time.frame;
}
void BuilderItem::OnDisable() { EventManager::StopListening(EVENT_RESOURCE_UPDATE, this); }

bool BuilderItem::InitByItem(BuilderItemType itemType) {
	itemType_ = itemType;
	const auto& item = BuilderDataControl::GetItemByKey(itemType);
	bool isNew = BuilderDataControl::IsNew(itemType), isBuilt = BuilderDataControl::IsUnlock(itemType);
	// Built, locked and for sale exclude each other, so exactly one of the three objects below is
	// shown.
	bool isLocked = !isBuilt && !BuilderDataControl::CanUnlock(itemType);
	redGo->SetActive(isNew);
	unlockedGo->SetActive(isBuilt);
	lockGo->SetActive(isLocked);
	buyGo->SetActive(!isBuilt && !isLocked);
	nameText->SetText(item.GetItemName());
	descText->SetText(item.GetItemDesc());
	if (isLocked) needText->SetText(Replaced(WhatItNeeds(item.unlockCondition), "/n", "\n"));
	priceText->SetText(std::to_string(item.unlockRes.unlockPrice));
	Ui::SetIcon(iconImage, item.GetIconPath());
	Ui::SetIcon(resTypeImage, ResLook::Of(item.unlockRes.resType).Icon());
	RefreshPriceColor();
	return isNew;
}

bool BuilderItem::IsAffordable() const {
	auto [resType, price] = BuilderDataControl::GetItemByKey(itemType_).unlockRes;
	return CanPay(resType, price);
}
void BuilderItem::RefreshPriceColor() { TintPrice(*priceText.Get(), IsAffordable(), TooDearToBuild); }

void BuilderItem::MarkSeen() {
	// Reloads only if the mark really changed, so moving the focus over known entries doesn't
	// refill the list. The reload also updates the tab's badge.
	if (BuilderGameData::Instance().SetItemOld(itemType_)) object->GetInParents<BuilderPanel>()->ReloadCurrentTab();
}

void BuilderItem::OnBuyClick() {
	BuilderPanel& panel = *object->GetInParents<BuilderPanel>();
	// An entry enabled in frame 100 ignores presses up to frame 104 and takes them from 105 on.
	if (world->time.frame - showFrame_ < BuilderDeafFrames || panel.IsAside()) return;
	if (BuilderDataControl::IsUnlock(itemType_)) return;
	if (!BuilderDataControl::CanUnlock(itemType_)) return RefuseLocked(itemType_);
	MarkSeen();
	selectBtn->Select();
	auto [resType, price] = BuilderDataControl::GetItemByKey(itemType_).unlockRes;
	if (!IsAffordable()) return Refuse(ShortageOf(resType));
	GameData::Instance()->UseResourceByType(resType, price);
	BuilderGameData::Instance().Unlock(itemType_);
	// Saved after both the payment and the unlock, so that one save holds the two together.
	GamePlayerPrefs::SaveImmediate();
	Sound2D::PlayEffect("Audio/getprop");
	panel.ReloadCurrentTab();
	world->Get<UiSystem>().Rest(); // the next thing on sale lies under the finger now
}

// ---- BuilderTab

void BuilderTab::OnCreate() {
	chooseButton->onClick.Add(this, [this] { object->GetInParents<BuilderPanel>()->SelectTab(tabKey); });
}

void BuilderTab::RefreshTabState(bool isChosen) {
	bool isOpen = BuilderDataControl::IsUnlock(tabKey);
	nameText->SetText(BuilderDataControl::GetItemByKey(tabKey).GetItemName());
	chooseGo->SetActive(isChosen);
	lockGo->SetActive(!isOpen);
	// A locked tab shows no badge, even if there is something new behind it.
	redDotGo->SetActive(isOpen && BuilderDataControl::IsNewByBigType(tabType));
}

// ---- BuilderPanel

void BuilderPanel::OnOpen() {
	auto open = std::ranges::find_if(builderTabs, [](auto& tab) { return BuilderDataControl::IsUnlock(tab->tabKey); });
	// If no tab is unlocked, none is selected and the list stays as it was.
	if (open != builderTabs.end()) SelectTab((*open)->tabKey);
}
void BuilderPanel::OnClose() {
	// The sign at home listens only for unlocked buildings, so entries that were merely looked at
	// need this call to clear it.
	if (auto* badge = SceneInstance<BuilderTrigger>()) badge->CheckTipShow();
}

void BuilderPanel::SelectTab(BuilderItemType tabKey) {
	auto tab = std::ranges::find(builderTabs, tabKey, [](auto& each) { return each->tabKey; });
	if (tab == builderTabs.end() || isAside_) return;
	if (!BuilderDataControl::IsUnlock(tabKey)) return RefuseLocked(tabKey);
	currentTab_ = int(tab - builderTabs.begin());
	ReloadCurrentTab();
	if (auto* list = builderItems->GetInParents<ScrollView>()) list->SetOffset({0, 0});
	auto& ui = world->Get<UiSystem>();
	ui.Select(nullptr); // the first entry is another one now, although its slot may have the focus
	ui.Select(builderItems->Children().front());
}

void BuilderPanel::Step(int direction) {
	// Looks at most two tabs ahead and doesn't wrap round. From tab 0 with tab 1 locked it goes to
	// tab 2; with both locked it stays.
	for (int tab : {currentTab_ + direction, currentTab_ + 2 * direction}) {
		if (tab < 0 || tab >= int(builderTabs.size())) return;
		if (BuilderItemType key = builderTabs[size_t(tab)]->tabKey; BuilderDataControl::IsUnlock(key)) return SelectTab(key);
	}
}

void BuilderPanel::ReloadCurrentTab() {
	BuilderTab* current = builderTabs[size_t(currentTab_)];
	auto types = BuilderDataControl::GetItemsByBigType(current->tabType);
	// Hidden items go before the list is filled, so they take up no slot.
	std::erase_if(types, [](BuilderItemType type) { return BuilderDataControl::GetItemByKey(type).hideItem; });
	Ui::FillList(*builderItems, types,
	    [](SceneObject& slot, BuilderItemType type) { slot.GetComponent<BuilderItem>()->InitByItem(type); });
	// All tabs are refreshed, not just the current one, because a purchase can unlock another tab
	// or change its badge.
	for (auto& tab : builderTabs) tab->RefreshTabState(tab == current);
}

void BuilderPanel::StepAside(bool aside) {
	// Orders are refused at once, not when the fade is over, and also if there is no Group to
	// fade.
	isAside_ = aside;
	if (auto* group = GetComponent<Group>()) group->FadeTo(aside ? 0 : 1, BuilderFadeTime);
}
