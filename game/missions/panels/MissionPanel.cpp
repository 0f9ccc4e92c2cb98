/*
 * Fills the tabs of daily missions and achievements and hands out their rewards. The task managers
 * hold the progress; rows, chests and banners ask them at each refresh and keep little more than a
 * click needs. A click checks the state again, tells the manager that the task or chest is
 * collected, and then calls the panel's Pay, which grants the reward and redraws the tab. The
 * manager has to be told first, since the redraw shows what it says. The button's dot follows
 * finished tasks and the closing of the panel.
 */
#include "game/missions/panels/MissionPanel.h"

#include "engine/ui/UiSystem.h"
#include "engine/ui/Widgets.h"
#include "game/core/GameManager.h"
#include "game/core/sound/Sound2D.h"
#include "game/core/util/Numbers.h"
#include "game/core/util/TavroUtils.h"
#include "game/data/GameData.h"
#include "game/data/tables/EconomyTables.h"
#include "game/flow/rules/StageControl.h"
#include "game/flow/stage/MainStageNewManager.h"
#include "game/input/UIManager.h"
#include "game/missions/rules/DailyTaskManager.h"
#include "game/ui/widgets/ResCounters.h"
#include "game/ui/widgets/ResLook.h"
#include "game/ui/widgets/UiHelpers.h"

REGISTER_COMPONENT(MissionItem)
REGISTER_COMPONENT(TaskChest)
REGISTER_COMPONENT(TaskBanner)
REGISTER_COMPONENT(DailyTaskBanner)
REGISTER_COMPONENT(MissionPanel)
REGISTER_COMPONENT(MissionBtn)

constexpr int MissionsADay = 3;
constexpr float MissionClickPause = 0.5f; // real s

static bool AreDailyTasksDone() { return DailyTaskManager::Instance()->GetDailyTaskFinishCount() >= MissionsADay; }
static bool IsDailyChestReady() { return AreDailyTasksDone() && !DailyTaskManager::Instance()->IsDailyBigRewardGet(); }
static bool AchievementsWait() {
	return TaskManager::Instance()->CheckHaveFinishTask() || TaskManager::Instance()->CheckHaveChestToGet();
}
// The lower bound of 1 keeps an empty table from causing a division by zero.
static float ShareOfAchievements(int count) { return float(count) / float(std::max<size_t>(TaskTemplate::Dic().size(), 1)); }

// ---- A row

void MissionItem::InitDalyTaskItem(int taskId) {
	auto row = DailyTaskTemplate::Tem(taskId);
	// An id without a table row hides the item; a later valid id shows it again.
	object->SetActive(row != nullptr);
	if (!row) return;
	const DailyTaskManager& daily = *DailyTaskManager::Instance();
	// The kind and task_ must be set before RefreshStatus, because Status uses them to choose the
	// manager and the key.
	isDailyTask_ = true;
	task_ = ToText(row->taskName);
	GameConstant::ResType type = daily.GetTaskRewardResType(task_);
	reward_ = {type, TaskConfig::Instance()->GetSmallDailyRewardNumber(type, GameManager::Instance()->GetGamePlayDay())};
	// A mission without a description of its own gets a general text with its name and goal. The
	// count stops at the goal: 7 of 5 reads 5/5.
	RefreshStatus(
	    row->desc ? FillText(row->desc->text, {row->taskNumber}) : FillText("|任务{0}，需要{1}次|", {task_, row->taskNumber}),
	    std::min(row->taskNumber, daily.GetTaskNumber(task_)), row->taskNumber);
}
void MissionItem::InitTaskItem(const std::string& taskId) {
	auto row = TaskTemplate::Tem(taskId);
	isDailyTask_ = false;
	task_ = taskId;
	reward_ = {};
	RefreshStatus(TaskManager::GetTaskDesc(taskId), TaskManager::GetTaskData(row->taskName), row->taskNumber);
}

TaskStatus MissionItem::Status() const {
	return isDailyTask_ ? DailyTaskManager::Instance()->GetTaskStatus(task_) : TaskManager::GetTaskStatus(task_);
}
void MissionItem::RefreshStatus(const std::string& description, int got, int needed) {
	TaskStatus status = Status();
	getBtnGo->SetActive(status == TaskStatus::Finish);
	progressBtnGo->SetActive(status == TaskStatus::Doing);
	gotBtnGo->SetActive(status == TaskStatus::CollectReward);
	progressGo->SetActive(status != TaskStatus::CollectReward);
	missionDesc->SetText(description);
	progressText->SetText(FillText("{0}/{1}", {got, needed}));
	// An achievement's count arrives uncapped, so 12 of 10 would fill 1.2 without the clamp. The
	// lower bound of 1 guards against a goal of 0.
	progressFill->SetFill(Clamp01(float(got) / float(std::max(needed, 1))));
	// A reward of 0 leaves the number blank and doesn't touch the icon.
	resNumber->SetText(reward_.ResNumber ? std::to_string(reward_.ResNumber) : "");
	if (reward_.ResNumber) resIcon->SetPicture(ResLook::Of(reward_.resType).Icon());
}

void MissionItem::OnGetClick() {
	auto* panel = object->GetInParents<MissionPanel>();
	// The status is asked anew rather than taken from the visible button, so a second click on a
	// collected row pays nothing.
	if (!panel || Status() != TaskStatus::Finish) return;
	if (isDailyTask_) {
		DailyTaskManager::Instance()->CollectTaskReward(task_);
		GameData::EngineAnalyticsCustom("DailyTaskCollect", {{"taskName", task_}});
	} else {
		TaskManager::SaveTaskStatus(task_, TaskStatus::CollectReward);
	}
	panel->Pay(reward_, *getBtnGo);
}

// ---- The chests of the achievements

void TaskChest::InitChest(int chestNo, const TaskConfig::AchievementBigReward& chestData, float posX) {
	chestNo_ = chestNo;
	reward_ = chestData.taskResReward;
	countText->SetText(std::to_string(chestData.needCount));
	rewardText->SetText(FillText("<sprite={0}>{1}", {ToText(reward_.resType), reward_.ResNumber}));
	Rect::Of(*object).SetPosition({posX, 0});
}
void TaskChest::RefreshStatus() {
	const TaskManager& tasks = *TaskManager::Instance();
	// Got comes from the list of opened chests and ready from the manager; a chest that is neither
	// shows as not ready.
	bool isGot = std::ranges::count(tasks.GetCollectTaskCheckList(), chestNo_) > 0, isReady = tasks.CanCollectChest(chestNo_);
	gotGo->SetActive(isGot);
	getGo->SetActive(isReady);
	notReadyGo->SetActive(!isGot && !isReady);
}
void TaskChest::OnGetClick() {
	auto* panel = object->GetInParents<MissionPanel>();
	// CanClick stands last, so a click on a chest that can't be opened never reaches it.
	if (!panel || !TaskManager::Instance()->CanCollectChest(chestNo_) || !TavroUtils::CanClick("Get", MissionClickPause)) return;
	TaskManager::Instance()->AddCollectTaskCheckList(chestNo_);
	GameData::EngineAnalyticsCustom("AchievementChest", {{"chestNo", std::to_string(chestNo_)}});
	panel->Pay(reward_, *object);
}

void TaskBanner::OnCreate() {
	if (!chestPrefab) return;
	// Chests are numbered from 1 in the order of the config list. The manager records opened
	// chests under these numbers, so reordering the list changes which chest a number means.
	int chestNo = 0;
	for (auto& entry : TaskConfig::Instance()->achievementBigRewardList)
		if (auto* chest = world->Instantiate(*chestPrefab, {.parent = chestRootGo})->GetComponent<TaskChest>())
			chest->InitChest(++chestNo, entry, fillBarLength * ShareOfAchievements(entry.needCount));
}
// The bar and the chests' places use the same share, so the fill reaches a chest just when its
// count is reached: 10 of 40 is 0.25, or 130.5 along a bar of 522 units.
void TaskBanner::RefreshStatus() {
	int finishCount = TaskManager::Instance()->GetTaskFinishCount();
	taskCountText->SetText(std::to_string(finishCount));
	progressFill->SetFill(ShareOfAchievements(finishCount));
	for (TaskChest* chest : chestRootGo->GetAllInChildren<TaskChest>(true)) chest->RefreshStatus();
}

// ---- The chest of the day

void DailyTaskBanner::RefreshDailyTaskBanner(int day) {
	// Kept for OnChestClick, which looks up the chest's reward by this day.
	day_ = day;
	int count = DailyTaskManager::Instance()->GetDailyTaskFinishCount();
	// Two of three missions fill the bar to about 0.67 and read 2/3.
	progressFill->SetFill(float(count) / MissionsADay);
	progressText->SetText(FillText("{0}/{1}", {count, MissionsADay}));
	// Exactly one of the three shows: below 3 missions not ready, from 3 on ready until the chest
	// is taken, and got after that.
	notGetGo->SetActive(!AreDailyTasksDone());
	getGo->SetActive(IsDailyChestReady());
	gotGo->SetActive(AreDailyTasksDone() && !IsDailyChestReady());
}
void DailyTaskBanner::OnChestClick() {
	auto* panel = object->GetInParents<MissionPanel>();
	if (!panel || !IsDailyChestReady() || !TavroUtils::CanClick("Chest", MissionClickPause)) return;
	DailyTaskManager::Instance()->CollectDailyBigReward();
	GameData::EngineAnalyticsCustom("DailyTaskChest");
	panel->Pay(TaskConfig::Instance()->GetBigDailyRewardNumber(day_), *getGo);
}

// ---- The panel

void MissionPanel::ShowMissionPanel() {
	if (!TavroUtils::CanClick("ShowMission", MissionClickPause)) return;
	if (auto* panel = Ui::Panel<MissionPanel>("UI/Prefabs/Missions/MissionPanel")) panel->Show();
}

void MissionPanel::OnCreate() {
	// Both toggles share one listener that ignores being switched off. Otherwise the tab being
	// left could show itself again.
	for (Toggle* tab : {missionTabBtn.Get(), achievementTabBtn.Get()})
		tab->onChange.Add(this, [this, isDaily = tab == missionTabBtn.Get()](bool on) {
			if (!on) return;
			ShowTab(isDaily);
			// Follows ShowTab, which has just set firstSelectUIGo to a button of the new tab.
			if (auto* focus = GetComponent<UINavBind>()) world->Get<UiSystem>().Select(focus->firstSelectUIGo);
		});
}
// On a day without missions the panel opens on the achievements.
void MissionPanel::OnOpen() { ShowTab(!DailyTaskManager::Instance()->GetDailyTaskData().taskIdList.empty()); }
void MissionPanel::OnClose() { MissionBtn::RefreshMissionRedDot(); }

void MissionPanel::ShowTab(bool isDailyTask) {
	isDailyTask_ = isDailyTask;
	missionTabBtn->ShowOn(isDailyTask);
	achievementTabBtn->ShowOn(!isDailyTask);
	missionRootGo->SetActive(isDailyTask);
	achievementRootGo->SetActive(!isDailyTask);
	// Brings the achievements up to date before the dot and the lists below read them.
	TaskManager::Instance()->RefreshTaskStatus();
	achievementDotGo->SetActive(AchievementsWait());
	isDailyTask ? ShowDailyTasks() : ShowAchievements();
	auto* first = (isDailyTask ? missionRootGo : achievementRootGo)->GetInChildren<Button>(); // what can be collected comes first
	// Found after the lists are filled, as the rows decide which buttons are on. If the tab has
	// none, the earlier choice stays.
	if (auto* focus = GetComponent<UINavBind>(); focus && first) focus->firstSelectUIGo = first->object;
}
void MissionPanel::ShowDailyTasks() {
	const DailyTaskManager::DailyTaskData& today = DailyTaskManager::Instance()->GetDailyTaskData();
	// The number of rows is fixed by the panel: with 2 missions and 3 rows the third is switched
	// off.
	for (size_t i = 0; i < dailyTaskItems.size(); i++)
		if (i < today.taskIdList.size())
			dailyTaskItems[i]->InitDalyTaskItem(today.taskIdList[i]);
		else
			dailyTaskItems[i]->object->SetActive(false);
	noMissionsGo->SetActive(today.taskIdList.empty());
	dailyTaskBanner->object->SetActive(!today.taskIdList.empty()); // nothing could fill its chest
	dailyTaskBanner->RefreshDailyTaskBanner(today.day);
}
void MissionPanel::ShowAchievements() {
	Ui::FillList(*taskContainerTrans, TaskManager::Instance()->GetSortTaskList(),
	    [](SceneObject& row, const std::string& id) { row.GetComponent<MissionItem>()->InitTaskItem(id); });
	taskBanner->RefreshStatus();
}

void MissionPanel::Pay(TaskConfig::TaskResReward reward, const SceneObject& from) {
	GameData::Instance()->AddResourceByType(reward.resType, reward.ResNumber);
	// The start of the flight is read before RefreshPanel, which may hide the button or give its
	// row to another task.
	resPanel->ResFly(reward.resType, from.Position(), reward.ResNumber);
	// A reward of 0, as an achievement's row has, still gets a sound, though not that of a box.
	Sound2D::PlayEffect(reward.ResNumber ? "Audio/openbox" : "Audio/getprop");
	RefreshPanel();
}

// ---- Its button

void MissionBtn::OnStart() {
	// Before the second stage the button switches itself off and leaves without adding any
	// listener.
	if (MainStageNewManager::GetMaxUnlockStageLevel() <= 1) return object->SetActive(false);
	if (auto* button = GetComponent<Button>()) button->onClick.Add(this, &MissionPanel::ShowMissionPanel);
	// Both managers report to the dot, so it can light up while the panel is closed.
	TaskManager::Instance()->OnTaskFinish.Add(this, &MissionBtn::RefreshRedDot);
	DailyTaskManager::Instance()->OnTaskFinish.Add(this, &MissionBtn::RefreshRedDot);
	RefreshRedDot();
}
bool MissionBtn::CheckRedDotShow() {
	return IsDailyChestReady() || DailyTaskManager::Instance()->CheckHaveFinishTask() || AchievementsWait();
}
void MissionBtn::RefreshMissionRedDot() {
	// A scene need not have the button; then there is nothing to refresh.
	if (auto* button = SceneInstance<MissionBtn>()) button->RefreshRedDot();
}
