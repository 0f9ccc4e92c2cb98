#pragma once
#include "engine/core/World.h"
#include "game/core/GameApplication.h"

/// A device whose clock and uptime a test moves.
struct DeviceClock {
	static constexpr double Noon = 1709812800; // 2024-03-07 12:00 UTC
	double clock = Noon, uptime = 1000;

	World::Options Options() {
		return {.deviceClock = [this] { return clock; }, .uptime = [this] { return uptime; }};
	}
	void Pass(double seconds) { clock += seconds, uptime += seconds; }
};

/// Has `listen` hear all calls that the game makes to the device from now on, and answer them.
template <class Listen>
void AnswerTheGame(Listen listen) {
	struct Port : NativePort {
		explicit Port(Listen listen) : listen(listen) {}
		Value Call(const std::string& method, const std::vector<Value>& arguments) override { return listen(method, arguments); }
		Listen listen;
	};
	GameApplication::Instance()->SetPort(std::make_unique<Port>(listen));
}
