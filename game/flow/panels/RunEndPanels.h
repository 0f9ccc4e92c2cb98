#pragma once
#include "game/core/GameConstant.h"
#include "game/ui/widgets/PanelBase.h"

class Image;
class Rect;
class Text;
class UIModelControl;

/// Opens the result panel of the scene's mode, where it has one.
void ShowResultPanel();

/// The result of an endless run, won or lost. Showing it books the run, unless it is booked already.
class EndlessSuccessPanel : public ResultPanel {
	COMPONENT(EndlessSuccessPanel, ResultPanel)

public:
	void Book();

private:
	Needed<Text> titleText, currentFloorText, highestFloorText, timeText, killsText, bodiesText;
	Needed<SceneObject> newRecordGo;
	Needed<SceneObject> gainList, noGainsGo; // what the run has brought home: it is paid already
	Needed<UIModelControl> preview; // the slime, who cheers when the run is won
	FIELDS(
	    titleText, currentFloorText, highestFloorText, timeText, killsText, bodiesText, newRecordGo, gainList, noGainsGo, preview)

	void OnGameStateChange(GameState state) override;
	void OnOpen() override;
	void ShowGains();
	void OnGetClick();
	OPERATIONS(OnGetClick)

	bool isBooked_ = false;
	int best_ = 0; // rooms, before this run
};

/// Hidden, it books a death and hands it on to the mode's result panel. Shown, it offers to go on in the body under a sweeping
/// pointer.
class FailPanelNew : public ModalPanel {
	COMPONENT(FailPanelNew, ModalPanel)

public:
	/// Gives up.
	void OnRestartClick();
	void OnRebornClick();
	/// Without an advert, for who owns the Master Pack.
	void OnVipRebornClick();
	OPERATIONS(OnRestartClick, OnRebornClick, OnVipRebornClick)

private:
	Needed<Rect> pointRectTrans;
	Needed<SceneObject> bodyList; // holds a LevelSlot for each body
	Needed<SceneObject> rewardRebornGo, vipRebornGo;
	Needed<Image> chooseIconImage, vipChooseIconImage; // on those two buttons
	float pointMoveWidth = 580, oneImageWidth = 145; // units
	float moveSpeed = 300; // units/s
	FIELDS(pointRectTrans, bodyList, rewardRebornGo, vipRebornGo, chooseIconImage, vipChooseIconImage, pointMoveWidth,
	    oneImageWidth, moveSpeed)

	void OnGameStateChange(GameState state) override;
	void OnOpen() override;
	void OnUpdate(float dt) override;
	void Revive(GameConstant::RoleType body);

	std::vector<GameConstant::RoleType> rebornEnemys_;
	TweenRef forwarding_;
	float sweep_ = 0; // units that the pointer has gone, there and back
	size_t chooseIndex_ = 0;
};
