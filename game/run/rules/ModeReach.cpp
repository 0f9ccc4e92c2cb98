/*
 * Tells whether an item, effect, condition or gene could do anything in the current mode and run,
 * which ItemShopData asks before it offers an item. Small questions about mode, genes and
 * difficulty form the base, and those about rooms to come and the use of gold build on them. The
 * two switches then map each effect and condition to one of these answers. Everything is read from
 * the running game at each call, so an answer can change in the course of a run.
 */
#include "game/run/rules/ModeReach.h"

#include <algorithm>

#include "engine/core/World.h"
#include "game/data/GameData.h"
#include "game/data/WeaponData.h"
#include "game/flow/rules/DifficultDataControl.h"
#include "game/flow/rules/EndlessStageControl.h"
#include "game/flow/rules/StageControl.h"
#include "game/homebase/rules/BuilderDataControl.h"
#include "game/run/rules/PlayerGameState.h"
#include "game/skills/rules/GeneDataControl.h"

using GameConstant::GameType;

static GameType Mode() { return GameData::CurrentGameType(); }

bool ModeReach::Enemies() { return Mode() == GameType::EndlessStage || Mode() == GameType::Potato; }
// The endless run has hearts only once their building is unlocked; of the other modes, only Potato
// has none.
bool ModeReach::Hearts() {
	return Mode() == GameType::EndlessStage ? BuilderDataControl::IsUnlock(BuilderItemType::BattleDropHeart)
	                                        : Mode() != GameType::Potato;
}
bool ModeReach::Revives() { return Mode() != GameType::Potato && GeneDataControl::HaveGene(GeneType::Reborn); }

bool ModeReach::Charges() { return GeneDataControl::HaveGene(GeneType::UnlockRelease); }
bool ModeReach::Possesses() { return !DifficultDataControl::HaveDifficult(DifficultType::NoPossess); }

// ---- Rooms to come

static bool AnyAwaits(const std::vector<RoomReward*>& rewards, EndlessPartType kind) {
	return std::ranges::any_of(rewards, [kind](auto* reward) { return reward->Awaits(kind); });
}

static bool LaterRoomOfStageOpens(EndlessPartType kind) {
	// Rooms ahead are known only by the paths of their templates, so the rewards are looked for in
	// each template's original. A path that doesn't load counts as a room without the reward.
	return std::ranges::any_of(StageControl::Instance()->TemplatesAhead(), [kind](const std::string& path) {
		const Template* room = CurrentAssets().Load<Template>(path);
		return room && AnyAwaits(room->Original()->GetAllInChildren<RoomReward>(true), kind);
	});
}

bool ModeReach::Opens(EndlessPartType kind) {
	// Without weapons a smithy is of no use, so it counts as closed even if one lies ahead.
	if (kind == EndlessPartType::Smithy && TheRun().HaveEffect(ItemEffectType::EffectNoWeapon)) return false;
	const EndlessStageControl& tower = *EndlessStageControl::Instance();
	// Kept as a lambda so that the world is searched only in the modes that need it, and only if
	// the cheaper tests leave the answer open.
	auto isHere = [kind] { return AnyAwaits(World::Current()->FindAll<RoomReward>(true), kind); };
	switch (Mode()) {
		case GameType::MainStageNew: return isHere() || LaterRoomOfStageOpens(kind);
		// The current room counts only if it is of this kind and its reward is still waiting; a
		// finished shop no longer helps.
		case GameType::EndlessStage: return tower.CanFollow(kind) || (tower.GetCurrentPartType() == kind && isHere());
		default: return true;
	}
}

bool ModeReach::SmithyHasWork() {
	if (TheRun().HaveEffect(ItemEffectType::EffectNoWeapon)) return false; // weapons are laid down at the end of the frame
	bool isVisitPaid = BuilderDataControl::IsUnlock(BuilderItemType::BattleSmithyUp);
	return std::ranges::any_of(TheRun().SlimeWeaponDataList, [isVisitPaid](auto& partner) {
		bool isArmed = partner.weapon->weaponType != GameConstant::LootObject::None;
		// Once visits are paid, one armed partner is enough, even at the top level. Otherwise some
		// weapon must still be below MaxLevel.
		return isArmed && (isVisitPaid || TheRun().GetShownLevel(partner.weaponLevel) < WeaponDataSO::MaxLevel);
	});
}

bool ModeReach::GoldHasUse() {
	// Wider than asking for a shop: with Capitalism or a CalcCoinChange item held, gold matters
	// even if no shop follows.
	return Opens(EndlessPartType::ItemShop) || TheRun().HaveEffect(ItemEffectType::Capitalism) ||
	    TheRun().HaveCondition(ConditionType::CalcCoinChange);
}

/// Not only the one whose fall ends it all.
static bool BossesFallOnTheWay() {
	// A main stage with a single part has just its final boss, so the answer is no; from two parts
	// on it is yes. The endless run needs an Elite room that can still follow.
	return Mode() == GameType::MainStageNew ? StageControl::Instance()->LevelParts.size() > 1
	    : Mode() == GameType::EndlessStage  ? EndlessStageControl::Instance()->CanFollow(EndlessPartType::Elite)
	                                        : true;
}

// ---- Effects

bool ModeReach::Acts(ItemEffectType effect) {
	using enum ItemEffectType;
	// Effects that aren't listed are taken to work everywhere. A new effect that depends on a
	// mode, gene or room needs a case here, or it will be offered where it does nothing.
	switch (effect) {
		// What makes status effects, or needs them
		case StateFireTriggerRatio:
		case StateWaterTriggerRatio:
		case StateThunderTriggerRatio:
		case StateToxinTriggerRatio:
		case StateIceTriggerRatio:
		case StateHypnotizedTriggerRatio:
		case StateMechTriggerRatio:
		case StateDotTriggerRatio:
		case StateDotDamageBonus:
		case StateNotMoveDamageBonus: // only sparks, ice and fright hold an enemy
		case DebuffMaxStackModify:
		case HypnotizedDamageUp:
		case Share:
		case Unfreeze:
		case Hoarfrost:
		case Revive:
		case ThunderSpear:
		case Frighten:
		case IceResidue:
		case HotIce:
		case BlindBox_Branch02:
		case BlindBox_Branch03:
		case BlindBox_Branch04:
		// What changes enemies, or what they and their zone pay
		case EnemyAtkModifier:
		case EnemyHpModifier:
		case EffectCoinMulti:
		case EffectResUp: return Enemies();
		case XyzSummon:
		// Smile counts as a source of such enemies, so holding it opens these two in the other
		// modes as well.
		case Gyroscope: return Enemies() || TheRun().HaveEffect(Smile); // it needs enemies who have changed sides
		case EnemyAtkSpeedModifier: return Mode() == GameType::Potato;
		case EffectDropRateUp: return Mode() == GameType::MainStageNew;
		// What needs the gene for charging
		case StateChargeTime:
		case EffectAutoCharge:
		case EffectChargeSpeedUp:
		case EffectChargeSpeedDown:
		case EffectChargeTimeReduceOnce:
		case EffectReleaseDamageBonus: return Charges();
		case Gush:
		// These need both the gene for charging and a difficulty that allows possessing.
		case DarkTransformer: return Charges() && Possesses();
		// What needs a body
		case EffectAttachDurationAdd:
		case EffectAttachDurationRatio:
		case EffectCantCancelPossess:
		case EffectPossessAnytime:
		case EffectPossessDamageBonus:
		case EffectTransformer:
		case EffectWeaponDilei: return Possesses();
		// What needs another shop
		case EffectExtraFreeRefreshCount:
		case EffectRefreshPrice:
		case EffectShopDiscount:
		case EffectShopPrice:
		case EffectZeroDollar:
		case Insurance_Branch04: return Opens(EndlessPartType::ItemShop);
		case EffectExtraCoin:
		case ItemSkillLuckyStar:
		case Insurance:
		case Insurance_Branch01:
		// GoldHasUse rather than Opens, because more gold still pays off for a run that has a use
		// for it outside the shop.
		case Insurance_Branch02: return GoldHasUse();
		case Insurance_Branch03: return Revives() && GoldHasUse(); // it pays for the time after
		default: return true;
	}
}

bool ModeReach::Happens(ConditionType condition) {
	// Works like the switch over effects: a condition that isn't listed is taken to happen in
	// every mode.
	switch (condition) {
		case ConditionType::OnGetHeart: return Hearts();
		case ConditionType::OnReborn: return Revives();
		case ConditionType::OnReleaseChargeSkill:
		case ConditionType::OnReleaseSkillKill:
		case ConditionType::OnStandReleaseChargeSkill:
		case ConditionType::WhenChargeRelease:
		case ConditionType::WhenStandChargeRelease: return Charges();
		case ConditionType::OnPossessReleaseChargeSkill: return Charges() && Possesses();
		case ConditionType::OnLeave:
		case ConditionType::OnPossess:
		case ConditionType::WhenPossess: return Possesses();
		case ConditionType::OnExtraRefreshUse:
		case ConditionType::OnLeaveSkillShop: return Opens(EndlessPartType::ItemShop);
		case ConditionType::OnBossKill: return BossesFallOnTheWay();
		// AutoShit makes this event possible even where possessing is ruled out.
		case ConditionType::OnEatShit: return Possesses() || TheRun().HaveEffect(ItemEffectType::AutoShit);
		default: return true;
	}
}

// Only ChargeTimeReduce depends on another gene here; all other genes pass.
bool ModeReach::Acts(GeneType gene) { return gene != GeneType::ChargeTimeReduce || Charges(); }

bool ModeReach::Acts(const ItemDataSO& item) {
	// One idle part rules out the whole item: StatMaxHp together with EffectResUp fails in a main
	// stage, although the first would work. An item without effects and conditions passes, since
	// all_of is true for an empty list.
	return std::ranges::all_of(item.effects, [](auto& effect) { return Acts(effect.effectType); }) &&
	    std::ranges::all_of(item.conditions, Happens);
}
