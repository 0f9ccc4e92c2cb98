#include "engine/physics/Solver.h"

#include <BulletCollision/CollisionShapes/btScaledBvhTriangleMeshShape.h>

#include <algorithm>

constexpr float RestSpeed = 0.08f; // m/s, below it a body falls asleep
constexpr float RestSpin = 0.15f; // rad/s
constexpr float StillTouching = 0.02f; // m, a gap that doesn't end a touch
constexpr int StandInSteps = 50; // a stand-in waits so long for the next body
constexpr int RoomForBodies = 256, RoomForContacts = 1024;
constexpr float Teleport = 2; // m a step: no push comes from a jump as wide as this

static btVector3 Bt(Vec3 v) { return {v.x, v.y, v.z}; }
static Vec3 Glm(const btVector3& v) { return {v.x(), v.y(), v.z()}; }
static btTransform Bt(const Pose& p) {
	return btTransform(btQuaternion(p.rotation.x, p.rotation.y, p.rotation.z, p.rotation.w), Bt(p.position));
}
static Pose Glm(const btTransform& t) {
	btQuaternion q = t.getRotation();
	return {Glm(t.getOrigin()), Quat(q.w(), q.x(), q.y(), q.z())};
}
// Normalizing keeps rounding errors from growing as poses are chained.
static Pose Joined(const Pose& outer, const Pose& inner) {
	return {outer.position + outer.rotation * inner.position, glm::normalize(outer.rotation * inner.rotation)};
}
static Pose Inverse(const Pose& p) {
	Quat back = glm::conjugate(p.rotation);
	return {back * -p.position, back};
}
static Pose PoseOf(const SceneObject& o) { return {o.Position(), o.Rotation()}; }
static Pose PoseOf(const Solid& s) { return {s.center, glm::quat_cast(s.axes)}; }
static bool Differ(const Pose& a, const Pose& b) {
	return SqrDistance(a.position, b.position) > 1e-8f * (1 + glm::dot(a.position, a.position)) ||
	    std::abs(glm::dot(a.rotation, b.rotation)) < 1 - 1e-6f;
}

// Bullet's triangle mesh shapes are only for things that don't tumble, so a tumbling mesh becomes
// its convex hull and loses its hollows. The scaled mesh shape only points to the tree's sorted
// triangles, so the tree must outlive it.
static std::unique_ptr<btCollisionShape> MakeShape(const Solid& s, bool tumbles) {
	if (s.kind == Solid::Sphere) return std::make_unique<btSphereShape>(s.radius);
	if (s.kind == Solid::Capsule) return std::make_unique<btCapsuleShape>(s.radius, s.half.y * 2);
	if (s.kind == Solid::Box) return std::make_unique<btBoxShape>(Bt(s.half));
	if (!s.mesh->Sorted()) return std::make_unique<btEmptyShape>();
	if (!tumbles) return std::make_unique<btScaledBvhTriangleMeshShape>(s.mesh->Sorted(), Bt(s.scale));
	auto hull = std::make_unique<btConvexHullShape>();
	// False puts off the bounds, which would otherwise be worked out again for each point; the
	// call after the loop does it once.
	for (Vec3 c : s.mesh->corners) hull->addPoint(Bt(c * s.scale), false);
	hull->recalcLocalAabb();
	return hull;
}

// Runs before the members are destroyed, so the world lets go of the body while body and shape
// still exist.
SolverBody::~SolverBody() {
	if (rigid) world->removeRigidBody(rigid.get());
}

/// Scenery and kinematic things meet nobody but tumbling bodies.
struct TumblersOnly : btOverlapFilterCallback {
	bool needBroadphaseCollision(btBroadphaseProxy* a, btBroadphaseProxy* b) const override {
		auto still = [](btBroadphaseProxy* p) {
			return static_cast<btCollisionObject*>(p->m_clientObject)->isStaticOrKinematicObject();
		};
		// Both layers must accept each other, and at least one of the two must be neither static
		// nor kinematic.
		return (a->m_collisionFilterGroup & b->m_collisionFilterMask) && (b->m_collisionFilterGroup & a->m_collisionFilterMask) &&
		    !(still(a) && still(b));
	}
};

/// Its lists are large enough from the start: in the middle of a massacre a new one costs more than the rest of the step.
struct RoomyConstraintSolver : btSequentialImpulseConstraintSolver {
	RoomyConstraintSolver() {
		MakeRoom(m_tmpSolverBodyPool, RoomForBodies);
		MakeRoom(m_tmpSolverContactConstraintPool, RoomForContacts);
		MakeRoom(m_tmpSolverContactFrictionConstraintPool, RoomForContacts);
	}
	static void MakeRoom(auto& list, int count) {
		list.resize(count);
		// Setting the size back to zero keeps the memory, so the lists start empty but with room.
		list.resizeNoInitialize(0);
	}
};

struct Solver::Inside {
	btDefaultCollisionConfiguration configuration;
	btCollisionDispatcher dispatcher{&configuration};
	btDbvtBroadphase broadphase;
	RoomyConstraintSolver solver;
	// Holds pointers to the members above, so it must be declared after them and be destroyed
	// first.
	btDiscreteDynamicsWorld world{&dispatcher, &broadphase, &solver, &configuration};
	TumblersOnly filter;
};

struct Solver::StandIn {
	btDiscreteDynamicsWorld& world;
	Collider& collider;
	std::unique_ptr<btCollisionShape> shape;
	btRigidBody rigid;
	int layer;
	int needed = 0; // the last step it was
	unsigned place = 0;

	StandIn(btDiscreteDynamicsWorld& w, Collider& c)
	    : world(w), collider(c), shape(MakeShape(c.InWorld(), false)), rigid(0, nullptr, shape.get()), layer(c.object->Layer()) {
		rigid.setCollisionFlags(btCollisionObject::CF_KINEMATIC_OBJECT);
		rigid.setFriction(1); // so that the body's own numbers count
		rigid.setRestitution(1);
		rigid.setUserPointer(&c);
		rigid.setWorldTransform(Bt(PoseOf(c.InWorld())));
		world.addRigidBody(&rigid, 1 << layer, int(c.world->LayerMeets(layer)));
	}
	~StandIn() { world.removeRigidBody(&rigid); }

	void Need(int step) {
		if (needed == step) return;
		bool jumped = needed != step - 1;
		needed = step;
		if (place == collider.object->PlaceVersion() && !jumped) return Rest();
		place = collider.object->PlaceVersion();
		btTransform now = Bt(PoseOf(collider.InWorld())), before = rigid.getWorldTransform();
		rigid.setWorldTransform(now);
		// Bullet takes a kinematic body's velocity from the way between its interpolation
		// transform and its world transform. Moved 0.1 m in a step of 0.02 s, it pushes at 5 m/s;
		// moved 2.5 m, it starts from its new place and pushes with none.
		if (jumped || now.getOrigin().distance2(before.getOrigin()) > Teleport * Teleport) before = now;
		rigid.setInterpolationWorldTransform(before);
		rigid.activate(true);
	}
	/// Its collider has moved on, changed its layer or begun to tumble: waiting on, it would be an invisible wall.
	bool IsOutdated() const {
		const Body* body = collider.AttachedBody();
		return place != collider.object->PlaceVersion() || layer != collider.object->Layer() || (body && !body->IsKinematic());
	}
	// The velocity of its last move would otherwise stay and go on dragging whatever touches it.
	void Rest() {
		rigid.setLinearVelocity({0, 0, 0});
		rigid.setAngularVelocity({0, 0, 0});
		rigid.forceActivationState(ISLAND_SLEEPING);
	}
};

Solver::Solver(Near near) : near_(std::move(near)), in_(std::make_unique<Inside>()) {
	in_->world.setGravity({0, 0, 0}); // each body adds its own
	in_->world.setForceUpdateAllAabbs(false);
	in_->broadphase.getOverlappingPairCache()->setOverlapFilterCallback(&in_->filter);
}
Solver::~Solver() { standIns_.clear(); }
void Solver::Drop(const Collider& collider) { standIns_.erase(collider.Id()); }

void Solver::Reshape(const Collider& collider, Vec3 at, float radius) {
	auto found = standIns_.find(collider.Id());
	if (found == standIns_.end()) return;
	btRigidBody& rigid = found->second->rigid;
	found->second->shape = MakeShape(collider.InWorld(), false);
	rigid.setCollisionShape(found->second->shape.get());
	in_->world.updateSingleAabb(&rigid);
	for (int i = 0; i < in_->dispatcher.getNumManifolds(); i++) {
		btPersistentManifold& m = *in_->dispatcher.getManifoldByIndexInternal(i);
		if (m.getBody0() != &rigid && m.getBody1() != &rigid) continue;
		// Goes backwards because removing a contact moves the last one into its slot. The body on
		// the other side is woken, or it would sleep on where its support has gone.
		for (int k = m.getNumContacts() - 1; k >= 0; k--) {
			if (m.getContactPoint(k).getPositionWorldOnB().distance2(Bt(at)) > radius * radius) continue;
			m.removeContactPoint(k);
			(m.getBody0() == &rigid ? m.getBody1() : m.getBody0())->activate();
		}
	}
}

// ---- Bodies

void Solver::Build(Body& body) {
	body.solver_ = nullptr; // out of the world before its shape goes
	auto s = std::make_unique<SolverBody>();
	Pose object = PoseOf(*body.object);
	for (Collider* c : body.object->GetAllInChildren<Collider>())
		if (c->body_ == &body && c->slot_ >= 0 && !c->isTrigger) s->solids.push_back(c);
	auto place = [&](const Collider* c) { return Joined(Inverse(object), PoseOf(c->InWorld())); };

	// A single collider needs no compound: the frame takes on the collider's own place and
	// rotation.
	if (s->solids.size() == 1 && !body.centerOfMass_) {
		s->frame = place(s->solids[0]);
		s->shape = MakeShape(s->solids[0]->InWorld(), true);
	} else {
		// The plain average of the colliders' centers, whatever their size: centers at heights 0
		// and 2 give 1. A center of mass set on the body replaces it.
		for (Collider* c : s->solids) s->frame.position += place(c).position / float(s->solids.size());
		if (body.centerOfMass_) s->frame.position = *body.centerOfMass_ * body.object->WorldScale();
		auto whole = std::make_unique<btCompoundShape>();
		for (Collider* c : s->solids) {
			s->parts.push_back(MakeShape(c->InWorld(), true));
			// Bullet turns a body about its origin, so the parts are placed relative to the frame.
			// They go in in the order of `solids`, by which ColliderOf finds a collider from a
			// part's number.
			whole->addChildShape(Bt(Joined(Inverse(s->frame), place(c))), s->parts.back().get());
		}
		s->shape = std::move(whole);
	}

	// Mass and inertia of 1 only make it a dynamic body for now. The double's own `mass` starts at
	// 0, so Prepare sees a difference and sets the real values.
	s->rigid = std::make_unique<btRigidBody>(btRigidBody::btRigidBodyConstructionInfo(1, nullptr, s->shape.get(), {1, 1, 1}));
	s->rigid->setUserPointer(nullptr);
	s->rigid->setUserIndex(0);
	s->rigid->setSleepingThresholds(RestSpeed, RestSpin);
	s->rigid->setWorldTransform(Bt(Joined(object, s->frame)));
	s->shown = object;
	btVector3 low, high;
	s->shape->getAabb(btTransform::getIdentity(), low, high);
	// Half the thinnest side of the bounds. Moving farther than this in one step makes Bullet
	// sweep a ball along the way, so that the body doesn't pass through thin walls. With sides of
	// 0.4, 0.4 and 1.8 the threshold is 0.2 and the ball's radius 0.16.
	float thin = (high - low)[(high - low).minAxis()] * 0.5f;
	s->rigid->setCcdMotionThreshold(thin);
	s->rigid->setCcdSweptSphereRadius(thin * 0.8f);
	s->world = &in_->world;
	s->layer = s->solids.empty() ? body.object->Layer() : s->solids[0]->object->Layer();
	in_->world.addRigidBody(s->rigid.get(), 1 << s->layer, int(body.world->LayerMeets(s->layer)));
	s->rigid->setUserPointer(s.get());
	s->rigid->setUserIndex(1);
	body.solver_ = std::move(s);
}

/// What frozen axes leave over.
static Vec3 FreeAxes(const std::vector<Body::Axis>& frozen, Body::Axis first) {
	// With MoveX frozen and `first` MoveX, the result is (0, 1, 1). Axes of the other group fall
	// outside 0 to 2 and are skipped.
	Vec3 free(1);
	for (Body::Axis a : frozen)
		if (int i = int(a) - int(first); i >= 0 && i < 3) free[i] = 0;
	return free;
}

/// Where somebody moved or turned the object, the body follows. The object is shown a little ahead of the body, so
/// along an axis that was left alone the body stays where it really is.
static void TakeOverPlace(SolverBody& s, const SceneObject& object) {
	Pose now = PoseOf(object);
	if (!Differ(now, s.shown)) return;
	btRigidBody& r = *s.rigid;
	Vec3 real = Joined(Glm(r.getWorldTransform()), Inverse(s.frame)).position;
	// If the body is at x = 5.00, its object is shown at 5.05 and somebody only lifts it, x goes
	// back to 5.00 and just the height is taken over. Without this, each such change would push
	// the body ahead.
	for (int axis = 0; axis < 3; axis++)
		if (std::abs(now.position[axis] - s.shown.position[axis]) < 1e-4f) now.position[axis] = real[axis];
	r.setWorldTransform(Bt(Joined(now, s.frame)));
	r.setInterpolationWorldTransform(r.getWorldTransform());
	r.activate(true);
	s.shown = PoseOf(object);
}

void Solver::Prepare(Body& body, float dt, Vec3 gravity) {
	SolverBody* s = body.solver_.get();
	bool changed = !s || s->stale;
	// A collider that became a trigger must leave the shape, and a new layer needs new collision
	// masks; both take a rebuild.
	for (size_t i = 0; !changed && i < s->solids.size(); i++) changed = s->solids[i]->isTrigger;
	if (!changed && !s->solids.empty()) changed = s->layer != s->solids[0]->object->Layer();
	if (changed) {
		Build(body);
		s = body.solver_.get();
	}
	btRigidBody& r = *s->rigid;
	TakeOverPlace(*s, *body.object);
	if (s->mass != body.mass) {
		s->mass = body.mass;
		btVector3 inertia(0, 0, 0);
		if (!s->solids.empty()) s->shape->calculateLocalInertia(body.mass, inertia);
		// Without solids, or with a shape that gives none, a zero inertia would make Bullet treat
		// the body as unable to turn.
		if (inertia.fuzzyZero()) inertia.setValue(body.mass, body.mass, body.mass);
		r.setMassProps(body.mass, inertia);
		r.updateInertiaTensor();
	}
	r.setLinearFactor(Bt(FreeAxes(body.frozen, Body::Axis::MoveX)));
	r.setAngularFactor(Bt(FreeAxes(body.frozen, Body::Axis::TurnX)));
	r.setFriction(body.friction);
	r.setRestitution(body.bounciness);
	if (body.woken_) r.activate(true);
	body.woken_ = false;
	// A sleeping body keeps its velocity and its gathered forces as they are; gravity mustn't
	// build up in it.
	if (!r.isActive()) return;

	Vec3 v = body.velocity_ + body.force_ * (dt / body.mass);
	if (body.useGravity) v += gravity * dt;
	// Drag 2 at 0.02 s leaves 0.96 of the speed. The lower limit of 0 keeps a very high drag from
	// turning the motion around.
	v *= std::max(0.0f, 1 - body.drag * dt);
	r.setLinearVelocity(Bt(v) * r.getLinearFactor());
	r.setAngularVelocity(Bt(body.spin_));
	// Torque over time and a turning impulse add up to one impulse, which Bullet divides by the
	// inertia. The spin is read back afterwards so that frozen axes, drag and the limit apply to
	// the sum.
	r.applyTorqueImpulse(Bt(body.torque_ * dt + body.turnImpulse_));
	Vec3 spin = Glm(r.getAngularVelocity() * r.getAngularFactor()) * std::max(0.0f, 1 - body.angularDrag * dt);
	if (float speed = glm::length(spin); speed > body.maxSpin) spin *= body.maxSpin / speed;
	r.setAngularVelocity(Bt(spin));
	body.force_ = body.torque_ = body.turnImpulse_ = Vec3(0);
}

void Solver::PlaceStandIns(const SolverBody& s, float dt) {
	if (s.solids.empty()) return;
	btVector3 low, high;
	s.rigid->getAabb(low, high);
	Vec3 way = Glm(s.rigid->getLinearVelocity()) * dt;
	// The bounds are stretched only the way the body is going: a way of (0.1, 0, -0.04) raises the
	// upper x and lowers the lower z. The extra 0.1 on all sides finds things just beside it.
	Bounds box{Glm(low) + glm::min(way, Vec3(0)) - 0.1f, Glm(high) + glm::max(way, Vec3(0)) + 0.1f};
	near_(box, s.layer, found_);
	for (Collider* c : found_) {
		if (c->body_ && !c->body_->IsKinematic()) continue;
		auto& there = standIns_[c->Id()];
		if (there && there->layer != c->object->Layer()) there = nullptr;
		if (!there) there = std::make_unique<StandIn>(in_->world, *c);
		there->Need(step_);
	}
}

void Solver::Step(const std::vector<Body*>& bodies, float dt, Vec3 gravity) {
	touches.clear();
	step_++;
	bool any = false;
	for (Body* b : bodies) {
		if (b->IsKinematic()) {
			b->solver_ = nullptr;
			continue;
		}
		Prepare(*b, dt, gravity);
		any = true;
	}
	if (!any) return standIns_.clear();
	for (Body* b : bodies)
		if (b->solver_) PlaceStandIns(*b->solver_, dt);
	// One needed at step 100 and not since goes at step 151, or sooner if it is outdated.
	std::erase_if(standIns_, [this](auto& s) {
		return s.second->needed != step_ && (s.second->needed < step_ - StandInSteps || s.second->IsOutdated());
	});
	// With no substeps allowed, Bullet makes a single step of exactly `dt` and carries no time
	// over.
	in_->world.stepSimulation(dt, 0);
	for (Body* b : bodies)
		if (b->solver_) {
			b->velocity_ = Glm(b->solver_->rigid->getLinearVelocity());
			b->spin_ = Glm(b->solver_->rigid->getAngularVelocity());
		}
	CollectTouches();
	Show(bodies, 0);
}

void Solver::Show(const std::vector<Body*>& bodies, float ahead) {
	for (Body* b : bodies) {
		SolverBody* s = b->solver_.get();
		if (!s || !s->rigid->isActive()) continue;
		TakeOverPlace(*s, *b->object); // in a frame without a step nothing else has noticed it
		Pose pose = Glm(s->rigid->getWorldTransform());
		if (ahead > 0) {
			// Put elsewhere since the last step: the next one takes that over.
			if (Differ({b->object->Position(), s->shown.rotation}, s->shown)) continue;
			pose.position += b->velocity_ * ahead;
			// The axis must have length 1, hence the division, which a spin near zero wouldn't
			// survive.
			if (float speed = glm::length(b->spin_); speed > 1e-4f)
				pose.rotation = glm::angleAxis(speed * ahead, b->spin_ / speed) * pose.rotation;
		}
		b->object->SetPose(Joined(pose, Inverse(s->frame)));
		// Read back from the object, so that the next comparison is with what it really reports.
		s->shown = PoseOf(*b->object);
	}
}

// ---- Touches

static Collider* ColliderOf(const btCollisionObject* o, int part) {
	if (o->getUserIndex() != 1) return static_cast<Collider*>(o->getUserPointer());
	auto& solids = static_cast<SolverBody*>(o->getUserPointer())->solids;
	// The number is the part's place in the compound. A single shape has no such number, so
	// anything out of range means the first collider.
	return solids.empty() ? nullptr : solids[part >= 0 && size_t(part) < solids.size() ? size_t(part) : 0];
}

// Gives at most one touch for each pair of shapes in contact, taken from its nearest point; the
// impulse is that point's alone. A gap of 0.01 is listed but not `close`, one of 0.03 is left out.
void Solver::CollectTouches() {
	for (int i = 0; i < in_->dispatcher.getNumManifolds(); i++) {
		const btPersistentManifold& m = *in_->dispatcher.getManifoldByIndexInternal(i);
		const btManifoldPoint* nearest = nullptr;
		for (int k = 0; k < m.getNumContacts(); k++)
			if (!nearest || m.getContactPoint(k).getDistance() < nearest->getDistance()) nearest = &m.getContactPoint(k);
		if (!nearest || nearest->getDistance() > StillTouching) continue;
		Collider* a = ColliderOf(m.getBody0(), nearest->m_index0);
		Collider* b = ColliderOf(m.getBody1(), nearest->m_index1);
		if (!a || !b) continue;
		touches.push_back({a, b, Glm(nearest->getPositionWorldOnB()), Glm(nearest->m_normalWorldOnB),
		    nearest->getAppliedImpulse(), nearest->getDistance() <= 0});
	}
}
