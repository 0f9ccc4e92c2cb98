#include <map>
#include <regex>

#include "game/actors/companions/SonSlimeContainer.h"
#include "game/data/WeaponData.h"
#include "game/data/tables/StringTemplate.h"
#include "game/run/hud/BuffControl.h"
#include "game/run/rules/ItemDataControl.h"
#include "game/run/rules/ModeReach.h"
#include "game/run/rules/SideCatalogues.h"
#include "tests/play/Wares.h"

namespace {
using enum FightMode;
constexpr int Copies = 3; // bought of an item that adds to a number

struct EffectMeasure {
	Yardstick yardstick;
	Ware::Unit unit = Ware::Unit::Portion;
	float sign = 1;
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
		case StateFireTriggerRatio: return {{TagSticks<ItemTag::Fire>}};
		case StateWaterTriggerRatio: return {{TagSticks<ItemTag::Water>}};
		case StateThunderTriggerRatio: return {{TagSticks<ItemTag::Thunder>}};
		case StateToxinTriggerRatio: return {{TagSticks<ItemTag::Toxin>}};
		case StateIceTriggerRatio: return {{TagSticks<ItemTag::Ice>}};
		case StateHypnotizedTriggerRatio: return {{TagSticks<ItemTag::Hypnotized>}};
		default: return std::nullopt;
	}
}

void GainNeeded(const ItemDataSO& item) {
	for (auto& needed : item.PreItemCardList)
		if (!TheRun().GetItemCount(needed.Get())) GainNeeded(*needed.Get()), TheRun().AddItem(needed.Get());
}

void AddItems(std::vector<Ware>& wares, const std::vector<const ItemDataSO*>& items, const char* family) {
	for (const ItemDataSO* item : items) {
		auto buy = [item](int level) {
			for (int i = 0; i < level; i++) TheRun().AddItem(item);
		};
		std::function<void()> given;
		if (!item->PreItemCardList.empty()) given = [item] { GainNeeded(*item); };
		std::map<Yardstick, std::pair<EffectMeasure, float>> promised; // what moves the same reading is promised together
		for (const EffectData& effect : item->effects)
			if (auto how = item->conditions.empty() || effect.IsBaseValue ? MeasureOf(effect.effectType) : std::nullopt)
				promised.try_emplace(how->yardstick, *how, 0).first->second.second += how->sign * effect.effectValue;
		int copies = item->limit ? std::min(item->limit, Copies) : Copies;
		for (auto& [yardstick, promise] : promised)
			wares.push_back({family, item->key(), copies, buy, yardstick, promise.first.unit,
			    [value = promise.second](int) { return value; }, {Run, Stage, Waves}, given, ""});
		if (promised.empty())
			wares.push_back({family, item->key(), 1, buy, Yardsticks::BusyMinute, Ware::Unit::Amount,
			    [](int) { return Ware::Something; }, {Run, Stage, Waves}, given, ""});
	}
}

void AddCards(std::vector<Ware>& wares, const ConsumeItemDataControl& cards, FightMode mode) {
	for (const ConsumeItemDataSO& card : cards.itemDataList) {
		auto how = MeasureOf(card.effectType);
		wares.push_back({"card", card.key, 1, [&card](int) { TheRun().AddConsumeItem(&card); },
		    how ? how->yardstick : Yardsticks::BusyMinute, how ? how->unit : Ware::Unit::Amount,
		    [value = how ? card.effectValue * how->sign : Ware::Something](int) { return value; }, {mode}, {}, ""});
	}
}

/// What the text of a level says: "Damage +40%", "Bursts of five", "Knocks enemies further away".
float PromiseOf(const WeaponDataSO& weapon, int level) {
	static const std::regex Gain(R"((Damage \+|Fires |again )(\d+)%)"), NoDamage("Knocks|further|longer");
	std::string text = weapon.GetItemLevelDesc(level);
	if (std::smatch found; level > 1 && std::regex_search(text, found, Gain)) return std::stof(found[2]) / 100;
	return level > 1 && std::regex_search(text, NoDamage) ? Ware::Unread : Ware::Something;
}
void AddWeapons(std::vector<Ware>& wares) {
	for (const WeaponDataSO& weapon : WeaponDataControl::Instance()->weaponDataList)
		wares.push_back({"weapon", ToText(weapon.weaponType), WeaponDataSO::MaxLevel,
		    [&weapon](int level) { TheRun().OnLoadPartner(1, &weapon, level); }, Yardsticks::RowDamage, Ware::Unit::Growth,
		    [&weapon](int level) { return PromiseOf(weapon, level); }, {Run, Stage, Waves}, {}, ""});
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
void AddCompanions(std::vector<Ware>& wares) {
	for (const WeaponDataSO& weapon : WeaponDataControl::Instance()->weaponDataList)
		wares.push_back({"companion", ToText(weapon.weaponType), WeaponDataSO::MaxLevel,
		    [&weapon](int level) {
			    for (int i = 0; i < level; i++) SonSlimeContainer::Instance()->AddWeaponOrLevelUp(weapon.weaponType);
		    },
		    Yardsticks::RowDamage, Ware::Unit::Growth, [&weapon](int level) { return PromiseOf(weapon, level); },
		    {Chapter, City, Outskirts, Drill}, {}, ""});
}
} // namespace

std::vector<Ware> Wares::OfRuns() {
	std::vector<Ware> wares;
	AddItems(wares, ItemDataControl::Instance()->itemDataList, "item");
	AddItems(wares, RelicDataControl::Instance()->itemDataList, "relic");
	AddCards(wares, *ConsumeItemDataControl::Instance(), Run);
	AddCards(wares, *PotatoConsumeItemDataControl::Instance(), Waves);
	AddWeapons(wares);
	AddBuffs(wares);
	AddCompanions(wares);
	return wares;
}

bool Wares::IsOffered(const Ware& ware) {
	if (ware.family == "card") return TheRun().IsEndless; // no other mode has a flip shop
	const ItemDataSO* item = TheRun().itemShopData.GetItemData(ware.name);
	if (!item) item = TheRun().RelicShopData.GetItemData(ware.name);
	return !item || ModeReach::Acts(*item);
}
