#pragma once
#include <map>
#include <string>

/// What the player has at one moment, by name.
struct Progress {
	using Counts = std::map<std::string, int>;

	/// That of the running game.
	static Progress Now();
	/// The first thing reached of which `later` has less; empty when there is none.
	std::string LostIn(const Progress& later) const;
	/// The same for resources.
	std::string SpentIn(const Progress& later) const;

	Counts reached; // buildings, levels, records, skins: none of them ever falls
	Counts resources;
};
