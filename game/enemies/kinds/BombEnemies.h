#pragma once
#include "game/enemies/kinds/ChasingEnemies.h"

/// The first hit lights its fuse, and damage shortens that. The blast takes a share of everybody's hit points, breaks
/// buildings and lights other barrels.
class EnemyBombBarrel : public StaticEnemyBase {
	COMPONENT(EnemyBombBarrel, StaticEnemyBase)

public:
	AssetPath ps_BombEffect; // path of a pooled template
	float f_DelayTime = 0.6f; // s that the whole fuse burns
	float f_Radius = 0.6f; // m
	float f_PercentageDamage = 0.5f; // of each victim's maximum
	LayerSet mFromLayerMask;
	Ref<SceneObject> tran_Circle; // is scaled to the radius
	FIELDS(ps_BombEffect, f_DelayTime, f_Radius, f_PercentageDamage, mFromLayerMask, tran_Circle)

	bool CanBeTarget() const override { return true; }
	void InitProperty() override;
	void UpdateProperty() override { InitProperty(); }
	void TakeDamage(DamageInfo hit) override;
	void Dead(const DamageInfo& hit) override;

private:
	void ResetLife() override;
	void OnUpdate(float dt) override;

	float fuse_ = 0; // s left
	bool lit_ = false, exploded_ = false;
};

/// Runs up to its target, stops, and plays the clip "Aim", whose event `Attack` sets it off.
class EnemyBombRobot : public ChasingEnemy {
	COMPONENT(EnemyBombRobot, ChasingEnemy)

public:
	bool CanFire() override { return false; }
	/// Fires its weapon, and dies.
	void Attack() override;
	OPERATIONS(Attack)

private:
	void OnUpdateHavingTarget(float dt, float time) override;
	Task BlowUp();
};
