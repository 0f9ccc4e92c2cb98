#include "tests/play/Phone.h"

#include "engine/app/App.h"
#include "game/core/GameConstant.h"
#include "game/core/save/GamePlayerPrefs.h"
#include "game/core/scenes/LoadingScene.h"

static constexpr int FramesBetweenLooks = 180;
static constexpr size_t LooksKept = 3; // so the oldest is older than the 5 s that a change may wait for its write

class Phone::Watch : public WorldPart {
public:
	Phone* phone = nullptr;
	void BeginFrame() override { phone->OnFrame(); }
};

void Phone::Start() {
	World::Options options;
	options.assets = {AssetsFolder()};
	options.dataDir = saves_.path;
	options.seed = seed_ * 1000 + uint64_t(starts++);
	options.headless = true;
	options.picture = draws_;
	options.deviceClock = [this] { return clock_; };
	options.uptime = [this] { return clock_ - switchedOnAt_; };
	options.timeServer = network_.emplace(TimeServer::At(clock_)).Name();
	World& world = world_.emplace(options);
	MakeEngineParts(world);
	world.Get<Watch>().phone = this;
	pilot_.emplace(world).revives = false;

	world.LoadScene("Application");
	while (world.ActiveScene() != GameConstant::SCENE_Title || LoadingScene::Loading()) world.Frame(1 / 60.0f);
	Progress found = Progress::Now();
	if (std::string lost = kept_ ? kept_->LostIn(found) + kept_->SpentIn(found) : ""; !lost.empty())
		throw Fault{"lost with the power: " + lost};
	seen_ = {found};
}

void Phone::Kill() {
	if (!seen_.empty()) kept_ = GamePlayerPrefs::IsSaved() ? Progress::Now() : Progress{seen_.front().reached, {}, {}};
	seen_.clear();

	namespace fs = std::filesystem;
	ScratchFolder disk; // a world that is dropped saves once more
	fs::copy(saves_.path, disk.path, fs::copy_options::recursive);
	pilot_.reset();
	world_.reset();
	std::swap(saves_.path, disk.path);
}

void Phone::OnFrame() {
	clock_ += world_->time.realDelta;
	played_ += world_->time.realDelta;
	if (world_->errorCount) throw Fault{world_->errors.front()};
	if (played_ > stuckAt) throw Fault{"it is stuck"};
	if (!seen_.empty() && world_->time.frame % FramesBetweenLooks == 0) CheckProgress();
	if (played_ < cutAt) return;
	cutAt = Never;
	throw PowerCut();
}

void Phone::CheckProgress() {
	Progress now = Progress::Now();
	if (std::string lost = seen_.back().LostIn(now); !lost.empty()) throw Fault{lost};
	for (auto& [name, amount] : now.resources)
		if (amount < 0) throw Fault{name + " is below zero"};
	seen_.push_back(std::move(now));
	if (seen_.size() > LooksKept) seen_.pop_front();
}
