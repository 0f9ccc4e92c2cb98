/*
 * Decides which open panel owns pad and keys, and keeps the focus inside it. Panels enlist with
 * the manager when they are enabled and leave when they are disabled; either change starts a task
 * that stores the highest number a frame later and raises OnSortOrderChange if it differs from the
 * stored one. Navigable panels answer that event by showing or hiding themselves. In late update,
 * the one that owns the input pulls the selection back when it is lost or lies on a lower panel.
 */
#include "game/input/UIManager.h"

#include <algorithm>

#include "engine/input/Input.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/UiSystem.h"
#include "engine/ui/Widgets.h"
#include "game/core/scenes/LoadingScene.h"
#include "game/core/util/TavroUtils.h"

REGISTER_COMPONENT(UISortOrder)
REGISTER_COMPONENT(UIManager)
REGISTER_COMPONENT(UINavBind)

// ---- UISortOrder

int UISortOrder::Of(const SceneObject* object) {
	auto* panel = object->GetInParents<UISortOrder>();
	return panel ? panel->sortOrder : 0;
}
UISortOrder& UISortOrder::Require(SceneObject& object, const std::string& name) {
	if (auto* panel = object.GetInParents<UISortOrder>()) return *panel;
	LogError(name + " 需要添加UISortOrder");
	return *object.AddComponent<UISortOrder>();
}
bool UISortOrder::OwnsInput() const { return sortOrder >= UIManager::TopOrder(); }
void UISortOrder::OnEnable() {
	if (auto* all = UIManager::Instance()) all->AddSortOrder(this);
}
void UISortOrder::OnDisable() {
	if (auto* all = UIManager::Instance()) all->RemoveSortOrder(this);
}

// ---- UIManager

int UIManager::TopOrder() {
	auto* all = Instance();
	return all ? all->topOrder_ : 0;
}
UISortOrder* UIManager::Highest() const {
	UISortOrder* top = nullptr;
	// On a tie the later entry wins through >=: with 10, 20, 20 the third is returned. Refs that
	// have become null are skipped.
	for (auto& panel : sortOrders_)
		if (panel && (!top || panel->sortOrder >= top->sortOrder)) top = panel;
	return top;
}
int UIManager::HighestOrder() const {
	UISortOrder* top = Highest();
	return top ? top->sortOrder : 0;
}
void UIManager::AddSortOrder(UISortOrder* panel) {
	sortOrders_.push_back(panel);
	Run(ResortOrder());
}
void UIManager::RemoveSortOrder(UISortOrder* panel) {
	std::erase_if(sortOrders_, [panel](auto& other) { return !other || other == panel; });
	Run(ResortOrder());
}
// Several changes in one frame start several tasks, but the first to wake stores the new number
// and the others then find no difference. Closing a 20 and opening another 20 in the same frame
// raises no event.
Task UIManager::ResortOrder() {
	co_await NextFrame();
	int top = HighestOrder();
	// The number is stored before the event goes out, because the listeners compare themselves
	// with it through OwnsInput.
	if (std::exchange(topOrder_, top) != top) OnSortOrderChange();
}

// ---- UINavBind

void UINavBind::OnCreate() {
	panel_ = &UISortOrder::Require(*object, object->Name());
	group_ = TavroUtils::AddMissingComponent<Group>(*object);
}
void UINavBind::OnEnable() {
	focused_ = nullptr;
	if (auto* all = UIManager::Instance()) all->OnSortOrderChange.Add(this, &UINavBind::OnSortOrderChange);
}
void UINavBind::OnDisable() {
	wasOurs_ = false;
	if (auto* all = UIManager::Instance()) all->OnSortOrderChange.Remove(this);
	auto& ui = world->Get<UiSystem>();
	SceneObject* below = std::exchange(focusedBelow_, nullptr);
	// A selection that meanwhile went to some other panel is left alone. Otherwise the focus
	// returns to what this panel took it from, or to nothing if that is no longer active.
	if (!ui.Selected() || ui.Selected()->IsChildOf(object)) ui.Select(below && below->IsActive() ? below : nullptr);
	if (isHidden_) SetShown(true); // it may be opened again without the top number changing
}
void UINavBind::OnSortOrderChange() {
	if (panel_) SetShown(panel_->OwnsInput());
}
void UINavBind::SetShown(bool shown) {
	if (!group_) return;
	isHidden_ = !shown;
	// A tween still running on the group could write over the alpha set below.
	world->tweens.Kill(group_.Get());
	group_->interactable = group_->blocksRays = shown;
	group_->alpha = shown ? 1 : 0;
}
/// What stands beside a button that was taken away, such as a shop's next roll: whoever presses again must not get what he hasn't
/// read.
static SceneObject* BesideGone(SceneObject* gone) {
	SceneObject* row = gone ? gone->Parent() : nullptr;
	if (!row || !row->IsActive()) return nullptr;
	SceneObject* before = nullptr;
	bool isAfter = false;
	// Prefers the next usable button after the gone one, else the nearest before it: of A, gone, B
	// it gives B, and of A, B, gone it gives B too. The gone button is inactive here and so never
	// chosen.
	for (SceneObject* button : row->Children()) {
		if (button == gone) isAfter = true;
		auto* widget = button->IsActive() ? button->GetComponent<Selectable>() : nullptr;
		if (!widget || !widget->CanInteract() || !widget->focusable) continue;
		if (isAfter) return button;
		before = button;
	}
	return before;
}
void UINavBind::OnLateUpdate(float) {
	bool isOurs = panel_ && panel_->OwnsInput() && !LoadingScene::Loading();
	// Has to run before the early return, so that losing the input is noted as well and the next
	// gain counts as new.
	bool isNew = !std::exchange(wasOurs_, isOurs) && isOurs;
	if (!isOurs) return;
	auto& ui = world->Get<UiSystem>();
	if (isNew && !world->Get<Input>().LastUsed()->IsPointer()) ui.ShowFocus(); // else he would have to press twice
	SceneObject* selected = ui.Selected();
	if (selected && selected->GetInParents<UINavBind>() == this) focused_ = selected;
	if (selected && selected->IsActive()) {
		// A selection on this panel or a higher one stays. One on a lower panel is remembered for
		// OnDisable and then replaced.
		if (UISortOrder::Of(selected) >= panel_->sortOrder) return;
		focusedBelow_ = selected;
	}
	if (focused_ && !focused_->IsActive()) focused_ = BesideGone(focused_);
	ui.Select(focused_ ? focused_ : firstSelectUIGo);
}
