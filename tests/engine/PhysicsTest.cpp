/*
 * Builds small worlds of colliders and bodies, runs them by hand and compares what physics
 * answers, reports and moves with figures that can be worked out on paper. Queries can be asked
 * directly after a change, with no frame between, while contact callbacks arrive only as frames
 * are run. ContactDiary turns those callbacks into text, so a test can compare their order and
 * number, and its hooks let a test change the world in the midst of a delivery. Each test makes
 * its own World, so nothing carries over from one to the next.
 */
#include <gtest/gtest.h>

#include <filesystem>
#include <fstream>

#include "engine/physics/Body.h"
#include "engine/physics/CharacterController.h"
#include "engine/physics/Physics.h"

namespace {
/// Notes what physics tells it: "enter Crate", "touch Floor".
class ContactDiary : public Component {
	COMPONENT(ContactDiary, Component)

public:
	// Kept in the order of the callbacks, so back() is the latest. Stays are counted apart, or a
	// resting contact would add a note with each step and spoil comparisons of the whole list.
	std::vector<std::string> notes;
	int stays = 0;
	// A copy of the latest touch, but its other is still a pointer: read it only while that
	// collider exists.
	Collision last{};
	// Both run inside the callback itself. onCreate has to be set before the component is created,
	// so its test fills it in while the object is inactive.
	std::function<void()> onCreate, onEnter;
	int Count(const std::string& note) const { return int(std::count(notes.begin(), notes.end(), note)); }

private:
	void OnCreate() override {
		if (onCreate) onCreate();
	}
	void OnStart() override { notes.push_back("start"); }
	void OnTriggerEnter(Collider& other) override {
		notes.push_back("enter " + other.object->Name());
		// The note is written first, so a hook that switches things off can't lose the contact
		// that caused it.
		if (onEnter) onEnter();
	}
	void OnTriggerStay(Collider&) override { stays++; }
	void OnTriggerExit(Collider& other) override { notes.push_back("exit " + other.object->Name()); }
	void OnCollisionEnter(const Collision& hit) override {
		notes.push_back("touch " + hit.other->object->Name());
		last = hit;
	}
	void OnCollisionExit(const Collision& hit) override { notes.push_back("part " + hit.other->object->Name()); }
};
REGISTER_COMPONENT(ContactDiary)

/// Looks for colliders as it is created, then switches its own off; and looks again as it is switched off itself.
class Sheath : public Component {
	COMPONENT(Sheath, Component)

public:
	size_t found = 0, foundAtLast = 0;

private:
	// The query runs while the object is being switched off, so it shows whether the object's own
	// collider still counts at that moment.
	void OnDisable() override { foundAtLast = world->Get<Physics>().OverlapSphere(object->Position(), 0.1f, ~0u).size(); }
	void OnCreate() override {
		// Has to come before the collider is switched off below, or the search could not tell
		// whether it was there during creation.
		found = world->Get<Physics>().OverlapSphere(object->Position(), 0.1f, ~0u).size();
		if (auto* blade = GetComponent<Collider>()) blade->SetEnabled(false);
	}
};
REGISTER_COMPONENT(Sheath)

SceneObject* Put(World& w, const char* name, Vec3 at) {
	SceneObject* o = w.Create(name);
	o->SetPosition(at);
	return o;
}
// The size is the full length of the edges: a 2 m box at x = 10 reaches from 9 to 11.
SceneObject* Box(World& w, const char* name, Vec3 at, Vec3 size, bool trigger = false) {
	SceneObject* o = Put(w, name, at);
	auto* box = o->AddComponent<BoxCollider>();
	box->SetSize(size);
	box->isTrigger = trigger;
	return o;
}
SceneObject* Ball(World& w, const char* name, Vec3 at, float radius) {
	SceneObject* o = Put(w, name, at);
	o->AddComponent<SphereCollider>()->SetRadius(radius);
	return o;
}
// The height includes both round ends: with radius 0.5 and height 3 the top lies 1.5 above the
// middle, and the straight part ends at 1.
SceneObject* Capsule(World& w, const char* name, Vec3 at, float radius, float height) {
	SceneObject* o = Put(w, name, at);
	auto* c = o->AddComponent<CapsuleCollider>();
	c->SetRadius(radius);
	c->SetHeight(height);
	return o;
}
/// Two triangles that form a 10x10 m floor.
SceneObject* Quad(World& w, const char* name, Vec3 at) {
	SceneObject* o = Put(w, name, at);
	// The first triangle's edges give (10, 0, 10) x (10, 0, 0) = (0, 100, 0), so its front faces
	// up. The sweeps below expect hits from both sides all the same.
	o->AddComponent<MeshCollider>()->SetTriangles({{-5, 0, -5}, {5, 0, -5}, {5, 0, 5}, {-5, 0, 5}}, {0, 2, 1, 0, 3, 2});
	return o;
}
// Tests that count stays rely on one physics step for each frame of 0.02 s.
void Steps(World& w, int count) {
	for (int i = 0; i < count; i++) w.Frame(0.02f);
}
void ExpectNear(Vec3 a, Vec3 b, float by = 2e-3f) {
	// Compares the distance, not each axis. A NaN in either place fails as well, since no
	// comparison with NaN is true.
	EXPECT_LT(Distance(a, b), by) << a.x << " " << a.y << " " << a.z << " instead of " << b.x << " " << b.y << " " << b.z;
}
} // namespace

TEST(Physics, SweepsAndRaysMeetEachShapeWhereTheySeeIt) {
	World w({});
	auto& physics = w.Get<Physics>();
	struct Case {
		const char* what;
		SceneObject* target;
		Vec3 from, way;
		float radius, distance; // < 0: no hit
		Vec3 normal;
	};
	Box(w, "box", {10, 0, 0}, {2, 2, 2});
	SceneObject* turned = Box(w, "turned", {20, 0, 0}, {2, 2, 2});
	turned->SetRotation(Euler({0, 45, 0}));
	SceneObject* scaled = Ball(w, "scaled", {30, 0, 0}, 0.5f);
	// The scale acts on the radius, 0.5 * 4 = 2, so a ray from 5 m away hits after 3 m.
	scaled->SetLocalScale(Vec3(4));
	Capsule(w, "capsule", {40, 0, 0}, 0.5f, 3);
	Quad(w, "quad", {60, 0, 0});
	// Both parts of the normal of a side turned by 45 degrees. At x = 20 the ray meets the edge
	// between two such sides, so that case leaves the normal open.
	const float corner = std::sqrt(0.5f);
	// The ball on the box edge passes 0.3 m beside the side at x = 11. With radius 0.5 it touches
	// when its middle is sqrt(0.25 - 0.09) = 0.4 m before the edge, at z = -1.4: distance 3.6,
	// normal (0.3, 0, -0.4) / 0.5.
	const Case cases[] = {
	    {"box face", nullptr, {10, 0, -5}, Forward, 0, 4, -Forward},
	    {"ball on a box face", nullptr, {10, 0, -5}, Forward, 0.5f, 3.5f, -Forward},
	    {"ball on a box edge", nullptr, {11.3f, 0, -5}, Forward, 0.5f, 3.6f, {0.6f, 0, -0.8f}},
	    {"ball beside a box", nullptr, {11.6f, 0, -5}, Forward, 0.5f, -1, {}},
	    {"turned box", nullptr, {20, 0, -5}, Forward, 0, 5 - std::sqrt(2.0f), {}},
	    {"turned box's side", nullptr, {20.5f, 0, -5}, Forward, 0, 5.5f - std::sqrt(2.0f), {corner, 0, -corner}},
	    {"scaled ball", nullptr, {30, 0, -5}, Forward, 0, 3, -Forward},
	    {"capsule's side", nullptr, {40, 0.9f, -5}, Forward, 0.2f, 4.3f, -Forward},
	    {"capsule's top", nullptr, {40, 5, 0}, -Up, 0.2f, 3.3f, Up},
	    {"above a capsule", nullptr, {40, 1.8f, -5}, Forward, 0.2f, -1, {}},
	    {"mesh from above", nullptr, {61, 3, 2}, -Up, 0.5f, 2.5f, Up},
	    {"mesh from below", nullptr, {61, -3, 2}, Up, 0, 3, -Up},
	    {"beyond a mesh", nullptr, {66, 3, 2}, -Up, 0.5f, -1, {}},
	    {"too short", nullptr, {10, 0, -5}, Forward, 0, -1, {}},
	};
	for (const Case& c : cases) {
		SCOPED_TRACE(c.what);
		RayHit hit;
		float length = std::string(c.what) == "too short" ? 3.9f : 50;
		// Even 8 m lead from z = -5 past the far side of the target, so these cases miss because
		// of their aim and not for want of length.
		if (c.distance < 0 && length == 50) length = 8;
		// The direction is three units long on purpose: length and hit distance must be metres,
		// not multiples of the direction.
		ASSERT_EQ(physics.SphereCast(c.from, c.radius, c.way * 3.0f, length, ~0u, &hit), c.distance >= 0);
		if (c.distance < 0) continue;
		EXPECT_NEAR(hit.distance, c.distance, 2e-3f);
		if (c.normal != Vec3(0)) ExpectNear(hit.normal, c.normal, 0.01f);
		// The ball's middle stops at from + way * distance, and the point touched lies one radius
		// from there against the normal. For a ray, with radius 0, both are the same place.
		ExpectNear(hit.point, c.from + c.way * hit.distance - hit.normal * c.radius);
	}
	std::vector<RayHit> all;
	// The quad begins at x = 55, beyond the 45 m. The names must come in the order of distance.
	physics.RaycastAll({0, 0, 0}, Right, 45, ~0u, all);
	std::string order;
	for (RayHit& hit : all) order += hit.collider->object->Name() + " ";
	EXPECT_EQ(order, "box turned scaled capsule ");
}

TEST(Physics, WhatBeginsInsideIsReportedByBallsAndPassedOverByRays) {
	World w({});
	auto& physics = w.Get<Physics>();
	for (SceneObject* o :
	    {Box(w, "box", {0, 0, 0}, {2, 2, 2}), Ball(w, "ball", {10, 0, 0}, 1), Capsule(w, "capsule", {20, 0, 0}, 1, 3)}) {
		SCOPED_TRACE(o->Name());
		RayHit hit;
		// Each of the three shapes ends 1 m from its middle along z, so a ball of 0.2 m at 1.1 m
		// begins 0.1 m deep in it.
		Vec3 at = o->Position() + Vec3(0, 0, 1.1f);
		ASSERT_TRUE(physics.SphereCast(at, 0.2f, Forward, 5, ~0u, &hit)); // also when it flies away
		EXPECT_EQ(hit.distance, 0);
		EXPECT_EQ(hit.point, Vec3(0));
		EXPECT_FALSE(physics.Raycast(o->Position(), Forward, 5));
	}
}

TEST(Physics, OverlapsOfAllShapes) {
	World w({});
	auto& physics = w.Get<Physics>();
	// Turned by 45 degrees, the box reaches sqrt(2) = 1.41 m along x, but its sides stay 1 m from
	// the middle.
	Box(w, "box", {0, 0, 0}, {2, 2, 2})->SetRotation(Euler({0, 45, 0}));
	Capsule(w, "capsule", {10, 0, 0}, 0.5f, 3);
	Quad(w, "quad", {20, 0, 0});
	struct Case {
		const char* what;
		Vec3 at, size; // a ball where y and z are 0
		float turn;
		bool meets;
	};
	// The near misses lie where upright bounds would still overlap. The box along the side is 1.84
	// m away on the diagonal, more than 1 + 0.5. The box beside the round end has its nearest
	// corner 0.4 m off on both axes, which is 0.57 m from the end's middle and more than the
	// radius of 0.5.
	const Case cases[] = {
	    {"ball at the box's corner", {1.5f, 0, 0}, {0.1f, 0, 0}, 0, true},
	    {"ball beside it", {1.2f, 0, 1.2f}, {0.4f, 0, 0}, 0, false},
	    {"box at the corner", {1.9f, 0, 0}, {1, 1, 1}, 0, true},
	    {"box along the side", {1.3f, 0, 1.3f}, {1, 1, 1}, 45, false},
	    {"box on the capsule's side", {10.9f, 1, 0}, {1, 1, 1}, 0, true},
	    {"box corner beside its round end", {10.9f, 1.9f, 0}, {1, 1, 1}, 0, false},
	    {"box standing in the quad", {22, 0.4f, 1}, {1, 1, 1}, 30, true},
	    {"box above the quad", {22, 0.6f, 1}, {1, 1, 1}, 30, false},
	    {"ball on the quad", {24, 0.4f, -4}, {0.5f, 0, 0}, 0, true},
	};
	// Shared by the cases, so an expected 0 after a 1 also shows that a query empties the list
	// before it fills it.
	std::vector<Collider*> found;
	for (const Case& c : cases) {
		SCOPED_TRACE(c.what);
		if (c.size.y == 0)
			physics.OverlapSphere(c.at, c.size.x, ~0u, found);
		else
			physics.OverlapBox(c.at, c.size, Euler({0, c.turn, 0}), ~0u, found);
		EXPECT_EQ(found.size(), c.meets ? 1u : 0u);
	}
}

TEST(Physics, QueriesSeeTheWorldAsItIsNow) {
	World w({});
	auto& physics = w.Get<Physics>();
	SceneObject* parent = w.Create("parent");
	SceneObject* o = Box(w, "box", {0, 0, 0}, {1, 1, 1}, true);
	o->SetParent(parent);
	auto there = [&](Vec3 at, uint32_t layers = ~0u) { return physics.OverlapSphere(at, 0.1f, layers).size() == 1; };
	EXPECT_TRUE(there({0, 0, 0}));
	parent->SetPosition({5, 0, 0});
	EXPECT_TRUE(there({5, 0, 0}));
	EXPECT_FALSE(there({0, 0, 0}));
	// Now 4 m wide around x = 5, so it reaches to 7 and the ball at 6.9 meets it.
	o->GetComponent<BoxCollider>()->SetSize({4, 1, 1});
	EXPECT_TRUE(there({6.9f, 0, 0}));
	o->SetLayer(7);
	// The mask holds one bit for each layer: 1 stands for layer 0 alone, 1 << 7 for layer 7.
	EXPECT_FALSE(there({5, 0, 0}, 1));
	EXPECT_TRUE(there({5, 0, 0}, 1 << 7));
	std::vector<Collider*> found;
	physics.OverlapSphere({5, 0, 0}, 1, ~0u, found, Triggers::Ignored);
	EXPECT_TRUE(found.empty());
	parent->SetActive(false);
	EXPECT_FALSE(there({5, 0, 0}));
	parent->SetActive(true);
	EXPECT_TRUE(there({5, 0, 0}));
	o->GetComponent<BoxCollider>()->SetEnabled(false);
	EXPECT_FALSE(there({5, 0, 0}));
	w.Destroy(o);
	w.Frame(0.02f);
	EXPECT_FALSE(there({5, 0, 0}));
}

TEST(Physics, TriggersTellWhoComesStaysAndGoes) {
	World w({});
	SceneObject* zone = Box(w, "zone", {0, 0, 0}, {4, 4, 4}, true);
	auto* diary = zone->AddComponent<ContactDiary>();
	Box(w, "wall", {0, 0, 0}, {9, 1, 1}); // scenery inside is no news
	SceneObject* actor = w.Create("actor");
	actor->AddComponent<Body>()->SetKinematic(true);
	auto* actorDiary = actor->AddComponent<ContactDiary>();
	SceneObject* hand = Ball(w, "hand", {1, 0, 0}, 0.5f);
	hand->SetParent(actor);
	actor->SetPosition({10, 0, 0});
	Steps(w, 2);
	EXPECT_EQ(diary->notes, std::vector<std::string>{"start"});

	actor->SetPosition({0, 0, 0});
	// The step that brings the enter counts as a stay, too, so five steps give five stays.
	Steps(w, 5);
	EXPECT_EQ(diary->notes.back(), "enter hand");
	EXPECT_EQ(diary->stays, 5); // though it rests
	EXPECT_EQ(actorDiary->notes.back(), "enter zone"); // the body hears of its parts

	zone->GetComponent<BoxCollider>()->SetEnabled(false);
	Steps(w, 2);
	// Still "start" and one "enter hand": switching the zone off sends it no exit, and so the hand
	// can enter again later.
	EXPECT_EQ(diary->notes.size(), 2u);
	zone->GetComponent<BoxCollider>()->SetEnabled(true); // switched on over something
	Steps(w, 2);
	EXPECT_EQ(diary->Count("enter hand"), 2);
	actor->SetPosition({10, 0, 0});
	Steps(w, 2);
	EXPECT_EQ(diary->notes.back(), "exit hand");
	EXPECT_EQ(diary->notes.size(), 4u);
}

TEST(Physics, AColliderSwitchedOffDuringCreationIsGoneUntilItIsSwitchedOn) {
	for (bool createdBefore : {true, false}) { // the collider, before the one who switches it off
		World w({});
		Ball(w, "actor", {0, 0, 0}, 0.5f)->AddComponent<Body>()->SetKinematic(true);
		SceneObject* zone = w.Create("zone");
		// Nothing is created while the zone is inactive. That leaves time to set the hook, and the
		// order in which the components are added can be varied.
		zone->SetActive(false);
		BoxCollider* box = createdBefore ? zone->AddComponent<BoxCollider>() : nullptr;
		auto* diary = zone->AddComponent<ContactDiary>();
		if (!box) box = zone->AddComponent<BoxCollider>();
		box->isTrigger = true;
		diary->onCreate = [&] { box->SetEnabled(false); };
		zone->SetActive(true);
		EXPECT_EQ(w.Get<Physics>().OverlapSphere({0, 0, 0}, 1, ~0u).size(), 1u);
		Steps(w, 2);
		// The exchange empties the diary as it is compared, so the next check sees only what comes
		// after the collider is switched on.
		EXPECT_EQ(std::exchange(diary->notes, {}), std::vector<std::string>{"start"});
		box->SetEnabled(true);
		Steps(w, 2);
		EXPECT_EQ(diary->notes, std::vector<std::string>{"enter actor"});
	}
}

TEST(Physics, ContactsReachNobodyWhoWasSwitchedOffMeanwhile) {
	World w({});
	SceneObject* actor = Ball(w, "actor", {0, 0, 0}, 0.5f);
	actor->AddComponent<Body>()->SetKinematic(true);
	auto* first = Box(w, "first", {0, 0, 0}, {1, 1, 1}, true)->AddComponent<ContactDiary>();
	auto* second = Box(w, "second", {0, 0, 0}, {1, 1, 1}, true)->AddComponent<ContactDiary>();
	first->onEnter = [&] { actor->SetActive(false); };
	second->onEnter = [&] { actor->SetActive(false); };
	Steps(w, 3);
	// Whichever zone is told first switches the actor off, and the other must then hear nothing.
	// The sum leaves open which of them is first.
	EXPECT_EQ(first->Count("enter actor") + second->Count("enter actor"), 1);
	EXPECT_EQ(first->notes[0], "start"); // before its first contact
}

TEST(Physics, WhoIsSwitchedOnByAContactStartsBeforeItHearsOne) {
	World w({});
	Ball(w, "actor", {0, 0, 0}, 0.5f)->AddComponent<Body>()->SetKinematic(true);
	SceneObject* zone = Box(w, "zone", {0, 0, 0}, {1, 1, 1}, true);
	auto *first = zone->AddComponent<ContactDiary>(), *second = zone->AddComponent<ContactDiary>();
	// Switched off before the first frame, so its start is still to come when the first diary
	// wakes it in the middle of a delivery.
	second->SetEnabled(false);
	first->onEnter = [&] { second->SetEnabled(true); };
	Steps(w, 2);
	EXPECT_EQ(second->notes, (std::vector<std::string>{"start", "enter actor"}));
}

TEST(Physics, AColliderFollowsEachMoveOfThoseAboveIt) {
	World w({});
	SceneObject *top = w.Create("top"), *middle = w.Create("middle", top), *ball = Ball(w, "ball", {0, 0, 0}, 0.5f);
	ball->SetParent(middle);
	auto isAt = [&](Vec3 place) { return w.Get<Physics>().OverlapSphere(place, 0.1f, ~0u).size() == 1; };
	// Several rounds, since what a query has brought up to date must become out of date again with
	// the next move. For x = 5 the ball is wanted at (5, 5, 0) and then at (-5, 0, 5).
	for (float x : {5.0f, 10.0f, 15.0f}) {
		top->SetPosition({x, 0, 0});
		middle->SetLocalPosition({0, x, 0});
		EXPECT_TRUE(isAt({x, x, 0})) << x;
		middle->SetLocalPosition({0, 0, x});
		middle->Position(); // the one in between is up to date, the ball is not
		top->SetPosition({-x, 0, 0});
		EXPECT_TRUE(isAt({-x, 0, x})) << x;
	}
}

TEST(Physics, LayersThatNeverMeetKeepApart) {
	auto folder = std::filesystem::temp_directory_path() / "LayersThatNeverMeet";
	std::filesystem::create_directories(folder / "settings");
	std::ofstream(folder / "settings/Layers.json") << R"({"names": {"Default": 0, "Ghost": 9}, "apart": {"Ghost": ["Default"]}})";
	World w({.assets = {folder.string()}});
	auto* diary = Box(w, "zone", {0, 0, 0}, {1, 1, 1}, true)->AddComponent<ContactDiary>();
	Box(w, "floor", {0, -2, 0}, {9, 1, 9});
	SceneObject* ghost = Ball(w, "ghost", {0, 0, 0}, 0.5f);
	ghost->AddComponent<Body>();
	ghost->SetLayer(w.LayerNumber("Ghost"));
	// Two seconds of free fall make about 19.6 m, far below the floor, which ends at y = -2.5.
	Steps(w, 100);
	EXPECT_EQ(diary->Count("enter ghost"), 0);
	EXPECT_LT(ghost->Position().y, -5); // through the floor
	std::filesystem::remove_all(folder);
}

TEST(Physics, ABoxFallsTumblesAndComesToRest) {
	World w({});
	Box(w, "floor", {0, -0.5f, 0}, {20, 1, 20});
	SceneObject* zone = Box(w, "zone", {0, 0, 0}, {20, 3, 20}, true);
	SceneObject* crate = Box(w, "crate", {0, 3, 0}, {1, 1, 1});
	crate->SetRotation(Euler({30, 0, 20}));
	auto* body = crate->AddComponent<Body>();
	auto* diary = crate->AddComponent<ContactDiary>();
	Steps(w, 25);
	EXPECT_NEAR(crate->Position().y, 3 - 0.5f * 9.81f * 0.25f, 0.15f); // half a second of free fall
	Steps(w, 400);
	EXPECT_NEAR(crate->Position().y, 0.5f, 0.03f);
	EXPECT_TRUE(body->IsSleeping());
	EXPECT_EQ(diary->last.other->object->Name(), "floor");
	ExpectNear(diary->last.normal, Up, 0.01f);
	// A tumbling crate may touch and part several times. Lying on the floor at last, it has one
	// touch more than partings.
	int touches = diary->Count("touch floor"), stays = diary->stays;
	EXPECT_EQ(touches - diary->Count("part floor"), 1);
	Steps(w, 10);
	EXPECT_EQ(diary->stays, stays + 10); // asleep in the zone, and still in it
	EXPECT_EQ(diary->Count("exit zone"), 0);

	body->AddVelocity({0, 5, 0}); // a push wakes it
	Steps(w, 5);
	// After 0.1 s the push has lifted it by about 5 * 0.1 - 0.05 = 0.45 m from its rest at 0.5.
	EXPECT_GT(crate->Position().y, 0.8f);
	EXPECT_EQ(diary->Count("touch floor"), touches);
	EXPECT_EQ(diary->Count("part floor"), touches);
	crate->SetPosition({100, 0, 0}); // and code may carry it off
	// The floor ends at x = 10. Even if the crate keeps some 4 m/s from the push, 1.2 s take it to
	// about 4.8 - 7.1 = -2.3.
	Steps(w, 60);
	EXPECT_LT(crate->Position().y, 0);
	EXPECT_EQ(zone->GetComponent<BoxCollider>()->isTrigger, true);
}

TEST(Physics, BodiesAreSteeredAndHeldBack) {
	World w({});
	Box(w, "wall", {5, 1, 0}, {0.2f, 4, 20});
	SceneObject* walker = Capsule(w, "walker", {0, 1, 0}, 0.5f, 2);
	auto* body = walker->AddComponent<Body>();
	body->useGravity = false;
	body->friction = 0;
	body->frozen = {Body::Axis::MoveY, Body::Axis::TurnX, Body::Axis::TurnY, Body::Axis::TurnZ};
	for (int i = 0; i < 100; i++) {
		// Set anew before each frame, since the wall takes the speed away. One step covers 0.52 m,
		// more than the wall's 0.2 m. Upwards the frozen axis must swallow the 3 m/s.
		body->SetVelocity({26, 3, 2}); // as fast as a dash
		w.Frame(0.02f);
	}
	EXPECT_NEAR(walker->Position().x, 4.4f, 0.1f); // stopped by the thin wall, and along it
	EXPECT_NEAR(walker->Position().z, 4, 0.2f);
	EXPECT_NEAR(walker->Position().y, 1, 1e-3f);
	EXPECT_EQ(walker->Rotation(), NoRotation);

	body->SetKinematic(true);
	body->SetVelocity({9, 9, 9});
	Vec3 before = walker->Position();
	Steps(w, 5);
	EXPECT_EQ(walker->Position(), before);
	body->MovePosition({0, 1, 0});
	Steps(w, 1);
	ExpectNear(walker->Position(), {0, 1, 0});
}

TEST(Physics, KinematicBodiesPushTumblingOnesAlsoAsleep) {
	World w({});
	Box(w, "floor", {0, -0.5f, 0}, {40, 1, 20});
	SceneObject* crate = Box(w, "crate", {0, 0.5f, 0}, {1, 1, 1});
	auto* body = crate->AddComponent<Body>();
	Steps(w, 200);
	ASSERT_TRUE(body->IsSleeping());
	// Its lower edge is at y = 0.1, clear of the floor, so only the crate is in its way.
	SceneObject* plate = Box(w, "plate", {-5, 1, 0}, {1, 1.8f, 3});
	plate->AddComponent<Body>()->SetKinematic(true);
	for (int i = 0; i < 200; i++) {
		plate->GetComponent<Body>()->MovePosition(plate->Position() + Vec3(0.05f, 0, 0));
		w.Frame(0.02f);
	}
	// 200 moves of 0.05 m make 10 m, from -5 to 5. The plate's front is then at 5.5 and the
	// crate's middle at least at 6, less a little play.
	EXPECT_NEAR(plate->Position().x, 5, 0.01f);
	EXPECT_GT(crate->Position().x, 5.9f);
}

TEST(Physics, BodiesMoveSmoothlyBetweenSteps) {
	World w({});
	SceneObject* o = Ball(w, "ball", {0, 0, 0}, 0.5f);
	auto* body = o->AddComponent<Body>();
	body->useGravity = false;
	body->SetVelocity({6, 0, 0});
	w.Frame(0.02f);
	for (int i = 0; i < 30; i++) {
		float before = o->Position().x;
		// A step takes 0.02 s and a frame about 0.007 s, so many frames contain no step and must
		// still show their share of the way, 0.042 m.
		w.Frame(1 / 144.0f); // faster than physics
		EXPECT_NEAR(o->Position().x - before, 6 / 144.0f, 1e-3f);
	}
}

TEST(Physics, ABodyStaysWhereItIsPutAlsoInAFrameWithoutAStep) {
	World w({});
	SceneObject* o = Ball(w, "ball", {0, 0, 0}, 0.5f);
	auto* body = o->AddComponent<Body>();
	body->useGravity = false;
	body->SetVelocity({6, 0, 0});
	for (int i = 1; i <= 144; i++) {
		// Writes back the x that was just shown. If that counted as a push or a setback, the ball
		// would not be near 6 m after this one second.
		o->SetPosition({o->Position().x, float(i), 0});
		w.Frame(1 / 144.0f);
		ASSERT_NEAR(o->Position().y, float(i), 1e-3f);
	}
	EXPECT_NEAR(o->Position().x, 6, 0.15f) << "lifting it doesn't speed it up";
}

TEST(Physics, AWalkerClimbsStepsSlidesAlongWallsAndFalls) {
	World w({});
	Box(w, "floor", {0, -0.5f, 0}, {20, 1, 20});
	Box(w, "step", {3, 0, 0}, {2, 0.5f, 20}); // 0.25 m high, from 2 to 4
	Box(w, "wall", {8, 1, 0}, {1, 3, 20});
	SceneObject* crate = Box(w, "crate", {6, 0.5f, -3}, {1, 1, 1});
	crate->AddComponent<Body>();
	SceneObject* o = Put(w, "walker", {0, 3, 0});
	auto* walker = o->AddComponent<CharacterController>();
	walker->SetRadius(0.4f);
	walker->SetHeight(1.6f);
	auto walk = [&](Vec3 velocity, int steps) {
		for (int i = 0; i < steps; i++) {
			walker->SimpleMove(velocity, 0.02f);
			w.Frame(0.02f);
		}
	};
	// The feet start 2.2 m above the floor, and 0.2 s of falling cover only about 0.2 m.
	walk({0, 0, 0}, 10);
	EXPECT_FALSE(walker->IsGrounded());
	walk({0, 0, 0}, 50);
	EXPECT_TRUE(walker->IsGrounded());
	EXPECT_NEAR(o->Position().y, 0.8f, 0.01f);
	walk({5, 0, 0}, 30);
	// 5 m/s for 0.6 s are 3 m: climbing the step may cost no way.
	EXPECT_NEAR(o->Position().x, 3, 0.05f);
	EXPECT_NEAR(o->Position().y, 1.05f, 0.01f); // on the step
	walk({5, 0, 0}, 30);
	EXPECT_NEAR(o->Position().y, 0.8f, 0.01f); // and down again, without a fall
	EXPECT_TRUE(walker->IsGrounded());
	std::string met;
	walker->onHit.Add([&](const WalkerHit& hit) {
		// Leaves out whatever carries the walker, or the floor would overwrite the wall's name.
		if (hit.normal.y < 0.5f) met = hit.collider->object->Name();
	});
	walk({5, 0, 3}, 50);
	EXPECT_EQ(met, "wall");
	// The wall's near side is at 7.5, less the radius of 0.4. Along the wall the 3 m/s must remain
	// whole.
	EXPECT_NEAR(o->Position().x, 7.1f, 0.02f);
	EXPECT_NEAR(o->Position().z, 3, 0.1f);
	walk({0, 0, 20}, 50);
	EXPECT_LT(o->Position().y, -1); // over the edge
}

TEST(Physics, AColliderIsThereForCreationsAndGoneWhenOneSwitchesItOff) {
	World w({});
	SceneObject* blade = w.Create("Blade");
	blade->SetActive(false);
	// Added before the collider, so the search runs in the creation of a component that comes
	// first, and must find the collider even so.
	auto* sheath = blade->AddComponent<Sheath>();
	auto* box = blade->AddComponent<BoxCollider>();
	box->isTrigger = true;
	auto* diary = blade->AddComponent<ContactDiary>();
	blade->SetActive(true);
	EXPECT_EQ(sheath->found, 1u);
	EXPECT_TRUE(w.Get<Physics>().OverlapSphere({0, 0, 0}, 0.1f, ~0u).empty());

	Ball(w, "Victim", {0, 0, 0}, 0.5f)->AddComponent<Body>()->SetKinematic(true);
	Steps(w, 2);
	EXPECT_EQ(diary->Count("enter Victim"), 0);
	box->SetEnabled(true);
	Steps(w, 2);
	EXPECT_EQ(diary->Count("enter Victim"), 1);

	blade->SetActive(false);
	// The box has been switched on again by now, so the count would be 2 if the blade were still
	// there.
	EXPECT_EQ(sheath->foundAtLast, 1u) << "only the victim: the blade is gone also for who hears of it first";
}
