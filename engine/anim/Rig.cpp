/*
 * Bends two-bone limbs towards their targets, then blends by weight from the rotations stored at
 * creation to the solved ones.
 */
#include "engine/anim/Rig.h"

#include <algorithm>

REGISTER_COMPONENT(Rig)

/// Turns both bones so that the tip lies on the target, or as near as their lengths allow.
static void ReachOut(const Rig::Limb& limb) {
	Vec3 root = limb.upper->Position(), way = limb.target->Position() - root;
	float upper = Distance(root, limb.lower->Position()), lower = limb.lowerLength * limb.upper->WorldScale().z;
	// Keeps the triangle closed: bones of 2 and 1 allow a span from 1 to 3.
	float span = std::clamp(glm::length(way), std::abs(upper - lower), upper + lower);
	if (span <= 0 || upper <= 0) return;
	Quat along = LookRotation(way);
	// Law of cosines at the root: bones and span of 1 give acos(0.5), 60 degrees.
	float lift = std::acos(std::clamp((upper * upper + span * span - lower * lower) / (2 * upper * span), -1.0f, 1.0f));
	limb.upper->SetRotation(along * Euler({-lift / DegToRad, 0, 0}));
	// Needs the joint's position after the upper bone has turned.
	Vec3 down = glm::conjugate(along) * (root + along * Forward * span - limb.lower->Position());
	limb.lower->SetRotation(along * Euler({std::atan2(-down.y, down.z) / DegToRad, 0, 0}));
}

void Rig::OnCreate() {
	// Erased before rest_ is filled, so that both lists share their indices.
	std::erase_if(limbs, [](const Limb& limb) { return !limb.upper || !limb.lower || !limb.target; });
	for (const Limb& limb : limbs) rest_.emplace_back(limb.upper->LocalRotation(), limb.lower->LocalRotation());
}

void Rig::OnLateUpdate(float) {
	for (size_t i = 0; i < rest_.size(); i++) {
		const Limb& limb = limbs[i];
		if (!limb.upper || !limb.lower || !limb.target) continue;
		if (weight > 0) ReachOut(limb);
		limb.upper->SetLocalRotation(glm::slerp(rest_[i].first, limb.upper->LocalRotation(), weight));
		limb.lower->SetLocalRotation(glm::slerp(rest_[i].second, limb.lower->LocalRotation(), weight));
	}
}
