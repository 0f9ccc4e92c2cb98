/*
 * Asks the X server behind an SDL window about keyboard layouts and monitors. HearLayoutSwitches
 * must run first, as it stores the event number by which FollowLayoutSwitch knows a switch.
 * Without X, the calls do nothing or return an empty list.
 */
#include "engine/render/XDesktop.h"

#include <SDL_events.h>

#define Screen XScreen // X has types of these names, too
#define Visual XVisual
#include <SDL_syswm.h>
#ifdef SDL_VIDEO_DRIVER_X11
#include <X11/XKBlib.h>
#include <X11/extensions/Xrandr.h>
#undef Screen
#undef Visual

// Stays 0 until the keyboard extension is found, and FollowLayoutSwitch ignores everything while
// it is.
static int keyboardEvent = 0; // X numbers the events of its extensions when they are first asked for

static Display* DisplayOf(SDL_Window* window) {
	SDL_SysWMinfo system;
	SDL_VERSION(&system.version)
	return SDL_GetWindowWMInfo(window, &system) && system.subsystem == SDL_SYSWM_X11 ? system.info.x11.display : nullptr;
}

void HearLayoutSwitches(SDL_Window* window) {
	Display* display = DisplayOf(window);
	if (!display || !XkbQueryExtension(display, nullptr, &keyboardEvent, nullptr, nullptr, nullptr)) return;
	// Of all changes in keyboard state, only those of the group, which is X's word for the active
	// layout, are reported.
	XkbSelectEventDetails(display, XkbUseCoreKbd, XkbStateNotify, XkbGroupStateMask, XkbGroupStateMask);
	SDL_EventState(SDL_SYSWMEVENT, SDL_ENABLE);
}

void FollowLayoutSwitch(const SDL_SysWMmsg& message) {
	const XEvent& event = message.msg.x11.event;
	if (message.subsystem != SDL_SYSWM_X11 || !keyboardEvent || event.type != keyboardEvent) return;
	// Puts a made-up message about a changed key mapping at the front of the queue, where SDL
	// finds it next and reloads its keys.
	XEvent asIfReplaced{};
	asIfReplaced.xmapping.type = MappingNotify;
	asIfReplaced.xmapping.display = event.xany.display;
	asIfReplaced.xmapping.request = MappingKeyboard;
	XPutBackEvent(event.xany.display, &asIfReplaced);
}

std::vector<SDL_Rect> MonitorsNow(SDL_Window* window) {
	std::vector<SDL_Rect> all;
	Display* display = DisplayOf(window);
	int count = 0, unused = 0;
	if (!display || !XRRQueryExtension(display, &unused, &unused)) return all;
	// With true, only active monitors are listed. The array belongs to Xrandr and is freed below
	// once copied.
	XRRMonitorInfo* monitors = XRRGetMonitors(display, DefaultRootWindow(display), true, &count);
	for (int i = 0; i < count; i++) all.push_back({monitors[i].x, monitors[i].y, monitors[i].width, monitors[i].height});
	if (monitors) XRRFreeMonitors(monitors);
	return all;
}
#else
void HearLayoutSwitches(SDL_Window*) {}
void FollowLayoutSwitch(const SDL_SysWMmsg&) {}
std::vector<SDL_Rect> MonitorsNow(SDL_Window*) { return {}; }
#endif
