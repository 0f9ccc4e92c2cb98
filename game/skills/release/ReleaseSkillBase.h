#pragma once
#include "engine/core/World.h"
#include "game/core/GameConstant.h"

class Feedback;
class HudUI;
class ParticleEffect;
class PlayerBase;
class SmallWeaponBase;

/// A body's special attack. It charges while the attack is held, is released when that is let go after a full charge, casts
/// for a while and cools down. What it does is up to the kinds in RoleSkills.h.
class ReleaseSkillBase : public Component {
	COMPONENT(ReleaseSkillBase, Component)

public:
	float chargeTime = 2, workingTime = 2, coolDownTime = 0; // s; it cools down once the cast is over
	bool CanInterrupt = false; // it may be released anew in the middle of its cast
	float damageRatio = 1; // of the slime's attack, for each hit
	Ref<Feedback> releaseFeedback; // played at the body
	FIELDS(chargeTime, workingTime, coolDownTime, CanInterrupt, damageRatio, releaseFeedback)

	GameConstant::RoleType roleType = GameConstant::RoleType::Goobin; // of the body that has it
	bool IsCurrentSkill = false; // else it is kept, and only the current one fires it
	bool IsCharging = false; // the attack is held
	bool IsReadyToRelease = false, IsCasting = false;

	bool IsCooldown() const { return leftCoolDownTime_ > 0; }
	bool CanReleaseAttack() const { return !IsCooldown() && (CanInterrupt || !IsCasting); }
	/// It can do without its body.
	virtual bool CanBeKept() const { return true; }
	/// `hudUI` is the bar above its body; may be null.
	virtual void InitReleaseSkill(HudUI* hudUI);
	void Charge();
	/// Releases a full charge, and throws any other away.
	void StopCharge();
	/// Throws the charge away.
	void EndCharge();
	virtual void ReleaseAttack();
	/// The next charge begins with this share.
	void ReduceNextChargeTime(float ratio) { nextReduceChargeRatio_ = ratio; }
	void DestroyReleaseAttack();

protected:
	void OnUpdate(float dt) override;
	/// In each frame of the cast.
	virtual void UpdateReleaseSkill(float dt) { (void)dt; }
	virtual void ReleaseAttackEnd() {}
	/// It casts, and no flood does so in its place.
	bool IsWorking() const { return IsCasting && !isGushing_; }
	/// Its hits count as the skill's, and deal the skill's share of the slime's attack.
	void Prepare(SmallWeaponBase& weapon) const;
	/// Goes to the body that the player steers.
	void FollowBody();
	/// The same, and looks the way that it does.
	void TakeBodyPose();

	Ref<PlayerBase> body_; // whose skill it is; a kept skill outlives it

private:
	void BeginCast();
	void EndCast();
	void ReleaseGush();
	void BeginRealCharge();
	void UpdateCharge(float dt);
	void BecomeReady();
	void ShowCharge(float share) const;

	Ref<HudUI> hudUI_;
	Ref<ParticleEffect> chargeReadyLoopEffect_;
	bool isGushing_ = false;
	bool isRealCharging_ = false; // held, and neither casting nor cooling down
	float currentChargeTime_ = 0, realChargeTime_ = 0, leftWorkingTime_ = 0, leftCoolDownTime_ = 0; // s
	float chargeSpeed_ = 1, nextReduceChargeRatio_ = 0;
};
