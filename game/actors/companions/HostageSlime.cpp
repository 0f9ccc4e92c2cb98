/*
 * Takes a slime from waiting in a room to fighting as a partner. Init enters it in its room and
 * picks a level; on rescue, Follow moves it from the room to the party, and TriggerFollow records
 * it as saved before deciding about its weapon. The run keeps the weapon's real level, while
 * `WeaponLevel` is the one shown, which may differ; StatUpdate brings them together again after
 * each change of stats. A cage locks its slimes against touch until it is triggered.
 */
#include "game/actors/companions/HostageSlime.h"

#include <algorithm>

#include "engine/anim/Animator.h"
#include "engine/nav/Navigation.h"
#include "engine/render/MeshShape.h"
#include "game/actors/PlayerBase.h"
#include "game/actors/PlayerContainer.h"
#include "game/core/EventManager.h"
#include "game/core/GameManager.h"
#include "game/data/GameData.h"
#include "game/data/WeaponData.h"
#include "game/effects/PlaceEffect.h"
#include "game/enemies/EnemyBase.h"
#include "game/enemies/EnemyContainer.h"
#include "game/farm/rules/SkinDataConfigSO.h"
#include "game/flow/rooms/ModeCalls.h"
#include "game/flow/rooms/RoomFinish.h"
#include "game/flow/rules/DifficultDataControl.h"
#include "game/run/rules/CrazyStageSO.h"
#include "game/run/rules/PlayerGameState.h"

using namespace GameConstant;

REGISTER_COMPONENT(HostageSlime)
REGISTER_COMPONENT(HostageInCage)

static constexpr float ModelScale = 0.5f;
static constexpr int NoChoiceFrom = 3; // the difficulty "ChooseReduce" from which no weapon is offered

// ---- Being rescued

void HostageSlime::Init() {
	if (std::exchange(isInit_, true)) return;
	room_ = object->GetInParents<EnemyContainer>();
	// One that follows already isn't waiting, so the room doesn't hear of it.
	if (room_ && !IsFollow) room_->AddHostageSlime(this);
	EventManager::StartListening(EVENT_PLAYER_STAT_UPDATE, this, &HostageSlime::StatUpdate);
	// A model means that somebody has chosen the level before, as LoadFollowHostage or a cage
	// does; no chance then.
	if (model_) return;
	GameData& data = *GameData::Instance();
	// Two below the best merged level: a top level of 7 gives 5 as the upper bound, while 3 gives
	// 1 and needs no draw.
	int above = data.IsGameProcessFinish(Process_FinishLearnMerge) ? data.GetMergeTopLevel() - 2 : 1;
	SetSlimeLevel(above > 1 ? world->random.Int(1, above) : 1);
}

void HostageSlime::SetSlimeLevel(int level) {
	if (level == 0) LogWarning("Slime Level 为0");
	// Level 0 is warned about and then becomes 1.
	SlimeLevel = std::clamp(level, 1, SkinDataConfigSO::LastBredSkin);
	world->Destroy(model_);
	model_ = world->Instantiate(ModelPath(SlimeLevel), {object});
	if (!model_) return;
	model_->SetLocalScale(Vec3(ModelScale));
	Colour(*model_);
	animator = model_->GetComponent<Animator>();
	if (animator) animator->SetSpeed(world->random.Range(0.85f, 1.15f)); // no two breathe alike
}

void HostageSlime::Colour(SceneObject& model) {
	if (SceneObject* body = model.FindDeep("Body")) body->GetComponent<MeshShape>()->material = "materials/Partner";
}

void HostageSlime::Follow() {
	HostageBase::Follow();
	if (auto* party = PlayerContainer::Instance()) party->AddFollower(this);
	if (room_) room_->RemoveHostageSlime(this);
}

void HostageSlime::TriggerFollow() {
	// A touch may come before OnStart. Follow has run by now, so a late Init doesn't enter the
	// slime in the room it is leaving.
	Init();
	auto* party = PlayerContainer::Instance();
	if (!party || world->ActiveScene() == SCENE_MAINBASE) return;
	party->AddSavedHostageSlime(SlimeLevel); // it comes home, whatever is chosen for it, and if nothing is
	if (TheRun().IsHostageSlimeSlotFull()) {
		// Takes back what Follow did a moment ago; the slime stays recorded as saved.
		party->RemoveFollower(this);
		return ModeCalls::PartyIsFull(*this);
	}
	if (TheRun().HaveEffect(ItemEffectType::EffectNoWeapon) ||
	    DifficultDataControl::GetDifficultValue(DifficultType::ChooseReduce) >= NoChoiceFrom)
		TheRun().AddWeapon(this, nullptr, 1, SlimeLevel);
	else
		ModeCalls::OfferWeapon(*this);
}

void HostageSlime::PartnerShield() {
	CrazyStageSO::Instance()->RemoveCardByType(lootObject);
	// It leaves the run before the condition is raised, so whoever reacts to that finds the party
	// without it.
	TheRun().RemoveHostageSlime(this);
	TheRun().TriggerCondition(ConditionType::OnPartnerChange, 0);
	PlaceEffect("Effect/Prefabs/SlimeDeadBlood", object->Position());
	world->Destroy(object);
}

// ---- Its weapon

void HostageSlime::GetSmallWeapon(LootObject kind, int realLevel) {
	// A failed change raises nothing, as the partners are as good as before in the run's eyes only
	// when a weapon was really taken up.
	if (TakeUpWeapon(kind, realLevel)) TheRun().TriggerCondition(ConditionType::OnPartnerChange, 0);
}

bool HostageSlime::TakeUpWeapon(LootObject kind, int realLevel) {
	PlayerGameState& run = TheRun();
	// The clamp gives a slime for which the run has no level yet a weapon of level 1.
	int level = std::clamp(realLevel == -1 ? run.GetWeaponLevel(this) : realLevel, 1, WeaponDataSO::MaxLevel);
	SceneObject* hand = model_ ? model_->FindDeep("Bone003") : nullptr;
	// A model without that bone still gets its weapon, at the slime's own origin and without the
	// grip's turn.
	if (!Equip(kind, run.GetShownLevel(level), object->Position(), hand ? *hand : *object, hand ? Grip() : NoRotation))
		return false;
	weapon_->IsHostageSlimeWeapon = true;
	// The real level goes to the run, though the weapon was made with the shown one. Storing the
	// shown level would count its bonus again next time.
	run.UpdateWeapon(this, level);
	return true;
}

void HostageSlime::LevelUpSmallWeapon(int addLevel) {
	int level = TheRun().GetWeaponLevel(this);
	if (!weapon_ || !level || WeaponLevel >= WeaponDataSO::MaxLevel) return;
	level = std::min(level + addLevel, WeaponDataSO::MaxLevel);
	// With `addLevel` 0 this is a mere refresh: if the run now shows level 3 for a real 2 and the
	// weapon is still at 2, it is replaced. Without the comparison, each change of stats would
	// build a new weapon and raise OnPartnerChange.
	if (TheRun().GetShownLevel(level) != WeaponLevel) GetSmallWeapon(lootObject, level);
}

void HostageSlime::DropWeapon() {
	if (!weapon_) return;
	TheRun().RemoveWeapon(this);
	world->Destroy(Disarm());
}

void HostageSlime::StatUpdate() {
	if (TheRun().HaveEffect(ItemEffectType::EffectNoWeapon)) DropWeapon();
	// After a drop this does nothing, since there is no weapon left to raise.
	if (IsFollow) LevelUpSmallWeapon(0);
}

void HostageSlime::OnUpdate(float dt) {
	if (!weapon_ || !GameManager::IsRunning()) return;
	target_.Update(*weapon_, [this](EnemyContainer& room) -> EnemyBase* {
		if (isSelfAttack) return room.GetNearestTarget(object->Position(), weapon_->searchRange, {}, false, true);
		auto* party = PlayerContainer::Instance();
		// Null while the player controls no body, which leaves the slime without a target.
		return party && party->ControlledPlayerBase ? party->ControlledPlayerBase->mTargetEnemy.Get() : nullptr;
	});
	target_.Turn(*object, aimRotateSpeed * dt);
	if (target_.IsWithin(*object, weapon_->attackRange) && MayCompanionsAttack()) weapon_->Attack();
}

// ---- The cage

void HostageInCage::OnStart() {
	// A cage opened before its start must not lock its slimes again.
	if (isTriggered_) return;
	for (auto* slime : slimeRootGo->GetAllInChildren<HostageSlime>(true)) {
		slime->Lock();
		if (slimeLevel > 0) slime->SetSlimeLevel(slimeLevel);
	}
}
void HostageInCage::Triggered() {
	if (!std::exchange(isTriggered_, true)) Run(Open());
}
Task HostageInCage::Open() {
	co_await NextFrame();
	co_await NextFrame();
	explosionGo->SetActive(true);
	cageUpGo->SetActive(false);
	// From here on a touch rescues them; until then OnTriggerStay turns it down.
	for (auto* slime : slimeRootGo->GetAllInChildren<HostageSlime>(true)) slime->Unlock();
	if (auto* finish = RoomFinish::Around(*object)) finish->OpenDoor();
}
