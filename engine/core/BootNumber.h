#pragma once
#include <string>

/// Which run of the device this is: another text after each restart, so that its uptimes can be told apart. Empty where the
/// system has none. It belongs to the world like its clocks: a test sets `World::Get<BootNumber>()` before anybody asks.
struct BootNumber {
	BootNumber();
	std::string text;
};
