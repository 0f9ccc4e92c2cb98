#pragma once
#include "engine/core/World.h"
#include "game/core/GameConstant.h"

class Animator;
class EnemyBase;
class Feedback;
class LevelPart;

/// Ends whatever is being played, and goes home.
void GoToMainBase();
/// An enemy that does nothing but wait to be taken over; null without its template.
EnemyBase* MakeOfferedBody(GameConstant::RoleType role, SceneObject& parent, const SceneObject& at);
/// Puts the player into a new body of that role; false where there is no room or no such role.
bool GrantBody(GameConstant::RoleType role);

/// The steps by which a mode brings the party into a new room. The stage counts as loading from the first until the room shows.
namespace RoomChange {
/// Takes the stick away, and the old room, if there is one, behind the curtain.
Task Leave(Ref<LevelPart> old);
/// Puts the party there, still unseen.
void PlaceParty(Vec3 at);
/// Shows it, and ends when the room may wake.
Task Arrive(bool byRocket);
/// The room is broken: home, as soon as the loading screen allows it.
Task TurnBack();
} // namespace RoomChange

/// The rocket that sets the player down.
class RocketFall : public Component {
	COMPONENT(RocketFall, Component)

public:
	/// Lets one fall on that spot. The wait ends when the player has stepped out.
	static Wait Drop(Vec3 at);
	/// What a rocket does to the camera and the hand.
	static void Rumble();

private:
	void OnStart() override;
	// What its clip calls:
	void Land() { Rumble(); }
	void AnimationFinish();
	OPERATIONS(Land, AnimationFinish)
	bool isDone_ = false;
};

/// The curtain between two rooms. It waits switched off.
class CutSceneCanvas : public Component {
	COMPONENT(CutSceneCanvas, Component)

public:
	/// The wait ends when it covers the screen.
	Wait Show();
	void Hide();
};

/// The way home from a rest area.
class RestTrigger : public Component {
	COMPONENT(RestTrigger, Component)
	void OnTriggerEnter(Collider& other) override;
};

/// Offers the player, in a rest area, bodies of the special roles that he owns.
class ShopEnemyHolder : public Component {
	COMPONENT(ShopEnemyHolder, Component)

public:
	/// By stand point, from 1.
	void GetShopEnemy(int no);
	OPERATIONS(GetShopEnemy)

private:
	std::vector<Ref<SceneObject>> standPoints, triggers;
	FIELDS(standPoints, triggers)
	void OnStart() override;
	std::vector<Ref<EnemyBase>> enemies_; // by stand point
};

/// Heals fully, once, for an advert. Nothing of it is seen while the player lacks no health.
class HpRecovery : public Component {
	COMPONENT(HpRecovery, Component)

	Needed<SceneObject> offer;
	FIELDS(offer)
	void TriggerHpRecovery();
	OPERATIONS(TriggerHpRecovery)
	void OnUpdate(float dt) override;
};

/// Springs once. An enemy uses it up without harm.
class TrapTrigger : public Component {
	COMPONENT(TrapTrigger, Component)

	bool TriggerByPlayer = true, TriggerByEnemy = false;
	Ref<Feedback> feedback;
	Calls onSpring;
	FIELDS(TriggerByPlayer, TriggerByEnemy, feedback, onSpring)
	void OnTriggerEnter(Collider& other) override;
	bool isTriggered_ = false;
};

/// Puts the player out of his body.
class ForceJumpOutTrigger : public Component {
	COMPONENT(ForceJumpOutTrigger, Component)

	bool IsMulitTrigger = false; // more than once
	FIELDS(IsMulitTrigger)
	void ForceJumpOut();
	OPERATIONS(ForceJumpOut)
	bool isTrigger_ = false;
};

/// A switch that shows one thing in place of another.
class ExitDoorTrigger : public Component {
	COMPONENT(ExitDoorTrigger, Component)

	Ref<SceneObject> mTriggerOnGo, mTriggerOffGo;
	FIELDS(mTriggerOnGo, mTriggerOffGo)
	void TriggerOn();
	OPERATIONS(TriggerOn)
};

/// A door through which a stage is won.
class DoorTrigger : public Component {
	COMPONENT(DoorTrigger, Component)
	void Triggered();
	OPERATIONS(Triggered)
};
