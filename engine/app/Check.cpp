#include "engine/app/Check.h"

#include <filesystem>
#include <nlohmann/json.hpp>
#include <set>
#include <sstream>

#include "engine/app/LooseEnds.h"
#include "engine/core/Faults.h"
#include "engine/core/Spelling.h"
#include "engine/core/World.h"

namespace {
struct Kind {
	std::string place, ending; // either may be empty
	ContentCheck check;
};
std::vector<Kind>& ContentKinds() {
	static std::vector<Kind> kinds; // filled before main() begins
	return kinds;
}

/// Tuning names its "type"; where that was forgotten, it still has small keys, and none that an object knows.
bool IsTuning(const Json& j) {
	if (!j.is_object() || j.contains("type")) return j.is_object();
	for (const char* key : {"position", "rotation", "scale", "active", "name", "layer", "children"})
		if (j.contains(key)) return false;
	bool hasSmallKey = false;
	for (auto& [key, value] : j.items()) {
		if (FindType(std::string_view(key).substr(0, key.find('#')))) return false;
		hasSmallKey |= key != "//" && key != "from" && key[0] >= 'a';
	}
	return hasSmallKey;
}

void CheckJson(World& world, const std::string& path) {
	bool tuning = false;
	std::string file = world.assets.FileOf(path);
	bool whole = JsonOf::Parse(AssetFile{world, path, file}.Text(), file, [&](const Json& j) { tuning = IsTuning(j); });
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
	world.assets.ReadFor(world.assets.PathOf(path)); // it is read here and now
	world.CheckScene(path.substr(7), [&](const SceneObject& top) { world.Get<LooseEnds>().Look(file, top); });
});
} // namespace

bool AddContentCheck(const std::string& files, ContentCheck check) {
	size_t dot = std::min(files.find('.'), files.size());
	ContentKinds().push_back({files.substr(0, std::min(files.find('*'), dot)), files.substr(dot), check});
	return true;
}

/// A long place tells more than a short one or none.
static const Kind* KindOf(const std::string& path, const std::string& ending) {
	const Kind* best = nullptr;
	for (const Kind& k : ContentKinds()) {
		bool fits = path.starts_with(k.place) && (k.ending.empty() || k.ending == ending);
		if (fits && (!best || k.place.size() > best->place.size())) best = &k;
	}
	return best;
}

/// Of two equal keys only the later one is read, so a copied line would silently take the place of its original.
static void CheckKeys(const AssetFile& source) {
	std::vector<std::set<std::string>> open; // the keys so far of each object that has begun
	bool isBase = false;
	auto note = [&](int, Json::parse_event_t event, Json& key) {
		if (event == Json::parse_event_t::value && isBase && key.is_string())
			source.world.Get<LooseEnds>().NoteBase(
			    source.file, source.world.assets.FileOf(key.get<std::string>()), open.size() == 1);
		isBase = event == Json::parse_event_t::key && key.get_ref<const std::string&>() == "from";
		if (event == Json::parse_event_t::object_start) open.emplace_back();
		if (event == Json::parse_event_t::object_end) open.pop_back();
		if (event == Json::parse_event_t::key && key != "//" && !open.back().insert(key.get<std::string>()).second)
			source.Fault(key.dump() + " stands twice in one place; a second child or component ends in #2");
		return true;
	};
	std::ignore = Json::parse(source.Text(), note, false, true); // whoever reads it tells what is wrong with it
}

/// The parser of JSON tells that itself.
static void CheckEncoding(const AssetFile& source) {
	constexpr const char* Advice = "this is not UTF-8: save the file in that encoding";
	if (IsUtf16(source.Text())) return source.Fault(Advice);
	std::istringstream text(source.Text());
	std::string line;
	for (int number = 1; std::getline(text, line); number++) try {
			std::ignore = Json(line).dump();
		} catch (const Json::exception&) {
			return LogFault({source.file, "line " + std::to_string(number) + ": " + Advice});
		}
}

int CheckContent(World& world) {
	int before = world.errorCount;
	if (world.assets.List("").empty()) LogError("there is no content: the folder 'assets' is empty or missing");
	world.Get<Faults>().Keep();
	for (const std::string& path : world.assets.List("")) {
		world.assets.ReadFor(world.assets.PathOf(path) + "?"); // the check asks for more than the file itself does
		bool first = true;
		for (const std::string& file : world.assets.FilesOf(path)) {
			std::string ending = std::filesystem::path(file).extension().string();
			if (ending == ".json") CheckKeys({world, path, file});
			if (ending == ".txt") CheckEncoding({world, path, file});
			if (const Kind* kind = KindOf(path, ending))
				kind->check(world, std::exchange(first, false) ? path : path + ending);
			else
				LogFault({.file = file, .text = "nothing in the game reads such a file"});
		}
	}
	world.assets.ReadFor("");
	for (const std::string& path : world.assets.List(""))
		if (world.assets.IsLoaded<Template>(path))
			world.Get<LooseEnds>().Look(world.assets.FileOf(path), *world.assets.Load<Template>(path)->Original());
	world.Get<LooseEnds>().Tell();
	world.Get<Faults>().Tell();
	return world.errorCount - before;
}
