/*
 * Plays a sign prefab until it has faded out, then spawns it again and expects the second one to
 * be inactive.
 */
#include "engine/ui/Canvas.h"
#include "tests/Fight.h"

TEST(FloorHint, GoesWhenItWasReadAndDoesNotComeAgain) {
	Fight fight;
	auto paint = [&] { return fight.world.Instantiate("Prefabs/Room/Sign"); };
	SceneObject* hint = paint();
	fight.Play(4);
	EXPECT_EQ(hint->GetComponent<Group>()->alpha, 1);
	fight.Play(5);
	EXPECT_EQ(hint->GetComponent<Group>()->alpha, 0);
	SceneObject* again = paint();
	fight.Play(0.1f);
	EXPECT_FALSE(again->IsActive());
}
