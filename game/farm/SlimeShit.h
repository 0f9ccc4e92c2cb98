#pragma once
#include "engine/core/World.h"

class MergeControl;

/// A dropping. It pays what its slime's level yields when a pointer passes over it, or the robot.
class SlimeShit : public Component {
	COMPONENT(SlimeShit, Component)

public:
	/// Only the object: the farm keeps the record. `isLoad`: it is silent.
	static SlimeShit* Create(SceneObject& parent, int level, Vec3 position, bool isLoad);

	int Level() const { return level_; }
	/// Does nothing while a lesson is about something else.
	void Collect();

private:
	void OnPointerEnter(const PointerEvent& e) override;
	void OnPointerExit(const PointerEvent&) override { StopAllTasks(); }
	Task CollectWhenAllowed();

	Ref<MergeControl> farm_;
	int level_ = 1;
};
