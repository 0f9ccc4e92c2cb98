// Skins, wings, the farm's numbers, records, and the collections that are achievements.
#include "game/core/EventManager.h"
#include "game/core/save/GamePlayerPrefs.h"
#include "game/core/save/SavedCount.h"
#include "game/data/GameData.h"
#include "game/data/Gotcha.h"
#include "game/farm/rules/MergeGameData.h"
#include "game/farm/rules/SkinDataConfigSO.h"
#include "game/homebase/rules/GradesType.h"
#include "game/missions/rules/TaskManager.h"
#include "game/skills/rules/GeneDataControl.h"

// No separator is added: "SonSlimeSlot_" and 3 give "SonSlimeSlot_3", "skin" and 108 give the
// prize key "skin108". Saved entries are found by this exact spelling.
static std::string Numbered(const char* key, int number) { return key + std::to_string(number); }
static bool IsSet(const std::string& key) { return GamePlayerPrefs::GetInt(key) == 1; }
/// Stores a value that only ever rises; false when it isn't higher.
static bool Raise(const char* key, int value, int otherwise = 0) {
	// A missing entry counts as `otherwise`. With 1 there, a first value of 1 is no rise: nothing
	// is written, and callers that test the result stay silent.
	if (value <= GamePlayerPrefs::GetInt(key, otherwise)) return false;
	GamePlayerPrefs::SetInt(key, value);
	return true;
}
/// The first look stands in for one that a save names and the game doesn't have.
static int WornLook(const char* key, std::string (*iconPath)(int)) {
	int number = GamePlayerPrefs::GetInt(key, 1);
	// Only the answer falls back to 1. The save keeps its number, so the look is back as soon as
	// its icon exists.
	return CurrentAssets().Exists(iconPath(number)) ? number : 1;
}

// ---- Slime skins

int GameData::GetSlimeSkinNo() const { return WornLook("SKIN_NO", SkinIconPath); }
void GameData::SetSlimeSkinNo(int skinNo) {
	// Stored before the event, so that listeners asking GetSlimeSkinNo find the new look. Whether
	// the skin is unlocked isn't checked here.
	GamePlayerPrefs::SetInt("SKIN_NO", skinNo);
	EventManager::TriggerEvent(GameConstant::EVENT_SLIME_SKIN_CHANGE);
}
void GameData::UnlockSlimeSkin(int skinNo) {
	GamePlayerPrefs::SetInt(Numbered("UNLOCK_SKIN_NO", skinNo), 1);
	// Keeps the prize machine from drawing a skin that the player got elsewhere. When the machine
	// itself is the caller, the prize is marked already and this does nothing. UnlockGotcha would
	// be wrong here, as it calls back into this method.
	GotchaGameData::Instance().UnlockOnly(Numbered("skin", skinNo));
	TaskManager::TaskFireOnce(TaskName::GetVipSkin);
	// Comes after the flag is stored, because it reads all flags back and this skin may be the one
	// that completes the set.
	CheckAllVipSkinUnlock();
}
bool GameData::IsSlimeSkinUnlock(int skinNo) const { return IsSet(Numbered("UNLOCK_SKIN_NO", skinNo)); }
void GameData::SetGiftSlimeSkin(int skinNo) { GamePlayerPrefs::SetInt(Numbered("SLIME_GIFT_SKIN_KEY", skinNo), 1); }
bool GameData::IsGiftSlimeSkin(int skinNo) const { return IsSet(Numbered("SLIME_GIFT_SKIN_KEY", skinNo)); }
void GameData::ChooseGiftSlimeSkin(int skinNo, bool isChoose) {
	GamePlayerPrefs::SetInt(Numbered("SLIME_CHOOSE_GIFT_SKIN_KEY", skinNo), isChoose);
}
bool GameData::IsChooseGiftSlimeSkin(int skinNo) const {
	// Without an entry a gift skin counts as chosen, so being given it is enough until
	// ChooseGiftSlimeSkin turns it off.
	return IsGiftSlimeSkin(skinNo) && GamePlayerPrefs::GetInt(Numbered("SLIME_CHOOSE_GIFT_SKIN_KEY", skinNo), 1) == 1;
}

// ---- Wings

int GameData::GetWingSkinNo() const { return WornLook("WING_SKIN_NO", SkinDataConfigSO::WingIconPath); }
void GameData::SetWingSkinNo(int wingNo) {
	GamePlayerPrefs::SetInt("WING_SKIN_NO", wingNo);
	EventManager::TriggerEvent(GameConstant::EVENT_WING_SKIN_CHANGE);
}
void GameData::UnlockWingSkin(int wingNo) {
	GamePlayerPrefs::SetInt(Numbered("UNLOCK_WING_NO", wingNo), 1);
	GotchaGameData::Instance().UnlockOnly(Numbered("wing", wingNo));
	TaskManager::TaskFireOnce(TaskName::GetFairySkin);
	CheckAllVipSkinUnlock();
}
// Wing 1 needs no entry, so the look that WornLook falls back to is one that the player has.
bool GameData::IsWingSkinUnlock(int wingNo) const { return wingNo == 1 || IsSet(Numbered("UNLOCK_WING_NO", wingNo)); }
void GameData::SetGiftWingSkin(int wingNo) { GamePlayerPrefs::SetInt(Numbered("WING_GIFT_SKIN_KEY", wingNo), 1); }
bool GameData::IsGiftWingSkin(int wingNo) const { return IsSet(Numbered("WING_GIFT_SKIN_KEY", wingNo)); }

// ---- Slime farm

MergeGameData& GameData::GetMergeInPocketData() {
	// Loaded at the first use and then kept. Callers get a reference to this one object, so they
	// see each other's changes.
	if (!mergeInPocket_) mergeInPocket_ = std::make_unique<MergeGameData>(MergeGameData::LoadData("MergeInPocket"));
	return *mergeInPocket_;
}
// SetMergeTopLevel stores whatever level it is given, also one above LastBredSkin; the cap is
// applied here, on reading.
int GameData::GetMergeTopLevel() const { return std::min(SavedLevel("MergeTopLevel"), SkinDataConfigSO::LastBredSkin); }
void GameData::SetMergeTopLevel(int level) {
	// A level that isn't higher ends here, without event, statistics, change of skin or task.
	if (!Raise("MergeTopLevel", level, 1)) return;
	EventManager::TriggerEvent(GameConstant::EVENT_MERGE_TOPLEVEL_CHANGE);
	EngineAnalyticsCustom("MergeTopLevel", {{"level", std::to_string(level)}});
	// Only a player who wears a bred skin is moved on to the new one. A skin numbered above
	// LastBredSkin stays on.
	if (GetSlimeSkinNo() <= SkinDataConfigSO::LastBredSkin) SetSlimeSkinNo(level);
	TaskManager::TaskFireMax(TaskName::SlimeSkinLevel, level);
}
int GameData::GetMergeNestCount() const { return SavedLevel("MergeNestCount"); }
void GameData::SetMergeNestCount(int count) {
	if (!Raise("MergeNestCount", count, 1)) return;
	EventManager::TriggerEvent(GameConstant::EVENT_SLIME_NEST_UNLOCK);
	EngineAnalyticsCustom("NestUnlock", {{"count", std::to_string(count)}});
}
int GameData::GetMergeBuildingLevel() const { return SavedLevel("MergeBuildingLevel"); }
void GameData::SetMergeBuildingLevel(int level) {
	// Unlike the top level and the nest count, this is stored as given: it can fall, and a
	// repeated level is reported again.
	GamePlayerPrefs::SetInt("MergeBuildingLevel", level);
	EngineAnalyticsCustom("MergeBuildingLevel", {{"level", std::to_string(level)}});
}

int GameData::GetSonSlimeSlotLevel(int slotNo) const { return GamePlayerPrefs::GetInt(Numbered("SonSlimeSlot_", slotNo)); }
void GameData::SetSonSlimeSlotLevel(int slotNo, int level) { GamePlayerPrefs::SetInt(Numbered("SonSlimeSlot_", slotNo), level); }

// ---- Records

int GameData::GetSimulateBestRecord() const { return GamePlayerPrefs::GetInt("SIMULATE_BEST_RECORD"); }
int GameData::GetSimulateLastRecord() const { return GamePlayerPrefs::GetInt("SIMULATE_LAST_RECORD"); }
void GameData::SetSimulateRecord(double seconds) {
	// Fractions are cut off: 83.9 seconds are kept as 83. The last record is overwritten even by a
	// worse run, the best one only rises.
	GamePlayerPrefs::SetInt("SIMULATE_LAST_RECORD", int(seconds));
	Raise("SIMULATE_BEST_RECORD", int(seconds));
}
int GameData::GetPotatoMaxWave() const { return SavedCount("POTATO_MAX_WAVE"); }
void GameData::SetPotatoMaxWave(int wave) { Raise("POTATO_MAX_WAVE", wave); }
int GameData::GetPotatoMaxWaveEasy() const { return SavedCount("POTATO_MAX_WAVE_EASY"); }
void GameData::SetPotatoMaxWaveEasy(int wave) { Raise("POTATO_MAX_WAVE_EASY", wave); }

void GameData::SetSlimeLevel(int level) { GamePlayerPrefs::SetInt("SLIME_LEVEL_", level); }
bool GameData::IsPerformanceMode() const { return GamePlayerPrefs::GetInt("PERFORMANCE_MODE", 1) == 1; }
void GameData::SetPerformanceMode(bool isOn) {
	// Performance mode is on by default, so switching it on when nothing is stored writes nothing.
	if (isOn != IsPerformanceMode()) GamePlayerPrefs::SetInt("PERFORMANCE_MODE", isOn);
}

// ---- Collections

static std::string FinishKey(GameConstant::GameType type) { return "Finish_" + ToText(type); }

void GameData::FinishMiniGame(GameType type) {
	// Counted before the check, so that the game just finished can be the one that completes the
	// set.
	GamePlayerPrefs::SetInt(FinishKey(type), SavedCount(FinishKey(type)) + 1);
	CheckFinishAllMiniGame();
}
void GameData::CheckFinishAllMiniGame() const {
	for (GameType type : {GameType::Clean, GameType::Race, GameType::Sweeping, GameType::SurviveStage})
		if (!GamePlayerPrefs::GetInt(FinishKey(type))) return;
	TaskManager::TaskFireMax(TaskName::PlayAllSmallGame, 1);
}

void GameData::CheckAllVipSkinUnlock() const {
	// Both ranges include their last number. As wing 1 always passes, the set comes down to 13
	// skins and 13 wings that have to be unlocked.
	for (int skinNo = 101; skinNo <= 113; skinNo++)
		if (!IsSlimeSkinUnlock(skinNo)) return;
	for (int wingNo = 1; wingNo <= 14; wingNo++)
		if (!IsWingSkinUnlock(wingNo)) return;
	TaskManager::TaskFireMax(TaskName::GetAllVipSkin1, 1);
}

void GameData::CheckMainSceneTowerFull() const {
	constexpr int FullLevel = 100;
	// A grade without an entry counts as level 1, so one that has none is enough to end the check.
	for (GradesType grade : AllOf<GradesType>())
		if (GamePlayerPrefs::GetInt(GameConstant::MainScene_AmmoUpGrade + ToText(grade), 1) < FullLevel) return;
	TaskManager::TaskFireMax(TaskName::TowerFull, 1);
}

void GameData::CheckAllGeneUnlock() const {
	// Each gene has to be at its highest level and fully promoted; the first that falls short of
	// either ends the check.
	for (const GeneDataBaseSO& gene : GeneDataControl::Instance()->geneDataList)
		if (!gene.IsMaxLevel(GeneDataControl::GetGeneLevel(gene.effectType)) || !gene.IsPromoteMaxLevel()) return;
	TaskManager::TaskFireMax(TaskName::UnlockAllGene, 1);
}
