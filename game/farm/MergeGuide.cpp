/*
 * Leads the player through the farm's lessons with a panel for each step, an arrow in the scene
 * and a hand on the screen. The current step decides what is visible: Show switches to it and
 * clears hand and arrow, then the caller points them at its targets. Calls that start a lesson are
 * refused while another runs, and calls that end one check the step first. The hand works out its
 * place anew each frame, so it keeps up with slimes that walk.
 */
#include "game/farm/MergeGuide.h"

#include "engine/anim/Animator.h"
#include "engine/render/Camera.h"
#include "game/data/GameData.h"
#include "game/farm/MergeControl.h"
#include "game/farm/MergeSlime.h"
#include "game/farm/SlimeEgg.h"
#include "game/farm/SlimeShit.h"

using namespace GameConstant;

REGISTER_COMPONENT(MergeGuideHand)
REGISTER_COMPONENT(MergeGuide)

static constexpr float HandRound = 2; // s: one of travel, one of rest

// ---- MergeGuideHand

void MergeGuideHand::TouchTip(SceneObject* at) { DragTip(at, nullptr); }
void MergeGuideHand::DragTip(SceneObject* from, SceneObject* to) {
	followTrans_ = from;
	targetTrans_ = to;
	currentDragTime_ = 0;
	// Without a starting object the hand is hidden, which is how EndTip works.
	object->SetActive(from);
	animator->Play(to ? "Drag" : "Touch");
}
void MergeGuideHand::OnLateUpdate(float dt) {
	if (!followTrans_) return EndTip();
	if ((currentDragTime_ += dt) > HandRound) currentDragTime_ = 0;
	const View& view = world->Get<Cameras>().Now();
	Vec3 at = view.ToScreen(followTrans_->Position());
	// The first second is travel and the next is rest: at 0.5 s the hand is halfway, at 1.5 s the
	// clamp holds it at the target.
	if (targetTrans_) at = Lerp(at, view.ToScreen(targetTrans_->Position()), Clamp01(currentDragTime_));
	object->SetPosition({at.x, at.y, 0});
}

// ---- MergeGuide

void MergeGuide::Show(Step step) {
	step_ = step;
	touchGuideGo->SetActive(step == Step::Touch);
	dragGuideGo->SetActive(step == Step::Drag);
	collectGuideGo->SetActive(step == Step::Collect);
	eggGuideGo->SetActive(step == Step::Egg);
	collectEggGuideGo->SetActive(step == Step::CollectEgg);
	fastHatchGuideGo->SetActive(step == Step::FastHatch);
	// Both pointers go off here, so a caller has to aim them after Show, not before.
	eggArrowGo->SetActive(false);
	guideHand->EndTip();
}
void MergeGuide::PointArrowAt(const SceneObject& target) {
	// Only the ground position is taken from the target; the arrow keeps its own height.
	eggArrowGo->SetPosition(Flat(target.Position()) + Up * eggArrowGo->Position().y);
	eggArrowGo->SetActive(true);
}

void MergeGuide::StartGuide() {
	if (IsGuide()) return;
	// Set before the call, because GuideTouch does nothing outside the merge lesson.
	step_ = Step::Touch;
	GuideTouch();
}
void MergeGuide::GuideTouch() {
	if (!IsMergeLesson()) return;
	Show(Step::Touch);
	if (MergeSlime* twin = farm->FindTwins().first) guideHand->TouchTip(twin->object);
}
void MergeGuide::GuideDrag(MergeSlime& held) {
	if (!IsMergeLesson()) return;
	Show(Step::Drag);
	for (MergeSlime* other : farm->Slimes())
		if (other != &held && other->Level() == held.Level()) return guideHand->DragTip(held.object, other->object);
}
void MergeGuide::EndGuideMerge() {
	if (IsMergeLesson()) GuideCollect();
}
void MergeGuide::GuideCollect() {
	Show(Step::Collect);
	// The newest dropping is the last in the farm's list.
	if (!farm->Droppings().empty()) guideHand->TouchTip(farm->Droppings().back()->object);
}
void MergeGuide::EndGuideCollect() {
	if (step_ != Step::Collect) return;
	Show(Step::None);
	// Reached only from the collecting step, so droppings gathered at other times don't complete
	// the lesson.
	GameData::Instance()->FinishGameProcess(Process_FinishCollectPoop);
}

void MergeGuide::StartGuideEgg(SlimeEgg& egg) {
	SlimeNest* nest = farm->Nest(1);
	if (IsGuide() || !nest) return;
	Show(Step::Egg);
	PointArrowAt(*nest->object);
	guideHand->DragTip(egg.object, nest->object);
}
void MergeGuide::EndGuideEgg() {
	if (step_ == Step::Egg || step_ == Step::FastHatch || step_ == Step::CollectEgg) Show(Step::None);
	// Recorded whatever step is running, even when no egg lesson was shown; a merge lesson stays
	// on the screen.
	GameData::Instance()->FinishGameProcess(Process_FinishGetEgg);
}

void MergeGuide::AskToTap(SlimeEgg& egg, Step step, const char* unlessFinished) {
	if (IsGuide() || GameData::Instance()->IsGameProcessFinish(unlessFinished)) return;
	Show(step);
	PointArrowAt(*egg.object);
	guideHand->TouchTip(egg.object);
}
void MergeGuide::StartFastHatchEgg(SlimeEgg& hatchingEgg) { AskToTap(hatchingEgg, Step::FastHatch, Process_FinishFastHatch); }
void MergeGuide::EndFastHatchEgg() {
	if (step_ == Step::FastHatch) Show(Step::None);
}
void MergeGuide::StartGuideCollectEgg(SlimeEgg& hatchedEgg) { AskToTap(hatchedEgg, Step::CollectEgg, Process_FinishCollectEgg); }
void MergeGuide::EndGuideCollectEgg() {
	if (step_ == Step::CollectEgg) Show(Step::None);
}
