#pragma once
#include <set>

#include "engine/core/Event.h"
#include "game/core/Singleton.h"

/// What a purchase brings for good. Names are keys of the package table.
ENUM(VipType, automerge, autocollect, autoreload, eggslot, hatchtime, rewards_skin01, rewards_skin02, rewards_auto,
    rewards_master, rewards_wing01 = 10, rewards_wing02, rewards_wing03, rewards_vipToken, specialskin01 = 101, specialskin02,
    specialskin03, specialskin04, specialskin05, specialskin06, specialskin07, wing01 = 200, wing02, wing03, vipToken = 300)

/// The packages that can be bought.
ENUM(VipMasterType, skin01, skin02, auto_, master, wing01 = 5, wing02, wing03, vipToken)

/// What the player has bought for good: products, the packages to which they belong, and the perks of those. It only grows.
class IapManager : public Singleton<IapManager> {
	COMPONENT(IapManager, Singleton<IapManager>)

public:
	/// Raised whenever what is owned was worked out anew, also when nothing has changed.
	Event<> OnIapStatusChanged;
	bool IsEnableIap = false;
	void InitIap();
	void SetStatus();

	// --- Products, by the identifier that the store knows
	/// Asks the store, behind the waiting overlay.
	void BuyProduct(const std::string& iapKey);
	/// Packs of resources are bought by their own buttons, straight from the bridge.
	void BuyConsumeProduct(const std::string&) {}
	/// The empty key, which a package without a product to offer gives, always counts as purchased.
	bool IsPurchased(const std::string& iapKey) const;
	void SetPurchased(const std::string& iapKey);
	/// Neither owned nor excluded by something that is.
	bool IsProductAvailable(const std::string& iapKey) const;
	/// One of these products, short names with commas between them, is owned.
	bool IsConnectIapPurchased(const std::string& connectIds) const;
	/// As the store writes it; nothing for a product that it doesn't list.
	std::optional<std::string> GetPrice(const std::string& iapId) const;

	// --- Packages and perks
	bool IsUnlock(VipMasterType package) const { return packages_.contains(package); }
	bool IsMasterUnlock() const { return IsUnlock(VipMasterType::master); }
	bool IsAutoUnlock() const { return IsUnlock(VipMasterType::auto_); }
	bool IsSkin01Unlock() const { return IsUnlock(VipMasterType::skin01); }
	bool IsSkin02Unlock() const { return IsUnlock(VipMasterType::skin02); }
	bool IsWing01Unlock() const { return IsUnlock(VipMasterType::wing01); }
	bool IsWing02Unlock() const { return IsUnlock(VipMasterType::wing02); }
	bool IsWing03Unlock() const { return IsUnlock(VipMasterType::wing03); }
	bool IsVipTokenUnlock() const { return IsUnlock(VipMasterType::vipToken); }
	bool IsUnlockVip(VipType type) const { return perks_.contains(type); }
	/// The first product of the package that can still be bought, or the empty key.
	std::string GetAvailableProductId(VipMasterType package) const;
	/// The package that sells a perk; of several the first.
	static VipMasterType GetVipMasterType(VipType type);
	/// As the tables spell it.
	static std::string NameOf(VipMasterType package) { return package == VipMasterType::auto_ ? "auto" : ToText(package); }

private:
	void OnCreate() override { InitIap(); }
	void OnRestored(const std::string& productId);

	std::vector<std::string> purchased_;
	std::set<VipMasterType> packages_;
	std::set<VipType> perks_;
};
