/*
 * Buttons, option rows and sounds for menus that are used with pad, keys or pointer. A sideways
 * move goes first to the row: if a neighbour lies that way the base widget handles it, otherwise
 * it acts like a click on the arrow of that side. Both kinds of row share the code that binds
 * their arrows.
 */
#include "game/input/FocusWidgets.h"

#include "engine/ui/UiSystem.h"
#include "game/core/sound/Sound2D.h"
#include "game/input/UIBtnBind.h"

REGISTER_COMPONENT(SelectBtn)
REGISTER_COMPONENT(SelectLRBtn)
REGISTER_COMPONENT(SelectArrow)
REGISTER_COMPONENT(SelectPointDown)
REGISTER_COMPONENT(SelectSlider)
REGISTER_COMPONENT(WidgetSound)

namespace {
/// Left or right, and no widget lies that way.
bool IsAtRowsEnd(const Selectable& widget, MoveDirection direction) {
	bool sideways = direction == MoveDirection::Left || direction == MoveDirection::Right;
	return sideways && widget.CanInteract() && !widget.Neighbour(direction);
}

/// The arrows step their row, and leave the focus to it.
template <class Row>
void BindArrows(Row* row) {
	for (auto [arrow, way] : {std::pair(row->leftArrow, MoveDirection::Left), {row->rightArrow, MoveDirection::Right}}) {
		if (!arrow) continue;
		arrow->focusable = false;
		// The arrow can't take the focus, so pressing it hands the focus to the row.
		arrow->object->template AddComponent<SelectPointDown>();
		arrow->onClick.Add(row, [row, way = way] { row->OnArrowClick(way); });
	}
}
} // namespace

// ---- SelectBtn

void SelectBtn::OnCreate() {
	for (UIBtnBind* bind : object->GetAllInChildren<UIBtnBind>(true)) binds_.push_back(bind);
	if (selectedGo) focusFrame = false;
}
void SelectBtn::SetSelect() {
	std::pair now(IsSelected(), world->Get<UiSystem>().ShowsFocus());
	// Runs every frame, so it stops here unless something changed. applied_ starts empty, which
	// makes the first call always go through.
	if (std::exchange(applied_, now) == now) return;
	bool shown = now.first && now.second;
	if (selectedGo) selectedGo->SetActive(shown);
	for (auto& bind : binds_)
		if (bind) bind->SetCanClick(shown);
}

// ---- SelectLRBtn

void SelectLRBtn::OnCreate() {
	// Without this call the action-bound buttons below would never be collected.
	SelectBtn::OnCreate();
	BindArrows(this);
}
void SelectLRBtn::OnArrowClick(MoveDirection direction) {
	if (direction == MoveDirection::Left) leftClickEvent();
	if (direction == MoveDirection::Right) rightClickEvent();
}
void SelectLRBtn::OnMove(const MoveEvent& e) {
	IsAtRowsEnd(*this, e.direction) ? OnArrowClick(e.direction) : SelectBtn::OnMove(e);
}

// ---- SelectArrow

void SelectArrow::OnCreate() { BindArrows(this); }
void SelectArrow::OnArrowClick(MoveDirection direction) {
	if (direction == MoveDirection::Left) SetValue(Value() - 1);
	if (direction == MoveDirection::Right) SetValue(Value() + 1);
}
void SelectArrow::OnLateUpdate(float) {
	// With three options the left arrow is off at 0 and the right one at 2.
	if (leftArrow) leftArrow->interactable = Value() > 0;
	if (rightArrow) rightArrow->interactable = Value() + 1 < int(options.size());
}
void SelectArrow::OnMove(const MoveEvent& e) {
	IsAtRowsEnd(*this, e.direction) ? OnArrowClick(e.direction) : OptionList::OnMove(e);
}
void SelectArrow::OnSelect() {
	if (enableAutoScroll) HandleScrollView();
}

// ---- Parts of widgets

void SelectPointDown::OnPointerDown(const PointerEvent&) {
	// The search starts at the parent because an arrow is a Selectable too and must not be taken
	// for its own row.
	if (auto* whole = object->Parent() ? object->Parent()->GetInParents<Selectable>() : nullptr) whole->Select();
}

void WidgetSound::Click() {
	// A widget that can't be used stays silent.
	if (auto* widget = GetComponent<Selectable>(); widget && widget->CanInteract()) Sound2D::PlayEffect("Audio/Button2");
}
void WidgetSound::OnSelect() {
	if (world->Get<UiSystem>().ShowsFocus()) Sound2D::PlayEffect("Audio/UI/hover");
}
