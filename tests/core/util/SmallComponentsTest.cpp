/*
 * Components are loaded from small JSON scenes and watched while frames run. Content supplies the
 * scene files and the World options, Instantiate builds the objects, and the tests then read
 * component fields or collect callbacks in a string. The pointer test also needs the engine parts
 * and a scripted player, which feeds it the drag and the click.
 */
#include "game/core/util/SmallComponents.h"

#include <gtest/gtest.h>

#include "engine/app/App.h"
#include "engine/app/Scenario.h"
#include "engine/physics/Collider.h"
#include "engine/render/Particles.h"
#include "engine/ui/UiSystem.h"
#include "tests/Content.h"

TEST(SmallComponents, ParticlesGrowTogether) {
	Content content{
	    {"All.json", R"({"ParticleStartSizeChange": {"sizeMultiplier": 3}, "children": {"Dust": {"ParticleEffect": {}}}})"},
	    {"Some.json", R"({"ParticleStartSizeChange": {"autoChooseAll": false, "ChooseParticle": ["Fire"]},
			"children": {"Fire": {"ParticleEffect": {}}, "Dust": {"ParticleEffect": {}}}})"}};
	World w(content.Options());
	auto size = [](SceneObject* effect, const char* part) {
		return effect->Find(part)->GetComponent<ParticleEffect>()->sizeFactor;
	};
	EXPECT_EQ(size(w.Instantiate("All"), "Dust"), 3);
	SceneObject* some = w.Instantiate("Some");
	// Adds an empty entry to the chosen particles, which SetMultiplier has to pass over.
	some->GetComponent<ParticleStartSizeChange>()->ChooseParticle.emplace_back();
	some->GetComponent<ParticleStartSizeChange>()->SetMultiplier(2);
	EXPECT_EQ(size(some, "Fire"), 2);
	EXPECT_EQ(size(some, "Dust"), 1);
}

TEST(SmallComponents, AnAnimationCallsOutAndEndsItsObject) {
	Content content{{"Pop.json", R"({"Animator": {"controller": "Popping"}, "AnimationEventCallback": {}})"},
	    {"Popping.json", R"-({"type": "AnimatorController", "start": "Pop", "states": {"Pop": {"length": 1, "events": [
			{"time": 0.1, "call": "AminationEventCallback"}, {"time": 0.2, "call": "AnimationEventCallbackWithName(Bang)"},
			{"time": 0.3, "call": "DestroySelf"}]}}})-"}};
	World w(content.Options());
	// A Ref turns false once its component is gone, so it can still be asked after the object has
	// destroyed itself.
	Ref<AnimationEventCallback> pop = w.Instantiate("Pop")->GetComponent<AnimationEventCallback>();
	std::string heard;
	pop->mAnimationEventCalled.Add([&] { heard += "plain "; });
	pop->onAnimationEventCallbackWithName.Add([&](const std::string& name) { heard += name; });
	// Half a second covers the events at 0.1, 0.2 and 0.3 s but not the whole state of 1 s, so it
	// is the DestroySelf event that removes the object.
	for (int i = 0; i < 5; i++) w.Frame(0.1f);
	EXPECT_EQ(heard, "plain Bang");
	EXPECT_FALSE(pop);
}

TEST(SmallComponents, ADragIsNoClick) {
	Content content{
	    {"Pad.json", R"({"Canvas": {}, "children": {"Pad": {"Rect": {"anchor": "Stretch"}, "Image": {}, "UGUIEvent": {}}}})"},
	    {"play.txt", "drag 100,100 to 400,100 0.2\nclick 100,100\nwait 0.1\n"}};
	World::Options options = content.Options();
	options.headless = true, options.picture = false;
	World w(options);
	MakeEngineParts(w);
	auto* pad = w.Instantiate("Pad")->GetInChildren<UGUIEvent>();
	std::string heard;
	// The name is copied into each callback, since the loop variable is gone by the time the
	// events arrive.
	for (auto [event, name] : {std::pair(&pad->onPointerDown, "down "), {&pad->onBeginDrag, "begin "}, {&pad->onEndDrag, "end "},
	         {&pad->onPointerUp, "up "}, {&pad->onClick, "click "}})
		event->Add([&, name = name](const PointerEvent&) { heard += name; });
	Scenario player(content.Folder() + "/play.txt", "");
	w.Run(player.Play(w));
	while (!w.WantsToQuit()) w.Frame(1 / 60.0f);
	// The drag ends with "up" before "end" and without "click", though it was pressed and released
	// on the same pad.
	EXPECT_EQ(heard, "down begin up end down up click ");
}

TEST(SmallComponents, ABoxFitsAllShapesHoweverTheyStand) {
	Content content{
	    {"Tower.json", R"({"position": [5, 0, 5], "rotation": [0, 90, 0], "scale": [2, 2, 2], "TestTargetAngle": {}, "children": {
		"Base": {"MeshShape": {"shape": "Box", "size": [4, 1, 2]}},
		"Empty": {"children": {"Top": {"position": [0, 3, 0], "MeshShape": {"shape": "Box"}}}}}})"}};
	World w(content.Options());
	SceneObject* tower = w.Instantiate("Tower");
	MeshTool::SpownCollider(*tower);
	// The box is measured in the tower's own space. Base reaches from -0.5 to 0.5 in height and
	// Top from 2.5 to 3.5, which makes a height of 4 around 1.5. Empty has no shape but its child
	// still counts.
	EXPECT_LT(Distance(tower->GetComponent<BoxCollider>()->Size(), Vec3(4, 4, 2)), 1e-4f);
	EXPECT_LT(Distance(tower->GetComponent<BoxCollider>()->Center(), Vec3(0, 1.5f, 0)), 1e-4f);
	// In the world, the scale of 2 makes 4, 4, 2 into 8, 8, 4, and the quarter turn swaps width
	// and depth.
	EXPECT_LT(Distance(MeshTool::ClacBounds(*tower).Size(), Vec3(4, 8, 8)), 1e-4f);

	auto* gauge = tower->GetComponent<TestTargetAngle>();
	gauge->targetTrans = w.Create("North");
	gauge->targetTrans->SetPosition({5, 0, 9});
	w.Frame(0.1f);
	// The target lies straight along z, while the tower is turned 90 degrees away from it.
	EXPECT_NEAR(gauge->angle, -90, 0.01f);
}
