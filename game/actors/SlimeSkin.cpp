/*
 * Swaps the slime's looks and, outside UI previews, what hangs on them: damage bonus, animator and
 * weapon. The start, the skin change event and the end of the tower form meet in WearChosen, which
 * passes the saved skin number to ChangeSkin. ShowModel must run first there, since the animator
 * comes from the model it returns, and SetWeapon last, since it hands that animator to the weapon.
 */
#include "game/actors/SlimeSkin.h"

#include "engine/anim/Animator.h"
#include "engine/render/MeshShape.h"
#include "game/actors/QuibPlayer.h"
#include "game/core/EventManager.h"
#include "game/data/GameData.h"
#include "game/effects/HurtEffect.h"
#include "game/effects/PlaceEffect.h"
#include "game/farm/rules/SkinDataConfigSO.h"
#include "game/flow/loot/LootControl.h"
#include "game/run/rules/PlayerGameState.h"
#include "game/skills/release/ReleaseSkillControl.h"
#include "game/weapons/Weapon.h"

using namespace GameConstant;

REGISTER_COMPONENT(SlimeSkin)
REGISTER_COMPONENT(SlaveSkin)
REGISTER_COMPONENT(TransformFollow)

static void Wear(MeshShape& dress, int skinNo) {
	bool wearsSomething = CurrentAssets().Exists(SlimeSkin::DressPath(skinNo));
	// A skin without a dress file switches the dress off, so the one worn before doesn't stay
	// visible.
	dress.SetEnabled(wearsSomething);
	if (wearsSomething) dress.model = SlimeSkin::DressPath(skinNo);
}

std::string SlimeSkin::ModelPath(int skinNo, bool gift) {
	return "Prefabs/AllItem/Player/slimeSkin/skin_" + std::to_string(skinNo) + (gift ? "_gift" : "");
}

void SlimeSkin::OnCreate() {
	slime_ = GetComponent<QuibPlayer>();
	EventManager::StartListening(EVENT_SLIME_SKIN_CHANGE, this, &SlimeSkin::WearChosen);
}
void SlimeSkin::WearChosen() { ChangeSkin(GameData::Instance()->GetSlimeSkinNo()); }

void SlimeSkin::ChangeSkin(int skinNo) {
	auto* animator = ShowModel(skinNo)->GetComponent<Animator>();
	// A model shown in the UI stops here, so a preview changes neither the run's damage bonus nor
	// a weapon.
	if (isUIModelShow) {
		if (animator) animator->SetUnscaled(true);
		return skinParent->SetLayer(LayerMask_UIModel, true);
	}
	// ShowModel may have replaced the meshes, so the hurt effect has to collect them again.
	if (auto* flash = GetComponent<HurtEffect>()) flash->FindMeshes();
	TheRun().SkinDamageBonus =
	    SkinDataConfigSO::Instance()->GetVipSkinDamageBonus(SkinGameData::Instance().GetSkinLevel(SkinType::Slime, skinNo));
	// SetWeapon uses slime_ unchecked, so this return must stay ahead of it.
	if (!slime_) return;
	slime_->mAnimator = animator;
	// The new animator hasn't heard of a walk already under way.
	if (animator) animator->SetBool(AniHashMoving, !slime_->IsStanding());
	SetWeapon(skinNo);
}

SceneObject* SlimeSkin::ShowModel(int skinNo) {
	if (model_) model_->SetActive(false);
	// Emptying model_ here matters: for a bred skin it stays null, which brings slimeGo back
	// below.
	world->Destroy(std::exchange(model_, nullptr));
	if (skinNo > SkinDataConfigSO::LastBredSkin)
		model_ = world->Instantiate(ModelPath(skinNo, GameData::Instance()->IsChooseGiftSlimeSkin(skinNo)), {skinParent});
	// While the tower stands, the own model stays hidden even if the skin changes.
	slimeGo->SetActive(!model_ && !(SkinTower && SkinTower->IsActiveSelf()));
	if (model_) return model_;
	renderer->material = MaterialPath(skinNo);
	Wear(*itemSkin, skinNo);
	return slimeGo;
}

void SlimeSkin::SetWeapon(int skinNo) {
	if (weapon_) weapon_->SetActive(false);
	world->Destroy(weapon_);
	const std::string& scene = world->ActiveScene();
	// The old weapon is already gone by now, so these scenes leave the slime unarmed.
	if (!weaponRoot || scene == SCENE_MAINBASE || scene == SCENE_LEARNING || scene == SCENE_RACE) return;
	weapon_ = world->Instantiate(WeaponPath(skinNo), {weaponRoot});
	if (auto* weapon = weapon_ ? weapon_->GetComponent<Weapon>() : nullptr) weapon->SetHolderAnimator(slime_->mAnimator);
	ReleaseSkillControl::CreateReleaseSkill(RoleType::Goobin, slime_->hudUI);
}

void SlimeSkin::UseCleanModel(bool clean) {
	if (!SkinTower || !tran_EffectSkinTower) return;
	// The ring's scale runs from 2 at a collect range of 3.5 to 7 at 15 and is clamped outside; a
	// range of 9.25 gives 4.5.
	tran_EffectSkinTower->SetLocalScale(Vec3(2 + 5 * Clamp01((LootControl::Instance()->CollectRange() - 3.5f) / 11.5f)));
	tran_EffectSkinTower->SetActive(clean);
	// This must come before WearChosen, because ShowModel keeps slimeGo hidden while the tower is
	// active.
	SkinTower->SetActive(clean);
	skinParent->SetActive(!clean);
	if (clean)
		slimeGo->SetActive(false);
	else
		WearChosen();
	PlaceEffect(TowerEffect, object->Position());
}

void SlaveSkin::OnStart() {
	// The skin number is read once; a later change doesn't reach this component.
	renderer->material = MaterialPath(GameData::Instance()->GetSlimeSkinNo());
	Wear(*itemSkin, GameData::Instance()->GetSlimeSkinNo());
}

void TransformFollow::FollowPos(SceneObject* target) {
	targetTrans = target;
	followPos = true;
	// Moves at once, so that it isn't seen at its old place until the next late update.
	OnLateUpdate(0);
}
void TransformFollow::OnLateUpdate(float) {
	if (targetTrans && followPos) object->SetPosition(targetTrans->Position());
	if (targetTrans && followRotate) object->SetRotation(targetTrans->Rotation());
}
