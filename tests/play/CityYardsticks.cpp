/*
 * Measures loot in a proving ground: what a coin piece is worth on average, and what the purse
 * holds once everything dropped has been collected.
 */
#include "game/actors/QuibPlayer.h"
#include "game/enemies/EnemyBase.h"
#include "game/flow/loot/LootControl.h"
#include "game/flow/loot/Pickups.h"
#include "tests/play/Yardsticks.h"

using Answer = Futures::Answer;

Answer Yardsticks::CityCoins(ProvingGround& ground) {
	constexpr int Enemies = 800;
	return Futures::Of([&] {
		for (int i = 0; i < Enemies; i++) {
			EnemyBase& enemy = ground.Add("SoldierGun", ProvingGround::Middle + Forward * 24.0f);
			enemy.TakeDamage({.attacker = &ground.Slime(), .dmg = ProvingGround::Plenty});
			ground.Play(0.05f);
		}
		int coins = 0, pieces = 0;
		for (auto* piece : ground.world.FindAll<LootRes>())
			if (piece->resType == GameConstant::ResType::Coin) coins += piece->Price, pieces++;
		// 30 coins in 12 pieces give 2.5; without pieces the answer is 0, not 0/0.
		return Answer{pieces ? float(coins) / float(pieces) : 0};
	});
}

Answer Yardsticks::PurseInFight(ProvingGround& ground) {
	return Futures::Of([&] {
		// Collecting comes first, with play after it, so that the loot can arrive before the purse
		// is read.
		LootControl::Instance()->CollectAll(), ground.Play(3);
		return Purse(ground);
	});
}
