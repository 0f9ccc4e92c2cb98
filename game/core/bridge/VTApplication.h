#pragma once
#include "engine/core/World.h"
#include "game/core/bridge/NativePort.h"

/// The game's one gateway to the device it runs on: adverts, statistics, reminders, accounts, leaderboards, vibration.
/// Everybody reaches it through GameApplication::Instance(). What the device doesn't answer is "no", 0 or an empty text.
class VTApplication : public Component {
	COMPONENT(VTApplication, Component)

public:
	CLASS_ENUM(TapticImpactType, Light, Medium, Heavy)
	CLASS_ENUM(PrivacyType, Privacy = 1, Rules, Feedback)
	/// Where the game was got. The names are folders of the product lists.
	CLASS_ENUM(Channel, ios_appstore, android_googleplay, oppo, vivo, m4399, vantreo, oppo_mini, unknown, taptap)

	/// Whom the calls go to from now on.
	void SetPort(std::unique_ptr<NativePort> port) { port_ = std::move(port); }
	/// The device may be asked: the bridge stands.
	bool isInitFinish = false;

	// --- The device
	Channel GetChannel();
	std::string GetUdid() { return Ask<std::string>("GetUDID"); }
	/// The API level of the phone's system; -1 when it can't tell.
	int GetSystemVersion() { return Ask("GetAndroidSDKVersion", -1); }
	std::string GetRemoteValueString(const std::string& key, const std::string& defaultValue);
	void QuitApp() { Call("QuitApp"); }

	// --- Vibration, while the player allows it
	bool CanTapticImpact() const;
	void ChangeTapticImpact(bool enable);
	void TapticImpact(TapticImpactType strength);

	// --- Adverts
	bool CanIapByRemote = true, CanAdsByRemote = true, CanShowBannerRemote = false; // switches of the game's makers
	/// The player is spared banners and interstitials; rewarded adverts stay.
	bool AdsDisable() const;
	void DisableAds();
	void ShowBanner(bool isTop, const std::string& tag = "Banner");
	/// Also while the makers' switch for banners is off.
	void ShowBannerNoRemote(bool isTop);
	void HideBanner() { Call("HideBanner"); }
	bool IsInterstitialAdAvailable(const std::string& tag = "Interstitial") {
		return IsAdReady("IsInterstitialAdAvailableForTag", tag);
	}
	bool IsStaticInterstitialAdAvailable(const std::string& tag = "StaticInterstitial") {
		return IsAdReady("IsStaticInterstitialAdAvailableForTag", tag);
	}
	bool IsIncentivizedAdAvailable(const std::string& tag = "") {
		return CanAdsByRemote && Ask("IsIncentivizedAdAvailableForTag", false, tag);
	}

	// --- Statistics: a name, then pairs of names and values
	void AnalyticsCustom(const std::string& eventName) { Call("AnalyticsCustom", eventName, std::monostate()); }
	void AnalyticsCustom(const std::string& eventName, const std::vector<std::pair<std::string, std::string>>& parameters);
	void AnalyticsCustomSingleParam(const std::string& eventName, const std::string& parameter) {
		Call("AnalyticsCustomSingleParam", eventName, parameter);
	}

	// --- Reminders while the game is closed
	void RegisterLocalNotification() { Call("RegisterLocalNotification"); }
	void AddLocalNotification(const std::string& text, float waitSecond) { Call("AddLocalNotification", text, waitSecond); }
	void ClearAllLocalNotifications() { Call("ClearAllLocalNotifications"); }

	// --- The player's account, and pages that the device shows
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
	void SendEmail(const std::string& subject, const std::string& recipients, const std::string& emailBody) {
		Call("SendEmail", subject, recipients, emailBody);
	}
	void Share(const std::string& imagePath) { Call("Share", imagePath); }

	// --- Copies of the save, codes for presents
	bool EnableCloudGameSave() { return Ask("EnableCloudGameSave", false); }
	void UploadGameFileToCloud(const std::string& json) { Call("UploadGameFileToCloud", json); }
	void LoadCloudGameFile() { Call("LoadCloudGameFile"); }
	void DownloadCloudGameFile() { Call("DownloadCloudGameFile"); }
	bool EnableGiftCode() { return Ask("EnableGiftCode", false); }
	void SendGiftCode(const std::string& giftCode) { Call("SendGiftCode", giftCode); }

	// --- Leaderboards and achievements
	bool EnableLeaderBoard() { return Ask("EnableLeaderBoard", false); }
	void ShowLeaderBoard(const std::string& name) { Call("ShowLeaderBoard", name); }
	void ShowMyScore(const std::string& name) { Call("ShowMyScore", name); }
	void SubmitScore(const std::string& name, int score) { Call("SubmitScore", name, score); }
	bool EnableAchievement() { return Ask("EnableAchievement", false); }
	void ReachAchievement(const std::string& displayID) { Call("ReachAchievement", displayID); }
	void SetSteps(const std::string& displayID, int steps) { Call("SetSteps", displayID, steps); }
	void AddSteps(const std::string& displayID, int steps) { Call("AddSteps", displayID, steps); }

protected:
	void OnCreate() override;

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

private:
	bool IsAdReady(const char* method, const std::string& tag) {
		return !AdsDisable() && CanAdsByRemote && Ask(method, false, tag);
	}
	std::unique_ptr<NativePort> port_ = std::make_unique<DesktopPort>();
};
