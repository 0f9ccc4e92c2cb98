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
	Vec3 size{1, 1, 1}; // m; with a model: times its own size
	float round = 0; // m: edges of a RoundBox, thickness of a Ring; 0: a fitting one
	int segments = 0; // around it; 0: a fitting number
	Asset<Model> model; // in place of the shape

	Asset<Material> material;
	Asset<Texture> texture; // in place of the material's
	Color color; // tints the material
	Color emission{0, 0, 0, 1}; // shines in this colour, whatever the light
	float fill = 1; // only this part is there, 0 to 1: from below; of flat things clockwise
	Color outline{0, 0, 0, 0}; // in place of the material's, where its alpha isn't 0
	float outlineWidth = 1; // times the material's
	bool shadow = true; // throws one
	bool seeThrough = false; // opens where it would hide what the camera follows: walls, trees, roofs

	/// Shows a mesh made as the game runs, in place of shape and model; null goes back to them. Change the
	/// mesh and call it again.
	void SetMesh(std::shared_ptr<const Mesh> mesh);
	/// What it shows now, and the scale at which that has the right size.
	const Mesh& Shown() const;
	Vec3 ShownScale() const { return Shown(), scale_; }

private:
	friend class Renderer;
	void OnEnable() override;
	void OnDisable() override;
	FIELDS(
	    shape, size, round, segments, model, material, texture, color, emission, fill, outline, outlineWidth, shadow, seeThrough)

	std::shared_ptr<const Mesh> own_;
	int slot_ = -1; // the Renderer's
	// What Shown found last, and for which settings:
	mutable const Mesh* shown_ = nullptr;
	mutable Vec3 scale_{1, 1, 1}, shownSize_{0, 0, 0};
	mutable Shape shownShape_{};
	mutable float shownRound_ = 0;
	mutable int shownSegments_ = 0;
	mutable Asset<Model> shownModel_;
};
