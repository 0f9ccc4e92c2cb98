/*
 * Gives the player's body a shield whose charges grow back and a wing that shoots at the nearest
 * enemy. LoadSkill makes both through CreateSkill, which hands the level to InitSkill, where each
 * takes its numbers from a config asset. From then on OnUpdate matches the body's size, and its
 * place if asked, before it passes the time to SkillUpdate. The wing fires from there by itself,
 * while the shield waits for UseShield to spend a charge.
 */
#include "game/skills/FarmSkills.h"

#include "engine/anim/Animator.h"
#include "engine/anim/Feedback.h"
#include "game/actors/PlayerContainer.h"
#include "game/core/GameManager.h"
#include "game/core/SceneInstance.h"
#include "game/enemies/EnemyBase.h"
#include "game/enemies/EnemyContainer.h"
#include "game/run/rules/PlayerGameState.h"
#include "game/skills/rules/SkillControl.h"
#include "game/weapons/InTurn.h"
#include "game/weapons/shots/BulletBase.h"

REGISTER_DATA_ASSET(SkillShieldConfig)
REGISTER_DATA_ASSET(SkillWingConfig)
REGISTER_COMPONENT(SkillBase)
REGISTER_COMPONENT(SkillShield)
REGISTER_COMPONENT(SkillWing)

template <class Prop>
static Prop AtLevel(const std::vector<Prop>& props, int level) {
	// Levels count from 1: with three entries, level 5 becomes min(5, 3) - 1 = 2, the last one.
	// Level 0 would fall outside the list, so CreateSkill turns it away first.
	return props.empty() ? Prop{} : props[std::min(size_t(level), props.size()) - 1];
}

void SkillControl::LoadSkill() {
	if (!WingControl::IsWingScene()) return;
	for (SkillType type : {SkillType::Shield, SkillType::Wing}) SkillBase::CreateSkill(type, GetSkillLevel(type));
}
bool SkillControl::UseShield() {
	auto* shield = SceneInstance<SkillShield>();
	if (!shield || !shield->CanUseSkill()) return false;
	shield->UseSkill();
	return true;
}

SkillBase* SkillBase::CreateSkill(SkillType type, int level) {
	auto* party = PlayerContainer::Instance();
	SceneObject* made =
	    party && level > 0 ? party->world->Instantiate("Prefabs/Skill/Skill_" + ToText(type), {party->object}) : nullptr;
	auto* skill = made ? made->GetComponent<SkillBase>() : nullptr;
	if (!skill) return nullptr;
	// Must be read before OnUpdate overwrites the scale: a prefab of 0.5 on a body of 2 is shown
	// at 1.
	skill->saveScale_ = made->LocalScale().x;
	skill->InitSkill(level);
	return skill;
}
void SkillBase::OnUpdate(float dt) {
	if (SceneObject* body = PlayerContainer::Steered()) {
		if (isFollowPlayer) object->SetPosition(body->Position());
		object->SetLocalScale(body->LocalScale() * saveScale_);
	}
	SkillUpdate(dt);
}

// ---- The shield

void SkillShield::InitSkill(int level) {
	prop_ = AtLevel(OneAsset<SkillShieldConfig>("Config/Skill/Shield").shieldProps, level);
	SetCharges(prop_.shieldNumber);
}
void SkillShield::SetCharges(int charges) {
	charges_ = charges;
	for (size_t i = 0; i < shieldList.size(); i++)
		if (shieldList[i]) shieldList[i]->SetActive(int(i) + 1 == charges);
}
void SkillShield::SkillUpdate(float dt) {
	// The clock stands while the shield is full. A hit during the wait doesn't set it back.
	if (charges_ >= prop_.shieldNumber || (currentTime_ += dt) < prop_.restoreTime) return;
	currentTime_ = 0;
	SetCharges(charges_ + 1);
}
void SkillShield::UseSkill() {
	SetCharges(charges_ - 1);
	if (hitAnimator) hitAnimator->SetTrigger("Hit");
	if (hitFeedBack) hitFeedBack->Play();
}

// ---- The wing

void SkillWing::InitSkill(int level) {
	prop_ = AtLevel(OneAsset<SkillWingConfig>("Config/Skill/Wing").WingProps, level);
	if (wingItemDataSO) TheRun().AddItem(wingItemDataSO.Get());
}
void SkillWing::SkillUpdate(float dt) {
	leftCoolDownTime_ -= dt;
	glider_.Turn(*object, target_, Glider::TurnSpeed * dt);
	if (CanUseSkill()) UseSkill();
}
bool SkillWing::CanUseSkill() {
	auto* room = EnemyContainer::Instance();
	// During the cooldown target_ keeps the last enemy, so that the wing goes on facing it.
	if (leftCoolDownTime_ > 0 || !room) return false;
	EnemyBase* enemy = room->GetNearestTarget(object->Position(), searchRange);
	target_ = enemy ? enemy->object : nullptr;
	return enemy;
}
void SkillWing::UseSkill() {
	if (!GameManager::IsPlaying()) return;
	leftCoolDownTime_ = prop_.cooldown;
	Run(Volley());
}
Task SkillWing::Volley() {
	co_await NextFrame();
	if (!target_) co_return;
	// Taken once, so the whole volley flies at this point even if the enemy moves on; the muzzle
	// is read anew for each shot.
	Vec3 aim = target_->Position() + Up;
	BulletData data{.damage = prop_.damage,
	    .startSpeed = prop_.bulletSpeed,
	    .IsFollow = IsFollow,
	    .followCurve = followCurve,
	    .followRange = followRange,
	    .isSmallWeapon = true,
	    .isHostageSlime = true};
	Task volley = InTurn(*world, prop_.bulletNumber, prop_.bulletDelay, [&](int) {
		BulletBase::Launch(mBulletGo, {mMuzzleGo->Position(), LookRotation(aim - mMuzzleGo->Position())}, true, data);
		// Each shot restarts the wait, so it counts from the last one: with the defaults, 1 + 0.05
		// = 1.05 s.
		leftCoolDownTime_ = prop_.cooldown + prop_.bulletDelay;
	});
	co_await volley;
}
