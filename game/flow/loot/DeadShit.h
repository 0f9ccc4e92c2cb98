#pragma once
#include "engine/core/World.h"

class Body;
class Material;
class MeshShape;

/// A dropping. Enemies flatten it and slide; the player eats it for more time in his body.
class DeadShit : public Component {
	COMPONENT(DeadShit, Component)

public:
	/// Takes one from the pool and lets it pop out: 0 is the usual kind, 1 what an eaten one leaves.
	static void Place(int shitType, const Pose& at, Vec3 scale);

private:
	Needed<SceneObject> fullShit, flatShit;
	Needed<Body> rb;
	std::vector<Ref<MeshShape>> shitMeshList;
	Asset<Material> normalShitMat, goldShitMat;
	AssetPath FreshGo; // path of what an item makes it give off
	int ShitType = 0;
	float autoHideTime = 7, enableDelayTime = 0.5f, autoShitEatTime = 3; // s
	float goldShitRatio = 1; // chance, with the right item
	Int2 goldShitRange{20, 60};
	Vec2 goldShitScale{1, 1.25f};
	FIELDS(fullShit, flatShit, rb, shitMeshList, normalShitMat, goldShitMat, FreshGo, ShitType, autoHideTime, enableDelayTime,
	    autoShitEatTime, goldShitRatio, goldShitRange, goldShitScale)

	void Begin();
	void OnUpdate(float dt) override;
	void OnDisable() override { world->Destroy(fresh_); }
	void OnTriggerEnter(Collider& other) override;
	void OnTriggerStay(Collider& other) override;
	bool IsEdible() const { return age_ > enableDelayTime && !isHiding_ && object->IsActive(); }
	bool IsComing() const { return isAutoShitEat_ && age_ >= autoShitEatTime; }
	void SetFlat(bool flat);
	void Eat();

	Ref<SceneObject> fresh_;
	float age_ = 0; // s
	int goldNum_ = 0;
	bool isAutoShitEat_ = false, isHiding_ = false;
};
