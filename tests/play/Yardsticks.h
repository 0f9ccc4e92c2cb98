#pragma once
#include "game/actors/PlayerBase.h"
#include "game/homebase/rules/GradesType.h"
#include "game/missions/rules/TaskManager.h"
#include "tests/play/Futures.h"
#include "tests/play/ProvingGround.h"

/// What a fight shows of what the player has. Each reading is one of a kind: of one body, one attacker, one weapon. All of them
/// are taken from the same moment, so that none spoils the next.
using Yardstick = Futures::Answer (*)(ProvingGround&);

namespace Yardsticks {
/// How often what is full of chance is fought, for its average.
extern int fights;

// --- What he does to others
/// Damage a second, by the slime and several bodies.
Futures::Answer Damage(ProvingGround& ground);
/// The same by the slime alone.
Futures::Answer SlimeDamage(ProvingGround& ground);
/// From so near that each of his shots hits.
Futures::Answer PointBlankDamage(ProvingGround& ground);
/// What the fight reckons with at this moment: his damage as a share of that without upgrades, and that of the body which he
/// swallows now beside his own; and what his weapon adds to its pace, its chance of critical hits and their damage.
Futures::Answer Attack(ProvingGround& ground);
Futures::Answer BodyAttack(ProvingGround& ground);
Futures::Answer AttackSpeed(ProvingGround& ground);
Futures::Answer CriticalRate(ProvingGround& ground);
Futures::Answer CriticalGain(ProvingGround& ground);
/// Damage a second by the weapon of that body; and of each crash when it is a vehicle's, by driving and by its weapon.
Futures::Answer DamageInBody(ProvingGround& ground, GameConstant::RoleType role);
Futures::Answer CrashInBody(ProvingGround& ground, GameConstant::RoleType role);
/// A reading of one body, as a yardstick of its own.
template <GameConstant::RoleType role, Futures::Answer (*reading)(ProvingGround&, GameConstant::RoleType)>
Futures::Answer OfBody(ProvingGround& ground) {
	return reading(ground, role);
}
/// How many of a body's hits are critical, and how much more those hurt; 0 to 1.
Futures::Answer CriticalHits(ProvingGround& ground);
Futures::Answer CriticalDamage(ProvingGround& ground);
/// Damage a second of a partner, by each weapon; and of the wing.
Futures::Answer PartnerDamage(ProvingGround& ground);
/// Damage a second to five enemies in a row, by the partners who are there; and metres that their hits push.
Futures::Answer RowDamage(ProvingGround& ground);
Futures::Answer RowPush(ProvingGround& ground);
Futures::Answer WingDamage(ProvingGround& ground);
/// The most of a healthy enemy's life that one small hit takes, as a share.
Futures::Answer LuckyPunch(ProvingGround& ground);
/// A second in the thick of a fight, in which all happens that skills answer: hits, kills, blows and near misses. Damage by the
/// slime's own weapons, and by all else; the latter also without what burns, poisons or charms, and amid fire, ice and
/// lightning.
Futures::Answer SlimeInCrowd(ProvingGround& ground);
Futures::Answer SkillDamage(ProvingGround& ground);
Futures::Answer PureSkillDamage(ProvingGround& ground);
Futures::Answer ElementDamage(ProvingGround& ground);
/// There, whatever hits enemies besides his own weapon: the size that is nearest to the one which is sought, as a share of his
/// damage.
void SeekHit(float size);
Futures::Answer HitOfSize(ProvingGround& ground);
/// And how many of that size land in a second.
Futures::Answer HitsOfSize(ProvingGround& ground);
/// Metres from the middle of a blast to who is struck farthest from it.
Futures::Answer BlastRadius(ProvingGround& ground);
/// And the gold that he spends there.
Futures::Answer SpentInCrowd(ProvingGround& ground);
/// Metres from him to whom such a hit reaches who comes closer, and to either side together; how many it strikes at once; and
/// how often its elements stick.
Futures::Answer SkillReach(ProvingGround& ground);
Futures::Answer SkillWidth(ProvingGround& ground);
Futures::Answer MostStruckAtOnce(ProvingGround& ground);
Futures::Answer Stickiness(ProvingGround& ground);
/// Enemies whom a smile wins, as a share of its victims; how many at a time; and their health beside that of others.
Futures::Answer FanChance(ProvingGround& ground);
Futures::Answer FansAtOnce(ProvingGround& ground);
Futures::Answer FanHealth(ProvingGround& ground);
/// For how long the balls of lightning stay that two friends call, and how many small ones there are at once.
Futures::Answer SummonedFor(ProvingGround& ground);
Futures::Answer SummonedAtOnce(ProvingGround& ground);
/// Beside a tower that helps him, and 5.5 m away from it: what a shot of his does. There, too: the share of his health that he
/// gets back in a second, and what a hit takes off him.
Futures::Answer DamageByPylon(ProvingGround& ground);
Futures::Answer DamageFarFromPylon(ProvingGround& ground);
Futures::Answer HealedByPylon(ProvingGround& ground);
Futures::Answer HarmByPylon(ProvingGround& ground);
/// For how long an enemy doesn't stir after lightning has struck another one.
Futures::Answer SecondsOfFright(ProvingGround& ground);
/// The share of health below which the smallest hit is an enemy's last.
Futures::Answer DiesBelow(ProvingGround& ground);
/// What a hit on him costs who dealt it, as a share of it.
Futures::Answer Reflected(ProvingGround& ground);
/// Whether a conducted shock makes a neighbour wet, and whether who dies of the plague gets up as a friend.
Futures::Answer Splashes(ProvingGround& ground);
Futures::Answer RisenDead(ProvingGround& ground);
/// How high an element stacks.
Futures::Answer ElementStacks(ProvingGround& ground);
/// What a hit does against such an enemy, or of such a kind, as a share of a plain one.
enum class Blow { AtUntouched, AtDying, AtStunned, AtNear, AtFar, AtSlowed, AtThawed, BySkill, ByCharmed, Critical, ByBox };
template <Blow blow>
Futures::Answer Strength(ProvingGround& ground);
/// What a hit of that kind does, as a share of a plain one.
template <ItemTag tag>
Futures::Answer TagDamage(ProvingGround& ground);
/// How often an element of middling strength sticks, 0 to 1.
template <ItemTag tag>
Futures::Answer TagSticks(ProvingGround& ground);

// --- What others do to him
/// Health lost a second, by several attackers.
Futures::Answer Harm(ProvingGround& ground);
/// The share of hits that cost him nothing.
Futures::Answer Evasion(ProvingGround& ground);

/// The share of small hits that he feels in that body.
Futures::Answer SmallHarmInBody(ProvingGround& ground, GameConstant::RoleType role);
/// At this moment: what his armour takes off a hit, and his chance to dodge one.
Futures::Answer Defence(ProvingGround& ground);
Futures::Answer DodgeChance(ProvingGround& ground);

/// How many hits others take for him who has a partner.
Futures::Answer HitsTakenForHim(ProvingGround& ground);
/// The share of his health that he can lose before it is he who loses it.
Futures::Answer ShieldStrength(ProvingGround& ground);

// --- He himself
Futures::Answer Health(ProvingGround& ground);
/// At this moment: a share of his health, and seconds in the body.
Futures::Answer HealthLeft(ProvingGround& ground);
Futures::Answer BodyTimeLeft(ProvingGround& ground);
/// 1 when he fights as that role.
template <GameConstant::RoleType role>
Futures::Answer IsInBody(ProvingGround& ground) {
	return {float(ground.Hero().roleType == role)};
}
/// Metres a second, as he runs, and as the fight reckons at this moment.
Futures::Answer MoveSpeed(ProvingGround& ground);
Futures::Answer Pace(ProvingGround& ground);
/// Metres that he shoots.
Futures::Answer Reach(ProvingGround& ground);
/// Seconds that he may stay in a body.
Futures::Answer BodyTime(ProvingGround& ground);
/// Seconds from the end of a dash to the next.
Futures::Answer DashWait(ProvingGround& ground);
Futures::Answer DashLength(ProvingGround& ground); // m
/// Seconds until a skill is charged; 0 when he can't charge.
Futures::Answer ChargeTime(ProvingGround& ground);
/// And charges a second.
Futures::Answer ChargePace(ProvingGround& ground);
/// Seconds for the slime after a critical hit of 1000.
Futures::Answer ChargeTimeAfterBlow(ProvingGround& ground);
/// Whether a charged skill is released without his doing.
Futures::Answer SelfReleases(ProvingGround& ground);
/// How many deadly hits it takes to kill him; and how often he comes back from death.
Futures::Answer DeadlyHits(ProvingGround& ground);
Futures::Answer Lives(ProvingGround& ground);
/// The share of his health that a new room gives back.
Futures::Answer RoomHeal(ProvingGround& ground);
Futures::Answer ShopHeal(ProvingGround& ground);
/// And what he gets back in a second without doing anything.
Futures::Answer HealedIdly(ProvingGround& ground);
/// The share of his health that the smallest hit takes.
Futures::Answer Scratch(ProvingGround& ground);
/// How often a body is another than the one he has swallowed, and how often it charges another one's skill.
Futures::Answer StrangeBodies(ProvingGround& ground);
Futures::Answer StrangeSkills(ProvingGround& ground);
/// All attributes together that a fight reckons with.
Futures::Answer AllAttributes(ProvingGround& ground);
/// 1 when he can climb out of a body.
Futures::Answer LeavesBody(ProvingGround& ground);
/// Droppings that he eats soon after one has fallen near him.
Futures::Answer MealsOnTheWay(ProvingGround& ground);
Futures::Answer MealsWithoutMoving(ProvingGround& ground);
/// Droppings that he leaves in a second.
Futures::Answer DroppingsLeft(ProvingGround& ground);
/// The partners who find a place beside him.
Futures::Answer Partners(ProvingGround& ground);
/// Metres from which loot comes flying.
Futures::Answer CollectRange(ProvingGround& ground);

// --- Enemies
Futures::Answer EnemyHealth(ProvingGround& ground);
Futures::Answer BossHealth(ProvingGround& ground);
/// Metres a second, towards him.
Futures::Answer EnemyPace(ProvingGround& ground);
/// The hits that do nothing to a fresh one.
Futures::Answer EnemyShield(ProvingGround& ground);

// --- Gold and shops
Futures::Answer Gold(ProvingGround& ground);
/// Gold that an enemy leaves, and all else that can be owned.
Futures::Answer EnemyGold(ProvingGround& ground);
/// The gold in a dropping; for a hit of his, as a share of what a kill pays; for losing all his health bit by bit; for a new
/// room.
Futures::Answer GoldInDroppings(ProvingGround& ground);
Futures::Answer GoldByHits(ProvingGround& ground);
Futures::Answer GoldForWounds(ProvingGround& ground);
Futures::Answer GoldForRoom(ProvingGround& ground);
/// What all items together cost.
Futures::Answer Prices(ProvingGround& ground);
/// The same after a visit without a purchase.
Futures::Answer PricesForPatience(ProvingGround& ground);
/// Gold for the first thing in a shop; and what he owns more after a death.
Futures::Answer ShopCost(ProvingGround& ground);
Futures::Answer GoldAfterDeath(ProvingGround& ground);
/// Gold for new goods.
Futures::Answer RollPrice(ProvingGround& ground);
Futures::Answer ItemOffers(ProvingGround& ground);
/// How often the goods change for nothing.
Futures::Answer FreeItemRolls(ProvingGround& ground);
Futures::Answer ExtraItemRolls(ProvingGround& ground);
Futures::Answer FreeRelicRolls(ProvingGround& ground);
/// All that he owns once he has picked up what lies about.
Futures::Answer PurseInFight(ProvingGround& ground);
/// Coins that an enemy of the city leaves, if any.
Futures::Answer CityCoins(ProvingGround& ground);
/// Gold for who leaves without a relic.
Futures::Answer RelicRefusal(ProvingGround& ground);
/// Above the first, of all that a partner is offered together.
Futures::Answer WeaponLevels(ProvingGround& ground);
/// What the rooms of the endless run pay, by kind.
Futures::Answer RoomPay(ProvingGround& ground);
/// Screws from the smith, and keys from the flip shop.
Futures::Answer SmithyGift(ProvingGround& ground);
Futures::Answer FlipShopGift(ProvingGround& ground);
/// The cards of the flip shop that can be read from the start.
Futures::Answer ClearCards(ProvingGround& ground);
/// What a heart or a piece of gold from a wrecked pot is worth: a share of his health, or of the room's gold.
Futures::Answer HeartsInPots(ProvingGround& ground);
Futures::Answer GoldInPots(ProvingGround& ground);
/// The share of rare and legendary goods in a run's tenth room, and in its forty-fifth.
Futures::Answer EarlyRarities(ProvingGround& ground);
Futures::Answer LateRarities(ProvingGround& ground);

// --- At home
/// Damage a second by one kind of tower.
template <GradesType tower>
Futures::Answer TowerDamage(ProvingGround& ground);
/// Diamonds for an attacker, and sugar in a boss's chest.
Futures::Answer FrontDiamonds(ProvingGround& ground);
Futures::Answer FrontSugar(ProvingGround& ground);
/// Eggs an hour in a nest.
Futures::Answer HatchSpeed(ProvingGround& ground);
/// Rounds that the robot brings to the towers in ten minutes.
Futures::Answer AmmoBrought(ProvingGround& ground);

// --- On the farm
/// Slimes from an egg.
Futures::Answer Hatchlings(ProvingGround& ground);
Futures::Answer Nests(ProvingGround& ground);
/// The level of the best one to buy.
Futures::Answer SlimeForSale(ProvingGround& ground);
/// Seconds for which a press of its button sends the sweeper out.
Futures::Answer FarmHelp(ProvingGround& ground);
/// Droppings swept up, and twins brought together, in ten minutes after a press on the device that does it.
Futures::Answer Sweeps(ProvingGround& ground);
Futures::Answer Merges(ProvingGround& ground);

// --- The way through a run
/// Whether he can take over a body that stands beside him.
Futures::Answer Swallows(ProvingGround& ground);
/// Of three.
Futures::Answer OpenDoors(ProvingGround& ground);
/// Enemies that come on top of a room's own.
Futures::Answer Reinforcements(ProvingGround& ground);
/// Zones of a run that only those meet who ask for them.
Futures::Answer StrangeZones(ProvingGround& ground);

// --- Charged skills
/// What the charged skill of this body takes off those around it.
Futures::Answer Released(ProvingGround& ground, GameConstant::RoleType role);
template <GameConstant::RoleType role>
Futures::Answer ReleasedAs(ProvingGround& ground) {
	return Released(ground, role);
}
/// The same for the third time in a row, and in the second body in a row.
Futures::Answer ReleasedAgain(ProvingGround& ground);
Futures::Answer ReleasedInNextBody(ProvingGround& ground);

// --- Packs and achievements
/// All that he owns, of every kind.
Futures::Answer Purse(ProvingGround& ground);
/// Tokens from the bosses of a run.
Futures::Answer Tokens(ProvingGround& ground);
/// What a counter gains by so many deeds of its kind, and the end of the run.
void PlanDeeds(int count);
template <TaskName counter>
Futures::Answer Counted(ProvingGround& ground);
/// How far it has come at home.
template <TaskName counter>
Futures::Answer Counter(ProvingGround&) {
	return {float(TaskManager::GetTaskData(counter))};
}

/// A busy minute, in which all happens that items wait for: bodies, dashes, charged skills, kills, deaths, hearts, droppings,
/// partners, shops, a new room. Damage dealt and taken, healing, kills, gold and metres.
Futures::Answer BusyMinute(ProvingGround& ground);
} // namespace Yardsticks
