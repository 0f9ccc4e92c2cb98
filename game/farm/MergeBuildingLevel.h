#pragma once
#include "engine/core/World.h"
#include "game/homebase/rules/BuilderDataControl.h"

class Animator;
class Text;

/// The farm's house, at home and on the farm. Its look goes by its level.
class MergeBuildingLevel : public Component {
	COMPONENT(MergeBuildingLevel, Component)

public:
	/// Of the look that is shown.
	Animator* HouseAnimator() const;

private:
	std::vector<Ref<SceneObject>> buildingList; // the looks, from 1
	Optional<Text> levelText;
	FIELDS(buildingList, levelText)

	void OnCreate() override;
	void ShowLevel();
	void CheckLevelUp();
	void CheckLevelUp2(BuilderItemType item);

	Ref<SceneObject> look_;
	int currentLevel_ = 0;
};
