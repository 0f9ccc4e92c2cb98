#pragma once
#include "tests/play/Aims.h"

/// Prints how a new player gets on: when he reached what, what he had each evening, and what each pastime paid.
class Diary {
public:
	/// What he has now is what that pastime has left him with. `played`: s since the very first start.
	void Note(const std::string& pastime, double played);
	/// A line of its own, with day and minute.
	void Say(const std::string& text) const;
	void EndDay();
	/// With the verdict on the balance.
	void PrintAccounts() const;

	int Day() const { return day_; }
	int FirstWonRun() const { return aims_.FirstWonRun(); }
	bool HasTried(const std::string& pastime) const { return accounts_.contains(pastime); }

private:
	int day_ = 1;
	double played_ = 0, playedYesterday_ = 0; // s
	Progress last_;
	Progress::Counts gainedToday_;
	Aims::Accounts accounts_;
	Aims aims_;
};
