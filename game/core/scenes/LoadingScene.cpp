/*
 * Carries out one change of the main scene at a time. GotoScene notes the target in Change, which
 * belongs to the world and so outlasts the scenes, and loads the loading screen. That screen keeps
 * itself alive, calls Init and Enter, and once it is shown runs LoadNextSceneAsync: blank scene,
 * target, then Exit. Only the callback of Exit ends the change, so a kind of screen that doesn't
 * call back from Enter or Exit blocks every later change.
 */
#include "game/core/scenes/LoadingScene.h"

#include <algorithm>

#include "engine/anim/Animator.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/Graphic.h"
#include "engine/ui/Layout.h"
#include "engine/ui/UiSystem.h"
#include "game/core/GameManager.h"
#include "game/core/PoolManager.h"
#include "game/core/util/Numbers.h"
#include "game/data/GameData.h"

REGISTER_COMPONENT(LoadingScene)
REGISTER_COMPONENT(LoadingSceneRocket)
REGISTER_COMPONENT(LoadingSceneRocketFade)
REGISTER_COMPONENT(LoadingSceneFade)
REGISTER_COMPONENT(LoadingSceneSlime)
REGISTER_COMPONENT(LoadingBlankScene)
REGISTER_COMPONENT(LoadingZombieRandom)

namespace {
struct Change {
	bool loading = false;
	std::string next;
	bool inverted = false; // the next slime screen comes from the other side
};
Change& TheChange() { return World::Current()->Get<Change>(); }
constexpr float FadeTime = 0.3f; // s
} // namespace

bool LoadingScene::Loading() { return TheChange().loading; }
const std::string& LoadingScene::NextScene() { return TheChange().next; }

void LoadingScene::GotoScene(const std::string& nextSceneName, const std::string& loadingSceneName) {
	Change& change = TheChange();
	if (change.loading) return;
	change.loading = true;
	change.next = nextSceneName;
	GameManager::Instance()->BeginLeaving();
	World::Current()->Get<UiSystem>().Rest(); // the screen doesn't cover all buttons at once
	World::Current()->LoadScene(loadingSceneName, true, [](bool) {
		World& world = *World::Current();
		// When the scene brought no LoadingScene, a bare LoadingSceneRocket takes its place. Its
		// Enter calls back at once, so the change goes on without a picture.
		if (world.Find<LoadingScene>()) return;
		LogWarning("the way to '" + NextScene() + "' has no loading screen"); // it must not hang on that
		world.Create("LoadingScreen")->AddComponent<LoadingSceneRocket>();
	});
}

void LoadingScene::OnCreate() {
	// Loading the next scene alone would otherwise take away this object, and with it the task
	// that does the loading.
	world->KeepAcrossScenes(object);
	// Init comes before Enter because it sets the state that Enter starts from, such as the alpha
	// of 0 for a fade.
	Init();
	Enter([this] { Run(LoadNextSceneAsync()); });
}

/// Loads a scene alone; false when there is no such scene.
static Task LoadAlone(std::string name, bool* whole) {
	// Empty until the answer comes, then true or false. It is shared with the callback, which may
	// outlive this task.
	auto answer = std::make_shared<std::optional<bool>>();
	World::Current()->LoadScene(std::move(name), false, [answer](bool there) { *answer = there; });
	while (!*answer) co_await NextFrame();
	*whole = **answer;
}

Task LoadingScene::LoadNextSceneAsync() {
	bool whole = false;
	co_await LoadAlone(GameConstant::NameOfScene("scenes/LoadingBlankScene"), &whole);
	GameManager::Instance()->EndLeaving();
	co_await LoadAlone(NextScene(), &whole);
	// Looks at the target alone: its answer has replaced that of the blank scene, which may be
	// missing without harm.
	if (!whole) { // rather the title than a screen that never goes
		GameData::SetCurrentGameType(GameConstant::GameType::None);
		co_await LoadAlone(GameConstant::SCENE_Title, &whole);
	}
	co_await EndOfFrame();
	while (GameManager::IsStageLoading()) co_await NextFrame();
	isLoadingDone_ = true;
	Exit([this] {
		// Cleared only when the screen is gone, so Loading() stays true, and GotoScene refuses,
		// while it fades or slides out.
		TheChange().loading = false;
		world->Destroy(object->Root());
	});
}

void LoadingSceneRocketFade::Init() {
	if (canvasGroup) canvasGroup->alpha = 0;
}
void LoadingSceneRocketFade::Fade(float alpha, std::function<void()> done) {
	// With nothing to fade it still has to call back, or the change would stop here.
	if (!canvasGroup) return done();
	world->tweens.To(canvasGroup, canvasGroup->alpha, alpha, FadeTime, [group = canvasGroup](float a) { group->alpha = a; })
	    .Ease(Ease::Linear)
	    .Real()
	    .OnComplete(std::move(done));
}

void LoadingSceneFade::Init() {
	if (SceneObject* picture = object->FindDeep("Image")) image_ = picture->GetComponent<Image>();
	if (image_) image_->color = Color{1, 1, 1, 0};
}
void LoadingSceneFade::Fade(float alpha, std::function<void()> done) {
	if (!image_) return done();
	image_->FadeTo(alpha, FadeTime).Ease(Ease::Linear).OnComplete(std::move(done));
}

// ---- The slime's screen

void LoadingSceneSlime::Init() {
	animator_ = GetComponent<Animator>();
	// Each slime screen takes the current side and leaves the other for the next: the first gets
	// normalAnimator, the second invertAnimator.
	bool inverted = std::exchange(TheChange().inverted, !TheChange().inverted);
	if (animator_ && !normalAnimator.empty() && !invertAnimator.empty())
		animator_->SetController(inverted ? invertAnimator : normalAnimator);
}
void LoadingSceneSlime::Enter(std::function<void()> shown) {
	startCallback_ = std::move(shown);
	startTime_ = world->time.realNow;
	// With an animator the loading waits until OnShowEnd is called as an operation; without one
	// there is no movement to wait for.
	if (!animator_) OnShowEnd();
}
void LoadingSceneSlime::Exit(std::function<void()> hidden) {
	endCallback_ = std::move(hidden);
	if (animator_)
		animator_->SetTrigger("Hide");
	else
		OnHideEnd();
}
void LoadingSceneSlime::OnShowEnd() {
	// The callback is taken out before it runs, so a second OnShowEnd does nothing and the loading
	// can't start twice.
	if (auto call = std::exchange(startCallback_, nullptr)) call();
}
void LoadingSceneSlime::OnHideEnd() {
	if (auto call = std::exchange(endCallback_, nullptr)) call();
}
void LoadingSceneSlime::OnUpdate(float) {
	// The bar follows real time, not the progress of loading. With needTime 2 it shows 0.5 after 1
	// s, and after 5 s it stands at 0.99 until isLoadingDone_ lets it reach 1.
	float part = std::min(isLoadingDone_ ? 1 : 0.99f, float(world->time.realNow - startTime_) / needTime);
	if (progressImage) progressImage->SetFill(part);
	if (progressText) progressText->SetText(NumberText(part, "P0"));
}

void LoadingBlankScene::OnStart() {
	LogTrace("Loading Blank Scene: release resources.");
	PoolManager::ClearPool();
}

void LoadingZombieRandom::OnStart() {
	auto* rect = GetComponent<Rect>();
	if (!rect) return;
	Vec2 to{float(world->random.Inclusive(-1500, -1000)), rect->Position().y};
	rect->MoveTo(to, world->random.Range(3, 8)).Ease(Ease::Linear).Loops(-1);
}
