#pragma once
#include "engine/core/World.h"
#include "game/core/bridge/NativePort.h"
#include "game/core/bridge/ProductCatalogue.h"

/// The game's one gateway to the device it runs on: adverts, purchases, statistics, reminders, accounts, leaderboards,
/// vibration. Everybody reaches it through GameApplication::Instance(). What the device doesn't answer is "no", 0 or an
/// empty text. Of each kind of request one is kept: a new one replaces it, and the earlier one is never answered.
class VTApplication : public Component {
	COMPONENT(VTApplication, Component)

public:
	CLASS_ENUM(TapticImpactType, Light, Medium, Heavy)
	CLASS_ENUM(PrivacyType, Privacy = 1, Rules, Feedback)
	/// Where the game was got. The names are folders of the product lists.
	CLASS_ENUM(Channel, ios_appstore, android_googleplay, oppo, vivo, m4399, vantreo, oppo_mini, unknown, taptap)
	using Text = const std::string&;
	using Parameters = std::vector<std::pair<std::string, std::string>>;
	using Done = std::function<void()>;
	using PurchaseAnswer = std::function<void(bool success, Text productIdentifier, Text receipt)>;
	using ShareAnswer = std::function<void(Text result)>;
	/// 4 bytes a pixel, first row on top.
	struct Picture {
		Int2 size;
		std::vector<uint8_t> pixels;
	};

	/// Whom the calls go to from now on.
	void SetPort(std::unique_ptr<NativePort> port);
	/// Handles a message of the device, "callback_restoreFinished" for one.
	void Receive(Text message, Text text = "");
	/// The names of all messages that it understands.
	static std::vector<std::string> MessageNames();
	/// The device may be asked: the bridge stands.
	bool isInitFinish = false;

	// --- The device
	Channel GetChannel();
	std::string GetUdid() { return Ask<std::string>("GetUDID"); }
	/// The API level of the phone's system; -1 when it can't tell.
	int GetSystemVersion() { return Ask("GetAndroidSDKVersion", -1); }
	/// With a small, dense display, and little power.
	bool IsPhone() { return Ask("IsPhone", false); }
	/// One of the numbered readings of the battery, in the device's own unit; 0 when it can't tell.
	int GetBatteryProperty(int property) { return Ask("GetBatteryProperty", 0, property); }
	int GetBatteryVoltage() { return Ask("GetBatteryVoltage", 0); } // mV
	void QuitApp() { Call("QuitApp"); }

	// --- Switches that the game's makers set from afar
	bool CanIapByRemote = true, CanAdsByRemote = true, CanShowBannerRemote = false;
	void InitRemoteSetting();
	std::string GetRemoteValueString(Text key, Text defaultValue);

	// --- Vibration, while the player allows it
	bool CanTapticImpact() const;
	void ChangeTapticImpact(bool enable);
	void TapticImpact(TapticImpactType strength);

	// --- Adverts. From the request for one until its result is known the game's time stands still. It is silent while the advert
	// is on the screen; before that, and after, a waiting overlay takes every press.
	Event<> onBannerWasClicked, onADWasClicked, onDidShowAd, onDidHideAd, onDidCompleteAdRewards, onDidCompleteAdRewardsFailed;
	bool HasGettedADRewards = false; // by the advert that runs or ran last
	bool HasShownAd = false; // the one that was asked for last has come on the screen
	bool IsRewardedVideoAvailable = true;
	/// The player is spared banners and interstitials; rewarded adverts stay.
	bool AdsDisable() const;
	void SetAdsDisable(bool disable);
	void DisableAds();
	void ShowBanner(bool isTop, Text tag = "Banner");
	/// Also while the makers' switch for banners is off.
	void ShowBannerNoRemote(bool isTop);
	void HideBanner() { Call("HideBanner"); }
	void ShowGifAds(int x, int y, int rotate, float scale) { Call("ShowGifAds", x, y, rotate, scale); }
	void HideGifAds() { Call("HideGifAds"); }

	bool IsInterstitialAdAvailable() { return IsInterstitialAdAvailableForTag("Interstitial"); }
	bool IsInterstitialAdAvailableForTag(Text tag) { return IsAdReady("IsInterstitialAdAvailableForTag", tag); }
	/// `completed` runs when it has closed; at once when there is none.
	void ShowInterstitialAdForTag(Text tag, Done completed = {});
	void ShowInterstitialAd(Done completed = {}) { ShowInterstitialAdForTag("Interstitial", std::move(completed)); }
	bool IsStaticInterstitialAdAvailable() { return IsStaticInterstitialAdAvailableForTag("StaticInterstitial"); }
	bool IsStaticInterstitialAdAvailableForTag(Text tag) { return IsAdReady("IsStaticInterstitialAdAvailableForTag", tag); }
	void ShowStaticInterstitialAdForTag(Text tag, Done completed = {});
	void ShowStaticInterstitialAd(Done completed = {}) {
		ShowStaticInterstitialAdForTag("StaticInterstitial", std::move(completed));
	}

	bool IsIncentivizedAdAvailable() { return IsIncentivizedAdAvailableForTag(""); }
	bool IsIncentivizedAdAvailableForTag(Text tag) {
		return CanAdsByRemote && Ask("IsIncentivizedAdAvailableForTag", false, tag);
	}
	/// `completed` hears whether it earned its reward. That notice may come some real seconds after the advert closed.
	void ShowIncentivizedAdForTag(Text tag, std::function<void(bool)> completed, float maxWaitingtimeForRewards = RewardWait);
	void ShowIncentivizedAd(std::function<void(bool)> completed, float maxWaitingtimeForRewards = RewardWait) {
		ShowIncentivizedAdForTag("", std::move(completed), maxWaitingtimeForRewards);
	}

	// --- Purchases
	Event<bool, Text, Text> onIapPurchased; // success, product, receipt
	Event<Text> onIapRestored; // a product; the store may name the same purchase any number of times
	Event<> onIapRestoreFailed, onIapRestoreFinished, onIapProductUpdated, onIapSubscriptionUpdated;
	std::string LastIapProductIdentifier;
	bool IapCanBuy() { return CanIapByRemote && Ask("IsIapSupported", false); }
	/// Answers once, with a failure when the store stays silent; a later receipt still grants. What it grants is saved at once.
	void IapBuy(Text productIdentifier, PurchaseAnswer callback);
	/// The store restores by itself, so this answers at once and with nothing.
	void IapRestore(const std::function<void(const std::vector<std::string>&)>& callback);
	bool IapHasPurchased(Text productIdentifier) const;
	/// For a restored product that is used up: true once for each purchase of it that was never handed over.
	bool ClaimRestored(Text productIdentifier);
	void CheckSubscriptionStatus();
	bool IsSubscriptionEffectivity() const;

	/// What the store sells, with its own prices once it has answered SyncNetIapProducts.
	const std::vector<IapProduct>& IapProdcuts() { return catalogue_.Products(); }
	/// One of them; null when there is none.
	const IapProduct* IapProdcutsMap(Text productIdentifier) { return catalogue_.Find(productIdentifier); }
	void SyncNetIapProducts();

	// --- Statistics: a name, then pairs of names and values
	/// The way by which all events of the game leave.
	void EngineAnalyticsCustom(Text eventName, const std::optional<Parameters>& parameters = {});
	void EngineAnalyticsCustom(Text eventName, Text key, Text value) {
		EngineAnalyticsCustom(eventName, Parameters{{key, value}});
	}
	void AnalyticsCustom(Text eventName, const std::optional<Parameters>& parameters = {});
	void AnalyticsCustom(Text eventName, Text key, Text value) { AnalyticsCustom(eventName, Parameters{{key, value}}); }
	void AnalyticsCustomSingleParam(Text eventName, Text parameter) { Call("AnalyticsCustomSingleParam", eventName, parameter); }
	void UmengLevelStart(Text level) { Call("UmengLevelStart", level); }
	void UmengLevelFail(Text level) { Call("UmengLevelFail", level); }
	void UmengLevelFail(Text level, int score) { Call("UmengLevelFail", level, score); }
	void UmengLevelFinish(Text level) { Call("UmengLevelFinish", level); }
	void UmengLevelFinish(Text level, int score) { Call("UmengLevelFinish", level, score); }
	void UmengSetUserLevel(int levelNo) { Call("UmengSetUserLevel", levelNo); }
	void ReYunTrackEvent(Text eventName) { Call("ReYunTrackEvent", eventName); }

	// --- Reminders while the game is closed
	void RegisterLocalNotification() { Call("RegisterLocalNotification"); }
	void AddLocalNotification(Text text, float waitSecond) { Call("AddLocalNotification", text, waitSecond); }
	void ClearAllLocalNotifications() { Call("ClearAllLocalNotifications"); }
	/// Seven reminders for the coming week. Each text holds wordings to choose from, with "|||" between them.
	void AddCommonLocalNotifications(Text morrowMsg, Text day357Msg, Text day468Msg);

	// --- The player's account, and pages that the device shows
	Event<bool, Text> onFacebookLogin; // success, user
	Event<> onInstallShortcutSuccess;
	void Login() { Call("Login"); }
	bool IsNeedShowLogout() { return Ask("IsNeedShowLogout", false); }
	void ShowLogout() { Call("ShowLogout"); }
	bool IsNeedShowPrivacy() { return Ask("IsNeedShowPrivacy", false); }
	bool IsNeedShowFeedBack() { return Ask("IsNeedShowFeedBack", false); }
	void ShowPrivacy(PrivacyType page) { Call("ShowPrivacy", int(page)); }
	bool IsNeedShowAntiAddiction() { return Ask("IsNeedShowAntiAddiction", false); }
	void ShowAntiAddction() { Call("ShowAntiAddction"); }
	bool IsNeedShowMoreGame() { return Ask("IsNeedShowMoreGame", false); }
	void MoreGameClick() { Call("MoreGameClick"); }
	void RateByUrl() { Call("RateByUrl"); }
	void SendEmail(Text subject, Text recipients, Text emailBody) { Call("SendEmail", subject, recipients, emailBody); }

	// --- Sharing. The device's own sheet takes a picture only.
	void Share(Text imagePath) { Call("Share", imagePath); }
	void Share(Text, Text imagePath) { Share(imagePath); }
	void Share(const Picture& image) { Share(WriteSharedImage(image)); }
	void Share(Text, const Picture& image) { Share(image); }
	void FBShareText(Text text, Text hashTag, ShareAnswer shareCallback);
	void FBShareImage(Text hashTag, Text imagePath, ShareAnswer shareCallback);
	void FBShareImage(Text hashTag, const Picture& image, ShareAnswer shareCallback) {
		FBShareImage(hashTag, WriteSharedImage(image), std::move(shareCallback));
	}

	// --- Copies of the save, codes for presents. The answers are handed on as they come.
	Event<Text> onCloudFileLoaded, onCloudFileDownloaded, onUploadFileFinished, onGiftCodeCallback;
	bool EnableCloudGameSave() { return Ask("EnableCloudGameSave", false); }
	void UploadGameFileToCloud(Text json) { Call("UploadGameFileToCloud", json); }
	void LoadCloudGameFile() { Call("LoadCloudGameFile"); }
	void DownloadCloudGameFile() { Call("DownloadCloudGameFile"); }
	bool EnableGiftCode() { return Ask("EnableGiftCode", false); }
	void SendGiftCode(Text giftCode) { Call("SendGiftCode", giftCode); }

	// --- Leaderboards and achievements that the game shows itself
	Event<Text> onLeaderBoardCallback, onMyScoreCallback, onSubmitScoreCallback;
	bool EnableLeaderBoard() { return Ask("EnableLeaderBoard", false); }
	void ShowLeaderBoard(Text name) { Call("ShowLeaderBoard", name); }
	void ShowMyScore(Text name) { Call("ShowMyScore", name); }
	void SubmitScore(Text name, int score) { Call("SubmitScore", name, score); }
	bool EnableAchievement() { return Ask("EnableAchievement", false); }
	void ReachAchievement(Text displayID) { Call("ReachAchievement", displayID); }
	void SetSteps(Text displayID, int steps) { Call("SetSteps", displayID, steps); }
	void AddSteps(Text displayID, int steps) { Call("AddSteps", displayID, steps); }

	// --- Those that the device shows; the results say whether it has any
	bool IsLeaderboardSupported() { return Ask("IsLeaderboardSupported", false); }
	void ReportScoreToLeaderboard(int64_t score, Text boardId) { Call("ReportScoreToLeaderboard", score, boardId); }
	bool ShowLeaderboard();
	bool ShowAchievements();
	bool ReportAchievement(int64_t score, Text boardId);

	// --- What no phone of ours offers
	bool IsNativeAdAvailable() const { return true; }
	std::string LoadNativeAdInfo() const { return ""; }
	void ClickNativeAd(Text) {}
	bool CanRateInGame() const { return false; }
	void RateInGame() { LogTrace("未提供内评价"); }
	bool IsInstallShortcut() const { return true; }
	void InstallShortcut() {}
	void OnMiniMoreGameClick(Text url) { LogTrace("OnMiniMoreGameClick:" + url); }
	bool CanSaveLoadGame() const { return false; }
	void ExportGameProfile() {}
	void ImportGameProfile(Text) {}

protected:
	void OnCreate() override;
	void OnLateUpdate(float dt) override;
	/// The device's messages wait until those stand who must hear them: a purchase is delivered only once.
	virtual bool IsListening() const { return true; }

private:
	static constexpr float RewardWait = 2; // s

	/// How long something is still waited for, in real seconds.
	class Patience {
	public:
		void Start(float seconds) { left_ = seconds; }
		void Stop() { left_ = 0; }
		bool IsRunning() const { return left_ > 0; }
		/// True in the one frame in which it runs out.
		bool RunsOut(float dt) { return left_ > 0 && (left_ -= dt) <= 0; }

	private:
		float left_ = 0;
	};
	struct RewardedAd {
		std::string tag;
		std::function<void(bool)> completed;
		float delay = 0; // s to wait for the reward notice once it has closed
		Patience forNotice;
	};
	struct Message;
	static const std::vector<Message>& Messages();

	template <class... Args>
	NativePort::Value Call(const char* method, Args... args) {
		return port_->Call(method, {NativePort::Value(std::move(args))...});
	}
	template <class T, class... Args>
	T Ask(const char* method, T otherwise = {}, Args... args) {
		NativePort::Value answer = Call(method, std::move(args)...);
		T* value = std::get_if<T>(&answer);
		return value ? std::move(*value) : std::move(otherwise);
	}

	bool IsAdReady(const char* method, Text tag) { return !AdsDisable() && CanAdsByRemote && Ask(method, false, tag); }
	void RequestAd(const char* method, Text tag);
	void OnAdShown();
	void OnAdHidden();
	void OnRewardNotice(Text tag, bool earned);
	void CoverForAd(bool covered);
	void HoldTime();
	void ReleaseTime();
	void CompleteRewardedAd();

	void OnPurchaseComplete(Text receipt);
	void OnPurchaseFailed();
	void AnswerPurchase(bool success, Text receipt);
	void OnRestored(Text productIdentifier);
	void OnRestoreFinished();
	int PendingRequests(Text productIdentifier) const;
	void OnSubscription(Text expireDate);

	void OnNotificationPermission(Text result);
	std::string WriteSharedImage(const Picture& image) const;

	std::unique_ptr<NativePort> port_;
	ProductCatalogue catalogue_{[this] { return ToText(GetChannel()); }};

	Done interstitialCompleted_, staticInterstitialCompleted_;
	std::optional<RewardedAd> rewardedAd_;
	std::optional<float> saveTimeScale_; // while an advert holds the game
	bool isCoveredForAd_ = false;
	Patience forAd_, forPurchase_;
	PurchaseAnswer purchasedCallback_;
	ShareAnswer shareCallback_;
};
