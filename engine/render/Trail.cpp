/*
 * Keeps the recent places of a moving object and drops those older than time, even while it isn't
 * emitting.
 */
#include "engine/render/Trail.h"

REGISTER_COMPONENT(Trail)
REGISTER_COMPONENT(Line)

void Trail::OnEnable() { Clear(); }
void Trail::Clear() { pieces_.clear(); }

void Trail::OnLateUpdate(float) {
	double now = world->time.now;
	std::erase_if(pieces_, [&](const Piece& p) { return now - p.at > time; });
	if (!emitting) return;
	Vec3 at = object->Position();
	// The newest piece moves along until it is step away from the one before it; then another is
	// added.
	if (pieces_.size() < 2 || Distance(pieces_[pieces_.size() - 2].place, at) >= step)
		pieces_.push_back({at, now});
	else
		pieces_.back() = {at, now}; // the head stays with the object
}
