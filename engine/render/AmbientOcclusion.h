#pragma once
#include "engine/render/Gpu.h"
#include "engine/render/RenderFeatures.h"

/// Works out how much light reaches into creases. It may do so on smaller pictures, so that phones can afford it.
class AmbientOcclusion {
public:
	using Settings = ScreenSpaceAmbientOcclusionSettings;

	AmbientOcclusion();
	/// From the depths of `solids` and, where the settings say so, the normals that are its colours. Returns the
	/// texture whose red is the light that is left; it holds until the next call.
	unsigned Find(const Gpu::Target& solids, Int2 screen, const Mat4& projection, const Settings& settings);
	/// Multiplies what was found into a picture. Leaves that in use, with depth tested and blending off.
	void Darken(const Gpu::Target& scene);

private:
	unsigned DepthsOf(const Gpu::Target& solids);
	void Blur(const Gpu::Target& from, const Gpu::Target& to, Vec2 step);

	Gpu::Shader find_, blur_, darken_;
	Gpu::Layout nothing_;
	std::unique_ptr<Gpu::Target> resolved_, found_, across_, along_, final_;
};
