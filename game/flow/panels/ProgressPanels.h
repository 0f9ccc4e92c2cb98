#pragma once
#include "game/flow/rooms/LevelPart.h"
#include "game/ui/widgets/FlyTipPanel.h"

class Image;

/// How far the endless run has come: a bar with a mark for each zone's boss. It draws back while a room is fought.
class EndlessProgressPanel : public LevelStatusCheck {
	COMPONENT(EndlessProgressPanel, LevelStatusCheck)

public:
	/// Shows the room that was just built, before it wakes.
	void PreSetProgress();

private:
	Needed<Image> fillImage;
	std::vector<Ref<SceneObject>> bossGoList; // by zone, each with the children "notstart", "progress" and "finish"
	Ref<Text> roomText;
	FIELDS(fillImage, bossGoList, roomText)

	void OnLevelStart() override;
	void OnLevelClear() override;
	void SetProgress(bool isClear);
};

/// Names the zone in which the rocket has landed.
class EndlessNextStagePanel : public PassingTip {
	COMPONENT(EndlessNextStagePanel, PassingTip)

public:
	static void ShowNextStage();

private:
	Needed<Text> chapterNumberText, chapterNameText;
	Needed<Image> iconImg;
	FIELDS(chapterNumberText, chapterNameText, iconImg)
	void InitData();
};

/// Counts the revives that are left. Unseen by a player who has none to count.
class RebornPanel : public Component {
	COMPONENT(RebornPanel, Component)

public:
	void RefreshState();

private:
	Needed<Text> leftCountText, totalCountText;
	FIELDS(leftCountText, totalCountText)
	void OnCreate() override;
	void OnEnable() override { RefreshState(); }
};
