#include <algorithm>
#include <functional>
#include <span>
#include <tuple>

#include "engine/physics/Physics.h"
#include "engine/render/Camera.h"
#include "engine/render/Renderer.h"
#include "engine/render/Screen.h"
#include "engine/ui/UiPainter.h"
#include "engine/ui/UiSystemParts.h"

static constexpr float DragStart = 0.012f; // of the screen's height: a press that moves further is a drag
static constexpr float ListDragStart = 0.02f; // the same on a button in a list: a thumb that taps rolls
static constexpr float FingerReach = 60 / 1080.0f; // likewise, from the middle of a button that answers to a finger
static constexpr float TapReach = 0.08f; // likewise, and one that moves further is no tap on what it began on
static constexpr float FirstRepeat = 0.4f, NextRepeats = 0.12f; // s, of a direction that is held
static constexpr float ViewDistance = 500; // m
static constexpr float SpaceDoubt = 3; // s after the play, in which Space may still be meant for it

static InputAction NavigationMoves() {
	InputAction move;
	move.name = "Navigate";
	move.type = InputActionType::Value;
	auto composite = [&](std::string up, std::string down, std::string left, std::string right) {
		move.bindings.push_back({"2D Vector", "", "2DVector", "", "", "", "", true, false});
		for (auto& [part, path] : {std::pair("up", up), {"down", down}, {"left", left}, {"right", right}})
			move.bindings.push_back({part, "", path, "", "", "", "", false, true});
	};
	composite("<Keyboard>/upArrow", "<Keyboard>/downArrow", "<Keyboard>/leftArrow", "<Keyboard>/rightArrow");
	composite("<Keyboard>/w", "<Keyboard>/s", "<Keyboard>/a", "<Keyboard>/d");
	composite("<Gamepad>/dpad/up", "<Gamepad>/dpad/down", "<Gamepad>/dpad/left", "<Gamepad>/dpad/right");
	move.bindings.push_back({"", "", "<Gamepad>/leftStick", "", "", "", "", false, false});
	return move;
}
static InputAction NavigationSubmit() {
	InputAction submit;
	submit.name = "Submit";
	for (const char* path : {"<Keyboard>/enter", "<Gamepad>/buttonSouth"})
		submit.bindings.push_back({"", "", path, "", "", "", "", false, false});
	return submit;
}

UiSystem::UiSystem(World& world) : world_(world), navigation_(std::make_unique<Navigation>()) {
	world.Get<Input>(); // reads before the interface answers
	world.Get<Screen>();
	navigation_->move = NavigationMoves();
	navigation_->submit = NavigationSubmit();
	navigation_->move.Enable();
	navigation_->submit.Enable();
	navigation_->move.started.Add([this](const InputContext& c) { navigation_->pushed = c.value; });
	navigation_->submit.started.Add([this](const InputContext&) { navigation_->submitted = true; });
	if (!world.options.picture) return;
	painter_ = std::make_unique<UiPainter>(world);
	auto& renderer = world.Get<Renderer>();
	renderer.beforePicture = [this] { Paint(); };
	renderer.hidden = [this] { return painter_->Hidden(); };
	renderer.AddToScene([this] { painter_->Draw(true); }, [this] { return painter_->LookInScene(); });
	renderer.AddOverlay(0, [this] { painter_->Draw(false); });
}
UiSystem::~UiSystem() = default;

void UiSystem::BeginFrame() {
	isMarked_ = showsFocus_ || world_.Get<Input>().WantsText(); // there the caret marks it
	for (Contact& c : contacts_) c.seen = false;
	auto pointers = world_.Get<Input>().Pointers();
	for (const Pointer& p : pointers) {
		auto it = std::find_if(contacts_.begin(), contacts_.end(), [&](auto& c) { return c.id == p.id; });
		if (it == contacts_.end()) {
			it = contacts_.emplace(it);
			it->id = p.id;
			it->position = p.position;
		}
		it->seen = true;
		Follow(*it, p);
	}
	for (Contact& c : contacts_)
		if (!c.seen) { // unplugged, or a finger that left
			if (c.button >= 0) Release(c, {}, false);
			Hover(c, {});
		}
	std::erase_if(contacts_, [](const Contact& c) { return !c.seen; });
	ReadNavigation();
}

// ---- Pointer

void UiSystem::Follow(Contact& c, const Pointer& p) {
	c.delta = p.position - c.position;
	c.position = p.position;
	Hit hit = HitAt(c.position, p.IsTouch());
	bool isLifted = p.IsTouch() && !p.held && !p.pressed;
	if (!isLifted || p.released) Hover(c, hit);
	strayed_ = showsFocus_ ? strayed_ + p.delta : Vec2(0); // a mouse that only trembles isn't in use
	if (p.pressed || glm::length(strayed_) > DragStart * float(world_.Get<Screen>().Size().y)) showsFocus_ = false;
	for (int button = 0; button < 3; button++) {
		unsigned bit = 1u << button;
		if (c.button < 0 && (p.pressed & bit)) Press(c, hit, button);
		if (c.button == button) Drag(c, hit);
		if (c.button == button && (p.released & bit)) Release(c, HitAt(c.position, p.IsTouch()), true);
	}
	if (p.wheel != Vec2(0, 0) && hit.object)
		if (auto* scroll = hit.object->GetInParents<ScrollView>())
			scroll->Scroll(Vec2(p.wheel.x, -p.wheel.y) * scroll->wheelStep);
	if (isLifted) Hover(c, {});
}

UiSystem::Hit UiSystem::HitAt(Vec2 screen, bool byFinger) const {
	SceneObject* o = ObjectAt(screen);
	if (!o) return WorldHitAt(screen);
	return {byFinger ? ButtonInReach(screen, *o) : o, true, {0, 0, 0}};
}
SceneObject* UiSystem::ObjectAt(Vec2 screen) const {
	for (size_t i = drawn_.size(); i-- > 0;) {
		const Drawn& d = drawn_[i];
		if (!d.around.blocks || !d.IsUnder(screen)) continue;
		Graphic* g = d.graphic;
		if (g && g->IsActive() && g->blocksRays && g->GetRect()->Contains(screen)) return g->object;
	}
	return nullptr;
}

/// A fingertip hides a small button: the nearest one in reach answers. Not where something lies under the finger that takes
/// presses by itself, unless the small one lies on it.
SceneObject* UiSystem::ButtonInReach(Vec2 finger, SceneObject& under) const {
	auto* on = under.GetInParents<Selectable>();
	if (!on && Answering(&under, Hook::OnPointerDown)) return &under;
	float nearest = FingerReach * float(world_.Get<Screen>().Size().y);
	SceneObject* found = &under;
	for (auto& [widget, usable] : widgets_) {
		Rect* rect = widget && usable && widget->Type().hooks & Hook::OnPointerClick ? widget->GetRect() : nullptr;
		if (!rect) continue;
		Vec2 middle = rect->LocalToScreen(rect->LowerLeft() + rect->Size() * 0.5f);
		float distance = glm::distance(middle, finger);
		if (distance >= nearest || (on && widget != on && !on->GetRect()->Contains(middle))) continue;
		SceneObject* seen = ObjectAt(middle);
		if (!seen || !seen->IsChildOf(widget->object)) continue;
		nearest = distance;
		found = widget == on ? &under : widget->object;
	}
	return found;
}

static constexpr unsigned PointerHooks = Hook::OnPointerDown | Hook::OnPointerUp | Hook::OnPointerClick | Hook::OnPointerEnter |
    Hook::OnPointerExit | Hook::OnBeginDrag | Hook::OnDrag | Hook::OnEndDrag;

/// The first thing of the scene under a screen point; triggers only where they answer.
UiSystem::Hit UiSystem::WorldHitAt(Vec2 screen) const {
	if (!world_.Has<Physics>() || !world_.Get<Cameras>().Active()) return {};
	View::Ray ray = world_.Get<Cameras>().Now().ScreenRay(screen);
	std::vector<RayHit> hits;
	world_.Get<Physics>().RaycastAll(ray.origin, ray.direction, ViewDistance, Physics::AllLayers, hits);
	for (const RayHit& h : hits)
		if (!h.collider->isTrigger || Answering(h.collider->object, PointerHooks)) return {h.collider->object, false, h.point};
	return {};
}

/// The object or the nearest of its parents with a component that answers one of these callbacks.
SceneObject* UiSystem::Answering(SceneObject* from, unsigned hooks) {
	for (SceneObject* o = from; o; o = o->Parent())
		for (Component* c : o->Components())
			if (c->IsActive() && c->Type().hooks & hooks) return o;
	return nullptr;
}
void UiSystem::Send(SceneObject* to, void (Component::*call)(const PointerEvent&), unsigned hook, const PointerEvent& e) {
	if (!to) return;
	auto components = to->Components();
	for (Component* c : components)
		if (c->IsActive() && c->Type().hooks & hook) (c->*call)(e);
}
PointerEvent UiSystem::EventFor(const Contact& c, const Hit& hit) const {
	return {c.id, std::max(c.button, 0), c.position, c.delta, c.pressPosition, hit.object, c.pressed, hit.point, c.dragging};
}

/// Tells those that the pointer left, then those that it came to.
void UiSystem::Hover(Contact& c, const Hit& hit) {
	c.overInterface = hit.inInterface;
	if (hit.object == c.over.Get() && (hit.object || c.entered.empty())) return;
	c.over = hit.object;
	auto before = std::exchange(c.entered, {});
	for (SceneObject* o = hit.object; o; o = o->Parent()) c.entered.push_back(o);
	auto has = [](const std::vector<Ref<SceneObject>>& list, SceneObject* o) {
		return std::any_of(list.begin(), list.end(), [o](auto& r) { return r.Get() == o; });
	};
	auto now = c.entered;
	PointerEvent e = EventFor(c, hit);
	for (auto& o : before)
		if (o && !has(now, o)) Send(o, &Component::OnPointerExit, Hook::OnPointerExit, e);
	for (size_t i = now.size(); i-- > 0;)
		if (now[i] && !has(before, now[i])) Send(now[i], &Component::OnPointerEnter, Hook::OnPointerEnter, e);
}

void UiSystem::Press(Contact& c, const Hit& hit, int button) {
	c.button = button;
	c.pressPosition = c.position;
	c.strayed = 0;
	c.dragging = false;
	c.isUnanswered = true;
	if (IsResting()) return;
	c.clicked = Answering(hit.object, Hook::OnPointerClick);
	c.dragged = Answering(hit.object, Hook::OnDrag | Hook::OnBeginDrag);
	auto* scroll = c.dragged ? c.dragged->GetComponent<ScrollView>() : nullptr;
	auto* widget = hit.object ? hit.object->GetInParents<Selectable>() : nullptr;
	if (scroll)
		scroll->StopMoving(); // the finger may be about to scroll: only a click selects
	else if (!widget || widget->CanInteract())
		Select(widget && widget->focusable ? widget->object : nullptr);
	c.pressed = Answering(hit.object, Hook::OnPointerDown);
	Send(c.pressed, &Component::OnPointerDown, Hook::OnPointerDown, EventFor(c, hit));
	if (!c.pressed) c.pressed = Answering(hit.object, Hook::OnPointerUp | Hook::OnPointerClick);
	c.isUnanswered = !c.pressed && !c.dragged;
}

void UiSystem::Drag(Contact& c, const Hit& hit) {
	c.strayed = std::max(c.strayed, glm::length(c.position - c.pressPosition));
	if (!c.dragged || c.delta == Vec2(0, 0)) return;
	if (c.dragging || BeginDrag(c, hit)) Send(c.dragged, &Component::OnDrag, Hook::OnDrag, EventFor(c, hit));
}

bool UiSystem::BeginDrag(Contact& c, const Hit& hit) {
	bool isList = c.pressed.Get() != c.dragged.Get(); // or the like, which only hears of drags
	float start = isList && c.pressed ? ListDragStart : DragStart;
	if (glm::length(c.position - c.pressPosition) < start * float(world_.Get<Screen>().Size().y)) return false;
	if (isList && c.pressed) { // it is dragged by a button on it: no click
		Send(c.pressed, &Component::OnPointerUp, Hook::OnPointerUp, EventFor(c, hit));
		c.pressed = c.clicked = nullptr;
	}
	auto hasIt = [&](const Contact& other) { return other.dragging && other.dragged.Get() == c.dragged.Get(); };
	if (isList && std::ranges::any_of(contacts_, hasIt)) return false; // until that finger has lifted
	c.dragging = true;
	Send(c.dragged, &Component::OnBeginDrag, Hook::OnBeginDrag, EventFor(c, hit));
	return true;
}

void UiSystem::Release(Contact& c, const Hit& hit, bool click) {
	PointerEvent e = EventFor(c, hit);
	Ref<SceneObject> pressed = c.pressed, clicked = c.clicked, dragged = c.dragging ? c.dragged : nullptr;
	c.button = -1;
	c.pressed = c.clicked = c.dragged = nullptr;
	c.dragging = false;
	Send(pressed, &Component::OnPointerUp, Hook::OnPointerUp, e);
	bool isTap = click && c.strayed < TapReach * float(world_.Get<Screen>().Size().y);
	if (isTap && clicked && Answering(hit.object, Hook::OnPointerClick) == clicked.Get()) {
		isAnswering_ = true;
		auto* widget = clicked->GetComponent<Selectable>();
		if (widget && widget->focusable && widget->CanInteract()) Select(clicked);
		Send(clicked, &Component::OnPointerClick, Hook::OnPointerClick, e);
		isAnswering_ = false;
	}
	Send(dragged, &Component::OnEndDrag, Hook::OnEndDrag, e);
}

bool UiSystem::IsPointerOver(std::optional<int> pointer) const {
	return std::any_of(
	    contacts_.begin(), contacts_.end(), [&](auto& c) { return c.overInterface && (!pointer || c.id == *pointer); });
}
void UiSystem::CancelPress(std::optional<int> pointer) {
	for (Contact& c : contacts_)
		if (c.button >= 0 && (!pointer || c.id == *pointer)) Release(c, {}, false);
}
void UiSystem::TakeUpPress(SceneObject& taker) {
	for (Contact& c : contacts_) {
		if (c.button < 0 || c.pressed || c.dragged) continue;
		bool hasSteered = c.strayed >= DragStart * float(world_.Get<Screen>().Size().y); // a thumb that rests only trembles
		if (!c.isUnanswered && (c.delta == Vec2(0) || !hasSteered)) continue;
		Hit hit = HitAt(c.position, true);
		if (Answering(hit.object, Hook::OnPointerDown) != &taker) continue;
		c.pressed = c.dragged = &taker;
		c.dragging = true;
		PointerEvent e = EventFor(c, hit);
		e.position = std::exchange(c.isUnanswered, false) ? c.pressPosition : c.position - c.delta;
		Send(&taker, &Component::OnPointerDown, Hook::OnPointerDown, e);
		e.position = c.position;
		return Send(&taker, &Component::OnDrag, Hook::OnDrag, e);
	}
}
void UiSystem::Rest(float seconds) { restsUntil_ = world_.time.realNow + seconds; }
void UiSystem::RestAfterKey() {
	if (world_.Get<Input>().AnyKeyPress()) Rest();
}
bool UiSystem::IsResting() const { return world_.time.realNow < restsUntil_; }
bool UiSystem::IsAnswering() const { return isAnswering_ || world_.Get<Input>().AnyKeyPress(); }

// ---- Pad and keys

template <class Call>
static void Answer(SceneObject* object, unsigned hook, Call&& call) {
	if (!object) return;
	auto components = object->Components();
	for (Component* c : components)
		if (c->IsActive() && c->Type().hooks & hook) call(*c);
}

void UiSystem::Select(SceneObject* object) {
	if (selected_.Get() == object) return;
	Ref<SceneObject> before = selected_, now = object;
	selected_ = object;
	Answer(before, Hook::OnDeselect, [](Component& c) { c.OnDeselect(); });
	if (selected_.Get() == now.Get()) Answer(now, Hook::OnSelect, [](Component& c) { c.OnSelect(); });
}

static MoveDirection DirectionOf(Vec2 v) {
	if (glm::length(v) < 0.5f) return MoveDirection::None;
	if (std::abs(v.x) > std::abs(v.y)) return v.x > 0 ? MoveDirection::Right : MoveDirection::Left;
	return v.y > 0 ? MoveDirection::Up : MoveDirection::Down;
}

void UiSystem::ReadNavigation() {
	Navigation& n = *navigation_;
	if (world_.Get<Input>().AnyKeyPress()) showsFocus_ = true;
	Vec2 pushed = std::exchange(n.pushed, Vec2(0));
	MoveDirection now = DirectionOf(n.move.IsPressed() ? n.move.Read() : pushed);
	bool isNew = now != n.held || pushed != Vec2(0);
	if (now != MoveDirection::None && (isNew || (n.repeats && world_.time.realNow >= n.nextAt))) {
		n.nextAt = world_.time.realNow + (isNew ? FirstRepeat : NextRepeats);
		Move(now);
		n.repeats = selected_ && selected_->IsActive();
	}
	n.held = now;
	ReadDeskKeys();
	if (std::exchange(n.submitted, false) && isMarked_) Submit();
}

/// Tab and Space do what they do in other programs, unless the game has something else for them to do at the moment.
void UiSystem::ReadDeskKeys() {
	auto& input = world_.Get<Input>();
	auto with = [&](const char* key) { return input.Held(key) || input.Pressed(key); };
	if (input.Pressed("tab") && !input.IsBound("<Keyboard>/tab")) Step(with("leftShift") || with("rightShift"));
	bool isGames = input.IsBound("<Keyboard>/space"), isPressed = input.Pressed("space");
	if (isGames || (input.AnyPress() && !isPressed && !IsResting())) spaceIsGames_ = isGames;
	if (isGames || IsResting()) doubtsSpaceUntil_ = world_.time.realNow + SpaceDoubt;
	if (!isPressed || isGames) return;
	if (IsResting()) return Rest();
	if (spaceIsGames_ && world_.time.realNow < doubtsSpaceUntil_)
		return; // who still hammers on it hasn't seen yet what has opened
	if (!isMarked_ && selected_ && selected_->IsActive()) return; // the Enter below comes a frame later, when it shows
	input.PressKey("enter"); // some buttons have no focus, but that key of their own
	input.ReleaseKey("enter");
}

void UiSystem::Move(MoveDirection direction) {
	static constexpr Vec2 Steps[] = {{-1, 0}, {0, 1}, {1, 0}, {0, -1}, {0, 0}};
	SceneObject* from = selected_;
	auto* widget = from && from->IsActive() ? from->GetComponent<Selectable>() : nullptr;
	if (!widget || !IsReachable(*widget, from)) return MoveTo(FirstWidget());
	showsFocus_ = true;
	if (!isMarked_) return MoveTo(Neighbour(*widget, direction)); // a slider's value doesn't change unseen
	MoveEvent e{direction, Steps[int(direction)]};
	Answer(from, Hook::OnMove, [&](Component& c) { c.OnMove(e); });
}
void UiSystem::MoveTo(Selectable* widget) {
	if (!widget) return;
	showsFocus_ = true;
	widget->Select();
	widget->HandleScrollView();
}
void UiSystem::Step(bool back) {
	auto stops = InReadingOrder();
	auto now = std::ranges::find(stops, selected_.Get(), &Selectable::object);
	if (now == stops.end()) return MoveTo(FirstWidget());
	size_t at = size_t(now - stops.begin());
	MoveTo(stops[(at + (back ? stops.size() - 1 : 1)) % stops.size()]);
}
void UiSystem::Submit() {
	SceneObject* to = selected_;
	if (!to || !to->IsActive() || IsResting()) return;
	showsFocus_ = isAnswering_ = true;
	Answer(to, Hook::OnSubmit, [](Component& c) { c.OnSubmit(); });
	isAnswering_ = false;
}

/// Where pad and keys begin: only a canvas that names its first widget takes them by itself.
Selectable* UiSystem::FirstWidget() const {
	Selectable* best = nullptr;
	Vec2 bestAt{0, 0};
	bool isWanted = false;
	for (auto& c : canvases_) {
		if (!c || !c->first) continue;
		isWanted = true;
		auto* first = c->first->GetComponent<Selectable>();
		if (first && first->CanInteract() && IsReachable(*first, nullptr)) return first;
	}
	if (!isWanted) return nullptr;
	for (auto& [w, usable] : widgets_) { // covered by a dialog: the upper left one of what is on top
		if (!w || !usable || !w->GetRect() || !IsReachable(*w, nullptr)) continue;
		Vec2 at = w->GetRect()->LocalToScreen({0, 0});
		if (!best || at.y - at.x * 0.2f > bestAt.y - bestAt.x * 0.2f) best = w, bestAt = at;
	}
	return best;
}

/// Not covered by anything. What a list has scrolled away is reached from inside the list.
bool UiSystem::IsReachable(const Selectable& widget, const SceneObject* from) const {
	if (!widget.focusable) return false;
	auto* scroll = widget.object->GetInParents<ScrollView>();
	if (scroll && from && from->IsChildOf(scroll->object)) return true;
	return OpenPointOf(widget.object).has_value();
}

namespace {
ScreenBox BoxOf(const Rect& rect) {
	Vec2 a = rect.LocalToScreen(rect.LowerLeft()), b = rect.LocalToScreen(rect.LowerLeft() + rect.Size());
	return {glm::min(a, b), glm::max(a, b)};
}
/// The gap between the edges counts, sideways more than ahead; the middles only settle ties. Nothing when `to`
/// doesn't lie that way.
std::optional<float> CostOfStep(const ScreenBox& from, const ScreenBox& to, Vec2 way) {
	constexpr float Sideways = 2, OffMiddle = 0.05f;
	int along = way.y != 0, across = 1 - along;
	Vec2 apart = to.Middle() - from.Middle(), gap = glm::max(glm::abs(apart) - from.Half() - to.Half(), Vec2(0));
	if (glm::dot(apart, way) <= from.Half()[along] + 1) return std::nullopt;
	return gap[along] + gap[across] * Sideways + std::abs(apart[across]) * OffMiddle;
}
} // namespace

namespace {
struct Stop {
	Selectable* widget;
	const ScrollView* list; // that it is in
	ScreenBox box, place; // its own, and that of the list
};
/// Rows from above, each from the left. What begins above the middle of the first is in its row.
void SortAsRead(std::span<Stop> stops, ScreenBox Stop::* box) {
	auto top = [&](const Stop& s) { return (s.*box).Middle().y + (s.*box).Half().y; };
	std::ranges::stable_sort(stops, std::greater(), top);
	for (auto row = stops.begin(); row != stops.end();) {
		float middle = ((*row).*box).Middle().y;
		auto end = std::find_if(row + 1, stops.end(), [&](const Stop& s) { return top(s) <= middle; });
		std::ranges::stable_sort(row, end, std::less(), [&](const Stop& s) { return (s.*box).Middle().x; });
		row = end;
	}
}
} // namespace

/// All that can be reached from what is selected. A list is read to its end before what stands beside it.
std::vector<Selectable*> UiSystem::InReadingOrder() const {
	std::vector<Stop> stops;
	for (auto& [w, usable] : widgets_) {
		if (!w || !usable || !w->object->IsActive() || !w->GetRect() || !IsReachable(*w, selected_)) continue;
		auto* list = w->object->GetInParents<ScrollView>();
		ScreenBox box = BoxOf(*w->GetRect());
		stops.push_back({w, list, box, list ? BoxOf(Rect::Of(*list->object)) : box});
	}
	SortAsRead(stops, &Stop::place);
	for (auto list = stops.begin(); list != stops.end();) {
		auto end = std::find_if(list, stops.end(), [&](const Stop& s) { return !s.list || s.list != list->list; });
		if (end == list) end++;
		SortAsRead({list, end}, &Stop::box);
		list = end;
	}
	std::vector<Selectable*> widgets;
	for (const Stop& s : stops) widgets.push_back(s.widget);
	return widgets;
}

Selectable* UiSystem::Neighbour(const Selectable& from, MoveDirection direction) const {
	static constexpr Vec2 Ways[] = {{-1, 0}, {0, 1}, {1, 0}, {0, -1}, {0, 0}};
	Rect* rect = from.GetRect();
	if (!rect || direction == MoveDirection::None) return nullptr;
	Vec2 way = Ways[int(direction)];
	ScreenBox here = BoxOf(*rect);
	auto* list = from.object->GetInParents<ScrollView>();
	int across = way.y == 0;
	std::vector<std::pair<std::tuple<bool, bool, float>, Selectable*>> candidates;
	for (auto& [w, usable] : widgets_) {
		Rect* to = w && usable && w.Get() != &from && w->object->IsActive() ? w->GetRect() : nullptr;
		if (!to) continue;
		ScreenBox there = BoxOf(*to);
		auto cost = CostOfStep(here, there, way);
		if (!cost) continue;
		// What lies straight ahead in a list comes before anything beside that list, and to the sides what is in the same row
		// before anything else, however near.
		bool isInLine = std::abs(there.Middle()[across] - here.Middle()[across]) < here.Half()[across] + there.Half()[across];
		bool staysInList = list && isInLine && w->object->IsChildOf(list->object);
		candidates.push_back({{!staysInList, across && !isInLine, *cost}, w});
	}
	std::stable_sort(candidates.begin(), candidates.end(), [](auto& a, auto& b) { return a.first < b.first; });
	for (auto& c : candidates)
		if (IsReachable(*c.second, from.object)) return c.second;
	return nullptr;
}
