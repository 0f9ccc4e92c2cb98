#pragma once
#include "engine/core/World.h"
#include "game/core/GameConstant.h"

class ActorBase;
class Animator;
class Debuff;
class Group;
class Image;
class Text;

/// A row of status-effect icons with their stacks.
class DebuffUIPanel : public Component {
	COMPONENT(DebuffUIPanel, Component)

public:
	std::vector<Ref<Image>> debuffImages;
	std::vector<Ref<Text>> debuffStacks;
	FIELDS(debuffImages, debuffStacks)

	void RefreshDebuff(const std::vector<Debuff*>& debuffs);
};

/// The bar above an actor: health, status effects, the time left in a body, a charge, a hint. It faces the camera
/// and finds its owner by itself.
class HudUI : public Component {
	COMPONENT(HudUI, Component)

public:
	Ref<Image> mHpFillImage, mHpSubFillImage, mChargeFillImage;
	Ref<SceneObject> hpRootGo, timeRootGo, chargeGo, controlTipGo;
	Ref<Group> hpCanvasGroup;
	Ref<Text> mTimeText;
	Ref<DebuffUIPanel> debuffUIPanel;
	Color normalColor, hypnotizedColor, friendColor;
	FIELDS(mHpFillImage, mHpSubFillImage, mChargeFillImage, hpRootGo, timeRootGo, chargeGo, controlTipGo, hpCanvasGroup,
	    mTimeText, debuffUIPanel, normalColor, hypnotizedColor, friendColor)

	bool IsTimeShow = false;

	void UpdateHealth(bool withAni);
	void UpdateDebuff(const std::vector<Debuff*>& debuffs);
	void Show();
	void Hide(bool withAni = false);
	void ShowTime(float ratio, float leftTime);
	void UpdateTime(float ratio, float leftTime);
	void HideTime();
	void InitCharge();
	void StartCharge();
	void UpdateCharge(float amount);
	void ChargeFull();
	void EndCharge();
	void ShowCombo(int count);
	void HideCombo();
	void ShowControlTip();
	void HideControlTip();
	void ChangeNormalColor();
	void ChangeFriendColor();
	void ChangeHypnotizedColor();
	SceneObject* Owner() const;
	/// The place right above all that it shows of health and effects.
	Vec3 Top() const;
	/// How far above its owner it hangs: m.
	void SetHeight(float height) { savePosY_ = height; }

private:
	void OnCreate() override;
	void OnStart() override;
	void OnLateUpdate(float dt) override;
	void InitHudFirst();
	void ShowFill();
	Vec3 PlaceOverHead() const;

	Ref<ActorBase> actor_;
	GameConstant::UserType userType_ = GameConstant::UserType::Player;
	bool isShow_ = true, isInit_ = false;
	float savePosY_ = 0; // m above its owner
	Ref<Text> comboText_;
	Ref<Animator> comboAnimator_;
};
