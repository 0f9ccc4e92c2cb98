/*
 * Plays panels, dialogs, tips and small layout widgets on a Stage built from scene JSON, and
 * checks what a player would see or what state is left behind. A test builds its stage, calls a
 * widget or presses a key, lets time pass with Play or Frames, and then compares. The pause count
 * of GameManager is the state that panels and dialogs share with the rest of the game, so several
 * tests take a pause of their own first and look for it at the end. Calls joined by commas run
 * from left to right, and that order is part of what is tested.
 */
#include "engine/ui/Canvas.h"
#include "game/core/GameManager.h"
#include "game/core/SceneInstance.h"
#include "game/core/util/Numbers.h"
#include "game/data/SettingData.h"
#include "game/data/tables/StringTemplate.h"
#include "game/ui/widgets/DialogPanel.h"
#include "game/ui/widgets/FlyTipPanel.h"
#include "game/ui/widgets/GainPopups.h"
#include "game/ui/widgets/LayoutWidgets.h"
#include "game/ui/widgets/PropertyTipDialog.h"
#include "game/ui/widgets/UiHelpers.h"
#include "tests/Stage.h"

// Pauses are counted rather than switched, so a test can tell whose is left: 2 is somebody else's
// and the panel's, 1 is the other one alone.
static int Pauses() { return GameManager::Instance()->PauseCount(); }

TEST(Panels, FollowTheRoundBelowAManager) {
	// The same HomePanel stands twice, once below a PanelManager and once without one, so that the
	// second shows what happens when nobody manages it.
	Stage stage(R"("All": {"PanelManager": {}, "children": {"In": {"HomePanel": {}}}}, "Out": {"HomePanel": {}})");
	// The JSON doesn't switch it off, so it is the manager that hides it from the start.
	EXPECT_FALSE(stage.At("All/In").IsActive());
	// Both are switched on by hand. Out is still on at the end, which shows that the change of
	// state reaches a panel through its manager.
	stage.At("All/In").SetActive(true), stage.At("Out").SetActive(true);
	GameManager::Instance()->ChangeGameState(GameState::Fail);
	EXPECT_TRUE(stage.At("All/In").IsActive());
	GameManager::Instance()->ChangeGameState(GameState::Playing);
	EXPECT_FALSE(stage.At("All/In").IsActive());
	EXPECT_TRUE(stage.At("Out").IsActive());
}

TEST(Panels, AModalOneHoldsOnePauseAndRunsItsActionOnce) {
	Stage stage(R"("Shop": {"from": "UI/Widgets/Modal", "active": false, "ModalPanel": {}})");
	// The panel is found although it starts inactive.
	auto& shop = *SceneInstance<ModalPanel>();
	std::vector<int> pausesAtClose;
	GameManager::Instance()->GamePause(); // somebody else's
	// Open and then Show ask for the same panel twice. It may still add just one pause, which
	// gives 1 + 1 = 2.
	shop.Open([&] { pausesAtClose.push_back(Pauses()); });
	shop.Show();
	EXPECT_EQ(Pauses(), 2);
	// The second Close has to find nothing to do; otherwise the action would run twice, or the
	// pause of somebody else would be released.
	shop.Close(), shop.Close();
	// This action shows the panel again in the middle of its closing, so Close mustn't hide
	// anything after it has run the action.
	shop.Open([&] { shop.Show(); });
	shop.Close();
	// One entry means one run; its value 1 means that the panel had given back its own pause
	// before the action ran.
	EXPECT_EQ(pausesAtClose, std::vector{1});
	EXPECT_TRUE(shop.object->IsActive()) << "its action opened it again";
	// The panel is destroyed while open and must give back its pause on that way, too: 2 becomes
	// 1.
	stage.world.Destroy(shop.object), stage.Frames(1);
	EXPECT_EQ(Pauses(), 1);
}

TEST(Panels, OneThatWasClosedBelowADialogShowsWhenItFollowsAnother) {
	Stage stage(R"("Shop": {"from": "UI/Widgets/Modal", "active": false, "ModalPanel": {}},
		"Chest": {"from": "UI/Widgets/Modal", "active": false, "ModalPanel": {},
			"children": {"Window": {"children": {"Close": {"Button": {"onClick": "Canvas/Chest:Close"}}}}}})");
	auto& shop = stage.Get<ModalPanel>("Shop");
	shop.Show();
	// The dialog lies above Shop, and its OK closes Shop underneath it.
	DialogPanel::ShowDialogOK("", "", [&] { shop.Close(); }, true);
	stage.Play(0.3f), stage.Key("enter"), stage.Play(0.3f);
	// Shop is shown again from within the closing of Chest, which is when one panel takes over
	// from another.
	stage.Get<ModalPanel>("Chest").Open([&] { shop.Show(); });
	stage.Play(0.3f), stage.Key("escape"), stage.Play(0.3f);
	// A fade or a block left over from the earlier closing would show here as an alpha below 1 or
	// a button that can't be pressed.
	EXPECT_EQ(stage.Get<Group>("Shop").alpha, 1);
	EXPECT_TRUE(stage.Get<Button>("Shop/Window/Close").CanInteract());
}

TEST(Panels, KeysDoNotReachThroughAModalOneWithNothingToChoose) {
	Stage stage(R"("Buy": {"from": "UI/Widgets/PrimaryButton"},
		"Notice": {"from": "UI/Widgets/Modal", "active": false, "ModalPanel": {}})");
	int bought = 0;
	stage.Get<Button>("Buy").onClick.Add([&] { bought++, stage.Get<ModalPanel>("Notice").Show(); });
	stage.Get<Button>("Buy").Select();
	// The first Enter buys and thereby opens Notice. The second comes while Notice is open, and
	// would make it 2 if it reached the button beneath.
	stage.Key("enter"), stage.Play(0.3f), stage.Key("enter");
	EXPECT_EQ(bought, 1);
	// Nothing selects Buy again here, so the third Enter counts only if closing Notice returns the
	// focus to it.
	stage.Get<ModalPanel>("Notice").Close(), stage.Play(0.1f), stage.Key("enter");
	EXPECT_EQ(bought, 2) << "the focus is back";
}

TEST(Panels, TheEndOfARunIsAnsweredWithoutAPointer) {
	// The whole way is walked twice, with the keyboard and with the pad, each time on a fresh
	// stage.
	for (bool pad : {false, true}) {
		Stage stage;
		stage.world.LoadScene("Endless"), stage.Play(2);
		GameManager::Instance()->ChangeGameState(GameState::Fail), stage.Play(4);
		// The same press opens the pause panel first and closes it the second time, even after the
		// run has failed.
		for (bool isPaused : {true, false}) {
			pad ? stage.Pad("Start") : stage.Key("escape");
			EXPECT_EQ(stage.world.FindObject("Common/CanvasTop/PausePanel")->IsActive(), isPaused);
			stage.Play(0.6f);
		}
		// One step to the left and a confirmation must be enough to get from the end of the run to
		// the main base.
		pad ? stage.Pad("DpadLeft") : stage.Key("leftArrow");
		pad ? stage.Pad("South") : stage.Key("enter");
		stage.Play(3);
		EXPECT_EQ(stage.world.ActiveScene(), "Mainbase");
	}
}

TEST(Dialogs, EachAnswerReleasesItsOwnPauseOnly) {
	// The four cases pair a dialog that pauses or doesn't with an answer of OK or No.
	for (bool pause : {false, true})
		for (bool ok : {false, true}) {
			Stage stage;
			GameManager::Instance()->GamePause();
			std::vector<int> pausesAtOk;
			DialogPanel::ShowDialogNew("Title", "Really?", [&] { pausesAtOk.push_back(Pauses()); }, pause);
			stage.Play(0.3f);
			EXPECT_TRUE(stage.Reads("Really?"));
			// The bool counts as 0 or 1 on top of the pause taken above.
			EXPECT_EQ(Pauses(), 1 + pause);
			auto& dialog = *stage.world.Find<DialogPanel>();
			ok ? dialog.OnOKClick() : dialog.OnNoClick();
			// After an OK it mustn't run the action again, and after a No it mustn't turn the
			// answer round. Neither may it release a second pause.
			dialog.OnOKClick(); // a second finger in the same frame
			stage.Frames(1);
			EXPECT_EQ(Pauses(), 1);
			// The recorded 1 shows that the dialog's own pause was already gone when its action
			// ran, also in the case where it had taken one.
			EXPECT_EQ(pausesAtOk, ok ? std::vector{1} : std::vector<int>());
			EXPECT_FALSE(stage.world.Find<DialogPanel>(true));
		}
}

TEST(Panels, HoweverManyLieOnOneAnotherItIsAsDarkBehindThem) {
	Stage stage(R"("Shop": {"from": "UI/Widgets/Modal", "active": false, "ModalPanel": {}},
		"Chest": {"from": "UI/Widgets/Modal", "active": false, "ModalPanel": {}})");
	// Multiplies the light that every visible Dim lets through. Two of 0.6 would leave 0.4 * 0.4 =
	// 0.16 and so a darkness of 0.84 instead of 0.6, which is how stacked shades would be noticed.
	auto darkness = [&] {
		stage.Play(0.3f);
		float light = 1;
		for (auto& s : stage.world.Get<UiSystem>().VisibleGraphics())
			if (s.graphic->object->Name() == "Dim") light *= 1 - s.alpha;
		return 1 - light;
	};
	auto &shop = stage.Get<ModalPanel>("Shop"), &chest = stage.Get<ModalPanel>("Chest");
	shop.Show();
	float one = darkness();
	// Without this the comparisons below would also hold if no shade were drawn at all.
	EXPECT_GT(one, 0.5f);
	chest.Show();
	EXPECT_FLOAT_EQ(darkness(), one);
	DialogPanel::ShowDialogOK("", "", [] {}, true);
	EXPECT_FLOAT_EQ(darkness(), one);
	// The dialog and Chest go in quick succession with no wait between them, and the one shade has
	// to end up behind Shop.
	stage.Key("enter");
	chest.Close();
	EXPECT_FLOAT_EQ(darkness(), one);
	shop.Close();
	EXPECT_FLOAT_EQ(darkness(), 0);
}

TEST(Dialogs, OneKeyAnswersOneOfTwo) {
	Stage stage;
	std::string agreed;
	// The text is captured by value because the loop variable is gone by the time an answer is
	// given.
	for (const char* text : {"first", "second"}) DialogPanel::ShowDialogNew("", text, [&, text] { agreed += text; }, true);
	// Escape declines the upper dialog, "second", and Enter then accepts the one below. If Escape
	// had closed both, nothing would be agreed to; if it had closed the lower one, it would be
	// "second".
	stage.Play(0.3f), stage.Key("escape"), stage.Play(0.1f), stage.Key("enter");
	EXPECT_EQ(agreed, "first");
	EXPECT_EQ(Pauses(), 0);
}

TEST(Tips, ToastsGoByThemselvesEvenInAPause) {
	Stage stage;
	GameManager::Instance()->GamePause();
	FlyTipPanel::ShowFlyTip("one"), FlyTipPanel::ShowFlyTipSmall("two");
	// After one second both can be read, after three both are gone, although the game stands still
	// throughout.
	stage.Play(1);
	EXPECT_TRUE(stage.Reads("one") && stage.Reads("two"));
	stage.Play(2);
	EXPECT_FALSE(stage.world.Find<FlyTipPanel>(true));
}

TEST(Tips, NewsTakesTurnsAndWaitsForPanels) {
	Stage stage(R"("Shop": {"from": "UI/Widgets/Modal", "active": false, "ModalPanel": {}})");
	auto& shop = stage.Get<ModalPanel>("Shop");
	// Gives the numbers of the messages that can be read after that time: "78" would mean that
	// both show at once. The wording comes from the string table, so the test doesn't depend on
	// it.
	auto readsAfter = [&](float seconds) {
		stage.Play(seconds);
		std::string tokens;
		for (const char* number : {"7", "8"})
			if (stage.Reads(FillText(StringTemplate::TextOf("@TokenTipsPanel:BattleLayerDesc"), {number}))) tokens += number;
		return tokens;
	};
	shop.Show();
	TokenResTipPanel::ShowBattleToken(7), TokenResTipPanel::ShowBattleToken(8);
	// Five seconds under an open panel mustn't use up the turn of either message.
	EXPECT_EQ(readsAfter(5), "");
	shop.Close();
	EXPECT_EQ(readsAfter(1), "7");
	shop.Show();
	EXPECT_EQ(readsAfter(1), "");
	shop.Close();
	EXPECT_EQ(readsAfter(2.5f), "7") << "there was no time to read it before";
	// By now "7" has been readable for 2.5 seconds on end, so this short cover ends its turn and
	// "8" follows.
	shop.Show(), stage.Play(0.5f), shop.Close();
	EXPECT_EQ(readsAfter(1), "8");
	stage.Play(4);
	EXPECT_FALSE(stage.world.Find<TokenResTipPanel>(true));
}

TEST(Tips, ATooltipStaysOnTheScreenUntilTheNextPress) {
	Stage stage;
	// The shift is how far the tip is pushed inwards from where it was asked for: near the left
	// edge 50 becomes 310, near the right one 1900 becomes 1610, and in the middle it stays at
	// 960.
	for (auto [x, shift] : {std::pair(50.f, 260.f), {960, 0}, {1900, -290}}) {
		PropertyTipDialog::ShowTip("text", "name", {x, 500, 0});
		stage.Play(0.2f);
		auto* tip = stage.world.Find<PropertyTipDialog>();
		ASSERT_TRUE(tip);
		EXPECT_NEAR(tip->object->Find("Back")->Position().x, x + shift, 0.01);
		// A touch and a button of the pad both have to count as the next press.
		x < 100 ? stage.Tap({5, 5}) : stage.Pad("North");
		EXPECT_FALSE(stage.Reads("text"));
	}
	// Three tips were shown, yet there is one dialog, even counting inactive ones.
	EXPECT_EQ(stage.world.FindAll<PropertyTipDialog>(true).size(), 1u);
}

TEST(Helpers, RowsThatAreFilledAgainAnswerForTheirNewItemOnce) {
	Stage stage(R"("List": {"Rect": {}, "Column": {}, "children": {"Row": {"from": "UI/Widgets/RowItem"}}})");
	SceneObject& list = stage.At("List");
	std::string bought;
	// A std::function, because the click handler made inside it has to call it again.
	std::function<void(std::string)> fill = [&](std::string items) {
		Ui::FillList(list, items, [&](SceneObject& row, char item) {
			// The item is copied since the parameter ends with the callback, whereas the click
			// comes later.
			Ui::OnClick(row.GetComponent<Button>(), &list, [&, item] { bought += item, fill("xy"); });
		});
	};
	fill("abc");
	Button& second = *list.Children()[1]->GetComponent<Button>();
	// The first click buys "b" and refills the list while that click is still being handled. The
	// second falls on the same row, which now stands for "y", and must not buy it yet.
	second.Click(), second.Click();
	stage.Play(0.4f);
	second.Click();
	// After the short wait the row buys its new item once. A handler left from the first filling
	// would have added another "b".
	EXPECT_EQ(bought, "by");
	// Three rows have become two, so the surplus one no longer counts.
	EXPECT_EQ(list.GetAllInChildren<Button>().size(), 2u);
	fill("");
	EXPECT_TRUE(list.GetAllInChildren<Button>().empty());
}

TEST(Helpers, TheLatestIconWins) {
	Stage stage(R"("Icon": {"Rect": {}, "Image": {}})");
	auto& icon = stage.Get<Image>("Icon");
	Ui::SetIcon(&icon, "UI/Icons/Map"), stage.Frames(2);
	Ui::SetIcon(&icon, "UI/Icons/Lock"); // still to be loaded
	// This request ends with its fallback, Map. The Lock asked for just before must not replace it
	// when its loading finishes later.
	Ui::SetIcon(&icon, "UI/Icons/Nothing", "UI/Icons/Map");
	stage.Frames(2);
	EXPECT_EQ(icon.picture.Path(), "UI/Icons/Map");
}

TEST(LayoutWidgets, APagerTurnsByButtonsDragsAndTime) {
	Stage stage(R"("Pager": {"Rect": {"size": [500, 300]}, "Image": {}, "ScrollView": {}, "PageView": {}, "children": {
		"Content": {"Rect": {}, "children": {"A": {}, "B": {}, "C": {"active": false}}}}})");
	auto& pager = stage.Get<PageView>("Pager");
	// Moving right leads to the page before, as a drag to the right does. Without wrapping, the
	// pager stays within its pages, which count from 1.
	pager.MoveRight(false);
	EXPECT_EQ(pager.Page(), 1);
	// With true it wraps from page 1 to page 3, and MoveLeft(false) doesn't wrap onwards from
	// there. C therefore counts as a page although it starts inactive.
	pager.MoveRight(true), pager.MoveLeft(false), stage.Play(2);
	EXPECT_NEAR(stage.At("Pager/Content/C").Position().x, 960, 1);
	// From page 3 a drag of 140 springs back, while 160 turns to page 2 and 160 the other way
	// returns to 3. The limit lies between the two lengths.
	for (auto [by, page] : {std::pair(140.f, 3), {160, 2}, {-160, 3}}) {
		stage.input.TouchDown(1, {960, 540}), stage.Frames(1);
		stage.input.TouchMove(1, {960 + by, 540}), stage.Frames(1);
		stage.input.TouchUp(1), stage.Play(2);
		EXPECT_EQ(pager.Page(), page) << by;
	}
	pager.autoPlay = true;
	// From the last page the time leads on to the first.
	stage.Play(3.5f);
	EXPECT_EQ(pager.Page(), 1);

	pager.autoPlay = false, stage.Play(2);
	stage.input.TouchDown(1, {960, 540}), stage.Frames(1);
	stage.input.TouchMove(1, {860, 540}), stage.Frames(1);
	// The pager is switched off with the finger still down, so the release comes while it is
	// hidden. When shown again it has to centre its page instead of staying 100 off.
	pager.object->SetActive(false), stage.input.TouchUp(1), stage.Frames(2);
	pager.object->SetActive(true), stage.Play(2);
	EXPECT_NEAR(stage.At("Pager/Content/A").Position().x, 960, 1) << "closed in the middle of a drag";
}

TEST(LayoutWidgets, AnArrowShowsAndGlidesWhereMoreOfAListLies) {
	// A view of 500 over a content of 1000 lets the offset run from 0 to 500. The two arrows
	// differ in isBack alone.
	Stage stage(R"("List": {"Rect": {"size": [500, 300]}, "Image": {}, "ScrollView": {"horizontal": true, "vertical": false},
			"children": {"Content": {"Rect": {"size": [1000, 300]}}}},
		"Back": {"Rect": {}, "Group": {}, "Button": {"onClick": ":Glide"}, "ScrollArrow": {"list": "Canvas/List", "look": ".", "isBack": true}},
		"On": {"Rect": {}, "Group": {}, "Button": {"onClick": ":Glide"}, "ScrollArrow": {"list": "Canvas/List", "look": "."}})");
	// An arrow is invisible, with alpha 0, when nothing more lies in its direction. The second of
	// playing lets a glide end first.
	auto expect = [&](float offset, float back, float on) {
		stage.Play(1);
		EXPECT_NEAR(stage.Get<ScrollView>("List").Offset().x, offset, 1);
		EXPECT_EQ(std::pair(stage.Get<Group>("Back").alpha, stage.Get<Group>("On").alpha), std::pair(back, on));
	};
	stage.Get<ScrollView>("List").SetOffset({0, 0});
	expect(0, 0, 1);
	stage.Get<Button>("On").Click();
	expect(375, 1, 1);
	stage.Get<Button>("On").Click();
	// A second step of 375 would lead to 750, so it stops at the end of the list and the forward
	// arrow goes.
	expect(500, 1, 0);
	stage.Get<Button>("Back").Click(), stage.Play(1), stage.Get<Button>("Back").Click();
	expect(0, 0, 1);
}

TEST(LayoutWidgets, SmallOnes) {
	Stage stage(R"("List": {"Rect": {}, "CalculateContentSize": {}, "children": {
			"A": {"Rect": {"size": [9, 100]}}, "B": {"active": false, "Rect": {"size": [9, 70]}}, "C": {"Rect": {"size": [9, 40]}}}},
		"Fire": {"Rect": {"size": [100, 100]}, "Image": {}, "CustomButtonNoDrag": {"onClick": "Canvas/Notify:Click"}},
		"Notify": {"Button": {}, "BtnNotifi": {"go_Open": "./On"}, "children": {"On": {}}})");
	// A and C make 140 and the widget adds 20. B is inactive and would otherwise bring 70 more.
	EXPECT_EQ(stage.Get<Rect>("List").Size().y, 160);
	EXPECT_TRUE(BtnNotifi::IsOpenNotifiEffect());
	stage.input.TouchDown(1, {960, 540}), stage.Play(0.1f);
	// The button sinks by 5 while it is held.
	EXPECT_EQ(stage.Get<Rect>("Fire").Position().y, -5);
	// The finger leaves the button before it lifts. The click still reaches Notify, whose own
	// click puts out its mark.
	stage.input.TouchMove(1, {10, 10}), stage.input.TouchUp(1), stage.Play(0.1f);
	EXPECT_EQ(stage.Get<Rect>("Fire").Position().y, 0);
	EXPECT_FALSE(BtnNotifi::IsOpenNotifiEffect()) << "let go beside it, it still clicks";
	EXPECT_FALSE(stage.At("Notify/On").IsActive());
}

TEST(LayoutWidgets, OnlyAGleamWithTheRealTimeGoesOnInAPause) {
	// The null takes away a component that the template brings, so the two buttons differ in that
	// one part.
	Stage stage(R"("Real": {"from": "UI/Widgets/RewardButton"},
		"Game": {"from": "UI/Widgets/RewardButton", "UnscaleShaderTime": null})");
	GameManager::Instance()->GamePause(), stage.Frames(1);
	for (auto [name, moves] : {std::pair("Real", true), {"Game", false}}) {
		// The look is compared as a number: if it differs after two frames, the picture has moved.
		uint64_t before = stage.Get<Image>(name).Look();
		stage.Frames(2);
		EXPECT_EQ(stage.Get<Image>(name).Look() != before, moves) << name;
	}
}

TEST(Helpers, ALabelFollowsTheLanguageUntilItGetsAnotherText) {
	Stage stage(R"("Label": {"Rect": {}, "Text": {}})");
	Text& label = stage.Get<Text>("Label");
	// The label is given a function instead of a text, so that it can ask again when the language
	// changes.
	Ui::SetText(&label, [] { return StringTemplate::TextOf("Setting:Language"); });
	SettingData::Instance()->Language = 40, SettingData::Instance()->SetLanguage();
	EXPECT_EQ(label.text, "语言");
	// A plain text has to drop that function, or the next change of language would overwrite "12".
	Ui::SetText(&label, "12");
	SettingData::Instance()->Language = 10, SettingData::Instance()->SetLanguage();
	EXPECT_EQ(label.text, "12");
}

TEST(LanguageAdapters, FollowTheLanguageAlsoWhileHidden) {
	// The adapter has no field for a key: the text is looked up by the name of the object.
	// "Unknown" has no entry and so keeps its own text.
	Stage stage(R"("Setting:Language": {"Rect": {}, "Text": {}, "TextLanguageAdapter": {}},
		"Unknown": {"Rect": {}, "Text": {"text": "stays"}, "TextLanguageAdapter": {}},
		"Sign": {"Rect": {}, "Image": {"picture": "UI/Icons/Map"}, "ImageLanguageAdapter": {"chineseSprite": "UI/Icons/Lock"}})");
	stage.At("Setting:Language").SetActive(false);
	// The second round goes back to Map, so the adapter must have kept the original picture when
	// it put the Chinese one in its place.
	for (auto [language, text, picture] : {std::tuple(40, "语言", "UI/Icons/Lock"), {10, "Language", "UI/Icons/Map"}}) {
		// The language changes while the sign is hidden, and it has to have caught up once it is
		// shown. The label stays hidden throughout.
		stage.At("Sign").SetActive(false);
		SettingData::Instance()->Language = language, SettingData::Instance()->SetLanguage();
		stage.At("Sign").SetActive(true), stage.Frames(2);
		EXPECT_EQ(stage.Get<Text>("Setting:Language").text, text);
		EXPECT_EQ(stage.Get<Image>("Sign").picture.Path(), picture);
	}
	EXPECT_TRUE(stage.Reads("stays"));
}
