/*
 * Turns pointer, pad and key events into changes of buttons, toggles, sliders and option lists,
 * and raises their events. The Show methods for values store the value and adapt the look; the Set
 * ones call them and raise onChange only when the stored value has changed. Who has the focus is
 * known to UiSystem alone, so widgets ask it and hand selections to it.
 */
#include "engine/ui/Widgets.h"

#include <algorithm>
#include <cmath>

#include "engine/input/Input.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/UiSystem.h"

REGISTER_COMPONENT(Selectable)
REGISTER_COMPONENT(Button)
REGISTER_COMPONENT(Toggle)
REGISTER_COMPONENT(ToggleGroup)
REGISTER_COMPONENT(Slider)
REGISTER_COMPONENT(OptionList)

// ---- Selectable

bool Selectable::CanInteract() const {
	if (!interactable || !IsActive()) return false;
	// The walk begins at the widget's own object. A group with ignoreParents still counts itself,
	// and only those above it are skipped.
	for (SceneObject* o = object; o; o = o->Parent())
		if (auto* g = o->GetComponent<Group>()) {
			if (!g->interactable) return false;
			if (g->ignoreParents) break;
		}
	return true;
}
void Selectable::Select() { world->Get<UiSystem>().Select(object); }
bool Selectable::IsSelected() const { return world->Get<UiSystem>().Selected() == object; }
void Selectable::Highlight(bool on) { isOver_ = on; }
Selectable* Selectable::Neighbour(MoveDirection direction) const { return world->Get<UiSystem>().Neighbour(*this, direction); }

void Selectable::OnDisable() {
	isOver_ = isShown_ = false;
	// A press left standing here would make OnPointerDown refuse every other pointer after the
	// widget is enabled again.
	presser_.reset();
	give_ = 0;
}
void Selectable::OnPointerDown(const PointerEvent& e) {
	if (!presser_ && CanInteract()) presser_ = e.pointer;
}
void Selectable::OnPointerUp(const PointerEvent& e) {
	if (presser_ == e.pointer) presser_.reset();
}
void Selectable::OnPointerEnter(const PointerEvent&) { isOver_ = true; }
void Selectable::OnPointerExit(const PointerEvent&) { isOver_ = false; }

void Selectable::OnMove(const MoveEvent& e) { world->Get<UiSystem>().MoveTo(Neighbour(e.direction)); }
Task Selectable::ShowInList() {
	co_await NextFrame();
	auto* list = object->GetInParents<ScrollView>();
	if (list && GetRect()) list->ShowChild(*GetRect());
}

/// Glides to the look of its state; a widget that has just appeared has it at once.
void Selectable::ShowState(bool usable, float dt) {
	bool pushed = usable && IsPressed();
	bool lit = usable && (isOver_ || (IsSelected() && world->Get<UiSystem>().ShowsFocus()));
	Color wanted = pushed ? pressed : lit ? highlighted : normal;
	// At 60 frames a second this goes 0.3 of the remaining way each frame; from 1/18 s upwards it
	// arrives at once, without overshooting.
	float part = isShown_ ? std::min(1.f, dt * 18) : 1;
	isShown_ = true;
	tint_ = Lerp(tint_, wanted, part);
	auto near = [](float a, float b) { return std::abs(a - b) < 0.004f; };
	if (near(tint_.r, wanted.r) && near(tint_.g, wanted.g) && near(tint_.b, wanted.b) && near(tint_.a, wanted.a)) tint_ = wanted;
	wash_ = usable ? 0 : disabled.a;
	give_ = MoveTowards(give_, pushed ? 1.f : 0.f, dt * (pushed ? 18 : 10));
}

// ---- Button

void Button::Click() {
	if (CanInteract()) onClick.Raise();
}
void Button::OnPointerClick(const PointerEvent& e) {
	if (e.button == 0) Click();
}
void Button::OnSubmit() { Click(); }

// ---- Toggle

void Toggle::OnCreate() {
	group_ = object->GetInParents<ToggleGroup>();
	ShowOn(isOn);
}
void Toggle::ShowOn(bool on) {
	isOn = on;
	if (mark) mark->SetActive(on);
	if (offMark) offMark->SetActive(!on);
}
void Toggle::SetOn(bool on) {
	if (on == isOn) return;
	// Listeners of the other toggles run before this one's own and may destroy it; the Ref shows
	// whether it is still there.
	Ref<Toggle> self = this;
	ShowOn(on);
	if (on && group_)
		for (Toggle* other : group_->Toggles())
			if (other != this) other->SetOn(false);
	if (self) onChange.Raise(on);
}
void Toggle::Press() {
	// In a group without allowNone a press can't switch off the toggle that is on. SetOn doesn't
	// ask this, which lets the group's others be switched off.
	if (!CanInteract() || (isOn && group_ && !group_->allowNone)) return;
	SetOn(!isOn);
}
void Toggle::OnPointerClick(const PointerEvent& e) {
	if (e.button == 0) Press();
}
void Toggle::OnSubmit() { Press(); }

std::vector<Toggle*> ToggleGroup::Toggles() const {
	auto all = object->GetAllInChildren<Toggle>(true);
	// Drops toggles that belong to another group nested below this one.
	std::erase_if(all, [this](Toggle* t) { return t->group_ && t->group_.Get() != this; });
	return all;
}
Toggle* ToggleGroup::Active() const {
	for (Toggle* t : Toggles())
		if (t->IsOn()) return t;
	return nullptr;
}
void ToggleGroup::Step(int by) {
	auto toggles = Toggles();
	// With none on, the search ends at the size of the list: of three toggles, a step of -1 then
	// takes the last (3 - 1 = 2), and +1 does nothing. There is no wrapping round.
	auto next = std::ranges::find(toggles, Active()) - toggles.begin() + by;
	if (next < 0 || next >= std::ssize(toggles)) return;
	Toggle* chosen = toggles[size_t(next)];
	if (chosen->focusable) chosen->Select(); // what had the focus may go with the last page
	chosen->SetOn(true);
}

// ---- Slider

void Slider::OnEnable() { ShowValue(value); }
void Slider::ShowValue(float v) {
	if (whole) v = std::round(v);
	// min may be the larger one, but std::clamp needs its bounds in order.
	value = std::clamp(v, std::min(min, max), std::max(min, max));
	float part = InverseLerp(min, max, value);
	// Serves as an index: 0 is x, 1 is y. A vertical slider from 0 to 10 at 3 gets its fill up to
	// (1, 0.3) and its handle at (0.5, 0.3).
	int along = vertical, across = 1 - along;
	Vec2 end{1, 1}, at{0.5f, 0.5f};
	end[along] = at[along] = part;
	end[across] = 1;
	if (fill) fill->SetAnchors({0, 0}, end);
	if (handle) handle->SetAnchors(at, at);
}
void Slider::SetValue(float v) {
	float before = value;
	ShowValue(v);
	if (value != before) onChange.Raise(value);
}
void Slider::Follow(const PointerEvent& e) {
	// The fill is anchored within its parent, so the pointer is measured against that same
	// rectangle.
	Rect* track = fill && fill->ParentRect() ? fill->ParentRect() : GetRect();
	Vec2 at;
	if (e.button || IsHeldAgainst(e.pointer) || !CanInteract() || !track || !track->ScreenToLocal(e.position, at)) return;
	// A track without size would divide by zero, hence at least 1. At 75 of 300 units, a range of
	// 0 to 10 gives 2.5, or 3 when whole.
	Vec2 part = (at - track->LowerLeft()) / glm::max(track->Size(), Vec2(1));
	SetValue(Lerp(min, max, Clamp01(part[vertical])));
}
void Slider::OnPointerDown(const PointerEvent& e) {
	Selectable::OnPointerDown(e);
	Follow(e);
}
void Slider::OnDrag(const PointerEvent& e) { Follow(e); }
void Slider::OnMove(const MoveEvent& e) {
	float way = e.move[vertical];
	// Pushes across the slider's direction move the focus on, as do all pushes while it can't be
	// used.
	if (!way || !CanInteract()) return Selectable::OnMove(e);
	float by = step > 0 ? step : (max - min) / 10;
	// A whole slider from 0 to 4 has a tenth of 0.4, which rounds to 0; without the minimum of 1
	// it would never move.
	SetValue(value + way * (whole ? std::max(1.f, std::round(by)) : by));
}

// ---- OptionList

void OptionList::OnEnable() {
	if (list) list->SetActive(false);
	ShowValue(value);
}
void OptionList::OnDisable() {
	Close();
	Selectable::OnDisable();
}
void OptionList::ShowValue(int index) {
	// Without options the upper bound would be -1, below the lower one; so the value is 0 then.
	value = std::clamp(index, 0, std::max(0, int(options.size()) - 1));
	if (label) label->text = options.empty() ? "" : options[size_t(value)];
}
void OptionList::SetValue(int index) {
	int before = value;
	ShowValue(index);
	if (value != before) onChange.Raise(value);
}
void OptionList::SetOptions(std::vector<std::string> texts, int index) {
	// The entries of an open list carry the old texts and indices.
	Close();
	options = std::move(texts);
	ShowValue(index);
}
bool OptionList::IsOpen() const { return list && list->IsActiveSelf(); }

void OptionList::Open() {
	if (!list || !entry || IsOpen() || !CanInteract()) return;
	entry->SetActive(false);
	list->SetActive(true);
	for (size_t i = 0; i < options.size(); i++) {
		SceneObject* made = world->Instantiate(*entry, {.parent = entry->Parent()});
		made->SetName(options[i]);
		if (auto* text = made->GetInChildren<Text>(true)) text->text = options[i];
		if (auto* button = made->GetComponent<Button>()) button->onClick.Add(this, [this, i] { Choose(int(i)); });
		made->SetActive(true);
		entries_.push_back(made);
	}
	auto& ui = world->Get<UiSystem>();
	// The corners read next are only right once the new entries have been arranged.
	ui.LayoutNow();
	Rect& rect = Rect::Of(*list); // near the lower edge of the screen it opens further up
	// A lower corner at -60 with a world scale of 2 raises the list by 30 units.
	raised_ = std::max(0.f, -rect.WorldCorners()[0].y / list->WorldScale().y);
	rect.SetPosition(rect.Position() + Vec2(0, raised_));
	// The focus has to go into the list, or OnUpdate closes it again.
	if (size_t(value) < entries_.size()) ui.Select(entries_[size_t(value)]);
}
void OptionList::Close() {
	for (auto& e : entries_)
		if (e) {
			e->SetActive(false);
			world->Destroy(e);
		}
	entries_.clear();
	if (!list) return;
	// Taking the value out makes a repeated Close harmless: the list is lowered only once.
	if (float back = std::exchange(raised_, 0.f); back > 0)
		Rect::Of(*list).SetPosition(Rect::Of(*list).Position() - Vec2(0, back));
	list->SetActive(false);
}
void OptionList::Choose(int index) {
	// Listeners of onChange find the list closed and the focus back on this widget.
	Close();
	Select();
	SetValue(index);
}
/// An open list closes when the player turns to something else.
void OptionList::OnUpdate(float) {
	if (!IsOpen()) return;
	auto& input = world->Get<Input>();
	if (input.Pressed("<Keyboard>/escape") || input.Pressed("<Gamepad>/buttonEast")) {
		Close();
		return Select();
	}
	SceneObject* selected = world->Get<UiSystem>().Selected();
	// Unlike after escape, the focus stays where the player has put it.
	if (!selected || !selected->IsChildOf(list)) Close();
}
void OptionList::OnPointerClick(const PointerEvent& e) {
	if (e.button == 0) IsOpen() ? Close() : Open();
}
void OptionList::OnSubmit() { Open(); }
