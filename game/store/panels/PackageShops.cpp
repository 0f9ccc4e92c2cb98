/*
 * Runs the package store: it opens the shop panels, lists what a package holds, and starts
 * purchases. The static openers fetch a panel from its prefab and hand it the package; the
 * contents come from IapTemplate and the prices from the store or ShopTemplate. Buying goes
 * through IapManager::BuyProduct, whose outcome isn't returned but arrives as OnIapStatusChanged,
 * on which panels and buttons redraw, hide or close. From the detail shop a completed purchase
 * leads on to PackageGetPanel.
 */
#include "game/store/panels/PackageShops.h"

#include "engine/ui/Widgets.h"
#include "game/core/GameApplication.h"
#include "game/core/util/Numbers.h"
#include "game/core/util/TavroUtils.h"
#include "game/data/GameData.h"
#include "game/data/tables/EconomyTables.h"
#include "game/input/UIManager.h"
#include "game/ui/widgets/LayoutWidgets.h"
#include "game/ui/widgets/UiHelpers.h"

REGISTER_COMPONENT(IapShopBase)
REGISTER_COMPONENT(IapFullShop)
REGISTER_COMPONENT(IapSmallShop)
REGISTER_COMPONENT(IapDetailShop)
REGISTER_COMPONENT(PackageGetPanel)
REGISTER_COMPONENT(IapDetailDesc)
REGISTER_COMPONENT(IapPackageBtn)
REGISTER_COMPONENT(IapShopBtn)
REGISTER_COMPONENT(BtnIap)

constexpr float ShopClickPause = 0.5f; // real s
constexpr float DetailHeight = 780, DetailHeightPerLine = 30; // units

std::string PriceTextOf(const std::string& productId) {
	// An empty price from the store counts as none. The fallback puts a dollar sign before the
	// discount price, so 4.99 reads $4.99; a product that the table lacks too gives an empty text.
	if (auto price = IapManager::Instance()->GetPrice(productId); price && !price->empty()) return *price;
	auto product = ShopTemplate::Tem(productId);
	return product ? FillText("${0}", {product->discountPrice}) : "";
}

/// The perks and the bundle of a package, in the order of their table.
static std::vector<VipType> PerksOf(VipMasterType package) {
	std::vector<VipType> perks;
	// A row belongs to a package when its iapkey contains the package's name anywhere, so one row
	// can serve several packages. For the same reason no package name may be part of another. Rows
	// whose key is no VipType are passed over.
	for (auto& row : IapTemplate::Dic())
		if (auto perk = FromText<VipType>(row->key); perk && row->iapkey.find(IapManager::NameOf(package)) != std::string::npos)
			perks.push_back(*perk);
	return perks;
}

/// The names of resources with their amounts; none for what isn't a bundle.
static std::vector<std::pair<std::string, std::string>> BundleOf(VipType perk) {
	std::vector<std::pair<std::string, std::string>> amounts;
	auto row = IapTemplate::Tem(perk);
	if (!row || !row->key.starts_with("rewards_")) return amounts;
	// A resInfo of "coin:500,screw:20" gives two pairs, coin with 500 and screw with 20. A piece
	// that doesn't split into exactly two halves is left out.
	for (std::string_view piece : TableField::Cut(row->resInfo, ","))
		if (auto halves = TableField::Cut(piece, ":"); halves.size() == 2) amounts.emplace_back(halves[0], halves[1]);
	return amounts;
}

/// A line for each perk, made of the two templates in turn.
static void ListPerks(
    SceneObject& list, const std::vector<VipType>& perks, const Asset<Template>& odd, const Asset<Template>& even) {
	// The list is filled anew each time, so the lines of the package shown before have to go
	// first.
	TavroUtils::DisableAllChildren(list);
	TavroUtils::DestoryAllChildren(list);
	// Lines are odd and even as counted from one: index 0 takes the odd template, index 1 the even
	// one. Where a template isn't set, its lines are left out.
	for (size_t i = 0; i < perks.size(); i++)
		if (const Asset<Template>& line = i % 2 ? even : odd)
			if (auto* desc = list.world->Instantiate(*line, {.parent = &list})->GetComponent<IapDetailDesc>())
				desc->SetVipType(perks[i]);
	// The size depends on the lines, so it is worked out after the last one is in. A list without
	// this component keeps its size.
	if (auto* size = list.GetComponent<CalculateContentSize>()) size->Calculate();
}

static std::string PictureOf(VipMasterType package) { return ShopPictures + ("bg_skin_" + IapManager::NameOf(package)); }

// ---- The shops

void IapShopBase::OnEnable() { IapManager::Instance()->OnIapStatusChanged.Add(this, &IapShopBase::OnIapStatusChanged); }
void IapShopBase::OnDisable() {
	// The manager may already be gone when a panel is disabled, so it is tested before
	// unsubscribing.
	if (auto* iap = IapManager::Instance()) iap->OnIapStatusChanged.Remove(this);
}
void IapShopBase::OnCloseClick() {
	if (TavroUtils::CanClick("Close", ShopClickPause)) Close();
}

void IapFullShop::OpenFullShop() {
	if (auto* shop = Ui::Panel<IapFullShop>("UI/Prefabs/Store/FullShop")) shop->Show();
}
void IapFullShop::OnOpen() {
	RefreshStatus();
	GameData::EngineAnalyticsCustom("OpenShop", {{"type", "full"}});
}
void IapFullShop::RefreshStatus() {
	using enum VipMasterType;
	for (auto& [block, package] :
	    {std::pair(masterPackageGo, master), {autoPackageGo, auto_}, {skin01Go, skin01}, {skin02Go, skin02}}) {
		// A block may have been destroyed by an earlier refresh, since this runs at each opening
		// and after each change of status.
		if (!block || !IapManager::Instance()->IsUnlock(package)) continue;
		// Owned blocks have to go before the size is calculated and the first offer is sought
		// below.
		block->SetActive(false);
		world->Destroy(block);
	}
	calculateContentSize->Calculate();
	// The focus starts on the first package still on offer, or on the resources tab when there is
	// none.
	auto* offer = calculateContentSize->object->GetInChildren<IapPackageBtn>();
	if (auto* focus = GetComponent<UINavBind>()) focus->firstSelectUIGo = offer ? offer->object : resourcesTab.Get();
}

void IapSmallShop::OpenSmallShop(VipMasterType package) {
	if (auto* shop = Ui::Panel<IapSmallShop>("UI/Prefabs/Store/SmallShop")) shop->ShowSmallShop(package);
}
void IapSmallShop::ShowSmallShop(VipMasterType package) {
	GameData::EngineAnalyticsCustom("OpenShop", {{"type", IapManager::NameOf(package)}});
	using enum VipMasterType;
	// Every block is set, not just the wanted one, because the panel may still show the package of
	// its last opening.
	for (auto& [block, own] : {std::pair(masterGo, master), {skin01Go, skin01}, {skin02Go, skin02}, {autoGo, auto_},
	         {wing1Go, wing01}, {wing2Go, wing02}, {wing3Go, wing03}, {vipTokenGo, vipToken}})
		block->SetActive(own == package);
	Show();
	// Sought after the blocks are switched, so that the focus lands on the buy button of the
	// package on view.
	if (auto* buy = object->GetInChildren<BtnIap>()) buy->GetComponent<Button>()->Select();
}

void IapDetailShop::OnCreate() {
	GameApplication::Instance()->onIapProductUpdated.Add(this, [this] {
		// ShowPrice reads the product's row without a test, so it may run only once ShowDetail has
		// found a product.
		if (IsOpen()) ShowPrice();
	});
}
void IapDetailShop::OpenDetailShop(VipMasterType package) {
	if (auto* shop = Ui::Panel<IapDetailShop>("UI/Prefabs/Store/DetailShop")) shop->ShowDetail(package);
}
void IapDetailShop::ShowDetail(VipMasterType package) {
	std::string name = IapManager::NameOf(package);
	GameData::EngineAnalyticsCustom("OpenShopDetail", {{"type", name}});
	package_ = package;
	productId_ = IapManager::Instance()->GetAvailableProductId(package);
	// No available product means that nothing of this package is left to buy, so the panel closes
	// instead of showing an offer.
	if (productId_.empty()) {
		LogError(name + " 已经解锁了");
		return Close();
	}
	Show();
	titleText->SetText(StringTemplate::TextOf("Product:" + ShopTemplate::Tem(productId_)->id));
	ShowPrice();
	std::vector<VipType> perks = PerksOf(package);
	ListPerks(*detailRootGo, perks, detailInfo_oddGo, detailInfo_evenGo);
	// Only the last perk is tried as the bundle, so a package's "rewards_" row must come after its
	// other rows in IapTemplate; otherwise the slots stay hidden.
	if (!perks.empty()) ShowBundle(perks.back());
	// The background grows with the list: five perks give 780 + 30 * 5 = 930 units.
	bgRectTrans->SetHeight(DetailHeight + DetailHeightPerLine * float(perks.size()));
	skinImage->SetPicture(PictureOf(package));
	// The pictures are numbered from 1 in the order of VipMasterType, so value 0 takes
	// bg_cashpackage1. Reordering the enum would mix them up.
	bgImage->SetPicture(ShopPictures + ("bg_cashpackage" + std::to_string(int(package) + 1)));
}
/// The full price is known in the game's own currency only, so it shows only beside a price in that.
void IapDetailShop::ShowPrice() {
	auto product = ShopTemplate::Tem(productId_);
	std::string price = PriceTextOf(productId_);
	// Swaps the discount price inside the text for the full one. With 4.99 and 9.99, "$4.99"
	// becomes "$9.99"; a store price of "€5.49" doesn't contain 4.99, stays as it is, and the
	// crossed-out text is hidden.
	std::string fullPrice = Replaced(price, TextValue(product->discountPrice).text, TextValue(product->price).text);
	iapPriceText->SetText(price);
	saleIapPriceText->SetText(fullPrice);
	saleIapPriceText->object->SetActive(fullPrice != price);
}
void IapDetailShop::ShowBundle(VipType perk) {
	auto amounts = BundleOf(perk);
	if (amounts.size() > resInfoList.size()) LogError("IapTemplate: " + ToText(perk) + " holds more than the shop has slots");
	// Walks the slots and not the amounts: slots left over are hidden, and amounts beyond the last
	// slot are dropped after the error above.
	for (size_t i = 0; i < resInfoList.size(); i++) {
		Ui::Show(resInfoList[i], i < amounts.size());
		if (!resInfoList[i] || i >= amounts.size()) continue;
		auto& [resource, number] = amounts[i];
		Ui::SetIcon(TavroUtils::FindComponent<Image>(*resInfoList[i], "resIcon"), ShopPictures + ("icon_get_" + resource));
		Ui::SetText(TavroUtils::FindComponent<Text>(*resInfoList[i], "resNumber"), number);
	}
}
void IapDetailShop::OnIapBuyClick() {
	if (IsOpen() && TavroUtils::CanClick("iap", ShopClickPause)) IapManager::Instance()->BuyProduct(productId_);
}
void IapDetailShop::OnIapStatusChanged() {
	// Any change of status closes the shop, but only a purchase of this very product opens the
	// next panel. productId_ and package_ still hold their values after closing.
	Close();
	if (IapManager::Instance()->IsPurchased(productId_)) PackageGetPanel::OpenGetPanel(package_);
}

void PackageGetPanel::OpenGetPanel(VipMasterType package) {
	if (auto* panel = Ui::Panel<PackageGetPanel>("UI/Prefabs/Store/PackageGetPanel")) panel->ShowGetPanel(package);
}
void PackageGetPanel::ShowGetPanel(VipMasterType package) {
	Show();
	skinImage->SetPicture(PictureOf(package));
	// One template serves for odd and even, so all lines look alike here.
	ListPerks(*detailRootGo, PerksOf(package), detailInfo_getGo, detailInfo_getGo);
}

// ---- Lines and buttons

void IapDetailDesc::OnCreate() {
	IapManager::Instance()->OnIapStatusChanged.Add(this, [this] { SetVipType(vipType); });
}
void IapDetailDesc::SetVipType(VipType type) {
	// Kept because OnEnable and a change of status call this again with the stored perk, to bring
	// the unlocked mark up to date.
	vipType = type;
	auto row = IapTemplate::Tem(type);
	// A perk without a row or a description shows its own name instead.
	std::string text = row && row->desc ? row->desc->text : ToText(type);
	if (!object->GetInParents<IapDetailShop>()) // that has slots for the amounts
		for (auto& [resource, number] : BundleOf(type)) text += "  <sprite=" + resource + ">" + number;
	detailText->SetText(text);
	detailIcon->SetPicture(ShopPictures + ("icon_" + ToText(type)));
	Ui::Show(unlockedGo, IapManager::Instance()->IsUnlockVip(type));
}

void IapPackageBtn::OnCreate() {
	packageBtn->onClick.Add(this, &IapPackageBtn::OnPackageClick);
	IapManager::Instance()->OnIapStatusChanged.Add(this, &IapPackageBtn::RefreshStatus);
	RefreshStatus();
}
void IapPackageBtn::RefreshStatus() {
	// This only ever hides the button; nothing here shows it again.
	if (IapManager::Instance()->GetAvailableProductId(vipMasterType).empty()) object->SetActive(false);
}
void IapPackageBtn::OnPackageClick() {
	if (TavroUtils::CanClick("Package", ShopClickPause)) IapDetailShop::OpenDetailShop(vipMasterType);
}

void IapShopBtn::OnCreate() {
	if (auto* button = GetComponent<Button>()) button->onClick.Add(this, &IapShopBtn::OnFullShopClick);
}
void IapShopBtn::OnFullShopClick() {
	if (TavroUtils::CanClick("FullShop", ShopClickPause)) IapFullShop::OpenFullShop();
}

void BtnIap::OnCreate() {
	button->onClick.Add(this, &BtnIap::OnPurchasing);
	IapManager::Instance()->OnIapStatusChanged.Add(this, &BtnIap::OnIapStatusChanged);
	// New store prices and changes of ownership share one handler, since it sets both the price
	// and the mask.
	GameApplication::Instance()->onIapProductUpdated.Add(this, &BtnIap::OnIapStatusChanged);
}
void BtnIap::OnIapStatusChanged() {
	priceText->SetText(PriceTextOf(productId));
	Ui::Show(mPurchasedMaskGo, !IapManager::Instance()->IsProductAvailable(productId));
}
void BtnIap::OnPurchasing() {
	IapManager& iap = *IapManager::Instance();
	// Availability is asked again at the click, because the mask is optional and doesn't by itself
	// keep the button from buying.
	if (iap.IsProductAvailable(productId) && TavroUtils::CanClick("IapClick", ShopClickPause)) iap.BuyProduct(productId);
}
