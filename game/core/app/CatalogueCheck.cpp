// What --check asks of the catalogues once they have loaded: whatever they name is there, whatever the player sees has its
// texts and its picture, and no effect hangs on a condition under which it can't work.
#include <algorithm>
#include <nlohmann/json.hpp>

#include "engine/app/Check.h"
#include "engine/core/World.h"
#include "game/actors/PropHolder.h"
#include "game/actors/SlimeSkin.h"
#include "game/actors/companions/HostageSlime.h"
#include "game/actors/rules/RoleTypeSO.h"
#include "game/core/app/Findings.h"
#include "game/data/GameConfig.h"
#include "game/data/GameData.h"
#include "game/data/Gotcha.h"
#include "game/data/WeaponData.h"
#include "game/data/tables/EconomyTables.h"
#include "game/data/tables/StageTables.h"
#include "game/farm/rules/SkinDataConfigSO.h"
#include "game/flow/rules/DifficultDataControl.h"
#include "game/flow/rules/EndlessStageConfig.h"
#include "game/flow/rules/StageControl.h"
#include "game/missions/rules/TaskManager.h"
#include "game/run/rules/CrazyStageSO.h"
#include "game/run/rules/ItemDataControl.h"
#include "game/run/rules/SideCatalogues.h"
#include "game/skills/WingControl.h"
#include "game/skills/items/ItemSkillControl.h"
#include "game/skills/release/ReleaseSkillControl.h"
#include "game/skills/rules/GeneDataControl.h"
#include "game/skills/rules/TalentManager.h"

namespace {
/// How the name of the condition must begin on which an effect hangs; empty when any will do.
std::string_view ConditionNeededBy(ItemEffectType type) {
	using enum ItemEffectType;
	// The result is a prefix: "On" admits each condition whose name begins so, "OnCritic" among
	// them, while "OnCritic" shuts the other "On" conditions out.
	switch (type) {
		case EffectDashShield: return "WhenDash"; // it blocks every hit for as long as it counts
		case EffectLifeSteal:
		case EffectChargeTimeReduceOnce: return "OnCritic"; // no other one tells the damage
		case EffectExecute:
		case EffectEnemyDamageUp: return "CalcEnemy";
		case EffectAddHpByRatio:
		case Eat:
		case EffectAttachDurationAdd:
		case EffectExtraCoin: return "On";
		default: return "";
	}
}

/// The template of the skill that an effect brings, or of what it sends into the fight; empty when it needs none.
std::string TemplateNeededBy(ItemEffectType type) {
	using enum ItemEffectType;
	// Effects in this table have their template in the bullet folder; the rest get the path from
	// ItemSkillControl, which may be empty. The table is asked first, so an entry here wins.
	static constexpr std::pair<ItemEffectType, const char*> Sent[] = {{EffectLightningShield, "bullet_lightning"},
	    {EffectGroundSlash, "bullet_groundslash"}, {EffectArcaneBlast, "bullet_arcaneblast"},
	    {EffectFlashCounter, "bullet_flashcounter"}, {EffectSlimeFort, "SlimeFort"}, {EffectHolylight, "bullet_holylight"},
	    {EffectFaceHugger, "weapon_facehugger"}};
	for (auto [sender, name] : Sent)
		if (sender == type) return std::string("Prefabs/Weapon/Bullet/skill_bullet/") + name;
	return ItemSkillControl::SkillPath(type);
}

void CheckEffect(const Findings& file, const ItemDataSO& item, const EffectData& effect) {
	// A duration or a consumption needs an event to start from, so "On" replaces the effect's own
	// need: EffectDashShield with haveDuration asks for "On" and no longer for "WhenDash".
	std::string needed(effect.haveDuration || effect.IsConsume ? "On" : ConditionNeededBy(effect.effectType));
	auto fits = [&](ConditionType condition) { return ToText(condition).starts_with(needed); };
	// Every condition of the item must fit, not just one. The list is tested for being empty
	// because all_of would be true for it, and a base value never hangs on a condition.
	bool hangsOnIt = !effect.IsBaseValue && !item.conditions.empty() && std::ranges::all_of(item.conditions, fits);
	file.Expect(needed.empty() || hangsOnIt, ToText(effect.effectType) + " works only under a condition " + needed + "...");
	file.Expect(!effect.haveDuration || effect.duration > 0, ToText(effect.effectType) + " needs its duration");
	file.Expect(!effect.haveMaxStack || effect.maxStack > 0, ToText(effect.effectType) + " needs its maxStack");
}

void Check(const Findings& file, const ItemDataSO& item) {
	const char* desc = item.isPotato ? "PotatoItemDesc:" : "ItemDesc:";
	file.Texts({item.isWing ? desc : "ItemName:", desc}, item.TextKey()); // wings go by their skins' names
	for (const char* ofOneMode : {"PotatoItemDesc:", "StageItemDesc:"})
		World::Current()->Get<ShownTexts>().Note(ofOneMode, item.TextKey());
	file.Picture(item.GetIconPath());
	// A price of 0 passes for relics and wings alone; one below 0 passes for nobody.
	file.Expect(item.price > 0 || (item.price == 0 && (item.isRelic || item.isWing)), "it needs a price above 0");
	item.GetItemDesc(); // names values that are not there
	for (const EffectData& effect : item.effects) CheckEffect(file, item, effect);
	std::string text = StringTemplate::TextOf((item.isPotato ? "PotatoItemDesc:" : "ItemDesc:") + item.TextKey());
	// Placeholder {i} belongs to effect i: a text with "{1}" demands a value other than 0 from the
	// second effect. A value of 0 that the text doesn't tell is accepted.
	for (size_t i = 0; i < item.effects.size(); i++)
		file.Expect(item.effects[i].effectValue != 0 || text.find('{' + std::to_string(i) + '}') == text.npos,
		    ToText(item.effects[i].effectType) + " lacks the effectValue that its text tells");
	// Fails for a reference that leads nowhere and for one that leads back to the item itself.
	for (auto* others : {&item.PreItemCardList, &item.MutexItemCardList})
		for (auto& other : *others) file.Expect(other && other.Get() != &item, "'" + other.Path() + "' is no other item");
	for (auto weapon : item.PreWeaponCardList)
		file.Expect(WeaponDataControl::Instance()->GetWeaponDataByType(weapon), ToText(weapon) + " is no weapon");
	bool needsItems = item.preCardCondition != ItemDataSO::PreCardCondition::None;
	// Each switch must differ from "its list is empty": switched on with an empty list fails, and
	// so does switched off with a filled one. For items the switch is any preCardCondition other
	// than None.
	file.Expect(needsItems != item.PreItemCardList.empty() && item.NeedPreWeaponCard != item.PreWeaponCardList.empty() &&
	        item.NeedPreGene != item.PreGeneList.empty() && item.NeedPreTag != item.PreTags.empty(),
	    "what it needs before it takes both a switch and a list");
	// maxZone may be 0 only while finishTheZoneCount is unset too, and 6 or more always fails.
	file.Expect(item.maxZone <= 5 && (item.maxZone || !item.finishTheZoneCount), "it can never be unlocked");
}

void Check(const Findings& file, const ItemDataControl& catalogue) {
	// The end of the path tells which kind belongs here, so one check serves the item and relic
	// catalogues, those of Config/Potato included.
	bool holdsRelics = file.path.ends_with("RelicDataControl");
	file.Expect(!catalogue.itemDataList.empty(), "there are no items in '" + catalogue.itemFolder + "'");
	// Folder and list go together: either both are empty or neither is.
	file.Expect(catalogue.extraItemFolder.empty() == catalogue.extraItemDataList.empty(), "its extra folder is empty");
	// Told of the item's own file, since that is where isRelic has to change.
	for (const ItemDataSO* item : catalogue.itemDataList)
		Findings{item->Path()}.Need(item->isRelic == holdsRelics,
		    holdsRelics ? "it lies among the relics, and lacks \"isRelic\": true" : "it is a relic, and lies among the items");
	// Neighbours of equal tier still count as sorted, so 1, 1, 2 passes and 2, 1 does not.
	file.Expect(catalogue.TierDataList.size() >= 2 && std::ranges::is_sorted(catalogue.TierDataList, {}, &TierData::tier),
	    "it needs two tiers or more, the rarest last");
	// The templates depend on the type of effect and not on a catalogue, so they are asked for
	// once, with this one, and not again for the other three.
	if (file.path != "Config/ItemDataControl") return;
	for (auto effect : AllOf<ItemEffectType>())
		if (std::string skill = TemplateNeededBy(effect); !skill.empty())
			file.File("template for the effect " + ToText(effect), skill);
}

void Check(const Findings& file, const ItemTagSO& tags) {
	file.OneOfEach(tags.ItemTagDatas, &ItemTagSO::ItemTagData::itemTag);
	for (auto& tag : tags.ItemTagDatas) file.Texts({"ItemTag:"}, ToText(tag.itemTag));
}

void Check(const Findings& file, const ConsumeItemDataControl& cards) {
	file.Texts({"@ConsumeItemShop:Best", "@ConsumeItemShop:Normal", "@ConsumeItemShop:Value"}, "");
	for (auto& card : cards.itemDataList) {
		file.Texts({""}, card.effectNameKey);
		file.Picture(card.GetIconPath());
		// A search by key that ends at another address has found a different entry with the same
		// key, which hides this one.
		file.Expect(cards.GetItemData(card.key) == &card, card.key + " is there twice");
	}
	// Fewer common cards than cards in all means that at least one is of another tier: 5 common of
	// 6 passes, 5 of 5 fails.
	auto common = std::ranges::count(cards.itemDataList, ConsumeItemDataSO::ConsumeTier::Common, &ConsumeItemDataSO::tier);
	file.Expect(common >= 5 && common < std::ssize(cards.itemDataList), "a deal takes five common cards and a legendary one");
}

void Check(const Findings& file, const EliteShopItemControl& rewards) {
	file.OneOfEach(rewards.itemDataList, &EliteShopItemSO::itemType);
	for (auto& reward : rewards.itemDataList) {
		file.Texts({"EliteShopItemName:", "EliteShopItemDesc:"}, reward.key);
		file.Expect(reward.itemIcon.Named(), reward.key + " has no picture");
	}
}

void Check(const Findings& file, const GeneDataControl& tree) {
	// A copy, so that the genes which are not offered can be appended for the test of uniqueness
	// without changing the tree. Texts and pictures are asked for the offered ones only.
	auto genes = tree.geneDataList;
	genes.insert(genes.end(), tree.unofferedGeneList.begin(), tree.unofferedGeneList.end());
	file.OneOfEach(genes, &GeneDataBaseSO::effectType);
	for (auto& gene : tree.geneDataList) {
		file.Texts({"gene:", "geneDesc:"}, gene.key());
		file.Picture(gene.GetIconPath());
		// The text itself is dropped; the call is there for what building it reports, as with
		// GetItemDesc above.
		gene.GetGeneDesc(1);
	}
	// The lengths must be equal, so a price too many fails just like one too few: a maxGeneLayer
	// of 4 wants exactly 4 entries.
	file.Expect(std::ssize(tree.unlockGeneLayerPrice) == tree.maxGeneLayer &&
	        std::ssize(tree.promoteLayerKeyPrice) == tree.maxPromoteLayer &&
	        std::ssize(tree.promoteLayerDrugPrice) == tree.maxPromoteLayer,
	    "each layer needs its prices");
}

void Check(const Findings& file, const BuilderDataControl& catalogue) {
	file.OneOfEach(catalogue.builderList, &BuilderDataControl::BuilderData::builderItemType);
	for (auto& item : catalogue.builderList) {
		std::string name = ToText(item.builderItemType);
		// A hidden item has taken part in the test for duplicates above, but needs no texts and no
		// picture.
		if (item.hideItem) continue;
		file.Texts({"BuilderItemName:"}, name);
		if (!name.starts_with("Tab")) file.Texts({"BuilderItemDesc:"}, name);
		file.Picture(item.GetIconPath());
		// GetItemDesc fills in the values, so a "{0}" that is still in its result had none.
		file.Expect(item.GetItemDesc().find("{0}") == std::string::npos, name + " has no value for its text");
	}
}

void CheckSlimeSkin(const Findings& file, int skinNo) {
	file.File("material", SlimeSkin::MaterialPath(skinNo));
	file.File("material", SlaveSkin::MaterialPath(skinNo));
	file.File("weapon", SlimeSkin::WeaponPath(skinNo));
	file.File("charged attack", ReleaseSkillControl::PathOf(GameConstant::RoleType::Goobin, skinNo));
	file.Picture(GameData::SkinIconPath(skinNo));
	// Skins up to LastBredSkin have a partner's picture and a single model. Those above it have
	// two models, one for each value of `gift`, and no partner's picture.
	if (skinNo <= SkinDataConfigSO::LastBredSkin) {
		file.Picture(GameData::PartnerIconPath(skinNo));
		return file.File("model", HostageSlime::ModelPath(skinNo));
	}
	for (bool gift : {false, true}) file.File("model", SlimeSkin::ModelPath(skinNo, gift));
}

void CheckWing(const Findings& file, const SkinDataConfigSO::SkinData& wing) {
	file.File("template", WingControl::PathOf(wing.skinId));
	file.Picture(SkinDataConfigSO::WingIconPath(wing.skinId));
	// Each level of a wing is an item file of its own, from 1 up to and including maxLevel.
	for (int level = 1; level <= wing.maxLevel; level++) file.File("item", WingItemDataSO::PathOf(wing.skinId, level));
}

void Check(const Findings& file, const SkinDataConfigSO& skins) {
	// Skins are named in two places: the table of levels, by the number in its key, and skinDatas
	// below. A key that is no whole number is checked as skin 0.
	for (auto& row : SlimeLevelTemplate::Dic()) CheckSlimeSkin(file, TableField::WholeNumberOf(row->key).value_or(0));
	for (auto& skin : skins.skinDatas) {
		std::string number = std::to_string(skin.skinId);
		auto same = [&](auto& other) { return other.skinId == skin.skinId && other.skinType == skin.skinType; };
		// Number and type together identify a skin, so a slime and a wing may both be number 3.
		// find_if stops at the first match, so it is the later of two equal entries that fails.
		file.Expect(&*std::ranges::find_if(skins.skinDatas, same) == &skin, "skin " + number + " is there twice");
		if (skin.skinType == SkinType::Wing)
			file.Texts({"wingName"}, number);
		else
			file.Texts({"slimeName", "slimeDesc"}, number);
		skin.skinType == SkinType::Wing ? CheckWing(file, skin) : CheckSlimeSkin(file, skin.skinId);
		if (skin.unlockType == SkinUnlockType::IAP)
			IapManager::GetVipMasterType(skin.unlockVipType); // names one that is not sold
	}
}

void Check(const Findings& file, const DifficultDataControl& choices) {
	file.OneOfEach(choices.difficultDataList, &DifficultDataBaseSO::difficultType);
	file.OneOfEach(choices.insuranceDataList, &InsuranceDataBaseSO::insuranceType);
	// The comma keeps GetDesc inside the loop's one statement. It is called for what it reports,
	// and its text is dropped.
	for (auto& d : choices.difficultDataList)
		file.Texts({"difficultName:", "difficultDesc:"}, ToText(d.difficultType)), d.GetDesc(1);
	for (auto& i : choices.insuranceDataList) file.Texts({"insureName:", "insureDesc:"}, ToText(i.insuranceType)), i.GetDesc(1);
}

void Check(const Findings& file, const EndlessStageConfig& tower) {
	constexpr int RoomsInAZone = 10;
	file.Texts({"", "endlessStageDesc:"}, tower.stageName);
	if (!file.path.ends_with("Stage1")) file.Texts({"endlessLockDesc:"}, tower.stageName); // the first is always open
	file.Expect(tower.AdEnemy.size() > 2, "an advert offers three bodies or more");
	file.Bodies(tower.AdEnemy);
	file.Picture(tower.GetStageIconPath());
	for (auto& part : tower.Parts) {
		file.Texts({""}, part.chapterNameKey);
		file.Picture(part.GetIconPath());
		// This loop looks for numbers from 1 to 10 that have no room; the next one looks the other
		// way, for rooms whose number is 11 or more.
		for (int room = 1; room <= RoomsInAZone; room++)
			file.Expect(!part.GetNormalLevelPartPath(room).empty(), part.partFolder + " has no room " + std::to_string(room));
		for (const std::string& name : part.levelPartNames)
			if (std::string room = tower.StagePath + "/" + part.partFolder + "/" + name;
			    EndlessStageConfig::RoomNumber(name) > RoomsInAZone)
				LogFault({.file = room,
				    .text = "a zone has ten rooms: with this number no run would count as complete",
				    .follows = true,
				    .about = "number of " + room});
		for (auto kind : {EndlessPartType::Elite, EndlessPartType::Rest, EndlessPartType::Boss})
			file.Expect(!part.GetSpecialLevelPartPath(kind).empty(), part.partFolder + " has no " + ToText(kind) + " room");
	}
}

void Check(const Findings& file, const StageConfig& stage) {
	file.Texts({"", "stageDesc:"}, stage.stageName);
	file.Picture(stage.GetStageIconPath());
	// The last room itself may have a chest: with 10 parts, partNo 10 passes and 11 fails.
	for (auto& chest : stage.LevelPartRewards)
		file.Expect(chest.partNo <= stage.GetPartCount(), "a chest lies beyond its last room");
	for (const std::string& portrait : stage.GetMainEnemyPath()) file.Picture(portrait);
	file.Bodies(stage.AdEnemy);
	file.Bodies(stage.RebornEnemy);
}

void Check(const Findings&, const StageControl& mode) {
	// Each number is asked for twice, so every stage needs its normal and its hard form.
	for (int stage = 1; stage <= mode.MaxStageCount; stage++)
		for (bool isHard : {false, true}) mode.GetStageConfigByStageNo(stage, isHard); // names one that is missing
}

void Check(const Findings& file, const TaskConfig& rewards) {
	for (auto& task : TaskTemplate::Dic()) file.Texts({"Task:"}, ToText(task->taskName));
	// A chest may ask for all achievements, but not for one more. The cast turns a negative count
	// into a huge one, which fails as well.
	for (auto& chest : rewards.achievementBigRewardList)
		file.Expect(size_t(chest.needCount) <= TaskTemplate::Dic().size(), "a chest asks for more achievements than there are");
}

void Check(const Findings& file, const WeaponDataControl& catalogue) {
	for (auto& weapon : catalogue.weaponDataList) {
		std::string name = ToText(weapon.weaponType);
		file.Texts({"Weapon:", "WeaponCardDesc:"}, name);
		// The texts carry the level in two digits, joined to the name, and are listed here one by
		// one. The weapon templates follow MaxLevel, so a change of that number needs a look at
		// this list.
		for (const char* level : {"01", "02", "03", "04", "05"}) file.Texts({"WeaponDescSteam:"}, name + level);
		file.Picture(weapon.GetIconPath());
		for (int level = 1; level <= WeaponDataSO::MaxLevel; level++) file.File("weapon", SmallWeaponBase::PathOf(name, level));
	}
}

void Check(const Findings& file, const CrazyStageSO& deck) {
	using enum CrazyStageSO::CardType;
	// Each type of card uses a field of its own, and only that one is checked. A card of a type
	// that is not among these four passes without questions.
	for (auto& card : deck.CardInfos) {
		if (card.cardType == Actor)
			file.Bodies({card.roleType}), file.Texts({"RoleName:", "RoleCardDesc:"}, ToText(card.roleType));
		if (card.cardType == Buff) file.Texts({"Buff:", "BuffCardDesc:"}, ToText(card.buff));
		if (card.cardType == Res) file.Texts({"Res:", "ResCardDesc:"}, ToText(card.res));
		if (card.cardType == Weapon)
			file.Expect(
			    WeaponDataControl::Instance()->GetWeaponDataByType(card.lootObject), ToText(card.lootObject) + " is no weapon");
	}
}

void Check(const Findings& file, const GotchaDataSo& machine) {
	// Keys that GotchaPrize doesn't read as a skin or wing are passed over.
	for (auto pool : AllOf<GotchaDataSo::GotchaPoolType>())
		for (auto& item : machine.PoolOf(pool))
			if (auto prize = GotchaPrize::Of(item.itemKey)) {
				auto type = prize->isWing ? SkinType::Wing : SkinType::Slime;
				// A skinId of 0 counts as no such skin.
				file.Expect(SkinDataConfigSO::Instance()->GetSkinData(type, prize->number).skinId, "there is no " + item.itemKey);
			}
	for (auto& exchange : machine.exchangeDataList) file.Texts({"ResName:"}, ToText(exchange.toResType));
}

// For assets that are registered as plain DataAsset. CheckAs picks the overload by that registered
// type and not by the real one, so an item that lies in such a place arrives here too, and the
// last test catches it.
void Check(const Findings& file, const DataAsset& asset) {
	if (auto* attributes = dynamic_cast<const RoleProp*>(&asset))
		for (auto& prop : attributes->Props) file.Need(prop.baseValue >= 0, ToText(prop.propType) + " is below 0");
	file.Expect(
	    !dynamic_cast<const ItemDataSO*>(&asset), "no shop looks here for items: those lie in Config/Item or Config/Relic");
}

void CheckTalents(World&, const std::string& path) {
	Findings file{path};
	for (auto& talent : TalentUnlockTemplate::Dic())
		file.Picture("UI/Texture/UITexture/talent/icon_" + ToText(talent->en_TalentType));
	// TalentTemplate must have a row for each level without a gap, from 1 up to and including
	// MaxLevel.
	for (int level = 1; level <= TalentManager::MaxLevel; level++)
		file.Expect(TalentTemplate::Tem(level) != nullptr, "there are no values for level " + std::to_string(level));
}

/// A mode's level is there, and each chest of its result has its reward.
void CheckLevel(const Findings& file, const std::string& key, const std::string& level, const std::string& rewards) {
	constexpr size_t Chests = 4;
	file.File("template", level);
	// There must be exactly four whole numbers, none below 0: "10,20,30,40" passes, while
	// "10,20,30" has too few. An amount that can't be read counts as -1 and fails with the
	// negative ones.
	auto amounts = TableField::Cut(rewards, ",");
	bool isWhole = amounts.size() == Chests &&
	    std::ranges::all_of(amounts, [](auto amount) { return TableField::WholeNumberOf(amount).value_or(-1) >= 0; });
	file.Expect(isWhole, "row '" + key + "': '" + rewards + "' are no rewards for " + std::to_string(Chests) + " chests");
}

/// Each name of a list with commas stands in that column of some product.
void ExpectProducts(const Findings& file, const std::string& names, std::string ShopTemplate::* column) {
	// The pointer to a member lets one search serve two columns: CheckProducts looks among the
	// ids, CheckPackages among the connectKeys. An empty name passes, so a row may leave its list
	// empty.
	for (std::string_view name : TableField::Cut(names, ",")) {
		bool sold = std::ranges::any_of(ShopTemplate::Dic(), [&](auto& product) { return (*product).*column == name; });
		file.Expect(name.empty() || sold, "'" + std::string(name) + "' is not in ShopTemplate");
	}
}

void CheckProducts(World&, const std::string& path) {
	for (auto& product : ShopTemplate::Dic()) {
		Findings{path}.Texts({"Product:"}, product->id);
		ExpectProducts({path}, product->connect, &ShopTemplate::id);
	}
}

void CheckPackages(World&, const std::string& path) {
	for (auto& row : IapTemplate::Dic()) {
		ExpectProducts({path}, row->iapkey, &ShopTemplate::connectKey);
		// iapkey is checked for every row, but resInfo is read as a list of rewards only where the
		// key begins with "rewards_".
		if (!row->key.starts_with("rewards_")) continue;
		for (std::string_view reward : TableField::Cut(row->resInfo, ",")) {
			// A reward is a type and an amount with a colon between them. The number of halves is
			// tested first because they are indexed next. An empty optional compares as less than
			// 0, so an amount that is no number fails too.
			auto halves = TableField::Cut(reward, ":");
			bool right =
			    halves.size() == 2 && FromText<GameConstant::ResType>(halves[0]) && TableField::WholeNumberOf(halves[1]) >= 0;
			Findings{path}.Expect(right, "'" + std::string(reward) + "' is no reward");
		}
	}
}

void CheckOffers(World&, const std::string& path) {
	Findings file{path};
	// Exact comparison with a fixed list of words: a new kind of payment or resource has to be
	// added to the calls below.
	auto expectOneOf = [&](const std::string& word, std::initializer_list<std::string_view> words, const char* column) {
		file.Expect(std::ranges::count(words, word), "'" + word + "' is no " + column);
	};
	for (auto& offer : IapResTemplate::Dic()) {
		expectOneOf(offer->buyType, {"iap", "ad", "exchange"}, "buyType");
		expectOneOf(offer->resType, {"card", "diamond", "coin", "screw"}, "resType");
		// buyIapKey matters only for offers that are bought; those for an advert or an exchange
		// may leave it as it is.
		file.Expect(offer->buyType != "iap" || ShopTemplate::Tem(offer->buyIapKey), "'" + offer->buyIapKey + "' is not sold");
	}
}

void CheckChapters(World&, const std::string& path) {
	Findings file{path};
	for (auto& stage : StageTemplate::Dic()) {
		file.File("template", stage->LevelPath());
		// "builder" is accepted by name; any other reward must be a drop that GameConfig knows.
		file.Expect(stage->reward == "builder" || GameConfig::Instance()->FindRewardDrop(stage->reward),
		    "'" + stage->reward + "' is no reward");
		if (stage->chapterName) file.Picture("Entities/Textures/MapImage/" + stage->chapterName->key);
	}
}

void CheckArenas(World&, const std::string& path) {
	for (auto& stage : SurviveTemplate::Dic()) CheckLevel({path}, stage->key, stage->LevelPath(), stage->diamond);
}

void CheckCleanUps(World&, const std::string& path) {
	for (auto& stage : CleanStageTemplate::Dic())
		CheckLevel({path}, stage->key, stage->path + stage->templateName, stage->diamond);
}

void CheckRaces(World&, const std::string& path) {
	Findings file{path};
	for (auto& race : RaceStageTemplate::Dic()) {
		// The four chests of a race take their rewards from the column `card`, where arenas and
		// clean-ups use `diamond`.
		CheckLevel(file, race->key, race->path + race->templateName, race->card);
		for (std::string_view car : TableField::Cut(race->adCharacter, ","))
			if (!car.empty()) file.File("car", RoleTypeSO::RaceCarPath(std::string(car)));
	}
}

void CheckRests(World&, const std::string& path) {
	for (auto& mode : GameUnlockTemplate::Dic())
		Findings{path}.Expect(FromText<GameConstant::GameType>(mode->key).has_value(), "'" + mode->key + "' is no GameType");
}

/// What its fields' own defaults would hide: an effect without a type, and a price or a weight below 0.
void CheckEntries(const Findings& file, const Json& j, const std::string& key = "") {
	// `key` is the name under which `j` stands. The test applies to a list called "effects" alone;
	// an element that is no object has no effectType and fails.
	file.Expect(key != "effects" || !j.is_array() ||
	        std::ranges::all_of(j, [](const Json& effect) { return effect.contains("effectType"); }),
	    "an effect has no effectType");
	// Goes by the end of the name, in both spellings: "price" and "basePrice" are amounts,
	// "prices" is not.
	bool isAmount = key.ends_with("weight") || key.ends_with("Weight") || key.ends_with("price") || key.ends_with("Price");
	file.Need(!isAmount || !j.is_number() || j >= 0, key + " is below 0");
	if (!j.is_structured()) return;
	// Elements of an array keep the array's name, as items() would call them by their index. So
	// for "price": [5, -1] the second element is still tested as a price, and the fault reads
	// "price is below 0".
	for (auto& [name, part] : j.items()) CheckEntries(file, part, j.is_array() ? key : name);
}

/// All files whose paths begin like one of these hold a T.
template <class T>
bool CheckAs(std::initializer_list<const char*> places) {
	// T stays fixed for all places of one call, and it selects the overload of Check at compile
	// time.
	for (const char* place : places)
		AddContentCheck(place, [](World& world, const std::string& path) {
			DataAsset* asset = world.assets.Load<DataAsset>(path);
			// The file is read a second time as plain JSON, because the loaded asset no longer
			// shows which fields were left out.
			AssetFile source{world, path, world.assets.FileOf(path)};
			// CheckEntries runs for every asset that loads, before its type is compared, so a file
			// of the wrong type gets these findings as well. When the load gives null, nothing
			// more is told here.
			if (asset) JsonOf::Parse(source.Text(), source.file, [&](const Json& j) { CheckEntries({path}, j); });
			if (auto* catalogue = dynamic_cast<T*>(asset))
				Check(Findings{path}, *catalogue);
			else if (asset)
				Findings{path}.Expect(false, "its type doesn't belong here");
		});
	// Returned so that the call can initialise an element of the array below.
	return true;
}

// Setting up this array registers the checks, so a catalogue gets its own questions only with a
// line here. StageControl and EndlessStageControl also fit the patterns Stage* and EndlessStage*
// but are of other types than their neighbours, so each has a line of its own.
const bool checksCatalogues[] = {
    CheckAs<DataAsset>({"Config/*.json", "GameConfig"}), // all others there
    CheckAs<ItemDataSO>({"Config/Item/", "Config/ItemExtra/", "Config/Relic/", "Config/WingSkill/"}),
    CheckAs<ItemDataControl>(
        {"Config/ItemDataControl", "Config/RelicDataControl", "Config/Potato/ItemDataControl", "Config/Potato/RelicDataControl"}),
    CheckAs<ItemTagSO>({"Config/ItemTagConfig"}),
    CheckAs<ConsumeItemDataControl>({"Config/ConsumeItemDataControl", "Config/Potato/ConsumeItemDataControl"}),
    CheckAs<EliteShopItemControl>({"Config/EliteShopItemControl", "Config/Potato/EliteShopItemControl"}),
    CheckAs<GeneDataControl>({"Config/GeneData/GeneDataControl"}),
    CheckAs<BuilderDataControl>({"Config/BuilderDataControl"}),
    CheckAs<SkinDataConfigSO>({"Config/SkinDataConfigSO"}),
    CheckAs<DifficultDataControl>({"Config/DifficultData/DifficultDataControl"}),
    CheckAs<EndlessStageConfig>({"Config/EndlessStage/EndlessStage*"}),
    CheckAs<DataAsset>({"Config/EndlessStage/EndlessStageControl"}),
    CheckAs<StageConfig>({"Config/Stage/Stage*"}),
    CheckAs<StageControl>({"Config/Stage/StageControl"}),
    CheckAs<WeaponDataControl>({"Config/WeaponDataControl"}),
    CheckAs<CrazyStageSO>({"Config/CrazyStageSO"}),
    CheckAs<GotchaDataSo>({"Config/GotchaConfig"}),
    CheckAs<TaskConfig>({"Config/TaskConfig"}),
    AddContentCheck("tables/TalentUnlockTemplate", CheckTalents),
    AddContentCheck("tables/ShopTemplate", CheckProducts),
    AddContentCheck("tables/IapTemplate", CheckPackages),
    AddContentCheck("tables/IapResTemplate", CheckOffers),
    AddContentCheck("tables/StageTemplate", CheckChapters),
    AddContentCheck("tables/SurviveTemplate", CheckArenas),
    AddContentCheck("tables/CleanStageTemplate", CheckCleanUps),
    AddContentCheck("tables/RaceStageTemplate", CheckRaces),
    AddContentCheck("tables/GameUnlockTemplate", CheckRests),
};
} // namespace
