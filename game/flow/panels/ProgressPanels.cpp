/*
 * Keeps three displays of a run up to date: the endless bar with its boss marks, the name of a
 * zone, and the count of revives. The bar is redrawn when a room is set up, started or cleared,
 * each time from the counters of EndlessStageControl and EndlessManager, so it holds no progress
 * of its own. The revive count follows events.
 */
#include "game/flow/panels/ProgressPanels.h"

#include "engine/ui/Canvas.h"
#include "engine/ui/Graphic.h"
#include "game/core/EventManager.h"
#include "game/core/util/Numbers.h"
#include "game/core/util/TavroUtils.h"
#include "game/data/GameData.h"
#include "game/flow/endless/EndlessManager.h"
#include "game/run/rules/PlayerGameState.h"
#include "game/skills/rules/GeneDataControl.h"
#include "game/ui/widgets/UiHelpers.h"

using namespace GameConstant;

REGISTER_COMPONENT(EndlessProgressPanel)
REGISTER_COMPONENT(EndlessNextStagePanel)
REGISTER_COMPONENT(RebornPanel)

static constexpr float BarInFight = 0.3f / 0.35f; // of its size between fights

void EndlessProgressPanel::PreSetProgress() { SetProgress(EndlessStageControl::Instance()->IsCurrentLevelPartFinish()); }

void EndlessProgressPanel::OnLevelStart() {
	world->tweens.Kill(object);
	// Once any earlier scaling is killed, the bar waits a second and shrinks to 0.3 / 0.35, about
	// 0.86 of its full size.
	world->tweens.Scale(object, BarInFight, 0.5f).Delay(1).Ease(Ease::InBack).Real();
	PreSetProgress();
}

void EndlessProgressPanel::OnLevelClear() {
	world->tweens.Kill(object);
	world->tweens.Scale(object, 1.0f, 0.5f).Ease(Ease::OutBack).Real();
	SetProgress(true);
}

void EndlessProgressPanel::SetProgress(bool isClear) {
	const EndlessStageControl& tower = *EndlessStageControl::Instance();
	const EndlessManager& run = *EndlessManager::Instance();
	world->tweens.Kill(fillImage.Get());
	// 6 parts of 20 fill 0.3; the floor of 1 avoids dividing by a total of zero.
	fillImage->FillTo(float(tower.TotalShowPartCountNoSpecial) / float(std::max(1, run.TotalPartCount)), 0.3f);
	Ui::SetText(roomText, FillText("{0}-{1}", {tower.CurrentZone, tower.TheZoneNormalPartNo}));
	int zone = 1;
	for (SceneObject* mark : bossGoList) {
		bool isHere = zone == tower.CurrentZone && run.CurrentPartType == EndlessPartType::Boss;
		// In a boss room of zone 2, mark 1 reads finish, mark 2 progress and mark 3 notstart; once
		// cleared, mark 2 reads finish. The increment comes after isHere is worked out, so both
		// tests see the same zone.
		std::string_view state = zone++ < tower.CurrentZone || (isHere && isClear) ? "finish" : isHere ? "progress" : "notstart";
		for (SceneObject* look : mark->Children()) look->SetActive(look->Name() == state);
		if (mark != bossGoList.back().Get() || state != "progress") continue;
		world->tweens.Kill(mark, true);
		world->tweens.PunchScale(mark, Vec3(0.3f), 0.7f, 1, 0); // the run's last fight
	}
}

void EndlessNextStagePanel::ShowNextStage() {
	Ui::Spawn<EndlessNextStagePanel>("UI/Prefabs/NextStage", Ui::CanvasTop(), &EndlessNextStagePanel::InitData);
}

void EndlessNextStagePanel::InitData() {
	const EndlessStageControl& tower = *EndlessStageControl::Instance();
	auto* zone = tower.CurrentStageConfig ? tower.CurrentStageConfig->PartOfZone(tower.CurrentZone) : nullptr;
	if (!zone) return DestroySelf();
	chapterNumberText->SetText(FillText(TavroUtils::GetString("@stageName"), {tower.CurrentZone}));
	chapterNameText->SetText(TavroUtils::GetString(zone->chapterNameKey));
	Ui::SetIcon(iconImg, zone->GetIconPath(), "UI/Icons/Map");
}

void RebornPanel::OnCreate() {
	EventManager::StartListening(EVENT_LEVELPART_ACTIVE, this, &RebornPanel::RefreshState); // a resumed run has used some
	EventManager::StartListening(EVENT_PLAYER_REBORN, this, [this] {
		RefreshState();
		TheRun().IsStatDirty = true; // an insurance asks whether any are left
	});
}

void RebornPanel::RefreshState() {
	int left = TheRun().GetLeftRebornCount();
	// In Potato mode the total is just 1 or 0, so the panel vanishes with the last revive;
	// elsewhere it's the gene's value, and the panel stays with 0 left.
	int total = GameData::CurrentGameType() == GameType::Potato ? left > 0 : int(GeneDataControl::GetGeneValue(GeneType::Reborn));
	TavroUtils::AddMissingComponent<Group>(*object)->alpha = total > 0;
	leftCountText->SetText(std::to_string(left));
	totalCountText->SetText(std::to_string(total));
}
