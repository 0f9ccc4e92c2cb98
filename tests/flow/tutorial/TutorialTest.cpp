/*
 * Drives the tutorial through two of its steps in the real scene. A step whose condition is met
 * already has to hand over by itself, and the finished mark must appear at the last step rather
 * than on the way there.
 */
#include "game/flow/tutorial/Tutorial.h"

#include <gtest/gtest.h>

#include "game/actors/PlayerContainer.h"
#include "game/actors/QuibPlayer.h"
#include "game/data/GameData.h"
#include "game/enemies/EnemyContainer.h"
#include "tests/Started.h"

TEST(Tutorial, NoStepWaitsForWhatIsOverAndOnlyTheLastCounts) {
	TempFolder saves;
	Started game(saves, "LearningScene");
	ASSERT_TRUE(game.Reaches("LearningScene"));
	game.Play(0.2f);
	LearningControl& lesson = *LearningControl::Instance();
	auto isDone = [] { return GameData::Instance()->IsGameProcessFinish(GameConstant::Process_FinishLearning); };

	// The kills were made before the attack step, and there is no body to leave.
	game.world.FindObject("Range/Enemies")->GetComponent<EnemyContainer>()->KillEnemyCount = 99;
	lesson.StartLearning(LearningType::Attack);
	game.Play(2);
	// Two seconds suffice to pass the attack step and open its gate, while the finished mark stays
	// unset.
	EXPECT_EQ(lesson.CurrentLearningType, LearningType::Attaching2);
	EXPECT_FALSE(game.world.FindObject("RangeGate/Bars")->IsActive());
	EXPECT_FALSE(isDone());

	lesson.StartLearning(LearningType::Leave2);
	game.Play(2);
	EXPECT_EQ(lesson.CurrentLearningType, LearningType::Leave2);
	EXPECT_TRUE(isDone());
	EXPECT_EQ(game.world.errors, std::vector<std::string>());
}
