/*
 * Sets up a controlled fight inside a real mode of the game. The constructor adds a yard, a target
 * enemy and an item to the game's assets; Enter loads the mode's scene, waits for the player and
 * an active room, and has SendAllAway clear it and move him to the yard. After that the caller
 * places enemies, picks a body and lets time pass. All waiting goes through PlayUntil, which steps
 * the world by 1/60 s. Farm and Front leave Enter early and get no yard.
 */
#include "tests/play/ProvingGround.h"

#include <cmath>
#include <filesystem>

#include "engine/anim/Animator.h"
#include "engine/app/App.h"
#include "engine/input/Input.h"
#include "engine/render/Camera.h"
#include "engine/ui/Widgets.h"
#include "game/actors/PlayerContainer.h"
#include "game/actors/QuibPlayer.h"
#include "game/core/GameManager.h"
#include "game/data/GameData.h"
#include "game/enemies/EnemyBase.h"
#include "game/enemies/EnemyContainer.h"
#include "game/enemies/PatrolPath.h"
#include "game/enemies/spawning/EnemyNewSpawner.h"
#include "game/farm/MergeControl.h"
#include "game/farm/rules/MergeResCreateSO.h"
#include "game/flow/rooms/LevelPart.h"
#include "game/homebase/defence/MainEnemyContainer.h"
#include "game/input/JoystickControl.h"
#include "game/modes/city/CrazyStageManager.h"
#include "game/modes/rules/PotatoStageControl.h"
#include "game/modes/waves/PotatoManager.h"
#include "game/run/panels/RewardShops.h"
#include "game/weapons/Weapon.h"
#include "tests/play/Autopilot.h"

using namespace GameConstant;

namespace {
constexpr float GroundsPatience = 30; // s
constexpr float Forever = 1e6f; // s
constexpr float Width = 0.8f; // m, of an anvil

World::Options OptionsOf(const Content& content, uint64_t seed) {
	const std::string icons = "/UI/Texture/UITexture/skillshop/item_icon/";
	// The folder has to exist before the copy, and the copy throws when its target is already
	// there, so the content folder must be a fresh one.
	std::filesystem::create_directories(content.Folder() + icons);
	std::filesystem::copy(AssetsFolder() + icons + "icon_Bandage.png", content.Folder() + icons + "icon_Placebo.png");
	World::Options options;
	options.assets = {AssetsFolder(), content.Folder()};
	options.headless = true;
	options.picture = false;
	options.seed = seed;
	return WithClocksOfFrames(options);
}

const char* SceneOf(FightMode mode) {
	// In the order of FightMode's members, as is the table of types in Enter; a new mode needs its
	// place in both.
	static constexpr PerMember<FightMode, const char*> Scenes({SCENE_ENDLESS, SCENE_MAINSTAGE_NEWSCENE, SCENE_POTATO,
	    SCENE_MAINSTAGE, SCENE_CRAZY_STAGE, SCENE_CRAZY_STAGE_OUT, SCENE_CRAZY_STAGE_SIMULATE, SCENE_MAINBASE, SCENE_MERGESCENE});
	return Scenes[mode];
}
} // namespace

// Sorts each hit by its source, lets the base class deal it, and then books the health that is
// really gone.
REGISTER_COMPONENT(Anvil)
void Anvil::TakeDamage(DamageInfo hit) {
	using enum DamageType;
	constexpr DamageType Elements[] = {Fire, Poison, ChainConduct, ChainMelt, ChainPlague};
	bool isElement = std::ranges::count(Elements, hit.damageType) || (hit.attacker && hit.attacker->IsHypnotized);
	// Only a direct hit of an attacker's main weapon counts; a hit without an attacker, or by a
	// hypnotized one, goes to the others.
	bool fromWeapon = hit.attacker && !hit.isSmallWeapon && !hit.isReleaseWeapon && !hit.attacker->IsHypnotized;
	push = hit.hitBackDistance;
	if (hit.damageType == Explosion)
		farFromBlast = std::max(farFromBlast, Distance(Flat(hit.hitPoint), Flat(object->Position())) - Width / 2);
	for (const DamageTag& tag : hit.damageTags)
		if (!fromWeapon && tag.triggerRatio > 0) stickiness += double(tag.triggerRatio), elements++;
	if (float own = float(PlayerContainer::Instance()->CalculateMasterDmg(1)); !fromWeapon && own > 0)
		foreignHits[std::round(1000 * float(hit.dmg) / own) / 1000]++;
	int before = CurrentHp;
	// The base call may lead back into this method. If a hit of 100 sets off another of 30 within
	// it, the inner call books 30, and the outer one sees 130 lost, takes off those 30 and books
	// 100.
	double known = byWeapon + byOthers; // what it sets off is counted by itself
	EnemyMeleeSoldier::TakeDamage(std::move(hit));
	// The maximum keeps health gained during the call from being booked as negative damage. The
	// hit has been moved from by now, so whatever is needed of it was worked out above.
	double lost = std::max(0.0, before - CurrentHp - (byWeapon + byOthers - known));
	(fromWeapon ? byWeapon : byOthers) += lost;
	if (isElement && !fromWeapon) byElements += lost;
}

// content_ is declared before world, so its files exist when the world is given their folder. The
// ground box is 1 m high around y = -0.5, which puts its top at y = 0, the height of Middle.
ProvingGround::ProvingGround(uint64_t seed)
    : content_{{"Prefabs/Gauge/Yard.json", R"({
		"NavFloor": {"layers": ["Ground", "Wall"]},
		"children": {
			"Ground": {"layer": "Ground", "position": [0, -0.5, 0], "BoxCollider": {"size": [60, 1, 60]}},
			"Armed": {"//": "Keeps the room from being won.", "EnemyNewSpawnerTrigger": {}}}})"},
          {"Prefabs/AllItem/Enemy/Enemy_Anvil.json", R"({"from": "Prefabs/AllItem/Enemy/Enemy_SwordMan", "children": {"Actor": {
		"PropHolder": {"customProp": "Config/RoleProp/RoleProp_Exhibit"}, "Body": {"kinematic": true},
		"EnemyMeleeSoldier": null, "Anvil": {"roleType": "SwordMan", "scaleModelTrans": "./Model", "mAnimator": ".",
			"patrolStyle": "Stay", "CanHitBack": false}}}})"},
          {"Config/Item/Placebo.json", R"({"type": "ItemDataSO", "tier": "Common", "tags": ["Damage"], "price": 100, "limit": 1,
		"effects": [{"effectType": "Fresh", "effectValue": 1}]})"}},
      world(OptionsOf(content_, seed)) {
	MakeEngineParts(world);
}

PlayerContainer& ProvingGround::Party() { return *PlayerContainer::Instance(); }
QuibPlayer& ProvingGround::Slime() { return *Party().MasterPlayer; }
PlayerBase& ProvingGround::Hero() { return *Party().ControlledPlayerBase; }
EnemyContainer& ProvingGround::Room() { return *EnemyContainer::Instance(); }

void ProvingGround::Play(float seconds) {
	// The end is fixed once, in game time, and the small margin saves an extra frame when sums of
	// 1/60 fall just short. The limit counts real time, so a paused game can't hold the caller
	// forever.
	PlayUntil([&, end = world.time.now + double(seconds) - 1e-4] { return world.time.now >= end; }, seconds + GroundsPatience);
}
bool ProvingGround::PlayUntil(const std::function<bool()>& done, float seconds) {
	// The condition is asked before each frame and once more for the result, so one with side
	// effects must bear an extra call.
	for (double end = world.time.realNow + double(seconds); world.time.realNow < end && !done();) world.Frame(1 / 60.0f);
	return done();
}

// ---- Coming to the fight

bool ProvingGround::Enter(FightMode mode) {
	if (mode == FightMode::Farm) { // he has had its lessons
		for (const char* lesson :
		    {Process_FinishLearnMerge, Process_FinishCollectPoop, Process_FinishGetEgg, Process_FinishCollectEgg})
			GameData::Instance()->FinishGameProcess(lesson);
		MergeResCreateSO::Instance()->createIntervalTimeRange = {Forever, Forever};
	}
	using enum GameType;
	static constexpr PerMember<FightMode, GameType> Types(
	    {EndlessStage, MainStageNew, Potato, MainStage, CrazyStage, CrazyStage, CrazyStage, None, Merge});
	GameData::SetCurrentGameType(Types[mode]); // as who leaves his home does
	world.LoadScene(SceneOf(mode));
	// Nothing is cleared here or on the front: the scene runs as it is, with one second to settle.
	if (mode == FightMode::Farm) return PlayUntil([&] { return world.Find<MergeControl>(); }) && (Play(1), true);
	if (mode == FightMode::Front) return PlayUntil([] { return MainEnemyContainer::Instance(); }) && (Play(1), true);
	auto isThere = [&] {
		auto* party = PlayerContainer::Instance();
		return world.ActiveScene() == SceneOf(mode) && party && party->ControlledPlayerBase && !GameManager::IsStageLoading() &&
		    !party->ControlledPlayerBase->IsScaleHide && world.Find<LevelPart>();
	};
	if (!PlayUntil(isThere, GroundsPatience)) return false;
	GameManager::Instance()->ChangeGameState(GameState::Playing);
	if (mode == FightMode::Chapter) // its first room wakes behind a gate
		for (LevelPart* room : world.FindAll<LevelPart>())
			if (!room->IsRestPart && !room->IsActive && !EnemyContainer::Instance()) room->ActiveLevelPart(), Play(0.3f);
	if (!PlayUntil([&] { return AnswerPanels(), EnemyContainer::Instance() && Room().IsActive; }, GroundsPatience)) return false;
	// Never true on purpose: this plays the whole 2 s and answers panels that open meanwhile.
	PlayUntil([&] { return AnswerPanels(), false; }, 2); // the wing has brought its item by then
	SendAllAway();
	return !GameManager::IsGamePause();
}

/// The city begins with a choice of bodies.
void ProvingGround::AnswerPanels() {
	auto* choice = world.Find<CardChoosePanel>();
	// One click in 40 frames at most, so the panel has time to close before it is asked again.
	if (choice && GameManager::IsGamePause() && world.time.frame % 40 == 0) choice->Cards().front()->button->Click();
}

void ProvingGround::SendAllAway() {
	EnemyContainer& room = Room();
	// No number of kills in a test comes near this, so killing doesn't win the room.
	room.needKillEnemyCount = Plenty;
	SceneObject* yard = world.Instantiate("Prefabs/Gauge/Yard", {room.object, Pose{Middle}});
	room.spawnerTriggers.push_back(yard->GetInChildren<EnemyNewSpawnerTrigger>());
	for (auto* spawner : world.FindAll<EnemyNewSpawner>(true)) spawner->object->SetActive(false);
	PotatoManager::Instance()->IsInBattle = false; // the end of a wave would open its shop
	PotatoManager::Instance()->waveLeftTime = CrazyStageManager::Instance()->StageTime = Forever;
	PotatoStageControl::Instance()->baseDropRate = 0; // a box's shop would stop the fight
	for (int round = 0; round < 2; round++) { // those who are just arriving, too
		// Goes through a copy, since destroying an enemy may change the list itself.
		for (auto& enemy : std::vector(room.aliveEnemyList))
			if (enemy) enemy->DestroyOnly();
		Party().ControlledPlayerTrans()->SetPose({Middle});
		Party().ResetFollowerPos(Middle);
		if (Party().virtualCamera) Party().virtualCamera->Snap();
		Play(1.2f);
	}
}

// ---- The cast

EnemyBase& ProvingGround::Add(const std::string& role, Vec3 at) {
	SceneObject* root = world.Instantiate("Prefabs/AllItem/Enemy/Enemy_" + role, {Room().object, Pose{at}});
	EnemyBase& enemy = *root->GetInChildren<EnemyBase>();
	enemy.CanHitBack = false;
	enemy.InitSpawnEnemy(1, false);
	enemy.SpawnEnemyActive();
	enemy.MaxHp = enemy.CurrentHp = Sturdy; // what takes a share of them is worth no more than in an ordinary fight
	return enemy;
}
// The cast holds because the prefab written by the constructor carries an Anvil component in place
// of the soldier's.
Anvil& ProvingGround::AddAnvil(Vec3 at) { return *SceneObject::As<Anvil>(&Add("Anvil", at)); }

bool ProvingGround::Become(const std::string& role) {
	// Only the free slime takes a body. Who already controls one keeps it, whatever role is named.
	if (!role.empty() && !Party().IsControlled()) {
		// The victim is put on the hero's own spot, so no way has to be walked before swallowing.
		Slime().mCurrentSwallowTarget = &Add(role, Hero().object->Position());
		Slime().Swallow();
		if (!PlayUntil([&] { return Party().SlavePlayer && Party().SlavePlayer->IsControl; })) return false;
		Hero().NeedUpdateAttachDuration = false;
		Play(1);
	}
	// Back to the middle in either case, so measurements start from the same place and direction.
	Hero().object->SetPose({Middle});
	JoystickControl::Instance()->IsAttackPress = !role.empty();
	return true;
}
void ProvingGround::Disarm() {
	for (Weapon* weapon : Hero().object->GetAllInChildren<Weapon>(true)) weapon->IsAutoAttackByWeapon = false;
}

// The world's z becomes the stick's y, and height is dropped: {0, 0, 1} pushes straight ahead.
void ProvingGround::Push(Vec3 way) { world.Get<Input>().PadStick(0, "Left", {way.x, way.z}); }
