#include "game/actors/QuibPlayer.h"

#include <algorithm>

#include "engine/anim/Animator.h"
#include "engine/anim/Feedback.h"
#include "engine/physics/Body.h"
#include "engine/render/Camera.h"
#include "engine/sound/Sound.h"
#include "game/actors/PlayerContainer.h"
#include "game/actors/PlayerPropManager.h"
#include "game/actors/PropHolder.h"
#include "game/actors/RoleTypeSO.h"
#include "game/actors/SwallowTip.h"
#include "game/core/GameManager.h"
#include "game/core/ResMgr.h"
#include "game/core/TavroUtils.h"
#include "game/data/GameData.h"
#include "game/enemies/EnemyBase.h"
#include "game/enemies/EnemyContainer.h"
#include "game/flow/DifficultDataControl.h"
#include "game/input/JoystickControl.h"
#include "game/run/PlayerGameState.h"
#include "game/skills/ReleaseSkillControl.h"
#include "game/skills/UpgradeSkill.h"
#include "game/ui/ControlPanel.h"
#include "game/ui/FlyTipPanel.h"
#include "game/ui/HudUI.h"

using namespace GameConstant;

REGISTER_COMPONENT(QuibPlayer)

/// In wave survival nobody is swallowed once the wave is won.
static bool IsWaveOver() {
	auto* room = EnemyContainer::Instance();
	return GameData::CurrentGameType() == GameType::Potato && room && (room->IsPrepareClear || room->IsClear);
}
static void PlayAt(World* world, const char* path) {
	if (SceneObject* o = world->FindObject(path))
		if (auto* feedback = o->GetComponent<Feedback>()) feedback->Play();
}
static void PlaceEffect(const char* path, Vec3 at) {
	ResMgr::InstantiatePrefab(path, nullptr, [at](SceneObject* effect) {
		if (effect) effect->SetPosition(at);
	});
}

void QuibPlayer::OnCreate() {
	PlayerBase::OnCreate();
	IsControl = true;
	if (playerContainer_) playerContainer_->MasterPlayer = this;
	if (joystick_) joystick_->OnTouchUp.Add(this, &QuibPlayer::OnTouchUp);
	if (world->ActiveScene() == SCENE_ENDLESS)
		canPosseseByDifficult = !DifficultDataControl::HaveDifficult(DifficultType::NoPossess);
	if (swallowTip) swallowTip->ShowTip(AttachRange);
}

void QuibPlayer::OnDisable() {
	PlayerBase::OnDisable();
	// The slime hears the finger leave the stick as long as it lives; it acts on it only while it is steered.
	if (joystick_) joystick_->OnTouchUp.Add(this, &QuibPlayer::OnTouchUp);
}

void QuibPlayer::OnUpdate(float dt) {
	PlayerBase::OnUpdate(dt);
	if (IsWeak) UpdateWeak(dt);
	if (GameManager::IsGamePause() || !GameManager::IsPlaying()) return;
	SearchTarget();
	if (IsFightingScene && TargetTrans && CanFireByReleaseConfig()) {
		Vec3 way = Normalized(Flat(TargetTrans->Position() - object->Position()));
		if (way != Vec3(0)) TargetRotate = LookRotation(way);
	}
	if (IsControl && !IsWeak && !IsReturning && !isDead && canPosseseByDifficult && EnemyContainer::Instance() &&
	    GameData::CurrentGameType() != GameType::CrazyStage)
		SwallowCheck();
	if (mAnimator && GameData::CurrentGameType() != GameType::None)
		mAnimator->SetBool(AniHashHaveTarget, HaveTarget || (joystick_ && joystick_->IsAttackPress) || IsAttacking);
}

// ---- Swallowing

void QuibPlayer::SwallowCheck() {
	lastSwallowTargets_ = currentSwallowTargets_;
	currentSwallowTargets_.clear();
	auto* room = EnemyContainer::Instance();
	if (IsWaveOver())
		lastSwallowTargets_.clear();
	else if (room)
		for (EnemyBase* e : room->GetAllCanControlEnemy(object, AttachRange)) currentSwallowTargets_.push_back(e);
	CheckSwallowTip();
	if (swallowTip) swallowTip->ShowLine(currentSwallowTargets_);
	ClearLastFrameTarget();
}

void QuibPlayer::CheckSwallowTip() {
	EnemyBase* last = lastSwallowTargets_.empty() ? nullptr : lastSwallowTargets_.front().Get();
	EnemyBase* now = currentSwallowTargets_.empty() ? nullptr : currentSwallowTargets_.front().Get();
	if (last == now) return;
	if (last && last->hudUI) last->hudUI->HideControlTip();
	if (now && now->hudUI) now->hudUI->ShowControlTip();
}

void QuibPlayer::OnTouchUp() {
	if (!IsControl || !canPosseseByDifficult || currentSwallowTargets_.empty()) return;
	EnemyBase* first = currentSwallowTargets_.front();
	currentSwallowTargets_.clear();
	if (!first || (!first->object->IsActive() && !first->IsAdEnemy)) return;
	mCurrentSwallowTarget = first;
	Swallow();
	if (hudUI) hudUI->Hide();
}

void QuibPlayer::Swallow() {
	EnemyBase* target = mCurrentSwallowTarget;
	if (!target || !IsControl || isDead || IsWaveOver()) return;
	if (!target->PrepareControl(this)) return; // the player could not steer that body
	tempAttachTime_ = AttachRatio = 0;
	IsMoving = IsControl = false;
	if (mMoveRb) mMoveRb->SetKinematic(true);
	if (mAnimator) {
		mAnimator->SetBool(AniHashMoving, false);
		mAnimator->SetInt("ChangeType", int(target->roleType));
		mAnimator->SetTrigger("Swallow");
		mAnimator->SetTrigger("Change");
	}
	if (swallowTip) swallowTip->object->SetActive(false);
	if (swallowAudioSource) swallowAudioSource->Play();
	if (moveAudioSource) moveAudioSource->Stop();
	world->Run(SwallowRun(this, target));
}

Task QuibPlayer::SwallowRun(Ref<QuibPlayer> self, Ref<EnemyBase> target) {
	World* world = self->world;
	world->tweens.Rotate(self->object, target->object->Rotation(), 0.3f);
	world->tweens.Jump(self->object, target->object->Position(), 3, 1, 0.3f).Ease(Ease::OutBounce);
	co_await Seconds(0.45);
	if (!self) co_return;
	world->Get<Cameras>().Push(-Up);
	co_await Seconds(0.05);
	if (!self) co_return;
	self->ControlShakeAttack(false);
	co_await Seconds(0.2);
	if (!self) co_return;
	self->SwallowFinish(target);
	if (self->hudUI) self->hudUI->Hide();
	self->currentSwallowTargets_.clear();
}

void QuibPlayer::SwallowFinish(EnemyBase* target) {
	if (!target) {
		LogWarning("Swallow TargetEnemy is null");
		return ReturnControl(false, false);
	}
	if (isDead) {
		if (SceneObject* body = target->instancePlayerGo) world->Destroy(body);
		return target->CancelControl();
	}
	if (PlayerGameState::Instance()->HaveEffect(ItemEffectType::EffectTransformer)) {
		if (auto* room = EnemyContainer::Instance()) room->RemoveEnemy(target);
		target->DestroyOnly();
		ChangeToSlaveDirect(ToText(RoleTypeSO::Instance()->GetRandomUnlockPossessRoleType()));
	} else {
		target->Control();
	}
	object->SetActive(false);
}

void QuibPlayer::ChangeToSlaveDirect(const std::string& role) {
	IsControl = false;
	if (hudUI) hudUI->UpdateHealth(false);
	std::string path = "Prefabs/AllItem/Player/Player_" + role;
	if (!world->assets.Exists(path)) {
		LogError("请检查玩家预制资源:" + path);
		return ReturnControl(false, false); // without a body the player goes on as the slime
	}
	ResMgr::InstantiatePrefab(path, playerContainer_->object, [self = Ref(this)](SceneObject* body) {
		if (!self) return;
		if (!body) return self->ReturnControl(false, false);
		body->SetPose({self->object->Position(), NoRotation});
		body->SetActive(true);
		self->object->SetActive(false);
		GameManager::Instance()->ChangeGameState(GameState::Playing);
		if (auto* player = body->GetInChildren<PlayerBase>(true)) player->StartControl(nullptr);
	});
}

// ---- Coming back

void QuibPlayer::ReturnControl(bool isDeadReturn, bool needJump) {
	if (isDeadReturn) CurrentHp = 0;
	IsReturning = true;
	object->SetActive(true);
	object->SetPosition(Flat(object->Position()));
	if (hudUI) hudUI->UpdateHealth(false);
	ShowScale(false);
	auto landed = [this, isDeadReturn] {
		if (isDeadReturn)
			Dead();
		else
			ControlShakeAttack(false);
		IsReturning = false;
	};
	if (needJump) {
		auto raise = [this](float y) {
			Vec3 p = object->LocalPosition();
			object->SetLocalPosition({p.x, y, p.z});
		};
		Tweens& t = world->tweens;
		t.Sequence(object)
		    .Append(t.To(object, 0, 5, 0.2f, raise))
		    .Append(t.To(object, 5, 0, 0.2f, raise).Ease(Ease::InQuad))
		    .OnComplete(landed);
	} else {
		landed();
	}
	if (isDeadReturn) {
		ReleaseSkillControl::CreateReleaseSkill(roleType, hudUI);
		return;
	}
	if (swallowAudioSource) swallowAudioSource->Play();
	ReturnControlEnd();
}

void QuibPlayer::ReturnControlEnd() {
	mCurrentSwallowTarget = nullptr;
	tempAttachTime_ = 0;
	IsControl = true;
	IsReturning = false;
	IsMoving = joystick_ && joystick_->IsDrag();
	if (mMoveRb) {
		mMoveRb->SetKinematic(false);
		mMoveRb->SetVelocity(Vec3(0));
	}
	if (hudUI) hudUI->Show();
	if (mAnimator) mAnimator->SetBool(AniHashMoving, IsMoving);
	if (swallowTip) {
		swallowTip->object->SetActive(true);
		swallowTip->ShowTip(AttachRange);
	}
	PlayerGameState::Instance()->TriggerCondition(ConditionType::OnLeave, 0);
	ReleaseSkillControl::CreateReleaseSkill(roleType, hudUI);
}

// ---- Death and revival

void QuibPlayer::Dead() {
	if (isDead) return;
	if (IsLearning) {
		RestoreFullHp();
		FlyTipPanel::ShowFlyTip("Go!Control The Enemy");
		return;
	}
	isDead = true;
	UpgradeSkills::InsuranceDead();
	if (auto* room = EnemyContainer::Instance()) {
		if (room->deadRoleType == -1)
			room->deadRoleType = int(RoleType::Goobin);
		else
			object->SetActive(false); // the body died, and the slime with it
	}
	IsControl = false;
	if (mAnimator) mAnimator->SetBool("Die", true);
	if (mMoveRb) mMoveRb->SetKinematic(true);
	if (swallowTip) swallowTip->HideTip();
	PlaceEffect("Effect/Prefabs/SlimeDeadBlood", object->Position());
	PlayAt(world, "Common/Global Volume/DeadFeedback");
	if (PlayerGameState::Instance()->CanReborn())
		world->Run(RebornLater(this));
	else
		GameManager::Instance()->ChangeGameState(GameState::Fail);
}

Task QuibPlayer::RebornLater(Ref<QuibPlayer> self) {
	World* world = self->world;
	TavroUtils::TimeScale(0.2f);
	for (double left = 2; left > 0; left -= GameManager::IsGamePause() ? 0 : world->time.realDelta) { // a pause holds the moment
		co_await NextFrame();
		if (!self) break;
	}
	TavroUtils::ResetTimeScale();
	if (self) self->Reborn("");
}

void QuibPlayer::Reborn(const std::string& enemyRoleType) {
	if (auto* room = EnemyContainer::Instance()) room->deadRoleType = -1;
	RebornAndSwallow(enemyRoleType);
	PlaceEffect("Effect/Prefabs/Effect_Reborn", object->Position());
	PlayerGameState::Instance()->Reborn();
	PlayAt(world, "Common/Global Volume/RebornFeedback");
}

void QuibPlayer::RebornAndSwallow(const std::string& enemyRoleType) {
	isDead = false;
	object->SetActive(true);
	IsReborning = true;
	currentRebornImmuneTime_ = 0;
	IsControl = true;
	RestoreHp(0.5f, true);
	world->tweens.Kill(object);
	tempAttachTime_ = AttachRatio = 0;
	if (mMoveRb) mMoveRb->SetKinematic(false);
	if (mAnimator) {
		mAnimator->SetBool("Die", false);
		mAnimator->SetBool(AniHashMoving, false);
	}
	currentSwallowTargets_.clear();
	if (auto* panel = ControlPanel::Instance()) panel->UpdateHealth(this, true);
	ControlShakeAttack(true);
	bool intoBody = !enemyRoleType.empty();
	if (swallowTip) swallowTip->object->SetActive(!intoBody);
	if (hudUI) intoBody ? hudUI->Hide() : hudUI->Show();
	if (intoBody) {
		if (mMoveRb) mMoveRb->SetKinematic(true);
		ChangeToSlaveDirect(enemyRoleType);
	}
	PlaceEffect("Effect/Prefabs/LEVEL_UP_ONCE", object->Position());
}

void QuibPlayer::Weak() {
	if (IsWeak) return;
	leftWeakTime_ = weakTime;
	IsWeak = true;
	if (mAnimator) mAnimator->SetBool("Weak", true);
	if (swallowTip) swallowTip->object->SetActive(false);
}
void QuibPlayer::UpdateWeak(float dt) {
	leftWeakTime_ -= dt;
	tempRecoverHp_ += dt * (float(MaxHp) * 0.5f / weakTime);
	if (tempRecoverHp_ > 1) {
		CurrentHp = std::min(MaxHp, CurrentHp + 1);
		tempRecoverHp_ -= 1;
		if (hudUI) hudUI->UpdateHealth(false);
	}
	if (leftWeakTime_ > 0) return;
	if (mAnimator) mAnimator->SetBool("Weak", false);
	if (swallowTip) swallowTip->object->SetActive(true);
	IsWeak = false;
}

// ---- Attributes and looks

void QuibPlayer::ReadAttachProps() {
	AttachRange = propHolder->GetPropValueF(PropType::AttachRange, level, 5);
	AttachTime = propHolder->GetPropValueF(PropType::AttachTime, level, 1);
	DamageBonus = PlayerPropManager::Instance()->GetCurrentProp(PropType::DamageBonus);
}
void QuibPlayer::InitProperty() {
	PlayerBase::InitProperty();
	ReadAttachProps();
}
void QuibPlayer::UpdateProperty() {
	PlayerBase::UpdateProperty();
	ReadAttachProps();
	if (hudUI) hudUI->UpdateHealth(false);
	if (playerContainer_->SlavePlayer) playerContainer_->SlavePlayer->UpdateProperty();
	if (swallowTip) swallowTip->ShowTip(AttachRange);
}
void QuibPlayer::StatUpdate() {
	PlayerBase::StatUpdate();
	AttachRange = propHolder->GetPropValueF(PropType::AttachRange, level, 5);
	if (PlayerGameState::Instance()->HaveSlimeSkill()) AttachRange *= attachRangeScale;
}
bool QuibPlayer::CanFire() {
	return HaveTarget && TargetTrans && CanFireByReleaseConfig() &&
	    EnemyContainer::AttackRangeCheck(object->Position(), TargetTrans->Position(), AttackRange);
}

void QuibPlayer::StartMoving() {
	PlayerBase::StartMoving();
	if (mAnimator) mAnimator->SetBool(AniHashMoving, IsControl);
	if (moveAudioSource && IsControl) moveAudioSource->Play();
}
void QuibPlayer::EndMoving() {
	PlayerBase::EndMoving();
	if (mAnimator) mAnimator->SetBool(AniHashMoving, false);
	if (moveAudioSource) moveAudioSource->Stop();
}
void QuibPlayer::HideScale(bool withAni) {
	PlayerBase::HideScale(withAni);
	if (swallowTip) swallowTip->HideTip();
}
void QuibPlayer::ShowScale(bool withAni) {
	PlayerBase::ShowScale(withAni);
	if (swallowTip && IsFightingScene) swallowTip->ShowTip(AttachRange);
}
void QuibPlayer::OnLevelPartClear() {
	ClearLastFrameTarget();
	SwallowCheck();
	if (!swallowTip) return;
	swallowTip->HideTip();
	swallowTip->HideLine();
}
