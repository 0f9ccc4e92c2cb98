// VTApplication: purchases. Each one grants once, wherever the program is cut off: before the store is asked the save
// notes an open request, and the one write that holds the goods also closes it and notes the receipt.
#include <charconv>

#include "engine/core/Preferences.h"
#include "game/core/bridge/FingerprintOf.h"
#include "game/core/bridge/VTApplication.h"
#include "game/core/save/GamePlayerPrefs.h"
#include "game/core/save/SavedCount.h"

constexpr float LongestPurchase = 30; // s, without the time that the player spends on the store's screen
constexpr size_t TransactionDigits = 16; // hexadecimal
constexpr const char* SubscriptionKey = "subscriptionExpiredTime";

static std::string OpenKey(const std::string& product) { return "IapOpen_" + product; }
static int OpenRequests(const std::string& product) { return SavedCount(OpenKey(product)); }
static void SetOpenRequests(const std::string& product, int count) {
	GamePlayerPrefs::SetInt(OpenKey(product), std::max(0, count));
}

/// A receipt proves a purchase, so only its fingerprint is kept.
static std::string ReceiptKey(const std::string& receipt) { return "IapReceipt_" + FingerprintOf(receipt); }

void VTApplication::SyncNetIapProducts() {
	if (!IapCanBuy()) return;
	std::string identifiers;
	for (const IapProduct& product : IapProdcuts()) identifiers += product.productId + NativePort::Separator;
	if (!identifiers.empty()) Call("SyncNetIapProducts", identifiers);
}

// ---- Buying

void VTApplication::IapBuy(Text productIdentifier, PurchaseAnswer callback) {
	if (!CanIapByRemote) {
		if (callback) callback(false, productIdentifier, "");
		return;
	}
	int earlier = OpenRequests(productIdentifier) - PendingRequests(productIdentifier); // it takes a pending one's place
	LastIapProductIdentifier = productIdentifier;
	purchasedCallback_ = std::move(callback);
	forPurchase_.Start(LongestPurchase);
	SetOpenRequests(productIdentifier, earlier + 1);
	GamePlayerPrefs::SaveImmediate();
	if (!GamePlayerPrefs::IsSaved()) return OnPurchaseFailed(); // after a cut nothing would know of the request
	Call("RequestBuy", productIdentifier);
}

void VTApplication::OnPurchaseComplete(Text receipt) {
	if (receipt.find(NativePort::Separator) == receipt.npos) return;
	const std::string& product = LastIapProductIdentifier;
	std::string beginning = product + NativePort::Separator, key = ReceiptKey(receipt);
	if (!forPurchase_.IsRunning() || !receipt.starts_with(beginning)) return OnRestored(receipt); // paid, but too late to answer
	if (receipt == beginning || GamePlayerPrefs::HasKey(key)) return;
	GamePlayerPrefs::SetInt(key, 1);
	SetOpenRequests(product, OpenRequests(product) - 1);
	Preferences::SetInt(product, 1);
	AnswerPurchase(true, receipt);
}
void VTApplication::OnPurchaseFailed() {
	if (!forPurchase_.IsRunning()) return;
	SetOpenRequests(LastIapProductIdentifier, OpenRequests(LastIapProductIdentifier) - 1);
	AnswerPurchase(false, "");
}
void VTApplication::AnswerPurchase(bool success, Text receipt) {
	forPurchase_.Stop();
	std::string product = LastIapProductIdentifier; // the answer may buy the next thing
	if (PurchaseAnswer answer = std::exchange(purchasedCallback_, {})) answer(success, product, receipt);
	onIapPurchased(success, product, receipt);
	GamePlayerPrefs::SaveImmediate();
}

bool VTApplication::IapHasPurchased(Text productIdentifier) const { return Preferences::GetInt(productIdentifier) == 1; }

// ---- Restoring

void VTApplication::IapRestore(const std::function<void(const std::vector<std::string>&)>& callback) {
	if (callback && CanIapByRemote) callback({});
}

/// Nobody has asked for a restored receipt, so its form is all that vouches for it.
static bool IsTransactionNumber(std::string_view text) {
	return text.size() == TransactionDigits && text.find_first_not_of("0123456789abcdef") == text.npos;
}

/// A store names the product, or gives the whole receipt. A new receipt is a purchase, whichever save has asked for it.
void VTApplication::OnRestored(Text productOrReceipt) {
	std::string productIdentifier = productOrReceipt.substr(0, productOrReceipt.find(NativePort::Separator));
	if (!IapProdcutsMap(productIdentifier)) return; // any other text could be the key of some setting
	if (productIdentifier != productOrReceipt) {
		std::string number = productOrReceipt.substr((productIdentifier + NativePort::Separator).size());
		if (!IsTransactionNumber(number) || GamePlayerPrefs::HasKey(ReceiptKey(productOrReceipt))) return;
		GamePlayerPrefs::SetInt(ReceiptKey(productOrReceipt), 1);
		SetOpenRequests(productIdentifier, std::max(OpenRequests(productIdentifier), PendingRequests(productIdentifier) + 1));
	}
	if (!IapHasPurchased(productIdentifier)) Preferences::SetInt(productIdentifier, 1);
	onIapRestored(productIdentifier);
	GamePlayerPrefs::SaveImmediate();
}

int VTApplication::PendingRequests(Text productIdentifier) const {
	return forPurchase_.IsRunning() && productIdentifier == LastIapProductIdentifier;
}

bool VTApplication::ClaimRestored(Text productIdentifier) {
	bool boughtWithOtherSave = !GamePlayerPrefs::HasKey(OpenKey(productIdentifier));
	int open = OpenRequests(productIdentifier);
	if (!boughtWithOtherSave && open <= PendingRequests(productIdentifier)) return false;
	SetOpenRequests(productIdentifier, open - 1);
	return true;
}

/// The store has named all that it owes, so the requests that are still open were never paid.
void VTApplication::OnRestoreFinished() {
	for (const IapProduct& product : IapProdcuts())
		if (OpenRequests(product.productId) > 0) SetOpenRequests(product.productId, PendingRequests(product.productId));
	onIapRestoreFinished();
}

// ---- Subscription

static std::optional<int64_t> WholeNumber(const std::string& text) {
	int64_t number = 0;
	auto [end, error] = std::from_chars(text.data(), text.data() + text.size(), number);
	return error == std::errc() && end == text.data() + text.size() ? std::optional(number) : std::nullopt;
}

void VTApplication::CheckSubscriptionStatus() {
	if (IapCanBuy()) Call("CheckSubscriptionStatus");
}
void VTApplication::OnSubscription(Text expireDate) {
	if (!WholeNumber(expireDate)) return;
	Preferences::SetString(SubscriptionKey, expireDate);
	onIapSubscriptionUpdated();
}
bool VTApplication::IsSubscriptionEffectivity() const {
	auto expiry = WholeNumber(Preferences::GetString(SubscriptionKey));
	return expiry && double(*expiry) >= world->options.deviceClock();
}
