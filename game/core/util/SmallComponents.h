#pragma once
#include "engine/core/World.h"

class ParticleEffect;

/// Makes the particles of a whole effect larger or smaller.
class ParticleStartSizeChange : public Component {
	COMPONENT(ParticleStartSizeChange, Component)

public:
	bool autoChooseAll = true; // all that are on and below it when it is made
	std::vector<Optional<ParticleEffect>> ChooseParticle; // else these
	float sizeMultiplier = 1;
	FIELDS(autoChooseAll, ChooseParticle, sizeMultiplier)

	void SetMultiplier(float multiplier);
	OPERATIONS(SetMultiplier)

private:
	void OnCreate() override;
	void OnEnable() override { SetMultiplier(sizeMultiplier); }
	std::vector<Optional<ParticleEffect>> allParticles_;
};

/// What the events of an animation can call where no class of the game listens.
class AnimationEventCallback : public Component {
	COMPONENT(AnimationEventCallback, Component)

public:
	BoundEvent<> mAnimationEventCalled; // for code first, then for what data names
	Event<const std::string&> onAnimationEventCallbackWithName;
	FIELDS(mAnimationEventCalled)

	void AminationEventCallback() { mAnimationEventCalled(); }
	void AnimationEventCallbackWithName(const std::string& eventName) { onAnimationEventCallbackWithName(eventName); }
	void EnableSelf() { object->SetActive(true); }
	void DisableSelf() { object->SetActive(false); }
	void DisableAnimator();
	void DestroySelf() { world->Destroy(object); }
	OPERATIONS(AminationEventCallback, AnimationEventCallbackWithName, EnableSelf, DisableSelf, DisableAnimator, DestroySelf)
};

/// Passes on what a finger or the left button does to a piece of the interface. A click is a press and a release with no
/// drag between them.
class UGUIEvent : public Component {
	COMPONENT(UGUIEvent, Component)

public:
	Event<const PointerEvent&> onPointerDown, onBeginDrag, onDrag, onEndDrag, onPointerUp, onClick;
	Event<const PointerEvent&, UGUIEvent*> onPointerDownWithSender;

private:
	void OnPointerDown(const PointerEvent& e) override;
	void OnBeginDrag(const PointerEvent& e) override;
	void OnDrag(const PointerEvent& e) override;
	void OnEndDrag(const PointerEvent& e) override;
	void OnPointerUp(const PointerEvent& e) override;
	bool isMoved_ = false;
};

/// For developers: measures how far its object has to turn to face another.
class TestTargetAngle : public Component {
	COMPONENT(TestTargetAngle, Component)

public:
	Ref<SceneObject> targetTrans;
	float angle = 0; // degrees; to the right above 0
	FIELDS(targetTrans, angle)

private:
	void OnUpdate(float dt) override;
};

/// For developers: writes the time as the game knows it to the log.
class GetCurrentTime : public Component {
	COMPONENT(GetCurrentTime, Component)
	void OnStart() override;
};

/// Marks an object, and does nothing.
class Unit : public Component {
	COMPONENT(Unit, Component)
};

namespace MeshTool {
/// The box along the world's axes around all shapes on and below an object; one without size when there are none.
Bounds ClacBounds(const SceneObject& object);
/// Fits the object's box collider, which is added where it has none, around them. Returns that box in its own measure.
Bounds SpownCollider(SceneObject& target);
} // namespace MeshTool
