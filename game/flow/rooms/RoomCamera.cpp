#include <algorithm>
#include <cmath>

#include "engine/nav/Navigation.h"
#include "engine/render/Camera.h"
#include "engine/render/Screen.h"
#include "game/actors/LastMoment.h"
#include "game/core/EventManager.h"
#include "game/enemies/EnemyBase.h"
#include "game/enemies/EnemyContainer.h"
#include "game/flow/rooms/LevelPart.h"
#include "game/flow/rooms/RoomFinish.h"
#include "game/flow/rules/StageControl.h"

namespace {
/// On its way to a goal that moves, without a jerk.
template <class T>
struct Glide {
	T now{}, speed{}; // speed: per s
	void Towards(T goal, float seconds, float dt) {
		float rate = 4 / seconds, left = std::exp(-rate * dt);
		T gap = now - goal, turn = (speed + gap * rate) * dt;
		speed = (speed - turn * rate) * left;
		now = goal + (gap + turn) * left;
	}
};
} // namespace

/// Beside the player's camera. In a room the picture stays between the player and the floor's middle, and comes the nearer the
/// less floor there is: so it shows the room, and not what lies around it. It holds the boss too, until he has fallen. When
/// the room is won, it leans towards the way on. A rest room is seen from one side to the other.
class RoomCamera : public Component {
	COMPONENT(RoomCamera, Component)

	float pull = 0.7f; // share of the player's way from the middle by which the picture stays behind
	float wholeArea = 540; // m² of floor that fill the picture without a zoom
	Vec2 zooms{0.72f, 1}; // nearest and furthest in a room; times the camera's own
	float bossZoom = 1, farBossZoom = 1.45f; // with a boss in a room, who is near or at its other end
	FIELDS(pull, wholeArea, zooms, bossZoom, farBossZoom)

	static constexpr float Ahead = 0.3f; // m by which the picture reaches further to the north than to the south
	static constexpr float FieldZoom = 1.15f; // with a boss in the open
	static constexpr float BossPull = 0.57f; // towards a boss in the open
	static constexpr float RestPull = 0.8f, RestZoom = 1.25f; // where there is something to choose on each side
	static constexpr float RestAhead = 4; // m; the upper edge has its own choices
	static constexpr float ExitPull = 0.6f, ExitZoom = 1.2f, FarExitZoom = 1.6f; // once a room is won; with the way on far away
	static constexpr float BeforeExit = 3.5f; // m from the doors to what it leans towards then
	static constexpr float DeathZoom = 0.5f, FarCulprit = 13, DeathGlideTime = 0.5f; // after a death; m; real s
	static constexpr float FallPull = 0.85f, FallGlideTime = 0.6f; // towards a boss who falls; real s
	static constexpr float GlideTime = 0.9f, LingerTime = 2.5f; // s: to something new; after a boss's end
	static constexpr float FurthestStep = 4; // m in a frame; beyond it he was put elsewhere

	void OnCreate() override {
		camera_ = GetComponent<FollowCamera>();
		if (!camera_) return LogError(object->Path() + ": needs a FollowCamera beside it");
		ownZoom_ = camera_->zoom;
		isBounded_ = camera_->highest != camera_->lowest;
		EventManager::StartListening(GameConstant::EVENT_BOSS_ACTIVE, this, &RoomCamera::FindBoss);
		EventManager::StartListening(GameConstant::EVENT_LEVELPART_ACTIVE, this, [this] {
			FindExit();
			if (!isRest_) exit_ = nullptr; // there is a fight before it
		});
		EventManager::StartListening(GameConstant::EVENT_LEVELPART_CLEAR, this, &RoomCamera::FindExit);
	}
	void FindBoss() {
		if (auto* room = EnemyContainer::Instance())
			for (EnemyBase* enemy : room->aliveEnemyList)
				if (enemy && enemy->IsActive && enemy->IsBoss())
					(enemy->enemyType == EnemyBase::EnemyType::Boss ? boss_ : captain_) = enemy;
	}
	void FindExit() {
		LevelPart* room = StageControl::CurrentLevelPart();
		exit_ = room ? room->object->GetInChildren<RoomFinish>() : nullptr;
		isRest_ = room && room->IsRestPart;
	}

	void OnUpdate(float dt) override {
		if (!camera_ || !camera_->target) return;
		float glideTime = GlideTime;
		bool isFalling = !boss_ && leftTime_ > 0;
		if ((LastMoment::Now() || isFalling) && dt > 0) // not in slow motion
			dt = world->time.realDelta, glideTime = isFalling ? FallGlideTime : DeathGlideTime;
		Vec3 player = camera_->target->Position();
		bool isElsewhere = FlatDistance(player, std::exchange(player_, player)) > FurthestStep;
		if (!isBounded_) FindFloor(player);
		Aim aim = WhatToShow(dt);
		if (isElsewhere || pull_.now == 0) anchor_ = {aim.at};
		if (isElsewhere) pull_ = {aim.pull}, zoom_ = {aim.zoom};
		anchor_.Towards(aim.at, glideTime, dt);
		pull_.Towards(aim.pull, glideTime, dt);
		zoom_.Towards(aim.zoom, glideTime, dt);
		camera_->anchor = anchor_.now;
		camera_->pull = pull_.now;
		camera_->zoom = ownZoom_ * zoom_.now;
	}

	static bool IsOn(const Bounds& area, Vec3 place) {
		Vec3 inside = glm::clamp(place, area.min, area.max);
		return inside.x == place.x && inside.z == place.z;
	}
	/// That of a room, which fits into a picture or two; the porch behind its gate belongs to it. He leaves it first where two
	/// overlap.
	void FindFloor(Vec3 player) {
		constexpr float Least = 12, Most = 32; // m
		if (floor_ && IsOn(floor_->Area(), player)) return;
		for (NavFloor* floor : world->FindAll<NavFloor>()) {
			Bounds area = floor->Area();
			Vec3 size = area.Size();
			if (std::min(size.x, size.z) < Least || std::max(size.x, size.z) > Most || !IsOn(area, player)) continue;
			floor_ = floor;
			return Measure(area, player.y);
		}
	}
	void Measure(const Bounds& area, float height) {
		middle_ = Flat(area.Center());
		int found = 0; // each for 1 m²
		for (float x = area.min.x + 0.5f; x < area.max.x; x++)
			for (float z = area.min.z + 0.5f; z < area.max.z; z++)
				found += world->Get<Navigation>().NearestPoint({x, height, z}, 0.5f, nullptr);
		roomZoom_ = std::clamp(std::sqrt(float(found) / wholeArea), zooms.x, zooms.y);
	}

	/// A narrow screen shows as much to the sides as a wide one.
	float ZoomAtRest() const {
		constexpr float Wide = 16 / 9.0f;
		Vec2 screen = world->Get<Screen>().Size();
		return RestZoom * std::max(1.0f, Wide * screen.y / screen.x);
	}

	struct Aim {
		Vec3 at{0};
		float pull = 0, zoom = 1;
	};
	Aim WhatToShow(float dt) {
		if (auto* fall = LastMoment::Now()) {
			float apart = InverseLerp(0, FarCulprit, Distance(fall->place, fall->culpritPlace));
			return {(fall->place + fall->culpritPlace) / 2.0f + Forward, 1, std::lerp(DeathZoom, 1.0f, apart)};
		}
		if (boss_ && !boss_->IsActive) boss_ = nullptr;
		if (boss_) bossPlace_ = Flat(boss_->object->Position());
		leftTime_ = boss_ ? LingerTime : leftTime_ - dt;
		bool showsBoss = leftTime_ > 0;
		if (showsBoss && !boss_) return {bossPlace_, FallPull, (floor_ ? roomZoom_ : FieldZoom) * bossZoom};
		if (!floor_) return showsBoss ? Aim{bossPlace_, BossPull, FieldZoom} : Aim{};
		if (captain_ && !captain_->IsActive) captain_ = nullptr;
		if (showsBoss || captain_) { // below his bar
			constexpr float Near = 3, Far = 9; // m
			Vec3 head = showsBoss ? bossPlace_ + Forward * 3.0f : Flat(captain_->object->Position()); // as seen from above
			float apart = InverseLerp(Near, Far, std::abs(head.z - player_.z));
			return {Lerp(middle_, head, 0.4f), pull, roomZoom_ * std::lerp(bossZoom, farBossZoom, apart)};
		}
		if (!exit_) return {middle_ - Forward * Ahead, pull, roomZoom_};
		Vec3 wayOn = Flat(exit_->WayOn()->Position()), beforeDoors = wayOn - Forward * BeforeExit;
		if (isRest_) return {{middle_.x, 0, beforeDoors.z + RestAhead}, RestPull, ZoomAtRest()};
		constexpr float Near = 6, Far = 14; // m
		float apart = InverseLerp(Near, Far, std::abs(player_.z - wayOn.z));
		return {beforeDoors, ExitPull, std::lerp(ExitZoom, FarExitZoom, apart)};
	}

	Ref<FollowCamera> camera_;
	Ref<EnemyBase> boss_, captain_;
	Ref<NavFloor> floor_;
	Ref<RoomFinish> exit_;
	bool isRest_ = false;
	bool isBounded_ = false; // by the scene, which knows its own limits
	Glide<Vec3> anchor_{Vec3(0), Vec3(0)};
	Glide<float> pull_{0, 0}, zoom_{1, 0};
	float ownZoom_ = 1, roomZoom_ = 1;
	Vec3 player_{0}, middle_{0}, bossPlace_{0}; // where they were seen last
	float leftTime_ = 0; // s
};
REGISTER_COMPONENT(RoomCamera)
