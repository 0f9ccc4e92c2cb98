/*
 * Sells the special roles for cards. ShopUI builds one row for each of them when it is created,
 * followed by a few locked places, and picks a row whenever it is enabled. A choice made in a row
 * goes up to ShopUI::ChooseItem, which refreshes all role rows with the same role, so the one
 * chosen before loses its mark. A purchase is checked, paid and saved in the row, and then handed
 * to the shop to be celebrated.
 */
#include "game/homebase/RoleShop.h"

#include "engine/anim/Animator.h"
#include "engine/ui/Canvas.h"
#include "game/actors/rules/RoleTypeSO.h"
#include "game/core/EventManager.h"
#include "game/core/save/GamePlayerPrefs.h"
#include "game/core/sound/Sound2D.h"
#include "game/core/util/TavroUtils.h"
#include "game/data/CanPay.h"
#include "game/data/tables/StringTemplate.h"
#include "game/input/FocusWidgets.h"
#include "game/input/UIManager.h"
#include "game/ui/panels/UIModelControl.h"
#include "game/ui/widgets/FlyTipPanel.h"
#include "game/ui/widgets/PriceTint.h"
#include "game/ui/widgets/UiHelpers.h"

REGISTER_COMPONENT(ShopRoleItem)
REGISTER_COMPONENT(ShopUnlockItem)
REGISTER_COMPONENT(ShopUI)

static constexpr int RolesToCome = 3;
static constexpr float RoleShopClickPause = 0.5f; // real s

// ---- ShopRoleItem

void ShopRoleItem::OnCreate() {
	buyBtn->onClick.Add(this, &ShopRoleItem::OnBuyClick);
	bgBtn->onClick.Add(this, &ShopRoleItem::OnSelectClick);
	// Moving the focus onto a row chooses it just as a click does; when both arrive, the second
	// finds the row chosen and does nothing.
	bgBtn->OnSelectEvent.Add(this, &ShopRoleItem::OnSelectClick);
}
void ShopRoleItem::OnEnable() {
	EventManager::StartListening(GameConstant::EVENT_RESOURCE_UPDATE, this, &ShopRoleItem::OnResUpdate);
	// The row doesn't listen while it is disabled, so the cards may have changed since.
	OnResUpdate();
}
void ShopRoleItem::OnDisable() { EventManager::StopListening(GameConstant::EVENT_RESOURCE_UPDATE, this); }

void ShopRoleItem::InitByRoleType(GameConstant::RoleType roleType, ShopUI* shop) {
	roleType_ = roleType;
	shopUI_ = shop;
	object->SetName(ToText(roleType));
	Ui::SetIcon(itemImage, RoleTypeSO::CardIconPath(roleType));
	priceText->SetText(std::to_string(RoleTypeSO::Instance()->GetUnlockCard(roleType)));
	// A tint made while roleType_ was still None says nothing about this role's price.
	OnResUpdate();
}

void ShopRoleItem::RefreshSelected(GameConstant::RoleType selected) {
	bool isChosen = selected == roleType_, isOwned = RoleTypeSO::Instance()->IsRoleUnlock(roleType_);
	itemName->SetText(StringTemplate::TextOf("RoleName:" + ToText(roleType_)));
	selectedGo->SetActive(isChosen);
	unlockGo->SetActive(isOwned);
	Ui::ShowAll({lockGo, priceRootGo}, !isOwned);
	buyGo->SetActive(isChosen && !isOwned);
	// Three cases: an owned role has its normal colour, a locked one is lighter while it is chosen
	// and dark otherwise.
	itemImage->color = isOwned ? normalColor : isChosen ? lockSelectColor : lockColor;
}

bool ShopRoleItem::IsAffordable() const {
	return CanPay(GameConstant::ResType::Card, RoleTypeSO::Instance()->GetUnlockCard(roleType_));
}
void ShopRoleItem::OnResUpdate() { TintPrice(*priceText.Get(), IsAffordable(), {1, 0, 0, 1}, {0, 1, 0, 1}); }

void ShopRoleItem::OnSelectClick() {
	// Asks for the row's own mark, which RefreshSelected sets. Leaving here also spares a row that
	// is already chosen another deaf time for its button.
	if (!shopUI_ || selectedGo->IsActiveSelf()) return;
	shopUI_->ChooseItem(roleType_);
	LetTapsThrough();
}

/// "Buy" has come up under the finger that chose the row: the second tap of two isn't meant for it.
void ShopRoleItem::LetTapsThrough() {
	constexpr float DeafTime = 0.5f; // real s
	buyGroup->blocksRays = false;
	// Clears what is still pending for this row, so that a wait begun by an earlier choice can't
	// end this one early. Chosen at 10.0 s, the button answers from 10.5 s on.
	world->tweens.Kill(this);
	world->After(this, DeafTime, [this] { buyGroup->blocksRays = true; }).Real();
}

void ShopRoleItem::OnBuyClick() {
	RoleTypeSO& roles = *RoleTypeSO::Instance();
	// A role that is already owned must not be paid for again if another click still arrives.
	if (roles.IsRoleUnlock(roleType_)) return;
	if (!IsAffordable()) {
		FlyTipPanel::ShowFlyTip(ShortageOf(GameConstant::ResType::Card, "Tip:crystals"));
		TavroUtils::FailTaptic();
		Sound2D::PlayEffect("Audio/warning");
		return;
	}
	roles.UnlockRoleType(roleType_);
	GameData::Instance()->UseResourceByType(GameConstant::ResType::Card, roles.GetUnlockCard(roleType_));
	// Saved only after both steps, so that the role and the cards spent for it are stored
	// together.
	GamePlayerPrefs::SaveImmediate();
	// Comes last, because the refresh it causes asks whether the role is unlocked, and only then
	// shows the row as owned.
	if (shopUI_) shopUI_->Celebrate(roleType_);
}

void ShopUnlockItem::OnStart() {
	bgBtn->onClick.Add(this, [] {
		// Quick taps within half a second bring up one tip, not a pile of them.
		if (TavroUtils::CanClick("SelectLocked", RoleShopClickPause))
			FlyTipPanel::ShowFlyTip(StringTemplate::TextOf("Tip:Unlock"));
	});
}

// ---- ShopUI

void ShopUI::OnCreate() {
	backButton->onClick.Add(this, &ShopUI::HideUI);
	// Without both templates the shop has no rows, which OnEnable allows for. The back button is
	// bound before this, so the panel can still be left.
	if (!shopRoleItem || !lockedRoleItem) return;
	for (const auto& role : RoleTypeSO::Instance()->GetAllSpecialRoleInfos()) {
		auto* item = world->Instantiate(*shopRoleItem, {.parent = ScrollContentRectTrans})->GetComponent<ShopRoleItem>();
		item->InitByRoleType(role.roleType, this);
		shopRoleItems_.push_back(item);
	}
	for (int i = 0; i < RolesToCome; i++) world->Instantiate(*lockedRoleItem, {.parent = ScrollContentRectTrans});
}

void ShopUI::OnEnable() {
	if (shopRoleItems_.empty()) return;
	auto forSale =
	    std::ranges::find_if(shopRoleItems_, [](auto& item) { return !RoleTypeSO::Instance()->IsRoleUnlock(item->RoleType()); });
	// Opens on the first role not yet owned: if the first of three is owned and the others are
	// not, the second is chosen. Once all are owned it is the first row.
	ShopRoleItem* first = forSale == shopRoleItems_.end() ? shopRoleItems_.front() : *forSale;
	if (auto* list = ScrollContentRectTrans->GetInParents<ScrollView>()) list->SetOffset({0, 0});
	if (auto* navigation = GetComponent<UINavBind>()) navigation->firstSelectUIGo = first->object;
	ChooseItem(first->RoleType());
}

void ShopUI::ChooseItem(GameConstant::RoleType roleType) {
	for (auto& item : shopRoleItems_) item->RefreshSelected(roleType);
	chooseItemName->SetText(StringTemplate::TextOf("RoleName:" + ToText(roleType)));
	chooseItemDesc->SetText(StringTemplate::TextOf("RoleDesc:" + ToText(roleType)));
	uiModelControl->ShowModel(roleType, false);
}

void ShopUI::Celebrate(GameConstant::RoleType roleType) {
	ChooseItem(roleType);
	// ChooseItem has just shown the model with false, so this call has to follow it.
	uiModelControl->ShowModel(roleType, true);
	// The effect arrives in a callback and may be null; it takes over the layer of the object it
	// is put under.
	ResMgr::InstantiatePrefab("Effect/Prefabs/shop_buy", mModelIconGo, [layer = mModelIconGo->Layer()](SceneObject* effect) {
		if (effect) effect->SetLayer(layer, true);
	});
	Sound2D::PlayEffect("Audio/buyOk");
}

void ShopUI::HideUI() {
	// Only starts the clip. The panel stays active, and the model shown, until OnHideEnd is
	// called.
	if (TavroUtils::CanClick("HideUI", RoleShopClickPause)) animator->Play("Hide");
}

void ShopUI::OnHideEnd() {
	object->SetActive(false);
	GameData::Instance()->ClearNewRoleType();
	uiModelControl->Hide();
}
