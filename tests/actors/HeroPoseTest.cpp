/*
 * Walks the slime away, lets it rest, gives it a target and takes its hit points, and checks after
 * each where its model looks.
 */
#include "tests/actors/PlayerTest.h"

using HeroFace = PlayerTest;

TEST_F(HeroFace, IsShownUnlessHeWalksAwayAndHisPuddleLiesFlat) {
	SceneObject& model = *Slime().object->Find("Model");
	auto awayFromCamera = [&] { return Angle(Flat(model.Forward()), -Forward); };
	Push({0, 1});
	Play(0.5f);
	EXPECT_GT(awayFromCamera(), 170);
	LetGo();
	Play(0.6f);
	EXPECT_LT(awayFromCamera(), 1);

	Slime().SetEnabled(false); // it keeps the target and the heading that it is given
	Slime().HaveTarget = true;
	// The model must turn further than these 20 degrees: x > 0.5 means more than 30.
	Slime().object->SetRotation(Euler({0, 20, 0}));
	Play(0.3f);
	EXPECT_LT(awayFromCamera(), 60);
	EXPECT_GT(model.Forward().x, 0.5f) << "it glances to its target's side";

	Slime().CurrentHp = 0;
	Play(0.1f);
	EXPECT_NEAR(model.Forward().y, 0, 0.01f);
}
