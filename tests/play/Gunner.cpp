/*
 * Runs errands at the front as a chain of walking, waiting and pressing. Each step returns its
 * fault as text, and an empty text means that the next may follow. Walk brings the player over
 * from the village when he isn't at the front yet, WalkTo follows the path's corners, and the
 * autopilot does each leg. Whether an errand worked is read from the state of the game, with a
 * limit on each wait.
 */
#include "tests/play/Gunner.h"

#include "engine/nav/Navigation.h"
#include "game/actors/PlayerContainer.h"
#include "game/core/save/GamePlayerPrefs.h"
#include "game/homebase/defence/AttackWaves.h"
#include "game/homebase/defence/DefenceRules.h"
#include "game/homebase/defence/MainEnemyContainer.h"
#include "game/homebase/defence/Towers.h"
#include "tests/play/Frames.h"

static constexpr float GunnerLooks = 0.6f, GunnerWaits = 20; // s
static constexpr int GunnerRounds = 30; // after which he gives a batch up
// Village and front have a floor each; between these two places the way is straight.
static constexpr Vec3 VillageEnd{0.75f, 0, 12.5f}, FrontEnd{0.75f, 0, 16};

// The border lies half way between the two ends, at z = (12.5 + 16) / 2 = 14.25.
bool Gunner::IsAtFront() const { return PlayerContainer::Steered()->Position().z > (VillageEnd.z + FrontEnd.z) / 2; }

bool Gunner::WaitUntil(const std::function<bool()>& done) { return PassTimeUntil(world_, done, GunnerWaits); }

std::string Gunner::Walk(const std::string& circle) {
	SceneObject* goal = world_.FindObject(circle);
	if (!goal || !goal->IsActive()) return circle + " isn't there";
	std::string fault = villager_.ReadNews();
	if (!IsAtFront()) {
		// The second leg is tried even if the first fails; both faults are joined and keep him
		// from going on.
		fault += pilot_.WalkTo(VillageEnd);
		fault += pilot_.WalkTo(FrontEnd);
	}
	return fault.empty() ? WalkTo(goal->Position()) : fault;
}

/// From corner to corner: by itself the autopilot looks over the barricade, and would walk into it.
std::string Gunner::WalkTo(Vec3 place) {
	std::vector<Vec3> corners;
	world_.Get<Navigation>().FindPath(PlayerContainer::Steered()->Position(), place, corners);
	for (Vec3 corner : corners)
		if (std::string fault = pilot_.WalkTo(corner); !fault.empty()) return fault;
	// Ends at the place itself, also when no path with corners was found.
	return pilot_.WalkTo(place);
}

std::string Gunner::Leave() {
	if (!IsAtFront()) return "";
	// The reverse of Walk: over the front's own floor to its end first, then straight across.
	std::string fault = WalkTo(FrontEnd);
	return fault + pilot_.WalkTo(VillageEnd);
}

std::string Gunner::Press(const std::string& button) {
	villager_.Wait(GunnerLooks);
	if (!pilot_.Tap(button)) return button + " can't be pressed";
	villager_.Wait(GunnerLooks);
	return "";
}

std::string Gunner::FetchAmmo() {
	if (std::string fault = Walk("Defence/Depot/Circle"); !fault.empty()) return fault;
	auto& defence = *MainEnemyContainer::Instance();
	return WaitUntil([&] { return defence.CarriedAmmo() == defence.CarryCapacity(); }) ? "" : "the depot hands nothing out";
}

std::string Gunner::Load(GradesType tower) {
	std::string station = "Defence/" + ToText(tower), fault = FetchAmmo();
	if (fault += Walk(station + "/Built/Circle"); !fault.empty()) return fault;
	auto* loaded = world_.FindObject(station)->GetComponent<MainSceneTowerContainer>();
	// Empty hands or a full tower both count as success. What is left over stays with him, and the
	// next FetchAmmo only tops it up.
	auto isDone = [&] { return MainEnemyContainer::Instance()->CarriedAmmo() == 0 || !loaded->HasRoomForRobot(); };
	if (!WaitUntil(isDone)) return station + " takes nothing";
	villager_.Wait(GunnerLooks);
	return "";
}

std::string Gunner::WinBatch() {
	// Remembers the batch saved at the start: with 7 there, it is won as soon as 8 is saved.
	auto isWon = [batch = GamePlayerPrefs::GetInt(Defence::BatchKey, 1)] {
		return GamePlayerPrefs::GetInt(Defence::BatchKey, 1) > batch;
	};
	for (int round = 0; round < GunnerRounds && !isWon(); round++) {
		for (auto& tower : MainEnemyContainer::Instance()->Towers()) {
			if (!tower->IsUnlocked() || tower->AmmoSurplus() > 0.5f || isWon()) continue;
			if (std::string fault = Load(tower->en_GradesType); !fault.empty()) return fault;
		}
		// The result doesn't matter here. Won, all towers empty or 20 seconds gone, the loop
		// decides what comes next.
		WaitUntil([&] { return isWon() || !MainEnemyContainer::Instance()->IsAnyTowerLoaded(); });
	}
	return isWon() ? "" : "the towers are too weak";
}

std::string Gunner::OpenChests() {
	while (Ref chest = world_.Find<MainSceneChestTrigger>()) {
		std::string fault = Walk("Defence/Lookout");
		// The chest may be gone by the time he reaches the lookout, so it is asked for again
		// before its place is used.
		if (chest) fault += WalkTo(chest->object->Position());
		if (!fault.empty()) return fault;
		if (!WaitUntil([&] { return !chest; })) return "the chest stays shut";
		villager_.Wait(2 * GunnerLooks); // its sugar is in the air
	}
	return "";
}

std::string Gunner::Upgrade(GradesType grade) {
	int level = Defence::Level(grade);
	std::string fault = Walk("Defence/Armoury/Circle");
	if (fault += Press("MainEnemyUpgradeUITriggerUI/Card/Buttons/Open"); !fault.empty()) return fault;
	// When the next level would show no stars, a new rank begins, which has a button of its own.
	bool ranksUp = Defence::Stars(level + 1) == 0;
	fault = Press("Armoury/Window/" + ToText(grade) + (ranksUp ? "/RankUp" : "/Buy"));
	// Pressed even when the purchase failed, so that the panel doesn't stay open.
	fault += Press("Armoury/Window/Close");
	// The button may well be pressed without buying anything; only a changed level proves the
	// purchase.
	return fault.empty() && Defence::Level(grade) == level ? ToText(grade) + " is not for sale" : fault;
}

std::string Gunner::StartRobot() {
	std::string fault = Walk("Defence/Dock/Built/Circle");
	if (fault += Press("Robot/Card/Buttons/Open"); !fault.empty()) return fault;
	return MainEnemyContainer::Instance()->Robot().IsWorking() ? "" : "the robot rests";
}
