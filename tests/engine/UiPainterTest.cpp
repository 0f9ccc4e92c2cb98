/*
 * Draws small interfaces off screen and judges them by the pixels that come out, and by the
 * triangles and calls that a GpuMeter counts. Easel holds the world, its canvas and the last
 * picture. A test adds images, calls Look to run one frame and keep the picture, and then asks
 * ColorAt, which reads what Look kept, so Look has to come first. The expected picture is an
 * earlier one, a known colour, or the boxes mixed once more on the processor. Later tests put
 * balls behind the interface to see when the world is spared, reused or built anew.
 */
#include <SDL.h>
#include <gtest/gtest.h>

#include <array>

#include "engine/input/Input.h"
#include "engine/render/Light.h"
#include "engine/render/MeshShape.h"
#include "engine/render/ModelView.h"
#include "engine/render/Renderer.h"
#include "engine/render/Screen.h"
#include "engine/render/Texture.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/Graphic.h"
#include "engine/ui/UiSystem.h"
#include "tests/play/GpuMeter.h"

namespace {
using Int3 = glm::ivec3;

/// An interface whose picture is looked at. One unit is a pixel, and the middle of the screen is (0, 0).
struct Easel {
	World w;
	SceneObject* canvas;

	explicit Easel(Int2 screen, bool headless = true) : w({.headless = headless, .screen = screen}) {
		w.Get<UiSystem>();
		canvas = w.Create("Canvas");
		canvas->AddComponent<Canvas>()->referenceSize = screen;
	}
	Image* Add(Vec2 position, Vec2 size, Color color) {
		SceneObject* o = w.Create("Image", canvas);
		Rect& rect = Rect::Of(*o);
		rect.SetPosition(position);
		rect.SetSize(size);
		Image* image = o->AddComponent<Image>();
		image->color = color;
		return image;
	}
	/// Of the pixel at a place of the canvas, from 0 to 255.
	Int3 ColorAt(Vec2 place) {
		// Half the screen leads from the middle to the lower left corner, and the rows are counted
		// from the top. On 640 x 360 the place (0, 0) becomes (320, 180), thus row 179 and byte
		// (179 * 640 + 320) * 4 = 459520. Nothing checks the range, so the place must lie on the
		// screen.
		Int2 screen = w.Get<Screen>().Size(), at = Int2(place + Vec2(screen) / 2.0f);
		const uint8_t* pixel = &shown_[size_t((screen.y - 1 - at.y) * screen.x + at.x) * 4];
		return {pixel[0], pixel[1], pixel[2]};
	}
	const std::vector<uint8_t>& Look() {
		w.Frame(1 / 60.f);
		// The reference is to the kept picture, which the next Look overwrites; a test that
		// compares two pictures has to copy the first.
		return shown_ = w.Get<Screen>().Pixels();
	}

private:
	std::vector<uint8_t> shown_;
};

std::shared_ptr<Texture> PlainPicture(Int2 size, Int3 color) {
	std::vector<uint8_t> pixels;
	for (int i = 0; i < size.x * size.y; i++)
		for (int c : {color.x, color.y, color.z, 255}) pixels.push_back(uint8_t(c));
	return std::make_shared<Texture>(size, std::move(pixels));
}
} // namespace

TEST(UiPainter, TheLastPictureIsGoneWhileTheNextOneIsLoaded) {
	Easel easel({64, 36});
	auto bare = easel.Look();
	Image* icon = easel.Add({0, 0}, {30, 30}, {1, 1, 1, 1});
	for (const char* picture : {"UI/Icons/Key", "UI/Icons/Heart"}) {
		icon->SetPicture(picture);
		// No frame runs between SetPicture and this reading. In the second round the key was on
		// the screen a moment ago, and has to be gone before the heart is there.
		EXPECT_TRUE(easel.w.Get<Screen>().Pixels() == bare) << picture;
		EXPECT_TRUE(easel.Look() != bare) << picture;
	}
}

TEST(UiPainter, ShowsMoreIconsThanItsTextureHolds) {
	Easel easel({640, 360});
	std::vector<Image*> icons;
	// Twelve columns and six rows, 50 apart: icon 0 is at (-275, -125), icon 71 at (275, 125). At
	// 40 wide they leave gaps of 10.
	auto place = [](int i) { return Vec2(i % 12 * 50 - 275, i / 12 * 50 - 125); };
	for (int i = 0; i < 72; i++) icons.push_back(easel.Add(place(i), {40, 40}, {1, 1, 1, 1}));
	int round = 0;
	for (int shown : {20, 72, 20, 20, 20}) { // few, too many at once, then others again and again
		round++;
		// Green tells the round and red the icon, so a picture left over from an earlier round or
		// taken from a neighbour is noticed. The largest values are 213 and 200, within a byte.
		auto color = [&](int i) { return Int3(i * 3, round * 40, 255 - i * 3); };
		for (int i = 0; i < 72; i++) {
			icons[size_t(i)]->object->SetActive(i < shown);
			icons[size_t(i)]->SetTexture(PlainPicture(Int2(200), color(i)));
		}
		easel.Look();
		for (int i = 0; i < shown; i++) {
			EXPECT_EQ(easel.ColorAt(place(i)), color(i)) << i << " of " << shown;
			EXPECT_EQ(easel.ColorAt(place(i) + 18.0f), color(i)) << "corner of " << i << " of " << shown;
		}
	}
}

TEST(UiPainter, LeavesOutOnlyWhatIsHidden) {
	Easel easel({640, 360});
	struct Box {
		Vec2 low, high;
		Color color;
	};
	std::vector<Box> boxes;
	for (int i = 0; i < 80; i++) {
		auto number = [&](float low, float high) { return std::round(easel.w.random.Range(low, high)); };
		Vec2 half{number(20, 150), number(20, 90)}, middle{number(-300, 300), number(-160, 160)};
		Color color{number(0, 5) / 5, number(0, 5) / 5, number(0, 5) / 5, i % 3 ? 1 : 0.5f};
		// Every sixth box comes in three layers with red turned over each time, say 0.2, 0.8, 0.2.
		// Six is a multiple of three, so these layers are all half transparent and a missing one
		// changes the colour.
		for (int layer = 0; layer < (i % 6 ? 1 : 3); layer++) { // some lie on one another
			easel.Add(middle, half * 2.0f, color)->radius = i % 2 ? 0 : 8;
			boxes.push_back({middle - half, middle + half, color});
			color.r = 1 - color.r;
		}
	}
	easel.Look();
	int compared = 0;
	for (int y = -175; y < 175; y += 7)
		for (int x = -315; x < 315; x += 7) {
			constexpr float Corner = 9; // where boxes may be round or smooth
			Vec2 at(x, y);
			Vec3 expected(-1); // unknown near an edge, until something opaque covers it
			for (const Box& box : boxes) {
				// The distance to the nearest edge, negative outside. For a box from -50 to 50 the
				// point (45, 0) has a depth of 5, less than Corner, so its colour counts as
				// unknown.
				Vec2 inside = glm::min(at - box.low, box.high - at);
				float depth = std::min(inside.x, inside.y);
				if (depth < -Corner) continue;
				Vec3 color{box.color.r, box.color.g, box.color.b};
				if (depth < Corner)
					expected = Vec3(-1);
				else if (box.color.a == 1 || expected.x >= 0)
					expected = glm::mix(expected, color, box.color.a);
			}
			if (expected.x < 0) continue;
			compared++;
			Vec3 off = glm::abs(Vec3(easel.ColorAt(at)) - expected * 255.0f);
			EXPECT_LT(std::max({off.x, off.y, off.z}), 6) << x << ", " << y;
		}
	// The grid has 90 * 50 = 4500 points. Without this the test would also pass if nearly all of
	// them were unknown.
	EXPECT_GT(compared, 1000);
}

TEST(UiPainter, LeavesOutTheMiddleOfAFrameOnlyWhenItIsClear) {
	for (Int2 spot : {Int2(4, 2), Int2(11, 9)}) { // the first and the last pixel of the middle
		Easel easel({640, 360});
		easel.Add({0, 0}, {640, 360}, {0, 0, 0, 1});
		auto picture = std::make_shared<Texture>(Int2(16), std::vector<uint8_t>(16 * 16 * 4));
		picture->Update(spot, Int2(1), std::array<uint8_t, 4>{0, 200, 0, 255}.data());
		// The slice leaves 8 x 8 pixels in the middle, stretched over 160 x 160. The first one
		// begins at (-80, 82), 4 and 2 within the frame, and has its centre at (-70, 72); the last
		// is seven steps of 20 further, at (70, -68).
		Image* frame = easel.Add({0, 0}, {168, 168}, {1, 1, 1, 1}); // of the middle, a pixel is 20 large
		frame->slice = {4, 2, 4, 6};
		frame->SetTexture(picture);
		easel.Look();
		EXPECT_GT(easel.ColorAt(Vec2(-70, 72) + Vec2(spot - Int2(4, 2)) * Vec2(20, -20)).y, 100) << spot.x << ", " << spot.y;
	}
}

static void AddBalls(World& w) {
	w.Create("Sun")->AddComponent<Sun>()->object->SetRotation(Euler({50, 40, 0}));
	auto* floor = w.Create("Floor")->AddComponent<MeshShape>();
	floor->size = {30, 0.1f, 20};
	for (int i = 0; i < 60; i++) {
		auto* ball = w.Create("Ball")->AddComponent<MeshShape>();
		ball->shape = Shape::Sphere;
		ball->color = {float(i % 4) / 3, float(i % 3) / 2, 0.5f, 1};
		ball->object->SetPosition({float(i % 12) * 1.3f - 7, 0.5f, float(i / 12) * 1.8f - 4});
	}
}

TEST(UiPainter, SparesTheWorldOnlyWhereItIsHidden) {
	GpuMeter meter;
	Easel easel({640, 360});
	AddBalls(easel.w);
	Image* window = easel.Add({40, 20}, {420, 240}, {0.5f, 0.6f, 0.7f, 1});
	window->radius = 20;
	for (int lines : {0, 270}) {
		easel.w.Get<Renderer>().passes.mostLines = lines;
		window->color.a = 0.998f; // hardly anything shows through, but it does
		// Drops what was counted so far, so that the next Take holds this one frame.
		meter.Take();
		auto whole = easel.Look();
		double triangles = meter.Take().triangles;
		window->color.a = 1;
		auto spared = easel.Look();
		EXPECT_LT(meter.Take().triangles, triangles * 0.8) << lines;
		int most = 0;
		for (size_t i = 0; i < whole.size(); i++) most = std::max(most, std::abs(whole[i] - spared[i]));
		EXPECT_LE(most, 2) << lines;
	}
}

TEST(UiPainter, AWorldThatStandsStillIsDrawnAgainOnceSomethingChanges) {
	GpuMeter meter;
	Easel easel({640, 360});
	AddBalls(easel.w);
	SceneObject* sign = easel.w.Create("Sign");
	sign->AddComponent<Canvas>()->mode = CanvasMode::World;
	Rect::Of(*sign).SetSize({2, 1});
	Image* board = sign->AddComponent<Image>();
	sign->SetPosition({-5, 2, -1});
	Image* window = easel.Add({40, 20}, {300, 150}, {0.5f, 0.6f, 0.7f, 1});
	SceneObject* stage = easel.w.Create("Stage");
	stage->AddComponent<ModelView>();
	auto* model = easel.w.Create("Model", stage)->AddComponent<MeshShape>();
	easel.Add({40, 20}, {100, 100}, {1, 1, 1, 1})->model = stage;
	easel.w.time.scale = 0;
	auto* ball = easel.w.FindObject("Ball")->GetComponent<MeshShape>();
	const std::function<void()> changes[] = {[] {}, [&] { ball->object->SetPosition({-6, 3, 0}); },
	    [&] { ball->color = {1, 1, 1, 1}; }, [&] { board->color = {1, 0, 0, 1}; }, [&] { model->color = {1, 0, 0, 1}; },
	    [&] { window->object->SetActive(false); }, [&] { easel.w.Find<Sun>()->strength = 0.3f; },
	    [&] { easel.w.Get<Renderer>().passes.shadows = false; }};
	// Empty at first, so the change that does nothing still differs from it and gives the first
	// picture to compare with.
	std::vector<uint8_t> before;
	for (auto& change : changes) {
		change();
		EXPECT_TRUE(easel.Look() != before) << "change " << &change - changes;
		// A second frame passes before the meter is emptied, so work that a change causes one
		// frame late is not held against the still world.
		before = easel.Look(), easel.Look();
		meter.Take();
		EXPECT_TRUE(easel.Look() == before) << "after change " << &change - changes;
		EXPECT_LE(meter.Take().calls, 4) << "after change "
		                                 << &change - changes; // the world's picture, and panels around the model's
	}
}

/// The device takes all away that is on the graphics card, and gives a new context.
static void LoseContext() {
	// The window has to be asked for first, because deleting the current context leaves none
	// current. The new context becomes current by being created.
	SDL_Window* window = SDL_GL_GetCurrentWindow();
	SDL_GL_DeleteContext(SDL_GL_GetCurrentContext());
	SDL_GL_CreateContext(window);
	SDL_Event told{};
	told.type = SDL_RENDER_DEVICE_RESET;
	SDL_PushEvent(&told);
}

TEST(UiPainter, AllComesBackAfterTheContextWasLost) {
	SDL_SetHint(SDL_HINT_VIDEODRIVER, "offscreen");
	for (bool headless : {false, true}) { // in a window without a graphics card the interface has other shaders
		Easel easel({640, 360}, headless);
		AddBalls(easel.w);
		easel.w.Get<Input>();
		easel.w.Get<Renderer>().passes.ambientOcclusion = headless;
		SceneObject* stage = easel.w.Create("Stage");
		stage->AddComponent<ModelView>();
		easel.w.Create("Model", stage)->AddComponent<MeshShape>()->color = {1, 0, 0, 1};
		easel.Add({40, 20}, {100, 100}, {1, 1, 1, 1})->model = stage;
		easel.Add({-150, 20}, {60, 60}, {1, 1, 1, 1})->SetTexture(PlainPicture(Int2(60), {0, 200, 0}));
		easel.Add({-150, -90}, {60, 60}, {1, 1, 1, 1})->SetTexture(PlainPicture(Int2(400), {0, 0, 200}));
		SceneObject* label = easel.w.Create("Text", easel.canvas);
		Rect::Of(*label).SetSize({400, 100});
		label->AddComponent<Text>()->text = "Here again";
		easel.w.time.scale = 0;
		auto old = PlainPicture(Int2(8), {0, 0, 0});
		ASSERT_FALSE(easel.Look().empty());
		// Gives the texture a name in the old context. The new one may hand out the same number
		// again, so letting go of it after the loss could delete another texture.
		old->Name();
		auto before = easel.Look();
		for (int i = 0; i < 2; i++) {
			LoseContext();
			if (headless) easel.w.Get<Screen>().TakeNewContext(); // nobody listens to the machine
			EXPECT_TRUE(easel.Look() == before) << "headless " << headless << ", loss " << i;
			old = nullptr; // it must not take anything with it that has its name now
			EXPECT_TRUE(easel.Look() == before) << "headless " << headless << ", after loss " << i;
		}
	}
}
