/*
 * Drives a car along z in the physics step and turns what it meets into speed, flight and points.
 * Drive runs until b_GameEnd is set, RollOut from then on; OnPhysicsStep then moves place_ on and
 * writes it to the object, and place_ is never read back from there after StartControl. The
 * collision callbacks all lead to Strike, which starts a flight, a boost or a crash and passes
 * points to Score. Tweens and timers change flight_, addSpeed_ and isBoosting_ in between, and the
 * next step picks them up.
 */
#include "game/actors/modes/RacePlayer.h"

#include <algorithm>
#include <cmath>

#include "engine/anim/Animator.h"
#include "engine/anim/FloatingText.h"
#include "engine/physics/Body.h"
#include "engine/render/Particles.h"
#include "engine/render/Trail.h"
#include "engine/sound/Sound.h"
#include "game/core/sound/Sound2D.h"
#include "game/effects/Building.h"
#include "game/input/JoystickControl.h"
#include "game/modes/race/RaceScore.h"
#include "game/modes/race/RaceStage.h"
#include "game/modes/race/TrackPieces.h"
#include "game/ui/hud/HudUI.h"

REGISTER_COMPONENT(RacePlayer)

namespace {
constexpr float ForEver = 9999999; // s
constexpr float LaneRate = 10, RollOutTurnRate = 4, RollOutBrakeRate = 3; // 1/s
constexpr float RollOutYaw = 45, FlightPitch = 35; // degrees
constexpr float AirborneShare = 0.62f; // of a flight; the rest is bouncing
constexpr float FlightScoreGap = 0.5f; // s
constexpr int FlightScore = 10;
constexpr float BoostRise = 0.3f, BoostFade = 1.3f; // s
constexpr int ShortestCombo = 3, PointsChannel = 1, RammingKills = 99999;
constexpr float PointsHeight = 2; // m
constexpr float IdlePitch = 0.8f, PitchBySpeed = 0.7f;

// Closes a share of the gap: at a rate of 10 and a step of 0.02 s, a fifth of it. The clamp stops
// it from overshooting when rate times step exceeds 1.
float Approached(float from, float to, float rate, float dt) { return from + (to - from) * Clamp01(rate * dt); }

/// Empty for those who only fly off.
const char* RunOverEffect(GameConstant::RoleType role) {
	if (role == GameConstant::RoleType::Car) return "Effect/Prefabs/Car_exploeive_once";
	return role == GameConstant::RoleType::Zombie ? "Effect/Prefabs/Zombie_Hit_once" : "";
}
} // namespace

void RacePlayer::InitProperty() {
	PlayerBase::InitProperty();
	UpdateAttachDuration(0);
}
void RacePlayer::UpdateAttachDuration(float) { AttachDuration = LeftAttachDuration = ForEver; }

void RacePlayer::StartControl(EnemyBase* enemy) {
	PlayerBase::StartControl(enemy);
	place_ = object->Position();
	velocityForward_ = object->Forward();
	// Starts in the lane it stands in, or it would slide sideways at once: at x = 5 with a limit
	// of 10, the offset is 0.5.
	joyOffset_ = nowOffset_ = place_.x / f_MaxPosX;
	if (mAnimator) mAnimator->SetBool(GameConstant::AniHashMoving, true);
	if (motor) motor->Play();
	MarkRoad(true);
}

void RacePlayer::StartMoving() {
	PlayerBase::StartMoving();
	joyStart_ = joystick_->KnobPosition().x;
	joyOffset_ = nowOffset_;
}

void RacePlayer::OnUpdate(float dt) {
	PlayerBase::OnUpdate(dt);
	if (!mPaotaTrans) return;
	SearchTarget();
	Quat wanted = TargetTrans ? LookRotation(Flat(TargetTrans->Position() - mPaotaTrans->Position())) : object->Rotation();
	turretRotation_ = RotateTowards(turretRotation_, wanted, paotaRotateSpeed * dt);
	mPaotaTrans->SetRotation(turretRotation_);
}

// ---- Driving

void RacePlayer::OnPhysicsStep(float dt) {
	if (!IsControl) return;
	if (b_GameEnd)
		RollOut(dt);
	else
		Drive(dt);
	place_.z += Speed() * dt;
	object->SetPosition(place_);
	if (mMoveRb) mMoveRb->SetVelocity(Vec3(0));
	if (motor) motor->pitch = IdlePitch + PitchBySpeed * (nowSpeed_ + addSpeed_);
}

void RacePlayer::Drive(float dt) {
	nowSpeed_ = Approached(nowSpeed_, 1, f_AddForce, dt);
	if (auto* race = RaceStageGenerator::Instance()) race->UpdateSpeed(Speed());
	// At full speed acos gives 0 and the least factor holds, 10 * 0.5 = 5 a second; at half speed
	// acos gives 1.05, so the heading straightens twice as fast.
	float straightening = f_Drifting * std::max(f_MaxDrifting, std::acos(Clamp01(nowSpeed_)));
	velocityForward_ = Lerp(velocityForward_, Forward, Clamp01(straightening * dt));

	ChooseLane(dt);
	float gap = (place_.x / f_MaxPosX - nowOffset_) * f_MaxAngle;
	object->SetRotation(Euler({_curveFlyRot.At(flight_) * FlightPitch, -gap, gap}));
	place_.x = Approached(place_.x, nowOffset_ * f_MaxPosX, f_xSpeed, dt);
	// On the road flight_ stays at 1, so both curves have to end at 0, or the car would hover or
	// tilt.
	place_.y = _curveFly.At(flight_) * f_FlyHight;

	if (!IsFlying() || (flyScoreTime_ += dt) < FlightScoreGap) return;
	flyScoreTime_ = 0;
	Strike(StrikeType::Enemy, FlightScore, object);
}

/// A finger drags the car by as much as it moves; keys and pads push it for as long as they are held.
void RacePlayer::ChooseLane(float dt) {
	bool byPointer = joystick_ && joystick_->IsPointerDrag();
	if (!joystick_ || !joystick_->IsDrag() || joystick_->mDirection.x == 0) {
		// Aims at where it is, which ends the slide. A finger that is still down keeps its wanted
		// lane for when it moves on.
		nowOffset_ = place_.x / f_MaxPosX;
		if (!byPointer) joyOffset_ = nowOffset_;
		return;
	}
	float knob = joystick_->KnobPosition().x, dragged = knob - std::exchange(joyStart_, knob);
	// A drag is already a distance and needs no dt; a key does: fully pressed for half a second, 1
	// * 2 * 0.5 moves the lane by 1.
	float shift = byPointer ? dragged * 2 * f_JoyMove / joystick_->CanvasSize().x : joystick_->mDirection.x * keyMove * dt;
	// The clamp forgets what is dragged beyond the edge, so turning back works at once.
	joyOffset_ = std::clamp(joyOffset_ + shift, -1.0f, 1.0f);
	nowOffset_ = Approached(nowOffset_, joyOffset_, LaneRate, dt);
}

void RacePlayer::RollOut(float dt) {
	object->SetRotation(glm::slerp(object->Rotation(), Euler({0, RollOutYaw, 0}), Clamp01(RollOutTurnRate * dt)));
	f_MoveSpeed = Approached(f_MoveSpeed, 0, RollOutBrakeRate, dt);
	if (mAnimator) mAnimator->SetBool(GameConstant::AniHashMoving, false);
	if (motor) motor->Stop();
}

// ---- What it meets

void RacePlayer::SmashedBuilding(const Building& building) {
	if (building.b_slowDown) Strike(StrikeType::Breakable);
}

void RacePlayer::SmashedEnemy(SceneObject& struck, DamageInfo& hit) {
	if (auto* worth = struck.GetComponent<RaceScore>())
		Strike(worth->b_Enemy ? StrikeType::Enemy : StrikeType::Breakable, worth->Take(), &struck);
	hit.direction = velocityForward_;
	// Read after Strike, so a crash shortens the throw: 2 * 1 at full speed, 2 * 0.5 after it.
	hit.hitBackDistance = 2 * nowSpeed_;
	hit.dmg = RammingKills;
	if (auto* victim = struck.GetComponent<ActorBase>()) ShowEffect(RunOverEffect(victim->roleType), {struck.Position()});
}

void RacePlayer::Entered(SceneObject& trigger) {
	if (auto* pad = trigger.GetComponent<RaceSpeedUp>()) Strike(pad->strikeTypeB);
}

// Counts as an enemy whatever was hit, since a Breakable would make the car crash from afar.
void RacePlayer::Shot(SceneObject& struck) {
	if (auto* worth = struck.GetComponent<RaceScore>()) Strike(StrikeType::Enemy, worth->Take(), &struck);
}

void RacePlayer::Strike(StrikeType type, int score, const SceneObject* point) {
	if (type == StrikeType::Fly) TakeOff();
	if (type == StrikeType::AddSpeed) Boost();
	if (type == StrikeType::Breakable && !isBoosting_) Crash();
	if (score > 0) Score(score, point ? *point : *object);
}

void RacePlayer::TakeOff() {
	// A second ramp during a flight starts it over; a tween left running would go on writing
	// flight_.
	flying_.Kill();
	landing_.Kill();
	if (comboEnd_) comboEnd_->Pause();
	flight_ = 0;
	flying_ = world->tweens.To(this, 0, 1, f_FlyTime, [this](float part) { flight_ = part; }).Ease(Ease::Linear);
	landing_ = world->After(this, f_FlyTime * AirborneShare, [this] {
		MarkRoad(true);
		if (comboEnd_) comboEnd_->Play();
		Sound2D::PlayEffect("Audio/body/land");
	});
	MarkRoad(false);
	Sound2D::PlayEffect("Audio/world/spring");
}

void RacePlayer::MarkRoad(bool on) {
	for (Trail* marks : {line_left.Get(), line_right.Get()}) {
		if (!marks) continue;
		marks->emitting = on;
		if (on) marks->Clear();
	}
}

void RacePlayer::Boost() {
	// The fade of the last boost may still wait in speedDown_ and would cut the new one short.
	for (const TweenRef& running : {boostEnd_, speedUp_, speedDown_}) running.Kill();
	auto set = [this](float extra) { addSpeed_ = extra; };
	speedUp_ = world->tweens.To(this, addSpeed_, f_AddSpeedUp, BoostRise, set);
	speedDown_ = world->tweens.To(this, f_AddSpeedUp, 0, BoostFade, set).Delay(f_SpeedUpTime);
	isBoosting_ = true;
	// The shield against crashes ends as the fade begins, so the last 1.3 s are fast but
	// unprotected.
	boostEnd_ = world->After(this, f_SpeedUpTime, [this] { isBoosting_ = false; });
	if (ps_SpeedUpEffect) ps_SpeedUpEffect->Play();
	Sound2D::PlayEffect("Audio/weapon/rocket");
}

void RacePlayer::Crash() {
	nowSpeed_ *= f_SpeedLoseTime;
	if (auto* race = RaceStageGenerator::Instance()) race->ShowCrash();
	if (smokes_ < lis_smoke.size())
		if (ParticleEffect* smoke = lis_smoke[smokes_++]) smoke->Play();
}

void RacePlayer::Score(int score, const SceneObject& point) {
	int points = score;
	if (++combo_ >= ShortestCombo) {
		// Integer division: the third strike of 10 gives 10 * 3 * 8 / 100 = 2 extra, the fifth 5.
		points += score * combo_ * (combo_ + 5) / 100;
		if (hudUI) hudUI->ShowCombo(combo_);
	}
	if (auto* race = RaceStageGenerator::Instance()) race->AddScore(points);
	FloatingText::Show(PointsChannel, point.Position() + Up * PointsHeight, "+" + std::to_string(points));
	comboEnd_.Kill();
	comboEnd_ = world->After(this, f_ComboTime, [this] { EndCombo(); }).Real();
}

void RacePlayer::EndCombo() {
	if (std::exchange(combo_, 0) >= ShortestCombo && hudUI) hudUI->HideCombo();
}
