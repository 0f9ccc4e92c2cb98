/*
 * Shows the collection of items, relics and weapons, with what was never used kept dark and
 * nameless. ShowcasePanel turns the chosen tab into a page, the page fills its list with icons,
 * and each icon gets a closure that shows its entry in the detail view beside the list. Items and
 * relics share one page and one detail view, while weapons have their own. Opening an entry can
 * also end its being new.
 */
#include "game/homebase/Showcase.h"

#include "engine/ui/UiSystem.h"
#include "game/data/WeaponData.h"
#include "game/data/tables/StringTemplate.h"
#include "game/homebase/rules/BuilderDataControl.h"
#include "game/input/FocusWidgets.h"
#include "game/run/rules/ItemDataControl.h"
#include "game/run/widgets/OfferCard.h"
#include "game/ui/widgets/FlyTipPanel.h"
#include "game/ui/widgets/UiHelpers.h"

REGISTER_COMPONENT(ShowcaseSkillDetail)
REGISTER_COMPONENT(ShowcaseWeaponDetail)
REGISTER_COMPONENT(ShowcaseIcon)
REGISTER_COMPONENT(ShowcasePanelBase)
REGISTER_COMPONENT(ShowcasePanelSkill)
REGISTER_COMPONENT(ShowcasePanelWeapon)
REGISTER_COMPONENT(ShowcasePanel)

static constexpr Color UnfoundPicture{0.16f, 0.11f, 0.16f, 0.6f}, UnfoundFrame{0.8f, 0.73f, 0.66f, 1};

/// The name of what was never found stays secret, on its tile and beside it.
template <class Entry>
static std::string KnownName(const Entry& entry) {
	return entry.IsUsed() ? entry.GetItemName() : StringTemplate::TextOf("@Talenttips:Locked");
}

static void ShowCodexStars(SceneObject& stars, int count) {
	// Counts down across the children: with 2 the first two stars go on and the rest off, and with
	// 0 all go off.
	for (SceneObject* star : stars.Children()) star->SetActive(count-- > 0);
}

// ---- Details

void ShowcaseSkillDetail::OnCreate() { gameToggle->onChange.Add(this, &ShowcaseSkillDetail::OnToggleValueChanged); }

void ShowcaseSkillDetail::InitByItemData(const ItemDataSO& item) {
	// Keeps the address, so the entry must outlive this view; the toggle reads it again later.
	itemData_ = &item;
	// The twin is looked up under the same key, for a relic among the relics and otherwise among
	// the items.
	const ItemDataControl* twins = PotatoItemDataControl::Instance();
	if (item.isRelic) twins = PotatoRelicDataControl::Instance();
	potatoItemData_ = twins->GetItemData(item.key());
	// The toggle may still be on from the entry shown before. Left on without a twin, it would
	// make the last call of this method bring up the tip instead of this entry's text.
	if (!potatoItemData_) gameToggle->ShowOn(false);
	wavesGo->SetActive(BuilderDataControl::IsUnlock(BuilderItemType::BuildingPotato));

	Ui::SetIcon(itemIcon, item.GetIconPath());
	itemIcon->color = item.IsUsed() ? Color{} : UnfoundPicture;
	itemTireIcon->color = item.GetColorByTier();
	itemName->SetText(KnownName(item));
	authorName->SetText(item.GetItemAuthor());
	authorName->object->Parent()->SetActive(!item.GetItemAuthor().empty());
	ShowTagChips(*itemTagList, item.tags);
	lockGo->SetActive(!item.IsUsed());
	unlockGo->SetActive(item.IsUsed());
	// A new entry doesn't by itself change the toggle, so its handler is called by hand to fill in
	// description, limit and price.
	OnToggleValueChanged(gameToggle->IsOn());
}

void ShowcaseSkillDetail::SwitchVariant() { gameToggle->SetOn(!gameToggle->IsOn()); }

void ShowcaseSkillDetail::OnToggleValueChanged(bool isOn) {
	// Turning it on is refused when there is no twin: the toggle goes back, a tip says so, and the
	// texts stay as they are.
	if (isOn && !potatoItemData_) {
		gameToggle->ShowOn(false);
		return FlyTipPanel::ShowFlyTipSmall(StringTemplate::TextOf("@Showcase:switchTips"));
	}
	const ItemDataSO* shown = isOn ? potatoItemData_ : itemData_;
	// The toggle can be used before any entry was set.
	if (!shown) return;
	itemDesc->SetText(shown->GetCardText());
	// A limit of 0 means none: 3 is shown as "3", 0 as the text for no limit.
	itemLimit->SetText(shown->limit ? std::to_string(shown->limit) : StringTemplate::TextOf("Showcase:NoLimit"));
	priceText->SetText(std::to_string(shown->price));
	// Both texts are filled in for a relic too, but their places are hidden.
	Ui::ShowAll({itemLimit->object->Parent(), priceLayer}, !shown->isRelic);
}

void ShowcaseWeaponDetail::InitByItemData(const WeaponDataSO& weapon) {
	// Description and stars both follow this one level, so they can't disagree.
	int level = weapon.GetMaxUseLevel();
	Ui::SetIcon(itemIcon, weapon.GetIconPath());
	itemIcon->color = weapon.IsUsed() ? Color{} : UnfoundPicture;
	tireIcon->color = weapon.GetColorByTier();
	itemName->SetText(KnownName(weapon));
	itemDesc->SetText(WithPictures(weapon.GetDetailLevelDesc(level)));
	ShowCodexStars(*starList, level);
	lockGo->SetActive(!weapon.IsUsed());
	unlockGo->SetActive(weapon.IsUsed());
}

// ---- ShowcaseIcon

void ShowcaseIcon::OnCreate() {
	detailPopBtn->onClick.Add(this, &ShowcaseIcon::OnDetailPopBtnClick);
	// Moving the focus onto an icon opens its entry just as a click does.
	detailPopBtn->OnSelectEvent.Add(this, &ShowcaseIcon::OnDetailPopBtnClick);
}

void ShowcaseIcon::Show(const std::string& picture, Color tier, bool isUsed, const std::string& name, bool isNew) {
	Ui::SetIcon(itemIcon, picture);
	itemIcon->color = isUsed ? Color{} : UnfoundPicture;
	tireImage->color = isUsed ? tier : UnfoundFrame;
	nameText->SetText(name);
	lockGo->SetActive(!isUsed);
	newGo->SetActive(isUsed && isNew);
}

void ShowcaseIcon::InitByItem(const ItemDataSO& item, ShowcaseSkillDetail& detail) {
	Show(item.GetIconPath(), item.GetColorByTier(), item.IsUsed(), KnownName(item), item.IsNewItem());
	differentGo->SetActive(item.IsUsed() && item.IsDifferent);
	// The icon serves weapons as well, and an item has no stars to show.
	ShowCodexStars(*starList, 0);
	// The closure refers to the entry itself, not to a copy, so the catalogue must keep it in
	// place as long as the icon can be clicked. The detail view is held by a Ref.
	open_ = [&item, detail = Ref<ShowcaseSkillDetail>(&detail)] {
		detail->InitByItemData(item);
		if (item.IsUsed()) item.SetItemOld(); // else it would not be new on the day it is found
	};
}

void ShowcaseIcon::InitByItem(const WeaponDataSO& weapon, ShowcaseWeaponDetail& detail) {
	Show(weapon.GetIconPath(), weapon.GetColorByTier(), weapon.IsUsed(), KnownName(weapon), weapon.IsNewItem());
	differentGo->SetActive(false);
	ShowCodexStars(*starList, weapon.GetMaxUseLevel());
	open_ = [&weapon, detail = Ref<ShowcaseWeaponDetail>(&detail)] {
		detail->InitByItemData(weapon);
		weapon.SetItemOld();
	};
}

void ShowcaseIcon::OnDetailPopBtnClick() {
	// It is empty until one of the InitByItem methods has run.
	if (open_) open_();
	newGo->SetActive(false);
}

// ---- Pages

template <class Entry, class Detail>
void ShowcasePanelBase::Fill(const std::vector<const Entry*>& entries, Detail& detail) {
	Ui::FillList(*contentGo, entries,
	    [&](SceneObject& icon, const Entry* entry) { icon.GetComponent<ShowcaseIcon>()->InitByItem(*entry, detail); });
	// Used entries over all that are listed, such as "3/12". The item page drops its hidden
	// entries beforehand, so they count on neither side.
	skillTotalNumber->SetText(
	    std::to_string(std::ranges::count_if(entries, &Entry::IsUsed)) + "/" + std::to_string(entries.size()));
	// The rest needs a first icon. An empty page leaves the detail view as it was.
	if (entries.empty()) return;
	if (auto* list = contentGo->GetInParents<ScrollView>()) list->SetOffset({0, 0});
	SceneObject* first = contentGo->Children().front();
	world->Get<UiSystem>().Select(first);
	// Opened by hand as well, so that the detail view is filled whether or not selecting the icon
	// raised its event.
	first->GetComponent<ShowcaseIcon>()->OnDetailPopBtnClick();
}

void ShowcasePanelSkill::InitShowCasePanel(bool isRelic) {
	// This is a copy, so dropping and sorting entries leaves the catalogue itself alone.
	auto items = (isRelic ? RelicDataControl::Instance() : ItemDataControl::Instance())->itemDataList;
	std::erase_if(items, [](const ItemDataSO* item) { return item->hideInShowcase; });
	// By sortKey, then the higher tier first, because it is negated: tier 3 counts as -3 and comes
	// before tier 1 as -1. The key settles what is still equal, as this sort doesn't keep the
	// order of equals.
	std::ranges::sort(items, {}, [](const ItemDataSO* item) { return std::tuple(item->sortKey, -int(item->tier), item->key()); });
	Fill(items, *skillItemDetail);
}

void ShowcasePanelWeapon::InitShowCasePanel(bool) {
	std::vector<const WeaponDataSO*> weapons;
	// The loop variable must stay a reference: the pointers lead into the catalogue's own list and
	// are kept by the icons.
	for (const WeaponDataSO& weapon : WeaponDataControl::Instance()->weaponDataList) weapons.push_back(&weapon);
	Fill(weapons, *weaponItemDetail);
}

// ---- ShowcasePanel

void ShowcasePanel::OnCreate() {
	for (Toggle* page : {skillBtn.Get(), relicBtn.Get(), weaponBtn.Get()})
		page->onChange.Add(this, [this](bool isOn) {
			// The tab that goes off reports a change too; acting on it would fill a page a second
			// time.
			if (isOn) ShowPage();
		});
}

void ShowcasePanel::ShowPage() {
	bool showsWeapons = weaponBtn->IsOn();
	// The page is made active before it is filled, as filling also selects and opens its first
	// icon. With weapons chosen, the flag passed along is ignored; otherwise it tells relics from
	// items.
	showcasePanelSkill->object->SetActive(!showsWeapons);
	showcasePanelWeapon->object->SetActive(showsWeapons);
	(showsWeapons ? showcasePanelWeapon : showcasePanelSkill)->InitShowCasePanel(relicBtn->IsOn());
}
