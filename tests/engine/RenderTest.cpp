#include <gtest/gtest.h>

#include "engine/render/Gpu.h"
#include "engine/render/Renderer.h"
#include "engine/render/Screen.h"

static World::Options Headless(Int2 size) {
	World::Options o;
	o.headless = true;
	o.screen = size;
	return o;
}

TEST(Picture, OverlaysDrawInTheirOrderIntoThePicture) {
	World w(Headless({40, 30}));
	auto fill = [&](int order, Color c, int width) {
		w.Get<Renderer>().AddOverlay(order, [=] {
			glEnable(GL_SCISSOR_TEST);
			glScissor(0, 0, width, 10);
			glClearColor(c.r, c.g, c.b, 1);
			glClear(GL_COLOR_BUFFER_BIT);
			glDisable(GL_SCISSOR_TEST);
		});
	};
	fill(2, {1, 0, 0, 1}, 10);
	fill(1, {0, 0, 1, 1}, 20);
	auto pixels = w.Get<Screen>().Pixels();
	ASSERT_EQ(pixels.size(), 40u * 30 * 4);
	auto at = [&](int x, int yUp) { return &pixels[size_t(((29 - yUp) * 40 + x) * 4)]; };
	EXPECT_EQ(at(5, 5)[0], 255); // the later one is on top
	EXPECT_EQ(at(15, 5)[2], 255);
	EXPECT_EQ(at(5, 5)[2], 0);
}

TEST(Picture, ABrokenShaderGivesOneMessageAndStillDraws) {
	World w(Headless({8, 8}));
	ASSERT_TRUE(w.Get<Screen>().Open());
	Gpu::Shader broken("Test", "in vec2 at; void main() { gl_Position = vec4(at, 0.0, 1.0); }", "nonsense");
	EXPECT_EQ(w.errorCount, 1);
	Gpu::Buffer corners;
	Gpu::Layout layout;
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
