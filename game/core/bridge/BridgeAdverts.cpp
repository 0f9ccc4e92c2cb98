// VTApplication: adverts, from the request to the reward.
#include "engine/core/Preferences.h"
#include "engine/sound/Sound.h"
#include "game/core/GameManager.h"
#include "game/core/bridge/VTApplication.h"
#include "game/core/bridge/WaittingDialog.h"

constexpr float LongestAdLoad = 15; // s from the request until it is on the screen
constexpr float LongestAd = 120; // s until one that never says goodbye counts as closed
constexpr const char* AdsDisableKey = "[AdsDisable]";

bool VTApplication::AdsDisable() const { return Preferences::GetInt(AdsDisableKey) != 0; }
void VTApplication::SetAdsDisable(bool disable) { Preferences::SetInt(AdsDisableKey, disable); }
void VTApplication::DisableAds() {
	SetAdsDisable(true);
	HideBanner();
}

void VTApplication::ShowBanner(bool isTop, Text tag) {
	if (!AdsDisable() && CanAdsByRemote && CanShowBannerRemote) Call("ShowBanner", isTop, tag);
}
void VTApplication::ShowBannerNoRemote(bool isTop) {
	if (!AdsDisable() && CanAdsByRemote) Call("ShowBanner", isTop, std::string("Banner"));
}

static void CallOnce(VTApplication::Done& kept) {
	if (auto completed = std::exchange(kept, {})) completed();
}

void VTApplication::ShowInterstitialAdForTag(Text tag, Done completed) {
	if (!IsInterstitialAdAvailableForTag(tag)) return CallOnce(completed);
	interstitialCompleted_ = std::move(completed);
	RequestAd("ShowInterstitialAdForTag", tag);
}
void VTApplication::ShowStaticInterstitialAdForTag(Text tag, Done completed) {
	if (!IsStaticInterstitialAdAvailableForTag(tag)) return CallOnce(completed);
	staticInterstitialCompleted_ = std::move(completed);
	RequestAd("ShowStaticInterstitialAdForTag", tag);
}
void VTApplication::ShowIncentivizedAdForTag(Text tag, std::function<void(bool)> completed, float maxWaitingtimeForRewards) {
	rewardedAd_ = RewardedAd{tag, std::move(completed), maxWaitingtimeForRewards, {}};
	RequestAd("ShowIncentivizedAdForTag", tag);
}

/// Another one's overlay stays.
void VTApplication::CoverForAd(bool covered) {
	if (std::exchange(isCoveredForAd_, covered) != covered) covered ? WaittingDialog::Show() : WaittingDialog::Hide();
}

/// Whoever asked for it is to be where he was when it has ended.
void VTApplication::RequestAd(const char* method, Text tag) {
	bool isOneOnScreen = HasShownAd && forAd_.IsRunning();
	if (!isOneOnScreen) {
		HasShownAd = false;
		forAd_.Start(LongestAdLoad);
		CoverForAd(true);
	}
	HoldTime();
	Call(method, tag);
}

void VTApplication::OnAdShown() {
	HasGettedADRewards = false;
	HasShownAd = true;
	forAd_.Start(LongestAd);
	CoverForAd(false);
	world->Get<Sound>().SetMasterVolume(0);
	HoldTime();
	onDidShowAd();
}

/// Takes the speed that the game asks for, also when a slow motion or a pause ends behind the advert, and keeps it for later.
void VTApplication::HoldTime() {
	if (!saveTimeScale_) saveTimeScale_ = 0.f;
	if (world->time.scale != 0) saveTimeScale_ = std::exchange(world->time.scale, 0.f);
}
void VTApplication::ReleaseTime() {
	if (!saveTimeScale_ || forAd_.IsRunning()) return; // the next one is there already
	HoldTime();
	CoverForAd(false);
	float scale = *std::exchange(saveTimeScale_, {});
	if (!GameManager::IsGamePause()) world->time.scale = scale;
}

void VTApplication::OnAdHidden() {
	forAd_.Stop();
	world->Get<Sound>().SetMasterVolume(1);
	onDidHideAd();
	if (!rewardedAd_) {
		ReleaseTime();
	} else if (rewardedAd_->delay <= 0 || !HasShownAd) {
		CompleteRewardedAd();
	} else if (!rewardedAd_->forNotice.IsRunning()) {
		rewardedAd_->forNotice.Start(rewardedAd_->delay);
		CoverForAd(true);
	}
	CallOnce(interstitialCompleted_);
	CallOnce(staticInterstitialCompleted_);
}

void VTApplication::OnRewardNotice(Text tag, bool earned) {
	if (rewardedAd_ && tag != rewardedAd_->tag) return; // it speaks of another advert
	HasGettedADRewards = earned;
	(earned ? onDidCompleteAdRewards : onDidCompleteAdRewardsFailed).Raise();
	if (!rewardedAd_) return;
	rewardedAd_->delay = 0;
	if (rewardedAd_->forNotice.IsRunning()) CompleteRewardedAd();
}

void VTApplication::CompleteRewardedAd() {
	ReleaseTime();
	RewardedAd ad = *std::exchange(rewardedAd_, {});
	if (ad.completed) ad.completed(HasShownAd && HasGettedADRewards);
}
