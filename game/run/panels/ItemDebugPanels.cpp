/*
 * Lists items as buttons for a developer and changes the run when one is clicked. DebugItemPanel
 * fills the rows and describes the one with the focus; the panels derived from it choose the items
 * and say what a click does. A row is tied to its item by position, so the rows and listed_ must
 * keep the same order. Each opening fills the list anew.
 */
#include "engine/ui/UiSystem.h"
#include "engine/ui/Widgets.h"
#include "game/data/GameData.h"
#include "game/run/rules/ItemDataControl.h"
#include "game/run/rules/PlayerGameState.h"
#include "game/ui/widgets/FlyTipPanel.h"
#include "game/ui/widgets/PanelBase.h"
#include "game/ui/widgets/UiHelpers.h"

/// A developer's list of items, each a button with the children "skillIcon" and "Name". The console makes one; closing ends it.
class DebugItemPanel : public ModalPanel {
	COMPONENT(DebugItemPanel, ModalPanel)

protected:
	using Items = std::vector<const ItemDataSO*>;

	virtual std::string Caption(const ItemDataSO& item) const { return item.GetItemName(); }
	virtual void OnItemClick(const ItemDataSO& item, SceneObject& entry) = 0;

	// Call it again whenever the items change. The click handlers hold the item's pointer, so the
	// items must outlive the rows.
	void List(const Items& items) {
		Ui::FillList(*parentGo, items, [this](SceneObject& entry, const ItemDataSO* item) {
			entry.SetName(item->key());
			entry.GetComponent<Image>()->edgeColor = item->GetColorByTier();
			entry.Find("skillIcon")->GetComponent<Image>()->SetPicture(item->GetIconPath());
			entry.Find("Name")->GetComponent<Text>()->SetText(Caption(*item));
			// The handler keeps a reference to the row itself, which lets a panel change the
			// clicked row.
			Ui::OnClick(entry.GetComponent<Button>(), this, [this, item, &entry] { OnItemClick(*item, entry); }, 0);
		});
		listed_ = items;
		// The row with the focus may now stand for another item, so its description has to be
		// written again.
		described_ = nullptr;
	}

	void OnUpdate(float) override {
		SceneObject* entry = world->Get<UiSystem>().Selected();
		// Skips a row that is already described, a selection outside this list, and a row beyond
		// the items listed, which would read past the end of listed_.
		if (!entry || entry == described_ || entry->Parent() != parentGo || entry->SiblingIndex() >= int(listed_.size())) return;
		described_ = entry;
		descText->SetText(listed_[size_t(entry->SiblingIndex())]->GetItemDesc());
		// Done once for each newly focused row, not on every update.
		entry->GetComponent<Button>()->HandleScrollView();
	}

private:
	Needed<SceneObject> parentGo;
	Needed<Text> descText; // of the entry that has the focus
	FIELDS(parentGo, descText)

	void OnClose() override { world->Destroy(object); }

	Items listed_;
	Ref<SceneObject> described_;
};
REGISTER_COMPONENT(DebugItemPanel)

/// All relics, or all items; a click adds one to the run.
class DebugChooseItem : public DebugItemPanel {
	COMPONENT(DebugChooseItem, DebugItemPanel)

	static bool IsWaves() { return GameData::CurrentGameType() == GameConstant::GameType::Potato; }
	void ListItems() {
		// Wave survival has catalogues of its own, for items here and for relics below.
		List(IsWaves() ? PotatoItemDataControl::Instance()->itemDataList : ItemDataControl::Instance()->itemDataList);
	}
	void ListRelics() {
		List(IsWaves() ? PotatoRelicDataControl::Instance()->itemDataList : RelicDataControl::Instance()->itemDataList);
	}
	OPERATIONS(ListItems, ListRelics)

	void OnOpen() override { ListRelics(); }
	void OnItemClick(const ItemDataSO& item, SceneObject&) override {
		// The row stays, so further clicks add further copies.
		TheRun().AddItem(&item);
		FlyTipPanel::ShowFlyTip("Add Item: " + item.GetItemName());
	}
};
REGISTER_COMPONENT(DebugChooseItem)

/// What the run holds; a click takes one copy away.
class DebugCurrentItem : public DebugItemPanel {
	COMPONENT(DebugCurrentItem, DebugItemPanel)

	void OnOpen() override {
		Items held;
		for (const HeldItem& entry : TheRun().ItemDicts) held.push_back(entry.item);
		List(held);
	}
	std::string Caption(const ItemDataSO& item) const override {
		// The count is read when the row is filled, so it is only as fresh as the last call of
		// List.
		return item.GetItemName() + " x " + std::to_string(TheRun().GetItemCount(&item));
	}
	void OnItemClick(const ItemDataSO& item, SceneObject&) override {
		TheRun().RemoveItem(&item);
		FlyTipPanel::ShowFlyTip("Remove Item:" + item.key());
		// Lists everything again, so that the rows and the counts in their captions match what the
		// run still holds.
		OnOpen();
	}
};
REGISTER_COMPONENT(DebugCurrentItem)

/// One roll of the item shop, whose offers it changes; a click takes one for nothing.
class DebugShopItem : public DebugItemPanel {
	COMPONENT(DebugShopItem, DebugItemPanel)

	void Roll() { List(TheRun().itemShopData.GetShopItemsList()); }
	OPERATIONS(Roll)

	void OnOpen() override { Roll(); }
	void OnItemClick(const ItemDataSO& item, SceneObject& entry) override {
		TheRun().AddItem(&item);
		// Hidden instead of listing again: a new list would be a new roll, and the other rows keep
		// their positions in listed_.
		entry.SetActive(false);
		FlyTipPanel::ShowFlyTip("Add Item:" + item.key());
	}
};
REGISTER_COMPONENT(DebugShopItem)
