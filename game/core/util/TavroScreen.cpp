/*
 * Converts points between scene, screen and interface, and makes pictures from what a camera sees.
 * World points become screen pixels first and then points in the plane of a rectangle, so the
 * overloads end in the one that takes a Rect. Pictures are read from the screen for a given View,
 * and the VTUtils functions then cut and scale them by blending neighbouring pixels. Screen,
 * cameras and interface are fetched from the current World at each call, so one must exist.
 */
#include "game/core/util/TavroScreen.h"

#include "engine/render/Camera.h"
#include "engine/render/Screen.h"
#include "engine/render/Texture.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/UiSystem.h"
#include "game/core/save/TavroFiles.h"

static Screen& TheScreen() { return World::Current()->Get<Screen>(); }
static const View& PlayersView() { return World::Current()->Get<Cameras>().Now(); }

// A layer is one bit of the mask, so it must lie in 0 to 31; the camera's other layers stay as
// they are.
void TavroUtils::CameraCullingShow(Camera& camera, int layer) { camera.cullingMask.bits |= 1u << layer; }
void TavroUtils::CameraCullingHide(Camera& camera, int layer) { camera.cullingMask.bits &= ~(1u << layer); }

// ---- Points

Vec3 TavroUtils::WorldToUIPoint(const Canvas& canvas, Vec3 worldPosition) {
	return ScreenPointToUIPoint(canvas, Vec2(PlayersView().ToScreen(worldPosition)));
}
Vec3 TavroUtils::ScreenPointToUIPoint(const Canvas& canvas, Vec2 screenPoint) {
	return ScreenPointToUIPoint(Rect::Of(*canvas.object), screenPoint);
}
Vec3 TavroUtils::ScreenPointToUIPoint(const Rect& rect, Vec2 screenPoint) {
	Vec2 local(0);
	rect.ScreenToLocal(screenPoint, local);
	// The point is flat in the rectangle's own space, hence z is 0 before it goes back to the
	// world.
	return rect.object->ToWorld({local, 0});
}
Vec2 TavroUtils::UIPointToScreenPoint(const Canvas& canvas, Vec3 uiPoint) {
	return Rect::Of(*canvas.object).LocalToScreen(Vec2(canvas.object->ToLocal(uiPoint)));
}

Canvas* VTUtils::RootCanvas() {
	for (Canvas* canvas : World::Current()->FindAll<Canvas>())
		if (canvas->object->Name() == "Canvas") return canvas;
	return nullptr;
}
Vec4 VTUtils::SafeAreaMargins() {
	Vec2 size = TheScreen().Size();
	// Left and right are divided by the width, bottom and top by the height: 50 pixels at the left
	// of a screen 1000 wide are 0.05.
	return World::Current()->Get<UiSystem>().safeMargins / Vec4(size, size);
}

// ---- Pictures

static std::unique_ptr<Texture> PictureOf(const View& view) {
	std::vector<uint8_t> pixels = TheScreen().Pixels(&view);
	return pixels.empty() ? nullptr : std::make_unique<Texture>(TheScreen().Size(), std::move(pixels));
}

std::unique_ptr<Texture> TavroUtils::CaptureScreen(const Camera& camera, std::optional<LayerSet> cullingMask) {
	View view = camera.GetView();
	// Changed in a local View only, so the camera keeps its own mask.
	view.layers = cullingMask.value_or(view.layers);
	return PictureOf(view);
}
std::unique_ptr<Texture> TavroUtils::DoSnapshot() { return PictureOf(PlayersView()); }
bool TavroUtils::TakePhoto() { return SaveTextureToPersistent(DoSnapshot().get(), "screenShot"); }

/// The colour at a point between the pixels' middles; beyond the edge that of the edge.
static Vec4 ColorAt(const Texture& picture, Vec2 point) {
	auto pixel = [&](Int2 at) {
		at = glm::clamp(at, Int2(0), picture.Size() - 1);
		const uint8_t* p = &picture.Pixels()[size_t(at.y * picture.Size().x + at.x) * 4];
		return Vec4(p[0], p[1], p[2], p[3]);
	};
	// Floor, not a cast, which would cut towards zero: -0.25 must give pixel -1 with a part of
	// 0.75. The clamp above then turns -1 into the edge pixel.
	Int2 low = glm::floor(point);
	Vec2 part = point - Vec2(low);
	return glm::mix(glm::mix(pixel(low), pixel(low + Int2(1, 0)), part.x),
	    glm::mix(pixel(low + Int2(0, 1)), pixel(low + Int2(1, 1)), part.x), part.y);
}

/// A part from the middle of a picture, at another size.
static std::unique_ptr<Texture> MiddleOf(const Texture& source, Vec2 cut, Int2 target) {
	// The corner is a whole pixel, so a cut at its own size has step 1, meets the pixels' middles
	// and copies them unblended.
	Vec2 corner = glm::floor((Vec2(source.Size()) - cut) / 2.0f), step = cut / Vec2(target);
	std::vector<uint8_t> pixels;
	for (int y = 0; y < target.y; y++)
		for (int x = 0; x < target.x; x++) {
			// The halves move between pixel edges and middles. Scaling 4 pixels to 2 gives step 2,
			// so the first sample is at 0.5 * 2 - 0.5 = 0.5, midway between pixels 0 and 1.
			Vec4 color = ColorAt(source, corner + (Vec2(x, y) + 0.5f) * step - 0.5f);
			for (int channel = 0; channel < 4; channel++) pixels.push_back(uint8_t(std::lround(color[channel])));
		}
	return std::make_unique<Texture>(target, std::move(pixels));
}

std::unique_ptr<Texture> VTUtils::Snapshoot(const Camera& camera, Int2 size) {
	// The smaller ratio is the side that runs out first. For a 100 x 100 picture on a 1920 x 1080
	// screen, 19.2 and 10.8 give a cut of 1080 x 1080.
	Vec2 room = Vec2(TheScreen().Size()) / Vec2(size);
	return Snapshoot(camera, Vec2(size) * std::min(room.x, room.y), size);
}
std::unique_ptr<Texture> VTUtils::Snapshoot(const Camera& camera, Int2 cut, Int2 target) {
	auto whole = TavroUtils::CaptureScreen(camera);
	// One side of 0 in the target is enough to keep the size of the cut. A failed capture is
	// passed on as null.
	return whole ? MiddleOf(*whole, cut, target.x && target.y ? target : cut) : nullptr;
}
std::unique_ptr<Texture> VTUtils::ScaleTexture(const Texture& source, Int2 target) {
	return MiddleOf(source, source.Size(), target);
}
