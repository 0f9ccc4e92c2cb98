#include <gtest/gtest.h>

#include "engine/app/App.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/Graphic.h"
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
	auto shown = [&] {
		for (int i = 0; i < 30; i++) w.Frame(0.02f);
		auto alpha = [&](const char* name) { return w.FindObject(name)->GetComponent<Group>()->alpha; };
		return std::pair(alpha("Near"), alpha("Far"));
	};
	EXPECT_EQ(shown(), std::pair(1.f, 0.f));
	SceneObject* plate = w.FindObject("Screen")->Find("Plate");
	plate->SetActive(true);
	EXPECT_EQ(shown(), std::pair(0.f, 0.f));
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
	EXPECT_LT(sign->Position().y, -0.5f);
	plate->SetActive(false), play();
	EXPECT_EQ(sign->Position(), Vec3(0));
	plate->SetActive(true), plate->GetComponent<Rect>()->SetSize({1900, 1000}), play(); // a veil lies over all, and hides no name
	EXPECT_EQ(sign->Position(), Vec3(0));
}
