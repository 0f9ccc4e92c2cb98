/*
 * Works out which modifiers and insurances of the endless run are active, what they are worth in
 * effect and points, and how far the player is on the ladder of boss kills. The tables come from
 * one asset, the chosen levels from the save; a saved level is clamped to its table row whenever
 * it is read. Each setter replaces one choice, recounts the total of its kind and saves.
 * Insurances are paid from the difficulty total, so changes to modifiers have to settle before
 * that budget is checked.
 */
#include "game/flow/rules/DifficultDataControl.h"

#include <algorithm>
#include <numeric>

#include "engine/core/World.h"
#include "game/core/util/Numbers.h"
#include "game/data/GameData.h"
#include "game/data/tables/StringTemplate.h"
#include "game/flow/rules/EndlessGameData.h"
#include "game/run/rules/ModeReach.h"
#include "game/skills/rules/GeneDataControl.h"

REGISTER_DATA_ASSET(DifficultDataControl)

// Modifiers and insurances follow the same rules; only their fields have names of their own.

std::string DifficultDataBaseSO::GetName() const { return StringTemplate::TextOf("difficultName:" + ToText(difficultType)); }
std::string DifficultDataBaseSO::GetDesc(int level) const {
	// The text gets two values, the effect at this level and that of a single level: 0.1 for each
	// level gives 0.3 and 0.1 at level 3.
	return FillText(StringTemplate::TextOf("difficultDesc:" + ToText(difficultType)), {GetDescValue(level), GetDescValue(1)});
}
std::string InsuranceDataBaseSO::GetName() const { return StringTemplate::TextOf("insureName:" + ToText(insuranceType)); }
std::string InsuranceDataBaseSO::GetDesc(int level) const {
	return FillText(StringTemplate::TextOf("insureDesc:" + ToText(insuranceType)), {GetDescValue(level), GetDescValue(1)});
}

/// Charged skills of bodies.
static bool BodiesHaveSkills() {
	// Asks for the chosen level and not for HaveDifficult, so the answer is the same before a run
	// starts, when choices are being made.
	return ModeReach::Charges() && !DifficultDataControl::GetDifficultLevel(DifficultType::NoPossess);
}
int DifficultDataBaseSO::HighestLevel() const {
	switch (difficultType) {
		// Capped by the gene's value: with maxLevel 3 and a gene value of 1, just level 1 counts.
		case DifficultType::RebornReduce: return std::min(maxLevel, int(GeneDataControl::GetGeneValue(GeneType::Reborn)));
		case DifficultType::ChargeSkillReduce: return BodiesHaveSkills() ? maxLevel : 0;
		default: return maxLevel;
	}
}
int InsuranceDataBaseSO::HighestLevel() const {
	// The condition is the whole "other type or bodies have skills"; the conditional operator
	// binds weaker than ||.
	return insuranceType != InsuranceType::DoubleChargeSkill || BodiesHaveSkills() ? maxLevel : 0;
}

DifficultDataControl* DifficultDataControl::Instance() {
	return &OneAsset<DifficultDataControl>("Config/DifficultData/DifficultDataControl");
}

static bool IsEndlessRun() { return GameData::CurrentGameType() == GameConstant::GameType::EndlessStage; }

template <class Row, class Type>
static const Row* FindChoice(const std::vector<Row>& rows, Type Row::* key, Type type) {
	// The first row with the type wins. The result points into the asset's own list, so it holds
	// only while that list is not changed.
	for (const Row& row : rows)
		if (row.*key == type) return &row;
	LogError("难度配置错误:" + ToText(type));
	return nullptr;
}
const DifficultDataBaseSO* DifficultDataControl::GetDifficultData(DifficultType type) {
	return FindChoice(Instance()->difficultDataList, &DifficultDataBaseSO::difficultType, type);
}
const InsuranceDataBaseSO* DifficultDataControl::GetInsureData(InsuranceType type) {
	return FindChoice(Instance()->insuranceDataList, &InsuranceDataBaseSO::insuranceType, type);
}

/// Whatever a save says.
static int PossibleLevel(int level, const LevelledChoice* choice) { return choice ? std::clamp(level, 0, choice->maxLevel) : 0; }

int DifficultDataControl::GetDifficultLevel(DifficultType type) {
	// A type that was not chosen is level 0 without a message; one that was chosen but has no row
	// also gives 0, and FindChoice logs it.
	for (auto& chosen : DifficultGameData::Instance().difficultDataList)
		if (chosen.difficultType == type) return PossibleLevel(chosen.difficultLevel, GetDifficultData(type));
	return 0;
}
int DifficultDataControl::GetInsureLevel(InsuranceType type) {
	for (auto& chosen : DifficultGameData::Instance().insureDataList)
		if (chosen.insureType == type) return PossibleLevel(chosen.insureLevel, GetInsureData(type));
	return 0;
}
// The game type is tested first, so outside an endless run neither save nor table is searched.
bool DifficultDataControl::HaveDifficult(DifficultType type) { return IsEndlessRun() && GetDifficultLevel(type); }
bool DifficultDataControl::HaveInsure(InsuranceType type) { return IsEndlessRun() && GetInsureLevel(type); }
float DifficultDataControl::GetDifficultValue(DifficultType type) {
	const DifficultDataBaseSO* data = HaveDifficult(type) ? GetDifficultData(type) : nullptr;
	return data ? data->GetValue(GetDifficultLevel(type)) : 0;
}
float DifficultDataControl::GetInsureValue(InsuranceType type) {
	const InsuranceDataBaseSO* data = HaveInsure(type) ? GetInsureData(type) : nullptr;
	return data ? data->GetValue(GetInsureLevel(type)) : 0;
}
// Works in every game type, unlike GetDifficultValue, because the setters count points with it
// outside of a run too.
int DifficultDataControl::GetDifficultPoint(DifficultType type) {
	const DifficultDataBaseSO* data = GetDifficultData(type);
	return data ? data->GetPoint(GetDifficultLevel(type)) : 0;
}
int DifficultDataControl::GetInsurePoint(InsuranceType type) {
	const InsuranceDataBaseSO* data = GetInsureData(type);
	return data ? data->GetPoint(GetInsureLevel(type)) : 0;
}

int DifficultDataControl::GetDifficultTotalPoint() { return std::max(0, DifficultGameData::Instance().totalDifficultPoint); }
void DifficultDataControl::SetDifficult(DifficultType type, int level) {
	DifficultGameData::Instance().SetDifficultData(type, level);
}
void DifficultDataControl::SetInsure(InsuranceType type, int level) { DifficultGameData::Instance().SetInsureData(type, level); }
// With 0.04 for each point, 5 points give 0.2, a fifth more resources.
float DifficultDataControl::CalResAdd() { return Instance()->resAddPoint * float(GetDifficultTotalPoint()); }
bool DifficultDataControl::IsEnable() { return EndlessGameData::Instance().GetFinishAllCount() > 0; }

// ---- The player's choices

void DifficultGameData::SetDifficultData(DifficultType type, int level) {
	// Removing before adding keeps one entry for each type and moves the changed one to the end.
	// Level 0 stays in the list as an entry that is worth no points.
	std::erase_if(difficultDataList, [&](auto& d) { return d.difficultType == type; });
	difficultDataList.push_back({type, level});
	totalDifficultPoint = 0;
	// The sum is made anew, after the new entry is in the list, because GetDifficultPoint reads
	// the level back from the shared instance. It also clamps: level 9 of a modifier with maxLevel
	// 3 counts as 3.
	for (auto& d : difficultDataList) totalDifficultPoint += DifficultDataControl::GetDifficultPoint(d.difficultType);
	SaveData();
}
void DifficultGameData::SetInsureData(InsuranceType type, int level) {
	std::erase_if(insureDataList, [&](auto& d) { return d.insureType == type; });
	insureDataList.push_back({type, level});
	totalChooseInsurePoint = 0;
	for (auto& d : insureDataList) totalChooseInsurePoint += DifficultDataControl::GetInsurePoint(d.insureType);
	SaveData();
}
void DifficultGameData::DropIdleLevels() {
	const DifficultDataControl& all = *DifficultDataControl::Instance();
	// Runs over the asset's rows, so the setter can rebuild the saved list meanwhile. One pass is
	// enough in any row order: the one choice that limits others is NoPossess, and its own level
	// is never cut here.
	for (auto& entry : all.difficultDataList)
		if (int last = entry.HighestLevel(); DifficultDataControl::GetDifficultLevel(entry.difficultType) > last)
			SetDifficultData(entry.difficultType, last);
	for (auto& entry : all.insuranceDataList)
		if (int last = entry.HighestLevel(); DifficultDataControl::GetInsureLevel(entry.insuranceType) > last)
			SetInsureData(entry.insuranceType, last);
	// Checked last, since cut modifiers lower the budget and cut insurances give points back. At a
	// rate of 5, falling from 12 to 9 difficulty points lowers the budget from 2 to 1; if 2 are
	// still spent, -1 is left and all insurances go.
	if (GetLeftInsurePoint() >= 0) return;
	insureDataList.clear(); // they were paid with points that are gone
	totalChooseInsurePoint = 0;
	SaveData();
}
void DifficultGameData::ResetDifficultAndInsurance() {
	difficultDataList.clear();
	insureDataList.clear();
	totalDifficultPoint = totalChooseInsurePoint = 0;
	SaveData();
}

int DifficultGameData::CalculateInsurePoint(int difficultPoint) const {
	int rate = DifficultDataControl::Instance()->exchangeRate;
	// Rounds down: 14 points at a rate of 5 buy 2. A rate of 0 means no insurance points instead
	// of a division by zero.
	return rate ? difficultPoint / rate : 0;
}

// ---- The ladder of difficulty points

bool DifficultGameData::BossKill(int zone) {
	// A run with 9 points counts for step 4 if no more than 4 are unlocked; one without points
	// counts for no step.
	int point = GetEffectiveQuestPoint();
	if (point <= 0 || point > DifficultDataControl::Instance()->MaxDifficultPoint || zone < 1 || zone > EndlessGameData::Zones)
		return false;
	// The list only grows, so the kills of higher steps survive a later run at a lower one.
	if (int(difficultQuestDataList.size()) < point) difficultQuestDataList.resize(size_t(point));
	auto& kills = difficultQuestDataList[size_t(point - 1)].bossKillList;
	// Gives a saved list of another length one counter for each zone; added ones start at 0.
	kills.resize(EndlessGameData::Zones);
	int count = ++kills[size_t(zone - 1)];
	SaveData();
	return count == 1;
}
void DifficultGameData::CheckUpgradeMaxPoint() {
	// A single 0 blocks the step: {1, 2, 1, 1, 1} opens the next one, {1, 0, 3, 1, 1} does not. A
	// step that was never played reads as all zeros and blocks as well. Each call opens at most
	// one step, and the last step stays the last.
	auto kills = GetBossKillData(maxDifficultPoint);
	if (std::find(kills.begin(), kills.end(), 0) != kills.end()) return;
	maxDifficultPoint = std::min(maxDifficultPoint + 1, DifficultDataControl::Instance()->MaxDifficultPoint);
	SaveData();
}
std::vector<int> DifficultGameData::GetBossKillData(int point) const {
	if (point < 1 || point > int(difficultQuestDataList.size())) return std::vector<int>(EndlessGameData::Zones);
	// A copy, so that filling it up to all zones leaves the save as it is.
	auto kills = difficultQuestDataList[size_t(point - 1)].bossKillList;
	kills.resize(EndlessGameData::Zones);
	return kills;
}
