/*
 * Drives the pilot through whole stages: into a gate, through the panels, through the fight and
 * home again. The steps return a fault as text, and each runs only if those before it returned
 * nothing. TapUntil is the base for the panels: on every frame it looks at what is on screen and
 * taps what leads on, so no step has to remember how far it has come. Open works on the save
 * instead, to make a stage reachable beforehand.
 */
#include "tests/play/StageHand.h"

#include "engine/ui/Graphic.h"
#include "game/actors/rules/PlayerPropManager.h"
#include "game/core/GameManager.h"
#include "game/core/save/GamePlayerPrefs.h"
#include "game/core/scenes/LoadingScene.h"
#include "game/data/GameData.h"
#include "game/flow/panels/ChapterPanels.h"
#include "game/flow/rules/StageControl.h"
#include "game/flow/stage/MainStageData.h"
#include "game/flow/stage/MainStagePanels.h"
#include "game/ui/widgets/DialogPanel.h"
#include "tests/play/Villager.h"

using namespace GameConstant;

std::string StageHand::TapUntil(const std::function<bool()>& done, const std::function<void()>& step) {
	// The pilot would otherwise answer panels by itself and get in the way of `step`. The old
	// setting is put back after a fault too.
	bool answered = std::exchange(pilot_.answersPanels, false);
	std::string fault = pilot_.PlayUntil(done, step);
	pilot_.LetGo();
	pilot_.answersPanels = answered;
	return fault;
}

/// From beside its circle, which answers only to who steps in anew.
std::string StageHand::WalkInto(const char* gate, const std::function<bool()>& hasAnswered) {
	Villager villager(world_, pilot_);
	villager.Wait(0.6f);
	auto* gates = world_.Find<MainStageGates>();
	SceneObject* circle = gates ? gates->object->Find(std::string(gate) + "/Circle") : nullptr;
	if (!circle || !circle->IsActive()) return std::string("there is no gate ") + gate;
	std::string fault = villager.ReadNews();
	// First a point outside, then the centre: for a circle at (10, 0, 5) it goes to (13, 0, 4.5)
	// and then in. That makes a fresh entry even for a player who already stood inside.
	if (fault.empty()) fault = pilot_.WalkTo(circle->Position() + Vec3(3, 0, -0.5f));
	if (fault.empty()) fault = pilot_.WalkTo(circle->Position());
	// Asks every tenth of a second and gives up after 31 waits, about three seconds. An answer
	// that is there on arrival needs no wait.
	for (int tenths = 0; fault.empty() && !hasAnswered(); tenths++) {
		villager.Wait(0.1f);
		if (tenths == 30) fault = std::string("the gate doesn't answer: ") + gate;
	}
	return fault;
}

std::string StageHand::WalkToGate() {
	// Either the choice of stages or the question about a saved run counts as an answer; ShowCard
	// deals with both.
	return WalkInto("Stages", [this] { return world_.Find<MainStagePanel>() || world_.Find<ContinueGamePanel>(); });
}

std::string StageHand::ShowCard(int stageNo, bool isHard) {
	// Works out the next button from the panels alone; null means that the wanted card is shown in
	// the wanted form. The test for the end and the tap both ask it, so they can't disagree.
	auto nextButton = [&]() -> const char* {
		if (world_.Find<HardCorePanel>()) return "HardNotice/Window/Ok";
		auto* panel = world_.Find<MainStagePanel>();
		if (!panel) return world_.Find<DialogPanel>() ? "OK" : "Saved/Window/GiveUp";
		// The card's name has to start with a number, or stoi throws.
		int shown = std::stoi(panel->object->Find("Window/Card/Name")->GetComponent<Text>()->text);
		// The number is settled before the form: from card 5 to stage 3 it taps Back until 3 is
		// shown, and only then looks at Hard or Normal.
		if (shown != stageNo) return shown < stageNo ? "Choice/Window/Next" : "Choice/Window/Back";
		if (panel->object->Find("Window/Hard/Chosen")->IsActive() == isHard) return nullptr;
		return isHard ? "Choice/Window/Hard" : "Choice/Window/Normal";
	};
	return TapUntil([&] { return !nextButton(); },
	    [&] {
		    if (const char* button = nextButton()) pilot_.Tap(button);
	    });
}

std::string StageHand::CollectChests() {
	// Searched anew on each frame, so a chest whose button has gone inactive drops out and the
	// next one follows.
	auto waiting = [this]() -> SceneObject* {
		for (auto* chest : world_.FindAll<MainStagePanelChest>())
			if (SceneObject* button = chest->object->Find("Collect"); button->IsActive()) return button;
		return nullptr;
	};
	return TapUntil([&] { return !waiting(); },
	    [&] {
		    if (SceneObject* button = waiting()) pilot_.Tap(button);
	    });
}

std::string StageHand::TapInto(std::string_view button, std::string_view scene) {
	// The scene's name alone isn't enough, as it may be active while loading still goes on.
	return TapUntil([&] { return world_.ActiveScene() == scene && !LoadingScene::Loading(); },
	    [&] {
		    // The tap is repeated on each frame until loading begins, and then held back.
		    if (!LoadingScene::Loading()) pilot_.Tap(button);
	    });
}

std::string StageHand::ClaimResult(std::string_view button, bool isLost) {
	std::string fault = TapInto(button, SCENE_MAINBASE);
	// A fault on the way home goes before the loss; Lost is returned only once home is reached.
	return fault.empty() && isLost ? Lost : fault;
}

std::string StageHand::PlayStage(int stageNo, bool isHard) {
	std::string fault = WalkToGate();
	if (fault.empty()) fault = ShowCard(stageNo, isHard);
	if (fault.empty()) fault = CollectChests();
	return fault.empty() ? PlayFrom("Choice/Window/Play") : fault;
}

std::string StageHand::ContinueStage() {
	std::string fault = WalkToGate();
	return fault.empty() ? PlayFrom("Saved/Window/Continue") : fault;
}

/// The cheaper one of the two that the rest room sells.
void StageHand::BuyStrength() {
	const PlayerPropManager& props = *PlayerPropManager::Instance();
	auto attack = props.GetNextLevelPropTem(PropType::DamageBonus), health = props.GetNextLevelPropTem(PropType::Hp);
	// At equal prices health is bought. If just one of the two has a next level, that one is
	// taken; if neither has, `next` is null and nothing happens.
	bool buysHealth = health && (!attack || health->price <= attack->price);
	auto next = buysHealth ? health : attack;
	// The price is taken off first: with 500 coins, a price of 120 and 400 to keep, 380 would
	// remain, so it doesn't buy.
	if (next && GameData::Instance()->GetResourceByType(ResType::Coin) - next->price >= coinsToKeep)
		pilot_.Tap(buysHealth ? "LevelUp/Body/Health" : "LevelUp/Body/Attack");
}

std::string StageHand::PlayFrom(std::string_view button) {
	std::string fault = TapInto(button, SCENE_MAINSTAGE_NEWSCENE);
	// For a pilot that revives, a death isn't the end, and the play goes on until Success.
	auto isLost = [this] { return !pilot_.revives && GameManager::State() == GameState::Fail; };
	if (fault.empty())
		fault =
		    pilot_.PlayUntil([&] { return isLost() || GameManager::State() == GameState::Success; }, [this] { BuyStrength(); });
	// isLost() is read before ClaimResult starts, while the state still tells how the fight ended.
	return fault.empty() ? ClaimResult("Result/Window/Ways/Get", isLost()) : fault;
}

std::string StageHand::PlayChapter() {
	std::string fault = WalkInto("Chapters", [this] { return world_.Find<DialogPanel>() != nullptr; });
	if (fault.empty()) fault = TapInto("Buttons/OK", SCENE_MAINSTAGE);
	auto readNotice = [this] {
		if (auto* notice = world_.Find<GetBuilderPanel>()) pilot_.Tap(notice->object->FindDeep("OK"));
	};
	// Here a death ends the play even for a pilot that revives, unlike in PlayFrom.
	auto isLost = [] { return GameManager::State() == GameState::Fail; };
	if (fault.empty())
		fault = pilot_.PlayUntil([&] { return isLost() || GameManager::State() == GameState::Success; }, readNotice);
	// Win and loss show different panels, so the button depends on the outcome, which is read
	// before the trip home.
	return fault.empty() ? ClaimResult(isLost() ? "Lost/Window/Summary/Home" : "Won/Window/Advert", isLost()) : fault;
}

void StageHand::Open(NamedStage stage) {
	MainStageNewData& stages = MainStageNewData::Instance();
	// A chapter depends on the row's last stage, so that one's entry is changed: "3c" takes the
	// entry of MaxStageCount, while the 3 goes into "StageLevel" below.
	auto entry = stages.GetStageData(stage.isChapter ? StageControl::Instance()->MaxStageCount : stage.no, stage.isHard);
	// A chapter goes on regardless, since it also needs the stage cleared and the level set.
	if (entry.isUnlock && !stage.isChapter) return;
	entry.isUnlock = true;
	entry.isClear |= stage.isChapter;
	stages.SaveStageData(entry);
	GamePlayerPrefs::SetInt(stage.isChapter ? "StageLevel" : StageControl::LEVEL_STR, stage.no);
	// Home is loaded after the save has been changed, and frames run until it stands, so the
	// caller can start walking at once.
	LoadingScene::GotoScene(SCENE_MAINBASE, SCENE_LOADINGSCENE);
	while (LoadingScene::Loading()) World::Current()->Frame(1 / 60.0f);
}

std::string StageHand::Play(NamedStage stage) { return stage.isChapter ? PlayChapter() : PlayStage(stage.no, stage.isHard); }
