#pragma once
#include <chrono>
#include <memory>
#include <string>
#include <vector>

#include "engine/core/Event.h"
#include "engine/core/World.h"

ENUM(ScreenMode, FullScreen, FullScreenWindow, MaximizedWindow, Windowed)

/// Where the picture goes: a window, or a place in memory when the world is headless. Until somebody opens it
/// nothing is drawn and no graphics library is touched; its size is known all the same.
/// Points on the screen are pixels from the lower left corner, y up, for everybody: cameras, interface, input.
class Screen : public WorldPart {
public:
	explicit Screen(World& world);
	~Screen() override;

	/// False, with one warning, where there is no way to draw: the game runs on without a picture. Always false
	/// when World::Options::picture is.
	bool Open();
	bool IsOpen() const { return context_ != nullptr; }
	/// In pixels.
	Int2 Size() const { return size_; }
	/// A window follows, as far as its display has room, also for its title bar; one in full screen does when it comes back.
	/// Headless the picture just gets that size.
	void Resize(Int2 size);
	/// The largest window for which the display has room.
	Int2 LargestWindow() const;

	/// Draws this moment and writes it as a png; opens the screen when it isn't yet. False, with a message,
	/// when that can't be done.
	bool SavePicture(const std::string& file);
	/// The same as pixels, 4 bytes each, first row on top. Empty when nothing can be drawn. With a view: what that
	/// shows, without the interface.
	std::vector<uint8_t> Pixels(const struct View* alone = nullptr);

	void SetMode(ScreenMode mode);
	/// Also what the desktop made of the window: it can be maximised by its title bar.
	ScreenMode Mode() const { return mode_; }
	bool IsFull() const { return mode_ == ScreenMode::FullScreen || mode_ == ScreenMode::FullScreenWindow; }
	/// The window that comes back is maximised if it was.
	void ToggleFull() { SetMode(IsFull() ? ScreenMode::Windowed : ScreenMode::FullScreenWindow); }
	/// Before all other windows, also when it was minimised.
	void ComeToFront();
	/// The player has dragged the window to this size, and has let go.
	Event<Int2> onDragged;
	/// There is another mode, and it has held for a moment.
	Event<ScreenMode> onModeChange;
	void SetVerticalSync(bool on);
	bool VerticalSync() const { return verticalSync_; }
	int frameRate = 0; // most pictures a second in a window; 0: no limit
	/// Hz; 60 when the display doesn't say.
	float RefreshRate() const;
	/// Of the display that holds the window; the own size without one.
	Int2 DisplaySize() const;
	/// All that the display offers in full screen, repetitions with other refresh rates included; may be empty.
	std::vector<Int2> Resolutions() const;

	/// Null when headless. For input: cursor, text entry, where the focus is.
	struct SDL_Window* Window() const { return headless_ ? nullptr : window_; }
	/// Pixels for each of the units in which SDL measures windows and displays: more than 1 on a dense display.
	Vec2 Density() const;
	/// A place as SDL's mouse and touch events give it (window units from the upper left) as a screen point.
	Vec2 FromWindow(Vec2 place) const;

	/// The framebuffer that everything is drawn into; the window gets a copy at the end.
	unsigned Framebuffer() const { return framebuffer_; }
	/// Copies the finished picture to the window.
	void Show();
	/// Ends with the context, and with all that is in it on the graphics card.
	std::weak_ptr<const void> Life() const { return life_; }
	/// The device has lost all that was drawn with, and has made a new context.
	void TakeNewContext();
	void BeginFrame() override;

private:
	friend class Renderer;
	struct Spot {
		int display = 0;
		Int2 corner{0, 0}, size{0, 0}; // upper left one of the window's frame, from that of its display; in SDL's units
		bool operator==(const Spot&) const = default;
	};
	void FitFramebuffer();
	void SetIcon();
	void WatchWindow();
	void WatchSpot();
	bool LeaveDarkness();
	Spot SpotNow() const;
	bool FindLastSpot(Int2& place);
	void Settle(Int2 size);

	World& world_;
	Int2 size_;
	bool headless_, verticalSync_ = true, failed_ = false;
	ScreenMode mode_ = ScreenMode::Windowed, toldMode_ = mode_;
	ScreenMode modeForLater_ = mode_; // of the window that comes back from full screen
	std::optional<Int2> sizeForLater_; // of the window, chosen in full screen; in SDL's units
	struct SDL_Window* window_ = nullptr;
	void* context_ = nullptr;
	std::shared_ptr<const void> life_; // a new one for each context
	unsigned framebuffer_ = 0, colour_ = 0;
	Int2 made_{0, 0}; // size of the framebuffer
	Int2 toldSize_{0, 0}; // of the window: what was asked for or told last
	std::optional<Spot> chosenSpot_; // where the player has put it
	std::optional<Spot> restingSpot_; // none yet since it opened or changed its mode
	Spot seenSpot_; // in the last frame
	std::optional<Int2> restingMiddle_; // of the window, on the desktop
	std::vector<struct SDL_Rect> restingMonitors_; // that there were then
	double restsSince_ = 0; // s
	double looksAt_ = 0; // s; next for monitors that are gone
	std::chrono::steady_clock::time_point shown_;
};
