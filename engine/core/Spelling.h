#pragma once
#include <string>
#include <string_view>
#include <vector>

/// True when one is likely the other with a slip of the finger: a letter or two wrong, left out, too many or in the wrong order.
bool IsMisspelt(std::string_view word, std::string_view meant);
/// Of the letters A to Z only, in whatever language the system speaks.
std::string LowerCase(std::string_view text);
/// Two bytes a letter, as some editors save.
bool IsUtf16(std::string_view text);
/// For the end of a message: "; did you mean 'Sphere'?"; empty when it is like none of them.
std::string MeantInstead(std::string_view word, const std::vector<std::string>& choices);
/// Likewise, but then it lists them: "; there are Box, Sphere".
std::string ChoicesFor(std::string_view word, const std::vector<std::string>& choices);
