/*
 * Sells lasting strength: single attribute levels and slime levels for coins, and the promotion
 * into the next rank for sugar. Each price comes from the template of the level about to be
 * bought, and a missing template means that the top is reached. LevelUpPanel sells plain levels
 * and hands over to PromotePanel when the next one is a promotion; that panel buys it, refreshes
 * LevelUpPanel and spawns PromoteNotice. The notice compares the current level with the one
 * before, so the level must be raised before it is shown. Buttons repaint on EVENT_RESOURCE_UPDATE
 * and once more after their own sale.
 */
#include "game/run/panels/LevelUpPanels.h"

#include "engine/anim/Animator.h"
#include "engine/ui/Widgets.h"
#include "game/actors/PlayerContainer.h"
#include "game/actors/PropHolder.h"
#include "game/actors/QuibPlayer.h"
#include "game/actors/rules/PlayerPropManager.h"
#include "game/core/EventManager.h"
#include "game/core/GameManager.h"
#include "game/core/sound/Sound2D.h"
#include "game/core/util/Numbers.h"
#include "game/core/util/TavroUtils.h"
#include "game/data/CanPay.h"
#include "game/effects/PlaceEffect.h"
#include "game/flow/rooms/LevelPart.h"
#include "game/flow/rules/StageControl.h"
#include "game/missions/rules/DailyTaskManager.h"
#include "game/ui/widgets/PriceTint.h"
#include "game/ui/widgets/UiHelpers.h"

using namespace GameConstant;

REGISTER_COMPONENT(PropLevelUpPanel)
REGISTER_COMPONENT(PropLevelBtn)
REGISTER_COMPONENT(LevelUpPanel)
REGISTER_COMPONENT(PromotePanel)
REGISTER_COMPONENT(PromoteNotice)
REGISTER_COMPONENT(UpgradeTriggerUI)

namespace {
constexpr int LongestRank = 30; // levels

/// The last level of the rank that `level` is in; that level itself when no promotion follows.
int EndOfRank(int level) {
	// Looks one level ahead each time. From level 7, with the promotion at level 10, it tries 8, 9
	// and 10 and returns 9; from 9 it returns 9 at once. A promotion more than LongestRank levels
	// ahead is not found.
	for (int last = level; last < level + LongestRank; last++) {
		auto next = PlayerLevelUpTemplate::Tem(last + 1);
		// Past the last template there is nothing to find, so the caller gets its own level back.
		if (!next) break;
		if (next->evolve) return last;
	}
	return level;
}

/// False, with the toast `lackKey`, when the player can't pay.
bool BuySlimeLevel(int level, ResType currency, int price, const char* lackKey) {
	GameData& data = *GameData::Instance();
	if (!CanPay(currency, price)) {
		// CanClick limits only the toast; the purchase is refused either way.
		if (TavroUtils::CanClick(lackKey, 1)) FlyTipPanel::ShowFlyTip(ShortageOf(currency, lackKey));
		return false;
	}
	// Whatever reacts to the payment itself still reads the old level, so callers refresh their
	// texts after this function returns.
	data.UseResourceByType(currency, price);
	data.SetSlimeLevel(level);
	Sound2D::PlayEffect("Audio/UI/powerup");
	EventManager::TriggerEvent(EVENT_PROP_LEVEL_UP);
	GameData::EngineAnalyticsCustom("playerLevel", {{"level", std::to_string(data.GetSlimeLevel())}});
	DailyTaskManager::TaskFireOnce(DailyTaskName::UpgradePlayer);
	return true;
}

QuibPlayer* SlimeToLevel() {
	auto* party = PlayerContainer::Instance();
	return party ? party->MasterPlayer.Get() : nullptr;
}

// `bonus` is a share: 0.25 multiplies the attack by 1.25. Without a slime the result is 0.
int SlimeAttackWith(float bonus) {
	QuibPlayer* slime = SlimeToLevel();
	return slime ? CeilMul(slime->propHolder->GetPropValueF(PropType::AttackDamage, 1, 0), bonus + 1) : 0;
}

void HideGuideAbove(const SceneObject& part) {
	if (auto* panel = part.GetInParents<PropLevelUpPanel>()) panel->HideGuide();
}
} // namespace

// ---- Attributes

void PropLevelUpPanel::OnCreate() {
	EventManager::StartListening(EVENT_LEVELPART_ACTIVE, this, &PropLevelUpPanel::ActiveLevelPart);
}

/// It stays behind with its room. The next one may wake, and show it again, before the loading ends.
void PropLevelUpPanel::OnUpdate(float) {
	// The exchange stores the new state and yields the old one, so Hide runs only in the frame in
	// which loading begins. Hiding throughout the loading would undo a show by the next room.
	bool isLoading = GameManager::IsStageLoading();
	if (!std::exchange(wasLoading_, isLoading) && isLoading) Hide();
}

void PropLevelUpPanel::ActiveLevelPart() {
	// With no current room the panel hides, and so it does in the start part, even if that is a
	// rest part.
	LevelPart* room = StageControl::CurrentLevelPart();
	room && room->IsRestPart && room->partType != LevelPart::PartType::StartPart ? ShowByActiveLevel() : Hide();
}

void PropLevelUpPanel::ShowByActiveLevel() {
	if (GameData::Instance()->IsGameProcessFinish(Process_FinishFirstLevelPart)) ShowByTrigger();
}

void PropLevelUpPanel::ShowByTrigger() {
	content->SetActive(true);
	animator->SetBool("Show", true);
}

// Only clears the flag. The content stays on until OnHideEnd, so that the way out can still be
// seen.
void PropLevelUpPanel::Hide() { animator->SetBool("Show", false); }

// Reads the flag instead of simply switching off: if the panel was shown again while it was
// leaving, "Show" is true and the content stays.
void PropLevelUpPanel::OnHideEnd() { content->SetActive(animator->GetBool("Show")); }

void PropLevelUpPanel::ShowGuide() {
	// The flag is not reset by HideGuide, so later calls do nothing for the life of this panel.
	if (!std::exchange(isShowGuide_, true)) animator->SetBool("GuideShow", true);
}

void PropLevelUpPanel::HideGuide() { animator->SetBool("GuideShow", false); }

void PropLevelBtn::OnCreate() {
	EventManager::StartListening(EVENT_RESOURCE_UPDATE, this, &PropLevelBtn::RefreshState);
	RefreshState();
}

void PropLevelBtn::RefreshState() {
	PlayerPropManager& props = *PlayerPropManager::Instance();
	auto next = props.GetNextLevelPropTem(propType);
	// At the top level `next` is null: this is false, the price reads "-", the mask is on and the
	// red dot off.
	bool isAffordable = next && CanPay(ResType::Coin, next->price);
	Ui::SetText(
	    nameText, [this, gain = props.GetNextLevelGain(propType)] { return gain > 0 ? Name() + " +" + GainText(gain) : Name(); });
	levelText->SetText(next ? "Lv." + std::to_string(props.GetCurrentPropLevel(propType)) : "Lv.Max");
	priceText->SetText(next ? std::to_string(next->price) : "-");
	TintPrice(*priceText, isAffordable);
	// Stays clickable when the price is too high, so that OnPropClick can answer with the toast.
	btn->SetInteractable(bool(next));
	maskGo->SetActive(!isAffordable);
	redDotGo->SetActive(isAffordable);
}

void PropLevelBtn::OnPropClick() {
	// The key is the attribute's own name, so a click on one attribute does not hold up another.
	if (!TavroUtils::CanClick(ToText(propType), 0.2f)) return;
	auto next = PlayerPropManager::Instance()->GetNextLevelPropTem(propType);
	if (!next || !CanPay(ResType::Coin, next->price)) return FlyTipPanel::ShowFlyTip(ShortageOf(ResType::Coin, "Tip:coins"));
	GameData::Instance()->UseResourceByType(ResType::Coin, next->price);
	// PropLevelUp returns what was gained, which the tip then shows. RefreshState must follow it
	// to offer the level after this one.
	ShowGain(PlayerPropManager::Instance()->PropLevelUp(propType));
	Sound2D::PlayEffect("Audio/UI/powerup");
	HideGuideAbove(*object);
	RefreshState();
	if (auto* animator = GetComponent<Animator>()) animator->SetTrigger("LevelUp");
}

std::string PropLevelBtn::Name() const {
	// Every attribute but DamageBonus is named as health, and GainText shows it as a plain number.
	// Another attribute needs its own case in both.
	return StringTemplate::TextOf(propType == PropType::DamageBonus ? "PropUpTip:Attack" : "PropUpTip:MaxHp");
}
std::string PropLevelBtn::GainText(float gained) const {
	return propType == PropType::DamageBonus ? PercentText(gained) : NumberText(gained);
}
void PropLevelBtn::ShowGain(float gained) {
	SceneObject* tip = propUpTipGo ? world->Instantiate(*propUpTipGo, {.parent = object}) : nullptr;
	if (!tip) return;
	Ui::SetText(TavroUtils::FindComponent<Text>(*tip, "PropUpTip:name"), Name());
	Ui::SetText(TavroUtils::FindComponent<Text>(*tip, "value"), GainText(gained));
}

// ---- The slime's level

void LevelUpPanel::OnCreate() { EventManager::StartListening(EVENT_RESOURCE_UPDATE, this, &LevelUpPanel::ShowOffer); }

int LevelUpPanel::GetEvolveLevel() { return EndOfRank(GameData::Instance()->GetSlimeLevel()); }

void LevelUpPanel::RefreshData() {
	PlayerPropManager& props = *PlayerPropManager::Instance();
	const GameData& data = *GameData::Instance();
	hpText->SetText(TavroUtils::GetNumberString(int(props.GetCurrentProp(PropType::Hp)), 2));
	atkText->SetText(TavroUtils::GetNumberString(SlimeAttackWith(props.GetCurrentProp(PropType::DamageBonus)), 2));
	// Gives for instance "7/9", which then fills the one placeholder of the translated text.
	std::string rank = FillText("{0}/{1}", {data.GetSlimeLevel(), GetEvolveLevel()});
	levelText->SetText(FillText(StringTemplate::TextOf("PropLevelUpPanel:PlayerLevel"), {rank}));
	Ui::SetIcon(skinImage, GameData::SkinIconPath(data.GetSlimeSkinNo()), "UI/Icons/Slime");
	ShowOffer();
}

void LevelUpPanel::ShowOffer() {
	// One button at most is on: buying for a plain level, promotion for an evolving one, neither
	// at the top, where the price text keeps its last value.
	auto next = PlayerLevelUpTemplate::Tem(GameData::Instance()->GetSlimeLevel() + 1);
	buyBtn->SetActive(next && !next->evolve);
	evolveBtn->SetActive(next && next->evolve);
	promoteRedDot->SetActive(next && next->evolve && CanPay(ResType::Sugar, next->sugar));
	if (next) ShowPrice(*priceText, ResType::Coin, next->price);
}

void LevelUpPanel::OnBuyClick() {
	int level = GameData::Instance()->GetSlimeLevel() + 1;
	auto next = PlayerLevelUpTemplate::Tem(level);
	// The purchase stands last in the condition, so no coins go when the top is reached or a
	// promotion is due.
	if (!next || next->evolve || !BuySlimeLevel(level, ResType::Coin, next->price, "Tip:coins")) return;
	RefreshData();
	HideGuideAbove(*object);
}

void LevelUpPanel::OnEvolveClick() { promotePanel->ShowAt(GetEvolveLevel()); }

void PromotePanel::ShowAt(int currentLevel) {
	// Called with 9, it offers level 10. If the promotion after that is at 20, the new maximum
	// shown is 19; if none follows, it is 10 itself.
	auto promotion = PlayerLevelUpTemplate::Tem(currentLevel + 1);
	if (!promotion) return;
	// Level and price are kept, so that OnEvolveClick sells exactly what was shown.
	level_ = currentLevel;
	evolvePrice_ = promotion->sugar;
	currentMaxLevelText->SetText(std::to_string(currentLevel));
	nextMaxLevelText->SetText(std::to_string(EndOfRank(currentLevel + 1)));
	ShowPrice(*sugarPriceText, ResType::Sugar, evolvePrice_);
	Show();
}

void PromotePanel::OnEvolveClick() {
	// Tested in this order, a click on a panel that isn't open never reaches the payment.
	if (!IsOpen() || !BuySlimeLevel(level_ + 1, ResType::Sugar, evolvePrice_, "Tip:sugar")) return;
	if (levelUpPanel) levelUpPanel->RefreshData();
	PromoteNotice::ShowPromoteNotice();
	if (QuibPlayer* slime = SlimeToLevel()) PlaceEffect("Effect/Prefabs/stageSuccess_firework", slime->object->Position());
	Close();
}

void PromoteNotice::ShowPromoteNotice() {
	Ui::Spawn<PromoteNotice>("UI/PromoteNotice", Ui::CanvasTop(), [](PromoteNotice& notice) { notice.Show(); });
}

void PromoteNotice::Show() {
	int level = GameData::Instance()->GetSlimeLevel();
	auto at = [](PropType type, int propLevel) { return PlayerPropManager::Instance()->GetPropByLevel(type, propLevel); };
	auto gain = [](int amount) { return "<color=#00ff00>+" + TavroUtils::GetNumberString(amount, 2) + "</color>"; };
	// Subtracts two finished attack values, as the panel shows them. With a base of 100 and a
	// bonus rising from 0.25 to 0.5, that is 150 - 125 = 25.
	atkText->SetText(
	    gain(SlimeAttackWith(at(PropType::DamageBonus, level)) - SlimeAttackWith(at(PropType::DamageBonus, level - 1))));
	// Each value is cut to a whole number before subtracting, as in RefreshData: 110.6 and 100.9
	// give 10, not 9.
	hpText->SetText(gain(int(at(PropType::Hp, level)) - int(at(PropType::Hp, level - 1))));
}

void UpgradeTriggerUI::Show() { animator->SetBool("Show", true); }
void UpgradeTriggerUI::Hide() { animator->SetBool("Show", false); }
