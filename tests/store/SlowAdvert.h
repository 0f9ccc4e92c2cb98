#pragma once
#include "engine/input/Input.h"
#include "tests/Device.h"
#include "tests/Started.h"

/// A phone whose adverts come when the test says so, and a player who has no patience.
class SlowAdvert {
public:
	explicit SlowAdvert(Started& game) : game_(game) {
		AnswerTheGame([this](const std::string& method, const std::vector<NativePort::Value>& arguments) -> NativePort::Value {
			if (method.ends_with("AdAvailableForTag")) return true;
			if (method == "ShowIncentivizedAdForTag") tag_ = std::get<std::string>(arguments[0]);
			return {};
		});
	}
	bool IsAskedFor() const { return tag_.has_value(); }

	/// Taps that place and presses all keys and buttons by which one gets on or away, from the next frame on.
	void Hammer(Vec2 place, float seconds) {
		Input& input = game_.world.Get<Input>();
		bool isDown = false;
		for (double end = game_.world.time.realNow + seconds; game_.world.time.realNow < end || isDown;) {
			isDown = !isDown;
			isDown ? input.TouchDown(1, place) : input.TouchUp(1);
			for (const char* key : {"leftArrow", "enter", "space", "escape", "h"})
				isDown ? input.PressKey(key) : input.ReleaseKey(key);
			for (const char* button : {"DpadDown", "South", "East", "Start", "Select"}) input.PadButton(0, button, isDown);
			game_.world.Frame(1 / 60.0f);
		}
	}
	/// It comes, and closes after some seconds.
	void Play() {
		Tell("callback_didShowAdWithTag");
		game_.Play(6);
		Tell("callback_didHideAdWithTag");
	}
	/// The notice that it was watched to its end, which some phones send a moment later.
	void Reward() { Tell("callback_didCompleteAdWithTag"); }

private:
	void Tell(const char* message) { GameApplication::Instance()->Receive(message, tag_.value_or("")); }

	Started& game_;
	std::optional<std::string> tag_;
};
