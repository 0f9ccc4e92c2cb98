#pragma once
#include <memory>

#include "engine/render/Material.h"
#include "engine/render/Mesh.h"
#include "engine/render/Visual.h"

/// Shows a solid thing: a basic shape of a given size, or a model file. Everything here may be changed at any
/// time; the change shows with the next picture.
class MeshShape : public Visual {
	COMPONENT(MeshShape, Visual)

public:
	Shape shape = Shape::RoundBox;
	Vec3 size{1, 1, 1}; // m
	float round = 0; // m: edges of a RoundBox, thickness of a Ring; 0: a fitting one
	int segments = 0; // around it; 0: a fitting number
	Asset<Model> model; // in place of the shape

	Asset<Material> material;
	Asset<Texture> texture; // in place of the material's
	Color color; // tints the material
	Color emission{0, 0, 0, 1}; // shines in this colour, whatever the light
	float fill = 1; // only the lower part up to this height is drawn in full colour, 0 to 1
	Color outline{0, 0, 0, 0}; // in place of the material's, where its alpha isn't 0
	float outlineWidth = 1; // times the material's
	bool shadow = true; // throws one
	bool seeThrough = false; // opens where it would hide what the camera follows: walls, trees, roofs

	/// Shows a mesh made as the game runs, in place of shape and model; null goes back to them. Change the
	/// mesh and call it again.
	void SetMesh(std::shared_ptr<const Mesh> mesh);
	/// What it shows now; never null.
	const Mesh& Shown() const;

private:
	friend class Renderer;
	friend struct RenderPasses;
	FIELDS(
	    shape, size, round, segments, model, material, texture, color, emission, fill, outline, outlineWidth, shadow, seeThrough)

	struct Key {
		Shape shape;
		Vec3 size;
		float round;
		int segments;
		bool operator==(const Key&) const = default;
	};
	std::shared_ptr<const Mesh> own_;
	mutable const Mesh* shown_ = nullptr;
	mutable Key shownKey_{};
	mutable Asset<Model> shownModel_;
};
