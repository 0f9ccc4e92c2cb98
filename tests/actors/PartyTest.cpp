/*
 * Checks what the player's party adds up: forts that rise, followers on the trail, levels credited
 * to the farm, damage with its bonuses, and the rules of aim and range. The farm tests work on a
 * saved text of levels, a list in the game data and the living followers, which must agree without
 * counting anybody twice. Forts and Elites differ from the common fixture only in the files they
 * hand to it.
 */
#include "game/actors/PropHolder.h"
#include "game/actors/companions/HostageSlime.h"
#include "game/core/save/GamePlayerPrefs.h"
#include "game/farm/rules/MergeGameData.h"
#include "tests/actors/PlayerTest.h"

using PlayerParty = PlayerTest;

namespace {
// An empty template will do, since the test only counts the forts and measures where one stands.
struct Forts : PlayerTest {
	Forts() : PlayerTest({{"Prefabs/Weapon/Bullet/skill_bullet/SlimeFort.json", "{}"}}) {}
};
struct Elites : PlayerTest {
	Elites()
	    : PlayerTest({{"Config/RoleProp/RoleProp_SoldierGun_Enemy_Boss.json",
	          R"({"type": "RoleProp", "Props": [{"propType": "Hp", "baseValue": 7000}]})"}}) {}
};
} // namespace

TEST_F(Elites, ReadATableOfTheirOwn) {
	for (auto [type, hp] : {std::pair(EnemyBase::EnemyType::Normal, 1000), {EnemyBase::EnemyType::Elite, 7000}}) {
		EnemyBase& enemy = Soldier({0, 0, 20});
		enemy.enemyType = type;
		EXPECT_EQ(enemy.object->AddComponent<PropHolder>()->GetPropValueInt(PropType::Hp, 1, 0), hp);
	}
}

TEST_F(Forts, OneRisesNearbyEveryFourSecondsWhileFewerThanTwoStand) {
	auto& forts = Room().SlimeFortControls;
	Give(ItemEffectType::EffectSlimeFort);
	Play(3.9f);
	EXPECT_EQ(forts.size(), 0u);
	// After 12.9 s a third would have been due at 12 s, but two already stand.
	Play(9);
	ASSERT_EQ(forts.size(), 2u);
	EXPECT_LE(FlatDistance(forts[0]->Position(), Place()), 4);
	forts.pop_back();
	Play(4);
	EXPECT_EQ(forts.size(), 2u);
}

TEST_F(PlayerParty, FollowersWalkTheTrailTenStepsApartAndIgnoreLeaps) {
	HostageSlime* followers[2];
	for (auto& follower : followers) follower = &AddFollower();
	Push({0, 1});
	Play(1);
	Push({1, 0});
	Play(0.3f);
	LetGo();
	Play(2);
	// Ten steps of 0.02 s at 1.5 * 5 = 7.5 m/s make 1.5 m.
	constexpr float Gap = 10 * 0.02f * 7.5f; // m
	Vec3 leader = Place();
	EXPECT_LT(Distance(followers[0]->object->Position(), leader - Right * Gap), 0.3f);
	EXPECT_NEAR(followers[1]->object->Position().x, 0, 0.1f) << "it has not come round the corner yet";
	// The second trails by 3 m along the path; what the leader's x doesn't use up, about 0.75 m,
	// still lies before the corner.
	EXPECT_NEAR(followers[1]->object->Position().z, leader.z - (2 * Gap - leader.x), 0.3f);

	Vec3 point = Party().GetSkillFollowPos();
	Slime().ReturnControl(false, true);
	Play(0.6f);
	EXPECT_LT(Distance(Party().GetSkillFollowPos(), point), 0.01f);
}

TEST_F(PlayerParty, TheFarmIsCreditedFromTheSavedListEvenBeforeAnyFollowerHasLoaded) {
	for (int level : {3, 1, 2}) Party().AddSavedHostageSlime(level);
	Party().SaveFollower();
	EXPECT_EQ(GamePlayerPrefs::GetString("HOSTAGE_LEVEL_INFO", ""), "3,1,2,");
	auto& pocket = GameData::Instance()->GetMergeInPocketData().slimeLevelList;
	for (int times = 0; times < 2; times++) {
		Party().SendFollowerToMerge(nullptr);
		EXPECT_EQ(pocket, (std::vector{3, 1, 2}));
	}
	GamePlayerPrefs::SetString("HOSTAGE_LEVEL_INFO", "2,,5,");
	Party().SendFollowerToMerge(std::vector<Ref<PatrolPath>>());
	Play(0.6f);
	EXPECT_EQ(pocket, (std::vector{3, 1, 2, 2, 5}));
	EXPECT_EQ(GamePlayerPrefs::GetString("HOSTAGE_LEVEL_INFO", "?"), "");
}

TEST_F(PlayerParty, EachFollowerCountsOnceAtTheFarmWhetherItWasSavedOrNot) {
	GamePlayerPrefs::SetString("HOSTAGE_LEVEL_INFO", "4,");
	Party().SendFollowerToMerge(nullptr);
	// The saved 4 is already in the pocket, so of 4, 4 and 2 only one 4 and the 2 are added.
	for (int level : {4, 4, 2}) AddFollower().SetSlimeLevel(level); // one was saved, the others were never
	Party().SendFollowerToMerge(nullptr);
	EXPECT_EQ(Party().GetFollowerNumber(), 0);
	EXPECT_EQ(GameData::Instance()->GetMergeInPocketData().slimeLevelList, (std::vector{4, 4, 2}));
}

TEST_F(PlayerParty, DistanceBonusesAddUpAndOnlyTheirSumStopsAtZero) {
	SceneObject* target = world.Create("Target");
	auto bonus = [&](float distance) {
		target->SetPosition(Forward * distance);
		return Party().CalculateDistanceDmg(target);
	};
	EXPECT_EQ(bonus(3), 0);
	Give(ItemEffectType::EffectNear);
	EXPECT_FLOAT_EQ(bonus(3), 0.3f);
	EXPECT_EQ(bonus(25), 0);
	Give(ItemEffectType::EffectFar);
	// The far bonus is negative this close, 0.16 - 0.3 = -0.14, and lowers the sum. Were each
	// bonus cut at zero by itself, this would stay 0.3.
	EXPECT_NEAR(bonus(3), 0.16f, 1e-5f);
	EXPECT_NEAR(bonus(12.5f), 0.2f, 1e-5f);
	EXPECT_NEAR(bonus(25), 0.1f, 1e-5f);
}

TEST_F(PlayerParty, DamageGrowsWithItemsAndInABody) {
	EXPECT_EQ(Party().CalculateMasterDmg(1), 10);
	EffectData sharp = Give(ItemEffectType::StatDamageBonus, 0.1f);
	EXPECT_EQ(Party().CalculateMasterDmg(1), 11);
	// Taken back so that the 12 below shows the body's own fifth alone.
	Take(sharp);
	Possess();
	EXPECT_EQ(Party().CalculateMasterDmg(1), 12);
	Give(ItemEffectType::EffectPossessDamageBonus, 0.35f);
	Slime().DamageBonus = 0.2f;
	EXPECT_EQ(Party().CalculateMasterDmg(0.5f), 9);
}

TEST_F(PlayerParty, AimIgnoresHeightAndRangeDoesNot) {
	SceneObject *from = world.Create("From"), *target = world.Create("Target");
	// The limits are exclusive: a target at exactly 3 or 5 m is out of range, and one at exactly
	// the given angle is not aimed at.
	struct {
		Vec3 at;
		float angle;
		bool aimed, inRange; // between 3 and 5 m
	} cases[] = {
	    {{0, 0, 4}, 0, false, true},
	    {{0, 4, 4}, 1, true, false},
	    {{0, 4, 0}, 1, true, true},
	    {{0, 0, -5}, 180, false, false},
	    {{0, 0, -3}, 181, true, false},
	    {{3, 0, 3}, 44, false, true},
	};
	for (auto& c : cases) {
		target->SetPosition(c.at);
		EXPECT_EQ(ActorBase::CheckAimAngle(from, target, c.angle), c.aimed) << "case " << &c - cases;
		EXPECT_EQ(ActorBase::IsTargetInRange(from, target, {3, 5}), c.inRange) << "case " << &c - cases;
	}
	GameManager::Instance()->ChangeGameState(GameState::Prepare);
	// The last target, at 45 degrees and about 4.2 m, would pass both checks if the game were
	// being played.
	EXPECT_FALSE(ActorBase::CheckAimAngle(from, target, 90));
	EXPECT_FALSE(ActorBase::IsTargetInRange(from, target, {3, 5}));
}
