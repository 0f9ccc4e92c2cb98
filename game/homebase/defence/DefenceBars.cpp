/*
 * Moves, fades and fills the boards that float over bodies at the front.
 */
#include "game/homebase/defence/DefenceBars.h"

#include "engine/render/Camera.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/Graphic.h"
#include "game/core/util/Numbers.h"
#include "game/data/tables/StringTemplate.h"
#include "game/ui/widgets/UiHelpers.h"

REGISTER_COMPONENT(FloatingBoard)
REGISTER_COMPONENT(HudUIAmmo)
REGISTER_COMPONENT(HudUIMainEnemy)

static constexpr float BoardFadeTime = 0.5f, TrailingTime = 1; // s

// Runs late, so that the board takes the place its body has reached in this frame.
void FloatingBoard::OnLateUpdate(float) {
	if (followTrans && hpCanvasGroup->IsActive())
		object->SetPose({followTrans->Position() + Up * height_, world->Get<Cameras>().Now().pose.rotation});
}

void FloatingBoard::Show() {
	// A fade left running would end in Hide(false) and switch off the board just shown.
	fade_.Kill();
	hpCanvasGroup->alpha = 1;
	hpCanvasGroup->SetShown(true);
}

void FloatingBoard::Hide(bool withAni) {
	if (!withAni) return hpCanvasGroup->SetShown(false);
	// A second call lets the running fade go on rather than start again.
	if (!fade_.IsRunning()) fade_ = hpCanvasGroup->FadeTo(0, BoardFadeTime).OnComplete([this] { Hide(false); });
}

void HudUIAmmo::UpdateAmmo(int now, int max) { mAmmoNumberText->SetText(std::to_string(now) + "/" + std::to_string(max)); }

void HudUIMainEnemy::InitLevel(int level) {
	Ui::SetText(mLevelNumberText, [level] { return FillText(StringTemplate::TextOf("@talent:txlevel"), {level}); });
}

void HudUIMainEnemy::InitHp(int hp, int maxHp) {
	trailing_.Kill();
	mHpFillImage->fill = mHpSubFillImage->fill = float(hp) / float(maxHp);
}

void HudUIMainEnemy::UpdateHealth(int hp, int maxHp) {
	mHpFillImage->fill = float(hp) / float(maxHp);
	// After a hit from 100 to 60 of 100 the front bar is at 0.6 at once. Another hit within the
	// second sends the pale bar on from where it has got to.
	trailing_.Kill();
	trailing_ = mHpSubFillImage->FillTo(mHpFillImage->fill, TrailingTime);
}
