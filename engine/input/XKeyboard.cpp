/*
 * Has the X server report changes of the keyboard group, and answers each with a made-up
 * MappingNotify, put back into the queue for SDL to find. HearLayoutSwitches comes first: it sets
 * keyboardEvent, and while that is 0 messages are ignored. Without X11 both functions do nothing.
 */
#include "engine/input/XKeyboard.h"

#include <SDL_events.h>

#define Screen XScreen // X has a type of that name, too
#include <SDL_syswm.h>
#ifdef SDL_VIDEO_DRIVER_X11
#include <X11/XKBlib.h>
#undef Screen

static int keyboardEvent = 0; // X numbers the events of its extensions when they are first asked for

void HearLayoutSwitches(SDL_Window* window) {
	SDL_SysWMinfo system;
	SDL_VERSION(&system.version)
	if (!SDL_GetWindowWMInfo(window, &system) || system.subsystem != SDL_SYSWM_X11) return;
	Display* display = system.info.x11.display;
	if (!XkbQueryExtension(display, nullptr, &keyboardEvent, nullptr, nullptr, nullptr)) return;
	XkbSelectEventDetails(display, XkbUseCoreKbd, XkbStateNotify, XkbGroupStateMask, XkbGroupStateMask);
	// SDL keeps these events to itself unless they are switched on.
	SDL_EventState(SDL_SYSWMEVENT, SDL_ENABLE);
}

void FollowLayoutSwitch(const SDL_SysWMmsg& message) {
	const XEvent& event = message.msg.x11.event;
	if (message.subsystem != SDL_SYSWM_X11 || !keyboardEvent || event.type != keyboardEvent) return;
	XEvent asIfReplaced{};
	asIfReplaced.xmapping.type = MappingNotify;
	asIfReplaced.xmapping.display = event.xany.display;
	asIfReplaced.xmapping.request = MappingKeyboard;
	XPutBackEvent(event.xany.display, &asIfReplaced);
}
#else
void HearLayoutSwitches(SDL_Window*) {}
void FollowLayoutSwitch(const SDL_SysWMmsg&) {}
#endif
