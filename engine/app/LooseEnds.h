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
	/// A file builds on another one, as a whole or in one of its nodes.
	void NoteBase(const std::string& file, const std::string& base, bool asAWhole);
	/// The file on which that asset builds as a whole; empty for none.
	std::string BaseOf(const std::string& path) const;
	/// Names the flaws of its components at once.
	void Look(const std::string& file, const SceneObject& object);
	/// A message for each, with the place that it was seen at first.
	void Tell() const;

private:
	/// One field of a class and of all that derive from it.
	struct Use {
		bool bound = false;
		bool isReference = false; // to an object or a component, not to an asset
		std::string file, place;
	};
	struct Field {
		const FieldInfo* info;
		Use* use;
	};
	using Figures = std::map<std::string, std::string>; // by file: the place of its first

	std::vector<Field> FieldsToLookAt(const std::string& file, const Component& first);
	void LookAtClips(const std::string& file, const Animator& animator);
	bool IsComplete(const std::string& file, const Figures& lacking) const;
	std::string OriginOf(const std::string& word, std::string clips) const;

	std::map<std::tuple<const TypeInfo*, std::string, size_t>, Use> uses_;
	std::unordered_map<const TypeInfo*, std::vector<Field>> open_; // by class: what nothing has bound so far
	std::map<std::pair<std::string, std::string>, Figures> lacks_; // by the file of the clips and what they need
	std::map<std::string, std::set<std::string>> users_; // by file: those that build on it
	std::map<std::string, std::string> bases_; // by file: on which it builds as a whole
};
