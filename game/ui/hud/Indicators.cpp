#include "game/ui/hud/Indicators.h"

#include <algorithm>
#include <cmath>

#include "engine/render/Camera.h"
#include "engine/render/MeshShape.h"
#include "game/actors/PlayerBase.h"
#include "game/actors/PlayerContainer.h"
#include "game/actors/rules/RoleTypeSO.h"
#include "game/core/GameManager.h"
#include "game/data/GameData.h"
#include "game/enemies/EnemyBase.h"
#include "game/enemies/EnemyContainer.h"
#include "game/enemies/kinds/Runners.h"
#include "game/flow/loot/Pickups.h"
#include "game/flow/rooms/LevelPart.h"
#include "game/flow/rules/StageControl.h"
#include "game/run/rules/ModeReach.h"
#include "game/ui/hud/HudUI.h"

using namespace GameConstant;

REGISTER_COMPONENT(IndicatorArrowTip)
REGISTER_COMPONENT(FaceCamera)
REGISTER_COMPONENT(FinishDoorIndicator)

static constexpr float MarkerPopTime = 0.5f; // s
static constexpr float MarkerStretch = 1.5f;
static constexpr float MarkerAboveBar = 0.25f; // m, as the camera sees it

void IndicatorArrowTip::OnCreate() {
	GameType type = GameData::CurrentGameType();
	enemy_ = object->GetInParents<EnemyBase>();
	if (!enemy_ || type == GameType::CrazyStage || type == GameType::Potato) return world->Destroy(object);
	object->SetLocalScale({object->LocalScale().x, MarkerStretch, object->LocalScale().z});
}

/// Enemies are pooled: each life may be in another room.
void IndicatorArrowTip::OnEnable() {
	if (!enemy_) return;
	room_ = object->GetInParents<EnemyContainer>();
	isBoss_ = enemy_->IsBoss() || enemy_->IsBossClass();
	isRunner_ = enemy_->object->GetComponent<GoldRunner>();
	isRoleUnlock_ = RoleTypeSO::Instance()->IsRoleUnlock(enemy_->roleType);
	canPossess_ = ModeReach::Possesses() && RoleTypeSO::Instance()->CanPossess(enemy_->roleType);
	isShow_ = isControlled_ = false;
	growing_.Kill();
	meshRenderer->object->SetActive(false);
}

void IndicatorArrowTip::OnUpdate(float dt) {
	if (!enemy_ || GameManager::IsGamePause() || GameData::CurrentGameType() == GameType::Race) return;
	if (!enemy_->IsActive || enemy_->IsControlled || enemy_->IsFriend) return Hide();
	auto* party = PlayerContainer::Instance();
	const PlayerBase* body = party ? party->SlavePlayer.Get() : nullptr;
	if (isBoss_ || IsWanted(body)) Show();
	if (!isShow_) return;
	Float();
	UpdateState(body);
	if (!isBoss_ && (currentShowTime_ += dt) >= showTime) Hide();
}

bool IndicatorArrowTip::IsWanted(bool inBody) { return room_ && room_->IsActive && isRoleUnlock_ && (!inBody || IsTarget()); }

/// The list only ever moves its entries forward, so the search begins where the last one ended.
bool IndicatorArrowTip::IsTarget() {
	auto& targets = room_->targetEnemyList;
	for (size_t i = std::min(targetIndex_ + 1, targets.size()); i-- > 0;) {
		if (targets[i].Get() != enemy_.Get()) continue;
		targetIndex_ = i;
		return true;
	}
	targetIndex_ = targets.size(); // if it joins, then at the end
	return false;
}

bool IndicatorArrowTip::IsInReachOf(const PlayerBase& body) const {
	float apart = SqrDistance(body.object->Position(), enemy_->object->Position());
	return apart - enemy_->radius * enemy_->radius <= body.AttackRange * body.AttackRange;
}

void IndicatorArrowTip::UpdateState(const PlayerBase* body) {
	if (isBoss_) return Wear(bossMat);
	if (std::exchange(isControlled_, body != nullptr) != (body != nullptr)) Hide(); // and pops up anew, in its other colour
	if (body && enemy_->IsStaticProp()) return Hide();
	bool isAtHand = body ? IsInReachOf(*body) : canPossess_;
	Wear(!isAtHand && !isAtEdge_ ? enemyNotInRange : body || !canPossess_ ? enemyMat : attachMat);
}

void IndicatorArrowTip::Wear(const Asset<Material>& look) {
	if (std::exchange(look_, &look) != &look) meshRenderer->material = look;
}

void IndicatorArrowTip::Show() {
	currentShowTime_ = 0;
	if (std::exchange(isShow_, true)) return;
	Float();
	SceneObject* model = meshRenderer->object;
	model->SetActive(true);
	model->SetLocalScale(Vec3(0));
	growing_.Kill();
	growing_ = world->tweens.Scale(model, 1.0f, MarkerPopTime).Ease(Ease::OutBack);
}

/// Above the bar as the player sees it: he looks down from far up, where a place higher in the world is hardly higher in the
/// picture.
void IndicatorArrowTip::Float() {
	if (!enemy_->hudUI) return;
	object->SetPosition(enemy_->hudUI->Top() + world->Get<Cameras>().Now().pose.rotation * Up * MarkerAboveBar);
	bool wasAtEdge = std::exchange(isAtEdge_, IsSought() && StayInPicture());
	if (wasAtEdge && !isAtEdge_) object->SetLocalRotation(NoRotation);
}

bool IndicatorArrowTip::IsSought() const {
	constexpr int Few = 2;
	if (isBoss_ || isRunner_) return true;
	auto isEnemy = [](auto& e) { return e && !e->IsStaticProp(); };
	int found = 0; // each marker asks in each frame: the third enemy is answer enough
	auto isOneTooMany = [&](auto& e) { return isEnemy(e) && ++found > Few; };
	return room_ && isEnemy(enemy_) && std::ranges::none_of(room_->targetEnemyList, isOneTooMany);
}

/// False when the one it marks is in the picture; else it stands at the edge now and points at him.
bool IndicatorArrowTip::StayInPicture() {
	constexpr Vec2 Low{0.04f, 0.07f}, High{0.96f, 0.86f}; // parts of the picture; the bars are above
	Cameras& cameras = world->Get<Cameras>();
	const View& view = cameras.Now();
	Vec2 screen(view.screen);
	auto onScreen = [&](Vec3 place) {
		Vec3 seen = view.ToScreen(place);
		return seen.z > 0 ? Vec2(seen) : Vec2(screen.x - seen.x, -screen.y); // beside the camera, and behind it
	};
	auto keep = [&](Vec2 point) { return glm::clamp(point, screen * Low, screen * High); };
	Vec2 body = onScreen(enemy_->object->Position());
	if (keep(body) == body) return false;
	float depth = view.ToScreen(cameras.subject.value_or(object->Position())).z; // so it is as large as others
	Vec2 kept = keep(onScreen(object->Position())), way = body - kept;
	object->SetPosition(view.ToWorld({kept, depth}));
	object->SetRotation(view.pose.rotation * Euler({0, 0, std::atan2(way.x, -way.y) / DegToRad}));
	return true;
}

void IndicatorArrowTip::Hide() {
	if (!std::exchange(isShow_, false)) return;
	SceneObject* model = meshRenderer->object;
	growing_.Kill();
	growing_ =
	    world->tweens.Scale(model, 0.0f, MarkerPopTime).Ease(Ease::OutBack).OnComplete([model] { model->SetActive(false); });
}

void FaceCamera::OnLateUpdate(float) {
	if (Camera* camera = world->Get<Cameras>().Active()) object->SetRotation(camera->object->Rotation());
	if (followTrans) object->SetPosition(followTrans->Position());
}

void FinishDoorIndicator::OnCreate() {
	if (object->Parent()) playerBase_ = object->Parent()->GetInChildren<PlayerBase>(true);
	if (world->ActiveScene() != SCENE_MAINSTAGE) object->SetActive(false);
}

void FinishDoorIndicator::OnLateUpdate(float) {
	LevelPart* room = StageControl::CurrentLevelPart();
	bool isShown = room && room->IsFinshDoorOpen && playerBase_ && playerBase_->IsControl;
	arrowGo->SetActive(isShown);
	if (!isShown) return;
	object->SetPosition(Flat(playerBase_->object->Position()));
	auto* key = world->Find<LootKey>();
	bool keyLies = key && !PlayerContainer::Instance()->HaveKey;
	object->LookAt(Flat(keyLies ? key->object->Position() : room->FinishDoorTargetPos));
}
