/*
 * Runs a body that the player steers, be it the slime or a possessed enemy: movement, aiming,
 * possession, hit points and the time left in the body. OnUpdate reads the stick and counts
 * timers, OnPhysicsStep turns the result into velocity, and SearchTarget picks what CanFire then
 * judges. TakeOver replaces an enemy by this body and ends in StartControlEnd, which makes it
 * live; a jump to another enemy or the end of its time finishes it. Slime and possessed body are
 * tied together by the player container, through which the slime's StatUpdate passes on the common
 * maximum of hit points.
 */
#include "game/actors/PlayerBase.h"

#include <algorithm>
#include <cmath>

#include "engine/anim/Animator.h"
#include "engine/anim/Feedback.h"
#include "engine/physics/Body.h"
#include "game/actors/PlayerContainer.h"
#include "game/actors/PropHolder.h"
#include "game/actors/QuibPlayer.h"
#include "game/actors/rules/PlayerPropManager.h"
#include "game/core/EventManager.h"
#include "game/core/GameManager.h"
#include "game/core/PoolManager.h"
#include "game/core/ResMgr.h"
#include "game/core/util/Numbers.h"
#include "game/core/util/TavroUtils.h"
#include "game/data/GameConfig.h"
#include "game/data/GameData.h"
#include "game/effects/HurtEffect.h"
#include "game/enemies/EnemyBase.h"
#include "game/enemies/EnemyContainer.h"
#include "game/flow/rooms/LevelPart.h"
#include "game/flow/rules/StageControl.h"
#include "game/input/JoystickControl.h"
#include "game/run/hud/BuffControl.h"
#include "game/run/rules/PlayerGameState.h"
#include "game/skills/items/SkillParts.h"
#include "game/skills/release/ReleaseSkillControl.h"
#include "game/skills/rules/GeneDataControl.h"
#include "game/ui/hud/ControlPanel.h"
#include "game/ui/hud/HudUI.h"
#include "game/weapons/Weapon.h"

using namespace GameConstant;

REGISTER_COMPONENT(PlayerBase)

namespace {
constexpr float FightSpeedRatio = 1.3f; // on the speed while it holds a target
constexpr float WonRoomSpeedRatio = 1.5f; // on top of levelClearSpeedRatio
constexpr float StickTurnSpeed = 1080; // degrees/s
constexpr float RestingThumb = 0.1f; // of the stick's way: below that the body counts as standing
constexpr float AimTolerance = 5; // degrees
constexpr float AimHeight = 1.5f; // m above the target's feet
constexpr float MaxDefense = 0.8f;
} // namespace

static float Effect(ItemEffectType type) { return TheRun().GetEffectValue(type); }
static float Gene(GeneType type) { return GeneDataControl::GetGeneValue(type); }
static float Buff(LootObject buff) { return BuffControl::GetBuffRatio(buff); }
static float PlayerProp(PropType type) { return PlayerPropManager::Instance()->GetCurrentProp(type); }
static GameType CurrentType() { return GameData::CurrentGameType(); }

// ---- Creation and frames

void PlayerBase::OnCreate() {
	playerContainer_ = object->GetInParents<PlayerContainer>();
	IsFightingScene = world->ActiveScene() != SCENE_MAINBASE;
	hudUI = BodyRoot()->GetInChildren<HudUI>(true);
	hurtEffect_ = GetComponent<HurtEffect>();
	auto* weapon = object->GetInChildren<WeaponBase>(true);
	// Without a weapon or a muzzle the body itself serves, so weaponAim_ isn't null after this.
	weaponAim_ = weapon && weapon->mMuzzleGo ? weapon->mMuzzleGo.Get() : object;
	if (mAimTargetGo) aimTargetSavePos_ = mAimTargetGo->LocalPosition();
	joystick_ = JoystickControl::Instance();
	if (!mMoveRb) mMoveRb = GetComponent<Body>();
	LastRotate = TargetRotate = object->LocalRotation();
	// Sets propHolder, which StatUpdate and the buff handler use without a check, so it comes
	// before the listeners are registered.
	InitProperty();
	InitDoorIndicator();
	// The body may be gone when the prefab arrives, hence the Ref that the callback checks.
	ResMgr::InstantiatePrefab("Prefabs/AllItem/Feedback/PlayerHitFeedback", object, [self = Ref(this)](SceneObject* made) {
		if (self && made) self->hitFeedback_ = made->GetInChildren<Feedback>();
	});
	EventManager::StartListening(EVENT_RESTORE_HP_FULL, this, &PlayerBase::RestoreFullHp);
	EventManager::StartListening(EVENT_RESTORE_HP, this, [this](float ratio) { RestoreHp(ratio); });
	EventManager::StartListening(EVENT_RESTORE_HP_VALUE, this, &PlayerBase::RestoreHpValue);
	EventManager::StartListening(EVENT_LEVELPART_ACTIVE, this, &PlayerBase::OnLevelPartActive);
	EventManager::StartListening(EVENT_LEVELPART_CLEAR, this, [this] { OnLevelPartClear(); });
	EventManager::StartListening(EVENT_BUFF_UPDATE, this, &PlayerBase::OnBuffUpdate);
	EventManager::StartListening(EVENT_PLAYER_STAT_UPDATE, this, [this] { StatUpdate(); });
	InitDash();
}

void PlayerBase::InitDoorIndicator() {
	if (world->ActiveScene() == SCENE_MAINSTAGE)
		ResMgr::InstantiatePrefab("UI/Prefabs/HUD/FinishDoorIndicator", BodyRoot());
	else if (world->ActiveScene() == SCENE_POTATO)
		ResMgr::InstantiatePrefab("UI/Prefabs/HUD/CrazyPlayerTip", object);
}

void PlayerBase::OnStart() { StatUpdate(); }

void PlayerBase::OnEnable() {
	// Subscribed while enabled only; OnDisable takes the same four back, so that a body switched
	// off no longer follows the stick.
	if (joystick_) {
		joystick_->OnTouchUp.Add(this, [this] { EndMoving(); });
		joystick_->OnTouchDown.Add(this, [this] { StartMoving(); });
		joystick_->OnAttack.Add(this, &PlayerBase::OnAttack);
		joystick_->OnRun.Add(this, &PlayerBase::OnRun);
	}
	if (!playerContainer_) return;
	// The body enabled last becomes the steered one, which is what ShowHealth compares with.
	playerContainer_->SetControlledPlayerTrans(object);
	playerContainer_->ControlledPlayerBase = this;
}

void PlayerBase::OnDisable() {
	if (!joystick_) return;
	joystick_->OnTouchUp.Remove(this);
	joystick_->OnTouchDown.Remove(this);
	joystick_->OnAttack.Remove(this);
	joystick_->OnRun.Remove(this);
}

void PlayerBase::OnUpdate(float dt) {
	if (GameManager::State() == GameState::Prepare && !GameManager::IsStageLoading() && joystick_ &&
	    (joystick_->IsDrag() || joystick_->IsAttackPress || joystick_->IsRunPress))
		GameManager::Instance()->ChangeGameState(GameState::Playing);
	// Read after the possible change above, so that the push which starts the game already moves
	// the body in this frame.
	GameState state = GameManager::State();
	if (CurrentType() != GameType::None && (state == GameState::Prepare || state == GameState::Fail)) return;
	if (GameManager::IsGamePause()) return;

	ReadStick();
	if (IsControl) UpdateAttachDuration(dt);
	// The addition sits behind the &&, so the time grows only while the body is being reborn. The
	// reset to 0 gives the next rebirth its full span.
	if (IsReborning && (currentRebornImmuneTime_ += dt) >= rebornImmuneTime) {
		IsReborning = false;
		currentRebornImmuneTime_ = 0;
	}
	if (!IsMaster() && canPossessAnytime && EnemyContainer::Instance()) FindSwallowTargets(AttackRange);
	CheckItemConditions(dt);
}

void PlayerBase::FindSwallowTargets(float range) {
	// Cleared before the room is asked for: without a room nothing stale remains.
	currentSwallowTargets_.clear();
	mCurrentSwallowTarget = nullptr;
	if (auto* room = EnemyContainer::Instance())
		for (EnemyBase* enemy : room->GetAllCanControlEnemy(object, range)) currentSwallowTargets_.push_back(enemy);
}

// ---- Moving

void PlayerBase::ReadStick() {
	// Without a drag the last direction and speed stay as they were; IsMoving tells whether they
	// still count.
	if (!joystick_ || !joystick_->IsDrag()) return;
	SpeedValue = joystick_->mValue;
	Vec2 stick = joystick_->mDirection;
	// Keeps the last heading, since atan2(0, 0) is 0 and would turn the body to 0 degrees.
	if (stick == Vec2(0)) return;
	targetDirection = Vec3(stick, 0);
	// With x given first, the angle counts from the stick's upward axis: (0, 1) gives 0 degrees,
	// (1, 0) gives 90. The division turns radians into degrees.
	TargetRotate = Euler({0, std::atan2(stick.x, stick.y) / DegToRad, 0});
	IsRotateWithJoyStick = true;
}

bool PlayerBase::IsStanding() const { return !IsMoving || SpeedValue < RestingThumb; }
// targetDirection holds the stick as x and y; on the ground its y becomes z.
Vec3 PlayerBase::StickDirection() const { return Normalized({targetDirection.x, 0, targetDirection.y}); }

void PlayerBase::StartMoving() {
	ReadStick(); // a physics step comes before the next update, and must not go the way of the last push
	IsMoving = true;
	// Without a held target the next search is free to choose the nearest one, instead of keeping
	// one that is merely still in range.
	mTargetEnemy = nullptr;
}
void PlayerBase::EndMoving() {
	IsMoving = false;
	mTargetEnemy = nullptr;
}

// For a body that comes under control while the finger is already down: it gets no touch-down
// event, so the stick is asked directly. Both rotations begin at the present one, or the first
// turn would start from an old heading.
void PlayerBase::TakeUpStick() {
	LastRotate = TargetRotate = object->LocalRotation();
	if (joystick_ && joystick_->IsDrag())
		StartMoving();
	else
		EndMoving();
}

void PlayerBase::OnPhysicsStep(float dt) {
	if (!mMoveRb) return;
	if (!IsLosingControl && !IsDashing) {
		// Each step starts from rest, so a body without a push stops. During a dash or a loss of
		// control the velocity is left to whoever set it.
		mMoveRb->SetVelocity(Vec3(0));
		if (IsMoving && IsControl) {
			if (IsAttacking && !CanMoveAttack) return;
			if (CanRotate) UpdateRotate(dt);
			if (IsDashing || IsScaleHide) return;
			UpdateMove();
		} else if (TargetTrans && CanRotate) {
			UpdateRotate(dt);
		}
	}
	// Last, because it adds to the velocity set above; done earlier, its push would be wiped out
	// by the reset.
	UpdateHitBack(dt);
}

void PlayerBase::UpdateMove() {
	float factor = levelClearSpeedRatio;
	if (HaveTarget && !(GameConfig::Instance()->isReleaseAttack && !IsMoving)) factor = FightSpeedRatio;
	auto* room = EnemyContainer::Instance();
	// Overrides both cases above: with a levelClearSpeedRatio of 1.2, a cleared room gives 1.2 *
	// 1.5 = 1.8 even while a target is held.
	if (room && room->IsClear && !IsLearning) factor = levelClearSpeedRatio * WonRoomSpeedRatio;
	Vec3 direction = StickDirection();
	// MoveSpeed is left out, so the animator gets the strength of the push and the factor, not
	// metres per second.
	if (mAnimator) mAnimator->SetFloat(AniHashMoveSpeed, factor * glm::length(direction) * SpeedValue);
	mMoveRb->SetVelocity(direction * factor * MoveSpeed * SpeedValue);
}

void PlayerBase::UpdateRotate(float dt) {
	// The quick turn applies only while no target is held. At 1080 degrees/s a step of 0.02 s
	// turns the body by at most 21.6 degrees.
	float speed = IsRotateWithJoyStick && !TargetTrans ? StickTurnSpeed : RotateSpeed;
	LastRotate = RotateTowards(LastRotate, TargetRotate, speed * dt);
	object->SetLocalRotation(LastRotate);
}

// A new hit replaces the force and restarts the time; hits don't add up.
void PlayerBase::HitBack(Vec3 hitForce) {
	thisHitbackForce_ = hitForce;
	leftHitBackTime_ = hitbackTime;
}
void PlayerBase::ClearHitBack() { leftHitBackTime_ = 0; }
void PlayerBase::UpdateHitBack(float dt) {
	if (leftHitBackTime_ < 1e-4f) return; // what rounding leaves is no further step
	leftHitBackTime_ -= dt;
	// Spreads the force over hitbackTime. When each step starts from rest, a force of 2 over 0.2 s
	// adds 10 m/s and so moves the body about 2 m.
	mMoveRb->SetVelocity(mMoveRb->Velocity() + thisHitbackForce_ / hitbackTime);
}

// ---- Aiming and firing

bool PlayerBase::CanFireByReleaseConfig() { return !GameConfig::Instance()->isReleaseAttack || !IsMoving; }
bool PlayerBase::IsReleaseDragBlocked() const {
	return GameConfig::Instance()->isReleaseAttack && joystick_ && joystick_->IsDrag();
}

void PlayerBase::SearchTarget() {
	if (!GameManager::IsRunning()) return;
	// An attack under way may keep its target even while the stick is pushed in a game that fires
	// on release.
	if (CanFireByReleaseConfig() || IsAttacking) {
		if (auto* room = EnemyContainer::Instance()) {
			// A race takes the nearest target at each search. Elsewhere a target is kept while it
			// is in range, so that the aim doesn't jump between two enemies at similar distances.
			if (CurrentType() == GameType::Race)
				mTargetEnemy = room->GetNearestTargetWithRace(object, AttackRange);
			else if (!room->IsEnemyInRange(mTargetEnemy, object->Position(), AttackRange))
				mTargetEnemy = room->GetNearestTarget(object->Position(), AttackRange, {}, bulletPassWall);
		}
		if (mTargetEnemy) {
			TargetTrans = mTargetEnemy->object;
			if (mAimTargetGo) mAimTargetGo->SetPosition(TargetTrans->Position() + Up * AimHeight);
			HaveTarget = true;
			return;
		}
	} else {
		mTargetEnemy = nullptr;
	}
	TargetTrans = nullptr;
	// Back to the resting place that OnCreate saved, as the aim was moved in world space to follow
	// the target.
	if (mAimTargetGo) mAimTargetGo->SetLocalPosition(aimTargetSavePos_);
	HaveTarget = false;
	// Whoever lifted the angle check, it returns with the loss of the target: the next one must be
	// faced before the first shot.
	NeedAngleCheck = true;
}

bool PlayerBase::CanFire() {
	if (!TargetTrans || !CanFireByReleaseConfig()) return false;
	// Skips the range check too, not just the angle; the held target is then enough.
	if (!NeedAngleCheck) return true;
	return EnemyContainer::AttackRangeCheck(object->Position(), TargetTrans->Position(), AttackRange) &&
	    CheckAimAngle(object, TargetTrans, AimTolerance);
}

void PlayerBase::OnAttack(bool isAttack) {
	// A press while the body is shrunk counts as a release, so no charge begins on a hidden body.
	if (isAttack && !IsScaleHide)
		ReleaseSkillControl::Charge();
	else
		ReleaseSkillControl::StopCharge();
}

// ---- Possession

void PlayerBase::StartControl(EnemyBase* enemy) {
	// Takes the enemy's place and heading now, because TakeOver destroys it.
	if (enemy) object->SetPose({Flat(enemy->object->Position()), enemy->object->Rotation()});
	TheRun().controlEnemyNumber++;
	TakeOver(enemy);
}

void PlayerBase::TakeOver(EnemyBase* enemy) {
	if (enemy) {
		// Out of the room's list before it is destroyed, so that no search picks an enemy that is
		// about to vanish.
		if (auto* room = EnemyContainer::Instance()) room->RemoveEnemy(enemy);
		if (auto* root = enemy->Root()) root->SetActive(false);
		bool isAd = enemy->IsAdEnemy;
		enemy->DestroyOnly();
		GameData::Instance()->AddRoleTypeToPrepareUnlock(enemy->roleType);
		if (isAd) {
			OnLevelPartActive();
			UpdateProperty();
		}
	}
	// From here on the slime's StatUpdate hands its maximum of hit points to this body.
	playerContainer_->SlavePlayer = this;
	ReleaseSkillControl::CreateReleaseSkill(roleType, hudUI);
	if (auto* panel = ControlPanel::Instance()) panel->ShowSlaveLayer();
	StartControlEnd();
}

void PlayerBase::StartControlEnd() {
	IsControl = true;
	TakeUpStick();
	IsLearning = world->ActiveScene() == SCENE_LEARNING;
	if (hudUI) hudUI->Show();
	ShowHealth(false); // after a jump the panel still shows the last body's
	UpdateProperty();
	StatUpdate();
	// Last, so that whatever possession sets off finds the attributes of the new body in place.
	TheRun().TriggerCondition(ConditionType::OnPossess, 0);
}

void PlayerBase::ChangeControlSlave(EnemyBase* newEnemy) {
	if (!newEnemy || !IsControl) return;
	// Loaded at once, so that the jump is over before either of the two can die.
	std::string path = BodyPath(ToText(newEnemy->roleType));
	Template* next = ResMgr::Load<Template>(path);
	// Gives up before anything has changed: without a usable prefab the player keeps the present
	// body.
	if (!next || !next->Original()->GetInChildren<PlayerBase>(true)) return LogError("请检查玩家预制资源:" + path);
	// Either of the two may be gone when the change is done, so both are held as Refs and checked.
	newEnemy->ChangeToPlayer([self = Ref(this), enemy = Ref(newEnemy)] {
		if (!self || !enemy) return;
		self->IsControl = false;
		self->LeaveSlave();
		if (self->hudUI) self->hudUI->Hide();
		enemy->Control();
		self->ControlShakeAttack(false);
		// The old body goes last, since the steps before still use it and its bar.
		self->world->Destroy(self->BodyRoot());
	});
}

// The time runs only in a fight. Rest rooms and cleared rooms pause the panel as well, while in
// CrazyStage and SurviveStage the time is simply not counted.
void PlayerBase::UpdateAttachDuration(float dt) {
	if (!NeedUpdateAttachDuration || IsLosingControl || playerContainer_->IsPlayerDebug) return;
	auto* panel = ControlPanel::Instance();
	if (isInRest) {
		if (panel) panel->PauseTime();
		return;
	}
	auto* room = EnemyContainer::Instance();
	if (room && !IsLearning && (room->IsClear || (room->levelPart && room->levelPart->IsRestPart))) {
		if (panel) panel->PauseTime();
		StopLeaveWarning();
		return;
	}
	if (CurrentType() == GameType::CrazyStage || CurrentType() == GameType::SurviveStage) return;
	LeftAttachDuration -= dt;
	UpdateDuration();
}

void PlayerBase::StopLeaveWarning() {
	if (!isLeavingWarning_) return;
	isLeavingWarning_ = false;
	if (hurtEffect_) hurtEffect_->StopLevelWarning();
	if (hudUI) hudUI->HideTime();
}

void PlayerBase::UpdateDuration() {
	float ratio = AttachDuration > 0 ? LeftAttachDuration / AttachDuration : 0;
	if (auto* panel = ControlPanel::Instance()) {
		panel->ResumeTime();
		// Rounded up, so that the panel shows 1 while 0.3 s are left and reaches 0 only when the
		// time is over.
		panel->UpdateTime(ratio, std::ceil(LeftAttachDuration));
	}
	// The flag makes the warning start once instead of in each frame. Time gained beyond
	// warningTime ends it again.
	if (LeftAttachDuration > warningTime) {
		StopLeaveWarning();
	} else if (!isLeavingWarning_) {
		isLeavingWarning_ = true;
		if (hurtEffect_)
			hurtEffect_->LeaveWarning();
		else
			LogError("Player Need Add HurtEffect!!!" + ToText(roleType));
	}
	if (isLeavingWarning_ && hudUI) hudUI->ShowTime(ratio, LeftAttachDuration);
	if (LeftAttachDuration <= 0) EndControl(false, true);
}

void PlayerBase::AddAttachDuration(float seconds) {
	LeftAttachDuration += seconds;
	// Taking time away doesn't end the body at once: 3 s less 5 s would be -2, becomes 0.1, and a
	// later frame lets it run out.
	if (LeftAttachDuration < 1) LeftAttachDuration = 0.1f; // it runs out by itself
	// The full time grows along, so the ratio doesn't pass 1: 8 s of 10 plus 5 s becomes 13 of 13.
	AttachDuration = std::max(AttachDuration, LeftAttachDuration);
	UpdateDuration();
}
void PlayerBase::UpdateAttachDurationForLearning(float attachDuration) {
	// With the warning as long as the whole time, the first UpdateDuration already shows it.
	AttachDuration = LeftAttachDuration = warningTime = attachDuration;
}

void PlayerBase::OnLevelPartActive() {
	// The wait for the next fort starts anew in each room.
	fortCreateTime_ = 0;
	if (!IsControl) return;
	if (IsMaster()) return ShowScale(false);
	if (IsLearning) return;
	LevelPart* room = StageControl::CurrentLevelPart();
	isInRest = room && room->IsRestPart;
	if (isInRest) StopLeaveWarning();
}

// ---- Showing and hiding

void PlayerBase::HideScale(bool withAni) {
	constexpr float Unseen = 0.001f; // not 0: nothing can be placed below such an object, and its body would lose its place
	// A tween still running would go on to overwrite the scale set below.
	scaleTween_.Kill();
	// Set at the start of the shrinking, not at its end, so that the body neither walks nor
	// charges meanwhile.
	IsScaleHide = true;
	if (withAni)
		scaleTween_ = world->tweens.Scale(object, Unseen, 0.3f);
	else
		object->SetLocalScale(Vec3(Unseen));
	if (hudUI) hudUI->Hide();
}

void PlayerBase::ShowScale(bool withAni) {
	scaleTween_.Kill();
	// With animation these flags fall only at full size, so the body can't walk during the 0.5 s
	// of growth; without it they fall at once.
	auto shown = [this] { IsScaleHide = IsDashing = IsDashCoolDown = false; };
	if (withAni) {
		scaleTween_ = world->tweens.Scale(object, 1.0f, 0.5f).Ease(Ease::OutBack).OnComplete(shown);
	} else {
		shown();
		object->SetLocalScale(Vec3(1));
	}
	if (hudUI) hudUI->Show();
}

// ---- Attributes

void PlayerBase::InitProperty() {
	level = 1;
	propHolder = GetComponent<PropHolder>();
	if (!propHolder) propHolder = object->AddComponent<PropHolder>();
	AttackRange = propHolder->GetPropValueF(PropType::AttackRange, level, 0) * Buff(LootObject::BuffShootRange);
	AttachDuration = fullAttachDuration_ = FullAttachDuration();
	if (!IsMaster()) {
		NeedUpdateAttachDuration = true;
		LeftAttachDuration = AttachDuration;
		if (auto* panel = ControlPanel::Instance()) panel->InitTime(std::ceil(LeftAttachDuration));
	}
	// One pool: a body begins with what the slime has.
	QuibPlayer* slime = !IsMaster() && playerContainer_ ? playerContainer_->MasterPlayer.Get() : nullptr;
	// FullHp leaves out the BuffMaxHp share; the slime's first StatUpdate brings it in through
	// ChangeMaxHp.
	MaxHp = slime ? slime->MaxHp : FullHp();
	CurrentHp = slime ? slime->CurrentHp : MaxHp;
}

float PlayerBase::FullAttachDuration() const {
	return PlayerProp(PropType::AttachDuration) * (1 + Effect(ItemEffectType::EffectAttachDurationRatio)) +
	    Gene(GeneType::ControlTimeBonus);
}
// The three stages build on each other and each rounds up: 101 here, with an effect of 0.25,
// becomes 127 in FullHp, and with a buff of 1.5, 191 in BuffedHp.
int PlayerBase::LastingHp() { return CeilMul(1, PlayerProp(PropType::Hp) + Gene(GeneType::HpAdd)); }
int PlayerBase::FullHp() { return CeilMul(1 + Effect(ItemEffectType::StatMaxHp), LastingHp()); }
int PlayerBase::BuffedHp() { return CeilMul(Buff(LootObject::BuffMaxHp), FullHp()); }

void PlayerBase::UpdateProperty() {
	level = 1;
	AttackRange = propHolder->GetPropValueF(PropType::AttackRange, 1, 0) * Buff(LootObject::BuffShootRange);
	EventManager::TriggerEvent(EVENT_LEVELUP_CHECK, propHolder.Get());
}

void PlayerBase::ShowHealth(bool withAni) {
	if (hudUI) hudUI->UpdateHealth(withAni);
	// Healing also reaches the hidden slime and a body just left; the panel is not theirs.
	bool isSteered = !playerContainer_ || playerContainer_->ControlledPlayerBase == this;
	if (auto* panel = ControlPanel::Instance(); panel && isSteered) panel->UpdateHealth(this, withAni);
}

/// The hit points rise or fall by as much as the maximum.
void PlayerBase::ChangeMaxHp(int maxHp) {
	if (maxHp == MaxHp) return;
	// From 60 of 100, a maximum of 120 gives 80; a maximum of 30 would give -10 and is held at 1,
	// so a falling maximum doesn't kill. A body at 0 stays there. The inner max keeps the upper
	// bound from dropping below the lower, which clamp forbids.
	if (CurrentHp > 0) CurrentHp = std::clamp(CurrentHp + maxHp - MaxHp, 1, std::max(1, maxHp));
	MaxHp = maxHp;
	ShowHealth(false);
}

void PlayerBase::ResumeWithHp(int hp) {
	// Comes first because on the slime it renews MaxHp, the bound for the next line, and shifts
	// CurrentHp, which that line then replaces.
	StatUpdate();
	CurrentHp = std::clamp(hp, 1, std::max(1, MaxHp));
	ShowHealth(false);
}

void PlayerBase::StatUpdate() {
	PlayerBase* body = playerContainer_ ? playerContainer_->SlavePlayer.Get() : nullptr;
	// Only the slime works out the maximum; a possessed body waits to be told, so that both keep
	// the same one.
	if (IsMaster()) {
		int maxHp = BuffedHp();
		ChangeMaxHp(maxHp);
		if (body) body->ChangeMaxHp(maxHp);
	}
	auto prop = [this](PropType type, float otherwise) { return propHolder->GetPropValueF(type, level, otherwise); };
	PlayerGameState& run = TheRun();
	Dodge = prop(PropType::Dodge, 0) + run.GetPropBonus(PropType::Dodge);
	// Body and run add up before the limit: 0.5 and 0.4 make 0.9, which is held to 0.8.
	Defense = std::clamp(prop(PropType::Defense, 0) + run.GetPropBonus(PropType::Defense), 0.0f, MaxDefense);
	MoveSpeed = (1 + run.GetPropBonus(PropType::MoveSpeed)) * prop(PropType::MoveSpeed, 1) * Buff(LootObject::BuffSpeedUp);
	if (run.HaveEffect(ItemEffectType::EffectPossessAnytime)) canPossessAnytime = true;
	// Only the change since the last call is added, so repeated calls do no harm: a full time
	// going from 20 to 25 s turns 8 s left into 13, and the next call adds 0.
	float before = std::exchange(fullAttachDuration_, FullAttachDuration());
	LeftAttachDuration += fullAttachDuration_ - before;
	AttachDuration += fullAttachDuration_ - before;
}

void PlayerBase::OnBuffUpdate(LootObject buff) {
	// StatUpdate doesn't touch the range, so this buff needs its own line.
	if (buff == LootObject::BuffShootRange) AttackRange = propHolder->GetPropValueF(PropType::AttackRange, level, 0) * Buff(buff);
	if (buff == LootObject::BuffSpeedUp || buff == LootObject::BuffMaxHp) StatUpdate();
}

void PlayerBase::CheckItemConditions(float dt) {
	PlayerGameState& run = TheRun();
	run.SetWhenConditionState(ConditionType::WhenMove, !IsStanding());
	run.SetWhenConditionState(ConditionType::WhenStand, IsStanding());
	run.SetWhenConditionState(ConditionType::WhenFullHp, CurrentHp == MaxHp);
	// The limit itself counts as low: with a ratio of 0.25 and a maximum of 100, 25 hit points
	// meet the condition and 26 don't.
	run.SetWhenConditionState(ConditionType::WhenLowHp, lowHpRatio * float(MaxHp) >= float(CurrentHp));
	CheckCreateSlimeFort(dt);
}

void PlayerBase::CheckCreateSlimeFort(float dt) {
	if (TheRun().GetEffectCount(ItemEffectType::EffectSlimeFort) < 1) return;
	fortCreateTime_ += dt;
	if (fortCreateTime_ < fortCreateIntervalTime) return;
	// Reset before the count is checked: in a room that is full of forts the next try also waits a
	// whole interval.
	fortCreateTime_ = 0;
	auto* room = EnemyContainer::Instance();
	if (!room || int(room->SlimeFortControls.size()) >= maxFortCount) return;
	PoolManager::CreatePoolAsync(
	    "Prefabs/Weapon/Bullet/skill_bullet/SlimeFort", room->object, [self = Ref(this), room = Ref(room)](SceneObject* fort) {
		    if (!self || !room) return;
		    // The site is sought around where the body stands when the fort arrives, not where it
		    // stood at the request.
		    fort->SetPosition(BuildingSiteNear(*self->object));
		    room->SlimeFortControls.push_back(fort);
	    });
}
