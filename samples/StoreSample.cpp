#include <nlohmann/json.hpp>

#include "engine/ui/Widgets.h"
#include "game/core/GameApplication.h"
#include "game/core/GameManager.h"
#include "game/core/bridge/WaittingDialog.h"
#include "game/core/util/Numbers.h"
#include "game/data/GameData.h"
#include "game/data/tables/EconomyTables.h"
#include "game/store/rules/AdManager.h"
#include "game/store/rules/IapManager.h"

using GameConstant::ResType;

namespace {
constexpr int AdvertCoins = 100;
constexpr const char* Board = "sample";

std::string DescribeCloud(const std::string& answer) {
	Json file = Json::parse(answer, nullptr, false);
	if (!file.is_object()) return "The cloud is empty.";
	return FillText("In the cloud: a save with {0} s of play.", {file.value("playedTime", 0) / 1000});
}
std::string DescribeRanking(const std::string& answer) {
	Json board = Json::parse(answer, nullptr, false);
	if (!board.is_array() || board.empty()) return "Nobody is on the board yet.";
	return FillText("Best on the board: {0}, with {1}.", {board[0].value("nickname", ""), board[0].value("score", 0)});
}
/// Grants what a code has brought, and tells it.
std::string TakeGifts(const std::string& answer) {
	Json reply = Json::parse(answer, nullptr, false);
	if (!reply.is_object()) return "No answer.";
	if (reply.value("error", 0)) return reply.value("message", "");
	std::string words = "Yours:";
	for (const Json& gift : reply["content_obj"]) {
		std::string name = gift.value("name", "");
		int number = gift.value("number", 0);
		if (auto type = FromText<ResType>(name)) GameData::Instance()->AddResourceByType(*type, number);
		words += FillText(" {0} +{1}", {name, number});
	}
	return words;
}

/// The scene "samples/store": a button for each service of the device, and a line that shows its answers.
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

	void Redeem() { Waiting().SendGiftCode(code->text); }
	void SubmitScore() { Waiting().SubmitScore(Board, GameData::Instance()->GetResourceByType(ResType::Coin)); }
	void ShowRanking() { Waiting().ShowLeaderBoard(Board); }
	void Upload() {
		int played = GameManager::Instance()->GetGamePlayTime();
		Waiting().UploadGameFileToCloud(R"({"playedTime":)" + std::to_string(played) + R"(000,"summary":"sample"})");
	}
	void LookAtCloud() { Waiting().LoadCloudGameFile(); }
	void Download() { Waiting().DownloadCloudGameFile(); }

private:
	void OnStart() override {
		GameApplication& bridge = *GameApplication::Instance();
		HearYesOrNo(bridge.onUploadFileFinished, "The save is in the cloud.", "The upload failed.");
		HearYesOrNo(bridge.onCloudFileDownloaded, "The next start begins with the cloud's save.", "Nothing was downloaded.");
		HearYesOrNo(bridge.onSubmitScoreCallback, "The score is on the board.", "The score was not taken.");
		Hear(bridge.onCloudFileLoaded, DescribeCloud);
		Hear(bridge.onLeaderBoardCallback, DescribeRanking);
		Hear(bridge.onGiftCodeCallback, TakeGifts);
		bridge.onIapRestoreFinished.Add(this, &StoreSample::SayOwned);
		IapManager::Instance()->OnIapStatusChanged.Add(this, &StoreSample::SayOwned);
	}
	void OnUpdate(float) override {
		for (SceneObject* counter : counters->Children())
			if (auto type = FromText<ResType>(counter->Name()))
				counter->GetInChildren<Text>()->SetNumber(float(GameData::Instance()->GetResourceByType(*type)));
	}

	GameApplication& Waiting() {
		hasAsked_ = true;
		WaittingDialog::Show();
		return *GameApplication::Instance();
	}
	void Hear(Event<const std::string&>& event, std::function<std::string(const std::string&)> inWords) {
		event.Add(this, [this, inWords](const std::string& text) {
			if (!std::exchange(hasAsked_, false)) return;
			WaittingDialog::Hide();
			Say(inWords(text));
		});
	}
	void HearYesOrNo(Event<const std::string&>& event, const char* yes, const char* no) {
		Hear(event, [=](const std::string& text) { return text == "1" ? yes : no; });
	}
	void SayOwned() {
		std::string owned;
		for (VipMasterType package : AllOf<VipMasterType>())
			if (IapManager::Instance()->IsUnlock(package)) owned += " " + IapManager::NameOf(package);
		Say("Owned:" + (owned.empty() ? " nothing" : owned));
	}
	void Say(const std::string& text) { answer->SetText(text); }

	bool hasAsked_ = false; // nothing else counts as an answer
	Needed<SceneObject> counters;
	Needed<Text> answer;
	Needed<InputField> code;
	FIELDS(counters, answer, code)
	OPERATIONS(WatchAdvert, ShowInterstitial, SpendCredit, BuyPackage, BuyCards, Restore, Redeem, SubmitScore, ShowRanking,
	    Upload, LookAtCloud, Download)
};
REGISTER_COMPONENT(StoreSample)
} // namespace
