#pragma once

struct SDL_SysWMmsg;
struct SDL_Window;

/// Under X a desktop switches between two layouts of one keyboard, German and French, without the message by which SDL learns of
/// another keyboard. From now on its SDL_SYSWMEVENTs tell of a switch,
void HearLayoutSwitches(SDL_Window* window);
/// and this has SDL look at the keys again when one does.
void FollowLayoutSwitch(const SDL_SysWMmsg& message);
