/*
 * Runs the slime between bodies: it finds enemies in reach, swallows the first when the thumb
 * lifts, waits inactive while the player steers that body, then comes back, dies or revives.
 * OnUpdate refreshes the targets, OnTouchUp picks one, SwallowRun plays the jump and SwallowFinish
 * hands over to the body, or back through ReturnControl. LetGo and BeFree switch the steering off
 * and on around such steps. The coroutines and loading callbacks hold Refs, as the slime may be
 * gone when they resume.
 */
#include "game/actors/QuibPlayer.h"

#include <algorithm>

#include "engine/anim/Animator.h"
#include "engine/anim/Feedback.h"
#include "engine/physics/Body.h"
#include "engine/physics/Physics.h"
#include "engine/render/Camera.h"
#include "engine/sound/Sound.h"
#include "game/actors/LastMoment.h"
#include "game/actors/PlayerContainer.h"
#include "game/actors/PropHolder.h"
#include "game/actors/SwallowTip.h"
#include "game/actors/rules/PlayerPropManager.h"
#include "game/actors/rules/RoleTypeSO.h"
#include "game/core/EventManager.h"
#include "game/core/GameManager.h"
#include "game/core/ResMgr.h"
#include "game/core/util/TavroUtils.h"
#include "game/data/GameData.h"
#include "game/data/tables/StringTemplate.h"
#include "game/effects/PlaceEffect.h"
#include "game/enemies/EnemyBase.h"
#include "game/enemies/EnemyContainer.h"
#include "game/flow/rules/DifficultDataControl.h"
#include "game/input/JoystickControl.h"
#include "game/run/rules/CrazyStageSO.h"
#include "game/run/rules/PlayerGameState.h"
#include "game/skills/release/ReleaseSkillControl.h"
#include "game/skills/upgrades/GoldSkills.h"
#include "game/ui/hud/HudUI.h"
#include "game/ui/widgets/FlyTipPanel.h"

using namespace GameConstant;

REGISTER_COMPONENT(QuibPlayer)

namespace {
constexpr float LeapHeight = 5, LeapHalfTime = 0.2f; // m, s: out of a body
constexpr float WallGap = 0.5f; // m that a leap keeps from walls
constexpr float AdviceAfter = 1.5f, AdvicePause = 15; // s
constexpr float BodyPatience = 2; // s that a swallow waits for a body that is still loading
constexpr float DeathTimeScale = 0.2f, DeathTime = 2; // real s until a revival
constexpr float LostTimeScale = 0.3f, LostSlowTime = 1.1f; // the same before a result

/// In wave survival nobody is swallowed once the wave is won.
bool IsWaveOver() {
	auto* room = EnemyContainer::Instance();
	return GameData::CurrentGameType() == GameType::Potato && room && room->IsWon();
}
void PlayFeedback(World* world, const char* path) {
	if (SceneObject* o = world->FindObject(path))
		if (auto* feedback = o->GetComponent<Feedback>()) feedback->Play();
}
bool CanBeSteered(const SceneObject* body) { return body && body->GetInChildren<PlayerBase>(true); }

/// The enemy is gone and counts as killed; nobody gets its body.
void Digest(EnemyBase& enemy) {
	if (enemy.instancePlayerGo) enemy.world->Destroy(enemy.instancePlayerGo);
	if (auto* room = EnemyContainer::Instance()) room->RemoveEnemy(&enemy);
	enemy.DestroyOnly();
}
} // namespace

void QuibPlayer::OnCreate() {
	PlayerBase::OnCreate();
	IsControl = true;
	if (playerContainer_) playerContainer_->MasterPlayer = this;
	if (world->ActiveScene() == SCENE_ENDLESS)
		canPosseseByDifficult = !DifficultDataControl::GetDifficultLevel(DifficultType::NoPossess); // the run begins after him
	EventManager::StartListening(EVENT_PROP_LEVEL_UP, this, [this] {
		// This also reaches the body being steered, through the override below.
		UpdateProperty();
		TheRun().IsStatDirty = true; // hit points, weapons and its ring follow
	});
	ShowReach();
}

void QuibPlayer::OnEnable() {
	if (joystick_) joystick_->OnTouchUp.Add(this, &QuibPlayer::OnTouchUp);
	PlayerBase::OnEnable();
}

void QuibPlayer::OnUpdate(float dt) {
	PlayerBase::OnUpdate(dt);
	ShowMoving();
	if (IsWeak) UpdateWeak(dt);
	if (rebornShieldGo) rebornShieldGo->SetActive(IsReborning);
	if (!GameManager::IsRunning()) return;
	SearchTarget();
	if (IsFightingScene && TargetTrans && CanFireByReleaseConfig()) {
		Vec3 way = Normalized(Flat(TargetTrans->Position() - object->Position()));
		// A target straight above or below gives no direction, and the last TargetRotate stays.
		if (way != Vec3(0)) TargetRotate = LookRotation(way);
	}
	if (IsControl && !IsWeak && !IsReturning && !isDead && MaySwallow() && EnemyContainer::Instance()) SwallowCheckNew();
	AdviseWhoWaits(dt);
	if (mAnimator && GameData::CurrentGameType() != GameType::None)
		mAnimator->SetBool(AniHashHaveTarget, HaveTarget || (joystick_ && joystick_->IsAttackPress) || IsAttacking);
}

// ---- Swallowing

void QuibPlayer::SwallowCheckNew() {
	if (IsWaveOver()) return ForgetSwallowTargets();
	FindSwallowTargets(AttachRange);
	CheckSwallowTip();
}
void QuibPlayer::ForgetSwallowTargets() {
	currentSwallowTargets_.clear();
	CheckSwallowTip();
}

// Moves the hint from the last marked enemy to the first in the list. An empty list runs through
// the same steps, which is how ForgetSwallowTargets takes the hint down.
void QuibPlayer::CheckSwallowTip() {
	EnemyBase* first = currentSwallowTargets_.empty() ? nullptr : currentSwallowTargets_.front().Get();
	if (marked_ && marked_ != first && marked_->hudUI) marked_->hudUI->HideControlTip();
	marked_ = first;
	if (first && first->hudUI) first->hudUI->ShowControlTip(); // each time: a bar that appears takes the hint down
	if (swallowTip) swallowTip->ShowLine(currentSwallowTargets_);
}

bool QuibPlayer::MaySwallow() const { return canPosseseByDifficult && GameData::CurrentGameType() != GameType::CrazyStage; }

/// Who stands beside a marked enemy and touches nothing can't let go either.
void QuibPlayer::AdviseWhoWaits(float dt) {
	// The wait must be unbroken: a drag, lost control or no marked enemy sets it back to 0.
	waitsFor_ = marked_ && IsControl && joystick_ && !joystick_->IsDrag() ? waitsFor_ + dt : 0;
	if (waitsFor_ < AdviceAfter || !TavroUtils::CanClick("SwallowAdvice", AdvicePause)) return;
	FlyTipPanel::ShowFlyTip(StringTemplate::TextOf("Swallow:Advice"));
}

void QuibPlayer::OnTouchUp() {
	if (!joystick_->IsDrag()) return; // a door, an advert or a call ended the touch, and not the player
	if (!IsControl || !MaySwallow() || currentSwallowTargets_.empty()) return;
	if (GameManager::IsGamePause()) return; // the thumb went to a menu
	// Fetched before ForgetSwallowTargets empties the list.
	EnemyBase* first = currentSwallowTargets_.front();
	ForgetSwallowTargets();
	// An enemy with IsAdEnemy set may be swallowed even while it is not IsActive.
	if (!first || (!first->IsActive && !first->IsAdEnemy)) return;
	mCurrentSwallowTarget = first;
	Swallow();
}

/// The player steers the slime from now on.
void QuibPlayer::BeFree() {
	IsControl = true;
	mCurrentSwallowTarget = nullptr;
	if (mMoveRb) {
		mMoveRb->SetKinematic(false);
		mMoveRb->SetVelocity(Vec3(0));
	}
	TakeUpStick();
	if (hudUI) hudUI->Show();
	if (swallowTip) swallowTip->object->SetActive(true);
	ShowReach();
}

/// The player steers it no longer: it swallows, lies dead, or waits for a body.
void QuibPlayer::LetGo() {
	// Must fall before EndMoving, whose ShowMoving reads it to end the walking animation and
	// sound.
	IsControl = false;
	EndMoving();
	ClearHitBack();
	ForgetSwallowTargets();
	if (mMoveRb) mMoveRb->SetKinematic(true);
	if (hudUI) hudUI->Hide();
	if (swallowTip) swallowTip->object->SetActive(false);
}

void QuibPlayer::Swallow() {
	Ref<EnemyBase> target = mCurrentSwallowTarget;
	if (!target || !IsControl || IsWaveOver()) return;
	// Asked before the slime changes, so a refusal leaves it steerable where it stands.
	if (!target->PrepareControl(this)) return; // it is gone, or there is no such body for the player
	if (auto* room = EnemyContainer::Instance()) room->controlledList.push_back(target->roleType);
	// Ends a leap still under way, which would otherwise go on writing the slime's position
	// against the jump in SwallowRun.
	leap_.Kill(true);
	AttachRatio = 0;
	LetGo();
	if (mAnimator) {
		mAnimator->SetInt("ChangeType", int(target->roleType));
		mAnimator->SetTrigger("Swallow");
		mAnimator->SetTrigger("Change");
	}
	if (swallowAudioSource) swallowAudioSource->Play();
	world->Run(SwallowRun(this, target));
}

// Takes at least 0.7 s: the jump lasts 0.3, the camera is pushed at 0.45, the blow lands at 0.5.
// The target may end at any point, even by that blow, so SwallowFinish is called whenever the
// slime still exists and sorts out what is left. The world is kept apart because the slime may go
// first.
Task QuibPlayer::SwallowRun(Ref<QuibPlayer> self, Ref<EnemyBase> target) {
	World* world = self->world;
	world->tweens.Rotate(self->object, target->object->Rotation(), 0.3f);
	world->tweens.Jump(self->object, target->object->Position(), 3, 1, 0.3f).Ease(Ease::OutBounce);
	co_await Seconds(0.45);
	if (!self) co_return;
	world->Get<Cameras>().Push(Up * -0.3f);
	co_await Seconds(0.05);
	if (!self) co_return;
	self->ControlShakeAttack(false);
	co_await Seconds(0.2);
	for (double until = world->time.now + BodyPatience; target && !target->instancePlayerGo && world->time.now < until;)
		co_await NextFrame();
	if (self) self->SwallowFinish(target);
}

// Decides how a swallow ends. In each case the slime must be returned, hidden or left dead, since
// LetGo took the steering away, and a prepared body that nobody will steer is destroyed.
void QuibPlayer::SwallowFinish(EnemyBase* target) {
	if (!target || !target->object->IsActive()) { // it went with its room
		LogWarning("Swallow TargetEnemy is null");
		if (target && target->instancePlayerGo) world->Destroy(target->instancePlayerGo);
		if (!isDead) ReturnControl(false, false);
	} else if (isDead) {
		if (target->instancePlayerGo) world->Destroy(target->instancePlayerGo);
		// The slime died during the jump, so its hold on the enemy is given up.
		target->CancelControl();
	} else if (!target->IsAdEnemy && TheRun().HaveEffect(ItemEffectType::EffectTransformer)) { // who chose a body gets it
		Digest(*target);
		ChangeToSlaveDirect(ToText(RoleTypeSO::Instance()->GetRandomUnlockPossessRoleType()));
	} else if (CanBeSteered(target->instancePlayerGo)) {
		target->Control();
		// The slime is hidden and not destroyed, as the body's EndControl brings it back.
		object->SetActive(false);
	} else {
		LogError("请检查玩家预制资源:" + BodyPath(ToText(target->roleType)));
		Digest(*target);
		ReturnControl(false, false);
	}
}

void QuibPlayer::ChangeToSlaveDirect(const std::string& role) {
	// At once and not on arrival, so that the slime can't act while the body loads.
	LetGo();
	std::string path = BodyPath(role);
	ResMgr::InstantiatePrefab(
	    path, Pose{object->Position()}, playerContainer_->object, [self = Ref(this), path](SceneObject* body) {
		    if (!self) return;
		    GameManager::Instance()->ChangeGameState(GameState::Playing);
		    if (!CanBeSteered(body)) { // the player goes on as the slime
			    LogError("请检查玩家预制资源:" + path);
			    if (body) self->world->Destroy(body);
			    return self->ReturnControl(false, false);
		    }
		    self->object->SetActive(false);
		    // No enemy stands behind this body, hence the null.
		    body->GetInChildren<PlayerBase>(true)->StartControl(nullptr);
	    });
}

// ---- Coming back

void QuibPlayer::ReturnControl(bool isDeadReturn, bool needJump) {
	// A living slime is steerable at once through ReturnControlEnd, even during a leap, while its
	// blow waits for the landing. A dead one stays out of control and dies when landed runs.
	if (isDeadReturn) CurrentHp = 0;
	IsReturning = true;
	object->SetActive(true);
	object->SetPosition(Flat(object->Position()));
	ShowScale(false);
	ShowHealth(true);
	auto landed = [this, isDeadReturn] {
		if (isDeadReturn)
			Dead();
		else
			ControlShakeAttack(false);
		IsReturning = false;
	};
	if (needJump)
		Leap(landed);
	else
		landed();
	if (!isDeadReturn) ReturnControlEnd();
	ReleaseSkillControl::CreateReleaseSkill(roleType, hudUI);
}

/// Up and down again. The player steers meanwhile, but not over walls: that would be a way out of the room.
void QuibPlayer::Leap(std::function<void()> landed) {
	// leapPlace_ is the last ground point known to lie within the walls. Each step checks the
	// stretch from there to where the steering has moved the slime.
	leapPlace_ = Flat(object->Position());
	auto raise = [this](float y) {
		Vec3 way = Flat(object->Position()) - leapPlace_;
		float length = glm::length(way);
		RayHit wall;
		// Say the slime moved 0.4 m and the ray meets a wall at 0.7 m: 0.2 m remain after WallGap,
		// so way is halved. Nearer than the gap it becomes 0 and not a step back. A length of 0 is
		// left out, as it can't be divided by.
		if (length > 0 &&
		    world->Get<Physics>().Raycast(leapPlace_ + Up * 0.4f, way / length, length + WallGap,
		        world->LayerMask("Wall", "Obstacle", "Breakable"), &wall, Triggers::Ignored))
			way *= std::max(0.0f, wall.distance - WallGap) / length;
		leapPlace_ += way;
		// Writes the checked place back, which undoes steering into a wall.
		object->SetPosition(leapPlace_ + Up * y);
	};
	Tweens& t = world->tweens;
	leap_ = t.Sequence(object)
	            .Append(t.To(object, 0, LeapHeight, LeapHalfTime, raise))
	            .Append(t.To(object, LeapHeight, 0, LeapHalfTime, raise).Ease(Ease::InQuad))
	            .OnComplete(std::move(landed));
	if (mAnimator) mAnimator->SetTrigger("Leap");
}

void QuibPlayer::ReturnControlEnd() {
	IsReturning = false;
	if (swallowAudioSource) swallowAudioSource->Play();
	BeFree();
	TheRun().TriggerCondition(ConditionType::OnLeave, 0);
}

// ---- Death and revival

void QuibPlayer::Dead() {
	if (isDead) return;
	if (IsLearning) {
		RestoreFullHp();
		FlyTipPanel::ShowFlyTip(StringTemplate::TextOf("Learning:Again"));
		return;
	}
	isDead = true;
	if (auto* insurance = UpgradeSkillInsurance::Held()) insurance->Dead();
	LetGo();
	if (mAnimator) mAnimator->SetBool("Die", true);
	if (auto* room = EnemyContainer::Instance()) {
		// -1 means that no body died first: the slime itself fell, and it stays visible. Otherwise
		// EndControl has stored the body's role here.
		if (room->deadRoleType == -1)
			room->deadRoleType = int(RoleType::Goobin);
		else
			object->SetActive(false); // the body died, and the slime with it
	}
	PlaceEffect("Effect/Prefabs/SlimeDeadBlood", object->Position());
	PlayFeedback(world, "Common/Global Volume/DeadFeedback");
	LastMoment::Begin(object);
	// A coming revival returns here, so the state isn't set to Fail.
	if (TheRun().CanReborn()) return void(world->Run(RebornLater(this)));
	TavroUtils::SlowMotion(LostTimeScale, LostSlowTime);
	GameManager::Instance()->ChangeGameState(GameState::Fail);
}

/// A slime can swallow nobody in the city's battles: while one is on he gets up in the body whose card he holds.
static std::string BodyOfCard() {
	if (GameData::CurrentGameType() != GameType::CrazyStage || GameManager::IsOver()) return "";
	auto& hand = CrazyStageSO::Instance()->GetHandCard();
	// The first Actor card in the hand decides; without one he gets up as the slime.
	auto card = std::ranges::find(hand, CrazyStageSO::CardType::Actor, &CrazyStageSO::CardInfo::cardType);
	return card == hand.end() ? "" : ToText(card->roleType);
}

/// The slow moment of a death. A pause holds it, and it ends with the scene.
Task QuibPlayer::RebornLater(Ref<QuibPlayer> self) {
	World* world = self->world;
	// The time is counted in real seconds: at a scale of 0.2, 2 s of game time would last 10.
	// Paused frames don't count, and a pause at the very end holds the revival until it is over.
	for (float left = DeathTime; self && (left > 0 || GameManager::IsGamePause());) {
		TavroUtils::TimeScale(DeathTimeScale); // the end of a pause resets it
		co_await NextFrame();
		if (!GameManager::IsGamePause()) left -= world->time.realDelta;
	}
	// Before the test of self, so the slow time doesn't outlast a slime that has gone.
	TavroUtils::ResetTimeScale();
	if (!self) co_return;
	self->Reborn(BodyOfCard());
	if (auto* body = self->playerContainer_->SlavePlayer.Get())
		body->IsReborning = true; // nothing hurts him at first there either
}

void QuibPlayer::Reborn(const std::string& enemyRoleType) {
	if (auto* room = EnemyContainer::Instance()) room->deadRoleType = -1;
	RebornAndSwallow(enemyRoleType);
	PlaceEffect("Effect/Prefabs/Effect_Reborn", object->Position());
	TheRun().Reborn();
	PlayFeedback(world, "Common/Global Volume/RebornFeedback");
}

void QuibPlayer::RebornAndSwallow(const std::string& enemyRoleType) {
	// Puts back what Dead changed, in an order that counts: the object is active and its old
	// tweens gone before it is placed, and BeFree comes before ChangeToSlaveDirect, which lets go
	// again.
	isDead = false;
	LastMoment::End();
	world->tweens.Kill(object);
	object->SetActive(true);
	object->SetPosition(Flat(object->Position()));
	if (mAnimator) {
		mAnimator->SetBool("Die", false);
		mAnimator->SetTrigger("Change");
	}
	IsReborning = true;
	currentRebornImmuneTime_ = AttachRatio = 0;
	BeFree();
	// Forced, since at 0 hit points a plain heal is refused; with a MaxHp of 200 it gives 100
	// before bonuses.
	RestoreHp(0.5f, true);
	ControlShakeAttack(true);
	if (!enemyRoleType.empty()) ChangeToSlaveDirect(enemyRoleType);
	PlaceEffect("Effect/Prefabs/LEVEL_UP_ONCE", object->Position());
}

void QuibPlayer::Weak() {
	// A second call neither lengthens the weakness nor starts it again.
	if (IsWeak) return;
	leftWeakTime_ = weakTime;
	IsWeak = true;
	ForgetSwallowTargets();
	if (mAnimator) mAnimator->SetBool("Weak", true);
	if (swallowTip) swallowTip->object->SetActive(false);
}
void QuibPlayer::UpdateWeak(float dt) {
	leftWeakTime_ -= dt;
	// Half of MaxHp comes back over weakTime. CurrentHp is whole, so fractions are saved up: with
	// 100 and 5 s, a frame of 0.02 s brings 0.2, and about every fifth adds a point.
	tempRecoverHp_ += dt * (float(MaxHp) * 0.5f / weakTime);
	if (int whole = int(tempRecoverHp_); whole > 0) {
		CurrentHp = std::min(MaxHp, CurrentHp + whole);
		tempRecoverHp_ -= float(whole);
		ShowHealth(false);
	}
	if (leftWeakTime_ > 0) return;
	if (mAnimator) mAnimator->SetBool("Weak", false);
	if (swallowTip) swallowTip->object->SetActive(true);
	IsWeak = false;
}

// ---- Attributes and looks

void QuibPlayer::ShowReach() {
	if (swallowTip && IsFightingScene && MaySwallow()) swallowTip->ShowTip(AttachRange);
}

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
	if (playerContainer_->SlavePlayer) playerContainer_->SlavePlayer->UpdateProperty();
}
void QuibPlayer::StatUpdate() {
	PlayerBase::StatUpdate();
	// Read afresh before scaling; otherwise each call would multiply the range again, 5 to 7.5 to
	// 11.25 at a scale of 1.5.
	AttachRange = propHolder->GetPropValueF(PropType::AttachRange, level, 5);
	if (TheRun().HaveSlimeSkill()) AttachRange *= attachRangeScale;
	if (swallowTip) swallowTip->SetRadius(AttachRange);
}
bool QuibPlayer::CanFire() {
	return IsControl && HaveTarget && TargetTrans && CanFireByReleaseConfig() &&
	    EnemyContainer::AttackRangeCheck(object->Position(), TargetTrans->Position(), AttackRange);
}

void QuibPlayer::StartMoving() {
	PlayerBase::StartMoving();
	ShowMoving();
}
void QuibPlayer::EndMoving() {
	PlayerBase::EndMoving();
	ShowMoving();
}
void QuibPlayer::ShowMoving() {
	bool moves = IsControl && !IsStanding();
	if (mAnimator) mAnimator->SetBool(AniHashMoving, moves);
	// Touched only when it must change, since a Play in each frame would start the sound over.
	if (moveAudioSource && moveAudioSource->IsPlaying() != moves) moves ? moveAudioSource->Play() : moveAudioSource->Stop();
}
void QuibPlayer::HideScale(bool withAni) {
	PlayerBase::HideScale(withAni);
	if (swallowTip) swallowTip->HideTip();
}
void QuibPlayer::ShowScale(bool withAni) {
	PlayerBase::ShowScale(withAni);
	// Goes through ShowReach, so the ring comes back only where swallowing is possible.
	ShowReach();
}
void QuibPlayer::OnLevelPartClear() {
	ForgetSwallowTargets();
	if (swallowTip) swallowTip->HideTip();
}
