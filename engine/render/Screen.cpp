#include "engine/render/Screen.h"

#include <SDL.h>
#include <stb_image.h>
#include <stb_image_write.h>

#include <algorithm>
#include <filesystem>
#include <thread>

#include "engine/core/Preferences.h"
#include "engine/render/Gpu.h"
#include "engine/render/Renderer.h"
#include "engine/render/XDesktop.h"

// Where the player has last put the window, and how: "399,388 1280x720".
static constexpr const char *DisplayKey = "Display", *SpotKey = "Window", *SpotFormat = "%d,%d %dx%d";
static constexpr Int2 LargestNoted{7680, 4320};
static constexpr Int2 SmallestWindow{640, 360}; // in SDL's units: what can still be read
static constexpr double MonitorLooks = 1; // s between two looks at which monitors there are
static constexpr double RestingTime = 0.3; // s without a change, after which a window is as the player wants it

Screen::Screen(World& world) : world_(world), size_(world.options.screen), headless_(world.options.headless) {}

Screen::~Screen() {
	life_ = nullptr;
	if (context_) SDL_GL_DeleteContext(context_);
	context_ = nullptr;
	if (window_) SDL_DestroyWindow(window_);
}

bool Screen::Open() {
	if (context_) return true;
	if (failed_ || !world_.options.picture) return false;
	if (headless_) {
		SDL_SetHint(SDL_HINT_VIDEODRIVER, "offscreen");
		SDL_SetHint(SDL_HINT_NO_SIGNAL_HANDLERS, "1"); // it would keep Ctrl-C for an event that nobody reads
	}
	// SDL and the driver stay loaded: the next world opens its screen faster, and drivers bear no unloading.
	Int2 place(SDL_WINDOWPOS_CENTERED);
	bool isAsBefore = false, there = SDL_WasInit(SDL_INIT_VIDEO) || SDL_InitSubSystem(SDL_INIT_VIDEO) == 0;
	if (there && SDL_GL_LoadLibrary(nullptr) == 0) {
		SDL_GL_SetAttribute(SDL_GL_CONTEXT_PROFILE_MASK, SDL_GL_CONTEXT_PROFILE_ES);
		SDL_GL_SetAttribute(SDL_GL_CONTEXT_MAJOR_VERSION, 3);
		SDL_GL_SetAttribute(SDL_GL_CONTEXT_MINOR_VERSION, 0);
		SDL_GL_SetAttribute(SDL_GL_DEPTH_SIZE, 0); // we draw into our own framebuffer
		unsigned flags = SDL_WINDOW_OPENGL | SDL_WINDOW_RESIZABLE | SDL_WINDOW_ALLOW_HIGHDPI;
		isAsBefore = !headless_ && FindLastSpot(place);
		window_ = SDL_CreateWindow(world_.options.program.c_str(), place.x, place.y, size_.x, size_.y, flags);
		if (window_) context_ = SDL_GL_CreateContext(window_);
	}
	if (!context_) {
		failed_ = true;
		LogWarning(std::string("no picture: ") + SDL_GetError());
		return false;
	}
	if (!headless_) {
		SDL_EnableScreenSaver(); // until the window has the focus
		Int2 least = glm::min(size_, SmallestWindow);
		SDL_SetWindowMinimumSize(window_, least.x, least.y);
		SetIcon();
		isAsBefore ? SDL_GL_GetDrawableSize(window_, &toldSize_.x, &toldSize_.y) : Settle(size_);
	}
	BeginFrame();
	TakeNewContext();
	return true;
}

void Screen::TakeNewContext() {
	if (!context_) return;
	context_ = SDL_GL_GetCurrentContext();
	life_ = std::make_shared<int>();
	framebuffer_ = colour_ = 0;
	made_ = {0, 0};
	if (!headless_) SDL_GL_SetSwapInterval(verticalSync_);
}

void Screen::BeginFrame() {
	if (!context_ || headless_) return;
	Int2 now{0, 0};
	SDL_GL_GetDrawableSize(window_, &now.x, &now.y);
	if (now.x > 0 && now.y > 0) size_ = now; // a minimised window keeps its last size
	WatchWindow();
}

namespace {
constexpr int UsualTitleBar = 40, UsualEdge = 4; // in SDL's units; no display tells before the window is shown
constexpr Int2 SmallestHandle{100, 10}; // what has to show of a title bar, so that one can move the window by it

struct Frame {
	int top = UsualTitleBar, left = UsualEdge, bottom = UsualEdge, right = UsualEdge;
	bool isKnown = false;
	explicit Frame(SDL_Window* window) {
		int known[4];
		if (SDL_GetWindowBordersSize(window, &known[0], &known[1], &known[2], &known[3]) != 0 || known[0] <= 0) return;
		top = known[0], left = known[1], bottom = known[2], right = known[3];
		isKnown = true;
	}
};
/// What panels of the desktop leave of the window's display, within the window's own frame.
SDL_Rect RoomFor(SDL_Window* window) {
	SDL_Rect room{0, 0, 0, 0};
	if (SDL_GetDisplayUsableBounds(std::max(0, SDL_GetWindowDisplayIndex(window)), &room) != 0) return room;
	Frame frame(window);
	return {room.x + frame.left, room.y + frame.top, room.w - frame.left - frame.right, room.h - frame.top - frame.bottom};
}
Int2 CornerOfDisplay(int display) {
	SDL_Rect bounds{0, 0, 0, 0};
	SDL_GetDisplayBounds(display, &bounds);
	return {bounds.x, bounds.y};
}
} // namespace

/// Where the player had the window, as SDL wants it. False when that can't be: its display is gone, or too little of it would
/// show. Then that display's middle has to do.
bool Screen::FindLastSpot(Int2& place) {
	Int2 corner, size;
	std::string last = Preferences::GetString(SpotKey);
	bool isNoted = std::sscanf(last.c_str(), SpotFormat, &corner.x, &corner.y, &size.x, &size.y) == 4;
	if (isNoted && !world_.options.isSizeAsked) size_ = glm::clamp(size, SmallestWindow, LargestNoted);
	int display = Preferences::GetInt(DisplayKey);
	if (display < 0 || display >= SDL_GetNumVideoDisplays()) return false;
	place = Int2(int(SDL_WINDOWPOS_CENTERED_DISPLAY(unsigned(display))));
	if (!isNoted) return false;
	chosenSpot_ = {display, corner, size};
	SDL_Rect room{0, 0, 0, 0};
	SDL_GetDisplayUsableBounds(display, &room);
	Int2 at = CornerOfDisplay(display) + corner;
	SDL_Rect titleBar{at.x, at.y, size_.x, UsualTitleBar / 2}, handle{0, 0, 0, 0};
	SDL_IntersectRect(&titleBar, &room, &handle);
	if (handle.w < SmallestHandle.x || handle.h < SmallestHandle.y) return false;
	SDL_Rect whole{at.x, at.y, size_.x, size_.y}, seen{0, 0, 0, 0};
	SDL_IntersectRect(&whole, &room, &seen);
	if (seen.w * 3 < whole.w || seen.h * 3 < whole.h) return false;
	if (size_.x > room.w || size_.y > room.h || world_.options.isSizeAsked) return false;
	place = at;
	return true;
}
Screen::Spot Screen::SpotNow() const {
	Spot spot{std::max(0, SDL_GetWindowDisplayIndex(window_))};
	SDL_GetWindowSize(window_, &spot.size.x, &spot.size.y);
	if (mode_ != ScreenMode::Windowed) return spot;
	SDL_GetWindowPosition(window_, &spot.corner.x, &spot.corner.y);
	spot.corner -= CornerOfDisplay(spot.display);
	if (Frame frame(window_); frame.isKnown) spot.corner -= Int2(frame.left, frame.top);
	return spot;
}
/// Notes where the player puts the window. Where it comes to rest after we have put it somewhere is not his doing: noting that,
/// too, would let it wander from start to start, and forget a display that is unplugged for a day.
void Screen::WatchSpot() {
	auto before = std::exchange(restingSpot_, seenSpot_);
	bool isNew = !before || *before != seenSpot_;
	double now = world_.time.realNow;
	if (!isNew && now < looksAt_) return;
	looksAt_ = now + MonitorLooks;
	if (mode_ == ScreenMode::Windowed && LeaveDarkness()) return restingSpot_.reset();
	if (!isNew || !before || world_.options.isSizeAsked) return; // a window for this once
	Preferences::SetInt(DisplayKey, seenSpot_.display);
	if (mode_ != ScreenMode::Windowed) return;
	chosenSpot_ = seenSpot_;
	char noted[64];
	auto& [display, corner, size] = seenSpot_;
	std::snprintf(noted, sizeof noted, SpotFormat, corner.x, corner.y, size.x, size.y);
	Preferences::SetString(SpotKey, noted);
}

/// Brings the window in when the monitor that showed it is gone: some desktops leave it outside, or most of it.
bool Screen::LeaveDarkness() {
	SDL_Rect now{0, 0, 0, 0};
	SDL_GetWindowPosition(window_, &now.x, &now.y);
	SDL_GetWindowSize(window_, &now.w, &now.h);
	Int2 middle(now.x + now.w / 2, now.y + now.h / 2), last = std::exchange(restingMiddle_, middle).value_or(middle);
	auto before = std::exchange(restingMonitors_, MonitorsNow(window_));
	const auto& monitors = restingMonitors_;
	auto isSame = [](const SDL_Rect& a, const SDL_Rect& b) { return SDL_RectEquals(&a, &b); };
	if (before.empty() || monitors.empty() || std::ranges::equal(before, monitors, isSame)) return false;
	SDL_Point seen{last.x, last.y};
	if (std::ranges::any_of(monitors, [&](auto& m) { return SDL_PointInRect(&seen, &m); })) return false;
	auto touches = [&](const SDL_Rect& m) { return SDL_HasIntersection(&now, &m); };
	auto found = std::ranges::find_if(monitors, touches);
	const SDL_Rect& home = found == monitors.end() ? monitors[0] : *found;
	Frame frame(window_);
	Int2 least(home.x + frame.left, home.y + frame.top);
	Int2 room = Int2(home.x + home.w - frame.right, home.y + home.h - frame.bottom) - least;
	Int2 size = glm::min(Int2(now.w, now.h), room), place = glm::clamp(Int2(now.x, now.y), least, least + room - size);
	SDL_SetWindowSize(window_, size.x, size.y);
	SDL_SetWindowPosition(window_, place.x, place.y);
	restingMiddle_ = place + size / 2;
	return true;
}

/// Tells what the player has made of the window once it rests: a desktop maximises in several steps.
void Screen::WatchWindow() {
	unsigned flags = SDL_GetWindowFlags(window_);
	if (flags & SDL_WINDOW_MINIMIZED) return;
	ScreenMode before = mode_;
	if (!IsFull()) mode_ = flags & SDL_WINDOW_MAXIMIZED ? ScreenMode::MaximizedWindow : ScreenMode::Windowed;
	double now = world_.time.realNow;
	Spot spot = SpotNow();
	if (mode_ != before || spot != seenSpot_) restsSince_ = now;
	seenSpot_ = spot;
	if (now - restsSince_ < RestingTime) return;
	WatchSpot();
	if (std::exchange(toldMode_, mode_) != mode_) onModeChange(mode_);
	if (mode_ == ScreenMode::Windowed && std::exchange(toldSize_, size_) != size_) onDragged(size_);
}

void Screen::Resize(Int2 size) {
	if (size.x <= 0 || size.y <= 0) return;
	if (!context_ || headless_) {
		size_ = size;
		return;
	}
	Int2 units(glm::round(Vec2(size) / Density()));
	if (mode_ == ScreenMode::Windowed && units == SpotNow().size) return;
	IsFull() ? void(sizeForLater_ = units) : Settle(units);
}

/// Gives the window that size in SDL's units, or what there is room for. Its middle stays where the player has put it, or else is
/// that of its display. It is wholly on that.
void Screen::Settle(Int2 size) {
	SDL_Rect room = RoomFor(window_);
	bool isKnown = room.w > 0 && room.h > 0;
	if (isKnown) size = glm::min(size, Int2(room.w, room.h));
	SDL_RestoreWindow(window_); // one that is maximised takes no size
	SDL_SetWindowSize(window_, size.x, size.y);
	SDL_GL_GetDrawableSize(window_, &toldSize_.x, &toldSize_.y);
	if (!isKnown) return;
	Frame frame(window_);
	Int2 free = glm::max(Int2(room.w, room.h) - size, Int2(0)), least(room.x, room.y), edge(frame.left, frame.top);
	Int2 place = least + free / 2;
	if (chosenSpot_) {
		Int2 display = CornerOfDisplay(std::max(0, SDL_GetWindowDisplayIndex(window_)));
		place = glm::clamp(display + chosenSpot_->corner + (chosenSpot_->size - size) / 2 + edge, least, least + free);
	}
	if (!frame.isKnown) place -= edge; // the desktop puts the frame itself there
	SDL_SetWindowPosition(window_, place.x, place.y);
}
Int2 Screen::LargestWindow() const {
	if (!Window()) return size_;
	SDL_Rect room = RoomFor(window_);
	return room.w > 0 && room.h > 0 ? Int2(Vec2(room.w, room.h) * Density()) : DisplaySize();
}

void Screen::SetIcon() {
	constexpr char Icon[] = "settings/Icon";
	int w = 0, h = 0;
	unsigned char* pixels =
	    world_.assets.Exists(Icon) ? stbi_load(world_.assets.FileOf(Icon).c_str(), &w, &h, nullptr, 4) : nullptr;
	if (!pixels) return;
	SDL_Surface* picture = SDL_CreateRGBSurfaceWithFormatFrom(pixels, w, h, 32, w * 4, SDL_PIXELFORMAT_RGBA32);
	SDL_SetWindowIcon(window_, picture);
	SDL_FreeSurface(picture);
	stbi_image_free(pixels);
}

void Screen::FitFramebuffer() {
	if (made_ == size_) return;
	if (!framebuffer_) {
		glGenFramebuffers(1, &framebuffer_);
		glGenRenderbuffers(1, &colour_);
	}
	glBindRenderbuffer(GL_RENDERBUFFER, colour_);
	glRenderbufferStorage(GL_RENDERBUFFER, GL_RGBA8, size_.x, size_.y);
	glBindFramebuffer(GL_FRAMEBUFFER, framebuffer_);
	glFramebufferRenderbuffer(GL_FRAMEBUFFER, GL_COLOR_ATTACHMENT0, GL_RENDERBUFFER, colour_);
	made_ = size_;
}

void Screen::Show() {
	if (!context_ || headless_) return;
	glBindFramebuffer(GL_READ_FRAMEBUFFER, framebuffer_);
	glBindFramebuffer(GL_DRAW_FRAMEBUFFER, 0);
	glBlitFramebuffer(0, 0, made_.x, made_.y, 0, 0, size_.x, size_.y, GL_COLOR_BUFFER_BIT, GL_NEAREST);
	SDL_GL_SwapWindow(window_);
	if (frameRate > 0) std::this_thread::sleep_until(shown_ + std::chrono::microseconds(1'000'000 / frameRate - 500));
	shown_ = std::chrono::steady_clock::now();
}

std::vector<uint8_t> Screen::Pixels(const View* alone) {
	if (!Open()) return {};
	world_.Get<Renderer>().DrawNow(alone);
	size_t row = size_t(made_.x) * 4;
	std::vector<uint8_t> upsideDown(row * size_t(made_.y)), pixels(upsideDown.size());
	glBindFramebuffer(GL_FRAMEBUFFER, framebuffer_);
	glPixelStorei(GL_PACK_ALIGNMENT, 1);
	glReadPixels(0, 0, made_.x, made_.y, GL_RGBA, GL_UNSIGNED_BYTE, upsideDown.data());
	for (size_t y = 0; y < size_t(made_.y); y++)
		std::copy_n(upsideDown.begin() + long(y * row), row, pixels.end() - long((y + 1) * row));
	for (size_t i = 3; i < pixels.size(); i += 4) pixels[i] = 255;
	return pixels;
}

bool Screen::SavePicture(const std::string& file) {
	auto pixels = Pixels();
	if (pixels.empty()) {
		LogError(file + ": there is no screen to take a picture of");
		return false;
	}
	std::error_code ignored;
	if (auto folder = std::filesystem::path(file).parent_path(); !folder.empty())
		std::filesystem::create_directories(folder, ignored);
	if (stbi_write_png(file.c_str(), made_.x, made_.y, 4, pixels.data(), made_.x * 4)) return true;
	LogError(file + ": can't be written");
	return false;
}

void Screen::SetMode(ScreenMode mode) {
	if (IsFull() && mode == ScreenMode::Windowed && !sizeForLater_) mode = modeForLater_;
	if (!IsFull()) modeForLater_ = mode_;
	mode_ = mode;
	if (!context_ || headless_) return;
	unsigned full = mode == ScreenMode::FullScreen ? SDL_WINDOW_FULLSCREEN
	    : mode == ScreenMode::FullScreenWindow     ? SDL_WINDOW_FULLSCREEN_DESKTOP
	                                               : 0;
	restingSpot_.reset();
	SDL_SetWindowFullscreen(window_, full); // the window that comes back has its old size and place
	if (!full && sizeForLater_) Settle(*std::exchange(sizeForLater_, std::nullopt));
	if (mode == ScreenMode::MaximizedWindow) SDL_MaximizeWindow(window_);
}
void Screen::ComeToFront() {
	if (!Window()) return;
	bool isMinimised = SDL_GetWindowFlags(window_) & SDL_WINDOW_MINIMIZED;
	if (isMinimised) SDL_RestoreWindow(window_);
	if (isMinimised && mode_ == ScreenMode::MaximizedWindow) SDL_MaximizeWindow(window_);
	SDL_RaiseWindow(window_);
}
void Screen::SetVerticalSync(bool on) {
	verticalSync_ = on;
	if (context_ && !headless_) SDL_GL_SetSwapInterval(on);
}

static int DisplayOf(SDL_Window* window) { return window ? std::max(0, SDL_GetWindowDisplayIndex(window)) : 0; }
float Screen::RefreshRate() const {
	SDL_DisplayMode now{};
	bool known = Window() && SDL_GetCurrentDisplayMode(DisplayOf(window_), &now) == 0 && now.refresh_rate > 0;
	return known ? float(now.refresh_rate) : 60;
}
Int2 Screen::DisplaySize() const {
	SDL_DisplayMode now{};
	bool known = Window() && SDL_GetDesktopDisplayMode(DisplayOf(window_), &now) == 0;
	return known ? Int2(Vec2(now.w, now.h) * Density()) : size_;
}
std::vector<Int2> Screen::Resolutions() const {
	std::vector<Int2> all;
	SDL_DisplayMode mode{};
	int count = Window() ? SDL_GetNumDisplayModes(DisplayOf(window_)) : 0;
	for (int i = 0; i < count; i++)
		if (SDL_GetDisplayMode(DisplayOf(window_), i, &mode) == 0) all.push_back(Int2(Vec2(mode.w, mode.h) * Density()));
	return all;
}

Vec2 Screen::Density() const {
	if (!Window()) return Vec2(1);
	Int2 units{0, 0}, pixels{0, 0};
	SDL_GetWindowSize(window_, &units.x, &units.y);
	SDL_GL_GetDrawableSize(window_, &pixels.x, &pixels.y);
	bool isMinimised = std::min({units.x, units.y, pixels.x, pixels.y}) <= 0;
	return isMinimised ? Vec2(1) : Vec2(pixels) / Vec2(units);
}
Vec2 Screen::FromWindow(Vec2 place) const { return Vec2(0, size_.y) + place * Density() * Vec2(1, -1); }
