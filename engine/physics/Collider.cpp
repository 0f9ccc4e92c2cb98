/*
 * Registers colliders with physics while they are switched on, and turns their measures into a
 * Solid in the world. InWorld sets centre, axes and scale, then lets the class's Measure add kind
 * and size; the result is kept until the object's place changes or ShapeChanged is called. So the
 * setters here store their values first and call ShapeChanged last.
 */
#include "engine/physics/Collider.h"

#include "engine/physics/Body.h"
#include "engine/physics/Physics.h"

REGISTER_COMPONENT(Collider)
REGISTER_COMPONENT(BoxCollider)
REGISTER_COMPONENT(SphereCollider)
REGISTER_COMPONENT(CapsuleCollider)
REGISTER_COMPONENT(MeshCollider)

Collider::~Collider() {
	if (slot_ >= 0) world->Get<Physics>().Remove(*this);
}
void Collider::OnPrepare() {
	// Serves OnPrepare and OnEnable alike; the slot test keeps a collider from being entered
	// twice.
	if (slot_ < 0 && IsEnabled()) world->Get<Physics>().Add(*this);
}
void Collider::OnEnable() { OnPrepare(); }
void Collider::OnDisable() {
	if (slot_ >= 0) world->Get<Physics>().Remove(*this);
}
void Collider::ShapeChanged() {
	// Comes first, since physics measures the shape again within the call below.
	solidFresh_ = false;
	if (slot_ >= 0) world->Get<Physics>().ShapeChanged(*this);
}
void Collider::ShapeChanged(Vec3 at, float radius) {
	solidFresh_ = false;
	if (slot_ >= 0) world->Get<Physics>().ShapeChanged(*this, at, radius);
}
void Collider::SetCenter(Vec3 localPoint) {
	center = localPoint;
	ShapeChanged();
}
Body* Collider::AttachedBody() const {
	for (SceneObject* o = object; o; o = o->Parent())
		if (Body* b = o->GetComponent<Body>(); b && b->IsActive()) return b;
	return nullptr;
}

const Solid& Collider::InWorld() const {
	if (solidFresh_ && solidVersion_ == object->PlaceVersion()) return solid_;
	solid_.center = center == Vec3(0) ? object->Position() : object->ToWorld(center);
	solid_.axes = glm::mat3_cast(object->Rotation());
	solid_.scale = glm::abs(object->WorldScale());
	Measure(solid_);
	solidVersion_ = object->PlaceVersion();
	solidFresh_ = true;
	return solid_;
}
Bounds Collider::WorldBounds() const { return BoundsOf(InWorld()); }
Vec3 Collider::ClosestPoint(Vec3 point) const { return NearestOn(InWorld(), point); }

void BoxCollider::SetSize(Vec3 newSize) {
	size = newSize;
	ShapeChanged();
}
void BoxCollider::Measure(Solid& solid) const {
	solid.kind = Solid::Box;
	solid.half = glm::abs(size) * solid.scale * 0.5f;
}

void SphereCollider::SetRadius(float newRadius) {
	radius = newRadius;
	ShapeChanged();
}
void SphereCollider::Measure(Solid& solid) const {
	solid.kind = Solid::Sphere;
	// The largest scale counts, as a ball can't be stretched: 0.5 at scale (1, 2, 1) becomes 1.
	solid.radius = radius * std::max({solid.scale.x, solid.scale.y, solid.scale.z});
}

void CapsuleCollider::SetRadius(float newRadius) {
	radius = newRadius;
	ShapeChanged();
}
void CapsuleCollider::SetHeight(float newHeight) {
	height = newHeight;
	ShapeChanged();
}
void CapsuleCollider::Measure(Solid& solid) const {
	solid.kind = Solid::Capsule;
	solid.radius = radius * std::max(solid.scale.x, solid.scale.z);
	// Half of what is left between the round ends: height 2 and radius 0.5 give 0.5. A height
	// below twice the radius gives 0, a ball.
	solid.half = {0, std::max(0.0f, height * solid.scale.y * 0.5f - solid.radius), 0};
}

MeshCollider::MeshCollider() = default;
MeshCollider::~MeshCollider() = default;
void MeshCollider::SetTriangles(const std::vector<Vec3>& newPoints, const std::vector<int>& indices) {
	points = newPoints;
	triangles = indices;
	// The tree holds the old points; Measure builds another when the shape is next asked for.
	tree_.reset();
	ShapeChanged();
}
void MeshCollider::OpenAt(const std::vector<Vec3>& newPoints, Vec3 at, float radius) {
	assert(newPoints.size() == points.size() && "the triangles keep their points");
	points = newPoints;
	tree_.reset();
	ShapeChanged(at, radius);
}
void MeshCollider::Measure(Solid& solid) const {
	if (!tree_) tree_ = std::make_unique<TriangleTree>(points, triangles);
	solid.kind = Solid::Mesh;
	solid.mesh = tree_.get();
}
