/*
 * Shows gains as badges that add up, and large ones as a shower of icons. Add finds a badge by its
 * name on the top canvas or makes one; a new badge gets its place through Glide, and then SetRes
 * adds the number and restarts the countdown. OnUpdate runs that down in real time, gives up the
 * badge's place and name, and destroys it, for slimes after a flight to their counter.
 */
#include "game/ui/widgets/ResFlyTip.h"

#include <algorithm>

#include "engine/render/Screen.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/Widgets.h"
#include "game/data/GameData.h"
#include "game/flow/widgets/CollectSlimeUI.h"
#include "game/input/UIManager.h"
#include "game/ui/widgets/ResLook.h"
#include "game/ui/widgets/UiHelpers.h"

using namespace GameConstant;

REGISTER_COMPONENT(ResFlyTip)

static constexpr float GlideTime = 0.5f; // s
static constexpr float BadgeHeight = 50; // units from one to the next

// ---- Badges

void ResFlyTip::AddResTip(ResType type, int number) {
	GameType mode = GameData::CurrentGameType();
	if (mode == GameType::CrazyStage || mode == GameType::SurviveStage) return;
	if (World::Current()->ActiveScene() == SCENE_MAINBASE || ResLook::IsUnused(type)) return;
	// The look can be captured by reference although the callback may come late, because
	// ResLook::Of returns entries of a static table.
	Add("UI/Prefabs/ResTip/ResFlyTip", "ResFlyTip" + ToText(type), number, [&look = ResLook::Of(type)](ResFlyTip& badge) {
		Ui::SetIcon(badge.ResIcon, look.Icon());
		badge.Glide(look.badgeFrom, look.badgeTo);
	});
}
void ResFlyTip::AddCollectSlime() {
	Add("UI/Prefabs/ResTip/ResFlyTipSlime", "ResFlyTipSlime", 1, [](ResFlyTip& badge) {
		badge.countsSlimes_ = true;
		badge.Glide(250, 300);
	});
}

/// The badge is looked for once its template is there, so that gains that come meanwhile share it too.
void ResFlyTip::Add(const char* path, std::string name, int number, std::function<void(ResFlyTip&)> init) {
	ResMgr::Load<Template>(path, [=, canvas = Ref(Ui::CanvasTop())](Template* from) {
		// The canvas may have gone while the template was loading, hence the Ref and this check.
		if (!from || !canvas) return;
		SceneObject* there = canvas->Find(name);
		auto* badge = (there ? there : canvas->world->Instantiate(*from, {.parent = canvas}))->GetComponent<ResFlyTip>();
		if (!badge) return;
		badge->object->SetName(name);
		// A badge that is already there keeps its place; only its sum and its time change.
		if (!there) init(*badge);
		badge->SetRes(number);
	});
}
void ResFlyTip::Glide(float fromY, float toY) {
	float place = toY;
	// A new badge has no place_ yet, so it can't collide with itself. If coins stand at -250,
	// screws, which also want -250, step down to -300; their start moves down as well, from -300
	// to -350, so the way keeps its length. Exact comparison works because places are whole
	// numbers.
	auto badges = object->Parent()->GetAllInChildren<ResFlyTip>();
	while (std::ranges::any_of(badges, [&](ResFlyTip* badge) { return badge->place_ == place; })) place -= BadgeHeight;
	place_ = place;
	Rect& rect = Rect::Of(*object);
	rect.SetPosition({0, fromY + place - toY});
	rect.MoveTo({0, place}, GlideTime);
}
void ResFlyTip::SetRes(int add) {
	totalNumber_ += add;
	hideLeftTime_ = hideTime;
	Ui::SetText(resNumber, "+" + std::to_string(totalNumber_));
}
void ResFlyTip::OnUpdate(float) {
	// Only the look is hidden: the countdown below goes on, so a badge can run out unseen behind a
	// panel.
	if (auto* group = GetComponent<Group>()) group->alpha = UIManager::TopOrder() > 0 ? 0 : 1; // it would lie over the panel
	hideLeftTime_ -= world->time.realDelta;
	if (hideLeftTime_ >= 0) return;
	// Switching the component off keeps this end from running again during the flight. Clearing
	// place_ frees the height for others at once.
	SetEnabled(false);
	place_.reset();
	object->SetName("_" + object->Name()); // the next gain begins a new one
	CollectSlimeUI* counter = countsSlimes_ ? CollectSlimeUI::GetSlimeUI() : nullptr;
	if (!counter) return world->Destroy(object);
	world->tweens.Move(object, counter->object->Position(), GlideTime).Real().OnComplete([this] { world->Destroy(object); });
}

// ---- The shower: from the lower middle of the screen out past its upper right corner

void ResFlyTipBig::AddResTip(ResType type, int number) {
	const ResLook& look = ResLook::Of(type);
	SceneObject* canvas = Ui::CanvasTop();
	if (!canvas || !look.showers) return;
	Int2 screen = canvas->world->Get<Screen>().Size();
	IconFlight flight{Vec3(screen.x / 2, screen.y / 4, 0), Vec3(screen.x + 50, screen.y + 50, 0), 400, 1, 2};
	// 49 gives 2 icons, 50 to 1000 give 10, and 1001 gives 20.
	flight.Start(look.FlyingIcon(), canvas, number < 50 ? 2 : number <= 1000 ? 10 : 20);
}
