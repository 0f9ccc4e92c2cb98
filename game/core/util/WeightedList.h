#pragma once
#include <vector>

#include "engine/core/World.h"

template <class T>
struct WeightedItem {
	int weight = 0;
	T item{};
	bool operator==(const WeightedItem&) const = default;
};

/// A list from which one entry is drawn by chance, each as likely as its weight.
template <class T>
class WeightedList : public std::vector<WeightedItem<T>> {
public:
	using std::vector<WeightedItem<T>>::vector;

	int GetTotalWeight() const {
		int total = 0;
		for (auto& entry : *this) total += entry.weight;
		return total;
	}
	/// An entry without weight when there is nothing to draw.
	WeightedItem<T> GetRandomWeightedItem() const {
		auto drawn = World::Current()->random.PickByWeight(*this, [](auto& entry) { return entry.weight; });
		return drawn == this->end() ? WeightedItem<T>() : *drawn;
	}
};
