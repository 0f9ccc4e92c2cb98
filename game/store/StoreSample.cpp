/*
 * Tries out adverts, purchases, cloud saves, gift codes and the leaderboard from the buttons of
 * one scene. Requests that go through Waiting put up the overlay first; the listeners that OnStart
 * adds with Hear take it down and print the answer, while BuyCards does so in its own callback.
 * Restore shows no overlay, and its result arrives through SayOwned.
 */
#include "engine/ui/Widgets.h"
#include "game/core/GameApplication.h"
#include "game/core/GameManager.h"
#include "game/core/Numbers.h"
#include "game/core/bridge/WaittingDialog.h"
#include "game/data/EconomyTables.h"
#include "game/data/GameData.h"
#include "game/store/AdManager.h"
#include "game/store/IapManager.h"

using GameConstant::ResType;

namespace {
constexpr int AdvertCoins = 100;
// Scores are sent to and shown from the same board, so both calls share this name.
constexpr const char* Board = "sample";

/// The scene "samples/store": a button for each service of the device, and a line that shows its answers.
class StoreSample : public Component {
	COMPONENT(StoreSample, Component)

public:
	void WatchAdvert() {
		// The callback may outlive the scene, so it holds a Ref and checks it before writing the
		// line. The coins are added outside that check and don't depend on the sample still being
		// there.
		AdManager::Instance()->ShowIncentivizedAd("Sample", [self = Ref<StoreSample>(this)](bool) {
			GameData::Instance()->AddResourceByType(ResType::Coin, AdvertCoins);
			if (self) self->Say(FillText("Adverts watched: {0}", {AdManager::GetRewardAdCount()}));
		});
	}
	void ShowInterstitial() { AdManager::Instance()->ShowInterstitialAd(); }
	void SpendCredit() { Say(AdManager::UseRewardAdCount(1) ? "One credit spent." : "No credit left."); }
	// Pausing here and resuming in ClosePausedShop belong together: a shop closed in another way
	// would leave the game paused.
	void OpenPausedShop() {
		GameManager::Instance()->GamePause();
		pausedShop->SetActive(true);
	}
	void ClosePausedShop() {
		pausedShop->SetActive(false);
		GameManager::Instance()->GameResume();
	}

	void BuyPackage(const std::string& product) { IapManager::Instance()->BuyProduct(product); }
	void BuyCards(const std::string& name) {
		auto pack = IapResTemplate::Tem(name);
		// The cards are added on success alone, but the overlay is hidden either way, or a
		// cancelled purchase would leave the screen covered.
		Waiting().IapBuy(pack->buyIapKey, [pack](bool success, const std::string&, const std::string&) {
			if (success) GameData::Instance()->AddResourceByType(ResType::Card, pack->resNumber);
			WaittingDialog::Hide();
		});
	}
	/// The store answers with all that the player has.
	void Restore() { GameApplication::Instance()->SyncNetIapProducts(); }

	void Redeem() { Waiting().SendGiftCode(code->text); }
	void SubmitScore() { Waiting().SubmitScore(Board, GameData::Instance()->GetResourceByType(ResType::Coin)); }
	void ShowRanking() { Waiting().ShowLeaderBoard(Board); }
	void Upload() {
		int played = GameManager::Instance()->GetGamePlayTime();
		// The play time is in seconds and the descriptor wants milliseconds, so three zeros are
		// appended as text: 75 becomes 75000.
		Waiting().UploadGameFileToCloud(R"({"playedTime":)" + std::to_string(played) + R"(000,"summary":"sample"})");
	}
	void LookAtCloud() { Waiting().LoadCloudGameFile(); }
	void Download() { Waiting().DownloadCloudGameFile(); }

private:
	void OnStart() override {
		GameApplication& bridge = *GameApplication::Instance();
		Hear(bridge.onUploadFileFinished, "Upload: ");
		Hear(bridge.onCloudFileLoaded, "In the cloud: ");
		Hear(bridge.onCloudFileDownloaded, "Download, for the next start: ");
		Hear(bridge.onSubmitScoreCallback, "Score taken: ");
		Hear(bridge.onLeaderBoardCallback, "Leaderboard: ");
		Hear(bridge.onGiftCodeCallback, "Gift code: ");
		bridge.onIapRestoreFinished.Add(this, &StoreSample::SayOwned);
		IapManager::Instance()->OnIapStatusChanged.Add(this, &StoreSample::SayOwned);
	}
	void OnUpdate(float) override {
		for (SceneObject* counter : counters->Children())
			if (auto type = FromText<ResType>(counter->Name()))
				counter->GetInChildren<Text>()->SetNumber(float(GameData::Instance()->GetResourceByType(*type)));
	}

	// For requests whose answer hides the overlay again. A new one needs a Hear listener or a
	// callback that does so.
	static GameApplication& Waiting() {
		WaittingDialog::Show();
		return *GameApplication::Instance();
	}
	void Hear(Event<const std::string&>& event, std::string label) {
		// The label is copied into the handler, which runs long after OnStart has returned.
		event.Add(this, [this, label](const std::string& text) {
			WaittingDialog::Hide();
			Say(label + (text.empty() ? "nothing" : text));
		});
	}
	void SayOwned() {
		std::string owned;
		// Each name brings its own leading space, so the list follows "Owned:" without further
		// separators.
		for (VipMasterType package : AllOf<VipMasterType>())
			if (IapManager::Instance()->IsUnlock(package)) owned += " " + IapManager::NameOf(package);
		Say("Owned:" + (owned.empty() ? " nothing" : owned));
	}
	void Say(const std::string& text) { answer->SetText(text); }

	Ref<SceneObject> counters, pausedShop;
	Ref<Text> answer;
	Ref<InputField> code;
	FIELDS(counters, pausedShop, answer, code)
	OPERATIONS(WatchAdvert, ShowInterstitial, SpendCredit, OpenPausedShop, ClosePausedShop, BuyPackage, BuyCards, Restore, Redeem,
	    SubmitScore, ShowRanking, Upload, LookAtCloud, Download)
};
REGISTER_COMPONENT(StoreSample)
} // namespace
