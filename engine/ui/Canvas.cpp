/*
 * Fits topmost screen canvases to the free part of the screen, and animates groups and billboards.
 * Fit uses Scale both as the object's scale and as the divisor of its size, so the two must reckon
 * with the same margins. Enabled canvases stand in the UiSystem's list until they are disabled.
 */
#include "engine/ui/Canvas.h"

#include "engine/render/Camera.h"
#include "engine/render/Screen.h"
#include "engine/ui/UiSystem.h"

REGISTER_COMPONENT(Canvas)
REGISTER_COMPONENT(Group)
REGISTER_COMPONENT(Billboard)

Canvas* Canvas::RootCanvas() const { return Rect::Of(*object).FindCanvas(); }

float Canvas::Scale() const {
	const Canvas* top = RootCanvas();
	if (top != this) return top->Scale();
	if (mode == CanvasMode::World) return 1;
	Vec4 free = world->Get<UiSystem>().safeMargins;
	Vec2 screen = world->Get<Screen>().Size();
	if (safeArea) screen -= Vec2(free.x + free.z, free.y + free.w);
	Vec2 scale = screen / referenceSize;
	// A screen of 2400 by 1080 without margins gives 1.25 and 1 for the default reference: a
	// negative match takes 1, a match of 0.5 their geometric mean, about 1.12.
	if (match < 0) return std::min(scale.x, scale.y);
	return std::pow(scale.x, 1 - match) * std::pow(scale.y, match);
}

void Canvas::Fit() {
	if (mode == CanvasMode::World || RootCanvas() != this) return;
	Vec4 free = safeArea ? world->Get<UiSystem>().safeMargins : Vec4(0, 0, 0, 0);
	Vec2 low{free.x, free.y}, high = Vec2(world->Get<Screen>().Size()) - Vec2(free.z, free.w);
	float scale = Scale();
	Rect& rect = Rect::Of(*object);
	rect.SetAnchor(Anchor::Center);
	Vec3 middle{(low + high) * 0.5f, 0};
	if (object->Position() != middle) object->SetPosition(middle);
	if (object->LocalScale() != Vec3(scale)) object->SetLocalScale(Vec3(scale));
	rect.SetSize((high - low) / scale);
}

void Canvas::OnCreate() { Fit(); }
void Canvas::OnEnable() {
	Fit();
	world->Get<UiSystem>().canvases_.push_back(this);
}
void Canvas::OnDisable() {
	std::erase_if(world->Get<UiSystem>().canvases_, [this](auto& c) { return c.Get() == this || !c; });
}

Tween& Group::FadeTo(float to, float seconds) {
	return world->tweens.To(this, alpha, to, seconds, [this](float a) { alpha = a; }).Real();
}
// The pop ends on the scale found right after the kill; OutBack carries it a little beyond before
// it settles.
void Group::Appear() {
	world->tweens.Kill(this, true);
	object->SetActive(true);
	Vec3 rest = object->LocalScale();
	alpha = 0;
	FadeTo(1, 0.12f);
	world->tweens.To(this, 0.85f, 1, 0.25f, [this, rest](float s) { object->SetLocalScale(rest * s); })
	    .Ease(Ease::OutBack)
	    .Real();
}
// Leaves alpha at 0, so showing the object again takes Appear or a new alpha.
void Group::Vanish() {
	world->tweens.Kill(this, true);
	FadeTo(0, 0.12f).OnComplete([this] { object->SetActive(false); });
}

void Billboard::OnLateUpdate(float) {
	Pose camera = world->Get<Cameras>().Now().pose;
	Vec3 ahead = camera.rotation * Forward;
	object->SetRotation(upright ? LookRotation(Flat(ahead)) : camera.rotation);
	// Depth along the view, not the straight distance: 0.05 at a depth of 10 gives 0.5. Behind the
	// camera the clamp makes it 0.
	if (screenSize > 0)
		object->SetLocalScale(Vec3(screenSize * std::max(0.f, glm::dot(object->Position() - camera.position, ahead))));
}
