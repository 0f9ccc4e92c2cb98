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
	/// The same for what may fall in play, but not while the game isn't running.
	std::string SpentIn(const Progress& later) const;
	/// A run that has ended between the two counts once, and one that goes on not at all. Empty when it is so.
	std::string MiscountedRun(const Progress& later) const;

	Counts reached; // buildings, levels, records, skins, slimes: none of them ever falls
	Counts resources;
	Counts begun; // of the saved run, stage and waves
};
