#pragma once
#include "game/missions/rules/TaskManager.h"
#include "game/ui/widgets/PanelBase.h"

class Image;
class ResPanel;
class Text;
class Toggle;

/// One row: a daily mission or an achievement.
class MissionItem : public Component {
	COMPONENT(MissionItem, Component)

public:
	void InitDalyTaskItem(int taskId);
	void InitTaskItem(const std::string& taskId);
	/// Collects it, if it is finished and not collected yet.
	void OnGetClick();
	OPERATIONS(OnGetClick)

private:
	Needed<Text> missionDesc, progressText, resNumber;
	Needed<Image> progressFill, resIcon;
	Needed<SceneObject> progressGo, getBtnGo, progressBtnGo, gotBtnGo;
	FIELDS(missionDesc, progressText, resNumber, progressFill, resIcon, progressGo, getBtnGo, progressBtnGo, gotBtnGo)

	TaskStatus Status() const;
	void RefreshStatus(const std::string& description, int got, int needed);

	bool isDailyTask_ = false;
	std::string task_; // a daily mission's name, an achievement's id
	TaskConfig::TaskResReward reward_; // achievements pay through the chests only
};

/// A chest on the bar of achievements.
class TaskChest : public Component {
	COMPONENT(TaskChest, Component)

public:
	void InitChest(int chestNo, const TaskConfig::AchievementBigReward& chestData, float posX);
	void RefreshStatus();
	/// Opens it, if it is ready.
	void OnGetClick();
	OPERATIONS(OnGetClick)

private:
	Needed<SceneObject> notReadyGo, getGo, gotGo;
	Needed<Text> countText, rewardText;
	FIELDS(notReadyGo, getGo, gotGo, countText, rewardText)

	int chestNo_ = 0; // from 1
	TaskConfig::TaskResReward reward_;
};

/// How many achievements are collected: a bar with chests along it.
class TaskBanner : public Component {
	COMPONENT(TaskBanner, Component)

public:
	void RefreshStatus();

private:
	Needed<Text> taskCountText;
	Needed<Image> progressFill;
	Needed<SceneObject> chestRootGo;
	Asset<Template> chestPrefab;
	float fillBarLength = 522; // units
	FIELDS(taskCountText, progressFill, chestRootGo, chestPrefab, fillBarLength)

	void OnCreate() override;
};

/// How many of the day's missions are collected, and the chest for all of them.
class DailyTaskBanner : public Component {
	COMPONENT(DailyTaskBanner, Component)

public:
	void RefreshDailyTaskBanner(int day);
	/// Opens the chest, if it is ready.
	void OnChestClick();
	OPERATIONS(OnChestClick)

private:
	Needed<Image> progressFill;
	Needed<Text> progressText;
	Needed<SceneObject> notGetGo, getGo, gotGo;
	FIELDS(progressFill, progressText, notGetGo, getGo, gotGo)

	int day_ = 0;
};

/// The day's missions on one tab, the achievements on the other.
class MissionPanel : public ModalPanel {
	COMPONENT(MissionPanel, ModalPanel)

public:
	static void ShowMissionPanel();
	void ShowTab(bool isDailyTask);
	void RefreshPanel() { ShowTab(isDailyTask_); }
	/// Grants a reward, whose icons fly from a part of the panel to their counter.
	void Pay(TaskConfig::TaskResReward reward, const SceneObject& from);

private:
	Needed<Toggle> missionTabBtn, achievementTabBtn;
	Needed<SceneObject> missionRootGo, achievementRootGo;
	Needed<SceneObject> noMissionsGo, achievementDotGo;
	std::vector<Ref<MissionItem>> dailyTaskItems;
	Needed<SceneObject> taskContainerTrans; // its first row is copied
	Needed<ResPanel> resPanel;
	Needed<DailyTaskBanner> dailyTaskBanner;
	Needed<TaskBanner> taskBanner;
	FIELDS(missionTabBtn, achievementTabBtn, missionRootGo, achievementRootGo, noMissionsGo, achievementDotGo, dailyTaskItems,
	    taskContainerTrans, resPanel, dailyTaskBanner, taskBanner)
	OPERATIONS(ShowTab)

	void OnCreate() override;
	void OnOpen() override;
	void OnClose() override;
	void ShowDailyTasks();
	void ShowAchievements();

	bool isDailyTask_ = true;
};

/// Opens the missions, from the second main stage on. Its dot shows while anything can be collected.
class MissionBtn : public Component {
	COMPONENT(MissionBtn, Component)

public:
	static void RefreshMissionRedDot();
	static bool CheckRedDotShow();
	void RefreshRedDot() { redDotGo->SetActive(CheckRedDotShow()); }

private:
	Needed<SceneObject> redDotGo;
	FIELDS(redDotGo)

	void OnStart() override;
};
