#include <algorithm>

#include "engine/render/Camera.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/Graphic.h"
#include "engine/ui/UiSystem.h"

/// A text or picture of the interface that moves up or down while it would lie on whom the camera follows.
class MakesWay : public Component {
	COMPONENT(MakesWay, Component)

	float up = 0, down = 0; // units by which it may leave its place
	FIELDS(up, down)

	void OnCreate() override { home_ = Rect::Of(*object).Position(); }
	void OnLateUpdate(float) override {
		constexpr float Pace = 1500; // units/s
		auto* group = object->GetInParents<Group>();
		bool isSeen = !group || group->alpha > 0;
		float step = isSeen ? Pace * world->time.realDelta : down + up;
		aside_ += std::clamp(Wanted(isSeen) - aside_, -step, step);
		Rect::Of(*object).SetPosition(home_ + Vec2(0, aside_));
	}
	float Wanted(bool isSeen) const;

	Vec2 home_{0, 0};
	float aside_ = 0; // units
};
REGISTER_COMPONENT(MakesWay)

/// As near to its place as it can be without passing him, if there is room on that side. Before it is seen it goes below him
/// rather than above, for he may come nearer.
float MakesWay::Wanted(bool isSeen) const {
	constexpr float Ahead = 150; // units
	auto* graphic = object->GetComponent<Graphic>();
	auto hero = world->Get<Cameras>().SubjectBox();
	if (!graphic || !hero) return 0;
	auto [heroLow, heroHigh] = *hero;
	auto [low, high] = UiSystem::ShownBox(*graphic);
	const Rect& rect = Rect::Of(*object);
	float unit = rect.LocalToScreen({0, 1}).y - rect.LocalToScreen({0, 0}).y; // pixels
	if (unit <= 0 || high.x < heroLow.x || low.x > heroHigh.x) return 0;
	float below = aside_ + (heroLow.y - high.y) / unit, above = aside_ + (heroHigh.y - low.y) / unit;
	bool fitsBelow = below >= -down, fitsAbove = above + (isSeen ? 0 : Ahead) <= up;
	if (fitsBelow && fitsAbove) fitsBelow = low.y + high.y < heroLow.y + heroHigh.y; // where it is
	return fitsBelow ? std::min(below, 0.f) : above <= up ? std::max(above, 0.f) : 0;
}
