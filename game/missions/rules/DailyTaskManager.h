#pragma once
#include "game/missions/rules/TaskManager.h"

/// The day's missions. None are drawn at present: reports are welcome and change nothing, and every question
/// is answered for a day without missions.
class DailyTaskManager : public Singleton<DailyTaskManager> {
	COMPONENT(DailyTaskManager, Singleton<DailyTaskManager>)

public:
	/// Entry i of each list describes mission i.
	struct DailyTaskData {
		int day = 0;
		std::vector<std::string> taskNameList;
		std::vector<int> taskIdList;
		std::vector<TaskStatus> taskStatusList;
		std::vector<int> taskNumberList; // counted so far
		std::vector<GameConstant::ResType> resTypeList;
		FIELDS(day, taskNameList, taskIdList, taskStatusList, taskNumberList, resTypeList)
	};

	static void TaskFireOnce(DailyTaskName name, int value = 1) { (void)name, (void)value; }

	const DailyTaskData& GetDailyTaskData() const { return data_; }
	/// The mission's place in the lists, or -1.
	int GetTaskIndex(const std::string& name) const;
	int GetTaskNumber(const std::string& name) const;
	TaskStatus GetTaskStatus(const std::string& name) const;
	GameConstant::ResType GetTaskRewardResType(const std::string& name) const;
	int GetDailyTaskFinishCount() const;
	bool CheckHaveFinishTask() const;
	void CollectTaskReward(const std::string& name);
	void RefreshTaskStatus();
	Event<> OnTaskFinish;

	/// The day's chest was opened.
	bool IsDailyBigRewardGet() const;
	void CollectDailyBigReward();

private:
	void Save() const;
	DailyTaskData data_;
};
