#pragma once
#include <optional>
#include <string>
#include <string_view>

#include "engine/core/Enum.h"

/// Languages that a device can be set to. The game is written in English and simplified Chinese.
ENUM(SystemLanguage, Chinese = 6, English = 10, French = 14, German = 15, Japanese = 22, Korean = 23, Portuguese = 28,
    Russian = 30, Spanish = 34, ChineseSimplified = 40, ChineseTraditional = 41, Unknown = 42)

namespace VTUtils {

SystemLanguage DeviceLanguage();
/// The code of the language in which the game speaks: "chinese", "english"... The player's choice, else the
/// device's language.
std::string GetLanguage();
void SetLanguage(std::string_view language);

/// TavroUtils::CanClick with keys of its own, for the buttons of the online services.
bool CanClick(std::string_view key, float t);
inline bool CanClick(float t) { return CanClick("_default_", t); }

/// The text of a file among the assets, named with its ending; nothing for a missing or empty one.
std::optional<std::string> ReadStreamingAssets(std::string_view path);

} // namespace VTUtils
