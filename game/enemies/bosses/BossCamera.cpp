#include <algorithm>

#include "engine/render/Camera.h"
#include "game/core/EventManager.h"
#include "game/enemies/EnemyBase.h"
#include "game/enemies/EnemyContainer.h"

/// Beside the player's camera: while a boss lives, and until it has fallen, the picture widens and leans towards it.
class BossCamera : public Component {
	COMPONENT(BossCamera, Component)

	float zoom = 1.22f; // times the camera's own
	Vec2 lean{-2, 3}; // m to the south and to the north, at most
	float easeTime = 0.8f; // s to get most of the way
	float lingerTime = 2.5f; // s after its end
	FIELDS(zoom, lean, easeTime, lingerTime)

	void OnCreate() override {
		camera_ = GetComponent<FollowCamera>();
		if (!camera_) return LogError(object->Path() + ": needs a FollowCamera beside it");
		ownZoom_ = camera_->zoom;
		ownLead_ = camera_->lead;
		EventManager::StartListening(GameConstant::EVENT_BOSS_ACTIVE, this, &BossCamera::FindBoss);
	}
	void FindBoss() {
		if (auto* room = EnemyContainer::Instance())
			for (EnemyBase* enemy : room->aliveEnemyList)
				if (enemy && enemy->IsActive && enemy->enemyType == EnemyBase::EnemyType::Boss) boss_ = enemy;
	}
	void OnUpdate(float dt) override {
		if (!camera_ || !camera_->target) return;
		if (boss_ && !boss_->IsActive) boss_ = nullptr;
		if (boss_) bossZ_ = boss_->object->Position().z;
		leftTime_ = boss_ ? lingerTime : leftTime_ - dt;
		bool framing = leftTime_ > 0;
		float halfWay = std::clamp((bossZ_ - camera_->target->Position().z) / 2, lean.x, lean.y);
		float ease = 1 - std::exp(-3 * dt / easeTime);
		camera_->zoom = std::lerp(camera_->zoom, framing ? ownZoom_ * zoom : ownZoom_, ease);
		camera_->lead = std::lerp(camera_->lead, framing ? ownLead_ + halfWay : ownLead_, ease);
	}

	Ref<FollowCamera> camera_;
	Ref<EnemyBase> boss_;
	float ownZoom_ = 1, ownLead_ = 0;
	float bossZ_ = 0, leftTime_ = 0; // m where it was seen last, s
};
REGISTER_COMPONENT(BossCamera)
