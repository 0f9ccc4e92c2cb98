#include "engine/anim/Animator.h"
#include "game/ui/widgets/Dim.h"

/// News that lies on nothing that is read just then. It waits while a panel has the player to itself, and until what came before
/// it at its place is gone. A panel that opens meanwhile hides it, and it comes again unless there was time to read it.
class TakesTurn : public Component {
	COMPONENT(TakesTurn, Component)

	float readingTime = 2; // real s
	FIELDS(readingTime)

	void OnUpdate(float) override {
		auto* clip = object->GetComponent<Animator>();
		bool isTurn = IsTurn();
		if (!isTurn && shownFor_ > readingTime) return world->Destroy(object);
		clip->SetSpeed(isTurn);
		if (!isTurn) clip->Play("Show"); // stays at its beginning, where nothing is seen
		shownFor_ = isTurn ? shownFor_ + world->time.realDelta : 0;
	}
	bool IsTurn() const {
		if (Dim::IsAnyShown(*world)) return false;
		for (SceneObject* other : object->Parent()->Children()) {
			if (other == object) return true;
			if (other->GetComponent<TakesTurn>() && other->Position() == object->Position()) return false;
		}
		return true;
	}

	float shownFor_ = 0; // real s
};
REGISTER_COMPONENT(TakesTurn)
