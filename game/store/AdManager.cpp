/*
 * Keeps ad credits as two saved totals, earned and spent, and derives the unused ones: 5 earned
 * and 3 spent leave 2.
 */
#include "game/store/AdManager.h"

#include "game/core/EventManager.h"
#include "game/core/GamePlayerPrefs.h"

constexpr const char* EarnedCredits = "RewardAdCount";
constexpr const char* SpentCredits = "UseRewardAdCount";

int AdManager::AddRewardAdCount() {
	int count = GamePlayerPrefs::GetInt(EarnedCredits) + 1;
	GamePlayerPrefs::SetInt(EarnedCredits, count);
	// Comes after the write, so listeners that read the count find the new one.
	EventManager::TriggerEvent(GameConstant::EVENT_RESOURCE_UPDATE);
	return count;
}
int AdManager::GetUnusedRewardAdCount() { return GamePlayerPrefs::GetInt(EarnedCredits) - GamePlayerPrefs::GetInt(SpentCredits); }
