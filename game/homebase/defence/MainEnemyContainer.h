#pragma once
#include "engine/core/World.h"
#include "engine/physics/Physics.h"
#include "game/core/GameConstant.h"
#include "game/core/SceneInstance.h"
#include "game/homebase/defence/AmmoSupply.h"

class EnemyMainBase;
class FollowCamera;
class MainSceneEnemy;

/// Ties the home base's defence together. It knows the towers' targets, runs the depot, holds what the player carries, keeps
/// count of the loot that lies about, and turns the time that the player was away into shots.
class MainEnemyContainer : public Component {
	COMPONENT(MainEnemyContainer, Component)

public:
	using LootObject = GameConstant::LootObject;
	static MainEnemyContainer* Instance() { return SceneInstance<MainEnemyContainer>(); }
	/// The player is at the front: only then shots and hits have their effects.
	static bool IsWatched();

	// --- Towers and their targets
	const std::vector<Ref<MainSceneTowerContainer>>& Towers() const { return towers_; }
	bool IsAnyTowerLoaded() const;
	/// Takes over the levels that are saved.
	void InitTowerLevel();
	/// A target until it dies.
	void AddEnemy(MainSceneEnemy& enemy);
	/// The nearest in sight that no other tower has; bosses and the last three are shared. Marks him as aimed at.
	MainSceneEnemy* GetEnemy(Vec3 from, float range);

	// --- Ammunition, in units
	int CarriedAmmo() const { return carried_; }
	int CarryCapacity() const { return carryCapacity_; }
	void SetCarriedAmmo(int ammo);
	int BoxSize() const { return boxSize_; }
	int BoxesFor(int ammo) const { return (ammo + boxSize_ - 1) / boxSize_; }
	MainSceneReload& Robot() const { return *mainSceneReload; }

	// --- Loot. Diamonds, cards and sugar that nobody picks up are thrown again at the next visit.
	/// Notes in the save that so much more, or less, is still to be picked up.
	static void AddPending(GameConstant::LootObject kind, int amount);
	/// One piece, unless too many lie about already.
	void ThrowRes(LootObject resType, Vec3 pos, int number);
	/// One piece in any case.
	void ThrowReward(LootObject resType, Vec3 pos, int number);
	Vec3 LootSpot() const { return tran_InitPos->Position(); }
	/// The share by which kills bring more diamonds.
	float ResBonus() const;

	// --- What the circles on the ground call
	void OnTriggeredCombatArea() { ShowFront(true); }
	void OnTriggerOffCombatArea() { ShowFront(false); }
	void OnTriggeredKillSlider();
	void OnTriggerOffKillSlider();
	void OnTriggeredUpgrade();
	void OnTriggerOffUpgrade();
	void OnTriggeredOutside();
	void OnTriggeredArmorzone();
	void OnTriggerOffArmorzone() { toPlayer_.Stop(*this); }
	void OnTriggeredArmorzoneBOT();
	void OnTriggerOffArmorzoneBOT() { toRobot_.Stop(*this); }
	void OnTriggeredClean();
	void OnTriggerOffClean();
	OPERATIONS(OnTriggeredCombatArea, OnTriggerOffCombatArea, OnTriggeredKillSlider, OnTriggerOffKillSlider, OnTriggeredUpgrade,
	    OnTriggerOffUpgrade, OnTriggeredOutside, OnTriggeredArmorzone, OnTriggerOffArmorzone, OnTriggeredArmorzoneBOT,
	    OnTriggerOffArmorzoneBOT, OnTriggeredClean, OnTriggerOffClean)

private:
	Needed<EnemyMainBase> enemyMainBase;
	Needed<MainSceneReload> mainSceneReload;
	Needed<FollowCamera> go_Camera; // on while the player is at the front
	Needed<HudUIAmmo> hudUIAmmo;
	Needed<AmmoStack> stack;
	Needed<SceneObject> rootArrow_GetAmmo, rootArrow_Upgrade;
	Needed<SceneObject> tran_InitPos; // where the loot of an absence falls
	std::vector<Ref<SceneObject>> lis_AmmoBox; // from where the depot throws, in turn
	Asset<Template> ammoBoxModel;
	float f_AmmoInterval = 0.1f; // s between two boxes
	FIELDS(enemyMainBase, mainSceneReload, go_Camera, hudUIAmmo, stack, rootArrow_GetAmmo, rootArrow_Upgrade, tran_InitPos,
	    lis_AmmoBox, ammoBoxModel, f_AmmoInterval)

	void OnCreate() override;
	void OnStart() override;
	int ShotsWhileAway() const;
	int RobotSecondsOf(int secondsAway) const;
	void InitPrice();
	void DoThrowRes(LootObject resType, int number);
	bool Sees(Vec3 from, const MainSceneEnemy& enemy);
	void AddAmmo();
	void AddAmmoBot();
	Vec3 NextLaunchPoint();
	void ShowFront(bool show);
	void UpdateTowerGuide();
	Task UpdateCanUp();

	std::vector<Ref<MainSceneTowerContainer>> towers_;
	std::vector<Ref<MainSceneEnemy>> targets_;
	std::vector<RayHit> inSight_;
	HandOut toPlayer_, toRobot_;
	int carried_ = 0, carryCapacity_ = 0, boxSize_ = 1;
	int flyingToPlayer_ = 0, flyingToRobot_ = 0;
	size_t launchTurn_ = 0;
	double cleaningSince_ = 0; // real s
	bool isWatched_ = false;
};
