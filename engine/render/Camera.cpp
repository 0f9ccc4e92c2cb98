/*
 * Turns camera poses into views, chooses the view to show and steers the camera that follows a
 * target. Place writes the object's pose and, for the active camera, the subject; GetView reads
 * that pose, and EndFrame glides from the last picture to it and adds the shocks. Readers get the
 * outcome from Now.
 */
#include "engine/render/Camera.h"

#include <algorithm>
#include <cmath>
#include <glm/gtc/matrix_transform.hpp>
#include <utility>

#include "engine/render/Screen.h"

REGISTER_COMPONENT(Camera)
REGISTER_COMPONENT(FollowCamera)
REGISTER_COMPONENT(CameraShake)

// ---- View

Mat4 View::Looking() const {
	// Inverts the pose: the conjugate undoes a unit rotation, and the translation, standing on the
	// right, is applied first.
	Mat4 m = glm::mat4_cast(glm::conjugate(pose.rotation));
	return m * glm::translate(Mat4(1), -pose.position);
}
Mat4 View::Projection() const {
	float aspect = float(screen.x) / float(std::max(screen.y, 1));
	if (height <= 0) return glm::perspectiveLH_NO(fieldOfView * DegToRad, aspect, near, far);
	float h = height / 2, w = h * aspect;
	return glm::orthoLH_NO(-w, w, -h, h, near, far);
}
float View::PixelsPerMetre(float distance) const {
	float halfHeight = height > 0 ? height / 2 : std::tan(fieldOfView * DegToRad / 2) * distance; // m
	return float(screen.y) / (2 * (std::abs(halfHeight) < 1e-6f ? 1e-6f : halfHeight));
}
Vec3 View::ToScreen(Vec3 worldPoint) const {
	Vec3 seen = glm::conjugate(pose.rotation) * (worldPoint - pose.position);
	return {Vec2(screen) * 0.5f + Vec2(seen) * PixelsPerMetre(seen.z), seen.z};
}
Vec3 View::ToWorld(Vec3 screenPoint) const {
	// On 2000 by 1000 pixels, x 1500 becomes 0.5; times the aspect of 2 that is 1, one half height
	// to the right of the middle.
	Vec2 way = (Vec2(screenPoint) / Vec2(glm::max(screen, Int2(1))) * 2.0f - 1.0f);
	way.x *= float(screen.x) / float(std::max(screen.y, 1));
	way *= height > 0 ? height / 2 : std::tan(fieldOfView * DegToRad / 2) * screenPoint.z;
	return pose.position + pose.rotation * Vec3(way, screenPoint.z);
}
View::Ray View::ScreenRay(Vec2 point) const {
	// Two depths under the same point give the direction with and without perspective; without it,
	// all rays are parallel.
	Vec3 from = ToWorld({point, near});
	return {from, Normalized(ToWorld({point, near + 1}) - from)};
}
Vec3 View::Ray::AtHeight(float y) const {
	float t = direction.y == 0 ? 0 : (y - origin.y) / direction.y;
	return origin + direction * std::max(t, 0.0f);
}

View Camera::GetView() const {
	View v;
	v.pose = {object->Position(), object->Rotation()};
	v.fieldOfView = fieldOfView;
	v.height = height;
	v.near = near;
	v.far = far;
	v.layers = cullingMask;
	v.screen = world->Get<Screen>().Size();
	// On 900 by 1800 pixels with 4/3, `taller` is 2.67: a height of 6 m becomes 16 m, and the
	// width stays 8 m. Tangents grow in step with the height and angles don't, hence tan and atan.
	if (float taller = narrowest * float(v.screen.y) / float(v.screen.x); taller > 1) {
		v.fieldOfView = 2 * std::atan(std::tan(fieldOfView * DegToRad / 2) * taller) / DegToRad;
		v.height *= taller;
	}
	return v;
}

// ---- Cameras

Cameras::Cameras(World& world) : world_(world) {
	now_.pose = {{0, 12, -9}, Euler({52, 0, 0})}; // what a scene without a camera shows
}

Camera* Cameras::Active() const {
	Camera* best = nullptr;
	for (Camera* c : world_.FindAll<Camera>())
		if (c->IsActive() && (!best || c->priority >= best->priority)) best = c;
	return best;
}

// Near, far, screen and layers come from `b` at once. Height blends only between two views without
// perspective, because 0 is a mark there and not a size.
static View Between(const View& a, const View& b, float t) {
	t = Eased(Ease::InOutSine, t);
	View v = b;
	v.pose.position = Lerp(a.pose.position, b.pose.position, t);
	v.pose.rotation = glm::slerp(a.pose.rotation, b.pose.rotation, t);
	v.fieldOfView = Lerp(a.fieldOfView, b.fieldOfView, t);
	if (a.height > 0 && b.height > 0) v.height = Lerp(a.height, b.height, t);
	return v;
}

void Cameras::EndFrame() {
	float dt = world_.time.realDelta;
	Camera* active = Active();
	if (active != shown_.Get()) {
		// Starting from the last picture, a change in the middle of a glide goes on without a
		// jump.
		from_ = now_;
		glided_ = 0;
		glideTime_ = !active ? 0 : active->blend >= 0 ? active->blend : blend;
		if (!any_ || !shown_) glideTime_ = 0; // nothing to glide from: the scene is new
		shown_ = active;
	}
	now_.screen = world_.Get<Screen>().Size();
	if (!active) return;
	any_ = true;
	glided_ += dt;
	// Built anew without the old offset, so shocks don't pile up in the pose. With a glide time of
	// 0 the division is never reached.
	now_ = glided_ < glideTime_ ? Between(from_, active->GetView(), glided_ / glideTime_) : active->GetView();

	Vec3 offset(0);
	for (Shock& s : shocks_) {
		s.age += dt;
		// Halfway through its time a shock has a quarter of its force (0.5 squared); the cosine
		// swings it about 11 times a second.
		float left = 1 - s.age / s.seconds;
		if (left > 0) offset += s.force * left * left * std::cos(s.age * 70);
	}
	std::erase_if(shocks_, [](const Shock& s) { return s.age >= s.seconds; });
	float size = glm::length(offset); // many at once shake no harder than a strong one
	now_.pose.position += size > 1 ? offset / size : offset;
}

const View& Cameras::Now() {
	if (!any_) EndFrame();
	return now_;
}
void Cameras::Cut() {
	glideTime_ = 0;
	shown_ = Active();
	// Makes the next Now work out the picture instead of handing back the old one.
	any_ = false;
}

std::optional<ScreenBox> Cameras::SubjectBox() {
	constexpr Vec2 Half{0.7f, 0.9f}, Above{0, 0.2f}; // m
	if (!subject) return {};
	// Now may renew `now_`, so it comes before the scale is read. At 100 pixels a metre the box is
	// 140 by 180, its middle 20 above the subject.
	Vec3 at = Now().ToScreen(*subject);
	float metre = now_.PixelsPerMetre(at.z);
	Vec2 middle = Vec2(at) + Above * metre;
	return ScreenBox{middle - Half * metre, middle + Half * metre};
}

void Cameras::Push(Vec3 force, float seconds) {
	// EndFrame divides by `seconds`, so it must be above 0.
	if (force != Vec3(0) && seconds > 0) shocks_.push_back({force, seconds, 0});
}
void Cameras::Shake(float strength, float seconds, std::optional<Vec3> at) {
	constexpr float Near = 10, Far = 30; // m from what the camera shows
	if (at) {
		Vec3 centre = subject.value_or(now_.pose.position);
		strength *= 1 - InverseLerp(Near, Far, Distance(centre, *at));
	}
	float turn = float(shocks_.size()) * 2.4f; // several at once don't add up in one direction
	Push(now_.pose.rotation * Vec3(std::sin(turn) * 0.5f, std::cos(turn), 0) * strength, seconds);
}

// ---- Components

void CameraShake::Shake() {
	world->Get<Cameras>().Shake(strength, seconds, everywhere ? std::nullopt : std::optional(object->Position()));
}

void FollowCamera::OnStart() {
	if (!placed_) Snap();
}
void FollowCamera::Snap() {
	// Lets Place ignore `brink`, the old centre and the damping this once.
	placed_ = false;
	Place(0);
}
void FollowCamera::OnLateUpdate(float dt) { Place(dt); }

/// What to look at in place of `aim`, which may be too far from the target.
Vec3 FollowCamera::KeepInside(Vec3 aim, Vec3 target) const {
	const Camera* own = GetComponent<Camera>();
	if (!own || (insideLow == Vec2(0) && insideHigh == Vec2(1))) return aim;
	View view = own->GetView();
	view.pose = {aim + offset * zoom, LookRotation(-offset)};
	Vec2 screen(view.screen), seen = view.ToScreen(target), kept = glm::clamp(seen, screen * insideLow, screen * insideHigh);
	// If the kept pixel shows x 3 at the target's height and the target is at 5, the aim moves by
	// 2, which brings the target under that pixel.
	return kept == seen ? aim : aim + target - view.ScreenRay(kept).AtHeight(target.y);
}

void FollowCamera::Place(float dt) {
	if (!target || (placed_ && target->Position().y < brink)) return;
	Vec3 at = target->Position();
	bool isThere = std::exchange(placed_, true);
	if (!isThere) centre_ = at;
	// With a dead zone of 0.3, a centre at 0 and a target that moves to 1, the centre is dragged
	// to 0.7.
	centre_.x = std::clamp(centre_.x, at.x - deadZone.x, at.x + deadZone.x);
	centre_.y = at.y * rise;
	centre_.z = std::clamp(centre_.z, at.z - deadZone.y, at.z + deadZone.y);
	Vec3 aim = centre_;
	if (highest.x > lowest.x) aim.x = std::clamp(aim.x, lowest.x, highest.x);
	if (highest.y > lowest.y) aim.z = std::clamp(aim.z, lowest.y, highest.y);
	// Pull and lead come after the limits and may pass them; KeepInside comes last, so it outranks
	// both.
	aim = KeepInside(aim + Flat(anchor - aim) * pull + Forward * lead, centre_);
	// For an aim at rest, `damping` seconds close 1 - exp(-3), about 95 %, of the gap, whatever
	// the frame rate.
	eased_ = isThere && damping > 0 ? Lerp(eased_, aim, 1 - std::exp(-3 * dt / damping)) : aim;
	Vec3 look = eased_ + lookAt;
	object->SetPose({look + offset * zoom, LookRotation(-offset)});
	Cameras& cameras = world->Get<Cameras>();
	if (Camera* own = GetComponent<Camera>(); own && own == cameras.Active()) cameras.subject = at + lookAt;
}
