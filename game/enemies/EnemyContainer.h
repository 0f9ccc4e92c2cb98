#pragma once
#include "engine/core/World.h"
#include "game/core/GameConstant.h"
#include "game/weapons/HitRecords.h"

class EnemyBase;
class EnemyNewSpawner;
class EnemyNewSpawnerTrigger;
class EnemySpawn;
class HostageBase;
class LevelPart;

/// A room's registry of enemies: who lives, who may be aimed at, how many fell, and when the room is won. All target
/// queries of the fight go through the registry of the room that was entered last.
class EnemyContainer : public Component {
	COMPONENT(EnemyContainer, Component)

public:
	/// The registry activated last; null when that room is gone.
	static EnemyContainer* Instance();

	int needKillEnemyCount = 50; // kills that win the room
	FIELDS(needKillEnemyCount)
	OPERATIONS(DebugKillAll)

	std::vector<Ref<EnemyBase>> aliveEnemyList, targetEnemyList, friendEnemyList, lightningBallEnemyList, hypnotizedEnemyList;
	Ref<LevelPart> levelPart;
	Event<> OnContainerActive;
	bool IsActive = false, IsClear = false;
	bool IsPrepareClear = false; // the objective is met
	int KillEnemyCount = 0, ChestEnemyCount = 0, HammerDropNumber = 0;
	std::vector<Ref<HostageBase>> unsavedHostageSlimeList;
	std::vector<GameConstant::RoleType> controlledList; // roles swallowed in this room
	int deadRoleType = -1; // role of the last possessed body that died here; -1: none
	std::vector<Ref<SceneObject>> SlimeFortControls;
	std::vector<Ref<EnemyNewSpawner>> allEnemySpawner;
	std::vector<Ref<EnemyNewSpawnerTrigger>> spawnerTriggers;
	int gold = 0, avgGold = 0; // the room's budget, and what a kill pays
	int rewardsDue = 0; // of elites who fell here: the player has yet to choose them

	void Active();
	void Disable();
	void AddEnemy(EnemyBase* enemy);
	/// Counts the kill, tells everybody and sees whether the room is won; once for each enemy.
	void RemoveEnemy(EnemyBase* enemy);
	/// Takes it off all lists, and nothing more.
	void Forget(EnemyBase* enemy);
	/// Brings one enemy from its template into the fight.
	void AddRebornEnemy(const std::string& path, Vec3 position, std::function<void(EnemyBase*)> onCreate = {});
	int GetTotalEnemyCount() const { return needKillEnemyCount; }
	void AddFriendEnemy(EnemyBase* enemy);
	void RemoveFriendEnemy(EnemyBase* enemy);
	void AddLightningBallEnemy(EnemyBase* enemy);
	void RemoveLightningBallEnemy(EnemyBase* enemy);
	void AddHypnotizedEnemy(EnemyBase* enemy);
	void RemoveHypnotizedEnemy(EnemyBase* enemy);
	void AddHostageSlime(HostageBase* hostage);
	void RemoveHostageSlime(HostageBase* hostage);
	/// The objective is met, whether or not the room has been cleared since.
	bool IsWon() const { return IsPrepareClear || IsClear; }
	void CheckLevelFinish();
	bool IsTargetEnemyClear() const;
	void ClearAllEnemy();
	void KillAllEnemy();
	/// Kills the rest and finishes the room in slow motion.
	void KillAll();
	void DebugKillAll();
	void StageFinish();
	/// Ends the room's fighting at once.
	void ClearCurrentLevelPart();

	// --- Who to aim at; null when there is nobody
	EnemyBase* GetNearestTarget(
	    Vec3 from, float range, const std::vector<EnemyBase*>& exclude = {}, bool passWall = false, bool isHostageSlime = false);
	EnemyBase* GetNearestTargetWithRace(const SceneObject* from, float range);
	/// On one side of where `from` looks: maxAngle above 0 means right, below 0 left, 0 both.
	EnemyBase* GetNearestTargetWithAngle(const SceneObject* from, float range, float maxAngle);
	std::vector<EnemyBase*> GetFarthestTarget(Vec3 from, int enemyCount);
	EnemyBase* GetRandomTargetInRange(Vec3 from, float range);
	/// The bodies that the slime may swallow, one for each role; the first is the one it takes.
	std::vector<EnemyBase*> GetAllCanControlEnemy(const SceneObject* from, float range);
	/// What an enemy attacks: a hypnotized enemy, a friend, else the player's body.
	SceneObject* GetPlayerTargetInRange(const SceneObject* from, float range);
	/// Fills `enemyTargetsInRange`.
	void GetAllEnemyInRange(const SceneObject* from, float range);
	std::vector<Ref<EnemyBase>> enemyTargetsInRange;
	bool IsEnemyInRange(const EnemyBase* enemy, Vec3 from, float range) const;
	static bool AttackRangeCheck(Vec3 a, Vec3 b, Vec2 rangeMinMax);
	static bool AttackRangeCheck(Vec3 a, Vec3 b, float range) { return AttackRangeCheck(a, b, Vec2(0, range)); }

	/// Thunder passes on to all wet enemies, once a frame.
	void ChainConduct(int dmg);
	/// Raises a hit by the run's bonuses for its tags.
	void CalculateTagDamage(DamageInfo& hit) const;

private:
	void OnCreate() override;
	void OnUpdate(float dt) override;
	bool WaitsForPlayer() const;
	void AdviseWhoWaits(bool waits);
	void ActiveSpawner();
	void ShareOutGold();
	void EndRemaining(const std::function<void(EnemyBase&)>& end);
	static Task FinishRun(Ref<EnemyContainer> self);
	bool SeesPast(Vec3 from, Vec3 to, float distance) const;

	Ref<EnemySpawn> enemySpawn_;
	std::vector<Ref<EnemyBase>> leaving_; // their kill is being announced
	float time_ = 0;
	bool isFinishing_ = false;
	int64_t lastChainFrame_ = -1;
	std::vector<std::pair<GameConstant::RoleType, Ref<EnemyBase>>> swallowTargets_; // in the order in which they came near
	int waited_ = 0; // s
};
