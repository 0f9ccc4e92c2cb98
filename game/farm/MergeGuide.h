#pragma once
#include "engine/core/World.h"

class Animator;
class MergeControl;
class MergeSlime;
class SlimeEgg;

/// A hand on the screen that taps something in the scene, or drags it to something else.
class MergeGuideHand : public Component {
	COMPONENT(MergeGuideHand, Component)

public:
	/// Null hides it.
	void TouchTip(SceneObject* at);
	void DragTip(SceneObject* from, SceneObject* to);
	void EndTip() { TouchTip(nullptr); }

private:
	Needed<Animator> animator;
	FIELDS(animator)

	void OnLateUpdate(float dt) override;

	Ref<SceneObject> followTrans_, targetTrans_;
	float currentDragTime_ = 0; // s
};

/// The farm's lessons, one at a time: merge and then collect, lay an egg into a nest, fetch what has hatched. A call that
/// doesn't belong to the running lesson does nothing.
class MergeGuide : public Component {
	COMPONENT(MergeGuide, Component)

public:
	CLASS_ENUM(Step, None, Touch, Drag, Collect, Egg, FastHatch, CollectEgg)

	Step CurrentStep() const { return step_; }
	bool IsGuide() const { return step_ != Step::None; }
	bool AllowsCollecting() const { return step_ == Step::None || step_ == Step::Collect; }

	void StartGuide();
	/// A slime was put down.
	void GuideTouch();
	void GuideDrag(MergeSlime& held);
	void EndGuideMerge();
	/// The merge lesson's second half, also for who left the farm before it.
	void GuideCollect();
	void EndGuideCollect();

	void StartGuideEgg(SlimeEgg& egg);
	/// An egg went into a nest, perhaps in the place of the one that a lesson points at.
	void EndGuideEgg();
	/// Teaches to speed an egg up. The farm doesn't begin it by itself.
	void StartFastHatchEgg(SlimeEgg& hatchingEgg);
	/// An egg was sped up, or has hatched without that.
	void EndFastHatchEgg();
	void StartGuideCollectEgg(SlimeEgg& hatchedEgg);
	void EndGuideCollectEgg();

private:
	Needed<MergeControl> farm;
	Needed<SceneObject> touchGuideGo, dragGuideGo, collectGuideGo, eggGuideGo, collectEggGuideGo; // what each step says
	Needed<SceneObject> fastHatchGuideGo;
	Needed<SceneObject> eggArrowGo; // in the scene
	Needed<MergeGuideHand> guideHand;
	FIELDS(
	    farm, touchGuideGo, dragGuideGo, collectGuideGo, eggGuideGo, collectEggGuideGo, fastHatchGuideGo, eggArrowGo, guideHand)

	bool IsMergeLesson() const { return step_ == Step::Touch || step_ == Step::Drag; }
	void Show(Step step);
	void AskToTap(SlimeEgg& egg, Step step, const char* unlessFinished);
	void PointArrowAt(const SceneObject& target);

	Step step_ = Step::None;
};
