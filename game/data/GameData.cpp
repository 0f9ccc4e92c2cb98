/*
 * Keeps the player's balances, roles, finished steps and mode states, with GamePlayerPrefs as the
 * store behind them. One GameData per world is made on first use and held beside the mode being
 * played. The role lists are read once, when it is made, and written back by the methods that
 * change them, while balances and states are read from the store on each question. Changes are
 * stored before they are announced, so a listener that asks again gets the new value. The
 * resources of a run live in memory alone.
 */
#include "game/data/GameData.h"

#include <algorithm>
#include <climits>

#include "game/core/EventManager.h"
#include "game/core/GameApplication.h"
#include "game/core/bridge/VTAnalyticsCustom.h"
#include "game/core/save/GamePlayerPrefs.h"
#include "game/core/util/Numbers.h"
#include "game/data/tables/TextTable.h"
#include "game/farm/rules/MergeGameData.h"
#include "game/store/rules/AdManager.h"

using GameType = GameConstant::GameType;
using RoleType = GameConstant::RoleType;

namespace {
// Belongs to the world, so another world starts with its own data and with no mode.
struct Progress {
	std::unique_ptr<GameData> data;
	GameType currentGameType = GameType::None;
};
} // namespace
static Progress& CurrentProgress() { return World::Current()->Get<Progress>(); }

GameData* GameData::Instance() {
	auto& data = CurrentProgress().data;
	if (!data) data = std::make_unique<GameData>();
	return data.get();
}
// Also resets the current mode to None and drops the run's resources and gains, which are stored
// nowhere. Pointers taken from Instance() before this call are no longer valid.
void GameData::ClearData() { CurrentProgress() = {}; }

GameType GameData::CurrentGameType() { return CurrentProgress().currentGameType; }
void GameData::SetCurrentGameType(GameType type) { CurrentProgress().currentGameType = type; }

// The parameters are a copy, so time and day can be added to them before the same list goes to
// both receivers.
void GameData::EngineAnalyticsCustom(const std::string& eventName, std::vector<std::pair<std::string, std::string>> parameters) {
	parameters.emplace_back("time", std::to_string(GamePlayerPrefs::GetInt("GamePlayTime")));
	parameters.emplace_back("day", std::to_string(GamePlayerPrefs::GetInt("PLAY_DAY")));
	GameApplication::Instance()->EngineAnalyticsCustom(eventName, parameters);
	VTAnalyticsCustom::AnalyticsCustom(eventName, parameters);
}

// ---- Resources

static std::string ResourceKey(GameConstant::ResType type) { return "RES_TYPE" + ToText(type); }

int GameData::GetResourceByType(ResType type) const {
	// Reward is the ad manager's count and not a stored balance. For the others a negative stored
	// number reads as 0.
	return type == ResType::Reward ? AdManager::GetUnusedRewardAdCount()
	                               : std::max(0, GamePlayerPrefs::GetInt(ResourceKey(type)));
}
void GameData::SetResourceByType(ResType type, int amount) {
	// Stored first, because listeners of either event may read the balance at once.
	GamePlayerPrefs::SetInt(ResourceKey(type), amount);
	EventManager::TriggerEvent(GameConstant::EVENT_RESOURCE_UPDATE);
	EventManager::TriggerEvent(GameConstant::EVENT_RESOURCE_UPDATE_BYTYPE, type);
}
void GameData::AddResourceByType(ResType type, int amount) {
	// Nothing would change, so neither a write nor an event follows.
	if (!amount) return;
	// Only gains are noted; what is spent later doesn't lower them. A negative amount lowers the
	// balance alone: 30 with -50 stores -20, which reads as 0, and the next gain counts up from 0.
	if (amount > 0) runGains[type] = SaturatedSum(runGains[type], amount);
	SetResourceByType(type, SaturatedSum(GetResourceByType(type), amount));
}
void GameData::UseResourceByType(ResType type, int amount) {
	// Doesn't refuse: using 50 of 30 leaves 0. Whoever needs the full price has to ask before, as
	// with CanPay.
	if (amount) SetResourceByType(type, std::max(0, GetResourceByType(type) - amount));
}

// For the start of a run: the gains begin anew as well, and no event is sent.
void GameData::InitTempStageRes() {
	tempResources_.clear();
	runGains.clear();
}
// Leaves runGains as they are, so they can still be read after the run's own resources are gone.
void GameData::ClearTempStageRes() {
	tempResources_.clear();
	EventManager::TriggerEvent(GameConstant::EVENT_TEMP_RESOURCE_UPDATE);
}
void GameData::AddTempRes(ResType type, int amount) {
	tempResources_[type] += amount;
	EventManager::TriggerEvent(GameConstant::EVENT_TEMP_RESOURCE_UPDATE);
}
void GameData::UseTempRes(ResType type, int amount) {
	tempResources_[type] = std::max(0, tempResources_[type] - amount);
	EventManager::TriggerEvent(GameConstant::EVENT_TEMP_RESOURCE_UPDATE);
}
int GameData::GetTempResByType(ResType type) const {
	// A look-up with [] would add an entry, which a const method can't do; a type never added
	// counts as 0.
	auto it = tempResources_.find(type);
	return it == tempResources_.end() ? 0 : it->second;
}

// ---- Roles

/// Lists of roles are stored as their numbers: "7,3".
static std::vector<RoleType> LoadRoles(const char* key) {
	std::vector<RoleType> roles;
	std::string text = GamePlayerPrefs::GetString(key);
	// Pieces that are no whole number are skipped, so an empty or missing text gives an empty
	// list.
	for (std::string_view piece : TableField::Cut(text, ","))
		if (auto role = TableField::WholeNumberOf(piece)) roles.push_back(RoleType(*role));
	return roles;
}
static void SaveRoles(const char* key, const std::vector<RoleType>& roles) {
	std::string text;
	for (RoleType role : roles) text += (text.empty() ? "" : ",") + std::to_string(int(role));
	GamePlayerPrefs::SetString(key, text);
}
static bool Contains(const std::vector<RoleType>& roles, RoleType role) {
	return std::find(roles.begin(), roles.end(), role) != roles.end();
}

GameData::GameData()
    : prepareUnlockedRoles_(LoadRoles("PrepareUnlockData")), unlockedRoles_(LoadRoles("UnlockData")),
      newUnlockedRoles_(LoadRoles("UnlockNewData")) {
	// Everybody has this role, even with an empty store. It is added in memory only and reaches
	// the store with the next UnlockRoleType, which writes the whole list.
	if (!IsRoleTypeUnlock(RoleType::Goobin)) unlockedRoles_.push_back(RoleType::Goobin);
}
// Stands here because the header only declares MergeGameData, and the unique_ptr needs the full
// type to delete it.
GameData::~GameData() = default;

void GameData::AddRoleTypeToPrepareUnlock(RoleType role) {
	// Keeps the queue free of duplicates and of roles that the player already has.
	if (IsRoleTypeUnlock(role) || Contains(prepareUnlockedRoles_, role)) return;
	prepareUnlockedRoles_.push_back(role);
	SaveRoles("PrepareUnlockData", prepareUnlockedRoles_);
}
RoleType GameData::GetNextPrepareUnlockRole() {
	if (prepareUnlockedRoles_.empty()) return RoleType::None;
	RoleType next = prepareUnlockedRoles_.front();
	prepareUnlockedRoles_.erase(prepareUnlockedRoles_.begin());
	// Saved at once, so a role that was handed out doesn't come back with the next load. Unlocking
	// it is left to the caller.
	SaveRoles("PrepareUnlockData", prepareUnlockedRoles_);
	return next;
}
// Enters the role in both lists as it comes, without looking whether it is there, and leaves the
// queue of prepared roles alone.
void GameData::UnlockRoleType(RoleType role) {
	unlockedRoles_.push_back(role);
	SaveRoles("UnlockData", unlockedRoles_);
	newUnlockedRoles_.push_back(role);
	SaveRoles("UnlockNewData", newUnlockedRoles_);
}
bool GameData::IsRoleTypeUnlock(RoleType role) const { return Contains(unlockedRoles_, role); }
bool GameData::IsNewRoleType(RoleType role) const { return Contains(newUnlockedRoles_, role); }
void GameData::ClearNewRoleType() {
	newUnlockedRoles_.clear();
	SaveRoles("UnlockNewData", newUnlockedRoles_);
}

// ---- What happens once

bool GameData::IsGameProcessFinish(const std::string& key) const { return GamePlayerPrefs::GetInt(key) == 1; }
void GameData::FinishGameProcess(const std::string& key) {
	// Lets the event and the statistics go out only the first time for each key.
	if (IsGameProcessFinish(key)) return;
	GamePlayerPrefs::SetInt(key, 1);
	EventManager::TriggerEvent(GameConstant::EVENT_FINISH_GAMEPROCESS, key);
	EngineAnalyticsCustom("Process", {{"name", key}});
}

// ---- Modes

GameData::GameStatus GameData::GetGameStatus(GameType type) const {
	// A mode that was never stored reads as Hide, and so counts as not unlocked.
	return GameStatus(GamePlayerPrefs::GetInt("Status_" + ToText(type), int(GameStatus::Hide)));
}
void GameData::SetGameStatus(GameType type, GameStatus status) {
	if (status == GameStatus::Wait) status = GameStatus::Unlocked;
	GamePlayerPrefs::SetInt("Status_" + ToText(type), int(status));
}
bool GameData::IsGameTypeUnlock(GameType type) const {
	GameStatus status = GetGameStatus(type);
	// All states but these two count as unlocked, Broken among them, so a mode with a broken city
	// remains open.
	return status != GameStatus::Hide && status != GameStatus::Locked;
}
int GameData::GetUnlockGameCount() const {
	int count = 0;
	// Only the modes in this list count, each adding 1 or 0; a new mode has to be entered here to
	// be included.
	for (GameType type : {GameType::SurviveStage, GameType::Sweeping, GameType::Clean, GameType::Merge, GameType::Shop,
	         GameType::Race, GameType::CrazyStage, GameType::EndlessStage})
		count += IsGameTypeUnlock(type);
	return count;
}
void GameData::UnlockGame(GameType type) {
	// The status comes before the event, so listeners already find the mode open. The crazy stage
	// also gets its opening time and its city state before anybody is told.
	SetGameStatus(type, GameStatus::Unlocked);
	if (type == GameType::CrazyStage) {
		DateUtils::SaveTimeNow("UNLOCK_CRAZYMODE_TIME");
		RefreshCrazyModeState();
	}
	EventManager::TriggerEvent(GameConstant::EVENT_UNLOCK_GAMETYPE, type);
	EngineAnalyticsCustom("UnlockGameType", {{"gametype", ToText(type)}});
}
