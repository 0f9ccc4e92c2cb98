// Every item, relic and consumable that the shops offer, held in a fight and measured there.

#include <regex>

#include "engine/nav/Navigation.h"
#include "game/core/EventManager.h"
#include "game/data/SettingData.h"
#include "game/data/WeaponData.h"
#include "game/data/tables/StringTemplate.h"
#include "game/flow/loot/DeadShit.h"
#include "game/flow/loot/LootControl.h"
#include "game/flow/rooms/RunCurves.h"
#include "game/flow/rules/EndlessStageControl.h"
#include "game/run/panels/ItemShops.h"
#include "game/run/rules/ItemDataControl.h"
#include "game/run/rules/SideCatalogues.h"
#include "game/skills/debuffs/DebuffHolder.h"
#include "game/skills/items/ItemWeapons.h"
#include "game/skills/release/ReleaseSkillBase.h"
#include "game/skills/release/ReleaseSkillControl.h"
#include "game/skills/rules/GeneDataControl.h"
#include "game/skills/upgrades/BlindBox.h"
#include "game/skills/upgrades/Drones.h"
#include "game/skills/upgrades/FlashGhost.h"
#include "game/skills/upgrades/Forts.h"
#include "game/skills/upgrades/GoldSkills.h"
#include "game/skills/upgrades/GuardSkills.h"
#include "game/skills/upgrades/HitSkills.h"
#include "game/skills/upgrades/Parasite.h"
#include "game/skills/upgrades/Pylons.h"
#include "game/skills/upgrades/Smile.h"
#include "game/skills/upgrades/StrikeSkills.h"
#include "game/weapons/Weapon.h"
#include "tests/Fight.h"
#include "tests/RunGold.h"

using namespace GameConstant;

namespace {
/// A player who does what items wait for, and measures what they change. His dummy stands out of reach.
struct Shopper : Fight {
	Shopper() {
		TheRun().ClearItem();
		TheRun().AddTempEffectData({.effectType = ItemEffectType::StatDefense, .effectValue = 0.2f}); // so that it can fall
		ReleaseSkillControl::Instance()->isLent = true;
		ReleaseSkillControl::CreateReleaseSkill(RoleType::Goobin, Slime().hudUI);
		dummy = &AddDummy({0, 0, 20});
		Slime().CurrentHp = 500;
		Play(0.1f);
	}

	void TakeBody() {
		Leave();
		Slime().ChangeToSlaveDirect("SoldierGun");
		EXPECT_TRUE(PlayUntil([&] { return Party().IsControlled(); }));
		Play(0.5f);
		Player().isInRest = true; // its time stands still
	}
	void BeInBody() {
		if (!Party().IsControlled()) TakeBody();
	}
	void Leave() {
		if (!Party().IsControlled()) return;
		Player().EndControl(false, true);
		Play(1.2f);
	}
	void Dash(float seconds) {
		Play(1.3f);
		Player().object->SetPose({{0, 0, -15}});
		Player().Dash();
		Play(seconds);
	}
	/// Seconds until it is full, or fires by itself.
	float Charge() {
		ReleaseSkillBase& skill = *ReleaseSkillControl::Current();
		PlayUntil([&] { return !skill.IsCasting && !skill.IsCooldown(); }, 30);
		double start = world.time.now;
		ReleaseSkillControl::Charge();
		EXPECT_TRUE(PlayUntil([&] { return skill.IsReadyToRelease || skill.IsCasting; }));
		return float(world.time.now - start);
	}
	void Release() { Charge(), ReleaseSkillControl::StopCharge(); }
	/// It lies where it touched the screen.
	void RestThumb() { Player().SpeedValue = 0, Player().StartMoving(); }
	/// What the dummy loses, as a share of the hit.
	float Strike(DamageInfo hit = {}) {
		if (!hit.dmg) hit.dmg = 1000;
		dummy->MaxHp = 100'000;
		int before = dummy->CurrentHp = int(dummyHealth * 100'000);
		dummy->TakeDamage(hit);
		return float(before - dummy->CurrentHp) / float(hit.dmg);
	}
	void Kill(DamageInfo hit = {}) {
		hit.dmg = 1'000'000;
		AddDummy({0, 0, 17}).TakeDamage(hit);
	}
	void Pick(LootObject thing) { LootControl::ThrowItem(thing, Player().object->Position(), false), Play(1.5f); }
	void EatDropping() {
		DeadShit::Place(0, {{-15, 0, -15}}, Vec3(1));
		Play(3);
		Player().object->SetPosition(Flat(world.Find<DeadShit>()->object->Position()));
		Play(0.1f);
		Player().object->SetPosition({0, 0, 0});
		for (auto* left : world.FindAll<DeadShit>()) left->object->SetActive(false);
	}
	void AddPartner() { TheRun().OnLoadPartner(1, &WeaponDataControl::Instance()->weaponDataList[0], 1), Play(0.3f); }
	void BeWithPartner() {
		if (TheRun().SlimeWeaponDataList.empty()) AddPartner();
	}
	void RearmPartner() {
		BeWithPartner();
		HostageSlime& partner = *TheRun().SlimeWeaponDataList[0].slime;
		partner.GetSmallWeapon(partner.lootObject, 2);
	}
	void Shop(void (ItemShop::*click)() = nullptr) {
		ItemShop& shop = *ItemShop::GetItemShop();
		shop.Show();
		Play(0.6f);
		if (click) (shop.*click)();
		shop.Close();
		Play(0.6f);
	}
	/// How often an element sticks.
	float Sticks(ItemTag element) {
		int stuck = 0;
		dummy->debuffHolder->AddDebuffByItemTag(element, 9); // its template is loaded
		Play(0.1f);
		for (int i = 0; i < 1500; i++) {
			dummy->debuffHolder->ClearDebuff();
			dummy->debuffHolder->AddDebuffByItemTag(element, 0.7f);
			stuck += !dummy->debuffHolder->Debuffs().empty();
		}
		return float(stuck);
	}
	/// Thunder passes through the wet dummy so often.
	void Conduct(int times) {
		for (int i = 0; i < times; i++) Strike({.damageType = DamageType::ChainConduct}), Play(0.1f);
	}
	/// The weapons keep their damage from one change of attributes to the next: it must be up to date.
	float DamageBonus(bool bySlime) {
		int kept = Gun().Damage;
		Gun().StatUpdate();
		EXPECT_EQ(kept, Gun().Damage);
		return float(Party().MasterDamage(1000, 1, bySlime)) / 1000;
	}
	Weapon& Gun() { return *Player().object->GetInChildren<Weapon>(); }
	/// Once it has flown to him.
	float LootedGold() { return Play(1), LootControl::Instance()->CollectAll(), Play(2), float(RunGold()); }

	EnemyBase* dummy;
	float dummyHealth = 0.9f;
};

struct Cause {
	std::function<void(Shopper&)> bringAbout;
	float times = 1; // that the effect counts after it has come about once without the item and once with it
};

const std::map<ConditionType, Cause>& Causes() {
	using enum ConditionType;
	using S = Shopper;
	static const std::map<ConditionType, Cause> all = {
	    {None, {[](S&) {}}},
	    {WhenStand, {&S::RestThumb}},
	    {WhenNoPossess, {[](S&) {}}},
	    {WhenMove, {[](S& s) { s.Player().SpeedValue = 0.1f, s.Player().StartMoving(); }}},
	    {WhenLowHp, {[](S& s) { s.Player().CurrentHp = 10; }}},
	    {WhenFullHp, {[](S& s) { s.Player().RestoreFullHp(); }}},
	    {WhenPossess, {&S::TakeBody}},
	    {OnPossess, {&S::TakeBody}},
	    {OnLeave, {[](S& s) { s.TakeBody(), s.Leave(); }}},
	    {WhenDash, {[](S& s) { s.Dash(0.02f); }}},
	    {OnDashEnd, {[](S& s) { s.Dash(0.3f); }}},
	    {OnDashShieldEffect, {[](S& s) { s.Dash(0.05f), s.Player().TakeDamage({.dmg = 1}); }}},
	    {OnTakeDamage, {[](S& s) { s.Player().TakeDamage({.dmg = 1}); }}},
	    {OnDodge, {[](S& s) { s.Player().Dodge = 1, s.Player().TakeDamage({.dmg = 1}); }}},
	    {OnShieldBreak, {[](S& s) { s.Play(16.1f), s.Player().TakeDamage({.dmg = 400}); }}},
	    {OnReborn, {[](S&) { TheRun().Reborn(); }}},
	    {OnEnemyHurt, {[](S& s) { s.Strike(); }}},
	    {OnCritic, {[](S& s) { s.Strike({.dmg = 1000, .criticalRate = 1, .criticalDamage = 0}); }}},
	    {OnEnemyKill, {[](S& s) { s.Kill(); }}},
	    {OnReleaseSkillKill, {[](S& s) { s.Kill({.isReleaseWeapon = true}); }}},
	    {OnBossKill, {[](S&) { TheRun().TriggerCondition(OnBossKill, 0); }}}, // a real one would end the room
	    {CalcEnemyFullHp, {[](S& s) { s.dummyHealth = 1; }}},
	    {CalcEnemyLowHp, {[](S& s) { s.dummyHealth = 0.19f; }}},
	    {OnPartStart, {[](S& s) { s.Room().levelPart->IsActive = false, s.Room().levelPart->ActiveLevelPart(); }}},
	    {OnGetHeart, {[](S& s) { s.Pick(LootObject::Heart); }}},
	    {OnEatShit, {&S::EatDropping}},
	    {OnPartnerChange, {&S::RearmPartner}},
	    {CalcMaxWeaponChange, {&S::AddPartner, 2}},
	    {CalcMechCountChange, {[](S& s) { s.world.Create("Machine")->AddComponent<MechItem>(); }, 2}},
	    {CalcCoinChange, {[](S&) { GameData::Instance()->AddTempRes(ResType::Gold, 200); }, 400}},
	    {WhenChargeRelease, {[](S&) { ReleaseSkillControl::Charge(); }}},
	    {WhenStandChargeRelease, {&S::RestThumb}},
	    {OnReleaseChargeSkill, {&S::Release}},
	    {OnStandReleaseChargeSkill, {[](S& s) { s.RestThumb(), s.Release(); }}},
	    {OnPossessReleaseChargeSkill, {&S::Release}},
	    {OnLeaveSkillShop, {[](S& s) { s.Shop(); }}},
	    {OnExtraRefreshUse, {[](S& s) { s.Shop(&ItemShop::OnExtraReRollClick); }}},
	};
	return all;
}

struct Gauge {
	/// How the effect's value shows in the reading. A switch has the value 1, and reads 1 when it is seen at work.
	enum Kind { Adds, AddsShare, TakesShare, PaysAtOnce } kind;
	std::function<float(Shopper&)> read;
	float tolerance = 0.003f;
};

const std::map<ItemEffectType, Gauge>& Gauges() {
	using enum ItemEffectType;
	using enum Gauge::Kind;
	using S = Shopper;
	auto tagged = [](ItemTag tag) { return Gauge{Adds, [=](S& s) { return s.Strike({.damageTags = {{tag, 0}}}); }}; };
	auto sticks = [](ItemTag tag) { return Gauge{AddsShare, [=](S& s) { return s.Sticks(tag); }, 0.06f}; };
	auto seen = [](std::function<bool(S&)> atWork) { return Gauge{Adds, [=](S& s) { return float(atWork(s)); }}; };
	auto chargeTime = [](S& s) {
		float seconds = s.Charge();
		return ReleaseSkillControl::EndCharge(), seconds;
	};
	auto price = [](S&) { return float(ItemShop::PriceOf(*ItemDataControl::Instance()->GetItemData("SpareLife"))); };
	auto atRange = [](float metres) {
		return
		    [=](S& s) { return s.Slime().SetEnabled(false), s.dummy->object->SetPosition({0, 0, metres}), s.Strike() > 1.15f; };
	};
	const Gauge health{PaysAtOnce, [](S& s) { return float(s.Player().CurrentHp) / float(s.Player().MaxHp); }, 0.009f};
	const Gauge gold{PaysAtOnce, [](S&) { return float(RunGold()); }};
	static const std::map<ItemEffectType, Gauge> all = {
	    // The player's attributes
	    {StatMaxHp, {AddsShare, [](S& s) { return float(s.Player().MaxHp); }}},
	    {StatDamageBonus, {Adds, [](S& s) { return s.DamageBonus(true); }}},
	    {EffectPossessDamageBonus, {Adds, [](S& s) { return s.BeInBody(), s.DamageBonus(false); }}},
	    {StatCriticRate, {Adds, [](S& s) { return s.Gun().CriticalRate; }}},
	    {StatCriticDmg, {Adds, [](S& s) { return s.Gun().CriticalDamage; }}},
	    {StatAttackSpeed, {Adds, [](S& s) { return s.Gun().AttackSpeed; }}},
	    {EffectWeaponTypeAttackSpeedUp, {Adds, [](S& s) { return s.BeWithPartner(), s.Gun().AttackSpeed; }}},
	    {StatDefense, {Adds, [](S& s) { return s.Player().Defense; }}},
	    {StatDodge, {Adds, [](S& s) { return s.Player().Dodge; }}},
	    {StatMoveSpeed, {AddsShare, [](S& s) { return s.Player().MoveSpeed; }}},
	    {StatCollectRange, {AddsShare, [](S&) { return LootControl::Instance()->CollectRange(); }}},
	    {StatDashDistance, {AddsShare, [](S& s) { return s.Dash(0.5f), s.Player().object->Position().z + 15; }, 0.02f}},
	    {EffectAttachDurationRatio, {AddsShare, [](S& s) { return s.TakeBody(), s.Player().AttachDuration; }}},
	    {EffectAttachDurationAdd, {PaysAtOnce, [](S& s) { return s.BeInBody(), s.Player().LeftAttachDuration; }}},
	    // Health
	    {EffectAddHpByRatio, health},
	    {Eat, health},
	    {EffectLifeSteal, health},
	    {EffectSecondAddHpByRatio,
	        {Adds, [](S& s) { return s.Player().CurrentHp = 500, s.Play(10), float(s.Player().CurrentHp - 500) / 5000; }}},
	    {EffectRecoveryHpRatioUp,
	        {AddsShare,
	            [](S& s) {
		            s.Player().CurrentHp = 1;
		            EventManager::TriggerEvent(EVENT_RESTORE_HP, 0.4f);
		            return float(s.Player().CurrentHp - 1);
	            }}},
	    {EffectDashShield,
	        seen([](S& s) { return s.Player().CurrentHp = 50, s.Player().TakeDamage({.dmg = 9}), s.Player().CurrentHp == 50; })},
	    {EffectPartnerShield, seen([](S& s) {
		     return s.BeWithPartner(), s.Player().CurrentHp = 50, s.Player().TakeDamage({.dmg = 9}), s.Player().CurrentHp == 50;
	     })},
	    {EffectNoPossessFragile, seen([](S& s) { return s.Player().TakeDamage({.dmg = 1}), s.Slime().IsDead(); })},
	    {Insure,
	        {Adds,
	            [](S& s) {
		            if (!GeneDataControl::HaveGene(GeneType::Reborn)) GeneDataControl::UpgradeGene(GeneType::Reborn);
		            TheRun().rebornCount = 1; // after the purchase
		            s.Play(0.1f);
		            int left = TheRun().GetLeftRebornCount();
		            return TheRun().rebornCount = 0, float(left);
	            }}},
	    // Hits
	    {StateFireDamageBonus, tagged(ItemTag::Fire)},
	    {StateWaterDamageBonus, tagged(ItemTag::Water)},
	    {StateThunderDamageBonus, tagged(ItemTag::Thunder)},
	    {StateToxinDamageBonus, tagged(ItemTag::Toxin)},
	    {StateIceDamageBonus, tagged(ItemTag::Ice)},
	    {StateMechDamageBonus, tagged(ItemTag::Mech)},
	    {StateDotDamageBonus, tagged(ItemTag::Dot)},
	    {StateAllTypeDamageBonus, tagged(ItemTag::Water)},
	    {StateFireTriggerRatio, sticks(ItemTag::Fire)},
	    {StateWaterTriggerRatio, sticks(ItemTag::Water)},
	    {StateThunderTriggerRatio, sticks(ItemTag::Thunder)},
	    {StateToxinTriggerRatio, sticks(ItemTag::Toxin)},
	    {StateIceTriggerRatio, sticks(ItemTag::Ice)},
	    {StateHypnotizedTriggerRatio, sticks(ItemTag::Hypnotized)},
	    {StateNotMoveDamageBonus, {Adds, [](S& s) { return s.dummy->IsStun = true, s.Strike(); }}},
	    {EffectEnemyDamageUp, {Adds, [](S& s) { return s.Strike(); }}},
	    {EffectReleaseDamageBonus, {Adds, [](S& s) { return s.Strike({.isReleaseWeapon = true}); }}},
	    {HypnotizedDamageUp,
	        {Adds,
	            [](S& s) {
		            EnemyBase& charmed = s.AddDummy({9, 0, 20});
		            charmed.OnEnterHypnotized();
		            return s.Strike({.attacker = &charmed});
	            }}},
	    {EffectReflect,
	        {Adds,
	            [](S& s) {
		            s.dummy->CurrentHp = 5000;
		            s.Player().TakeDamage({.attacker = s.dummy, .dmg = 10});
		            return float(5000 - s.dummy->CurrentHp) / 10;
	            }}},
	    {DebuffMaxStackModify,
	        {Adds,
	            [](S& s) {
		            for (int i = 0; i < 30; i++) s.dummy->debuffHolder->AddDebuff(DebuffType::Toxin, 9), s.Play(0.02f);
		            return float(s.dummy->debuffHolder->Find(DebuffType::Toxin)->currentStackCount);
	            }}},
	    {StateWingDamageBonus,
	        {AddsShare,
	            [](S& s) {
		            auto* feather = s.world.Create("Wing")->AddComponent<SmallRangeWeapon>();
		            feather->mBulletGo = "Prefabs/Weapon/Bullet/Small/Slug";
		            feather->IsWingWeapon = feather->UseMasterDmg = true;
		            feather->MasterDmgRatio = 20;
		            feather->cooldown = 0;
		            feather->object->SetPosition({0, 1, 17});
		            s.Play(0.1f), feather->Attack(), s.Play(0.5f);
		            return float(s.dummy->lastHit.dmg);
	            }}},
	    {EffectNear, seen(atRange(2))},
	    {EffectFar, seen(atRange(20))},
	    {EffectExecute, seen([](S& s) { return s.Strike(), s.dummy->CurrentHp == 0; })},
	    {Quantum, seen([](S& s) { return s.Strike({.criticalRate = 1, .criticalDamage = 0}) == 3; })},
	    {SpeedDamage, seen([](S& s) { return s.dummy->OnEnterWet(0.5f, 0), s.Strike() > 1; })},
	    {Unfreeze, seen([](S& s) { return s.Strike({.damageType = DamageType::ChainMelt}), s.Strike() == 1.5f; })},
	    {Share, seen([](S& s) { return s.Conduct(2), s.dummy->debuffHolder->HaveDebuff(DebuffType::Water); })},
	    {ThunderSpear, seen([](S& s) {
		     s.Play(0.5f), s.Conduct(4);
		     return s.PlayUntil([&] { return s.dummy->lastHit.damageType == DamageType::ThunderSpear; }, 1);
	     })},
	    {HotIce, seen([](S& s) {
		     s.Play(3); // the last shards melt
		     ItemSkillControl::UseSkill(IceResidue, s.dummy->object->Position(), 0);
		     s.Play(0.6f);
		     return std::ranges::count(s.dummy->lastHit.damageTags, ItemTag::Fire, &DamageTag::itemTag) > 0;
	     })},
	    {Frighten, seen([](S& s) {
		     EnemyBase& bystander = s.AddDummy({-9, 0, -20});
		     return s.Play(0.5f), s.Conduct(4), bystander.IsStun;
	     })},
	    {Revive, seen([](S& s) {
		     EnemyBase& sick = s.AddDummy({9, 0, 20});
		     for (auto element : {DebuffType::Toxin, DebuffType::Hypnotized}) sick.debuffHolder->AddDebuff(element, 9);
		     s.Play(0.2f);
		     return sick.TakeDamage({.dmg = 1'000'000}), sick.IsFriend;
	     })},
	    {EffectHolylight, seen([](S& s) {
		     s.Strike();
		     for (int i = 0; i < 12; i++)
			     s.dummy->TakeDamage({.attacker = &s.Slime(), .dmg = 1, .criticalRate = 1, .criticalDamage = 0});
		     int left = s.dummy->CurrentHp;
		     return s.PlayUntil([&] { return s.dummy->CurrentHp < left; }, 2);
	     })},
	    {EffectWeaponDarts, seen([](S& s) {
		     s.dummy->lastHit = {};
		     for (int i = 0; i < 8; i++) s.Kill(), s.Play(0.3f);
		     return std::ranges::count(s.dummy->lastHit.damageTags, ItemTag::Toxin, &DamageTag::itemTag) > 0;
	     })},
	    {EffectWeaponDilei, seen([](S& s) {
		     s.Leave();
		     EnemyBase& near = s.AddDummy(s.Player().object->Position() + Right * 2.0f);
		     near.enemyType = EnemyBase::EnemyType::Elite; // not to be swallowed
		     s.Party().TakeBody(s.Add("SoldierGun", s.Player().object->Position() + Forward));
		     bool blown = s.PlayUntil([&] { return near.lastHit.damageType == DamageType::Explosion; }, 3);
		     return near.DestroyOnly(), blown;
	     })},
	    // The charged attack
	    {EffectChargeSpeedUp, {AddsShare, [=](S& s) { return 1 / chargeTime(s); }, 0.04f}},
	    {StateChargeTime, {TakesShare, chargeTime, 0.03f}},
	    {EffectChargeTimeReduceOnce,
	        {TakesShare, [=](S& s) { return 1 + (chargeTime(s) / ReleaseSkillControl::Current()->chargeTime - 1) / 1000; },
	            0.00003f}},
	    {EffectAutoCharge, seen([=](S& s) { return chargeTime(s), ReleaseSkillControl::Current()->IsCasting; })},
	    {Gush, seen([](S& s) {
		     EnemyBase& near = s.AddDummy(s.Player().object->Position() - Forward * 5.0f);
		     s.Release();
		     bool wet = s.PlayUntil([&] { return near.IsWet; }, 1);
		     return near.DestroyOnly(), wet;
	     })},
	    {DarkTransformer, seen([](S& s) {
		     bool borrowed = false;
		     for (int i = 0; i < 3; i++)
			     s.TakeBody(), borrowed |= ReleaseSkillControl::Current()->object->Name() != "Release_SoldierGun_1";
		     return borrowed;
	     })},
	    // Partners
	    {EffectPartnerLevelUp,
	        {Adds, [](S& s) { return s.BeWithPartner(), float(TheRun().SlimeWeaponDataList[0].slime->WeaponLevel); }}},
	    {EffectNoWeapon, seen([](S& s) { return s.BeWithPartner(), !TheRun().SlimeWeaponDataList[0].slime->Weapon(); })},
	    // Enemies
	    {EnemySpeedModifier,
	        {AddsShare,
	            [](S& s) {
		            std::vector<EnemyBase*> crowd; // each has a pace of his own
		            for (int i = 0; i < 100; i++) crowd.push_back(&s.Add("Zombie", {float(i % 10 - 5), 0, float(-7 - i / 10)}));
		            s.Play(0.3f);
		            float speeds = 0;
		            for (EnemyBase* walker : crowd) speeds += walker->GetComponent<NavAgent>()->speed, walker->DestroyOnly();
		            return speeds;
	            },
	            0.05f}},
	    {EnemyHpModifier, {Adds, [](S&) { return RunCurves::HpItemFactor(); }}},
	    {EnemyAtkModifier,
	        {AddsShare, [](S&) { return EndlessStageControl::Instance()->LoadConfig(1), RunCurves::AttackFactor(false); }}},
	    // Gold and shops
	    {EffectExtraCoin, gold},
	    {EffectInitCoin, {Adds, gold.read}},
	    {EffectShopDiscount, {TakesShare, price, 0.005f}},
	    {EffectShopPrice, {AddsShare, price, 0.005f}},
	    {EffectRefreshPrice,
	        {AddsShare,
	            [](S& s) {
		            GameData::Instance()->AddTempRes(ResType::Gold, 500);
		            s.Shop(&ItemShop::OnReRollClick);
		            return float(ItemShop::GetItemShop()->ShoppingGold);
	            },
	            0.05f}},
	    {EffectResUp,
	        {AddsShare, [](S&) { return float(EndlessStageControl::Instance()->CalculateRes(EndlessPartType::Screw).second); },
	            0.05f}},
	    {EffectZeroDollar, seen([](S& s) {
		     float before = s.LootedGold();
		     return LootControl::ThrowRes(LootObject::Gold, {0, 0, 3}, 10), s.LootedGold() == before;
	     })},
	    {ItemSkillLuckyStar, seen([](S& s) {
		     for (int i = 0; i < 60; i++) s.Strike({.attacker = &s.Slime()});
		     return s.LootedGold() > 0;
	     })},
	    // Droppings
	    {AutoShit, seen([](S& s) { return s.PlayUntil([&] { return s.world.Find<DeadShit>(); }, 6); })},
	    {GoldShit, seen([](S& s) {
		     int before = RunGold();
		     for (int i = 0; i < 40; i++) DeadShit::Place(0, {{-15, 0, -15}}, Vec3(1));
		     s.Play(3);
		     for (Ref dropping : s.world.FindAll<DeadShit>())
			     s.Player().object->SetPosition(Flat(dropping->object->Position())), s.Play(0.05f);
		     return RunGold() > before;
	     })},
	    {Fresh, seen([](S& s) { return DeadShit::Place(0, {{-15, 0, -15}}, Vec3(1)), s.Room().object->FindDeep("Scent"); })},
	    {Continence, seen([](S& s) {
		     s.EatDropping();
		     return std::ranges::any_of(
		         s.world.FindAll<DeadShit>(true), [](DeadShit* left) { return left->object->Name().ends_with("2"); });
	     })},
	    {AutoShitEat, seen([](S& s) {
		     s.Play(6);
		     DeadShit::Place(0, {{-15, 0, -15}}, Vec3(1));
		     return s.PlayUntil([&] { return !s.world.Find<DeadShit>(); }, 5);
	     })},
	};
	return all;
}

/// Effects that have a scene of their own in HeldItemsTest, the upgrade skills' tests or those of their subjects.
bool IsShownElsewhere(ItemEffectType type) {
	using enum ItemEffectType;
	constexpr ItemEffectType Shown[] = {EffectWeaponShotgun, EffectWeaponSMG, EffectWeaponStaff, EffectWeaponMotor,
	    EffectWeaponLeaf, EffectWeaponGatling, EffectWeaponTank, EffectWeaponDoubleGun, EffectWeaponLaser, EffectWeaponDaodan,
	    EffectLightningShield, EffectGroundSlash, EffectArcaneBlast, EffectFlashCounter, ItemSkillChargeShield,
	    ItemSkillStarLight, Stamina, SoulSinger, XyzSummon, Gyroscope, Hoarfrost, IceResidue, EffectSlimePierce, EffectSlimeBlast,
	    EffectSlimeMulti, EffectSlimeWildfire, EffectSlimeFort, EffectFaceHugger, EffectTransformer, EffectCantCancelPossess,
	    EffectCoinMulti, EffectExtraFreeRefreshCount}; // its reroll pays, which is measured
	return (type >= Thunderbolt && type < EnemyAtkModifier) || std::ranges::count(Shown, type);
}

std::vector<const ItemDataSO*> WholeCatalogue() {
	std::vector<const ItemDataSO*> items;
	for (auto* list : {&ItemDataControl::Instance()->itemDataList, &RelicDataControl::Instance()->itemDataList})
		items.insert(items.end(), list->begin(), list->end());
	return items;
}

/// Brings the condition about without the effect and with it, and compares the readings.
void ExpectShown(Shopper& s, ConditionType condition, const EffectData& effect, const std::function<void()>& gain) {
	ASSERT_TRUE(Gauges().contains(effect.effectType)) << "nothing shows " << ToText(effect.effectType) << " at work";
	ASSERT_TRUE(Causes().contains(condition)) << "nothing in a run brings about " << ToText(condition);
	const Gauge& gauge = Gauges().at(effect.effectType);
	const Cause& cause = Causes().at(condition);
	auto measure = [&] {
		float start = gauge.kind == Gauge::PaysAtOnce ? gauge.read(s) : 0;
		cause.bringAbout(s);
		s.Play(0.05f);
		return gauge.read(s) - start;
	};
	float without = measure();
	gain();
	s.Play(0.1f);
	float with = measure();
	float shown = gauge.kind == Gauge::AddsShare ? with / without - 1
	    : gauge.kind == Gauge::TakesShare        ? 1 - with / without
	                                             : with - without;
	EXPECT_NEAR(shown, effect.effectValue * cause.times, gauge.tolerance)
	    << ToText(effect.effectType) << ": " << without << ", then " << with;
}
} // namespace

TEST(CatalogueWalk, EachEffectOfEachItemShowsInPlayWithItsValue) {
	std::vector<std::pair<std::string, size_t>> effects;
	{
		Fight fight;
		for (const ItemDataSO* item : WholeCatalogue())
			for (size_t i = 0; i < item->effects.size(); i++)
				if (!IsShownElsewhere(item->effects[i].effectType)) effects.emplace_back(item->Path(), i);
	}
	for (auto& [path, index] : effects) {
		SCOPED_TRACE(path);
		Shopper s;
		auto* item = s.world.assets.Load<ItemDataSO>(path);
		for (auto& needed : item->PreItemCardList)
			if (!needed->isWing) TheRun().AddItem(needed.Get()); // the gauge has a wing of its own
		s.Play(0.1f);
		const EffectData& effect = item->effects[index];
		bool atOnce = item->conditions.empty() || effect.IsBaseValue;
		ExpectShown(s, atOnce ? ConditionType::None : item->conditions[0], effect, [=] { TheRun().AddItem(item); });
	}
}

TEST(CatalogueWalk, SoDoesWhatEachWingBrings) {
	for (int wing = 1;; wing++) {
		Shopper s;
		std::string path = WingItemDataSO::PathOf(wing, 1);
		if (!s.world.assets.Exists(path)) break;
		SCOPED_TRACE(path);
		auto* item = s.world.assets.Load<ItemDataSO>(path);
		ExpectShown(s, ConditionType::None, item->effects[0], [=] { TheRun().AddItem(item); });
	}
}

TEST(CatalogueWalk, SoDoesEachConsumable) {
	for (size_t i = 0, count = 1; i < count; i++) {
		Shopper s;
		auto& all = ConsumeItemDataControl::Instance()->itemDataList;
		count = all.size();
		SCOPED_TRACE(all[i].key);
		ExpectShown(s, ConditionType::None, {.effectType = all[i].effectType, .effectValue = all[i].effectValue},
		    [&] { TheRun().AddConsumeItem(&all[i]); });
	}
}

// ---- The numbers that are written into the texts

namespace {
using Numbers = std::map<std::string, float>;

void Collect(Numbers& numbers, const std::string& owner, const FieldList& fields, const void* object) {
	for (const FieldInfo& field : fields) {
		if (field.type == &ValueTypeOf<float>()) numbers[owner + field.name] = *static_cast<const float*>(field.In(object));
		if (field.type == &ValueTypeOf<int>()) numbers[owner + field.name] = float(*static_cast<const int*>(field.In(object)));
	}
}

template <class... Skills>
void CollectRecords(Numbers& numbers, World& world) {
	auto collect = [&]<class Skill>(Skill* skill) {
		if (skill) Collect(numbers, "", FieldsOf<decltype(skill->SkillData)>(), &skill->SkillData);
	};
	(collect(world.Find<Skills>()), ...);
}

/// What the held skills work with: an upgrade skill's summed records, another one's settings.
Numbers NumbersAtWork(World& world) {
	Numbers numbers;
	CollectRecords<UpgradeSkillArcane, UpgradeSkillBlindBox, UpgradeSkillBubble, UpgradeSkillCapitalism, UpgradeSkillEnergyShield,
	    UpgradeSkillExecutioner, UpgradeSkillFactory, UpgradeSkillFlashGhost, UpgradeSkillFrost, UpgradeSkillInsurance,
	    UpgradeLightningChain, UpgradeSkillMeteorite, UpgradeSkillParasite, UpgradeSkillPylon, UpgradeSkillSmile,
	    UpgradeSkillSuperWeapon, UpgradeSkillThunderbolt, UpgradeSkillTurret>(numbers, world);
	for (auto* skill : world.FindAll<ItemSkillBase>()) {
		if (SceneObject::As<UpgradeSkill>(skill)) continue;
		Collect(numbers, skill->object->Name(), skill->Type().fields(), skill);
		for (auto* gun : skill->object->GetAllInChildren<SmallRangeWeapon>(true)) {
			numbers[gun->object->Path()] = float(gun->bulletNumber);
			numbers[gun->object->Path() + "/MasterDmgRatio"] = gun->MasterDmgRatio;
		}
	}
	return numbers;
}

/// Templates of what an item sends into the fight: their numbers are its own.
const std::map<std::string, std::string> Sent = {{"ArcaneSneeze", "Prefabs/Weapon/Bullet/skill_bullet/bullet_arcaneblast"},
    {"BottleRockets", "Prefabs/Weapon/Bullet/skill_bullet/RocketFort"},
    {"ChiliBreath", "Prefabs/AllItem/Player/slimeWeapon/Spit"},
    {"DiscoBall", "Prefabs/Weapon/Bullet/skill_bullet/bullet_flashcounter"},
    {"EarthPlough", "Prefabs/Weapon/Bullet/skill_bullet/bullet_groundslash"},
    {"EggCarton", "Prefabs/Weapon/Bullet/skill_bullet/bullet_facehugger"}, {"FreezerBurn", "Prefabs/Debuff/Debuff_Ice"},
    {"FireHose", "Prefabs/Weapon/ReleaseSkill/Release_Shit"}, {"GardenGatling", "Prefabs/Weapon/Bullet/skill_bullet/GardenFort"},
    {"HailStorm", "Prefabs/Weapon/Bullet/skill_bullet/Shots/Hailstone"},
    {"Halo", "Prefabs/Weapon/Bullet/skill_bullet/bullet_holylight"}, {"Hiccups", "Prefabs/AllItem/Player/slimeWeapon/Spit"},
    {"LaserPointer", "Prefabs/Weapon/Bullet/skill_bullet/Shots/LaserLine"},
    {"LightningRod", "Prefabs/Weapon/Bullet/skill_bullet/bullet_lightning"},
    {"PaperPlanes", "Prefabs/Weapon/Bullet/skill_bullet/Shots/PaperPlane"},
    {"RiotShield", "Prefabs/Weapon/Bullet/skill_bullet/Shots/ShieldBurst"}, {"SuperWeapon_Branch01", "Prefabs/Skill/TurretLaser"},
    {"SuperWeapon_Branch02", "Prefabs/Skill/TurretMissile"}, {"SuperWeapon_Branch03", "Prefabs/Skill/TurretSniper"},
    {"SuperWeapon_Branch07", "Prefabs/Skill/TurretSniperSuper"}, {"ToyFort", "Prefabs/Weapon/Bullet/skill_bullet/SlimeFort"},
    {"WelcomeMat", "Prefabs/Weapon/Bullet/skill_bullet/Shots/Mine"}};

void CollectTemplate(Numbers& numbers, const SceneObject& object) {
	for (const Component* c : object.Components()) Collect(numbers, object.Path() + c->Type().name, c->Type().fields(), c);
	for (const SceneObject* child : object.Children()) CollectTemplate(numbers, *child);
}

/// Those that a fixed rule or a little arithmetic gives.
const std::map<std::string, std::vector<float>> NumbersFromElsewhere = {{"ToyFort", {4}}, {"GoldenGoose", {20, 60}},
    {"BedSheet", {1.5f}}, {"CorneredRat", {30}}, {"Halo", {50, 1.5f}}, {"Treacle", {50}}, {"StaticCling", {2, 100}},
    {"Binoculars", {1, 2, 20}}, {"BottleRockets", {10}}, {"BoxingGloves", {1, 2, 5, 30}}, {"EarthPlough", {70}},
    {"GardenGatling", {10}}, {"BlindBox", {140}}, {"BlindBox_Branch04", {300}}, {"Capitalism", {1}},
    {"Capitalism_Branch01", {150}}, {"Capitalism_Branch02", {350}}, {"Capitalism_Branch05", {1, 2}},
    {"EnergyShield_Branch02", {40, 6}}, {"EnergyShield_Branch05", {5}}, {"Executioner_Branch03", {4}}, {"FreezerBurn", {2}},
    {"FullStop", {20}}, {"LastStraw", {20}}, {"HailStorm", {14}}, {"PaperPlanes", {100}}, {"PiggyBank", {1}}, {"SilkWallet", {1}},
    {"Pylon", {30}}, {"Pylon_Branch04", {30}}, {"Smile_Branch01", {2.5f}}, {"Smile_Branch04", {20}},
    {"SuperWeapon_Branch06", {3}}, {"SuperWeapon_Branch07", {5}}, {"Thaw", {3, 50}}, {"Turret_Branch02", {1.5f}},
    {"Turret", {70}}, {"Factory", {50}}, {"SuperWeapon", {40}}, {"SpinningTop", {3, 8}}, {"Smile", {8}}, {"Gravedigger", {8}},
    {"FriendshipBracelet", {13}}, {"Bubbles_Branch01", {4, 60}}, {"Javelin", {0.4f, 4}}};
} // namespace

TEST(CatalogueWalk, EachNumberInATextIsOneThatItsItemBrings) {
	Fight fight;
	const std::regex number(R"(\{\d\}|\d+(\.\d+)?)");
	for (const ItemDataSO* item : WholeCatalogue()) {
		TheRun().ClearItem();
		std::function<void(const ItemDataSO&)> gainNeeded = [&](const ItemDataSO& one) {
			for (auto& needed : one.PreItemCardList)
				if (!TheRun().GetItemCount(needed.Get())) gainNeeded(*needed.Get()), TheRun().AddItem(needed.Get());
		};
		gainNeeded(*item);
		fight.Play(0.07f);
		Numbers before = NumbersAtWork(fight.world);
		TheRun().AddItem(item);
		fight.Play(0.07f);

		std::vector<float> brought;
		if (auto more = NumbersFromElsewhere.find(item->key()); more != NumbersFromElsewhere.end()) brought = more->second;
		if (auto sent = Sent.find(item->key()); sent != Sent.end()) {
			Numbers numbers;
			CollectTemplate(numbers, *fight.world.assets.Load<Template>(sent->second)->Original());
			for (auto& [name, value] : numbers) brought.insert(brought.end(), {value, 100 * value});
		}
		for (const EffectData& effect : item->effects) brought.insert(brought.end(), {effect.duration, float(effect.maxStack)});
		for (auto& [name, now] : NumbersAtWork(fight.world))
			if (float step = std::abs(now - before[name]); step > 0)
				brought.insert(
				    brought.end(), {now, step, 100 * now, 100 * step, before[name] != 0 ? 100 * step / before[name] : 0});

		for (int language : {10, 6}) { // English, Chinese
			SettingData::Instance()->Language = language;
			SettingData::Instance()->SetLanguage();
			std::string text = StringTemplate::TextOf("ItemDesc:" + item->key());
			for (std::sregex_iterator at(text.begin(), text.end(), number), end; at != end; ++at) {
				if (at->str()[0] == '{') continue;
				auto isIt = [named = std::stof(at->str())](float value) { return std::abs(value - named) < 0.01f; };
				EXPECT_TRUE(std::ranges::any_of(brought, isIt)) << item->key() << " brings no " << at->str() << ": " << text;
			}
		}
	}
}
