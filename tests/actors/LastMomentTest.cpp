/*
 * Starts the game in five scenes, waits for the fight, has a zombie deal a deadly blow and follows
 * what the screen shows afterwards. The striker's banner has to come first and the result later,
 * once the banner has gone. Each scene gets its own save folder and game, so no pass builds on
 * another.
 */
#include "game/actors/PlayerContainer.h"
#include "game/actors/QuibPlayer.h"
#include "game/core/GameManager.h"
#include "game/enemies/EnemyBase.h"
#include "game/enemies/EnemyContainer.h"
#include "game/flow/rooms/LevelPart.h"
#include "game/ui/widgets/PanelBase.h"
#include "tests/Started.h"

/// In every mode in which the player can die.
TEST(LastMoment, WhoFallsSeesWhoStruckHimBeforeTheResult) {
	struct Case {
		const char *scene, *result; // a text of it
	};
	for (auto [scene, result] : {Case{"Endless", "Room reached"}, {"Potato", "Survived"}, {"SurviveStage", "of the goal"},
	         {"CrazyStageOut", "A win would have brought"}, {"CrazyStageSimulate", "Drill over"}}) {
		SCOPED_TRACE(scene);
		TempFolder saves;
		Started game(saves, scene);
		auto isOn = [] { return EnemyContainer::Instance() && EnemyContainer::Instance()->IsActive; };
		// Gives up after 12 played seconds, so a scene whose fight never starts fails at the
		// assertion instead of hanging.
		for (int second = 0; second < 12 && !isOn(); second++) {
			game.Play(1);
			GameManager::Instance()->ChangeGameState(GameState::Playing);
			if (scene == std::string_view("SurviveStage"))
				game.world.Find<LevelPart>()->ActiveLevelPart(); // else at the first step
		}
		ASSERT_TRUE(isOn());
		for (auto* panel : game.world.FindAll<ModalPanel>()) panel->Close(); // a choice of cards
		EnemyBase* enemy = game.world.Instantiate("Prefabs/AllItem/Enemy/Enemy_Zombie", {EnemyContainer::Instance()->object})
		                       ->GetInChildren<EnemyBase>();
		PlayerContainer::Instance()->MasterPlayer->TakeDamage({.attacker = enemy, .dmg = 99999});
		game.Play(0.7f);
		EXPECT_TRUE(game.Shows("Beaten by: "));
		EXPECT_TRUE(enemy->object->IsActive());
		// This is 1.4 s after the blow and still too early for the result; 2 s more must bring it.
		game.Play(0.7f);
		EXPECT_FALSE(game.Shows(result));
		game.Play(2);
		EXPECT_TRUE(game.Shows(result));
		EXPECT_FALSE(game.Shows("Beaten by: "));
	}
}
