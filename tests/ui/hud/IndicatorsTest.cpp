/*
 * Places enemies, doors and keys around the player and checks the markers that float over enemies
 * or point to them from the picture's edge, and the arrow that leads out of a stage. Markers react
 * to whom the player steers, to who is still alive and to what the camera sees, so each change is
 * followed by Play before anything is read. What kind of marker is shown is told from its
 * material, and where it is from its projection through the current camera.
 */
#include "game/ui/hud/Indicators.h"

#include <gtest/gtest.h>

#include "engine/render/Camera.h"
#include "engine/render/MeshShape.h"
#include "engine/ui/Rect.h"
#include "game/ui/hud/HudUI.h"
#include "tests/Fight.h"

/// The name of the material of an enemy's marker; empty while that is hidden.
static std::string MarkerOf(EnemyBase& enemy) {
	// A hidden marker has no mesh to be found, which gives the null below. Otherwise the prefix is
	// cut off, so that materials/MarkerSwallow leaves Swallow; a path shorter than the prefix
	// would make substr throw.
	auto* mesh = enemy.object->GetInChildren<IndicatorArrowTip>()->object->GetInChildren<MeshShape>();
	return mesh ? mesh->material.Path().substr(std::string_view("materials/Marker").size()) : "";
}

TEST(IndicatorArrowTip, TellsWhatThePlayerCanDoWithAnEnemy) {
	Fight fight;
	EnemyBase &first = fight.AddDummy({0, 0, -25}), &near = fight.AddDummy({0, 0, 4}), &far = fight.AddDummy({0, 0, 25});
	EnemyBase &locked = fight.Add("Sniper", {25, 0, 25}), &machine = fight.Add("VendMachine", {-4, 0, 4});
	locked.SetEnabled(false);
	fight.Play(1);
	// Joined in the order near, far, locked, machine. A hidden marker adds nothing, so four
	// enemies can give three names.
	auto markers = [&] { return MarkerOf(near) + MarkerOf(far) + MarkerOf(locked) + MarkerOf(machine); };
	EXPECT_EQ(markers(), "SwallowSwallowSwallow");

	fight.Slime().ChangeToSlaveDirect("SoldierGun");
	fight.Play(0.5f);
	// He was added first, so his death shifts the places of those behind him; each marker must
	// still belong to its own enemy. Near now reads Reach and far reads Far, and the other two
	// show nothing.
	first.Dead({}); // the others move up in the room's list
	fight.Play(2);
	EXPECT_EQ(markers(), "ReachFar");
}

TEST(IndicatorArrowTip, FloatsClearAboveTheBar) {
	Fight fight;
	EnemyBase& enemy = fight.AddDummy({0, 0, 4});
	fight.Play(1);
	enemy.CurrentHp = enemy.MaxHp;
	enemy.TakeDamage({.dmg = enemy.MaxHp / 4});
	ASSERT_TRUE(enemy.hudUI->hpRootGo->IsActive());
	fight.Play(0.1f);
	const View& view = fight.world.Get<Cameras>().Now();
	auto* marker = enemy.object->GetInChildren<IndicatorArrowTip>()->object->GetInChildren<MeshShape>();
	// The lower end of the marker, half its height below its middle, against the upper left corner
	// of the bar. It must be above the bar, but by less than 20 pixels.
	float tip = view.ToScreen(marker->object->Position() - Up * marker->size.y / 2.f).y;
	float bar = view.ToScreen(enemy.hudUI->hpRootGo->GetComponent<Rect>()->WorldCorners()[1]).y;
	EXPECT_GT(tip, bar);
	EXPECT_LT(tip, bar + 20);
	enemy.hudUI->object->SetActive(false); // as a boss's, who has a bar at the screen's edge
	enemy.object->SetPosition({3, 0, 4});
	fight.Play(0.1f);
	EXPECT_NEAR(marker->object->Position().x, enemy.object->Position().x, 0.3f);
}

TEST(IndicatorArrowTip, LeadsToWhomThePlayerSeeksFromThePicturesEdge) {
	Fight fight;
	EnemyBase &elite = fight.AddDummy({40, 0, 0}), &soldier = fight.AddDummy({-40, 0, 0});
	std::vector<EnemyBase*> crowd;
	for (float x : {-2, 0, 2}) crowd.push_back(&fight.AddDummy({x, 0, 6}));
	EnemyBase& pig = fight.Add("Piggy", {30, 0, -10});
	for (float z : {-6, -8}) fight.Add("BombBarrel", {6, 0, z}); // no enemies, but targets
	EnemyBase& machine = fight.Add("VendMachine", {-40, 0, 6});
	elite.enemyType = EnemyBase::EnemyType::Elite;
	fight.Play(1);
	const View& view = fight.world.Get<Cameras>().Now();
	// How far across the picture the marker is: 0 is the left edge and 1 the right. Below 0 it is
	// out of sight, which means that no arrow was brought in for it.
	auto place = [&](EnemyBase& enemy) {
		return view.ToScreen(enemy.object->GetInChildren<IndicatorArrowTip>()->object->Position()).x / float(view.screen.x);
	};
	EXPECT_NEAR(place(elite), 0.96f, 0.01f);
	EXPECT_NEAR(place(pig), 0.96f, 0.01f);
	EXPECT_EQ(MarkerOf(pig), "Reach") << "the one for afar is too faint";
	// The marker's tip points down when it floats over someone, so its turned -Up is where the
	// arrow leads: here to the right.
	Vec3 tip = elite.object->GetInChildren<IndicatorArrowTip>()->object->Rotation() * -Up;
	EXPECT_GT(tip.x, 0.9f);
	EXPECT_LT(place(soldier), 0) << "with more than a few about, each would have its arrow";
	crowd.push_back(&pig);
	// Of six enemies the elite and the soldier are left, few enough for the soldier to get an
	// arrow at the left edge. The barrels still stand, so they must not be counted.
	for (EnemyBase* enemy : crowd) enemy->Dead({});
	fight.Play(1);
	EXPECT_NEAR(place(soldier), 0.04f, 0.01f);
	EXPECT_LT(place(machine), 0) << "no enemy";
	// Pixels for one metre at the marker's depth, which shows whether it looks equally large
	// wherever its enemy is.
	auto size = [&] {
		SceneObject& marker = *soldier.object->GetInChildren<IndicatorArrowTip>()->object;
		return view.PixelsPerMetre(view.ToScreen(marker.Position()).z);
	};
	float usual = size();
	// A perspective projection mirrors what lies behind the camera, which could turn left into
	// right. The enemy is slightly to the left both times, so the arrow has to stay in the left
	// half.
	for (float z : {-18, -40}) { // before the camera, and behind it
		soldier.object->SetPosition({-1, 0, z});
		fight.Play(0.1f);
		EXPECT_NEAR(size(), usual, usual * 0.1f);
		EXPECT_GT(place(soldier), 0.1f);
		EXPECT_LT(place(soldier), 0.5f);
	}
	soldier.object->SetPosition({3, 0, 4});
	fight.Play(0.1f);
	// Back in view, the marker has to stand upright again.
	EXPECT_GT((soldier.object->GetInChildren<IndicatorArrowTip>()->object->Rotation() * Up).y, 0.99f);
}

TEST(IndicatorArrowTip, FindsTheRoomOfEachLife) {
	Fight fight;
	EnemyBase& enemy = fight.AddDummy({0, 0, 9});
	auto* asleep = fight.world.Create("Asleep")->AddComponent<EnemyContainer>();
	for (EnemyContainer* room : {asleep, &fight.Room()}) {
		// Moved while switched off, then woken and told of its new life. A room remembered from
		// the life before would give the wrong marker in one of the two rounds.
		enemy.Root()->SetActive(false);
		enemy.Root()->SetParent(room->object);
		enemy.Root()->SetActive(true);
		enemy.OnActive();
		fight.Play(0.6f);
		EXPECT_EQ(MarkerOf(enemy), room == asleep ? "" : "Swallow");
	}
}

TEST(FinishDoorIndicator, PointsToTheOpenDoorOfAChapterStage) {
	Fight fight({{"scenes/MainStage.json", R"({"Events": {"EventManager": {}}, "Party": {"from": "Prefabs/Scene/Party"},
		"Locked": {"LevelPart": {}, "children": {"Walls": {"LogicWallControl": {"EndWall": "./End"}, "children": {"End": {"LogicWall": {}}}}}},
		"Open": {"LevelPart": {}, "children": {"Walls": {"LogicWallControl": {}}}}})"}});
	fight.world.LoadScene("MainStage");
	fight.Play(0.5f);
	SceneObject& indicator = *fight.world.Find<FinishDoorIndicator>()->object;
	LevelPart& locked = *fight.world.FindObject("Locked")->GetComponent<LevelPart>();
	// The end wall is still closed, so there is nothing to point to.
	locked.ActiveLevelPart();
	fight.Play(0.1f);
	EXPECT_FALSE(indicator.GetInChildren<MeshShape>());
	locked.IsFinshDoorOpen = true;
	locked.FinishDoorTargetPos = {10, 1, 0};
	fight.Play(0.1f);
	EXPECT_TRUE(indicator.GetInChildren<MeshShape>());
	EXPECT_NEAR(indicator.Forward().x, 1, 0.01f);
	SceneObject* key = fight.world.Instantiate("Prefabs/AllItem/LootItem/LootKey", {.pose = Pose{{-10, 0, 0}}});
	fight.Play(0.1f);
	EXPECT_NEAR(indicator.Forward().x, -1, 0.01f) << "first the key";
	// The key would go on drawing the arrow to itself if it stayed.
	fight.world.Destroy(key);
	fight.world.FindObject("Open")->GetComponent<LevelPart>()->ActiveLevelPart();
	fight.Play(0.1f);
	EXPECT_TRUE(indicator.GetInChildren<MeshShape>()) << "what nothing locks is open from the start";
	EXPECT_NEAR(indicator.Forward().z, 1, 0.01f);
}
