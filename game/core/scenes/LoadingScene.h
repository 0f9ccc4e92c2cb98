#pragma once
#include "engine/core/World.h"

class Animator;
class Group;
class Image;
class Text;

/// A loading screen, and with it every change of the main scene: the screen comes up, the old scene is cleared away, the
/// next one is loaded and built, the screen goes. The kinds below differ in how they come and go.
class LoadingScene : public Component {
	COMPONENT(LoadingScene, Component)

public:
	/// Ignored while another change is running. The old scene stands still from now on.
	static void GotoScene(const std::string& nextSceneName, const std::string& loadingSceneName);
	/// A change is running: menus and sticks hold still.
	static bool Loading();
	static const std::string& NextScene();

protected:
	void OnCreate() override;
	virtual void Init() {}
	/// Calls back once it covers the screen.
	virtual void Enter(std::function<void()> shown) = 0;
	/// Calls back once it is gone.
	virtual void Exit(std::function<void()> hidden) = 0;
	bool isLoadingDone_ = false;

private:
	Task LoadNextSceneAsync();
};

/// Comes and goes at once; its animation plays by itself.
class LoadingSceneRocket : public LoadingScene {
	COMPONENT(LoadingSceneRocket, LoadingScene)
	void Enter(std::function<void()> shown) override { shown(); }
	void Exit(std::function<void()> hidden) override { hidden(); }
};

/// Fades.
class LoadingSceneRocketFade : public LoadingScene {
	COMPONENT(LoadingSceneRocketFade, LoadingScene)

public:
	Ref<Group> canvasGroup;
	FIELDS(canvasGroup)

private:
	void Init() override;
	void Enter(std::function<void()> shown) override { Fade(1, std::move(shown)); }
	void Exit(std::function<void()> hidden) override { Fade(0, std::move(hidden)); }
	void Fade(float alpha, std::function<void()> done);
};

/// A full picture, the descendant "Image", fades in and out.
class LoadingSceneFade : public LoadingScene {
	COMPONENT(LoadingSceneFade, LoadingScene)
	void Init() override;
	void Enter(std::function<void()> shown) override { Fade(1, std::move(shown)); }
	void Exit(std::function<void()> hidden) override { Fade(0, std::move(hidden)); }
	void Fade(float alpha, std::function<void()> done);
	Ref<Image> image_;
};

/// Slides in and out, with a bar that fills meanwhile.
class LoadingSceneSlime : public LoadingScene {
	COMPONENT(LoadingSceneSlime, LoadingScene)

public:
	Ref<Image> progressImage;
	Ref<Text> progressText;
	AssetPath normalAnimator, invertAnimator; // controllers that take turns
	float needTime = 2; // s that the bar takes
	FIELDS(progressImage, progressText, normalAnimator, invertAnimator, needTime)
	OPERATIONS(OnShowEnd, OnHideEnd)

private:
	void Init() override;
	void Enter(std::function<void()> shown) override;
	void Exit(std::function<void()> hidden) override;
	void OnUpdate(float dt) override;
	void OnShowEnd();
	void OnHideEnd();
	Ref<Animator> animator_;
	std::function<void()> startCallback_, endCallback_;
	double startTime_ = 0;
};

/// The empty scene between two others: what was pooled goes.
class LoadingBlankScene : public Component {
	COMPONENT(LoadingBlankScene, Component)
	void OnStart() override;
};

/// Something that drifts across a loading screen.
class LoadingZombieRandom : public Component {
	COMPONENT(LoadingZombieRandom, Component)
	void OnStart() override;
};
