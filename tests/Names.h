#pragma once
#include <gtest/gtest.h>

#include <algorithm>

/// Names a test after the file that it is run for.
inline std::string AsTestName(const testing::TestParamInfo<std::string>& info) {
	std::string name = info.param;
	for (char& c : name) c = std::isalnum(static_cast<unsigned char>(c)) ? c : '_';
	return name;
}
