#pragma once
#include "game/actors/ActorBase.h"

class Trail;
struct RayHit;

/// Every pooled shot: bullets, thrown things, beams, areas. It knows its side, whom it has struck, and how long it
/// lives; how it moves and strikes is up to the kinds.
class BulletBase : public Component {
	COMPONENT(BulletBase, Component)

public:
	// --- Set in templates
	LayerSet mFromPlayerLayerMask, mFromEnemyLayerMask; // whom it may strike
	float startSpeed = 10; // m/s
	bool enableSpeedCurve = false;
	Curve speedCurve; // factor over the life
	float maxLifeTime = 5; // s; 0: no end
	std::string mEffectHitWall, mEffectHitBody; // paths of pooled effects
	bool UseMasterDmg = false; // takes its damage from the slime's attack
	float damageRatio = 1; // on that damage
	bool EnableCheckHit = true;
	FIELDS(mFromPlayerLayerMask, mFromEnemyLayerMask, startSpeed, enableSpeedCurve, speedCurve, maxLifeTime, mEffectHitWall,
	    mEffectHitBody, UseMasterDmg, damageRatio, EnableCheckHit)

	int damage = 1;
	BulletData mBulletData;
	bool IsPlayerWeapon = false;
	uint32_t ActiveLayerMask = 0;
	/// Told where the flight ended, whatever ended it.
	std::function<void(Vec3)> OnHitCallBack;

	/// Sends it off along its own forward.
	virtual void InitBullet(bool isPlayerWeapon, Vec3 lookAt, const BulletData& data);
	virtual void SetMuzzleTrans(SceneObject* muzzle) { followMuzzle_ = muzzle; }
	/// For shots that are meant for one enemy.
	virtual void SetTarget(SceneObject* target) { (void)target; }
	/// Ends the flight after a delay and brings it back to the pool, once for each flight.
	void OnHitDestroy(float destroyTime = 0);
	/// Counts its flights: a late callback compares it.
	int Flight() const { return flight_; }

protected:
	void OnUpdate(float dt) override;
	void OnDisable() override;
	virtual void InitSub() {}
	virtual void UpdateBulletMove(float dt);
	virtual void CheckHit(float moveDistance) { (void)moveDistance; }
	/// The shot must pass this receiver: its own shooter, or one of its side.
	bool IsStopHit(const ActorBase& target) const;
	void HitWallEffect(const RayHit& hit);
	void HitBodyEffect(const RayHit& hit);
	void HideBreakable(const RayHit& hit);
	/// A hit as its data describes it, with damage, point and direction filled in.
	DamageInfo CreateDamageInfoBase() const;
	bool WasHit(const ActorBase& target) const;
	/// Remembers a struck receiver; a multi-hit shot may strike it again after its interval.
	void RememberHit(const ActorBase& target);
	void ForgetHits() { struck_.clear(); }
	/// Tells who fired it, and goes back to the pool.
	void EndFlight();

	float realSpeed_ = 0, timeElapse_ = 0;
	Vec3 startVelocity_{0, 0, 0};
	Ref<SceneObject> followMuzzle_;
	bool isInit_ = false; // flying

private:
	void CalculateDmg();
	void TellEnd();
	struct Struck {
		uint64_t target;
		float left; // s until it may be struck again
	};
	std::vector<Struck> struck_;
	int flight_ = 0;
};
