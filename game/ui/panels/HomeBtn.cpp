/*
 * Lets the player leave a side mode or chapter stage by way of a confirming dialog. A click on
 * HomeBtn leads to AskToGiveUp, which shows the text from CostOfGivingUp and passes GiveUp as the
 * action for a yes. PanelBase::IsDecided is checked before the dialog and again inside GiveUp, so
 * a play that ends meanwhile is not given up. The current game type picks the wording, the report
 * and how the mode is ended.
 */
#include "game/ui/panels/HomeBtn.h"

#include "engine/ui/Widgets.h"
#include "game/actors/rules/PlayerPropManager.h"
#include "game/core/GameManager.h"
#include "game/core/SceneInstance.h"
#include "game/core/util/TavroUtils.h"
#include "game/data/GameData.h"
#include "game/flow/rooms/RoomFixtures.h"
#include "game/flow/stage/MainStageManager.h"
#include "game/modes/city/CrazyResultPanels.h"
#include "game/modes/city/CrazyStageManager.h"
#include "game/modes/survive/SurviveStageManager.h"
#include "game/ui/widgets/DialogPanel.h"
#include "game/ui/widgets/PanelBase.h"

using namespace GameConstant;

/// Where the player gave up, and how strong he was.
static void ReportStage(const char* event, std::vector<std::pair<const char*, int>> numbers) {
	// Both levels are appended to the caller's numbers, so each report made through here carries
	// them after the stage's own.
	numbers.emplace_back("atkLevel", PlayerPropManager::Instance()->GetCurrentPropLevel(PropType::DamageBonus));
	numbers.emplace_back("hpLevel", PlayerPropManager::Instance()->GetCurrentPropLevel(PropType::Hp));
	std::vector<std::pair<std::string, std::string>> parameters{{"GameType", ToText(GameData::CurrentGameType())}};
	for (auto [name, number] : numbers) parameters.emplace_back(name, std::to_string(number));
	GameData::EngineAnalyticsCustom(event, std::move(parameters));
}

static void GiveUp() {
	// The play may have been decided while the dialog stood open; then nothing is reported or
	// failed, and the player just goes home.
	if (PanelBase::IsDecided()) return GoToMainBase();
	switch (GameData::CurrentGameType()) {
		case GameType::MainStage:
			// Parts are counted from 1 in the report: index 0 goes out as partNo 1.
			ReportStage("mainStageGiveup",
			    {{"stageNo", MainStageManager::CurrentStageNo()}, {"partNo", MainStageManager::CurrentBattlePartIndex() + 1}});
			break;
		case GameType::SurviveStage:
			SurviveStageManager::Instance()->EndSurvive();
			ReportStage("surviveGiveup", {{"stageNo", SurviveStageManager::Instance()->CurrentStageNo}});
			break;
		case GameType::CrazyStage: CrazyStageManager::Instance()->StageFail(true); break;
		default: GameData::EngineAnalyticsCustom("otherGiveup", {{"GameType", ToText(GameData::CurrentGameType())}});
	}
	GoToMainBase();
}

std::string CostOfGivingUp() {
	if (GameData::CurrentGameType() == GameType::MainStage) return StringTemplate::TextOf("DialogDesc:HomeChapter");
	using Kind = CrazyStageManager::Kind;
	bool isCity = GameData::CurrentGameType() == GameType::CrazyStage;
	// Outside CrazyStage the kind is set to Simulate without touching that manager's instance,
	// which leads to the general text. Only CityDefense and OutsideDefense have texts of their
	// own.
	Kind battle = isCity ? CrazyStageManager::Instance()->CrazyBattleMode : Kind::Simulate;
	if (battle == Kind::CityDefense) return CrazyStageManager::CostOfCity();
	return StringTemplate::TextOf(battle == Kind::OutsideDefense ? "City:RetreatAsk" : "@Dialog:Describe");
}

/// At once, for whoever won't wait until the end is played out.
static void ShowResult() {
	GameManager::Instance()->ChangeGameState(GameState::Success);
	if (auto* won = SceneInstance<CrazyStageSuccessPanel>()) won->EndVictoryLap();
}

void AskToGiveUp() {
	if (PanelBase::IsDecided()) return ShowResult();
	DialogPanel::ShowDialog(StringTemplate::TextOf("@Dialog:Title"), CostOfGivingUp(), GiveUp, true);
}

/// The way home from the farm, the side modes and the chapter stages; elsewhere it hides. It asks before a play is given up.
class HomeBtn : public Component {
	COMPONENT(HomeBtn, Component)

	void OnCreate() override {
		static constexpr std::string_view Scenes[] = {SCENE_MAINSTAGE, SCENE_SURVIVESTAGE, SCENE_MERGESCENE, SCENE_RACE,
		    SCENE_CLEARRUBBISH, SCENE_PUSHRUBBISH, SCENE_CRAZY_STAGE, SCENE_CRAZY_STAGE_OUT, SCENE_CRAZY_STAGE_SIMULATE};
		if (auto* button = GetComponent<Button>()) button->onClick.Add(this, &HomeBtn::OnHomeClick);
		if (std::find(std::begin(Scenes), std::end(Scenes), world->ActiveScene()) == std::end(Scenes)) object->SetActive(false);
	}

	void OnHomeClick() {
		if (!TavroUtils::CanClick("Home", 0.5f)) return;
		// The merge scene is left without a question; the other listed scenes go through the
		// dialog.
		world->ActiveScene() == SCENE_MERGESCENE ? GoToMainBase() : AskToGiveUp();
	}
};
REGISTER_COMPONENT(HomeBtn)
