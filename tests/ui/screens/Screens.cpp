/*
 * Opens each listed screen in a game of its own and leaves it by touch in Chinese, by keys in
 * English and by pad in English, each at another screen size. ScreenVisit does the work: Open
 * comes first, the checks after it put back what they change, and Leave then takes the steps of
 * the case. Two further tests try the pad's Start button and the keys bound to buttons without it.
 */
#include "tests/ui/screens/Screens.h"

#include <regex>

#include "engine/input/Input.h"
#include "engine/render/Screen.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/Graphic.h"
#include "engine/ui/Widgets.h"
#include "game/core/save/GamePlayerPrefs.h"
#include "game/core/util/VTUtils.h"
#include "game/data/SettingData.h"
#include "game/flow/rules/StageControl.h"
#include "game/input/UIBtnBind.h"
#include "game/input/UIManager.h"
#include "game/ui/widgets/GainPopups.h"
#include "game/ui/widgets/PanelBase.h"

namespace {
// Width to height is about 1.78, 1.33 and 2.33, so layouts are tried on a middling, a narrow and a
// very wide screen.
constexpr Int2 SmallPhone{1136, 640}, FourToThree{1024, 768}, UltraWide{1680, 720};
constexpr float ScreenSettles = 1.5f, BetweenPresses = 0.6f, LongestLeaving = 12; // s

/// A game that shows one screen.
class ScreenVisit : public Started {
public:
	ScreenVisit(const TempFolder& saves, const ScreenCase& screen, const char* language, Int2 size)
	    : Started(saves, screen.scene, language, Shots()), screen_(screen) {
		world.Get<Screen>().Resize(size);
	}
	// Runs even when an assertion has cut the test short, so errors logged at any point of the
	// visit fail it.
	~ScreenVisit() { EXPECT_EQ(world.errors, std::vector<std::string>()); }

	/// `useDevice` does nothing but make the game show that device's prompts.
	void Open(const char* pictureName, const std::function<void()>& useDevice) {
		ASSERT_TRUE(Reaches(screen_.scene));
		screen_.open(*this);
		// Comes before the picture and the look at the texts, so that both see the prompts of this
		// device.
		useDevice();
		Play(ScreenSettles);
		if (Shots()) SavePicture(pictureName);
		ASSERT_TRUE(IsShown());
		// The first finds keys and marks left in a text, such as "{0" or a colour tag. The second
		// finds "1 coins" but passes "21 coins" and "0.1 seconds", as no digit or point may stand
		// before the 1.
		static const std::regex rawKey(R"(@\w|[A-Za-z]:[A-Za-z]|\{\d|\\n|</?color)"), oneOfMany(R"((^|[^.,:/\d])1 [a-z]+s\b)");
		for (const std::string& text : Ui().VisibleTexts())
			EXPECT_FALSE(std::regex_search(text, rawKey) || std::regex_search(text, oneOfMany)) << text;
	}
	/// All around the settings and what leads to them changes to English and back, at once, and so does a choice below them.
	void ChangesLanguage() {
		auto chinese = Texts();
		// Nothing is played between the switch and the check: the texts must change within the
		// call, without waiting for a frame.
		Speak(SystemLanguage::English);
		ExpectEnglish();
		Speak(SystemLanguage::ChineseSimplified);
		for (auto& [text, now] : Texts()) {
			// What opens a panel in these tests may have altered the scene behind it.
			if (screen_.widget && !(MakesWay() && UISortOrder::Of(text->object) == UIManager::TopOrder())) continue;
			// A text made since the first look has nothing to be compared with and is passed over.
			if (auto before = chinese.find(text); before != chinese.end()) EXPECT_EQ(now, before->second) << text->object->Path();
		}
	}
	/// Opened again in another language it has nothing left of the first.
	void OpensInEnglish() {
		auto isOpen = [](ModalPanel* panel) { return panel->IsOpen(); }; // another panel lay below
		// Comes after Leave. A panel still open would mix its old texts with the new ones, so such
		// cases are left out.
		if (!screen_.opensAgain || std::ranges::any_of(world.FindAll<ModalPanel>(), isOpen)) return;
		Speak(SystemLanguage::English);
		screen_.open(*this);
		Play(ScreenSettles);
		ExpectEnglish(true);
	}
	/// News that comes just now lies on nothing that is to be read.
	void NewsCoversNoText() {
		GiftResTipPanel::ShowGift(BuilderItemType::BattleSleepBag, "10%");
		Play(0.6f);
		auto* news = world.Find<GiftResTipPanel>();
		if (!news) return; // a scene without a place for it
		auto [low, high] = UiSystem::ShownBox(*news->object->Find("Body")->GetComponent<Image>());
		for (const UiSystem::Sight& s : Ui().VisibleGraphics()) {
			auto* text = SceneObject::As<Text>(s.graphic);
			// Left out are empty and scene texts, those less than half visible, and the news' own.
			if (!text || text->text.empty() || s.isInScene || s.alpha < 0.5f || text->object->IsChildOf(news->object)) continue;
			if (text->GetRect()->FindCanvas()->order < 0) continue; // numbers over the heads of who fights
			auto [from, to] = UiSystem::ShownBox(*text);
			// Boxes that merely touch don't count: a text ending at x = 200 is clear of news that
			// begins at 200.
			bool isCovered = from.x < high.x && from.y < high.y && to.x > low.x && to.y > low.y;
			if (news->object->GetComponent<Group>()->alpha > 0 && isCovered) ADD_FAILURE() << "news lies on " << text->Plain();
		}
		// Taken away at once, so that it can't get in the way of the checks and presses that
		// follow.
		news->DestroySelf();
	}
	/// The first press is answered: the page that is open already would stay as it is.
	void BeginsAtNoOpenPage() {
		SceneObject* focused = Ui().Selected();
		auto* pages = focused ? focused->GetInParents<ToggleGroup>() : nullptr;
		// Checked only while the first page is open; with no focus, or a focus outside the tabs,
		// there is nothing to check.
		if (pages && pages->Active() == pages->Toggles().front()) EXPECT_NE(pages->Active()->object, focused) << focused->Path();
	}
	/// Wherever there are tabs, the same two keys turn them.
	void TurnsItsTabs() {
		for (ToggleGroup* tabs : world.FindAll<ToggleGroup>()) {
			Ref<Toggle> first = tabs->Active();
			if (!first || tabs->Toggles().size() < 2 || UISortOrder::Of(tabs->object) < UIManager::TopOrder()) continue;
			// Turns away from the end first, so nothing depends on tabs going round: from the last
			// of three, Q leads to the second and E back to the third. Ending on the tab it began
			// with matters, as the steps of Leave count from there.
			bool isLast = first.Get() == tabs->Toggles().back();
			for (const char* key : {isLast ? "Q" : "E", isLast ? "E" : "Q"}) {
				Toggle* before = tabs->Active();
				input.PressKey(key), Play(0.1f), input.ReleaseKey(key), Play(0.3f);
				EXPECT_NE(tabs->Active(), before) << key << " in " << tabs->object->Path();
			}
			EXPECT_EQ(tabs->Active(), first.Get());
		}
	}
	/// What Escape can't close makes room for the pause, and goes on after it.
	void MakesWayForThePause(const std::function<void(bool)>& press) {
		if (!MakesWay()) return;
		UISortOrder* before = UIManager::Instance()->Highest();
		// The first press must put something else on top, the second must bring the same panel
		// back.
		for (bool isAway : {true, false}) {
			press(true), Play(0.1f), press(false), Play(0.5f);
			EXPECT_EQ(UIManager::Instance()->Highest() != before, isAway);
		}
	}
	std::optional<Vec2> PlaceOf(const char* widget) {
		SceneObject* object = Ui().FindWidget(widget);
		return object ? Ui().ScreenPointOf(object) : std::nullopt;
	}
	void Resize(Int2 size) {
		world.Get<Screen>().Resize(size);
		// Gives the layout time to follow before anyone asks for places.
		Play(0.1f);
	}
	void TakePictureAt(Int2 size, const char* name) {
		if (!Shots()) return;
		Int2 before(world.Get<Screen>().Size());
		Resize(size);
		SavePicture(name);
		// The checks that follow are meant for the size the test began with.
		Resize(before);
	}
	/// Takes each step by `down` and `up`; then the screen must go, and not before the last.
	void Leave(const ScreenCase::Steps& steps, const std::function<void(const char*)>& down,
	    const std::function<void(const char*)>& up) {
		for (const char* step : steps) {
			// Asked before each step, so a screen that goes too early is reported with the step
			// that was still to come.
			ASSERT_TRUE(IsShown()) << "gone before " << step;
			down(step);
			Play(0.06f);
			up(step);
			Play(BetweenPresses);
		}
		// Leaving may take a while, so it looks every 0.2 s and gives up after 12 s.
		for (float waited = 0; IsShown() && waited < LongestLeaving; waited += 0.2f) Play(0.2f);
		EXPECT_FALSE(IsShown());
	}

	Input& input = world.Get<Input>();

private:
	// The folder for pictures; unset, none are taken. With "out", the case Boss gives
	// "out/Boss-phone.png".
	static const char* Shots() { return std::getenv("SHOTS"); }
	void SavePicture(const std::string& name) {
		world.Get<Screen>().SavePicture(std::string(Shots()) + "/" + screen_.name + "-" + name + ".png");
	}
	void Speak(SystemLanguage language) {
		SettingData::Instance()->Language = int(language);
		SettingData::Instance()->SetLanguage();
	}
	/// It is a panel over which the pause can be opened, and so the settings: Escape has nothing to do there.
	bool MakesWay() const { return screen_.widget && screen_.keys.front() != std::string_view("Escape"); }
	void ExpectEnglish(bool alsoInPanels = false) {
		// Looks for the first bytes of Chinese characters in UTF-8: 中 is E4 B8 AD. Later bytes lie
		// between 80 and BF and ASCII below 80, so neither is mistaken for one.
		auto isChinese = [](char c) { return uint8_t(c) >= 0xE3 && uint8_t(c) <= 0xE9; };
		for (auto& [text, now] : Texts()) {
			auto* panel = text->object->GetInParents<UISortOrder>();
			bool isSettings = panel && (panel->object->Name() == "PausePanel" || panel->object->Name() == "SettingPanel");
			// Texts outside panels are always checked, and those of the pause and settings. Other
			// panels count only if the settings can be opened over them or they were opened after
			// the switch.
			if (panel && !isSettings && !alsoInPanels && !MakesWay()) continue;
			// The language's own name stays Chinese in the list of languages.
			if (now != "中文" && std::any_of(now.begin(), now.end(), isChinese))
				ADD_FAILURE() << text->object->Path() << " still says " << now;
		}
	}
	std::map<Text*, std::string> Texts() {
		std::map<Text*, std::string> texts;
		for (Text* text : world.FindAll<Text>()) texts[text] = text->Plain();
		return texts;
	}
	UiSystem& Ui() { return world.Get<UiSystem>(); }
	// Without a widget the scene is the screen, and panels opened over it change nothing until
	// another scene is active.
	bool IsShown() { return screen_.widget ? Ui().FindWidget(screen_.widget) != nullptr : world.ActiveScene() == screen_.scene; }

	const ScreenCase& screen_;
};
} // namespace

TEST_P(Screens, IsLeftByTouchInChinese) {
	TempFolder saves;
	ScreenVisit visit(saves, GetParam(), "zh_CN", SmallPhone);
	ASSERT_NO_FATAL_FAILURE(visit.Open("phone", [&] { visit.input.TouchDown(1, {1, 1}), visit.input.TouchUp(1); }));
	visit.ChangesLanguage();
	// The phone's own size comes last, so the screen is left at the size it was opened in. Only
	// the first tap is looked for, as later ones may not be there yet.
	for (Int2 size : {FourToThree, UltraWide, SmallPhone}) {
		visit.Resize(size);
		ASSERT_TRUE(visit.PlaceOf(GetParam().taps.front())) << "out of reach at " << size.x << "x" << size.y;
	}
	auto touch = [&](const char* widget) {
		std::optional<Vec2> place = visit.PlaceOf(widget);
		// Ends only this lambda: the failure is noted, and Leave still lifts the finger and goes
		// on.
		ASSERT_TRUE(place) << widget;
		visit.input.TouchDown(1, *place);
	};
	visit.Leave(GetParam().taps, touch, [&](const char*) { visit.input.TouchUp(1); });
	visit.OpensInEnglish();
}

TEST_P(Screens, IsLeftByKeys) {
	TempFolder saves;
	ScreenVisit visit(saves, GetParam(), "en", FourToThree);
	ASSERT_NO_FATAL_FAILURE(visit.Open("tablet", [&] { visit.input.PressKey("F9"), visit.input.ReleaseKey("F9"); }));
	// Goes first, before the tab and pause keys can move the focus.
	visit.BeginsAtNoOpenPage();
	visit.TakePictureAt(SmallPhone, "phone-english");
	visit.NewsCoversNoText();
	visit.TurnsItsTabs();
	visit.MakesWayForThePause([&](bool down) { down ? visit.input.PressKey("Escape") : visit.input.ReleaseKey("Escape"); });
	visit.Leave(
	    GetParam().keys, [&](const char* key) { visit.input.PressKey(key); },
	    [&](const char* key) { visit.input.ReleaseKey(key); });
}

TEST_P(Screens, IsLeftByPad) {
	TempFolder saves;
	ScreenVisit visit(saves, GetParam(), "en", UltraWide);
	// Connected before Open, which already presses a button of pad 0.
	visit.input.ConnectPad("Gamepad");
	ASSERT_NO_FATAL_FAILURE(visit.Open(
	    "wide", [&] { visit.input.PadButton(0, "RightStickPress", true), visit.input.PadButton(0, "RightStickPress", false); }));
	visit.MakesWayForThePause([&](bool down) { visit.input.PadButton(0, "Start", down); });
	visit.Leave(
	    GetParam().buttons, [&](const char* button) { visit.input.PadButton(0, button, true); },
	    [&](const char* button) { visit.input.PadButton(0, button, false); });
}

TEST(Keys, StartOfAPadOpensNothingOverWhatEscapeCloses) {
	for (std::string name : {"ItemShop", "CityTable"}) {
		// Compares by content, as `name` is a std::string. The result is used unchecked, so both
		// names must stay in RunScreens.
		const ScreenCase& screen = *std::ranges::find(RunScreens, name, &ScreenCase::name);
		TempFolder saves;
		Started game(saves, screen.scene);
		ASSERT_TRUE(game.Reaches(screen.scene));
		screen.open(game), game.Play(1);
		UISortOrder* top = UIManager::Instance()->Highest();
		auto& input = game.world.Get<Input>();
		input.ConnectPad("Gamepad");
		input.PadButton(0, "Start", true), game.Play(0.1f), input.PadButton(0, "Start", false), game.Play(0.5f);
		EXPECT_EQ(UIManager::Instance()->Highest(), top) << name;
	}
}

TEST(Keys, CloseWhatAClickOnTheirButtonHasOpened) {
	std::string closed;
	for (const char* scene : {"Endless", "Mainbase", "MergeScene"}) {
		TempFolder saves;
		Started game(saves, "Title");
		// Stored while the title is up, so that the scene loaded next finds it.
		GamePlayerPrefs::SetInt(StageControl::LEVEL_STR, 7);
		game.world.LoadScene(scene), game.Play(4);
		auto& input = game.world.Get<Input>();
		for (Ref<UIBtnBind> bind : game.world.FindAll<UIBtnBind>()) {
			auto place = game.world.Get<UiSystem>().ScreenPointOf(bind->object->Parent());
			// Cuts off the 11 characters of the prefix, so "<Keyboard>/escape" gives "escape"; the
			// first binding has to be one of the keyboard.
			std::string key = bind->actionRef.bindings.front().path.substr(std::string_view("<Keyboard>/").size());
			if (!place || key == "enter" || key == "h") continue; // this one leads home
			int order = UIManager::Instance()->HighestOrder();
			input.MoveMouse(*place), game.Play(0.1f);
			input.PressMouse(), game.Play(0.1f), input.ReleaseMouse(), game.Play(0.6f);
			// The click opened nothing on top, so there is nothing for the key to close.
			if (UIManager::Instance()->HighestOrder() == order) continue;
			input.PressKey(key), game.Play(0.1f), input.ReleaseKey(key), game.Play(0.6f);
			EXPECT_EQ(UIManager::Instance()->HighestOrder(), order) << key << " in " << scene;
			closed += key + " ";
		}
	}
	// Keys in the order they were tried, scene by scene. The exact list also fails when a button
	// stops opening its panel, which the loop alone would pass over; a new button with a key has
	// to be added here.
	EXPECT_EQ(closed, "escape b escape b m g f ");
}
