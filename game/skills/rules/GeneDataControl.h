#pragma once
#include "engine/core/Assets.h"
#include "game/core/save/GameDataBase.h"
#include "game/core/util/ShowFormat.h"
#include "game/skills/rules/GeneType.h"

/// One gene of the tree: levels are bought with sugar and last for good.
struct GeneDataBaseSO {
	/// More levels, once a promotion layer is bought.
	struct Promote {
		int promoteLayer = 1, addLevel = 0;
		std::vector<int> unlockPrice; // sugar for each added level
		FIELDS(promoteLayer, addLevel, unlockPrice)
	};

	GeneType effectType = GeneType::DamageBonus;
	int unlockLayer = 0; // it shows from this layer on; 0 is open from the start
	int maxLevel = 1; // 1: it is just on or off
	std::vector<int> unlockPrice; // sugar for each level
	std::vector<Promote> promotes; // by layer, upwards
	float effectValue = 0; // for each level
	ShowFormat showFormat = ShowFormat::f_percent;
	FIELDS(effectType, unlockLayer, maxLevel, unlockPrice, promotes, effectValue, showFormat)

	std::string key() const { return ToText(effectType); }
	std::string GetGeneName() const;
	/// What it does at this level, and for each level.
	std::string GetGeneDesc(int level) const;
	std::string GetDescValue(int level, bool withColor) const;
	float GetValue(int level) const { return effectValue * float(level); }
	std::string GetIconPath() const;
	/// Its layer is open, and what it works on is there.
	bool IsOffered() const;

	/// The last promotion layer that the player bought and that concerns this gene; 0 for none.
	int GetCurrentPromote() const;
	/// Sugar for the level after this one; -1 at the end.
	int GetUnlockNextLevelPrice(int currentLevel) const;
	bool IsMaxLevel(int level) const { return level >= MaxLevelNow(); }
	/// No promotion could raise it further.
	bool IsPromoteMaxLevel() const;

private:
	int MaxLevelNow() const;
};

/// The gene tree: lasting bonuses that all fights read.
class GeneDataControl : public DataAsset {
	DATA_ASSET(GeneDataControl, DataAsset)

public:
	static GeneDataControl* Instance();

	std::vector<GeneDataBaseSO> geneDataList; // in the panel's order
	std::vector<GeneDataBaseSO> unofferedGeneList; // known, but not for sale
	int maxGeneLayer = 1; // layers 0 to maxGeneLayer - 1
	std::vector<int> unlockGeneLayerPrice; // keys, by layer
	int maxPromoteLayer = 0; // promotion layers 1 to this
	std::vector<int> promoteLayerKeyPrice, promoteLayerDrugPrice; // from layer 1 on
	FIELDS(geneDataList, unofferedGeneList, maxGeneLayer, unlockGeneLayerPrice, maxPromoteLayer, promoteLayerKeyPrice,
	    promoteLayerDrugPrice)

	/// The gene, or null.
	static const GeneDataBaseSO* GetGeneData(GeneType type);
	static bool HaveGene(GeneType type);
	static int GetGeneLevel(GeneType type);
	/// Effect times level; 0 when it isn't owned.
	static float GetGeneValue(GeneType type);
	/// One level more; the caller has checked and paid.
	static void UpgradeGene(GeneType type);

	static int GetLayerGeneCount(int layer);
	static int GetCurrentLayer();
	static int GetCurrentPromoteLayer();
	/// Only the next layer can be opened.
	static bool CheckCanUnlockLayer(int layer);
	static int GetNextUnlockLayerPrice(int layer);
	static bool UnlockLayer(int layer);
	/// All layers are open, and the endless run was completed once.
	static bool CheckCanPromote();
	/// In keys and in drugs.
	static std::pair<int, int> GetNextPromotePrice();
	static bool PromoteLayer(int layer);

	void OnLoad() override;
};

struct GeneData {
	::GeneType GeneType = ::GeneType::DamageBonus; // saves know it by this name
	int level = 0;
	FIELDS(GeneType, level)
};

/// The genes that the player owns.
struct GeneGameData : GameDataBase<GeneGameData> {
	static constexpr const char* Key = "GeneGameData";

	std::vector<GeneData> geneDataList;
	int currentGeneLayer = 0, currentPromote = 0;
	FIELDS(geneDataList, currentGeneLayer, currentPromote)

	bool HaveGene(GeneType type) const { return GetGeneLevel(type) > 0; }
	int GetGeneLevel(GeneType type) const;
	void UpgradeGene(GeneType type);
	void UpgradeLayer(int layer);
	void UpgradePromote(int layer);
};
