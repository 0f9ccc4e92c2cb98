/*
 * Carries what happens in a room to the manager or panel of the mode being played, picked by the
 * current game type; a mode that isn't named in a call does nothing there. A final blow has two
 * sides. FinalBlow pays the loot and settles the result at once, while EndAfterFinalBlow returns
 * the task that ends the slow motion and, depending on the mode, opens the walls or turns the
 * state to success.
 */
#include "game/flow/rooms/ModeCalls.h"

#include "engine/render/Particles.h"
#include "game/actors/PlayerBase.h"
#include "game/actors/PlayerContainer.h"
#include "game/actors/companions/HostageSlime.h"
#include "game/actors/modes/RacePlayer.h"
#include "game/core/GameManager.h"
#include "game/core/SceneInstance.h"
#include "game/core/util/TavroUtils.h"
#include "game/data/GameData.h"
#include "game/flow/endless/EndlessFinishLogic.h"
#include "game/flow/endless/EndlessManager.h"
#include "game/flow/loot/LootControl.h"
#include "game/flow/rooms/LevelPart.h"
#include "game/flow/rules/StageControl.h"
#include "game/flow/stage/MainStageManager.h"
#include "game/flow/stage/MainStagePanels.h"
#include "game/modes/city/CrazyResultPanels.h"
#include "game/modes/city/CrazyStageManager.h"
#include "game/modes/race/RacePanels.h"
#include "game/modes/survive/SurviveStageManager.h"
#include "game/modes/waves/PotatoManager.h"
#include "game/run/panels/ItemShops.h"
#include "game/run/panels/PartnerShops.h"
#include "game/run/panels/RewardShops.h"
#include "game/run/rules/PlayerGameState.h"

using namespace GameConstant;

static constexpr float RollOutTime = 3; // real s from the finish line of a race to its success
static constexpr float LingerTime = 1; // real s for which the slow motion outlasts a stage's room
static constexpr float CheerTime = 2; // real s from then to the stage's success

static void Succeed() { GameManager::Instance()->ChangeGameState(GameState::Success); }

// ---- Rooms

static void CrossFinishLine(LevelPart& room) {
	// The start wall of a race's boss room is its finish line. The result is decided here, at the
	// crossing, and the state turns to success 3 s later, so the rolling out can't change it.
	if (room.logicWallControl && room.logicWallControl->StartWall) room.logicWallControl->StartWall->ShowFirework();
	if (SceneObject* body = PlayerContainer::Steered())
		if (auto* car = body->GetComponent<RacePlayer>()) car->b_GameEnd = true;
	if (auto* result = SceneInstance<RacingPanel>()) result->Decide();
	room.world->After(&room, RollOutTime, Succeed).Real();
	if (auto* confetti = TavroUtils::FindComponent<ParticleEffect>(*room.object, "system_end_settlement_loop")) confetti->Play();
}

static void RaceRoomWoke(LevelPart& room) {
	if (room.partType == LevelPart::PartType::BossPart) CrossFinishLine(room);
	if (room.partType == LevelPart::PartType::RacePart && room.logicWallControl && room.logicWallControl->EndWall)
		room.logicWallControl->EndWall->Hide();
}

void ModeCalls::RoomWoke(LevelPart& room) {
	GameType type = GameData::CurrentGameType();
	// Comes before the test for rest rooms, so a race's finish and open walls don't depend on it.
	if (type == GameType::Race) RaceRoomWoke(room);
	if (room.IsRestPart) return;
	if (type == GameType::MainStage) MainStageManager::ActiveLevelPart(room);
	if (type == GameType::SurviveStage) SurviveStageManager::Instance()->StartSurvive();
	if (type == GameType::CrazyStage) CrazyStageManager::Instance()->StartSurvive();
}

void ModeCalls::RoomCleared(LevelPart& room) {
	if (GameData::CurrentGameType() == GameType::MainStage && !room.IsRestPart) MainStageManager::LevelClear(room);
}

void ModeCalls::WaveStarted() {
	if (GameData::CurrentGameType() == GameType::Potato) PotatoManager::Instance()->WaveStart();
}

bool ModeCalls::IsCityBattle() { return CrazyStageManager::Instance()->CrazyBattleMode != GameData::CrazyBattleMode::Simulate; }

// ---- Panels

void ModeCalls::OfferWeapon(HostageSlime& slime) { WeaponShop::GetWeaponShop()->ShowWeaponShop(slime); }
void ModeCalls::PartyIsFull(HostageSlime& slime) { SlimeFullPanel::GetSlimeFullPanel()->Show(slime); }
void ModeCalls::OfferCards(CrazyStageSO::CardType kind) {
	if (!GameManager::IsOver()) CardChoosePanel::GetCardChoosePanel()->Show(kind); // he may have fallen over it
}
void ModeCalls::OpenRelicShop() { RelicShop::GetRelicShop()->Show(); }
void ModeCalls::OpenSmithy() { Smithy::GetSmithy()->Show(); }
void ModeCalls::OpenEliteShop() { EliteShop::GetEliteShop()->Show(); }

void ModeCalls::RoomGave(bool byItsHeart) {
	if (GameData::CurrentGameType() == GameType::EndlessStage) EndlessManager::Instance()->KeepGift(byItsHeart);
}
void ModeCalls::BossCardTaken() {
	if (EndlessFinishLogic* finish = EndlessManager::Instance()->CurrentFinish()) finish->ShowBossReward();
	EndlessManager::Instance()->FinishRoom();
}

void ModeCalls::FinalBlow() {
	GameType type = GameData::CurrentGameType();
	// A stage is settled in its last room only; CrazyStage is settled by any final blow.
	bool isCity = type == GameType::CrazyStage, isStage = type == GameType::MainStageNew && !StageControl::HasMoreRooms();
	if ((!isCity && !isStage) || GameManager::State() == GameState::Fail) return; // he may have fallen too
	// The loot is paid before either panel decides or books.
	LootControl::Instance()->PayAhead(true);
	if (auto* result = isCity ? SceneInstance<CrazyStageSuccessPanel>() : nullptr) result->Decide();
	if (auto* result = isStage ? SceneInstance<MainStageSuccessPanel>() : nullptr) result->Book(true);
}

// ---- The five ways in which a final blow ends a fight

static Task Linger() {
	// Counts real seconds, as game time is slowed down here. The time scale is reset whether or
	// not the room still exists, or the slowness would outlive it.
	co_await RealSeconds(LingerTime);
	TavroUtils::ResetTimeScale();
}

// The Ref is taken by value, so the coroutine keeps its own copy over the wait. It is tested
// afterwards because the room may have gone by then, and success must not reach another scene.
static Task SucceedAfterCheer(Ref<Component> room) {
	co_await RealSeconds(CheerTime);
	if (room) Succeed();
}

// The run goes on, so there is no lingering. The co_return is needed: without it the body would be
// no coroutine and would return no Task.
static Task EndRoomOfRun() {
	TavroUtils::ResetTimeScale();
	co_return;
}

static Task EndChapterRoom(Ref<Component> room) {
	co_await Linger();
	if (room) MainStageManager::HideAllWall();
}

// Walls open 1 s after the blow. If no room follows, success comes 2 s after that, at 3 s in all;
// otherwise the task ends with the walls.
static Task EndMainStageRoom(Ref<Component> room) {
	co_await EndChapterRoom(room);
	if (!StageControl::HasMoreRooms()) co_await SucceedAfterCheer(room);
}

// Success comes right after the lingering, 1 s after the blow, without the 2 s of cheering that
// other fights have.
static Task EndCityFight(Ref<Component> room) {
	co_await Linger();
	if (room) Succeed();
}

static Task EndSingleFight(Ref<Component> room) {
	co_await Linger();
	co_await SucceedAfterCheer(room);
}

// Modes without a case of their own, such as SurviveStage, end as a single fight: 1 s of
// lingering, 2 s of cheering, then success.
Task ModeCalls::EndAfterFinalBlow(Ref<Component> room) {
	switch (GameData::CurrentGameType()) {
		case GameType::EndlessStage:
		case GameType::Potato: return EndRoomOfRun();
		case GameType::MainStage: return EndChapterRoom(room);
		case GameType::MainStageNew: return EndMainStageRoom(room);
		case GameType::CrazyStage: return EndCityFight(room);
		default: return EndSingleFight(room);
	}
}
