/*
 * Checks what the player sees during a fight: the battle panel, the glowing edge after a blow, the
 * buttons that offer enemies to swallow, the bars over the actors, and plates that fade when they
 * cover something important. Most tests stand on PlayerTest, whose world already holds the panels,
 * and reach these through Instance() or through an actor's hudUI. They act on the actors or feed
 * the panel directly, call Play when a jump, a fade or a trail needs time, and then read the
 * widgets. The fading plates are tested in a Fight of their own, with a small layout written into
 * the test.
 */
#include "engine/render/Camera.h"
#include "engine/render/Screen.h"
#include "engine/render/Texture.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/Graphic.h"
#include "engine/ui/UiSystem.h"
#include "engine/ui/Widgets.h"
#include "game/core/EventManager.h"
#include "game/skills/debuffs/Debuff.h"
#include "game/ui/hud/ControlPanel.h"
#include "game/ui/hud/HpBarControl.h"
#include "game/ui/hud/HudUI.h"
#include "tests/actors/PlayerTest.h"

namespace {
struct BattlePanel : PlayerTest {
	ControlPanel& panel = *ControlPanel::Instance();
};
struct PreyButtons : PlayerTest {
	SwallowPanel& panel = *SwallowPanel::Instance();
	int Offered() {
		return int(std::ranges::count_if(panel.swallowGoList, [](auto& entry) { return entry->IsActive(); }));
	}
	void Choose(int index) {
		// The second of play lets the jump end, so that Place() can be read straight afterwards.
		panel.swallowBtnList[size_t(index)]->Click();
		Play(1);
	}
};
using Bars = PlayerTest;
} // namespace

TEST_F(BattlePanel, HealthDropsAtOnceAndItsTrailWithinASecond) {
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

	// The slime takes over the body's 80 when it leaves, loses 30 and gains 5, which makes 55.
	Hit(20);
	Player().EndControl(false, false);
	Hit(30);
	EventManager::TriggerEvent(GameConstant::EVENT_RESTORE_HP_VALUE, 5); // the body that was left has 85
	EXPECT_EQ(panel.mHpText->text, "55/100");

	Possess();
	// These 30 stay with the first body: going straight into the next one starts from the slime's
	// 55, not from what the first had left.
	Hit(30);
	Player().ChangeControlSlave(&Soldier({8, 0, 0}));
	EXPECT_EQ(panel.mHpText->text, "55/100") << "the next body begins with what the slime had";
}

TEST_F(BattlePanel, TheTimeIsRoundedAndGreyWhileItStandsStill) {
	for (auto [left, text] : {std::pair(4.6f, "5"), {4.4f, "4"}, {2.5f, "3"}, {-0.01f, "0"}}) {
		panel.UpdateTime(0.5f, left);
		EXPECT_EQ(panel.mTimeText->text, text);
	}
	// Kept before the rest begins, so that the colour can be shown to come back afterwards.
	Color running = panel.mTimeFillImage->color;
	Possess().isInRest = true;
	Play(0.1f);
	EXPECT_EQ(panel.mTimeFillImage->color, (Color{0.5f, 0.5f, 0.5f}));
	Player().isInRest = false;
	Play(1);
	EXPECT_EQ(panel.mTimeFillImage->color, running);
	// One second of play has used up a tenth of the time.
	EXPECT_NEAR(panel.mTimeFillImage->fill, 0.9f, 0.01f);
}

TEST_F(BattlePanel, TheWayOutIsThereInABodyUnlessAnItemBarsIt) {
	EXPECT_FALSE(panel.mQuitButton->object->IsActive());
	Possess();
	EXPECT_TRUE(panel.mQuitButton->object->IsActive());
	EXPECT_FALSE(panel.masterGo->IsActive());

	EffectData glue = Give(ItemEffectType::EffectCantCancelPossess);
	EXPECT_FALSE(panel.mQuitButton->interactable);
	// The click handler is called directly, because a button that is not interactable would not
	// show whether the handler refuses too.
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
	// The game type has to be set before the slime enters the body. Leaving it then brings up the
	// display without a split instead of the usual one for the slime.
	GameData::SetCurrentGameType(GameConstant::GameType::Race);
	Slime().ChangeToSlaveDirect("SoldierGun");
	Play(0.2f);
	EXPECT_FALSE(panel.mQuitButton->object->IsActive());
	Player().EndControl(false, false);
	EXPECT_TRUE(panel.slaveNoSplitGo->IsActive());
	EXPECT_FALSE(panel.masterGo->IsActive());
}

TEST_F(BattlePanel, TheChargeChangesColourNoFurtherThanItsEnds) {
	panel.chargeStartColor = {0, 0.25f, 1};
	panel.chargeEndColor = {1, 0.75f, 0};
	EXPECT_FALSE(panel.chargeGo->IsActive());
	panel.ShowCharge();
	EXPECT_TRUE(panel.chargeGo->IsActive());
	// Green runs from 0.25 to 0.75, so half a charge gives 0.5. Without a limit 1.5 would give 1
	// and -0.2 would give 0.15; they must stop at 0.75 and 0.25.
	for (auto [amount, green] : {std::pair(0.5f, 0.5f), {1.5f, 0.75f}, {-0.2f, 0.25f}}) {
		panel.UpdateCharge(amount);
		EXPECT_FLOAT_EQ(panel.mChargeFillImage->color.g, green) << amount;
	}
}

TEST_F(BattlePanel, TheEdgeGlowsOnTheSideFromWhichABlowCame) {
	Image& edge = *HpBarControl::Instance()->hurtEdge;
	Vec2 screen = world.Get<Screen>().Size();
	auto glowing = [&] { // the sides where most of the edge lies in the picture
		// Half the width of the drawn border, in pixels of the screen. A side that is not meant to
		// glow is pushed out of the picture, so it counts while less than half of it is outside:
		// with a border of 100 pixels the limit is 50, and a left side at -30 glows while one at
		// -60 does not.
		Vec2 most = Vec2(edge.slice) * edge.sliceScale * edge.GetRect()->FindCanvas()->Scale() / 2.0f;
		Vec2 low = edge.GetRect()->WorldCorners()[0], high = edge.GetRect()->WorldCorners()[2];
		std::string sides;
		if (low.x > -most.x) sides += "left ";
		if (high.x < screen.x + most.x) sides += "right ";
		if (low.y > -most.y) sides += "bottom ";
		if (high.y < screen.y + most.y) sides += "top ";
		return sides;
	};
	EnemyBase& shooter = Soldier({7, 0, 1});
	// Slime and body must answer alike. The place is read after Possess(), since the player may
	// stand elsewhere by then.
	for (bool inABody : {false, true}) {
		if (inABody) Possess();
		Vec3 here = Place();
		auto blow = [&](DamageInfo hit) {
			// One point a blow, so that the player lives through all ten.
			hit.dmg = 1;
			Player().TakeDamage(hit);
			return glowing();
		};
		// The attacker's place comes before the direction: he stands at x 7, so the right side
		// glows although the blow flies forward.
		EXPECT_EQ(blow({.attacker = &shooter, .hitPoint = here, .direction = Forward}), "right ")
		    << "his ball came round a corner";
		// With no attacker the blow came from against its direction: one that flies forward came
		// from behind, and (1, 0, -1) came from the left and ahead.
		EXPECT_EQ(blow({.direction = Forward, .damageType = DamageType::Bullet}), "bottom ") << "who shot is no longer there";
		EXPECT_EQ(blow({.direction = {1, 0, -1}, .damageType = DamageType::Melee}), "left top ");
		// An explosion goes by its hit point, one step to the left. Its direction, read like a
		// bullet's, would light the right side.
		EXPECT_EQ(blow({.hitPoint = here - Right, .direction = -Right, .damageType = DamageType::Explosion}), "left ")
		    << "it pulls";
		// The hit point is the player's own place and the direction is straight up, so no side can
		// be told and all four glow.
		EXPECT_EQ(blow({.hitPoint = here, .direction = Up, .damageType = DamageType::Fire}), "left right bottom top ");
	}
}

TEST_F(PreyButtons, ThreeAtMostAreOfferedWithTheirPictures) {
	EXPECT_EQ(Offered(), 0);
	EnemyBase *soldier = &Soldier({0, 0, 8}), *zombie = &Add("Zombie", {25, 0, 25});
	// Four entries for three buttons; the same soldier may fill several of them. The shorter list
	// afterwards must also clear the buttons it no longer needs.
	panel.SetTargetList({soldier, zombie, soldier, soldier});
	Play(0.1f);
	EXPECT_EQ(Offered(), 3);
	EXPECT_TRUE(panel.swallowIconList[0]->picture->Path().ends_with("SoldierGun"));
	EXPECT_TRUE(panel.swallowIconList[1]->picture->Path().ends_with("Zombie"));
	panel.SetTargetList({zombie});
	EXPECT_EQ(Offered(), 1);
	panel.Hide();
	EXPECT_EQ(Offered(), 0);
}

TEST_F(PreyButtons, TheSlimeSwallowsWhoIsChosenAndABodyJumpsIntoHim) {
	panel.SetTargetList({&Soldier({0, 0, 8}), &Soldier({8, 0, 0}), &Soldier({-8, 0, 0})});
	// The list is not set again between the two choices, so it has to outlast the first one. The
	// slime goes to x 8, and from that body the player goes on to x -8.
	for (auto [index, x] : {std::pair(1, 8.0f), {2, -8.0f}}) {
		Choose(index);
		EXPECT_EQ(Party().SlavePlayer, &Player());
		EXPECT_LT(Distance(Place(), {x, 0, 0}), 0.1f);
	}
	EXPECT_EQ(world.FindAll<PlayerBase>(true).size(), 2u) << "the slime and one body";
}

TEST_F(PreyButtons, WhoHasDiedOrWasTakenSinceCannotBeChosen) {
	EnemyBase& dead = Soldier({0, 0, 8});
	panel.SetTargetList({&dead, &Soldier({8, 0, 0})});
	dead.TakeDamage({.dmg = dead.MaxHp});
	Choose(0);
	EXPECT_TRUE(Slime().IsControl);
	EXPECT_LT(Distance(Place(), Vec3(0)), 0.01f);

	Choose(1);
	Ref<PlayerBase> body = &Player();
	// Entry 0 is dead and entry 1 is the body the player is in. Neither click may move him or
	// destroy that body; the Ref is tested before it is read, in case the body is gone.
	for (int index : {0, 1}) {
		Choose(index);
		ASSERT_TRUE(body && body->IsControl) << index;
	}
}

TEST_F(Bars, AnEnemysAppearsWithTheFirstHitFollowsItAndGoesAtZero) {
	EnemyBase& enemy = Soldier({0, 0, 8});
	HudUI& bar = *enemy.hudUI;
	EXPECT_FALSE(bar.hpRootGo->IsActive()) << "nobody has hurt it";
	enemy.TakeDamage({.dmg = enemy.MaxHp / 4});
	EXPECT_TRUE(bar.hpRootGo->IsActive());
	EXPECT_NEAR(bar.mHpFillImage->fill, 0.75f, 0.01f);

	// This hit gives no damage, just a push to the right. The check on x proves that the enemy
	// moved before the bar is compared with him.
	enemy.TakeDamage({.direction = Right, .hitBackDistance = 2});
	Play(1);
	EXPECT_GT(enemy.object->Position().x, 0.5f);
	EXPECT_LT(FlatDistance(bar.object->Position(), enemy.object->Position()), 0.01f);

	enemy.CurrentHp = 0;
	bar.UpdateDebuff({});
	EXPECT_FALSE(bar.hpRootGo->IsActive());
}

TEST_F(Bars, TheLastSecondsAreRoundedUp) {
	HudUI& bar = *Slime().hudUI;
	// Rounded up, where the battle panel rounds to the nearest: 2.1 gives 3 here and would give 2
	// there.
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
		// The size is read after the push, so the four effects have 1, 2, 3 and 4 stacks. The
		// first therefore shows no number and the second shows 2.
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

	// With one effect left, the second place must lose its picture and its number, not keep the
	// old ones.
	bar.UpdateDebuff({debuffs[0]});
	EXPECT_FALSE(row.debuffImages[1]->object->IsActive());
	EXPECT_FALSE(row.debuffStacks[1]->object->IsActive());
}

TEST(SeeThrough, APlateFadesOverWhoFightsOverItsGoalsAndOverTheHero) {
	Fight fight({{"Plates.json", R"({"Rect": {}, "Canvas": {}, "children": {
		"Goal": {"position": [900, 0, 900]},
		"Plain": {"Rect": {"size": [100, 100]}, "SeeThrough": {}},
		"Goals": {"Rect": {"size": [100, 100]}, "SeeThrough": {"alsoSeen": ["Goal"]}},
		"Hero's": {"Rect": {"size": [100, 100]}, "SeeThrough": {"forHeroOnly": true}},
		"Counter": {"Rect": {"size": [100, 100]}, "Image": {}, "SeeThrough": {"plateOnly": true}, "children": {
			"Number": {"Rect": {}, "Text": {"text": "7"}}}}}})"}});
	SceneObject& plates = *fight.world.Instantiate("Plates");
	EnemyBase& enemy = fight.AddDummy({-5, 0, 3});
	SceneObject& goal = *plates.Find("Goal");
	// Taken out of the layout, so that the position set next is one in the world.
	goal.SetParent(nullptr);
	goal.SetPosition({5, 0, 3});
	const View& view = fight.world.Get<Cameras>().Now();
	auto faded = [&](Vec3 behind) {
		Vec3 place = view.ToScreen(behind + Up * 0.5f);
		std::string found;
		// All three plates go to the same point of the screen, half a unit above the given place,
		// and get half a second to fade. The names come out in this fixed order, which makes the
		// answer a single string to compare.
		for (const char* name : {"Plain", "Goals", "Hero's"}) plates.Find(name)->SetPosition({place.x, place.y, 0});
		fight.Play(0.5f);
		for (const char* name : {"Plain", "Goals", "Hero's"})
			if (plates.Find(name)->GetComponent<Group>()->alpha < 0.5f) found += name;
		return found;
	};
	// Enemy and goal stand ten units apart, so the plates cover one at a time. An enemy fades the
	// two ordinary plates, the goal just the one that names it, and the hero all three; bare
	// ground fades none.
	EXPECT_EQ(faded(enemy.object->Position()), "PlainGoals");
	EXPECT_EQ(faded(goal.Position()), "Goals");
	EXPECT_EQ(faded(fight.Player().object->Position()), "PlainGoalsHero's");
	EXPECT_EQ(faded({0, 0, 7}), "");

	Vec3 place = view.ToScreen(enemy.object->Position());
	plates.Find("Counter")->SetPosition({place.x, place.y, 0});
	fight.Play(0.5f);
	// The alpha with which each graphic is drawn is what counts here: the plate itself turns
	// faint, but the number on it stays fully legible.
	for (const UiSystem::Sight& s : fight.world.Get<UiSystem>().VisibleGraphics()) {
		if (s.graphic->object->Name() == "Counter") EXPECT_LT(s.alpha, 0.5f);
		if (s.graphic->object->Name() == "Number") EXPECT_EQ(s.alpha, 1);
	}
}
