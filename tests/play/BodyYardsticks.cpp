// What fights reckon with for the body that he is in, and what that is worth in every one.
#include "game/actors/PlayerContainer.h"
#include "game/actors/PropHolder.h"
#include "game/enemies/EnemyBase.h"
#include "game/weapons/Weapon.h"
#include "tests/play/Measuring.h"

using namespace Measuring;
using Answer = Futures::Answer;
using GameConstant::RoleType;

float Measuring::InReach(ActorBase& actor) {
	auto prop = [&](PropType type) { return actor.GetComponent<PropHolder>()->GetPropValueF(type, 1, 0); };
	return std::lerp(prop(PropType::AttackMinRange), prop(PropType::AttackRange), 0.6f);
}

EnemyBase& Measuring::FaceAnvil(ProvingGround& ground, const char* role) {
	ground.Become(role);
	constexpr float Beside = 0.9f; // m
	EnemyBase& anvil = ground.AddAnvil(ProvingGround::Middle + Forward * std::max(Beside, InReach(ground.Hero())));
	ground.Play(1);
	return anvil;
}

// ---- Numbers of the moment

static constexpr int Much = 1'000'000; // damage, so that no rounding shows

/// His weapon keeps its numbers from one change to the next: when they aren't up to date, that is no answer.
template <class Read>
static Answer OfWeapon(ProvingGround& ground, Read read) {
	if (!ground.Hero().object->GetInChildren<Weapon>()) ground.Become("SoldierGun"); // in chapters the slime is unarmed
	Weapon& weapon = *ground.Hero().object->GetInChildren<Weapon>();
	auto numbers = [&] { return std::tuple(weapon.Damage, weapon.AttackSpeed, weapon.CriticalRate, weapon.CriticalDamage); };
	auto kept = numbers();
	weapon.StatUpdate();
	return {kept == numbers() ? float(read(weapon)) : NAN};
}
Answer Yardsticks::Attack(ProvingGround& ground) {
	return OfWeapon(ground, [&](Weapon&) { return float(ground.Party().MasterDamage(Much, 1, true)) / Much; });
}
Answer Yardsticks::BodyAttack(ProvingGround& ground) {
	ground.Become("SoldierGun");
	auto damage = [&](bool bySlime) { return float(ground.Party().MasterDamage(Much, 1, bySlime)); };
	return OfWeapon(ground, [&](Weapon&) { return damage(false) / damage(true); });
}
Answer Yardsticks::AttackSpeed(ProvingGround& ground) {
	return OfWeapon(ground, [](Weapon& weapon) { return weapon.AttackSpeed; });
}
Answer Yardsticks::CriticalRate(ProvingGround& ground) {
	return OfWeapon(ground, [](Weapon& weapon) { return weapon.CriticalRate; });
}
Answer Yardsticks::CriticalGain(ProvingGround& ground) {
	return OfWeapon(ground, [](Weapon& weapon) { return weapon.CriticalDamage; });
}
Answer Yardsticks::Defence(ProvingGround& ground) { return {ground.Hero().Defense}; }
Answer Yardsticks::DodgeChance(ProvingGround& ground) { return {ground.Hero().Dodge}; }
Answer Yardsticks::MoveSpeed(ProvingGround& ground) { return {ground.Hero().MoveSpeed}; }

// ---- What they are worth

/// As `Become` takes it.
static std::string NameOf(RoleType role) { return role == RoleType::Goobin ? "" : ToText(role); }

Answer Yardsticks::DamageInBody(ProvingGround& ground, RoleType role) {
	constexpr float SomeHits = 40; // s
	return Futures::Of([&] {
		Anvil& anvil = *SceneObject::As<Anvil>(&FaceAnvil(ground, NameOf(role).c_str()));
		if (role == RoleType::IceCar)
			anvil.object->SetPosition(ProvingGround::Middle + Euler({0, 75, 0}) * Forward * 3.0f); // aside
		auto struck = [&] { return anvil.byWeapon + anvil.byOthers - anvil.byElements; }; // without what burns on
		auto lost = [&, before = struck()]() mutable {
			Refill(anvil);
			return struck() - std::exchange(before, struck());
		};
		return Answer{float(LossRate(ground, lost, SomeHits))};
	});
}

Answer Yardsticks::CrashInBody(ProvingGround& ground, RoleType role) {
	constexpr int Crashes = 3;
	return Futures::Of([&] {
		ground.Become(NameOf(role));
		Anvil& victim = ground.AddAnvil(ProvingGround::Middle + Forward * 5.0f);
		for (int i = 0; i < Crashes; i++) {
			ground.Hero().object->SetPose({ProvingGround::Middle});
			ground.Push(Forward);
			ground.PlayUntil([&, before = victim.byOthers] { return victim.byOthers > before; }, 4); // a crash has no attacker
			ground.Push(Vec3(0));
			ground.Play(0.3f);
		}
		return Answer{float(victim.byOthers) / Crashes, float(victim.byWeapon) / Crashes};
	});
}

Answer Yardsticks::SmallHarmInBody(ProvingGround& ground, RoleType role) {
	constexpr int Hits = 100, Damage = 12; // as in a run's first rooms
	return Futures::Of([&] {
		ground.Become(NameOf(role));
		EnemyBase& attacker = ground.AddAnvil(ProvingGround::Middle + Forward * 20.0f);
		int lost = 0;
		for (int i = 0; i < Hits; i++) {
			Refill(ground.Hero());
			ground.Hero().Dodge = 0;
			ground.Hero().TakeDamage({.attacker = &attacker, .dmg = Damage});
			lost += Refill(ground.Hero());
		}
		return Answer{float(lost) / (Hits * Damage)};
	});
}
