/*
 * Runs the places of the home base: buildings that rise when they are unlocked, popups beside
 * them, signs that tell whether something can be done there, and the player's arrival. A
 * building's unlock event starts a show: its camera takes over, CheckStatus lets it grow, and the
 * view goes back. Shows can overlap, so they share the camera blend and the builder panel through
 * RunningShows. The signs work out their state anew on resource or unlock events.
 */
#include "game/homebase/Buildings.h"

#include "engine/anim/Animator.h"
#include "engine/render/Camera.h"
#include "engine/ui/Graphic.h"
#include "game/actors/PlayerContainer.h"
#include "game/actors/QuibPlayer.h"
#include "game/actors/rules/RoleTypeSO.h"
#include "game/core/EventManager.h"
#include "game/core/bridge/GameReportManager.h"
#include "game/data/CanPay.h"
#include "game/data/GameConfig.h"
#include "game/data/TokenConfig.h"
#include "game/data/tables/StringTemplate.h"
#include "game/enemies/PatrolPath.h"
#include "game/farm/MergeControl.h"
#include "game/farm/rules/MergeGameData.h"
#include "game/homebase/BuilderPanel.h"
#include "game/homebase/Guides.h"
#include "game/homebase/TriggerUI.h"
#include "game/input/JoystickControl.h"
#include "game/skills/release/ReleaseSkillControl.h"
#include "game/ui/widgets/UiHelpers.h"

using namespace GameConstant;

REGISTER_COMPONENT(MainBaseBuilding)
REGISTER_COMPONENT(MainBaseBuildingOther)
REGISTER_COMPONENT(TalentTrigger)
REGISTER_COMPONENT(BuilderTrigger)
REGISTER_COMPONENT(MergeModeTrigger)
REGISTER_COMPONENT(ShopChecker)
REGISTER_COMPONENT(HomePoint)

static constexpr int ShowCameraPriority = 999;
// The lead-in is slightly longer than the blend, so the camera has arrived before the building
// starts to grow.
static constexpr float ShowBlend = 0.3f, ShowLeadIn = 0.35f, ShowLength = 2, BuildingGrowTime = 0.5f; // s

namespace {
/// The shows that run now: the first takes camera blend and panel, the last gives them back.
struct RunningShows {
	int count = 0;
	float usualBlend = 0; // s
};
} // namespace

static void SetPopupShown(Animator* popup, bool shown) {
	if (popup) popup->SetBool("Show", shown);
}

// ---- MainBaseBuilding

void MainBaseBuilding::OnCreate() {
	Ui::SetText(buildingName, [this] { return Name(); });
	OpenCrazyStage();
	CheckStatus(false);
	EventManager::StartListening(EVENT_UNLOCK_GAMETYPE, this, [this](GameConstant::GameType mode) {
		// A running show calls CheckStatus(true) itself; reacting here as well would make the
		// building grow twice.
		if (mode == GameType && !isInShow_) CheckStatus(true);
	});
	EventManager::StartListening(EVENT_BUILDING_UNLOCK, this, [this](::BuilderItemType item) {
		if (item != BuilderItemType) return;
		UnlockCameraAni();
		OpenCrazyStage();
	});
	if (!triggerCamera) return;
	// The low priority is set before the camera is switched on, so that it doesn't take the view.
	triggerCamera->priority = -ShowCameraPriority;
	triggerCamera->object->SetActive(true);
}

std::string MainBaseBuilding::Name() const {
	return textKey.empty() ? BuilderDataControl::GetItemByKey(BuilderItemType).GetItemName() : StringTemplate::TextOf(textKey);
}

// The city's clock and buttons ask for the mode, not for the building.
void MainBaseBuilding::OpenCrazyStage() {
	if (BuilderItemType != ::BuilderItemType::BuildingCrazyStage || !BuilderDataControl::IsUnlock(BuilderItemType)) return;
	// Asks first whether the mode is open, so the calls from creation and from the unlock event
	// don't open it again.
	if (!GameData::Instance()->IsGameTypeUnlock(GameType::CrazyStage))
		BuilderGameData::Instance().UnlockBuilding(BuilderItemType);
}

void MainBaseBuilding::CheckStatus(bool withAni) {
	bool stands = BuilderDataControl::IsUnlock(BuilderItemType);
	gameStatus_ = stands ? GameData::GameStatus::Unlocked : GameData::GameStatus::Hide;
	needShowTip_ = false;
	Ui::Show(hideGo, !stands);
	unlockGo->SetActive(stands);
	if (!stands) return;

	GameData& data = *GameData::Instance();
	// Before :: only types and namespaces are looked up, so the first GameType is this building's
	// member and the second is the enum.
	bool isFarm = GameType == GameType::Merge, knowsFarm = data.IsGameProcessFinish(Process_FinishLearnMerge);
	// With animation, any new building gets the tip except a farm that the player already knows.
	// Without it, only the farm does, and only between the end of the first stage and the end of
	// its lesson.
	needShowTip_ = withAni ? !(isFarm && knowsFarm) : isFarm && !knowsFarm && data.IsGameProcessFinish(Process_FinishFirstStage);
	if (!withAni) return;
	// An earlier growth that still runs would fight the new one over the scale.
	world->tweens.Kill(unlockGo);
	unlockGo->SetLocalScale({1, 0.01f, 0.01f}); // its colliders need a size
	world->tweens.Scale(unlockGo, 1, BuildingGrowTime).Ease(Ease::OutBack);
	// The firework starts on the ground, at height 0, below the arrow's point or, without one,
	// below the building.
	Vec3 at = (tipArrowPoint ? tipArrowPoint.Get() : object)->Position();
	ResMgr::InstantiatePrefab("Effect/Prefabs/Firework", Pose{{at.x, 0, at.z}}, object);
}

void MainBaseBuilding::UnlockCameraAni() {
	// One show at a time for each building; a repeated event during it is dropped.
	if (!isInShow_ && object->IsActive()) Run(Show());
}

Task MainBaseBuilding::Show() {
	isInShow_ = true;
	auto& shows = world->Get<RunningShows>();
	// Only the first show stores the blend. A second one would find ShowBlend there and store that
	// as the usual value.
	if (shows.count++ == 0) {
		shows.usualBlend = std::exchange(world->Get<Cameras>().blend, ShowBlend);
		if (auto* panel = SceneInstance<BuilderPanel>()) panel->StepAside(true);
	}
	if (triggerCamera) triggerCamera->priority = ShowCameraPriority;
	co_await Seconds(ShowLeadIn);
	CheckStatus(true);
	co_await Seconds(ShowLength);
	if (triggerCamera) triggerCamera->priority = -ShowCameraPriority;
	// Lowering the priority starts the way back; the shared blend may be restored only when that
	// is over. The whole show takes 0.35 + 2 + 0.3 = 2.65 s.
	co_await Seconds(ShowBlend);
	EndShow();
}

void MainBaseBuilding::EndShow() {
	// Does nothing unless this building is in a show, so the count falls once for each one that
	// began.
	if (!std::exchange(isInShow_, false)) return;
	if (triggerCamera) triggerCamera->priority = -ShowCameraPriority;
	auto& shows = world->Get<RunningShows>();
	// With two shows running, the first to end leaves a count of 1 and returns here; the second
	// restores blend and panel.
	if (--shows.count > 0) return;
	world->Get<Cameras>().blend = shows.usualBlend;
	if (auto* panel = SceneInstance<BuilderPanel>()) panel->StepAside(false);
}

void MainBaseBuilding::HideTip() {
	if (!needShowTip_) return;
	// This works the tip out again instead of just clearing it, so an unlearnt farm can keep
	// needing one. The arrow is hidden in either case.
	CheckStatus(false);
	if (auto* arrow = SceneInstance<MainBaseArrowTip>()) arrow->HideTip();
}

void MainBaseBuilding::Introduce(Component& popup) const {
	auto* card = popup.GetComponent<PlaceCard>();
	if (!card) return;
	const auto& item = BuilderDataControl::GetItemByKey(BuilderItemType);
	// A building without its own textKey takes name and description from its builder item; with
	// one, the description's key is the same with "Desc" added.
	card->Tell(icon.empty() ? AssetPath(item.GetIconPath()) : icon, Name(),
	    textKey.empty() ? item.GetItemDesc() : StringTemplate::TextOf(textKey + "Desc"));
}

void MainBaseBuilding::UnlockTrigger() {
	auto* popup = SceneInstance<TriggerUI>();
	if (!popup) return;
	Introduce(*popup);
	popup->Show(GameType, gameStatus_, 0);
}
void MainBaseBuilding::UnlockTriggerOff() {
	if (auto* popup = SceneInstance<TriggerUI>()) popup->Hide();
}

void MainBaseBuildingOther::UnlockTrigger() {
	if (animator) Introduce(*animator);
	SetPopupShown(animator, true);
}
void MainBaseBuildingOther::UnlockTriggerOff() { SetPopupShown(animator, false); }

void TalentTrigger::Trigger() { SetPopupShown(animator, true); }
void TalentTrigger::TriggerOff() { SetPopupShown(animator, false); }

// ---- Signs

void BuilderTrigger::OnCreate() {
	EventManager::StartListening(EVENT_BUILDING_UNLOCK, this, [this](BuilderItemType) { CheckTipShow(); });
}

void BuilderTrigger::CheckTipShow() {
	using enum BuilderItemType;
	using Big = BuilderDataControl::BigType;
	static constexpr std::pair<BuilderItemType, Big> Tabs[] = {{TabMerge, Big::Merge}, {TabBlackHole, Big::BlackHole},
	    {TabCrazyStage, Big::CrazyStage}, {TabBattle, Big::Battle}, {TabOther, Big::Other}};
	// The same rule as for a tab's badge: something new counts only if its tab is unlocked. A new
	// tab must be added to the pairs above to light the sign.
	tipGo->SetActive(std::ranges::any_of(Tabs,
	    [](auto& tab) { return BuilderDataControl::IsUnlock(tab.first) && BuilderDataControl::IsNewByBigType(tab.second); }));
}

void MergeModeTrigger::Triggered() {
	if (auto* party = PlayerContainer::Instance()) party->SendFollowerToMerge(movePath.Get());
}

bool MergeModeTrigger::CheckCanDoSomething() {
	GameData& data = *GameData::Instance();
	auto* party = PlayerContainer::Instance();
	// One reason is enough: followers, slimes in the pocket, diamonds for another slime, or a pair
	// on the farm. The saved farm is loaded last, only if the others fail.
	return (party && party->GetFollowerNumber() > 0) || !data.GetMergeInPocketData().slimeLevelList.empty() ||
	    CanPay(ResType::Diamond, GameConfig::Instance()->mergeAddSlimePrice) ||
	    MergeGameData::LoadData(MergeControl::MergeGameDataKey).CanPair();
}

void MergeModeTrigger::OnStart() {
	// Stopping the tasks drops a check that still waits for the frame's end, so many updates in
	// one frame leave a single check.
	EventManager::StartListening(EVENT_RESOURCE_UPDATE, this, [this] { StopAllTasks(), Run(ShowSign()); }); // once a frame
	Run(ShowSign());
}
Task MergeModeTrigger::ShowSign() {
	co_await EndOfFrame(); // the party has its followers by then
	bool waits = CheckCanDoSomething();
	Ui::Show(playGo, waits);
	Ui::Show(waitGo, !waits);
}

bool ShopChecker::CheckCanBuy() {
	RoleTypeSO& roles = *RoleTypeSO::Instance();
	// Only roles that are still locked count; cards enough for an owned role don't light the sign.
	return std::ranges::any_of(roles.GetAllSpecialRoleInfos(),
	    [&](auto& role) { return !roles.IsRoleUnlock(role.roleType) && CanPay(ResType::Card, role.needCard); });
}

void ShopChecker::OnStart() {
	EventManager::StartListening(EVENT_RESOURCE_UPDATE, this, &ShopChecker::ShowSign);
	ShowSign();
}
void ShopChecker::ShowSign() {
	bool canBuy = CheckCanBuy();
	Ui::Show(enableGo, canBuy);
	Ui::Show(disableGo, !canBuy);
}

// ---- HomePoint

Task HomePoint::Arrive() {
	GameData::Instance()->FinishGameProcess(Process_FinishMainBase);
	GameReportManager::Instance()->SetGameName("mainbase");
	GameData::SetCurrentGameType(GameType::None);
	ReleaseSkillControl::Reset();
	Ref<PlayerContainer> party = PlayerContainer::Instance();
	Ref<JoystickControl> stick = JoystickControl::Instance();
	// Without a party or its master, the arrival ends here, and the reward checks at the end are
	// skipped too.
	if (!party || !party->MasterPlayer) co_return;
	party->MasterPlayer->HideScale(false);

	co_await Seconds(0.1f);
	party->MasterPlayer->ShowScale(true);
	if (stick) stick->EnableDrag();
	co_await Seconds(0.2f);
	// The followers walk off only if the merge building stands; otherwise they stay with the
	// player.
	if (BuilderDataControl::IsUnlock(BuilderItemType::BuildingMerge)) party->SendFollowerToMerge(movePathList);
	co_await Seconds(0.3f);
	if (stick) stick->EnableDrag();
	// The rewards come last, 0.6 s after the arrival, when the followers have already been sent
	// off.
	TokenGameData::CheckShowMainStageReward();
	TokenGameData::CheckShowPotatoStageReward();
}
