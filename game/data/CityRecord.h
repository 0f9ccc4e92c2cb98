#pragma once
#include <functional>

/// Returns what puts the city and today's windows back into the save as they are now.
std::function<void()> RememberCity();
