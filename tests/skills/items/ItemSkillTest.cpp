/*
 * Checks how ItemSkillControl makes, refreshes, uses and removes the skills of held items. JSON
 * given to the fight puts a CountingSkill in place of the templates, and it records what is done
 * to it. Templates arrive only while the fight plays, so a test changes the items, plays a moment
 * and then reads the counters.
 */
#include "game/core/EventManager.h"
#include "game/run/rules/PlayerGameState.h"
#include "game/skills/items/ItemSkillControl.h"
#include "tests/Fight.h"

using enum ItemEffectType;

namespace {
/// Tells what is done to it.
class CountingSkill : public ItemSkillBase {
	COMPONENT(CountingSkill, ItemSkillBase)

public:
	int refreshes = 0, uses = 0, lastValue = 0;
	void RefreshSkillData() override { refreshes++; }
	void UseSkill(int value) override {
		ItemSkillBase::UseSkill(lastValue = value);
		uses++;
	}
};
REGISTER_COMPONENT(CountingSkill)

class ItemSkill : public testing::Test {
protected:
	ItemSkill() {
		shotgun.effects.emplace_back().effectType = EffectWeaponShotgun;
		smg.effects.emplace_back().effectType = EffectWeaponSMG;
	}
	CountingSkill* Skill(ItemEffectType type) { return static_cast<CountingSkill*>(ItemSkillControl::GetSkill(type)); }
	size_t Made() { return fight.world.FindAll<CountingSkill>().size(); }
	static void TellChange() { EventManager::TriggerEvent(GameConstant::EVENT_PLAYER_ITEM_CHANGE); }

	ItemDataSO shotgun, smg;
	// Declared after the items, so it is destroyed before them: the run is given their addresses,
	// not copies.
	Fight fight{
	    {"Prefabs/Weapon/Bullet/skill_bullet/item_skill/EffectWeaponShotgun.json", R"({"CountingSkill": {"needUpgrade": true}})"},
	    {"Prefabs/Weapon/Bullet/skill_bullet/item_skill/EffectWeaponSMG.json", R"({"CountingSkill": {}})"}};
};
} // namespace

TEST_F(ItemSkill, IsMadeOnceRefreshedAndRemovedWithItsItems) {
	TheRun().AddItem(&shotgun);
	// Two more changes while the template is loading must not lead to a second skill.
	TellChange();
	TellChange();
	EXPECT_FALSE(ItemSkillControl::UseSkill(EffectWeaponShotgun, 0)) << "its template is still on the way";
	fight.Play(0.1f);
	ASSERT_EQ(Made(), 1u);
	int refreshes = Skill(EffectWeaponShotgun)->refreshes;
	TheRun().AddItem(&shotgun);
	fight.Play(0.1f);
	EXPECT_EQ(Made(), 1u);
	EXPECT_EQ(Skill(EffectWeaponShotgun)->refreshes, refreshes + 1);

	fight.Add("SoldierGun", {0, 0, 25}).TakeDamage({.attacker = &fight.Slime(), .dmg = 7});
	EXPECT_EQ(Skill(EffectWeaponShotgun)->lastValue, 7);
	EXPECT_NEAR(Skill(EffectWeaponShotgun)->object->Position().z, 25, 0.1f);
	// For the hit the skill was moved to the struck enemy; a moment later it is back with the
	// player.
	fight.Play(0.05f);
	EXPECT_EQ(Skill(EffectWeaponShotgun)->object->Position(), fight.Player().object->Position());

	for (int i = 0; i < 2; i++) TheRun().RemoveItem(&shotgun);
	fight.Play(0.1f);
	EXPECT_EQ(Made(), 0u);
}

TEST_F(ItemSkill, ATemplateThatComesLateDoesntBringARemovedOneBack) {
	TheRun().AddItem(&shotgun);
	TellChange();
	TheRun().RemoveItem(&shotgun);
	TellChange();
	TheRun().AddItem(&smg);
	TellChange();
	ItemSkillControl::Instance()->Clear();
	// The smg is still held, so a dirty list would rightly make its skill again. With the mark
	// cleared, only a late template could make one.
	TheRun().IsItemDirty = false;
	fight.Play(0.1f);
	EXPECT_EQ(Made(), 0u);
}

TEST_F(ItemSkill, ActsByChanceAndIntervalAndNotWhileThePlayerIsHidden) {
	TheRun().AddItem(&shotgun);
	TheRun().AddItem(&smg);
	fight.Play(0.1f);
	for (int frame = 0; frame < 800; frame++) {
		for (auto type : {EffectWeaponShotgun, EffectWeaponSMG}) ItemSkillControl::UseSkill(type, 0);
		fight.Play(1 / 60.0f);
	}
	// With needUpgrade set, neither chance nor interval holds the skill back: 800 calls, 800 uses.
	EXPECT_EQ(Skill(EffectWeaponShotgun)->uses, 800);
	EXPECT_NEAR(Skill(EffectWeaponSMG)->uses, 107, 15) << "a tenth of a second, and one lost roll on average";

	fight.Slime().HideScale(false);
	fight.Play(0.05f);
	EXPECT_FALSE(ItemSkillControl::UseSkill(EffectWeaponShotgun, 0));
	// While the player is hidden the skill is parked far outside the room.
	EXPECT_EQ(Skill(EffectWeaponShotgun)->object->Position(), Vec3(9999));
}

TEST(ThunderSpearItem, FliesAtEveryFourthBoltWhateverItsChanceAndInterval) {
	ItemDataSO javelin;
	javelin.effects.push_back({.effectType = ThunderSpear, .effectValue = 1});
	// Chance 0 and an interval of 60 would rule out any ordinary use, so what is counted comes
	// from the bolts alone: the fourth and the eighth.
	Fight fight{{"Prefabs/Weapon/Bullet/skill_bullet/item_skill/ThunderSpear.json",
	    R"({"CountingSkill": {"createChance": 0, "createInterval": 60}})"}};
	TheRun().AddItem(&javelin);
	EnemyBase &struck = fight.AddDummy({0, 0, 20}), &wet = fight.AddDummy({3, 0, 20});
	wet.OnEnterWet(0, 0);
	for (int bolts = 0; bolts < 8; bolts++) {
		fight.Play(0.2f);
		struck.TakeDamage({.dmg = 10, .damageTags = {{ItemTag::Thunder, 0}}});
	}
	EXPECT_EQ(fight.world.Find<CountingSkill>()->uses, 2);
}
