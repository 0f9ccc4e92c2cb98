/*
 * Builds the wardrobe's tabs of cells and keeps them in step with what the player owns and wears.
 * SkinPanel creates the cells and shows one tab at a time. A press on a cell either writes the
 * worn number to GameData or tells how to get the look. Skin change events then bring the panel to
 * RefreshOnSelected, which repaints the shown cells and hands the worn number to SkinDetail.
 * SkinDetail reads the catalogue and the saved levels, and redraws itself after a level is bought.
 * SkinCamera listens for the wing event on its own.
 */
#include "game/farm/panels/Wardrobe.h"

#include <algorithm>

#include "engine/anim/Animator.h"
#include "engine/ui/UiSystem.h"
#include "engine/ui/Widgets.h"
#include "game/core/EventManager.h"
#include "game/core/sound/Sound2D.h"
#include "game/core/util/Numbers.h"
#include "game/core/util/TavroUtils.h"
#include "game/data/CanPay.h"
#include "game/data/GameData.h"
#include "game/data/tables/StringTemplate.h"
#include "game/farm/rules/MergeResCreateSO.h"
#include "game/run/widgets/OfferCard.h"
#include "game/skills/WingControl.h"
#include "game/store/panels/PackageShops.h"
#include "game/ui/widgets/FlyTipPanel.h"
#include "game/ui/widgets/PriceTint.h"
#include "game/ui/widgets/ResLook.h"

using namespace GameConstant;

REGISTER_COMPONENT(SkinItem)
REGISTER_COMPONENT(VipSkinItem)
REGISTER_COMPONENT(WingSkinItem)
REGISTER_COMPONENT(SkinDetail)
REGISTER_COMPONENT(SkinCamera)
REGISTER_COMPONENT(SkinPanel)

static constexpr int SecondButtonAbove = 15; // a skin's level
static constexpr float WardrobeClickGap = 0.5f; // s
static constexpr Color LockedIcon{0.25f, 0.2f, 0.25f, 0.55f};

/// How to get what is still locked.
static void TellWay(const std::string& text) {
	if (TavroUtils::CanClick("Shop", WardrobeClickGap)) FlyTipPanel::ShowFlyTip(text);
}

// ---- Cells

void SkinItem::InitByLevel(int number) {
	number_ = number;
	object->SetName((Kind() == SkinType::Wing ? "Wing" : "Skin") + std::to_string(number));
	skinIcon->SetPicture(SkinDataConfigSO::IconOf(Kind(), number));
	if (skinLevelNumber) skinLevelNumber->SetText(std::to_string(number));
	if (auto* button = GetComponent<Button>()) button->onClick.Add(this, &SkinItem::OnSelectClick);
	RefreshState();
}
void SkinItem::RefreshState() {
	lockGo->SetActive(!IsOwned());
	skinIcon->color = IsOwned() ? Color() : LockedIcon;
	selectedGo->SetActive(IsWorn());
}
// With a best slime of level 7, looks 1 to 7 are owned and 8 is still locked.
bool SkinItem::IsOwned() const { return number_ <= GameData::Instance()->GetMergeTopLevel(); }
// Asks the virtual IsOwned too, so a number that is still set but not owned by the cell's own rule
// is not marked as worn.
bool SkinItem::IsWorn() const {
	const GameData& data = *GameData::Instance();
	return IsOwned() && number_ == (Kind() == SkinType::Wing ? data.GetWingSkinNo() : data.GetSlimeSkinNo());
}
void SkinItem::OnSelectClick() {
	if (!IsOwned()) return TellWay(FillText(StringTemplate::TextOf("Farm:GrowFirst"), {number_}));
	if (!IsWorn() && TavroUtils::CanClick("SelectSkin", WardrobeClickGap)) Wear();
}
// Repaints nothing itself: the marks on the cells change when SkinPanel hears the skin change
// event.
void SkinItem::Wear() const {
	Sound2D::PlayEffect("Audio/equip");
	GameData& data = *GameData::Instance();
	Kind() == SkinType::Wing ? data.SetWingSkinNo(number_) : data.SetSlimeSkinNo(number_);
}

void VipSkinItem::OnCreate() { IapManager::Instance()->OnIapStatusChanged.Add(this, &VipSkinItem::RefreshState); }
bool VipSkinItem::IsOwned() const { return GameData::Instance()->IsSlimeSkinUnlock(number_); }

// Granting comes before the base refresh, so that a skin earned by now is already drawn without
// its lock. Skins won in the other ways are not granted here, and neither is a number the
// catalogue lacks, since its default entry has unlock type None.
void VipSkinItem::RefreshState() {
	auto skin = SkinDataConfigSO::Instance()->GetSkinData(Kind(), number_);
	bool isEarned = (skin.unlockType == SkinUnlockType::IAP && IapManager::Instance()->IsUnlockVip(skin.unlockVipType)) ||
	    (skin.unlockType == SkinUnlockType::Builder && BuilderDataControl::IsUnlock(skin.unlockBuilderType));
	if (isEarned) SkinDataConfigSO::GiveUnlessOwned(skin);
	SkinItem::RefreshState();
	// Has to follow the base refresh, which darkens the icon of a locked skin.
	skinIcon->color = Color(); // what can be won is worth seeing
}

// An owned skin is put on at once; otherwise the catalogue's unlock type decides between opening
// the shop for the purchase and a hint.
void VipSkinItem::OnSelectClick() {
	if (IsWorn()) return;
	if (IsOwned()) return Wear();
	auto skin = SkinDataConfigSO::Instance()->GetSkinData(Kind(), number_);
	switch (skin.unlockType) {
		case SkinUnlockType::IAP:
			if (TavroUtils::CanClick("Shop", WardrobeClickGap))
				IapSmallShop::OpenSmallShop(IapManager::GetVipMasterType(skin.unlockVipType));
			return;
		case SkinUnlockType::Builder: return TellWay(StringTemplate::TextOf("@steam-tips:BuilderUnlock"));
		case SkinUnlockType::Gotcha: return TellWay(StringTemplate::TextOf("@steam-tips:gotchaUnlock"));
		case SkinUnlockType::None: return TellWay(StringTemplate::TextOf("Farm:GiftFirst"));
	}
}

// A wing unlocked in the save still counts as locked without the loft. IsWorn goes through here,
// so no wing is marked as worn then either.
bool WingSkinItem::IsOwned() const { return WingControl::HasLoft() && GameData::Instance()->IsWingSkinUnlock(number_); }
// Without the loft the granting step of VipSkinItem is skipped, and the cell is painted by the
// plain rules.
void WingSkinItem::RefreshState() {
	WingControl::HasLoft() ? VipSkinItem::RefreshState() : SkinItem::RefreshState();
	notfoundGo->SetActive(!WingControl::HasLoft());
	skinIcon->color = Color(); // a wish to build the loft for
}
void WingSkinItem::OnSelectClick() {
	WingControl::HasLoft() ? VipSkinItem::OnSelectClick() : TellWay(StringTemplate::TextOf("Farm:WingsLocked"));
}

/// The lock on the tab of the special skins, which is open to everybody: it goes before the wardrobe is first seen.
class VipSkinPanelLock : public Component {
	COMPONENT(VipSkinPanelLock, Component)

	void OnStart() override { object->SetActive(false); }
};
REGISTER_COMPONENT(VipSkinPanelLock)

// ---- SkinDetail

void SkinDetail::Show(SkinType kind, int number) {
	kind_ = kind;
	number_ = number;
	data_ = SkinDataConfigSO::Instance()->GetSkinData(kind, number);
	// Wings and special skins have levels, bred looks have none: slime skin 12 hides the level
	// part, 101 shows it. Bred looks are in no catalogue, so data_ holds defaults for them.
	bool hasLevels = kind == SkinType::Wing || number > SkinDataConfigSO::LastBredSkin;
	skinName->SetText(SkinDataConfigSO::NameOf(kind, number));
	skinIcon->SetPicture(SkinDataConfigSO::IconOf(kind, number));
	skinDesc->SetText(SkinDataConfigSO::Instance()->DescriptionOf(kind, number, Level()));
	attackTypeGo->SetActive(hasLevels);
	skinLevelLayerGo->SetActive(hasLevels);
	// Runs before the early return, because a bred look must also clear the switch button and
	// badges left by the skin shown before.
	ShowGift();
	if (!hasLevels) return;
	ShowAttackType();
	InitLevelData();
}

void SkinDetail::ShowAttackType() { ShowTagChip(tagBg, tagName, data_.damageTag); }

void SkinDetail::ShowGift() {
	const GameData& data = *GameData::Instance();
	bool hasGift = kind_ == SkinType::Slime && number_ > SkinDataConfigSO::LastBredSkin && data.IsGiftSlimeSkin(number_);
	switchSkinBtn->SetActive(hasGift);
	// At most one badge is lit: the first that fits takes the wish and leaves false for the rest.
	// With tester and signin both set, tester is shown and signin hidden.
	bool wantsBadge = hasGift && data.IsChooseGiftSlimeSkin(number_);
	for (auto [badge, fits] : {std::pair(elderTagGo.Get(), data_.elder), {testerTagText.Get(), data_.tester},
	         {activityTagGo.Get(), data_.activity}, {signinGo.Get(), data_.signin}})
		badge->SetActive(fits && std::exchange(wantsBadge, false));
}

int SkinDetail::Level() const { return SkinGameData::Instance().GetSkinLevel(kind_, number_); }
// The price list is indexed by the current level: at level 3 of 5, entry 3 pays for the step to 4.
// A list that is too short ends the upgrades as the top level does. The pointer leads into the
// catalogue, so it stays good while the save changes.
const SkinDataConfigSO::SkinLevelUpData* SkinDetail::NextLevel() const {
	const auto& prices = SkinDataConfigSO::Instance()->skinLevelUpDatas;
	return Level() < data_.maxLevel && size_t(Level()) < prices.size() ? &prices[size_t(Level())] : nullptr;
}

void SkinDetail::InitLevelData() {
	if (data_.skinId == 0) return LogTrace("查询皮肤数据失败" + ToText(kind_) + std::to_string(number_));
	skinLevelText->SetText(FillText("{0}/{1}", {Level(), data_.maxLevel}));
	const auto* next = NextLevel();
	levelUpBtn->SetActive(next);
	levelUpBtn2->SetActive(next && Level() > SecondButtonAbove);
	if (!next) return;
	ShowPrice(*levelUpPriceText, next->resType, next->resCount);
	levelUpResIcon->SetPicture(ResLook::Of(next->resType).Icon());
}

// Looks the price up anew and checks the purse before taking anything. Show comes last, so that
// level, description and next price are read after the raise.
void SkinDetail::OnLevelUpClick() {
	const auto* next = NextLevel();
	if (!next) return;
	GameData& data = *GameData::Instance();
	if (!CanPay(next->resType, next->resCount)) return FlyTipPanel::ShowFlyTipSmall(ShortageOf(next->resType));
	data.UseResourceByType(next->resType, next->resCount);
	SkinGameData::Instance().SetSkinLevel(kind_, number_, Level() + 1);
	Sound2D::PlayEffect("Audio/UI/powerup");
	Show(kind_, number_);
}

void SkinDetail::OnSkinSwitchClick() {
	GameData& data = *GameData::Instance();
	data.ChooseGiftSlimeSkin(number_, !data.IsChooseGiftSlimeSkin(number_));
	// Updates the badge directly; the event is for the others that draw the slime's skin.
	ShowGift();
	EventManager::TriggerEvent(EVENT_SLIME_SKIN_CHANGE);
}

// ---- SkinCamera

void SkinCamera::OnCreate() { EventManager::StartListening(EVENT_WING_SKIN_CHANGE, this, &SkinCamera::ShowWing); }
void SkinCamera::OnEnable() {
	slime->SetLocalRotation(Euler({0, -180, 0}));
	ShowWing();
}
// The old wing is cleared first so that models don't pile up, and the layer is set last so that it
// can reach the model just loaded.
void SkinCamera::ShowWing() {
	TavroUtils::DestoryAllChildren(*wingPoint);
	WingControl::LoadModelWing(wingPoint);
	wingPoint->SetLayer(LayerMask_UIModel, true);
}

// ---- SkinPanel

void SkinPanel::OnCreate() {
	for (int level = 1; level <= MergeResCreateSO::Instance()->MaxSlimeLevel; level++) AddItem(normalTab, level);
	for (const auto& skin : SkinDataConfigSO::Instance()->skinDatas)
		AddItem(skin.skinType == SkinType::Wing ? wingTab : vipTab, skin.skinId);
	for (Tab* tab : Tabs())
		tab->toggle->onChange.Add(this, [this, tab](bool on) {
			// A toggle also reports being switched off; acting on that would bring back the tab
			// being left.
			if (on) ShowTab(*tab);
		});
	wingLockTabGo->SetActive(!WingControl::HasLoft());
	wingLockContentGo->SetActive(!WingControl::HasLoft());
	EventManager::StartListening(EVENT_SLIME_SKIN_CHANGE, this, &SkinPanel::RefreshOnSelected);
	EventManager::StartListening(EVENT_WING_SKIN_CHANGE, this, &SkinPanel::RefreshOnSelected);
}
void SkinPanel::AddItem(const Tab& tab, int number) {
	if (tab.item) world->Instantiate(*tab.item, {tab.cells})->GetComponent<SkinItem>()->InitByLevel(number);
}

void SkinPanel::OnOpen() {
	normalTab.toggle->SetOn(true);
	// Called outright, so the page is shown and refreshed even if the toggle was on already and
	// reports no change.
	ShowTab(normalTab);
}
// Starts the hiding animation; the panel itself closes in OnHideEnd.
void SkinPanel::OnBackClick() { animator->SetTrigger("Hide"); }

// shown_ must be set before the refresh, which reads it. The worn cell is then selected and
// scrolled to, or the first one if none on this tab is worn.
void SkinPanel::ShowTab(Tab& tab) {
	shown_ = &tab;
	for (Tab* one : Tabs()) one->page->SetActive(one == &tab);
	RefreshOnSelected();
	auto items = tab.cells->GetAllInChildren<SkinItem>();
	if (items.empty()) return;
	auto worn = std::ranges::find_if(items, &SkinItem::IsWorn);
	auto* cell = (worn == items.end() ? items.front() : *worn)->GetComponent<Button>();
	cell->Select();
	cell->HandleScrollView();
}

// Change events can come while the panel is closed or before a tab was shown, and are ignored
// then. Cells on the other tabs may go stale, which is harmless because ShowTab refreshes them. A
// wing tab without its loft describes the worn slime skin.
void SkinPanel::RefreshOnSelected() {
	if (!IsOpen() || !shown_) return;
	for (SkinItem* item : shown_->cells->GetAllInChildren<SkinItem>()) item->RefreshState();
	if (shown_ == &wingTab && WingControl::HasLoft())
		skinDetail->ShowWingDetail(GameData::Instance()->GetWingSkinNo());
	else
		skinDetail->ShowSkinDetail(GameData::Instance()->GetSlimeSkinNo());
}
