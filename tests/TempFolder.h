#pragma once
#include <fstream>
#include <iterator>

#include "engine/core/ScratchFolder.h"

/// A folder for one test, gone afterwards.
class TempFolder : public ScratchFolder {
public:
	std::string Read(const std::string& file) const {
		std::ifstream in(path + "/" + file, std::ios::binary);
		return {std::istreambuf_iterator<char>(in), {}};
	}
	/// Makes the folders on the way, too.
	void Write(const std::string& file, const std::string& bytes) const {
		std::filesystem::create_directories(std::filesystem::path(path + "/" + file).parent_path());
		std::ofstream(path + "/" + file, std::ios::binary) << bytes;
	}
	bool Has(const std::string& file) const { return std::filesystem::exists(path + "/" + file); }
};
