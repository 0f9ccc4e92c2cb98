#pragma once
#include "engine/core/World.h"
#include "game/core/GameConstant.h"

class Image;
class PropBase;
class Text;

/// Shows one model in a panel, where it moves although the game is paused. Each panel that wants one holds its own:
/// "UI/Widgets/ModelPreview". A new show takes the place of the last.
class UIModelControl : public Component {
	COMPONENT(UIModelControl, Component)

public:
	static std::string RolePath(GameConstant::RoleType role) { return "Prefabs/AllItem/UIShowItem/Show_" + ToText(role); }

	/// `unlock`: it cheers, having just been bought.
	void ShowModel(GameConstant::RoleType roleType, bool unlock);
	/// The slime, flat on the floor.
	void ShowBeatenSlime();
	void ShowMergeSlime(int slimeLevel);
	SceneObject* ShowHostageSlime(int slimeLevel);
	void ShowHostageSlimeWithWeapon(int slimeLevel, GameConstant::LootObject weaponType, int weaponLevel);
	void ShowChangeEgg(int oldEggLevel, int newEggLevel);
	/// Sparkles around what it shows.
	void ShowUpdateParticle();
	void Hide() { object->SetActive(false); }

private:
	Needed<SceneObject> modelRootGo;
	FIELDS(modelRootGo)

	void Begin();
	/// `state` is one of "Animations/Showpiece".
	void ShowRole(GameConstant::RoleType role, const char* state);
	/// A template as something that is only seen.
	SceneObject* Add(const std::string& path, SceneObject* parent, Vec3 place = Vec3(0), float scale = 1);
};

/// An attribute with its value, and what the next level adds.
class PropItem : public Component {
	COMPONENT(PropItem, Component)

public:
	void SetProp();

private:
	PropType propType = PropType::None;
	Asset<PropBase> propBase;
	int currentLevel = 1;
	Ref<Image> propIcon;
	Needed<Text> propNameText, propNumber, propAddNumber;
	FIELDS(propType, propBase, currentLevel, propIcon, propNameText, propNumber, propAddNumber)
	void ChangeTextByAni() { SetProp(); }
	OPERATIONS(SetProp, ChangeTextByAni)
	void OnStart() override { SetProp(); }
};
