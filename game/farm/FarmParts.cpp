/*
 * Lets a piece be picked up, carried and put down, and animates what belongs to it. A press that
 * the subclass accepts stores the pointer's id, which is also the sign that the piece is held.
 * Carry then keeps the piece under that pointer, and the release of the same pointer frees it and
 * hands over to OnRelease. The popup and the pad's pointer at the end work on their own.
 */
#include "game/farm/FarmParts.h"

#include <algorithm>

#include "engine/input/Input.h"
#include "engine/physics/Physics.h"
#include "engine/render/Camera.h"
#include "engine/render/MeshShape.h"
#include "engine/ui/UiSystem.h"
#include "game/farm/MergeControl.h"
#include "game/input/UIManager.h"
#include "game/input/VirtualMouse.h"

REGISTER_COMPONENT(FarmPiece)
REGISTER_COMPONENT(FarmPopup)

static constexpr float DropReach = 0.4f, DropDepth = 10; // m
static constexpr float HighlightTime = 0.2f; // s
static constexpr float PopupScale = 1.5f, PopupTime = 0.5f; // s

// ---- FarmPiece

void FarmPiece::OnCreate() {
	farm_ = object->GetInParents<MergeControl>();
	tipRenderer->color = normalTipColor;
	if (!farm_) ShowOnly();
}
// Takes away what could lead to a press: OnPointerDown uses farm_ without a test, and outside of a
// farm it is null.
void FarmPiece::ShowOnly() {
	canvasGo->SetActive(false);
	tipRenderer->SetEnabled(false);
	navMeshObstacle->SetActive(false);
	if (auto* collider = GetComponent<Collider>()) collider->SetEnabled(false);
	SetEnabled(false);
}

void FarmPiece::OnPointerDown(const PointerEvent& e) {
	// OnPress is asked last, when nothing else speaks against it. A second finger on a held piece
	// is ignored.
	if (e.button == int(MouseButton::Left) && !IsHeld() && farm_->CanMerge && OnPress()) pointer_ = e.pointer;
}
void FarmPiece::OnPointerUp(const PointerEvent& e) {
	// An empty optional equals no id, so a piece that isn't held ignores releases, as a held one
	// does those of other pointers.
	if (pointer_ != e.pointer) return;
	pointer_.reset();
	// The drop counts where the pointer was let go, not where the last frame left the piece.
	// IsHeld is already false when OnRelease runs.
	MoveUnder(e.position);
	OnRelease();
}
void FarmPiece::Carry(float dt) {
	if (!IsHeld()) return;
	Vec3 before = object->Position();
	// If the pointer isn't listed in this frame, the piece stays where it is and OnCarry gets a
	// move of zero.
	for (const Pointer& pointer : world->Get<Input>().Pointers())
		if (pointer.id == pointer_) MoveUnder(pointer.position);
	OnCarry(object->Position() - before, dt);
}
void FarmPiece::MoveUnder(Vec2 screenPoint) {
	object->SetPosition(world->Get<Cameras>().Now().ScreenRay(screenPoint).AtHeight(0));
}

std::vector<Collider*> FarmPiece::Below(int layer) const {
	Vec3 here = object->Position();
	std::vector<RayHit> hits;
	// A sphere forgives more than a ray: a target whose edge is 0.3 m beside the piece's centre is
	// still within the reach of 0.4 m.
	world->Get<Physics>().SphereCastAll(here, DropReach, -Up, DropDepth, 1u << layer, hits);
	std::vector<Collider*> found;
	for (const RayHit& hit : hits)
		if (hit.collider->object != object) found.push_back(hit.collider);
	std::ranges::stable_sort(found, {}, [here](Collider* c) { return FlatDistance(c->object->Position(), here); });
	return found;
}

void FarmPiece::Appear(float scale, float seconds, float delay) {
	for (auto [part, size] :
	    {std::pair(modelTrans.Get(), scale), {tipRenderer->object, 1}, {mergeTipGo.Get(), 1}, {canvasGo.Get(), 1}}) {
		// Set at once, so that nothing shows during the delay. Only the model grows to `scale`;
		// the other parts grow to 1.
		part->SetLocalScale(Vec3(0));
		world->tweens.Scale(part, size, seconds).Ease(Ease::OutBack).Delay(delay);
	}
}
void FarmPiece::Lift(float height, float seconds, float delay) {
	// Lift and Highlight both move modelTrans, so each kills its own last tween by its ref and
	// leaves the other's running.
	lift_.Kill();
	lift_ = world->tweens.LocalMove(modelTrans, Up * height, seconds).Delay(delay);
}
void FarmPiece::Highlight(bool on, float scale) {
	tipRenderer->color = on ? mergeTipColor : normalTipColor;
	growth_.Kill();
	growth_ = world->tweens.Scale(modelTrans, scale, HighlightTime).Ease(Ease::OutBack);
}

// ---- FarmPopup

void FarmPopup::SetOpen(bool open) {
	if (std::exchange(isOpen_, open) == open) return;
	// Also drops a closing under way, whose end would hide a popup that was opened again within
	// its 0.5 s.
	world->tweens.Kill(object);
	if (open) {
		object->SetActive(true);
		object->SetLocalScale(Vec3(0));
		world->tweens.Scale(object, PopupScale, PopupTime).Ease(Ease::OutBack);
	} else {
		world->tweens.Scale(object, 0, PopupTime).Ease(Ease::InBack).OnComplete([this] { object->SetActive(false); });
	}
}

/// Gives who plays with a pad or keys a pointer. Panels are worked by their focus, so it is gone while one is open.
class FarmPadPointer : public Component {
	COMPONENT(FarmPadPointer, Component)

	Needed<MyVirtualMouseInput> pointer;
	FIELDS(pointer)

	void OnUpdate(float) override {
		const InputDevice* used = world->Get<Input>().LastUsed();
		// The virtual mouse is a device too. If its own movement counted as last used, the pointer
		// would switch itself off, so the last other device decides.
		if (used && used != pointer->VirtualMouse()) isNeeded_ = !used->IsPointer();
		pointer->object->SetActive(isNeeded_ && UIManager::TopOrder() == 0);
	}

	bool isNeeded_ = false;
};
REGISTER_COMPONENT(FarmPadPointer)
