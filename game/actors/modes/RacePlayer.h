#pragma once
#include "game/actors/PlayerBase.h"
#include "game/weapons/arms/Ramming.h"

class Trail;

/// The car in a race. It drives along z by itself and the player slides it sideways; what it hits scores, slows it, speeds
/// it up or throws it into the air. Its time never runs out.
class RacePlayer : public PlayerBase, public IRacer {
	COMPONENT(RacePlayer, PlayerBase)

public:
	CLASS_ENUM(StrikeType, Enemy, Breakable, AddSpeed, Fly)

	float f_MoveSpeed = 0; // m/s
	float f_AddForce = 30; // 1/s, at which it comes up to speed
	float f_MaxPosX = 10; // m to either side
	float f_MaxAngle = 45; // degrees of tilt, were it that far off its lane
	float f_xSpeed = 20; // 1/s, at which it follows its lane
	float f_JoyMove = 1; // at 1, a drag over half the stick's field goes from the middle to the edge
	float keyMove = 2; // times a second that keys and pads go that way
	float f_Drifting = 10, f_MaxDrifting = 0.5f; // rate at which its heading straightens, and the least factor on that
	float f_SpeedLoseTime = 0.5f; // the share of its speed that a crash leaves
	float f_AddSpeedUp = 2, f_SpeedUpTime = 5; // what a boost adds, in times its speed; s
	float f_FlyHight = 10, f_FlyTime = 3; // m, s
	Curve _curveFly, _curveFlyRot; // height and pitch over a flight
	float f_ComboTime = 0.2f; // real s between two strikes of a combo
	Ref<ParticleEffect> ps_SpeedUpEffect;
	std::vector<Ref<ParticleEffect>> lis_smoke; // one more after each crash
	Ref<Trail> line_left, line_right; // tyre marks
	Ref<AudioSource> motor;
	Ref<SceneObject> mPaotaTrans; // the turret
	float paotaRotateSpeed = 600; // degrees/s
	FIELDS(f_MoveSpeed, f_AddForce, f_MaxPosX, f_MaxAngle, f_xSpeed, f_JoyMove, keyMove, f_Drifting, f_MaxDrifting,
	    f_SpeedLoseTime, f_AddSpeedUp, f_SpeedUpTime, f_FlyHight, f_FlyTime, _curveFly, _curveFlyRot, f_ComboTime,
	    ps_SpeedUpEffect, lis_smoke, line_left, line_right, motor, mPaotaTrans, paotaRotateSpeed)

	bool b_GameEnd = false; // it is over the finish line, and rolls out

	/// The points rise from `point`.
	void Strike(StrikeType type, int score = 0, const SceneObject* point = nullptr);
	float Speed() const { return f_MoveSpeed * (nowSpeed_ + addSpeed_); } // m/s
	bool IsFlying() const { return flight_ < 1; }

	void InitProperty() override;
	void StartControl(EnemyBase* enemy) override;
	void StartMoving() override;
	bool HaveDashSkill() const override { return false; }

private:
	void OnUpdate(float dt) override;
	void OnPhysicsStep(float dt) override;
	void UpdateAttachDuration(float dt) override;
	void SmashedBuilding(const Building& building) override;
	void SmashedEnemy(SceneObject& struck, DamageInfo& hit) override;
	void Entered(SceneObject& trigger) override;
	void Shot(SceneObject& struck) override;

	void ChooseLane(float dt);
	void Drive(float dt);
	void RollOut(float dt);
	void TakeOff();
	void MarkRoad(bool on);
	void Boost();
	void Crash();
	void Score(int score, const SceneObject& point);
	void EndCombo();

	Vec3 place_{0, 0, 0}; // its own record, for nothing that it hits may push it
	Vec3 velocityForward_{0, 0, 1};
	float nowSpeed_ = 0, addSpeed_ = 0; // times f_MoveSpeed
	float joyStart_ = 0; // units, the knob at the last step
	float joyOffset_ = 0, nowOffset_ = 0; // the lane that is wanted, and the same smoothed: -1 to 1
	float flight_ = 1, flyScoreTime_ = 0; // 0 to 1; s
	bool isBoosting_ = false;
	int combo_ = 0;
	size_t smokes_ = 0;
	Quat turretRotation_ = NoRotation;
	TweenRef comboEnd_, boostEnd_, speedUp_, speedDown_, flying_, landing_;
};
