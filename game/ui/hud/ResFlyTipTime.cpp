/*
 * Floats a text of gained seconds up beside the player, then sends it to the quit button. Show
 * spawns it, Play builds one tween sequence, and StandBesidePlayer places it anew while the first
 * tween runs.
 */
#include "game/ui/hud/ResFlyTipTime.h"

#include "engine/render/Camera.h"
#include "engine/ui/Widgets.h"
#include "game/ui/hud/ControlPanel.h"
#include "game/ui/widgets/UiHelpers.h"

REGISTER_COMPONENT(ResFlyTipTime)

void ResFlyTipTime::Show(int seconds) {
	if (ControlPanel* panel = ControlPanel::Instance())
		Ui::Spawn<ResFlyTipTime>("UI/Prefabs/ResTip/ResFlyTipTime", panel->object, [seconds](auto& tip) { tip.Play(seconds); });
}
void ResFlyTipTime::Play(int seconds) {
	Ui::SetText(timeText, std::to_string(seconds) + "s");
	world->Destroy(object, 1);
	SceneObject* center = object->Find("center");
	Button* wayOut = ControlPanel::Instance()->mQuitButton;
	if (!center || !wayOut) return;
	Rect::Of(*center).SetPosition({0, 100});
	// Read before StandBesidePlayer overwrites the position: it keeps the offset that the tip has
	// when spawned.
	fromPlayer_ = Rect::Of(*object).Position();
	StandBesidePlayer();
	Vec3 goal = wayOut->object->Position() - Vec3(35, 35, 0) * object->WorldScale();
	Tweens& tweens = world->tweens;
	// The two moves fill 0 to 1 s; the shrinking starts at 0.8 s and ends at 1 s, just when the
	// object is due to be destroyed.
	tweens.Sequence(this)
	    .Append(tweens.LocalMove(center, {0, 200, 0}, 0.5f).OnUpdate([this] { StandBesidePlayer(); }))
	    .Append(tweens.Move(center, goal, 0.5f))
	    .Insert(0, tweens.Scale(center, 1.5f, 0.5f))
	    .Insert(0.8f, tweens.Scale(center, 0.f, 0.2f));
}

void ResFlyTipTime::StandBesidePlayer() {
	Rect& rect = Rect::Of(*object);
	Vec2 player;
	if (auto box = world->Get<Cameras>().SubjectBox(); box && rect.ParentRect()->ScreenToLocal(box->Middle(), player))
		rect.SetPosition(player + fromPlayer_);
}
