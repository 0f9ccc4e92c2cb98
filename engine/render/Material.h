#pragma once
#include "engine/core/Assets.h"
#include "engine/render/Texture.h"

ENUM(Look, Solid, Glow, Glass, Ghost)
/// What is drawn on a surface without a texture; it doesn't stretch with its object.
ENUM(Pattern, None, Tiles, Planks, Bricks, Checker, Stripes, Blotches)

/// How a surface looks. Everything is multiplied by what a MeshShape says itself.
class Material : public DataAsset {
	DATA_ASSET(Material, DataAsset)

public:
	Look look = Look::Solid; // Glow takes no light, Glass shows what is behind it, Ghost shines on top of it
	Color color;
	float glow = 0; // shines in its own colour, whatever the light, 0 to 1
	Asset<Texture> texture;
	Vec2 tiles{1, 1}; // how often the texture repeats
	Vec2 scroll{0, 0}; // tiles/s
	Pattern pattern = Pattern::None;
	float patternSize = 1; // m
	float patternStrength = 0.2f; // 0 to 1
	bool patternJoins = false; // goes on over neighbouring grounds; else it begins anew on each object and moves with it
	float shine = 0; // a bright spot where the sun is mirrored, 0 to 1
	float rim = 0.25f; // light along the edge, 0 to 1
	float grey = 0; // takes the colours away, 0 to 1
	Color outline{0.16f, 0.1f, 0.16f, 1};
	float outlineWidth = 1; // times the usual one; 0 for none
	float opening = 0; // how wide it opens before whom the camera follows, as a share of the hole in walls; 0 not by itself
	FIELDS(look, color, glow, texture, tiles, scroll, pattern, patternSize, patternStrength, patternJoins, shine, rim, grey,
	    outline, outlineWidth, opening)
};
