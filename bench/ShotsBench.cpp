#include "bench/Frames.h"
#include "engine/app/App.h"
#include "game/actors/PlayerContainer.h"
#include "game/actors/QuibPlayer.h"
#include "game/enemies/EnemyBase.h"
#include "game/enemies/EnemyContainer.h"
#include "game/weapons/shots/BulletBase.h"

namespace {
constexpr double Target = 0.5; // ms that 300 shots may add to a step
constexpr int StrawMen = 40;

/// Keeps so many of the rifle's shots in the air, all over the southern half of the firing range.
class Barrage : public Component {
	COMPONENT(Barrage, Component)

public:
	int wanted = 0, flying = 0, hits = 0;

private:
	void OnUpdate(float) override {
		for (; flying < wanted; flying++) {
			Pose from{
			    {world->random.Range(-15, 15), 0.7f, world->random.Range(-9, 4)}, Euler({0, world->random.Range(0, 360), 0})};
			BulletData data{.attacker = PlayerContainer::Instance()->MasterPlayer.Get(), .damage = 1};
			BulletBase* shot = BulletBase::Launch("Prefabs/Weapon/Bullet/Bullet_Rifle", from, true, data);
			shot->OnHitCallBack = [self = Ref(this)](Vec3) { self->hits++; };
			shot->OnFlightEnd = [self = Ref(this)] {
				if (self) self->flying--;
			};
		}
	}
};
REGISTER_COMPONENT(Barrage)

double MedianStep(World& w) {
	std::vector<double> steps;
	for (int i = 0; i < 500; i++) steps.push_back(Milliseconds([&] { w.Frame(0.02f); }));
	std::ranges::sort(steps);
	return steps[steps.size() / 2];
}
} // namespace

/// A step with 300 shots among walls and 47 straw men, with all that follows from a hit: damage, numbers, sparks, and
/// a new shot from the pool. "shots" is what they add to the same scene without them.
static void ShotsStep(benchmark::State& state) {
	World w({.assets = {AssetsFolder()}, .headless = true, .picture = false});
	MakeEngineParts(w);
	w.LoadScene("samples/range");
	for (int i = 0; i < 100; i++) w.Frame(0.02f);
	for (int i = 0; i < StrawMen; i++)
		EnemyContainer::Instance()->AddRebornEnemy(
		    "Prefabs/Samples/RangeDummy", {float(i % 10) * 3 - 14, 0, float(i / 10) * 3 - 7});
	double idle = MedianStep(w);
	auto* barrage = w.Create("Barrage")->AddComponent<Barrage>();
	barrage->wanted = 300;
	MedianStep(w); // fills the pools
	if (w.errorCount) return state.SkipWithError("the scene has errors");

	barrage->hits = 0;
	int64_t first = w.time.frame;
	MeasureFrames(state, w, 0.02f);
	state.counters["hits a step"] = barrage->hits / double(w.time.frame - first);
	state.counters["shots"] = state.counters["median"] - idle;
	state.counters["target"] = Target;
}
BENCHMARK(ShotsStep)->Unit(benchmark::kMillisecond)->Iterations(2000);
