#pragma once
#include "engine/core/World.h"

class EnemyBase;
class Line;

/// The ring around the slime that shows how far it can swallow, and the line to the enemy it would take.
class SwallowTip : public Component {
	COMPONENT(SwallowTip, Component)

public:
	float radius = 1; // m
	Ref<SceneObject> followTrans, ring;
	std::vector<Ref<Line>> swallowLines;
	Vec3 offset{0, 0.01f, 0};
	FIELDS(radius, followTrans, ring, swallowLines, offset)

	void ShowTip(float attachRange);
	void HideTip();
	void ShowLine(const std::vector<Ref<EnemyBase>>& enemies);
	void HideLine();

private:
	void OnUpdate(float dt) override;
	void OnDisable() override { HideLine(); }
	bool isShow_ = false;
};
