#pragma once
#include <string>

/// What the player has to know about his save, for who tells him.
namespace GamePlayerPrefs {

enum class Trouble {
	None,
	NotSaved, // the disk doesn't take it; the game keeps trying
	OutOfReach, // the disk doesn't give it; the game holds what the start before found, and saves nothing
	Damaged, // its file is kept; the game goes on from what the start before found, if that is there
	FoundAgain, // one that was out of reach at an earlier start
};
/// Each is told once; a failure again after a write that succeeded.
Trouble TakeTrouble();
/// Where the save lies, as people write it: "~/.local/share/slime".
std::string SavesFolder();

/// Out of reach: saves from now on. The file is kept, and offered when a start can read it.
void GoOnWithoutFile();
/// Found again: the next start goes on from that save, and this one saves nothing more. False when it can't be had.
bool TakeFoundSave();
/// How long it was played, s.
int FoundPlayTime();

} // namespace GamePlayerPrefs
