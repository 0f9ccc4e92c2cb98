#include "engine/ui/Graphic.h"
#include "game/flow/rooms/LevelPart.h"
#include "game/flow/rules/StageControl.h"
#include "game/ui/widgets/UiHelpers.h"

/// Repeats on the screen what the room's lock says, for that is mostly out of sight: the count, then the way on.
class RoomGoal : public Component {
	COMPONENT(RoomGoal, Component)

	Ref<SceneObject> lockedGo, openGo;
	Ref<Text> countText;
	FIELDS(lockedGo, openGo, countText)

	void OnLateUpdate(float) override {
		LevelPart* room = StageControl::CurrentLevelPart();
		const Text* count = room && room->IsActive ? CountOnTheLock(*room) : nullptr;
		Ui::Show(lockedGo, count != nullptr);
		Ui::Show(openGo, room && room->IsFinshDoorOpen);
		if (count && countText) countText->SetText(count->text);
	}

	static const Text* CountOnTheLock(const LevelPart& room) {
		LogicWall* end = room.logicWallControl ? room.logicWallControl->EndWall.Get() : nullptr;
		auto* lock = end ? end->object->GetInChildren<WallLocker>() : nullptr;
		return lock && lock->b_UpdateText ? lock->mEnemyNumberText.Get() : nullptr;
	}
};
REGISTER_COMPONENT(RoomGoal)
