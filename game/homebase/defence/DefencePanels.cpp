/*
 * Shows the towers' upgrade cards, sells the upgrades, and fills the stations' pop-ups. The cards
 * keep no level of their own but ask Defence for it at each redraw. A purchase runs from Buy,
 * which checks and takes the price, to TowerLevelUp, which saves the new level, has the defence
 * take it up and then redraws the whole panel. The slider pop-up marks on one bar where each
 * batch's boss comes, and shows the wave of the crazy stage.
 */
#include "game/homebase/defence/DefencePanels.h"

#include "engine/anim/Animator.h"
#include "engine/ui/Graphic.h"
#include "game/actors/rules/RoleTypeSO.h"
#include "game/core/EventManager.h"
#include "game/core/save/GamePlayerPrefs.h"
#include "game/core/sound/Sound2D.h"
#include "game/core/util/Numbers.h"
#include "game/core/util/TavroUtils.h"
#include "game/data/CanPay.h"
#include "game/data/GameConfig.h"
#include "game/data/GameData.h"
#include "game/data/tables/StringTemplate.h"
#include "game/homebase/defence/DefenceRules.h"
#include "game/homebase/defence/MainEnemyContainer.h"
#include "game/modes/city/CityPanels.h"
#include "game/modes/city/CrazyStageManager.h"
#include "game/ui/widgets/FlyTipPanel.h"
#include "game/ui/widgets/ResLook.h"
#include "game/ui/widgets/UiHelpers.h"

using GameConstant::ResType;

REGISTER_COMPONENT(MainEnemyUpgradeUI)
REGISTER_COMPONENT(MainEnemyUPgradesItem)
REGISTER_COMPONENT(StationPopup)
REGISTER_COMPONENT(MainEnemyUpgradeUITriggerUI)
REGISTER_COMPONENT(MainEnemySliderUITriggerUI)

static constexpr Color BeatenBoss{0.5f, 0.5f, 0.5f, 1};

// ---- The panel

void MainEnemyUpgradeUI::UpdateItem() {
	// One purchase can change what the other cards can afford, so they are all redrawn together.
	for (auto* card : object->GetAllInChildren<MainEnemyUPgradesItem>(true)) card->UpdateItem();
}

// Tells whether a tower still at level 1 can be paid for. Asking also has an effect: a tower above
// level 1 proves that the player has upgraded before, so both guide steps are marked as done.
bool MainEnemyUpgradeUI::CanGuide() {
	bool canPay = false;
	for (GradesType grade : AllOf<GradesType>()) {
		if (Defence::Level(grade) > 1) {
			Defence::SetDone(Defence::Guide_Upgrade);
			Defence::SetDone(Defence::Guide_GetAmmo);
		} else if (auto price = Defence::GetPrice(grade, 1); price && price->CanPay()) {
			canPay = true;
		}
	}
	return canPay;
}

// ---- Its cards

void MainEnemyUPgradesItem::UpdateItem() {
	int level = Defence::Level(gradesType), rank = Defence::Rank(level);
	// No price for the next step means that there is none, so the level is the highest.
	bool isTop = !Defence::GetPrice(gradesType, level);
	go_mask->SetActive(!Defence::IsUnlocked(gradesType));
	go_levelmaxTips->SetActive(isTop);
	go_StarLevel->SetActive(!isTop);
	for (size_t i = 0; i < lis_Stars.size(); i++) TavroUtils::SetActive(lis_Stars[i], int(i) < Defence::Stars(level));
	// The number goes into the key before the lookup: grade 0 asks for TOWER1. The rank text below
	// is looked up first and filled afterwards.
	tx_name->SetText(StringTemplate::TextOf(FillText("@MainEnemyUpgradeUI:TOWER{0}", {int(gradesType) + 1})));
	tx_level->SetText(isTop ? StringTemplate::TextOf("@MainEnemyUpgradeUI:LevelMax")
	                        : FillText(StringTemplate::TextOf("@MainEnemyUpgradeUI:Rank"), {rank + 1}));
	tx_gain->SetText(GainText(level, isTop));
	itemIcon->SetPicture(FillText("UI/Texture/UITexture/tower/icon_{0}{1}", {ToText(gradesType), rank}));
	ShowButton(level);
}

std::string MainEnemyUPgradesItem::GainText(int level, bool isTop) const {
	// Writes a figure and, below the top level, what the next level adds: 10 now and 12 next gives
	// 10 and a green +2. At the top it returns early, so no figure is asked for beyond the last
	// level.
	auto line = [&](const char* key, int (*figure)(GradesType, int)) {
		std::string text = FillText(StringTemplate::TextOf(key), {figure(gradesType, level)});
		return isTop
		    ? text
		    : FillText("{0} <color=#3f9b2f>+{1}</color>", {text, figure(gradesType, level + 1) - figure(gradesType, level)});
	};
	if (gradesType == GradesType::Bullet) return line("Defence:Carries", Defence::Capacity);
	return line("Defence:Damage", Defence::Damage) + "\n" + line("Defence:Holds", Defence::Capacity);
}

void MainEnemyUPgradesItem::ShowButton(int level) {
	auto price = Defence::GetPrice(gradesType, level);
	// Stays the choice when there is no price. Otherwise one of four replaces it, and the loop at
	// the end leaves just that one active.
	SceneObject* fitting = btn_BtnMaxLevel;
	if (price) {
		// With all its stars the tower goes up a rank next, which has its own pair of buttons. If
		// a rank takes 5 stars, a tower with 4 shows the plain pair and one with 5 the card pair.
		bool ranksUp = Defence::Stars(level) == GameConfig::Instance()->i_TowerUpgradeStar;
		fitting = price->CanPay() ? (ranksUp ? btn_BuyBtnCard : btn_BuyBtn) : (ranksUp ? btn_CantbuyCard : btn_Cantbuy);
		for (auto& text : priceTexts) text->SetText(std::to_string(price->amount));
		for (auto& icon : resTypeIconList) icon->SetPicture(ResLook::Of(price->type).Icon());
	}
	for (SceneObject* button : {btn_BuyBtn, btn_Cantbuy, btn_BuyBtnCard, btn_CantbuyCard, btn_BtnMaxLevel})
		button->SetActive(button == fitting);
}

void MainEnemyUPgradesItem::OnClickCantBuy() { FlyTipPanel::ShowFlyTip(ShortageOf(ResType::Screw, "Tip:screws")); }
void MainEnemyUPgradesItem::OnClickCantBuyCard() { FlyTipPanel::ShowFlyTip(ShortageOf(ResType::Sugar, "Tip:sugar")); }

void MainEnemyUPgradesItem::Buy(const char* tooDearTip) {
	auto price = Defence::GetPrice(gradesType, Defence::Level(gradesType));
	if (!price || !Defence::IsUnlocked(gradesType)) return;
	// The card may have been drawn when the player had more, so the means are checked again before
	// anything is taken, and a refusal redraws the card.
	if (!price->CanPay()) {
		FlyTipPanel::ShowFlyTip(ShortageOf(price->type, tooDearTip));
		return UpdateItem();
	}
	GameData::Instance()->UseResourceByType(price->type, price->amount);
	TowerLevelUp();
}

void MainEnemyUPgradesItem::TowerLevelUp() {
	int level = Defence::Level(gradesType) + 1;
	Defence::SetDone(Defence::Guide_Upgrade);
	// Saved before the defence and the cards are refreshed, because the cards ask for the level
	// again and would otherwise show the old one.
	GamePlayerPrefs::SetInt(Defence::LevelKey(gradesType), level);
	if (auto* defence = MainEnemyContainer::Instance()) defence->InitTowerLevel();
	GameData::EngineAnalyticsCustom("TowerUp", {{"level", std::to_string(level)}, {"type", ToText(gradesType)}});
	ps_levelup->Play("LevelUp");
	Sound2D::PlayEffect("Audio/UI/powerup");
	if (auto* panel = object->GetInParents<MainEnemyUpgradeUI>()) panel->UpdateItem();
	GameData::Instance()->CheckMainSceneTowerFull();
}

// ---- The stations' pop-ups

void StationPopup::Show() { animator->SetBool("Show", true); }
void StationPopup::Hide() { animator->SetBool("Show", false); }

void MainEnemyUpgradeUITriggerUI::OpenPanel() {
	if (auto* panel = SceneInstance<MainEnemyUpgradeUI>()) panel->Show();
}

void MainEnemySliderUITriggerUI::SetFill(float fill) { img_Fill->fill = fill; }

void MainEnemySliderUITriggerUI::UpdateKillEnemyPr(const std::vector<Batch>& batches, int maxCount, int passedCount) {
	// The list is emptied as the old marks are destroyed, so repeated calls don't pile up marks.
	for (auto& mark : std::exchange(marks_, {})) world->Destroy(mark);
	int kills = 0;
	for (const Batch& batch : batches) {
		kills += batch.kills;
		SceneObject* mark = world->Instantiate(*rect_BossModel, {rect_bg->object});
		mark->SetActive(true);
		// A mark stands at the kills summed up to its boss. Batches of 10, 20 and 30 with maxCount
		// 60 on a bar 600 wide give 100, 300 and 600. maxCount must not be 0.
		Rect::Of(*mark).SetPosition({rect_bg->Size().x * float(kills) / float(maxCount), 0});
		auto* face = TavroUtils::FindComponent<Image>(*mark, "boss");
		Ui::SetIcon(face, RoleTypeSO::CardIconPath(batch.boss), "UI/Icons/Attack");
		// With 30 kills passed, the bosses at 10 and 30 turn grey and the one at 60 keeps its
		// colour.
		if (face && passedCount >= kills) face->color = BeatenBoss;
		marks_.push_back(mark);
	}
	ShowWave();
}

void MainEnemySliderUITriggerUI::OnCreate() {
	// The wave text is put together in code, so a change of language has to set it again. The boss
	// marks hold no text from here and stay.
	EventManager::StartListening(GameConstant::EVENT_SYSTEM_LANGUAGECHANGE, this, &MainEnemySliderUITriggerUI::ShowWave);
}
void MainEnemySliderUITriggerUI::Show() {
	// The stage's level may have changed while the pop-up was hidden, so the text is renewed
	// before it appears.
	ShowWave();
	StationPopup::Show();
}
void MainEnemySliderUITriggerUI::ShowWave() {
	int level = CrazyStageManager::GetCurrentStageLevel();
	bonusGo->SetActive(level > 1); // there is none before the city's first win
	tx_Batch->SetText(FillText(StringTemplate::TextOf("@MainEnemy:Wave"), {level}));
	tx_GainRatio->SetText(CrazyStageGainRatio::RatioText(level));
}
