/*
 * Turns JSON into trees of objects for templates and scenes, and copies such trees for instances.
 * TreeBuilder walks the nodes, starting from a TreeCopier's copy where a node names a template,
 * which may load further files. Both work in two passes: references are noted while objects are
 * made and filled in by FixReferences once the tree is complete, since they may point to something
 * that comes later. Instances and loaded scenes are woken last; templates and scenes that are only
 * checked are not woken here.
 */
#include <algorithm>
#include <nlohmann/json.hpp>
#include <set>
#include <unordered_map>

#include "engine/core/Faults.h"
#include "engine/core/ScratchList.h"
#include "engine/core/Spelling.h"

// How trees of objects are built from files and copied. A node in data:
//
//	{"from": "Prefabs/Crate", "layer": "Enemy", "position": [0, 1, 0],
//	 "BoxCollider": {"size": [1, 1, 1]},
//	 "children": {"Lid": {"position": [0, 0.5, 0]}}}
//
// Lower-case keys set the object itself, the others name component classes. With "from" the node begins as
// a copy of that template, and what follows changes it: null takes an inherited component or child away.

/// Copies a tree with its set-up, and turns references inside the tree into references inside the copy.
class TreeCopier : public CloneMap {
public:
	TreeCopier(World& world, bool prototype) : world_(world), prototype_(prototype), copies_(world), remaps_(world) {}

	// Works down the tree and enters each object and component beside its copy in copies_. Until
	// FixReferences has run, the copied references are not yet turned to the copy.
	SceneObject* Copy(const SceneObject& from, SceneObject* parent) {
		SceneObject* to = world_.NewObject(from.name_, parent, prototype_);
		to->layer_ = from.layer_;
		to->activeSelf_ = from.activeSelf_;
		to->localPosition_ = from.localPosition_;
		to->localRotation_ = from.localRotation_;
		to->localScale_ = from.localScale_;
		// The place was written past the setters, so the cached matrix has to be marked by hand.
		to->matrixFresh_ = false;
		copies_.items.emplace_back(&from, to);
		to->components_.reserve(from.components_.size());
		for (const Component* c : from.components_) CopyComponent(*c, *to);
		to->children_.reserve(from.children_.size());
		// When the copy is placed inside its own original, it is by now among the children met
		// here. Without skipping it, the copying would go on without end.
		for (const SceneObject* child : from.children_)
			if (!child->ending_ && child != copies_.items.front().second) Copy(*child, to);
		return to;
	}
	void FixReferences() {
		for (auto& [type, object] : remaps_.items) type->remap(object, *this);
	}
	// Null means that the original lies outside the copied tree. From 32 entries on, a map is
	// filled at the first question and not extended later, so questions may come only after all
	// copying is done.
	Object* CopyOf(const Object* original) const override {
		if (copies_.items.size() < 32) {
			for (auto& c : copies_.items)
				if (c.first == original) return c.second;
			return nullptr;
		}
		if (map_.empty()) map_.insert(copies_.items.begin(), copies_.items.end());
		auto it = map_.find(original);
		return it == map_.end() ? nullptr : it->second;
	}

private:
	void CopyComponent(const Component& from, SceneObject& object) {
		const TypeInfo& type = from.Type();
		Component* to = world_.NewComponent(object, type);
		to->enabled_ = from.enabled_;
		copies_.items.emplace_back(&from, to);
		for (const FieldInfo& f : type.fields()) {
			f.type->copy(f.In(static_cast<void*>(to)), f.In(static_cast<const void*>(&from)));
			// These are addresses inside the new component, so it has to stay where it is until
			// FixReferences.
			if (f.type->remap) remaps_.items.emplace_back(f.type, f.In(static_cast<void*>(to)));
		}
	}

	World& world_;
	bool prototype_;
	ScratchList<std::pair<const Object*, Object*>> copies_;
	ScratchList<std::pair<const ValueType*, void*>> remaps_;
	mutable std::unordered_map<const Object*, Object*> map_;
};

/// Reads the objects of one file.
class TreeBuilder : public Loading {
public:
	TreeBuilder(World& world, std::string file, bool prototype)
	    : Loading(std::move(file)), world_(world), prototype_(prototype) {}

	SceneObject* Build(const Json& j, const std::string& name, SceneObject* parent) {
		SceneObject* o = nullptr;
		// Children nest Build calls, and each may change another template. The outer name is put
		// back so that CheckSpelling names the right one.
		std::string outerBase = base_;
		if (auto from = j.find("from"); from != j.end()) {
			if (auto* base = Base(*from)) {
				base_ = from->get<std::string>();
				TreeCopier copier(world_, prototype_);
				o = copier.Copy(*base->Original(), parent);
				copier.FixReferences();
				o->name_ = name;
			}
		}
		// Also reached when the template is missing or can't be used: the rest of the node is then
		// read into a bare object, and its own faults are told as well.
		if (!o) o = world_.NewObject(name, parent, prototype_);
		Change(*o, j);
		base_ = std::move(outerBase);
		return o;
	}

	void Children(const Json& j, SceneObject* parent, std::vector<SceneObject*>* tops = nullptr) {
		if (!j.is_object()) return Fault("expected objects by name");
		for (auto& [key, node] : j.items()) {
			if (key == "//") continue;
			Place place(*this, key);
			if (!parent && key == "children") {
				Fault("the objects of a scene stand at its top, without \"children\"");
				continue;
			}
			std::string name = key.substr(0, key.find('#')); // "Tree#2" is another "Tree"
			// A key with a mark always makes a new child: "Tree#2" differs from its name "Tree",
			// so nothing is looked up. As Find takes a path, the key "Body/Lid" reaches the Lid of
			// an inherited Body.
			SceneObject* there = parent && name == key ? parent->Find(name) : nullptr;
			if (node.is_null()) {
				if (there)
					world_.RemoveNow(*there);
				else
					Misfit("there is no such child to take away");
			} else if (!node.is_object()) {
				Fault("expected an object");
			} else if (there && !node.contains("from")) {
				Change(*there, node);
			} else {
				// Only a plain name can be a slip for an inherited child; a mark or a "from" shows
				// that a new one is wanted.
				if (parent && name == key && !node.contains("from")) CheckSpelling(name, j, *parent);
				SceneObject* made = Build(node, name, parent);
				if (tops) tops->push_back(made);
			}
		}
	}

	void Find(const std::string& path, std::function<bool(Object*)> accept) override {
		// The target may not have been read yet, so the request is kept with the object and
		// component it came from, and with its place for a later message.
		wanted_.push_back({object_, component_, path, std::string(PlaceText()), std::move(accept)});
	}
	/// Fills in all references, once everything is there.
	void FixReferences(SceneObject* top, const std::vector<SceneObject*>& tops) {
		for (Wanted& w : wanted_) {
			Place place(*this, w.place);
			// What follows a colon names an operation: "Lid:Open" looks for the object "Lid" and
			// leaves "Open" to the field's test.
			std::string path = w.path.substr(0, w.path.find(':'));
			// A template has one top, and plain paths start below it. A scene has none, so there
			// the first name of a path is that of one of its top objects.
			SceneObject* o = nullptr;
			if (path == ".")
				o = w.from;
			else if (path == "/")
				o = top;
			else if (path.starts_with("./"))
				o = w.from->Find(std::string_view(path).substr(2));
			else if (top)
				o = top->Find(path);
			else
				o = FromTops(tops, path);
			if (!o || !Accepts(*o, w.accept)) {
				// The last word of the place is taken as the field's name. ReportUnbound looks it
				// up here and doesn't complain of the same field twice.
				told_.insert({w.component, w.place.substr(w.place.rfind(' ') + 1)});
				// Without a colon the start is held to the end of the text: "Lid" gives min(4, 3)
				// = 3 and so an empty call, while "Lid:Open" starts at 4.
				std::string call = w.path.substr(std::min(path.size() + 1, w.path.size()));
				std::string lacks =
				    call.empty() ? "is of this field's class" : "has the operation " + call + (o ? MeantOperation(call, *o) : "");
				Misfit(o ? "nothing on '" + path + "' " + lacks
				         : "refers to nothing: '" + w.path + "'" + MeantChild(path, top ? std::vector{top} : tops));
			}
		}
		// Must come after the loop: before it, fields whose references are still waiting would
		// count as unbound.
		for (SceneObject* o : top ? std::vector{top} : tops) LeaveOutUnbound(*o);
	}

private:
	struct Wanted {
		SceneObject* from;
		const Component* component;
		std::string path, place;
		std::function<bool(Object*)> accept;
	};

	/// What a node is built on; null, with one message, when that can't be.
	Template* Base(const Json& from) {
		std::string path = from.is_string() ? from.get<std::string>() : "";
		// Templates load those they build on. If A builds on B and B on A, this is reached again
		// while A is still being loaded, and the circle is told as a fault.
		if (!world_.assets.Exists(path))
			Report({.text = "there is no " + from.dump() + " to build on" + world_.assets.MeantPath(path),
			    .breaks = true,
			    .about = path});
		else if (world_.assets.IsBeingLoaded(path))
			Fault("includes itself, by way of " + from.dump());
		else
			return world_.assets.Load<Template>(path); // which tells its own faults
		return nullptr;
	}

	/// A new child that is called nearly like one of the template was meant to change that one.
	void CheckSpelling(const std::string& name, const Json& stated, const SceneObject& parent) {
		// With "Lid" in the template, a new "Lib" is reported. Children that the same node states
		// are passed over, so "Leg1" and "Leg2" side by side don't accuse each other.
		for (const SceneObject* child : parent.Children())
			if (IsMisspelt(name, child->Name()) && !stated.contains(child->Name()))
				return Report({.text = "there is no such child in '" + base_ + "'; did you mean '" + child->Name() +
				        "'? A new one may be called '" + name + "#1'",
				    .breaks = true,
				    .about = name + " " + child->Name()});
	}
	/// For a path that leads nowhere: a child at any depth whose name is like its last one.
	static std::string MeantChild(const std::string& path, const std::vector<SceneObject*>& tops) {
		// The set drops names that occur more than once, so none is suggested twice.
		std::set<std::string> names;
		auto add = [&](auto& self, const SceneObject& o) -> void {
			names.insert(o.Name());
			for (const SceneObject* child : o.Children()) self(self, *child);
		};
		for (const SceneObject* top : tops) add(add, *top);
		return MeantInstead(path.substr(path.rfind('/') + 1), {names.begin(), names.end()});
	}
	static std::string MeantOperation(const std::string& name, const SceneObject& object) {
		std::set<std::string> names;
		for (const Component* c : object.Components())
			for (auto& operation : c->Type().operations) names.insert(operation.name);
		return MeantInstead(name.substr(name.find('.') + 1), {names.begin(), names.end()});
	}

	void LeaveOutUnbound(SceneObject& o) {
		Place place(*this, o.Name());
		// Goes through a copy of the list, because RemoveNow takes components away during the
		// loop.
		for (Component* c : std::vector(o.components_))
			if (ReportUnbound(*c)) world_.RemoveNow(*c);
		for (SceneObject* child : o.children_) LeaveOutUnbound(*child);
	}
	bool ReportUnbound(const Component& c) {
		bool any = false;
		for (const FieldInfo& f : c.Type().fields()) {
			if (!f.type->isNeeded || !f.type->isUnbound(f.In(static_cast<const void*>(&c)))) continue;
			if (!told_.contains({&c, f.name}))
				Misfit(std::string(c.Type().name) + " needs an object for its field '" + f.name + "'");
			// Counts even when the message was left out, so the component is removed either way.
			any = true;
		}
		return any;
	}

	static std::vector<std::string> ClassNames() {
		std::vector<std::string> names;
		for (const TypeInfo* type : AllTypes()) names.push_back(type->name);
		return names;
	}

	// The object itself is offered first, then its components in order, and the first one accepted
	// ends the search. Nothing else is done with the find, so accept has to fill in the field as
	// well as judge.
	static bool Accepts(SceneObject& o, const std::function<bool(Object*)>& accept) {
		if (accept(&o)) return true;
		return std::any_of(o.Components().begin(), o.Components().end(), [&](Component* c) { return accept(c); });
	}
	static SceneObject* FromTops(const std::vector<SceneObject*>& tops, std::string_view path) {
		size_t slash = std::min(path.find('/'), path.size());
		// Several tops may share a name; if the path leads nowhere below one, the next is tried.
		for (SceneObject* t : tops)
			if (t->Name() == path.substr(0, slash)) {
				SceneObject* o = slash == path.size() ? t : t->Find(path.substr(slash + 1));
				if (o) return o;
			}
		return nullptr;
	}

	void Change(SceneObject& o, const Json& j) {
		SceneObject* outer = std::exchange(object_, &o);
		for (auto& [key, value] : j.items()) {
			if (key == "from" || key == "children" || key == "//") continue;
			Place place(*this, key);
			if (key[0] >= 'A' && key[0] <= 'Z')
				ReadComponent(o, key, value);
			else
				ReadSetting(o, key, value);
		}
		// Children come last because "layer" is handed down to all that are there. A child with a
		// layer of its own then overrides what it got from above.
		if (auto children = j.find("children"); children != j.end()) Children(*children, &o);
		object_ = outer;
	}

	void ReadSetting(SceneObject& o, const std::string& key, const Json& value) {
		if (key == "position") {
			Value<Vec3>::Read(o.localPosition_, value, *this);
		} else if (key == "rotation") {
			Value<Quat>::Read(o.localRotation_, value, *this);
		} else if (key == "scale") {
			Value<Vec3>::Read(o.localScale_, value, *this);
		} else if (key == "active") {
			Value<bool>::Read(o.activeSelf_, value, *this);
		} else if (key == "name") {
			Value<std::string>::Read(o.name_, value, *this);
		} else if (key == "layer") {
			std::string layer;
			Value<std::string>::Read(layer, value, *this);
			int n = world_.LayerNumber(layer);
			if (n < 0) return Misfit("there is no layer '" + layer + "'");
			o.SetLayer(n, true);
		} else {
			Fault("an object has no such setting; there are position, rotation, scale, active, name, layer, from, children");
		}
		// Position, rotation and scale were read straight into the fields, so the cached matrices
		// below must be marked here.
		o.PlaceChanged();
	}

	void ReadComponent(SceneObject& o, const std::string& key, const Json& value) {
		size_t mark = key.find('#'); // "BoxCollider#2" is the second one
		// "BoxCollider#2" gives 2; no mark, a zero or something that is no number gives 1.
		int number = mark == key.npos ? 1 : std::max(1, std::atoi(key.c_str() + mark + 1));
		const TypeInfo* type = FindType(std::string_view(key).substr(0, mark));
		if (!type) {
			std::string meant = MeantInstead(key, ClassNames());
			return Fault("there is no such component class" + (meant.empty() ? "; child objects stand in \"children\"" : meant));
		}
		if (!type->make) return Fault("this class is only a base");
		Component* c = nullptr;
		// Counts down over components of exactly this class. With one BoxCollider there, "#2" goes
		// from 2 to 1 and finds none, so a second is added below.
		for (Component* there : o.components_)
			if (&there->Type() == type && --number == 0) c = there;
		if (value.is_null()) return c ? world_.RemoveNow(*c) : Misfit("there is no such component to take away");
		if (!c) c = world_.NewComponent(o, *type);
		Json fields = value;
		// "enabled" is the component's own switch unless the class has a field of that name. It is
		// taken out of the copied JSON so that ReadFields doesn't meet a key the class lacks.
		if (fields.is_object() && fields.contains("enabled") && !FindField(type->fields(), "enabled")) {
			Value<bool>::Read(c->enabled_, fields["enabled"], *this);
			fields.erase("enabled");
		}
		// Set before the fields are read, because Find notes it with each reference they ask for.
		component_ = c;
		ReadFields(type->fields(), static_cast<void*>(c), fields, *this);
	}

	World& world_;
	bool prototype_;
	SceneObject* object_ = nullptr;
	std::string base_; // the template that is being changed
	const Component* component_ = nullptr;
	std::vector<Wanted> wanted_;
	std::set<std::pair<const Component*, std::string>> told_; // the fields whose references lead nowhere
};

Template::~Template() {
	// The original belongs to the world, so a template has to be destroyed before its world is.
	if (original_) original_->world->RemoveNow(*original_);
}
std::unique_ptr<Template> Template::LoadFile(AssetFile& file) {
	auto made = std::make_unique<Template>();
	std::string name = file.path.substr(file.path.rfind('/') + 1);
	JsonOf::Parse(file.Text(), file.file, [&](const Json& j) {
		if (!j.is_object()) return file.Fault("expected an object");
		TreeBuilder builder(file.world, file.file, true);
		made->original_ = builder.Build(j, name, nullptr);
		builder.FixReferences(made->original_, {});
	});
	// Null only when nothing was built; a tree with reported faults is still handed out.
	return made->original_ ? std::move(made) : nullptr;
}

SceneObject* World::Instantiate(std::string_view path, const Placement& where) {
	auto* t = assets.Load<Template>(path);
	return t ? Instantiate(*t->Original(), where) : nullptr;
}
SceneObject* World::Instantiate(const Template& from, const Placement& where) { return Instantiate(*from.Original(), where); }

SceneObject* World::Instantiate(const SceneObject& original, const Placement& where) {
	TreeCopier copier(*this, false);
	SceneObject* o = copier.Copy(original, where.parent);
	copier.FixReferences();
	// The pose is one in the world, even under a parent. Without it the copy keeps the original's
	// local place.
	if (where.pose) o->SetPose(*where.pose);
	o->PlaceChanged();
	if (!where.inactive) {
		Wake({o});
		return o;
	}
	std::vector<Component*> made; // creation finds it active, then it is switched off
	// SetActive(false) below needs this too: it returns at once when the switch is already off.
	o->activeSelf_ = true;
	CollectActive(*o, true, made);
	CreateAll(made);
	o->SetActive(false);
	return o;
}

// ---- Scenes

void World::LoadScene(std::string name, bool onTop, std::function<void(bool)> done) {
	// Only queued, so a component may ask for another scene without its own being torn down during
	// the call.
	sceneLoads_.push_back({std::move(name), onTop, std::move(done), time.frame});
}
bool World::IsSceneLoaded(std::string_view name) const {
	return std::any_of(scenes_.begin(), scenes_.end(), [&](auto& s) { return s.name == name; });
}
void World::UnloadScene(std::string_view name) {
	// Of a scene loaded more than once, only the latest goes. Each load has its own number, by
	// which its objects are told from those of the others.
	for (size_t i = scenes_.size(); i-- > 0;)
		if (scenes_[i].name == name) {
			int number = scenes_[i].number;
			scenes_.erase(scenes_.begin() + long(i));
			for (SceneObject* o : Roots())
				if (o->scene_ == number) Destroy(o);
			return;
		}
}

void World::RunSceneLoads() {
	// Takes only the loads that were waiting at the start; those asked for meanwhile stay for the
	// next call. Each leaves the queue before it is run, as callbacks may add to it.
	for (size_t turn = sceneLoads_.size(); turn-- > 0;) {
		SceneLoad load = std::move(sceneLoads_.front());
		sceneLoads_.erase(sceneLoads_.begin());
		AssetFile source{*this, load.name, assets.FileOf("scenes/" + load.name)};
		if (source.file.empty()) LogError("there is no scene '" + load.name + "'");
		bool there = false;
		auto build = [&](const Json& j) {
			if (!j.is_object()) return source.Fault("expected objects by name");
			there = true;
			int number = ++lastScene_;
			// Comes after the check above, so a file that doesn't hold objects by name leaves the
			// present scenes standing.
			if (!load.onTop) LeaveScenes();
			if (!load.onTop) activeScene_ = load.name, currentScene_ = number;
			scenes_.push_back({load.name, number});
			TreeBuilder builder(*this, source.file, false);
			std::vector<SceneObject*> tops;
			builder.Children(j, nullptr, &tops);
			builder.FixReferences(nullptr, tops);
			// The tops are enough: SetParent and UnloadScene go by the number of the root.
			for (SceneObject* o : tops) o->scene_ = number;
			Wake(tops);
		};
		if (!source.file.empty()) JsonOf::Parse(source.Text(), source.file, build);
		// Told of failure as well; true means that the scene was built, even if some of its parts
		// had faults.
		if (load.done) load.done(there);
	}
}

/// Ends everything that doesn't outlive its scene.
void World::LeaveScenes() {
	constexpr int Rounds = 4; // farewells may make new objects, and theirs again
	for (int round = 0; round < Rounds; round++) {
		for (SceneObject* o : Roots())
			if (o->scene_ >= 0) Destroy(o);
		// Removes them within the round, so that the next one finds what the farewells have made.
		// The fixed number of rounds ends this even if new objects keep coming.
		RunRemovals();
	}
	scenes_.clear();
}

void World::CheckScene(std::string_view name, const std::function<void(const SceneObject&)>& look) {
	AssetFile source{*this, std::string(name), assets.FileOf("scenes/" + std::string(name))};
	JsonOf::Parse(source.Text(), source.file, [&](const Json& j) {
		// Built as prototypes and neither woken nor entered in scenes_. The objects are removed
		// right after the look, so it must not keep them.
		TreeBuilder builder(*this, source.file, true);
		std::vector<SceneObject*> tops;
		builder.Children(j, nullptr, &tops);
		builder.FixReferences(nullptr, tops);
		for (SceneObject* o : tops) look(*o);
		for (SceneObject* o : tops) RemoveNow(*o);
	});
}

void Value<LayerSet>::Read(LayerSet& v, const Json& j, Loading& in) {
	v.bits = j == "*" ? ~0u : 0;
	if (v.bits) return;
	// A single name is read as a list of one. Layers 0 and 3 give 1 + 8 = 9; an unknown name is
	// reported and the rest still count. Numbers must stay below 32, the width of the set.
	for (auto& name : j.is_string() ? Json::array({j}) : j) {
		int n = name.is_string() ? World::Current()->LayerNumber(name.get<std::string>()) : -1;
		if (n < 0)
			in.Misfit("there is no layer " + name.dump());
		else
			v.bits |= 1u << n;
	}
}
void Value<LayerSet>::Write(const LayerSet& v, Json& j) {
	j = Json::array();
	for (int i = 0; i < 32; i++)
		if (const std::string& name = World::Current()->LayerName(i); v.Has(i) && !name.empty()) j.push_back(name);
	// Replaces the list, which leaves out layers without a name, so that a full set is read back
	// as full.
	if (v.bits == ~0u) j = "*";
}
