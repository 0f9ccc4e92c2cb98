#pragma once
#include <cstdint>
#include <vector>

#include "engine/core/Math.h"

/// A source of chance that repeats itself for the same seed.
class Random {
public:
	explicit Random(uint64_t seed = 1) { Seed(seed); }
	void Seed(uint64_t seed);

	uint64_t Bits();
	/// 0 to 1, without 1.
	float Value();
	float Range(float low, float high) { return low + (high - low) * Value(); }
	/// From `low` up to, but not including, `high`; `low` when the range is empty.
	int Int(int low, int high);
	/// Both ends included.
	int Inclusive(int low, int high) { return Int(low, high + 1); }
	/// True with this chance of 0 to 1.
	bool Chance(float chance) { return Value() < chance; }
	Vec3 OnSphere();
	Vec3 InSphere();
	Vec2 InDisc();
	Quat Rotation();

	template <class T>
	void Shuffle(std::vector<T>& list) {
		for (int i = int(list.size()) - 1; i > 0; i--) std::swap(list[size_t(i)], list[size_t(Inclusive(0, i))]);
	}
	/// One of a list that is not empty.
	template <class T>
	auto& Pick(T& list) {
		return list[size_t(Int(0, int(list.size())))];
	}
	/// One of a list, each as likely as the whole number that `weightOf` gives for it; the list's end when all are 0.
	template <class List, class Weight>
	auto PickByWeight(List& list, Weight&& weightOf) {
		int total = 0;
		for (auto& item : list) total += weightOf(item);
		int roll = Int(0, total);
		auto it = std::begin(list);
		for (; it != std::end(list); ++it)
			if ((roll -= weightOf(*it)) < 0) break;
		return it;
	}

private:
	uint64_t state_ = 1;
};
