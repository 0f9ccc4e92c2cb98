#pragma once
#include "engine/core/World.h"

class Group;
class Image;
class Text;

/// A board that floats above somebody at the front, as high as it stood at first, and faces the screen.
class FloatingBoard : public Component {
	COMPONENT(FloatingBoard, Component)

public:
	Ref<SceneObject> followTrans;
	void Show();
	void Hide(bool withAni);

protected:
	void OnCreate() override { height_ = object->LocalPosition().y; }
	void OnLateUpdate(float dt) override;

	Needed<Group> hpCanvasGroup; // on all that is seen of it
	FIELDS(followTrans, hpCanvasGroup)

private:
	TweenRef fade_;
	float height_ = 0; // m
};

/// Counts the ammunition that the player or the robot carries.
class HudUIAmmo : public FloatingBoard {
	COMPONENT(HudUIAmmo, FloatingBoard)

public:
	void UpdateAmmo(int now, int max);

private:
	Needed<Text> mAmmoNumberText;
	FIELDS(mAmmoNumberText)
};

/// The hit points and the level of a boss.
class HudUIMainEnemy : public FloatingBoard {
	COMPONENT(HudUIMainEnemy, FloatingBoard)

public:
	void InitLevel(int level);
	void InitHp(int hp, int maxHp);
	/// The pale bar behind it follows slowly.
	void UpdateHealth(int hp, int maxHp);

private:
	Needed<Text> mLevelNumberText;
	Needed<Image> mHpFillImage, mHpSubFillImage;
	FIELDS(mLevelNumberText, mHpFillImage, mHpSubFillImage)

	TweenRef trailing_;
};
