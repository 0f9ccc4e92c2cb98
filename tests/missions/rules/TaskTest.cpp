/*
 * Checks the task rules on a real World: fired counters carry a task from doing to finished,
 * collected tasks open chests, and daily rewards grow with the days played. TaskTest writes small
 * tables of its own into a temporary folder and builds the World on it, while the later cases use
 * the assets folder or no assets at all. The managers are reached through static calls and
 * Instance(), so each case sets up its World first.
 */
#include <gtest/gtest.h>

#include "game/core/save/GamePlayerPrefs.h"
#include "game/missions/rules/DailyTaskManager.h"
#include "game/run/rules/ItemDataControl.h"
#include "tests/TempFolder.h"

namespace {
struct TaskTest : testing::Test {
	TaskTest() {
		// Rows are split by %-% and fields by %^%, beginning with id, counter and goal: task 3
		// wants 100 KillEnemy, task 8 wants 10 ControlEnemy and task 12 a PotatoWave of 5.
		assets.Write("tables/TaskTemplate.txt", "3%^%KillEnemy%^%100%^%a%-%8%^%ControlEnemy%^%10%^%b%-%12%^%PotatoWave%^%5%^%c");
		assets.Write("Config/TaskConfig.json", R"({"type": "TaskConfig",
			"dailyTaskSmallRewardList": [{"resType": "Coin", "ResNumber": 100}],
			"achievementBigRewardList": [{"needCount": 1}, {"needCount": 2}, {"needCount": 3}]})");
		world = std::make_unique<World>(World::Options{.assets = {"assets", assets.path}});
	}
	// Stands before the world, so that it is destroyed after it.
	TempFolder assets;
	std::unique_ptr<World> world;
	using Ids = std::vector<std::string>;
};
} // namespace

TEST_F(TaskTest, CountersMoveAchievementsOn) {
	TaskManager& tasks = *TaskManager::Instance();
	TaskManager::TaskFireMax(TaskName::PotatoWave, 9);
	// The highest value stays, so 7 after 9 changes nothing.
	TaskManager::TaskFireMax(TaskName::PotatoWave, 7);
	EXPECT_EQ(TaskManager::GetTaskData(TaskName::PotatoWave), 9);
	TaskManager::TaskFireOnce(TaskName::KillEnemy, 50);
	for (int i = 0; i < 5; i++) TaskManager::TaskFireOnce(TaskName::ControlEnemy);
	int finished = 0;
	tasks.OnTaskFinish.Add([&] { finished++; });
	EXPECT_EQ(tasks.GetTaskStatus("12"), TaskStatus::Doing);
	world->time.scale = 0; // it moves on in a pause, too
	for (int i = 0; i < 51; i++) world->Frame(0.1f);
	EXPECT_EQ(tasks.GetTaskStatus("12"), TaskStatus::Finish);
	EXPECT_EQ(finished, 1);
	EXPECT_EQ(tasks.GetSortTaskList(), (Ids{"12", "8", "3"})); // both others are half done
	EXPECT_EQ(GamePlayerPrefs::GetInt("TaskBtnNew"), 1);
	tasks.SaveTaskStatus("12", TaskStatus::CollectReward);
	TaskManager::TaskFireOnce(TaskName::KillEnemy, 10);
	// 60 of 100 now beats 5 of 10, so 3 passes 8, and a collected task goes to the end.
	EXPECT_EQ(tasks.GetSortTaskList(), (Ids{"3", "8", "12"}));
}

TEST_F(TaskTest, ChestsOpenByWhatWasCollected) {
	TaskManager& tasks = *TaskManager::Instance();
	EXPECT_FALSE(tasks.CheckHaveChestToGet());
	for (const char* id : {"3", "8"}) tasks.SaveTaskStatus(id, TaskStatus::CollectReward);
	EXPECT_TRUE(tasks.CanCollectChest(1) && tasks.CanCollectChest(2));
	EXPECT_FALSE(tasks.CanCollectChest(3));
	// Marks the chest as taken: 1 closes for good, while 2 is still open with two tasks collected.
	tasks.AddCollectTaskCheckList(1);
	EXPECT_EQ(GamePlayerPrefs::GetString("COLLECT_TASK_CHEST_NO"), "[1]");
	EXPECT_FALSE(tasks.CanCollectChest(1));
	EXPECT_TRUE(tasks.CheckHaveChestToGet());
}

TEST_F(TaskTest, RewardsGrowWithTheDaysPlayed) {
	const TaskConfig& config = *TaskConfig::Instance();
	EXPECT_EQ(config.GetSmallDailyRewardNumber(GameConstant::ResType::Coin, 1), 100);
	EXPECT_EQ(config.GetSmallDailyRewardNumber(GameConstant::ResType::Coin, 40), 245);
	// Sugar is not in the reward list, which gives 0 rather than an error.
	EXPECT_EQ(config.GetSmallDailyRewardNumber(GameConstant::ResType::Sugar, 40), 0);
}

TEST(Achievements, ANewPlayerHasUnlockedNothingYet) {
	World world({.assets = {"assets"}});
	TaskManager::Instance()->RefreshTaskStatus();
	EXPECT_EQ(TaskManager::GetTaskData(TaskName::UnlockAllSkill), 0);
	EXPECT_FALSE(TaskManager::Instance()->CheckHaveFinishTask());
}

TEST(Achievements, WhoHasUsedEveryShownItemHasUnlockedEverything) {
	World world({.assets = {"assets"}});
	for (const ItemDataSO* item : ItemDataControl::Instance()->itemDataList)
		if (!item->hideInShowcase) item->Use();
	// First asked for after the items were used, with no RefreshTaskStatus before the value is
	// read.
	TaskManager::Instance();
	EXPECT_EQ(TaskManager::GetTaskData(TaskName::UnlockAllSkill), 1);
}

TEST(DailyMissions, ADayWithoutAnyAnswersEveryQuestion) {
	World world({});
	DailyTaskManager::TaskFireOnce(DailyTaskName::BuySlime);
	DailyTaskManager& missions = *DailyTaskManager::Instance();
	missions.RefreshTaskStatus();
	missions.CollectTaskReward("BuySlime");
	EXPECT_EQ(missions.GetTaskNumber("BuySlime"), -1);
	EXPECT_EQ(missions.GetTaskStatus("BuySlime"), TaskStatus::NotStart);
	EXPECT_EQ(missions.GetTaskRewardResType("BuySlime"), GameConstant::ResType::None);
	EXPECT_EQ(missions.GetDailyTaskFinishCount(), 0);
	EXPECT_FALSE(missions.CheckHaveFinishTask() || missions.IsDailyBigRewardGet());
}
