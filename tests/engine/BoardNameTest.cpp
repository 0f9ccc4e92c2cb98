/*
 * Puts name boards on world canvases into small JSON scenes, steps a headless world frame by
 * frame, and checks how far they fade or move aside for screen panels, nearer names and the
 * player's subject. Every test lays its own Content folder beside the real assets folder and calls
 * MakeEngineParts before LoadScene. Fading and moving take time, so two tests run a fixed span of
 * frames before they look, while the two longer ones count in how many frames something is
 * covered.
 */
#include <gtest/gtest.h>

#include <map>

#include "engine/app/App.h"
#include "engine/render/Camera.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/Graphic.h"
#include "engine/ui/UiSystem.h"
#include "tests/Content.h"

TEST(BoardName, FadesUnderTheInterfaceAndUnderANearerName) {
	Content content{{"scenes/Names.json", R"({
		"Camera": {"position": [0, 0, -10], "Camera": {}},
		"Near": {"scale": 0.01, "Canvas": {"mode": "World"}, "Rect": {"size": [200, 60]}, "Text": {"text": "Near", "wrap": false}, "BoardName": {}},
		"Far": {"position": [0.2, 0.1, 4], "scale": 0.01, "Canvas": {"mode": "World"}, "Rect": {"size": [200, 60]}, "Text": {"text": "Far", "wrap": false}, "BoardName": {}},
		"Screen": {"Canvas": {}, "Rect": {}, "children": {"Plate": {"active": false, "Rect": {"size": [300, 100]}, "Image": {}}}}})"}};
	World w{{.assets = {AssetsFolder(), content.Folder()}, .headless = true, .picture = false}};
	MakeEngineParts(w);
	w.LoadScene("Names");
	// 30 frames of 0.02 s make 0.6 s. The fades have to be over by then, since the results are
	// compared exactly with 0 and 1.
	auto shown = [&] {
		for (int i = 0; i < 30; i++) w.Frame(0.02f);
		auto alpha = [&](const char* name) { return w.FindObject(name)->GetComponent<Group>()->alpha; };
		return std::pair(alpha("Near"), alpha("Far"));
	};
	EXPECT_EQ(shown(), std::pair(1.f, 0.f));
	SceneObject* plate = w.FindObject("Screen")->Find("Plate");
	plate->SetActive(true);
	EXPECT_EQ(shown(), std::pair(0.f, 0.f));
	// With the plate off to the right, Near is free again. Far stands 14 from the camera: its
	// right edge is at -2 / 14 = -0.14, left of Near's left edge at -1 / 10 = -0.1, so the two
	// names no longer meet and both show.
	plate->GetComponent<Rect>()->SetPosition({600, 0});
	w.FindObject("Far")->SetPosition({-3, 0, 4});
	EXPECT_EQ(shown(), std::pair(1.f, 1.f));
	EXPECT_EQ(w.errorCount, 0);
}

TEST(BoardName, OneWithLeewayMakesWayAndComesBack) {
	Content content{{"scenes/Names.json", R"({
		"Camera": {"position": [0, 0, -10], "Camera": {}},
		"Sign": {"scale": 0.01, "Canvas": {"mode": "World"}, "Rect": {"size": [200, 60]}, "Text": {"text": "Sign", "wrap": false}, "BoardName": {"leeway": 3}},
		"Screen": {"Canvas": {}, "Rect": {}, "children": {"Plate": {"Rect": {"size": [300, 100]}, "Image": {}}}}})"}};
	World w{{.assets = {AssetsFolder(), content.Folder()}, .headless = true, .picture = false}};
	MakeEngineParts(w);
	w.LoadScene("Names");
	auto play = [&] {
		for (int i = 0; i < 60; i++) w.Frame(0.02f);
	};
	play();
	SceneObject *sign = w.FindObject("Sign"), *plate = w.FindObject("Screen")->Find("Plate");
	EXPECT_EQ(sign->GetComponent<Group>()->alpha, 1);
	// The sign stays fully visible and gives way instead, more than 0.5 down from its home at 0.
	EXPECT_LT(sign->Position().y, -0.5f);
	// The comma keeps the order: first the plate goes, then 1.2 s pass in which the sign returns
	// exactly to its home.
	plate->SetActive(false), play();
	EXPECT_EQ(sign->Position(), Vec3(0));
	plate->SetActive(true), plate->GetComponent<Rect>()->SetSize({1900, 1000}), play(); // a veil lies over all, and hides no name
	EXPECT_EQ(sign->Position(), Vec3(0));
}

/// It opens, leaps and slides over them faster than they fade.
TEST(BoardName, NoPictureShowsOneUnderAPanel) {
	Content content{{"scenes/Names.json", R"({
		"Camera": {"position": [0, 0, -10], "Camera": {}},
		"Sign": {"position": [-1, 0, 0], "scale": 0.01, "Canvas": {"mode": "World"}, "Rect": {"size": [200, 60]}, "Text": {"text": "Sign", "wrap": false}, "BoardName": {"leeway": 3}},
		"Name": {"position": [2, 0, 0], "scale": 0.01, "Canvas": {"mode": "World"}, "Rect": {"size": [200, 60]}, "Text": {"text": "Name", "wrap": false}, "BoardName": {}},
		"Screen": {"Canvas": {}, "Rect": {}, "children": {"Plate": {"Rect": {"size": [300, 200]}, "Image": {}}}}})"}};
	World w{{.assets = {AssetsFolder(), content.Folder()}, .headless = true, .picture = false}};
	MakeEngineParts(w);
	w.LoadScene("Names"), w.Frame(1 / 60.0f);
	Image* plate = w.Find<Image>();
	std::map<std::string, int> legible, covered;
	for (int frame = 0; frame < 600; frame++) {
		// In every 50 frames the plate is off for 21 and on for 29, so it keeps opening on top of
		// the names.
		plate->object->SetActive(frame % 50 > 20);
		// It slides from -600 to 580 in steps of 20, then leaps back. Its height changes every 100
		// frames, which varies the way a sign could dodge.
		plate->GetComponent<Rect>()->SetPosition({float(frame % 60 * 20 - 600), frame % 200 < 100 ? 0.f : 80.f});
		w.Frame(1 / 60.0f);
		for (const UiSystem::Sight& s : w.Get<UiSystem>().VisibleGraphics()) {
			if (!s.isInScene) continue;
			legible[s.graphic->object->Name()] += s.alpha > 0.5f;
			// Counted at whatever alpha the name is listed with, so even a faint name under the
			// active plate makes the test fail.
			covered[s.graphic->object->Name()] +=
			    plate->IsActive() && UiSystem::ShownBox(*s.graphic).Meets(UiSystem::ShownBox(*plate));
		}
	}
	for (const char* name : {"Sign", "Name"}) EXPECT_EQ(covered[name], 0) << name;
	// A name that never showed would have nothing covered either, hence these lower bounds out of
	// 600 frames. The sign may step aside by its leeway, so more is asked of it.
	EXPECT_GT(legible["Name"], 300);
	EXPECT_GT(legible["Sign"], 400);
}

/// He walks through it from all sides, as fast as players do.
TEST(BoardName, NeitherSignsNorNewsLieOnThePlayer) {
	Content content{{"scenes/Signs.json", R"({
		"Camera": {"position": [0, 0, -20], "Camera": {"fieldOfView": 30}},
		"Sign": {"scale": 0.01, "Canvas": {"mode": "World"}, "Rect": {"size": [200, 60]}, "Text": {"text": "12/25", "wrap": false}, "BoardName": {"leeway": 2}},
		"Screen": {"Canvas": {}, "Rect": {}, "children": {"News": {
			"Rect": {"size": [400, 120]}, "Text": {"text": "Cleared!", "size": 100, "wrap": false}, "MakesWay": {"up": 40, "down": 330}}}}})"}};
	for (auto [name, most] : {std::pair<std::string, int>{"Sign", 8}, {"News", 25}}) {
		World w{{.assets = {AssetsFolder(), content.Folder()}, .headless = true, .picture = false}};
		MakeEngineParts(w);
		w.LoadScene("Signs"), w.Frame(1 / 60.0f);
		// The other one is switched off, so that the search below finds the text under test.
		w.FindObject(name == "Sign" ? "Screen" : "Sign")->SetActive(false);
		Text* text = nullptr;
		for (Text* t : w.FindAll<Text>()) text = t;
		ASSERT_TRUE(text);
		Vec3 home = text->object->Position();
		int covered = 0; // of 400 pictures
		for (Vec3 way : {Vec3(0, 1, 0), Vec3(0, -1, 0), Vec3(1, 0, 0), Vec3(-1, 0.3f, 0)})
			for (float at = -4; at < 4; at += 0.08f) {
				// 0.08 per frame at 60 frames a second is a pace of about 4.8 units a second,
				// straight through the text's home.
				w.Get<Cameras>().subject = way * at;
				w.Frame(1 / 60.0f);
				// SubjectBox is dereferenced, so the subject has to be set before. An overlap
				// counts when its Half is above 10 in both directions; a graze at an edge doesn't.
				// A text without a Group counts as fully visible.
				Vec2 shared = UiSystem::ShownBox(*text).In(*w.Get<Cameras>().SubjectBox()).Half();
				auto* group = text->object->GetComponent<Group>();
				covered += (!group || group->alpha > 0.4f) && std::min(shared.x, shared.y) > 10;
			}
		EXPECT_LT(covered, most) << name;
		// With the subject far to the side, the text has one second to come home.
		w.Get<Cameras>().subject = Vec3(9, 0, 0);
		for (int i = 0; i < 60; i++) w.Frame(1 / 60.0f);
		EXPECT_LT(Distance(text->object->Position(), home), 0.01f) << name;
	}
}
