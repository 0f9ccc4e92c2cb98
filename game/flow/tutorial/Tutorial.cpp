/*
 * Runs the tutorial as a chain of steps tied together by two events. The controller announces a
 * step, the component with that learningType wakes, watches the player in OnUpdate and calls
 * Finish, which goes back to the controller; that sends the finish event and starts the next step
 * after a pause. Steps hand the possessed body on: attaching stops its clock, and leaving lets it
 * run again. In the same way the attack step opens the kill counter and the leaving step closes
 * it.
 */
#include "game/flow/tutorial/Tutorial.h"

#include "engine/anim/Animator.h"
#include "engine/input/Input.h"
#include "engine/ui/Graphic.h"
#include "game/actors/PlayerContainer.h"
#include "game/actors/QuibPlayer.h"
#include "game/core/EventManager.h"
#include "game/core/GameManager.h"
#include "game/core/SceneInstance.h"
#include "game/core/bridge/GameReportManager.h"
#include "game/core/scenes/SceneParts.h"
#include "game/core/sound/Sound2D.h"
#include "game/core/util/Numbers.h"
#include "game/data/GameData.h"
#include "game/data/tables/StringTemplate.h"
#include "game/enemies/EnemyContainer.h"
#include "game/flow/rooms/LevelPart.h"
#include "game/flow/rooms/RoomFixtures.h"
#include "game/flow/rules/StageControl.h"
#include "game/ui/hud/ControlPanel.h"
#include "game/ui/widgets/UiHelpers.h"

using namespace GameConstant;

REGISTER_COMPONENT(LearningControl)
REGISTER_COMPONENT(LearningBase)
REGISTER_COMPONENT(MoveLearning)
REGISTER_COMPONENT(StartAttachingLearning)
REGISTER_COMPONENT(AttachingLearning)
REGISTER_COMPONENT(AttackLearning)
REGISTER_COMPONENT(LeaveLearning)
REGISTER_COMPONENT(LearningHint)
REGISTER_COMPONENT(KillPanel)
REGISTER_COMPONENT(RestHomeTip)

namespace {
constexpr float StepPause = 1, ShortStepPause = 0.2f; // s between two steps
constexpr float WayOpenTime = 1; // s
constexpr float LessonAttachTime = 3; // s
constexpr float EndlessBodyTime = 9999, FirstLeaveTime = 4, SecondLeaveTime = 10; // s

// Null without a party and also while nobody is possessed, so callers need only one check.
PlayerBase* PossessedBody() {
	auto* party = PlayerContainer::Instance();
	return party ? party->SlavePlayer.Get() : nullptr;
}
} // namespace

// ---- The chain of steps

LearningControl* LearningControl::Instance() { return SceneInstance<LearningControl>(); }

void LearningControl::OnCreate() { GameData::SetCurrentGameType(GameType::Learning); } // enemies ask as they are made

// The steps subscribe in their OnCreate, so the first one is announced only here; an event sent
// before they listen would be lost.
void LearningControl::OnStart() {
	StartLearning(LearningType::Move);
	GameData::Instance()->InitTempStageRes();
	GameReportManager::Instance()->SetGameName("guide");
}

void LearningControl::StartLearning(LearningType type) {
	CurrentLearningType = type;
	EventManager::TriggerEvent(EVENT_START_LEARNING, type);
	GameReportManager::Instance()->ReportActivityStart(ToText(type));
}

void LearningControl::FinishLearning(LearningType type) {
	EventManager::TriggerEvent(EVENT_FINISH_LEARNING, type);
	GameData::EngineAnalyticsCustom("Learning", {{"type", ToText(type)}});
	// The chain ends here, so the Finish value behind Leave2 is never announced.
	if (type == LearningType::Leave2) return GameData::Instance()->FinishGameProcess(Process_FinishLearning);
	bool isQuick = type == LearningType::StartAttach || type == LearningType::Leave;
	// Adding one to the type works because the enum lists the steps in the order of play: Move
	// leads to StartAttach after 1 s, and StartAttach to Attaching after 0.2 s. A new step has to
	// be put at its place in the enum.
	world->After(this, isQuick ? ShortStepPause : StepPause, [this, type] { StartLearning(LearningType(int(type) + 1)); });
}

// ---- What all steps do

void LearningBase::OnCreate() {
	EventManager::StartListening(EVENT_START_LEARNING, this, &LearningBase::OnStepStart);
	EventManager::StartListening(EVENT_FINISH_LEARNING, this, &LearningBase::OnStepFinish);
}

// The event reaches every step component, and each drops the types that are not its own.
void LearningBase::OnStepStart(LearningType type) {
	if (type != learningType) return;
	isLearning_ = true;
	if (mTipGo) tipDelay_ = world->After(mTipGo, showTipDelay, [tip = mTipGo] { tip->SetActive(true); }).Real();
	ShowProgress(0);
	// The enemies come before the step's own start, because AttackLearning then hands the room's
	// counts to the kill counter.
	onStart.Invoke();
	StartLearning();
}

void LearningBase::OnStepFinish(LearningType type) {
	if (type != learningType) return;
	isLearning_ = false;
	// Without this, a step that is done before showTipDelay has passed would still show its hint
	// afterwards.
	tipDelay_.Kill();
	if (auto* animator = mTipGo ? mTipGo->GetComponent<Animator>() : nullptr) animator->SetTrigger("Hide");
	if (SceneObject* bar = mNextPartGo ? mNextPartGo->Find("rotate") : nullptr) {
		world->tweens.LocalRotate(bar, Vec3(0), WayOpenTime);
		Sound2D::PlayEffect("Audio/world/door");
	}
	if (levelPart) levelPart->LevelClear();
	EndLearning();
}

void LearningBase::ShowProgress(float share) {
	if (mFillProgress) mFillProgress->SetFill(Clamp01(share));
}

// The step doesn't close itself: the controller's event comes back to OnStepFinish, which clears
// isLearning_, so OnUpdate asks no second time.
void LearningBase::Finish() {
	if (auto* control = LearningControl::Instance()) control->FinishLearning(learningType);
}

// ---- The steps

void MoveLearning::OnUpdate(float dt) {
	// Standing still adds nothing but takes nothing away either: 2 s of moving, a rest and 1 s
	// more make up the 3 s.
	if (!IsLearning() || playerBase->IsStanding()) return;
	moveTime_ += dt;
	ShowProgress(moveTime_ / needMoveTime);
	if (moveTime_ >= needMoveTime) Finish();
}

void MoveLearning::EndLearning() { playerBase->ShowScale(false); }

void StartAttachingLearning::StartLearning() {
	quibPlayer->AttachTime = LessonAttachTime;
	Ui::ShowAll(mTargetTips, true);
}

void StartAttachingLearning::OnUpdate(float) {
	// The second test covers a slime that is already in a body when the step looks.
	if (IsLearning() && (quibPlayer->mCurrentSwallowTarget || PossessedBody())) Finish();
}

void AttachingLearning::OnCreate() {
	// The base class subscribes to the events here; without this call the step would never start.
	LearningBase::OnCreate();
	quibPlayer->IsLearning = true;
}

void AttachingLearning::OnUpdate(float) {
	if (!IsLearning()) return;
	ShowProgress(quibPlayer->AttachRatio);
	PlayerBase* body = PossessedBody();
	if (!body) return;
	body->IsLearning = true;
	body->isInRest = true; // its clock stands, and shows neither that number nor a warning
	// LeaveLearning later puts 4 or 10 s in place of this and clears isInRest. Until then the body
	// must not run out, or the attack step would have no fighter.
	body->UpdateAttachDurationForLearning(EndlessBodyTime);
	if (auto* panel = ControlPanel::Instance()) panel->HideQuitBtnOnly();
	Finish();
}

void AttachingLearning::EndLearning() { Ui::ShowAll(mTargetTips, false); }

void AttackLearning::StartLearning() {
	for (auto& tip : mTargetTips) Ui::Show(tip, true);
	killPanel->LearningShow(*enemyContainer);
}

void AttackLearning::OnUpdate(float) {
	if (!IsLearning()) return;
	int kills = enemyContainer->KillEnemyCount, needed = enemyContainer->needKillEnemyCount;
	// The lower bound of 1 keeps a room that needs no kills from dividing by zero; such a room
	// finishes at once. One kill of four fills the bar to 0.25.
	ShowProgress(float(kills) / float(std::max(1, needed)));
	if (kills >= needed) Finish();
}

void AttackLearning::EndLearning() { Ui::Show(mLeavePanel, true); }

void LeaveLearning::StartLearning() {
	bool mayLeap = learningType == LearningType::Leave2;
	if (auto* panel = ControlPanel::Instance(); panel && mayLeap) panel->ShowQuitButtonAni();
	PlayerBase* body = PossessedBody();
	if (!body) return;
	body->isInRest = false;
	// All of this time counts as the last seconds: the body pulses and shows its clock.
	body->UpdateAttachDurationForLearning(mayLeap ? SecondLeaveTime : FirstLeaveTime);
	body->UpdateDuration();
}

void LeaveLearning::OnUpdate(float) {
	if (!IsLearning()) return;
	PlayerBase* body = PossessedBody();
	// No body means that the slime is out, however it got there. If there was none at the start
	// either, the step finishes on its first update.
	if (!body) return Finish();
	// This bar shows the time that is left, so it runs down where the bars of the other steps fill
	// up.
	ShowProgress(body->LeftAttachDuration / body->AttachDuration);
}

void LeaveLearning::EndLearning() {
	wallGo->SetActive(false);
	Ui::Show(nextHint, true);
	Sound2D::PlayEffect("Audio/world/door");
	killPanel->Hide();
}

// ---- Hints and the counter

void LearningHint::OnCreate() {
	world->Get<Input>().onDeviceChange.Add(this, [this](InputDevice&) { Write(); });
	Write();
}

void LearningHint::Write() {
	// The order must match the enum, since the device's kind is the index.
	const TextKey* byDevice[] = {&keys, &mouse, &pad, &touch}; // as DeviceKind counts
	const std::string& key = byDevice[int(world->Get<Input>().LastUsed()->kind)]->name;
	Ui::SetText(label, [key] { return Input::WithKeyLabels(StringTemplate::TextOf(key)); });
}

void KillPanel::Show() {
	LevelPart* room = StageControl::CurrentLevelPart();
	if (room && room->enemyContainer) LearningShow(*room->enemyContainer);
}

void KillPanel::LearningShow(EnemyContainer& room) {
	// A second call while the panel is up does nothing, even for another room; Hide must come
	// first. This also keeps the kill listener from being added twice.
	if (std::exchange(isShow_, true)) return;
	enemyContainer_ = &room;
	totalEnemy_ = room.needKillEnemyCount;
	killEnemy_ = room.KillEnemyCount;
	Write(false);
	object->SetActive(true);
	animator->Play("Show");
	EventManager::StartListening(EVENT_KILL_ENEMY, this, [this](EnemyBase*) { OnKill(); });
}

void KillPanel::OnKill() {
	// The room's own counter decides, not the number of events, so a kill that the room doesn't
	// count changes nothing here.
	if (!enemyContainer_ || enemyContainer_->KillEnemyCount == killEnemy_) return;
	killEnemy_ = enemyContainer_->KillEnemyCount;
	// With 5 needed, the step from 3 to 4 plays "Kill", and the one from 4 to 5 swaps the number
	// for the clear text and plays "Change".
	bool isClear = killEnemy_ >= totalEnemy_;
	Write(isClear);
	animator->SetTrigger(isClear ? "Change" : "Kill");
}

void KillPanel::Write(bool isClear) {
	mEnemyNumberText->SetText(FillText("{0}/{1}", {killEnemy_, totalEnemy_}));
	mEnemyNumberText->object->SetActive(!isClear);
	mFightGo->SetActive(!isClear);
	mClearTextGo->SetActive(isClear);
}

void KillPanel::Hide() {
	if (!std::exchange(isShow_, false)) return;
	EventManager::StopListening(EVENT_KILL_ENEMY, this);
	// The object stays active for this animation; OnHideEnd switches it off.
	animator->Play("Hide");
}

// The plain name would find this method itself and call it without end, hence the leading :: on
// the global function.
void RestHomeTip::GoToMainBase() {
	if (world->ActiveScene() == SCENE_LEARNING)
		LeaveForScene(SCENE_ENDLESS, SCENE_LOADINGROCKET, GameType::EndlessStage);
	else
		::GoToMainBase();
}
