/*
 * Indexes the files of the content folders once, by lower-case path without ending, and answers
 * lookups from that index. Load runs a maker once for a class and path and keeps the result, null
 * after a fault; LoadLater queues what isn't there until Pump. Data assets are read from JSON and
 * may build on another one, which is loaded in turn. While a reader is set, FileOf and Load also
 * note who asked for what, and UsersOf follows these notes back.
 */
#include "engine/core/Assets.h"

#include <algorithm>
#include <filesystem>
#include <fstream>
#include <nlohmann/json.hpp>
#include <set>
#include <sstream>

#include "engine/core/Faults.h"
#include "engine/core/Spelling.h"
#include "engine/core/World.h"

namespace fs = std::filesystem;

static std::string Lower(std::string_view text) {
	std::string s = LowerCase(text);
	std::ranges::replace(s, '\\', '/');
	return s;
}
static bool HasEnding(std::string_view path) {
	size_t dot = path.rfind('.'), slash = path.rfind('/');
	return dot != path.npos && (slash == path.npos || dot > slash);
}

namespace {
/// Paths that a file named in vain. That was told with the file's name, and once is enough.
struct ToldMissing {
	std::set<std::string> paths;
};
} // namespace

std::string AssetFile::Text() const {
	std::ifstream in(file, std::ios::binary);
	std::stringstream text;
	text << in.rdbuf();
	return text.str();
}
void AssetFile::Fault(const std::string& text) const { LogFault({.file = file, .text = text, .breaks = true}); }

Assets::Assets(World& world, std::vector<std::string> folders) : world_(world), folders_(std::move(folders)) {
	for (auto& folder : folders_) {
		std::error_code ignored;
		for (auto& e : fs::recursive_directory_iterator(folder, ignored)) {
			if (!e.is_regular_file()) continue;
			fs::path path = e.path().lexically_relative(folder);
			auto& files = files_[Lower(path.replace_extension().generic_string())];
			// A file from a later folder replaces one with the same path and ending, while other
			// endings stay beside it: Crate.png and Crate.json share one entry.
			std::erase_if(files, [&](auto& f) { return fs::path(f).extension() == e.path().extension(); });
			files.push_back(e.path().generic_string());
		}
	}
	// The first file answers for a path without ending, so it must not depend on the order in
	// which the disk lists them.
	for (auto& [path, files] : files_) std::sort(files.begin(), files.end());
}
Assets::~Assets() = default;
// Requests that still wait are dropped without their callbacks. Pointers from Load end here, also
// those that an Asset field has cached.
void Assets::Clear() {
	later_.clear();
	loaded_.clear();
}

std::string Assets::FileOf(std::string_view path) const {
	NoteUse(path);
	std::string key = Lower(path);
	// The whole text is tried before an ending is split off, so that a name with a dot of its own
	// is found. If 'UI/Icon.png' is no key, '.png' chooses among the files of 'ui/icon'.
	if (auto it = files_.find(key); it != files_.end()) return it->second.front();
	if (!HasEnding(key)) return {};
	std::string ending = key.substr(key.rfind('.'));
	auto it = files_.find(std::string_view(key).substr(0, key.size() - ending.size()));
	if (it == files_.end()) return {};
	for (auto& f : it->second)
		if (Lower(fs::path(f).extension().string()) == ending) return f;
	return {};
}
const std::vector<std::string>& Assets::FilesOf(std::string_view path) const {
	static const std::vector<std::string> none;
	auto it = files_.find(Lower(path));
	return it == files_.end() ? none : it->second;
}
bool Assets::Exists(std::string_view path) const { return !FileOf(path).empty(); }

std::string Assets::NameOf(std::string_view file) const {
	std::string known = FileOf(file), name = known.empty() ? std::string(file) : known;
	for (const std::string& folder : folders_)
		if (name.starts_with(folder + "/")) return fs::path(folder).filename().string() + name.substr(folder.size());
	return name;
}
std::string Assets::PathOf(std::string_view file) const {
	std::string path(file);
	for (const std::string& folder : folders_)
		if (path.starts_with(folder + "/")) path = fs::path(path.substr(folder.size() + 1)).replace_extension().generic_string();
	return Lower(path);
}

void Assets::AddUse(std::string_view path) const {
	// reader_ is compared as it stands, so whoever sets it must give it in the form that Lower
	// makes.
	if (std::string used = Lower(path); used != reader_) users_[std::move(used)].insert(reader_);
}
// The path must be in lower case already. Users are followed only when seen for the first time, so
// files that use each other don't loop for ever.
std::set<std::string> Assets::UsersOf(const std::string& path) const {
	std::set<std::string> all;
	std::vector<std::string> open{path};
	while (!open.empty()) {
		auto users = users_.find(open.back());
		open.pop_back();
		if (users == users_.end()) continue;
		for (const std::string& user : users->second)
			if (user != path && all.insert(user).second) open.push_back(user);
	}
	return all;
}

/// The path of a file as it is spelled on disk: names are compared and saved, so one asset has one spelling.
static std::string SpelledPath(const std::string& file, std::string_view asked) {
	std::string path = fs::path(file).replace_extension().generic_string();
	// The result is cut from the end of the disk path, as long as what was asked: 'prefabs/crate'
	// takes the last 13 letters of 'x/assets/Prefabs/Crate'. An ending in the request isn't
	// counted, unless it belongs to the name itself.
	size_t length = HasEnding(asked) && !Lower(path).ends_with(Lower(asked)) ? asked.rfind('.') : asked.size();
	return path.substr(path.size() - length);
}

std::vector<std::string> Assets::List(std::string_view prefix) const {
	std::vector<std::string> all;
	std::string start = Lower(prefix);
	for (auto it = files_.lower_bound(start); it != files_.end() && it->first.starts_with(start); ++it)
		all.push_back(SpelledPath(it->second.front(), it->first));
	return all;
}

std::string Assets::MeantPath(const std::string& path) const {
	std::vector<std::string> all = List("");
	// The slash in front lets 'Crate' match 'Prefabs/Crate' but not 'Prefabs/BigCrate'.
	std::string meant = MeantInstead(path, all), name = '/' + path.substr(path.rfind('/') + 1);
	auto isNamedSo = [&](const std::string& other) { return Lower(other).ends_with(Lower(name)); };
	auto namesake = std::ranges::find_if(all, isNamedSo);
	return meant.empty() && namesake != all.end() ? "; did you mean '" + *namesake + "'?" : meant;
}

AssetBase* Assets::Loaded(std::string_view path, const void* key) const {
	auto it = loaded_.find({key, Lower(path)});
	return it == loaded_.end() ? nullptr : it->second.get();
}

AssetBase* Assets::Load(std::string_view path, const void* key, Maker make) {
	auto place = std::make_pair(key, Lower(path));
	NoteUse(path);
	if (auto it = loaded_.find(place); it != loaded_.end()) {
		// The slot of a file is null until its maker is done; being asked for in that time means
		// that the file leads back to itself.
		if (!it->second && IsBeingLoaded(path)) LogFault({.file = std::string(path), .text = "includes itself"});
		return it->second.get();
	}
	std::string file = FileOf(path);
	// Nested loads may add entries while the maker runs; a reference into a map survives that, but
	// it would not survive a Clear.
	auto& slot = loaded_[place]; // a fault stays a null, so that it is reported once
	if (file.empty()) {
		if (!world_.Get<ToldMissing>().paths.contains(place.second))
			LogFault({.file = "", .text = "there is no asset '" + std::string(path) + "'", .about = place.second});
		return nullptr;
	}
	AssetFile source{world_, SpelledPath(file, path), file};
	loading_.push_back(place.second);
	// What the maker asks for is noted for this file, then the former reader returns. When nobody
	// takes notes, the reader stays empty.
	std::string reader = ReadFor(reader_.empty() ? "" : place.second);
	auto made = make(source);
	ReadFor(std::move(reader));
	loading_.pop_back();
	if (made) made->path_ = source.path;
	slot = std::move(made);
	return slot.get();
}

bool Assets::IsBeingLoaded(std::string_view path) const {
	return std::find(loading_.begin(), loading_.end(), Lower(path)) != loading_.end();
}

void Assets::LoadLater(std::string_view path, const void* key, Maker make, std::function<void(AssetBase*)> done) {
	if (AssetBase* there = Loaded(path, key)) return done(there);
	later_.push_back({std::string(path), key, make, std::move(done)});
}
void Assets::Pump() {
	// Taken out first, as a callback may ask for more; that waits for the next call.
	auto now = std::move(later_);
	later_.clear();
	for (Later& l : now) l.done(Load(l.path, l.key, l.make));
}

// ---- Tuning

static std::vector<DataAssetType>& DataAssetTypes() {
	static std::vector<DataAssetType> types; // filled before main() begins
	return types;
}
bool AddDataAssetType(DataAssetType type) {
	DataAssetTypes().push_back(std::move(type));
	return true;
}

/// A variant begins as a copy of what it is built on.
static void CopyBase(DataAsset& asset, const std::string& base, Loading& in) {
	auto* from = CurrentAssets().Load<DataAsset>(base);
	// Field lists are compared by address, so the base must have the very same one, not just equal
	// fields.
	if (!from || &from->Fields() != &asset.Fields()) return in.Misfit("can't be built on '" + base + "'");
	for (auto& f : asset.Fields()) f.type->copy(f.In(dynamic_cast<void*>(&asset)), f.In(dynamic_cast<const void*>(from)));
}

std::unique_ptr<DataAsset> DataAsset::LoadFile(AssetFile& file) {
	std::unique_ptr<DataAsset> made;
	JsonOf::Parse(file.Text(), file.file, [&](const Json& j) {
		if (!j.is_object() || !j.contains("type") || !j["type"].is_string()) return file.Fault("has no \"type\"");
		std::string type = j["type"];
		for (auto& t : DataAssetTypes())
			if (t.name == type) made = t.make();
		if (!made) return file.Fault("there is no data asset class '" + type + "'");
		// Load sets the path only after the maker has returned, which is too late for OnLoad.
		made->path_ = file.path;
		Loading in(file.file);
		Json fields = j;
		fields.erase("type");
		if (fields.contains("from") && fields["from"].is_string()) {
			// Must come before ReadFields, so that the file's own values win: with hp 10 in the
			// base and hp 20 here, 20 stays.
			CopyBase(*made, fields["from"], in);
			fields.erase("from");
		}
		ReadFields(made->Fields(), dynamic_cast<void*>(made.get()), fields, in);
		made->OnLoad();
	});
	return made;
}

void DataAsset::Fault(const std::string& text) const { LogFault({.file = Path(), .text = text, .follows = true}); }

Assets& CurrentAssets() { return World::Current()->assets; }

void ReadAssetPath(std::string& path, const Json& j, Loading& in) {
	if (j.is_null()) return;
	Value<std::string>::Read(path, j, in);
	// An empty path means that no asset is chosen. Exists also notes the use, though nothing is
	// loaded yet; the entry in ToldMissing below then keeps Load silent about the same path.
	if (path.empty() || CurrentAssets().Exists(path)) return;
	in.Missing(path, "there is no asset '" + path + "'" + CurrentAssets().MeantPath(path));
	World::Current()->Get<ToldMissing>().paths.insert(Lower(path)); // the field keeps it, and so gets its stand-in
}
