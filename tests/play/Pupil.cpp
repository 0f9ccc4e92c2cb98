/*
 * Plays the tutorial by turning its current step into a stick direction on every frame. TakeLesson
 * asks WayInLesson where to go, passes that to the pilot and taps the leave button when the step
 * wants it. It ends when loading begins, or with a message naming the step that lasted too long.
 */
#include "tests/play/Pupil.h"

#include "game/actors/PlayerContainer.h"
#include "game/core/scenes/LoadingScene.h"
#include "game/flow/tutorial/Tutorial.h"
#include "game/ui/hud/ControlPanel.h"

static constexpr double PupilPatience = 180; // real s
static constexpr float PupilReach = 2.5f; // m from a body, where he lets go

static Vec3 WayInLesson(World& world, LearningType step) {
	Vec3 from = PlayerContainer::Steered()->Position();
	auto towards = [&](const char* place, float near) {
		Vec3 way = Flat(world.FindObject(place)->Position() - from);
		return glm::length(way) > near ? way : Vec3(0);
	};
	bool isOddSecond = int(world.time.now) % 2;
	auto swallow = [&](const char* ring) {
		Vec3 way = towards(ring, PupilReach);
		// Within 2.5 m the stick rests for one second and pushes on to the ring in the next, by
		// turns.
		return way == Vec3(0) && isOddSecond ? towards(ring, 0) : way;
	};
	switch (step) {
		case LearningType::Move: return Forward;
		case LearningType::StartAttach: return swallow("RifleRing");
		case LearningType::Attaching2: return swallow("BladeRing");
		case LearningType::Attack2: return {isOddSecond ? 1 : -1, 0, 0};
		// First back to within 1 m of the middle line, then ahead.
		case LearningType::Leave2: return std::abs(from.x) > 1 ? Vec3(-from.x, 0, 0) : Forward;
		default: return Vec3(0);
	}
}

std::string TakeLesson(World& world, Autopilot& pilot) {
	for (double until = world.time.realNow + PupilPatience; !LoadingScene::Loading(); world.Frame(1 / 60.0f)) {
		LearningType step = LearningControl::Instance()->CurrentLearningType;
		if (world.time.realNow > until) return "the lesson stays at " + ToText(step);
		if (step == LearningType::Leave2 && PlayerContainer::Instance()->IsControlled())
			pilot.Tap(ControlPanel::Instance()->object->Find("Body/Leave"));
		pilot.Push(WayInLesson(world, step));
	}
	pilot.Push(Vec3(0));
	return "";
}
