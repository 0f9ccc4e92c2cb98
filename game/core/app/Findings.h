#pragma once
#include <algorithm>
#include <set>

#include "engine/core/Faults.h"
#include "engine/core/Spelling.h"
#include "engine/core/World.h"
#include "game/actors/PlayerBase.h"
#include "game/actors/rules/RoleTypeSO.h"
#include "game/data/tables/StringTemplate.h"

/// The texts that the catalogues ask for: each is shown somewhere.
struct ShownTexts {
	std::set<std::string> keys, kinds; // "RoleName:Tank", "RoleName:"
	void Note(const std::string& kind, const std::string& name) {
		keys.insert(kind + name);
		kinds.insert(kind);
	}
};

/// Names what is wrong with one file.
struct Findings {
	const std::string& path;

	void Expect(bool right, const std::string& otherwise) const {
		if (!right) LogFault({.file = path, .text = otherwise, .follows = true});
	}
	/// Likewise, where whatever else is wrong with the file may come of it.
	void Need(bool right, const std::string& otherwise) const {
		if (!right) LogFault({.file = path, .text = otherwise, .breaks = true, .follows = true});
	}
	void Texts(std::initializer_list<const char*> categories, const std::string& name) const {
		std::string missing;
		std::set<std::string> names; // of other texts of such a kind
		for (std::string category : categories) {
			World::Current()->Get<ShownTexts>().Note(category, name);
			if (StringTemplate::Tem(category + name)) continue;
			if (World::Current()->Get<Faults>().IsInABrokenFile(category + name + " ")) continue;
			missing += (missing.empty() ? "there is no text '" : " and no text '") + category + name + "'";
			for (auto& row : StringTemplate::Dic())
				if (row->key.starts_with(category)) names.insert(row->key.substr(category.size()));
		}
		std::string text = missing + MeantInstead(name, {names.begin(), names.end()}), about = StringTemplate::Subject(name);
		if (!missing.empty()) LogFault({.file = path, .text = text, .follows = true, .about = about});
	}
	void File(const std::string& what, const std::string& file) const {
		if (CurrentAssets().Exists(file)) return;
		LogFault({.file = path, .text = "there is no " + what + " '" + file + "'", .follows = true, .about = file});
	}
	void Picture(const std::string& picture) const { File("picture", picture); }
	/// Each role can be played, and shown on a card.
	void Bodies(const std::vector<GameConstant::RoleType>& roles) const {
		for (auto role : roles) {
			File("body", PlayerBase::BodyPath(ToText(role)));
			Picture(RoleTypeSO::CardIconPath(role));
		}
	}
	/// Each member of an enumeration has one row.
	template <class Row, class E>
	void OneOfEach(const std::vector<Row>& rows, E Row::* key) const {
		for (E member : AllOf<E>())
			Expect(ToText(member) == "None" || std::ranges::count(rows, member, key) == 1,
			    ToText(member) + " needs exactly one entry");
	}
};
