#pragma once
// The skills of items that are no guns: shields, gifts, songs, and what follows on the elements' reactions.
#include "game/run/rules/ItemDataSO.h"
#include "game/skills/items/ItemSkillControl.h"
#include "game/weapons/HitRecords.h"

class Animator;
class ParticleEffect;
class SmallRangeWeapon;
class SummonWeapon;

/// Stays where it was used last.
class PlacedItemSkill : public ItemSkillBase {
	COMPONENT(PlacedItemSkill, ItemSkillBase)

protected:
	void InitSkill() override { isFollowPlayer = false; }
};

/// Uses itself whenever it may.
class TimedItemSkill : public ItemSkillBase {
	COMPONENT(TimedItemSkill, ItemSkillBase)

	void SkillUpdate(float dt) override;
};

/// Heals a share of the health, again and again.
class EffectSecondAddHpByRatio : public TimedItemSkill {
	COMPONENT(EffectSecondAddHpByRatio, TimedItemSkill)

	void UseSkill(int value) override;
};

/// Leaves droppings.
class ItemSkillAutoShit : public TimedItemSkill {
	COMPONENT(ItemSkillAutoShit, TimedItemSkill)

	void UseSkill(int value) override;
};

/// Takes whole hits until they are too many, blows up, and grows back.
class ItemSkillChargeShield : public ItemSkillBase {
	COMPONENT(ItemSkillChargeShield, ItemSkillBase)

	float shieldCreateTime = 5; // s
	float shieldHpRatio = 0.3f; // of the slime's full health
	Needed<SceneObject> shieldGo; // its animator hears "Hit"
	AssetPath shieldExplosionBulletGo; // path of a shot
	FIELDS(shieldCreateTime, shieldHpRatio, shieldGo, shieldExplosionBulletGo)

	void InitSkill() override { CreateShield(); }
	bool CanUseSkill() override { return haveShield_; }
	void UseSkill(int damage) override;
	void SkillUpdate(float dt) override;
	void CreateShield();

	bool haveShield_ = false;
	int shieldHp_ = 0;
	float nextCreateTime_ = 0; // s
};

/// A star that turns the next hit into a moment in which all miss.
class ItemSkillStartLight : public ItemSkillBase {
	COMPONENT(ItemSkillStartLight, ItemSkillBase)

	Needed<ParticleEffect> idleEffect, hittedEffect;
	float createTime = 5, invincibleTime = 0.5f; // s
	FIELDS(idleEffect, hittedEffect, createTime, invincibleTime)

	enum class Star { Up, Struck, Gone };
	void InitSkill() override { Become(Star::Up, 0); }
	bool CanUseSkill() override { return star_ != Star::Gone; }
	void UseSkill(int value) override;
	void SkillUpdate(float dt) override;
	void Become(Star star, float seconds);

	Star star_ = Star::Gone;
	float leftTime_ = 0; // s
};

/// Knocks gold out of an enemy.
class ItemSkillLuckyStar : public PlacedItemSkill {
	COMPONENT(ItemSkillLuckyStar, PlacedItemSkill)

	float dropGoldScale = 0.1f; // of what a kill pays
	FIELDS(dropGoldScale)

	void UseSkill(int value) override;
};

/// Strikes an enemy through whom thunder has passed often enough.
class ItemSkillThunderSpear : public PlacedItemSkill {
	COMPONENT(ItemSkillThunderSpear, PlacedItemSkill)

	Needed<SmallRangeWeapon> smallRangeWeapon;
	FIELDS(smallRangeWeapon)

	void UseSkill(int value) override;
};

/// Stuns the room's enemies with fright.
class ItemSkillFrighten : public PlacedItemSkill {
	COMPONENT(ItemSkillFrighten, PlacedItemSkill)

	void UseSkill(int value) override;
};

/// Leaves ice where fire and ice have met.
class ItemSkillIceResidue : public PlacedItemSkill {
	COMPONENT(ItemSkillIceResidue, PlacedItemSkill)

	Needed<SmallRangeWeapon> smallIceWeapon;
	std::vector<DamageTag> normalDamageTags, hotIceDamageTags;
	FIELDS(smallIceWeapon, normalDamageTags, hotIceDamageTags)

	void UseSkill(int value) override;
};

/// On that ice: shows its flames while the run holds hot ice.
class HotIceCheck : public Component {
	COMPONENT(HotIceCheck, Component)

	Needed<SceneObject> hotIceGo;
	FIELDS(hotIceGo)

	void OnEnable() override;
};

/// Merges two friends that stand close into a ball of lightning.
class ItemSkillXyzSummon : public PlacedItemSkill {
	COMPONENT(ItemSkillXyzSummon, PlacedItemSkill)

	Needed<SummonWeapon> summonWeapon;
	float friendDistance = 5; // m
	int maxLightningBall = 2;
	FIELDS(summonWeapon, friendDistance, maxLightningBall)

	void SkillUpdate(float dt) override;
	void UseSkill(int value) override;
};

/// Summons small balls where a ball of lightning has faded.
class ItemSkillGyroscope : public PlacedItemSkill {
	COMPONENT(ItemSkillGyroscope, PlacedItemSkill)

	Needed<SummonWeapon> summonWeapon;
	FIELDS(summonWeapon)

	void UseSkill(int value) override;
};

/// Lets the player survive a deadly hit, once in a few rooms.
class ItemSkillStamina : public ItemSkillBase {
	COMPONENT(ItemSkillStamina, ItemSkillBase)

	int intervalPart = 3; // rooms or waves
	AssetPath useEffect; // path of a pooled effect
	FIELDS(intervalPart, useEffect)

	bool CanUseSkill() override;
	void UseSkill(int value) override;
};

/// Gives a used revive back, once in a run; until one is used it waits.
class ItemSkillInsure : public ItemSkillBase {
	COMPONENT(ItemSkillInsure, ItemSkillBase)

	void SkillUpdate(float dt) override;
};

/// Plays a song in each room in place of the room's music. Its effects hold while it plays.
class ItemSkillSoulSinger : public ItemSkillBase {
	COMPONENT(ItemSkillSoulSinger, ItemSkillBase)

public:
	struct SoulEffectData {
		int Weight = 1;
		std::string buffKey; // its texts are "SoulSingerName:KEY" and "SoulSinger:KEY"
		std::vector<EffectData> buffEffectDatas;
		AssetPath buffMusic; // path
		FIELDS(Weight, buffKey, buffEffectDatas, buffMusic)
	};
	std::vector<SoulEffectData> buffEffectData;
	FIELDS(buffEffectData)

private:
	void InitSkill() override { UseSkill(0); }
	void UseSkill(int value) override;
	void OnDisable() override { EndSong(); }
	void EndSong();

	const SoulEffectData* song_ = nullptr;
	std::string roomMusic_; // what the song has replaced
};
