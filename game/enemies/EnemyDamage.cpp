// How an enemy takes a hit, step by step, and how it dies.
#include <algorithm>
#include <cmath>

#include "engine/anim/Feedback.h"
#include "engine/anim/FloatingText.h"
#include "engine/render/Camera.h"
#include "game/actors/PlayerContainer.h"
#include "game/actors/PropHolder.h"
#include "game/core/GameApplication.h"
#include "game/core/GameManager.h"
#include "game/core/PoolManager.h"
#include "game/core/sound/Sound3D.h"
#include "game/core/util/Numbers.h"
#include "game/core/util/TavroUtils.h"
#include "game/data/GameConfig.h"
#include "game/data/GameData.h"
#include "game/data/SettingData.h"
#include "game/effects/DeadRagdoll.h"
#include "game/effects/HurtEffect.h"
#include "game/enemies/EnemyBase.h"
#include "game/enemies/EnemyContainer.h"
#include "game/enemies/EnemyRewards.h"
#include "game/flow/rooms/ModeCalls.h"
#include "game/flow/rules/DifficultDataControl.h"
#include "game/flow/rules/EndlessStageControl.h"
#include "game/missions/rules/TaskManager.h"
#include "game/run/rules/PlayerGameState.h"
#include "game/skills/debuffs/DebuffHolder.h"
#include "game/skills/items/ItemSkillControl.h"
#include "game/skills/release/ReleaseSkillControl.h"
#include "game/skills/upgrades/BlindBox.h"
#include "game/skills/upgrades/Parasite.h"
#include "game/skills/upgrades/Smile.h"
#include "game/ui/hud/HpBarControl.h"
#include "game/ui/hud/HudUI.h"
#include "game/weapons/Weapon.h"
#include "game/weapons/shots/BulletBase.h"

using namespace GameConstant;

namespace {
// Channels of the floating numbers.
constexpr int FriendChannel = 0, PlainChannel = 1, HostageChannel = 2, CriticalChannel = 4, SuperCriticalChannel = 8,
              ShieldChannel = 9, TrueDamageChannel = 10;

// EndBossRoom looks the dead boss up here; a role that isn't listed fires no task.
constexpr std::pair<RoleType, TaskName> BossTasks[] = {{RoleType::Frankenstein, TaskName::KillFrankenstein},
    {RoleType::Pumpkin, TaskName::KillPumpkin}, {RoleType::Snowman, TaskName::KillSnowman}, {RoleType::UFO, TaskName::KillUFO},
    {RoleType::Virus, TaskName::KillVirus}};

float Effect(ItemEffectType type) { return TheRun().GetEffectValue(type); }
bool Use(ItemEffectType type, int value = 0) { return ItemSkillControl::UseSkill(type, value); }
bool UseAt(ItemEffectType type, Vec3 at, int value = 0) { return ItemSkillControl::UseSkill(type, at, value); }

// The first match wins: a rescued slime's hit comes before any critical, and a critical before the
// element, so a burning critical goes to channel 4 and not 20.
int ChannelOf(const DamageInfo& hit, bool critical) {
	if (hit.isHostageSlime) return HostageChannel;
	if (hit.isSuperCritical) return SuperCriticalChannel;
	if (critical) return CriticalChannel;
	switch (hit.damageType) {
		case DamageType::Fire: return 20;
		case DamageType::Poison: return 21;
		case DamageType::ChainConduct: return 30;
		case DamageType::ChainMelt: return 31;
		case DamageType::ChainPlague: return EnemyBase::PlagueChannel;
		case DamageType::ThunderSpear: return 40;
		default: return PlainChannel;
	}
}

/// By an attacker that isn't hypnotized, nor a rescued slime.
bool IsDirect(const DamageInfo& hit) { return hit.attacker && !hit.attacker->IsHypnotized && !hit.isHostageSlime; }

/// How often a thunder tag passes on to wet enemies, 0 to 1.
float ConductChance(const DamageInfo& hit) {
	// The order decides: a release weapon with a direct attacker still gets 3%, not 10%. Hits
	// without an attacker, or by a hypnotized one or a rescued slime, fall through to the later
	// rates, and to certainty if no weapon flag is set.
	if (IsDirect(hit)) return 0.03f;
	if (hit.isReleaseWeapon) return 0.1f;
	return hit.isWingWeapon ? 0.25f : 1;
}

/// What items add against enemies in full health, and against those who have little left.
void ApplyHealthItems(DamageInfo& hit, ConditionType condition, int executeDamage) {
	for (auto& [item, count] : TheRun().GetConditionEffects(condition))
		for (auto& effect : item->effects) {
			// Replaces the damage instead of raising it, so a bonus handled earlier in the loop is
			// lost and a later one multiplies the new value. An executeDamage of 0 switches
			// execution off.
			if (effect.effectType == ItemEffectType::EffectExecute && executeDamage > 0) hit.dmg = executeDamage;
			// Copies add up before they multiply: two of an item worth 0.25 make 1.5, so 100
			// becomes 150.
			if (effect.effectType == ItemEffectType::EffectEnemyDamageUp)
				hit.dmg = CeilMul(effect.effectValue * float(count) + 1, hit.dmg);
		}
}

/// The elites of the crazy stage leave the bar of the screen to its boss.
bool HasScreenBar(const EnemyBase& enemy) {
	return enemy.IsBoss() && (enemy.IsCrazyStageBoss || GameData::CurrentGameType() != GameType::CrazyStage);
}
} // namespace

void EnemyBase::ShowDamage(int damage, int channel) {
	// An enemy with 200 health has a whole of 20, so a hit of 10 weighs 0.5; for a boss with the
	// same health the whole is 2. The floor of 1 below keeps tiny health values from dividing by
	// almost nothing.
	float whole = float(MaxHp) * (IsBoss() ? 0.01f : 0.1f); // from this share on a hit's number is as large as it gets
	ShowDamage(std::to_string(damage), channel, float(damage) / std::max(whole, 1.f));
}

void EnemyBase::ShowDamage(const std::string& text, int channel, float weight) {
	if (!SettingData::Instance()->IsFloatingNumberOn) return;
	Vec3 at = object->Position();
	if (IsBoss() && roleType == RoleType::Virus && channel != FriendChannel) at += Vec3(0, 7, -5);
	FloatingText::Show(channel, at, text, object, weight);
}

void EnemyBase::TakeDamage(DamageInfo hit) {
	// Dead lowers IsActive first of all, so whatever a death sets off can't hurt the dying enemy
	// again by this way.
	if (IsInvincible || IsAdEnemy || !IsActive || (playerContainer_ && playerContainer_->IsAttackDisable)) return;
	if (IsStaticProp() && GameData::CurrentGameType() != GameType::Race) return;
	// Leaves before the shield, the bonuses and the skills: those are for foes, and FriendHit
	// takes the damage as it comes.
	if (IsFriend) return FriendHit(hit);
	// One point of shield swallows one hit, however strong. The new DamageInfo carries only what
	// the body needs to react, and since this returns early, no health is lost, no skill answers
	// and lastHit stays as it was.
	if (difficultShield_ >= 1) {
		difficultShield_--;
		ShowDamage("0", ShieldChannel);
		return Hit({.hitPoint = hit.hitPoint, .direction = hit.direction, .hitBackDistance = hit.hitBackDistance});
	}
	// Skills and status effects that the hit sets off may end the enemy before the hit itself arrives.
	int life = life_;
	bool critical = ApplyBonuses(hit);
	// Either step may kill the enemy or turn it to the player's side. Going on would then charge
	// this hit to a body that is no longer the foe it was aimed at.
	if (!IsStillFoe(life) || !ApplyTags(hit)) return;
	if (IsCantMove())
		if (float more = Effect(ItemEffectType::StateNotMoveDamageBonus); more > 0) hit.dmg = CeilMul(more + 1, hit.dmg);
	// These factors multiply one after the other: 100 with 0.5 for an enemy that can't move is
	// 150, and with 0.5 more for a hypnotized attacker 225.
	if (hit.attacker && hit.attacker->IsHypnotized) hit.dmg = CeilMul(1 + Effect(ItemEffectType::HypnotizedDamageUp), hit.dmg);

	// Health stops at 0, while the number on screen shows the full hit, overkill included.
	CurrentHp = std::max(0, CurrentHp - hit.dmg);
	if (HasScreenBar(*this)) {
		if (auto* bars = HpBarControl::Instance()) bars->UpdateBossHealth(this, true);
	} else if (hudUI) {
		hudUI->UpdateHealth(false);
	}
	if (hit.dmg >= 1 && GameData::CurrentGameType() != GameType::Race) ShowDamage(hit.dmg, ChannelOf(hit, critical));
	if (critical) Sound3D::PlayEffect(hit.hitPoint, "Audio/weapon/critical");
	// Runs after the health is written, so a hit made by one of these skills starts from the
	// reduced value. It may finish the enemy by itself, which is why the check follows.
	SetOffSkills(hit, critical);
	if (!IsStillFoe(life)) return;

	auto* smile = hit.damageType == DamageType::Smile ? UpgradeSkillSmile::Held() : nullptr;
	// A boss can't be won over, nor can somebody whom this hit has already brought to 0.
	if (smile && !IsBoss() && CurrentHp > 0 && smile->CheckChangeToFans(this)) {
		ChangeToFans();
		smile->AddFans(this);
	}
	// Only for survivors, and it may take the last health itself, so the next line asks again
	// instead of using an else.
	if (CurrentHp > 0) TakeTrueDamage();
	if (CurrentHp > 0) return Hit(hit);
	// Both are set off while the enemy is still registered in its room, before Dead takes it off.
	UseAt(ItemEffectType::Executioner, object->Position());
	UseAt(ItemEffectType::EffectWeaponDarts, object->Position());
	// The two skills above may have ended or changed the enemy. Dead follows only if life_ is what
	// it was when the hit began and the health is still 0.
	if (life == life_ && CurrentHp == 0) Dead(hit);
}

void EnemyBase::FriendHit(DamageInfo hit) {
	lastHit = hit;
	CurrentHp = std::max(0, CurrentHp - hit.dmg);
	ShowDamage(hit.dmg, FriendChannel);
	if (hudUI) hudUI->UpdateHealth(false);
	if (CurrentHp > 0)
		Hit(hit);
	else
		Dead(hit);
}

/// Everything that makes the hit stronger before its tags count; true when it is a critical one.
bool EnemyBase::ApplyBonuses(DamageInfo& hit) {
	// Full health is tested before anything is subtracted, so this is for the opening hit. An
	// execution here sets the damage to 999.
	if (CurrentHp == MaxHp) ApplyHealthItems(hit, ConditionType::CalcEnemyFullHp, 999);
	// Strictly less than a fifth: of 100 health, 19 qualifies and 20 does not. An execution deals
	// exactly what is left, and the 0 passed for a boss protects it from that but leaves it open
	// to the damage bonus.
	if (float(MaxHp) * 0.2f > float(CurrentHp)) ApplyHealthItems(hit, ConditionType::CalcEnemyLowHp, IsBoss() ? 0 : CurrentHp);
	if (playerContainer_) hit.dmg = CeilMul(1 + playerContainer_->CalculateDistanceDmg(object), hit.dmg);
	// The more the enemy is slowed, the more it hurts: at a speed of 0.5 and an effect of 0.5 the
	// factor is 1.25.
	float slowed = GetSpeedModifier();
	if (slowed < 1 && TheRun().HaveEffect(ItemEffectType::SpeedDamage))
		hit.dmg = CeilMul((1 - slowed) * Effect(ItemEffectType::SpeedDamage) + 1, hit.dmg);
	// Bonus and reduction are summed before they multiply: 0.25 less 0.5 leaves 0.75, so 100
	// becomes 75. The floor of 1 holds even when the reduction outweighs everything.
	if (hit.isReleaseWeapon)
		hit.dmg = std::max(1,
		    CeilMul(1 + Effect(ItemEffectType::EffectReleaseDamageBonus) - ReleaseSkillControl::CalculateReleaseDamageReduce(),
		        hit.dmg));
	if (hit.damageType == DamageType::BlindBox) {
		int count = debuffHolder ? int(debuffHolder->Debuffs().size()) : 0;
		// Each status effect on the enemy counts: three of them at 0.25 give a factor of 1.75.
		// Without a holder the count is 0 and the damage stays as it is.
		hit.dmg = CeilMul(Effect(ItemEffectType::BlindBox_Branch03) * float(count) + 1, hit.dmg);
		if (auto* boxes = UpgradeSkillBlindBox::Held()) boxes->DebuffExplosion(object->Position(), count);
	}
	// Quantum turns the critical rate into extra damage as well: a rate of 0.25 adds 0.5, so with
	// a criticalDamage of 0.5 a critical hit does double.
	float extra = hit.criticalDamage + (TheRun().HaveEffect(ItemEffectType::Quantum) ? 2 * hit.criticalRate : 0);
	bool critical = hit.criticalRate > 0 && world->random.Chance(hit.criticalRate);
	if (critical) hit.dmg = CeilMul(extra + 1, hit.dmg);
	if (!CanHitBack) hit.hitBackDistance = 0;
	if (IsDirect(hit)) {
		UseAt(ItemEffectType::LightningChain, object->Position());
		UseAt(ItemEffectType::Arcane, object->Position());
	}
	if (hit.damageType == DamageType::ChainMelt && TheRun().HaveEffect(ItemEffectType::Unfreeze)) AddUnFreezeState();
	if (world->time.now < thawedUntil_) hit.dmg = std::max(1, CeilMul(1 - unfreezeDefenseReduce, hit.dmg));
	return critical;
}
// A new melt starts the time afresh and doesn't add to what was left.
void EnemyBase::AddUnFreezeState() { thawedUntil_ = world->time.now + unfreezeTime; }

/// Turns the hit's tags into status effects and bonuses; false when that ended the enemy.
bool EnemyBase::ApplyTags(DamageInfo& hit) {
	int life = life_;
	auto* room = EnemyContainer::Instance();
	for (size_t i = 0; i < hit.damageTags.size(); i++) {
		DamageTag tag = hit.damageTags[i];
		if (debuffHolder) debuffHolder->AddDebuffByItemTag(tag.itemTag, tag.triggerRatio);
		// The damage passed on is the one before CalculateTagDamage, which runs after the loop, so
		// the wet enemies don't get this hit's tag bonuses through it.
		if (tag.itemTag == ItemTag::Thunder && room && world->random.Chance(ConductChance(hit))) room->ChainConduct(hit.dmg);
		// Asked after each tag, because a status effect or the chain may have ended the enemy, and
		// the remaining tags must not land on it.
		if (!IsStillFoe(life)) return false;
	}
	if (room) room->CalculateTagDamage(hit);
	// Kept for LeaveRagdoll, which reads direction and push from it. The factors that TakeDamage
	// applies after this are not in it.
	lastHit = hit;
	if (hit.damageType != DamageType::ChainConduct) return true;
	if (TheRun().HaveEffect(ItemEffectType::Share) && room)
		if (EnemyBase* other = room->GetRandomTargetInRange(object->Position(), 5); other && other->debuffHolder)
			other->debuffHolder->AddDebuff(DebuffType::Water, 1);
	if (TheRun().HaveEffect(ItemEffectType::ThunderSpear)) CheckThunderSpear(hit);
	return IsStillFoe(life);
}

void EnemyBase::CheckThunderSpear(DamageInfo& hit) {
	double now = world->time.realNow;
	// Counts conducted hits that follow each other within the interval, measured in real time so
	// that slow motion doesn't stretch it. At a bonus of 0.25 the factors are 1.25, 1.5, 1.75 and,
	// on the fourth, 2. That fourth hit also throws the spear and sets the count back to 0.
	thunderSpearCount_ = now - lastThunderSpearTime_ > thunderSpearInterval ? 1 : thunderSpearCount_ + 1;
	lastThunderSpearTime_ = now;
	hit.dmg = CeilMul(thunderSpearDamageBonus * float(thunderSpearCount_) + 1, hit.dmg);
	if (thunderSpearCount_ <= 3) return;
	thunderSpearCount_ = 0;
	if (ItemSkillBase* spear = ItemSkillControl::GetSkill(ItemEffectType::ThunderSpear)) { // no chance, no interval
		spear->object->SetPosition(object->Position());
		spear->UseSkill(0);
	}
	Use(ItemEffectType::Frighten);
}

/// The skills that answer a hit.
void EnemyBase::SetOffSkills(const DamageInfo& hit, bool critical) {
	TheRun().TriggerCondition(ConditionType::OnEnemyHurt, 0);
	Vec3 here = object->Position();
	// Weapon skills need a shooter, so damage without an attacker can't set them off, and small
	// weapons are left out too.
	if (hit.attacker && !hit.isSmallWeapon) {
		UseAt(ItemEffectType::ItemSkillLuckyStar, here);
		UseAt(ItemEffectType::EffectWeaponShotgun, here, hit.dmg);
		Use(ItemEffectType::EffectWeaponSMG);
		Use(ItemEffectType::EffectWeaponStaff);
		Use(ItemEffectType::EffectWeaponMotor);
		UseAt(ItemEffectType::EffectWeaponLeaf, here);
		Use(ItemEffectType::EffectWeaponTank);
		Use(ItemEffectType::EffectWeaponDoubleGun);
		UseAt(ItemEffectType::EffectWeaponLaser, here);
	}
	if (!critical) return;
	TheRun().TriggerCondition(ConditionType::OnCritic, float(hit.dmg));
	if (TheRun().GetEffectCount(ItemEffectType::EffectHolylight) < 1 || world->random.Int(0, 100) > 49 || !hit.attacker) return;
	if (!TavroUtils::CanClick("holylight", 1.5f)) return;
	// The light may arrive later than the hit, so the lambda holds a Ref to the enemy and a copy
	// of the place. If the target has gone by then, the light goes straight back to the pool.
	PoolManager::CreatePoolAsync(
	    "Prefabs/Weapon/Bullet/skill_bullet/bullet_holylight", nullptr, [self = Ref(this), here](SceneObject* light) {
		    auto* bullet = light->GetInChildren<BulletBase>();
		    if (!self || !self->object->IsActive() || !bullet) return PoolManager::RecycleObj(light);
		    light->SetPosition(here);
		    bullet->InitBullet(true, Forward, {.damageType = DamageType::Bullet});
		    bullet->SetTarget(self->object);
	    });
}

void EnemyBase::TakeTrueDamage() {
	if (!DifficultDataControl::HaveInsure(InsuranceType::TrueDamage)) return;
	// Needs at least 60% of the health and a roll of 0 or 1, so it is rare and strikes healthy
	// enemies.
	if (float(CurrentHp) / float(MaxHp) < 0.6f || world->random.Int(0, 100) > 1) return;
	// A share of the full health, not of what is left: 0.25 of 200 takes 50, whatever the hit did.
	int damage = CeilMul(DifficultDataControl::GetInsureValue(InsuranceType::TrueDamage), MaxHp);
	CurrentHp = std::max(0, CurrentHp - damage);
	ShowDamage(damage, TrueDamageChannel);
}

void EnemyBase::Hit(const DamageInfo& hit) {
	if (hurtEffect_) hurtEffect_->Hurt();
	if (hitFeedback_)
		hitFeedback_->PlayAt(hit.hitPoint, hit.isSmallWeapon ? world->random.Range(0.1f, 0.2f) : world->random.Range(0.8f, 1));
	if (GameData::CurrentGameType() == GameType::Potato || !scaleModelTrans) return;
	punch_.Kill();
	// The old punch is stopped and the saved size restored first; otherwise quick hits would each
	// start from a half-swollen body and the size would drift.
	scaleModelTrans->SetLocalScale(saveScale_);
	punch_ = world->tweens.PunchScale(scaleModelTrans, Vec3(0.1f), 0.1f);
}

void EnemyBase::Impulse(Vec3 hitForce) {
	if (GameData::CurrentGameType() != GameType::Potato && hitForce != Vec3(0) && TavroUtils::CanClick("Impulse", 0.2f))
		world->Get<Cameras>().Push(hitForce, 0.1f);
}

// ---- Death

void EnemyBase::Dead(const DamageInfo& hit) {
	// A body that the player controls doesn't die here, and removed_ and dying_ make a second call
	// do nothing.
	if (IsInvincible || IsControlled || removed_ || dying_) return;
	dying_ = true; // what its death sets off may strike it again
	IsActive = false;
	CurrentHp = 0;
	Impulse(Normalized(Flat(hit.direction)) * hit.screenShake);
	// Comes before the revival below, so an enemy who rises as a friend has already been counted
	// as a kill and may have won the room.
	if (enemyContainer_) enemyContainer_->RemoveEnemy(this);
	if (IsFriend) return OnLeaveFriend();
	if (!IsBoss() && debuffHolder && debuffHolder->HaveDebuff(DebuffType::ChainPlague) &&
	    TheRun().HaveEffect(ItemEffectType::Revive)) {
		// Both flags go back, or the new friend could neither be hurt nor die later.
		dying_ = false;
		IsActive = true;
		ChangeToFriend();
	} else {
		Trigger(EnemyActionTrigger::Dead);
		ShowDeathBlow(hit);
	}
	if (hit.isReleaseWeapon) TheRun().TriggerCondition(ConditionType::OnReleaseSkillKill, 0);
	TheRun().TriggerCondition(ConditionType::OnEnemyKill, 0);
}

void EnemyBase::ShowDeathBlow(const DamageInfo& hit) {
	if (hit.damageType != DamageType::None && hitFeedback_) {
		// Taking the pointer out of the member keeps later code from using a feedback that no
		// longer belongs to this body and is destroyed 2 seconds on.
		Feedback* last = std::exchange(hitFeedback_, nullptr);
		last->object->SetParent(nullptr); // it plays on without the body
		last->PlayAt(hit.hitPoint);
		world->Destroy(last->object, 2);
		Sound3D::PlayEffect(hit.hitPoint, "Audio/body/die");
		GameApplication::Instance()->TapticImpact(VTApplication::TapticImpactType::Heavy);
	}
	if (hit.killSlowMotion && GameData::CurrentGameType() != GameType::Potato) TavroUtils::SlowMotion(0.2f, 0.5f);
}

void EnemyBase::LeaveRagdoll() {
	if (!object->IsActive()) return;
	// Uses lastHit and not the hit given to Dead, so an enemy felled by KillAllEnemy with an empty
	// hit still flies the way its last blow pushed it.
	Vec3 force = lastHit.direction * lastHit.hitBackDistance * GameConfig::Instance()->enemyDeadForceMulti;
	Vec3 scale = IsBoss() ? saveScale_ : Vec3(1);
	if (IsCancelControl)
		DeadRagdoll::CreateDeadShit(object, scale);
	else
		DeadRagdoll::CreateDeadEnemy(roleType, object, force, scale);
}

// The order matters: the ragdoll and the rewards both need the object to be active, so they come
// before DestroyOnly. EndBossRoom is last because it kills everybody else in the room.
void EnemyBase::OnEnterDead(int) {
	if (deadWeapon && !IsFriend) {
		IsAttacking = false;
		deadWeapon->Attack();
	}
	Vec3 here = object->Position();
	if (!IsFriend) LeaveRagdoll();
	auto* room = EnemyContainer::Instance();
	if (TheRun().HaveEffect(ItemEffectType::EffectFaceHugger) && !IsStaticProp() && room)
		PoolManager::CreatePoolAsync(
		    "Prefabs/Weapon/Bullet/skill_bullet/weapon_facehugger", room->object, [here](SceneObject* hugger) {
			    if (auto* control = hugger->GetComponent<FaceHuggerControl>()) control->SetNavPos(here);
		    });
	if (!IsStaticProp()) UseAt(ItemEffectType::Parasite, here);
	EnemyRewards::Pay(*this, dropResGo ? dropResGo->Position() : here);
	// A body that the slime has spat out is not added to the run's kill number.
	if (!IsCancelControl) TheRun().enemyKillNumber++;
	if (!IsFriend) DestroyOnly();
	if (IsBoss()) EndBossRoom();
}

void EnemyBase::EndBossRoom() {
	if (auto* bars = HpBarControl::Instance(); bars && HasScreenBar(*this)) bars->BossDisable();
	for (auto [role, task] : BossTasks)
		if (role == roleType) TaskManager::TaskFireOnce(task);
	TheRun().TriggerCondition(ConditionType::OnBossKill, 0);
	GameType type = GameData::CurrentGameType();
	// In the crazy stage an elite's death doesn't end the room; that takes the stage's own boss in
	// a city battle.
	if (type == GameType::CrazyStage && !(IsCrazyStageBoss && ModeCalls::IsCityBattle())) return;
	// A part that is finished already must not be finished a second time.
	if (type == GameType::EndlessStage && EndlessStageControl::Instance()->IsCurrentLevelPartFinish()) return;
	if (auto* room = EnemyContainer::Instance()) room->KillAll();
}
