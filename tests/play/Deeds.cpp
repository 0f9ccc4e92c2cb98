/*
 * Brings about the conditions that items wait for by acting on the proving ground. For handles
 * lasting states and counted totals itself, and takes the rest from EventOf as a single event that
 * it repeats as often as the effect can stack. Most deeds play some frames after acting, so that
 * the game can respond before the next step. A condition known to neither gives a Deed without an
 * act.
 */
#include "tests/play/Deeds.h"

#include "game/actors/PlayerContainer.h"
#include "game/actors/QuibPlayer.h"
#include "game/actors/companions/HostageSlime.h"
#include "game/core/GameManager.h"
#include "game/data/GameData.h"
#include "game/data/WeaponData.h"
#include "game/enemies/EnemyBase.h"
#include "game/enemies/EnemyContainer.h"
#include "game/flow/loot/DeadShit.h"
#include "game/flow/loot/LootControl.h"
#include "game/flow/rooms/LevelPart.h"
#include "game/run/panels/ItemShops.h"
#include "game/run/rules/PlayerGameState.h"
#include "game/skills/items/ItemWeapons.h"
#include "game/skills/release/ReleaseSkillBase.h"
#include "game/skills/release/ReleaseSkillControl.h"
#include "game/weapons/small/SmallWeapons.h"

using GameConstant::LootObject, GameConstant::ResType;

namespace {
// Serves both as the number of things made and as the `times` reported, so the two stay equal.
constexpr int Some = 3;

Anvil& FarAway(ProvingGround& ground) { return ground.AddAnvil(ProvingGround::Middle + Forward * 20.0f); }

// The caller's flags in `hit` are kept, but attacker and damage are overwritten so that the blow
// is his and deadly.
void Kill(ProvingGround& ground, DamageInfo hit = {}, bool isElite = false) {
	Anvil& victim = FarAway(ground);
	if (isElite) victim.enemyType = EnemyBase::EnemyType::Elite;
	hit.attacker = &ground.Hero();
	hit.dmg = ProvingGround::Plenty;
	victim.TakeDamage(std::move(hit));
}
void BeStruck(ProvingGround& ground, int damage = 1) { ground.Hero().TakeDamage({.attacker = &FarAway(ground), .dmg = damage}); }

// Returns while the dash is still going on, so a caller can have him struck during it or wait for
// its end.
void Dash(ProvingGround& ground) {
	ground.PlayUntil([&] { return ground.Hero().CanDash(); });
	ground.Hero().Dash();
	ground.PlayUntil([&] { return ground.Hero().IsDashing; }, 1);
}
void Leave(ProvingGround& ground) {
	// He needs a body before he can leave one.
	ground.Become("SoldierGun");
	ground.Hero().EndControl(false, true);
	ground.Play(1.2f);
}
void EatDropping(ProvingGround& ground) {
	DeadShit::Place(0, {ProvingGround::Middle + Right * 1.5f}, Vec3(1)), ground.Play(1);
	// Flat takes the height out of the spot, so he is set down on the ground where it lies.
	if (auto* dropping = ground.world.Find<DeadShit>())
		ground.Hero().object->SetPosition(Flat(dropping->object->Position())), ground.Play(0.3f);
	// Back to the middle, so that a repeat starts from the same place.
	ground.Hero().object->SetPosition(ProvingGround::Middle);
}
void DieAndRevive(ProvingGround& ground) {
	// Granted before the blow, so each repeat has a revival to use up.
	TheRun().tempAddRebornCount++;
	BeStruck(ground, ProvingGround::Plenty);
	// Death must be seen first: the next condition already holds while he is still alive, and
	// would end the wait too early.
	ground.PlayUntil([&] { return ground.Slime().isDead; }, 2);
	ground.PlayUntil([&] { return !ground.Slime().isDead && ground.Slime().IsControl && !ground.Slime().IsReborning; }, 20);
}

void AddPartners(ProvingGround& ground, int count, bool alike) {
	auto& weapons = WeaponDataControl::Instance()->weaponDataList;
	// Alike partners all get the first weapon; otherwise partner i gets weapon i, so `count` must
	// not exceed the length of the list.
	for (int i = 0; i < count; i++) TheRun().OnLoadPartner(1, &weapons[alike ? 0 : size_t(i)], 1);
	ground.Play(0.5f);
	for (auto* weapon : ground.world.FindAll<SmallWeaponBase>()) weapon->SetEnabled(false); // they only stand by
}
/// Another weapon or another level each time.
void RearmPartner(ProvingGround& ground) {
	if (TheRun().SlimeWeaponDataList.empty()) return AddPartners(ground, 1, true);
	HostageSlime& partner = *TheRun().SlimeWeaponDataList[0].slime;
	// The level goes up by one and wraps round: if MaxLevel were 5, level 4 would give 5, and 5
	// would give 1.
	partner.GetSmallWeapon(partner.lootObject, partner.WeaponLevel % WeaponDataSO::MaxLevel + 1);
}

/// An elite's fall brings one.
void LeaveShops(ProvingGround& ground) {
	// The pause is awaited first, because the shop may open some frames after the kill.
	ground.PlayUntil([] { return GameManager::IsGamePause(); }, 5);
	for (auto* shop : ground.world.FindAll<ModalPanel>())
		if (shop->IsOpen()) shop->Close();
	ground.PlayUntil([] { return !GameManager::IsGamePause(); }, 5);
}

/// What happens at once, and may happen again and again.
std::function<void(ProvingGround&)> EventOf(ConditionType condition) {
	using enum ConditionType;
	// Each case gives a function that can be called repeatedly. The empty one at the end tells For
	// that there is no such event.
	switch (condition) {
		case OnEnemyHurt: return [](auto& ground) { Deeds::Strike(ground); };
		case OnCritic:
			return
			    [](auto& ground) { Deeds::Strike(ground, {.dmg = ground.Hero().MaxHp, .criticalRate = 1, .criticalDamage = 0}); };
		case OnEnemyKill: return [](auto& ground) { Kill(ground); };
		case OnReleaseSkillKill: return [](auto& ground) { Kill(ground, {.isReleaseWeapon = true}); };
		case OnBossKill: return [](auto& ground) { Kill(ground, {}, true); };
		case OnPartStart: return &Deeds::EnterRoom;
		case OnPossess: return [](auto& ground) { ground.Become("SoldierGun"); };
		case OnLeave: return &Leave;
		// Dash comes back in mid-flight, hence the wait for the end here and the blow without a
		// wait in the next case.
		case OnDashEnd: return [](auto& ground) { Dash(ground), ground.PlayUntil([&] { return !ground.Hero().IsDashing; }, 2); };
		case OnDashShieldEffect: return [](auto& ground) { Dash(ground), BeStruck(ground); };
		case OnTakeDamage: return [](auto& ground) { BeStruck(ground); };
		case OnDodge:
			return [](auto& ground) {
				// Full dodge for this one blow only; his usual value returns right after it.
				float usual = std::exchange(ground.Hero().Dodge, 1.0f);
				BeStruck(ground);
				ground.Hero().Dodge = usual;
			};
		case OnShieldBreak: return [](auto& ground) { ground.Play(1), BeStruck(ground, ground.Hero().MaxHp / 5); };
		case OnReborn: return &DieAndRevive;
		case OnGetHeart:
			return
			    [](auto& ground) { LootControl::ThrowItem(LootObject::Heart, ProvingGround::Middle, false), ground.Play(1.5f); };
		case OnEatShit: return &EatDropping;
		case OnPartnerChange: return &RearmPartner;
		case OnReleaseChargeSkill:
		case OnStandReleaseChargeSkill:
		case OnPossessReleaseChargeSkill: return &Deeds::UseChargedSkill;
		case OnLeaveSkillShop: return [](auto& ground) { Deeds::VisitShop(ground); };
		case OnExtraRefreshUse: return [](auto& ground) { Deeds::VisitShop(ground, &ItemShop::OnExtraReRollClick); };
		default: return {};
	}
}
} // namespace

void Deeds::Strike(ProvingGround& ground, DamageInfo hit) {
	Anvil& victim = FarAway(ground);
	victim.MaxHp = victim.CurrentHp = ProvingGround::Plenty;
	hit.attacker = &ground.Hero();
	// A default hit may carry no damage, so it is raised to at least 1.
	hit.dmg = std::max(1, hit.dmg);
	victim.TakeDamage(std::move(hit));
}

void Deeds::EnterRoom(ProvingGround& ground) {
	// Marked inactive first, so that the same room can start again on every repeat.
	ground.Room().levelPart->IsActive = false;
	ground.Room().levelPart->ActiveLevelPart();
}

void Deeds::UseChargedSkill(ProvingGround& ground) {
	ReleaseSkillBase& skill = *ReleaseSkillControl::Current();
	// An earlier cast and its cooldown must be over, or charging would come too soon when the deed
	// is repeated.
	ground.PlayUntil([&] { return !skill.IsCasting && !skill.IsCooldown(); }, 30);
	ReleaseSkillControl::Charge();
	// A skill that starts casting before it reports itself ready ends the wait too.
	ground.PlayUntil([&] { return skill.IsReadyToRelease || skill.IsCasting; }, 30);
	ReleaseSkillControl::StopCharge();
}

void Deeds::VisitShop(ProvingGround& ground, void (ItemShop::*press)()) {
	ItemShop& shop = *ItemShop::GetItemShop();
	shop.Show();
	// A condition that never holds makes this run for its full time.
	ground.PlayUntil([] { return false; }, 1);
	ground.world.random.Seed(1); // its goods have used up another amount of chance
	// Without a button the visit is only opening and leaving.
	if (press) (shop.*press)();
	shop.Close();
	ground.PlayUntil([] { return false; }, 1);
}

Deeds::Deed Deeds::WithPartners(int count) {
	return {[count](auto& ground) { AddPartners(ground, count, false); }, float(count)};
}

Deeds::Deed Deeds::For(ConditionType condition, const EffectData& effect) {
	using enum ConditionType;
	switch (condition) {
		case WhenLowHp: return {[](auto& ground) { ground.Slime().CurrentHp = ground.Slime().MaxHp / 20, ground.Play(0.1f); }};
		case WhenMove: return {[](auto& ground) { ground.Push(Forward), ground.Play(0.1f); }};
		case WhenDash: return {[](auto& ground) { Dash(ground), ground.Play(0.05f); }};
		case WhenPossess: return {[](auto& ground) { ground.Become("SoldierGun"); }};
		case WhenChargeRelease: return {[](auto& ground) { ReleaseSkillControl::Charge(), ground.Play(0.1f); }};
		case CalcMaxWeaponChange: return {[](auto& ground) { AddPartners(ground, Some, true); }, Some};
		case CalcMechCountChange:
			return {[](auto& ground) {
				        for (int i = 0; i < Some; i++) ground.world.Create("Machine")->template AddComponent<MechItem>();
				        ground.Play(0.1f);
			        },
			    Some};
		case CalcCoinChange:
			// With a `maxStack` of 50 he gets 100 gold, while 50 is reported as what counts.
			return {[gold = effect.maxStack](auto& ground) {
				        GameData::Instance()->AddTempRes(ResType::Gold, 2 * gold), ground.Play(0.1f); // more than counts
			        },
			    float(effect.maxStack)};
		default: break;
	}
	auto event = EventOf(condition);
	if (!event) return {};
	// With a `maxStack` of 3 the event runs 4 times and 3 is reported, so an effect that grew past
	// its limit would show. Without a limit it runs once.
	const int times = effect.haveMaxStack ? effect.maxStack : 1,
	          deeds = effect.haveMaxStack ? times + 1 : 1; // the last is in vain
	return {[=, inBody = effect.effectType == ItemEffectType::EffectAttachDurationAdd](ProvingGround& ground) {
		        // Halving what is left of his time in the body leaves room for the effect to add
		        // to it.
		        if (inBody) ground.Become("SoldierGun"), ground.Hero().LeftAttachDuration /= 2;
		        ground.Hero().CurrentHp = ground.Hero().MaxHp / 4; // there is something to heal
		        for (int i = 0; i < deeds; i++) event(ground), ground.Play(1 / 60.0f);
		        // Done once after all the kills, so the measuring that follows doesn't start in a
		        // paused game.
		        if (condition == OnBossKill) LeaveShops(ground);
		        ground.Play(0.1f);
	        },
	    float(times)};
}
