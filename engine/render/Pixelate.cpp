/*
 * Resolves the scene's target into a texture, draws that tinted into one with a pixel for each
 * block, and draws the blocks back over the scene.
 */
#include "engine/render/Pixelate.h"

#include "engine/render/Shaders.h"

REGISTER_COMPONENT(PixelateRenderFeature)

Pixelate::Pixelate()
    : shrink_("Shrink", Shaders::WholeVertex, Shaders::ShrinkFragment),
      enlarge_("Enlarge", Shaders::WholeVertex, Shaders::EnlargeFragment) {}

void Pixelate::Redraw(const Gpu::Target& scene, int pixelSize, const Material& material) {
	glActiveTexture(GL_TEXTURE0);
	Gpu::Target::Fit(resolved_, scene.Size(), {.depth = false});
	// A 1920 x 1080 scene with a pixelSize of 8 gives 240 x 135 blocks; a pixelSize below 1 counts
	// as 1.
	Gpu::Target::Fit(blocks_, glm::max(scene.Size() / std::max(pixelSize, 1), Int2(1)), {.depth = false});
	scene.CopyTo(resolved_->Framebuffer(), GL_COLOR_BUFFER_BIT);
	glDisable(GL_DEPTH_TEST);
	glDisable(GL_CULL_FACE);
	glDisable(GL_BLEND);
	nothing_.Use();

	blocks_->Use();
	shrink_.Use();
	shrink_.Set("tint", material.color);
	shrink_.Set("grey", material.grey);
	glBindTexture(GL_TEXTURE_2D, resolved_->Texture());
	glDrawArrays(GL_TRIANGLES, 0, 3);

	scene.Use();
	enlarge_.Use();
	glBindTexture(GL_TEXTURE_2D, blocks_->Texture());
	glDrawArrays(GL_TRIANGLES, 0, 3);
	glEnable(GL_DEPTH_TEST);
}
