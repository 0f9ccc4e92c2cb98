/*
 * Decides what a fallen enemy leaves behind. Pay picks the mode, mostly by the active scene, and
 * hands over to one routine, which throws the loot. In the modes with a room budget, common
 * enemies pay the room's avgGold, while elites and bosses have rewards of their own. The shop
 * after an elite and the reward after a boss run as coroutines that hold the room and not the
 * enemy; rewardsDue counts the shops still open, and IsChoiceDue reports it.
 */
#include "game/enemies/EnemyRewards.h"

#include <cmath>

#include "engine/nav/Navigation.h"
#include "game/actors/PropHolder.h"
#include "game/actors/companions/SonSlimeContainer.h"
#include "game/core/GameManager.h"
#include "game/core/ResMgr.h"
#include "game/core/util/Bonus.h"
#include "game/core/util/Numbers.h"
#include "game/core/util/TavroUtils.h"
#include "game/data/GameConfig.h"
#include "game/data/GameData.h"
#include "game/data/WeaponData.h"
#include "game/enemies/EnemyBase.h"
#include "game/enemies/EnemyContainer.h"
#include "game/flow/loot/LootControl.h"
#include "game/flow/loot/Pickups.h"
#include "game/flow/rooms/LevelPart.h"
#include "game/flow/rooms/ModeCalls.h"
#include "game/flow/rooms/RoomFinish.h"
#include "game/flow/rules/DifficultDataControl.h"
#include "game/flow/rules/EndlessStageControl.h"
#include "game/modes/rules/PotatoStageControl.h"
#include "game/modes/survive/SurviveStageManager.h"
#include "game/modes/waves/PotatoManager.h"
#include "game/run/hud/BuffControl.h"
#include "game/run/panels/RewardShops.h"
#include "game/run/rules/PlayerGameState.h"
#include "game/ui/widgets/GainPopups.h"

using namespace GameConstant;
using EnemyType = EnemyBase::EnemyType;

namespace {
constexpr float SlowMotion = 0.2f; // time scale after an elite or a boss has fallen, for a second

// Halves go to the even neighbour in the usual rounding mode: 2.5 gives 2 and 3.5 gives 4.
int Rounded(float gold) { return int(std::nearbyint(gold)); }
int WithCoinItems(int gold) { return WithBonus(gold, TheRun().GetEffectValue(ItemEffectType::EffectCoinMulti)); }
void ThrowGoldRain(int gold, Vec3 at) { LootControl::ThrowRes(LootObject::Gold, at, gold, TavroUtils::RandomInt(10, 19)); }
/// Also once the boss is gone: each henchman who falls with him would pay the whole room's gold.
bool IsBossRoom(const EnemyContainer& room) {
	// In MainStageNew a boss room has a quota of 1, so 120 gold gives an avgGold of 120.
	// RemoveEnemy has lowered IsBossPart by the time the henchmen fall, hence the second test on
	// the room's type.
	return room.levelPart && (room.levelPart->IsBossPart || room.levelPart->partType == LevelPart::PartType::BossPart);
}
bool CarriesGold(const EnemyBase& enemy) { return enemy.roleType != RoleType::BombBarrel && !enemy.IsSupportEnemy; }

float AmountOf(const GameConfig::ResDropWeight& row, const EnemyBase& enemy) {
	// The level counts from 1, so an enemy of level 1 passes 0 steps of growth.
	return GameConfig::GrownCount(row.baseCount, row.addRatio, enemy.ResLevel() - 1);
}
void ThrowAnyResource(const EnemyBase& enemy) {
	auto row = GameConfig::Instance()->GetDropRes();
	if (row.lootObject != LootObject::None)
		LootControl::ThrowRes(row.lootObject, enemy.object->Position(), int(AmountOf(row, enemy)));
}

/// Now and then a hammer, as long as the player has use for it.
void MaybeThrowHammer(EnemyContainer& room, Vec3 at) {
	int hammers = GameData::Instance()->GetTempResByType(ResType::Hammer);
	// At most two in a room: the drop number passes at 0 and 1 and stops at 2.
	if (!room.world->random.Chance(GameConfig::Instance()->hammerDropRatio) || room.HammerDropNumber > 1) return;
	// Two hammers for each weapon are enough: with three weapons, a player who holds six gets no
	// more.
	if (hammers >= 2 * int(TheRun().SlimeWeaponDataList.size())) return;
	LootControl::ThrowRes(LootObject::Hammer, at, 1);
	room.HammerDropNumber++;
}

// The two routines go on without the enemy, which is put away in the same frame.

Task ShowEliteShop(Ref<EnemyContainer> room) {
	// Raised before the first wait, so IsChoiceDue is true throughout the slow motion and not just
	// once the shop is open.
	room->rewardsDue++;
	co_await NextFrame();
	TavroUtils::TimeScale(SlowMotion);
	co_await RealSeconds(1);
	// The time scale is put back before the room is checked, so the game doesn't stay slow if the
	// room has gone meanwhile.
	TavroUtils::ResetTimeScale();
	co_await Seconds(0.1);
	if (!room) co_return;
	// Looks at the room again, since it may vanish while the shop is open. Each way out with a
	// living room has to come through here, or the choice would stay due.
	auto leadOn = [room] {
		if (room) room->rewardsDue--;
	};
	if (GameManager::IsOver()) co_return leadOn(); // he may have fallen too
	ModalPanel::InTurn([leadOn] { EliteShop::GetEliteShop()->Open(leadOn); });
}

Task ShowBossRes(Ref<EnemyContainer> room, Vec3 at) {
	co_await NextFrame();
	if (!room) co_return;
	TavroUtils::SlowMotion(SlowMotion, 1);
	// Moves the drop from where the boss died to a point on the navigation mesh, looking up to 5
	// around.
	room->world->Get<Navigation>().NearestPoint(at, 5, &at);
	auto* run = EndlessStageControl::Instance();
	// In an unfinished part the boss item is thrown on the ground; in a finished one RoomFinish
	// shows the reward, if the room has one.
	if (!run->IsCurrentLevelPartFinish())
		LootControl::ThrowBossItem(at);
	else if (auto* finish = room->levelPart ? room->levelPart->object->GetInChildren<RoomFinish>(true) : nullptr)
		finish->ShowBossReward();
	DifficultGameData& ladder = DifficultGameData::Instance();
	int point = ladder.GetEffectiveQuestPoint(); // this kill may open the next
	if (ladder.BossKill(run->CurrentZone)) FirstKillResTipPanel::ShowFirstKillPanel(point, run->CurrentZone);
}

// ---- Mode by mode

void PayInChapter(EnemyBase& enemy) {
	Vec3 at = enemy.object->Position();
	// A boss leaves the key and nothing else, and doesn't touch the weapon counter.
	if (enemy.IsBoss()) return LootControl::ThrowItem(LootObject::Key, at, true);
	ThrowAnyResource(enemy);
	auto* slots = SonSlimeContainer::Instance();
	if (GameData::CurrentGameType() != GameType::MainStage || !slots) return;
	int& kills = slots->CurrentKillNumberBeforeDrop;
	// The counter is compared before it goes up, and being a reference it lives on in the slots.
	// With a count of 10, the first ten kills see 0 to 9 and the eleventh is due. A weapon that
	// drops, due or not, sets it back to 0.
	bool due = kills++ >= GameConfig::Instance()->DropSmallWeaponCount;
	LootObject weapon = SmallWeaponSO::Instance()->GetRandomLootByStageLevel(
	    GameManager::Instance()->GetCurrentStageLevel(), due, slots->CheckEmptySlot(), slots->GetSmallWeaponTypes());
	if (weapon != LootObject::None) {
		kills = 0;
		LootControl::ThrowWeapon(weapon, at);
	} else if (LootObject item = GameConfig::Instance()->GetDropItem().lootObject; item != LootObject::None) {
		LootControl::ThrowItem(item, at, false);
	}
}

void PayInMainStage(EnemyBase& enemy, EnemyContainer& room) {
	Vec3 at = enemy.object->Position();
	if (enemy.enemyType == EnemyType::Elite) {
		// An elite pays the whole budget of the room at once, where a common enemy below pays one
		// share.
		ThrowGoldRain(room.gold, at);
		enemy.world->Run(ShowEliteShop(&room));
	} else if (enemy.enemyType == EnemyType::Boss) {
		ResMgr::InstantiatePrefab("Effect/Prefabs/stageSuccess_firework", Pose{at}, nullptr);
	} else if (enemy.roleType != RoleType::BombBarrel && !IsBossRoom(room)) {
		LootControl::ThrowRes(LootObject::Gold, at, room.avgGold);
	}
	MaybeThrowHammer(room, at);
}

void PayInCity(EnemyBase& enemy) {
	if (enemy.IsCrazyStageBoss) return;
	// Must come before AmountOf, which reads the level: outside a city battle the drops don't
	// grow.
	if (!ModeCalls::IsCityBattle()) enemy.SetResLevel(1);
	auto row = GameConfig::Instance()->GetDropRes();
	Vec3 at = enemy.object->Position();
	// The buff is a factor while WithBonus takes what goes on top, so a ratio of 1.5 is passed as
	// 0.5.
	if (row.lootObject != LootObject::None)
		LootControl::ThrowRes(row.lootObject, at,
		    WithBonus(CeilMul(1, AmountOf(row, enemy)), BuffControl::GetBuffRatio(LootObject::BuffResUp) - 1));
	if (enemy.IsBoss()) return LootControl::ThrowWeaponBox(at);
	if (TavroUtils::RandomInt(0, 99) > 10) return;
	LootObject item = GameConfig::Instance()->GetDropItem().lootObject;
	// This mode has no use for a Clock, so a Magnet falls in its place.
	if (item != LootObject::None) LootControl::ThrowItem(item == LootObject::Clock ? LootObject::Magnet : item, at, false);
}

void PayInTower(EnemyBase& enemy, EnemyContainer& room, Vec3 at) {
	// Once the part is finished, neither gold nor hammers fall, but a boss still gives its token
	// chance and its reward.
	bool finished = EndlessStageControl::Instance()->IsCurrentLevelPartFinish();
	if (enemy.IsBoss()) {
		if (!finished) ThrowGoldRain(WithCoinItems(room.gold), at);
		TheRun().ChanceToGetToken();
		// IsBoss is true for elites too, so the type decides between the shop and the boss reward.
		enemy.world->Run(enemy.enemyType == EnemyType::Elite ? ShowEliteShop(&room) : ShowBossRes(&room, at));
	} else if (CarriesGold(enemy) && !IsBossRoom(room) && !finished) {
		LootControl::ThrowRes(LootObject::Gold, at, WithCoinItems(room.avgGold));
	}
	if (!finished) MaybeThrowHammer(room, at);
}

void PayForWave(EnemyBase& enemy, Vec3 at) {
	const PotatoStageControl& waves = *PotatoStageControl::Instance();
	if (waves.IsNormalWave()) {
		// The shop box replaces this enemy's gold and doesn't come on top of it.
		if (PotatoManager::Instance()->CheckDropShopBox()) return LootControl::ThrowShopBox(at);
		// A GoldRate of 0.5 gives a factor of 1.5; at 5 gold for each enemy that is 7.5, rounded
		// to 8 before the coin items count. In the other waves common enemies pay nothing.
		float rate = 1 + enemy.propHolder->GetPropValueF(PropType::GoldRate, 1, 0);
		LootControl::ThrowRes(LootObject::Gold, at, WithCoinItems(Rounded(rate * float(waves.GetPerEnemyGold()))));
	} else if (enemy.IsBoss()) {
		LootControl::ThrowBossShopBox(at);
		if (!TheRun().HaveEffect(ItemEffectType::EffectZeroDollar)) {
			int gold = WithCoinItems(enemy.enemyType == EnemyType::Elite ? waves.GetEliteGold() : waves.GetBossGold());
			// Goes straight to the player's account instead of falling on the ground.
			GainRes(ResType::Gold, gold);
		}
		TheRun().ChanceToGetToken();
	}
}

void PayInWaves(EnemyBase& enemy, EnemyContainer& room, Vec3 at) {
	// KillAll marks the room as won before it kills, so the henchmen who go down with a boss pay
	// nothing.
	if (!room.IsActive || room.IsWon()) return;
	if (CarriesGold(enemy)) PayForWave(enemy, at);
	MaybeThrowHammer(room, at);
	if (!enemy.IsBoss()) return;
	// EndBossRoom will call KillAll again for this boss; isFinishing_ makes that second call
	// harmless.
	room.KillAll();
	PotatoManager::Instance()->WaveEnd();
}
} // namespace

bool EnemyRewards::IsChoiceDue() {
	auto* room = EnemyContainer::Instance();
	return room && room->rewardsDue > 0;
}

void EnemyRewards::Pay(EnemyBase& enemy, Vec3 dropPoint) {
	// Asks for an active object, so Pay has to run before the enemy is put away, as OnEnterDead
	// does.
	auto diedIn = [&](const char* scene) { return enemy.world->ActiveScene() == scene && enemy.object->IsActive(); };
	EnemyContainer* room = enemy.IsCancelControl ? nullptr : enemy.Room(); // who is spat out brings none of its gold
	if (diedIn(SCENE_MAINSTAGE)) {
		if (!enemy.IsCancelControl) PayInChapter(enemy);
	} else if (diedIn(SCENE_MAINSTAGE_NEWSCENE)) {
		if (room) PayInMainStage(enemy, *room);
	} else if (diedIn(SCENE_SURVIVESTAGE)) {
		ThrowAnyResource(enemy);
		// Counts a spat-out body as well, unlike the chapter and room modes, which give nothing
		// for one.
		SurviveStageManager::Instance()->KillOne();
	} else if (GameData::CurrentGameType() == GameType::CrazyStage) {
		PayInCity(enemy);
	} else if (diedIn(SCENE_ENDLESS)) {
		if (room) PayInTower(enemy, *room, dropPoint);
	} else if (diedIn(SCENE_POTATO)) {
		if (room) PayInWaves(enemy, *room, dropPoint);
	}
}
