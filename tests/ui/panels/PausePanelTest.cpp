#include "game/run/rules/ItemDataControl.h"
#include "game/run/rules/PlayerGameState.h"
#include "tests/Started.h"

TEST(PausePanel, DescribesTheSlimeOrTheItemThatIsChosen) {
	TempFolder saves;
	Started game(saves, "Endless");
	ASSERT_TRUE(game.Reaches("Endless"));
	game.Play(3);
	const ItemDataSO& item = *ItemDataControl::Instance()->itemDataList.front();
	TheRun().AddItem(&item);
	game.Click("CanvasUI/Pause");
	game.Play(0.6f);
	for (bool isItem : {false, true, false}) {
		game.Click(isItem ? "Items/View/Content/Item" : "Details/Hero");
		game.Play(0.1f);
		EXPECT_EQ(game.Shows(item.GetItemName()), isItem);
		EXPECT_EQ(game.Shows("Critical damage"), !isItem);
	}
	EXPECT_EQ(game.world.errors, std::vector<std::string>());
}
