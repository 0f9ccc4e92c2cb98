#pragma once
#include <string>

#include "engine/core/Task.h"

class World;

/// Plays a written input script, then ends the program. One step a line, in the words of a player:
///
///	# comment
///	wait 2                          seconds
///	press Space                     a key; "press pad South" a pad's button
///	hold W                          until "release W"
///	stick Left 0,1                  of the pad, until the next such line
///	click Start                     a widget by its name, its path or the text on it; or a point: click 400,300
///	drag 200,150 to 400,150 0.5     from a widget or point to another, in seconds
///	expect Common/Panel             an active object
///	expect no Common/Panel
///	expect Player:Health.hp > 20    a field of a component; also = != <
///	expect text "Start"             something that can be read on the screen
///
/// Points are pixels from the lower left. A name with spaces stands in quotes. `click`, `drag` and `expect` wait
/// up to ten seconds for what they name; then the script has failed, with a message that says where and what was
/// there instead.
Task PlayScenario(World& world, std::string file);
