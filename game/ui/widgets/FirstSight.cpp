#include <map>

#include "engine/render/Camera.h"
#include "game/core/GameManager.h"
#include "game/core/save/GamePlayerPrefs.h"
#include "game/ui/widgets/TakesTurn.h"
#include "game/ui/widgets/UiHelpers.h"

/// Introduces its object with a banner, until the player has read it once.
class FirstSight : public Component {
	COMPONENT(FirstSight, Component)

	AssetPath banner;
	FIELDS(banner)

	void OnUpdate(float dt) override;
	bool IsSeen() const;
	struct Shown {
		std::map<std::string, Ref<SceneObject>> banners;
	};
};
REGISTER_COMPONENT(FirstSight)

bool FirstSight::IsSeen() const {
	constexpr float Edge = 0.1f; // of the picture: above it somebody is about to come into view
	const View& view = world->Get<Cameras>().Now();
	Vec3 at = view.ToScreen(object->Position());
	Vec2 part = Vec2(at) / Vec2(view.screen);
	return at.z > 0 && part.x > 0 && part.x < 1 && part.y > 0 && part.y < 1 + Edge;
}

void FirstSight::OnUpdate(float) {
	SceneObject* top = Ui::CanvasTop();
	if (!top || GameManager::IsGamePause() || !IsSeen()) return;
	SetEnabled(false);
	std::string savedAs = "FirstSight:" + banner;
	if (GamePlayerPrefs::GetInt(savedAs, 0)) return;
	Ref<SceneObject>& shown = world->Get<Shown>().banners[banner];
	if (shown) return; // it waits for its turn
	shown = world->Instantiate(banner, {.parent = top});
	if (shown) shown->GetComponent<TakesTurn>()->onRead.Add([savedAs] { GamePlayerPrefs::SetInt(savedAs, 1); });
}
