#pragma once
#include <vector>

struct SDL_Rect;
struct SDL_SysWMmsg;
struct SDL_Window;

// What SDL doesn't learn of a desktop that runs on X.

/// Such a desktop switches between two layouts of one keyboard, German and French, without the message by which SDL hears of
/// another keyboard. Lets SDL_SYSWMEVENTs tell of such switches from now on.
void HearLayoutSwitches(SDL_Window* window);
/// Has SDL read the keys again when the message is of a switch.
void FollowLayoutSwitch(const SDL_SysWMmsg& message);

/// The monitors that show something now, where SDL knows those of the program's start. Nothing when this is no X.
std::vector<SDL_Rect> MonitorsNow(SDL_Window* window);
