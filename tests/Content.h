#pragma once
#include "engine/core/World.h"
#include "tests/TempFolder.h"

/// Content that a test writes itself: files by their path under assets/. They go with it.
class Content {
public:
	Content(std::initializer_list<std::pair<const char*, const char*>> files) {
		for (auto& [path, text] : files) folder_.Write(path, text);
	}

	const std::string& Folder() const { return folder_.path; }
	/// How messages call one of the files.
	std::string Name(const std::string& file) const { return folder_.path.substr(folder_.path.rfind('/') + 1) + "/" + file; }
	World::Options Options() const {
		World::Options options;
		options.assets = {folder_.path};
		return options;
	}

private:
	TempFolder folder_;
};
