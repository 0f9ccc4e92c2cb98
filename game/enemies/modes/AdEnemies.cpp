/*
 * Puts enemies on stands and, after a watched advert, moves the player into the chosen one's body.
 * Exhibit creates them through callbacks that fill one slot per stand; a request then checks the
 * slot, plays the advert and checks again before handing over. Stand numbers count from 1 in the
 * requests and from 0 in the lists. The variants for rooms and races choose who is offered, and
 * the one for rooms clears the other stands away after a takeover.
 */
#include "game/enemies/modes/AdEnemies.h"

#include <sstream>

#include "game/actors/PlayerContainer.h"
#include "game/actors/QuibPlayer.h"
#include "game/actors/rules/RoleTypeSO.h"
#include "game/core/ResMgr.h"
#include "game/core/util/TavroUtils.h"
#include "game/data/GameData.h"
#include "game/data/tables/StageTables.h"
#include "game/enemies/EnemyBase.h"
#include "game/enemies/EnemyContainer.h"
#include "game/flow/rules/EndlessStageControl.h"
#include "game/flow/rules/StageControl.h"
#include "game/flow/stage/MainStageManager.h"
#include "game/run/rules/ModeReach.h"
#include "game/store/rules/AdManager.h"

using namespace GameConstant;

REGISTER_COMPONENT(AdEnemyStands)
REGISTER_COMPONENT(AdEnemyHolder)
REGISTER_COMPONENT(AdEnemyRace)

void AdEnemyStands::Exhibit(const std::vector<std::string>& paths, bool areSupport) {
	constexpr int Level = 20;
	// One slot per stand, empty until its figure is made, so an early request finds nobody.
	offered_.assign(standPoints.size(), nullptr);
	// With 3 triggers and one path, the triggers at index 1 and 2 are switched off.
	for (size_t i = paths.size(); i < triggers.size(); i++)
		if (triggers[i]) triggers[i]->SetActive(false);
	for (size_t i = 0; i < std::min(paths.size(), standPoints.size()); i++) {
		SceneObject* stand = standPoints[i];
		if (!stand) continue;
		// The callback holds a Ref to this component and its own copy of the path, so it doesn't
		// depend on either still being there when it runs.
		auto put = [self = Ref(this), i, path = paths[i], areSupport](SceneObject* made) {
			auto* enemy = made ? made->GetInChildren<EnemyBase>() : nullptr;
			if (!self) return;
			if (!enemy) return LogError(path + "is null");
			enemy->IsAdEnemy = true;
			enemy->IsSupportEnemy = areSupport;
			enemy->InitSpawnEnemy(Level, false);
			self->offered_[i] = enemy;
		};
		ResMgr::InstantiatePrefab(paths[i], Pose{stand->Position(), stand->Rotation()}, stand, put);
	}
}

EnemyBase* AdEnemyStands::OfferedAt(int no) const {
	EnemyBase* enemy = no >= 1 && no <= int(offered_.size()) ? offered_[size_t(no - 1)].Get() : nullptr;
	// HandOver sets IsActive, so one already taken is no longer on offer.
	return enemy && enemy->object->IsActive() && !enemy->IsActive && !enemy->IsControlled ? enemy : nullptr;
}

void AdEnemyStands::GetAdEnemy(int no) {
	if (!OfferedAt(no)) return;
	// Only the number is kept over the advert; HandOver looks the enemy and the player up anew,
	// for both may have changed by then.
	AdManager::Instance()->ShowIncentivizedAd("AdEnemy", [self = Ref(this), no](bool watched) {
		if (self && watched) self->HandOver(no);
	});
}

void AdEnemyStands::HandOver(int no) {
	EnemyBase* enemy = OfferedAt(no);
	auto* party = PlayerContainer::Instance();
	PlayerBase* player = party ? party->ControlledPlayerBase.Get() : nullptr;
	if (!enemy || !player || !player->IsControl) return;
	enemy->IsActive = true;
	if (enemy->Room()) enemy->Root()->SetParent(enemy->Room()->object); // he outlasts his stand
	if (no <= int(triggers.size()) && triggers[size_t(no - 1)]) triggers[size_t(no - 1)]->SetActive(false);
	GameData::EngineAnalyticsCustom("GetAdEnemy", {{"stage", std::to_string(stageNo_)}, {"enemy", ToText(enemy->roleType)}});
	// Needs the old body, so it is started before TakeBody changes it; the task waits until the
	// controlled body is another.
	Run(StopTimer(player->object));
	party->TakeBody(*enemy);
	AfterTakeOver();
}
/// The time in the body that follows this one stands still until the next room.
Task AdEnemyStands::StopTimer(Ref<SceneObject> body) {
	Ref<PlayerContainer> party = PlayerContainer::Instance();
	while (party && party->ControlledPlayerTrans() == body.Get()) co_await NextFrame();
	if (party && party->ControlledPlayerBase) party->ControlledPlayerBase->isInRest = true;
}

// ---- In rooms

static std::vector<RoleType> RolesOnOffer() {
	const auto* stage = StageControl::Instance()->CurrentStageConfig;
	const auto* tower = EndlessStageControl::Instance()->CurrentStageConfig;
	if (GameData::CurrentGameType() == GameType::MainStageNew && stage) return stage->AdEnemy;
	if (GameData::CurrentGameType() == GameType::EndlessStage && tower) return tower->AdEnemy;
	return {};
}

void AdEnemyHolder::OnStart() {
	stageNo_ = MainStageManager::CurrentStageNo();
	if (GameData::CurrentGameType() == GameType::MainStage && stageNo_ == 1 && object->Parent())
		return TavroUtils::DisableAllChildren(*object->Parent());
	if (!ModeReach::Possesses()) return object->SetActive(false);
	std::vector<std::string> paths;
	for (RoleType role : RolesOnOffer()) paths.push_back(RoleTypeSO::EnemyPath(ToText(role)));
	// When there are more roles than stands, Exhibit drops the surplus, so the shuffle decides who
	// is shown.
	world->random.Shuffle(paths);
	Exhibit(paths, true);
	for (auto& trigger : triggers)
		if (SceneObject* tip = trigger ? trigger->FindDeep("tips_hp") : nullptr) tip->SetActive(false);
}

void AdEnemyHolder::AfterTakeOver() {
	constexpr float Delay = 1, SinkTime = 0.5f, Depth = 3; // s, s, m
	for (auto& trigger : triggers)
		if (trigger) trigger->SetActive(false);
	world->After(this, Delay, [this] {
		// OfferedAt passes over the one under control, so the player's new body is not destroyed
		// with the rest.
		for (int no = 1; no <= int(standPoints.size()); no++)
			if (EnemyBase* left = OfferedAt(no)) left->DestroyOnly();
		for (auto& stand : standPoints)
			if (stand) stand->SetActive(false);
		world->tweens.Move(object, Flat(object->Position()) - Up * Depth, SinkTime);
	});
}

// ---- In races

void AdEnemyRace::Offer(const RaceStageTemplate& stage, int stageNo) {
	stageNo_ = stageNo;
	std::vector<std::string> paths;
	std::istringstream names(stage.adCharacter);
	// Empty names are skipped: "a,,b" yields two paths.
	for (std::string name; std::getline(names, name, ',');)
		if (!name.empty()) paths.push_back(RoleTypeSO::RaceCarPath(name));
	// Cut down to one, so Exhibit uses the first stand and switches the other triggers off.
	if (!paths.empty()) paths = {world->random.Pick(paths)};
	Exhibit(paths, false);
}
