#pragma once
#include "engine/core/Assets.h"
#include "engine/core/Event.h"
#include "game/core/GameConstant.h"
#include "game/core/Singleton.h"
#include "game/data/tables/TaskNames.h"

ENUM(TaskStatus, NotStart, Doing, Finish, CollectReward)

/// What missions and the chests between achievements pay.
class TaskConfig : public DataAsset {
	DATA_ASSET(TaskConfig, DataAsset)

public:
	struct TaskResReward {
		GameConstant::ResType resType = GameConstant::ResType::None;
		int ResNumber = 0;
		FIELDS(resType, ResNumber)
	};
	struct AchievementBigReward {
		int needCount = 0; // achievements collected
		TaskResReward taskResReward;
		FIELDS(needCount, taskResReward)
	};
	static TaskConfig* Instance();

	float dailyTaskRewardRatio = 0.05f; // more for each day played
	int maxDay = 30; // rewards grow until then
	std::vector<TaskResReward> dailyTaskSmallRewardList, dailyTaskBigRewardList;
	std::vector<AchievementBigReward> achievementBigRewardList; // chest 1 first
	FIELDS(dailyTaskRewardRatio, maxDay, dailyTaskSmallRewardList, dailyTaskBigRewardList, achievementBigRewardList)

	int GetSmallDailyRewardNumber(GameConstant::ResType resType, int day) const;
	/// One of the big rewards, drawn.
	TaskResReward GetBigDailyRewardNumber(int day) const;

private:
	int Grown(int number, int day) const;
};

/// Counts what the player achieves, and knows which achievements are reached and collected.
class TaskManager : public Singleton<TaskManager> {
	COMPONENT(TaskManager, Singleton<TaskManager>)

public:
	// --- Reports, from anywhere in the game
	static void TaskFireOnce(TaskName name, int value = 1);
	/// Raises the counter to this value.
	static void TaskFireMax(TaskName name, int maxValue);
	static int GetTaskData(TaskName name);

	// --- Achievements, by the id of their row
	static TaskStatus GetTaskStatus(const std::string& taskId);
	static void SaveTaskStatus(const std::string& taskId, TaskStatus status);
	/// Moves on all whose counters have come far enough. It happens by itself every 5 s.
	void RefreshTaskStatus();
	Event<> OnTaskFinish; // a refresh found something reached
	/// To collect, then the nearest to its end, then the rest.
	std::vector<std::string> GetSortTaskList() const;
	/// What it asks of the player, in his language.
	static std::string GetTaskDesc(const std::string& taskId);
	float GetTaskProgress(const std::string& taskId) const; // 0 to 1
	/// How many were collected.
	int GetTaskFinishCount() const;
	bool CheckHaveFinishTask() const;
	/// Remembers whether the mission button shows a red dot.
	void CheckNewTip() const;

	// --- The chests between them, from 1
	const std::vector<int>& GetCollectTaskCheckList() const { return collectedChests_; }
	void AddCollectTaskCheckList(int chestNo);
	bool CanCollectChest(int chestNo) const;
	bool CheckHaveChestToGet() const;

private:
	void OnCreate() override;
	static void SetTaskData(TaskName name, int value);
	void SeedCounters() const;
	static Task RefreshEvery5Seconds(Ref<TaskManager> self);
	static Task ReportFinishedAgain(Ref<TaskManager> self);

	std::vector<int> collectedChests_;
	bool isDirty_ = false;
};
