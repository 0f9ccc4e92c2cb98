#include <algorithm>
#include <cfloat>

#include "engine/render/Camera.h"
#include "engine/render/Screen.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/Graphic.h"
#include "engine/ui/UiSystem.h"

/// The writing and signs on a board in the scene. They fade while the interface lies over them, or a name nearer to the player,
/// while the picture's edge cuts them, and while they would hide the player himself.
class BoardName : public Component {
	COMPONENT(BoardName, Component)
	friend struct BoardNames;

	void OnCreate() override;
	void OnEnable() override;
	void OnDisable() override;
	void OnLateUpdate(float dt) override;

	Ref<Group> group_;
	bool isCovered_ = false, isNew_ = true;
};
REGISTER_COMPONENT(BoardName)

namespace {
constexpr float FadeTime = 0.12f; // real s
constexpr double LookEvery = 0.05; // real s
constexpr float Margin = 0.03f; // of the screen's height: a name that comes near has faded when it arrives
constexpr float Solid = 0.4f; // alpha from which on something hides what is under it
constexpr float Veil = 0.5f; // part of the screen from which on it is no panel, but lies over all

struct Box {
	Vec2 low, high;
	bool Meets(const Box& other) const {
		return low.x < other.high.x && low.y < other.high.y && high.x > other.low.x && high.y > other.low.y;
	}
};
} // namespace

/// All that there are, looked at together.
struct BoardNames {
	std::vector<Ref<BoardName>> names;
	double lookAt = 0; // real s

	void Look(World& world) {
		if (world.time.realNow < lookAt) return;
		lookAt = world.time.realNow + LookEvery;
		std::vector<Box> taken = Panels(world);
		if (auto& hero = world.Get<Cameras>().subject) taken.push_back(BoxOfHero(world.Get<Cameras>().Now(), *hero));
		std::erase_if(names, [](auto& name) { return !name; });
		Vec3 hero = world.Get<Cameras>().subject.value_or(world.Get<Cameras>().Now().pose.position);
		std::ranges::stable_sort(names, {}, [hero](auto& name) { return SqrDistance(name->object->Position(), hero); });
		for (auto& name : names) {
			Box box = BoxOfAll(*name->object);
			name->isCovered_ = IsCut(box, world.Get<Screen>().Size()) ||
			    std::ranges::any_of(taken, [&](const Box& other) { return box.Meets(other); });
			if (!name->isCovered_) taken.push_back(box);
		}
	}

	/// By the picture's edge, so that it can't be read.
	static bool IsCut(const Box& box, Vec2 screen) {
		return box.low.x < 0 || box.low.y < 0 || box.high.x > screen.x || box.high.y > screen.y;
	}
	static Box BoxOfHero(const View& view, Vec3 middle) {
		constexpr float Half = 0.5f; // m
		Vec2 at = view.ToScreen(middle), half = Vec2(Half * view.PixelsPerMetre(view.ToScreen(middle).z));
		return {at - half, at + half};
	}
	static Box BoxOfAll(SceneObject& board) {
		Box all{Vec2(FLT_MAX), Vec2(-FLT_MAX)};
		for (Graphic* graphic : board.GetAllInChildren<Graphic>()) {
			auto [low, high] = UiSystem::ShownBox(*graphic);
			all = {glm::min(all.low, low), glm::max(all.high, high)};
		}
		return all;
	}

	/// What the interface covers. Numbers and bars over heads lie on canvases below it.
	static std::vector<Box> Panels(World& world) {
		std::vector<Box> panels;
		Vec2 screen = world.Get<Screen>().Size();
		for (const UiSystem::Sight& s : world.Get<UiSystem>().VisibleGraphics()) {
			Vec2 size = s.high - s.low;
			if (s.isInScene || s.alpha <= Solid || size.x * size.y > Veil * screen.x * screen.y) continue;
			if (auto* canvas = s.graphic->GetRect()->FindCanvas(); canvas && canvas->order < 0) continue;
			auto [low, high] = UiSystem::ShownBox(*s.graphic);
			panels.push_back({low - Margin * screen.y, high + Margin * screen.y});
		}
		return panels;
	}
};

void BoardName::OnCreate() {
	group_ = object->GetComponent<Group>();
	if (!group_) group_ = object->AddComponent<Group>();
}
void BoardName::OnEnable() {
	isNew_ = true;
	world->Get<BoardNames>().names.push_back(this);
}
void BoardName::OnDisable() {
	std::erase_if(world->Get<BoardNames>().names, [this](auto& name) { return !name || name.Get() == this; });
}

void BoardName::OnLateUpdate(float) {
	world->Get<BoardNames>().Look(*world);
	if (!group_) return;
	float step = std::exchange(isNew_, false) ? 1 : world->time.realDelta / FadeTime;
	group_->alpha = std::clamp(group_->alpha + (isCovered_ ? -step : step), 0.f, 1.f);
}
