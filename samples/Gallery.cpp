#include "engine/render/Renderer.h"

/// Lays out the gallery's rows, and answers its two switches.
class Gallery : public Component {
	COMPONENT(Gallery, Component)

	Calls onStart;
	Needed<PixelateRenderFeature> blocks;
	FIELDS(onStart, blocks)

	void SetOcclusion(bool on) { world->Get<Renderer>().passes.ambientOcclusion = on; }
	void SetBlocks(bool on) { blocks->SetEnabled(on); }
	OPERATIONS(SetOcclusion, SetBlocks)

	void OnStart() override { onStart.Invoke(); }
};
REGISTER_COMPONENT(Gallery)
