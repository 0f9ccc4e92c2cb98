#include "game/flow/rules/EndlessStageControl.h"

#include <algorithm>

#include "engine/core/World.h"
#include "game/flow/rules/DifficultDataControl.h"
#include "game/homebase/rules/BuilderDataControl.h"
#include "game/run/rules/PlayerGameState.h"

REGISTER_DATA_ASSET(EndlessStageControl)

EndlessStageControl* EndlessStageControl::Instance() {
	return &OneAsset<EndlessStageControl>("Config/EndlessStage/EndlessStageControl");
}

void EndlessStageControl::Reset() {
	CurrentZone = TotalShowPartCount = TotalShowPartCountNoSpecial = TheZoneNormalPartNo = TheZonePartNo = 0;
	chooseLevelPartData.clear();
}
void EndlessStageControl::LoadConfig(int stage) {
	Reset();
	CurrentStageNo = stage;
	CurrentStageConfig = GetStageConfigByStageNo(stage);
}
const EndlessStageConfig* EndlessStageControl::GetStageConfigByStageNo(int towerNo) const {
	return CurrentAssets().Load<EndlessStageConfig>("Config/EndlessStage/EndlessStage" + std::to_string(towerNo));
}

void EndlessStageControl::CalculatePart(EndlessPartType partType) {
	if (!CurrentZone) {
		CurrentZone = TotalShowPartCount = TotalShowPartCountNoSpecial = TheZoneNormalPartNo = TheZonePartNo = 1;
		return;
	}
	TotalShowPartCount++;
	TheZonePartNo++;
	if (IsSpecialPart(partType)) return;
	TotalShowPartCountNoSpecial++;
	TheZoneNormalPartNo++;
}
void EndlessStageControl::AddZone() {
	CurrentZone++;
	TheZoneNormalPartNo = TheZonePartNo = 0;
}
std::string EndlessStageControl::GetPartLevelPrefabPath(EndlessPartType partType) const {
	if (!CurrentStageConfig) return {};
	return IsSpecialPart(partType) ? CurrentStageConfig->GetSpecialLevelPartPath(CurrentZone, partType)
	                               : CurrentStageConfig->GetNormalLevelPartPath(CurrentZone, TheZoneNormalPartNo);
}

EndlessPartType EndlessStageControl::GetCurrentPartType() const {
	return chooseLevelPartData.empty() ? EndlessPartType::Empty : chooseLevelPartData.back().currentPartType;
}
void EndlessStageControl::FinishCurrentLevelPart() {
	if (!chooseLevelPartData.empty()) chooseLevelPartData.back().isFinish = true;
}
bool EndlessStageControl::IsCurrentLevelPartFinish() const {
	return !chooseLevelPartData.empty() && chooseLevelPartData.back().isFinish;
}
int EndlessStageControl::GetGoldByPartNo() const {
	return BaseGold + PartGoldAdd * (TotalShowPartCount - 1) + ZoneGoldAdd * (CurrentZone - 1);
}

std::pair<GameConstant::ResType, int> EndlessStageControl::CalculateRes(EndlessPartType partType) const {
	using GameConstant::ResType;
	auto type = partType == EndlessPartType::GoldPig ? ResType::Gold
	    : partType == EndlessPartType::Boss          ? ResType::Card
	                                                 : FromText<ResType>(ToText(partType));
	assert(type && "only resource rooms and bosses have a reward");
	auto row = std::ranges::find(ResConfigs, *type, &ResConfig::resType);
	float built = 1;
	using enum BuilderItemType;
	for (auto item : {BlackHoleBattleReward1, BlackHoleBattleReward2, BlackHoleBattleReward3, BlackHoleBattleReward4})
		built += BuilderDataControl::GetValue(item);
	int amount = row == ResConfigs.end() ? 0 : int(built * (float(row->baseValue) + row->addValue * float(CurrentZone - 1)));
	float ofTheRun = 1 + TheRun().GetEffectValue(ItemEffectType::EffectResUp) + DifficultDataControl::CalResAdd();
	return {*type, std::max(1, int(float(amount) * ofTheRun))};
}
