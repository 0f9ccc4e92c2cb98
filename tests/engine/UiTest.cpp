/*
 * Steers interfaces by mouse, touch, pad and keys, frame by frame, and checks where rectangles
 * lie, how texts break and which widgets answer. Stage turns gestures into input with frames in
 * between, as the interface takes input up while a frame runs. Widgets are placed in canvas units
 * from the middle of their parent, but input is in screen pixels from the lower left corner; on
 * the usual 1920 x 1080 both have the same size and the middle is (960, 540). UiSample loads a
 * whole scene into a Stage and demands at its end that no error was counted.
 */
#include <SDL.h>
#include <gtest/gtest.h>

#include <sstream>

#include "engine/input/Input.h"
#include "engine/physics/Collider.h"
#include "engine/render/Camera.h"
#include "engine/render/Screen.h"
#include "engine/render/Texture.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/Font.h"
#include "engine/ui/Layout.h"
#include "engine/ui/UiSystem.h"
#include "engine/ui/Widgets.h"
#include "tests/Content.h"

namespace {
/// An interface without a picture, with a mouse and a pad.
struct Stage {
	// Has to stay the first member: the references below are taken from it, and members are made
	// in the order in which they are declared.
	World w;
	UiSystem& ui;
	Input& input;
	SceneObject* canvas = nullptr;

	explicit Stage(Int2 screen = {1920, 1080}) : w(OptionsFor(screen)), ui(w.Get<UiSystem>()), input(w.Get<Input>()) {
		canvas = w.Create("Canvas");
		canvas->AddComponent<Canvas>();
	}
	static World::Options OptionsFor(Int2 screen) {
		World::Options o;
		o.headless = true;
		o.picture = false;
		o.assets = {"assets"};
		o.screen = screen;
		return o;
	}
	template <class T>
	T* Add(std::string name, Vec2 position, Vec2 size, SceneObject* parent = nullptr) {
		SceneObject* o = w.Create(std::move(name), parent ? parent : canvas);
		Rect& r = Rect::Of(*o);
		r.SetPosition(position);
		r.SetSize(size);
		// What is no Graphic itself, such as a Button, gets an Image first, to have a surface that
		// can be hit. Tests reach for that Image later, as with blocksRays below.
		if constexpr (!std::is_base_of_v<Graphic, T>) o->AddComponent<Image>();
		return o->AddComponent<T>();
	}
	void Frames(int n = 1) {
		for (int i = 0; i < n; i++) w.Frame(1 / 60.f);
	}
	void Drag(std::vector<Vec2> way) {
		input.MoveMouse(way[0]);
		Frames();
		input.PressMouse();
		Frames();
		// The first place comes twice, once before the press to hover and once after it, so a way
		// of one point is a press that does not move. The way must not be empty. A click takes
		// five frames in all.
		for (Vec2 to : way) {
			input.MoveMouse(to);
			Frames();
		}
		input.ReleaseMouse();
		Frames(2);
	}
	void Click(Vec2 at) { Drag({at}); }
	// Gives false, and presses nothing, when the widget has no point on the screen that can be
	// reached, as with Play beneath the dialog in ByMouse.
	bool Click(std::string_view widget) {
		SceneObject* o = ui.FindWidget(widget);
		auto at = ui.ScreenPointOf(o);
		if (at) Click(*at);
		return at.has_value();
	}
	void Pad(std::string_view button) {
		input.PadButton(0, button, true);
		Frames(2);
		input.PadButton(0, button, false);
		Frames(2);
	}
};

Vec4 AreaOf(const Rect& r) {
	// Corners 0 and 2 lie opposite each other, lower left and upper right. A parent of 400 x 200
	// in the middle gives 760, 440, 1160, 640.
	auto c = r.WorldCorners();
	return {Vec2(c[0]), Vec2(c[2])};
}
std::string Say(Vec4 v) {
	char text[80];
	std::snprintf(text, sizeof text, "%.0f %.0f %.0f %.0f", double(v.x), double(v.y), double(v.z), double(v.w));
	return text;
}
} // namespace

TEST(Ui, RectanglesHangByTheirAnchors) {
	Stage s;
	Rect* parent = s.Add<Image>("Parent", {0, 0}, {400, 200})->GetRect(); // 760 440 to 1160 640 on the screen
	// For TopLeft the parent's corner is (760, 640), so (60, -30) puts the middle at (820, 610)
	// and the area runs from 770, 585 to 870, 635. Once the parent is 500 x 300 its corner is
	// (710, 690), and the child moves along without growing.
	struct Case {
		Anchor anchor;
		Vec2 position, size;
		std::string before, after; // the parent grows by 100 in both directions
	} cases[] = {
	    {Anchor::Center, {0, 0}, {100, 50}, "910 515 1010 565", "910 515 1010 565"},
	    {Anchor::TopLeft, {60, -30}, {100, 50}, "770 585 870 635", "720 635 820 685"},
	    {Anchor::StretchBottom, {0, 20}, {-40, 30}, "780 445 1140 475", "730 395 1190 425"},
	    {Anchor::Stretch, {0, 0}, {-20, -20}, "770 450 1150 630", "720 400 1200 680"},
	    {Anchor::Screen, {0, 0}, {0, 0}, "0 0 1920 1080", "0 0 1920 1080"},
	};
	for (Case& c : cases) {
		parent->SetSize({400, 200});
		auto* o = s.w.Create("Child", parent->object);
		Rect& r = Rect::Of(*o);
		r.SetAnchor(c.anchor);
		r.SetPosition(c.position);
		// With anchors apart, the size from the parent is kept and c.size is added: 400 - 20 = 380
		// for Stretch. The comparison gives one answer for both axes, so StretchBottom, which
		// stretches only across, gets its size set again in the next line: 400 - 40 = 360 wide and
		// 30 high.
		r.SetSize(r.Size() * Vec2(r.AnchorMax() != r.AnchorMin()) + c.size);
		if (c.anchor == Anchor::StretchBottom) r.SetSize({parent->Size().x + c.size.x, c.size.y});
		r.Place();
		EXPECT_EQ(Say(AreaOf(r)), c.before) << ToText(c.anchor);
		parent->SetSize({500, 300});
		r.Place();
		EXPECT_EQ(Say(AreaOf(r)), c.after) << ToText(c.anchor);
	}
}

TEST(Ui, ARectangleFollowsItsObjectAndTheOtherWayRound) {
	Stage s;
	Rect* r = s.Add<Image>("Tip", {10, 20}, {100, 50})->GetRect();
	r->SetAnchor(Anchor::TopRight);
	r->object->SetPosition({300, 200, 0}); // screen pixels
	s.Frames();
	EXPECT_EQ(Vec2(r->object->Position()), Vec2(300, 200));
	EXPECT_EQ(r->Position(), Vec2(300 - 1920, 200 - 1080));
	// The tween works from the middle of the canvas while Position counts from the upper right
	// anchor, so the end at zero reads as (-960, -540). Ten frames are 0.17 seconds, enough for a
	// way of 0.1.
	s.w.tweens.LocalMove(r->object, {0, 0, 0}, 0.1f);
	s.Frames(10);
	EXPECT_EQ(r->Position(), Vec2(-960, -540));
	Vec2 local;
	ASSERT_TRUE(r->ScreenToLocal({970, 545}, local));
	EXPECT_EQ(local, Vec2(10, 5));
}

TEST(Ui, EveryScreenShowsTheWholeReferenceArea) {
	// The smaller of the two scales wins and the other direction gets more units. 1024 x 768 is
	// scaled by 1024 / 1920, so its height is 1440 units. The last notch leaves 2140 x 1040
	// pixels; the height sets the scale at 1040 / 1080, and the width becomes about 2222 units.
	struct Case {
		Int2 screen;
		Vec4 notch;
		Vec2 units;
	} cases[] = {
	    {{1280, 720}, {0, 0, 0, 0}, {1920, 1080}},
	    {{1024, 768}, {0, 0, 0, 0}, {1920, 1440}},
	    {{2340, 1080}, {0, 0, 0, 0}, {2340, 1080}},
	    {{2340, 1080}, {100, 40, 100, 0}, {2140 * 1080 / 1040.f, 1080}},
	};
	for (auto& c : cases) {
		Stage s(c.screen);
		s.ui.safeMargins = c.notch;
		s.Frames();
		Rect* r = s.canvas->GetComponent<Rect>();
		EXPECT_NEAR(r->Size().x, c.units.x, 0.5f);
		EXPECT_NEAR(r->Size().y, c.units.y, 0.5f);
		EXPECT_EQ(Say(AreaOf(*r)), Say({c.notch.x, c.notch.y, Vec2(c.screen) - Vec2(c.notch.z, c.notch.w)}));
	}
}

TEST(Ui, APressReachesTheTopmostWidgetThatMayAnswer) {
	Stage s;
	std::string heard;
	auto button = [&](std::string name, Vec2 at, SceneObject* parent = nullptr) {
		auto* b = s.Add<Button>(name, at, {100, 100}, parent);
		b->onClick.Add([&heard, name] { heard += name; });
		return b;
	};
	auto* below = button("a", {0, 0});
	auto* above = button("b", {50, 0});
	SceneObject* panel = s.Add<Image>("Panel", {0, -300}, {400, 200})->object;
	auto* group = panel->AddComponent<Group>();
	button("c", {0, 0}, panel);
	s.Frames(2);
	auto after = [&](Vec2 press) {
		heard.clear();
		s.Click(press);
		return heard;
	};
	// Button a reaches from -50 to 50 and b from 0 to 100, so 25 right of the middle lies on both,
	// and b was added later.
	Vec2 middle{960, 540}, shared = middle + Vec2(25, 0), inPanel = middle - Vec2(0, 300);
	EXPECT_EQ(after(shared), "b");
	above->GetComponent<Image>()->blocksRays = false;
	EXPECT_EQ(after(shared), "a");
	below->interactable = false;
	EXPECT_EQ(after(shared), "");
	EXPECT_EQ(after(inPanel), "c");
	// A group that may not answer silences its button but still holds the pointer. Only without
	// blocksRays does the place count as free of any interface.
	group->interactable = false;
	EXPECT_EQ(after(inPanel), "");
	EXPECT_TRUE(s.ui.IsPointerOver());
	group->blocksRays = false;
	s.Frames(2);
	EXPECT_FALSE(s.ui.IsPointerOver());
	group->interactable = group->blocksRays = true;
	heard.clear();
	s.Drag({inPanel, middle + Vec2(500, 500)}); // let go elsewhere
	EXPECT_EQ(heard, "");
	s.input.MoveMouse(inPanel);
	s.Frames();
	s.input.PressMouse();
	s.Frames();
	// The press is dropped while the button is held, so the release over the same button must not
	// become a click.
	s.ui.CancelPress();
	s.input.ReleaseMouse();
	s.Frames();
	EXPECT_EQ(heard, "");
}

namespace {
// Writes down the calls in the order they come, each with a space after it, so one string checks
// both which came and in what order.
class Poked : public Component {
	COMPONENT(Poked, Component)

public:
	std::string heard;
	void OnPointerDown(const PointerEvent&) override { heard += "down "; }
	void OnPointerUp(const PointerEvent&) override { heard += "up "; }
	void OnPointerClick(const PointerEvent&) override { heard += "click "; }
	void OnPointerEnter(const PointerEvent&) override { heard += "enter "; }
	void OnPointerExit(const PointerEvent&) override { heard += "exit "; }
	void OnBeginDrag(const PointerEvent&) override { heard += "begin "; }
	void OnEndDrag(const PointerEvent&) override { heard += "end "; }
};
REGISTER_COMPONENT(Poked)
} // namespace

TEST(Ui, ThingsInTheSceneHearThePointerWhereNoInterfaceIs) {
	Stage s;
	auto* eye = s.w.Create("Eye");
	eye->SetPosition({0, 0, -10});
	eye->AddComponent<Camera>();
	auto* slime = s.w.Create("Slime");
	slime->AddComponent<BoxCollider>();
	auto* poked = slime->AddComponent<Poked>();
	s.Frames(3);
	s.Click({960, 540});
	EXPECT_EQ(poked->heard, "enter down up click ");
	poked->heard.clear();
	// There is no enter, as the pointer still rests on the slime from the click before. The drag
	// begins at the second place, and the third lies off the slime, hence the exit. A press that
	// became a drag ends without a click.
	s.Drag({{960, 540}, {960, 560}, {1700, 900}});
	EXPECT_EQ(poked->heard, "down begin exit up end ");
	poked->heard.clear();
	s.Add<Image>("Cover", {0, 0}, {200, 200});
	s.Frames();
	s.Click({960, 540});
	EXPECT_EQ(poked->heard, "");
}

TEST(Ui, AListIsDraggedByItsLinesAndKnowsItsEnds) {
	Stage s;
	SceneObject* list = s.w.Instantiate("UI/Widgets/ScrollList", {.parent = s.canvas});
	SceneObject* content = list->Find("View/Content");
	int clicks = 0;
	for (int i = 0; i < 20; i++) {
		SceneObject* line = s.w.Instantiate("UI/Widgets/RowItem", {.parent = content});
		line->GetComponent<Button>()->onClick.Add([&] { clicks++; });
	}
	auto* view = list->GetInChildren<ScrollView>();
	view->elastic = false;
	s.Frames(3);
	EXPECT_EQ(view->Offset(), Vec2(0, 0));
	EXPECT_NEAR(view->Room().y, 20 * 118 + 18 - 504, 1);
	// The last place is repeated so that the pointer rests before it lets go and gives the list
	// little speed. The press starts on a line's button, but must scroll and not click.
	s.Drag({{960, 500}, {960, 560}, {960, 600}, {960, 600}, {960, 600}, {960, 600}, {960, 600}, {960, 600}});
	EXPECT_GT(view->Offset().y, 50);
	EXPECT_EQ(clicks, 0);
	view->StopMoving();
	s.Frames(30);
	s.Click({960, 540});
	EXPECT_EQ(clicks, 1);
	// Far more than the list was moved, so it has to stop exactly at its beginning.
	s.input.TurnWheel({0, 100});
	s.Frames(2);
	EXPECT_EQ(view->Offset().y, 0);
	view->ShowChild(*content->Children()[10]->GetComponent<Rect>(), false);
	// Both edges of the line have to be within the view; a line that is cut off does not count as
	// seen.
	auto isSeen = [&](int line) {
		Vec4 area = AreaOf(*content->Children()[size_t(line)]->GetComponent<Rect>()), seen = AreaOf(*view->GetRect());
		return area.y >= seen.y && area.w <= seen.w;
	};
	EXPECT_TRUE(isSeen(10));
	s.w.After(s.canvas, 0, [&] { // the new line gets its place at the end of that frame
		s.w.Instantiate("UI/Widgets/RowItem", {.parent = content})->GetComponent<Button>()->HandleScrollView();
	});
	s.Frames(60);
	EXPECT_TRUE(isSeen(20));
}

TEST(Ui, RowsAndColumnsShareTheirRoom) {
	Stage s;
	// The height of 50 gives way to the content: 5 + 60 + 10 + 100 + 5 = 180, thus from 450 to
	// 630. Padding leaves 780 to 1140 across. The row takes 565 to 625, and the text 455 to 555
	// below the gap of 10. Name grows to the rest, 360 - 60 - 10 = 290.
	auto* column = s.Add<Column>("Column", {0, 0}, {400, 50});
	column->fit = column->stretch = true;
	column->spacing = {10, 10};
	column->padding = {20, 5, 20, 5};
	auto* row = s.Add<Row>("Row", {0, 0}, {10, 60}, column->object);
	row->spacing = {10, 10};
	auto* icon = s.Add<Image>("Icon", {0, 0}, {60, 60}, row->object);
	auto* name = s.Add<Image>("Name", {0, 0}, {10, 40}, row->object);
	name->object->AddComponent<LayoutItem>()->grow = 1;
	auto* text = s.Add<Text>("Text", {0, 0}, {10, 10}, column->object);
	text->text = "one\ntwo";
	text->size = 40;
	text->fit = TextFit::Height;
	s.Frames();
	EXPECT_EQ(column->object->GetComponent<Rect>()->Size(), Vec2(400, 5 + 60 + 10 + 100 + 5));
	EXPECT_EQ(Say(AreaOf(*icon->GetRect())), "780 565 840 625");
	EXPECT_EQ(Say(AreaOf(*name->GetRect())), "850 575 1140 615");
	EXPECT_EQ(Say(AreaOf(*text->GetRect())), "780 455 1140 555");
	// Nothing that the layout depends on has changed, so the next frame must leave the icon where
	// it was moved by hand.
	icon->GetRect()->SetPosition(icon->GetRect()->Position() - Vec2(0, 5)); // a button's press animation
	s.Frames();
	EXPECT_EQ(Say(AreaOf(*icon->GetRect())), "780 560 840 620");
	// An inactive child takes its spacing with it: the name now starts at 780, where the icon was,
	// and is 360 wide.
	icon->object->SetActive(false);
	s.Frames();
	EXPECT_EQ(Say(AreaOf(*name->GetRect())), "780 575 1140 615");
}

TEST(Ui, TextsBreakWhereTheyMayAndHideTheirTags) {
	Stage s;
	// A width of 0 sets no limit. Tags that are not understood stay in the text as letters, and a
	// line break at the end opens one more empty line. Each line is 50 high at size 40, and a
	// Chinese letter is 40 wide, so a width of 100 holds two.
	struct Case {
		std::string text, plain;
		float width;
		int lines;
	} cases[] = {
	    {"Get <color=#ffcc00>50</color> <sprite=Coin>now", "Get 50 now", 0, 1},
	    {"a < b <i>and</i> <color=nonsense>", "a < b <i>and</i> <color=nonsense>", 0, 1},
	    {"one two three", "one two three", 170, 2},
	    {"onetwothreefourfive", "onetwothreefourfive", 150, 3},
	    {"你好你好你好", "你好你好你好", 100, 3},
	    {"a\nb\n", "a\nb\n", 0, 3},
	};
	for (auto& c : cases) {
		auto* t = s.Add<Text>("Text", {0, 0}, {10, 10});
		t->text = c.text;
		t->size = 40;
		EXPECT_EQ(t->Plain(), c.plain);
		EXPECT_EQ(t->Measure(c.width).y, float(c.lines) * 50) << c.text;
	}
	auto* t = s.Add<Text>("Text", {0, 0}, {10, 10});
	// Three letters would fill 120 exactly, but then the comma would begin a line. With its letter
	// it moves down, and both lines are 80 wide.
	t->text = "你好好，";
	t->size = 40;
	EXPECT_EQ(t->Measure(120).x, 80); // the comma takes its letter along
	// Five letters fit into 200. Moving just the last one down with its full stop would leave a
	// line of 160; the expected 120 means three signs in each line.
	t->text = "你好你好你。";
	EXPECT_EQ(t->Measure(200).x, 120); // and the last letter takes the one before it
	t->text = "他太大吞不下，先吞他的手下！";
	EXPECT_EQ(t->Measure(430).x, 280); // two lines part at the comma, not within a word
	// Sets the text and measures it, so the inner call in the lines below runs first and its text
	// is replaced. The room is one more than "within 5" needs: the number would fit but its unit
	// would not, and so both go down and "within" is the widest line.
	auto width = [t](const char* text, float room) { return t->text = text, t->Measure(room).x; };
	EXPECT_EQ(width("within 5 m", width("within 5", 0) + 1), width("within", 0)) << "a number keeps its unit";
	EXPECT_EQ(width("敌人在 5 米内", width("敌人在 5", 0) + 1), width("敌人在", 0));
}

TEST(Ui, WithoutItsFontThereIsOneMessageAndLettersAreBoxes) {
	Content fonts{{"none.conf", "<fontconfig></fontconfig>"}};
	setenv("FONTCONFIG_FILE", (fonts.Folder() + "/none.conf").c_str(), 1);
	World w({});
	Font& font = w.Get<Font>();
	// The environment belongs to the whole process, so it is put back as soon as the font exists
	// and other tests find their fonts.
	unsetenv("FONTCONFIG_FILE");
	EXPECT_GT(font.Get(U'A', 30, false, 0).size.x, 5);
	EXPECT_GT(font.Get(U'糖', 30, true, 2).size.y, 5);
	EXPECT_EQ(w.errorCount, 1);
}

/// Else the system goes on composing words from the keys that steer.
TEST(Ui, AFieldThatClosesWhileItIsEditedEndsTheWriting) {
	SDL_SetHint(SDL_HINT_VIDEODRIVER, "offscreen");
	World w({.screen = {800, 600}});
	if (!w.Get<Screen>().Open()) GTEST_SKIP() << "there is no way to draw here";
	auto* field = w.Create("Field")->AddComponent<InputField>();
	w.Frame(0.01f);
	// The second round shows that a field which closed while being edited can be opened for
	// writing again.
	for (int time = 0; time < 2; time++) {
		field->object->SetActive(true);
		field->Select();
		EXPECT_TRUE(SDL_IsTextInputActive());
		field->object->SetActive(false);
		EXPECT_FALSE(SDL_IsTextInputActive());
	}
}

TEST(Ui, TheLatestPictureWins) {
	Stage s;
	auto* image = s.Add<Image>("Icon", {0, 0}, {10, 10});
	// Loaded beforehand, so the key can be shown at once while the coin may still be on its way.
	// The coin must not replace it when it arrives in one of the frames below. The true also gives
	// the rectangle the size of the picture, 128 x 128 in place of 10 x 10.
	s.w.assets.Load<Texture>("UI/Icons/Key");
	image->SetPicture("UI/Icons/Coin");
	image->SetPicture("UI/Icons/Key", true); // is there already
	EXPECT_EQ(image->picture.Path(), "UI/Icons/Key");
	EXPECT_EQ(image->GetRect()->Size(), Vec2(128, 128));
	s.Frames(3);
	EXPECT_EQ(image->picture.Path(), "UI/Icons/Key");
}

TEST(Ui, AWidgetThatEndsLeavesItsPictureAloneInThatVeryFrame) {
	World w({.headless = true, .screen = {64, 36}});
	w.Get<UiSystem>();
	SceneObject* canvas = w.Create("Canvas");
	canvas->AddComponent<Canvas>();
	SceneObject* face = w.Create("Face", canvas);
	// The canvas shows 1920 x 1080 units on 64 x 36 pixels, 30 units to a pixel, so the face is 30
	// pixels wide and a change of its colour is plain to see.
	Rect::Of(*face).SetSize({900, 900});
	face->AddComponent<Image>();
	w.Frame(0.02f);
	auto plain = w.Get<Screen>().Pixels();
	auto* button = face->AddComponent<Button>();
	button->interactable = false;
	w.Frame(0.02f);
	EXPECT_FALSE(w.Get<Screen>().Pixels() == plain);
	w.Destroy(button);
	w.Frame(0.02f);
	EXPECT_TRUE(w.Get<Screen>().Pixels() == plain);
}

/// Everything in the sample scene, by mouse and by pad alone.
struct UiSample : testing::Test {
	Stage s;
	UiSample() {
		s.w.LoadScene("samples/widgets");
		s.Frames(3);
	}
	bool Reads(std::string_view text) {
		auto texts = s.ui.VisibleTexts();
		return std::find(texts.begin(), texts.end(), text) != texts.end();
	}
	// Null when the object or the component is not in the scene. The tests use the result
	// directly, so their paths must match samples/widgets.
	template <class T>
	T* The(std::string_view path) {
		SceneObject* o = s.w.FindObject(path);
		return o ? o->GetComponent<T>() : nullptr;
	}
	// Runs after each test of this fixture, so an error counted anywhere on the way fails it, even
	// if all its own checks hold.
	~UiSample() override { EXPECT_EQ(s.w.errorCount, 0); }
};

TEST_F(UiSample, ByMouse) {
	EXPECT_TRUE(s.Click("Play"));
	EXPECT_TRUE(Reads("You pressed Play"));
	EXPECT_TRUE(s.Click("Give up"));
	s.Frames(30);
	EXPECT_FALSE(s.Click("Play")); // covered by the dialog
	EXPECT_TRUE(s.Click("Leave"));
	s.Frames(30);
	EXPECT_TRUE(Reads("Coward!"));
	EXPECT_FALSE(Reads("Really?"));

	EXPECT_TRUE(s.Click("Bag"));
	EXPECT_TRUE(s.Click("Bag")); // one is always on
	EXPECT_TRUE(The<Toggle>("Canvas/Pages/Tabs/Second")->IsOn());
	EXPECT_FALSE(The<Toggle>("Canvas/Pages/Tabs/First")->IsOn());
	EXPECT_FALSE(Reads("English"));
	EXPECT_TRUE(s.Click("First"));

	auto* track = The<Rect>("Canvas/Pages/Settings/Volume/Slider/Track");
	Vec4 area = AreaOf(*track);
	// Pressed 10 within the left end and let go 500 beyond the right one, so the value has to stop
	// at 1.
	s.Drag({{area.x + 10, area.y + 5}, {area.z + 500, area.y}});
	EXPECT_EQ(The<Slider>("Canvas/Pages/Settings/Volume/Slider")->Value(), 1);
	EXPECT_EQ(The<Image>("Canvas/Pages/Settings/Bar/Fill")->fill, 1);

	auto* languages = The<OptionList>("Canvas/Pages/Settings/Language/List");
	EXPECT_TRUE(s.Click("English"));
	EXPECT_TRUE(s.Click("Slimish"));
	EXPECT_EQ(languages->Value(), 2);
	// The chosen language now stands on the closed list, so the same word opens it again.
	EXPECT_TRUE(s.Click("Slimish"));
	EXPECT_TRUE(languages->IsOpen());
	s.Click({5, 5});
	EXPECT_FALSE(languages->IsOpen());

	EXPECT_TRUE(s.Click("Field"));
	// The tag must stay as typed and not format the field. The last letter is three bytes in UTF-8
	// but goes with a single backspace.
	s.input.Type("Blob<b>糖");
	s.Frames(2);
	s.input.PressKey("backspace");
	s.input.Type("!");
	s.Frames(2);
	EXPECT_EQ(The<InputField>("Canvas/Pages/Settings/Name/Field")->text, "Blob<b>!");
}

/// A line as it is after those keys and the letter "|".
TEST_F(UiSample, AFieldIsEditedAsOnAnyDesk) {
	// The text starts as "slime café" with the cursor at its end. In "Shift+Left Shift+Left Left"
	// the last key only gives up the selection at its left end, and so lands where "Left Left"
	// does and not one letter further.
	constexpr std::pair<const char*, const char*> Cases[] = {
	    {"Left Left", "slime ca|fé"},
	    {"Home Delete", "|lime café"},
	    {"Ctrl+Left Backspace", "slime|café"},
	    {"Ctrl+Backspace Ctrl+Delete", "slime |"},
	    {"Shift+Left Shift+Left Left", "slime ca|fé"},
	    {"Ctrl+A", "|"},
	    {"Ctrl+A Ctrl+X Ctrl+V Ctrl+V", "slime caféslime café|"},
	    {"Home Shift+Right Shift+Right Ctrl+C End Ctrl+V", "slime cafésl|"},
	    {"Left Shift+Home Delete", "|é"},
	};
	auto* field = The<InputField>("Canvas/Pages/Settings/Name/Field");
	field->limit = 0;
	EXPECT_TRUE(s.Click("Field"));
	auto press = [&](std::string keys) {
		std::istringstream words(keys);
		for (std::string word; words >> word;) {
			size_t plus = word.find('+');
			// "Ctrl+Left" is split into leftCtrl and Left. Without a plus, npos + 1 wraps round to
			// 0 and the key is the whole word. The key is let go before the one held with it, so
			// the pair stays together.
			std::string with = plus == word.npos ? "" : "left" + word.substr(0, plus), key = word.substr(plus + 1);
			if (!with.empty()) s.input.PressKey(with);
			s.input.PressKey(key);
			s.input.ReleaseKey(key);
			if (!with.empty()) s.input.ReleaseKey(with);
		}
	};
	for (auto& [keys, expected] : Cases) {
		field->SetText("slime café");
		press(keys);
		s.input.Type("|");
		s.Frames();
		EXPECT_EQ(field->text, expected) << keys;
	}
	EXPECT_TRUE(field->IsEditing());

	field->limit = 6;
	field->SetText("old");
	// Of the clipboard only the first line with content is taken, without the blanks before it.
	// The limit counts letters and not bytes: six letters here are eight bytes.
	s.input.SetClipboard("\r\n  SLIME糖99 \nand more");
	press("Ctrl+A Ctrl+V");
	s.Frames();
	EXPECT_EQ(field->text, "SLIME糖");

	auto at = [&](size_t letter) {
		auto [low, high] = field->label->GapAt(letter);
		return field->label->GetRect()->LocalToScreen((low + high) / 2.0f);
	};
	// From the gap before L to the gap after M, so the hyphen replaces LIM. The click at gap 3
	// then stands behind the E, which the backspace removes.
	s.Drag({at(1), at(4)});
	s.input.Type("-");
	s.Frames();
	EXPECT_EQ(field->text, "S-E糖");
	s.Click(at(3));
	press("Backspace");
	s.Frames();
	EXPECT_EQ(field->text, "S-糖");
}

/// Else the panel beside the field would open by a letter of the code.
TEST_F(UiSample, WhoeverWritesPressesNothingElse) {
	EXPECT_TRUE(s.Click("Field"));
	for (const char* key : {"b", "escape"}) s.input.PressKey(key);
	s.Frames();
	EXPECT_FALSE(s.input.Pressed("b"));
	EXPECT_TRUE(s.input.Pressed("escape"));
	s.input.ReleaseKey("b");
	s.Click({5, 5});
	s.input.PressKey("b");
	s.Frames();
	EXPECT_TRUE(s.input.Pressed("b"));
	s.input.ReleaseKey("b");

	auto* field = The<InputField>("Canvas/Pages/Settings/Name/Field");
	// A field that may not answer is selected and only then freed. It has to take up the writing
	// by itself, and so the b below must not reach anyone else.
	field->interactable = false; // a dialog covers it
	field->Select();
	field->interactable = true;
	s.Frames();
	s.input.PressKey("b");
	s.Frames();
	EXPECT_FALSE(s.input.Pressed("b"));
}

TEST_F(UiSample, ByTouch) {
	auto at = [&](std::string_view widget) { return s.ui.ScreenPointOf(s.ui.FindWidget(widget)).value_or(Vec2(0)); };
	// Down and up arrive before a single frame has run, and still have to count as a press.
	s.input.TouchDown(1, at("Play"));
	s.input.TouchUp(1);
	s.Frames(2);
	EXPECT_TRUE(Reads("You pressed Play"));
	EXPECT_FALSE(s.ui.IsPointerOver(1)); // the finger is gone
	Vec2 slider = at("Slider"), line = at("Sugar");
	s.input.TouchDown(1, slider); // two fingers at once
	s.input.TouchDown(2, line);
	// Finger 1 ends 360 pixels to the left, past the slider's beginning, while finger 2 sweeps the
	// list up by 180. Neither may disturb the other.
	for (int i = 0; i < 10; i++) {
		s.input.TouchMove(1, slider - Vec2(float(i * 40), 0));
		s.input.TouchMove(2, line + Vec2(0, float(i * 20)));
		s.Frames();
	}
	s.input.TouchUp(1);
	s.input.TouchUp(2);
	s.Frames(2);
	EXPECT_EQ(The<Slider>("Canvas/Pages/Settings/Volume/Slider")->Value(), 0);
	float swept = The<ScrollView>("Canvas/List/Items/View")->Offset().y;
	EXPECT_GT(swept, 100);
	s.Frames(10);
	EXPECT_GT(The<ScrollView>("Canvas/List/Items/View")->Offset().y, swept); // runs on
}

TEST_F(UiSample, WhatAFingerHoldsNoOtherOneTakes) {
	auto at = [&](std::string_view widget) { return s.ui.ScreenPointOf(s.ui.FindWidget(widget)).value_or(Vec2(0)); };
	auto* list = The<ScrollView>("Canvas/List/Items/View");
	auto* slider = The<Slider>("Canvas/Pages/Settings/Volume/Slider");
	Vec2 held = at("Slider"), line = at("Sugar");
	s.input.TouchDown(1, held), s.input.TouchDown(2, line), s.Frames();
	s.input.TouchMove(2, line + Vec2(0, 50)), s.Frames();
	float value = slider->Value(), offset = list->Offset().y;
	// Fingers 3 and 4 come down on what 1 and 2 already hold, and neither value may follow them.
	s.input.TouchDown(3, held - Vec2(60, 0)), s.input.TouchDown(4, line), s.Frames();
	s.input.TouchMove(3, held - Vec2(90, 0)), s.input.TouchMove(4, line + Vec2(0, 90)), s.Frames();
	EXPECT_EQ(slider->Value(), value);
	EXPECT_EQ(list->Offset().y, offset);
	s.input.TouchUp(2), s.Frames();
	// Finger 4 was at 90 when finger 2 left, so going to 130 moves the list by about 40, hence the
	// 30 as a lower bound.
	s.input.TouchMove(4, line + Vec2(0, 130)), s.Frames();
	EXPECT_GT(list->Offset().y, offset + 30) << "the list goes on with who is left";
}

TEST_F(UiSample, AThumbThatRollsOnAListsLineStillPressesIt) {
	int presses = 0;
	SceneObject* line = s.ui.FindWidget("Sugar");
	line->GetComponent<Button>()->onClick.Add([&] { presses++; });
	Vec2 at = *s.ui.ScreenPointOf(line);
	// On 1080 lines these are 20.5 and 22.7 pixels, on either side of the way at which a press
	// becomes a drag. Only the first one presses.
	for (float way : {0.019f, 0.021f}) {
		s.input.TouchDown(1, at), s.Frames();
		s.input.TouchMove(1, at + Vec2(0, way * 1080)), s.Frames();
		s.input.TouchUp(1), s.Frames(60);
	}
	EXPECT_EQ(presses, 1);
}

/// Small buttons, one of them on a card that is a button itself.
TEST(Ui, AFingerPressesTheNearestSmallButtonInReach) {
	Stage s;
	std::string heard;
	auto button = [&](const char* name, Vec2 at, Vec2 size, SceneObject* parent) {
		auto* made = s.Add<Button>(name, at, size, parent);
		made->onClick.Add([&heard, name] { heard += name; });
		return made;
	};
	SceneObject* panel = s.Add<Image>("Panel", {0, 0}, {1200, 800})->object;
	SceneObject* card = button("card ", {-300, 0}, {300, 300}, panel)->object;
	button("info ", {100, 100}, {40, 40}, card);
	button("left ", {200, 0}, {40, 40}, panel);
	button("right ", {290, 0}, {40, 40}, panel);
	button("off ", {200, -300}, {40, 40}, panel)->interactable = false;
	s.Add<Poked>("Ground", {0, 470}, {1920, 140});
	button("pause ", {0, 470}, {40, 40}, s.canvas);
	s.Frames(2);
	// Distance counts from a button's edge. The left one ends 20 above its middle, so a finger at
	// 59 is 39 away and presses it, and one at 61 is too far. At 244 it is 24 from left and 26
	// from right; at 246 it is the other way round. Info wins over its own card at a distance of
	// 30. At (0, 430) pause is 20 away, but the finger is on Ground, which hears the pointer
	// itself. The mouse has no such reach.
	struct Case {
		Vec2 at;
		const char *byFinger, *byMouse;
	};
	for (const Case& c : {Case{{200, 59}, "left ", ""}, {{200, 61}, "", ""}, {{244, 0}, "left ", ""}, {{246, 0}, "right ", ""},
	         {{-200, 50}, "info ", "card "}, {{-200, 30}, "card ", "card "}, {{-145, 100}, "info ", ""}, {{200, -260}, "", ""},
	         {{0, 430}, "", ""}, {{0, 470}, "pause ", "pause "}}) {
		SCOPED_TRACE(Say(Vec4(c.at, 0, 0)));
		Vec2 at = Vec2(960, 540) + c.at;
		heard.clear();
		s.input.TouchDown(1, at), s.input.TouchUp(1), s.Frames(2);
		EXPECT_EQ(heard, c.byFinger);
		heard.clear();
		s.Click(at);
		EXPECT_EQ(heard, c.byMouse);
	}
}

TEST_F(UiSample, ByPadAlone) {
	auto selected = [&] { return s.ui.Selected() ? s.ui.Selected()->Name() : ""; };
	s.Pad("DpadDown");
	EXPECT_EQ(selected(), "Primary");
	s.Pad("South");
	EXPECT_TRUE(Reads("You pressed Play"));
	for (int i = 0; i < 3; i++) s.Pad("DpadDown");
	EXPECT_EQ(selected(), "Danger");
	s.Pad("South");
	s.Frames(30);
	s.Pad("DpadDown"); // what is covered is out of reach
	EXPECT_TRUE(s.ui.Selected()->IsChildOf(s.w.FindObject("Canvas/Dialog"))) << selected();
	// Goes down and left by turns until Stay is found, six steps at most, so the test does not
	// depend on how the dialog places its buttons.
	for (int i = 0; i < 6 && selected() != "Stay"; i++) s.Pad(i % 2 ? "DpadLeft" : "DpadDown");
	s.Pad("South");
	s.Frames(30);
	EXPECT_FALSE(Reads("Really?"));
	s.Pad("DpadRight");
	EXPECT_TRUE(s.ui.Selected()->IsChildOf(s.w.FindObject("Canvas"))) << selected();
	s.ui.Select(s.w.FindObject("Canvas/List/Items/View/Content/Hammer"));
	// Six steps lead from Hammer over Drug, Sugar, Map, Ticket and Wing to Screw.
	for (int i = 0; i < 6; i++) s.Pad("DpadDown");
	s.Frames(20);
	EXPECT_EQ(selected(), "Screw"); // was scrolled away
	EXPECT_TRUE(s.ui.ScreenPointOf(s.ui.Selected()));
	s.ui.Select(s.w.FindObject("Canvas/Pages/Settings/Volume/Slider"));
	s.Pad("DpadLeft");
	EXPECT_NEAR(The<Slider>("Canvas/Pages/Settings/Volume/Slider")->Value(), 0.6f, 0.001f);
	s.Pad("DpadDown");
	EXPECT_EQ(selected(), "Switch");
	s.Pad("South");
	EXPECT_FALSE(The<Toggle>("Canvas/Pages/Settings/Music/Switch")->IsOn());
}

TEST_F(UiSample, AfterThePointerTheFirstKeyOnlyShowsWhereItWouldPress) {
	auto* slider = The<Slider>("Canvas/Pages/Settings/Volume/Slider");
	auto* music = The<Toggle>("Canvas/Pages/Settings/Music/Switch");
	s.input.MoveMouse({5, 5});
	s.Frames();
	auto after = [&](SceneObject* selected, const char* key, int times = 1) {
		// Moving the mouse makes the pointer the last thing used, which hides the focus. The
		// widget is selected all the same, so a key that acted at once would be noticed.
		s.input.MoveMouse(s.input.MousePosition() + Vec2(20, 0));
		s.ui.Select(selected);
		s.Frames(2);
		EXPECT_FALSE(s.ui.ShowsFocus());
		while (times-- > 0) s.input.PressKey(key), s.Frames(), s.input.ReleaseKey(key), s.Frames();
		EXPECT_TRUE(s.ui.ShowsFocus());
	};
	for (const char* key : {"enter", "space"}) {
		bool before = music->IsOn();
		after(music->object, key);
		EXPECT_EQ(music->IsOn(), before) << key;
		// The first press shows the focus and the second one switches, so two presses change the
		// value once.
		after(music->object, key, 2);
		EXPECT_NE(music->IsOn(), before) << key;
	}
	float before = slider->Value();
	after(slider->object, "a");
	EXPECT_EQ(slider->Value(), before);
	// The focus is visible by now, so this time the first key moves the slider.
	s.ui.Select(slider->object);
	s.input.PressKey("a"), s.Frames(), s.input.ReleaseKey("a"), s.Frames();
	EXPECT_LT(slider->Value(), before);
}

TEST_F(UiSample, AKeyThatSteersMovesNothingInWhatOpensMeanwhile) {
	s.w.FindObject("Canvas")->GetComponent<Canvas>()->first = nullptr;
	s.input.PressKey("s");
	s.Frames(60);
	// The key has been down for 60 frames already. Hammer must stay selected although it is still
	// held; only a new press steers.
	s.ui.Select(s.w.FindObject("Canvas/List/Items/View/Content/Hammer"));
	s.Frames(60);
	EXPECT_EQ(s.ui.Selected()->Name(), "Hammer");
	s.input.ReleaseKey("s"), s.Frames(), s.input.PressKey("s"), s.Frames(60);
	EXPECT_EQ(s.ui.Selected()->Name(), "Screw") << "held, it goes on to the end";
}

TEST_F(UiSample, ByTabAndSpace) {
	auto press = [&](const char* key) {
		s.input.PressKey(key);
		s.Frames();
		s.input.ReleaseKey(key);
		s.Frames();
	};
	// Twenty widgets and then Primary again, which shows that the way is closed. The order also
	// goes through the list's lines one by one.
	std::string way;
	for (int i = 0; i < 21; i++) press("tab"), way += s.ui.Selected()->Name() + " ";
	EXPECT_EQ(way,
	    "Primary First Second Third Hammer Drug Sugar Map Ticket Wing Screw Secondary Slider Reward Switch "
	    "Danger Check List Field Gear Primary ");
	s.input.PressKey("leftShift");
	press("tab");
	EXPECT_EQ(s.ui.Selected()->Name(), "Gear");
	s.input.ReleaseKey("leftShift");
	// Back to Primary, which the space presses below need to be selected.
	press("tab");

	// An enabled action that is bound to space takes the key for itself, so the selected button
	// must not hear it.
	InputAction dash;
	dash.bindings = {{.path = "<Keyboard>/space"}};
	dash.Enable();
	press("space");
	EXPECT_FALSE(Reads("You pressed Play"));
	dash.Disable();
	s.ui.Rest(0.5f);
	// Each press lasts two frames itself, so the presses come 22 and later 62 frames apart. The
	// rest of half a second is 30 frames, yet none of them may press Play, the late ones included.
	// After the arrow key below, space presses again.
	for (int frames : {20, 20, 20, 60, 60}) press("space"), s.Frames(frames); // still hammering
	EXPECT_FALSE(Reads("You pressed Play"));
	s.Frames(20);
	press("leftArrow");
	InputAction own;
	int uses = 0;
	// Bound to enter alone, yet it has to be performed when space presses the selected button, and
	// exactly once.
	own.bindings = {{.path = "<Keyboard>/enter"}};
	own.performed.Add([&](const InputContext&) { uses++; });
	own.Enable();
	press("space");
	EXPECT_TRUE(Reads("You pressed Play"));
	EXPECT_EQ(uses, 1) << "buttons without focus listen to Enter by themselves";
}
