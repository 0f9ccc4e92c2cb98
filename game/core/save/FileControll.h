#pragma once
#include <optional>
#include <string>
#include <string_view>
#include <vector>

/// Files and folders by path; texts are UTF-8. Where nothing else is said, a failure throws
/// std::system_error.
namespace FileControll {

bool FileExist(const std::string& filePath);
bool FolderExist(const std::string& folderPath);
/// An empty file; false when there is one already.
bool CreateFile(const std::string& filePath);
/// With the folders above it; false when it is there already.
bool CreateFolder(const std::string& folderPath);
void DeleteFile(const std::string& filePath);
/// A folder that isn't empty goes only with all it holds.
void DeleteFolder(const std::string& folderPath, bool recursive = true);

/// The full path of the folder that holds the file.
std::string GetFileFolder(const std::string& filePath);
/// The folder as it was given, then all folders below it with "/" at their ends, each before its own ones.
std::vector<std::string> GetSubFolders(const std::string& folderPath);
/// The files whose path ends like this, in any case.
std::vector<std::string> GetFolderFiles(const std::string& folderPath, bool recursive = false, const std::string& endWith = {});
/// The path without the part that leads to `relativeTo`.
std::string GetRelativePath(const std::string& absolutePath, const std::string& relativeTo);
/// With "/" for every "\".
std::string MakePathPerfect(std::string path);
/// The full path, joined by "\"; empty, with a message, when there is no such folder.
std::string CombineFilePath(const std::string& folderPath, const std::string& fileName);

/// Nothing when there is no such file.
std::optional<std::string> ReadFile(const std::string& path);
/// The same without the mark that some editors put before a text.
std::optional<std::string> ReadTxtFile(const std::string& path);
/// Its lines; nothing, with a trace, also when it can't be read.
std::optional<std::vector<std::string>> ReadTxtFileLine(const std::string& path);
/// Replaces the file, or adds to its end; false, with a message, when that fails.
bool WriteFile(const std::string& path, std::string_view bytes, bool append = false);
/// The same for texts, a line each.
bool WriteFile(const std::string& path, bool append, const std::vector<std::string>& lines);
void WriteTxtFile(const std::string& path, std::string_view content);

/// False, with a message, when that fails.
bool CopyFile(const std::string& path, const std::string& toPath, bool overwrite);
/// With all it holds. What can't be copied is named and left out.
void CopyFolder(const std::string& from, const std::string& to);

} // namespace FileControll
