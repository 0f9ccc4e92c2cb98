/*
 * Connects buttons to services of the device, which they reach through the application bridge. At
 * start a ServiceBtn hooks the Button beside it, then shows or hides its object by what IsWanted
 * answers; a click has to pass CanClick before OnClick receives the bridge. The chat group's
 * button follows the same path, but asks IsWanted again when the language changes. ShareBtn stands
 * apart: it hands the share to GameManager and pays only once a success is reported back.
 */
#include "game/store/panels/ServiceButtons.h"

#include "engine/core/Web.h"
#include "engine/ui/Widgets.h"
#include "game/core/EventManager.h"
#include "game/core/GameApplication.h"
#include "game/core/GameManager.h"
#include "game/core/util/TavroUtils.h"
#include "game/core/util/VTUtils.h"
#include "game/data/GameData.h"
#include "game/data/tables/StringTemplate.h"
#include "game/ui/widgets/DialogPanel.h"
#include "game/ui/widgets/FlyTipPanel.h"
#include "game/ui/widgets/ResFlyTip.h"
#include "game/ui/widgets/UiHelpers.h"

REGISTER_COMPONENT(ServiceBtn)
REGISTER_COMPONENT(BtnPrivacy)
REGISTER_COMPONENT(BtnService)
REGISTER_COMPONENT(BtnFeedback)
REGISTER_COMPONENT(BtnAntiAddction)
REGISTER_COMPONENT(BtnLogout)
REGISTER_COMPONENT(PrivacyBtn)
REGISTER_COMPONENT(LogoutBtn)
REGISTER_COMPONENT(BtnQQGroup)
REGISTER_COMPONENT(ShareBtn)
REGISTER_DATA_ASSET(GroupLink)

constexpr float ServiceClickPause = 0.5f; // real s
constexpr int CardsForSharing = 50;

void ServiceBtn::OnStart() {
	if (auto* button = GetComponent<Button>())
		button->onClick.Add(this, [this] {
			if (CanClick()) OnClick(*GameApplication::Instance());
		});
	Refresh();
}
void ServiceBtn::Refresh() { object->SetActive(IsWanted(*GameApplication::Instance())); }
// Buttons without an override share this one name, while logout, chat group and sharing each pass
// a name of their own.
bool ServiceBtn::CanClick() const { return VTUtils::CanClick("click", ServiceClickPause); }

bool LogoutBtn::CanClick() const { return TavroUtils::CanClick("logout", ServiceClickPause); }
void LogoutBtn::OnClick(VTApplication&) {
	DialogPanel::ShowDialog(
	    StringTemplate::TextOf("Service:Warning"), StringTemplate::TextOf("Service:DeleteQuestion"),
	    [] { GameApplication::Instance()->ShowLogout(); }, true);
}

// ---- The chat group

std::string GroupLink::Address() const {
	// A host that encoding would alter, such as one with a space in it, counts as no host, because
	// it goes into the address as it stands.
	if (host.empty() || EncodedForAddress(host) != host || groupKey.empty() || authKey.empty()) return "";
	return "https://" + host + "/cgi-bin/qm/qr?k=" + EncodedForAddress(groupKey) +
	    "&jump_from=webapi&authKey=" + EncodedForAddress(authKey);
}
static std::string GroupAddress() { return OneAsset<GroupLink>("settings/GroupLink").Address(); }

void BtnQQGroup::OnStart() {
	EventManager::StartListening(GameConstant::EVENT_SYSTEM_LANGUAGECHANGE, this, [this] { Refresh(); });
	ServiceBtn::OnStart();
}
// An incomplete asset gives an empty address, so the button stays hidden instead of opening a
// broken page.
bool BtnQQGroup::IsWanted(VTApplication&) const { return VTUtils::GetLanguage() == "chinese" && !GroupAddress().empty(); }
bool BtnQQGroup::CanClick() const { return TavroUtils::CanClick("qq", ServiceClickPause); }
void BtnQQGroup::OnClick(VTApplication&) { OpenInBrowser(GroupAddress()); }

// ---- Sharing

void ShareBtn::OnCreate() {
	if (auto* button = GetComponent<Button>()) button->onClick.Add(this, &ShareBtn::OnShareClick);
}
void ShareBtn::OnShareClick() {
	if (!TavroUtils::CanClick("share", ServiceClickPause)) return;
	// The answer may arrive after the button is gone. The Ref is then empty, and neither the cards
	// nor a message are given.
	GameManager::Instance()->ShareRecord([self = Ref<ShareBtn>(this)](bool shared) {
		if (self) self->OnShareResult(shared);
	});
}
void ShareBtn::OnShareResult(bool shared) {
	if (!shared) return FlyTipPanel::ShowFlyTip(StringTemplate::TextOf("Service:ShareFailed"));
	GameData::Instance()->AddResourceByType(GameConstant::ResType::Card, CardsForSharing);
	ResFlyTipBig::AddResTip(GameConstant::ResType::Card, CardsForSharing);
	// Hidden after the payment, so that the same run can't be shared for cards again.
	Ui::Show(shareBtnGo, false);
}
