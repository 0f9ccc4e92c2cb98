#include "game/skills/rules/SkillControl.h"

#include "game/data/GameConfig.h"
#include "game/data/GameData.h"
#include "game/data/tables/EconomyTables.h"
#include "game/homebase/rules/BuilderDataControl.h"

int SkillControl::GetMaxHostageSlimeSlotNumber() {
	int slots = 5;
	while (slots > 1 && !BuilderDataControl::IsUnlock(BuilderItemType(int(BuilderItemType::SlimeSlot1) + slots - 1))) slots--;
	return slots;
}
int SkillControl::GetSlotNumber() { return GameConfig::Instance()->weaponSlimeMaxCount; }

int SkillControl::GetSkillLevel(SkillType type) {
	int level = 0;
	for (auto& row : SlimeLevelTemplate::Dic())
		if (TableField::WholeNumberOf(row->key) <= GameData::Instance()->GetMergeTopLevel())
			level += int(std::ranges::count(row->skill, type));
	return level;
}
