#include <algorithm>
#include <cfloat>
#include <functional>
#include <optional>

#include "engine/render/Camera.h"
#include "engine/render/Screen.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/Graphic.h"
#include "engine/ui/UiSystem.h"

/// The writing and signs on a board in the scene. They fade before the interface lies over them, or a name nearer to the player,
/// while the picture's edge cuts them, and while they would hide the player himself. Those that the player needs make way first.
class BoardName : public Component {
	COMPONENT(BoardName, Component)
	friend struct BoardNames;

	float leeway = 0; // m by which it may leave its place to stay legible, as long as what is below it is in the picture
	bool sideways = true; // it may also go there: not where it would name its neighbour
	FIELDS(leeway, sideways)

	void OnCreate() override;
	void OnEnable() override;
	void OnDisable() override;
	void OnLateUpdate(float dt) override;
	void Move(Vec2 aside);

	Ref<Group> group_;
	Vec3 place_{0, 0, 0}; // where its data has it
	Vec2 aside_{0, 0}, wanted_{0, 0}; // m from there, as the camera sees it
	bool isCovered_ = false, isNew_ = true;
	double legibleAt_ = 0; // real s; when it last had a place
	bool leaps_ = false; // the way there leads over the player or a panel: it vanishes, and comes again where it shall be
};
REGISTER_COMPONENT(BoardName)

namespace {
constexpr float FadeTime = 0.12f; // real s
constexpr float Pace = 10; // m/s of one that makes way
constexpr double LookEvery = 0.05; // real s
constexpr double Patience = 0.3; // real s until it looks for a place aside: what lies over it may pass
constexpr float Margin = 0.03f; // of the screen's height: a name that comes near has faded when it arrives
constexpr float Solid = 0.4f; // alpha from which on something hides what is under it
constexpr float Veil = 0.5f; // part of the screen from which on it is no panel, but lies over all
} // namespace

/// All that there are, looked at together.
struct BoardNames : WorldPart {
	explicit BoardNames(World& world) : world(world) {}

	World& world;
	std::vector<Ref<BoardName>> names;
	std::vector<ScreenBox> panels; // of the last picture
	double lookAt = 0; // real s

	const char* Work() const override { return "interface"; }

	/// Whatever opens all at once, or comes faster than names fade, hides them in the same picture.
	void EndFrame() override {
		if (names.empty()) return;
		panels = Panels(world);
		bool hidesAny = false;
		for (auto& name : names) {
			if (!name || !name->group_ || name->group_->alpha == 0 || !MeetsAny(BoxOfAll(*name->object), panels)) continue;
			name->group_->alpha = 0;
			hidesAny = true;
		}
		if (hidesAny) world.Get<UiSystem>().LayoutNow();
	}

	void Look() {
		if (world.time.realNow < lookAt) return;
		lookAt = world.time.realNow + LookEvery;
		Vec2 screen = world.Get<Screen>().Size(), margin(Margin * screen.y);
		std::vector<ScreenBox> solid = panels, taken;
		for (const ScreenBox& panel : panels) taken.push_back({panel.low - margin, panel.high + margin});
		if (auto player = world.Get<Cameras>().SubjectBox()) solid.push_back(*player), taken.push_back(*player);
		std::erase_if(names, [](auto& name) { return !name; });
		Vec3 hero = world.Get<Cameras>().subject.value_or(world.Get<Cameras>().Now().pose.position);
		Quat camera = world.Get<Cameras>().Now().pose.rotation;
		std::ranges::stable_sort(names, {}, [&](auto& name) { // by their homes: who makes way comes no nearer by it
			return SqrDistance(name->object->Position() - camera * Vec3(name->aside_, 0), hero);
		});
		for (auto& name : names) {
			const View& view = world.Get<Cameras>().Now();
			float metre = view.PixelsPerMetre(view.ToScreen(name->object->Position()).z);
			ScreenBox atHome = BoxOfAll(*name->object) + -name->aside_ * metre;
			auto isFree = [&](Vec2 aside) {
				ScreenBox box = atHome + aside * metre;
				return !IsCut(box, screen) && !MeetsAny(box, taken);
			};
			Vec2 below = (atHome.low + atHome.high) * 0.5f - Vec2(0, name->leeway / 2 * metre);
			std::optional<Vec2> place;
			bool isPatient = world.time.realNow - name->legibleAt_ < Patience;
			if (!IsCut({below, below}, screen)) place = FreePlace(*name, isFree, isPatient);
			name->isCovered_ = !place;
			if (place) name->legibleAt_ = world.time.realNow;
			name->wanted_ = place.value_or(name->wanted_);
			name->leaps_ = LeadsOver(solid, atHome + name->aside_ * metre, atHome + name->wanted_ * metre);
			if (place) taken.push_back(atHome + *place * metre);
		}
	}

	/// At home if it can be, else below, else where it is, else above or beside, unless it rather waits.
	static std::optional<Vec2> FreePlace(const BoardName& name, const std::function<bool(Vec2)>& isFree, bool isPatient) {
		if (isFree({0, 0})) return Vec2(0);
		if (name.leeway <= 0) return {};
		auto look = [&](Vec2 way) -> std::optional<Vec2> {
			for (float share = 0.125f; share <= 1; share += 0.125f)
				if (Vec2 aside = way * share * name.leeway; isFree(aside)) return aside;
			return {};
		};
		if (auto below = look({0, -1})) return below;
		if (isFree(name.wanted_)) return name.wanted_;
		if (isPatient) return {};
		for (Vec2 way : {Vec2(0, 1), Vec2(-1, 0), Vec2(1, 0), Vec2(-1, -1), Vec2(1, -1)})
			if (auto place = way.x == 0 || name.sideways ? look(way) : std::nullopt) return place;
		return {};
	}

	static bool MeetsAny(const ScreenBox& box, const std::vector<ScreenBox>& others) {
		return std::ranges::any_of(others, [&](const ScreenBox& other) { return box.Meets(other); });
	}
	/// Whether the way from one place to the other does so.
	static bool LeadsOver(const std::vector<ScreenBox>& solid, const ScreenBox& from, const ScreenBox& to) {
		Vec2 way = to.low - from.low;
		for (float share = 0; share <= 1; share += 0.125f)
			if (MeetsAny(from + way * share, solid)) return true;
		return false;
	}
	/// By the picture's edge, so that it can't be read.
	static bool IsCut(const ScreenBox& box, Vec2 screen) {
		return box.low.x < 0 || box.low.y < 0 || box.high.x > screen.x || box.high.y > screen.y;
	}
	static ScreenBox BoxOfAll(SceneObject& board) {
		ScreenBox all{Vec2(FLT_MAX), Vec2(-FLT_MAX)};
		for (Graphic* graphic : board.GetAllInChildren<Graphic>()) {
			auto [low, high] = UiSystem::ShownBox(*graphic);
			all = {glm::min(all.low, low), glm::max(all.high, high)};
		}
		return all;
	}

	/// What the interface covers. Numbers and bars over heads lie on canvases below it.
	static std::vector<ScreenBox> Panels(World& world) {
		std::vector<ScreenBox> panels;
		Vec2 screen = world.Get<Screen>().Size();
		for (const UiSystem::Sight& s : world.Get<UiSystem>().VisibleGraphics()) {
			if (s.isInScene || s.alpha <= Solid || s.box.Area() > Veil * screen.x * screen.y) continue;
			if (auto* canvas = s.graphic->GetRect()->FindCanvas(); canvas && canvas->order < 0) continue;
			panels.push_back(UiSystem::ShownBox(*s.graphic));
		}
		return panels;
	}
};

void BoardName::OnCreate() {
	place_ = object->LocalPosition();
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
	world->Get<BoardNames>().Look();
	if (!group_) return;
	if (isNew_ || group_->alpha == 0) Move(wanted_);
	bool leaps = leaps_ && aside_ != wanted_;
	if (!leaps) Move(Vec2(MoveTowards(Vec3(aside_, 0), Vec3(wanted_, 0), Pace * world->time.realDelta)));
	float step = std::exchange(isNew_, false) ? 1 : world->time.realDelta / FadeTime;
	group_->alpha = std::clamp(group_->alpha + (isCovered_ || leaps ? -step : step), 0.f, 1.f);
}

void BoardName::Move(Vec2 aside) {
	if (aside == aside_) return;
	aside_ = aside;
	object->SetLocalPosition(place_);
	object->SetPosition(object->Position() + world->Get<Cameras>().Now().pose.rotation * Vec3(aside, 0));
}
