/*
 * Takes a tooltip from a pool, fills it, and gives it back at the next press. Both static entries
 * share ShowOn and differ only in the canvas. Show fits the background to the text first, because
 * KeepOnCanvas needs the background in place to pull it back inside the canvas.
 */
#include "game/ui/widgets/PropertyTipDialog.h"

#include "engine/input/Input.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/Widgets.h"
#include "game/core/PoolManager.h"
#include "game/ui/widgets/UiHelpers.h"

REGISTER_COMPONENT(PropertyTipDialog)

static constexpr float SideGap = 10; // units between the background and the side of the canvas
static constexpr float AroundText = 65; // units that the background is higher than its text

static void ShowOn(SceneObject* canvas, const std::string& text, const std::string& name, Vec3 position) {
	if (!canvas) return;
	// The callback may run after this function has returned, so it copies the texts and the
	// position instead of keeping references. Scale and position are set each time because a
	// pooled object can bring old ones along.
	PoolManager::CreatePoolAsync("UI/Prefabs/MergeCanvas/PropertyTipDialog_Talent", canvas, [=](SceneObject* taken) {
		taken->SetLocalScale(Vec3(1));
		taken->SetPosition(position);
		if (auto* tip = taken->GetComponent<PropertyTipDialog>()) tip->Show(text, name);
	});
}
void PropertyTipDialog::ShowTip(const std::string& text, const std::string& name, Vec3 position) {
	ShowOn(Ui::CanvasTop(), text, name, position);
}
void PropertyTipDialog::ShowTipForTalent(const std::string& text, const std::string& name, Vec3 position) {
	ShowOn(World::Current()->FindObject("Common/CanvasTop_Camera"), text, name, position);
}

void PropertyTipDialog::OnCreate() {
	for (Button* button : {maskBtn.Get(), closeBtn.Get()})
		if (button) button->onClick.Add(this, &PropertyTipDialog::OnCloseClick);
}
void PropertyTipDialog::OnUpdate(float) {
	// The press that opened the tooltip must not close it: shown in frame 120, it ignores presses
	// until frame 121.
	if (world->Get<Input>().AnyPress() && world->time.frame > showFrame_) OnCloseClick();
}
void PropertyTipDialog::OnCloseClick() { PoolManager::RecycleObj(object); }

void PropertyTipDialog::Show(const std::string& text) { Ui::SetText(tipText, text); }
void PropertyTipDialog::Show(const std::string& text, const std::string& name) {
	showFrame_ = world->time.frame;
	Show(text);
	Ui::SetText(nameText, name);
	if (!rect_bg || !rect_data) return;
	// The text is fitted before its height is read; a text 100 high then gives a background of
	// 165.
	if (tipText) tipText->FitRect();
	rect_bg->SetHeight(rect_data->Size().y + AroundText);
	KeepOnCanvas();
}

void PropertyTipDialog::KeepOnCanvas() {
	Rect& own = Rect::Of(*object);
	Canvas* canvas = own.FindCanvas();
	if (!canvas) return;
	float x = own.Position().x;
	// On a canvas 1000 wide, a background of 400 at x = 400 reaches 400 + 200 + 10 - 500 = 110 too
	// far, so it moves 110 to the left. At x = -400 it moves as far to the right. Only the
	// background shifts; the tooltip's own position stays.
	float over = std::max(0.f, std::abs(x) + rect_bg->Size().x / 2 + SideGap - canvas->GetRect()->Size().x / 2);
	rect_bg->SetPosition({x < 0 ? over : -over, rect_bg->Position().y});
}
