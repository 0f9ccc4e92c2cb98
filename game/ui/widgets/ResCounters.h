#pragma once
#include "engine/core/World.h"
#include "game/core/GameConstant.h"

class Image;
class Text;

/// Shows how much of a lasting resource the player has. One that he can't have yet stays hidden.
class ResUI : public Component {
	COMPONENT(ResUI, Component)

public:
	GameConstant::ResType resType = GameConstant::ResType::Coin;
	Ref<Text> mNumberText;
	FIELDS(resType, mNumberText)

	void UpdateRes();
	/// It is written anew late in this frame, once for all changes.
	void MarkDirty() { isDirty_ = true; }
	/// Where icons fly to.
	Vec3 GetResPos() const;

protected:
	virtual int Amount() const;
	virtual bool IsHidden() const;
	virtual void Listen();
	void OnCreate() override;
	void OnEnable() override { UpdateRes(); }
	void OnLateUpdate(float dt) override;

private:
	bool isDirty_ = false;
};

/// The same for what lasts one run.
class TempResUI : public ResUI {
	COMPONENT(TempResUI, ResUI)
	int Amount() const override;
	bool IsHidden() const override;
	void Listen() override;
};

/// Tokens, with those that the run has won but not booked yet.
class ResUIToken : public ResUI {
	COMPONENT(ResUIToken, ResUI)
	int Amount() const override;
};

/// Shows the game manager's own coins, and counts up to a gain.
class GoldUI : public Component {
	COMPONENT(GoldUI, Component)

	Ref<Text> mCoinNumText;
	FIELDS(mCoinNumText)

	void OnCreate() override;
	void OnCoinChange(bool isSmooth);
	void SetCoinText(int coin);

	int curTextNum_ = 0;
};

/// A group of counters, into which icons can fly.
class ResPanel : public Component {
	COMPONENT(ResPanel, Component)

public:
	/// An icon for each, up to 50, from a world position to the counter; nothing when the panel has no such counter.
	void ResFly(GameConstant::ResType resType, Vec3 startPos, int number);
	/// While its layout is off, the counters stay where they are put.
	void HideLayout() { SetLayout(false); }
	void ShowLayout() { SetLayout(true); }
	OPERATIONS(HideLayout, ShowLayout)

private:
	void SetLayout(bool on);
};

/// One line of a reward: what and how much. It can pay itself out.
class ResItem : public Component {
	COMPONENT(ResItem, Component)

public:
	/// For a skin or a wing `number` says which.
	void InitByRes(GameConstant::ResType resType, int number);
	/// Gives that to the player, without a line.
	static void Grant(GameConstant::ResType resType, int number);
	/// Skins and wings are not multiplied.
	void AddTheRes(int multi);
	void AddTheResAndFly(int multi);
	/// Only for the eye.
	void Fly(int multi);
	void SetResPanel(ResPanel* panel) { resPanel = panel; }

private:
	Ref<Image> resIcon;
	Ref<Text> resNumber;
	Optional<ResPanel> resPanel;
	std::string otherIcon; // for a resource without an icon of its own; what `resIcon` shows at first when not set
	FIELDS(resIcon, resNumber, resPanel, otherIcon)

	GameConstant::ResType type_ = GameConstant::ResType::None;
	int number_ = 0;
};
