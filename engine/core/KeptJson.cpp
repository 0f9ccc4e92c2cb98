/*
 * Joins what is at the path with the first set-aside file that has become readable, and renames
 * files to match. The search for a set-aside file comes before the path itself is read, so a file
 * that this very call moves aside isn't taken for an earlier one.
 */
#include "engine/core/KeptJson.h"

#include <filesystem>

#include "engine/core/File.h"
#include "engine/core/JsonValue.h"
#include "engine/core/Log.h"

static bool IsObject(const std::string& text) {
	// Parse accepts lists and plain numbers too, so the first character has to show that it is an
	// object.
	size_t start = text.find_first_not_of(" \t\r\n");
	return start != text.npos && text[start] == '{' && JsonValue::Parse(text).Exists();
}

/// The first that was set aside and can be read by now, and its text.
static std::pair<std::string, std::string> FindReadable(const std::string& path) {
	std::error_code none;
	for (int number = 1;; number++) {
		std::string aside = path + ".unread" + std::to_string(number);
		// Looks at the link itself: one that points nowhere still occupies its number.
		if (!std::filesystem::exists(std::filesystem::symlink_status(aside, none))) return {};
		if (std::string text = TryReadFile(aside).value_or(""); IsObject(text)) return {aside, text};
	}
}

std::vector<std::string> ReadKeptJson(const std::string& path) {
	std::vector<std::string> found;
	auto [aside, earlier] = FindReadable(path);
	try {
		if (!IsFileMissing(path)) found.push_back(ReadNeededFile(path));
		if (!found.empty() && !IsObject(found[0])) {
			LogError(path + " is no whole JSON object");
			MoveFileAside(path);
			found.clear();
		}
	} catch (const std::system_error& e) {
		LogError(std::string("kept for later, since it can't be read: ") + e.what());
		MoveFileAside(path);
	}
	if (aside.empty()) return found;
	// The newer file must leave first, or the rename would overwrite it. If it can't, the earlier
	// one stays aside and isn't returned.
	std::error_code error = IsFileMissing(path) ? std::error_code() : MoveFileAside(path, "replaced");
	if (!error) std::filesystem::rename(aside, path, error);
	if (!error) found.insert(found.begin(), earlier);
	return found;
}
