/*
 * Links the game with the device through one NativePort. Outward, the methods here send named
 * calls with their arguments; inward, the port's send function leads to Receive(), which looks the
 * name up in Messages() and runs the handler found there. OnLateUpdate() pumps the port and runs
 * down the waits for adverts and purchases, so that a missing answer does not leave them open for
 * good. Settings, reminders, statistics, sharing and boards are built on the same calls, with a
 * few answers kept in Preferences.
 */
#include "game/core/bridge/VTApplication.h"

#include "engine/core/File.h"
#include "engine/core/Preferences.h"
#include "engine/core/Spelling.h"
#include "engine/render/Png.h"
#include "game/core/util/DateUtils.h"
#include "game/core/util/TavroUtils.h"
#include "game/data/tables/TextTable.h"

REGISTER_COMPONENT(VTApplication)

constexpr float LongestFrame = 0.5f; // s; a longer one means that the device had put the game aside
constexpr double Hour = 3600, Day = 24 * Hour; // s
constexpr const char* VibrationKey = "is_vibrate_on";
constexpr const char* PermissionKey = "regRealNotifyResult";

void VTApplication::OnCreate() {
	// The port has to be there first, since InitRemoteSetting() asks the device for its values.
	// isInitFinish is set only when all steps are through.
	SetPort(NativePort::Make());
	object->SetName("__vtapplication__"); // the device addresses its messages to it
	SyncNetIapProducts();
	InitRemoteSetting();
	world->KeepAcrossScenes(object);
	isInitFinish = true;
}

// Destroys the port held before. The new one gets its send function here, so whoever hands over a
// port need not connect it.
void VTApplication::SetPort(std::unique_ptr<NativePort> port) {
	port_ = std::move(port);
	port_->send = [this](Text message, Text text) { Receive(message, text); };
}

void VTApplication::OnLateUpdate(float) {
	// Pumped before the check for a device screen, so messages still come in while one is open;
	// the waits below stand still for that time.
	if (IsListening()) port_->Pump();
	if (saveTimeScale_) HoldTime();
	if (port_->IsOnScreen()) return;
	// A first frame of 20 s after a return to the game takes only 0.5 s off a wait, which leaves
	// the device time to deliver its late answer.
	float dt = std::min(world->time.realDelta, LongestFrame);
	if (forAd_.RunsOut(dt)) {
		// Cleared before OnAdHidden(), so an advert that ends by running out of time is closed
		// with the flag already down.
		HasGettedADRewards = false;
		OnAdHidden();
	}
	if (rewardedAd_ && rewardedAd_->forNotice.RunsOut(dt)) CompleteRewardedAd();
	// No answer in time counts as a failed purchase, with no product named.
	if (forPurchase_.RunsOut(dt)) AnswerPurchase(false, "");
}

// ---- Messages of the device

struct VTApplication::Message {
	std::string_view name;
	// A plain function pointer, so the handlers capture nothing and are given the bridge as an
	// argument. That lets one table serve whichever bridge receives the message.
	void (*handle)(VTApplication& bridge, Text text);
};

const std::vector<VTApplication::Message>& VTApplication::Messages() {
	using B = VTApplication&;
	static const std::vector<Message> messages = {
	    {"callback_bannerWasClicked", [](B b, Text) { b.onBannerWasClicked(); }},
	    {"callback_didShowAdWithTag", [](B b, Text) { b.OnAdShown(); }},
	    {"callback_didHideAdWithTag", [](B b, Text) { b.OnAdHidden(); }},
	    {"callback_didCompleteAdWithTag", [](B b, Text tag) { b.OnRewardNotice(tag, true); }},
	    {"callback_didFailToCompleteAdWithTag", [](B b, Text tag) { b.OnRewardNotice(tag, false); }},
	    {"callback_didClickAdWithTag", [](B b, Text) { b.onADWasClicked(); }},
	    {"callback_completeTransaction", [](B b, Text receipt) { b.OnPurchaseComplete(receipt); }},
	    {"callback_failedTransaction", [](B b, Text) { b.OnPurchaseFailed(); }},
	    {"callback_restoreTransaction", [](B b, Text product) { b.OnRestored(product); }},
	    {"callback_restoreFailed", [](B b, Text) { b.onIapRestoreFailed(); }},
	    {"callback_restoreFinished", [](B b, Text) { b.OnRestoreFinished(); }},
	    {"callback_updateProductIdentifiers",
	        [](B b, Text products) { b.catalogue_.Refresh(products), b.onIapProductUpdated(); }},
	    {"callback_subscription", [](B b, Text expireDate) { b.OnSubscription(expireDate); }},
	    {"callback_completeFacebookLogin", [](B b, Text userId) { b.onFacebookLogin(true, userId); }},
	    {"callback_failedFacebookLogin", [](B b, Text) { b.onFacebookLogin(false, ""); }},
	    {"callback_didInstallShortcut", [](B b, Text) { b.onInstallShortcutSuccess(); }},
	    {"callback_fbShareResult",
	        [](B b, Text result) {
		        // Called through a copy, because the answer may start another share and so
		        // overwrite shareCallback_ while it is still running.
		        if (ShareAnswer answer = b.shareCallback_) answer(result);
	        }},
	    {"callback_registerNotificationResult", [](B b, Text result) { b.OnNotificationPermission(result); }},
	    {"callback_registerNotification_launch", [](B b, Text) { b.EngineAnalyticsCustom("regNotifyLanuch"); }},
	    {"callback_load_cloud_file_Result", [](B b, Text result) { b.onCloudFileLoaded(result); }},
	    {"callback_download_cloud_file_Result", [](B b, Text result) { b.onCloudFileDownloaded(result); }},
	    {"callback_upload_cloud_file_Result", [](B b, Text result) { b.onUploadFileFinished(result); }},
	    {"callback_gift_code_result", [](B b, Text result) { b.onGiftCodeCallback(result); }},
	    {"callback_leader_board_result", [](B b, Text result) { b.onLeaderBoardCallback(result); }},
	    {"callback_my_score_result", [](B b, Text result) { b.onMyScoreCallback(result); }},
	    {"callback_submit_score_result", [](B b, Text result) { b.onSubmitScoreCallback(result); }},
	    {"callback_export_game_Result", [](B, Text) {}},
	    {"callback_import_game_result", [](B, Text) {}},
	};
	return messages;
}

std::vector<std::string> VTApplication::MessageNames() {
	std::vector<std::string> names;
	for (const Message& message : Messages()) names.emplace_back(message.name);
	return names;
}

void VTApplication::Receive(Text message, Text text) {
	LogTrace("NAV-" + message); // without its text, which may be a receipt
	for (const Message& known : Messages())
		if (known.name == message) return known.handle(*this, text);
	LogWarning("the device sent an unknown message: " + message);
}

// ---- The device

VTApplication::Channel VTApplication::GetChannel() {
	// Capitals in the device's answer make no difference. A name that matches no channel gives
	// unknown.
	return FromText<Channel>(LowerCase(Ask<std::string>("GetChannel"))).value_or(Channel::unknown);
}

// Without an answer banners stay off, while purchases and adverts stay on. Only the exact text
// "true" switches something on; "True" or "1" counts as off.
void VTApplication::InitRemoteSetting() {
	CanShowBannerRemote = GetRemoteValueString("EnableBanner", "false") == "true";
	CanIapByRemote = GetRemoteValueString("CanIapByRemote", "true") == "true";
	CanAdsByRemote = GetRemoteValueString("CanAdsByRemote", "true") == "true";
}
// An empty value counts as none, so a setting cannot be made empty from outside where its default
// is not.
std::string VTApplication::GetRemoteValueString(Text key, Text defaultValue) {
	std::string value = Ask<std::string>("GetRemoteValueString", {}, key);
	return value.empty() ? defaultValue : value;
}

bool VTApplication::CanTapticImpact() const { return Preferences::GetInt(VibrationKey, 1) == 1; }
void VTApplication::ChangeTapticImpact(bool enable) { Preferences::SetInt(VibrationKey, enable); }
// The strength goes out as an int because NativePort::Value has no place for the enum.
void VTApplication::TapticImpact(TapticImpactType strength) {
	if (CanTapticImpact()) Call("TapticImpact", int(strength));
}

// ---- Statistics

void VTApplication::EngineAnalyticsCustom(Text eventName, const std::optional<Parameters>& parameters) {
	LogTrace("analytics: " + eventName);
	AnalyticsCustom(eventName, parameters);
}
// Names and values go out in one text: level = 3 and score = 50 become "level,3,score,50". No
// parameters at all send a monostate, whereas an empty list sends an empty text.
void VTApplication::AnalyticsCustom(Text eventName, const std::optional<Parameters>& parameters) {
	if (!parameters) return void(Call("AnalyticsCustom", eventName, std::monostate()));
	std::string text;
	for (auto& [name, value] : *parameters) text += (text.empty() ? "" : ",") + name + "," + value;
	Call("AnalyticsCustom", eventName, text);
}

// ---- Reminders

void VTApplication::AddCommonLocalNotifications(Text morrowMsg, Text day357Msg, Text day468Msg) {
	double now = DateUtils::GetDeviceNow().TimeOfDay();
	// Takes a time counted in seconds from today's midnight and turns it into a delay from now.
	// Each call draws its own wording, so the three days of one text may differ.
	auto remind = [&](Text wordings, double fromMidnight) {
		std::string_view text = TavroUtils::RandomList(TableField::Cut(wordings, "|||"));
		AddLocalNotification(std::string(text), float(std::floor(fromMidnight - now)));
	};
	bool beforeDawn = now < 6 * Hour, lateEvening = now >= 23 * Hour; // nobody is woken by it
	// At 3:00 the delay is 19 h, to 22:00 the same day; at 23:30 it is 22.5 h, to 22:00 the next
	// day; at 20:00 it is exactly 24 h.
	remind(morrowMsg, beforeDawn ? 22 * Hour : lateEvening ? Day + 22 * Hour : now + Day);
	// Days count from today as 0, and before 6:00 the night still belongs to the day before, so
	// beforeDawn takes one off. At 20:00 the first of these comes after 40.25 h, at 12:15 two days
	// on; at 3:00 it comes at 12:15 the next day.
	for (int day : {2, 4, 6}) remind(day357Msg, (day - beforeDawn) * Day + 12.25 * Hour);
	for (int day : {3, 5, 7}) remind(day468Msg, (day - beforeDawn) * Day + 18.25 * Hour);
}

void VTApplication::OnNotificationPermission(Text result) {
	// Only the first clear answer is reported and kept. The test is for the key and not its value,
	// so a stored refusal also ends the matter.
	if (Preferences::HasKey(PermissionKey) || (result != "1" && result != "0")) return;
	EngineAnalyticsCustom(PermissionKey, "result", result == "1" ? "True" : "False");
	Preferences::SetInt(PermissionKey, result == "1");
}

// ---- Sharing and boards

void VTApplication::FBShareText(Text text, Text hashTag, ShareAnswer shareCallback) {
	// Both kinds of share use this one place, so a new share takes over from the callback of the
	// last.
	shareCallback_ = std::move(shareCallback);
	Call("FBShareText", text, hashTag);
}
void VTApplication::FBShareImage(Text hashTag, Text imagePath, ShareAnswer shareCallback) {
	shareCallback_ = std::move(shareCallback);
	Call("FBShareImage", hashTag, imagePath);
}
// Gives an empty path when there is no data folder or the writing fails. Each picture replaces the
// last one under the same name, so a path given out earlier then shows the new picture.
std::string VTApplication::WriteSharedImage(const Picture& image) const {
	if (world->options.dataDir.empty()) return "";
	std::string path = world->options.dataDir + "/temp_sharedImage.png";
	return TryReplaceFile(path, EncodePng(image.size, image.pixels)) ? path : "";
}

// The call goes out in any case. The result says only whether boards are supported, not whether
// one has opened; the two methods below answer likewise.
bool VTApplication::ShowLeaderboard() {
	Call("ShowLeaderboard");
	return IsLeaderboardSupported();
}
bool VTApplication::ShowAchievements() {
	Call("ShowAchievement");
	return IsLeaderboardSupported();
}
bool VTApplication::ReportAchievement(int64_t score, Text boardId) {
	// The score keeps its full 64 bits, as int64_t is one of the types of NativePort::Value.
	Call("ReportAchievement", score, boardId);
	return IsLeaderboardSupported();
}
