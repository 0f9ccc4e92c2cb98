/*
 * Packs raw pixels into a png held in memory, gathered piece by piece as stb hands it over.
 */
#include "engine/render/Png.h"

#include <stb_image_write.h>

#include <cassert>

std::string EncodePng(Int2 size, const std::vector<uint8_t>& pixels) {
	assert(pixels.size() == size_t(size.x) * size_t(size.y) * 4 && "a picture has 4 bytes for each of its pixels");
	std::string bytes;
	auto append = [](void* to, void* part, int length) {
		static_cast<std::string*>(to)->append(static_cast<char*>(part), size_t(length));
	};
	// Rows must lie without gaps: each starts size.x * 4 bytes on.
	stbi_write_png_to_func(append, &bytes, size.x, size.y, 4, pixels.data(), size.x * 4);
	return bytes;
}
