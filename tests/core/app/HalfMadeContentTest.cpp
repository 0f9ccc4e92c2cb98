#include <gtest/gtest.h>

#include "engine/app/App.h"
#include "engine/app/Check.h"
#include "tests/Content.h"

/// All of it: the world keeps only its first messages.
static std::string SaidByCheck(World& world) {
	testing::internal::CaptureStderr();
	CheckContent(world);
	return testing::internal::GetCapturedStderr();
}

TEST(HalfMadeContent, NoneAtAllIsAFault) {
	TempFolder empty;
	for (const std::string& folder : {empty.path, empty.path + "/missing"}) {
		World world({.assets = {folder}, .headless = true, .picture = false});
		EXPECT_EQ(CheckContent(world), 1) << folder;
	}
}

TEST(HalfMadeContent, IsToldWhatItLacks) {
	Content added{{"Config/RoleType/RoleTypeInfo.json", R"({"type": "RoleTypeSO", "RoleInfos": [
			{"roleType": "Eggplant", "canPossess": true}, {"roleType": "Sneak", "icon": "UI/Icons/Slime"}, {"roleType": "Pirate"}]})"},
	    {"Prefabs/AllItem/Enemy/Enemy_Eggplant.json", R"({"EnemyRange": {"roleType": "Eggplant"}})"},
	    {"Prefabs/AllItem/Enemy/Enemy_Woman.json", R"({"from": "Prefabs/AllItem/Enemy/Enemy_Zombie"})"},
	    {"Prefabs/AllItem/Enemy/Enemy_Sniper.json", R"({"EnemyRange": {"roleType": "Sniper"}})"},
	    {"Config/RoleProp/RoleProp_Sniper_Enemy.json",
	        R"({"type": "RoleProp", "Props": [{"propType": "AttackDamage", "baseValue": 5}]})"},
	    {"UI/Prefabs/Trap.json", R"({"from": "UI/Widgets/Modal", "ModalPanel": {}})"},
	    {"Config/Item/Nameless.json", R"({"type": "ItemDataSO"})"},
	    {"Prefabs/Weapon/Bullet/skill_bullet/item_skill/Yodel.json", R"({"ItemSkillBase": {}})"},
	    {"Config/CrazyStageSO.json", R"({"type": "CrazyStageSO", "CardInfos": [{"cardType": "Actor", "roleType": "Sneak"}]})"},
	    {"Config/GotchaConfig.json", R"({"type": "GotchaDataSo", "itemDataList": [{"itemKey": "skin999", "weight": 1}]})"},
	    {"UI/Prefabs/Blank.json", R"({"from": "Prefabs/Device/Advert", "AdvertScreen": {"progress": null}})"}};
	World world({.assets = {AssetsFolder(), added.Folder()}, .headless = true, .picture = false});
	std::string said = SaidByCheck(world);
	for (const char* lack :
	    {"Eggplant names no icon", "Still free are Goobin VendMachine", "no body 'Prefabs/AllItem/Player/Player_Eggplant'",
	        "RoleProp_Eggplant_Enemy'", "Dead_Eggplant'", "no enemy 'Prefabs/AllItem/Enemy/Enemy_Sneak'",
	        "Enemy_Woman: its roleType is not Woman", "no text 'ItemName:Nameless'", "icon_Nameless'",
	        "Nameless: it needs a price", "Sniper_Enemy' gives it no Hp", "Enemy_Sniper: it has an AttackDamage, but no weapon",
	        "Trap: Window/Close does nothing", "AdvertScreen needs an object for its field 'progress'",
	        "Yodel: nothing brings it", "no text 'RoleCardDesc:Sneak'", "there is no skin999"})
		EXPECT_NE(said.find(lack), said.npos) << lack << "\nis not among\n" << said;
	EXPECT_EQ(said.find("Player_Sneak"), said.npos); // it can't be swallowed

	world.Instantiate("UI/Prefabs/Blank");
	world.Frame(0.1f); // it runs on without the component that would have crashed
}

TEST(HalfMadeContent, AnEffectIsToldThatItsSkillIsMissing) {
	Content added{{"Config/ItemDataControl.json", R"({"type": "ItemDataControl"})"}};
	World world({.assets = {added.Folder()}, .headless = true, .picture = false});
	std::string said = SaidByCheck(world);
	EXPECT_NE(said.find("no template for the effect Frighten"), said.npos) << said;
}

TEST(HalfMadeContent, ZonesAndRoomsAreToldWhatTheyLack) {
	const char* camp = R"({"from": "Entities/Prefabs/EndlessLevel/Garden/Garden_Rest"})";
	Content added{{"Entities/Prefabs/EndlessLevel/Garden/Garden_P0_Well.json", R"({"from": "Prefabs/Room/Plans/Camp"})"},
	    {"Entities/Prefabs/EndlessLevel/Garden/Garden_P11.json", R"({"from": "Entities/Prefabs/EndlessLevel/Garden/Garden_Rest",
			"children": {"Statue": {"ZonePlace": {"piece": "Gnome"}}, "Walls": {"LogicWallControl": {"standPointTrans": null}},
				"Enemies": {"children": {"Guest": {"from": "Prefabs/AllItem/Enemy/Enemy_Zombie"}}}}})"},
	    {"Entities/Prefabs/MainStage/Village/9_Well.json", R"({"from": "Entities/Prefabs/MainStage/Village/1_Green", "children": {
			"Enemies": {"EnemyContainer": {"needKillEnemyCount": 5}, "children": {"Cast": {"children": {"Crowd": {"children": {
				"Child": {"children": {"Captain": null}}}}}}}}}})"},
	    {"Entities/Prefabs/EndlessLevel/Garden/Garden_Elite_Nobody.json", camp},
	    {"Entities/Prefabs/EndlessLevel/Garden/Pond.json", R"({"from": "Prefabs/Room/Room", "children": {
			"Wave": {"EnemyPressureSpawner": {"enemyData": [{"enemyGo": "Enemy_Frog"}]}}}})"},
	    {"Entities/Prefabs/EndlessLevel/Moon/Moon_Boss.json", camp},
	    {"Config/EndlessStage/EndlessStage9.json", R"({"type": "EndlessStageConfig", "from": "Config/EndlessStage/EndlessStage1",
			"Parts": [{"partFolder": "Attic", "chapterNameKey": "ZoneGarden"}]})"}};
	World world({.assets = {AssetsFolder(), added.Folder()}, .headless = true, .picture = false});
	std::string said = SaidByCheck(world);
	for (const char* lack : {"Pond: no run will load it", "Pond: it has no floor", "Wave has nothing below SpawnPoints",
	         "no enemy 'Enemy_Frog'", "Wave only comes for those", "Garden_P0_Well: no run will load it", "Well: it needs a zone",
	         "Garden has more than ten rooms", "no piece 'Gnome'", "P11: it has no stand point",
	         "P11: it has no EnemyPressureSpawner", "P11: its needKillEnemyCount is 0, but 1 come",
	         "9_Well: it needs one Prefabs/Room/Captain", "9_Well: its needKillEnemyCount must lie above the 16",
	         "Nobody: it brings no elite", "Moon_Boss: no tower has its folder", "Moon_Boss: it must be a BossPart",
	         "Attic has no room 10", "Attic has no Rest room"})
		EXPECT_NE(said.find(lack), said.npos) << lack << "\nis not among\n" << said;
	EXPECT_EQ(said.find("Garden_P11: no run"), said.npos); // the number may end the name
}
