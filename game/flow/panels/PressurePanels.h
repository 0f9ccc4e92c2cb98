#pragma once
#include "game/flow/rules/DifficultDataControl.h"
#include "game/ui/widgets/PanelBase.h"

class Button;
class Image;
class PressureEditor;
class SelectBtn;
class Text;
class Toggle;

/// What the first kill of one zone's boss brings at the chosen difficulty.
class PressureBossRewardItem : public Component {
	COMPONENT(PressureBossRewardItem, Component)

public:
	void SetData(GameConstant::ResType type, int count, bool isGot);
	/// The run has no difficulty yet: this is what the first point would bring.
	void SetNoPressure(GameConstant::ResType type, int count);

private:
	Needed<Image> resIcon;
	Needed<Text> resCount;
	Needed<SceneObject> gotGo, noPressureGo;
	FIELDS(resIcon, resCount, gotGo, noPressureGo)
};

/// A line of an editor: one modifier or insurance, whose level two arrows step.
class ChoiceItem : public Component {
	COMPONENT(ChoiceItem, Component)

public:
	void RefreshState();
	void OnLeftClick();
	void OnRightClick();
	void ShowTipDesc();
	void HideTipDesc();
	/// It is hidden while none of its levels would change anything.
	void ShowIfItActs() { object->SetActive(HighestLevel() > 0); }

	virtual std::string Name() const = 0;
	/// What it does at its level, or would do at the first.
	virtual std::string Desc() const = 0;

protected:
	/// Once its kind is known.
	void Init();
	virtual const LevelledChoice& Entry() const = 0;
	virtual int HighestLevel() const = 0;
	virtual int Level() const = 0;
	virtual int Points() const = 0;
	virtual void SetLevel(int level) = 0;
	/// The insurance points allow it.
	virtual bool MayLower() const { return true; }
	virtual bool MayRaise() const { return true; }

private:
	Needed<Text> nameText, pointText, valueText;
	Needed<SceneObject> addDisableGo, minusDisableGo;
	Needed<SelectBtn> selectBtn;
	Color normalColor, chooseColor;
	FIELDS(nameText, pointText, valueText, addDisableGo, minusDisableGo, selectBtn, normalColor, chooseColor)
	OPERATIONS(OnLeftClick, OnRightClick)

	bool CanAdd() const { return Level() < HighestLevel() && MayRaise(); }
	void Step(int by);

	Ref<PressureEditor> editor_;
};

class PressureItem : public ChoiceItem {
	COMPONENT(PressureItem, ChoiceItem)

public:
	void InitByDifficultType(DifficultType type);
	std::string Name() const override { return entry_.GetName(); }
	std::string Desc() const override { return entry_.GetDesc(std::max(1, Level())); }

private:
	const LevelledChoice& Entry() const override { return entry_; }
	int HighestLevel() const override { return entry_.HighestLevel(); }
	int Level() const override { return DifficultDataControl::GetDifficultLevel(entry_.difficultType); }
	int Points() const override { return entry_.GetPoint(Level()); }
	void SetLevel(int level) override { DifficultDataControl::SetDifficult(entry_.difficultType, level); }
	bool MayLower() const override;

	DifficultDataBaseSO entry_;
};

class InsuranceItem : public ChoiceItem {
	COMPONENT(InsuranceItem, ChoiceItem)

public:
	void InitByInsuranceType(InsuranceType type);
	std::string Name() const override { return entry_.GetName(); }
	std::string Desc() const override { return entry_.GetDesc(std::max(1, Level())); }

private:
	const LevelledChoice& Entry() const override { return entry_; }
	int HighestLevel() const override { return entry_.HighestLevel(); }
	int Level() const override { return DifficultDataControl::GetInsureLevel(entry_.insuranceType); }
	int Points() const override { return entry_.GetPoint(Level()); }
	void SetLevel(int level) override { DifficultDataControl::SetInsure(entry_.insuranceType, level); }
	bool MayRaise() const override { return DifficultGameData::Instance().GetLeftInsurePoint() >= entry_.insurancePoint; }

	InsuranceDataBaseSO entry_;
};

/// Tells, beside a line of either list, what that does. It stays within the height of its parent.
class PressureItemDesc : public Component {
	COMPONENT(PressureItemDesc, Component)

public:
	void ShowDesc(ChoiceItem& item);
	void RefreshDesc();
	void HideDesc() { object->SetActive(false); }

private:
	Needed<Text> difficultName, difficultDesc;
	Vec2 offset{0, 0}; // units from the line
	FIELDS(difficultName, difficultDesc, offset)

	void OnLateUpdate(float) override { UpdatePos(); }
	void UpdatePos();

	Ref<ChoiceItem> item_;
};

/// Shows what the chosen difficulty earns: its points, the share of resources, the rewards of the bosses.
class PressureOverview : public ModalPanel {
	COMPONENT(PressureOverview, ModalPanel)

public:
	/// The action is for the Play button; who backs out starts nothing.
	void ShowWithPlay(std::function<void()> playAction);
	void OnPlayClick();
	void RefreshStatus();

private:
	Needed<Image> pressureFillBar;
	Needed<Text> resMultiplierText, effectivePointText, resTipText, resTipBossText;
	std::vector<Ref<PressureBossRewardItem>> rewardItems; // by zone
	FIELDS(pressureFillBar, resMultiplierText, effectivePointText, resTipText, resTipBossText, rewardItems)
	OPERATIONS(OnPlayClick)

	void OnClose() override { playAction_ = {}; }

	std::function<void()> playAction_;
};

/// The summary before a launch, for those who have won a run.
class PressurePanelSimple : public PressureOverview {
	COMPONENT(PressurePanelSimple, PressureOverview)

public:
	void OpenDetailClick();
	OPERATIONS(OpenDetailClick)

private:
	void OnOpen() override;
};

/// Lets the player choose modifiers, and the insurances that their points pay for.
class PressureEditor : public PressureOverview {
	COMPONENT(PressureEditor, PressureOverview)

public:
	Needed<PressureItemDesc> pressureItemDesc;

	virtual void RefreshState();
	/// Goes over to the other list.
	void OnTabClick() { ChooseList(!isDifficultChoose_); }
	void OnResetClick();

protected:
	void OnCreate() override;
	void OnOpen() override;
	virtual void ChooseList(bool isDifficult);

	bool isDifficultChoose_ = true;

private:
	Needed<SceneObject> pressureItemRootGo, insuranceItemRootGo; // each with a first line to copy
	Needed<Text> effectiveTipText, insuranceLeftPointText;
	FIELDS(pressureItemDesc, pressureItemRootGo, insuranceItemRootGo, effectiveTipText, insuranceLeftPointText)
	OPERATIONS(OnTabClick, OnResetClick)
};

/// The editor with both lists side by side.
class PressurePanel : public PressureEditor {
	COMPONENT(PressurePanel, PressureEditor)
};

/// The editor with a page for each list.
class PressurePanelDetail : public PressureEditor {
	COMPONENT(PressurePanelDetail, PressureEditor)

public:
	void RefreshState() override;
	void OnPressureTabClick(bool on);
	void OnInsuranceTabClick(bool on);

private:
	Needed<SceneObject> pressureLayerGo, insureLayerGo;
	Needed<Toggle> pressureToggle, insuranceToggle;
	Needed<Text> effectivePointText2, insuranceTotalPointText, insuranceTipText;
	FIELDS(pressureLayerGo, insureLayerGo, pressureToggle, insuranceToggle, effectivePointText2, insuranceTotalPointText,
	    insuranceTipText)
	OPERATIONS(OnPressureTabClick, OnInsuranceTabClick)

	void ChooseList(bool isDifficult) override;
};

/// A badge with the run's difficulty points; none without any.
class DifficultPanel : public Component {
	COMPONENT(DifficultPanel, Component)

	Needed<Text> difficultPointText;
	FIELDS(difficultPointText)

	void OnStart() override;
};
