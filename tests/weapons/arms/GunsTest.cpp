// The numbers of a weapon, the patterns of the guns, the aim at the ground, and throws.
#include "game/weapons/arms/Guns.h"

#include "game/actors/PropHolder.h"
#include "game/core/EventManager.h"
#include "game/core/PoolManager.h"
#include "game/flow/rooms/RunCurves.h"
#include "game/flow/rules/EndlessStageControl.h"
#include "game/run/rules/PlayerGameState.h"
#include "game/weapons/arms/AttackEvents.h"
#include "tests/weapons/Posts.h"

using Side = Posts::Side;

// Settings go inside the weapon's own component, after the defaults. Muzzle points ahead and Side
// to the right, at a yaw of 90 degrees, but Side fires only if the settings name it as a muzzle.
static std::string Gun(const std::string& kind, const std::string& settings = "") {
	return "{\"" + kind + R"(": {"mMuzzleGo": "Muzzle", "mBulletGo": "Test/Tracer", "targetIndicatorGo": "Marker")" +
	    (settings.empty() ? "" : ", " + settings) + R"(}, "children": {"Muzzle": {"position": [0, 1, 0.5]}, "Marker": {},
		"Side": {"position": [1, 1, 0], "rotation": [0, 90, 0]}}})";
}

// ---- Numbers

TEST(WeaponNumbers, AnEnemysFollowHisTableHisLevelAndTheWet) {
	Posts fight(Gun("WeaponBase"), {{"AttackDamage", 7}, {"AttackCooldown", 2}, {"AttackSpeed", 1}, {"KnockBack", 3}});
	Post& holder = fight.Holder();
	Weapon& gun = fight.Arms();
	EXPECT_EQ(gun.Damage, 7);
	EXPECT_EQ(gun.SuperKnockBack, 3);
	holder.mayFire = true;
	fight.Play(2.5f);
	// An attack speed of 1 halves the cooldown, 2 / (1 + 1) = 1 s, so shots fall at about 0, 1 and
	// 2 s.
	EXPECT_EQ(fight.Fired().size(), 3u) << "at once, then every second";

	holder.SetAtkLevel(4);
	holder.IsWet = true;
	holder.WetAttackSpeedReduce = 0.75f;
	// The event carries the table of whoever rose. The holder is already at level 4 here, so a gun
	// that listened to everybody would show 10 too early.
	EventManager::TriggerEvent(GameConstant::EVENT_LEVELUP_CHECK, fight.Slime().propHolder.Get());
	fight.Play(0.2f);
	EXPECT_EQ(gun.Damage, 7) << "somebody else's level";
	EventManager::TriggerEvent(GameConstant::EVENT_LEVELUP_CHECK, holder.GetComponent<PropHolder>());
	fight.Play(0.2f);
	// Three levels above the first add 1 each: 7 + 3.
	EXPECT_EQ(gun.Damage, 10);
	// The wet takes its share from the speed, not from the finished cooldown: 2 / (1 + 1 - 0.75) =
	// 1.6.
	EXPECT_FLOAT_EQ(gun.AttackCooldown, 1.6f);
}

TEST(WeaponNumbers, AnEnemysGrowWithTheRun) {
	Posts fight(Gun("WeaponBase"), {{"AttackDamage", 100}, {"ExplosionDamage", 200}});
	fight.Holder();
	// Has to come after Holder(), which sets the game type to None and so keeps the curve of a run
	// away.
	GameData::SetCurrentGameType(GameConstant::GameType::EndlessStage);
	EndlessStageControl::Instance()->LoadConfig(1);
	EndlessStageControl::Instance()->CalculatePart(EndlessPartType::Empty);
	float curve = RunCurves::AttackFactor(false);
	TheRun().AddTempEffectData({.effectType = ItemEffectType::EnemyAtkModifier, .effectValue = 2});
	fight.Arms().DelayUpdateProperty();
	fight.Play(0.2f);
	// A modifier of 2 is added to 1, so damage triples before the curve: 100 * 3. The explosion
	// goes the same way from 200 to 600.
	EXPECT_NEAR(fight.Arms().Damage, 300 * curve, 1);
	EXPECT_NEAR(fight.Arms().ExplosionDamage, 600 * curve, 1);
}

TEST(WeaponNumbers, ThePlayersFollowHisItemsAndOnlyBodiesGetTheBonusOfPossession) {
	Posts fight(Gun("WeaponBase"), {{"AttackDamage", 20}, {"AttackCooldown", 1}, {"CriticalRate", 0.1f}});
	fight.Party().defaultPossessBonusDamage = 0.5f;
	fight.Holder(Side::Player);
	Weapon &gun = fight.Arms(), &spit = *fight.Slime().object->GetInChildren<Weapon>();
	int slimes = spit.Damage;
	EXPECT_EQ(slimes, fight.Slime().propHolder->GetPropValueInt(PropType::AttackDamage, 1, 0));
	// Possession gives the body's gun 20 * 1.5 = 30, while the slime's own weapon stays at the
	// value of its table.
	EXPECT_EQ(gun.Damage, 30);

	spit.CanCritical = false;
	for (auto [type, value] : {std::pair{ItemEffectType::StatDamageBonus, 1.0f}, {ItemEffectType::StatAttackSpeed, 0.25f},
	         {ItemEffectType::StatCriticRate, 0.2f}, {ItemEffectType::StatCriticDmg, -3.0f}})
		TheRun().AddTempEffectData({.effectType = type, .effectValue = value});
	fight.Play(0.1f);
	// The two bonuses multiply, 20 * 1.5 * 2 = 60. Added together they would make only 50.
	EXPECT_EQ(gun.Damage, 60);
	EXPECT_EQ(spit.Damage, 2 * slimes);
	// The cooldown is divided by 1.25, not shortened by a quarter, which would give 0.75.
	EXPECT_FLOAT_EQ(gun.AttackCooldown, 0.8f);
	EXPECT_FLOAT_EQ(gun.CriticalRate, 0.3f);
	// A bonus of -3 would push critical damage below zero, so it stops at 0.
	EXPECT_EQ(gun.CriticalDamage, 0);
	// The item's 0.2 doesn't reach a weapon that can't strike critically.
	EXPECT_EQ(spit.CriticalRate, 0);
}

TEST(WeaponNumbers, ThePlayersCatchUpOnWhatHappenedWhileTheyWereOff) {
	Posts fight(Gun("WeaponBase"), {{"AttackDamage", 20}});
	fight.Party().defaultPossessBonusDamage = 0;
	SceneObject& arms = *fight.Holder(Side::Player).object->Find("Arms");
	// The item arrives while the weapon is off, so the weapon has to read its numbers again when
	// it is switched on: 20 * (1 + 1) = 40.
	arms.SetActive(false);
	TheRun().AddTempEffectData({.effectType = ItemEffectType::StatDamageBonus, .effectValue = 1});
	fight.Play(0.1f);
	arms.SetActive(true);
	fight.Play(0.2f);
	EXPECT_EQ(fight.Arms().Damage, 40);

	// This one is switched off while its first update is still pending. Coming back must start
	// that update again, or it would stay without its numbers.
	Weapon& spare = *fight.world.Instantiate("Test/Arms", {arms.Parent()})->GetComponent<Weapon>();
	fight.Play(0.05f);
	spare.object->SetActive(false); // before it knows its numbers
	spare.object->SetActive(true);
	fight.Play(0.2f);
	EXPECT_EQ(spare.Damage, 40);
}

TEST(WeaponNumbers, WithoutAHolderAWeaponSaysSoAndSwitchesItselfOff) {
	Posts fight(Gun("RangeWeapon"));
	SceneObject* stray = fight.world.Instantiate("Test/Arms");
	fight.Play(0.3f);
	EXPECT_FALSE(stray->IsActive());
	// Taking the list out also empties it, so the expected message doesn't stay among the world's
	// errors.
	EXPECT_EQ(std::exchange(fight.world.errors, {}), std::vector<std::string>{"Check Weapon!!!!Arms"});
}

// ---- Patterns

TEST(Guns, PistolAndShotgunMustFaceTheirTargetForEachAttack) {
	for (auto [kind, must] :
	    {std::pair{"WeaponBase", false}, {"RangeWeapon", false}, {"WeaponM1911", true}, {"WeaponShotgun", true}}) {
		Posts fight(Gun(kind), {{"ShotNumber", 1}});
		Post& holder = fight.Holder();
		holder.mayFire = true;
		ASSERT_TRUE(fight.PlayUntil([&] { return !fight.Fired().empty(); })) << kind;
		// The flag is read after a shot has gone off, because attacking is what demands the next
		// check of the angle.
		EXPECT_EQ(holder.NeedAngleCheck, must) << kind;
	}
}

TEST(Guns, EachPatternFiresItsShotsInItsDirectionsAndItsTime) {
	// An even fan of 60 degrees with 5 shots has 4 gaps of 15, from -30 to 30. A full circle
	// leaves out one end, since -180 and 180 are the same way: 4 shots stand 90 apart. A single
	// shot goes straight ahead.
	const std::string fan = R"("offsetAngle": 0, "multiBullet": true, "ConeShape": true, "EvenDistribution": true, )";
	// Without multiBullet a bulletNumber of 3 still gives one shot. With two muzzles each round
	// fires from both, so 2 rounds make 4 shots, and the only delay between rounds is 0.2 s. Six
	// shots in 0.25 s are 5 gaps of 0.05 s.
	struct Case {
		std::string kind, settings;
		// In the order of firing, as each shot is compared with the entry of the same index.
		std::vector<float> yaws; // degrees
		float error, lasts; // degrees; s from the first shot to the last
	} const cases[] = {
	    {"WeaponCannon", "", {0}, 0, 0},
	    {"RangeWeapon", fan + R"("bulletNumber": 5, "ConeAngle": [60, 0])", {-30, -15, 0, 15, 30}, 0, 0},
	    {"RangeWeapon", fan + R"("bulletNumber": 4, "ConeAngle": [360, 0])", {-90, 0, 90, 180}, 0, 0},
	    {"RangeWeapon", fan + R"("bulletNumber": 1, "ConeAngle": [60, 0])", {0}, 0, 0},
	    {"RangeWeapon", R"("bulletNumber": 3, "bulletDelay": 0.2)", {0}, 0.5f, 0},
	    {"RangeWeapon", R"("multiBullet": true, "bulletNumber": 2, "bulletDelay": 0.2, "multiMuzzle": true,
			"muzzleList": ["Muzzle", "Side"])",
	        {0, 90, 0, 90}, 0.5f, 0.2f},
	    {"RangeWeapon", R"("multiBullet": true, "bulletNumber": 6, "ConeShape": true, "ConeAngle": [20, 0])", {0, 0, 0, 0, 0, 0},
	        20.5f, 0},
	    {"WeaponM1911", "", {0, 0, 0, 0, 0, 0}, 5, 0.25f},
	    {"WeaponRaceArmoredCar", "", {0, 0, 0, 0, 0, 0}, 1, 0.25f},
	    {"WeaponShotgun", "", {0, 0, 0, 0, 0, 0}, 15, 0},
	    {"WeaponDoubleGun", "", {0}, 0, 0},
	};
	for (const Case& c : cases) {
		SCOPED_TRACE(c.kind + " " + c.settings);
		Posts fight(Gun(c.kind, c.settings), {{"ShotNumber", 6}});
		Post& holder = fight.Holder();
		fight.Arms().Attack();
		fight.Play(1);
		auto& fired = fight.Fired();
		ASSERT_EQ(fired.size(), c.yaws.size());
		float widest = 0;
		// Yaws are compared as angles, because a shot straight back may read as -180 just as well
		// as 180.
		for (size_t i = 0; i < fired.size(); i++) widest = std::max(widest, std::abs(DeltaAngle(fired[i].Yaw(), c.yaws[i])));
		EXPECT_LE(widest, c.error + 0.01f);
		// The cases with six shots are the ones that scatter. For an allowed error of 15 degrees
		// at least one shot must be more than 5 off, so a gun that fires dead straight fails too.
		if (fired.size() == 6) EXPECT_GT(widest, c.error / 3) << "they do stray";
		EXPECT_NEAR(fired.back().time - fired.front().time, c.lasts, 0.02);
		EXPECT_FALSE(holder.IsAttacking);
	}
}

TEST(Guns, AVolleyGunPutsItsSettingsIntoEachShotAndMayKeepItsOwnTime) {
	Posts fight(Gun("RangeWeapon", R"("dmgRatio": 1.5, "IsExplosion": true, "ExplosionDamageRatio": 1.1, "ExplosionRadius2": 4,
		"IsPierce": true, "PierceNumber": 3, "overrideKnockBack": true, "customKnockBack": 2, "damageTags": [{"itemTag": "Fire"}],
		"overrideAttackCooldown": true, "cancelAttackRange": true)"),
	    {{"AttackDamage", 7}, {"ExplosionDamage", 10}, {"AttackSpeed", 1}, {"KnockBack", 9}});
	Post& holder = fight.Holder();
	fight.Play(6.5f);
	// The holder never gets leave to fire, yet shots come at about 0, 3 and 6 s. The attack speed
	// of 1 in the table doesn't shorten that interval.
	ASSERT_EQ(fight.Fired().size(), 3u) << "every 3 s, without a target";
	const BulletData& shot = fight.Fired()[0].data;
	// Damage is 7 * 1.5 = 10.5, rounded up to 11, and the explosion 10 * 1.1 = 11. The gun's own
	// knock-back of 2 replaces the table's 9.
	EXPECT_EQ(shot.attacker, &holder);
	EXPECT_EQ(std::tuple(shot.damage, shot.explosionDamage, shot.explosionRadius, shot.PierceTime, shot.knockBack),
	    std::tuple(11, 11, 4.0f, 3, 2.0f));
	EXPECT_EQ(shot.damageTags.size(), 1u);
}

TEST(Guns, ARefusedSecondAttackLeavesTheRunningVolleyToItsCancel) {
	Posts fight(Gun("RangeWeapon", R"("multiBullet": true, "bulletNumber": 5, "bulletDelay": 0.2)"));
	Post& holder = fight.Holder();
	Weapon& gun = fight.Arms();
	gun.Attack();
	fight.Play(0.1f);
	// Refused, since the volley is still running. It must not lose hold of that volley either, or
	// CancelAttack() below couldn't stop it. Shots at 0 and 0.2 s make the two that are counted.
	gun.Attack();
	fight.Play(0.2f);
	EXPECT_EQ(fight.Fired().size(), 2u);
	EXPECT_TRUE(holder.IsAttacking);
	gun.CancelAttack();
	EXPECT_FALSE(holder.IsAttacking);
	fight.Play(1);
	EXPECT_EQ(fight.Fired().size(), 2u);

	holder.IsAttacking = true; // with another weapon
	gun.Attack();
	gun.CancelAttack();
	// The flag belongs to the holder, not to one weapon. A gun that never got to attack must leave
	// it alone when it is cancelled or switched off.
	gun.object->SetActive(false);
	EXPECT_TRUE(holder.IsAttacking);
}

TEST(Guns, SlowFramesDontStretchAVolleyAndAPauseHaltsIt) {
	// 21 shots have 20 gaps of 0.02 s, 0.4 s in all. A frame at 15 per second lasts 0.067 s, so
	// several shots must leave in one frame; one per frame would need over a second.
	Posts fight(Gun("RangeWeapon", R"("multiBullet": true, "bulletNumber": 21, "bulletDelay": 0.02)"));
	fight.Holder();
	fight.Arms().Attack();
	fight.Play(0.2f, 15);
	size_t before = fight.Fired().size();
	GameManager::Instance()->GamePause();
	fight.Play(1);
	EXPECT_EQ(fight.Fired().size(), before);
	GameManager::Instance()->GameResume();
	fight.Play(0.4f, 15);
	EXPECT_EQ(fight.Fired().size(), 21u);
}

TEST(Guns, AnEnemyWhoIsOutOfPlayHoldsHisFire) {
	Armed fight;
	fight.Defenceless();
	EnemyBase& enemy = fight.Target({0, 0, 2});
	Weapon& gun = *enemy.object->GetInChildren<Weapon>();
	// First the gun has to be ready, so that the refusal below can only come from IsActive.
	ASSERT_TRUE(fight.PlayUntil([&] { return gun.CheckCanAttack(); }));
	enemy.IsActive = false;
	EXPECT_FALSE(gun.CheckCanAttack());
}

TEST(Guns, AnEnemysLastShotGoesOffThoughHeIsGone) {
	Armed fight({{"Prefabs/AllItem/Enemy/Enemy_Martyr.json", R"({"from": "Prefabs/AllItem/Enemy/Enemy_SoldierGun",
		"children": {"Actor": {"EnemyRange": {"deadWeapon": "./Arms"}}}})"}});
	fight.Defenceless();
	fight.Add("Martyr", {0, 0, 25}).TakeDamage({.dmg = Armed::Plenty});
	fight.Play(0.2f);
	// Exactly one shot: the enemy dies before he has played a single frame, so it comes from his
	// deadWeapon.
	EXPECT_EQ(fight.world.FindAll<BulletBase>().size(), 1u);
}

TEST(Guns, OneThatIsBoundToABoneGoesWithItAndMayStayLevel) {
	Posts fight(R"({"children": {"Hand": {"position": [1, 2, 3], "rotation": [40, 90, 0]},
		"Gun": {"WeaponBindBone": {"BindBoneName": "Hand", "OnlyFollowRotateY": true}}}})");
	SceneObject& gun = *fight.Holder().object->FindDeep("Gun");
	// The hand is pitched by 40 degrees and turned by 90. The gun takes only the turn and so
	// points level to the right. Both errors are added and share one tolerance.
	EXPECT_LT(Distance(gun.Position(), {1, 2, 3}) + Distance(gun.Forward(), Right), 0.001f);
}

// ---- Aiming

TEST(Aim, MarksThePlaceAheadWithinReachAndLeavesItThereAfterTheShot) {
	// Distances are kept between the minimum and the maximum range: 1 becomes 2, 20 becomes 8, and
	// 5 stays.
	for (auto [distance, aimed] : {std::pair{5.0f, 5.0f}, {1.0f, 2.0f}, {20.0f, 8.0f}}) {
		Posts fight(Gun("WeaponCannon", R"("aimSpeed": 30)"),
		    {{"AimTime", 1}, {"AttackMinRange", 2}, {"AttackRange", 8}, {"ExplosionRadius", 1.5f}, {"AttackCooldown", 9}});
		Post& holder = fight.Holder();
		// The target stands to the side on the x axis, while the holder looks along +z. Only its
		// distance counts; the direction of the mark is the holder's own.
		holder.TargetTrans = fight.Stand(Side::Player, {distance, 0, 0}).object;
		holder.mayFire = true;
		fight.Play(0.9f);
		SceneObject& marker = *holder.object->FindDeep("Marker");
		EXPECT_TRUE(holder.IsAiming && marker.IsActive() && fight.Fired().empty());
		// The marker is scaled to the diameter of the explosion, twice the radius of 1.5.
		EXPECT_NEAR(marker.LocalScale().x, 3, 0.01f);
		fight.Play(0.2f);
		ASSERT_EQ(fight.Fired().size(), 1u);
		EXPECT_LT(Distance(fight.Fired()[0].data.targetPoint, {0, 0.5f, aimed}), 0.01f);
		// The marker must keep its place in the world after the shot, even when its holder walks
		// away.
		holder.object->SetPosition({3, 0, 0});
		fight.Play(0.1f);
		EXPECT_LT(FlatDistance(marker.Position(), {0, 0, aimed}), 0.01f);
	}
}

TEST(Aim, FollowsATargetThatHasComeNearerAtItsSpeedAtAnyFrameRate) {
	for (float rate : FrameRates) {
		// An aim time of 9 s keeps the gun from firing during the 3 s of this test.
		Posts fight(Gun("WeaponCannon"), {{"AimTime", 9}, {"AttackRange", 8}});
		Post& holder = fight.Holder();
		auto& gun = fight.Arms<WeaponBase>();
		gun.AimTargetPos = {0, gun.aimHeight, 6};
		holder.TargetTrans = fight.Stand(Side::Player, {0, 0, 1}).object;
		holder.mayFire = true;
		fight.Play(2, rate);
		// The aim has 5 m to go, from 6 to 1. It must still be on its way after 2 s and there
		// after 3, which holds for an aimSpeed between about 1.7 and 2.5 m/s.
		EXPECT_NEAR(gun.AimTargetPos.z, 6 - 2 * gun.aimSpeed, 0.15f) << rate;
		fight.Play(1, rate);
		EXPECT_NEAR(gun.AimTargetPos.z, 1, 0.01f) << rate;
	}
}

TEST(Aim, HoweverItsShotEndsTheWeaponAimsAgain) {
	// A tracer lives for 1 s, so playing that long lets it run out by itself.
	const std::pair<const char*, std::function<void(Posts&, BulletBase&)>> ends[] = {
	    {"a hit", [](Posts&, BulletBase& shot) { shot.OnHitDestroy(0.02f); }},
	    {"its life", [](Posts& fight, BulletBase&) { fight.Play(1); }},
	    {"the pool", [](Posts&, BulletBase& shot) { PoolManager::RecycleObj(shot.object); }},
	    {"destruction", [](Posts& fight, BulletBase& shot) { fight.world.Destroy(shot.object); }},
	};
	for (const char* kind : {"WeaponCannon", "RangeWeapon", "WeaponM1911", "WeaponShotgun", "WeaponRaceArmoredCar",
	         "WeaponDoubleGun", "ThrowEnemyWeapon"}) {
		// The cooldown of 1.5 s outlasts the longest ending, 1 s and the 0.05 s after it. A
		// shorter one could let the next aim begin before the checks.
		Posts fight(Gun(kind), {{"AimTime", 0.3f}, {"AttackCooldown", 1.5f}}, "Animations/BodyThrower");
		Post& holder = fight.Holder();
		holder.TargetTrans = fight.Slime().object;
		holder.mayFire = true;
		for (auto& [how, end] : ends) {
			SCOPED_TRACE(std::string(kind) + ", ended by " + how);
			// The same weapon goes through all the endings in turn, so the list is emptied to make
			// the first entry the new shot.
			fight.Fired().clear();
			ASSERT_TRUE(fight.PlayUntil([&] { return !fight.Fired().empty(); }, 3));
			EXPECT_TRUE(holder.IsAiming);
			end(fight, *fight.Fired()[0].shot.Get());
			fight.Play(0.05f);
			EXPECT_FALSE(holder.IsAiming);
			EXPECT_FALSE(holder.object->FindDeep("Marker")->IsActive());
		}
	}
}

TEST(Aim, EndsWhenNoShotComesOfIt) {
	// One has nothing to fire; the clips of the others never call them.
	for (const char* kind : {"WeaponCannon", "ThrowWeaponBase", "ThrowRangeWeapon", "ThrowEnemyWeapon", "WeaponDoubleGunEnemy"}) {
		Posts fight(Gun(kind), {{"AimTime", 0.3f}});
		Post& holder = fight.Holder();
		fight.Arms<WeaponBase>().mBulletGo.clear();
		holder.TargetTrans = fight.Slime().object;
		holder.mayFire = true;
		fight.Play(0.1f);
		// Leave to fire lasts just long enough for one aim to begin. Otherwise the next aim could
		// hide that this one ended.
		holder.mayFire = false;
		EXPECT_TRUE(holder.IsAiming) << kind;
		// An attack whose clip never reports back is given up after LostClipTime, so the wait has
		// to be longer than that.
		fight.Play(LostClipTime + 0.5f);
		EXPECT_FALSE(holder.IsAiming || holder.IsAttacking) << kind;
	}
}

TEST(Aim, AnEarlierShotsEndDoesntEndTheNextAim) {
	Posts fight(Gun("WeaponM1911"), {{"AimTime", 0.5f}, {"ShotNumber", 2}, {"AttackCooldown", 0}});
	Post& holder = fight.Holder();
	holder.mayFire = true;
	fight.PlayUntil([&] { return fight.Fired().size() == 2; });
	// The first shot's end closes the aim they came from, and without a cooldown a new aim is
	// running 0.1 s later. The second shot belongs to the old volley, so its end mustn't touch the
	// new aim, which lasts 0.5 s.
	fight.Fired()[0].shot->OnHitDestroy();
	fight.Play(0.1f);
	ASSERT_TRUE(holder.IsAiming);
	fight.Fired()[1].shot->OnHitDestroy();
	EXPECT_TRUE(holder.IsAiming);
}

// ---- What clips set off

TEST(Throwers, LetGoWhenTheClipSaysSoAndTheHandIsEmptyUntilItsEnd) {
	for (auto [kind, shots] : {std::pair{"ThrowWeaponBase", 1u}, {"ThrowRangeWeapon", 3u}}) {
		Posts fight(Gun(kind, shots > 1 ? R"("multiBullet": true, "bulletNumber": 3)" : ""), {}, "Animations/BodyThrower");
		Post& holder = fight.Holder();
		SceneObject* held = fight.world.Create("Held", holder.object);
		held->AddComponent(*FindType("ThrowWeaponShow"));
		fight.Arms().Attack();
		fight.Play(0.1f);
		// If this did start the clip again, the throw would come later than the 0.28 s at which it
		// is counted below.
		fight.Arms().Attack(); // would start the clip anew
		EXPECT_TRUE(holder.IsAttacking && held->IsActive() && fight.Fired().empty()) << kind;
		fight.Play(0.18f);
		EXPECT_EQ(fight.Fired().size(), shots) << kind;
		EXPECT_FALSE(held->IsActive());
		// By now 0.68 s have passed and the clip is over, so the hand is full again and the holder
		// free.
		fight.Play(0.4f);
		EXPECT_TRUE(held->IsActive() && !holder.IsAttacking);
		EXPECT_FALSE(fight.Fired()[0].data.isForceToTarget) << "there was no target";
	}
}

TEST(Guns, AnEnemysTwoGunsFireByTheClipAndNotAgainBeforeItsEnd) {
	Posts fight(Gun("WeaponDoubleGunEnemy", R"("LeftMuzzleGo": "Muzzle", "RightMuzzleGo": "Side")"), {{"AttackCooldown", 0}});
	Post& holder = fight.Holder();
	auto& clip = *holder.GetComponent<MeleeAttackAnimationEvent>();
	holder.mayFire = true;
	fight.Play(0.5f);
	EXPECT_TRUE(fight.Fired().empty());
	// The holder's controller has no attack clip, so the test makes the clip's calls itself. Left
	// goes with Muzzle and right with Side, hence the 90 degrees between the shots.
	clip.mShootLeftEventCalled();
	clip.mShootRightEventCalled();
	ASSERT_EQ(fight.Fired().size(), 2u);
	EXPECT_NEAR(fight.Fired()[1].Yaw() - fight.Fired()[0].Yaw(), 90, 0.01f);
	// With a cooldown of 0 only the unfinished clip can hold the next attack back.
	EXPECT_FALSE(fight.Arms().CheckCanAttack());
	clip.mAttackEndEventCalled();
	EXPECT_TRUE(fight.Arms().CheckCanAttack());
}
