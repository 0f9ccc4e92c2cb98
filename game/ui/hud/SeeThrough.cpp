#include <algorithm>
#include <vector>

#include "engine/render/Camera.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/Graphic.h"
#include "game/actors/PlayerContainer.h"
#include "game/enemies/EnemyBase.h"
#include "game/enemies/EnemyContainer.h"
#include "game/flow/loot/Pickups.h"
#include "game/ui/hud/HudUI.h"

/// A part of the interface behind which somebody may fight: then he is seen through it.
class SeeThrough : public Component {
	COMPONENT(SeeThrough, Component)

	float clear = 0.35f; // alpha meanwhile
	std::vector<Ref<SceneObject>> alsoSeen; // goals that it doesn't hide either
	bool forHeroOnly = false;
	bool plateOnly = false; // what is written on it stays
	FIELDS(clear, alsoSeen, forHeroOnly, plateOnly)

	void OnCreate() override {
		if (plateOnly) {
			plate_ = object->GetComponent<Image>();
			if (plate_) wanted_ = plate_->color.a;
			return;
		}
		group_ = object->GetComponent<Group>();
		if (!group_) group_ = object->AddComponent<Group>();
	}
	void OnLateUpdate(float dt) override;
	bool HidesSomebody() const;

	Ref<Group> group_;
	Ref<Image> plate_;
	float share_ = 1; // of the alpha that others want
	float wanted_ = 1, shown_ = 1;
};
REGISTER_COMPONENT(SeeThrough)

namespace {
constexpr float FadeTime = 0.15f; // s
constexpr double LookEvery = 0.1; // s
constexpr float RidersHead = 2; // m above the ground; his time left stands there too
constexpr float Around = 40; // units around the plate, for they have a body, and go on
constexpr float BodysMiddle = 0.5f, BossFace = 2.5f; // m above the ground

/// Where all who fight are on the screen, and the hearts.
struct Fighters {
	std::vector<Vec2> places;
	double lookAt = 0; // s

	const std::vector<Vec2>& Look(World& world) {
		if (world.time.realNow < lookAt) return places;
		lookAt = world.time.realNow + LookEvery;
		places.clear();
		const View& view = world.Get<Cameras>().Now();
		auto add = [&](const SceneObject& body, float height = BodysMiddle) {
			places.push_back(view.ToScreen(body.Position() + Up * height));
		};
		if (SceneObject* hero = PlayerContainer::Steered()) add(*hero), add(*hero, RidersHead);
		if (EnemyContainer* room = EnemyContainer::Instance())
			for (auto& enemy : room->targetEnemyList)
				if (enemy && enemy->object->IsActive() && !enemy->IsStaticProp()) {
					add(*enemy->object);
					if (enemy->IsBoss()) add(*enemy->object, BossFace);
					if (enemy->hudUI && enemy->hudUI->IsTimeShow) add(*enemy->object, RidersHead);
				}
		for (LootHeart* heart : world.FindAll<LootHeart>()) add(*heart->object);
		return places;
	}
};
} // namespace

bool SeeThrough::HidesSomebody() const {
	const Rect& rect = Rect::Of(*object);
	Cameras& cameras = world->Get<Cameras>();
	auto plate = [&](float around) {
		return ScreenBox{
		    rect.LocalToScreen(rect.LowerLeft() - around), rect.LocalToScreen(rect.LowerLeft() + rect.Size() + around)};
	};
	if (forHeroOnly) {
		std::optional<ScreenBox> hero = cameras.SubjectBox();
		return hero && hero->Meets(plate(0));
	}
	auto hides = [box = plate(Around)](Vec2 place) { return box.Has(place); };
	return std::ranges::any_of(world->Get<Fighters>().Look(*world), hides) || std::ranges::any_of(alsoSeen, [&](auto& goal) {
		return goal && goal->IsActive() && hides(cameras.Now().ToScreen(goal->Position() + Up * BodysMiddle));
	});
}

void SeeThrough::OnLateUpdate(float dt) {
	float step = dt / FadeTime;
	share_ = std::clamp(share_ + (HidesSomebody() ? -step : step), clear, 1.f);
	if (plate_) plate_->SetAlpha(wanted_ * share_);
	if (!group_) return;
	if (group_->alpha != shown_) wanted_ = group_->alpha;
	group_->alpha = shown_ = wanted_ * share_;
}
