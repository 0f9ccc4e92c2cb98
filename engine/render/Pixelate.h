#pragma once
#include "engine/render/Gpu.h"
#include "engine/render/RenderFeatures.h"

/// Draws a picture smaller, and back with hard edges.
class Pixelate {
public:
	Pixelate();
	/// Leaves the scene's target in use, with depth tested and blending off.
	void Redraw(const Gpu::Target& scene, int pixelSize, const Material& material);

private:
	Gpu::Shader shrink_, enlarge_;
	Gpu::Layout nothing_;
	std::unique_ptr<Gpu::Target> resolved_, blocks_;
};
