/*
 * Counters show an amount as text and follow changes through events, ResPanel sends icons to them,
 * and ResItem pays out one reward. ResUI sets the course: an event only marks the counter dirty,
 * and the late update writes it. Its subclasses replace where the amount comes from, and TempResUI
 * also the event and the rule for hiding. GoldUI stands apart, following the game manager's coins
 * and counting up to a gain by a tween.
 */
#include "game/ui/widgets/ResCounters.h"

#include "engine/ui/Layout.h"
#include "game/core/EventManager.h"
#include "game/core/GameManager.h"
#include "game/data/GameData.h"
#include "game/data/Gotcha.h"
#include "game/data/TokenConfig.h"
#include "game/farm/rules/SkinDataConfigSO.h"
#include "game/flow/rules/EndlessGameData.h"
#include "game/ui/widgets/ResLook.h"
#include "game/ui/widgets/UiHelpers.h"

using namespace GameConstant;

REGISTER_COMPONENT(ResUI)
REGISTER_COMPONENT(TempResUI)
REGISTER_COMPONENT(ResUIToken)
REGISTER_COMPONENT(GoldUI)
REGISTER_COMPONENT(ResPanel)
REGISTER_COMPONENT(ResItem)

static constexpr int MostIcons = 50;
static constexpr float CounterBow = 200; // units
static constexpr float CountUpTime = 1; // s

// ---- Counters

void ResUI::OnCreate() {
	// The check is made once, at creation, and a counter hidden here never starts listening.
	if (IsHidden()) return object->SetActive(false);
	Listen();
	UpdateRes();
}
void ResUI::OnLateUpdate(float) {
	if (std::exchange(isDirty_, false)) UpdateRes();
}
void ResUI::UpdateRes() { Ui::SetText(mNumberText, std::to_string(Amount())); }
Vec3 ResUI::GetResPos() const { return (mNumberText ? mNumberText->object : object)->Position(); }

int ResUI::Amount() const { return GameData::Instance()->GetResourceByType(resType); }
bool ResUI::IsHidden() const {
	return ResLook::IsUnused(resType) || (resType == ResType::Drug && EndlessGameData::Instance().GetFinishAllCount() == 0);
}
void ResUI::Listen() {
	EventManager::StartListening(EVENT_RESOURCE_UPDATE_BYTYPE, this, [this](ResType changed) {
		if (changed == resType) MarkDirty();
	});
}

int TempResUI::Amount() const { return GameData::Instance()->GetTempResByType(resType); }
bool TempResUI::IsHidden() const { return ResLook::IsUnused(resType); }
// Which resource changed isn't looked at, so each of these counters is written anew on this event.
void TempResUI::Listen() { EventManager::StartListening(EVENT_TEMP_RESOURCE_UPDATE, this, &TempResUI::MarkDirty); }

int ResUIToken::Amount() const { return ResUI::Amount() + TokenGameData::GetTempToken(); }

void GoldUI::OnCreate() {
	SetCoinText(GameManager::Instance()->GetCurrentCoin());
	GameManager::Instance()->OnCoinChange.Add(this, &GoldUI::OnCoinChange);
}
void GoldUI::OnCoinChange(bool isSmooth) {
	// Counting starts from the number on show, not from the last total. If a count from 100 to 200
	// is at 150 when the coins rise to 300, it goes on from 150.
	int before = curTextNum_, coin = GameManager::Instance()->GetCurrentCoin();
	// The running count must stop first, or it would go on writing over the new number.
	world->tweens.Kill(this);
	// A loss, or a change that isn't to be smooth, is written at once.
	if (coin < before || !isSmooth) return SetCoinText(coin);
	// The difference is multiplied as a double, so a large gain isn't rounded to float precision,
	// and at part 1 the text lands exactly on the coins.
	world->tweens.To(
	    this, 0, 1, CountUpTime, [=, this](float part) { SetCoinText(before + int(std::lround(double(coin - before) * part))); });
}
void GoldUI::SetCoinText(int coin) {
	curTextNum_ = coin;
	Ui::SetText(mCoinNumText, GameManager::Instance()->GetShowCoin(coin));
}

// ---- ResPanel

void ResPanel::ResFly(ResType resType, Vec3 startPos, int number) {
	auto counters = object->GetAllInChildren<ResUI>();
	auto counter = std::find_if(counters.begin(), counters.end(), [&](ResUI* c) { return c->resType == resType; });
	if (counter == counters.end()) return;
	// A resource without a flight of its own is logged, and coin icons fly to its counter instead.
	bool hasIcon = ResLook::Of(resType).fliesToCounter;
	if (!hasIcon) LogError("ResFly error " + ToText(resType));
	// The bow is given in units and scaled to the screen: at a world scale of 0.5, 200 becomes
	// 100.
	IconFlight flight{startPos, (*counter)->GetResPos(), CounterBow * object->WorldScale().x, 0.5f, 1};
	flight.Start(ResLook::Of(hasIcon ? resType : ResType::Coin).FlyingIcon(), object->Parent(), std::min(number, MostIcons));
}
void ResPanel::SetLayout(bool on) {
	if (auto* layout = GetComponent<Layout>()) layout->SetEnabled(on);
}

// ---- ResItem

void ResItem::InitByRes(ResType resType, int number) {
	type_ = resType;
	number_ = number;
	std::string digits = std::to_string(number);
	const ResLook& look = ResLook::Of(resType);
	// The picture from the template is remembered before the first icon replaces it, so a line
	// that is filled again can still go back to it.
	if (resIcon && otherIcon.empty()) otherIcon = resIcon->picture.Path();
	if (resType == ResType::Skin)
		Ui::SetIcon(resIcon, GameData::SkinIconPath(number), "UI/Icons/Skin");
	else if (resType == ResType::Wing)
		Ui::SetIcon(resIcon, SkinDataConfigSO::WingIconPath(number), "UI/Icons/Wing");
	else
		Ui::SetIcon(resIcon, look.IsOwn() ? look.Icon() : otherIcon);
	Ui::SetText(resNumber, "+" + digits);
	// For a skin or a wing the number is an id, which would read like an amount.
	if (resNumber) resNumber->object->SetActive(number != 0 && resType != ResType::Skin && resType != ResType::Wing);
}
void ResItem::Grant(ResType resType, int number) {
	GameData& data = *GameData::Instance();
	if (resType == ResType::Wing) {
		// The look is given and also unlocked under its own key, "wing3" for number 3.
		data.SetGiftWingSkin(number);
		GotchaGameData::Instance().UnlockGotcha("wing" + std::to_string(number));
	} else if (resType == ResType::Skin) {
		data.SetGiftSlimeSkin(number);
		GotchaGameData::Instance().UnlockGotcha("skin" + std::to_string(number));
	} else {
		data.AddResourceByType(resType, number);
	}
}
void ResItem::AddTheRes(int multi) {
	// Multiplying an id would give another look: with multi 3, an amount of 5 becomes 15, but skin
	// 5 stays skin 5.
	bool isLook = type_ == ResType::Wing || type_ == ResType::Skin;
	Grant(type_, isLook ? number_ : multi * number_);
}
void ResItem::AddTheResAndFly(int multi) {
	AddTheRes(multi);
	Fly(multi);
}
void ResItem::Fly(int multi) {
	if (resPanel) resPanel->ResFly(type_, object->Position(), multi * number_);
}
