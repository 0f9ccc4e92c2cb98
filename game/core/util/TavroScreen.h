#pragma once
#include <memory>

#include "engine/core/World.h"

class Camera;
class Canvas;
class Rect;
class Texture;

// Between the scene, the screen and the interface; and pictures of what a camera sees. Screen points are pixels from
// the lower left. A picture is null where nothing can be drawn.

namespace TavroUtils {

void CameraCullingShow(Camera& camera, int layer);
void CameraCullingHide(Camera& camera, int layer);

/// Where to put a piece of the interface so that it covers a point of the scene, or of the screen.
Vec3 WorldToUIPoint(const Canvas& canvas, Vec3 worldPosition);
Vec3 ScreenPointToUIPoint(const Canvas& canvas, Vec2 screenPoint);
/// The same in the plane of any rectangle.
Vec3 ScreenPointToUIPoint(const Rect& rect, Vec2 screenPoint);
Vec2 UIPointToScreenPoint(const Canvas& canvas, Vec3 uiPoint);

/// What a camera sees, at the screen's size and without the interface; of other layers than its own where they are given.
std::unique_ptr<Texture> CaptureScreen(const Camera& camera, std::optional<LayerSet> cullingMask = {});
/// The same for what the player sees.
std::unique_ptr<Texture> DoSnapshot();
/// Keeps such a snapshot as the picture "screenShot" beside the saves.
bool TakePhoto();

} // namespace TavroUtils

namespace VTUtils {

/// The one on the active object "Canvas"; null when there is none.
Canvas* RootCanvas();
/// What notch and round corners take, as parts of the screen: left, bottom, right, top.
Vec4 SafeAreaMargins();

/// The largest middle part of a camera's picture that has this shape, at this size.
std::unique_ptr<Texture> Snapshoot(const Camera& camera, Int2 size);
/// So many pixels from the middle of a camera's picture, then scaled unless the target has no size.
std::unique_ptr<Texture> Snapshoot(const Camera& camera, Int2 cut, Int2 target);
/// A copy at another size, smoothed.
std::unique_ptr<Texture> ScaleTexture(const Texture& source, Int2 target);

} // namespace VTUtils
