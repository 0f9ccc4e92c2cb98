#pragma once
#include <algorithm>
#include <optional>

#include "engine/core/Math.h"

/// Finds room in a large picture for many small ones, row by row.
class Shelves {
public:
	/// `gap` pixels stay free around each.
	Shelves(Int2 size, int gap) : size_(size), gap_(gap), next_(gap) {}

	/// The upper left corner of a free place; nothing when it is full.
	std::optional<Int2> Reserve(Int2 size) {
		if (next_.x + size.x + gap_ > size_.x) {
			next_ = {gap_, next_.y + height_ + gap_};
			height_ = 0;
		}
		if (next_.x + size.x + gap_ > size_.x || next_.y + size.y + gap_ > size_.y) return std::nullopt;
		Int2 at = next_;
		next_.x += size.x + gap_;
		height_ = std::max(height_, size.y);
		return at;
	}

private:
	Int2 size_;
	int gap_;
	Int2 next_;
	int height_ = 0; // of the row that is being filled
};
