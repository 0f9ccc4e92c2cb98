/*
 * Draws small worlds headless and judges them by the pixels that come back: the colour in the
 * middle, the number of pixels of a colour, or the mean difference between two pictures. Cameras,
 * particles and meshes are checked by their numbers as well. Changed settings of a shape or of the
 * renderer's passes show in the next picture without a frame, while things that move or run in
 * time need frames first. The passes keep what a test sets, so later pictures of the same World
 * are drawn with it, too.
 */
#include <gtest/gtest.h>

#include <array>
#include <map>

#include "engine/core/UsedMemory.h"
#include "engine/physics/Collider.h"
#include "engine/render/Camera.h"
#include "engine/render/Gpu.h"
#include "engine/render/Light.h"
#include "engine/render/MeshShape.h"
#include "engine/render/ModelView.h"
#include "engine/render/Particles.h"
#include "engine/render/Renderer.h"
#include "engine/render/Screen.h"
#include "engine/render/Silhouette.h"
#include "engine/render/Trail.h"
#include "tests/Content.h"
#include "tests/TempFolder.h"
#include "tests/play/GpuMeter.h"

static World::Options Headless(Int2 size) {
	World::Options o;
	o.headless = true;
	o.screen = size;
	return o;
}

TEST(Picture, OverlaysDrawInTheirOrderIntoThePicture) {
	World w(Headless({40, 30}));
	auto fill = [&](int order, Color c, int width) {
		// Captures by value, because the overlay is drawn later, when the picture is fetched and
		// fill has long returned.
		w.Get<Renderer>().AddOverlay(order, [=] {
			glEnable(GL_SCISSOR_TEST);
			glScissor(0, 0, width, 10);
			glClearColor(c.r, c.g, c.b, 1);
			glClear(GL_COLOR_BUFFER_BIT);
			// Switched off again, or the small rectangle would also cut what is drawn afterwards.
			glDisable(GL_SCISSOR_TEST);
		});
	};
	// Added in the reverse of their order, so the number has to decide and not the time of adding.
	fill(2, {1, 0, 0, 1}, 10);
	fill(1, {0, 0, 1, 1}, 20);
	auto pixels = w.Get<Screen>().Pixels();
	ASSERT_EQ(pixels.size(), 40u * 30 * 4);
	// The rows come from the top, while glScissor counts from the bottom. Height 5 of 30 is row
	// 24, so (5, 5) starts at byte (24 * 40 + 5) * 4 = 3860.
	auto at = [&](int x, int yUp) { return &pixels[size_t(((29 - yUp) * 40 + x) * 4)]; };
	EXPECT_EQ(at(5, 5)[0], 255); // the later one is on top
	EXPECT_EQ(at(15, 5)[2], 255);
	EXPECT_EQ(at(5, 5)[2], 0);
}

TEST(Picture, ABrokenShaderGivesOneMessageAndStillDraws) {
	World w(Headless({8, 8}));
	// The shader and buffers below are made directly with OpenGL, which needs the screen to be
	// open first.
	ASSERT_TRUE(w.Get<Screen>().Open());
	Gpu::Shader broken("Test", "in vec2 at; void main() { gl_Position = vec4(at, 0.0, 1.0); }", "nonsense");
	EXPECT_EQ(w.errorCount, 1);
	Gpu::Buffer corners;
	Gpu::Layout layout;
	// One triangle that reaches to 3 covers the whole square from -1 to 1, with no seam across the
	// middle.
	float everywhere[] = {-1, -1, 3, -1, -1, 3};
	corners.Fill(everywhere, sizeof everywhere);
	layout.Feed(0, corners, 2, 8, 0);
	w.Get<Renderer>().AddOverlay(0, [&] {
		broken.Use();
		layout.Use();
		glDrawArrays(GL_TRIANGLES, 0, 3);
	});
	auto pixels = w.Get<Screen>().Pixels();
	EXPECT_EQ(pixels[0], 255);
	EXPECT_EQ(pixels[1], 0);
}

// ---- Shapes

TEST(Mesh, EveryShapeIsClosedFacesOutwardsAndHasItsSize) {
	for (Shape shape : AllOf<Shape>()) {
		SCOPED_TRACE(ToText(shape));
		// Three different lengths, so that two axes mixed up would show in the extents.
		Vec3 size{2, 1, 1.5f};
		Mesh m = Mesh::Of(shape, size);
		EXPECT_LE(m.triangles.size() / 3, 160u);
		// These have no inside: their volume is 0 and their rim has a triangle on one side only.
		bool flat = shape == Shape::Plane || shape == Shape::Disc;
		// Counts each edge with its direction, from one corner to the next, as the triangles go
		// round it.
		std::map<std::pair<std::array<int, 3>, std::array<int, 3>>, int> edges;
		auto key = [](Vec3 p) {
			// Rounded to a thousandth, so that corners which share a place but differ in other
			// data count as one.
			return std::array{int(std::lround(p.x * 1000)), int(std::lround(p.y * 1000)), int(std::lround(p.z * 1000))};
		};
		float volume = 0;
		for (size_t i = 0; i < m.triangles.size(); i += 3) {
			Vec3 p[3];
			for (size_t k = 0; k < 3; k++) p[k] = m.corners[m.triangles[i + k]].position;
			// The signed volume of the tetrahedron between the triangle and the origin. Summed
			// over a closed mesh that faces outwards it gives the volume, 2 * 1 * 1.5 = 3 for the
			// box, and a negative number if the mesh is inside out.
			volume += glm::dot(p[0], glm::cross(p[1], p[2])) / 6;
			for (size_t k = 0; k < 3; k++) edges[{key(p[k]), key(p[(k + 1) % 3])}]++;
		}
		if (!flat) {
			EXPECT_GT(volume, 0.2f);
			// In a closed mesh the neighbour runs along each edge the other way, so both
			// directions occur equally often. Looking up a missing partner adds it with 0, which a
			// std::map allows during the loop.
			for (auto& [edge, count] : edges) EXPECT_EQ(count, (edges[{edge.second, edge.first}])) << "a hole";
		}
		EXPECT_NEAR(m.half.x, 1, 0.05f);
		EXPECT_NEAR(m.half.z, 0.75f, 0.06f);
		if (!flat && shape != Shape::Ring) EXPECT_NEAR(m.half.y, 0.5f, 0.05f);
	}
}

TEST(Mesh, ModelFilesThatAreBrokenGiveOneMessageAndAStandIn) {
	struct {
		const char *file, *text;
		int messages;
		size_t triangles;
	} cases[] = {
	    {"a.json", R"({"parts": [{"shape": "Box"}, {"shape": "Box", "position": [2, 0, 0], "mirror": true}]})", 0, 36},
	    {"b.obj", "v 0 0 0\nv 1 0 0\nv 0 1 0\nv 0 0 1\nf 1 2 3 4\n", 0, 2},
	    {"c.obj", "v 0 0 0\nf 1 2 3\n", 1, 40},
	    {"d.json", R"({"parts": []})", 1, 40},
	};
	for (auto& c : cases) {
		SCOPED_TRACE(c.file);
		TempFolder folder;
		folder.Write(c.file, c.text);
		World::Options o;
		o.assets = {folder.path};
		World w(o);
		// Assets are asked for without their ending: "a" finds a.json and "b" finds b.obj.
		auto* m = w.assets.Load<Model>(std::string_view(c.file).substr(0, 1));
		ASSERT_TRUE(m);
		EXPECT_EQ(w.errorCount, c.messages);
		EXPECT_EQ(m->mesh.triangles.size() / 3, c.triangles);
	}
}

// ---- What is in the picture

/// Of 255, in the mean.
static double Difference(const std::vector<uint8_t>& a, const std::vector<uint8_t>& b) {
	double sum = 0;
	for (size_t i = 0; i < std::min(a.size(), b.size()); i++) sum += std::abs(a[i] - b[i]);
	// Pictures of different size count as wholly different. The mean runs over all bytes, alpha
	// included, so a single channel that is off by 4 everywhere gives 1.
	return a.size() == b.size() ? sum / double(a.size()) : 255;
}

/// Looks at the middle of a small picture.
static Color Middle(World& w) {
	auto pixels = w.Get<Screen>().Pixels();
	Int2 size = w.Get<Screen>().Size();
	// For 64 x 36 this is column 32 of row 18, pixel 18 * 64 + 32 = 1184, with four bytes each.
	const uint8_t* p = &pixels[size_t(size.y / 2 * size.x + size.x / 2) * 4];
	return {float(p[0]) / 255, float(p[1]) / 255, float(p[2]) / 255, 1};
}
static MeshShape* Ball(World& w, Vec3 at, Color color, SceneObject* parent = nullptr) {
	auto* m = w.Create("Ball", parent)->AddComponent<MeshShape>();
	m->shape = Shape::Sphere;
	m->color = color;
	m->object->SetPosition(at);
	return m;
}
static Camera* LookForward(World& w, Vec3 from, int priority = 10) {
	auto* c = w.Create("Camera")->AddComponent<Camera>();
	c->object->SetPosition(from);
	c->priority = priority;
	// Without a glide, so that the first frame already shows the view from here.
	c->blend = 0;
	return c;
}

TEST(Picture, ShowsWhatAShapeIsSetToAtThatMoment) {
	World w(Headless({64, 36}));
	LookForward(w, {0, 0, -4});
	MeshShape* red = Ball(w, {0, 0, 0}, {1, 0, 0, 1});
	MeshShape* blue = Ball(w, {0, 0, 2}, {0, 0, 1, 1}); // behind it
	w.Frame(0.1f);
	Color c = Middle(w);
	EXPECT_GT(c.r, c.g + 0.3f);
	EXPECT_GT(c.r, c.b + 0.3f);
	// From here on the shapes are changed without a frame between: the next picture has to show
	// the new values.
	red->emission = {0, 1, 0, 1};
	EXPECT_GT(Middle(w).g, 0.95f);
	red->fill = 0.2f; // only its foot is left
	c = Middle(w);
	EXPECT_GT(c.b, c.r);
	red->fill = 1;
	red->object->SetActive(false);
	c = Middle(w);
	EXPECT_GT(c.b, c.r + 0.3f);
	w.Destroy(blue->object);
	// Unlike the changed settings, the destroyed ball gets a frame before the picture is looked
	// at.
	w.Frame(0.1f);
	c = Middle(w);
	EXPECT_LT(std::abs(c.b - c.r), 0.3f); // the sky
}

TEST(Picture, ShadowsFallIntoItFromOutside) {
	World w(Headless({64, 36}));
	LookForward(w, {0, 8, 0})->object->SetRotation(Euler({90, 0, 0}));
	w.Create("Sun")->AddComponent<Sun>()->object->SetRotation(Euler({35, 90, 0})); // towards the right
	w.Create("Floor")->AddComponent<MeshShape>()->size = {60, 0.1f, 60};
	w.Frame(0.1f);
	Color sunny = Middle(w);
	auto* wall = w.Create("Wall")->AddComponent<MeshShape>();
	wall->size = {1, 12, 8};
	// The sun stands 35 degrees high, so a wall of 12 m throws a shadow of 12 / tan(35°), about 17
	// m. From x = -10.5 it reaches to about 6.6 and covers the middle, while the wall itself
	// stands far to the left.
	wall->object->SetPosition({-11, 6, 0});
	w.Frame(0.1f);
	EXPECT_LT(Middle(w).g, sunny.g - 0.1f);
}

TEST(Picture, TrailsFadeLinesFollowAndMaterialsAreSwapped) {
	Content content{{"Green.json", R"({"type": "Material", "look": "Glow", "color": "#00ff00"})"}};
	World::Options options = Headless({64, 36});
	options.assets = {content.Folder()};
	World w(options);
	LookForward(w, {0, 0, -4});
	constexpr Color Red{1, 0, 0, 1};
	// Green is enough to tell: the red things here have next to none, and the sky behind them has
	// more.
	auto isRed = [&] { return Middle(w).g < 0.3f; };

	auto* trail = w.Create("Shot")->AddComponent<Trail>();
	trail->color = Gradient({{0, Red}});
	trail->width = 2;
	// Four places along a line, so the trail runs through the middle of the picture although the
	// object has left it.
	for (float x : {-3, -1, 1, 3}) {
		trail->object->SetPosition({x, 0, 0});
		w.Frame(0.02f);
	}
	EXPECT_TRUE(isRed());
	// Another 0.4 s without moving, after which the trail must be gone.
	for (int i = 0; i < 20; i++) w.Frame(0.02f);
	EXPECT_FALSE(isRed());

	auto* line = w.Create("Beam")->AddComponent<Line>();
	line->color = line->endColor = Red;
	line->glow = false;
	line->width = 1;
	line->start = {-3, 0, 0};
	line->to = trail->object;
	EXPECT_TRUE(isRed());
	// Otherwise the jump below could draw a red trail of its own into the picture.
	trail->emitting = false;
	// The line follows its target: it now goes straight up at x = -3 and no longer crosses the
	// middle.
	trail->object->SetPosition({-3, 3, 0});
	EXPECT_FALSE(isRed());

	MeshShape* ball = Ball(w, {0, 0, 0}, {});
	EXPECT_GT(Middle(w).r, 0.4f);
	ball->material = "Green";
	// Compared exactly, since a material that glows shows its colour without any shading.
	EXPECT_EQ(Middle(w), (Color{0, 1, 0, 1}));
}

TEST(Picture, WallsAndBodiesOpenInFrontOfWhatTheCameraFollows) {
	Content content{{"Body.json", R"({"type": "Material", "opening": 0.75})"}};
	World::Options options = Headless({64, 36});
	options.assets = {content.Folder()};
	World w(options);
	auto* camera = LookForward(w, {});
	MeshShape* hero = Ball(w, {0, 0, 0}, {0, 1, 0, 1});
	MeshShape* wall = Ball(w, {0, 0, -4}, {1, 0, 0, 1});
	wall->size = {3, 3, 0.5f};
	auto* follow = camera->object->AddComponent<FollowCamera>();
	follow->target = hero->object;
	follow->offset = {0, 0, -8};
	follow->lookAt = {0, 0, 0};
	w.Frame(0.1f);
	EXPECT_GT(Middle(w).r, 0.5f);
	auto green = [&] {
		int count = 0;
		auto pixels = w.Get<Screen>().Pixels();
		// Counts a pixel as green only if it exceeds red by more than 60 of 255, which leaves out
		// grey and red ones.
		for (size_t i = 0; i < pixels.size(); i += 4) count += pixels[i + 1] > pixels[i] + 60;
		return count;
	};
	// The measure for what follows: the green that is in sight while the closed wall hides the
	// hero.
	int around = green();
	auto expectOpen = [&](const char* what) {
		// Both qualities are tried, and the last one stays set for the checks after it.
		for (int quality : {0, 2}) {
			w.Get<Renderer>().passes.quality = quality;
			EXPECT_GT(green(), around + 10) << what << " at quality " << quality;
		}
	};
	wall->material = "Body"; // bodies open by themselves, but not the hero's own
	camera->object->AddComponent<Silhouette>()->color = {0, 0, 1, 1};
	expectOpen("a body");
	// As a child of the hero the same shape counts as part of him and has to stay closed.
	wall->object->SetParent(hero->object);
	EXPECT_LE(green(), around);
	wall->object->SetParent(nullptr);
	wall->material = "";
	// With the material and the Silhouette gone, nothing asks for an opening any more, so the wall
	// must be closed before seeThrough is tried.
	w.Destroy(w.Find<Silhouette>());
	EXPECT_LE(green(), around);
	wall->seeThrough = true;
	expectOpen("a wall");

	wall->object->SetPosition({0, 0, -1.2f}); // the hero leans on it, and must not vanish behind its inside
	hero->size.z = 0.1f;
	wall->shape = Shape::RoundBox;
	wall->size = {3, 3, 1.3f};
	w.Frame(0.1f);
	// The picture is taken twice, with a green and with a red hero. Only his own pixels change, so
	// the difference counts how many of them are in sight, whatever else looks green.
	int withHero = green();
	hero->color = {1, 0, 0, 1};
	EXPECT_GT(withHero - green(), 15);
}

TEST(Picture, SmokeAndGlassAreThinnerAroundWhatTheCameraFollows) {
	Content content{{"Bubble.json", R"({"type": "Material", "look": "Glass", "color": "#ff0000d0", "opening": 0.75})"}};
	World::Options options = Headless({64, 36});
	options.assets = {content.Folder()};
	World w(options);
	auto* camera = LookForward(w, {});
	MeshShape* hero = Ball(w, {0, 0, 0}, {0, 1, 0, 1});
	auto* follow = camera->object->AddComponent<FollowCamera>();
	follow->target = hero->object;
	follow->offset = {0, 0, -8};
	follow->lookAt = {0, 0, 0};
	auto* silhouette = camera->object->AddComponent<Silhouette>();
	auto expectThinner = [&](const char* what) {
		for (int quality : {0, 2}) {
			w.Get<Renderer>().passes.quality = quality;
			Color thin = Middle(w);
			// The same scene is seen thick and thin by switching only this component, so the
			// difference can't come from a change of place or light.
			silhouette->SetEnabled(false); // nobody is to be seen by all means
			Color thick = Middle(w);
			silhouette->SetEnabled(true);
			EXPECT_GT(thin.g, thin.r + 0.3f) << what << " at quality " << quality;
			EXPECT_GT(thick.r, thick.g + 0.1f) << what << " at quality " << quality;
		}
	};
	MeshShape* bubble = Ball(w, {0, 0, 0}, {1, 1, 1, 1}, hero->object);
	bubble->size = Vec3(1.8f);
	bubble->material = "Bubble";
	w.Frame(0.1f);
	expectThinner("his own bubble");
	// The bubble stays around the hero but is no longer part of him, so it is tried both as his
	// own and as another's.
	bubble->object->SetParent(nullptr);
	expectThinner("another's");
	w.Destroy(bubble->object);

	auto* smoke = w.Create("Smoke")->AddComponent<ParticleEffect>();
	// No speed and no extent keep the single puff exactly between camera and hero, and its life of
	// 9 s outlasts the test.
	smoke->speed = {0, 0};
	smoke->extent = {0, 0, 0};
	smoke->size = {2, 2};
	smoke->life = {9, 9};
	smoke->speck = Speck::Puff;
	smoke->colors = {{1, 0, 0, 0.8f}};
	smoke->object->SetPosition({0, 0, -2});
	smoke->Emit(1);
	w.Frame(0.01f);
	expectThinner("smoke");
}

TEST(Picture, TheOutlineOfWhatTheCameraFollowsShowsThroughOthersButNotThroughItself) {
	World w(Headless({64, 36}));
	auto* camera = LookForward(w, {});
	MeshShape* hero = Ball(w, {0, 0, 0}, {0, 1, 0, 1});
	// The second ball lies behind the first and belongs to the same figure. If its hidden part got
	// an outline, the line, 20 wide, would run over the middle.
	Ball(w, {0, 0, 1.5f}, {0, 1, 0, 1})->object->SetParent(hero->object);
	auto* follow = camera->object->AddComponent<FollowCamera>();
	follow->target = hero->object;
	follow->offset = {0, 0, -8};
	follow->lookAt = {0, 0, 0};
	auto* silhouette = camera->object->AddComponent<Silhouette>();
	silhouette->color = {0, 0, 1, 1};
	silhouette->lineWidth = 20;
	w.Frame(0.1f);
	EXPECT_GT(Middle(w).g, 0.4f);
	Ball(w, {0, 0, -3}, {1, 0, 0, 1})->size = Vec3(3);
	EXPECT_GT(Middle(w).r, 0.5f); // who stands before him stays in sight
	auto pixels = w.Get<Screen>().Pixels();
	int outlined = 0;
	// Looks for the blue of the outline, which has to show on the red ball that hides the hero.
	for (size_t i = 0; i < pixels.size(); i += 4) outlined += pixels[i + 2] > 200 && pixels[i] < 60;
	EXPECT_GT(outlined, 10);
}

TEST(Picture, AModelViewShowsWhatLiesBelowItAndTheWorldDoesNot) {
	World w(Headless({64, 36}));
	LookForward(w, {0, 0, -4});
	auto* view = w.Create("Preview")->AddComponent<ModelView>();
	view->size = {32, 32};
	view->from = {0, 0, -4};
	view->lookAt = {0, 0, 0};
	// Put below the view, so it belongs to the view's picture alone, although it stands right in
	// front of the world's camera.
	Ball(w, {0, 0, 0}, {1, 0, 0, 1}, view->object);
	w.Frame(0.1f);
	Color c = Middle(w);
	EXPECT_LT(c.r, c.g + c.b); // the sky
	w.Get<Renderer>().AddOverlay(0, [&] { // the picture as the interface would show it: fill the screen with it
		unsigned from;
		glGenFramebuffers(1, &from);
		// Binds only the side that is read. The blit writes into whatever the renderer has bound
		// for drawing, and stretches 32 x 32 over the whole 64 x 36.
		glBindFramebuffer(GL_READ_FRAMEBUFFER, from);
		glFramebufferTexture2D(GL_READ_FRAMEBUFFER, GL_COLOR_ATTACHMENT0, GL_TEXTURE_2D, view->Picture().Name(), 0);
		glBlitFramebuffer(0, 0, 32, 32, 0, 0, 64, 36, GL_COLOR_BUFFER_BIT, GL_NEAREST);
		glDeleteFramebuffers(1, &from);
	});
	c = Middle(w);
	EXPECT_GT(c.r, c.g + c.b);
}

TEST(Picture, MissingAndBrokenPicturesGiveOneMessageAndShowAStandIn) {
	TempFolder folder;
	folder.Write("broken.png", "no picture");
	// The name matches neither of the files here, so the error has to be found when the object is
	// made from the file.
	folder.Write("Misspelt.json", R"({"MeshShape": {"shape": "Sphere", "texture": "borken"}})");
	World::Options o = Headless({64, 36});
	o.assets = {folder.path};
	World w(o);
	LookForward(w, {0, 0, -4});
	MeshShape* ball = Ball(w, {0, 0, 0}, {});
	for (const char* path : {"broken", "missing"}) {
		int before = w.errorCount;
		ball->texture = Asset<Texture>(path);
		w.Frame(0.1f);
		// Drawn once more before the look that counts: the second picture must not add a second
		// message.
		Middle(w);
		Color c = Middle(w);
		EXPECT_EQ(w.errorCount, before + 1) << path;
		EXPECT_GT(c.r, c.g + 0.1f) << path; // pink
	}

	w.Destroy(ball->object);
	int before = w.errorCount;
	w.Instantiate("Misspelt");
	w.Frame(0.1f);
	Color c = Middle(w);
	EXPECT_EQ(w.errorCount, before + 1);
	EXPECT_GT(c.r, c.g + 0.1f);
}

TEST(Picture, WithoutOneNothingIsDrawnAndNothingFails) {
	World::Options o = Headless({64, 36});
	o.picture = false;
	World w(o);
	Ball(w, {0, 0, 0}, {});
	w.Frame(0.1f);
	EXPECT_FALSE(w.Get<Screen>().Open());
	// The size is known even so, and whatever calculates with it works without a picture.
	EXPECT_EQ(w.Get<Screen>().Size(), Int2(64, 36));
	EXPECT_EQ(w.errorCount, 0);
}

// ---- Cameras

TEST(Cameras, TurnScreenPointsIntoPlacesAndBack) {
	World w(Headless({1000, 500}));
	auto* camera = LookForward(w, {1, 8, -6});
	camera->object->SetRotation(Euler({50, 20, 0}));
	for (float height : {0.0f, 12.0f}) {
		camera->height = height;
		View v = camera->GetView();
		for (Vec3 p : {Vec3(0, 0, 0), Vec3(3, 1, 2), Vec3(-2, 0, 4)}) {
			// z is the depth, which ToWorld needs to find the place again. The ray does without it
			// and uses the height of the place instead.
			Vec3 s = v.ToScreen(p);
			EXPECT_LT(Distance(v.ToWorld(s), p), 0.01f);
			EXPECT_LT(Distance(v.ScreenRay(s).AtHeight(p.y), p), 0.01f);
		}
		EXPECT_GT(v.ToScreen({3, 0, 0}).x, v.ToScreen({0, 0, 0}).x); // x to the right, y up
		EXPECT_GT(v.ToScreen({0, 0, 3}).y, v.ToScreen({0, 0, 0}).y);
		EXPECT_LT(v.ToScreen({1, 8, -30}).z, 0); // behind it
	}
}

TEST(Cameras, ShowNoLessToTheSidesInANarrowWindow) {
	World w({.headless = true, .picture = false});
	Camera* camera = LookForward(w, {0, 0, 0});
	auto side = [&](Int2 screen) {
		w.Get<Screen>().Resize(screen);
		// The place at the right edge of the screen, 10 m deep, so x is half the width that is
		// seen there.
		return camera->GetView().ToWorld({screen.x, screen.y / 2, 10}).x;
	};
	for (float height : {0.0f, 10.0f}) {
		camera->height = height;
		float usual = side({800, 600});
		// A window narrower than usual sees as much to the sides as 800 x 600 does. A wider one
		// gains: 1600 / 600 is twice 800 / 600, and so is the width.
		EXPECT_NEAR(side({300, 1200}), usual, 0.01f);
		EXPECT_NEAR(side({1600, 600}), usual * 2, 0.01f);
	}
}

TEST(Cameras, TheHighestPriorityIsShownAfterAGlide) {
	World w(Headless({64, 36}));
	auto& cameras = w.Get<Cameras>();
	LookForward(w, {0, 0, 0});
	w.Frame(0.1f);
	auto* other = LookForward(w, {10, 0, 0}, 20);
	other->blend = 1;
	w.Frame(0.25f);
	w.Frame(0.25f);
	// Half of the glide of one second is over, so the view is halfway between 0 and 10.
	EXPECT_NEAR(cameras.Now().pose.position.x, 5, 0.1f);
	w.Frame(0.25f);
	w.Frame(0.25f);
	EXPECT_EQ(cameras.Now().pose.position.x, 10);
	other->object->SetActive(false);
	// There is no frame between this and the check, so the change has to be complete at once.
	cameras.Cut();
	EXPECT_EQ(cameras.Now().pose.position.x, 0);
	// The shaking lasts 0.2 s. After 0.02 s the view is off its place, and after 0.22 s it must be
	// back exactly, with nothing left over.
	cameras.Shake(0.5f, 0.2f);
	w.Frame(0.02f);
	EXPECT_NE(cameras.Now().pose.position, Vec3(0));
	w.Frame(0.2f);
	EXPECT_EQ(cameras.Now().pose.position, Vec3(0));
}

TEST(Cameras, FollowWithADeadZoneAndInsideTheirLimits) {
	World w(Headless({64, 36}));
	auto* target = w.Create("Hero");
	auto* camera = LookForward(w, {});
	auto* follow = camera->object->AddComponent<FollowCamera>();
	follow->target = target;
	follow->offset = {0, 10, -10};
	follow->lookAt = {0, 0, 0};
	// The target may stray 1 m before the camera moves, and is then followed only up to that
	// distance: at 5.9 nothing happens, at 8 the camera goes to 7.
	follow->deadZone = {1, 1};
	follow->highest = {20, 20};
	auto at = [&](Vec3 place) {
		target->SetPosition(place);
		// Three seconds, enough for the camera to settle before its place is compared.
		for (int i = 0; i < 60; i++) w.Frame(0.05f);
		return camera->object->Position();
	};
	EXPECT_EQ(at({5, 0, 5}), Vec3(5, 10, -5));
	EXPECT_EQ(at({5.9f, 0, 5}), Vec3(5, 10, -5)); // too little to follow
	EXPECT_LT(Distance(at({8, 0, 5}), {7, 10, -5}), 0.01f);
	EXPECT_LT(Distance(at({50, 0, 5}), {20, 10, -5}), 0.01f);
	target->SetPosition({-9, 0, 50});
	follow->Snap(); // there at once, and not beyond them first
	// The place looked at is held between 0 and 20 on both axes, so (-9, 50) becomes (0, 20), and
	// the offset of -10 in z makes it 10.
	EXPECT_EQ(camera->object->Position(), Vec3(0, 10, 10));

	follow->deadZone = {0, 0};
	follow->insideLow = {0.2f, 0.3f}, follow->insideHigh = {0.8f, 0.7f}; // the target counts for more than the limits
	auto expectSeen = [&](Vec3 place, Vec2 part) {
		at(place);
		const View& view = w.Get<Cameras>().Now();
		// The place on the screen as a part of its width and height, from 0 to 1 and counted from
		// the bottom left.
		Vec2 seen = Vec2(view.ToScreen(place)) / Vec2(view.screen);
		EXPECT_LT(glm::length(seen - part), 0.01f) << place.x << ", " << place.z << ": " << seen.x << ", " << seen.y;
	};
	expectSeen({40, 0, 40}, {0.8f, 0.7f});
	expectSeen({-20, 0, -20}, {0.2f, 0.3f});
}

// ---- Particles and trails

TEST(Particles, TellOnceWhenTheLastOfAllIsGone) {
	World w(Headless({64, 36}));
	auto make = [&](SceneObject* parent, float life) {
		auto* o = w.Create("Effect", parent);
		// Inactive while it is set up, so that playOnEnable is already false when the effect is
		// enabled.
		o->SetActive(false);
		auto* e = o->AddComponent<ParticleEffect>();
		e->playOnEnable = false;
		e->duration = 0.2f;
		// The first burst keeps its default values, which give the 10 particles expected after one
		// frame. The second adds 5 at 0.15 s.
		e->bursts.resize(2);
		e->bursts[1].at = 0.15f;
		e->bursts[1].count = 5;
		e->life = {life, life};
		o->SetActive(true);
		return e;
	};
	ParticleEffect* top = make(nullptr, 0.1f);
	// Below the other one, so it plays along, but its particles live 1 s in place of 0.1 s.
	ParticleEffect* below = make(top->object, 1);
	int told = 0;
	top->Stopped.Add([&] { told++; });
	EXPECT_FALSE(top->IsPlaying());
	for (int round = 1; round <= 2; round++) {
		top->Play();
		EXPECT_TRUE(top->IsPlaying());
		w.Frame(0.05f);
		EXPECT_EQ(below->Particles().size(), 10u);
		for (int i = 0; i < 3; i++) w.Frame(0.05f);
		EXPECT_EQ(below->Particles().size(), 15u);
		// Now 0.7 s have passed. The upper one's last particles were born at 0.15 s and died at
		// 0.25 s, while those below live until 1.15 s.
		for (int i = 0; i < 10; i++) w.Frame(0.05f);
		EXPECT_TRUE(top->Particles().empty());
		EXPECT_TRUE(top->IsPlaying()); // for the one below still is
		EXPECT_EQ(told, round - 1);
		for (int i = 0; i < 12; i++) w.Frame(0.05f);
		EXPECT_FALSE(top->IsPlaying());
		EXPECT_EQ(told, round);
	}
	top->Play();
	w.Frame(0.05f);
	top->Clear();
	EXPECT_FALSE(top->IsPlaying());
	// Clearing counts as an end, too, so listeners are told a third time.
	w.Frame(0.05f);
	EXPECT_EQ(told, 3);
}

TEST(Particles, StandStillInAPauseUnlessTheyAreReal) {
	World w(Headless({64, 36}));
	ParticleEffect* effects[2];
	for (bool real : {false, true}) {
		// The bool serves as index: 0 is the effect that follows the world's time, 1 the one that
		// runs on in real time.
		auto* e = effects[real] = w.Create("Effect")->AddComponent<ParticleEffect>();
		e->real = real;
		e->rate = 100;
		e->loop = true;
	}
	w.time.scale = 0;
	for (int i = 0; i < 5; i++) w.Frame(0.05f);
	EXPECT_EQ(effects[0]->Particles().size(), 0u);
	// Five frames of 0.05 s at 100 a second make about 25.
	EXPECT_GT(effects[1]->Particles().size(), 20u);
}

TEST(Particles, ReportWhatTheyAreIn) {
	World w(Headless({64, 36}));
	auto target = [&](Vec3 at) {
		auto* o = w.Create("Target");
		o->SetPosition(at);
		o->AddComponent<SphereCollider>();
		return o;
	};
	SceneObject* ahead = target({0, 0, 5});
	target({0, 0, -5});
	target({4, 0, 4});
	auto* e = w.Create("Jet")->AddComponent<ParticleEffect>();
	e->ahead = true;
	// A narrow cone, so the targets behind it and 45 degrees to the side are never reached.
	e->angle = 5;
	e->speed = {10, 10};
	e->life = {1, 1};
	e->rate = 60;
	e->hits.bits = ~0u;
	std::vector<SceneObject*> hit;
	e->Hit.Add([&](SceneObject* o) { hit.push_back(o); });
	for (int i = 0; i < 20; i++) w.Frame(0.02f);
	EXPECT_TRUE(hit.empty()); // none has flown 4.5 m yet
	// Now 0.8 s at 10 m/s: the first particles have flown 8 m and passed through the target 5 m
	// ahead.
	for (int i = 0; i < 20; i++) w.Frame(0.02f);
	EXPECT_GE(hit.size(), 2u);
	for (auto* o : hit) EXPECT_EQ(o, ahead);
}

TEST(Picture, TheLowestQualityLooksMuchLikeTheBest) {
	World::Options o = Headless({320, 180});
	o.assets = {"assets"};
	World w(o);
	w.LoadScene("samples/gallery");
	for (int f = 0; f < 4; f++) w.Frame(0.1f);
	auto& passes = w.Get<Renderer>().passes;
	auto best = w.Get<Screen>().Pixels();
	auto difference = [&] { return Difference(w.Get<Screen>().Pixels(), best); };
	passes.quality = 0;
	double lowest = difference();
	EXPECT_LT(lowest, 3);
	passes.shadows = false;
	// Compared with the best picture, which has shadows. If the lowest quality had none, leaving
	// them out would change nothing here.
	EXPECT_GT(difference(), lowest + 0.3) << "it has shadows, too";
	EXPECT_EQ(w.errorCount, 0);
}

TEST(Picture, LooksTheSameOnEveryCardAndFetchesNothingFromMemoryThatItWillReplace) {
	constexpr Int2 Size{320, 180};
	World::Options options = Headless(Size);
	options.assets = {"assets"};
	// Makes a new World each time, so that whatever the meter does to the card is in force from
	// the first call on.
	auto picture = [&](int lines = 0) {
		World w(options);
		w.LoadScene("samples/gallery");
		for (int f = 0; f < 4; f++) w.Frame(0.1f);
		w.Get<Renderer>().passes = {.shadows = false, .mostLines = lines};
		w.Get<Screen>().Pixels();
		// The screen grows only after its first picture, so the buffers have to be made anew, now
		// with fewer lines than the screen has.
		if (lines) w.Get<Screen>().Resize(Size * 2);
		return w.Get<Screen>().Pixels();
	};
	// Taken before the meter exists, as the picture that the others are measured by.
	auto inSoftware = picture();
	GpuMeter meter;
	for (bool keepsSamples : {false, true}) {
		meter.keepsSamples = keepsSamples;
		EXPECT_LT(Difference(picture(), inSoftware), keepsSamples ? 3 : 1) << keepsSamples; // there are none here to smooth edges
		// The samples are stored and read; each picture is stored once, and the world's is read once.
		constexpr double Bytes = Size.x * Size.y * 4;
		// The 2 stands for the two pictures that are drawn in each call. One picture has 320 * 180
		// * 4 = 230400 bytes, so a card that keeps its samples may move about 1.4 MB and the other
		// about 5.1 MB.
		EXPECT_LT(meter.Take().traffic, 2 * Bytes * (keepsSamples ? 3.1 : 11.1)) << keepsSamples;
	}
	// Half as many lines as the screen has: each pixel stands for four.
	auto large = picture(Size.y);
	// Takes the upper left of each four pixels of the 640 x 360 picture: (1, 1) comes from (2, 2),
	// which is byte (1280 + 2) * 4 = 5128.
	std::vector<uint8_t> small;
	for (int y = 0; y < Size.y; y++)
		for (int x = 0; x < Size.x; x++)
			for (int c = 0; c < 4; c++) small.push_back(large[size_t((y * 2 * Size.x * 2 + x * 2) * 4 + c)]);
	EXPECT_LT(Difference(small, inSoftware), 4);
}

TEST(Picture, APatternThatJoinsGoesOnOverNeighbouringGrounds) {
	Content content{{"Grass.json", R"({"type": "Material", "pattern": "Blotches", "patternStrength": 1, "patternJoins": true})"}};
	World::Options options = Headless({64, 36});
	options.assets = {content.Folder()};
	World w(options);
	LookForward(w, {0, 8, 0})->object->SetRotation(Euler({90, 0, 0}));
	// An outline along the edge where two grounds meet would be a difference that has nothing to
	// do with the pattern.
	w.Get<Renderer>().passes = {.outline = false};
	auto addGround = [&](float x, float width) {
		auto* ground = w.Create("Ground")->AddComponent<MeshShape>();
		ground->shape = Shape::Box;
		ground->size = {width, 1, 20};
		ground->material = "Grass";
		ground->object->SetPosition({x, -0.5f, 0});
		return ground->object;
	};
	SceneObject* whole = addGround(0, 40);
	w.Frame(0.1f);
	auto wanted = w.Get<Screen>().Pixels();
	w.Destroy(whole);
	// The two meet at x = 0.3, in sight of the camera, and neither has its middle where the whole
	// ground had it. A pattern laid out from each ground's own middle would shift.
	addGround(-9.7f, 20), addGround(10.3f, 20);
	w.Frame(0.1f);
	EXPECT_LT(Difference(w.Get<Screen>().Pixels(), wanted), 0.1);
}

TEST(Picture, ShowsTheWorldWithHoweverFewSamplesTheDriverOffers) {
	World w(Headless({64, 36}));
	LookForward(w, {0, 0, -4});
	Ball(w, {0, 0, 0}, {1, 0, 0, 1});
	w.Frame(0.1f);
	Color usual = Middle(w);
	EXPECT_GT(usual.r, 0.3f);
	// Static, because the functions below must turn into plain function pointers and so can't
	// capture anything.
	static int most;
	static auto tell = epoxy_glGetIntegerv; // known to the driver since the first picture
	static auto make = epoxy_glRenderbufferStorageMultisample;
	// Answers only the question for the most samples itself and passes the rest on to the driver.
	epoxy_glGetIntegerv = [](GLenum what, GLint* value) { what == GL_MAX_SAMPLES ? void(*value = most) : tell(what, value); };
	epoxy_glRenderbufferStorageMultisample = [](GLenum target, GLsizei samples, GLenum format, GLsizei width, GLsizei height) {
		// Asking for more than was offered gets no storage, so a picture drawn that way would fail
		// the comparison.
		if (samples <= most) make(target, samples, format, width, height);
	};
	for (int offered : {2, 1, 0}) {
		most = offered;
		// The widths are 68, 66 and 64, each different from the one before, so the buffers are
		// made anew every time.
		w.Get<Screen>().Resize({64 + offered * 2, 36}); // it draws into something new
		EXPECT_NEAR(Middle(w).r, usual.r, 0.02f) << offered;
	}
	// The pointers belong to the whole process, so the tests that follow would go on with the
	// replacements.
	epoxy_glGetIntegerv = tell;
	epoxy_glRenderbufferStorageMultisample = make;
}

TEST(Picture, OcclusionDarkensCreasesOnlyAndOutlinesCanBeSwitchedOff) {
	World w(Headless({320, 180}));
	w.Create("Floor")->AddComponent<MeshShape>()->size = {40, 0.01f, 40};
	auto* crate = w.Create("Crate")->AddComponent<MeshShape>();
	crate->shape = Shape::Box;
	crate->size = Vec3(4);
	auto redAt = [&](Vec3 place) {
		auto pixels = w.Get<Screen>().Pixels();
		// ToScreen counts y from the bottom and the rows of pixels from the top, so the row is 179
		// - y.
		Int2 at = w.Get<Cameras>().Now().ToScreen(place);
		return int(pixels[size_t(((179 - at.y) * 320 + at.x) * 4)]);
	};
	auto& passes = w.Get<Renderer>().passes;
	for (int quality : {0, 2}) {
		passes = {.outline = false, .shadows = false, .quality = quality};
		// The crate reaches from -2 to 2. The first place is on the floor 0.1 m before it, the
		// second 3 m off to the side, the third in the middle of its top: only the first lies in a
		// crease.
		int foot = redAt({0, 0, -2.1f}), open = redAt({5, 0, -3}), top = redAt({0, 2, 0});
		auto plain = w.Get<Screen>().Pixels();
		passes.outline = true;
		EXPECT_NE(w.Get<Screen>().Pixels(), plain) << quality;
		passes.outline = false;
		passes.ambientOcclusion = true;
		using enum ScreenSpaceAmbientOcclusionSettings::DepthSource;
		using enum ScreenSpaceAmbientOcclusionSettings::NormalQuality;
		for (ScreenSpaceAmbientOcclusionSettings settings :
		    std::initializer_list<ScreenSpaceAmbientOcclusionSettings>{{}, {.Source = Depth, .NormalSamples = High},
		        {.AfterOpaque = true}, {.AfterOpaque = true, .Source = Depth, .NormalSamples = Low},
		        {.Downsample = true, .AfterOpaque = true, .Source = Depth, .DownsampleCount = 2, .BlurDownsampleCount = 2}}) {
			SCOPED_TRACE(testing::Message() << quality << settings.AfterOpaque << ToText(settings.Source) << settings.Downsample);
			// The assignment yields the renderer's own settings, so the changes made through used
			// take effect in the next picture.
			auto& used = w.Get<Renderer>().occlusion = settings;
			used.Radius = 0.8f;
			EXPECT_LT(redAt({0, 0, -2.1f}), foot - 10);
			EXPECT_NEAR(redAt({5, 0, -3}), open, 2);
			EXPECT_NEAR(redAt({0, 2, 0}), top, 2);
			used.Intensity = 0;
			// At intensity 0 the picture must be the same to the byte. Compared inside
			// EXPECT_TRUE, so a failure doesn't print 230400 numbers.
			EXPECT_TRUE(w.Get<Screen>().Pixels() == plain);
		}
	}
	EXPECT_EQ(w.errorCount, 0);
}

TEST(Picture, PixelatingMakesBlocksOfItsSizeButOnlyWithAMaterial) {
	// Both sides can be divided by 8, so the blocks fit without a remainder at the edges.
	World::Options o = Headless({320, 176});
	o.assets = {"assets"};
	World w(o);
	w.Create("Ball")->AddComponent<MeshShape>()->size = Vec3(4);
	auto changesOffTheGrid = [&] {
		auto pixels = w.Get<Screen>().Pixels();
		int changes = 0;
		// Compares the red of each pixel with that of the first pixel in its block of 8 x 8. Pixel
		// 2573 is column 13 of row 8, so it is held against column 8 of row 8, pixel 2568.
		for (size_t at = 0; at < pixels.size() / 4; at++)
			changes += pixels[at * 4] != pixels[(at / 320 / 8 * 8 * 320 + at % 320 / 8 * 8) * 4];
		return changes;
	};
	auto* blocks = w.Create("Blocks")->AddComponent<PixelateRenderFeature>();
	EXPECT_GT(changesOffTheGrid(), 100);
	blocks->pixelateMaterial = Asset<Material>("materials/Blocks");
	// The list copies the feature's own moment before the loop overwrites it, so the second round
	// runs at the default.
	for (auto moment : {PixelateRenderFeature::RenderPassEvent::AfterOpaques, blocks->renderPassEvent}) {
		blocks->renderPassEvent = moment;
		EXPECT_EQ(changesOffTheGrid(), 0);
	}
	EXPECT_EQ(w.errorCount, 0);
}

// ---- Memory

TEST(Picture, ASceneThatIsLeftAndEnteredAgainLeavesNoMemoryBehind) {
	World::Options o = Headless({160, 90});
	o.assets = {"assets"};
	World w(o);
	auto visit = [&](int times) {
		for (int i = 0; i < times; i++) {
			w.LoadScene("samples/gallery");
			for (int f = 0; f < 4; f++) w.Frame(0.1f);
			// Draws on some visits only, so the scene is also left without ever having been shown.
			if (i % 20 == 0) w.Get<Screen>().Pixels();
		}
		w.Get<Screen>().Pixels();
		return UsedMemory();
	};
	// A leak shows in both spans. The driver takes some 200 kB more once, at a moment of its own choosing.
	auto first = int64_t(visit(50)), second = int64_t(visit(100)), third = int64_t(visit(100));

	EXPECT_EQ(w.errorCount, 0);
	// A single larger step can fall into only one of the two spans, and the smaller growth leaves
	// it out. 100 visits at 500 bytes allow 50000 bytes.
	EXPECT_LT(std::min(second - first, third - second), 100 * 500) << "less than 500 bytes a visit";
}
