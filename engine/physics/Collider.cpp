#include "engine/physics/Collider.h"

#include "engine/physics/Body.h"
#include "engine/physics/Physics.h"
#include "engine/physics/Shapes.h"

REGISTER_COMPONENT(Collider)
REGISTER_COMPONENT(BoxCollider)
REGISTER_COMPONENT(SphereCollider)
REGISTER_COMPONENT(CapsuleCollider)
REGISTER_COMPONENT(MeshCollider)

Collider::~Collider() {
	if (slot_ >= 0) world->Get<Physics>().Remove(*this);
}
void Collider::OnPrepare() {
	if (slot_ < 0 && IsEnabled()) world->Get<Physics>().Add(*this);
}
void Collider::OnEnable() { OnPrepare(); }
void Collider::OnDisable() {
	if (slot_ >= 0) world->Get<Physics>().Remove(*this);
}
void Collider::ShapeChanged() {
	solidFresh_ = false;
	if (slot_ >= 0) world->Get<Physics>().Changed(*this);
}
void Collider::SetCenter(Vec3 localPoint) {
	center = localPoint;
	ShapeChanged();
}
Body* Collider::AttachedBody() const { return object->GetInParents<Body>(); }

const Collider::Solid& Collider::InWorld() const {
	if (solidFresh_ && solidVersion_ == object->PlaceVersion()) return solid_;
	solid_.center = object->ToWorld(center);
	solid_.rotation = object->Rotation();
	solid_.scale = glm::abs(object->WorldScale());
	Measure(solid_);
	solidVersion_ = object->PlaceVersion();
	solidFresh_ = true;
	return solid_;
}
Bounds Collider::WorldBounds() const { return {InWorld().center, InWorld().center}; }
Vec3 Collider::ClosestPoint(Vec3 point) const { return point; }

void BoxCollider::SetSize(Vec3 newSize) {
	size = newSize;
	ShapeChanged();
}
void BoxCollider::Measure(Solid& solid) const {
	solid.shape = Shape::Box;
	solid.half = glm::abs(size) * solid.scale * 0.5f;
}

void SphereCollider::SetRadius(float newRadius) {
	radius = newRadius;
	ShapeChanged();
}
void SphereCollider::Measure(Solid& solid) const {
	solid.shape = Shape::Sphere;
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
	solid.shape = Shape::Capsule;
	solid.radius = radius * std::max(solid.scale.x, solid.scale.z);
	solid.half = {0, std::max(0.0f, height * solid.scale.y * 0.5f - solid.radius), 0};
}

MeshCollider::MeshCollider() = default;
MeshCollider::~MeshCollider() = default;
void MeshCollider::SetTriangles(const std::vector<Vec3>& newPoints, const std::vector<int>& indices) {
	points = newPoints;
	triangles = indices;
	tree_.reset();
	ShapeChanged();
}
void MeshCollider::Measure(Solid& solid) const {
	if (!tree_) tree_ = std::make_unique<TriangleTree>(points, triangles);
	solid.shape = Shape::Mesh;
	solid.mesh = tree_.get();
}
