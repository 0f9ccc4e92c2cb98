/*
 * Drives the race with whichever input device it was given. Drive first lets GetIn wait for the
 * scene and steer forward into the car, then picks a lane at intervals and steers there until play
 * ends. Hold and LetGo hide the devices and remember the finger or key that is down, so each
 * stretch of holding must end with LetGo.
 */
#include "tests/play/Racer.h"

#include "game/actors/PlayerContainer.h"
#include "game/core/GameManager.h"
#include "game/core/scenes/LoadingScene.h"
#include "game/modes/race/RaceScore.h"
#include "game/modes/race/TrackPieces.h"

static constexpr double RacerPatience = 120; // real s
static constexpr double HopToCarTime = 0.45, RacerLooksAhead = 0.25; // s

std::string Racer::PlayUntil(const std::function<bool()>& done, const std::function<void()>& eachFrame) {
	for (double until = world_.time.realNow + RacerPatience; !done(); world_.Frame(1 / 60.0f)) {
		if (world_.errorCount) return world_.errors.front();
		if (world_.time.realNow > until) return "the race gets nowhere";
		if (eachFrame) eachFrame();
	}
	return "";
}

/// A finger moves on by `way`; keys and sticks are held towards it.
void Racer::Hold(Vec2 way) {
	Input& input = world_.Get<Input>();
	Vec2 screen = world_.options.screen;
	if (device_ == DeviceKind::Gamepad) return input.PadStick(0, "Left", way);
	if (device_ == DeviceKind::Touchscreen) {
		// The first call only sets the finger down; movement starts with the next one.
		if (!finger_) return input.TouchDown(0, *(finger_ = screen * Vec2(0.5f, 0.3f)));
		*finger_ = glm::clamp(*finger_ + way * screen.x * 0.004f, screen * 0.1f, screen * 0.7f + Vec2(screen.x * 0.1f, 0));
		return input.TouchMove(0, *finger_);
	}
	// Forward wins over the sides. With SteerTo's factor of 0.6, a side key goes down only when
	// the lane is more than 1 m off.
	std::string key = way.y > 0 ? "W" : way.x > 0.6f ? "D" : way.x < -0.6f ? "A" : "";
	if (key == key_) return;
	LetGo();
	if (!(key_ = key).empty()) input.PressKey(key_);
}

void Racer::LetGo() {
	Input& input = world_.Get<Input>();
	if (device_ == DeviceKind::Gamepad) input.PadStick(0, "Left", Vec2(0));
	if (std::exchange(finger_, std::nullopt)) input.TouchUp(0);
	if (!key_.empty()) input.ReleaseKey(std::exchange(key_, ""));
}

std::string Racer::GetIn() {
	auto isLoaded = [this] {
		return world_.ActiveScene() == GameConstant::SCENE_RACE && !LoadingScene::Loading() && GameManager::IsPlaying() &&
		    !GameManager::IsStageLoading();
	};
	std::string fault = PlayUntil(isLoaded);
	// Counted from the end of loading, in game time.
	double there = world_.time.now + HopToCarTime;
	if (fault.empty()) fault = PlayUntil([&] { return world_.time.now >= there; }, [this] { Hold({0, 1}); });
	LetGo();
	return fault.empty() ? PlayUntil([] { return PlayerContainer::Instance()->IsControlled(); }) : fault;
}

/// The x of the next thing ahead that is good to hit.
float Racer::BestLane(const RacePlayer& car) const {
	// Starts at the car's own x, infinitely far for practical purposes, so an empty track means
	// going straight on.
	Vec3 from = car.object->Position(), best{from.x, 0, std::numeric_limits<float>::max()};
	auto consider = [&](Vec3 at) {
		// Things too close to reach are skipped: at a speed of 20, those less than 5 ahead.
		if (at.z > from.z + car.Speed() * float(RacerLooksAhead) && at.z < best.z) best = at;
	};
	for (RaceScore* thing : world_.FindAll<RaceScore>())
		if (thing->Score > 0) consider(thing->object->Position());
	for (RaceSpeedUp* pad : world_.FindAll<RaceSpeedUp>()) consider(pad->object->Position());
	return best.x;
}

void Racer::SteerTo(const RacePlayer& car, float x) { Hold({std::clamp((x - car.object->Position().x) * 0.6f, -1.0f, 1.0f), 0}); }

std::string Racer::Drive() {
	if (std::string fault = GetIn(); !fault.empty()) return fault;
	const RacePlayer& car = *PlayerContainer::Steered()->GetComponent<RacePlayer>();
	double lookAt = 0;
	float lane = 0;
	auto steer = [&] {
		// Between two looks the lane stays as it was, which imitates a reaction time; the first
		// frame looks at once.
		if (world_.time.now >= lookAt) {
			lane = BestLane(car);
			lookAt = world_.time.now + reactionTime;
		}
		if (steers) SteerTo(car, lane);
	};
	std::string fault = PlayUntil([] { return !GameManager::IsPlaying(); }, steer);
	LetGo();
	return fault;
}
