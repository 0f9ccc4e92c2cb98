/*
 * Plays the home base's defence from a real start of the game and checks what the player would
 * see: kills, loot, chests, ammunition and saves. Most tests go through one fixture that starts
 * the game, writes saved values at the title, unlocks buildings and only then loads the base, so
 * the scene reads them on loading. A second start within a test is a restart on the same saves,
 * which shows what was kept. Batches are moved on by striking attackers directly, and loot is
 * judged by the summed price of the pieces on the ground.
 */
#include "engine/ui/Graphic.h"
#include "game/actors/rules/RoleTypeSO.h"
#include "game/core/save/GamePlayerPrefs.h"
#include "game/data/GameData.h"
#include "game/farm/AutoWorking.h"
#include "game/flow/loot/LootControl.h"
#include "game/flow/loot/Pickups.h"
#include "game/homebase/defence/AttackWaves.h"
#include "game/homebase/defence/Attackers.h"
#include "game/homebase/defence/DefencePanels.h"
#include "game/homebase/defence/DefenceRules.h"
#include "game/homebase/defence/MainEnemyContainer.h"
#include "game/homebase/defence/Towers.h"
#include "game/modes/city/CrazyStageManager.h"
#include "game/weapons/HitRecords.h"
#include "tests/Started.h"
#include "tests/play/Device.h"
#include "tests/play/Gunner.h"

using GameConstant::ResType;
using GamePlayerPrefs::GetInt;
using GamePlayerPrefs::SetInt;
using enum GradesType;

namespace {
/// The game from its real start to the home base, as often as wanted with the same saves.
struct Front : testing::Test {
	using Saved = std::map<std::string, int>;
	// Outlives each game in a test, so a restart finds what the last one saved. Its content goes
	// when the test ends, which keeps tests apart.
	TempFolder saves;
	std::optional<Started> game;
	std::optional<Autopilot> pilot;
	std::optional<Gunner> gunner;

	/// `away`: s by which the device's clock has moved since the last visit.
	void Start(const Saved& saved = {}, std::vector<BuilderItemType> built = {}, double away = 0) {
		// Read before TearDown, which destroys the game the time is taken from. The first start
		// has no game yet and begins at a fixed time, so `away` has no effect there.
		double clock = game ? game->clock + game->world.time.realNow + away : 1.7e9;
		TearDown();
		game.emplace(saves);
		game->clock = clock;
		ASSERT_TRUE(game->Reaches("Title"));
		// Written after the title is reached and before the base loads, so these values replace
		// stored ones in time for the scene to read them.
		for (auto& [key, value] : saved) SetInt(key, value);
		for (BuilderItemType item : built) BuilderGameData::Instance().Unlock(item);
		ComeHome();
		gunner.emplace(game->world, pilot.emplace(game->world));
	}
	void ComeHome() {
		game->world.LoadScene("Mainbase");
		game->Play(0.1f);
	}
	void TearDown() override {
		// Runs at every restart and at the test's end, so an error logged in any of the games
		// fails the test. The check for a game lets the first start call it, too.
		if (game) EXPECT_EQ(game->world.errors, std::vector<std::string>());
		game.reset();
	}

	MainEnemyContainer& Base() { return *MainEnemyContainer::Instance(); }
	MainSceneTowerContainer& Tower(GradesType kind) { return *Base().Towers()[size_t(kind) - 1]; }
	int Owned(ResType type) { return GameData::Instance()->GetResourceByType(type); }
	int Lying(ResType type) {
		int sum = 0;
		// Sums prices, not pieces, since one piece can be worth more than one: 250 diamonds may
		// lie there as forty pieces.
		for (auto* piece : game->world.FindAll<LootRes>()) sum += piece->resType == type ? piece->Price : 0;
		return sum;
	}
	/// Those of the batch, without who chases a runner.
	std::vector<MainSceneEnemy*> Attackers() {
		auto all = game->world.FindAll<MainSceneEnemy>();
		std::erase_if(all, [](auto* enemy) { return enemy->object->Parent()->Name() == "Chaser"; });
		return all;
	}
	// Every blow is credited to TowerB at level 1, whatever tower a test is about.
	void Strike(MainSceneEnemy& enemy, int damage) { enemy.TakeDamage({.dmg = damage}, TowerB, 1); }
	MainSceneEnemy& CallBoss() {
		// Kills whoever has come and lets a quarter of a second pass until the first attacker is a
		// boss. If one already stands there it returns at once, without a frame, so repeated calls
		// give the same boss.
		while (Attackers().empty() || !Attackers()[0]->b_Boss) {
			for (auto* enemy : Attackers()) Strike(*enemy, enemy->Hp);
			game->world.Frame(0.25f);
		}
		return *Attackers()[0];
	}
	void SlayBoss() { Strike(CallBoss(), CallBoss().Hp); }
	std::vector<MainSceneChestTrigger*> Chests() { return game->world.FindAll<MainSceneChestTrigger>(); }
};
const Front::Saved AllTowers{{"b_Unlock_TowerA", 1}, {"b_Unlock_TowerC", 1}, {"b_Unlock_TowerD", 1}};
} // namespace

TEST(DefenceRules, DamageAndHitPointsGrow) {
	const int levels[] = {1, 5, 10, 20, 50, 100};
	const std::map<GradesType, std::vector<int>> damage{{TowerA, {22, 32, 55, 140, 695, 2620}},
	    {TowerB, {21, 31, 63, 195, 1131, 4491}}, {TowerC, {25, 45, 84, 206, 932, 3342}}, {TowerD, {23, 40, 78, 206, 1010, 3750}}};
	for (auto& [tower, expected] : damage)
		for (size_t i = 0; i < expected.size(); i++) EXPECT_EQ(Defence::Damage(tower, levels[i]), expected[i]) << ToText(tower);
	// Hit points of common attackers stop growing: batches 99 and 500 both have 20500. Those of a
	// boss end at INT_MAX instead of overflowing.
	for (auto [batch, hp] : {std::pair{1, 18}, {2, 33}, {10, 297}, {99, 20500}, {500, 20500}})
		EXPECT_EQ(Defence::AttackerHp(batch), hp);
	for (auto [batch, hp] : {std::pair{1, 200}, {2, 710}, {4, 2150}, {10, 9830}, {9000, INT_MAX}})
		EXPECT_EQ(Defence::BossHp(batch), hp);
}

TEST_F(Front, APlayerCarriesAmmunitionWinsABatchOpensTheChestAndUpgrades) {
	Start();
	// Enough for one upgrade and not for two: the first takes 10 and leaves 1, so the second must
	// be refused.
	GameData::Instance()->SetResourceByType(ResType::Screw, 11);
	int diamonds = Owned(ResType::Diamond);
	// The gunner's calls return an empty text on success and otherwise the reason for the failure,
	// which the comparison then prints.
	ASSERT_EQ(gunner->WinBatch(), "");
	EXPECT_TRUE(game->Shows("Wave 1"));
	int sugar = Owned(ResType::Sugar);
	ASSERT_EQ(gunner->OpenChests(), "");
	EXPECT_GE(Owned(ResType::Sugar), sugar + 6);
	game->Play(2); // the last ones are in the air
	EXPECT_GE(Owned(ResType::Diamond), diamonds + 22);
	EXPECT_TRUE(game->world.FindObject("Defence/Armoury/Circle/Arrow")->IsActive());
	ASSERT_EQ(gunner->Upgrade(TowerB), "");
	EXPECT_EQ(Owned(ResType::Screw), 1);
	EXPECT_EQ(Tower(TowerB).GetDamge(), 22);
	EXPECT_NE(gunner->Upgrade(TowerB), "");
	ASSERT_EQ(gunner->Leave(), "");
	EXPECT_FALSE(MainEnemyContainer::IsWatched());
}

TEST_F(Front, TheBarShowsWhichBossesCome) {
	Start();
	// The faces are collected before anyone is slain, because the bar may change as batches pass.
	// Hidden images are searched as well, and the parent's own active flag decides which count.
	std::vector<std::string> shown;
	for (Image* image : MainEnemySliderUITriggerUI::Instance()->object->GetAllInChildren<Image>(true))
		if (image->object->Name() == "boss" && image->object->Parent()->IsActiveSelf()) shown.push_back(image->picture.Path());
	ASSERT_EQ(shown.size(), 3u);
	for (const std::string& face : shown) {
		EXPECT_EQ(face, RoleTypeSO::CardIconPath(CallBoss().Role()));
		SlayBoss();
	}
}

TEST_F(Front, TheRobotLoadsEveryTowerWhileItWorksAndThenParks) {
	// Its boxes are so large that the launcher, still far from full, soon has no room for a whole one.
	Start({{"AmmoUpGradeBullet", 100}},
	    {BuilderItemType::CrazyStageAutoReloadUp3, BuilderItemType::CrazyStageTower2, BuilderItemType::CrazyStageTower3,
	        BuilderItemType::CrazyStageTower4});
	// Waves, crowd and chasers all go, pooled ones included, so that no tower fires and the counts
	// below are exactly what the robot brought.
	game->world.Find<EnemyMainBase>()->InActive();
	game->world.FindObject("Defence/Crowd")->SetActive(false);
	game->world.Destroy(game->world.FindObject("Defence/Chases"));
	for (auto* chaser : game->world.FindAll<MainSceneEnemy>(true)) game->world.Destroy(chaser->object);
	// Shorter than the 45 s played below, which leaves the robot time to drive back to its dock.
	game->world.Find<AutoWorking>()->defaultWorkingTime = 35;
	Vec3 dock = Base().Robot().object->Position();
	ASSERT_EQ(gunner->StartRobot(), "");
	game->Play(45);
	// All four are multiples of 11, as whole boxes give: five, three, two and two.
	for (auto [tower, ammo] : {std::pair{TowerA, 55}, {TowerB, 33}, {TowerC, 22}, {TowerD, 22}})
		EXPECT_EQ(Tower(tower).AmmoCount(), ammo) << ToText(tower);
	EXPECT_LT(Distance(Base().Robot().object->Position(), dock), 0.1f);
	EXPECT_EQ(gunner->StartRobot(), "the robot rests");

	ASSERT_TRUE(pilot->Tap("Robot/Card/Buttons/Charge"));
	game->Play(1);
	// The default is 600 as well, so this also holds if the key was not written. The 0 below can
	// only come from a stored value.
	EXPECT_EQ(GetInt("MainSceneReloadTime", 600), 600) << "the advert isn't over";
	game->Play(15);
	EXPECT_EQ(GetInt("MainSceneReloadTime", 600), 0);
}

TEST_F(Front, EveryTurretKillsAndPaysForEachShot) {
	Start(AllTowers);
	SetInt(Defence::BatchKey, 15);
	// The scene is loaded again so that the waves start from batch 15 rather than from the batch
	// read at the first visit.
	ComeHome();
	game->Play(12);
	for (GradesType kind : {TowerA, TowerB, TowerC, TowerD}) {
		for (int level : {33, 34, 99}) { // the first turret's last level, and one of each other
			SetInt(Defence::LevelKey(kind), level);
			Base().InitTowerLevel();
			// Minus all damage done so far: each kill counts as a full attacker and each living
			// one by what it has lost. Two kills and one attacker hurt by 10 give -(2 * hp + 10).
			// A death therefore doesn't hide the damage, and any hit lowers the sum.
			auto hitPoints = [&] {
				int sum = -GetInt(Defence::KillsKey) * Defence::AttackerHp(15);
				for (auto* enemy : Attackers()) sum -= enemy->MaxHp - enemy->Hp;
				return sum;
			};
			int before = hitPoints();
			Tower(kind).SetAmmo(3);
			game->Play(4.5f);
			EXPECT_LT(hitPoints(), before) << ToText(kind) << level;
			EXPECT_LT(Tower(kind).AmmoCount(), 3);
			// Emptied so that this tower can't add damage while the next one is measured.
			Tower(kind).SetAmmo(0);
		}
	}
	for (auto* enemy : Attackers()) EXPECT_FALSE(enemy->b_Aim) << "a dry tower keeps its target";
	auto flying = [] { return SceneInstance<MainEnemyPool>()->object->Children().size(); };
	Tower(TowerB).SetAmmo(1);
	// Looks every 0.1 s for up to 5 s, since a projectile is in the air only briefly and a single
	// long step could miss it.
	for (int look = 0; look < 50 && flying() == 0; look++) game->Play(0.1f);
	EXPECT_GT(flying(), 0u);
	game->Play(8);
	EXPECT_EQ(flying(), 0u) << "a projectile never went back to the pool";
}

TEST_F(Front, ATurretAimsUpAtWhoIsTallerThanItself) {
	// Eight kills complete the first batch's common attackers, so the boss comes next.
	Start({{Defence::KillsKey, 8}});
	// The turret still aims but doesn't shoot, so its one round and its target remain.
	game->world.Find<MainSceneTowerFire>()->SetEnabled(false);
	Tower(TowerB).SetAmmo(1);
	game->Play(6);
	auto& turret = *Tower(TowerB).object->GetInChildren<MainSceneTower>();
	ASSERT_TRUE(turret.HasTarget());
	for (auto* enemy : game->world.FindAll<MainSceneEnemy>()) enemy->object->Find("HitPoint")->SetLocalPosition(Up * 6.0f);
	// One short step: the turret has noticed the new height but can't have turned there yet. A
	// second later it has.
	game->Play(0.04f);
	EXPECT_FALSE(turret.IsOnTarget());
	game->Play(1);
	EXPECT_TRUE(turret.IsOnTarget());
}

TEST_F(Front, TowersShareOnlyTheLastThree) {
	Start();
	game->Play(8);
	Vec3 above{0, 30, 30};
	std::set<MainSceneEnemy*> chosen;
	while (auto* enemy = Base().GetEnemy(above, 100)) ASSERT_TRUE(chosen.insert(enemy).second);
	ASSERT_EQ(chosen.size(), 9u); // the batch, and the chaser
	// No frame runs in here, so nobody new arrives. With nine down to four alive, all are reserved
	// and the call finds none; with three left it gives out a reserved one again.
	for (; chosen.size() > 3; chosen.erase(chosen.begin())) {
		EXPECT_FALSE(Base().GetEnemy(above, 100));
		Strike(**chosen.begin(), 99);
	}
	EXPECT_TRUE(Base().GetEnemy(above, 100));
	// The spot is 30 up, so a range of 20 doesn't reach the ground.
	EXPECT_FALSE(Base().GetEnemy(above, 20));
}

TEST_F(Front, ABoxBringsWhatItLeftWith) {
	Start();
	Base().OnTriggeredArmorzone();
	Base().OnTriggerOffArmorzone();
	// Raised while the box is already being carried: it keeps the 3 rounds of level 1, and only
	// later boxes are larger.
	SetInt("AmmoUpGradeBullet", 100);
	Base().InitTowerLevel();
	game->Play(2);
	EXPECT_EQ(Base().CarriedAmmo(), 3);
	Tower(TowerB).OnTriggeredAddAmmo();
	// Without fire the delivered rounds stay countable.
	game->world.Find<MainSceneTowerFire>()->SetEnabled(false);
	game->Play(2);
	EXPECT_EQ(Tower(TowerB).AmmoCount(), 3);
	EXPECT_LT(Base().BoxSize(), Defence::Capacity(TowerD, 1)) << "the largest box must fit into the smallest tower";
}

TEST_F(Front, TimeAwayTurnsIntoShots) {
	struct Case {
		double away;
		int robotUsed, diamonds, leftInA, leftInB, robotUsedThen;
	};
	// A first visit is needed because time away is counted from the previous game's clock. It also
	// stores the unlocked towers for the cases below.
	Start(AllTowers);
	// Each round fired brings one diamond: 605 s use 40 of the 70 rounds, 305 s use 20, and a week
	// stops at 70 when both towers are empty. A clock set back by a day fires nothing and leaves
	// the robot's time at 100.
	for (Case c : {Case{605, 0, 40, 0, 30, 600}, {305, 600, 20, 20, 30, 600}, {7 * 86400, 0, 70, 0, 0, 600},
	         {-86400, 100, 0, 30, 40, 100}}) {
		// The pending 5 are written anew in each case, replacing what the last case left lying,
		// and come on top of its diamonds.
		Start({{"TowerAmmoTowerA", 30}, {"TowerAmmoTowerB", 40}, {"MainSceneReloadTime", c.robotUsed},
		          {Defence::PendingDiamondsKey, 5}},
		    {}, c.away);
		EXPECT_EQ(Lying(ResType::Diamond), c.diamonds + 5) << c.away;
		EXPECT_EQ(Tower(TowerA).AmmoCount(), c.leftInA) << c.away;
		EXPECT_EQ(Tower(TowerB).AmmoCount(), c.leftInB) << c.away;
		EXPECT_EQ(GetInt("MainSceneReloadTime"), c.robotUsedThen) << c.away;
	}
	// While the game runs, in another scene, they shoot much faster; and the hole finds more diamonds then, too.
	game->world.LoadScene("Title");
	game->Play(0.1f);
	for (auto hole : {BuilderItemType::BlackHoleCollectReward1, BuilderItemType::BlackHoleCollectReward2}) // a quarter more
		BuilderGameData::Instance().Unlock(hole);
	SetInt("MainSceneReloadTime", 600);
	SetInt("TowerAmmoTowerA", 30);
	SetInt("TowerAmmoTowerB", 40);
	game->clock += 160;
	ComeHome();
	// 50 is 40 rounds and a quarter more, so 160 s here fire as many as 605 s with the game
	// closed. The 5 are still those of the last case.
	EXPECT_EQ(Lying(ResType::Diamond), 50 + 5);
}

TEST(FrontAside, HoursPutAsideAreWorthWhatClosedOnesAre) {
	Device device(1, 1.7e9);
	World& world = device.Start({.picture = false}, false);
	auto play = [&](int frames) {
		while (frames-- > 0) world.Frame(0.1f);
	};
	auto goTo = [&](const char* scene) {
		world.LoadScene(scene);
		play(3);
		if (SceneObject* waves = world.FindObject("Defence/Waves")) waves->SetActive(false); // nobody to shoot at
	};
	// The clock jumps 300 s while the game has no focus, with a frame on either side, so the world
	// itself runs on for only 0.2 s.
	auto lookAway = [&] {
		world.SetFocus(false);
		play(1);
		device.clock += 300;
		play(1);
		world.SetFocus(true);
	};
	auto lying = [&] {
		int sum = 0;
		for (auto* piece : world.FindAll<LootRes>()) sum += piece->resType == ResType::Diamond ? piece->Price : 0;
		return sum;
	};
	world.LoadScene("Application");
	play(60);
	for (const char* key : {"b_Unlock_TowerA", "b_Unlock_TowerB"}) SetInt(key, 1);
	SetInt("MainSceneReloadTime", 600); // the robot has done its work
	SetInt("TowerAmmoTowerA", 30);
	goTo("Mainbase");
	EXPECT_EQ(lying(), 0);
	lookAway();
	play(50);
	EXPECT_EQ(lying(), 10) << "at home";
	EXPECT_EQ(MainEnemyContainer::Instance()->Towers()[0]->AmmoCount(), 20);
	goTo("Title");
	lookAway();
	goTo("Mainbase");
	// The 10 from before still lie there, and 10 more were earned while another scene was open.
	EXPECT_EQ(lying(), 20) << "elsewhere";
	EXPECT_EQ(world.errors, std::vector<std::string>());
}

TEST_F(Front, ABossAndHisChestOutlastARestartAndNoChestPaysTwice) {
	Start({{Defence::KillsKey, 8}});
	// The first boss has 200 hit points, so 80 must be left after the restart.
	Strike(*Attackers().at(0), 120);
	Start();
	EXPECT_EQ(Attackers().at(0)->Hp, 80);
	SlayBoss();
	SlayBoss();
	ASSERT_EQ(Chests().size(), 2u);
	Chests()[0]->Triggered();
	// The second touch must add nothing: the chest of batch 1 holds 6.
	Chests()[0]->Triggered();
	game->Play(2.5f);
	EXPECT_EQ(Lying(ResType::Sugar), 6 + 1); // and one of the runner who was chased

	Start();
	SceneObject* waves = game->world.FindObject("Defence/Waves");
	// Switching the waves off and on must not put up the remaining chest a second time.
	waves->SetActive(false);
	waves->SetActive(true);
	ASSERT_EQ(Chests().size(), 1u);
	Chests()[0]->Triggered();
	game->Play(2.5f);
	// The first 7 are the 6 and the runner's 1 from the last visit; the other 7 come from the
	// chest of batch 2.
	EXPECT_EQ(Lying(ResType::Sugar), 7 + 7) << "what was left lying is there again";
	Start();
	EXPECT_TRUE(Chests().empty());
}

TEST_F(Front, ChestsLeftUnopenedAreThereAtTheNextVisit) {
	Start();
	for (int batch = 0; batch < 3; batch++) SlayBoss();
	ASSERT_EQ(Chests().size(), 3u);
	Start();
	ASSERT_EQ(Chests().size(), 1u);
	// A chest holds 5 more than its batch number. Only the newest one, of batch 3, is put up
	// again; the 6 and 7 of the older two lie on the ground as loose sugar.
	EXPECT_EQ(Chests()[0]->Sugar, 8);
	EXPECT_EQ(Lying(ResType::Sugar), 6 + 7 + 1); // and one of a runner
	CrazyStageManager::OnOutsideDefense(); // its boss leaves the next one
	Start();
	EXPECT_EQ(Chests()[0]->Sugar, 9);
	EXPECT_EQ(Lying(ResType::Sugar), 6 + 7 + 8 + 1);
}

TEST_F(Front, WhoLeavesOrQuitsWhileAChestPoursGetsTheRest) {
	for (bool quits : {false, true}) {
		Start();
		SlayBoss();
		MainSceneChestTrigger& chest = *Chests().at(0);
		chest.Sugar = 600;
		int owned = Owned(ResType::Sugar);
		chest.Triggered();
		// Small frames, so that the loop stops soon after a hundred have poured out and well
		// before the chest is empty.
		for (int frame = 0; frame < 300 && chest.Sugar > 500; frame++) game->world.Frame(1 / 60.0f);
		// Copied because the chest is gone once the scene changes or the game restarts.
		int left = chest.Sugar;
		ASSERT_TRUE(left > 300 && left <= 500) << left;
		if (quits) {
			Start();
			// Counts what is owned and what lies about, as a restart may return sugar either way.
			// Leaving for another scene must credit the rest directly.
			EXPECT_GE(Owned(ResType::Sugar) + Lying(ResType::Sugar), owned + 600);
		} else {
			game->world.LoadScene("Title");
			game->Play(1);
			EXPECT_GE(Owned(ResType::Sugar), owned + left);
		}
	}
}

TEST_F(Front, OnlyTheBossOfAnOutsiderBatchRaisesTheLevel) {
	Start({{Defence::BatchKey, 3}, {Defence::KillsKey, 11}});
	SlayBoss();
	// Batch 3 raises the level from its boss, batch 4 does not, and the batch number moves on to 5
	// either way.
	EXPECT_EQ(CrazyStageManager::GetCurrentStageLevel(), 2);
	SlayBoss();
	EXPECT_EQ(CrazyStageManager::GetCurrentStageLevel(), 2);
	EXPECT_EQ(GetInt(Defence::BatchKey), 5);

	auto& waves = *game->world.Find<EnemyMainBase>();
	EXPECT_EQ(waves.GetAllBathIndex(3), (std::vector{1, 2, 3}));
	// The batches shown together are a group: three at the start, five around batch 27. The kills
	// needed drop again from 60 to 50 as the group beginning with 26 starts.
	EXPECT_EQ(waves.GetAllBathIndex(27), (std::vector{26, 27, 28, 29, 30}));
	EXPECT_EQ(waves.GetNeedKillEnemy(25), 60);
	EXPECT_EQ(waves.GetNeedKillEnemy(26), 50);
}

TEST_F(Front, CrowdsOfManyKindsDontPileUpInThePool) {
	Start({{Defence::BatchKey, 20}});
	for (int batch = 0; batch < 4; batch++) {
		for (int frame = 0; frame < 120; frame++) game->world.Frame(0.25f);
		ASSERT_GE(Attackers().size(), 45u);
		SlayBoss();
	}
	game->Play(0.1f);
	// Counts inactive ones too, so attackers kept for reuse can't grow with each batch's new
	// kinds: fifty and the chaser at most.
	EXPECT_LE(game->world.FindAll<MainSceneEnemy>(true).size(), 51u); // and the chaser
}

TEST_F(Front, BonusItemsPayAndDiamondsBeyondTheHeapStayPending) {
	Start({},
	    {BuilderItemType::BlackHoleCollectReward1, BuilderItemType::BlackHoleCollectReward2,
	        BuilderItemType::BlackHoleCollectReward3});
	for (int i = 0; i < 1005; i++) Base().ThrowRes(GameConstant::LootObject::Card, Base().LootSpot(), 1);
	SlayBoss();
	// The heap is full, so 4 cards and all the boss's diamonds find no place. They aren't lost:
	// the next start lays them out.
	EXPECT_EQ(Lying(ResType::Card), 1001);
	EXPECT_EQ(Lying(ResType::Diamond), 0);
	Start();
	EXPECT_EQ(Lying(ResType::Card), 1005);
	// 8 * 2.735 is 21.88, and half again makes 32.82, rounded to 33.
	EXPECT_EQ(Lying(ResType::Diamond), 33); // eight times 2.735, and half of that again
	game->Play(2.5f);
	// Pays out what lies there, after which a restart must not bring the diamonds back.
	LootControl::Instance()->GrantRoomsLoot();
	Start();
	EXPECT_EQ(Lying(ResType::Diamond), 0);
}

TEST_F(Front, TheBlackHoleFetchesLootOnceItIsBuiltAndNoPiecePaysTwice) {
	Start({{Defence::PendingDiamondsKey, 250}}); // forty pieces, out of the player's reach
	int owned = Owned(ResType::Diamond);
	game->Play(5);
	ASSERT_EQ(Lying(ResType::Diamond), 250);
	BuilderGameData::Instance().Unlock(BuilderItemType::BuildingBlackHole);
	game->Play(4.5f);
	int paid = Owned(ResType::Diamond) - owned;
	EXPECT_GT(paid, 0);
	EXPECT_LT(paid, 200) << "one piece at a time";
	// Pieces in flight count as unpaid, so the restart lays out exactly 250 less what was
	// credited. Nothing is lost or paid twice.
	Start(); // while the others are in the air
	EXPECT_EQ(Lying(ResType::Diamond), 250 - paid);
	game->Play(10);
	EXPECT_EQ(Owned(ResType::Diamond), owned + 250);
	Start();
	EXPECT_EQ(Lying(ResType::Diamond), 0);
}

TEST_F(Front, TheArmourySellsOnlyWhatHasAPriceAndStands) {
	// Bullet and TowerA stand at levels that have no further price, TowerC is not unlocked, and
	// TowerB is one step from its next rank.
	Start({{"AmmoUpGradeBullet", 100}, {"AmmoUpGradeTowerA", 150}, {"b_Unlock_TowerA", 1}, {"AmmoUpGradeTowerB", 11}});
	GameData::Instance()->SetResourceByType(ResType::Screw, 1000);
	GameData::Instance()->SetResourceByType(ResType::Sugar, 19);
	auto& panel = *SceneInstance<MainEnemyUpgradeUI>();
	panel.Show();
	EXPECT_TRUE(panel.object->Find("Window/TowerB/RankUp")->IsActive());
	// Every card is pressed, but only TowerB moves, from 11 to 12. That step takes the 19 sugar
	// and no screws, which is why all 1000 remain.
	for (auto* card : panel.object->GetAllInChildren<MainEnemyUPgradesItem>()) card->OnClickBuyCard();
	for (auto [grade, level] : {std::pair{Bullet, 100}, {TowerA, 150}, {TowerB, 12}, {TowerC, 1}})
		EXPECT_EQ(Defence::Level(grade), level);
	EXPECT_EQ(Owned(ResType::Screw), 1000);
	EXPECT_EQ(Owned(ResType::Sugar), 0);
	EXPECT_EQ(panel.object->Find("Window/TowerB/Rank")->GetComponent<Text>()->text, "Rank 2");
	// A new rank starts with its stars unlit.
	EXPECT_FALSE(panel.object->Find("Window/TowerB/Stars/1/Lit")->IsActive());
}
