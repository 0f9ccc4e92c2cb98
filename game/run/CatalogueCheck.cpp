// What --check asks of the catalogues once they have loaded: whatever the player sees by a name has its texts.
#include "engine/app/Check.h"
#include "engine/core/World.h"
#include "game/data/StringTemplate.h"
#include "game/flow/DifficultDataControl.h"
#include "game/flow/EndlessStageConfig.h"
#include "game/flow/StageControl.h"
#include "game/homebase/BuilderDataControl.h"
#include "game/run/ItemDataControl.h"
#include "game/run/SideCatalogues.h"
#include "game/skills/GeneDataControl.h"

// A missing text is logged and the check goes on, so one pass reports all the gaps in a catalogue.
static void ExpectText(const std::string& path, const std::string& key) {
	if (!StringTemplate::Tem(key)) LogError(path + ": there is no text '" + key + "'");
}
// Each category is a prefix that brings its own colon: "ItemName:" and the key "Sword" ask for
// "ItemName:Sword". An empty category asks for the bare name.
static void ExpectTexts(const std::string& path, std::initializer_list<const char*> categories, const std::string& name) {
	for (const char* category : categories) ExpectText(path, category + name);
}

// Serves the items, the extra items and the relics alike. An asset that does not load as an
// ItemDataSO is passed over here without a message of its own.
static void CheckItem(World& world, const std::string& path) {
	auto* item = world.assets.Load<ItemDataSO>(path);
	if (!item) return;
	ExpectTexts(path, {"ItemName:", "ItemDesc:"}, item->key());
	item->GetItemDesc(); // names values that are not there
	// Both lists hold references by path. One that leads to no item tests as false but still knows
	// its path, which goes into the message.
	for (auto* others : {&item->PreItemCardList, &item->MutexItemCardList})
		for (auto& other : *others)
			if (!other) LogError(path + ": '" + other.Path() + "' is no item");
	// Tested in this direction only: a condition with an empty list of items passes.
	if (item->preCardCondition == ItemDataSO::PreCardCondition::None && !item->PreItemCardList.empty())
		LogError(path + ": has items before it, but no condition");
}

/// One check for a catalogue of rows.
template <class T>
static bool CheckRows(const char* path, void (*check)(const std::string& path, const T& catalogue)) {
	// The lambda below captures nothing, so the check has to wait in a static. There is one static
	// for each T, set by the first call, so a second catalogue of the same type would silently run
	// the first one's check.
	static auto* checkRows = check;
	return AddContentCheck(path, [](World& world, const std::string& p) {
		if (auto* catalogue = world.assets.Load<T>(p)) checkRows(p, *catalogue);
	});
}

// Filling this array is what registers the checks, while the program's statics are initialised. A
// new catalogue needs an entry here to be checked.
static const bool checksCatalogues[] = {
    AddContentCheck("Config/Item/", CheckItem),
    AddContentCheck("Config/ItemExtra/", CheckItem),
    AddContentCheck("Config/Relic/", CheckItem),
    CheckRows<ItemTagSO>("Config/ItemTagConfig",
        [](auto& path, auto& tags) {
	        for (auto& tag : tags.ItemTagDatas) ExpectText(path, "ItemTag:" + ToText(tag.itemTag));
        }),
    CheckRows<ConsumeItemDataControl>("Config/ConsumeItemDataControl",
        [](auto& path, auto& cards) {
	        // The row holds the whole key of its text, so no category goes before it.
	        for (auto& card : cards.itemDataList) ExpectText(path, card.effectNameKey);
        }),
    CheckRows<EliteShopItemControl>("Config/EliteShopItemControl",
        [](auto& path, auto& rewards) {
	        for (auto& r : rewards.itemDataList) ExpectTexts(path, {"EliteShopItemName:", "EliteShopItemDesc:"}, r.key);
        }),
    CheckRows<GeneDataControl>("Config/GeneData/GeneDataControl",
        [](auto& path, auto& tree) {
	        for (auto& gene : tree.geneDataList) ExpectTexts(path, {"gene:", "geneDesc:"}, gene.key());
        }),
    CheckRows<BuilderDataControl>("Config/BuilderDataControl",
        [](auto& path, auto& catalogue) {
	        for (auto& item : catalogue.builderList)
		        ExpectTexts(path, {"BuilderItemName:", "BuilderItemDesc:"}, ToText(item.builderItemType));
        }),
    CheckRows<DifficultDataControl>("Config/DifficultData/DifficultDataControl",
        [](auto& path, auto& choices) {
	        for (auto& d : choices.difficultDataList)
		        ExpectTexts(path, {"difficultName:", "difficultDesc:"}, ToText(d.difficultType));
	        for (auto& i : choices.insuranceDataList) ExpectTexts(path, {"insureName:", "insureDesc:"}, ToText(i.insuranceType));
        }),
    CheckRows<EndlessStageConfig>("Config/EndlessStage/EndlessStage",
        [](auto& path, auto& tower) {
	        // The stage's name is itself a text key, hence the empty category.
	        ExpectTexts(path, {"", "endlessStageDesc:", "endlessLockDesc:"}, tower.stageName);
	        for (auto& part : tower.Parts) {
		        ExpectText(path, part.chapterNameKey);
		        // Rooms are numbered from 1 up to and including maxPartCount. A part with a count
		        // of 0 skips this loop and is excused from the Elite room below as well.
		        for (int room = 1; room <= part.maxPartCount; room++)
			        if (part.GetNormalLevelPartPath(room).empty())
				        LogError(path + ": " + part.partFolder + " has no room " + std::to_string(room));
		        if (part.maxPartCount && part.GetSpecialLevelPartPath(EndlessPartType::Elite).empty())
			        LogError(path + ": " + part.partFolder + " has no Elite room");
	        }
        }),
    CheckRows<StageConfig>("Config/Stage/Stage",
        [](auto& path, auto& stage) {
	        ExpectTexts(path, {"", "stageDesc:"}, stage.stageName);
        }),
};
