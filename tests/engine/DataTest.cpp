/*
 * Writes small JSON files into a Content folder, loads them as templates, scenes and tuning
 * through a World, and compares the resulting objects and error messages with what the files say.
 * The guard components and TestTuning offer fields of many kinds to fill: enumerations,
 * references, lists, dictionaries and calls. TestSave goes the other way too, from record to text
 * and back without a World. The last tests look at the enumeration tables and the number reader by
 * themselves.
 */
#include <gtest/gtest.h>

#include "engine/app/Check.h"
#include "engine/core/NumberIn.h"
#include "tests/Content.h"

// How data describes objects, and what happens when it is wrong.

namespace {
// The values are 0, 5 and 6. The gap matters: 3 must be refused as a mood, and Sleepy is written
// as 6.
ENUM(Mood, Calm, Angry = 5, Sleepy)

struct Wave {
	int count = 3;
	float pause = 1.5f; // s
	// References inside a list inside another list's element; they too have to point into the new
	// copy, not into the template.
	std::vector<Ref<SceneObject>> gates;
	FIELDS(count, pause, gates)
};

// Abstract because of Rank, yet registered: data that asks for it by name must get a message,
// while TestGuard inherits its fields and operations.
class TestGuardBase : public Component {
	COMPONENT(TestGuardBase, Component)

public:
	float speed = 90;
	std::string heard;
	// Each call leaves its word and a space, so the tests can compare order and number of calls as
	// one text.
	void Hear(const std::string& what) { heard += what + " "; }
	virtual int Rank() const = 0;
	// Takes a whole number. Invoke(4.0) is heard here as "4 ", and the argument "two" in a scene
	// is refused.
	void Count(int n) { heard += std::to_string(n) + " "; }
	FIELDS(speed)
	OPERATIONS(Hear, Count)
};

REGISTER_COMPONENT(TestGuardBase)

class TestGuard : public TestGuardBase {
	COMPONENT(TestGuard, TestGuardBase)

public:
	Mood mood = Mood::Calm;
	// Data gives the path of an object, and the reference ends at that object's TestGuard. An
	// object without one, such as "Plain", is a fault.
	Ref<TestGuard> friendly;
	Ref<SceneObject> home;
	std::vector<Wave> waves;
	std::map<std::string, Ref<SceneObject>> doors;
	Calls onAlarm;
	Color color;
	LayerSet enemies;
	Asset<Template> shot;
	int Rank() const override { return 1; }
	void Wake() { heard += "awake "; }
	void Feel(Mood now) { mood = now; }
	FIELDS(mood, friendly, home, waves, doors, onAlarm, color, enemies, shot)
	OPERATIONS(Wake, Feel)
};
REGISTER_COMPONENT(TestGuard)

class TestTuning : public DataAsset {
	DATA_ASSET(TestTuning, DataAsset)

public:
	int lives = 3;
	std::vector<Wave> waves;
	FIELDS(lives, waves)
};
REGISTER_DATA_ASSET(TestTuning)

struct TestSave {
	std::string name = "\"slime\" 史莱姆";
	// Written as 0.1, not as the longer digits of the nearest double, and the whole 5 keeps its
	// ".0".
	float share = 0.1f, whole = 5;
	double exact = 1.0 / 3;
	// This is 2^53 + 1, which a double can't hold. It survives only if it is never passed through
	// one.
	long long big = 9007199254740993;
	Mood mood = Mood::Sleepy;
	// As a key the mood is written by name, "Angry", whereas the field above is written as a
	// number.
	std::map<Mood, std::vector<Int2>> places{{Mood::Angry, {{1, 2}}}};
	bool open = true;
	FIELDS(name, share, whole, exact, big, mood, places, open)
};
} // namespace

TEST(DataFiles, ATemplateIsAsItsFileSays) {
	Content content{
	    {"Prefabs/Guard.json", R"~({
			"position": [0, 1, 0], "scale": 2,
			"TestGuard": {"speed": 30, "mood": "Angry", "friendly": "Arm/Mate", "home": ".", "color": "#ff0000", "shot": "prefabs/shot",
				"waves": [{"count": 7}, {"pause": 0.5, "gates": ["Arm", "./Arm/Mate"]}], "doors": {"left": "Arm"},
				"onAlarm": [":Wake", ":Feel(Sleepy)", "Arm/Mate:Hear(help)", "Arm/Mate:TestGuard.Count"]},
			"children": {"Arm": {"active": false, "children": {"Mate": {"TestGuard": {}}}}}
		})~"},
	    {"Prefabs/Chief.json", R"({"from": "Prefabs/Guard", "TestGuard": {"speed": 60, "enabled": false},
			"children": {"Arm": {"active": true, "children": {"Mate": null, "Hat": {"from": "Prefabs/Shot"}}}, "Hat#2": {}, "Hat#3": {}}})"},
	    {"Prefabs/Shot.json", "{}"},
	    {"scenes/Yard.json",
	        R"({"A": {"from": "Prefabs/Guard", "TestGuard": {"friendly": "B/Arm/Mate"}}, "B": {"from": "Prefabs/Guard"}})"},
	};
	World w(content.Options());
	SceneObject* o = w.Instantiate("prefabs/GUARD"); // in any case
	auto* guard = o->GetComponent<TestGuard>();
	SceneObject *arm = o->Find("Arm"), *mate = o->Find("Arm/Mate");
	EXPECT_EQ(o->Position(), Vec3(0, 1, 0));
	EXPECT_EQ(o->LocalScale(), Vec3(2));
	EXPECT_EQ(guard->speed, 30);
	EXPECT_EQ(guard->mood, Mood::Angry);
	EXPECT_EQ(guard->color, (Color{1, 0, 0, 1}));
	EXPECT_EQ(guard->friendly->object, mate);
	EXPECT_EQ(guard->home, o);
	EXPECT_EQ(guard->doors["left"], arm) << "references inside a dictionary point into the copy too";
	ASSERT_EQ(guard->waves.size(), 2u);
	EXPECT_EQ(guard->waves[0].count, 7);
	EXPECT_EQ(guard->waves[1].gates[1], mate);
	EXPECT_FALSE(arm->IsActive());
	// The data says "prefabs/shot"; the name follows the spelling of the file.
	EXPECT_EQ(guard->shot->Original()->Name(), "Shot");
	// Wake and Feel(Sleepy) go to the guard itself, as their paths are empty. Hear gets its fixed
	// "help". Count states no argument and so receives the 4 given here, which leaves "help 4 "
	// with the mate.
	guard->onAlarm.Invoke(4.0);
	EXPECT_EQ(guard->heard, "awake ");
	EXPECT_EQ(guard->mood, Mood::Sleepy);
	EXPECT_EQ(mate->GetComponent<TestGuard>()->heard, "help 4 ");

	SceneObject* chief = w.Instantiate("Prefabs/Chief");
	EXPECT_EQ(chief->GetComponent<TestGuard>()->speed, 60);
	EXPECT_EQ(chief->GetComponent<TestGuard>()->waves.size(), 2u) << "a variant changes only what it states";
	EXPECT_FALSE(chief->GetComponent<TestGuard>()->IsEnabled());
	EXPECT_EQ(chief->Find("Arm/Mate"), nullptr);
	EXPECT_NE(chief->Find("Arm/Hat"), nullptr);
	// Arm is inherited, Hat#2 and Hat#3 are added. Mate was taken away with null, and the third
	// Hat sits below Arm, so neither counts here.
	EXPECT_EQ(chief->Children().size(), 3u);

	w.LoadScene("Yard");
	w.Frame(0.01f);
	// A stands before B in the file, so its reference can be resolved only once B exists too.
	EXPECT_EQ(w.FindObject("A")->GetComponent<TestGuard>()->friendly, w.FindObject("B/Arm/Mate")->GetComponent<TestGuard>());
	EXPECT_EQ(w.errorCount, 0);
}

TEST(DataFiles, AFaultGivesOneMessageWithFileObjectAndFieldAndTheRestLoads) {
	struct Case {
		// Nodes that contain a bracket followed by a quote are written with ~ in the raw string's
		// delimiter; otherwise that pair would end the string early.
		const char* node; // within the scene's object "Bad"
		std::vector<const char*> message; // parts of it
	} cases[] = {
	    {R"({"Gaurd": {}})", {"Bad", "Gaurd"}},
	    {R"({"TestGuardBase": {}})", {"Bad", "TestGuardBase"}},
	    {R"({"colour": 1})", {"Bad", "colour"}},
	    {R"({"layer": "Nobody"})", {"Bad", "layer", "Nobody"}},
	    {R"({"TestGuard": {"sped": 1, "speed": 2}})", {"Bad", "TestGuard", "sped", "mean 'speed'?"}},
	    {R"({"TestGuard": {"haste": 1}})", {"Bad", "TestGuard", "haste", "speed, mood"}},
	    {R"({"TestGuard": {"speed": "fast"}})", {"Bad", "TestGuard", "speed", "fast"}},
	    {R"({"TestGuard": {"mood": "Angri"}})", {"Bad", "TestGuard", "mood", "Angri", "mean 'Angry'?"}},
	    {R"({"TestGuard": {"mood": 3}})", {"Bad", "TestGuard", "mood", "3", "Calm, Angry, Sleepy"}},
	    {R"({"TestGuard": {"friendly": "Nobody/There"}})", {"Bad", "TestGuard", "friendly", "Nobody/There"}},
	    {R"({"TestGuard": {"friendly": "Plain"}})", {"Bad", "TestGuard", "friendly", "Plain"}},
	    {R"({"TestGuard": {"waves": [{}, {"count": 1.5}]}})", {"Bad", "waves", "1", "count", "1.5"}},
	    {R"({"TestGuard": {"waves": {"count": 1}}})", {"Bad", "waves", "list"}},
	    {R"({"TestGuard": {"onAlarm": "Good:Explode"}})", {"Bad", "onAlarm", "Explode"}},
	    {R"({"TestGuard": {"onAlarm": ["Explode"]}})", {"Bad", "onAlarm", "Explode"}},
	    {R"~({"TestGuard": {"onAlarm": "Good:Count(two)"}})~", {"Bad", "onAlarm", "Count", "whole number", "two"}},
	    {R"~({"TestGuard": {"onAlarm": ["Good:Hear(5)", "Good:Feel(Hungry)"]}})~", {"Bad", "onAlarm", "Feel", "Mood", "Hungry"}},
	    {R"~({"TestGuard": {"onAlarm": "Good:Wake(up)"}})~", {"Bad", "onAlarm", "Wake", "no argument", "up"}},
	    {R"({"TestGuard": {"enemies": ["Nobody"]}})", {"Bad", "enemies", "Nobody"}},
	    {R"({"TestGuard": {"shot": "Prefabs/Missing"}})", {"Bad", "shot", "Prefabs/Missing"}},
	    {R"({"from": "Missing"})", {"Bad", "Missing"}},
	    {R"({"TestGuard": 5})", {"Bad", "TestGuard", "5"}},
	    {R"({"children": [1]})", {"Bad", "objects by name"}},
	    {R"({"children": {"x": 4}})", {"Bad", "x", "object"}},
	    {R"({"children": {"x": null}})", {"Bad", "x", "take away"}},
	    {R"(17)", {"Bad", "object"}},
	};
	for (auto& c : cases) {
		std::string scene =
		    std::string(R"({"Plain": {}, "Bad": )") + c.node + R"(, "Good": {"TestGuard": {"speed": 1, "friendly": "Good"}}})";
		Content content{{"scenes/One.json", scene.c_str()}};
		World w(content.Options());
		EXPECT_GT(CheckContent(w), 0) << c.node;
		// The check has left its messages here. They are cleared so that the single one counted
		// below comes from loading the scene.
		w.errors.clear();
		w.LoadScene("One");
		w.Frame(0.01f);
		ASSERT_EQ(w.errors.size(), 1u) << c.node;
		EXPECT_NE(w.errors[0].find("scenes/One.json"), std::string::npos) << w.errors[0];
		for (const char* part : c.message) EXPECT_NE(w.errors[0].find(part), std::string::npos) << part << " in: " << w.errors[0];
		// Good stands after Bad in the file. That it is complete, with a reference to itself,
		// shows that the fault didn't stop the loading.
		auto* good = w.FindObject("Good")->GetComponent<TestGuard>();
		EXPECT_EQ(good->friendly, good) << c.node;
		EXPECT_EQ(good->speed, 1) << c.node;
	}
}

TEST(DataFiles, TheCheckFindsAKeyThatStandsTwice) {
	// Both "//" and "Box" stand twice, but just one fault is expected: repeated "//" keys are
	// allowed.
	Content content{{"scenes/One.json", R"({"//": "a", "//": "b", "A": {"scale": 1}, "Box": {"scale": 2}, "Box": {}})"}};
	World w(content.Options());
	ASSERT_EQ(CheckContent(w), 1);
	EXPECT_NE(w.errors[0].find("One.json: \"Box\""), std::string::npos) << w.errors[0];
}

TEST(DataFiles, ATemplateFileThatCannotBeUsedIsReportedOnce) {
	Content content{
	    {"Half.json", R"({"TestGuard": {"speed": 3)"},
	    {"List.json", "[1]"},
	    {"Empty.json", ""},
	    {"Self.json", R"({"children": {"Me": {"from": "Self"}}})"},
	    {"A.json", R"({"from": "B"})"},
	    {"B.json", R"({"from": "A"})"},
	};
	for (const char* path : {"Half", "List", "Empty", "Missing"}) {
		World w(content.Options());
		// Three attempts return null, but the message must come with the first alone. The world is
		// new for each path, so errors[0] belongs to it.
		for (int i = 0; i < 3; i++) EXPECT_EQ(w.Instantiate(path), nullptr) << path;
		ASSERT_EQ(w.errors.size(), 1u) << path;
		EXPECT_NE(w.errors[0].find(path), std::string::npos) << w.errors[0];
	}
	// Who includes itself, also by way of another, is there without that part.
	for (const char* path : {"Self", "A"}) {
		World w(content.Options());
		EXPECT_NE(w.Instantiate(path), nullptr);
		ASSERT_EQ(w.errors.size(), 1u) << path;
		EXPECT_NE(w.errors[0].find("includes itself"), std::string::npos) << w.errors[0];
	}
}

TEST(DataFiles, TuningBuildsOnOtherTuning) {
	Content content{
	    {"Config/Easy.json", R"({"type": "TestTuning", "lives": 9, "waves": [{"count": 2}]})"},
	    {"Config/Hard.json", R"({"type": "TestTuning", "from": "Config/Easy", "lives": 1})"},
	    {"Config/None.json", R"({"type": "Tuneing"})"},
	};
	World w(content.Options());
	auto* hard = w.assets.Load<TestTuning>("config/hard");
	ASSERT_NE(hard, nullptr);
	EXPECT_EQ(hard->lives, 1);
	EXPECT_EQ(hard->waves.at(0).count, 2);
	EXPECT_EQ(w.errorCount, 0);
	EXPECT_EQ(w.assets.Load<TestTuning>("Config/None"), nullptr);
	ASSERT_EQ(w.errorCount, 1);
	EXPECT_NE(w.errors[0].find("Tuneing"), std::string::npos);
	// The fault in None was told when it was loaded above, so the check has nothing new to report.
	EXPECT_EQ(CheckContent(w), 0) << "each fault is told once";
}

TEST(DataFiles, RecordsAreWrittenInOrderAndReadBackEqual) {
	TestSave a, b;
	std::string text = ToJsonText(a);
	EXPECT_EQ(text,
	    R"({"name":"\"slime\" \u53f2\u83b1\u59c6","share":0.1,"whole":5.0,"exact":0.3333333333333333,)"
	    R"("big":9007199254740993,"mood":6,"places":{"Angry":[[1,2]]},"open":true})");
	// Every field gets a value different from a's, so the comparison below fails if reading skips
	// one.
	b = {"", 0, 0, 0, 0, Mood::Calm, {}, false};
	EXPECT_TRUE(FromJsonText(b, text, "save"));
	EXPECT_EQ(ToJsonText(b), text);
	EXPECT_FALSE(FromJsonText(b, R"({"share": "half"})", "save"));
	// The text is cut off after 50 characters, in the middle of the record.
	EXPECT_FALSE(FromJsonText(b, text.substr(0, 50), "save"));
	EXPECT_EQ(ToJsonText(b), text) << "what can't be read changes nothing";
	EXPECT_EQ(FromText<Mood>("Angry"), Mood::Angry);
	// Member names must match in upper and lower case, unlike the paths of files.
	EXPECT_EQ(FromText<Mood>("angry"), std::nullopt);
	EXPECT_EQ(ToText(Mood(6)), "Sleepy");
}

namespace {
// The values are -1, 0, 1, then 20, 21, then 99: a negative one and two gaps, which a table
// indexed directly by value couldn't take.
ENUM(Stop, Nowhere = -1, Harbour, Mill, Bridge = 20, Fair, Depot = 99)
} // namespace

TEST(Enumerations, GiveSizesToTables) {
	static_assert(MemberCount<Stop> == 6);
	// A row runs from the given member as long as the values follow one another: 0, 1, and then
	// the gap before 20 ends it.
	static_assert(RowFrom<Stop::Harbour> == std::array{Stop::Harbour, Stop::Mill});
	static_assert(RowFrom<Stop::Bridge> == std::array{Stop::Bridge, Stop::Fair});
	PerMember<Stop, int> waiting;
	for (Stop stop : AllOf<Stop>()) waiting[stop] = int(stop) * 2;
	// Writing to a value that is no member must leave the members' places alone: Bridge still has
	// 40 and Depot 198.
	waiting[Stop(50)] = 7; // no member
	for (Stop stop : AllOf<Stop>()) EXPECT_EQ(waiting[stop], int(stop) * 2) << ToText(stop);
}

TEST(NumberIn, TakesWholeFiniteNumbersOnlyAndIsExact) {
	// An empty optional means refused. Too small a number becomes 0, but one too large is refused,
	// as are spaces, hexadecimal and anything left over behind the number.
	const std::pair<const char*, std::optional<double>> cases[] = {{"-1.5e3", -1500}, {"+5", 5}, {".5", 0.5}, {"5.", 5},
	    {"0.1", 0.1}, {"1e-400", 0}, {"1e400", {}}, {"0x10", {}}, {"inf", {}}, {"nan", {}}, {" 1", {}}, {"1 ", {}}, {"1,5", {}},
	    {"1e", {}}, {"-", {}}, {"", {}}};
	for (auto& [text, number] : cases) EXPECT_EQ(NumberIn<double>(text), number) << text;
	// The text lies a hair above the middle between 1 and the next float. A double would round it
	// to exactly that middle, and the second rounding would then go to the even neighbour, 1.
	EXPECT_EQ(NumberIn<float>("1.0000000596046447753906251"), std::nextafter(1.0f, 2.0f)) << "by way of a double it would be 1";
}
