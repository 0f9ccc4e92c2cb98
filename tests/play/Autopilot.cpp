#include "tests/play/Autopilot.h"

#include "engine/nav/Navigation.h"
#include "game/actors/PlayerContainer.h"
#include "game/actors/QuibPlayer.h"
#include "game/enemies/EnemyBase.h"
#include "game/enemies/EnemyContainer.h"
#include "game/flow/LevelPart.h"
#include "game/flow/StageControl.h"
#include "game/input/JoystickControl.h"

void Autopilot::LetGo() {
	if (std::exchange(pushing_, false))
		if (auto* stick = JoystickControl::Instance()) stick->MoveEnd();
}
void Autopilot::Push(Vec3 way) {
	auto* stick = JoystickControl::Instance();
	if (!stick) return;
	if (way == Vec3(0)) return LetGo();
	if (!stick->IsDrag()) {
		stick->MoveStart();
		pushing_ = true;
	}
	way = Normalized(Flat(way));
	stick->Moving({way.x, way.z});
}

/// The first step of the way around what stands between.
Vec3 Autopilot::WayTo(Vec3 goal) {
	Vec3 from = PlayerContainer::Instance()->ControlledPlayerTrans()->Position();
	std::vector<Vec3> corners;
	if (world_.Get<Navigation>().FindPath(from, goal, corners) || corners.size() > 1)
		for (Vec3 corner : corners)
			if (Distance(Flat(corner), Flat(from)) > 0.4f) return Flat(corner - from);
	return Flat(goal - from);
}

Vec3 Autopilot::Fight(PlayerBase& body) {
	auto* room = EnemyContainer::Instance();
	Vec3 from = body.object->Position();
	EnemyBase* nearest = nullptr;
	EnemyBase* prey = nullptr;
	auto isNearer = [&](EnemyBase* e, EnemyBase* than) {
		return !than || Distance(e->object->Position(), from) < Distance(than->object->Position(), from);
	};
	for (auto& enemy : room->aliveEnemyList) {
		if (!enemy || !enemy->object->IsActive()) continue;
		if (enemy->CanBeTarget() && isNearer(enemy, nearest)) nearest = enemy;
		if (enemy->CanBeTarget() && !enemy->IsBoss() && isNearer(enemy, prey)) prey = enemy;
	}
	if (!nearest) return Vec3(0);
	float distance = Distance(Flat(nearest->object->Position()), Flat(from));
	if (body.IsMaster() && prey && body.CurrentHp > 0) {
		auto& slime = static_cast<QuibPlayer&>(body);
		if (Distance(Flat(prey->object->Position()), Flat(from)) < slime.AttachRange * 0.85f) {
			LetGo(); // lifting the thumb swallows
			restFor_ = 0.3f;
			return Vec3(0);
		}
		return WayTo(prey->object->Position());
	}
	Vec3 away = Normalized(Flat(from - nearest->object->Position()));
	Vec3 aside = Vec3(away.z, 0, -away.x) * side_;
	float wanted = std::max(body.AttackRange * 0.75f, 1.2f);
	if (distance > wanted) return WayTo(nearest->object->Position());
	if (distance < wanted * 0.6f) return away + aside;
	return aside;
}

void Autopilot::Count(PlayerBase& body) {
	bool inBody = !body.IsMaster(), dead = body.CurrentHp <= 0;
	swallowed += inBody && !inBody_;
	deaths += dead && !dead_;
	inBody_ = inBody, dead_ = dead;
	auto* room = EnemyContainer::Instance();
	bool inRoom = room && room->IsActive;
	roomsWon += inRoom_ && !inRoom && room && room->IsClear;
	inRoom_ = inRoom;
	if (Distance(body.object->Position(), lastPlace_) > 1) {
		lastPlace_ = body.object->Position();
		stuck = 0;
	}
	stuck += world_.time.realDelta;
}

void Autopilot::Steer() {
	auto* party = PlayerContainer::Instance();
	PlayerBase* body = party ? party->ControlledPlayerBase.Get() : nullptr;
	if (!body || !party->ControlledPlayerTrans()) return;
	Count(*body);
	sideFor_ -= world_.time.delta;
	if (sideFor_ <= 0) {
		side_ = -side_;
		sideFor_ = world_.random.Range(0.6f, 1.6f);
	}
	restFor_ -= world_.time.delta;
	if (restFor_ > 0) return;
	auto* room = EnemyContainer::Instance();
	if (room && room->IsActive && !room->IsClear) return Push(Fight(*body));
	// On to the next door, which always lies in the direction of the walk.
	Vec3 from = party->ControlledPlayerTrans()->Position();
	Vec3 goal = from + Forward * 6.0f;
	float nearest = 1000;
	for (LogicWall* wall : world_.FindAll<LogicWall>()) {
		float ahead = wall->object->Position().z + 2.5f - from.z;
		if (ahead > 0.5f && ahead < nearest) {
			nearest = ahead;
			goal = wall->object->Position() + Forward * 2.5f;
		}
	}
	Push(WayTo(goal));
}
