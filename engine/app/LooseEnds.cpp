/*
 * Collects over many calls of Look what is still open and turns it into messages at the end. A
 * field drops out as soon as one object has it bound, and what a clip lacks is filed under the
 * clips in which its word stands. NoteBase has to come before Look, because OriginOf follows the
 * bases while the objects are looked at. Tell comes last, when nothing more can be bound.
 */
#include "engine/app/LooseEnds.h"

#include <algorithm>
#include <memory>

#include "engine/anim/Animator.h"
#include "engine/core/Faults.h"

static std::string PlaceOf(const Component& c) { return c.object->Path() + ": " + c.Type().name; }

// A base in just one node counts for users_ but stays out of bases_, the chain that OriginOf
// walks.
void LooseEnds::NoteBase(const std::string& file, const std::string& base, bool asAWhole) {
	users_[base].insert(file);
	if (asAWhole) bases_[file] = base;
}

std::string LooseEnds::BaseOf(const std::string& path) const {
	auto base = bases_.find(CurrentAssets().FileOf(path));
	return base == bases_.end() ? "" : base->second;
}

void LooseEnds::Look(const std::string& file, const SceneObject& object) {
	for (const Component* c : object.Components()) {
		// The fields of a class are picked out at its first component; later ones go on with what
		// is left.
		auto [it, isNew] = open_.try_emplace(&c->Type());
		if (isNew) it->second = FieldsToLookAt(file, *c);
		std::erase_if(it->second, [c](const Field& f) {
			// Classes that share a Use share its mark: once another one has bound the field, it
			// leaves this list too.
			f.use->bound = f.use->bound || !f.info->type->isUnbound(f.info->In(static_cast<const void*>(c)));
			return f.use->bound;
		});
		if (auto* animator = dynamic_cast<const Animator*>(c)) LookAtClips(file, *animator);
		if (std::string flaw = c->Flaw(); !flaw.empty())
			LogFault({.file = file, .text = PlaceOf(*c) + ": " + flaw, .follows = true, .about = flaw});
	}
	for (const SceneObject* child : object.Children()) Look(file, *child);
}

std::vector<LooseEnds::Field> LooseEnds::FieldsToLookAt(const std::string& file, const Component& first) {
	const TypeInfo& type = first.Type();
	std::vector<Field> fields;
	// A freshly made component shows which fields start out unbound; one that is bound by itself
	// needs no file and is left out.
	std::unique_ptr<const Component> sample(type.make());
	for (const FieldInfo& f : type.fields()) {
		if (!f.type->isUnbound || !f.type->isUnbound(f.In(static_cast<const void*>(sample.get())))) continue;
		// What a base declares lies at the same offset in all that derive from it.
		Use fresh{false, f.type->remap != nullptr, file, PlaceOf(first)};
		// An entry that exists keeps the place seen first. Nodes of a std::map don't move, so the
		// pointer stays good while others are added.
		Use& use = uses_.try_emplace({type.line[1], f.name, f.offset}, fresh).first->second;
		fields.push_back({&f, &use});
	}
	return fields;
}

void LooseEnds::LookAtClips(const std::string& file, const Animator& animator) {
	for (auto& [word, what] : animator.Lacks())
		lacks_[{OriginOf(word, CurrentAssets().FileOf(animator.ControllerPath())), what}].try_emplace(file, PlaceOf(animator));
}
/// The file in which that word stands: these clips, or the ones on which they build.
std::string LooseEnds::OriginOf(const std::string& word, std::string clips) const {
	// The farthest base with the word wins: if A builds on B and B on C, a word in both B and C
	// belongs to C. Without a hit it stays with the clips themselves.
	std::string origin = clips;
	for (auto base = bases_.find(clips); base != bases_.end(); base = bases_.find(base->second)) {
		AssetFile file{*World::Current(), "", base->second};
		if (file.Text().find('"' + word + '"') != std::string::npos) origin = base->second;
	}
	return origin;
}

/// Something that builds on it adds what it lacks: it is only a base.
bool LooseEnds::IsComplete(const std::string& file, const Figures& lacking) const {
	auto users = users_.find(file);
	// One user that lacks nothing is enough; a file without users counts as a figure of its own.
	return users != users_.end() && !std::ranges::all_of(users->second, [&](auto& user) { return lacking.contains(user); });
}

void LooseEnds::Tell() const {
	for (auto& [field, use] : uses_) {
		std::string key = '"' + std::get<1>(field) + '"';
		if (use.bound || World::Current()->Get<Faults>().IsInABrokenFile(key)) continue;
		std::string hint = use.isReference ? "; if that is right, make it an Optional" : "";
		std::string text = use.place + ": no file binds '" + std::get<1>(field) + "'" + hint;
		LogFault({.file = use.file, .text = text, .follows = true});
	}
	for (auto& [what, figures] : lacks_) {
		std::vector<std::pair<std::string, std::string>>
		    places; // the nearest to the mistake first: others hold or build on that figure
		for (auto& figure : figures)
			if (!IsComplete(figure.first, figures)) places.emplace_back(figure);
		std::ranges::sort(places, {}, [](auto& figure) { return figure.first.size() + figure.second.size(); });
		for (auto& [file, place] : places) {
			std::string text = "needs " + what.second + ", which isn't there in " + CurrentAssets().NameOf(file) + ": " + place;
			LogFault({.file = what.first, .text = text, .follows = true, .with = file, .about = what.first + what.second});
		}
	}
}
