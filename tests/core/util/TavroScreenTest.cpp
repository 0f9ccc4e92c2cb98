/*
 * Pictures are taken of a small scene, recognized by the colour of their middle pixel, and stored
 * and reloaded through the saves folder. The fixture builds the world, the engine parts and the
 * stage anew for each test, and runs one frame before the test begins. The last test projects
 * points from the scene to the interface and on to the screen.
 */
#include "game/core/util/TavroScreen.h"

#include <gtest/gtest.h>

#include "engine/app/App.h"
#include "engine/render/Camera.h"
#include "engine/render/Texture.h"
#include "engine/ui/Canvas.h"
#include "game/core/save/TavroFiles.h"
#include "tests/Content.h"

using namespace TavroUtils;

namespace {
/// A red ball before a blue sky, and a white interface that covers both.
struct Captures : testing::Test {
	Content content{{"Stage.json", R"({"children": {
		"Sky": {"Sky": {"top": "#0000ff", "bottom": "#0000ff"}},
		"Camera": {"position": [0, 0, -10], "Camera": {}},
		"Ball": {"MeshShape": {"shape": "Sphere", "size": [2, 2, 2], "color": "#ff0000"}},
		"Canvas": {"Canvas": {}, "children": {"Cover": {"Rect": {"anchor": "Screen"}, "Image": {}}}}}})"}};
	TempFolder saves;
	// Members are built in this order and destroyed in reverse, so both folders exist before the
	// world and outlast it.
	World w{{.assets = {content.Folder()}, .dataDir = saves.path, .headless = true, .screen = {160, 90}}};
	Camera* camera;
	Captures() {
		MakeEngineParts(w);
		camera = w.Instantiate("Stage")->GetInChildren<Camera>();
		w.Frame(0.1f);
	}
	static std::string MiddleOf(const Texture& picture) {
		// Four bytes a pixel: in a picture of 160 by 90 the middle is pixel 45 * 160 + 80 = 7280.
		// White has as much red as blue, so it passes neither test and counts as the cover.
		const uint8_t* p = &picture.Pixels()[size_t(picture.Size().y / 2 * picture.Size().x + picture.Size().x / 2) * 4];
		return p[0] > 2 * p[2] ? "ball" : p[2] > 2 * p[0] ? "sky" : "cover";
	}
};

struct Note {
	std::string text;
	std::vector<int> numbers;
	FIELDS(text, numbers)
};
} // namespace

TEST_F(Captures, ShowTheCamerasLayersWithoutTheInterface) {
	EXPECT_EQ(MiddleOf(*CaptureScreen(*camera)), "ball");
	CameraCullingHide(*camera, 0);
	EXPECT_EQ(MiddleOf(*CaptureScreen(*camera)), "sky");
	// Layers passed in take the place of the camera's own, so the ball shows although the camera
	// still hides its layer.
	EXPECT_EQ(MiddleOf(*CaptureScreen(*camera, LayerSet{1})), "ball");
	CameraCullingShow(*camera, 0);
	auto small = VTUtils::Snapshoot(*camera, {16, 32});
	EXPECT_EQ(small->Size(), Int2(16, 32));
	EXPECT_EQ(MiddleOf(*small), "ball");
	EXPECT_GT(small->Pixels()[2], 200) << "sky in its corner";
}

TEST_F(Captures, AreKeptBesideTheSaves) {
	EXPECT_TRUE(TakePhoto());
	EXPECT_TRUE(RenameTexturePersistent("screenShot", "kept"));
	EXPECT_FALSE(GetTextureFrom("screenShot"));
	// No frame runs between the two pictures, so equal pixels show that saving and loading lose
	// nothing.
	EXPECT_EQ(GetTextureFrom("kept")->Pixels(), DoSnapshot()->Pixels());
	EXPECT_TRUE(RemoveTextureToPersistent("kept"));
	EXPECT_FALSE(RemoveTextureToPersistent("kept"));

	EXPECT_FALSE(LoadFromXml<Note>("note"));
	// The text holds markup characters, something that already looks like an escape, and a letter
	// outside ASCII. All must come back unchanged.
	SaveToXml("note", Note{"<numbers> &lt; 史", {1, 2}});
	EXPECT_EQ(LoadFromXml<Note>("note")->text, "<numbers> &lt; 史");
	EXPECT_EQ(LoadFromXml<Note>("note")->numbers, (std::vector{1, 2}));
}

TEST_F(Captures, PointsGoBetweenSceneAndInterface) {
	const Canvas& canvas = *VTUtils::RootCanvas();
	Vec3 overTheBall = WorldToUIPoint(canvas, {0, 0, 0}), above = WorldToUIPoint(canvas, {0, 1, 0});
	EXPECT_LT(Distance(overTheBall, canvas.object->Position()), 0.01f);
	// The point is 1 above the axis at a distance of 10, a slope of 0.1. The half height of 45
	// pixels corresponds to the tangent of 20 degrees, so the point lies about 12.4 pixels above
	// the middle, at 57.4.
	EXPECT_NEAR(UIPointToScreenPoint(canvas, above).y, 45 + 45 * 0.1f / std::tan(20 * DegToRad), 0.01f);
}
