#pragma once
#include "engine/core/World.h"

class EnemyBase;
class EnemyContainer;
class Material;
class MeshShape;
class PlayerBase;

/// The marker above an enemy: the slime may swallow it, the body reaches it or doesn't, it is the boss. Whom the player looks for
/// (elites and bosses, who runs with gold, a room's last) it follows no further than the picture's edge, and points to him there.
class IndicatorArrowTip : public Component {
	COMPONENT(IndicatorArrowTip, Component)

	Asset<Material> attachMat, enemyMat, enemyNotInRange, bossMat;
	Needed<MeshShape> meshRenderer;
	float showTime = 1; // s that it stays once there is no reason for it; a boss's stays for good
	FIELDS(attachMat, enemyMat, enemyNotInRange, bossMat, meshRenderer, showTime)

	void OnCreate() override;
	void OnEnable() override;
	void OnUpdate(float dt) override;
	bool IsWanted(bool inBody);
	bool IsTarget();
	bool IsInReachOf(const PlayerBase& body) const;
	void UpdateState(const PlayerBase* body);
	void Wear(const Asset<Material>& look);
	void Float();
	bool IsSought() const;
	bool StayInPicture();
	void Show();
	void Hide();

	Ref<EnemyBase> enemy_;
	Ref<EnemyContainer> room_;
	size_t targetIndex_ = 0; // where the room's list had it last
	const Asset<Material>* look_ = nullptr; // one of its own four
	float currentShowTime_ = 0;
	bool isBoss_ = false, isRunner_ = false, isRoleUnlock_ = false, canPossess_ = false, isShow_ = false;
	bool isAtEdge_ = false; // of the picture
	bool isControlled_ = false; // the player was in a body when it last looked
	TweenRef growing_;
};

/// Keeps its object turned like the camera, also in a pause, and where asked on another object.
class FaceCamera : public Component {
	COMPONENT(FaceCamera, Component)

	Optional<SceneObject> followTrans;
	FIELDS(followTrans)

	void OnLateUpdate(float dt) override;
};

/// An arrow under the player that points to the room's open door; in chapter stages only.
class FinishDoorIndicator : public Component {
	COMPONENT(FinishDoorIndicator, Component)

	Needed<SceneObject> arrowGo;
	FIELDS(arrowGo)

	void OnCreate() override;
	void OnLateUpdate(float dt) override;

	Ref<PlayerBase> playerBase_;
};
