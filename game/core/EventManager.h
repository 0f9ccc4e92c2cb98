#pragma once
#include <any>
#include <map>
#include <string_view>

#include "engine/core/Event.h"
#include "engine/core/World.h"
#include "game/core/GameConstant.h"

/// The event bus of a scene, placed in it. Who listens names the event (see GameConstant) and itself:
///
///	EventManager::StartListening(GameConstant::EVENT_KILL_ENEMY, this, &KillPanel::OnKill);
///	EventManager::StopListening(GameConstant::EVENT_KILL_ENEMY, this);
///	EventManager::TriggerEvent(GameConstant::EVENT_KILL_ENEMY, enemy);
///
/// Listeners leave when they are destroyed. The bus ends with its scene: what outlives a scene change
/// subscribes again. Without a bus nothing happens.
class EventManager : public Component {
	COMPONENT(EventManager, Component)

public:
	/// Has `handler` called whenever the event is raised, after those who listen already.
	template <class... P>
	static void StartListening(
	    const BusEvent<P...>& event, Object* owner, std::type_identity_t<std::function<void(P...)>> handler) {
		if (EventManager* bus = FindBus()) bus->EventOf(event).Add(owner, std::move(handler));
	}
	template <class T, class B, class... P>
	static void StartListening(const BusEvent<P...>& event, T* owner, void (B::*method)(P...)) {
		if (EventManager* bus = FindBus()) bus->EventOf(event).Add(owner, method);
	}
	/// Takes off everything by which `owner` listens to the event.
	template <class... P>
	static void StopListening(const BusEvent<P...>& event, const Object* owner) {
		if (EventManager* bus = CurrentBus()) bus->EventOf(event).Remove(owner);
	}
	/// Raises the event.
	template <class... P, class... A>
	static void TriggerEvent(const BusEvent<P...>& event, A&&... payload) {
		static_assert(sizeof...(A) == sizeof...(P), "the event carries something else");
		if (EventManager* bus = CurrentBus()) bus->EventOf(event).Raise(P{std::forward<A>(payload)}...);
	}

private:
	/// The bus of the loaded scene; only who starts to listen searches for it.
	static EventManager* FindBus();
	static EventManager* CurrentBus();

	template <class... P>
	Event<P...>& EventOf(const BusEvent<P...>& event) {
		std::any& slot = eventDictionary_[event.name];
		if (!slot.has_value()) slot = Event<P...>();
		return *std::any_cast<Event<P...>>(&slot);
	}

	std::map<std::string_view, std::any> eventDictionary_;
};
