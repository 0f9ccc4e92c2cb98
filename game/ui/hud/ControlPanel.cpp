/*
 * Shows what a fight needs on screen: health, the time left in a body, the charge, and the enemies
 * to choose from. Nothing is polled here; the values come in through calls, and an event brings
 * changes of the player's effects. ControlPanel's isShow_ and isPause_ make a repeated switch do
 * nothing. SwallowPanel ties button, icon and enemy together by one index, and a click hands the
 * enemy at that index to the body or to the slime.
 */
#include "game/ui/hud/ControlPanel.h"

#include <algorithm>

#include "engine/ui/Graphic.h"
#include "engine/ui/Widgets.h"
#include "game/actors/PlayerContainer.h"
#include "game/actors/QuibPlayer.h"
#include "game/actors/rules/RoleTypeSO.h"
#include "game/core/EventManager.h"
#include "game/core/SceneInstance.h"
#include "game/core/util/Numbers.h"
#include "game/data/GameData.h"
#include "game/enemies/EnemyBase.h"
#include "game/run/rules/PlayerGameState.h"
#include "game/skills/release/ReleaseSkillControl.h"
#include "game/ui/widgets/UiHelpers.h"

using namespace GameConstant;

REGISTER_COMPONENT(ControlPanel)
REGISTER_COMPONENT(SwallowPanel)

template <class T>
static void ShowPart(T* part, bool on) {
	if (part) part->object->SetActive(on);
}
static void SetRoleIcon(Image* image, RoleType role) {
	if (image) image->SetPicture(RoleTypeSO::CardIconPath(role));
}

ControlPanel* ControlPanel::Instance() { return SceneInstance<ControlPanel>(); }

void ControlPanel::OnCreate() {
	// In the main base the panel goes off before the button and the event are hooked up, so
	// neither of them reaches it there.
	if (world->ActiveScene() == SCENE_MAINBASE) return object->SetActive(false);
	if (mQuitButton) mQuitButton->onClick.Add(this, &ControlPanel::OnQuitButtonClick);
	HideCharge();
	Ui::Show(masterGo, true);
	Ui::Show(slaveGo, false);
	EventManager::StartListening(EVENT_PLAYER_STAT_UPDATE, this, &ControlPanel::StatUpdate);
	// PauseTime paints over this colour, so it has to be kept beforehand for ResumeTime.
	if (mTimeFillImage) backColor_ = mTimeFillImage->color;
}
void ControlPanel::OnStart() {
	auto* party = PlayerContainer::Instance();
	if (party && party->MasterPlayer) UpdateHealth(party->MasterPlayer, false);
	ReleaseSkillControl::Current() ? ShowCharge() : HideCharge();
}

void ControlPanel::UpdateHealth(const ActorBase* actor, bool withAni) {
	// Without a maximum the bar is empty, and nothing is divided by zero. The casts keep the
	// fraction: 30 of 120 gives 0.25, where whole numbers would give 0.
	float value = actor->MaxHp > 0 ? float(actor->CurrentHp) / float(actor->MaxHp) : 0;
	if (mHpFillImage) mHpFillImage->SetFill(value);
	if (mHpSubFillImage) {
		// A slide from an earlier call may still be running and would go on writing the same fill,
		// so it ends before the new value is set or slid to.
		world->tweens.Kill(mHpSubFillImage);
		if (withAni)
			mHpSubFillImage->FillTo(value, 1).Real(false);
		else
			mHpSubFillImage->SetFill(value);
	}
	if (mHpText) mHpText->SetText(std::to_string(actor->CurrentHp) + "/" + std::to_string(actor->MaxHp));
}

// ---- The time in a body

void ControlPanel::InitTime(float leftTime) { UpdateTime(1, leftTime); }
void ControlPanel::UpdateTime(float ratio, float leftTime) {
	if (mTimeFillImage) mTimeFillImage->SetFill(ratio);
	if (mTimeText) mTimeText->SetText(NumberText(std::max(0.0f, leftTime)));
}
// Only the colours change. The panel keeps no clock of its own, and UpdateTime still writes while
// it is grey.
void ControlPanel::PauseTime() {
	if (isPause_) return;
	isPause_ = true;
	constexpr Color grey{0.5f, 0.5f, 0.5f, 1};
	if (mTimeFillImage) mTimeFillImage->color = grey;
	if (mTimeText) mTimeText->color = grey;
}
void ControlPanel::ResumeTime() {
	if (!isPause_) return;
	isPause_ = false;
	if (mTimeFillImage) mTimeFillImage->color = backColor_;
	if (mTimeText) mTimeText->color = {};
}

// ---- The two layers

/// In these modes a body can't be left.
static bool CantLeaveBody() {
	GameType type = GameData::CurrentGameType();
	return type == GameType::Race || type == GameType::CrazyStage || type == GameType::SurviveStage;
}

void ControlPanel::ShowSlaveLayer() {
	auto* party = PlayerContainer::Instance();
	RoleType role = party && party->SlavePlayer ? party->SlavePlayer->roleType : RoleType::Goobin;
	if (CantLeaveBody()) {
		Ui::Show(slaveNoSplitGo, true);
		Ui::Show(masterGo, false);
		Ui::Show(slaveGo, false);
		return SetRoleIcon(mRoleIconImage2, role);
	}
	// The flag guards only the switching of the layers. The icon below is set on each call, so a
	// jump from one body straight into another still changes the picture.
	if (!isShow_) {
		isShow_ = true;
		Ui::Show(masterGo, false);
		Ui::Show(slaveGo, true);
		ShowPart(mQuitButton.Get(), true);
		ShowPart(mTimeFillImage.Get(), true);
	}
	SetRoleIcon(mRoleIconImage, role);
}
void ControlPanel::HideSlaveLayer() {
	if (!isShow_) return;
	isShow_ = false;
	ShowPart(mQuitButton.Get(), false);
	ShowPart(mTimeFillImage.Get(), false);
	Ui::Show(masterGo, true);
	Ui::Show(slaveGo, false);
	Ui::Show(slaveNoSplitGo, false);
}

// ---- The way out

void ControlPanel::OnQuitButtonClick() {
	auto* party = PlayerContainer::Instance();
	// StatUpdate locks the button for the same effect, but ShowQuitBtnOnly unlocks it without
	// asking, so the effect is checked again at the click.
	if (!party || !party->SlavePlayer || TheRun().HaveEffect(ItemEffectType::EffectCantCancelPossess)) return;
	party->SlavePlayer->EndControl(false, true);
	party->manualQuitCount++;
}
void ControlPanel::StatUpdate() {
	if (mQuitButton) mQuitButton->SetInteractable(!TheRun().HaveEffect(ItemEffectType::EffectCantCancelPossess));
}
void ControlPanel::ShowQuitBtnOnly() {
	if (!mQuitButton) return;
	mQuitButton->SetInteractable(true);
	Ui::Show(splitTextGo, true);
	Ui::Show(uiBindBtnGo, true);
	// Ends the endless loop of QuitBtnStartAni and sets the size back to 1; otherwise two
	// animations would pull at the same scale.
	QuitBtnEndAni();
	world->tweens.PunchScale(mQuitButton->object, Vec3(0.5f), 0.5f, 3);
}
void ControlPanel::HideQuitBtnOnly() {
	if (mQuitButton) mQuitButton->SetInteractable(false);
	Ui::Show(splitTextGo, false);
	Ui::Show(uiBindBtnGo, false);
}
void ControlPanel::QuitBtnStartAni() {
	if (mQuitButton) world->tweens.PunchScale(mQuitButton->object, Vec3(0.1f), 0.5f, 1).Loops(-1);
}
void ControlPanel::QuitBtnEndAni() {
	if (!mQuitButton) return;
	world->tweens.Kill(mQuitButton->object);
	mQuitButton->object->SetLocalScale(Vec3(1));
}

// ---- The charge of the special attack

void ControlPanel::ShowCharge() {
	Ui::Show(chargeGo, true);
	UpdateCharge(0);
}
void ControlPanel::UpdateCharge(float amount) {
	if (!mChargeFillImage) return;
	mChargeFillImage->SetFill(amount);
	// The fill takes the amount as it comes, the colour is held between its two ends: 0.25 is a
	// quarter of the way, and 1.2 gives chargeEndColor.
	mChargeFillImage->color = Lerp(chargeStartColor, chargeEndColor, Clamp01(amount));
}
void ControlPanel::HideCharge() {
	Ui::Show(chargeGo, false);
	UpdateCharge(0);
}

// The heights are absolute, so a second call doesn't move the panel further; x is read back to
// stay as it is.
void ControlPanel::MoveUp() { GetComponent<Rect>()->MoveTo({GetComponent<Rect>()->Position().x, 100}, 0.5f); }
void ControlPanel::MoveDown() { GetComponent<Rect>()->MoveTo({GetComponent<Rect>()->Position().x, 0}, 0.5f); }

// ---- Enemies to choose from

SwallowPanel* SwallowPanel::Instance() { return SceneInstance<SwallowPanel>(); }

void SwallowPanel::OnCreate() {
	for (size_t i = 0; i < swallowBtnList.size(); i++)
		if (swallowBtnList[i]) swallowBtnList[i]->onClick.Add(this, [this, i] { OnControlClick(int(i)); });
	// isHide_ starts as false, so this first call really switches the entries off.
	Hide();
}
void SwallowPanel::Hide() {
	if (isHide_) return;
	isHide_ = true;
	for (auto& entry : swallowGoList) Ui::Show(entry, false);
}
void SwallowPanel::SetTargetList(const std::vector<EnemyBase*>& targets) {
	isHide_ = false;
	targets_.assign(targets.begin(), targets.end());
	// With three entries and two targets the first two go on and the third goes off. Targets
	// beyond the last entry are kept, but get no entry.
	for (size_t i = 0; i < swallowGoList.size(); i++) {
		Ui::Show(swallowGoList[i], i < targets.size());
		if (i < targets.size() && i < swallowIconList.size()) SetRoleIcon(swallowIconList[i], targets[i]->roleType);
	}
}
void SwallowPanel::OnControlClick(int index) {
	auto* party = PlayerContainer::Instance();
	// The enemy may have gone since the list was shown; its Ref is null then, and the click does
	// nothing.
	if (!party || index < 0 || index >= int(targets_.size()) || !targets_[size_t(index)]) return;
	EnemyBase* enemy = targets_[size_t(index)];
	if (party->IsControlled()) {
		party->ControlledPlayerBase->ChangeControlSlave(enemy);
	} else if (party->MasterPlayer) {
		// Swallow takes no argument, so the target has to be set before the call.
		party->MasterPlayer->mCurrentSwallowTarget = enemy;
		party->MasterPlayer->Swallow();
	}
}
