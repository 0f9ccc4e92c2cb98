#include "engine/app/LooseEnds.h"

#include <algorithm>
#include <memory>

#include "engine/anim/Animator.h"

static std::string PlaceOf(const std::string& file, const Component& c) {
	return file + ": " + c.object->Path() + ": " + c.Type().name;
}

void LooseEnds::Look(const std::string& file, const SceneObject& object) {
	for (const Component* c : object.Components()) {
		auto [it, isNew] = open_.try_emplace(&c->Type());
		if (isNew) it->second = FieldsToLookAt(c->Type(), PlaceOf(file, *c));
		std::erase_if(it->second, [c](const Field& f) {
			f.use->bound = f.use->bound || !f.info->type->isUnbound(f.info->In(static_cast<const void*>(c)));
			return f.use->bound;
		});
		if (auto* animator = dynamic_cast<const Animator*>(c)) LookAtClips(file, *animator);
	}
	for (const SceneObject* child : object.Children()) Look(file, *child);
}

std::vector<LooseEnds::Field> LooseEnds::FieldsToLookAt(const TypeInfo& type, const std::string& place) {
	std::vector<Field> fields;
	std::unique_ptr<const Component> fresh(type.make());
	for (const FieldInfo& f : type.fields()) {
		if (!f.type->isUnbound || !f.type->isUnbound(f.In(static_cast<const void*>(fresh.get())))) continue;
		// What a base declares lies at the same offset in all that derive from it.
		Use& use = uses_.try_emplace({type.line[1], f.name, f.offset}, Use{false, f.type->remap != nullptr, place}).first->second;
		fields.push_back({&f, &use});
	}
	return fields;
}

void LooseEnds::LookAtClips(const std::string& file, const Animator& animator) {
	for (const std::string& part : animator.Lacks())
		lacks_[{animator.ControllerPath(), part}].try_emplace(file, PlaceOf(file, animator));
}

/// Something that builds on it adds what it lacks: it is only a base.
bool LooseEnds::IsComplete(const std::string& file, const Figures& lacking) const {
	auto users = users_.find(file);
	return users != users_.end() && !std::ranges::all_of(users->second, [&](auto& user) { return lacking.contains(user); });
}

void LooseEnds::Tell() const {
	for (auto& [field, use] : uses_)
		if (!use.bound)
			LogError(use.place + ": no file binds '" + std::get<1>(field) + "'" +
			    (use.isReference ? "; if that is right, make it an Optional" : ""));
	for (auto& [what, figures] : lacks_) {
		std::string nearest; // to the mistake: other places hold or build on that figure
		for (auto& [file, place] : figures)
			if (!IsComplete(file, figures) && (nearest.empty() || place.size() < nearest.size())) nearest = place;
		if (!nearest.empty()) LogError(nearest + ": '" + what.first + "' needs " + what.second);
	}
}
