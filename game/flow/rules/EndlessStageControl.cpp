#include "game/flow/rules/EndlessStageControl.h"

#include "engine/core/World.h"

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
