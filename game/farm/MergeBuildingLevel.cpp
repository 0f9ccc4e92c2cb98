/*
 * Shows the house in the look of its level, and raises the level when an upgrade is built. In the
 * main base two events lead here: an unlock first turns the upgrade into a level and stores it in
 * GameData, then both compare that level with the one shown and redraw on a difference. In another
 * scene the look is set once, at creation.
 */
#include "game/farm/MergeBuildingLevel.h"

#include <algorithm>

#include "engine/anim/Animator.h"
#include "engine/ui/Graphic.h"
#include "game/core/EventManager.h"
#include "game/core/util/TavroUtils.h"
#include "game/data/GameData.h"
#include "game/farm/FarmParts.h"
#include "game/farm/rules/MergeResCreateSO.h"
#include "game/homebase/Buildings.h"

using namespace GameConstant;

REGISTER_COMPONENT(MergeBuildingLevel)

void MergeBuildingLevel::OnCreate() {
	ShowLevel();
	if (world->ActiveScene() != SCENE_MAINBASE) return;
	EventManager::StartListening(EVENT_BUILDING_LEVELUP, this, &MergeBuildingLevel::CheckLevelUp);
	EventManager::StartListening(EVENT_BUILDING_UNLOCK, this, &MergeBuildingLevel::CheckLevelUp2);
}

Animator* MergeBuildingLevel::HouseAnimator() const {
	return look_ ? TavroUtils::FindComponent<Animator>(*look_, "house") : nullptr;
}

void MergeBuildingLevel::ShowLevel() {
	currentLevel_ = GameData::Instance()->GetMergeBuildingLevel();
	int shown = MergeResCreateSO::Instance()->GetBuildingLevelData(currentLevel_).buildSkinNo;
	// Counts from 1, so a buildSkinNo of 2 shows the second look and hides the others. For a
	// number beyond the list all are hidden and look_ stays as it was.
	for (int number = 1; SceneObject * look : buildingList) {
		TavroUtils::SetActive(look, number == shown);
		if (number++ == shown) look_ = look;
	}
	if (levelText) levelText->SetText(FarmLevelText(currentLevel_));
}

void MergeBuildingLevel::CheckLevelUp() {
	if (GameData::Instance()->GetMergeBuildingLevel() == currentLevel_) return;
	ShowLevel();
	if (auto* site = object->GetInParents<MainBaseBuilding>()) site->UnlockCameraAni();
}

void MergeBuildingLevel::CheckLevelUp2(BuilderItemType item) {
	using enum BuilderItemType;
	static constexpr BuilderItemType FromLevel2[] = {MergeUpgrade2, MergeUpgrade3, MergeUpgrade4, MergeUpgrade5};
	auto upgrade = std::ranges::find(FromLevel2, item);
	if (upgrade == std::end(FromLevel2)) return;
	// The place in the list gives the level: MergeUpgrade4 has index 2 and makes level 4. An
	// upgrade below the present level doesn't lower it.
	int level = 2 + int(upgrade - FromLevel2);
	if (level > GameData::Instance()->GetMergeBuildingLevel()) GameData::Instance()->SetMergeBuildingLevel(level);
	CheckLevelUp();
}
