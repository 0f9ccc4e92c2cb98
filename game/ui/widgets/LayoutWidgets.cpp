/*
 * Small helpers for lists, pagers and buttons. ScrollArrow and PageView steer a scroll view: the
 * arrow glides it by part of a view, the pager pulls it to the selected page whenever it isn't
 * dragged. CustomButtonNoDrag goes from Touch to Untouch, with the click on release in between.
 * BtnNotifi keeps its state in the saved preferences. Motion runs in real time, so it goes on
 * while a panel pauses the game.
 */
#include "game/ui/widgets/LayoutWidgets.h"

#include "engine/ui/Canvas.h"
#include "engine/ui/Layout.h"
#include "engine/ui/UiSystem.h"
#include "engine/ui/Widgets.h"
#include "game/core/GameApplication.h"
#include "game/core/save/GamePlayerPrefs.h"
#include "game/core/sound/Sound2D.h"
#include "game/core/util/TavroUtils.h"

REGISTER_COMPONENT(CalculateContentSize)
REGISTER_COMPONENT(ScrollContentRestPos)
REGISTER_COMPONENT(PageView)
REGISTER_COMPONENT(ScrollArrow)
REGISTER_COMPONENT(CustomButtonNoDrag)
REGISTER_COMPONENT(UnscaleShaderTime)
REGISTER_COMPONENT(BtnNotifi)
REGISTER_COMPONENT(RedDotTip)

static constexpr Vec3 Dip{0, -5, 0}; // units
static constexpr float DipTime = 0.05f; // s
static constexpr float ArrowSlack = 8; // units that count as the end of a list
static constexpr float ArrowGlide = 0.75f; // of the view
static constexpr float ArrowGlideTime = 0.35f, ArrowFadeTime = 0.2f; // s
static constexpr const char* NotificationsKey = "is_notifi_on";

// Sums the heights of the active children and adds half of the last one as room at the end: 100,
// 100 and 60 give 260 + 30 = 290. Without active children the height is 0.
void CalculateContentSize::Calculate() {
	float sum = 0, last = 0;
	for (SceneObject* child : object->Children())
		if (auto* rect = child->GetComponent<Rect>(); rect && child->IsActiveSelf()) sum += last = rect->Size().y;
	Rect::Of(*object).SetHeight(sum + last / 2);
}

void ScrollContentRestPos::OnEnable() { Rect::Of(*object).SetPosition({0, 0}); }

// ---- ScrollArrow

void ScrollArrow::OnLateUpdate(float) {
	// With room for 500 the forward arrow goes at an offset of 492, and the back arrow at 8 or
	// less, so a list that stops just short of its end counts as there.
	bool isMore = isBack ? list->Offset().x > ArrowSlack : list->Offset().x < list->Room().x - ArrowSlack;
	// Goes on just when the state changes; otherwise the fade would start anew in each frame.
	if (std::exchange(isShown_, isMore) == isMore) return;
	// Taps are cut off at once, not when the fade ends.
	look->interactable = look->blocksRays = isMore;
	look->FadeTo(isMore, ArrowFadeTime);
}

// In a view 400 wide an offset of 100 glides to 400, so a quarter of the old view stays in sight.
// The clamp stops it at the list's ends.
void ScrollArrow::Glide() {
	float from = list->Offset().x, by = list->GetRect()->Size().x * ArrowGlide;
	float to = std::clamp(from + (isBack ? -by : by), 0.f, list->Room().x);
	// Leftover momentum would pull against the tween.
	list->StopMoving();
	world->tweens.To(list.Get(), Vec3(from, 0, 0), Vec3(to, 0, 0), ArrowGlideTime, [this](Vec3 p) { list->SetOffset({p.x, 0}); })
	    .Real();
}

// ---- PageView

void PageView::OnCreate() {
	auto* scroll = GetComponent<ScrollView>();
	// When this fails, scroll_ stays empty, which the other methods check before they use it.
	if (!scroll || !scroll->IsEnabled() || !scroll->Content()) {
		LogWarning("PageView Component Need Activity ScrollRect !");
		return SetEnabled(false);
	}
	scroll_ = scroll;
	scroll->vertical = scroll->elastic = false;
	// Must follow the setting of scroll_, since SetInteractable passes the value on just when
	// scroll_ is there.
	SetInteractable(interactable);
	Rect& content = *scroll->Content();
	content.SetAnchor(Anchor::StretchLeft);
	content.SetPivot({0, 0.5f});
	auto* row = TavroUtils::AddMissingComponent<Row>(*content.object);
	row->spacing = {0, 0};
	row->align = Align::Left;
	row->fit = row->stretch = true;
}
void PageView::SetInteractable(bool can) {
	interactable = can;
	if (scroll_) scroll_->horizontal = can;
}

/// In real time, since pagers stand in panels that pause the game.
void PageView::OnUpdate(float) {
	if (!scroll_) return;
	Rect& content = *scroll_->Content();
	// Pages added or removed, or a new size of the pager, bring a new layout.
	if (totalPage_ != int(content.object->Children().size()) || pageSize_ != Rect::Of(*object).Size()) InitializationPage();
	float dt = world->time.realDelta;
	sinceTurn_ = isDrag_ ? 0 : sinceTurn_ + dt;
	if (isDrag_ || totalPage_ == 0) return;
	// The scroll view's own momentum is stopped, so that the pull to the page below decides alone.
	scroll_->StopMoving();
	// Covers a share of the remaining way: with smooting at 5 and a frame of 0.02 s, a tenth. The
	// clamp to 1 keeps a long frame from overshooting.
	content.SetPosition({Lerp(content.Position().x, RestPlace(), Clamp01(dt * smooting)), 0});
	// The time restarts during a drag, so autoplay waits its full span after the player lets go.
	if (!autoPlay || sinceTurn_ < autoPlaySeconds) return;
	sinceTurn_ = 0;
	Turn(1, true);
}
void PageView::InitializationPage() {
	pageSize_ = Rect::Of(*object).Size();
	// Not laid out yet. The empty size is already noted in pageSize_, so the first real one
	// differs from it and brings OnUpdate back here.
	if (pageSize_.x == 0 || pageSize_.y == 0) return;
	Rect& content = *scroll_->Content();
	content.SetHeight(pageSize_.y);
	for (SceneObject* page : content.object->Children()) {
		page->SetActive(true);
		Rect::Of(*page).SetSize(pageSize_);
	}
	totalPage_ = int(content.object->Children().size());
	// Turns by nothing, just to bring the selected page into range: page 5 becomes 3 when three
	// are left.
	Turn(0, false);
}
// Pages count from 1. Of three, one step on from page 3 leads to 1 with loop and stays at 3
// without; one step back from 1 leads to 3 or stays.
void PageView::Turn(int by, bool loop) {
	int page = selectPage_ + by;
	if (loop) page = page > totalPage_ ? 1 : page < 1 ? totalPage_ : page;
	// With no pages this gives 0. std::clamp can't replace it, as its lower bound must not exceed
	// the upper.
	selectPage_ = std::min(std::max(page, 1), totalPage_);
}
void PageView::OnEndDrag(const PointerEvent&) {
	isDrag_ = false;
	if (!scroll_) return;
	// Measured from the selected page's rest place. At a limit of 0.2 and a width of 500, a drag
	// must exceed 100 units. To the left is negative and leads to the next page; one drag turns
	// one page at most.
	float dragged = scroll_->Content()->Position().x - RestPlace();
	if (std::abs(dragged) > limit * pageSize_.x) Turn(dragged < 0 ? 1 : -1, false);
}

// ---- CustomButtonNoDrag

void CustomButtonNoDrag::Touch() {
	// A touch that is already counted doesn't play the sound or dip the button again.
	if (std::exchange(touched_, true)) return;
	if (withClickAni) {
		// The last tween must end before savePos_ is read: a place taken halfway would become the
		// new rest place, and the button would creep.
		world->tweens.Kill(object, true);
		savePos_ = object->LocalPosition();
		world->tweens.LocalMove(object, savePos_ + Dip, DipTime).Ease(Ease::Linear).Real();
	}
	if (auto* device = GameApplication::Instance(); device && haptic)
		device->TapticImpact(VTApplication::TapticImpactType::Light);
	Sound2D::PlayEffect("Audio/Button2");
}
void CustomButtonNoDrag::Untouch() {
	// The exchange stands first, so touched_ is cleared even for a button without the animation.
	if (!std::exchange(touched_, false) || !withClickAni) return;
	world->tweens.Kill(object);
	world->tweens.LocalMove(object, savePos_, DipTime).Ease(Ease::Linear).Real();
}
void CustomButtonNoDrag::OnPointerUp(const PointerEvent&) {
	// A touch that Untouch has already ended brings no click on release.
	if (!touched_) return;
	onClick();
	if (NeedClickUpSound) Sound2D::PlayEffect("Audio/Button2");
	Untouch();
}
// Hitting a child, such as a label, counts as hitting the button.
bool CustomButtonNoDrag::IsInButton(const PointerEvent& e) const { return e.target && e.target->IsChildOf(object); }

// ---- UnscaleShaderTime

void UnscaleShaderTime::OnUpdate(float) {
	// Feeds real time to the picture, so its effect runs on during a pause.
	if (auto* image = GetComponent<Image>()) image->unscaledTime = world->time.realNow;
}

// ---- BtnNotifi

bool BtnNotifi::IsOpenNotifiEffect() { return GamePlayerPrefs::GetInt(NotificationsKey, 1) == 1; }
void BtnNotifi::SetOpenNotifiEffect(bool on) { GamePlayerPrefs::SetInt(NotificationsKey, on); }
void BtnNotifi::OnStart() {
	if (auto* button = GetComponent<Button>()) button->onClick.Add(this, &BtnNotifi::OnClickBtn);
	UpdateBtn();
}
// Saves first, because UpdateBtn reads the state back from the preferences.
void BtnNotifi::OnClickBtn() {
	SetOpenNotifiEffect(!IsOpenNotifiEffect());
	UpdateBtn();
}
void BtnNotifi::UpdateBtn() {
	if (go_Open) go_Open->SetActive(IsOpenNotifiEffect());
	if (go_Close) go_Close->SetActive(!IsOpenNotifiEffect());
}
