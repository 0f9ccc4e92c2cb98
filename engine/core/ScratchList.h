#pragma once
#include <vector>

#include "engine/core/World.h"

/// A list for the length of one call. Its memory is used again by the next one.
template <class T>
class ScratchList {
public:
	explicit ScratchList(World& world) : shelf_(world.Get<Shelf>()) {
		if (shelf_.lists.empty()) return;
		items = std::move(shelf_.lists.back());
		shelf_.lists.pop_back();
	}
	~ScratchList() {
		items.clear();
		shelf_.lists.push_back(std::move(items));
	}
	ScratchList(const ScratchList&) = delete;

	std::vector<T> items;

private:
	struct Shelf {
		std::vector<std::vector<T>> lists;
	};
	Shelf& shelf_;
};
