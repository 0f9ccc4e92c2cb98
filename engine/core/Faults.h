#pragma once
#include <string>
#include <vector>

/// One thing that is wrong with a file of the content.
struct Fault {
	std::string file; // on disk, or its path among the assets; empty: whichever is being looked at
	std::string text; // with the place in the file
	bool breaks = false; // until it is mended, nobody can judge what builds on the file or looks something up in it
	bool follows = false; // it may come of another fault: here, or in what the file builds on or looks up
	bool isIdle = false; // something is there for nothing: told only when all else is right, for its user may be broken
	std::string with = {}; // the other file, where two don't fit together
	/// What isn't there or isn't right, such as an asset: that is one fault, however many files ask for it. Those that follow
	/// from what one file is about are told together: all that a new item still lacks.
	std::string about = {};
};

/// A message like those of LogError, which begins with the file.
void LogFault(const Fault& fault);

/// Keeps the faults of a check until all is looked at, then tells only those that come of no other.
class Faults {
public:
	bool AreKept() const { return areKept_; }
	/// One that was told before the check began.
	void NoteTold(const Fault& fault);
	void Keep() { areKept_ = true; }
	void Add(Fault fault);
	/// Ends the keeping.
	void Tell();
	/// How many weren't told, since they may come of those that were.
	int HeldBack() const { return heldBack_; }
	/// Whether a file that may be read wrongly speaks of something.
	bool IsInABrokenFile(const std::string& words) const;

private:
	bool IsInherited(const Fault& fault) const;
	bool areKept_ = false;
	int heldBack_ = 0;
	std::vector<Fault> kept_;
	std::vector<std::string> brokenBefore_;
};
