#pragma once
#include "engine/core/World.h"

class Body;
class Collider;
class Feedback;
class ShatterMain;

/// Scenery with two models: "full", which stands until the first blow, and "part", which is made of pieces and then
/// takes its place.
class Breakable : public Component {
	COMPONENT(Breakable, Component)

public:
	Asset<Template> partPrefabGo; // in place of a descendant "part"
	FIELDS(partPrefabGo)

	bool IsBroken() const { return broken_; }

protected:
	void OnCreate() override;
	void OnStart() override;
	/// False when that has happened before.
	bool SwapModels();
	/// Those of its pieces that a ball meets on its way are pushed along `push`.
	void KnockLoose(Vec3 origin, float radius, Vec3 direction, float maxDistance, Vec3 push);

private:
	void MakePieces();

	Ref<SceneObject> full_, part_;
	bool broken_ = false;
};

/// Scenery that weapons break.
class Building : public Breakable {
	COMPONENT(Building, Breakable)

public:
	bool EasyBreak = false; // any blow or shot brings all of it down, and it may drop loot
	bool b_slowDown = false; // a racing car that hits it
	Ref<Feedback> brokenFeedback;
	FIELDS(EasyBreak, b_slowDown, brokenFeedback)

	/// Changes to the pieces, once.
	void ChangeToPartBuilding();
	/// The same, and knocks loose those of its pieces that a ball meets on its way.
	void ChangeToPartBuildingWithRayCast(Vec3 origin, float radius, Vec3 direction, float maxDistance);
	void OnShatterMainDestroy(ShatterMain& group);
	OPERATIONS(ChangeToPartBuilding)

private:
	/// False when it was broken before.
	bool Break();
	Task FallApart();
	void DropLoot() const;

	std::vector<Ref<ShatterMain>> standing_;
};

/// Scenery that no weapon breaks, only a call: without a sound and without loot. Its pieces fly along its forward.
class EaseBreakBuilding : public Breakable {
	COMPONENT(EaseBreakBuilding, Breakable)

public:
	void ChangeToPartBuilding() { SwapModels(); }
	void ChangeToPartBuildingWithRayCast(Vec3 origin, float radius, Vec3 direction, float maxDistance);
	OPERATIONS(ChangeToPartBuilding)
};

/// On the intact model: it breaks when the player or a weapon of his touches it.
class FullBuilding : public Component {
	COMPONENT(FullBuilding, Component)

public:
	bool EasyBreak = false;
	FIELDS(EasyBreak)

private:
	void OnTriggerEnter(Collider& other) override;
	void OnCollisionEnter(const Collision& hit) override;
};

/// A piece of a building, with a kinematic body and a collider. Once loose it tumbles, settles and shrinks away.
class ShatterPart : public Component {
	COMPONENT(ShatterPart, Component)

public:
	int life = 100; // a blow takes 110
	FIELDS(life)

	/// A blow, which lands in the next frame at the earliest. It is lost on a piece that moves already.
	void HitByRaycast(Vec3 hitPoint, Vec3 direction, float delayTime = 0);
	/// Comes loose and flies off in any direction.
	void ShatterFly();
	/// Comes loose and falls.
	void ShatterDown();
	/// Falls when no other held piece touches its underside.
	void CheckIndependent();
	bool IsLoose() const;

private:
	void OnCreate() override;
	Task TakeBlow(Vec3 hitPoint, Vec3 direction, float delay);
	/// False when it was loose before.
	bool ComeLoose();
	Task ShatterDestroy();

	Ref<Body> body_;
	Ref<Collider> collider_;
	Ref<ShatterMain> group_;
};

/// The pieces below it stand and fall together: when most are gone, the rest fly apart. They are listed from the
/// bottom up, so that a piece falls together with the one it stands on.
class ShatterMain : public Component {
	COMPONENT(ShatterMain, Component)

public:
	/// Drops all pieces.
	void Broken();
	/// A piece was knocked out; soon after, those that it held fall.
	void LifeDown();
	/// A piece fell.
	void LifeDownOnly();
	void CheckIndependent();
	void RemovePart(ShatterPart& piece);

private:
	void OnCreate() override;
	/// False when it was broken before.
	bool Break();

	std::vector<Ref<ShatterPart>> pieces_;
	int life_ = 0, totalLife_ = 0; // pieces
	bool broken_ = false;
	int64_t lastLoss_ = -1; // frame
};
