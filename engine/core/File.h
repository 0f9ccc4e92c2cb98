#pragma once
#include <string>
#include <string_view>

// Both throw std::system_error.

/// All bytes of a file.
std::string ReadWholeFile(const std::string& path);
/// Puts a file with these bytes in the place of the old one. Whatever happens meanwhile, even if the machine
/// loses its power, `path` is either the whole old file or the whole new one.
void ReplaceFile(const std::string& path, std::string_view bytes);
