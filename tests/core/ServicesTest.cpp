/*
 * Tries two services that code reaches through static calls: the event bus, which is a component
 * on an object of the scene, and the base class of singletons. Each test builds its own World
 * without assets, so nothing carries over between them. After Destroy a frame is run before the
 * test looks again at what is left.
 */
#include <gtest/gtest.h>

#include "game/core/EventManager.h"
#include "game/core/Singleton.h"

using namespace GameConstant;

namespace {
class Counter : public Singleton<Counter> {
	COMPONENT(Counter, Singleton<Counter>)

public:
	Counter* seenWhileCreated = nullptr;

private:
	// Instance() has to give this very object while it is still being created; otherwise a
	// singleton that asks for itself here would get nothing or start a second one.
	void OnCreate() override { seenWhileCreated = Instance(); }
};
REGISTER_COMPONENT(Counter)

struct Listener {
	std::string& log;
	std::string name;
	void operator()() const { log += name; }
};
} // namespace

TEST(EventManager, CallsListenersInOrderAndOnlyWhileTheyListen) {
	World w({});
	std::string log;
	SceneObject *a = w.Create("a"), *b = w.Create("b");
	EventManager::StartListening(EVENT_BOSS_ACTIVE, a, Listener{log, "lost"}); // there is no bus yet
	EventManager::TriggerEvent(EVENT_BOSS_ACTIVE);
	SceneObject* bus = w.Create("bus");
	bus->AddComponent<EventManager>();

	EventManager::StartListening(EVENT_BOSS_ACTIVE, a, Listener{log, "a"});
	EventManager::StartListening(EVENT_BOSS_ACTIVE, b, [&] {
		log += "b";
		EventManager::StopListening(EVENT_BOSS_ACTIVE, a); // counts from the next time on
		EventManager::StartListening(EVENT_BOSS_ACTIVE, a, Listener{log, "A"});
	});
	EventManager::TriggerEvent(EVENT_BOSS_ACTIVE);
	EXPECT_EQ(log, "ab");
	// The call before took a off and added it again, so a now stands behind b: this one adds "bA".
	EventManager::TriggerEvent(EVENT_BOSS_ACTIVE);
	EXPECT_EQ(log, "abbA");

	float healed = 0;
	EventManager::StartListening(EVENT_RESTORE_HP, a, [&](float share) { healed = share; });
	EventManager::TriggerEvent(EVENT_RESTORE_HP, 0.5f);
	EXPECT_EQ(healed, 0.5f);

	// Another scene brings another bus, which nobody listens to yet.
	w.Destroy(bus);
	w.Frame(0.02f);
	log.clear();
	w.Create("bus")->AddComponent<EventManager>();
	EventManager::TriggerEvent(EVENT_BOSS_ACTIVE);
	// The trigger above added nothing, because what b had registered went with the old bus.
	EventManager::StartListening(EVENT_BOSS_ACTIVE, b, Listener{log, "new"});
	EventManager::TriggerEvent(EVENT_BOSS_ACTIVE);
	EXPECT_EQ(log, "new");
}

TEST(Singleton, IsMadeOnceAndGoneForGood) {
	for (int start = 0; start < 2; start++) { // a new world is a new program
		World w({});
		Counter* counter = Counter::Instance();
		ASSERT_TRUE(counter);
		EXPECT_EQ(counter->seenWhileCreated, counter);
		EXPECT_EQ(Counter::Instance(), counter);
		EXPECT_EQ(counter->object->Name(), "(singleton) Counter");
		EXPECT_EQ(w.ObjectCount(), 1u);
		w.Destroy(counter->object);
		w.Frame(0.02f);
		// Asking again makes no second one; the next pass of the loop gets a new Counter from its
		// new World.
		EXPECT_EQ(Counter::Instance(), nullptr);
	}
}

TEST(Singleton, TakesTheOneThatASceneHolds) {
	World w({});
	Counter* placed = w.Create("placed")->AddComponent<Counter>();
	w.Create("second")->AddComponent<Counter>();
	EXPECT_EQ(Counter::Instance(), placed);
	// Two placed objects and no third: Instance() took the first one instead of making its own.
	EXPECT_EQ(w.ObjectCount(), 2u);
}
