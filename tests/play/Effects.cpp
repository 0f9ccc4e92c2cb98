/*
 * Tells by which yardstick each item effect can be read, how large the reading should be and how
 * precisely it should fit. Effects with a value to add go through the tables of MeasureOf; those
 * known only by a text or by settings go through ActOf, which works out a promise from the numbers
 * of cards, skills and prefabs. DeedFor names what has to happen before a reading makes sense. The
 * functions keep no changing state of their own between calls.
 */
#include "tests/play/Effects.h"

#include <map>
#include <regex>

#include "game/data/tables/StringTemplate.h"
#include "tests/play/Settings.h"

using Effects::Act, Effects::Measure;
using enum ItemEffectType;
using enum Ware::Unit;

// Fields left out take the defaults of Measure. NAN marks an effect that brings its own value and
// stands here only where a later field has to be given; a number in its place is the value for an
// effect that has none. A type without a row gives nullopt, which callers have to expect.
std::optional<Measure> Effects::MeasureOf(ItemEffectType type) {
	using namespace Yardsticks;
	constexpr float Exactly = Ware::Exactly, Roughly = Ware::Roughly;
	switch (type) {
		case StatMaxHp: return {{Health, Portion, 1, NAN, Exactly}};
		case StatDamageBonus: return {{Attack, Amount, 1, NAN, Exactly}};
		case EffectPossessDamageBonus: return {{BodyAttack, Amount, 1, NAN, Exactly}};
		case StatAttackSpeed:
		case EffectWeaponTypeAttackSpeedUp: return {{AttackSpeed, Amount, 1, NAN, Exactly}};
		case StatCriticRate: return {{CriticalRate, Amount, 1, NAN, Exactly}};
		case StatCriticDmg: return {{CriticalGain, Amount, 1, NAN, Exactly}};
		case StatDefense: return {{Defence, Amount, 1, NAN, Exactly}};
		case StatDodge: return {{DodgeChance, Amount, 1, NAN, Exactly}};
		case StatMoveSpeed: return {{MoveSpeed, Portion, 1, NAN, Exactly}};
		case StatDashDistance: return {{DashLength, Portion}};
		case StatCollectRange: return {{CollectRange, Portion, 1, NAN, Exactly}};
		case EffectAttachDurationRatio: return {{BodyTime, Portion}};
		case EffectRecoveryHpRatioUp: return {{RoomHeal, Portion}};
		case EffectResUp: return {{RoomPay, Portion}};
		case EffectInitCoin: return {{Gold, Amount, 1, NAN, Exactly}};
		// Discount and mark-up share one yardstick and differ only in sign: a discount of 0.2
		// should lower the reading by 0.2.
		case EffectShopDiscount: return {{Prices, Portion, -1, NAN, Exactly}};
		case EffectShopPrice: return {{Prices, Portion, 1, NAN, Exactly}};
		case EnemyAtkModifier: return {{Harm, Portion}};
		case EnemyHpModifier: return {{EnemyHealth, Portion}};
		case EnemySpeedModifier: return {{EnemyPace, Portion}};
		// The bonus for all types has no yardstick of its own and is read on fire alone.
		case StateFireDamageBonus:
		case StateAllTypeDamageBonus: return {{TagDamage<ItemTag::Fire>}};
		case StateWaterDamageBonus: return {{TagDamage<ItemTag::Water>}};
		case StateThunderDamageBonus: return {{TagDamage<ItemTag::Thunder>}};
		case StateToxinDamageBonus: return {{TagDamage<ItemTag::Toxin>}};
		case StateIceDamageBonus: return {{TagDamage<ItemTag::Ice>}};
		case StateHypnotizedDamageBonus: return {{TagDamage<ItemTag::Hypnotized>}};
		case StateMechDamageBonus: return {{TagDamage<ItemTag::Mech>}};
		case StateDotDamageBonus: return {{TagDamage<ItemTag::Dot>}};
		case StateFireTriggerRatio: return {{TagSticks<ItemTag::Fire>, Portion}};
		case StateWaterTriggerRatio: return {{TagSticks<ItemTag::Water>, Portion}};
		case StateThunderTriggerRatio: return {{TagSticks<ItemTag::Thunder>, Portion}};
		case StateToxinTriggerRatio: return {{TagSticks<ItemTag::Toxin>, Portion}};
		case StateIceTriggerRatio: return {{TagSticks<ItemTag::Ice>, Portion}};
		case StateHypnotizedTriggerRatio: return {{TagSticks<ItemTag::Hypnotized>, Portion}};
		case StateNotMoveDamageBonus: return {{Strength<Blow::AtStunned>}};
		// This effect has no value of its own, so the fourth field states what to expect: 0.3
		// more.
		case EffectNear: return {{Strength<Blow::AtNear>, Amount, 1, 0.3f}};
		case EffectFar: return {{Strength<Blow::AtFar>, Amount, 1, 0.2f}};
		case SpeedDamage: return {{Strength<Blow::AtSlowed>, Amount, 1, 0.5f}};
		case Unfreeze: return {{Strength<Blow::AtThawed>, Amount, 1, 0.5f}};
		case EffectReleaseDamageBonus: return {{Strength<Blow::BySkill>}};
		case HypnotizedDamageUp: return {{Strength<Blow::ByCharmed>}};
		case Quantum: return {{Strength<Blow::Critical>, Amount, 1, 2}};
		// The sign is a factor too: with 2, a value of 0.1 stands for 0.2.
		case BlindBox_Branch03: return {{Strength<Blow::ByBox>, Amount, 2}}; // two elements are on him
		case EffectExecute: return {{DiesBelow, Amount, 1, 0.2f}};
		case EffectReflect: return {{Reflected}};
		case StateWingDamageBonus: return {{WingDamage, Portion, 1, NAN, Roughly}}; // the wing has some of its own
		case EffectPartnerLevelUp: return {{PartnerDamage, Portion, 1, 0.5f, Roughly, true}}; // 40% and more
		case EffectNoWeapon: return {{PartnerDamage, Portion, -1, NAN, Ware::Closely, true}};
		case EffectPartnerShield:
		case ItemSkillStarLight: return {{HitsTakenForHim}};
		case EffectChargeSpeedUp: return {{ChargePace, Portion}};
		case StateChargeTime: return {{ChargeTime, Portion, -1}};
		// Here the sign turns the direction and also scales the effect's value by 1000 to fit the
		// yardstick.
		case EffectChargeTimeReduceOnce: return {{ChargeTimeAfterBlow, Portion, -1000}};
		case EffectAutoCharge: return {{SelfReleases}};
		case EffectDashShield: return {{Evasion}};
		case Stamina: return {{DeadlyHits}};
		case Insure: return {{Lives}};
		case Share: return {{Splashes}};
		case Revive: return {{RisenDead}};
		case Frighten: return {{SecondsOfFright, Amount, 1, 1.5f}};
		case DebuffMaxStackModify: return {{ElementStacks}};
		case EffectRefreshPrice: return {{RollPrice, Portion}};
		// Halving spreads each heal over two seconds: 0.02 becomes 0.01 a second.
		case EffectSecondAddHpByRatio: return {{HealedIdly, Amount, 0.5f}}; // every other second
		case EffectCoinMulti: return {{EnemyGold, Portion}};
		case EffectZeroDollar: return {{EnemyGold, Portion, -1}};
		case ItemSkillLuckyStar:
			return {{GoldByHits, Amount, 1, 0.03f, Roughly, true}}; // a tenth of them, 30% of what a kill pays
		case EffectExtraFreeRefreshCount: return {{ExtraItemRolls}};
		case EffectNoPossessFragile: return {{Scratch}};
		case EffectCantCancelPossess: return {{LeavesBody, Amount, -1}};
		case EffectTransformer: return {{StrangeBodies, Amount, 1, NAN, Roughly}}; // chance may pick the same
		case DarkTransformer: return {{StrangeSkills, Amount, 1, NAN, Roughly}};
		case Continence: return {{MealsOnTheWay, Amount, 1, NAN, Roughly}};
		case AutoShitEat: return {{MealsWithoutMoving}};
		case AutoShit: return {{DroppingsLeft, Amount, 1, 0.2f}}; // every 5 s
		case GoldShit: return {{GoldInDroppings, Amount, 1, 40}}; // 20 to 60
		default: return std::nullopt;
	}
}

// The types listed here have no row in the table by type alone, which gives nullopt for them. They
// need the item's condition to be read, or show only once it has come about. All others are passed
// on to that table.
std::optional<Measure> Effects::MeasureOf(const ItemDataSO& item, const EffectData& effect) {
	using namespace Yardsticks;
	switch (effect.effectType) {
		case EffectEnemyDamageUp: {
			// The count becomes true from one match on. The same effect type is then read on blows
			// at untouched enemies, otherwise on blows at dying ones.
			bool untouched = std::ranges::count(item.conditions, ConditionType::CalcEnemyFullHp);
			return {{untouched ? Strength<Blow::AtUntouched> : Strength<Blow::AtDying>}};
		}
		case EffectAddHpByRatio:
		case EffectLifeSteal: // by a hit as great as his health
		case Eat: return {{HealthLeft}};
		case EffectAttachDurationAdd: return {{BodyTimeLeft}};
		case EffectExtraCoin: return {{Gold, Amount, 1, NAN, Ware::Exactly}};
		default: return MeasureOf(effect.effectType);
	}
}

// Two effect types have a deed of their own whatever the item's conditions are, so they are tested
// first. For the rest only the first condition counts, and an item without conditions gets an
// empty deed.
Deeds::Deed Effects::DeedFor(const ItemDataSO& item, const EffectData& effect) {
	if (effect.effectType == EffectWeaponTypeAttackSpeedUp) return Deeds::WithPartners(3);
	if (effect.effectType == SoulSinger) return Deeds::For(ConditionType::OnPartStart, effect);
	return item.conditions.empty() ? Deeds::Deed() : Deeds::For(item.conditions[0], effect);
}

// ---- What only a text tells

static constexpr const char* Shots = "Prefabs/Weapon/Bullet/skill_bullet/";
// This is an assumption, not a setting. The promises for the executioner's lights and the
// parasite's bugs scale with it, so changing it shifts them all.
static constexpr float DeathsInCrowd = 2; // a second, around him

/// How much more a skill does when a card changes these numbers of it. Waits are worth the more the shorter they are.
static float GrowthBy(ItemEffectType type, std::initializer_list<const char*> fields) {
	// What stands before the first underscore names the skill that the card changes:
	// "Turret_Branch03" is compared with "Turret". A name without underscore would be compared
	// with itself.
	std::string card = ToText(type);
	float growth = 1;
	for (const char* field : fields) {
		// This number is a divisor, so the skill's own card must have the field and it must not be
		// 0.
		float before = Settings::OfCard(card.substr(0, card.find('_')), field);
		// A card holds the change, not the new number: 4 with 2 more gives 6 / 4 = 1.5.
		float factor = (before + Settings::OfCard(card, field)) / before;
		// A factor below 1 is taken for a shorter wait and turned over: from 3 s to 2 s is 1.5
		// times as much. So a number whose fall is a loss must not be passed here, nor one that
		// the card brings down to 0. Several fields multiply: 1.5 and 1.5 make 2.25.
		growth *= factor < 1 ? 1 / factor : factor;
	}
	// Only what is added is returned: 2.25 times as much is a growth of 1.25.
	return growth - 1;
}

/// How long what a skill sends stays, as a share of the time from one to the next; or how long after a card has changed both.
static float ShareOfTime(const std::string& skill, const std::string& card = "") {
	// A card's changes are added to the skill's own numbers; without a card those stand alone.
	auto number = [&](const char* field) {
		return Settings::OfCard(skill, field) + (card.empty() ? 0 : Settings::OfCard(card, field));
	};
	// With 4 s of life every 8 s this is 0.5. It exceeds 1 when one is sent before the last has
	// gone, so whoever needs a true share has to cap it.
	return number("lifeTime") / number("intervalTime");
}

/// How many bugs more hatch from each one that hatches, with that chance of a brood and that size of it.
static float InBrood(const std::string& chance, const std::string& size) {
	// A chance of 0.2 for a brood of 2 makes 0.4 more bugs for each one hatched.
	return Settings::OfCard(chance, "extraRatio") * Settings::OfCard(size, "extraNumber");
}

/// How much longer a fort on legs is there, with so many seconds more of life and so many less until the next.
static float MoreOfFort(float life, float wait) {
	// The wait is taken to begin when the life ends, so one round lasts as long as both together.
	float usualLife = Settings::OfCard("SuperWeapon", "lifeTime"), usualWait = Settings::OfCard("SuperWeapon", "intervalTime");
	// The share of time it is there, life / (life + wait), is written as 1 / (1 + wait / life).
	// With 10 s each it is 1/2; 10 s more of life make it 2/3, so the growth is 2 / 1.5 - 1 =
	// 0.33. Taking away the whole wait is allowed: 2 / 1 - 1 = 1.
	return (1 + usualWait / usualLife) / (1 + (usualWait + wait) / (usualLife + life)) - 1;
}

/// The shots of balls that come three at a time.
static Act ShotsOfBalls(float interval) {
	const std::string ball = std::string(Shots) + "upgrade/EnergyBall";
	// A ball shoots once per cooldown until it is recycled: 6 s at 0.5 s make 12 shots.
	float shots = Settings::In(ball, "recycleTime") / Settings::In(ball, "cooldown");
	// Balls times shots, spread over the interval, are hits a second: 3 * 12 / 9 = 4. The number
	// of balls comes from this one card, whichever card sets the interval. The last field tells
	// the size of hit to count.
	return {Yardsticks::HitsOfSize, Amount, Settings::OfCard("EnergyShield_Branch05", "energyBallCount") * shots / interval,
	    Ware::Roughly, Settings::In(ball, "MasterDmgRatio")};
}

/// "160% damage", but not "another 25% damage".
static float HitNamedBy(const ItemDataSO& item) {
	// It is static because building a regex is slow. The word "another" is caught in a group of
	// its own, so that a percentage that comes on top of something can be told from a hit.
	static const std::regex Named(R"((another )?(\d+)% (?:of their )?damage)");
	std::string text = StringTemplate::TextOf("ItemDesc:" + item.key());
	std::smatch found;
	// "160% damage" gives 1.6. Only the first match is looked at, and 0 means that the text names
	// no hit, which ActOf relies on.
	return std::regex_search(text, found, Named) && !found[1].matched ? std::stof(found[2]) / 100 : 0;
}

// Only the first effect is looked at, so the item must have one. The cases work out promises from
// settings, which keeps them in step when the game's numbers change. A type without a case goes on
// to the item's text below the switch, and then to a plain guess by kind.
Act Effects::ActOf(const ItemDataSO& item) {
	using namespace Yardsticks;
	using Settings::OfCard, Settings::OfSkill;
	constexpr Yardstick Skill = SkillDamage;
	// The size stands twice: as the promise and as the size of hit to look for.
	auto hitOf = [](float size) { return Act{HitOfSize, Whole, size, Ware::Closely, size}; };
	// Here the size only picks the hits; the promise is how many more of them there are.
	auto moreHits = [](float size, float growth) { return Act{HitsOfSize, Growth, growth, Ware::Closely, size}; };
	const ItemEffectType type = item.effects[0].effectType;
	const std::string card = ToText(type);
	// The promise is how far the listed fields change the skill, multiplied together by GrowthBy.
	auto by = [type](Yardstick yardstick, std::initializer_list<const char*> fields) {
		return Act{yardstick, Portion, GrowthBy(type, fields)};
	};
	switch (type) {
		case Arcane_Branch01: return {SlimeInCrowd, Growth, OfCard(card, "fieldDamageRatio")};
		case Arcane_Branch02: return {BlastRadius, Growth, OfCard(card, "ExplosionRadiusScale")};
		case Arcane_Branch04: return by(Skill, {"createChance"});
		case Arcane_Branch05: return {SlimeInCrowd, Growth, OfCard(card, "fieldDamageRatio")};
		case BlindBox_Branch01:
			return moreHits(Settings::In(std::string(Shots) + "upgrade/BlindBox", "normalWeaponMasterDmgRatio"),
			    GrowthBy(type, {"cardCount"}));
		case BlindBox_Branch02: return {Stickiness, Growth, OfCard(card, "debuffMulti"), Ware::Closely};
		case BlindBox_Branch05: return by(PureSkillDamage, {"intervalTime"});
		case BlindBox_Branch06: return {PureSkillDamage, Growth, OfCard(card, "skillDmgAdd")};
		// The growth is the second radius over the first: 3 over 2 gives 0.5.
		case Bubbles_Branch01:
			return {
			    SkillReach, Growth, OfSkill("Bubbles", "rotateRadiusMinMax.1") / OfSkill("Bubbles", "rotateRadiusMinMax.0") - 1};
		// No number is worked out for how many hits are added, so Something takes its place.
		case Bubbles_Branch02: return moreHits(OfCard("Bubbles", "damageRatio"), Ware::Something);
		case Bubbles_Branch03: return by(Skill, {"ballCount"});
		case Bubbles_Branch04: return by(Skill, {"rotateSpeed", "duration"});
		case Capitalism_Branch01: return hitOf(OfCard("Capitalism", "damageRatio") + OfSkill("Capitalism", "damageRatioAddMax"));
		case Capitalism_Branch02: {
			// The card's change is added to the wait, so only a negative one is a gain: 2 s with
			// -0.5 s give 2 / 1.5 - 1 = 0.33.
			float usual = OfCard("Capitalism", "intervalTime");
			return {Skill, Growth, usual / (usual + OfCard(card, "maxPreGoldIntervalTime")) - 1};
		}
		// What is free isn't spent, hence the minus: a ratio of 0.3 promises a growth of -0.3.
		case Capitalism_Branch04: return {SpentInCrowd, Growth, -OfCard(card, "freeRatio")};
		case Capitalism_Branch05: return hitOf(OfCard("Capitalism", "damageRatio") + OfCard(card, "maxPreGoldDamageRatio"));
		case EnergyShield_Branch01: return by(ShieldStrength, {"shieldHpRatio"});
		case EnergyShield_Branch02: {
			// The bonus works only for a while after each shield, so it is averaged: 0.5 for 4 s
			// in every 10 s comes to 0.2.
			float bonus = OfSkill("EnergyShield", "branch2EffectData.effectValue");
			float time = OfSkill("EnergyShield", "branch2EffectData.duration");
			return {SlimeInCrowd, Growth, bonus * time / OfCard("EnergyShield", "shieldCreateTime")};
		}
		case EnergyShield_Branch04: return by(Skill, {"shieldCreateTime"});
		case EnergyShield_Branch05: return ShotsOfBalls(OfCard("EnergyShield", "shieldCreateTime"));
		case EnergyShield_Branch06: return ShotsOfBalls(OfCard(card, "autoEnergyBallInterval"));
		case Executioner_Branch01: return by(Skill, {"laserNumber"});
		case Executioner_Branch03: {
			constexpr float Pause = 4; // s after each double one
			// After a double light none follows during the pause, and then it takes 1 / chance
			// lights on average until the next. So there is one extra light for that many: with
			// 0.5 lights a second and a chance of 0.5 it is 1 / (4 * 0.5 + 2) = 0.25.
			float lights = DeathsInCrowd * OfCard("Executioner", "createChance");
			return {Skill, Growth, 1 / (Pause * lights + 1 / OfCard(card, "multiChance"))};
		}
		case Executioner_Branch04: return by(Skill, {"createChance"});
		case Factory_Branch01: return by(Skill, {"uavCount"});
		case Factory_Branch02: return by(Skill, {"lifeTime"});
		case Factory_Branch03: return {Skill, Growth, OfCard(card, "damageRatio")};
		case Factory_Branch05: return by(Skill, {"intervalTime"});
		case FlashGhost_Branch01: return by(Skill, {"ballCount"});
		case FlashGhost_Branch02: return by(Skill, {"bulletLifeTime"});
		case FlashGhost_Branch04: return by(Skill, {"intervalTime"});
		case FlashGhost_Branch05: return by(Skill, {"damageRatio"});
		case Frost_Branch04: return by(Skill, {"intervalTime"});
		// Dividing gives the gold for a ratio of 1: 5 gold for each 0.1 make 50.
		case Insurance: return {GoldForWounds, Amount, OfCard(card, "gold") / OfCard(card, "triggerRatio"), Ware::Closely};
		// A lower triggerRatio counts as a gain here, just as a shorter wait does in GrowthBy.
		case Insurance_Branch01: return by(GoldForWounds, {"triggerRatio", "gold"});
		case Insurance_Branch02: return {GoldForRoom, Amount, OfCard(card, "newPartGold"), Ware::Exactly};
		case Insurance_Branch03: return {GoldAfterDeath, Amount, OfCard(card, "deadGold"), Ware::Closely};
		case Insurance_Branch04: return {ShopCost, Growth, -OfCard(card, "rebateRatio"), Ware::Closely};
		case LightningChain_Branch02: return {MostStruckAtOnce, Amount, OfCard(card, "maxChainCount")};
		case LightningChain_Branch04: { // it grows from link to link, where it faded
			// The card's change is added to the skill's own change per link: -0.1 and 0.3 make
			// 0.2.
			float growth = OfCard("LightningChain", "chainDamageRatio") + OfCard(card, "chainDamageRatio");
			// The first one struck has no link before it. With 5 in the chain there are 4 links,
			// so the last hit is 1 + 0.2 * 4 = 1.8 times the first.
			float links = OfCard("LightningChain", "maxChainCount") - 1;
			return hitOf(OfCard("LightningChain", "damageRatio") * (1 + growth * links));
		}
		case LightningChain_Branch05: return by(Skill, {"createChance"});
		case Meteorite_Branch01: return {BlastRadius, Growth, OfCard(card, "explosionRadiusAdd")};
		case Meteorite_Branch02: return hitOf(OfCard("Meteorite", "damageRatio") / 2);
		// This card adds to the fire of another card, so the base is read from that one and not
		// from the skill.
		case Meteorite_Branch04:
			return hitOf(OfCard("Meteorite_Branch03", "fireDamageRatio") + OfCard(card, "fireDamageRatioAdd"));
		case Meteorite_Branch05: return by(Skill, {"intervalTime"});
		case Parasite_Branch01: return {PureSkillDamage, Growth, InBrood(card, card)};
		case Parasite_Branch02: return by(PureSkillDamage, {"damageRatio"});
		// The card enlarges broods that another card has brought, so the gain is measured against
		// what hatches with that one. With a chance of 0.2, broods of 2 and one bug more it is 0.2
		// / 1.4 = 0.14. The next case does the same for the chance.
		case Parasite_Branch03:
			return {PureSkillDamage, Growth,
			    InBrood("Parasite_Branch01", card) / (1 + InBrood("Parasite_Branch01", "Parasite_Branch01"))};
		case Parasite_Branch04:
			return {PureSkillDamage, Growth,
			    InBrood(card, "Parasite_Branch01") / (1 + InBrood("Parasite_Branch01", "Parasite_Branch01"))};
		// Bugs that come by the clock are compared with those from deaths: one every 5 s is 0.2 a
		// second, against 2 a growth of 0.1.
		case Parasite_Branch05: return {PureSkillDamage, Growth, 1 / OfCard(card, "intervalTime") / DeathsInCrowd};
		case Parasite_Branch06: {
			// The bugs that already come by the clock belong to the base as well. From 5 s to 4 s
			// is 0.25 - 0.2 = 0.05 a second more, against 2.2 a growth of 0.02.
			float usual = OfCard("Parasite_Branch05", "intervalTime"), visits = 1 / usual;
			return {PureSkillDamage, Growth, (1 / (usual + OfCard(card, "intervalTime")) - visits) / (DeathsInCrowd + visits)};
		}
		case Pylon: return {DamageByPylon, Growth, OfSkill("Pylon", "baseEffectData.0.effectValue"), Ware::Closely};
		case Pylon_Branch01: return {HealedByPylon, Amount, OfCard(card, "healRatio") / OfCard(card, "healIntervalTime")};
		case Pylon_Branch03: return {HarmByPylon, Growth, -OfCard(card, "shieldRatio"), Ware::Closely};
		case Pylon_Branch04:
			// The bonus counts only for the share of time in which a pylon stands.
			return {SlimeInCrowd, Growth, OfSkill("Pylon", "upgradeEffectData.0.effectValue") * ShareOfTime("Pylon")};
		case Pylon_Branch05: return {DamageFarFromPylon, Growth, OfSkill("Pylon", "baseEffectData.0.effectValue"), Ware::Closely};
		case Pylon_Branch06: {
			// The gain is measured against a pylon that already gives its bonus for the usual
			// share. With a bonus of 0.5 and a share that goes from 0.5 to 1.2, the latter is
			// capped at 1, and 1.5 / 1.25 - 1 = 0.2. The usual share isn't capped, so it has to be
			// at most 1.
			float bonus = OfSkill("Pylon", "baseEffectData.0.effectValue"), usual = ShareOfTime("Pylon");
			return {SlimeInCrowd, Growth, (1 + bonus * std::min(1.0f, ShareOfTime("Pylon", card))) / (1 + bonus * usual) - 1};
		}
		case Smile_Branch01: {
			auto width = [&](const char* smile) { return Settings::In(std::string(Shots) + smile, "size.0"); };
			return {SkillWidth, Amount, width("bullet_smile2") - width("bullet_smile1"), Ware::Closely};
		}
		case Smile_Branch02: return by(FanChance, {"friendChanceRatio"});
		case Smile_Branch03: return {FansAtOnce, Amount, OfCard(card, "fansLimit"), Ware::Exactly};
		case Smile_Branch04: return {FanHealth, Growth, OfSkill("Smile", "superFansHpAddRatio"), Ware::Closely};
		case Smile_Branch05: return by(Skill, {"intervalTime"});
		case SuperWeapon_Branch01: return moreHits(HitNamedBy(item), Ware::Something); // the gatling's are as great
		case SuperWeapon_Branch04: {
			// A shorter cooldown means more shots, so the old one is divided by the new: 0.3 over
			// 0.2 is a growth of 0.5.
			auto cooldown = [&](const char* gun) { return Settings::In(std::string("Prefabs/Skill/") + gun, "cooldown"); };
			return {Skill, Growth, cooldown("TurretGatling") / cooldown("TurretGatlingSuper") - 1};
		}
		case SuperWeapon_Branch06: return moreHits(Settings::In("Prefabs/Skill/TurretMissile", "dmgRatio"), 2);
		case SuperWeapon_Branch08: return {Skill, Growth, MoreOfFort(OfCard(card, "lifeTime"), 0)};
		case SuperWeapon_Branch09: return {Skill, Growth, MoreOfFort(0, OfCard(card, "intervalTime"))};
		// Minus the whole usual wait leaves none, so the fort is there all the time.
		case SuperWeapon_Branch10: return {Skill, Growth, MoreOfFort(0, -OfCard("SuperWeapon", "intervalTime"))};
		case SuperWeapon_Branch11:
			return hitOf(Settings::In("Prefabs/Skill/TurretGatling", "dmgRatio") + OfCard(card, "damageRatio"));
		case Thunderbolt_Branch02: return by(Skill, {"boltNumber"});
		case Thunderbolt_Branch03: return {BlastRadius, Growth, OfCard(card, "explosionRadiusAdd")};
		case Thunderbolt_Branch04: return by(Skill, {"intervalTime"});
		case Thunderbolt_Branch05: return {SkillReach, Amount, OfCard(card, "attackRadius"), Ware::Closely};
		case Turret_Branch01:
		case Turret_Branch04: {
			Act act = by(Skill, {"lifeTime"});
			// Longer life and shorter cooldown multiply. Growth is turned into a factor and back:
			// 0.5 with a cut of 0.25 gives 1.5 / 0.75 - 1 = 1. The cut has to stay below 1.
			act.promise = (1 + act.promise) / (1 - OfCard(card, "cooldownReduce")) - 1;
			return act;
		}
		case Turret_Branch02: return {BlastRadius, Whole, 1.5f, Ware::Closely};
		case Turret_Branch03: return by(Skill, {"bulletCount"});
		case EffectSlimePierce: return {SlimeInCrowd};
		case EffectSlimeMulti: return {PointBlankDamage, Growth, 2, Ware::Closely};
		case XyzSummon:
			// The reciprocal turns a loss per second into a time: 0.05 gives 20 s.
			return {SummonedFor, Amount, 1 / Settings::In("Prefabs/AllItem/Enemy/Enemy_Lightning_Ball", "friendHPAutoDown"),
			    Ware::Closely};
		case Gyroscope: return {SummonedAtOnce, Amount, OfSkill("Gyroscope", "onceSpawnCount"), Ware::Exactly};
		case SoulSinger: return {AllAttributes};
		case HotIce: return {ElementDamage};
		// No change is expected in this reading.
		case Fresh: return {BusyMinute, Growth, Ware::Nothing};
		default: break;
	}
	if (float size = HitNamedBy(item)) return hitOf(size);
	// This relies on the order of the enum: skill types have to stand from Thunderbolt up to, but
	// not including, EnemyAtkModifier. One placed elsewhere would be read by the busy minute. The
	// promise stays at the default, Something.
	return {type >= Thunderbolt && type < EnemyAtkModifier ? Skill : BusyMinute};
}
