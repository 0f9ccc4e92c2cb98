/*
 * Brings pooled enemies to spawn points in batches and links spawners into chains. A spawner
 * counts down to each batch, brings it one spawn a frame, and keeps a list of those alive that
 * caps the number and decides when a count-based spawner is done. New figures wait switched off
 * until a delayed task lets them act or, if the room has ended, destroys them. A spawner that
 * finishes starts its children, unless the room is over. The trigger and the pressure variant are
 * just other ways into Active.
 */
#include "game/enemies/spawning/EnemyNewSpawner.h"

#include <algorithm>

#include "engine/nav/Navigation.h"
#include "engine/physics/Collider.h"
#include "game/core/EventManager.h"
#include "game/core/GameManager.h"
#include "game/core/PoolManager.h"
#include "game/core/util/TavroUtils.h"
#include "game/data/GameData.h"
#include "game/enemies/EnemyBase.h"
#include "game/enemies/EnemyContainer.h"
#include "game/flow/rules/DifficultDataControl.h"
#include "game/ui/hud/HpBarControl.h"

using namespace GameConstant;

REGISTER_COMPONENT(NewSpawnPoint)
REGISTER_COMPONENT(EnemyNewSpawner)
REGISTER_COMPONENT(EnemyPressureSpawner)
REGISTER_COMPONENT(EnemyNewSpawnerTrigger)

// ---- Places

void SpawnPlaces::Collect(const SceneObject& spawner) {
	if (SceneObject* points = spawner.Find("SpawnPoints")) {
		for (SceneObject* p : points->Children())
			if (p->GetComponent<NewSpawnPoint>()) points_.push_back(p);
	} else {
		LogError(spawner.Path() + ": EnemySpawner没有SpawnPoints节点");
	}
	if (points_.empty()) LogError(spawner.Path() + ": EnemySpawner需要至少一个SpawnPoint");
}

SceneObject* SpawnPlaces::Next(SpawnPointLoopType order) {
	std::erase_if(points_, [](auto& p) { return !p; });
	if (points_.empty()) return nullptr;
	SceneObject* point = points_.front();
	switch (order) {
		case SpawnPointLoopType::Loop: std::rotate(points_.begin(), points_.begin() + 1, points_.end()); return point;
		case SpawnPointLoopType::Random: return World::Current()->random.Pick(points_);
		case SpawnPointLoopType::Yoyo: break;
	}
	// From points A, B, C it goes A, B, C, C, B, A, A: the list is reversed at its end, and so the
	// end points come twice in a row. The min keeps the index valid when points have vanished
	// since the last call.
	point = points_[std::min(yoyoIndex_, points_.size() - 1)];
	if (++yoyoIndex_ >= points_.size()) {
		std::reverse(points_.begin(), points_.end());
		yoyoIndex_ = 0;
	}
	return point;
}

std::vector<Ref<EnemyBase>> SpawnPlaces::Spawn(EnemyContainer& room, const std::vector<EnemyData>& kinds,
    SpawnPointLoopType order, float radius, bool isDefaultSearchRange) {
	SceneObject* point = Next(order);
	if (!point || kinds.empty()) return {};
	const EnemyData& data = room.world->random.Pick(kinds);
	if (data.enemyGo.empty()) return {};
	Vec3 place = point->Position() + TavroUtils::RandomOnSphere(radius, true);
	room.world->Get<Navigation>().NearestPoint(place, 8, &place);
	SceneObject* made = PoolManager::CreatePool(data.enemyGo, room.object);
	if (!made) return {};
	made->SetPose({place, LookRotation(-Forward)});
	std::vector<Ref<EnemyBase>> batch;
	// One template may hold several enemies; they are counted one by one but share a batch.
	for (EnemyBase* e : made->GetAllInChildren<EnemyBase>()) {
		e->IsAdEnemy = data.isAdEnemy;
		e->IsSupportEnemy = data.isSupport;
		e->InitSpawnEnemy(data.level, isDefaultSearchRange);
		e->object->SetActive(false);
		e->ShowPuff();
		batch.push_back(e);
	}
	return batch;
}

// ---- The spawner

void EnemyNewSpawner::Init() {
	// Active calls this too, so a spawner also works when it is started before its own OnCreate;
	// the flag keeps the places from being collected twice.
	if (isInit_) return;
	isInit_ = true;
	room_ = object->GetInParents<EnemyContainer>();
	places_.Collect(*object);
	SceneObject* next = object->Find("Child");
	if (!next) return LogTrace(object->Path() + ": EnemySpawner没有Child节点"); // no fault: the last of a chain has none
	for (SceneObject* s : next->Children())
		if (auto* spawner = s->GetComponent<EnemyNewSpawner>()) childSpawners_.push_back(spawner);
}

std::string EnemyNewSpawner::Flaw() const {
	if (limitEnemyNumbers <= 0 || onceSpawnCount <= 0) return "with limitEnemyNumbers or onceSpawnCount at 0 it brings nobody";
	for (const EnemyData& enemy : enemyData) {
		auto* figure = world->assets.Exists(enemy.enemyGo) ? world->assets.Load<Template>(enemy.enemyGo) : nullptr;
		if (figure && !figure->Original()->GetInChildren<EnemyBase>(true)) return "'" + enemy.enemyGo + "' is no enemy";
	}
	return {};
}

bool EnemyNewSpawner::IsRoomOver() const { return !room_ || room_->IsWon(); }

void EnemyNewSpawner::Active() {
	Init();
	if (IsActive || !room_ || room_->IsClear) return;
	IsActive = true;
	// Also drops references that have become empty.
	auto forget = [this](EnemyBase* e) { std::erase_if(aliveEnemy_, [e](auto& a) { return !a || a.Get() == e; }); };
	EventManager::StartListening(EVENT_KILL_ENEMY, this, forget);
	EventManager::StartListening(EVENT_ENEMY_CHANGE_FRIEND, this, forget);
	nextSpawnCoolDown_ = startDelay;
	leftInBatch_ = 0;
	if (auto* bars = HpBarControl::Instance(); bars && IsBossSpawner && GameData::CurrentGameType() != GameType::CrazyStage)
		bars->BossWarningShow();
}

void EnemyNewSpawner::InActive() {
	if (!IsActive) return;
	IsActive = false;
	EventManager::StopListening(EVENT_KILL_ENEMY, this);
	EventManager::StopListening(EVENT_ENEMY_CHANGE_FRIEND, this);
	if (IsRoomOver()) {
		// Bring destroys the batch with this number when its wait is over. The initial 0 matches
		// none, as numbers begin at 1.
		calledOffBatch_ = lastBatch_;
		return;
	}
	for (auto& next : childSpawners_)
		if (next) next->Active();
}

void EnemyNewSpawner::OnUpdate(float dt) {
	if (!GameManager::IsRunning() || !IsActive || !room_ || room_->IsClear) return;
	activeTime_ += dt;
	nextSpawnCoolDown_ -= dt;
	bool full = int(aliveEnemy_.size()) >= limitEnemyNumbers;
	// While full, the countdown is set back each frame, so a new batch is due only a whole
	// spawnInterval after a place has come free.
	if (full || nextSpawnCoolDown_ <= 0) {
		if (!full) leftInBatch_ += onceSpawnCount;
		nextSpawnCoolDown_ = spawnInterval;
	}
	if (leftInBatch_ > 0) { // one a frame, for it takes a while to make a new one
		leftInBatch_--;
		Spawn();
	}
	CheckFinish();
}

void EnemyNewSpawner::CheckFinish() {
	if (!IsActive) return;
	if (IsRoomOver()) return InActive();
	if (finishType == SpawnerFinishType::ByTime) {
		// activeTime_ includes the delay, so a startDelay of 1 and a finishTime of 30 end it after
		// 31 s.
		if (activeTime_ >= finishTime + startDelay) InActive();
	} else if (HasEnough()) {
		// Tested before the clearing below, so the end can come a frame after the last one has
		// gone. Those still spawning stay in the list and hold the spawner open.
		if (aliveEnemy_.empty()) return InActive();
		std::erase_if(aliveEnemy_, [](auto& e) { return !e || e->IsFriend || (!e->IsSpawning && !e->IsActive); });
	}
}

void EnemyNewSpawner::Spawn() {
	// Checked once per spawn, not per enemy: with 49 of 50 brought, a template of three still
	// makes 52.
	if (HasEnough()) return;
	std::vector<Ref<EnemyBase>> batch = places_.Spawn(*room_, enemyData, pointLoopType, spawnRadius, IsDefaultSearchRange);
	for (auto& e : batch) {
		if (IsBossSpawner) {
			e->CrazyStageBoss();
			if (auto* bars = HpBarControl::Instance()) bars->BossWarningShow();
		}
		aliveEnemy_.push_back(e);
		totalSpawnCount_++;
	}
	if (!batch.empty()) Run(Bring(std::move(batch), ++lastBatch_));
}

Task EnemyNewSpawner::Bring(std::vector<Ref<EnemyBase>> batch, int number) {
	co_await Seconds(SpawnPlaces::AppearTime);
	for (auto& e : batch) {
		if (!e || !e->IsSpawning) continue; // the end of the room took it along
		if (!room_ || room_->IsClear || number == calledOffBatch_) {
			e->DestroyOnly();
			continue;
		}
		e->object->SetActive(true);
		e->SpawnEnemyActive();
	}
}

void EnemyPressureSpawner::Active() {
	// Below the level it doesn't start, and so it doesn't start its children either.
	if (int(DifficultDataControl::GetDifficultValue(DifficultType::EnemyAdd)) >= DifficultEnemyAddLevel)
		EnemyNewSpawner::Active();
}

void EnemyNewSpawnerTrigger::OnCreate() { object->SetLayer(LayerMask_Trigger); }
void EnemyNewSpawnerTrigger::OnTriggerEnter(Collider& other) {
	if (other.object->Layer() != LayerMask_Player) return;
	if (GameData::CurrentGameType() != GameType::Potato)
		if (auto* spawner = object->GetInParents<EnemyNewSpawner>()) spawner->Active();
	// It serves once; in Potato mode it goes too, without starting anything.
	object->SetActive(false);
}
