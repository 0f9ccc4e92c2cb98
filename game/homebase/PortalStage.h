#pragma once
#include "engine/core/World.h"

class Animator;
class CameraShake;
class Text;

/// The rocket at home, which starts the endless run. Who has won a run chooses his difficulty first.
class PortalStage : public Component {
	COMPONENT(PortalStage, Component)

public:
	/// The player has stood in its circle. Nothing happens while the difficulty is shown, or after the launch.
	void ShowMainStageChoosePanel();
	void GoToMainStage();
	/// The slime hops in, and the rocket lifts off.
	void GoEndlessStage();
	/// The launch's clip calls it at its end.
	void ChangeScene();
	OPERATIONS(ShowMainStageChoosePanel, GoToMainStage, ChangeScene)

private:
	Needed<Animator> animator;
	Ref<SceneObject> fireGo, smokeGo;
	Ref<CameraShake> impulseSource;
	Ref<Text> chapterNameTMP;
	FIELDS(animator, fireGo, smokeGo, impulseSource, chapterNameTMP)

	void OnCreate() override;
	void OnStart() override;
	void TakeSlimeAboard();

	bool canTrigger_ = true;
};
