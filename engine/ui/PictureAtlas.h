#pragma once
#include <cstdint>
#include <optional>
#include <unordered_map>
#include <vector>

#include "engine/render/InContext.h"
#include "engine/ui/Shelves.h"

class Texture;

/// Keeps icons in one large texture, so that the interface shows any number of them with one call. It takes them in as they
/// are painted, and begins anew when it is full.
class PictureAtlas {
public:
	/// Where it lies: upper left and lower right corner, from 0 to 1. Nothing for what needs a texture of its own: large
	/// pictures, those that the graphics card paints, and all while there is no room.
	std::optional<Vec4> Find(const Texture& picture);
	/// It was lost, or something found no room, though others take it up that aren't painted any more.
	bool IsStale() const { return (name_ && name_->IsLost()) || (isFull_ && painted_ < int(places_.size())); }
	/// Painting begins anew.
	void Begin();
	/// The texture, with all that it holds. Only while the screen is open.
	unsigned Name();

private:
	static constexpr Int2 Size{2048, 1024};
	static constexpr int Levels = 4; // of detail
	static constexpr int Rim = 1 << (Levels - 1); // pixels around each, which repeat its edge
	static constexpr int Largest = 256; // pixels along a side

	struct Place {
		Vec4 corners;
		int painting; // in which it was last found
	};
	struct Fresh {
		Int2 at, size;
		std::vector<uint8_t> pixels;
	};
	std::unordered_map<uint64_t, Place> places_; // by the pictures' fingerprints
	std::vector<Fresh> fresh_; // not yet handed to the graphics card
	Shelves shelves_{Size, 0};
	int painting_ = 0, painted_ = 0; // pictures that were found in this painting
	bool isFull_ = false;
	std::optional<Gpu::TextureName> name_;
};
