#include <cmath>

#include "bench/Frames.h"
#include "engine/app/App.h"
#include "game/actors/PlayerContainer.h"
#include "game/actors/QuibPlayer.h"
#include "game/core/GameManager.h"
#include "game/enemies/EnemyBase.h"
#include "game/enemies/EnemyContainer.h"
#include "game/enemies/spawning/EnemyNewSpawner.h"
#include "game/flow/rooms/LevelPart.h"
#include "game/weapons/shots/BulletBase.h"

namespace {
constexpr int Shots = 300;

/// A player with more fire power than any run gives, who walks in a circle and never falls.
class Hero {
public:
	explicit Hero(World& world) : world_(world) {}

	/// Fills the air up to 300 shots, the enemies' own included. Some are critical, some carry an element.
	void Act() {
		QuibPlayer& slime = *PlayerContainer::Instance()->MasterPlayer;
		slime.MaxHp = slime.CurrentHp = 1'000'000;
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
};
} // namespace

/// One step of the scene samples/crowd without drawing, by all rules of the endless run: 200 enemies of all roles who
/// chase, shoot, burn, freeze, fall and come again, and 300 shots.
static void FightStep(benchmark::State& state) {
	World w({.assets = {"assets"}, .headless = true, .picture = false});
	MakeEngineParts(w);
	w.LoadScene("samples/crowd");
	for (int i = 0; i < 5; i++) w.Frame(0.02f);
	GameManager::Instance()->ChangeGameState(GameState::Playing);
	w.Find<LevelPart>()->ActiveLevelPart();
	w.Find<EnemyNewSpawner>()->Active();
	for (int i = 0; i < 600; i++) w.Frame(0.02f), PlayerContainer::Instance()->MasterPlayer->CurrentHp = 1'000'000;
	Hero hero(w);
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
	state.counters["shots"] = hero.flying;
	state.counters["kills/s"] = (room.KillEnemyCount - kills) / (w.time.now - began);
	if (w.errorCount || !GameManager::IsPlaying()) state.SkipWithError("the fight went wrong");
}
BENCHMARK(FightStep)->Unit(benchmark::kMillisecond)->Iterations(3000);
