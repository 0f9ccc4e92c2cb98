#include "game/core/bridge/WaittingDialog.h"

#include "engine/ui/Canvas.h"
#include "engine/ui/UiSystem.h"
#include "game/core/util/TavroUtils.h"

REGISTER_COMPONENT(ScreenCover)
REGISTER_COMPONENT(WaittingDialog)

constexpr float FadeTime = 0.3f; // s
constexpr float KeysDelay = 0.1f; // s; the panel behind it learns a frame later that keys aren't for it

void ScreenCover::OnEnable() {
	UiSystem& ui = world->Get<UiSystem>();
	focusBefore_ = ui.Selected();
	ui.Select(focus);
}
void ScreenCover::OnDisable() {
	if (!focusBefore_ || !focusBefore_->IsActive()) return;
	for (ScreenCover* other : world->FindAll<ScreenCover>())
		if (other != this) return void(other->focusBefore_ = focusBefore_); // that one gives it back
	UiSystem& ui = world->Get<UiSystem>();
	if (!ui.Selected() || ui.Selected()->IsChildOf(object)) ui.Select(focusBefore_);
}

void WaittingDialog::Show() {
	if (auto* overlay = World::Current()->Find<WaittingDialog>())
		overlay->Fade(1);
	else
		World::Current()->Instantiate("Prefabs/WaittingDialog");
}
void WaittingDialog::Hide() {
	auto* overlay = World::Current()->Find<WaittingDialog>();
	if (!overlay) return;
	overlay->Fade(0).OnComplete([overlay] {
		overlay->object->SetActive(false); // a Show in the rest of this frame makes a new one
		overlay->world->Destroy(overlay->object);
	});
}

void WaittingDialog::OnCreate() {
	world->Get<UiSystem>().Rest(KeysDelay);
	TavroUtils::AddMissingComponent<Group>(*object)->alpha = 0;
	Fade(1);
}
Tween& WaittingDialog::Fade(float alpha) {
	fade_.Kill();
	Tween& fade = GetComponent<Group>()->FadeTo(alpha, FadeTime);
	fade_ = fade;
	return fade;
}
