#pragma once
#include "engine/physics/Collider.h"
#include "game/weapons/shots/BulletBase.h"
#include "tests/weapons/Armed.h"

/// An actor that stands still, notes every hit, and lets its weapons fire while a test says so.
class Post : public ActorBase {
	COMPONENT(Post, ActorBase)

public:
	bool player = false, mayFire = false;
	std::vector<DamageInfo> hits;
	std::function<void()> onHit;

	bool IsPlayer() const override { return player; }
	void TakeDamage(DamageInfo hit) override {
		hits.push_back(hit);
		if (onHit) onHit();
	}
	void InitProperty() override {}
	void UpdateProperty() override {}
	SearchStyle TheSearchStyle() const override { return SearchStyle::RangeSearch; }
	bool CanFire() override { return mayFire; }
	bool CanFireToTarget(TargetType) override { return mayFire; }
};

/// A shot that stays where it is for a second, and notes how it was sent off.
class Tracer : public BulletBase {
	COMPONENT(Tracer, BulletBase)

public:
	struct Start {
		double time;
		Vec3 place, way;
		BulletData data;
		Ref<BulletBase> shot;
		float Yaw() const { return std::atan2(way.x, way.z) / DegToRad; }
	};

private:
	void InitSub() override;
};

/// A fight among posts, with weapons and numbers of the test's own. The slime waits in a corner.
///
/// Shots: Test/Tracer; Test/Bullet flies at 10 m/s, Test/Bomb explodes, Test/Firebomb also leaves Test/Patch, Test/Dart
/// sticks, Test/Dagger wounds.
class Posts : public Armed {
public:
	enum class Side { Player, Enemy, Friend, Hypnotized };
	using Props = std::vector<std::pair<const char*, float>>;

	/// `arms` is the template of what a holder carries, `props` his table, `clips` his animator's controller.
	explicit Posts(const std::string& arms = "{}", const Props& props = {}, const std::string& clips = "Test/Still");

	/// 0.8 m wide and 2 m high.
	Post& Stand(Side side, Vec3 at);
	/// At the origin, looking along +z; his weapons know their numbers.
	Post& Holder(Side side = Side::Enemy);
	template <class T = Weapon>
	T& Arms() {
		return *holder_->object->GetInChildren<T>(true);
	}
	/// Across the z axis.
	SceneObject& Wall(float z, float thickness = 0.02f, int layer = GameConstant::LayerMask_Wall);
	/// For the player, along +z from a height of 1 m unless told otherwise.
	BulletBase& Shoot(const std::string& shot, const BulletData& data = {}, Vec3 from = Up) {
		return *BulletBase::Launch(shot, {from, NoRotation}, true, data);
	}
	/// Every tracer that was fired.
	std::vector<Tracer::Start>& Fired() { return world.Get<std::vector<Tracer::Start>>(); }

private:
	Post& Make(const std::string& path, Side side, Vec3 at);
	Ref<Post> holder_;
};

inline constexpr float FrameRates[] = {15, 24, 30, 60, 90, 144};
