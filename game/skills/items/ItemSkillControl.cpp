/*
 * Keeps one live skill object for each held item effect that brings one, and lets fights use it by
 * that effect. An item change checks the Managed effects, while a stat update checks the healing
 * effect alone. RefreshSkillState removes, refreshes or loads a skill; a loaded one goes through
 * CreateSkill before it enters skills_. A use passes CanUseSkill first, then starts the interval
 * that OnUpdate counts down.
 */
#include "game/skills/items/ItemSkillControl.h"

#include "game/actors/PlayerContainer.h"
#include "game/actors/QuibPlayer.h"
#include "game/core/EventManager.h"
#include "game/core/GameManager.h"
#include "game/core/PoolManager.h"
#include "game/core/ResMgr.h"
#include "game/core/SceneInstance.h"
#include "game/run/rules/PlayerGameState.h"

using namespace GameConstant;
using E = ItemEffectType;

REGISTER_COMPONENT(ItemSkillBase)
REGISTER_COMPONENT(ItemSkillControl)

/// The effects that bring a skill, in the order in which they are looked at.
static constexpr E Managed[] = {E::ItemSkillChargeShield, E::ItemSkillStarLight, E::ItemSkillLuckyStar, E::EffectWeaponShotgun,
    E::EffectWeaponSMG, E::EffectWeaponStaff, E::EffectWeaponMotor, E::EffectWeaponDarts, E::EffectWeaponDilei,
    E::EffectWeaponLeaf, E::EffectWeaponGatling, E::EffectWeaponTank, E::EffectWeaponDoubleGun, E::EffectWeaponLaser,
    E::EffectWeaponDaodan, E::Thunderbolt, E::EnergyShield, E::Meteorite, E::Executioner, E::FlashGhost, E::Turret,
    E::LightningChain, E::Frost, E::Parasite, E::Arcane, E::Factory, E::Insurance, E::Capitalism, E::Pylon, E::SuperWeapon,
    E::BlindBox, E::Smile, E::Bubbles, E::ThunderSpear, E::Frighten, E::IceResidue, E::XyzSummon, E::Gyroscope, E::Stamina,
    E::Insure, E::SoulSinger, E::AutoShit};

// ---- One skill

void ItemSkillBase::CreateSkill() {
	isCreate_ = true;
	// Reset before InitSkill, because a skill may use itself there, as ItemSkillSoulSinger does,
	// and its interval must survive.
	leftInterval_ = 0;
	// With both switches off, CanUseSkill skips the roll and the wait.
	if (needUpgrade) haveCreateChance = haveCreateInterVal = false;
	InitSkill();
}
bool ItemSkillBase::CanUseSkill() {
	auto* party = PlayerContainer::Instance();
	if (!isCreate_ || !party || !party->MasterPlayer || party->MasterPlayer->IsScaleHide) return false;
	// With createChance 50 a roll of 49 passes and 50 fails. A failed roll does not start the
	// interval, so a TimedItemSkill rolls again at its next update.
	if (haveCreateChance && world->random.Int(0, 100) >= createChance) return false;
	return !haveCreateInterVal || leftInterval_ <= 0;
}
void ItemSkillBase::UseSkill(int) { leftInterval_ = createInterval; }
void ItemSkillBase::DestroySkill() {
	// The recycled object may live on in the pool; this flag tells GetSkill that it no longer
	// counts.
	isCreate_ = false;
	PoolManager::RecycleObj(object);
}
void ItemSkillBase::OnUpdate(float dt) {
	if (!isCreate_ || !GameManager::IsRunning()) return;
	if (haveCreateInterVal) leftInterval_ -= dt;
	// The skill moves before SkillUpdate, so what it places there starts from the player's present
	// position. Without a steered body it stays where it is.
	if (SceneObject* body = isFollowPlayer ? PlayerContainer::Steered() : nullptr)
		object->SetPosition(IsPlayerAway() ? Vec3(9999) : body->Position());
	SkillUpdate(dt);
}
bool ItemSkillBase::IsPlayerAway() {
	auto* party = PlayerContainer::Instance();
	return party && party->ControlledPlayerBase && party->ControlledPlayerBase->IsScaleHide;
}

// ---- All of them

ItemSkillControl* ItemSkillControl::Instance() {
	if (auto* there = SceneInstance<ItemSkillControl>()) return there;
	return World::Current()->Create("ItemSkillControl")->AddComponent<ItemSkillControl>();
}

void ItemSkillControl::OnCreate() {
	EventManager::StartListening(EVENT_PLAYER_ITEM_CHANGE, this, [this] {
		for (E type : Managed) RefreshSkillState(type);
	});
	EventManager::StartListening(EVENT_PLAYER_STAT_UPDATE, this, [this] { RefreshSkillState(E::EffectSecondAddHpByRatio); });
	PlayerGameState::Instance()->OnClear.Add(this, &ItemSkillControl::Clear);
}

std::string ItemSkillControl::SkillPath(ItemEffectType type) {
	bool bringsOne = type == E::EffectSecondAddHpByRatio || std::ranges::count(Managed, type);
	return bringsOne ? "Prefabs/Weapon/Bullet/skill_bullet/item_skill/" + ToText(type) : "";
}

ItemSkillBase* ItemSkillControl::GetSkill(ItemEffectType type) {
	auto* all = Instance();
	auto it = all->skills_.find(type);
	return it != all->skills_.end() && it->second && it->second->IsLive() ? it->second.Get() : nullptr;
}
bool ItemSkillControl::UseSkill(ItemEffectType type, int value) {
	ItemSkillBase* skill = GetSkill(type);
	if (!skill || !skill->CanUseSkill()) return false;
	skill->UseSkill(value);
	return true;
}
bool ItemSkillControl::UseSkill(ItemEffectType type, Vec3 position, int value) {
	ItemSkillBase* skill = GetSkill(type);
	if (!skill || !skill->CanUseSkill()) return false;
	// Moved only once the use is granted, and before it, because skills act from their own
	// object's position. One that follows the player returns to him at its next update.
	skill->object->SetPosition(position);
	skill->UseSkill(value);
	return true;
}

void ItemSkillControl::RefreshSkillState(ItemEffectType type) {
	// Losing the last copy also cancels a prefab that is still loading, through RemoveSkill.
	if (PlayerGameState::Instance()->GetEffectCount(type) <= 0) return RemoveSkill(type);
	if (ItemSkillBase* there = GetSkill(type)) return there->RefreshSkillData();
	if (loading_.contains(type)) return;
	// The number tells two requests for one effect apart. If the effect is lost during request 1
	// and regained as request 2, the first prefab finds no 1 in loading_ and is destroyed, while
	// the second is kept.
	int request = loading_[type] = ++lastRequest_;
	ResMgr::InstantiatePrefab(SkillPath(type), nullptr, [self = Ref(this), type, request](SceneObject* made) {
		if (!made) return LogError("there is no skill '" + SkillPath(type) + "'");
		auto* skill = made->GetComponent<ItemSkillBase>();
		bool wanted = self && std::erase_if(self->loading_, [request](auto& l) { return l.second == request; });
		if (!wanted || !skill) return made->world->Destroy(made); // no longer held
		// This makes the skill live; GetSkill would pass over it otherwise.
		skill->CreateSkill();
		self->skills_[type] = skill;
	});
}
void ItemSkillControl::RemoveSkill(ItemEffectType type) {
	loading_.erase(type);
	if (ItemSkillBase* skill = GetSkill(type)) skill->DestroySkill();
	skills_.erase(type);
}
void ItemSkillControl::Clear() {
	// A copy, since RemoveSkill erases from skills_ during the walk.
	auto now = skills_;
	for (auto& [type, skill] : now) RemoveSkill(type);
	// Effects whose first prefab is still loading have no entry in skills_, so the loop has not
	// reached them.
	loading_.clear();
}
