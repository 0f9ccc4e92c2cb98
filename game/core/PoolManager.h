#pragma once
#include <deque>
#include <unordered_map>

#include "game/core/Singleton.h"

/// Projectiles, effects, enemies, loot and other short-lived objects are taken from here and returned instead of
/// being made and destroyed each time. They are kept by the path of their template, which is also their name.
/// A scene change empties the pool.
class PoolManager : public Singleton<PoolManager> {
	COMPONENT(PoolManager, Singleton<PoolManager>)

public:
	using Taken = std::function<void(SceneObject*)>;
	/// Takes one that waits, or makes one. Null, with a message, when the template is missing. One that waited comes
	/// from where it was returned: place it.
	static SceneObject* CreatePool(const std::string& path, SceneObject* parent = nullptr);
	/// The same without waiting for the disk: the object comes before the call returns when its template is loaded,
	/// else on a later frame; never when there is no such template.
	static void CreatePoolAsync(const std::string& path, SceneObject* parent = nullptr, Taken done = {});
	/// Switches the object off and keeps it. One that is not from here is destroyed; a second return does nothing.
	static void RecycleObj(SceneObject* object);
	/// Returns it after some game time.
	static void RecyclePool(float delay, SceneObject* object);
	/// Destroys all that wait, or those of one template.
	static void ClearPool();
	static void ClearPool(const std::string& key);

private:
	struct Shelf {
		Template* from = nullptr;
		std::deque<Ref<SceneObject>> waiting;
	};
	SceneObject* TakeWaiting(Shelf& shelf, SceneObject* parent);
	SceneObject* Make(const std::string& path, Shelf& shelf, SceneObject* parent);
	std::unordered_map<std::string, Shelf> pool_;
};

/// On a pooled template: returns the object after a time, or when its particles have ended.
class PoolAutoRecycle : public Component {
	COMPONENT(PoolAutoRecycle, Component)

public:
	float recycleTime = 1; // s
	FIELDS(recycleTime)

protected:
	void OnCreate() override;
	void OnEnable() override { leftTime_ = recycleTime; }
	void OnUpdate(float dt) override;

private:
	float leftTime_ = 0;
};
