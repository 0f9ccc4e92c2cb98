#pragma once
#include "game/skills/debuffs/Debuff.h"
#include "game/skills/upgrades/UpgradeSkillBase.h"

class MeshShape;
class SmallBulletChangeRangeWeapon;
class SmallRangeWeapon;

struct BlindBoxData : UpgradeSkillDataBase {
	RECORD(BlindBoxData, UpgradeSkillDataBase)

public:
	float intervalTime = 0; // s
	int cardCount = 0;
	float debuffMulti = 0; // share on top of each element's chance
	float skillDmgAdd = 0; // share on top of all its damage
	bool bigExplosionSwitch = false;
	int debuffCount = 0; // status effects that an enemy needs for the big explosion
	FIELDS(intervalTime, cardCount, debuffMulti, skillDmgAdd, bigExplosionSwitch, debuffCount)
};

/// Drops boxes near the player. With a branch, their hits blow up enemies who carry many status effects.
class UpgradeSkillBlindBox : public TimedSkill<BlindBoxData> {
	COMPONENT(UpgradeSkillBlindBox, TimedSkill<BlindBoxData>)

public:
	/// Null when the run has none.
	static UpgradeSkillBlindBox* Held() { return HeldSkill<UpgradeSkillBlindBox>(ItemEffectType::BlindBox); }
	/// A box has hit an enemy who stands there and carries so many status effects.
	void DebuffExplosion(Vec3 position, int debuffCount);
	std::vector<std::string> CheckConfig() const override;

private:
	Asset<Template> blindBoxGo; // a BlindBoxControl
	Needed<SmallRangeWeapon> explosionWeapon;
	float explosionMasterDmgRatio = 1;
	FIELDS(blindBoxGo, explosionWeapon, explosionMasterDmgRatio)

	void Fire() override;
};

/// A pooled box that draws cards from four of the six elements and fires a shot for each. Three of a kind add a laser.
class BlindBoxControl : public Component {
	COMPONENT(BlindBoxControl, Component)

public:
	struct BlindBulletData {
		DebuffType debuffType = DebuffType::None;
		Asset<Template> bulletPrefab, laserPrefab;
		std::vector<DamageTag> damageTags;
		FIELDS(debuffType, bulletPrefab, laserPrefab, damageTags)
	};

	/// Draws the cards and runs its course, back to the pool.
	void SetupBlindBox(const BlindBoxData& data);
	/// Of the elements that are there three times or more, the one that came up last for the first time; else None.
	static DebuffType LaserOf(const std::vector<DebuffType>& cards);
	/// Null for an element that the template lacks.
	const BlindBulletData* Find(DebuffType element) const;

private:
	float normalWeaponMasterDmgRatio = 1, superWeaponMasterDmgRatio = 3;
	Needed<SmallBulletChangeRangeWeapon> normalWeapon;
	Needed<SmallRangeWeapon> superWeapon;
	std::vector<BlindBulletData> allBullet; // one for each element
	AssetPath createParticle; // path of a pooled effect
	std::vector<Ref<SceneObject>> cardGoList; // more cards than these are fired, but not shown
	std::vector<Ref<MeshShape>> cardSpriteList; // their pictures
	FIELDS(normalWeaponMasterDmgRatio, superWeaponMasterDmgRatio, normalWeapon, superWeapon, allBullet, createParticle,
	    cardGoList, cardSpriteList)

	Task Show();
	Task SpriteChangeAni(Ref<MeshShape> picture, DebuffType element);
	void FireNormalWeapon();
	void FireSuperWeapon(const BlindBulletData& element);
	/// Turns it to the nearest enemy and sets its damage.
	void Prepare(SmallRangeWeapon& weapon, float damageRatio) const;
	std::vector<DamageTag> TagsOf(const BlindBulletData& element) const;

	BlindBoxData data_;
	std::vector<DebuffType> cards_;
};
