#pragma once
#include <functional>
#include <memory>
#include <string>
#include <string_view>
#include <vector>

#include "engine/core/Assets.h"
#include "engine/core/Log.h"
#include "engine/core/Random.h"
#include "engine/core/SceneObject.h"
#include "engine/core/Task.h"
#include "engine/core/Tween.h"
#include "engine/core/WalkList.h"

/// A tree of objects from a file, ready to be copied into the world.
class Template : public AssetBase {
public:
	~Template() override;
	static std::unique_ptr<Template> LoadFile(AssetFile& file);
	/// The original that copies are made from. It never acts.
	SceneObject* Original() const { return original_; }

private:
	SceneObject* original_ = nullptr;
};

/// Where a copy goes.
struct Placement {
	SceneObject* parent = nullptr;
	/// In the world; without it the template's own place below the parent.
	std::optional<Pose> pose = std::nullopt;
	/// Creation runs, but the object stays switched off.
	bool inactive = false;
};

/// An engine part that works beside the components: physics, pictures, sound... `World::Get<T>()` makes it.
class WorldPart {
public:
	virtual ~WorldPart() = default;
	/// What its time counts as when a frame is measured.
	virtual const char* Work() const { return "rest"; }
	/// First thing in a frame: input.
	virtual void BeginFrame() {}
	/// Moves bodies and reports contacts; `dt` is scaled.
	virtual void PhysicsStep(float dt) { (void)dt; }
	/// Once a frame after its steps, of which there may be none; game time is `ahead` seconds further than they.
	virtual void AfterPhysics(float ahead) { (void)ahead; }
	/// With the waits and tweens, after the updates.
	virtual void Animate(float scaledDt, float realDt) { (void)scaledDt, (void)realDt; }
	/// After the late updates.
	virtual void EndFrame() {}
	virtual void Draw() {}
	/// As the components are told, after them.
	virtual void OnFocus(bool focused) { (void)focused; }
	virtual void OnPause(bool paused) { (void)paused; }
};

/// Everything there is while the game runs. A program can make and drop any number of worlds, one at a time.
class World {
	std::unique_ptr<class ObjectHeap> heap_; // first in, last out

public:
	struct Options {
		std::string program; // its name, for whoever sees its window
		std::vector<std::string> assets; // folders; a later one wins
		std::string dataDir; // saves; empty: nothing is kept on disk
		uint64_t seed = 1;
		bool developer = false;
		bool headless = false; // no window, no sound device
		bool picture = true; // false: nothing is drawn at all
		Int2 screen{1280, 720};
		bool isSizeAsked = false; // somebody wants just that screen: no setting changes it at the start
		std::function<double()> deviceClock; // s since 1970 in UTC; default: the machine's
		std::function<double()> uptime; // s since the machine started; default: the machine's
		std::string language = "en"; // of the device: "zh_CN"
		bool online = false; // may ask servers in the network
		std::string timeServer; // in place of those in settings/TimeServers, also when not online
		bool trace = false;
	};

	explicit World(Options options);
	~World();
	World(const World&) = delete;
	/// The one world of the moment; null outside of its life.
	static World* Current();

	const Options options;

	// --- Time
	struct Time {
		float delta = 0; // s of game time in this frame; 0 in a pause
		float realDelta = 0;
		double now = 0; // game time
		double realNow = 0; // since the world began
		int64_t frame = 0;
		float scale = 1; // how fast game time runs; 0 is a pause
		float physicsStep = 0.02f; // s, times the scale
	} time;
	/// One whole frame, `realDt` seconds after the last one.
	void Frame(float realDt);
	/// For benchmarks: told after each stretch of a frame what it was spent on.
	std::function<void(const char* work)> meter;
	/// Runs the starts that are due; whoever reports contacts calls it before.
	void RunStarts();
	/// The program should end after this frame.
	void Quit() { quit_ = true; }
	bool WantsToQuit() const { return quit_; }
	/// It is being dropped.
	bool IsEnding() const { return dropping_; }
	/// Passes on that the application gained or lost the focus, or was paused. Without the focus no time passes, as for
	/// a phone's program in the background; but a panel that then pauses the game is still seen to open.
	void SetFocus(bool focused);
	void SetPaused(bool paused);
	bool HasFocus() const { return hasFocus_; }

	Random random;
	Tasks tasks;
	Tweens tweens;
	Assets assets;

	// --- Objects
	SceneObject* Create(std::string name, SceneObject* parent = nullptr);
	/// A copy of a template; null, with one message, when there is none.
	SceneObject* Instantiate(std::string_view path, const Placement& where = {});
	SceneObject* Instantiate(const Template& from, const Placement& where = {});
	/// A copy of a living object with everything below it, as it is set up now.
	SceneObject* Instantiate(const SceneObject& original, const Placement& where = {});
	/// Takes effect at the end of the frame (`after` more seconds of game time).
	void Destroy(Object* objectOrComponent, float after = 0);
	/// It stays when scenes change.
	void KeepAcrossScenes(SceneObject* object);

	/// A routine that belongs to nobody: it goes on, and checks its Refs after each wait.
	TaskHandle Run(Task task) { return tasks.Start(nullptr, std::move(task)); }
	/// Calls after some game time; dropped when the owner is gone by then.
	Tween& After(Object* owner, float seconds, std::function<void()> call) {
		return tweens.After(owner, seconds, std::move(call));
	}

	// --- Searches; T may be a component class or an interface
	template <class T>
	T* Find(bool withInactive = false) const {
		T* first = nullptr;
		uint64_t firstId = 0;
		EachOf<T>([&](T* t, Component* c) {
			if (!c->object->IsActive() && !withInactive) return;
			if (!first || c->Id() < firstId) first = t, firstId = c->Id();
		});
		return first;
	}
	/// In the order of their making.
	template <class T>
	std::vector<T*> FindAll(bool withInactive = false) const {
		std::vector<std::pair<uint64_t, T*>> found;
		EachOf<T>([&](T* t, Component* c) {
			if (c->object->IsActive() || withInactive) found.emplace_back(c->Id(), t);
		});
		std::sort(found.begin(), found.end());
		std::vector<T*> all;
		for (auto& f : found) all.push_back(f.second);
		return all;
	}
	/// By path from a scene's top: "Common/CanvasTop". Inactive objects are found too.
	SceneObject* FindObject(std::string_view path) const;
	/// By name at any depth.
	SceneObject* FindDeep(std::string_view name) const;
	/// All objects without a parent.
	const std::vector<SceneObject*>& Roots() const { return TidyRoots(); }

	// --- Scenes
	/// Loads "scenes/NAME". Alone, it takes the place of all loaded scenes; on top, it joins them. It is there
	/// on a later frame; `done` then gets true, or false, with a message, when there is no such scene.
	void LoadScene(std::string name, bool onTop = false, std::function<void(bool)> done = {});
	void UnloadScene(std::string_view name);
	/// The scene that was last loaded alone.
	const std::string& ActiveScene() const { return activeScene_; }
	bool IsSceneLoaded(std::string_view name) const;
	bool IsLoadingScene() const { return !sceneLoads_.empty(); }
	/// Reads a scene's file for its messages, and shows its top objects: nothing of it comes to life.
	void CheckScene(std::string_view name, const std::function<void(const SceneObject&)>& look);

	// --- Layers: 32 names and who meets whom, from "settings/Layers"
	int LayerNumber(std::string_view name) const; // -1 when there is none
	const std::string& LayerName(int layer) const;
	/// A bit for each layer that meets this one.
	uint32_t LayerMeets(int layer) const;
	template <class... Names>
	uint32_t LayerMask(Names... names) const {
		return (0u | ... | LayerBit(names));
	}

	/// The one T of this world, made at first use and dropped with it: engine parts, caches, everything
	/// that would otherwise be static.
	template <class T>
	T& Get() {
		size_t i = PartIndex<T>();
		if (i >= parts_.size()) parts_.resize(i + 1);
		if (!parts_[i].object) MakePart<T>(i);
		return *static_cast<T*>(parts_[i].object);
	}
	template <class T>
	bool Has() const {
		size_t i = PartIndex<T>();
		return i < parts_.size() && parts_[i].object;
	}

	/// Messages so far: headless runs and --check fail on errors.
	int errorCount = 0;
	std::vector<std::string> errors; // the first hundred

	/// Calls `visit` with each watched object that was moved or changed its layer since the last time.
	template <class Visit>
	void EachMovedObject(Visit&& visit) {
		for (size_t i = 0; i < movedObjects_.size(); i++) {
			FetchAhead(movedObjects_, i, [](SceneObject& o) { return o.components_.data(); });
			if (SceneObject* o = movedObjects_[i]) {
				o->placeNoted_ = false;
				o->Matrix(); // so that its next move is noted
				visit(*o);
			}
		}
		movedObjects_.clear();
	}

	/// Changes whenever an object gets another parent.
	unsigned FamilyVersion() const { return familyVersion_; }

	size_t ObjectCount() const { return objectCount_; }
	size_t ComponentCount() const;
	/// What both take, without the lists and texts that they hold.
	size_t ObjectBytes() const;
	/// Has memory ready for some thousand more. To ask the system for it takes 3 ms: do it where nobody plays.
	void ReserveObjects();

private:
	friend class Object;
	friend class SceneObject;
	friend class Component;
	friend class Template;
	friend class TreeBuilder;
	friend class TreeCopier;
	struct Part {
		void* object = nullptr;
		void (*drop)(void*) = nullptr;
	};
	struct SceneLoad {
		std::string name;
		bool onTop;
		std::function<void(bool)> done;
		int64_t frame;
	};
	struct LoadedScene {
		std::string name;
		int number;
	};
	struct HookList {
		std::vector<Component*> items;
		int Component::* slot;
		bool holes = false;
	};

	static size_t NextPartIndex();
	template <class T>
	static size_t PartIndex() {
		static const size_t index = NextPartIndex();
		return index;
	}
	template <class T>
	void MakePart(size_t i) {
		T* made;
		if constexpr (std::is_constructible_v<T, World&>)
			made = new T(*this);
		else
			made = new T();
		if (i >= parts_.size()) parts_.resize(i + 1); // its constructor may have asked for others
		parts_[i] = {made, [](void* p) { delete static_cast<T*>(p); }};
		partOrder_.push_back(i);
		if constexpr (std::is_base_of_v<WorldPart, T>) workers_.push_back(made);
	}
	template <class T, class Visit>
	void EachOf(Visit&& visit) const {
		using Class = std::conditional_t<std::is_base_of_v<Component, T>, T, Component>;
		for (size_t type : Class::StaticType().family) {
			if (type >= byType_.size() || byType_[type].empty() || !SceneObject::As<T>(byType_[type][0])) continue;
			for (Component* c : byType_[type]) visit(SceneObject::As<T>(c), c);
		}
	}

	SceneObject* NewObject(std::string name, SceneObject* parent, bool prototype);
	Component* NewComponent(SceneObject& object, const TypeInfo& type);
	void Wake(const std::vector<SceneObject*>& tops); // all creations, then all enablings
	void CreateAll(const std::vector<Component*>& all);
	void Create(Component& c);
	void SwitchOn(Component& c);
	void SwitchOff(Component& c);
	void CollectActive(SceneObject& o, bool parentActive, std::vector<Component*>& out);
	void PutToSleep(SceneObject& o, std::vector<Component*>& out);
	void ActiveChanged(SceneObject& o);
	void AddRoot(SceneObject& o);
	void RemoveRoot(SceneObject& o);
	void NumberRoots() const;
	std::vector<SceneObject*>& TidyRoots() const;
	void RemoveNow(SceneObject& o);
	void RemoveNow(Component& c);
	void Free(SceneObject& o);
	void Free(Component& c);
	void AddHook(HookList& list, Component& c);
	void RemoveHook(HookList& list, Component& c);
	template <class Call>
	void WalkHooks(HookList& list, Call&& call);
	template <class Call>
	void EachWorker(Call&& call);
	void Spent(const char* work) {
		if (meter) meter(work);
	}
	void RunPhysics(float scaledDt);
	void RunRemovals();
	void RunSceneLoads();
	void LeaveScenes();
	void ReadLayers();
	uint32_t LayerBit(std::string_view name) const; // 0, with a message, when there is none

	std::vector<Part> parts_;
	std::vector<size_t> partOrder_;
	std::vector<WorldPart*> workers_;
	mutable std::vector<SceneObject*> roots_; // with holes where some went
	mutable bool rootHoles_ = false;
	std::vector<std::vector<Component*>> byType_;
	std::vector<Ref<SceneObject>> movedObjects_;
	unsigned familyVersion_ = 0;
	HookList updates_, lateUpdates_, physicsSteps_;
	std::vector<Ref<Component>> toStart_;
	struct Ending {
		Ref<Object> what;
		double at;
	};
	std::vector<Ending> endings_;
	std::vector<SceneLoad> sceneLoads_;
	std::vector<LoadedScene> scenes_;
	std::string activeScene_;
	int lastScene_ = 0, currentScene_ = 0;
	std::vector<std::string> layerNames_;
	std::vector<uint32_t> layerMeets_;
	double physicsOwed_ = 0;
	size_t objectCount_ = 0;
	uint64_t lastId_ = 0;
	bool quit_ = false, dropping_ = false, hasFocus_ = true;
	float awayFor_ = 0; // s without the focus
};

/// The data asset of which a world has one, kept from the first call on. When nothing loads from `path`, which
/// is reported once, it is one with its defaults.
template <class T>
T& OneAsset(const char* path) {
	struct Kept {
		T* asset = nullptr;
		std::unique_ptr<T> standIn;
	};
	Kept& kept = World::Current()->Get<Kept>();
	CurrentAssets().NoteUse(path);
	if (!kept.asset) kept.asset = CurrentAssets().Load<T>(path);
	if (!kept.asset) kept.asset = (kept.standIn = std::make_unique<T>()).get();
	return *kept.asset;
}

/// A set of layers in data: ["Player", "Enemy"], a single name, or "*" for all.
struct LayerSet {
	uint32_t bits = 0;
	bool Has(int layer) const { return bits >> layer & 1; }
	operator uint32_t() const { return bits; }
};
template <>
struct Value<LayerSet> {
	static void Read(LayerSet& v, const Json& j, Loading& in);
	static void Write(const LayerSet& v, Json& j);
};
