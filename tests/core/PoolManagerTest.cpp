/*
 * Checks the pool that hands out objects by prefab path and keeps returned ones, switched off,
 * under its own object for the next request. The tests take objects, return them in ordinary and
 * awkward ways, and ask again, to see whether the same object comes back and that two holders
 * don't get it at once. Time moves only through explicit frames, so delayed returns, loading and
 * destruction happen when a test lets them. The last test covers loading and creation by path
 * without the pool.
 */
#include "game/core/PoolManager.h"

#include <gtest/gtest.h>

#include "game/core/ResMgr.h"
#include "tests/Content.h"

namespace {
/// As a shot that cleans up after itself does.
class ReturnsWhenOff : public Component {
	// Returning an object switches it off, which calls this, so the return is entered a second
	// time before the first has finished.
	COMPONENT(ReturnsWhenOff, Component)
	void OnDisable() override { PoolManager::RecycleObj(object); }
};
REGISTER_COMPONENT(ReturnsWhenOff)

struct Pool : testing::Test {
	Content content{{"Prefabs/Shot.json", R"({"position": [1, 2, 3], "children": {"Tail": {}}})"},
	    {"Prefabs/Spark.json", R"({"PoolAutoRecycle": {"recycleTime": 0.5}})"}};
	// Declared after content, whose folder it reads.
	World w{content.Options()};
	/// What the pool keeps.
	size_t Waiting() const { return PoolManager::Instance()->object->Children().size(); }
};
} // namespace

TEST_F(Pool, GivesBackWhatWasReturned) {
	SceneObject* shot = PoolManager::CreatePool("Prefabs/Shot");
	EXPECT_EQ(shot->Name(), "Prefabs/Shot");
	EXPECT_EQ(shot->Position(), Vec3(1, 2, 3));
	SceneObject* other = PoolManager::CreatePool("Prefabs/Shot");
	EXPECT_NE(other, shot);

	shot->SetPosition({5, 0, 0});
	bool late = false;
	// The call is tied to a child, so the return has to cancel what is pending in the whole tree
	// and not just at its root.
	w.After(shot->Find("Tail"), 0.1f, [&] { late = true; });
	PoolManager::RecycleObj(shot);
	PoolManager::RecycleObj(shot); // counts once
	PoolManager::RecycleObj(nullptr);
	EXPECT_FALSE(shot->IsActive());
	EXPECT_EQ(Waiting(), 1u);

	SceneObject* holder = w.Create("holder");
	EXPECT_EQ(PoolManager::CreatePool("Prefabs/Shot", holder), shot);
	EXPECT_TRUE(shot->IsActive());
	EXPECT_EQ(shot->Parent(), holder);
	// The place it had when returned is kept; the prefab's own position isn't restored.
	EXPECT_EQ(shot->Position(), Vec3(5, 0, 0));
	EXPECT_NE(PoolManager::CreatePool("Prefabs/Shot"), shot);
	for (int i = 0; i < 5; i++) w.Frame(0.1f);
	EXPECT_FALSE(late); // the delayed call belonged to its former life
	EXPECT_EQ(w.errorCount, 0);
}

TEST_F(Pool, NeverHandsOneObjectToTwo) {
	const std::pair<const char*, void (*)(SceneObject*)> returns[] = {
	    {"again from within the return", [](SceneObject* o) { o->AddComponent<ReturnsWhenOff>(); }},
	    {"again by a former holder who showed it",
	        [](SceneObject* o) {
		        PoolManager::RecycleObj(o);
		        o->SetActive(true);
	        }},
	    {"again by one who took it elsewhere",
	        [](SceneObject* o) {
		        PoolManager::RecycleObj(o);
		        o->SetParent(nullptr);
	        }},
	};
	// Each way leads to more than one return of the same object. Afterwards the first request must
	// get it and the second must not, which would fail if it had been stored twice.
	for (auto [how, before] : returns) {
		SceneObject* shot = PoolManager::CreatePool("Prefabs/Shot");
		before(shot);
		PoolManager::RecycleObj(shot);
		EXPECT_FALSE(shot->IsActive()) << how;
		EXPECT_EQ(PoolManager::CreatePool("Prefabs/Shot"), shot) << how;
		EXPECT_NE(PoolManager::CreatePool("Prefabs/Shot"), shot) << how;
	}
}

TEST_F(Pool, ForgetsWhatIsGoneOrForeign) {
	SceneObject* shot = PoolManager::CreatePool("Prefabs/Shot");
	PoolManager::RecycleObj(shot);
	// It is destroyed while it waits in the pool, so the next request must pass it over and make a
	// new one.
	w.Destroy(shot);
	w.Frame(0.02f);
	Ref<SceneObject> next = PoolManager::CreatePool("Prefabs/Shot");
	EXPECT_TRUE(next->IsActive());

	Ref<SceneObject> foreign = w.Create("foreign");
	// An object the pool didn't make is destroyed on return and not kept. Ref turns empty when its
	// object is gone, which is how the checks below see it.
	PoolManager::RecycleObj(foreign);
	PoolManager::RecycleObj(next);
	PoolManager::ClearPool();
	w.Frame(0.02f);
	EXPECT_FALSE(foreign);
	EXPECT_FALSE(next);
	EXPECT_EQ(Waiting(), 0u);
	EXPECT_TRUE(PoolManager::CreatePool("Prefabs/Shot"));
}

TEST_F(Pool, TakesByPathWithoutWaitingForTheDisk) {
	std::vector<SceneObject*> got;
	auto take = [&](SceneObject* o) { got.push_back(o); };
	PoolManager::CreatePoolAsync("Prefabs/Shot", nullptr, take);
	PoolManager::CreatePoolAsync("Prefabs/Shot", nullptr, take);
	// Until the prefab is loaded, the callbacks wait for a later frame. Once it is, as in the
	// third request, the callback runs before the call returns.
	EXPECT_TRUE(got.empty());
	w.Frame(0.02f);
	ASSERT_EQ(got.size(), 2u);
	EXPECT_NE(got[0], got[1]);
	PoolManager::CreatePoolAsync("Prefabs/Shot", nullptr, take);
	EXPECT_EQ(got.size(), 3u);
	PoolManager::RecycleObj(got[0]);
	PoolManager::CreatePoolAsync("Prefabs/Shot", nullptr, take);
	EXPECT_EQ(got.back(), got[0]);
}

TEST_F(Pool, ReturnsThingsByTime) {
	SceneObject *spark = PoolManager::CreatePool("Prefabs/Spark"), *shot = PoolManager::CreatePool("Prefabs/Shot");
	PoolManager::RecyclePool(0.3f, shot);
	// At 0.4 s the shot's 0.3 s are over but not the spark's 0.5 s. The second of pause adds
	// nothing, and 0.3 s more bring the spark to 0.7 s.
	for (int i = 0; i < 4; i++) w.Frame(0.1f);
	EXPECT_FALSE(shot->IsActive());
	EXPECT_TRUE(spark->IsActive());
	w.time.scale = 0; // a pause doesn't count
	for (int i = 0; i < 10; i++) w.Frame(0.1f);
	EXPECT_TRUE(spark->IsActive());
	w.time.scale = 1;
	for (int i = 0; i < 3; i++) w.Frame(0.1f);
	EXPECT_FALSE(spark->IsActive());
}

TEST_F(Pool, AssetsComeByPathInAnyCase) {
	EXPECT_TRUE(ResMgr::Load<Template>("prefabs/SHOT"));
	EXPECT_FALSE(ResMgr::Load<Template>("prefabs/none"));
	SceneObject *parent = w.Create("parent"), *made = nullptr;
	ResMgr::InstantiatePrefab("Prefabs/Shot", {{7, 0, 0}}, parent, [&](SceneObject* o) { made = o; });
	ASSERT_TRUE(made); // at once, for it is loaded
	EXPECT_EQ(made->Parent(), parent);
	EXPECT_EQ(made->Position(), Vec3(7, 0, 0));
	bool called = false;
	// A prefab that doesn't exist still gets its callback, with null, so whoever waits for it
	// learns of the failure.
	ResMgr::InstantiatePrefab("Prefabs/None", nullptr, [&](SceneObject* o) { called = !o; });
	w.Frame(0.02f);
	EXPECT_TRUE(called);
}
