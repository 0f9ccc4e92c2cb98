#include <cmath>
#include <map>
#include <regex>

#include "engine/ui/Widgets.h"
#include "game/actors/QuibPlayer.h"
#include "game/actors/companions/SonSlimeContainer.h"
#include "game/data/GameData.h"
#include "game/data/WeaponData.h"
#include "game/data/tables/StringTemplate.h"
#include "game/homebase/rules/BuilderDataControl.h"
#include "game/run/hud/BuffControl.h"
#include "game/run/panels/RewardShops.h"
#include "game/run/rules/CrazyStageSO.h"
#include "game/run/rules/ItemDataControl.h"
#include "game/run/rules/ModeReach.h"
#include "game/run/rules/SideCatalogues.h"
#include "game/run/widgets/OfferCard.h"
#include "game/skills/WingControl.h"
#include "game/skills/items/ItemWeapons.h"
#include "game/skills/release/ReleaseSkillControl.h"
#include "game/weapons/small/SmallWeapons.h"
#include "tests/play/Wares.h"

namespace {
using enum FightMode;
constexpr int Copies = 2; // bought of an item that adds to a number

struct EffectMeasure {
	Yardstick yardstick;
	Ware::Unit unit = Ware::Unit::Portion;
	float sign = 1;
	float value = NAN; // of an effect that has none of its own
};

/// The effects that add their value to something which a yardstick reads.
std::optional<EffectMeasure> MeasureOf(ItemEffectType type) {
	using namespace Yardsticks;
	using enum ItemEffectType;
	using enum Ware::Unit;
	switch (type) {
		case StatMaxHp: return {{Health}};
		case StatDamageBonus: return {{Damage}};
		case EffectPossessDamageBonus: return {{BodyDamage}};
		case StatAttackSpeed: return {{Damage}};
		case StatCriticRate: return {{CriticalHits, Amount}};
		case StatCriticDmg: return {{CriticalDamage, Amount}};
		case StatDefense: return {{Harm, Portion, -1}};
		case StatDodge: return {{Evasion, Amount}};
		case StatMoveSpeed: return {{Pace}};
		case StatDashDistance: return {{DashLength}};
		case StatCollectRange: return {{CollectRange}};
		case EffectAttachDurationRatio: return {{BodyTime}};
		case EffectRecoveryHpRatioUp: return {{RoomHeal}};
		case EffectResUp: return {{RoomPay}};
		case EffectInitCoin: return {{Gold, Amount}};
		case EffectShopDiscount: return {{Prices, Portion, -1}};
		case EffectShopPrice: return {{Prices}};
		case EnemyAtkModifier: return {{Harm}};
		case EnemyHpModifier: return {{EnemyHealth}};
		case EnemySpeedModifier: return {{EnemyPace}};
		case StateFireDamageBonus: return {{TagDamage<ItemTag::Fire>, Amount}};
		case StateWaterDamageBonus: return {{TagDamage<ItemTag::Water>, Amount}};
		case StateThunderDamageBonus: return {{TagDamage<ItemTag::Thunder>, Amount}};
		case StateToxinDamageBonus: return {{TagDamage<ItemTag::Toxin>, Amount}};
		case StateIceDamageBonus: return {{TagDamage<ItemTag::Ice>, Amount}};
		case StateHypnotizedDamageBonus: return {{TagDamage<ItemTag::Hypnotized>, Amount}};
		case StateMechDamageBonus: return {{TagDamage<ItemTag::Mech>, Amount}};
		case StateDotDamageBonus: return {{TagDamage<ItemTag::Dot>, Amount}};
		case StateAllTypeDamageBonus: return {{TagDamage<ItemTag::Fire>, Amount}};
		case StateNotMoveDamageBonus: return {{Strength<Blow::AtStunned>, Amount}};
		case EffectNear: return {{Strength<Blow::AtNear>, Amount, 1, 0.3f}};
		case EffectFar: return {{Strength<Blow::AtFar>, Amount, 1, 0.2f}};
		case SpeedDamage: return {{Strength<Blow::AtSlowed>, Amount, 1, 0.5f}};
		case EffectReleaseDamageBonus: return {{Strength<Blow::BySkill>, Amount}};
		case HypnotizedDamageUp: return {{Strength<Blow::ByCharmed>, Amount}};
		case StateWingDamageBonus: return {{WingDamage}};
		case EffectPartnerLevelUp: return {{PartnerDamage, Portion, 1, 0.5f}}; // 40% and more
		case EffectChargeSpeedUp: return {{ChargePace}};
		case StateChargeTime: return {{ChargeTime, Portion, -1}};
		case EffectChargeTimeReduceOnce: return {{ChargeTimeAfterBlow, Portion, -1000}};
		case EffectAutoCharge: return {{SelfReleases, Amount}};
		case EffectDashShield: return {{Evasion, Amount}};
		case Stamina: return {{DeadlyHits, Amount}};
		case Insure: return {{Lives, Amount}};
		case Unfreeze: return {{Strength<Blow::AtThawed>, Amount, 1, 0.5f}};
		case Share: return {{Splashes, Amount}};
		case Revive: return {{RisenDead, Amount}};
		case DebuffMaxStackModify: return {{ElementStacks, Amount}};
		case EffectRefreshPrice: return {{RollPrice}};
		case EffectSecondAddHpByRatio: return {{HealedInCrowd, Amount, 0.5f}}; // every other second
		case EffectCoinMulti: return {{EnemyGold}};
		case EffectZeroDollar: return {{EnemyGold, Portion, -1}};
		case EffectExtraFreeRefreshCount: return {{ExtraItemRolls, Amount}};
		case EffectNoWeapon: return {{PartnerDamage, Portion, -1}};
		case EffectNoPossessFragile: return {{Scratch, Amount}};
		case EffectCantCancelPossess: return {{LeavesBody, Amount, -1}};
		case Continence: return {{MealsOnTheWay, Amount}};
		case AutoShitEat: return {{MealsWithoutMoving, Amount}};
		case StateFireTriggerRatio: return {{TagSticks<ItemTag::Fire>}};
		case StateWaterTriggerRatio: return {{TagSticks<ItemTag::Water>}};
		case StateThunderTriggerRatio: return {{TagSticks<ItemTag::Thunder>}};
		case StateToxinTriggerRatio: return {{TagSticks<ItemTag::Toxin>}};
		case StateIceTriggerRatio: return {{TagSticks<ItemTag::Ice>}};
		case StateHypnotizedTriggerRatio: return {{TagSticks<ItemTag::Hypnotized>}};
		default: return std::nullopt;
	}
}

/// What a card does that has no value to measure, only a text. The promise is how much the reading grows over that with all
/// cards which it builds on, worked out from the texts by hand.
struct Act {
	Yardstick yardstick;
	float growth = Ware::Something;
	Ware::Unit unit = Ware::Unit::Growth;
};
Act ActOf(ItemEffectType type) {
	using namespace Yardsticks;
	using enum ItemEffectType;
	constexpr Yardstick Skill = SkillDamage;
	static const std::map<ItemEffectType, Act> acts = {{Arcane_Branch01, {SlimeInCrowd, 0.3f}}, {Arcane_Branch03, {Skill, 0.75f}},
	    {Arcane_Branch04, {Skill, 1}}, {Arcane_Branch05, {SlimeInCrowd, 0.15f}}, {BlindBox_Branch04, {ElementDamage}},
	    {BlindBox_Branch05, {PureSkillDamage, 0.5f}}, {BlindBox_Branch06, {PureSkillDamage, 0.5f}},
	    {Bubbles_Branch03, {Skill, 0.67f}}, {Bubbles_Branch04, {Skill, 1.06f}}, {Bubbles_Branch05, {Skill, 0.9f}},
	    {Capitalism_Branch02, {Skill, 1}}, {Capitalism_Branch04, {SpentInCrowd, -0.5f}}, {Capitalism_Branch05, {Skill, 0.8f}},
	    {EnergyShield_Branch01, {HarmInCrowd}}, {EnergyShield_Branch02, {SlimeInCrowd, 0.15f}},
	    {EnergyShield_Branch03, {Skill, 1.33f}}, {EnergyShield_Branch04, {Skill, 0.4f}}, {Executioner_Branch01, {Skill, 1}},
	    {Executioner_Branch02, {Skill, 0.75f}}, {Executioner_Branch03, {Skill, 0.3f}}, {Executioner_Branch04, {Skill, 0.71f}},
	    {Factory_Branch01, {Skill, 0.5f}}, {Factory_Branch02, {Skill, 0.5f}}, {Factory_Branch03, {Skill, 0.5f}},
	    {Factory_Branch05, {Skill, 0.33f}}, {FlashGhost_Branch01, {Skill, 1}}, {FlashGhost_Branch02, {Skill, 0.5f}},
	    {FlashGhost_Branch03, {Skill, 0.57f}}, {FlashGhost_Branch04, {Skill, 0.43f}}, {FlashGhost_Branch05, {Skill, 0.5f}},
	    {Frost_Branch03, {Skill, 0.75f}}, {Frost_Branch04, {Skill, 0.47f}}, {Insurance, {SpentInCrowd}},
	    {Insurance_Branch01, {SpentInCrowd, 1.14f}}, {Insurance_Branch03, {GoldAfterDeath, 300, Ware::Unit::Amount}},
	    {Insurance_Branch04, {ShopCost, -0.15f}}, {LightningChain_Branch01, {Skill, 0.5f}}, {LightningChain_Branch05, {Skill, 1}},
	    {Meteorite_Branch05, {Skill, 0.43f}}, {Parasite_Branch01, {PureSkillDamage, 0.35f}},
	    {Parasite_Branch02, {PureSkillDamage, 0.4f}}, {Parasite_Branch03, {PureSkillDamage, 0.33f}},
	    {Parasite_Branch04, {PureSkillDamage, 0.33f}}, {Parasite_Branch05, {PureSkillDamage, 0.08f}},
	    {Parasite_Branch06, {PureSkillDamage, 0.12f}}, {Pylon, {SlimeInCrowd, 0.19f}}, {Pylon_Branch01, {HealedInCrowd}},
	    {Pylon_Branch03, {HarmInCrowd}}, {Pylon_Branch04, {SlimeInCrowd, 0.19f}}, {Pylon_Branch05, {DamageByPylon, 0.3f}},
	    {Pylon_Branch06, {SlimeInCrowd, 0.08f}}, {Smile_Branch02, {Fans}}, {Smile_Branch03, {Fans}}, {Smile_Branch04, {Fans}},
	    {Smile_Branch05, {Skill, 0.6f}}, {Smile_Branch06, {Skill, 1}}, {SuperWeapon_Branch04, {Skill, 1}},
	    {SuperWeapon_Branch08, {Skill, 0.2f}}, {SuperWeapon_Branch09, {Skill, 0.22f}}, {SuperWeapon_Branch10, {Skill, 0.83f}},
	    {Thunderbolt_Branch01, {Skill, 0.67f}}, {Thunderbolt_Branch02, {Skill, 1}}, {Thunderbolt_Branch04, {Skill, 0.5f}},
	    {Thunderbolt_Branch05, {FarSkillDamage}}, {Turret_Branch03, {Skill, 0.75f}}, {EffectSlimePierce, {SlimeInCrowd}},
	    {EffectSlimeMulti, {SlimeInCrowd}}, {EffectSlimeBlast, {Skill}}, {EffectSlimeWildfire, {Skill}},
	    {EffectWeaponDilei, {ArrivalDamage}}, {EffectLifeSteal, {HealedInCrowd}}, {Frighten, {Fright}},
	    {XyzSummon, {FriendsDamage}}, {Gyroscope, {FriendsDamage}}, {IceResidue, {ElementDamage}}, {HotIce, {ElementDamage}},
	    {Hoarfrost, {ElementDamage}}, {ThunderSpear, {ElementDamage}}, {ItemSkillLuckyStar, {SpentInCrowd}},
	    {Fresh, {BusyMinute, Ware::Nothing}}};
	if (auto act = acts.find(type); act != acts.end()) return act->second;
	constexpr ItemEffectType Answers[] = {EffectLightningShield, EffectArcaneBlast, EffectFlashCounter, EffectGroundSlash,
	    EffectHolylight, EffectSlimeFort, EffectFaceHugger, EffectReflect, ItemSkillChargeShield};
	bool strikes = (type >= EffectWeaponShotgun && type <= EffectWeaponDaodan) || std::ranges::count(Answers, type) ||
	    (type >= Thunderbolt && type < EnemyAtkModifier && !ToText(type).starts_with("Insurance"));
	return {strikes ? Skill : BusyMinute};
}

// ---- What items wait for

struct Moment {
	std::function<void(ProvingGround&)> bringAbout;
	float times = 1; // that the effect counts then
};

/// Again and again from now on.
Task Keep(ConditionType condition) {
	for (;;) {
		TheRun().TriggerCondition(condition, 0);
		co_await Seconds(0.5);
	}
}
void AddPartners(ProvingGround& ground, int count, bool alike) {
	auto& weapons = WeaponDataControl::Instance()->weaponDataList;
	for (int i = 0; i < count; i++) TheRun().OnLoadPartner(1, &weapons[alike ? 0 : size_t(i)], 1);
	ground.Play(0.5f);
	for (auto* weapon : ground.world.FindAll<SmallWeaponBase>()) weapon->SetEnabled(false); // they only stand by
}

Moment MomentOf(ConditionType condition, const EffectData& effect) {
	using enum ConditionType;
	constexpr int Some = 3;
	auto slime = [](auto act) {
		return Moment{[act](ProvingGround& ground) { act(ground, ground.Slime()), ground.Play(0.1f); }};
	};
	switch (condition) {
		case None:
		case WhenFullHp:
		case WhenStand:
		case WhenNoPossess:
		case WhenStandChargeRelease:
		case CalcEnemyFullHp:
		case CalcEnemyLowHp: return {};
		case WhenLowHp: return slime([](auto&, auto& slime) { slime.CurrentHp = slime.MaxHp / 20; });
		case WhenMove: return slime([](auto& ground, auto&) { ground.Push(Forward); });
		case WhenDash: return slime([](auto&, auto& slime) { slime.Dash(); });
		case WhenPossess: return slime([](auto& ground, auto&) { ground.Become("SoldierGun"); });
		case WhenChargeRelease: return slime([](auto&, auto&) { ReleaseSkillControl::Charge(); });
		case CalcMaxWeaponChange: return {[](ProvingGround& ground) { AddPartners(ground, Some, true); }, Some};
		case CalcMechCountChange:
			return {[](ProvingGround& ground) {
				        for (int i = 0; i < Some; i++) ground.world.Create("Machine")->AddComponent<MechItem>();
				        ground.Play(0.1f);
			        },
			    Some};
		case CalcCoinChange:
			return {[gold = effect.maxStack](ProvingGround& ground) {
				        GameData::Instance()->AddTempRes(GameConstant::ResType::Gold, gold), ground.Play(0.1f);
			        },
			    float(effect.maxStack)};
		default: break;
	}
	if (effect.haveDuration) return {[=](ProvingGround& ground) { ground.world.Run(Keep(condition)), ground.Play(0.1f); }};
	int times = effect.haveMaxStack ? effect.maxStack : 1;
	return {[=, inBody = effect.effectType == ItemEffectType::EffectAttachDurationAdd](ProvingGround& ground) {
		        if (inBody) ground.Become("SoldierGun"), ground.Hero().LeftAttachDuration /= 2;
		        ground.Hero().CurrentHp = ground.Hero().MaxHp / 4; // there is something to heal
		        for (int i = 0; i < times; i++) TheRun().TriggerCondition(condition, 0), ground.Play(1 / 60.0f);
		        ground.Play(0.1f);
	        },
	    float(times)};
}

std::optional<EffectMeasure> MeasureOf(const ItemDataSO& item, const EffectData& effect) {
	using enum ItemEffectType;
	using namespace Yardsticks;
	if (effect.effectType == EffectEnemyDamageUp) {
		bool untouched = std::ranges::count(item.conditions, ConditionType::CalcEnemyFullHp);
		return {{untouched ? Strength<Blow::AtUntouched> : Strength<Blow::AtDying>, Ware::Unit::Amount}};
	}
	if (item.conditions.empty() || effect.IsBaseValue) return MeasureOf(effect.effectType);
	if (effect.effectType == StatDamageBonus || effect.effectType == StatAttackSpeed) return {{SlimeDamage}};
	switch (effect.effectType) {
		case EffectAddHpByRatio:
		case Eat: return {{HealthLeft, Ware::Unit::Amount}};
		case EffectAttachDurationAdd: return {{BodyTimeLeft, Ware::Unit::Amount}};
		case EffectExtraCoin: return {{Gold, Ware::Unit::Amount}};
		default: return MeasureOf(effect.effectType);
	}
}

// ---- Items

/// A wing that shoots, as if he had come with it.
void WearWing() {
	BuilderGameData::Instance().Unlock(BuilderItemType::MergeWing);
	GameData::Instance()->SetWingSkinNo(1);
	WingControl::LoadWing();
}
void GainNeeded(const ItemDataSO& item) {
	if (!item.PreItemCardList.empty() && item.PreItemCardList.front()->isWing) return WearWing();
	for (auto& needed : item.PreItemCardList) {
		if (!TheRun().GetItemCount(needed.Get())) GainNeeded(*needed.Get()), TheRun().AddItem(needed.Get());
		if (item.preCardCondition == ItemDataSO::PreCardCondition::Any) return;
	}
}

void AddAct(std::vector<Ware>& wares, const ItemDataSO& item, Ware ware) {
	Act act = ActOf(item.effects[0].effectType);
	ware.yardstick = act.yardstick;
	ware.unit = act.unit;
	ware.promise = [act](int) { return act.growth; };
	if (ToText(item.effects[0].effectType).starts_with("Capitalism")) {
		constexpr int Wealth = 500;
		ware.given = [given = ware.given] {
			if (given) given();
			GameData::Instance()->AddTempRes(GameConstant::ResType::Gold, Wealth);
		};
	}
	wares.push_back(std::move(ware));
}

void AddItems(std::vector<Ware>& wares, const std::vector<const ItemDataSO*>& items, const char* family) {
	for (const ItemDataSO* item : items) {
		auto buy = [item](int level) {
			for (int i = 0; i < level; i++) TheRun().AddItem(item);
		};
		std::function<void()> given;
		if (!item->PreItemCardList.empty()) given = [item] { GainNeeded(*item); };
		struct Promise {
			EffectMeasure how;
			Moment moment;
			float value;
		};
		std::map<Yardstick, Promise> promised; // what moves the same reading is promised together
		std::vector<const EffectData*> others;
		for (const EffectData& effect : item->effects) {
			auto how = MeasureOf(*item, effect);
			if (!how) {
				others.push_back(&effect);
				continue;
			}
			Moment moment = item->conditions.empty() ? Moment() : MomentOf(item->conditions[0], effect);
			Promise& promise = promised.try_emplace(how->yardstick, Promise{*how, moment, 0}).first->second;
			float value = std::isnan(how->value) ? effect.effectValue : how->value;
			promise.value += how->sign * value * (effect.IsBaseValue ? 1 : moment.times);
		}
		int copies = item->limit ? std::min(item->limit, Copies) : Copies;
		for (auto& [yardstick, promise] : promised) {
			bool isSpent = promise.moment.times > 1; // the moment used it up
			wares.push_back({family, item->key(), isSpent ? 1 : copies, buy, yardstick, promise.how.unit,
			    [value = promise.value](int) { return value; }, {Run, Stage, Waves}, given, "", promise.moment.bringAbout});
		}
		if (promised.empty())
			AddAct(wares, *item,
			    {family, item->key(), copies, buy, nullptr, Ware::Unit::Growth, {}, {Run, Stage, Waves}, given, ""});
		else
			for (const EffectData* effect : others)
				wares.push_back({.family = family,
				    .name = item->key() + " " + ToText(effect->effectType),
				    .whyNot =
				        effect->effectType == ItemEffectType::Fresh ? "only the eye notices it" : "no yardstick reads that"});
	}
}

void AddCards(std::vector<Ware>& wares) { // only the endless run has a flip shop
	for (const ConsumeItemDataSO& card : ConsumeItemDataControl::Instance()->itemDataList) {
		auto how = MeasureOf(card.effectType);
		wares.push_back({"card", card.key, 1, [&card](int) { TheRun().AddConsumeItem(&card); },
		    how ? how->yardstick : Yardsticks::BusyMinute, how ? how->unit : Ware::Unit::Amount,
		    [value = how ? card.effectValue * how->sign : Ware::Something](int) { return value; }, {Run}, {}, ""});
	}
}

/// What the text of a level says: "Damage +40%", "Fires bursts of 5", "Knocks enemies back twice as far".
float PromiseOf(const WeaponDataSO& weapon, int level, bool asksPush) {
	static const std::regex Gain(R"((?:Damage|Attack speed) \+(\d+)%)");
	std::string text = weapon.GetCurrentLevelDesc(level);
	text.erase(0, text.rfind('\n') + 1);
	if ((text.find("Knocks") != text.npos) != asksPush) return Ware::Unread;
	std::smatch found;
	return level > 1 && std::regex_search(text, found, Gain) ? std::stof(found[1]) / 100 : Ware::Something;
}
/// Armed by `arm` in a fight of those modes.
template <class Arm>
void AddWeapons(std::vector<Ware>& wares, const char* family, const std::vector<FightMode>& modes, Arm arm) {
	for (const WeaponDataSO& weapon : WeaponDataControl::Instance()->weaponDataList)
		for (bool push : {false, true}) {
			auto promise = [&weapon, push](int level) { return PromiseOf(weapon, level, push); };
			int levels = WeaponDataSO::MaxLevel;
			while (levels && std::isinf(promise(levels))) levels--;
			if (levels)
				wares.push_back({family, ToText(weapon.weaponType) + (push ? ", push" : ""), levels,
				    [&weapon, arm](int level) { arm(weapon, level); }, push ? Yardsticks::RowPush : Yardsticks::RowDamage,
				    Ware::Unit::Growth, promise, modes, {}, ""});
		}
}

// ---- What the city's and the chapters' cards and boxes give

void AddBuffs(std::vector<Ware>& wares) {
	using enum GameConstant::LootObject;
	const std::pair<GameConstant::LootObject, Yardstick> buffs[] = {{BuffDamageUp, Yardsticks::Damage},
	    {BuffSpeedUp, Yardsticks::Pace}, {BuffMaxHp, Yardsticks::Health}, {BuffShootRange, Yardsticks::Reach},
	    {BuffResUp, Yardsticks::CityCoins}};
	for (auto [buff, yardstick] : buffs)
		wares.push_back({"buff", ToText(buff), BuffControl::MaxLevel,
		    [buff = buff](int level) {
			    for (int i = 0; i < level; i++) BuffControl::AddBuff(buff);
		    },
		    yardstick, Ware::Unit::Portion,
		    [buff = buff](int level) {
			    return BuffControl::SetBuffValue(buff, level) - (level > 1 ? BuffControl::SetBuffValue(buff, level - 1) : 0);
		    },
		    {City, Outskirts, Drill}, {}, ""});
}
/// He picks it from an offer of nothing else. What he has already isn't offered.
void TakeCard(const CrazyStageSO::CardInfo& card) {
	World& world = *World::Current();
	auto usual = std::exchange(CrazyStageSO::Instance()->CardInfos, {card});
	auto& panel = *CardChoosePanel::GetCardChoosePanel();
	panel.Show(CrazyStageSO::CardType::All);
	for (int frame = 0; frame < 120; frame++)
		if (world.Frame(1 / 60.0f); frame == 60 && !panel.Cards().empty()) panel.Cards().front()->button->Click();
	CrazyStageSO::Instance()->CardInfos = usual;
}
template <GameConstant::RoleType role>
void AddBodyCard(std::vector<Ware>& wares, GameConstant::RoleType before) {
	auto take = [](GameConstant::RoleType body) {
		TakeCard({.cardType = CrazyStageSO::CardType::Actor, .roleType = body, .weight = 1});
	};
	wares.push_back({"citycard", ToText(role), 1, [take](int) { take(role); }, Yardsticks::IsInBody<role>, Ware::Unit::Amount,
	    [](int) { return 1.0f; }, {City}, [take, before] { take(before); }, ""});
}
void AddCityCards(std::vector<Ware>& wares) {
	using GameConstant::LootObject, GameConstant::RoleType;
	AddBodyCard<RoleType::SoldierGun>(wares, RoleType::ShotgunMan);
	AddBodyCard<RoleType::ShotgunMan>(wares, RoleType::SoldierGun);
	AddBodyCard<RoleType::SwordMan>(wares, RoleType::SoldierGun);
	AddBodyCard<RoleType::RPGMan>(wares, RoleType::SoldierGun);
	AddBodyCard<RoleType::FlamethrowerTrooper>(wares, RoleType::SoldierGun);
	AddBodyCard<RoleType::DoubleGunMan>(wares, RoleType::SoldierGun);
	const std::pair<LootObject, float> pay[] = {{LootObject::Coin, 1000}, {LootObject::Diamond, 500}, {LootObject::Card, 50}};
	auto fillHand = [] { // only then resources are offered
		CrazyStageSO& cards = *CrazyStageSO::Instance();
		for (auto kind : {CrazyStageSO::CardType::Weapon, CrazyStageSO::CardType::Buff})
			for (auto& card : cards.CardInfos)
				if (card.cardType == kind && cards.GetCurrentCardTypeCountByType(kind) < CrazyStageSO::MaxKinds)
					cards.AddCardToHand(card);
	};
	for (auto [what, amount] : pay)
		wares.push_back({"citycard", ToText(what), 1,
		    [what = what](int) { TakeCard({.cardType = CrazyStageSO::CardType::Res, .res = what, .weight = 1}); },
		    Yardsticks::PurseInFight, Ware::Unit::Amount, [amount = amount](int) { return amount; }, {City}, fillHand, ""});
}
} // namespace

std::vector<Ware> Wares::OfRuns() {
	std::vector<Ware> wares;
	AddItems(wares, ItemDataControl::Instance()->itemDataList, "item");
	AddItems(wares, RelicDataControl::Instance()->itemDataList, "relic");
	AddCards(wares);
	AddWeapons(wares, "weapon", {Run, Stage, Waves},
	    [](const WeaponDataSO& weapon, int level) { TheRun().OnLoadPartner(1, &weapon, level); });
	AddBuffs(wares);
	AddCityCards(wares);
	AddWeapons(wares, "companion", {Chapter, City, Outskirts, Drill}, [](const WeaponDataSO& weapon, int level) {
		for (int i = 0; i < level; i++) SonSlimeContainer::Instance()->AddWeaponOrLevelUp(weapon.weaponType);
	});
	return wares;
}

Ware Wares::OfEffect(ItemEffectType type) {
	Ware ware;
	auto how = MeasureOf(type);
	if (!how) return ware.whyNot = "no yardstick reads that yet", ware;
	ware.yardstick = how->yardstick;
	ware.unit = how->unit;
	ware.promise = [sign = how->sign](int) { return sign; };
	return ware;
}

bool Wares::IsOffered(const Ware& ware) {
	const ItemDataSO* item = TheRun().itemShopData.GetItemData(ware.name);
	if (!item) item = TheRun().RelicShopData.GetItemData(ware.name);
	return !item || ModeReach::Acts(*item);
}
