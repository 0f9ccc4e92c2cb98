/*
 * Collects small pictures in one large texture. Find looks a picture up by its fingerprint, or
 * reserves a place and keeps a copy of its pixels, and Name later uploads these copies with their
 * smaller levels. Begin has to start each painting, since it clears a stale atlas and resets the
 * counts by which IsStale judges.
 */
#include "engine/ui/PictureAtlas.h"

#include "engine/render/Gpu.h"
#include "engine/render/Texture.h"

void PictureAtlas::Begin() {
	// Asked before the lines below reset the name and the full mark, since it reads both.
	if (IsStale()) {
		places_.clear();
		fresh_.clear();
		shelves_ = Shelves(Size, 0);
	}
	if (name_ && name_->IsLost()) name_.reset();
	isFull_ = false;
	painting_++;
	painted_ = 0;
}

/// With a rim that repeats the edge, and sides that can be halved for each level.
static std::vector<uint8_t> WithRim(const Texture& picture, Int2 size, int rim) {
	std::vector<uint8_t> pixels;
	pixels.reserve(size_t(size.x * size.y) * 4);
	for (int y = 0; y < size.y; y++)
		for (int x = 0; x < size.x; x++) {
			Int2 from = glm::clamp(Int2(x, y) - rim, Int2(0), picture.Size() - 1);
			auto* pixel = &picture.Pixels()[size_t(from.y * picture.Size().x + from.x) * 4];
			pixels.insert(pixels.end(), pixel, pixel + 4);
		}
	return pixels;
}

static std::vector<uint8_t> Halved(const std::vector<uint8_t>& pixels, Int2 size) {
	std::vector<uint8_t> half;
	half.reserve(pixels.size() / 4);
	size_t row = size_t(size.x) * 4;
	for (size_t y = 0; y < size_t(size.y); y += 2)
		for (size_t x = 0; x < row; x += 8)
			for (size_t channel = 0; channel < 4; channel++) {
				const uint8_t* p = &pixels[y * row + x + channel];
				// The mean of two by two pixels, where + 2 rounds to the nearest. Both sides have
				// to be even.
				half.push_back(uint8_t((p[0] + p[4] + p[row] + p[row + 4] + 2) / 4));
			}
	return half;
}

std::optional<Vec4> PictureAtlas::Find(const Texture& picture) {
	Int2 size = picture.Size();
	uint64_t print = std::max(size.x, size.y) <= Largest && !picture.IsSharp() ? picture.Fingerprint() : 0;
	if (!print) return std::nullopt;
	auto it = places_.find(print);
	if (it == places_.end()) {
		// The size with a rim on both sides, rounded up to a multiple of 8 so that it can be
		// halved three times: 50 becomes 66, then 72.
		Int2 room = (size + Rim * 3 - 1) / Rim * Rim;
		std::optional<Int2> at = shelves_.Reserve(room);
		if (!at) {
			isFull_ = true;
			return std::nullopt;
		}
		fresh_.push_back({*at, room, WithRim(picture, room, Rim)});
		Vec2 low(*at + Rim), high = low + Vec2(size);
		// Entered as last seen one painting ago, so that the exchange below counts it.
		it = places_.insert({print, {Vec4(low / Vec2(Size), high / Vec2(Size)), painting_ - 1}}).first;
	}
	if (std::exchange(it->second.painting, painting_) != painting_) painted_++;
	return it->second.corners;
}

unsigned PictureAtlas::Name() {
	if (!name_) {
		name_.emplace();
		glTexStorage2D(GL_TEXTURE_2D, Levels, GL_RGBA8, Size.x, Size.y);
		glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_MAG_FILTER, GL_LINEAR);
		glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_MIN_FILTER, GL_LINEAR_MIPMAP_LINEAR);
	}
	if (fresh_.empty()) return *name_;
	glBindTexture(GL_TEXTURE_2D, *name_);
	for (Fresh& f : fresh_)
		for (int level = 0; level < Levels; level++) {
			if (level) {
				// Each level is made from the one before, so this needs the old size and must come
				// before the halving.
				f.pixels = Halved(f.pixels, f.size);
				f.at /= 2, f.size /= 2;
			}
			glTexSubImage2D(GL_TEXTURE_2D, level, f.at.x, f.at.y, f.size.x, f.size.y, GL_RGBA, GL_UNSIGNED_BYTE, f.pixels.data());
		}
	// From here on the pixels are only in the texture, which is why Begin forgets all places when
	// it is lost.
	fresh_.clear();
	return *name_;
}
