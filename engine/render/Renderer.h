#pragma once
#include <functional>
#include <memory>
#include <vector>

#include "engine/core/World.h"
#include "engine/render/RenderFeatures.h"

class MeshShape;
struct View;

/// Draws the world, once a frame, as soon as the Screen is open.
class Renderer : public WorldPart {
public:
	explicit Renderer(World& world);
	~Renderer() override;

	/// Passes that the player's settings switch.
	struct Passes {
		bool outline = true;
		bool shadows = true;
		bool ambientOcclusion = false; // darkens creases and where things stand
		int quality = 2; // 0 to 2; a window without a graphics card always has 0
		int mostLines = 0; // of the world's picture, where the screen has more; the interface is drawn in full. 0: no limit
	} passes;
	ScreenSpaceAmbientOcclusionSettings occlusion;

	/// There is no graphics card, and the quality is the lowest: each pixel costs more than each call.
	bool IsSoftware() const;

	/// Draws on top of the 3D picture, lower orders first: the interface and such. When it is called the
	/// Screen's framebuffer is bound, the viewport is the whole screen, blending is on (colour over, not
	/// premultiplied), depth test and culling are off. It may change any of it.
	/// Stays until the world ends, or until its owner does.
	void AddOverlay(int order, std::function<void()> draw, Object* owner = nullptr);

	/// For what must be ready before anything is drawn.
	std::function<void()> beforePicture;
	/// Tells which part of the screen the overlays will hide (low and high, pixels): the world isn't drawn there.
	std::function<Vec4()> hidden;

	/// Draws in the scene, after everything else there: depth is tested, but not written. `look` gives a number that changes
	/// with what it will draw.
	void AddToScene(std::function<void()> draw, std::function<uint64_t()> look) {
		inScene_.push_back({std::move(draw), std::move(look)});
	}

	void Draw() override;
	/// Draws this moment, also between frames. With a view: what that shows, and no overlays.
	void DrawNow(const View* alone = nullptr);

private:
	friend class MeshShape;
	friend struct RenderPasses;
	void Add(MeshShape& shape);
	void Remove(MeshShape& shape);
	struct Overlay {
		int order;
		bool owned;
		Ref<Object> owner;
		std::function<void()> draw;
	};
	World& world_;
	std::vector<Overlay> overlays_;
	struct Board {
		std::function<void()> draw;
		std::function<uint64_t()> look;
	};
	std::vector<Board> inScene_;
	std::vector<MeshShape*> meshes_; // all that are switched on
	std::unique_ptr<struct RenderPasses> gpu_; // once the screen is open
};
