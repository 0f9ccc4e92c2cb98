/*
 * Holds the animation at its start until it is this object's turn, then counts the time it is
 * shown, and destroys it when the turn ends after it was read.
 */
#include "game/ui/widgets/TakesTurn.h"

#include "engine/anim/Animator.h"
#include "game/ui/widgets/Dim.h"

REGISTER_COMPONENT(TakesTurn)

void TakesTurn::OnUpdate(float) {
	auto* clip = object->GetComponent<Animator>();
	bool isTurn = IsTurn(), wasRead = shownFor_ > readingTime;
	if (!isTurn && wasRead) return world->Destroy(object);
	clip->SetSpeed(isTurn);
	if (!isTurn) clip->Play("Show"); // stays at its beginning, where nothing is seen
	shownFor_ = isTurn ? shownFor_ + world->time.realDelta : 0;
	// wasRead dates from before this frame's time was added, so onRead fires just once.
	if (!wasRead && shownFor_ > readingTime) onRead();
}

bool TakesTurn::IsTurn() const {
	if (Dim::IsAnyShown(*world)) return false;
	for (SceneObject* other : object->Parent()->Children()) {
		if (other == object) return true;
		if (other->GetComponent<TakesTurn>() && other->Position() == object->Position()) return false;
	}
	return true;
}
