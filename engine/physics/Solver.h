#pragma once
#include <btBulletDynamicsCommon.h>

#include <functional>
#include <map>
#include <memory>
#include <vector>

#include "engine/physics/Body.h"
#include "engine/physics/Collider.h"

/// A body's double in the solver.
struct SolverBody {
	btDiscreteDynamicsWorld* world = nullptr;
	std::unique_ptr<btCollisionShape> shape;
	std::vector<std::unique_ptr<btCollisionShape>> parts; // of a shape made of several
	std::unique_ptr<btRigidBody> rigid;
	std::vector<Collider*> solids; // in the order of the parts
	Pose frame; // where the solver's place lies, seen from the object
	Pose shown; // where the object was left
	float mass = 0;
	int layer = -1;
	bool stale = false; // its colliders changed

	~SolverBody();
};

/// Two solid colliders that touch; one of them belongs to a body that tumbles.
struct SolidTouch {
	Collider* a;
	Collider* b;
	Vec3 point, normal; // towards a
	float impulse;
	bool close; // in touch, not only near enough to stay so
};

/// Moves the bodies that really tumble. Only they live in it, with stand-ins for the scenery and the
/// kinematic things around them, so that a large scene costs nothing.
class Solver {
public:
	/// Fills in the solid colliders that reach into a box and meet a layer.
	using Near = std::function<void(const Bounds&, int layer, std::vector<Collider*>&)>;

	explicit Solver(Near near);
	~Solver();
	void Step(const std::vector<Body*>& bodies, float dt, Vec3 gravity);
	/// Shows the bodies where they will be `ahead` seconds after the last step.
	void Show(const std::vector<Body*>& bodies, float ahead);
	/// Forgets the stand-in of a collider.
	void Drop(const Collider& collider);
	/// Gives the stand-in the collider's new shape. Its contacts hold, but for those within the ball.
	void Reshape(const Collider& collider, Vec3 at, float radius);

	std::vector<SolidTouch> touches; // of the last step

private:
	struct StandIn;
	struct Inside;
	void Build(Body& body);
	void Prepare(Body& body, float dt, Vec3 gravity);
	void PlaceStandIns(const SolverBody& body, float dt);
	void CollectTouches();

	Near near_;
	std::unique_ptr<Inside> in_;
	std::map<uint64_t, std::unique_ptr<StandIn>>
	    standIns_; // by the colliders' numbers: they leave in the same order in every run
	std::vector<Collider*> found_;
	int step_ = 0;
};
