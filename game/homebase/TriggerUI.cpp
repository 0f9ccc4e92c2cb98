/*
 * Drives the pop-up that stands for one building mode at a time. Show stores the mode, its status
 * and its price, and ShowButtons picks the buttons from them; the click handlers read the same
 * stored values, so Show has to come first. A click ends in a scene change through EnterHomeMode,
 * in a payment with cards, in another panel or in a tip. A status event later swaps the waiting
 * buttons for the play button.
 */
#include "game/homebase/TriggerUI.h"

#include "engine/anim/Animator.h"
#include "engine/ui/UiSystem.h"
#include "engine/ui/Widgets.h"
#include "game/core/EventManager.h"
#include "game/core/GameApplication.h"
#include "game/core/scenes/SceneParts.h"
#include "game/core/sound/Sound2D.h"
#include "game/core/util/TavroUtils.h"
#include "game/data/CanPay.h"
#include "game/data/tables/StringTemplate.h"
#include "game/flow/panels/EndlessStagePanel.h"
#include "game/modes/survive/SurviveStageManager.h"
#include "game/modes/waves/PotatoManager.h"
#include "game/store/rules/AdManager.h"
#include "game/ui/widgets/FlyTipPanel.h"
#include "game/ui/widgets/LanguageAdapters.h"
#include "game/ui/widgets/PriceTint.h"
#include "game/ui/widgets/UiHelpers.h"

using namespace GameConstant;
using GameStatus = GameData::GameStatus;

REGISTER_COMPONENT(PlaceCard)
REGISTER_COMPONENT(TriggerUI)

static constexpr float PopupClickPause = 0.5f; // real s
static constexpr float ModeSoundDelay = 0.2f; // s; also the least time between two

namespace {
// A row without a scene can't be entered through EnterHomeMode, and one without a sound stays
// silent. Both still count as known modes, unlike a type that has no row.
struct HomeMode {
	GameType type;
	const char *scene = nullptr, *sound = nullptr;
};
} // namespace

/// Null for a mode that the pop-up has no button for.
static const HomeMode* FindHomeMode(GameType type) {
	using enum GameType;
	static constexpr HomeMode Modes[] = {{MainStage}, {EndlessStage}, {Potato, SCENE_POTATO},
	    {SurviveStage, SCENE_SURVIVESTAGE, "Audio/tankbase"}, {Sweeping, SCENE_PUSHRUBBISH, "Audio/cleanbase"},
	    {Clean, SCENE_CLEARRUBBISH, "Audio/holebase"}, {Race, SCENE_RACE, "Audio/carbase"},
	    {Merge, SCENE_MERGESCENE, "Audio/emergebase"}, {Shop, nullptr, "Audio/storebase"}};
	// The table is static, so the pointer stays valid and PlayModeSound may keep it for its
	// delayed call.
	auto found = std::ranges::find(Modes, type, &HomeMode::type);
	return found == std::end(Modes) ? nullptr : found;
}

static void EnterHomeMode(GameType type) {
	if (const HomeMode* mode = FindHomeMode(type); mode && mode->scene) LeaveForScene(mode->scene, SCENE_LOADINGSCENE, type);
}

/// Says so when there are too few.
static bool PayCardsAtHome(int cards) {
	// Checked before anything is taken, so a refusal costs nothing and the caller only has to stop
	// on false.
	if (!CanPay(ResType::Card, cards)) {
		FlyTipPanel::ShowFlyTip(ShortageOf(ResType::Card, "Tip:crystals"));
		return false;
	}
	GameData::Instance()->UseResourceByType(ResType::Card, cards);
	Sound2D::PlayEffect("Audio/buildsuccess");
	return true;
}

void PlaceCard::OnCreate() {
	for (Button* button : card->GetAllInChildren<Button>(true))
		button->onClick.Add(this, [this] { world->Get<UiSystem>().RestAfterKey(); }); // the panel's focus is on what it sells
}
void PlaceCard::Tell(const std::string& iconPath, std::string name, std::string desc) {
	Ui::SetIcon(icon, iconPath);
	nameText->SetText(std::move(name));
	descText->SetText(std::move(desc));
}

void TriggerUI::OnCreate() {
	// A click counts only while the pop-up is shown, and the pause is asked for after that.
	// Buttons with the same key share one pause: buying puts the fight button up at once, and a
	// second tap 0.3 s later is dropped instead of starting the mode.
	auto bind = [this](Button* button, const char* key, void (TriggerUI::*click)()) {
		button->onClick.Add(this, [this, key, click] {
			if (isShow_ && TavroUtils::CanClick(key, PopupClickPause)) (this->*click)();
		});
	};
	bind(fightBtn, "Play", &TriggerUI::OnFightClick);
	bind(waitBtn, "Play", &TriggerUI::OnWaitClick);
	bind(rewardBtn, "Reward", &TriggerUI::OnRewardClick);
	bind(buyBtn, "Play", &TriggerUI::OnBuyClick);
	bind(trainBtn, "Play", &TriggerUI::OnTrainClick);
	bind(shopBtn, "OnShopClick", &TriggerUI::OnShopClick);
	bind(upgradeBtn, "Play", &TriggerUI::OnUpgradeClick);
	easyFightBtn->onClick.Add(this, &TriggerUI::OnEasyFightClick);
	upgradePriceText->SetText(std::to_string(needCardNumber));
	EventManager::StartListening(EVENT_GAMESTATUS_CHANGE, this, &TriggerUI::OnStatusChange);
}

void TriggerUI::Show(GameType gameType, GameStatus gameStatus, int cardNumber) {
	isShow_ = true;
	// Stored first, because ShowButtons and PlayModeSound take the mode and the status from these
	// fields.
	gameType_ = gameType, gameStatus_ = gameStatus, cardNumber_ = cardNumber;
	ShowPrice(*diamondNumberText, ResType::Card, cardNumber);
	// A price of 0 shows the free text in place of the number, its icon and its label.
	Ui::ShowAll({diamondNumberText->object, diamondIconGo, unlockTextGo}, cardNumber != 0);
	freeUnlockTextGo->SetActive(cardNumber == 0);
	animator->SetBool("Show", true);
	CheckUpgradeStatus(gameType);
	ShowButtons();
	if (gameStatus == GameStatus::Unlocked)
		PlayModeSound();
	else if (gameStatus != GameStatus::Wait && gameStatus != GameStatus::Locked)
		LogError("gameStatus: " + ToText(gameStatus) + " " + ToText(gameType));
}

void TriggerUI::Hide() {
	// A second call finds the flag down and leaves the animator alone.
	if (std::exchange(isShow_, false)) animator->SetBool("Show", false);
}

void TriggerUI::CheckUpgradeStatus(GameType) { upgradeBtn->object->SetActive(false); }

void TriggerUI::ShowButtons() {
	// None unless the mode is unlocked, so each test below covers mode and status at once. For a
	// locked Potato it is None, which has no row: fight, easy and rank go off and only the buy
	// button comes on.
	GameType open = gameStatus_ == GameStatus::Unlocked ? gameType_ : GameType::None;
	fightBtn->object->SetActive(FindHomeMode(open) && open != GameType::Merge && open != GameType::Shop);
	fightBtn->object->GetInChildren<TextLanguageAdapter>(true)->SetKey(
	    open == GameType::EndlessStage ? "Village:Look" : "Village:Play");
	easyFightBtn->object->SetActive(open == GameType::Potato);
	rankBtn->object->SetActive(open == GameType::Potato && GameApplication::Instance()->EnableLeaderBoard());
	trainBtn->object->SetActive(open == GameType::Merge);
	shopBtn->object->SetActive(open == GameType::Shop);
	Ui::ShowAll({waitBtn->object, rewardBtn->object}, gameStatus_ == GameStatus::Wait);
	buyBtn->object->SetActive(gameStatus_ == GameStatus::Locked);
}

void TriggerUI::PlayModeSound() {
	const HomeMode* mode = FindHomeMode(gameType_);
	// Keeps quick repeats quiet: shown at 10.0 s and again at 10.1 s, the second call returns and
	// one sound plays at 10.2 s. The start value of -1 lets a first call at time 0 through.
	if (!mode || world->time.realNow - soundTriggerTime_ <= ModeSoundDelay) return;
	soundTriggerTime_ = world->time.realNow;
	if (mode->sound) world->After(this, ModeSoundDelay, [mode] { Sound2D::PlayEffect(mode->sound); });
}

void TriggerUI::OnFightClick() {
	// The endless mode has no scene in the table, so its way in is this panel.
	if (auto* towers = SceneInstance<EndlessStagePanel>(); towers && gameType_ == GameType::EndlessStage) return towers->Show();
	// Both Potato buttons lead to the same scene and differ only in this flag, so each writes it;
	// otherwise an earlier easy choice would stick.
	if (gameType_ == GameType::Potato) PotatoManager::Instance()->IsEasy = false;
	EnterHomeMode(gameType_);
}

void TriggerUI::OnEasyFightClick() {
	if (gameType_ != GameType::Potato) return;
	PotatoManager::Instance()->IsEasy = true;
	EnterHomeMode(gameType_);
}

void TriggerUI::OnWaitClick() { FlyTipPanel::ShowFlyTip(StringTemplate::TextOf("Tip:Battlefield")); }

void TriggerUI::OnRewardClick() {
	// The mode is copied into the callback, as the pop-up may show another building by the time
	// the advert ends.
	AdManager::Instance()->ShowIncentivizedAd("MiniGame_" + ToText(gameType_), [type = gameType_](bool watched) {
		if (!watched || type == GameType::Potato || type == GameType::Merge) return;
		if (type == GameType::SurviveStage) SurviveStageManager::Instance()->ForgetResult();
		EnterHomeMode(type);
	});
}

void TriggerUI::OnBuyClick() {
	if (!PayCardsAtHome(cardNumber_)) return;
	GameData::Instance()->UnlockGame(gameType_);
	// Shows itself again as unlocked, which swaps the buy button for those of the mode.
	// OnStatusChange can't interfere while the stored status is Locked.
	Show(gameType_, GameStatus::Unlocked, cardNumber_);
}

void TriggerUI::OnTrainClick() { EnterHomeMode(GameType::Merge); }

void TriggerUI::OnShopClick() { Ui::Show(shopUIGO, true); }

void TriggerUI::OnUpgradeClick() {
	if (!PayCardsAtHome(needCardNumber)) return;
	GameData& data = *GameData::Instance();
	data.SetMergeBuildingLevel(data.GetMergeBuildingLevel() + 1);
	upgradeBtn->object->SetActive(false);
	// Sent after the new level is stored, so that listeners read the raised one.
	EventManager::TriggerEvent(EVENT_BUILDING_LEVELUP);
}

void TriggerUI::OnStatusChange() {
	if (gameStatus_ != GameStatus::Wait || GameData::Instance()->GetGameStatus(gameType_) != GameStatus::Unlocked) return;
	Ui::ShowAll({waitBtn->object, rewardBtn->object}, false);
	fightBtn->object->SetActive(true);
}
