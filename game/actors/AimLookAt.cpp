#include "engine/core/World.h"

/// Points its object from a root towards a target, and unless told otherwise also puts it where the target is.
class AimLookAt : public Component {
	COMPONENT(AimLookAt, Component)

	Ref<SceneObject> rootTrans, targetTrans;
	bool OnlyRotate = false;
	float minDistance = 2; // m
	bool DisableWhenMinDistance = false; // it doesn't turn while the target is that near
	Vec3 addRotate{0, 0, 0}; // degrees
	FIELDS(rootTrans, targetTrans, OnlyRotate, minDistance, DisableWhenMinDistance, addRotate)

	void OnCreate() override {
		if (!targetTrans) world->Destroy(this);
	}
	void OnUpdate(float) override {
		if (!rootTrans || !targetTrans) return;
		if (!OnlyRotate) object->SetPosition(targetTrans->Position());
		Vec3 way = targetTrans->Position() - rootTrans->Position();
		if (way == Vec3(0) || (DisableWhenMinDistance && glm::length(way) <= minDistance)) return;
		object->SetRotation(LookRotation(way) * Euler(addRotate));
	}
};
REGISTER_COMPONENT(AimLookAt)
