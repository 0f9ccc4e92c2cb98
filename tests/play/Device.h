#pragma once
#include "engine/core/ScratchFolder.h"
#include "tests/TimeServer.h"
#include "tests/play/Autopilot.h"

/// What the game is played on through many starts: its clock, its saves and its network.
class Device {
public:
	Device(uint64_t seed, double now) : clock(now), seed_(seed), switchedOnAt_(now) {}
	virtual ~Device() = default;

	/// A game in which no scene is loaded yet. Of the options, only those are heeded that don't follow from the device.
	World& Start(World::Options options, bool hasNetwork = true);
	/// A game that is cut off leaves the disk as it is at this moment.
	void End(bool isCutOff);
	/// While the game isn't running.
	void Restart() { switchedOnAt_ = clock, boots_++; }
	/// A network that `answersLate` says nothing before this.
	void AnswerAtLast() {
		if (network_) network_->Answer(TimeServer::At(clock));
	}
	bool IsRunning() const { return world_.has_value(); }
	World& Game() { return *world_; }
	Autopilot& Pilot() { return *pilot_; }
	const std::string& SaveFolder() const { return saves_.path; }

	double clock; // s since 1970
	double clockError = 0; // s that the device shows more
	bool answersLate = false; // of the next start's network
	int starts = 0;

protected:
	/// Whoever plays.
	virtual void OnFrame() { clock += world_->time.realDelta; }

private:
	struct Watch : WorldPart {
		Device* device = nullptr;
		void BeginFrame() override { device->OnFrame(); }
	};

	const uint64_t seed_;
	double switchedOnAt_;
	int boots_ = 0;
	ScratchFolder saves_;
	std::optional<TimeServer> network_;
	std::optional<World> world_;
	std::optional<Autopilot> pilot_;
};
