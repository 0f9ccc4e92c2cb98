/*
 * Runs the wing that the player has chosen, from its making to its shots. LoadWing finds or makes
 * the scene's keeper, destroys the wing it held and puts a new one in its place. InitWing then
 * readies the weapon and the item that the wing brings into the run. After that the physics step
 * moves the wing, and OnUpdate scales it, turns it and lets it attack. A model wing takes the same
 * way through MakeChosenWing, but stays a mere display.
 */
#include "game/skills/WingControl.h"

#include "game/actors/PlayerBase.h"
#include "game/actors/PlayerContainer.h"
#include "game/core/EventManager.h"
#include "game/core/GameManager.h"
#include "game/core/ResMgr.h"
#include "game/core/SceneInstance.h"
#include "game/data/GameData.h"
#include "game/enemies/EnemyBase.h"
#include "game/enemies/EnemyContainer.h"
#include "game/farm/rules/SkinDataConfigSO.h"
#include "game/run/rules/PlayerGameState.h"

using namespace GameConstant;

REGISTER_COMPONENT(Wing)
REGISTER_COMPONENT(WingControl)

static constexpr float ItemDelay = 1; // s, by which a run that is being resumed stands
static constexpr float HidingTime = 0.3f; // s
static constexpr float HiddenSize = 0.001f; // not 0: its weapon would lose its place

// ---- The wing

void Wing::InitWing(int wingSkinId) {
	if (isShowOnly_) return;
	if (!smallWeaponBase) smallWeaponBase = object->GetInChildren<SmallWeaponBase>();
	if (smallWeaponBase) {
		smallWeaponBase->IsWingWeapon = true;
		smallWeaponBase->MasterDmgRatio = damageRatio;
	}
	std::string path = WingItemDataSO::PathOf(wingSkinId, SkinGameData::Instance().GetSkinLevel(SkinType::Wing, wingSkinId));
	const auto* item = ResMgr::Load<WingItemDataSO>(path);
	if (!item) return LogError(path + " not found");
	// In the main base nothing is noted, and the timer below then finds nothing to add.
	if (world->ActiveScene() != SCENE_MAINBASE) itemToBring_ = item;
	world->After(this, ItemDelay, [this] { BringItem(); });
}

void Wing::BringItem() {
	// The exchange empties the note, so the item comes once even if BringItem is called before the
	// timer does so.
	if (itemToBring_) TheRun().AddItem(std::exchange(itemToBring_, nullptr));
}

void Wing::OnPhysicsStep(float dt) {
	if (!isShowOnly_) glider_.Follow(*object, dt);
}

void Wing::HideWithPlayer(float dt) {
	auto* party = PlayerContainer::Instance();
	bool hides = party && party->ControlledPlayerBase && party->ControlledPlayerBase->IsScaleHide;
	// Shrinks or grows at a steady rate: at full size, a step of 0.06 s while hiding gives 1 -
	// 0.06 / 0.3 = 0.8. Turning back halfway goes on from the size reached.
	float size = std::clamp(size_ + (hides ? -dt : dt) / HidingTime, HiddenSize, 1.0f);
	if (std::exchange(size_, size) != size) object->SetLocalScale(Vec3(size));
}

void Wing::OnUpdate(float dt) {
	if (isShowOnly_) return;
	// Stands before the check for a running game, so that the size still changes while the game
	// doesn't run.
	HideWithPlayer(dt);
	if (!GameManager::IsRunning()) return;
	if (!smallWeaponBase) return glider_.Turn(*object, nullptr, Glider::TurnSpeed * dt);
	target_.Update(*smallWeaponBase, [this](EnemyContainer& room) {
		return room.GetNearestTarget(object->Position(), smallWeaponBase->searchRange, {}, false, true);
	});
	glider_.Turn(*object, smallWeaponBase->enemyTrans, Glider::TurnSpeed * dt);
	if (target_.IsWithin(*object, smallWeaponBase->attackRange) && MayCompanionsAttack()) smallWeaponBase->Attack();
}

// ---- Its keeper

static SceneObject* MakeChosenWing(const Placement& where, bool showOnly) {
	if (!WingControl::HasLoft()) return nullptr;
	int wingNo = GameData::Instance()->GetWingSkinNo();
	SceneObject* made = World::Current()->Instantiate(WingControl::PathOf(wingNo), where);
	if (auto* wing = made ? made->GetComponent<Wing>() : nullptr) {
		// Must come before InitWing, which would otherwise ready the weapon and plan the item for
		// a mere display.
		if (showOnly) wing->SetShowOnly();
		wing->InitWing(wingNo);
	}
	return made;
}

bool WingControl::HasLoft() { return BuilderDataControl::IsUnlock(BuilderItemType::MergeWing); }

bool WingControl::IsWingScene() {
	for (const char* scene :
	    {SCENE_MAINSTAGE, SCENE_SURVIVESTAGE, SCENE_MAINBASE, SCENE_MAINSTAGE_NEWSCENE, SCENE_ENDLESS, SCENE_POTATO})
		if (World::Current()->ActiveScene() == scene) return true;
	return false;
}

void WingControl::OnCreate() {
	if (world->ActiveScene() == SCENE_MAINBASE) EventManager::StartListening(EVENT_WING_SKIN_CHANGE, this, [] { LoadWing(); });
}

void WingControl::LoadWing() {
	auto* party = PlayerContainer::Instance();
	if (!IsWingScene() || !party) return;
	auto* keeper = SceneInstance<WingControl>();
	if (!keeper) keeper = party->world->Create("WingControl")->AddComponent<WingControl>();
	party->world->Destroy(keeper->wing_);
	// Without the loft this is null, and the scene is left without a wing.
	keeper->wing_ = MakeChosenWing({keeper->object, Pose{party->GetSkillFollowPos()}}, false);
}

void WingControl::LoadModelWing(SceneObject* parent) { MakeChosenWing({parent}, true); }
