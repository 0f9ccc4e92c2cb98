#pragma once
#include <algorithm>
#include <functional>
#include <memory>
#include <vector>

#include "engine/core/Ref.h"

/// The world is being dropped, and half of it may be gone.
bool IsWorldEnding();

/// Something that happens, with an ordered list of listeners. An event that is being raised keeps the
/// listeners it began with; a listener that belongs to an object leaves when that is destroyed, not when
/// it is switched off. While the world ends, nobody is told anything.
template <class... Args>
class Event {
public:
	using Handler = std::function<void(Args...)>;

	/// Returns a number by which Remove finds this listener again.
	int Add(Handler handler) { return Append({++lastId_, false, {}, std::move(handler)}); }
	/// The listener leaves with its owner.
	int Add(Object* owner, Handler handler) { return Append({++lastId_, true, owner, std::move(handler)}); }
	/// A member function as listener: `event.Add(this, &Panel::Refresh)`.
	template <class T, class B>
	int Add(T* owner, void (B::*method)(Args...)) {
		return Add(static_cast<Object*>(owner), [owner, method](Args... args) { (owner->*method)(args...); });
	}

	void Remove(int id) {
		Filter([id](const Listener& l) { return l.id == id; });
	}
	/// Takes off all listeners of an owner.
	void Remove(const Object* owner) {
		Filter([owner](const Listener& l) { return l.owned && l.owner.Get() == owner; });
	}
	void Clear() { listeners_.reset(); }

	void Raise(Args... args) const {
		std::shared_ptr<const List> now = listeners_; // changes made meanwhile go to another list
		if (!now || IsWorldEnding()) return;
		for (const Listener& l : *now)
			if (!l.owned || l.owner) l.handler(args...);
	}
	void operator()(Args... args) const { Raise(args...); }

	size_t Count() const {
		size_t n = 0;
		if (listeners_)
			for (auto& l : *listeners_) n += !l.owned || l.owner;
		return n;
	}
	explicit operator bool() const { return Count() > 0; }

private:
	struct Listener {
		int id;
		bool owned;
		Ref<Object> owner;
		Handler handler;
	};
	using List = std::vector<Listener>;

	int Append(Listener l) {
		Filter([](const Listener& old) { return old.owned && !old.owner; });
		ListToChange().push_back(std::move(l));
		return lastId_;
	}
	template <class Test>
	void Filter(Test gone) {
		if (listeners_ && std::ranges::any_of(*listeners_, gone)) std::erase_if(ListToChange(), gone);
	}
	/// A new one while the event is being raised.
	List& ListToChange() {
		if (!listeners_)
			listeners_ = std::make_shared<List>();
		else if (listeners_.use_count() > 1)
			listeners_ = std::make_shared<List>(*listeners_);
		return *listeners_;
	}

	std::shared_ptr<List> listeners_;
	int lastId_ = 0;
};
