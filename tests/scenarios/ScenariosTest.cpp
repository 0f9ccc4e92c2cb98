/*
 * Plays each .txt script of the scenario folder through the whole application, headless, and
 * expects exit code 0. The names are read while the tests are being registered.
 */
#include <gtest/gtest.h>

#include <algorithm>

#include "engine/app/App.h"
#include "tests/Names.h"
#include "tests/TempFolder.h"

namespace {
std::filesystem::path ScenarioFolder() { return std::filesystem::path(AssetsFolder()).parent_path() / "tests/scenarios"; }

std::vector<std::string> ScenarioNames() {
	std::vector<std::string> names;
	for (auto& file : std::filesystem::directory_iterator(ScenarioFolder()))
		if (file.path().extension() == ".txt") names.push_back(file.path().stem());
	// A directory is iterated in no specified order; sorting gives the tests a stable one.
	std::sort(names.begin(), names.end());
	return names;
}

class Scenarios : public testing::TestWithParam<std::string> {};
} // namespace

TEST_P(Scenarios, Plays) {
	TempFolder shots;
	std::string file = ScenarioFolder() / (GetParam() + ".txt");
	EXPECT_EQ(RunApp({"--headless", "--scenario", file, "--shots", shots.path}, {.firstScene = "Application"}), 0);
}
INSTANTIATE_TEST_SUITE_P(Written, Scenarios, testing::ValuesIn(ScenarioNames()), AsTestName);
