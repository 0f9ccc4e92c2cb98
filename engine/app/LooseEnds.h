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
	/// A message for each, with the place that it was seen at first. What nothing binds may be bound by a file that isn't there.
	void Tell(bool isAllThere) const;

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
	struct Lack {
		std::string clips, word, what; // their file, what they call it, and what for
		auto operator<=>(const Lack&) const = default;
	};

	std::vector<Field> FieldsToLookAt(const std::string& file, const Component& first);
	void LookAtClips(const std::string& file, const Animator& animator);
	bool IsComplete(const std::string& file, const Figures& lacking) const;
	/// Other figures have it, so that it isn't the clips' mistake.
	bool IsUsual(const Lack& lack, const Figures& lacking) const;
	/// The file that takes such a part out of what it builds on, and on which most of those build that lack it.
	std::string TakerOf(const std::string& part, const Figures& lacking) const;
	std::string OriginOf(const std::string& word, std::string clips) const;

	std::map<std::tuple<const TypeInfo*, std::string, size_t>, Use> uses_;
	std::unordered_map<const TypeInfo*, std::vector<Field>> open_; // by class: what nothing has bound so far
	std::map<Lack, Figures> lacks_;
	std::map<std::string, std::set<std::string>> figures_; // by the file of the clips: all whom they move
	std::map<std::string, std::set<std::string>> users_; // by file: those that build on it
	std::map<std::string, std::string> bases_; // by file: on which it builds as a whole
};
