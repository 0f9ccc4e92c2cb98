/*
 * Gives CheckContent folders of assets that are unfinished or contain slips and checks what it
 * says about them. Most tests lay a small folder over the real assets, where a file with the same
 * path takes the place of the real one, then build a World without a picture and run the check.
 * Some look for pieces of text in everything that was printed. Others also count the errors, so
 * that one mistake may not bring a trail of further messages.
 */
#include <gtest/gtest.h>

#include "engine/app/App.h"
#include "engine/app/Check.h"
#include "tests/Content.h"

/// All of it: the world keeps only its first messages.
static std::string SaidByCheck(World& world) {
	// The capture begins when the world already exists, so what was said while building it is not
	// in the result. Captures can't be nested, so no caller may have one running.
	testing::internal::CaptureStderr();
	CheckContent(world);
	return testing::internal::GetCapturedStderr();
}

// Reads the bytes as they are, so a copy differs from the real file in nothing but what a test
// changes. A file that can't be opened gives an empty text, not an error.
static std::string RealFile(const std::string& path) {
	std::ifstream in(AssetsFolder() + "/" + path, std::ios::binary);
	return {std::istreambuf_iterator<char>(in), {}};
}

TEST(HalfMadeContent, NoneAtAllIsAFault) {
	TempFolder empty;
	// An empty folder and one that does not exist must both fail, or a check run on a wrong path
	// would look like a success.
	for (const std::string& folder : {empty.path, empty.path + "/missing"}) {
		World world({.assets = {folder}, .headless = true, .picture = false});
		EXPECT_EQ(CheckContent(world), 1) << folder;
	}
}

TEST(HalfMadeContent, IsToldWhatItLacks) {
	// All of these can be read as JSON; what they lack lies in how they fit together. Eggplant,
	// for one, may be possessed and has an enemy, but no icon, no body for the player, no RoleProp
	// and no dead figure. Woman builds on the zombie and so keeps a roleType that does not fit her
	// file name.
	Content added{{"Config/RoleType/RoleTypeInfo.json", R"({"type": "RoleTypeSO", "RoleInfos": [
			{"roleType": "Eggplant", "canPossess": true}, {"roleType": "Sneak", "icon": "UI/Icons/Slime"}, {"icon": "UI/Icons/Slime"}]})"},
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
	    {"UI/Prefabs/Blank.json",
	        R"({"from": "Prefabs/Device/Advert", "AdvertScreen": {"progress": null, "countdown": "Nowhere"}})"}};
	World world({.assets = {AssetsFolder(), added.Folder()}, .headless = true, .picture = false});
	std::string said = SaidByCheck(world);
	// Pieces of the messages, not whole ones. Further messages are allowed here, since one file
	// may lack several things.
	for (const char* lack : {"Eggplant names no icon", "Still free are Goobin VendMachine",
	         "no body 'Prefabs/AllItem/Player/Player_Eggplant'", "RoleProp_Eggplant_Enemy'", "Dead_Eggplant'",
	         "no enemy 'Prefabs/AllItem/Enemy/Enemy_Sneak'", "Enemy_Woman.json: its roleType is not Woman",
	         "no text 'ItemName:Nameless'", "icon_Nameless'", "Nameless.json: it needs a price", "Sniper_Enemy' gives it no Hp",
	         "Enemy_Sniper.json: it has an AttackDamage, but no weapon", "Trap.json: Window/Close does nothing",
	         "AdvertScreen needs an object for its field 'progress'", "countdown: refers to nothing",
	         "Yodel.json: nothing brings it", "no text 'RoleCardDesc:Sneak'", "there is no skin999"})
		EXPECT_NE(said.find(lack), said.npos) << lack << "\nis not among\n" << said;
	// Sneak is listed without canPossess, so it must not be asked for a body as Eggplant is.
	EXPECT_EQ(
	    said.find("RoleTypeInfo.json: there is no body 'Prefabs/AllItem/Player/Player_Sneak"), said.npos); // can't be swallowed

	// In Blank the AdvertScreen has its field 'progress' set to null, the one that the check above
	// says it needs.
	world.Instantiate("UI/Prefabs/Blank");
	world.Frame(0.1f); // it runs on without the component that would have crashed
}

TEST(HalfMadeContent, AnEffectIsToldThatItsSkillIsMissing) {
	// The real assets are left out on purpose: this bare ItemDataControl is all there is, so an
	// effect that the code knows finds no template.
	Content added{{"Config/ItemDataControl.json", R"({"type": "ItemDataControl"})"}};
	World world({.assets = {added.Folder()}, .headless = true, .picture = false});
	std::string said = SaidByCheck(world);
	EXPECT_NE(said.find("no template for the effect Frighten"), said.npos) << said;
}

TEST(HalfMadeContent, ZonesAndRoomsAreToldWhatTheyLack) {
	// One and the same content for two files, Garden_Elite_Nobody and Moon_Boss. What is asked of
	// it depends on the name: the first must bring an elite, the second must be a BossPart.
	const char* camp = R"({"from": "Entities/Prefabs/EndlessLevel/Garden/Garden_Rest"})";
	// A null takes away something that the base brings: 9_Well loses its Captain this way and
	// Garden_P11 its stand point. Garden_P11 also places one zombie as a guest while its
	// needKillEnemyCount is 0, which gives the message that 1 come.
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
	for (const char* lack :
	    {"Pond.json: no run will load it", "Pond.json: it has no floor", "Wave has nothing below SpawnPoints",
	        "there is no asset 'Enemy_Frog'", "Wave only comes for those", "Garden_P0_Well.json: no run will load it",
	        "Well.json: it needs a zone", "P11.json: a zone has ten rooms", "no piece 'Gnome'", "P11.json: it has no stand point",
	        "P11.json: it has no EnemyPressureSpawner", "P11.json: its needKillEnemyCount is 0, but 1 come",
	        "9_Well.json: it needs one Prefabs/Room/Captain", "9_Well.json: its needKillEnemyCount must lie above the 16",
	        "Nobody.json: it brings no elite", "Moon_Boss.json: no tower has its folder", "Moon_Boss.json: it must be a BossPart",
	        "Attic has no room 10", "Attic has no Rest room"})
		EXPECT_NE(said.find(lack), said.npos) << lack << "\nis not among\n" << said;
	// Unlike Garden_P0_Well and Pond, this name belongs to a room that can be loaded, even with no
	// word behind its number. Its fault is the number itself, as a zone has ten rooms.
	EXPECT_EQ(said.find("Garden_P11.json: no run"), said.npos); // the number may end the name
}

TEST(HalfMadeContent, ATextIsShownSomewhereAndCallsThingsByTheirNames) {
	// A line of a text file, with key, English and Chinese, and a piece of the message it must
	// bring. A null stands for a line that must pass without any message.
	struct Words {
		const char *text, *fault;
	} cases[] = {
	    {"Village:ShopDesc2 | Shop | 商店", "no place shows 'Village:ShopDesc2'"},
	    {"Village:Shop2 | Your companions wait. | 伙伴在等你。", "'companions' is written 'partner'"},
	    {"Village:Shop2 | Slimes move {0} faster. | 移动速度 +{0}。", "'{0} faster' is written"},
	    {"Village:Shop2 | Back to your home. | 回到基地。", "'基地' is written '家园'"},
	    {"Village:Shop2 | Damage +{0}. | 伤害+{0}。", "stands clear of Chinese"},
	    {"Village:Shop2 | A slime waits. | 它在等你。", "'它在等你。' begins with a word for something unnamed"},
	    {"Village:Shop2 | Baseball for 5 s, +10% fun. | 5 秒棒球，乐趣 +10%。", nullptr},
	};
	// Each line gets a world of its own, so an errorCount of 1 proves that it broke the one rule
	// and no other. The last line uses the same key as the five before it and gives 0, so their
	// faults lie in the words and not in the key.
	for (auto& [text, fault] : cases) {
		Content added{{"texts/Extra.txt", text}};
		World world({.assets = {AssetsFolder(), added.Folder()}, .headless = true, .picture = false});
		std::string said = SaidByCheck(world);
		EXPECT_EQ(world.errorCount, fault ? 1 : 0) << said;
		if (fault) EXPECT_NE(said.find(fault), said.npos) << fault << "\nis not in\n" << said;
	}
}

TEST(HalfMadeContent, WhatTheCodeNamesIsThere) {
	TempFolder project;
	// The check also reads the sources in the game folder next to the assets, so this small
	// project has both.
	project.Write("assets/Config/Stage1.json", R"({"type": "RoleProp"})");
	project.Write("assets/Config/Shop.json", R"({"type": "RoleProp"})");
	project.Write("game/Shop.cpp", R"(// not "Config/Remark"
		Load("Config/Shop"), Load("Config/Stage" + number), Load("Config/Stage{0}"), Say("Config");
		Load("Config/Stage");
		Load("Config/Level" + number);)");
	World world({.assets = {project.path + "/assets"}, .headless = true, .picture = false});
	std::string said = SaidByCheck(world);
	for (const char* fault : {"game/Shop.cpp: line 3 names 'Config/Stage'", "game/Shop.cpp: line 4 names 'Config/Level'"})
		EXPECT_NE(said.find(fault), said.npos) << fault << "\nis not among\n" << said;
	EXPECT_EQ(said.find("line 1 "), said.npos) << said;
	EXPECT_EQ(said.find("line 2 "), said.npos) << said;
}

namespace {
// Has one reference of each kind, to tell them apart. An unset rope is a mistake, and so is an
// unset clapper once the rope is right. The ribbon may stay unset: Nowhere.json leaves out both
// clapper and ribbon, and its one message is about the clapper.
class TestBell : public Component {
	COMPONENT(TestBell, Component)

	Needed<SceneObject> rope;
	Ref<SceneObject> clapper;
	Optional<SceneObject> ribbon;
	FIELDS(rope, clapper, ribbon)
};
REGISTER_COMPONENT(TestBell)

class TestHorn : public Component {
	// Serves Horn.json, where the misspelt TestHron must be the one message and must suggest
	// TestHorn. The proper TestHorn beside it has no bulb, which must not bring a second message.
	COMPONENT(TestHorn, Component)

	Ref<SceneObject> bulb;
	FIELDS(bulb)
};
REGISTER_COMPONENT(TestHorn)
} // namespace

// All the mistakes are checked in one world, so each must stay clear of the others. A new entry
// needs a path of its own and whatever else its file asks for, or it brings more than its one
// message.
TEST(HalfMadeContent, EachMistakeIsOneMessageThatNamesFileAndPlace) {
	struct Mistake {
		const char *file, *text;
		// Words that must all be in the message: where the mistake is, what is wrong and, for some
		// misspelt names, the right one, such as Sphere for Spere. Ending.jpeg names none, so
		// there it is enough that a message comes.
		std::vector<const char*> place;
	} mistakes[] = {
	    // Objects
	    {"scenes/Component.json", R"({"Box": {"MeshShap": {}}})", {"Box", "MeshShap"}},
	    {"scenes/Field.json", R"({"Box": {"MeshShape": {"colour": "#ff0000"}}})", {"Box", "MeshShape", "colour"}},
	    {"scenes/Value.json", R"({"Box": {"MeshShape": {"round": "much"}}})", {"Box", "MeshShape", "round", "much"}},
	    {"scenes/Member.json", R"({"Box": {"MeshShape": {"shape": "Spere"}}})", {"Box", "shape", "Spere", "Sphere"}},
	    {"scenes/Layer.json", R"({"Box": {"layer": "Enemies"}})", {"Box", "layer", "Enemies"}},
	    {"scenes/Setting.json", R"({"Box": {"pos": [0, 1, 0]}})", {"Box", "pos"}},
	    {"scenes/Twice.json", R"({"Box": {}, "Box": {}})", {"Box", "twice"}},
	    {"scenes/Base.json", R"({"Box": {"from": "Prefabs/Bocks"}})", {"Box", "Prefabs/Bocks"}},
	    {"Prefabs/Child.json", R"({"from": "UI/Widgets/Modal", "children": {"Windows": null}})", {"Windows"}},
	    {"scenes/Wrapped.json", R"({"children": {"Box": {}, "Lid": {}}})", {"children"}},
	    {"scenes/Horn.json", R"({"Horn": {"TestHron": {"bulb": "."}}, "Bare": {"TestHorn": {}}})", {"TestHron", "TestHorn"}},
	    {"Prefabs/Truth.json", "{\n\"active\": True}", {"line 2", "'True'", "true"}},
	    {"Prefabs/Wide.json", "\xFF\xFE{", {"UTF-8"}},
	    {"Prefabs/Comma.json", "{\"scale\": 2\n\"active\": false}", {"line 2"}},
	    // What they refer to
	    {"scenes/Object.json", R"({"Bell": {"TestBell": {"rope": "Roap"}}, "Rope": {}})", {"Bell", "rope", "Roap"}},
	    {"scenes/Unbound.json", R"({"Bell": {"TestBell": {}}})", {"Bell", "TestBell", "rope"}},
	    {"scenes/Nowhere.json", R"({"Bell": {"TestBell": {"rope": "."}}})", {"Bell", "TestBell", "clapper"}},
	    {"scenes/Class.json", R"({"Box": {"Feedback": {"particles": ["Dust"]}}, "Dust": {}})", {"Box", "particles", "Dust"}},
	    {"scenes/Call.json", R"({"Door": {"TriggerVolume": {"onEnter": "Door:Opne"}}})", {"Door", "onEnter", "Opne"}},
	    {"scenes/Asset.json", R"({"Box": {"MeshShape": {"material": "materials/Gras"}}})", {"Box", "material", "materials/Gras"}},
	    {"scenes/Path.json", R"({"Box": {"SceneMusic": {"clip": "Audio/Music/Hom"}}})", {"Box", "clip", "Audio/Music/Hom"}},
	    {"scenes/Key.json", R"({"Sign": {"TextLanguageAdapter": {"key": "Sign:Helo"}}})", {"Sign", "key", "Sign:Helo"}},
	    {"scenes/Silent.json", R"({"Horn": {"AudioSource": {}}})", {"Horn", "clip"}},
	    {"Prefabs/Kind.json", R"({"Animator": {"controller": "Prefabs/Weapon/Blade"}})", {"'Prefabs/Weapon/Blade'", "object"}},
	    // Clips
	    {"Prefabs/Figure.json", R"({"Animator": {"controller": "Animations/Wave"}, "children": {"Hnad": {}}})",
	        {"Figure", "Animations/Wave", "Hand"}},
	    {"Animations/Start.json", R"({"type": "AnimatorController", "states": {"Go": {}, "Rest": {}}})", {"start"}},
	    {"Animations/Way.json", R"({"type": "AnimatorController", "states": {"Go": {"next": "Rset"}}})", {"Rset"}},
	    {"Animations/Times.json",
	        R"({"type": "AnimatorController", "states": {"Go": {"tracks": [{"part": "Hand", "scale": [[1, 1, 1, 1], [0, 1, 1, 1]]}]}}})",
	        {"Go", "Hand", "times"}},
	    // Other files
	    {"Config/Tuning.json", R"({"type": "GamConfig"})", {"GamConfig"}},
	    {"models/Shape.json", R"({"parts": [{}, {"shape": "Spere"}]})", {"1", "shape", "Spere"}},
	    {"texts/Language.txt", "Language:One | one\n", {"1", "Chinese"}},
	    {"UI/Icons/Ending.jpeg", "", {}},
	    {"texts/Half.txt", "Half:One | one | \n", {"line 1", "Half:One", "Chinese"}},
	    {"texts/Place.txt", "Place:One | {O} | {O}\n", {"line 1", "Place:One", "{0}"}},
	    {"texts/Bar.txt", "Bar:One | one | more | 一\n", {"line 1"}},
	    {"texts/End.txt", "End:One | one |\n", {"line 1"}},
	    {"tables/Stray.txt", "ItemName:Stray | Stray | 游\nItemDesc:Stray | Stray | 游\n", {"texts/"}},
	    {"Config/RoleProp/Twice.json", R"({"type": "RoleProp", "Props": [{"propType": "Hp"}, {"propType": "Hp"}]})",
	        {"Hp", "twice"}},
	    {"Config/Item/Bare.json", R"({"type": "ItemDataSO", "price": 9, "tags": ["Damage"]})",
	        {"ItemName:Bare", "ItemDesc:Bare", "icon_Bare"}},
	    {"Config/Relic/Bean.json", R"({"type": "ItemDataSO", "tags": ["Damage"]})", {"isRelic"}},
	    {"Config/Item/Left.json", R"({"type": "ItemDataSO", "price": 9, "tags": ["Damage"]})", {"icon_Left"}},
	};
	TempFolder added;
	// A proper clip that moves a part called Hand. Figure.json needs it, so that its misspelt
	// child "Hnad" is the only thing wrong there.
	added.Write("Animations/Wave.json",
	    R"({"type": "AnimatorController", "states": {"Wave": {"tracks": [{"part": "Hand", "scale": [[0, 1, 1, 1]]}]}}})");
	// Stray has its price, tag and icon, and its texts are in tables/Stray.txt. The wrong folder
	// of those texts is the mistake to be told; the item itself must not add a message.
	added.Write("Config/Item/Stray.json", R"({"type": "ItemDataSO", "price": 9, "tags": ["Damage"]})");
	added.Write("UI/Texture/UITexture/skillshop/item_icon/icon_Stray.png",
	    RealFile("UI/Texture/UITexture/skillshop/item_icon/icon_RustyNail.png"));
	// Left gets its texts here, so its icon is all it lacks. Bare lacks both texts and the icon,
	// and all three must be in a single message.
	added.Write("texts/Item.txt", "ItemName:Left | Left | 左\nItemDesc:Left | Left | 左\n");
	for (auto& m : mistakes) added.Write(m.file, m.text);
	World world({.assets = {AssetsFolder(), added.path}, .headless = true, .picture = false});
	CheckContent(world);
	// As many messages as mistakes: this catches one about a file that is not in the list, which
	// the loop below would not notice.
	EXPECT_EQ(world.errors.size(), std::size(mistakes));
	for (auto& m : mistakes) {
		std::string path = m.file, said;
		// The ending is cut off, so a message may name the asset with or without it. The folder
		// stays, which keeps scenes/Twice and Config/RoleProp/Twice apart.
		path.resize(path.rfind('.'));
		for (const std::string& message : world.errors)
			if (message.find(path) != path.npos) said += message + "\n";
		// Each message was given one line break above, so this counts messages. One that has a
		// line break inside would count twice and fail as well.
		EXPECT_EQ(std::ranges::count(said, '\n'), 1) << m.file << ":\n" << said;
		for (const char* place : m.place) EXPECT_NE(said.find(place), said.npos) << place << " is not in:\n" << said;
	}
}

// Uses real files because others build on them: a comma missing in a plan of a room, or a wrong
// part in a figure, could be told again for each file that uses it. Just the file with the slip
// may be named as the place of the fault.
TEST(HalfMadeContent, ASlipInARealFileIsOneMessageHoweverManyBuildOnIt) {
	const std::string rooms = "Entities/Prefabs/EndlessLevel/";
	struct Slip {
		std::string file; // a copy of it takes its place, or that of `as`
		// The first place in the file that reads `right` is changed to `wrong`. Entries that give
		// no words to change are plain copies, whose fault is the name they are stored under, such
		// as Sewer_P3_Toadstools stored as Sewr_P3_Toadstools.
		const char *right, *wrong;
		std::vector<const char*> place;
		// Has a default, so that entries which change a file in its own place can leave it out.
		std::string as = {};
	};
	// Those of a second round would wait until others of the first are mended.
	const std::vector<Slip> rounds[] = {
	    {
	        {"Prefabs/Room/Plans/Ring.json", "Room/Fight\",", "Room/Fight\"", {"line 4", "comma"}},
	        {"Config/Item/RustyNail.json", "0.25}]", "0.25}],", {"comma too many"}},
	        {"Prefabs/Figures/SwordMan.json", "FootLeft", "FootLfet", {"FootLfet", "FootLeft"}},
	        {"Prefabs/AllItem/Enemy/Enemy_BoxerMan.json", "\"BoxerMan\"", "\"BoxerMen\"", {"roleType", "BoxerMen"}},
	        {"Prefabs/Room/Plans/Cross.json", "\"SpawnPoints\"", "\"SpawnPonts\"", {"SpawnPonts"}},
	        {"Animations/BodySpider.json", "\"Head\"", "\"Haed\"", {"Haed", "Twitch", "CrazyRobot"}},
	        {rooms + "Harbour/Harbour_P1_Quay.json", "[3.5, 0, 12]", "[35, 0, 12]", {"Cast/Zombie", "floor"}},
	        {rooms + "Sewer/Sewer_P2_Clog.json", "", "", {"plan of Sewer_P2_Clog"}, rooms + "Sewer/Sewer_P5_Clog.json"},
	        {rooms + "Sewer/Sewer_P3_Toadstools.json", "", "", {"Sewer_"}, rooms + "Sewer/Sewr_P3_Toadstools.json"},
	        {"scenes/samples/skills.json", "ShowList(2)", "ShowList(two)", {"onClick", "ShowList", "two"}},
	        {"tables/RaceStageTemplate.txt", "%^%4,5,8,13", "", {"row '1'", "7 of 8"}},
	        {"tables/SoundTemplate.txt", "False", "Flase", {"row 'Button'", "IsLoop", "Flase"}},
	        {"texts/common.txt", "Yum", "Yum\xe9", {"line 2", "UTF-8"}},
	    },
	    {
	        {"Config/Stage/Stage1.json", "1_Green", "1_Gren", {"1_Gren", "1_Green"}},
	        {"Prefabs/AllItem/Enemy/Enemy_Snowman.json", "\"attackAniName\": \"Hail\"", "\"attackAniName\": \"Hale\"",
	            {"Actor", "'Hale'", "Hail"}},
	        {"Prefabs/RaceStage/Race1.json", "[0, 0, 30],", "", {"posList", "16"}},
	        {"Prefabs/Zones/Garden.json", "\"Column\"", "\"Colum\"", {"'Column'", "'Colum'"}},
	        {"UI/Prefabs/FailPanel.json", "/:OnBgClick", "/:OnBgClik", {"Hurry", "OnBgClik", "'OnBgClick'"}},
	        {"tables/SurviveTemplate.txt", "1,1,2,2%^%120", "120%^%1,1,2,2", {"row '1'", "time", "1,1,2,2"}},
	        {"tables/TalentUnlockTemplate.txt", "TalentName:CritRate", "TalentName:CritRat",
	            {"row '2'", "no text 'TalentName:CritRat'"}},
	        {"Prefabs/AllItem/Enemy/Enemy_Gorvash.json", "\"FlopMark\"", "\"FlipMark\"", {"BossGorvash", "a mark 'FlopMark'"}},
	        {"texts/items.txt", "ItemName:RustyNail | ", "ItemName:RustyNail ", {"line 10", "key | English"}},
	    },
	    {
	        {rooms + "Garden/Garden_P3_Pond.json", "", "", {"ten rooms"}, rooms + "Garden/Garden_P11.json"},
	        {rooms + "Garden/Garden_P3_Pond.json", "", "", {"plan of Sewer_P4_Sump"}, rooms + "Sewer/Sewer_P3_Lake.json"},
	        {rooms + "Garden/Garden_P5_Sundial.json", "\"from\": \"Prefabs/Room/Plans/Diamond\",", "", {"Prefabs/Room/Plans"}},
	        {rooms + "Garden/Garden_P6_Avenue.json", "\"limitEnemyNumbers\": 7", "\"limitEnemyNumbers\": 0",
	            {"Crowd", "limitEnemyNumbers"}},
	        {rooms + "Garden/Garden_P4_Hedges.json", "Prefabs/AllItem/Enemy/Enemy_Zombie\"}", "Prefabs/Figures/Zombie\"}",
	            {"'Prefabs/Figures/Zombie' is no enemy"}},
	        {"Prefabs/Figures/SwordMan.json", "\"FootLeft\": {\"MeshShape\": {\"color\": \"#5a3560\"}}", "\"FootLeft\": null",
	            {"'FootLeft'", "Animations/Body"}},
	        {"Prefabs/Weapon/Blade.json", "\"mHitBox\": \".\",", "", {"mHitBox"}, "Prefabs/Weapon/Cutter.json"},
	        {"Config/RoleType/RoleTypeInfo.json", "\"roleTypeName\": \"Swordsman\", \"canPossess\": true",
	            "\"roleTypeName\": \"Swordsman\"", {"SwordMan", "canPossess"}},
	        {"Config/RoleProp/RoleProp_BoxerMan_Enemy.json", "\"baseValue\": ", "\"baseValue\": -", {"Hp", "below 0"}},
	        {"Config/GotchaConfig.json", "\"weight\": ", "\"weight\": -", {"weight", "below 0"}},
	        {"Config/Item/Bandage.json", "\"effectType\": \"EffectAddHpByRatio\", ", "", {"effectType"}},
	        {"tables/CleanStageTemplate.txt", "%^%Clean1%^%", "%^%Clean9%^%", {"Prefabs/CleanStage/Clean9"}},
	        {"tables/SurviveTemplate.txt", "1,1,2,2", "1,1,2", {"row '1'", "4 chests"}},
	    }};
	for (const std::vector<Slip>& slips : rounds) {
		// Each round has a folder of its own, so the slips of one are gone in the next.
		// SwordMan.json and SurviveTemplate.txt are used in two rounds with different slips.
		TempFolder added;
		for (const Slip& slip : slips) {
			std::string text = RealFile(slip.file);
			// The real files go on changing. Without this stop, replace would be called with npos
			// and throw, and nobody would learn which entry no longer fits its file.
			ASSERT_NE(text.find(slip.right), text.npos) << slip.file;
			added.Write(
			    slip.as.empty() ? slip.file : slip.as, text.replace(text.find(slip.right), strlen(slip.right), slip.wrong));
		}
		World world({.assets = {AssetsFolder(), added.path}, .headless = true, .picture = false});
		std::string said = SaidByCheck(world);
		// Slips that cause follow-up messages show up here: the count must be that of the slips,
		// even where many files build on the one that was changed.
		EXPECT_EQ(world.errorCount, std::ssize(slips)) << said;
		for (const Slip& slip : slips) {
			auto isAbout = [&](const std::string& error) {
				// The path with a colon behind it is the head of a message. A message about
				// another file that merely mentions this one must not be taken for it.
				return error.find("/" + (slip.as.empty() ? slip.file : slip.as) + ": ") != error.npos;
			};
			// The number of errors is right by now and each slip has its own path, so finding one
			// for each slip means that no file got two.
			auto message = std::ranges::find_if(world.errors, isAbout);
			// Has to end the test here, because the message is read through this iterator below.
			ASSERT_NE(message, world.errors.end()) << slip.file << " is not among\n" << said;
			for (const char* word : slip.place)
				EXPECT_NE(message->find(word), message->npos) << word << " is not in:\n" << *message;
		}
	}
}
