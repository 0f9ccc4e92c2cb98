/*
 * Gives tests a fight against enemies with fixed numbers, so that changes to the game's own tables
 * and prefabs do not shift the results. The constructor hands Fight a set of small files with the
 * enemies, walls, a spawner and an endless scene, and then silences the party's weapons and
 * listens on the event bus. Tests bring in enemies with Walker or Spawn, act on them with Strike,
 * Kill or Afflict, and read killed, roomsBegun and roomsWon. LoadGatedRoom changes to the endless
 * scene and has to set up weapons and listeners again.
 */
#pragma once
#include "engine/ui/Graphic.h"
#include "game/core/EventManager.h"
#include "game/core/PoolManager.h"
#include "game/enemies/MovableEnemyBase.h"
#include "game/run/rules/PlayerGameState.h"
#include "game/skills/debuffs/DebuffHolder.h"
#include "game/weapons/Weapon.h"
#include "tests/Fight.h"

using GameConstant::GameType;
using GameConstant::RoleType;
using State = EnemyBase::EnemyState;

/// Items that a test makes up. They outlive the world that holds them.
struct MadeUpItems {
	// Held by pointer, so an item keeps its address when the list grows. As the first base of
	// Dummies it is built before Fight and destroyed after it, and so the run never holds an item
	// that is already gone.
	std::vector<std::unique_ptr<ItemDataSO>> items;
};

/// A fight against unarmed enemies whose numbers no designer changes, with a slime that holds its fire.
/// All have 100 hit points, walk at 2 m/s, chase at 4, see 8 m and reach 2 m.
///
/// Dummy is blind and rooted; Elite and Boss too. Hunter searches by range, Guard by sight, Stroller walks at random,
/// Thrower keeps 4 m and reaches 7, Tower turns, Prop can only be swallowed.
class Dummies : MadeUpItems, public Fight {
public:
	// The prefabs build on one another through "from": Guard changes only the view angle and the
	// numbers of Dummy, and Stroller changes Guard, so an edit to Dummy also reaches Elite, Boss,
	// Guard and Stroller. Enemy files are named Enemy_ plus the kind, the path that Spawn puts
	// together. In the endless scene the container asks for three kills but holds two dummies, so
	// killing both leaves the count one short. The spawner has three points and a radius of 0,
	// which leaves no scatter around them.
	Dummies()
	    : Fight({
	          {"Config/Test/Rooted.json", R"({"type": "RoleProp", "Props": [{"propType": "Hp", "baseValue": 100, "addValue": 10},
				{"propType": "MoveSpeed", "baseValue": 0}, {"propType": "SearchRange", "baseValue": 8}]})"},
	          {"Config/Test/Walker.json", R"({"type": "RoleProp", "Props": [{"propType": "Hp", "baseValue": 100},
				{"propType": "MoveSpeed", "baseValue": 2}, {"propType": "ChaseSpeed", "baseValue": 4},
				{"propType": "SearchRange", "baseValue": 8}, {"propType": "AttackRange", "baseValue": 2},
				{"propType": "ResistantFire", "baseValue": 1}, {"propType": "ResistantToxin", "baseValue": 0.5}]})"},
	          {"Config/Test/Thrower.json", R"({"type": "RoleProp", "Props": [{"propType": "Hp", "baseValue": 100},
				{"propType": "MoveSpeed", "baseValue": 2}, {"propType": "SearchRange", "baseValue": 8},
				{"propType": "AttackRange", "baseValue": 7}, {"propType": "AttackMinRange", "baseValue": 4}]})"},
	          {"Prefabs/AllItem/Enemy/Enemy_Dummy.json", R"({"from": "Prefabs/AllItem/Enemy/EnemyBody", "children": {"Actor": {
				"EnemyRange": {"roleType": "SoldierGun", "searchAngle": 0, "radius": 0.5, "patrolStyle": "Stay"},
				"NavAgent": {"avoidsOthers": false}, "PropHolder": {"customProp": "Config/Test/Rooted"}}}})"},
	          {"Prefabs/AllItem/Enemy/Enemy_Elite.json", R"({"from": "Prefabs/AllItem/Enemy/Enemy_Dummy", "children": {"Actor": {
				"EnemyRange": {"enemyType": "Elite"}}}})"},
	          {"Prefabs/AllItem/Enemy/Enemy_Boss.json", R"({"from": "Prefabs/AllItem/Enemy/Enemy_Dummy", "children": {"Actor": {
				"EnemyRange": {"enemyType": "Boss"}}}})"},
	          {"Prefabs/AllItem/Enemy/Enemy_Guard.json", R"({"from": "Prefabs/AllItem/Enemy/Enemy_Dummy", "children": {"Actor": {
				"EnemyRange": {"searchAngle": 60}, "PropHolder": {"customProp": "Config/Test/Walker"}}}})"},
	          {"Prefabs/AllItem/Enemy/Enemy_Stroller.json",
	              R"({"from": "Prefabs/AllItem/Enemy/Enemy_Guard", "children": {"Actor": {
				"EnemyRange": {"searchAngle": 0, "patrolStyle": "RandomWalk"}}}})"},
	          {"Prefabs/AllItem/Enemy/Enemy_Hunter.json", R"({"from": "Prefabs/AllItem/Enemy/EnemyBody", "children": {"Actor": {
				"EnemyMeleeSoldier": {"roleType": "SuitMelee", "searchStyle": "RangeSearch", "patrolStyle": "Stay"},
				"PropHolder": {"customProp": "Config/Test/Walker"}}}})"},
	          {"Prefabs/AllItem/Enemy/Enemy_Thrower.json", R"({"from": "Prefabs/AllItem/Enemy/EnemyBody", "children": {"Actor": {
				"EnemyMolotovTrooper": {"roleType": "MolotovTrooper", "searchStyle": "RangeSearch", "rotateSpeed": 180},
				"PropHolder": {"customProp": "Config/Test/Thrower"}}}})"},
	          {"Prefabs/AllItem/Enemy/Enemy_Tower.json", R"({"from": "Prefabs/AllItem/Enemy/EnemyBody", "children": {"Actor": {
				"EnemyTower": {"roleType": "TowerGatling", "searchStyle": "RangeSearch", "rotationSpeed": 90},
				"PropHolder": {"customProp": "Config/Test/Walker"}}}})"},
	          {"Prefabs/AllItem/Enemy/Enemy_Prop.json", R"({"from": "Prefabs/AllItem/Enemy/EnemyBody", "children": {"Actor": {
				"VendMachineEnemy": {"roleType": "VendMachine"}, "PropHolder": {"customProp": "Config/Test/Rooted"}}}})"},
	          {"Prefabs/Test/Wall.json", R"({"layer": "Wall", "BoxCollider": {"size": [4, 4, 0.4]}})"},
	          {"Prefabs/Test/Spawner.json", R"({
				"EnemyNewSpawner": {"spawnRadius": 0, "enemyData": [{"enemyGo": "Prefabs/AllItem/Enemy/Enemy_Dummy", "level": 3}]},
				"children": {"Child": {}, "SpawnPoints": {"children": {
					"A": {"position": [1, 0, 20], "NewSpawnPoint": {}}, "B": {"position": [2, 0, 20], "NewSpawnPoint": {}},
					"C": {"position": [3, 0, 20], "NewSpawnPoint": {}}}}}})"},
	          {"Prefabs/Test/Gate.json", R"({"LogicWall": {"wallGo": "Bars"}, "children": {
				"Bars": {"active": false, "children": {"Wall": {"BoxCollider": {"size": [4, 2, 0.2]}}}},
				"Trigger": {"layer": "Trigger", "BoxCollider": {"isTrigger": true, "size": [4, 4, 4]}, "LogicWallTrigger": {}}}})"},
	          {"scenes/Endless.json", R"({
				"Events": {"EventManager": {}},
				"Common": {"from": "Prefabs/Scene/Common"},
				"Party": {"from": "Prefabs/Scene/Party"},
				"Room": {"LevelPart": {}, "children": {
					"Floor": {"NavFloor": {"layers": ["Ground"]}, "children": {
						"Ground": {"layer": "Ground", "position": [0, -0.5, 10], "BoxCollider": {"size": [20, 1, 40]}}}},
					"Walls": {"LogicWallControl": {"StartWall": "./Start", "EndWall": "./End"}, "children": {
						"Start": {"from": "Prefabs/Test/Gate", "position": [0, 0, 5]},
						"End": {"from": "Prefabs/Test/Gate", "position": [0, 0, 25], "children": {"Bars": {"children": {
							"Lock": {"WallLocker": {"mEnemyNumberText": "./Count"}, "children": {"Count": {"from": "UI/Widgets/WorldText"}}}}}}}}},
					"Enemies": {"EnemyContainer": {"needKillEnemyCount": 3}, "children": {
						"One": {"from": "Prefabs/AllItem/Enemy/Enemy_Dummy", "position": [-4, 0, 20]},
						"Two": {"from": "Prefabs/AllItem/Enemy/Enemy_Dummy", "position": [4, 0, 20]}}}}}})"},
	      }) {
		// Runs after Fight is built, as it needs the party and the bus.
		Prepare();
	}

	/// Goes to a room of the endless run that holds two dummies, asks for three kills, and has gates at z = 5 and z = 25.
	LevelPart& LoadGatedRoom(GameType type = GameType::EndlessStage) {
		// Set before loading, so that whatever the scene starts already finds the right kind of
		// game.
		GameData::SetCurrentGameType(type);
		world.LoadScene("Endless");
		Play(0.1f);
		// The scene brings its own Party and its own EventManager, so what the constructor
		// prepared does not cover them. The short play before it gives the scene time to stand.
		Prepare();
		Play(0.3f);
		return *world.Find<LevelPart>();
	}
	/// The same with the fight begun.
	LevelPart& EnterGatedRoom(GameType type = GameType::EndlessStage) {
		LevelPart& room = LoadGatedRoom(type);
		// Loading alone does not begin the fight; the room waits for this call, and the time after
		// it lets the beginning run its course.
		room.ActiveLevelPart();
		Play(1.1f);
		return room;
	}

	// The cast is unchecked: kind has to name an enemy that really is a MovableEnemyBase, or using
	// the result is undefined.
	MovableEnemyBase& Walker(const std::string& kind, Vec3 at) { return static_cast<MovableEnemyBase&>(Add(kind, at)); }
	/// As spawners bring them: from the pool.
	EnemyBase& Spawn(const std::string& kind, Vec3 at, int level = 1) {
		// The enemy component sits on the child Actor, so the root is moved and the component is
		// looked up below it. Place and level are settled before SpawnEnemyActive sets the enemy
		// going.
		SceneObject* root = PoolManager::CreatePool("Prefabs/AllItem/Enemy/Enemy_" + kind, Room().object);
		root->SetPosition(at);
		EnemyBase& enemy = *root->GetInChildren<EnemyBase>();
		enemy.InitSpawnEnemy(level, false);
		enemy.SpawnEnemyActive();
		return enemy;
	}
	void MovePlayer(Vec3 to) { Player().object->SetPosition(to); }

	/// The run gains an item with one effect.
	const ItemDataSO* Hold(ItemEffectType type, float value = 1, std::vector<ConditionType> conditions = {}) {
		// The reference is to the item itself and not to the slot in the list, so it stays good
		// when later calls add more.
		ItemDataSO& item = *items.emplace_back(std::make_unique<ItemDataSO>());
		item.effects.emplace_back().effectType = type;
		item.effects.back().effectValue = value;
		item.conditions = std::move(conditions);
		// The run gets a bare pointer; the item still belongs to the list above.
		TheRun().AddItem(&item);
		return &item;
	}

	/// What the hit took.
	static int Strike(EnemyBase& enemy, const DamageInfo& hit) {
		// Counts the loss of hit points and not the damage asked for, so resistances show: a hit
		// that brings 100 down to 70 returns 30.
		int before = enemy.CurrentHp;
		enemy.TakeDamage(hit);
		return before - enemy.CurrentHp;
	}
	// Far more than the 100 hit points, and sent through TakeDamage like an ordinary bullet, so
	// the enemy dies by the usual path.
	static void Kill(EnemyBase& enemy) { enemy.TakeDamage({.dmg = 1'000'000, .damageType = DamageType::Bullet}); }
	/// Waits until the effect's template is there.
	Debuff* Afflict(EnemyBase& enemy, DebuffType type) {
		// AddDebuff may not take effect at once, so it plays on for up to 0.1 s. If the effect has
		// not come by then, the result is whatever Find gives for one that is absent.
		enemy.debuffHolder->AddDebuff(type, 1);
		PlayUntil([&] { return enemy.debuffHolder->HaveDebuff(type); }, 0.1f);
		return enemy.debuffHolder->Find(type);
	}

	std::vector<Ref<EnemyBase>> killed; // as the bus told it
	// LoadGatedRoom does not set these or the list of the killed back, so they also hold what
	// happened before the change of scene.
	int roomsBegun = 0, roomsWon = 0;

private:
	void Prepare() {
		// Reaches the weapons the party has at this moment; one that it gains later is not
		// switched off.
		for (Weapon* weapon : Party().object->GetAllInChildren<Weapon>()) weapon->object->SetActive(false);
		// The party is named as the listener, while the handlers write into this fixture, which
		// therefore has to be there as long as events are sent.
		EventManager::StartListening(GameConstant::EVENT_KILL_ENEMY, &Party(), [this](EnemyBase* e) { killed.push_back(e); });
		EventManager::StartListening(GameConstant::EVENT_LEVELPART_ACTIVE, &Party(), [this] { roomsBegun++; });
		EventManager::StartListening(GameConstant::EVENT_LEVELPART_CLEAR, &Party(), [this] { roomsWon++; });
	}
};
