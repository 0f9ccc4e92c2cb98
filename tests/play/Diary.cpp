/*
 * Compares successive snapshots of a player's progress and prints what is new. Each note books the
 * difference from the last snapshot on one pastime and then replaces that snapshot, so it has to
 * come before the next pastime begins. The end of a day prints the day's sums and empties them,
 * while the accounts run on to the final table.
 */
#include "tests/play/Diary.h"

#include <cmath>
#include <cstdio>
#include <utility>

/// " Coin 120, Key 2", without those that are 0.
static std::string Listed(const Progress::Counts& counts, double factor = 1) {
	std::string text;
	for (auto& [name, count] : counts)
		if (count) text += (text.empty() ? " " : ", ") + name + " " + std::to_string(std::lround(count * factor));
	return text;
}
/// Things go by their names in the game, figures by plain words.
static bool IsThing(const std::string& name) { return std::isupper(name[0]); }

void Diary::Say(const std::string& text) const { std::printf("day %2d, minute %3.0f: %s\n", day_, played_ / 60, text.c_str()); }

void Diary::Note(const std::string& pastime, double played) {
	Progress now = Progress::Now();
	PastimeAccount& account = accounts_[pastime];
	// The exchange stores the new time and hands back the old one: 900 after 600 books 300 s. It
	// precedes Say, which prints played_.
	account.seconds += played - std::exchange(played_, played);
	if (account.times++ == 0) Say("first " + pastime);
	for (auto& [name, amount] : now.resources) {
		// A resource that last_ doesn't know yet is entered with 0, so its whole amount counts as
		// gained.
		int change = amount - last_.resources[name];
		(change > 0 ? account.gained : account.spent)[name] += std::abs(change);
		gainedToday_[name] += std::max(change, 0);
	}
	std::string news;
	for (auto& [name, count] : now.reached)
		if (IsThing(name) && !last_.reached.contains(name)) news += " " + name;
	for (const char* name : {"stages", "hard stages", "best slime", "gene layers"})
		if (now.reached[name] > last_.reached[name])
			news += std::string(" (") + name + " " + std::to_string(now.reached[name]) + ")";
	if (!news.empty()) Say("reached" + news);
	aims_.Note(day_, !news.empty());
	last_ = std::move(now);
}

void Diary::EndDay() {
	Progress::Counts figures = last_.reached;
	std::erase_if(figures, [](auto& figure) { return IsThing(figure.first); });
	std::printf("== day %d, %.0f minutes\n   gained%s\n   owns  %s\n   stands%s\n", day_++,
	    (played_ - std::exchange(playedYesterday_, played_)) / 60, Listed(std::exchange(gainedToday_, {})).c_str(),
	    Listed(last_.resources).c_str(), Listed(figures).c_str());
}

void Diary::PrintAccounts() const {
	std::printf("\npastime    times minutes\n");
	// Pay is scaled to 600 s: 50 coins in 300 s show as 100. At least one second is assumed, lest
	// it divide by zero.
	for (auto& [name, account] : accounts_)
		std::printf("%-11s %4d %7.0f  pays in ten minutes%s; took in all%s\n", name.c_str(), account.times, account.seconds / 60,
		    Listed(account.gained, 600 / std::max(account.seconds, 1.0)).c_str(), Listed(account.spent).c_str());
	// day_ starts at 1 and rises only in EndDay, so this is the number of days that have ended.
	aims_.PrintVerdict(day_ - 1, accounts_);
}
