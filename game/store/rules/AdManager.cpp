/*
 * Plays rewarded and unrewarded adverts through the application bridge and keeps their running
 * totals in the saved preferences. A rewarded advert is asked for, shown, and judged in the
 * callback by WasWatched; only then is a credit added, the success reported and the caller's
 * reward run. Credits are two growing totals, earned and spent, and what is left is their
 * difference. IsPlayingAd is set before either kind is shown and cleared first thing in its
 * callback, so other code can tell that an advert is on.
 */
#include "game/store/rules/AdManager.h"

#include "game/core/EventManager.h"
#include "game/core/GameApplication.h"
#include "game/core/bridge/GameReportManager.h"
#include "game/core/save/GamePlayerPrefs.h"
#include "game/core/save/SavedCount.h"
#include "game/core/scenes/LoadingScene.h"
#include "game/core/util/TavroUtils.h"
#include "game/data/GameData.h"
#include "game/data/tables/StringTemplate.h"
#include "game/input/JoystickControl.h"
#include "game/ui/widgets/FlyTipPanel.h"

REGISTER_COMPONENT(AdManager)

constexpr double ShortestAd = 5; // s; one that ends sooner was tampered with
constexpr float TipInterval = 2; // s
constexpr const char* EarnedCredits = "RewardAdCount";
constexpr const char* SpentCredits = "UseRewardAdCount";
constexpr const char* Interstitials = "InterAdCount";

// Tells online from offline only; whichever connection is in use, it is reported under the same
// name.
static std::string NetworkState() { return World::Current()->options.online ? "ReachableViaLocalAreaNetwork" : "NotReachable"; }

// Returns the new total, so that callers can put it into the statistics without reading it again.
static int CountUp(const char* key, int by) {
	int count = SavedCount(key) + by;
	GamePlayerPrefs::SetInt(key, count);
	return count;
}

// ---- Rewarded adverts

static void TellThatNoneCame() { FlyTipPanel::ShowFlyTip(StringTemplate::TextOf("Tip:AD")); }
// Tapping again within two seconds gives neither a second message nor a second entry in the
// statistics.
static void TellThatNoneIsReady() {
	if (!TavroUtils::CanClick("NoRewardVideoTip", TipInterval)) return;
	TellThatNoneCame();
	GameData::EngineAnalyticsCustom("RewardFail", {{"action", "fail"}, {"reason", "notready"}, {"network", NetworkState()}});
}

/// The time since the machine started: an answer of the network may move the clock while the advert plays.
static double Uptime() { return World::Current()->options.uptime(); }

// The bridge's word alone isn't enough. With a start at 100 s, a finish reported at 103 s is too
// short: it is logged as cheatReward and also as a cancelled advert. At 105 s it counts. An advert
// that was broken off logs the cancellation alone.
static bool WasWatched(bool isFinish, double start) {
	bool tooShort = Uptime() - start < ShortestAd;
	if (isFinish && !tooShort) return true;
	if (isFinish) GameData::EngineAnalyticsCustom("cheatReward");
	GameData::EngineAnalyticsCustom("RewardFail", {{"action", "fail"}, {"reason", "cancel"}});
	return false;
}

void AdManager::ShowIncentivizedAd(const std::string& adKey, std::function<void(bool)> completed, Parameters parameters) {
	if (LoadingScene::Loading()) return; // whoever leaves has left
	GameReportManager::Instance()->ReportVideoClick(adKey);
	GameApplication& bridge = *GameApplication::Instance();
	if (!bridge.IsIncentivizedAdAvailableForTag(adKey)) return TellThatNoneIsReady();
	IsPlayingAd = true;
	GameReportManager::Instance()->ReportVideoPlay(adKey);
	// The start time is taken here, as the advert is asked for. The lambda is mutable because it
	// adds to its own copy of the parameters.
	bridge.ShowIncentivizedAdForTag(adKey, [=, this, start = Uptime()](bool isFinish) mutable {
		IsPlayingAd = false;
		if (!GameApplication::Instance()->HasShownAd) TellThatNoneCame();
		if (!WasWatched(isFinish, start)) return;
		// Adding the credit here, ahead of the caller's function, means that the function already
		// finds it and may spend it.
		parameters.insert(parameters.begin(), {{"adKey", adKey}, {"adCount", std::to_string(AddRewardAdCount())}});
		GameReportManager::Instance()->ReportVideoSuccess(adKey);
		GameData::EngineAnalyticsCustom("Reward", parameters);
		if (completed) completed(true);
		GamePlayerPrefs::SaveSoon(); // nobody watches an advert twice for one reward
	});
}

bool AdManager::IsRewardedVideoAvailable() const { return GameApplication::Instance()->IsRewardedVideoAvailable; }

// ---- Credits

int AdManager::GetRewardAdCount() { return SavedCount(EarnedCredits); }
int AdManager::GetUsedRewardAdCount() { return SavedCount(SpentCredits); }

int AdManager::AddRewardAdCount() {
	int count = CountUp(EarnedCredits, 1);
	EventManager::TriggerEvent(GameConstant::EVENT_RESOURCE_UPDATE);
	return count;
}
bool AdManager::UseRewardAdCount(int useCount) {
	// With 7 earned and 5 spent, a request for 3 is refused and changes nothing, while one for 2
	// raises the spent total to 7.
	if (GetUnusedRewardAdCount() < useCount) return false;
	CountUp(SpentCredits, useCount);
	EventManager::TriggerEvent(GameConstant::EVENT_RESOURCE_UPDATE);
	return true;
}

// ---- Adverts without a reward

static void LetGoOfTheStick() {
	if (auto* stick = JoystickControl::Instance()) stick->CancelTouch();
}

void AdManager::ShowInterstitialAd() {
	GameApplication& bridge = *GameApplication::Instance();
	if (!bridge.IsInterstitialAdAvailableForTag("Inter"))
		return GameData::EngineAnalyticsCustom("interstitialFail", {{"network", NetworkState()}});
	IsPlayingAd = true;
	// A finger may be on the stick when the advert covers the game. Letting go before and after
	// keeps an old touch from steering on.
	LetGoOfTheStick();
	bridge.ShowInterstitialAdForTag("Inter", [this] {
		IsPlayingAd = false;
		LetGoOfTheStick();
		ShowBanner();
	});
	// Counted only on this path, so an interstitial that wasn't available doesn't raise the
	// number.
	GameData::EngineAnalyticsCustom("interstitial", {{"adCount", std::to_string(GetCurrentInterAdCount())}});
}
void AdManager::ShowBanner() { GameApplication::Instance()->ShowBannerNoRemote(false); }
void AdManager::HideBanner() { GameApplication::Instance()->HideBanner(); }
int AdManager::GetCurrentInterAdCount() { return CountUp(Interstitials, 1); }
