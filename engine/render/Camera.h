#pragma once
#include <optional>
#include <vector>

#include "engine/core/World.h"
#include "engine/render/ScreenBox.h"

/// From where and how a picture is taken. Screen points are pixels from the lower left corner, y up.
struct View {
	Pose pose;
	float fieldOfView = 40; // degrees, from top to bottom
	float height = 0; // m that fit on the screen from top to bottom, for a view without perspective; 0: with it
	float near = 0.3f, far = 200; // m
	Int2 screen{1, 1}; // pixels
	LayerSet layers{~0u}; // that are seen
	bool withBoards = true; // the interface that stands in the scene, too

	struct Ray {
		Vec3 origin, direction;
		/// Where it meets the level plane at this height; its origin when it never does.
		Vec3 AtHeight(float y) const;
	};
	Ray ScreenRay(Vec2 point) const;
	/// How large things look that far in front of the camera.
	float PixelsPerMetre(float distance) const;
	/// x and y in pixels, z the distance in front of the camera (below 0: behind it).
	Vec3 ToScreen(Vec3 worldPoint) const;
	/// The place under a screen point, z metres in front of the camera.
	Vec3 ToWorld(Vec3 screenPoint) const;
	Mat4 Looking() const; // world to camera
	Mat4 Projection() const;
};

/// A place to look from. Of all active ones the one with the highest priority is shown, the youngest of equals.
class Camera : public Component {
	COMPONENT(Camera, Component)

public:
	int priority = 10;
	float fieldOfView = 40; // degrees, from top to bottom
	float height = 0; // m on the screen from top to bottom, without perspective; 0: with it
	float near = 0.3f, far = 200; // m
	float blend = -1; // s to glide here from the camera before; below 0: as Cameras::blend says
	LayerSet cullingMask{~0u}; // the layers that it shows
	float narrowest = 4 / 3.0f; // width to height; a narrower screen shows more above and below, and not less to the sides
	View GetView() const;

private:
	FIELDS(priority, fieldOfView, height, near, far, blend, cullingMask, narrowest)
};

/// What the player sees: glides from one camera to the next, and shakes.
class Cameras : public WorldPart {
public:
	explicit Cameras(World& world);

	float blend = 0.5f; // s
	/// The camera that is shown, or glided to; null when there is none.
	Camera* Active() const;
	/// The picture as it is now, with glide and shake.
	const View& Now();
	/// What the player must always see; what is marked `seeThrough` opens in front of it.
	std::optional<Vec3> subject;
	/// Where that is on the screen, with room for whom it rides.
	std::optional<ScreenBox> SubjectBox();
	/// Shows the active camera at once, without a glide.
	void Cut();
	/// One shock, `strength` metres wide, which dies down. With `at` it is weaker from afar.
	void Shake(float strength, float seconds = 0.2f, std::optional<Vec3> at = {});
	/// A shock along a direction, as long as the vector.
	void Push(Vec3 force, float seconds = 0.2f);
	void EndFrame() override;

private:
	struct Shock {
		Vec3 force;
		float seconds, age;
	};
	World& world_;
	Ref<Camera> shown_;
	View from_, now_;
	float glided_ = 0, glideTime_ = 0; // s
	std::vector<Shock> shocks_;
	bool any_ = false;
};

/// Keeps its camera behind what it follows. Walls and trees marked `seeThrough` open in front of the target.
class FollowCamera : public Component {
	COMPONENT(FollowCamera, Component)

public:
	Ref<SceneObject> target;
	Vec3 offset{0, 14, -9}; // m, from the target to the camera
	Vec3 lookAt{0, 0.5f, 0}; // m above the target
	float lead = 0; // m along +z that the picture's middle lies ahead of the target
	float damping = 0.25f; // s to close most of a gap
	Vec2 deadZone{0.3f, 0.3f}; // m to the sides and in depth that the target moves before the camera follows
	float rise = 1; // share of the target's height that it follows: little of it keeps leaps calm
	float zoom = 1; // times the offset
	Vec2 lowest{0, 0}, highest{0, 0}; // m: x and z that the camera looks at stay between them; equal: anywhere
	Vec3 anchor{0, 0, 0}; // a place that the picture is drawn to, such as a room's middle
	float pull = 0; // share of the way from the target to `anchor`
	Vec2 insideLow{0, 0}, insideHigh{1, 1}; // parts of the picture between which the target stays, whatever else is asked
	float brink = -1000; // m: a target that is lower has fallen off, and the camera waits for it
	/// Goes there at once.
	void Snap();
	void Follow(SceneObject* newTarget) { target = newTarget; }

private:
	void OnStart() override;
	void OnLateUpdate(float dt) override;
	void Place(float dt);
	Vec3 KeepInside(Vec3 aim, Vec3 target) const;
	FIELDS(
	    target, offset, lookAt, lead, damping, deadZone, rise, zoom, lowest, highest, anchor, pull, insideLow, insideHigh, brink)
	OPERATIONS(Snap, Follow)
	Vec3 centre_{0, 0, 0}, eased_{0, 0, 0};
	bool placed_ = false;
};

/// A shock that data can call: clips, triggers, feedback.
class CameraShake : public Component {
	COMPONENT(CameraShake, Component)

public:
	float strength = 0.3f; // m
	float seconds = 0.2f;
	bool everywhere = true; // else weaker from afar
	void Shake();

private:
	FIELDS(strength, seconds, everywhere)
	OPERATIONS(Shake)
};
