/*
 * Drives the charged release skill through a live fight and checks charging, casting, item effects
 * and what a change of body does to it. A press goes in through Release::Charge, the world is
 * played until the skill reports itself ready, and Release::StopCharge lets it go; some tests skip
 * the charge and call ReleaseAttack directly. The skill under test hangs on the static
 * ReleaseSkillControl and is replaced when the player takes another body. Consumable effects and
 * conditions live in TheRun, difficulty and insurance in DifficultDataControl.
 */
#include "engine/render/Particles.h"
#include "game/actors/rules/RoleTypeSO.h"
#include "game/core/EventManager.h"
#include "game/flow/rules/DifficultDataControl.h"
#include "game/skills/release/ReleaseSkillBase.h"
#include "game/skills/release/ReleaseSkillControl.h"
#include "game/skills/rules/GeneDataControl.h"
#include "game/weapons/Weapon.h"
#include "game/weapons/shots/SkillBullets.h"
#include "tests/Fight.h"

using GameConstant::RoleType;
using Release = ReleaseSkillControl;

namespace {
struct Charging : Fight {
	Charging() {
		Party().IsPlayerDebug = true;
		GeneDataControl::UpgradeGene(GeneType::UnlockRelease);
		Release::CreateReleaseSkill(RoleType::Goobin, Slime().hudUI);
		Play(0.1f);
	}
	// Looks the current skill up anew on each call, so it follows a change of body. Current() is
	// null without the gene, so call this only in a fight that has it.
	static ReleaseSkillBase& Skill() { return *Release::Current(); }
	// Gives up a body that is already worn before taking the next; the half second lets the new
	// body's skill arrive.
	void Become(const std::string& role) {
		if (Party().SlavePlayer) Party().SlavePlayer->EndControl(false, false);
		Slime().ChangeToSlaveDirect(role);
		Play(0.5f);
	}
	/// Seconds from the press until the charge is full.
	float Fill() {
		// The clock starts at the press, so a cast or cooldown still running is part of the
		// result.
		double start = world.time.now;
		Release::Charge();
		EXPECT_TRUE(PlayUntil([] { return Skill().IsReadyToRelease; }));
		return float(world.time.now - start);
	}
	void Fire() {
		Fill();
		Release::StopCharge();
	}
	static void Stack(ItemEffectType type, float value) {
		// A consumable with a stack of one, so a single release must use it up.
		TheRun().TriggerEffect({.effectType = type, .effectValue = value, .IsConsume = true, .consumeMaxStack = 1}, 1);
	}
};
} // namespace

TEST(ReleaseSkill, NeedsTheGene) {
	Fight fight;
	fight.Slime().ChangeToSlaveDirect("SoldierGun");
	fight.Play(0.5f);
	EXPECT_EQ(Release::Current(), nullptr);
}

TEST(ReleaseSkill, OnlyAFullChargeReleasesAndTheNextWaitsForCastAndCooldown) {
	Charging fight;
	ReleaseSkillBase& skill = fight.Skill();
	// Two presses that are too short: one let go at once, one 0.1 s before the charge is full.
	for (float held : {0.0f, skill.chargeTime - 0.1f}) {
		Release::Charge();
		fight.Play(held);
		EXPECT_EQ(TheRun().CheckWhenConditionActive(ConditionType::WhenChargeRelease), held > 0);
		Release::StopCharge();
		EXPECT_FALSE(skill.IsCasting);
	}
	EXPECT_NEAR(fight.Fill(), skill.chargeTime, 0.05f);
	Release::StopCharge();
	EXPECT_TRUE(skill.IsCasting);
	EXPECT_FALSE(TheRun().CheckWhenConditionActive(ConditionType::WhenChargeRelease));
	// The press comes right after the release, so the time measured is cast, cooldown and a whole
	// charge in a row.
	EXPECT_NEAR(fight.Fill(), skill.workingTime + skill.coolDownTime + skill.chargeTime, 0.08f);

	// With no cooldown left, the running cast is the one thing that can hold back the next attack,
	// and CanInterrupt decides it.
	skill.coolDownTime = 0;
	Release::StopCharge();
	for (bool interruptible : {false, true}) {
		skill.CanInterrupt = interruptible;
		EXPECT_EQ(skill.CanReleaseAttack(), interruptible);
	}
}

TEST(ReleaseSkill, ItemsShortenTheChargeAndAHeadStartCountsOnce) {
	Charging fight;
	float full = fight.Skill().chargeTime;
	// A head start of 0.75 leaves a quarter of the charge to fill.
	EventManager::TriggerEvent(GameConstant::EVENT_RELEASE_FAST_CHARGE, 0.75f);
	EXPECT_NEAR(fight.Fill(), full / 4, 0.04f);
	Release::EndCharge();
	// A speed-up of 1 and a charge time of 0.5 must come to half of a half. If the head start
	// still counted, the fill would end sooner.
	TheRun().AddTempEffectData({.effectType = ItemEffectType::EffectChargeSpeedUp, .effectValue = 1});
	fight.Stack(ItemEffectType::StateChargeTime, 0.5f);
	EXPECT_NEAR(fight.Fill(), full / 4, 0.04f);
	Release::EndCharge();

	// StopCharge is not called here: the full charge has to release itself and spend both
	// consumables.
	fight.Stack(ItemEffectType::EffectAutoCharge, 1);
	Release::Charge();
	EXPECT_TRUE(fight.PlayUntil([&] { return fight.Skill().IsCasting; }, 1));
	EXPECT_FALSE(TheRun().HaveConsumeEffect(ItemEffectType::EffectAutoCharge));
	EXPECT_FALSE(TheRun().HaveConsumeEffect(ItemEffectType::StateChargeTime));
}

TEST(ReleaseSkill, OnlyTheLatestRequestCountsAndNothingPilesUp) {
	Charging fight;
	GameData::Instance()->SetSlimeSkinNo(999); // a damaged save
	Release::CreateReleaseSkill(RoleType::Orc, fight.Slime().hudUI); // not loaded yet: it comes after the next one
	Release::CreateReleaseSkill(RoleType::Goobin, fight.Slime().hudUI);
	fight.Play(0.2f);
	EXPECT_EQ(fight.Skill().object->Name(), "Release_Goobin_1");
	for (int i = 0; i < 3; i++) fight.Become("Zombie");
	EXPECT_EQ(Release::Instance()->object->Children().size(), 2u) << "the current one and the flood";
	auto isLoop = [](ParticleEffect* effect) { return effect->object->Name() == "charge_loop"; };
	auto loops = std::ranges::count_if(fight.world.FindAll<ParticleEffect>(true), isLoop);
	EXPECT_GE(loops, 1);
	EXPECT_LE(loops, 2) << "one for each of the two";
}

TEST(ReleaseSkill, AFloodTakesThePlaceOfOneRelease) {
	Charging fight;
	fight.Become("SuitGun");
	// The dummy stands behind the player, and its getting wet is the sign of the flood.
	EnemyBase& behind = fight.AddDummy({0, 0, -5});
	fight.Stack(ItemEffectType::Gush, 1);
	fight.Fire();
	ASSERT_TRUE(fight.PlayUntil([&] { return behind.IsWet; }, 1));
	EXPECT_TRUE(fight.Skill().IsCasting);
	// The skill counts as casting, yet its own Arms stay hidden, because the flood took the place
	// of the attack.
	EXPECT_FALSE(fight.Skill().object->Find("Arms")->IsActive());
	EXPECT_FALSE(TheRun().HaveConsumeEffect(ItemEffectType::Gush));
}

TEST(ReleaseSkill, RepeatsWeakenItAndAnInsuranceFiresTheLastBodysSkillToo) {
	Charging fight;
	DifficultDataControl::SetDifficult(DifficultType::ChargeSkillReduce, 1);
	DifficultDataControl::SetInsure(InsuranceType::DoubleChargeSkill, 1);
	fight.Become("Orc");
	float step = DifficultDataControl::GetDifficultValue(DifficultType::ChargeSkillReduce);
	ASSERT_GT(step, 0);
	// The first two releases are free, then each adds a step up to three. A step of 0.1 would give
	// 0, 0, 0.1, 0.2, 0.3, 0.3.
	for (int steps : {0, 0, 1, 2, 3, 3}) {
		fight.Skill().ReleaseAttack();
		EXPECT_FLOAT_EQ(Release::CalculateReleaseDamageReduce(), step * float(steps));
	}
	// A Ref turns false once its object is destroyed, so it shows how long the orc's skill
	// outlives its body.
	Ref<ReleaseSkillBase> kept = &fight.Skill();
	fight.Become("Sniper");
	fight.Play(2.5f); // the orc's body is gone
	ASSERT_TRUE(kept && !kept->IsCasting);
	fight.Fire();
	EXPECT_TRUE(kept->IsCasting);
	EXPECT_FLOAT_EQ(
	    Release::CalculateReleaseDamageReduce(), DifficultDataControl::GetInsureValue(InsuranceType::DoubleChargeSkill));
	// One more change of body pushes the orc's skill out, as just the last body's skill is kept.
	fight.Become("Sniper");
	EXPECT_FALSE(kept);
}

TEST(ReleaseSkill, AFourthTrapTakesTheOldestAway) {
	Charging fight;
	fight.Become("Sniper");
	// The first trap lies at x = -9. Three traps that are all beyond -4 mean that this one has
	// gone.
	for (float x : {-9.0f, -3.0f, 3.0f, 9.0f}) {
		fight.Player().object->SetPosition({x, 0, 0});
		fight.Skill().ReleaseAttack();
	}
	fight.Play(8);
	auto traps = fight.world.FindAll<BulletSkillExplosion>();
	EXPECT_EQ(traps.size(), 3u);
	for (auto* trap : traps) EXPECT_GT(trap->object->Position().x, -4);
}

TEST(ReleaseSkill, EveryBodysSkillStrikesAsARelease) {
	Charging fight;
	std::vector<EnemyBase*> crowd;
	for (Vec3 at : {Vec3(0, 0, 1.5f), {0, 0, 4}, {2.3f, 0, 0}, {-2, 0, 4}, {2, 0, 5}, {0, 0, -2.3f}})
		crowd.push_back(&fight.AddDummy(at));
	for (auto& info : RoleTypeSO::Instance()->RoleInfos) {
		// Goobin cannot be possessed, but its skill is the one the fixture starts with, so it is
		// tried without a change of body.
		if (!info.canPossess && info.roleType != RoleType::Goobin) continue;
		if (info.canPossess) fight.Become(ToText(info.roleType));
		fight.Player().object->SetPose({});
		for (Weapon* own : fight.Player().object->GetAllInChildren<Weapon>()) own->IsAutoAttackByWeapon = false;
		fight.Play(0.7f); // it takes aim
		// Wipes what the previous role did, so that a hit found below belongs to this one.
		for (EnemyBase* dummy : crowd) dummy->lastHit = {}, dummy->CurrentHp = 10000;
		fight.Skill().ReleaseAttack();
		auto struck = [&] { return std::ranges::any_of(crowd, [](EnemyBase* dummy) { return dummy->lastHit.isReleaseWeapon; }); };
		EXPECT_TRUE(fight.PlayUntil(struck, 2)) << ToText(info.roleType);
		// Waits out the cast and its bullets, or a late hit could be credited to the next role.
		fight.PlayUntil([&] { return !fight.Skill().IsCasting && fight.world.FindAll<BulletSkillBase>().empty(); }, 5);
		EXPECT_TRUE(fight.Player().CanRotate) << ToText(info.roleType);
	}
}
