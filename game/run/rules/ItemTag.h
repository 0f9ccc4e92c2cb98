#pragma once
#include "engine/core/Enum.h"

/// What an item is about. The elements among them turn into a status effect on the struck enemy.
ENUM(ItemTag, Hp, Damage, Critic, Defense, Move, Dodge, Item, Possess, NoPossess, SmallWeapon, Summon, Upgradeable, Upgrade,
    Initial, Thunder, Shield, Meteorite, Executioner, Flash, Turret, Chain, Frost, Parasite, Arcane, Usual, Fire, Ice, Water,
    Toxin, Hypnotized, Dot, Mech, None = 999)
