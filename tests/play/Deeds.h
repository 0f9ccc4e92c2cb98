#pragma once
#include "game/run/rules/ItemDataSO.h"
#include "tests/play/ProvingGround.h"

class ItemShop;

/// What items wait for, done as a player does it: nothing is only reported.
namespace Deeds {
struct Deed {
	std::function<void(ProvingGround&)> act; // none: it is so already
	float times = 1; // that the effect counts then
};
/// What brings about a condition as often as the effect can count.
Deed For(ConditionType condition, const EffectData& effect);

/// So many partners who only stand by, each with another weapon.
Deed WithPartners(int count);

/// A hit of his own on somebody far away who survives it.
void Strike(ProvingGround& ground, DamageInfo hit = {});
void EnterRoom(ProvingGround& ground);
/// Charges in full, and lets go.
void UseChargedSkill(ProvingGround& ground);
/// Opens the item shop, presses that, and leaves.
void VisitShop(ProvingGround& ground, void (ItemShop::*press)() = nullptr);
} // namespace Deeds
