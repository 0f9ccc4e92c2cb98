#pragma once
#include <vector>

#include "engine/core/World.h"
#include "engine/physics/Collider.h"

/// What a ray or a sweep met. A sweep that begins inside a collider reports it at distance 0 with point
/// (0,0,0).
struct RayHit {
	Collider* collider = nullptr;
	Vec3 point{0, 0, 0};
	Vec3 normal{0, 0, 0};
	float distance = 0; // m along the way
};

/// Whether a query sees triggers.
enum class Triggers : char { Seen, Ignored };

/// All colliders and bodies of the world. `layers` is a bit for each layer that a query sees, as
/// World::LayerMask gives it. Objects that were moved, switched on or off are seen as they are now.
class Physics : public WorldPart {
public:
	static constexpr uint32_t AllLayers = ~0u;

	explicit Physics(World& world);
	~Physics() override;

	Vec3 gravity{0, -9.81f, 0}; // m/s²

	/// The nearest collider on the way. A ray doesn't see what it begins in.
	bool Raycast(Vec3 origin, Vec3 direction, float distance, uint32_t layers = AllLayers, RayHit* hit = nullptr,
	    Triggers triggers = Triggers::Seen);
	/// All on the way, the nearest first; they replace what is in `hits`.
	void RaycastAll(Vec3 origin, Vec3 direction, float distance, uint32_t layers, std::vector<RayHit>& hits,
	    Triggers triggers = Triggers::Seen);
	/// The same for a ball that flies along the way.
	bool SphereCast(Vec3 origin, float radius, Vec3 direction, float distance, uint32_t layers = AllLayers, RayHit* hit = nullptr,
	    Triggers triggers = Triggers::Seen);
	void SphereCastAll(Vec3 origin, float radius, Vec3 direction, float distance, uint32_t layers, std::vector<RayHit>& hits,
	    Triggers triggers = Triggers::Seen);
	/// All colliders that reach into a ball or a box; they replace what is in `found`.
	void OverlapSphere(
	    Vec3 center, float radius, uint32_t layers, std::vector<Collider*>& found, Triggers triggers = Triggers::Seen);
	void OverlapBox(Vec3 center, Vec3 size, Quat rotation, uint32_t layers, std::vector<Collider*>& found,
	    Triggers triggers = Triggers::Seen);
	/// For rare questions, where a list of one's own would be a burden.
	std::vector<Collider*> OverlapSphere(Vec3 center, float radius, uint32_t layers = AllLayers);

	const char* Work() const override { return "physics"; }
	void PhysicsStep(float dt) override;
	void AfterPhysics(float ahead) override;

private:
	friend class Collider;
	friend class Body;
	struct Inside;
	void Add(Collider& c);
	void Remove(Collider& c);
	void ShapeChanged(Collider& c);
	void ShapeChanged(Collider& c, Vec3 at, float radius);
	void Add(Body& b);
	void Remove(Body& b);
	void FindBodies(SceneObject& below);
	void FindBody(Collider& c);
	void Follow();
	void Place(Collider& c);
	void FindContacts();
	void ReportContacts();
	template <class Call>
	void Tell(Collider& self, unsigned hook, Call&& call);

	World& world_;
	std::unique_ptr<Inside> in_;
};
