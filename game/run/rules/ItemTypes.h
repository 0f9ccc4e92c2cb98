#pragma once
#include "engine/core/Enum.h"
#include "engine/core/Math.h"
#include "engine/core/Reflect.h"
#include "game/run/rules/ItemTag.h"

// The vocabulary of everything a run can hold. Names are parts of texts' keys and asset paths, numbers are
// stored in saves: neither changes, and new members take new numbers.

/// How rare an item, a weapon or a reward is.
ENUM(Tier, Common, Uncommon, Rare, Legendary)
/// White, green, pink, gold.
Color ColorOfTier(Tier tier);

/// When the conditional effects of an item count. "When" is a state that holds for a while, "On" an event,
/// "Calc" is worked out at each question.
ENUM(ConditionType, None, WhenLowHp, WhenFullHp, OnCritic, WhenStand, WhenMove, OnEnemyKill, OnPossess, OnLeave, OnPartStart,
    OnTakeDamage, OnDodge, CalcEnemyLowHp, CalcEnemyFullHp, OnGetHeart, OnGetMagnet, OnPartnerChange, CalcMaxWeaponChange,
    WhenPossess, WhenNoPossess, OnEnemyHurt, OnShieldBreak, WhenDash, OnDashEnd, OnDashShieldEffect, WhenChargeRelease,
    OnReleaseChargeSkill, OnReleaseSkillKill, OnReborn, OnStandReleaseChargeSkill, OnPossessReleaseChargeSkill,
    WhenStandChargeRelease, OnExtraRefreshUse, CalcCoinChange, OnBossKill, OnLeaveSkillShop, OnEatShit, CalcMechCountChange)

/// What an effect changes.
// clang-format off
ENUM(ItemEffectType,
	StatMaxHp, StatDamageBonus, StatCriticRate, StatCriticDmg, StatDefense, StatDodge, StatAttackSpeed, StatMoveSpeed,
	StatCollectRange, StatDashDistance, StateChargeTime, StateFireDamageBonus, StateWaterDamageBonus,
	StateThunderDamageBonus, StateToxinDamageBonus, StateIceDamageBonus, StateHypnotizedDamageBonus, StateMechDamageBonus,
	StateDotDamageBonus, StateNotMoveDamageBonus, StateFireTriggerRatio, StateWaterTriggerRatio, StateThunderTriggerRatio,
	StateToxinTriggerRatio, StateIceTriggerRatio, StateHypnotizedTriggerRatio, StateMechTriggerRatio, StateDotTriggerRatio,
	StateWingDamageBonus, StateAllTypeDamageBonus,
	EffectAddHpByRatio = 100, EffectRecoveryHpRatioUp, EffectMagnetTimeUp, EffectPossessAnytime, EffectCantCancelPossess,
	EffectAttachDurationRatio, EffectPossessDamageBonus, EffectNoPossessFragile, EffectPartnerShield, EffectPartnerLevelUp,
	EffectWeaponTypeAttackSpeedUp, EffectNoWeapon, EffectLifeSteal, EffectReflect, EffectShopDiscount, EffectEnemyDamageUp,
	EffectExecute, EffectAttachDurationAdd, EffectLightningShield, EffectFallRock, EffectArcaneBlast, EffectSlimeBlast,
	EffectFlashCounter, EffectSlimeFort, EffectFaceHugger, EffectLightningChain, EffectLightStrike, EffectGroundSlash,
	EffectHolylight, EffectSlimePierce, EffectSlimeMulti, EffectSlimeWildfire, EffectDropRateUp, EffectLickBag,
	EffectDashShield, EffectChargeTimeReduceOnce, EffectResUp, EffectChargeSpeedUp, EffectReleaseDamageBonus,
	EffectChargeSpeedDown, EffectAutoCharge, EffectExtraCoin, EffectRefreshPrice, EffectExtraFreeRefreshCount,
	EffectShopPrice, EffectZeroDollar, EffectCoinDamageBonus, EffectCoinDodgeBonus, EffectTransformer, EffectNear,
	EffectFar, DarkTransformer, GoldShit, Eat, Intestine, Gush, Fresh, Continence, Share, SpeedDamage, Unfreeze, Hoarfrost,
	DebuffMaxStackModify, HypnotizedDamageUp, Revive, EffectInitCoin, ThunderSpear, Frighten, IceResidue, HotIce, XyzSummon,
	Gyroscope, Stamina, Insure, SoulSinger, EffectCoinMulti, Collaborate, AutoShit, TrashCan, StandStill, AutoShitEat,
	Quantum,
	ItemSkillChargeShield = 200, ItemSkillStarLight, ItemSkillLuckyStar,
	EffectWeaponShotgun = 300, EffectWeaponSMG, EffectWeaponStaff, EffectWeaponMotor, EffectWeaponDarts, EffectWeaponDilei,
	EffectWeaponLeaf, EffectWeaponGatling, EffectWeaponTank, EffectWeaponDoubleGun, EffectWeaponLaser, EffectWeaponDaodan,
	EffectSecondAddHpByRatio = 400,
	Thunderbolt = 500, Thunderbolt_Branch01, Thunderbolt_Branch02, Thunderbolt_Branch03,
	EnergyShield, EnergyShield_Branch01, EnergyShield_Branch02, EnergyShield_Branch03,
	Meteorite, Meteorite_Branch01, Meteorite_Branch02, Meteorite_Branch03,
	Executioner, Executioner_Branch01, Executioner_Branch02, Executioner_Branch03,
	FlashGhost, FlashGhost_Branch01, FlashGhost_Branch02, FlashGhost_Branch03,
	Turret, Turret_Branch01, Turret_Branch02, Turret_Branch03,
	LightningChain, LightningChain_Branch01, LightningChain_Branch02, LightningChain_Branch03, LightningChain_Branch04,
	Frost, Frost_Branch01, Frost_Branch02, Frost_Branch03,
	Parasite, Parasite_Branch01, Parasite_Branch02, Parasite_Branch03, Parasite_Branch04, Parasite_Branch05,
	Parasite_Branch06,
	Arcane, Arcane_Branch01, Arcane_Branch02, Arcane_Branch03, Arcane_Branch04, Arcane_Branch05,
	Meteorite_Branch04, Meteorite_Branch05,
	Thunderbolt_Branch04, Thunderbolt_Branch05,
	EnergyShield_Branch04, EnergyShield_Branch05,
	Executioner_Branch04,
	FlashGhost_Branch04, FlashGhost_Branch05,
	Turret_Branch04,
	LightningChain_Branch05,
	Frost_Branch04, Frost_Branch05,
	Factory = 600, Factory_Branch01, Factory_Branch02, Factory_Branch03, Factory_Branch04, Factory_Branch05,
	Insurance, Insurance_Branch01, Insurance_Branch02, Insurance_Branch03, Insurance_Branch04,
	Capitalism, Capitalism_Branch01, Capitalism_Branch02, Capitalism_Branch03, Capitalism_Branch04,
	Pylon, Pylon_Branch01, Pylon_Branch02, Pylon_Branch03, Pylon_Branch04, Pylon_Branch05, Pylon_Branch06,
	EnergyShield_Branch06,
	Capitalism_Branch05,
	SuperWeapon = 700, SuperWeapon_Branch01, SuperWeapon_Branch02, SuperWeapon_Branch03, SuperWeapon_Branch04,
	SuperWeapon_Branch05, SuperWeapon_Branch06, SuperWeapon_Branch07, SuperWeapon_Branch08, SuperWeapon_Branch09,
	SuperWeapon_Branch10, SuperWeapon_Branch11,
	BlindBox = 720, BlindBox_Branch01, BlindBox_Branch02, BlindBox_Branch03, BlindBox_Branch04, BlindBox_Branch05,
	BlindBox_Branch06,
	Smile = 730, Smile_Branch01, Smile_Branch02, Smile_Branch03, Smile_Branch04, Smile_Branch05, Smile_Branch06,
	Bubbles = 740, Bubbles_Branch01, Bubbles_Branch02, Bubbles_Branch03, Bubbles_Branch04, Bubbles_Branch05,
	EnemyAtkModifier = 2000, EnemySpeedModifier, EnemyAtkSpeedModifier, EnemyHpModifier)
// clang-format on

/// How likely an offer of a tier is, by the number of rooms played.
struct TierData {
	Tier tier = Tier::Common;
	int minPart = 0; // the chance grows from this room on
	float baseChance = 0, perPartChance = 0, maxChance = 1;
	FIELDS(tier, minPart, baseChance, perPartChance, maxChance)

	/// In room `partNo`. The cap ends the growth, so that luck is worth as much late in a run as in its first room.
	float Chance(int partNo, float luck) const;
};
