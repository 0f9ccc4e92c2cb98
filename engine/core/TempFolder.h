/*
 * Makes a folder with a unique name in the system's temporary directory, reads and writes files
 * below it by relative path, and removes the whole tree when destroyed.
 */
#pragma once
#include <unistd.h>

#include <filesystem>
#include <fstream>
#include <iterator>
#include <string>

/// A folder for one test or one scenario, gone afterwards.
class TempFolder {
public:
	TempFolder() {
		std::string name = (std::filesystem::temp_directory_path() / "slime-XXXXXX").string();
		// mkdtemp replaces the X's within name itself, which is why it gets a writable buffer.
		path = mkdtemp(name.data());
	}
	~TempFolder() { std::filesystem::remove_all(path); }
	TempFolder(const TempFolder&) = delete;

	std::string Read(const std::string& file) const {
		// A file that can't be opened reads as empty; Has tells the two apart.
		std::ifstream in(path + "/" + file, std::ios::binary);
		return {std::istreambuf_iterator<char>(in), {}};
	}
	/// Makes the folders on the way, too.
	void Write(const std::string& file, const std::string& bytes) const {
		std::filesystem::create_directories(std::filesystem::path(path + "/" + file).parent_path());
		std::ofstream(path + "/" + file, std::ios::binary) << bytes;
	}
	bool Has(const std::string& file) const { return std::filesystem::exists(path + "/" + file); }

	std::string path;
};
