/*
 * Works out enemy levels and strength factors for the mode being played. Small helpers fetch the
 * mode's settings and give null, or a factor of 1, in other modes; the public functions take the
 * first that answers. Nothing is stored here, so an answer holds only for the zone, part or wave
 * at the time of the call.
 */
#include "game/flow/rooms/RunCurves.h"

#include "game/data/GameConfig.h"
#include "game/data/GameData.h"
#include "game/data/tables/StageTables.h"
#include "game/flow/rules/EndlessStageControl.h"
#include "game/flow/rules/StageControl.h"
#include "game/flow/stage/MainStageManager.h"
#include "game/modes/city/CrazyStageManager.h"
#include "game/modes/rules/PotatoStageControl.h"
#include "game/modes/survive/SurviveStageManager.h"
#include "game/run/rules/ModeReach.h"
#include "game/run/rules/PlayerGameState.h"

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
// A stage's curve holds what is added to 1, so 0.25 gives 1.25. The tower's value above is used as
// the whole factor.
static float InStage(const StageConfig::LevelPartDifficulty& curve) {
	return 1 + curve.GetBonusValue(StageControl::CurrentPartNo());
}

static bool InWaves() { return GameData::CurrentGameType() == GameType::Potato; }
// Takes both curves as member pointers and leaves the choice to Factor. Outside the waves it is 1,
// so callers can multiply by it unasked.
static float InWave(bool isBoss, PotatoStageControl::Curve ofBosses, PotatoStageControl::Curve ofOthers) {
	return InWaves() ? PotatoStageControl::Instance()->Factor(isBoss, ofBosses, ofOthers) : 1;
}
// The effect is a share: 0.2 gives 1.2, and -0.2 gives 0.8.
static float ByItems(ItemEffectType modifier) { return 1 + TheRun().GetEffectValue(modifier); }
/// The row of the stage that is being played, in the modes that keep theirs in tables.
static const StageRow* Row() {
	switch (GameData::CurrentGameType()) {
		case GameType::MainStage: return MainStageManager::CurrentStageConfig();
		case GameType::SurviveStage: return SurviveStageManager::Instance()->CurrentStageConfig.get();
		case GameType::CrazyStage: return CrazyStageManager::Instance()->CurrentStageConfig.get();
		default: return nullptr;
	}
}

// Each offset counts from the plain level, not from the raised one. A boss at level 5 with
// difficult 3, difficultBossHP 6, difficultBossAtt 4 and resourceLV 2 gets {8, 11, 9, 7}; under
// the old scheme he gets 8 four times.
RunCurves::Levels RunCurves::EnemyLevels(int level, bool isBoss, const StageRow& row) {
	int raised = level + row.difficult;
	if (!GameConfig::Instance()->IsNewEnemyLevelConfig) return {raised, raised, raised, raised};
	return {raised, level + (isBoss ? row.difficultBossHP : row.difficultHP),
	    level + (isBoss ? row.difficultBossAtt : row.difficultAtt), level + row.resourceLV};
}

RunCurves::Levels RunCurves::EnemyLevels(int level, bool isBoss) {
	if (GameData::CurrentGameType() == GameType::Race) return {1, 1, 1, 1};
	if (const StageRow* row = Row()) return EnemyLevels(level, isBoss, *row);
	if (GameConfig::Instance()->IsNewEnemyLevelConfig) {
		// Here the settings replace the levels instead of adding to them: level 7 with HpLevel 3
		// and AtkLevel 4 gives {7, 3, 4, 1}. It is generic because the three modes have separate
		// config types with the same field names.
		auto of = [=](auto& c) {
			return Levels{level, isBoss ? c.bossHpLevel : c.HpLevel, isBoss ? c.bossAtkLevel : c.AtkLevel, 1};
		};
		if (auto* c = Tower()) return of(*c);
		if (auto* c = Stage()) return of(*c);
		if (auto* c = InWaves() ? PotatoStageControl::Instance()->CurrentStageConfig : nullptr) return of(*c);
	}
	return {level, level, level, level};
}

float RunCurves::HpFactor(bool isBoss) {
	if (auto* c = Tower()) return InTower(isBoss ? c->BossHp : c->Hp);
	if (auto* c = Stage()) return InStage(isBoss ? c->BossHp : c->Hp);
	return InWave(isBoss, &PotatoStageConfig::BossHp, &PotatoStageConfig::Hp);
}
// Items count in the tower and in the waves, but not in a stage: a tower curve of 1.5 with a
// modifier of 0.2 gives 1.5 * 1.2 = 1.8.
float RunCurves::AttackFactor(bool isBoss) {
	if (auto* c = Tower()) return InTower(isBoss ? c->BossAtk : c->Atk) * ByItems(ItemEffectType::EnemyAtkModifier);
	if (auto* c = Stage()) return InStage(isBoss ? c->BossAtk : c->Atk);
	if (InWaves())
		return InWave(isBoss, &PotatoStageConfig::BossAtk, &PotatoStageConfig::Atk) * ByItems(ItemEffectType::EnemyAtkModifier);
	if (GameData::CurrentGameType() == GameType::CrazyStage) return CrazyStageManager::Instance()->EnemyAttack;
	return 1;
}
float RunCurves::AttackSpeedFactor(bool isBoss) {
	// InWave alone would give 1 here, but the items' factor would still apply in other modes.
	if (!InWaves()) return 1;
	return InWave(isBoss, &PotatoStageConfig::BossAttackSpeed, &PotatoStageConfig::AttackSpeed) *
	    ByItems(ItemEffectType::EnemyAtkSpeedModifier);
}
float RunCurves::SpeedFactor(bool isBoss) {
	return InWave(isBoss, &PotatoStageConfig::BossMoveSpeed, &PotatoStageConfig::MoveSpeed);
}
// Kept apart from HpFactor, which leaves items out; whoever needs both must multiply them.
float RunCurves::HpItemFactor() { return ModeReach::Enemies() ? ByItems(ItemEffectType::EnemyHpModifier) : 1; }
