/*
 * Tests small helpers for particle effects and for the layout of rows, with prefabs written in the
 * test instead of the game's. Trinkets holds the prefabs and a world without a picture; a test
 * makes objects from them, plays some frames and reads the places of particles or cells.
 */
#include <gtest/gtest.h>

#include "engine/render/Particles.h"
#include "game/effects/Rows.h"
#include "tests/Content.h"

namespace {
// The base class is built before the member world, so the files exist by the time the world opens
// their folder, and they go only after it.
class Trinkets : Content {
public:
	Trinkets()
	    : Content{{"Disc.json", R"({"ParticleEffect": {}, "ParticleEmissionControl": {}})"},
	          {"Twins.json", R"({"ParticleEffect": {"rate": 50}, "ParticleSystemRandomSeed": {},
				"children": {"Glow": {"ParticleEffect": {"rate": 50}}}})"},
	          {"Pull.json",
	              R"({"scale": 2, "ParticleEffect": {"bursts": [{"count": 1}], "life": [9, 9], "speed": [0, 0], "extent": 0},
				"ParticleSystemTarget": {"Target": "Goal", "SpeedSmoothness": 3}, "children": {"Goal": {"position": [5, 0, 0]}}})"}},
	      world({.assets = {Folder()}, .headless = true, .picture = false}) {}
	ParticleEffect& Make(const char* path) { return *world.Instantiate(path)->GetComponent<ParticleEffect>(); }
	void Play(float seconds, float rate = 60) {
		// Rounds to whole frames: 0.02 s at 60 per second is 1.2 and gives one frame.
		for (int frames = int(seconds * rate + 0.5f); frames > 0; frames--) world.Frame(1 / rate);
	}
	World world;
};
} // namespace

TEST(ParticleHelpers, AnEmitterIsSizedByItsScale) {
	Trinkets t;
	// The most particles grow with the area: 26 at scale 1, 26 * 2 * 2 = 104 at 2, and 26 * 0.2 *
	// 0.2 = 1.04, cut to 1, at 0.2. The rate is compared without its fraction, so 2 and 10 still
	// fit a factor of four.
	for (auto [scale, most, rate] : {std::tuple{1.0f, 26, 2}, {2.0f, 104, 10}, {0.2f, 1, 0}}) {
		ParticleEffect& disc = t.Make("Disc");
		disc.object->SetLocalScale(Vec3(scale));
		t.Play(0.02f);
		EXPECT_EQ(std::pair(disc.most, int(disc.rate)), std::pair(most, rate));
	}
}

TEST(ParticleHelpers, TheEmittersOfOneEffectShareTheirChance) {
	Trinkets t;
	ParticleEffect &one = t.Make("Twins"), &other = t.Make("Twins");
	// At 50 particles a second about ten exist by now, enough for at(3).
	t.Play(0.2f);
	Vec3 place = one.Particles().at(3).place;
	EXPECT_EQ(one.object->Find("Glow")->GetComponent<ParticleEffect>()->Particles().at(3).place, place);
	EXPECT_NE(other.Particles().at(3).place, place);
}

TEST(ParticleHelpers, ParticlesReachTheirTargetAlikeInAnySpaceAndAtAnyRate) {
	for (auto [local, rate] : {std::pair{false, 60.0f}, {true, 144.0f}}) {
		Trinkets t;
		ParticleEffect& effect = t.Make("Pull");
		effect.local = local;
		// The goal stands at 5 inside an effect of scale 2, so at 10 in the world. Local places
		// are doubled to compare them in the same measure.
		auto x = [&] { return effect.Particles().at(0).place.x * (effect.local ? 2 : 1); };
		t.Play(0.5f, rate);
		EXPECT_NEAR(x(), 6, 0.5f);
		t.Play(0.55f, rate);
		EXPECT_NEAR(x(), 10, 1e-3f);
	}
}

TEST(Rows, CellsGoFromTheMiddleOutwardsAndStandsColumnByColumn) {
	Trinkets t;
	SceneObject* group = t.world.Create("Group");
	for (int cells : {3, 4}) {
		SceneObject* line = t.world.Create("Line", group)->AddComponent<LayoutLine>()->object;
		while (cells-- > 0) t.world.Create("Cell", line)->AddComponent<Cell>();
	}
	auto places = [&] {
		std::vector<Vec2> all;
		for (Cell* cell : group->GetAllInChildren<Cell>())
			all.push_back({cell->object->Position().x, cell->object->Position().z});
		return all;
	};
	group->AddComponent<LayoutGroup>()->ApplyOffset();
	// Cells are 0.5 apart and alternate about the middle: an odd line begins at 0, an even one at
	// 0.25. The second line lies 0.5 further back.
	EXPECT_EQ(
	    places(), (std::vector<Vec2>{{0, 0}, {0.5, 0}, {-0.5, 0}, {0.25, -0.5}, {-0.25, -0.5}, {0.75, -0.5}, {-0.75, -0.5}}));
	auto* stands = group->Children()[0]->AddComponent<StandGroup>();
	// Two places deep, so the second cell goes behind the first and the third opens the next
	// column.
	stands->gridZ = 2;
	stands->ApplyOffset();
	EXPECT_EQ(std::pair(places()[1], places()[2]), std::pair(Vec2(0, -0.5), Vec2(0.5, 0)));
}
