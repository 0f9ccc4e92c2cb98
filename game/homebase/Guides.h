#pragma once
#include "game/ui/widgets/PanelBase.h"

class ItemDataSO;
class MainBaseBuilding;

/// The arrow at the slime's feet that points to where a new player should go next, and the mark over that place.
class MainBaseArrowTip : public Component {
	COMPONENT(MainBaseArrowTip, Component)

public:
	/// Chooses a target, unless it has one.
	void ShowTip();
	void HideTip();
	OPERATIONS(ShowTip, HideTip)
	/// Null while it is hidden.
	SceneObject* Target() const { return target_; }

private:
	Needed<SceneObject> followTrans, rootGo, rootArrowGo, rotateLayer, scaleLayer;
	float minDistance = 2, maxDistance = 10; // m between which it grows
	Needed<SceneObject> MainStageBuilding;
	std::vector<Ref<MainBaseBuilding>> MainBaseBuildings; // the most urgent first
	FIELDS(
	    followTrans, rootGo, rootArrowGo, rotateLayer, scaleLayer, minDistance, maxDistance, MainStageBuilding, MainBaseBuildings)

	void OnEnable() override;
	void OnDisable() override;
	void OnStart() override;
	void OnLateUpdate(float) override { Point(); }
	SceneObject* ChooseTarget() const;
	void ChooseAgainIn(float realSeconds);
	void Point();

	Ref<SceneObject> target_;
};

/// Tells, back home, which items and relics the last run has brought into the shops.
class NewSkillPanel : public ModalPanel {
	COMPONENT(NewSkillPanel, ModalPanel)

public:
	/// At most once for each run that has ended.
	static void CheckShowNewSkillPanel();
	/// They count as used from now on.
	void ShowNewSkill(std::vector<const ItemDataSO*> items);

private:
	Needed<SceneObject> parentGo; // a list of offer cards
	FIELDS(parentGo)
};
