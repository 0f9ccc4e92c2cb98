#pragma once
#include "engine/core/World.h"
#include "game/run/rules/CrazyStageSO.h"

class HostageSlime;
class LevelPart;

/// What a fight tells or asks the mode that is being played, or a panel. Those stand on the floor above, so no other file
/// of a fight names them.
namespace ModeCalls {
/// The player has crossed a room's start wall. In a race that may be the finish line.
void RoomWoke(LevelPart& room);
void RoomCleared(LevelPart& room);
/// The room's spawners have begun.
void WaveStarted();
/// An elite's or boss's death has won a room. If that decides the stage, the win is the player's before anything shows it.
void FinalBlow();
/// What follows then: ends the slow motion, and the stage if that was its last.
/// Where `room` is gone meanwhile, only the slow motion ends.
Task EndAfterFinalBlow(Ref<Component> room);
/// One of the two defences, not their simulation.
bool IsCityBattle();

/// A slime has been rescued, and the player chooses its weapon.
void OfferWeapon(HostageSlime& slime);
/// There is no place for it: the player chooses who stays.
void PartyIsFull(HostageSlime& slime);
// What boxes open:
void OfferCards(CrazyStageSO::CardType kind);
void OpenRelicShop();
void OpenSmithy();
void OpenEliteShop();
/// Health or gold: by the heart that lay in it from the start, or from a crate, or for an advert.
void RoomGave(bool byItsHeart);
/// The boss's room of the endless run is finished.
void BossCardTaken();
} // namespace ModeCalls
