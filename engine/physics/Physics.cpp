/*
 * Answers queries about colliders and finds out who meets whom after each step. A registered
 * collider has an entry in `known` and a leaf in the tree of its layer; a search gathers slots
 * from the trees into `near`, and an exact test on the collider's solid_ then decides. Queries
 * call Follow first, which brings leaves and solid_ up to date with moved objects. PhysicsStep
 * carries out ordered moves, runs the solver, and compares this step's pairs with the last one's
 * to report exits, entries and stays.
 */
#include "engine/physics/Physics.h"

#include <BulletCollision/BroadphaseCollision/btDbvt.h>

#include <algorithm>
#include <array>
#include <bit>

#include "engine/physics/Solver.h"

constexpr float Slack = 0.2f; // m that something may move before its place in the tree is renewed

static btDbvtVolume VolumeOf(const Bounds& b) {
	return btDbvtVolume::FromMM({b.min.x, b.min.y, b.min.z}, {b.max.x, b.max.y, b.max.z});
}

// The mask keeps the index within the 32 trees: layer 33 would share tree 1.
static int LayerOf(const Collider& c) { return c.object->Layer() & 31; }

namespace {
/// What queries ask first, kept densely.
struct Known {
	Collider* collider;
	btDbvtNode* leaf;
	int layer; // in whose tree the leaf is
	bool moves; // below a body, or moved since it is known
	// Unlike the slot, it stays the same while others are removed, and a collider switched off and
	// on again gets a new one. Pairs are therefore known by it.
	uint64_t since; // a number for each time that a collider is switched on
};

/// Two colliders that meet.
struct Pair {
	// The smaller number is in `a`, so a pair has the same key whichever of the two found it.
	uint64_t a, b; // their `since`
	bool solid;
	Ref<Collider> first, second;
	Vec3 point{0, 0, 0}, normal{0, 0, 0};
	float impulse = 0;

	// Leaves out point, normal and impulse, which differ from step to step although the pair is
	// the same.
	auto Key() const { return std::tuple(a, b, solid); }
	bool operator<(const Pair& o) const { return Key() < o.Key(); }
};
} // namespace

struct Physics::Inside {
	std::array<btDbvt, 32> trees; // by layer: a question about walls doesn't wade through the crowd
	uint32_t usedLayers = 0;
	std::vector<Known> known;
	std::vector<Body*> bodies;
	// Shared by all searches: the next one overwrites it, so nobody may start a search while
	// walking through it.
	std::vector<int> near; // what the last search found
	btNodeStack stack;
	std::vector<Pair> pairs, lastPairs, entered, left;
	std::unique_ptr<Solver> solver;
	uint64_t lastSince = 0;
	unsigned families = 0;

	struct Collect : btDbvt::ICollide {
		Inside& in;
		// Clears the list once for a whole search; the trees visited after that add to it.
		explicit Collect(Inside& i) : in(i) { in.near.clear(); }
		void Process(const btDbvtNode* leaf) override { in.near.push_back(leaf->dataAsInt); }
	};
	template <class Visit>
	void EachTree(uint32_t layers, Visit&& visit) {
		// Takes the lowest bit and clears it: 0110 visits tree 1, then 0100 visits tree 2, then
		// nothing is left. A used layer may have lost all its leaves, hence the test for a root.
		for (layers &= usedLayers; layers; layers &= layers - 1)
			if (btDbvt& tree = trees[size_t(std::countr_zero(layers))]; tree.m_root) visit(tree);
	}
	/// Enters the collider in the tree of its layer.
	void Plant(Known& k, int slot) {
		k.layer = LayerOf(*k.collider);
		usedLayers |= 1u << k.layer;
		k.leaf = trees[size_t(k.layer)].insert(VolumeOf(k.collider->WorldBounds()), nullptr);
		// Searches get back only this number, so it must follow the collider whenever its slot
		// changes.
		k.leaf->dataAsInt = slot;
	}
	void FindNear(const Bounds& box, uint32_t layers) {
		Collect collect(*this);
		btDbvtVolume volume = VolumeOf(box);
		EachTree(layers, [&](btDbvt& tree) {
			if (Intersect(tree.m_root->volume, volume)) tree.collideTVNoStackAlloc(tree.m_root, volume, stack, collect);
		});
	}
	void FindOnWay(Vec3 from, float radius, Vec3 direction, float length, uint32_t layers) {
		// The box may hold colliders beside the way; that does no harm, since the exact test comes
		// later.
		if (length < 2) { // as good as a box
			Bounds way{from, from};
			way.Add(from + direction * length);
			return FindNear({way.min - radius, way.max + radius}, layers);
		}
		Collect collect(*this);
		btVector3 start(from.x, from.y, from.z), way(direction.x, direction.y, direction.z), inverse,
		    reach(radius, radius, radius);
		unsigned signs[3];
		for (int i = 0; i < 3; i++) {
			// A way parallel to an axis would divide by zero; a huge number stands in for the
			// infinite one.
			inverse[i] = way[i] == 0 ? BT_LARGE_FLOAT : 1 / way[i];
			signs[i] = inverse[i] < 0;
		}
		EachTree(layers, [&](btDbvt& tree) {
			// Passing the reach widens each box in the tree by the radius, so that a thin ray can
			// stand for the ball.
			tree.rayTestInternal(
			    tree.m_root, start, start + way * length, inverse, signs, length, -reach, reach, rayStack, collect);
		});
	}
	btAlignedObjectArray<const btDbvtNode*> rayStack;

	/// The colliders found near that a query may report.
	template <class Visit>
	void EachNear(Triggers triggers, Visit&& visit) {
		for (int i : near) {
			Collider* c = known[size_t(i)].collider;
			if ((c->isTrigger && triggers == Triggers::Ignored) || !c->object->IsActive()) continue;
			visit(*c);
		}
	}
};

Physics::Physics(World& world) : world_(world), in_(std::make_unique<Inside>()) {}
Physics::~Physics() = default;

// ---- Who is there

void Physics::Add(Collider& c) {
	// The slot is the index that the push_back below fills, so nothing may be added in between.
	c.slot_ = int(in_->known.size());
	c.body_ = c.AttachedBody();
	in_->known.push_back({&c, nullptr, 0, c.body_ != nullptr, ++in_->lastSince});
	in_->Plant(in_->known.back(), c.slot_);
	c.object->WatchPlace(true);
	if (c.body_ && c.body_->solver_) c.body_->solver_->stale = true;
}

void Physics::Remove(Collider& c) {
	Known& mine = in_->known[size_t(c.slot_)];
	// The leaf must go before `mine` is overwritten with the last entry.
	in_->trees[size_t(mine.layer)].remove(mine.leaf);
	if (&mine != &in_->known.back()) {
		// The last entry fills the gap, so `known` stays dense. With five entries and slot 1
		// removed, the one from slot 4 moves to 1, and both its leaf and its slot_ must learn of
		// it.
		mine = in_->known.back();
		mine.leaf->dataAsInt = mine.collider->slot_ = c.slot_;
	}
	in_->known.pop_back();
	c.slot_ = -1;
	c.object->WatchPlace(false);
	if (c.body_ && c.body_->solver_) c.body_->solver_->stale = true;
	if (in_->solver) in_->solver->Drop(c);
}

void Physics::ShapeChanged(Collider& c) {
	if (c.body_ && c.body_->solver_) c.body_->solver_->stale = true;
	if (in_->solver) in_->solver->Drop(c);
	Place(c);
}

void Physics::ShapeChanged(Collider& c, Vec3 at, float radius) {
	// For a body that the solver holds, a change in one spot counts as a change of the whole
	// shape.
	if (c.body_ && c.body_->solver_) return ShapeChanged(c);
	if (in_->solver) in_->solver->Reshape(c, at, radius);
	Place(c);
}

void Physics::Place(Collider& c) {
	Known& k = in_->known[size_t(c.slot_)];
	btDbvt& tree = in_->trees[size_t(k.layer)];
	// Another layer means another tree; the leaf can't just be updated.
	if (k.layer != LayerOf(c)) {
		tree.remove(k.leaf);
		return in_->Plant(k, c.slot_);
	}
	btDbvtVolume volume = VolumeOf(c.WorldBounds());
	// Nothing happens while the old box still holds the new one. Otherwise the box is renewed with
	// Slack added, so a leaf may be larger than its shape and is only a first guess.
	tree.update(k.leaf, volume, Slack);
}

/// Catches up with everything that was moved since the last question.
void Physics::Follow() {
	bool newFamilies = std::exchange(in_->families, world_.FamilyVersion()) != world_.FamilyVersion();
	world_.EachMovedObject([&](SceneObject& o) {
		for (Component* component : o.Components()) {
			auto* c = SceneObject::As<Collider>(component);
			if (!c || c->slot_ < 0) continue;
			if (newFamilies) FindBody(*c);
			// It stays set until the collider is entered anew; from then on it can meet triggers
			// that stand still.
			in_->known[size_t(c->slot_)].moves = true;
			// Copied first, because InWorld writes the new scale into the same solid_.
			Vec3 scale = c->solid_.scale;
			if (c->InWorld().scale != scale) ShapeChanged(*c);
			// Also measures the shape anew, which the queries count on: they read solid_ directly.
			Place(*c);
		}
	});
}

void Physics::Add(Body& b) {
	if (!in_->solver) // at once, since it takes a while to make: the first to tumble may do so in the middle of a fight
		in_->solver = std::make_unique<Solver>([this](const Bounds& box, int layer, std::vector<Collider*>& found) {
			found.clear();
			in_->FindNear(box, world_.LayerMeets(layer));
			in_->EachNear(Triggers::Ignored, [&](Collider& c) { found.push_back(&c); });
		});
	in_->bodies.push_back(&b);
	FindBodies(*b.object);
}
void Physics::Remove(Body& b) {
	std::erase(in_->bodies, &b);
	// Cleared before FindBodies, which would otherwise mark it stale.
	b.solver_ = nullptr;
	FindBodies(*b.object);
}
/// Finds out anew which colliders belong to which body.
void Physics::FindBodies(SceneObject& below) {
	for (Collider* c : below.GetAllInChildren<Collider>(true))
		if (c->slot_ >= 0) FindBody(*c);
}
void Physics::FindBody(Collider& c) {
	Body* now = c.AttachedBody();
	if (now == c.body_) return;
	// Both the body that gains the collider and the one that loses it must be put together again.
	for (Body* b : {now, c.body_})
		if (b && b->solver_) b->solver_->stale = true;
	c.body_ = now;
	if (now) in_->known[size_t(c.slot_)].moves = true;
	if (in_->solver) in_->solver->Drop(c);
}

// ---- Questions

bool Physics::Raycast(Vec3 origin, Vec3 direction, float distance, uint32_t layers, RayHit* hit, Triggers triggers) {
	// Radius 0 makes Meets choose the ray tests, which pass over a shape the ray begins in, while
	// a ball reports it at distance 0.
	return SphereCast(origin, 0, direction, distance, layers, hit, triggers);
}
void Physics::RaycastAll(
    Vec3 origin, Vec3 direction, float distance, uint32_t layers, std::vector<RayHit>& hits, Triggers triggers) {
	SphereCastAll(origin, 0, direction, distance, layers, hits, triggers);
}

static bool Meets(const Solid& s, Vec3 origin, float radius, Vec3 way, float distance, Touch& touch) {
	return radius > 0 ? BallMeets(s, origin, radius, way, distance, touch) : RayMeets(s, origin, way, distance, touch);
}
static RayHit HitOf(Collider& c, Vec3 origin, float radius, Vec3 way, const Touch& t) {
	// From the ball's centre at the touch back to the surface: flying along +x for 2 m with radius
	// 0.5 and normal -x, the point is at 2 + 0.5 = 2.5.
	return {&c, t.inside ? Vec3(0) : origin + way * t.distance - t.normal * radius, t.normal, t.distance};
}

bool Physics::SphereCast(
    Vec3 origin, float radius, Vec3 direction, float distance, uint32_t layers, RayHit* hit, Triggers triggers) {
	Vec3 way = Normalized(direction);
	Follow();
	in_->FindOnWay(origin, radius, way, distance, layers);
	Collider* nearest = nullptr;
	Touch first, touch;
	in_->EachNear(triggers, [&](Collider& c) {
		// Once something is found, only what is nearer still matters, so the way is cut to that
		// distance. Of two equally near, the first found stays.
		if (!Meets(c.solid_, origin, radius, way, nearest ? first.distance : distance, touch)) return;
		if (nearest && touch.distance >= first.distance) return;
		first = touch;
		nearest = &c;
	});
	if (nearest && hit) *hit = HitOf(*nearest, origin, radius, way, first);
	return nearest != nullptr;
}

void Physics::SphereCastAll(
    Vec3 origin, float radius, Vec3 direction, float distance, uint32_t layers, std::vector<RayHit>& hits, Triggers triggers) {
	hits.clear();
	Vec3 way = Normalized(direction);
	Follow();
	in_->FindOnWay(origin, radius, way, distance, layers);
	Touch touch;
	in_->EachNear(triggers, [&](Collider& c) {
		if (Meets(c.solid_, origin, radius, way, distance, touch)) hits.push_back(HitOf(c, origin, radius, way, touch));
	});
	if (hits.size() > 1) std::stable_sort(hits.begin(), hits.end(), [](auto& a, auto& b) { return a.distance < b.distance; });
}

void Physics::OverlapSphere(Vec3 center, float radius, uint32_t layers, std::vector<Collider*>& found, Triggers triggers) {
	found.clear();
	Follow();
	Solid ball;
	ball.center = center;
	ball.radius = radius;
	in_->FindNear({center - radius, center + radius}, layers);
	in_->EachNear(triggers, [&](Collider& c) {
		if (Overlap(ball, c.solid_)) found.push_back(&c);
	});
}
std::vector<Collider*> Physics::OverlapSphere(Vec3 center, float radius, uint32_t layers) {
	std::vector<Collider*> found;
	OverlapSphere(center, radius, layers, found);
	return found;
}
void Physics::OverlapBox(
    Vec3 center, Vec3 size, Quat rotation, uint32_t layers, std::vector<Collider*>& found, Triggers triggers) {
	found.clear();
	Follow();
	Solid box;
	box.kind = Solid::Box;
	box.center = center;
	box.axes = glm::mat3_cast(rotation);
	box.half = glm::abs(size) * 0.5f;
	in_->FindNear(BoundsOf(box), layers);
	in_->EachNear(triggers, [&](Collider& c) {
		if (Overlap(box, c.solid_)) found.push_back(&c);
	});
}

// ---- The step

void Physics::PhysicsStep(float dt) {
	for (Body* b : in_->bodies) {
		// Taking the value out makes each order count for one step.
		if (b->moveTo_) b->object->SetPosition(*std::exchange(b->moveTo_, {}));
		if (b->turnTo_) b->object->SetRotation(*std::exchange(b->turnTo_, {}));
	}
	// The solver searches the trees, so they must know the moves made above. The second Follow
	// does the same for what the solver moved, before contacts are sought.
	Follow();
	if (in_->solver) in_->solver->Step(in_->bodies, dt, gravity);
	Follow();
	FindContacts();
	ReportContacts();
	in_->EachTree(AllLayers, [](btDbvt& tree) { tree.optimizeIncremental(1); });
}
void Physics::AfterPhysics(float ahead) {
	if (in_->solver && ahead > 0) in_->solver->Show(in_->bodies, ahead);
}

void Physics::FindContacts() {
	auto& known = in_->known;
	auto& pairs = in_->pairs;
	// The pairs of the last step become lastPairs, still sorted as the search below needs them;
	// the older list is emptied and filled again.
	std::swap(pairs, in_->lastPairs);
	pairs.clear();
	auto add = [&](Collider& a, Collider& b, bool solid) -> Pair& {
		uint64_t sinceA = known[size_t(a.slot_)].since, sinceB = known[size_t(b.slot_)].since;
		if (sinceA < sinceB) return pairs.emplace_back(Pair{sinceA, sinceB, solid, &a, &b});
		return pairs.emplace_back(Pair{sinceB, sinceA, solid, &b, &a});
	};
	// Only triggers search here; solid pairs come from the solver's touches below.
	for (size_t i = 0; i < known.size(); i++) {
		Collider& t = *known[i].collider;
		if (!t.isTrigger || !t.object->IsActive()) continue;
		in_->FindNear(t.WorldBounds(), world_.LayerMeets(t.object->Layer()));
		for (int n : in_->near) {
			const Known& other = known[size_t(n)];
			Collider& c = *other.collider;
			// Two triggers find each other twice. With slots 2 and 5, turn 2 enters the pair and
			// turn 5 skips it; a trigger also skips itself this way.
			if (c.isTrigger && size_t(n) <= i) continue; // its own turn finds the pair
			// Two that never moved don't meet, nor do colliders of one object or one body.
			if (!(other.moves || known[i].moves) || c.object == t.object || (c.body_ && c.body_ == t.body_)) continue;
			if (c.object->IsActive() && Overlap(t.solid_, c.solid_)) add(t, c, false);
		}
	}
	if (in_->solver)
		for (const SolidTouch& touch : in_->solver->touches) {
			Pair& p = add(*touch.a, *touch.b, true);
			p.point = touch.point;
			p.normal = p.first == touch.a ? touch.normal : -touch.normal; // away from the second
			p.impulse = touch.impulse;
			// A touch that isn't close only carries on a pair of the last step and can't begin
			// one. That keeps a body that trembles at the surface from entering and leaving again
			// and again.
			if (!touch.close && !std::binary_search(in_->lastPairs.begin(), in_->lastPairs.end(), p)) pairs.pop_back();
		}
	// set_difference and the next step's binary search need this order. Two colliders may touch at
	// several points, and one of these is kept for the pair.
	std::sort(pairs.begin(), pairs.end());
	pairs.erase(std::unique(pairs.begin(), pairs.end(), [](auto& a, auto& b) { return a.Key() == b.Key(); }), pairs.end());
}

/// Calls the components of a collider's object and of the body it belongs to.
template <class Call>
void Physics::Tell(Collider& self, unsigned hook, Call&& call) {
	// The body's object is left out when it is the collider's own, or its components would be
	// called twice.
	Ref<SceneObject> body = self.body_ && self.body_->object != self.object ? self.body_->object : nullptr;
	for (SceneObject* o : {self.object, body.Get()})
		for (size_t i = 0; o && i < o->Components().size(); i++) // a call may add one
			if (Component* c = o->Components()[i]; c->Type().hooks & hook && c->IsActive()) {
				if (!c->started_) world_.RunStarts(); // an earlier contact has switched it on
				// Asked again, since RunStarts runs other code that may have switched it off.
				if (c->IsActive()) call(*c);
			}
}

void Physics::ReportContacts() {
	auto &now = in_->pairs, &before = in_->lastPairs;
	in_->entered.clear();
	in_->left.clear();
	// What is in this step's list but not in the last one has entered; the other way round, it has
	// left.
	std::set_difference(now.begin(), now.end(), before.begin(), before.end(), std::back_inserter(in_->entered));
	std::set_difference(before.begin(), before.end(), now.begin(), now.end(), std::back_inserter(in_->left));
	world_.RunStarts();

	// A call may switch off or end whoever comes later in the list.
	auto alive = [this](const Pair& p) {
		auto same = [this](Collider* c, uint64_t since) {
			// The number must match too: a collider that was switched off and on since is a new
			// one and takes no part in the old pair.
			return c && c->slot_ >= 0 && c->object->IsActive() && in_->known[size_t(c->slot_)].since == since;
		};
		return same(p.first, p.a) && same(p.second, p.b);
	};
	auto report = [&](const std::vector<Pair>& pairs, unsigned trigger, auto onTrigger, unsigned collision, auto onCollision) {
		for (const Pair& p : pairs) {
			if (!alive(p)) continue;
			Collider &a = *p.first, &b = *p.second;
			if (!p.solid) {
				Tell(a, trigger, [&](Component& c) { (c.*onTrigger)(b); });
				Tell(b, trigger, [&](Component& c) { (c.*onTrigger)(a); });
			} else if (collision) {
				// p.normal points away from the second collider, which is right for the first; the
				// other side gets it reversed.
				Collision toA{&a, &b, p.point, p.normal, p.impulse}, toB{&b, &a, p.point, -p.normal, p.impulse};
				Tell(a, collision, [&](Component& c) { (c.*onCollision)(toA); });
				Tell(b, collision, [&](Component& c) { (c.*onCollision)(toB); });
			}
		}
	};
	using C = Component;
	// Exits come before entries, and stays last. A pair that has just entered is in `now` as well,
	// so it gets its enter and its first stay in the same step. The 0 leaves solid pairs out of
	// the stays.
	report(in_->left, Hook::OnTriggerExit, &C::OnTriggerExit, Hook::OnCollisionExit, &C::OnCollisionExit);
	report(in_->entered, Hook::OnTriggerEnter, &C::OnTriggerEnter, Hook::OnCollisionEnter, &C::OnCollisionEnter);
	report(now, Hook::OnTriggerStay, &C::OnTriggerStay, 0, &C::OnCollisionEnter);
}
