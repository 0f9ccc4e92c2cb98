#include "engine/core/Faults.h"

#include <algorithm>
#include <map>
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
	if (fault.file.ends_with('?')) fault.file.pop_back();
	fault.missing = CurrentAssets().PathOf(fault.missing);
	auto isSame = [&](const Fault& other) { return other.text == fault.text && other.file == fault.file; };
	if (std::ranges::none_of(kept_, isSame)) kept_.push_back(std::move(fault));
}

void Faults::Tell() {
	const Assets& assets = CurrentAssets();
	// By path: files that build on a broken one or name it; with a "?" those whose check asked for one.
	std::set<std::string> doubtful;
	for (const std::string& file : brokenBefore_) doubtful.merge(assets.UsersOf(assets.PathOf(file)));
	std::map<std::string, std::set<std::string>> askers; // of what is missing
	for (const Fault& fault : kept_)
		if (!fault.missing.empty()) askers[fault.missing].insert(fault.file);

	std::vector<const Fault*> told;
	auto turnOf = [](const Fault& fault) { return !fault.follows ? 0 : fault.breaks ? 1 : 2; };
	for (int turn = 0; turn < 3; turn++) {
		std::set<std::string> broken;
		for (const Fault& fault : kept_) {
			if (turnOf(fault) != turn) continue;
			std::string path = assets.PathOf(fault.file);
			bool isDoubtful = doubtful.contains(path) || doubtful.contains(assets.PathOf(fault.with)) ||
			    (!fault.breaks && doubtful.contains(path + "?"));
			if (fault.follows && isDoubtful) continue;
			auto isKnown = [&](const Fault* other) { return !fault.missing.empty() && other->missing == fault.missing; };
			if (std::ranges::none_of(told, isKnown)) told.push_back(&fault);
			if (!fault.breaks) continue;
			broken.insert(path);
			doubtful.merge(assets.UsersOf(path));
		}
		doubtful.merge(broken); // only now: a file may have several faults of one kind
	}

	areKept_ = false;
	for (const Fault& fault : kept_) {
		if (std::ranges::count(told, &fault) == 0) continue;
		size_t others = fault.missing.empty() ? 0 : askers[fault.missing].size() - 1;
		LogFault({fault.file, fault.text + (others ? " (" + std::to_string(others) + " more files ask for it)" : "")});
	}
	heldBack_ = int(kept_.size() - told.size());
	kept_.clear();
}
