/*
 * Turns the current game type and the run's progress into levels and multipliers for enemies.
 * Tower and Stage give a config only while their own game type is played, so a null result sends
 * the caller on to the next mode or to the neutral value. Nothing is kept here: each call reads
 * the run's present zone and part number again.
 */
#include "game/flow/RunCurves.h"

#include "game/data/GameConfig.h"
#include "game/data/GameData.h"
#include "game/flow/EndlessStageControl.h"
#include "game/flow/StageControl.h"
#include "game/run/PlayerGameState.h"

using GameConstant::GameType;

static const EndlessStageConfig* Tower() {
	return GameData::CurrentGameType() == GameType::EndlessStage ? EndlessStageControl::Instance()->CurrentStageConfig : nullptr;
}
static const StageConfig* Stage() {
	return GameData::CurrentGameType() == GameType::MainStageNew ? StageControl::Instance()->CurrentStageConfig : nullptr;
}
static float InTower(const EndlessStageConfig::LevelPartDifficulty& curve) {
	auto* run = EndlessStageControl::Instance();
	return curve.GetBonusValue(run->CurrentZone, run->TheZonePartNo);
}
// A stage's curve holds what is added to 1, so a bonus of 0.5 gives 1.5; InTower takes the curve's
// value as the whole factor.
static float InStage(const StageConfig::LevelPartDifficulty& curve) {
	return 1 + curve.GetBonusValue(StageControl::CurrentPartNo());
}

RunCurves::Levels RunCurves::EnemyLevels(int level, bool isBoss) {
	if (GameData::CurrentGameType() == GameType::Race) return {1, 1, 1, 1};
	// Without this switch the boss and normal levels of the configs are ignored, and all four
	// values are the plain level.
	if (GameConfig::Instance()->IsNewEnemyLevelConfig) {
		if (auto* c = Tower())
			return {level, isBoss ? c->bossHpLevel : c->HpLevel, isBoss ? c->bossAtkLevel : c->AtkLevel, level};
		if (auto* c = Stage())
			return {level, isBoss ? c->bossHpLevel : c->HpLevel, isBoss ? c->bossAtkLevel : c->AtkLevel, level};
	}
	return {level, level, level, level};
}

float RunCurves::HpFactor(bool isBoss) {
	if (auto* c = Tower()) return InTower(isBoss ? c->BossHp : c->Hp);
	if (auto* c = Stage()) return InStage(isBoss ? c->BossHp : c->Hp);
	return 1;
}
float RunCurves::AttackFactor(bool isBoss) {
	// The item effect multiplies the curve: 2 with a modifier of -0.1 gives 1.8. HpFactor leaves
	// out its item share, which HpItemFactor returns apart.
	if (auto* c = Tower())
		return InTower(isBoss ? c->BossAtk : c->Atk) *
		    (1 + PlayerGameState::Instance()->GetEffectValue(ItemEffectType::EnemyAtkModifier));
	if (auto* c = Stage()) return InStage(isBoss ? c->BossAtk : c->Atk);
	return 1;
}
float RunCurves::AttackSpeedFactor(bool) { return 1; }
float RunCurves::SpeedFactor(bool) { return 1; }
float RunCurves::HpItemFactor() {
	return Tower() ? 1 + PlayerGameState::Instance()->GetEffectValue(ItemEffectType::EnemyHpModifier) : 1;
}
