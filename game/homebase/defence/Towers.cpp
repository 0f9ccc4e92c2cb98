/*
 * Carries ammunition through to a hit. The station owns the level and the ammunition, and switches
 * its turret on or off as that ammunition comes and goes. A loaded turret gets a target from
 * MainEnemyContainer and turns towards it; the gun waits for its aim, then takes one unit from the
 * station for each shot and launches a pooled projectile. The projectile flies straight ahead
 * without knowing the target, and damages what it meets. Since projectiles are used again, Fire
 * has to reset them before each flight.
 */
#include "game/homebase/defence/Towers.h"

#include "engine/anim/Animator.h"
#include "engine/anim/Feedback.h"
#include "engine/render/MeshShape.h"
#include "engine/render/Particles.h"
#include "engine/render/Trail.h"
#include "engine/ui/Graphic.h"
#include "game/actors/PlayerContainer.h"
#include "game/core/EventManager.h"
#include "game/core/PoolManager.h"
#include "game/core/save/GamePlayerPrefs.h"
#include "game/homebase/defence/Attackers.h"
#include "game/homebase/defence/DefenceRules.h"
#include "game/homebase/defence/MainEnemyContainer.h"
#include "game/homebase/rules/BuilderDataControl.h"
#include "game/missions/rules/DailyTaskManager.h"
#include "game/weapons/HitRecords.h"

REGISTER_COMPONENT(MainSceneTowerContainer)
REGISTER_COMPONENT(MainSceneTower)
REGISTER_COMPONENT(MainSceneTowerFire)
REGISTER_COMPONENT(MainEnemyPool)
REGISTER_COMPONENT(BulletTower)

namespace {
constexpr float TargetSearchTime = 0.1f, TrailFadeTime = 1; // s
constexpr float SightLine = 100; // m
constexpr uint32_t AttackerLayer = 1u << GameConstant::LayerMask_Attacker,
                   StopsTowerShots = AttackerLayer | 1u << GameConstant::LayerMask_Ground | 1u << GameConstant::LayerMask_Wall;

bool IsTowerBuilt(GradesType tower) {
	switch (tower) {
		case GradesType::TowerA: return BuilderDataControl::IsUnlock(BuilderItemType::CrazyStageTower2);
		case GradesType::TowerC: return BuilderDataControl::IsUnlock(BuilderItemType::CrazyStageTower3);
		case GradesType::TowerD: return BuilderDataControl::IsUnlock(BuilderItemType::CrazyStageTower4);
		// The others need no building.
		default: return true;
	}
}

void TurnLocally(SceneObject& pivot, Quat to, float maxDegrees) {
	if (pivot.LocalRotation() != to) pivot.SetLocalRotation(RotateTowards(pivot.LocalRotation(), to, maxDegrees));
}
} // namespace

// ---- The station

void MainSceneTowerContainer::OnStart() {
	EventManager::StartListening(GameConstant::EVENT_BUILDING_UNLOCK, this, [this](BuilderItemType) { CheckUnlock(); });
	// Also asked at the start, for a building that was unlocked before this station began to
	// listen.
	CheckUnlock();
}

void MainSceneTowerContainer::CheckUnlock() {
	std::string key = Defence::UnlockKey(en_GradesType);
	if (GamePlayerPrefs::GetInt(key) == 1 || !IsTowerBuilt(en_GradesType)) return;
	// Written before UpdateLevel, which reads this key to learn whether the tower is open.
	GamePlayerPrefs::SetInt(key, 1);
	UpdateLevel();
}

void MainSceneTowerContainer::UpdateLevel() {
	isUnlocked_ = Defence::IsUnlocked(en_GradesType);
	go_lock->SetActive(!isUnlocked_);
	go_unlock->SetActive(isUnlocked_);
	if (!isUnlocked_) return;
	// The old level is kept for the comparison at the end: the effect plays for a real rise, not
	// when the level is first loaded from 0.
	int before = std::exchange(level_, Defence::Level(en_GradesType));
	capacity_ = Defence::Capacity(en_GradesType, level_);
	ShowLook();
	// Last of the three, because it clamps to the new capacity and switches the turret that
	// ShowLook has just chosen.
	SetAmmo(ammo_);
	if (before > 0 && level_ > before && levelUpEffect) levelUpEffect->Play();
}

void MainSceneTowerContainer::ShowLook() {
	if (upgradeDatas.empty()) return;
	// Ranks beyond the list share its last look: with five entries, rank 8 uses index 4.
	const UpgradeData& look = upgradeDatas[std::min(size_t(Defence::Rank(level_)), upgradeDatas.size() - 1)];
	turret_ = look.mainSceneTower;
	// Compared by turret and not by entry, since several ranks may use one turret with different
	// materials; another entry would otherwise switch it off again.
	for (const UpgradeData& other : upgradeDatas)
		if (other.mainSceneTower) other.mainSceneTower->object->SetActive(other.mainSceneTower == turret_);
	if (turret_) turret_->SetMaterial(look.mat);
}

int MainSceneTowerContainer::GetDamge() const { return Defence::Damage(en_GradesType, level_); }

void MainSceneTowerContainer::SetAmmo(int ammo) {
	if (!isUnlocked_) return;
	ammo_ = std::clamp(ammo, 0, capacity_);
	// Text and save wait for OnLateUpdate, so several shots in one frame cost a single write.
	isAmmoDirty_ = true;
	go_Tips->SetActive(ammo_ == 0);
	if (turret_) turret_->SetActive(ammo_ > 0);
}

void MainSceneTowerContainer::OnLateUpdate(float) {
	if (!isUnlocked_) return;
	bool playerCarries = MainEnemyContainer::Instance()->CarriedAmmo() > 0;
	go_activated->SetActive(playerCarries);
	go_inactivated->SetActive(!playerCarries);
	if (!std::exchange(isAmmoDirty_, false)) return;
	tx_count->SetText(std::to_string(ammo_) + "/" + std::to_string(capacity_));
	GamePlayerPrefs::SetInt(Defence::AmmoKey(en_GradesType), ammo_);
}

std::string MainSceneTowerContainer::GuideKey() const { return Defence::Guide_AddAmmo + ToText(en_GradesType); }
void MainSceneTowerContainer::UpdateGuide(bool show) { rootArrow_AddAmmo->SetActive(show && !Defence::IsDone(GuideKey())); }

// ---- Loading

void MainSceneTowerContainer::OnTriggeredAddAmmo() {
	byPlayer_.Start(*this, f_AmmoInterval, [this] { AddAmmo(); });
}
void MainSceneTowerContainer::OnTriggeredAddAmmoBOT() {
	byRobot_.Start(*this, f_AmmoInterval, [this] { AddAmmoBOT(); });
}

void MainSceneTowerContainer::AddAmmo() {
	auto& defence = *MainEnemyContainer::Instance();
	SceneObject* player = PlayerContainer::Steered();
	// Boxes on their way count as loaded. Any free room is enough for a box from the player, and
	// SetAmmo cuts what goes over the capacity.
	if (!player || defence.CarriedAmmo() <= 0 || flying_ + ammo_ >= capacity_) return;
	// The last box may be a partial one: with 3 units left and boxes of 10, it holds 3.
	int amount = std::min(defence.BoxSize(), defence.CarriedAmmo());
	// Taken from the player at the launch, so that the next box cannot hand out the same units.
	defence.SetCarriedAmmo(defence.CarriedAmmo() - amount);
	Send(amount, player->Position() + Up);
	FlyAmmoBox::PlaySound();
}

bool MainSceneTowerContainer::HasRoomForRobot() const {
	// Stricter than for the player: a whole box must fit with room to spare. With a capacity of
	// 100 and boxes of 10, the robot still delivers at 89 but not at 90.
	return isUnlocked_ && flying_ + MainEnemyContainer::Instance()->BoxSize() + ammo_ < capacity_;
}

void MainSceneTowerContainer::AddAmmoBOT() {
	auto& defence = *MainEnemyContainer::Instance();
	MainSceneReload& robot = defence.Robot();
	if (robot.AmmoCount() <= 0 || !HasRoomForRobot()) return;
	int amount = std::min(defence.BoxSize(), robot.AmmoCount());
	robot.SetAmmoCount(robot.AmmoCount() - amount);
	Send(amount, robot.object->Position() + Up);
}

void MainSceneTowerContainer::Send(int amount, Vec3 from) {
	flying_ += amount;
	DailyTaskManager::TaskFireOnce(DailyTaskName::ReloadTowerBulletCount, amount);
	FlyAmmoBox::Launch(ammoBoxModel, from, *hatch, [self = Ref(this), amount] {
		// The station may be gone by the time the box lands.
		if (!self) return;
		Defence::SetDone(Defence::Guide_AddAmmo);
		// Two marks: the general one lets the upgrade arrow appear, the tower's own one hides the
		// arrow at this station.
		Defence::SetDone(self->GuideKey());
		self->UpdateGuide(false);
		self->flying_ -= amount;
		self->SetAmmo(self->ammo_ + amount);
	});
}

// ---- The turret

void MainSceneTower::SetActive(bool active) {
	isLoaded_ = active;
	an_self->SetBool("b_noammo", !active);
	// An empty tower gives its target back, so that a loaded one can take it.
	if (!active) DropTarget();
}

void MainSceneTower::SetMaterial(const Asset<Material>& mat) {
	for (auto& mesh : meshRenderers)
		if (mesh) mesh->material = mat;
}

void MainSceneTower::DoShot() { an_self->SetTrigger("t_shot"); }

// The same enemy object can be in a later life by now. The number noted when it was chosen tells
// the two apart.
bool MainSceneTower::TargetLives() const { return target_ && !target_->IsDead() && target_->LifeNumber() == targetLife_; }

void MainSceneTower::DropTarget() {
	// Only while it is still the same life; after that the mark may belong to another tower.
	if (TargetLives()) target_->b_Aim = false;
	target_ = nullptr;
	pitchOk_ = yawOk_ = false;
}

void MainSceneTower::KeepTarget(float dt) {
	// Range and life are tested each frame, but not the line of sight: a target that steps behind
	// something is kept.
	if (TargetLives() && Distance(tran_aim->Position(), target_->HitPoint()) <= ShotRaiud) return;
	DropTarget();
	// Looking for a target means casts through the scene, so it is done at most every 0.1 s.
	if ((getEnemyTime_ -= dt) > 0) return;
	getEnemyTime_ = TargetSearchTime;
	target_ = MainEnemyContainer::Instance()->GetEnemy(tran_aim->Position(), ShotRaiud);
	if (target_) targetLife_ = target_->LifeNumber();
}

void MainSceneTower::OnUpdate(float dt) {
	if (!isLoaded_) return;
	KeepTarget(dt);
	if (!target_) {
		// Without a target both pivots swing back to their rest position.
		TurnLocally(*tran_X, NoRotation, f_aimXSpeed * dt);
		return TurnLocally(*tran_Y, NoRotation, f_aimYSpeed * dt);
	}
	Vec3 way = target_->HitPoint() - tran_aim->Position();
	// A set flag means that this axis is not turned.
	if (!b_lookX) LookAtX(way, dt);
	if (!b_lookY) LookAtY(way, dt);
}

void MainSceneTower::LookAtX(Vec3 way, float dt) {
	// Tilting up is a negative angle here: a target 3 m higher and 4 m away gives about -37
	// degrees.
	float pitch = -std::atan2(way.y, glm::length(Flat(way))) / DegToRad;
	// Measured before this frame's turn. DeltaAngle takes the shorter way round, so 350 and -10
	// degrees count as equal.
	pitchOk_ = std::abs(DeltaAngle(EulerOf(tran_X->LocalRotation()).x, pitch)) < max_ShotAngel_X;
	TurnLocally(*tran_X, Euler({pitch, 0, 0}), f_aimXSpeed * dt);
}

void MainSceneTower::LookAtY(Vec3 way, float dt) {
	// Height is left out, as it belongs to the pitch.
	yawOk_ = Angle(tran_Y->Forward(), Flat(way)) < max_ShotAngel_Y;
	tran_Y->SetRotation(RotateTowards(tran_Y->Rotation(), LookRotation(Flat(way)), f_aimYSpeed * dt));
}

// ---- The gun

void MainSceneTowerFire::OnStart() {
	station_ = object->GetInParents<MainSceneTowerContainer>();
	turret_ = object->GetInParents<MainSceneTower>();
}

void MainSceneTowerFire::OnUpdate(float dt) {
	// Without time passing, nothing is fired.
	if (!station_ || !turret_ || dt <= 0) return;
	if (wait_ > 0) {
		wait_ -= dt;
		return;
	}
	// A new burst gets its full number of steps.
	if (stepsLeft_ <= 0) stepsLeft_ = i_OnceCount;
	// The aim is tested before a burst and the firing starts on a later update. Within a burst
	// canShoot_ stays true, so it goes on even if the target is lost, as long as there is
	// ammunition.
	if (!canShoot_ || station_->AmmoCount() <= 0) {
		// An attacker straight ahead will do, even if the turret has not finished turning to its
		// own target.
		canShoot_ = turret_->HasTarget() && (turret_->IsOnTarget() || PointsAtAttacker());
		return;
	}
	f_ShotInterval > 0 ? FireInTurn(dt) : FireAtOnce();
	canShoot_ = stepsLeft_ > 0;
	// f_Interval passes between the calls of one burst, f_Cooling after its last step.
	wait_ = canShoot_ ? f_Interval : f_Cooling;
}

bool MainSceneTowerFire::PointsAtAttacker() const {
	return world->Get<Physics>().Raycast(object->Position(), object->Forward(), SightLine, AttackerLayer);
}

void MainSceneTowerFire::FireInTurn(float dt) {
	// One muzzle per call: with three, the fourth call fires nothing, goes back to the first and
	// uses up a step.
	if (nextMuzzle_ == muzzleDatas.size()) {
		nextMuzzle_ = 0;
		stepsLeft_--;
	} else if ((sinceMuzzle_ += dt) >= f_ShotInterval) {
		sinceMuzzle_ = 0;
		Shot(muzzleDatas[nextMuzzle_++]);
	}
}

void MainSceneTowerFire::FireAtOnce() {
	// Tested for each muzzle, because each shot takes a unit: with 3 left, only three of four
	// muzzles fire.
	for (const MuzzleData& muzzle : muzzleDatas)
		if (station_->AmmoCount() > 0) Shot(muzzle);
	// Running dry ends the burst at once.
	stepsLeft_ = station_->AmmoCount() > 0 ? stepsLeft_ - 1 : 0;
}

void MainSceneTowerFire::Shot(const MuzzleData& muzzle) {
	// With the last unit this makes the turret drop its target. The shot is not affected, as it
	// takes its direction from the muzzle.
	station_->SetAmmo(station_->AmmoCount() - 1);
	turret_->DoShot();
	SceneObject* made = muzzle.tran_muzzle ? MainEnemyPool::CreatPool(bulletTower) : nullptr;
	auto* bullet = made ? made->GetComponent<BulletTower>() : nullptr;
	if (!bullet) return;
	// The pose has to be set before Fire, which clears the trail at the new place.
	made->SetPose({muzzle.tran_muzzle->Position(), muzzle.tran_muzzle->Rotation()});
	bullet->Fire(f_velocity, station_->GetDamge());
	if (muzzle.mMF_Fire && MainEnemyContainer::IsWatched()) muzzle.mMF_Fire->Play();
}

// ---- The projectile

SceneObject* MainEnemyPool::CreatPool(const Asset<Template>& model) {
	auto* pool = SceneInstance<MainEnemyPool>();
	// Without a pool in the scene the projectile simply gets no parent.
	return PoolManager::CreatePool(model.Path(), pool ? pool->object : nullptr);
}
void MainEnemyPool::RecyclePool(SceneObject& projectile, float time) {
	projectile.world->After(&projectile, time, [&projectile] { PoolManager::RecycleObj(&projectile); }).Real();
}

void BulletTower::Fire(float speed, int damage) {
	// What the last flight struck must be forgotten, or the same objects could not be hit again.
	struck_.clear();
	speed_ = speed;
	damage_ = damage;
	leftTime_ = f_liveTime;
	canHit_ = true;
	go_modle->SetActive(true);
	// Otherwise the trail would stretch from the end of the last flight to this muzzle.
	if (line) line->Clear();
}

void BulletTower::OnUpdate(float dt) {
	if (!canHit_) return;
	// The stretch is swept before it is travelled, so a fast projectile cannot skip over a thin
	// target: at 60 m/s and 30 frames a second it moves 2 m at a time.
	CheckHit(speed_ * dt);
	// The hit may have ended the flight.
	if (!canHit_) return;
	object->SetPosition(object->Position() + object->Forward() * (speed_ * dt));
	if ((leftTime_ -= dt) <= 0) DestroyBullet();
}

void BulletTower::CheckHit(float moveDistance) {
	Vec3 ahead = object->Forward();
	world->Get<Physics>().SphereCastAll(
	    object->Position(), bulletRadius, ahead, moveDistance, StopsTowerShots, result_, Triggers::Ignored);
	for (const RayHit& hit : result_) {
		SceneObject* struck = hit.collider->object;
		// A projectile can touch one object over several frames, and it counts once.
		if (std::count(struck_.begin(), struck_.end(), struck)) continue;
		struck_.push_back(struck);
		if (auto* enemy = struck->GetComponent<MainSceneEnemy>())
			enemy->TakeDamage({.dmg = damage_, .direction = ahead * f_repel, .hitBackDistance = world->random.Range(0.5f, 1)},
			    gradesType, killBack);
		// Ground and walls count just like attackers: with a count of 3, the third object struck
		// ends the flight.
		if (int(struck_.size()) >= i_TriggerCount) return DestroyBullet();
	}
}

void BulletTower::DestroyBullet() {
	// Stops movement and hits at once, while the object itself stays for another second so that
	// its trail can fade.
	canHit_ = false;
	go_modle->SetActive(false);
	MainEnemyPool::RecyclePool(*object, TrailFadeTime);
}
