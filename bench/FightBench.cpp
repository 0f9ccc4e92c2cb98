#include <cmath>

#include "bench/Frames.h"
#include "engine/app/App.h"
#include "game/actors/PlayerContainer.h"
#include "game/actors/QuibPlayer.h"
#include "game/core/GameManager.h"
#include "game/data/GameData.h"
#include "game/data/WeaponData.h"
#include "game/enemies/EnemyBase.h"
#include "game/enemies/EnemyContainer.h"
#include "game/enemies/spawning/EnemyNewSpawner.h"
#include "game/flow/rooms/LevelPart.h"
#include "game/run/rules/ItemDataControl.h"
#include "game/run/rules/PlayerGameState.h"
#include "game/skills/upgrades/UpgradeSkillBase.h"
#include "game/weapons/shots/BulletBase.h"
#include "game/weapons/small/SmallWeapons.h"

namespace {
constexpr int Shots = 300;
constexpr int ToughEnemyHp = 4000; // or the skills would leave nothing of the crowd
constexpr size_t Companions = 5;

/// A player with more fire power than any run gives, who walks in a circle and never falls.
class Hero {
public:
	/// Enemies get at least `enemyHp` hit points.
	Hero(World& world, int enemyHp) : world_(world), enemyHp_(enemyHp) {}

	/// Fills the air up to 300 shots, the enemies' own included. Some are critical, some carry an element.
	void Act() {
		QuibPlayer& slime = *PlayerContainer::Instance()->MasterPlayer;
		slime.MaxHp = slime.CurrentHp = 1'000'000;
		for (auto& enemy : EnemyContainer::Instance()->aliveEnemyList)
			if (enemy->IsActive && enemy->MaxHp < enemyHp_) enemy->MaxHp = enemy->CurrentHp = enemyHp_;
		Vec3 here = Euler({0, float(world_.time.now) * 20, 0}) * Forward * 11.0f;
		slime.object->SetPosition(here);
		auto all = world_.FindAll<BulletBase>();
		flying = int(std::count_if(all.begin(), all.end(), [](auto* shot) { return shot->IsFlying(); }));
		for (; flying < Shots; flying++) {
			ItemTag element = world_.random.Pick(Elements);
			// From all over the room, as companions and skills shoot: shots from the middle of the crowd would hit at once.
			Vec2 from = world_.random.InDisc() * 22.0f;
			Pose muzzle{{from.x, 0.8f, from.y}, Euler({0, world_.random.Range(0, 360), 0})};
			BulletBase::Launch("Prefabs/Weapon/Bullet/Bullet_Rifle", muzzle, true,
			    {.attacker = &slime,
			        .damage = 3,
			        .startSpeed = 12,
			        .damageType = DamageType::Bullet,
			        .knockBack = 0.1f,
			        .criticalRate = 0.1f,
			        .criticalDamage = 1,
			        .damageTags = {{element, 0.1f}}});
		}
	}
	int flying = 0;

private:
	static constexpr std::array Elements{ItemTag::Thunder, ItemTag::Fire, ItemTag::Ice, ItemTag::Water, ItemTag::Toxin};
	World& world_;
	int enemyHp_;
};

void ArmToTheTeeth() {
	for (const ItemDataSO* card : ItemDataControl::Instance()->itemDataList)
		if (std::ranges::count(card->tags, ItemTag::Upgradeable) || std::ranges::count(card->tags, ItemTag::Upgrade))
			for (int copy = 0; copy < std::max(1, card->limit); copy++) TheRun().AddItem(card);
	GameData::Instance()->AddTempRes(GameConstant::ResType::Gold, 1000);
	for (size_t i = 0; i < Companions; i++)
		TheRun().OnLoadPartner(1, &WeaponDataControl::Instance()->weaponDataList[i], WeaponDataSO::MaxLevel);
}
} // namespace

/// One step of the scene samples/crowd without drawing, by all rules of the endless run: 200 enemies of all roles who
/// chase, shoot, burn, freeze, fall and come again, and 300 shots. `withSkills` adds every card of the eighteen upgrade skills
/// and five armed companions.
static void FightStep(benchmark::State& state, bool withSkills) {
	World w({.assets = {"assets"}, .headless = true, .picture = false});
	MakeEngineParts(w);
	w.LoadScene("samples/crowd");
	for (int i = 0; i < 5; i++) w.Frame(0.02f);
	GameManager::Instance()->ChangeGameState(GameState::Playing);
	w.Find<LevelPart>()->ActiveLevelPart();
	w.Find<EnemyNewSpawner>()->Active();
	for (int i = 0; i < 600; i++) w.Frame(0.02f), PlayerContainer::Instance()->MasterPlayer->CurrentHp = 1'000'000;
	if (withSkills) ArmToTheTeeth();
	Hero hero(w, withSkills ? ToughEnemyHp : 0);
	for (int i = 0; i < 600; i++) hero.Act(), w.Frame(0.02f);

	EnemyContainer& room = *EnemyContainer::Instance();
	double began = w.time.now, enemies = 0, steps = 0;
	int kills = room.KillEnemyCount;
	MeasureFrames(state, w, 0.02f, [&] {
		hero.Act();
		enemies +=
		    double(std::count_if(room.aliveEnemyList.begin(), room.aliveEnemyList.end(), [](auto& e) { return e->IsActive; }));
		steps++;
	});
	state.counters["enemies"] = enemies / steps;
	state.counters["skills"] = double(w.FindAll<UpgradeSkill>().size());
	state.counters["companions"] = TheRun().GetHostageSlimeCount();
	state.counters["shots"] = hero.flying;
	state.counters["kills/s"] = (room.KillEnemyCount - kills) / (w.time.now - began);
	if (w.errorCount || !GameManager::IsPlaying()) state.SkipWithError("the fight went wrong");
}
BENCHMARK_CAPTURE(FightStep, plain, false)->Unit(benchmark::kMillisecond)->Iterations(3000);
BENCHMARK_CAPTURE(FightStep, withSkills, true)->Unit(benchmark::kMillisecond)->Iterations(3000);
