/*
 * Makes objects from templates that may still have to load: both overloads go through
 * InstantiateLater, which hands the new object, or null, to the callback.
 */
#include "game/core/ResMgr.h"

static void InstantiateLater(std::string_view path, SceneObject* parent, std::optional<Pose> at, ResMgr::Made done) {
	// `wanted` remembers that a parent was asked for, since a Ref whose object has ended looks the
	// same as no parent. Without it the object would appear at the top of the scene.
	ResMgr::Load<Template>(path, [parent = Ref(parent), wanted = parent != nullptr, at, done = std::move(done)](Template* from) {
		bool orphan = wanted && !parent; // its parent ended while the template was loaded
		SceneObject* made =
		    from && !orphan ? World::Current()->Instantiate(*from, {.parent = parent.Get(), .pose = at}) : nullptr;
		if (done) done(made);
	});
}

void ResMgr::InstantiatePrefab(std::string_view path, SceneObject* parent, Made done) {
	InstantiateLater(path, parent, std::nullopt, std::move(done));
}
void ResMgr::InstantiatePrefab(std::string_view path, const Pose& at, SceneObject* parent, Made done) {
	InstantiateLater(path, parent, at, std::move(done));
}
