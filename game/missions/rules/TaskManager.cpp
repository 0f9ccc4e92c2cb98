/*
 * Turns counters kept in the player's preferences into achievement states, and works out what
 * missions and chests pay. A report goes through SetTaskData, which stores the number and sets
 * isDirty_; the 5-second loop then lets RefreshTaskStatus compare the counters with their rows.
 * Statuses lie in the preferences too, one key for each achievement, so they can be read without
 * the object, which itself holds only the collected chests and isDirty_.
 */
#include "game/missions/rules/TaskManager.h"

#include <algorithm>

#include "game/core/save/GamePlayerPrefs.h"
#include "game/core/save/SavedCount.h"
#include "game/core/util/Numbers.h"
#include "game/data/GameData.h"
#include "game/data/tables/EconomyTables.h"
#include "game/flow/rules/EndlessGameData.h"
#include "game/missions/rules/PlatformReports.h"
#include "game/run/rules/ItemDataControl.h"

REGISTER_COMPONENT(TaskManager)
REGISTER_DATA_ASSET(TaskConfig)

constexpr const char* CollectedChests = "COLLECT_TASK_CHEST_NO";

// ---- What missions pay

TaskConfig* TaskConfig::Instance() { return &OneAsset<TaskConfig>("Config/TaskConfig"); }

int TaskConfig::Grown(int number, int day) const {
	// With the ratio at 0.05 and maxDay at 30, a reward of 100 pays 100 on day 1, 200 on day 21
	// and 245 from day 30 on. The cast drops fractions.
	return int(float(number) * (dailyTaskRewardRatio * float(std::min(day, maxDay) - 1) + 1));
}
int TaskConfig::GetSmallDailyRewardNumber(GameConstant::ResType resType, int day) const {
	for (const TaskResReward& reward : dailyTaskSmallRewardList)
		if (reward.resType == resType) return Grown(reward.ResNumber, day);
	return 0;
}
TaskConfig::TaskResReward TaskConfig::GetBigDailyRewardNumber(int day) const {
	if (dailyTaskBigRewardList.empty()) return {};
	// Each call draws anew, so whoever shows the reward and pays it later has to keep the result.
	TaskResReward reward = World::Current()->random.Pick(dailyTaskBigRewardList);
	reward.ResNumber = Grown(reward.ResNumber, day);
	return reward;
}

// ---- Counters

static std::string CounterKey(TaskName name) { return "ACH_Data_" + ToText(name); }

int TaskManager::GetTaskData(TaskName name) { return SavedCount(CounterKey(name)); }
void TaskManager::TaskFireOnce(TaskName name, int value) { SetTaskData(name, SaturatedSum(GetTaskData(name), value)); }
void TaskManager::TaskFireMax(TaskName name, int maxValue) {
	// The counter can't fall here, and a value that is no higher writes nothing and causes no
	// refresh.
	if (GetTaskData(name) < maxValue) SetTaskData(name, maxValue);
}
void TaskManager::SetTaskData(TaskName name, int value) {
	GamePlayerPrefs::SetInt(CounterKey(name), value);
	if (TaskManager* tasks = Instance()) tasks->isDirty_ = true; // null as the program ends
}

// ---- Start

void TaskManager::OnCreate() {
	std::string chests = GamePlayerPrefs::GetString(CollectedChests);
	if (!chests.empty()) FromJsonText(collectedChests_, chests, CollectedChests, Loading::Origin::Player);
	// This takes new rows from NotStart to Doing. What the seeding adds afterwards is left to the
	// later refreshes.
	RefreshTaskStatus();
	SeedCounters();
	world->Run(RefreshEvery5Seconds(this));
	world->Run(ReportFinishedAgain(this));
}

/// What was reached before there was an achievement for it.
void TaskManager::SeedCounters() const {
	const GameData& progress = *GameData::Instance();
	TaskFireMax(TaskName::SlimeSkinLevel, progress.GetMergeTopLevel());
	progress.CheckMainSceneTowerFull();
	progress.CheckFinishAllMiniGame();
	progress.CheckAllGeneUnlock();
	progress.CheckAllVipSkinUnlock();
	TaskFireMax(TaskName::FinishMainStage, EndlessGameData::Instance().GetFinishAllCount());
	auto& items = ItemDataControl::Instance()->itemDataList;
	bool allUsed = std::all_of(items.begin(), items.end(), [](auto* item) { return item->hideInShowcase || item->IsUsed(); });
	// all_of is true for an empty list, so without the second test a list with no items would
	// count as all used.
	if (allUsed && !items.empty()) TaskFireMax(TaskName::UnlockAllSkill, 1);
}

Task TaskManager::RefreshEvery5Seconds(Ref<TaskManager> self) {
	while (self) {
		co_await RealSeconds(5);
		// The manager may have gone during the wait, so the Ref is tested again. The flag is
		// cleared before the refresh: a counter reported by a listener of OnTaskFinish sets it
		// anew and gets its own round.
		if (self && std::exchange(self->isDirty_, false)) self->RefreshTaskStatus();
	}
}
// Finish is stored before the platform hears of it, so a report that got lost is repeated at each
// start until the achievement is collected.
Task TaskManager::ReportFinishedAgain(Ref<TaskManager> self) {
	co_await Seconds(2);
	if (!self) co_return;
	for (auto& row : TaskTemplate::Dic())
		if (GetTaskStatus(row->key) == TaskStatus::Finish) AchievementManager::Instance()->ReachAchievement(row->ACH_ID);
}

// ---- Achievements

TaskStatus TaskManager::GetTaskStatus(const std::string& taskId) {
	int stored = GamePlayerPrefs::GetInt("ACH_Status_" + taskId);
	// A stored number that is no TaskStatus reads as NotStart, and the next refresh makes it
	// Doing.
	return EnumOf(TaskStatus{}).Has(stored) ? TaskStatus(stored) : TaskStatus::NotStart;
}
void TaskManager::SaveTaskStatus(const std::string& taskId, TaskStatus status) {
	GamePlayerPrefs::SetInt("ACH_Status_" + taskId, int(status));
	auto row = TaskTemplate::Tem(taskId);
	// An id without a row still has its status stored, but nothing is reported for it. Each call
	// with Finish reports again, so it should be called on a change only.
	if (!row || (status != TaskStatus::Finish && status != TaskStatus::CollectReward)) return;
	const char* event = status == TaskStatus::Finish ? "TaskFinish" : "TaskCollect";
	GameData::EngineAnalyticsCustom(event, {{"taskId", taskId + "_" + ToText(row->taskName)}});
	if (status == TaskStatus::Finish) AchievementManager::Instance()->ReachAchievement(row->ACH_ID);
}

void TaskManager::RefreshTaskStatus() {
	bool finished = false;
	for (auto& row : TaskTemplate::Dic()) {
		TaskStatus status = GetTaskStatus(row->key);
		// The local status changes too, so a new row whose counter is already high enough finishes
		// in this same pass.
		if (status == TaskStatus::NotStart) SaveTaskStatus(row->key, status = TaskStatus::Doing);
		if (status != TaskStatus::Doing || GetTaskData(row->taskName) < row->taskNumber) continue;
		// Zero would be reached without doing anything, so such a row is logged and stays in
		// Doing.
		if (!row->taskNumber) {
			LogError("taskId:" + row->key + " config error");
			continue;
		}
		SaveTaskStatus(row->key, TaskStatus::Finish);
		finished = true;
	}
	if (!finished) return;
	CheckNewTip();
	OnTaskFinish();
}

std::string TaskManager::GetTaskDesc(const std::string& taskId) {
	auto row = TaskTemplate::Tem(taskId);
	return row ? FillText(StringTemplate::TextOf("Task:" + ToText(row->taskName)), {row->taskNumber}) : "";
}
float TaskManager::GetTaskProgress(const std::string& taskId) const {
	auto row = TaskTemplate::Tem(taskId);
	return row && row->taskNumber ? Clamp01(float(GetTaskData(row->taskName)) / float(row->taskNumber)) : 0;
}

std::vector<std::string> TaskManager::GetSortTaskList() const {
	struct Entry {
		int group;
		float progress;
		int id;
		std::string key;
	};
	std::vector<Entry> entries;
	for (auto& row : TaskTemplate::Dic()) {
		TaskStatus status = GetTaskStatus(row->key);
		bool isDoing = status == TaskStatus::Doing;
		int group = status == TaskStatus::Finish ? 0 : isDoing ? 1 : status == TaskStatus::NotStart ? 2 : 3;
		int id = std::atoi(row->key.c_str());
		// The sort is ascending, so progress and id are negated for what is under way: 0.8 becomes
		// -0.8 and comes before -0.3, and of two equally far the higher id leads. The other groups
		// go by rising id.
		entries.push_back({group, isDoing ? -GetTaskProgress(row->key) : 0, isDoing ? -id : id, row->key});
	}
	std::sort(entries.begin(), entries.end(),
	    [](auto& a, auto& b) { return std::tie(a.group, a.progress, a.id) < std::tie(b.group, b.progress, b.id); });
	std::vector<std::string> ids;
	for (auto& e : entries) ids.push_back(e.key);
	// SaveTaskStatus leaves the red dot as it was, so after a collection it is brought up to date
	// here.
	CheckNewTip();
	return ids;
}

static int CountWithStatus(TaskStatus status) {
	auto& rows = TaskTemplate::Dic();
	return int(
	    std::count_if(rows.begin(), rows.end(), [&](auto& row) { return TaskManager::GetTaskStatus(row->key) == status; }));
}
int TaskManager::GetTaskFinishCount() const { return CountWithStatus(TaskStatus::CollectReward); }
bool TaskManager::CheckHaveFinishTask() const { return CountWithStatus(TaskStatus::Finish) > 0; }
void TaskManager::CheckNewTip() const { GamePlayerPrefs::SetInt("TaskBtnNew", CheckHaveFinishTask()); }

// ---- Chests

void TaskManager::AddCollectTaskCheckList(int chestNo) {
	collectedChests_.push_back(chestNo);
	GamePlayerPrefs::SetString(CollectedChests, ToJsonText(collectedChests_));
}
bool TaskManager::CanCollectChest(int chestNo) const {
	auto& chests = TaskConfig::Instance()->achievementBigRewardList;
	bool isCollected = std::find(collectedChests_.begin(), collectedChests_.end(), chestNo) != collectedChests_.end();
	// The range is tested before the list is read; chest 1 is entry 0.
	return !isCollected && chestNo >= 1 && chestNo <= int(chests.size()) &&
	    GetTaskFinishCount() >= chests[size_t(chestNo - 1)].needCount;
}
bool TaskManager::CheckHaveChestToGet() const {
	for (int i = 1; i <= int(TaskConfig::Instance()->achievementBigRewardList.size()); i++)
		if (CanCollectChest(i)) return true;
	return false;
}
