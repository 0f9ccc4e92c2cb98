#pragma once
#include "engine/core/World.h"

class Button;
class Text;

/// The token event on the screen: today's tokens against the limit, and the bonus. At home it begins the event's day.
class TokenPanel : public Component {
	COMPONENT(TokenPanel, Component)

public:
	void RefreshState();

private:
	Needed<SceneObject> collapseLayerGo, expandLayerGo, noNetworkGo; // its three looks
	Needed<Button> reconnectBtn, collapseBtn, expandBtn;
	Needed<Text> getNumberText, getNumberText2, totalNumberText, totalNumberText2; // one of each in both looks
	Needed<Text> mainStageRewardNumber;
	Needed<SceneObject> mainStageRewardGetGo; // the bonus was granted today
	FIELDS(collapseLayerGo, expandLayerGo, noNetworkGo, reconnectBtn, collapseBtn, expandBtn, getNumberText, getNumberText2,
	    totalNumberText, totalNumberText2, mainStageRewardNumber, mainStageRewardGetGo)

	void OnCreate() override;
	void OnStart() override;
	void RefreshNumber();
	void ShowLook(const SceneObject* look);
	Task OnReconnectBtnClick();
};
