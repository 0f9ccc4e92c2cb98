#pragma once
#include "engine/core/World.h"

class Body;
class MeshCollider;
class MeshShape;

/// A flat floor with a round hole, to the eye and to physics alike. The hole follows `tran_Target`.
class Ring : public Component {
	COMPONENT(Ring, Component)

public:
	CLASS_ENUM(LandShape, Square, Round)
	struct RingData {
		float innerRadius = 0.3f; // m
		float innerTarget = 0.3f; // scale of tran_Target
		FIELDS(innerRadius, innerTarget)
	};

	LandShape landShape = LandShape::Square;
	float radius = 1; // m, half the floor's width
	std::vector<RingData> ringDatas; // by level
	float innerRadius = 0.3f; // m, of the hole now
	int segments = 50; // around the hole
	Needed<MeshShape> meshFilter;
	Needed<MeshCollider> meshCollider;
	Needed<SceneObject> tran_Target; // the hole's middle, and its rim
	FIELDS(landShape, radius, ringDatas, innerRadius, segments, meshFilter, meshCollider, tran_Target)

	/// Lets the hole grow to that level's size, if there is such a level.
	void SetLevel(int level);
	/// Closes the hole for good.
	void GameOver();

private:
	void OnCreate() override;
	void OnLateUpdate(float) override { DrawHole(); }
	Vec3 Spoke(int k) const;
	void CreateMesh();
	/// Rebuilds the floor, unless the hole is as it was.
	void DrawHole();
	void ShowMesh();

	std::vector<Vec3> points_; // the hole's edge, then the floor's
	std::vector<int> triangles_;
	Vec3 drawnAt_{0, 0, 0};
	float drawnRadius_ = 0;
	int level_ = 0;
	bool isGameOver_ = false;
};

/// The volume below a field: it scores what falls into it, and tells when that is enough.
class ClearRubbishControl : public Component {
	COMPONENT(ClearRubbishControl, Component)

public:
	int i_WinScore = 0; // the target; in play, what is still missing of it
	float i_TipsHight = 5; // m above tran_ring
	Ref<SceneObject> go_Rubbishs; // holds what is placed by hand
	Ref<SceneObject> tran_ring; // where scores rise
	FIELDS(i_WinScore, i_TipsHight, go_Rubbishs, tran_ring)

	int i_AllRubbish = 0; // what the whole field is worth
	Event<SceneObject*> ED_OnBomm;
	Event<int> ED_OnValueChange; // the score that is still missing
	Event<bool> ED_OnCleanAll; // raised once

	/// Returns the target, which is never more than the field holds. With `debugLog` it reports pieces that can't score.
	int InitRubbishCount(bool debugLog);
	/// For who builds a field: checks it, and writes its target to the trace.
	void GetScore();
	OPERATIONS(GetScore)

private:
	void OnTriggerEnter(Collider& other) override;
	void Score(int score);
};

/// Scatters rubbish around itself when it starts, each piece worth one point.
class RubbishCreater : public Component {
	COMPONENT(RubbishCreater, Component)

public:
	CLASS_ENUM(CreaterRandom, Sphere, Cube, Plane, Line)

	int i_Count = 10;
	float f_Radius = 3; // m
	CreaterRandom createrRandom = CreaterRandom::Sphere;
	std::vector<Asset<Template>> lis_Rubbishs;
	FIELDS(i_Count, f_Radius, createrRandom, lis_Rubbishs)

private:
	void OnStart() override;
	Vec3 RandomOffset() const;
};

/// A piece that drops fast once there is no floor below it.
class Rubbish : public Component {
	COMPONENT(Rubbish, Component)

public:
	Needed<Body> rig;
	float AddForce = 10; // m/s that the robot's plate gives it
	float DropForce = 0.7f; // m/s that it gains in each sixtieth of a second without a floor
	FIELDS(rig, AddForce, DropForce)

private:
	void OnUpdate(float dt) override;
};
