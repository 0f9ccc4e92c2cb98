#pragma once
#include "game/ui/widgets/PanelBase.h"

class Text;
class TextLanguageAdapter;

/// The result of a run of wave survival. Showing it pays the zones' rewards and books the run.
class PotatoSuccessPanel : public ResultPanel {
	COMPONENT(PotatoSuccessPanel, ResultPanel)

	Needed<TextLanguageAdapter> title;
	Needed<Text> currentWaveText, recordWaveText;
	Needed<SceneObject> newRecordGo, rankBtnGo, easyModeGo;
	Needed<SceneObject> resItemContentRoot; // its first child is the template of a reward
	Needed<SceneObject> noRewardGo;
	FIELDS(title, currentWaveText, recordWaveText, newRecordGo, rankBtnGo, easyModeGo, resItemContentRoot, noRewardGo)

	void OnGameStateChange(GameState state) override;
	void OnOpen() override;
	void Book();
	void PayRewards();
	void OnGetClick();
	OPERATIONS(OnGetClick)

	bool isBooked_ = false;
};
