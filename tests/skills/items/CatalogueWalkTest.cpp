// Every item, relic, card and wing that a player can get, held in a fight and measured there; and the numbers in their texts.

#include <map>
#include <regex>

#include "game/data/SettingData.h"
#include "game/data/tables/StringTemplate.h"
#include "game/run/rules/ItemDataControl.h"
#include "game/skills/upgrades/BlindBox.h"
#include "game/skills/upgrades/Drones.h"
#include "game/skills/upgrades/FlashGhost.h"
#include "game/skills/upgrades/Forts.h"
#include "game/skills/upgrades/GoldSkills.h"
#include "game/skills/upgrades/GuardSkills.h"
#include "game/skills/upgrades/HitSkills.h"
#include "game/skills/upgrades/Parasite.h"
#include "game/skills/upgrades/Pylons.h"
#include "game/skills/upgrades/Smile.h"
#include "game/skills/upgrades/StrikeSkills.h"
#include "game/weapons/small/SmallWeapons.h"
#include "tests/Fight.h"
#include "tests/play/Settings.h"
#include "tests/play/Verdicts.h"

// ---- What they bring

/// Bought in the first room of a run, from the same moment each. tools/gauge measures them in the same way, and in other modes;
/// it alone has the time for what shows only in a long fight.
static void ExpectAsPromised(const std::vector<Ware>& wares, ProvingGround& ground) {
	// The key is the yardstick, so plain wares that are measured alike share one reading without
	// them.
	std::map<Yardstick, Futures::Answer> without; // the same for all that build on nothing
	auto read = [&](const Ware& ware, int level) {
		// The comma plays 0.3 first and then answers true, whatever happened in that time.
		return Futures::Of([&] { return Verdicts::Read(ground, ware, level, [&] { return ground.Play(0.3f), true; }); });
	};
	for (const Ware& ware : wares) {
		if (ware.takesLong) continue;
		// Wares that build on others all use the nullptr entry, and it is read anew for each of
		// them, since what they build on differs. Plain ones are read once per yardstick: three of
		// them with the same one cost one reading at level 0 and three at level 1.
		auto [before, isNew] = without.try_emplace(ware.IsPlain() ? ware.yardstick : nullptr);
		if (isNew || !ware.IsPlain()) before->second = read(ware, 0);
		Verdicts::Result result = Verdicts::ResultOf(ware, {before->second, read(ware, 1)}, 1);
		// The verdicts are compared as text, not as pointers. A failure doesn't end the loop, so
		// one run names all wares that miss their promise.
		EXPECT_STREQ(result.verdict, Verdicts::Ok)
		    << ware.family << " " << ware.name << " promises " << Verdicts::Written(ware.promise(1), ware.unit) << " and brings "
		    << Verdicts::Written(result.gain, ware.unit);
	}
}

namespace {
// Each share is a test of its own, so a runner that starts tests in separate processes can spread
// them over the cores.
constexpr size_t Shares = 8; // of the catalogue, to be measured side by side
struct CatalogueShare : testing::TestWithParam<size_t> {};
} // namespace

TEST_P(CatalogueShare, BringsWhatItPromises) {
	ProvingGround ground;
	ASSERT_TRUE(Wares::EnterShopping(ground, FightMode::Run));
	std::vector<Ware> wares = Wares::OfRuns();
	std::erase_if(
	    wares, [](const Ware& ware) { return ware.family != "item" && ware.family != "relic" && ware.family != "card"; });
	// Checked before the list is divided. Without it, an empty or badly filtered catalogue would
	// pass with nothing measured.
	ASSERT_GT(wares.size(), 200u);
	size_t no = 0;
	// Deals the wares out in turn: share 3 keeps numbers 3, 11, 19 and so on. The counter is
	// captured by reference, so the count goes on even if the algorithm copies the predicate.
	std::erase_if(wares, [&](const Ware&) { return no++ % Shares != GetParam(); });
	ExpectAsPromised(wares, ground);
}
INSTANTIATE_TEST_SUITE_P(ItemsRelicsAndCards, CatalogueShare, testing::Range<size_t>(0, Shares));

TEST(CatalogueWalk, SoDoesEachWing) {
	ProvingGround ground;
	ASSERT_TRUE(Wares::EnterShopping(ground, FightMode::Run));
	// The walk ends at the first number without a file, so the wings must be numbered from 1
	// without a gap for all of them to be measured.
	for (int wing = 1; CurrentAssets().Exists(WingItemDataSO::PathOf(wing, 1)); wing++)
		ExpectAsPromised(Wares::OfItem(*CurrentAssets().Load<WingItemDataSO>(WingItemDataSO::PathOf(wing, 1)), "wing"), ground);
}

// ---- The numbers that are written into the texts

namespace {
using Numbers = std::map<std::string, float>;

// Copies the float and int fields of a reflected object into the map, under the owner's name
// followed by the field's; fields of other types are passed over. An equal key overwrites the
// earlier number, so the owner has to tell apart whatever must be kept apart.
void Collect(Numbers& numbers, const std::string& owner, const FieldList& fields, const void* object) {
	for (const FieldInfo& field : fields) {
		// Type descriptors are compared by address. This check is what makes the cast from the
		// untyped field pointer valid, so the type tested and the type cast to must change
		// together.
		if (field.type == &ValueTypeOf<float>()) numbers[owner + field.name] = *static_cast<const float*>(field.In(object));
		if (field.type == &ValueTypeOf<int>()) numbers[owner + field.name] = float(*static_cast<const int*>(field.In(object)));
	}
}

template <class... Skills>
void CollectRecords(Numbers& numbers, World& world) {
	// The fold below calls this once for each listed type, with null where the world has no such
	// skill. Keys are bare field names here: if two held skills have a field of the same name, the
	// later type in the list decides its number.
	auto collect = [&]<class Skill>(Skill* skill) {
		if (skill) Collect(numbers, "", FieldsOf<decltype(skill->SkillData)>(), &skill->SkillData);
	};
	(collect(world.Find<Skills>()), ...);
}

/// What the held skills work with: an upgrade skill's summed records, another one's settings.
Numbers NumbersAtWork(World& world) {
	Numbers numbers;
	CollectRecords<UpgradeSkillArcane, UpgradeSkillBlindBox, UpgradeSkillBubble, UpgradeSkillCapitalism, UpgradeSkillEnergyShield,
	    UpgradeSkillExecutioner, UpgradeSkillFactory, UpgradeSkillFlashGhost, UpgradeSkillFrost, UpgradeSkillInsurance,
	    UpgradeLightningChain, UpgradeSkillMeteorite, UpgradeSkillParasite, UpgradeSkillPylon, UpgradeSkillSmile,
	    UpgradeSkillSuperWeapon, UpgradeSkillThunderbolt, UpgradeSkillTurret>(numbers, world);
	for (auto* skill : world.FindAll<ItemSkillBase>()) {
		if (SceneObject::As<UpgradeSkill>(skill)) continue;
		Collect(numbers, skill->object->Name(), skill->Type().fields(), skill);
		// Guns are entered by their path, because one skill can carry several of them.
		for (auto* gun : skill->object->GetAllInChildren<SmallRangeWeapon>(true)) {
			numbers[gun->object->Path()] = float(gun->bulletNumber);
			numbers[gun->object->Path() + "/MasterDmgRatio"] = gun->MasterDmgRatio;
		}
	}
	return numbers;
}

/// Templates of what an item sends into the fight: their numbers are its own.
const std::map<std::string, std::string> Sent = {{"ArcaneSneeze", "Prefabs/Weapon/Bullet/skill_bullet/bullet_arcaneblast"},
    {"BottleRockets", "Prefabs/Weapon/Bullet/skill_bullet/RocketFort"},
    {"ChiliBreath", "Prefabs/AllItem/Player/slimeWeapon/Spit"},
    {"DiscoBall", "Prefabs/Weapon/Bullet/skill_bullet/bullet_flashcounter"},
    {"EarthPlough", "Prefabs/Weapon/Bullet/skill_bullet/bullet_groundslash"},
    {"EggCarton", "Prefabs/Weapon/Bullet/skill_bullet/bullet_facehugger"}, {"FreezerBurn", "Prefabs/Debuff/Debuff_Ice"},
    {"FireHose", "Prefabs/Weapon/ReleaseSkill/Release_Shit"}, {"GardenGatling", "Prefabs/Weapon/Bullet/skill_bullet/GardenFort"},
    {"HailStorm", "Prefabs/Weapon/Bullet/skill_bullet/Shots/Hailstone"},
    {"Halo", "Prefabs/Weapon/Bullet/skill_bullet/bullet_holylight"}, {"Hiccups", "Prefabs/AllItem/Player/slimeWeapon/Spit"},
    {"LaserPointer", "Prefabs/Weapon/Bullet/skill_bullet/Shots/LaserLine"},
    {"LightningRod", "Prefabs/Weapon/Bullet/skill_bullet/bullet_lightning"},
    {"PaperPlanes", "Prefabs/Weapon/Bullet/skill_bullet/Shots/PaperPlane"},
    {"RiotShield", "Prefabs/Weapon/Bullet/skill_bullet/Shots/ShieldBurst"}, {"SuperWeapon_Branch01", "Prefabs/Skill/TurretLaser"},
    {"SuperWeapon_Branch02", "Prefabs/Skill/TurretMissile"}, {"SuperWeapon_Branch03", "Prefabs/Skill/TurretSniper"},
    {"SuperWeapon_Branch07", "Prefabs/Skill/TurretSniperSuper"}, {"ToyFort", "Prefabs/Weapon/Bullet/skill_bullet/SlimeFort"},
    {"WelcomeMat", "Prefabs/Weapon/Bullet/skill_bullet/Shots/Mine"}};

// Goes down the whole tree. The key is made of path, component type and field, so equal components
// on different children keep separate numbers.
void CollectTemplate(Numbers& numbers, const SceneObject& object) {
	for (const Component* c : object.Components()) Collect(numbers, object.Path() + c->Type().name, c->Type().fields(), c);
	for (const SceneObject* child : object.Children()) CollectTemplate(numbers, *child);
}

/// Those that no record of the item's own shows: most are held elsewhere.
std::map<std::string, std::vector<float>> NumbersFromElsewhere() {
	using Settings::In, Settings::OfCard, Settings::OfSkill;
	const std::string slime = "Prefabs/Scene/Party", enemy = "Prefabs/AllItem/Enemy/Enemy_SwordMan",
	                  dropping = "Prefabs/AllItem/DeadEnemy/Dead_Shit", bullets = "Prefabs/Weapon/Bullet/skill_bullet/";
	// The inverse of the drain is how long a friend lasts, rounded up to a whole number as the
	// texts give it: a drain of 0.15 would give 6.67 and so 7.
	const float friendTime = std::ceil(1 / In(enemy, "friendHPAutoDown"));
	// The values stand here in the form in which a text writes them. Ratios are multiplied by 100,
	// and a size factor counts by what exceeds 1: 1.3 becomes 100 * (1.3 - 1) = 30. What is read
	// from settings follows them when they change; the plain constants don't, and have to be
	// changed by hand together with their rule.
	return {
	    {"ToyFort", {In(slime, "fortCreateIntervalTime")}},
	    {"GoldenGoose", {In(dropping, "goldShitRange.0"), In(dropping, "goldShitRange.1")}},
	    {"CorneredRat", {100 * In(slime, "lowHpRatio")}},
	    {"BottleRockets", {In(bullets + "RocketFort", "recycleTime")}},
	    {"GardenGatling", {In(bullets + "GardenFort", "recycleTime")}},
	    {"HailStorm", {OfSkill("EffectWeaponTank", "rain.arrowNumber")}},
	    {"PaperPlanes", {OfSkill("EffectWeaponMotor", "rain.arrowNumber")}},
	    {"BlindBox", {100 * In(bullets + "upgrade/BlindBox", "normalWeaponMasterDmgRatio")}},
	    {"BlindBox_Branch04", {100 * OfSkill("BlindBox", "explosionMasterDmgRatio")}},
	    {"Bubbles_Branch01", {OfSkill("Bubbles", "rotateRadiusMinMax.1"), 100 * (OfSkill("Bubbles", "ballSizeMinMax.1") - 1)}},
	    {"Capitalism_Branch01", {100 * OfSkill("Capitalism", "damageRatioAddMax")}},
	    {"Capitalism_Branch02",
	        {OfCard("Capitalism_Branch02", "maxPreGoldIntervalTime") / OfCard("Capitalism_Branch02", "preGoldIntervalTime")}},
	    {"Capitalism_Branch05", {1, 0.01f / OfCard("Capitalism_Branch05", "preGoldDamageRatio")}},
	    {"EnergyShield_Branch02",
	        {100 * OfSkill("EnergyShield", "branch2EffectData.effectValue"),
	            OfSkill("EnergyShield", "branch2EffectData.duration")}},
	    {"EnergyShield_Branch05", {In(bullets + "upgrade/EnergyBall", "recycleTime")}},
	    {"Factory", {100 * OfSkill("Factory", "normalUAVDmgRatio")}},
	    {"FriendshipBracelet", {std::round(1 / In("Prefabs/AllItem/Enemy/Enemy_Lightning_Ball", "friendHPAutoDown"))}},
	    {"SpinningTop", {OfSkill("Gyroscope", "onceSpawnCount"), friendTime}},
	    {"Smile", {friendTime}},
	    {"Gravedigger", {friendTime}},
	    {"Javelin", {In(enemy, "thunderSpearInterval"), 4}}, // hits: a fixed rule
	    {"Thaw", {In(enemy, "unfreezeTime"), -100 * In(enemy, "unfreezeDefenseReduce")}},
	    {"Pylon", {100 * OfSkill("Pylon", "baseEffectData.0.effectValue")}},
	    {"Pylon_Branch04", {100 * OfSkill("Pylon", "upgradeEffectData.0.effectValue")}},
	    {"Smile_Branch01", {In(bullets + "bullet_smile2", "size.0") - In(bullets + "bullet_smile1", "size.0")}},
	    {"Smile_Branch04", {100 * OfSkill("Smile", "superFansHpAddRatio")}},
	    {"SuperWeapon", {100 * In("Prefabs/Skill/TurretGatling", "dmgRatio")}},
	    {"SuperWeapon_Branch06", {In("Prefabs/Skill/TurretMissileSuper", "bulletNumber")}},
	    {"Turret", {100 * OfSkill("Turret", "damageRatio")}},
	    {"Turret_Branch02", {In(bullets + "bullet_fort_super", "explosionRadius")}},
	    // Fixed rules, which tools/gauge measures
	    {"BedSheet", {1.5f}},
	    {"Binoculars", {1, 2, 20}},
	    {"BoxingGloves", {1, 2, 5, 30}},
	    {"Capitalism", {1}},
	    {"EarthPlough", {70}},
	    {"Executioner_Branch03", {4}},
	    {"FreezerBurn", {2}},
	    {"FullStop", {20}},
	    {"Halo", {50, 1.5f}},
	    {"LastStraw", {20}},
	    {"PiggyBank", {1}},
	    {"SilkWallet", {1}},
	    {"StaticCling", {2, 100}},
	    {"Treacle", {50}},
	};
}
} // namespace

// For each item the numbers at work are read twice, first with only its prerequisites and then
// with the item as well. Whatever differs is credited to the item, along with its effects, what it
// sends out and the table above. Each number written in its text, in both languages, must be among
// these.
TEST(CatalogueWalk, EachNumberInATextIsOneThatItsItemBrings) {
	Fight fight;
	const auto elsewhere = NumbersFromElsewhere();
	// The placeholder comes first, so that the digit in {0} is matched with its braces and can be
	// skipped. A minus sign is not matched: a reduction is looked for as a positive number, which
	// is why the table turns the sign of unfreezeDefenseReduce.
	const std::regex number(R"(\{\d\}|\d+(\.\d+)?)");
	// A copy, because the relics are appended to it and the control's own list must stay as it is.
	std::vector<const ItemDataSO*> catalogue = ItemDataControl::Instance()->itemDataList;
	for (const ItemDataSO* relic : RelicDataControl::Instance()->itemDataList) catalogue.push_back(relic);
	for (const ItemDataSO* item : catalogue) {
		TheRun().ClearItem();
		// Adds what an item requires, deepest requirement first, and leaves out what is already
		// held. The item itself is not added. It is a std::function because it calls itself by
		// name. Requirements must not form a circle, since an item counts as held only after its
		// own requirements were added.
		std::function<void(const ItemDataSO&)> gainNeeded = [&](const ItemDataSO& one) {
			for (auto& needed : one.PreItemCardList)
				if (!TheRun().GetItemCount(needed.Get())) gainNeeded(*needed.Get()), TheRun().AddItem(needed.Get());
		};
		gainNeeded(*item);
		// Skills are made and refreshed while the fight plays, not within AddItem, so some time
		// has to pass before either reading.
		fight.Play(0.07f);
		Numbers before = NumbersAtWork(fight.world);
		TheRun().AddItem(item);
		fight.Play(0.07f);

		std::vector<float> brought;
		if (auto more = elsewhere.find(item->key()); more != elsewhere.end()) brought = more->second;
		if (auto sent = Sent.find(item->key()); sent != Sent.end()) {
			Numbers numbers;
			CollectTemplate(numbers, *fight.world.assets.Load<Template>(sent->second)->Original());
			// A setting of 0.35 may be written as 0.35 or as 35 percent, so both forms are
			// accepted.
			for (auto& [name, value] : numbers) brought.insert(brought.end(), {value, 100 * value});
		}
		for (const EffectData& effect : item->effects) brought.insert(brought.end(), {effect.duration, float(effect.maxStack)});
		// A value that goes from 0.5 to 0.6 may be described as 0.6, 0.1, 60, 10 or, compared with
		// before, 20 percent more. A name missing from the earlier reading counts as 0 there, so
		// the settings of a new skill are credited in full; the last form is then left at 0 to
		// avoid dividing by it. Unchanged numbers are not credited.
		for (auto& [name, now] : NumbersAtWork(fight.world))
			if (float step = std::abs(now - before[name]); step > 0)
				brought.insert(
				    brought.end(), {now, step, 100 * now, 100 * step, before[name] != 0 ? 100 * step / before[name] : 0});

		for (int language : {10, 6}) { // English, Chinese
			SettingData::Instance()->Language = language;
			SettingData::Instance()->SetLanguage();
			std::string text = StringTemplate::TextOf("ItemDesc:" + item->key());
			for (std::sregex_iterator at(text.begin(), text.end(), number), end; at != end; ++at) {
				if (at->str()[0] == '{') continue;
				// The tolerance absorbs the rounding of float products, and is still fine enough
				// to tell 1.5 from 1.6.
				auto isIt = [named = std::stof(at->str())](float value) { return std::abs(value - named) < 0.01f; };
				EXPECT_TRUE(std::ranges::any_of(brought, isIt)) << item->key() << " brings no " << at->str() << ": " << text;
			}
		}
	}
}
