/*
 * Runs the attacks on the home base. EnemyMainBase sends attackers until a batch has its kills,
 * then a boss, whose death leaves a chest and leads to the next InitBatch. Kills, batch, boss
 * health and the waiting chest are saved as they change, and Begin and InitBatch rebuild the fight
 * from them, so a change has to be saved before InitBatch runs. FrontSpawner supplies the places,
 * also for RunGirlMainBase, which sends out runners with a chaser each.
 */
#include "game/homebase/defence/AttackWaves.h"

#include "engine/anim/Animator.h"
#include "game/core/GameManager.h"
#include "game/core/PoolManager.h"
#include "game/core/save/GamePlayerPrefs.h"
#include "game/core/save/SavedCount.h"
#include "game/core/sound/Sound2D.h"
#include "game/core/util/TavroUtils.h"
#include "game/data/GameData.h"
#include "game/homebase/defence/Attackers.h"
#include "game/homebase/defence/DefencePanels.h"
#include "game/homebase/defence/DefenceRules.h"
#include "game/homebase/defence/MainEnemyContainer.h"
#include "game/modes/city/CrazyStageManager.h"

using GameConstant::LootObject;

REGISTER_COMPONENT(MainSceneSpawnPoint)
REGISTER_COMPONENT(MainSceneChestTrigger)
REGISTER_COMPONENT(FrontSpawner)
REGISTER_COMPONENT(EnemyMainBase)
REGISTER_COMPONENT(RunGirlMainBase)

namespace {
constexpr const char *RunnersKey = "MainSceneCreateGirlCount", *RunnersDayKey = "MainSceneDay";
constexpr float PourTime = 1, ChestOpenTime = 1.2f, ChestHideTime = 0.5f; // s
constexpr float FirstSpawnDelay = 3; // s
constexpr int MostAttackers = 50, NoChest = -1;
constexpr size_t MostChests = 5; // the oldest is emptied into the newest
} // namespace

// ---- The chest

void MainSceneChestTrigger::Owe() {
	// Books only what isn't booked yet, so it may be called again: 100 sugar adds 100, then 0, and
	// after 30 more are merged in, 30. Once the chest is open its sugar shrinks as it is thrown,
	// and the difference would be wrong.
	if (!isOpen_) MainEnemyContainer::AddPending(LootObject::Sugar, Sugar - std::exchange(OwedSugar, Sugar));
}

void MainSceneChestTrigger::Triggered() {
	if (std::exchange(isTriggered_, true)) return;
	animator->Play("Open");
	Sound2D::PlayEffect("Audio/openbox");
}

void MainSceneChestTrigger::ChestOpened() {
	ED_OnTrigger();
	// Has to come before isOpen_ is set, as it does nothing for an open chest.
	Owe();
	isOpen_ = true;
	MainEnemyContainer::AddPending(LootObject::Diamond, Diamond);
	Run(Vanish());
}

void MainSceneChestTrigger::OnDisable() {
	// If an open chest goes before it is empty, the rest is paid straight out and taken off the
	// pending sum. A closed one pays nothing here.
	if (!isOpen_ || world->IsEnding()) return;
	MainEnemyContainer::AddPending(LootObject::Sugar, -Sugar);
	GameData::Instance()->AddResourceByType(GameConstant::ResType::Sugar, std::exchange(Sugar, 0));
	MainEnemyContainer::AddPending(LootObject::Diamond, -Diamond);
	GameData::Instance()->AddResourceByType(GameConstant::ResType::Diamond, std::exchange(Diamond, 0));
}

Task MainSceneChestTrigger::OpenAni(LootObject kind, int& left) {
	// Set once from the first frame so that the pouring takes about a second: 300 at 60 frames a
	// second give 5 a frame. Small amounts go one by one, so 20 take 20 frames.
	int each = std::max(1, int(std::nearbyint(float(left) * world->time.delta / PourTime)));
	while (left > 0) {
		int thrown = std::min(each, left);
		// Lowered before the throw and the wait, so that OnDisable finds exactly what is still
		// inside.
		left -= thrown;
		MainEnemyContainer::AddPending(kind, -thrown);
		MainEnemyContainer::Instance()->ThrowReward(kind, object->Position(), thrown);
		co_await NextFrame();
	}
}

Task MainSceneChestTrigger::Vanish() {
	TaskHandle sugar = Run(OpenAni(LootObject::Sugar, Sugar)), diamonds = Run(OpenAni(LootObject::Diamond, Diamond));
	// Stays for the opening time at least, and longer until both kinds are thrown.
	co_await RealSeconds(ChestOpenTime);
	while (world->tasks.IsRunning(sugar) || world->tasks.IsRunning(diamonds)) co_await NextFrame();
	animator->Play("Hide");
	world->Destroy(object, ChestHideTime);
}

// ---- Places

std::vector<Vec3> FrontSpawner::OpenPoints(const SceneObject& holder) {
	std::vector<Vec3> open;
	for (auto* point : holder.GetAllInChildren<MainSceneSpawnPoint>())
		if (point->i_UnlockLevel <= CrazyStageManager::GetCurrentStageLevel()) open.push_back(point->object->Position());
	return open;
}

bool FrontSpawner::InitSpawnPoints() {
	// Copied afresh each time, which also undoes the reversals of a yoyo order and takes in points
	// that a new level opens.
	spawnPoints_ = OpenPoints(*SpawnPoints);
	targetPoints_ = OpenPoints(*TargetPoints);
	turn_ = 0;
	if (spawnPoints_.empty()) LogError("EnemySpawner需要至少一个SpawnPoint");
	if (targetPoints_.empty()) LogError("EnemySpawner需要至少一个TargetPoints");
	return !spawnPoints_.empty() && !targetPoints_.empty();
}

Vec3 FrontSpawner::NextSpawnPlace() {
	if (pointLoopType == SpawnPointLoopType::Random) return Around(TavroUtils::RandomList(spawnPoints_));
	Vec3 point = spawnPoints_[turn_];
	turn_ = (turn_ + 1) % spawnPoints_.size();
	// Reversing at the end of each round visits the end points twice in a row: A, B, C, C, B, A,
	// A. The list must not be empty here.
	if (turn_ == 0 && pointLoopType == SpawnPointLoopType::Yoyo) std::ranges::reverse(spawnPoints_);
	return Around(point);
}

Vec3 FrontSpawner::Around(Vec3 point) const { return point + TavroUtils::RandomOnSphere(spawnRadius, true); }

// ---- Batches

void EnemyMainBase::OnStart() {
	started_ = true;
	Begin();
}
void EnemyMainBase::OnEnable() {
	// The first enabling is left to OnStart; later ones begin the fight anew from the save.
	if (started_) Begin();
}

void EnemyMainBase::Begin() {
	for (auto& enemy : std::exchange(aliveEnemy_, {}))
		if (enemy) world->Destroy(enemy->object->Parent());
	for (auto& runner : std::exchange(runners_, {}))
		if (runner) world->Destroy(runner->object->Parent());
	isSpawning_ = InitSpawnPoints();
	// At least one row has to follow those that appear once, or RowOf would divide by zero.
	if (int(batchDatas.size()) <= batch_NoRepetition) {
		isSpawning_ = false;
		return LogError(object->Path() + ": batchDatas needs more rows than batch_NoRepetition");
	}
	nextSpawnCoolDown_ = FirstSpawnDelay;
	nextGirlSpawnCoolDown_ = spawnGidrInterval;
	InitBatch();
	// A chest that was left waiting is put back. CreateCheat ignores it if it still stands.
	if (int waiting = GamePlayerPrefs::GetInt(Defence::ChestKey, NoChest); waiting != NoChest)
		CreateCheat(waiting, MainEnemyContainer::Instance()->LootSpot());
}

bool EnemyMainBase::IsOutsider(int batch) const {
	if (batch <= i_OutsiderMaxBath) return std::ranges::count(outsiderBaths, batch) > 0;
	// Past the listed batches they come at a fixed interval: with a maximum of 10 and an interval
	// of 3, these are 13, 16 and 19.
	return (batch - i_OutsiderMaxBath) % std::max(i_OutsiderIntervals, 1) == 0;
}

const EnemyMainBase::BatchData& EnemyMainBase::RowOf(int batch) const {
	int own = batch_NoRepetition, repeated = int(batchDatas.size()) - own;
	// Batches count from 1. With 8 rows of which 5 appear once, batch 5 takes index 4, batches 6
	// to 8 take 5 to 7, and batch 9 starts again at 5.
	return batchDatas[size_t(batch <= own ? batch - 1 : own + (batch - own - 1) % repeated)];
}

GameConstant::RoleType EnemyMainBase::BossOf(int batch) const {
	auto& boss = RowOf(batch).boss;
	auto* actor = boss ? boss->Original()->GetInChildren<MainSceneEnemy>(true) : nullptr;
	return actor ? actor->Role() : GameConstant::RoleType{};
}

std::vector<int> EnemyMainBase::GetAllBathIndex(int batch) const {
	while (batch > 1 && !IsOutsider(batch - 1)) batch--;
	// The span runs from just after the previous outsider batch up to and including the next. With
	// outsiders at 3 and 6, batch 5 gives 4, 5 and 6.
	std::vector span{batch};
	while (!IsOutsider(batch)) span.push_back(++batch);
	return span;
}

void EnemyMainBase::InitBatch() {
	batch_ = SavedLevel(Defence::BatchKey);
	kills_ = SavedCount(Defence::KillsKey);
	std::vector<MainEnemySliderUITriggerUI::Batch> batches;
	passedKills_ = spanKills_ = 0;
	for (int batch : GetAllBathIndex(batch_)) {
		int kills = GetNeedKillEnemy(batch);
		batches.push_back({kills, BossOf(batch)});
		spanKills_ += kills;
		// The bar covers the whole span: if its batches need 10, 12 and 14 kills, 3 kills into the
		// second fill 13 of 36.
		if (batch < batch_) passedKills_ += kills;
	}
	if (auto* bar = MainEnemySliderUITriggerUI::Instance()) bar->UpdateKillEnemyPr(batches, spanKills_, passedKills_);
	// All attackers had fallen before the save was read, so the boss was due; it returns with the
	// share of health it had left.
	if (kills_ >= GetNeedKillEnemy(batch_)) SpawnBoss(GamePlayerPrefs::GetFloat(Defence::BossHpKey, 1));
	UpdateKillEnemy();
}

void EnemyMainBase::UpdateKillEnemy() const {
	if (auto* bar = MainEnemySliderUITriggerUI::Instance()) bar->SetFill(float(passedKills_ + kills_) / float(spanKills_));
}

void EnemyMainBase::OnUpdate(float dt) {
	if (!isSpawning_) return;
	if ((nextSpawnCoolDown_ -= dt) <= 0) {
		// No more attackers are out than kills are missing. In batch 3 the limit is 16, but with
		// 15 of 20 kills done and 4 alive there is room for 1. While the boss is out the room is
		// below zero and nobody joins it.
		int room = std::min({2 * batch_ + 10, MostAttackers, GetNeedKillEnemy(batch_) - kills_}) - int(aliveEnemy_.size());
		for (int i = 0; i < std::min(onceSpawnCount, room); i++) SpawnAttacker();
		nextSpawnCoolDown_ = spawnInterval;
	}
	if ((nextGirlSpawnCoolDown_ -= dt) <= 0) {
		CreateGirl();
		nextGirlSpawnCoolDown_ = spawnGidrInterval;
	}
}

// ---- Attackers and bosses

MainSceneEnemy* EnemyMainBase::Spawn(const Asset<Template>& kind, Vec3 place, const std::vector<Vec3>& targets) {
	// Null when spawning is off, there is no target or the pool has nothing to give; callers have
	// to check.
	SceneObject* made = isSpawning_ && !targets.empty() ? PoolManager::CreatePool(kind.Path(), tran_Enemy) : nullptr;
	auto* enemy = made ? made->GetInChildren<MainSceneEnemy>(true) : nullptr;
	if (!enemy) return nullptr;
	Vec3 target = TavroUtils::RandomList(targets);
	made->SetPose({place});
	enemy->object->SetPose({place, LookRotation(Flat(target - place))});
	enemy->object->SetActive(true);
	enemy->SetTarget(target);
	PoolManager::CreatePoolAsync(
	    "Effect/Prefabs/Enemy_Spawn_Hit_once", nullptr, [place](SceneObject* effect) { effect->SetPosition(place); });
	aliveEnemy_.push_back(enemy);
	MainEnemyContainer::Instance()->AddEnemy(*enemy);
	KeepInStock(*made);
	return enemy;
}

/// The pool would keep the largest crowd that there ever was of each kind. So one that is new replaces the longest unused.
void EnemyMainBase::KeepInStock(SceneObject& body) {
	// Moves the body to the end, so that the list runs from the longest unused to the latest.
	std::erase_if(stock_, [&body](auto& other) { return !other || other == &body; });
	stock_.push_back(&body);
	auto unused = std::ranges::find_if(stock_, [](auto& other) { return !other->IsActive(); });
	// Bodies in use are never removed, so the stock may exceed the limit while all of them are
	// active.
	if (stock_.size() <= MostAttackers || unused == stock_.end()) return;
	(*unused)->SetParent(tran_Enemy); // out of the pool's reach for the rest of the frame
	world->Destroy(*unused);
	stock_.erase(unused);
}

void EnemyMainBase::SpawnAttacker() {
	MainSceneEnemy* enemy = Spawn(TavroUtils::RandomList(RowOf(batch_).enemys), NextSpawnPlace(), targetPoints_);
	if (!enemy) return;
	enemy->SetLook(CrazyStageManager::GetCurrentStageLevel() - 1);
	enemy->SetHp(Defence::AttackerHp(batch_), 1);
	enemy->ED_OnEnemyKill.Add(this, &EnemyMainBase::OnEnemyKill);
}

void EnemyMainBase::SpawnBoss(float hpP) {
	// Settled when the boss appears, as OnBossKill needs it to choose between a new level and the
	// next batch.
	b_OutsideDefenseActive_ = IsOutsider(batch_);
	MainSceneEnemy* boss = Spawn(RowOf(batch_).boss, Around(BossSpawnPoint->Position()), OpenPoints(*BossTargetPoints));
	if (!boss) return;
	boss->SetHp(Defence::BossHp(batch_), hpP);
	boss->SetLevel(batch_);
	boss->ED_OnEnemyKill.Add(this, &EnemyMainBase::OnBossKill);
	// Saved at each hit, so that a boss keeps its wounds when the fight is rebuilt.
	boss->ED_OnEnemyHit.Add(this, [](float left) { GamePlayerPrefs::SetFloat(Defence::BossHpKey, left); });
}

void EnemyMainBase::OnEnemyKill(MainSceneEnemy& enemy) {
	std::erase(aliveEnemy_, &enemy);
	GamePlayerPrefs::SetInt(Defence::KillsKey, ++kills_);
	// Equality brings the boss just once. OnUpdate never sends more attackers than there are kills
	// missing, so the count can't pass the mark.
	if (kills_ == GetNeedKillEnemy(batch_)) {
		GamePlayerPrefs::SetFloat(Defence::BossHpKey, 1);
		SpawnBoss(1);
	}
	UpdateKillEnemy();

	auto& defence = *MainEnemyContainer::Instance();
	addCoin_ += Defence::DiamondsPerKill(batch_) * (1 + defence.ResBonus());
	// Rounds up and carries the excess as a debt, so the total stays right: at 0.4 a kill, the
	// first three kills give 1, 0 and 1, and the next two give nothing.
	float diamonds = std::ceil(addCoin_);
	addCoin_ -= diamonds;
	defence.ThrowRes(LootObject::Diamond, enemy.object->Position(), int(diamonds));
}

void EnemyMainBase::OnBossKill(MainSceneEnemy& boss) {
	std::erase(aliveEnemy_, &boss);
	GamePlayerPrefs::SetFloat(Defence::BossHpKey, 1);
	// The save remembers one waiting chest only, so the older ones book their sugar as pending
	// before the key is overwritten.
	for (auto& waiting : chests_)
		if (waiting) waiting->Owe();
	GamePlayerPrefs::SetInt(Defence::ChestKey, batch_);
	CreateCheat(batch_, boss.object->Position());
	if (std::exchange(b_OutsideDefenseActive_, false)) {
		CrazyStageManager::OnOutsideDefense();
		InitSpawnPoints(); // the new level may open more
	} else {
		GamePlayerPrefs::SetInt(Defence::BatchKey, batch_ + 1);
		GameData::EngineAnalyticsCustom("TowerBatch", {{"batch", std::to_string(batch_ + 1)}});
	}
	// InitBatch reads the count back. With the old one it would send the next boss at once.
	GamePlayerPrefs::SetInt(Defence::KillsKey, 0);
	InitBatch();
}

void EnemyMainBase::CreateCheat(int batch, Vec3 place) {
	std::erase(chests_, nullptr);
	if (std::ranges::any_of(chests_, [batch](auto& chest) { return chest->batch == batch; })) return;
	SceneObject* made = mainSceneChestTrigger ? world->Instantiate(*mainSceneChestTrigger, {object, Pose{place}}) : nullptr;
	auto* chest = made ? made->GetComponent<MainSceneChestTrigger>() : nullptr;
	if (!chest) return;
	chest->batch = batch;
	chest->Sugar = Defence::ChestSugar(batch);
	chest->ED_OnTrigger.Add([batch] {
		// A later boss may have put its own chest under this key, and opening an older one must
		// not erase that.
		if (GamePlayerPrefs::GetInt(Defence::ChestKey, NoChest) == batch) GamePlayerPrefs::SetInt(Defence::ChestKey, NoChest);
	});
	chests_.push_back(chest);
	if (chests_.size() <= MostChests) return;
	// The newest takes over the sugar together with the part already booked, so Owe adds only the
	// rest. One that is triggered already pays for itself and just leaves the list.
	if (MainSceneChestTrigger& oldest = *chests_.front(); !oldest.IsTriggered()) {
		chest->Sugar += oldest.Sugar;
		chest->OwedSugar += oldest.OwedSugar;
		world->Destroy(oldest.object);
	}
	chests_.erase(chests_.begin());
}

// ---- Runners

/// Who has arrived. A village may stay open over midnight.
static int RunnersOfToday() {
	int today = GameManager::Instance()->GetGamePlayDay();
	if (GamePlayerPrefs::GetInt(RunnersDayKey, -1) != today) {
		GamePlayerPrefs::SetInt(RunnersKey, 0);
		GamePlayerPrefs::SetInt(RunnersDayKey, today);
	}
	return SavedCount(RunnersKey);
}

void EnemyMainBase::CreateGirl() {
	if (RunnersOfToday() >= i_MaxGirlCount || !sceneGril || !MainEnemyContainer::Instance()->IsAnyTowerLoaded()) return;
	auto* runner = world->Instantiate(*sceneGril, {tran_Enemy, Pose{NextSpawnPlace()}})->GetInChildren<MainSceneGril>();
	if (!runner) return;
	runner->ED_OnGirlWin.Add(this, [this](MainSceneGril& arrived) {
		// Asks for the count again, since the day may have changed during the run: after midnight
		// it starts from 0 and becomes 1.
		GamePlayerPrefs::SetInt(RunnersKey, RunnersOfToday() + 1);
		std::erase(runners_, &arrived);
	});
	runner->SetTarget(*tran_WinTarget);
	runners_.push_back(runner);
}

// ---- Pairs

void RunGirlMainBase::OnUpdate(float dt) {
	for (auto& pair : pairs_)
		if (pair && pair->Children().empty()) world->Destroy(pair);
	std::erase(pairs_, nullptr);
	int room = limitEnemyNumbers - int(pairs_.size());
	// The countdown moves only while there is room, so a full field pauses it and the remaining
	// time runs on once a pair is gone.
	if (!isSpawning_ || room <= 0 || (nextSpawnCoolDown_ -= dt) > 0) return;
	for (int i = 0; i < std::min(onceSpawnCount, room); i++) Spawn();
	nextSpawnCoolDown_ = spawnInterval;
}

void RunGirlMainBase::Spawn() {
	if (!go_Model) return;
	SceneObject* pair = world->Instantiate(*go_Model, {tran_Enemy, Pose{NextSpawnPlace()}});
	pairs_.push_back(pair);
	Ref chaser = pair->GetInChildren<MainSceneEnemy>();
	auto* runner = pair->GetInChildren<MainSceneGril>();
	if (!chaser || !runner) return LogError(go_Model.Path() + ": a pair needs an attacker and a runner");
	MainEnemyContainer::Instance()->AddEnemy(*chaser);
	runner->ED_OnGirlWin.Add(this, [this, chaser](MainSceneGril&) {
		// The chaser may have been killed before its runner arrives. If it lives, it stops
		// following and heads for a target of its own.
		if (!chaser || chaser->IsDead()) return;
		chaser->b_Follow = false;
		chaser->SetTarget(TavroUtils::RandomList(targetPoints_));
	});
	runner->SetTarget(*tran_WinTarget);
}
