/*
 * Collects, pastime by pastime, when something new came, which runs opened a building and which
 * run was first won, and at the end prints whether the aims were met. Note does the collecting and
 * must be called after each pastime, because it dates what it finds by the run number of that
 * moment. PrintVerdict passes this and the caller's accounts to helpers that share one convention:
 * they return what is amiss, each piece with a leading space, and an empty text means that the aim
 * holds.
 */
#include "tests/play/Aims.h"

#include <algorithm>
#include <cmath>
#include <cstdio>

#include "game/core/util/Numbers.h"
#include "game/flow/rules/EndlessGameData.h"
#include "game/homebase/rules/BuilderDataControl.h"

static constexpr int FirstRuns = 5;
static constexpr int EarliestVictory = 5, LatestVictory = 9; // runs, the won one included
static constexpr int LongestSaving = 7; // days of income, for one entry of the workshop
static constexpr int WidestPayGap = 5; // the best mode's worth by the minute over the poorest one's

/// In coins.
static constexpr std::pair<const char*, int> WorthOfResources[] = {
    {"Coin", 1}, {"Diamond", 3}, {"Screw", 10}, {"Sugar", 15}, {"Token", 20}, {"Card", 30}, {"Key", 100}, {"Drug", 400}};
// Keys of the accounts: a mode spelled differently there would be skipped as not played.
static constexpr const char* PayingModes[] = {
    "run", "stage", "chapter", "race", "arena", "hole", "robot", "drill", "outskirts", "city", "waves"};

// A name without an entry counts as 0.
static int CountOf(const Progress::Counts& counts, const std::string& name) {
	return counts.contains(name) ? counts.at(name) : 0;
}

// `side` chooses the column, gained or spent, so that one loop serves both.
static int SumOver(const Aims::Accounts& accounts, Progress::Counts PastimeAccount::* side, const std::string& resource) {
	int sum = 0;
	for (auto& [pastime, account] : accounts) sum += CountOf(account.*side, resource);
	return sum;
}

// ---- What is amiss: nothing, where an aim holds

static std::string NumbersMissing(const std::set<int>& numbers, int last) {
	std::string missing;
	// Numbers beyond `last`, or a 0, are ignored: {0, 1, 2, 4} with 5 as the last gives " 3 5".
	for (int number = 1; number <= last; number++)
		if (!numbers.contains(number)) missing += " " + std::to_string(number);
	return missing;
}

static std::string IdleResources(const Aims::Accounts& accounts) {
	std::string idle;
	for (auto [resource, worth] : WorthOfResources) {
		if (!SumOver(accounts, &PastimeAccount::gained, resource))
			idle += FillText(" no {0} gained", {resource});
		else if (!SumOver(accounts, &PastimeAccount::spent, resource))
			idle += FillText(" no {0} spent", {resource});
	}
	return idle;
}

static std::string DearEntries(const Aims::Accounts& accounts, int days) {
	std::string dear;
	for (auto& item : BuilderDataControl::Instance()->builderList) {
		auto [resource, price] = item.unlockRes;
		// Compares price with seven days of average income, multiplied out to avoid rounding. With
		// 1000 gained in 10 days, 700 still passes (7000 > 7000 is false) and 701 is dear. For a
		// resource never gained, any price above 0 is.
		if (price * days > LongestSaving * SumOver(accounts, &PastimeAccount::gained, ToText(resource)))
			dear += " " + ToText(item.builderItemType);
	}
	return dear;
}

/// Prints what a minute of each mode was worth.
static std::string PoorModes(const Aims::Accounts& accounts) {
	std::map<std::string, int> pay;
	int best = 0;
	std::printf("worth by the minute:");
	for (const char* mode : PayingModes) {
		if (!accounts.contains(mode)) continue;
		const PastimeAccount& account = accounts.at(mode);
		int coins = 0;
		for (auto [resource, worth] : WorthOfResources) coins += worth * CountOf(account.gained, resource);
		// At least one second is assumed, so an account without time doesn't divide by zero. 600
		// coins' worth in 120 s makes 300. What was spent is not taken off.
		pay[mode] = int(std::lround(coins * 60 / std::max(account.seconds, 1.0)));
		best = std::max(best, pay[mode]);
		std::printf(" %s %d", mode, pay[mode]);
	}
	std::printf("\n");
	std::string poor;
	// Needs the best of the whole list, hence a second loop. Exactly a fifth passes: with 500 as
	// the best, 100 is enough and 99 is poor.
	for (auto& [mode, worth] : pay)
		if (worth * WidestPayGap < best) poor += " " + mode;
	return poor;
}

void Aims::Note(int day, bool isNews) {
	if (isNews) daysWithNews_.insert(day);
	// Counts buildings whose condition is met, whether bought or not; other entries of the
	// workshop don't matter here.
	int open = int(std::ranges::count_if(BuilderDataControl::Instance()->builderList,
	    [](auto& item) { return ToText(item.builderItemType).starts_with("Building") && item.unlockCondition.CanUnlock(); }));
	// Only a rise since the last call is booked, under the latest finished run. Those open from
	// the start count as a rise at the first call.
	if (open > openBuildings_) runsThatOpened_.insert(EndlessGameData::Instance().GetFinishStageNo());
	openBuildings_ = open;
	// Taken once, at the first call that finds a win. Were Note called only some runs later, it
	// would name too late a run.
	if (const EndlessGameData& ever = EndlessGameData::Instance(); !firstWonRun_ && ever.GetFinishAllCount())
		firstWonRun_ = ever.GetFinishStageNo();
}

static std::string UntimelyVictory(int run) {
	std::printf("first run won: %d\n", run);
	// Both limits belong to the aim: 5 and 9 return an empty text.
	return run < EarliestVictory ? " coming too soon" : run > LatestVictory ? " coming too late" : "";
}

void Aims::PrintVerdict(int days, const Accounts& accounts) const {
	auto tell = [](const char* aim, const std::string& amiss) {
		std::printf("aim %s: %s%s\n", aim, amiss.empty() ? "holds" : "MISSED by", amiss.c_str());
	};
	tell("a building after each of the first runs", NumbersMissing(runsThatOpened_, FirstRuns));
	tell("the first run is won between the fifth and the ninth try",
	    firstWonRun_ ? UntimelyVictory(firstWonRun_) : " never being won");
	// A 0 means that no run was won, which must not be judged as a run that came too soon.
	tell("something new every day", NumbersMissing(daysWithNews_, days));
	tell("every resource is gained and spent", IdleResources(accounts));
	tell("no entry costs more than a week's income", DearEntries(accounts, days));
	// PoorModes prints its figures while the argument is worked out, so they stand above this
	// aim's line; the first victory's line does the same.
	tell("no mode pays under a fifth of the best", PoorModes(accounts));
}
