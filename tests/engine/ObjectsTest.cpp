/*
 * Lets small components write down their callbacks while a World creates, switches, loads and
 * destroys objects, then compares the text with the exact order expected. Teller appends to the
 * shared string `told`, and Told() hands it over and empties it, so an expectation covers what
 * happened since the last call. A bare Told() throws away what a test isn't interested in. Some
 * effects are checked right after the call that causes them; destroying and scene loading need a
 * frame first, which Step() gives.
 */
#include <gtest/gtest.h>

#include "tests/Content.h"

// What the engine promises about objects and their components.

namespace {
// Shared by the Tellers of all worlds and not emptied when a world ends, so a test that compares
// exact text has to start by clearing it.
std::string told; // what happened, in order

/// Tells of every callback, and does something else in one of them when a test asks for it.
class Teller : public Component {
	COMPONENT(Teller, Component)

public:
	// Runs after the callback's own entry is written, so whatever it sets off stands behind that
	// entry in the text.
	std::function<void(const char*)> also;
	void Tell(const char* what) {
		told += object->Name() + what + " ";
		if (also) also(what);
	}

private:
	void OnCreate() override { Tell(".create"); }
	void OnEnable() override { Tell(".enable"); }
	void OnStart() override { Tell(".start"); }
	void OnPhysicsStep(float) override { Tell(".step"); }
	void OnUpdate(float) override { Tell(".update"); }
	void OnFocus(bool) override { Tell(".focus"); }
	void OnPause(bool) override { Tell(".pause"); }
	void OnDisable() override { Tell(".disable"); }
	void OnDestroy() override { Tell(".destroy"); }
};
REGISTER_COMPONENT(Teller)

struct Talks {
	// Not a Component, so searches and references have to get from a component to this second
	// base, which its virtual functions make possible.
	virtual ~Talks() = default;
	virtual int Loudness() const = 0;
};
class Crier : public Component, public Talks {
	COMPONENT(Crier, Component)

public:
	int Loudness() const override { return 9; }
};
REGISTER_COMPONENT(Crier)

/// Writes down what it finds while it is created.
class Newborn : public Component {
	COMPONENT(Newborn, Component)

public:
	// Stays null until OnCreate() has run, which tests use to tell whether it did.
	Newborn* found = nullptr;
	std::string parent;
	Vec3 place{0, 0, 0};
	bool active = false;

private:
	void OnCreate() override {
		found = world->Find<Newborn>();
		parent = object->Parent() ? object->Parent()->Name() : "";
		place = object->Position();
		active = object->IsActive();
	}
};
REGISTER_COMPONENT(Newborn)

std::string Told() { return std::exchange(told, ""); }
// Long enough for exactly one physics step, which the expected texts count on.
void Step(World& w) { w.Frame(0.02f); }

class Objects : public testing::Test {
protected:
	// The member `w` is made before this body runs, so the text is empty once the world is there.
	Objects() { told.clear(); }
	World w{{}};
};
} // namespace

TEST_F(Objects, AddingAComponentCreatesAndEnablesItInsideTheCall) {
	SceneObject* a = w.Create("a");
	a->AddComponent<Teller>();
	EXPECT_EQ(Told(), "a.create a.enable ");

	SceneObject* off = w.Create("off");
	off->SetActive(false);
	auto* sleeper = off->AddComponent<Newborn>();
	off->AddComponent<Teller>();
	// While the object is off its components exist but hear nothing; creation is put off until the
	// first activation.
	EXPECT_EQ(Told(), "");
	EXPECT_EQ(w.Find<Newborn>(), nullptr);
	EXPECT_EQ(w.Find<Newborn>(true), sleeper);
	off->SetActive(true);
	EXPECT_EQ(Told(), "off.create off.enable ");
	EXPECT_EQ(sleeper->found, sleeper) << "it finds itself inside its own creation";

	off->SetActive(false);
	off->SetActive(true);
	EXPECT_EQ(Told(), "off.disable off.enable ") << "creation runs once";

	SceneObject* never = w.Create("never");
	never->SetActive(false);
	never->AddComponent<Teller>();
	w.SetFocus(false);
	w.SetPaused(true);
	// Both were created and hear of it inside the calls, while the object that was never active is
	// left out.
	EXPECT_EQ(Told(), "a.focus off.focus a.pause off.pause ");
	w.Destroy(never);
	Step(w);
	EXPECT_EQ(Told().find("never"), std::string::npos) << "what was never created has no farewell";
}

TEST(Scenes, EveryCreationComesBeforeEveryEnabling) {
	Content content{
	    {"scenes/Two.json", R"({"a": {"Teller": {}, "children": {"b": {"Teller": {}}}}, "c": {"Teller": {}}})"},
	    {"Pair.json", R"({"Teller": {}, "children": {"Child": {"Teller": {}}, "Off": {"active": false, "Teller": {}}}})"},
	};
	World w(content.Options());
	told.clear();
	w.LoadScene("Two");
	// LoadScene() only asks; this one frame brings the objects in and takes them through start,
	// step and update.
	Step(w);
	EXPECT_EQ(Told(),
	    "a.create b.create c.create a.enable b.enable c.enable a.start b.start c.start "
	    "a.step b.step c.step a.update b.update c.update ");
	// Found though the file is called Pair.json, and the object takes its name from the file. The
	// child that is off in the file isn't created.
	w.Instantiate("pair");
	EXPECT_EQ(Told(), "Pair.create Child.create Pair.enable Child.enable ");
}

TEST_F(Objects, StartComesJustBeforeTheFirstStepOrUpdate) {
	// Something is born in each callback of another one; whatever comes first for it, its start comes before.
	for (auto [moment, dt] : {std::pair(".start", 0.02f), {".step", 0.02f}, {".step", 0.04f}, {".update", 0.02f}}) {
		// The four cases let the newcomer appear in a start, in the only step of a frame, in the
		// first of two steps at 0.04 s, and in an update. With two steps it may be stepped in the
		// very frame of its birth.
		auto* parent = w.Create("a")->AddComponent<Teller>();
		parent->also = [&, moment = moment, born = false](const char* what) mutable {
			// Compares the text, not the pointers. `born` keeps it to one newcomer, as the moment
			// comes again in later frames.
			if (what != std::string(moment) || born) return;
			born = true;
			w.Create("b")->AddComponent<Teller>();
		};
		Told();
		for (int i = 0; i < 3; i++) w.Frame(dt);
		std::string all = Told();
		size_t start = all.find("b.start"), step = all.find("b.step"), update = all.find("b.update");
		// What isn't found gives npos, the largest value, so a missing start fails here while a
		// missing step would not.
		EXPECT_LT(start, step) << all;
		EXPECT_LT(start, update) << all;
		EXPECT_EQ(all.find("b.start", start + 1), all.npos) << all;
		// Clears the world for the next case, or two objects of each name would mix in the text.
		for (auto* t : w.FindAll<Teller>()) w.Destroy(t->object);
		Step(w);
	}
	// Who is switched off before its start waits for it.
	auto* t = w.Create("a")->AddComponent<Teller>();
	// It was enabled by AddComponent() already; that and the switching off are thrown away below.
	t->SetEnabled(false);
	Told();
	Step(w);
	EXPECT_EQ(Told(), "");
	t->SetEnabled(true);
	Step(w);
	EXPECT_EQ(Told(), "a.enable a.start a.step a.update ");
}

TEST_F(Objects, SwitchingAnObjectReachesItsWholeSubtreeInsideTheCall) {
	SceneObject* a = w.Create("a");
	SceneObject *b = w.Create("b", a), *c = w.Create("c", b);
	for (SceneObject* o : {a, b, c}) o->AddComponent<Teller>();
	Told();
	b->SetActive(false);
	EXPECT_EQ(Told(), "b.disable c.disable ");
	a->SetActive(false);
	// The two below were off before, so only the object whose state really changes hears of it.
	EXPECT_EQ(Told(), "a.disable ");
	b->SetActive(true);
	EXPECT_EQ(Told(), "") << "its parent is off";
	a->SetActive(true);
	EXPECT_EQ(Told(), "a.enable b.enable c.enable ");
	// Moved to the top it stays active, hence no callback, and from here on its old family no
	// longer switches it.
	c->SetParent(nullptr);
	a->SetActive(false);
	EXPECT_EQ(Told(), "a.disable b.disable ");
	c->SetParent(a);
	EXPECT_EQ(Told(), "c.disable ") << "moving below an inactive object switches off";

	// One callback turns it all back: who is awake in the end heard so last.
	a->GetComponent<Teller>()->also = [a](const char* what) {
		if (what == std::string(".disable")) a->SetActive(true);
	};
	a->SetActive(true);
	Told();
	// Its own farewell switches it on again while the subtree is still being switched off. Only
	// the end is checked, not the order of the callbacks on the way.
	a->SetActive(false);
	EXPECT_TRUE(a->IsActive());
	for (SceneObject* o : {a, b, c}) EXPECT_TRUE(o->GetComponent<Teller>()->IsActive()) << o->Name();
}

TEST_F(Objects, DestroyTakesEffectAtTheEndOfTheFrame) {
	SceneObject* a = w.Create("a");
	SceneObject* b = w.Create("b", a);
	auto* t = b->AddComponent<Teller>();
	auto* crier = a->AddComponent<Crier>();
	Ref<SceneObject> object = b;
	Ref<Component> component = t;
	// The pointer leads to the interface part of the component, yet it has to turn null together
	// with the component.
	Ref<Talks> face = static_cast<Talks*>(crier);
	EXPECT_EQ(face->Loudness(), 9);
	Told();

	t->also = [&](const char* what) {
		if (what != std::string(".update")) return;
		w.Destroy(a);
		w.Destroy(a); // twice does no harm
		EXPECT_TRUE(object && component && face);
		EXPECT_TRUE(a->IsActive());
	};
	Step(w);
	// The child is told, although its parent was destroyed, and just once in spite of the two
	// calls. The update in which it happened still ended normally.
	EXPECT_EQ(Told(), "b.start b.step b.update b.disable b.destroy ");
	EXPECT_FALSE(object || component || face);
	EXPECT_EQ(object.Get(), nullptr);
	EXPECT_EQ(w.ObjectCount(), 0u);

	// Its memory serves another one now; the old references still read as null.
	for (int i = 0; i < 100; i++) w.Create("new")->AddComponent<Teller>();
	EXPECT_FALSE(object || component);

	// A single component, and one with a delay in game time.
	SceneObject* c = w.Create("c");
	w.Destroy(c->AddComponent<Crier>());
	// Game time after the frames below: 0.02, still 0.02 because the scale is 0 for the long one,
	// 0.04, then 0.06. Only the last is past 0.05.
	w.Destroy(c, 0.05f);
	Step(w);
	EXPECT_EQ(c->GetComponent<Crier>(), nullptr);
	Ref<SceneObject> later = c;
	w.time.scale = 0;
	w.Frame(0.2f);
	w.time.scale = 1;
	Step(w);
	EXPECT_TRUE(later);
	Step(w);
	EXPECT_FALSE(later);
}

TEST_F(Objects, ATemplateIsCreatedWhereItIsPut) {
	SceneObject* original = w.Create("original");
	original->AddComponent<Newborn>();
	SceneObject* parent = w.Create("parent");
	parent->SetPosition({10, 0, 0});
	parent->SetLocalScale(Vec3(2));

	// The pose is meant in the world: the copy is at (1, 2, 3) though its parent is at 10 with a
	// scale of 2. Newborn sees that place and its parent already in OnCreate(), so both are set
	// before it.
	auto* one = w.Instantiate(*original, {parent, Pose{{1, 2, 3}, NoRotation}})->GetComponent<Newborn>();
	EXPECT_EQ(one->parent, "parent");
	EXPECT_EQ(one->place, Vec3(1, 2, 3));
	EXPECT_TRUE(one->object->IsActive());

	// Without a pose it keeps its local place, 0, which is 10 in the world. `inactive` still lets
	// creation run, with the object active, and switches it off before it is enabled.
	auto* two = w.Instantiate(*original, {.parent = parent, .inactive = true})->GetComponent<Newborn>();
	EXPECT_NE(two->found, nullptr) << "its creation ran";
	EXPECT_TRUE(two->active);
	EXPECT_FALSE(two->object->IsActive() || two->IsActive());
	EXPECT_EQ(two->place, Vec3(10, 0, 0));
	two->object->SetActive(true);
	EXPECT_TRUE(two->IsActive());

	original->AddComponent<Teller>();
	Told();
	w.Instantiate(*original, {.inactive = true});
	// Neither an enable nor a disable: the switching off isn't heard.
	EXPECT_EQ(Told(), "original.create ");
}

TEST_F(Objects, SearchesByClassInterfaceNameAndPath) {
	SceneObject* top = w.Create("Common");
	SceneObject *canvas = w.Create("CanvasTop", top), *off = w.Create("Hidden", canvas), *deep = w.Create("Deep", off);
	auto* crier = deep->AddComponent<Crier>();
	off->SetActive(false);
	EXPECT_EQ(w.Find<Talks>(), nullptr);
	EXPECT_EQ(w.Find<Talks>(true), crier);
	EXPECT_EQ(w.Find<Component>(true), crier) << "a base class finds what derives from it";
	EXPECT_EQ(w.FindObject("Common/CanvasTop/Hidden"), off);
	// A path starts at the top, so the name of a child alone isn't enough; FindDeep() is there for
	// that.
	EXPECT_EQ(w.FindObject("CanvasTop"), nullptr);
	EXPECT_EQ(w.FindDeep("Deep"), deep);
	EXPECT_EQ(top->Find("CanvasTop/Hidden/Deep"), deep);
	EXPECT_EQ(top->GetInChildren<Crier>(), nullptr);
	EXPECT_EQ(top->GetInChildren<Crier>(true), crier);
	auto* upper = canvas->AddComponent<Crier>();
	// The search begins with the object itself and takes what is switched off without being asked.
	EXPECT_EQ(deep->GetInParents<Talks>(), crier);
	EXPECT_EQ(off->GetInParents<Talks>(), upper);
	// Within an object the order is that of the tree, parents first. The world's own search below
	// goes by age and gives the same two the other way round.
	EXPECT_EQ(top->GetAllInChildren<Talks>(true), (std::vector<Talks*>{upper, crier}));
	EXPECT_EQ(w.FindAll<Talks>(true), (std::vector<Talks*>{crier, upper})) << "in the order of their making";
}

TEST(Scenes, LoadAloneOrOnTopOnALaterFrame) {
	Content content{
	    {"scenes/One.json", R"({"a": {}, "kept": {}})"},
	    {"scenes/Two.json", R"({"b": {}})"},
	    {"scenes/Top.json", R"({"c": {}, "d": {}})"},
	    {"scenes/Broken.json", R"({"b": {)"},
	};
	World w(content.Options());
	auto names = [&] {
		std::string all;
		for (SceneObject* o : w.Roots()) all += o->Name() + " ";
		return all;
	};
	std::string log;
	w.LoadScene("One", false, [&](bool there) { log += there ? "there " : "not there "; });
	EXPECT_TRUE(w.IsLoadingScene());
	EXPECT_EQ(names() + log, "") << "it is there on a later frame";
	w.Frame(0.02f);
	EXPECT_EQ(names() + log, "a kept there ");
	w.KeepAcrossScenes(w.FindObject("kept"));

	w.LoadScene("Top", true);
	// On top of the others, so the active scene stays the one that was loaded alone.
	w.Frame(0.02f);
	EXPECT_EQ(names(), "a kept c d ");
	EXPECT_EQ(w.ActiveScene(), "One");
	w.UnloadScene("Top");
	w.Frame(0.02f);
	EXPECT_EQ(names(), "a kept ");
	EXPECT_FALSE(w.IsSceneLoaded("Top"));

	SceneObject* guest = w.Create("guest");
	w.KeepAcrossScenes(guest);
	guest->SetParent(w.FindObject("kept"));
	guest->SetParent(nullptr); // who leaves a family that outlives scenes belongs to the scene again
	w.LoadScene("Top", true);
	// Both are asked for before the frame. Loading this one alone leaves neither the first scene
	// nor what was to come on top, and the guest goes too.
	w.LoadScene("Two");
	w.Frame(0.02f);
	EXPECT_EQ(names(), "kept b ");
	EXPECT_EQ(w.ActiveScene(), "Two");
	EXPECT_EQ(w.errorCount, 0);

	// What can't be loaded leaves everything as it is.
	for (const char* name : {"Broken", "Missing"}) {
		log.clear();
		// The callback comes in failure as well, with false, so whoever waits for the scene isn't
		// left waiting. Each of the two gives one error.
		w.LoadScene(name, false, [&](bool there) { log += there ? "there" : "not there"; });
		w.Frame(0.02f);
		EXPECT_EQ(names() + log, "kept b not there");
	}
	EXPECT_EQ(w.errorCount, 2);
}

TEST_F(Objects, AWalkedListMayChange) {
	Teller* all[5];
	for (int i = 0; i < 5; i++) all[i] = w.Create(std::to_string(i))->AddComponent<Teller>();
	Step(w);
	all[1]->also = [&](const char* what) {
		if (what != std::string(".update")) return;
		all[1]->also = nullptr;
		// One comes before the walk's place and has had its update, the others are still ahead.
		// Those ahead must be left out at once.
		all[0]->SetEnabled(false);
		all[2]->object->SetActive(false);
		all[3]->SetEnabled(false);
		all[3]->SetEnabled(true); // joins again, from the next walk on
		w.Create("new")->AddComponent<Teller>();
	};
	Told();
	// Too short for a physics step, so only updates show in the text.
	w.Frame(0.001f);
	// The third one is enabled again but has lost its place in this walk. The new one gets its
	// start in this frame and its first update in the next.
	EXPECT_EQ(Told(), "0.update 1.update 0.disable 2.disable 3.disable 3.enable new.create new.enable 4.update new.start ");
	w.Frame(0.001f);
	// The one that joined again now stands behind 4, where it was added, and the new one behind
	// it.
	EXPECT_EQ(Told(), "1.update 4.update 3.update new.update ");

	WalkList<int> list;
	for (int i : {1, 2, 3, 4}) list.Add(i);
	std::string seen;
	// The outer walk writes 1 and 2, then the nested one writes 22, 44 and 55, and the outer one
	// ends with 4. So 5 is seen by the walk that began after it was added, but not by the one
	// already under way.
	list.Each([&](int i) {
		seen += std::to_string(i);
		if (i != 2) return;
		list.Remove(1);
		list.Remove(3);
		list.Add(5);
		EXPECT_FALSE(list.Contains(3));
		EXPECT_EQ(list.First([](int) { return true; }), 2);
		list.Each([&](int j) { seen += std::to_string(j * 11); }); // walks may nest
	});
	EXPECT_EQ(seen, "122244554");
	EXPECT_EQ(list.Count(), 3u);
}

TEST_F(Objects, AnEventKeepsTheListenersItBeganWith) {
	Event<int> event;
	std::string log;
	SceneObject *a = w.Create("a"), *b = w.Create("b");
	a->SetActive(false);
	// Declared ahead of the listener, which removes itself by this number; Add() gives the number
	// only after the listener is made.
	int first = 0;
	first = event.Add([&](int i) {
		log += "first" + std::to_string(i) + " ";
		event.Remove(first);
		event.Remove(b);
		event.Add([&](int) { log += "new "; });
	});
	event.Add(a, [&](int) { log += "a "; });
	event.Add(b, [&](int) { log += "b "; });
	// The first listener removes itself and b and adds another during the call. Yet b is still
	// called and the new one isn't; both changes show from the next call on.
	event(1);
	EXPECT_EQ(log, "first1 a b ") << "a listens though it was never active";
	log.clear();
	event(2);
	EXPECT_EQ(log, "a new ");
	log.clear();
	w.Destroy(a);
	Step(w);
	// A listener added with an object goes with that object, without a call to Remove().
	event(3);
	EXPECT_EQ(log, "new ");
	EXPECT_EQ(event.Count(), 1u);
}

TEST(WorldLife, AWorldCanBeDroppedAndMadeAgainWithNothingLeftOver) {
	struct Part {
		int number = 0;
	};
	Content content{{"Thing.json", R"({"Teller": {}, "children": {"Child": {"Teller": {}}}})"},
	    {"scenes/One.json", R"({"a": {"Teller": {}}})"}};
	// Copies of this pointer go into whatever the world may hold on to: tasks, a timer, a tween
	// and a waiting load. The count is back at 1 only if all of them were dropped.
	auto alive = std::make_shared<int>();
	std::vector<std::string> lives;
	for (int life = 0; life < 2; life++) {
		told.clear();
		{
			World w(content.Options());
			EXPECT_EQ(World::Current(), &w);
			// The world makes it at the first Get(), so the second life must begin at 0 again and
			// not go on from 1.
			EXPECT_EQ(w.Get<Part>().number++, 0);
			EXPECT_FALSE(w.assets.IsLoaded<Template>("Thing"));
			w.LoadScene("One");
			w.LoadScene("Two", true); // never gets there
			SceneObject* thing = w.Instantiate("Thing");
			w.KeepAcrossScenes(thing);
			// The pointer is a parameter because the coroutine keeps its parameters. A capture
			// would live in the lambda, which is gone before the world is.
			auto endless = [](std::shared_ptr<int>) -> Task { co_await Seconds(1e9); };
			w.Run(endless(alive));
			thing->GetComponent<Teller>()->Run(endless(alive));
			w.After(thing, 1e9, [alive] {});
			w.tweens.To(thing, 0, 1, 1e9, [alive](float) {});
			w.assets.LoadLater<Template>("Thing2", [alive](Template*) {});
			// A farewell that makes another of its kind, which must not go on for ever.
			thing->GetComponent<Teller>()->also = [&](const char* what) {
				if (what == std::string(".destroy")) w.Instantiate("Thing");
			};
			w.Frame(0.02f);
			// Random numbers and ids must come out alike in both lives, so nothing may be counted
			// on across worlds.
			told += std::to_string(w.random.Bits()) + " " + std::to_string(thing->Id());
		}
		EXPECT_EQ(World::Current(), nullptr);
		EXPECT_EQ(alive.use_count(), 1) << "something of the old world is still there";
		// Taken after the world is gone, so that its farewells are compared too.
		lives.push_back(told);
	}
	EXPECT_EQ(lives[0], lives[1]);
}

TEST(WorldLife, NobodyIsToldAnythingWhileTheWorldEnds) {
	int heard = 0;
	// Outside the world and therefore still there when it ends; the silence doesn't come from a
	// missing listener.
	Event<> event;
	event.Add([&] { heard++; });
	{
		World w({});
		w.Create("a")->AddComponent<Teller>()->also = [&](const char*) { event(); };
		w.Frame(0.02f);
		// Shows that the listener does hear a living world, and sets the count back for the check
		// after its end.
		EXPECT_GT(std::exchange(heard, 0), 0);
	}
	EXPECT_EQ(heard, 0);
}

TEST_F(Objects, WhatIsEndingCannotBeSwitchedOnAgain) {
	for (bool whole : {true, false})
		for (const char* moment : {".disable", ".destroy"}) {
			SceneObject* a = w.Create("a");
			auto* t = a->AddComponent<Teller>();
			// `done` is set at the first matching moment, before anything is switched, so the
			// callbacks this may cause don't lead back in here.
			t->also = [=, done = false](const char* what) mutable {
				if (what != std::string(moment) || std::exchange(done, true)) return;
				// If only the component is ending, its object is still active and switching it on
				// would change nothing, so it goes off first.
				if (!whole) a->SetActive(false);
				a->SetActive(true);
			};
			w.Destroy(whole ? static_cast<Object*>(a) : t);
			Told();
			Step(w);
			// One disable and one destroy, with no enable between or after them.
			ASSERT_EQ(Told(), "a.start a.step a.update a.disable a.destroy ") << whole << moment;
			Step(w);
			EXPECT_EQ(Told(), "");
		}
}

TEST_F(Objects, ACopyCanBePutBelowItsOriginal) {
	SceneObject* list = w.Create("list");
	w.Create("row", list);
	// The copy holds what was there before it was put in: list, row, the copy and its row make
	// four. Had it taken in itself, there would be more.
	SceneObject* copy = w.Instantiate(*list, {.parent = list});
	EXPECT_EQ(copy->Parent(), list);
	EXPECT_EQ(w.ObjectCount(), 4u);
}

TEST(Scenes, WhatTheFarewellsOfASceneMakeGoesWithIt) {
	Content content{{"scenes/One.json", R"({"a": {"Teller": {}}})"}, {"scenes/Two.json", R"({"b": {}})"}};
	World w(content.Options());
	w.LoadScene("One");
	Step(w);
	w.Find<Teller>()->also = [&](const char* what) {
		if (what != std::string(".destroy")) return;
		w.Create("smoke");
		// Made in the same farewell, but this one is told to outlive scenes, while the smoke
		// belongs to the scene that is going.
		w.KeepAcrossScenes(w.Create("kept"));
	};
	w.LoadScene("Two");
	Step(w);
	EXPECT_EQ(w.FindObject("smoke"), nullptr);
	EXPECT_TRUE(w.FindObject("kept") && w.FindObject("b"));
}
