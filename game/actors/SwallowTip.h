#pragma once
#include "engine/core/World.h"

class EnemyBase;
class Line;

/// The ring around the slime that shows how far it can swallow, and the line to the enemy it would take.
class SwallowTip : public Component {
	COMPONENT(SwallowTip, Component)

public:
	float radius = 1; // m
	Ref<SceneObject> followTrans;
	Ref<SceneObject> ring; // made with a radius of 1 m
	Ref<SceneObject> marker; // lies under the enemy that a swallow would take
	std::vector<Ref<Line>> swallowLines;
	Vec3 offset{0, 0.01f, 0};
	FIELDS(radius, followTrans, ring, marker, swallowLines, offset)

	void ShowTip(float attachRange);
	void HideTip();
	void SetRadius(float attachRange);
	/// Points at the first of them, or at nobody.
	void ShowLine(const std::vector<Ref<EnemyBase>>& enemies);
	void HideLine();

private:
	void OnLateUpdate(float dt) override;
	void OnDisable() override { HideLine(); }
	Ref<SceneObject> target_;
};
