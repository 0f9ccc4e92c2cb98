/*
 * Keeps the day's missions in parallel lists, finds them by name and moves their status on.
 * RefreshTaskStatus turns Doing into Finish once the count reaches the row's number, and
 * CollectTaskReward sets CollectReward. Both store the lists under a key that holds the day.
 */
#include "game/missions/rules/DailyTaskManager.h"

#include <algorithm>

#include "game/core/save/GamePlayerPrefs.h"
#include "game/data/tables/EconomyTables.h"

REGISTER_COMPONENT(DailyTaskManager)

int DailyTaskManager::GetTaskIndex(const std::string& name) const {
	auto& names = data_.taskNameList;
	auto found = std::find(names.begin(), names.end(), name);
	return found == names.end() ? -1 : int(found - names.begin());
}
int DailyTaskManager::GetTaskNumber(const std::string& name) const {
	int i = GetTaskIndex(name);
	return i < 0 ? -1 : data_.taskNumberList[size_t(i)];
}
TaskStatus DailyTaskManager::GetTaskStatus(const std::string& name) const {
	int i = GetTaskIndex(name);
	return i < 0 ? TaskStatus::NotStart : data_.taskStatusList[size_t(i)];
}
GameConstant::ResType DailyTaskManager::GetTaskRewardResType(const std::string& name) const {
	int i = GetTaskIndex(name);
	return i < 0 ? GameConstant::ResType::None : data_.resTypeList[size_t(i)];
}
int DailyTaskManager::GetDailyTaskFinishCount() const {
	auto& status = data_.taskStatusList;
	// Counts what was collected; a mission that still waits in Finish is left out.
	return int(std::count(status.begin(), status.end(), TaskStatus::CollectReward));
}
bool DailyTaskManager::CheckHaveFinishTask() const {
	auto& status = data_.taskStatusList;
	return std::find(status.begin(), status.end(), TaskStatus::Finish) != status.end();
}

void DailyTaskManager::CollectTaskReward(const std::string& name) {
	int i = GetTaskIndex(name);
	if (i < 0) return;
	// The status is set whatever it was, and nothing is paid here, so the caller has to make sure
	// of Finish first.
	data_.taskStatusList[size_t(i)] = TaskStatus::CollectReward;
	Save();
	RefreshTaskStatus();
}
void DailyTaskManager::RefreshTaskStatus() {
	bool changed = false;
	for (size_t i = 0; i < data_.taskIdList.size(); i++) {
		auto row = DailyTaskTemplate::Tem(data_.taskIdList[i]);
		// The row is tested before its number is read. Only Doing moves on, so a collected mission
		// can't finish again.
		if (!row || data_.taskStatusList[i] != TaskStatus::Doing || data_.taskNumberList[i] < row->taskNumber) continue;
		data_.taskStatusList[i] = TaskStatus::Finish;
		changed = true;
	}
	if (!changed) return;
	// Stored before the event, so listeners meet the saved state.
	Save();
	OnTaskFinish();
}
void DailyTaskManager::Save() const {
	GamePlayerPrefs::SetString("DailyTaskData_" + std::to_string(data_.day), ToJsonText(data_));
}

// With a key for each day, opening one chest leaves the next day's closed.
static std::string DayChestKey(int day) { return "DailyTaskBigReward_" + std::to_string(day); }
bool DailyTaskManager::IsDailyBigRewardGet() const { return GamePlayerPrefs::GetInt(DayChestKey(data_.day)) == 1; }
void DailyTaskManager::CollectDailyBigReward() { GamePlayerPrefs::SetInt(DayChestKey(data_.day), 1); }
