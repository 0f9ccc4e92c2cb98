#pragma once
#include <filesystem>
#include <fstream>

#include "engine/core/World.h"

/// Content that a test writes itself: files by their path under assets/. They go with it.
class Content {
public:
	Content(std::initializer_list<std::pair<const char*, const char*>> files) {
		std::string name = (std::filesystem::temp_directory_path() / "content-XXXXXX").string();
		folder_ = mkdtemp(name.data());
		for (auto& [path, text] : files) {
			std::filesystem::create_directories((std::filesystem::path(folder_) / path).parent_path());
			std::ofstream(folder_ + "/" + path) << text;
		}
	}
	~Content() { std::filesystem::remove_all(folder_); }
	Content(const Content&) = delete;

	const std::string& Folder() const { return folder_; }
	World::Options Options() const {
		World::Options options;
		options.assets = {folder_};
		return options;
	}

private:
	std::string folder_;
};
