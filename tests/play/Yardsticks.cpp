/*
 * Turns what a player has at the moment into numbers, so that two readings of the same kind can be
 * compared. A yardstick sets a scene on the ground it is given, lets the game run or deals hits by
 * hand, and answers with one number, or with one for each role, weapon or kind. Steady damage is
 * read by refilling a victim and adding up its losses, and matters of chance by many repeated
 * tries. Many waits and loops have a limit, so that something that doesn't happen still gives a
 * number. The last yardstick plays a whole scripted fight and answers with eight totals.
 */
#include <map>
#include <span>

#include "engine/ui/Widgets.h"
#include "game/actors/PlayerContainer.h"
#include "game/actors/PropHolder.h"
#include "game/actors/QuibPlayer.h"
#include "game/actors/companions/HostageSlime.h"
#include "game/core/EventManager.h"
#include "game/core/GameManager.h"
#include "game/data/GameData.h"
#include "game/data/WeaponData.h"
#include "game/enemies/EnemyBase.h"
#include "game/enemies/EnemyContainer.h"
#include "game/farm/rules/MergeResCreateSO.h"
#include "game/flow/loot/DeadShit.h"
#include "game/flow/loot/LootControl.h"
#include "game/flow/loot/Pickups.h"
#include "game/flow/rooms/LevelPart.h"
#include "game/flow/rules/EndlessStageControl.h"
#include "game/homebase/defence/AttackWaves.h"
#include "game/homebase/defence/Attackers.h"
#include "game/homebase/defence/MainEnemyContainer.h"
#include "game/homebase/defence/Towers.h"
#include "game/modes/rules/PotatoStageControl.h"
#include "game/run/panels/ItemShops.h"
#include "game/run/panels/PartnerShops.h"
#include "game/run/panels/RewardShops.h"
#include "game/run/rules/ItemDataControl.h"
#include "game/skills/debuffs/Debuff.h"
#include "game/skills/debuffs/DebuffHolder.h"
#include "game/skills/release/ReleaseSkillBase.h"
#include "game/skills/release/ReleaseSkillControl.h"
#include "game/skills/upgrades/Pylons.h"
#include "game/ui/hud/ControlPanel.h"
#include "game/weapons/Weapon.h"
#include "tests/RunGold.h"
#include "tests/play/Deeds.h"
#include "tests/play/Measuring.h"

using namespace GameConstant;
using namespace Measuring;
using Answer = Futures::Answer;

namespace {
// At an even chance, 20,000 tries leave a standard error of about 0.35 percentage points.
constexpr int StormHits = 20'000;
/// The slime, and bodies whose plain hits hold no chance: what these do is the same in each fight.
constexpr const char* Fighters[] = {"", "SoldierGun", "ShotgunMan", "SuitMelee", "Zombie"};
constexpr const char* Attackers[] = {"SoldierGun", "SuitMelee", "Zombie"};
constexpr const char* Crowd[] = {"SoldierGun", "SuitMelee", "Zombie", "ShotgunMan"};
constexpr const char* Bosses[] = {"Orc", "Frankenstein"};

/// Poison takes a share of its victim's life: here it is worth as much as against an ordinary enemy.
void MakeOrdinary(EnemyBase& anvil) { anvil.MaxHp = anvil.CurrentHp = 1000; }

// An empty role is the slime, and only its victim gets an ordinary enemy's health. The first
// Refill drops what was lost while the scene was being set, so that the rate starts from nothing.
float DamageAs(ProvingGround& ground, const char* role) {
	return OverFights(ground, [&] { // some of a shotgun's pellets may miss
		EnemyBase& anvil = FaceAnvil(ground, role);
		if (!*role) MakeOrdinary(anvil);
		Refill(anvil);
		return LossRate(ground, [&] { return Refill(anvil); });
	});
}

struct Criticals {
	float share = 0, more = 0;
};
/// A shot that really hit, repeated until chance evens out.
Criticals StormOf(ProvingGround& ground, const char* role) {
	// Damage is a whole number, so a plain hit of 1000 lets a factor be read to a thousandth.
	constexpr int Plain = 1000;
	EnemyBase& anvil = FaceAnvil(ground, role);
	// Whoever lands no hit in time reads as zero for both.
	if (!ground.PlayUntil([&] { return anvil.lastHit.dmg > 0; })) return {};
	// The copy keeps all that the real hit carried except its size, which is made the same for
	// everyone.
	DamageInfo hit = anvil.lastHit;
	hit.dmg = Plain;
	anvil.MaxHp = ProvingGround::Plenty;
	int criticals = 0;
	double more = 0;
	for (int i = 0; i < StormHits; i++) {
		Refill(anvil);
		anvil.TakeDamage(hit);
		// A critical hit is known by its loss alone: 1500 lost out of a plain 1000 counts as one
		// and adds 0.5.
		if (int lost = Refill(anvil); lost > Plain) criticals++, more += double(lost) / Plain - 1;
	}
	// The surplus is averaged over the critical hits, not over all. Without any there would be a
	// division by zero.
	return {float(criticals) / StormHits, criticals ? float(more / criticals) : 0};
}
constexpr const char* Marksmen[] = {"", "SoldierGun", "DoubleGunMan", "SwordMan", "Zombie"};
} // namespace

int Yardsticks::fights = 1;

// ---- What he does to others

Answer Yardsticks::Damage(ProvingGround& ground) {
	return ForEach(Fighters, [&](const char* role) { return DamageAs(ground, role); });
}
Answer Yardsticks::SlimeDamage(ProvingGround& ground) { return {DamageAs(ground, "")}; }
// The victim stands at 1.4 m, nearer than in the other damage scenes. The first second is left out
// of the rate.
Answer Yardsticks::PointBlankDamage(ProvingGround& ground) {
	return Futures::Of([&] {
		EnemyBase& anvil = ground.AddAnvil(ProvingGround::Middle + Forward * 1.4f);
		ground.Play(1);
		Refill(anvil);
		return Answer{float(LossRate(ground, [&] { return Refill(anvil); }))};
	});
}
Answer Yardsticks::CriticalHits(ProvingGround& ground) {
	return ForEach(Marksmen, [&](const char* role) { return StormOf(ground, role).share; });
}
Answer Yardsticks::CriticalDamage(ProvingGround& ground) {
	return ForEach(Marksmen, [&](const char* role) { return StormOf(ground, role).more; });
}

// He is disarmed, so that the partner's weapon is what counts. There is one number for each
// weapon, in the order of the game's list, so a change of that list changes what a position in the
// answer means.
Answer Yardsticks::PartnerDamage(ProvingGround& ground) {
	return ForEach(WeaponDataControl::Instance()->weaponDataList, [&](const WeaponDataSO& weapon) {
		ground.Disarm();
		TheRun().OnLoadPartner(1, &weapon, 1);
		EnemyBase& anvil = ground.AddAnvil(ProvingGround::Middle + Forward * 2.5f);
		ground.Play(1);
		Refill(anvil);
		return LossRate(ground, [&] { return Refill(anvil); });
	});
}

// Five victims stand in line at 2.5, 3.75, 5, 6.25 and 7.5 m.
static std::vector<Anvil*> AddRow(ProvingGround& ground) {
	constexpr float Gap = 1.25f; // m: each step of a blast's reach takes in one more
	std::vector<Anvil*> row;
	for (int i = 0; i < 5; i++) row.push_back(&ground.AddAnvil(ProvingGround::Middle + Forward * (2.5f + Gap * float(i))));
	ground.Disarm();
	ground.Play(1);
	return row;
}
// The losses of all five are added, so a blast that reaches one victim more raises the reading
// even when its damage stays the same.
Answer Yardsticks::RowDamage(ProvingGround& ground) {
	return Futures::Of([&] {
		std::vector<Anvil*> row = AddRow(ground);
		return Answer{float(LossRate(ground, [&] {
			int lost = 0;
			for (Anvil* anvil : row) lost += Refill(*anvil);
			return lost;
		}))};
	});
}
// Reads the strongest push that any of the five got, not the sum, so reaching more of them doesn't
// count here. They have to be made movable first.
Answer Yardsticks::RowPush(ProvingGround& ground) {
	return Futures::Of([&] {
		std::vector<Anvil*> row = AddRow(ground);
		for (Anvil* anvil : row) anvil->CanHitBack = true;
		ground.Play(3);
		float push = 0;
		for (Anvil* anvil : row) push = std::max(push, anvil->push);
		return Answer{push};
	});
}
// He is disarmed here, so his own weapon adds nothing. The victim has an ordinary enemy's health,
// as effects may take a share of it.
Answer Yardsticks::WingDamage(ProvingGround& ground) {
	return Futures::Of([&] {
		ground.Disarm();
		EnemyBase& anvil = ground.AddAnvil(ProvingGround::Middle + Forward * 3.0f);
		MakeOrdinary(anvil);
		ground.Play(1);
		Refill(anvil);
		return Answer{float(LossRate(ground, [&] { return Refill(anvil); }))};
	});
}

// The largest share of a full life that a single hit of 1 took. Plain hits leave this near zero,
// while a rare one that takes a tenth of the life gives 0.1. An effect with a chance of one in a
// thousand would be missed in 20,000 hits about once in half a billion readings.
Answer Yardsticks::LuckyPunch(ProvingGround& ground) {
	EnemyBase& anvil = ground.AddAnvil(ProvingGround::Middle + Forward * 20.0f);
	int most = 0;
	anvil.MaxHp = ProvingGround::Plenty;
	for (int i = 0; i < StormHits; i++) {
		Refill(anvil);
		anvil.TakeDamage({.attacker = &ground.Slime(), .dmg = 1});
		most = std::max(most, Refill(anvil));
	}
	return {float(most) / float(anvil.MaxHp)};
}

// ---- Single hits

Answer Yardsticks::Splashes(ProvingGround& ground) {
	// The answer is 1 when the neighbour, 2 m behind the one that was struck, has become wet, and
	// 0 when not.
	return Futures::Of([&] {
		Anvil& struck = ground.AddAnvil(ProvingGround::Middle + Forward * 20.0f);
		Anvil& beside = ground.AddAnvil(ProvingGround::Middle + Forward * 22.0f);
		struck.TakeDamage({.dmg = 1, .damageType = DamageType::ChainConduct});
		ground.Play(0.1f);
		return Answer{float(beside.debuffHolder->HaveDebuff(DebuffType::Water))};
	});
}
Answer Yardsticks::RisenDead(ProvingGround& ground) {
	return Futures::Of([&] {
		EnemyBase& ill = ground.Add("SuitMelee", ProvingGround::Middle + Forward * 20.0f);
		// The plague needs a moment to take hold before the deadly hit, and the dead one a second
		// to rise on his side.
		ill.debuffHolder->AddDebuff(DebuffType::ChainPlague, 9), ground.Play(0.1f);
		ill.TakeDamage({.attacker = &ground.Slime(), .dmg = ProvingGround::Plenty}), ground.Play(1);
		return Answer{float(ground.Room().friendEnemyList.size())};
	});
}
// Adds the same debuff 30 times within 0.6 s of play and reads how many stacks are left standing.
// None at all reads as 0.
Answer Yardsticks::ElementStacks(ProvingGround& ground) {
	return Futures::Of([&] {
		Anvil& anvil = ground.AddAnvil(ProvingGround::Middle + Forward * 20.0f);
		for (int i = 0; i < 30; i++) anvil.debuffHolder->AddDebuff(DebuffType::Toxin, 9), ground.Play(0.02f);
		Debuff* toxin = anvil.debuffHolder->Find(DebuffType::Toxin);
		return Answer{toxin ? float(toxin->currentStackCount) : 0};
	});
}

// What a hit of 1000 really takes, as a factor: a loss of 1250 gives 1.25. At nine tenths of its
// health the victim is neither untouched nor nearly dead, so that bonuses for those two states
// stay out unless a caller asks for them.
static float ShareDone(Anvil& anvil, DamageInfo hit, float health = 0.9f) {
	anvil.MaxHp = ProvingGround::Plenty;
	int before = anvil.CurrentHp = int(health * float(ProvingGround::Plenty));
	hit.dmg = 1000;
	anvil.TakeDamage(std::move(hit));
	return float(before - anvil.CurrentHp) / 1000;
}
// Each circumstance is a variant of its own, chosen while compiling, and changes one thing about
// an otherwise plain hit. AtFar has no branch below: it is the plain hit at 20 m.
template <Yardsticks::Blow blow>
Answer Yardsticks::Strength(ProvingGround& ground) {
	using enum Blow;
	return Futures::Of([&] {
		Anvil& anvil = ground.AddAnvil(ProvingGround::Middle + Forward * (blow == AtNear ? 3.0f : 20.0f));
		if constexpr (blow == AtStunned) anvil.IsStun = true;
		if constexpr (blow == AtSlowed) anvil.OnEnterWet(0.5f, 0);
		if constexpr (blow == AtThawed) anvil.TakeDamage({.dmg = 1, .damageType = DamageType::ChainMelt});
		DamageInfo hit{.isReleaseWeapon = blow == BySkill};
		if constexpr (blow == ByCharmed) {
			// The charmed one stands aside, and is named as the attacker without having to fight:
			// the hit is dealt by hand.
			Anvil& charmed = ground.AddAnvil(ProvingGround::Middle + Right * 9.0f);
			charmed.OnEnterHypnotized();
			hit.attacker = &charmed;
		}
		// A rate of 1 makes the critical hit certain, so one hit is enough to read its strength.
		if constexpr (blow == Critical) hit.criticalRate = 1;
		// The victim must already bear two elements when this hit lands, hence the short play in
		// between.
		if constexpr (blow == ByBox) {
			for (DebuffType element : {DebuffType::Fire, DebuffType::Toxin}) anvil.debuffHolder->AddDebuff(element, 9);
			ground.Play(0.1f);
			hit.damageType = DamageType::BlindBox;
		}
		// The health it starts with is itself the circumstance for two of the variants: full for
		// AtUntouched, a tenth for AtDying.
		return Answer{ShareDone(anvil, hit, blow == AtUntouched ? 1 : blow == AtDying ? 0.1f : 0.9f)};
	});
}
// The template's body is known only in this source file, so a variant that others use has to be
// listed here, or it won't link.
template Answer Yardsticks::Strength<Yardsticks::Blow::AtUntouched>(ProvingGround&);
template Answer Yardsticks::Strength<Yardsticks::Blow::AtDying>(ProvingGround&);
template Answer Yardsticks::Strength<Yardsticks::Blow::AtStunned>(ProvingGround&);
template Answer Yardsticks::Strength<Yardsticks::Blow::AtNear>(ProvingGround&);
template Answer Yardsticks::Strength<Yardsticks::Blow::AtFar>(ProvingGround&);
template Answer Yardsticks::Strength<Yardsticks::Blow::AtSlowed>(ProvingGround&);
template Answer Yardsticks::Strength<Yardsticks::Blow::AtThawed>(ProvingGround&);
template Answer Yardsticks::Strength<Yardsticks::Blow::BySkill>(ProvingGround&);
template Answer Yardsticks::Strength<Yardsticks::Blow::ByCharmed>(ProvingGround&);
template Answer Yardsticks::Strength<Yardsticks::Blow::Critical>(ProvingGround&);
template Answer Yardsticks::Strength<Yardsticks::Blow::ByBox>(ProvingGround&);

// The hit differs from a plain one by its tag alone, so a bonus for that tag shows directly: 1200
// lost gives 1.2.
template <ItemTag tag>
Answer Yardsticks::TagDamage(ProvingGround& ground) {
	return Futures::Of([&] {
		EnemyBase& anvil = ground.AddAnvil(ProvingGround::Middle + Forward * 20.0f);
		anvil.MaxHp = ProvingGround::Plenty;
		Refill(anvil);
		anvil.TakeDamage({.attacker = &ground.Slime(), .dmg = 1000, .damageTags = {{tag, 0}}});
		return Answer{float(Refill(anvil)) / 1000};
	});
}
// How often a debuff tried at 0.5 sticks. An unchanged chance reads about 0.5, with a standard
// error of 0.9 percentage points over 3000 tries.
template <ItemTag tag>
Answer Yardsticks::TagSticks(ProvingGround& ground) {
	return Futures::Of([&] {
		constexpr int Hits = 3000;
		EnemyBase& anvil = ground.AddAnvil(ProvingGround::Middle + Forward * 20.0f);
		anvil.debuffHolder->AddDebuffByItemTag(tag, 9); // its template is loaded
		ground.Play(0.1f);
		int stuck = 0;
		for (int i = 0; i < Hits; i++) {
			// Cleared before each try, else one that stuck earlier would be counted again and
			// again.
			anvil.debuffHolder->ClearDebuff();
			anvil.debuffHolder->AddDebuffByItemTag(tag, 0.5f);
			stuck += !anvil.debuffHolder->Debuffs().empty();
		}
		return Answer{float(stuck) / Hits};
	});
}
// The six elements that both yardsticks are made for. Mech and Dot follow by themselves, as they
// are listed for damage alone.
#define TAGS(of) \
	template Answer Yardsticks::of<ItemTag::Fire>(ProvingGround&); \
	template Answer Yardsticks::of<ItemTag::Water>(ProvingGround&); \
	template Answer Yardsticks::of<ItemTag::Thunder>(ProvingGround&); \
	template Answer Yardsticks::of<ItemTag::Toxin>(ProvingGround&); \
	template Answer Yardsticks::of<ItemTag::Ice>(ProvingGround&); \
	template Answer Yardsticks::of<ItemTag::Hypnotized>(ProvingGround&);
TAGS(TagDamage)
TAGS(TagSticks)
#undef TAGS
template Answer Yardsticks::TagDamage<ItemTag::Mech>(ProvingGround&);
template Answer Yardsticks::TagDamage<ItemTag::Dot>(ProvingGround&);

// ---- What others do to him

Answer Yardsticks::Harm(ProvingGround& ground) {
	// He is disarmed, so that his own weapon doesn't disturb the attacker. The rate is what he
	// loses to one attacker of each kind.
	return ForEach(Attackers, [&](const char* role) {
		ground.Disarm();
		EnemyBase& attacker = ground.Add(role, ProvingGround::Middle + Forward * 4.0f);
		// Its reach can be asked only once it is there, so it is added at 4 m and then moved to
		// where it can hit, 5 m away at most.
		attacker.object->SetPosition(ProvingGround::Middle + Forward * std::min(InReach(attacker), 5.0f));
		double start = ground.world.time.now;
		return LossRate(ground, [&, first = attacker.AtkLevel()] {
			// He is put back at each count, as a push would otherwise change the distance and with
			// it how often he is hit.
			ground.Hero().object->SetPosition(ProvingGround::Middle);
			// Hits grow as they do in the course of a run, so that no single one's rounding decides.
			constexpr double Rise = 2; // s
			// The level goes up by one every 2 s: after 7 s it is three above the first. It is
			// compared first, so that the weapons are renewed only when it changes.
			if (int level = first + int((ground.world.time.now - start) / Rise); level != attacker.AtkLevel()) {
				attacker.SetAtkLevel(level);
				for (Weapon* weapon : attacker.object->GetAllInChildren<Weapon>(true)) weapon->DelayUpdateProperty(0);
			}
			return Refill(ground.Hero());
		});
	});
}

// The share of hits that cost him nothing. He is refilled before each, so that earlier losses
// neither kill him nor count twice.
Answer Yardsticks::Evasion(ProvingGround& ground) {
	EnemyBase& attacker = ground.AddAnvil(ProvingGround::Middle + Forward * 20.0f);
	int evaded = 0;
	for (int i = 0; i < StormHits; i++) {
		Refill(ground.Hero());
		ground.Hero().TakeDamage({.attacker = &attacker, .dmg = 10});
		evaded += Refill(ground.Hero()) == 0;
	}
	return {float(evaded) / StormHits};
}

// ---- He himself

Answer Yardsticks::Health(ProvingGround& ground) { return {float(ground.Hero().MaxHp)}; }

// Half a second to get going is left out. Then the straight distance of 3 s is divided by 3, so 12
// m read as 4 m/s.
Answer Yardsticks::Pace(ProvingGround& ground) {
	return ForEach(Fighters, [&](const char* role) {
		ground.Become(role);
		ground.Push(Forward);
		ground.Play(0.5f);
		Vec3 from = ground.Hero().object->Position();
		ground.Play(3);
		return Distance(from, ground.Hero().object->Position()) / 3;
	});
}

Answer Yardsticks::HealthLeft(ProvingGround& ground) { return {float(ground.Hero().CurrentHp) / float(ground.Hero().MaxHp)}; }
Answer Yardsticks::BodyTimeLeft(ProvingGround& ground) { return {ground.Hero().LeftAttachDuration}; }

Answer Yardsticks::Reach(ProvingGround& ground) { return {ground.Hero().AttackRange}; }

// Seconds until he is out of the body again. The wait ends at 120 s, so a reading near that means
// he was still in it.
Answer Yardsticks::BodyTime(ProvingGround& ground) {
	return Futures::Of([&] {
		ground.Become("SoldierGun");
		double start = ground.world.time.now;
		ground.Hero().NeedUpdateAttachDuration = true;
		ground.AddAnvil(ProvingGround::Middle + Forward * 20.0f);
		ground.PlayUntil([&] { return !ground.Party().IsControlled(); }, 120);
		return Answer{float(ground.world.time.now - start)};
	});
}

// Waits for the dash to begin before waiting for its end, else the moment before it starts would
// pass for the end. The clock runs from the end, so the dash's own length isn't part of the wait.
Answer Yardsticks::DashWait(ProvingGround& ground) {
	return Futures::Of([&] {
		PlayerBase& slime = ground.Slime();
		slime.Dash();
		ground.PlayUntil([&] { return slime.IsDashing; }, 1);
		ground.PlayUntil([&] { return !slime.IsDashing; });
		double end = ground.world.time.now;
		ground.PlayUntil([&] { return slime.CanDash(); });
		return Answer{float(ground.world.time.now - end)};
	});
}

// How far he is from where he started, one second after the dash was asked for.
Answer Yardsticks::DashLength(ProvingGround& ground) {
	return Futures::Of([&] {
		Vec3 from = ground.Slime().object->Position();
		ground.Slime().Dash();
		ground.Play(1);
		return Answer{Distance(from, ground.Slime().object->Position())};
	});
}

// Seconds from the start of charging until the skill is ready or already goes off. A body without
// a skill reads as 0, written as 0.0 because both returns of the lambda must have the same type.
Answer Yardsticks::ChargeTime(ProvingGround& ground) {
	return ForEach(Fighters, [&](const char* role) {
		ground.Become(role);
		ReleaseSkillBase* skill = ReleaseSkillControl::Current();
		if (!skill) return 0.0;
		// A cast or cooldown that still runs would be counted as charging time, so it has to end
		// first.
		ground.PlayUntil([&] { return !skill->IsCasting && !skill->IsCooldown(); }, 30);
		double start = ground.world.time.now;
		ReleaseSkillControl::Charge();
		ground.PlayUntil([&] { return skill->IsReadyToRelease || skill->IsCasting; }, 30);
		return ground.world.time.now - start;
	});
}

// The inverse of the time, so that faster charging reads higher: 0.5 s becomes 2. The 0 of a body
// without a skill stays 0 rather than dividing by it.
Answer Yardsticks::ChargePace(ProvingGround& ground) {
	Answer paces = ChargeTime(ground);
	for (float& pace : paces) pace = pace > 0 ? 1 / pace : 0;
	return paces;
}

// A certain critical hit by the slime comes first. Only the first reading is kept, which is the
// slime's, as it leads the list of fighters.
Answer Yardsticks::ChargeTimeAfterBlow(ProvingGround& ground) {
	EnemyBase& anvil = ground.AddAnvil(ProvingGround::Middle + Forward * 20.0f);
	anvil.TakeDamage({.attacker = &ground.Slime(), .dmg = 1000, .criticalRate = 1});
	return {ChargeTime(ground).front()};
}
// He starts charging and nothing here stops it. The answer is 1 if the skill goes off within 20 s
// all the same, else 0.
Answer Yardsticks::SelfReleases(ProvingGround& ground) {
	return Futures::Of([&] {
		ReleaseSkillControl::Charge();
		return Answer{float(ground.PlayUntil([&] { return ReleaseSkillControl::Current()->IsCasting; }, 20))};
	});
}

// Counts the deadly hits up to and including the one that kills, all without time passing: 1 means
// the first was enough. It stops at 20.
Answer Yardsticks::DeadlyHits(ProvingGround& ground) {
	return Futures::Of([&] {
		EnemyBase& attacker = ground.AddAnvil(ProvingGround::Middle + Forward * 20.0f);
		int hits = 0;
		for (; ground.Slime().CurrentHp > 0 && hits < 20; hits++)
			ground.Slime().TakeDamage({.attacker = &attacker, .dmg = ProvingGround::Plenty});
		return Answer{float(hits)};
	});
}
// How often he comes back. Every death counts, and the last one, which ends the run, is taken off:
// with one rebirth he dies twice, which gives 1.
Answer Yardsticks::Lives(ProvingGround& ground) {
	return Futures::Of([&] {
		EnemyBase& attacker = ground.AddAnvil(ProvingGround::Middle + Forward * 20.0f);
		int deaths = 0;
		while (GameManager::State() != GameState::Fail && deaths < 20) {
			// A hit while he is still rising might do nothing, so he must be up and under control
			// first.
			ground.PlayUntil([&] { return !ground.Slime().IsReborning && ground.Slime().IsControl; }, 20);
			ground.Slime().TakeDamage({.attacker = &attacker, .dmg = ProvingGround::Plenty});
			// Adds 1 only if he really dies within 2 s. A hit that he survives leaves the count as
			// it is, and the loop tries again.
			deaths += ground.PlayUntil([&] { return ground.Slime().isDead || GameManager::State() == GameState::Fail; }, 2);
			ground.PlayUntil([&] { return !ground.Slime().isDead || GameManager::State() == GameState::Fail; }, 20);
		}
		return Answer{float(deaths - 1)};
	});
}

/// The share of his health that `help` gives back to who has a tenth left.
template <class Help>
static Answer HealedBy(ProvingGround& ground, Help help) {
	return Futures::Of([&] {
		PlayerBase& slime = ground.Slime();
		ground.Disarm();
		// The tenth that he is left with is also the mark that the gain is counted from: with 500
		// at most, going from 50 to 150 reads as 0.2.
		int before = slime.CurrentHp = slime.MaxHp / 10;
		help();
		ground.Play(2);
		return Answer{float(slime.CurrentHp - before) / float(slime.MaxHp)};
	});
}
// The room is marked as inactive and then activated once more, which stands for entering it.
Answer Yardsticks::RoomHeal(ProvingGround& ground) {
	return HealedBy(ground, [&] { ground.Room().levelPart->IsActive = false, ground.Room().levelPart->ActiveLevelPart(); });
}
Answer Yardsticks::ShopHeal(ProvingGround& ground) {
	return HealedBy(ground, [&] { Deeds::VisitShop(ground); });
}

// Counts how many partners can still be added until the slots are full, so those he already has
// lower the number. It stops at 20.
Answer Yardsticks::Partners(ProvingGround&) {
	int count = 0;
	for (; !TheRun().IsHostageSlimeSlotFull() && count < 20; count++)
		TheRun().OnLoadPartner(1, &WeaponDataControl::Instance()->weaponDataList[0], 1);
	return {float(count)};
}
Answer Yardsticks::CollectRange(ProvingGround&) { return {LootControl::Instance()->CollectRange()}; }

// How much of his health is missing after the smallest possible hit: with 100 at most, losing 1
// gives 0.01. A wound from before would be counted too.
Answer Yardsticks::Scratch(ProvingGround& ground) {
	EnemyBase& attacker = ground.AddAnvil(ProvingGround::Middle + Forward * 20.0f);
	return Futures::Of([&] {
		ground.Slime().TakeDamage({.attacker = &attacker, .dmg = 1});
		return Answer{1 - HealthLeft(ground).front()};
	});
}
// Goes by the button that a player would press, and answers 1 if he is out of the body within 3 s.
Answer Yardsticks::LeavesBody(ProvingGround& ground) {
	return Futures::Of([&] {
		ground.Become("SoldierGun");
		ControlPanel::Instance()->mQuitButton->Click();
		return Answer{float(ground.PlayUntil([&] { return !ground.Party().IsControlled(); }, 3))};
	});
}
/// Droppings that he eats within six seconds of the first.
static Answer Meals(ProvingGround& ground, bool walks) {
	constexpr float TimeForOne = 5; // s in the body
	return Futures::Of([&] {
		ground.Become("SoldierGun");
		// His time in the body is halved, and what is left is the mark that gains are counted
		// from.
		float before = ground.Hero().LeftAttachDuration /= 2;
		DeadShit::Place(0, {ProvingGround::Middle + Right * 4.0f}, Vec3(1));
		for (int step = 0; step < 6; step++) {
			ground.Play(1);
			// Looked for anew each second, as it may have been eaten. When he walks he is put
			// right on it; when not, only what reaches him at his place counts.
			auto* dropping = ground.world.Find<DeadShit>();
			if (walks && dropping) ground.Hero().object->SetPosition(Flat(dropping->object->Position()));
		}
		// The gain in time is turned into meals: 10 s more are two of them.
		return Answer{(ground.Hero().LeftAttachDuration - before) / TimeForOne};
	});
}
Answer Yardsticks::MealsOnTheWay(ProvingGround& ground) { return Meals(ground, true); }
Answer Yardsticks::MealsWithoutMoving(ProvingGround& ground) { return Meals(ground, false); }

// ---- Enemies

static float FreshHealth(ProvingGround& ground, const char* role) {
	SceneObject* root = ground.world.Instantiate(std::string("Prefabs/AllItem/Enemy/Enemy_") + role,
	    {ground.Room().object, Pose{ProvingGround::Middle + Forward * 20.0f}});
	// A role that can't be loaded reads as 0 instead of breaking off.
	auto* enemy = root ? root->GetInChildren<EnemyBase>() : nullptr;
	if (!enemy) return 0;
	enemy->InitSpawnEnemy(1, false); // a run's items count from then on
	return float(enemy->MaxHp);
}
Answer Yardsticks::EnemyHealth(ProvingGround& ground) {
	return ForEach(Crowd, [&](const char* role) { return FreshHealth(ground, role); });
}
Answer Yardsticks::BossHealth(ProvingGround& ground) {
	return ForEach(Bosses, [&](const char* role) { return FreshHealth(ground, role); });
}

// The walker must notice him from 22 m away, hence the wide search. After 1.5 s to get going, the
// distance of exactly one second is its pace in m/s.
Answer Yardsticks::EnemyPace(ProvingGround& ground) {
	return ForEach(Crowd, [&](const char* role) {
		ground.Disarm();
		EnemyBase& walker = ground.Add(role, ProvingGround::Middle + Forward * 22.0f);
		walker.SearchRange = 999;
		ground.Play(1.5f);
		Vec3 from = walker.object->Position();
		ground.Play(1);
		return Distance(from, walker.object->Position());
	});
}

// The number of hits that leave its health untouched. If the third is the first to hurt, the
// answer is 3 - 1 = 2. The loop ends at 20 hits, so the highest reading is 19.
Answer Yardsticks::EnemyShield(ProvingGround& ground) {
	return ForEach(Crowd, [&](const char* role) {
		EnemyBase& enemy = ground.Add(role, ProvingGround::Middle + Forward * 20.0f);
		int hits = 0;
		while (hits < 20 && enemy.CurrentHp == enemy.MaxHp) enemy.TakeDamage({.dmg = 10}), hits++;
		return hits - 1;
	});
}

// ---- Gold and shops

Answer Yardsticks::Gold(ProvingGround&) { return {float(RunGold())}; }
// Gold for each enemy killed, averaged over 40 so that chance evens out.
Answer Yardsticks::EnemyGold(ProvingGround& ground) {
	constexpr int Enemies = 40;
	return Futures::Of([&] {
		int before = RunGold();
		// Both modes' base amounts are set to the same 20, so that the reading doesn't hang on how
		// far the run has come.
		ground.Room().avgGold = PotatoStageControl::Instance()->BaseGold = 20;
		for (int i = 0; i < Enemies; i++) {
			EnemyBase& enemy = ground.Add("SoldierGun", ProvingGround::Middle + Forward * 8.0f);
			enemy.TakeDamage({.attacker = &ground.Slime(), .dmg = ProvingGround::Plenty});
			ground.Play(0.1f);
		}
		ground.Play(2);
		// What still lies about is called in, and the 3 s after it let the gold arrive before it
		// is counted.
		LootControl::Instance()->CollectAll();
		ground.Play(3);
		return Answer{float(RunGold() - before) / Enemies};
	});
}
// Reads the price of the next roll without paying it: the loop stops as soon as one costs
// something. Ten free ones in a row may end it with 0. The gold comes first, so that he doesn't
// lack the means.
Answer Yardsticks::RollPrice(ProvingGround& ground) {
	return Futures::Of([&] {
		GameData::Instance()->AddTempRes(ResType::Gold, 10'000);
		ItemShop& shop = *ItemShop::GetItemShop();
		shop.Show();
		for (int i = 0; i < 10 && shop.ShoppingGold == 0; i++) { // the first may be free
			ground.PlayUntil([] { return false; }, 0.7f);
			shop.OnReRollClick();
		}
		return Answer{float(shop.ShoppingGold)};
	});
}
// What the first card costs him in the end. The gold is counted after the gift of 10,000 and again
// after closing, so anything he gets back meanwhile lowers the reading.
Answer Yardsticks::ShopCost(ProvingGround& ground) {
	return Futures::Of([&] {
		GameData::Instance()->AddTempRes(ResType::Gold, 10'000);
		int before = RunGold();
		ItemShop& shop = *ItemShop::GetItemShop();
		shop.Show();
		ground.PlayUntil([] { return false; }, 0.7f);
		shop.Cards().front()->button->Click();
		ground.PlayUntil([] { return false; }, 0.7f);
		shop.Close();
		ground.PlayUntil([] { return false; }, 1);
		return Answer{float(before - RunGold())};
	});
}
// He has to die and be back under control before the loot is called in. The difference is negative
// when dying cost him more than he picked up.
Answer Yardsticks::GoldAfterDeath(ProvingGround& ground) {
	return Futures::Of([&] {
		int before = RunGold();
		EnemyBase& attacker = ground.AddAnvil(ProvingGround::Middle + Forward * 20.0f);
		ground.Slime().TakeDamage({.attacker = &attacker, .dmg = ProvingGround::Plenty});
		ground.PlayUntil([&] { return ground.Slime().isDead; }, 2);
		ground.PlayUntil([&] { return !ground.Slime().isDead && ground.Slime().IsControl; }, 20);
		ground.Play(2);
		LootControl::Instance()->CollectAll(), ground.Play(3);
		return Answer{float(RunGold() - before)};
	});
}
// Adds up the prices of the whole catalogue without buying, so it doesn't matter what a shop
// happens to offer. A tenth off everything reads as about a tenth less.
Answer Yardsticks::Prices(ProvingGround&) {
	float sum = 0;
	for (const ItemDataSO* item : TheRun().itemShopData.Catalogue().itemDataList) sum += float(ItemShop::PriceOf(*item));
	return {sum};
}
// The comma sets the order: first the visit to the shop, then the prices that follow from it.
Answer Yardsticks::PricesForPatience(ProvingGround& ground) {
	return Futures::Of([&] { return Deeds::VisitShop(ground), Prices(ground); });
}
Answer Yardsticks::ItemOffers(ProvingGround& ground) {
	return Futures::Of([&] {
		ItemShop::GetItemShop()->Show();
		ground.PlayUntil([] { return false; }, 1);
		return Answer{float(ItemShop::GetItemShop()->Items().size())};
	});
}

// Rolls as long as the next one is free. The count starts at -1, so the first free roll isn't
// counted: one reads as 0, three as 2, and -1 means that even the first costs something.
template <class Shop>
static Answer FreeRolls(ProvingGround& ground, Shop& (*shop)()) {
	return Futures::Of([&] {
		GameData::Instance()->AddTempRes(ResType::Gold, 10'000);
		shop().Show();
		int free = -1;
		for (; shop().ShoppingGold == 0 && free < 50; free++) {
			ground.PlayUntil([] { return false; }, 0.7f);
			shop().OnReRollClick();
		}
		return Answer{float(free)};
	});
}
Answer Yardsticks::FreeItemRolls(ProvingGround& ground) {
	return FreeRolls<ItemShop>(ground, +[]() -> ItemShop& { return *ItemShop::GetItemShop(); });
}
// Counts the extra rolls that really changed the goods. The empty list lets the loop begin, and
// the click without effect that ends it is made up for by starting at -1: two changes and a third
// click in vain read as 2.
Answer Yardsticks::ExtraItemRolls(ProvingGround& ground) {
	return Futures::Of([&] {
		ItemShop& shop = *ItemShop::GetItemShop();
		shop.Show();
		int rolls = -1;
		for (ItemShopData::Items goods; shop.Items() != goods && rolls < 20; rolls++) {
			goods = shop.Items();
			ground.PlayUntil([] { return false; }, 0.7f);
			shop.OnExtraReRollClick();
		}
		return Answer{float(rolls)};
	});
}
Answer Yardsticks::FreeRelicRolls(ProvingGround& ground) {
	return FreeRolls<RelicShop>(ground, +[]() -> RelicShop& { return *RelicShop::GetRelicShop(); });
}
// What he is paid for closing the shop without choosing anything.
Answer Yardsticks::RelicRefusal(ProvingGround& ground) {
	return Futures::Of([&] {
		int before = RunGold();
		RelicShop::GetRelicShop()->Show();
		ground.PlayUntil([] { return false; }, 1);
		RelicShop::GetRelicShop()->OnCloseClick();
		ground.PlayUntil([] { return false; }, 2);
		return Answer{float(RunGold() - before)};
	});
}

// How many levels all the cards of one shop bring together, on average. With three cards of which
// one gives a level more, the mean level is 1.33, and (1.33 - 1) * 3 = 1.
Answer Yardsticks::WeaponLevels(ProvingGround& ground) {
	constexpr int Shops = 60;
	return Futures::Of([&] {
		int levels = 0;
		size_t cards = 0;
		for (int i = 0; i < Shops; i++) {
			auto& slime = *SceneObject::As<HostageSlime>(
			    HostageBase::LoadFollowHostage(HostageBase::HostageType::normal, ProvingGround::Middle, 1));
			WeaponShop::GetWeaponShop()->ShowWeaponShop(slime);
			ground.PlayUntil([] { return false; }, 0.5f);
			cards = WeaponShop::GetWeaponShop()->Cards().size();
			// The choice goes around the cards, so that with 60 shops and up to six cards each
			// place is taken equally often.
			WeaponShop::GetWeaponShop()->Cards()[size_t(i) % cards]->button->Click();
			ground.PlayUntil([] { return false; }, 0.5f);
			levels += slime.WeaponLevel;
			// The follower leaves again, so that the next shop starts with the same party.
			ground.Party().RemoveFollowerByChange(0);
		}
		return Answer{(float(levels) / Shops - 1) * float(cards)};
	});
}

// For each kind of room, the pay of 50 draws is added up without entering any, which evens out
// chance and rounding.
Answer Yardsticks::RoomPay(ProvingGround&) {
	using enum EndlessPartType;
	static constexpr EndlessPartType Paying[] = {Diamond, Screw, Sugar, Key};
	return ForEach(Paying, [](EndlessPartType kind) {
		int sum = 0;
		for (int i = 0; i < 50; i++) sum += EndlessStageControl::Instance()->CalculateRes(kind).second;
		return sum;
	});
}

/// How much more he owns once a panel has been visited.
template <class Panel>
static Answer GiftOf(ProvingGround& ground, ResType type, Panel* (*panel)()) {
	return Futures::Of([&] {
		// Read before the panel opens, so that a gift made on opening counts as well as one made
		// on closing.
		int before = GameData::Instance()->GetResourceByType(type);
		panel()->Show();
		ground.PlayUntil([] { return false; }, 2);
		panel()->Close();
		return Answer{float(GameData::Instance()->GetResourceByType(type) - before)};
	});
}
Answer Yardsticks::SmithyGift(ProvingGround& ground) { return GiftOf(ground, ResType::Screw, &Smithy::GetSmithy); }
Answer Yardsticks::FlipShopGift(ProvingGround& ground) { return GiftOf(ground, ResType::Key, &ConsumeItemShop::GetItemShop); }

// The share of drawn tiers that are rare or better, for a given room number. At a share of 10%,
// 200,000 draws leave a standard error of about 0.07 percentage points.
static Answer RaritiesIn(int room) {
	constexpr int Rolls = 200'000;
	TheRun().PartNo = room;
	int rare = 0;
	for (int i = 0; i < Rolls; i++) rare += TheRun().itemShopData.GetItemTier() >= Tier::Rare;
	return {float(rare) / Rolls};
}
Answer Yardsticks::EarlyRarities(ProvingGround&) { return RaritiesIn(10); }
Answer Yardsticks::LateRarities(ProvingGround&) { return RaritiesIn(45); }

// ---- At home

template <GradesType tower>
Answer Yardsticks::TowerDamage(ProvingGround& ground) {
	MainSceneTowerContainer* station = nullptr;
	for (auto& one : MainEnemyContainer::Instance()->Towers())
		if (one->en_GradesType == tower) station = one;
	// A tower that isn't there or not yet unlocked does no damage, which is a reading and not a
	// failure.
	if (!station || !station->IsUnlocked()) return {0};
	ground.Play(4); // the first attackers are there
	return {float(LossRate(ground, [&] {
		// Filled up at each count, so that the tower's rate doesn't drop for want of ammunition.
		station->SetAmmo(ProvingGround::Plenty);
		double lost = 0;
		for (auto* attacker : ground.world.FindAll<MainSceneEnemy>()) {
			// Attackers keep arriving. One seen for the first time still has its own health and
			// only gets the large one; its losses count from the next time on, by which it is
			// recognised.
			if (attacker->MaxHp == ProvingGround::Plenty) lost += attacker->MaxHp - attacker->Hp;
			attacker->Hp = attacker->MaxHp = ProvingGround::Plenty;
		}
		return lost;
	}))};
}
template Answer Yardsticks::TowerDamage<GradesType::TowerA>(ProvingGround&);
template Answer Yardsticks::TowerDamage<GradesType::TowerB>(ProvingGround&);
template Answer Yardsticks::TowerDamage<GradesType::TowerC>(ProvingGround&);
template Answer Yardsticks::TowerDamage<GradesType::TowerD>(ProvingGround&);

// For one minute, each ordinary attacker is killed as soon as it is seen. Bosses and followers are
// left alone and don't count as kills. The answer is diamonds for each kill, or 0 if nobody came.
Answer Yardsticks::FrontDiamonds(ProvingGround& ground) {
	std::map<LootRes*, int> seen;
	int kills = 0;
	for (double end = ground.world.time.now + 60; ground.world.time.now < end;) {
		ground.world.Frame(1 / 60.0f);
		for (auto* attacker : ground.world.FindAll<MainSceneEnemy>())
			if (!attacker->b_Boss && !attacker->b_Follow && !attacker->IsDead())
				attacker->TakeDamage({.dmg = attacker->Hp}, GradesType::TowerB, 1), kills++;
		// The same piece is found in many frames, so it is kept once, with the highest price it
		// has had. It stays in the sum even after it is gone.
		for (auto* piece : ground.world.FindAll<LootRes>())
			if (piece->resType == ResType::Diamond) seen[piece] = std::max(seen[piece], piece->Price);
	}
	int diamonds = 0;
	for (auto& [piece, price] : seen) diamonds += price;
	return {kills ? float(diamonds) / float(kills) : 0};
}
Answer Yardsticks::FrontSugar(ProvingGround& ground) {
	auto* chest = ground.world.Find<MainSceneChestTrigger>();
	return {chest ? float(chest->Sugar) : 0};
}
// The inverse of the time that is left, so that faster hatching reads higher: 1800 left gives 2,
// and 3600 gives 1.
Answer Yardsticks::HatchSpeed(ProvingGround&) {
	constexpr int MiddlingEgg = 3;
	double left = MergeResCreateSO::Instance()->GetBornDateTime(MiddlingEgg) - DateUtils::GetDateTimeNowCheckCheat();
	return {float(3600 / left)};
}

// ---- Everything at once

namespace {
// Plays a fixed script and keeps the totals. The script passes its time through Go, which calls
// Frame, and Frame alone does the counting. A new step should do the same, or the way walked in it
// is lost.
class BusyFight {
public:
	explicit BusyFight(ProvingGround& ground) : ground_(ground) {}

	Answer Play() {
		GameData::Instance()->AddTempRes(ResType::Gold, 300);
		TheRun().OnLoadPartner(1, &WeaponDataControl::Instance()->weaponDataList[0], 1);
		// Three places around him, 3.5 m away and 120 degrees apart. They have no enemy yet: the
		// first frame puts one on each.
		for (float yaw : {0.0f, 120.0f, 240.0f}) marks_.push_back({Euler({0, yaw, 0}) * Forward * 3.5f});
		attacker_ = &ground_.Add("SoldierGun", ProvingGround::Middle + Forward * 6.0f);
		hp_ = ground_.Hero().CurrentHp;
		Deeds::VisitShop(ground_);

		Go(4);
		WakeRoom(), Go(3);
		Dash(), Go(2), Dash(), Go(2);
		Charge(), Go(2);
		Walk(2);
		LootControl::ThrowItem(LootObject::Heart, Here(), false), Go(2);
		TakeBody("SoldierGun"), Go(5);
		Dash(), Go(1), Charge(), Go(2);
		Leave(), Go(2), EatDropping(), Go(3);
		TakeBody("SuitMelee"), Go(5), Leave(), Go(1);
		if (!TheRun().SlimeWeaponDataList.empty()) { // else he has died for somebody
			auto& partner = TheRun().SlimeWeaponDataList[0];
			partner.slime->GetSmallWeapon(partner.weapon->weaponType, 2);
		}
		Go(3);
		if (TheRun().CanReborn()) ground_.Slime().CurrentHp = 1, Go(5);
		Deeds::VisitShop(ground_);
		LootControl::Instance()->CollectAll(), Go(2);
		// The eight totals are told apart only by their position, so their order is part of the
		// meaning.
		return {dealt_, taken_, healed_, float(kills_), float(RunGold()), metres_, float(ground_.Slime().MaxHp),
		    float(TheRun().GetLeftRebornCount())};
	}

private:
	// A place, given from the middle of the ground, the enemy that stands there now, and the
	// health it had when last seen.
	struct Mark {
		Vec3 place;
		Ref<EnemyBase> enemy = nullptr;
		int hp = 0;
	};
	Vec3 Here() { return ground_.Hero().object->Position(); }

	/// Each part begins with the same chance, whatever those before have used up of it.
	void Go(float seconds) {
		// The seed is the number of the part, so a step put in or left out also changes the chance
		// of all those after it.
		ground_.world.random.Seed(++part_);
		for (double end = ground_.world.time.now + double(seconds); ground_.world.time.now < end;) Frame();
	}
	void Frame() {
		constexpr int MarkHp = 2500;
		Vec3 from = Here();
		ground_.world.Frame(1 / 60.0f);
		// Being set elsewhere or changing bodies moves him far within one frame. The limit of 1 m
		// keeps such leaps from passing for a long walk.
		metres_ += std::min(Distance(Flat(from), Flat(Here())), 1.0f);
		for (Mark& mark : marks_) {
			// An enemy that is gone or inactive counts as having no health left.
			int now = mark.enemy && mark.enemy->IsActive ? mark.enemy->CurrentHp : 0;
			// Only losses count: an enemy that got healed gives 0 here, not a negative amount.
			dealt_ += float(std::max(0, mark.hp - now));
			// A kill is the step from some health to none, so the places that are still empty at
			// the start don't count as kills.
			kills_ += mark.hp > 0 && now == 0;
			mark.hp = now;
			if (now > 0) continue;
			// The next one stands in the same place at once, so he has three targets throughout.
			mark.enemy = &ground_.AddAnvil(ProvingGround::Middle + mark.place);
			mark.hp = mark.enemy->MaxHp = mark.enemy->CurrentHp = MarkHp;
		}
		PlayerBase& hero = ground_.Hero();
		(hero.CurrentHp < hp_ ? taken_ : healed_) += float(std::abs(hero.CurrentHp - hp_));
		// The rescue comes after the counting, and the new health is noted after the rescue, so it
		// doesn't pass for healing. It keeps him from dying before the script is over, though one
		// hit from above an eighth can still kill.
		if (hero.CurrentHp > 0 && hero.CurrentHp < hero.MaxHp / 8) hero.CurrentHp = hero.MaxHp;
		hp_ = hero.CurrentHp;
	}

	void WakeRoom() { ground_.Room().levelPart->IsActive = false, ground_.Room().levelPart->ActiveLevelPart(); }
	void Dash() {
		if (ground_.Hero().CanDash()) ground_.Hero().Dash();
	}
	// The same time there and back, so that he ends near where he began, and then he stands still.
	// That makes two parts, each with its own seed.
	void Walk(float seconds) { ground_.Push(Right), Go(seconds), ground_.Push(-Right), Go(seconds), ground_.Push(Vec3(0)); }
	void Charge() {
		// The charge is held for 3 s of counted play before it is let go.
		ReleaseSkillControl::Charge(), Go(3);
		ReleaseSkillControl::StopCharge();
	}
	void TakeBody(const char* role) { ground_.Become(role), Frame(); }
	// His time in the body may have run out by itself, so control is ended only if he still has
	// it. Then he is the slime in either case.
	void Leave() {
		if (ground_.Party().IsControlled()) ground_.Hero().EndControl(false, true);
		ground_.Become("");
	}
	void EatDropping() {
		DeadShit::Place(0, {Here() + Right * 1.5f}, Vec3(1)), Go(1);
		// It may have been eaten within that second; then there is nothing to step on.
		if (auto* dropping = ground_.world.Find<DeadShit>())
			ground_.Hero().object->SetPosition(Flat(dropping->object->Position()));
		Go(0.3f);
		// Back to the middle, as the targets stand around it and not around him.
		ground_.Hero().object->SetPosition(ProvingGround::Middle);
	}

	ProvingGround& ground_;
	std::vector<Mark> marks_;
	Ref<EnemyBase> attacker_;
	uint64_t part_ = 0;
	int hp_ = 0, kills_ = 0;
	float dealt_ = 0, taken_ = 0, healed_ = 0, metres_ = 0;
};
} // namespace

Answer Yardsticks::BusyMinute(ProvingGround& ground) {
	// The fight is built within the future, so that its totals and its hold on enemies belong to
	// one play alone.
	return Futures::Of([&] { return BusyFight(ground).Play(); });
}
