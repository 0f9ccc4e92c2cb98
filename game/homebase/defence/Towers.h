#pragma once
#include "engine/core/World.h"
#include "engine/physics/Physics.h"
#include "engine/render/Material.h"
#include "game/homebase/defence/AmmoSupply.h"
#include "game/homebase/rules/GradesType.h"

class Animator;
class Feedback;
class MainSceneEnemy;
class MainSceneTower;
class MeshShape;
class ParticleEffect;
class Text;
class Trail;

/// The station of one tower: whether it is built, its level and look, and the ammunition that the player and the robot load.
class MainSceneTowerContainer : public Component {
	COMPONENT(MainSceneTowerContainer, Component)

public:
	struct UpgradeData {
		Ref<MainSceneTower> mainSceneTower; // several ranks may share one
		Asset<Material> mat;
		FIELDS(mainSceneTower, mat)
	};

	GradesType en_GradesType = GradesType::TowerB;

	/// Reads from the saves whether it is built, and its level.
	void UpdateLevel();
	int GetDamge() const;
	bool IsUnlocked() const { return isUnlocked_; }
	int AmmoCount() const { return ammo_; }
	/// Does nothing while it isn't built.
	void SetAmmo(int ammo);
	/// How full it is, 0 to 1.
	float AmmoSurplus() const { return float(ammo_) / float(capacity_); }
	/// The robot sends only boxes that fit whole.
	bool HasRoomForRobot() const;
	Vec3 LoadingPlace() const { return tran_AddAmmoTrigger->Position(); }
	/// Its arrow asks for ammunition until it has been loaded once.
	void UpdateGuide(bool show);

	void OnTriggeredAddAmmo();
	void OnTriggerOffAddAmmo() { byPlayer_.Stop(*this); }
	void OnTriggeredAddAmmoBOT();
	void OnTriggerOffAddAmmoBOT() { byRobot_.Stop(*this); }
	OPERATIONS(OnTriggeredAddAmmo, OnTriggerOffAddAmmo, OnTriggeredAddAmmoBOT, OnTriggerOffAddAmmoBOT)

private:
	std::vector<UpgradeData> upgradeDatas; // by rank
	Needed<SceneObject> go_lock, go_unlock;
	Needed<SceneObject> tran_AddAmmoTrigger, hatch; // where one stands to load it, and where the boxes go in
	Needed<SceneObject> go_inactivated, go_activated; // its circle while the player carries nothing, and something
	Needed<SceneObject> go_Tips, rootArrow_AddAmmo; // "empty", and the guide
	Needed<Text> tx_count;
	Ref<ParticleEffect> levelUpEffect;
	Asset<Template> ammoBoxModel;
	float f_AmmoInterval = 0.1f; // s between two boxes
	FIELDS(en_GradesType, upgradeDatas, go_lock, go_unlock, tran_AddAmmoTrigger, hatch, go_inactivated, go_activated, go_Tips,
	    rootArrow_AddAmmo, tx_count, levelUpEffect, ammoBoxModel, f_AmmoInterval)

	void OnStart() override;
	void OnLateUpdate(float dt) override;
	void CheckUnlock();
	void ShowLook();
	void AddAmmo();
	void AddAmmoBOT();
	void Send(int amount, Vec3 from);
	std::string GuideKey() const;

	Ref<MainSceneTower> turret_;
	HandOut byPlayer_, byRobot_;
	int level_ = 0, ammo_ = 0, capacity_ = 1, flying_ = 0;
	bool isUnlocked_ = false, isAmmoDirty_ = false;
};

/// A turret. While it is loaded it picks an attacker and turns to him.
class MainSceneTower : public Component {
	COMPONENT(MainSceneTower, Component)

public:
	/// Off, it lets go of its target and hangs its head.
	void SetActive(bool active);
	void SetMaterial(const Asset<Material>& mat);
	void DoShot();
	bool HasTarget() const { return target_; }
	bool IsOnTarget() const { return pitchOk_ && yawOk_; }

private:
	float ShotRaiud = 40; // m
	float max_ShotAngel_X = 5, max_ShotAngel_Y = 5; // degrees of pitch and yaw by which it may be off
	float f_aimXSpeed = 180, f_aimYSpeed = 180; // degrees/s
	bool b_lookX = false, b_lookY = false; // it can't pitch, it can't yaw
	Needed<SceneObject> tran_X, tran_Y, tran_aim; // its two pivots, and from where it looks
	Needed<Animator> an_self;
	std::vector<Ref<MeshShape>> meshRenderers; // that wear the rank's material
	FIELDS(ShotRaiud, max_ShotAngel_X, max_ShotAngel_Y, f_aimXSpeed, f_aimYSpeed, b_lookX, b_lookY, tran_X, tran_Y, tran_aim,
	    an_self, meshRenderers)

	void OnUpdate(float dt) override;
	void OnDisable() override { DropTarget(); }
	void KeepTarget(float dt);
	void DropTarget();
	bool TargetLives() const;
	void LookAtX(Vec3 way, float dt);
	void LookAtY(Vec3 way, float dt);

	Ref<MainSceneEnemy> target_;
	int targetLife_ = 0;
	float getEnemyTime_ = 0; // s
	bool isLoaded_ = false, pitchOk_ = false, yawOk_ = false;
};

/// The gun of a turret. Once on target it fires a volley and rests; each projectile costs one unit.
class MainSceneTowerFire : public Component {
	COMPONENT(MainSceneTowerFire, Component)

public:
	struct MuzzleData {
		Ref<SceneObject> tran_muzzle;
		Ref<Feedback> mMF_Fire;
		FIELDS(tran_muzzle, mMF_Fire)
	};

private:
	float f_velocity = 20; // m/s
	float f_Cooling = 3, f_Interval = 0.5f; // s after a volley, and between its steps
	int i_OnceCount = 1; // steps of a volley: in each, all muzzles fire
	float f_ShotInterval = 0; // s from one muzzle to the next; 0: all at once
	Asset<Template> bulletTower;
	std::vector<MuzzleData> muzzleDatas;
	FIELDS(f_velocity, f_Cooling, f_Interval, i_OnceCount, f_ShotInterval, bulletTower, muzzleDatas)

	void OnStart() override;
	void OnUpdate(float dt) override;
	void FireInTurn(float dt);
	void FireAtOnce();
	void Shot(const MuzzleData& muzzle);
	bool PointsAtAttacker() const;

	Ref<MainSceneTowerContainer> station_;
	Ref<MainSceneTower> turret_;
	float wait_ = 0, sinceMuzzle_ = 0; // s
	int stepsLeft_ = 0;
	size_t nextMuzzle_ = 0;
	bool canShoot_ = false;
};

/// Holds the towers' projectiles while they fly, and hands them back to the game's pool.
class MainEnemyPool : public Component {
	COMPONENT(MainEnemyPool, Component)

public:
	/// Null, with a message, when the template is missing.
	static SceneObject* CreatPool(const Asset<Template>& model);
	/// After so many real seconds.
	static void RecyclePool(SceneObject& projectile, float time);
};

/// What a tower fires. It flies straight until it has struck so many attackers, walls or floors, or its time is over.
class BulletTower : public Component {
	COMPONENT(BulletTower, Component)

public:
	void Fire(float speed, int damage);

private:
	Needed<SceneObject> go_modle;
	Ref<Trail> line;
	GradesType gradesType = GradesType::TowerB;
	int i_TriggerCount = 1;
	float f_liveTime = 1; // s
	float f_repel = 0.6f, bulletRadius = 0.6f; // m
	float killBack = 20; // how hard it flings the dead
	FIELDS(go_modle, line, gradesType, i_TriggerCount, f_liveTime, f_repel, bulletRadius, killBack)

	void OnUpdate(float dt) override;
	void CheckHit(float moveDistance);
	void DestroyBullet();

	std::vector<RayHit> result_;
	std::vector<Ref<SceneObject>> struck_;
	float speed_ = 0, leftTime_ = 0; // m/s; s
	int damage_ = 0;
	bool canHit_ = false;
};
