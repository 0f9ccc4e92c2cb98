#pragma once
#include <cstdint>
#include <memory>
#include <optional>
#include <vector>

#include "engine/core/Assets.h"
#include "engine/render/InContext.h"

/// A picture that can be drawn: from a png or jpg file, or made at run time. Its size is known without a
/// screen; the pixels go to the graphics card at first use.
class Texture : public AssetBase {
public:
	/// 4 bytes a pixel, first row on top; none when the graphics card is to draw it. `sharp` shows single pixels when enlarged.
	explicit Texture(Int2 size, std::vector<uint8_t> pixels = {}, bool sharp = false);
	/// A broken file gives one message and a chequered stand-in.
	static std::unique_ptr<Texture> LoadFile(AssetFile& file);
	/// From the bytes of a png or jpg; null when they are neither.
	static std::unique_ptr<Texture> FromFileBytes(const std::vector<uint8_t>& bytes);
	/// A loud chequered square for what is missing.
	static std::unique_ptr<Texture> StandIn();

	Int2 Size() const { return size_; }
	bool IsSharp() const { return sharp_; }
	/// As it was made or loaded; what only the graphics card drew into it isn't there.
	const std::vector<uint8_t>& Pixels() const { return pixels_; }
	/// Nothing is seen from one pixel to another, row 0 on top, and nothing next to them shines in.
	bool IsClear(Int2 from, Int2 to) const;
	/// The same for equal pixels; 0 for a picture that the graphics card draws.
	uint64_t Fingerprint() const;
	/// The same as the bytes of a png.
	std::string Png() const;
	/// Replaces a part, first row on top.
	void Update(Int2 from, Int2 size, const uint8_t* pixels);
	/// The OpenGL name, for drawing code. Only while the screen is open.
	unsigned Name() const;

private:
	friend class ModelView;
	Int2 size_;
	mutable std::vector<uint8_t> pixels_; // kept: the context may be lost
	bool sharp_, drawn_; // drawn_: by the graphics card
	mutable uint64_t fingerprint_ = 0;
	mutable std::optional<Gpu::TextureName> name_;
};

/// The picture at that path, or the stand-in; never null.
Texture& TextureOrStandIn(World& world, const Asset<Texture>& asset);
