#pragma once
#include "engine/render/Gpu.h"

/// Darkens creases and the places where things stand, once all solid things are drawn. It works on a smaller
/// picture, so that phones can afford it.
class AmbientOcclusion {
public:
	AmbientOcclusion();
	/// Leaves the scene's target in use, with depth tested and blending off.
	void Darken(const Gpu::Target& scene, const Mat4& projection);

private:
	unsigned DepthsOf(const Gpu::Target& scene);

	Gpu::Shader find_, blur_;
	Gpu::Layout nothing_;
	std::unique_ptr<Gpu::Target> resolved_, found_;
};
