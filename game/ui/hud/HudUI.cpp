/*
 * Draws the bar that hangs over an actor, and rows of status effects. HudUI looks for its actor
 * once, follows it after each frame's updates, and removes its own object when the actor is gone.
 * Health, effects, time and charge are pushed in by calls. A player's bar is open from the start;
 * an enemy's is shut in OnStart and opens with damage or an effect. A health of 0 shuts either.
 */
#include "game/ui/hud/HudUI.h"

#include <algorithm>
#include <cmath>

#include "engine/anim/Animator.h"
#include "engine/render/Camera.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/Graphic.h"
#include "game/actors/ActorBase.h"
#include "game/core/GameManager.h"
#include "game/core/util/Numbers.h"
#include "game/core/util/TavroUtils.h"
#include "game/data/GameData.h"
#include "game/data/tables/StringTemplate.h"
#include "game/skills/debuffs/Debuff.h"
#include "game/ui/widgets/UiHelpers.h"

using namespace GameConstant;

REGISTER_COMPONENT(HudUI)
REGISTER_COMPONENT(DebuffUIPanel)

void DebuffUIPanel::RefreshDebuff(const std::vector<Debuff*>& debuffs) {
	object->SetActive(!debuffs.empty()); // most rows are empty, and cost nothing then
	// Icon i stands for debuff i; images left over go off, and debuffs beyond the last image are
	// not drawn. The number appears from a stack of 2 on.
	for (size_t i = 0; i < debuffImages.size(); i++) {
		bool used = i < debuffs.size();
		if (debuffImages[i]) {
			debuffImages[i]->object->SetActive(used);
			if (used)
				debuffImages[i]->SetPicture(
				    "UI/Texture/UITexture/skillshop/debuff_icon/icon_Debuff" + ToText(debuffs[i]->debuffType));
		}
		if (i >= debuffStacks.size() || !debuffStacks[i]) continue;
		bool stacked = used && debuffs[i]->currentStackCount > 1;
		debuffStacks[i]->object->SetActive(stacked);
		if (stacked) debuffStacks[i]->SetText(std::to_string(debuffs[i]->currentStackCount));
	}
}

void HudUI::OnCreate() { InitHudFirst(); }

void HudUI::InitHudFirst() {
	// Show calls this too, in case it comes before OnCreate. A second run would read savePosY_
	// from a bar that OnLateUpdate has already moved, and would undo SetHeight.
	if (isInit_) return;
	isInit_ = true;
	savePosY_ = object->LocalPosition().y;
	SceneObject* root = object->Parent() ? object->Parent() : object;
	actor_ = root->GetInChildren<ActorBase>(true);
	if (!actor_) return LogError(object->Path() + ": PropHolder null");
	userType_ = actor_->IsPlayer() ? UserType::Player : UserType::Enemy;
	if (GameData::CurrentGameType() == GameType::Race)
		if (SceneObject* combo = object->FindDeep("tx_combo")) {
			comboText_ = combo->GetComponent<Text>();
			comboAnimator_ = combo->GetComponent<Animator>();
		}
	if (mHpSubFillImage) mHpSubFillImage->object->SetActive(false);
}

void HudUI::OnStart() {
	if (!actor_) return;
	ShowFill();
	if (userType_ == UserType::Enemy) Hide();
}

void HudUI::OnLateUpdate(float) {
	if (GameManager::IsGamePause()) return;
	if (!actor_) return world->Destroy(object);
	object->SetPose({PlaceOverHead(), world->Get<Cameras>().Now().pose.rotation});
}

Vec3 HudUI::PlaceOverHead() const { return actor_->object->Position() + Up * savePosY_; }

Vec3 HudUI::Top() const {
	static constexpr float Bar = 30, Icons = 75; // units
	bool hasIcons = debuffUIPanel && debuffUIPanel->object->IsActive();
	Vec3 top = object->ToWorld({0, !isShow_ ? 0 : hasIcons ? Icons : Bar, 0});
	// The bar's own position may be out of date, so it is subtracted, which leaves only the offset
	// to the top, and that is put on the actor's present place.
	return actor_ ? top - object->Position() + PlaceOverHead() : top; // a boss's own bar is off, and stays behind
}

SceneObject* HudUI::Owner() const { return actor_ ? actor_->object : nullptr; }

void HudUI::Show() {
	InitHudFirst();
	if (isShow_) return;
	isShow_ = true;
	Ui::Show(hpRootGo, true);
	if (hpCanvasGroup) hpCanvasGroup->alpha = 1;
	if (userType_ == UserType::Enemy) HideControlTip();
}
void HudUI::Hide(bool) {
	if (!isShow_) return;
	isShow_ = false;
	Ui::Show(hpRootGo, false);
	Ui::Show(chargeGo, false);
}

void HudUI::ShowFill() {
	if (mHpFillImage && actor_->MaxHp > 0) mHpFillImage->SetFill(float(actor_->CurrentHp) / float(actor_->MaxHp));
}
void HudUI::UpdateHealth(bool) {
	if (!object->IsActive() || !actor_) return;
	if (actor_->CurrentHp == 0) return Hide();
	ShowFill();
	// An enemy at full health keeps its bar shut; at 99 of 100 it opens.
	if (userType_ == UserType::Enemy && actor_->CurrentHp < actor_->MaxHp) Show();
}
void HudUI::UpdateDebuff(const std::vector<Debuff*>& debuffs) {
	if (!debuffUIPanel || !object->IsActive() || !actor_) return;
	if (actor_->CurrentHp == 0) return Hide();
	debuffUIPanel->RefreshDebuff(debuffs);
	if (userType_ == UserType::Enemy && !debuffs.empty()) Show();
}

void HudUI::ShowTime(float ratio, float leftTime) {
	if (!IsTimeShow) {
		IsTimeShow = true;
		Ui::Show(timeRootGo, true);
	}
	UpdateTime(ratio, leftTime);
}
void HudUI::UpdateTime(float, float leftTime) {
	if (!IsTimeShow) return;
	if (leftTime <= 0) return HideTime();
	// Rounded up, so that 2.1 and 2.9 both read 3s and 1s stays until the time is really out.
	std::string text = std::to_string(int(std::ceil(leftTime))) + "s";
	// Calls within the same second end here, so the text pops once for each new number and not on
	// each call.
	if (!mTimeText || mTimeText->text == text) return;
	mTimeText->SetText(text);
	world->tweens.Kill(mTimeText->object, true);
	world->tweens.PunchScale(mTimeText->object, Vec3(0.6f), 0.3f, 1);
}
void HudUI::HideTime() {
	IsTimeShow = false;
	Ui::Show(timeRootGo, false);
}

void HudUI::InitCharge() {
	Ui::Show(chargeGo, false);
	UpdateCharge(0);
}
void HudUI::StartCharge() { Ui::Show(chargeGo, true); }
void HudUI::UpdateCharge(float amount) {
	if (mChargeFillImage) mChargeFillImage->SetFill(amount);
}
void HudUI::ChargeFull() {
	if (chargeGo) world->tweens.PunchScale(chargeGo, Vec3(0.5f), 0.3f, 1);
}
void HudUI::EndCharge() { Ui::Show(chargeGo, false); }

void HudUI::ShowCombo(int count) {
	if (!comboText_) return;
	world->tweens.Kill(comboText_); // the last combo's end must not hide this one
	comboText_->object->SetActive(true);
	comboText_->SetText(FillText(StringTemplate::TextOf("Race:Combo"), {count}));
	if (comboAnimator_) comboAnimator_->SetTrigger("t_show");
}
void HudUI::HideCombo() {
	if (!comboText_) return;
	if (comboAnimator_) comboAnimator_->SetTrigger("t_hide");
	// The text stays for another 0.3 s, which leaves the hiding animation time to be seen. The
	// delay is tied to comboText_, the key by which ShowCombo cancels it.
	world->After(comboText_, 0.3f, [text = comboText_] { text->object->SetActive(false); }).Real();
}

void HudUI::ShowControlTip() { Ui::Show(controlTipGo, true); }
void HudUI::HideControlTip() { Ui::Show(controlTipGo, false); }
void HudUI::ChangeNormalColor() {
	// These three only recolour the fill; whichever was called last holds, whatever the health
	// does.
	if (mHpFillImage) mHpFillImage->color = normalColor;
}
void HudUI::ChangeFriendColor() {
	if (mHpFillImage) mHpFillImage->color = friendColor;
}
void HudUI::ChangeHypnotizedColor() {
	if (mHpFillImage) mHpFillImage->color = hypnotizedColor;
}
