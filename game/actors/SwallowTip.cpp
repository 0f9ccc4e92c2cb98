/*
 * Draws the swallow range around followTrans and a line with a marker to one enemy. ShowTip and
 * ShowLine only switch things on and remember the target; OnLateUpdate then moves them each frame.
 */
#include "game/actors/SwallowTip.h"

#include "engine/render/Trail.h"
#include "game/enemies/EnemyBase.h"

REGISTER_COMPONENT(SwallowTip)

constexpr Vec3 LineLift{0, 0.5f, 0}; // m

void SwallowTip::OnLateUpdate(float) {
	if (!followTrans) return;
	object->SetPosition(Flat(followTrans->Position()) + offset); // on the ground, also while the slime leaps
	// With no target left, line and marker go out instead of staying at their last place.
	if (!target_) return HideLine();
	if (marker) marker->SetPosition(Flat(target_->Position()) + offset);
	if (!swallowLines.empty() && swallowLines.front())
		swallowLines.front()->SetPoints(followTrans->Position() + LineLift, target_->Position() + LineLift);
}

void SwallowTip::SetRadius(float attachRange) {
	radius = attachRange;
	if (ring) ring->SetLocalScale({radius, 1, radius});
}
void SwallowTip::ShowTip(float attachRange) {
	SetRadius(attachRange);
	if (ring) ring->SetActive(true);
}
void SwallowTip::HideTip() {
	if (ring) ring->SetActive(false);
	HideLine();
}

void SwallowTip::ShowLine(const std::vector<Ref<EnemyBase>>& enemies) {
	// An empty list or an empty first entry clears the target, which is how HideLine works.
	target_ = !enemies.empty() && enemies.front() ? enemies.front()->object : nullptr;
	if (marker) marker->SetActive(bool(target_));
	for (size_t i = 0; i < swallowLines.size(); i++)
		if (swallowLines[i]) swallowLines[i]->object->SetActive(i == 0 && target_);
}
void SwallowTip::HideLine() { ShowLine({}); }
