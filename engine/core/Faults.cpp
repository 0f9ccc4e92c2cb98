/*
 * Sorts the faults of a check into causes and consequences. While faults are kept, LogFault hands
 * them to Add, which settles file and subject and drops repeats; otherwise it logs at once and the
 * file of a breaking fault is remembered. Tell then goes from causes to consequences, marks the
 * users of broken files as doubtful, and logs what remains through LogFault again. Paths and
 * dependencies come from the current assets.
 */
#include "engine/core/Faults.h"

#include <algorithm>
#include <set>

#include "engine/core/World.h"

void LogFault(const Fault& fault) {
	World* world = World::Current();
	if (world && world->Get<Faults>().AreKept()) return world->Get<Faults>().Add(fault);
	if (world) world->Get<Faults>().NoteTold(fault);
	std::string name = world ? world->assets.NameOf(fault.file) : fault.file;
	LogError(name + (name.empty() ? "" : ": ") + fault.text);
}

void Faults::NoteTold(const Fault& fault) {
	if (fault.breaks) brokenBefore_.push_back(fault.file);
}
void Faults::Add(Fault fault) {
	if (fault.file.empty()) fault.file = CurrentAssets().Reader();
	// Without the "?" the same text from "a" and "a?" compares equal below and is kept once.
	if (fault.file.ends_with('?')) fault.file.pop_back();
	fault.about = CurrentAssets().PathOf(fault.about);
	auto isSame = [&](const Fault& other) { return other.text == fault.text && other.file == fault.file; };
	if (std::ranges::none_of(kept_, isSame)) kept_.push_back(std::move(fault));
}

/// Something that a file needs beside it.
static bool IsALack(const Fault& fault) { return fault.follows && !fault.breaks && !fault.about.empty(); }

/// A file on which this one builds has the same fault.
bool Faults::IsInherited(const Fault& fault) const {
	const Assets& assets = CurrentAssets();
	std::string path = assets.PathOf(fault.file);
	return std::ranges::any_of(kept_, [&](const Fault& other) {
		bool isSame = other.text == fault.text || (!fault.about.empty() && other.about == fault.about);
		std::string base = isSame ? assets.PathOf(other.file) : path;
		// Where two files use each other neither inherits, or a fault they share would be dropped
		// from both.
		return base != path && assets.UsersOf(base).contains(path) && !assets.UsersOf(path).contains(base);
	});
}

void Faults::Tell() {
	const Assets& assets = CurrentAssets();
	// By path: files that build on a broken one or name it; with a "?" those whose check asked for one.
	std::set<std::string> doubtful;
	for (const std::string& file : brokenBefore_) doubtful.merge(assets.UsersOf(assets.PathOf(file)));
	std::vector<const Fault*> told;
	// Turn 0 takes faults that stand on their own, 1 followers that break their file, 2 the other
	// followers, 3 the idle ones.
	auto turnOf = [](const Fault& fault) { return fault.isIdle ? 3 : !fault.follows ? 0 : fault.breaks ? 1 : 2; };
	for (int turn = 0; turn < 4; turn++) {
		if (turn == 3 && !told.empty()) break;
		std::set<std::string> broken;
		for (const Fault& fault : kept_) {
			if (turnOf(fault) != turn) continue;
			std::string path = assets.PathOf(fault.file);
			bool isDoubtful = doubtful.contains(path) || doubtful.contains(assets.PathOf(fault.with)) ||
			    (!fault.breaks && doubtful.contains(path + "?"));
			if (fault.follows && (isDoubtful || IsInherited(fault))) continue;
			// A second fault about the same subject isn't told, but if it breaks its file, the
			// marking below still happens.
			auto isKnown = [&](const Fault* other) { return !fault.about.empty() && other->about == fault.about; };
			if (std::ranges::none_of(told, isKnown)) told.push_back(&fault);
			if (!fault.breaks) continue;
			broken.insert(path);
			doubtful.merge(assets.UsersOf(path));
		}
		doubtful.merge(broken); // only now: a file may have several faults of one kind
	}

	// Must come before the logging below, or LogFault would put the messages back into kept_.
	areKept_ = false;
	std::vector<Fault> messages;
	for (const Fault& fault : kept_) {
		if (std::ranges::count(told, &fault) == 0) continue;
		// When three files ask for one asset, the told fault ends in " (2 more files ask for it)";
		// files that inherit the lack don't count.
		std::set<std::string> others;
		for (const Fault& other : kept_)
			if (!fault.about.empty() && other.about == fault.about && !IsInherited(other)) others.insert(other.file);
		others.erase(fault.file);
		std::string more = others.empty() ? ""
		    : others.size() == 1          ? " (one more file asks for it)"
		                                  : " (" + std::to_string(others.size()) + " more files ask for it)";
		std::string text = fault.text + more;
		auto isOfOneList = [&](const Fault& other) { return other.file == fault.file && IsALack(other) && IsALack(fault); };
		auto list = std::ranges::find_if(messages, isOfOneList);
		if (list == messages.end())
			messages.push_back({.file = fault.file, .text = text, .follows = fault.follows, .about = fault.about});
		else
			list->text += "; " + text;
	}
	for (const Fault& message : messages) LogFault({message.file, message.text});
	// Five kept and two told give 3, repeats about a told subject included. The pointers in told
	// lead into kept_, so clearing comes last.
	heldBack_ = int(kept_.size() - told.size());
	kept_.clear();
}

bool Faults::IsInABrokenFile(const std::string& words) const {
	const Assets& assets = CurrentAssets();
	return std::ranges::any_of(kept_, [&](const Fault& fault) {
		return fault.breaks && std::ranges::any_of(assets.FilesOf(assets.PathOf(fault.file)), [&](const std::string& file) {
			return AssetFile{*World::Current(), "", file}.Text().find(words) != std::string::npos;
		});
	});
}
