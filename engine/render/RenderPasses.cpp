/*
 * Makes one picture of the world and of the models in panels. Draw finds the light, brings the
 * model views up to date, gathers what the camera shows, and sends it through the passes into
 * `main`; Finish brings that onto the screen. DrawWorld serves both kinds of view and reads light,
 * quality and the gathered lists from members, so these must be set before it runs. Pictures whose
 * look hasn't changed aren't drawn again.
 */
#include "engine/render/RenderPasses.h"

#include "engine/core/Fingerprint.h"
#include "engine/render/Camera.h"
#include "engine/render/Screen.h"
#include "engine/render/Shaders.h"

static std::string WithCorner(const char* rest) { return std::string(Shaders::Corner) + rest; }
static Vec3 Squared(Color c) { return Vec3(c.r * c.r, c.g * c.g, c.b * c.b); }

RenderPasses::RenderPasses(World& w)
    : world(w), outline("Outline", WithCorner(Shaders::OutlineVertex), Shaders::OutlineFragment),
      openOutline("OpenOutline", WithCorner(Shaders::OutlineVertex),
          "#define OPENS\n" + std::string(Shaders::Hole) + Shaders::OutlineFragment),
      sunMap("SunMap", WithCorner(Shaders::SunMapVertex), Shaders::SunMapFragment),
      sky("Sky", Shaders::WholeVertex, Shaders::SkyFragment),
      speck("Speck", Shaders::SpeckVertex, ForShader<Speck>() + ForShader<FlatLook>() + Shaders::Hole + Shaders::SpeckFragment),
      whole("Whole", Shaders::FrameVertex, Shaders::WholeFragment), white({1, 1}, {255, 255, 255, 255}) {
	// Needs a current GL context. Both names belong to Mesa's renderers that run on the processor.
	std::string card = reinterpret_cast<const char*>(glGetString(GL_RENDERER));
	slow = card.find("llvmpipe") != card.npos || card.find("softpipe") != card.npos;
	if (!slow) noise = MakeNoise();
	if (slow && !world.options.headless) sunMapSize = 1024;
}

Lighting RenderPasses::FindLighting() const {
	Lighting l;
	const Sun* sun = world.Find<Sun>();
	const Sky* sky = world.Find<Sky>();
	const Sun usualSun;
	const Sky usualSky;
	// The default Sun below stands in no scene, so its turn is given here, before the pointer is
	// replaced.
	l.sunTurn = sun ? sun->object->Rotation() : Euler({50, -35, 0});
	if (!sun) sun = &usualSun;
	if (!sky) sky = &usualSky;
	// Forward, turned, is the way the light travels; the shaders want the way back to the sun.
	l.toSun = -(l.sunTurn * Forward);
	l.sun = Squared(sun->color) * sun->strength;
	l.shadow = sun->shadow;
	l.shadowRange = sun->shadowRange;
	l.above = Squared(sky->lightAbove);
	l.below = Squared(sky->lightBelow);
	l.top = Vec3(sky->top.r, sky->top.g, sky->top.b);
	l.bottom = Vec3(sky->bottom.r, sky->bottom.g, sky->bottom.b);
	l.hazeFrom = sky->hazeFrom;
	l.hazeTo = sky->hazeTo;
	return l;
}

// ---- The picture

void RenderPasses::DrawWorld(Renderer& renderer, const ModelView* shownIn, const View& view, bool upsideDown) {
	// A new number makes the light that each Variant holds out of date, so no shader goes on with
	// that of another view.
	pass++;
	eye = view.pose.position;
	toScreen = view.Projection();
	if (upsideDown) toScreen = glm::scale(Mat4(1), Vec3(1, -1, 1)) * toScreen;
	toScreen *= view.Looking();
	// Mirroring y turns the winding of each triangle round. The front face has to change with it,
	// or culling would drop the wrong sides.
	glFrontFace(upsideDown ? GL_CCW : GL_CW);
	glDepthMask(GL_TRUE);
	glEnable(GL_DEPTH_TEST);
	glDepthFunc(GL_LEQUAL);
	glDisable(GL_BLEND);
	glEnable(GL_CULL_FACE);
	DrawMeshes(view, renderer.passes.outline);
	if (!shownIn) {
		glCullFace(GL_BACK);
		glDisable(GL_CULL_FACE);
		sky.Use();
		// Just short of the cleared depth of 1: the sky passes the depth test only where no solid
		// was drawn, so covered pixels cost nothing.
		sky.Set("depth", 0.99999f);
		sky.Set("top", light.top);
		sky.Set("bottom", light.bottom);
		nothing.Use();
		glDrawArrays(GL_TRIANGLES, 0, 3);
		// Comes before DrawFlats, so that particles and trails aren't darkened along with the
		// solids behind them.
		if (occluding && occluding->AfterOpaque) DarkenSolids(view);
		PixelateAt(PixelateRenderFeature::RenderPassEvent::AfterOpaques);
	}
	DrawFlats();
	glDepthMask(GL_TRUE);
}

// Only AfterOpaque with plain Depth can wait, as it works from `main` once the solids are in it.
// Lit shaders need the result before they run, and DepthNormals needs a pass of its own.
static bool LooksAhead(const AmbientOcclusion::Settings& s) {
	return !s.AfterOpaque || s.Source == AmbientOcclusion::Settings::DepthSource::DepthNormals;
}
void RenderPasses::Draw(Renderer& renderer, View view) {
	Screen& screen = world.Get<Screen>();
	picture++;
	if (int now = QualityFor(renderer.passes.quality); std::exchange(quality, now) != now) solid.clear();
	linesWithin = renderer.passes.outline && !slow && quality > 0;
	light = FindLighting();
	// Marks count only for the current picture number. Set them after it has risen and before IsIn
	// is asked, or what stands in a model view would be taken for a part of the world.
	MarkModelViews();
	for (ModelView* v : world.FindAll<ModelView>())
		if (v->IsActive()) DrawModelView(renderer, *v);

	layers = view.layers;
	int lines = renderer.passes.mostLines;
	view.screen = screen.Size();
	// Keeps the proportions: 2560 x 1440 with a limit of 720 lines becomes 1280 x 720.
	if (lines && view.screen.y > lines) view.screen = glm::max(Int2(view.screen.x * lines / view.screen.y, lines), Int2(1));
	occluding = renderer.passes.ambientOcclusion && renderer.occlusion.HasEffect() ? &renderer.occlusion : nullptr;
	if (occluding || Blocks()) hidden = Vec4(0); // what shows takes something from its neighbours
	constexpr float Rim = 2; // pixels that show through when the picture is enlarged
	Vec2 scale = Vec2(view.screen) / Vec2(screen.Size());
	// Rounds inwards, so no visible pixel is lost. At half scale, edges at 101 and 801 become 51 +
	// 2 = 53 and 400 - 2 = 398. With nothing hidden, low is 2 and high is -2, a negative size that
	// is skipped below.
	undrawn = {glm::ceil(Vec2(hidden) * scale) + Rim, glm::floor(Vec2(hidden.z, hidden.w) * scale) - Rim};
	Gather(renderer, nullptr, view);
	GatherFlats(nullptr, view);
	uint64_t look = LookOfWorld(renderer, view);
	// A look of 0 counts as moving. When a look comes a second time, the picture is drawn once
	// more and kept, unless one is kept already; after that it is only shown.
	bool isStill = look && std::exchange(shownLook, look) == look;
	if (isStill && kept) return Show(*kept, screen);
	if (renderer.passes.shadows && light.shadow > 0)
		DrawSunMap();
	else
		light.shadow = 0;

	// Must come before main->Use(), since it draws into other targets.
	if (occluding) FindOcclusionAhead(view);

	bool isRead = (occluding && !LooksAhead(*occluding)) || Blocks(); // before it is finished
	// Quality 2 gives 4 samples, 1 gives 2 and 0 none.
	Gpu::Target::Fit(main, view.screen, {.samples = quality * 2, .samplesInTile = !isRead && !slow});
	main->Use();
	glClear(slow ? GL_DEPTH_BUFFER_BIT : GL_COLOR_BUFFER_BIT | GL_DEPTH_BUFFER_BIT); // what is cleared isn't fetched
	if (Int2 at(undrawn), size(undrawn.z - undrawn.x, undrawn.w - undrawn.y); size.x > 0 && size.y > 0) {
		// glClear heeds the scissor but not the viewport, so only this keeps the clear to the
		// covered rectangle. The depth test then turns away what is drawn there.
		glEnable(GL_SCISSOR_TEST);
		glScissor(at.x, at.y, size.x, size.y);
		glClearDepthf(0); // nothing is nearer
		glClear(GL_DEPTH_BUFFER_BIT);
		glClearDepthf(1);
		glDisable(GL_SCISSOR_TEST);
	}
	PrepareShaders();
	DrawWorld(renderer, nullptr, view, false);
	// The next picture draws its model views first; they would otherwise take the world's
	// occlusion for their own.
	occlusionTexture = 0;
	glEnable(GL_DEPTH_TEST);
	glDepthMask(GL_FALSE);
	glDisable(GL_CULL_FACE);
	glEnable(GL_BLEND);
	glBlendFunc(GL_SRC_ALPHA, GL_ONE_MINUS_SRC_ALPHA);
	if (view.withBoards)
		for (auto& board : renderer.inScene_) board.draw();
	glDepthMask(GL_TRUE);

	PixelateAt(PixelateRenderFeature::RenderPassEvent::AfterRendering);
	Finish(screen, isStill);
}

// Show can't sample a target without a texture, so such a one is copied first. If the sizes match
// and nothing is to be kept, the copy goes straight to the screen and `kept` stays null. Otherwise
// it goes to `resolved`. In software at equal size, Show copies `main` itself.
void RenderPasses::Finish(const Screen& screen, bool keep) {
	bool fits = main->Size() == screen.Size();
	if (!slow) Gpu::Forget(GL_DEPTH_ATTACHMENT);
	kept = main.get();
	if (!main->Texture() && !(slow && fits)) {
		bool isDirect = fits && !keep;
		if (!isDirect) Gpu::Target::Fit(resolved, main->Size(), {.depth = false});
		main->CopyTo(isDirect ? screen.Framebuffer() : resolved->Framebuffer(), GL_COLOR_BUFFER_BIT);
		if (!slow) Gpu::Forget(GL_COLOR_ATTACHMENT0, GL_READ_FRAMEBUFFER);
		kept = isDirect ? nullptr : resolved.get();
	}
	if (kept) Show(*kept, screen);
}

void RenderPasses::Show(const Gpu::Target& finished, const Screen& screen) {
	if (slow && finished.Size() == screen.Size()) return finished.CopyTo(screen.Framebuffer(), GL_COLOR_BUFFER_BIT);
	glBindFramebuffer(GL_FRAMEBUFFER, screen.Framebuffer());
	glViewport(0, 0, screen.Size().x, screen.Size().y);
	if (!slow) Gpu::Forget(GL_COLOR_ATTACHMENT0);
	glDisable(GL_DEPTH_TEST);
	glDisable(GL_CULL_FACE);
	glDisable(GL_BLEND);
	whole.Use();
	whole.Set("hole", hidden / Vec4(screen.Size(), screen.Size()));
	nothing.Use();
	glActiveTexture(GL_TEXTURE0);
	glBindTexture(GL_TEXTURE_2D, finished.Texture());
	// Ten corners in a strip make eight triangles, two for each side of the frame around the hole.
	glDrawArrays(GL_TRIANGLE_STRIP, 0, 10);
}

// ---- Passes over the whole picture

void RenderPasses::FindOcclusionAhead(const View& view) {
	// Made even when the search has to wait, because DarkenSolids uses it without a check.
	if (!occlusion) occlusion = std::make_unique<AmbientOcclusion>();
	if (!LooksAhead(*occluding)) return;
	DrawNormals(view, occluding->SizeOn(view.screen, occluding->DownsampleCount));
	unsigned found = occlusion->Find(*facings, view.screen, view.Projection(), *occluding);
	// With AfterOpaque the lit shaders get no texture, or the solids would be darkened twice.
	if (!occluding->AfterOpaque) occlusionTexture = found;
}
void RenderPasses::DarkenSolids(const View& view) {
	if (!LooksAhead(*occluding)) occlusion->Find(*main, view.screen, view.Projection(), *occluding);
	occlusion->Darken(*main);
}

const PixelateRenderFeature* RenderPasses::Blocks() const {
	const auto* feature = world.Find<PixelateRenderFeature>();
	return feature && feature->IsActive() && feature->pixelateMaterial ? feature : nullptr;
}
void RenderPasses::PixelateAt(PixelateRenderFeature::RenderPassEvent moment) {
	const PixelateRenderFeature* feature = Blocks();
	if (!feature || feature->renderPassEvent != moment) return;
	if (!pixelate) pixelate = std::make_unique<Pixelate>();
	pixelate->Redraw(*main, feature->pixelSize, *feature->pixelateMaterial);
}

// ---- Models in panels

void RenderPasses::MarkModelViews() {
	for (ModelView* v : world.FindAll<ModelView>()) {
		if (!v->IsActive()) continue;
		for (Visual* inside : v->object->GetAllInChildren<Visual>()) {
			inside->shownIn_ = v;
			inside->shownAt_ = picture;
		}
	}
}

void RenderPasses::DrawModelView(Renderer& renderer, ModelView& model) {
	const Texture& result = model.Picture();
	if (!model.target_ || model.target_->IsLost()) {
		model.target_ = std::make_unique<Gpu::Target>(result.Size(), result.Name());
		// The new target is still empty; forgetting the look makes the comparison below draw it.
		model.look_ = 0;
	}
	View view;
	view.screen = result.Size();
	view.fieldOfView = model.fieldOfView;
	view.near = 0.1f;
	view.far = 100;
	Vec3 from = model.object->ToWorld(model.from), at = model.object->ToWorld(model.lookAt);
	view.pose = {from, LookRotation(at - from)};
	Lighting outside = std::exchange(light, Lighting{}); // it has light of its own, from over the camera's shoulder
	Sky usual;
	light.sunTurn = view.pose.rotation * Euler({35, 30, 0});
	light.toSun = -(light.sunTurn * Forward);
	light.sun = Vec3(1, 0.92f, 0.8f);
	light.above = Squared(usual.lightAbove);
	light.below = Squared(usual.lightBelow);

	Gather(renderer, &model, view);
	GatherFlats(&model, view);
	uint64_t look = LookOf(view) ^ Fingerprint() << model.background;
	// The old look comes back while the new one is stored. If they are equal the texture still
	// holds, and only the world's light must be put back.
	if (std::exchange(model.look_, look) == look) {
		light = outside;
		return;
	}
	Gpu::Target::Fit(modelMain, view.screen, {.samples = quality * 2});
	modelMain->Use();
	glClearColor(model.background.r, model.background.g, model.background.b, model.background.a);
	glClear(GL_COLOR_BUFFER_BIT | GL_DEPTH_BUFFER_BIT);
	// Upside down, the picture's top lands in the row that GL stores first.
	DrawWorld(renderer, &model, view, true);
	light = outside;

	if (!slow) Gpu::Forget(GL_DEPTH_ATTACHMENT);
	modelMain->CopyTo(model.target_->Framebuffer(), GL_COLOR_BUFFER_BIT);
	if (!slow) Gpu::Forget(GL_COLOR_ATTACHMENT0, GL_READ_FRAMEBUFFER);
	glBindTexture(GL_TEXTURE_2D, result.Name());
	// Only the full size was drawn; the smaller levels would still show the picture before.
	glGenerateMipmap(GL_TEXTURE_2D);
}
