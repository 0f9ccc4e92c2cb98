/*
 * Answers an actor's attributes from a table that is chosen once, by role, side and boss rank, or
 * given as customProp. Lookups call InitProp themselves, so they may come before OnCreate. A
 * missing table or type yields the caller's default.
 */
#include "game/actors/PropHolder.h"

#include <algorithm>
#include <cmath>

#include "game/actors/PlayerBase.h"
#include "game/enemies/EnemyBase.h"

REGISTER_DATA_ASSET(RoleProp)

void RoleProp::OnLoad() {
	// Searching just the entries before this one reports a repeat at its later place;
	// GetPropValueF would use the first.
	for (auto prop = Props.begin(); prop != Props.end(); ++prop)
		if (std::find_if(Props.begin(), prop, [&](auto& other) { return other.propType == prop->propType; }) != prop)
			Fault("Props: " + ToText(prop->propType) + " is there twice");
}
REGISTER_COMPONENT(PropHolder)

void PropHolder::InitProp() {
	if (isInit_) return;
	// Set before the search, so a failed one isn't tried again.
	isInit_ = true;
	if (customProp) {
		props_ = &customProp->Props;
		return;
	}
	auto* actor = GetComponent<ActorBase>();
	if (!actor) return;
	std::string path = "Config/RoleProp/RoleProp_" + ToText(actor->roleType) + (actor->IsPlayer() ? "_Player" : "_Enemy");
	if (auto* enemy = SceneObject::As<EnemyBase>(actor); enemy && (enemy->IsBoss() || enemy->IsBossClass())) path += "_Boss";
	if (!world->assets.Exists(path)) return; // its users then take their own defaults
	if (auto* table = world->assets.Load<RoleProp>(path)) props_ = &table->Props;
}

float PropHolder::GetPropValueF(PropType type, int actorLevel, float defaultValue) {
	InitProp();
	if (props_)
		for (const RoleProp::Prop& p : *props_)
			if (p.propType == type) return p.GetValue(actorLevel);
	return defaultValue;
}
int PropHolder::GetPropValueInt(PropType type, int actorLevel, int defaultValue) {
	return int(std::nearbyint(GetPropValueF(type, actorLevel, float(defaultValue))));
}
