/*
 * Plays the clean-up game by steering either a robot or a hole towards rubbish until the stage is
 * over. `Play` asks `WayOn` for a direction at intervals of `reactionTime`, and `Hold` turns it
 * into stick, finger or keys, which stay held in the frames between. `isTouching_` and `keys_`
 * remember what is down, so a zero way has to follow at the end.
 */
#include "tests/play/Cleaner.h"

#include "engine/physics/Physics.h"
#include "game/core/GameManager.h"
#include "game/core/scenes/LoadingScene.h"
#include "game/modes/cleanup/CleanActors.h"
#include "game/modes/cleanup/CleanField.h"
#include "game/modes/cleanup/CleanStage.h"
#include "game/modes/race/RaceScore.h"

static constexpr double CleanerPatience = 150; // real s
static constexpr float EdgeWary = 2.6f; // m ahead at which the robot looks for floor

/// The piece that gives most for the way to it, among those that `suits`.
template <class Suits>
static SceneObject* BestPiece(World& world, Vec3 from, Suits&& suits) {
	SceneObject* best = nullptr;
	float bestGain = 0;
	for (RaceScore* piece : world.FindAll<RaceScore>()) {
		// Score 9 at 2 m gives 3 / 3 = 1; the added 1 avoids dividing by zero. A score of 0 never
		// wins.
		float gain = std::sqrt(float(piece->Score)) / (FlatDistance(piece->object->Position(), from) + 1);
		if (gain > bestGain && piece->GetComponent<Rubbish>() && suits(*piece->object)) best = piece->object, bestGain = gain;
	}
	return best;
}

static Vec3 HoleWay(World& world, Vec3 from, float radius) {
	SceneObject* piece = BestPiece(world, from, [radius](SceneObject& o) {
		Vec3 size = o.GetComponent<BoxCollider>()->Size();
		// The piece's flat diagonal must be below the hole's diameter: radius 1 admits 1.4 x 1.4
		// (1.98), but not 1.5 x 1.5 (2.12).
		return glm::length(Flat(size)) < radius * 2 && o.GetComponent<Collider>()->WorldBounds().Center().y > -0.2f;
	});
	return piece ? Flat(piece->GetComponent<Collider>()->WorldBounds().Center() - from) : Forward;
}

static Vec3 RobotWay(World& world, const SceneObject& robot) {
	auto hasFloor = [&](Vec3 at) { return world.Get<Physics>().Raycast(Flat(at) + Up, -Up, 2, world.LayerMask("Ground")); };
	Vec3 from = robot.Position(), ahead = robot.Forward();
	auto isBeforePlate = [&](SceneObject& o) {
		Vec3 at = robot.ToLocal(o.Position());
		return at.y > -0.3f && at.z > 0.5f && at.z < 3 && std::abs(at.x) < 1.6f;
	};
	// With a piece just ahead it drives straight on, but stands still when there is no floor at
	// `EdgeWary`.
	if (BestPiece(world, from, isBeforePlate)) return hasFloor(from + ahead * EdgeWary) ? ahead : Vec3(0);
	SceneObject* piece = BestPiece(world, from, [&](SceneObject& o) {
		Vec3 at = o.Position();
		// Floor is probed about one and two thirds along the way: for 9 m, near 3 m and 6 m.
		return at.y > -0.3f && FlatDistance(at, from) > 2 && hasFloor(Lerp(from, at, 0.33f)) && hasFloor(Lerp(from, at, 0.66f));
	});
	// With no piece to go for, it heads back to the world's origin.
	return Flat(piece ? piece->Position() - from : -from);
}

Vec3 Cleaner::WayOn(World& world) {
	auto* player = world.Find<PlayerClearRubbish>();
	if (!player || player->IsDie) return Vec3(0);
	if (player->IsRobot()) return RobotWay(world, *player->object);
	return HoleWay(world, player->object->Position(), world.Find<Ring>()->innerRadius);
}

void Cleaner::Hold(Vec3 way) {
	Input& input = world_.Get<Input>();
	// A zero way is kept apart because normalizing it would give NaN.
	Vec2 to = way == Vec3(0) ? Vec2(0) : glm::normalize(Vec2(way.x, way.z));
	if (device_ == DeviceKind::Gamepad) return input.PadStick(0, "Left", to);
	if (device_ == DeviceKind::Touchscreen) {
		Vec2 screen = world_.options.screen, middle = screen * Vec2(0.5f, 0.4f);
		bool wasTouching = std::exchange(isTouching_, to != Vec2(0));
		// Landing or lifting takes a whole call, so the finger first lands in the middle and is
		// dragged from there at the next one.
		if (isTouching_ != wasTouching) return isTouching_ ? input.TouchDown(0, middle) : input.TouchUp(0);
		if (isTouching_) input.TouchMove(0, middle + to * screen.x * 0.052f);
		return;
	}
	std::vector<std::string> keys;
	// 30° off straight has 0.5 sideways and presses two keys, 20° has 0.34 and presses one.
	if (std::abs(to.x) > 0.38f) keys.push_back(to.x > 0 ? "D" : "A");
	if (std::abs(to.y) > 0.38f) keys.push_back(to.y > 0 ? "W" : "S");
	for (const std::string& key : keys)
		if (!std::ranges::count(keys_, key)) input.PressKey(key);
	// Walks through the old keys while `keys_` already holds the new ones; those in both stay
	// down.
	for (const std::string& key : std::exchange(keys_, keys))
		if (!std::ranges::count(keys, key)) input.ReleaseKey(key);
}

std::string Cleaner::Play() {
	double until = world_.time.realNow + CleanerPatience, lookAt = 0;
	// Looked up again after every frame; while there is no stage, the game counts as not over.
	for (CleanStageGenerator* game = nullptr; !game || !game->IsOver(); game = world_.Find<CleanStageGenerator>()) {
		if (world_.errorCount) return world_.errors.front();
		if (world_.time.realNow > until) return "the clean-up gets nowhere";
		// Decisions follow game time but patience real time, so a lasting pause still ends in an
		// error.
		if (game && !LoadingScene::Loading() && world_.time.now >= lookAt) {
			Hold(WayOn(world_));
			lookAt = world_.time.now + reactionTime;
		}
		world_.Frame(1 / 60.0f);
	}
	Hold(Vec3(0));
	return "";
}
