/*
 * Follows the slime into enemies and out again: which enemy is marked, when a swallow is refused,
 * how it ends in a body, how the body's time runs down, and what happens when a step fails. Tap
 * releases the stick and so starts the swallow of the marked enemy; about 0.7 s later the player
 * is the body and the slime's object is inactive. Hit points pass along both ways. Player()
 * changes with the body whereas Slime() stays the same, so a reference taken from Player() must
 * not be used after that body has gone.
 */
#include "engine/render/MeshShape.h"
#include "game/actors/SwallowTip.h"
#include "game/actors/rules/PlayerPropManager.h"
#include "game/actors/rules/RoleTypeSO.h"
#include "game/core/EventManager.h"
#include "game/effects/Figure.h"
#include "game/flow/rules/DifficultDataControl.h"
#include "game/ui/hud/HudUI.h"
#include "game/weapons/Weapon.h"
#include "tests/actors/PlayerTest.h"

using GameConstant::GameType;
using GameConstant::RoleType;

namespace {
struct Possession : PlayerTest {
	using PlayerTest::PlayerTest;
	static bool IsMarked(EnemyBase& enemy) { return enemy.hudUI->controlTipGo->IsActive(); }
	// The count includes inactive objects, among them the slime while it is in a body, hence the
	// one that is taken off.
	int Bodies() { return int(world.FindAll<PlayerBase>(true).size()) - 1; }
	void ExpectFreeSlime() {
		EXPECT_EQ(&Player(), &Slime());
		EXPECT_TRUE(Slime().hudUI->hpRootGo->IsActive());
		Vec3 from = Place();
		Push({1, 0});
		// Half a second at 7.5 m/s would make 3.75 m, so more than 3 shows that nothing holds it
		// back. The stick stays pushed afterwards.
		Play(0.5f);
		EXPECT_GT(Place().x - from.x, 3);
	}
};
// The enemy itself is whole; only the body that the player should get comes from an empty
// template.
struct BrokenBody : Possession {
	BrokenBody() : Possession({{"Prefabs/AllItem/Player/Player_SoldierGun.json", "{}"}}) {}
};
struct HardRun : Possession {
	HardRun()
	    : Possession({{"scenes/Endless.json", R"({"Events": {"EventManager": {}}, "Party": {"from": "Prefabs/Scene/Party"}})"}}) {
	}
};
/// The first upgrade brings 12 hit points, the other one half as much damage again.
struct Upgrades : Possession {
	Upgrades()
	    : Possession({{"tables/PlayerPropTemplate.txt",
	          "Hp:1%^%100%^%40%^%\n%-%Hp:2%^%112%^%80%^%\n%-%AttachDuration:1%^%10%^%80%^%\n%-%"
	          "DamageBonus:1%^%0%^%50%^%\n%-%DamageBonus:2%^%0.5%^%90%^%"}}) {}
};
} // namespace

TEST_F(Possession, OneEnemyInReachIsMarkedAndStaysSoWhileItIsHit) {
	EnemyBase& far = Soldier({0, 0, 4.5f});
	Tap();
	EXPECT_FALSE(IsMarked(far));
	EXPECT_TRUE(Slime().IsControl);

	// Soldier plays 0.1 s, so the first is marked before the second comes; the second is nearer, 2
	// m against 3, and still doesn't take the mark over.
	EnemyBase &first = Soldier({3, 0, 0}), &second = Soldier({-2, 0, 0});
	first.hudUI->Hide();
	first.TakeDamage({.dmg = 1});
	Play(0.05f);
	EXPECT_TRUE(IsMarked(first));
	EXPECT_FALSE(IsMarked(second));
	EXPECT_LT(FlatDistance(Slime().swallowTip->marker->Position(), first.object->Position()), 0.01f);

	// Now the first is about 5.4 m away and the second 2 m, so the mark moves on.
	Slime().object->SetPosition({-2, 0, -2});
	Play(0.05f);
	EXPECT_FALSE(IsMarked(first));
	EXPECT_TRUE(IsMarked(second));

	Hit(100);
	EXPECT_FALSE(IsMarked(second));
	EXPECT_FALSE(Slime().swallowTip->marker->IsActive());
}

TEST_F(Possession, SomeModesADifficultyAndAPauseForbidToSwallow) {
	GameData::SetCurrentGameType(GameType::CrazyStage);
	EnemyBase& enemy = Soldier({0, 0, 2});
	auto swallows = [&] {
		Play(0.05f);
		Tap();
		return enemy.IsControlled;
	};
	EXPECT_FALSE(swallows());
	GameData::SetCurrentGameType(GameType::Potato);
	Room().IsPrepareClear = true;
	EXPECT_FALSE(swallows());
	Room().IsPrepareClear = false;
	GameData::SetCurrentGameType(GameType::EndlessStage);
	Slime().canPosseseByDifficult = false;
	EXPECT_FALSE(swallows());
	Slime().canPosseseByDifficult = true;
	Play(0.05f);
	GameManager::Instance()->GamePause();
	EXPECT_FALSE(swallows());
	GameManager::Instance()->GameResume();
	// The same enemy stood in reach all along, so the refusals above came from the conditions and
	// not from the place.
	EXPECT_TRUE(swallows());
}

TEST_F(Possession, LettingGoSwallowsAndSevenTenthsLaterThePlayerIsTheEnemy) {
	Hit(63);
	PayOn(ConditionType::OnPossess);
	Ref<EnemyBase> prey = &Soldier({0, 0, 3});
	EnemyBase& bystander = Soldier({3.5f, 0, 3});
	Tap();
	Play(0.65f);
	// This hit costs nothing, since it falls into the swallow: the body starts with 100 - 63 = 37.
	Hit(10);
	Stick().OnRun(true);
	EXPECT_FALSE(Slime().IsDashing);
	EXPECT_FALSE(Party().IsControlled());
	EXPECT_EQ(Party().ControlledPlayerTrans(), Slime().object) << "a body that waits claims nothing";
	EXPECT_EQ(bystander.MaxHp - bystander.CurrentHp, 10);

	Push({0, 0});
	Play(0.12f);
	ASSERT_TRUE(Party().IsControlled());
	EXPECT_EQ(Party().ControlledPlayerTrans(), Player().object);
	EXPECT_EQ(Player().roleType, RoleType::SoldierGun);
	EXPECT_EQ(Player().CurrentHp, 37);
	EXPECT_TRUE(Player().IsMoving) << "the thumb came down during the swallow";
	EXPECT_LT(Distance(Place(), {0, 0, 3}), 0.05f);
	EXPECT_FALSE(Slime().object->IsActive());
	EXPECT_FALSE(prey && prey->object->IsActive());
	EXPECT_EQ(Room().KillEnemyCount, 1);
	EXPECT_EQ(TheRun().controlEnemyNumber, 1);
	EXPECT_EQ(Coins(), 1);
	EXPECT_EQ(GameData::Instance()->GetPrepareUnlockRoleList(), std::vector{RoleType::SoldierGun});
	EXPECT_TRUE(TheRun().CheckWhenConditionActive(ConditionType::WhenPossess));
}

TEST_F(Possession, TheTimeRunsOutAfterAWarningAndTheSlimeLeapsOutWithTheBodysHealth) {
	Ref<PlayerBase> body = &Possess();
	Hit(25);
	EnemyBase& bystander = Soldier({-3, 0, 2});
	// With the 0.1 s that Soldier plays this is 4.9 s, just short of the warning; at 5.1 s the
	// ring shows 4.9 / 10 = 0.49.
	Play(4.8f);
	EXPECT_FALSE(body->hudUI->IsTimeShow);
	Play(0.2f);
	EXPECT_TRUE(body->hudUI->IsTimeShow);
	EXPECT_NEAR(body->object->Find("Ring")->GetComponent<MeshShape>()->fill, 0.49f, 0.01f);
	Play(4.8f);
	ASSERT_TRUE(Party().IsControlled());

	// The 10 s ran out about 0.2 s before the end of this step, so the slime is in mid-leap; only
	// its landing in the next 0.3 s hurts the bystander.
	Play(0.3f);
	EXPECT_FALSE(Party().IsControlled());
	EXPECT_NEAR(Place().y, 5, 0.2f);
	EXPECT_EQ(bystander.CurrentHp, bystander.MaxHp);
	Play(0.3f);
	EXPECT_EQ(bystander.CurrentHp, bystander.MaxHp - 10) << "the landing shakes him";
	EXPECT_LT(Distance(Place(), {0, 0, 2}), 0.05f);
	EXPECT_EQ(Slime().CurrentHp, 75);
	ExpectFreeSlime();
	Play(1.5f);
	EXPECT_FALSE(body);
}

TEST_F(Possession, AddedTimeEndsTheWarningAndItemsStretchWhatIsLeft) {
	PlayerBase& body = Possess();
	body.LeftAttachDuration = 5;
	body.UpdateDuration();
	EXPECT_TRUE(body.IsLeavingWarning());
	TheRun().OnPossessionTime(1);
	EXPECT_FALSE(body.IsLeavingWarning());
	EXPECT_FALSE(body.hudUI->IsTimeShow);
	EXPECT_EQ(body.AttachDuration, 10);

	EffectData longer = Give(ItemEffectType::EffectAttachDurationRatio, 0.5f);
	// The total is 10 * 1.5 = 15, and what is left grows by the same 5, from 6 to 11.
	EXPECT_EQ(Vec2(body.LeftAttachDuration, body.AttachDuration), Vec2(11, 15));
	Take(longer);
	body.AddAttachDuration(7);
	// Without the item 6 of 10 are left; 7 more make 13, which exceeds the total and lifts it too.
	EXPECT_EQ(Vec2(body.LeftAttachDuration, body.AttachDuration), Vec2(13, 13));
	Give(ItemEffectType::StatDodge, 0.1f);
	EXPECT_EQ(Vec2(body.LeftAttachDuration, body.AttachDuration), Vec2(13, 13));
	Give(ItemEffectType::EffectAttachDurationRatio, 0.5f);
	// The half is taken from the base of 10, not from 13, so both grow by 5.
	EXPECT_EQ(Vec2(body.LeftAttachDuration, body.AttachDuration), Vec2(18, 18));
}

TEST_F(Possession, ANewMaximumShiftsTheBodysOwnHitPoints) {
	PlayerBase& body = Possess();
	Play(3);
	body.CurrentHp = 10;
	Give(ItemEffectType::StatMaxHp, 0.01f);
	// The maximum grows by 1 and the body's 10 go to 11; the slime's higher count plays no part.
	EXPECT_EQ(Int2(body.CurrentHp, body.MaxHp), Int2(11, 101));
}

TEST_F(Possession, ABuffKeepsWhatItemsHaveGiven) {
	PlayerBase& body = Possess();
	for (auto type : {ItemEffectType::StatMaxHp, ItemEffectType::StatMoveSpeed, ItemEffectType::StatDamageBonus}) Give(type);
	Play(0.2f);
	auto numbers = [&] { return Vec3(Slime().MaxHp, body.MoveSpeed, body.object->GetInChildren<Weapon>()->Damage); };
	Vec3 before = numbers();
	for (auto buff : GameConstant::BuffObject) EventManager::TriggerEvent(GameConstant::EVENT_BUFF_UPDATE, buff);
	EXPECT_EQ(numbers(), before);
}

TEST_F(Upgrades, CountFromTheMomentOfTheirPurchaseForTheSlimeAndItsBody) {
	PlayerBase& body = Possess();
	Weapon& weapon = *body.object->GetInChildren<Weapon>();
	Play(0.2f);
	Hit(30);
	int before = weapon.Damage;
	Slime().swallowTip->HideTip(); // as in a rest room, which sells them
	for (PropType type : {PropType::Hp, PropType::DamageBonus}) PlayerPropManager::Instance()->PropLevelUp(type);
	Play(0.2f);
	// The blow left 100 - 30 = 70, and the 12 added to the maximum are added here too.
	EXPECT_EQ(Int2(body.CurrentHp, body.MaxHp), Int2(82, 112));
	EXPECT_NEAR(float(weapon.Damage), 1.5f * float(before), 1);
	EXPECT_FALSE(Slime().swallowTip->ring->IsActiveSelf());
}

TEST_F(Possession, ABlowPushesAsFarAtAnyFrameRateAndInSlowMotion) {
	for (auto [rate, timeScale] : {std::pair(60.f, 1.f), {30.f, 1.f}, {144.f, 1.f}, {60.f, 0.2f}}) {
		// Each gets a lane of its own: x is 11, 8, 19.4 and 7, so none stands in another's way.
		EnemyBase& enemy = Soldier({rate / 10 + timeScale * 5, 0, 10});
		Vec3 from = enemy.object->Position();
		world.time.scale = timeScale;
		enemy.TakeDamage({.dmg = 1, .direction = Forward, .hitBackDistance = 1});
		Play(1, rate);
		world.time.scale = 1;
		EXPECT_NEAR(enemy.object->Position().z - from.z, 1.71f, 0.04f) << rate << " " << timeScale;
	}
}

TEST_F(Possession, TheTimeStandsStillWhereThereIsNoFight) {
	PlayerBase& body = Possess();
	auto runs = [&] {
		float before = body.LeftAttachDuration;
		Play(0.1f);
		return body.LeftAttachDuration < before;
	};
	// Each flag is raised alone and lowered again, so that one reason can't hide another that has
	// no effect.
	for (bool* reason : {&body.isInRest, &Room().levelPart->IsRestPart, &Party().IsPlayerDebug}) {
		*reason = true;
		EXPECT_FALSE(runs());
		*reason = false;
	}
	for (GameType type : {GameType::CrazyStage, GameType::SurviveStage, GameType::EndlessStage}) {
		GameData::SetCurrentGameType(type);
		EXPECT_EQ(runs(), type == GameType::EndlessStage);
	}
	// More than 5 s are gone by then, so the warning is on before the room is won.
	Play(6);
	ASSERT_TRUE(body.IsLeavingWarning());
	Room().IsClear = true;
	EXPECT_FALSE(runs());
	EXPECT_FALSE(body.IsLeavingWarning());
}

TEST_F(Possession, ARestRoomStopsTheTimeAndItsWarningUntilTheNextRoomBegins) {
	PlayerBase& body = Possess();
	Play(6);
	for (bool rest : {true, false}) {
		Room().levelPart->IsRestPart = rest;
		// The event decides whether time stands still: lowering the flag afterwards doesn't start
		// it again, only the next event does. So the 10 - 6 = 4 s stay through the first pass and
		// become 3.5 in the second.
		EventManager::TriggerEvent(GameConstant::EVENT_LEVELPART_ACTIVE);
		Room().levelPart->IsRestPart = false; // the way to the next room is no fight either
		Play(0.5f);
		EXPECT_NEAR(body.LeftAttachDuration, rest ? 4 : 3.5f, 0.05f);
		EXPECT_EQ(body.IsLeavingWarning(), !rest);
	}
}

TEST_F(HardRun, TheVowAgainstPossessingHoldsInTheEndlessRun) {
	for (int vow : {0, 1}) {
		DifficultDataControl::SetDifficult(DifficultType::NoPossess, vow);
		GameData::SetCurrentGameType(GameConstant::GameType::None); // he comes from home
		world.LoadScene("Endless");
		Play(0.2f);
		EXPECT_EQ(Slime().canPosseseByDifficult, !vow);
	}
}

TEST_F(Possession, AJumpFromBodyToBodyBeginsWithTheSlimesHealthAndAFullTime) {
	Hit(20);
	Ref<PlayerBase> old = &Possess();
	Hit(30);
	Play(3);
	EnemyBase& next = Soldier({8, 0, 0});
	// The jump cuts this dash short, and the run must not go on believing that the player is
	// dashing.
	old->Dash();
	old->ChangeControlSlave(&next);
	ASSERT_TRUE(PlayUntil([&] { return !old; }, 1));
	EXPECT_EQ(Party().SlavePlayer, &Player());
	EXPECT_LT(Distance(Place(), {8, 0, 0}), 0.05f);
	// The old body was down to 80 - 30 = 50; the new one takes the slime's 80 instead.
	EXPECT_EQ(Player().CurrentHp, 80);
	EXPECT_GT(Player().LeftAttachDuration, 9.9f);
	Play(0.1f);
	EXPECT_FALSE(TheRun().CheckWhenConditionActive(ConditionType::WhenDash));
}

TEST_F(Possession, TheNextSwallowMayBeginBeforeTheLeapHasEnded) {
	Possess().EndControl(false, true);
	Play(0.1f);
	// Add plays no time, unlike Soldier, so with the target set by hand the swallow starts 0.1 s
	// into the leap.
	Slime().mCurrentSwallowTarget = &Add("SoldierGun", {2, 0, 2});
	Slime().Swallow();
	Play(0.35f);
	EXPECT_LT(Distance(Place(), {2, 0, 2}), 0.1f);
	Play(0.5f);
	EXPECT_TRUE(Party().IsControlled());
}

TEST_F(Possession, OfTwoBodiesGivenAtOnceHeEndsInTheLatter) {
	Party().TakeBody(Soldier({0, 0, 2}));
	Party().TakeBody(Add("BoxerMan", {2, 0, 0}));
	Play(2);
	EXPECT_EQ(Player().roleType, RoleType::BoxerMan);
	EXPECT_EQ(Bodies(), 1);
	EXPECT_TRUE(world.FindAll<EnemyBase>().empty());
}

TEST_F(Possession, ATransformerKillsWhatItSwallowsAndBecomesSomebodyElse) {
	Give(ItemEffectType::EffectTransformer);
	for (auto& role : RoleTypeSO::Instance()->RoleInfos) role.canPossess = role.roleType == RoleType::SoldierGun;
	Soldier({0, 0, 2});
	Tap();
	// Swapped after the tap: the soldier could still be swallowed, and BoxerMan is the only role
	// left to become.
	for (auto& role : RoleTypeSO::Instance()->RoleInfos) role.canPossess = role.roleType == RoleType::BoxerMan;
	ASSERT_TRUE(PlayUntil([&] { return Party().IsControlled(); }, 2));
	EXPECT_EQ(Player().roleType, RoleType::BoxerMan);
	EXPECT_EQ(Room().KillEnemyCount, 1);
	EXPECT_EQ(Bodies(), 1);
}

TEST_F(Possession, WhoChoseABodyGetsItDespiteATransformer) {
	Give(ItemEffectType::EffectTransformer);
	// This leaves the transformer only BoxerMan to offer, so a soldier's body proves that it was
	// passed over.
	for (auto& role : RoleTypeSO::Instance()->RoleInfos) role.canPossess = role.roleType == RoleType::BoxerMan;
	EnemyBase& chosen = Soldier({0, 0, 2});
	chosen.IsAdEnemy = true;
	Party().TakeBody(chosen);
	ASSERT_TRUE(PlayUntil([&] { return Party().IsControlled(); }, 2));
	EXPECT_EQ(Player().roleType, RoleType::SoldierGun);
}

TEST_F(Possession, WhoDiesWhileSwallowingTakesTheEnemyAlong) {
	Ref<EnemyBase> prey = &Soldier({0, 0, 2});
	Tap();
	Play(0.4f);
	// He dies 0.4 s in, before the change at 0.7 s, so the body that was waiting must go too.
	Slime().Dead();
	Play(1.2f); // slowly at first
	EXPECT_FALSE(prey && prey->object->IsActive());
	EXPECT_EQ(Bodies(), 0);
}

TEST_F(Possession, WhenThePreyVanishesTheSlimeGoesOn) {
	EnemyBase& prey = Soldier({0, 0, 2});
	Tap();
	Play(0.3f);
	prey.DestroyOnly();
	Play(1);
	EXPECT_EQ(Bodies(), 0);
	ExpectFreeSlime();
}

TEST_F(Possession, WithoutATemplateForTheBodyTheSlimeGoesOn) {
	Hit(100);
	Slime().Reborn("Cabinet");
	Play(0.2f);
	ExpectError("Player_Cabinet");
	EXPECT_EQ(GameManager::State(), GameState::Playing);
	ExpectFreeSlime();
}

TEST_F(BrokenBody, AJumpIntoItLeavesThePlayerInTheOldBody) {
	// BoxerMan's template is intact, so the player really is in a body when the jump to the broken
	// one fails.
	Slime().ChangeToSlaveDirect("BoxerMan");
	Play(0.1f);
	Player().ChangeControlSlave(&Soldier({0, 0, 20}));
	ExpectError("Player_SoldierGun");
	EXPECT_TRUE(Player().IsControl);
}

TEST_F(BrokenBody, TheSlimeComesBackOutAndGoesOn) {
	Soldier({0, 0, 2});
	Tap();
	Play(1);
	ExpectError("Player_SoldierGun");
	EXPECT_EQ(Room().KillEnemyCount, 1);
	ExpectFreeSlime();
}

TEST_F(Possession, AWeakSlimeSwallowsNobodyAndWinsBackHalfItsHealth) {
	EnemyBase& enemy = Soldier({0, 0, 2});
	Hit(80);
	Slime().Weak();
	Play(3.9f);
	EXPECT_FALSE(IsMarked(enemy));
	// The weakness ends at about 4 s; the 20 left plus half of 100 make 70.
	Play(0.2f);
	EXPECT_TRUE(IsMarked(enemy));
	EXPECT_NEAR(Slime().CurrentHp, 70, 1);
}

TEST_F(Possession, AnItemAgainstPossessingShrinksTheReachAndItsRing) {
	ItemDataSO vow;
	vow.tags = {ItemTag::NoPossess};
	TheRun().AddItem(&vow);
	Slime().StatUpdate();
	// At 2.5 m the soldier is within the usual 4 m but outside the halved reach of 2.
	EXPECT_FALSE(IsMarked(Soldier({0, 0, 2.5f})));
	EXPECT_FLOAT_EQ(Slime().swallowTip->radius, 2);
	// Needed here, because the item is a local and the fixture clears the run only after it has
	// gone.
	TheRun().ClearItem();
}

TEST_F(Possession, OnEveryBodyTheSlimeSitsOnTopAndTheBarAboveIt) {
	for (auto& role : RoleTypeSO::Instance()->RoleInfos) {
		if (!role.canPossess) continue;
		SCOPED_TRACE(ToText(role.roleType));
		Slime().ChangeToSlaveDirect(ToText(role.roleType));
		ASSERT_TRUE(PlayUntil([&] { return Party().IsControlled(); }, 1));
		Play(0.7f);
		SceneObject* figure = Figure::Of(*Player().object);
		float height = figure->ToWorld(Figure::Extent(*figure).max).y;
		float seat = Player().object->Find("Rider")->Position().y;
		EXPECT_GT(seat, height * 0.55f);
		EXPECT_LT(seat, height + 0.05f);
		EXPECT_GT(Player().hudUI->object->Position().y, seat + 0.7f);
		// Leaves the body without a leap, so that the next role starts from the slime again.
		Player().EndControl(false, false);
	}
}
