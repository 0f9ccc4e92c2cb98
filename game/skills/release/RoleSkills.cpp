/*
 * Gives each kind of charged attack its effect on top of the base's timing. InitReleaseSkill marks
 * the weapons and mostly hides them, ReleaseAttack places and starts them, UpdateReleaseSkill
 * keeps them with the body, and ReleaseAttackEnd puts them away. Each override of the first two
 * calls the base first, because that finds the body and moves the object to it. A kept skill can
 * outlive its body, so body_ is tested before use, while position comes from whichever body is
 * steered now.
 */
#include "game/skills/release/RoleSkills.h"

#include "engine/anim/Animator.h"
#include "engine/anim/Feedback.h"
#include "game/actors/PlayerContainer.h"
#include "game/actors/bodies/Vehicles.h"
#include "game/core/util/TavroUtils.h"
#include "game/weapons/shots/BulletBase.h"
#include "game/weapons/small/SmallWeapons.h"

REGISTER_COMPONENT(ReleaseSkillDoubleGunMan)
REGISTER_COMPONENT(ReleaseSkillRascal)
REGISTER_COMPONENT(ReleaseSkillRPGMan)
REGISTER_COMPONENT(ReleaseSkillShotgunMan)
REGISTER_COMPONENT(ReleaseSkillSniper)
REGISTER_COMPONENT(ReleaseSkillSoldierGun)
REGISTER_COMPONENT(ReleaseSkillSuitGun)
REGISTER_COMPONENT(ReleaseSkillSuitMelee)
REGISTER_COMPONENT(ReleaseSkillTank)
REGISTER_COMPONENT(ReleaseSkillWithPlayer)
REGISTER_COMPONENT(ReleaseSkillWithPlayerMelee)

static constexpr float TrapLifeTime = 999; // s

/// A release's shot that deals a share of the slime's attack.
static BulletData ReleaseShot(float damageRatio) {
	// Worked out at the moment of release; the direct hit and the explosion carry the same damage.
	int damage = PlayerContainer::Instance()->CalculateMasterDmg(damageRatio);
	return {.damage = damage, .explosionDamage = damage, .isReleaseWeapon = true, .isMasterDamage = true};
}
static void PlayRelease(Animator* animator) {
	if (animator) animator->SetTrigger("ReleaseAttack");
}

// ---- Guns that fire for the whole cast

void ReleaseSkillDoubleGunMan::InitReleaseSkill(HudUI* hudUI) {
	ReleaseSkillBase::InitReleaseSkill(hudUI);
	weaponRootGo->SetActive(false);
	// Empty slots go first, since the loop here and the one in each frame of the cast dereference
	// every entry.
	std::erase(rangeWeaponList, nullptr);
	for (auto& weapon : rangeWeaponList) Prepare(*weapon);
}
void ReleaseSkillDoubleGunMan::ReleaseAttack() {
	ReleaseSkillBase::ReleaseAttack();
	weaponRootGo->SetActive(true);
}
void ReleaseSkillDoubleGunMan::UpdateReleaseSkill(float dt) {
	FollowBody();
	// Adds to the present angle: 360 degrees/s over a frame of 0.02 s turns the guns by 7.2
	// degrees. The angle is not reset between casts.
	weaponRootGo->SetRotation(Euler({0, rotateSpeed * dt, 0}) * weaponRootGo->Rotation());
	for (auto& weapon : rangeWeaponList) weapon->Attack();
}
void ReleaseSkillDoubleGunMan::ReleaseAttackEnd() {
	weaponRootGo->SetActive(false);
	ShowEffect(hideEffectPrefab, {weaponRootGo->Position()});
}

void ReleaseSkillSoldierGun::InitReleaseSkill(HudUI* hudUI) {
	ReleaseSkillBase::InitReleaseSkill(hudUI);
	weaponGo->SetActive(false);
	Prepare(*rangeWeapon);
}
void ReleaseSkillSoldierGun::ReleaseAttack() {
	ReleaseSkillBase::ReleaseAttack();
	// Comes before the gun is shown, so that it appears only once the trailing has been set up.
	gun_.Begin(*object);
	weaponGo->SetActive(true);
}
void ReleaseSkillSoldierGun::UpdateReleaseSkill(float dt) { gun_.Aim(*object, *rangeWeapon, rotationSpeed * dt); }
void ReleaseSkillSoldierGun::OnPhysicsStep(float dt) {
	// Physics steps also come outside a cast and during a flood; the base checks this only for
	// UpdateReleaseSkill.
	if (!IsWorking()) return;
	gun_.Follow(*object, dt);
	rangeWeapon->Attack();
}
void ReleaseSkillSoldierGun::ReleaseAttackEnd() {
	weaponGo->SetActive(false);
	ShowEffect(hideEffectPrefab, {weaponGo->Position()});
}

void ReleaseSkillSuitGun::InitReleaseSkill(HudUI* hudUI) {
	ReleaseSkillBase::InitReleaseSkill(hudUI);
	weaponGo->SetActive(false);
	Prepare(*rangeWeapon);
}
void ReleaseSkillSuitGun::ReleaseAttack() {
	ReleaseSkillBase::ReleaseAttack();
	// The base has set only the position. Without this the gun would appear turned the way it was
	// left by the last cast.
	TakeBodyPose();
	weaponGo->SetActive(true);
}
void ReleaseSkillSuitGun::UpdateReleaseSkill(float) {
	TakeBodyPose();
	rangeWeapon->Attack();
}

// ---- Single volleys

void ReleaseSkillShotgunMan::InitReleaseSkill(HudUI* hudUI) {
	ReleaseSkillBase::InitReleaseSkill(hudUI);
	// Not Prepare: that would replace the weapon's own damage by a share of the slime's attack.
	rangeWeapon->IsReleaseWeapon = true;
}
void ReleaseSkillShotgunMan::ReleaseAttack() {
	ReleaseSkillBase::ReleaseAttack();
	TakeBodyPose();
	if (WithPlayerAni && body_) PlayRelease(body_->mAnimator);
	if (fireDelay <= 0) return rangeWeapon->Attack();
	// The object does not follow the body during this cast, so a delayed volley leaves from the
	// place and in the direction taken at release.
	Run(TavroUtils::DelayActionCoroutine([this] { rangeWeapon->Attack(); }, fireDelay));
}

void ReleaseSkillTank::InitReleaseSkill(HudUI* hudUI) {
	ReleaseSkillBase::InitReleaseSkill(hudUI);
	rangeWeapon->IsReleaseWeapon = true;
}
void ReleaseSkillTank::ReleaseAttack() {
	ReleaseSkillBase::ReleaseAttack();
	TakeBodyPose();
	// The turret may point elsewhere than the hull, so its level direction replaces the body's. If
	// the body is gone or is no tank, the pose taken above stands.
	if (auto* tank = body_ ? body_->GetComponent<TankPlayer>() : nullptr)
		object->SetRotation(LookRotation(Flat(tank->mPaotaTrans->Forward())));
	rangeWeapon->Attack();
}

void ReleaseSkillRPGMan::ReleaseAttack() {
	ReleaseSkillBase::ReleaseAttack();
	// The object's position is the body's here only because the base call has just moved it.
	rain.Drop(object->Position(), ReleaseShot(damageRatio));
}

void ReleaseSkillSniper::ReleaseAttack() {
	ReleaseSkillBase::ReleaseAttack();
	// A trap's shot comes from a pool. One kept with flight 7 that now reports 8 is somebody
	// else's shot, so it is forgotten and neither counted nor destroyed below.
	std::erase_if(
	    traps_, [](const Trap& trap) { return !trap.shot || trap.shot->Flight() != trap.flight || !trap.shot->IsFlying(); });
	// With a maximum of 3, the fourth trap removes the first before it is laid. The test for empty
	// guards front() if the maximum is set to 0.
	if (!traps_.empty() && std::ssize(traps_) >= maxTrapCount) {
		traps_.front().shot->OnHitDestroy();
		traps_.erase(traps_.begin());
	}
	BulletData data = ReleaseShot(damageRatio);
	data.explosionRadius = explosionRadius;
	data.isSmallWeapon = data.isHostageSlime = true;
	BulletBase* trap = BulletBase::Launch(mBulletGo, {weaponGo->Position()}, true, data);
	if (!trap) return;
	// Lets the trap lie in wait far beyond the cast; ending the cast does not remove it.
	trap->maxLifeTime = TrapLifeTime;
	traps_.push_back({trap, trap->Flight()});
}

// ---- Blows

void ReleaseSkillRascal::InitReleaseSkill(HudUI* hudUI) {
	ReleaseSkillBase::InitReleaseSkill(hudUI);
	Prepare(*meleeWeapon);
	meleeWeapon->object->SetActive(false);
}
void ReleaseSkillRascal::ReleaseAttack() {
	ReleaseSkillBase::ReleaseAttack();
	// Needed besides SetActive, because ReleaseAttackEnd switches off only the component and
	// leaves the object active.
	meleeWeapon->SetEnabled(true);
	meleeWeapon->object->SetActive(true);
	animator->SetBool("Work", true);
}
void ReleaseSkillRascal::ReleaseAttackEnd() {
	meleeWeapon->SetEnabled(false);
	animator->SetBool("Work", false);
}

void ReleaseSkillWithPlayer::ReleaseAttack() {
	ReleaseSkillBase::ReleaseAttack();
	if (body_) body_->ReleaseAttack();
}

void ReleaseSkillWithPlayerMelee::InitReleaseSkill(HudUI* hudUI) {
	ReleaseSkillBase::InitReleaseSkill(hudUI);
	Prepare(*meleeWeapon);
	meleeWeapon->object->SetActive(false);
	// Looked up once. Without a name, a match or a body it stays null, and the weapon follows the
	// body's position instead.
	if (body_ && !BindBoneName.empty()) bindBone_ = TavroUtils::FindGameObject(body_->object, BindBoneName);
}
void ReleaseSkillWithPlayerMelee::ReleaseAttack() {
	ReleaseSkillBase::ReleaseAttack();
	// Gives the rotation that stays for the whole blow when there is no bone, since FollowBody
	// changes only the position. With a bone, the next line overrides it.
	TakeBodyPose();
	UpdateReleaseSkill(0);
	meleeWeapon->object->SetActive(false); // a kept skill may be fired again in mid-blow
	meleeWeapon->object->SetActive(true);
	if (meleeWeapon->attackFeedback) meleeWeapon->attackFeedback->Play();
	PlayRelease(weaponAnimator);
	// A kept skill whose body is gone still strikes, with the weapon's animation alone.
	if (!body_) return;
	PlayRelease(body_->mAnimator);
	if (!CanRotateWhenRelease) body_->CanRotate = false;
}
void ReleaseSkillWithPlayerMelee::UpdateReleaseSkill(float) {
	if (!bindBone_) return FollowBody();
	Quat turn = bindBone_->Rotation();
	// A bone pitched by 30 degrees and turned by 90 gives a weapon that is level and turned by 90
	// if OnlyFollowRotateY is set.
	object->SetPose({bindBone_->Position(), OnlyFollowRotateY ? Euler({0, EulerOf(turn).y, 0}) : turn});
}
void ReleaseSkillWithPlayerMelee::ReleaseAttackEnd() {
	LetBodyTurn();
	meleeWeapon->object->SetActive(false);
}
// Called at the end of a cast and from OnDisable, so a skill destroyed in mid-blow does not leave
// the body unable to turn. The test of IsCasting keeps an idle skill from touching CanRotate when
// it is disabled.
void ReleaseSkillWithPlayerMelee::LetBodyTurn() {
	if (body_ && IsCasting) body_->CanRotate = true;
}
