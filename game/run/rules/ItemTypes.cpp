/*
 * Gives each tier its colour and works out how likely a tier is in a given room.
 */
#include "game/run/rules/ItemTypes.h"

#include <algorithm>

Color ColorOfTier(Tier tier) {
	switch (tier) {
		case Tier::Common: return {1, 1, 1};
		case Tier::Uncommon: return {0, 1, 0.3529412f};
		case Tier::Rare: return {1, 0.2078431f, 0.9764706f};
		case Tier::Legendary: return {1, 0.5411765f, 0};
	}
	return {0, 0, 0};
}

float TierData::Chance(int partNo, float luck) const {
	// With minPart 2 and perPartChance 0.1, room 5 adds 0.2, while rooms up to 3 add nothing.
	float grown = std::max(0.0f, perPartChance * float(partNo - minPart - 1));
	return std::min(baseChance + grown, maxChance) * (1 + luck);
}
