#pragma once
#include <cmath>
#include <numeric>

#include "tests/play/Yardsticks.h"

/// What yardsticks have in common.
namespace Measuring {
/// Takes one reading for each entry of a list, each from this very moment.
template <class List, class Read>
Futures::Answer ForEach(const List& list, Read read) {
	Futures::Answer all;
	for (auto& one : list) {
		Futures::Answer answer = Futures::Of([&] { return Futures::Answer{float(read(one))}; });
		if (answer.empty()) return {};
		all.push_back(answer.front());
	}
	return all;
}

/// The average of several fights that differ by chance alone; not a number when one broke.
template <class Read>
float OverFights(ProvingGround& ground, Read read) {
	std::vector seeds(size_t(Yardsticks::fights), uint64_t(0));
	std::iota(seeds.begin(), seeds.end(), 1);
	Futures::Answer fights = ForEach(seeds, [&](uint64_t seed) { return ground.world.random.Seed(seed), read(); });
	return fights.empty() ? NAN : std::accumulate(fights.begin(), fights.end(), 0.0f) / float(fights.size());
}

inline constexpr float FightTime = 60; // s

/// What is lost in a second, from the first loss to the last: so even a gain shows that is worth less than one hit. No two
/// frames are alike, as on a real device, or an attack that is faster by less than a frame would be none.
template <class Lost>
double LossRate(ProvingGround& ground, Lost lost, float seconds = FightTime) {
	double first = -1, last = 0, sum = 0;
	Random device(1);
	for (double end = ground.world.time.now + double(seconds); ground.world.time.now < end;) {
		ground.world.Frame(device.Range(0.8f, 1.2f) / 60);
		double loss = lost();
		if (loss <= 0) continue;
		if (first < 0)
			first = ground.world.time.now;
		else
			sum += loss;
		last = ground.world.time.now;
	}
	return last > first ? sum / (last - first) : 0;
}

/// What he has lost since the last time; he gets it back.
inline int Refill(ActorBase& actor) { return actor.MaxHp - std::exchange(actor.CurrentHp, actor.MaxHp); }

/// Fights as that role, with an anvil ahead, well within his reach.
EnemyBase& FaceAnvil(ProvingGround& ground, const char* role);
/// Well within the reach that his table gives him, m.
float InReach(ActorBase& actor);
} // namespace Measuring
