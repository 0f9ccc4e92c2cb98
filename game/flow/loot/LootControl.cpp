#include "game/flow/loot/LootControl.h"

#include "game/data/GameData.h"

using namespace GameConstant;

/// Until loot lies on the ground it goes straight to the player.
void LootControl::ThrowRes(LootObject loot, int count, Vec3, int) {
	auto type = FromText<ResType>(ToText(loot));
	if (!type || count <= 0) return;
	bool ofTheRun = *type == ResType::Gold || *type == ResType::Hammer || *type == ResType::Key;
	if (ofTheRun)
		GameData::Instance()->AddTempRes(*type, count);
	else
		GameData::Instance()->AddResourceByType(*type, count);
}
