#pragma once

struct SDL_SysWMmsg;
struct SDL_Window;

/// Under X a desktop switches between two layouts of one keyboard, German and French, without the message by which SDL learns of
/// another keyboard. Lets SDL_SYSWMEVENTs tell of such switches from now on.
void HearLayoutSwitches(SDL_Window* window);
/// Has SDL read the keys again when the message is of a switch.
void FollowLayoutSwitch(const SDL_SysWMmsg& message);
