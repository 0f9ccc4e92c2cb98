// What single items do that nothing else does.
#include "game/actors/PlayerContainer.h"
#include "game/actors/QuibPlayer.h"
#include "game/enemies/EnemyContainer.h"
#include "game/flow/loot/DeadShit.h"
#include "game/flow/loot/LootControl.h"
#include "game/skills/release/ReleaseSkillBase.h"
#include "game/skills/release/ReleaseSkillControl.h"
#include "game/skills/upgrades/Pylons.h"
#include "tests/RunGold.h"
#include "tests/play/Deeds.h"
#include "tests/play/Measuring.h"

using namespace Measuring;
using Answer = Futures::Answer;

// Four weak ChainConduct hits land on an anvil about 15.5 m from the bystander. The bystander's
// stunned frames are then counted for 6 seconds, so 90 such frames read 1.5. Frames that pass
// during the hits themselves aren't counted.
Answer Yardsticks::SecondsOfFright(ProvingGround& ground) {
	return Futures::Of([&] {
		ground.Disarm();
		EnemyBase& bystander = ground.AddAnvil(ProvingGround::Middle + Forward * 4.0f);
		Anvil& struck = ground.AddAnvil(ProvingGround::Middle + Right * 15.0f);
		for (int i = 0; i < 4; i++) struck.TakeDamage({.dmg = 1, .damageType = DamageType::ChainConduct}), ground.Play(0.1f);
		int frames = 0;
		for (int frame = 0; frame < 60 * 6; frame++) ground.world.Frame(1 / 60.0f), frames += bystander.IsStun;
		return Answer{float(frames) / 60};
	});
}

// The anvil creeps in from 16 m until something strikes it. Pace limits the error: a skill that
// fires every 5 seconds can miss up to 0.5 m of the way between two shots. An anvil that is never
// struck gives a reading of about 1, not 0.
Answer Yardsticks::SkillReach(ProvingGround& ground) {
	constexpr float Farthest = 16, Pace = 0.1f; // m, m/s
	return Futures::Of([&] {
		ground.Disarm();
		Anvil& anvil = ground.AddAnvil(ProvingGround::Middle + Forward * Farthest);
		float distance = Farthest;
		for (; distance > 1 && anvil.byOthers == 0; distance -= Pace / 60) {
			anvil.object->SetPosition(ProvingGround::Middle + Forward * distance);
			ground.world.Frame(1 / 60.0f);
		}
		return Answer{distance};
	});
}

// 41 anvils stand in a row from -5 m to 5 m, 4 m ahead, and each one struck counts for one gap: 8
// struck read 2 m. No reading can exceed 10.25 m.
Answer Yardsticks::SkillWidth(ProvingGround& ground) {
	constexpr float Gap = 0.25f; // m
	return Futures::Of([&] {
		ground.Disarm();
		std::vector<Anvil*> row;
		for (int i = -20; i <= 20; i++) row.push_back(&ground.AddAnvil(ProvingGround::Middle + Vec3(Gap * float(i), 0, 4)));
		auto struck = [&] { return std::ranges::count_if(row, [](Anvil* one) { return one->byOthers > 0; }); };
		// A count serves as the condition, so play stops at the first anvil struck. The 0.3
		// seconds after it let the rest of the same strike land.
		ground.PlayUntil(struck);
		ground.Play(0.3f);
		return Answer{Gap * float(struck())};
	});
}

// Searches from the top, with a fresh anvil for each percentage, so the answer is the highest
// share of health at which a blow of 1 kills. It is 0 if none dies.
Answer Yardsticks::DiesBelow(ProvingGround& ground) {
	for (int percent = 99; percent > 0; percent--) {
		Anvil& anvil = ground.AddAnvil(ProvingGround::Middle + Forward * 20.0f);
		// The product is taken in 64 bits, as a MaxHp above some 21 million times 99 would
		// overflow an int.
		anvil.CurrentHp = int(int64_t(anvil.MaxHp) * percent / 100);
		anvil.TakeDamage({.attacker = &ground.Slime(), .dmg = 1});
		if (anvil.CurrentHp <= 0) return {float(percent) / 100};
	}
	return {0};
}

Answer Yardsticks::Reflected(ProvingGround& ground) {
	constexpr int Blow = 100;
	Anvil& attacker = ground.AddAnvil(ProvingGround::Middle + Forward * 20.0f);
	// Refill's result is read as the health that was missing. Filling up first makes the second
	// call tell of this blow alone: 25 lost by the attacker out of 100 dealt reads 0.25.
	Refill(attacker);
	ground.Hero().TakeDamage({.attacker = &attacker, .dmg = Blow});
	return {float(Refill(attacker)) / Blow};
}

// ---- Who takes hits for him

Answer Yardsticks::HitsTakenForHim(ProvingGround& ground) {
	return Futures::Of([&] {
		Deeds::WithPartners(1).act(ground);
		EnemyBase& attacker = ground.AddAnvil(ProvingGround::Middle + Forward * 20.0f);
		int hits = 0;
		// Counts the blows that cost him nothing. The first that hurts ends the loop uncounted,
		// and 20 is the most it can read.
		for (; hits < 20; hits++) {
			Refill(ground.Hero());
			ground.Hero().TakeDamage({.attacker = &attacker, .dmg = 10});
			if (Refill(ground.Hero()) > 0) break;
			ground.Play(0.6f); // one who was quick may still be
		}
		return Answer{float(hits)};
	});
}

Answer Yardsticks::ShieldStrength(ProvingGround& ground) {
	return Futures::Of([&] {
		PlayerBase& slime = ground.Slime();
		EnemyBase& attacker = ground.AddAnvil(ProvingGround::Middle + Forward * 20.0f);
		ground.Play(2); // it is up
		int hits = 0;
		// Each blow is a hundredth of full health, so MaxHp must be at least 100 or the blows
		// round to zero. The one that first gets through is counted too: without a shield this
		// reads 0.01, and 1 is the most.
		for (Refill(slime); hits < 100 && slime.CurrentHp == slime.MaxHp; hits++)
			slime.TakeDamage({.attacker = &attacker, .dmg = slime.MaxHp / 100});
		return Answer{float(hits) / 100};
	});
}

Answer Yardsticks::HealedIdly(ProvingGround& ground) {
	constexpr float Seconds = 20;
	return Futures::Of([&] {
		PlayerBase& slime = ground.Slime();
		// Starting at half leaves room to heal. From 500 to 600 of 1000 in 20 seconds reads 0.005
		// of full health per second.
		int before = slime.CurrentHp = slime.MaxHp / 2;
		ground.Play(Seconds);
		return Answer{float(slime.CurrentHp - before) / float(slime.MaxHp) / Seconds};
	});
}

// ---- Towers, fans and friends

/// Beside a tower, or so far away.
template <class Read>
static Answer NearPylon(ProvingGround& ground, float metres, Read read) {
	return Futures::Of([&] {
		PylonControl* tower = nullptr;
		ground.AddAnvil(ProvingGround::Middle + Forward * 20.0f);
		// The condition also stores what it finds, so `tower` is set when play stops. If none
		// appears within 20 seconds it stays null, the slime isn't moved, and `read` runs all the
		// same.
		ground.PlayUntil([&] { return (tower = ground.world.Find<PylonControl>()); }, 20);
		ground.Play(2);
		if (tower) ground.Slime().object->SetPosition(Flat(tower->object->Position()) + Right * metres);
		ground.Play(1.5f);
		return Answer{float(read())};
	});
}
// Differs from DamageFarFromPylon in the distance alone, so comparing the two shows what nearness
// is worth.
Answer Yardsticks::DamageByPylon(ProvingGround& ground) {
	return NearPylon(ground, 2, [&] { return Attack(ground).front(); });
}
Answer Yardsticks::DamageFarFromPylon(ProvingGround& ground) {
	return NearPylon(ground, 5.5f, [&] { return Attack(ground).front(); });
}
Answer Yardsticks::HealedByPylon(ProvingGround& ground) {
	constexpr float Seconds = 4;
	return NearPylon(ground, 2, [&] {
		PlayerBase& slime = ground.Slime();
		int before = slime.CurrentHp = slime.MaxHp / 2;
		ground.Play(Seconds);
		return float(slime.CurrentHp - before) / float(slime.MaxHp) / Seconds;
	});
}
Answer Yardsticks::HarmByPylon(ProvingGround& ground) {
	return NearPylon(ground, 2, [&] {
		ground.Play(2); // a shield has had its time
		Refill(ground.Slime());
		// The blow is 100, so the health lost is also the percentage of it that gets through.
		ground.Slime().TakeDamage({.attacker = &ground.AddAnvil(ProvingGround::Middle + Forward * 20.0f), .dmg = 100});
		return Refill(ground.Slime());
	});
}

/// Smiles at so many, each of whom leaves when `stays` says no.
template <class Stays>
static int SmileAt(ProvingGround& ground, int count, Stays stays) {
	int won = 0;
	for (int i = 0; i < count; i++) {
		EnemyBase& victim = ground.Add("SoldierGun", ProvingGround::Middle + Forward * 20.0f);
		victim.TakeDamage({.dmg = 1, .damageType = DamageType::Smile});
		// Counted before `stays` is asked, so a fan who is then removed still counts. A victim who
		// has to leave is killed, and one frame passes before the next arrives.
		won += victim.IsFriend;
		if (!stays(victim)) victim.TakeDamage({.dmg = ProvingGround::Plenty}), ground.world.Frame(1 / 60.0f);
	}
	return won;
}
// No fan stays, so a limit on fans at one time can't hold the chance down. 60 won of 600 read 0.1.
Answer Yardsticks::FanChance(ProvingGround& ground) {
	constexpr int Victims = 600;
	return Futures::Of([&] { return Answer{float(SmileAt(ground, Victims, [](auto&) { return false; })) / Victims}; });
}
// Fans stay here and the rest are removed, so the count stops growing once no more can be held.
Answer Yardsticks::FansAtOnce(ProvingGround& ground) {
	return Futures::Of([&] { return Answer{float(SmileAt(ground, 100, [](auto& one) { return one.IsFriend; }))}; });
}
Answer Yardsticks::FanHealth(ProvingGround& ground) {
	return Futures::Of([&] {
		float health = 0;
		// One smile may win nobody, hence 60 tries. The last fan's health is kept, and 0 means
		// there was none.
		SmileAt(ground, 60, [&](EnemyBase& one) {
			if (one.IsFriend) health = float(one.MaxHp) / ProvingGround::Sturdy;
			return false;
		});
		return Answer{health};
	});
}

/// Two enemies who have changed sides stand close together; the frames with such a ball, and the most of them in one.
static std::pair<int, int> CountSummoned(ProvingGround& ground, GameConstant::RoleType ball) {
	ground.Disarm();
	ground.AddAnvil(ProvingGround::Middle + Forward * 6.0f);
	for (float side : {-0.7f, 0.7f}) ground.Add("SoldierGun", ProvingGround::Middle + Vec3(side, 0, 2)).ChangeToFriend();
	int frames = 0, most = 0;
	for (int frame = 0; frame < 60 * 30; frame++) {
		ground.world.Frame(1 / 60.0f);
		auto balls = std::ranges::count(ground.world.FindAll<EnemyBase>(), ball, [](EnemyBase* one) { return one->roleType; });
		// A frame counts once however many balls are in it, so the time of two balls that overlap
		// isn't doubled. Balls summoned one after the other add up over the 30 seconds.
		frames += balls > 0;
		most = std::max(most, int(balls));
	}
	return {frames, most};
}
Answer Yardsticks::SummonedFor(ProvingGround& ground) {
	return Futures::Of([&] { return Answer{float(CountSummoned(ground, GameConstant::RoleType::Lightning_Ball).first) / 60}; });
}
Answer Yardsticks::SummonedAtOnce(ProvingGround& ground) {
	return Futures::Of([&] { return Answer{float(CountSummoned(ground, GameConstant::RoleType::SmallLightning_Ball).second)}; });
}

// ---- Bodies

/// The share of several bodies, swallowed one after the other, that are as asked for.
template <class IsSo>
static Answer OfBodies(ProvingGround& ground, IsSo isSo) {
	// The bodies follow each other in one world, and readings come in eighths: 3 of 8 give 0.375.
	constexpr int Bodies = 8;
	return Futures::Of([&] {
		int so = 0;
		for (int i = 0; i < Bodies; i++) {
			ground.Become("SoldierGun");
			so += isSo();
			ground.Hero().EndControl(false, true);
			ground.Play(1.5f);
		}
		return Answer{float(so) / Bodies};
	});
}
Answer Yardsticks::StrangeBodies(ProvingGround& ground) {
	return OfBodies(ground, [&] { return ground.Hero().roleType != GameConstant::RoleType::SoldierGun; });
}
Answer Yardsticks::StrangeSkills(ProvingGround& ground) {
	return OfBodies(ground, [&] { return ReleaseSkillControl::Current()->object->Name() != "Release_SoldierGun_1"; });
}

// The sum has no meaning by itself. Compared before and after, it shows a gain in whichever of the
// seven was raised, though a rise and an equal fall would cancel out.
Answer Yardsticks::AllAttributes(ProvingGround& ground) {
	float sum = 0;
	for (Yardstick one : {Attack, AttackSpeed, CriticalRate, CriticalGain, Defence, DodgeChance, MoveSpeed})
		sum += one(ground).front();
	return {sum};
}

// ---- Droppings and gold

Answer Yardsticks::DroppingsLeft(ProvingGround& ground) {
	constexpr int Seconds = 60;
	return Futures::Of([&] {
		int droppings = 0;
		for (int frame = 0; frame < 60 * Seconds; frame++) {
			ground.world.Frame(1 / 60.0f);
			// Each dropping is switched off once counted, so that it isn't found and counted again
			// in the next frame.
			for (auto* dropping : ground.world.FindAll<DeadShit>()) dropping->object->SetActive(false), droppings++;
		}
		return Answer{float(droppings) / Seconds};
	});
}
Answer Yardsticks::GoldInDroppings(ProvingGround& ground) {
	constexpr int Droppings = 30;
	return Futures::Of([&] {
		int before = RunGold();
		for (int i = 0; i < Droppings; i++) {
			DeadShit::Place(0, {ProvingGround::Middle + Right * 3.0f}, Vec3(1)), ground.Play(1.5f);
			if (auto* dropping = ground.world.Find<DeadShit>())
				ground.Hero().object->SetPosition(Flat(dropping->object->Position())), ground.Play(0.3f);
			// Back to the middle, so that the next dropping again lies 3 m away from him.
			ground.Hero().object->SetPosition(ProvingGround::Middle);
		}
		return Answer{float(RunGold() - before) / Droppings};
	});
}

Answer Yardsticks::GoldByHits(ProvingGround& ground) {
	constexpr int Hits = 400, PerKill = 100;
	return Futures::Of([&] {
		int before = RunGold();
		ground.Room().avgGold = PerKill;
		ground.Disarm();
		for (int i = 0; i < Hits; i++) Deeds::Strike(ground), ground.Play(0.55f); // it has a pause of its own
		LootControl::Instance()->CollectAll(), ground.Play(3);
		// Gold per hit as a share of what a kill pays: 2000 gold from 400 hits, at 100 per kill,
		// reads 0.05.
		return Answer{float(RunGold() - before) / (Hits * PerKill)};
	});
}

Answer Yardsticks::GoldForWounds(ProvingGround& ground) {
	constexpr int Lives = 3; // of so much health
	return Futures::Of([&] {
		PlayerBase& slime = ground.Slime();
		EnemyBase& attacker = ground.AddAnvil(ProvingGround::Middle + Forward * 20.0f);
		int before = RunGold();
		for (int i = 0; i < 100 * Lives; i++) {
			// Health is restored before each wound, so he survives 300 of them, which together
			// make three full lives. The answer is the gold for one life's worth of wounds.
			slime.CurrentHp = slime.MaxHp;
			slime.TakeDamage({.attacker = &attacker, .dmg = slime.MaxHp / 100});
		}
		LootControl::Instance()->CollectAll(), ground.Play(3);
		return Answer{float(RunGold() - before) / Lives};
	});
}
Answer Yardsticks::GoldForRoom(ProvingGround& ground) {
	return Futures::Of([&] {
		int before = RunGold();
		Deeds::EnterRoom(ground), ground.Play(2);
		// What lies about is collected, and has 3 seconds to arrive, before the gold is read
		// again.
		LootControl::Instance()->CollectAll(), ground.Play(3);
		return Answer{float(RunGold() - before)};
	});
}
