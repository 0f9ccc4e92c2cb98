#pragma once
#include "game/skills/Glider.h"
#include "game/weapons/small/SmallWeapons.h"

class ItemDataSO;

/// The small flyer that the player chose in the wardrobe. It shoots by itself, and brings an item into the run.
class Wing : public Component {
	COMPONENT(Wing, Component)

public:
	void InitWing(int wingSkinId);
	/// Without waiting: a run that is resumed needs it before its hit points are set.
	void BringItem();
	/// It only shows itself: it neither flies nor fights, and brings nothing.
	void SetShowOnly() { isShowOnly_ = true; }

private:
	float damageRatio = 0.1f; // of the slime's attack
	Optional<SmallWeaponBase> smallWeaponBase;
	FIELDS(damageRatio, smallWeaponBase)

	void OnUpdate(float dt) override;
	void OnPhysicsStep(float dt) override;
	/// It goes into the rocket with the player, and comes out with him.
	void HideWithPlayer(float dt);

	const ItemDataSO* itemToBring_ = nullptr;
	Glider glider_;
	TargetLock target_;
	float size_ = 1; // of its full size
	bool isShowOnly_ = false;
};

/// Keeps the one wing of a scene.
class WingControl : public Component {
	COMPONENT(WingControl, Component)

public:
	static std::string PathOf(int wingNo) { return "Prefabs/Skill/Skill_Wing" + std::to_string(wingNo); }
	/// Without it nobody wears wings.
	static bool HasLoft();
	/// The scenes in which wings and the farm's skills accompany the player.
	static bool IsWingScene();
	/// The chosen wing takes the place of the scene's, once wings are built.
	static void LoadWing();
	static void LoadModelWing(SceneObject* parent);

private:
	void OnCreate() override;
	Ref<SceneObject> wing_;
};
