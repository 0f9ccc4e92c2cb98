/*
 * General game helpers are tried one group at a time: click limits, delayed actions, random
 * choice, splitting, number texts, labels, object search and vibration. They are free functions
 * that work on the current World, so a test creates one first even where it never uses the
 * variable again. Time passes only through Frame, and results that depend on chance are checked by
 * their limits over many draws.
 */
#include "game/core/util/TavroUtils.h"

#include <gtest/gtest.h>

#include <numeric>

#include "engine/ui/Graphic.h"
#include "game/core/util/VTUtils.h"
#include "tests/Content.h"
#include "tests/Device.h"

using namespace TavroUtils;

TEST(TavroUtils, ClicksCountOnceInAWhile) {
	World w({});
	w.time.scale = 0; // real time counts
	EXPECT_TRUE(CanClick("a", 0.5f));
	EXPECT_FALSE(CanClick("a", 0.5f));
	EXPECT_TRUE(CanClick("b", 0));
	// Even with an interval of 0, a key counts only once within the same frame.
	EXPECT_FALSE(CanClick("b", 0));
	for (int i = 0; i < 4; i++) w.Frame(0.1f);
	EXPECT_FALSE(CanClick("a", 0.5f));
	for (int i = 0; i < 2; i++) w.Frame(0.1f);
	EXPECT_TRUE(CanClick("a", 0.5f)); // the refused click changed nothing
}

TEST(TavroUtils, DelayedActionsFollowTheirClock) {
	World w({});
	std::string log;
	TimePause();
	DelayAction([&] { log += "game "; }, 1);
	DelayActionNoScale([&] { log += "real "; }, 1);
	// These 1.2 s are real time only. The game's clock stands still, so its action still has the
	// full second to wait after the scale is reset.
	for (int i = 0; i < 12; i++) w.Frame(0.1f);
	EXPECT_EQ(log, "real ");
	ResetTimeScale();
	for (int i = 0; i < 12; i++) w.Frame(0.1f);
	EXPECT_EQ(log, "real game ");
}

TEST(TavroUtils, Chance) {
	World w({});
	std::set<int> seen, used;
	for (int i = 0; i < 100; i++) seen.insert(RandomInt(0, 2));
	// Both ends can be drawn.
	EXPECT_EQ(seen, (std::set{0, 1, 2}));
	EXPECT_EQ(RandomList(std::vector<int>{}), 0);
	for (int i = 0; i < 50; i++) {
		EXPECT_EQ(RandomListNotRepeat(std::vector{1, 2}, 1), 2);
		EXPECT_FALSE(RandomRoll(0));
		EXPECT_TRUE(RandomRoll(1.5f));
		EXPECT_EQ(RandomOnSphere(3, true).y, 0);
		EXPECT_LE(glm::length(GetRandomOffset(2, false)), 2.0001f);
	}
	// With nothing else to choose from, the excluded value is returned after all.
	EXPECT_EQ(RandomListNotRepeat(std::vector{7}, 7), 7);
	std::vector list{10, 20, 30};
	for (int round = 0; round < 5; round++) { // each one once, then anew
		seen.clear();
		// The set remembers what was drawn between calls, and once all three are used up the
		// choice starts over.
		for (int i = 0; i < 3; i++) seen.insert(RandomListNotRepeat(list, used));
		EXPECT_EQ(seen, (std::set{10, 20, 30}));
	}
}

TEST(TavroUtils, SplitsTotals) {
	World w({});
	struct {
		int n, m;
		std::vector<int> parts;
	} cases[] = {{10, 4, {3, 3, 2, 2}}, {7, 3, {3, 2, 2}}, {3, 10, {1, 1, 1}}, {0, 5, {}}, {5, 0, {}}, {-3, 2, {}}};
	// 10 in 4 is 2 each with 2 left over, which go to the first parts: 3, 3, 2, 2. Parts are never
	// 0, so 3 in 10 gives only three, and a total or count of 0 or less gives none.
	for (auto& c : cases) EXPECT_EQ(EvenSplit(c.n, c.m), c.parts) << c.n << " in " << c.m;
	for (int i = 0; i < 200; i++) {
		int n = RandomInt(1, 12), m = RandomInt(1, 12);
		std::vector<int> parts = RandomSplit(n, m);
		// Each part gets at least 1, so there can't be more parts than the total. Drawing from 1
		// up also keeps the list from being empty, which min_element below relies on.
		EXPECT_EQ(int(parts.size()), std::min(n, m));
		EXPECT_EQ(std::accumulate(parts.begin(), parts.end(), 0), n);
		EXPECT_GE(*std::min_element(parts.begin(), parts.end()), 1);
	}
}

TEST(TavroUtils, NumbersAndAngles) {
	struct {
		int number, decimals;
		const char* text;
	} cases[] = {{999, 2, "999"}, {1000, 0, "1K"}, {1234, 2, "1.23K"}, {999999, 1, "1000.0K"}, {1500000, 1, "1.5M"},
	    {2500000, 3, "2.50M"}, {-5000, 1, "-5000"}};
	// The unit is chosen before rounding, so 999999 becomes "1000.0K" and not "1.0M". Negative
	// numbers aren't shortened.
	for (auto& c : cases) EXPECT_EQ(GetNumberString(c.number, c.decimals), c.text);
	EXPECT_EQ(Vector2ToAngle({1, 0}), 0);
	// Angles grow clockwise, so straight up is -90.
	EXPECT_FLOAT_EQ(Vector2ToAngle({0, 1}), -90);
	EXPECT_FLOAT_EQ(Vector2ToAngle({0, -1}), 90);
	EXPECT_EQ(Vector2ToAngle({-1, 0}), 180);
	EXPECT_EQ(AngleTo180Angle(540), 180);
	EXPECT_EQ(AngleTo180Angle(-190), 170);
	// The result isn't held within the target range: 15 is 1.5 times the way from 0 to 10, and so
	// 250.
	EXPECT_EQ(Remap(15, 0, 10, 100, 200), 250);
}

TEST(TavroUtils, LabelsGetTheirTexts) {
	Content content{{"texts/all.txt", "@Shop:Title | Goo/nshop | 粘液店\n"}};
	World w(content.Options());
	SceneObject* panel = w.Create("panel");
	Text* title = w.Create("@Shop:Title", panel)->AddComponent<Text>();
	Text* plain = w.Create("Plain", panel)->AddComponent<Text>();
	plain->text = "as it was";
	title->object->SetActive(false);
	AutoSetLabel(*panel);
	// The object's name is the key of the text. Spaces around the bars are dropped, "/n" becomes a
	// line break, and an inactive label is filled too.
	EXPECT_EQ(title->text, "Goo\nshop");
	EXPECT_EQ(plain->text, "as it was");
}

TEST(TavroUtils, FindsAndMakesObjects) {
	Content content{{"Tree.json", R"({"position": [1, 2, 3], "children": {
		"A": {"children": {"Tree": {}, "Near": {}, "A2": {"children": {"Deep": {}}}}},
		"B": {"children": {"Deep": {}}}, "Near": {}}})"}};
	World w(content.Options());
	SceneObject* tree = InstantiatePrefab("Tree");
	// Direct children are looked at first, so this isn't Tree/A/Near. After that each child is
	// searched to its end before the next, which is why the deeper Deep under A is found before
	// the one under B.
	EXPECT_EQ(FindGameObject(tree, "Near")->Path(), "Tree/Near");
	EXPECT_EQ(FindGameObject(tree, "Deep")->Path(), "Tree/A/A2/Deep");
	EXPECT_EQ(FindGameObject("Tree", "Tree")->Path(), "Tree/A/Tree");
	EXPECT_FALSE(FindGameObjectByName(tree, "Deep"));
	SceneObject *sleeping = w.Create("Twin"), *awake = w.Create("Twin");
	w.Create("Leaf", sleeping);
	SceneObject* leaf = w.Create("Leaf", awake);
	sleeping->SetActive(false);
	// The sleeping twin was made first, but the search by name starts from the active one.
	EXPECT_EQ(FindGameObject("Twin", "Leaf"), leaf);

	tree->SetLayer(31);
	SceneObject* second = AddChild(*tree, *InstantiatePrefab("Tree", {{9, 9, 9}}, nullptr), true);
	// With true, the child moves from 9, 9, 9 to its parent's place and takes its layer, but its
	// own children keep theirs.
	EXPECT_EQ(second->Position(), Vec3(1, 2, 3));
	// The mask is unsigned because bit 31 is the sign bit of an int.
	EXPECT_TRUE(IsInLayerMask(*second, 1u << 31));
	EXPECT_EQ(second->Find("A")->Layer(), 0);
	EXPECT_EQ(VTUtils::Instantiate("Tree", tree, VTUtils::LocalPlace{{1, 0, 0}})->Position(), Vec3(2, 2, 3));
	EXPECT_FALSE(InstantiatePrefab("Bush"));
	// The whole list is compared, so this also shows that none of the steps above reported an
	// error.
	EXPECT_EQ(w.errors, std::vector<std::string>{"预制件不存在.请检查:Bush"});
}

TEST(TavroUtils, PatternsOfVibrationShareTheirPulses) {
	World w({.headless = true});
	std::string pulses;
	AnswerTheGame([&](const std::string& method, auto& arguments) {
		// The first argument is the strength, 0 to 2, and picks the letter.
		if (method == "TapticImpact") pulses += "LMH"[std::get<int>(arguments[0])];
		return NativePort::Value();
	});
	auto play = [&](int frames) {
		while (frames--) w.Frame(1 / 60.0f);
	};
	SuccessTaptic();
	// Six frames are a tenth of a second, so the second pattern starts close behind the first. The
	// failure comes a full second later, and the string keeps all pulses in the order they
	// arrived.
	play(6);
	SuccessTaptic();
	play(60);
	FailTaptic();
	play(60);
	EXPECT_EQ(pulses, "MMHHLL");
}
