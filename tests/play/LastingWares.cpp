/*
 * Builds the list of wares whose effect outlasts a single fight, each with a way to get it, a
 * yardstick and a promised gain per level. Wares::Lasting passes one vector through the Add
 * functions. These walk the game's tables and data lists, choose a Measure through an overload of
 * MeasureOf, and either let Make assemble the ware or fill it in themselves. Building the list
 * buys nothing: purchases and preparations wait in the callbacks `buy`, `given` and `moment` until
 * a ware is tried.
 */
#include "game/actors/rules/PlayerPropManager.h"
#include "game/core/save/GamePlayerPrefs.h"
#include "game/data/GameData.h"
#include "game/data/tables/EconomyTables.h"
#include "game/data/tables/StageTables.h"
#include "game/farm/rules/SkinDataConfigSO.h"
#include "game/flow/rules/DifficultDataControl.h"
#include "game/homebase/defence/DefenceRules.h"
#include "game/homebase/rules/BuilderDataControl.h"
#include "game/run/rules/ItemDataControl.h"
#include "game/skills/WingControl.h"
#include "game/skills/release/ReleaseSkillControl.h"
#include "game/skills/rules/GeneDataControl.h"
#include "game/skills/rules/TalentManager.h"
#include "game/store/rules/IapManager.h"
#include "game/weapons/small/SmallWeapons.h"
#include "tests/play/Wares.h"

namespace {
using enum FightMode;
using GameConstant::RoleType;
using Modes = std::vector<FightMode>;
// All leaves out Front and Farm, which have AtHome and OnFarm below.
const Modes All{Run, Stage, Waves, Chapter, City, Outskirts, Drill};
const Modes WithShops{Run, Stage, Waves}, WithBodies{Run, Stage, Waves, Chapter}, WithRevives{Run, Stage}, OnlyRuns{Run},
    AtHome{Front}, OnFarm{Farm}, WithRecords{Run, Waves};

/// How the promise of a kind of ware is measured. `sign` leads from its value to the reading: -1 where that becomes smaller.
struct Measure {
	// The tables below fill these fields by position, so their order matters. A null yardstick
	// means that the ware isn't measured.
	Yardstick yardstick = nullptr;
	Ware::Unit unit = Ware::Unit::Portion;
	Modes modes = All;
	// It scales as well: 0.01 turns a value told in percent into a share, so 20 promises 0.2.
	// Ware::Something takes its place for gains that are switched on rather than sized, such as a
	// first charge.
	float sign = 1;
	std::function<void()> given = {};
	const char* whyNot = "";
};
Measure Unmeasured(const char* whyNot) { return {.whyNot = whyNot}; }

// `value` tells the total at a level, and the promise is the step from the level below. With
// totals of 0.05 and 0.12, level 2 promises 0.07, or -0.07 where `sign` is -1. So `value` must
// also accept level 0. Where an empty `value` is passed, the promise must not be called, as that
// would throw.
Ware Make(std::string family, std::string name, int levels, const Measure& how, std::function<void(int)> buy,
    std::function<float(int)> value) { // of all levels together
	auto promise = [value, sign = how.sign](int level) { return sign * (value(level) - value(level - 1)); };
	return {std::move(family), std::move(name), levels, std::move(buy), how.yardstick, how.unit, promise, how.modes, how.given,
	    how.whyNot};
}

void LeaveChest() { GamePlayerPrefs::SetInt(Defence::ChestKey, 20); } // by the boss of that batch

void HaveSweeper() {
	GameData::Instance()->SetMergeTopLevel(6);
	BuilderGameData::Instance().Unlock(BuilderItemType::MergeAutoSweep);
}

// Adds levels to those already learned instead of setting one, so the outcome depends on where the
// gene stood before.
void LearnGene(GeneType type, int level) {
	for (int i = 0; i < level; i++) GeneGameData::Instance().UpgradeGene(type);
}

// Prepares the wares that change charging, which would have nothing to act on without it.
void CanCharge() { LearnGene(GeneType::UnlockRelease, 1); }

// ---- Talents

Measure MeasureOf(TalentType type) {
	using enum Ware::Unit;
	// There is no default, so a compiler can warn of a talent without a case. None and Quantity
	// get an empty Measure, with neither a yardstick nor a reason.
	switch (type) {
		case TalentType::AttackSpeed: return {Yardsticks::Damage};
		case TalentType::CritRate: return {Yardsticks::CriticalHits, Amount};
		case TalentType::CritDmg: return {Yardsticks::CriticalDamage, Amount};
		case TalentType::Defense: return {Yardsticks::Harm, Portion, All, -1};
		case TalentType::Dodge: return {Yardsticks::Evasion, Amount};
		case TalentType::PartnerDmg: return {Yardsticks::PartnerDamage, Portion, WithShops};
		case TalentType::Lucky: return {Yardsticks::EarlyRarities, Portion, WithShops};
		case TalentType::HatchTimeReduce: return {Yardsticks::HatchSpeed, Portion, AtHome};
		case TalentType::OutsideRewardUp: return {Yardsticks::FrontSugar, Portion, AtHome, 0.01f, LeaveChest};
		case TalentType::TwoEggs: return {Yardsticks::Hatchlings, Amount, OnFarm, 0.01f};
		case TalentType::AutoFarmTime: return {Yardsticks::FarmHelp, Portion, OnFarm, 1, HaveSweeper};
		case TalentType::ReloadRobotTime: return Unmeasured("it is dormant, and says so");
		case TalentType::None:
		case TalentType::Quantity: break;
	}
	return {};
}
void AddTalents(std::vector<Ware>& wares) {
	for (auto& row : TalentUnlockTemplate::Dic()) {
		TalentType type = row->en_TalentType;
		auto learn = [type](int level) {
			for (int i = 0; i < level; i++) TalentManager::Instance()->AddTalentLevel(type);
		};
		// Rows are asked for from level 1 on. Level 0 counts as nothing, so the first level
		// promises its whole value.
		auto value = [type](int level) { return level ? TalentTemplate::Tem(level)->ValueOf(type) : 0; };
		wares.push_back(Make("talent", ToText(type), TalentManager::MaxLevel, MeasureOf(type), learn, value));
		// A ware has one yardstick, so luck late in a run needs a second entry with the same
		// purchase and values.
		if (type == TalentType::Lucky)
			wares.push_back(Make("talent", "Lucky, room 45", TalentManager::MaxLevel,
			    {Yardsticks::LateRarities, Ware::Unit::Portion, WithShops}, learn, value));
	}
}

// ---- Genes

Measure MeasureOf(GeneType type) {
	using enum Ware::Unit;
	switch (type) {
		case GeneType::DamageBonus: return {Yardsticks::Damage};
		case GeneType::HpAdd: return {Yardsticks::Health, Amount};
		case GeneType::GoldAdd: return {Yardsticks::Gold, Amount, WithShops};
		case GeneType::ControlTimeBonus: return {Yardsticks::BodyTime, Amount, WithBodies};
		case GeneType::UnlockRelease: return {Yardsticks::ChargeTime, Amount, WithBodies, Ware::Something};
		case GeneType::HpRecover: return {Yardsticks::RoomHeal, Amount, WithBodies};
		case GeneType::DashCoolDown: return {Yardsticks::DashWait, Portion, WithBodies, -1};
		case GeneType::Reborn: return {Yardsticks::Lives, Amount, WithRevives};
		// Charging has to be learned first, or there would be no charge time to shorten.
		case GeneType::ChargeTimeReduce: return {Yardsticks::ChargeTime, Portion, WithBodies, -1, CanCharge};
		case GeneType::RefreshSkillCount: return {Yardsticks::FreeItemRolls, Amount, WithShops};
		case GeneType::RefreshRelicCount: return {Yardsticks::FreeRelicRolls, Amount, WithRevives};
		case GeneType::RelicGiveUpGold: return {Yardsticks::RelicRefusal, Amount, WithRevives};
		case GeneType::WeaponLevelUp: return {Yardsticks::WeaponLevels, Amount, WithRevives};
		case GeneType::FortuneTime: return {Yardsticks::ClearCards, Amount, OnlyRuns};
		case GeneType::RapidDash: return Unmeasured("it is dormant, and says so");
	}
	return {};
}
void AddGenes(std::vector<Ware>& wares) {
	for (const GeneDataBaseSO& gene : GeneDataControl::Instance()->geneDataList) {
		// Promotions raise the ceiling, and all of them are counted: a gene of 5 levels with
		// promotions of 2 and 3 gets 10.
		int levels = gene.maxLevel;
		for (auto& promotion : gene.promotes) levels += promotion.addLevel;
		GeneType type = gene.effectType;
		// The gene is held by reference, so geneDataList must keep its elements in place for as
		// long as the wares are used.
		wares.push_back(Make(
		    "gene", ToText(type), levels, MeasureOf(type), [type](int level) { LearnGene(type, level); },
		    [&gene](int level) { return gene.GetValue(level); }));
	}
}

/// The gene that teaches to charge does so in each body.
template <size_t... no>
void AddCharged(std::vector<Ware>& wares, std::index_sequence<no...>) {
	// ReleasedAs takes the role as a template argument, so the roles come from a pack of numbers
	// known at compile time instead of a loop.
	auto add = [&](RoleType role, Yardstick yardstick) {
		// Not every number in the pack names a role, and not every role has a release skill. Both
		// are checked before the ware is made.
		bool exists = EnumOf(role).Has(int(role)) && CurrentAssets().Exists(ReleaseSkillControl::PathOf(role));
		// The slime is no enemy, so the check for an enemy prefab is waived for him.
		bool isSlime = role == RoleType::Goobin;
		if (exists && (isSlime || CurrentAssets().Exists("Prefabs/AllItem/Enemy/Enemy_" + ToText(role))))
			wares.push_back(Make(
			    "charged", ToText(role), 1, {yardstick, Ware::Unit::Amount, isSlime ? WithShops : WithBodies},
			    [](int) { CanCharge(); }, [](int) { return Ware::Something; }));
	};
	(add(RoleType(no), Yardsticks::ReleasedAs<RoleType(no)>), ...);
}

// ---- The endless run's pressure, and what eases it

Measure MeasureOf(DifficultType type) {
	using enum Ware::Unit;
	using enum DifficultType;
	// Pressure that takes something away shows only where there is something to take: healing
	// between rooms is learned for HealReduce, and extra lives for RebornReduce.
	auto rested = [] { LearnGene(GeneType::HpRecover, 6); };
	auto stubborn = [] { LearnGene(GeneType::Reborn, 3); };
	switch (type) {
		case EnemyDmgBonus: return {Yardsticks::Harm, Portion, OnlyRuns};
		case EnemyHpBonus: return {Yardsticks::EnemyHealth, Portion, OnlyRuns};
		case BossHpBonus: return {Yardsticks::BossHealth, Portion, OnlyRuns};
		case EnemySpeedBonus: return {Yardsticks::EnemyPace, Portion, OnlyRuns};
		case EnemyShield: return {Yardsticks::EnemyShield, Amount, OnlyRuns};
		case HealReduce: return {Yardsticks::RoomHeal, Portion, OnlyRuns, -1, rested};
		case PriceUp: return {Yardsticks::Prices, Portion, OnlyRuns};
		case ChooseReduce: return {Yardsticks::ItemOffers, Amount, OnlyRuns, -1};
		case RebornReduce: return {Yardsticks::Lives, Amount, OnlyRuns, -1, stubborn};
		case EnemyAdd: return {Yardsticks::Reinforcements, Amount, OnlyRuns, Ware::Something};
		case ChargeSkillReduce: return {Yardsticks::ReleasedAgain, Portion, OnlyRuns, -1, CanCharge};
		case RoomReduce: return {Yardsticks::OpenDoors, Amount, OnlyRuns, -1};
		case RandomLevel: return {Yardsticks::StrangeZones, Amount, OnlyRuns};
		case NoPossess: return {Yardsticks::Swallows, Amount, OnlyRuns, -1};
	}
	return {};
}
Measure MeasureOf(InsuranceType type) {
	using enum Ware::Unit;
	switch (type) {
		case InsuranceType::NoPossessBonus: return {Yardsticks::SlimeDamage, Portion, OnlyRuns};
		case InsuranceType::ItemShopDiscount: return {Yardsticks::PricesForPatience, Portion, OnlyRuns, -1};
		case InsuranceType::NoRebornBonus: return {Yardsticks::CriticalHits, Amount, OnlyRuns};
		case InsuranceType::TrueDamage: return {Yardsticks::LuckyPunch, Amount, OnlyRuns};
		case InsuranceType::DoubleChargeSkill:
			return {Yardsticks::ReleasedInNextBody, Portion, OnlyRuns, Ware::Something, CanCharge};
	}
	return {};
}
void AddPressure(std::vector<Ware>& wares) {
	// Unlike genes and talents, a difficulty is set to its level in a single call. Here too the
	// value reads from the list's own element, which must stay where it is.
	for (const DifficultDataBaseSO& one : DifficultDataControl::Instance()->difficultDataList) {
		DifficultType type = one.difficultType;
		wares.push_back(Make(
		    "difficulty", ToText(type), one.maxLevel, MeasureOf(type),
		    [type](int level) { DifficultDataControl::SetDifficult(type, level); },
		    [&one](int level) { return one.GetValue(level); }));
	}
	for (const InsuranceDataBaseSO& one : DifficultDataControl::Instance()->insuranceDataList) {
		InsuranceType type = one.insuranceType;
		wares.push_back(Make(
		    "insurance", ToText(type), one.maxLevel, MeasureOf(type),
		    [type](int level) { DifficultDataControl::SetInsure(type, level); },
		    [&one](int level) { return one.GetValue(level); }));
	}
}

// ---- What coins raise

void AddAttributes(std::vector<Ware>& wares) {
	using enum Ware::Unit;
	const std::pair<PropType, Measure> raised[] = {
	    {PropType::Hp, {Yardsticks::Health, Amount}}, {PropType::DamageBonus, {Yardsticks::Damage}}};
	for (auto& [type, how] : raised) {
		// Finds the last row by trying keys such as "Hp:2" and "Hp:3" until one is missing. Row 1
		// is taken for granted.
		int top = 1;
		while (PlayerPropTemplate::Tem(ToText(type) + ":" + std::to_string(top + 1))) top++;
		// The type is copied into the capture, since `raised` is gone by the time anyone buys.
		auto raise = [type = type](int level) {
			for (int i = 0; i < level; i++) PlayerPropManager::Instance()->PropLevelUp(type);
		};
		// Row 1 is what he has before buying, so bought level n reads row n + 1 and level 0 is
		// worth nothing. With rows 1 to 4, three levels are for sale.
		auto value = [type = type](int level) {
			auto of = [type](int row) { return PlayerPropManager::Instance()->GetPropByLevel(type, row); };
			return of(level + 1) - of(1);
		};
		wares.push_back(Make("attribute", ToText(type), top - 1, how, raise, value));
	}
}

/// What a better slime of the farm teaches.
void AddLessons(std::vector<Ware>& wares) {
	// The leading 0 stands for no teacher, so that a ware's level can serve as the index. If rows
	// 3 and 7 teach it, the list is 0, 3, 7 and level 2 breeds up to 7. Row keys must be numbers,
	// or stoi throws.
	std::vector<int> teachers{0}; // merge levels
	for (auto& row : SlimeLevelTemplate::Dic())
		if (std::ranges::count(row->skill, SkillType::CollectRange)) teachers.push_back(std::stoi(row->key));
	auto breed = [teachers](int level) { GameData::Instance()->SetMergeTopLevel(teachers[size_t(level)]); };
	// The starting value isn't subtracted here, as it cancels out when Make takes the difference
	// of two levels.
	auto value = [](int level) { return PlayerPropManager::Instance()->GetPropByLevel(PropType::CollectRange, level + 1); };
	wares.push_back(Make("farm", "CollectRange", int(teachers.size()) - 1,
	    {Yardsticks::CollectRange, Ware::Unit::Amount, WithBodies}, breed, value));
}

// ---- The workshop

Measure MeasureOf(BuilderItemType item) {
	using enum Ware::Unit;
	using enum BuilderItemType;
	switch (item) {
		case SlimeSlot2:
		case SlimeSlot3:
		case SlimeSlot4:
		case SlimeSlot5: return {Yardsticks::Partners, Amount, OnlyRuns};
		case BattleSleepBag: return {Yardsticks::ShopHeal, Amount, WithShops};
		case BattleSmithyUp: return {Yardsticks::SmithyGift, Amount, OnlyRuns, Ware::Something};
		case BattleLuckyFree: return {Yardsticks::FlipShopGift, Amount, OnlyRuns, Ware::Something};
		case BattleDropHeart: return {Yardsticks::HeartsInPots, Amount, OnlyRuns};
		case BattleDropGold: return {Yardsticks::GoldInPots, Amount, OnlyRuns};
		case MergeHatchTime1: return {Yardsticks::HatchSpeed, Portion, AtHome};
		case MergeAutoSweep: return {Yardsticks::Sweeps, Amount, OnFarm, Ware::Something};
		case MergeAutoMerge: return {Yardsticks::Merges, Amount, OnFarm, Ware::Something};
		case MergeNest1:
		case MergeNest2:
		case MergeNest3: return {Yardsticks::Nests, Amount, OnFarm};
		case MergeUpgrade2:
		case MergeUpgrade3:
		case MergeUpgrade4:
		case MergeUpgrade5: return {Yardsticks::SlimeForSale, Amount, OnFarm};
		case CrazyStageAutoReload:
		case CrazyStageAutoReloadUp1:
		case CrazyStageAutoReloadUp2:
		case CrazyStageAutoReloadUp3: return {Yardsticks::AmmoBrought, Amount, AtHome, Ware::Something};
		case CrazyStageTower2: return {Yardsticks::TowerDamage<GradesType::TowerA>, Amount, AtHome, Ware::Something};
		case CrazyStageTower3: return {Yardsticks::TowerDamage<GradesType::TowerC>, Amount, AtHome, Ware::Something};
		case CrazyStageTower4: return {Yardsticks::TowerDamage<GradesType::TowerD>, Amount, AtHome, Ware::Something};
		case BlackHoleCollectReward1:
		case BlackHoleCollectReward2:
		case BlackHoleCollectReward3: return {Yardsticks::FrontDiamonds, Portion, AtHome};
		default: break;
	}
	// What the switch leaves over is told apart by how its name begins, so a new item of such a
	// family needs no case of its own. The rest count as not for sale.
	std::string name = ToText(item);
	if (name.starts_with("BlackHoleBattleReward")) return {Yardsticks::RoomPay, Portion, OnlyRuns};
	if (name.starts_with("Tab") || name.starts_with("Building")) return Unmeasured("it opens a page or a place");
	if (name.starts_with("MergeSkin") || name.starts_with("MergeWing"))
		return Unmeasured("what it brings is measured as a skin or a wing");
	return Unmeasured("it isn't for sale");
}

/// In the village, whose houses note what is built.
void Build(BuilderItemType item) {
	World& world = *World::Current();
	// The merge building is unlocked before the village loads, so that the scene starts with it,
	// and then has 60 frames to settle. When several steps are built in a row, the later ones find
	// the scene already active and skip this.
	if (ToText(item).starts_with("MergeUpgrade") && world.ActiveScene() != GameConstant::SCENE_MAINBASE) {
		BuilderGameData::Instance().Unlock(BuilderItemType::BuildingMerge);
		world.LoadScene(GameConstant::SCENE_MAINBASE);
		for (int frame = 0; frame < 60; frame++) world.Frame(1 / 60.0f);
	}
	BuilderGameData::Instance().Unlock(item);
}
std::vector<BuilderItemType> StepsBefore(const BuilderDataControl::BuilderData& entry) {
	std::vector<BuilderItemType> steps;
	// Twelve letters are just "MergeUpgrade", so the numbered steps of that family match each
	// other. "CrazyStageTo" and "CrazyStageAu" still differ. A shorter name, such as SlimeSlot3,
	// is compared whole and so matches no other slot.
	auto stem = [](BuilderItemType item) { return ToText(item).substr(0, 12); };
	// Walks back from the nearest condition until there is none or it belongs to another family.
	// Each find goes to the front, so the oldest step is built first.
	for (auto item = entry.unlockCondition.preUnlockType;
	    item != BuilderItemType::None && stem(item) == stem(entry.builderItemType);
	    item = BuilderDataControl::GetItemByKey(item).unlockCondition.preUnlockType)
		steps.insert(steps.begin(), item);
	return steps;
}
void AddWorkshop(std::vector<Ware>& wares) {
	for (auto& entry : BuilderDataControl::Instance()->builderList) {
		BuilderItemType item = entry.builderItemType;
		Measure how = MeasureOf(item);
		std::vector<BuilderItemType> steps = StepsBefore(entry);
		if (how.yardstick == Yardsticks::AmmoBrought) // to several towers: the first stands beside the depot
			for (auto tower :
			    {BuilderItemType::CrazyStageTower2, BuilderItemType::CrazyStageTower3, BuilderItemType::CrazyStageTower4})
				steps.push_back(tower);
		// This replaces any earlier preparation, which loses nothing as long as no workshop
		// Measure brings its own.
		if (!steps.empty())
			how.given = [steps] {
				for (auto step : steps) Build(step);
			};
		// The entry's shown value counts where it has one. Otherwise the hatching upgrade is worth
		// a half and any other item 1, as something merely had or not.
		float value = entry.haveValue ? entry.showValue : item == BuilderItemType::MergeHatchTime1 ? 0.5f : 1;
		bool tellsSum = how.yardstick == Yardsticks::Partners || how.yardstick == Yardsticks::SlimeForSale;
		// These two show the total reached, not the gain, so what the step before shows is taken
		// off: 3 after 2 promises 1. Without a step before, the start counts as 1.
		if (tellsSum) value -= steps.empty() ? 1 : BuilderDataControl::GetItemByKey(steps.back()).showValue;
		wares.push_back(Make(
		    "workshop", ToText(item), 1, how, [item](int) { Build(item); }, [value](int level) { return float(level) * value; }));
	}
}

// ---- The front's towers

template <GradesType tower>
void AddTower(std::vector<Ware>& wares) {
	// A tower begins at level 1, so the first level bought is stored as 2. That is why one level
	// fewer is for sale than the table has rows.
	auto raise = [](int level) { GamePlayerPrefs::SetInt(Defence::LevelKey(tower), level + 1); };
	auto built = [] { GamePlayerPrefs::SetInt(Defence::UnlockKey(tower), 1); };
	auto growth = [](int level) { // a new rank may bring a greater gun
		if (Defence::Rank(level + 1) != Defence::Rank(level)) return Ware::Something;
		// Growth is relative to the level below: damage 10 rising to 12 promises 0.2. The casts
		// keep the division from dropping the fraction.
		return float(Defence::Damage(tower, level + 1)) / float(Defence::Damage(tower, level)) - 1;
	};
	// Filled in by hand because Make would promise a difference of totals, and this promise is a
	// ratio.
	wares.push_back({"tower", ToText(tower), int(MainEnemyUpgradeTemplate::Dic().size()) - 1, raise,
	    Yardsticks::TowerDamage<tower>, Ware::Unit::Growth, growth, AtHome, built, ""});
}

// ---- Packs

Measure MeasureOf(VipType perk) {
	using enum Ware::Unit;
	switch (perk) {
		case VipType::automerge: return {Yardsticks::Merges, Amount, OnFarm, Ware::Something};
		// Needs the sweeper beforehand, as this perk is measured by the same sweeps.
		case VipType::autocollect: return {Yardsticks::Sweeps, Amount, OnFarm, Ware::Something, HaveSweeper};
		case VipType::autoreload: return {Yardsticks::AmmoBrought, Amount, AtHome, Ware::Something};
		case VipType::eggslot: return {Yardsticks::Nests, Amount, OnFarm};
		case VipType::hatchtime: return {Yardsticks::HatchSpeed, Portion, AtHome};
		case VipType::vipToken: return {Yardsticks::Tokens, Portion, WithRecords};
		default: break;
	}
	if (ToText(perk).starts_with("rewards")) return {Yardsticks::Purse, Amount, AtHome};
	return Unmeasured("what it brings is measured as a skin or a wing");
}
void AddPacks(std::vector<Ware>& wares) {
	for (auto& row : IapTemplate::Dic()) {
		auto perk = FromText<VipType>(row->key);
		// Rows whose key names no perk are left out of the list.
		if (!perk) continue;
		// Only the part before the first comma is kept. Without a comma, find gives npos and the
		// whole key is taken. SetStatus runs once, after every product of the package is marked as
		// purchased.
		auto buy = [package = row->iapkey.substr(0, row->iapkey.find(','))](int) {
			for (auto& product : ShopTemplate::Dic())
				if (product->connectKey == package) IapManager::Instance()->SetPurchased(product->key);
			IapManager::Instance()->SetStatus();
		};
		float value = *perk == VipType::eggslot ? 2 : *perk == VipType::hatchtime ? 0.5f : 1;
		if (!row->resInfo.empty()) {
			value = 0;
			// The amounts after the colons are summed, whatever they are of: "a:50,b:20" gives 70.
			// A piece without a colon is read from its start, because npos + 1 wraps round to 0.
			// This sum replaces the value chosen above.
			for (std::string_view piece : TableField::Cut(row->resInfo, ","))
				value += float(std::atoi(std::string(piece.substr(piece.find(':') + 1)).c_str()));
		}
		wares.push_back(Make("pack", row->key, 1, MeasureOf(*perk), buy, [value](int level) { return float(level) * value; }));
	}
	for (auto& row : IapResTemplate::Dic())
		wares.push_back(Make("pack", row->key, 1, Unmeasured("its button pays at once, whatever is fought"), {}, {}));
}

// ---- Achievements

template <TaskName counter>
void AddDeeds(std::vector<Ware>& wares, int most, const Modes& modes) {
	// Each level promises one more on the counter. The counter is a template argument because a
	// yardstick is a plain function with no room for another parameter.
	wares.push_back(Make("deed", ToText(counter), most, {Yardsticks::Counted<counter>, Ware::Unit::Amount, modes},
	    Yardsticks::PlanDeeds, [](int level) { return float(level); }));
}
template <TaskName counter>
void AddFeat(std::vector<Ware>& wares, const std::function<void(int)>& achieve, int levels = 1) {
	// Unlike the deeds above, a feat is brought about directly by `achieve` and read at home,
	// without a fight to earn it.
	wares.push_back(Make("deed", ToText(counter), levels, {Yardsticks::Counter<counter>, Ware::Unit::Amount, AtHome}, achieve,
	    [](int level) { return float(level); }));
}
void AddAchievements(std::vector<Ware>& wares) {
	using enum TaskName;
	AddDeeds<KillEnemy>(wares, 3, WithRecords);
	AddDeeds<ControlEnemy>(wares, 3, WithRecords);
	AddDeeds<KillUFO>(wares, 2, All);
	AddDeeds<KillSnowman>(wares, 2, All);
	AddDeeds<KillVirus>(wares, 2, All);
	AddDeeds<KillPumpkin>(wares, 2, All);
	AddDeeds<KillFrankenstein>(wares, 2, All);
	AddDeeds<PotatoStart>(wares, 1, {Waves});
	AddDeeds<PotatoWave>(wares, 5, {Waves});
	AddDeeds<FinishMainStage>(wares, 1, OnlyRuns);

	GameData& data = *GameData::Instance();
	// The top level starts at 1, so levels 1 to 3 breed up to 2, 3 and 4.
	AddFeat<SlimeSkinLevel>(wares, [&](int level) { data.SetMergeTopLevel(1 + level); }, 3);
	// Counts down to the first: level 3 unlocks skins 103, 102 and 101.
	AddFeat<GetVipSkin>(
	    wares,
	    [&](int level) {
		    while (level) data.UnlockSlimeSkin(100 + level--);
	    },
	    3);
	// Likewise for wings, but from number 2 on: level 3 unlocks 4, 3 and 2.
	AddFeat<GetFairySkin>(
	    wares,
	    [&](int level) {
		    while (level) data.UnlockWingSkin(1 + level--);
	    },
	    3);
	// Thirteen skins and thirteen wings in fixed ranges, which begin at the same numbers as the
	// two feats above.
	AddFeat<GetAllVipSkin1>(wares, [&](int) {
		for (int skin = 101; skin <= 113; skin++) data.UnlockSlimeSkin(skin);
		for (int wing = 2; wing <= 14; wing++) data.UnlockWingSkin(wing);
	});
	AddFeat<TowerFull>(wares, [](int) {
		// The number of rows is the highest level, the same one that AddTower's last purchase
		// stores.
		for (GradesType grade : AllOf<GradesType>())
			GamePlayerPrefs::SetInt(Defence::LevelKey(grade), int(MainEnemyUpgradeTemplate::Dic().size()));
	});
	AddFeat<UnlockAllSkill>(wares, [](int) {
		for (const ItemDataSO* item : ItemDataControl::Instance()->itemDataList) item->Use();
	});
	AddFeat<UnlockAllGene>(wares, [](int) {
		// Promotion comes first, as it adds levels to the genes. The loop below ends only if each
		// upgrade really raises its gene, so a refused one would keep it running.
		GeneGameData::Instance().UpgradePromote(GeneDataControl::Instance()->maxPromoteLayer);
		for (const GeneDataBaseSO& gene : GeneDataControl::Instance()->geneDataList)
			while (!gene.IsMaxLevel(GeneDataControl::GetGeneLevel(gene.effectType))) LearnGene(gene.effectType, 1);
	});
	wares.push_back(Make("deed", ToText(PlayAllSmallGame), 1, Unmeasured("it takes four whole side games"), {}, {}));
}

// ---- Skins and wings

const std::vector<EffectData>& EffectsOf(int wing, int level) {
	// Each level of a wing is an asset of its own. The result refers into that asset and isn't a
	// copy.
	return CurrentAssets().Load<WingItemDataSO>(WingItemDataSO::PathOf(wing, level))->effects;
}
/// What a wing brings besides its own attack.
void AddWingEffects(std::vector<Ware>& wares, const SkinDataConfigSO::SkinData& wing, const std::function<void(int)>& wear) {
	for (const EffectData& effect : EffectsOf(wing.skinId, 1)) {
		// The bonus to the wing's own attack is left to AddSkins, which promises it as growth.
		if (effect.effectType == ItemEffectType::StateWingDamageBonus) continue;
		// Level 0 is answered without loading anything. For the others the find isn't checked, so
		// every level must list the effects that level 1 has.
		auto value = [id = wing.skinId, type = effect.effectType](int level) {
			if (!level) return 0.0f;
			return std::ranges::find(EffectsOf(id, level), type, &EffectData::effectType)->effectValue;
		};
		// Yardstick and unit are those of an item with the same effect. Name, levels, purchase and
		// modes are replaced by the wing's own.
		Ware ware = Wares::OfEffect(effect.effectType);
		ware.family = "wing";
		ware.name = std::to_string(wing.skinId) + " " + ToText(effect.effectType);
		ware.levels = wing.maxLevel;
		ware.buy = wear;
		// The old promise for level 1 is read into the capture before it is overwritten, and
		// serves as the factor for the wing's step: 0.1 rising to 0.15 promises 0.05 times that.
		// An effect without a promise stays without one.
		if (ware.promise)
			ware.promise = [value, sign = ware.promise(1)](int level) { return sign * (value(level) - value(level - 1)); };
		ware.modes = WithBodies;
		ware.given = [] { LearnGene(GeneType::HpRecover, 1); };
		ware.moment = [](ProvingGround& ground) { // its own attack rests
			for (auto* weapon : ground.world.FindAll<SmallWeaponBase>()) weapon->SetEnabled(false);
		};
		wares.push_back(std::move(ware));
	}
}

void AddSkins(std::vector<Ware>& wares) {
	for (auto& skin : SkinDataConfigSO::Instance()->skinDatas) {
		bool isWing = skin.skinType == SkinType::Wing;
		// Unlocks the look, puts it on and only then sets its level. The level is set outright, so
		// one call is enough for any of them. Wings need their workshop entry as well.
		auto wear = [id = skin.skinId, type = skin.skinType](int level) {
			GameData& data = *GameData::Instance();
			if (type == SkinType::Wing) {
				BuilderGameData::Instance().Unlock(BuilderItemType::MergeWing);
				data.UnlockWingSkin(id), data.SetWingSkinNo(id);
			} else {
				data.UnlockSlimeSkin(id), data.SetSlimeSkinNo(id);
			}
			SkinGameData::Instance().SetSkinLevel(type, id, level);
		};
		// Skins share one bonus per level whatever their number, while each wing looks up its own.
		auto bonus = [isWing, id = skin.skinId](int level) {
			if (!isWing) return SkinDataConfigSO::Instance()->GetVipSkinDamageBonus(level);
			return std::ranges::find(EffectsOf(id, level), ItemEffectType::StateWingDamageBonus, &EffectData::effectType)
			    ->effectValue;
		};
		std::string family = isWing ? "wing" : "skin", name = std::to_string(skin.skinId);
		// Bonuses add to a base of 1, so the step is the ratio of the two sums: 0.1 rising to 0.32
		// gives 1.32 / 1.1 - 1 = 0.2. Level 1 has none below it to compare with: a wing promises
		// Something there, a skin Unread.
		auto growth = [=](int level) {
			return level > 1 ? (1 + bonus(level)) / (1 + bonus(level - 1)) - 1 : isWing ? Ware::Something : Ware::Unread;
		};
		wares.push_back({family, name, skin.maxLevel, wear, isWing ? Yardsticks::WingDamage : Yardsticks::Damage,
		    Ware::Unit::Growth, growth, isWing ? WithBodies : All, {}, "any free look is as good at first"});
		if (isWing) AddWingEffects(wares, skin, wear);
		constexpr ItemTag Elements[] = {
		    ItemTag::Fire, ItemTag::Water, ItemTag::Thunder, ItemTag::Toxin, ItemTag::Ice, ItemTag::Hypnotized};
		// A skin with one of these elements gets a second ware for level 1 alone, where its growth
		// above is Unread.
		if (!isWing && std::ranges::count(Elements, skin.damageTag)) // stages know no elements, and in chapters he is unarmed
			wares.push_back({family, name + " " + ToText(skin.damageTag), 1, wear, Yardsticks::SlimeDamage, Ware::Unit::Growth,
			    [](int) { return Ware::Something; }, WithRecords, {}, ""});
	}
}
} // namespace

// The tables and data lists are read during this call, so they must be loaded before it. The order
// of the calls decides only the order of the list.
std::vector<Ware> Wares::Lasting() {
	std::vector<Ware> wares;
	AddTalents(wares);
	AddGenes(wares);
	// The sequence ends one before Gorvash, so that role itself is never tried.
	AddCharged(wares, std::make_index_sequence<size_t(RoleType::Gorvash)>());
	AddPressure(wares);
	AddAttributes(wares);
	AddLessons(wares);
	AddWorkshop(wares);
	AddTower<GradesType::TowerA>(wares);
	AddTower<GradesType::TowerB>(wares);
	AddTower<GradesType::TowerC>(wares);
	AddTower<GradesType::TowerD>(wares);
	AddSkins(wares);
	AddPacks(wares);
	AddAchievements(wares);
	return wares;
}
