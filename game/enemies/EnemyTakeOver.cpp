// How the slime takes an enemy's body, and how enemies become friends and fans.
#include "game/actors/PlayerBase.h"
#include "game/actors/PlayerContainer.h"
#include "game/core/EventManager.h"
#include "game/core/ResMgr.h"
#include "game/core/util/Numbers.h"
#include "game/enemies/EnemyBase.h"
#include "game/enemies/EnemyContainer.h"
#include "game/skills/debuffs/DebuffHolder.h"
#include "game/skills/items/ItemSkillControl.h"
#include "game/skills/upgrades/Smile.h"
#include "game/ui/hud/HudUI.h"

using namespace GameConstant;

static std::string TwinPath(RoleType role) { return PlayerBase::BodyPath(ToText(role)); }

// Both callers test this last, so the missing body is reported just for an enemy that could
// otherwise be taken.
bool EnemyBase::HasTwin() const {
	if (world->assets.Exists(TwinPath(roleType))) return true;
	LogError("请检查玩家预制资源:" + TwinPath(roleType));
	return false;
}

// A refusal changes nothing. IsControlled goes up before the switch, so a second call is turned
// away while the body is still loading.
bool EnemyBase::PrepareControl(PlayerBase*) {
	if (removed_ || dying_ || IsControlled || !HasTwin()) return false;
	IsInvincible = IsControlled = true;
	SwitchTo(EnemyState::Controlled, true);
	if (hudUI) hudUI->Hide();
	return true;
}

void EnemyBase::OnEnterControlled(int) { LoadTwin(); }

/// Loads the body that the player will steer; it waits inactive.
void EnemyBase::LoadTwin() {
	// The exchange raises the flag as it tests it, so a call during a running load starts no
	// second one.
	if (instancePlayerGo || std::exchange(twinLoading_, true)) return;
	// The enemy may be gone or in another life when the load ends. The copied life number tells
	// them apart, and a body that comes too late is not instantiated.
	ResMgr::Load<Template>(TwinPath(roleType), [self = Ref(this), life = life_](Template* twin) {
		if (!twin || !self || self->life_ != life || self->removed_ || !self->playerContainer_) return;
		// Never switched on before its time: the body that was enabled last is the one that camera and enemies follow.
		self->instancePlayerGo = self->world->Instantiate(
		    *twin, {.parent = self->playerContainer_->object, .pose = Pose{self->object->Position()}, .inactive = true});
		// Emptied before it is called, so it runs once.
		if (auto tell = std::exchange(self->onTwinLoaded_, nullptr)) tell();
	});
}
// True means accepted, not loaded: `onload` runs at once if the body is there, otherwise when the
// load ends. Unlike PrepareControl it leaves state and flags alone.
bool EnemyBase::ChangeToPlayer(std::function<void()> onload) {
	if (removed_ || dying_ || IsControlled || !HasTwin()) return false;
	if (!instancePlayerGo) {
		onTwinLoaded_ = std::move(onload);
		LoadTwin();
	} else if (onload) {
		onload();
	}
	return true;
}

void EnemyBase::Control() { world->Run(ControlRun(this)); }
Task EnemyBase::ControlRun(Ref<EnemyBase> self) {
	self->IsInvincible = false;
	while (self && !self->removed_ && !self->instancePlayerGo) co_await NextFrame();
	// The wait ends with a body, a removal or a destroyed enemy, so both are tested again before
	// use.
	SceneObject* twin = self ? self->instancePlayerGo.Get() : nullptr;
	if (!twin) co_return;
	self->twinHandedOver_ = true;
	twin->SetActive(true);
	if (auto* body = twin->GetInChildren<PlayerBase>(true)) body->StartControl(self);
}

// The enemy comes back into view only to die: entering the state ends in Dead.
void EnemyBase::CancelControl() {
	Root()->SetActive(true);
	SwitchTo(EnemyState::CancelControl, false);
}
void EnemyBase::OnEnterCancelControl(int) {
	IsControlled = IsInvincible = false;
	IsCancelControl = true;
	lastHit = {};
	// No real blow ended it, so one is made up that throws it backwards.
	lastHit.direction = -object->Forward();
	lastHit.hitBackDistance = world->random.Range(0.5f, 1);
	Dead(lastHit);
}

// ---- Friends and fans

void EnemyBase::ChangeToFriend() {
	currentFriendHpAutoDown_ = friendHPAutoDown;
	currentFriendHpRatio_ = friendHpRatio;
	OnEnterFriend();
	OnEnterDead(0);
}
void EnemyBase::ChangeToFans() {
	// Taken before MaxHp grows, so a fan keeps its share of health: 30 of 120 is 0.25, and if
	// MaxHp rises to 180 it starts with 45.
	currentFriendHpRatio_ = MaxHp > 0 ? float(CurrentHp) / float(MaxHp) : 1;
	if (auto* smile = UpgradeSkillSmile::Held(); smile && smile->IsSuperFans()) {
		currentFriendHpAutoDown_ = 0;
		MaxHp = CeilMul(1 + smile->superFansHpAddRatio, MaxHp);
	} else {
		currentFriendHpAutoDown_ = friendHPAutoDown;
	}
	OnEnterFriend();
	OnEnterDead(0);
}

// Needs currentFriendHpRatio_ set beforehand, as CurrentHp is worked out from it.
void EnemyBase::OnEnterFriend() {
	IsFriend = true;
	ForgetTarget();
	object->SetLayer(LayerMask_Player);
	CurrentHp = CeilMul(currentFriendHpRatio_, MaxHp);
	if (debuffHolder) debuffHolder->ClearDebuff();
	if (hudUI) {
		hudUI->ChangeFriendColor();
		hudUI->UpdateHealth(false);
		hudUI->Show();
	}
	if (EnemyContainer* room = enemyContainer_) {
		if (roleType == RoleType::Lightning_Ball)
			room->AddLightningBallEnemy(this);
		else if (roleType != RoleType::SmallLightning_Ball)
			room->AddFriendEnemy(this);
	}
	EventManager::TriggerEvent(EVENT_ENEMY_CHANGE_FRIEND, this);
}

void EnemyBase::UpdateFriend(float dt) {
	if (!IsFriend || currentFriendHpAutoDown_ <= 0) return;
	friendCountTime_ += dt;
	if (friendCountTime_ < 1) return;
	// Subtracting keeps the remainder: 1.02 s leaves 0.02 for the next tick.
	friendCountTime_ -= 1;
	DamageInfo tick;
	// The loss is a share of the starting health: ratio 0.5, loss 0.1 and MaxHp 200 give 10 a
	// second out of 100.
	tick.dmg = CeilMul(currentFriendHpRatio_ * currentFriendHpAutoDown_, MaxHp);
	tick.damageType = DamageType::Dot;
	TakeDamage(tick);
}

void EnemyBase::StopBeingFriend() {
	// Asks both lists, whichever kind it is.
	if (enemyContainer_) {
		enemyContainer_->RemoveFriendEnemy(this);
		enemyContainer_->RemoveLightningBallEnemy(this);
	}
	IsFriend = false;
	object->SetLayer(LayerMask_Enemy);
	CurrentHp = MaxHp;
	if (hudUI) hudUI->ChangeNormalColor();
	if (auto* smile = UpgradeSkillSmile::Held()) smile->RemoveFans(this);
}

void EnemyBase::OnLeaveFriend() {
	StopBeingFriend();
	LeaveRagdoll();
	if (roleType == RoleType::Lightning_Ball) ItemSkillControl::UseSkill(ItemEffectType::Gyroscope, object->Position(), 0);
	DestroyOnly();
}
