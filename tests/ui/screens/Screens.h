#pragma once
#include "tests/Started.h"

/// One screen of the game, and how a player leaves it with each device. A suite lists its screens with
/// `INSTANTIATE_TEST_SUITE_P(Name, Screens, testing::ValuesIn(table), NameOfScreen)`.
struct ScreenCase {
	using Steps = std::vector<const char*>;

	const char* name;
	const char* scene; // in which the game starts
	std::function<void(Started&)> open;
	const char* widget; // by name, path or text: there until the screen is left; null when the scene itself is meant
	Steps taps; // widgets
	Steps keys = {"Escape"};
	Steps buttons = {"East"}; // of the pad
	bool opensAgain = false; // `open` works a second time, too
};

/// All that the suites list.
extern const std::vector<ScreenCase> HomeScreens, RunScreens;

inline void PrintTo(const ScreenCase& screen, std::ostream* out) { *out << screen.name; }
inline std::string NameOfScreen(const testing::TestParamInfo<ScreenCase>& info) { return info.param.name; }

/// With a folder in the environment's SHOTS each test leaves a picture there.
class Screens : public testing::TestWithParam<ScreenCase> {};
