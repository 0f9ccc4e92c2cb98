#include "game/enemies/EnemyRewards.h"

#include <cmath>

#include "game/data/GameConfig.h"
#include "game/data/GameData.h"
#include "game/enemies/EnemyBase.h"
#include "game/enemies/EnemyContainer.h"
#include "game/flow/EndlessStageControl.h"
#include "game/flow/LevelPart.h"
#include "game/flow/LootControl.h"
#include "game/run/PlayerGameState.h"

using namespace GameConstant;

namespace {

void ThrowGold(int gold, Vec3 at, int piles = -1) {
	LootControl::ThrowRes(LootObject::Gold,
	    int(std::nearbyint((1 + TheRun().GetEffectValue(ItemEffectType::EffectCoinMulti)) * float(gold))), at, piles);
}

/// Now and then a hammer, as long as the player has use for it.
void MaybeThrowHammer(EnemyContainer& room, Vec3 at) {
	int hammers = GameData::Instance()->GetTempResByType(ResType::Hammer);
	if (!room.world->random.Chance(GameConfig::Instance()->hammerDropRatio) || room.HammerDropNumber > 1) return;
	if (hammers >= 2 * TheRun().GetHostageSlimeCount()) return;
	LootControl::ThrowRes(LootObject::Hammer, 1, at);
	room.HammerDropNumber++;
}

void PayInTower(EnemyBase& enemy, EnemyContainer& room, Vec3 at) {
	bool finished = EndlessStageControl::Instance()->IsCurrentLevelPartFinish();
	bool bossRoom = room.levelPart && room.levelPart->IsBossPart;
	if (enemy.IsBoss()) {
		if (!finished) ThrowGold(room.gold, at, room.world->random.Inclusive(10, 19));
		TheRun().ChanceToGetToken();
	} else if (enemy.roleType != RoleType::BombBarrel && !enemy.IsSupportEnemy && !bossRoom && !finished &&
	    !enemy.IsStaticProp()) {
		ThrowGold(room.avgGold, at);
	}
	if (!finished) MaybeThrowHammer(room, at);
}
} // namespace

void EnemyRewards::Pay(EnemyBase& enemy, Vec3 dropPoint) {
	auto* room = EnemyContainer::Instance();
	if (enemy.IsCancelControl || !room || !enemy.object->IsActive()) return;
	if (enemy.world->ActiveScene() == SCENE_ENDLESS) PayInTower(enemy, *room, dropPoint);
}
