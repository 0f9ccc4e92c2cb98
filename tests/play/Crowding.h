#pragma once
#include <map>

#include "engine/render/Camera.h"
#include "game/enemies/EnemyBase.h"
#include "game/enemies/EnemyContainer.h"

/// How full the screen is in a fight.
class Crowding {
public:
	/// Call it after each frame.
	void Count(World& world) {
		EnemyContainer* room = EnemyContainer::Instance();
		if (!room || room->IsClear) return;
		const View& view = world.Get<Cameras>().Now();
		int seen = 0;
		for (EnemyBase* e : room->targetEnemyList) {
			if (!e || !e->object->IsActive() || e->IsStaticProp() || e->IsAdEnemy || e->IsControlled) continue;
			Vec3 at = view.ToScreen(e->object->Position());
			if (at.x > 0 && at.x < float(view.screen.x) && at.y > 0 && at.y < float(view.screen.y)) seen++, byRole[e->roleType]++;
		}
		frames++, enemies += seen, lonelyFrames += seen <= 1;
	}

	int frames = 0, lonelyFrames = 0; // all, and those with one enemy or none
	int enemies = 0; // summed over the frames
	std::map<GameConstant::RoleType, int> byRole; // the same for each role
};
