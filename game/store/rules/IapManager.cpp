/*
 * Keeps the list of products bought for good and derives from it which packages and perks are
 * unlocked. Purchases and restored products both go through SetPurchased, which stores the key,
 * and then SetStatus, which matches the shop table to find packages and the perk table to find
 * perks. InitIap has to load the stored list before SetStatus first runs. Restored card packs take
 * another way: they are claimed from the bridge and paid out as cards, without entering the list.
 */
#include "game/store/rules/IapManager.h"

#include "engine/core/Preferences.h"
#include "game/core/GameApplication.h"
#include "game/core/bridge/WaittingDialog.h"
#include "game/data/GameData.h"
#include "game/data/tables/EconomyTables.h"
#include "game/ui/widgets/FlyTipPanel.h"
#include "game/ui/widgets/ResFlyTip.h"

REGISTER_COMPONENT(IapManager)

using GameConstant::ResType;

constexpr const char* PurchasedKey = "VT_Purchased";
/// A product belongs to the first of these that it names.
constexpr VipMasterType PackageOrder[] = {VipMasterType::master, VipMasterType::auto_, VipMasterType::skin01,
    VipMasterType::skin02, VipMasterType::wing01, VipMasterType::wing02, VipMasterType::wing03, VipMasterType::vipToken};

// Looks for the name anywhere in the text, so a longer key or a list of several packages matches
// too.
static bool Names(std::string_view text, VipMasterType package) { return text.find(IapManager::NameOf(package)) != text.npos; }
static std::optional<VipMasterType> PackageOf(std::string_view text) {
	for (VipMasterType package : PackageOrder)
		if (Names(text, package)) return package;
	return {};
}

void IapManager::InitIap() {
	// The flag is set and tested in one step; a second call would load the list twice and add the
	// listener again.
	if (std::exchange(IsEnableIap, true)) return;
	std::string stored = Preferences::GetString(PurchasedKey);
	for (std::string_view key : TableField::Cut(stored, ",")) purchased_.emplace_back(key);
	GameApplication& bridge = *GameApplication::Instance();
	bridge.IapCanBuy(); // wakes the store
	bridge.onIapRestored.Add(this, &IapManager::OnRestored);
	SetStatus();
}

void IapManager::SetStatus() {
	// A key that the shop table doesn't know stays in the list but unlocks nothing.
	for (const std::string& key : purchased_)
		if (auto product = ShopTemplate::Tem(key))
			if (auto package = PackageOf(product->connectKey)) packages_.insert(*package);
	// One owned package is enough for a perk that several sell. Rows whose key isn't a VipType are
	// passed over.
	for (auto& row : IapTemplate::Dic())
		for (VipMasterType package : packages_)
			if (auto perk = FromText<VipType>(row->key); perk && Names(row->iapkey, package)) perks_.insert(*perk);
	OnIapStatusChanged();
}

// ---- Products

void IapManager::BuyProduct(const std::string& iapKey) {
	WaittingDialog::Show();
	GameApplication::Instance()->IapBuy(iapKey, [this, iapKey](bool success, const std::string&, const std::string&) {
		if (success) {
			SetPurchased(iapKey);
			SetStatus();
			OnIapStatusChanged();
			GameData::EngineAnalyticsCustom("IAP", {{"productId", iapKey}});
		} else {
			FlyTipPanel::ShowFlyTip(StringTemplate::TextOf("Tip:PurchaseFailed"));
		}
		// Reached on success and on failure alike; otherwise the waiting overlay would stay up.
		WaittingDialog::Hide();
	});
}

void IapManager::OnRestored(const std::string& productId) {
	if (productId.find("card") == productId.npos) {
		SetPurchased(productId);
		return SetStatus();
	}
	// Takes what follows the last dot: "shop.card1" gives "card1". Without a dot, rfind gives
	// npos, adding 1 wraps to 0, and the whole identifier is used.
	auto pack = IapResTemplate::Tem(productId.substr(productId.rfind('.') + 1));
	// The pack is looked up first, so that an unknown one isn't claimed. Without a successful
	// claim no cards are added.
	if (!pack || !GameApplication::Instance()->ClaimRestored(productId)) return;
	GameData::Instance()->AddResourceByType(ResType::Card, pack->resNumber);
	ResFlyTipBig::AddResTip(ResType::Card, pack->resNumber);
	GameData::EngineAnalyticsCustom("IAPConsume", {{"productId", productId}});
}

bool IapManager::IsPurchased(const std::string& iapKey) const { return std::ranges::count(purchased_, iapKey) > 0; }

void IapManager::SetPurchased(const std::string& iapKey) {
	if (IsPurchased(iapKey)) return;
	purchased_.push_back(iapKey);
	// Appends to the stored text, so it begins with a comma: buying "a" and then "b" from an empty
	// entry leaves ",a,b".
	Preferences::SetString(PurchasedKey, Preferences::GetString(PurchasedKey) + "," + iapKey);
}

bool IapManager::IsProductAvailable(const std::string& iapKey) const {
	auto product = ShopTemplate::Tem(iapKey);
	if (!product) LogError("ShopTemplate has no product '" + iapKey + "'");
	return product && !IsPurchased(iapKey) && !IsConnectIapPurchased(product->connect);
}

bool IapManager::IsConnectIapPurchased(const std::string& connectIds) const {
	if (connectIds.empty()) return false;
	auto& products = ShopTemplate::Dic();
	for (std::string_view id : TableField::Cut(connectIds, ",")) {
		// The list holds short ids while purchases are stored by key, so each id is first turned
		// into its row. An unknown one is logged and the search goes on.
		auto product = std::find_if(products.begin(), products.end(), [id](auto& row) { return row->id == id; });
		if (product == products.end())
			LogError("IsConnectIapPurchased Error");
		else if (IsPurchased((*product)->key))
			return true;
	}
	return false;
}

std::optional<std::string> IapManager::GetPrice(const std::string& iapId) const {
	const IapProduct* product = GameApplication::Instance()->IapProdcutsMap(iapId);
	return product ? std::optional(product->price) : std::nullopt;
}

// ---- Packages

std::string IapManager::GetAvailableProductId(VipMasterType package) const {
	// The whole connectKey has to equal the name here, which is stricter than the search within
	// the text that SetStatus uses.
	for (auto& product : ShopTemplate::Dic())
		if (product->connectKey == NameOf(package) && IsProductAvailable(product->key)) return product->key;
	return "";
}

VipMasterType IapManager::GetVipMasterType(VipType type) {
	auto row = IapTemplate::Tem(type);
	// Cutting first matters: for "auto,master" the first entry gives auto_, whereas the whole text
	// would give master, which stands earlier in PackageOrder.
	auto package = row ? PackageOf(TableField::Cut(row->iapkey, ",")[0]) : std::nullopt;
	if (!package) LogError("IapTemplate: no package sells " + ToText(type));
	return package.value_or(VipMasterType::master);
}
