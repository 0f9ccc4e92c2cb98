#pragma once
#include "game/store/rules/IapManager.h"
#include "game/ui/widgets/PanelBase.h"

class Button;
class CalculateContentSize;
class Image;
class Rect;
class Text;

/// Where the pictures of packages, perks and packs lie.
inline constexpr const char* ShopPictures = "UI/Texture/UITexture/newshop/";

/// A shop for packages. It is made on the top canvas of any scene that opens it, and while it is open it follows purchases.
class IapShopBase : public ModalPanel {
	COMPONENT(IapShopBase, ModalPanel)

public:
	void OnCloseClick();
	OPERATIONS(OnCloseClick)

protected:
	virtual void OnIapStatusChanged() = 0;
	void OnEnable() override;
	void OnDisable() override;
};

/// The whole store: a block for each large package that isn't owned yet, and whatever else its template holds.
class IapFullShop : public IapShopBase {
	COMPONENT(IapFullShop, IapShopBase)

public:
	static void OpenFullShop();
	void RefreshStatus();

private:
	Ref<SceneObject> masterPackageGo, autoPackageGo, skin01Go, skin02Go;
	Needed<SceneObject> resourcesTab;
	Needed<CalculateContentSize> calculateContentSize;
	FIELDS(masterPackageGo, autoPackageGo, skin01Go, skin02Go, resourcesTab, calculateContentSize)

	void OnOpen() override;
	void OnIapStatusChanged() override { RefreshStatus(); }
};

/// Offers the one package that the player has just run into. Any purchase closes it.
class IapSmallShop : public IapShopBase {
	COMPONENT(IapSmallShop, IapShopBase)

public:
	static void OpenSmallShop(VipMasterType package);
	void ShowSmallShop(VipMasterType package);

private:
	Needed<SceneObject> masterGo, skin01Go, skin02Go, autoGo, wing1Go, wing2Go, wing3Go, vipTokenGo;
	FIELDS(masterGo, skin01Go, skin02Go, autoGo, wing1Go, wing2Go, wing3Go, vipTokenGo)

	void OnIapStatusChanged() override { Close(); }
};

/// Lists what a package holds, with its price.
class IapDetailShop : public IapShopBase {
	COMPONENT(IapDetailShop, IapShopBase)

public:
	static void OpenDetailShop(VipMasterType package);
	void ShowDetail(VipMasterType package);
	void OnIapBuyClick();
	OPERATIONS(OnIapBuyClick)

private:
	Needed<SceneObject> detailRootGo;
	Asset<Template> detailInfo_oddGo, detailInfo_evenGo;
	Needed<Text> titleText, iapPriceText, saleIapPriceText; // the last is the full price, crossed out
	Needed<Image> skinImage, bgImage;
	Needed<Rect> bgRectTrans;
	std::vector<Ref<SceneObject>> resInfoList; // each with a "resIcon" and a "resNumber"
	FIELDS(detailRootGo, detailInfo_oddGo, detailInfo_evenGo, titleText, iapPriceText, saleIapPriceText, skinImage, bgImage,
	    bgRectTrans, resInfoList)

	void OnCreate() override;
	void OnIapStatusChanged() override;
	void ShowPrice();
	void ShowBundle(VipType perk);

	VipMasterType package_ = VipMasterType::master;
	std::string productId_;
};

/// Tells what has just come with a package.
class PackageGetPanel : public ModalPanel {
	COMPONENT(PackageGetPanel, ModalPanel)

public:
	static void OpenGetPanel(VipMasterType package);
	void ShowGetPanel(VipMasterType package);

private:
	Needed<SceneObject> detailRootGo;
	Asset<Template> detailInfo_getGo;
	Needed<Image> skinImage;
	FIELDS(detailRootGo, detailInfo_getGo, skinImage)
};

/// One line of a package: a perk, or its bundle of resources.
class IapDetailDesc : public Component {
	COMPONENT(IapDetailDesc, Component)

public:
	void SetVipType(VipType type);

private:
	VipType vipType = VipType::automerge;
	Needed<Image> detailIcon;
	Needed<Text> detailText;
	Ref<SceneObject> unlockedGo; // shows while it is owned
	FIELDS(vipType, detailIcon, detailText, unlockedGo)

	void OnCreate() override;
	void OnEnable() override { SetVipType(vipType); }
};

/// Opens the details of a package, for as long as that can be bought.
class IapPackageBtn : public Component {
	COMPONENT(IapPackageBtn, Component)

public:
	void RefreshStatus();
	void OnPackageClick();

private:
	VipMasterType vipMasterType = VipMasterType::master;
	Needed<Button> packageBtn;
	FIELDS(vipMasterType, packageBtn)

	void OnCreate() override;
};

/// The button beside it opens the full shop.
class IapShopBtn : public Component {
	COMPONENT(IapShopBtn, Component)

public:
	void OnFullShopClick();

private:
	void OnCreate() override;
};

/// Buys one product.
class BtnIap : public Component {
	COMPONENT(BtnIap, Component)

public:
	void OnIapStatusChanged();
	void OnPurchasing();

private:
	std::string productId;
	Needed<Text> priceText;
	Needed<Button> button;
	Ref<SceneObject> mPurchasedMaskGo; // shows once it can't be bought any more
	FIELDS(productId, priceText, button, mPurchasedMaskGo)

	void OnCreate() override;
	void OnEnable() override { OnIapStatusChanged(); }
};

/// What a product costs as the store writes it; by the game's own list where the store doesn't know it.
std::string PriceTextOf(const std::string& productId);
