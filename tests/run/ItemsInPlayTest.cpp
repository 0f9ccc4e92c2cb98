// The shipped items in a running room, and the check that keeps them true.
#include "engine/app/Check.h"
#include "engine/ui/Graphic.h"
#include "game/run/hud/BuffControl.h"
#include "game/run/rules/ItemDataControl.h"
#include "game/run/rules/PlayerGameState.h"
#include "tests/Fight.h"

// Takes the item from the catalogue by its key, so a test runs on the item's real data and not on
// a copy written here.
static void Gain(const char* key) { TheRun().AddItem(ItemDataControl::Instance()->GetItemData(key)); }

// The same hit comes twice, first on a slime that stands and then on one that dashes. The last
// check asks for more health than the first hit left, so a hit that was merely blocked would not
// pass unless something had healed the slime in between.
TEST(ItemsInPlay, TheBumperCarProtectsDuringADashOnly) {
	Fight fight;
	Gain("BumperCar");
	Gain("Airbag");
	PlayerBase& slime = fight.Player();
	DamageInfo hit;
	hit.dmg = 10;
	slime.TakeDamage(hit);
	int hurt = slime.CurrentHp;
	EXPECT_LT(hurt, slime.MaxHp);
	fight.Play(2);
	slime.Dash();
	// The second hit has to land while the dash still lasts, so only a moment passes here.
	fight.Play(0.05f);
	slime.TakeDamage(hit);
	EXPECT_GT(slime.CurrentHp, hurt);
}

TEST(ItemsInPlay, PossessionTimeComesInWholeSecondsAndNeverEndsAtOnce) {
	Fight fight;
	fight.Slime().ChangeToSlaveDirect("SoldierGun");
	ASSERT_TRUE(fight.PlayUntil([&] { return fight.Party().IsControlled(); }));
	ItemDataSO clock;
	clock.conditions = {ConditionType::OnDodge};
	clock.effects.emplace_back().effectType = ItemEffectType::EffectAttachDurationAdd;
	TheRun().AddItem(&clock);
	// Part of a second counts as a whole one: 3 s and 1.2 s make 5, not 4.2. Taking 5 s from 3
	// would give -2, but 0.1 s is left, so the possession doesn't end within the trigger itself.
	for (auto [seconds, left] : {std::pair(1.2f, 5.f), {-5.f, 0.1f}}) {
		fight.Play(0.1f);
		// Set after Play, so that no time runs off before the comparison.
		fight.Player().LeftAttachDuration = 3;
		// The run holds the item by its address, so the new value counts without adding the item
		// again.
		clock.effects[0].effectValue = seconds;
		TheRun().TriggerCondition(ConditionType::OnDodge, 0);
		EXPECT_FLOAT_EQ(fight.Player().LeftAttachDuration, left);
	}
	// The item is a local that is destroyed before the fight, so the run has to let go of it
	// first.
	TheRun().RemoveItem(&clock);
}

TEST(ItemsInPlay, ARingShowsHowFarThePlayerShoots) {
	Fight fight;
	SceneObject* ring = fight.world.Instantiate("Prefabs/Scene/AttackRange");
	// The first pass looks at the plain range at x 0, the second at x 3 with the range card taken
	// at the end of the first. The ring's scale is a diameter, hence twice the range.
	for (int cards = 0; cards < 2; cards++) {
		fight.Player().object->SetPosition({float(3 * cards), 0, 0});
		fight.Play(0.2f);
		EXPECT_NEAR(ring->LocalScale().x, 2 * fight.Player().AttackRange, 1e-3f);
		EXPECT_NEAR(ring->Position().x, fight.Player().object->Position().x, 0.01f);
		BuffControl::AddBuff(GameConstant::LootObject::BuffShootRange);
	}
}

TEST(ItemsInPlay, TheScreenCountsThePartnersWhoJoin) {
	Fight fight({{"Counter.json", R"({"CollectSlimeUI": {"currentNumberText": "Now"}, "children": {"Now": {"Text": {}}}})"}});
	SceneObject* counter = fight.world.Instantiate("Counter");
	for (int i = 0; i < 2; i++) TheRun().AddWeapon({}, nullptr, 1);
	EXPECT_EQ(counter->GetInChildren<Text>()->text, "2");
}

TEST(CatalogueCheck, NamesWhatACatalogueGetsWrong) {
	// Whetstone breaks the rules for effects and for both lists of required cards. Stranger is
	// marked as a relic but has neither text nor icon, while Outlaw lies in the relics' folder
	// without the mark.
	Content own({{"Config/Item/Whetstone.json",
	                 R"({"type": "ItemDataSO", "effects": [{"effectType": "EffectDashShield"}], "NeedPreWeaponCard": true,
				"PreWeaponCardList": ["Heart"], "PreItemCardList": ["Config/TaskConfig"]})"},
	    {"Config/Relic/Stranger.json", R"({"type": "ItemDataSO", "isRelic": true})"},
	    {"Config/Relic/Outlaw.json", R"({"type": "ItemDataSO"})"},
	    {"tables/TalentUnlockTemplate.txt", "1%^%Quantity%^%0%^%False%^%%^%%^%1%^%0"},
	    {"Config/EndlessStage/EndlessStage4.json", R"({"type": "EndlessStageConfig", "stageName": "Nowhere", "AdEnemy": ["None"],
				"Parts": [{"chapterNameKey": "NoZone"}]})"}});
	World world({.assets = {AssetsFolder(), own.Folder()}, .headless = true, .picture = false});
	CheckContent(world);
	std::string all;
	// The errors are joined so that a finding may stand anywhere in them. Further errors don't
	// fail the test, only a finding that is absent does.
	for (const std::string& error : world.errors) all += error + "\n";
	for (const char* finding : {"only under a condition WhenDash", "Heart is no weapon", "'Config/TaskConfig' is no other item",
	         "both a switch and a list", "no text 'ItemDesc:Stranger'", "icon_Stranger", "Outlaw.json: it lies among the relics",
	         "MapImage/Nowhere", "MapImage/NoZone", "no body 'Prefabs/AllItem/Player/Player_None'", "talent/icon_Quantity"})
		EXPECT_NE(all.find(finding), std::string::npos) << finding;
}

TEST(CatalogueCheck, NamesSlipsThatWouldLoadWithoutAWord) {
	// Each of these files can be read as it stands; what is wrong is a value or a name. The two
	// builder tabs, for one, both exist, but each waits for the other, so neither could ever be
	// unlocked.
	Content own({{"Config/Item/Whetstone.json",
	                 R"({"type": "ItemDataSO", "price": 0, "effects": [{"haveDuration": true, "haveMaxStack": true}]})"},
	    {"Config/SkinDataConfigSO.json", R"({"type": "SkinDataConfigSO", "skinDatas": [{"skinId": 31}, {"skinId": 31}]})"},
	    {"Config/LocalGiftCodes.json", R"({"type": "LocalGiftCodes", "codes": {"A": [{"name": "Diamnd"}]}})"},
	    {"Config/Ring.json", R"({"type": "BuilderDataControl", "builderList": [
				{"builderItemType": "TabMerge", "unlockCondition": {"preUnlockType": "TabOther"}},
				{"builderItemType": "TabOther", "unlockCondition": {"preUnlockType": "TabMerge"}}]})"},
	    {"scenes/Sign.json", R"({"Sign": {"TextLanguageAdapter": {"key": "Title:Strat"}}})"},
	    {"tables/IapTemplate.txt", "rewards_auto%^%%^%auto,mastr%^%Card:5,Cion:1"},
	    {"tables/IapResTemplate.txt", "card1%^%iap%^%slime.cardx%^%0%^%crd%^%60"}, {"tables/EnemyExpTemplate.txt", "1%^%6o"},
	    {"tables/GameUnlockTemplate.txt", "Sweping%^%1%^%0%^%600%^%"}});
	World world({.assets = {AssetsFolder(), own.Folder()}, .headless = true, .picture = false});
	CheckContent(world);
	std::string all;
	for (const std::string& error : world.errors) all += error + "\n";
	for (const char* finding : {"needs a price above 0", "needs its duration", "needs its maxStack",
	         "TabMerge waits for something", "skin 31 is there twice", "'Diamnd' is no ResType", "no text 'Title:Strat'",
	         "'mastr' is not in", "'Cion:1' is no reward", "'slime.cardx' is not sold", "'crd' is no resType",
	         "exp: '6o' is no number", "'Sweping' is no GameType"})
		EXPECT_NE(all.find(finding), std::string::npos) << finding;
}
