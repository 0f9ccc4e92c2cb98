#pragma once
#include "engine/core/World.h"

class Body;
class Physics;

/// The shape by which physics knows an object. Solid ones stand in the way of bodies; triggers only notice
/// who is inside. Sizes are in the object's own measure and grow with its scale.
class Collider : public Component {
	COMPONENT(Collider, Component)

public:
	~Collider() override;

	bool isTrigger = false; // may change at any time

	Vec3 Center() const { return center; }
	void SetCenter(Vec3 localPoint);
	/// The box along the world's axes that holds the whole shape.
	Bounds WorldBounds() const;
	/// The point of the shape that lies nearest to `point`; `point` itself when that is inside.
	Vec3 ClosestPoint(Vec3 point) const;
	bool Contains(Vec3 point) const { return ClosestPoint(point) == point; }
	/// The body that carries it, on its own object or above; null for scenery.
	Body* AttachedBody() const;

	enum class Shape : char { Sphere, Capsule, Box, Mesh };
	/// The shape as it stands in the world.
	struct Solid {
		Shape shape = Shape::Sphere;
		Vec3 center{0, 0, 0};
		Quat rotation = NoRotation;
		Vec3 half{0, 0, 0}; // box: half its size; capsule: half its inner line
		float radius = 0; // sphere, capsule
		const class TriangleTree* mesh = nullptr;
		Vec3 scale{1, 1, 1}; // mesh
	};
	const Solid& InWorld() const;

protected:
	Vec3 center{0, 0, 0}; // m from the object's own place
	FIELDS(isTrigger, center)

	virtual void Measure(Solid& solid) const = 0;
	/// A class calls this after a change of its measures.
	void ShapeChanged();

	void OnPrepare() override;
	void OnEnable() override;
	void OnDisable() override;

private:
	friend class Physics;
	mutable Solid solid_;
	mutable unsigned solidVersion_ = 0;
	mutable bool solidFresh_ = false;
	int slot_ = -1; // among the colliders that physics knows
};

class BoxCollider : public Collider {
	COMPONENT(BoxCollider, Collider)

public:
	Vec3 Size() const { return size; }
	void SetSize(Vec3 newSize);

protected:
	void Measure(Solid& solid) const override;

private:
	Vec3 size{1, 1, 1}; // m
	FIELDS(size)
};

class SphereCollider : public Collider {
	COMPONENT(SphereCollider, Collider)

public:
	float Radius() const { return radius; }
	void SetRadius(float newRadius);

protected:
	void Measure(Solid& solid) const override;

private:
	float radius = 0.5f; // m
	FIELDS(radius)
};

/// Stands upright on its object.
class CapsuleCollider : public Collider {
	COMPONENT(CapsuleCollider, Collider)

public:
	float Radius() const { return radius; }
	void SetRadius(float newRadius);
	float Height() const { return height; }
	void SetHeight(float newHeight);

protected:
	void Measure(Solid& solid) const override;

private:
	float radius = 0.5f; // m
	float height = 2; // m, with both round ends
	FIELDS(radius, height)
};

/// Any shape made of triangles. It stays where it is, or moves as a whole without a body that tumbles.
class MeshCollider : public Collider {
	COMPONENT(MeshCollider, Collider)

public:
	MeshCollider();
	~MeshCollider() override;
	/// Three indices for each triangle.
	void SetTriangles(const std::vector<Vec3>& points, const std::vector<int>& indices);

protected:
	void Measure(Solid& solid) const override;

private:
	std::vector<Vec3> points; // in data only for small shapes; code gives larger ones
	std::vector<int> triangles;
	FIELDS(points, triangles)
	mutable std::unique_ptr<TriangleTree> tree_;
};

/// Two solid colliders that began, or ceased, to touch.
struct Collision {
	Collider* self; // on the receiver's side
	Collider* other;
	Vec3 point{0, 0, 0};
	Vec3 normal{0, 0, 0}; // away from the other one
	float impulse = 0; // N·s
	Vec3 relativeVelocity{0, 0, 0}; // m/s, of the other one against the receiver
};
