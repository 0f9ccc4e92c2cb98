/*
 * Runs the end of a chapter stage, from the appearing of the reward to the open exit. GameFinish
 * reads the stage's row and reveals the cage or the chest. Once opened, each of them looks up the
 * MainStageFinishLogic among its parents and has it show the portal. In a tutorial, or where the
 * cage isn't needed, the portal shows without a reward. Loot is thrown by tasks that spread it
 * over many frames.
 */
#include "game/flow/stage/ChapterFinish.h"

#include <cmath>

#include "engine/anim/Animator.h"
#include "game/actors/PlayerContainer.h"
#include "game/actors/companions/HostageBase.h"
#include "game/core/GameApplication.h"
#include "game/core/ResMgr.h"
#include "game/core/sound/Sound2D.h"
#include "game/data/GameConfig.h"
#include "game/data/GameData.h"
#include "game/data/tables/StageTables.h"
#include "game/enemies/PatrolPath.h"
#include "game/flow/loot/LootControl.h"
#include "game/flow/panels/ChapterPanels.h"
#include "game/flow/stage/MainStageManager.h"
#include "game/homebase/rules/BuilderDataControl.h"
#include "game/input/JoystickControl.h"

using namespace GameConstant;

REGISTER_COMPONENT(MainStageFinishLogic)
REGISTER_COMPONENT(CageTrigger)
REGISTER_COMPONENT(ChestTrigger)

namespace {
constexpr float RewardLanding = 0.4f; // real s from a cage's or a chest's appearing to its thud
constexpr float BuilderNoticeDelay = 0.5f; // real s
constexpr float CageSprayTime = 2.2f; // s
constexpr float EmptyChestStays = 2; // s
constexpr int LessonChestCoins = 200;

using ThrowLoot = void (*)(LootObject, Vec3, int);

/// The tutorial has no stage row: its exit stands open, and its chest holds a fixed sum.
bool EndsALesson() { return World::Current()->ActiveScene() == SCENE_LEARNING; }

std::string ChapterReward() {
	const StageTemplate* row = MainStageManager::CurrentStageConfig();
	return row ? row->reward : "";
}

/// Throws the same amount in each frame, so much that it takes about that long.
Task SprayLoot(ThrowLoot throwLoot, LootObject kind, Vec3 from, int count, float seconds) {
	// At 60 frames a second, 200 coins in 1 s make 3.3 a frame, rounded to 3, so the spray takes
	// 67 frames. At least one is thrown each frame, as a step of 0 would never end the loop. The
	// step is fixed by the length of the first frame.
	int perFrame = std::max(1, int(std::nearbyint(float(count) * World::Current()->time.delta / seconds)));
	for (; count > 0; count -= perFrame) {
		// The last frame throws just the rest: 2 of those 200 coins.
		throwLoot(kind, from, std::min(perFrame, count));
		co_await NextFrame();
	}
}

/// All that a chest of that name holds; it grows from chapter to chapter.
void SprayRewardDrop(Component& owner, std::string_view chestName, ThrowLoot throwLoot, Vec3 from, float seconds) {
	const auto* drop = GameConfig::Instance()->FindRewardDrop(chestName);
	if (!drop) return;
	const StageTemplate* row = MainStageManager::CurrentStageConfig();
	// Chapter 3 has 2 before it. Without a stage row the drop counts as one of the first chapter.
	int chaptersBefore = row ? row->chapter - 1 : 0;
	for (auto& res : drop->resList) {
		int count = int(GameConfig::GrownCount(res.baseCount, res.addRatio, chaptersBefore));
		// Each resource has its own task, so they spray side by side and not one after the other.
		owner.Run(SprayLoot(throwLoot, res.lootObject, from, count, seconds));
	}
}

void ShowChapterExit(const SceneObject& reward) {
	// The reward has to lie below the finish logic in the scene, or no exit appears.
	if (auto* finish = reward.GetInParents<MainStageFinishLogic>()) finish->ShowDoorTrigger();
}
} // namespace

void MainStageFinishLogic::OnCreate() {
	// All is hidden first, so that a lesson can show its exit again right after.
	for (SceneObject* part : {doorTriggerGo.Get(), portalGo.Get(), cageGo.Get(), chestGo.Get()}) part->SetActive(false);
	if (EndsALesson()) ShowDoorTrigger();
}

void MainStageFinishLogic::GameFinish() {
	if (EndsALesson()) return ShowDoorTrigger();
	std::string reward = ChapterReward();
	if (reward == "builder") return ShowCage();
	if (reward != "chest1" && reward != "chest2" && reward != "boss") return;
	// The looks share one chest object, so exactly one of them is switched on before the chest
	// itself appears.
	chest1Go->SetActive(reward == "chest1");
	chest2Go->SetActive(reward == "chest2");
	chest3Go->SetActive(reward == "boss");
	Reveal(*chestGo);
}

void MainStageFinishLogic::ShowCage() {
	auto* cage = cageGo->GetInChildren<CageTrigger>(true);
	// Asked before the cage is revealed: one that isn't needed would switch itself off in OnStart,
	// and nobody could open it to bring the exit.
	cage && cage->IsNeeded() ? Reveal(*cageGo) : ShowDoorTrigger();
}

void MainStageFinishLogic::Reveal(SceneObject& reward) {
	reward.SetActive(true);
	auto land = [&reward] {
		ResMgr::InstantiatePrefab("Effect/Prefabs/cagebroke_none", &reward);
		GameApplication::Instance()->TapticImpact(VTApplication::TapticImpactType::Heavy);
	};
	world->After(&reward, RewardLanding, land).Real();
}

void MainStageFinishLogic::ShowDoorTrigger() {
	portalGo->SetActive(true);
	doorTriggerGo->SetActive(true);
}

// ---- The cage

bool CageTrigger::IsNeeded() const {
	// Both must hold: the mode is still hidden, and its building isn't unlocked yet.
	return GameData::Instance()->GetGameStatus(UnlockGame) == GameData::GameStatus::Hide &&
	    !BuilderDataControl::IsUnlock(BuilderGameData::BuildingOf(UnlockGame));
}

void CageTrigger::OnStart() {
	if (!IsNeeded()) object->SetActive(false);
}

void CageTrigger::TriggeredWithAction(std::function<void()> closeAction) {
	// Tests and sets the flag in one step, so a second touch unlocks nothing again. The action of
	// such a later call is dropped.
	if (std::exchange(isTriggered_, true)) return;
	onCloseAction_ = std::move(closeAction);
	explosionGo->SetActive(true);
	cageUpGo->SetActive(false);
	GameApplication::Instance()->TapticImpact(VTApplication::TapticImpactType::Medium);
	Sound2D::PlayEffect("Audio/openbox");
	onOpened();
	BuilderGameData::Instance().Unlock(BuilderGameData::BuildingOf(UnlockGame));
	// The stick stays disabled until OnNoticeClosed enables it again, so each way of closing the
	// notice has to end there.
	if (auto* stick = JoystickControl::Instance()) {
		stick->CancelTouch();
		stick->DisableDrag();
	}
	auto tell = [this] {
		// The notice holds a Ref and tests it, as the cage may be gone by the time the player
		// closes it.
		GetBuilderPanel::ShowNewBuilder(UnlockGame, [self = Ref(this)] {
			if (self) self->OnNoticeClosed();
		});
	};
	world->After(this, BuilderNoticeDelay, tell).Real();
}

void CageTrigger::OnNoticeClosed() {
	if (auto* stick = JoystickControl::Instance()) stick->EnableDrag();
	hostageBuildingWorker->MoveToExitDoor(exitPath);
	ShowChapterExit(*object);
	// The caller's action comes last, when the stick works again and the exit is shown.
	if (onCloseAction_) onCloseAction_();
}

void CageTrigger::DropRes() {
	SceneObject* thrower = hostageBuildingWorker ? hostageBuildingWorker->object : object; // he is gone once he has walked out
	SprayRewardDrop(*this, "chest1", LootControl::ThrowResBuilder, thrower->Position(), CageSprayTime);
}

// ---- The chest

void ChestTrigger::Play(const char* state) const {
	if (auto* animator = GetComponent<Animator>()) animator->Play(state);
}

void ChestTrigger::Triggered() {
	// An opened chest returns before the exchange, so touching it again costs no key. Without a
	// key nothing changes, and the player can come back with one.
	if (isTriggered_ || !std::exchange(PlayerContainer::Instance()->HaveKey, false)) return;
	isTriggered_ = true;
	Play("Open");
	Sound2D::PlayEffect("Audio/openbox");
}

void ChestTrigger::ChestOpened() {
	std::string reward = ChapterReward();
	// A "chest1" takes the half second at the end. The same time sets the pace of the spray and
	// the moment when the chest begins to vanish.
	float seconds = EndsALesson() ? 1 : reward == "boss" ? 3.5f : reward == "chest2" ? 1.5f : 0.5f;
	auto throwLoot = [](LootObject kind, Vec3 from, int count) { LootControl::ThrowRes(kind, from, count); };
	// The party sprays: rounding may make that last longer than the chest does.
	PlayerContainer& party = *PlayerContainer::Instance();
	if (EndsALesson())
		party.Run(SprayLoot(throwLoot, LootObject::Coin, object->Position(), LessonChestCoins, seconds));
	else
		SprayRewardDrop(party, reward, throwLoot, object->Position(), seconds);
	world->After(this, seconds, [this] { Vanish(); }).Real();
}

void ChestTrigger::Vanish() {
	Play("Hide");
	// The exit shows as the chest begins to hide, not when it is destroyed 2 s later. The chest
	// must still be in its place then, since the exit is found through its parents.
	ShowChapterExit(*object);
	world->After(this, EmptyChestStays, [this] { world->Destroy(object); });
}
