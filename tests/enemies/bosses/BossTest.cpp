/*
 * Fights the bosses in two settings. BossScene loads a boss's sample scene and runs it frame by
 * frame, for whole fights with the autopilot or a passive player. Duel takes a boss from the pool
 * into the ordinary test room, where a test can choose distance, health and phase and wait for one
 * certain attack. The EachBoss tests run for every name listed in the suite, the rest look at what
 * is special to one boss or to the boss bar. Waits are bounded, so a boss that never attacks fails
 * a test and does not hang it.
 */
#include "engine/anim/Animator.h"
#include "engine/nav/Navigation.h"
#include "engine/physics/Body.h"
#include "engine/physics/Collider.h"
#include "engine/render/Camera.h"
#include "engine/ui/Graphic.h"
#include "game/core/PoolManager.h"
#include "game/effects/AttackMark.h"
#include "game/enemies/bosses/Bosses.h"
#include "game/missions/rules/TaskManager.h"
#include "game/skills/debuffs/Debuff.h"
#include "game/ui/hud/HpBarControl.h"
#include "game/ui/hud/HudUI.h"
#include "game/weapons/arms/MeleeWeapons.h"
#include "game/weapons/arms/Sprayers.h"
#include "game/weapons/shots/FlyingBullets.h"
#include "tests/Fight.h"
#include "tests/play/Autopilot.h"

namespace {
using BossState = BossBase::BossBaseState;

/// The sample scene of one boss. Other fights come with --gtest_random_seed.
struct BossScene {
	// The parts of the engine must exist before the scene is loaded into the world. Ten frames
	// then let its objects start before the state becomes Playing. The seed is one more than the
	// flag, so a run without it uses 1.
	explicit BossScene(const std::string& boss)
	    : world(WithClocksOfFrames({.assets = {AssetsFolder()},
	          .seed = uint64_t(1 + GTEST_FLAG_GET(random_seed)),
	          .headless = true,
	          .picture = false})) {
		MakeEngineParts(world);
		world.LoadScene("samples/boss/" + boss);
		for (int i = 0; i < 10; i++) world.Frame(1 / 60.0f);
		GameManager::Instance()->ChangeGameState(GameState::Playing);
	}
	// Turns every error logged during the fight into a failure, even if the test's own checks
	// passed.
	~BossScene() { EXPECT_EQ(world.errors, std::vector<std::string>()); }
	World world;
};

/// A boss from the pool against a slime that neither moves, nor fires, nor gets hurt.
class Duel : public Fight {
public:
	// The debug flag prevents the damage but not the counting of hits, which a test below relies
	// on.
	Duel(Files files = {}) : Fight(files) {
		Slime().object->GetInChildren<Weapon>()->SetEnabled(false);
		Party().IsPlayerDebug = true;
	}
	template <class T = EnemyBase>
	T& Call(const std::string& role, Vec3 at) {
		SceneObject* root = PoolManager::CreatePool("Prefabs/AllItem/Enemy/Enemy_" + role, Room().object);
		// Faces the origin, so the position must not be the origin itself, where no direction
		// would be left.
		root->SetPose({at, LookRotation(-at)});
		T& boss = *root->GetInChildren<T>();
		boss.InitSpawnEnemy(1, false);
		boss.SpawnEnemyActive();
		return boss;
	}
	/// Keeps the slime so far in front of the boss until something is so.
	bool KeepAway(EnemyBase& boss, float distance, const std::function<bool()>& done) {
		// The slime is moved before each check and stands on the line from the boss to the origin.
		// For a boss at z = 7 and a distance of 3 that is about z = 4. The 0.01 keeps the
		// direction from being zero when the boss stands on the origin itself. After 90 seconds
		// the answer is false.
		return PlayUntil(
		    [&] {
			    Vec3 from = boss.object->Position();
			    Slime().object->SetPosition(from + Normalized(Vec3(0.01f, 0, 0) - Flat(from)) * distance);
			    return done();
		    },
		    90);
	}
	/// What an attack may have about.
	size_t Traces() {
		// The boss is in the alive list, too. A fresh one therefore gives 1, and 0 means that he,
		// his henchmen and his attacks are all gone.
		size_t count = world.FindAll<MarkShape>().size() + Room().aliveEnemyList.size();
		for (auto* stream : world.FindAll<BulletContinueBase>()) count += stream->IsFiring();
		for (auto* box : world.FindAll<MeleeBase>()) count += box->IsOpen();
		return count + bool(world.FindDeep("tank_appear_loop"));
	}
};

class EachBoss : public testing::TestWithParam<const char*> {};
} // namespace

TEST_P(EachBoss, FallsToTheAutopilotAndNobodyLeavesTheFloor) {
	BossScene scene(GetParam());
	Autopilot player(scene.world);
	std::string astray;
	std::string fault = player.PlayRun([&] {
		auto* room = EnemyContainer::Instance();
		if (!room) return;
		// The floor is a square around z = 10, with 11.5 to each side. An enemy at z = -2 is 12
		// away from the middle and counts as astray. Those not yet active are skipped, as they may
		// still wait elsewhere.
		for (EnemyBase* e : room->aliveEnemyList)
			if (Vec3 at = e->object->Position() - Forward * 10.0f;
			    e->IsActive && std::max(std::abs(at.x), std::abs(at.z)) > 11.5f)
				astray = e->object->Path();
		if (room->IsClear) GameManager::Instance()->ChangeGameState(GameState::Success);
	});
	EXPECT_EQ(fault + astray, "");
	const Autopilot::Visit& visit = player.visits.at(0);
	RecordProperty("fight", std::to_string(int(visit.seconds)) + " s, damage " + std::to_string(visit.damage));
	EXPECT_LE(visit.deaths, 1);
	// Not every boss has a task of this name. Where there is one, the win must have counted
	// exactly once.
	if (auto achievement = FromText<TaskName>(std::string("Kill") + GetParam()))
		EXPECT_EQ(TaskManager::GetTaskData(*achievement), 1);
}

TEST_P(EachBoss, BeatsWhoStandsStillButWarnsHimFirst) {
	BossScene scene(GetParam());
	World& w = scene.world;
	w.FindDeep("Seconds")->SetActive(false);
	QuibPlayer& slime = *PlayerContainer::Instance()->MasterPlayer;
	int warned = 0; // frames
	while (!slime.isDead && w.time.now < 100) {
		w.Frame(1 / 60.0f);
		// Counts only frames in which the slime is still unhurt, so marks after the first blow do
		// not help. At 60 frames a second, 36 of them are 0.6 seconds of warning.
		warned += slime.CurrentHp == slime.MaxHp && w.Find<MarkShape>();
	}
	EXPECT_TRUE(slime.isDead) << slime.CurrentHp;
	EXPECT_GE(warned, 36);
}

TEST_P(EachBoss, LandsBeforeItAttacksAndIsSeenFromHeadToFoot) {
	Duel duel;
	EnemyBase& boss = duel.Call(GetParam(), {0, 0, 7});
	EXPECT_FALSE(duel.PlayUntil([&] { return duel.world.Find<MarkShape>(); }, 1.2f));
	const View& view = duel.world.Get<Cameras>().Now();
	// Screen heights grow upwards: his head must stay below 87 percent of the height, and the
	// ground 2 units behind the origin above the lower edge.
	EXPECT_LT(view.ToScreen(boss.object->Position() + Up * 4.5f).y / float(view.screen.y), 0.87f) << "the bar lies above";
	EXPECT_GT(view.ToScreen(-Forward * 2.0f).y, 0);

	duel.world.Destroy(boss.Root());
	// With the boss destroyed and not killed, the camera and the bar must still find back to their
	// normal state by themselves.
	duel.Play(6);
	EXPECT_NEAR(duel.Party().virtualCamera->zoom, 1, 0.01f);
	EXPECT_FALSE(HpBarControl::Instance()->bossRootGo->IsActive());
}

TEST(BossBar, WarnsOfASecondBossOnlyUntilHeIsThere) {
	Duel duel;
	duel.Call("Pumpkin", {-3, 0, 7});
	HpBarControl& bar = *HpBarControl::Instance();
	bar.BossWarningShow();
	EXPECT_TRUE(bar.bossWarningTipGo->IsActive());
	duel.Call("Snowman", {3, 0, 7});
	EXPECT_FALSE(bar.bossWarningTipGo->IsActive());
	EXPECT_TRUE(bar.bossRootGo->IsActive());
}

TEST(BossBar, ShowsHisStatusEffectsUntilHeIsGone) {
	Duel duel;
	EnemyBase& first = duel.Call("Pumpkin", {0, 0, 7});
	HpBarControl& bar = *HpBarControl::Instance();
	Debuff& fire = *duel.world.Create("Fire")->AddComponent<Debuff>();
	fire.debuffType = DebuffType::Fire;
	// The panel is filled for the first boss and never cleared by hand. The second one must not
	// inherit it.
	bar.UpdateBossDebuff({&fire});
	EXPECT_TRUE(bar.debuffUIPanel->debuffImages[0]->object->IsActive());
	duel.world.Destroy(first.Root());
	duel.Play(0.1f);
	duel.Call("Snowman", {0, 0, 7});
	EXPECT_TRUE(bar.bossRootGo->IsActive());
	EXPECT_FALSE(bar.debuffUIPanel->object->IsActive());
}

TEST_P(EachBoss, KilledInTheMiddleOfAnAttackLeavesNothingAndComesBackFresh) {
	Duel duel;
	duel.Room().IsClear = true; // or his death would end the room
	Ref<EnemyBase> first;
	for (float distance : {3.0f, 5.2f})
		for (int attacks = 1; attacks <= 4; attacks++)
			for (float into : {0.6f, 2.1f}) {
				// Two distances, four attacks and two moments make 16 lives of one pooled boss.
				// Each life checks first that the one before left nothing behind.
				SCOPED_TRACE(testing::Message() << distance << " m, attack " << attacks << ", " << into << " s");
				EnemyBase& boss = duel.Call(GetParam(), {0, 0, distance});
				if (!first) first = &boss;
				ASSERT_EQ(&boss, first.Get());
				EXPECT_EQ(duel.Traces(), 1u);
				EXPECT_TRUE(boss.CurrentHp == boss.MaxHp && !boss.IsInvincible && !boss.GetComponent<Collider>()->isTrigger);
				auto* phased = SceneObject::As<BossBase>(&boss);
				EXPECT_TRUE(!phased || phased->Phase() == BossBase::BossPhase::Phase1);
				// A half and then a quarter leave a quarter of his health. Two hits are needed
				// because a boss rises by only one phase a hit, however hard it is.
				for (int part : {2, 4}) boss.TakeDamage({.dmg = boss.MaxHp / part});

				int begun = 0;
				bool marked = false;
				ASSERT_TRUE(duel.KeepAway(boss, distance, [&] {
					bool now = duel.world.Find<MarkShape>() || boss.GetComponent<Collider>()->isTrigger;
					// Counts an attack when a mark or the trigger appears, not in each frame it
					// lasts: the comparison is true only when the value changes from false to
					// true.
					begun += now > std::exchange(marked, now);
					return begun >= attacks;
				}));
				duel.Play(into, 30);
				// Some attacks make him invincible, and he has to die in the middle of those as
				// well.
				boss.IsInvincible = false;
				boss.Dead({});
				// Henchmen would count as traces and are removed without a kill. The loop walks
				// over a copy because each removal changes the list.
				for (auto& other : std::vector(duel.Room().aliveEnemyList)) other->DestroyOnly();
				duel.Play(2.2f, 20);
				EXPECT_EQ(duel.Traces(), 0u);
			}
}

TEST_P(EachBoss, DoesNotSqueezeThePlayerThroughAWall) {
	BossScene scene(GetParam());
	PlayerContainer& party = *PlayerContainer::Instance();
	party.IsPlayerDebug = true;
	SceneObject& slime = *party.MasterPlayer->object;
	for (int frame = 0; frame < 60 * 60; frame++) {
		// Every 10 seconds the slime is put back near the front wall, in turn in the middle and at
		// x = 8. The boss thus gets many chances in the minute to press it against the wall.
		if (frame % 600 == 30) slime.SetPosition({frame % 1200 == 30 ? 0 : 8, 0, -1});
		scene.world.Frame(1 / 60.0f);
		ASSERT_TRUE(slime.Position().z > -1.7f && std::abs(slime.Position().x) < 11.7f) << frame;
	}
}

INSTANTIATE_TEST_SUITE_P(Bosses, EachBoss, testing::Values("Gorvash", "Frankenstein", "Pumpkin", "Snowman", "UFO", "Virus"),
    [](auto& info) { return info.param; });

TEST(Boss, ASampleThatWasLostBeginsAnew) {
	BossScene scene("Snowman");
	Ref<PlayerContainer> party = PlayerContainer::Instance();
	party->MasterPlayer->TakeDamage({.dmg = 9999});
	while (party && scene.world.time.realNow < 10) scene.world.Frame(1 / 60.0f);
	for (int frame = 0; frame < 10; frame++) scene.world.Frame(1 / 60.0f);
	EXPECT_FALSE(party);
	EXPECT_EQ(GameManager::State(), GameState::Prepare);
}

TEST(Boss, RisesOnePhaseAHitAndGorvashReeksInTheLast) {
	Duel duel;
	auto& boss = duel.Call<BossGorvash>("Gorvash", {0, 0, 20});
	// Nine tenths at once would reach the last phase, but the boss stops at the second. The next
	// hit, though of only 1, takes him to the third.
	boss.TakeDamage({.dmg = boss.MaxHp * 9 / 10});
	EXPECT_TRUE(boss.Phase() == BossBase::BossPhase::Phase2 && !boss.poisonEffect->IsFiring());
	boss.TakeDamage({.dmg = 1});
	EXPECT_TRUE(boss.Phase() == BossBase::BossPhase::Phase3 && boss.poisonEffect->IsFiring());
	ASSERT_TRUE(duel.PlayUntil([&] { return boss.State() == BossState::Moving; }));
	EXPECT_EQ(boss.GetComponent<NavAgent>()->speed, boss.fastSpeed);
}

TEST(Boss, GorvashHasNoMoreHenchmenThanHisLimitAndShoutsInstead) {
	Duel duel;
	auto& boss = duel.Call<BossGorvash>("Gorvash", {0, 0, 7});
	boss.summonCoolTime = 3;
	boss.maxSummonNumber = 3;
	ASSERT_TRUE(duel.KeepAway(boss, 7, [&] { return boss.rangeWeapon->IsFiring(); }));
	// The list holds the boss and the three henchmen he is allowed. Only with that number reached
	// does he use the shout.
	ASSERT_EQ(duel.Room().aliveEnemyList.size(), 4u);
	for (auto& henchman : duel.Room().aliveEnemyList) EXPECT_TRUE(henchman->IsActive);
	// The boss entered the list first, so the last entry is a henchman. His death frees a place,
	// and the boss has to summon again.
	duel.Room().aliveEnemyList.back()->Dead({});
	EXPECT_TRUE(duel.KeepAway(boss, 7, [&] { return duel.Room().aliveEnemyList.size() == 4; }));
}

TEST(Boss, FrankensteinLandsOnThePlayerAndIsPushedAlongABlowButNotOffTheFloor) {
	Duel duel;
	auto& boss = duel.Call<BossFrankenstein>("Frankenstein", {0, 0, 7});
	boss.maxSummonNumber = int(boss.summonEnemys.size()); // so he never bowls
	ASSERT_TRUE(duel.KeepAway(boss, 7, [&] { return boss.CurrentAttack() == BossFrankenstein::AttackType::Jump; }));
	boss.CanHitBack = true;
	Vec3 from = boss.object->Position();
	boss.TakeDamage({.dmg = 1, .direction = Right, .hitBackDistance = 2});
	duel.Play(0.2f);
	EXPECT_LT(Distance(boss.object->Position(), from + Right * 2.0f), 0.1f);
	boss.TakeDamage({.dmg = 1, .direction = Right, .hitBackDistance = 100});
	duel.Play(0.2f);
	// The push of 100 must stop at the edge of the floor, at about x = 29.5.
	EXPECT_NEAR(boss.object->Position().x, 29.5f, 0.5f);

	duel.Slime().object->SetPosition(boss.object->Position() - Right * 6.0f);
	int hits = duel.Party().playerHitCount;
	// He is in the air for these 3 seconds, invincible and harmless. The landing comes in the next
	// 1.2 and hits exactly once.
	duel.Play(3);
	EXPECT_TRUE(boss.IsInvincible && duel.Party().playerHitCount == hits);
	duel.Play(1.2f);
	EXPECT_FALSE(boss.IsInvincible);
	EXPECT_EQ(duel.Party().playerHitCount, hits + 1);
}

TEST(Boss, AThrowWithoutAnEnemyEnds) {
	Duel duel;
	auto& boss = duel.Call<BossFrankenstein>("Frankenstein", {0, 0, 7});
	boss.summonEnemys.clear();
	auto throws = [&] { return boss.CurrentAttack() == BossFrankenstein::AttackType::Throw; };
	ASSERT_TRUE(duel.KeepAway(boss, 7, throws));
	// With nobody to throw, nothing else would end the attack. He must leave it by himself, or he
	// would stand in it for good.
	EXPECT_TRUE(duel.PlayUntil([&] { return !throws(); }, 3.5f));
}

TEST(Boss, WhoIsRemovedInMidAirKeepsNothingOfTheThrow) {
	Duel duel;
	auto& boss = duel.Call<BossFrankenstein>("Frankenstein", {0, 0, 7});
	ASSERT_TRUE(duel.KeepAway(boss, 7, [&] { return duel.world.Find<BulletThrowEnemy>(); }));
	Ref<SceneObject> hurled = duel.world.Find<BulletThrowEnemy>()->object;
	// The throw has added a body and a bullet to the enemy. Both must come off when it is cleared
	// away, or its next life from the pool would start with them.
	hurled->GetInChildren<EnemyBase>()->ClearByLevelEnd();
	duel.Play(0.1f);
	EXPECT_FALSE(hurled->GetComponent<Body>() || hurled->GetComponent<BulletThrowEnemy>());
}

TEST(Boss, ThePumpkinsEveryFourthAttackIsTheBigOne) {
	Duel duel;
	auto& boss = duel.Call<BossPumpkin>("Pumpkin", {0, 0, 3});
	std::string order;
	boss.mAnimator->onStateEnter.Add(&boss, [&](AnimId clip) {
		// Other clips add nothing, so the text holds just the order of the attacks. If the wait
		// runs out, it is too short and the comparison fails.
		order += clip == "SuperAttack" ? "S" : clip == "NormalAttack" ? "n" : "";
	});
	duel.KeepAway(boss, 3, [&] { return order.size() == 8; });
	EXPECT_EQ(order, "nnnSnnnS");
}

TEST(Boss, ACustomOneRunsItsNextChainWhenToldTo) {
	// Builds a boss from the Snowman with two chains: one waits 0.5 seconds and fires the fan, the
	// other has no attack and only waits 0.1.
	Duel duel(
	    {{"Prefabs/AllItem/Enemy/Enemy_Told.json", R"({"from": "Prefabs/AllItem/Enemy/Enemy_Snowman", "children": {"Actor": {
		"CustomEnemy": null, "CustomBoss": {"roleType": "Snowman", "mAnimator": ".", "AttackDataList": [
			{"attackData": [{"prepareTime": 0.5, "weapon": "./Fan"}]}, {"attackFinishWaitTime": 0.1}]}}}})"}});
	auto& boss = duel.Call<CustomBoss>("Told", {0, 0, 25});
	// The chains take turns, so the third call is back at the first. Of the two calls in a row the
	// second must be ignored, or it would skip a chain. Nothing flies after 0.4 seconds, and the
	// five bullets are there after 0.7.
	for (size_t shots : {5, 0, 5}) {
		duel.Play(2);
		boss.Attack();
		boss.Attack();
		duel.Play(0.4f);
		EXPECT_FALSE(duel.world.Find<BulletBase>());
		duel.Play(0.3f);
		EXPECT_EQ(duel.world.FindAll<BulletBase>().size(), shots);
	}
}
