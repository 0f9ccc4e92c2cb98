#pragma once
#include "engine/core/World.h"

class MeshShape;
class QuibPlayer;

/// Dresses the slime in the skin that the player chose, and arms it with that skin's weapon. The looks of the farm's slimes are
/// worn by its own model; special skins are models of their own.
class SlimeSkin : public Component {
	COMPONENT(SlimeSkin, Component)

public:
	/// The template of a special skin.
	static std::string ModelPath(int skinNo, bool gift = false);
	static std::string MaterialPath(int skinNo) { return "Entities/Materials/slimeSkinMat/Goobin_skin" + std::to_string(skinNo); }
	static std::string WeaponPath(int skinNo) { return "Prefabs/AllItem/Player/slimeWeapon/weapon_" + std::to_string(skinNo); }
	/// The model of what it wears: hat, leaves, horns.
	static std::string DressPath(int skinNo) { return "models/Slimes/Dress" + std::to_string(skinNo); }

	void ChangeSkin(int skinNo);
	/// At home the slime becomes a tower that sucks loot in.
	void UseCleanModel(bool clean);

private:
	Needed<MeshShape> renderer, itemSkin; // of the own model: its jelly, and what it wears
	Needed<SceneObject> slimeGo, skinParent;
	Ref<SceneObject> SkinTower, tran_EffectSkinTower; // the tower, and the ring of its reach
	AssetPath TowerEffect; // path of the effect of that change
	Ref<SceneObject> weaponRoot; // without it the skin brings no weapon
	bool isUIModelShow = false;
	FIELDS(renderer, itemSkin, slimeGo, skinParent, SkinTower, tran_EffectSkinTower, TowerEffect, weaponRoot, isUIModelShow)
	OPERATIONS(ChangeSkin, UseCleanModel)

	void OnCreate() override;
	void OnStart() override { WearChosen(); }
	void WearChosen();
	SceneObject* ShowModel(int skinNo);
	void SetWeapon(int skinNo);

	Ref<QuibPlayer> slime_;
	Ref<SceneObject> model_, weapon_;
};

/// The slime that rides a possessed body wears the same skin.
class SlaveSkin : public Component {
	COMPONENT(SlaveSkin, Component)

public:
	static std::string MaterialPath(int skinNo) { return "Entities/Materials/slaveSkinMat/slave_skin" + std::to_string(skinNo); }

private:
	Needed<MeshShape> renderer, itemSkin;
	FIELDS(renderer, itemSkin)
	void OnStart() override;
};

/// Stays where another object is.
class TransformFollow : public Component {
	COMPONENT(TransformFollow, Component)

public:
	void FollowPos(SceneObject* target);

private:
	Ref<SceneObject> targetTrans;
	bool followPos = false, followRotate = false;
	FIELDS(targetTrans, followPos, followRotate)
	void OnLateUpdate(float dt) override;
};
