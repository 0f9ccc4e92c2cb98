/*
 * Takes stock of the game under plain names and compares two such counts. Progress::Now lets one
 * function after another fill the map of lasting things, then that of saved fights, and reads the
 * resources last. LostIn and SpentIn hand these maps to FirstFallen, which takes a missing name
 * for zero, so the counting functions may leave out what isn't there. MiscountedRun instead sets
 * the number of finished runs against whether a saved run is waiting.
 */
#include "tests/play/Progress.h"

#include "game/actors/rules/RoleTypeSO.h"
#include "game/core/save/GamePlayerPrefs.h"
#include "game/core/util/Numbers.h"
#include "game/data/GameData.h"
#include "game/farm/MergeControl.h"
#include "game/farm/rules/SkinDataConfigSO.h"
#include "game/flow/endless/EndlessProgressData.h"
#include "game/flow/rules/EndlessGameData.h"
#include "game/flow/stage/MainStageData.h"
#include "game/homebase/defence/DefenceRules.h"
#include "game/modes/city/CrazyStageManager.h"
#include "game/modes/waves/PotatoProgressData.h"
#include "game/skills/rules/GeneDataControl.h"
#include "game/skills/rules/TalentManager.h"

static void CountPossessions(Progress::Counts& reached) {
	const GameData& data = *GameData::Instance();
	for (BuilderItemType item : BuilderGameData::Instance().unlockedList) reached[ToText(item)] = 1;
	for (auto& skin : SkinDataConfigSO::Instance()->skinDatas)
		if (skin.skinType == SkinType::Wing ? data.IsWingSkinUnlock(skin.skinId) : data.IsSlimeSkinUnlock(skin.skinId))
			reached[(skin.skinType == SkinType::Wing ? "Wing" : "Skin") + std::to_string(skin.skinId)] = 1;
	for (auto& role : RoleTypeSO::Instance()->GetAllSpecialRoleInfos())
		if (RoleTypeSO::Instance()->IsRoleUnlock(role.roleType)) reached["Body" + ToText(role.roleType)] = 1;
}

/// As it is saved; unlike the game's own reading, this writes nothing.
template <class Record>
static Record Saved(const char* key) {
	Record record;
	ReadRecord(key, FieldsOf<Record>(), &record);
	return record;
}

/// A slime counts as the slimes of level 1 that were merged into it, and so does an egg in a nest: merging and hatching
/// change nothing.
static void CountSlimes(Progress::Counts& reached) {
	for (const char* place : {MergeControl::MergeGameDataKey, "MergeInPocket"}) {
		auto herd = Saved<MergeGameData>(place);
		// Level 1 adds 1 and level 3 adds 4. Two slimes of level 2 add 2 + 2, as much as the one
		// of level 3 that they become. Levels must start at 1, or the shift would be negative.
		for (int level : herd.slimeLevelList) reached["slimes"] += 1 << (level - 1);
		for (auto& egg : herd.hatchingEggDatas) reached["slimes"] += 1 << (egg.eggLevel - 1);
	}
}

static void CountLevels(Progress::Counts& reached) {
	const GeneGameData& genes = GeneGameData::Instance();
	for (const GeneData& gene : genes.geneDataList) reached["genes"] += gene.level;
	reached["gene layers"] = genes.currentGeneLayer + genes.currentPromote;
	reached["talents"] = TalentData::Instance().talentCount;
	reached["best slime"] = GameData::Instance()->GetMergeTopLevel();
	// Counts only the steps above level 1: grades at 1, 1 and 3 add 2.
	for (GradesType grade : AllOf<GradesType>()) reached["armoury"] += Defence::Level(grade) - 1;
}

static void CountRecords(Progress::Counts& reached) {
	const GameData& data = *GameData::Instance();
	const EndlessGameData& runs = EndlessGameData::Instance();
	reached["lesson"] = data.IsGameProcessFinish(GameConstant::Process_FinishLearning);
	reached["runs"] = runs.GetFinishStageNo();
	reached["runs won"] = runs.GetFinishAllCount();
	reached["zones"] = runs.GetFinishZoneCount();
	for (auto& stage : MainStageNewData::Instance().stageDataList) {
		// Adding the flag also creates the entry, so a kind of stage with no clear yet stands at
		// 0.
		reached[stage.isHard ? "hard stages" : "stages"] += stage.isClear;
		reached["stage chests"] += int(std::ranges::count(stage.rewardChestStatus, MainStageNewData::ChestStatus::Got));
	}
	// The default of 1 makes a key that was never written count as 0 batches.
	reached["batches"] = GamePlayerPrefs::GetInt(Defence::BatchKey, 1) - 1;
	reached["city"] = CrazyStageManager::GetCurrentCityDefenseLevel() - 1;
	reached["drill"] = data.GetSimulateBestRecord();
	reached["waves"] = data.GetPotatoMaxWave();
	reached["easy waves"] = data.GetPotatoMaxWaveEasy();
}

static void CountBegun(Progress::Counts& begun) {
	auto count = [&](const std::string& what, int rooms, const RunRecord& record) {
		// Without saved data no name is entered at all. MiscountedRun, and Phone at its start,
		// take the mere presence of "rooms of the ..." as the sign that something can be
		// continued, even with 0 rooms.
		if (!record.haveData) return;
		begun["rooms of the " + what] = rooms;
		begun["partners in the " + what] = int(record.weaponNameList.size());
		begun["gold in the " + what] = record.tempGold;
		for (auto& item : record.itemDataList) begun["items in the " + what] += item.itemCount;
	};
	auto run = Saved<EndlessProgressData>("EndlessProgressData");
	auto stage = Saved<MainStageProgressData>(GameConstant::MainStageProgressDataKey);
	auto waves = Saved<PotatoProgressData>(PotatoProgressData::POTATO_PROGRESS_DATA_KEY);
	count("run", run.TotalShowPartCount, run);
	count("stage", stage.PartNo, stage);
	count("waves", waves.Wave, waves);
}

Progress Progress::Now() {
	using enum GameConstant::ResType;
	Progress now;
	CountPossessions(now.reached);
	CountSlimes(now.reached);
	CountLevels(now.reached);
	CountRecords(now.reached);
	CountBegun(now.begun);
	// A negative amount must survive until here, because Phone reports it as a fault.
	for (auto type : {Coin, Diamond, Card, Screw, Sugar, Key, Drug, Token})
		now.resources[ToText(type)] =
		    GamePlayerPrefs::GetInt("RES_TYPE" + ToText(type)); // as saved: the game reads no less than 0
	return now;
}

static std::string FirstFallen(const Progress::Counts& before, const Progress::Counts& after) {
	// Walks only the earlier names, so new ones are never reported. Of several falls the first in
	// alphabetical order is told: with Coin from 50 to 30 and Key from 2 to 1, it is Coin.
	for (auto& [name, had] : before) {
		int has = after.contains(name) ? after.at(name) : 0;
		if (has < had) return FillText("{0} fell from {1} to {2}", {name, had, has});
	}
	return "";
}
std::string Progress::LostIn(const Progress& later) const { return FirstFallen(reached, later.reached); }
std::string Progress::SpentIn(const Progress& later) const {
	// When both maps have a fall, the two messages follow each other directly; callers only ask
	// whether the text is empty.
	return FirstFallen(resources, later.resources) + FirstFallen(begun, later.begun);
}

std::string Progress::MiscountedRun(const Progress& later) const {
	auto waits = [](const Progress& at) { return at.begun.contains("rooms of the run"); };
	// Both counts need "runs", or at() throws; CountRecords sets it each time. The callers check
	// LostIn first, so the difference isn't negative by the time they come here.
	int booked = later.reached.at("runs") - reached.at("runs");
	// A run waiting at both looks must not be booked in between, so one booking is a fault there;
	// otherwise one is allowed, and two never are.
	if (booked > 1 || (booked == 1 && waits(*this) && waits(later))) return FillText("{0} runs were booked at once", {booked});
	// The run was waiting and is gone, yet the number of finished runs stayed the same.
	return booked == 0 && waits(*this) && !waits(later) ? "a run has ended and was not booked" : "";
}
