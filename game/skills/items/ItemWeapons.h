#pragma once
// Weapons that items grant, and the switches by which items change the slime's own.
#include "game/skills/items/ItemSkills.h"
#include "game/skills/items/SkillParts.h"

class RangeWeapon;

/// A hit bursts, with a share of its damage.
class ItemSkillWeaponShotgun : public PlacedItemSkill {
	COMPONENT(ItemSkillWeaponShotgun, PlacedItemSkill)

	AssetPath bulletPrefab; // path of a shot that blows up
	float explosionDmgRatio = 0.5f;
	FIELDS(bulletPrefab, explosionDmgRatio)

	void UseSkill(int damage) override;
};

/// Guns that come out for a while; meanwhile it can't be used again.
class PassingItemWeapon : public ItemSkillBase {
	COMPONENT(PassingItemWeapon, ItemSkillBase)

protected:
	Needed<SceneObject> weaponGo; // holds the guns
	float lifeTime = 2; // s
	AssetPath hideEffectPrefab; // path of a pooled effect
	FIELDS(weaponGo, lifeTime, hideEffectPrefab)

	void InitSkill() override { weaponGo->SetActive(false); }
	bool CanUseSkill() override { return !IsWorking() && ItemSkillBase::CanUseSkill(); }
	void UseSkill(int value) override;
	void SkillUpdate(float dt) override;
	bool IsWorking() const { return weaponGo->IsActiveSelf(); }

private:
	float leftWorkingTime_ = 0; // s
};

/// A gun that flies after the player and shoots the nearest enemy.
class ItemSkillWeaponSMG : public PassingItemWeapon {
	COMPONENT(ItemSkillWeaponSMG, PassingItemWeapon)

	Needed<SmallRangeWeapon> rangeWeapon;
	float rotationSpeed = 360; // degrees/s
	FIELDS(rangeWeapon, rotationSpeed)

	void InitSkill() override;
	void UseSkill(int value) override;
	void SkillUpdate(float dt) override;
	void OnPhysicsStep(float dt) override;

	TrailingGun gun_;
};

/// Guns that whirl around the player and fire by themselves.
class ItemSkillWeaponDoubleGun : public PassingItemWeapon {
	COMPONENT(ItemSkillWeaponDoubleGun, PassingItemWeapon)

	float rotateSpeed = 360; // degrees/s
	FIELDS(rotateSpeed)

	void UseSkill(int value) override;
	void SkillUpdate(float dt) override;
};

/// Casts a bolt at the nearest enemy.
class ItemSkillWeaponStaff : public ItemSkillBase {
	COMPONENT(ItemSkillWeaponStaff, ItemSkillBase)

	Needed<SmallRangeWeapon> smallRangeWeapon;
	FIELDS(smallRangeWeapon)

	void UseSkill(int value) override;
};

/// A rain on the middle of the room, as far north as the player is.
class ItemSkillWeaponMotor : public ItemSkillBase {
	COMPONENT(ItemSkillWeaponMotor, ItemSkillBase)

	ArrowRain rain;
	FIELDS(rain)

	void UseSkill(int value) override;
};
class ItemSkillWeaponTank : public ItemSkillWeaponMotor {
	COMPONENT(ItemSkillWeaponTank, ItemSkillWeaponMotor)
};

/// Fires once from an enemy's place; the weapon says how its shots fan out.
class ItemSkillWeaponDarts : public PlacedItemSkill {
	COMPONENT(ItemSkillWeaponDarts, PlacedItemSkill)

	Needed<SmallRangeWeapon> smallRangeWeapon;
	FIELDS(smallRangeWeapon)

	void UseSkill(int value) override;
};
class ItemSkillWeaponLeaf : public ItemSkillWeaponDarts {
	COMPONENT(ItemSkillWeaponLeaf, ItemSkillWeaponDarts)
};

/// A mine that goes off with the shock wave of each take-over.
class ItemSkillWeaponDilei : public ItemSkillBase {
	COMPONENT(ItemSkillWeaponDilei, ItemSkillBase)

	AssetPath explosionBulletGo; // path of a shot that blows up
	FIELDS(explosionBulletGo)

	bool CanUseSkill() override { return true; }
	void UseSkill(int value) override;
};

/// Plants forts beside the player.
class ItemSkillWeaponGatling : public TimedItemSkill {
	COMPONENT(ItemSkillWeaponGatling, TimedItemSkill)

	AssetPath slimeFortGo; // path of a pooled template
	FIELDS(slimeFortGo)

	bool CanUseSkill() override;
	void UseSkill(int value) override;
};
class ItemSkillWeaponDaodan : public ItemSkillWeaponGatling {
	COMPONENT(ItemSkillWeaponDaodan, ItemSkillWeaponGatling)
};

/// A beam from south to north through an enemy.
class ItemSkillWeaponLaser : public PlacedItemSkill {
	COMPONENT(ItemSkillWeaponLaser, PlacedItemSkill)

	AssetPath laserBulletGo; // path of a shot that is 1 m long and wide
	float radius = 1, length = 100; // m
	float offsetZ = -50; // m from the enemy to where it begins
	float continueHurtInterval = 0.1f, laserTime = 2; // s
	FIELDS(laserBulletGo, radius, length, offsetZ, continueHurtInterval, laserTime)

	void UseSkill(int value) override;
};

/// Follows the held effects for as long as it is switched on.
class EffectSwitch : public Component {
	COMPONENT(EffectSwitch, Component)

protected:
	void OnCreate() override;
	void OnEnable() override { Update(); }
	virtual void Update() {}
};

/// On the slime's gun: makes it pierce, or fire three at once. It takes the gun away in the modes that are played without.
class SlimeWeaponControl : public EffectSwitch {
	COMPONENT(SlimeWeaponControl, EffectSwitch)

	Needed<RangeWeapon> rangeWeapon;
	AssetPath newBullet; // path of the piercing shot
	FIELDS(rangeWeapon, newBullet)

	void OnCreate() override;
	void Update() override;
	std::string originBullet_; // the weapon's own
};

/// Shows the slime's blast while the run holds it.
class SlimeBlastControl : public EffectSwitch {
	COMPONENT(SlimeBlastControl, EffectSwitch)

	Needed<SceneObject> weaponGo;
	FIELDS(weaponGo)

	virtual ItemEffectType Effect() const { return ItemEffectType::EffectSlimeBlast; }
	void Update() override;
	void OnDisable() override { weaponGo->SetActive(false); }
};

/// The same for its breath of fire.
class SlimeWildFireControl : public SlimeBlastControl {
	COMPONENT(SlimeWildFireControl, SlimeBlastControl)

	ItemEffectType Effect() const override { return ItemEffectType::EffectSlimeWildfire; }
};

/// Counts as one of the player's machines while it is switched on.
class MechItem : public Component {
	COMPONENT(MechItem, Component)

	void OnEnable() override;
	void OnDisable() override;
};
