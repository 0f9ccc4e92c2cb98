/*
 * Spawns a handful of icons for a gained resource on the top canvas and sends each along its own
 * random curve out of the screen, where it is destroyed.
 */
#include "game/ui/ResFlyTip.h"

#include "engine/render/Screen.h"
#include "game/core/ResMgr.h"

using GameConstant::ResType;

static std::string FlyingIconPath(ResType type) {
	switch (type) {
		case ResType::Coin: return "UI/Prefabs/Success/moneyFly";
		case ResType::Diamond: return "UI/Prefabs/Success/diamondFly";
		case ResType::Card: return "UI/Prefabs/Success/cardFly";
		case ResType::Screw: return "UI/Prefabs/Success/screwFly";
		case ResType::Token: return "UI/Prefabs/Success/tokenFly";
		// No prefab for this type; AddResTip takes the empty path as a sign to show nothing.
		default: return "";
	}
}

/// From the lower middle of the screen out past its upper right corner.
static void FlyAway(SceneObject* icon) {
	World& world = *icon->world;
	Int2 screen = world.Get<Screen>().Size();
	Vec3 from{float(screen.x / 2), float(screen.y / 4), 0}, to{float(screen.x + 50), float(screen.y + 50), 0};
	// Shifts the middle point of the path at random, so that icons started together fan out.
	Vec3 bow = world.random.InSphere() * 400.f;
	icon->SetPosition(from);
	world.tweens.Path(icon, {(from + to) / 2.f + Vec3(bow.x, bow.y, 0), to}, world.random.Range(1, 2)).Real().OnComplete([icon] {
		icon->world->Destroy(icon);
	});
}

void ResFlyTipBig::AddResTip(ResType type, int number) {
	std::string path = FlyingIconPath(type);
	SceneObject* canvas = World::Current()->FindObject("Common/CanvasTop");
	if (!canvas || path.empty()) return;
	// The number of icons hints at the size of the gain: 49 gives 2, 50 and 1000 give 10, 1001
	// gives 20.
	int icons = number < 50 ? 2 : number <= 1000 ? 10 : 20;
	for (int i = 0; i < icons; i++)
		ResMgr::InstantiatePrefab(path, canvas, [](SceneObject* icon) {
			if (icon) FlyAway(icon);
		});
}
