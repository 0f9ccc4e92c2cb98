/*
 * Starts, watches and breaks off a game as a player's device would. Start runs it to the title and
 * compares the progress found there with what the last End kept. From then on OnFrame checks
 * errors, deadlines and progress, and reports through exceptions. The looks that CheckProgress
 * gathers in seen_ are what End falls back on when the disk lags behind, so each End decides what
 * the next Start demands.
 */
#include "tests/play/Phone.h"

#include "engine/render/Screen.h"
#include "engine/ui/UiSystem.h"
#include "game/core/GameManager.h"
#include "game/core/save/GamePlayerPrefs.h"
#include "game/core/scenes/LoadingScene.h"

static constexpr int FramesBetweenLooks = 180, FramesBetweenPictures = 40;
static constexpr size_t LooksKept = 3; // so the oldest is older than the 5 s that a change may wait for its write

void Phone::DrawTroubles() {
	constexpr double Day = 86400;
	constexpr double Errors[] = {0, 0, 0, 0, -3 * Day, 2 * Day, 400 * Day, -400 * Day}; // the city's windows go by the hour
	clockError = Errors[random_.Int(0, int(std::size(Errors)))];
	answersLate = random_.Chance(0.3f);
	answersAt_ = answersLate ? played_ + random_.Range(1, 60) : Never;
}

void Phone::Start() {
	if (isRough) DrawTroubles();
	World& world = Device::Start({.picture = draws_}, !isRough || random_.Chance(0.8f));
	Pilot().revives = false;

	world.LoadScene("Application");
	while (world.ActiveScene() != GameConstant::SCENE_Title || LoadingScene::Loading()) world.Frame(1 / 60.0f);
	Progress found = Progress::Now();
	if (std::string lost = kept_ ? kept_->LostIn(found) + kept_->SpentIn(found) : ""; !lost.empty())
		throw Fault{"lost with the power: " + lost};
	// Both sides are swapped here, so a rise shows as a fall: 50 coins kept and 70 found reads
	// "fell from 70 to 50".
	if (std::string doubled = kept_ && isKeptWhole_ ? found.SpentIn(*kept_) : ""; !doubled.empty())
		throw Fault{"come from nothing, seen backwards: " + doubled};
	if (std::string fault = kept_ ? kept_->MiscountedRun(found) : ""; !fault.empty()) throw Fault{fault};
	// One look is there from the beginning, so a cut before the first CheckProgress still has a
	// front to fall back on.
	seen_ = {found};
}

/// What is over when the game breaks off must not go on at the next start.
static void SeeThatNoneGoesOn(const Progress& left) {
	for (auto [scene, what] : {std::pair(GameConstant::SCENE_ENDLESS, "run"), {GameConstant::SCENE_MAINSTAGE_NEWSCENE, "stage"},
	         {GameConstant::SCENE_POTATO, "waves"}})
		if (World::Current()->ActiveScene() == scene && left.begun.contains(std::string("rooms of the ") + what))
			throw Phone::Fault{std::string("over, but it goes on: the ") + what};
}

void Phone::End(bool isCutOff) {
	if (wasOver_) SeeThatNoneGoesOn(Progress::Now());
	bool isSaved = !isCutOff || GamePlayerPrefs::IsSaved();
	// Must be read before Device::End. With a write still pending, only what was reached by the
	// oldest look is demanded; the empty maps make SpentIn find nothing.
	if (!seen_.empty()) kept_ = isSaved ? Progress::Now() : Progress{seen_.front().reached, {}, {}};
	isKeptWhole_ = isCutOff && isSaved; // a game that is closed may pay what is still in the air
	seen_.clear();
	Device::End(isCutOff);
}

void Phone::Break() {
	if (!isRough) return Kill();
	End(random_.Chance(0.6f));
	if (random_.Chance(0.5f)) Restart();
}

/// Half of all results, in any second of them.
void Phone::CutResultsShort() {
	bool isOver = GameManager::State() == GameState::Success || GameManager::State() == GameState::Fail;
	// The exchange comes first, so wasOver_ is renewed on each call and the chance is drawn once
	// per result, not once per frame.
	if (std::exchange(wasOver_, isOver) || !isOver || !random_.Chance(0.5f)) return;
	cutAt = std::min(cutAt, played_ + random_.Range(0, 9));
}

/// Whenever he reads something new, apart from numbers and names of the moment.
void Phone::KeepPicture() {
	bool isNew = false;
	for (std::string text : Game().Get<UiSystem>().VisibleTexts()) {
		// "Level 3" and "Level 4" both become "Level" and share one picture. The cast is needed
		// because isalpha is undefined for negative chars.
		std::erase_if(text, [](char c) { return !std::isalpha(uint8_t(c)); });
		isNew |= text.size() > 3 && pictured_.insert(text).second;
	}
	if (!isNew) return;
	// Pads to four digits: 10000 + 7 gives "10007", and without its first character "0007".
	std::string number = std::to_string(10000 + ++pictures_).substr(1);
	Game().Get<Screen>().SavePicture(album + "/" + number + "-" + std::to_string(int(played_ / 60)) + "min.png");
}

void Phone::OnFrame() {
	Device::OnFrame();
	const World& world = Game();
	played_ += world.time.realDelta;
	if (world.errorCount) throw Fault{world.errors.front()};
	if (played_ > stuckAt) throw Fault{"it is stuck"};
	if (!seen_.empty() && world.time.frame % FramesBetweenLooks == 0) CheckProgress();
	if (played_ >= answersAt_) answersAt_ = Never, AnswerAtLast();
	if (isRough) CutResultsShort();
	if (!album.empty() && world.time.frame % FramesBetweenPictures == 0) KeepPicture();
	if (played_ < cutAt) return;
	// Cleared before the throw, since played_ runs on over restarts and would cut the next start
	// at once.
	cutAt = Never;
	throw PowerCut();
}

void Phone::CheckProgress() {
	Progress now = Progress::Now();
	if (std::string lost = seen_.back().LostIn(now); !lost.empty()) throw Fault{lost};
	if (std::string fault = seen_.back().MiscountedRun(now); !fault.empty()) throw Fault{fault};
	for (auto& [name, amount] : now.resources)
		if (amount < 0) throw Fault{name + " is below zero"};
	seen_.push_back(std::move(now));
	if (seen_.size() > LooksKept) seen_.pop_front();
}
