/*
 * Starts and ends worlds on a simulated device whose saves and clock outlast them.
 */
#include "tests/play/Device.h"

#include "engine/app/App.h"
#include "engine/core/BootNumber.h"

World& Device::Start(World::Options options, bool hasNetwork) {
	options.assets = {AssetsFolder()};
	options.dataDir = saves_.path;
	// With `seed_` 7 and `starts` at 2 this gives 7002: another seed for each start, yet the same
	// when repeated.
	options.seed = seed_ * 1000 + uint64_t(starts++);
	options.headless = true;
	options.deviceClock = [this] { return clock + clockError; };
	options.uptime = [this] { return std::max(0.0, clock - switchedOnAt_); };
	if (hasNetwork) options.timeServer = network_.emplace(TimeServer::At(clock), answersLate).Name();
	world_.emplace(options);
	world_->Get<BootNumber>().text = std::to_string(boots_);
	MakeEngineParts(*world_);
	world_->Get<Watch>().device = this;
	pilot_.emplace(*world_);
	return *world_;
}

void Device::End(bool isCutOff) {
	namespace fs = std::filesystem;
	ScratchFolder before; // a world that is dropped saves once more
	// Copied before the drop and swapped in after it, so a cut-off loses that last save.
	if (isCutOff) fs::copy(saves_.path, before.path, fs::copy_options::recursive);
	pilot_.reset();
	world_.reset();
	if (isCutOff) std::swap(saves_.path, before.path);
}
