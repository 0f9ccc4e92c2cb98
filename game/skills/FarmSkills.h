#pragma once
#include "game/data/tables/SkillType.h"
#include "game/skills/WingControl.h"

class WingItemDataSO;

/// Levels of a skill that the farm grants: "Config/Skill/Shield". A level beyond the list takes the last entry.
class SkillShieldConfig : public DataAsset {
	DATA_ASSET(SkillShieldConfig, DataAsset)

public:
	struct ShieldProp {
		int shieldNumber = 1; // charges
		float restoreTime = 5; // s for each
		FIELDS(shieldNumber, restoreTime)
	};
	std::vector<ShieldProp> shieldProps;
	FIELDS(shieldProps)
};

class SkillWingConfig : public DataAsset {
	DATA_ASSET(SkillWingConfig, DataAsset)

public:
	struct WingProp {
		int damage = 10;
		float cooldown = 1; // s
		float bulletSpeed = 100; // m/s
		int bulletNumber = 1;
		float bulletDelay = 0.05f; // s
		FIELDS(damage, cooldown, bulletSpeed, bulletNumber, bulletDelay)
	};
	std::vector<WingProp> WingProps;
	FIELDS(WingProps)
};

/// A skill that the farm's levels grant. It keeps the size of the player's body.
class SkillBase : public Component {
	COMPONENT(SkillBase, Component)

public:
	/// Below the party; null for level 0.
	static SkillBase* CreateSkill(SkillType type, int level);
	virtual bool CanUseSkill() = 0;
	virtual void UseSkill() = 0;

protected:
	virtual void InitSkill(int level) = 0;
	virtual void SkillUpdate(float dt) = 0;
	void OnUpdate(float dt) override;

private:
	bool isFollowPlayer = true;
	FIELDS(isFollowPlayer)
	float saveScale_ = 1;
};

/// Each of its charges swallows a whole hit, and grows back.
class SkillShield : public SkillBase {
	COMPONENT(SkillShield, SkillBase)

public:
	bool CanUseSkill() override { return charges_ > 0; }
	void UseSkill() override;

private:
	std::vector<Ref<SceneObject>> shieldList; // its looks with one charge, with two...
	Ref<Animator> hitAnimator;
	Ref<Feedback> hitFeedBack;
	FIELDS(shieldList, hitAnimator, hitFeedBack)

	void InitSkill(int level) override;
	void SkillUpdate(float dt) override;
	void SetCharges(int charges);

	SkillShieldConfig::ShieldProp prop_;
	int charges_ = 0;
	float currentTime_ = 0; // s towards the next charge
};

/// Follows the player and fires volleys at the nearest enemy.
class SkillWing : public SkillBase {
	COMPONENT(SkillWing, SkillBase)

public:
	bool CanUseSkill() override;
	void UseSkill() override;

private:
	Needed<SceneObject> mMuzzleGo;
	AssetPath mBulletGo; // path of the shot's template
	float searchRange = 10; // m
	bool IsFollow = false;
	Curve followCurve = Curve::Linear({{0, 0}, {1, 1}});
	float followRange = 10; // m
	Asset<WingItemDataSO> wingItemDataSO;
	FIELDS(mMuzzleGo, mBulletGo, searchRange, IsFollow, followCurve, followRange, wingItemDataSO)

	void InitSkill(int level) override;
	void SkillUpdate(float dt) override;
	void OnPhysicsStep(float dt) override { glider_.Follow(*object, dt); }
	Task Volley();

	SkillWingConfig::WingProp prop_;
	Glider glider_;
	Ref<SceneObject> target_;
	float leftCoolDownTime_ = 0; // s
};

namespace SkillControl {
/// Makes the shield and the wing that the farm has earned. No mode asks for them.
void LoadSkill();
/// True when a charge of the shield took the hit.
bool UseShield();
} // namespace SkillControl
