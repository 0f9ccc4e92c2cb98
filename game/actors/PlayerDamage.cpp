// How the player's bodies take hits, heal, die, and are left.
#include <algorithm>

#include "engine/anim/Feedback.h"
#include "engine/anim/FloatingText.h"
#include "engine/physics/Collider.h"
#include "engine/physics/Physics.h"
#include "engine/render/Camera.h"
#include "game/actors/LastMoment.h"
#include "game/actors/PlayerBase.h"
#include "game/actors/PlayerContainer.h"
#include "game/actors/PossessedLook.h"
#include "game/actors/QuibPlayer.h"
#include "game/core/GameApplication.h"
#include "game/core/GameManager.h"
#include "game/core/PoolManager.h"
#include "game/core/util/Numbers.h"
#include "game/core/util/TavroUtils.h"
#include "game/data/GameData.h"
#include "game/data/tables/StringTemplate.h"
#include "game/effects/DeadRagdoll.h"
#include "game/effects/HurtEffect.h"
#include "game/effects/PlaceEffect.h"
#include "game/enemies/EnemyBase.h"
#include "game/enemies/EnemyContainer.h"
#include "game/flow/rules/DifficultDataControl.h"
#include "game/run/rules/PlayerGameState.h"
#include "game/skills/FarmSkills.h"
#include "game/skills/items/ItemSkillControl.h"
#include "game/skills/release/ReleaseSkillControl.h"
#include "game/skills/upgrades/GoldSkills.h"
#include "game/skills/upgrades/Pylons.h"
#include "game/ui/hud/ControlPanel.h"
#include "game/ui/hud/HpBarControl.h"
#include "game/ui/hud/HudUI.h"
#include "game/weapons/shots/BulletBase.h"

using namespace GameConstant;

namespace {
// Channels of the floating texts.
constexpr int DamageChannel = 0, DodgeChannel = 6, ImmuneChannel = 7, InvincibleChannel = 9;

bool Holds(ItemEffectType type) { return TheRun().GetEffectCount(type) > 0; }

void ShowText(const PlayerBase& body, int channel, const std::string& text) {
	FloatingText::Show(channel, body.object->Position() + Up, text, body.object);
}
void ShowKey(const PlayerBase& body, int channel, const char* key) { ShowText(body, channel, StringTemplate::TextOf(key)); }

void Vibrate() {
	if (auto* device = GameApplication::Instance()) device->TapticImpact(VTApplication::TapticImpactType::Heavy);
}

/// Sends a pooled skill shot off once it is there.
void Shoot(const std::string& name, Vec3 at, Vec3 direction, const BulletData& data) {
	// The callback copies what it needs, since the shot may arrive after the caller has returned
	// and its locals are gone.
	PoolManager::CreatePoolAsync("Prefabs/Weapon/Bullet/skill_bullet/" + name, nullptr, [=](SceneObject* made) {
		made->SetPose({at, LookRotation(direction)});
		if (auto* bullet = made->GetInChildren<BulletBase>()) bullet->InitBullet(true, direction, data);
	});
}
} // namespace

// ---- Hits

bool PlayerBase::Dodges(const DamageInfo& hit) {
	// The star light skill settles the matter by itself; the roll against Dodge is made only when
	// it fails and Dodge is above 0. A true result ends TakeDamage before any counter, shield or
	// loss.
	bool starLight = ItemSkillControl::UseSkill(ItemEffectType::ItemSkillStarLight, 0);
	if (!starLight && !(Dodge > 0 && world->random.Chance(Dodge))) return false;
	ShowKey(*this, DodgeChannel, "@MMFloatingText:PlayerMiss");
	TheRun().TriggerCondition(ConditionType::OnDodge, 0);
	if (!hit.attacker) return true;
	Vec3 here = object->Position();
	if (Holds(ItemEffectType::EffectArcaneBlast))
		Shoot("bullet_arcaneblast", here, Forward, {.damageType = DamageType::Explosion});
	if (Holds(ItemEffectType::EffectFlashCounter)) {
		auto* room = EnemyContainer::Instance();
		auto* enemy = room ? room->GetNearestTarget(here, 20) : nullptr;
		Vec3 from = here + Up;
		Shoot("bullet_flashcounter", from, enemy ? Normalized(enemy->object->Position() - from) : Forward,
		    {.damageType = DamageType::Bullet,
		        .IsFollow = true,
		        .followCurve = Curve::Linear({{0, 1}, {1, 1}}),
		        .followRange = 50,
		        .multiHit = true,
		        .multiHitInterval = 0.3f});
	}
	return true;
}

// Runs after the dodge has failed and before shields are asked, so these shots go off even when
// the hit then costs nothing.
void PlayerBase::CounterHit(const DamageInfo& hit) {
	if (!hit.attacker) return;
	Vec3 here = object->Position(), there = hit.attacker->object->Position();
	if (Holds(ItemEffectType::EffectLightningShield))
		Shoot(
		    "bullet_lightning", there, Forward, {.damageType = DamageType::Explosion, .damageTags = {{ItemTag::Thunder, 0.25f}}});
	if (Holds(ItemEffectType::EffectGroundSlash) && world->random.Int(0, 100) <= 69)
		Shoot("bullet_groundslash", here, Normalized(there - here), {.damageType = DamageType::Melee});
}

// The hit is taken by value because difficulty, defence and shields rewrite dmg on its way to
// LoseHp. Checks that drop it silently stand first, then trap immunity and the dash shield, which
// show a text; what is left is counted, may be dodged and may be answered.
void PlayerBase::TakeDamage(DamageInfo hit) {
	auto* room = EnemyContainer::Instance();
	if (!IsControl || IsReborning) return;
	if (room && (room->IsWon() || !room->IsActive)) return;
	if (GameData::CurrentGameType() != GameType::None && GameManager::State() == GameState::Prepare) return; // until he moves
	if (IsImmuneTrap && hit.damageType == DamageType::Trap) return ShowKey(*this, ImmuneChannel, "@HpCanvas:immunity");
	if (Holds(ItemEffectType::EffectDashShield)) {
		TheRun().TriggerCondition(ConditionType::OnDashShieldEffect, 0);
		return ShowKey(*this, InvincibleChannel, "@MMFloatingText:PlayerInvincible");
	}
	playerContainer_->playerHitCount++;
	if (Dodges(hit)) return;
	CounterHit(hit);
	TheRun().TriggerCondition(ConditionType::OnTakeDamage, 0);

	// Raised before the reflection, so the share sent back grows too: a bonus of 0.5 turns 20 into
	// 30, and a reflection of 0.5 then returns 15.
	if (GameData::CurrentGameType() == GameType::EndlessStage &&
	    DifficultDataControl::HaveDifficult(DifficultType::EnemyDmgBonus))
		hit.dmg = CeilMul(1 + DifficultDataControl::GetDifficultValue(DifficultType::EnemyDmgBonus), hit.dmg);
	if (float reflect = TheRun().GetEffectValue(ItemEffectType::EffectReflect); reflect > 0 && hit.attacker)
		hit.attacker->TakeDamage({.dmg = CeilMul(reflect, hit.dmg)});
	if (room && room->IsWon()) return; // his own blow was the attacker's last
	if (!IsShielded(hit)) LoseHp(hit);
}

/// Defence and shields lessen the hit; true when one of them takes all of it.
bool PlayerBase::IsShielded(DamageInfo& hit) {
	// The order matters: a shield that takes the whole hit returns at once, and those after it are
	// not asked and so not used up.
	if (SkillControl::UseShield()) return true;
	if (hit.attacker && hit.attacker->IsHypnotized)
		hit.dmg = CeilMul(1 + TheRun().GetEffectValue(ItemEffectType::HypnotizedDamageUp), hit.dmg);
	// Defence alone can't cancel a hit: at Defense 1 the product is 0, yet dmg stays at least 1.
	// The shields below are charged with this lessened amount.
	hit.dmg = std::max(1, playerContainer_->defended.Up((1.0 - double(Defense)) * hit.dmg));
	if (TheRun().HaveEffect(ItemEffectType::EffectPartnerShield) && playerContainer_->PartnerShield()) return true;
	if (ItemSkillControl::UseSkill(ItemEffectType::ItemSkillChargeShield, hit.dmg)) return true;
	if (ItemSkillControl::UseSkill(ItemEffectType::EnergyShield, hit.dmg)) return true;
	if (auto* pylon = UpgradeSkillPylon::Held()) hit.dmg = pylon->UseShield(hit.dmg);
	return false;
}

/// The way to whoever dealt a blow, or else to where it came from.
static Vec3 TowardsStriker(const PlayerBase& body, const DamageInfo& hit) {
	Vec3 here = body.object->Position();
	// Without an active attacker the hit itself must tell: an explosion by its hitPoint, anything
	// else by the reverse of its direction.
	if (hit.attacker && hit.attacker->object->IsActive()) return hit.attacker->object->Position() - here;
	return hit.damageType == DamageType::Explosion ? hit.hitPoint - here : -hit.direction;
}

void PlayerBase::LoseHp(const DamageInfo& hit) {
	if (auto* bars = HpBarControl::Instance()) bars->PlayerHurtAni(TowardsStriker(*this, hit));
	if (IsMaster() && TheRun().HaveEffect(ItemEffectType::EffectNoPossessFragile)) CurrentHp = 0;
	if (!playerContainer_->IsPlayerDebug) CurrentHp = std::max(0, CurrentHp - hit.dmg);
	// Stamina is asked only at 0 and leaves 1, which must happen before the bar is drawn and
	// before the choice of Dead.
	if (CurrentHp == 0 && ItemSkillControl::UseSkill(ItemEffectType::Stamina, 0)) CurrentHp = 1;
	ShowHealth(true);
	if (hit.damageType != DamageType::Dot) {
		if (hurtEffect_) hurtEffect_->Hurt();
		if (hitFeedback_) hitFeedback_->Play();
	}
	ShowText(*this, DamageChannel, std::to_string(hit.dmg));
	if (auto* insurance = UpgradeSkillInsurance::Held()) insurance->LoseHp(hit.dmg);
	// LastMoment must know the blow first, because Dead can lead straight to QuibPlayer::Dead,
	// which begins the last moment.
	if (CurrentHp < 1)
		LastMoment::Struck(hit), Dead();
	else
		Hurt(hit);
}

void PlayerBase::Hurt(const DamageInfo& hit) { HitBack(Normalized(Flat(hit.direction)) * hit.hitBackDistance); }

// A body's death isn't the end of the run: EndControl brings the slime back with isDeadEnd, and
// the slime's own Dead settles the rest. While learning, the hit points are refilled instead.
void PlayerBase::Dead() {
	if (IsLearning)
		RestoreFullHp();
	else
		EndControl(true, false);
}

// ---- Leaving a body

void PlayerBase::LeaveSlave() {
	if (CurrentHp > 0) TheRun().TriggerCondition(ConditionType::OnLeave, 0);
	DeadRagdoll::CreateDeadShit(object, Vec3(1));
	if (auto* look = GetComponent<PossessedLook>()) look->Shed();
}

// Hands the player back from this body to the slime. IsControl falls first, so a second call made
// during the steps below returns at once; the pose and the hit points must be passed on before
// ReturnControl uses them.
void PlayerBase::EndControl(bool isDeadEnd, bool needJump) {
	if (!IsControl) return; // leaving once is enough
	IsControl = false;
	LeaveSlave();
	if (isDeadEnd) {
		// QuibPlayer::Dead reads this role to learn that a body died and hides the slime, so it
		// must be set before ReturnControl.
		if (auto* room = EnemyContainer::Instance()) room->deadRoleType = int(roleType);
		Vibrate();
	}
	ReleaseSkillControl::EndCharge();
	playerContainer_->SlavePlayer = nullptr;
	// The destruction is delayed, so the pose and hit points can still be read below; until then
	// the body is merely inactive.
	world->Destroy(BodyRoot(), 2);
	if (QuibPlayer* slime = playerContainer_->MasterPlayer) {
		slime->object->SetPose({Flat(object->Position()), object->Rotation()});
		slime->CurrentHp = CurrentHp;
		slime->ReturnControl(isDeadEnd, needJump);
	}
	BodyRoot()->SetActive(false);
	if (auto* panel = ControlPanel::Instance()) panel->HideSlaveLayer();
	if (hudUI) hudUI->Hide();
}

void PlayerBase::ControlShakeAttack(bool isReborn) {
	Vec3 centre = Flat(object->Position()) + Up * 0.01f;
	std::vector<Collider*> near;
	world->Get<Physics>().OverlapSphere(centre, isReborn ? 8 : 4, 1u << LayerMask_Enemy, near);
	Vibrate();
	std::vector<Ref<ActorBase>> struck; // a blow may end others in the list
	for (Collider* c : near)
		if (ActorBase* actor = FindReceiver(*c)) struck.push_back(actor);
	for (auto& actor : struck)
		if (actor)
			actor->TakeDamage({.attacker = this,
			    .dmg = 10,
			    .hitPoint = centre,
			    .direction = Normalized(actor->object->Position() - centre),
			    .hitBackDistance = isReborn ? 5.0f : 2.0f});
	PlaceEffect("Effect/Prefabs/qiliu_once", centre);
	ItemSkillControl::UseSkill(ItemEffectType::EffectWeaponDilei, 0);
}

// ---- Healing

void PlayerBase::ShowHeal() {
	ShowHealth(true);
	if (!IsControl) return;
	PoolManager::CreatePoolAsync("Effect/Prefabs/Healthy_swallow_once", object, [self = Ref(this)](SceneObject* effect) {
		if (self) effect->SetPosition(self->object->Position());
	});
}
// Works from 0 as well, which Dead relies on while learning, and is not lessened by the
// difficulty.
void PlayerBase::RestoreFullHp() {
	if (CurrentHp == MaxHp) return;
	CurrentHp = MaxHp;
	ShowHeal();
}

/// The share of healing that the chosen difficulty leaves.
static float HealLeft() {
	if (!DifficultDataControl::HaveDifficult(DifficultType::HealReduce)) return 1;
	// A reduction of 0.25 leaves 0.75 of the healing; from 1 upwards it leaves 0 rather than a
	// negative share that would take hit points away.
	return std::max(0.0f, 1 - DifficultDataControl::GetDifficultValue(DifficultType::HealReduce));
}

// Heals by a share of MaxHp: with 200 at most, a ratio of 0.25 and a bonus of 0.5, it is 0.375 or
// 75 points. forceRestore lifts a body from 0 and ignores the difficulty's reduction; without it a
// dead body stays dead.
void PlayerBase::RestoreHp(float restoreRatio, bool forceRestore) {
	if (CurrentHp == MaxHp || (CurrentHp <= 0 && !forceRestore)) return;
	float ratio = (1 + TheRun().GetEffectValue(ItemEffectType::EffectRecoveryHpRatioUp)) * restoreRatio;
	if (!forceRestore) ratio *= HealLeft();
	if (ratio == 0) return;
	CurrentHp = std::min(MaxHp, CurrentHp + CeilMul(ratio, MaxHp));
	ShowHeal();
}
void PlayerBase::RestoreHpValue(int restoreHp) {
	if (CurrentHp <= 0 || CurrentHp == MaxHp) return;
	int hp = CeilMul(1 + TheRun().GetEffectValue(ItemEffectType::EffectRecoveryHpRatioUp), restoreHp);
	hp = CeilMul(HealLeft(), hp);
	if (hp == 0) return;
	CurrentHp = std::min(MaxHp, CurrentHp + hp);
	ShowHeal();
}

// ---- Eaten and spat out

void PlayerBase::Eating() {
	IsLosingControl = true;
	world->tweens.Scale(object, 0.1f, 0.5f);
}

void PlayerBase::ThrowOut(DamageInfo hit) {
	world->tweens.Scale(object, 1.0f, 0.5f);
	Vec3 from = object->Position(), offset = TavroUtils::RandomOnSphere(10, true);
	// Each setter writes its own axes and reads the others back, so the flat flight and the rise
	// can run at once without undoing one another.
	auto moveFlat = [this](Vec3 p) { object->SetPosition({p.x, object->Position().y, p.z}); };
	auto moveUp = [this](float y) { object->SetPosition({object->Position().x, y, object->Position().z}); };
	Tweens& t = world->tweens;
	// The flat flight lasts 1 s, while the height climbs to 20 until 0.7 s and falls from 0.6 to
	// 0.9 s, so the body is down just before it stops.
	t.Sequence(object)
	    .Insert(0, t.To(object, from, from + offset, 1, moveFlat).Ease(Ease::Linear))
	    .Insert(0, t.To(object, from.y, 20.0f, 0.7f, moveUp).Ease(Ease::OutCirc))
	    .Insert(0.6f, t.To(object, 20.0f, 0.0f, 0.3f, moveUp).Ease(Ease::InCirc))
	    .OnComplete([this, hit] {
		    // The hit waits for the landing and then passes through TakeDamage like any other, so
		    // it may still be dodged or shielded.
		    world->Get<Cameras>().Push(-Up);
		    IsLosingControl = false;
		    TakeDamage(hit);
	    });
}
