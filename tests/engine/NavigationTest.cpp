/*
 * Builds small rooms from box colliders with a NavFloor, then asks Navigation for points, rays and
 * paths, or lets NavAgents walk through them. Each test makes its own World, so no floor or agent
 * carries over to the next. Time passes only through w.Frame(), mostly in steps of 0.02 s, so 50
 * frames make a second and the results are read straight after. Ground tops lie at y = 0, and the
 * expected lengths and stopping places follow from the sizes of the boxes plus the margin that the
 * walkable ground keeps from walls.
 */
#include <gtest/gtest.h>

#include "engine/core/UsedMemory.h"
#include "engine/nav/Navigation.h"
#include "engine/physics/Collider.h"

namespace {
/// Asks for the way while it is being made, as game code does.
class PathAsker : public Component {
	COMPONENT(PathAsker, Component)

public:
	bool found = false, thenHides = false;

private:
	void OnCreate() override {
		// Runs inside the activation of its object, so the answer tells whether the floor was
		// already there at that moment. The null result pointer asks for a plain yes or no.
		found = world->Get<Navigation>().NearestPoint({0, 0, 0}, 1, nullptr);
		// Switches off its own object halfway through the activation that is creating it.
		if (thenHides) object->SetActive(false);
	}
};
REGISTER_COMPONENT(PathAsker)

SceneObject* Block(World& w, SceneObject* parent, Vec3 at, Vec3 size) {
	SceneObject* o = w.Create("block", parent);
	o->SetLocalPosition(at);
	o->AddComponent<BoxCollider>()->SetSize(size);
	return o;
}
/// 20x20 m with a wall from the left side almost to the right one, and a crate.
SceneObject* Room(World& w) {
	SceneObject* room = w.Create("room");
	// Half the height below zero puts the top at y = 0. The ground reaches from -10 to 10 in x and
	// z.
	Block(w, room, {0, -0.5f, 0}, {20, 1, 20});
	// Centre -2 and width 16 reach from x = -10 to x = 6, which leaves a passage 4 m wide on the
	// right. All ways across z = 2 lead through it.
	Block(w, room, {-2, 1, 2}, {16, 2, 0.1f});
	Block(w, room, {4, 1, -5}, {5, 2, 5});
	// Added after the blocks, so they are there for it to be built from. The test that adds a
	// block later calls Rebuild() itself.
	room->AddComponent<NavFloor>();
	return room;
}
NavAgent* Agent(World& w, Vec3 at) {
	SceneObject* o = w.Create("agent");
	o->SetPosition(at);
	auto* a = o->AddComponent<NavAgent>();
	// With these values full speed is reached after 4 / 20 = 0.2 s, about ten frames. The time and
	// speed checks below count on them.
	a->speed = 4;
	a->acceleration = 20;
	a->angularSpeed = 720;
	return a;
}
} // namespace

TEST(Navigation, PointsAndWaysOnTheFloor) {
	World w({});
	Room(w);
	auto& nav = w.Get<Navigation>();
	Vec3 p;
	ASSERT_TRUE(nav.NearestPoint({0, 0.8f, 0}, 1, &p));
	EXPECT_LT(Distance(p, {0, 0, 0}), 0.01f); // on the ground, not a step above it
	// The ground ends at x = 10, so it is 20 m away and out of the reach of 5.
	EXPECT_FALSE(nav.NearestPoint({30, 0, 0}, 5, &p));
	ASSERT_TRUE(nav.NearestPoint({4, 2, -5}, 5, &p)); // nobody walks on a crate
	EXPECT_LT(p.y, 0.1f);
	// Half the crate is 2.5 m; anything beyond that is the margin kept around it.
	EXPECT_GT(FlatDistance(p, {4, 0, -5}), 2.7f); // nor inside of it
	// True means that something is in the way; the point then tells where the way ends. The wall's
	// near side is at z = 1.95, and the margin brings the end back to about 1.5.
	EXPECT_FALSE(nav.Raycast({0, 0, 0}, {-5, 0, 0}));
	EXPECT_TRUE(nav.Raycast({0, 0, 0}, {0, 0, 5}, &p));
	EXPECT_NEAR(p.z, 1.5f, 0.3f);
	std::vector<Vec3> corners;
	// The goal is 5 m away through the wall. Around its end at x = 6, with about half a metre of
	// clearance, it is roughly 11.6 + 1 + 11.8 = 24.4 m.
	ASSERT_TRUE(nav.FindPath({-5, 0, 0}, {-5, 0, 5}, corners));
	float length = 0;
	for (size_t i = 1; i < corners.size(); i++) length += Distance(corners[i - 1], corners[i]);
	EXPECT_NEAR(length, 24, 1.5f); // around the wall's end
}

TEST(Navigation, FloorsComeBeforeTheFirstCallbackAndGoWithTheirScenery) {
	World w({});
	SceneObject* room = Room(w);
	room->AddComponent<PathAsker>();
	room->SetActive(false);
	auto& nav = w.Get<Navigation>();
	// The original's floor has gone with it, so what the copy finds below can only be its own.
	EXPECT_FALSE(nav.NearestPoint({0, 0, 0}, 1, nullptr));
	SceneObject* copy = w.Instantiate(*room);
	copy->SetActive(true);
	EXPECT_TRUE(copy->GetComponent<PathAsker>()->found);
	NavAgent* agent = Agent(w, {0, 0, 0});
	EXPECT_TRUE(agent->IsOnNavMesh());
	w.Destroy(copy);
	// Destroy() takes effect at the end of a frame; before that the floor would still answer.
	w.Frame(0.02f);
	EXPECT_FALSE(nav.NearestPoint({0, 0, 0}, 1, nullptr));
	EXPECT_FALSE(agent->IsOnNavMesh());
	EXPECT_FALSE(agent->SetDestination({1, 0, 0}));
	// An agent that has lost its floor must get through a frame as well.
	w.Frame(0.02f);
}

TEST(Navigation, AFloorOfAbsurdSizeGivesOneMessage) {
	World w({});
	SceneObject* room = Room(w);
	Block(w, room, {0, 0, 0}, {1e5f, 1, 1e5f});
	room->GetComponent<NavFloor>()->Rebuild();
	EXPECT_EQ(w.errorCount, 1);
	// The huge block's top is at 0 + 1 / 2 = 0.5, where the agent is put. It finds no ground
	// there, nor the room's earlier floor below.
	EXPECT_FALSE(Agent(w, {0, 0.5f, 0})->IsOnNavMesh());
}

TEST(Navigation, AFloorThatIsHiddenDuringCreationIsGoneUntilItIsShown) {
	World w({});
	SceneObject* room = w.Create("room");
	room->SetActive(false);
	Block(w, room, {0, -0.5f, 0}, {20, 1, 20});
	room->AddComponent<NavFloor>();
	// The room is inactive, so neither creation nor hiding happens until the loop switches it on.
	room->AddComponent<PathAsker>()->thenHides = true;
	// In the first round PathAsker's creation hides the room again, so no floor may be left.
	// Creation runs once, so in the second round the room stays shown and its floor must be back.
	for (bool shown : {false, true}) {
		room->SetActive(true);
		EXPECT_EQ(w.Get<Navigation>().NearestPoint({0, 0, 0}, 1, nullptr), shown);
	}
}

TEST(Navigation, AgentsArriveFaceTheirWayAndObey) {
	World w({});
	Room(w);
	NavAgent* a = Agent(w, {-5, 0, 0});
	a->stoppingDistance = 1;
	ASSERT_TRUE(a->SetDestination({-5, 0.7f, 5}));
	// SetDestination() only asks for the way; RemainingDistance() is of use after the next frame.
	EXPECT_TRUE(a->PathPending());
	w.Frame(0.02f);
	EXPECT_FALSE(a->PathPending());
	EXPECT_NEAR(a->RemainingDistance(), 24, 1.5f);
	int frames = 0;
	float fastest = 0;
	// The limit of 1000 frames, 20 s, ends the test if the agent never arrives.
	while (a->RemainingDistance() > a->stoppingDistance && frames++ < 1000) {
		w.Frame(0.02f);
		fastest = std::max(fastest, glm::length(a->Velocity()));
		if (frames == 50) {
			// After one second it walks along the wall towards the passage, almost straight to the
			// right. Over 0.9 means within about 26 degrees.
			EXPECT_GT(glm::dot(a->object->Forward(), Right), 0.9f);
			a->Stop();
			// These frames aren't counted in `frames`, so the pause doesn't lengthen the time
			// checked below.
			for (int i = 0; i < 50; i++) w.Frame(0.02f);
			Vec3 rest = a->object->Position();
			w.Frame(0.02f);
			EXPECT_EQ(a->object->Position(), rest);
			a->Resume();
		}
	}
	// The way of 24 m less the stopping distance of 1 leaves 23 m, at 4 m/s about 5.75 s. The
	// tolerance takes in starting, braking and the rest after Stop().
	EXPECT_NEAR(float(frames) * 0.02f, 23 / 4.0f, 1.5f);
	EXPECT_NEAR(fastest, 4, 0.01f);
	for (int i = 0; i < 20; i++) w.Frame(0.02f);
	EXPECT_NEAR(FlatDistance(a->object->Position(), {-5, 0, 5}), 1, 0.1f);

	EXPECT_TRUE(a->Warp({0, 0, -3}));
	EXPECT_FALSE(a->HasPath());
	a->Move({0, 0, 20}); // as far as the wall
	EXPECT_NEAR(a->object->Position().z, 1.5f, 0.3f);
	EXPECT_FALSE(a->Warp({50, 0, 0}));
	// The agent has to go on from where its object is now, not from where it last walked itself.
	a->object->SetPosition({0, 0, -6}); // moved by somebody else
	a->stoppingDistance = 0;
	ASSERT_TRUE(a->SetDestination({0, 0, -8}));
	for (int i = 0; i < 100; i++) w.Frame(0.02f);
	EXPECT_EQ(a->RemainingDistance(), 0);
	EXPECT_LT(Distance(a->object->Position(), {0, 0, -8}), 0.01f);
}

TEST(Navigation, AnAgentThatSwervesComesInOnAnArc) {
	World w({});
	Room(w);
	for (float side : {1, -1}) {
		NavAgent* agent = Agent(w, {-6, 0, -4});
		agent->swerve = 60 * side;
		agent->SetDestination({-6, 0, 1});
		float widest = 0;
		for (int frame = 0; frame < 200; frame++) {
			w.Frame(0.02f);
			// Times `side`, a step to the wanted side counts as positive in both rounds. Walking
			// straight would leave this near 0.
			widest = std::max(widest, (agent->object->Position().x + 6) * side);
		}
		EXPECT_GT(widest, 1);
		EXPECT_LT(FlatDistance(agent->object->Position(), {-6, 0, 1}), 0.1f);
		// The next agent has the same goal, and this one would be standing on it.
		w.Destroy(agent->object);
	}
}

TEST(Navigation, ACrowdKeepsItsDistanceAndFollowsAMovingGoal) {
	World w({});
	Room(w);
	std::vector<NavAgent*> crowd;
	// A grid of 4 by 4, only 0.3 m apart: agent 6 starts at x = -8 + 2 * 0.3 = -7.4 and z = -8 + 1
	// * 0.3 = -7.7. They begin closer together than the 0.4 m demanded at the end, so they have to
	// spread out.
	for (int i = 0; i < 16; i++) crowd.push_back(Agent(w, {-8 + i % 4 * 0.3f, 0, -8 + i / 4 * 0.3f}));
	crowd[0]->avoidancePriority = 1;
	Vec3 goal{0, 0, -8};
	for (int frame = 0; frame < 500; frame++) {
		// The goal swings behind the wall at up to 8 * 0.01 / 0.02 = 4 m/s, as fast as the agents.
		// A new destination in every frame must not keep them from walking.
		goal = {std::sin(float(frame) * 0.01f) * 8, 0, 6};
		for (NavAgent* a : crowd) a->SetDestination(goal);
		w.Frame(0.02f);
	}
	float nearest = 100, farthest = 0;
	for (NavAgent* a : crowd) {
		farthest = std::max(farthest, FlatDistance(a->object->Position(), goal));
		for (NavAgent* b : crowd)
			if (a != b) nearest = std::min(nearest, FlatDistance(a->object->Position(), b->object->Position()));
	}
	EXPECT_LT(farthest, 5);
	EXPECT_GT(nearest, 0.4f);
}

/// Those in front stand at their distance all around the goal, the others wait behind them, and nobody fidgets or circles.
TEST(Navigation, WhoFindsNoPlaceAroundTheGoalWaits) {
	World w({});
	Block(w, w.Create("room"), {0, -0.5f, 0}, {30, 1, 30})->AddComponent<NavFloor>();
	std::vector<NavAgent*> crowd;
	for (int i = 0; i < 24; i++) {
		crowd.push_back(Agent(w, {-9 + i % 6 * 1.1f, 0, -9 + i / 6 * 1.1f}));
		crowd.back()->stoppingDistance = 1.5f;
		crowd.back()->SetDestination({0, 0, 0});
	}
	// Eight seconds to arrive and settle; the two seconds after them show whether anybody still
	// moves.
	for (int frame = 0; frame < 400; frame++) w.Frame(0.02f);
	std::vector<Vec3> before;
	for (NavAgent* a : crowd) before.push_back(a->object->Position());
	for (int frame = 0; frame < 100; frame++) w.Frame(0.02f);
	float nearest = 100, moved = 0;
	int inReach = 0;
	for (size_t i = 0; i < crowd.size(); i++) {
		Vec3 at = crowd[i]->object->Position();
		// The stopping distance of 1.5 with a little slack. On a ring of that radius about nine
		// agents find room at 1 m from each other, and the test asks for six.
		inReach += glm::length(at) < 1.7f;
		moved = std::max(moved, Distance(at, before[i]));
		for (size_t k = 0; k < i; k++) nearest = std::min(nearest, Distance(at, crowd[k]->object->Position()));
	}
	EXPECT_GE(inReach, 6);
	EXPECT_GT(nearest, 0.9f);
	EXPECT_LT(moved, 0.1f);
}

TEST(Navigation, WhoIsKnockedIntoOthersSoonStandsClearOfThem) {
	World w({});
	Room(w);
	NavAgent *knocked = Agent(w, {-8, 0, -8}), *behind = Agent(w, {-7, 0, -8}), *last = Agent(w, {-6, 0, -8});
	w.Frame(0.02f);
	// Of the 1 m between them 0.2 is left. The one behind must give way without ending up in the
	// last one, so both gaps are checked.
	knocked->Move({0.8f, 0, 0});
	for (int frame = 0; frame < 25; frame++) w.Frame(0.02f);
	EXPECT_GT(Distance(knocked->object->Position(), behind->object->Position()), 0.9f);
	EXPECT_GT(Distance(behind->object->Position(), last->object->Position()), 0.9f);
}

TEST(Navigation, NobodyStepsIntoOthersOrRunsOnAtAWall) {
	World w({});
	Room(w);
	NavAgent *stepping = Agent(w, {-5, 0, 0}), *standing = Agent(w, {-3, 0, 0});
	for (int frame = 0; frame < 50; frame++) {
		// Asked for again in every frame, this would lead far past the other one, who stands 2 m
		// away. It has to end at 1 m, the distance at which agents stand clear.
		stepping->Sidestep({4, 0, 0});
		w.Frame(0.02f);
	}
	EXPECT_NEAR(Distance(stepping->object->Position(), standing->object->Position()), 1, 0.05f);

	stepping->Warp({-5, 0, 1.4f});
	for (int frame = 0; frame < 5; frame++) {
		// Pushes at the wall and along it at once, starting just short of where the ground ends.
		// The part into the wall must vanish from Velocity(), the part along it must stay.
		stepping->SetVelocity({1, 0, 4});
		w.Frame(0.02f);
	}
	EXPECT_NEAR(stepping->Velocity().z, 0, 0.1f); // else others would follow into it
	EXPECT_GT(stepping->Velocity().x, 0.5f);
}

TEST(Navigation, AFloorIsBuiltAheadAndWalkedOnOnceItIsSwitchedOn) {
	World w({});
	SceneObject* porch = w.Create("porch");
	porch->SetActive(false);
	Block(w, porch, {0, -0.5f, 0}, {4, 1, 4});
	auto* floor = porch->AddComponent<NavFloor>();
	floor->Rebuild();
	// The floor has its data while its object is off, though Navigation doesn't know of it yet.
	// The 4 m of ground lose a margin at both edges.
	EXPECT_GT(floor->Area().Size().x, 3);
	EXPECT_FALSE(w.Get<Navigation>().NearestPoint({0, 0, 0}, 1, nullptr));
	porch->SetActive(true);
	EXPECT_TRUE(w.Get<Navigation>().NearestPoint({0, 0, 0}, 1, nullptr));
	EXPECT_EQ(w.errorCount, 0);
}

TEST(Navigation, RoomsReplaceEachOtherWithoutNewMemory) {
	World w({});
	SceneObject* original = Room(w);
	// As a child of the room the agent is copied and destroyed with it.
	Agent(w, {0, 0, 0})->object->SetParent(original);
	original->SetActive(false);
	SceneObject* room = nullptr;
	auto replace = [&](int times) {
		for (int i = 0; i < times; i++) {
			// Null in the very first round. Later the old room lives until the end of the next
			// frame, so for a moment there are two.
			w.Destroy(room);
			room = w.Instantiate(*original);
			room->SetActive(true);
			room->GetInChildren<NavAgent>()->SetDestination({-5, 0, 5});
			for (int f = 0; f < 3; f++) w.Frame(0.02f);
		}
		return UsedMemory();
	};
	// The first two rounds let whatever is kept for reuse grow to its size. After that 200 rooms
	// may add less than 1000 bytes, under 5 for each.
	size_t before = replace(2), after = replace(200);
	EXPECT_LT(after, before + 1000) << "not even a pointer for each room";
	EXPECT_TRUE(w.Get<Navigation>().NearestPoint({0, 0, 0}, 1, nullptr));
}
