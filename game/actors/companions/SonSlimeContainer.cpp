/*
 * Gives the player companions that carry small weapons, one for each slot, and lets each of them
 * follow, aim and attack. Every change that fills or raises a slot goes through Arm, which loads a
 * companion the first time and reuses it afterwards, and every removal goes through
 * RemoveWeaponFollower; both then raise OnSlotChange. A companion outlives its weapon, so a slot
 * counts as empty when its level is 0, not when its pointer is null. In each frame the companion
 * finds its place through PlayerFollowGroup, picks a target near itself and walks between the two.
 */
#include "game/actors/companions/SonSlimeContainer.h"

#include "engine/anim/Animator.h"
#include "engine/nav/Navigation.h"
#include "game/actors/PlayerContainer.h"
#include "game/actors/companions/PlayerFollowGroup.h"
#include "game/core/GameManager.h"
#include "game/core/SceneInstance.h"
#include "game/core/util/TavroUtils.h"
#include "game/data/GameConfig.h"
#include "game/data/GameData.h"
#include "game/data/WeaponData.h"
#include "game/enemies/EnemyBase.h"
#include "game/enemies/EnemyContainer.h"
#include "game/skills/rules/SkillControl.h"

using GameConstant::LootObject;

REGISTER_COMPONENT(PlayerFollowGroup)
REGISTER_COMPONENT(SonSlime)
REGISTER_COMPONENT(SonSlimeContainer)

static constexpr float FightingGap = 2.5f; // m that it stops before its target

static int TopLevel() { return std::min(GameConfig::Instance()->weaponSlimeMaxLevel, WeaponDataSO::MaxLevel); }

// ---- One companion

void SonSlime::GetSmallWeapon(LootObject kind, Vec3 startWorldPos, int weaponLevel) {
	if (!Equip(kind, weaponLevel, startWorldPos, *object, NoRotation)) return;
	navMeshAgent->speed = weapon_->needChangeSpeed ? weapon_->moveSpeed : normalSpeed;
	navMeshAgent->acceleration = weapon_->needChangeSpeed ? weapon_->acceleration : acceleration;
}

void SonSlime::DropSmallWeapon(bool quickHide) {
	SceneObject* weapon = Disarm();
	navMeshAgent->speed = normalSpeed;
	navMeshAgent->acceleration = acceleration;
	// The scale goes back to 1 because HideWeaponSlime may have set it to 0.
	ScaleTo(1);
	if (!weapon || quickHide) return world->Destroy(weapon);
	// Freed from the companion first, so that the spin and the jump don't move along with it.
	weapon->SetParent(nullptr);
	world->tweens.LocalRotate(weapon, EulerOf(weapon->Rotation()) + Vec3(540, 0, 0), 0.5f);
	world->tweens.Jump(weapon, Flat(weapon->Position()) + TavroUtils::RandomOnSphere(5, true) - Up * 2.0f, 7, 1, 1);
	world->Destroy(weapon, 1);
}

// The leash is measured from the companion's place in the formation, not from where it stands:
// with a moveRange of 6 and an enemy 10 m from that place, it goes 6 m towards it.
Vec3 SonSlime::GetRealTargetPos(Vec3 followPos) const {
	EnemyBase* enemy = target_.Get();
	if (!enemy || weapon_->RotateWithPlayer) return followPos;
	return MoveTowards(followPos, enemy->object->Position(), weapon_->moveRange);
}

void SonSlime::OnUpdate(float dt) {
	auto* party = PlayerContainer::Instance();
	if (GameManager::IsGamePause() || !party || !party->FollowGroup) return;
	Vec3 followPos = party->FollowGroup->GetPos(slot);
	if (weapon_) {
		if (Distance(object->Position(), followPos) > weapon_->moveRange) target_.Drop();
		target_.Update(
		    *weapon_, [this](EnemyContainer& room) { return room.GetNearestTarget(object->Position(), weapon_->searchRange); });
		target_.Turn(*object, aimRotateSpeed * dt);
		if (target_.IsWithin(*object, weapon_->attackRange)) weapon_->Attack();
	}
	Vec3 goal = GetRealTargetPos(followPos);
	// The wide gap holds only while it chases; on the way back to its own place it walks on to
	// within 0.1 m, even with an enemy close by.
	WalkTo(goal, target_.IsWithin(*object, FightingGap) && goal != followPos ? FightingGap : 0.1f, dt);
}

// ---- The slots

SonSlimeContainer* SonSlimeContainer::Instance() { return SceneInstance<SonSlimeContainer>(); }

void SonSlimeContainer::OnCreate() {
	slimes_.resize(size_t(std::max(0, SkillControl::GetSlotNumber())));
	CurrentKillNumberBeforeDrop = GameConfig::Instance()->FirstSmallWeaponCount;
}

LootObject SonSlimeContainer::WeaponIn(int slot) const {
	return LevelIn(slot) ? slimes_[size_t(slot)]->lootObject : LootObject::None;
}
// Slots out of range read as level 0. AddWeaponFollower relies on this: a slot of -1 becomes level
// 1, and Arm then ignores it.
int SonSlimeContainer::LevelIn(int slot) const {
	return slot >= 0 && slot < MaxSlotNumber() && slimes_[size_t(slot)] ? slimes_[size_t(slot)]->WeaponLevel : 0;
}

int SonSlimeContainer::FirstEmpty() const {
	for (int slot = 0; slot < MaxSlotNumber(); slot++)
		if (!LevelIn(slot)) return slot;
	return -1;
}
// The comparison is strict, so equal levels go to the lowest slot: with a top level of 5, levels
// 5, 3 and 3 give the second.
int SonSlimeContainer::Weakest(LootObject kind) const {
	int weakest = -1;
	for (int slot = 0; slot < MaxSlotNumber(); slot++)
		if (WeaponIn(slot) == kind && LevelIn(slot) < (weakest < 0 ? TopLevel() : LevelIn(weakest))) weakest = slot;
	return weakest;
}

std::vector<LootObject> SonSlimeContainer::GetSmallWeaponTypes() const {
	std::vector<LootObject> kinds;
	for (int slot = 0; slot < MaxSlotNumber(); slot++)
		if (LevelIn(slot) && LevelIn(slot) < TopLevel() && !std::ranges::count(kinds, WeaponIn(slot)))
			kinds.push_back(WeaponIn(slot));
	return kinds;
}

void SonSlimeContainer::Arm(int slot, LootObject kind, int level, std::optional<Vec3> from) {
	auto* party = PlayerContainer::Instance();
	if (slot < 0 || slot >= MaxSlotNumber() || !party || !party->ControlledPlayerTrans()) return;
	Vec3 player = party->ControlledPlayerTrans()->Position();
	Ref<SonSlime>& slime = slimes_[size_t(slot)];
	if (!slime) slime = SceneObject::As<SonSlime>(HostageBase::LoadFollowHostage(HostageBase::HostageType::son, Flat(player), 1));
	if (!slime) return LogError("没有空武器槽了");
	slime->slot = slot;
	slime->GetSmallWeapon(
	    kind, from.value_or(slime->Weapon() ? slime->Weapon()->object->Position() : player), std::clamp(level, 1, TopLevel()));
	OnSlotChange(slot);
}

void SonSlimeContainer::AddWeaponFollower(LootObject kind) {
	int slot = CheckEmptySlot() ? FirstEmpty() : Weakest(kind);
	Arm(slot, kind, LevelIn(slot) + 1);
}
void SonSlimeContainer::AddWeaponOrLevelUp(LootObject kind) {
	bool isHeld = std::ranges::any_of(slimes_, [kind](auto& slime) { return slime && slime->lootObject == kind; });
	int slot = isHeld ? Weakest(kind) : FirstEmpty();
	Arm(slot, kind, LevelIn(slot) + 1);
}
// A filled slot reports two changes, first emptied and then filled; an empty one only the second.
void SonSlimeContainer::AddWeaponToSlot(int slot, LootObject kind, int weaponLevel) {
	RemoveWeaponFollower(slot, false);
	Arm(slot, kind, weaponLevel);
}
void SonSlimeContainer::RemoveWeaponFollower(int slot, bool quickHide) {
	if (!LevelIn(slot)) return;
	slimes_[size_t(slot)]->DropSmallWeapon(quickHide);
	OnSlotChange(slot);
}

// The levels add up, within the cap in Arm: 1 and 2 make 3. One call merges one pair at most.
void SonSlimeContainer::CheckAutoMergeWeapon() {
	auto canGrow = [this](int slot) { return LevelIn(slot) && LevelIn(slot) < TopLevel(); };
	for (int a = 0; a < MaxSlotNumber(); a++)
		for (int b = a + 1; b < MaxSlotNumber(); b++) {
			if (!canGrow(a) || !canGrow(b) || WeaponIn(a) != WeaponIn(b)) continue;
			// Comes before the removal, since the position of b's weapon is where the merged one
			// starts.
			Arm(a, WeaponIn(a), LevelIn(a) + LevelIn(b), slimes_[size_t(b)]->Weapon()->object->Position());
			return RemoveWeaponFollower(b, true);
		}
}

void SonSlimeContainer::LoadDefaultSlimeWeapons() {
	for (int slot = 0; slot < MaxSlotNumber(); slot++)
		if (int level = GameData::Instance()->GetSonSlimeSlotLevel(slot); level > 0)
			AddWeaponToSlot(slot, SmallWeaponSO::Instance()->GetRandomLootBySlotLevel(level), level);
}

void SonSlimeContainer::HideWeaponSlime() {
	for (auto& slime : slimes_)
		if (slime) slime->ScaleTo(0);
}
