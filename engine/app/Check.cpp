#include "engine/app/Check.h"

#include <filesystem>
#include <nlohmann/json.hpp>

#include "engine/core/World.h"

namespace {
struct Kind {
	std::string placeOrEnding;
	ContentCheck check;
};
std::vector<Kind>& ContentKinds() {
	static std::vector<Kind> kinds; // filled before main() begins
	return kinds;
}

/// Templates and tuning: a data asset names its "type".
void CheckJson(World& world, const std::string& path) {
	bool tuning = false;
	std::string file = world.assets.FileOf(path);
	bool whole = JsonOf::Parse(
	    AssetFile{world, path, file}.Text(), file, [&](const Json& j) { tuning = j.is_object() && j.contains("type"); });
	if (!whole) return;
	if (tuning)
		world.assets.Load<DataAsset>(path);
	else
		world.assets.Load<Template>(path);
}
const bool checksJson = AddContentCheck(".json", CheckJson);
const bool checksLayers = AddContentCheck("settings/Layers", [](World&, const std::string&) {}); // read as the world begins
const bool checksNotes = AddContentCheck(".md", [](World&, const std::string&) {}); // for people: licences
const bool checksScenes =
    AddContentCheck("scenes/", [](World& world, const std::string& path) { world.CheckScene(path.substr(7)); });
} // namespace

bool AddContentCheck(std::string placeOrEnding, ContentCheck check) {
	ContentKinds().push_back({std::move(placeOrEnding), check});
	return true;
}

/// A place tells more than an ending, a long place more than a short one.
static const Kind* KindOf(const std::string& path, const std::string& ending) {
	const Kind* best = nullptr;
	size_t bestWeight = 0;
	for (const Kind& k : ContentKinds()) {
		bool byEnding = k.placeOrEnding[0] == '.';
		size_t weight = byEnding ? 1 : 1 + k.placeOrEnding.size();
		if (weight <= bestWeight || !(byEnding ? ending == k.placeOrEnding : path.starts_with(k.placeOrEnding))) continue;
		best = &k;
		bestWeight = weight;
	}
	return best;
}

int CheckContent(World& world) {
	int before = world.errorCount;
	for (const std::string& path : world.assets.List("")) {
		bool first = true;
		for (const std::string& file : world.assets.FilesOf(path)) {
			std::string ending = std::filesystem::path(file).extension().string();
			if (const Kind* kind = KindOf(path, ending))
				kind->check(world, std::exchange(first, false) ? path : path + ending);
			else
				LogError(file + ": nothing in the game reads such a file");
		}
	}
	return world.errorCount - before;
}
