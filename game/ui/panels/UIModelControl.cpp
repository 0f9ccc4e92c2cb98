/*
 * Builds the display models under modelRootGo and fills the attribute rows. A show normally calls
 * Begin, which wakes the object and empties the root, and then Add, which instantiates a template
 * and leaves it its looks but not its game logic. ShowUpdateParticle skips Begin and so adds to
 * what is there. PropItem stands apart: it reads the value of a level from propBase, and the name,
 * icon and number format from PropConfig.
 */
#include "game/ui/panels/UIModelControl.h"

#include "engine/anim/Animator.h"
#include "engine/render/MeshShape.h"
#include "engine/render/Particles.h"
#include "engine/ui/Graphic.h"
#include "game/actors/SlimeSkin.h"
#include "game/actors/companions/HostageSlime.h"
#include "game/actors/rules/PropConfig.h"
#include "game/core/util/TavroUtils.h"
#include "game/data/GameData.h"
#include "game/data/tables/StringTemplate.h"

using namespace GameConstant;

REGISTER_COMPONENT(UIModelControl)
REGISTER_COMPONENT(PropItem)

static constexpr float EggGap = 1.1f; // m to each side

// Wakes the object too, since Hide may have switched it off.
void UIModelControl::Begin() {
	object->SetActive(true);
	TavroUtils::DisableAllChildren(*modelRootGo);
	TavroUtils::DestoryAllChildren(*modelRootGo);
}

// Returns null when the template can't be instantiated, so callers check before they use the
// model.
SceneObject* UIModelControl::Add(const std::string& path, SceneObject* parent, Vec3 place, float scale) {
	SceneObject* model = world->Instantiate(path, {parent});
	if (!model) return nullptr;
	model->SetLocalPosition(place);
	model->SetLocalScale(Vec3(scale));
	model->SetLayer(LayerMask_UIModel, true);
	// Animators and particles are switched to real time, so they move during a pause. Visuals and
	// SlimeSkin stay as they are, and other components are disabled, so a template made for the
	// game doesn't act in the panel.
	for (Component* c : model->GetAllInChildren<Component>(true)) {
		if (auto* animator = SceneObject::As<Animator>(c))
			animator->SetUnscaled(true);
		else if (auto* particles = SceneObject::As<ParticleEffect>(c))
			particles->real = true;
		else if (!SceneObject::As<Visual>(c) && !SceneObject::As<SlimeSkin>(c))
			c->SetEnabled(false);
	}
	return model;
}

void UIModelControl::ShowRole(RoleType role, const char* state) {
	Begin();
	SceneObject* model = Add(RolePath(role), modelRootGo);
	if (auto* animator = model ? model->GetInChildren<Animator>() : nullptr) animator->Play(state);
}
void UIModelControl::ShowModel(RoleType roleType, bool unlock) { ShowRole(roleType, unlock ? "buy" : "idle"); }
// The face is found by its object's name: a part called otherwise keeps its model.
void UIModelControl::ShowBeatenSlime() {
	ShowRole(RoleType::Goobin, "beaten");
	for (MeshShape* part : modelRootGo->GetAllInChildren<MeshShape>(true))
		if (part->object->Name() == "Face") part->model = "models/SlimeBeatenFace";
}

// Level 3 with the gift skin loads ".../MergeSlime3_gift", without it ".../MergeSlime3".
void UIModelControl::ShowMergeSlime(int slimeLevel) {
	Begin();
	const char* gift = GameData::Instance()->IsChooseGiftSlimeSkin(slimeLevel) ? "_gift" : "";
	Add("Prefabs/AllItem/MergeGame/MergeSlime" + std::to_string(slimeLevel) + gift, modelRootGo, Vec3(0), 2);
}

SceneObject* UIModelControl::ShowHostageSlime(int slimeLevel) {
	Begin();
	SceneObject* slime = Add(HostageSlime::ModelPath(slimeLevel), modelRootGo);
	if (slime) HostageSlime::Colour(*slime);
	return slime;
}

// The weapon becomes a child of the hand bone and so follows the animation. Without that bone, or
// with LootObject::None, the slime stands there unarmed.
void UIModelControl::ShowHostageSlimeWithWeapon(int slimeLevel, LootObject weaponType, int weaponLevel) {
	SceneObject* slime = ShowHostageSlime(slimeLevel);
	SceneObject* hand = slime ? slime->FindDeep("Bone003") : nullptr;
	if (!hand || weaponType == LootObject::None) return;
	if (SceneObject* weapon = Add(SmallWeaponBase::PathOf(ToText(weaponType), weaponLevel), hand))
		weapon->SetLocalRotation(HostageSlime::Grip());
}

// The old egg stands at x = -1.1 and the new one at 1.1, both under one root after a single Begin.
void UIModelControl::ShowChangeEgg(int oldEggLevel, int newEggLevel) {
	Begin();
	for (auto [level, side] : {std::pair(oldEggLevel, -EggGap), {newEggLevel, EggGap}})
		Add("Prefabs/AllItem/MergeGame/Egg/Egg" + std::to_string(level), modelRootGo, {side, 0, 0});
}

// Without Begin, the model on show stays. The next show that calls Begin clears the sparkles along
// with it.
void UIModelControl::ShowUpdateParticle() { Add("Effect/Prefabs/ui_effect_item_update", modelRootGo); }

void PropItem::SetProp() {
	if (!propBase) return;
	PropConfig::PropData data = PropConfig::Instance()->GetPropData(propType);
	// The gain is the difference to the next level: values of 10 and 12 give a gain of 2, shown
	// with a "+" in front. A negative gain gets no "+", and a gain of 0 hides its label.
	float value = propBase->GetValue(currentLevel), gain = propBase->GetValue(currentLevel + 1) - value;
	if (propIcon) propIcon->SetPicture(data.icon.Path());
	propNameText->SetText(StringTemplate::TextOf(data.ShowNameKey));
	propNumber->SetText(FormatValue(data.showFormat, value));
	propAddNumber->object->SetActive(gain != 0);
	propAddNumber->SetText((gain > 0 ? "+" : "") + FormatValue(data.showFormat, gain));
}
