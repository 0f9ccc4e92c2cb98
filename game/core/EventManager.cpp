/*
 * FindBus searches the world only while LastBus is empty and stores the result, which CurrentBus
 * reads without searching.
 */
#include "game/core/EventManager.h"

REGISTER_COMPONENT(EventManager)

namespace {
struct LastBus {
	Ref<EventManager> bus;
};
} // namespace

EventManager* EventManager::CurrentBus() { return World::Current()->Get<LastBus>().bus; }

EventManager* EventManager::FindBus() {
	Ref<EventManager>& bus = World::Current()->Get<LastBus>().bus;
	if (!bus) bus = World::Current()->Find<EventManager>();
	return bus;
}
