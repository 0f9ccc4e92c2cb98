/*
 * Runs the defence from the moment the scene starts. The saved levels are applied first, then the
 * absence is turned into shots that use up the towers' ammunition and pay diamonds, and a
 * repeating task does the same for time spent aside later on. Loot on the ground is mirrored by
 * counters in the save, raised when a piece is thrown and lowered through the piece's callback.
 * Towers come here for targets, and boxes fly from here to the player and the robot, with those in
 * the air counted so that nobody is sent too many.
 */
#include "game/homebase/defence/MainEnemyContainer.h"

#include "engine/core/NumberIn.h"
#include "engine/render/Camera.h"
#include "game/actors/PlayerContainer.h"
#include "game/actors/SlimeSkin.h"
#include "game/core/bridge/GameReportManager.h"
#include "game/core/save/GamePlayerPrefs.h"
#include "game/core/util/Bonus.h"
#include "game/core/util/DateUtils.h"
#include "game/core/util/GameClock.h"
#include "game/core/util/Numbers.h"
#include "game/core/util/TavroUtils.h"
#include "game/data/GameData.h"
#include "game/flow/loot/LootControl.h"
#include "game/flow/loot/Pickups.h"
#include "game/homebase/defence/AttackWaves.h"
#include "game/homebase/defence/Attackers.h"
#include "game/homebase/defence/DefenceBars.h"
#include "game/homebase/defence/DefencePanels.h"
#include "game/homebase/defence/DefenceRules.h"
#include "game/homebase/defence/Towers.h"
#include "game/homebase/rules/BuilderDataControl.h"
#include "game/input/JoystickControl.h"
#include "game/modes/city/CrazyStageManager.h"
#include "game/store/rules/IapManager.h"

using GameConstant::LootObject;

REGISTER_COMPONENT(MainEnemyContainer)

namespace {
constexpr int SecondsPerShotClosed = 30, SecondsPerShotElsewhere = 4;
constexpr float StampInterval = 4, UpgradeGuideInterval = 1, ReportedCleaning = 5; // s
// The limit keeps the sums within an int: an absence plus as many seconds of the robot is at most
// 2e9.
constexpr double Year1970 = 62'135'596'800, LongestAbsence = 1e9; // s
constexpr size_t MostLoose = 1000, SharedTargets = 3;
constexpr float SightRadius = 0.1f; // m

/// Since the program started.
struct DefenceVisits {
	int count = 0;
	double asideSeen = 0; // s of DateUtils::GetTimeAside() up to the last stamp

	static DefenceVisits& Get() { return World::Current()->Get<DefenceVisits>(); }
	int TimeAside() const { return int(std::min(DateUtils::GetTimeAside() - asideSeen, LongestAbsence)); }
};

double CurrentTime() { return DateUtils::GetDeviceNow().seconds - Year1970; }
// The stamp and the time aside move on together. If one of them stayed behind, seconds that were
// already turned into shots would be counted again.
void SaveTime() {
	GamePlayerPrefs::SetString(GameConstant::MainScene_MainEnemyOutLine, TextValue(CurrentTime()).text);
	DefenceVisits::Get().asideSeen = DateUtils::GetTimeAside();
}

/// 0 without a stamp, and when the device's clock was set back.
int SecondsAway() {
	auto stamp = NumberIn<double>(GamePlayerPrefs::GetString(GameConstant::MainScene_MainEnemyOutLine));
	return stamp ? int(std::clamp(std::nearbyint(CurrentTime() - *stamp), 0.0, LongestAbsence)) : 0;
}

// The counter is cleared as it is read, because throwing the amount again notes it anew; otherwise
// it would double with each visit.
int TakePending(const char* key) {
	int pending = GamePlayerPrefs::GetInt(key);
	GamePlayerPrefs::SetInt(key, 0);
	return pending;
}

int ReportedLevel() { return GameReportManager::GetModeLevel(CrazyStageManager::Instance()->CurrentStageNo, 0, false); }

void UseCleanModel(bool clean) {
	SceneObject* player = PlayerContainer::Steered();
	if (auto* skin = player ? player->GetComponent<SlimeSkin>() : nullptr) skin->UseCleanModel(clean);
}
} // namespace

bool MainEnemyContainer::IsWatched() { return Instance() && Instance()->isWatched_; }

void MainEnemyContainer::OnCreate() {
	for (auto* tower : object->GetAllInChildren<MainSceneTowerContainer>()) towers_.push_back(tower);
}

void MainEnemyContainer::OnStart() {
	stack->carrier = hudUIAmmo->followTrans = go_Camera->target = PlayerContainer::Steered();
	// Has to come before InitPrice: a tower ignores SetAmmo until it is known to be unlocked, and
	// cuts the amount to a capacity that depends on its level.
	InitTowerLevel();
	InitPrice();
	MainEnemyUpgradeUI::CanGuide(); // who has upgraded before needs no guide
	UpdateTowerGuide();
	Run(UpdateCanUp());
}

void MainEnemyContainer::InitTowerLevel() {
	for (auto& tower : towers_) tower->UpdateLevel();
	int level = Defence::Level(GradesType::Bullet);
	// Both numbers are needed by SetCarriedAmmo below, which clamps to the capacity and divides by
	// the box size.
	boxSize_ = Defence::BoxSize(level);
	carryCapacity_ = Defence::Capacity(GradesType::Bullet, level);
	SetCarriedAmmo(carried_);
	Robot().SetAmmoCount(Robot().AmmoCount()); // its capacity goes by the boxes too
}

// ---- The time away

int MainEnemyContainer::RobotSecondsOf(int secondsAway) const {
	// The robot adds its own seconds to an absence, up to what is left of its allowance. With 600
	// allowed and 450 used, an absence of 300 s yields 150, and the save then says 600. Without a
	// saved value the allowance counts as used up.
	int allowance = mainSceneReload->i_KeepTime;
	// With this purchase the whole allowance is there for each absence, and the save is left
	// alone.
	if (IapManager::Instance()->IsUnlockVip(VipType::autoreload)) return std::min(allowance, secondsAway);
	int used = std::clamp(GamePlayerPrefs::GetInt(GameConstant::MainScene_ReloadTime, allowance), 0, allowance);
	int worked = std::min(allowance - used, secondsAway);
	if (worked > 0) GamePlayerPrefs::SetInt(GameConstant::MainScene_ReloadTime, used + worked);
	return worked;
}

int MainEnemyContainer::ShotsWhileAway() const {
	DefenceVisits& visits = DefenceVisits::Get();
	// On the first visit since the program started, the whole absence counts as closed. Later only
	// the time aside does, and the rest was spent elsewhere in the game at the faster rate. Of 600
	// s with 120 aside, 120 / 30 + 480 / 4 gives 124 shots, before the robot's seconds.
	int away = SecondsAway(), closed = visits.count++ == 0 ? away : std::min(away, visits.TimeAside());
	auto shots = [this](int seconds, int secondsPerShot) { return (seconds + RobotSecondsOf(seconds)) / secondsPerShot; };
	return shots(closed, SecondsPerShotClosed) + shots(away - closed, SecondsPerShotElsewhere);
}

/// Spends the towers' ammunition; one diamond a shot.
static int Fire(const std::vector<Ref<MainSceneTowerContainer>>& towers, int shots) {
	int diamonds = 0;
	for (auto& tower : towers) {
		std::string key = Defence::AmmoKey(tower->en_GradesType);
		int held = std::max(0, GamePlayerPrefs::GetInt(key)), spent = std::min(shots, held);
		// For example, 10 shots meet towers with 4, 8 and 3 units: the first spends 4 and leaves 6
		// shots, the second spends 6 and passes all 6 on, the third spends 3. That makes 13
		// diamonds.
		if (held <= shots) shots -= held; // one that has ammunition to spare leaves all shots to the next
		diamonds = SaturatedSum(diamonds, spent);
		GamePlayerPrefs::SetInt(key, held - spent);
		// Needed even when no shot is due, since at the start this is how a tower gets the
		// ammunition that was saved.
		tower->SetAmmo(held - spent);
	}
	return diamonds;
}

void MainEnemyContainer::InitPrice() {
	// The bonus goes on the diamonds just earned; the pending ones below are thrown as they were
	// noted.
	int diamonds = WithBonus(Fire(towers_, ShotsWhileAway()), ResBonus());
	// Coins are cleared without being thrown again.
	TakePending(Defence::PendingCoinsKey);
	DoThrowRes(LootObject::Diamond, SaturatedSum(diamonds, TakePending(Defence::PendingDiamondsKey)));
	DoThrowRes(LootObject::Card, TakePending(Defence::PendingCardsKey));
	DoThrowRes(LootObject::Sugar, TakePending(Defence::PendingSugarKey));
	// Only now, after the absence has been measured against the old stamp.
	SaveTime();
	auto keepUp = [this] {
		if (int aside = DefenceVisits::Get().TimeAside()) {
			// Time aside while this scene is open counts at the closed rate: 90 s make 3 shots, or
			// 6 if the robot worked throughout.
			int shots = (aside + RobotSecondsOf(aside)) / SecondsPerShotClosed;
			DoThrowRes(LootObject::Diamond, WithBonus(Fire(towers_, shots), ResBonus()));
		}
		SaveTime();
	};
	world->tweens.Every(this, StampInterval, keepUp).Real();
}

// ---- Loot

void MainEnemyContainer::AddPending(LootObject kind, int amount) {
	const char* key = kind == LootObject::Diamond ? Defence::PendingDiamondsKey
	    : kind == LootObject::Card                ? Defence::PendingCardsKey
	    : kind == LootObject::Coin                ? Defence::PendingCoinsKey
	    : kind == LootObject::Sugar               ? Defence::PendingSugarKey
	                                              : nullptr;
	// The amount is negative when a piece is taken off again. The counter stops at 0 and at the
	// largest int instead of wrapping round; a kind without a key is ignored.
	if (key) GamePlayerPrefs::SetInt(key, std::max(0, SaturatedSum(GamePlayerPrefs::GetInt(key), amount)));
}

void MainEnemyContainer::DoThrowRes(LootObject resType, int number) {
	if (number <= 0) return;
	// More loot makes more pieces, but not without limit: 250 are split for 40 pieces, 300 and
	// beyond for 80.
	int pieces = number < 100 ? 10 : number < 200 ? 20 : number < 300 ? 40 : 80;
	for (int part : TavroUtils::EvenSplit(number, pieces)) ThrowRes(resType, LootSpot(), part);
}

void MainEnemyContainer::ThrowRes(LootObject resType, Vec3 pos, int number) {
	// Above the limit the amount is noted in the save and no object is made.
	if (LootControl::Instance()->LootCount() > MostLoose) return AddPending(resType, number);
	ThrowReward(resType, pos, number);
}

void MainEnemyContainer::ThrowReward(LootObject resType, Vec3 pos, int number) {
	// Noted before it is thrown, so that loot left lying survives the end of the scene. The
	// callback takes the piece's price off again and holds only the kind, not this container, so
	// it does not depend on the container's lifetime.
	AddPending(resType, number);
	LootControl::ThrowRes(resType, pos, number, [resType](LootRes& piece) { AddPending(resType, -piece.Price); });
}

float MainEnemyContainer::ResBonus() const {
	using enum ::BuilderItemType;
	return BuilderDataControl::GetValue(BlackHoleCollectReward1) + BuilderDataControl::GetValue(BlackHoleCollectReward2) +
	    BuilderDataControl::GetValue(BlackHoleCollectReward3);
}

// ---- Targets

bool MainEnemyContainer::IsAnyTowerLoaded() const {
	return std::ranges::any_of(towers_, [](auto& tower) { return tower->AmmoCount() > 0; });
}

void MainEnemyContainer::AddEnemy(MainSceneEnemy& enemy) {
	targets_.push_back(&enemy);
	// A target that vanishes without this event leaves an empty reference behind, which GetEnemy
	// clears away.
	enemy.ED_OnEnemyKill.Add(this, [this](MainSceneEnemy& dead) { std::erase(targets_, &dead); });
}

bool MainEnemyContainer::Sees(Vec3 from, const MainSceneEnemy& enemy) {
	Vec3 way = enemy.HitPoint() - from;
	world->Get<Physics>().SphereCastAll(
	    from, SightRadius, Normalized(way), glm::length(way), Physics::AllLayers, inSight_, Triggers::Ignored);
	// This relies on the hits being sorted by distance. The first one at a distance above 0
	// decides: either it is the enemy, or it stands in the way. No hit at all counts as not seen.
	for (const RayHit& hit : inSight_) {
		if (hit.collider->object == enemy.object) return true;
		if (hit.distance > 0) return false; // else it is the tower itself
	}
	return false;
}

MainSceneEnemy* MainEnemyContainer::GetEnemy(Vec3 from, float range) {
	// Must come first, since the loop uses the references without a test.
	std::erase(targets_, nullptr);
	MainSceneEnemy* best = nullptr;
	for (auto& enemy : targets_) {
		// With four targets on the list, one that is aimed at is passed over; with three it may be
		// chosen again. The whole list counts, not just those within range.
		if (enemy->b_Aim && !enemy->b_Boss && targets_.size() > SharedTargets) continue;
		float distance = Distance(from, enemy->HitPoint());
		// The distance is tested first to spare the cast. As range shrinks to the best distance so
		// far, only nearer enemies get that far.
		if (distance >= range || !Sees(from, *enemy)) continue;
		best = enemy;
		range = distance;
	}
	// The tower that receives him has to clear the mark when it lets go, or the others would keep
	// passing him over.
	if (best) best->b_Aim = true;
	return best;
}

// ---- The depot

void MainEnemyContainer::SetCarriedAmmo(int ammo) {
	carried_ = std::clamp(ammo, 0, carryCapacity_);
	hudUIAmmo->UpdateAmmo(carried_, carryCapacity_);
	// Boxes are rounded up, so 21 units in boxes of 10 show as three.
	stack->SetLoad(BoxesFor(carried_), BoxesFor(carryCapacity_));
}

void MainEnemyContainer::OnTriggeredArmorzone() {
	toPlayer_.Start(*this, f_AmmoInterval, [this] { AddAmmo(); });
}
void MainEnemyContainer::OnTriggeredArmorzoneBOT() {
	toRobot_.Start(*this, f_AmmoInterval, [this] { AddAmmoBot(); });
}

Vec3 MainEnemyContainer::NextLaunchPoint() {
	// The launch points take turns; with an empty list or an empty entry the box starts from this
	// object.
	SceneObject* point = lis_AmmoBox.empty() ? nullptr : lis_AmmoBox[launchTurn_++ % lis_AmmoBox.size()].Get();
	return (point ? point : object)->Position();
}

void MainEnemyContainer::AddAmmo() {
	SceneObject* player = PlayerContainer::Steered();
	// Boxes in the air count as carried. With room for 20, 10 carried and 10 on the way, nothing
	// more is sent. A last box that goes over the limit is cut by SetCarriedAmmo.
	if (!player || carried_ + flyingToPlayer_ >= carryCapacity_) return;
	flyingToPlayer_ += boxSize_;
	FlyAmmoBox::PlaySound();
	// The container may be gone when the box lands, hence the reference that is tested. The amount
	// is copied because an upgrade can change the box size during the flight, and exactly what was
	// added to flyingToPlayer_ must come off again.
	FlyAmmoBox::Launch(ammoBoxModel, NextLaunchPoint(), *player, [self = Ref(this), amount = boxSize_] {
		if (!self) return;
		self->flyingToPlayer_ -= amount;
		self->SetCarriedAmmo(self->carried_ + amount);
		Defence::SetDone(Defence::Guide_GetAmmo);
		self->UpdateTowerGuide();
	});
}

void MainEnemyContainer::AddAmmoBot() {
	// The same count as for the player, kept separately so that the two do not block each other.
	if (Robot().AmmoCount() + flyingToRobot_ >= Robot().Capacity()) return;
	flyingToRobot_ += boxSize_;
	FlyAmmoBox::Launch(ammoBoxModel, NextLaunchPoint(), *Robot().object, [self = Ref(this), amount = boxSize_] {
		if (!self) return;
		self->flyingToRobot_ -= amount;
		self->Robot().SetAmmoCount(self->Robot().AmmoCount() + amount);
	});
}

// ---- The other circles

void MainEnemyContainer::ShowFront(bool show) {
	show ? hudUIAmmo->Show() : hudUIAmmo->Hide(false);
	go_Camera->object->SetActive(show);
	if (show) go_Camera->Snap();
}

void MainEnemyContainer::OnTriggeredKillSlider() {
	// Set before UpdateTowerGuide, which reads it.
	isWatched_ = true;
	if (auto* bar = MainEnemySliderUITriggerUI::Instance()) bar->Show();
	UpdateTowerGuide();
	GameReportManager::Instance()->SetGameName("battle");
	GameReportManager::Instance()->ReportGameStart(ReportedLevel(), 0);
}

void MainEnemyContainer::OnTriggerOffKillSlider() {
	isWatched_ = false;
	if (auto* bar = MainEnemySliderUITriggerUI::Instance()) bar->Hide();
	UpdateTowerGuide();
	// Reported before the name changes back, so that start and completion are both sent under
	// "battle".
	GameReportManager::Instance()->ReportGameComplete(ReportedLevel(), 0);
	GameReportManager::Instance()->SetGameName("mainbase");
}

void MainEnemyContainer::OnTriggeredUpgrade() {
	if (auto* card = SceneInstance<MainEnemyUpgradeUITriggerUI>()) card->Show();
}
void MainEnemyContainer::OnTriggerOffUpgrade() {
	if (auto* card = SceneInstance<MainEnemyUpgradeUITriggerUI>()) card->Hide();
}

void MainEnemyContainer::OnTriggeredOutside() {
	if (auto* stick = JoystickControl::Instance(); stick && enemyMainBase->OutsideDefenseActive()) stick->CancelTouchOnly();
}

void MainEnemyContainer::OnTriggeredClean() {
	UseCleanModel(true);
	cleaningSince_ = world->time.realNow;
}

void MainEnemyContainer::OnTriggerOffClean() {
	UseCleanModel(false);
	// Short passes through the circle are not reported. Real time is used on both ends, so the
	// difference is in real seconds.
	if (double spent = world->time.realNow - cleaningSince_; spent > ReportedCleaning)
		GameData::EngineAnalyticsCustom("TowerPlay", {{"towerTime", std::to_string(int(spent))}});
}

// ---- Guides

void MainEnemyContainer::UpdateTowerGuide() {
	// The arrows follow one another: first to the depot until a box has arrived, then to the
	// towers, which each drop their own arrow once loaded.
	bool knowsDepot = Defence::IsDone(Defence::Guide_GetAmmo);
	rootArrow_GetAmmo->SetActive(isWatched_ && !knowsDepot);
	for (auto& tower : towers_) tower->UpdateGuide(isWatched_ && knowsDepot);
}

Task MainEnemyContainer::UpdateCanUp() {
	using namespace Defence;
	// Asked again each second, because whether an upgrade can be paid for changes with what the
	// player owns. The loop ends for good once the guide is marked as done.
	for (; !IsDone(Guide_Upgrade); co_await Seconds(UpgradeGuideInterval))
		rootArrow_Upgrade->SetActive(
		    isWatched_ && IsDone(Guide_GetAmmo) && IsDone(Guide_AddAmmo) && MainEnemyUpgradeUI::CanGuide());
	rootArrow_Upgrade->SetActive(false);
}
