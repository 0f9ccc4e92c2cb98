#pragma once
#include "engine/core/World.h"

/// Content by path, in any case; what is loaded stays. Callbacks run before the call returns when the asset is
/// there already, else on a later frame, and get null when there is none: each caller decides what that means.
class ResMgr {
public:
	using Made = std::function<void(SceneObject*)>;
	/// One new object from a template, below `parent` or at the top.
	static void InstantiatePrefab(std::string_view path, SceneObject* parent = nullptr, Made done = {});
	static void InstantiatePrefab(std::string_view path, const Pose& at, SceneObject* parent, Made done = {});

	template <class T>
	static T* Load(std::string_view path) {
		return CurrentAssets().Exists(path) ? CurrentAssets().Load<T>(path) : nullptr;
	}
	template <class T>
	static void Load(std::string_view path, std::function<void(T*)> done) {
		CurrentAssets().LoadLater<T>(path, std::move(done));
	}
};
