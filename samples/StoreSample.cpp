#include "engine/ui/Widgets.h"
#include "game/core/GameApplication.h"
#include "game/core/bridge/WaittingDialog.h"
#include "game/core/util/Numbers.h"
#include "game/data/GameData.h"
#include "game/data/tables/EconomyTables.h"
#include "game/store/rules/AdManager.h"
#include "game/store/rules/IapManager.h"

using GameConstant::ResType;

namespace {
constexpr int AdvertCoins = 100;

/// The scene "samples/store": adverts and purchases straight from the device, and a line that shows its answers.
class StoreSample : public Component {
	COMPONENT(StoreSample, Component)

public:
	void WatchAdvert() {
		AdManager::Instance()->ShowIncentivizedAd("Sample", [self = Ref<StoreSample>(this)](bool) {
			GameData::Instance()->AddResourceByType(ResType::Coin, AdvertCoins);
			if (self) self->Say(FillText("Adverts watched: {0}", {AdManager::GetRewardAdCount()}));
		});
	}
	void ShowInterstitial() { AdManager::Instance()->ShowInterstitialAd(); }
	void SpendCredit() { Say(AdManager::UseRewardAdCount(1) ? "One credit spent." : "No credit left."); }

	void BuyPackage(const std::string& product) { IapManager::Instance()->BuyProduct(product); }
	void BuyCards(const std::string& name) {
		auto pack = IapResTemplate::Tem(name);
		WaittingDialog::Show();
		GameApplication::Instance()->IapBuy(pack->buyIapKey, [pack](bool success, const std::string&, const std::string&) {
			if (success) GameData::Instance()->AddResourceByType(ResType::Card, pack->resNumber);
			WaittingDialog::Hide();
		});
	}
	/// The store answers with all that the player has.
	void Restore() { GameApplication::Instance()->SyncNetIapProducts(); }

private:
	void OnStart() override {
		GameApplication& bridge = *GameApplication::Instance();
		bridge.onIapRestoreFinished.Add(this, &StoreSample::SayOwned);
		IapManager::Instance()->OnIapStatusChanged.Add(this, &StoreSample::SayOwned);
	}
	void OnUpdate(float) override {
		for (SceneObject* counter : counters->Children())
			if (auto type = FromText<ResType>(counter->Name()))
				counter->GetInChildren<Text>()->SetNumber(float(GameData::Instance()->GetResourceByType(*type)));
	}

	void SayOwned() {
		std::string owned;
		for (VipMasterType package : AllOf<VipMasterType>())
			if (IapManager::Instance()->IsUnlock(package)) owned += " " + IapManager::NameOf(package);
		Say("Owned:" + (owned.empty() ? " nothing" : owned));
	}
	void Say(const std::string& text) { answer->SetText(text); }

	Needed<SceneObject> counters;
	Needed<Text> answer;
	FIELDS(counters, answer)
	OPERATIONS(WatchAdvert, ShowInterstitial, SpendCredit, BuyPackage, BuyCards, Restore)
};
REGISTER_COMPONENT(StoreSample)
} // namespace
