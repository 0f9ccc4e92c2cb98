/*
 * Decides when a picture is made and what is laid over it. Draw runs each frame and calls DrawNow
 * if something may have changed; DrawNow readies the screen and the RenderPasses, draws the world,
 * then the overlays.
 */
#include "engine/render/Renderer.h"

#include <algorithm>

#include "engine/render/Camera.h"
#include "engine/render/RenderPasses.h"
#include "engine/render/Screen.h"

Renderer::Renderer(World& world) : world_(world) {
	world.Get<Cameras>(); // it must see every frame
	constexpr char Occlusion[] = "settings/SSAO";
	if (world.assets.Exists(Occlusion)) occlusion = OneAsset<OptimizedSSAO>(Occlusion).m_Settings;
}
Renderer::~Renderer() = default;

bool Renderer::IsSoftware() const { return gpu_ && gpu_->slow && gpu_->QualityFor(passes.quality) == 0; }

void Renderer::AddOverlay(int order, std::function<void()> draw, Object* owner) {
	// Finds the first overlay with a higher order, so those of equal order are drawn as they were
	// added.
	auto after = std::upper_bound(overlays_.begin(), overlays_.end(), order, [](int o, const Overlay& b) { return o < b.order; });
	overlays_.insert(after, {order, owner != nullptr, owner, std::move(draw)});
}

void Renderer::Add(MeshShape& shape) {
	shape.slot_ = int(meshes_.size());
	meshes_.push_back(&shape);
}
void Renderer::Remove(MeshShape& shape) {
	// The last shape fills the gap and takes over its slot, which spares a search but changes the
	// order.
	meshes_[size_t(shape.slot_)] = meshes_.back();
	meshes_.back()->slot_ = shape.slot_;
	meshes_.pop_back();
}

void Renderer::Draw() {
	Screen& screen = world_.Get<Screen>();
	if (world_.options.headless || !screen.IsOpen()) return; // headless pictures are drawn when somebody wants one
	// Without focus and with time at rest the old picture stays, unless the screen's size has
	// changed.
	bool hasMoved = world_.HasFocus() || world_.time.realDelta > 0;
	if (hasMoved || screen.made_ != screen.size_) DrawNow();
	screen.Show();
}

void Renderer::DrawNow(const View* alone) {
	Screen& screen = world_.Get<Screen>();
	if (!screen.Open()) return;
	screen.FitFramebuffer();
	if (!gpu_ || gpu_->whole.IsLost()) gpu_ = std::make_unique<RenderPasses>(world_);
	if (beforePicture) beforePicture();
	gpu_->hidden = hidden && !alone ? hidden() : Vec4(0);
	gpu_->Draw(*this, alone ? *alone : world_.Get<Cameras>().Now());
	if (alone) return;
	// `owned` tells an overlay whose owner is gone from one that never had any.
	std::erase_if(overlays_, [](const Overlay& o) { return o.owned && !o.owner; });
	for (size_t i = 0; i < overlays_.size(); i++) {
		// Set anew for each overlay, since the one before may have changed it.
		glBindFramebuffer(GL_FRAMEBUFFER, screen.Framebuffer());
		glViewport(0, 0, screen.Size().x, screen.Size().y);
		glDisable(GL_DEPTH_TEST);
		glDisable(GL_CULL_FACE);
		glEnable(GL_BLEND);
		glBlendFunc(GL_SRC_ALPHA, GL_ONE_MINUS_SRC_ALPHA);
		overlays_[i].draw();
	}
}
