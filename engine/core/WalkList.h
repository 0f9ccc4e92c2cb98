#pragma once
#include <algorithm>
#include <vector>

#include "engine/core/Prefetch.h"

/// An ordered list that may change while it is walked: what was removed gets no further call, additions
/// join from the next walk on. `T` is a pointer or another type with an empty value.
template <class T>
class WalkList {
public:
	void Add(T item) { items_.push_back(std::move(item)); }
	bool Remove(const T& item) {
		auto it = std::find(items_.begin(), items_.end(), item);
		if (it == items_.end()) return false;
		RemoveAt(size_t(it - items_.begin()));
		return true;
	}
	bool Contains(const T& item) const { return std::find(items_.begin(), items_.end(), item) != items_.end(); }
	void Clear() {
		for (T& item : items_) item = T{};
		holes_ = true;
		Tidy();
	}

	template <class Visit>
	void Each(Visit&& visit) {
		Walk([&](size_t, T item) { visit(item); });
	}
	/// The same for a long list of pointers; `next` tells what else a visit reads.
	template <class Next, class Visit>
	void EachFetching(Next&& next, Visit&& visit) {
		Walk([&](size_t i, T item) { FetchAhead(items_, i, next), visit(item); });
	}
	/// The first item that passes the test, or the empty value.
	template <class Test>
	T First(Test&& test) const {
		for (const T& item : items_)
			if (item != T{} && test(item)) return item;
		return T{};
	}
	size_t Count() const {
		return size_t(std::count_if(items_.begin(), items_.end(), [](const T& i) { return i != T{}; }));
	}

private:
	template <class Visit>
	void Walk(Visit&& visit) {
		walks_++;
		for (size_t i = 0, n = items_.size(); i < n; i++)
			if (T item = items_[i]; item != T{}) visit(i, item);
		walks_--;
		Tidy();
	}
	void RemoveAt(size_t i) {
		if (walks_) {
			items_[i] = T{};
			holes_ = true;
		} else {
			items_.erase(items_.begin() + long(i));
		}
	}
	void Tidy() {
		if (walks_ || !holes_) return;
		std::erase_if(items_, [](const T& i) { return i == T{}; });
		holes_ = false;
	}

	std::vector<T> items_;
	int walks_ = 0;
	bool holes_ = false;
};
