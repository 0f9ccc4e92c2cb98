#include <cstdio>
#include <cstdlib>
#include <map>
#include <thread>

#include "tests/play/Verdicts.h"

namespace {
using namespace Verdicts;

size_t Cores() {
	const char* limit = std::getenv("CMAKE_BUILD_PARALLEL_LEVEL");
	return limit ? size_t(std::max(1, std::atoi(limit))) : std::max(1u, std::thread::hardware_concurrency());
}

class Gauge {
public:
	Gauge(ProvingGround& ground, std::string family, std::string name)
	    : ground_(ground), family_(std::move(family)), name_(std::move(name)) {}

	/// Bought at home, so that each fight begins with it.
	void MeasureLasting(const std::vector<Ware>& wares, FightMode mode) {
		std::vector<const Ware*> picked = Pick(wares, mode);
		Measure(picked, mode, [&] { return ground_.Enter(mode); });
	}

	/// Bought in a fight, which begins once for all of them.
	void MeasureOfRuns(const std::vector<Ware>& wares, FightMode mode) {
		std::vector<const Ware*> wanted = Pick(wares, mode), picked;
		if (wanted.empty()) return;
		auto enter = [&] { return Wares::EnterShopping(ground_, mode); };
		Futures::Answer offered = Futures::Of([&] {
			Futures::Answer each;
			if (enter())
				for (const Ware* ware : wanted) each.push_back(Wares::IsOffered(*ware));
			return each;
		});
		for (size_t i = 0; i < wanted.size(); i++)
			if (offered.empty() || offered[i]) picked.push_back(wanted[i]);
		Futures::Answer told = Futures::Of([&] {
			if (!enter()) return Futures::Answer();
			return Packed(Measure(picked, mode, [&] { return ground_.Play(0.3f), true; }));
		});
		std::vector<Readings> readings = Unpacked(told, picked);
		for (size_t i = 0; i < picked.size(); i++)
			Judge(*picked[i], mode, readings[i], told.empty()); // else the copy has told it
	}

	void PrintUnmeasured(const std::vector<Ware>& wares) const {
		auto print = [](const Ware& ware, const std::string& level) {
			std::printf(
			    "%-10s %-28s %2s not measured: %s\n", ware.family.c_str(), ware.name.c_str(), level.c_str(), ware.whyNot.c_str());
		};
		for (const Ware& ware : wares) {
			if (!IsWanted(ware) || ware.whyNot.empty()) continue;
			if (!ware.yardstick) print(ware, "");
			for (int level = 1; ware.yardstick && level <= ware.levels; level++)
				if (ware.promise(level) == Ware::Unread) print(ware, std::to_string(level));
		}
	}

	/// False when any level failed.
	bool PrintCounts() const {
		int failed = 0;
		for (auto& [family, counts] : counts_) {
			std::printf("%s:", family.c_str());
			for (auto& [verdict, count] : counts)
				std::printf(" %d %s", count, verdict.c_str()), failed += verdict != Ok ? count : 0;
			std::printf("\n");
		}
		return !failed;
	}

private:
	bool IsWanted(const Ware& ware) const {
		return (family_.empty() || ware.family == family_) && (name_.empty() || ware.name.starts_with(name_));
	}
	std::vector<const Ware*> Pick(const std::vector<Ware>& wares, FightMode mode) const {
		std::vector<const Ware*> picked;
		for (const Ware& ware : wares)
			if (IsWanted(ware) && ware.yardstick && std::ranges::count(ware.modes, mode)) picked.push_back(&ware);
		return picked;
	}

	/// What fails may have had bad luck: it fights again, so often that chance evens out.
	std::vector<Readings> Measure(const std::vector<const Ware*>& wares, FightMode mode, const std::function<bool()>& begin) {
		constexpr int ManyFights = 12;
		std::vector<Readings> readings = Fight(wares, begin);
		std::vector<size_t> doubtful;
		for (size_t i = 0; i < wares.size(); i++)
			if (!Passes(*wares[i], readings[i])) doubtful.push_back(i);
		std::vector<const Ware*> again;
		for (size_t no : doubtful) again.push_back(wares[no]);
		int usual = std::exchange(Yardsticks::fights, ManyFights);
		std::vector<Readings> evened = Fight(again, begin);
		Yardsticks::fights = usual;
		for (size_t i = 0; i < again.size(); i++) readings[doubtful[i]] = std::move(evened[i]);
		for (size_t i = 0; i < wares.size(); i++) Judge(*wares[i], mode, readings[i], true);
		return readings;
	}

	/// Each level of each ware in a future of its own. `begin` leads from the purchase to the fight.
	std::vector<Readings> Fight(const std::vector<const Ware*>& wares, const std::function<bool()>& begin) {
		std::vector<Readings> readings(wares.size());
		std::map<Yardstick, Futures::Answer> without; // the same for all that build on nothing
		Futures lives(Cores());
		auto live = [&](const Ware& ware, int level, Futures::Answer& reading) {
			lives.Live([&, level] { return Read(ground_, ware, level, begin); },
			    [&reading](const Futures::Answer& answer) { reading = answer; });
		};
		for (size_t i = 0; i < wares.size(); i++) {
			const Ware& ware = *wares[i];
			readings[i].resize(size_t(ware.levels) + 1);
			if (!ware.IsPlain())
				live(ware, 0, readings[i][0]);
			else if (auto [base, isNew] = without.try_emplace(ware.yardstick); isNew)
				live(ware, 0, base->second);
			for (int level = 1; level <= ware.levels; level++) live(ware, level, readings[i][size_t(level)]);
		}
		lives.Wait();
		for (size_t i = 0; i < wares.size(); i++)
			if (wares[i]->IsPlain()) readings[i][0] = without[wares[i]->yardstick];
		return readings;
	}

	static Futures::Answer Packed(const std::vector<Readings>& readings) {
		Futures::Answer all;
		for (const Readings& levels : readings)
			for (const Futures::Answer& level : levels) {
				all.push_back(float(level.size()));
				all.insert(all.end(), level.begin(), level.end());
			}
		return all;
	}
	static std::vector<Readings> Unpacked(const Futures::Answer& all, const std::vector<const Ware*>& wares) {
		std::vector<Readings> readings;
		size_t at = 0;
		for (const Ware* ware : wares) {
			readings.emplace_back(size_t(ware->levels) + 1);
			for (Futures::Answer& level : readings.back()) {
				if (at >= all.size()) continue;
				size_t count = size_t(all[at++]);
				level.assign(all.begin() + long(at), all.begin() + long(at + count));
				at += count;
			}
		}
		return readings;
	}

	void Judge(const Ware& ware, FightMode mode, const Readings& readings, bool tells) {
		for (size_t level = 1; level < readings.size(); level++) JudgeLevel(ware, mode, readings, level, tells);
		std::fflush(stdout);
	}
	void JudgeLevel(const Ware& ware, FightMode mode, const Readings& readings, size_t level, bool tells) {
		if (ware.promise(int(level)) == Ware::Unread) return;
		Result result = ResultOf(ware, readings, level);
		counts_[ware.family][result.verdict]++;
		if (!tells) return;
		std::printf("%-10s %-28s %2zu %-8s %9s %9s  %s\n", ware.family.c_str(), ware.name.c_str(), level, ToText(mode).c_str(),
		    Written(ware.promise(int(level)), ware.unit).c_str(), Written(result.gain, ware.unit).c_str(), result.verdict);
		if (!std::getenv("READINGS")) return;
		for (auto* answer : {&readings[level - 1], &readings[level]}) {
			for (float reading : *answer) std::printf(" %g", double(reading));
			std::printf("\n");
		}
	}

	ProvingGround& ground_;
	std::string family_, name_;
	std::map<std::string, std::map<std::string, int>> counts_;
};
} // namespace

/// Buys each thing that a player can buy, level by level, and fights with it and without it in each mode where it should act.
/// Prints what each level promised and what it brought, and fails when one brought nothing, or missed it by more than its
/// precision allows: where chance plays a part, less than half or more than twice as much. With READINGS set, what was read
/// before and after follows each line.
int main(int argc, char** argv) {
	ProvingGround ground;
	auto argument = [&](int no) { return std::string(argc > no ? argv[no] : ""); };
	Gauge gauge(ground, argument(1), argument(3));
	std::vector<Ware> lasting = Wares::Lasting(), ofRuns = Wares::OfRuns();
	for (FightMode mode : AllOf<FightMode>()) {
		if (!argument(2).empty() && argument(2) != ToText(mode)) continue;
		gauge.MeasureLasting(lasting, mode);
		gauge.MeasureOfRuns(ofRuns, mode);
	}
	for (auto* wares : {&lasting, &ofRuns}) gauge.PrintUnmeasured(*wares);
	return !gauge.PrintCounts();
}
