/*
 * Sells random talents for cards and shows the owned and locked ones as cells. A click pays,
 * draws, raises the level and saves at once; LevelUpTween then only acts out a result that is
 * already settled. While it runs, isRolling_ turns down further clicks, and at its end
 * TalentChoose presents the drawn talent. The home button's dot uses the same price and count
 * helpers as the panel.
 */
#include "game/skills/panels/TalentPanel.h"

#include "engine/anim/Animator.h"
#include "engine/ui/UiSystem.h"
#include "engine/ui/Widgets.h"
#include "game/core/save/GamePlayerPrefs.h"
#include "game/core/sound/Sound2D.h"
#include "game/core/util/Numbers.h"
#include "game/core/util/TavroUtils.h"
#include "game/data/CanPay.h"
#include "game/data/GameConfig.h"
#include "game/flow/rules/StageControl.h"
#include "game/skills/rules/TalentManager.h"
#include "game/ui/widgets/FlyTipPanel.h"
#include "game/ui/widgets/PriceTint.h"
#include "game/ui/widgets/PropertyTipDialog.h"

using GameConstant::ResType;
using TavroUtils::GetString;

REGISTER_COMPONENT(TalentItem)
REGISTER_COMPONENT(TalentChoose)
REGISTER_COMPONENT(TalentPanel)
REGISTER_COMPONENT(TalentBtn)
REGISTER_COMPONENT(TalentBtnUnlock)

static constexpr int LightJumps = 10;
static constexpr float FirstWait = 0.01f, LongerByJump = 0.02f; // s
static constexpr float SettleTime = 0.5f, GrowTime = 0.5f; // s

// The price goes by the talents held so far, so it has to be asked before a draw is added.
static int NextTalentPrice() { return TalentManager::GetPrice(TalentManager::Instance()->GetTalentCount()); }
static bool CanPayTalent() { return CanPay(ResType::Card, NextTalentPrice()); }
static bool IsTalentLeft() {
	return TalentManager::Instance()->GetTalentCount() < TalentManager::Instance()->GetMaxTalentCount();
}
static std::string TalentText(const StringTemplate::Row& text) { return text ? text->text : ""; }

// ---- TalentItem

void TalentItem::OnCreate() { btn_self->onClick.Add(this, &TalentItem::OnClickSelf); }

void TalentItem::LoadData(TalentUnlockTemplate::Row row) {
	talent_ = std::move(row);
	std::string icon = "UI/Texture/UITexture/talent/icon_", grade = talent_->HighGrade ? "2" : "1";
	img_Icon->SetPicture(icon + ToText(talent_->en_TalentType));
	img_Lock->SetPicture(icon + "unknown" + grade);
	img_Bg->SetPicture(icon + "talentbg" + grade);
	UpdateData();
}

void TalentItem::UpdateData() {
	if (!talent_) return;
	talent_ = TalentUnlockTemplate::Tem(talent_->key); // in today's language
	int level = TalentManager::GetLevel(talent_->en_TalentType);
	go_lock->SetActive(level <= 0);
	go_unlock->SetActive(level > 0);
	tx_name->SetText(level > 0 ? TalentText(talent_->Name) : GetString("@Talenttips:Locked"));
	tx_level->SetText(FillText(GetString("@talent:txlevel"), {level}));
}

void TalentItem::TweenUpdateData() { an_self->SetTrigger("t_play"); }

// Needs a loaded row. The value is that of the present level, so after a draw the text already
// shows the gain.
std::string TalentItem::Description() const {
	return FillText(TalentText(talent_->Tips), {FormatValue(talent_->Unit, TalentManager::GetValue(talent_->en_TalentType))});
}

void TalentItem::OnClickSelf() {
	// A locked cell stays silent, so that a click doesn't give away what it hides.
	if (!talent_ || TalentManager::GetLevel(talent_->en_TalentType) <= 0) return;
	PropertyTipDialog::ShowTipForTalent(Description(), TalentText(talent_->Name), object->Position());
}

// ---- TalentChoose

void TalentChoose::UpdateShow(TalentUnlockTemplate::Row row) {
	Show();
	// Has to come before Description, which reads the row loaded here.
	talentItem->LoadData(std::move(row));
	tx_data->SetText(talentItem->Description());
}
void TalentChoose::OnClose() { world->Get<UiSystem>().RestAfterKey(); } // the next level has the focus now

// ---- TalentPanel

void TalentPanel::OnCreate() {
	btn_levelUp->onClick.Add(this, &TalentPanel::OnClickLevelUp);
	for (auto& row : TalentUnlockTemplate::Dic()) {
		// The item in the scene serves as the pattern, and its copies go under the same parent.
		// Each is switched on in case the pattern itself is off.
		SceneObject* cell = world->Instantiate(*talentItem->object, {.parent = talentItem->object->Parent()});
		cell->SetActive(true);
		cells_.push_back(cell->GetComponent<TalentItem>());
		cells_.back()->LoadData(row);
	}
}

void TalentPanel::OnEnable() {
	// A roll that never came to its end would leave this set and the button deaf. The drawn level
	// isn't lost, as it was saved before the roll began.
	isRolling_ = false;
	Light(nullptr);
	UpdateData();
}

void TalentPanel::UpdateData() {
	tx_count->SetText(FillText(GetString("@talent:tx_count"), {TalentManager::Instance()->GetTalentCount()}));
	for (auto& cell : cells_) cell->UpdateData();
	ShowPrice(*tx_price, ResType::Card, NextTalentPrice());
	btn_levelUp->object->SetActive(IsTalentLeft());
	go_MaxLevel->SetActive(!IsTalentLeft());
	// OnClickLevelUp hides the way back for the roll, and this returns it.
	btn_back->object->SetActive(true);
}

void TalentPanel::OnClickLevelUp() {
	if (isRolling_ || !IsTalentLeft()) return;
	if (!CanPayTalent()) return FlyTipPanel::ShowFlyTip(ShortageOf(ResType::Card, "Tip:crystals"));
	GameData::Instance()->UseResourceByType(ResType::Card, NextTalentPrice());
	TalentType drawn = TalentManager::Instance()->GetTalentLevelAdd();
	TalentManager::Instance()->AddTalentLevel(drawn);
	// Saving before the show begins means that leaving during it neither undoes the draw nor
	// returns the cards.
	GamePlayerPrefs::SaveImmediate();
	isRolling_ = true;
	btn_levelUp->object->SetActive(false);
	btn_back->object->SetActive(false);
	Run(LevelUpTween(drawn));
}

Task TalentPanel::LevelUpTween(TalentType drawn) {
	Ref<TalentItem> lit;
	// With a single cell no pick could differ from the lit one after the first jump, and the loop
	// would never end.
	for (int jumps = 0; jumps < LightJumps && cells_.size() > 1;) {
		if (TalentItem* next = world->random.Pick(cells_); next != lit.Get()) {
			Light(lit = next);
			Sound2D::PlayEffect("Audio/UI/count");
			jumps++;
		}
		// The light slows down from 0.03 s after the first jump to 0.21 s after the tenth, 1.2 s
		// in all. Picking the lit cell again adds a wait but no jump.
		co_await Seconds(FirstWait + LongerByJump * float(jumps));
	}
	for (auto& cell : cells_)
		if (cell->Talent()->en_TalentType == drawn) lit = cell;
	// The last jump goes to the drawn talent, wherever the random ones ended.
	Light(lit);
	co_await Seconds(SettleTime);
	if (lit) lit->TweenUpdateData();
	Sound2D::PlayEffect("Audio/UI/powerup");
	// The cells show the new level only from here on. The buttons come back too, which Select
	// needs, but clicks for another draw are refused until isRolling_ is cleared.
	UpdateData();
	if (IsTalentLeft()) btn_levelUp->Select(); // it lost the focus while it was hidden
	co_await Seconds(GrowTime);
	if (lit) talentChoose->UpdateShow(lit->Talent());
	Light(nullptr);
	isRolling_ = false;
}

void TalentPanel::Light(const TalentItem* cell) {
	// No cell equals null, so Light(nullptr) puts out all of them.
	for (auto& each : cells_) each->SetLight(each.Get() == cell);
}

// ---- At home

void TalentBtn::OnStart() {
	OnResUpdate();
	// Asking again at a steady pace keeps the dot right after cards are gained or spent, without
	// listening for events.
	world->tweens.Every(this, 1, [this] { OnResUpdate(); });
}
void TalentBtn::OnResUpdate() { go_RedDot->SetActive(CanPayTalent() && IsTalentLeft()); }

void TalentBtnUnlock::OnStart() {
	// Decided once, at the start; reaching exactly the configured level is enough.
	object->SetActive(StageControl::GetMaxUnlockStageLevel() >= GameConfig::Instance()->i_TalentButtonShowLevel);
}
