#pragma once
#include <string>

/// Something is wrong with the content or the machine: one message, and the game goes on.
/// Headless runs and --check fail on it.
void LogError(const std::string& text);
/// Worth a developer's look, no fault.
void LogWarning(const std::string& text);
/// A developer's trace; shown only where World::Options asks for it.
void LogTrace(const std::string& text);
