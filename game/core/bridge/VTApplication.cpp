#include "game/core/bridge/VTApplication.h"

#include "engine/core/Preferences.h"

REGISTER_COMPONENT(VTApplication)

void VTApplication::OnCreate() {
	object->SetName("__vtapplication__"); // the device addresses its messages to it
	CanShowBannerRemote = GetRemoteValueString("EnableBanner", "false") == "true";
	CanIapByRemote = GetRemoteValueString("CanIapByRemote", "true") == "true";
	CanAdsByRemote = GetRemoteValueString("CanAdsByRemote", "true") == "true";
	world->KeepAcrossScenes(object);
	isInitFinish = true;
}

VTApplication::Channel VTApplication::GetChannel() {
	std::string name = Ask<std::string>("GetChannel");
	for (char& c : name) c = char(std::tolower(static_cast<unsigned char>(c)));
	return FromText<Channel>(name).value_or(Channel::unknown);
}
std::string VTApplication::GetRemoteValueString(const std::string& key, const std::string& defaultValue) {
	std::string value = Ask<std::string>("GetRemoteValueString", {}, key);
	return value.empty() ? defaultValue : value;
}

bool VTApplication::CanTapticImpact() const { return Preferences::GetInt("is_vibrate_on", 1) == 1; }
void VTApplication::ChangeTapticImpact(bool enable) { Preferences::SetInt("is_vibrate_on", enable); }
void VTApplication::TapticImpact(TapticImpactType strength) {
	if (CanTapticImpact()) Call("TapticImpact", int(strength));
}

bool VTApplication::AdsDisable() const { return Preferences::GetInt("[AdsDisable]") != 0; }
void VTApplication::DisableAds() {
	Preferences::SetInt("[AdsDisable]", 1);
	HideBanner();
}
void VTApplication::ShowBanner(bool isTop, const std::string& tag) {
	if (!AdsDisable() && CanAdsByRemote && CanShowBannerRemote) Call("ShowBanner", isTop, tag);
}
void VTApplication::ShowBannerNoRemote(bool isTop) {
	if (!AdsDisable() && CanAdsByRemote) Call("ShowBanner", isTop, std::string("Banner"));
}

void VTApplication::AnalyticsCustom(
    const std::string& eventName, const std::vector<std::pair<std::string, std::string>>& parameters) {
	std::string text;
	for (auto& [name, value] : parameters) text += (text.empty() ? "" : ",") + name + "," + value;
	Call("AnalyticsCustom", eventName, text);
}
