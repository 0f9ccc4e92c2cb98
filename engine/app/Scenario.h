#pragma once
#include <optional>
#include <string>
#include <vector>

#include "engine/core/World.h"

/// A written input script: one step a line, in the words of a player. Those in tests/scenarios/ run with the tests.
///
/// How the program starts; these stand at the top or right after `restart`, and the command line wins over them:
///
///	scene Title                     further down it loads that scene
///	size 2340x1080                  further down it resizes the screen
///	language zh_CN                  of the device
///	seed 7
///	developer
///
/// What the player does. A PLACE is a widget (its name, its path or the text on it), pixels from the lower left
/// as 400,300, or parts of the screen as 50%,25%:
///
///	wait 2                          seconds
///	press Space                     a key; "press pad South" a pad's button
///	hold W                          until "release W"
///	stick Left 0,1                  of the pad, until the next such line
///	type "Anna"
///	click PLACE                     with the mouse; "tap PLACE" with a finger
///	drag PLACE to PLACE 0.5         with the mouse, in seconds; "swipe" with a finger
///	mouse down PLACE                then "mouse move PLACE 0.5" and "mouse up"; "wheel -3" turns it
///	finger 2 down PLACE             then "finger 2 move PLACE 0.5" and "finger 2 up"
///	plug pad                        or with a layout, "plug pad DualShockGamepad"; "unplug pad"
///	focus lost                      the world stands still until "focus gained"
///	background 60                   the program is put aside for some seconds and comes back
///	restart                         ends it and starts it again with the same saves; "restart 3600" an hour later
///
/// What must be so:
///
///	expect Common/Panel             an active object; "expect no Common/Panel"
///	expect text "Start"             something that can be read on the screen; "expect no text ..."
///	expect scene Title
///	expect selected Start           the widget on which pad and keys are
///	expect Player:Health.hp > 20    one of its FIELDS (a Ref always reads null); also = != < <= >=
///	expect Player:position.x > 3    its place in the world
///	remember                        notes how many objects, routines and tweens there are, and the memory in use
///	expect remembered 20            no more than then, and at most 20 KB more memory (64 when it doesn't say)
///
/// The rest:
///
///	# comment
///	repeat 3                        the lines up to its "end"
///	call Door:Open(2)               an operation, as data would
///	shot hit-%.png                  a picture; % counts 01, 02... Relative names go into the folder of --shots
///	patience 60                     seconds from here on
///
/// A name with spaces stands in quotes. Steps wait up to ten seconds (the patience) for what they name; then the
/// script has failed, with a message that says where and what was there instead.
class Scenario {
public:
	/// A file that is missing, a step that isn't whole and a loop that doesn't close are reported at the first Play.
	Scenario(std::string file, std::string shotFolder);

	/// Takes the lines that say how the program starts, before each start.
	void ReadStart(World::Options& options, std::string& scene);
	/// Plays on from where the script stands, then ends the program: at the end, at a failure or for a restart.
	Task Play(World& world);
	/// Whether the next step is a restart; it is taken then. The game may have ended by itself just before.
	bool TakeRestart();
	/// At its last step, or at one that failed.
	bool HasEnded() const { return next_ >= lines_.size(); }
	/// Seconds in which the program didn't run.
	double TimeAway() const { return away_; }

private:
	friend class ScenarioStep;
	struct Line {
		int number;
		std::vector<std::string> words;
	};
	struct Loop {
		size_t first; // line
		int left;
	};
	struct Census {
		size_t objects, components, routines, tweens, memory;
	};

	std::string file_, shotFolder_, fault_;
	std::vector<Line> lines_;
	size_t next_ = 0;
	std::vector<Loop> loops_;
	std::optional<Census> remembered_;
	double patience_ = 10; // s
	double away_ = 0; // s
	int shots_ = 0;
};

/// "1280x720"
std::optional<Int2> ReadScreenSize(const std::string& text);
