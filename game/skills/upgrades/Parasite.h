#pragma once
// The parasite skill and the huggers that it hatches.
#include "game/skills/upgrades/UpgradeSkillBase.h"

class Animator;
class NavAgent;

struct ParasiteData : UpgradeSkillDataBase {
	RECORD(ParasiteData, UpgradeSkillDataBase)

public:
	float intervalTime = 0; // s between two hatchings behind the player
	float attackRadius = 0; // m from the last kill within which those need an enemy
	float damageRatio = 0; // of the slime's attack
	float extraRatio = 0; // chance of a brood, 0 to 1
	int extraNumber = 0; // huggers that a brood adds
	FIELDS(intervalTime, attackRadius, damageRatio, extraRatio, extraNumber)
};

/// Hatches a hugger from each enemy that dies, at times a whole brood; with a branch also behind the player, by the clock.
class UpgradeSkillParasite : public UpgradeSkillBase<ParasiteData> {
	COMPONENT(UpgradeSkillParasite, UpgradeSkillBase<ParasiteData>)

public:
	UpgradeSkillParasite() { isFollowPlayer = false; }
	/// Somebody has died where the skill's object is.
	void UseSkill(int) override { Run(Hatch(object->Position())); }

private:
	AssetPath huggerFaceGo; // path
	float innerInterval = 0.3f; // s between two of a brood
	Vec2 radiusRange{0.5f, 1}; // m from the player
	FIELDS(huggerFaceGo, innerInterval, radiusRange)

	void SkillUpdate(float dt) override;
	/// One, and perhaps a brood; without a corpse each of them beside the player.
	Task Hatch(std::optional<Vec3> corpse);
	void HatchOne(std::optional<Vec3> corpse) const;
	Vec3 GetRandomPointOnSemicircle(const SceneObject& body) const;
};

/// A small walking bomb that hatches from a dead enemy: it runs to the nearest one, leaps and explodes.
class FaceHuggerControl : public Component {
	COMPONENT(FaceHuggerControl, Component)

public:
	AssetPath createParticle; // path of what shows where it hatches
	float normalSpeed = 10, jumpSpeed = 20; // m/s
	float AttackRange = 999; // m
	FIELDS(createParticle, normalSpeed, jumpSpeed, AttackRange)

	/// Puts it on the floor there.
	void SetNavPos(Vec3 position);
	/// For this life; without it the explosion is as its template says.
	void SetDamageRatio(float damageRatio, const std::vector<DamageTag>& damageTags);

private:
	void OnCreate() override;
	void OnEnable() override;
	void OnUpdate(float dt) override;
	Task Explosion(float delay);

	Ref<NavAgent> agent_;
	Ref<Animator> animator_;
	Ref<EnemyBase> target_;
	bool isJump_ = false;
	float damageRatio_ = 0;
	std::vector<DamageTag> damageTags_;
};
