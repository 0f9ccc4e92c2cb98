/*
 * Builds fights out of JSON templates that are put together in memory, so a test picks its own
 * weapon, numbers and clips. The constructor passes the templates to Armed, and Stand() and
 * Holder() then place posts made from them through Make(). A holder's weapons stay switched off
 * until his side is known, and Arms() may be called only after Holder(), which sets the reference
 * it follows. Tracers add themselves to a list kept in the world, which Fired() hands to the test.
 */
#include "tests/weapons/Posts.h"

using namespace GameConstant;

REGISTER_COMPONENT(Post)
REGISTER_COMPONENT(Tracer)

void Tracer::InitSub() {
	// Time, place, direction and data are noted at the start, so a test can still read them when
	// the shot has ended.
	world->Get<std::vector<Start>>().push_back({world->time.now, object->Position(), object->Forward(), mBulletData, this});
}

// Only AttackDamage grows with the level, by 1 each: a base of 7 makes 10 at level 4.
static std::string Table(const Posts::Props& props) {
	std::string rows;
	for (auto& [type, value] : props)
		rows += std::string(rows.empty() ? "" : ",") + R"({"propType": ")" + type + R"(", "baseValue": )" +
		    std::to_string(value) + (type == std::string("AttackDamage") ? R"(, "addValue": 1})" : "}");
	return R"({"type": "RoleProp", "Props": [)" + rows + "]}";
}
// `more` must hold at least one setting, since a comma already stands before it.
static std::string Shot(const std::string& kind, const std::string& more) {
	return "{\"" + kind + R"(": {"mFromPlayerLayerMask": ["Enemy", "Wall", "Ground", "Breakable"],
		"mFromEnemyLayerMask": ["Player", "Wall", "Ground"], )" +
	    more + "}}";
}

Posts::Posts(const std::string& arms, const Props& props, const std::string& clips)
    : Armed({{"Test/Arms.json", arms.c_str()}, {"Test/Props.json", Table(props).c_str()},
          {"Test/Still.json", R"({"type": "AnimatorController", "states": {"Idle": {"loop": true}}})"},
          {"Test/Post.json", R"({"Post": {}, "CapsuleCollider": {"radius": 0.4, "height": 2, "center": [0, 1, 0]}})"},
          {"Test/Holder.json",
              (R"({"from": "Test/Post", "PropHolder": {"customProp": "Test/Props"}, "Animator": {"controller": ")" + clips +
                  R"("},
				"MeleeAttackAnimationEvent": {}, "ThrowAttackAnimationEvent": {}, "MeleeAttackAnimatorState": {},
				"children": {"Arms": {"from": "Test/Arms", "active": false}}})")
                  .c_str()},
          {"Test/Tracer.json", Shot("Tracer", R"("maxLifeTime": 1)").c_str()},
          {"Test/Bullet.json", Shot("BulletM1911", R"("maxLifeTime": 3)").c_str()},
          {"Test/Bomb.json", Shot("BulletThrowBase", R"("bulletRadius": 0.01)").c_str()},
          {"Test/Firebomb.json", Shot("BulletThrowBase", R"("mGroundEffect": "Test/Patch")").c_str()},
          {"Test/Dart.json", Shot("BulletThrowBase", R"("gravity": 0, "bulletRadius": 0.025, "IsExplosion": false)").c_str()},
          {"Test/Dagger.json", Shot("BulletThrowDagger", R"("gravity": 0)").c_str()},
          {"Test/Patch.json", R"({"layer": "Weapon", "SphereCollider": {"isTrigger": true}, "Body": {"kinematic": true},
				"GroundEffectBase": {}})"}}) {
	Defenceless();
	Slime().object->SetPosition({25, 0, -25});
}

Post& Posts::Make(const std::string& path, Side side, Vec3 at) {
	// The side is set after the post exists, which is why the holder's template keeps Arms
	// inactive.
	Post& post = *world.Instantiate(path, {nullptr, Pose{at}})->GetComponent<Post>();
	post.player = side == Side::Player;
	post.IsFriend = side == Side::Friend;
	post.IsHypnotized = side == Side::Hypnotized;
	// A friend shares the player's layer, though IsPlayer() is false for him.
	post.object->SetLayer(post.IsHypnotized ? LayerMask_HypnotizedEnemy
	        : side == Side::Enemy           ? LayerMask_Enemy
	                                        : LayerMask_Player);
	return post;
}
Post& Posts::Stand(Side side, Vec3 at) { return Make("Test/Post", side, at); }

Post& Posts::Holder(Side side) {
	GameData::SetCurrentGameType(GameType::None); // no curve of a run on his numbers
	holder_ = &Make("Test/Holder", side, Vec3(0));
	holder_->object->Find("Arms")->SetActive(true);
	// Gives the weapons time to work out their numbers before a test reads them.
	Play(0.2f);
	return *holder_.Get();
}

SceneObject& Posts::Wall(float z, float thickness, int layer) {
	SceneObject* wall = world.Create("Wall");
	wall->SetLayer(layer);
	// With a height of 4 m the wall stands on the ground, and `z` is the middle of its thickness.
	wall->SetPosition({0, 2, z});
	wall->AddComponent<BoxCollider>()->SetSize({20, 4, thickness});
	return *wall;
}
