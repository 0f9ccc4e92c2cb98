/*
 * Keeps a picture's pixels in main memory, four bytes each, and makes the OpenGL texture from them
 * when Name() is first called or the earlier one is lost. LoadFile puts a chequered square in
 * place of what FromFileBytes can't read. Update writes to both copies, so its changes outlast a
 * lost context.
 */
#include "engine/render/Texture.h"

#include <stb_image.h>

#include <cstring>

#include "engine/app/Check.h"
#include "engine/core/Fingerprint.h"
#include "engine/core/World.h"
#include "engine/render/Gpu.h"
#include "engine/render/Png.h"

static void CheckPicture(World& world, const std::string& path) { world.assets.Load<Texture>(path); }
static const bool checksPng = AddContentCheck(".png", CheckPicture), checksJpg = AddContentCheck(".jpg", CheckPicture);

// drawn_ reads pixels_ after the move and before the resize fills it with zeros, so pixels_ must
// stay declared ahead of drawn_.
Texture::Texture(Int2 size, std::vector<uint8_t> pixels, bool sharp)
    : size_(size), pixels_(std::move(pixels)), sharp_(sharp), drawn_(pixels_.empty()) {
	pixels_.resize(size_t(size.x) * size_t(size.y) * 4);
}

std::unique_ptr<Texture> Texture::StandIn() {
	constexpr int Side = 8;
	std::vector<uint8_t> pixels;
	// Adding the row number shifts the pattern by one each row: pixel 0 is even and dark, pixel 8
	// below it gives 9 and is bright. Dark squares lower only the 200, to 50; the 255s stay, and
	// with them full alpha.
	for (int i = 0; i < Side * Side; i++)
		for (int c : {255, 0, 200, 255}) pixels.push_back(uint8_t((i + i / Side) % 2 || c == 255 ? c : c / 4));
	return std::make_unique<Texture>(Int2(Side), std::move(pixels), true);
}

std::unique_ptr<Texture> Texture::FromFileBytes(const std::vector<uint8_t>& bytes) {
	Int2 size{0, 0};
	int channels;
	// The last argument asks for four channels whatever the file holds, which the size of the copy
	// below relies on.
	uint8_t* read = stbi_load_from_memory(bytes.data(), int(bytes.size()), &size.x, &size.y, &channels, 4);
	if (!read) return nullptr;
	auto made = std::make_unique<Texture>(size, std::vector<uint8_t>(read, read + size_t(size.x) * size_t(size.y) * 4));
	stbi_image_free(read);
	return made;
}

uint64_t Texture::Fingerprint() const {
	// 0 stands for not yet worked out; the result is kept until Update sets it back.
	if (!fingerprint_ && !drawn_)
		fingerprint_ = ::Fingerprint() << size_
		                               << std::string_view(reinterpret_cast<const char*>(pixels_.data()), pixels_.size());
	return fingerprint_;
}

bool Texture::IsClear(Int2 from, Int2 to) const {
	// One pixel more on each side, since smooth filtering blends in neighbours: from 4 to 8 looks
	// at columns 3 to 8, cut at the picture's edge.
	from = glm::max(from - 1, Int2(0)), to = glm::min(to + 1, size_);
	for (int y = from.y; y < to.y; y++)
		for (int x = from.x; x < to.x; x++)
			if (pixels_[(size_t(y) * size_t(size_.x) + size_t(x)) * 4 + 3]) return false;
	// The zeros kept for a picture that the graphics card draws say nothing about what is seen, so
	// it never counts as clear.
	return !drawn_;
}

std::string Texture::Png() const { return EncodePng(size_, pixels_); }

std::unique_ptr<Texture> Texture::LoadFile(AssetFile& file) {
	std::string bytes = file.Text();
	if (auto made = FromFileBytes({bytes.begin(), bytes.end()})) return made;
	file.Fault("is no picture that can be read");
	return StandIn();
}

Texture& TextureOrStandIn(World& world, const Asset<Texture>& asset) {
	struct StandIn {
		std::unique_ptr<Texture> texture = Texture::StandIn();
	};
	if (Texture* t = asset.Get()) return *t;
	return *world.Get<StandIn>().texture;
}

void Texture::Update(Int2 from, Int2 size, const uint8_t* pixels) {
	from = glm::clamp(from, Int2(0), size_);
	// Cuts off what would stick out: 20 columns at 90 in a picture 100 wide leave 10. The source
	// still advances by its full row of 20.
	Int2 part = glm::min(size, size_ - from);
	for (int y = 0; y < part.y; y++)
		std::memcpy(&pixels_[(size_t(from.y + y) * size_t(size_.x) + size_t(from.x)) * 4],
		    pixels + size_t(y) * size_t(size.x) * 4, size_t(part.x) * 4);
	fingerprint_ = 0;
	if (!name_ || name_->IsLost()) return;
	glBindTexture(GL_TEXTURE_2D, *name_);
	// Tells OpenGL the source's full row width, as part.x may be smaller. It is set back to 0
	// because it would distort later uploads.
	glPixelStorei(GL_UNPACK_ROW_LENGTH, size.x);
	glTexSubImage2D(GL_TEXTURE_2D, 0, from.x, from.y, part.x, part.y, GL_RGBA, GL_UNSIGNED_BYTE, pixels);
	glPixelStorei(GL_UNPACK_ROW_LENGTH, 0);
	if (!sharp_) glGenerateMipmap(GL_TEXTURE_2D);
}

unsigned Texture::Name() const {
	if (name_ && !name_->IsLost()) return *name_;
	name_.emplace();
	glTexImage2D(GL_TEXTURE_2D, 0, GL_RGBA8, size_.x, size_.y, 0, GL_RGBA, GL_UNSIGNED_BYTE, pixels_.data());
	glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_MAG_FILTER, sharp_ ? GL_NEAREST : GL_LINEAR);
	glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_MIN_FILTER, sharp_ ? GL_NEAREST : GL_LINEAR_MIPMAP_LINEAR);
	if (!sharp_) glGenerateMipmap(GL_TEXTURE_2D); // icons are shown at half their size and less
	return *name_;
}
