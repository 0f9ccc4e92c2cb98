/*
 * Finds, reads, writes and copies files and folders by path, and keeps no state between calls. All
 * listings go through SortedPaths, so recursive searches and folder copies run in a repeatable
 * order. Reading comes in layers: whole bytes, then text without its mark, then lines. Listing and
 * deleting let std::filesystem throw, while a failed write or file copy is logged instead.
 */
#include "game/core/save/FileControll.h"

#include <algorithm>
#include <cstring>
#include <filesystem>
#include <fstream>
#include <sstream>

#include "engine/core/File.h"
#include "engine/core/Log.h"

namespace fs = std::filesystem;

namespace FileControll {

bool FileExist(const std::string& filePath) { return fs::is_regular_file(filePath); }
bool FolderExist(const std::string& folderPath) { return fs::is_directory(folderPath); }
bool CreateFile(const std::string& filePath) {
	if (FileExist(filePath)) return false;
	WriteTxtFile(filePath, "");
	return true;
}
bool CreateFolder(const std::string& folderPath) { return !FolderExist(folderPath) && fs::create_directories(folderPath); }
void DeleteFile(const std::string& filePath) {
	if (FileExist(filePath)) fs::remove(filePath);
}
void DeleteFolder(const std::string& folderPath, bool recursive) {
	if (!FolderExist(folderPath)) return;
	if (recursive)
		fs::remove_all(folderPath);
	else
		fs::remove(folderPath);
}

// A bare "a.txt" gives the working folder, since the path is made absolute first.
std::string GetFileFolder(const std::string& filePath) { return fs::absolute(filePath).parent_path().string(); }

// The file system promises no order, hence the sort. Links to folders are left out, so a recursion
// can't run in circles; links to files count as files. A missing folder gives an empty list.
static std::vector<std::string> SortedPaths(const std::string& folder, bool folders) {
	std::vector<std::string> paths;
	if (FolderExist(folder))
		for (auto& entry : fs::directory_iterator(folder))
			if (folders ? entry.is_directory() && !entry.is_symlink() : entry.is_regular_file())
				paths.push_back(entry.path().string());
	std::sort(paths.begin(), paths.end());
	return paths;
}
// Each call puts its own folder first, which sets parents before children: "a/" holding b, which
// holds c, gives "a/", "a/b/", "a/b/c/".
std::vector<std::string> GetSubFolders(const std::string& folderPath) {
	std::vector<std::string> all{folderPath};
	for (const std::string& folder : SortedPaths(folderPath, true))
		for (std::string& below : GetSubFolders(folder + "/")) all.push_back(std::move(below));
	return all;
}

// Compares from the back; the size check keeps it from running past the front of a shorter text.
// An empty end fits everything. The bytes are unsigned because std::tolower is undefined for
// negative values.
static bool EndsAlike(std::string_view text, std::string_view end) {
	auto alike = [](unsigned char a, unsigned char b) { return std::tolower(a) == std::tolower(b); };
	return text.size() >= end.size() && std::equal(end.rbegin(), end.rend(), text.rbegin(), alike);
}
std::vector<std::string> GetFolderFiles(const std::string& folderPath, bool recursive, const std::string& endWith) {
	std::vector<std::string> files;
	for (const std::string& folder : recursive ? GetSubFolders(folderPath) : std::vector{folderPath})
		for (std::string& file : SortedPaths(folder, false))
			if (EndsAlike(file, endWith)) files.push_back(std::move(file));
	return files;
}

std::string MakePathPerfect(std::string path) {
	std::replace(path.begin(), path.end(), '\\', '/');
	return path;
}
// Compares plain text, so a "/" at the end of `relativeTo` decides the result: "/a/b" gives "b"
// for "/a/" but "/b" for "/a". A path that starts otherwise comes back whole.
std::string GetRelativePath(const std::string& absolutePath, const std::string& relativeTo) {
	std::string path = MakePathPerfect(fs::absolute(absolutePath).string());
	std::string start = MakePathPerfect(fs::absolute(relativeTo).string());
	return path.starts_with(start) ? path.substr(start.size()) : path;
}
std::string CombineFilePath(const std::string& folderPath, const std::string& fileName) {
	if (folderPath.empty()) return {};
	if (FolderExist(folderPath)) return fs::absolute(folderPath).string() + "\\" + fileName;
	LogError("目录不存在：" + folderPath);
	return {};
}

std::optional<std::string> ReadFile(const std::string& path) {
	if (!FileExist(path)) return {};
	return ReadWholeFile(path);
}
std::optional<std::string> ReadTxtFile(const std::string& path) {
	auto text = ReadFile(path);
	if (text && text->starts_with("\xEF\xBB\xBF")) text->erase(0, 3);
	return text;
}
std::optional<std::vector<std::string>> ReadTxtFileLine(const std::string& path) {
	std::optional<std::string> text;
	try {
		text = ReadTxtFile(path);
	} catch (const std::system_error& e) {
		LogTrace(std::string("文件未能读取") + e.what());
	}
	if (!text) return {};
	std::vector<std::string> lines;
	std::istringstream in(*text);
	// "a\r\n\nb\n" gives "a", "" and "b": the last line break opens no further line. An empty file
	// gives an empty list, not nothing.
	for (std::string line; std::getline(in, line);) {
		if (line.ends_with('\r')) line.pop_back();
		lines.push_back(std::move(line));
	}
	return lines;
}
bool WriteFile(const std::string& path, std::string_view bytes, bool append) {
	std::ofstream out(path, std::ios::binary | (append ? std::ios::app : std::ios::trunc));
	// Without the flush, a full disk might show only on closing, after the result was taken.
	out << bytes << std::flush;
	if (!out) LogError("文件写入失败" + path + ":" + std::strerror(errno));
	return bool(out);
}
bool WriteFile(const std::string& path, bool append, const std::vector<std::string>& lines) {
	std::string text;
	// The last line gets its "\n" too, so that a later append starts on a new line.
	for (const std::string& line : lines) text += line + "\n";
	return WriteFile(path, text, append);
}
void WriteTxtFile(const std::string& path, std::string_view content) { ReplaceFile(path, content); }

bool CopyFile(const std::string& path, const std::string& toPath, bool overwrite) {
	std::error_code error;
	// Without `overwrite` an existing target is an error and stays as it was.
	fs::copy_file(path, toPath, overwrite ? fs::copy_options::overwrite_existing : fs::copy_options::none, error);
	if (error) LogError("拷贝文件失败：" + toPath + ": " + error.message());
	return !error;
}
// Merges into a folder that is already there: files of the same name are replaced, others stay.
void CopyFolder(const std::string& from, const std::string& to) {
	CreateFolder(to);
	for (const std::string& folder : SortedPaths(from, true)) CopyFolder(folder, to + "/" + fs::path(folder).filename().string());
	for (const std::string& file : SortedPaths(from, false)) {
		std::error_code error;
		fs::copy_file(file, to / fs::path(file).filename(), fs::copy_options::overwrite_existing, error);
		if (error) LogWarning("拷贝失败:" + file + ": " + error.message());
	}
}

} // namespace FileControll
