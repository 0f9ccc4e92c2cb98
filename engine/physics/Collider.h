#pragma once
#include "engine/core/World.h"
#include "engine/physics/Shapes.h"

class Body;
class Physics;

/// The shape by which physics knows an object. Solid ones stand in the way of bodies; triggers only notice
/// who comes, stays and goes. One of two that meet must be on the move: below a Body, or moved by code.
/// Who is switched off inside a trigger doesn't leave it: no exit is reported.
/// Sizes are in the object's own measure and grow with its scale.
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
	/// The body that carries it, on its own object or above; null for scenery.
	Body* AttachedBody() const;

	/// The shape as it stands in the world now.
	const Solid& InWorld() const;

protected:
	Vec3 center{0, 0, 0}; // m from the object's own place
	FIELDS(isTrigger, center)

	virtual void Measure(Solid& solid) const = 0;
	/// A class calls this after a change of its measures.
	void ShapeChanged();
	/// The same after a change that takes hold away only within a ball.
	void ShapeChanged(Vec3 at, float radius);

	void OnPrepare() override;
	void OnEnable() override;
	void OnDisable() override;

private:
	friend class Physics;
	friend class Solver;
	mutable Solid solid_;
	mutable unsigned solidVersion_ = 0;
	mutable bool solidFresh_ = false;
	int slot_ = -1; // among the colliders that physics knows
	Body* body_ = nullptr; // kept by physics while it knows the collider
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
	/// The same triangles on other points, for a floor that opens within `radius` of the world point `at`. Only what
	/// rests there loses its hold and wakes; all else sleeps on.
	void OpenAt(const std::vector<Vec3>& points, Vec3 at, float radius);

protected:
	void Measure(Solid& solid) const override;

private:
	std::vector<Vec3> points; // in data only for small shapes; code gives larger ones
	std::vector<int> triangles;
	FIELDS(points, triangles)
	mutable std::unique_ptr<TriangleTree> tree_; // made at first need
};

/// Two solid colliders that began, or ceased, to touch.
struct Collision {
	Collider* self; // on the receiver's side
	Collider* other;
	Vec3 point{0, 0, 0};
	Vec3 normal{0, 0, 0}; // away from the other one
	float impulse = 0; // N·s, of the first touch
};
