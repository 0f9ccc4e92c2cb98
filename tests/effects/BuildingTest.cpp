/*
 * Sets up buildings, strikes, blasts or walks into them, and counts the pieces that still hold.
 * ChangeToPartBuilding swaps a whole building for its pieces, and a blow or an explosion then
 * makes some of them loose. Falling and clearing away take time, so the tests let the fight play
 * on before they count. The last two tests follow the loot of a broken crate, which depends on the
 * kind of game and on the unlocked construction items.
 */
#include "game/effects/Building.h"

#include "engine/physics/Body.h"
#include "game/flow/loot/LootControl.h"
#include "game/flow/loot/Pickups.h"
#include "game/flow/rules/EndlessStageControl.h"
#include "game/homebase/rules/BuilderDataControl.h"
#include "game/weapons/Hits.h"
#include "tests/Fight.h"

namespace {
// The prefab must carry a Building, as the result is dereferenced unchecked.
Building& Erect(Fight& fight, const std::string& kind, Vec3 at) {
	return *fight.world.Instantiate("Prefabs/Breakables/" + kind, {.pose = Pose{at}})->GetComponent<Building>();
}
// Pieces come in the order in which they hang in the scene, and loose ones are left out. An index
// is therefore only steady in a list that was fetched before the blows.
std::vector<ShatterPart*> HeldPieces(const Building& building) {
	auto pieces = building.object->GetAllInChildren<ShatterPart>();
	std::erase_if(pieces, [](ShatterPart* piece) { return piece->IsLoose(); });
	return pieces;
}

/// Columns of blocks along x, 1 m apart; the lowest blocks touch.
Building& ErectColumns(Fight& fight, int columns, int rows) {
	SceneObject *root = fight.world.Create("Columns"), *part = fight.world.Create("part", root);
	root->SetPosition({0, 0, 10});
	// Switched off while it is being filled; ChangeToPartBuilding is what brings the pieces into
	// play.
	part->SetActive(false);
	// Goes row by row, so a block's index is y * columns + x. With four columns, block 8 is the
	// leftmost of the third row.
	for (int y = 0; y < rows; y++)
		for (int x = 0; x < columns; x++) {
			SceneObject* block = fight.world.Instantiate("Prefabs/Breakables/Pieces/Piece", {part});
			// The lowest blocks are slightly wider than their distance of 1 m and so overlap,
			// while those above are half as wide and touch only what is below and above them.
			block->SetLocalPlace({x, 0.5f + float(y), 0}, NoRotation, {y == 0 ? 1.01f : 0.5f, 1, 1});
		}
	part->AddComponent<ShatterMain>();
	Building& building = *root->AddComponent<Building>();
	building.ChangeToPartBuilding();
	return building;
}
} // namespace

TEST(Building, AGroupOfTenCollapsesWithItsSixthPieceAndLeavesNothingBehind) {
	Fight fight;
	Building& wall = ErectColumns(fight, 10, 1);
	// After five losses half of the ten still stand; the sixth takes the remaining four along, so
	// the count goes from 5 straight to 0.
	for (size_t left : {9, 8, 7, 6, 5, 0}) {
		ShatterPart* last = HeldPieces(wall).back();
		for (int blows = 0; blows < 2; blows++) last->HitByRaycast(last->object->Position(), Up); // count as one
		fight.Play(0.3f);
		// Must end the test on failure, since the next round calls back() on this list, which
		// needs at least one piece.
		ASSERT_EQ(HeldPieces(wall).size(), left);
	}
	fight.Play(2.5f);
	EXPECT_FALSE(wall.object->GetInChildren<Body>(true));
}

TEST(Building, WhatStoodOnALostPieceFallsAndAToughPieceStays) {
	Fight fight;
	Building& wall = ErectColumns(fight, 4, 3);
	auto pieces = HeldPieces(wall);
	// More life than one blow takes away, so block 8 is struck and yet holds.
	pieces[8]->life = 200;
	for (size_t struck : {3, 8}) {
		pieces[struck]->HitByRaycast(pieces[struck]->object->Position(), Forward);
		fight.Play(0.4f);
	}
	// Block 3 is the foot of the last column. Losing it brings down 7 and 11 above it, and these
	// three are the indexes with remainder 3.
	for (size_t i = 0; i < pieces.size(); i++) EXPECT_EQ(pieces[i]->IsLoose(), i % 4 == 3) << i;
	EXPECT_TRUE(pieces[8]->GetComponent<Body>()->IsKinematic());
}

TEST(Building, ABlowTakesOnlyWhatIsInItsWayAndSparesTheNeighbourEvenInTheFirstFrame) {
	Fight fight;
	Building &near = Erect(fight, "Cottage", {0, 0, 10}), &behind = Erect(fight, "Cottage", {0, 0, 15});
	// Opened without a blow, so it loses nothing and its count is also the full number for the
	// other cottage of the same kind. The blow follows in the same frame and points towards both.
	behind.ChangeToPartBuilding();
	size_t all = HeldPieces(behind).size();
	near.ChangeToPartBuildingWithRayCast({0.8f, 1.4f, 5}, 0.1f, Forward, 20);
	fight.Play(1);
	EXPECT_FALSE(near.object->Find("full")->IsActive());
	EXPECT_LT(HeldPieces(near).size(), all);
	EXPECT_GT(HeldPieces(near).size(), all / 2);
	EXPECT_EQ(HeldPieces(behind).size(), all);

	// Halfway between the two, 2.5 m from either centre, so a radius of 4 m reaches into both.
	Explosion{.center = {0, 1, 12.5f}, .radius = 4, .layers = fight.world.LayerMask("Shatter")}.GoOff();
	fight.Play(1);
	EXPECT_EQ(HeldPieces(near).size() + HeldPieces(behind).size(), 0u);
}

TEST(Building, OneThatOnlyCallsBreakStandsUpToBlastsAndThrowsItsPiecesForward) {
	// The null takes the inherited Building away from the shed, and EaseBreakBuilding stands in
	// its place.
	Fight fight({{"Test/Prop.json", R"({"from": "Prefabs/Breakables/Shed", "Building": null,
		"EaseBreakBuilding": {"partPrefabGo": "Prefabs/Breakables/Pieces/Shed"}})"}});
	auto& prop = *fight.world.Instantiate("Test/Prop", {.pose = Pose{{0, 0, 10}}})->GetComponent<EaseBreakBuilding>();
	Explosion{.center = {0, 1, 10}, .radius = 3, .layers = fight.world.LayerMask("Breakable")}.GoOff();
	EXPECT_FALSE(prop.IsBroken());
	// The blow points towards -z, yet the pieces must end up on the +z side: their distances from
	// z = 10 add up to more than 5 m.
	prop.ChangeToPartBuildingWithRayCast({0, 1, 16}, 3, -Forward, 20);
	fight.Play(0.3f);
	float ahead = 0;
	for (auto* piece : prop.object->GetAllInChildren<ShatterPart>()) ahead += piece->object->Position().z - 10;
	EXPECT_GT(ahead, 5);
}

TEST(Building, ThePlayerWalksThroughCratesButNotThroughHouses) {
	Fight fight;
	// The shed comes last because it remains standing in the slime's way.
	for (auto [kind, breaks] : {std::pair{"Crate", true}, {"Crates", true}, {"Pot", true}, {"Fence", true}, {"Shed", false}}) {
		Building& thing = Erect(fight, kind, fight.Slime().object->Position() + Forward * 0.4f);
		// A sleeping body is left out of the simulation and would not notice what was put before
		// it.
		fight.Slime().GetComponent<Body>()->WakeUp();
		fight.Play(0.3f);
		EXPECT_EQ(thing.IsBroken(), breaks) << kind;
		EXPECT_TRUE(HeldPieces(thing).empty()) << kind;
	}
}

TEST(Building, ACrateInTheTowerPaysOnceAndOnlyWithItsConstructionItem) {
	Fight fight;
	EndlessStageControl& tower = *EndlessStageControl::Instance();
	tower.itemDropRate = 1;
	tower.BaseGold = 100;
	tower.CurrentZone = tower.TotalShowPartCount = 1;
	// Returns what one crate adds to the run's gold. The blows come 0.1 s apart, so that repeated
	// ones could pay again if nothing prevented it, and the loot gets two seconds to arrive after
	// CollectAll.
	auto goldOfACrate = [&](int blows) {
		int before = GameData::Instance()->GetTempResByType(GameConstant::ResType::Gold);
		Building& crate = Erect(fight, "Crate", fight.Slime().object->Position() + Forward * 1.2f);
		// Hangs the crate into the room whose WasWon is switched below.
		crate.object->SetParent(fight.Room().levelPart->object);
		for (int i = 0; i < blows; i++, fight.Play(0.1f)) crate.ChangeToPartBuilding();
		fight.Play(1);
		LootControl::Instance()->CollectAll();
		fight.Play(2);
		return GameData::Instance()->GetTempResByType(GameConstant::ResType::Gold) - before;
	};
	EXPECT_EQ(goldOfACrate(1), 0);
	BuilderGameData::Instance().Unlock(BuilderItemType::BattleDropGold);
	EXPECT_EQ(goldOfACrate(3), 20) << "a fifth of the room's";
	fight.Room().levelPart->WasWon = true;
	EXPECT_EQ(goldOfACrate(1), 0) << "paid before the run was resumed";
	fight.Room().levelPart->WasWon = false;
	GameData::SetCurrentGameType(GameConstant::GameType::Race);
	EXPECT_EQ(goldOfACrate(1), 0);
}

TEST(Building, ACrateDropsAHeartInPlaceOfGoldAndInTheMainStageWhatTheTableDraws) {
	// With the magnet as the only entry the draw has a certain outcome.
	Fight fight({{"GameConfig.json", R"({"type": "GameConfig", "itemDropWeight": [{"lootObject": "Magnet", "weight": 1}]})"}});
	EndlessStageControl::Instance()->itemDropRate = 1;
	for (auto item : {BuilderItemType::BattleDropGold, BuilderItemType::BattleDropHeart})
		BuilderGameData::Instance().Unlock(item);
	Erect(fight, "Crate", {0, 0, 20}).ChangeToPartBuilding();
	fight.Play(0.1f);
	// Both items are unlocked, but exactly one thing may drop, and it is the heart.
	EXPECT_TRUE(fight.world.FindAll<LootBase>().size() == 1 && fight.world.Find<LootHeart>());
	GameData::SetCurrentGameType(GameConstant::GameType::MainStageNew);
	for (const char* kind : {"Crate", "Shed"}) Erect(fight, kind, {0, 0, -20}).ChangeToPartBuilding();
	fight.Play(0.1f);
	EXPECT_EQ(fight.world.FindAll<LootMagnet>().size(), 1u) << "houses drop nothing";
}
