// What skills and items do in the thick of a fight.
#include <map>

#include "game/actors/QuibPlayer.h"
#include "game/enemies/EnemyContainer.h"
#include "game/modes/rules/PotatoStageControl.h"
#include "game/skills/debuffs/DebuffHolder.h"
#include "tests/RunGold.h"
#include "tests/play/Deeds.h"
#include "tests/play/Measuring.h"

using namespace Measuring;
using Answer = Futures::Answer;

namespace {
/// All that skills answer, each thing in its turn: he shoots, every second somebody dies, and something flies at him.
class Melee {
public:
	struct Tally {
		double byWeapon = 0, byOthers = 0, bySkills = 0; // damage a second; the last is that of the others without status effects
		double spent = 0; // gold a second
		double blast = 0; // m from its middle to whom it struck farthest from there
		double atOnce = 0; // struck by others within half a second
		double sticking = 0; // chance of their elements to stick
	};
	enum Kind { Plain, Elements, Row };

	explicit Melee(ProvingGround& ground, Kind kind) : ground_(ground), kind_(kind) {
		TheRun().AddTempEffectData({.effectType = ItemEffectType::StatCriticRate, .effectValue = 0.3f});
		ground.Room().avgGold = PotatoStageControl::Instance()->BaseGold = 0;
		for (int i = 0; i < 10 && kind != Row;
		    i++) { // pairs all about, one behind the other: whatever reaches further finds more of them
			float away = 2.2f + 0.8f * float(i), gap = i % 2 ? 1.7f : 2.1f;
			Quat way = Euler({0, 137.5f * float(i), 0});
			for (Vec3 place : {way * Forward * away, way * Forward * (away + gap)}) places_.push_back(place);
		}
		constexpr float Step = 0.3f; // m, so narrow that a reach can be told by it
		for (int i = 0; i < 48 && kind == Row; i++) places_.push_back(Forward * (1.5f + Step * float(i)));
		for (Vec3 place : places_) crowd_.push_back(&Stand(place));
	}

	Tally Fight() {
		int gold = RunGold();
		for (int second = 0; second < Seconds; second++) FightOn(second);
		for (Anvil* anvil : crowd_) Count(*anvil);
		tally_.spent = gold - RunGold();
		for (double* sum : {&tally_.byWeapon, &tally_.byOthers, &tally_.bySkills, &tally_.spent}) *sum /= Seconds;
		return tally_;
	}

	/// Until a hit of that size has landed which isn't one of his own weapon: a share of his damage. The nearest when there is
	/// none.
	float FindHit(float size) {
		float nearest = 0;
		auto isFound = [&] {
			for (Anvil* anvil : crowd_)
				for (auto [hit, count] : anvil->foreignHits)
					if (std::abs(hit - size) < std::abs(nearest - size)) nearest = hit;
			return std::abs(nearest - size) < 0.01f * size;
		};
		for (int second = 0; second < Seconds && !isFound(); second++) FightOn(second);
		if (!isFound()) ground_.Become("SuitMelee"), isFound(), Deeds::UseChargedSkill(ground_), ground_.Play(2), isFound();
		return nearest;
	}
	/// How many of that size land in a second.
	float CountHits(float size) {
		Fight();
		float sum = 0;
		for (auto [hit, count] : hits_) sum += std::abs(hit - size) < 0.02f * size ? float(count) : 0;
		return sum / Seconds;
	}

private:
	static constexpr int Seconds = 90;

	void FightOn(int second) {
		PlayerBase& slime = ground_.Slime();
		if (second == 0) slime.CurrentHp = slime.MaxHp / 2;
		if (second % 3) {
			slime.TakeDamage({.attacker = crowd_[0], .dmg = slime.MaxHp / 15});
		} else {
			float usual = std::exchange(slime.Dodge, 1.0f);
			slime.TakeDamage({.attacker = crowd_[0], .dmg = 1});
			slime.Dodge = usual;
		}
		if (kind_ == Elements) Wet(size_t(second));
		for (int half : {0, 1}) {
			Replace(size_t(2 * second + half) % crowd_.size());
			std::vector<double> before;
			for (Anvil* anvil : crowd_) before.push_back(anvil->byOthers);
			for (double end = ground_.world.time.now + 0.5; ground_.world.time.now < end;)
				KeepHimHalfWell(), ground_.world.Frame(1 / 60.0f);
			int struck = 0;
			for (size_t i = 0; i < crowd_.size(); i++) struck += crowd_[i]->byOthers > before[i];
			tally_.atOnce = std::max(tally_.atOnce, double(struck));
		}
	}
	Anvil& Stand(Vec3 place) {
		constexpr int OrdinaryHealth = 2000; // some effects take a share of it
		Anvil& anvil = ground_.AddAnvil(ProvingGround::Middle + place);
		anvil.MaxHp = OrdinaryHealth;
		anvil.CurrentHp = ProvingGround::Plenty;
		return anvil;
	}
	void Count(const Anvil& anvil) {
		tally_.byWeapon += anvil.byWeapon, tally_.byOthers += anvil.byOthers;
		tally_.bySkills += anvil.byOthers - anvil.byElements;
		tally_.blast = std::max(tally_.blast, double(anvil.farFromBlast));
		if (anvil.elements) tally_.sticking = anvil.stickiness / anvil.elements;
		for (auto [hit, count] : anvil.foreignHits) hits_[hit] += count;
	}
	void Replace(size_t no) {
		Count(*crowd_[no]);
		crowd_[no]->CurrentHp = 1;
		crowd_[no]->TakeDamage({.attacker = &ground_.Slime(), .dmg = 1});
		crowd_[no] = &Stand(places_[no]);
	}
	/// Freezes one, thaws another with fire, sends shocks through a third, and leaves a fourth wet and poisoned.
	void Wet(size_t second) {
		auto next = [&](size_t ahead) -> Anvil& { return *crowd_[(second + ahead) % crowd_.size()]; };
		next(12).debuffHolder->AddDebuff(DebuffType::Ice, 9);
		for (DebuffType element : {DebuffType::Ice, DebuffType::Fire}) next(4).debuffHolder->AddDebuff(element, 9);
		for (int i = 0; i < 4; i++) next(8).TakeDamage({.dmg = 1, .damageType = DamageType::ChainConduct});
		for (DebuffType element : {DebuffType::Water, DebuffType::Toxin}) next(14).debuffHolder->AddDebuff(element, 9);
	}
	void KeepHimHalfWell() { ground_.Slime().CurrentHp = ground_.Slime().MaxHp / 2; }

	ProvingGround& ground_;
	Kind kind_;
	std::vector<Vec3> places_;
	std::vector<Anvil*> crowd_;
	std::map<float, int> hits_; // of all who are gone
	Tally tally_;
};

Answer InMelee(ProvingGround& ground, double Melee::Tally::* part, Melee::Kind kind = Melee::Plain) {
	return {OverFights(ground, [&] { return Melee(ground, kind).Fight().*part; })};
}

float soughtHit = 0;
} // namespace

void Yardsticks::SeekHit(float size) { soughtHit = size; }
/// What doesn't gain from the player's damage as he does falls far behind, and no rounding blurs a size.
static void BeMighty() { TheRun().AddTempEffectData({.effectType = ItemEffectType::StatDamageBonus, .effectValue = 20}); }
Answer Yardsticks::HitOfSize(ProvingGround& ground) {
	return Futures::Of([&] { return BeMighty(), Answer{Melee(ground, Melee::Elements).FindHit(soughtHit)}; });
}
Answer Yardsticks::HitsOfSize(ProvingGround& ground) {
	return {OverFights(ground, [&] { return BeMighty(), Melee(ground, Melee::Plain).CountHits(soughtHit); })};
}

Answer Yardsticks::SlimeInCrowd(ProvingGround& ground) { return InMelee(ground, &Melee::Tally::byWeapon); }
Answer Yardsticks::SkillDamage(ProvingGround& ground) { return InMelee(ground, &Melee::Tally::byOthers); }
Answer Yardsticks::PureSkillDamage(ProvingGround& ground) { return InMelee(ground, &Melee::Tally::bySkills); }
Answer Yardsticks::ElementDamage(ProvingGround& ground) { return InMelee(ground, &Melee::Tally::byOthers, Melee::Elements); }
Answer Yardsticks::SpentInCrowd(ProvingGround& ground) { return InMelee(ground, &Melee::Tally::spent); }
Answer Yardsticks::BlastRadius(ProvingGround& ground) { return InMelee(ground, &Melee::Tally::blast, Melee::Row); }
Answer Yardsticks::MostStruckAtOnce(ProvingGround& ground) { return InMelee(ground, &Melee::Tally::atOnce); }
Answer Yardsticks::Stickiness(ProvingGround& ground) { return InMelee(ground, &Melee::Tally::sticking); }
