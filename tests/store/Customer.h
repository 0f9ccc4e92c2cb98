#pragma once
#include "game/core/save/GamePlayerPrefs.h"
#include "tests/Device.h"
#include "tests/play/Shopper.h"
#include "tests/store/FakePhone.h"

/// The started game with the player at home, past the first main stage. An error message fails the test.
class Customer : public Started {
public:
	explicit Customer(const TempFolder& saves, double secondsLater = 0) : Started(saves) {
		clock += secondsLater;
		EXPECT_TRUE(Reaches("Title"));
		GamePlayerPrefs::SetInt("NewStageLevel", 2);
		world.LoadScene("Mainbase");
		Play(0.2f);
	}
	~Customer() { EXPECT_EQ(world.errors, std::vector<std::string>()); }

	/// With a finger, one after the other.
	void Press(std::initializer_list<const char*> widgets) {
		for (const char* widget : widgets) EXPECT_EQ(Villager(world, pilot).Press(Widget(widget)), "") << widget;
	}
	SceneObject* Widget(const char* name) { return world.Get<UiSystem>().FindWidget(name); }
	/// Time passes without a frame.
	void Sleep(double seconds) { world.time.realNow += seconds; }

	/// From now on the device offers everything, notes the last text of each request and answers only through `Hear`.
	void SilenceTheDevice() {
		AnswerTheGame([this](const std::string& method, const std::vector<NativePort::Value>& arguments) {
			auto* text = arguments.empty() ? nullptr : std::get_if<std::string>(&arguments[0]);
			requests[method] = text ? *text : "";
			return NativePort::Value(true);
		});
	}
	void Hear(const char* message, const std::string& text) {
		GameApplication::Instance()->Receive(message, text);
		Play(0.5f);
	}
	/// The same for an answer that is given; without one the game's patience runs out.
	void HearOrWait(const char* message, const char* text) { text ? Hear(message, text) : Play(15.4f); }
	bool IsWaiting() { return world.FindDeep("WaittingDialog") != nullptr; }

	Autopilot pilot{world};
	Shopper shopper{world, pilot};
	std::map<std::string, std::string> requests;
};
