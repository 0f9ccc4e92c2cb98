#pragma once
#include <string>
#include <string_view>

#include "engine/core/Enum.h"

/// Languages that a device can be set to. The game is written in English and simplified Chinese.
ENUM(SystemLanguage, Unknown, English, ChineseSimplified, ChineseTraditional, Japanese, Korean, French, German, Spanish,
    Portuguese, Russian)

namespace VTUtils {

SystemLanguage DeviceLanguage();
/// The code of the language in which the game speaks: "chinese", "english"... The player's choice, else the
/// device's language.
std::string GetLanguage();
void SetLanguage(std::string_view language);

} // namespace VTUtils
