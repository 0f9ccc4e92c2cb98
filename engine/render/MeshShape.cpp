/*
 * Finds the mesh to draw for a component and the scale that gives it the right size. Shown asks in
 * a fixed order: the mesh set by SetMesh, then the model, then a basic shape shared through the
 * world. It remembers the answer with the settings it was found for, so an unchanged shape costs a
 * few comparisons.
 */
#include "engine/render/MeshShape.h"

#include <map>

#include "engine/render/MeshOnGpu.h"
#include "engine/render/Renderer.h"

REGISTER_COMPONENT(Visual)
REGISTER_COMPONENT(MeshShape)

namespace {
/// All basic shapes that were ever asked for. Equal proportions share one mesh.
class BasicShapes {
public:
	const Mesh& Get(Shape shape, Vec3 size, float round, int segments) {
		// Keys are in hundredths: 0.501 and 0.503 both give 50 and share whichever mesh was built
		// first.
		auto& mesh = meshes_[{int(shape), std::lround(size.x * 100), std::lround(size.y * 100), std::lround(size.z * 100),
		    std::lround(round * 100), segments}];
		if (!mesh) mesh = std::make_unique<Mesh>(Mesh::Of(shape, size, round, segments));
		return *mesh;
	}

private:
	std::map<std::array<long, 6>, std::unique_ptr<Mesh>> meshes_;
};

/// Rounded edges look wrong when they are stretched; these shapes have none.
bool Stretches(Shape shape) {
	return shape == Shape::Box || shape == Shape::Sphere || shape == Shape::Wedge || shape == Shape::Plane ||
	    shape == Shape::Disc || shape == Shape::Dome || shape == Shape::Drop;
}
int FittingSegments(float size) { return size < 0.35f ? 8 : size < 2.5f ? 12 : 20; }
} // namespace

void MeshShape::OnEnable() { world->Get<Renderer>().Add(*this); }
void MeshShape::OnDisable() { world->Get<Renderer>().Remove(*this); }

void MeshShape::SetMesh(std::shared_ptr<const Mesh> mesh) {
	own_ = std::move(mesh);
	if (own_) own_->onGpu.reset();
	// Shown doesn't compare own_, so forgetting the answer here is what makes it look again.
	shown_ = nullptr;
}

const Mesh& MeshShape::Shown() const {
	bool same = shown_ && shape == shownShape_ && size == shownSize_ && round == shownRound_ && segments == shownSegments_ &&
	    model == shownModel_;
	if (same) return *shown_;
	shownShape_ = shape;
	shownSize_ = size;
	shownRound_ = round;
	shownSegments_ = segments;
	shownModel_ = model;
	scale_ = Vec3(1);
	if (own_) return *(shown_ = own_.get());
	if (const Model* m = model.Get()) {
		scale_ = size;
		return *(shown_ = &m->mesh);
	}
	// A RoundBox of 4 x 2 x 1 gets proportions 1, 0.5, 0.25 and scale 4, its rounding divided by 4
	// to match. The lower limit avoids dividing by zero.
	float most = std::max({size.x, size.y, size.z, 1e-4f});
	scale_ = Stretches(shape) ? size : Vec3(most);
	Vec3 proportions = Stretches(shape) ? Vec3(1) : size / most;
	int around = segments                                 ? segments
	    : shape == Shape::RoundBox || shape == Shape::Box ? 0
	                                                      : FittingSegments(std::max(size.x, size.z));
	return *(shown_ = &world->Get<BasicShapes>().Get(shape, proportions, round / most, around));
}
