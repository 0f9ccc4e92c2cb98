#pragma once
#include "engine/core/World.h"
#include "engine/render/Material.h"
#include "game/core/GameConstant.h"
#include "game/homebase/rules/GradesType.h"

class Animator;
class Feedback;
class HudUIMainEnemy;
class HurtEffect;
class MeshShape;
class NavAgent;
struct DamageInfo;

/// An attacker of the home base. It walks up to the barricade and hammers at it, to no effect; only towers harm it. It is a child
/// of its template's top, which goes back to the pool at its death.
class MainSceneEnemy : public Component {
	COMPONENT(MainSceneEnemy, Component)

public:
	struct EnemyData {
		GameConstant::RoleType roleType{}; // whose remains it leaves
		Ref<Animator> an_main;
		FIELDS(roleType, an_main)
	};
	struct HitEffectData {
		GradesType gradesType{}; // of the tower that hit
		AssetPath effect; // path
		FIELDS(gradesType, effect)
	};

	bool b_Boss = false;
	bool b_Follow = false; // it chases `tran_ToPoint`
	int Hp = 1, MaxHp = 1;
	bool b_Aim = false; // a tower has chosen it
	Event<MainSceneEnemy&> ED_OnEnemyKill;
	Event<float> ED_OnEnemyHit; // the share of its hit points that is left

	/// Begins a life, with that share of its hit points.
	void SetHp(int hp, float hpP);
	void SetLevel(int level);
	/// One of its materials, in turn.
	void SetLook(int look);
	void SetTarget(Vec3 pos);
	void TakeDamage(const DamageInfo& damageInfo, GradesType gradesType, float killBack);
	/// Who it looks like.
	GameConstant::RoleType Role() const { return lis_EnemyData.empty() ? GameConstant::RoleType{} : lis_EnemyData[0].roleType; }
	Vec3 HitPoint() const { return tran_HitPoint->Position(); }
	bool IsDead() const { return b_die_; }
	/// Changes with each life that it begins, so that who aimed at the last one can tell.
	int LifeNumber() const { return lifeNumber_; }

private:
	Needed<NavAgent> NavMesh;
	Needed<SceneObject> tran_HitPoint;
	Ref<SceneObject> tran_ToPoint;
	Ref<MeshShape> skinMesh;
	std::vector<Asset<Material>> lis_Materials;
	std::vector<EnemyData> lis_EnemyData;
	std::vector<HitEffectData> hitEffectDatas;
	Ref<Feedback> hitFeedback;
	Ref<HurtEffect> hurtEffect;
	Ref<HudUIMainEnemy> hudUIMainEnemy;
	float moveSpeed = 1, minWalkSpeed = 0.1f; // m/s
	float i_TipsHight = 5; // m at which damage numbers appear
	FIELDS(b_Boss, b_Follow, Hp, MaxHp, NavMesh, tran_HitPoint, tran_ToPoint, skinMesh, lis_Materials, lis_EnemyData,
	    hitEffectDatas, hitFeedback, hurtEffect, hudUIMainEnemy, moveSpeed, minWalkSpeed, i_TipsHight)

	void OnStart() override;
	void OnUpdate(float dt) override;
	void ShowHit(const DamageInfo& damageInfo, GradesType gradesType);
	void Dead(const DamageInfo& damageInfo, float killBack, bool isWatched);
	void SetWalking(bool walking);

	EnemyData look_;
	Vec3 targetPos_{0, 0, 0};
	float sinceAimed_ = 0; // s
	int lifeNumber_ = 0;
	bool b_CanMove_ = false, b_die_ = false;
};

/// Somebody who brings a piece of sugar to the base, and cheers.
class MainSceneGril : public Component {
	COMPONENT(MainSceneGril, Component)

public:
	/// Raised just before it goes, with its parent.
	Event<MainSceneGril&> ED_OnGirlWin;
	void SetTarget(SceneObject& toPoint);

private:
	Needed<NavAgent> NavMesh;
	Needed<Animator> mAnimator;
	Optional<SceneObject> sugar; // in her hands until she leaves it
	float moveSpeed = 1; // m/s
	FIELDS(NavMesh, mAnimator, sugar, moveSpeed)

	Task RunTo(Ref<SceneObject> goal);
	Task DoWin();
};
