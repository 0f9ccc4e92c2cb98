/*
 * Turns building and farm progress into the slots and skill levels that a run starts with.
 */
#include "game/skills/rules/SkillControl.h"

#include "game/data/GameConfig.h"
#include "game/data/GameData.h"
#include "game/data/tables/EconomyTables.h"
#include "game/homebase/rules/BuilderDataControl.h"

int SkillControl::GetMaxHostageSlimeSlotNumber() {
	constexpr auto slots = RowFrom<BuilderItemType::SlimeSlot1>;
	// Counts down to the highest unlocked slot: with only 1 and 3 unlocked the result is 3. The
	// first slot is there even when nothing is unlocked.
	size_t count = slots.size();
	while (count > 1 && !BuilderDataControl::IsUnlock(slots[count - 1])) count--;
	return int(count);
}
int SkillControl::GetSlotNumber() { return GameConfig::Instance()->weaponSlimeMaxCount; }

int SkillControl::GetSkillLevel(SkillType type) {
	int level = 0;
	for (auto& row : SlimeLevelTemplate::Dic())
		if (TableField::WholeNumberOf(row->key) <= GameData::Instance()->GetMergeTopLevel())
			level += int(std::ranges::count(row->skill, type));
	return level;
}
