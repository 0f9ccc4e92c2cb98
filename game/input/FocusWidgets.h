#pragma once
#include <optional>

#include "engine/ui/Widgets.h"

class UIBtnBind;

/// A button that knows when pad or keys are on it. Only then its border shows and the action-bound buttons below it work.
class SelectBtn : public Button {
	COMPONENT(SelectBtn, Button)

public:
	Optional<SceneObject> selectedGo; // the border; the usual golden frame when not set
	BoundEvent<> OnSelectEvent, OnDeSelectEvent;
	FIELDS(selectedGo, OnSelectEvent, OnDeSelectEvent)

protected:
	void OnCreate() override;
	void OnEnable() override { SetSelect(); }
	void OnSelect() override { OnSelectEvent(); }
	void OnDeselect() override { OnDeSelectEvent(); }
	void OnLateUpdate(float) override { SetSelect(); }

private:
	void SetSelect();

	std::vector<Ref<UIBtnBind>> binds_;
	std::optional<std::pair<bool, bool>> applied_; // selected, with a border
};

/// A focus button with two arrows. Where its row ends, left and right do what the arrows do.
class SelectLRBtn : public SelectBtn {
	COMPONENT(SelectLRBtn, SelectBtn)

public:
	Ref<Button> leftArrow, rightArrow;
	BoundEvent<> leftClickEvent, rightClickEvent;
	FIELDS(leftArrow, rightArrow, leftClickEvent, rightClickEvent)

	void OnArrowClick(MoveDirection direction);

private:
	void OnCreate() override;
	void OnMove(const MoveEvent& e) override;
};

/// One of several texts, stepped through by two arrows, or by left and right where its row ends. No list opens.
class SelectArrow : public OptionList {
	COMPONENT(SelectArrow, OptionList)

public:
	Ref<Button> leftArrow, rightArrow;
	bool enableAutoScroll = true; // the list around it shows it when it gets the focus
	FIELDS(leftArrow, rightArrow, enableAutoScroll)

	/// Stops at the first and the last option.
	void OnArrowClick(MoveDirection direction);

private:
	void OnCreate() override;
	void OnLateUpdate(float dt) override;
	void OnMove(const MoveEvent& e) override;
	void OnSelect() override;
	void OnSubmit() override {}
	void OnPointerClick(const PointerEvent&) override {}
};

/// On a part of a widget: pressing it gives the focus to the whole.
class SelectPointDown : public Component {
	COMPONENT(SelectPointDown, Component)
	void OnPointerDown(const PointerEvent& e) override;
};

/// The slider among the focus widgets.
class SelectSlider : public Slider {
	COMPONENT(SelectSlider, Slider)
};

/// Lets the widget beside it click when it is pressed, and tick when pad or keys come to it.
class WidgetSound : public Component {
	COMPONENT(WidgetSound, Component)
	void OnPointerDown(const PointerEvent&) override { Click(); }
	void OnSubmit() override { Click(); }
	void OnSelect() override;
	void Click();
};
