#pragma once
#include "game/actors/ActorBase.h"
#include "game/weapons/Hits.h"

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
	AssetPath mEffectHitWall, mEffectHitBody; // paths of pooled effects
	bool UseMasterDmg = false; // takes its damage from the slime's attack
	float damageRatio = 1; // on that damage
	bool EnableCheckHit = true;
	FIELDS(mFromPlayerLayerMask, mFromEnemyLayerMask, startSpeed, enableSpeedCurve, speedCurve, maxLifeTime, mEffectHitWall,
	    mEffectHitBody, UseMasterDmg, damageRatio, EnableCheckHit)

	int damage = 1;
	BulletData mBulletData;
	bool IsPlayerWeapon = false;
	uint32_t ActiveLayerMask = 0;
	// Each is told once at most, and forgotten with the flight.
	std::function<void(Vec3)> OnHitCallBack; // where it was spent on something
	std::function<void()> OnFlightEnd; // that it is over, whatever ended it

	/// Takes a shot from the pool, places it in the room and sends it off; null without a room or a template.
	static BulletBase* Launch(const std::string& path, const Pose& from, bool isPlayerWeapon, const BulletData& data);
	/// Sends it off along its own forward.
	virtual void InitBullet(bool isPlayerWeapon, Vec3 lookAt, const BulletData& data);
	void SetMuzzleTrans(SceneObject* muzzle) { followMuzzle_ = muzzle; }
	/// Its first sweep begins so many metres behind it: a barrel that pokes through a wall doesn't shoot beyond.
	void SweepBarrel(float length) { barrel_ = length; }
	/// Lets this flight last, and reach, so many times as far as its template says.
	void Extend(float factor) { reach_ = factor; }
	/// For shots that are meant for one enemy.
	virtual void SetTarget(SceneObject* target) { (void)target; }
	/// It is spent, and goes back to the pool after a delay; only the first call of a flight counts.
	void OnHitDestroy(float destroyTime = 0);
	/// Sent off, and not yet spent.
	bool IsFlying() const { return isInit_ && !isSpent_; }
	/// Counts its flights: a late callback compares it.
	int Flight() const { return flight_; }
	/// Seconds since it was sent off.
	float TimeElapsed() const { return timeElapse_; }
	/// The shot must pass this receiver: its own shooter, or one of its side.
	bool IsStopHit(const ActorBase& target) const;

protected:
	static constexpr float SpentTime = 0.02f; // s that a spent shot stays, to be seen where it struck

	void OnCreate() override;
	void OnUpdate(float dt) override;
	void OnDisable() override;
	virtual void InitSub() {}
	/// In every frame until it is spent; the base only works out the speed.
	virtual void UpdateBulletMove(float dt);
	/// Strikes what lay on the way that it has just flown.
	virtual void CheckHit(float moveDistance) { (void)moveDistance; }
	/// Moves it and checks for hits.
	void Step(Vec3 step);
	/// One step of a throw that began with `startVelocity_` and falls by so many m/s².
	void StepOnArc(float fall, float dt);
	/// Turns it the way that a throw with that start would be flying by now.
	void BendHeading(Vec3 velocity, float fall, float dt);
	/// All that a ball met on the way just flown, the nearest first. Returns where that way began.
	Vec3 Sweep(float radius, float moveDistance, std::vector<RayHit>& hits);
	/// Goes back to where it first met anything but its shooter, and lists what it touches there. False when it met nothing.
	bool StopAtContact(float radius, float moveDistance, std::vector<RayHit>& hits);
	/// Strikes actor after actor on the way just flown, until its budget is used up or scenery stops it.
	void PierceSweep(float radius, float moveDistance, float spentTime = SpentTime);
	/// After each actor that the pierce sweep has struck.
	virtual void OnPierced(ActorBase& actor) { (void)actor; }
	void Strike(ActorBase& actor, const RayHit& hit, DamageType type);
	void HitWallEffect(const RayHit& hit);
	void HitBodyEffect(const RayHit& hit);
	/// A hit as its data describes it; damage, point and direction are still to be filled in.
	DamageInfo CreateDamageInfoBase() const;
	/// Its explosion where it is now, for the kind to add its options to.
	Explosion CreateExplosion() const;
	/// Explodes and is spent, unless it is so already. The effect is a template for a radius of 4.5 m.
	void BlowUp(const std::string& effect, const std::string& sound);
	/// Goes back to the pool.
	void EndFlight();

	float realSpeed_ = 0; // m/s
	Vec3 startVelocity_{0, 0, 0};
	Ref<SceneObject> followMuzzle_;
	HitGate struck_;

private:
	uint32_t LayersToStrike(bool isPlayerWeapon, const ActorBase* attacker) const;
	bool MayPierce(const ActorBase& actor, const RayHit& hit);

	std::vector<Ref<Trail>> trails_;
	bool isInit_ = false, isSpent_ = false;
	float timeElapse_ = 0, spentTimeLeft_ = 0; // s
	float barrel_ = 0; // m
	float reach_ = 1;
	int flight_ = 0;
};

/// Bends a shot towards the nearest of its foes.
class Homing {
public:
	/// For a new flight. A companion's shot doesn't seek out barrels, unless told not to spare them.
	void Begin(World& world, bool sparesBarrels = true);
	/// For this flight it looks for a target in every frame.
	void SearchAlways() { nextSearch_ = searchGap_ = 0; }
	/// Turns the shot in the ground plane, or looks for a target from time to time.
	void Step(BulletBase& shot, float dt);
	void Follow(SceneObject* target) { target_ = target; }
	/// It looks for somebody else.
	void Struck(ActorBase& actor);

private:
	void AutoScanFollowTarget(const BulletBase& shot);

	Ref<SceneObject> target_;
	Ref<ActorBase> lastHit_;
	float nextSearch_ = 0, searchGap_ = 0; // s of the flight
	bool sparesBarrels_ = true;
};
