#include "engine/render/AmbientOcclusion.h"

#include "engine/render/Shaders.h"

static constexpr float OcclusionReach = 0.4f; // m
static constexpr float OcclusionStrength = 1;
static constexpr int OcclusionRows = 360; // pixels, at most

AmbientOcclusion::AmbientOcclusion()
    : find_("Occlusion", Shaders::WholeVertex, Shaders::OcclusionFragment),
      blur_("Blur", Shaders::WholeVertex, Shaders::BlurFragment) {}

/// Shaders can't read a multisampled target.
unsigned AmbientOcclusion::DepthsOf(const Gpu::Target& scene) {
	if (scene.DepthTexture()) return scene.DepthTexture();
	Int2 s = scene.Size();
	Gpu::Target::Fit(resolved_, s, true);
	glBindFramebuffer(GL_READ_FRAMEBUFFER, scene.Framebuffer());
	glBindFramebuffer(GL_DRAW_FRAMEBUFFER, resolved_->Framebuffer());
	glBlitFramebuffer(0, 0, s.x, s.y, 0, 0, s.x, s.y, GL_DEPTH_BUFFER_BIT, GL_NEAREST);
	return resolved_->DepthTexture();
}

void AmbientOcclusion::Darken(const Gpu::Target& scene, const Mat4& projection) {
	glActiveTexture(GL_TEXTURE0);
	unsigned depths = DepthsOf(scene);
	int divisor = (scene.Size().y + OcclusionRows - 1) / OcclusionRows;
	Gpu::Target::Fit(found_, glm::max(scene.Size() / divisor, Int2(1)), false);
	glDisable(GL_DEPTH_TEST);
	nothing_.Use();

	found_->Use();
	find_.Use();
	find_.Set("projection", projection);
	find_.Set("reach", Vec2(OcclusionReach, OcclusionStrength));
	glBindTexture(GL_TEXTURE_2D, depths);
	glDrawArrays(GL_TRIANGLES, 0, 3);

	scene.Use();
	blur_.Use();
	glBindTexture(GL_TEXTURE_2D, found_->Texture());
	glEnable(GL_BLEND);
	glBlendFunc(GL_ZERO, GL_SRC_COLOR);
	glDrawArrays(GL_TRIANGLES, 0, 3);
	glDisable(GL_BLEND);
	glEnable(GL_DEPTH_TEST);
}
