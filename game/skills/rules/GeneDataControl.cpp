/*
 * Answers what each gene costs, gives and looks like, and moves the player's gene progress
 * forward. Prices, layers and effects come from the shared GeneDataControl asset; owned levels,
 * the open layer and the bought promotion live in the GeneGameData save. Static calls on
 * GeneDataControl join the two: a fight asks for a value, which is the saved level times the
 * gene's effect. Each upgrade writes the save at once. None of them takes payment, so the price
 * has to be read and paid before the upgrade, as the next price depends on the new state.
 */
#include "game/skills/rules/GeneDataControl.h"

#include <algorithm>
#include <cmath>

#include "engine/core/World.h"
#include "game/core/EventManager.h"
#include "game/core/util/Numbers.h"
#include "game/data/tables/StringTemplate.h"
#include "game/flow/rules/EndlessGameData.h"
#include "game/run/rules/ModeReach.h"

REGISTER_DATA_ASSET(GeneDataControl)

// ---- One gene

std::string GeneDataBaseSO::GetGeneName() const { return StringTemplate::TextOf("gene:" + key()); }
std::string GeneDataBaseSO::GetGeneDesc(int level) const {
	// The first value is the total at this level in colour, the second the plain gain of a single
	// level.
	return FillText(StringTemplate::TextOf("geneDesc:" + key()), {GetDescValue(level, true), GetDescValue(1, false)});
}
std::string GeneDataBaseSO::GetDescValue(int level, bool withColor) const {
	// An on-off gene has no number to show, so any level but 0 reads as unlocked.
	if (maxLevel == 1) return StringTemplate::TextOf(level ? "GeneNumber:UnLock" : "GeneNumber:Lock");
	// The sign is dropped, so a gene that lowers something shows a positive amount. The second
	// colour below is therefore left for a value of exactly 0, as at level 0.
	float value = std::abs(GetValue(level));
	if (!withColor) return FormatValue(showFormat, value);
	return FormatValue(showFormat, value, value > 0 ? "2A40E4" : "93363C");
}
std::string GeneDataBaseSO::GetIconPath() const { return "UI/Texture/UITexture/genepanel/gene_icon/" + key(); }

bool GeneDataBaseSO::IsOffered() const {
	return unlockLayer <= GeneDataControl::GetCurrentLayer() && ModeReach::Acts(effectType);
}
int GeneDataBaseSO::GetCurrentPromote() const {
	// Later entries overwrite earlier ones, which gives the highest promotion reached only because
	// the list runs upwards by layer.
	int reached = 0;
	for (const Promote& p : promotes)
		if (p.promoteLayer <= GeneDataControl::GetCurrentPromoteLayer()) reached = p.promoteLayer;
	return reached;
}
int GeneDataBaseSO::MaxLevelNow() const {
	// Every promotion reached adds its levels. With maxLevel 5 and promotions of +2 at layer 1 and
	// +3 at layer 2, a player at promotion layer 1 can reach 7.
	int max = maxLevel;
	for (const Promote& p : promotes)
		if (p.promoteLayer <= GeneDataControl::GetCurrentPromoteLayer()) max += p.addLevel;
	return max;
}
int GeneDataBaseSO::GetUnlockNextLevelPrice(int currentLevel) const {
	// This must come first: the list below also holds prices of promotions that aren't bought yet.
	if (IsMaxLevel(currentLevel)) return -1;
	// One row of prices, where the index is the level already owned. If maxLevel is 5, index 5 is
	// the first price of the first promotion. This works because OnLoad demands one price for each
	// level.
	std::vector<int> prices = unlockPrice;
	for (const Promote& p : promotes) prices.insert(prices.end(), p.unlockPrice.begin(), p.unlockPrice.end());
	return currentLevel >= 0 && currentLevel < int(prices.size()) ? prices[size_t(currentLevel)] : -1;
}
bool GeneDataBaseSO::IsPromoteMaxLevel() const {
	if (promotes.empty()) return true;
	// Both halves are needed: a gene can be full for now while a later promotion would still raise
	// it.
	return GetCurrentPromote() == promotes.back().promoteLayer && IsMaxLevel(GeneDataControl::GetGeneLevel(effectType));
}

// ---- The tree

GeneDataControl* GeneDataControl::Instance() { return &OneAsset<GeneDataControl>("Config/GeneData/GeneDataControl"); }

void GeneDataControl::OnLoad() {
	// Prices are looked up by layer or by promotions bought, so a list of another length would
	// shift or lose a price.
	if (std::ssize(unlockGeneLayerPrice) != maxGeneLayer || std::ssize(promoteLayerKeyPrice) != maxPromoteLayer ||
	    std::ssize(promoteLayerDrugPrice) != maxPromoteLayer)
		Fault("each layer and each promotion needs a price");
	// Only the genes for sale are checked; unofferedGeneList is left out.
	for (const GeneDataBaseSO& gene : geneDataList) {
		auto expect = [&](bool right, const char* what) {
			if (!right) Fault(gene.key() + ": " + what);
		};
		expect(int(gene.unlockPrice.size()) == gene.maxLevel, "each level needs a price");
		// Layers count from 0, so the last one is maxGeneLayer - 1, while promotion layers count
		// from 1 and may equal their maximum.
		expect(gene.unlockLayer < maxGeneLayer, "its layer can't be reached");
		for (auto& p : gene.promotes) {
			expect(int(p.unlockPrice.size()) == p.addLevel, "each level of a promotion needs a price");
			expect(p.promoteLayer <= maxPromoteLayer, "its promotion can't be reached");
		}
	}
}

const GeneDataBaseSO* GeneDataControl::GetGeneData(GeneType type) {
	// Genes that are no longer for sale are searched too, so a level held in a save still finds
	// its effect.
	for (auto* genes : {&Instance()->geneDataList, &Instance()->unofferedGeneList})
		for (const GeneDataBaseSO& gene : *genes)
			if (gene.effectType == type) return &gene;
	LogError("基因配置错误:" + ToText(type));
	return nullptr;
}
bool GeneDataControl::HaveGene(GeneType type) { return GeneGameData::Instance().HaveGene(type); }
int GeneDataControl::GetGeneLevel(GeneType type) { return GeneGameData::Instance().GetGeneLevel(type); }
float GeneDataControl::GetGeneValue(GeneType type) {
	int level = GetGeneLevel(type);
	// Level 0 skips the search, so asking for a gene that the player lacks logs no error even if
	// it isn't configured.
	const GeneDataBaseSO* gene = level ? GetGeneData(type) : nullptr;
	return gene ? gene->GetValue(level) : 0;
}
void GeneDataControl::UpgradeGene(GeneType type) {
	GeneGameData::Instance().UpgradeGene(type);
	// Sent after the save, so a listener that reads the level gets the new one.
	EventManager::TriggerEvent(GameConstant::EVENT_GENE_UNLOCK);
}

int GeneDataControl::GetLayerGeneCount(int layer) {
	return int(std::ranges::count(Instance()->geneDataList, layer, &GeneDataBaseSO::unlockLayer));
}
int GeneDataControl::GetCurrentLayer() { return GeneGameData::Instance().currentGeneLayer; }
int GeneDataControl::GetCurrentPromoteLayer() { return std::max(0, GeneGameData::Instance().currentPromote); }
bool GeneDataControl::CheckCanUnlockLayer(int layer) {
	// With maxGeneLayer 3 and layer 1 open, only 2 passes; once 2 is open, nothing does.
	return layer < Instance()->maxGeneLayer && layer == GetCurrentLayer() + 1;
}
static int PriceAt(const std::vector<int>& prices, int index) {
	// 0 also stands for "no such layer", so a price alone doesn't tell whether there is something
	// to buy.
	return index >= 0 && index < std::ssize(prices) ? prices[size_t(index)] : 0;
}
int GeneDataControl::GetNextUnlockLayerPrice(int layer) { return PriceAt(Instance()->unlockGeneLayerPrice, layer); }
std::pair<int, int> GeneDataControl::GetNextPromotePrice() {
	// The number bought is the index of the next one: after promotion 1, index 1 holds the price
	// of promotion 2.
	int bought = GetCurrentPromoteLayer();
	return {PriceAt(Instance()->promoteLayerKeyPrice, bought), PriceAt(Instance()->promoteLayerDrugPrice, bought)};
}
bool GeneDataControl::UnlockLayer(int layer) {
	if (!CheckCanUnlockLayer(layer)) return false;
	GeneGameData::Instance().UpgradeLayer(layer);
	return true;
}
bool GeneDataControl::CheckCanPromote() {
	return GetCurrentLayer() >= Instance()->maxGeneLayer - 1 && EndlessGameData::Instance().GetFinishAllCount() > 0 &&
	    GetCurrentPromoteLayer() < Instance()->maxPromoteLayer;
}
bool GeneDataControl::PromoteLayer(int layer) {
	if (!CheckCanPromote()) return false;
	GeneGameData::Instance().UpgradePromote(layer);
	return true;
}

// ---- What the player owns

int GeneGameData::GetGeneLevel(GeneType type) const {
	for (const GeneData& gene : geneDataList)
		if (gene.GeneType == type) return std::max(0, gene.level);
	return 0;
}
void GeneGameData::UpgradeGene(GeneType type) {
	auto owned = std::find_if(geneDataList.begin(), geneDataList.end(), [&](auto& g) { return g.GeneType == type; });
	// insert may move the whole list, so the iterator must be taken from its result.
	if (owned == geneDataList.end()) owned = geneDataList.insert(owned, {type, 0});
	// Counting from GetGeneLevel rather than the stored number lifts a negative level straight to
	// 1.
	owned->level = GetGeneLevel(type) + 1;
	SaveData();
}
void GeneGameData::UpgradeLayer(int layer) {
	currentGeneLayer = layer;
	SaveData();
}
void GeneGameData::UpgradePromote(int layer) {
	currentPromote = layer;
	SaveData();
}
