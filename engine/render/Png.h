#pragma once
#include <cstdint>
#include <string>
#include <vector>

#include "engine/core/Math.h"

/// The bytes of a png file, from 4 bytes a pixel with the first row on top.
std::string EncodePng(Int2 size, const std::vector<uint8_t>& pixels);
