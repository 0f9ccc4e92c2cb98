/*
 * Drives whole visits to the battle modes, from home and back, as chains of small steps that
 * return an empty string or the fault that ends the chain. Press and Reach run the world frame by
 * frame until a button takes a tap or a scene stands, and give up after a fixed number of frames.
 * Fight leaves the frames to the autopilot and records the outcome before the way home begins.
 */
#include "tests/play/CrowdFighter.h"

#include "game/core/GameManager.h"
#include "game/core/scenes/LoadingScene.h"
#include "game/data/GameData.h"
#include "game/modes/rules/PotatoStageControl.h"
#include "game/modes/waves/PotatoManager.h"
#include "game/run/panels/RewardShops.h"

using namespace GameConstant;

// At 60 frames a second this is 30 s of game time for each wait.
static constexpr int CrowdFighterPatience = 30 * 60; // frames
static constexpr int CrowdFighterLooks = 36; // frames before and after a tap

/// Takes the steps until one fails.
template <class... Steps>
static std::string OneAfterAnother(Steps... steps) {
	// The fold over && stops at the first step whose fault isn't empty, so later steps don't run
	// and the message stays as it was.
	std::string fault;
	(void)((fault = steps()).empty() && ...);
	return fault;
}

// Needs at least one name, since the fault is worded with the first.
std::string CrowdFighter::Press(std::initializer_list<const char*> buttons) {
	for (int frame = 1; frame < CrowdFighterPatience; frame++) {
		world_.Frame(1 / 60.0f);
		// Looks come at frames 36, 72 and so on up to 1764, which makes 49 tries. none_of stops at
		// the first name that takes the tap, so one look presses one button at most.
		if (frame % CrowdFighterLooks || std::ranges::none_of(buttons, [this](auto name) { return pilot_.Tap(name); })) continue;
		for (int i = 0; i < CrowdFighterLooks; i++) world_.Frame(1 / 60.0f);
		return "";
	}
	return std::string(*buttons.begin()) + " can't be pressed";
}

std::string CrowdFighter::Reach(std::string_view scene) {
	for (int frame = 0; frame < CrowdFighterPatience; frame++) {
		world_.Frame(1 / 60.0f);
		// The name alone isn't enough: the loading screen may still be up when the scene is
		// already the active one.
		if (world_.ActiveScene() == scene && !LoadingScene::Loading()) return "";
	}
	return std::string(scene) + " doesn't come";
}

std::string CrowdFighter::Fight(const std::function<bool()>& enough) {
	// Without revives a death can end the fight as a loss. The pilot's own setting is put back
	// below.
	bool revives = std::exchange(pilot_.revives, false);
	std::string fault = pilot_.PlayUntil(
	    [&] { return GameManager::State() == GameState::Success || GameManager::State() == GameState::Fail || enough(); },
	    afterFrame);
	pilot_.LetGo();
	pilot_.revives = revives;
	// A fight that `enough` cut short counts as not won, because the state is then neither success
	// nor failure.
	hasWon = GameManager::State() == GameState::Success;
	TakeLastReward();
	return fault;
}

/// Who opens a box in the moment in which the fight ends chooses first, and sees the result then.
void CrowdFighter::TakeLastReward() {
	// The limit of 36 answers keeps a panel that won't go away from holding the run forever.
	for (int looks = 0; looks < CrowdFighterLooks && world_.Find<ShopPanel>(); looks++) {
		pilot_.AnswerPanel();
		Villager(world_, pilot_).Wait(0.6f);
	}
}

void CrowdFighter::OpenGates() {
	for (auto building : {BuilderItemType::BuildingCrazyStage, BuilderItemType::BuildingPotato})
		if (!BuilderDataControl::IsUnlock(building)) BuilderGameData::Instance().Unlock(building);
	GameData::Instance()->UnlockGame(GameType::CrazyStage);
}
std::string CrowdFighter::Play(std::string_view mode, int lastWave) {
	OpenGates();
	world_.LoadScene(SCENE_MAINBASE);
	while (world_.ActiveScene() != SCENE_MAINBASE) world_.Frame(1 / 60.0f);
	// `lastWave` matters to the two wave modes only.
	if (mode == "waves" || mode == "easy") return SurviveWaves(mode == "easy", lastWave);
	if (mode == "drill") return Drill();
	if (mode == "outskirts") return HoldOutskirts();
	return mode == "city" ? DefendCity() : "there is no mode like that";
}

// ---- The crazy stage

std::string CrowdFighter::Drill(bool doubles) {
	// The advert button is the second choice, tapped when the plain play button takes no tap.
	return OneAfterAnother([&] { return Villager(world_, pilot_).Enter("CrazyStage", "Drill"); },
	    [&] { return Press({"Main/Window/Bar/Play", "Main/Window/Bar/Advert"}); },
	    [&] { return Reach(SCENE_CRAZY_STAGE_SIMULATE); }, [&] { return Fight(); },
	    [&] { return Press({doubles ? "Bar/Double" : "Result/Window/Bar/Home"}); }, [&] { return Reach(SCENE_MAINBASE); });
}

std::string CrowdFighter::EnterOutskirts() {
	return OneAfterAnother([&] { return Villager(world_, pilot_).Enter("CrazyStage"); },
	    [&] { return Press({"Playing/Defend"}); }, [&] { return Press({"Main/Window/Bar/Play"}); },
	    [&] { return Reach(SCENE_CRAZY_STAGE_OUT); });
}
std::string CrowdFighter::EnterCity() {
	return OneAfterAnother([&] { return Villager(world_, pilot_).Enter("CrazyStage"); }, [&] { return Press({"DefendCity"}); },
	    [&] { return Press({"Buttons/OK"}); }, [&] { return Reach(SCENE_CRAZY_STAGE); });
}
std::string CrowdFighter::DefendAndGoHome() {
	// A win and a loss show different windows. Naming a button of each lets both outcomes lead
	// home.
	return OneAfterAnother([&] { return Fight(); }, [&] { return Press({"Result/Window/Bar/Home", "Fail/Window/Bar/Quit"}); },
	    [&] { return Reach(SCENE_MAINBASE); });
}
std::string CrowdFighter::HoldOutskirts() {
	return OneAfterAnother([&] { return EnterOutskirts(); }, [&] { return DefendAndGoHome(); });
}
std::string CrowdFighter::DefendCity() {
	return OneAfterAnother([&] { return EnterCity(); }, [&] { return DefendAndGoHome(); });
}

std::string CrowdFighter::Rebuild() {
	std::string fault =
	    OneAfterAnother([&] { return Press({"RebuildBtn"}); }, [&] { return Press({"Rebuild/Window/Bar/Advert"}); });
	// The repair may come some frames after the press, so the city's state is asked for up to 30
	// s. After a failed press the loop is skipped and that fault returned.
	for (int frame = 0; frame < CrowdFighterPatience && fault.empty(); frame++) {
		world_.Frame(1 / 60.0f);
		if (!GameData::Instance()->CheckCityBroken(true)) return "";
	}
	return fault.empty() ? "the city stays broken" : fault;
}

// ---- The waves

std::string CrowdFighter::EnterWaves(bool isEasy) {
	return OneAfterAnother(
	    [&] { return Villager(world_, pilot_).Enter("Potato", isEasy ? "Easy" : "Fight"); }, [&] { return Reach(SCENE_POTATO); });
}

std::string CrowdFighter::SurviveWaves(bool isEasy, int lastWave) {
	return OneAfterAnother([&] { return EnterWaves(isEasy); }, [&] { return FinishWaves(lastWave); });
}

std::string CrowdFighter::FinishWaves(int lastWave) {
	// With `lastWave` 3 this holds once wave 4 is in battle and nothing pauses the game, so that
	// the pause button can be reached next.
	auto isThrough = [=] {
		return PotatoStageControl::Instance()->Wave > lastWave && PotatoManager::Instance()->IsInBattle &&
		    !GameManager::IsGamePause();
	};
	// A run that has already ended needs no pause panel; the empty string lets the chain go on to
	// the result window.
	auto giveUp = [&] {
		if (!GameManager::IsPlaying()) return std::string();
		return OneAfterAnother([&] { return Press({"CanvasUI/Pause"}); }, [&] { return Press({"Tabs/Option"}); },
		    [&] { return Press({"Options/Home"}); }, [&] { return Press({"Buttons/OK"}); });
	};
	return OneAfterAnother([&] { return Fight(isThrough); }, giveUp, [&] { return Press({"Result/Window/Bar/Home"}); },
	    [&] { return Reach(SCENE_MAINBASE); });
}
