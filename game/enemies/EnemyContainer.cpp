/*
 * Keeps one room's enemies on lists, counts its kills and decides when the room is won. Active
 * makes this the room that Instance answers with; enemies then come in through AddEnemy and go out
 * through RemoveEnemy. Each removal, and a timer about once a second, leads to CheckLevelFinish.
 * Winning has two steps: IsPrepareClear says that the objective is met, and Disable sets IsClear
 * when the room is shut, after which EndRemaining touches nobody.
 */
#include "game/enemies/EnemyContainer.h"

#include <algorithm>
#include <cmath>

#include "game/actors/PlayerContainer.h"
#include "game/actors/QuibPlayer.h"
#include "game/actors/SwallowTip.h"
#include "game/actors/companions/HostageSlime.h"
#include "game/core/EventManager.h"
#include "game/core/GameManager.h"
#include "game/core/ResMgr.h"
#include "game/core/util/TavroUtils.h"
#include "game/data/GameData.h"
#include "game/enemies/EnemyBase.h"
#include "game/enemies/spawning/EnemyNewSpawner.h"
#include "game/enemies/spawning/EnemySpawn.h"
#include "game/flow/rooms/LevelPart.h"
#include "game/flow/rooms/ModeCalls.h"
#include "game/flow/rules/EndlessStageControl.h"
#include "game/flow/rules/StageControl.h"
#include "game/ui/widgets/FlyTipPanel.h"

using namespace GameConstant;

REGISTER_COMPONENT(EnemyContainer)

namespace {
struct CurrentRoom {
	Ref<EnemyContainer> registry;
};
// Stands in for a quota where the room should end by something other than its kill count.
constexpr int NeverByKills = 99999;

template <class T>
bool Has(const std::vector<Ref<T>>& list, const T* item) {
	return std::any_of(list.begin(), list.end(), [item](auto& i) { return i.Get() == item; });
}
template <class T>
void AddOnce(std::vector<Ref<T>>& list, T* item) {
	if (item && !Has(list, item)) list.push_back(item);
}
template <class T>
void Take(std::vector<Ref<T>>& list, const T* item) {
	// Sweeps out references whose object is gone as well, so a list tidies itself whenever
	// somebody is taken off it.
	std::erase_if(list, [item](auto& i) { return !i || i.Get() == item; });
}
} // namespace

EnemyContainer* EnemyContainer::Instance() { return World::Current()->Get<CurrentRoom>().registry; }

void EnemyContainer::OnCreate() {
	enemySpawn_ = object->GetInChildren<EnemySpawn>();
	levelPart = object->GetInParents<LevelPart>();
	for (auto* s : object->GetAllInChildren<EnemyNewSpawner>(true)) allEnemySpawner.push_back(s);
	for (auto* t : object->GetAllInChildren<EnemyNewSpawnerTrigger>(true)) spawnerTriggers.push_back(t);
	// A registry without a LevelPart counts as a battle room, so in Race it still gets a quota of
	// 1.
	auto part = levelPart ? levelPart->partType : LevelPart::PartType::BattlePart;
	GameType type = GameData::CurrentGameType();
	if (part == LevelPart::PartType::SurvivePart || type == GameType::Potato)
		needKillEnemyCount = NeverByKills;
	else if ((type == GameType::Race && part == LevelPart::PartType::BattlePart) ||
	    (type == GameType::MainStageNew && part == LevelPart::PartType::BossPart))
		needKillEnemyCount = 1;
}

void EnemyContainer::OnUpdate(float dt) {
	time_ += dt;
	if (time_ <= 1) return;
	time_ = 0;
	CheckLevelFinish();
	if (GameData::CurrentGameType() == GameType::MainStageNew) AdviseWhoWaits(WaitsForPlayer());
}

/// Nobody is left, and nobody comes before the player crosses a line.
bool EnemyContainer::WaitsForPlayer() const {
	// The check for an empty list matters, since all_of is true for no elements. A line that was
	// crossed or destroyed makes the answer false: its enemies may be on their way.
	return IsActive && !IsWon() && !spawnerTriggers.empty() &&
	    std::ranges::all_of(spawnerTriggers, [](auto& line) { return line && line->object->IsActive(); }) &&
	    std::ranges::all_of(aliveEnemyList, [](auto& e) { return !e || e->IsStaticProp(); });
}

/// The enemies come with the player's first steps, while his body's time runs already.
void EnemyContainer::AdviseWhoWaits(bool waits) {
	constexpr int AdviceEvery = 3; // s
	// Counts checks in a row, so the tip comes at 3, 6, 9 and so on, and one check without waiting
	// starts it over. OnUpdate calls this in MainStageNew, while CheckLevelFinish gets to its call
	// in EndlessStage, so the two don't disturb each other's count.
	waited_ = waits ? waited_ + 1 : 0;
	if (waited_ && waited_ % AdviceEvery == 0) FlyTipPanel::ShowFlyTip(TavroUtils::GetString("Run:Begin"));
}

// ---- Waking and shutting

void EnemyContainer::Active() {
	// Comes before the early return, so that walking back into a cleared room makes it the current
	// one again.
	world->Get<CurrentRoom>().registry = this;
	if (IsActive || IsClear) return;
	IsActive = true;
	GameType type = GameData::CurrentGameType();
	if (type == GameType::CrazyStage)
		world->After(this, 0.5f, [this] { ActiveSpawner(); });
	else if (type == GameType::Potato)
		ActiveSpawner();
	// Must be done before OnContainerActive fires, which in Race happens at once, so that
	// listeners find the shares worked out.
	ShareOutGold();
	if (type == GameType::Race)
		OnContainerActive();
	else
		world->After(this, type == GameType::Learning ? 0.1f : 0.8f, [this] { OnContainerActive(); });
}

void EnemyContainer::ShareOutGold() {
	GameType type = GameData::CurrentGameType();
	if (type == GameType::MainStageNew) {
		gold = StageControl::CurrentRoomGold();
	} else if (type == GameType::EndlessStage) {
		// The pig room asks for one kill more, and this has to precede the division below: a quota
		// of 50 becomes 51.
		if (EndlessStageControl::Instance()->GetCurrentPartType() == EndlessPartType::GoldPig) needKillEnemyCount++;
		gold = EndlessStageControl::Instance()->GetGoldByPartNo();
	} else {
		return;
	}
	// Whole division with a floor of 1: 120 gold for 50 kills pays 2 each, and 30 gold would give
	// 0 but pays 1. The shares therefore need not add up to the budget.
	avgGold = needKillEnemyCount > 0 ? std::max(1, gold / needKillEnemyCount) : 1;
}

void EnemyContainer::ActiveSpawner() {
	for (SceneObject* child : object->Children())
		if (auto* spawner = child->GetComponent<EnemyNewSpawner>()) spawner->Active();
	ModeCalls::WaveStarted();
}

void EnemyContainer::Disable() {
	if (IsClear) return;
	if (IsActive)
		ClearAllEnemy();
	else // a resumed room that was won: nobody is seen to leave
		EndRemaining([](EnemyBase& e) { e.DestroyOnly(); });
	IsActive = false;
	// Set after the enemies are ended, because EndRemaining returns at once when IsClear is true.
	IsClear = true;
	auto* party = PlayerContainer::Instance();
	if (party && party->MasterPlayer && party->MasterPlayer->swallowTip) party->MasterPlayer->swallowTip->HideTip();
}

// ---- Who is in the room

void EnemyContainer::AddEnemy(EnemyBase* e) {
	if (Has(aliveEnemyList, e)) return;
	aliveEnemyList.push_back(e);
	// CanBeTarget is asked at this moment; a later change of its answer doesn't move the enemy
	// between the lists.
	if (e->CanBeTarget()) targetEnemyList.push_back(e);
	// While this flag is up, the kill count can't win the room; RemoveEnemy takes it down.
	if ((e->IsBossClass() || e->IsBoss()) && levelPart) levelPart->IsBossPart = true;
}

void EnemyContainer::RemoveEnemy(EnemyBase* e) {
	// The enemy stays on the alive list while its kill is announced, so a listener could lead back
	// here. The leaving_ list keeps it from being counted twice.
	if (!Has(aliveEnemyList, e) || Has(leaving_, e)) return;
	// Has to run before the lists are emptied, since only those on the target list count. Support
	// enemies and props go without adding to the quota.
	if (Has(targetEnemyList, e) && !e->IsSupportEnemy && !e->IsStaticProp()) KillEnemyCount++;
	leaving_.push_back(e);
	EventManager::TriggerEvent(EVENT_KILL_ENEMY, e);
	for (auto* list : {&leaving_, &aliveEnemyList, &targetEnemyList, &hypnotizedEnemyList}) Take(*list, e);
	if ((e->IsBossClass() || e->IsBoss()) && levelPart) levelPart->IsBossPart = false;
	CheckLevelFinish();
}
void EnemyContainer::Forget(EnemyBase* e) {
	for (auto* list : {&aliveEnemyList, &targetEnemyList, &hypnotizedEnemyList, &friendEnemyList, &lightningBallEnemyList})
		Take(*list, e);
}

void EnemyContainer::AddRebornEnemy(const std::string& path, Vec3 position, std::function<void(EnemyBase*)> onCreate) {
	ResMgr::InstantiatePrefab(path, Pose{position}, object, [onCreate](SceneObject* made) {
		auto* enemy = made ? made->GetInChildren<EnemyBase>() : nullptr;
		if (!enemy) return;
		// The enemy is set up and woken before onCreate sees it, so the callback gets one that is
		// already in the fight.
		enemy->InitSpawnEnemy(1, false);
		enemy->SpawnEnemyActive();
		if (onCreate) onCreate(enemy);
	});
}
void EnemyContainer::AddFriendEnemy(EnemyBase* e) { AddOnce(friendEnemyList, e); }
void EnemyContainer::RemoveFriendEnemy(EnemyBase* e) { Take(friendEnemyList, e); }
void EnemyContainer::AddLightningBallEnemy(EnemyBase* e) { AddOnce(lightningBallEnemyList, e); }
void EnemyContainer::RemoveLightningBallEnemy(EnemyBase* e) { Take(lightningBallEnemyList, e); }
void EnemyContainer::AddHypnotizedEnemy(EnemyBase* e) { AddOnce(hypnotizedEnemyList, e); }
void EnemyContainer::RemoveHypnotizedEnemy(EnemyBase* e) { Take(hypnotizedEnemyList, e); }
void EnemyContainer::AddHostageSlime(HostageBase* h) { AddOnce(unsavedHostageSlimeList, h); }
void EnemyContainer::RemoveHostageSlime(HostageBase* h) { Take(unsavedHostageSlimeList, h); }

// ---- Winning the room

bool EnemyContainer::IsTargetEnemyClear() const {
	// Outside EndlessStage the answer is false even in an empty room, so CheckLevelFinish then
	// neither wins by emptiness nor calls LevelClear; there it can still set IsPrepareClear by
	// kills.
	if (GameData::CurrentGameType() != GameType::EndlessStage) return false;
	return std::none_of(targetEnemyList.begin(), targetEnemyList.end(),
	    [](auto& e) { return e && !e->IsStaticProp() && !e->IsAdEnemy && !e->IsFriend && e->object->IsActive(); });
}

void EnemyContainer::CheckLevelFinish() {
	if (IsClear) return;
	if (levelPart && levelPart->partType == LevelPart::PartType::Clean) return; // its game ends it
	if (IsActive && !IsPrepareClear && IsTargetEnemyClear()) {
		bool spawns = std::any_of(
		    allEnemySpawner.begin(), allEnemySpawner.end(), [](auto& s) { return s && s->IsActive && !s->IsSupportSpawner; });
		bool armed =
		    std::any_of(spawnerTriggers.begin(), spawnerTriggers.end(), [](auto& t) { return t && t->object->IsActive(); });
		// An empty room is won only if nothing more can come: no running spawner apart from
		// support ones, and no line left to cross.
		if (!spawns && !armed) IsPrepareClear = true;
		AdviseWhoWaits(!spawns && armed && GameManager::IsRunning()); // before a run begins, a sign says it
	}
	if (!IsPrepareClear) {
		// With a quota of 1 in a boss room, a henchman's death meets the count, but IsBossPart
		// holds the win back until the boss is removed.
		if (KillEnemyCount < needKillEnemyCount || (levelPart && levelPart->IsBossPart)) return;
		IsPrepareClear = true;
	}
	if (IsTargetEnemyClear() && levelPart) levelPart->LevelClear();
}

/// Ends the enemies that a room takes with it; what happens to one may end others.
void EnemyContainer::EndRemaining(const std::function<void(EnemyBase&)>& end) {
	if (IsClear) return;
	if (enemySpawn_) enemySpawn_->ClearAllWave();
	// Walks over a copy, because ending one enemy changes the list. Each is looked up again before
	// its turn, as an earlier death may have taken it along. The body that the player controls is
	// spared.
	for (auto& e : std::vector(aliveEnemyList))
		if (e && !e->IsControlled && !e->IsAdEnemy && Has(aliveEnemyList, e.Get()) && !Has(leaving_, e.Get())) end(*e);
}
void EnemyContainer::ClearAllEnemy() {
	EndRemaining([](EnemyBase& e) { e.ClearByLevelEnd(); });
}
void EnemyContainer::KillAllEnemy() {
	EndRemaining([](EnemyBase& e) { e.Dead({}); });
}
void EnemyContainer::KillAll() {
	if (isFinishing_) return; // the boss's death kills the rest, and one of them may be another elite
	isFinishing_ = true;
	// Set before the killing, so that the checks made by each RemoveEnemy, and the rewards that
	// ask IsWon, already see a won room.
	IsPrepareClear = true;
	KillAllEnemy();
	StageFinish();
}
void EnemyContainer::DebugKillAll() {
	// With a boss present, this first call may already reach KillAll by way of EndBossRoom;
	// isFinishing_ then stops the second.
	KillAllEnemy();
	KillAll();
}
void EnemyContainer::ClearCurrentLevelPart() {
	KillEnemyCount = needKillEnemyCount;
	ClearAllEnemy();
	IsPrepareClear = true;
}

void EnemyContainer::StageFinish() {
	if (levelPart) levelPart->IsFinshDoorOpen = false;
	ModeCalls::FinalBlow();
	TavroUtils::TimeScale(0.2f);
	world->Run(FinishRun(this));
}
// Static and with a Ref instead of `this`, because the room may be destroyed while the routine
// waits.
Task EnemyContainer::FinishRun(Ref<EnemyContainer> self) {
	// Real time, as the game runs at 0.2 here: half a real second is a tenth of a second in the
	// game.
	co_await RealSeconds(0.5);
	if (self && self->levelPart) self->levelPart->LevelClear();
	co_await ModeCalls::EndAfterFinalBlow(self.Get());
}
