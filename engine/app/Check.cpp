#include "engine/app/Check.h"

#include <filesystem>
#include <nlohmann/json.hpp>
#include <set>

#include "engine/app/LooseEnds.h"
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
const bool checksScenes = AddContentCheck("scenes/", [](World& world, const std::string& path) {
	std::string file = world.assets.FileOf(path);
	world.CheckScene(path.substr(7), [&](const SceneObject& top) { world.Get<LooseEnds>().Look(file, top); });
});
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

/// Of two equal keys only the later one is read, so a copied line would silently take the place of its original.
static void CheckKeys(const AssetFile& source) {
	std::vector<std::set<std::string>> open; // the keys so far of each object that has begun
	bool isBase = false;
	auto note = [&](int, Json::parse_event_t event, Json& key) {
		if (event == Json::parse_event_t::value && isBase && key.is_string())
			source.world.Get<LooseEnds>().NoteBase(source.file, source.world.assets.FileOf(key.get<std::string>()));
		isBase = event == Json::parse_event_t::key && key.get_ref<const std::string&>() == "from";
		if (event == Json::parse_event_t::object_start) open.emplace_back();
		if (event == Json::parse_event_t::object_end) open.pop_back();
		if (event == Json::parse_event_t::key && key != "//" && !open.back().insert(key.get<std::string>()).second)
			LogError(source.file + ": " + key.dump() + " stands twice in one place; a second child or component ends in #2");
		return true;
	};
	std::ignore = Json::parse(source.Text(), note, false, true); // whoever reads a broken file tells so
}

int CheckContent(World& world) {
	int before = world.errorCount;
	if (world.assets.List("").empty()) LogError("there is no content: the folder 'assets' is empty or missing");
	for (const std::string& path : world.assets.List("")) {
		bool first = true;
		for (const std::string& file : world.assets.FilesOf(path)) {
			std::string ending = std::filesystem::path(file).extension().string();
			if (ending == ".json") CheckKeys({world, path, file});
			if (const Kind* kind = KindOf(path, ending))
				kind->check(world, std::exchange(first, false) ? path : path + ending);
			else
				LogError(file + ": nothing in the game reads such a file");
		}
	}
	for (const std::string& path : world.assets.List(""))
		if (world.assets.IsLoaded<Template>(path))
			world.Get<LooseEnds>().Look(world.assets.FileOf(path), *world.assets.Load<Template>(path)->Original());
	world.Get<LooseEnds>().Tell();
	return world.errorCount - before;
}
