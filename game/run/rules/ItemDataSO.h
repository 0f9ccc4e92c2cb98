#pragma once
#include "engine/core/Assets.h"
#include "game/core/GameConstant.h"
#include "game/run/rules/ItemTypes.h"
#include "game/skills/rules/GeneType.h"

class ItemDataSO;

/// One effect of an item, and what happens when a condition fires it. Two effects that are equal in everything
/// are the same one.
struct EffectData {
	/// How the description writes the value.
	CLASS_ENUM(ShowFormat, f_percent, f_int, f_float1, f_float2, f_percent2)

	ItemEffectType effectType = ItemEffectType::StatMaxHp;
	float effectValue = 0; // for each copy of the item
	bool haveMaxStack = false;
	int maxStack = 0; // firings that last for the run; for CalcCoinChange: the most gold that counts
	bool haveDuration = false;
	float duration = 0; // s
	ShowFormat showFormat = ShowFormat::f_percent;
	Asset<ItemDataSO> belongTo; // the item itself fills it in
	bool IsBaseValue = false; // counts at once, whatever the item's conditions
	bool IsConsume = false; // a firing gives stacks that are used up one by one
	int consumeMaxStack = 0;
	FIELDS(effectType, effectValue, haveMaxStack, maxStack, haveDuration, duration, showFormat, belongTo, IsBaseValue, IsConsume,
	    consumeMaxStack)

	bool operator==(const EffectData&) const = default;
	/// The value as coloured text: blue when it helps the player, else red.
	std::string GetDescValue() const;
};

/// Something that a run can give for good: an item of the shop, a relic, a card, what a wing brings.
/// "Config/Item/KEY" or "Config/Relic/KEY"; the file's name is the key of its texts, its icon and in saves.
class ItemDataSO : public DataAsset {
	DATA_ASSET(ItemDataSO, DataAsset)

public:
	using ConditionType = ::ConditionType;
	using ItemEffectType = ::ItemEffectType;
	using EffectData = ::EffectData;
	using ShowFormat = ::EffectData::ShowFormat;
	/// How many of the items before it must be held for it to be offered.
	CLASS_ENUM(PreCardCondition, None, Any, All, Count)
	struct PreItemTag {
		ItemTag tag = ItemTag::None;
		int count = 1; // copies with this tag
		FIELDS(tag, count)
	};

	int sortKey = 0; // order in the codex
	Tier tier = Tier::Common;
	std::vector<ItemTag> tags;
	std::vector<EffectData> effects; // the description's {0}, {1}... in this order
	std::vector<ConditionType> conditions; // without any, all effects count at once
	int limit = 0; // copies that the shops sell in one run; 0: any number
	int price = 0; // run gold
	bool isRelic = false, isWing = false;
	bool isPotato = false; // of the wave-survival mode
	bool hideInShowcase = false;
	bool IsDifferent = false; // badge in the codex

	// --- What the player must have reached before it is offered at all, in the endless run
	int finishStageCount = 0; // zones finished, in total
	int maxZone = 0; // best zone
	int finishTheZoneCount = 0; // times that zone `maxZone` was finished

	// --- What the run must hold before it is offered
	PreCardCondition preCardCondition = PreCardCondition::None;
	int PreItemCardCount = 0; // for Count
	std::vector<Asset<ItemDataSO>> PreItemCardList;
	std::vector<Asset<ItemDataSO>> MutexItemCardList; // not offered while this one is held
	bool NeedPreWeaponCard = false;
	std::vector<GameConstant::LootObject> PreWeaponCardList;
	bool NeedPreGene = false;
	std::vector<GeneType> PreGeneList;
	bool NeedPreTag = false;
	std::vector<PreItemTag> PreTags;
	bool IsEffectCard = false; // drawn from the pool of skill cards too
	int EffectCardWeight = 100; // in that pool

	FIELDS(sortKey, tier, tags, effects, conditions, limit, price, isRelic, isWing, isPotato, hideInShowcase, IsDifferent,
	    finishStageCount, maxZone, finishTheZoneCount, preCardCondition, PreItemCardCount, PreItemCardList, MutexItemCardList,
	    NeedPreWeaponCard, PreWeaponCardList, NeedPreGene, PreGeneList, NeedPreTag, PreTags, IsEffectCard, EffectCardWeight)

	/// The asset's name.
	std::string key() const;
	/// What its texts go by.
	virtual std::string TextKey() const { return key(); }
	std::string GetItemDesc() const;
	/// What a card says: the description, and before it which other item this one makes better.
	std::string GetCardText() const;
	std::string GetItemName() const;
	std::string GetItemAuthor() const;
	virtual std::string GetIconPath() const;
	Color GetColorByTier() const { return ColorOfTier(tier); }
	/// What it costs now, in run gold, with the discounts that the run holds.
	int GetPrice() const;

	// --- Lasting progress
	/// The endless run has been played far enough.
	bool IsUnlock() const;
	bool IsDefaultUnlock() const { return !finishStageCount && !maxZone; }
	/// It was gained once, or needs no unlocking: only then do shops offer it.
	bool IsUsed() const;
	void Use() const;
	/// The codex marks it as new.
	bool IsNewItem() const;
	void SetItemOld() const;

	void OnLoad() override;
};

/// What a wing brings into each run: "Config/WingSkill/Wing3_2" for the third wing at level 2.
class WingItemDataSO : public ItemDataSO {
	DATA_ASSET(WingItemDataSO, ItemDataSO)

public:
	static std::string PathOf(int wingNo, int level) {
		return "Config/WingSkill/Wing" + std::to_string(wingNo) + "_" + std::to_string(level);
	}

	std::string key2; // "Wing3": all its levels share their texts
	FIELDS(key2)

	std::string TextKey() const override { return key2; }
	std::string GetIconPath() const override { return "UI/Texture/UITexture/hecheng/wing/icon_" + key2; }
	void OnLoad() override;
};
