/*
 * Hands out scene objects by template path and takes them back for reuse. Each path has a shelf in
 * pool_ with the loaded template and a queue of returned objects; a request tries the queue first
 * and instantiates when nothing usable waits. The name links an object to its shelf: Make sets it
 * to the path and RecycleObj looks the shelf up by it, so a pooled object must keep its name.
 * While it waits, an object is a switched-off child of the manager's own object, and that parent
 * is the mark by which both sides know it as waiting.
 */
#include "game/core/PoolManager.h"

#include "engine/render/Particles.h"
#include "game/core/GameManager.h"
#include "game/core/ResMgr.h"

REGISTER_COMPONENT(PoolManager)
REGISTER_COMPONENT(PoolAutoRecycle)

SceneObject* PoolManager::TakeWaiting(Shelf& shelf, SceneObject* parent) {
	// Stale entries are dropped as they are met: with three in the queue and the first two
	// destroyed, the third is returned and the queue ends empty.
	while (!shelf.waiting.empty()) {
		SceneObject* next = shelf.waiting.front().Get(); // null: somebody destroyed it while it waited
		shelf.waiting.pop_front();
		if (!next || next->Parent() != object) continue; // or took it away
		next->SetParent(parent);
		next->SetActive(true);
		return next;
	}
	return nullptr;
}

SceneObject* PoolManager::Make(const std::string& path, Shelf& shelf, SceneObject* parent) {
	// Made inactive so that the name is in place before the object is switched on.
	SceneObject* made = world->Instantiate(*shelf.from, {.parent = parent, .inactive = true});
	made->SetName(path);
	made->SetActive(true);
	return made;
}

SceneObject* PoolManager::CreatePool(const std::string& path, SceneObject* parent) {
	PoolManager* pool = Instance();
	if (!pool) return nullptr;
	Shelf& shelf = pool->pool_[path];
	if (SceneObject* waited = pool->TakeWaiting(shelf, parent)) return waited;
	// One load serves the shelf from then on. A failed load leaves `from` null, so the next
	// request tries again.
	if (!shelf.from) shelf.from = CurrentAssets().Load<Template>(path);
	return shelf.from ? pool->Make(path, shelf, parent) : nullptr;
}

void PoolManager::CreatePoolAsync(const std::string& path, SceneObject* parent, Taken done) {
	PoolManager* pool = Instance();
	if (!pool) return;
	Shelf& shelf = pool->pool_[path];
	SceneObject* taken = pool->TakeWaiting(shelf, parent);
	if (!taken && shelf.from) taken = pool->Make(path, shelf, parent);
	if (taken) {
		if (done) done(taken);
		return;
	}
	// Parent and pool are held as Refs because either may end before the template arrives. Without
	// the pool nothing is made and `done` is not called.
	CurrentAssets().LoadLater<Template>(path, [=, parent = Ref(parent), pool = Ref(pool)](Template* from) {
		if (!from || !pool) return;
		// Looked up anew: ClearPool may have erased the shelf since the request, and the outer
		// reference would then dangle.
		Shelf& shelf = pool->pool_[path];
		shelf.from = from;
		SceneObject* made = pool->Make(path, shelf, parent.Get());
		if (done) done(made);
	});
}

void PoolManager::RecycleObj(SceneObject* object) {
	PoolManager* pool = Instance();
	if (!object || !pool) return;
	object->SetActive(false);
	if (object->Parent() == pool->object) return; // it waits already, or returned itself just now
	object->world->tweens.KillWithin(*object); // what was begun in this life must not reach the next one
	auto shelf = pool->pool_.find(object->Name());
	// No shelf with a template means that the object was not made here, or that ClearPool() erased
	// its shelf while it was in use.
	if (shelf == pool->pool_.end() || !shelf->second.from) return pool->world->Destroy(object);
	object->SetParent(pool->object);
	shelf->second.waiting.emplace_back(object);
}

void PoolManager::RecyclePool(float delay, SceneObject* object) {
	if (object) object->world->After(object, delay, [object] { RecycleObj(object); });
}

void PoolManager::ClearPool(const std::string& key) {
	PoolManager* pool = Instance();
	if (!pool) return;
	auto shelf = pool->pool_.find(key);
	if (shelf == pool->pool_.end()) return;
	for (auto& waiting : shelf->second.waiting)
		if (waiting) pool->world->Destroy(waiting.Get());
	shelf->second.waiting.clear();
}
void PoolManager::ClearPool() {
	PoolManager* pool = Instance();
	if (!pool) return;
	// The overload with a key empties the queue but leaves the shelf in the map, so this loop's
	// iterator stays valid. The shelves, and with them the templates they remember, go afterwards.
	for (auto& shelf : pool->pool_) ClearPool(shelf.first);
	pool->pool_.clear();
}

void PoolAutoRecycle::OnCreate() {
	if (auto* particles = object->GetComponent<ParticleEffect>())
		particles->onStopped.Add(this, [this] { PoolManager::RecycleObj(object); });
}

void PoolAutoRecycle::OnUpdate(float dt) {
	if (GameManager::IsGamePause()) return;
	// OnEnable refills leftTime_, so each reuse starts with the full recycleTime.
	leftTime_ -= dt;
	if (leftTime_ <= 0) PoolManager::RecycleObj(object);
}
