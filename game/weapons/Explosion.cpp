/*
 * Sets off a blast: it shows and sounds it, gathers the actors and breakable buildings in its
 * sphere, and only then damages and breaks them.
 */
#include "game/weapons/Explosion.h"

#include <algorithm>

#include "engine/physics/Physics.h"
#include "engine/render/Camera.h"
#include "game/actors/ActorBase.h"
#include "game/core/ResMgr.h"
#include "game/core/Sound3D.h"
#include "game/core/TavroUtils.h"
#include "game/data/GameData.h"
#include "game/effects/Building.h"

using namespace GameConstant;

// Changes none of the fields, and the effect, which may load later, holds copies of place and
// size, so the struct may be a short-lived local.
void Explosion::GoOff() const {
	World* world = World::Current();
	// A radius of 9 m with an effectRadius of 4.5 m gives a scale of 2.
	if (!effect.empty())
		ResMgr::InstantiatePrefab(effect, nullptr, [at = Flat(center), size = radius / effectRadius](SceneObject* made) {
			if (!made) return;
			made->SetPosition(at);
			made->SetLocalScale(Vec3(size));
		});
	if (!sound.empty() && TavroUtils::CanClick(soundKey + "explosion", 0.01f)) Sound3D::PlayEffect(center, sound);
	if (shakes && !hit.isSmallWeapon && GameData::CurrentGameType() != GameType::Potato && TavroUtils::CanClick("impulse", 0.2f))
		world->Get<Cameras>().Push(-Up * 0.4f);

	std::vector<Collider*> found;
	world->Get<Physics>().OverlapSphere(center, radius, layers, found);
	std::vector<Ref<ActorBase>> struck; // a blow may end others in the list
	std::vector<Ref<Building>> broken;
	for (Collider* c : found) {
		if (ActorBase* actor = FindReceiver(*c)) {
			// An actor with several colliders is found several times but takes the blow once.
			if (std::find(struck.begin(), struck.end(), actor) == struck.end() && !(spares && spares(*actor)))
				struck.push_back(actor);
		} else if (c->object->Layer() == LayerMask_Breakable) {
			if (auto* building = c->object->GetInParents<Building>()) broken.push_back(building);
		}
	}
	for (auto& actor : struck) {
		if (!actor) continue;
		DamageInfo d = hit;
		d.hitPoint = center;
		d.damageType = DamageType::Explosion;
		// Points away from the center, or towards it with pushesInwards.
		d.direction = Normalized(actor->object->Position() - center) * (pushesInwards ? -1.0f : 1.0f);
		actor->TakeDamage(d);
	}
	for (auto& building : broken)
		if (building) building->ChangeToPartBuilding();
}
