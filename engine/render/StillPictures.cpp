/*
 * Boils what a picture is drawn from down to one 64-bit number, so that an equal number later
 * means the old picture still holds. LookOf covers the view, the light and the meshes, so items,
 * shadows and flats must be filled before it runs. LookOfWorld starts from that number and adds
 * the settings of effects, the outlined subject and the boards.
 */
#include "engine/core/Fingerprint.h"
#include "engine/render/Camera.h"
#include "engine/render/RenderPasses.h"
#include "engine/render/Silhouette.h"

// A paused world, and a model in a panel that doesn't turn, are drawn once and shown again until something changes.

static void Add(Fingerprint& all, const Material& m, double now) {
	all << m.look << m.color << m.glow << m.tiles << m.pattern << m.patternSize << m.patternStrength << m.shine << m.rim << m.grey
	    << m.outline << m.outlineWidth;
	// The clock counts only for a material that scrolls; otherwise the number would change in
	// every frame that time moves.
	if (m.scroll != Vec2(0)) all << m.scroll << now;
}

uint64_t RenderPasses::LookOf(const View& view) const {
	Fingerprint all;
	all << view.pose.position << view.pose.rotation << view.fieldOfView << view.height << view.screen << light << quality;
	const Material* last = nullptr;
	for (const std::vector<MeshItem>* list : {&items, &shadows})
		for (const MeshItem& i : *list) {
			all << i.mesh << i.mesh->middle << i.mesh->half << i.mesh->triangles.size() << i.material << i.texture << i.instance;
			// One bit for each flag, so that no two mixes look alike: hazy and seeThrough give 1 +
			// 4 = 5.
			all << (i.hazy | i.cuts << 1 | i.seeThrough << 2 | i.line << 3 | i.isFollowed << 4);
			// A run of items with one material adds its values once; last carries over from items
			// to shadows.
			if (i.material != std::exchange(last, i.material)) Add(all, *i.material, world.time.now);
		}
	return all << std::string_view(reinterpret_cast<const char*>(flats.data()), flats.size() * sizeof(FlatCorner));
}

uint64_t RenderPasses::LookOfWorld(const Renderer& renderer, const View& view) {
	// While time moves, 0 comes back before any hashing is done. The new time is stored all the
	// same, so the next call at that time gets a real number.
	if (std::exchange(shownTime, world.time.now) != world.time.now) return 0;
	Fingerprint all(LookOf(view));
	const Renderer::Passes& p = renderer.passes;
	all << world.time.now << hidden << p.outline << p.shadows << p.ambientOcclusion;
	if (p.ambientOcclusion) {
		const AmbientOcclusion::Settings& o = renderer.occlusion;
		all << o.Downsample << o.AfterOpaque << o.Source << o.NormalSamples << o.Intensity << o.DirectLightingStrength << o.Radius
		    << o.SampleCount << o.DownsampleCount << o.BlurDownsampleCount << o.FinalDownsampleCount;
	}
	if (const auto& subject = world.Get<Cameras>().subject) all << *subject;
	if (silhouette) all << silhouette->color << silhouette->tint << silhouette->lineWidth << silhouette->clearance;
	if (const PixelateRenderFeature* blocks = Blocks())
		all << blocks->renderPassEvent << blocks->pixelSize << blocks->pixelateMaterial->color;
	if (view.withBoards)
		for (auto& board : renderer.inScene_) all << board.look();
	return all;
}
