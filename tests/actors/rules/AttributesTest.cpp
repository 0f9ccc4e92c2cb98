/*
 * Checks the numbers and rules that describe roles and the player: values that grow by level,
 * upgrades that are bought, the catalogue of roles with its locks, and a pointer that turns to its
 * target. Small tables written here stand in front of the game's own assets, so the expected
 * numbers can be worked out by hand. Saves go to a temporary folder that outlives the world, and
 * starting a new world on the same folder plays the part of a restart.
 */
#include <gtest/gtest.h>

#include <set>

#include "engine/app/App.h"
#include "game/actors/PropHolder.h"
#include "game/actors/rules/PlayerPropManager.h"
#include "game/actors/rules/PropConfig.h"
#include "game/actors/rules/RoleTypeSO.h"
#include "game/core/save/GamePlayerPrefs.h"
#include "game/data/tables/StringTemplate.h"
#include "tests/Content.h"

using GameConstant::RoleType;

namespace {
// The order of the members matters: both folders must exist before the constructor starts a world,
// and the world is destroyed before them.
struct Attributes : testing::Test {
	Content content{
	    {"tables/PlayerPropTemplate.txt", "Hp:1%^%100%^%40%^%\n%-%Hp:2%^%112%^%110%^%\n%-%Hp:3%^%130%^%210%^%"},
	    {"Table.json", R"({"type": "RoleProp", "Props": [
			{"propType": "Hp", "baseValue": 2.5, "addValue": 1}, {"propType": "Hp", "baseValue": 99}]})"},
	    {"Holder.json", R"({"PropHolder": {"customProp": "Table"}})"},
	    {"Pointer.json", R"({"children": {"Target": {"position": [2, 0, 0]}, "Arrow": {"AimLookAt":
			{"rootTrans": "/", "targetTrans": "Target", "OnlyRotate": true, "DisableWhenMinDistance": true}}}})"},
	    {"Config/RoleType/RoleTypeInfo.json", R"({"type": "RoleTypeSO", "RoleInfos": [
			{"roleType": "Zombie", "canPossess": true, "brokenType": "Zombie"},
			{"roleType": "Tank", "specialRole": true, "needCard": 30, "canPossess": true, "brokenType": "OilLeak"},
			{"roleType": "Orc", "specialRole": true, "isShowInShop": true, "needCard": 10},
			{"roleType": "RaceTaxi", "canPossess": true}]})"},
	};
	TempFolder saves;
	std::optional<World> world;

	Attributes() { Start(); }
	// Saves, then replaces the world with a new one on the same folder. Pointers fetched from the
	// old world are invalid afterwards and have to be fetched again.
	void Start() {
		if (world) GamePlayerPrefs::SaveImmediate();
		world.emplace(World::Options{.assets = {AssetsFolder(), content.Folder()}, .dataDir = saves.path});
	}
};
} // namespace

TEST_F(Attributes, ARolesTableGrowsWithTheLevelAndRoundsHalvesToEven) {
	PropHolder& holder = *world->Instantiate("Holder")->GetComponent<PropHolder>();
	// The value is 2.5 + 1 * (level - 1), so level 3 gives 4.5. As whole numbers, 2.5 becomes 2
	// and 3.5 becomes 4. The second Hp entry of 99 is passed over. Level 0 gives 0, while a
	// property that isn't in the table gives the caller's fallback of -1.
	EXPECT_EQ(holder.GetPropValueF(PropType::Hp, 3, -1), 4.5f);
	EXPECT_EQ(holder.GetPropValueInt(PropType::Hp, 1, -1), 2);
	EXPECT_EQ(holder.GetPropValueInt(PropType::Hp, 2, -1), 4);
	EXPECT_EQ(holder.GetPropValueF(PropType::Hp, 0, -1), 0);
	EXPECT_EQ(holder.GetPropValueF(PropType::Dodge, 0, -1), -1);
}

TEST_F(Attributes, UpgradesThatWereBoughtAreThereAfterARestart) {
	PlayerPropManager* props = PlayerPropManager::Instance();
	EXPECT_EQ(props->GetCurrentProp(PropType::Hp), 100);
	EXPECT_EQ(props->GetCurrentProp(PropType::Dodge), 0);
	// The price of the next step stands in the row of the present level: 40 beside 100, then 110
	// beside 112. PropLevelUp returns the gain, here 112 - 100 = 12. In the last row there is no
	// next step, so its price of 210 isn't asked for.
	EXPECT_EQ(props->GetNextLevelPropTem(PropType::Hp)->price, 40);
	EXPECT_EQ(props->PropLevelUp(PropType::Hp), 12);
	EXPECT_EQ(props->GetCurrentPropLevel(PropType::Hp), 1);

	Start();
	props = PlayerPropManager::Instance();
	EXPECT_EQ(props->GetCurrentProp(PropType::Hp), 112);
	EXPECT_EQ(props->GetNextLevelPropTem(PropType::Hp)->price, 110);
	EXPECT_EQ(props->PropLevelUp(PropType::Hp), 18);
	EXPECT_FALSE(props->GetNextLevelPropTem(PropType::Hp));
}

TEST_F(Attributes, AnUpgradableOneGrowsByItsFormula) {
	struct {
		bool even;
		std::vector<int> levels;
		int level;
		float value;
	} cases[] = {{true, {}, 0, 0}, {true, {}, 4, 16}, {true, {}, 25, 48}, {false, {}, 4, 32}, {true, {7, 3}, 2, 0},
	    {true, {7, 3}, 5, 10}, {true, {7, 3}, 7, 12}, {false, {7, 3}, 99, 17}};
	for (auto& c : cases) {
		PropBase prop;
		prop.baseValue = 10, prop.addValue = 2, prop.constValue = 0.5f;
		prop.IsNormalSumFormula = c.even;
		prop.updateLevelList = c.levels;
		EXPECT_EQ(prop.GetValue(c.level), c.value) << "case " << &c - cases;
	}
}

TEST_F(Attributes, AllThatAreShownHaveAName) {
	EXPECT_TRUE(PropConfig::Instance()->IsPropNeedShow(PropType::Hp));
	EXPECT_FALSE(PropConfig::Instance()->IsPropNeedShow(PropType::ScreenShake));
	for (auto& shown : PropConfig::Instance()->propDataList)
		EXPECT_NE(StringTemplate::TextOf(shown.ShowNameKey), shown.ShowNameKey);
}

TEST_F(Attributes, SpecialRolesAreLockedUntilBoughtAndStayUnlocked) {
	// A saved value of 2 must not count as unlocked, as the check on Orc shows.
	GamePlayerPrefs::SetInt("Unlock_Orc", 2);
	RoleTypeSO* roles = RoleTypeSO::Instance();
	EXPECT_TRUE(roles->IsRoleUnlock(RoleType::Zombie));
	EXPECT_FALSE(roles->IsRoleUnlock(RoleType::Orc));
	EXPECT_FALSE(roles->IsRoleUnlock(RoleType::Mummy)) << "the catalogue doesn't know it";
	EXPECT_EQ(roles->GetRandomUnlockSpecialRoleType(), RoleType::None);
	ASSERT_EQ(roles->GetAllSpecialRoleInfos().size(), 2u);
	// Orc needs 10 cards and Tank 30, though Tank comes first in the catalogue.
	EXPECT_EQ(roles->GetAllSpecialRoleInfos()[0].roleType, RoleType::Orc) << "the cheapest first";
	ASSERT_EQ(roles->GetAllShopRoleInfos().size(), 1u);

	roles->UnlockRoleType(RoleType::Tank);
	EXPECT_TRUE(roles->IsRoleUnlock(RoleType::Tank));
	Start();
	// Tank is the one special role unlocked by now, so the random draw has a single possible
	// result.
	EXPECT_EQ(RoleTypeSO::Instance()->GetRandomUnlockSpecialRoleType(), RoleType::Tank);
}

TEST_F(Attributes, ARandomBodyMayBeLockedButIsNoRaceCar) {
	std::set<RoleType> drawn;
	// A hundred draws make it all but certain that both turn up. Tank is drawn although it is
	// locked, Orc can't be possessed, and RaceTaxi is left out although it can.
	for (int i = 0; i < 100; i++) drawn.insert(RoleTypeSO::Instance()->GetRandomUnlockPossessRoleType());
	EXPECT_EQ(drawn, (std::set{RoleType::Zombie, RoleType::Tank}));
}

TEST_F(Attributes, APointerTurnsOnlyBeyondItsLeastDistance) {
	SceneObject* pointer = world->Instantiate("Pointer");
	// At 2 m the arrow must keep its direction, and at 3 m it must turn, so the default least
	// distance lies in between.
	world->Frame(0.1f);
	EXPECT_LT(Angle(pointer->Find("Arrow")->Forward(), Forward), 0.1f);
	pointer->Find("Target")->SetPosition({3, 0, 0});
	world->Frame(0.1f);
	EXPECT_LT(Angle(pointer->Find("Arrow")->Forward(), Right), 0.1f);
}
