#pragma once
#include <cstdlib>
#include <filesystem>
#include <string>

/// An empty folder that is gone again afterwards.
class ScratchFolder {
public:
	ScratchFolder() : path((std::filesystem::temp_directory_path() / "scratch-XXXXXX").string()) {
		if (!mkdtemp(path.data())) path.clear();
	}
	~ScratchFolder() {
		std::error_code ignored;
		std::filesystem::remove_all(path, ignored);
	}
	ScratchFolder(const ScratchFolder&) = delete;

	std::string path; // empty when none could be made
};
