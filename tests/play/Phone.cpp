#include "tests/play/Phone.h"

#include "game/core/GameConstant.h"
#include "game/core/save/GamePlayerPrefs.h"
#include "game/core/scenes/LoadingScene.h"

static constexpr int FramesBetweenLooks = 180;
static constexpr size_t LooksKept = 3; // so the oldest is older than the 5 s that a change may wait for its write

void Phone::Start() {
	World& world = Device::Start({.picture = draws_});
	Pilot().revives = false;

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
	End(true);
}

void Phone::OnFrame() {
	Device::OnFrame();
	const World& world = Game();
	played_ += world.time.realDelta;
	if (world.errorCount) throw Fault{world.errors.front()};
	if (played_ > stuckAt) throw Fault{"it is stuck"};
	if (!seen_.empty() && world.time.frame % FramesBetweenLooks == 0) CheckProgress();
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
