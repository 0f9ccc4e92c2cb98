#include "game/effects/AttackMark.h"
#include "game/weapons/shots/BulletBase.h"

/// An enemy's blow from above: it marks a place on the floor, and blows up there when the mark is full. It ends with
/// whoever called it down.
class BulletStrike : public BulletBase {
	COMPONENT(BulletStrike, BulletBase)

	bool atTarget = true; // where its attacker's target stands; else ahead of the muzzle
	float ahead = 0; // m
	float scatter = 0; // m around that place
	Needed<AttackMark> mark;
	AssetPath mExplosionEffect; // path of a pooled template
	FIELDS(atTarget, ahead, scatter, mark, mExplosionEffect)

	void InitSub() override {
		const ActorBase* attacker = mBulletData.attacker;
		SceneObject* target = atTarget && attacker ? attacker->TargetTrans.Get() : nullptr;
		Vec2 off = world->random.InDisc() * scatter;
		Vec3 place = target ? target->Position() : object->Position() + object->Forward() * ahead;
		object->SetPose({Flat(place) + Vec3(off.x, 0, off.y)});
		mark->Show();
	}
	void UpdateBulletMove(float) override {
		if (!mBulletData.attacker || !mBulletData.attacker->IsActive()) return EndFlight();
		if (mark->IsActive()) return;
		Explosion blast = CreateExplosion();
		blast.effect = mExplosionEffect;
		OnHitDestroy();
		blast.GoOff();
	}
};
REGISTER_COMPONENT(BulletStrike)
