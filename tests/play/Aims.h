#pragma once
#include <set>
#include <vector>

#include "tests/play/Progress.h"

/// What one kind of pastime has taken and given, all times together.
struct PastimeAccount {
	int times = 0;
	double seconds = 0;
	Progress::Counts gained, spent;
};

/// Judges a new player's days by the aims of docs/economy.md. Luck takes part, so it only tells: it fails nothing.
class Aims {
public:
	using Accounts = std::map<std::string, PastimeAccount>;

	/// After each pastime. `isNews`: it has brought something that he never had.
	void Note(int day, bool isNews);
	/// A line for each aim, "holds" or "MISSED" with what is amiss. The game must be running.
	void PrintVerdict(int days, const Accounts& accounts) const;
	/// Which of his runs it was; 0: none yet.
	int FirstWonRun() const { return firstWonRun_; }

private:
	std::set<int> daysWithNews_;
	std::set<int> runsThatOpened_; // a building, which then stood or was for sale
	int openBuildings_ = 0;
	int firstWonRun_ = 0;
};
