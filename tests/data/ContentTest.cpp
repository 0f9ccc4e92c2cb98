#include <gtest/gtest.h>

#include "game/data/EconomyTables.h"
#include "game/data/GameConfig.h"
#include "game/data/StageTables.h"

TEST(DataContent, X) {
	World world({.assets = {"assets"}});
	ConfigManager::Initialize();
	GameConfig::Instance();
	EXPECT_EQ(world.errorCount, 0);
	EXPECT_EQ(StageTemplate::Tem(5)->reward, "boss");
	EXPECT_EQ(PlayerPropTemplate::Tem(PropType::Hp, 1)->value, 100);
}
