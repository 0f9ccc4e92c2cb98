/*
 * Finds how much light creases lose in one full-screen pass over the depths, smooths that in three
 * blur passes, and later multiplies it into the scene. Darken reads the `final_` that Find leaves,
 * so Find must have run first. The targets live on between calls and are remade only when size or
 * kind changes.
 */
#include "engine/render/AmbientOcclusion.h"

#include "engine/render/Shaders.h"

REGISTER_DATA_ASSET(OptimizedSSAO)

AmbientOcclusion::AmbientOcclusion()
    : find_("Occlusion", Shaders::WholeVertex, Shaders::OcclusionFragment),
      blur_("Blur", Shaders::WholeVertex, Shaders::BlurFragment),
      darken_("Darken", Shaders::WholeVertex, Shaders::DarkenFragment) {}

/// Shaders can't read a multisampled target.
unsigned AmbientOcclusion::DepthsOf(const Gpu::Target& solids) {
	if (solids.DepthTexture()) return solids.DepthTexture();
	// A default Kind has depth and no samples, so its depths can be read. The size must match, as
	// CopyTo doesn't scale.
	Gpu::Target::Fit(resolved_, solids.Size(), {});
	solids.CopyTo(resolved_->Framebuffer(), GL_DEPTH_BUFFER_BIT);
	return resolved_->DepthTexture();
}

unsigned AmbientOcclusion::Find(const Gpu::Target& solids, Int2 screen, const Mat4& projection, const Settings& s) {
	glActiveTexture(GL_TEXTURE0);
	unsigned depths = DepthsOf(solids);
	Gpu::Target::Fit(found_, s.SizeOn(screen, s.DownsampleCount), {.depth = false});
	Gpu::Target::Fit(across_, s.SizeOn(screen, s.BlurDownsampleCount), {.depth = false});
	Gpu::Target::Fit(along_, across_->Size(), {.depth = false});
	Gpu::Target::Fit(final_, s.SizeOn(screen, s.FinalDownsampleCount), {.depth = false, .format = GL_R8});
	glDisable(GL_DEPTH_TEST);
	glDisable(GL_CULL_FACE);
	nothing_.Use();

	bool drawnNormals = s.Source == Settings::DepthSource::DepthNormals;
	found_->Use();
	find_.Use();
	find_.Set("projection", projection);
	find_.Set("intensity", s.Intensity);
	find_.Set("reach", s.Radius);
	find_.Set("samples", s.SampleCount);
	// -1 says that the normals were drawn and wait in unit 1.
	find_.Set("guess", drawnNormals ? -1 : int(s.NormalSamples));
	find_.Set("normals", 1);
	glActiveTexture(GL_TEXTURE1);
	glBindTexture(GL_TEXTURE_2D, drawnNormals ? solids.Texture() : 0);
	glActiveTexture(GL_TEXTURE0);
	// Bound only now, because making a target binds its own texture to the active unit.
	glBindTexture(GL_TEXTURE_2D, depths);
	glDrawArrays(GL_TRIANGLES, 0, 3);

	blur_.Use();
	Blur(*found_, *across_, {1, 0});
	Blur(*across_, *along_, {0, 1});
	Blur(*along_, *final_, {0.5f, 0.5f});
	glEnable(GL_DEPTH_TEST);
	return final_->Texture();
}

void AmbientOcclusion::Blur(const Gpu::Target& from, const Gpu::Target& to, Vec2 step) {
	to.Use();
	// Steps count in pixels of the source: {1, 0} on one 480 wide is 1/480 of the texture.
	blur_.Set("aside", step / Vec2(from.Size()));
	glBindTexture(GL_TEXTURE_2D, from.Texture());
	glDrawArrays(GL_TRIANGLES, 0, 3);
}

void AmbientOcclusion::Darken(const Gpu::Target& scene) {
	scene.Use();
	darken_.Use();
	nothing_.Use();
	glBindTexture(GL_TEXTURE_2D, final_->Texture());
	glDisable(GL_DEPTH_TEST);
	glEnable(GL_BLEND);
	// Gives picture times drawn colour: 0.8 under 0.5 becomes 0.4.
	glBlendFunc(GL_ZERO, GL_SRC_COLOR);
	glDrawArrays(GL_TRIANGLES, 0, 3);
	glDisable(GL_BLEND);
	glEnable(GL_DEPTH_TEST);
}
