/*
 * Takes the player from home into the endless run. Stepping into the circle has the stage chosen,
 * then the difficulty pop-up comes in between if it is enabled and present, then the launch plays,
 * and at last ChangeScene leaves for the run. canTrigger_ keeps a second start out: the trigger
 * takes it, and only the pop-up's Open callback gives it back.
 */
#include "game/homebase/PortalStage.h"

#include "engine/anim/Animator.h"
#include "engine/render/Camera.h"
#include "engine/render/MeshShape.h"
#include "engine/sound/Sound.h"
#include "engine/ui/Graphic.h"
#include "game/actors/PlayerContainer.h"
#include "game/actors/QuibPlayer.h"
#include "game/actors/companions/SonSlimeContainer.h"
#include "game/core/GameApplication.h"
#include "game/core/scenes/SceneParts.h"
#include "game/flow/endless/EndlessManager.h"
#include "game/flow/panels/PressurePanels.h"
#include "game/flow/rules/DifficultDataControl.h"
#include "game/flow/stage/MainStageManager.h"
#include "game/homebase/Guides.h"
#include "game/input/JoystickControl.h"
#include "game/ui/widgets/UiHelpers.h"

using namespace GameConstant;

REGISTER_COMPONENT(PortalStage)

static constexpr float BoardingTime = 0.3f; // s
static constexpr Vec3 RocketHatch{0, 2, 0}; // m

void PortalStage::OnCreate() { Ui::SetText(chapterNameTMP, &MainStageManager::GetCurrentStageShowName); }
void PortalStage::OnStart() { NewSkillPanel::CheckShowNewSkillPanel(); }

void PortalStage::ShowMainStageChoosePanel() {
	// Reads and clears the flag in one step, so stepping in again finds it already taken.
	if (!std::exchange(canTrigger_, false)) return;
	if (auto* stick = JoystickControl::Instance()) stick->CancelTouchOnly();
	EndlessManager::Instance()->ChooseStage();
	GoToMainStage();
}

void PortalStage::GoToMainStage() {
	auto* summary = DifficultDataControl::IsEnable() ? SceneInstance<PressurePanelSimple>() : nullptr;
	if (!summary) return GoEndlessStage();
	// The pop-up calls back later, when this object may be gone, so the callbacks hold a Ref and
	// test it instead of capturing this.
	Ref<PortalStage> self = this;
	summary->ShowWithPlay([self] {
		if (self) self->GoEndlessStage();
	});
	summary->Open([self] { // who thinks better of it may come back
		if (self) self->canTrigger_ = true;
	});
}

void PortalStage::GoEndlessStage() {
	// Cleared here too, because GoToMainStage can be called without the trigger, and the pop-up's
	// other callback may have set it.
	canTrigger_ = false;
	animator->Play("rocketlaunch");
	if (impulseSource) impulseSource->Shake();
	GameApplication::Instance()->TapticImpact(VTApplication::TapticImpactType::Heavy);
	Ui::ShowAll({fireGo, smokeGo}, true);
	if (auto* stick = JoystickControl::Instance()) {
		stick->CancelTouch();
		stick->DisableDrag();
	}
	for (MeshShape* part : object->GetAllInChildren<MeshShape>()) part->seeThrough = false; // it is meant to hide him now
	TakeSlimeAboard();
	if (auto* armed = SonSlimeContainer::Instance()) armed->HideWeaponSlime();
	if (auto* arrow = SceneInstance<MainBaseArrowTip>()) arrow->HideTip();
}

void PortalStage::TakeSlimeAboard() {
	auto* party = PlayerContainer::Instance();
	QuibPlayer* slime = party ? party->MasterPlayer.Get() : nullptr;
	// Without a party or a master player the rocket starts all the same, with nobody hopping in.
	if (!slime) return;
	slime->HideScale(true);
	if (slime->swallowAudioSource) slime->swallowAudioSource->Play();
	// Aims 2 m above the rocket's origin: with the rocket at (5, 0, 3) the slime ends at (5, 2, 3)
	// after 0.3 s.
	world->tweens.Move(slime->object, object->Position() + RocketHatch, BoardingTime);
}

void PortalStage::ChangeScene() { LeaveForScene(SCENE_ENDLESS, SCENE_LOADINGROCKET, GameType::EndlessStage); }
