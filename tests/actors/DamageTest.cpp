#include "engine/render/MeshShape.h"
#include "game/actors/companions/HostageSlime.h"
#include "game/core/EventManager.h"
#include "game/effects/Figure.h"
#include "game/flow/rules/DifficultDataControl.h"
#include "game/skills/items/ItemSkillControl.h"
#include "game/weapons/shots/BulletBase.h"
#include "tests/actors/PlayerTest.h"

using Damage = PlayerTest;

/// An item's skill that answers once, and remembers what it was told.
class OneCharge : public ItemSkillBase {
	COMPONENT(OneCharge, ItemSkillBase)

public:
	std::optional<int> told;
	bool CanUseSkill() override { return !told; }
	void UseSkill(int value) override { told = value; }
};
REGISTER_COMPONENT(OneCharge)

namespace {
/// Items whose skills have one charge each, and whose shots stay where they are sent off.
struct Items : PlayerTest {
	static constexpr const char *Skill = R"({"OneCharge": {}})", *Shot = R"({"BulletBase": {"maxLifeTime": 99}})";
	Items()
	    : PlayerTest({{"Prefabs/Weapon/Bullet/skill_bullet/item_skill/ItemSkillStarLight.json", Skill},
	          {"Prefabs/Weapon/Bullet/skill_bullet/item_skill/ItemSkillChargeShield.json", Skill},
	          {"Prefabs/Weapon/Bullet/skill_bullet/item_skill/EnergyShield.json", Skill},
	          {"Prefabs/Weapon/Bullet/skill_bullet/item_skill/Stamina.json", Skill},
	          {"Prefabs/Weapon/Bullet/skill_bullet/bullet_arcaneblast.json", Shot},
	          {"Prefabs/Weapon/Bullet/skill_bullet/bullet_flashcounter.json", Shot},
	          {"Prefabs/Weapon/Bullet/skill_bullet/bullet_lightning.json", Shot},
	          {"Prefabs/Weapon/Bullet/skill_bullet/bullet_groundslash.json", Shot}}) {}

	OneCharge& Charge(ItemEffectType type) {
		Give(type);
		EventManager::TriggerEvent(GameConstant::EVENT_PLAYER_ITEM_CHANGE);
		PlayUntil([&] { return ItemSkillControl::GetSkill(type); }, 1);
		return *SceneObject::As<OneCharge>(ItemSkillControl::GetSkill(type));
	}
	std::vector<BulletBase*> Shots(std::string_view name) {
		Play(0.1f);
		std::vector<BulletBase*> shots = world.FindAll<BulletBase>();
		std::erase_if(shots, [&](auto* shot) { return !shot->object->Name().ends_with(name); });
		return shots;
	}
};
} // namespace

TEST_F(Damage, DefenceTakesItsShareButNeverAll) {
	struct {
		float defence;
		int damage, lost;
	} cases[] = {{0, 10, 10}, {0.1f, 10, 9}, {0.8f, 1, 1}, {0.8f, 7, 2}, {1.2f, 10, 2}, {-0.1f, 10, 10}, {0, 0, 1}};
	for (auto& c : cases) {
		EffectData armour = Give(ItemEffectType::StatDefense, c.defence);
		Party().defended = {};
		Slime().RestoreFullHp();
		Hit(c.damage);
		EXPECT_EQ(100 - Slime().CurrentHp, c.lost) << c.defence << " against " << c.damage;
		Take(armour);
	}
}

TEST_F(Damage, SmallArmourSavesItsShareOfManySmallHits) {
	Give(ItemEffectType::StatDefense, 0.06f);
	Slime().MaxHp = Slime().CurrentHp = 1000;
	for (int i = 0; i < 50; i++) Hit(12);
	EXPECT_NEAR(1000 - Slime().CurrentHp, 50 * 12 * 0.94, 1);
}

TEST_F(Damage, ABossWhoDiesOfHisOwnBlowKillsNobody) {
	Give(ItemEffectType::EffectReflect, 1);
	for (bool isBoss : {false, true}) {
		EnemyBase& attacker = Soldier({0, 0, 10});
		if (isBoss) attacker.enemyType = EnemyBase::EnemyType::Boss;
		attacker.CurrentHp = 1;
		Hit(20, &attacker);
		EXPECT_FALSE(attacker.IsActive);
		EXPECT_EQ(Slime().CurrentHp, 80) << (isBoss ? "the room is won" : "the room goes on");
	}
}

TEST_F(Damage, SomeHitsDontCountAtAll) {
	for (bool* immunity : {&Room().IsClear, &Room().IsPrepareClear, &Slime().IsReborning, &Slime().IsImmuneTrap}) {
		*immunity = true;
		Slime().TakeDamage({.dmg = 10, .damageType = DamageType::Trap});
		*immunity = false;
	}
	for (bool* needed : {&Room().IsActive, &Slime().IsControl}) {
		*needed = false;
		Hit(10);
		*needed = true;
	}
	GameData::SetCurrentGameType(GameConstant::GameType::EndlessStage);
	GameManager::Instance()->ChangeGameState(GameState::Prepare); // the run waits for his first step
	Hit(10);
	GameManager::Instance()->ChangeGameState(GameState::Playing);
	EffectData shield = Give(ItemEffectType::EffectDashShield);
	Hit(10);
	Take(shield);
	EXPECT_EQ(Slime().CurrentHp, 100);
	EXPECT_EQ(Party().playerHitCount, 0);

	Slime().IsImmuneTrap = true;
	Hit(10);
	EXPECT_EQ(Slime().CurrentHp, 90) << "only traps are ignored";
}

TEST_F(Damage, ADodgeCountsAsAHitAndSetsOffItsOwnItemsOnly) {
	PayOn(ConditionType::OnDodge, 1);
	PayOn(ConditionType::OnTakeDamage, 10);
	EffectData nimble = Give(ItemEffectType::StatDodge, 1);
	Hit(10);
	EXPECT_EQ(Slime().CurrentHp, 100);
	EXPECT_EQ(Party().playerHitCount, 1);
	EXPECT_EQ(Coins(), 1);
	Take(nimble);
	Hit(10);
	EXPECT_EQ(Coins(), 11);
}

TEST_F(Damage, AHitFlashesButALastingWoundDoesNot) {
	MeshShape* skin = Figure::Of(*Slime().object)->GetInChildren<MeshShape>();
	Color unlit = skin->emission;
	for (DamageType type : {DamageType::Dot, DamageType::Bullet}) {
		Slime().TakeDamage({.dmg = 1, .damageType = type});
		EXPECT_EQ(PlayUntil([&] { return skin->emission != unlit; }, 0.2f), type == DamageType::Bullet);
	}
}

TEST_F(Damage, ThornsReturnWhatTheDifficultyMadeOfAHitBeforeDefence) {
	EnemyBase& attacker = Soldier({0, 0, 10});
	DifficultDataControl::SetDifficult(DifficultType::EnemyDmgBonus, 2);
	ASSERT_FLOAT_EQ(DifficultDataControl::GetDifficultValue(DifficultType::EnemyDmgBonus), 0.3f);
	Give(ItemEffectType::EffectReflect, 0.5f);
	Give(ItemEffectType::StatDefense, 0.5f);
	Give(ItemEffectType::HypnotizedDamageUp, 1);
	int before = attacker.CurrentHp;
	Hit(20, &attacker);
	EXPECT_EQ(before - attacker.CurrentHp, 13);
	EXPECT_EQ(Slime().CurrentHp, 87);

	attacker.IsHypnotized = true;
	Hit(20, &attacker);
	EXPECT_EQ(Slime().CurrentHp, 87 - 26);
}

TEST_F(Damage, FollowersGiveThemselvesUpOneByOne) {
	Give(ItemEffectType::EffectPartnerShield);
	Ref<HostageSlime> first = &AddFollower();
	AddFollower();
	Hit(10);
	Play(0.1f);
	EXPECT_FALSE(first);
	EXPECT_EQ(Party().GetFollowerNumber(), 1);
	Hit(10);
	EXPECT_EQ(Slime().CurrentHp, 100);
	Hit(10);
	EXPECT_EQ(Slime().CurrentHp, 90);
}

TEST_F(Items, TheirChargesAreSpentInOrderAndStaminaLeavesOnePoint) {
	using enum ItemEffectType;
	OneCharge* charges[] = {&Charge(ItemSkillStarLight), &Charge(ItemSkillChargeShield), &Charge(EnergyShield), &Charge(Stamina)};
	Give(StatDefense, 0.5f);
	for (int hit = 0; hit < 4; hit++) {
		EXPECT_EQ(Slime().CurrentHp, 100);
		Hit(200);
		for (int i = 0; i < 4; i++) EXPECT_EQ(charges[i]->told.has_value(), i <= hit) << "charge " << i << " after hit " << hit;
	}
	EXPECT_EQ(charges[1]->told, 100) << "a shield takes what the defence leaves";
	EXPECT_EQ(Slime().CurrentHp, 1);
	EXPECT_FALSE(Slime().isDead);
	Hit(1);
	EXPECT_TRUE(Slime().isDead);
}

TEST_F(Items, SomeAnswerAnAttackersHitAndOthersHisMiss) {
	using enum ItemEffectType;
	EnemyBase& attacker = Soldier({9, 0, 0});
	for (auto type : {EffectArcaneBlast, EffectFlashCounter, EffectLightningShield, EffectGroundSlash}) Give(type);
	Hit(1);
	EXPECT_TRUE(Shots("").empty()) << "nobody struck this blow";

	for (int i = 0; i < 90; i++) Hit(1, &attacker);
	auto bolts = Shots("lightning"), slashes = Shots("groundslash");
	ASSERT_EQ(bolts.size(), 90u);
	EXPECT_LT(Distance(bolts[0]->object->Position(), {9, 0, 0}), 0.1f);
	EXPECT_TRUE(bolts[0]->IsPlayerWeapon);
	ASSERT_NEAR(double(slashes.size()), 63, 16) << "seven times in ten";
	EXPECT_LT(Angle(slashes[0]->object->Forward(), Right), 1);
	size_t afterHits = Shots("").size();
	EXPECT_EQ(afterHits, bolts.size() + slashes.size());

	Give(StatDodge, 1);
	Hit(1, &attacker);
	EXPECT_EQ(Shots("arcaneblast").size(), 1u);
	auto darts = Shots("flashcounter");
	ASSERT_EQ(darts.size(), 1u);
	EXPECT_LT(Angle(darts[0]->object->Forward(), Right), 10);
	EXPECT_EQ(Shots("").size(), afterHits + 2);
}

TEST_F(Damage, AFragileSlimeDiesOfAnyHitButItsBodyDoesNot) {
	Give(ItemEffectType::EffectNoPossessFragile);
	Possess();
	Hit(1);
	EXPECT_EQ(Player().CurrentHp, 99);
	Player().EndControl(false, false);
	Hit(1);
	EXPECT_TRUE(Slime().isDead);
}

TEST_F(Damage, HealingRoundsUpAndFollowsItemsAndDifficulty) {
	enum Kind { Share, Forced, Points };
	struct {
		Kind kind;
		float amount, bonus;
		int harder, from, to;
	} cases[] = {
	    {Share, 0.255f, 0, 0, 10, 36},
	    {Share, 0.2f, 0.5f, 0, 10, 40},
	    {Share, 0.2f, 0, 2, 10, 20},
	    {Share, 0.5f, 0, 0, 90, 100},
	    {Share, 0.5f, 0, 0, 0, 0},
	    {Forced, 0.5f, 0.1f, 2, 0, 55},
	    {Points, 10, 0.1f, 0, 10, 21},
	    {Points, 5, 0.1f, 1, 10, 15},
	    {Points, 10, 0, 0, 0, 0},
	};
	for (auto& c : cases) {
		EffectData bonus = Give(ItemEffectType::EffectRecoveryHpRatioUp, c.bonus);
		DifficultDataControl::SetDifficult(DifficultType::HealReduce, c.harder); // a quarter less each
		Slime().CurrentHp = c.from;
		if (c.kind == Share) EventManager::TriggerEvent(GameConstant::EVENT_RESTORE_HP, c.amount);
		if (c.kind == Forced) Slime().RestoreHp(c.amount, true);
		if (c.kind == Points) EventManager::TriggerEvent(GameConstant::EVENT_RESTORE_HP_VALUE, int(c.amount));
		EXPECT_EQ(Slime().CurrentHp, c.to) << "case " << &c - cases;
		Take(bonus);
	}
}

TEST_F(Damage, HitPointsRiseAndFallWithTheirMaximumButNotToNothing) {
	Hit(30);
	EffectData heart = Give(ItemEffectType::StatMaxHp, 0.1f);
	EXPECT_EQ(Slime().MaxHp, 110);
	EXPECT_EQ(Slime().CurrentHp, 80);
	Hit(75);
	Take(heart);
	EXPECT_EQ(Slime().MaxHp, 100);
	EXPECT_EQ(Slime().CurrentHp, 1);

	Possess();
	Give(ItemEffectType::StatMaxHp, 0.5f);
	EXPECT_EQ(Player().MaxHp, 150);
	EXPECT_EQ(Player().CurrentHp, 51);
}

TEST_F(Damage, AHealthBuffDoesNotUndoABodysWounds) {
	Possess();
	Hit(60);
	Slime().MaxHp = Slime().CurrentHp = 80; // so that the buffed maximum is a new one
	EventManager::TriggerEvent(GameConstant::EVENT_BUFF_UPDATE, GameConstant::LootObject::BuffMaxHp);
	EXPECT_EQ(Slime().CurrentHp, 100);
	EXPECT_EQ(Player().CurrentHp, 40);
}

TEST_F(Damage, ItemsLearnOfLowAndFullHealth) {
	auto holds = [&](int hp, ConditionType condition) {
		Slime().CurrentHp = hp;
		Play(0.05f);
		return TheRun().CheckWhenConditionActive(condition);
	};
	EXPECT_TRUE(holds(30, ConditionType::WhenLowHp));
	EXPECT_FALSE(holds(31, ConditionType::WhenLowHp));
	EXPECT_TRUE(holds(100, ConditionType::WhenFullHp));
	EXPECT_FALSE(holds(99, ConditionType::WhenFullHp));
}

TEST_F(Damage, WhoIsEatenLosesNoTimeAndIsHurtWhenSpatOut) {
	PlayerBase& body = Possess();
	body.Eating();
	float left = body.LeftAttachDuration;
	Play(1);
	body.ThrowOut({.dmg = 50});
	Play(0.9f);
	EXPECT_EQ(body.LeftAttachDuration, left);
	EXPECT_EQ(body.CurrentHp, 100);
	Play(0.2f);
	EXPECT_EQ(body.CurrentHp, 50);
	EXPECT_NEAR(Place().y, 0, 0.01f);
	EXPECT_FALSE(body.IsLosingControl);
}

// ---- Death

TEST_F(Damage, WithoutARevivalDeathEndsTheRun) {
	Hit(100);
	EXPECT_EQ(GameManager::State(), GameState::Fail);
	EXPECT_EQ(Room().deadRoleType, int(GameConstant::RoleType::Goobin));
	Push({0, 1});
	Stick().OnRun(true);
	Play(3);
	EXPECT_TRUE(Slime().isDead);
	EXPECT_TRUE(Slime().object->IsActive()) << "its puddle stays";
	EXPECT_LT(Distance(Place(), Vec3(0)), 0.01f);
}

TEST_F(Damage, TheSlimeDiesWithItsBodyAndComesBackAfterTwoSlowSeconds) {
	TheRun().tempAddRebornCount = 1;
	Possess();
	EnemyBase &near = Soldier({7, 0, 2}), &far = Soldier({-10, 0, 2});
	Hit(500);
	EXPECT_EQ(Slime().CurrentHp, 0);
	EXPECT_FALSE(Slime().object->IsActive());
	EXPECT_EQ(Room().deadRoleType, int(GameConstant::RoleType::SoldierGun));
	Push({0, -0.2f});
	Play(1.9f);
	EXPECT_TRUE(Slime().isDead);
	EXPECT_FLOAT_EQ(world.time.scale, 0.2f);

	Play(0.2f);
	EXPECT_EQ(world.time.scale, 1);
	EXPECT_EQ(Slime().CurrentHp, 50);
	EXPECT_EQ(Room().deadRoleType, -1);
	EXPECT_FALSE(TheRun().CanReborn());
	EXPECT_EQ(near.MaxHp - near.CurrentHp, 10);
	EXPECT_EQ(far.CurrentHp, far.MaxHp);
	EXPECT_TRUE(Slime().IsMoving) << "the thumb came down while it was dead";

	Play(1.8f);
	Hit(10);
	EXPECT_EQ(Slime().CurrentHp, 50);
	Play(0.2f);
	Hit(10);
	EXPECT_EQ(Slime().CurrentHp, 40);
}

TEST_F(Damage, APauseHoldsTheMomentOfDeath) {
	TheRun().tempAddRebornCount = 1;
	Hit(100);
	Play(1);
	GameManager::Instance()->GamePause();
	Play(5);
	EXPECT_TRUE(Slime().isDead);
	EXPECT_EQ(world.time.scale, 0);
	GameManager::Instance()->GameResume();
	Play(0.9f);
	EXPECT_TRUE(Slime().isDead);
	EXPECT_FLOAT_EQ(world.time.scale, 0.2f);
	Play(0.2f);
	EXPECT_FALSE(Slime().isDead);
}

TEST_F(Damage, TheMomentOfDeathEndsWithItsScene) {
	TheRun().tempAddRebornCount = 1;
	Hit(100);
	Play(0.5f);
	world.LoadScene("LoadingBlankScene");
	Play(0.2f);
	EXPECT_EQ(world.time.scale, 1);
	Play(2);
	EXPECT_EQ(TheRun().rebornCount, 0);
}

TEST_F(Damage, ARevivalCanLeadStraightIntoABody) {
	Hit(100);
	Slime().Reborn("SoldierGun");
	ASSERT_TRUE(PlayUntil([&] { return Party().IsControlled(); }, 1));
	EXPECT_EQ(GameManager::State(), GameState::Playing);
	EXPECT_EQ(Player().roleType, GameConstant::RoleType::SoldierGun);
	EXPECT_EQ(Player().CurrentHp, 50);
	EXPECT_FALSE(Slime().object->IsActive());
}

TEST_F(Damage, NobodyDiesInTheLesson) {
	Slime().IsLearning = true;
	Hit(500);
	EXPECT_EQ(Slime().CurrentHp, 100);
	Possess().IsLearning = true;
	Hit(500);
	EXPECT_TRUE(Party().IsControlled());
	EXPECT_EQ(Player().CurrentHp, 100);
}
