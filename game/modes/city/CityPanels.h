#pragma once
#include "game/data/GameData.h"
#include "game/ui/widgets/PanelBase.h"

class Text;

// The crazy stage at home.

/// The way into a battle: shows what it pays, and asks for an advert where the free simulation is used up.
class CrazyStageMainPanel : public ModalPanel {
	COMPONENT(CrazyStageMainPanel, ModalPanel)

public:
	// `Show` opens it for a simulation.
	/// Turns the open panel to the defence of the outskirts in that window of the day.
	void ShowOutside(int timeRangeNo);
	void OnPlayClick();
	void OnRewardPlayClick();
	void OnWaitClick();
	void PlayCityDefense();
	/// Both ask first, for the city is at stake.
	void OnDefendCityClick();
	void OnGiveUpClick();
	void GiveUpCityDefense();
	OPERATIONS(ShowOutside, OnPlayClick, OnRewardPlayClick, OnWaitClick, OnDefendCityClick, OnGiveUpClick, GiveUpCityDefense)

private:
	Needed<SceneObject> readyGo,
	    waitGo; // the views of the outskirts and of the simulation, with texts like "diamondNumber"
	Needed<SceneObject> simulatePlayGo, simulateRewardPlayGo;
	FIELDS(readyGo, waitGo, simulatePlayGo, simulateRewardPlayGo)

	void OnOpen() override;
	/// A window of the day may begin or end while the panel is open.
	void OnUpdate(float dt) override;
	void OfferPlay(bool isFree);
	void Play();

	GameData::CrazyBattleMode kind_ = GameData::CrazyBattleMode::Simulate;
	int timeRangeNo_ = 0;
};

/// Tells how long the broken city needs, and rebuilds it at once for an advert.
class RebuildPanel : public ModalPanel {
	COMPONENT(RebuildPanel, ModalPanel)

	Needed<Text> rebuildTimeLeft;
	FIELDS(rebuildTimeLeft)

	void OnOpen() override { OnUpdate(0); }
	void OnUpdate(float dt) override;
	void OnRewardClick();
	void OnWaitClick();
	OPERATIONS(OnRewardClick, OnWaitClick)
};

/// The table of the day's windows. Each row has a text "time" and the marks "Wait", "Playing", "Win", "Fail" and "Miss", of
/// which it shows one.
class DefenceInfo : public Component {
	COMPONENT(DefenceInfo, Component)

public:
	CLASS_ENUM(Mark, Wait, Playing, Win, Fail, Miss)
	static Mark MarkOf(int timeRangeNo);
	void RefreshState();

private:
	std::vector<Ref<SceneObject>> infoListGo; // by window
	std::vector<Ref<SceneObject>> whileStanding; // what a broken city has no use for
	Ref<SceneObject> whileHurt; // giving a whole city up gains nothing
	Ref<SceneObject> whileBroken;
	std::vector<Ref<SceneObject>> focusOrder; // keys and pad begin on the first of these that shows
	FIELDS(infoListGo, whileStanding, whileHurt, whileBroken, focusOrder)

	void OnCreate() override;
	void OnEnable() override { Run(KeepFresh()); }
	Task KeepFresh();
};

/// What the towers of the home base gain by this crazy-stage level, and by the next.
class CrazyStageGainRatio : public Component {
	COMPONENT(CrazyStageGainRatio, Component)

public:
	/// "7.7%"
	static std::string RatioText(int level);

private:
	Needed<Text> currentGainRatio, nextGainRatio;
	FIELDS(currentGainRatio, nextGainRatio)
	void OnEnable() override;
};
