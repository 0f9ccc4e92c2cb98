#pragma once
#include "engine/core/World.h"

class ActorBase;
class Button;
class EnemyBase;
class Image;
class Text;

/// The panel of a fight: the health, and while the slime is in a body its role, the time left, the way out, and the
/// charge of its special attack.
class ControlPanel : public Component {
	COMPONENT(ControlPanel, Component)

public:
	/// The scene's panel, also when it is switched off; may be null.
	static ControlPanel* Instance();

	Ref<Button> mQuitButton;
	Ref<SceneObject> splitTextGo, uiBindBtnGo, masterGo, slaveGo, slaveNoSplitGo, chargeGo;
	Ref<Image> mTimeFillImage, mRoleIconImage, mRoleIconImage2, mHpFillImage, mHpSubFillImage, mChargeFillImage;
	Ref<Text> mTimeText, mHpText;
	Color chargeStartColor, chargeEndColor;
	FIELDS(mQuitButton, splitTextGo, uiBindBtnGo, masterGo, slaveGo, slaveNoSplitGo, chargeGo, mTimeFillImage, mRoleIconImage,
	    mRoleIconImage2, mHpFillImage, mHpSubFillImage, mChargeFillImage, mTimeText, mHpText, chargeStartColor, chargeEndColor)
	OPERATIONS(OnQuitButtonClick)

	void UpdateHealth(const ActorBase* actor, bool withAni);
	void InitTime(float leftTime);
	void UpdateTime(float ratio, float leftTime);
	void PauseTime();
	void ResumeTime();
	void ShowSlaveLayer();
	void HideSlaveLayer();
	void ShowQuitBtnOnly();
	void ShowQuitButtonAni() { ShowQuitBtnOnly(); }
	void HideQuitBtnOnly();
	void ShowCharge();
	void UpdateCharge(float amount);
	void HideCharge();
	void QuitBtnStartAni();
	void QuitBtnEndAni();
	void MoveUp();
	void MoveDown();
	void OnQuitButtonClick();
	void StatUpdate();

private:
	void OnCreate() override;
	void OnStart() override;

	bool isShow_ = false, isPause_ = false;
	Color backColor_;
};

/// Up to three enemies as buttons, to swallow or to jump into.
class SwallowPanel : public Component {
	COMPONENT(SwallowPanel, Component)

public:
	static SwallowPanel* Instance();
	std::vector<Ref<SceneObject>> swallowGoList;
	std::vector<Ref<Button>> swallowBtnList;
	std::vector<Ref<Image>> swallowIconList;
	FIELDS(swallowGoList, swallowBtnList, swallowIconList)
	OPERATIONS(OnControlClick)

	void SetTargetList(const std::vector<EnemyBase*>& targets);
	void Hide();
	void OnControlClick(int index);

private:
	void OnCreate() override;
	std::vector<Ref<EnemyBase>> targets_;
	bool isHide_ = false;
};
