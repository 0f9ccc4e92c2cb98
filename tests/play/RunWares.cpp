/*
 * Lists what a run can give as wares: how to buy each at a level, the yardstick that reads its
 * effect, and the change it promises there. `OfRuns` collects them from the game's data tables;
 * `OfItem` sorts an item's effects by yardstick and falls back to watching the item act. Nothing
 * is bought while listing: buying and preparing are closures that run later, against the fight
 * then going on. Many refer to table entries, so the tables must outlive the wares.
 */
#include <cmath>
#include <map>
#include <regex>

#include "engine/ui/Widgets.h"
#include "game/actors/QuibPlayer.h"
#include "game/actors/companions/SonSlimeContainer.h"
#include "game/actors/rules/RoleTypeSO.h"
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
#include "game/skills/rules/GeneDataControl.h"
#include "game/weapons/Weapon.h"
#include "game/weapons/arms/Ramming.h"
#include "game/weapons/small/SmallWeapons.h"
#include "tests/play/Effects.h"

namespace {
using enum FightMode;
constexpr int Copies = 2; // bought of an item that adds to a number

// ---- Items

/// A wing that shoots, as if he had come with it.
void WearWing() {
	BuilderGameData::Instance().Unlock(BuilderItemType::MergeWing);
	GameData::Instance()->SetWingSkinNo(1);
	WingControl::LoadWing();
}
// Gives what an item asks for, but not the item itself, deepest needs first: if it needs A and A
// needs B, B comes before A. What he has is skipped. With `Any` only the first entry counts. The
// needs must not form a circle, or the recursion has no end.
void GainNeeded(const ItemDataSO& item) {
	if (!item.PreItemCardList.empty() && item.PreItemCardList.front()->isWing) return WearWing();
	for (auto& needed : item.PreItemCardList) {
		if (!TheRun().GetItemCount(needed.Get())) GainNeeded(*needed.Get()), TheRun().AddItem(needed.Get());
		if (item.preCardCondition == ItemDataSO::PreCardCondition::Any) return;
	}
}

// For an item of which no single effect has a measure. Moment and gold go by the first effect, so
// the item must have one.
void AddAct(std::vector<Ware>& wares, const ItemDataSO& item, Ware ware) {
	constexpr int Wealth = 500; // gold, for what shoots or counts it
	Effects::Act act = Effects::ActOf(item);
	ware.yardstick = act.yardstick;
	ware.unit = act.unit;
	ware.precision = act.precision;
	bool isSum = act.unit == Ware::Unit::Whole;
	// With whole numbers copies add up: a promise of 3 is 6 at level 2. Other units promise the
	// same at each level.
	ware.promise = [act, isSum](int level) { return isSum ? float(level) * act.promise : act.promise; };
	// The capture copies the old `buy` before the assignment replaces it. The hit to look for
	// grows with the copies: 10 becomes 20 at level 2.
	ware.buy = [buy = ware.buy, act](int level) { Yardsticks::SeekHit(float(level) * act.hit), buy(level); };
	ware.moment = Effects::DeedFor(item, item.effects[0]).act;
	ware.takesLong = true;
	bool takesGold = ToText(item.effects[0].effectType).starts_with("Capitalism");
	if (ware.given || takesGold || act.hit)
		ware.given = [given = ware.given, takesGold, hit = act.hit] {
			if (given) given();
			if (takesGold)
				GameData::Instance()->AddTempRes(GameConstant::ResType::Gold, Wealth), TheRun().capitalismUseGold = Wealth;
			Yardsticks::SeekHit(hit);
		};
	wares.push_back(std::move(ware));
}

void AddItems(std::vector<Ware>& wares, const std::vector<const ItemDataSO*>& items, const char* family) {
	for (const ItemDataSO* item : items)
		for (Ware& ware : Wares::OfItem(*item, family)) wares.push_back(std::move(ware));
}

/// What raises the player's damage, his pace and his armour, in that body. Some only drive into their victims.
template <GameConstant::RoleType role>
void AddBody(std::vector<Ware>& wares, bool strikes, bool crashes) {
	auto add = [&](const char* what, ItemEffectType effect, float value, Yardstick yardstick, Ware::Unit unit, float promise) {
		wares.push_back({.family = "body",
		    .name = ToText(role) + " " + what,
		    .buy = [=](int) { TheRun().AddTempEffectData({.effectType = effect, .effectValue = value}); },
		    .yardstick = yardstick,
		    .unit = unit,
		    .promise = [promise](int) { return promise; },
		    .modes = {Run},
		    .precision = Ware::Closely});
	};
	using enum ItemEffectType;
	using enum Ware::Unit;
	if (strikes) {
		add("damage", StatDamageBonus, 2, Yardsticks::OfBody<role, Yardsticks::DamageInBody>, Portion, 2);
		add("pace", StatAttackSpeed, 1, Yardsticks::OfBody<role, Yardsticks::DamageInBody>, Portion, 1);
		// Belongs to the pace just added, so no other ware may be added in between.
		wares.back().precision = 0.5f; // some miss
	}
	if (crashes) add("crash", StatDamageBonus, 2, Yardsticks::OfBody<role, Yardsticks::CrashInBody>, Portion, 2);
	// The yardstick reads harm, so 0.06 more defence promises 0.06 less.
	add("armour", StatDefense, 0.06f, Yardsticks::OfBody<role, Yardsticks::SmallHarmInBody>, Amount, -0.06f);
}
// The yardsticks are templates over the body, so each role has to be a constant; the fold at the
// end calls `add` for the numbers from 0 up to, but not including, the length of the sequence.
template <size_t... no>
void AddBodies(std::vector<Ware>& wares, std::index_sequence<no...>) {
	auto add = [&]<GameConstant::RoleType role>() {
		if (role == GameConstant::RoleType::Goobin) return AddBody<role>(wares, true, false); // the slime itself
		if (!RoleTypeSO::Instance()->CanPossess(role) || ToText(role).starts_with("Race")) return;
		const SceneObject& body = *CurrentAssets().Load<Template>(PlayerBase::BodyPath(ToText(role)))->Original();
		auto* weapon = body.GetInChildren<Weapon>(true);
		auto* ram = weapon ? SceneObject::As<RammingWeapon>(weapon) : nullptr;
		// A body strikes if it has a weapon, unless that is a ram that doesn't hurt continuously.
		// Crashing is asked separately, so a body may get both, one or neither.
		AddBody<role>(wares, weapon && (!ram || ram->isContinueHurt), body.GetInChildren<SmashAble>(true));
	};
	(add.template operator()<GameConstant::RoleType(no)>(), ...);
}

void AddCards(std::vector<Ware>& wares) { // only the endless run has a flip shop
	for (const ConsumeItemDataSO& card : ConsumeItemDataControl::Instance()->itemDataList) {
		auto how = Effects::MeasureOf(card.effectType);
		// A card that has no measure is read over a busy minute and promises just something.
		wares.push_back({"card", card.key, 1, [&card](int) { TheRun().AddConsumeItem(&card); },
		    how ? how->yardstick : Yardsticks::BusyMinute, how ? how->unit : Ware::Unit::Amount,
		    [value = how ? card.effectValue * how->sign : Ware::Something](int) { return value; }, {Run}, {}, ""});
	}
}

/// What the text of a level says: "Damage +40%", "Fires bursts of 5", "Knocks enemies back twice as far".
float PromiseOf(const WeaponDataSO& weapon, int level, bool asksPush) {
	static const std::regex Gain(R"((?:Damage|Attack speed) \+(\d+)%)");
	std::string text = weapon.GetCurrentLevelDesc(level);
	// Keeps the last line. Without a line break `rfind` gives `npos`, which plus 1 is 0, and
	// nothing is erased.
	text.erase(0, text.rfind('\n') + 1);
	// A line that knocks back belongs to the push ware, any other to the damage ware; the ware it
	// doesn't belong to gets `Unread`.
	if ((text.find("Knocks") != text.npos) != asksPush) return Ware::Unread;
	std::smatch found;
	// "Damage +40%" gives 0.4 from level 2 on. At level 1, or without such a percentage, the
	// promise is just something.
	return level > 1 && std::regex_search(text, found, Gain) ? std::stof(found[1]) / 100 : Ware::Something;
}
/// Armed by `arm` in a fight of those modes.
template <class Arm>
void AddWeapons(std::vector<Ware>& wares, const char* family, const std::vector<FightMode>& modes, Arm arm) {
	for (const WeaponDataSO& weapon : WeaponDataControl::Instance()->weaponDataList)
		for (bool push : {false, true}) {
			auto promise = [&weapon, push](int level) { return PromiseOf(weapon, level, push); };
			// Cuts off the levels at the top that say nothing for this ware, which relies on
			// `Unread` being infinite. If of 5 levels only the third knocks, the push ware has 3
			// levels and the damage ware 5; with none left there is no ware.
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
			    // What this level adds to the one before: with 0.1 at level 1 and 0.25 at level 2,
			    // level 2 promises 0.15.
			    return BuffControl::SetBuffValue(buff, level) - (level > 1 ? BuffControl::SetBuffValue(buff, level - 1) : 0);
		    },
		    {City, Outskirts, Drill}, {}, ""});
}
/// He picks it from an offer of nothing else. What he has already isn't offered.
void TakeCard(const CrazyStageSO::CardInfo& card) {
	World& world = *World::Current();
	// The usual cards are put away for this offer and must come back at the end, or later offers
	// would hold only this one.
	auto usual = std::exchange(CrazyStageSO::Instance()->CardInfos, {card});
	auto& panel = *CardChoosePanel::GetCardChoosePanel();
	panel.Show(CrazyStageSO::CardType::All);
	// Two seconds: one for the panel to open, then the click, and another for the card to work.
	// When nothing is offered, nothing is clicked.
	for (int frame = 0; frame < 120; frame++)
		if (world.Frame(1 / 60.0f); frame == 60 && !panel.Cards().empty()) panel.Cards().front()->button->Click();
	CrazyStageSO::Instance()->CardInfos = usual;
}
// `before` must be another body than `role`: he is put into it first, else the card wouldn't be
// offered.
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
	AddBodies(wares, std::make_index_sequence<size_t(GameConstant::RoleType::Gorvash)>());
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

std::vector<Ware> Wares::OfItem(const ItemDataSO& item, const char* family) {
	Ware ware{.family = family, .name = item.key(), .modes = {Run, Stage, Waves}};
	// No limit is written as 0: limits of 0, 1 and 5 give 2, 1 and 2 copies.
	ware.levels = item.limit ? std::min(item.limit, Copies) : Copies;
	ware.buy = [&item](int level) {
		for (int i = 0; i < level; i++) TheRun().AddItem(&item);
	};
	if (!item.PreItemCardList.empty()) ware.given = [&item] { GainNeeded(item); };
	if (item.isWing) ware.given = &WearWing;
	std::map<Yardstick, Ware> measured; // what moves the same reading is promised together
	for (const EffectData& effect : item.effects) {
		auto how = Effects::MeasureOf(item, effect);
		if (!how) continue;
		Deeds::Deed deed = Effects::DeedFor(item, effect);
		// A measure without a value of its own holds not-a-number, and then the effect's value
		// counts.
		float value = how->sign * (std::isnan(how->value) ? effect.effectValue : how->value);
		// A moment that comes 3 times turns 0.1 into 0.3.
		if (!effect.IsBaseValue) value *= deed.times;
		auto [same, isFirst] = measured.try_emplace(how->yardstick, ware);
		Ware& one = same->second;
		// The old promise is read before it is replaced below: 0.2 and then 0.1 on the same
		// yardstick promise 0.3. Unit, precision and moment are those of the last effect.
		if (!isFirst) value += one.promise(1);
		one.yardstick = how->yardstick;
		one.unit = how->unit;
		one.precision = how->precision;
		one.takesLong = how->takesLong;
		one.promise = [value](int) { return value; };
		one.moment = deed.act;
		if (deed.times > 1) one.levels = 1; // the moment used it up
	}
	std::vector<Ware> wares;
	for (auto& [yardstick, one] : measured) wares.push_back(std::move(one));
	if (measured.empty()) AddAct(wares, item, std::move(ware));
	return wares;
}

bool Wares::EnterShopping(ProvingGround& ground, FightMode mode) {
	// Done before the fight is entered, so that it begins with these genes.
	for (GeneType gene : {GeneType::UnlockRelease, GeneType::HpRecover, GeneType::Reborn})
		GeneGameData::Instance().UpgradeGene(gene);
	return ground.Enter(mode);
}

Ware Wares::OfEffect(ItemEffectType type) {
	Ware ware;
	auto how = Effects::MeasureOf(type);
	if (!how) return ware.whyNot = "no yardstick reads that yet", ware;
	ware.yardstick = how->yardstick;
	ware.unit = how->unit;
	ware.precision = how->precision;
	ware.takesLong = how->takesLong;
	// There is no item to take a value from, so it promises the sign alone, and `buy` stays unset.
	ware.promise = [sign = how->sign](int) { return sign; };
	return ware;
}

// A name found in neither shop is no item and counts as offered; an item counts if `ModeReach`
// says that it acts.
bool Wares::IsOffered(const Ware& ware) {
	const ItemDataSO* item = TheRun().itemShopData.GetItemData(ware.name);
	if (!item) item = TheRun().RelicShopData.GetItemData(ware.name);
	return !item || ModeReach::Acts(*item);
}
