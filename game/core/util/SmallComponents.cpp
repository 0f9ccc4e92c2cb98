/*
 * Gives objects small behaviours of their own and measures the boxes around meshes. The components
 * run from what the engine calls on them: creation, start, a frame's update or a pointer event,
 * which UGUIEvent passes on to its listeners. The two functions of MeshTool share one measuring
 * routine and differ in the matrix they hand it, which decides whether the box lies along the
 * world's axes or the object's own.
 */
#include "game/core/util/SmallComponents.h"

#include "engine/anim/Animator.h"
#include "engine/input/Input.h"
#include "engine/physics/Collider.h"
#include "engine/render/MeshShape.h"
#include "engine/render/Particles.h"
#include "engine/ui/UiSystem.h"
#include "game/core/util/DateUtils.h"
#include "game/core/util/TavroUtils.h"

REGISTER_COMPONENT(ParticleStartSizeChange)
REGISTER_COMPONENT(AnimationEventCallback)
REGISTER_COMPONENT(UGUIEvent)
REGISTER_COMPONENT(TestTargetAngle)
REGISTER_COMPONENT(GetCurrentTime)
REGISTER_COMPONENT(Unit)

void ParticleStartSizeChange::OnCreate() {
	// Gathered once, so an effect that is put below the object later is not resized through this
	// list.
	for (ParticleEffect* effect : object->GetAllInChildren<ParticleEffect>(true)) allParticles_.emplace_back(effect);
}
void ParticleStartSizeChange::SetMultiplier(float multiplier) {
	sizeMultiplier = multiplier;
	// The multiplier is stored before this, so the next OnEnable applies the latest one again.
	// Empty entries are passed over.
	for (auto& effect : autoChooseAll ? allParticles_ : ChooseParticle)
		if (effect) effect->SetSizeFactor(multiplier);
}

void AnimationEventCallback::DisableAnimator() {
	if (auto* animator = GetComponent<Animator>()) animator->SetEnabled(false);
}

static bool IsPrimary(const PointerEvent& e) { return e.button == int(MouseButton::Left); }

void UGUIEvent::OnPointerDown(const PointerEvent& e) {
	if (!IsPrimary(e)) return;
	isMoved_ = false;
	onPointerDown(e);
	onPointerDownWithSender(e, this);
}
void UGUIEvent::OnBeginDrag(const PointerEvent& e) {
	if (!IsPrimary(e)) return;
	// Stays set until the next press, so a release after a drag is no click, even back where it
	// began.
	isMoved_ = true;
	onBeginDrag(e);
}
void UGUIEvent::OnDrag(const PointerEvent& e) {
	if (IsPrimary(e)) onDrag(e);
}
void UGUIEvent::OnEndDrag(const PointerEvent& e) {
	if (IsPrimary(e)) onEndDrag(e);
}
void UGUIEvent::OnPointerUp(const PointerEvent& e) {
	if (!IsPrimary(e)) return;
	onPointerUp(e);
	if (!isMoved_) onClick(e);
}

void TestTargetAngle::OnUpdate(float) {
	if (!targetTrans) return;
	Vec3 way = targetTrans->Position() - object->Position();
	// Angle has no sign, so the cross product's height gives it: facing +z with the target at +x,
	// y is 1 and the angle +90.
	angle = Angle(object->Forward(), way) * (glm::cross(object->Forward(), way).y < 0 ? -1 : 1);
}

void GetCurrentTime::OnStart() { LogTrace("当前时间：" + DateUtils::GetDateTimeNowCheckCheat().Text()); }

/// Around the shapes on and below an object, as seen from where `toMeasure` leads.
static Bounds BoundsOfShapes(const SceneObject& object, const Mat4& toMeasure) {
	std::optional<Bounds> all;
	for (const MeshShape* shape : object.GetAllInChildren<MeshShape>(true)) {
		const Mesh& mesh = shape->Shown();
		for (int corner = 0; corner < 8; corner++) {
			// The three bits of the number choose the sides: corner 5 is binary 101 and gives (1,
			// -1, 1). All eight are needed, since a turned shape can reach furthest with whichever
			// corner.
			Vec3 side = Vec3(corner & 1, corner >> 1 & 1, corner >> 2) * 2.0f - 1.0f;
			Vec3 point = toMeasure * shape->object->Matrix() * Vec4((mesh.middle + mesh.half * side) * shape->ShownScale(), 1);
			// The first point begins the box. Beginning with an empty Bounds instead could draw in
			// a place where no shape is.
			if (!all) all = {point, point};
			all->Add(point);
		}
	}
	return all.value_or(Bounds());
}

Bounds MeshTool::ClacBounds(const SceneObject& object) { return BoundsOfShapes(object, Mat4(1)); }

Bounds MeshTool::SpownCollider(SceneObject& target) {
	// The inverse takes world points back into the target's own space, in which the collider's
	// centre and size are given.
	Bounds bounds = BoundsOfShapes(target, glm::inverse(target.Matrix()));
	auto* box = TavroUtils::AddMissingComponent<BoxCollider>(target);
	box->SetCenter(bounds.Center());
	box->SetSize(bounds.Size());
	return bounds;
}
