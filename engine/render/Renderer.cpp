#include "engine/render/Renderer.h"

#include <algorithm>

#include "engine/render/Gpu.h"
#include "engine/render/Screen.h"

struct RenderPasses {};

Renderer::Renderer(World& world) : world_(world) {}
Renderer::~Renderer() = default;

void Renderer::AddOverlay(int order, std::function<void()> draw, Object* owner) {
	auto after = std::upper_bound(overlays_.begin(), overlays_.end(), order, [](int o, const Overlay& b) { return o < b.order; });
	overlays_.insert(after, {order, owner != nullptr, owner, std::move(draw)});
}

void Renderer::Draw() {
	if (world_.options.headless || !Gpu::IsUp()) return; // headless pictures are drawn when somebody wants one
	DrawNow();
	world_.Get<Screen>().Show();
}

void Renderer::DrawNow() {
	Screen& screen = world_.Get<Screen>();
	if (!screen.Open()) return;
	screen.FitFramebuffer();
	glClearColor(0.4f, 0.6f, 0.7f, 1);
	glBindFramebuffer(GL_FRAMEBUFFER, screen.Framebuffer());
	glClear(GL_COLOR_BUFFER_BIT);
	std::erase_if(overlays_, [](const Overlay& o) { return o.owned && !o.owner; });
	for (size_t i = 0; i < overlays_.size(); i++) {
		glBindFramebuffer(GL_FRAMEBUFFER, screen.Framebuffer());
		glViewport(0, 0, screen.Size().x, screen.Size().y);
		glDisable(GL_DEPTH_TEST);
		glDisable(GL_CULL_FACE);
		glEnable(GL_BLEND);
		glBlendFunc(GL_SRC_ALPHA, GL_ONE_MINUS_SRC_ALPHA);
		overlays_[i].draw();
	}
}
