#pragma once
#include <map>
#include <set>
#include <string>
#include <unordered_map>
#include <vector>

#include "engine/core/Component.h"

class Animator;

/// What no single file tells, so that `--check` looks through all objects of the content first: references that nothing
/// binds, and clips whose figures lack what they move.
class LooseEnds {
public:
	/// A file of objects builds on another one.
	void NoteBase(const std::string& file, const std::string& base) { users_[base].insert(file); }
	void Look(const std::string& file, const SceneObject& object);
	/// A message for each, with the place that it was seen at first.
	void Tell() const;

private:
	/// One field of a class and of all that derive from it.
	struct Use {
		bool bound = false;
		bool isReference = false; // to an object or a component, not to an asset
		std::string place;
	};
	struct Field {
		const FieldInfo* info;
		Use* use;
	};
	using Figures = std::map<std::string, std::string>; // by file: the place of its first

	std::vector<Field> FieldsToLookAt(const TypeInfo& type, const std::string& place);
	void LookAtClips(const std::string& file, const Animator& animator);
	bool IsComplete(const std::string& file, const Figures& lacking) const;

	std::map<std::tuple<const TypeInfo*, std::string, size_t>, Use> uses_;
	std::unordered_map<const TypeInfo*, std::vector<Field>> open_; // by class: what nothing has bound so far
	std::map<std::pair<std::string, std::string>, Figures> lacks_; // by clips and part
	std::map<std::string, std::set<std::string>> users_;
};
