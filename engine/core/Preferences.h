#pragma once
#include <string>
#include <string_view>

/// Switches and choices that belong to this device, not to the player's progress: sound, language, controls.
namespace Preferences {
int GetInt(std::string_view key, int otherwise = 0);
float GetFloat(std::string_view key, float otherwise = 0);
std::string GetString(std::string_view key, std::string_view otherwise = {});
bool HasKey(std::string_view key);
// A change is on disk at the end of its frame.
void SetInt(std::string_view key, int value);
void SetFloat(std::string_view key, float value);
void SetString(std::string_view key, std::string_view value);
} // namespace Preferences
