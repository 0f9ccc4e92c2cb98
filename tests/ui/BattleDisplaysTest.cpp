/*
 * Plays short fights through the PlayerTest fixture and reads back what the battle panel and the
 * bars over the actors show: health, time left, the way out of a body and status effects.
 * BattlePanel adds a reference to the shared ControlPanel, while Bars is the plain fixture under
 * another name, for tests that take a HudUI from an actor. A test changes the actors or calls the
 * display itself, lets time pass with Play where something moves gradually, then compares texts,
 * fills and active objects.
 */
#include "engine/ui/Graphic.h"
#include "engine/ui/Widgets.h"
#include "game/core/EventManager.h"
#include "game/skills/Debuff.h"
#include "game/ui/ControlPanel.h"
#include "game/ui/HudUI.h"
#include "tests/actors/PlayerTest.h"

namespace {
struct BattlePanel : PlayerTest {
	ControlPanel& panel = *ControlPanel::Instance();
};
using Bars = PlayerTest;
} // namespace

TEST_F(BattlePanel, HealthDropsAtOnceAndItsTrailWithinASecond) {
	// The item lifts the maximum from 100 to 120 and the health with it: 120 - 83 leaves 37, and
	// 37 / 120 is 0.3083. The trail must still be above 0.35 after 0.5 s, yet have caught up by
	// 1.05 s.
	Give(ItemEffectType::StatMaxHp, 0.2f);
	Hit(83);
	EXPECT_EQ(panel.mHpText->text, "37/120");
	EXPECT_NEAR(panel.mHpFillImage->fill, 0.3083f, 1e-4f);
	Play(0.5f);
	EXPECT_GT(panel.mHpSubFillImage->fill, 0.35f);
	Play(0.55f);
	EXPECT_EQ(panel.mHpSubFillImage->fill, panel.mHpFillImage->fill);
}

TEST_F(BattlePanel, ItShowsTheSteeredBodysHealthWhoeverElseIsHealed) {
	Hit(50);
	Possess().RestoreFullHp();
	EventManager::TriggerEvent(GameConstant::EVENT_RESTORE_HP_VALUE, 5); // the hidden slime has 55 now
	EXPECT_EQ(panel.mHpText->text, "100/100");

	// The body falls to 80 and the slime goes on with that when it leaves, so 80 - 30 + 5 gives
	// 55.
	Hit(20);
	Player().EndControl(false, false);
	Hit(30);
	EventManager::TriggerEvent(GameConstant::EVENT_RESTORE_HP_VALUE, 5); // the body that was left has 85
	EXPECT_EQ(panel.mHpText->text, "55/100");
}

TEST_F(BattlePanel, TheTimeIsRoundedAndGreyWhileItStandsStill) {
	// Halves go up, as 2.5 shows, and a time just below zero must not print as -0.
	for (auto [left, text] : {std::pair(4.6f, "5"), {4.4f, "4"}, {2.5f, "3"}, {-0.01f, "0"}}) {
		panel.UpdateTime(0.5f, left);
		EXPECT_EQ(panel.mTimeText->text, text);
	}
	Color running = panel.mTimeFillImage->color;
	Possess().isInRest = true;
	Play(0.1f);
	EXPECT_EQ(panel.mTimeFillImage->color, (Color{0.5f, 0.5f, 0.5f}));
	Player().isInRest = false;
	Play(1);
	EXPECT_EQ(panel.mTimeFillImage->color, running);
	EXPECT_NEAR(panel.mTimeFillImage->fill, 0.9f, 0.01f);
}

TEST_F(BattlePanel, TheWayOutIsThereInABodyUnlessAnItemBarsIt) {
	EXPECT_FALSE(panel.mQuitButton->object->IsActive());
	Possess();
	EXPECT_TRUE(panel.mQuitButton->object->IsActive());
	EXPECT_FALSE(panel.masterGo->IsActive());

	EffectData glue = Give(ItemEffectType::EffectCantCancelPossess);
	EXPECT_FALSE(panel.mQuitButton->interactable);
	// Called past the button, which is switched off, so the handler has to refuse by itself.
	panel.OnQuitButtonClick();
	EXPECT_TRUE(Party().IsControlled());

	Take(glue);
	panel.mQuitButton->Click();
	EXPECT_FALSE(Party().IsControlled());
	EXPECT_EQ(Party().manualQuitCount, 1);
	EXPECT_TRUE(panel.masterGo->IsActive());
	EXPECT_FALSE(panel.slaveGo->IsActive());
}

TEST_F(BattlePanel, InARaceThereIsNoWayOut) {
	GameData::SetCurrentGameType(GameConstant::GameType::Race);
	Slime().ChangeToSlaveDirect("SoldierGun");
	Play(0.2f);
	EXPECT_FALSE(panel.mQuitButton->object->IsActive());
	Player().EndControl(false, false);
	EXPECT_TRUE(panel.slaveNoSplitGo->IsActive());
	EXPECT_FALSE(panel.masterGo->IsActive());
}

TEST_F(Bars, AnEnemysAppearsWithTheFirstHitFollowsItAndGoesAtZero) {
	EnemyBase& enemy = Soldier({0, 0, 8});
	HudUI& bar = *enemy.hudUI;
	bar.Hide();
	enemy.TakeDamage({.dmg = enemy.MaxHp / 4});
	EXPECT_TRUE(bar.hpRootGo->IsActive());
	EXPECT_NEAR(bar.mHpFillImage->fill, 0.75f, 0.01f);

	enemy.TakeDamage({.direction = Right, .hitBackDistance = 2});
	Play(1);
	EXPECT_GT(enemy.object->Position().x, 0.5f);
	EXPECT_LT(FlatDistance(bar.object->Position(), enemy.object->Position()), 0.01f);

	enemy.CurrentHp = 0;
	// Health was set without a hit, so it is this call that makes the bar look at it again.
	bar.UpdateDebuff({});
	EXPECT_FALSE(bar.hpRootGo->IsActive());
}

TEST_F(Bars, TheLastSecondsAreRoundedUp) {
	HudUI& bar = *Slime().hudUI;
	bar.ShowTime(0.2f, 2.1f);
	EXPECT_EQ(bar.mTimeText->text, "3s");
	bar.UpdateTime(0, 0);
	EXPECT_FALSE(bar.timeRootGo->IsActive());
}

TEST_F(Bars, ThreeStatusEffectsFitAndOnlyStacksGetANumber) {
	std::vector<Debuff*> debuffs;
	for (DebuffType type : {DebuffType::Fire, DebuffType::Ice, DebuffType::Toxin, DebuffType::Water}) {
		debuffs.push_back(world.Create("Debuff")->AddComponent<Debuff>());
		debuffs.back()->debuffType = type;
		debuffs.back()->currentStackCount = int(debuffs.size());
	}
	HudUI& bar = *Soldier({0, 0, 8}).hudUI;
	DebuffUIPanel& row = *bar.debuffUIPanel;
	bar.Hide();
	bar.UpdateDebuff(debuffs);
	Play(0.1f);
	EXPECT_TRUE(row.debuffImages[2]->object->IsActive());
	EXPECT_FALSE(row.debuffStacks[0]->object->IsActive());
	EXPECT_EQ(row.debuffStacks[1]->text, "2");

	bar.UpdateDebuff({debuffs[0]});
	EXPECT_FALSE(row.debuffImages[1]->object->IsActive());
	EXPECT_FALSE(row.debuffStacks[1]->object->IsActive());
}
