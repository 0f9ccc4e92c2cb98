/*
 * Keeps one running sum for each resource and saves it after each change.
 */
#include "game/farm/rules/FarmDues.h"

#include <algorithm>

#include "game/data/GameData.h"

void FarmDues::Owe(GameConstant::ResType resType, int amount) {
	auto due = std::ranges::find(dues, resType, &Due::resType);
	if (due == dues.end()) due = dues.insert(due, {resType, 0});
	// With 30 owed, settling 30 adds -30 and the entry goes.
	if ((due->amount += amount) <= 0) dues.erase(due);
	SaveData();
}

void FarmDues::PayAll() {
	// The list is emptied before paying, so the loop walks its own copy.
	for (const Due& due : std::exchange(dues, {})) GameData::Instance()->AddResourceByType(due.resType, due.amount);
	SaveData();
}
