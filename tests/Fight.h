#pragma once
#include <gtest/gtest.h>

#include "engine/app/App.h"
#include "game/actors/PlayerContainer.h"
#include "game/actors/QuibPlayer.h"
#include "game/actors/companions/HostageSlime.h"
#include "game/core/GameManager.h"
#include "game/data/GameData.h"
#include "game/enemies/EnemyBase.h"
#include "game/enemies/EnemyContainer.h"
#include "game/flow/rooms/LevelPart.h"
#include "game/run/rules/PlayerGameState.h"
#include "tests/Content.h"

/// The game's own slime in the middle of an empty, running room of 60 x 60 m. A test may add content of its own or put
/// it in place of the game's. Any error message that is left at the end fails it.
class Fight {
	Content yard_{{"scenes/Yard.json", R"({
		"Events": {"EventManager": {}},
		"Common": {"from": "Prefabs/Scene/Common"},
		"Party": {"from": "Prefabs/Scene/Party"},
		"Room": {"LevelPart": {}, "children": {
			"Floor": {"NavFloor": {"layers": ["Ground", "Wall"]}, "children": {
				"Ground": {"layer": "Ground", "position": [0, -0.5, 0], "BoxCollider": {"size": [60, 1, 60]}}}},
			"Walls": {"LogicWallControl": {}},
			"Enemies": {"EnemyContainer": {"needKillEnemyCount": 9999}, "children": {
				"Armed": {"//": "Keeps the room from being won.", "EnemyNewSpawnerTrigger": {}}}}}}})"},
	    {"Prefabs/AllItem/Enemy/Enemy_Dummy.json", R"({"from": "Prefabs/AllItem/Enemy/Enemy_SwordMan", "children": {"Actor": {
		"PropHolder": {"customProp": "Config/RoleProp/RoleProp_Exhibit"}, "Body": {"kinematic": true},
		"EnemyMeleeSoldier": {"patrolStyle": "Stay", "CanHitBack": false}}}})"}};
	Content own_, more_;

public:
	using Files = std::initializer_list<std::pair<const char*, const char*>>;
	/// `more` is for a fixture that builds on another one's files.
	explicit Fight(Files files = {}, Files more = {}) : own_(files), more_(more), world(Options()) {
		MakeEngineParts(world);
		GameData::SetCurrentGameType(GameConstant::GameType::EndlessStage);
		world.LoadScene("Yard");
		Play(0.1f);
		TheRun().SkinDamageBonus = 0; // round numbers
		GameManager::Instance()->ChangeGameState(GameState::Playing);
		world.Find<LevelPart>()->ActiveLevelPart();
		Play(1.1f);
	}
	~Fight() { EXPECT_EQ(world.errors, std::vector<std::string>()); }

	/// Seconds of real time, at so many frames a second.
	void Play(float seconds, float rate = 60) {
		for (int frames = int(seconds * rate + 0.5f); frames > 0; frames--) world.Frame(1 / rate);
	}
	/// False when it hasn't come true in that time.
	bool PlayUntil(const std::function<bool()>& done, float seconds = 10) {
		for (int frames = int(seconds * 60); frames > 0 && !done(); frames--) world.Frame(1 / 60.0f);
		return done();
	}
	/// An enemy joins the room: "SoldierGun".
	EnemyBase& Add(const std::string& role, Vec3 at) {
		SceneObject* root = world.Instantiate("Prefabs/AllItem/Enemy/Enemy_" + role, {Room().object, Pose{at}});
		EnemyBase& enemy = *root->GetInChildren<EnemyBase>();
		enemy.OnActive();
		return enemy;
	}
	/// One that stays where it is put, never strikes and has 10000 hit points.
	EnemyBase& AddDummy(Vec3 at) {
		EnemyBase& dummy = Add("Dummy", at);
		dummy.SetEnabled(false);
		dummy.CurrentHp = 10000;
		return dummy;
	}
	/// A rescued slime without a weapon, at the player's feet.
	HostageSlime& AddFollower() {
		Vec3 at = Player().object->Position();
		return *SceneObject::As<HostageSlime>(HostageBase::LoadFollowHostage(HostageBase::HostageType::normal, at, 1));
	}

	PlayerContainer& Party() { return *PlayerContainer::Instance(); }
	QuibPlayer& Slime() { return *Party().MasterPlayer; }
	/// Whichever body the player steers.
	PlayerBase& Player() { return *Party().ControlledPlayerBase; }
	EnemyContainer& Room() { return *EnemyContainer::Instance(); }

	World world;

private:
	World::Options Options() const {
		World::Options options;
		options.assets = {AssetsFolder(), yard_.Folder(), own_.Folder(), more_.Folder()};
		options.headless = true;
		options.picture = false;
		options.uptime = [this] { return 1000 + world.time.realNow; };
		return options;
	}
};
