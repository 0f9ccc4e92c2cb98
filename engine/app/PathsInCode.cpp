/*
 * Walks the .cpp and .h files of a project line by line and compares their quoted texts with the
 * paths of the content. The first folders of the assets decide which texts count as paths, so they
 * are gathered before any code is read. The sounds come last, when the code has been gone through.
 * A sound without users is logged but doesn't change the result, which speaks of paths alone.
 */
#include "engine/app/PathsInCode.h"

#include <filesystem>
#include <set>
#include <sstream>

#include "engine/core/Faults.h"
#include "engine/core/World.h"

namespace fs = std::filesystem;

/// Up to a remark; `fault` hears of each path that leads nowhere, and whether the line names it whole.
static void CheckLine(const Assets& assets, const std::set<std::string>& folders, std::string_view line, const auto& fault) {
	// Stops at a quote or a slash, whichever comes first. A quoted text is stepped over as a
	// whole, so that a // inside it starts no remark.
	for (size_t begin = 0; (begin = line.find_first_of("\"/", begin)) != line.npos;) {
		if (line[begin] == '/' && line.substr(begin).starts_with("//")) return;
		if (line[begin++] == '/') continue;
		size_t end = line.find('"', begin);
		if (end == line.npos) return;
		std::string_view text = line.substr(begin, end - begin), next = line.substr(end + 1);
		begin = end + 1;
		size_t slash = text.find('/');
		if (slash == text.npos || !folders.contains(std::string(text.substr(0, slash)))) continue;
		// A text like "Config/{}.json" is cut to "Config/".
		std::string path(text.substr(0, text.find_first_of("{*")));
		// A text that was cut, that ends in a sign such as a slash, or to which the code adds with
		// + is just a beginning: one asset that starts so is enough for it.
		bool isWhole = path.size() == text.size() && std::isalnum(static_cast<unsigned char>(path.back())) &&
		    !next.starts_with(" +") && !next.starts_with(") +");
		if (isWhole ? !assets.Exists(path) : assets.List(path).empty()) fault(path, isWhole);
	}
}

/// A sound is named where it is heard, by its whole path.
static void CheckSoundsAreNamed(const Assets& assets) {
	for (const std::string& path : assets.List("")) {
		std::string file = assets.FileOf(path), ending = fs::path(file).extension().string();
		if (ending != ".ogg" && ending != ".wav") continue;
		std::set<std::string> users = assets.UsersOf(assets.PathOf(path));
		users.erase(assets.PathOf(path) + "?"); // its own check
		if (users.empty()) LogFault({.file = file, .text = "nothing plays this sound"});
	}
}

bool CheckPathsInCode(World& world) {
	bool isAllThere = true;
	Assets& assets = world.assets;
	fs::path content = world.options.assets.empty() ? "" : world.options.assets[0], root = content.parent_path();
	if (content.filename() != "assets") return true; // no project around it
	std::set<std::string> folders;
	for (const std::string& path : assets.List(""))
		if (size_t slash = path.find('/'); slash != path.npos) folders.insert(path.substr(0, slash));
	for (const char* top : {"engine", "game", "samples"}) {
		// A top folder that can't be opened gives no entries, so a project may do without one of
		// them.
		std::error_code ignored;
		for (auto& entry : fs::recursive_directory_iterator(root / top, ignored)) {
			if (entry.path().extension() != ".cpp" && entry.path().extension() != ".h") continue;
			std::string file = entry.path().lexically_relative(root).generic_string(), line;
			std::istringstream code(AssetFile{world, "", entry.path().string()}.Text());
			assets.ReadFor(file);
			for (int number = 1; std::getline(code, line); number++)
				CheckLine(assets, folders, line, [&](const std::string& path, bool isWhole) {
					isAllThere = false;
					std::string text = "line " + std::to_string(number) + " names '" + path + "', and there is no such asset";
					LogFault({.file = file, .text = text + assets.MeantPath(path), .about = isWhole ? path : ""});
				});
		}
	}
	assets.ReadFor("");
	CheckSoundsAreNamed(assets);
	return isAllThere;
}
