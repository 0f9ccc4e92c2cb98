/*
 * Runs the world: it makes objects and components, drives them through each frame and ends them.
 * Waking a tree first creates all its components, then enables them, which enters them in the hook
 * lists that Frame walks; sleeping takes them out again. Destroy just queues, and RunRemovals
 * frees near the end of the frame, so plain pointers hold while the hooks run. Lists that may
 * change during a walk get holes, which are closed later, and objects remember their slots in
 * them. All objects live in one ObjectHeap, reached through the current world.
 */
#include "engine/core/World.h"
#include "engine/core/Prefetch.h"
#include "engine/core/ScratchList.h"

#include <sys/mman.h>

#include <algorithm>
#include <cassert>
#include <chrono>
#include <cstring>
#include <ctime>

#if defined(__SANITIZE_ADDRESS__) || __has_feature(address_sanitizer)
#include <sanitizer/asan_interface.h>
#else
#define ASAN_POISON_MEMORY_REGION(place, size) ((void)(place), (void)(size))
#define ASAN_UNPOISON_MEMORY_REGION(place, size) ((void)(place), (void)(size))
#endif

// Steps come at this pace in real time; their length in game time is this times the scale.
static constexpr float PhysicsInterval = 0.02f; // s of real time
// How long real time still passes without the focus while the game is paused.
static constexpr float PanelOpening = 0.5f; // s

static World* current = nullptr;
World* World::Current() { return current; }
bool IsWorldEnding() { return current && current->IsEnding(); }

/// Memory for objects, kept until the world ends: a freed block still tells the Refs to it that its object
/// is gone. Everything behind that number may not be touched, and the address checks know it.
class ObjectHeap {
public:
	~ObjectHeap() {
		for (char* mapping : mappings_) {
			// Poison outlasts the unmapping, and whatever is mapped here next would inherit it.
			ASAN_UNPOISON_MEMORY_REGION(mapping, 2 * Page);
			munmap(mapping, 2 * Page);
		}
	}
	// Sizes are rounded up to steps of 16 bytes, with one free list for each: 100 bytes give slot
	// 7, a block of 112.
	void* Take(size_t size) {
		size_t slot = (size + Step - 1) / Step;
		if (slot >= free_.size()) free_.resize(slot + 1);
		if (!free_[slot]) Fill(slot);
		Free* block = free_[slot];
		free_[slot] = block->next;
		ASAN_UNPOISON_MEMORY_REGION(block, slot * Step);
		inUse_ += slot * Step;
		return block;
	}
	// The size must be the one that Take got, or the block lands in the list of another size.
	void Give(void* place, size_t size) {
		size_t slot = (size + Step - 1) / Step;
		inUse_ -= slot * Step;
		Shelve(place, slot);
	}
	size_t BytesInUse() const { return inUse_; }
	// Holds at most one page in reserve; AddPage uses it up before it asks the system again.
	void Reserve() {
		if (spare_) return;
		spare_ = NewPage();
		std::memset(spare_, 0, Page); // only now does the system give it memory
	}

private:
	static constexpr size_t Step = 16, Chunk = 32 << 10; // bytes
	static constexpr size_t Page = 2 << 20; // bytes; a huge one, so that the processor finds all objects by a few addresses
	struct Free {
		Free* next;
		uint64_t id; // where a living object has its own
	};
	void Shelve(void* place, size_t slot) {
		// Id 0 marks the block as free, since living objects count from 1. This header stays
		// readable; the poison begins behind it.
		auto* block = new (place) Free{free_[slot], 0};
		free_[slot] = block;
		ASAN_POISON_MEMORY_REGION(block + 1, slot * Step - sizeof(Free));
	}
	void Fill(size_t slot) {
		size_t size = slot * Step;
		assert(size <= Chunk && "a component keeps large data in a container");
		// A page holds exactly 64 chunks, so used_ meets this limit precisely. It also starts
		// there, which makes the first Fill fetch a page.
		if (used_ == Page) AddPage();
		char* chunk = page_ + std::exchange(used_, used_ + Chunk);
		// Shelved from the last to the first, so that Take hands them out by rising address.
		// Blocks of 112 bytes fit 292 times into a chunk, and 64 bytes stay unused.
		for (size_t i = Chunk / size; i-- > 0;) Shelve(chunk + i * size, slot);
	}
	char* NewPage() {
		// Twice the page holds an aligned one wherever the mapping begins.
		size_t room = 2 * Page; // addresses only, so that a whole page lies within
		void* place = mmap(nullptr, room, PROT_READ | PROT_WRITE, MAP_PRIVATE | MAP_ANONYMOUS, -1, 0);
		if (place == MAP_FAILED) throw std::bad_alloc();
		// Kept before the alignment moves the pointer: unmapping needs the original start.
		mappings_.push_back(static_cast<char*>(place));
		place = std::align(Page, Page, place, room);
		madvise(place, Page, MADV_HUGEPAGE); // where it is refused, small pages do
		return static_cast<char*>(place);
	}
	void AddPage() {
		page_ = spare_ ? std::exchange(spare_, nullptr) : NewPage();
		used_ = 0;
	}
	std::vector<Free*> free_;
	std::vector<char*> mappings_;
	char *page_ = nullptr, *spare_ = nullptr;
	size_t used_ = Page; // bytes of the page
	size_t inUse_ = 0; // bytes of living objects
};

// Both operators go through the current world, so an Object can be made and deleted only while
// there is one.
void* Object::operator new(size_t size) { return current->heap_->Take(size); }
void Object::operator delete(void* block, size_t size) { current->heap_->Give(block, size); }

static double MachineUptime() {
	timespec t{};
	clock_gettime(CLOCK_BOOTTIME, &t); // the steady clock stands still while the machine sleeps
	return double(t.tv_sec) + double(t.tv_nsec) * 1e-9;
}
static double MachineClock() {
	return std::chrono::duration<double>(std::chrono::system_clock::now().time_since_epoch()).count();
}
// Fills in just the clocks that the caller left out. It runs before the options are stored, as
// they are const from then on.
static World::Options Complete(World::Options o) {
	if (!o.deviceClock) o.deviceClock = MachineClock;
	if (!o.uptime) o.uptime = MachineUptime;
	return o;
}

World::World(Options o)
    : heap_(std::make_unique<ObjectHeap>()), options(Complete(std::move(o))), random(options.seed),
      assets((current = this, *this), options.assets) {
	// Each list writes a component's position into a field of its own, so one component can stand
	// in all three.
	updates_.slot = &Component::updateSlot_;
	lateUpdates_.slot = &Component::lateSlot_;
	physicsSteps_.slot = &Component::physicsSlot_;
	ReadLayers();
}

World::~World() {
	dropping_ = true;
	// Refs in a copy, because each removal changes the roots and a farewell may take others along.
	std::vector<Ref<SceneObject>> tops(Roots().begin(), Roots().end());
	for (SceneObject* o : tops)
		if (o) RemoveNow(*o);
	while (!Roots().empty()) RemoveNow(*Roots().back()); // made by the last ones' farewells
	tasks.Clear();
	tweens = {};
	// Parts go in the reverse order of their making, so one that was asked for in another's
	// constructor outlives it. The index is popped first, as a farewell may append new ones.
	while (!partOrder_.empty()) {
		size_t last = partOrder_.back();
		partOrder_.pop_back();
		parts_[last].drop(parts_[last].object); // which may make others for its farewell
		parts_[last].object = nullptr;
	}
	assets.Clear(); // templates hold objects
	// Last, because deleting an Object still looks up the heap through it.
	current = nullptr;
}

size_t World::NextPartIndex() {
	static size_t next = 0; // numbers the types, not the worlds
	return next++;
}

// ---- The frame

template <class Call>
void World::WalkHooks(HookList& list, Call&& call) {
	// The count is fixed here: hooks added during the walk get their first call in the next one.
	// Removed ones are null until the end, so no index shifts under the loop.
	for (size_t i = 0, n = list.items.size(); i < n; i++) {
		// A big fight waits for memory more than it computes: those who come next are fetched meanwhile.
		FetchAhead(
		    i, n, [&](size_t soon) { Prefetch(list.items[soon], 256); },
		    [&](size_t near) {
			    if (Component* c = list.items[near]) Prefetch(c->object, sizeof(SceneObject));
		    });
		if (Component* c = list.items[i]) call(*c);
	}
	if (!list.holes) return;
	list.holes = false;
	// Closes the holes and keeps the order. From A, null, C the last moves to place 1, and its
	// slot must follow, or RemoveHook would clear a stranger's entry.
	size_t to = 0;
	for (Component* c : list.items)
		if (c) {
			c->*list.slot = int(to);
			list.items[to++] = c;
		}
	list.items.resize(to);
}
void World::AddHook(HookList& list, Component& c) {
	c.*list.slot = int(list.items.size());
	list.items.push_back(&c);
}
void World::RemoveHook(HookList& list, Component& c) {
	int& slot = c.*list.slot;
	// A negative slot means it isn't in this list, so SwitchOff can call this for all three lists
	// without asking.
	if (slot < 0) return;
	list.items[size_t(slot)] = nullptr;
	list.holes = true;
	slot = -1;
}

void World::RunStarts() {
	for (size_t i = 0; i < toStart_.size(); i++) { // grows while it runs
		Component* c = toStart_[i];
		// One that was switched off before its turn is passed over; SwitchOn queues it again,
		// since it still counts as not started.
		if (!c || c->started_ || !c->running_) continue;
		// Set before the call, so a start that switches its own component off and on doesn't queue
		// it twice.
		c->started_ = true;
		c->OnStart();
	}
	toStart_.clear();
}

template <class Call>
void World::EachWorker(Call&& call) {
	// By index, since a call may make a new part and so enlarge the list; the new one then joins
	// this round.
	for (size_t i = 0; i < workers_.size(); i++) {
		call(*workers_[i]);
		Spent(workers_[i]->Work());
	}
}

void World::RunPhysics(float scaledDt) {
	if (time.scale <= 0) return;
	// Taken once, so all steps of this frame have the same length even if one of them changes the
	// scale. At a scale of 0.5 a step is 0.01 s.
	float scale = time.scale, step = PhysicsInterval * scale;
	time.physicsStep = step;
	if (scaledDt > 0) physicsOwed_ += time.realDelta; // in real time, or a slow motion would begin with a burst of steps
	// With 0.05 s owed, two steps run and 0.01 s stays for the next frame. The small tolerance
	// lets a step run that rounding would hold back, and a pause set during a step ends the loop.
	while (physicsOwed_ >= PhysicsInterval - 1e-7 && time.scale > 0) {
		physicsOwed_ -= PhysicsInterval;
		// What the last step brought to life starts before it takes part in this one.
		RunStarts();
		WalkHooks(physicsSteps_, [&](Component& c) { c.OnPhysicsStep(step); });
		Spent("scripts");
		EachWorker([&](WorldPart& p) { p.PhysicsStep(step); });
		tasks.Pump(Wait::Physics);
	}
	// The tolerance above can leave slightly less than nothing owed, hence the lower bound. With
	// 0.01 s left at a scale of 0.5, game time is 0.005 s ahead.
	EachWorker([&](WorldPart& p) { p.AfterPhysics(float(std::max(0.0, physicsOwed_)) * scale); });
}

void World::Frame(float realDt) {
	realDt = std::min(realDt, 0.25f); // after a long halt the game goes on where it was
	if (!hasFocus_) {
		awayFor_ += realDt;
		// In a pause real time runs on for a moment: with frames of 0.2 s the first two still
		// count, and the third, at 0.6 s, doesn't.
		if (time.scale > 0 || awayFor_ > PanelOpening) realDt = 0;
	}
	time.realDelta = realDt;
	time.delta = realDt * time.scale;
	time.realNow += realDt;
	time.now += time.delta;
	time.frame++;
	// The tasks keep their own copies of the clocks, which must be fresh before the first Pump of
	// the frame.
	tasks.scaledNow = time.now;
	tasks.realNow = time.realNow;
	tasks.frame = time.frame;

	RunSceneLoads();
	assets.Pump();
	EachWorker([&](WorldPart& p) { p.BeginFrame(); });
	RunStarts();
	RunPhysics(time.delta);
	// Whatever physics switched on gets its start before its first update; the call before the
	// late updates does the same for them.
	RunStarts();
	float dt = time.delta;
	WalkHooks(updates_, [dt](Component& c) { c.OnUpdate(dt); });
	tasks.Pump(Wait::Frame);
	Spent("scripts");
	tweens.Step(dt, realDt);
	Spent("clips");
	EachWorker([&](WorldPart& p) { p.Animate(dt, realDt); });
	RunStarts();
	WalkHooks(lateUpdates_, [dt](Component& c) { c.OnLateUpdate(dt); });
	Spent("scripts");
	EachWorker([&](WorldPart& p) { p.EndFrame(); });
	tasks.Pump(Wait::FrameEnd);
	// After the last waits and before drawing, so what was destroyed in this frame is no longer in
	// the picture.
	RunRemovals();
	EachWorker([&](WorldPart& p) { p.Draw(); });
}

void World::SetFocus(bool focused) {
	hasFocus_ = focused;
	awayFor_ = 0;
	// The list is a copy in the order of making. Whether one is running is asked right before its
	// turn, as an earlier call may have switched it off.
	for (Component* c : FindAll<Component>())
		if (c->running_) c->OnFocus(focused);
	EachWorker([&](WorldPart& p) { p.OnFocus(focused); });
}
void World::SetPaused(bool paused) {
	for (Component* c : FindAll<Component>())
		if (c->running_) c->OnPause(paused);
	EachWorker([&](WorldPart& p) { p.OnPause(paused); });
}

// ---- Making and ending objects

SceneObject* World::NewObject(std::string name, SceneObject* parent, bool prototype) {
	auto* o = new SceneObject(this);
	// Objects and components share one count, so the order of ids is the order of making.
	o->id = ++lastId_;
	o->name_ = std::move(name);
	o->isPrototype_ = prototype;
	o->parent_ = parent;
	o->scene_ = currentScene_;
	if (parent)
		parent->children_.push_back(o);
	else if (!prototype)
		AddRoot(*o);
	if (parent) o->matrixFresh_ = false;
	objectCount_++;
	return o;
}

void World::AddRoot(SceneObject& o) {
	o.rootSlot_ = int(roots_.size());
	roots_.push_back(&o);
}
void World::RemoveRoot(SceneObject& o) {
	if (o.rootSlot_ < 0) return; // a template's
	// A hole instead of an erase keeps the slots of all others valid; TidyRoots closes it at the
	// next look.
	roots_[size_t(o.rootSlot_)] = nullptr;
	o.rootSlot_ = -1;
	rootHoles_ = true;
}
// Expects a list without holes.
void World::NumberRoots() const {
	for (size_t i = 0; i < roots_.size(); i++) roots_[i]->rootSlot_ = int(i);
}
// Returns the live list, not a copy: whoever removes roots while walking must copy it first, as
// the destructor does.
std::vector<SceneObject*>& World::TidyRoots() const {
	if (std::exchange(rootHoles_, false)) {
		std::erase(roots_, nullptr);
		NumberRoots();
	}
	return roots_;
}

SceneObject* World::Create(std::string name, SceneObject* parent) {
	SceneObject* o = NewObject(std::move(name), parent, false);
	o->active_ = !parent || parent->active_;
	return o;
}

Component* World::NewComponent(SceneObject& object, const TypeInfo& type) {
	Component* c = type.make();
	c->id = ++lastId_;
	c->object = &object;
	c->world = this;
	object.components_.push_back(c);
	// Parts of a template stay out of the lists by type, so Find and FindAll pass over them.
	if (object.isPrototype_) return c;
	if (size_t(type.index) >= byType_.size()) byType_.resize(AllTypes().size());
	auto& same = byType_[size_t(type.index)];
	c->typeSlot_ = int(same.size());
	same.push_back(c);
	return c;
}

void World::CreateAll(const std::vector<Component*>& all) {
	// A round of its own, so that every OnPrepare here has run before the first OnCreate. The
	// active flag is read afresh below, because these calls may change it.
	for (Component* c : all)
		if (!c->created_ && c->Type().hooks & Hook::OnPrepare) c->OnPrepare();
	for (Component* c : all)
		if (c->object->active_) Create(*c);
}

void World::Create(Component& c) {
	if (c.created_ || dropping_) return; // nothing comes to life any more while the world ends
	c.created_ = true;
	c.OnCreate();
}

void World::SwitchOn(Component& c) {
	// Runs only when both the component and its object are on; a second call changes nothing.
	if (c.running_ || !c.enabled_ || !c.object->active_) return;
	c.running_ = true;
	unsigned hooks = c.Type().hooks;
	if (hooks & Hook::OnUpdate) AddHook(updates_, c);
	if (hooks & Hook::OnLateUpdate) AddHook(lateUpdates_, c);
	if (hooks & Hook::OnPhysicsStep) AddHook(physicsSteps_, c);
	if (!c.started_) {
		if (hooks & Hook::OnStart)
			toStart_.push_back(&c);
		else
			c.started_ = true;
	}
	// Last, so that a component which switches itself off in here is already in the lists and can
	// be taken out.
	c.OnEnable();
}

void World::SwitchOff(Component& c) {
	if (!c.running_) {
		// What is prepared is at work before its enabling, and a creation may switch it off in between.
		if (c.Type().hooks & Hook::OnPrepare && !c.object->isPrototype_) c.OnDisable();
		return;
	}
	c.running_ = false;
	RemoveHook(updates_, c);
	RemoveHook(lateUpdates_, c);
	RemoveHook(physicsSteps_, c);
	// Its routines end before OnDisable runs.
	if (c.hasTasks_) tasks.StopAllOf(&c);
	c.hasTasks_ = false;
	c.OnDisable();
}

/// Renews the active flags below an object and collects the components of all that are active.
void World::CollectActive(SceneObject& o, bool parentActive, std::vector<Component*>& out) {
	o.active_ = parentActive && o.activeSelf_ && !o.ending_;
	if (!o.active_) return;
	out.insert(out.end(), o.components_.begin(), o.components_.end());
	for (SceneObject* c : o.children_) CollectActive(*c, true, out);
}

void World::Wake(const std::vector<SceneObject*>& tops) {
	ScratchList<Component*> woken(*this);
	// Parents come before their children, so they are also created and enabled first.
	for (SceneObject* o : tops) CollectActive(*o, !o->parent_ || o->parent_->active_, woken.items);
	// Nothing is freed before the frame ends, so the pointers hold whatever these calls do.
	CreateAll(woken.items);
	for (Component* c : woken.items)
		if (c->created_) SwitchOn(*c);
}

void World::ActiveChanged(SceneObject& o) {
	bool active = o.activeSelf_ && (!o.parent_ || o.parent_->active_);
	// Nothing to do when a parent that sleeps hides the change, or when the tree is a template.
	if (active == o.active_ || o.isPrototype_) return;
	if (active) return Wake({&o});
	ScratchList<Component*> asleep(*this);
	// The whole tree loses its flags before the first OnDisable, so each of these calls sees all
	// of it asleep.
	PutToSleep(o, asleep.items);
	for (Component* c : asleep.items)
		if (!c->object->active_) SwitchOff(*c); // one of these calls may have woken it again
}

/// Takes the active flags below an object away and collects the components of all that had them.
void World::PutToSleep(SceneObject& o, std::vector<Component*>& out) {
	if (!o.active_) return;
	o.active_ = false;
	out.insert(out.end(), o.components_.begin(), o.components_.end());
	for (SceneObject* c : o.children_) PutToSleep(*c, out);
}

void World::Destroy(Object* what, float after) {
	// The -1 is due at the very next RunRemovals. Otherwise 2 s asked for at 10 s are due once
	// game time reaches 12 s.
	if (what) endings_.push_back({what, after > 0 ? time.now + after : -1});
}

void World::RunRemovals() {
	for (size_t i = 0; i < endings_.size(); i++) { // grows while it runs
		if (endings_[i].at > time.now) continue;
		Object* what = endings_[i].what;
		// Emptied before the removal, whose farewells may queue more and move the list. Entries
		// whose object went earlier are null too, and are swept out with these.
		endings_[i].what = nullptr;
		if (auto* o = dynamic_cast<SceneObject*>(what))
			RemoveNow(*o);
		else if (auto* c = dynamic_cast<Component*>(what))
			RemoveNow(*c);
	}
	std::erase_if(endings_, [](auto& e) { return !e.what; });
	TidyRoots();
}

void World::RemoveNow(SceneObject& o) {
	if (o.ending_) return;
	// Stops a second removal from within a farewell, and keeps CollectActive from waking the
	// object again.
	o.ending_ = true;
	if (!o.isPrototype_) {
		o.activeSelf_ = false;
		ActiveChanged(o);
		ScratchList<Component*> all(*this);
		o.CollectInChildren(all.items, true);
		// All farewells run before anything is freed, so they can still read each other.
		for (Component* c : all.items)
			if (c->created_) c->OnDestroy();
	}
	if (!o.isPrototype_ || o.parent_) o.Detach();
	Free(o);
}

// Calls no hooks and leaves the parent's list alone: the farewells and the detaching must be done
// before.
void World::Free(SceneObject& o) {
	for (SceneObject* child : o.children_) Free(*child);
	for (Component* c : o.components_) Free(*c);
	objectCount_--;
	delete &o;
}

void World::RemoveNow(Component& c) {
	// The component goes together with its object, which is already on its way out.
	if (c.object->ending_) return;
	c.enabled_ = false;
	SwitchOff(c);
	if (c.created_) c.OnDestroy();
	SwitchOff(c); // whatever its farewell did, no list may keep it
	std::erase(c.object->components_, &c);
	Free(c);
}

void World::Free(Component& c) {
	if (c.typeSlot_ >= 0) {
		auto& same = byType_[size_t(c.Type().index)];
		// The last one fills the gap: when B leaves A, B, C, D, then D gets slot 1. This breaks
		// the order of making, which is why FindAll sorts by id.
		same[size_t(c.typeSlot_)] = same.back();
		same[size_t(c.typeSlot_)]->typeSlot_ = c.typeSlot_;
		same.pop_back();
	}
	delete &c;
}

size_t World::ObjectBytes() const { return heap_->BytesInUse(); }
void World::ReserveObjects() { heap_->Reserve(); }

void World::KeepAcrossScenes(SceneObject* object) { object->Root()->scene_ = -1; }

// Leaves out components of templates, whereas ObjectCount includes their objects.
size_t World::ComponentCount() const {
	size_t n = 0;
	for (auto& same : byType_) n += same.size();
	return n;
}

SceneObject* World::FindObject(std::string_view path) const {
	// "Common/CanvasTop" splits at 6. Without a slash the whole path is the name of a root.
	size_t slash = std::min(path.find('/'), path.size());
	for (SceneObject* o : Roots())
		if (o->name_ == path.substr(0, slash)) {
			if (slash == path.size()) return o;
			// If the rest isn't found here, another root of the same name may still have it.
			if (SceneObject* found = o->Find(path.substr(slash + 1))) return found;
		}
	return nullptr;
}
SceneObject* World::FindDeep(std::string_view name) const {
	// Goes through one root's tree after the other, so a deep match under an earlier root wins
	// over a later root of that name.
	for (SceneObject* o : Roots()) {
		if (o->name_ == name) return o;
		if (SceneObject* found = o->FindDeep(name)) return found;
	}
	return nullptr;
}

// ---- Layers

static constexpr const char* LayerFile = "settings/Layers";

namespace {
struct LayerTable {
	std::map<std::string, int> names; // with their numbers, 0 to 31
	std::map<std::string, std::vector<std::string>> apart; // whom a layer never meets; "*" is everybody
	FIELDS(names, apart)
};
} // namespace

void World::ReadLayers() {
	// Stands as it is when there is no file.
	LayerTable table{{{"Default", 0}}, {}};
	AssetFile file{*this, LayerFile, assets.FileOf(LayerFile)};
	if (!file.file.empty()) FromJsonText(table, file.Text(), file.file);
	layerNames_.assign(32, {});
	layerMeets_.assign(32, ~0u);
	for (auto& [name, number] : table.names) {
		// The map is sorted by name, so of two layers with the same number the alphabetically
		// first one keeps it.
		if (number < 0 || number > 31 || !layerNames_[size_t(number)].empty())
			file.Fault("names: " + name + ": the number is taken or not within 0 to 31");
		else
			layerNames_[size_t(number)] = name;
	}
	for (auto& [name, others] : table.apart) {
		// Needs the names from the loop above.
		int i = LayerNumber(name);
		if (i < 0) file.Fault("apart: there is no layer '" + name + "'");
		for (auto& other : others) {
			int j = LayerNumber(other);
			if (j < 0 && other != "*") file.Fault("apart: " + name + ": there is no layer '" + other + "'");
			// A named layer matches one k and "*" all 32; an unknown one has j at -1 and matches
			// none.
			for (int k = 0; i >= 0 && k < 32; k++) {
				if (k != j && other != "*") continue;
				// Cleared on both sides, so that meeting stays mutual: layers 3 and 5 lose bit 5
				// in entry 3 and bit 3 in entry 5. With "*" a layer no longer meets itself either.
				layerMeets_[size_t(i)] &= ~(1u << k);
				layerMeets_[size_t(k)] &= ~(1u << i);
			}
		}
	}
}
int World::LayerNumber(std::string_view name) const {
	for (int i = 0; i < 32; i++)
		if (!name.empty() && layerNames_[size_t(i)] == name) return i;
	assets.NoteUse(LayerFile);
	return -1;
}
uint32_t World::LayerBit(std::string_view name) const {
	int layer = LayerNumber(name);
	if (layer < 0) LogError("there is no layer '" + std::string(name) + "'");
	// An unknown name adds nothing to a LayerMask; layer 3 gives 8.
	return layer < 0 ? 0 : 1u << layer;
}
// The mask keeps the index within the table: 32 reads entry 0, and -1 reads entry 31.
const std::string& World::LayerName(int layer) const { return layerNames_[size_t(layer & 31)]; }
uint32_t World::LayerMeets(int layer) const { return layerMeets_[size_t(layer & 31)]; }
